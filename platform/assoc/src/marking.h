// marking.h
//
// Finds the actions that have to run after a change. From each marked action, marks spread in both directions: forward
// to the actions that use what it writes, and backward to those that must restore the state of an object from which it
// starts.
#pragma once

#include "assocActionBody.h"
#include "dependencyChain.h"

#include <map>
#include <vector>

class VxDbAssocMarking : private VxDbAssocMarkCallback
{
public:
  // Marks the actions next to this one, as if it had the status.
  void follow(const VxDbAssocAction& action, VxDbAssocStatus status);
  // Spreads marks from these actions until nothing changes any more. Returns all actions that have to run then. An
  // action outside any network is never among them.
  VxArray<VxDbObjectId> spread(const VxArray<VxDbObjectId>& marked);

private:
  void needsToEvaluate(const VxDbObjectId& dependency, VxDbAssocStatus status, bool) override;
  void forward(const VxDbAssocAction& action, VxDbAssocStatus status);
  void backward(const VxDbAssocAction& action, VxDbAssocStatus status);
  void mark(const VxDbObjectId& action, VxDbAssocStatus status);
  // Returns the chain that contains the dependency, and its index there; the length of the chain if the dependency
  // takes no part.
  std::pair<const std::vector<ChainLink>&, size_t> chainAround(const VxDbObjectId& dependency);

  std::map<VxDbObjectId, std::vector<ChainLink>> m_chains;   // by object; marks do not change them
  std::vector<VxDbObjectId> m_open;                          // marked actions whose neighbours are not marked yet
};
