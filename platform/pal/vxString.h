// The host's wide text. Texts below 20 characters live inside the object, longer ones on the heap.
//
// c_str() and the conversion to const wchar_t* are never null and stay valid until the next change. A source may lie
// inside the text's own characters. A lack of memory throws std::bad_alloc and leaves the text as it was.
#pragma once

#include "vxFormat.h"

#include <cstdarg>
#include <cstddef>

class VxString
{
public:
  VxString() = default;
  VxString(const wchar_t* text);   // null: empty
  VxString(const wchar_t* chars, int length);
  VxString(const VxString& other);
  VxString(VxString&& other) noexcept;
  ~VxString() { setEmpty(); }
  VxString& operator=(const wchar_t* text);
  VxString& operator=(const VxString& other);
  VxString& operator=(VxString&& other) noexcept;

  int length() const { return m_length; }
  bool isEmpty() const { return m_length == 0; }
  const wchar_t* c_str() const { return m_heap ? m_heap : m_inline; }
  operator const wchar_t*() const { return c_str(); }
  explicit operator bool() const = delete;      // would be true for an empty text as well: ask isEmpty()
  int capacity() const { return m_capacity; }   // in characters with the terminator; 0 while inline

  VxString& assign(const wchar_t* chars, int length);
  VxString& append(const wchar_t* chars, int length);
  VxString& append(const wchar_t* text);
  VxString& append(const VxString& text) { return append(text.c_str(), text.length()); }
  VxString& append(wchar_t character) { return append(&character, 1); }
  void setEmpty() noexcept;   // also frees the heap buffer

  // 0 when equal but for case; otherwise the sign tells the order. Null counts as empty.
  int compareNoCase(const wchar_t* other) const;

  [[nodiscard]] VxString left(int count) const;
  [[nodiscard]] VxString trim() const;   // without white space at either end

  // Formats like printf, but %s takes wide text. The result may have any length.
  template<class... Args>
  [[nodiscard]] static VxString format(const wchar_t* format, const Args&... args)
  {
    const VxFormatArg list[] = {VxFormatArg(args)..., VxFormatArg(0)};   // never an empty array
    return formatArgs(format, list, sizeof...(args));
  }
  // Does not check the types of the arguments: use it only with formats that are literals.
  [[nodiscard]] static VxString formatV(const wchar_t* format, va_list args);

private:
  static constexpr int kInlineSize = 20;
  static constexpr int kMaxLength = 0x3fffffff;

  static void copyWideChars(wchar_t* dest, const wchar_t* source, int count);
  void allocateHeapBuffer(const wchar_t* chars, int length, long long hint);
  static VxString formatArgs(const wchar_t* format, const VxFormatArg* args, std::size_t count);

  wchar_t* m_heap = nullptr;   // null: the characters are in m_inline
  int m_length = 0;
  int m_capacity = 0;
  wchar_t m_inline[kInlineSize] = {};
};

// Exact, character by character. Null counts as empty.
int vxCompare(const wchar_t* a, const wchar_t* b);
inline bool operator==(const VxString& a, const VxString& b)
{
  return vxCompare(a, b) == 0;
}
inline bool operator==(const VxString& a, const wchar_t* b)
{
  return vxCompare(a, b) == 0;
}
inline bool operator==(const wchar_t* a, const VxString& b)
{
  return vxCompare(a, b) == 0;
}
inline bool operator!=(const VxString& a, const VxString& b)
{
  return vxCompare(a, b) != 0;
}
inline bool operator!=(const VxString& a, const wchar_t* b)
{
  return vxCompare(a, b) != 0;
}
inline bool operator!=(const wchar_t* a, const VxString& b)
{
  return vxCompare(a, b) != 0;
}
inline bool operator<(const VxString& a, const VxString& b)
{
  return vxCompare(a, b) < 0;
}

// Compares plain texts like VxString::compareNoCase.
int vxWcsicmp(const wchar_t* a, const wchar_t* b);
