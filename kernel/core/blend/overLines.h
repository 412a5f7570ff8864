// Blends along edges at which lines end that divide flat faces. The engine finds no end for a blend there.
#pragma once

#include "blendRequest.h"

namespace kel {

// Blends the edges of the body as if the lines were not there. Lines that lead around the body, as where a swept bar turns or a
// sheet is folded, are gone then. All others are drawn again, because somebody may have drawn them. The arguments are those of
// blendLocally. Fails if no such line ends at an edge.
Outcome blendOverLines(const Body&, const std::vector<const Edge*>&, const std::vector<TopoDS_Shape>& parts,
                       const BlendsInWorkpiece&);

}   // namespace kel
