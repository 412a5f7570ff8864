// The link between a solid and its history: how the history is created, switched and evaluated, and how it follows when the solid
// is copied, moved, erased or changed by other means.

#include "dbImp3dSolid.h"

#include "db3dSolidSubentXformationPE.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "giMarker.h"
#include "hostHelpers.h"
#include "kernel/gatewayTopology.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShHistoryNode.h"
#include "solhist/stepNames.h"
#include "solidParts.h"
#include "vxText.h"

using Velt::ErrorStatus;

// --- the link

ErrorStatus VxDbImp3dSolid::ensureHistory()
{
  if (!m_history.isNull())
    return Velt::Ok;
  // The object is made through its class descriptor. A missing descriptor, a failed creation and
  // an object of another class all end in the same WrongKind below.
  VxRxClass* const historyClass = VxDbShHistory::desc();
  VxRxObject* const made = historyClass ? historyClass->create() : nullptr;
  auto* const history = vxrxCast<VxDbShHistory>(made);
  if (!history)
  {
    // Nobody else owns the object yet, so it is freed here. For a null pointer the delete does
    // nothing.
    delete made;
    return Velt::WrongKind;
  }
  // The link first holds the history by pointer. If the solid is already in a database,
  // postHistory turns this into an object id at once; otherwise connectToStub does so later.
  m_history.set(history, true);
  return isResident() ? postHistory() : Velt::Ok;
}

// Adds the history, which was held by pointer so far, to the solid's database. On failure it is held by pointer as before.
ErrorStatus VxDbImp3dSolid::postHistory()
{
  // The cast relies on the link holding a history by pointer. ensureHistory has just stored one,
  // and connectToStub tests for it before calling.
  auto* const history = static_cast<VxDbShHistory*>(m_history.object());
  VxDbObjectId id;
  if (const ErrorStatus status = history->postInDatabase(id, database()))
    return status;
  // The status is kept until the link is switched. The history is in the database by now, so the
  // link goes over to the id even if the owner could not be set.
  const ErrorStatus status = history->setOwnerId(objectId());
  m_history.set(id);   // which closes the object
  return status;
}

ErrorStatus VxDbImp3dSolid::getHistoryId(VxDbObjectId& id)
{
  // A link whose object no longer exists gives a null id, still with Ok. Callers must therefore
  // test the id and not the status.
  id = historyUsable() ? m_history.id() : VxDbObjectId();
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::getHistoryGraphId(VxDbObjectId& id)
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getGraph(id) : history.status();
}

// On success the step comes back open in the given mode, and the caller must close it, as
// getNodeIdAtSubentPath does. The history itself is opened for reading only, even if the step is
// wanted for writing.
ErrorStatus VxDbImp3dSolid::getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode, VxDbShHistoryNode*& node)
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getNodeAtSubentPath(id, mode, node) : history.status();
}

ErrorStatus VxDbImp3dSolid::getNodeIdAtSubentPath(const VxDbSubentId& id, VxDbObjectId& node)
{
  // The answer is an object id, so a solid that has a history but is not in a database is refused
  // before a step is opened.
  if (!m_history.isNull() && !isResident())
    return Velt::NotInDatabase;
  VxDbShHistoryNode* opened = nullptr;
  if (const ErrorStatus status = getNodeAtSubentPath(id, VxDb::kForRead, opened))
    return status;
  node = opened->objectId();
  return opened->close();
}

bool VxDbImp3dSolid::historyUsable()
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  // Only NoObject makes a link unusable. An empty link counts as usable, and so does a history
  // that exists but cannot be opened for some other reason.
  return m_history.isNull() || history || history.status() != Velt::NoObject;
}

// Gives 0 for an empty history, for a missing one and for one that cannot be opened. Callers such
// as setColor then treat the solid as one without steps.
int VxDbImp3dSolid::historyNodeCount()
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->numNodes() : 0;
}

void VxDbImp3dSolid::getAllPrimitiveIndices(VxArray<Int64>& indices)
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  // With fewer than two steps the array stays as the caller passed it.
  if (history && history->numNodes() >= 2)
    history->getAllPrimitiveIndices(indices);
}

void VxDbImp3dSolid::getPrimitiveDrawArray(VxArray<Int64>& indices)
{
  // Hands out the steps that highlight has put on the list. Without a history the caller's array
  // is not touched.
  if (hasHistory())
    indices = m_highlightedPrimitives;
}

void VxDbImp3dSolid::collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persSubentIds)
{
  VxDbImpModelerGeometry::collectPersSubentNamingData(stepIds, persSubentIds);
  if (const OpenedHistory history(m_history, VxDb::kForRead); history)
    history->collectPersSubentNamingData(stepIds, persSubentIds);
}

