/*
 * Draws triangles into a square grid of dots and finds places where a drawing of the same body
 * lacks a line. The constructor chooses the axes and the scale of the picture and keeps, for each
 * dot, the height and slopes of the foremost triangle. The check then marks the dots near the
 * given curves and compares neighbouring dots. Where two of them must be separated by a line and
 * neither is marked, a line is missing. Curves and triangles go through the same projection, so
 * they must share one coordinate system.
 */
#include "depthImage.h"

#include <algorithm>

DepthImage::DepthImage(const std::vector<Triangle>& triangles, const VxGeVector3d& view) : m_heights(kDots * kDots)
{
  // The three axes have length 1 at first, so the extents below are in units of the drawing.
  // Heights grow along the view vector, which therefore points towards the viewer.
  m_along = view.perpVector().normal();
  m_up = view.crossProduct(m_along).normal();
  m_ahead = view.normal();
  VxDbExtents extents;   // in the picture
  for (const Triangle& triangle : triangles)
    for (const VxGePoint3d& corner : triangle)
      extents.addPoint({(corner - VxGePoint3d()).dotProduct(m_along), (corner - VxGePoint3d()).dotProduct(m_up), 0});
  const VxGeVector3d diagonal = extents.maxPoint() - extents.minPoint();
  // Do not centre the picture exactly, otherwise bodies with even sizes would end exactly between two dots.
  const VxGePoint3d middle = extents.minPoint() + diagonal * 0.497;
  // This needs the axes while their length is still 1, so it must come before they are divided by
  // the step.
  m_middle = VxGePoint3d() + m_along * middle.x + m_up * middle.y;
  // The whole diagonal takes up 10 dots less than the picture is wide, so a margin remains however
  // the body is shaped. After the division below, columns, rows and heights are all counted in
  // dots.
  const double step = diagonal.length() / (kDots - 10);
  m_along /= step;
  m_up /= step;
  m_ahead /= step;
  constexpr double kSeenFromSide = 1e-6, kOnSide = 1e-9;
  for (const Triangle& triangle : triangles)
  {
    const Dot a = dotOf(triangle[0]), b = dotOf(triangle[1]), c = dotOf(triangle[2]);
    // Twice the area of the triangle in the picture, negative if its corners run the other way
    // round. The sign cancels in the divisions below, so both directions work.
    const double twice = (b.column - a.column) * (c.row - a.row) - (b.row - a.row) * (c.column - a.column);
    const double toB = (triangle[1] - triangle[0]).dotProduct(m_ahead),
                 toC = (triangle[2] - triangle[0]).dotProduct(m_ahead);
    // A triangle seen from its side covers no dots, and dividing by its area would give useless
    // slopes.
    if (std::abs(twice) < kSeenFromSide)
      continue;
    Height height;
    // The two slopes solve the plane through the corners. With a at (0, 0), b at (4, 0) and c at
    // (0, 2), toB = 8 and toC = 6, twice is 8. So byColumn = 8 · 2 / 8 = 2 and byRow = 6 · 4 / 8 =
    // 3.
    height.byColumn = (toB * (c.row - a.row) - toC * (b.row - a.row)) / twice;
    height.byRow = (toC * (b.column - a.column) - toB * (c.column - a.column)) / twice;
    for (int row = int(std::min({a.row, b.row, c.row})); row <= std::max({a.row, b.row, c.row}); ++row)
      for (int column = int(std::min({a.column, b.column, c.column}));
           column <= std::max({a.column, b.column, c.column}); ++column)
      {
        // The share of the corner opposite to this side. The three shares add up to 1, and a
        // negative one means that the dot is outside.
        const auto share = [&](const Dot& from, const Dot& to) {
          return ((to.column - from.column) * (row - from.row) - (to.row - from.row) * (column - from.column)) / twice;
        };
        // Dots on a side belong to the triangle despite rounding, so no holes open between
        // neighbouring triangles.
        if (std::min({share(a, b), share(b, c), share(c, a)}) < -kOnSide)
          continue;
        height.here = (triangle[0] - m_middle).dotProduct(m_ahead) + height.byColumn * (column - a.column) +
                      height.byRow * (row - a.row);
        // The greatest height wins, so the order of the triangles does not matter except between
        // equal heights.
        if (Height& seen = m_heights[at(column, row)]; height.here > seen.here)
          seen = height;
      }
  }
}

