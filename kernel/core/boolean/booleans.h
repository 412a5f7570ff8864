// Union, intersection and difference of solids and of sheets.
//
//   blank \ tool   solid                       sheet
//   solid          all three                   intersection: the part of the sheet inside
//   sheet          intersection, difference    all three; intersection is the common area
//
// Everything else does not apply (Velt::NotApplicable). An empty result is a success.
//
// All results of the engine are checked; see perturbations.h and wrongSides.h.
#pragma once

#include "../outcome.h"

namespace kel {

enum class Combine { unite, intersect, subtract };   // numbered as the host does

Outcome combine(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// Like combine, for callers that have already moved both bodies to where the engine works best (workpiece.h).
Outcome combineInGivenPose(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// Like combine, for sheets in one plane, whose normals may point to either side. The result is oriented as the blank is.
Outcome combineRegions(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// Returns the edges at which a face of one solid continues as a face of the other after a boolean. They can be removed, unless the
// two faces differ in colour or material. With `linesStay`, edges between two faces of the blank are not included, such as lines
// that were drawn on it.
std::vector<TopoDS_Shape> flushEdges(const Outcome& combined, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                                     bool linesStay = false);

}   // namespace kel
