// Looks for a place where a solid has taken more or less out of a sheet than it should.
//
// The engine may overlook a curve where two faces cross, and then takes a piece for inside or outside that is neither. Of a sheet
// its own answer does not show that. So it is asked at places all over the sheet on which side of the solid they lie. This needs
// nothing that the engine has found out about the bodies together.
#pragma once

#include "booleans.h"

#include <BRepTools_History.hxx>

namespace kel {

// How far beside faces and edges results are examined, as a share of the smaller body.
inline constexpr double kSpotShare = 1e-4;

// For what a solid takes out of a sheet, or leaves of it: true when a place is certainly wrong. It lies at least `slack` away from
// every border.
bool isWrongOnSheet(Combine operation, const TopoDS_Shape& sheet, const TopoDS_Shape& solid, const TopoDS_Shape& result,
                    BRepTools_History& history, double slack);

}   // namespace kel
