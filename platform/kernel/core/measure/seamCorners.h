// Corners at which an edge is divided only because the surface beside it begins and ends there. In a drawing it runs on, as
// callers know nothing of seams.
#pragma once

#include "hiddenLines.h"

#include <TopTools_IndexedMapOfShape.hxx>

namespace kel {

// The edges are those that callers know.
std::vector<gp_Pnt> seamCornersOf(const TopoDS_Shape& body, const TopTools_IndexedMapOfShape& edges);

// Two pieces that meet there and look the same become one.
std::vector<SeenPiece> joinedAt(const std::vector<gp_Pnt>& corners, std::vector<SeenPiece>);

}   // namespace kel
