// Rollback of changes to bodies at the end of a scope. Nodes are never moved or freed while their body exists, so a
// saved state is a copy of the nodes, and is restored by assigning them.
#pragma once

#include "topology.h"

namespace kel {

// To be called before a body changes. Saves its state if a scope is open on this thread and has not saved it yet.
void saveForRollback(Body&);

// To be called for each new body. An open scope that is undone deletes the body, if it still exists then.
void deleteOnRollback(const Body&);

bool isRollbackOpen();   // on this thread

// Changes made while such an object exists are not undone by open scopes.
class RollbackPause
{
public:
  RollbackPause();
  ~RollbackPause();
  RollbackPause(const RollbackPause&) = delete;
  RollbackPause& operator=(const RollbackPause&) = delete;
};

}   // namespace kel
