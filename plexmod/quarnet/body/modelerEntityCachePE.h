// modelerEntityCachePE.h
//
// Lets the host have the picture of a solid, body, region or surface made anew at the next draw.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class ModelerEntityCachePE : public VxDbEntityCachePE
{
  QUARNET_CLASS(ModelerEntityCachePE);
  Velt::ErrorStatus invalidateCache(VxDbEntity* entity) override;
};
