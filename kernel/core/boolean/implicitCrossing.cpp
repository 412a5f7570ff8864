#include "implicitCrossing.h"

#include "../tolerances.h"
#include "bisection.h"
#include "implicitSurface.h"
#include "surfaceCrossing.h"

#include <IntAna_QuadQuadGeo.hxx>
#include <Precision.hxx>
#include <gp_Ax2.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>
#include <utility>

namespace kel {

namespace {

constexpr double kMostTurn = 0.2;    // sine of the angle between neighbouring points of a curve
constexpr double kMostShift = 0.5;   // largest change of an angular parameter between them
constexpr size_t kMostPlaces = 4000;

// The range of one parameter of a face.
struct Range
{
  double first, last;
  double period;                            // 0 if the parameter is not periodic
  static constexpr double kMargin = 1e-3;   // as a share of the range

  double middle() const { return (first + last) / 2; }
  bool isWholePeriod() const { return period > 0 && last - first > period - kRounding; }
  bool contains(double value) const
  {
    const double margin = kMargin * (last - first);
    return isWholePeriod() || (value > first - margin && value < last + margin);
  }
  bool meets(double from, double to) const
  {
    const double margin = 0.1 * std::abs(to - from) + kMargin * (last - first);
    return isWholePeriod() || (std::max(from, to) > first - margin && std::min(from, to) < last + margin);
  }
};

// One of the two surfaces, with the bounds of its face.
struct BoundedSurface
{
  ImplicitSurface form;
  std::array<Range, 2> ranges;

  BoundedSurface(const ImplicitSurface& known, const BRepAdaptor_Surface& surface)
    : form(known), ranges{{{surface.FirstUParameter(), surface.LastUParameter(), known.periods().X()},
                           {surface.FirstVParameter(), surface.LastVParameter(), known.periods().Y()}}}
  {}

  gp_Pnt2d middle() const { return {ranges[0].middle(), ranges[1].middle()}; }
  bool contains(const gp_XYZ& place) const
  {
    const gp_Pnt2d at = form.parametersNear(place, middle());
    return ranges[0].contains(at.X()) && ranges[1].contains(at.Y());
  }
  // True if the curve between two neighbouring points may lie within the bounds.
  bool meets(const gp_XYZ& from, const gp_XYZ& to) const
  {
    const gp_Pnt2d start = form.parametersNear(from, middle()), end = form.parametersNear(to, start);
    return ranges[0].meets(start.X(), end.X()) && ranges[1].meets(start.Y(), end.Y());
  }
  gp_XYZ at(double u, double v) const   // both from 0 to 1
  {
    return form.pointAt({ranges[0].first + u * (ranges[0].last - ranges[0].first),
                         ranges[1].first + v * (ranges[1].last - ranges[1].first)});
  }
  double size() const
  {
    constexpr int kSteps = 4;
    const gp_XYZ first = at(0, 0);
    double size = 0;
    for (int i = 0; i <= kSteps; ++i)
      for (int k = 0; k <= kSteps; ++k)
        size = std::max(size, (at(double(i) / kSteps, double(k) / kSteps) - first).Modulus());
    return size;
  }
};

// Returns those parts of a surface that the other one may reach. On a long thin bar, a grid over the whole length would be too
// coarse to find the curves around another surface.
std::vector<BoundedSurface> reachedBy(const BoundedSurface& other, const BoundedSurface& ground)
{
  constexpr double kLong = 10, kMostParts = 1000;
  constexpr double kBetween = 1.1;   // size() only measures between sampled points
  const size_t along = ground.ranges[1].period > 0 ? 0 : 1;
  const auto partOf = [&](double from, double to) {
    BoundedSurface part = ground;
    const auto& [first, last, period] = ground.ranges[along];
    part.ranges[along] = {first + from * (last - first), first + to * (last - first), period};
    return part;
  };
  const double length = ground.size() / partOf(0.5, 0.5).size();   // as a multiple of the width
  if (length < kLong)
    return {ground};
  const int count = int(std::min(length / 2, kMostParts));
  std::vector<BoundedSurface> stretches;
  bool goesOn = false;
  for (int i = 0; i < count; ++i)
  {
    const BoundedSurface part = partOf(double(i) / count, double(i + 1) / count);
    const bool isReached = std::abs(other.form.distanceTo(part.at(0, 0)).value) < kBetween * part.size();
    if (isReached && goesOn)
      stretches.back().ranges[along].last = part.ranges[along].last;
    else if (isReached)
      stretches.push_back(part);
    goesOn = isReached;
  }
  return stretches;
}

// A grid of points on one surface, each with its height over the other surface and the sine of the angle between both.
struct Net
{
  static constexpr int kSteps = 48;
  struct Knot
  {
    gp_XYZ place;
    double height, sine;
  };

