#include "surfaceExtensions.h"

#include "assocManager.h"
#include "body/bodyMerging.h"
#include "body/rayIntersection.h"
#include "dbCurves.h"
#include "dbImpSurface.h"
#include "hostHelpers.h"
#include "profiles/profileChecks.h"
#include "solid/db3dSolid.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbSurfaceUnionPE)
QUARNET_DEFINE_CLASS(VxDbSurfaceSubtractPE)
QUARNET_DEFINE_CLASS(VxDbSurfaceIntersectPE)
QUARNET_DEFINE_CLASS(VxDbSurfaceImprintPE)
QUARNET_DEFINE_CLASS(VxDbSurfaceSlicePE)
QUARNET_DEFINE_CLASS(VxDbSurfaceSectionPE)
QUARNET_DEFINE_CLASS(VxDbSurfaceInterferencePE)
QUARNET_DEFINE_CLASS(VxDb3dSurfaceProfilePE)
QUARNET_DEFINE_CLASS(SurfaceRayIntersectPE)

namespace {

// Erases an entity that was used up, if it can be opened for write. Operands of an action that is being evaluated stay,
// because its next evaluation starts from them again. During a drag they are copies in no drawing, so the working
// drawing is checked.
void eraseUsed(VxDbEntity& entity)
{
  if (VxDbAssocManager::isActionEvaluationInProgress(ownOrWorkingDatabase(entity.imp())))
    return;
  if (entity.isWriteEnabled() || !entity.upgradeOpen())
    entity.erase();
}

// Returns the entity as a surface. InvalidInput if it is none, NoDatabase if there is no drawing for the result.
ErrorStatus surfaceInDrawing(VxDbEntity* entity, VxDbSurface*& surface)
{
  surface = VxDbSurface::cast(entity);
  if (!surface)
    return Velt::InvalidInput;
  return ownOrWorkingDatabase(surface->imp()) ? Velt::Ok : Velt::NoDatabase;
}

}   // namespace

ErrorStatus VxDbSurfaceUnionPE::unite(VxDbEntity* first, VxDbEntity* second, VxDbEntity*& newEntity)
{
  newEntity = nullptr;
  VxDbSurface *surface = nullptr, *made = nullptr;
  if (const ErrorStatus status = surfaceInDrawing(first, surface))
    return status;
  if (const ErrorStatus status = surface->unionWith(VxDbSurface::cast(second), made))
    return status;
  eraseUsed(*second);
  if (made)
    eraseUsed(*first);
  newEntity = made;
  return Velt::Ok;
}

ErrorStatus VxDbSurfaceSubtractPE::subtract(VxDbEntity* entity, VxDbEntity* tool, VxDbEntity*& newEntity)
{
  newEntity = nullptr;
  VxDbSurface *surface = nullptr, *made = nullptr;
  if (const ErrorStatus status = surfaceInDrawing(entity, surface))
    return status;
  const VxDb3dSolid* const solid = VxDb3dSolid::cast(tool);
  if (const ErrorStatus status =
        solid ? surface->subtractSolid(solid, made) : surface->subtractSurface(VxDbSurface::cast(tool), made))
    return status;
  // Commands hide tools that they still need, so these are not erased.
  if (tool->visibility() != VxDb::kInvisible)
    eraseUsed(*tool);
  if (made)
    eraseUsed(*entity);
  newEntity = made;
  return Velt::Ok;
}

ErrorStatus VxDbSurfaceIntersectPE::intersect(VxDbEntity* first, VxDbEntity* second, VxArray<VxDbEntity*>& results)
{
  VxDbSurface* surface = nullptr;
  if (const ErrorStatus status = surfaceInDrawing(first, surface))
    return status;
  VxArray<VxDbEntity*> made;
  if (const ErrorStatus status = surface->imp()->intersect(second, made))
    return status;
  const CurrentLook look(*surface->imp());
  for (VxDbEntity* entity : made)
  {
    entity->setColor(look.color);
    entity->setMaterial(look.material);
    results.append(entity);
  }
  if (!made.isEmpty())
    eraseUsed(*first);
  eraseUsed(*second);
  return Velt::Ok;
}

ErrorStatus VxDbSurfaceImprintPE::imprint(VxDbEntity* entity, const VxDbEntity* imprinting)
{
  VxDbSurface* const surface = VxDbSurface::cast(entity);
  return surface ? surface->imprintEntity(imprinting) : Velt::InvalidInput;
}

namespace {

template<class Split>
ErrorStatus slice(VxDbEntity* entity, VxArray<VxDbEntity*>& results, VxDbEntity*& newEntity, Split split)
{
  newEntity = nullptr;
  VxDbSurface *const surface = VxDbSurface::cast(entity), *otherHalf = nullptr, *made = nullptr;
  if (!surface)
    return Velt::InvalidInput;
  if (const ErrorStatus status = split(*surface, otherHalf, made))
    return status;
  if (otherHalf)
    results.append(otherHalf);
  newEntity = made;
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbSurfaceSlicePE::sliceByPlane(VxDbEntity* entity, const VxGePlane& plane, VxArray<VxDbEntity*>& results,
                                             VxDbEntity*& newEntity)
{
  return slice(entity, results, newEntity, [&plane](VxDbSurface& surface, VxDbSurface*& other, VxDbSurface*& made) {
    return surface.splitByPlane(plane, other, made);
  });
}

ErrorStatus VxDbSurfaceSlicePE::sliceBySurface(VxDbEntity* entity, const VxDbSurface* cutter,
                                               VxArray<VxDbEntity*>& results, VxDbEntity*& newEntity)
{
  return slice(entity, results, newEntity, [cutter](VxDbSurface& surface, VxDbSurface*& other, VxDbSurface*& made) {
    return surface.splitBySurface(cutter, other, made);
  });
}

ErrorStatus VxDbSurfaceSectionPE::section(VxDbEntity* entity, const VxGePlane& plane, VxArray<VxDbEntity*>& results)
{
  VxDbSurface* const surface = VxDbSurface::cast(entity);
  return surface ? surface->sectionWithPlane(plane, results) : Velt::InvalidInput;
}

ErrorStatus VxDbSurfaceInterferencePE::createInterferenceObjects(VxArray<VxDbEntity*>& results, VxDbEntity* first,
                                                                 VxDbEntity* second, unsigned int flags)
{
  constexpr UInt16 kRed = 1;
  if (!VxDbSurface::cast(first))
    std::swap(first, second);
  VxDbSurface* const surface = VxDbSurface::cast(first);
  if (!surface || !second)
    return Velt::InvalidInput;
  const int before = results.length();
  const ErrorStatus status = surface->collectInterference(results, second, flags);
  for (int i = before; i < results.length(); ++i)
    if (!VxDbSurface::cast(results[i]))
      results[i]->setColorIndex(kRed);
  return status;
}

void VxDb3dSurfaceProfilePE::getProfileCurves(VxDbEntity* entity, const VxDbSubentId&, VxArray<VxDbCurve*>& curves)
{
  curves.removeAll();
  VxArray<VxDbEntity*> sources;
  if (const VxDbSurface* const surface = VxDbSurface::cast(entity))
    surface->imp()->getCreationEntities(sources);
  keepCurves(sources, curves);
}

ErrorStatus SurfaceRayIntersectPE::rayIntersect(VxDbEntity* entity, const VxGePoint3d& start,
                                                const VxGeVector3d& direction, VxArray<VxDbSubentId>& subents,
                                                VxArray<double>& params, VxArray<VxGePoint3d>& points)
{
  return intersectRay(entity, BodyKind::Surface, start, direction, subents, params, points);
}
