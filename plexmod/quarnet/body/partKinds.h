// Tell which parts of a body can have colours, materials and styles of their own.
#pragma once

#include "dbTypes.h"

inline bool isFace(const VxDbSubentId& id)
{
  return id.type() == VxDb::kFaceSubentType;
}

inline bool hasColors(const VxDbSubentId& id)
{
  return isFace(id) || id.type() == VxDb::kEdgeSubentType;
}
