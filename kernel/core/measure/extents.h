// The tight bounding box of a body, along the axes of any coordinate system.
//
// A body reaches farthest on one of its edges, or within a curved face. Edges are examined first, then only those curved faces
// whose rough bounding box exceeds the result so far. So the effort depends on the few faces that determine the extents, not on
// all.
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

// Returns the extents of the shape after it was transformed by `frame`.
Extents extentsOf(const TopoDS_Shape&, const gp_GTrsf& frame = gp_GTrsf());

// How far a shape reaches from a plane: `before` in the direction of its normal, `behind` against it.
struct Reach
{
  double before, behind;
};
Reach reachFromPlane(const gp_Pln& plane, const TopoDS_Shape& shape);

}   // namespace kel
