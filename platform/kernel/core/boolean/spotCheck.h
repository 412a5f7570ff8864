// Looks for a place where a combination of two solids is not what it should be.
//
// The engine may overlook a curve where two faces cross, and then takes a piece for inside or outside that is neither. Its
// own answer does not show that: it closes, and its pieces add up. So lines are drawn through the places where faces of the
// two bodies may meet, and along each it is counted what the operands fill and what the result does. This needs
// nothing that the engine has found out about the bodies together.
#pragma once

#include "booleans.h"

#include <BOPAlgo_Builder.hxx>

namespace kel {

// How far beside faces and edges results are examined, as a share of the smaller body.
inline constexpr double kSpotShare = 1e-4;

// True when a place is certainly wrong; it lies at least `slack` away from every face.
bool isWrongSomewhere(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                      const TopoDS_Shape& result, const BOPAlgo_Builder& engine, double slack);

// The same for what a solid takes out of a sheet, or leaves of it.
bool isWrongOnSheet(Combine operation, const TopoDS_Shape& sheet, const TopoDS_Shape& solid, const TopoDS_Shape& result,
                    BRepTools_History& history, double slack);

}   // namespace kel
