// Formatting of wide text by the types of the arguments.
//
// The format is first split into plain text and conversions. A conversion without an argument, or with an unknown
// letter, is printed as it is written in the format.
#include "vxUnitTexts.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cwchar>
#include <string>
#include <vector>

#include <locale.h>

namespace {
constexpr int kAbsent = -1;
// Must stay below kAbsent and must be resolved before widths are compared, because formatArgs
// takes a width below kAbsent for a negative argument.
constexpr int kFromArgument = -2;   // written as *
constexpr int kWidest = 1 << 20;    // limits width and precision, so that a wrong format cannot use up the memory
// D and R are not printf letters: appendReal sends them to the functions set by vxSetUnitTexts, D
// for lengths and R for angles.
constexpr const wchar_t* kRealLetters = L"eEfFgGaADR";

// One stretch of the format. The pointers refer to the caller's format, which must outlive the
// piece.
struct Piece
{
  const wchar_t* begin = nullptr;
  const wchar_t* end = nullptr;
  wchar_t letter = 0;   // 0: plain text
  std::string flags;
  int width = kAbsent;
  int precision = kAbsent;
  std::string size;   // h, l, z …
};

// Moves `p` behind the number or star; without either, `p` stays and the result is kAbsent.
int readNumber(const wchar_t*& p)
{
  if (*p == L'*')
  {
    ++p;
    return kFromArgument;
  }
  if (*p < L'0' || *p > L'9')
    return kAbsent;
  int number = 0;
  // Limiting after each digit also prevents overflow: the largest intermediate value is 1048576 *
  // 10 + 9, which fits into an int.
  for (; *p >= L'0' && *p <= L'9'; ++p)
    number = std::min(number * 10 + static_cast<int>(*p - L'0'), kWidest);
  return number;
}

// `p` is at a percent sign.
Piece readConversion(const wchar_t* p)
{
  Piece piece;
  piece.begin = p++;
  // The test for the end must come first, because wcschr also finds the terminating zero and the
  // loop would run past the format.
  for (; *p && std::wcschr(L"-+ #0", *p); ++p)
    piece.flags += static_cast<char>(*p);
  piece.width = readNumber(p);
  if (*p == L'.')
  {
    piece.precision = readNumber(++p);
    // A point without digits means zero, as in C: "%.f" prints 2.0 as 2.
    if (piece.precision == kAbsent)
      piece.precision = 0;
  }
  for (; *p && std::wcschr(L"hlLjzt", *p); ++p)
    piece.size += static_cast<char>(*p);
  if (*p && std::wcschr(L"diouxXeEfFgGaADRcsSp", *p))
    piece.letter = *p;
  // A format that ends inside a conversion ends the piece at the terminating zero, so that split
  // stops there.
  piece.end = *p ? p + 1 : p;
  return piece;
}

// Both formatArgs and formatV use this split, so they agree on which conversions take arguments. A
// null format gives no pieces.
std::vector<Piece> split(const wchar_t* format)
{
  std::vector<Piece> pieces;
  for (const wchar_t* p = format ? format : L""; *p;)
  {
    Piece piece;
    if (*p != L'%')
    {
      piece.begin = p;
      piece.end = p + std::wcscspn(p, L"%");
      p = piece.end;
    }
    else if (p[1] == L'%')
    {
      // The piece covers just the second percent sign, so "50%%" becomes the pieces "50" and "%".
      piece.begin = p + 1;
      piece.end = p = p + 2;
    }
    else
    {
      piece = readConversion(p);
      p = piece.end;
    }
    pieces.push_back(piece);
  }
  return pieces;
}

// A zero letter counts as found, because wcschr matches the terminating zero too; callers have to
// exclude it.
bool isOneOf(wchar_t letter, const wchar_t* letters)
{
  return std::wcschr(letters, letter) != nullptr;
}

void appendPadded(VxString& out, const Piece& piece, const wchar_t* text, int length)
{
  // An absent width is -1 and gives no padding; a width of 6 with the text "abc" gives 3 blanks.
  // Longer text is not cut.
  const int padding = std::max(piece.width - length, 0);
  const std::wstring blanks(padding, L' ');
  const bool textFirst = piece.flags.find('-') != std::string::npos;
  if (!textFirst)
    out.append(blanks.c_str(), padding);
  out.append(text, length);
  if (textFirst)
    out.append(blanks.c_str(), padding);
}

// Makes the calling thread format numbers with a decimal point, whatever locale the host has set, because programs read
// the numbers back and commas separate coordinates.
class PlainNumbers
{
public:
  PlainNumbers()
  {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    // uselocale changes the calling thread alone and returns the locale that was in force, which
    // the destructor puts back.
    m_before = uselocale(plain);
  }
  ~PlainNumbers() { uselocale(m_before); }
  PlainNumbers(const PlainNumbers&) = delete;
  PlainNumbers& operator=(const PlainNumbers&) = delete;

private:
  locale_t m_before = nullptr;
};

// `conversion` is the narrow form without flags, width and precision.
template<class T>
void appendNumber(VxString& out, const Piece& piece, bool withPrecision, const char* conversion, T value)
{
  // Rebuilds a printf format: flag "-", width 8, precision 2 and conversion "f" give "%-8.2f".
  std::string format = "%" + piece.flags;
  if (piece.width >= 0)
    format += std::to_string(piece.width);
  if (withPrecision && piece.precision >= 0)
    format += "." + std::to_string(piece.precision);
  format += conversion;
  const PlainNumbers plain;
  // The first call just measures. If it fails, the negative length becomes 0 and nothing is
  // appended.
  const int length = std::snprintf(nullptr, 0, format.c_str(), value);
  std::string narrow(std::max(length, 0) + 1, '\0');
  std::snprintf(narrow.data(), narrow.size(), format.c_str(), value);
  // The last character is the terminating zero of snprintf and is left out.
  out.append(std::wstring(narrow.begin(), narrow.end() - 1).c_str());
}

void appendInteger(VxString& out, const Piece& piece, const VxFormatArg& arg)
{
  const char letter = static_cast<char>(piece.letter);
  if (isOneOf(piece.letter, L"oxX"))
  {
    auto bits = static_cast<unsigned long long>(arg.integer());
    // Negative values were widened to 64 bits, so the surplus bits are removed: -1 from a 4-byte
    // argument prints as ffffffff with x. Eight bytes are excluded because a shift by 64 is
    // undefined.
    if (arg.bytes() < 8)
      bits &= (1ULL << 8 * arg.bytes()) - 1;
    appendNumber(out, piece, true, std::string{'l', 'l', letter}.c_str(), bits);
  }
  else
    appendNumber(out, piece, isOneOf(piece.letter, L"diu"), arg.isUnsigned64() ? "llu" : "lld", arg.integer());
}

// Stands in for both unit texts until vxSetUnitTexts is called: 2.5 becomes 2.5000.
VxString plainNumber(double value)
{
  return VxString::format(L"%.4f", value);
}

// Atomic, because one thread may set the functions while another formats. They are set one after
// the other, so a reader can meet the new length with the old angle.
struct UnitTexts
{
  std::atomic<VxUnitText> length{plainNumber}, angle{plainNumber};
};

UnitTexts& unitTexts()
{
  static UnitTexts texts;
  return texts;
}

void appendReal(VxString& out, const Piece& piece, double value)
{
  // The unit function alone decides the digits; of the conversion, just the width and the minus
  // flag count.
  if (piece.letter == L'D' || piece.letter == L'R')
  {
    const VxString text = (piece.letter == L'D' ? unitTexts().length : unitTexts().angle).load()(value);
    return appendPadded(out, piece, text, text.length());
  }
  // A real number under a letter for another type is printed with g and without the precision:
  // "%d" with 2.5 gives 2.5.
  const bool fits = isOneOf(piece.letter, L"eEfFgGaA");
  const char conversion[] = {fits ? static_cast<char>(piece.letter) : 'g', 0};
  appendNumber(out, piece, fits, conversion, value);
}

void appendText(VxString& out, const Piece& piece, const wchar_t* text)
{
  if (!text)
    text = L"";
  // wcsnlen looks at no more characters than the precision allows, so "%.3s" also works for text
  // that has no terminating zero after its third character.
  const bool cut = piece.precision >= 0 && isOneOf(piece.letter, L"sS");
  appendPadded(out, piece, text, static_cast<int>(cut ? wcsnlen(text, piece.precision) : std::wcslen(text)));
}

// The kind of the argument decides first and the letter second, so a letter that does not match
// cannot make a value be read as another type. The character A prints as A with s, but as 65 with
// d.
void appendArgument(VxString& out, const Piece& piece, const VxFormatArg& arg)
{
  const bool realWanted = isOneOf(piece.letter, kRealLetters);
  const bool integerWanted = isOneOf(piece.letter, L"diouxX");
  switch (arg.kind())
  {
  case VxFormatArg::Text: appendText(out, piece, arg.text()); break;
  case VxFormatArg::Real: appendReal(out, piece, arg.real()); break;
  case VxFormatArg::Address: appendNumber(out, piece, false, "p", arg.address()); break;
  case VxFormatArg::Integer:
  case VxFormatArg::Character:
    if (realWanted)
      appendReal(out, piece, static_cast<double>(arg.integer()));
    else if (piece.letter == L'c' || (arg.kind() == VxFormatArg::Character && !integerWanted))
    {
      const wchar_t character = static_cast<wchar_t>(arg.integer());
      appendPadded(out, piece, &character, 1);
    }
    else
      appendInteger(out, piece, arg);
    break;
  }
}
}   // namespace

