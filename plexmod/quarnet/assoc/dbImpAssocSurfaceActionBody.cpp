/*
 * Keeps the link from an action to the surface it writes, the step number under which that
 * surface's parts are named, and the values that travel with the action into a drawing. The
 * surface is reached through a single dependency, which is created on demand and then attached,
 * detached or re-attached. The step is held both here and as a used id of the parent action, so
 * changes to it go through `setActionStepId` and `removeActionStepId`, except when filing or
 * cloning. Erasing gives up both the objects and the step before the base class erases the body.
 */
#include "dbImpAssocSurfaceActionBody.h"

#include "copiedTogether.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManagerCloner.h"
#include "naming/openNamingManager.h"
#include "runningEvaluation.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;

// --- the resulting surface

VxDbObjectId VxDbImpAssocSurfaceActionBody::resultingSurfaceDep(bool createIfNone, bool writeOnly)
{
  if (!createIfNone || !m_resultingSurfaceDep.isNull())
    return m_resultingSurfaceDep;
  assertWriteEnabled();
  // An action that makes the surface does not read it, and its dependency is ordered with kFirst.
  // An action that edits in place both reads and writes it, with order 0.
  publicSelf()->addDependency(nullptr, nullptr, !writeOnly, true, writeOnly ? VxDbAssocDependency::kFirst : 0,
                              m_resultingSurfaceDep);
  return m_resultingSurfaceDep;
}

VxDbObjectId VxDbImpAssocSurfaceActionBody::resultingSurface() const
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(m_resultingSurfaceDep);
  return dependency ? dependency->dependentOnObject() : VxDbObjectId();
}

ErrorStatus VxDbImpAssocSurfaceActionBody::setResultingSurface(const VxDbObjectId& surface, bool writeOnly)
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(resultingSurfaceDep(true, writeOnly), VxDb::kForWrite);
  if (!dependency)
    return dependency.status();
  const ErrorStatus status = dependency->detachFromObject();
  // A null surface ends here after the detach: the dependency stays, attached to nothing, and
  // `resultingSurface` finds no object through it.
  return status || surface.isNull() ? status : dependency->attachToObject(VxDbCompoundObjectId(surface));
}

ErrorStatus VxDbImpAssocSurfaceActionBody::scheduleToBeErasedByNextEvaluation()
{
  // The mark makes the action run again; with no surface attached, that run cannot succeed.
  publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
  return setResultingSurface(VxDbObjectId(), true);
}

void VxDbImpAssocSurfaceActionBody::setIsSemiAssociative(bool semiAssociative)
{
  // Setting the same value returns before the write check, so it also works on a body that is open
  // only for reading.
  if (m_isSemiAssociative == semiAssociative)
    return;
  assertWriteEnabled();
  m_isSemiAssociative = semiAssociative;
}

// Sends no notifications, because this is not a move by the user.
ErrorStatus VxDbImpAssocSurfaceActionBody::transformEntityAfterInitialCreation(VxDbEntity* entity) const
{
  if (!entity)
    return Velt::InvalidInput;
  // Stays in force until the function returns, and so covers `transformBy`. With notifications,
  // `notificationOverride` would transform the constants and sizes of the action as well.
  const VxDbAssocTransformByNotifierEnabler quiet(false);
  return hasTransformAfterInitialCreation() ? entity->transformBy(m_transform) : Velt::Ok;
}

// --- the step

UInt32 VxDbImpAssocSurfaceActionBody::getActionStepId(bool createIfNone)
{
  if (!createIfNone || m_stepId)
    return m_stepId;
  const OpenNamingManager manager(database());
  if (const UInt32 step = manager ? manager->createNewStep(true) : 0)
    setActionStepId(step);
  // Reads the member again because creating or setting the step can fail; the result is then still
  // 0.
  return m_stepId;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::setActionStepId(UInt32 step)
{
  // Without this test, the call below would delete the very step that is to be set.
  if (step == m_stepId)
    return Velt::Ok;
  // Must come before the assignment, because it works on the number in `m_stepId`, which still has
  // to be the old one.
  removeActionStepId();
  const VxDbObjectPointer<VxDbObject> writing(objectId(), VxDb::kForWrite);
  if (!writing)
    return writing.status();
  assertWriteEnabled();
  m_stepId = step;
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction(), VxDb::kForWrite);
  return action ? Manager::addUsedIdToObject(action.object(), step, VxString()) : action.status();
}

// True if the action names parts by the step of the surface itself. The surface keeps that step, and the names, when it
// loses the action.
bool VxDbImpAssocSurfaceActionBody::resultingSurfaceBearsStep() const
{
  const VxDbObjectPointer<VxDbObject> surface(resultingSurface(), VxDb::kForRead, true);
  // Asks for the step without giving the surface one. The caller has ruled out step 0, so a
  // surface without a step never matches.
  return surface && Manager::getStepIdForObject(surface.object(), false, true) == m_stepId;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::removeActionStepId()
{
  if (!m_stepId || !database())
    return Velt::Ok;
  const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromDatabase(database(), false), VxDb::kForWrite);
  if (manager && !resultingSurfaceBearsStep())
    manager->deleteStep(m_stepId);
  if (const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction(), VxDb::kForWrite, true); action)
    Manager::removeUsedIdFromObject(action.object(), m_stepId, VxString());
  const VxDbObjectPointer<VxDbObject> writing(objectId(), VxDb::kForWrite, true);
  assertWriteEnabled();
  // Cleared last, since the comparison with the surface, the deletion and the removal of the used
  // id all need the number.
  m_stepId = 0;
  return Velt::Ok;
}

