// Making sure that an entity's body can be referred to.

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

// Names are no change. But whoever waits for what actions make of the entity goes on from it as it is now, as if a user had
// edited it: otherwise he would stop following it where those actions are gone.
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

// An entity of a drawing that is shown as a reference belongs to that drawing's manager, and the names go into its file.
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

// The one that names the entity's body; 0 after a failure.
ErrorStatus VxDbImpAssocPersSubentManager::stepForBodyOf(VxDbEntity* entity, UInt32& step)
{
  step = Manager::getStepIdForObject(entity, false, true);
  if (step)
    return Velt::Ok;
  step = PersSubentNaming::kStepOutsideDatabase;
  if (entity->objectId().isNull())
    return Velt::Ok;
  const VxDbObjectOpenGuard opened(entity->objectId(), VxDb::kForWrite);
  // Nobody in this drawing keeps a step that another one refers to.
  step = opened.status() ? 0 : Manager::getStepIdForObject(entity, true, !m_servesOtherDrawing);
  return opened.status();
}

// The part is then the one at the same place in the new body.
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
    if (ImpliedAction::needsToAddToEntity(id) && holder->isAsItBuildsItself())
    {
      ImpliedAction::addToEntityIfNeeded(id);
      if (ImpliedAction::isLegacySurface(entity))   // while the steps of a solid may have changed since they ran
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
