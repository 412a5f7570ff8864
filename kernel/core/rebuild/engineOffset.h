// Offsets whole bodies and sheets with the engine's own offset algorithm. This is the bare step below offsets, shells and thickened
// sheets: results are not checked here, and the engine may return a body that is inside out if a feature is smaller than the
// distance.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>

namespace kel {

// True if a round face is convex: the outside of the solid is on the side away from the axis of a cylinder or cone, from the centre
// of a sphere or from the centre line of a torus's tube.
bool bulgesOut(const TopoDS_Face&);

// False if a face would vanish at the distance: a cylinder, sphere or rounded edge without radius left, or a torus that reaches its
// own axis.
bool survivesOffset(const TopoDS_Face&, double distance);

// Offsets all faces; a positive distance is along their normals, out of a solid. Solids stay solids, and the history leads from
// each old entity to its offset copy. Faces in `still` keep their surfaces.
Outcome offsetSkin(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still = {});

// Returns the solid between a sheet and its offset copy. The sheet's faces live on; the others are listed as made from these faces
// and from the sheet's free edges.
Outcome thickenSkin(const TopoDS_Shape& sheet, double distance);

}   // namespace kel
