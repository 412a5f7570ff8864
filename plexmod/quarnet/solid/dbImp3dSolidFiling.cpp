// Reading and writing of solids. The id of the history follows the fields that all entities with a body have in common. Files of
// releases before 26 have no field for it: there the history is kept in round-trip sections (solidRoundTrip.h).

#include "dbImp3dSolid.h"

#include "dbDataStore.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbFile.h"
#include "dbServices.h"
#include "fileRelease.h"
#include "hostHelpers.h"
#include "rxVariables.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSweep.h"
#include "solhist/nodes/dbShWedge.h"
#include "solidRoundTrip.h"

using Velt::ErrorStatus;

namespace {

constexpr int kFirstWithHistory = 26;
// From this release on, bodies are in records of their own, and histories need no clean-up after reading.
constexpr int kFirstWithRecords = 30;
constexpr int kHistoryCode = 350;
const wchar_t* const kSubclassMarker = L"VxDb3dSolid";
const wchar_t* const kDeferredSection = L"VELT_SOLID_DEFERRED_EVAL";

bool isSwitchedOn(const wchar_t* name)
{
  return VxRxVariablesDictionary::getInt16(VxRxVariablesDictionary::get()->getVariable(name), 0) == 1;
}

bool isPersistenceOff()
{
  return hostAppServices() && hostAppServices()->associativePersistenceOff();
}

}   // namespace

ErrorStatus VxDbImp3dSolid::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const ErrorStatus status = VxDbImpModelerGeometry::dwgOutFields(filer))
    return status;
  if (FileRelease(*filer).version < kFirstWithHistory)
    return Velt::Ok;
  filer->writeHardOwnershipId(m_history.id());
  if (filer->filerType() != VxDb::kFileFiler)
  {
    filer->writeBool(m_gizmo.hasOnlyVertices);
    filer->writeUInt32(m_gizmo.mode);
  }
  return filer->filerStatus();
}

ErrorStatus VxDbImp3dSolid::dwgInFields(VxDbDwgFiler* filer)
{
  if (const ErrorStatus status = VxDbImpModelerGeometry::dwgInFields(filer))
    return status;
  if (filer->auditInfo() && !isWorthRecovering())
  {
    filer->auditInfo()->errorsFound(1);
    return Velt::BadRecord;
  }
  const int version = FileRelease(*filer).version;
  const VxDb::FilerType type = filer->filerType();
  const bool isFile = type == VxDb::kFileFiler;
  const bool isInSections = isFile && takeHistoryFromSections(version);
  if (isFile && version >= kFirstWithRecords && database() && vxdbiDSLoadFailed(database()))
    ++database()->imp()->bodiesLostWithDataStore;

  if (version >= kFirstWithHistory)
  {
    VxDbObjectId history;
    filer->readHardOwnershipId(history);
    // A copy does not take over the history of its source, and keeps its own.
    if (!isInSections && type != VxDb::kCopyFiler && !(isFile && isOfAnotherSolid(history)))
      m_history.set(history);
    if (!isFile)
    {
      filer->readBool(m_gizmo.hasOnlyVertices);
      filer->readUInt32(m_gizmo.mode);
    }
  }
  if (isFile)
    takeHistoryFrom(HistorySections::Trevok);
  if (isFile && !m_history.isNull() && version < kFirstWithRecords)
    tidyHistoryAfterRead(database(), objectId());
  return filer->filerStatus();
}

// --- histories that come in sections

// True if another solid owns the history. A damaged record may refer to such a history, which would then be erased together with
// this solid.
bool VxDbImp3dSolid::isOfAnotherSolid(const VxDbObjectId& history) const
{
  const VxDbObjectId owner = history.ownerId();
  return !owner.isNull() && owner != objectId() && owner.objectClass() &&
         owner.objectClass()->isDerivedFrom(VxDb3dSolid::desc());
}

void VxDbImp3dSolid::adoptHistory(const VxDbObjectId& history)
{
  if (isOfAnotherSolid(history))
    return;
  m_history.set(history);
  checkHistoryAfterRead(database(), objectId());
}

// Takes the history from its round-trip sections. True if the sections were there, even if they belong to another solid.
bool VxDbImp3dSolid::takeHistoryFrom(HistorySections sections)
{
  VxDbObjectId history;
  if (!yankHistorySections(*self(), sections, history))
    return false;
  if (!history.isNull())
    adoptHistory(history);
  return true;
}

bool VxDbImp3dSolid::takeHistoryFromSections(int version)
{
  if (isPersistenceOff())
  {
    VxXrecRoundTrip::putSectionInt8(self(), kDeferredSection, 1);   // lets a later session read the sections
    return false;
  }
  Int8 deferred = 0;
  VxXrecRoundTrip::yankSectionInt8(self(), kDeferredSection, deferred);
  return (version < kFirstWithHistory || deferred) && takeHistoryFrom(HistorySections::EarlierRelease);
}

ErrorStatus VxDbImp3dSolid::preDwgToVersion(VxDbDwgFiler* filer)
{
  const ErrorStatus status = VxDbImpModelerGeometry::preDwgToVersion(filer);
  return status ? status : sendHistoryInSections(FileRelease(*filer).version);
}

ErrorStatus VxDbImp3dSolid::preDxfToVersion(VxDbDxfFiler* filer)
{
  const ErrorStatus status = VxDbImpModelerGeometry::preDxfToVersion(filer);
  return status ? status : sendHistoryInSections(FileRelease(*filer).version);
}

ErrorStatus VxDbImp3dSolid::sendHistoryInSections(int version)
{
  return version < kFirstWithHistory ? putHistorySections(*self(), HistorySections::EarlierRelease, m_history.id())
                                     : ErrorStatus(Velt::Ok);
}

