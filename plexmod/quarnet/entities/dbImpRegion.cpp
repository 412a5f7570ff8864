/*
 * Keeps the sheet of a region, measures it and combines it with that of another region. New sheets
 * are checked and made double-sided in setKELBody, while booleanOper stores its result directly
 * through setKELEntity. The measuring methods hold a lock on the body while the kernel reads it
 * and treat an empty region as a valid case.
 */
#include "dbImpRegion.h"

#include "bodyMerging.h"
#include "frame/gatewaySolid.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

VxDbImpRegion::VxDbImpRegion(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
}

ErrorStatus VxDbImpRegion::setKELBody(BODY* body, bool)
{
  // An empty region passes false for both flags, one that has a body passes true.
  const bool hasBody = !isNull();
  assertWriteEnabled(hasBody, hasBody);
  // Unlike a body entity, a region refuses null here.
  if (!body || !VxModeler::Query::isEntityRegion(body))
    return Velt::InvalidInput;
  // This changes the caller's body in place, so it comes after the check: a refused body is
  // returned unaltered.
  VxModeler::Topo::convertToDoubleSidedSheet(body);
  setKELEntity(body, true);
  return Velt::Ok;
}

ErrorStatus VxDbImpRegion::getPerimeter(double& perimeter)
{
  perimeter = 0;
  const VxDbKelBodyLockGuard lock(*this);
  // No body counts as success with the 0 set above; only a failed measurement gives KernelFailure.
  return !lock.body() || VxModeler::Analyze::length(lock.body(), perimeter) ? Velt::Ok : Velt::KernelFailure;
}

ErrorStatus VxDbImpRegion::getPlane(VxGePlane& plane)
{
  VxGePoint3d origin;
  VxGeVector3d normal = VxGeVector3d::kZAxis;
  const VxDbKelBodyLockGuard lock(*this);
  // An empty region skips the kernel and keeps the defaults. On failure the caller's plane is not
  // written.
  if (lock.body() && !VxModeler::Geom::getRegionOriginAndNormal(lock.body(), origin, normal))
    return Velt::KernelFailure;
  plane.set(origin, normal);
  return Velt::Ok;
}

ErrorStatus VxDbImpRegion::getNormal(VxGeVector3d& normal)
{
  VxGePlane plane;
  const ErrorStatus status = getPlane(plane);
  // Ok is zero, so this branch is the success case; otherwise the caller's normal is unchanged.
  if (!status)
    normal = plane.normal();
  return status;
}

ErrorStatus VxDbImpRegion::booleanOper(VxDb::BoolOperType operation, VxDbRegion* other)
{
  // A region cannot be combined with itself, because the other operand is emptied at the end and
  // the result would be lost.
  if (!other || other == self())
    return Velt::InvalidInput;
  auto* const tool = static_cast<VxDbImpRegion*>(other->imp());
  const CurrentLook look(*this);
  // The kernel works on copies, so an early return leaves both regions intact and the owners
  // delete the copies.
  KelOwner<BODY> result = copyWithLook(*this, look), used = copyWithLook(*tool, look);
  if (const ErrorStatus status = VxDbKel::booleanRegions(operation, inOut(result), inOut(used)))
    return status;
  setKELEntity(result.release(), true);
  // setKELBody would refuse null, hence the direct call.
  tool->setKELEntity(nullptr, true);
  look.giveTo(*this);
  return Velt::Ok;
}

// --- no region can be measured in a frame yet

ErrorStatus VxDbImpRegion::getAreaProp(const VxGePoint3d&, const VxGeVector3d&, const VxGeVector3d&, double&, double&,
                                       VxGePoint2d&, double[2], double&, double[2], VxGeVector2d[2], double[2], VxGePoint2d&,
                                       VxGePoint2d&, double&)
{
  // No output is written.
  return Velt::KernelFailure;
}
