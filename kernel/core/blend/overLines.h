// Blends along edges at which lines end that divide flat faces. The engine finds no end for a blend there.
#pragma once

#include "blendRequest.h"

namespace kel {

// Blends the edges of the body as if the lines were not there. If all of them lead around the body, as where a swept bar turns or
// a sheet is folded, they are gone then. Otherwise all are drawn again, because somebody may have drawn them, or they divide
// colours. `edges` are all along which the blend runs; the other arguments are those of blendLocally. Fails if no such line ends
// at an edge.
Outcome blendOverLines(const Body&, const std::vector<const Edge*>& edges, const std::vector<TopoDS_Shape>& parts,
                       const BlendsInWorkpiece&);

// True if such a line ends in a corner of three of the edges. The engine would leave out the patch between their blends there.
bool doLinesEndAtPatches(const std::vector<const Edge*>& edges);

}   // namespace kel
