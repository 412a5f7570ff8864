// bodyMeasures.h
//
// Mass properties, extents and checks of the kernel bodies that entities hold.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"
#include "kernel/kelOwner.h"
#include "quarnetApi.h"

#include <vector>

class VxDbEntity;

// Moments and products of inertia are about the coordinate axes, principal moments about the centroid. prinAxes is an array of
// three. The extents are extended by those of the bodies, so pass them empty.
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

// Transforms the bodies, and measures all of them together. Velt::InvalidInput if there are none, Velt::KernelFailure if one cannot
// be measured.
Velt::ErrorStatus measureBodies(const std::vector<KelOwner<BODY>>& bodies, const VxGeMatrix3d& transform,
                                MassProps& props);

QUARNET_API Velt::ErrorStatus vxdbiGetTightKelExtents(const VxDbEntity* entity, VxDbExtents& extents);
QUARNET_API bool vxdbIsValidModel(VxDbEntity* entity);   // always false for entities other than solids and regions
