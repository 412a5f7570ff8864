#include "dbSweptSurface.h"

#include "dbImpExtrudedSurface.h"
#include "surfaces/profiles/db3dProfile.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSweptSurface, VxDbImpSweptSurface)

QUARNET_FORWARD(ErrorStatus VxDbSweptSurface::createSweptSurface(VxDbEntity* profile, VxDbEntity* path,
                                                                 VxDbSweepOptions& options),
                createSweptSurface(profile, path, options.record()))
QUARNET_FORWARD(VxDbEntity* VxDbSweptSurface::getSweepEntity() const, inputs().profile.get())
QUARNET_FORWARD(VxDbEntity* VxDbSweptSurface::getPathEntity() const, inputs().path.get())
QUARNET_FORWARD(VxDb3dProfile* VxDbSweptSurface::sweepProfile() const, sweepProfile())
QUARNET_FORWARD(ErrorStatus VxDbSweptSurface::setSweepOptions(const VxDbSweepOptions& options),
                setSweepOptions(options.record(), true))

VxDb3dProfile* VxDbSweptSurface::pathProfile() const
{
  return newProfile(*this, 1, getPathEntity());
}
void VxDbSweptSurface::getSweepOptions(VxDbSweepOptions& options) const
{
  options.record() = imp()->inputs().options;
}
ErrorStatus VxDbSweptSurface::getPathLength(double& length) const
{
  return getSweepPathLength(getPathEntity(), length);
}
