/*
 * Turns curves into B-splines and edits them with the Open CASCADE geometry classes. Interpolation
 * goes through flat knot vectors: a mean-of-knots parameter is chosen for each pole, the function
 * is sampled there, and a linear system replaces the samples by poles in place. Extension builds a
 * separate piece from the point, tangent and curvature at the curve's end; to reach a boundary, a
 * trial piece is measured first and then built again at the length found. The start of a curve is
 * treated as the end of a reversed copy. Nothing is shared between calls.
 */
#include "splines.h"

#include "bisection.h"
#include "tolerances.h"

#include <BSplCLib.hxx>
#include <ElSLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2dGcc_Circ2d2TanRad.hxx>
#include <Geom2dGcc_QualifiedCurve.hxx>
#include <GeomAPI.hxx>
#include <GeomAPI_ExtremaCurveCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <GeomConvert_BSplineCurveToBezierCurve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <GeomProjLib.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array1OfPnt2d.hxx>

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel {

// The curvature is the part of the second derivative across the tangent, divided by the squared
// speed, so it does not depend on the parametrisation. A circle of radius 2 run through by angle
// has speed 2 and a second derivative of length 2 towards the centre: 2 / 4 = 1 / 2.
CurvePoint curvePointAt(const Adaptor3d_Curve& curve, double param)
{
  CurvePoint at;
  gp_Vec first, second;
  curve.D2(param, at.point, first, second);
  const double speed = first.Magnitude();
  // Dividing by a vanishing speed would give meaningless vectors. Below the tolerance both stay
  // zero, and `continuation` relies on that to recognise an end without a tangent.
  if (speed >= Precision::Confusion())
  {
    at.along = first / speed;
    at.curvature = (second - at.along * second.Dot(at.along)) / (speed * speed);
  }
  return at;
}

Handle(Geom_BSplineCurve) splineOf(const Handle(Geom_Curve) & curve, double first, double last)
{
  Handle(Geom_BSplineCurve) spline =
    GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, first, last), Convert_QuasiAngular);
  if (spline->IsPeriodic())
  {
    spline->SetNotPeriodic();
    // Otherwise knots beyond the range would remain.
    spline->Segment(spline->FirstParameter(), spline->LastParameter());
  }
  return spline;
}

Handle(Geom_BSplineCurve) splineOf(const Handle(Geom_Curve) & curve)
{
  return splineOf(curve, curve->FirstParameter(), curve->LastParameter());
}

Handle(Geom2d_BSplineCurve) straightPcurve(const gp_Pnt2d& from, const gp_Pnt2d& to, double first, double last)
{
  TColgp_Array1OfPnt2d ends(1, 2);
  ends(1) = from;
  ends(2) = to;
  TColStd_Array1OfReal knots(1, 2);
  knots(1) = first;
  knots(2) = last;
  TColStd_Array1OfInteger counts(1, 2);
  counts.Init(2);
  // Two poles of degree 1 need 2 + 1 + 1 = 4 flat knots, hence multiplicity 2 at both ends.
  // `first` must be less than `last`, as knots have to increase.
  return new Geom2d_BSplineCurve(ends, knots, counts, 1);
}

Handle(Geom_BSplineCurve) withEqualEndWeights(const Handle(Geom_BSplineCurve) & curve)
{
  const int degree = curve->Degree(), count = curve->NbPoles();
  const double ratio = curve->Weight(count) / curve->Weight(1);
  // A curve without weights has the ratio 1 and ends here too. The caller then gets its own handle
  // back, not a copy, so changing the result would change the input.
  if (std::abs(ratio - 1) < kNothing)
    return curve;
  // With t from 0 to 1 along the knots, c t / (1 + (c - 1) t) is the new parameter. A pole's weight changes by the factor
  // 1 / (1 + (c - 1) t) of each knot under it.
  const double c = std::pow(ratio, 1.0 / degree), first = curve->FirstParameter(),
               range = curve->LastParameter() - first;
  // The factor is 1 at the first knot and c at the last. With clamped ends the first weight
  // therefore stays, and the last is divided by c to the power of the degree, which is the ratio.
  // For degree 2 and end weights 1 and 4, c is 2 and the last weight becomes 4 / (2 * 2) = 1.
  const auto pace = [=](double knot) { return 1 + (c - 1) * (knot - first) / range; };
  TColStd_Array1OfReal weights(1, count), knots(1, curve->NbKnots());
  for (int i = 1; i <= count; ++i)
  {
    weights(i) = curve->Weight(i);
    for (int k = 1; k <= degree; ++k)
      weights(i) /= pace(curve->KnotSequence()(i + k));
  }
  // The knots must move with the weights, or the shape would change. Both end knots keep their
  // values: between 0 and 1 with c = 2, a knot at 0.5 goes to 1 / 1.5 = 0.667, while 1 goes to 2 /
  // 2 = 1.
  for (int i = 1; i <= knots.Length(); ++i)
    knots(i) = first + c * (curve->Knot(i) - first) / pace(curve->Knot(i));
  return new Geom_BSplineCurve(curve->Poles(), weights, knots, curve->Multiplicities(), degree);
}

