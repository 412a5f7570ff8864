// dbAssocExtrudedSurfaceActionBody.h
//
// The action that rebuilds an extruded surface when its profile, height or taper angle changes. The direction is stored in the
// surface.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

// Only declared here: the calls for height and taper angle are forwarded to it, so users of this
// header do not depend on its layout.
class VxDbImpAssocExtrudedSurfaceActionBody;
class VxDbSweepOptions;

class QUARNET_API VxDbAssocExtrudedSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocExtrudedSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocExtrudedSurfaceActionBody)
public:
  // Height and taper angle are separate parameters, so each can have an expression and an
  // evaluator of its own.
  Velt::ErrorStatus setHeight(double height, const VxString& expression = VxString(),
                              const VxString& evaluatorId = VxString());
  double height(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setTaperAngle(double angle, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  double taperAngle(VxString& expression, VxString& evaluatorId) const;

  // `surface` is the extruded surface that evaluations rebuild, and `profile` the path it is made
  // from. `action` is the only output.
  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                          const VxGeVector3d& direction, const VxDbSweepOptions& options,
                                          bool associative, VxDbObjectId& action);
};
