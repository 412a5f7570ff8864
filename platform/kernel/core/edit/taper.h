// Faces leaning against a direction, as a part needs them to leave its mould.
#pragma once

#include "../outcome.h"

#include <gp_Ax1.hxx>

namespace kel {

// Afterwards the faces lean by `angle` against `draft`; where they cross the plane through its origin they stay. A
// positive angle leans into the solid, so that a block becomes narrower along the direction and a hole wider.
Outcome taperFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const gp_Ax1& draft, double angle);

}   // namespace kel
