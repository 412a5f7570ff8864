// tolerance.h
//
// What a tolerance allows in practice. The caller's number is absolute; doubles are not, so far from the origin, and
// for shapes that come from elsewhere with rounded data, it has to grow.
#pragma once

#include <algorithm>

#include "geBase.h"

namespace vxge {
inline double largestCoordinate(const VxGePoint3d& p)
{
  return std::max({std::fabs(p.x), std::fabs(p.y), std::fabs(p.z)});
}

// How far apart points around this place may lie.
inline double pointTolerance(const VxGeTol& tol, const VxGePoint3d& place)
{
  return std::max(tol.equalPoint(), 1e-14 * largestCoordinate(place));
}

// How far a shape of this size may stray and still count as flat, straight or touched.
inline double shapeTolerance(double tol, double size)
{
  return std::max(tol, 1e-9 * size);
}
}   // namespace vxge
