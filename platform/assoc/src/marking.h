// marking.h
//
// Who has to run when something has changed. Marks go in both directions from every marked action: forward to those who
// use what it writes, and backward to those who must bring an object back to the state that the action starts from.
#pragma once

#include "assocActionBody.h"
#include "chain.h"

#include <map>
#include <vector>

class VxDbAssocMarking : private VxDbAssocMarkCallback
{
public:
  // One step from the action, as if it had the status.
  void follow(const VxDbAssocAction& action, VxDbAssocStatus status);
  // From these actions on, until nothing changes any more. All that have to run then; one that stands alone never does.
  VxArray<VxDbObjectId> spread(const VxArray<VxDbObjectId>& marked);

private:
  void needsToEvaluate(const VxDbObjectId& dependency, VxDbAssocStatus status, bool) override;
  void forward(const VxDbAssocAction& action, VxDbAssocStatus status);
  void backward(const VxDbAssocAction& action, VxDbAssocStatus status);
  void mark(const VxDbObjectId& action, VxDbAssocStatus status);
  // The chain that the dependency is in, and its place there; the end when it takes no part.
  std::pair<const std::vector<ChainLink>&, size_t> chainAround(const VxDbObjectId& dependency);

  std::map<VxDbObjectId, std::vector<ChainLink>> m_chains;   // by object; marks do not change them
  std::vector<VxDbObjectId> m_open;                          // whose marks have not spread yet
};
