// What callers ask of a fillet or chamfer, checked. Null edges and lists of unequal lengths do arrive.
#pragma once

#include "blends.h"

#include "../outcome.h"
#include "../tree/topology.h"
#include "../workpiece.h"

#include <functional>

namespace kel {

struct BlendRequest
{
  Body* body = nullptr;   // null: the request makes no sense
  Outcome outcome;
};

BlendRequest requestFillets(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                            const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);
BlendRequest requestChamfers(const VxArray<VxGeChamferParam>& params);

// The latest blends of a body that go on in former ones become part of these, as long as both look alike.
void joinWithFormer(Body&);

// The blends of a request, as they are in a piece of work.
using BlendsIn = std::function<std::vector<EdgeBlend>(const Workpiece&)>;

// Edges of a large solid are blended among the faces around them alone, an open sheet that then takes its old place. The rest of
// the solid stays the very same: so a blend costs as much as it changes. `parts` are what the blends are about. What reaches
// farther, what only comes near there, and what is small, is worked on as a whole. `refusal` is for failures that give the user no
// reason.
Outcome blendAmongNeighbours(const Body&, const std::vector<const Edge*>&, const std::vector<TopoDS_Shape>& parts,
                             const BlendsIn&, const char* refusal);

}   // namespace kel
