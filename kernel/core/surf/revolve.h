// Profiles revolved around an axis.
#pragma once

#include "outcome.h"

#include <gp_Ax1.hxx>

namespace kel {

// Revolves a profile. An angle of 0 or of more than a whole turn means a whole turn. With `solid` an open profile is
// closed first: straight from its ends to the axis, and along it.
Outcome revolve(const TopoDS_Shape& profile, const gp_Ax1& axis, double angle, bool solid);

// Thickens a full surface of revolution by revolving the area between its profile and an offset of the profile. So its
// rims are exact circles and the walls between them cones, not approximations by splines.
Outcome thickenRevolved(const TopoDS_Shape& sheet, double thickness);

// True if the profile lies in a plane with the axis and has parts on both sides of it. Its surface of revolution would
// cross itself.
bool crossesAxis(const TopoDS_Shape& profile, const gp_Ax1& axis);

}   // namespace kel
