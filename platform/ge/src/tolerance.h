// tolerance.h
//
// Adapts the absolute tolerance that a caller gives. Far from the origin it grows with the rounding of the coordinates,
// and for large shapes with their size, because their data may have been rounded elsewhere.
#pragma once

#include <algorithm>

#include "geBase.h"

namespace vxge {
inline double largestCoordinate(const VxGePoint3d& p)
{
  return std::max({std::fabs(p.x), std::fabs(p.y), std::fabs(p.z)});
}

// Returns how far apart two points near `place` may lie and still count as equal.
inline double pointTolerance(const VxGeTol& tol, const VxGePoint3d& place)
{
  return std::max(tol.equalPoint(), 1e-14 * largestCoordinate(place));
}

// Returns how far a shape of this size may deviate and still count as flat, straight or touched.
inline double shapeTolerance(double tol, double size)
{
  return std::max(tol, 1e-9 * size);
}
}   // namespace vxge
