// entityStyles.h
//
// The records that determine how an entity is drawn.
#pragma once

#include "dbTypes.h"

struct EntityStyles
{
  VxDbObjectId layer, linetype, material;

  // Returns the records with the same names in a drawing, or its defaults where there are none. Without a drawing
  // nothing changes.
  EntityStyles in(const VxDbDatabase* drawing) const;
};
