// Helpers for tests of the kernel's internals: bodies made directly from shapes of the engine, and the state of a
// body's tree as text.
#pragma once

#include "boolean/booleans.h"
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

// Creates a body from the shape. Each face gets its index in the engine's order as its origin.
BodyPtr bodyFrom(const TopoDS_Shape&);

// Calls a boolean of the engine, without anything that the kernel adds. With Tool::isShape, no body stands for the tool, so
// its faces count as made by the operation.
enum class Tool { isBody, isShape };
Outcome engineBoolean(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, Tool = Tool::isBody);

// Returns everything that the tree holds about a body except addresses and coordinates: counts, neighbours and
// attributes. The direction of an edge is that of its first use, because the direction in which the engine creates
// intersection curves depends on the pose.
std::string describe(const Body&);

}   // namespace kel::test
