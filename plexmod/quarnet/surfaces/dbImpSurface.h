// dbImpSurface.h
//
// The working half of a surface, and the base of those of all surface kinds.
#pragma once

#include "body/dbImpModelerGeometry.h"
#include "dbSurface.h"

class VxDbImpSurface : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpSurface(VxDbEntity* self);

  Velt::ErrorStatus setKELBody(ENTITY* body, bool deleteOld);
};
