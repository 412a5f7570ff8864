// The side of a tapered body as a roof of even slope: its faces meet in ridges over the corners of the outline, and where that
// bends more than the taper allows (roofPlan.h).
#pragma once

#include "trace.h"

#include <gp_Vec.hxx>

namespace kel {

// From a closed wire along a path, on which its material withdraws by the inset, as in parallelWire.h.
Trace roofTrace(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, double inset);

}   // namespace kel
