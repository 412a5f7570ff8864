// dbAssocRestoreEntityStateActionBody.h
//
// The action that restores an entity to its state before others edit it in place. An edit must not start from its own result, so
// this action runs before it and brings the entity back. For that it owns a copy of the entity, the backup, which lies on a hidden
// layer and only moves together with the entity.
//
// There are two kinds. The backup of the initial state comes before all other actions that write the entity. The backup of an
// intermediate state comes between two such actions, and is updated with the result of the first.
//
// The action is internal: queries for the action that made an entity do not return it. It is removed with the last edit, because it
// would revert the next change by the user.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbImpAssocRestoreEntityStateActionBody;

class QUARNET_API VxDbAssocRestoreEntityStateActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocRestoreEntityStateActionBody, VxDbAssocActionBody,
                      VxDbImpAssocRestoreEntityStateActionBody)
public:
  // --- which entities need a backup

  // Prepares an entity for an action that will edit it. Gives names to its parts, makes a backup of the initial state unless an
  // action makes the entity, and with `beforeAction` also a backup of the state from which the acting action starts. That action
  // may depend on the entity already. `action` returns the last restoring action that was created, if any.
  static Velt::ErrorStatus addToEntityIfNeeded(const VxDbObjectId& entity, bool beforeAction,
                                               const VxDbObjectId& actingAction, VxDbObjectId& action);
  static bool needsToAddInitialStateBackupToEntity(const VxDbObjectId& entity);
  static Velt::ErrorStatus addInitialStateBackupToEntityIfNeeded(const VxDbObjectId& entity, VxDbObjectId& action);
  // Backs up the initial state if no active action makes the entity, otherwise an intermediate state. After a failure, neither
  // action nor backup remains.
  static Velt::ErrorStatus createAndPostToDatabase(const VxDbObjectId& entity, const VxDbObjectId&,
                                                   const VxDbObjectId& beforeDependency, VxDbObjectId& action);
  // Must be called when the action that made the entity has been removed. If the backup of an intermediate state is now the first,
  // it becomes that of the initial state.
  static Velt::ErrorStatus convertFirstToInitialEntityStateBackupIfNeeded(const VxDbObjectId& entity);

  // --- by entity

  // Returns the body of the restoring action that comes before all others that write the entity, otherwise null.
  static VxDbObjectId getFromEntityIfFirst(const VxDbObjectId& entity);
  // Returns the action on the entity before or after the given one, if that is a restoring action.
  static VxDbObjectId getPrecedingOrFollowingTheGivenAction(const VxDbObjectId& entity, const VxDbObjectId& action,
                                                            bool following);
  // Must be called when the user has changed the entity itself. This is its initial state from now on.
  static Velt::ErrorStatus updateFromExplicitlyChangedEntity(const VxDbObjectId& entity);
  // Must be called when the user has changed a shape that is the result of edits. Removes the edits, because they would revert the
  // change. Booleans that have not changed the entity continue with its new shape. With isMadeAnew, the shape was built without the
  // effect of edits, so all of them continue.
  static Velt::ErrorStatus keepExplicitChange(const VxDbObjectId& entity, bool isMadeAnew);
  static Velt::ErrorStatus updateControlledEntityFromFirstRestoreAction(const VxDbObjectId& entity);
  static Velt::ErrorStatus updateControlledEntityFromRestoreAction(const VxDbObjectId& action);

  static bool isBackupEntity(const VxDbEntity* entity);
  static bool isTransformingBackupEntity();   // if false, backups must stay where they are

  // --- one action

  // Makes the backup or brings it up to date. The entity may be another one than before.
  Velt::ErrorStatus setBackupEntityFromControlledEntity(const VxDbObjectId& entity,
                                                        const VxDbObjectId& beforeDependency = VxDbObjectId());
  // Restores only the body of solids, surfaces, regions and bodies. Other entities are restored except for layer and extended data.
  // InvalidInput if the entity is of another class than the backup.
  Velt::ErrorStatus setEntityFromBackupEntity(VxDbEntity* entity) const;
  VxDbObjectId controlledEntityDep() const;
  VxDbObjectId controlledEntity() const;
  VxDbObjectId backupEntity() const;
  bool isIntermediateStateBackup() const;
  Velt::ErrorStatus transformBackupEntity(const VxGeMatrix3d& matrix);
};
