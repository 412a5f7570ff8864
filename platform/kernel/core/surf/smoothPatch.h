// A patch that bends as little as its boundary lets it: it meets every border, goes on from the neighbours that are to be joined
// smoothly, and passes what lies inside. The answer to a linear question, so there is one, and it does not depend on where the
// boundary stands.
#pragma once

#include "footprint.h"

namespace kel {

// One face. Fails where it would miss its boundary by more than that share of its size: at corners in space that are none from
// above, and where the boundary cannot be seen whole from there.
Outcome smoothPatchIn(const TopoDS_Wire& outline, const std::vector<PatchBorder>& borders, const PatchInside& inside,
                      double largestShare);

}   // namespace kel
