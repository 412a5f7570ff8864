// The persistent names of the faces, edges and vertices of a body.

#include "dbImpModelerGeometry.h"

#include "assocClone.h"
#include "assocManager.h"
#include "dbDatabase.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"
#include "naming/dbAssocPersSubentManagerCloner.h"
#include "namingKel.h"

using Velt::ErrorStatus;

// Has naming data made for the body when a real edit closes. Closing after an erase, an unerase or
// an undo does not count as one.
void VxDbImpModelerGeometry::insureNamingDataOnClose()
{
  m_namingCheck = false;
  VxDbDatabase* const drawing = database();
  const bool isPlainChange = isModifyingWriteClose() && !isErasing() && !isUnErasing() && !isCurrentlyUndoing();
  // Any one of these is enough to hold the naming back: deep cloning in progress or disabled,
  // notifications disabled, an action being evaluated, or network evaluation disabled.
  const bool isHeldOff = VxDbAssocDeepCloning::isInProgress() || VxDbAssocDeepCloning::isDisabled() ||
                         VxDbAssocDependencyNotificationDisabler::isDisabled() ||
                         VxDbAssocManager::isActionEvaluationInProgress(drawing) ||
                         VxDbAssocManager::isNetworkEvaluationDisabled(drawing);
  if (drawing && isPlainChange && !isHeldOff && drawing->xrefBlockId().isNull())
    VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(drawing, self(), false);
}

// Gathers the step ids found in the body and then the one kept for the entity itself. They are
// appended, so what the caller already has in the list stays.
void VxDbImpModelerGeometry::collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>&)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body() || associativePersistenceIsOff())
    return;
  std::vector<uint32_t> steps;
  PersSubentNaming::KELInterface::getAllStepIdsFromBody(lock.body(), steps);
  for (const uint32_t step : steps)
    stepIds.append(step);
  // Zero means that the entity has no step id of its own.
  if (const UInt32 own = VxDbAssocPersSubentManager::getStepIdForObject(self(), false, true))
    stepIds.append(own);
}

void VxDbImpModelerGeometry::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner)
{
  if (isNull() || associativePersistenceIsOff())
    return;
  assertWriteEnabled();
  // The guard is a temporary that lives until the end of this statement. The write lock covers the
  // remapping in the body and is gone before the ids kept at the entity are cloned.
  cloner->remapStepIdsInClonedBody(VxDbKelBodyLockGuard(*this, false).writableBody());
  VxDbAssocPersSubentManager::cloneUsedIdsAtObject(self(), cloner, VxString());
  VxDbAssocPersSubentManager::cloneStepIdAtObject(self(), cloner);
}
