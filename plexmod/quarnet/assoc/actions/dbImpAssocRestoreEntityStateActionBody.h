// dbImpAssocRestoreEntityStateActionBody.h
//
// The implementation class of the action that restores an entity.
#pragma once

#include "dbAssocRestoreEntityStateActionBody.h"

// Holds the id of one backup entity and finds the entity it belongs to through a write dependency,
// not through a member. The public functions fill, apply and move the backup, and the overrides do
// the same during evaluation, drags, deep cloning and erasing.
class VxDbImpAssocRestoreEntityStateActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  // A null entity releases the backup and gives NullId. `before` is a dependency ahead of which a
  // newly attached one is placed, or null.
  Velt::ErrorStatus setBackupEntityFromControlledEntity(const VxDbObjectId& entity, const VxDbObjectId& before);
  Velt::ErrorStatus setEntityFromBackupEntity(VxDbEntity* entity) const;
  VxDbObjectId controlledEntityDep() const;
  VxDbObjectId controlledEntity() const;
  VxDbObjectId backupEntity() const { return m_backup; }
  bool isIntermediateStateBackup() const;
  // Turns the backup of an intermediate state into one of the initial state.
  Velt::ErrorStatus makeInitialStateBackup();
  Velt::ErrorStatus transformBackupEntity(const VxGeMatrix3d& matrix);

  void evaluateOverride() override;
  Velt::ErrorStatus getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback) override;
  Velt::ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override;
  Velt::ErrorStatus postProcessAfterDeepCloneOverride(VxDbIdMapping& mapping) override;
  Velt::ErrorStatus dragStatusOverride(VxDb::DragStat status) override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  bool isFirstWriter() const;
  bool isFirstBackup() const;   // backs up the state before all edits
  bool isNeededInDrag() const;
  Velt::ErrorStatus control(const VxDbObjectId& entity, const VxDbObjectId& before);
  // `backup` is read as the present backup and overwritten if a new one had to be made.
  Velt::ErrorStatus copyIntoBackup(const VxDbObjectId& entity, VxDbObjectId& backup) const;
  void copyColorsAndMaterials() const;
  Velt::ErrorStatus restore() const;
  void keepStateForDrag(VxDbEntity& entity) const;
  void releaseBackup();

  // Null while there is no backup. The block owns the entity, but this action erases it.
  VxDbObjectId m_backup;
};
