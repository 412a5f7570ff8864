// dbAssocFilletSurfaceActionBody.h
//
// Keeps the fillet between two surfaces or regions, and cuts them back to it as the trim mode says. On which side of each
// other they are rounded is picked by a point on each, which is kept as a place on its face.
#pragma once

#include "assoc/dbAssocSurfaceActionBody.h"

class VxDbImpAssocFilletSurfaceActionBody;

class QUARNET_API VxDbAssocFilletSurfaceActionBody : public VxDbAssocSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocFilletSurfaceActionBody, VxDbAssocSurfaceActionBody, VxDbImpAssocFilletSurfaceActionBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // Two points each.
  Velt::ErrorStatus setHintPoints(const VxGePoint3d* points, const VxGeVector3d& viewDirection);
  Velt::ErrorStatus getHintPoints(VxGePoint3d* points) const;
  Velt::ErrorStatus setRadius(double radius, const VxString& expression = VxString(),
                              const VxString& evaluatorId = VxString());
  double radius(VxString& expression, VxString& evaluatorId) const;
  // An input that is no longer trimmed comes back as it was. One that cannot be kept as it is refuses to be trimmed.
  Velt::ErrorStatus setTrimMode(VxDb::FilletTrimMode mode);
  VxDb::FilletTrimMode trimMode() const;
  // Where a handle on the radius and one across it stand.
  Velt::ErrorStatus getFilletHandleData(VxGePoint3d& firstPoint, VxGeVector3d& firstDirection, VxGePoint3d& secondPoint,
                                        VxGeVector3d& secondDirection) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& result, const VxDbObjectId& first,
                                          const VxGePoint3d& firstPick, const VxDbObjectId& second,
                                          const VxGePoint3d& secondPick, double radius, VxDb::FilletTrimMode trimMode,
                                          const VxGeVector3d& viewDirection, bool associative, VxDbObjectId& action);
};
