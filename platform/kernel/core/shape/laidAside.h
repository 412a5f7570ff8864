// Pieces on both sides of a seam are apart in the surface's own terms. On the same surface begun elsewhere they lie side by side.
#pragma once

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>

#include <optional>
#include <vector>

namespace kel {

struct LaidAside
{
  TopoDS_Face ground;                  // the whole surface
  std::vector<TopoDS_Shape> borders;   // of all pieces together, with their places there
};

// The seams are those between the pieces. A ring may have some around its tube and others around its axis; what goes all around
// one of them keeps its seam there. None when no seam can go.
std::optional<LaidAside> laidAside(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& seams);

}   // namespace kel
