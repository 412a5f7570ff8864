// dbAssocCoordSystemActionParam.h
//
// A coordinate system as an input of an action: through three points, on a planar face, attached to an object, or constant. All
// except the constant one follow what they refer to.
#pragma once

#include "assocClass.h"
#include "assocParams.h"

class VxDbImpAssocCoordSystemActionParam;

class QUARNET_API VxDbAssocCoordSystemActionParam : public VxDbAssocCompoundActionParam
{
  QUARNET_ASSOC_CLASS(VxDbAssocCoordSystemActionParam, VxDbAssocCompoundActionParam, VxDbImpAssocCoordSystemActionParam)
public:
  // Identity after a failure: InvalidInput for points in a line or a face that is not flat, NothingToOffer for two
  // points.
  virtual Velt::ErrorStatus getCoordSystem(VxGeMatrix3d& matrix) const;
  // Also returns whether the system has changed since the last call. On failure, returns the last one.
  virtual Velt::ErrorStatus evaluateCoordSystem(VxGeMatrix3d& matrix, bool& changed);
  // If the reference cannot be followed, its present system remains as a constant.
  virtual Velt::ErrorStatus setCoordSystem(const VxDbCoordSystemRef& reference);
};
