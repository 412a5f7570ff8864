#include "surfaceCrossing.h"

#include "../spans.h"
#include "../tolerances.h"
#include "shape/shapes.h"

#include <BSplCLib.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array1OfPnt2d.hxx>
#include <math_Gauss.hxx>
#include <math_Matrix.hxx>
#include <math_Vector.hxx>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace kel {

namespace {

constexpr double kLeastSineBetween = 1e-6;   // of the angle between the surfaces, for points between two stations
constexpr size_t kMostStations = 1000;
constexpr double kExact = 0.5;   // largest error, as a share of the distance at which points count as equal
constexpr double kBesideSeam = 1e-3;

struct Place
{
  gp_Pnt2d at;
  gp_Pnt point;
  gp_Vec du, dv;

  Place(const BRepAdaptor_Surface& surface, const gp_Pnt2d& parameters) : at(parameters)
  {
    surface.D1(at.X(), at.Y(), point, du, dv);
  }

  // Returns the unit normal; zero at a pole.
  gp_XYZ normal() const
  {
    const gp_XYZ across = du.Crossed(dv).XYZ();
    const double length = across.Modulus();
    return length > kSamePlace * (du.SquareMagnitude() + dv.SquareMagnitude()) ? across / length : gp_XYZ();
  }

  // Returns the parameters at which the tangent plane comes nearest to a point.
  gp_Pnt2d towards(const gp_XYZ& to) const
  {
    const gp_Vec step(to - point.XYZ());
    const double uu = du.SquareMagnitude(), vv = dv.SquareMagnitude(), uv = du.Dot(dv), u = step.Dot(du),
                 v = step.Dot(dv), determinant = uu * vv - uv * uv;
    return {at.X() + (u * vv - v * uv) / determinant, at.Y() + (v * uu - u * uv) / determinant};
  }
};

// Splines through stations, in space and on both surfaces, with a common parametrisation. Their degree is the highest for which the
// engine still respects the knots, because that needs the fewest stations.
struct Course
{
  Handle(Geom_BSplineCurve) curve;
  Handle(Geom2d_BSplineCurve) one, other;
  std::vector<double> times;

