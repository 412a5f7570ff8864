#include "vxString.h"

#include "vxHeap.h"

#include <algorithm>
#include <cwchar>
#include <cwctype>
#include <functional>
#include <new>
#include <utility>

#include <locale.h>

static int checkedLength(const wchar_t* text, int limit)
{
  const std::size_t length = text ? std::wcslen(text) : 0;
  if (length > static_cast<std::size_t>(limit))
    throw std::bad_alloc();
  return static_cast<int>(length);
}

VxString::VxString(const wchar_t* text) : VxString(text, checkedLength(text, maxLength)) {}

VxString::VxString(const wchar_t* chars, int length)
{
  assign(chars, length);
}

VxString::VxString(const VxString& other) : VxString(other.c_str(), other.mLength) {}

VxString::VxString(VxString&& other) noexcept
{
  *this = std::move(other);
}

VxString& VxString::operator=(const wchar_t* text)
{
  return assign(text, checkedLength(text, maxLength));
}

VxString& VxString::operator=(const VxString& other)
{
  return assign(other.c_str(), other.mLength);
}

VxString& VxString::operator=(VxString&& other) noexcept
{
  if (this == &other)
    return *this;
  setEmpty();
  if (other.mHeap)
  {
    mHeap = std::exchange(other.mHeap, nullptr);
    mCapacity = std::exchange(other.mCapacity, 0);
  }
  else
    copyWideChars(mInline, other.mInline, other.mLength + 1);
  mLength = other.mLength;
  other.setEmpty();
  return *this;
}

void VxString::copyWideChars(wchar_t* dest, const wchar_t* source, int count)
{
  if (count > 0)
    std::wmemmove(dest, source, count);
}

// Moves the text to a new heap buffer above `hint` characters that begins with `chars`. The old buffer is freed last,
// because chars may lie in it.
void VxString::allocateHeapBuffer(const wchar_t* chars, int length, long long hint)
{
  const long long capacity = (hint + 32) & ~31LL;
  auto* buffer =
    length <= maxLength ? static_cast<wchar_t*>(vxHeapAlloc(nullptr, capacity * sizeof(wchar_t))) : nullptr;
  if (!buffer)
    throw std::bad_alloc();
  copyWideChars(buffer, chars, length);
  buffer[length] = 0;
  vxHeapFree(nullptr, mHeap);
  mHeap = buffer;
  mLength = length;
  mCapacity = static_cast<int>(capacity);
}

VxString& VxString::assign(const wchar_t* chars, int length)
{
  if (!chars)
  {
    setEmpty();
    return *this;
  }
  length = std::max(length, 0);
  if (length >= std::max(mCapacity, inlineSize))
  {
    allocateHeapBuffer(chars, length, length);
    return *this;
  }
  wchar_t* storage = mHeap ? mHeap : mInline;
  copyWideChars(storage, chars, length);
  storage[length] = 0;
  mLength = length;
  return *this;
}

VxString& VxString::append(const wchar_t* text)
{
  return append(text, checkedLength(text, maxLength));
}

VxString& VxString::append(const wchar_t* chars, int length)
{
  if (!chars || length <= 0)
    return *this;
  const long long newLength = static_cast<long long>(mLength) + length;
  if (newLength > maxLength)
    throw std::bad_alloc();
  if (newLength >= std::max(mCapacity, inlineSize))
  {
    const std::less<const wchar_t*> before;
    const bool own = !before(chars, c_str()) && !before(c_str() + mLength, chars);
    const std::ptrdiff_t offset = own ? chars - c_str() : 0;
    const long long grown = std::min(mCapacity * 3LL / 2, static_cast<long long>(maxLength));
    allocateHeapBuffer(c_str(), mLength, std::max(grown, newLength));
    if (own)
      chars = mHeap + offset;
  }
  wchar_t* storage = mHeap ? mHeap : mInline;
  copyWideChars(storage + mLength, chars, length);
  mLength = static_cast<int>(newLength);
  storage[mLength] = 0;
  return *this;
}

void VxString::setEmpty() noexcept
{
  vxHeapFree(nullptr, std::exchange(mHeap, nullptr));
  mLength = mCapacity = 0;
  mInline[0] = 0;
}

int VxString::compareNoCase(const wchar_t* other) const
{
  return vxWcsicmp(c_str(), other);
}

VxString VxString::left(int count) const
{
  return VxString(c_str(), std::clamp(count, 0, mLength));
}

VxString VxString::trim() const
{
  const wchar_t* begin = c_str();
  const wchar_t* end = begin + mLength;
  const auto isSpace = [](wchar_t c) { return c == L' ' || (c >= L'\t' && c <= L'\r') || c == 0xa0; };
  while (begin != end && isSpace(*begin))
    ++begin;
  while (begin != end && isSpace(end[-1]))
    --end;
  return VxString(begin, static_cast<int>(end - begin));
}

int vxCompare(const wchar_t* a, const wchar_t* b)
{
  return std::wcscmp(a ? a : L"", b ? b : L"");
}

static wchar_t fold(wchar_t c)
{
  if (c >= L'A' && c <= L'Z')
    return c + 32;
  if (c <= 127)
    return c;
  // The process usually runs in the "C" locale, which knows no letters above 127.
  static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return unicode ? static_cast<wchar_t>(towlower_l(c, unicode)) : c;
}

int vxWcsicmp(const wchar_t* a, const wchar_t* b)
{
  const bool aEmpty = !a || !*a;
  const bool bEmpty = !b || !*b;
  if (aEmpty || bEmpty)
    return aEmpty == bEmpty ? 0 : aEmpty ? -1 : 1;
  while (*a && fold(*a) == fold(*b))
    ++a, ++b;
  return *b ? fold(*a) - fold(*b) : *a;
}
