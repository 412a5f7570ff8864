// What the host hands to the kernel when it starts it, and the ways by which the kernel talks back.
#pragma once

#include <string>

namespace kel {

inline constexpr int kErrorFailed = 1;       // an operation failed; the text says which and why
inline constexpr int kErrorCancelled = 12;   // kept for "cancelled by the user"

struct Callbacks
{
  int (*print)(const wchar_t* text) = nullptr;
  void (*error)(int number, const wchar_t* text, bool) = nullptr;
  bool printErrors = true;   // without an error function the text is printed
};

Callbacks& callbacks();

void reportError(int number, const std::wstring& text);
void reportError(int number, const std::string& text);

// One line in the journal, when it is on: the operation, and why it failed or nothing.
void journal(const char* operation, const std::string& why);

}   // namespace kel
