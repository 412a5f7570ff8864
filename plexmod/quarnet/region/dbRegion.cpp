#include "dbImpRegion.h"

#include "convert/regionsFromCurves.h"
#include "rxRegistry.h"

#include <memory>

using Velt::ErrorStatus;

namespace {

template<class Curve, class Region>
ErrorStatus createRegions(const VxArray<Curve*>& curves, VxArray<Region*>& regions)
{
  VxRxSet given, made;
  for (Curve* curve : curves)
    given.add(static_cast<VxDbEntity*>(curve));
  const ErrorStatus status = createRegionsFromCurves(given, made);
  for (const std::unique_ptr<VxRxSetIterator> next(made.newIterator()); !next->done(); next->next())
    regions.append(VxDbRegion::cast(next->object()));
  return status;
}

}   // namespace

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbRegion, VxDbImpRegion)

VxDbRegion::VxDbRegion()
{
  makeImp<VxDbImpRegion>(this);
}

ErrorStatus VxDbRegion::createFromCurves(const VxArray<void*>& curves, VxArray<void*>& regions)
{
  return createRegions(curves, regions);
}

ErrorStatus VxDbRegion::createFromCurves(const VxArray<VxDbEntity*>& curves, VxArray<VxDbRegion*>& regions)
{
  return createRegions(curves, regions);
}

VxDbImpRegion* VxDbRegion::region() const
{
  return static_cast<VxDbImpRegion*>(imp());
}

ErrorStatus VxDbRegion::subGetClassID(GUID* id) const
{
  if (!id)
    return Velt::NullOutput;
  *id = {0x251941F4, 0xEFF8, 0x4E7F, {0x80, 0x4A, 0x23, 0xA1, 0xBE, 0x69, 0x86, 0x56}};
  return Velt::Ok;
}

ErrorStatus VxDbRegion::getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const
{
  planarity = VxDb::kPlanar;
  return getPlane(plane);
}

bool VxDbRegion::usesGraphicsCache() const
{
  return true;
}
ErrorStatus VxDbRegion::getPerimeter(double& perimeter) const
{
  return region()->getPerimeter(perimeter);
}
ErrorStatus VxDbRegion::getArea(double& area) const
{
  return region()->area(area);
}
BODY* VxDbRegion::KELBodyCopy(bool) const
{
  return region()->copyBody().release();
}
const BODY* VxDbRegion::getLockedKELBody()
{
  return region()->getLockedKELBody();
}
void VxDbRegion::unlockKELBody()
{
  region()->unlockKELBody();
}
BODY* VxDbRegion::getLockedWritableKELBody()
{
  return region()->getLockedWritableKELBody();
}
void VxDbRegion::commitWritableKELBody()
{
  region()->commitWritableKELBody();
}
ErrorStatus VxDbRegion::getPlane(VxGePlane& plane) const
{
  return region()->getPlane(plane);
}
bool VxDbRegion::isNull() const
{
  return region()->isNull();
}
ErrorStatus VxDbRegion::getNormal(VxGeVector3d& normal) const
{
  return region()->getNormal(normal);
}
VxDbSubentId VxDbRegion::internalSubentId(void* entity)
{
  return region()->kelSubentId(static_cast<ENTITY*>(entity));
}
ENTITY* VxDbRegion::internalSubentPtr(const VxDbSubentId& id) const
{
  return region()->kelSubentPtr(id);
}
UInt32 VxDbRegion::numChanges() const
{
  return region()->changeCount();
}

ErrorStatus VxDbRegion::setKELBody(const void* body)
{
  return region()->setKELBody(static_cast<BODY*>(const_cast<void*>(body)));
}

ErrorStatus VxDbRegion::booleanOper(VxDb::BoolOperType operation, VxDbRegion* other)
{
  return region()->booleanOper(operation, other);
}

ErrorStatus VxDbRegion::getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                    double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                    double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                    double radiiGyration[2], VxGePoint2d& extentsLow, VxGePoint2d& extentsHigh) const
{
  double accuracy = 0;
  return region()->getAreaProp(origin, xAxis, yAxis, perimeter, area, centroid, momInertia, prodInertia, prinMoments,
                               prinAxes, radiiGyration, extentsLow, extentsHigh, accuracy);
}
