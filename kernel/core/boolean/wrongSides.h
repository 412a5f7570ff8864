// Checks whether a boolean has kept or dropped pieces on the wrong side. The result does not show this by itself: it is closed, and
// its volumes add up.
#pragma once

#include "booleans.h"

#include <BOPAlgo_Builder.hxx>

namespace kel {

// True if the result of two solids lacks a piece that belongs to it, or has one that does not. The angles of the faces at the
// curves in which the solids cross tell on which side each piece lies.
bool hasPieceOnWrongSide(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                         BOPAlgo_Builder& engine);

// Value for `slack` in isSheetCutWrongly, as a share of the size of the smaller body.
inline constexpr double kSheetSlackShare = 1e-4;

// True if a boolean of a sheet and a solid has kept or removed a wrong part of the sheet. Points all over the sheet are examined. A
// wrong one only counts if it lies at least `slack` away from all borders.
bool isSheetCutWrongly(Combine operation, const TopoDS_Shape& sheet, const TopoDS_Shape& solid,
                       const TopoDS_Shape& result, BRepTools_History& history, double slack);

}   // namespace kel
