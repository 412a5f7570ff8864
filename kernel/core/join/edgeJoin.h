// Joining of edges that continue each other.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>

namespace kel {

// Joins edges that meet in a vertex where no other edge ends, and that lie on one curve or are splines that continue each other
// smoothly. The seam of a face that only touches them there does not count as another edge. Vertices in `keep` stay, and so do
// those where the joined edge would miss a face. With `isExaminedLater` the result is not checked; the caller has to do so.
Outcome joinEdges(const TopoDS_Shape& body, const TopTools_MapOfShape& keep, bool isExaminedLater = false);

}   // namespace kel
