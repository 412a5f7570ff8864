/*
 * Answers requests about solids that come through general extension interfaces, and cuts extruded
 * profiles out of other bodies. The extension methods check the entity's class, then pass the work
 * to the solid, to a step of its history or to a shared function. vxdbProjectCurveAndTrimBody
 * extrudes the profile into a temporary solid and chooses the subtraction by the class of the
 * target. Regions take a detour through a temporary surface.
 */
#include "solidExtensions.h"

#include "body/rayIntersection.h"
#include "dbCurves.h"
#include "dbImp3dSolid.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbImpShFromProfile.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbImpSweepOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/profileChecks.h"

#include <algorithm>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dSolidInterferencePE)
QUARNET_DEFINE_CLASS(VxDb3dSolidProfilePE)
QUARNET_DEFINE_CLASS(SolidRayIntersectPE)

ErrorStatus VxDb3dSolidInterferencePE::createInterferenceObjects(VxArray<VxDbEntity*>& results, VxDbEntity* first,
                                                                 VxDbEntity* second, unsigned int flags)
{
  if (!first || !second)
    return Velt::InvalidInput;
  for (const VxDbEntity* const entity : {first, second})
    if (!VxDb3dSolid::cast(entity) && !VxDbSurface::cast(entity))
      return Velt::NothingToOffer;
  VxDb3dSolid *const solid = VxDb3dSolid::cast(first), *const other = VxDb3dSolid::cast(second);
  if (!solid || !other)
  {
    // At least one of the two is a surface here. If the first is a solid, the surface must be the
    // second.
    auto* const ofSurface = vxrxCast<VxDbInterferencePE>((solid ? second : first)->queryX(VxDbInterferencePE::desc()));
    return ofSurface ? ofSurface->createInterferenceObjects(results, first, second, flags) : Velt::NothingToOffer;
  }
  bool interferes = false;
  VxDb3dSolid* common = nullptr;
  const ErrorStatus status = solid->checkInterference(other, true, interferes, common);
  // Handed over before the status is looked at, so that a solid that was made is not lost when an
  // error is returned.
  if (common)
    results.append(common);
  // A kernel failure without any interference found is reported as NoInterference.
  return status == Velt::KernelFailure && !interferes ? Velt::NoInterference : status;
}

// With a null id, the shape from which the history starts is used.
void VxDb3dSolidProfilePE::getProfileCurves(VxDbEntity* entity, const VxDbSubentId& id, VxArray<VxDbCurve*>& curves)
{
  curves.removeAll();
  const VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid)
    return;
  const OpenedStep node(*solid->imp(), id.isNull() ? idOfStep() : id, VxDb::kForRead);
  // Null for a step that is not made from a profile; no curves are returned then.
  const auto* const step = node ? dynamic_cast<const VxDbImpShProfileStep*>(node->imp()) : nullptr;
  VxArray<VxDbEntity*> entities;
  if (step)
    step->profileEntities(entities);
  keepCurves(entities, curves);
}

ErrorStatus SolidRayIntersectPE::rayIntersect(VxDbEntity* entity, const VxGePoint3d& start,
                                              const VxGeVector3d& direction, VxArray<VxDbSubentId>& subents,
                                              VxArray<double>& params, VxArray<VxGePoint3d>& points)
{
  return intersectRay(entity, BodyKind::Solid, start, direction, subents, params, points);
}

namespace {

// Subtracts a solid from a region. Regions combine only with regions in their own plane, so the region's body is put
// into a surface, from which solids can be subtracted.
ErrorStatus subtract(const VxDb3dSolid& solid, VxDbRegion& region)
{
  VxDbSurface sheet;
  VxDbSurface* none = nullptr;
  // The owner deletes the copy on an early return. It lets go only after a successful setKELBody,
  // when the body belongs to the surface.
  KelOwner<BODY> body(region.KELBodyCopy());
  if (const ErrorStatus status = sheet.setKELBody(body.get()))
    return status;
  body.release();
  if (const ErrorStatus status = sheet.subtractSolid(&solid, none))
    return status;
  // A second copy is needed, because the surface keeps its own body and goes away at the end of
  // this function. The region takes the copy over only if setKELBody succeeds.
  body.reset(sheet.KELBodyCopy());
  const ErrorStatus status = region.setKELBody(body.get());
  if (!status)
    body.release();
  return status;
}

}   // namespace

ErrorStatus vxdbProjectCurveAndTrimBody(VxDbEntity* curve, VxDbEntity* target, const VxGeVector3d& direction,
                                        double distance, VxDbSurface*& newSurface)
{
  newSurface = nullptr;
  if (!curve || !target)
    return Velt::InvalidInput;
  // Tested before the extrusion, so that no kernel work is done for a target that cannot be
  // changed.
  if (!target->isWriteEnabled())
    return Velt::NotOpenForWrite;
  if (!kernelReady())
    return Velt::KernelFailure;
  VxDbSweepOptions options;
  SweepProfileShape shape;
  if (const ErrorStatus status = options.record().checkSweepCurve(curve, shape, true))
    return status;
  // checkSweepCurve has filled in the shape. Only a closed planar profile bounds an area that
  // sweeps out a volume.
  if (!shape.isClosed || shape.planarity != VxDb::kPlanar)
    return Velt::InvalidInput;
  VxDb3dSolid swept;
  // The length of the direction is a factor: (0, 0, 2) with distance 5 extrudes by 10. Pass a unit
  // vector to make the distance the depth.
  if (const ErrorStatus status = swept.createExtrudedSolid(curve, direction * distance, options))
    return status;
  if (VxDb3dSolid* const solid = VxDb3dSolid::cast(target))
    return solid->booleanOper(VxDb::kBoolSubtract, &swept);
  // Only this branch can set newSurface; it stays null for solids and regions.
  if (VxDbSurface* const surface = VxDbSurface::cast(target))
    return surface->subtractSolid(&swept, newSurface);
  if (VxDbRegion* const trimmed = VxDbRegion::cast(target))
    return subtract(swept, *trimmed);
  return Velt::InvalidInput;
}

// Also 0 for null, so 0 does not prove that the solid has no faces.
Int32 vxdbGetNumberOfFaces(const VxDb3dSolid* solid)
{
  return solid ? solid->imp()->getNumberOfFaces() : 0;
}
