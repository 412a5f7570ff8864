#include "outlineSearch.h"

#include "shapes.h"
#include "spans.h"

#include <ElCLib.hxx>
#include <Precision.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kPieces = 8;   // of each span of the outline
// Smallest sine of the angle between a line and the extrusion, or the planes perpendicular to the axis.
constexpr double kLeastSlope = 1e-3;

bool differ(double one, double other)   // in sign
{
  return (one < 0) != (other < 0);
}

struct Sample
{
  double at, value;
};

// Returns the zero of a function between two places where its signs differ.
template<class Function>
double rootBetween(Sample far, Sample near, const Function& function)
{
  constexpr int kMostSteps = 60;
  constexpr double kNearest = 1e-13;
  const double least = kNearest * (std::abs(far.at) + std::abs(near.at));
  for (int step = 0; step < kMostSteps && near.value != 0; ++step)
  {
    const double at = near.at - near.value * (near.at - far.at) / (near.value - far.value);
    const Sample next{at, function(at)};
    if (differ(next.value, near.value))
      far = near;
    else
      far.value /= 2;   // the far end has not moved: halving its value makes it move sooner
    const double moved = std::abs(next.at - near.at);
    near = next;
    if (moved <= least)
      break;
  }
  return near.at;
}

// Returns the place between `low` and `high` where the function is nearest to zero. Stops as soon as its sign changes.
template<class Function>
Sample dipAround(Sample best, double low, double high, const Function& function)
{
  constexpr int kMostSteps = 30;
  constexpr double kGolden = 0.382;
  const double start = best.value;
  for (int step = 0; step < kMostSteps && !differ(best.value, start); ++step)
  {
    const bool isAbove = high - best.at > best.at - low;
    const double at = best.at + kGolden * (isAbove ? high - best.at : low - best.at);
    const Sample next{at, function(at)};
    if (differ(next.value, start) || std::abs(next.value) < std::abs(best.value))
    {
      (isAbove ? low : high) = best.at;
      best = next;
    }
    else
      (isAbove ? high : low) = at;
  }
  return best;
}

// True if a function may cross zero between three samples of the same sign. A parabola through them falls below the
// middle one by at most an eighth of the rise to the higher neighbour; twice as much is allowed here.
bool mayDipThrough(double before, double here, double after)
{
  constexpr double kDeepest = 0.25;
  if (differ(before, here) || differ(here, after))
    return false;
  const double least = std::min(std::abs(before), std::abs(after)), most = std::max(std::abs(before), std::abs(after));
  return std::abs(here) <= least && std::abs(here) <= kDeepest * (most - std::abs(here));
}

}   // namespace

OutlineSearch::OutlineSearch(const GeomAdaptor_Surface& surface, const std::vector<double>& us,
                             const std::vector<double>& vs)
  : m_isRevolved(surface.GetType() == GeomAbs_SurfaceOfRevolution), m_outline(surface.BasisCurve()),
    m_from((m_isRevolved ? us : vs).front()), m_to((m_isRevolved ? us : vs).back())
{
  if (m_isRevolved)
    m_start = surface.AxeOfRevolution().Location().XYZ();
  m_direction = (m_isRevolved ? surface.AxeOfRevolution().Direction() : surface.Direction()).XYZ();
  for (const double at : eachDivided(m_isRevolved ? vs : us, kPieces))
    m_stations.push_back(stationAt(at));
  for (const Station& station : m_stations)
    if (const gp_XYZ out = offsetFromAxis(station.point); out.SquareModulus() > m_side.SquareModulus())
      m_side = out;
  if (m_side.Modulus() > Precision::Confusion())
    m_side.Normalize();
}

OutlineSearch::Station OutlineSearch::stationAt(double parameter) const
{
  const auto [point, derivative] = tangentAt(*m_outline, parameter);
  return {parameter, point.XYZ(), derivative.XYZ()};
}

gp_XYZ OutlineSearch::offsetFromAxis(const gp_XYZ& point) const
{
  const gp_XYZ fromStart = point - m_start;
  return fromStart - m_direction * fromStart.Dot(m_direction);
}

gp_XYZ OutlineSearch::outwardsAt(const Station& station) const
{
  const gp_XYZ out = offsetFromAxis(station.point);
  return out.Modulus() > Precision::Confusion() ? out.Normalized() : m_side;
}

std::optional<double> OutlineSearch::rotationTo(const gp_XYZ& point, const Station& station) const
{
  const gp_XYZ from = offsetFromAxis(station.point), to = offsetFromAxis(point);
  const double angle = std::atan2(from.Crossed(to).Dot(m_direction), from.Dot(to));
  const double turn = ElCLib::InPeriod(angle, m_from, m_from + 2 * M_PI);
  return turn <= m_to ? std::optional<double>(turn) : std::nullopt;
}

