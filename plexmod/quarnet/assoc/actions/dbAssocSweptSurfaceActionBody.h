// dbAssocSweptSurfaceActionBody.h
//
// Keeps a swept surface as its profile, its path and three values say: by what the profile is scaled at the end of the path,
// turned before the sweep, and twisted along the way.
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
