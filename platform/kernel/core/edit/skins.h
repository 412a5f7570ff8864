// Moves sheets along their normals; corners stay corners. This is the bare step under offset and thickened sheets: nothing
// is examined here, and the engine also answers with skins that have passed through themselves.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>

namespace kel {

// Whether out of the solid is away from the axis, middle or tube of a cylinder, cone, ball or ring.
bool bulgesOut(const TopoDS_Face&);

// False for a round, hole or ball that would have no radius left at the distance, and for a ring that would close.
bool hasRoom(const TopoDS_Face&, double distance);

// All old entities live on in their moved ones.
Outcome moveSkin(const TopoDS_Shape& sheet, double distance);

// The solid between a sheet and its moved copy. The sheet's faces live on, the others are made from them and from its
// borders.
Outcome thickenSkin(const TopoDS_Shape& sheet, double distance);

}   // namespace kel
