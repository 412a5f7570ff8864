// Which entities have a backup, and which need one.

#include "dbAssocRestoreEntityStateActionBody.h"

#include "assoc/actionMaking.h"
#include "assocObjectInUse.h"
#include "dbAssocBoolOperActionBody.h"
#include "dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "dbEntity.h"
#include "dbImpAssocRestoreEntityStateActionBody.h"
#include "dbSymbolTables.h"
#include "naming/dbAssocPersSubentManager.h"
#include "openedOnAnyLayer.h"

#include <algorithm>

using Velt::ErrorStatus;
using Body = VxDbAssocRestoreEntityStateActionBody;
using BodyPtr = VxDbObjectPointer<Body>;
using ImpliedAction = VxDbAssocImpliedSurfaceOrSolidActionBody;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocRestoreEntityStateActionBody, VxDbImpAssocRestoreEntityStateActionBody)

QUARNET_FORWARD(ErrorStatus Body::setBackupEntityFromControlledEntity(const VxDbObjectId& entity,
                                                                      const VxDbObjectId& before),
                setBackupEntityFromControlledEntity(entity, before))
QUARNET_FORWARD(ErrorStatus Body::setEntityFromBackupEntity(VxDbEntity* entity) const,
                setEntityFromBackupEntity(entity))
QUARNET_FORWARD(VxDbObjectId Body::controlledEntityDep() const, controlledEntityDep())
QUARNET_FORWARD(VxDbObjectId Body::controlledEntity() const, controlledEntity())
QUARNET_FORWARD(VxDbObjectId Body::backupEntity() const, backupEntity())
QUARNET_FORWARD(bool Body::isIntermediateStateBackup() const, isIntermediateStateBackup())
QUARNET_FORWARD(ErrorStatus Body::transformBackupEntity(const VxGeMatrix3d& matrix), transformBackupEntity(matrix))

namespace {

// Returns the body of the action if that is a restoring one, otherwise null.
VxDbObjectId restoringBody(const VxDbObjectId& action)
{
  const VxDbObjectId body = VxDbAssocAction::actionBody(action);
  const VxRxClass* const cls = body.objectClass();
  // Erased bodies and those of other classes give null, so callers need only this one test.
  return !body.isErased() && cls && cls->isDerivedFrom(Body::desc()) ? body : VxDbObjectId();
}

// Returns in isControlled whether the first action that writes the entity also makes it and is not suppressed.
ErrorStatus isControlledByActiveAction(const VxDbObjectId& id, bool& isControlled)
{
  isControlled = false;
  VxArray<VxDbObjectId> writers;
  const VxDbObjectPointer<VxDbEntity> entity(id);
  if (!entity)
    return entity.status();
  if (const ErrorStatus status = VxDbAssocDependency::getDependenciesOnObject(entity.object(), false, true, writers))
    return status;
  // Nothing writes the entity, so it is not controlled, and that is no error.
  if (writers.isEmpty())
    return Velt::Ok;
  const VxDbObjectPointer<VxDbAssocDependency> first(writers.first());
  // A first writer that also reads starts from an entity that was there before, so it edits the
  // entity and does not make it.
  if (!first || first->isReadDependency())
    return first.status();
  const VxDbObjectPointer<VxDbAssocAction> action(first->owningAction());
  isControlled = action && action->status() != VxDbAssocStatus::suppressed;
  return action.status();
}

ErrorStatus firstRestoringBody(const VxDbObjectId& id, VxDbObjectId& body)
{
  // Ok together with a null body means that no restoring action comes first, so callers have to
  // look at both results.
  body.setNull();
  VxArray<VxDbObjectId> actions;
  const VxDbObjectPointer<VxDbEntity> entity(id);
  if (!entity)
    return entity.status();
  const ErrorStatus status = VxDbAssocAction::getActionsDependentOnObject(entity.object(), false, true, actions);
  if (!actions.isEmpty())
    body = restoringBody(actions.first());
  return status;
}

}   // namespace

bool Body::isBackupEntity(const VxDbEntity* entity)
{
  // The layer alone decides. Without the test for a null layer, an entity that has none would pass
  // for a backup if the lookup returned null too.
  return entity && !entity->objectId().isNull() && !entity->layerId().isNull() &&
         entity->layerId() == VxDbBackupLayer::getBackupEntityLayer(entity->database(), false);
}

// --- which entities need a backup

