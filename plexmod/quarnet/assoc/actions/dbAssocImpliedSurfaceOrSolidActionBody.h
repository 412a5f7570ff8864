// dbAssocImpliedSurfaceOrSolidActionBody.h
//
// The action that stands for how an entity builds itself, for one that no other action creates. There are none yet, and no
// entity needs one.
#pragma once

#include "dbTypes.h"

struct VxDbAssocImpliedSurfaceOrSolidActionBody
{
  static bool needsToAddToEntity(const VxDbObjectId&) { return false; }
  static Velt::ErrorStatus addToEntityIfNeeded(const VxDbObjectId&) { return Velt::Ok; }
};
