// Faces on both sides of a seam, laid on the same surface with its seam elsewhere, where they are neighbours in its parameters too.
#pragma once

#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>

#include <optional>
#include <vector>

namespace kel {

struct WithMovedSeam
{
  TopoDS_Face ground;                  // a face of the whole surface with the new seam
  std::vector<TopoDS_Shape> borders;   // edges of all pieces, with pcurves on the ground
};

// Moves the seam of the surface to where it divides none of the pieces. `seams` has the edges at which they meet over the present
// seam. A surface like a torus has a seam in each direction: if the pieces go all around in one direction only, the seam there
// stays. Nothing if no seam can be moved.
std::optional<WithMovedSeam> withMovedSeam(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& seams);

}   // namespace kel
