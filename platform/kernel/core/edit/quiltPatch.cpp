/*
 * Answers questions about one face of a smooth skin: which of its points is nearest to another,
 * how its area is spread, and in which direction its points move. The constructor samples a spline
 * face on a grid, and the search for the nearest point starts from these samples. Directions are
 * given from outside at the crossings of the span borders and blended in between, so setWays has
 * to run before wayAt and hasWays. Flat faces have neither samples nor a quick evaluation and are
 * handled on their plane.
 */
#include "quiltPatch.h"

#include "../shape/shapes.h"
#include "../spans.h"
#include "../surf/splineSurfaces.h"

#include <ElSLib.hxx>
#include <GeomAdaptor_Surface.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

// The bounds begin as the two ends of each direction, and setWays later replaces them by the
// borders of the spans.
QuiltPatch::QuiltPatch(const TopoDS_Face& face)
  : m_range(face), m_spline(splineUnder(face)), m_lows{m_range.uFirst(), m_range.vFirst()},
    m_highs{m_range.uLast(), m_range.vLast()}, m_bounds{{low(0), high(0)}, {low(1), high(1)}}
{
  constexpr int kSteps = 16;
  boxOf(face).Get(m_least[0], m_least[1], m_least[2], m_most[0], m_most[1], m_most[2]);
  // For a flat face all that follows stays empty, so neither nearest nor setWays may be called for
  // it.
  if (isFlat())
    return;
  for (const int k : {0, 1})
    m_spans[k] = spansOf(GeomAdaptor_Surface(m_spline), k == 0, low(k), high(k));
  // Built from the spans, so these have to be filled before it, and the samples after it.
  m_quick.emplace(m_spline, m_spans);
  m_columns = m_range.samples(true, kSteps);
  m_rows = m_range.samples(false, kSteps);
  // All rows of one column come first, so a sample has the index column * rows + row. The search
  // for neighbours in nearest relies on that.
  for (const double u : m_columns)
    for (const double v : m_rows)
      m_places.push_back(m_quick->at(u, v).point);
}

gp_XY QuiltPatch::sharesOf(const gp_Pnt2d& place) const
{
  return {(place.X() - low(0)) / (high(0) - low(0)), (place.Y() - low(1)) / (high(1) - low(1))};
}

gp_Vec QuiltPatch::normal(const gp_Pnt2d& place) const
{
  const std::optional<gp_Dir> normal = m_range.normal(place.X(), place.Y());
  return normal ? gp_Vec(*normal) : gp_Vec();
}

// --- the nearest place

double QuiltPatch::distanceToBox(const gp_XYZ& point) const
{
  // Along each axis it is how far the point lies outside, or 0 between the two sides. For a box
  // from 0 to 2 on all axes, the point (3, 1, -4) gives 1, 0 and 4, so about 4.12. A point within
  // the box gets 0.
  gp_XYZ beside;
  for (const int k : {0, 1, 2})
    beside.SetCoord(k + 1, std::max({m_least[k] - point.Coord(k + 1), point.Coord(k + 1) - m_most[k], 0.}));
  return beside.Modulus();
}

gp_Pnt2d QuiltPatch::placeOnPlane(const gp_Pnt& point) const
{
  double u = 0, v = 0;
  ElSLib::Parameters(m_range.surface().Plane(), point, u, v);
  return {u, v};
}

gp_Pnt2d QuiltPatch::placeOf(const gp_Pnt& point) const
{
  return isFlat() ? placeOnPlane(point) : nearest(point).place;
}

std::optional<gp_Pnt> QuiltPatch::foot(const gp_Pnt& of, double nearerThan) const
{
  // A lower bound for the distance to the face, which spares the costly search.
  if (distanceToBox(of.XYZ()) >= nearerThan)
    return {};
  const gp_Pnt2d onPlane = isFlat() ? placeOnPlane(of) : gp_Pnt2d();
  const gp_Pnt foot = isFlat() ? m_range.surface().Value(onPlane.X(), onPlane.Y()) : nearest(of).point;
  // A plane goes on beyond the face, so a foot on it counts only within the borders. On a spline
  // the search does not leave the range.
  return foot.Distance(of) < nearerThan && (!isFlat() || m_range.contains(onPlane)) ? std::optional(foot)
                                                                                    : std::nullopt;
}

