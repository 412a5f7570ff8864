/*
 * Turns the distances that a shape reaches before and behind a plane into a side; the orientation
 * test of a face builds on that answer.
 */
#include "planeSides.h"

#include "../shape/soundness.h"
#include "../tolerances.h"
#include "planar.h"

#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

PlaneSide sideOf(const TopoDS_Shape& shape, const gp_Pln& plane, double slack)
{
  const auto [before, behind] = reachFromPlane(plane, shape);
  const double gap = largestTolerance(shape);
  if (std::max(before, behind) <= gap)
    return PlaneSide::within;
  // With a gap of 0.001 and a slack of 0.01, reaches of 5 and 0.004 give front, but 5 and 0.02
  // give across.
  return std::min(before, behind) > std::max(gap, slack) ? PlaneSide::across
         : before > behind                               ? PlaneSide::front
                                                         : PlaneSide::back;
}

int orientationIn(const gp_Pln& plane, const TopoDS_Shape& face)
{
  const std::optional<gp_Pln> own = planeOf(TopoDS::Face(face));
  // Parallel normals alone would also admit a face in an offset plane.
  if (!own || !own->Axis().IsParallel(plane.Axis(), kParallel) || sideOf(face, plane) != PlaneSide::within)
    return 0;
  return own->Axis().Direction() * plane.Axis().Direction() > 0 ? 1 : -1;
}

}   // namespace kel
