// Offsets of planar wires, and of the loops of flat faces.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>
#include <gp_Dir.hxx>

namespace kel {

// What closes the gap between two offset edges at the outside of a corner: the extended edges, an arc around the corner, or a
// straight line.
enum class GapClosure { extended, round, straight };

// Offsets wires in the plane with this normal. A positive distance moves a closed wire outwards, and an open one to its right, as
// seen from the side to which the normal points. Parts without room at the distance disappear, and a wire may fall into several.
// Fails if one of the wires cannot be offset.
Outcome offsetWires(const TopoDS_Shape& wires, const gp_Dir& normal, double distance,
                    GapClosure = GapClosure::extended);

// Offsets all loops of a flat face. A positive distance moves them away from the face.
Outcome offsetBorders(const TopoDS_Face&, double distance, GapClosure);

}   // namespace kel
