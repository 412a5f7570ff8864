/*
 * Measures copies of the bodies of several solids as one, and compares the bodies of two solids
 * while both are locked.
 */
#include "solidMeasures.h"

#include "body/bodyMeasures.h"
#include "dbImp3dSolid.h"
#include "kernel/gatewayTopology.h"

using Velt::ErrorStatus;

ErrorStatus VxDbKel::computeMassProps(const VxDb3dSolid* const* solids, size_t count, const VxGeMatrix3d& transform,
                                      double& volume, VxDbExtents& extents, VxGePoint3d& centroid,
                                      VxGeVector3d& momInertia, VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                      VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration)
{
  std::vector<KelOwner<BODY>> bodies;
  for (size_t i = 0; i < count; ++i)
  {
    // A single null solid fails the whole call before anything is measured.
    if (!solids || !solids[i])
      return Velt::InvalidInput;
    // The copies belong to the vector, which deletes them on every return.
    bodies.push_back(static_cast<VxDbImp3dSolid*>(solids[i]->imp())->copyBody());
    if (!bodies.back())
      return Velt::KernelFailure;
  }
  MassProps props{extents, centroid, momInertia, prodInertia, prinMoments, prinAxes};
  if (const ErrorStatus status = measureBodies(bodies, transform, props))
    return status;
  // The volume and the radii are written only after a successful measurement.
  volume = props.volume;
  props.getRadiiOfGyration(volume, radiiGyration);
  return Velt::Ok;
}

bool vxdbModelerAreBodiesIdentical(VxDb3dSolid* first, VxDb3dSolid* second, bool)
{
  if (!first || !second)
    return false;
  const VxDbKelBodyLockGuard firstLock(*static_cast<VxDbImp3dSolid*>(first->imp())),
    secondLock(*static_cast<VxDbImp3dSolid*>(second->imp()));
  // The same pointer needs no comparison by the kernel. Two solids that both have no body also
  // count as identical.
  return firstLock.body() == secondLock.body() || VxDbKel::areIdenticalBodies(firstLock.body(), secondLock.body());
}
