// A spline surface over even cells that bends as little as it can while it meets conditions: the place, or a derivative, at
// points of its parameters. There is one such surface, whatever order the conditions come in and wherever they stand.
//
// Cells are one wide and one high. What is said here of displacements is added to a ground: a surface without conditions is
// its ground. Only cells that are wanted resist bending.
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
  gp_XY at;    // its parameters
  gp_XY way;   // along which the derivative is taken
  int order;   // of the derivative, from 0
  gp_XYZ value;
};

class Plate
{
public:
  static constexpr int kDegree = 5;

  // `resistance` is 2 for bending, or 3 for change of bending, which also leaves its borders' bends alone.
  Plate(int columns, int rows, int resistance, const std::function<bool(int column, int row)>& isWanted);

  Handle(Geom_BSplineSurface) like(const std::function<gp_Pnt(double u, double v)>& value) const;
  // The ground comes from `like`.
  Handle(Geom_BSplineSurface)
    solve(const Handle(Geom_BSplineSurface) & ground, const std::vector<PlateCondition>& conditions) const;

private:
  using Numbers = std::vector<double>;

  size_t place(int i, int j) const { return m_alongU ? size_t(j) * m_count[0] + i : size_t(i) * m_count[1] + j; }

  std::array<int, 2> m_count;   // of points
  bool m_alongU;                // points follow each other along the shorter way, which keeps the band narrow
  std::array<Numbers, 2> m_knots;
  size_t m_band;
  Numbers m_energy;   // the lower half of a symmetric matrix, m_band + 1 numbers for each row
};

}   // namespace kel
