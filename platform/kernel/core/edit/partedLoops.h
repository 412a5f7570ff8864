// Holes and bosses whose borders touch others in a point have a corner there in common with these, which could only move where the
// surfaces of both meet.
#pragma once

#include "../outcome.h"

#include <functional>
#include <vector>

namespace kel {

// An edit of the faces on the body in which the loops that only touch theirs have corners of their own. No way where none do.
using PartedEdit = std::function<Outcome(const TopoDS_Shape& parted, const std::vector<TopoDS_Shape>& faces)>;
Outcome apartFromTouching(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const PartedEdit&);

}   // namespace kel
