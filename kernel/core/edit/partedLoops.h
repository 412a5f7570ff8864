// Edits of holes and bosses whose loops touch others in a point.
//
// The vertex at that point belongs to both loops, so it could only move to where the surfaces around both still meet. For the edit,
// each loop therefore gets a vertex of its own.
#pragma once

#include "../outcome.h"

#include <functional>
#include <vector>

namespace kel {

// Runs an edit on the body after the loops that only touch those of the faces got vertices of their own. Fails if there are no such
// loops.
using PartedEdit = std::function<Outcome(const TopoDS_Shape& parted, const std::vector<TopoDS_Shape>& faces)>;
Outcome editWithPartedLoops(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const PartedEdit&);

}   // namespace kel
