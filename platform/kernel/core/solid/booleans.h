// Union, intersection and difference of solids and of sheets.
//
//   blank \ tool   solid                       sheet
//   solid          all three                   intersection: the part of the sheet inside
//   sheet          intersection, difference    all three; intersection is the common area
//
// Everything else does not apply (Velt::NotApplicable). An empty result is a success.
//
// The engine is right nearly always, but not on every pair of bodies that touch along faces or tangents, the normal
// case in drawings. So each result is examined and its volume compared with what the operands allow; what fails is tried
// again: with coarser matching, and with the tool moved by a hair.
#pragma once

#include "../outcome.h"

namespace kel {

enum class Combine { unite, intersect, subtract };   // the host's numbers

Outcome combine(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// The same for sheets in one plane, whichever way they face: the result faces as the blank does.
Outcome combineRegions(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

// The edges of a union across which a face of one solid goes on as a face of the other. They can be cleaned away, unless
// the faces look different.
std::vector<TopoDS_Shape> flushEdges(const Outcome& united, const TopoDS_Shape& blank, const TopoDS_Shape& tool);

}   // namespace kel
