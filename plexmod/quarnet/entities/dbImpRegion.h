// dbImpRegion.h
//
// The working half of a region: one sheet whose faces lie in one plane and bound no volume.
#pragma once

#include "dbImpModelerGeometry.h"
#include "dbRegion.h"

class VxDbImpRegion : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpRegion(VxDbEntity* self);

  Velt::ErrorStatus setKELBody(BODY* body, bool = false);
  Velt::ErrorStatus area(double& area) override;
  Velt::ErrorStatus getPerimeter(double& perimeter);
  Velt::ErrorStatus getPlane(VxGePlane& plane);
  Velt::ErrorStatus getNormal(VxGeVector3d& normal);
  Velt::ErrorStatus getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                double radiiGyration[2], VxGePoint2d& extentsLow, VxGePoint2d& extentsHigh, double& accuracy);
  Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDbRegion* other);
};
