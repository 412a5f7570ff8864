// dbAssocSweptSurfaceActionBody.h
//
// The action that rebuilds a swept surface when its profile, path or values change. The values are the scale of the profile at the
// end of the path, its rotation before the sweep, and its twist along the path.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocSweptSurfaceActionBody;
class VxDbSweepOptions;

class QUARNET_API VxDbAssocSweptSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocSweptSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocSweptSurfaceActionBody)
public:
  Velt::ErrorStatus setScaleFactor(double factor, const VxString& expression = VxString(),
                                   const VxString& evaluatorId = VxString());
  double scaleFactor(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setAlignAngle(double angle, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  double alignAngle(VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setTwistAngle(double angle, const VxString& expression = VxString(),
                                  const VxString& evaluatorId = VxString());
  double twistAngle(VxString& expression, VxString& evaluatorId) const;

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                          const VxDbPathRef& path, const VxDbSweepOptions& options, bool associative,
                                          VxDbObjectId& action);
};
