// Tests for operations that run out of memory: they must return a failure and leave the body unchanged.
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

#ifndef __SANITIZE_ADDRESS__   // the sanitizer replaces the allocator itself

namespace {

// Being negative, this value neither counts down nor equals zero in operator new, so allocation is
// unlimited.
constexpr long kEndless = -1;
// Each thread has its own count, so a limit set by the test does not touch allocations made by
// other threads.
thread_local long t_left = kEndless;   // allocations that this thread may still make

}   // namespace

// Not inlined, because the compiler would otherwise warn about a mismatch of new and delete.
[[gnu::noinline]] void* operator new(size_t size)
{
  // The count drops before it is tested, so a limit of n lets n - 1 allocations succeed. With 3,
  // the third one brings it to 0 and throws. It then stays at 0, and later allocations fail too
  // until the limit is lifted.
  if (t_left > 0)
    --t_left;
  void* const block = t_left == 0 ? nullptr : std::malloc(size);
  if (!block)
    throw std::bad_alloc();
  return block;
}
[[gnu::noinline]] void operator delete(void* block) noexcept
{
  // Blocks come from malloc and must go back through free. This does not raise t_left, which
  // limits allocations made, not blocks in use.
  std::free(block);
}
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept
{
  std::free(block);
}

using namespace kel;
using namespace VxModeler;

TEST(Memory, RunningOutOfItIsAStatus)
{
  using VxApp::ES;
  const struct
  {
    const char* name;
    // The tool is passed by reference so that an operation can change the caller's pointer. The
    // test deletes whatever it holds at the end.
    ES (*work)(BODY* body, BODY*& tool);
  } cases[] = {
    {"move",
     [](BODY* body, BODY*&) {
       return Base::transformBody(body, VxGeMatrix3d::translation({1, 2, 3})) ? ES(Velt::Ok) : ES(Velt::KernelFailure);
     }},
    {"offset", [](BODY* body, BODY*&) { return VxApp::offsetBody(body, 1); }},
    {"bore", [](BODY* body, BODY*& tool) { return VxApp::booleanBodies(2, tool, body); }},
    {"unite apart",
     [](BODY* body, BODY*& tool) {
       return Base::transformBody(tool, VxGeMatrix3d::translation({20, 0, 0})) ? VxApp::booleanBodies(0, tool, body)
                                                                               : ES(Velt::KernelFailure);
     }},
    {"take apart",
     [](BODY* body, BODY*&) {
       BODY* small = nullptr;
       const ES status = VxApp::splitOffLumpsAfter(body, 1, small);
       Base::deleteEntity(small);
       return status;
     }},
    {"body of a face",
     [](BODY* body, BODY*&) {
       FACE* const face = asBody(body)->faces[0];
       BODY* sheet = nullptr;
       const ES status = VxApp::createBodyFromFaces(sheet, &face, 1);
       Base::deleteEntity(sheet);
       return status;
     }},
    {"separate",
     [](BODY* body, BODY*&) {
       VxArray<ENTITY*> lumps;
       const ES status = VxApp::separateBody(body, lumps);
       // The first entry is left alone; the others would leak if they were not deleted here.
       for (int i = 1; i < lumps.length(); ++i)
         Base::deleteEntity(lumps[i]);
       return status;
     }},
    {"copy",
     [](BODY* body, BODY*&) {
       ENTITY* copy = nullptr;
       const bool isCopied = Base::copyWithOwner(body, copy);
       Base::deleteEntity(copy);
       return isCopied ? ES(Velt::Ok) : ES(Velt::KernelFailure);
     }},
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
       // Two boxes have 12 faces. The first run has a limit large enough to create this vector,
       // and later runs only overwrite it.
       static std::vector<FACE*> order(12);   // allocated before memory runs out
       const std::vector<Face*>& faces = asBody(body)->faces;
       std::copy(faces.rbegin(), faces.rend(), order.begin());
       return VxApp::arrangeFaces(body, order);
     }},
  };
  outputErrorString(false);
  gp_Trsf away;
  away.SetTranslation({0, 50, 0});
  const TopoDS_Shape apart = makeBox(1, 1, 1).shape.Moved(away);
  for (const auto& c : cases)
  {
    constexpr long kPlenty = 1 << 30;
    const auto run = [&](long allocations) {
      SCOPED_TRACE(std::string(c.name) + " with " + std::to_string(allocations));
      // A remembered result could spare allocations, and the limits would no longer match the
      // count from the first run.
      modelerTerm();   // also forgets remembered results
      const test::BodyPtr body = test::bodyFrom(compoundOf({makeBox(10, 10, 10).shape, apart}));
      BODY* tool = test::bodyFrom(makeBox(3, 3, 30).shape).release();
      t_left = allocations;
      // This value survives only if an exception leaves the operation before a status is assigned.
      ES status = ES(-1);
      try
      {
        status = c.work(body.get(), tool);
      }
      catch (...)
      {}
      // The limit must be lifted before the checks below, which need memory themselves.
      const long used = allocations - std::exchange(t_left, kEndless);
      EXPECT_NE(status, ES(-1)) << "an exception got out";
      EXPECT_EQ(treeFault(*body), "");
      // 1001 is 10 * 10 * 10 for the large box plus 1 for the small one beside it.
      EXPECT_TRUE(status == Velt::Ok || std::abs(volumeOf(shapeOf(*body)) - 1001) < 1e-9) << status;
      // After a failure, the same body must accept the operation once memory is available again.
      EXPECT_TRUE(status == Velt::Ok || c.work(body.get(), tool) == Velt::Ok) << "it does not work afterwards";
      Base::deleteEntity(tool);
      return used;
    };
    // The first run does not run out, so it measures how many allocations the operation makes.
    const long all = run(kPlenty);
    // Large counts are sampled. With 1000 allocations the limit grows by 21 at a time up to 900,
    // then by 1, so failures near the end are tried closely.
    for (long i = 1; i < all; i += 1 + (i < all - 100 ? all / 50 : 0))
      run(i);
  }
  outputErrorString(true);
}

#endif
