// Profiles turned around an axis.
#pragma once

#include "outcome.h"

#include <gp_Ax1.hxx>

namespace kel {

// Angle 0 is a whole turn, and so is everything beyond one. With `solid` an open profile is closed first: straight from
// its ends to the axis, and along it.
Outcome revolve(const TopoDS_Shape& profile, const gp_Ax1& axis, double angle, bool solid);

// A sheet that an outline has swept over all around an axis, made thick by turning the area between the outline and its
// parallel. So its borders are circles and its walls cones, where others come as near as splines can.
Outcome thickenTurned(const TopoDS_Shape& sheet, double thickness);

// True when the profile lies in a plane with the axis and has parts on both sides of it. Turned, it would cross itself.
bool crossesAxis(const TopoDS_Shape& profile, const gp_Ax1& axis);

}   // namespace kel
