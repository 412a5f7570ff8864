/*
 * Forwards the public calls of a revolved surface to its implementation object. The getters read
 * the stored inputs, and the entity they return is the surface's own profile, already turned by
 * the start angle. The setters rebuild the surface with the new value, and setRevolveAngle also
 * asks for the angle to be passed on to the driving action. The start angle can only be given at
 * creation.
 */
#include "dbRevolvedSurface.h"

#include "dbImpRevolvedSurface.h"

using Velt::ErrorStatus;

// Setters called one after the other build a shape for each state in between, such as a new axis
// point with the old direction, and that may fail although the final values would work. setRevolve
// changes them together.
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbRevolvedSurface, VxDbImpRevolvedSurface)

QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::createRevolvedSurface(VxDbEntity* profile,
                                                                       const VxGePoint3d& axisPoint,
                                                                       const VxGeVector3d& axis, double angle,
                                                                       double startAngle, VxDbRevolveOptions& options),
                createRevolvedSurface(profile, axisPoint, axis, angle, startAngle, options.record()))
QUARNET_FORWARD(VxDbEntity* VxDbRevolvedSurface::getRevolveEntity() const, inputs().profile.get())
QUARNET_FORWARD(VxDb3dProfile* VxDbRevolvedSurface::revolveProfile() const, revolveProfile())
QUARNET_FORWARD(VxGePoint3d VxDbRevolvedSurface::getAxisPnt() const, inputs().axisPoint)
QUARNET_FORWARD(VxGeVector3d VxDbRevolvedSurface::getAxisVec() const, inputs().direction)
QUARNET_FORWARD(double VxDbRevolvedSurface::getRevolveAngle() const, inputs().angle)
QUARNET_FORWARD(double VxDbRevolvedSurface::getStartAngle() const, inputs().startAngle)
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setAxisPnt(const VxGePoint3d& point),
                remakeWith(&RevolveInputs::axisPoint, point))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setAxisVec(const VxGeVector3d& axis),
                remakeWith(&RevolveInputs::direction, axis))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setRevolveAngle(double angle), setRevolveAngle(angle, true))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setRevolveOptions(const VxDbRevolveOptions& options),
                remakeWith(&RevolveInputs::options, options.record()))
QUARNET_FORWARD(ErrorStatus VxDbRevolvedSurface::setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                                            double angle, const VxDbRevolveOptions& options),
                setRevolve(axisPoint, axis, angle, options.record()))

void VxDbRevolvedSurface::getRevolveOptions(VxDbRevolveOptions& options) const
{
  // Overwrites the caller's options with the stored ones.
  options.record() = imp()->inputs().options;
}
