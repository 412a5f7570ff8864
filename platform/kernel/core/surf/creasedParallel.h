// The parallel of a smooth closed curve that bends more than the distance allows: where it would run back, that is left out, and
// the rest meets in corners.
#pragma once

#include "outcome.h"

#include <TopoDS_Edge.hxx>
#include <gp_Pln.hxx>

namespace kel {

// To the left, as in parallelWire.h. The history leads from the edge to all that is left. Fails where that falls apart.
Outcome creasedParallel(const TopoDS_Edge& outline, const gp_Pln& plane, double distance);

}   // namespace kel
