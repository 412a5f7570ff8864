// What the tests of the kernel's inside share: bodies made straight from the engine, and the state of a tree as text.
#pragma once

#include "tree/topology.h"

#include <TopTools_ListOfShape.hxx>
#include <gtest/gtest.h>

#include <memory>

namespace kel::test {

struct BodyDeleter
{
  void operator()(Body* body) const { deleteBody(body); }
};
using BodyPtr = std::unique_ptr<Body, BodyDeleter>;

// A body of a shape whose faces the engine's order numbers.
BodyPtr bodyFrom(const TopoDS_Shape&);

// A boolean of the engine as an operation: 'u' unite, 'c' cut, 'i' intersect. The faces of a tool that no body stands
// for count as made by the operation.
enum class Tool { isBody, isShape };
Outcome boolean(char operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, Tool = Tool::isBody);

// Everything the tree says about a body except addresses and places: counts, neighbours, attributes. Edges are read as
// their first use runs: in which direction the engine makes an intersection depends on the pose.
std::string describe(const Body&);

}   // namespace kel::test
