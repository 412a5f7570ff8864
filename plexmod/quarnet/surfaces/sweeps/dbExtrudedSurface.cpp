/*
 * Forwards the public calls of an extruded surface to its implementation object, which holds the
 * inputs and rebuilds the body. The getters read the stored inputs, so the height is the length of
 * the vector and has no sign. The setters pass true for updatesAction, so that after a successful
 * rebuild the action that drives the surface gets the new sizes, too.
 */
#include "dbExtrudedSurface.h"

#include "dbImpExtrudedSurface.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbExtrudedSurface, VxDbImpExtrudedSurface)

QUARNET_FORWARD(ErrorStatus VxDbExtrudedSurface::createExtrudedSurface(VxDbEntity* profile, const VxGeVector3d& vector,
                                                                       VxDbSweepOptions& options),
                createExtrudedSurface(profile, vector, options.record()))
QUARNET_FORWARD(VxDbEntity* VxDbExtrudedSurface::getSweepEntity() const, inputs().profile.get())
QUARNET_FORWARD(VxGeVector3d VxDbExtrudedSurface::getSweepVec() const, inputs().direction)
QUARNET_FORWARD(ErrorStatus VxDbExtrudedSurface::setSweepVec(const VxGeVector3d& vector),
                setExtrude(vector, imp()->inputs().options, true))
QUARNET_FORWARD(double VxDbExtrudedSurface::getHeight() const, inputs().direction.length())
QUARNET_FORWARD(ErrorStatus VxDbExtrudedSurface::setHeight(double height), setHeight(height, true))
QUARNET_FORWARD(ErrorStatus VxDbExtrudedSurface::setSweepOptions(const VxDbSweepOptions& options),
                setSweepOptions(options.record(), true))
QUARNET_FORWARD(ErrorStatus VxDbExtrudedSurface::setExtrude(const VxGeVector3d& vector,
                                                            const VxDbSweepOptions& options),
                setExtrude(vector, options.record(), true))
QUARNET_FORWARD(VxDb3dProfile* VxDbExtrudedSurface::sweepProfile() const, sweepProfile())

void VxDbExtrudedSurface::getSweepOptions(VxDbSweepOptions& options) const
{
  // Fills the caller's object with the stored options. Changing that object has no effect on the
  // surface until it is passed to setSweepOptions or setExtrude.
  options.record() = imp()->inputs().options;
}
