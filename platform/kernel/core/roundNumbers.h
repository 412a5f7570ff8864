// Round numbers for bodies that lie in their own pose.
//
// A body that was moved or turned, or drawn in another unit, is the same but for the last digits of its coordinates. These
// decide which way the engine takes where two ways are nearly as good, and then whether it arrives. So before it is asked,
// every number goes to the nearest one of a grid, which is finer than what anybody can see and coarser than what calculating
// leaves: from then on the bodies are the same to the last bit. Booleans and cuts do without the grid, see `whereRound`.
//
// What touches has to go on touching. So bodies come to a size in which the lengths they were drawn with are whole numbers,
// halves, quarters …: these lie on any such grid.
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

// By which bodies grow to be about as large as `good`, alike in any unit. Of unequal ones the smallest stays below it by as
// much as the largest comes above.
double growthToRoundNumbers(const std::vector<TopoDS_Shape>& bodies, double good);

class RoundNumbers
{
public:
  static constexpr double kNoise = 2e-9;   // what is as near to a round number becomes it

  static RoundNumbers toGrid() { return RoundNumbers(true); }
  // Only numbers that are round but for their last digits. Where bent faces touch, a step of the grid has them cross, on a
  // stretch as long as its square root: far more than the engine takes for a point.
  static RoundNumbers whereRound() { return RoundNumbers(false); }

  double of(double length) const;
  gp_XYZ of(const gp_XYZ& place) const;
  gp_Dir of(const gp_Dir& direction) const;
  gp_Ax1 of(const gp_Ax1& axis) const;
  gp_Trsf of(const gp_Trsf& motion) const;
  // Only lengths were rounded by a change of size; angles and the parameters of splines stay.
  Handle(Geom2d_Curve) of(const Handle(Geom2d_Curve) & curve, const Geom_Surface& surface) const;

  // These change what they are given.
  void apply(const Handle(Geom_Surface) & surface) const;
  void apply(const Handle(Geom_Curve) & curve) const;

private:
  explicit RoundNumbers(bool hasGrid) : m_hasGrid(hasGrid) {}
  double ofShare(double sineOrCosine) const;
  gp_Ax3 ofAxes(const gp_Ax3&) const;

  bool m_hasGrid;
};

}   // namespace kel
