// solidMeasures.h
//
// Solids measured together and compared.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "quarnetApi.h"

class VxDb3dSolid;

namespace VxDbKel {

// Seen through the transform. Moments and products are about the axes, principal ones about the centroid; prinAxes has room
// for three, radii of gyration may be null. The extents are widened, so they come empty. Velt::InvalidInput for an empty
// list and one with a null in it, Velt::KernelFailure for what cannot be measured.
QUARNET_API Velt::ErrorStatus computeMassProps(const VxDb3dSolid* const* solids, size_t count,
                                               const VxGeMatrix3d& transform, double& volume, VxDbExtents& extents,
                                               VxGePoint3d& centroid, VxGeVector3d& momInertia,
                                               VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                               VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration);

}   // namespace VxDbKel

QUARNET_API bool vxdbModelerAreBodiesIdentical(VxDb3dSolid* first, VxDb3dSolid* second, bool);
