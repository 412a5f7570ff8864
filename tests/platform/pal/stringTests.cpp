/*
 * Checks VxString and its formatting. Short texts lie inside the object and longer ones on the
 * heap, so many cases use lengths on both sides of that border, or cross it. The format tests
 * cover two ways in: format() knows the types of its arguments, while formatV() has only the
 * letters of the format to go by.
 */
#include "vxString.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cstdarg>
#include <string>

// Makes the sanitizer's allocator return null if there is not enough memory, as the normal one does.
extern "C" const char* __asan_default_options()
{
  // The sanitizer's runtime finds this function by its name at startup. Without the option it
  // would end the process at a huge request, and no std::bad_alloc could be tested.
  return "allocator_may_return_null=1";
}

static VxString ofLength(int length)
{
  return VxString(std::wstring(length, L'x').c_str());
}

TEST(String, StorageFollowsTheLength)
{
  const struct
  {
    // A capacity of 0 means that the text lies in the object, which holds 19 characters and the
    // terminator. Heap storage comes in steps of 32 and counts the terminator: 31 + 1 fits into
    // 32, but 32 + 1 needs 64.
    int length, capacity;
  } cases[] = {{0, 0}, {19, 0}, {20, 32}, {31, 32}, {32, 64}, {64, 96}};
  for (const auto& c : cases)
  {
    const VxString text = ofLength(c.length);
    EXPECT_EQ(text.capacity(), c.capacity) << c.length;
    EXPECT_EQ(VxString(text).capacity(), c.capacity) << c.length;
    EXPECT_EQ(text.length(), c.length);
    EXPECT_EQ(std::wcslen(text), static_cast<std::size_t>(c.length));
  }

  VxString text = ofLength(31);
  text.append(L'y');
  EXPECT_EQ(text.capacity(), 64);
  text = L"short";   // heap storage is kept while it fits
  EXPECT_EQ(text.capacity(), 64);
  EXPECT_EQ(text, L"short");
  // Unlike a short text, null gives the heap storage back.
  text = nullptr;
  EXPECT_EQ(text.capacity(), 0);
  EXPECT_EQ(text, L"");
}

TEST(String, TakesItsOwnCharacters)
{
  // Doubling 10 or 19 characters moves the text from the object to the heap; 31 fills its heap
  // block exactly, and 40 outgrows one of 64. In each case the source lies in the storage being
  // replaced.
  for (int length : {10, 19, 31, 40})
  {
    VxString text(L"ab");
    text.append(ofLength(length - 2));
    const std::wstring before = text.c_str();
    text.append(text);
    EXPECT_EQ(text.c_str(), before + before);
    // Source and target overlap, shifted by one character.
    text = text.c_str() + 1;
    EXPECT_EQ(text.c_str(), (before + before).substr(1));
    text = *&text;
    text.append(text.c_str() + 1, 1);
    EXPECT_EQ(text.c_str(), (before + before).substr(1) + L"x");
  }
}

TEST(String, MovedFromIsEmpty)
{
  // One text lies in the object and has to be copied, the other is on the heap.
  for (int length : {5, 25})
  {
    VxString from = ofLength(length);
    VxString to(L"a text that was there before the move");
    to = std::move(from);
    EXPECT_EQ(to, ofLength(length));
    EXPECT_TRUE(from.isEmpty());
    EXPECT_EQ(from, L"");
    EXPECT_EQ(from.capacity(), 0);
  }
}

TEST(String, ComparesWithoutCase)
{
  const struct
  {
    const wchar_t *a, *b;
    // Only the sign of a result counts. Null compares like an empty text. "[" lies between the
    // upper and the lower case letters, so it comes before "a" only if letters are compared in
    // lower case.
    int sign;
  } cases[] = {
    {L"ABC", L"abc", 0}, {L"abc", L"abcd", -1}, {L"abcd", L"ABC", 1}, {L"", nullptr, 0}, {L"", L"a", -1},
    {L"a", nullptr, 1},  {L"a", L"B", -1},      {L"[", L"a", -1},     {L"É", L"é", 0},   {L"Ж", L"ж", 0},
  };
  for (const auto& c : cases)
  {
    const int result = VxString(c.a).compareNoCase(c.b);
    EXPECT_EQ((result > 0) - (result < 0), c.sign) << c.a << " " << (c.b ? c.b : L"null");
  }
  EXPECT_TRUE(VxString(L"A") != L"a");
  EXPECT_TRUE(VxString(L"a") < VxString(L"ab"));
}