void VxDbImp3dSolid::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner)
{
  VxDbImpModelerGeometry::clonePersSubentNamingData(cloner);
  if (const OpenedHistory history(m_history, VxDb::kForWrite); history)
    history->clonePersSubentNamingData(cloner);
}

bool VxDbImp3dSolid::rebuildWithNames()
{
  {
    // The inner block closes the history before reevaluateHistory opens it for writing itself.
    const OpenedHistory history(m_history, VxDb::kForWrite);
    if (!history || !history->insureSinglePrimitiveIsNamed())
      return false;
  }
  // The solid must be open for writing as well, because the evaluation replaces its body through
  // setBody.
  const VxDbObjectOpenGuard opened(objectId(), VxDb::kForWrite);
  // Ok is zero, so the negation gives true on success. NoFinalBody counts as a failure here,
  // although the solid may have taken a body along with it.
  return !reevaluateHistory(true, nullptr);
}

// --- settings of the history

bool VxDbImp3dSolid::recordHistory()
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history && history->recordHistory();
}

bool VxDbImp3dSolid::showHistory()
{
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history && history->showHistory();
}

ErrorStatus VxDbImp3dSolid::setRecordHistory(bool record)
{
  assertWriteEnabled();
  // Switching off must not create a history just to store the setting. With record false, the code
  // below is reached only if a link exists, and ensureHistory then does nothing.
  if (m_history.isNull() && !record)
    return Velt::Ok;
  if (record && !ownOrWorkingDatabase(this))
    return Velt::NoDatabase;
  if (const ErrorStatus status = ensureHistory())
    return status;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  return history ? history->setRecordHistory(record) : history.status();
}

ErrorStatus VxDbImp3dSolid::setShowHistory(bool show)
{
  assertWriteEnabled();
  // Unlike setRecordHistory, this never creates a history. A request to show one on an empty link
  // ends with the status of the failed opening.
  if (m_history.isNull() && !show)
    return Velt::Ok;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  return history ? history->setShowHistory(show) : history.status();
}

bool VxDbImp3dSolid::historyShown()
{
  // The order matters, since the values 0, 1 and 2 are compared with the drawing's setting. With 0
  // the solid's own flag is ignored, with 1 it decides, and with 2 the history is shown even if
  // the flag is off. Without a database the answer is as for 0.
  enum { Never, AsTheSolidSays, Always };
  VxDbDatabase* const drawing = ownOrWorkingDatabase(this);
  const int setting = drawing ? int(drawing->showHist()) : int(Never);
  return setting == Always || (setting == AsTheSolidSays && showHistory());
}

bool VxDbImp3dSolid::recordsSteps()
{
  return recordHistory() && ownOrWorkingDatabase(this);
}

bool VxDbImp3dSolid::recordsStepsOnParts()
{
  // Steps on single parts also need associative persistence, because changeByHistory refuses to
  // evaluate anything while it is off.
  return recordsSteps() && !associativePersistenceIsOff();
}

ErrorStatus VxDbImp3dSolid::checkHistoryNodeLimit(int own, int others)
{
  // The sum is formed without sign, so that two large counts cannot overflow: 2147483647 + 1 gives
  // 2147483648 here, which an int could not hold. A sum equal to the limit still passes.
  if (static_cast<unsigned>(own) + static_cast<unsigned>(others) <= static_cast<unsigned>(SolidGsMarker::maxNodes()))
    return Velt::Ok;
  printText(8187);
  return Velt::HistoryFull;
}

ErrorStatus VxDbImp3dSolid::convertToBrepAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  assertWriteEnabled();
  // Only whole steps can be converted, and only while recording is on. A list with parts in it is
  // refused before the history is opened.
  if (classifySubentPaths(paths) != SubentPathKinds::Steps || !recordHistory())
    return Velt::InvalidInput;
  return changeByHistory(
    [&](VxDbShHistory& history, BODY*& made) { return history.convertToBrepAtSubentPaths(paths, made); });
}

// --- evaluation, and the end of the history

