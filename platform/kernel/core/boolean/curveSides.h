// Judges a combination of two solids along the curves in which their skins cross. By the angles of the faces there alone, each
// piece goes on within the other solid or outside it, and so belongs to the result or not.
//
// The engine may take a piece for inside or outside that is neither. Its own answer does not show that: it closes, and its pieces
// add up.
#pragma once

#include "booleans.h"

#include <BOPAlgo_Builder.hxx>

namespace kel {

// Whether the engine has left a piece out that the combination has, or kept one that it does not have.
bool takesWrongSide(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, BOPAlgo_Builder& engine);

}   // namespace kel