  Net(const BoundedSurface& ground, const BoundedSurface& other)
  {
    for (int i = 0; i <= kSteps; ++i)
      for (int k = 0; k <= kSteps; ++k)
      {
        const gp_XYZ place = ground.at(double(i) / kSteps, double(k) / kSteps);
        const ImplicitSurface::SignedDistance distance = other.form.distanceTo(place);
        knots.push_back(
          {place, distance.value, ground.form.distanceTo(place).normal.Crossed(distance.normal).Modulus()});
      }
  }
  const Knot& at(int i, int k) const { return knots[size_t(i * (kSteps + 1) + k)]; }

  std::vector<Knot> knots;
};

struct Path
{
  std::vector<gp_XYZ> places;
  bool isClosed = false;
};

gp_XYZ placeOn(const ImplicitSurface& form, gp_XYZ place)
{
  for (int step = 0; step < 3; ++step)
  {
    const ImplicitSurface::SignedDistance distance = form.distanceTo(place);
    place -= distance.normal * distance.value;
  }
  return place;
}

// Returns the point on a surface at which its normal is parallel to that of the other one; nothing if there is none within reach.
std::optional<gp_XYZ> flatPlaceNear(const ImplicitSurface& form, const ImplicitSurface& other, const gp_XYZ& start,
                                    double reach)
{
  constexpr int kMostSteps = 20;
  constexpr double kProbeShare = 1e-4;
  constexpr double kNoise = 1e-15;   // rounding error of slopes
  const double probe = kProbeShare * reach;
  gp_XYZ place = placeOn(form, start);
  for (int step = 0; step < kMostSteps; ++step)
  {
    const gp_Dir up(form.distanceTo(place).normal);
    const gp_Ax2 axes(gp_Pnt(place), up);
    const gp_XYZ along = axes.XDirection().XYZ(), aside = axes.YDirection().XYZ();
    const auto slope = [&](const gp_XYZ& at) {
      const gp_XYZ normal = other.distanceTo(at).normal, own = form.distanceTo(at).normal,
                   flat = normal - own * normal.Dot(own);
      return gp_XY(flat.Dot(along), flat.Dot(aside));
    };
    const gp_XY here = slope(place), x = (slope(placeOn(form, place + along * probe)) - here) / probe,
                y = (slope(placeOn(form, place + aside * probe)) - here) / probe;
    const double determinant = x.Crossed(y);
    // The slope changes by at least this much per length, in whatever direction. Between surfaces that nearly coincide that is very
    // little, but where they touch along a line it is only noise.
    const double bend = std::abs(determinant) / std::max(x.Modulus() + y.Modulus(), kNothing);
    if (std::abs(determinant) < kNothing && bend < 100 * kNoise / probe)
      return {};
    const gp_XYZ move = (along * y.Crossed(here) - aside * x.Crossed(here)) / determinant;
    place = placeOn(form, place + move);
    if ((place - start).Modulus() > 2 * reach)
      return {};
    if (move.Modulus() < std::max(kArrived, kNoise / bend))
      return place;
  }
  return {};
}

// Traces the curves from point to point, starting from points that are found on grids.
class CurveTracer
{
public:
  CurveTracer(const BoundedSurface& one, const BoundedSurface& other)
    : m_grounds{one, other}, m_isFirstSmaller(one.size() <= other.size()), m_size(std::min(one.size(), other.size())),
      m_middle(m_grounds[m_isFirstSmaller ? 0 : 1].at(0.5, 0.5))
  {
    for (const BoundedSurface* const ground : {&one, &other})
      for (const gp_XYZ& pole : ground->form.poles())
        if (std::abs(one.form.distanceTo(pole).value) + std::abs(other.form.distanceTo(pole).value) <
            Precision::Confusion())
          m_ends.push_back(pole);
  }

  // False if a curve cannot be traced to its end.
  bool find();
  const std::vector<Path>& paths() const { return m_paths; }

  std::optional<gp_XYZ> placeBeside(const gp_XYZ& place, const gp_XYZ& across) const
  {
    return commonPointInPlane(m_grounds[0].form, m_grounds[1].form, place, place, across);
  }

private:
  enum class End { lost, left, closed, there };

  gp_XYZ wayAt(const gp_XYZ& place) const
  {
    const gp_XYZ along = m_grounds[0].form.distanceTo(place).normal.Crossed(m_grounds[1].form.distanceTo(place).normal);
    const double sine = along.Modulus();
    return sine > 0 ? along / sine : along;
  }
  bool isKnown(const gp_XYZ& place) const;
  bool addFrom(const gp_XYZ& seed);
  void look(const BoundedSurface& ground, const BoundedSurface& other);
  void lookForTouches(const BoundedSurface& ground, const BoundedSurface& other, const Net& net);
  End follow(const gp_XYZ& start, gp_XYZ way, std::vector<gp_XYZ>& places) const;

