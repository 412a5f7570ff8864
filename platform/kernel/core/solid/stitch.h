// Joins sheets along borders that coincide.
//
// Meshes arrive patch by patch, each joined to all before it. So nothing is sewn anew: the new patch takes over the edges
// and corners of the body where they lie in the same places, and only the faces beside them change.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>

namespace kel {

// `blankBorder` and `toolBorder`: the edges that have a face on one side only. Does not apply when none coincide.
Outcome stitch(const TopoDS_Shape& blank, const std::vector<TopoDS_Edge>& blankBorder,
               const TopoDS_Shape& tool, const std::vector<TopoDS_Edge>& toolBorder);

}  // namespace kel
