// The section of a solid by a plane, found from the faces of the solid alone.
//
// The faces near the plane are divided along it, and each piece has to lie entirely on one side. Then the pieces in front of the
// plane end exactly where the material in front of it ends, and the same holds behind. So no point has to be classified: the
// borders tell which parts of the plane belong to the section, and if one of them is lost, they contradict each other.
#pragma once

#include "outcome.h"

namespace kel {

// Returns the parts of a flat sheet that have the solid in front of them or behind, oriented like the sheet. The sheet has to reach
// beyond the solid.
Outcome sheetPartsInSolid(const TopoDS_Shape& solid, const TopoDS_Shape& sheet);

}   // namespace kel
