/*
 * Implements a string that keeps short text inside the object and longer text in a heap buffer it
 * owns. While m_heap is null, m_capacity is 0 and m_inline holds the text. Construction and
 * copying go through assign, and assign and append turn to allocateHeapBuffer when the text does
 * not fit. Both accept characters from the string itself.
 */
#include "vxString.h"

#include "vxHeap.h"

#include <algorithm>
#include <cwchar>
#include <cwctype>
#include <functional>
#include <new>
#include <utility>

#include <locale.h>

// Null counts as empty. The length is checked before it is narrowed to int.
static int checkedLength(const wchar_t* text, int limit)
{
  const std::size_t length = text ? std::wcslen(text) : 0;
  if (length > static_cast<std::size_t>(limit))
    throw std::bad_alloc();
  return static_cast<int>(length);
}

VxString::VxString(const wchar_t* text) : VxString(text, checkedLength(text, kMaxLength))
{}

VxString::VxString(const wchar_t* chars, int length)
{
  assign(chars, length);
}

VxString::VxString(const VxString& other) : VxString(other.c_str(), other.m_length)
{}

VxString::VxString(VxString&& other) noexcept
{
  *this = std::move(other);
}

VxString& VxString::operator=(const wchar_t* text)
{
  return assign(text, checkedLength(text, kMaxLength));
}

VxString& VxString::operator=(const VxString& other)
{
  return assign(other.c_str(), other.m_length);
}

VxString& VxString::operator=(VxString&& other) noexcept
{
  if (this == &other)
    return *this;
  setEmpty();
  // A heap buffer changes hands without copying; inline text has to be copied, including its
  // terminating zero.
  if (other.m_heap)
  {
    m_heap = std::exchange(other.m_heap, nullptr);
    m_capacity = std::exchange(other.m_capacity, 0);
  }
  else
    copyWideChars(m_inline, other.m_inline, other.m_length + 1);
  m_length = other.m_length;
  other.setEmpty();
  return *this;
}

void VxString::copyWideChars(wchar_t* dest, const wchar_t* source, int count)
{
  if (count > 0)
    std::wmemmove(dest, source, count);
}

// Allocates a heap buffer for more than `hint` characters and copies `chars` into it. The old buffer is freed last,
// because `chars` may point into it.
void VxString::allocateHeapBuffer(const wchar_t* chars, int length, long long hint)
{
  // Rounds up to a multiple of 32 that is above the hint, which leaves room for the terminating
  // zero: 31 gives 32, and 32 gives 64.
  const long long capacity = (hint + 32) & ~31LL;
  auto* buffer =
    length <= kMaxLength ? static_cast<wchar_t*>(vxHeapAlloc(nullptr, capacity * sizeof(wchar_t))) : nullptr;
  if (!buffer)
    throw std::bad_alloc();
  copyWideChars(buffer, chars, length);
  buffer[length] = 0;
  vxHeapFree(nullptr, m_heap);
  m_heap = buffer;
  m_length = length;
  m_capacity = static_cast<int>(capacity);
}

VxString& VxString::assign(const wchar_t* chars, int length)
{
  if (!chars)
  {
    setEmpty();
    return *this;
  }
  length = std::max(length, 0);
  // Equality already needs a new buffer because of the terminating zero. A heap buffer is always
  // larger than kInlineSize, so the maximum is the size of the storage in use.
  if (length >= std::max(m_capacity, kInlineSize))
  {
    allocateHeapBuffer(chars, length, length);
    return *this;
  }
  wchar_t* storage = m_heap ? m_heap : m_inline;
  copyWideChars(storage, chars, length);
  storage[length] = 0;
  m_length = length;
  return *this;
}

VxString& VxString::append(const wchar_t* text)
{
  return append(text, checkedLength(text, kMaxLength));
}

VxString& VxString::append(const wchar_t* chars, int length)
{
  if (!chars || length <= 0)
    return *this;
  // Added in 64 bits, because the sum of two ints could overflow before the check.
  const long long newLength = static_cast<long long>(m_length) + length;
  if (newLength > kMaxLength)
    throw std::bad_alloc();
  if (newLength >= std::max(m_capacity, kInlineSize))
  {
    const std::less<const wchar_t*> before;
    // Detects characters from this string, whose old buffer is about to be freed; the offset finds
    // them again in the new one. std::less gives a defined order even for unrelated pointers.
    const bool own = !before(chars, c_str()) && !before(c_str() + m_length, chars);
    const std::ptrdiff_t offset = own ? chars - c_str() : 0;
    // Growing by half keeps repeated appending cheap: a full capacity of 64 asks for 96 and gets
    // 128.
    const long long grown = std::min(m_capacity * 3LL / 2, static_cast<long long>(kMaxLength));
    allocateHeapBuffer(c_str(), m_length, std::max(grown, newLength));
    if (own)
      chars = m_heap + offset;
  }
  wchar_t* storage = m_heap ? m_heap : m_inline;
  copyWideChars(storage + m_length, chars, length);
  m_length = static_cast<int>(newLength);
  storage[m_length] = 0;
  return *this;
}

void VxString::setEmpty() noexcept
{
  // Frees the buffer as well, so the next text starts inline again.
  vxHeapFree(nullptr, std::exchange(m_heap, nullptr));
  m_length = m_capacity = 0;
  m_inline[0] = 0;
}

int VxString::compareNoCase(const wchar_t* other) const
{
  return vxWcsicmp(c_str(), other);
}

VxString VxString::left(int count) const
{
  return VxString(c_str(), std::clamp(count, 0, m_length));
}

VxString VxString::trim() const
{
  const wchar_t* begin = c_str();
  const wchar_t* end = begin + m_length;
  // Covers the blank, tab to carriage return, and the no-break space.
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
  // Without the locale, letters above 127 keep their case.
  return unicode ? static_cast<wchar_t>(towlower_l(c, unicode)) : c;
}

int vxWcsicmp(const wchar_t* a, const wchar_t* b)
{
  const bool aEmpty = !a || !*a;
  const bool bEmpty = !b || !*b;
  // Null and empty are equal and come before other text.
  if (aEmpty || bEmpty)
    return aEmpty == bEmpty ? 0 : aEmpty ? -1 : 1;
  while (*a && fold(*a) == fold(*b))
    ++a, ++b;
  // If `b` has ended, the rest of `a` decides: zero means equal, otherwise `a` is greater. "abc"
  // against "ABD" gives -1.
  return *b ? fold(*a) - fold(*b) : *a;
}
