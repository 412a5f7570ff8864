/*
 * Looks at triangles along one direction and keeps, for each dot of a square grid, how far ahead
 * the foremost of them lies and how it slopes. The constructor fills this grid, and everything
 * else only reads it. Curves are brought onto the same dots, so that both can be compared:
 * endsBesides counts breaks in the picture that no curve accompanies, and straysOf counts dots
 * where a single curve runs over a flat surface.
 */
#include "shadow.h"

#include <algorithm>
#include <utility>

Shadow::Shadow(const std::vector<Triangle>& triangles, const VxGeVector3d& view) : m_heights(kDots * kDots)
{
  m_along = view.perpVector().normal();
  m_up = view.crossProduct(m_along).normal();
  m_ahead = view.normal();
  VxDbExtents extents;
  for (const Triangle& triangle : triangles)
    for (const VxGePoint3d& corner : triangle)
      extents.addPoint(corner);
  const VxGeVector3d diagonal = extents.maxPoint() - extents.minPoint();
  m_middle = extents.minPoint() + diagonal * 0.497;   // even bodies do not end exactly between dots
  // The whole diagonal takes ten dots less than the grid has, which leaves a margin however the
  // body is turned. Dividing the axes by the step makes every distance count in dots, the depth
  // too.
  const double step = diagonal.length() / (kDots - 10);
  m_along /= step;
  m_up /= step;
  m_ahead /= step;
  constexpr double kSeenFromSide = 1e-6, kOnSide = 1e-9;
  for (const Triangle& triangle : triangles)
  {
    const Dot a = dotOf(triangle[0]), b = dotOf(triangle[1]), c = dotOf(triangle[2]);
    // Twice the area in dots, with a sign that depends on the order of the corners. As it also
    // divides the shares below, triangles of either order are filled.
    const double twice = (b.column - a.column) * (c.row - a.row) - (b.row - a.row) * (c.column - a.column);
    const double toB = (triangle[1] - triangle[0]).dotProduct(m_ahead),
                 toC = (triangle[2] - triangle[0]).dotProduct(m_ahead);
    // Seen from its side a triangle covers no dots, and the divisions below would fail.
    if (std::abs(twice) < kSeenFromSide)
      continue;
    Height height;
    // The slope of the plane through the corners, as depth gained per dot. With a at 0 0, b at 2 0
    // and c at 0 2, and b 4 further ahead, twice is 4 and byColumn is 4 * 2 / 4 = 2.
    height.byColumn = (toB * (c.row - a.row) - toC * (b.row - a.row)) / twice;
    height.byRow = (toC * (b.column - a.column) - toB * (c.column - a.column)) / twice;
    for (int row = int(std::min({a.row, b.row, c.row})); row <= std::max({a.row, b.row, c.row}); ++row)
      for (int column = int(std::min({a.column, b.column, c.column}));
           column <= std::max({a.column, b.column, c.column}); ++column)
      {
        // How much the corner opposite to a side weighs at this dot. None is negative inside; the
        // small allowance gives dots on a common side to both triangles, so no gap opens between
        // them.
        const auto share = [&](const Dot& from, const Dot& to) {
          return ((to.column - from.column) * (row - from.row) - (to.row - from.row) * (column - from.column)) / twice;
        };
        if (std::min({share(a, b), share(b, c), share(c, a)}) < -kOnSide)
          continue;
        height.here = (triangle[0] - m_middle).dotProduct(m_ahead) + height.byColumn * (column - a.column) +
                      height.byRow * (row - a.row);
        // The view points towards the onlooker, so the greater height hides the other.
        if (Height& seen = m_heights[at(column, row)]; height.here > seen.here)
          seen = height;
      }
  }
}

Shadow::Dot Shadow::dotOf(const VxGePoint3d& point) const
{
  const VxGeVector3d there = point - m_middle;
  return {kDots / 2 + there.dotProduct(m_along), kDots / 2 + there.dotProduct(m_up)};
}