  // Without `given` parameters, the lengths of the chords are used.
  explicit Course(const std::vector<SurfaceCrossing::Station>& stations, std::vector<double> given = {})
    : times(std::move(given))
  {
    for (size_t i = times.size(); i < stations.size(); ++i)
      times.push_back(i == 0 ? 0 : times.back() + stations[i].point.Distance(stations[i - 1].point));
    const int count = int(stations.size()), degree = std::min(4, count - 1), spans = count - degree;
    TColgp_Array1OfPnt points(1, count);
    TColgp_Array1OfPnt2d ones(1, count), others(1, count);
    TColStd_Array1OfReal pace(1, count), knots(1, spans + 1), all(1, count + degree + 1);
    TColStd_Array1OfInteger multiplicities(1, spans + 1), orders(1, count);
    for (int i = 1; i <= count; ++i)
    {
      const SurfaceCrossing::Station& station = stations[size_t(i) - 1];
      points(i) = station.point;
      ones(i) = station.one;
      others(i) = station.other;
      pace(i) = times[size_t(i) - 1];
    }
    orders.Init(0);
    multiplicities.Init(1);
    multiplicities(1) = multiplicities(spans + 1) = degree + 1;
    knots(1) = times.front();
    knots(spans + 1) = times.back();
    for (int i = 1; i < spans; ++i)
      knots(i + 1) = std::accumulate(times.begin() + i, times.begin() + i + degree, 0.0) / degree;
    for (int i = 1; i <= count + degree + 1; ++i)
      all(i) = knots(std::clamp(i - degree, 1, spans + 1));

    int problem = 0;
    BSplCLib::Interpolate(degree, all, pace, orders, points, problem);
    BSplCLib::Interpolate(degree, all, pace, orders, ones, problem);
    BSplCLib::Interpolate(degree, all, pace, orders, others, problem);
    curve = new Geom_BSplineCurve(points, knots, multiplicities, degree);
    one = new Geom2d_BSplineCurve(ones, knots, multiplicities, degree);
    other = new Geom2d_BSplineCurve(others, knots, multiplicities, degree);
  }
};

// True if parameters lie within the bounds of a surface. `margin` is a share of the range.
bool isWithin(const BRepAdaptor_Surface& surface, const gp_Pnt2d& at, double margin = 1e-3)
{
  const double u = surface.LastUParameter() - surface.FirstUParameter(),
               v = surface.LastVParameter() - surface.FirstVParameter();
  return at.X() > surface.FirstUParameter() - margin * u && at.X() < surface.LastUParameter() + margin * u &&
         at.Y() > surface.FirstVParameter() - margin * v && at.Y() < surface.LastVParameter() + margin * v;
}

gp_Pnt2d middleOf(const BRepAdaptor_Surface& surface)
{
  return {(surface.FirstUParameter() + surface.LastUParameter()) / 2,
          (surface.FirstVParameter() + surface.LastVParameter()) / 2};
}

// Returns roughly the size of a surface.
double reachOf(const BRepAdaptor_Surface& surface, const gp_Pnt2d& at)
{
  const Place place(surface, at);
  return place.du.Magnitude() * (surface.LastUParameter() - surface.FirstUParameter()) +
         place.dv.Magnitude() * (surface.LastVParameter() - surface.FirstVParameter());
}

// Returns the parameters of the nearest point on the surface, searched from `at`. The search ends at a pole.
gp_Pnt2d footNear(const BRepAdaptor_Surface& surface, gp_Pnt2d at, const gp_Pnt& point)
{
  constexpr int kSteps = 20;
  for (int step = 0; step < kSteps; ++step)
  {
    const gp_Pnt2d next = Place(surface, at).towards(point.XYZ());
    if (!std::isfinite(next.X() + next.Y()))
      break;
    at = next;
  }
  return at;
}

gp_Pnt2d intoRange(const BRepAdaptor_Surface& surface, const gp_Pnt2d& at)
{
  return {std::clamp(at.X(), surface.FirstUParameter(), surface.LastUParameter()),
          std::clamp(at.Y(), surface.FirstVParameter(), surface.LastVParameter())};
}

// Returns the curvature of a surface towards `normal` in the direction `way`, a tangent of length 1.
double curvatureAlong(const BRepAdaptor_Surface& surface, const gp_Pnt2d& at, const gp_XYZ& way, const gp_XYZ& normal)
{
  gp_Pnt point;
  gp_Vec u, v, uu, vv, uv;
  surface.D2(at.X(), at.Y(), point, u, v, uu, vv, uv);
  const gp_XY step = Place(surface, at).towards(point.XYZ() + way).XY() - at.XY();
  return (uu * (step.X() * step.X()) + uv * (2 * step.X() * step.Y()) + vv * (step.Y() * step.Y())).XYZ().Dot(normal);
}

// True if the end of a curve lies close to a point, but not in it. `chord` is the distance between the ends of the curve.
bool isBeside(const gp_Pnt& end, const gp_Pnt& place, double chord)
{
  const double distance = end.Distance(place);
  return distance > Precision::Confusion() && distance < kMeetingShare * chord;
}

}   // namespace

bool SurfaceCrossing::endsBeside(const IntTools_Curve& curve, const std::vector<gp_Pnt>& ends)
{
  const gp_Pnt first = curve.Curve()->Value(curve.Curve()->FirstParameter()),
               last = curve.Curve()->Value(curve.Curve()->LastParameter());
  return std::any_of(ends.begin(), ends.end(), [&](const gp_Pnt& end) {
    return isBeside(end, first, first.Distance(last)) || isBeside(end, last, first.Distance(last));
  });
}

std::optional<SurfaceCrossing::Station> SurfaceCrossing::stationAt(const gp_Pnt& point, const gp_Vec& across,
                                                                   const gp_Pnt2d& one, const gp_Pnt2d& other,
                                                                   double leastSine) const
{
  constexpr int kMostSteps = 12;
  if (across.Magnitude() < gp::Resolution())
    return {};
  const gp_XYZ from = point.XYZ(), way = across.Normalized().XYZ();
  if (m_form && m_otherForm)
  {
    const std::optional<gp_XYZ> place = commonPointInPlane(*m_form, *m_otherForm, from, from, way);
    if (!place)
      return {};
    return Station{*place, m_form->parametersNear(*place, one), m_otherForm->parametersNear(*place, other)};
  }
  Place a(m_one, one), b(m_other, other);
  for (int step = 0; step < kMostSteps; ++step)
  {
    const gp_XYZ first = a.normal(), second = b.normal();
    const double determinant = first.Crossed(second).Dot(way);
    if (std::abs(determinant) < leastSine)
      return {};
    // The point in which both tangent planes and the plane across the curve meet.
    const gp_XYZ to = from + (second.Crossed(way) * first.Dot(a.point.XYZ() - from) +
                              way.Crossed(first) * second.Dot(b.point.XYZ() - from)) /
                               determinant;
    const bool arrived = (to - a.point.XYZ()).Modulus() + (to - b.point.XYZ()).Modulus() < kArrived;
    a = Place(m_one, a.towards(to));
    b = Place(m_other, b.towards(to));
    if (arrived)
      return Station{(a.point.XYZ() + b.point.XYZ()) / 2, a.at, b.at};
  }
  return {};
}

