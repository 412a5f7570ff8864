// dbAssocCoordSystemActionParam.h
//
// A coordinate system as an input of an action: through three points, on a flat face, carried by an object, or constant.
// The first three follow what they are tied to.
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
  // Also tells whether it is another one than at the last call, which comes back after a failure.
  virtual Velt::ErrorStatus evaluateCoordSystem(VxGeMatrix3d& matrix, bool& changed);
  // A failure to tie it leaves a constant behind.
  virtual Velt::ErrorStatus setCoordSystem(const VxDbCoordSystemRef& reference);
};
