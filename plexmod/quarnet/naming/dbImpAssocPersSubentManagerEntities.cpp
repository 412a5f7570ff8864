// Names the parts of entities' bodies, so that others can refer to them.

#include "dbImpAssocPersSubentManager.h"

#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assocDependency.h"
#include "assocManager.h"
#include "body/dbImpModelerGeometry.h"
#include "dbAssocPersSubentManager.h"
#include "dbEntity.h"
#include "dbOpen.h"
#include "dbRevision.h"
#include "dbXref.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using ImpliedAction = VxDbAssocImpliedSurfaceOrSolidActionBody;
using StateBackup = VxDbAssocRestoreEntityStateActionBody;

namespace {

bool isNamed(const BODY* body)
{
  return Manager::doesBodyHaveAllMandatoryPersSubentNamingData(body);
}

// Naming is no change of the entity. But some dependencies wait until an action has changed it. These are told that it was changed
// directly: if the action does not exist any more, they would otherwise stop following the entity.
void tellWaitingReaders(const VxDbEntity& entity)
{
  VxArray<VxDbObjectId> readers;
  VxDbAssocDependency::getDependenciesOnObject(&entity, true, false, readers);
  for (const VxDbObjectId& id : readers)
    if (const VxDbObjectPointer<VxDbAssocDependency> reader(id);
        reader->status() == VxDbAssocStatus::changedThroughAction)
      reader->setStatus(VxDbAssocStatus::changedDirectly);
}

}   // namespace

// Names an entity of an external reference. The names belong to the manager of the referenced drawing, and are saved into its file.
ErrorStatus VxDbImpAssocPersSubentManager::insureReferencedEntityIsNamed(VxDbEntity* entity, BODY*& body, ENTITY*& part,
                                                                         Means means)
{
  VxDbXrefFileLocker file(entity->database());
  if (file.status())
    return file.status();
  ErrorStatus status = Velt::Ok;
  {
    const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromObject(entity->objectId(), true), VxDb::kForWrite);
    status = manager.status();
    if (manager)
    {
      VxDbImpAssocPersSubentManager& theirs = *manager->imp();
      theirs.m_servesOtherDrawing = true;
      status = theirs.insureEntityIsNamed(entity, body, part, means);
      theirs.m_servesOtherDrawing = false;
    }
  }
  if (status)
    file.doNotSaveBack();
  file.release();
  return status ? status : file.status();
}

// Returns the step under which the parts of the entity's body are named. 0 after a failure.
ErrorStatus VxDbImpAssocPersSubentManager::stepForBodyOf(VxDbEntity* entity, UInt32& step)
{
  step = Manager::getStepIdForObject(entity, false, true);
  if (step)
    return Velt::Ok;
  step = PersSubentNaming::kStepOutsideDatabase;
  if (entity->objectId().isNull())
    return Velt::Ok;
  const VxDbObjectOpenGuard opened(entity->objectId(), VxDb::kForWrite);
  // A step to which only another drawing refers is reported by no object of this one, so it must not be purgeable.
  step = opened.status() ? 0 : Manager::getStepIdForObject(entity, true, !m_servesOtherDrawing);
  return opened.status();
}

// Rebuilds the entity's body so that its parts get names. `part` becomes the part with the same id in the new body.
bool VxDbImpAssocPersSubentManager::rebuildWithNames(VxDbEntity* entity, BODY*& body, ENTITY*& part)
{
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  const VxDbSubentId place = part ? VxModeler::BodySubentIds(body).kelSubentId(part) : VxDbSubentId();
  if (!holder || !holder->rebuildWithNames())
    return false;
  body = const_cast<BODY*>(VxDbKelBodyLockGuard(*holder).body());
  if (part)
    part = VxModeler::BodySubentIds(body).kelSubentPtr(place);
  return true;
}

ErrorStatus VxDbImpAssocPersSubentManager::insureEntityIsNamed(VxDbEntity* entity, BODY*& body, ENTITY*& part,
                                                               Means means)
{
  if (!entity || !body || status() == Manager::kOff)
    return Velt::Ok;
  const VxDbObjectId id = entity->objectId();
  const bool addActions = means == AddActions && !id.isNull() && status() == Manager::kFull;
  const bool needsActions =
    addActions && (ImpliedAction::needsToAddToEntity(id) || StateBackup::needsToAddInitialStateBackupToEntity(id));
  if (isNamed(body) && !needsActions)
    return Velt::Ok;

  const VxDbRevisionGuidDisabler sameRevision(true);
  const VxDbAssocDependencyNotificationDisabler quiet(true);
  if (entity->database() != database() && VxDbXrefFileLocker::isXrefDatabase(entity->database()))
    return insureReferencedEntityIsNamed(entity, body, part, means);

  VxDbObjectId backup;
  if (addActions)
  {
    VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
    if (ImpliedAction::needsToAddToEntity(id) && holder->isReproducible())
    {
      ImpliedAction::addToEntityIfNeeded(id);
      // Not for a solid: its steps may have changed since they were evaluated.
      if (ImpliedAction::isLegacySurface(entity))
        ImpliedAction::notifyAboutControlledEntityJustEvaluated(entity);
    }
    StateBackup::addInitialStateBackupToEntityIfNeeded(id, backup);
  }
  if (isNamed(body))
    return Velt::Ok;
  if (status() == Manager::kFull && means != NamesOnly && rebuildWithNames(entity, body, part) && isNamed(body))
    return Velt::Ok;
  UInt32 step = PersSubentNaming::kStepWhileNotIssuing;
  if (status() == Manager::kFull)
    if (const ErrorStatus failure = stepForBodyOf(entity, step))
      return failure;
  Manager::assignMandatoryPersSubentNamingDataToEntitiesWithoutAny(body, id, step, false);
  tellWaitingReaders(*entity);
  return backup.isNull() ? Velt::Ok : StateBackup::updateFromExplicitlyChangedEntity(id);
}
