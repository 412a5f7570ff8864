// The same body with some of its edges running the other way. The engine follows them from their starts when it looks for the
// end of a blend, and may find another one. Which way they run depends on how the body was made: what a boolean has made of
// mirrored bodies runs against what it makes of these themselves. So does the order in which a face lists its border.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>

#include <functional>

namespace kel {

// Whether the edge ends where the first of its coordinates that changes is smaller.
bool runsBack(const TopoDS_Edge&);

// Those between two faces that are chosen. All faces then list their borders from one and the same edge on.
Outcome withEdgesReversed(const TopoDS_Shape& body, const std::function<bool(const TopoDS_Edge&)>& isChosen);

}   // namespace kel
