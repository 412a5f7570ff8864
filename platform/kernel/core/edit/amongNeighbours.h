// Edges of a large solid are blended among the faces around them alone, an open sheet that then takes its old place. The rest of
// the solid stays the very same: so a blend costs as much as it changes.
#pragma once

#include "../topology.h"
#include "../workpiece.h"

namespace kel {

// `parts` are what the blend is about. What reaches farther, and what is small, is worked on as a whole.
Outcome blendAmongNeighbours(const Body&, const std::vector<const Edge*>&, const std::vector<TopoDS_Shape>& parts,
                             const Work& blend);

}   // namespace kel
