// Where straight lines pass one span of a spline surface. None is overlooked, however near the border of the span.
//
// Beside the line the span's poles enclose the surface. So it is halved until the poles of a part lie on one side, or all is so
// plain there that a few steps lead to the one place.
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

  void addPlaces(const gp_Lin& line, std::vector<LinePlace>& places) const;

private:
  using Beside = std::array<double, 2>;   // how far from the line, in two directions, times the weight
  struct Part
  {
    std::vector<Beside> poles;   // by rows of one u
    std::array<double, 2> low, high;
    int halvings;
  };
  struct View;
  bool isPassedBy(const Part&) const;
  std::array<Part, 2> halves(const Part&) const;

  Handle(BSplSLib_Cache) m_surface;   // the span as a polynomial: far quicker than the whole
  std::array<double, 2> m_low, m_high;
  std::array<int, 2> m_counts;   // of poles
  std::vector<gp_XYZ> m_poles;   // times their weights
  std::vector<double> m_weights;
};

}   // namespace kel
