// Where a plane goes through a solid, by its skin alone.
//
// The faces that come near the plane are divided along it, and each piece of them has to lie on one side, to its last corner. The
// skin in front of the plane then ends where the material right before it does, and so does that behind. So no place has to be
// looked at: a part of the plane belongs to the section when the borders say so, and if one is lost they contradict each other.
#pragma once

#include "outcome.h"

namespace kel {

// The parts of a flat sheet with the solid before or behind them; the sheet reaches beyond the solid. They look as it does.
Outcome filledParts(const TopoDS_Shape& solid, const TopoDS_Shape& sheet);

}   // namespace kel
