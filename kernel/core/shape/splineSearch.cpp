/*
 * Finds the foot of a point on a spline surface in two stages: lower bounds for the distance rule
 * out cells, then Newton's method runs from the cells that remain. The constructor samples the
 * surface once. footOf() then compares the point with the disc around all samples, next with the
 * disc of each cell, and only then lets footNear() evaluate the surface again. A foot that has
 * been found tightens the bound for the cells after it. Searches change no member.
 */
#include "splineSearch.h"

#include "spans.h"

#include <GeomAdaptor_Surface.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

// The members are built in the order of their declaration: the spans first, because m_spline is
// made from them, and m_spline before m_whole, which evaluates it.
SplineSearch::SplineSearch(const Handle(Geom_BSplineSurface) & surface, const std::array<double, 2>& low,
                           const std::array<double, 2>& high, int fewestCells)
  : m_spans{spansOf(GeomAdaptor_Surface(surface), true, low[0], high[0]),
            spansOf(GeomAdaptor_Surface(surface), false, low[1], high[1])},
    m_spline(surface, m_spans), m_whole(m_spline.derivativesAt((low[0] + high[0]) / 2, (low[1] + high[1]) / 2))
{
  std::vector<double> cuts[2];
  // With two spans and six cells wanted, each span gets the divisor 6 / 2 = 3. It stays at 1 if
  // there are more spans than cells wanted.
  for (const int k : {0, 1})
    cuts[k] = eachDivided(m_spans[k], std::max(1, fewestCells / int(m_spans[k].size() - 1)));
  for (size_t i = 1; i < cuts[0].size(); ++i)
    for (size_t k = 1; k < cuts[1].size(); ++k)
      m_cells.push_back(cellOf({cuts[0][i - 1], cuts[1][k - 1]}, {cuts[0][i], cuts[1][k]}));
  // The disc of the whole surface grows by the same samples, so that footOf() can reject a far
  // point with a single test.
  for (const Cell& cell : m_cells)
    for (const Sample& sample : cell.samples)
      m_whole.include(sample);
}

SplineSearch::Cell SplineSearch::cellOf(const std::array<double, 2>& low, const std::array<double, 2>& high) const
{
  const double u = (low[0] + high[0]) / 2, v = (low[1] + high[1]) / 2;
  Cell cell{{}, Disc(m_spline.derivativesAt(u, v))};
  size_t next = 0;
  // u is the outer loop, so the first sample is the corner with the lowest parameters and the last
  // one is the corner with the highest. contains() relies on this.
  for (const double x : {low[0], u, high[0]})
    for (const double y : {low[1], v, high[1]})
    {
      cell.samples[next] = {m_spline.derivativesAt(x, y).point, {x, y}};
      cell.disc.include(cell.samples[next++]);
    }
  return cell;
}

SplineSearch::Disc::Disc(const QuickSpline::Derivatives& there) : middle(there.point)
{
  // Where the derivatives are parallel or zero, the normal stays zero. Then include() puts the
  // full distance into the radius, and leastDistance() treats the disc as a ball.
  const gp_XYZ across = there.first[0].Crossed(there.first[1]);
  if (const double size = across.Modulus(); size > gp::Resolution())
    normal = across / size;
}

void SplineSearch::Disc::include(const Sample& sample)
{
  constexpr double kSlack = 1.1;   // the surface may reach a little farther between the samples
  const gp_XYZ fromMiddle = sample.point - middle;
  const double up = fromMiddle.Dot(normal);
  height = std::max(height, kSlack * std::abs(up));
  radius = std::max(radius, kSlack * (fromMiddle - normal * up).Modulus());
}

double SplineSearch::Disc::leastDistance(const gp_XYZ& from) const
{
  // With height 1 and radius 2, a point 4 up and 6 aside is 3 above and 4 beside the cylinder, so
  // its distance is 5. Inside the cylinder it is 0. The max() under the root keeps rounding from
  // making it negative.
  const gp_XYZ fromMiddle = from - middle;
  const double up = fromMiddle.Dot(normal), aside = std::sqrt(std::max(fromMiddle.SquareModulus() - up * up, 0.)),
               above = std::max(std::abs(up) - height, 0.), beside = std::max(aside - radius, 0.);
  return std::sqrt(above * above + beside * beside);
}

bool SplineSearch::Cell::contains(const gp_Pnt2d& place) const
{
  // Both limits count, so a place on a common border belongs to the cells on both sides.
  const auto isWithin = [&](size_t k) {
    return place.Coord(int(k) + 1) >= samples.front().place[k] && place.Coord(int(k) + 1) <= samples.back().place[k];
  };
  return isWithin(0) && isWithin(1);
}

