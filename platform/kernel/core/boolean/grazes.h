// Where an edge grazes a face: it dips through it and comes back at once, or just touches it.
//
// The engine walks along a spline in steps and asks at each on which side it is. A dip between two steps it overlooks, and the
// piece that is cut off there with it. And where an edge only touches, rounding decides whether it finds one corner, two or none,
// beside the place or at it. A vertex at either end of a dip, and one at a touch, tell it.
#pragma once

#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

// The vertices for all edges of one body that graze faces of another.
std::vector<TopoDS_Shape> grazedPlaces(const std::vector<TopoDS_Shape>& bodies);

}   // namespace kel
