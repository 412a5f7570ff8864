// The side of a tapered body as a roof of even slope: its faces meet in ridges over the corners of the outline, and where that
// bends more than the taper allows (roofPlan.h).
#pragma once

#include "trace.h"

#include <gp_Pln.hxx>
#include <gp_Vec.hxx>

namespace kel {

// From a closed wire along a path, on which its material withdraws by the inset, as in parallelWire.h.
Trace roofTrace(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, double inset);

// The parallel of a closed outline that bends more than the distance allows: where it would run back, that is left out, and the
// rest meets in corners. To the left, as in parallelWire.h. The history leads from each edge to all that is left. Throws where
// that falls apart.
Outcome creasedParallel(const TopoDS_Wire& outline, const gp_Pln& plane, double distance);

}   // namespace kel
