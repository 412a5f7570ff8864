// dbAssocRevolvedSurfaceActionBody.h
//
// The action that rebuilds a revolved surface when its profile, axis or angle changes. The axis is the line between the ends of a
// curve.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocRevolvedSurfaceActionBody;
class VxDbRevolveOptions;

class QUARNET_API VxDbAssocRevolvedSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocRevolvedSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocRevolvedSurfaceActionBody)
public:
  Velt::ErrorStatus setRevolveAngle(double angle, const VxString& expression = VxString(),
                                    const VxString& evaluatorId = VxString());
  double revolveAngle(VxString& expression, VxString& evaluatorId) const;

  // flipAxis: the axis leads from the end of its curve to the start.
  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                          const VxDbPathRef& axis, double revolveAngle, double startAngle,
                                          const VxDbRevolveOptions& options, bool flipAxis, bool associative,
                                          VxDbObjectId& action);
};
