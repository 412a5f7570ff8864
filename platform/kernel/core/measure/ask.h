// Questions about one edge or face.
#pragma once

#include "guarded.h"

namespace kel {

// What `f` makes of its shape. Nothing, 0 or false for anything else and when the engine fails.
template<class R, class Node, class F>
R ask(const Node* node, const char* operation, F&& f, Guard against = Guard::faults)
{
  const auto answer = [&] { return R(f(node->shape)); };
  return node ? guarded(operation, R(), answer, against) : R();
}

template<class R, class Node, class F>
R readOff(const Node* node, const char* operation, F&& f)
{
  return ask<R>(node, operation, f, Guard::exceptions);
}

}   // namespace kel
