#include "vxHeap.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <vector>

void* vxHeapAlloc(void*, std::size_t size)
{
  return std::malloc(size ? size : 1);
}

void vxHeapFree(void*, void* p)
{
  std::free(p);
}

static void* clearedBlock(std::size_t size)
{
  void* block = vxHeapAlloc(nullptr, size);
  if (!block)
    throw std::bad_alloc();
  return std::memset(block, 0, size);
}

void* VxHeapOperators::operator new(std::size_t size)
{
  return clearedBlock(size);
}

void VxHeapOperators::operator delete(void* p) noexcept
{
  vxHeapFree(nullptr, p);
}

wchar_t* vxutNewString(const wchar_t* text)
{
  if (!text)
    return nullptr;
  const std::size_t size = (std::wcslen(text) + 1) * sizeof(wchar_t);
  void* copy = vxHeapAlloc(nullptr, size);
  return copy ? static_cast<wchar_t*>(std::memcpy(copy, text, size)) : nullptr;
}

wchar_t* vxStrdup(const wchar_t* text)
{
  return vxutNewString(text);
}

wchar_t* strsave(const wchar_t* text)
{
  return vxutNewString(text);
}

void vxutDelBuffer(wchar_t*& buffer)
{
  vxHeapFree(nullptr, buffer);
  buffer = nullptr;
}

// Returns the announced allocations of the calling thread. Static objects still create and delete host objects after
// the main thread's thread-local objects are destroyed. Therefore the stack is accessed through a plain pointer, and is
// created again if it is needed once more.
static std::vector<VxDbSystemInternals::Allocation>& announced()
{
  using Stack = std::vector<VxDbSystemInternals::Allocation>;
  thread_local Stack* stack = nullptr;
  struct Owner
  {
    Stack*& held;
    ~Owner() { delete std::exchange(held, nullptr); }
  };
  thread_local Owner owner{stack};
  if (!owner.held)
    owner.held = new Stack;
  return *owner.held;
}

static auto findAnnounced(const void* block)
{
  auto& stack = announced();
  return std::find_if(stack.begin(), stack.end(), [=](const auto& entry) { return entry.block == block; });
}

void VxDbSystemInternals::pushLastAllocation(void* block, std::size_t publicSize, std::size_t gap, std::size_t impSize)
{
  // The address may still be listed, if a constructor did not use its entry and another thread freed the object.
  forgetAllocation(block);
  announced().push_back({block, publicSize, gap, impSize});
}

VxDbSystemInternals::Allocation VxDbSystemInternals::popLastAllocation(const void* self)
{
  auto& stack = announced();
  const auto found = findAnnounced(self);
  if (found == stack.end())
    return {};
  const Allocation result = *found;
  stack.erase(found, stack.end());   // later entries belong to complete objects: the arguments of this constructor
  return result;
}

void VxDbSystemInternals::forgetAllocation(const void* block)
{
  auto& stack = announced();
  const auto found = findAnnounced(block);
  if (found != stack.end())
    stack.erase(found);
}

void* vxAllocWithImp(std::size_t publicSize, std::size_t impSize)
{
  constexpr std::size_t kAlignment = alignof(std::max_align_t);
  const std::size_t gap = (kAlignment - publicSize % kAlignment) % kAlignment;
  void* block = clearedBlock(publicSize + gap + impSize);
  try
  {
    VxDbSystemInternals::pushLastAllocation(block, publicSize, gap, impSize);
  }
  catch (...)
  {
    vxHeapFree(nullptr, block);
    throw;
  }
  return block;
}

void vxFreeWithImp(void* block)
{
  VxDbSystemInternals::forgetAllocation(block);
  vxHeapFree(nullptr, block);
}