gp_Vec SurfaceCrossing::directionAt(const Station& station) const
{
  const gp_XYZ along = Place(m_one, station.one).normal().Crossed(Place(m_other, station.other).normal());
  return along.Modulus() > kSmoothAngle ? gp_Vec(along.Normalized()) : gp_Vec();
}

// Returns the point near `start` in which the surfaces touch. There the distance between them is smallest, and their normals are
// parallel.
std::optional<SurfaceCrossing::Station> SurfaceCrossing::touchInPoint(const Station& start) const
{
  constexpr int kMostSteps = 12;
  constexpr double kOnTheWay = 0.5;   // how far the search may leave the surfaces, as a share of their range
  gp_Pnt2d one = start.one, other = start.other;
  for (int step = 0; step < kMostSteps; ++step)
  {
    gp_Pnt point, there;
    gp_Vec u, v, uu, vv, uv, thereU, thereV, thereUU, thereVV, thereUV;
    m_one.D2(one.X(), one.Y(), point, u, v, uu, vv, uv);
    m_other.D2(other.X(), other.Y(), there, thereU, thereV, thereUU, thereVV, thereUV);
    const gp_Vec gap(there, point), normal = u.Crossed(v), normalByU = uu.Crossed(v) + u.Crossed(uv),
                                    normalByV = uv.Crossed(v) + u.Crossed(vv);
    math_Matrix slopes(1, 4, 1, 4);
    math_Vector moves(1, 4);
    for (const int i : {1, 2})
    {
      const gp_Vec &way = i == 1 ? thereU : thereV, &wayByU = i == 1 ? thereUU : thereUV,
                   &wayByV = i == 1 ? thereUV : thereVV;
      slopes(i, 1) = u.Dot(way);
      slopes(i, 2) = v.Dot(way);
      slopes(i, 3) = gap.Dot(wayByU) - thereU.Dot(way);
      slopes(i, 4) = gap.Dot(wayByV) - thereV.Dot(way);
      moves(i) = -gap.Dot(way);
      slopes(i + 2, 1) = normalByU.Dot(way);
      slopes(i + 2, 2) = normalByV.Dot(way);
      slopes(i + 2, 3) = normal.Dot(wayByU);
      slopes(i + 2, 4) = normal.Dot(wayByV);
      moves(i + 2) = -normal.Dot(way);
    }
    const math_Gauss solver(slopes);
    if (!solver.IsDone())
      return {};
    solver.Solve(moves);
    one.SetXY(one.XY() + gp_XY(moves(1), moves(2)));
    other.SetXY(other.XY() + gp_XY(moves(3), moves(4)));
    if (!isWithin(m_one, one, kOnTheWay) || !isWithin(m_other, other, kOnTheWay))
      return {};
    if ((u * moves(1) + v * moves(2)).Magnitude() < kArrived)
      return gap.Magnitude() < kTouchDistance && isWithin(m_one, one) && isWithin(m_other, other)
               ? std::optional(Station{point, one, other})
               : std::nullopt;
  }
  return {};
}