// Names parts by the step of the surface from now on. A surface of the drawing gets a step if it has none; a substitute
// has the step of its original.
void VxDbImpAssocSurfaceActionBody::takeStepIdOf(VxDbEntity* surface)
{
  // If the action has step 5 and its surface step 8, step 5 is deleted and the action takes 8. A
  // later `removeActionStepId` then finds 8 on the surface and leaves it in the manager.
  if (const UInt32 step = Manager::getStepIdForObject(surface, true, true))
    setActionStepId(step);
}

ErrorStatus VxDbImpAssocSurfaceActionBody::collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                                               VxArray<UInt32>& persSubentIds)
{
  VxDbImpAssocActionBody::collectPersSubentNamingDataOverride(stepIds, persSubentIds);
  if (m_stepId)
    stepIds.append(m_stepId);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner)
{
  assertWriteEnabled();
  VxDbImpAssocActionBody::clonePersSubentNamingDataOverride(cloner);
  // Assigned directly. `setActionStepId` would first remove the old number, which in a copy is
  // still the step of the original.
  if (m_stepId)
    m_stepId = cloner->cloneStep(m_stepId);
  return Velt::Ok;
}

// --- values

ErrorStatus VxDbImpAssocSurfaceActionBody::setNumber(const wchar_t* name, const VxDbEvalVariant& value,
                                                     const VxString& expression, const VxString& evaluatorId, int index)
{
  VxString message;
  return publicSelf()->setValueParam(name, value, expression, evaluatorId, message, true, index);
}

double VxDbImpAssocSurfaceActionBody::number(const wchar_t* name, int index) const
{
  VxString expression, evaluatorId;
  return number(name, expression, evaluatorId, index);
}

double VxDbImpAssocSurfaceActionBody::number(const wchar_t* name, VxString& expression, VxString& evaluatorId,
                                             int index) const
{
  VxDbEvalVariant value;
  double number = 0;
  // A failed lookup and a value that is not a number both give 0, so the result alone does not
  // tell them from a stored 0.
  return publicSelf()->getValueParam(name, value, expression, evaluatorId, index) || !value.getNumber(number) ? 0
                                                                                                              : number;
}

// --- grips. The base has none.

ErrorStatus VxDbImpAssocSurfaceActionBody::getGripPoints(VxArray<VxDbGripData*>&, double, int, const VxGeVector3d&, int)
{
  return Velt::NothingToOffer;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::getGripPoints(VxGePoint3dArray&, VxArray<int>&, VxArray<int>&)
{
  return Velt::NothingToOffer;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::moveGripPoints(const VxArray<void*>&, const VxGeVector3d&, int)
{
  // Only sets the flag; derived classes do the moving. While it is set,
  // `isChangingAgainstAssociativity` and `isDraggedWithItsInputs` return false.
  setGripEditingResultingSurface();
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::moveGripPoints(const VxArray<int>&, const VxGeVector3d&)
{
  setGripEditingResultingSurface();
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::moveStretchPoints(const VxArray<int>&, const VxGeVector3d&)
{
  return Velt::NothingToOffer;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::getGripEntityUCS(const void*, VxGeVector3d&, VxGePoint3d&, VxGeVector3d&)
{
  return Velt::NothingToOffer;
}

// --- copying, erasing and filing

// Copies the action if all entities with which it works are copied. So the copies depend on each other as the originals
// do.
ErrorStatus VxDbImpAssocSurfaceActionBody::addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping,
                                                                             VxArray<VxDbObjectId>& ids)
{
  if (isCopiedWithAllEntities(*publicSelf(), mapping))
    ids.append(publicSelf()->parentAction());
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::makeDependencyConstant(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
  if (!dependency)
    return dependency.status();
  dependency->detachFromObject();
  // The dependency is only marked here, not erased. It is already detached, so it no longer ties
  // the action to the object in the meantime.
  dependency->setStatus(VxDbAssocStatus::toErase);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::subErase(bool erasing)
{
  // Undo restores the other objects from its own records, so releasing them here as well would
  // interfere. Restoring an erased body releases nothing either.
  if (!isUndoing() && erasing)
  {
    releaseObjectsOf(*publicSelf());
    removeActionStepId();
  }
  return VxDbImpAssocActionBody::subErase(erasing);
}

void VxDbImpAssocSurfaceActionBody::listLevel(VxDbFields& fields, const wchar_t* className)
{
  fields.beginClass(className);
  fields.version(90, UInt16(0));
}

void VxDbImpAssocSurfaceActionBody::listFields(VxDbFields& fields)
{
  // One list serves both reading and writing, so the order and the codes of the fields are the
  // format of the drawing. Changing either makes existing records unreadable.
  VxDbImpAssocActionBody::listFields(fields);
  if (fields.isReading() && associativePersistenceIsOff())
    return fields.refuse(Velt::UnknownVersion);
  listLevel(fields, L"VxDbAssocSurfaceActionBody");
  fields.value(330, m_resultingSurfaceDep);
  fields.value(290, m_isSemiAssociative);
  fields.value(90, m_stepId);
  if (fields.isReading())
    Manager::notifyAboutReadId(database(), fields, m_stepId);
  // When writing, this tells whether a matrix follows. When reading, the filed value replaces it,
  // and false resets the matrix to identity instead of keeping the old one.
  bool hasTransform = hasTransformAfterInitialCreation();
  fields.value(290, hasTransform);
  if (hasTransform)
    fields.value(40, m_transform);
  else
    m_transform = VxGeMatrix3d::kIdentity;
  fields.valueAs<UInt16>(70, m_lastError);
}