  bool isFar(const gp_XYZ& place) const { return (place - m_middle).Modulus() > 2 * m_size; }
  bool isInside(const gp_XYZ& place) const { return m_grounds[0].contains(place) && m_grounds[1].contains(place); }
  void keepInside(const Path& path);

  BoundedSurface m_grounds[2];
  bool m_isFirstSmaller;
  double m_size;   // of the smaller surface
  gp_XYZ m_middle;
  std::vector<gp_XYZ> m_ends, m_seeds;
  std::vector<Path> m_paths;
};

bool CurveTracer::isKnown(const gp_XYZ& place) const
{
  // Close to a point where the surfaces touch, curves that should cross may pass each other because of rounding. Start no curve
  // there, because it would miss the point at which it has to end.
  const double reach = std::max(kSamePlace, std::sqrt(kTouchDistance * m_size));
  for (const gp_XYZ& end : m_ends)
    if ((end - place).Modulus() < reach)
      return true;
  for (const Path& path : m_paths)
    for (size_t i = 1; i < path.places.size(); ++i)
    {
      const gp_XYZ &from = path.places[i - 1], chord = path.places[i] - from;
      const double length = chord.Modulus();
      if (length <= 0)
        continue;
      const gp_XYZ way = chord / length;
      const double along = (place - from).Dot(way);
      if (along < -kSamePlace || along > length + kSamePlace ||
          (place - from - way * along).Modulus() > 0.1 * length + kSamePlace)
        continue;
      const std::optional<gp_XYZ> there =
        commonPointInPlane(m_grounds[0].form, m_grounds[1].form, from + way * along, place, way);
      if (!there || (*there - place).Modulus() < kSamePlace)
        return true;
    }
  return false;
}

CurveTracer::End CurveTracer::follow(const gp_XYZ& start, gp_XYZ way, std::vector<gp_XYZ>& places) const
{
  constexpr double kFirstShare = 0.05, kLongestShare = 0.25, kAhead = 0.05;
  double step = kFirstShare * m_size;
  places = {start};
  while (places.size() < kMostPlaces && step > Precision::Confusion() / 10)
  {
    const gp_XYZ last = places.back();
    for (const gp_XYZ& end : m_ends)
    {
      const gp_XYZ to = end - last;
      const double distance = to.Modulus(), along = to.Dot(way);
      if (along <= 0 || distance > 1.5 * step)
        continue;
      if ((to - way * along).Modulus() < kAhead * distance + Precision::Confusion() / 10)
      {
        places.push_back(end);
        return End::there;
      }
      step = std::min(step, distance / 2);
    }
    const gp_XYZ ahead = last + way * step;
    const std::optional<gp_XYZ> next = placeBeside(ahead, way);
    const auto goesOn = [&] {
      if (!next || (*next - ahead).Modulus() > 0.3 * step)
        return false;
      for (const BoundedSurface& ground : m_grounds)
      {
        const gp_Pnt2d here = ground.form.parametersNear(last, ground.middle()),
                       there = ground.form.parametersNear(*next, here);
        if ((ground.ranges[0].period > 0 && std::abs(there.X() - here.X()) > kMostShift) ||
            (ground.ranges[1].period > 0 && std::abs(there.Y() - here.Y()) > kMostShift))
          return false;
      }
      return true;
    };
    gp_XYZ then = next ? wayAt(*next) : gp_XYZ();
    if (then.Dot(way) < 0)
      then.Reverse();
    const double turn = then.Crossed(way).Modulus();
    if (!goesOn() || turn > kMostTurn || then.Dot(way) <= 0)
    {
      step /= 2;
      continue;
    }
    if (places.size() > 2 && (start - last).Dot(way) > 0 && (start - *next).Dot(then) <= 0 &&
        (start - last).Modulus() < 1.5 * step)
      if (const std::optional<gp_XYZ> there =
            commonPointInPlane(m_grounds[0].form, m_grounds[1].form, ahead, start, way);
          there && (*there - start).Modulus() < kSamePlace)
      {
        places.push_back(start);
        return End::closed;
      }
    places.push_back(*next);
    if (isFar(*next))
      return End::left;
    way = then;
    if (turn < kMostTurn / 3)
      step = std::min(1.5 * step, kLongestShare * m_size);
  }
  if (!isInside(places.back()))
    return End::left;
  return End::lost;
}

bool CurveTracer::addFrom(const gp_XYZ& seed)
{
  const gp_XYZ way = wayAt(seed);
  const std::optional<gp_XYZ> start = placeBeside(seed, way);
  if (!start || isKnown(*start))
    return true;
  Path path;
  const End end = follow(*start, way, path.places);
  path.isClosed = end == End::closed;
  if (end == End::lost)
    return false;
  if (!path.isClosed)
  {
    std::vector<gp_XYZ> before;
    if (follow(*start, way.Reversed(), before) == End::lost)
      return false;
    std::reverse(before.begin(), before.end());
    path.places.insert(path.places.begin(), before.begin(), before.end() - 1);
  }
  m_paths.push_back(std::move(path));
  return true;
}

// Collects points in which the lines of a grid on `ground` pass through the other surface. The curves are started there.
void CurveTracer::look(const BoundedSurface& ground, const BoundedSurface& other)
{
  const Net net(ground, other);
  const auto compare = [&](int i, int k, int alongU) {
    const int atI = i + alongU, atK = k + 1 - alongU;
    const bool isOver = net.at(i, k).height > 0;
    if (atI > Net::kSteps || atK > Net::kSteps || isOver == (net.at(atI, atK).height > 0))
      return;
    gp_XYZ place;
    const auto isBefore = [&](double share) {
      place = ground.at((i + alongU * share) / Net::kSteps, (k + (1 - alongU) * share) / Net::kSteps);
      return (other.form.distanceTo(place).value > 0) == isOver;
    };
    bisected(0, 1, isBefore, 20);
    m_seeds.push_back(place);
  };
  for (int i = 0; i <= Net::kSteps; ++i)
    for (int k = 0; k <= Net::kSteps; ++k)
      for (const int alongU : {0, 1})
        compare(i, k, alongU);
  lookForTouches(ground, other, net);
}

// Looks for points at which both surfaces have the same tangent plane. Either they touch there, and curves cross each other, or one
// surface just passes through the other, in a loop that may be too small for the grid.
void CurveTracer::lookForTouches(const BoundedSurface& ground, const BoundedSurface& other, const Net& net)
{
  constexpr double kNearlyFlat = 0.3;
  for (int i = 0; i <= Net::kSteps; ++i)
    for (int k = 0; k <= Net::kSteps; ++k)
    {
      const Net::Knot& here = net.at(i, k);
      bool isLeast = here.sine < kNearlyFlat;
      double cell = 0;
      for (int atI = std::max(i - 1, 0); isLeast && atI <= std::min(i + 1, Net::kSteps); ++atI)
        for (int atK = std::max(k - 1, 0); atK <= std::min(k + 1, Net::kSteps); ++atK)
        {
          isLeast = isLeast && net.at(atI, atK).sine >= here.sine;
          cell = std::max(cell, (net.at(atI, atK).place - here.place).Modulus());
        }
      if (!isLeast || std::abs(here.height) > cell)
        continue;
      const std::optional<gp_XYZ> touch = flatPlaceNear(ground.form, other.form, here.place, cell);
      if (!touch)
        continue;
      const double height = other.form.distanceTo(*touch).value;
      if (std::abs(height) < kTouchDistance)
        m_ends.push_back(*touch);
      else if ((height > 0) != (here.height > 0))
      {
        gp_XYZ between;
        const auto isBefore = [&](double share) {
          between = placeOn(ground.form, *touch * (1 - share) + here.place * share);
          return (other.form.distanceTo(between).value > 0) == (height > 0);
        };
        bisected(0, 1, isBefore, 30);
        m_seeds.push_back(between);
      }
    }
}

// Uses grids on both surfaces, because a curve may be too small for one of them, for example around a thin drill.
bool CurveTracer::find()
{
  for (const bool ofSmaller : {true, false})
  {
    const BoundedSurface &ground = m_grounds[ofSmaller == m_isFirstSmaller ? 0 : 1],
                         &other = m_grounds[ofSmaller == m_isFirstSmaller ? 1 : 0];
    for (const BoundedSurface& stretch : reachedBy(other, ground))
      look(stretch, other);
  }
  if (!std::all_of(m_seeds.begin(), m_seeds.end(), [&](const gp_XYZ& place) { return addFrom(place); }))
    return false;
  for (const Path& path : std::exchange(m_paths, {}))
    keepInside(path);
  return true;
}

// Adds the parts of a path that lie within both faces. A path may leave the faces and come back.
void CurveTracer::keepInside(const Path& path)
{
  const size_t count = path.places.size();
  std::vector<bool> isKept(count);
  for (size_t i = 1; i < count; ++i)
    if (m_grounds[0].meets(path.places[i - 1], path.places[i]) &&
        m_grounds[1].meets(path.places[i - 1], path.places[i]))
      isKept[i - 1] = isKept[i] = true;
  if (path.isClosed)
    isKept.front() = isKept.back() = isKept.front() || isKept.back();
  if (std::find(isKept.begin(), isKept.end(), false) == isKept.end())
  {
    m_paths.push_back(path);
    return;
  }
  // Start a closed path at a point outside the faces, so that no part is divided.
  size_t first = 0;
  if (path.isClosed)
    first = size_t(std::find(isKept.begin(), isKept.end(), false) - isKept.begin());
  Path part;
  for (size_t i = 0; i < count; ++i)
  {
    const size_t at = (first + i) % (path.isClosed ? count - 1 : count);
    if (isKept[at])
      part.places.push_back(path.places[at]);
    if ((!isKept[at] || i + 1 == count) && part.places.size() > 1)
      m_paths.push_back(part);
    if (!isKept[at])
      part.places.clear();
  }
}

// A point of a curve with its parameters on both surfaces, which continue from one station to the next even across a seam.
using Station = SurfaceCrossing::Station;

class PathDivider
{
public:
  PathDivider(const BoundedSurface& one, const BoundedSurface& other, const CurveTracer& tracer,
              const std::vector<gp_Pnt>& ends)
    : m_grounds{one, other}, m_tracer(tracer), m_ends(ends)
  {}

