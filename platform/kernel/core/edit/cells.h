// A body at a distance, put together of cells: for bodies that lose or gain openings on the way, where faces no longer
// meet those that they met before.
#pragma once

#include "../outcome.h"

namespace kel {

// Planes, cylinders, cones, balls and rings go on as far as they are needed and divide the space into cells. Those that keep
// the distance make the result. Corners stay sharp, unless that would close a mouth or break a neck. Faces in `still` stay where
// they are.
Outcome parallelOfCells(const TopoDS_Shape& solid, double distance, const std::vector<TopoDS_Shape>& still = {});

// Whether the solid at the distance begins there over every face that has room, as far as places on it tell. Of a sheet: the
// one that fills the distance.
bool isAtDistance(const TopoDS_Shape& result, const TopoDS_Shape& body, double distance,
                  const std::vector<TopoDS_Shape>& still = {});

}   // namespace kel
