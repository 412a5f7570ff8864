// Makes one edge out of two where a border only goes on.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>

namespace kel {

// Edges of faces that lie on one curve, or run smoothly into each other as splines, and meet in a corner that no other edge has.
// The seam of a face that only touches them there does not count. Corners in `keep` stay, and so do those where the joined edge
// would miss a face. With `isExaminedLater` the caller finds out whether the body is still sound.
Outcome joinEdges(const TopoDS_Shape& body, const TopTools_MapOfShape& keep, bool isExaminedLater = false);

}   // namespace kel
