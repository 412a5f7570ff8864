// entityStyles.h
//
// The records by which an entity is drawn.
#pragma once

#include "dbTypes.h"

struct EntityStyles
{
  VxDbObjectId layer, linetype, material;

  // Those of the same names in a drawing, or the ones that it gives to everything. Outside a drawing they stay.
  EntityStyles in(const VxDbDatabase* drawing) const;
};
