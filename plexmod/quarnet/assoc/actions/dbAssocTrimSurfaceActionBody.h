// dbAssocTrimSurfaceActionBody.h
//
// Keeps a surface trimmed by curves and surfaces: when one of them moves, the trim follows. It ends by itself when a tool is
// gone, and when a spline surface falls apart, whose pieces become surfaces of their own.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocTrimSurfaceActionBody;
class VxDbSurfaceTrimInfo;

class QUARNET_API VxDbAssocTrimSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocTrimSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocTrimSurfaceActionBody)
public:
  Velt::ErrorStatus setTrimInfo(VxArray<VxDbSurfaceTrimInfo> trims, bool trimOption);   // beside those it has
  Velt::ErrorStatus makeTrimPermanent();   // the tools as they are now; the entities can go
  Velt::ErrorStatus untrim();              // the next evaluation brings the surface back and ends the action
  double getTrimmedArea() const;           // of what stayed

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims,
                                          bool trimOption, bool associative, VxArray<VxDbObjectId>& actions);
};

// The sum over all trims of a surface or region; 0 without one.
QUARNET_API Velt::ErrorStatus getTrimmedArea(const VxDbObject* object, double& area);
