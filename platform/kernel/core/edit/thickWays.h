// Ways to make a sheet thick without the engine's offsets. The sheet's faces live on, the others are made from them and from its
// borders.
#pragma once

#include "../outcome.h"

namespace kel {

// A sheet that an outline has swept over all around an axis: by turning the area between the outline and its parallel. So its
// borders are circles and its walls cones, where others come as near as splines can.
Outcome thickenTurned(const TopoDS_Shape& sheet, double thickness);

// Put together of cells: with walls that stand upright on its borders, also where these end at corners that cannot move to one
// place. For planes, cylinders, cones, balls and rings.
Outcome thickenedOfCells(const TopoDS_Shape& sheet, double thickness);

}   // namespace kel
