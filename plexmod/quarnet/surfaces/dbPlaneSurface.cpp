/*
 * Passes the calls on a planar surface to its implementation object, which does the work on the
 * region.
 */
#include "dbPlaneSurface.h"

#include "dbImpPlaneSurface.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbPlaneSurface, VxDbImpPlaneSurface)

QUARNET_FORWARD(ErrorStatus VxDbPlaneSurface::createFromRegion(const VxDbRegion* region), createFromRegion(region))
QUARNET_FORWARD(bool VxDbPlaneSurface::isDependent() const, isDependent())
