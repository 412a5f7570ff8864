/*
 * Explodes loop 0 of a hatch into curves, builds regions from them and makes a plane surface from
 * the first region. The band edges start from that same surface: its first face is offset once to
 * each side by half the width. Intermediate curves, regions and surfaces have owners that free
 * them on return.
 */
#include "hatchBoundaries.h"

#include "body/entityFromKernel.h"
#include "convert/edgeCurves.h"
#include "dbHatch.h"
#include "dbOpen.h"
#include "dbPlaneSurface.h"
#include "kernel/gatewayTopology.h"
#include "region/dbRegion.h"

using Velt::ErrorStatus;

namespace {

// Takes ownership of the entities. The array keeps its raw pointers, which are valid only as long
// as the returned vector exists.
std::vector<EntityOwner> owned(const VxArray<void*>& entities)
{
  std::vector<EntityOwner> all;
  for (void* entity : entities)
    all.emplace_back(static_cast<VxDbEntity*>(entity));
  return all;
}

}   // namespace

ErrorStatus vxdbiMakePlanarSurfaceFromHatchOuterBoundary(const VxDbObjectId& id, VxDbPlaneSurface*& surface)
{
  surface = nullptr;
  const VxDbObjectPointer<VxDbHatch> hatch(id);
  if (!hatch)
    return hatch.status();
  VxArray<void*> curves, regions;
  const ErrorStatus exploded = VxDbHatchUtil::explodeHatchLoop(hatch.object(), 0, curves);
  // Owned before the status is checked, so that curves are freed even if exploding fails after
  // making some.
  const std::vector<EntityOwner> border = owned(curves);
  if (exploded)
    return exploded;
  const ErrorStatus bounded = VxDbRegion::createFromCurves(curves, regions);
  const std::vector<EntityOwner> areas = owned(regions);
  // Without an error but also without a region, this returns Ok and surface stays null, so callers
  // have to test both.
  if (bounded || areas.empty())
    return bounded;
  auto made = std::make_unique<VxDbPlaneSurface>();
  const ErrorStatus status = made->createFromRegion(VxDbRegion::cast(areas[0].get()));
  if (!status)
    surface = made.release();
  return status;
}

ErrorStatus vxdbiMakeOffsetEdgesEntityFromHatchBoundary(const VxDbObjectId& hatch, double width, VxDbEntity*& first,
                                                        VxDbEntity*& second)
{
  first = second = nullptr;
  VxDbPlaneSurface* made = nullptr;
  if (const ErrorStatus status = vxdbiMakePlanarSurfaceFromHatchOuterBoundary(hatch, made))
    return status;
  if (!made)
    return Velt::InvalidInput;
  const std::unique_ptr<VxDbPlaneSurface> surface(made);
  VxArray<FACE*> faces;
  VxDbKel::getAllFaces(surface->getLockedKELBody(), faces, false);
  // Half the width goes to each side: a width of 10 gives two curves at a distance of 5, and flip
  // selects the side.
  const auto offset = [&](bool flip, VxDbEntity*& curve) {
    return vxdbiCreateOffsetEdgesEntity(faces[0], {}, {}, width / 2, flip, VxDbKel::GapClosureType::extended, curve);
  };
  ErrorStatus status = faces.isEmpty() ? Velt::Ok : offset(true, second);
  if (!status && !faces.isEmpty() && (status = offset(false, first)))
  {
    // The second curve was made before the first one failed, and the caller must not get only one
    // of them.
    delete second;
    second = nullptr;
  }
  // The faces belong to the locked body, so it is unlocked only after both offsets, whether or not
  // they succeeded.
  surface->unlockKELBody();
  return status;
}
