#include "regionMesh.h"

#include "../tolerances.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <tuple>
#include <utility>

namespace kel {

namespace {

constexpr int kBorder = -1;

gp_XY lowOf(const gp_XY& a, const gp_XY& b)
{
  return {std::min(a.X(), b.X()), std::min(a.Y(), b.Y())};
}

gp_XY highOf(const gp_XY& a, const gp_XY& b)
{
  return {std::max(a.X(), b.X()), std::max(a.Y(), b.Y())};
}

bool isSame(const gp_XY& a, const gp_XY& b)
{
  return a.X() == b.X() && a.Y() == b.Y();
}

// Moves nodes that nearly coincide to exactly the same place. True if there are any.
bool snap(std::vector<gp_XY>& nodes)
{
  bool isTouched = false;
  gp_XY low = nodes.front(), high = low;
  std::vector<int> order;
  for (const gp_XY& node : nodes)
  {
    order.push_back(int(order.size()));
    low = lowOf(low, node);
    high = highOf(high, node);
  }
  const double near = kSameShare * std::max(high.X() - low.X(), high.Y() - low.Y());
  std::sort(order.begin(), order.end(), [&](int a, int b) { return nodes[a].X() < nodes[b].X(); });
  for (size_t i = 0; i < order.size(); ++i)
  {
    const gp_XY& one = nodes[order[i]];
    for (size_t k = i + 1; k < order.size(); ++k)
    {
      gp_XY& other = nodes[order[k]];
      if (other.X() > one.X() + near)
        break;
      if (std::abs(other.Y() - one.Y()) <= near)
      {
        other = one;
        isTouched = true;
      }
    }
  }
  return isTouched;
}

}   // namespace

// Triangulates polygons by ear clipping. First joins them to a single polygon: bridges lead to the holes, and the polygon runs
// along each bridge in both directions.
class RegionMesh::Cutter
{
public:
  explicit Cutter(RegionMesh& mesh) : m_mesh(mesh) {}

  void run(std::vector<std::vector<int>> polygons, bool isTouched)
  {
    const auto area = [&](const std::vector<int>& polygon) {
      double sum = 0;
      for (size_t i = 1; i < polygon.size(); ++i)
        sum += m_mesh.doubledArea(polygon[0], polygon[i - 1], polygon[i]);
      return sum;
    };
    std::vector<std::pair<double, size_t>> areas;
    for (size_t i = 0; i < polygons.size(); ++i)
      areas.emplace_back(area(polygons[i]), i);
    const size_t outline = std::max_element(areas.begin(), areas.end())->second;
    m_count = add(polygons[outline]);
    m_start = 0;

    std::vector<int> holes;   // leftmost corner of each hole
    for (size_t i = 0; i < polygons.size(); ++i)
      if (i != outline)
      {
        const int first = int(m_corners.size()), count = add(polygons[i]);
        m_count += count + 2;
        int left = first;
        for (int corner = first; corner < first + count; ++corner)
          if (place(corner).X() < place(left).X())
            left = corner;
        holes.push_back(left);
      }
    std::sort(holes.begin(), holes.end(), [&](int a, int b) {
      return std::pair(place(a).X(), place(a).Y()) < std::pair(place(b).X(), place(b).Y());
    });
    for (const int hole : holes)
      bridge(bridgeheadFor(hole), hole);
    const std::vector<int> parts = isTouched ? partsOf(m_start) : std::vector<int>{m_start};
    sortIntoCells();
    m_mesh.m_corners.reserve(size_t(3 * m_count));
    m_mesh.m_opposite.reserve(size_t(3 * m_count));
    for (const int part : parts)
      cutAll(ringFrom(part));
  }

private:
  // A corner of the polygon that remains, and the side to the next corner.
  struct Corner
  {
    int node, before, after;
    // What lies beyond the side: a half-edge of the mesh, the border, or the same bridge in the opposite direction, see bankOf().
    int beyond = kBorder;
    bool isGone = false;
  };
  // Encodes the opposite direction of a bridge for Corner::beyond, by the corner at which it begins. The same function decodes it.
  static int bankOf(int corner) { return -2 - corner; }

  const gp_XY& place(int corner) const { return m_mesh.m_nodes[m_corners[corner].node]; }
  Corner& at(int corner) { return m_corners[corner]; }
  const Corner& at(int corner) const { return m_corners[corner]; }

