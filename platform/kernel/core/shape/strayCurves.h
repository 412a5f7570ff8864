// An edge has its place on a plane by itself. The engine keeps a curve there all the same, and its blends leave some that lie
// elsewhere on the plane: most of the engine never looks at them, the rest goes astray.
#pragma once

#include <TopoDS_Shape.hxx>

namespace kel {

// From the edges of `made` that `before` has not had.
void dropStrayCurves(const TopoDS_Shape& made, const TopoDS_Shape& before);

}   // namespace kel
