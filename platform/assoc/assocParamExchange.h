// assocParamExchange.h
#pragma once

#include "assocActionBody.h"

// Replaces old parameters of an owner by new ones, which `add` makes. The old ones are only removed once all new ones exist. If
// `add` fails, the new ones are removed and the old ones stay.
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
