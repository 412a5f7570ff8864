// The host heap, and objects that share one heap block with their implementation.
//
// A database object is a small public object with a pointer to its implementation. Both normally lie in one block:
// the public class's operator new takes room for the two with vxAllocWithImp, which announces the block, and the
// public constructor builds the implementation behind itself with vxBuildImp. An object that was not allocated that
// way (a local variable, a derived class with a larger implementation) gets an implementation in a block of its own.
// Announcements are kept per thread and found by address, so objects made while others are under construction do not
// disturb each other.
#pragma once

#include <cstddef>
#include <new>
#include <utility>

// Allocate and free memory on the process heap, whatever `heap` is. Blocks may also be freed with std::free. Null if
// there is no memory. Freeing null is allowed.
void* vxHeapAlloc(void* heap, std::size_t size);
void vxHeapFree(void* heap, void* p);

// Base of the classes whose objects live on the host heap. Their memory is cleared before construction.
class VxHeapOperators
{
public:
  static void* operator new(std::size_t size);
  static void* operator new(std::size_t, void* place) noexcept { return place; }
  static void operator delete(void* p) noexcept;
  static void operator delete(void*, void*) noexcept {}
};

// Heap copies of a text (null gives null, and so does a lack of memory). The caller frees them with vxutDelBuffer.
wchar_t* vxutNewString(const wchar_t* text);
wchar_t* vxStrdup(const wchar_t* text);
wchar_t* strsave(const wchar_t* text);
void vxutDelBuffer(wchar_t*& buffer);   // accepts null, leaves null

// The announced allocations. A constructor that takes a null pointer of this type makes an object without
// implementation.
class VxDbSystemInternals
{
public:
  struct Allocation
  {
    void* block = nullptr;
    std::size_t publicSize = 0;
    std::size_t gap = 0;   // between the public object and the room for the implementation
    std::size_t impSize = 0;
  };
  static void pushLastAllocation(void* block, std::size_t publicSize, std::size_t gap, std::size_t impSize);
  static Allocation popLastAllocation(const void* self);   // block is null when self was not announced on this thread
  static void forgetAllocation(const void* block);
};

void* vxAllocWithImp(std::size_t publicSize, std::size_t impSize);   // cleared and announced; throws std::bad_alloc
void vxFreeWithImp(void* block);

// Builds the implementation of the public object `self`, from self's constructor. `inBlock` tells that it lies in
// self's own block: then its owner destroys it but does not free it.
template<class Imp, class... Args>
Imp* vxBuildImp(void* self, bool& inBlock, Args&&... args)
{
  static_assert(alignof(Imp) <= alignof(std::max_align_t), "blocks are aligned for the standard types only");
  const auto room = VxDbSystemInternals::popLastAllocation(self);
  inBlock = room.block && room.impSize >= sizeof(Imp);
  if (!inBlock)
    return new Imp(std::forward<Args>(args)...);
  void* place = static_cast<char*>(room.block) + room.publicSize + room.gap;
  return ::new (place) Imp(std::forward<Args>(args)...);
}