// Returns the point near `start` at which a curve of intersection ends in a common border where the surfaces continue each other
// smoothly. They touch all along such a border, but only at this point both have the same curvature across it.
std::optional<SurfaceCrossing::Station> SurfaceCrossing::touchAtCommonBorder(const Station& start) const
{
  constexpr int kMostSteps = 20;
  constexpr double kNear = 0.1;   // as a share of the range
  // Returns the curvature across the border of the first surface, minus that of the other surface. Nothing at a pole, or if the
  // surfaces do not touch there.
  const auto surplusAt = [&](Station& station, bool isAlongU) -> std::optional<double> {
    const Place here(m_one, station.one);
    station.point = here.point;
    station.other = footNear(m_other, station.other, here.point);
    const Place there(m_other, station.other);
    const gp_XYZ normal = here.normal();
    if (normal.Dot(there.normal()) == 0 || there.point.Distance(here.point) > kTouchDistance ||
        normal.Crossed(there.normal()).Modulus() > kLeastSineBetween)
      return {};
    const gp_XYZ across = normal.Crossed((isAlongU ? here.du : here.dv).Normalized().XYZ());
    return curvatureAlong(m_one, station.one, across, normal) - curvatureAlong(m_other, station.other, across, normal);
  };
  for (const int across : {1, 2})
  {
    const double low = across == 1 ? m_one.FirstUParameter() : m_one.FirstVParameter(),
                 high = across == 1 ? m_one.LastUParameter() : m_one.LastVParameter();
    for (const double border : {low, high})
    {
      if (std::abs(start.one.Coord(across) - border) > kNear * (high - low))
        continue;
      const int along = 3 - across;
      Station before = start, now = start;
      before.one.SetCoord(across, border);
      now.one.SetCoord(across, border);
      now.one.SetCoord(along, start.one.Coord(along) + kSamePlace);
      std::optional<double> surplus = surplusAt(before, along == 1), next = surplusAt(now, along == 1);
      for (int step = 0; step < kMostSteps && surplus && next && *surplus != *next; ++step)
      {
        const double slope = (*next - *surplus) / (now.one.Coord(along) - before.one.Coord(along));
        before = now;
        surplus = next;
        now.one.SetCoord(along, before.one.Coord(along) - *next / slope);
        next = surplusAt(now, along == 1);
        if (next && now.point.Distance(before.point) < kArrived)
          return isWithin(m_one, now.one) && isWithin(m_other, now.other) ? std::optional(now) : std::nullopt;
      }
    }
  }
  return {};
}

std::optional<SurfaceCrossing::Station> SurfaceCrossing::touchNear(const Station& start) const
{
  std::optional<Station> touch = touchInPoint(start);
  if (!touch)
    return touchAtCommonBorder(start);
  // If the surfaces separate very gently, the point is inexact and may lie slightly beside the border to which it belongs.
  touch->other = intoRange(m_other, touch->other);
  touch->one = intoRange(m_one, footNear(m_one, touch->one, m_other.Value(touch->other.X(), touch->other.Y())));
  touch->point = m_one.Value(touch->one.X(), touch->one.Y());
  touch->other = footNear(m_other, touch->other, touch->point);
  return touch;
}

// Returns exact stations along a rough curve; empty if it leaves the surfaces. The stations end where the surfaces touch, because
// several curves may meet there, and the engine may have continued along any of them.
std::vector<SurfaceCrossing::Station> SurfaceCrossing::stationsAlong(const IntTools_Curve& rough) const
{
  if (rough.FirstCurve2d().IsNull() || rough.SecondCurve2d().IsNull() || !rough.HasBounds())
    return {};
  std::vector<Station> stations;
  bool beginsLate = false, endsEarly = false;
  for (const double at : sampleParams(GeomAdaptor_Curve(rough.Curve()), 4))
  {
    const auto [point, along] = tangentAt(*rough.Curve(), at);
    const std::optional<Station> station =
      stationAt(point, along, rough.FirstCurve2d()->Value(at), rough.SecondCurve2d()->Value(at));
    if (station)
      stations.push_back(*station);
    else if (stations.empty())
      beginsLate = true;
    else
    {
      endsEarly = true;
      break;
    }
  }
  const std::optional<Station> start = beginsLate && !stations.empty() ? touchNear(stations.front()) : std::nullopt,
                               end = endsEarly ? touchNear(stations.back()) : std::nullopt;
  if (stations.empty() || beginsLate != start.has_value() || endsEarly != end.has_value())
    return {};
  if (start)
    stations.insert(stations.begin(), *start);
  if (end)
    stations.push_back(*end);
  return stations;
}

std::optional<IntTools_Curve> SurfaceCrossing::refined(const IntTools_Curve& rough,
                                                       const std::vector<gp_Pnt>& ends) const
{
  std::vector<Station> stations = stationsAlong(rough);
  if (stations.size() < 2)
    return {};
  const double chord = stations.front().point.Distance(stations.back().point);
  for (Station* const last : {&stations.front(), &stations.back()})
    for (const gp_Pnt& end : ends)
      if (isBeside(end, last->point, chord))
        if (const std::optional<Station> there = stationAt(end, directionAt(*last), last->one, last->other);
            there && there->point.Distance(end) < Precision::Confusion())
          *last = *there;
  return curveThrough(std::move(stations));
}

