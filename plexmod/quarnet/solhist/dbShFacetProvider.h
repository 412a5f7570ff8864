// dbShFacetProvider.h
//
// Lends a solid the members of the last step of its history. Steps have no members yet, so there is nothing to lend.
#pragma once

#include "rxQuery.h"

class VxDbShFacetProvider : public VxRxFacetProvider
{
public:
  void getFacets(const VxRxObject*, const VxRxMemberQueryContext*, VxArray<VxRxClass*>&) override {}
};
