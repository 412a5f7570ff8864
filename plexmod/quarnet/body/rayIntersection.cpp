/*
 * Tests a ray against the body of an entity and turns the resulting parameters into points.
 */
#include "rayIntersection.h"

#include "dbImpModelerGeometry.h"

using Velt::ErrorStatus;

ErrorStatus intersectRay(VxDbEntity* entity, BodyKind kind, const VxGePoint3d& start, const VxGeVector3d& direction,
                         VxArray<VxDbSubentId>& subents, VxArray<double>& params, VxArray<VxGePoint3d>& points)
{
  constexpr double kRadius = 0.001;
  points.removeAll();
  if (bodyKindOf(entity) != kind)
    return Velt::InvalidInput;
  subents.removeAll();
  params.removeAll();
  const ErrorStatus status =
    VxDbImpModelerGeometry::getImpModelerGeometry(entity)->rayTest(start, direction, kRadius, subents, params);
  // The direction need not have unit length: from the origin along (0, 0, 2), parameter 3 gives
  // (0, 0, 6).
  for (const double param : params)
    points.append(start + direction * param);
  return status;
}
