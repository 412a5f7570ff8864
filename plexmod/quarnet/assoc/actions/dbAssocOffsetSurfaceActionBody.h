// dbAssocOffsetSurfaceActionBody.h
//
// The action that rebuilds the offset of a surface when that surface or the distance changes.
#pragma once

#include "assoc/dbAssocSurfaceActionBody.h"

class VxDbImpAssocOffsetSurfaceActionBody;

class QUARNET_API VxDbAssocOffsetSurfaceActionBody : public VxDbAssocSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocOffsetSurfaceActionBody, VxDbAssocSurfaceActionBody, VxDbImpAssocOffsetSurfaceActionBody)
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  Velt::ErrorStatus setDistance(double distance, const VxString& expression = VxString(),
                                const VxString& evaluatorId = VxString());
  double distance(VxString& expression, VxString& evaluatorId) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& result, const VxDbObjectId& input, double distance,
                                          bool associative, VxDbObjectId& action);
};
