// What callers ask of a fillet or chamfer, checked. Null edges and lists of unequal lengths do arrive.
#pragma once

#include "../outcome.h"
#include "../topology.h"

namespace kel {

struct BlendRequest
{
  Body* body = nullptr;   // null: the request makes no sense
  Outcome outcome;
};

BlendRequest requestFillets(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
                            const VxArray<double>& startSetbacks, const VxArray<double>& endSetbacks);
BlendRequest requestChamfers(const VxArray<VxGeChamferParam>& params);

}   // namespace kel
