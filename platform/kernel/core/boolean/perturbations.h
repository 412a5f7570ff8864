// Asks the engine for a combination until its answer is right.
//
// The engine stumbles over coincidences that have nothing to do with what is meant: a seam that runs through a corner, a
// pole on another face, equal coordinates. Bodies on a common grid, the normal case in drawings, are full of them. So each
// answer is examined, and a wrong one is asked for again in another way, those first that cost no exactness.
#pragma once

#include "booleans.h"

namespace kel {

// With `seamsStay` they go on dividing borders, for who knows more of the bodies than is given here.
Outcome combinePerturbed(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay);

// What became of the operands by all roads that lead to one result.
Handle(BRepTools_History) allRoads(const std::vector<TopoDS_Shape>& operands, const std::vector<Outcome>& roads);

}   // namespace kel
