// Undoing changes of bodies at the end of a scope. Since nodes are never moved or freed while their body lives, a state
// is a copy of them, and going back is assigning it.
#pragma once

#include "topology.h"

namespace kel {

// Before a body changes: keeps its state when a scope is open on this thread and has not kept it yet.
void saveForRollback(Body&);

// A body was made; an open scope deletes it at its end unless it is gone by then.
void noteForRollback(const Body&);

bool isRollbackOpen();   // on this thread

// While it stands, changes are none of the open scope's business.
class RollbackPause
{
public:
  RollbackPause();
  ~RollbackPause();
  RollbackPause(const RollbackPause&) = delete;
  RollbackPause& operator=(const RollbackPause&) = delete;
};

}   // namespace kel
