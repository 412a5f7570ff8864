// A patch inside a round outline that joins the faces around it smoothly: from each place of its boundary a curve leads
// up to one top. Borders are exact, however narrow the outline is.
#pragma once

#include "footprint.h"

namespace kel {

// One face for each edge of the outline.
Outcome roundPatchOver(const TopoDS_Wire& outline, const Footprint& footprint, const std::vector<PatchBorder>& borders,
                       const Rise& rise, bool withCurvature);

}   // namespace kel
