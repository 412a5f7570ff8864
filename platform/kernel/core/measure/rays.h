// Where a line goes through the faces of a body.
#pragma once

#include "shape/lineSearch.h"

#include <IntCurvesFace_Intersector.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Lin.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Torus.hxx>
#include <gp_Vec.hxx>

#include <optional>
#include <vector>

namespace kel {

struct RayCrossing
{
  double t;   // along the line, in units of length
  gp_Pnt point;
  gp_Pnt2d place;
};

// Shoots at one face many times.
class FaceTarget
{
public:
  explicit FaceTarget(const TopoDS_Face&);

  // What the line meets between two places on it, in no order.
  std::vector<RayCrossing> hits(const gp_Lin&, double from, double to);

private:
  gp_Vec m_way;   // from where the face stands to where it is searched
  TopoDS_Face m_face;
  std::optional<gp_Torus> m_ring;
  std::optional<LineSearch> m_spline;   // the engine overlooks lines that pass it near its borders
  IntCurvesFace_Intersector m_search;
  std::optional<IntCurvesFace_Intersector> m_searchWithinBorders;
};

// In the order of the line, from `from` on; a place where the line touches or leaves through a border counts once.
std::vector<RayCrossing> crossingsOf(const TopoDS_Face&, const gp_Lin&, double from);

}   // namespace kel
