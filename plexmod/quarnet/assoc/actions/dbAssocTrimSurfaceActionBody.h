// dbAssocTrimSurfaceActionBody.h
//
// The action that trims a surface by curves and other surfaces, again whenever one of these changes. It removes itself if one of
// them is erased, or if a spline surface is cut into pieces, which become separate surfaces.
#pragma once

#include "assoc/dbAssocPathBasedSurfaceActionBody.h"

class VxDbImpAssocTrimSurfaceActionBody;
class VxDbSurfaceTrimInfo;

class QUARNET_API VxDbAssocTrimSurfaceActionBody : public VxDbAssocPathBasedSurfaceActionBody
{
  QUARNET_ASSOC_CLASS(VxDbAssocTrimSurfaceActionBody, VxDbAssocPathBasedSurfaceActionBody,
                      VxDbImpAssocTrimSurfaceActionBody)
public:
  Velt::ErrorStatus setTrimInfo(VxArray<VxDbSurfaceTrimInfo> trims, bool trimOption);   // adds to the existing tools
  Velt::ErrorStatus makeTrimPermanent();   // stores the tools as they are now, so that their entities may be erased
  Velt::ErrorStatus untrim();              // the next evaluation brings the surface back and ends the action
  double getTrimmedArea() const;           // area of the surface after the trim

  static Velt::ErrorStatus createInstance(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims,
                                          bool trimOption, bool associative, VxArray<VxDbObjectId>& actions);
};

// Returns the sum of getTrimmedArea over all trims of a surface or region, 0 without a trim.
QUARNET_API Velt::ErrorStatus getTrimmedArea(const VxDbObject* object, double& area);
