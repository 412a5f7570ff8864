// Surfaces that end where their faces did. Splines, and what a spline sweeps, have no more than that; planes and round ones have.
#pragma once

#include "resurface.h"

namespace kel {

// The new surfaces, and longer ones for the faces beside that end before these: they go on as they arrive there, along straight
// lines. So a cup of free form grows as a round one does.
std::vector<NewSurface> withLongerNeighbours(const TopoDS_Shape& body, std::vector<NewSurface> surfaces);

}   // namespace kel
