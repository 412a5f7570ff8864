// The same body with its edges running the other way. The engine follows them from their starts when it looks for the
// end of a blend, and may find another one.
#pragma once

#include "../outcome.h"

namespace kel {

// All between two faces, except the given.
Outcome withEdgesReversed(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& except);

}   // namespace kel
