// chain.h
//
// The dependencies on one object in the order in which their actions work on it, as it stands at the moment.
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

// Without those that take no part: erased, done for, suppressed, or interested in a value only.
std::vector<ChainLink> vxdbAssocChain(const VxDbObjectId& object);

// While it lives nothing comes to a chain or leaves one, and each is put together only once. There is one at a time.
class VxDbAssocSteadyChains
{
public:
  VxDbAssocSteadyChains();
  ~VxDbAssocSteadyChains();
  VxDbAssocSteadyChains(const VxDbAssocSteadyChains&) = delete;
  VxDbAssocSteadyChains& operator=(const VxDbAssocSteadyChains&) = delete;

private:
  std::map<std::tuple<const VxDbObject*, bool, bool>, VxArray<VxDbObjectId>> m_chains;   // of readers, writers or both
};
