// A fast check for faces with simple borders, as most faces are.
//
// The engine compares each edge of a loop with all others, and computes their intersection. That takes half a second for a face
// with a thousand edges, and most of the time of a mesh.
#pragma once

#include <TopoDS_Face.hxx>

namespace kel {

// True if the face is certainly sound: a plane, cylinder or cone within a single loop of edges that only meet at their common
// vertices, and are straight in the parameters of the surface. Faces for which it is false may be sound, too.
bool isSoundPolygon(const TopoDS_Face&);

}   // namespace kel
