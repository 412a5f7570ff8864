/*
 * Gives access to the shape of a revolved surface through its implementation, which takes axis
 * point, axis direction and angle as one value and the start angle separately. Changing the axis
 * point or direction therefore sends the whole set again, with the other current values and the
 * stored options filled in. The start angle is given at creation, and the setters here do not take
 * it.
 */
#include "dbRevolvedSurface.h"

#include "dbImpRevolvedSurface.h"
#include "profiles/db3dProfile.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbRevolvedSurface, VxDbImpRevolvedSurface)

QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::createRevolvedSurface(VxDbEntity* profile,
                                                                       const VxGePoint3d& axisPoint,
                                                                       const VxGeVector3d& axis, double angle,
                                                                       double startAngle, VxDbRevolveOptions& options),
                createRevolvedSurface(profile, {axisPoint, axis, angle}, startAngle, options.record()))
QUARNET_FORWARD(VxDbEntity* VxDbRevolvedSurface::getRevolveEntity() const, profile().get())
QUARNET_FORWARD(VxGePoint3d VxDbRevolvedSurface::getAxisPnt() const, turn().point)
QUARNET_FORWARD(VxGeVector3d VxDbRevolvedSurface::getAxisVec() const, turn().axis)
QUARNET_FORWARD(double VxDbRevolvedSurface::getRevolveAngle() const, turn().angle)
QUARNET_FORWARD(double VxDbRevolvedSurface::getStartAngle() const, startAngle())
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setAxisPnt(const VxGePoint3d& point),
                setRevolve({point, getAxisVec(), getRevolveAngle()}, imp()->options()))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setAxisVec(const VxGeVector3d& axis),
                setRevolve({getAxisPnt(), axis, getRevolveAngle()}, imp()->options()))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setRevolveAngle(double angle),
                setRevolveAngle(angle, true))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setRevolveOptions(const VxDbRevolveOptions& options),
                setRevolve(imp()->turn(), options.record()))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                                            double angle, const VxDbRevolveOptions& options),
                setRevolve({axisPoint, axis, angle}, options.record()))

VxDb3dProfile* VxDbRevolvedSurface::revolveProfile() const
{
  // Makes a new profile object at each call, which the caller must delete. Null means that the
  // surface has no profile entity to wrap.
  return getRevolveEntity() ? new VxDb3dProfile(getRevolveEntity()) : nullptr;
}
void VxDbRevolvedSurface::getRevolveOptions(VxDbRevolveOptions& options) const
{
  // Overwrites the caller's whole record, so options set there before the call are lost.
  options.record() = imp()->options();
}