  int add(const std::vector<int>& polygon)
  {
    const int first = int(m_corners.size()), count = int(polygon.size());
    for (int i = 0; i < count; ++i)
      m_corners.push_back({polygon[i], first + (i + count - 1) % count, first + (i + 1) % count});
    return count;
  }

  // True if the line from a corner to a place begins inside the polygon.
  bool opensTowards(int corner, const gp_XY& to) const
  {
    const gp_XY &a = nextPlace(corner, &Corner::before), &b = place(corner), &c = nextPlace(corner, &Corner::after);
    const bool leftOfIn = (b - a).Crossed(to - a) >= 0, leftOfOut = (c - b).Crossed(to - b) >= 0;
    return (b - a).Crossed(c - a) >= 0 ? leftOfIn && leftOfOut : leftOfIn || leftOfOut;
  }

  // Returns the next or previous place that differs from that of the corner. Bridges between polygons that touch have no length.
  const gp_XY& nextPlace(int corner, int Corner::*way) const
  {
    int next = at(corner).*way;
    while (next != corner && isSame(place(next), place(corner)))
      next = at(next).*way;
    return place(next);
  }

  // Returns the corner of the outline at which the bridge to a hole begins. To the left of the hole lies a side of the outline,
  // whose left end is taken. If other corners are in the way, the one nearest to the line of sight is taken instead.
  int bridgeheadFor(int hole) const
  {
    const gp_XY eye = place(hole);
    if (const int touched = touchedBy(hole); touched >= 0)
      return touched;
    double reach = -std::numeric_limits<double>::max();
    int found = -1;
    alongRing(m_start, [&](int corner) {
      const gp_XY &a = place(corner), &b = place(at(corner).after);
      if (a.Y() >= eye.Y() && b.Y() <= eye.Y() && a.Y() > b.Y())
        if (const double x = a.X() + (eye.Y() - a.Y()) * (b.X() - a.X()) / (b.Y() - a.Y()); x <= eye.X() && x > reach)
        {
          reach = x;
          found = a.X() < b.X() ? corner : at(corner).after;
        }
    });
    if (found < 0)
      return leastFrom(m_start, [&](int corner) { return (place(corner) - eye).SquareModulus(); });

    const gp_XY seen(reach, eye.Y()), head = place(found);
    const double side = head.Y() < eye.Y() ? 1 : -1;
    double least = std::numeric_limits<double>::max();
    const int first = found;
    for (int corner = at(first).after; corner != first; corner = at(corner).after)
    {
      const gp_XY& p = place(corner);
      if (p.X() > eye.X() || p.X() < head.X() || p.X() == eye.X())
        continue;
      if ((seen - eye).Crossed(p - eye) * side < 0 || (head - seen).Crossed(p - seen) * side < 0 ||
          (eye - head).Crossed(p - head) * side < 0)
        continue;
      if (const double slope = std::abs(eye.Y() - p.Y()) / (eye.X() - p.X());
          slope < least && opensTowards(corner, eye))
      {
        least = slope;
        found = corner;
      }
    }
    return found;
  }

  // Returns a corner of the outline at the same place as that of the hole, or -1. Of several, returns the one that has the hole on
  // its inner side.
  int touchedBy(int hole) const
  {
    const gp_XY &eye = place(hole), &next = place(at(hole).after);
    int found = -1;
    alongRing(m_start, [&](int corner) {
      if (isSame(place(corner), eye) && (found < 0 || opensTowards(corner, next)))
        found = corner;
    });
    return found;
  }

  // Returns the corner with the least `amount`; of several, the first one from `start` on.
  template<class F>
  int leastFrom(int start, F&& amount) const
  {
    const std::vector<int> ring = ringFrom(start);
    return *std::min_element(ring.begin(), ring.end(), [&](int a, int b) { return amount(a) < amount(b); });
  }

  // Inserts a hole: the polygon then runs over the bridge, around the hole, and back.
  void bridge(int head, int hole)
  {
    const int holeEnd = int(m_corners.size()), headEnd = holeEnd + 1;
    m_corners.push_back({at(hole).node, at(hole).before, headEnd, bankOf(head)});
    m_corners.push_back({at(head).node, holeEnd, at(head).after, at(head).beyond});
    if (const int beyond = at(head).beyond; beyond < kBorder)
      at(bankOf(beyond)).beyond = bankOf(headEnd);
    at(at(hole).before).after = holeEnd;
    at(at(head).after).before = headEnd;
    at(head).after = hole;
    at(head).beyond = bankOf(holeEnd);
    at(hole).before = head;
  }

