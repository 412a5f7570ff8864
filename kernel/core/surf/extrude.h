// Extrusion: a profile moved along a straight line.
#pragma once

#include "outcome.h"
#include "profileOffset.h"

#include <gp_Vec.hxx>

namespace kel {

// A positive taper makes the body narrower towards its end and its holes wider, as a mould needs it. The sides of an
// open profile are inclined to its left, as seen against the direction.
Outcome extrude(const TopoDS_Shape& profile, const gp_Vec& path, double taper, bool solid, const Insets& insets = {});

}   // namespace kel
