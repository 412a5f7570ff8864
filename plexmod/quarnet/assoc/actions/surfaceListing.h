// surfaceListing.h
//
// Text output that the actions behind different surfaces have in common.
#pragma once

#include "dbTypes.h"
#include "vxString.h"

VxString continuityText(int continuity);                  // empty for an unknown value
bool listResultingSurface(const VxDbObjectId& surface);   // false when it cannot be opened
