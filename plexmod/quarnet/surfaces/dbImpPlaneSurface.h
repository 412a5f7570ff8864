// dbImpPlaneSurface.h
//
// The working half of a planar surface. It has no fields of its own: what makes it planar is its body.
#pragma once

#include "dbImpSurface.h"
#include "dbPlaneSurface.h"

class VxDbImpPlaneSurface : public VxDbImpSurface
{
public:
  using VxDbImpSurface::VxDbImpSurface;

  virtual Velt::ErrorStatus createFromRegion(const VxDbRegion* region);
  virtual bool isDependent() { return false; }

  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;   // back into its region
};
