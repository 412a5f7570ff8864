// A smooth line drawn on a surface.
#pragma once

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt2d.hxx>

#include <vector>

namespace kel {

// Through places on the surface of the face, given by their parameters; straight between two. Equal neighbours count
// once. Null when fewer than two are left, or one is no number.
TopoDS_Edge edgeOnFace(const TopoDS_Face& face, const std::vector<gp_Pnt2d>& places);

}   // namespace kel
