// Spline surfaces through rows of matching curves: the common ground of lofts and of sweeps that change on their way.
//
// A ribbon is one side of the body: the same edge in every section, all brought to one degree and one set of knots.
// Then pole k of every row lies on one curve along the ribbon, and these curves are the surface. Poles are homogeneous,
// so arcs stay arcs and any affine image of a row is exact.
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
  std::vector<double> knots;   // each as often as it counts
  std::vector<std::vector<Pole>> rows;
};

// `curves` run over their whole range, all the same way.
Ribbon ribbonOf(const std::vector<Handle(Geom_Curve)>& curves);

// The same rows with at least this many spans of degree 3, so that they can bend.
Ribbon refined(const Ribbon& ribbon, int spans);

// A row as a curve; null for a point.
Handle(Geom_BSplineCurve) rowCurve(const Ribbon& ribbon, size_t row);

// How far two rows of all sides are apart, on average along both: no matter where their curves begin, or how they run.
double distanceBetween(const std::vector<Ribbon>& ribbons, size_t one, size_t other);

// What the surface does where it passes a row, beside passing it.
struct RowContact
{
  size_t row;
  int order;                  // of the derivative by the parameter along the ribbon
  std::vector<Pole> values;   // one for each pole
  double miss = 0;            // how far they are off between places where they are exact
};

// A contact whose value is told for each point of a row.
struct RowPoint
{
  gp_Pnt point;
  gp_Vec along;   // the way the row runs there
  double share;   // how far through the row, from 0 to 1
};
using AcrossRow = std::function<gp_Vec(const RowPoint&)>;
RowContact contactAt(const Ribbon& ribbon, size_t row, int order, const AcrossRow& value);

// A smooth surface that meets row i at params[i]. With `ring` the last row is the first one again, and the surface
// passes it smoothly.
Handle(Geom_BSplineSurface)
  surfaceThrough(const Ribbon& ribbon, const std::vector<double>& params, const std::vector<RowContact>& contacts = {},
                 bool ring = false, int degree = 3);

// A curve for each pole of a row, all with the same knots.
struct PoleCurves
{
  int degree = 0;
  std::vector<double> flatKnots;
  std::vector<double> numbers;   // row by row, weighted coordinates and weight of each pole

  std::vector<Pole> at(double param) const;
};

// Through the rows of a ribbon, smoothly from one to the next.
PoleCurves curvesThrough(const Ribbon& ribbon, const std::vector<double>& params, int degree = 3);

// Straight from row to row: one surface for each pair.
std::vector<Handle(Geom_BSplineSurface)> ruledSurfaces(const Ribbon& ribbon);

}   // namespace kel
