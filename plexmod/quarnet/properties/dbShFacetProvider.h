// dbShFacetProvider.h
//
// Adds members to solids and their steps: a solid that consists of one primitive also shows the members of that
// primitive, and an opened step those of its class.
#pragma once

#include "rxQuery.h"

class VxDbShFacetProvider : public VxRxFacetProvider
{
public:
  void getFacets(const VxRxObject* object, const VxRxMemberQueryContext*, VxArray<VxRxClass*>& facets) override;
};
