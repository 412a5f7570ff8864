// dbImpRegion.h
//
// The working half of a region: one sheet whose faces lie in one plane and bound no volume. An empty region lies in the
// world's xy plane and has no perimeter.
#pragma once

#include "dbImpModelerGeometry.h"
#include "dbRegion.h"

class VxDbImpRegion : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpRegion(VxDbEntity* self);

  Velt::ErrorStatus setKELBody(BODY* body, bool = false);
  Velt::ErrorStatus getPerimeter(double& perimeter);
  Velt::ErrorStatus getPlane(VxGePlane& plane);
  Velt::ErrorStatus getNormal(VxGeVector3d& normal);
  Velt::ErrorStatus getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                double radiiGyration[2], VxGePoint2d& extentsLow, VxGePoint2d& extentsHigh, double& accuracy);
  // The faces keep the colours and materials that both regions had. The other region is empty afterwards; after a
  // failure both are as they were.
  Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDbRegion* other);
};
