// dbShFacetProvider.h
//
// Lends a solid made of one primitive the members of that primitive, and an opened step of a solid those of the step.
#pragma once

#include "rxQuery.h"

class VxDbShFacetProvider : public VxRxFacetProvider
{
public:
  void getFacets(const VxRxObject* object, const VxRxMemberQueryContext*, VxArray<VxRxClass*>& facets) override;
};