TEST(String, CutsPieces)
{
  EXPECT_EQ(VxString(L" \t a b\n").trim(), L"a b");
  EXPECT_EQ(VxString(L"  ").trim(), L"");
  EXPECT_EQ(VxString(L"abc").left(2), L"ab");
  EXPECT_EQ(VxString(L"abc").left(9), L"abc");
  EXPECT_EQ(VxString(L"abc").left(-1), L"");
}

TEST(String, RefusesLengthsThatOverflow)
{
  VxString text(L"kept");
  EXPECT_THROW(text.assign(L"", 0x40000000), std::bad_alloc);
  // This count alone is below the one refused above; only together with the 4 characters already
  // there does it exceed it. The text must stay as it was after both failures.
  EXPECT_THROW(text.append(L"", 0x3fffffff), std::bad_alloc);
  EXPECT_EQ(text, L"kept");
}

TEST(Format, GoesByTheTypesOfTheArguments)
{
  const VxString text(L"Fläche");
  const struct
  {
    // The argument's type decides how it is read, and the letter only how it is shown. A width of
    // -8 given for * means left-aligned in 8 places. Conversions without an argument stay in the
    // text, and surplus arguments are dropped.
    VxString made;
    const wchar_t* expected;
  } cases[] = {
    {VxString::format(L"Surface (%s)", text), L"Surface (Fläche)"},
    {VxString::format(L"%s (%d) 100%%", L"a", 5), L"a (5) 100%"},
    {VxString::format(L"[%8s|%-8s|%.2s|%*s]", text, text, text, -8, text), L"[  Fläche|Fläche  |Fl|Fläche  ]"},
    {VxString::format(L"%05d %+d %x %lu %lld", 42, 7, -1, 3000000000u, -5LL), L"00042 +7 ffffffff 3000000000 -5"},
    {VxString::format(L"%d", 18446744073709551615ULL), L"18446744073709551615"},
    {VxString::format(L"%.3f %g %6.1f|%.*f", 1.5, 0.25, 2.0f, 1, 3.14159), L"1.500 0.25    2.0|3.1"},
    {VxString::format(L"%c%c", L'é', 65), L"éA"},
    // formats that do not match their arguments
    {VxString::format(L"%s %s %s", 5, 2.5, L'c'), L"5 2.5 c"},
    {VxString::format(L"%d %f", L"text", 3), L"text 3.000000"},
    {VxString::format(L"%s %s", L"one"), L"one %s"},
    {VxString::format(L"none", L"one"), L"none"},
    {VxString::format(L"%n %y %", 1, 2), L"%n %y %"},
    {VxString::format(L"<%s>", static_cast<const wchar_t*>(nullptr)), L"<>"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(c.made, c.expected) << c.made.c_str() << " / " << c.expected;
  EXPECT_EQ(VxString::format(L"%s%s", ofLength(100000), L"é").length(), 100001);
}

// Provides a real va_list, which can only be made inside a variadic function.
static VxString formatted(const wchar_t* format, ...)
{
  va_list args;
  va_start(args, format);
  VxString text = VxString::formatV(format, args);
  va_end(args);
  return text;
}

TEST(Format, ReadsAnArgumentList)
{
  // The arguments differ in size, so one read with the wrong type would also spoil those after it.
  // 2.25 lies exactly between two results and is rounded to the even digit, 2.2.
  EXPECT_EQ(
    formatted(L"%s|%*d|%c|%lld|%zu|%u|%.1f|%Lg|%%", L"é", 4, 7, L'ß', 1LL << 40, sizeof(int), 4000000000u, 2.25, 0.5L),
    L"é|   7|ß|1099511627776|4|4000000000|2.2|0.5|%");
}

// The host usually sets the user's locale for the whole process. Numbers must be written with a point all the same.
TEST(Format, WritesAPointInEveryLanguage)
{
  // Copied into a string, because later calls of setlocale may overwrite the text it returns.
  const std::string before = std::setlocale(LC_NUMERIC, nullptr);
  if (!std::setlocale(LC_NUMERIC, "de_DE.UTF-8") && !std::setlocale(LC_NUMERIC, "fr_FR.UTF-8"))
    GTEST_SKIP() << "this machine has no language that writes a comma";
  EXPECT_EQ(VxString::format(L"%f,%g", 1.5, 0.25), L"1.500000,0.25");
  EXPECT_STREQ(std::localeconv()->decimal_point, ",") << "the host's choice stays";
  std::setlocale(LC_NUMERIC, before.c_str());
}
