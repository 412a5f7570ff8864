// Two borders of a face that run into a corner almost side by side. Where a blend leaves them they may cross once more just
// before it, by far less than the blend is wide.
#pragma once

#include <TopoDS_Shape.hxx>

namespace kel {

// Lets the new edges of a result reach over such crossings, which makes a sound corner of them. `most` is how far they may.
// False when there are none.
bool coverCornerCrossings(const TopoDS_Shape& result, const TopoDS_Shape& before, double most);

}   // namespace kel
