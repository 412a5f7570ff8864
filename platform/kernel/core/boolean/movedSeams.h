// The same solid with its seams and poles elsewhere.
//
// A closed surface has a seam, a ball two poles. They mean nothing, but the engine loses its way where one of them lies on
// a face of another body. So round faces get surfaces that are turned in themselves.
#pragma once

#include "../outcome.h"

#include <TopTools_MapOfShape.hxx>

namespace kel {

// Only faces near the other body. Fails when none of them is round, or when they cannot be laid anew.
Outcome withSeamsMoved(const TopoDS_Shape& body, const TopoDS_Shape& around);

// Only these faces, by an angle.
Outcome withSeamsMoved(const TopoDS_Shape& body, const TopTools_MapOfShape& faces, double angle);

// The same for a sheet of one round face, a quarter of a turn on.
Outcome sheetWithSeamMoved(const TopoDS_Shape& sheet);

}   // namespace kel
