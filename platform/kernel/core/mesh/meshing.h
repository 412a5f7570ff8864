// Triangles for a shape. Meshing would write into the shapes that all copies of a body share, so it works on a copy that
// has the geometry in common and nothing else.
#pragma once

#include <BRepBuilderAPI_Copy.hxx>

namespace kel {

// A copy whose faces carry triangles, at most `chord` from the surface, neighbours turned by at most `angle` radians.
// Ask it for the copy of an entity by ModifiedShape.
BRepBuilderAPI_Copy meshed(const TopoDS_Shape& shape, double chord, double angle);

}   // namespace kel