// Bounds 0, 1, 3 with degree 2 become 0, 0, 0, 1, 3, 3, 3, which carry 7 - 2 - 1 = 4 poles. There
// must be at least one bound.
std::vector<double> clampedKnots(std::vector<double> spans, int degree)
{
  spans.insert(spans.begin(), size_t(degree), spans.front());
  spans.insert(spans.end(), size_t(degree), spans.back());
  return spans;
}

// The knots 0, 0, 0, 1, 3, 3, 3 with degree 2 give the places 0, 0.5, 2 and 3.
std::vector<double> grevilleAbscissae(const std::vector<double>& flatKnots, int degree, bool isPeriodic)
{
  const int spans = int(flatKnots.size()) - 1, count = isPeriodic ? spans : spans - degree;
  const double first = flatKnots[isPeriodic ? 0 : degree], last = flatKnots[count], period = last - first;
  std::vector<double> places;
  for (int i = 0; i < count; ++i)
  {
    double sum = 0;
    // Periodic knots past the end are taken from the front, a period later. With knots 0 to 4 and
    // degree 3, the last pole uses 4, 5 and 6.
    for (int k = i + 1; k <= i + degree; ++k)
      sum += isPeriodic ? flatKnots[k % spans] + k / spans * period : flatKnots[k];
    const double place = sum / degree;
    // Periodic places are wrapped into the range, so they need not be in order: knots 0 to 4 with
    // degree 3 give 2, 3, 0, 1. Otherwise clamping keeps a mean from leaving the range by
    // rounding.
    places.push_back(isPeriodic && place >= last ? first + std::fmod(place - first, period)
                                                 : std::clamp(place, first, last));
  }
  return places;
}

bool solveForPoles(double* rows, int rowLength, const std::vector<double>& params, const std::vector<double>& flatKnots,
                   int degree, const std::vector<int>& given)
{
  // An order of 0 stands for a value, not a derivative. The vector needs a name because `arrayOf`
  // only refers to its numbers, which must last through the call below.
  const std::vector<int> orders = given.empty() ? std::vector<int>(params.size(), 0) : given;
  int problem = 0;
  BSplCLib::Interpolate(degree, arrayOf(flatKnots), arrayOf(params), arrayOf(orders), rowLength, *rows, problem);
  return problem == 0;
}

// `multiplicities` takes its length from `values`, so `values` must stay declared before it in the
// struct.
DistinctKnots::DistinctKnots(const std::vector<double>& flatKnots)
  : values(1, BSplCLib::KnotsLength(arrayOf(flatKnots))), multiplicities(1, values.Length())
{
  BSplCLib::Knots(arrayOf(flatKnots), values, multiplicities);
}

Handle(Geom_BSplineCurve) curveFrom(const TColgp_Array1OfPnt& poles, const TColStd_Array1OfReal& weights,
                                    const std::vector<double>& flatKnots, int degree)
{
  const DistinctKnots knots(flatKnots);
  return new Geom_BSplineCurve(poles, weights, knots.values, knots.multiplicities, degree);
}

Handle(Geom_BSplineCurve)
  interpolatingCurve(const std::function<gp_Pnt(double)>& value, int degree, const std::vector<double>& flatKnots)
{
  // The count is checked before it serves as an index below, as too few knots could make it
  // negative. The range test is written with a negation so that NaN fails it as well.
  const int count = int(flatKnots.size()) - degree - 1;
  if (degree < 1 || degree > Geom_BSplineCurve::MaxDegree() || count < degree + 1 ||
      !std::is_sorted(flatKnots.begin(), flatKnots.end()) ||
      !(flatKnots[count] - flatKnots[degree] > Precision::PConfusion()))
    return nullptr;
  // One place per pole, where that pole has influence, makes the number of equations equal the
  // number of unknowns.
  const std::vector<double> places = grevilleAbscissae(flatKnots, degree);
  TColgp_Array1OfPnt points(1, count);
  std::transform(places.begin(), places.end(), points.begin(), value);
  TColStd_Array1OfReal weights(1, count);
  weights.Init(1);
  // A point is three doubles in a row, so the array can be solved as rows of length 3. Afterwards
  // `points` holds the poles instead of the sampled points.
  const bool isMade = solveForPoles(points.ChangeFirst().ChangeCoord().ChangeData(), 3, places, flatKnots, degree);
  return isMade ? curveFrom(points, weights, flatKnots, degree) : nullptr;
}

