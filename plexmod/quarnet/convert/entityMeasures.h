// entityMeasures.h
//
// Entities measured, compared and checked by the kernel bodies that they hold. The entities stay as they are.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "quarnetApi.h"

class VxDb3dSolid;
class VxDbEntity;
class VxDbRegion;

namespace VxDbKel {

// All entities together, seen through the transform. Moments and products are about the axes, principal ones about the
// centroid; prinAxes has room for three, radii of gyration may be null. The extents are widened, so they come empty.
// 3 for an empty list and one with a null in it, 150 for what cannot be measured.
QUARNET_API Velt::ErrorStatus computeMassProps(const VxDb3dSolid* const* solids, size_t count,
                                               const VxGeMatrix3d& transform, double& volume, VxDbExtents& extents,
                                               VxGePoint3d& centroid, VxGeVector3d& momInertia,
                                               VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                               VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration);
// Regions without a body are passed over.
QUARNET_API Velt::ErrorStatus computeMassProps(const VxDbRegion* const* regions, size_t count,
                                               const VxGeMatrix3d& transform, double& area, double& perimeter,
                                               VxDbExtents& extents, VxGePoint3d& centroid, VxGeVector3d& momInertia,
                                               VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                               VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration);

}   // namespace VxDbKel

QUARNET_API Velt::ErrorStatus vxdbiGetTightKelExtents(const VxDbEntity* entity, VxDbExtents& extents);
QUARNET_API bool vxdbModelerAreBodiesIdentical(VxDb3dSolid* first, VxDb3dSolid* second, bool);
QUARNET_API bool vxdbIsValidModel(VxDbEntity* entity);   // false for all but solids and regions
