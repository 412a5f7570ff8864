// Which faces are flat, and which lie in one plane.
#pragma once

#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

// Returns the plane of a flat face, whatever the type of its surface. The axis of the plane is the normal of the face.
// Nothing if the face is not flat.
std::optional<gp_Pln> planeOf(const TopoDS_Face&);

// Returns the plane of the first face if all faces lie in it, oriented either way. Directions and distances may differ
// by a millionth of the size of the faces, because rotated geometry never compares exactly.
std::optional<gp_Pln> commonPlane(const std::vector<TopoDS_Face>&);

}   // namespace kel