Handle(Geom_BSplineCurve)
  rebuilt(const Handle(Geom_Curve) & curve, double first, double last, int degree, const std::vector<double>& flatKnots)
{
  if (degree < 1 || int(flatKnots.size()) < 2 * degree + 2)
    return nullptr;
  // These are the bounds of the usable range. With knots from 0 to 10 and a piece from 2 to 4, the
  // knot value 5 samples the curve at 3. An empty range does no harm to the division, since
  // `interpolatingCurve` returns null before it calls the function.
  const double from = flatKnots[size_t(degree)], to = flatKnots[flatKnots.size() - size_t(degree) - 1];
  return interpolatingCurve([&](double at) { return curve->Value(first + (last - first) * (at - from) / (to - from)); },
                            degree, flatKnots);
}

Handle(Geom_BSplineCurve) offsetCurve(const Handle(Geom_Curve) & curve, double distance, const gp_Dir& across)
{
  constexpr int kMostSpans = 200, kDegree = 8;
  // The approximation aims at a tenth of the tolerance but is accepted up to the full tolerance. A
  // result can exist even though the aim was missed, so the error has to be tested too.
  const GeomConvert_ApproxCurve offset(new Geom_OffsetCurve(curve, distance, across), 0.1 * Precision::Confusion(),
                                       GeomAbs_C2, kMostSpans, kDegree);
  return offset.HasResult() && offset.MaxError() <= Precision::Confusion() ? offset.Curve() : nullptr;
}

Handle(Geom_BSplineCurve) deformedThrough(const Handle(Geom_BSplineCurve) & curve, double param, const gp_Pnt& point,
                                          const std::optional<gp_Vec>& tangent)
{
  // The slack admits parameters that miss the range by rounding and treats those near a bound as
  // the end itself. The negated test refuses NaN.
  const double first = curve->FirstParameter(), last = curve->LastParameter(), slack = kRounding * (last - first);
  if (!(param >= first - slack && param <= last + slack))
    return nullptr;
  const Handle(Geom_BSplineCurve) result = Handle(Geom_BSplineCurve)::DownCast(curve->Copy());
  // A periodic curve has no ends to hold, so neither flag is set for it.
  const bool closes = result->IsPeriodic(), atStart = !closes && param <= first + slack,
             atEnd = !closes && param >= last - slack;
  if (tangent)
  {
    int problem = 0;
    // A condition of 0 holds that end in place and -1 lets it move, so an end is freed only if the
    // parameter lies on it.
    result->MovePointAndTangent(param, point, *tangent, Precision::Confusion(), atStart ? -1 : 0, atEnd ? -1 : 0,
                                problem);
    return problem ? nullptr : result;
  }
  const int poles = result->NbPoles();
  int from = 0, to = 0;
  // A clamped curve starts and ends at its outer poles, so moving one of them is enough. Elsewhere
  // just the inner poles, 2 to `poles` - 1, may move. With two poles there is none, and the curve
  // stays as it is.
  if (atStart || atEnd)
    result->SetPole(atStart ? 1 : poles, point);
  else if (closes || poles > 2)
    result->MovePoint(param, point, closes ? 1 : 2, closes ? poles : poles - 1, from, to);
  // Decides for every branch above, including the one where nothing moved: the result counts only
  // if the curve really passes through the point.
  return result->Value(param).Distance(point) < Precision::Confusion() ? result : nullptr;
}