std::optional<IntTools_Curve> SurfaceCrossing::joined(const IntTools_Curve& piece, const IntTools_Curve& next,
                                                      const std::vector<gp_Pnt>& ends) const
{
  const auto endOf = [](const IntTools_Curve& curve, bool last) {
    return curve.Curve()->Value(last ? curve.Curve()->LastParameter() : curve.Curve()->FirstParameter());
  };
  for (const bool last : {true, false})
    for (const bool nextLast : {false, true})
    {
      const gp_Pnt joint = endOf(piece, last);
      if (joint.Distance(endOf(next, nextLast)) > kJoinGap ||
          std::any_of(ends.begin(), ends.end(), [&](const gp_Pnt& end) { return end.Distance(joint) < kJoinGap; }))
        continue;
      std::vector<Station> stations = stationsAlong(piece), more = stationsAlong(next);
      if (stations.size() < 2 || more.size() < 2)
        return {};
      if (!last)
        std::reverse(stations.begin(), stations.end());
      if (nextLast)
        std::reverse(more.begin(), more.end());
      // Do not join at a seam, where the parameters differ by a whole period, nor where the surfaces touch, because any curve might
      // be the next one there.
      const auto areNear = [](const gp_Pnt2d& one, const gp_Pnt2d& other) { return one.Distance(other) < kBesideSeam; };
      const bool goesOn =
        gp_Vec(stations[stations.size() - 2].point, stations.back().point).Dot(gp_Vec(more[0].point, more[1].point)) >
        0;   // otherwise the engine has returned the same curve twice
      if (!goesOn || !areNear(stations.back().one, more.front().one) ||
          !areNear(stations.back().other, more.front().other) || directionAt(stations.back()).Magnitude() == 0)
        return {};
      stations.insert(stations.end(), more.begin() + 1, more.end());
      return curveThrough(std::move(stations));
    }
  return {};
}

std::optional<IntTools_Curve> SurfaceCrossing::tracedFrom(const Station& start, const gp_Vec& direction,
                                                          const std::vector<gp_Pnt>& ends) const
{
  constexpr double kMostTurn = 0.2, kFirstShare = 0.05;
  double step = kFirstShare * std::min(reachOf(m_one, start.one), reachOf(m_other, start.other));
  std::vector<Station> stations = {start};
  gp_Vec way = direction;
  while (stations.size() < kMostStations && step > kSamePlace)
  {
    const Station& last = stations.back();
    const gp_Pnt ahead = last.point.Translated(way * step);
    const std::optional<Station> next = stationAt(ahead, way, last.one, last.other);
    gp_Vec then = next ? directionAt(*next) : gp_Vec();
    if (then.Dot(way) < 0)
      then.Reverse();
    const double turn = then.Magnitude() > 0 ? then.Angle(way) : INFINITY;
    if (turn > kMostTurn || next->point.Distance(ahead) > step)
    {
      step /= 2;
      continue;
    }
    const gp_Pnt* first = nullptr;
    for (const gp_Pnt& end : ends)
      if (const double along = gp_Vec(last.point, end).Dot(way);
          along > kSamePlace && gp_Vec(next->point, end).Dot(then) <= kSamePlace &&
          (!first || along < gp_Vec(last.point, *first).Dot(way)))
        if (const std::optional<Station> there = stationAt(end, way, last.one, last.other);
            there && there->point.Distance(end) < kJoinGap)
          first = &end;
    if (first)
    {
      stations.push_back(*stationAt(*first, way, last.one, last.other));
      return curveThrough(std::move(stations));
    }
    if (!isWithin(m_one, next->one) || !isWithin(m_other, next->other))
      return {};
    stations.push_back(*next);
    way = then;
    if (turn < kMostTurn / 4)
      step *= 1.5;
  }
  return {};
}

std::optional<SurfaceCrossing::Station> SurfaceCrossing::between(const Station& from, const Station& to) const
{
  const auto middle = [](const gp_Pnt2d& a, const gp_Pnt2d& b) { return gp_Pnt2d((a.XY() + b.XY()) / 2); };
  return stationAt(gp_Pnt((from.point.XYZ() + to.point.XYZ()) / 2), gp_Vec(from.point, to.point),
                   middle(from.one, to.one), middle(from.other, to.other), kLeastSineBetween);
}

