// What has to be examined of a new face.
//
// The engine compares every hole of a face with every other one. A plate with many holes is therefore examined in portions: the
// outline with a few holes at a time, holes whose boxes touch always together. Holes that were there before, and have nothing new
// beside them, are left out.
#pragma once

#include <TopoDS_Face.hxx>

#include <vector>

namespace kel {

// Faces over the same ground, each with some of the holes; none where nothing is new. `inputs` are the bodies that the face was
// made from.
std::vector<TopoDS_Shape> portionsToExamine(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& inputs);

}   // namespace kel
