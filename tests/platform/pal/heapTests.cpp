/*
 * Checks the allocation of an object together with its implementation. operator new reserves one
 * block for both and announces it; the constructor then looks up the announcement by its own
 * address and builds the implementation behind the object, or in a separate block if that is
 * impossible. The flag inBlock records which way was taken, and the destructor depends on it.
 */
#include "veltStatus.h"
#include "vxHeap.h"
#include "vxString.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>

namespace {
struct Imp : VxHeapOperators
{
  double value = 1;
};
struct LargerImp : Imp
{
  char more[100] = {};
};

// Creates an object and its implementation in one memory block, like all database objects.
template<class ImpType>
struct Public
{
  explicit Public(Public* = nullptr) { imp = vxBuildImp<ImpType>(this, inBlock); }
  ~Public()
  {
    // An implementation in the shared block is only destroyed here, because its memory goes with
    // the object in operator delete.
    if (inBlock)
      imp->~ImpType();
    else
      delete imp;
  }
  static void* operator new(std::size_t size) { return vxAllocWithImp(size, sizeof(Imp)); }
  static void operator delete(void* p) { vxFreeWithImp(p); }

  bool liesBehind() const { return reinterpret_cast<const char*>(imp) >= reinterpret_cast<const char*>(this + 1); }
  ImpType* imp = nullptr;
  bool inBlock = false;
  char odd[5] = {};
};
using Object = Public<Imp>;
}   // namespace

TEST(TwoInOneBlock, TheImplementationLiesBehindItsObject)
{
  std::unique_ptr<Object> inner;
  // The outer block is allocated before the constructor's argument is evaluated. The inner object
  // is thus allocated and built in between, and the outer one must still find its own
  // announcement.
  std::unique_ptr<Object> outer(new Object((inner.reset(new Object), inner.get())));
  for (const Object* object : {inner.get(), outer.get()})
  {
    EXPECT_TRUE(object->inBlock);
    EXPECT_TRUE(object->liesBehind());
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(object->imp) % 16, 0u);
  }
}

TEST(TwoInOneBlock, OthersGetABlockOfTheirOwn)
{
  Object local;
  EXPECT_FALSE(local.inBlock);
  // Its operator new leaves room only for the smaller implementation.
  std::unique_ptr<Public<LargerImp>> larger(new Public<LargerImp>);
  EXPECT_FALSE(larger->inBlock);
}

TEST(TwoInOneBlock, AnnouncementsAreFoundByAddress)
{
  void* first = vxAllocWithImp(24, 8);
  void* second = vxAllocWithImp(32, 8);
  // An unknown address yields no block and leaves the waiting announcements alone.
  EXPECT_EQ(VxDbSystemInternals::popLastAllocation(&first).block, nullptr);
  const auto found = VxDbSystemInternals::popLastAllocation(first);
  EXPECT_EQ(found.block, first);
  // The 24 bytes are followed by a gap of 8, so that the implementation starts at a multiple of
  // 16.
  EXPECT_EQ(found.publicSize + found.gap, 32u);
  // Its announcement was discarded when the older one was taken.
  EXPECT_EQ(VxDbSystemInternals::popLastAllocation(second).block, nullptr);
  vxFreeWithImp(first);
  vxFreeWithImp(second);
}

TEST(Heap, CopiesTexts)
{
  wchar_t* copy = vxutNewString(L"text");
  EXPECT_STREQ(copy, L"text");
  // Takes the pointer by reference and sets it to null, which makes the second call harmless.
  vxutDelBuffer(copy);
  EXPECT_EQ(copy, nullptr);
  vxutDelBuffer(copy);
  EXPECT_EQ(vxStrdup(nullptr), nullptr);
}
