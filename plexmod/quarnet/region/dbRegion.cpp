/*
 * Connects the public region class to its implementation object: most members here hand their
 * arguments on to it and return its result unchanged. The two functions that make regions from
 * curves share one template, which repacks the caller's array for createRegionsFromCurves and then
 * moves the finished regions into the output array.
 */
#include "dbImpRegion.h"

#include "regionsFromCurves.h"

#include <memory>

using Velt::ErrorStatus;

namespace {

// Serves both the void* and the VxDbEntity* overload. A void* element is cast straight to
// VxDbEntity*, so it must have been made from a pointer of exactly that type; a pointer to another
// base class would give a wrong address.
template<class Curve, class Region>
ErrorStatus createRegions(const VxArray<Curve*>& curves, VxArray<Region*>& regions)
{
  std::vector<const VxDbEntity*> given;
  for (Curve* curve : curves)
    given.push_back(static_cast<VxDbEntity*>(curve));
  RegionOwners made;
  const ErrorStatus status = createRegionsFromCurves(given, made);
  // Runs whatever the status is, because InvalidInput can come with regions from the loops that
  // did succeed. release() makes the caller the owner, so the caller must look after the appended
  // regions on failure too.
  for (std::unique_ptr<VxDbRegion>& region : made)
    regions.append(region.release());
  return status;
}

}   // namespace

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbRegion, VxDbImpRegion)

ErrorStatus VxDbRegion::createFromCurves(const VxArray<void*>& curves, VxArray<void*>& regions)
{
  return createRegions(curves, regions);
}

ErrorStatus VxDbRegion::createFromCurves(const VxArray<VxDbEntity*>& curves, VxArray<VxDbRegion*>& regions)
{
  return createRegions(curves, regions);
}

ErrorStatus VxDbRegion::getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const
{
  // Set before the plane is computed, so the planarity is kPlanar even if getPlane returns an
  // error.
  planarity = VxDb::kPlanar;
  return getPlane(plane);
}

// In KELBodyCopy, release() gives up ownership of the copy, so the caller has to delete the body.
// Its bool argument has no effect.
QUARNET_FORWARD(ErrorStatus VxDbRegion::getPerimeter(double& perimeter) const, getPerimeter(perimeter))
QUARNET_FORWARD(ErrorStatus VxDbRegion::getArea(double& area) const, area(area))
QUARNET_FORWARD(BODY* VxDbRegion::KELBodyCopy(bool) const, copyBody().release())
QUARNET_FORWARD(const BODY* VxDbRegion::getLockedKELBody(), getLockedKELBody())
QUARNET_FORWARD(void VxDbRegion::unlockKELBody(), unlockKELBody())
QUARNET_FORWARD(BODY* VxDbRegion::getLockedWritableKELBody(), getLockedWritableKELBody())
QUARNET_FORWARD(void VxDbRegion::commitWritableKELBody(), commitWritableKELBody())
QUARNET_FORWARD(ErrorStatus VxDbRegion::getPlane(VxGePlane& plane) const, getPlane(plane))
QUARNET_FORWARD(bool VxDbRegion::isNull() const, isNull())
QUARNET_FORWARD(ErrorStatus VxDbRegion::getNormal(VxGeVector3d& normal) const, getNormal(normal))
QUARNET_FORWARD(VxDbSubentId VxDbRegion::internalSubentId(void* entity), kelSubentId(static_cast<ENTITY*>(entity)))
QUARNET_FORWARD(ENTITY* VxDbRegion::internalSubentPtr(const VxDbSubentId& id) const, kelSubentPtr(id))
QUARNET_FORWARD(UInt32 VxDbRegion::numChanges() const, changeCount())
QUARNET_FORWARD(ErrorStatus VxDbRegion::setKELBody(const void* body),
                setKELBody(static_cast<BODY*>(const_cast<void*>(body))))
QUARNET_FORWARD(ErrorStatus VxDbRegion::booleanOper(VxDb::BoolOperType operation, VxDbRegion* other),
                booleanOper(operation, other))

ErrorStatus VxDbRegion::getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                    double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                    double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                    double radiiGyration[2], VxGePoint2d& extentsLow, VxGePoint2d& extentsHigh) const
{
  // The implementation takes an accuracy argument that the public signature lacks; its value is
  // dropped on return.
  double accuracy = 0;
  return imp()->getAreaProp(origin, xAxis, yAxis, perimeter, area, centroid, momInertia, prodInertia, prinMoments,
                            prinAxes, radiiGyration, extentsLow, extentsHigh, accuracy);
}
