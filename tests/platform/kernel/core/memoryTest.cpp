// Memory that ends in the middle of an operation: a status says so, and the body is as it was.
#include "kelBase.h"
#include "kelEdit.h"
#include "kelFaceOrder.h"
#include "kelSolid.h"
#include "kernelTest.h"
#include "shape/shapes.h"
#include "solid/primitives.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <new>

#ifndef __SANITIZE_ADDRESS__   // which hands out memory itself

namespace {

constexpr long kEndless = -1;
// Per thread, so that a limit set by the test does not starve other threads.
thread_local long t_left = kEndless;   // allocations that this thread still gets

}   // namespace

// Not inlined: the compiler would miss the half of a pair that it has not seen.
[[gnu::noinline]] void* operator new(size_t size)
{
  // With 3 left, two blocks are handed out and the third request fails. Zero is not counted down
  // further, so all later requests fail too, until the test resets it. The negative kEndless is
  // never counted.
  if (t_left > 0)
    t_left--;
  void* const block = t_left == 0 ? nullptr : std::malloc(size);
  if (!block)
    throw std::bad_alloc();
  return block;
}
[[gnu::noinline]] void operator delete(void* block) noexcept
{
  std::free(block);
}
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept
{
  std::free(block);
}

using namespace kel;
using namespace VxModeler;

TEST(Memory, ItsEndIsAStatus)
{
  using VxApp::ES;
  const struct
  {
    const char* name;
    ES (*work)(BODY* body, BODY*& tool);
  } cases[] = {
    {"move",
     [](BODY* body, BODY*&) {
       return Base::transformBody(body, VxGeMatrix3d::translation({1, 2, 3})) ? ES(Velt::Ok) : ES(Velt::KernelFailure);
     }},
    {"offset", [](BODY* body, BODY*&) { return VxApp::offsetBody(body, 1); }},
    {"bore", [](BODY* body, BODY*& tool) { return VxApp::booleanBodies(2, tool, body); }},
    {"new box",
     [](BODY*, BODY*&) {
       BODY* box = nullptr;
       const ES status = VxApp::box(1, 2, 3, box);
       EXPECT_EQ(status == Velt::Ok, box != nullptr);
       Base::deleteEntity(box);
       return status;
     }},
    {"arrange",
     [](BODY* body, BODY*&) {
       static std::vector<FACE*> order(6);   // made while there is memory
       const std::vector<Face*>& faces = asBody(body)->faces;
       std::copy(faces.rbegin(), faces.rend(), order.begin());
       return VxApp::arrangeFaces(body, order);
     }},
  };
  outputErrorString(false);
  for (const auto& c : cases)
  {
    constexpr long kPlenty = 1 << 30;
    const auto run = [&](long allocations) {
      SCOPED_TRACE(std::string(c.name) + " with " + std::to_string(allocations));
      modelerTerm();   // and nothing is remembered
      const test::BodyPtr body = test::bodyFrom(makeBox(10, 10, 10).shape);
      BODY* tool = test::bodyFrom(makeBox(3, 3, 30).shape).release();
      t_left = allocations;
      // No work returns this value on its own account, so if it is still there after the call, an
      // exception came through.
      ES status = ES(-1);
      try
      {
        status = c.work(body.get(), tool);
      }
      catch (...)
      {}
      // Lifts the limit before anything else, as the checks below need memory themselves, and
      // yields what was left, from which the number of requests follows.
      const long used = allocations - std::exchange(t_left, kEndless);
      EXPECT_NE(status, ES(-1)) << "an exception got out";
      EXPECT_EQ(treeFault(*body), "");
      EXPECT_TRUE(status == Velt::Ok || std::abs(volumeOf(shapeOf(*body)) - 1000) < 1e-9) << status;
      // Only after a failure is the work done again, now with endless memory and on the same body
      // and tool: both must still be usable.
      EXPECT_TRUE(status == Velt::Ok || c.work(body.get(), tool) == Velt::Ok) << "it does not work afterwards";
      Base::deleteEntity(tool);
      return used;
    };
    // The run with plenty of memory succeeds or fails like any other, but mainly it measures how
    // many allocations the work needs.
    const long all = run(kPlenty);
    // Ends memory at places spread over the work, and at every single one near its end. For 1000
    // allocations the step is 21 from 1 up to 904, then 1 up to 999.
    for (long i = 1; i < all; i += 1 + (i < all - 100 ? all / 50 : 0))
      run(i);
  }
  outputErrorString(true);
}

#endif
