// Bodies of spline patches that continue each other all around, as smooth meshes leave them, at a distance.
//
// Such patches are smooth to some tenths of a degree, and near the corners of the mesh they bend more tightly than any wall
// is thick: moved along their own normals they part, or fold. So a point moves in a direction that changes evenly over the
// skin and is the same for all patches that have the point, until it is as far as it should be from everything around.
#pragma once

#include "../outcome.h"

namespace kel {

// How patches bend: widely for their size, or tightly for the distance, around the point that moves. Past tight bends ridges
// arise, which patches follow to some thousandths of the distance. There all takes several times as long.
enum class Bends { wide, tight };

// Does not apply to bodies of other faces, with sharp edges or free borders.
Outcome parallelOfQuilt(const TopoDS_Shape& body, double distance, Bends);

}   // namespace kel