// Both functions must be callable, because appendReal calls them without a check.
void vxSetUnitTexts(VxUnitText length, VxUnitText angle)
{
  unitTexts().length = length;
  unitTexts().angle = angle;
}

VxString VxString::formatArgs(const wchar_t* format, const VxFormatArg* args, std::size_t count)
{
  VxString out;
  std::size_t next = 0;
  // Replaces a star by the next argument, limited to kWidest in both directions before it is
  // narrowed to int. Without an argument left, the number counts as absent.
  const auto resolve = [&](int& number) {
    if (number == kFromArgument)
      number =
        next < count ? static_cast<int>(std::clamp(args[next++].integer(), -1LL * kWidest, 1LL * kWidest)) : kAbsent;
  };
  for (Piece& piece : split(format))
  {
    if (piece.letter)
    {
      // Width comes before precision and both before the value, the order in which formatV
      // collects them. A negative precision stays negative and is later ignored.
      resolve(piece.width);
      resolve(piece.precision);
    }
    // For "%*d" with -8 and 5, this gives the flag "-" and width 8, hence "5" and seven blanks.
    if (piece.width < kAbsent)   // a negative width argument means left-aligned
    {
      piece.flags += '-';
      piece.width = -piece.width;
    }
    if (piece.letter && next < count)
      appendArgument(out, piece, args[next++]);
    else
      out.append(piece.begin, static_cast<int>(piece.end - piece.begin));
  }
  return out;
}

