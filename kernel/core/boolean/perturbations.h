// Booleans by the engine, repeated in other ways until the result is right.
//
// The engine fails at coincidences that have nothing to do with the design: a seam that runs through a vertex, a pole on another
// face, equal coordinates. Bodies on a common grid, the normal case in drawings, are full of them. So each result is examined, and
// if it is wrong, the engine is asked again in another way. Ways that cost no precision come first.
#pragma once

#include "booleans.h"

namespace kel {

// With `seamsStay`, seams may still divide borders of the result: the caller moves them once it has completed the body.
Outcome combinePerturbed(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay);

// Returns one history for a result to which several operations have led: all that any of them has made of the operands.
Handle(BRepTools_History)
  mergedHistory(const std::vector<TopoDS_Shape>& operands, const std::vector<Outcome>& outcomes);

}   // namespace kel