std::optional<std::vector<LineIntersection>> OutlineSearch::intersectionsWith(const gp_Lin& line) const
{
  return m_isRevolved ? intersectRevolved(line) : intersectExtruded(line);
}

// Returns the places of the outline where `miss` is zero. It may also cross zero twice between two stations.
template<class Miss>
std::vector<OutlineSearch::Station> OutlineSearch::zerosOf(const Miss& miss) const
{
  std::vector<Sample> samples;
  for (const Station& station : m_stations)
    samples.push_back({station.parameter, miss(station)});
  const auto missAt = [&](double at) { return miss(stationAt(at)); };
  std::vector<Station> found;
  const auto closeIn = [&](const Sample& from, const Sample& to) {
    found.push_back(stationAt(rootBetween(from, to, missAt)));
  };
  for (size_t i = 1; i < samples.size(); ++i)
  {
    const Sample &before = samples[i - 1], &here = samples[i];
    if (differ(before.value, here.value))
      closeIn(before, here);
    if (i + 1 == samples.size() || !mayDipThrough(before.value, here.value, samples[i + 1].value))
      continue;
    if (const Sample dip = dipAround(here, before.at, samples[i + 1].at, missAt); differ(dip.value, here.value))
    {
      closeIn(before, dip);
      closeIn(dip, samples[i + 1]);
    }
  }
  return found;
}

// Seen in the direction of extrusion, the surface is a curve. The line meets the surface where it crosses this curve.
std::optional<std::vector<LineIntersection>> OutlineSearch::intersectExtruded(const gp_Lin& line) const
{
  const gp_XYZ start = line.Location().XYZ(), direction = line.Direction().XYZ();
  const gp_XYZ across = m_direction.Crossed(direction);
  if (across.Modulus() < kLeastSlope)
    return {};
  const gp_XYZ aside = across.Crossed(m_direction);
  std::vector<LineIntersection> places;
  for (const Station& station : zerosOf([&](const Station& at) { return (at.point - start).Dot(across); }))
  {
    const double t = (station.point - start).Dot(aside) / direction.Dot(aside);
    const double v = (start + direction * t - station.point).Dot(m_direction);
    if (v >= m_from && v <= m_to)
      places.push_back({t, station.parameter, v});
  }
  return places;
}

// Each point of the outline rotates in a plane. It meets the line if this passes the plane at the same distance from
// the axis.
std::optional<std::vector<LineIntersection>> OutlineSearch::intersectRevolved(const gp_Lin& line) const
{
  const gp_XYZ start = line.Location().XYZ(), direction = line.Direction().XYZ();
  const double slope = direction.Dot(m_direction);
  if (std::abs(slope) < kLeastSlope)
    return {};
  const auto passedAt = [&](const Station& station) { return (station.point - start).Dot(m_direction) / slope; };
  std::vector<LineIntersection> places;
  for (const Station& station : zerosOf([&](const Station& at) {
         return offsetFromAxis(start + direction * passedAt(at)).SquareModulus() -
                offsetFromAxis(at.point).SquareModulus();
       }))
  {
    const double t = passedAt(station);
    if (const std::optional<double> u = rotationTo(start + direction * t, station))
      places.push_back({t, *u, station.parameter});
  }
  return places;
}

// At the nearest place, the outline is perpendicular to the line from there to the point. On a revolved surface this is
// computed in the half plane from the axis through the point.
std::optional<gp_Pnt2d> OutlineSearch::footOf(const gp_Pnt& point) const
{
  const double reach = offsetFromAxis(point.XYZ()).Modulus();
  const auto wayTo = [&](const Station& at) {
    const gp_XYZ fromPoint = at.point - point.XYZ();
    if (!m_isRevolved)
      return fromPoint - m_direction * fromPoint.Dot(m_direction);
    return m_direction * fromPoint.Dot(m_direction) + outwardsAt(at) * (offsetFromAxis(at.point).Modulus() - reach);
  };
  std::optional<gp_Pnt2d> foot;
  double least = HUGE_VAL;
  const auto take = [&](const Station& station) {
    const std::optional<double> moved =
      m_isRevolved ? rotationTo(point.XYZ(), station) : (point.XYZ() - station.point).Dot(m_direction);
    if (!moved)
      return;
    least = wayTo(station).Modulus();
    foot = m_isRevolved ? gp_Pnt2d(*moved, station.parameter) : gp_Pnt2d(station.parameter, *moved);
  };
  for (const Station& station : zerosOf([&](const Station& at) { return wayTo(at).Dot(at.derivative); }))
    if (wayTo(station).Modulus() < least)
      take(station);
  for (const Station& end : {m_stations.front(), m_stations.back()})
    if (const double distance = wayTo(end).Modulus(); distance < least)
    {
      if (distance > Precision::Confusion())
        return {};
      take(end);
    }
  return foot;
}

}   // namespace kel
