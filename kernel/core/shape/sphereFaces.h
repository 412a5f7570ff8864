// Faces of spheres.
//
// The seam and the poles of a spherical surface may lie anywhere. Where they meet the border of a face, the engine divides that
// border, and callers would see a vertex that nobody has made.
#pragma once

#include "edgeSides.h"

#include <TopoDS_Face.hxx>
#include <gp_Sphere.hxx>

#include <functional>
#include <vector>

namespace kel {

// True if both faces lie on the same sphere, whatever the directions of their poles.
bool lieOnOneSphere(const TopoDS_Face&, const TopoDS_Face&);

// Makes a face on the surface of `ground` from its borders. Null if they do not enclose the expected area.
using FaceFromBorders =
  std::function<TopoDS_Shape(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& borders)>;

// Makes the face of a sphere that the borders enclose, on a surface whose seam divides none of them. Null if no such surface is
// found. `oldSeam` has the edges between the pieces that the face replaces: vertices that are only there because of these are the
// last choice for an end of the new seam. With `areOneFace` the pieces certainly belong together, so more positions of the
// seam are tried.
TopoDS_Shape faceOnSphere(const gp_Sphere&, std::vector<TopoDS_Shape> borders, const std::vector<TopoDS_Shape>& oldSeam,
                          const EdgesAtVertices&, const FaceFromBorders&, bool areOneFace = false);

}   // namespace kel
