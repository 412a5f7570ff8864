// A patch from side to side of its boundary, for boundaries that cannot be seen whole from anywhere, or have corners on their
// way: a strip that was folded or rolled comes out as it was.
#pragma once

#include "outcome.h"

#include <TopoDS_Wire.hxx>

namespace kel {

// The outline has four sides between its sharpest corners, or two. A corner on a side is an edge through the patch.
Outcome patchBetweenSides(const TopoDS_Wire& outline);

}   // namespace kel
