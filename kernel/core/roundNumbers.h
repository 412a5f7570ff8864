// Rounds the numbers of bodies, so that equal bodies become equal to the last bit.
//
// A body that was moved, turned or drawn in another unit differs from the original in the last digits of its coordinates. Where the
// engine can go on in two ways that are nearly as good, these digits decide which one it takes, and so whether it succeeds. So
// before it is called, every number is rounded to a grid. The grid is finer than anything that can be seen, and coarser than
// rounding errors. Booleans and cuts do without the grid, see `onlyNearlyRound`.
//
// Faces that touch must still touch afterwards. So bodies are first scaled so that the lengths with which they were drawn become
// whole numbers, halves, quarters and so on: these lie on any such grid.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Ax1.hxx>
#include <gp_Ax3.hxx>
#include <gp_Trsf.hxx>

#include <vector>

namespace kel {

// Returns the factor that scales bodies to about the size `good` and makes the lengths with which they were drawn round numbers.
// Bodies in another unit come to the same size. If bodies differ in size, the smallest stays below `good` by the same factor by
// which the largest exceeds it.
double growthToRoundNumbers(const std::vector<TopoDS_Shape>& bodies, double good);

class RoundNumbers
{
public:
  static constexpr double kNoise = 2e-9;   // values that are as near to a round number as this become that number

  static RoundNumbers toGrid() { return RoundNumbers(true); }
  // Rounds only numbers that are round but for their last digits. A step of the grid could make curved faces cross that only touch
  // in a point. They would do so on a length of about the square root of that step, which the engine no longer recognises as a
  // point.
  static RoundNumbers onlyNearlyRound() { return RoundNumbers(false); }

  double of(double length) const;
  gp_XYZ of(const gp_XYZ& place) const;
  gp_Dir of(const gp_Dir& direction) const;
  gp_Ax1 of(const gp_Ax1& axis) const;
  gp_Trsf of(const gp_Trsf& motion) const;
  // Rounds a pcurve on the surface. Of the coordinates of its points, only lengths are rounded, not angles or the parameters of
  // splines.
  Handle(Geom2d_Curve) of(const Handle(Geom2d_Curve) & curve, const Geom_Surface& surface) const;

  // Round the geometry in place.
  void apply(const Handle(Geom_Surface) & surface) const;
  void apply(const Handle(Geom_Curve) & curve) const;

private:
  explicit RoundNumbers(bool hasGrid) : m_hasGrid(hasGrid) {}
  double ofShare(double sineOrCosine) const;
  gp_Ax3 ofAxes(const gp_Ax3&) const;

  bool m_hasGrid;
};

}   // namespace kel