  template<class F>
  void alongRing(int start, F&& f) const
  {
    int corner = start;
    do
    {
      f(corner);
      corner = at(corner).after;
    } while (corner != start);
  }

  std::vector<int> ringFrom(int start) const
  {
    std::vector<int> ring;
    alongRing(start, [&](int corner) { ring.push_back(corner); });
    return ring;
  }

  // Splits a polygon where it touches itself from inside. Each part gets a corner of its own there, for in a single polygon the
  // corners of one part would mislead the search for ears in the other. Returns one corner of each part.
  std::vector<int> partsOf(int start)
  {
    std::vector<int> left = {start}, parts;
    while (!left.empty())
    {
      const int first = left.back();
      left.pop_back();
      if (const auto [one, other] = part(ringFrom(first)); one != other)
        left.insert(left.end(), {one, other});
      else
        parts.push_back(first);
    }
    return parts;
  }

  // Splits the polygon at one place where it touches itself. Returns a corner of each part, or the same corner twice if there is no
  // such place.
  std::pair<int, int> part(const std::vector<int>& ring)
  {
    std::vector<double> areas = {0};   // twice the area up to each corner, as seen from the first one
    for (size_t i = 0; i < ring.size(); ++i)
      areas.push_back(areas.back() +
                      (place(ring[i]) - place(ring[0])).Crossed(place(ring[(i + 1) % ring.size()]) - place(ring[0])));
    std::vector<size_t> order(ring.size());
    std::iota(order.begin(), order.end(), 0);
    const auto placed = [&](size_t i) { return std::tuple(place(ring[i]).X(), place(ring[i]).Y(), i); };
    std::sort(order.begin(), order.end(), [&](size_t a, size_t b) { return placed(a) < placed(b); });
    const double least = kRounding * std::abs(areas.back());
    for (size_t a = 0; a < order.size(); ++a)
      for (size_t b = a + 1; b < order.size() && isSame(place(ring[order[a]]), place(ring[order[b]])); ++b)
      {
        const int one = ring[order[a]], other = ring[order[b]];
        const double between = areas[order[b]] - areas[order[a]];
        if (at(one).node == at(other).node || between <= least || areas.back() - between <= least)
          continue;
        const int oneEnd = int(m_corners.size()), otherEnd = oneEnd + 1;
        m_corners.push_back({at(one).node, at(one).before, other, bankOf(otherEnd)});
        m_corners.push_back({at(other).node, at(other).before, one, bankOf(oneEnd)});
        at(at(one).before).after = oneEnd;
        at(at(other).before).after = otherEnd;
        at(one).before = otherEnd;
        at(other).before = oneEnd;
        m_count += 2;
        return {one, other};
      }
    return {ring[0], ring[0]};
  }

  // --- a grid in which corners are found quickly, for polygons with many of them

  void sortIntoCells()
  {
    constexpr int kFew = 60;
    if (m_count < kFew)
      return;
    gp_XY high = m_low = place(m_start);
    for (const Corner& corner : m_corners)
    {
      m_low = lowOf(m_low, m_mesh.m_nodes[corner.node]);
      high = highOf(high, m_mesh.m_nodes[corner.node]);
    }
    m_side = int(std::sqrt(m_count / 2.0));
    m_pace = {m_side / std::max(high.X() - m_low.X(), kNothing), m_side / std::max(high.Y() - m_low.Y(), kNothing)};
    m_cells.assign(size_t(m_side * m_side), {});
    for (int corner = 0; corner < int(m_corners.size()); ++corner)
    {
      const auto [column, row] = cellOf(place(corner));
      m_cells[row * m_side + column].push_back(corner);
    }
  }

  std::pair<int, int> cellOf(const gp_XY& point) const
  {
    const auto index = [&](double value) { return std::clamp(int(value), 0, m_side - 1); };
    return {index((point.X() - m_low.X()) * m_pace.X()), index((point.Y() - m_low.Y()) * m_pace.Y())};
  }

