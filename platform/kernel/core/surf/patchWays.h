// The ways in which a patch inside a closed boundary can be made.
#pragma once

#include "footprint.h"

namespace kel {

// Bends as little as the boundary lets it: it meets every border, goes on from the neighbours that are to be joined smoothly,
// and passes what lies inside. The answer to a linear question, so there is one, and it does not depend on where the boundary
// stands. One face. Fails where it would miss its boundary by more than that share of its size: at corners in space that are
// none from above, and where the boundary cannot be seen whole from there.
Outcome smoothPatchIn(const TopoDS_Wire& outline, const std::vector<PatchBorder>& borders, const PatchInside& inside,
                      double largestShare);

// Inside a round outline, joining the faces around it smoothly: from each place of its boundary a curve leads up to one top.
// Borders are exact, however narrow the outline is. One face for each edge of the outline.
Outcome roundPatchOver(const TopoDS_Wire& outline, const Footprint& footprint, const std::vector<PatchBorder>& borders,
                       const Rise& rise, bool withCurvature);

// From side to side, for boundaries that cannot be seen whole from anywhere, or have corners on their way: a strip that was
// folded or rolled comes out as it was. The outline has four sides between its sharpest corners, or two. A corner on a side is
// an edge through the patch.
Outcome patchBetweenSides(const TopoDS_Wire& outline);

}   // namespace kel
