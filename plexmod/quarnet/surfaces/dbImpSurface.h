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

  Velt::ErrorStatus setKELBody(BODY* body) override { return setKELBody(body, true); }
  Velt::ErrorStatus setKELBody(ENTITY* body,
                               bool deleteOld);   // false: the old one was deleted by others, or is theirs
};
