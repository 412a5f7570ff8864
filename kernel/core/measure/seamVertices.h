// Vertices that divide an edge only because the seam of an adjacent face ends there. Callers know nothing of seams, so a drawing
// shows the edge in one piece.
#pragma once

#include "hiddenLines.h"

#include <TopTools_IndexedMapOfShape.hxx>

namespace kel {

// Returns their points. `edges` are those that callers know, so it contains no seams.
std::vector<gp_Pnt> seamVerticesOf(const TopoDS_Shape& body, const TopTools_IndexedMapOfShape& edges);

// Joins two pieces that meet at one of these points if they are of the same kind, belong to the same body, and are both visible or
// both hidden.
std::vector<DrawingPiece> joinDrawingPiecesAt(const std::vector<gp_Pnt>& corners, std::vector<DrawingPiece>);

}   // namespace kel
