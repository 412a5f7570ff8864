// partIntersection.h
//
// Intersects two smooth parts of curves: finds single common points, and overlaps, along which both run together.
#pragma once

#include <vector>

#include "curvePieces.h"

namespace vxge {
// Parameters on the pieces to which the two parts belong.
struct CommonPoint
{
  double t1 = 0.0;
  double t2 = 0.0;
  // How far before and after this point the search found the curves within reach of each other; 0 if a formula found
  // the point.
  double before1 = 0.0, after1 = 0.0;
  double before2 = 0.0, after2 = 0.0;
};
// The two ends of an overlap. The second curve may run in the opposite direction.
struct Overlap
{
  CommonPoint from;
  CommonPoint to;
};

struct PartIntersections
{
  std::vector<CommonPoint> points;
  std::vector<Overlap> overlaps;
};

// Points no farther apart than `reach` count as common.
PartIntersections intersectParts(const Part& a, const Part& b, double reach);
}   // namespace vxge
