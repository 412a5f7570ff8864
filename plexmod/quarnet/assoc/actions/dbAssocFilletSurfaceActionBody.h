// dbAssocFilletSurfaceActionBody.h
//
// The action that rebuilds the fillet between two surfaces or regions, and trims them to it according to the trim mode. Each input
// has a picked point, which tells on which side of the other input the fillet lies. The points are stored as parameters on the
// picked faces.
#pragma once

#include "assoc/dbAssocSurfaceActionBody.h"

class VxDbImpAssocFilletSurfaceActionBody;

class QUARNET_API VxDbAssocFilletSurfaceActionBody : public VxDbAssocSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocFilletSurfaceActionBody, VxDbAssocSurfaceActionBody, VxDbImpAssocFilletSurfaceActionBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // `points` is an array of two points, one on each input.
  Velt::ErrorStatus setHintPoints(const VxGePoint3d* points, const VxGeVector3d& viewDirection);
  Velt::ErrorStatus getHintPoints(VxGePoint3d* points) const;
  Velt::ErrorStatus setRadius(double radius, const VxString& expression = VxString(),
                              const VxString& evaluatorId = VxString());
  double radius(VxString& expression, VxString& evaluatorId) const;
  // Restores an input that is no longer trimmed. Fails if an input is to be trimmed but no backup of it can be made.
  Velt::ErrorStatus setTrimMode(VxDb::FilletTrimMode mode);
  VxDb::FilletTrimMode trimMode() const;
  // Returns two handles, which stand on the arc across the middle of the fillet: the start of the arc with the direction to its
  // centre, and the centre with the normal of its plane.
  Velt::ErrorStatus getFilletHandleData(VxGePoint3d& firstPoint, VxGeVector3d& firstDirection, VxGePoint3d& secondPoint,
                                        VxGeVector3d& secondDirection) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& result, const VxDbObjectId& first,
                                          const VxGePoint3d& firstPick, const VxDbObjectId& second,
                                          const VxGePoint3d& secondPick, double radius, VxDb::FilletTrimMode trimMode,
                                          const VxGeVector3d& viewDirection, bool associative, VxDbObjectId& action);
};