  // Divides the path at seams and at vertices of the faces.
  std::vector<std::vector<Station>> piecesOf(const Path& path) const;

private:
  static constexpr int kSides = 4;   // u and v of both

  static double& value(Station& station, int side)
  {
    gp_Pnt2d& at = side < 2 ? station.one : station.other;
    return side % 2 ? at.ChangeCoord().ChangeCoord(2) : at.ChangeCoord().ChangeCoord(1);
  }
  static double value(const Station& station, int side) { return value(const_cast<Station&>(station), side); }
  const Range& range(int side) const { return m_grounds[side / 2].ranges[size_t(side % 2)]; }

  Station stationAt(const gp_XYZ& place, const Station& before) const
  {
    return {place, m_grounds[0].form.parametersNear(place, before.one),
            m_grounds[1].form.parametersNear(place, before.other)};
  }
  bool isPole(const gp_XYZ& place) const
  {
    for (const BoundedSurface& ground : m_grounds)
      for (const gp_XYZ& pole : ground.form.poles())
        if ((pole - place).SquareModulus() < Precision::SquareConfusion())
          return true;
    return false;
  }
  Station stationAtPole(const gp_XYZ& pole, const Station& neighbour) const;
  std::vector<Station> stationsOf(const Path& path) const;
  std::optional<Station> between(const Station& from, const Station& to, double share) const;
  // Returns the point between two stations at which a parameter has this value.
  std::optional<Station> crossing(const Station& from, const Station& to, int side, double wanted) const;
  // Returns how far a parameter lies outside the range of the face, in the period of `inner`; 0 inside.
  double beyond(const Station& station, int side, const Station& inner) const;
  // Moves the end of a path to the border if it lies outside one of the faces.
  void endAtBorder(const Station& inside, Station& end) const;
  // Removes stations at the ends as long as the next one lies outside as well.
  void dropOutermost(std::vector<Station>& stations) const;
  // True if the path lies outside a face, or only touches its border from there.
  bool staysOutside(const std::vector<Station>& stations) const;
  // Moves stations to the points at which a parameter reverses close to a seam, so that no crossing of the seam is missed.
  void addTurns(std::vector<Station>& stations) const;
  void addEnds(std::vector<Station>& stations, bool isClosed) const;
  bool isEnd(const Station&) const;
  bool crossesSeam(const std::vector<Station>& stations, size_t at) const;
  static void thinOut(std::vector<Station>& piece);
  void intoRange(std::vector<Station>& piece) const;

