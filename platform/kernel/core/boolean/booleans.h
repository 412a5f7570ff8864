// Union, intersection and difference of solids and of sheets.
//
//   blank \ tool   solid                       sheet
//   solid          all three                   intersection: the part of the sheet inside
//   sheet          intersection, difference    all three; intersection is the common area
//
// Everything else does not apply (Velt::NotApplicable). An empty result is a success.
//
// No answer of the engine is taken on trust; see perturbations.h and wrongSides.h.
#pragma once

#include "../outcome.h"

namespace kel {

enum class Combine { unite, intersect, subtract };   // the host's numbers

Outcome combine(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// The same within an edit, whose bodies have been laid well already (workpiece.h).
Outcome combineAsLaid(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// The same for sheets in one plane, whichever way they face: the result faces as the blank does.
Outcome combineRegions(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// The edges of a union across which a face of one solid goes on as a face of the other. They can be cleaned away, unless
// the faces look different.
std::vector<TopoDS_Shape> flushEdges(const Outcome& united, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

}   // namespace kel