// Returns the piece by which a curve is extended at its end; null if there is none.
static Handle(Geom_BoundedCurve) continuation(const Handle(Geom_BSplineCurve) & curve, double length, Extension type)
{
  const auto [end, along, curvature] = curvePointAt(GeomAdaptor_Curve(curve), curve->LastParameter());
  // The tangent has length 1 or 0, so any limit between them tells the two apart.
  if (along.Magnitude() < 0.5)
    return nullptr;
  if (type == Extension::natural && curve->Degree() > 1)
  {
    GeomConvert_BSplineCurveToBezierCurve pieces(curve);
    const Handle(Geom_BezierCurve) last = pieces.Arc(pieces.NbArcs());
    const GeomAdaptor_Curve whole(last);
    // The polynomial of the last span is continued. The parameter at which the extension has the right length is found by halving.
    double high = 2;
    // A Bézier piece runs from 0 to 1. Cutting it from 1 to a larger parameter yields the part
    // beyond its end, which follows the same polynomial.
    const auto reach = [&](double to) {
      const Handle(Geom_BezierCurve) piece = Handle(Geom_BezierCurve)::DownCast(last->Copy());
      piece->Segment(1, to);
      return std::make_pair(piece, GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece)));
    };
    // Doubles the step beyond 1, giving 2, 3, 5, 9 and so on, until the piece is long enough to
    // bracket the length. The limit ends the search if that never happens.
    while (reach(high).second < length && high < 1e6)
      high = 1 + 2 * (high - 1);
    return reach(bisected(1, high, [&](double to) { return reach(to).second < length; }).second).first;
  }
  if (type == Extension::arc && curvature.Magnitude() > Precision::Confusion())
  {
    const double radius = 1 / curvature.Magnitude();
    const gp_Vec inward = curvature * radius;
    // The x axis points from the centre to the curve's end, so angle 0 lies there. The normal is
    // chosen so that growing angles move along the tangent. With radius 2, a length of pi is an
    // angle of pi / 2.
    const gp_Ax2 axes(end.Translated(inward * radius), gp_Dir(inward.Reversed().Crossed(along)),
                      gp_Dir(inward.Reversed()));
    // An arc of a full turn or more would run over itself. `extendedTo` reacts to this null by
    // trying a slightly shorter arc.
    if (length >= 2 * M_PI * radius)
      return nullptr;
    return new Geom_TrimmedCurve(new Geom_Circle(axes, radius), 0, length / radius);
  }
  // Also reached by natural extensions of degree 1 and by arcs at an end with almost no curvature.
  // A line's parameter is its length, so no conversion is needed.
  return new Geom_TrimmedCurve(new Geom_Line(end, gp_Dir(along)), 0, length);
}

Handle(Geom_BSplineCurve) extended(const Handle(Geom_BSplineCurve) & curve, double length, bool atEnd, Extension type)
{
  // A closed curve has no free end. The length test is negated so that NaN is refused as well.
  if (!(length > Precision::Confusion()) || !std::isfinite(length) || curve->IsClosed())
    return nullptr;
  const Handle(Geom_BSplineCurve) turned = Handle(Geom_BSplineCurve)::DownCast(curve->Copy());
  if (!atEnd)
    turned->Reverse();
  const Handle(Geom_BoundedCurve) more = continuation(turned, length, type);
  if (more.IsNull())
    return nullptr;
  GeomConvert_CompCurveToBSplineCurve joined(turned);
  if (!joined.Add(more, Precision::Confusion(), true))
    return nullptr;
  const Handle(Geom_BSplineCurve) result = joined.BSplineCurve();
  // Restores the original direction after the work on the reversed copy.
  if (!atEnd)
    result->Reverse();
  return result;
}

// Returns how far along `extension` the first boundary lies; 0 if there is none.
static double distanceToFirst(const Handle(Geom_Curve) & extension, const std::vector<Handle(Geom_Curve)>& boundaries,
                              const std::optional<gp_Dir>& view)
{
  const auto seen = [&](const Handle(Geom_Curve) & curve) {
    // The last argument keeps the parametrisation. A parameter found on the projected extension
    // can thus be used on the extension itself, whose true length is measured below.
    return view ? GeomProjLib::ProjectOnPlane(curve, new Geom_Plane(gp_Pnt(), *view), *view, true) : curve;
  };
  const GeomAdaptor_Curve course(extension);
  double first = 0;
  for (const Handle(Geom_Curve) & boundary : boundaries)
  {
    GeomAPI_ExtremaCurveCurve meetings(seen(extension), seen(boundary));
    // Parallel curves have no single nearest place, so there are no separate solutions to read.
    if (meetings.Extrema().IsParallel())
      continue;
    for (int i = 1; i <= meetings.NbExtrema(); ++i)
    {
      double at, other;
      meetings.Parameters(i, at, other);
      // Extrema are places of least or greatest distance, not necessarily meetings, hence the gap
      // test. One at the very start is the curve's present end and would extend nothing.
      if (meetings.Distance(i) > kJoinGap || at <= course.FirstParameter())
        continue;
      const double distance = GCPnts_AbscissaPoint::Length(course, course.FirstParameter(), at);
      // 0 can mean that nothing has been found yet, because accepted distances are always above
      // the tolerance.
      if (distance > Precision::Confusion() && (first == 0 || distance < first))
        first = distance;
    }
  }
  return first;
}