Int32 VxDbImp3dSolid::trevokRoundTripCode(void*, void*, void*)
{
  constexpr Int32 kNeeded = 10;
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history && history->hasPeriodicLoft() ? kNeeded : 0;
}

ErrorStatus VxDbImp3dSolid::prepareTrevokRoundTrip(void* first, void* second, void* third)
{
  if (trevokRoundTripCode(first, second, third) == 0)
    return Velt::NotApplicable;
  const ErrorStatus status = putHistorySections(*self(), HistorySections::Trevok, m_history.id());
  if (!status)
    m_history.reset();
  return status;
}

// --- DXF

ErrorStatus VxDbImp3dSolid::dxfOutFields(VxDbDxfFiler* filer)
{
  const ErrorStatus status = VxDbImpModelerGeometry::dxfOutFields(filer);
  if (status || FileRelease(*filer).version < kFirstWithHistory)
    return status;
  filer->writeItem(100, kSubclassMarker);
  return filer->writeItem(kHistoryCode, m_history.id());
}

ErrorStatus VxDbImp3dSolid::dxfInFields(VxDbDxfFiler* filer)
{
  constexpr int kMissingGroupText = 9005;
  if (VxDbImpModelerGeometry::dxfInFields(filer))
    return filer->filerStatus();
  const int version = FileRelease(*filer).version;
  if (version < kFirstWithHistory || (filer->filerType() == VxDb::kBagFiler && filer->atEndOfFile()))
    return Velt::Ok;
  if (!filer->atSubclassData(kSubclassMarker))
    return filer->filerStatus();
  bool found = false;
  resbuf item;
  ErrorStatus status = Velt::Ok;
  while (!(status = filer->readItem(&item)) && item.type == kHistoryCode)
  {
    m_history.set(filer->objectId(item));
    found = true;
  }
  if (!status)
    filer->pushBackItem();
  else if (status != Velt::EndOfObject)
    return Velt::KernelFailure;
  if (!found)
    return filer->setError(Velt::MissingGroup, loadResourceString(kMissingGroupText).c_str(), kHistoryCode);
  return filer->filerStatus();
}

ErrorStatus VxDbImp3dSolid::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  const ErrorStatus status = VxDbImpModelerGeometry::postDxfInObjectsFromVersion(filer);
  if (status)
    return status;
  if (isOfAnotherSolid(m_history.id()))
    m_history.reset();
  takeHistoryFromSections(FileRelease(*filer).version);
  takeHistoryFrom(HistorySections::Trevok);
  if (!m_history.isNull() && FileRelease(*filer).version < kFirstWithRecords)
    tidyHistoryAfterRead(database(), objectId());
  return Velt::Ok;
}

// --- recovery and audit

// True if a solid from a damaged drawing is worth keeping: it has a body, or its history may be able to rebuild one.
bool VxDbImp3dSolid::isWorthRecovering()
{
  return !isNull() || (self()->isA() == VxDb3dSolid::desc() && !isPersistenceOff() && isSwitchedOn(L"RECOVER3DSOLIDS"));
}

ErrorStatus VxDbImp3dSolid::audit(VxDbAuditInfo* info)
{
  constexpr int kBodyPass = 2;
  if (!info)
    return Velt::InvalidInput;
  const ErrorStatus status = VxDbImpModelerGeometry::audit(info);
  return info->pass() == kBodyPass && self()->isA() == VxDb3dSolid::desc() ? auditBody(*info) : status;
}

ErrorStatus VxDbImp3dSolid::auditBody(VxDbAuditInfo& info)
{
  if (!isNull())
    return recoverFromOldSweep(info);
  const auto report = [&](const wchar_t* result) { info.printError(self(), L"KEL body", L"missing", result, L""); };
  info.errorsFound(1);
  if (!info.fixErrors())
  {
    report(L"\n    Body not regenerated from definition data\n");
    return Velt::ErrorsLeft;
  }
  if (reevaluateHistory(true, nullptr) || isNull())
    return Velt::CannotFix;
  info.errorsFixed(1);
  report(L"\n    Body regenerated from definition data\n");
  return recoverFromOldSweep(info);
}

// Earlier releases built extruded, revolved and swept solids and wedges differently, so that a rebuild would change them. If the
// user has asked for it (RECOVERSOLIDSWEEPS), such a solid keeps its body and loses its history.
ErrorStatus VxDbImp3dSolid::recoverFromOldSweep(VxDbAuditInfo& info)
{
  constexpr int kFirstAlike = 32, kFirstMaintenanceAlike = 76;
  const VxDbDatabase* const drawing = database();
  if (!info.fixErrors() || isPersistenceOff() || !hostServicesGlobals()->recovering ||
      !isSwitchedOn(L"RECOVERSOLIDSWEEPS") || !drawing || drawing->originalFileVersion() >= kFirstAlike ||
      drawing->originalFileMaintenanceVersion() >= kFirstMaintenanceAlike)
    return Velt::Ok;
  bool isOld = false;
  {
    const OpenedStep step(*this, idOfStep(), VxDb::kForRead);
    for (const VxRxClass* const kind :
         {VxDbShExtrusion::desc(), VxDbShRevolve::desc(), VxDbShSweep::desc(), VxDbShWedge::desc()})
      isOld = isOld || (step && step->isA()->isDerivedFrom(kind));
  }
  if (!isOld)
    return Velt::Ok;
  info.errorsFound(1);
  if (purgeHistoryGraph())
    return Velt::Ok;
  eraseHistory();
  info.errorsFixed(1);
  info.printError(self(), L"Old swept-solid with history", L"needs recovery",
                  L"\n     Existing solid geometry kept and sweep-history removed\n", L"");
  return Velt::Ok;
}