std::optional<SplineSearch::Foot> SplineSearch::footOf(const gp_Pnt& point, double nearerThan) const
{
  if (m_whole.leastDistance(point.XYZ()) >= nearerThan)
    return {};
  std::vector<std::pair<double, const Cell*>> near;
  for (const Cell& cell : m_cells)
    if (const double least = cell.disc.leastDistance(point.XYZ()); least < nearerThan)
      near.emplace_back(least, &cell);
  if (near.empty())
    return {};
  // Only the most promising cell moves to the front; the others stay unsorted. A good first foot
  // lets the loop skip the cells whose bound is not below it.
  std::iter_swap(near.begin(), std::min_element(near.begin(), near.end()));
  // A new Foot has the place (0, 0), which can lie in a cell. So the loop trusts contains() only
  // once a distance has been found.
  Foot best;
  // A search that starts in the cell of the best place so far would only find that place again.
  for (const auto& [least, cell] : near)
    if (least < best.distance && !(best.distance < INFINITY && cell->contains(best.place)))
      if (const Foot foot = footNear(point.XYZ(), *cell); foot.distance < best.distance)
        best = foot;
  return best.distance < nearerThan ? std::optional(best) : std::nullopt;
}

SplineSearch::Foot SplineSearch::footNear(const gp_XYZ& to, const Cell& start) const
{
  constexpr int kSteps = 20;
  constexpr double kFootFound = 1e-7;   // the distance is then exact to the square of that
  const double lows[2] = {m_spans[0].front(), m_spans[1].front()}, highs[2] = {m_spans[0].back(), m_spans[1].back()};
  const auto gapTo = [&](const Sample& sample) { return (sample.point - to).SquareModulus(); };
  // Newton's method needs a start near the foot, so it begins at the nearest of the nine samples.
  // It may leave the cell later, as only the range of the whole search limits it.
  std::array<double, 2> place =
    std::min_element(start.samples.begin(), start.samples.end(), [&](const Sample& one, const Sample& other) {
      return gapTo(one) < gapTo(other);
    })->place;
  std::array<double, 2> last = place;
  double moved = 1, least = INFINITY;
  for (int i = 0; i < kSteps && moved > kFootFound; ++i)
  {
    const auto [foot, first, second, mixed] = m_spline.derivativesAt(place[0], place[1]);
    const gp_XYZ gap = to - foot;
    if (gap.Modulus() > least)   // the step was too long
    {
      // Halfway back to the last place that was accepted, and again if that is still too far. Each
      // halving uses up one of the steps.
      for (const size_t k : {0, 1})
        place[k] = (place[k] + last[k]) / 2;
      moved /= 2;
      continue;
    }
    least = gap.Modulus();
    const double pull[2] = {gap.Dot(first[0]), gap.Dot(first[1])};
    // Second derivatives of the squared distance, for Newton's method. If the surface curves around the point, these
    // may not lead to a minimum: then use those of a flat surface.
    double size[2], shared = 0;
    for (const double bends : {1, 0})
    {
      for (const int k : {0, 1})
        size[k] = first[k].SquareModulus() - bends * gap.Dot(second[k]);
      shared = first[0].Dot(first[1]) - bends * gap.Dot(mixed);
      if (size[0] > 0 && size[0] * size[1] > shared * shared)
        break;
    }
    bool stays[2];   // true if the place is at an end of its parameter range and would leave it
    for (const int k : {0, 1})
      stays[k] = pull[k] < 0 ? place[k] <= lows[k] : place[k] >= highs[k];
    // At a border the other parameter moves alone, so the mixed term must not influence its step.
    if (stays[0] || stays[1])
      shared = 0;
    // The step solves two linear equations by Cramer's rule. With sizes 4 and 1, nothing shared
    // and a pull of 2 in u, u moves by 2 * 1 / 4 = 0.5.
    const double whole = size[0] * size[1] - shared * shared;
    moved = 0;
    for (const int k : {0, 1})
    {
      last[k] = place[k];
      if (!stays[k])
        place[k] = std::clamp(place[k] + (pull[k] * size[1 - k] - pull[1 - k] * shared) / whole, lows[k], highs[k]);
      // Measured as a part of the range, so that the limit does not depend on the scale of the
      // parameters.
      moved = std::max(moved, std::abs(place[k] - last[k]) / (highs[k] - lows[k]));
    }
  }
  // The place may have moved since its last evaluation.
  const gp_Pnt found = m_spline.derivativesAt(place[0], place[1]).point;
  return {found, {place[0], place[1]}, found.Distance(to)};
}

}   // namespace kel
