// chain.h
//
// The dependencies on one object in the order in which their actions work on it, as it stands at the moment.
#pragma once

#include "assocDependency.h"

#include <vector>

struct ChainLink
{
  VxDbObjectId dependency;
  VxDbObjectId action;
  bool reads = false;
  bool writes = false;
};

// Without those that take no part: erased, done for, suppressed, or interested in a value only.
std::vector<ChainLink> vxdbAssocChain(const VxDbObjectId& object);
