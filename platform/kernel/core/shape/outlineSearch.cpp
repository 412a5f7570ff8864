#include "outlineSearch.h"

#include "spans.h"

#include <ElCLib.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kPieces = 8;             // of each span of the outline
constexpr double kLeastSlope = 1e-3;   // of a line against the way of the outline, or the planes across the axis

bool differ(double one, double other)   // in sign
{
  return (one < 0) != (other < 0);
}

struct Sample
{
  double at, value;
};

// Between two places where a function has different signs, the one where it is nothing.
template<class Function>
double rootBetween(Sample far, Sample near, const Function& function)
{
  constexpr int kMostSteps = 60;
  constexpr double kNearest = 1e-13;
  const double least = kNearest * (std::abs(far.at) + std::abs(near.at));
  for (int step = 0; step < kMostSteps && near.value != 0; step++)
  {
    const double at = near.at - near.value * (near.at - far.at) / (near.value - far.value);
    const Sample next{at, function(at)};
    if (differ(next.value, near.value))
      far = near;
    else
      far.value /= 2;   // it has stayed, and counts for less
    const double moved = std::abs(next.at - near.at);
    near = next;
    if (moved <= least)
      break;
  }
  return near.at;
}

// From a place towards where the function is closest to nothing, and no farther than until it changes its sign.
template<class Function>
Sample dipAround(Sample best, double low, double high, const Function& function)
{
  constexpr int kMostSteps = 30;
  constexpr double kGolden = 0.382;
  const double start = best.value;
  for (int step = 0; step < kMostSteps && !differ(best.value, start); step++)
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

// Through three values of one sign runs a curve that falls below the middle one by an eighth of what the others rise.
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
  m_way = (m_isRevolved ? surface.AxeOfRevolution().Direction() : surface.Direction()).XYZ();
  for (const double at : eachDivided(m_isRevolved ? vs : us, kPieces))
    m_stations.push_back(stationAt(at));
}

std::optional<std::vector<LinePlace>> OutlineSearch::along(const gp_Lin& line) const
{
  return m_isRevolved ? throughRevolved(line) : throughExtruded(line);
}

// Where `miss` turns from one sign to the other. It may also do so and turn back between two stations.
template<class Miss>
std::vector<OutlineSearch::Station> OutlineSearch::where(const Miss& miss) const
{
  std::vector<Sample> samples;
  for (const Station& station : m_stations)
    samples.push_back({station.at, miss(station.point)});
  const auto missAt = [&](double at) { return miss(stationAt(at).point); };
  std::vector<Station> found;
  const auto closeIn = [&](const Sample& from, const Sample& to) {
    found.push_back(stationAt(rootBetween(from, to, missAt)));
  };
  for (size_t i = 1; i < samples.size(); i++)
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

// Seen along its way the surface is its outline, and the line is straight.
std::optional<std::vector<LinePlace>> OutlineSearch::throughExtruded(const gp_Lin& line) const
{
  const gp_XYZ start = line.Location().XYZ(), direction = line.Direction().XYZ();
  const gp_XYZ across = m_way.Crossed(direction);
  if (across.Modulus() < kLeastSlope)
    return {};
  const gp_XYZ aside = across.Crossed(m_way);
  std::vector<LinePlace> places;
  for (const Station& station : where([&](const gp_XYZ& point) { return (point - start).Dot(across); }))
  {
    const double t = (station.point - start).Dot(aside) / direction.Dot(aside);
    const double v = (start + direction * t - station.point).Dot(m_way);
    if (v >= m_from && v <= m_to)
      places.push_back({t, station.at, v});
  }
  return places;
}

// Each point of the outline turns in a plane. There it is as far from the axis as the line, or not.
std::optional<std::vector<LinePlace>> OutlineSearch::throughRevolved(const gp_Lin& line) const
{
  const gp_XYZ start = line.Location().XYZ() - m_start, direction = line.Direction().XYZ();
  const double slope = direction.Dot(m_way);
  if (std::abs(slope) < kLeastSlope)
    return {};
  const auto fromAxis = [&](const gp_XYZ& point) { return point - m_way * point.Dot(m_way); };
  const auto passedAt = [&](const gp_XYZ& point) { return (point - start).Dot(m_way) / slope; };
  std::vector<LinePlace> places;
  for (const Station& station : where([&](const gp_XYZ& absolute) {
         const gp_XYZ point = absolute - m_start;
         return fromAxis(start + direction * passedAt(point)).SquareModulus() - fromAxis(point).SquareModulus();
       }))
  {
    const gp_XYZ point = station.point - m_start;
    const double t = passedAt(point);
    const gp_XYZ from = fromAxis(point), to = fromAxis(start + direction * t);
    const double angle = std::atan2(from.Crossed(to).Dot(m_way), from.Dot(to));
    if (const double u = ElCLib::InPeriod(angle, m_from, m_from + 2 * M_PI); u <= m_to)
      places.push_back({t, u, station.at});
  }
  return places;
}

}   // namespace kel
