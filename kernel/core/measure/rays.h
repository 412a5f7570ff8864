// Intersections of lines with the faces of a body.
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

// Intersects one face with many lines.
class FaceTarget
{
public:
  // Without a tolerance, lines that pass right beside a border miss the face. This saves much time if many lines pass beside a long
  // face.
  explicit FaceTarget(const TopoDS_Face&, bool hasTolerance = true);

  // Returns the intersections between two parameters of the line, unsorted.
  std::vector<RayCrossing> hits(const gp_Lin&, double from, double to);

private:
  gp_Vec m_way;   // from the face to m_face, which lies near the origin
  TopoDS_Face m_face;
  std::optional<gp_Torus> m_ring;
  std::optional<LineSearch> m_spline;   // used for spline faces, near whose borders the engine misses lines
  IntCurvesFace_Intersector m_search;
  std::optional<IntCurvesFace_Intersector> m_searchWithinBorders;
};

// Returns the intersections from the parameter `from` on, in the order of the line. Coinciding ones count once, as
// where the line touches the face or passes through a border.
std::vector<RayCrossing> crossingsOf(const TopoDS_Face&, const gp_Lin&, double from);

}   // namespace kel
