// Points at which an edge grazes a face: it dips through the face and comes back at once, or only touches it.
//
// The engine samples a spline in steps and compares on which side of the face the points lie. It misses a dip between two steps,
// and with it the piece that is cut off there. Where an edge only touches, rounding decides whether the engine finds one vertex,
// two or none, there or close by. Both are prevented if the engine is given a vertex at each end of a dip, and at each touch.
#pragma once

#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

// Returns vertices at the ends of such dips and at touches, for all edges of one body that graze faces of another.
std::vector<TopoDS_Shape> verticesAtGrazes(const std::vector<TopoDS_Shape>& bodies);

}   // namespace kel
