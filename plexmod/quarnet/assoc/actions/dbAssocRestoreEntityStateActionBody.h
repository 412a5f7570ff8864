// dbAssocRestoreEntityStateActionBody.h
//
// The action that keeps an entity as it was before others changed it. So far it only keeps its place in drawings: it backs
// nothing up, every entity counts as looked after, and none needs a backup.
#pragma once

#include "assocActionBody.h"
#include "moduleClass.h"

class VxDbImpAssocRestoreEntityStateActionBody;

class QUARNET_API VxDbAssocRestoreEntityStateActionBody : public VxDbAssocActionBody
{
  QUARNET_CLASS_WITH_IMP(VxDbAssocRestoreEntityStateActionBody, VxDbAssocActionBody,
                         VxDbImpAssocRestoreEntityStateActionBody)
public:
  static Velt::ErrorStatus addToEntityIfNeeded(const VxDbObjectId&, bool, const VxDbObjectId&, VxDbObjectId& action)
  {
    action.setNull();
    return Velt::Ok;
  }
  static bool needsToAddInitialStateBackupToEntity(const VxDbObjectId&) { return false; }
  static Velt::ErrorStatus addInitialStateBackupToEntityIfNeeded(const VxDbObjectId&, VxDbObjectId& action)
  {
    action.setNull();
    return Velt::Ok;
  }
  static Velt::ErrorStatus updateFromExplicitlyChangedEntity(const VxDbObjectId&) { return Velt::Ok; }
  static Velt::ErrorStatus updateControlledEntityFromFirstRestoreAction(const VxDbObjectId&) { return Velt::Ok; }
};
