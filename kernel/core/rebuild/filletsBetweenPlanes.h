// Removes fillets between flat faces, with all patches in their corners: each flat face is extended until it meets the next one
// that stays.
//
// `collapseToEdges` (resurface.h) has to find out what becomes of each fillet. This function looks only at the flat faces, so it
// also works if fillets run around the ends of others, were divided, or have spline patches between them.
#pragma once

#include "../outcome.h"

#include <vector>

namespace kel {

Outcome removeFilletsBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets);

}   // namespace kel
