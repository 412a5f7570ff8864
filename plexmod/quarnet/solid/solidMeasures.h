// solidMeasures.h
//
// Mass properties of several solids together, and comparison of solids.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "quarnetApi.h"

class VxDb3dSolid;

namespace VxDbKel {

// Measures all solids together, as transformed by the matrix. Moments and products of inertia are about the coordinate axes,
// principal moments about the centroid. prinAxes is an array of three; radiiGyration may be null. The extents are extended, so pass
// them empty. Velt::InvalidInput if the list is empty or contains a null, Velt::KernelFailure if a solid cannot be measured.
QUARNET_API Velt::ErrorStatus computeMassProps(const VxDb3dSolid* const* solids, size_t count,
                                               const VxGeMatrix3d& transform, double& volume, VxDbExtents& extents,
                                               VxGePoint3d& centroid, VxGeVector3d& momInertia,
                                               VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                               VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration);

}   // namespace VxDbKel

QUARNET_API bool vxdbModelerAreBodiesIdentical(VxDb3dSolid* first, VxDb3dSolid* second, bool);
