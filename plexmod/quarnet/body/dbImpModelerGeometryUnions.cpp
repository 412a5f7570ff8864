// Solids that stand apart, united one after the other: the last costs as little as the first. The undo log gets the number of
// lumps that there were instead of the body, and the extents are known.

#include "bodyMerging.h"
#include "dbFiler.h"
#include "dbImpModelerGeometry.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kernel/gatewayTopology.h"
#include "moveRecord.h"
#include "naming/dbAssocPersSubentManager.h"

using Velt::ErrorStatus;

// False when an undo would have to take back looks or names of its parts.
bool VxDbImpModelerGeometry::staysAsItIs(const BODY* body, const CurrentLook& look)
{
  if (color() != look.color || materialId() != look.material)
    return false;
  const bool isNamed = m_namedAt == m_changeCount || associativePersistenceIsOff() ||
                       VxDbAssocPersSubentManager::doesBodyHaveAllMandatoryPersSubentNamingData(body);
  if (isNamed)
    m_namedAt = m_changeCount;
  return isNamed;
}

bool VxDbImpModelerGeometry::takeBeside(VxDbImpModelerGeometry& other)
{
  VxDbExtents all, added;
  {
    const CurrentLook look(*this);
    const VxDbKelBodyLockGuard own(*this), theirs(other);
    if (!own.body() || !theirs.body() || !staysAsItIs(own.body(), look) || !other.staysAsItIs(theirs.body(), look) ||
        !VxModeler::VxApp::standApart(const_cast<BODY*>(own.body()), const_cast<BODY*>(theirs.body())) ||
        geomExtents(all) || other.geomExtents(added))
      return false;
  }
  assertWriteEnabled(false, true);
  BODY* body = getLockedWritableKELBody();
  // First, so that the union is undone as a change of this solid, with what happens to the other one.
  if (VxDbDwgFiler* const filer = undoFiler())
  {
    filer->writeAddress(self()->isA());
    filer->writeInt16(unionRecordCode);
    filer->writeInt32(VxDbKel::getLumpsCount(body));
  }
  const ErrorStatus status =
    other.changeBody([&](BODY*& tool) { return VxModeler::VxApp::booleanBodies(VxDb::kBoolUnite, tool, body); });
  if (status)
  {
    unlockWritableKELBody();
    return false;
  }
  commitWritableKELBody();
  modified(true, false, true);
  all.addExt(added);
  m_extents = all;
  m_namedAt = m_changeCount;
  return true;
}

ErrorStatus VxDbImpModelerGeometry::leaveFirstLumps(VxDbDwgFiler* filer)
{
  Int32 count = 0;
  if (const ErrorStatus status = filer->readInt32(count))
    return status;
  assertWriteEnabled();
  const ErrorStatus status = VxModeler::VxApp::leaveFirstLumps(getLockedWritableKELBody(), count);
  commitWritableKELBody();
  modified(true, false, false);   // the revision of before is there already
  return status;
}