  template<class F>
  bool isAnyWithin(const gp_XY& low, const gp_XY& high, int from, int until, F&& test) const
  {
    const auto isMet = [&](int corner) {
      const gp_XY& p = place(corner);
      return p.X() >= low.X() && p.X() <= high.X() && p.Y() >= low.Y() && p.Y() <= high.Y() && test(corner);
    };
    if (m_cells.empty())
    {
      for (int corner = from; corner != until; corner = at(corner).after)
        if (isMet(corner))
          return true;
      return false;
    }
    const auto [left, bottom] = cellOf(low);
    const auto [right, top] = cellOf(high);
    for (int row = bottom; row <= top; ++row)
      for (int column = left; column <= right; ++column)
        for (const int corner : m_cells[row * m_side + column])
          if (!at(corner).isGone && isMet(corner))
            return true;
    return false;
  }

  // --- ears

  // True if the triangle at a corner can be cut off. No other corner may lie in it or on the cut, and no side may run through it,
  // as happens where polygons touch or cross slightly.
  bool isEar(int corner) const
  {
    const gp_XY &a = place(at(corner).before), &b = place(corner), &c = place(at(corner).after);
    const double area = (b - a).Crossed(c - a);
    if (area <= kNothing * ((b - a).SquareModulus() + (c - b).SquareModulus()))
      return false;
    const auto runsThrough = [&](const gp_XY& from, const gp_XY& to) {
      const gp_XY cut = a - c, way = to - from;
      return cut.Crossed(from - c) * cut.Crossed(to - c) < 0 && way.Crossed(c - from) * way.Crossed(a - from) < 0;
    };
    const auto isInTheWay = [&](int other) {
      const gp_XY& p = place(other);
      if (isSame(p, a) || isSame(p, c))
        return false;
      // A corner that is beside the cut only by rounding is in the way as well. Otherwise a sliver without ears would remain.
      if ((b - a).Crossed(p - a) > 0 && (c - b).Crossed(p - b) > 0 &&
          (a - c).Crossed(p - c) >= -kRounding * (a.SquareModulus() + c.SquareModulus()))
        return true;
      return other != corner && (runsThrough(p, place(at(other).before)) || runsThrough(p, place(at(other).after)));
    };
    constexpr double kMargin = 0.01;
    const gp_XY low = lowOf(lowOf(a, b), c), high = highOf(highOf(a, b), c), margin = (high - low) * kMargin;
    return !isAnyWithin(low - margin, high + margin, at(at(corner).after).after, at(corner).before, isInTheWay);
  }

  void cutAll(const std::vector<int>& ring)
  {
    m_count = int(ring.size());
    m_last = ring.front();
    for (const int corner : ring)
      if (m_count > 2 && !at(corner).isGone && isDegenerate(corner))
        cut(corner);
    int corner = m_last, failures = 0;
    while (m_count > 2)
    {
      if (!isEar(corner) && failures++ <= m_count)
      {
        corner = at(corner).after;
        continue;
      }
      // If polygons cross there may be no ear. Then cut off the smallest triangle, which does the least harm.
      const auto turnAt = [&](int one) {
        return std::abs(m_mesh.doubledArea(at(at(one).before).node, at(one).node, at(at(one).after).node));
      };
      cut(failures > m_count ? leastFrom(m_last, turnAt) : corner);
      failures = 0;
      for (int tip = m_last; m_count > 2 && (isDegenerate(tip) || isDegenerate(tip = at(m_last).after)); tip = m_last)
        cut(tip);
      corner = at(at(m_last).after).after;   // skips a corner, so that ears are cut all around the polygon
    }
    join(at(m_last).beyond, at(at(m_last).after).beyond);   // two corners remain, and their sides coincide
  }

  // True if the triangle at a corner has two corners at the same place, as between polygons that touch.
  bool isDegenerate(int corner) const
  {
    const gp_XY& next = place(at(corner).after);
    return isSame(place(at(corner).before), next) || isSame(place(corner), next);
  }

  void cut(int corner)
  {
    const int before = at(corner).before, after = at(corner).after, half = int(m_mesh.m_corners.size());
    for (const int one : {before, corner, after})
      m_mesh.m_corners.push_back(at(one).node);
    m_mesh.m_opposite.insert(m_mesh.m_opposite.end(), 3, kBorder);
    join(at(before).beyond, half);
    join(at(corner).beyond, half + 1);
    at(before).beyond = half + 2;
    at(before).after = after;
    at(after).before = before;
    at(corner).isGone = true;
    m_last = before;
    --m_count;
  }

  // Connects what lies beyond two sides that coincide: half-edges of the mesh, or bridges in the opposite direction.
  void join(int one, int other)
  {
    if (one < kBorder)
      at(bankOf(one)).beyond = other;
    if (other < kBorder)
      at(bankOf(other)).beyond = one;
    if (one >= kBorder && other >= kBorder)
      m_mesh.link(one, other);
  }

