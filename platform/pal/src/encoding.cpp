/*
 * Converts text between wide strings, in which one wchar_t is taken as one code point, and UTF-8
 * or UTF-16. Bytes that are not valid UTF-8 become escape characters on reading, and vxToUtf8
 * turns these back into the same bytes. Null text gives an empty result.
 */
#include "vxText.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <cwchar>

namespace {
constexpr char32_t kReplacement = 0xfffd;
constexpr char32_t kFirstEscape = 0xdc80;   // stands for the byte 0x80
constexpr char32_t kLastEscape = 0xdcff;

char32_t codePoint(wchar_t c)
{
  // A negative wchar_t becomes a huge unsigned value here, so it is replaced too.
  const auto code = static_cast<char32_t>(c);
  return code <= 0x10ffff ? code : kReplacement;
}

// Reads one UTF-8 character and moves `p` past it. A byte that starts no valid character is returned as its escape
// character. Encoded surrogates are accepted, except those that serve as escapes: their bytes are escaped one by one,
// so that they are written back unchanged.
char32_t readUtf8(const unsigned char*& p, const unsigned char* end)
{
  const unsigned char lead = *p++;
  if (lead < 0x80)
    return lead;
  const int more = lead >= 0xf0 ? 3 : lead >= 0xe0 ? 2 : 1;
  constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
  char32_t code = lead & (0x3f >> more);
  // Checking the remaining length first keeps the loop from reading past the end. Leads 0xc0 and
  // 0xc1 could only start overlong forms.
  bool good = lead >= 0xc2 && lead < 0xf5 && end - p >= more;
  for (int i = 0; good && i < more; ++i)
  {
    good = (p[i] & 0xc0) == 0x80;
    code = code << 6 | (p[i] & 0x3f);
  }
  // The minimum rejects overlong forms: e0 80 80 decodes to 0, below 0x800. On failure `p` has
  // passed only the lead, so the next call looks at the following byte afresh.
  if (!good || code < kSmallest[more] || code > 0x10ffff || (code >= kFirstEscape && code <= kLastEscape))
    return kFirstEscape - 0x80 + lead;
  p += more;
  return code;
}

VxString toVxString(const std::wstring& text)
{
  // VxString refuses a text that is too long.
  return VxString(text.data(), static_cast<int>(std::min<std::size_t>(text.size(), INT_MAX)));
}
}   // namespace

std::string vxToUtf8(const wchar_t* text)
{
  std::string out;
  for (; text && *text; ++text)
  {
    const char32_t code = codePoint(*text);
    const auto add = [&](char32_t byte) { out += static_cast<char>(byte); };
    // Appends the low bits in groups of six, highest first. For 0x20ac the lead is e2, then come
    // 82 and ac.
    const auto addRest = [&](int bytes) {
      while (bytes--)
        add(0x80 | (code >> 6 * bytes & 0x3f));
    };
    if (code < 0x80)
      add(code);
    else if (code >= kFirstEscape && code <= kLastEscape)
      add(code & 0xff);
    else if (code < 0x800)
      add(0xc0 | code >> 6), addRest(1);
    else if (code < 0x10000)
      add(0xe0 | code >> 12), addRest(2);
    else
      add(0xf0 | code >> 18), addRest(3);
  }
  return out;
}

VxString vxFromUtf8(const char* text, std::size_t length)
{
  if (!text)
    return {};
  if (length == std::string::npos)
    length = std::strlen(text);
  auto p = reinterpret_cast<const unsigned char*>(text);
  std::wstring out;
  // readUtf8 never moves `p` beyond `end`, so the test for equality is enough.
  for (const auto end = p + length; p != end;)
    out += static_cast<wchar_t>(readUtf8(p, end));
  return toVxString(out);
}

std::u16string vxToUtf16(const wchar_t* text, int length)
{
  if (!text)
    return {};
  const std::size_t count = length < 0 ? std::wcslen(text) : static_cast<std::size_t>(length);
  std::u16string out;
  for (std::size_t i = 0; i < count; ++i)
  {
    const char32_t code = codePoint(text[i]);
    if (code >= 0x10000)
    {
      // 0xd7c0 is 0xd800 less 0x40, which takes off the 0x10000 offset after the shift. 0x1f600
      // gives d83d and de00.
      out += static_cast<char16_t>(0xd7c0 + (code >> 10));
      out += static_cast<char16_t>(0xdc00 | (code & 0x3ff));
    }
    else
      out += static_cast<char16_t>(code);
  }
  return out;
}

VxString vxFromUtf16(const char16_t* text, std::size_t length)
{
  std::wstring out;
  for (std::size_t i = 0; text && i < length; ++i)
  {
    char32_t code = text[i];
    // 0x36 and 0x37 are the top six bits of high and low surrogates. A surrogate without its
    // partner is kept as it is.
    if (code >> 10 == 0x36 && i + 1 < length && text[i + 1] >> 10 == 0x37)
      code = 0x10000 + ((code & 0x3ff) << 10) + (text[++i] & 0x3ff);
    out += static_cast<wchar_t>(code);
  }
  return toVxString(out);
}
