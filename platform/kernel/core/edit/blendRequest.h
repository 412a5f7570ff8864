// What callers ask of a fillet or chamfer, checked. Null edges and lists of unequal lengths do arrive.
#pragma once

#include "../outcome.h"
#include "../topology.h"
#include "../workpiece.h"

namespace kel {

struct BlendRequest
{
  Body* body = nullptr;   // null: the request makes no sense
  Outcome outcome;
};

BlendRequest requestFillets(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                            const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);
BlendRequest requestChamfers(const VxArray<VxGeChamferParam>& params);

// Edges of a large solid are blended among the faces around them alone, an open sheet that then takes its old place. The rest of
// the solid stays the very same: so a blend costs as much as it changes. `parts` are what the blend is about. What reaches farther,
// and what is small, is worked on as a whole.
Outcome blendAmongNeighbours(const Body&, const std::vector<const Edge*>&, const std::vector<TopoDS_Shape>& parts,
                             const Work& blend);

}   // namespace kel
