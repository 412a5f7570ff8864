// dbSurfaceFacetProvider.h
//
// Lends a surface the members of the action that made it.
#pragma once

#include "rxQuery.h"

class VxDbSurfaceFacetProvider : public VxRxFacetProvider
{
public:
  void getFacets(const VxRxObject* object, const VxRxMemberQueryContext*, VxArray<VxRxClass*>& facets) override;
};