ErrorStatus VxDbImp3dSolid::reevaluateHistory(bool checkEvaluable, VxDbShEvaluateCallback* callback)
{
  if (m_history.isNull())
    return Velt::NoObject;
  // With associative persistence off the solid keeps its present body, and the caller gets Ok
  // although nothing was evaluated.
  if (hostAppServices() && hostAppServices()->associativePersistenceOff())
    return Velt::Ok;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  if (!history)
    return history.status();
  // An empty history has nothing to build from, so the body is kept and not replaced by nothing.
  if (history->numNodes() == 0)
    return Velt::Ok;
  BODY* body = nullptr;
  const ErrorStatus status = history->reevaluate(body, checkEvaluable, callback);
  KelOwner<BODY> result(body);
  // KelOwner has taken the body before any test, so it is freed on each path that does not use it.
  // NoFinalBody can bring a usable body too. A result that is not a closed solid is dropped, and
  // the solid keeps its former one.
  if ((!status || status == Velt::NoFinalBody) && VxDbKel::isClosedSolid(result.get()))
  {
    setBody(std::move(result));
    // Gives names when the solid is closed: a later search for parts may have opened it for reading only.
    setNamingCheckMark();
  }
  return status;
}

// If the last step has no body, the history returns NoFinalBody together with the united shapes from which it starts. The solid
// takes that body, and the status is passed on.
ErrorStatus VxDbImp3dSolid::changeByHistory(const HistoryChange& change)
{
  if (associativePersistenceIsOff())   // steps are not evaluated in this case
    return Velt::InvalidInput;
  assertWriteEnabled();
  BODY* made = nullptr;
  ErrorStatus status = Velt::Ok;
  {
    // The block closes the history before setBody and shapeEdited work on the solid.
    const OpenedHistory history(m_history, VxDb::kForWrite);
    status = history ? change(*history, made) : history.status();
  }
  // Ownership is taken before the status is looked at, so a body that comes together with an error
  // is freed.
  KelOwner<BODY> body(made);
  // Ok without a body passes through as Ok and leaves the solid as it was. NoFinalBody with a body
  // goes on to setBody, and any other error ends here.
  if (!body || (status && status != Velt::NoFinalBody))
    return status;
  if (!VxDbKel::isClosedSolid(body.get()))
    return Velt::InvalidInput;
  setBody(std::move(body));
  // With NoFinalBody the body is taken, but the change is not treated as a finished edit.
  if (!status)
    shapeEdited();
  return status;
}

void VxDbImp3dSolid::shapeEdited()
{
  // subClose reads this mark and then has the parts named.
  setNamingCheckMark();
  keepEdit();
}

ErrorStatus VxDbImp3dSolid::purgeHistoryGraph()
{
  if (m_history.isNull())
    return Velt::Ok;
  assertWriteEnabled();
  const OpenedHistory history(m_history, VxDb::kForWrite);
  return history ? history->purgeGraph() : history.status();
}

ErrorStatus VxDbImp3dSolid::stopRecordingAndPurgeHistory()
{
  // The status of this call is not passed on; the caller gets that of the purge. On an empty link
  // both calls return at once and create nothing.
  setRecordHistory(false);
  return purgeHistoryGraph();
}

void VxDbImp3dSolid::eraseHistory()
{
  assertWriteEnabled();
  if (const OpenedHistory history(m_history, VxDb::kForWrite); history && isResident())
    history->erase();
  // The opened history went out of scope with the if statement, so it is closed before the link is
  // emptied. The link is emptied even if the history could not be opened or the solid is not in a
  // database.
  m_history.reset();
}

ErrorStatus VxDbImp3dSolid::cleanupHistoryAfterLoad()
{
  const OpenedHistory history(m_history, VxDb::kForWrite);
  if (!history)
    return history.status();
  const VxDbKelBodyLockGuard lock(*this);
  if (history->isSingleBrepWithDisplayNodes())
    return history->purgeGraph();
  // Material mappers that are only on the solid's body become steps.
  const bool hasMappers = history->hasMaterialMapper();
  // hasMappers was read before this call and the next one, which both change steps, so it tells
  // what the history held after loading.
  if (const ErrorStatus status = history->cleanupSubentDisplayHistory(lock.body()))
    return status;
  if (const ErrorStatus status = history->replaceDisplayNodesAfterBreps())
    return status;
  // The const_cast is safe: the body's parts are only named.
  return hasMappers ? Velt::Ok : history->addDravineMappers(const_cast<BODY*>(lock.body()));
}

// --- copying, moving and erasing a solid together with its history

ErrorStatus VxDbImp3dSolid::copyFrom(const VxRxObject* other)
{
  assertWriteEnabled();
  const VxDb3dSolid* const source = VxDb3dSolid::cast(other);
  if (!source)
    return Velt::WrongKind;
  const auto& from = *source->imp();
  // The link to the history is left out here, because each history has one solid as its owner.
  // clone gives the copy a history of its own.
  m_highlightedPrimitives = from.m_highlightedPrimitives;
  m_primitivesHighlighted = from.m_primitivesHighlighted;
  m_gizmo = from.m_gizmo;
  return VxDbImpModelerGeometry::copyFrom(other);
}

