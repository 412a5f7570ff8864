#include "chart.h"

#include "../tolerances.h"

#include <gp_Ax2.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kTurn = 2 * M_PI;

gp_XYZ onSphere(const gp_XY& place)
{
  return {std::cos(place.Y()) * std::cos(place.X()), std::cos(place.Y()) * std::sin(place.X()), std::sin(place.Y())};
}

gp_XY placeOnSphere(const gp_XYZ& point)
{
  const double u = std::atan2(point.Y(), point.X());
  return {u < 0 ? u + kTurn : u, std::asin(std::clamp(point.Z(), -1.0, 1.0))};
}

// Distributes points evenly over a sphere, in rings around a pole. `step` is the angle between neighbours. Calls `add`
// with the angle from the pole and the angle around it.
template<class F>
void addRings(double step, F&& add)
{
  const int rings = std::max(2, int(std::ceil(M_PI / step)));
  for (int ring = 0; ring <= rings; ++ring)
  {
    const double away = M_PI * ring / rings;
    const int count = std::max(1, int(std::round(kTurn * std::sin(away) / step)));
    for (int i = 0; i < count; ++i)
      add(away, kTurn * (i + 0.5 * (ring % 2)) / count);
  }
}

bool isBetween(const std::vector<std::pair<gp_XY, gp_XY>>& sides, const gp_XY& place)
{
  // Highest latitude that is examined, just below the pole. Sides that end in the pole do not cross the latitude of the
  // pole itself.
  constexpr double kHighest = M_PI_2 - 1e-3;
  const double v = std::clamp(place.Y(), -kHighest, kHighest);
  bool isIn = false;
  for (const auto& [a, b] : sides)
    if ((a.Y() > v) != (b.Y() > v))
      for (const double turns : {-1, 0, 1})   // sides may be shifted by a full turn
        isIn ^= a.X() + (v - a.Y()) * (b.X() - a.X()) / (b.Y() - a.Y()) < place.X() + turns * kTurn;
  return isIn;
}

// Returns the point of the unit sphere outside the face that is farthest from its borders. Nothing if no such point is
// farther from them than `least`.
std::optional<gp_XYZ> pointOutside(const std::vector<std::pair<gp_XY, gp_XY>>& sides, double least)
{
  std::vector<std::pair<gp_XYZ, gp_XYZ>> borders;
  for (const auto& [from, to] : sides)
    borders.emplace_back(onSphere(from), onSphere(to));
  std::optional<gp_XYZ> found;
  double farthest = least * least;
  const auto look = [&](const gp_XYZ& point) {
    double nearest = 4;
    for (const auto& [from, to] : borders)
    {
      const gp_XYZ way = to - from;
      const double share = std::clamp((point - from).Dot(way) / std::max(way.SquareModulus(), kNothing), 0., 1.);
      if (nearest = std::min(nearest, (from + way * share - point).SquareModulus()); nearest <= farthest)
        return;
    }
    if (isBetween(sides, placeOnSphere(point)))
      return;
    farthest = nearest;
    found = point;
  };
  constexpr double kStep = 0.2;
  const gp_Ax2 leaning(gp_Pnt(), gp_Dir(1, 2, 3));   // tilted, because borders often run along the parameters
  addRings(kStep, [&](double away, double around) {
    look(leaning.XDirection().XYZ() * (std::sin(away) * std::cos(around)) +
         leaning.YDirection().XYZ() * (std::sin(away) * std::sin(around)) + leaning.Direction().XYZ() * std::cos(away));
  });
  if (!found)   // the rest of the sphere is small or narrow
    for (const auto& [from, to] : borders)
      for (const double share : {1., 0.1})
        look(((from + to) / 2 + (to - from).Crossed(to) * share).Normalized());
  return found;
}

}   // namespace

std::optional<Chart> Chart::ofSphere(double radius, FacetSize size, const std::vector<std::pair<gp_XY, gp_XY>>& sides)
{
  constexpr double kClear = 1;   // least distance of the centre of projection from the borders, in chords
  const std::optional<gp_XYZ> eye = pointOutside(sides, kClear * size.chord / radius);
  if (!eye)
    return {};
  Chart chart;
  chart.m_isStereographic = true;
  const gp_Ax2 axes(gp_Pnt(), gp_Dir(eye->Reversed()));
  chart.m_middle = axes.Direction().XYZ();
  chart.m_x = axes.XDirection().XYZ();
  chart.m_y = axes.YDirection().XYZ();
  // The factor makes up for points in neighbouring rings, which are farther apart than those in the same ring.
  chart.m_stepsPerRadian = 1.35 / std::min(size.angle, std::sqrt(8 * size.chord / radius));
  return chart;
}

gp_XY Chart::fromSurface(const gp_XY& place) const
{
  if (!m_isStereographic)
    return {place.X() * m_scale.X(), place.Y() * m_scale.Y()};
  const gp_XYZ point = onSphere(place);
  return gp_XY(point.Dot(m_x), point.Dot(m_y)) * (2 * m_stepsPerRadian / std::max(1 + point.Dot(m_middle), kNothing));
}

gp_XY Chart::toSurface(const gp_XY& point) const
{
  if (!m_isStereographic)
    return {point.X() / m_scale.X(), point.Y() / m_scale.Y()};
  const gp_XY half = point / (2 * m_stepsPerRadian);
  const double square = half.SquareModulus();
  return placeOnSphere((m_x * (2 * half.X()) + m_y * (2 * half.Y()) + m_middle * (1 - square)) / (1 + square));
}

double Chart::step(const gp_XY& point) const
{
  return m_isStereographic ? 1 + (point / (2 * m_stepsPerRadian)).SquareModulus() : 1;
}

std::vector<gp_XY> Chart::pointsCoveringSphere() const
{
  std::vector<gp_XY> points;
  addRings(1 / m_stepsPerRadian, [&](double away, double around) {
    if (away < M_PI - 0.5 / m_stepsPerRadian)   // not at the centre of projection
      points.push_back(gp_XY(std::cos(around), std::sin(around)) * (2 * m_stepsPerRadian * std::tan(away / 2)));
  });
  return points;
}

}   // namespace kel
