// A sheet made thick, put together of cells. The sheet's faces live on, the others are made from them and from its borders.
#pragma once

#include "../outcome.h"

namespace kel {

// With walls that stand upright on its borders, also where these end at corners that cannot move to one
// place. For planes, cylinders, cones, balls and rings.
Outcome thickenedOfCells(const TopoDS_Shape& sheet, double thickness);

}   // namespace kel
