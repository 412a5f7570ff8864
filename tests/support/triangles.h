// Distances and solid angles of triangles as seen from a point. With them, tests find out without the modelling engine whether a
// point lies inside a closed mesh, and how near to it.
#pragma once

#include "geBase.h"

#include <algorithm>
#include <array>
#include <cmath>

using Triangle = std::array<VxGePoint3d, 3>;

inline VxGeVector3d normalOf(const Triangle& triangle)   // its length is twice the area
{
  return (triangle[1] - triangle[0]).crossProduct(triangle[2] - triangle[0]);
}

// Distance of a point from the triangle, whose nearest point may lie inside it, on a side or at a vertex.
inline double distanceOf(const Triangle& triangle, const VxGePoint3d& point)
{
  const VxGeVector3d normal = normalOf(triangle);
  bool isWithin = normal.length() > 0;
  double nearest = INFINITY;
  for (size_t i = 0; i < 3; ++i)
  {
    const VxGeVector3d side = triangle[(i + 1) % 3] - triangle[i], way = point - triangle[i];
    isWithin = isWithin && normal.dotProduct(side.crossProduct(way)) >= 0;
    const double length = side.lengthSqrd();
    const double along = length > 0 ? std::clamp(way.dotProduct(side) / length, 0., 1.) : 0;
    nearest = std::min(nearest, (way - side * along).lengthSqrd());
  }
  return isWithin ? std::abs((point - triangle[0]).dotProduct(normal)) / normal.length() : std::sqrt(nearest);
}

// The solid angle that a triangle covers as seen from a point, negative if it is seen from behind. For a point inside a closed
// mesh, all angles add up to 4 pi.
inline double angleOf(const Triangle& triangle, const VxGePoint3d& point)
{
  const VxGeVector3d a = triangle[0] - point, b = triangle[1] - point, c = triangle[2] - point;
  const double la = a.length(), lb = b.length(), lc = c.length();
  return 2 * std::atan2(a.dotProduct(b.crossProduct(c)),
                        la * lb * lc + a.dotProduct(b) * lc + b.dotProduct(c) * la + c.dotProduct(a) * lb);
}