ErrorStatus Body::createAndPostToDatabase(const VxDbObjectId& entity, const VxDbObjectId&, const VxDbObjectId& before,
                                          VxDbObjectId& action)
{
  return makeAction<Body>(entity, action, [&](VxDbImpAssocRestoreEntityStateActionBody& body) {
    return body.setBackupEntityFromControlledEntity(entity, before);
  });
}

bool Body::needsToAddInitialStateBackupToEntity(const VxDbObjectId& entity)
{
  bool isControlled = false;
  // If the writers cannot be determined, the answer is no, so an error never leads to a new
  // backup.
  return !isControlledByActiveAction(entity, isControlled) && !isControlled;
}

ErrorStatus Body::addInitialStateBackupToEntityIfNeeded(const VxDbObjectId& entity, VxDbObjectId& action)
{
  action.setNull();
  return needsToAddInitialStateBackupToEntity(entity)
           ? createAndPostToDatabase(entity, VxDbObjectId(), VxDbObjectId(), action)
           : Velt::Ok;
}

ErrorStatus Body::convertFirstToInitialEntityStateBackupIfNeeded(const VxDbObjectId& entity)
{
  const BodyPtr first(getFromEntityIfFirst(entity), VxDb::kForWrite);
  // Nothing to do if another action comes first or the backup is already that of the initial
  // state, so repeated calls do no harm.
  if (!first || !first->isIntermediateStateBackup())
    return Velt::Ok;
  if (!ImpliedAction::needsToAddToEntity(entity))
    return first->imp()->makeInitialStateBackup();
  // The entity can build itself, which is better than any backup.
  if (const ErrorStatus status = ImpliedAction::addToEntityIfNeeded(entity))
    return status;
  // The restoring action goes only after the implied one was added successfully. If that failed,
  // the backup is still there.
  const VxDbObjectPointer<VxDbAssocAction> action(first->parentAction(), VxDb::kForWrite);
  return action ? action->erase() : action.status();
}

ErrorStatus Body::addToEntityIfNeeded(const VxDbObjectId& id, bool beforeAction, const VxDbObjectId& actingAction,
                                      VxDbObjectId& action)
{
  action.setNull();
  // Comes first, because a leftover intermediate backup has to be converted before the entity's
  // state is judged.
  convertFirstToInitialEntityStateBackupIfNeeded(id);
  // Recorded before the naming step below, which can itself create actions and so change the
  // answer.
  const bool wasControlled = !needsToAddInitialStateBackupToEntity(id);
  {
    const OpenedOnAnyLayer<VxDbEntity> entity(id);
    if (!entity)
      return entity.status();
    // Also creates the actions that the entity needs.
    VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(id.database(), entity.object(), true);
  }
  addInitialStateBackupToEntityIfNeeded(id, action);
  // For an entity that was not controlled before, this also finds a restoring action that the
  // naming step created, which the call above would not report.
  if (const VxDbObjectId made = wasControlled ? VxDbObjectId() : getFromEntityIfFirst(id); !made.isNull())
    action = parentAction(made);
  if (!beforeAction)
    return Velt::Ok;

  // Lists readers as well as writers, because the acting action may so far only read the entity.
  VxArray<VxDbObjectId> chain;
  {
    const VxDbObjectPointer<VxDbEntity> entity(id);
    if (const ErrorStatus status =
          entity ? VxDbAssocDependency::getDependenciesOnObject(entity.object(), true, true, chain) : entity.status())
      return status;
  }
  // For a chain of writer W, reader R and acting action A, the loop ends at A with W in `writer`
  // and A's dependency in `acting`. If A is not in the chain, `writer` is the last writer and
  // `acting` stays null.
  VxDbObjectId writer, acting;
  for (const VxDbObjectId& link : chain)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(link);
    if (!actingAction.isNull() && dependency && dependency->owningAction() == actingAction)
    {
      acting = link;
      break;
    }
    // Reached only for links before the acting action, so its own dependency is never taken for
    // the preceding writer.
    if (dependency && dependency->isWriteDependency())
      writer = link;
  }
  const VxDbObjectPointer<VxDbAssocDependency> preceding(writer);
  // If nothing writes the entity before the acting action, `writer` is null and the method ends
  // with the status of the failed opening.
  if (!preceding)
    return preceding.status();
  // A restoring action directly before already delivers the state from which the acting action
  // starts, so a second backup is not made. Otherwise the new action is placed with `acting` as
  // the dependency it has to precede.
  return restoringBody(preceding->owningAction()).isNull() ? createAndPostToDatabase(id, VxDbObjectId(), acting, action)
                                                           : Velt::Ok;
}

