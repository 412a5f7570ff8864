// Reading and joining histories.
#pragma once

#include "../outcome.h"

namespace kel {

// What an entity of the inputs has become; itself when the history does not know better. Nothing when it is gone.
std::vector<TopoDS_Shape> heirsOf(const Handle(BRepTools_History)&, const TopoDS_Shape& entity);

}  // namespace kel