  BoundedSurface m_grounds[2];
  const CurveTracer& m_tracer;
  const std::vector<gp_Pnt>& m_ends;
};

// Returns the station at a pole or apex. Any angle is valid there, so it is extrapolated from two points close by, and the pcurve
// stays smooth.
Station PathDivider::stationAtPole(const gp_XYZ& pole, const Station& neighbour) const
{
  const gp_XYZ way = (neighbour.point.XYZ() - pole).Normalized();
  const double distance = kStepAside * neighbour.point.Distance(pole);
  const std::optional<gp_XYZ> near = m_tracer.placeBeside(pole + way * distance, way),
                              farther = m_tracer.placeBeside(pole + way * (2 * distance), way);
  if (!near || !farther)
    return {pole, neighbour.one, neighbour.other};
  const Station two = stationAt(*farther, neighbour), one = stationAt(*near, two);
  Station station = stationAt(pole, one);
  for (int side = 0; side < kSides; ++side)
    if (range(side).period > 0)
      value(station, side) = 2 * value(one, side) - value(two, side);
  return station;
}

std::vector<Station> PathDivider::stationsOf(const Path& path) const
{
  const std::vector<gp_XYZ>& places = path.places;
  const Station middle{gp_Pnt(), m_grounds[0].middle(), m_grounds[1].middle()};
  // Start at a point within both faces and continue towards both ends.
  size_t inside = 0;
  for (size_t i = 0; i < places.size(); ++i)
    if (!isPole(places[i]) && m_grounds[0].contains(places[i]) && m_grounds[1].contains(places[i]))
      inside = i;
  std::vector<Station> stations(places.size());
  stations[inside] = stationAt(places[inside], middle);
  for (size_t i = inside + 1; i < places.size(); ++i)
    stations[i] = isPole(places[i]) ? stationAtPole(places[i], stations[i - 1]) : stationAt(places[i], stations[i - 1]);
  for (size_t i = inside; i-- > 0;)
    stations[i] = isPole(places[i]) ? stationAtPole(places[i], stations[i + 1]) : stationAt(places[i], stations[i + 1]);
  return stations;
}

std::optional<Station> PathDivider::between(const Station& from, const Station& to, double share) const
{
  const gp_XYZ chord = to.point.XYZ() - from.point.XYZ();
  const auto placeAt = [&](double at) {
    return m_tracer.placeBeside(from.point.XYZ() + chord * at, chord / std::max(chord.Modulus(), gp::Resolution()));
  };
  std::optional<gp_XYZ> place = placeAt(share);
  // Where two surfaces continue each other smoothly, they touch at the points of the curve, and none can be computed there.
  // Interpolate from points on both sides.
  if (!place)
  {
    constexpr double kAside = 0.05;   // the error is of the fourth order in this
    const std::optional<gp_XYZ> before = placeAt(share - kAside), after = placeAt(share + kAside),
                                farBefore = placeAt(share - 2 * kAside), farAfter = placeAt(share + 2 * kAside);
    if (!before || !after || !farBefore || !farAfter)
      return {};
    place = ((*before + *after) * 4 - (*farBefore + *farAfter)) / 6;
  }
  return stationAt(*place, share < 0.5 ? from : to);
}

std::optional<Station> PathDivider::crossing(const Station& from, const Station& to, int side, double wanted) const
{
  double low = 0, high = 1;
  const bool rises = value(to, side) > wanted;
  std::optional<Station> found;
  for (int step = 0; step < 45; ++step)
  {
    const double share = (low + high) / 2;
    found = between(from, to, share);
    if (!found)
      return {};
    ((value(*found, side) > wanted) == rises ? high : low) = share;
  }
  value(*found, side) = wanted;
  return found;
}

double PathDivider::beyond(const Station& station, int side, const Station& inner) const
{
  const Range& all = range(side);
  if (all.isWholePeriod())
    return 0;
  const double at = value(station, side),
               shift = all.period > 0 ? all.period * std::round((value(inner, side) - all.middle()) / all.period) : 0;
  return at - std::clamp(at, all.first + shift, all.last + shift);
}

void PathDivider::endAtBorder(const Station& inside, Station& end) const
{
  for (int side = 0; side < kSides; ++side)
    if (const double excess = beyond(end, side, inside); excess != 0)
      if (const std::optional<Station> met = crossing(inside, end, side, value(end, side) - excess))
        end = *met;
}

void PathDivider::dropOutermost(std::vector<Station>& stations) const
{
  const auto areBothBeyond = [&](const Station& end, const Station& inner) {
    for (int side = 0; side < kSides; ++side)
      if (const double excess = beyond(end, side, inner), next = beyond(inner, side, inner);
          std::min(std::abs(excess), std::abs(next)) > kRounding && (excess > 0) == (next > 0))
        return true;
    return false;
  };
  while (stations.size() > 2 && areBothBeyond(stations[0], stations[1]))
    stations.erase(stations.begin());
  while (stations.size() > 2 && areBothBeyond(stations.back(), stations[stations.size() - 2]))
    stations.pop_back();
}

bool PathDivider::staysOutside(const std::vector<Station>& stations) const
{
  for (int side = 0; side < kSides; ++side)
  {
    const Range& all = range(side);
    if (all.isWholePeriod())
      continue;
    double low = HUGE_VAL, high = -HUGE_VAL;
    for (const Station& station : stations)
    {
      low = std::min(low, value(station, side));
      high = std::max(high, value(station, side));
    }
    // True if the path lies outside the range, between its end and its start one period later. A path that runs along one of these
    // two is not outside.
    const auto isBetween = [&](double from, double to) {
      return low > from - kRounding && high < to + kRounding && high > from + kRounding && low < to - kRounding;
    };
    const double turns = all.period > 0 ? all.period * std::floor((low + kRounding - all.last) / all.period) : 0;
    if (isBetween(all.last + turns, all.period > 0 ? all.first + all.period + turns : HUGE_VAL) ||
        (all.period <= 0 && isBetween(-HUGE_VAL, all.first)))
      return true;
  }
  return false;
}

void PathDivider::addTurns(std::vector<Station>& stations) const
{
  constexpr double kBesideSeam = 0.1, kGolden = 0.381966;
  for (int side = 0; side < kSides; ++side)
    for (size_t i = 1; i + 1 < stations.size(); ++i)
    {
      const double here = value(stations[i], side), before = value(stations[i - 1], side),
                   after = value(stations[i + 1], side);
      const bool isTop = here > before && here > after;
      const Range& all = range(side);
      if ((!isTop && !(here < before && here < after)) || !all.isWholePeriod() ||
          std::abs(std::remainder(here - all.first, all.period)) > kBesideSeam * all.period)
        continue;
      const Station from = stations[i - 1], to = stations[i + 1];
      double low = 0, high = 1;
      std::optional<Station> turn;
      for (int step = 0; step < 50; ++step)
      {
        const std::optional<Station> one = between(from, to, low + kGolden * (high - low)),
                                     other = between(from, to, high - kGolden * (high - low));
        if (!one || !other)
          break;
        const bool isFirst = (value(*one, side) > value(*other, side)) == isTop;
        (isFirst ? high : low) = isFirst ? high - kGolden * (high - low) : low + kGolden * (high - low);
        turn = isFirst ? one : other;
      }
      if (turn && turn->point.Distance(from.point) > kSamePlace && turn->point.Distance(to.point) > kSamePlace)
        stations[i] = *turn;
    }
}

// Adds stations at those common vertices of the faces through which the path runs.
void PathDivider::addEnds(std::vector<Station>& stations, bool isClosed) const
{
  for (const gp_Pnt& end : m_ends)
    for (size_t i = 1; i < stations.size(); ++i)
    {
      const gp_Vec chord(stations[i - 1].point, stations[i].point), to(stations[i - 1].point, end);
      const double length = chord.Magnitude(), along = length > 0 ? to.Dot(chord) / length : -1;
      if (along < 0 || along > length || to.Magnitude() > 2 * length)
        continue;
      const std::optional<Station> there = between(stations[i - 1], stations[i], along / length);
      if (!there || there->point.Distance(end) > Precision::Confusion())
        continue;
      const Station station = stationAt(end.XYZ(), *there);
      const size_t nearest = stations[i - 1].point.Distance(end) < kSamePlace ? i - 1 : i, last = stations.size() - 1;
      if (stations[nearest].point.Distance(end) < kSamePlace)
      {
        stations[nearest] = station;
        if (isClosed && nearest % last == 0)   // its first and last station are the same point
          stations[last - nearest] = stationAt(end.XYZ(), stations[last - nearest]);
      }
      else
        stations.insert(stations.begin() + long(i), station);
      break;
    }
}

bool PathDivider::isEnd(const Station& station) const
{
  return std::any_of(m_ends.begin(), m_ends.end(),
                     [&](const gp_Pnt& end) { return end.Distance(station.point) <= kArrived; });
}

bool PathDivider::crossesSeam(const std::vector<Station>& stations, size_t at) const
{
  for (int side = 0; side < kSides; ++side)
    if (const Range& all = range(side); all.isWholePeriod())
    {
      const double here = value(stations[at], side), seam = here - std::remainder(here - all.first, all.period);
      const auto isBeside = [&](size_t i) { return std::abs(value(stations[i], side) - seam) > kRounding; };
      // If the path nearly touches the seam, several stations lie on it: skip them.
      size_t next = at + 1;
      while (next + 1 < stations.size() && !isBeside(next))
        ++next;
      if (!isBeside(at) && isBeside(at - 1) &&
          (value(stations[at - 1], side) < seam) == (seam < value(stations[next], side)))
        return true;
    }
  return false;
}

// Shifts the parameters of a piece by whole periods into the ranges of the faces. The middle of the piece decides, because its ends
// may lie on a seam.
void PathDivider::intoRange(std::vector<Station>& piece) const
{
  const Station middle = piece[piece.size() / 2], before = piece[piece.size() / 2 - 1];
  for (int side = 0; side < kSides; ++side)
  {
    const Range& all = range(side);
    if (all.period <= 0)
      continue;
    const double inside = (value(middle, side) + value(before, side)) / 2;
    const double shift = all.period * std::round((all.middle() - inside) / all.period);
    for (Station& station : piece)
      value(station, side) += shift;
  }
}

// Removes stations that are too close to the one before for fitting a curve. The last one stays.
void PathDivider::thinOut(std::vector<Station>& piece)
{
  std::vector<Station> kept = {piece.front()};
  for (size_t i = 1; i < piece.size(); ++i)
  {
    const bool isNear = piece[i].point.Distance(kept.back().point) < 2 * kSamePlace;
    if (isNear && i + 1 == piece.size() && kept.size() > 1)
      kept.back() = piece[i];
    else if (!isNear)
      kept.push_back(piece[i]);
  }
  piece = std::move(kept);
}

std::vector<std::vector<Station>> PathDivider::piecesOf(const Path& path) const
{
  std::vector<Station> stations = stationsOf(path);
  if (staysOutside(stations))
    return {};
  if (!path.isClosed)
  {
    dropOutermost(stations);
    endAtBorder(stations[1], stations.front());
    endAtBorder(stations[stations.size() - 2], stations.back());
  }
  addTurns(stations);
  addEnds(stations, path.isClosed);
  std::vector<std::vector<Station>> pieces = {{stations.front()}};
  for (size_t i = 1; i < stations.size(); ++i)
  {
    // Several seams may lie between two stations.
    for (int left = kSides; left > 0; --left)
    {
      const Station& from = pieces.back().back();
      std::optional<Station> first;
      for (int side = 0; side < kSides; ++side)
      {
        const Range& all = range(side);
        if (!all.isWholePeriod())
          continue;
        const double low = std::min(value(from, side), value(stations[i], side)) + kRounding,
                     high = std::max(value(from, side), value(stations[i], side)) - kRounding,
                     seam = all.first + std::ceil((low - all.first) / all.period) * all.period;
        if (seam >= high)
          continue;
        if (const std::optional<Station> met = crossing(from, stations[i], side, seam);
            met && (!first || met->point.Distance(from.point) < first->point.Distance(from.point)))
          first = met;
      }
      if (!first)
        break;
      pieces.back().push_back(*first);
      pieces.push_back({*first});
    }
    pieces.back().push_back(stations[i]);
    if (i + 1 < stations.size() && (isEnd(stations[i]) || crossesSeam(stations, i)))
      pieces.push_back({stations[i]});
  }
  // The start of a closed path is arbitrary, so join the pieces before and behind it. But if the path crosses a seam there close to
  // the pole of a sphere, it has to stay divided: a tiny distance is a large angle there.
  //
  // kBesidePole is the smallest share of the surface's size that a path covers per radian, unless it runs close to a pole.
  constexpr double kBesidePole = 0.01;
  const Station before = stationAt(stations[stations.size() - 2].point.XYZ(), stations.front());
  bool isBesidePole = false;
  for (int side = 0; side < kSides; ++side)
    if (const double turn = std::abs(value(stations[1], side) - value(before, side)); range(side).isWholePeriod())
      isBesidePole |= before.point.Distance(stations[1].point) < kBesidePole * turn * m_grounds[side / 2].size();
  if (path.isClosed && pieces.size() > 1 && !(isBesidePole && crossesSeam({before, stations[0], stations[1]}, 1)))
  {
    std::vector<Station>& last = pieces.back();
    for (size_t i = 1; i < pieces.front().size(); ++i)
      last.push_back(stationAt(pieces.front()[i].point.XYZ(), last.back()));
    pieces.erase(pieces.begin());
  }
  std::for_each(pieces.begin(), pieces.end(), thinOut);
  pieces.erase(std::remove_if(pieces.begin(), pieces.end(), [](const auto& piece) { return piece.size() < 2; }),
               pieces.end());
  for (std::vector<Station>& piece : pieces)
    intoRange(piece);
  return pieces;
}

// Calls `use` with the surface as its own type and returns the result; true for other types.
template<class Use>
bool ofKind(const BRepAdaptor_Surface& surface, const Use& use)
{
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return use(surface.Plane());
  case GeomAbs_Cylinder: return use(surface.Cylinder());
  case GeomAbs_Cone: return use(surface.Cone());
  case GeomAbs_Sphere: return use(surface.Sphere());
  case GeomAbs_Torus: return use(surface.Torus());
  default: return true;
  }
}

}   // namespace

