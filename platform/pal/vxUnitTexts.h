// Sets how formats write %D, a length, and %R, an angle, in the units of the drawing. Until then both are plain
// numbers.
#pragma once

#include "vxString.h"

using VxUnitText = VxString (*)(double value);
void vxSetUnitTexts(VxUnitText length, VxUnitText angle);
