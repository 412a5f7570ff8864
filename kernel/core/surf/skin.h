// Spline surfaces through rows of matching curves: the base of lofts, and of sweeps whose section changes.
//
// A ribbon is one side of the body: the same edge in every section, with the same degree and the same knots everywhere.
// So pole k of every row lies on one curve along the ribbon, and these curves make the surface. Poles are homogeneous:
// arcs stay arcs, and any affine image of a row is exact.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Curve.hxx>
#include <gp_Vec.hxx>

#include <functional>
#include <vector>

namespace kel {

struct Pole
{
  gp_XYZ weighted;   // coordinates times weight
  double weight = 1;
};

struct Ribbon
{
  int degree = 0;
  std::vector<double> knots;   // repeated by their multiplicity
  std::vector<std::vector<Pole>> rows;
};

// The curves are used over their whole range, and must all run the same way. Those between the first and the last may change by the
// tolerance if this saves many knots.
Ribbon ribbonOf(const std::vector<Handle(Geom_Curve)>& curves, double tolerance = 0);

// Returns the same rows with at least this many spans of degree 3, so that they can take another shape.
Ribbon refined(const Ribbon& ribbon, int spans);

// Returns a row as a curve; null if the row is a point.
Handle(Geom_BSplineCurve) rowCurve(const Ribbon& ribbon, size_t row);

// Returns the average distance between two rows of all ribbons, weighted by length: it does not depend on where their
// curves begin or how they are parametrised.
double distanceBetween(const std::vector<Ribbon>& ribbons, size_t one, size_t other);

// A derivative that the surface must have where it passes a row.
struct RowDerivative
{
  size_t row;
  int order;                  // of the derivative by the parameter along the ribbon
  std::vector<Pole> values;   // one for each pole
  double miss = 0;            // largest error between the places where the values are exact
};

// A point of a row, for which rowDerivative asks for the derivative across the row.
struct RowPoint
{
  gp_Pnt point;
  gp_Vec along;   // tangent of the row
  double share;   // how far through the row, from 0 to 1
};
using DerivativeAcrossRow = std::function<gp_Vec(const RowPoint&)>;
RowDerivative rowDerivative(const Ribbon& ribbon, size_t row, int order, const DerivativeAcrossRow& value);

// Returns a smooth surface that meets row i at params[i]. With `ring` the last row repeats the first one, and the
// surface is smooth there too.
Handle(Geom_BSplineSurface)
  surfaceThrough(const Ribbon& ribbon, const std::vector<double>& params,
                 const std::vector<RowDerivative>& derivatives = {}, bool ring = false, int degree = 3);

// A curve for each pole of a row, all with the same knots.
struct PoleCurves
{
  int degree = 0;
  std::vector<double> flatKnots;
  std::vector<double> numbers;   // row by row, weighted coordinates and weight of each pole

  std::vector<Pole> at(double param) const;
};

// Returns smooth curves through the rows of a ribbon.
PoleCurves curvesThrough(const Ribbon& ribbon, const std::vector<double>& params, int degree = 3);

// Returns the ruled surfaces between consecutive rows.
std::vector<Handle(Geom_BSplineSurface)> ruledSurfaces(const Ribbon& ribbon);

}   // namespace kel
