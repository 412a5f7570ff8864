// longTransactionIds.h
//
// Protects the steps of objects that a long transaction brings back. The copies take over the steps of their originals, which are
// erased at that moment and would delete them.
#pragma once

#include "dbTypes.h"

namespace LongTransactionIds {
void listen();   // may be called more than once
bool isStillNeeded(const VxDbObjectId& manager, UInt32 step);
}   // namespace LongTransactionIds
