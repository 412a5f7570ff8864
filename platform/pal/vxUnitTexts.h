// Formats know two letters more than printf: %D is a length and %R an angle, written in the units of the drawing. Until
// somebody who knows them says how, both are plain numbers.
#pragma once

#include "vxString.h"

using VxUnitText = VxString (*)(double value);
void vxSetUnitTexts(VxUnitText length, VxUnitText angle);
