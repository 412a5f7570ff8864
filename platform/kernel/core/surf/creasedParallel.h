// The parallel of a closed outline that bends more than the distance allows: where it would run back, that is left out, and the
// rest meets in corners.
#pragma once

#include "outcome.h"

#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

namespace kel {

// To the left, as in parallelWire.h. The history leads from each edge to all that is left. Throws where that falls apart.
Outcome creasedParallel(const TopoDS_Wire& outline, const gp_Pln& plane, double distance);

}   // namespace kel