DepthImage::Dot DepthImage::dotOf(const VxGePoint3d& point) const
{
  const VxGeVector3d there = point - m_middle;
  return {kDots / 2 + there.dotProduct(m_along), kDots / 2 + there.dotProduct(m_up)};
}

// Each curve is sampled evenly in its parameter, and a square of 5 by 5 dots is marked around each
// sample. This forgives small differences between the curves and the triangles.
std::vector<bool> DepthImage::dotsBeside(const VxArray<VxDbEntity*>& curves) const
{
  constexpr int kBeside = 2;
  std::vector<bool> isLine(m_heights.size());
  for (VxDbEntity* const entity : curves)
  {
    const VxDbCurve* const curve = VxDbCurve::cast(entity);
    constexpr int kSteps = 4 * kDots;
    double first = 0, last = 0;
    curve->getStartParam(first);
    curve->getEndParam(last);
    for (int i = 0; i <= kSteps; ++i)
    {
      VxGePoint3d point;
      curve->getPointAtParam(first + (last - first) * i / kSteps, point);
      const Dot dot = dotOf(point);
      const int atColumn = int(std::lround(dot.column)), atRow = int(std::lround(dot.row));
      // The limits cut the square off at the edge of the picture. A curve outside it marks
      // nothing.
      for (int row = std::max(atRow - kBeside, 0); row <= std::min(atRow + kBeside, kDots - 1); ++row)
        for (int column = std::max(atColumn - kBeside, 0); column <= std::min(atColumn + kBeside, kDots - 1); ++column)
          isLine[at(column, row)] = true;
    }
  }
  return isLine;
}

// True if there must be a line between two neighbouring dots: only one of them shows a body, their heights differ by much more than
// the slopes explain, or two planar faces meet there at a large angle. Facets of one curved face meet at smaller angles.
bool DepthImage::areApart(size_t one, size_t other) const
{
  constexpr double kStep = 5, kSteeper = 2;
  const Height &a = m_heights[one], &b = m_heights[other];
  // An infinite height means that no triangle covers the dot. Two such dots are equal and need no
  // line, but one beside a body does.
  if (std::isinf(a.here) || std::isinf(b.here))
    return a.here != b.here;
  const auto slopeOf = [](const Height& height) { return std::abs(height.byColumn) + std::abs(height.byRow); };
  // Heights and slopes are both in dots. If one slope is 1 and the other 0, a difference of up to
  // 5 + 2 · 1 = 7 is still accepted.
  if (std::abs(a.here - b.here) > kStep + kSteeper * (slopeOf(a) + slopeOf(b)))
    return true;
  constexpr double kAngle = 0.9, kSame = 1e-3;
  constexpr size_t kFlat = 4;   // dots
  // The normal of the plane with these slopes. Slopes of 0 and 2 in one direction differ by about
  // 1.11 radians and count as an edge, 0 and 1 by 0.79 and do not.
  const auto across = [](const Height& height) { return VxGeVector3d(-height.byColumn, -height.byRow, 1); };
  const auto isAlike = [](const Height& height, const Height& next) {
    return std::abs(height.byColumn - next.byColumn) < kSame && std::abs(height.byRow - next.byRow) < kSame;
  };
  // Four steps on in the direction from one dot to the other. The second index must be the larger
  // one, because the difference is unsigned.
  const size_t way = kFlat * (other - one);
  // The limits are tested before the heights are read. A face counts as planar if its slopes are
  // the same four dots further away from the edge.
  return one >= way && other + way < m_heights.size() && across(a).angleTo(across(b)) > kAngle &&
         isAlike(a, m_heights[one - way]) && isAlike(b, m_heights[other + way]);
}

int DepthImage::countMissingLines(const VxArray<VxDbEntity*>& curves) const
{
  const std::vector<bool> isLine = dotsBeside(curves);
  int ends = 0;
  // Each dot is compared with the next one in its row and in its column only, so no pair is
  // counted twice. The result is a number of such pairs and not of lines.
  for (int row = 0; row + 1 < kDots; ++row)
    for (int column = 0; column + 1 < kDots; ++column)
      for (const size_t other : {at(column + 1, row), at(column, row + 1)})
        if (const size_t one = at(column, row); areApart(one, other))
          ends += !isLine[one] && !isLine[other];
  return ends;
}
