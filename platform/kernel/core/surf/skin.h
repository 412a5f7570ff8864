// Spline surfaces through rows of matching curves: the common ground of lofts and of sweeps that change on their way.
//
// A ribbon is one side of the body: the same edge in every section, all brought to one degree and one set of knots. Then
// pole k of every row lies on one curve along the ribbon, and these curves are the surface. Poles are homogeneous,
// so arcs stay arcs and any affine image of a row is exact.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <Geom_Curve.hxx>
#include <gp_XYZ.hxx>

#include <vector>

namespace kel {

struct Pole
{
  gp_XYZ weighted;  // coordinates times weight
  double weight = 1;
};

struct Ribbon
{
  int                            degree = 0;
  std::vector<double>            knots;
  std::vector<int>               multiplicities;
  std::vector<std::vector<Pole>> rows;
};

// `curves` run over their whole range, all the same way.
Ribbon ribbonOf(const std::vector<Handle(Geom_Curve)>& curves);

// For each pole of an end row how fast the surface leaves it, by the parameter along the ribbon; empty: left to the
// surface.
struct SkinEnds
{
  std::vector<gp_Vec> start, end;
};

// A smooth surface that meets row i at params[i]. With `ring` the last row is the first one again, and the surface passes
// it smoothly.
Handle(Geom_BSplineSurface) surfaceThrough(const Ribbon& ribbon, const std::vector<double>& params, const SkinEnds& ends = {},
                                           bool ring = false);

// Straight from row to row: one surface for each pair.
std::vector<Handle(Geom_BSplineSurface)> ruledSurfaces(const Ribbon& ribbon);

}  // namespace kel
