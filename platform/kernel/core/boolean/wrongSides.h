// Looks for pieces that a combination has taken for inside or outside, and that are neither. The engine's own answer does not show
// that: it closes, and its pieces add up.
#pragma once

#include "booleans.h"

#include <BOPAlgo_Builder.hxx>

namespace kel {

// Of two solids, by the curves in which their skins cross: the angles of the faces there tell where each piece goes on. Whether
// the engine has left one out that the combination has, or kept one that it does not have.
bool takesWrongSide(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, BOPAlgo_Builder& engine);

// How far beside faces and edges results are examined, as a share of the smaller body.
inline constexpr double kSpotShare = 1e-4;

// For what a solid takes out of a sheet, or leaves of it, by places all over the sheet: true when one is certainly wrong. It lies at
// least `slack` away from every border.
bool isWrongOnSheet(Combine operation, const TopoDS_Shape& sheet, const TopoDS_Shape& solid, const TopoDS_Shape& result,
                    BRepTools_History& history, double slack);

}   // namespace kel
