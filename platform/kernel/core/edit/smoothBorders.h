// The same body with its smooth borders a little aside. Where a blend passes from one face to the next over such a border, the
// last digits of its place decide whether the engine finds the way.
#pragma once

#include "../outcome.h"

namespace kel {

// By less than what counts as one place: all to the one side, or all to the other. A failure when there are none.
Outcome withSmoothBordersAside(const TopoDS_Shape& body, bool toOther);

}   // namespace kel
