// Bodies of spline patches at a distance, whose edges run out: walls of a loft from a square to a circle meet at right angles
// at its foot and go on smoothly in each other at its top.
//
// Where an edge runs out, moved surfaces cross at next to no angle, and nobody finds the line. So they are not made to cross.
// Each corner goes to where all faces around it have their distances; each edge is filled in between its corners in the same
// way, evenly where that says little (patchEdge.h), and each patch between its edges.
#pragma once

#include "../outcome.h"

#include <vector>

namespace kel {

// What becomes of corners of four faces, where walls meet that lean in several ways: moved, they may have no place in common, and
// then two of them meet in a short edge (splitCorners.h).
enum class Corners { whole, split };

// Faces in `still` stay in their planes. Does not apply to bodies with other bent faces than patches.
Outcome parallelOfPatches(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still, Corners);

}   // namespace kel
