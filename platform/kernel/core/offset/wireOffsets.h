// Curves beside the edges of a flat wire or face.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>
#include <gp_Dir.hxx>

namespace kel {

// What closes the gap between two edges at the outside of a corner: the edges made longer, an arc about the corner, or a
// straight line.
enum class Gap { extended, round, straight };

// Positive distances go outward. An open wire moves to its right, seen against the normal, which is the outside of a
// bend to the left. What has no room left goes; a wire may fall into several. Fails if any wire cannot be offset.
Outcome offsetWires(const TopoDS_Shape& wires, const gp_Dir& normal, double distance, Gap = Gap::extended);

// All borders of a flat face, away from it.
Outcome offsetBorders(const TopoDS_Face&, double distance, Gap);

}   // namespace kel
