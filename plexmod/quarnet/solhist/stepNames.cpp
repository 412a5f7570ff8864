/*
 * Looks up the drawing's naming manager for each call, opens it for writing and passes the step
 * number on. Without a manager the calls do nothing, and naming a body still succeeds. Both ways
 * of naming a body go through the overload with a function, which first makes sure that the
 * manager knows the step.
 */
#include "stepNames.h"

#include "dbOpen.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"

using Velt::ErrorStatus;

namespace {

using Manager = VxDbObjectPointer<VxDbAssocPersSubentManager>;

VxDbObjectId managerOf(VxDbDatabase* drawing)
{
  return drawing && !associativePersistenceIsOff() ? VxDbAssocPersSubentManager::getInstanceFromDatabase(drawing, true)
                                                   : VxDbObjectId();
}

void bringBack(VxDbAssocPersSubentManager& manager, UInt32 step)
{
  // The number must exist again before the manager is told that it belongs to a solid.
  manager.insureStepIdExists(step);
  manager.reportSolidId(step);
}

}   // namespace

UInt32 StepNames::create(VxDbDatabase* drawing)
{
  const Manager manager(managerOf(drawing), VxDb::kForWrite);
  const UInt32 step = manager ? manager->createNewStep(true) : 0;
  // 0 means that there is no number, so it is never reported as a solid's.
  if (step)
    manager->reportSolidId(step);
  return step;
}

void StepNames::remove(VxDbDatabase* drawing, UInt32 step)
{
  if (const Manager manager(managerOf(drawing), VxDb::kForWrite); manager)
    manager->deleteStep(step);
}

void StepNames::restore(VxDbDatabase* drawing, UInt32 step)
{
  if (const Manager manager(managerOf(drawing), VxDb::kForWrite); manager)
    bringBack(*manager.object(), step);
}

// The step may have been removed with another solid that shared it, so it is registered again if needed.
ErrorStatus StepNames::nameBody(VxDbDatabase* drawing, UInt32 step, const GiveNames& giveNames)
{
  const VxDbObjectId id = step ? managerOf(drawing) : VxDbObjectId();
  // A missing number or manager is no error, but a manager that exists and cannot be opened is,
  // and its status goes to the caller.
  if (id.isNull())
    return Velt::Ok;
  const Manager manager(id, VxDb::kForWrite);
  if (!manager)
    return manager.status();
  if (!manager->isValidStep(step))
    bringBack(*manager.object(), step);
  // The manager stays open for writing during this call. Ok says only that the function ran, since
  // it returns nothing.
  giveNames(*manager.object());
  return Velt::Ok;
}

ErrorStatus StepNames::nameBody(VxDbDatabase* drawing, UInt32 step, BODY* body)
{
  return nameBody(drawing, step,
                  [=](VxDbAssocPersSubentManager& manager) { manager.reevaluatePrimitive(step, false, body); });
}

ErrorStatus StepNames::completeNames(VxDbDatabase* drawing, UInt32 step, BODY* body)
{
  return nameBody(drawing, step,
                  [=](VxDbAssocPersSubentManager& manager) { manager.reevaluatePrimitive(step, true, body); });
}

bool StepNames::mirror(VxDbDatabase* drawing, const VxArray<UInt32>& steps)
{
  const Manager manager(VxDbAssocPersSubentManager::getInstanceFromDatabase(drawing, false), VxDb::kForWrite);
  if (manager)
    manager->mirrorStepIds(steps, true);
  return bool(manager);
}