  RegionMesh& m_mesh;
  std::vector<Corner> m_corners;
  int m_count = 0, m_start = 0, m_last = 0;
  gp_XY m_low, m_pace;
  int m_side = 0;
  std::vector<std::vector<int>> m_cells;
};

RegionMesh::RegionMesh(std::vector<gp_XY> nodes, std::vector<std::vector<int>> polygons) : m_nodes(std::move(nodes))
{
  const bool isTouched = snap(m_nodes);
  Cutter(*this).run(std::move(polygons), isTouched);
  m_isChanged.assign(triangleCount(), true);
  std::vector<int> all(m_corners.size());
  std::iota(all.begin(), all.end(), 0);
  m_changed.resize(triangleCount());
  std::iota(m_changed.begin(), m_changed.end(), 0);
  flipWhereBetter(std::move(all));
}

double RegionMesh::doubledArea(int a, int b, int c) const
{
  return doubledArea(a, b, m_nodes[c]);
}

double RegionMesh::doubledArea(int a, int b, const gp_XY& c) const
{
  const gp_XY& from = m_nodes[a];
  return (m_nodes[b] - from).Crossed(c - from);
}

void RegionMesh::link(int half, int other)
{
  if (half >= 0)
    m_opposite[half] = other;
  if (other >= 0)
    m_opposite[other] = half;
}

void RegionMesh::markChanged(size_t triangle)
{
  if (m_isChanged.size() < triangleCount())
    m_isChanged.resize(triangleCount(), false);
  if (!std::exchange(m_isChanged[triangle], true))
    m_changed.push_back(int(triangle));
}

std::vector<int> RegionMesh::takeChanged()
{
  for (const int triangle : m_changed)
    m_isChanged[triangle] = false;
  return std::exchange(m_changed, {});
}

// True if the two triangles at a side should be replaced by those along the other diagonal, which are less narrow.
bool RegionMesh::shouldFlip(int half) const
{
  const int other = m_opposite[half];
  if (other < 0)
    return false;
  const int right = from(half), left = to(half), tip = to(next(half)), otherTip = to(next(other));
  // Between two corners at the same place lies a triangle without area. It should extend no farther than to the nearest node.
  const auto isNearer = [&](int corner, int twin, int far, int next) {
    const gp_XY& here = m_nodes[corner];
    return isSame(here, m_nodes[twin]) && std::abs(doubledArea(corner, far, next)) > 0 &&
           (m_nodes[next] - here).SquareModulus() < (m_nodes[far] - here).SquareModulus();
  };
  for (const auto& [one, twin] : {std::pair(tip, otherTip), std::pair(otherTip, tip)})
    if (isNearer(left, one, right, twin) || isNearer(right, one, left, twin))
      return true;
  const gp_XY a = m_nodes[right] - m_nodes[tip], b = m_nodes[left] - m_nodes[tip],
              c = m_nodes[left] - m_nodes[otherTip], d = m_nodes[right] - m_nodes[otherTip];
  const double sine = a.Crossed(b), cosine = a.Dot(b), otherSine = c.Crossed(d), otherCosine = c.Dot(d);
  // Where polygons cross, triangles should cover as little as possible.
  if (sine < 0 || otherSine < 0)
    if (const double turned = std::abs(doubledArea(tip, right, otherTip)) + std::abs(doubledArea(otherTip, left, tip));
        std::abs(sine) + std::abs(otherSine) - turned > kRounding * (a.SquareModulus() + c.SquareModulus()))
      return true;
  // Sine of the sum of the opposite angles; negative if these exceed 180 degrees.
  const double sum = sine * otherCosine + cosine * otherSine;
  if (sum >= 0 || sum * sum <= kRounding * kRounding * (sine * sine + cosine * cosine) *
                                 (otherSine * otherSine + otherCosine * otherCosine))
    return false;
  return doubledArea(tip, right, otherTip) > 0 && doubledArea(otherTip, left, tip) > 0;
}

void RegionMesh::flipWhereBetter(std::vector<int> halves)
{
  while (!halves.empty())
  {
    const int half = halves.back();
    halves.pop_back();
    if (!shouldFlip(half))
      continue;
    const int other = m_opposite[half];
    const int last = next(next(half)), otherLast = next(next(other)), tip = from(last), otherTip = from(otherLast);
    m_corners[half] = otherTip;
    m_corners[other] = tip;
    link(half, m_opposite[otherLast]);
    link(other, m_opposite[last]);
    link(last, otherLast);
    markChanged(size_t(half / 3));
    markChanged(size_t(other / 3));
    halves.insert(halves.end(), {half, next(half), other, next(other)});
  }
}

// Returns the triangle that contains a place, or -1. Walks from triangle to triangle towards the place; if a hole is in the way,
// searches all triangles. Those without area, between corners at the same place, contain nothing.
int RegionMesh::locate(const gp_XY& place) const
{
  const auto holds = [&](int triangle) {
    const auto [a, b, c] = this->triangle(size_t(triangle));
    return doubledArea(a, b, c) > 0 && doubledArea(a, b, place) >= 0 && doubledArea(b, c, place) >= 0 &&
           doubledArea(c, a, place) >= 0;
  };
  int triangle = std::min(m_last, int(triangleCount()) - 1);
  int entered = -1;
  for (size_t steps = 0; steps < triangleCount(); ++steps)
  {
    if (holds(triangle))
      return triangle;
    int way = -1;
    for (int half = 3 * triangle; half < 3 * triangle + 3; ++half)
      if (half != entered && doubledArea(from(half), to(half), place) < 0)
        way = half;
    if (way < 0)
      break;
    entered = m_opposite[way];
    if (entered < 0)
      break;
    triangle = entered / 3;
  }
  for (triangle = 0; triangle < int(triangleCount()); ++triangle)
    if (holds(triangle))
      return triangle;
  return -1;
}

bool RegionMesh::isCrowded(size_t triangle, const gp_XY& place, double room) const
{
  for (int half = int(3 * triangle); half < int(3 * triangle + 3); ++half)
  {
    const gp_XY side = m_nodes[to(half)] - m_nodes[from(half)];
    const gp_XY way = place - m_nodes[from(half)];
    if (way.SquareModulus() < room * room)
      return true;
    const double across = side.Crossed(way), along = side.Dot(way), square = side.SquareModulus();
    if (m_opposite[half] < 0 && across * std::abs(across) < room * room * square && along > 0 && along < square)
      return true;
  }
  return false;
}

int RegionMesh::insert(const gp_XY& place, double room)
{
  const int triangle = locate(place);
  if (triangle < 0)
    return -1;
  m_last = triangle;
  if (isCrowded(size_t(triangle), place, room))
    return -1;
  const int node = int(m_nodes.size());
  m_nodes.push_back(place);
  const auto [a, b, c] = this->triangle(size_t(triangle));
  const int first = 3 * triangle, second = int(m_corners.size()), third = second + 3;
  const int afterB = m_opposite[first + 1], afterC = m_opposite[first + 2];
  m_corners[first + 2] = node;
  m_corners.insert(m_corners.end(), {b, c, node, c, a, node});
  m_opposite.insert(m_opposite.end(), 6, kBorder);
  link(second, afterB);
  link(third, afterC);
  link(first + 1, second + 2);
  link(second + 1, third + 2);
  link(third + 1, first + 2);
  for (const int half : {first, second, third})
    markChanged(size_t(half / 3));
  flipWhereBetter({first, second, third});
  return node;
}

int RegionMesh::insertMidpoint(int half, double room)
{
  const int other = m_opposite[half], start = from(half), end = to(half);
  const gp_XY middle = (m_nodes[start] + m_nodes[end]) / 2;
  if (isCrowded(size_t(half / 3), middle, room) || isCrowded(size_t(other / 3), middle, room))
    return -1;
  const int node = int(m_nodes.size());
  m_nodes.push_back(middle);
  std::vector<int> around;
  // Each triangle keeps the half at the start of its own side; a new one takes the rest.
  const auto cut = [&](int side) {
    const int after = next(side), last = next(after), rest = int(m_corners.size());
    m_corners.insert(m_corners.end(), {node, from(after), from(last)});
    m_opposite.insert(m_opposite.end(), 3, kBorder);
    link(rest + 1, m_opposite[after]);
    m_corners[after] = node;
    link(after, rest + 2);
    markChanged(size_t(side / 3));
    markChanged(size_t(rest / 3));
    around.insert(around.end(), {last, rest + 1});
    return rest;
  };
  const int rest = cut(half), otherRest = cut(other);
  link(half, otherRest);
  link(other, rest);
  flipWhereBetter(std::move(around));
  return node;
}

}   // namespace kel
