// dependencyChain.h
//
// The dependencies on one object, in the order in which their actions work on it.
#pragma once

#include "assocDependency.h"

#include <map>
#include <tuple>
#include <vector>

struct ChainLink
{
  VxDbObjectId dependency;
  VxDbObjectId action;
  bool reads = false;
  bool writes = false;
};

// Returns the present chain of an object. It leaves out what takes no part: dependencies and actions that are to be
// erased or suppressed, and dependencies on a value.
std::vector<ChainLink> vxdbAssocChain(const VxDbObjectId& object);

// Caches the chains while it exists, so that each is collected only once. No dependency may be attached or detached
// meanwhile. Only one instance may exist at a time.
class VxDbAssocChainCache
{
public:
  VxDbAssocChainCache();
  ~VxDbAssocChainCache();
  VxDbAssocChainCache(const VxDbAssocChainCache&) = delete;
  VxDbAssocChainCache& operator=(const VxDbAssocChainCache&) = delete;

private:
  std::map<std::tuple<const VxDbObject*, bool, bool>, VxArray<VxDbObjectId>> m_chains;   // the flags: readers, writers
};
