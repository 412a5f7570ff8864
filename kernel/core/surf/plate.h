// A spline surface that bends as little as possible while it meets conditions: positions or derivatives at some of its parameters.
// There is only one such surface. It depends neither on the order of the conditions nor on where they lie in space.
//
// The parameters are divided into cells of size 1. Displacements are added to a given surface, the ground, which stays as it is if
// there are no conditions. Cells that are not wanted hardly resist bending.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <gp_XY.hxx>
#include <gp_XYZ.hxx>

#include <array>
#include <functional>
#include <vector>

namespace kel {

struct PlateCondition
{
  gp_XY at;          // parameters of the surface
  gp_XY direction;   // along which the derivative is taken
  int order;         // of the derivative, from 0
  gp_XYZ value;
};

class Plate
{
public:
  static constexpr int kDegree = 5;

  // `resistance` is the order of the derivatives that are kept small: 2 for curvature, or 3 for its change, which does not flatten
  // the surface at its borders. `aspect` is the height of a cell in space, relative to its width.
  Plate(int columns, int rows, int resistance, const std::function<bool(int column, int row)>& isWanted,
        double aspect = 1);

  Handle(Geom_BSplineSurface) interpolate(const std::function<gp_Pnt(double u, double v)>& value) const;
  // `ground` must have been made by interpolate().
  Handle(Geom_BSplineSurface)
    solve(const Handle(Geom_BSplineSurface) & ground, const std::vector<PlateCondition>& conditions) const;

private:
  using Numbers = std::vector<double>;

  size_t place(int i, int j) const { return m_alongU ? size_t(j) * m_count[0] + i : size_t(i) * m_count[1] + j; }

  std::array<int, 2> m_count;   // of control points
  bool m_alongU;                // control points are numbered along the shorter direction, which keeps the band narrow
  std::array<Numbers, 2> m_knots;
  size_t m_band;
  Numbers m_energy;   // the lower half of a symmetric matrix, m_band + 1 numbers for each row
};

}   // namespace kel
