// Texts on their way in and out: encodings, the session's output and the table of numbered texts.
//
// Inside the program a character is a wchar_t. Outside, file names and output are UTF-8, and drawings hold UTF-16.
// Neither conversion ever fails or loses anything that came from outside: bytes that are no UTF-8 become the
// characters U+DC80 to U+DCFF and turn back into the same bytes, and lone surrogates of a drawing survive.
#pragma once

#include "vxString.h"

#include <functional>
#include <string>

std::string vxToUtf8(const wchar_t* text);
VxString vxFromUtf8(const char* text, std::size_t length = std::string::npos);

// Lengths of filed texts are counted in 16-bit units. A negative length: up to the terminator.
std::u16string vxToUtf16(const wchar_t* text, int length = -1);
VxString vxFromUtf16(const char16_t* text, std::size_t length);

// Output of the session. The form without arguments prints the text unchanged, percent signs included; the other one
// formats like VxString::format. Both return the number of characters.
int aprintf(const wchar_t* text);
template<class First, class... Rest>
int aprintf(const wchar_t* format, const First& first, const Rest&... rest)
{
  return aprintf(VxString::format(format, first, rest...).c_str());
}

int vxutPrintf(const wchar_t* text);
template<class First, class... Rest>
int vxutPrintf(const wchar_t* format, const First& first, const Rest&... rest)
{
  return aprintf(VxString::format(format, first, rest...).c_str());
}

// Sends the output elsewhere; an empty function sends it to standard output again. One text arrives at a time.
void vxutSetOutput(std::function<void(const wchar_t*)> sink);

// The numbered texts of messages, lists and names, from texts.tsv. False and an empty text for an unknown number.
bool vxResourceText(int id, VxString& out);

// For tests: replace a text, and simulate a host whose texts are not loaded.
void vxSetResourceText(int id, const wchar_t* text);
void vxSetResourcesLoaded(bool loaded);
bool vxResourcesLoaded();
