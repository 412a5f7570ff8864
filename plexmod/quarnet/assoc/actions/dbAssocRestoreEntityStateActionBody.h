// dbAssocRestoreEntityStateActionBody.h
//
// The action that keeps an entity as it was before others edit it. An edit in place cannot start from its own result: when
// it runs again, this action first brings the entity back. For that it owns a copy of the entity, the backup, which lies on
// a hidden layer beside it and moves only with it.
//
// There are two kinds. The backup of the initial state stands before everything else that writes the entity. One of an
// intermediate state stands between two writers and follows what the first of them makes.
//
// It is internal: nobody asks what made an entity and is told of a backup. Left alone it would take back the next change
// by hand, so it goes with the last edit.
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbImpAssocRestoreEntityStateActionBody;

class QUARNET_API VxDbAssocRestoreEntityStateActionBody : public VxDbAssocActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocRestoreEntityStateActionBody, VxDbAssocActionBody,
                      VxDbImpAssocRestoreEntityStateActionBody)
public:
  // --- who gets one

  // Before an action edits the entity: names for its parts, the backup of its initial state unless something makes it,
  // and with `beforeAction` one of the state that this action starts from. The acting action may be there already.
  // action: the last one that was made, if any.
  static Velt::ErrorStatus addToEntityIfNeeded(const VxDbObjectId& entity, bool beforeAction,
                                               const VxDbObjectId& actingAction, VxDbObjectId& action);
  static bool needsToAddInitialStateBackupToEntity(const VxDbObjectId& entity);
  static Velt::ErrorStatus addInitialStateBackupToEntityIfNeeded(const VxDbObjectId& entity, VxDbObjectId& action);
  // Of the initial state when nothing active makes the entity. A failure leaves nothing behind.
  static Velt::ErrorStatus createAndPostToDatabase(const VxDbObjectId& entity, const VxDbObjectId&,
                                                   const VxDbObjectId& beforeDependency, VxDbObjectId& action);
  // The action that made the entity has gone, and an intermediate state has become the first.
  static Velt::ErrorStatus convertFirstToInitialEntityStateBackupIfNeeded(const VxDbObjectId& entity);

  // --- by entity

  static VxDbObjectId getFromEntityIfFirst(const VxDbObjectId& entity);   // the body before all other writers, or null
  // The neighbour of an action on the entity, if that restores.
  static VxDbObjectId getPrecedingOrFollowingTheGivenAction(const VxDbObjectId& entity, const VxDbObjectId& action,
                                                            bool following);
  // The user has changed the entity itself: that is its initial state now.
  static Velt::ErrorStatus updateFromExplicitlyChangedEntity(const VxDbObjectId& entity);
  // The user has changed the shape that edits have left. They end, or they would take that back; booleans that have not
  // changed the entity go on with its new shape. All do when it was made anew, without what they have done.
  static Velt::ErrorStatus keepExplicitChange(const VxDbObjectId& entity, bool isMadeAnew);
  static Velt::ErrorStatus updateControlledEntityFromFirstRestoreAction(const VxDbObjectId& entity);
  static Velt::ErrorStatus updateControlledEntityFromRestoreAction(const VxDbObjectId& action);

  static bool isBackupEntity(const VxDbEntity* entity);
  static bool isTransformingBackupEntity();   // at all other times backups stay where they are

  // --- one action

  // Makes the backup or brings it up to date. The entity may be another one than before.
  Velt::ErrorStatus setBackupEntityFromControlledEntity(const VxDbObjectId& entity,
                                                        const VxDbObjectId& beforeDependency = VxDbObjectId());
  // Of solids, surfaces, regions and bodies only the body comes back, of others all but layer and extended data.
  // InvalidInput when the entity is of another class.
  Velt::ErrorStatus setEntityFromBackupEntity(VxDbEntity* entity) const;
  VxDbObjectId controlledEntityDep() const;
  VxDbObjectId controlledEntity() const;
  VxDbObjectId backupEntity() const;
  bool isIntermediateStateBackup() const;
  Velt::ErrorStatus transformBackupEntity(const VxGeMatrix3d& matrix);
};
