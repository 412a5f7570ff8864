// Faces that wind through space, as those of springs and threads do, cut into pieces that do not.
//
// Whoever compares each face with all others can leave out most pairs by their boxes. The box of a whole spring holds
// everything.
#pragma once

#include <ShapeBuild_ReShape.hxx>

namespace kel {

// Cuts them in the shape, and tells what became of its parts; null when nothing winds.
Handle(ShapeBuild_ReShape) cutWindings(TopoDS_Shape& shape);

}   // namespace kel
