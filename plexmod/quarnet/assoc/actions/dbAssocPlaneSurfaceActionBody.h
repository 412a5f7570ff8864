// dbAssocPlaneSurfaceActionBody.h
//
// The action that rebuilds a planar surface when its boundary of curves and edges changes. As long as the boundary is open, the
// surface stays as it was.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocPlaneSurfaceActionBody;

class QUARNET_API VxDbAssocPlaneSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocPlaneSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocPlaneSurfaceActionBody)
public:
  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbPathRef& boundary, bool associative,
                                          VxDbObjectId& action);
};
