// Booleans of solids, tests for interference, and the division of solids into separate volumes.

#include "body/bodyMerging.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"
#include "solhist/dbImpShHistory.h"

using Velt::ErrorStatus;

namespace {

enum TextId { NotClosed = 8188 };

// A solid without a body does not count as open, so booleanOper() lets empty solids through to
// combine().
bool holdsOpenBody(VxDbImp3dSolid& solid)
{
  const VxDbKelBodyLockGuard lock(solid);
  return lock.body() && !VxDbKel::isClosedSolid(lock.body());
}

// Treats an empty solid as the empty set.
ErrorStatus combine(VxDb::BoolOperType operation, BODY*& blank, BODY*& tool)
{
  // The test relies on kBoolUnite and kBoolSubtract being the lowest and highest valid values of
  // the enum.
  if (operation < VxDb::kBoolUnite || operation > VxDb::kBoolSubtract)
    return Velt::KernelFailure;
  if (blank && tool)
    return VxModeler::VxApp::combineAndMergeFaces(operation, tool, blank) ? Velt::KernelFailure : Velt::Ok;
  // The result belongs in blank. Uniting nothing with B swaps B into it, and intersecting A with
  // nothing deletes A and clears the caller's pointer. Subtraction needs no work here: A minus
  // nothing stays A, and nothing minus B stays empty.
  if (operation == VxDb::kBoolUnite && !blank)
    std::swap(blank, tool);
  else if (operation == VxDb::kBoolIntersect && blank)
    VxModeler::Base::deleteEntity(std::exchange(blank, nullptr));
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImp3dSolid::booleanOper(VxDb::BoolOperType operation, VxDb3dSolid* other)
{
  if (!other || other == self())
    return Velt::InvalidInput;
  auto& tool = *other->imp();
  assertWriteEnabled(false, false);
  tool.assertWriteEnabled(false, false);
  if (holdsOpenBody(*this) || holdsOpenBody(tool))
  {
    showMessage(NotClosed);
    return Velt::InvalidInput;
  }
  // The shortcut is tried only if neither solid has a history, because it returns before any of
  // the code that records or purges steps.
  if (operation == VxDb::kBoolUnite && m_history.isNull() && tool.m_history.isNull() && uniteDisjoint(tool))
    return Velt::Ok;
  assertWriteEnabled();
  tool.assertWriteEnabled();
  // One recording solid is enough: the other then gets a history too, so that its steps can be
  // moved.
  if (recordsSteps() || tool.recordsSteps())
    return booleanByHistory(operation, tool);

  // A solid that seems empty may have a body that cannot be read now. Then keep its history, too.
  const bool wasEmpty = isNull();
  if (const ErrorStatus status =
        combineBodies(*this, tool, [operation](BODY*& blank, BODY*& used) { return combine(operation, blank, used); }))
    return status;
  if (!wasEmpty || !isNull())
  {
    // The bodies were combined without a step, so the recorded steps would no longer lead to the
    // present body.
    stopRecordingAndPurgeHistory();
    shapeEdited();
  }
  return Velt::Ok;
}

// Moves the steps of the other solid into this solid's history, and appends a step that combines both.
ErrorStatus VxDbImp3dSolid::booleanByHistory(VxDb::BoolOperType operation, VxDbImp3dSolid& tool)
{
  // With 4 steps here and 3 in the tool, room is needed for 4 more: the 3 that move and the one
  // that combines.
  if (const ErrorStatus status = checkHistoryNodeLimit(historyNodeCount(), tool.historyNodeCount() + 1))
    return status;
  if (isNull() || tool.isNull())
    return Velt::KernelFailure;   // a step cannot hold an empty body
  const bool shows = showHistory() || tool.showHistory();
  const CurrentLook look(*this);
  // Collects the solids whose history starts in this call, so that refuse() purges those and
  // leaves older histories alone.
  std::vector<VxDbImp3dSolid*> begun;
  const auto refuse = [&](ErrorStatus status) {
    for (VxDbImp3dSolid* const solid : begun)
      solid->purgeHistoryGraph();
    return status;
  };
  for (VxDbImp3dSolid* const solid : {this, &tool})
  {
    // The count has to be read before recordPresentBody() adds the first node. Entering the solid
    // first also covers a recording that fails halfway.
    if (solid->historyNodeCount() == 0)
      begun.push_back(solid);
    // Both solids get this solid's current material as the fallback, the tool included.
    if (const ErrorStatus status = solid->recordPresentBody(look.material))
      return refuse(status);
  }
  KelOwner<BODY> result;
  ErrorStatus status = Velt::Ok;
  {
    const OpenedHistory own(m_history, VxDb::kForWrite), theirs(tool.m_history, VxDb::kForWrite);
    const VxDbKelBodyLockGuard ownBody(*this), theirBody(tool);
    BODY* made = nullptr;
    // The step runs only if both histories opened; otherwise the status of the one that did not is
    // returned, this solid's first.
    status = !own      ? own.status()
             : !theirs ? theirs.status()
                       : own->booleanOper(ownBody.body(), theirBody.body(), operation, *theirs, made);
    result.reset(made);
  }
  if (status)
    return refuse(status);
  look.giveTo(*this);
  setBody(std::move(result));
  // The tool ends up empty, since its steps and its volume now belong to this solid's history.
  tool.setBody(nullptr);
  tool.keepEdit();
  // Recording may have been on only in the tool, so it is switched on here explicitly.
  setRecordHistory(true);
  setShowHistory(shows);
  shapeEdited();
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::recordPresentBody(const VxDbObjectId& materialOfPlace)
{
  if (const ErrorStatus status = ensureHistory())
    return status;
  const OpenedHistory history(m_history, VxDb::kForWrite);
  if (!history)
    return history.status();
  const VxDbObjectId material = materialId().isNull() ? materialOfPlace : materialId();
  // A history that already has steps gets no second base body, only the colour and material, so
  // repeated calls do not add nodes.
  if (!history->isEmpty())
  {
    history->imp()->adoptColorAndMaterial(color(), material);
    return Velt::Ok;
  }
  const VxDbKelBodyLockGuard lock(*this);
  return history->createBrep(color(), material, lock.body());
}

ErrorStatus VxDbImp3dSolid::checkInterference(const VxDb3dSolid* other, bool createNew, bool& interferes,
                                              VxDb3dSolid*& common)
{
  // Set first, so that the early returns below report no interference. The pointer common is
  // written only when a new solid was really made, and the caller then owns it.
  interferes = false;
  if (!other)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard own(*this), theirs(*other->imp());
  if (!own.body() || !theirs.body())
    return Velt::Ok;
  if (!VxDbKel::isClosedSolid(own.body()) || !VxDbKel::isClosedSolid(theirs.body()))
    return Velt::InvalidInput;
  KelOwner<BODY> volume;
  if (const ErrorStatus status = intersectBodyCopies(theirs.body(), own.body(), volume))
    return status;
  // Solids without a common volume may yield either no body or an empty one, so both are tested.
  interferes = volume && !VxModeler::Topo::VxKelBody(volume.get()).isEmpty();
  if (!interferes || !createNew)
    return Velt::Ok;
  auto solid = std::make_unique<VxDb3dSolid>();
  const ErrorStatus status = solid->imp()->adoptBody(std::move(volume));
  if (!status)
    common = solid.release();
  return status;
}

ErrorStatus VxDbImp3dSolid::separateBody(VxArray<VxDb3dSolid*>& others)
{
  assertWriteEnabled();
  {
    const VxDbKelBodyLockGuard lock(*this);
    if (lock.body() && !VxDbKel::isClosedSolid(lock.body()))
      return Velt::InvalidInput;
    if (VxDbKel::getLumpsCount(lock.body()) < 2)
      return Velt::Ok;
  }
  // The work is done on a copy, so this solid keeps its body until replaceBody() after the last
  // possible failure.
  KelOwner<BODY> first = copyBody();
  VxArray<ENTITY*> lumps;
  if (const ErrorStatus status = VxModeler::VxApp::separateBody(first.get(), lumps))
    return status;
  std::vector<std::unique_ptr<VxDb3dSolid>> made;
  ErrorStatus status = Velt::Ok;
  // Starts at 1 because this solid itself takes back the first volume. Three lumps thus give two
  // new solids.
  for (int i = 1; i < lumps.length(); ++i)
  {
    made.push_back(std::make_unique<VxDb3dSolid>());
    const ErrorStatus installed = made.back()->imp()->adoptBody(KelOwner<BODY>(static_cast<BODY*>(lumps[i])));
    // The loop goes on after an error so that the remaining lumps still get an owner and are
    // freed. The first error is kept.
    status = status ? status : installed;
  }
  if (status)
    return Velt::KernelFailure;
  replaceBody(std::move(first));
  for (auto& solid : made)
    others.append(solid.release());
  return Velt::Ok;
}
