// bodyMeasures.h
//
// Entities measured and checked by the kernel bodies that they hold. The entities stay as they are.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "kernel/kelOwner.h"
#include "quarnetApi.h"

#include <vector>

class VxDbEntity;

// Moments and products are about the axes, principal ones about the centroid; prinAxes has room for three. The extents are
// widened, so they come empty.
struct MassProps
{
  VxDbExtents& extents;
  VxGePoint3d& centroid;
  VxGeVector3d& moments;
  VxGeVector3d& products;
  VxGeVector3d& prinMoments;
  VxGeVector3d* prinAxes;
  double area = 0, volume = 0;

  void getRadiiOfGyration(double content, VxGeVector3d* radii) const;   // radii may be null
};

// All bodies together, moved by the transform first. Velt::InvalidInput without any, Velt::KernelFailure for what cannot be
// measured.
Velt::ErrorStatus measureBodies(const std::vector<KelOwner<BODY>>& bodies, const VxGeMatrix3d& transform,
                                MassProps& props);

QUARNET_API Velt::ErrorStatus vxdbiGetTightKelExtents(const VxDbEntity* entity, VxDbExtents& extents);
QUARNET_API bool vxdbIsValidModel(VxDbEntity* entity);   // false for all but solids and regions
