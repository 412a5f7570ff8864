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

// How a curve runs at a place: in which direction, and how it bends, one by the radius. Both are nothing where it comes to a
// halt.
struct CurveRun
{
  gp_Pnt point;
  gp_Vec along, bend;
};
CurveRun runAt(const Adaptor3d_Curve& curve, double param);

// The piece of a curve as a spline, not periodic. Arcs and ellipses become exact ones that run nearly as evenly.
Handle(Geom_BSplineCurve) splineOf(const Handle(Geom_Curve) & curve, double first, double last);
Handle(Geom_BSplineCurve) splineOf(const Handle(Geom_Curve) & curve);   // all of it

// Straight on between two places of a surface, evenly from the first parameter to the last.
Handle(Geom2d_BSplineCurve) straightPath(const gp_Pnt2d& from, const gp_Pnt2d& to, double first, double last);

// The same line with the same weight at both ends; what is in between runs at another pace for it.
Handle(Geom_BSplineCurve) withEvenEnds(const Handle(Geom_BSplineCurve) & curve);

// --- what any spline is made of ---

// The engine's form of a list of numbers, which has to outlast it.
template<class Number>
NCollection_Array1<Number> arrayOf(const std::vector<Number>& numbers)
{
  return NCollection_Array1<Number>(numbers.front(), 1, int(numbers.size()));
}

// All knots for spans of the given bounds, each as often as it counts: one smooth whole that has full ends.
std::vector<double> knotsOver(std::vector<double> spans, int degree);
// For each pole the parameter at which it counts most: the mean of the knots that shape it. The last knot of a periodic
// spline is the first one a period later.
std::vector<double> placesOfPoles(const std::vector<double>& flatKnots, int degree, bool isPeriodic = false);
// Turns rows of numbers at rising parameters, one for each pole, into those of the poles. They may be derivatives, of the
// given orders. False where no spline has them.
bool passThrough(double* rows, int rowLength, const std::vector<double>& params, const std::vector<double>& flatKnots,
                 int degree, const std::vector<int>& orders = {});
// Each knot once, and how often it counts.
struct DistinctKnots
{
  explicit DistinctKnots(const std::vector<double>& flatKnots);
  TColStd_Array1OfReal values;
  TColStd_Array1OfInteger counts;
};
Handle(Geom_BSplineCurve) curveFrom(const TColgp_Array1OfPnt& poles, const TColStd_Array1OfReal& weights,
                                    const std::vector<double>& flatKnots, int degree);

// The spline of the degree and knots that has the values at as many places as it has poles.
Handle(Geom_BSplineCurve)
  curveLike(const std::function<gp_Pnt(double)>& value, int degree, const std::vector<double>& flatKnots);

// The same for a curve. The knots tell the range; its ends are the ends of the curve.
Handle(Geom_BSplineCurve) rebuilt(const Handle(Geom_Curve) & curve, double first, double last, int degree,
                                  const std::vector<double>& flatKnots);

// The curve at a distance to its right, as seen against the direction across it. Null where no spline follows that.
Handle(Geom_BSplineCurve) parallelCurve(const Handle(Geom_Curve) & curve, double distance, const gp_Dir& across);

// Passes the point at the parameter, in the direction when there is one. The ends stay unless the parameter is one.
Handle(Geom_BSplineCurve) movedThrough(const Handle(Geom_BSplineCurve) & curve, double param, const gp_Pnt& point,
                                       const std::optional<gp_Vec>& tangent);

Handle(Geom_BSplineCurve) extended(const Handle(Geom_BSplineCurve) & curve, double length, bool atEnd, Extension type);

// Longer at each end that reaches one of the boundaries, as far as the first one it meets; null when neither end does.
// With a direction the curves only have to meet when seen along it.
Handle(Geom_BSplineCurve)
  extendedTo(const Handle(Geom_BSplineCurve) & curve, const std::vector<Handle(Geom_Curve)>& boundaries, Extension type,
             const std::optional<gp_Dir>& view);

// A circle of the radius that touches two curves in a plane, the one nearest to two picked points.
struct Touching
{
  gp_Pnt centre, first, second;
};
std::optional<Touching> circleBetween(const Handle(Geom_Curve) & first, const gp_Pnt& firstPick,
                                      const Handle(Geom_Curve) & second, const gp_Pnt& secondPick, const gp_Pln& plane,
                                      double radius);

}   // namespace kel
