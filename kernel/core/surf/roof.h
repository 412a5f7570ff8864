// The sides of a tapered body, built like a roof of constant slope. They meet in ridges above the corners of the outline, and above
// places where it is curved too tightly for the taper (see roofPlan.h).
#pragma once

#include "sweptSides.h"

#include <gp_Pln.hxx>
#include <gp_Vec.hxx>

namespace kel {

// Makes the sides between a closed wire and its offset at the end of the path. A positive inset takes material away, as in
// profileOffset.h.
SweptSides roofSides(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, double inset);

// Returns the offset of a closed outline that is too tightly curved for the distance. Parts that would run backwards are left out,
// and the rest is joined in corners. The offset lies to the left of the outline, as in profileOffset.h. The history leads from each
// edge to all that remains of it. Throws if the outline would fall apart.
Outcome trimmedOffset(const TopoDS_Wire& outline, const gp_Pln& plane, double distance);

}   // namespace kel
