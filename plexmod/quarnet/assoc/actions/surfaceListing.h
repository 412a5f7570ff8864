// surfaceListing.h
//
// What the actions behind surfaces list alike.
#pragma once

#include "dbTypes.h"
#include "vxString.h"

VxString continuityText(int continuity);                  // empty for one that has no name
bool listResultingSurface(const VxDbObjectId& surface);   // false when it cannot be opened
