// A flat face whose corners no longer lie in one plane, divided into flat pieces.
//
// Triangles are cut off until no moved corner is left, and the rest stays in its plane, holes and all. A corner may be cut
// off when it is an ear: the triangle of it and its two neighbours lies in the face and holds neither another corner nor
// one of a hole. All that is decided in the old places, where the face is flat; only the pieces are built in the new ones.
#pragma once

#include "rebuild.h"

#include <TopoDS_Face.hxx>

namespace kel {

// None when it cannot be divided, `why` has the reason then. Pieces share the edges between them.
std::vector<TopoDS_Shape> dividedFace(const Rebuild& now, const TopoDS_Face& old, const char*& why);

}   // namespace kel
