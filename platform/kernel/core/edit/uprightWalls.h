// A sheet made thick, put together of cells: with walls that stand upright on its borders, also where these end at corners that
// cannot move to one place.
#pragma once

#include "../outcome.h"

namespace kel {

// For planes, cylinders, cones, balls and rings. The sheet's faces live on, the others are made from them and from its borders.
Outcome thickenedOfCells(const TopoDS_Shape& sheet, double thickness);

}   // namespace kel
