// Gaps that faces leave when they are removed.
#pragma once

#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

// Whether a gap that the faces leave could be closed at all by those around it. From a face that is gone one comes, away from the
// solid or into it, to what is filled or taken away, and has to come out of that again: where the surface of a face around
// passes, or at the solid itself.
bool mayClose(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
