// Faces that go on in one plane, as where a line was imprinted, and one face made out of them.
//
// The engine can join faces of every kind, but on some bodies it never comes back. This does one kind, and does it in a
// time known beforehand.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace kel {

// Whether both faces are flat and go on in each other over the edge.
bool areFlush(const TopoDS_Face&, const TopoDS_Face&, const TopoDS_Edge&);

// A flat face with all that go on in its plane.
std::vector<TopoDS_Shape> continuedFlat(const TopoDS_Shape& body, const TopoDS_Shape& face);

// Each group has to hang together by edges, which vanish; two faces in a group that have an edge between them must both
// be there to be joined. A group whose borders do not close stays as it is.
Outcome joinFlatFaces(const TopoDS_Shape& body, const std::vector<std::vector<TopoDS_Shape>>& groups);

}   // namespace kel
