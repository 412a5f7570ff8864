// dbImpPlaneSurface.h
//
// Implementation of VxDbPlaneSurface. It has no fields of its own: the surface is planar because its body is.
#pragma once

#include "dbImpSurface.h"
#include "dbPlaneSurface.h"

class VxDbImpPlaneSurface : public VxDbImpSurface
{
public:
  using VxDbImpSurface::VxDbImpSurface;

  virtual Velt::ErrorStatus createFromRegion(const VxDbRegion* region);
  virtual bool isDependent() { return false; }

  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;   // into a region of the same shape

  // The grips of the action that made the surface or, without one, its vertices and the centres of its arcs.
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
};
