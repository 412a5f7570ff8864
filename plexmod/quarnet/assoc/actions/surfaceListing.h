// surfaceListing.h
//
// What the actions behind surfaces have in common when they are listed.
#pragma once

#include "dbTypes.h"
#include "vxString.h"

VxString continuityText(int continuity);                  // empty for an unknown value
bool listResultingSurface(const VxDbObjectId& surface);   // false when it cannot be opened
