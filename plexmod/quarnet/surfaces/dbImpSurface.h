// dbImpSurface.h
//
// The working half of a surface, and the base of those of all surface kinds.
#pragma once

#include "dbSurface.h"
#include "body/dbImpModelerGeometry.h"

class VxDbImpSurface : public VxDbImpModelerGeometry
{
public:
  explicit VxDbImpSurface(VxDbEntity* self);

  Velt::ErrorStatus setKELBody(ENTITY* body, bool deleteOld);
};
