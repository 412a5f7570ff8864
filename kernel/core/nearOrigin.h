// Lets operations work on distant bodies near the origin. Far away the engine fails: it squares coordinates, and from about 10,000
// on the rounding errors exceed its tolerances.
//
// Nothing is copied for that. The bodies only get another location, and what comes back unchanged is the very shape that was given.
// Only geometry that the operation has made is moved back.
#pragma once

#include "outcome.h"

#include <gp_Trsf.hxx>

#include <functional>

namespace kel {

// Runs an operation on bodies that have been moved so that the region common to all of them is at the origin, unless it is near
// enough already. The operation gets them in the same order. Its outcome is translated back, and refers to the given bodies.
using Operation = std::function<Outcome(const std::vector<TopoDS_Shape>& bodies)>;
Outcome runNearOrigin(const std::vector<TopoDS_Shape>& bodies, const Operation& operation);

// Returns the translation that brings this point to the origin, rounded to whole units so that round coordinates stay round. The
// identity if the point is near enough.
gp_Trsf translationToOrigin(const gp_Pnt& middle);

// Runs an operation on the bodies after they were moved by `move`, and moves its result back in the same way.
Outcome runMoved(const std::vector<TopoDS_Shape>& bodies, const gp_Trsf& move, const Operation& operation);

// Returns a rotation after which nothing that is usually drawn is parallel to an axis or has round coordinates.
gp_Trsf obliqueRotation();

}   // namespace kel
