// Helpers for tests that use the kernel as its callers do: as a library that is loaded by name, through its exported
// functions.
#pragma once

#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "kelTopo.h"

#include <gtest/gtest.h>

#include <memory>

namespace kelclient {

struct Deleter
{
  void operator()(BODY* body) const { EXPECT_TRUE(VxModeler::Base::deleteEntity(body)); }
};
using BodyPtr = std::unique_ptr<BODY, Deleter>;

inline BodyPtr box(double length, double width, double height)
{
  BODY* body = nullptr;
  EXPECT_EQ(VxModeler::VxApp::box(length, width, height, body), Velt::Ok);
  return BodyPtr(body);
}

}   // namespace kelclient