bool meetInConics(const BRepAdaptor_Surface& one, const BRepAdaptor_Surface& other)
{
  if (one.GetType() > other.GetType())
    return meetInConics(other, one);
  return ofKind(one, [&](const auto& first) {
    return ofKind(other, [&](const auto& second) {
      const auto isByFormula = [](const IntAna_QuadQuadGeo& found) {
        return found.IsDone() && found.TypeInter() != IntAna_NoGeometricSolution;
      };
      if constexpr (std::is_constructible_v<IntAna_QuadQuadGeo, decltype(first), decltype(second), double>)
        return isByFormula({first, second, Precision::Confusion()});
      else if constexpr (std::is_constructible_v<IntAna_QuadQuadGeo, decltype(second), decltype(first), double>)
        return isByFormula({second, first, Precision::Confusion()});
      else
        return true;
    });
  });
}

std::optional<std::vector<IntTools_Curve>> intersectionCurves(const BRepAdaptor_Surface& one,
                                                              const BRepAdaptor_Surface& other,
                                                              const std::vector<gp_Pnt>& ends)
{
  const std::optional<ImplicitSurface> form = ImplicitSurface::of(one), otherForm = ImplicitSurface::of(other);
  if (!form || !otherForm)
    return {};
  const BoundedSurface ground(*form, one), wall(*otherForm, other);
  CurveTracer tracer(ground, wall);
  if (!tracer.find())
    return {};
  const SurfaceCrossing crossing(one, other);
  const PathDivider divider(ground, wall, tracer, ends);
  std::vector<IntTools_Curve> curves;
  for (const Path& path : tracer.paths())
    for (const std::vector<Station>& piece : divider.piecesOf(path))
      if (const std::optional<IntTools_Curve> curve = crossing.curveThrough(piece))
        curves.push_back(*curve);
      else
        return {};
  return curves;
}

}   // namespace kel
