// The parts of a new face that have to be checked.
//
// The engine compares every hole of a face with every other one. So a plate with many holes is checked in portions: the outer loop
// with a few holes at a time, where holes whose boxes touch always stay together. Holes that existed before, and have nothing new
// beside them, are left out.
#pragma once

#include <TopoDS_Face.hxx>

#include <vector>

namespace kel {

// Returns faces on the same surface, each with the outer loop and some of the holes. Empty if nothing is new. `inputs` are the
// bodies from which the face was made.
std::vector<TopoDS_Shape> portionsToExamine(const TopoDS_Face& face, const std::vector<TopoDS_Shape>& inputs);

}   // namespace kel
