// assocParamExchange.h
#pragma once

#include "assocActionBody.h"

// New parameters in place of old ones of the same owner. These stay until all of the new ones are there; after a failure
// they are all that there is.
template<class Add>
Velt::ErrorStatus exchangeParams(VxDbImpAssocActionParamOwner& owner, const VxArray<VxDbObjectId>& old, const Add& add)
{
  const VxArray<VxDbObjectId> before = owner.ownedParams();
  const Velt::ErrorStatus status = add();
  const VxArray<VxDbObjectId> all = owner.ownedParams();
  for (const VxDbObjectId& id : all)
    if (status ? !before.contains(id) : old.contains(id))
      owner.removeParam(id, true);
  return status;
}
