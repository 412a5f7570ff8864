// dbPlaneSurface.h
//
// A planar surface. It stores nothing about how it was made. A boolean with another planar surface in the same plane
// changes it in place.
#pragma once

#include "dbSurface.h"

class VxDbImpPlaneSurface;
class VxDbRegion;

class QUARNET_API VxDbPlaneSurface : public VxDbSurface
{
  QUARNET_CLASS_WITH_IMP(VxDbPlaneSurface, VxDbSurface, VxDbImpPlaneSurface)
  QUARNET_CLASS_ID(0x18F967C6, 0x1EFC, 0x44E4, {0xB4, 0xE7, 0x26, 0x41, 0x31, 0x44, 0xE6, 0x13})
public:
  virtual Velt::ErrorStatus createFromRegion(const VxDbRegion* region);   // does not change the region
  virtual bool isDependent() const;
};
