// Which faces are flat, and which lie in one plane.
#pragma once

#include <TopoDS_Face.hxx>
#include <gp_Pln.hxx>

#include <optional>
#include <vector>

namespace kel {

// The plane of a flat face, whatever its surface; its axis is the face's normal.
std::optional<gp_Pln> planeOf(const TopoDS_Face&);

// The plane of the first face when all lie in it, on whatever side. Directions and distances may be off by a millionth
// of the faces' size: rotated geometry never compares exactly.
std::optional<gp_Pln> commonPlane(const std::vector<TopoDS_Face>&);

}   // namespace kel