// --- by entity

VxDbObjectId Body::getFromEntityIfFirst(const VxDbObjectId& entity)
{
  VxDbObjectId body;
  // The status is dropped, so callers cannot tell an error from an entity without such an action.
  firstRestoringBody(entity, body);
  return body;
}

VxDbObjectId Body::getPrecedingOrFollowingTheGivenAction(const VxDbObjectId& entity, const VxDbObjectId& action,
                                                         bool following)
{
  if (entity.isNull() || action.isNull())
    return VxDbObjectId();
  const VxDbObjectId neighbour =
    VxDbImpAssocAction::getPrevOrNextActionOnObject(entity, action, following, false, true);
  // Returns the action itself, whereas `getFromEntityIfFirst` returns the body.
  return restoringBody(neighbour).isNull() ? VxDbObjectId() : neighbour;
}

ErrorStatus Body::updateFromExplicitlyChangedEntity(const VxDbObjectId& entity)
{
  VxDbObjectId id;
  // Without a restoring action in first place there is no backup to update, and the result is Ok.
  if (const ErrorStatus status = firstRestoringBody(entity, id); status || id.isNull())
    return status;
  // Colours that are set on faces later are copied to the backup by the names of the faces, so make sure that there are
  // names.
  VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(
    entity.database(), VxDbObjectPointer<VxDbEntity>(entity).object(), false);
  const BodyPtr body(id, VxDb::kForWrite);
  if (!body)
    return body.status();
  // The action that made the entity may just have been removed. The backup is then that of the initial state, which
  // moves with the entity.
  if (body->isIntermediateStateBackup())
    body->imp()->makeInitialStateBackup();
  return body->setBackupEntityFromControlledEntity(entity);
}

ErrorStatus Body::keepExplicitChange(const VxDbObjectId& entity, bool isMadeAnew)
{
  // Must precede the lookups below. They examine only the first action on the entity, so an
  // implied action in that place would hide the restoring one.
  ImpliedAction::removeIfIdle(entity);
  if (isMadeAnew)
    return updateFromExplicitlyChangedEntity(entity);
  if (getFromEntityIfFirst(entity).isNull())
    return Velt::Ok;
  VxArray<VxDbObjectId> actions;
  VxDbAssocAction::getActionsDependentOnObject(VxDbObjectPointer<VxDbEntity>(entity).object(), false, true, actions);
  // True only for a boolean that reports no change to this entity. Other kinds of actions fail to
  // open as a boolean body, so they do not go on.
  const auto goesOn = [&](const VxDbObjectId& action) {
    const VxDbObjectPointer<VxDbAssocBoolOperActionBody> boolean(VxDbAssocAction::actionBody(action));
    return boolean && !boolean->hasChanged(entity);
  };
  // No edit survives, so the restoring action goes too and no backup has to be updated.
  if (std::none_of(actions.begin(), actions.end(), goesOn))
    return VxDbAssocAction::removeActionsControllingObject(entity);
  // Stops at index 1, so the restoring action at index 0 stays. For a restoring action, a fillet
  // and a boolean without effect, the boolean is kept at 2 and the fillet erased at 1. The backup
  // then takes the new shape, from which the boolean continues.
  for (int i = actions.length(); i-- > 1;)
    if (const VxDbObjectPointer<VxDbAssocAction> edit(actions[i], VxDb::kForWrite); edit && !goesOn(actions[i]))
      edit->erase();
  return updateFromExplicitlyChangedEntity(entity);
}

ErrorStatus Body::updateControlledEntityFromFirstRestoreAction(const VxDbObjectId& id)
{
  VxDbObjectId first;
  // An entity whose first action is not a restoring one is left as it is, with Ok.
  if (const ErrorStatus status = firstRestoringBody(id, first); status || first.isNull())
    return status;
  const BodyPtr body(first);
  const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite);
  return !body ? body.status() : entity ? body->setEntityFromBackupEntity(entity.object()) : entity.status();
}

ErrorStatus Body::updateControlledEntityFromRestoreAction(const VxDbObjectId& action)
{
  // Here the caller names the action, so one of another kind is an error: its body comes back null
  // and cannot be opened.
  const BodyPtr body(restoringBody(action));
  if (!body)
    return body.status();
  const VxDbAssocObjectInUse entity(body->controlledEntity(), VxDb::kForWrite);
  return entity.status() ? entity.status() : body->setEntityFromBackupEntity(entity.as<VxDbEntity>());
}
