#include "solidExtensions.h"

#include "convert/wireBodies.h"
#include "dbImp3dSolid.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"
#include "surfaces/dbSurface.h"

#include <algorithm>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dSolidProfilePE)
QUARNET_DEFINE_CLASS(SolidRayIntersectPE)

void VxDb3dSolidProfilePE::getProfileCurves(VxDbEntity*, const VxDbSubentId&, VxArray<VxDbCurve*>& curves)
{
  curves.removeAll();
}

ErrorStatus SolidRayIntersectPE::rayIntersect(VxDbEntity* entity, const VxGePoint3d& start,
                                              const VxGeVector3d& direction, VxArray<VxDbSubentId>& subents,
                                              VxArray<double>& params, VxArray<VxGePoint3d>& points)
{
  constexpr double radius = 0.001;
  points.removeAll();
  if (!VxDb3dSolid::cast(entity))
    return Velt::InvalidInput;
  subents.removeAll();
  params.removeAll();
  const ErrorStatus status =
    VxDbImpModelerGeometry::getImpModelerGeometry(entity)->rayTest(start, direction, radius, subents, params);
  for (const double param : params)
    points.append(start + direction * param);
  return status;
}

ErrorStatus vxdbProjectCurveAndTrimBody(VxDbEntity* curve, VxDbEntity* target, const VxGeVector3d& direction,
                                        double distance, VxDbSurface*& newSurface)
{
  newSurface = nullptr;
  if (!curve || !target)
    return Velt::InvalidInput;
  if (!target->isWriteEnabled())
    return Velt::NotOpenForWrite;
  KelOwner<BODY> wire;
  WireShape shape;
  if (!kernelReady() || entityToWireBody(curve, wire, shape) || !wire || !shape.closed ||
      shape.planarity != VxDb::kPlanar)
    return Velt::InvalidInput;
  VxArray<VxDbEntity*> curves;
  VxArray<VxDbRegion*> regions;
  curves.append(curve);
  const ErrorStatus bounded = VxDbRegion::createFromCurves(curves, regions);
  const std::unique_ptr<VxDbRegion> region(regions.isEmpty() ? nullptr : regions[0]);
  if (bounded || !region)
    return Velt::InvalidInput;
  VxDb3dSolid swept;
  if (const ErrorStatus status = swept.imp()->extrudeRegion(*region, direction * distance, 0))
    return status;
  if (VxDb3dSolid* const solid = VxDb3dSolid::cast(target))
    return solid->booleanOper(VxDb::kBoolSubtract, &swept);
  return VxDbSurface::cast(target) || VxDbRegion::cast(target) ? Velt::KernelFailure : Velt::InvalidInput;
}

Int32 vxdbGetNumberOfFaces(const VxDb3dSolid* solid)
{
  return solid ? solid->imp()->getNumberOfFaces() : 0;
}
