// modelerEntityCachePE.h
//
// Lets the host discard the cached graphics of a solid, body, region or surface, so that the next draw makes them anew.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class ModelerEntityCachePE : public VxDbEntityCachePE
{
  QUARNET_CLASS(ModelerEntityCachePE);
  Velt::ErrorStatus invalidateCache(VxDbEntity* entity) override;
};
