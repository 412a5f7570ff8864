/*
 * Checks how texts enter and leave the program: conversion between encodings, output through a
 * replaceable receiver, the table of resource texts and the values of resbuf chains. The encodings
 * must give back exactly what they received, even if it was invalid.
 */
#include "vxResbuf.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <regex>
#include <sstream>

TEST(Encoding, Utf8ComesBackByteForByte)
{
  const struct
  {
    const char* bytes;
    // A byte that cannot be decoded becomes 0xdc00 plus the byte, so 0xff turns into 0xdcff. The
    // last case would decode to 0xdc80, which would go back as the single byte 0x80; its three
    // bytes are therefore escaped one by one.
    std::wstring text;
  } cases[] = {
    {"plain", L"plain"},
    {"Fl\xc3\xa4"
     "che \xe2\x82\xac \xf0\x9f\x98\x80",
     L"Fläche € \U0001F600"},
    {"a\xff\xc3", L"a\xdcff\xdcc3"},                                 // an invalid byte, and an incomplete character
    {"\xc0\xaf \xe0\x80\x80", L"\xdcc0\xdcaf \xdce0\xdc80\xdc80"},   // encodings that are longer than necessary
    {"\xf4\x90\x80\x80", L"\xdcf4\xdc90\xdc80\xdc80"},               // beyond the last character
    {"\xed\xa0\x80", L"\xd800"},                                     // a lone surrogate
    {"\xed\xb2\x80", L"\xdced\xdcb2\xdc80"},                         // would be mistaken for an escaped byte
  };
  for (const auto& c : cases)
  {
    EXPECT_EQ(vxFromUtf8(c.bytes).c_str(), c.text) << c.bytes;
    EXPECT_EQ(vxToUtf8(c.text.c_str()), c.bytes);
  }
  EXPECT_EQ(vxFromUtf8("abc", 2), L"ab");
  EXPECT_EQ(vxFromUtf8(nullptr), L"");
}

TEST(Encoding, Utf16KeepsWhatDrawingsHold)
{
  // The last text holds surrogates without a partner, which must neither be joined nor replaced.
  for (const std::u16string& units :
       {std::u16string(u"Fläche"), std::u16string(u"\U0001F600"), std::u16string{0xd83d, u'a', 0xde00, 0xd83d}})
    EXPECT_EQ(vxToUtf16(vxFromUtf16(units.data(), units.size())), units);
  EXPECT_EQ(vxFromUtf16(u"\U0001F600", 2), L"\U0001F600");
  EXPECT_EQ(vxToUtf16(L"\U0001F600b", 1), u"\U0001F600");
}

TEST(Output, OnlyTextsWithArgumentsAreFormatted)
{
  std::wstring shown;
  vxutSetOutput([&](const wchar_t* text) { shown += text; });
  // The pointer's type selects the overload without arguments, which shows a percent sign as it
  // stands.
  int (*callback)(const wchar_t*) = aprintf;
  EXPECT_EQ(callback(L"100%s "), 6);
  EXPECT_EQ(aprintf(L"%16s %d ", L"é", 5), 19);
  vxutPrintf(L"%s", VxString(L"%d"));
  // The receiver refers to a local variable, so it must be removed before the test ends.
  vxutSetOutput({});
  EXPECT_EQ(shown, L"100%s                é 5 %d");
}

TEST(ResourceTexts, EveryRowFitsItsArguments)
{
  std::ifstream file(VX_TEST_FOLDER "/../platform/pal/texts.tsv");
  int last = 0;
  for (std::string line; std::getline(file, line);)
  {
    if (line[0] == '#')
      continue;
    std::istringstream row(line);
    int id = 0;
    std::string arguments;
    ASSERT_TRUE(row >> id && row.get() == '\t' && std::getline(row, arguments, '\t')) << line;
    EXPECT_GT(id, last) << "rows are ordered by number";
    last = id;

    VxString text;
    ASSERT_TRUE(vxResourceText(id, text)) << line;
    EXPECT_FALSE(text.isEmpty()) << line;
    const std::string narrow = vxToUtf8(text);
    // Group 1 is a percent sign for %%, group 2 holds flags, width and precision, and group 3 the
    // letter. "%*.*f" thus gives "d d f".
    const std::regex conversion("%(%|([-+ #0-9.*]*)(.?))");
    std::string wanted;
    for (std::sregex_iterator it(narrow.begin(), narrow.end(), conversion), end; it != end; ++it)
      if ((*it)[1] != "%")
      {
        const std::string digits = (*it)[2];   // a width or precision written as * is an argument too
        for (auto stars = std::count(digits.begin(), digits.end(), '*'); stars > 0; --stars)
          wanted += wanted.empty() ? "d" : " d";
        wanted += (wanted.empty() ? "" : " ") + (*it)[3].str();
      }
    // Letters that take the same type of argument are made equal: floating-point ones become f,
    // and integer ones d.
    for (char& c : wanted)
      c = c == 'g' || c == 'e' || c == 'D' || c == 'R' ? 'f' : c == 'x' || c == 'u' ? 'd' : c;
    EXPECT_EQ(arguments, wanted.empty() ? "-" : wanted) << line;
  }
  // Fails if the file could not be opened, since the loop would then have checked nothing.
  EXPECT_GT(last, 9000);
}

TEST(ResourceTexts, MissingOnesAreEmpty)
{
  // Starts with a text to show that a failed query clears it.
  VxString text(L"before");
  EXPECT_FALSE(vxResourceText(1234567, text));
  EXPECT_EQ(text, L"");
  vxSetResourceText(1234567, L"ours");
  EXPECT_TRUE(vxResourceText(1234567, text));
  EXPECT_EQ(text, L"ours");
  // While the resources are not loaded, even a text set by the program is not found.
  vxSetResourcesLoaded(false);
  EXPECT_FALSE(vxResourceText(1234567, text));
  EXPECT_EQ(text, L"");
  vxSetResourcesLoaded(true);
  EXPECT_TRUE(vxResourceText(8185, text));
  EXPECT_EQ(text, L"%16s %s\n");
}

TEST(Resbuf, KnowsItsValue)
{
  resbuf number(Int16(5));
  EXPECT_EQ(number.type, 5003);
  EXPECT_EQ(*number.get<Int16>(), 5);
  EXPECT_EQ(number.get<double>(), nullptr);
  EXPECT_EQ(resbuf(L"text").type, VxResText);
  EXPECT_EQ(resbuf(VxResBytes()).type, VxResBinary);

  auto* chain = new resbuf(1000, L"a text that lies on the heap");
  chain->next = new resbuf(1040, 2.5);
  // Releases the linked elements as well, so the second one needs no call of its own.
  vxutRelRb(chain);
  vxutRelRb(nullptr);
}
