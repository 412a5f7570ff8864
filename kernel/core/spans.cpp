/*
 * Finds the parameters at which the smooth pieces of curves and surfaces meet, and derives counts
 * and sample points from them. For splines, the knots are read directly and cut to the wanted
 * range; other curves use the engine's intervals, and swept and offset surfaces ask the geometry
 * they are built on. Each list holds both ends of its range, so n values stand for n - 1 spans, on
 * which the counts and eachDivided() rely.
 */
#include "spans.h"

#include "shape/shapes.h"

#include <BRepAdaptor_Surface.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

// Returns the ends of the range and the knots within it. On a periodic spline, the range may begin anywhere and extend over the
// end. Proper ranges go round no more than once, so later rounds are left out: if the engine has lost an edge, its tolerance, and
// with it the range of the face, may be huge.
std::vector<double> knotsWithin(double first, double last, const TColStd_Array1OfReal& knots, bool periodic)
{
  std::vector<double> bounds = {first};
  const double period = knots.Last() - knots.First(), least = Precision::PConfusion();
  // Whole periods from the first knot to `first`, rounded down and so negative for a range that
  // begins before the knots. With knots from 0 to 10 and a range from 23 to 33, `round` is 2 and
  // the turns add 20, 30 and 40.
  const double round = periodic ? std::floor((first - knots.First()) / period) : 0;
  // The seam is the last knot of one turn and the first of the next; comparing with bounds.back()
  // keeps it only once.
  for (int turn = 0; turn <= (periodic ? 2 : 0); ++turn)
    for (const double knot : knots)
      if (const double param = knot + (round + turn) * period; param > bounds.back() + least && param < last - least)
        bounds.push_back(param);
  bounds.push_back(last);
  return bounds;
}

template<class Adaptor>
std::vector<double> spansOfCurve(const Adaptor& curve)
{
  if (curve.GetType() == GeomAbs_BSplineCurve)
  {
    const auto spline = curve.BSpline();
    return knotsWithin(curve.FirstParameter(), curve.LastParameter(), spline->Knots(), spline->IsPeriodic());
  }
  // Intervals() also writes the end of the last interval, so the array has one place more than
  // there are intervals.
  TColStd_Array1OfReal bounds(1, curve.NbIntervals(GeomAbs_CN) + 1);
  curve.Intervals(bounds, GeomAbs_CN);
  return {bounds.begin(), bounds.end()};
}

}   // namespace

std::vector<double> spansOf(const Adaptor3d_Curve& curve)
{
  return spansOfCurve(curve);
}

std::vector<double> spansOf(const Adaptor2d_Curve2d& curve)
{
  return spansOfCurve(curve);
}

std::vector<double> spansOf(const Adaptor3d_Surface& surface, bool u)
{
  return u ? spansOf(surface, u, surface.FirstUParameter(), surface.LastUParameter())
           : spansOf(surface, u, surface.FirstVParameter(), surface.LastVParameter());
}

std::vector<double> spansOf(const Adaptor3d_Surface& surface, bool u, double first, double last)
{
  const GeomAbs_SurfaceType type = surface.GetType();
  if (type == GeomAbs_BSplineSurface)
  {
    const Handle(Geom_BSplineSurface) spline = surface.BSpline();
    return u ? knotsWithin(first, last, spline->UKnots(), spline->IsUPeriodic())
             : knotsWithin(first, last, spline->VKnots(), spline->IsVPeriodic());
  }
  // Extrusions follow their basis curve in u, revolutions in v. The other direction is a straight
  // line or a circle and ends up as a single span below.
  if (type == (u ? GeomAbs_SurfaceOfExtrusion : GeomAbs_SurfaceOfRevolution))
    if (const Handle(Adaptor3d_Curve) basis = surface.BasisCurve(); basis->GetType() == GeomAbs_BSplineCurve)
      return knotsWithin(first, last, basis->BSpline()->Knots(), basis->IsPeriodic());
  // An offset surface shares the parameters of its basis, so the range is passed on unchanged.
  if (type == GeomAbs_OffsetSurface)
    return spansOf(*surface.BasisSurface(), u, first, last);
  return {first, last};   // a surface with a single formula has a single span
}

static size_t sumOfFaces(const TopoDS_Shape& body, size_t (*count)(size_t us, size_t vs))
{
  size_t sum = 0;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    // With `false`, the adaptor keeps the bounds of the whole surface instead of those of the
    // face, so spans outside the trimmed area count too.
    const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
    sum += count(spansOf(surface, true).size() - 1, spansOf(surface, false).size() - 1);
  }
  return sum;
}

size_t countSpans(const TopoDS_Shape& body)
{
  // A face of 4 by 3 spans adds 12 here, but only 4 in countSpansPassed().
  return sumOfFaces(body, [](size_t us, size_t vs) { return us * vs; });
}

size_t countSpansPassed(const TopoDS_Shape& body)
{
  return sumOfFaces(body, [](size_t us, size_t vs) { return std::max(us, vs); });
}

std::vector<double> eachDivided(const std::vector<double>& spans, int steps)
{
  std::vector<double> params;
  // Each span adds its start and inner points but not its end, which the next span adds; the last
  // end follows after the loop. With 2 steps, {0, 1, 3} becomes {0, 0.5, 1, 2, 3}. `spans` must
  // not be empty.
  for (size_t span = 1; span < spans.size(); ++span)
    for (int i = 0; i < steps; ++i)
      params.push_back(spans[span - 1] + (spans[span] - spans[span - 1]) * i / steps);
  params.push_back(spans.back());
  return params;
}

std::vector<double> sampleParams(const Adaptor3d_Curve& curve, int steps)
{
  return eachDivided(spansOf(curve), curve.GetType() == GeomAbs_Line ? 1 : steps);
}

double shiftToFirstPeriod(const Handle(Geom_Curve) & curve, double parameter)
{
  if (!curve->IsPeriodic())
    return 0;
  const double rounds = (parameter - curve->FirstParameter()) / curve->Period();
  // With a first period from 0 to 10, 23 gives -20 and -1 gives 10. The small addition makes a
  // parameter just short of a period's end count as the start of the next one, despite rounding
  // errors.
  return -curve->Period() * std::floor(rounds + Precision::PConfusion());
}

}   // namespace kel