std::vector<int> Shadow::linesAt(const VxArray<VxDbEntity*>& curves, int beside) const
{
  // Remembers which curve touched a dot last. A curve that comes by ten times is counted once, so
  // the numbers are those of curves and not of points.
  std::vector<int> lines(m_heights.size()), latest(m_heights.size(), -1);
  for (int index = 0; index < curves.length(); ++index)
  {
    const VxDbCurve* const curve = VxDbCurve::cast(curves[index]);
    constexpr int kSteps = 4 * kDots;
    double first = 0, last = 0;
    curve->getStartParam(first);
    curve->getEndParam(last);
    for (int i = 0; i <= kSteps; ++i)
    {
      VxGePoint3d point;
      curve->getPointAtParam(first + (last - first) * i / kSteps, point);
      const Dot dot = dotOf(point);
      for (int row = -beside; row <= beside; ++row)
        for (int column = -beside; column <= beside; ++column)
          if (const size_t there = at(int(std::lround(dot.column)) + column, int(std::lround(dot.row)) + row);
              std::exchange(latest[there], index) != index)
            ++lines[there];
    }
  }
  return lines;
}

// Neighbours of which one is dark and the other is not, or is much farther away than both slopes say, or between which two
// flat faces meet at an angle: facets of one round face do so at less.
bool Shadow::areApart(size_t one, size_t other) const
{
  constexpr double kStep = 5, kSteeper = 2;
  // An infinite height is a dot that no triangle covers. Two of them are alike, one beside a
  // covered dot is an end.
  const Height &a = m_heights[one], &b = m_heights[other];
  if (std::isinf(a.here) || std::isinf(b.here))
    return a.here != b.here;
  const auto slopeOf = [](const Height& height) { return std::abs(height.byColumn) + std::abs(height.byRow); };
  // On faces seen straight on, a step must exceed 5 dots; steep ones are allowed twice what their
  // slopes add up to.
  if (std::abs(a.here - b.here) > kStep + kSteeper * (slopeOf(a) + slopeOf(b)))
    return true;
  constexpr double kAngle = 0.9, kSame = 1e-3;
  const auto across = [](const Height& height) { return VxGeVector3d(-height.byColumn, -height.byRow, 1); };
  const auto isAlike = [](const Height& height, const Height& next) {
    return std::abs(height.byColumn - next.byColumn) < kSame && std::abs(height.byRow - next.byRow) < kSame;
  };
  // Either 1 or a whole row, so other must be the later dot. Two further on each side the slope
  // must be the same, which shows that both faces are flat and not parts of a curve.
  const size_t way = other - one;
  return one >= 2 * way && other + 2 * way < m_heights.size() && across(a).angleTo(across(b)) > kAngle &&
         isAlike(a, m_heights[one - 2 * way]) && isAlike(b, m_heights[other + 2 * way]);
}

int Shadow::endsBesides(const VxArray<VxDbEntity*>& curves) const
{
  // Lines are widened by two dots to each side, to forgive small shifts. Only a break with no line
  // at either dot counts.
  const std::vector<int> lines = linesAt(curves, 2);
  int ends = 0;
  for (int row = 0; row + 1 < kDots; ++row)
    for (int column = 0; column + 1 < kDots; ++column)
      for (const size_t other : {at(column + 1, row), at(column, row + 1)})
        if (const size_t one = at(column, row); areApart(one, other))
          ends += !lines[one] && !lines[other];
  return ends;
}

// Whether the 7 by 7 dots around lie in the plane of the middle one. The caller must stay three
// dots away from the border.
bool Shadow::isFlatAround(int column, int row) const
{
  constexpr int kAround = 3;
  constexpr double kSame = 1e-3;
  const Height& middle = m_heights[at(column, row)];
  for (int down = -kAround; down <= kAround; ++down)
    for (int aside = -kAround; aside <= kAround; ++aside)
    {
      const Height& other = m_heights[at(column + aside, row + down)];
      if (std::isinf(other.here) || std::abs(other.byColumn - middle.byColumn) > kSame ||
          std::abs(other.byRow - middle.byRow) > kSame ||
          std::abs(middle.here + aside * middle.byColumn + down * middle.byRow - other.here) > kSame * kDots)
        return false;
    }
  return true;
}

int Shadow::straysOf(const VxArray<VxDbEntity*>& curves) const
{
  const std::vector<int> lines = linesAt(curves, 1);
  int strays = 0;
  for (int row = 3; row + 3 < kDots; ++row)
    for (int column = 3; column + 3 < kDots; ++column)
      strays += lines[at(column, row)] == 1 && isFlatAround(column, row);   // between two there may be a slit
  return strays;
}
