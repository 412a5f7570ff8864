/*
 * Turns a closed wire into a ring of spline edges on which any place can be asked for its point,
 * inward normal and curvature. The constructor extends edges at corners where their offsets would
 * separate, then gives each edge a stretch of places that follows the one before. All queries
 * convert between places and curve parameters through these stretches. A single smooth edge is
 * finally cut open at a sharp bend, which needs the queries to work already, so that step comes
 * last.
 */
#include "outlineCurve.h"

#include "arcLength.h"
#include "crossing.h"
#include "profileOffset.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/splines.h"
#include "../shape/wires.h"

#include <GeomAdaptor_Curve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <functional>

namespace kel {

namespace {

// Returns where a function with a single maximum is highest.
double highestBetween(const std::function<double(double)>& function, double low, double high)
{
  // Each step keeps 0.618 of the interval, so 60 steps shrink it to about 3e-13 of its length.
  constexpr double kGolden = 0.6180339887498949;
  for (int step = 0; step < 60; ++step)
  {
    const double one = high - kGolden * (high - low), other = low + kGolden * (high - low);
    (function(one) < function(other) ? low : high) = function(one) < function(other) ? one : other;
  }
  return (low + high) / 2;
}

// An edge of the wire, or half of a closed one.
struct Part
{
  Handle(Geom_Curve) along;
  size_t source;
  double before = 0, after = 0;   // lengths by which it is extended at its start and end
};

}   // namespace

// A negative distance is turned into a reversed direction, so that the rest of the code deals with
// one side and a distance that is not negative.
OutlineCurve::OutlineCurve(const TopoDS_Wire& wire, const gp_Dir& up, double distance)
  : m_up(distance < 0 ? up.Reversed() : up), m_distance(std::abs(distance))
{
  std::vector<Part> parts;
  for (const TopoDS_Edge& edge : edgesAlong(wire))
    parts.push_back({curveAlong(edge), parts.size()});
  // Returns how far two consecutive edges are extended at their corner: 0 unless their offsets would separate there.
  const auto partingOf = [&](const Part& before, const Part& after) {
    const gp_Vec arriving = before.along->DN(before.along->LastParameter(), 1),
                 leaving = after.along->DN(after.along->FirstParameter(), 1);
    // Negative for a turn away from the offset side, where a gap opens. For a right angle the
    // offsets meet one distance further on, and the edges are extended by 1 + 2 * tan(45°) = 3
    // distances. The limit of 20 is for edges that nearly turn back, where the tangent grows
    // without bound.
    const double turn = arriving.AngleWithRef(leaving, m_up);
    constexpr double kFarthest = 20;
    return turn < -kCornerAngle ? m_distance * std::min(1 + 2 * std::tan(-turn / 2), kFarthest) : 0;
  };
  if (parts.size() == 1 && partingOf(parts[0], parts[0]) > 0)
  {   // halved, so that each half can be extended at the corner
    const Handle(Geom_Curve) whole = parts[0].along;
    const double first = whole->FirstParameter(), last = whole->LastParameter(), middle = (first + last) / 2;
    parts = {{new Geom_TrimmedCurve(whole, first, middle), 0}, {new Geom_TrimmedCurve(whole, middle, last), 0}};
  }
  for (size_t i = 0; i < parts.size(); ++i)
  {
    // The first edge is paired with the last, since the wire is closed. A corner sets the same
    // length on both of its sides.
    Part& before = parts[i ? i - 1 : parts.size() - 1];
    before.after = parts[i].before = partingOf(before, parts[i]);
  }

  double start = 0;
  for (const auto& [along, source, before, after] : parts)
  {
    Handle(Geom_BSplineCurve) curve = splineOf(along);
    double first = curve->FirstParameter(), last = curve->LastParameter();
    if (const double more = std::max(before, after); more > 0)
    {
      // Both ends are extended by the larger length. An end that needs none is then cut back to
      // where the edge of the wire ends.
      const Handle(Geom_BSplineCurve) longer = extendAtBothEnds(curve, more, first, last);
      curve =
        splineOf(longer, before > 0 ? longer->FirstParameter() : first, after > 0 ? longer->LastParameter() : last);
    }
    const double length = ArcLength(GeomAdaptor_Curve(curve)).whole();
    // The type is asked of `along`, because `curve` is a spline even where the edge is an arc.
    m_edges.push_back({curve, start, length, 0, 0, source, GeomAdaptor_Curve(along).GetType() == GeomAbs_Circle});
    // placeAt reads the start and length of the edge, so the edge must be in the list first.
    m_edges.back().first = placeAt(first, m_edges.size() - 1);
    m_edges.back().last = placeAt(last, m_edges.size() - 1);
    start += length;
  }

  if (m_edges.size() > 1 || hasCorners())
    return;
  const std::vector<Bend> bends = sharpBends();
  if (bends.empty() || std::any_of(bends.begin(), bends.end(), [&](const Bend& bend) {
        return std::abs(shiftToPeriodNear(bend.place, 0)) < kParallel * length();   // the curve begins there already
      }))
    return;
  Handle(Geom_BSplineCurve)& curve = m_edges.front().curve;
  const double param = paramAt(bends.front().place, 0);
  // The piece after the bend comes first, then the one before it. The curve stays closed and keeps
  // its length, so the other members of the edge still hold.
  curve = joinToSpline(TopoDS::Wire(
    wireOf({edgeAlong(curve, param, curve->LastParameter()), edgeAlong(curve, curve->FirstParameter(), param)}).shape));
}

double OutlineCurve::paramAt(double place, size_t edge) const
{
  const Edge& on = m_edges[edge];
  const double share = std::clamp((place - on.start) / on.length, 0., 1.);
  return on.curve->FirstParameter() + share * (on.curve->LastParameter() - on.curve->FirstParameter());
}

// Inverse of paramAt, but without limiting the result to the edge. An edge with start 10, length 4
// and parameters 0 to 2 has parameter 0.5 at place 11.
double OutlineCurve::placeAt(double param, size_t edge) const
{
  const Edge& on = m_edges[edge];
  const double first = on.curve->FirstParameter(), last = on.curve->LastParameter();
  return on.start + on.length * (param - first) / (last - first);
}

double OutlineCurve::shiftToPeriodNear(double place, double near) const
{
  // With a length of 10, place 9.8 near 0 becomes -0.2.
  return place - length() * std::round((place - near) / length());
}

OutlineCurve::LocalGeometry OutlineCurve::at(double place, bool arriving) const
{
  const double same = kNothing * length();   // slack for rounding errors of places that were shifted by whole rounds
  // Brings the place into one round. The start of the outline becomes 0 when leaving, but length()
  // when arriving, so that the last edge is found.
  place -= length() * std::floor((place + (arriving ? -same : same)) / length());
  size_t edge = m_edges.size() - 1;
  while (edge > 0 && m_edges[edge].start > place + (arriving ? -same : same))
    --edge;
  gp_Pnt point;
  gp_Vec along, turn;
  const Handle(Geom_BSplineCurve)& curve = m_edges[edge].curve;
  const double param = paramAt(place, edge);
  int before = 0, after = 0;   // indices of the knots around `param`
  curve->LocateU(param, Precision::PConfusion(), before, after);
  // On a knot, the span before it is taken when arriving and the one after it otherwise, except at
  // the ends of the curve, where only one exists.
  if (before == after)   // on a knot
    (arriving && before > 1) || after == curve->NbKnots() ? before-- : after++;
  curve->LocalD2(param, before, after, point, along, turn);
  const double speed = along.Magnitude();
  if (speed < gp::Resolution())
    throw Standard_Failure("the outline comes to a halt");
  const gp_Vec inward = gp_Vec(m_up).Crossed(along) / speed;
  return {point, inward, turn.Dot(inward) / (speed * speed), m_edges[edge].isArc};
}

bool OutlineCurve::hasCorners() const
{
  return std::any_of(m_edges.begin(), m_edges.end(), [&](const Edge& edge) {
    // Uses the ends without extensions. A single edge is compared with itself, its end against its
    // start.
    const Edge& before = &edge == &m_edges.front() ? m_edges.back() : *(&edge - 1);
    return at(before.last, true).inward.Angle(at(edge.first, false).inward) > kCornerAngle;
  });
}

std::vector<OutlineCurve::Bend> OutlineCurve::sharpBends() const
{
  constexpr int kSteps = 16;
  const auto isOnWire = [&](double place) {
    return std::any_of(m_edges.begin(), m_edges.end(), [&](const Edge& edge) {
      return std::abs(shiftToPeriodNear(place, (edge.first + edge.last) / 2) - (edge.first + edge.last) / 2) <=
             (edge.last - edge.first) / 2 + kNothing * length();
    });
  };
  std::vector<double> places;
  for (size_t edge = 0; edge < m_edges.size(); ++edge)
  {
    for (const double param : sampleParams(GeomAdaptor_Curve(m_edges[edge].curve), kSteps))
      places.push_back(placeAt(param, edge));
    places.pop_back();   // the next edge begins at the same place
  }
  const auto curvatureAt = [&](double place) {
    const LocalGeometry arriving = at(place, true), leaving = at(place, false);   // the curvature may jump at a knot
    // Extensions are not part of the wire, so bends on them do not count.
    return !isOnWire(place)
             ? 0
             : std::max(arriving.isOnArc ? 0 : arriving.curvature, leaving.isOnArc ? 0 : leaving.curvature);
  };
  std::vector<double> curvatures;
  std::transform(places.begin(), places.end(), std::back_inserter(curvatures), curvatureAt);
  std::vector<Bend> sharp;
  const size_t count = places.size();
  for (size_t i = 0; i < count; ++i)
  {
    const size_t before = (i + count - 1) % count, after = (i + 1) % count;
    // Strict on one side only, so that equal neighbours yield one bend: of 1, 3, 3, 1 the second 3
    // is taken.
    if (curvatures[i] <= 0 || curvatures[i] < curvatures[before] || curvatures[i] <= curvatures[after])
      continue;
    // The neighbours are shifted next to the sample, so that the interval is not torn apart where
    // the places start again at 0.
    double place = highestBetween(curvatureAt, shiftToPeriodNear(places[before], places[i]),
                                  shiftToPeriodNear(places[after], places[i]));
    // At a jump of the curvature the search may end beside the peak; then the sample is kept.
    if (curvatureAt(place) <= curvatures[i])
      place = places[i];
    if (const double curvature = curvatureAt(place); curvature * m_distance > 1)
      sharp.push_back({place - length() * std::floor(place / length()), 1 / curvature});
  }
  return sharp;
}

}   // namespace kel
