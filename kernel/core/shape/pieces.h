// Helpers for booleans, cuts and imprints: the pieces into which the engine divides bodies, and whether these are complete.
#pragma once

#include <BOPAlgo_Builder.hxx>

#include <functional>
#include <vector>

namespace kel {

// Returns the pieces into which the engine has divided the solids or faces of a body, before it chose some of them for the result.
// Undivided ones are returned as they are.
std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, TopAbs_ShapeEnum kind, const BOPAlgo_Builder& engine);

// Returns the body with each face replaced by those that `successorsOf` returns for it: the face itself, or what has become of it.
// They must be oriented as they bound the body.
TopoDS_Shape withReplacedFaces(const TopoDS_Shape& body,
                               const std::function<std::vector<TopoDS_Shape>(const TopoDS_Shape& face)>& successorsOf);

// Returns by how much volumes or areas that should be equal may differ, because intersection curves are only accurate to 1e-5.
double allowedDifference(const TopoDS_Shape& one, const TopoDS_Shape& other);

// True if the divided faces enclose the same volume up to `slack`. Rounding errors of the volume are always allowed: in an
// operation with a much smaller body, they may exceed the slack.
bool keepsVolume(const TopoDS_Shape& whole, const TopoDS_Shape& pieces, double slack);

// Returns by how much the area of faces may be wrong along some of their edges: where bodies only touch, edges end far from their
// vertices. The error disappears when the edge is removed.
double areaErrorAlong(const std::vector<TopoDS_Shape>& edges);

}   // namespace kel