// Adds stations until neighbouring distances are similar, because splines oscillate where a long distance follows a short one.
// False if a station cannot be computed.
bool SurfaceCrossing::evenOut(std::vector<Station>& stations) const
{
  constexpr double kMostGrowth = 3;
  for (bool isEven = false; !isEven && stations.size() < kMostStations;)
  {
    const auto stretch = [&](size_t i) {
      return i == 0 || i == stations.size() ? INFINITY : stations[i].point.Distance(stations[i - 1].point);
    };
    std::vector<Station> more = {stations.front()};
    for (size_t i = 1; i < stations.size(); ++i)
    {
      if (stretch(i) > kMostGrowth * std::min(stretch(i - 1), stretch(i + 1)))
      {
        const std::optional<Station> station = between(stations[i - 1], stations[i]);
        if (!station)
          return false;
        more.push_back(*station);
      }
      more.push_back(stations[i]);
    }
    isEven = more.size() == stations.size();
    stations = std::move(more);
  }
  return true;
}

bool SurfaceCrossing::misses(const gp_Pnt& point, const gp_Pnt2d& one, const gp_Pnt2d& other) const
{
  return std::max(m_one.Value(one.X(), one.Y()).Distance(point), m_other.Value(other.X(), other.Y()).Distance(point)) >
         kExact * Precision::Confusion();
}

std::optional<IntTools_Curve> SurfaceCrossing::withPcurves(const Handle(Geom_Curve) & curve) const
{
  if (!m_form || !m_otherForm)
    return {};
  constexpr int kFirstSteps = 16;
  const double first = curve->FirstParameter(), last = curve->LastParameter();
  const auto placeOn = [&](const ImplicitSurface& form, double time, const gp_Pnt2d& near) {
    const auto [point, way] = tangentAt(*curve, time);
    gp_Pnt2d place = form.parametersNear(point.XYZ(), near);
    // At a pole or apex any angle is valid. Take that of the direction in which the curve runs there, so that the pcurve is smooth.
    for (const gp_XYZ& pole : form.poles())
      if (point.Distance(pole) < kSamePlace)
        place.SetX(form.parametersNear(pole + way.XYZ() * (time < (first + last) / 2 ? 1 : -1), near).X());
    return place;
  };
  std::vector<double> times;
  for (int i = 0; i <= kFirstSteps; ++i)
    times.push_back(first + (last - first) * i / kFirstSteps);
  while (times.size() < kMostStations)
  {
    std::vector<Station> stations;
    Station before{{}, middleOf(m_one), middleOf(m_other)};
    for (const double time : times)
      stations.push_back(
        before = {curve->Value(time), placeOn(*m_form, time, before.one), placeOn(*m_otherForm, time, before.other)});
    const Course course(stations, times);
    std::vector<double> finer = {first};
    for (size_t i = 1; i < times.size(); ++i)
    {
      if (const double halfway = (times[i - 1] + times[i]) / 2;
          misses(curve->Value(halfway), course.one->Value(halfway), course.other->Value(halfway)))
        finer.push_back(halfway);
      finer.push_back(times[i]);
    }
    if (finer.size() == times.size())
      return IntTools_Curve(curve, course.one, course.other, Precision::Confusion(), Precision::Confusion());
    times = std::move(finer);
  }
  return {};
}

std::optional<IntTools_Curve> SurfaceCrossing::curveThrough(std::vector<Station> stations) const
{
  while (evenOut(stations) && stations.size() < kMostStations)
  {
    for (size_t i = 1; i < stations.size(); ++i)
      if (stations[i].point.Distance(stations[i - 1].point) < Precision::Confusion())
        return {};
    const Course course(stations);
    std::vector<Station> finer = {stations.front()};
    for (size_t i = 1; i < stations.size(); ++i)
    {
      const double halfway = (course.times[i - 1] + course.times[i]) / 2;
      if (misses(course.curve->Value(halfway), course.one->Value(halfway), course.other->Value(halfway)))
      {
        const std::optional<Station> station = between(stations[i - 1], stations[i]);
        if (!station)
          return {};
        finer.push_back(*station);
      }
      finer.push_back(stations[i]);
    }
    if (finer.size() == stations.size())
      return IntTools_Curve(course.curve, course.one, course.other, Precision::Confusion(), Precision::Confusion());
    stations = std::move(finer);
  }
  return {};
}

}   // namespace kel
