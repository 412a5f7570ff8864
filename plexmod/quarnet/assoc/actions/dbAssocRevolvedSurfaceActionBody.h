// dbAssocRevolvedSurfaceActionBody.h
//
// Keeps a revolved surface as its profile, a curve and a value say: it turns by the angle about the line between the ends
// of the curve.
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

  // flipAxis: from the end of the axis curve to its start.
  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                          const VxDbPathRef& axis, double revolveAngle, double startAngle,
                                          const VxDbRevolveOptions& options, bool flipAxis, bool associative,
                                          VxDbObjectId& action);
};