// Turns the untyped arguments into a typed list, guided by the letters, and leaves the printing to
// formatArgs. Each conversion must add exactly the entries that formatArgs takes, or later values
// shift.
VxString VxString::formatV(const wchar_t* format, va_list args)
{
  std::vector<VxFormatArg> list;
  for (const Piece& piece : split(format))
  {
    if (!piece.letter)
      continue;
    for (int number : {piece.width, piece.precision})
      if (number == kFromArgument)
        list.emplace_back(va_arg(args, int));
    // The blank replaces a missing size, because isOneOf would accept a zero.
    const bool isLong = isOneOf(piece.size.empty() ? L' ' : piece.size[0], L"ljzt");
    // Both letters expect wide text here, unlike %s in the narrow printf.
    if (isOneOf(piece.letter, L"sS"))
      list.emplace_back(va_arg(args, const wchar_t*));
    else if (piece.letter == L'p')
      list.emplace_back(va_arg(args, const void*));
    else if (isOneOf(piece.letter, kRealLetters))
      list.emplace_back(piece.size == "L" ? static_cast<double>(va_arg(args, long double)) : va_arg(args, double));
    else if (isLong && piece.letter != L'c')   // all of them have 64 bits
      isOneOf(piece.letter, L"di") ? list.emplace_back(va_arg(args, long long))
                                   : list.emplace_back(va_arg(args, unsigned long long));
    else
      isOneOf(piece.letter, L"dic") ? list.emplace_back(va_arg(args, int)) : list.emplace_back(va_arg(args, unsigned));
  }
  return formatArgs(format, list.data(), list.size());
}
