/*
 * Takes the body of a region over into a plane surface, turns the surface back into a region, and
 * serves its grips. Each grip method looks up the action that made the surface and lets it answer,
 * or falls back to a base class if there is none. The action is looked up and opened anew in each
 * call, so nothing about it is kept between calls.
 */
#include "dbImpPlaneSurface.h"

#include "assoc/dbAssocSurfaceActionBody.h"
#include "body/entityFromKernel.h"
#include "bodyKinds.h"
#include "dbOpen.h"
#include "hostHelpers.h"
#include "region/dbRegion.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpPlaneSurface::createFromRegion(const VxDbRegion* region)
{
  assertWriteEnabled();
  VxDbImpModelerGeometry* const source = getImpModelerGeometry(region);
  if (!source || source->isNull())
    return Velt::InvalidInput;
  // The surface gets a body of its own, so the region stays as it is and either can change without
  // the other.
  KelOwner<BODY> body = source->copyBody();
  if (!body)
    return Velt::KernelFailure;
  // Unlike setDoubleSidedBody, this stores the copied body without converting it.
  setBody(std::move(body));
  setNamingCheckMark();
  return Velt::Ok;
}

ErrorStatus VxDbImpPlaneSurface::explode(VxDbVoidPtrArray& entities)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::NotApplicable;
  std::unique_ptr<VxDbEntity> made = entityOf(lock.body());
  // If the body converts to another kind of entity, that entity is destroyed on return and the
  // list stays unchanged.
  if (bodyKindOf(made.get()) != BodyKind::Region)
    return Velt::InvalidInput;
  made->setPropertiesFrom(self(), true);
  // The list holds raw pointers, so the caller owns the region from here on.
  entities.append(made.release());
  return Velt::Ok;
}

// --- grips

namespace {

using Maker = VxDbObjectPointer<VxDbAssocSurfaceActionBody>;

// The result tests false if there is no such action or it does not open in the given mode. The
// callers then take their fallback.
Maker makerOf(const VxDbImpPlaneSurface& surface, VxDb::OpenMode mode)
{
  return Maker(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface.self(), true, false), mode);
}

}   // namespace

ErrorStatus VxDbImpPlaneSurface::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                               const VxGeVector3d& viewDir, int flags)
{
  // This comes before the lookup, so neither the grips of the action nor the plain ones are
  // offered in that state.
  if (associativePersistenceIsOff())
    return Velt::NothingToOffer;
  const Maker maker = makerOf(*this, VxDb::kForRead);
  return maker ? maker->getGripPoints(grips, viewUnit, gripSize, viewDir, flags)
               : VxDbImpEntity::getGripPoints(grips, viewUnit, gripSize, viewDir, flags);
}

ErrorStatus VxDbImpPlaneSurface::getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds)
{
  const Maker maker = makerOf(*this, VxDb::kForRead);
  // This fallback is the version of the modeler geometry, while the other grip methods fall back
  // to VxDbImpEntity.
  return maker ? maker->getGripPoints(points, snapModes, geomIds)
               : VxDbImpModelerGeometry::getGripPoints(points, snapModes, geomIds);
}

ErrorStatus VxDbImpPlaneSurface::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  const Maker maker = makerOf(*this, VxDb::kForWrite);
  return maker ? maker->moveGripPoints(appData, offset, flags) : VxDbImpEntity::moveGripPoints(appData, offset, flags);
}

ErrorStatus VxDbImpPlaneSurface::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const Maker maker = makerOf(*this, VxDb::kForWrite);
  return maker ? maker->moveGripPoints(indices, offset) : VxDbImpEntity::moveGripPoints(indices, offset);
}

ErrorStatus VxDbImpPlaneSurface::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const Maker maker = makerOf(*this, VxDb::kForRead);
  return maker ? maker->moveStretchPoints(indices, offset) : VxDbImpEntity::moveStretchPoints(indices, offset);
}
