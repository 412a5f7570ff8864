// dbImpRevolvedSurface.h
//
// Implementation of VxDbRevolvedSurface.
#pragma once

#include "dbRevolvedSurface.h"
#include "surfaces/fromProfiles/dbImpProfileSurface.h"
#include "sweepInputs.h"

struct RevolvedSurfaceInputs : RevolveInputs
{
  // After a mirroring, the same angle would revolve the other way, so the axis is reversed.
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile);
};

class VxDbImpRevolvedSurface : public VxDbImpProfileSurface<RevolvedSurfaceInputs>
{
public:
  using VxDbImpProfileSurface::VxDbImpProfileSurface;

  Velt::ErrorStatus createRevolvedSurface(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                          const VxGeVector3d& axis, double angle, double startAngle,
                                          const VxDbImpRevolveOptions& options);
  VxDb3dProfile* revolveProfile() const;   // new, or null
  Velt::ErrorStatus setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                               const VxDbImpRevolveOptions& options);
  // With updatesAction, the angle is also passed on to the action that makes the surface.
  Velt::ErrorStatus setRevolveAngle(double angle, bool updatesAction);

  void list() override;

protected:
  void passSizesToAction() override;
  const wchar_t* className() const override { return L"VxDbRevolvedSurface"; }
  void listInputs(VxDbFields& fields) override;
};
