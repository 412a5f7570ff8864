// dbSurfaceFacetProvider.h
//
// Adds the members of the action that has made a surface to that surface.
#pragma once

#include "rxQuery.h"

class VxDbSurfaceFacetProvider : public VxRxFacetProvider
{
public:
  void getFacets(const VxRxObject* object, const VxRxMemberQueryContext*, VxArray<VxRxClass*>& facets) override;
};
