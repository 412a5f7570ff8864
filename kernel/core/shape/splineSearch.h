// The search for the place of a spline surface that is nearest to a point, fast enough for thousands of points.
//
// The surface is divided into almost flat cells. Each of them gives a lower bound for the distance, and the search starts from the
// most promising ones. It may need several, because a surface that is closed or curved around the point can be near in several
// places.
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

  // Only searches between these values of u and v. More cells tell apart places that are closer to each other.
  SplineSearch(const Handle(Geom_BSplineSurface) &, const std::array<double, 2>& low, const std::array<double, 2>& high,
               int fewestCells = 6);   // in each direction

  const QuickSpline& spline() const { return m_spline; }
  // Where the spans meet, in u (0) or in v (1).
  const std::vector<double>& spans(int direction) const { return m_spans[size_t(direction)]; }
  size_t countCells() const { return m_cells.size(); }
  // Returns the nearest place. Nothing if the surface is nowhere nearer than `nearerThan`.
  std::optional<Foot> footOf(const gp_Pnt& point, double nearerThan = INFINITY) const;

private:
  struct Sample
  {
    gp_XYZ point;
    std::array<double, 2> place;
  };
  // A flat cylinder that contains an almost flat part of the surface. Its axis is the normal in the middle of that part, and
  // `height` is half its height.
  struct Disc
  {
    gp_XYZ middle, normal;
    double height = 0, radius = 0;

    explicit Disc(const QuickSpline::Derivatives& middle);
    void include(const Sample&);
    double leastDistance(const gp_XYZ& from) const;
  };
  struct Cell
  {
    std::array<Sample, 9> samples;   // three by three, by columns
    Disc disc;

    bool contains(const gp_Pnt2d& place) const;
  };

  Cell cellOf(const std::array<double, 2>& low, const std::array<double, 2>& high) const;
  Foot footNear(const gp_XYZ& to, const Cell& start) const;

  std::array<std::vector<double>, 2> m_spans;
  QuickSpline m_spline;
  std::vector<Cell> m_cells;
  Disc m_whole;
};

}   // namespace kel
