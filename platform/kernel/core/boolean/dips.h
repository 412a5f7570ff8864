// Where an edge dips through a face and comes back at once.
//
// The engine walks along a spline in steps and asks at each on which side it is. A dip between two steps it overlooks, and the
// piece that is cut off there with it. A vertex at either end of the dip shows it.
#pragma once

#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

// The ends of all dips of edges of one body through faces of another.
std::vector<TopoDS_Shape> endsOfDips(const std::vector<TopoDS_Shape>& bodies);

}   // namespace kel
