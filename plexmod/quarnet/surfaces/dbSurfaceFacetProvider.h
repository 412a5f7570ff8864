// dbSurfaceFacetProvider.h
//
// Lends a surface the members of the action that made it. No action makes surfaces yet, so there is nothing to lend.
#pragma once

#include "rxQuery.h"

class VxDbSurfaceFacetProvider : public VxRxFacetProvider
{
public:
  void getFacets(const VxRxObject*, const VxRxMemberQueryContext*, VxArray<VxRxClass*>&) override {}
};
