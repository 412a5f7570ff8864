// Faces that wind through space, as those of springs and threads do, cut into pieces that do not.
//
// Whoever compares each face with all others can leave out most pairs by their boxes. The box of a whole spring holds
// everything.
#pragma once

#include <TopoDS_Shape.hxx>

namespace kel {

// The shape itself when nothing winds.
TopoDS_Shape withWindingsCut(const TopoDS_Shape& shape);

}   // namespace kel
