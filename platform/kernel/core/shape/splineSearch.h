// Which place of a spline surface is nearest to a point, for thousands of points.
//
// The surface is seen as cells that are all but flat. Those tell how near the surface may come at least; the place itself is
// sought from the most promising ones. One that closes or bends around the point may be near in several places.
#pragma once

#include "quickSpline.h"

#include <gp_Pnt.hxx>
#include <gp_Pnt2d.hxx>

#include <array>
#include <optional>

namespace kel {

class SplineSearch
{
public:
  struct Foot
  {
    gp_Pnt point;
    gp_Pnt2d place;
    double distance = INFINITY;
  };

  // Between these values of u and of v.
  SplineSearch(const Handle(Geom_BSplineSurface) &, const std::array<double, 2>& low,
               const std::array<double, 2>& high);

  const QuickSpline& spline() const { return m_spline; }
  // Where the spans meet, in u (0) or in v (1).
  const std::vector<double>& spans(int direction) const { return m_spans[size_t(direction)]; }
  // None when the surface comes no nearer than that.
  std::optional<Foot> footOf(const gp_Pnt& point, double nearerThan = INFINITY) const;

private:
  struct Sample
  {
    gp_XYZ point;
    std::array<double, 2> place;
  };
  // A part of the surface that is all but flat: how much lies around its middle, along the normal there and across it.
  struct Disc
  {
    gp_XYZ middle, normal;
    double height = 0, radius = 0;

    explicit Disc(const QuickSpline::Bend& middle);
    void take(const Sample&);
    double leastDistance(const gp_XYZ& from) const;
  };
  struct Cell
  {
    std::array<Sample, 9> samples;   // by column
    Disc disc;

    bool isAround(const gp_Pnt2d& place) const;
  };

  Cell cellOf(const std::array<double, 2>& low, const std::array<double, 2>& high) const;
  Foot nearestBeside(const gp_XYZ& to, const Cell& start) const;

  std::array<std::vector<double>, 2> m_spans;
  QuickSpline m_spline;
  std::vector<Cell> m_cells;
  Disc m_whole;
};

}   // namespace kel
