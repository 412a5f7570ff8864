#include "shadow.h"

#include <algorithm>
#include <cmath>

Shadow::Shadow(const std::vector<Triangle>& triangles, const VxGeVector3d& view) : m_isDark(kDots * kDots)
{
  m_along = view.perpVector().normal();
  m_up = view.crossProduct(m_along).normal();
  VxDbExtents extents;
  for (const Triangle& triangle : triangles)
    for (const VxGePoint3d& corner : triangle)
      extents.addPoint(corner);
  const VxGeVector3d diagonal = extents.maxPoint() - extents.minPoint();
  m_middle = extents.minPoint() + diagonal * 0.497;   // even bodies do not end exactly between dots
  const double step = diagonal.length() / (kDots - 10);
  m_along /= step;
  m_up /= step;
  for (const Triangle& triangle : triangles)
  {
    const Dot a = dotOf(triangle[0]), b = dotOf(triangle[1]), c = dotOf(triangle[2]);
    const double twice = (b.column - a.column) * (c.row - a.row) - (b.row - a.row) * (c.column - a.column);
    for (int row = int(std::min({a.row, b.row, c.row})); twice != 0 && row <= std::max({a.row, b.row, c.row}); ++row)
      for (int column = int(std::min({a.column, b.column, c.column}));
           column <= std::max({a.column, b.column, c.column}); ++column)
      {
        const auto share = [&](const Dot& from, const Dot& to) {
          return ((to.column - from.column) * (row - from.row) - (to.row - from.row) * (column - from.column)) / twice;
        };
        if (share(a, b) >= 0 && share(b, c) >= 0 && share(c, a) >= 0)
          m_isDark[at(column, row)] = true;
      }
  }
}

Shadow::Dot Shadow::dotOf(const VxGePoint3d& point) const
{
  const VxGeVector3d there = point - m_middle;
  return {kDots / 2 + there.dotProduct(m_along), kDots / 2 + there.dotProduct(m_up)};
}

int Shadow::endsBesides(const VxArray<VxDbEntity*>& curves) const
{
  constexpr int kBeside = 2;
  std::vector<bool> isLine(m_isDark.size());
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
      for (int row = -kBeside; row <= kBeside; ++row)
        for (int column = -kBeside; column <= kBeside; ++column)
          isLine[at(int(std::lround(dot.column)) + column, int(std::lround(dot.row)) + row)] = true;
    }
  }
  int ends = 0;
  for (int row = 0; row + 1 < kDots; ++row)
    for (int column = 0; column + 1 < kDots; ++column)
      for (const size_t other : {at(column + 1, row), at(column, row + 1)})
        if (const size_t one = at(column, row); m_isDark[one] != m_isDark[other])
          ends += !isLine[one] && !isLine[other];
  return ends;
}
