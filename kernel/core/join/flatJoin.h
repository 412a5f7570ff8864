// Joining of adjacent faces that lie in one plane, for example after a line was imprinted.
//
// The engine can join faces of every kind, but never returns for some bodies. These functions join only flat faces, in
// a bounded time.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// True if both faces are flat and continue each other across the edge.
bool areFlush(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge);

// Returns a flat face with all faces that continue it in its plane, directly or through others.
std::vector<TopoDS_Shape> withCoplanarNeighbours(const TopoDS_Shape& body, const TopoDS_Shape& face);

// Makes one face of each group. The faces of a group must be connected by edges, which vanish. A group stays as it is
// if its remaining edges do not form closed loops.
Outcome joinFlatFaces(const TopoDS_Shape& body, const std::vector<std::vector<TopoDS_Shape>>& groups);

}   // namespace kel
