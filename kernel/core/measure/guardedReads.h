// Helpers of exported functions that read something from a single edge or face.
#pragma once

#include "guarded.h"

namespace kel {

// Returns what `f` returns for the shape of the node. Returns nothing, 0 or false if the node is null or the engine
// fails.
template<class R, class Node, class F>
R readGuarded(const Node* node, const char* operation, F&& f, Guard against = Guard::faults)
{
  const auto answer = [&] { return R(f(node->shape)); };
  return node ? guarded(operation, R(), answer, against) : R();
}

// Does the same at less cost for calls that only read numbers off a curve or surface: catches exceptions, but no
// faults.
template<class R, class Node, class F>
R readQuickly(const Node* node, const char* operation, F&& f)
{
  return readGuarded<R>(node, operation, f, Guard::exceptions);
}

}   // namespace kel