// A patch may bend around a point and be near in several places. The search begins at each sample that is nearer than those
// beside it, and nearly the nearest of all.
QuiltPatch::Foot QuiltPatch::nearest(const gp_Pnt& to) const
{
  // On the distance itself this allows about 5 percent more than the least.
  constexpr double kNearly = 1.1;   // of the square
  const auto gapAt = [&](size_t place) { return (m_places[place] - to.XYZ()).SquareModulus(); };
  double least = INFINITY;
  for (size_t i = 0; i < m_places.size(); i++)
    least = std::min(least, gapAt(i));
  const size_t rows = m_rows.size();
  Foot best;
  double distance = INFINITY;
  for (size_t i = 0; i < m_places.size(); i++)
  {
    const double gap = gapAt(i);
    // With 5 rows, sample 7 is in column 1 and row 2; its neighbours are 6 and 8 in the column, 2
    // and 12 in the row. The comparisons with them are strict, so equal neighbours all stay, and
    // the nearest sample of all is a start in any case.
    if (gap > kNearly * least || (i % rows > 0 && gapAt(i - 1) < gap) || (i % rows + 1 < rows && gapAt(i + 1) < gap) ||
        (i >= rows && gapAt(i - rows) < gap) || (i + rows < m_places.size() && gapAt(i + rows) < gap))
      continue;
    const Foot foot = nearestBeside(to, m_columns[i / rows], m_rows[i % rows]);
    if (const double now = foot.point.Distance(to); now < distance)
    {
      distance = now;
      best = foot;
    }
  }
  return best;
}

// Newton's method for the place where the gap stands upright on the surface. It finds the one that
// belongs to its start, therefore nearest compares the results of several starts.
QuiltPatch::Foot QuiltPatch::nearestBeside(const gp_Pnt& to, double u, double v) const
{
  constexpr int kSteps = 20;
  constexpr double kFootFound = 1e-7;   // the distance is then exact to the square of that
  double place[2] = {u, v}, last[2] = {u, v};
  double moved = 1, least = INFINITY;
  for (int i = 0; i < kSteps && moved > kFootFound; i++)
  {
    const auto [foot, along, bend, twist] = m_quick->at(place[0], place[1]);
    const gp_XYZ gap = to.XYZ() - foot;
    // A step that led farther away is halved towards the last accepted place, without new
    // derivatives, and tried again.
    if (gap.Modulus() > least)   // the step was too long
    {
      for (const int k : {0, 1})
        place[k] = (place[k] + last[k]) / 2;
      moved /= 2;
      continue;
    }
    least = gap.Modulus();
    const double pull[2] = {gap.Dot(along[0]), gap.Dot(along[1])};
    // How fast the pull changes. Where the surface bends around the point, that of a flat one leads nearer.
    double size[2], shared = 0;
    // Tried with the curvature first. Unless both sizes and the determinant are positive, the step
    // could head for a farthest point, and the round without curvature takes its place.
    for (const double bends : {1, 0})
    {
      for (const int k : {0, 1})
        size[k] = along[k].SquareModulus() - bends * gap.Dot(bend[k]);
      shared = along[0].Dot(along[1]) - bends * gap.Dot(twist);
      if (size[0] > 0 && size[0] * size[1] > shared * shared)
        break;
    }
    bool stays[2];   // at the border that it would cross
    for (const int k : {0, 1})
      stays[k] = pull[k] < 0 ? place[k] <= low(k) : place[k] >= high(k);
    // One direction is held at its border, so the other is solved alone, as pull / size.
    if (stays[0] || stays[1])
      shared = 0;
    const double whole = size[0] * size[1] - shared * shared;
    moved = 0;
    for (const int k : {0, 1})
    {
      last[k] = place[k];
      if (!stays[k])
        place[k] = std::clamp(place[k] + (pull[k] * size[1 - k] - pull[1 - k] * shared) / whole, low(k), high(k));
      moved = std::max(moved, std::abs(place[k] - last[k]) / (high(k) - low(k)));
    }
  }
  // Evaluated once more, as the place may have changed after the last evaluation in the loop.
  return {m_quick->at(place[0], place[1]).point, {place[0], place[1]}};
}

