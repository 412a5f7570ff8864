#include "creasedParallel.h"

#include "crossing.h"
#include "spans.h"
#include "splines.h"
#include "tolerances.h"
#include "wires.h"

#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

// Two times at which the parallel is at the same place.
struct Meeting
{
  double one, other;
};

// From one meeting to the next. The last time is before the first where the curve begins anew on the way.
struct Stretch
{
  double first, last;
};

class Parallel
{
public:
  Parallel(const Handle(Geom_BSplineCurve) & outline, const gp_Dir& normal, double distance)
    : m_outline(outline), m_normal(normal), m_distance(distance),
      m_curve(new Geom_OffsetCurve(outline, -distance, normal)), m_first(outline->FirstParameter()),
      m_period(outline->LastParameter() - m_first)
  {}

  std::vector<Meeting> meetings() const;
  // All of it, without what runs back or is nearer to the outline than the distance.
  std::vector<Stretch> stretches(const std::vector<Meeting>&) const;
  TopoDS_Edge edgeAt(const Stretch&) const;

private:
  double around(double time) const { return time - m_period * std::floor((time - m_first) / m_period); }
  double across(const gp_Vec& one, const gp_Vec& other) const { return one.Crossed(other).Dot(m_normal); }
  std::optional<Meeting> meetingNear(Meeting) const;
  bool isClear(double time) const;
  TopoDS_Edge piece(double first, double last) const;

  Handle(Geom_BSplineCurve) m_outline;
  gp_Vec m_normal;
  double m_distance;
  Handle(Geom_OffsetCurve) m_curve;
  double m_first, m_period;
};

std::optional<Meeting> Parallel::meetingNear(Meeting near) const
{
  constexpr int kMostSteps = 30;
  for (int step = 0; step < kMostSteps; step++)
  {
    gp_Pnt here, there;
    gp_Vec way, otherWay;
    m_curve->D1(near.one, here, way);
    m_curve->D1(near.other, there, otherWay);
    const gp_Vec gap(here, there);
    if (gap.Magnitude() < kArrived)
      return near;
    const double sine = across(way, otherWay);
    if (std::abs(sine) < gp::Resolution())
      return {};
    near = {around(near.one + across(gap, otherWay) / sine), around(near.other + across(gap, way) / sine)};
  }
  return {};
}

std::vector<Meeting> Parallel::meetings() const
{
  constexpr int kSteps = 24;
  const std::vector<double> times = alongSpans(GeomAdaptor_Curve(m_outline), kSteps);
  std::vector<gp_Pnt> places;
  for (const double time : times)
    places.push_back(m_curve->Value(time));
  const auto isBetween = [&](size_t first, size_t second) {   // the ends of the second chord on both sides of the first
    const gp_Vec chord(places[first - 1], places[first]);
    return across(chord, {places[first - 1], places[second - 1]}) *
             across(chord, {places[first - 1], places[second]}) <=
           0;
  };
  std::vector<Meeting> all;
  for (size_t i = 1; i < places.size(); i++)
    for (size_t k = i + 2; k < places.size() && (i > 1 || k + 1 < places.size()); k++)
      if (isBetween(i, k) && isBetween(k, i))
        if (const std::optional<Meeting> found =
              meetingNear({(times[i - 1] + times[i]) / 2, (times[k - 1] + times[k]) / 2});
            found && std::abs(found->one - found->other) > kRounding * m_period &&
            std::none_of(all.begin(), all.end(), [&](const Meeting& known) {
              return std::abs(known.one - found->one) + std::abs(known.other - found->other) < kRounding * m_period;
            }))
          all.push_back(*found);
  return all;
}

bool Parallel::isClear(double time) const
{
  const gp_Pnt place = m_curve->Value(time);
  if (m_curve->DN(time, 1).Dot(m_outline->DN(time, 1)) <= 0)
    return false;
  const GeomAPI_ProjectPointOnCurve feet(place, m_outline);
  return feet.NbPoints() == 0 || feet.LowerDistance() > std::abs(m_distance) * (1 - kDistanceShare);
}

std::vector<Stretch> Parallel::stretches(const std::vector<Meeting>& meetings) const
{
  std::vector<double> ends;
  for (const Meeting& meeting : meetings)
    ends.insert(ends.end(), {meeting.one, meeting.other});
  std::sort(ends.begin(), ends.end());
  std::vector<Stretch> left;
  for (size_t i = 0; i < ends.size(); i++)
  {
    constexpr int kLooks = 16;
    const double first = ends[i], last = i + 1 < ends.size() ? ends[i + 1] : ends[0] + m_period;
    bool isClearAll = true;
    for (int look = 1; look < kLooks; look++)
      isClearAll &= isClear(around(first + (last - first) * look / kLooks));
    if (isClearAll)
      left.push_back({first, ends[(i + 1) % ends.size()]});
  }
  return left;
}

TopoDS_Edge Parallel::piece(double first, double last) const
{
  GeomConvert_ApproxCurve fitted(new Geom_TrimmedCurve(m_curve, first, last), kSamePlace, GeomAbs_C1, 200, 8);
  return fitted.HasResult()
           ? edgeAlong(fitted.Curve(), fitted.Curve()->FirstParameter(), fitted.Curve()->LastParameter())
           : TopoDS_Edge();
}

TopoDS_Edge Parallel::edgeAt(const Stretch& stretch) const
{
  if (stretch.first < stretch.last)
    return piece(stretch.first, stretch.last);
  const Outcome both = wireOf({piece(stretch.first, m_first + m_period), piece(m_first, stretch.last)});
  if (both.status != Velt::Ok)
    return {};
  const Handle(Geom_BSplineCurve) whole = oneCurve(TopoDS::Wire(both.shape));
  return edgeAlong(whole, whole->FirstParameter(), whole->LastParameter());
}

}   // namespace

Outcome creasedParallel(const TopoDS_Edge& outline, const gp_Pln& plane, double distance)
{
  const Handle(Geom_Curve) curve = curveAlong(outline);
  const Parallel parallel(splineOf(curve, curve->FirstParameter(), curve->LastParameter()), plane.Axis().Direction(),
                          distance);
  const std::vector<Meeting> meetings = parallel.meetings();
  const std::vector<Stretch> stretches = parallel.stretches(meetings);
  if (stretches.empty())
    return failure("nothing of the outline is left at this distance");

  // At the end of each the other way through the meeting goes on.
  std::vector<TopoDS_Edge> edges;
  const Stretch* now = &stretches.front();
  do
  {
    edges.push_back(parallel.edgeAt(*now));
    if (edges.back().IsNull())
      return failure("an edge vanishes");
    const auto next = std::find_if(stretches.begin(), stretches.end(), [&](const Stretch& stretch) {
      return std::any_of(meetings.begin(), meetings.end(), [&](const Meeting& meeting) {
        return (meeting.one == now->last && meeting.other == stretch.first) ||
               (meeting.other == now->last && meeting.one == stretch.first);
      });
    });
    now = next == stretches.end() ? nullptr : &*next;
  } while (now && now != &stretches.front() && edges.size() < stretches.size());
  if (now != &stretches.front() || edges.size() < stretches.size())
    return failure("the outline would fall apart");
  Outcome made = wireOf(edges);
  made.history = new BRepTools_History;
  if (made.status == Velt::Ok)
    for (const TopoDS_Edge& edge : edgesAlong(made.shape))
      made.history->AddModified(outline, edge);
  return made;
}

}   // namespace kel
