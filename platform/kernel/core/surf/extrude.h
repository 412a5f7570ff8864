// Profiles moved along a straight line.
#pragma once

#include "outcome.h"
#include "profileOffset.h"

#include <gp_Vec.hxx>

namespace kel {

// A positive taper makes the body narrower towards the end; holes then grow wider, as a mould needs it. Sides of an
// open profile lean to its left, seen against the direction.
Outcome extrude(const TopoDS_Shape& profile, const gp_Vec& path, double taper, bool solid, const Insets& insets = {});

}   // namespace kel
