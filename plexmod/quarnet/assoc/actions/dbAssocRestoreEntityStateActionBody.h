// dbAssocRestoreEntityStateActionBody.h
//
// The action that keeps an entity as it was before others changed it. There are none yet: every entity counts as looked
// after, and none needs a backup.
#pragma once

#include "dbTypes.h"

struct VxDbAssocRestoreEntityStateActionBody
{
  static bool needsToAddInitialStateBackupToEntity(const VxDbObjectId&) { return false; }
  static Velt::ErrorStatus addInitialStateBackupToEntityIfNeeded(const VxDbObjectId&, VxDbObjectId& action)
  {
    action.setNull();
    return Velt::Ok;
  }
  static Velt::ErrorStatus updateFromExplicitlyChangedEntity(const VxDbObjectId&) { return Velt::Ok; }
};
