// Which faces make up a hole, a pocket or a boss.
#pragma once

#include "../outcome.h"
#include "../shape/edgeSides.h"

namespace kel {

// The faces with all that continue them over inner corners, as in a pocket, or over outer ones, as on a boss.
enum class Over { innerCorners, outerCorners };
std::vector<TopoDS_Shape> grown(const FacesAtEdges&, const std::vector<TopoDS_Shape>& faces, Over corners);

// A feature, which is a solid of its own, standing out of its openings, or deeper in the body. `faces` are those that it has
// there.
Outcome reachingOut(const Outcome& feature, const std::vector<TopoDS_Shape>& faces, double reach);

}   // namespace kel
