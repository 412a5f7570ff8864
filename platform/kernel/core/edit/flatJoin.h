// Makes one face out of several that lie in one plane.
//
// The engine can join faces of every kind, but on some bodies it never comes back. This does one kind, and does it in a
// time known beforehand.
#pragma once

#include "../outcome.h"

namespace kel {

// Each group has to hang together by edges, which vanish; two faces in a group that have an edge between them must both
// be there to be joined. A group whose borders do not close stays as it is.
Outcome joinFlatFaces(const TopoDS_Shape& body, const std::vector<std::vector<TopoDS_Shape>>& groups);

}   // namespace kel
