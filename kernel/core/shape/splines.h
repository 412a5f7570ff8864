// Spline curves: what they are made of, and edits of them. Each edit gives a new curve; null when it cannot be done.
#pragma once

#include <Adaptor3d_Curve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <gp_Pln.hxx>
#include <gp_Vec.hxx>

#include <functional>
#include <optional>
#include <vector>

namespace kel {

enum class Extension { natural, line, arc };

// A point of a curve with its unit tangent and its curvature vector, which has the length 1 / radius. Both vectors are zero where
// the first derivative is.
struct CurvePoint
{
  gp_Pnt point;
  gp_Vec along, curvature;
};
CurvePoint curvePointAt(const Adaptor3d_Curve& curve, double param);

// Returns a piece of a curve as a spline that is not periodic. Arcs and ellipses stay exact, and nearly keep their even speed.
Handle(Geom_BSplineCurve) splineOf(const Handle(Geom_Curve) & curve, double first, double last);
Handle(Geom_BSplineCurve) splineOf(const Handle(Geom_Curve) & curve);   // all of it

// Returns the straight pcurve from one place on a surface to another, with an even speed between the parameters.
Handle(Geom2d_BSplineCurve) straightPcurve(const gp_Pnt2d& from, const gp_Pnt2d& to, double first, double last);

// Returns a curve of the same shape, with another parametrisation, that has the same weight at both ends.
Handle(Geom_BSplineCurve) withEqualEndWeights(const Handle(Geom_BSplineCurve) & curve);

// --- what any spline is made of ---

// Returns an array for the engine that refers to the given numbers. These must live longer than it.
template<class Number>
NCollection_Array1<Number> arrayOf(const std::vector<Number>& numbers)
{
  return NCollection_Array1<Number>(numbers.front(), 1, int(numbers.size()));
}

// Returns the knots of a spline whose spans have the given bounds, repeated by multiplicity: simple inside, full at both ends.
std::vector<double> clampedKnots(std::vector<double> spans, int degree);
// Returns for each pole the parameter at which it has most influence: the mean of its knots. The last knot of a periodic spline is
// the first one a period later.
std::vector<double> grevilleAbscissae(const std::vector<double>& flatKnots, int degree, bool isPeriodic = false);
// Interpolates: replaces rows of values at increasing parameters, one for each pole, by the rows of the poles. With `orders` some
// of the values are derivatives. False if there is no such spline.
bool solveForPoles(double* rows, int rowLength, const std::vector<double>& params, const std::vector<double>& flatKnots,
                   int degree, const std::vector<int>& orders = {});
// Each knot once, and its multiplicity.
struct DistinctKnots
{
  explicit DistinctKnots(const std::vector<double>& flatKnots);
  TColStd_Array1OfReal values;
  TColStd_Array1OfInteger multiplicities;
};
Handle(Geom_BSplineCurve) curveFrom(const TColgp_Array1OfPnt& poles, const TColStd_Array1OfReal& weights,
                                    const std::vector<double>& flatKnots, int degree);

// Returns the spline with this degree and these knots that passes through as many points of a function as it has poles.
Handle(Geom_BSplineCurve)
  interpolatingCurve(const std::function<gp_Pnt(double)>& value, int degree, const std::vector<double>& flatKnots);

// The same for a piece of a curve, which is mapped to the range of the knots.
Handle(Geom_BSplineCurve) rebuilt(const Handle(Geom_Curve) & curve, double first, double last, int degree,
                                  const std::vector<double>& flatKnots);

// Returns the offset of a curve to its right, as seen against `across`. Null if no spline comes near enough to it.
Handle(Geom_BSplineCurve) offsetCurve(const Handle(Geom_Curve) & curve, double distance, const gp_Dir& across);

// Moves the curve so that it passes through the point at the parameter, with the tangent if there is one. Its ends stay where they
// are, unless the parameter is at one of them.
Handle(Geom_BSplineCurve) deformedThrough(const Handle(Geom_BSplineCurve) & curve, double param, const gp_Pnt& point,
                                          const std::optional<gp_Vec>& tangent);

Handle(Geom_BSplineCurve) extended(const Handle(Geom_BSplineCurve) & curve, double length, bool atEnd, Extension type);

// Extends each end of the curve to the first boundary that it meets. Null if neither end meets any. With `view` the curves only
// have to meet as seen in this direction.
Handle(Geom_BSplineCurve)
  extendedTo(const Handle(Geom_BSplineCurve) & curve, const std::vector<Handle(Geom_Curve)>& boundaries, Extension type,
             const std::optional<gp_Dir>& view);

// A circle of the radius that touches two curves in a plane, the one nearest to two picked points.
struct TangentCircle
{
  gp_Pnt centre, first, second;
};
std::optional<TangentCircle> circleBetween(const Handle(Geom_Curve) & first, const gp_Pnt& firstPick,
                                           const Handle(Geom_Curve) & second, const gp_Pnt& secondPick,
                                           const gp_Pln& plane, double radius);

}   // namespace kel
