// Where a line goes through the faces of a body.
#pragma once

#include <TopoDS_Face.hxx>
#include <gp_Lin.hxx>
#include <gp_Pnt2d.hxx>

#include <vector>

namespace kel {

struct RayCrossing
{
  double t;   // along the line, in units of length
  gp_Pnt point;
  gp_Pnt2d place;
};

// In the order of the line, from `from` on; a place where the line touches or leaves through a border counts once.
std::vector<RayCrossing> crossingsOf(const TopoDS_Face&, const gp_Lin&, double from);

}   // namespace kel
