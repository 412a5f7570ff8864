// The points where a straight line meets one span of a spline surface, including those close to the border of the span.
//
// Seen along the line, the span lies within the convex hull of its poles. So it is halved until all poles of a part lie on one side
// of the line, or the part is so simple that Newton's method finds the only intersection.
#pragma once

#include "outlineSearch.h"

#include <BSplSLib_Cache.hxx>
#include <Geom_BSplineSurface.hxx>

#include <array>
#include <vector>

namespace kel {

class SpanSearch
{
public:
  SpanSearch(const Handle(Geom_BSplineSurface) &, const std::array<double, 2>& low, const std::array<double, 2>& high);

  void addIntersections(const gp_Lin& line, std::vector<LineIntersection>& places) const;

private:
  // Distances from the line in two perpendicular directions, times the weight.
  using LineOffset = std::array<double, 2>;
  struct Part
  {
    std::vector<LineOffset> poles;   // in rows of constant u
    std::array<double, 2> low, high;
    int halvings;
  };
  struct View;
  bool mayMeetLine(const Part&) const;
  std::array<Part, 2> halves(const Part&) const;

  // The span as a polynomial, which is much faster to evaluate than the whole surface.
  Handle(BSplSLib_Cache) m_surface;
  std::array<double, 2> m_low, m_high;
  std::array<int, 2> m_counts;   // of poles
  std::vector<gp_XYZ> m_poles;   // times their weights
  std::vector<double> m_weights;
};

}   // namespace kel
