// dbPlaneSurface.h
//
// A flat surface. It cannot be made of a region yet.
#pragma once

#include "dbSurface.h"

class VxDbRegion;

class VxDbPlaneSurface : public VxDbSurface
{
public:
  Velt::ErrorStatus createFromRegion(const VxDbRegion*) { return Velt::KernelFailure; }
};