Handle(Geom_BSplineCurve)
  extendedTo(const Handle(Geom_BSplineCurve) & curve, const std::vector<Handle(Geom_Curve)>& boundaries, Extension type,
             const std::optional<gp_Dir>& view)
{
  if (curve->IsClosed())
    return nullptr;
  // The distance to an infinite boundary is unknown. The extension is then made longer and longer until both meet, or until
  // `attempts` are used up.
  constexpr int kAttempts = 10;
  // The first trial is at least as long as the curve, and at least twice the distance from its
  // start to any finite end of a boundary.
  double nearest = GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve));
  bool endless = false;
  for (const Handle(Geom_Curve) & boundary : boundaries)
    for (const double param : {boundary->FirstParameter(), boundary->LastParameter()})
      if (Precision::IsInfinite(param))
        endless = true;
      else
        nearest = std::max(nearest, 2 * curve->StartPoint().Distance(boundary->Value(param)));
  Handle(Geom_BSplineCurve) result = curve;
  for (const bool atEnd : {true, false})
  {
    // Both ends are tried on the original curve, while `result` collects the extensions.
    const Handle(Geom_BSplineCurve) turned = Handle(Geom_BSplineCurve)::DownCast(curve->Copy());
    if (!atEnd)
      turned->Reverse();
    double length = 0, reach = nearest;
    // With an infinite boundary the reach grows fourfold each time, so the tenth trial is 4^9 =
    // 262144 times the first. Otherwise there is a single trial.
    for (int i = 0; length == 0 && i < (endless ? kAttempts : 1); ++i, reach *= 4)
    {
      Handle(Geom_Curve) extension = continuation(turned, reach, type);
      const bool isWholeTurn = extension.IsNull() && type == Extension::arc;
      // The length 1.99 * pi * radius stays just under the full turn that `continuation` refuses.
      // A longer reach would only give this same arc again, so the loop stops after it.
      if (isWholeTurn)   // nearly a whole circle is as far as an arc can go
        extension = continuation(
          turned, 1.99 * M_PI / curvePointAt(GeomAdaptor_Curve(turned), turned->LastParameter()).curvature.Magnitude(),
          type);
      length = extension.IsNull() ? 0 : distanceToFirst(extension, boundaries, view);
      if (isWholeTurn)
        break;
    }
    // The trial piece overshoots the boundary. Extending by the measured length makes the curve
    // end where they meet.
    if (length > 0)
      result = extended(result, length, atEnd, type);
  }
  // Handles compare by identity, so equality means that neither end was extended.
  return result == curve ? Handle(Geom_BSplineCurve)() : result;
}

std::optional<TangentCircle> circleBetween(const Handle(Geom_Curve) & first, const gp_Pnt& firstPick,
                                           const Handle(Geom_Curve) & second, const gp_Pnt& secondPick,
                                           const gp_Pln& plane, double radius)
{
  const Geom2dAdaptor_Curve one(GeomAPI::To2d(first, plane)), other(GeomAPI::To2d(second, plane));
  // Unqualified curves allow the circle on either side. Two crossing lines, for example, have four
  // circles of one radius that touch both, one in each angle, and the picks decide between them.
  const Geom2dGcc_QualifiedCurve anySide(one, GccEnt_unqualified), otherSide(other, GccEnt_unqualified);
  Geom2dGcc_Circ2d2TanRad circles(anySide, otherSide, radius, Precision::Confusion());
  if (!circles.IsDone())
    return {};

  std::optional<TangentCircle> best;
  double nearest = std::numeric_limits<double>::infinity();
  // The solver works in the plane's own coordinates, and this takes its points back into space.
  const auto inSpace = [&](const gp_Pnt2d& point) { return ElSLib::Value(point.X(), point.Y(), plane); };
  for (int i = 1; i <= circles.NbSolutions(); ++i)
  {
    double onCircle, onCurve;
    gp_Pnt2d a, b;
    circles.Tangency1(i, onCircle, onCurve, a);
    circles.Tangency2(i, onCircle, onCurve, b);
    const TangentCircle found{inSpace(circles.ThisSolution(i).Location()), inSpace(a), inSpace(b)};
    // The touching points are compared with the picks, not the centre. On a tie the earlier
    // solution stays, and without solutions the result is empty.
    const double distance = found.first.Distance(firstPick) + found.second.Distance(secondPick);
    if (distance < nearest)
    {
      nearest = distance;
      best = found;
    }
  }
  return best;
}

}   // namespace kel
