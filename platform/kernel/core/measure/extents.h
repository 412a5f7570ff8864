// The tight box around a body, along the axes of any frame.
//
// A body reaches farthest on one of its edges, or inside a face where the surface turns back. Edges are examined first;
// then only those faces that bulge and whose rough box still sticks out. So a body pays for the few faces that shape its
// outline, not for all.
#pragma once

#include <TopoDS_Shape.hxx>
#include <gp_GTrsf.hxx>
#include <gp_Pln.hxx>
#include <gp_XYZ.hxx>

namespace kel {

struct Extents
{
  gp_XYZ low{INFINITY, INFINITY, INFINITY};
  gp_XYZ high{-INFINITY, -INFINITY, -INFINITY};

  bool isEmpty() const { return low.X() > high.X(); }
};

// Of the shape as `frame` maps it.
Extents extentsOf(const TopoDS_Shape&, const gp_GTrsf& frame = gp_GTrsf());

// How far a shape reaches to both sides of a plane.
struct Reach
{
  double before, behind;
};
Reach reachBeside(const gp_Pln& plane, const TopoDS_Shape& shape);

}   // namespace kel
