// Openings of a sheet that reach over a bend. Their borders part there when the faces move, so the sheet is moved without them,
// and they are cut again: on each face where they lay before, moved along its normals, and straight on from there to the bend.
#pragma once

#include "../outcome.h"

namespace kel {

// Whether the moved sheet has them all.
bool keepsBorders(const TopoDS_Shape& sheet, const Outcome& moved);

// `moved` is the sheet at the distance without some of its openings.
Outcome openedAgain(const TopoDS_Shape& sheet, Outcome moved, double distance);

}   // namespace kel
