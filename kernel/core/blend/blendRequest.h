// A request for fillets or chamfers that was checked, with its outcome. The check is needed: callers pass null edges and lists of
// unequal lengths.
#pragma once

#include "blends.h"

#include "../outcome.h"
#include "../tree/topology.h"
#include "../workpiece.h"

#include <functional>

namespace kel {

struct BlendRequest
{
  Body* body = nullptr;   // null if the request is not valid
  Outcome outcome;
};

BlendRequest requestFillets(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                            const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);
BlendRequest requestChamfers(const VxArray<VxGeChamferParam>& params);

// Joins the latest blends of a body with older ones that they continue, unless the two differ in colour or the like.
void joinWithFormerBlends(Body&);

// A function that returns the blends of a request, with the edges and sizes of the body that is worked on.
using BlendsInWorkpiece = std::function<std::vector<EdgeBlend>(const Workpiece&)>;

// Blends edges of a solid. If it is large, the engine only gets a sheet of the faces around the edges, which is then put back in
// its place, while all other faces stay the same. So a blend costs as much as it changes. The whole solid is used if it is small,
// if the blend reaches farther, or if the engine can only approximate the blend on a sheet. `parts` are the edges and faces of the
// request. `refusal` is what users are told if a failure gives them no reason.
Outcome blendLocally(const Body&, const std::vector<const Edge*>&, const std::vector<TopoDS_Shape>& parts,
                     const BlendsInWorkpiece&, const char* refusal);

}   // namespace kel
