// Moves the surfaces of faces along their normals and lets the faces around grow or shrink to meet them again. Corners
// stay corners. This is the bare step under offsets, shells and thickened sheets: nothing is examined here, and the
// engine also answers with bodies that are inside out when a feature is smaller than the distance.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>

namespace kel {

// Whether out of the solid is away from the axis, middle or tube of a cylinder, cone, ball or ring.
bool bulgesOut(const TopoDS_Face&);

// False for a round, hole or ball that would have no radius left at the distance, and for a ring that would close.
bool hasRoom(const TopoDS_Face&, double distance);

// Positive is along the normal, out of a solid. Solids stay solids; all old entities live on in their moved ones. Faces in
// `still` keep their surfaces.
Outcome moveSkin(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still = {});

// The solid between a sheet and its moved copy. The sheet's faces live on, the others are made from them and from its
// borders.
Outcome thickenSkin(const TopoDS_Shape& sheet, double distance);

}   // namespace kel
