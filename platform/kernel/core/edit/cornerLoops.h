// An edge that begins and ends in one corner, such as the outline of a drop. The engine takes the one end for the other when
// it rounds what meets them there.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// Works on the body with such edges divided in two where they end at one of the given edges; what is left of them is in one
// piece again. The given edges stay as they are, faces beside the divided ones have heirs in the history.
Outcome withLoopsDivided(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges,
                         const std::function<Outcome(const Outcome& divided)>& edit);

}   // namespace kel
