// Bodies that move along their normals where holes, pockets and bosses stand in loops inside their faces. A free form cannot
// be met again by all that stands on it. But without the loops it is whole, and the features are solids of their own.
#pragma once

#include "../outcome.h"

#include <functional>

namespace kel {

// `move` moves the body without them, and each kind of them by itself.
using SkinMove =
  std::function<Outcome(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still)>;
Outcome movedApart(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still, const SkinMove&);

}   // namespace kel
