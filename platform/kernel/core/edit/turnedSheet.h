// A sheet that an outline has swept over all around an axis, made thick.
#pragma once

#include "../outcome.h"

namespace kel {

// By turning the area between the outline and its parallel. So its borders are circles and its walls cones, where others come
// as near as splines can.
Outcome thickenTurned(const TopoDS_Shape& sheet, double thickness);

}   // namespace kel