VxDbObject* VxDbImp3dSolid::clone()
{
  VxDbObject* const copy = VxDbImpModelerGeometry::clone();
  if (VxDbDisableSHCloning::isDisabled())
    return copy;
  auto* const solid = VxDb3dSolid::cast(copy);
  // The cloned history is held by pointer until the copy enters a database, when connectToStub
  // posts it.
  if (const OpenedHistory history(m_history, VxDb::kForRead); solid && history)
    if (auto* const cloned = vxrxCast<VxDbShHistory>(history->clone()))
      solid->imp()->m_history.set(cloned, true);
  return copy;
}

void VxDbImp3dSolid::connectToStub(VxDbStub* stub, bool flag)
{
  VxDbImpModelerGeometry::connectToStub(stub, flag);
  // The base class has to connect first, since postHistory asks for the solid's database and
  // object id. A link that already has an id is skipped, so no history is posted twice.
  if (m_history.id().isNull() && m_history.object())
    postHistory();
}

ErrorStatus VxDbImp3dSolid::transformBy(const VxGeMatrix3d& matrix)
{
  if (staysInPlace())
    return Velt::Ok;
  const ErrorStatus status = VxDbImpModelerGeometry::transformBy(matrix);
  if (status || m_history.isNull() || isUndoing())   // an undo moves the history by a record of its own
    return status;
  ErrorStatus result = Velt::Ok;
  {
    // The block closes the history again before collectPersSubentNamingData and the purge open it
    // for themselves.
    const OpenedHistory history(m_history, VxDb::kForWrite, true);
    if (!history)
      return history.status();
    result = history->transformBy(matrix);
  }
  VxArray<UInt32> steps, persSubents;
  // A negative determinant means a mirroring: scaling by (-1, 1, 1) gives -1, while a rotation
  // gives 1. In the second case the arrays stay empty and the names are left alone.
  if (matrix.det() < 0)
    collectPersSubentNamingData(steps, persSubents);
  // If the names of the steps cannot be mirrored, the history is given up and the solid stays as a
  // plain body. The caller still gets the status of the move.
  if (!steps.isEmpty() && !StepNames::mirror(ownOrWorkingDatabase(this), steps))
    stopRecordingAndPurgeHistory();
  return result;
}

ErrorStatus VxDbImp3dSolid::subSwapIdWith(const VxDbObjectId& other, bool swapXData, bool swapExtDict)
{
  if (const ErrorStatus status = VxDbImpModelerGeometry::subSwapIdWith(other, swapXData, swapExtDict))
    return status;
  const VxDbObjectOpenGuard otherObject(other, VxDb::kForRead, true);
  if (otherObject.openStatus())
    return otherObject.openStatus();
  // The cast below is valid only if both solids are of the same class.
  if (otherObject->isA() != self()->isA())
    return Velt::DifferentClasses;
  const VxDbOwnedObjectHolder& otherLink = static_cast<VxDbImp3dSolid*>(otherObject->imp())->m_history;
  // Both histories are opened before either gets a new owner, so a failed opening leaves both
  // owners as they were. An empty link is no error: that side is just skipped.
  const OpenedHistory theirs(otherLink, VxDb::kForWrite, true), own(m_history, VxDb::kForWrite, true);
  if (!otherLink.id().isNull() && !theirs)
    return theirs.status();
  if (!m_history.id().isNull() && !own)
    return own.status();
  ErrorStatus status = Velt::Ok;
  if (own)
    status = own->setOwnerId(other);
  if (theirs && !status)
    status = theirs->setOwnerId(objectId());
  return status;
}

ErrorStatus VxDbImp3dSolid::subClose()
{
  // The mark is read before the base class closes the solid and acted on only after that has
  // succeeded.
  const bool checksNaming = hasNamingCheckMark();
  if (const ErrorStatus status = VxDbImpModelerGeometry::subClose())
    return status;
  if (isGraphicsModified())
  {
    m_highlightedPrimitives.removeAll();
    m_highlightedSubents.removeAll();
    m_primitivesHighlighted = false;
  }
  // An undo stops here: it makes no new revision id, names no parts and does not touch the
  // history.
  if (isUndoing())
    return Velt::Ok;
  if (isModifyingWriteClose())
  {
    revisionGuid().enable(self(), true);
    revisionGuid().generateDifferent(self());
  }
  if (checksNaming)
    insureNamingDataOnClose();
  if (m_history.id().isNull() || !(isErasing() || isUnErasing()))
    return Velt::Ok;
  const OpenedHistory history(m_history, VxDb::kForWrite, true);
  // The history follows its solid both ways: the argument is true when the solid is erased and
  // false when it is brought back.
  return history ? history->erase(isErasing()) : history.status();
}