// --- ways

void QuiltPatch::addPieces(std::vector<SmoothWays::Piece>& to, double size) const
{
  constexpr int kFewest = 2, kMost = 8;
  const double extent = std::hypot(m_most[0] - m_least[0], m_most[1] - m_least[1], m_most[2] - m_least[2]);
  // An extent of 10 with a size of 3 gives 4 steps, so up to 16 pieces. The limits apply before
  // the conversion, so that a very small size cannot overflow the integer.
  const int steps = int(std::clamp(std::ceil(extent / size), double(kFewest), double(kMost)));
  const double sides[2] = {(high(0) - low(0)) / steps, (high(1) - low(1)) / steps};
  for (int i = 0; i < steps; i++)
    for (int k = 0; k < steps; k++)
      if (const gp_Pnt2d place(low(0) + (i + 0.5) * sides[0], low(1) + (k + 0.5) * sides[1]);
          !isFlat() || m_range.contains(place))
      {
        gp_Pnt point;
        gp_Vec du, dv;
        m_range.surface().D1(place.X(), place.Y(), point, du, dv);
        // The area of a cell is estimated from its centre: the length of the cross product there
        // times the cell's sides in u and v. On a flat face a cell counts whole or not at all,
        // depending on whether its centre lies within the borders.
        to.push_back({point.XYZ(), normal(place).XYZ(), du.Crossed(dv).Magnitude() * sides[0] * sides[1]});
      }
}

// Asks for one direction at each crossing of span borders, u outside and v inside, which is the
// order that wayAt expects. Earlier directions are dropped.
void QuiltPatch::setWays(const std::function<gp_Vec(const gp_Pnt&)>& wayFrom)
{
  m_ways.clear();
  for (const int k : {0, 1})
    m_bounds[k] = m_spans[k];
  for (const double u : m_bounds[0])
    for (const double v : m_bounds[1])
      m_ways.push_back(wayFrom(m_quick->at(u, v).point));
}

gp_Vec QuiltPatch::wayAt(const gp_Pnt2d& place) const
{
  size_t cell[2];
  double share[2];
  for (const int k : {0, 1})
  {
    const std::vector<double>& bounds = m_bounds[k];
    const double at = place.Coord(k + 1);
    // The first and last bound are left out of the search, so the cell always has a bound after
    // it. With bounds 0, 1, 2 the place 2 falls in cell 1 with share 1, and the place 1 in cell 1
    // with share 0.
    cell[k] = size_t(std::upper_bound(bounds.begin() + 1, bounds.end() - 1, at) - bounds.begin()) - 1;
    share[k] = (at - bounds[cell[k]]) / (bounds[cell[k] + 1] - bounds[cell[k]]);
  }
  // Two neighbours in memory differ in v; the same pair one row of v bounds later belongs to the
  // next bound of u.
  const gp_Vec* const start = &m_ways[cell[0] * m_bounds[1].size() + cell[1]];
  const gp_Vec* const end = start + m_bounds[1].size();
  return (start[0] * (1 - share[1]) + start[1] * share[1]) * (1 - share[0]) +
         (end[0] * (1 - share[1]) + end[1] * share[1]) * share[0];
}

bool QuiltPatch::hasWays() const
{
  constexpr double kAlike = 0.5;   // the cosine of the angle to the normal
  // The negated comparison also refuses a way or a normal of length zero. A flat patch has no
  // samples and passes.
  for (const double u : m_columns)
    for (const double v : m_rows)
      if (const gp_Vec way = wayAt({u, v}); !(way.Dot(normal({u, v})) > kAlike * way.Magnitude()))
        return false;
  return true;
}

}   // namespace kel
