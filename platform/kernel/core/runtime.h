// What the host hands to the kernel when it starts it, and the ways by which the kernel talks back.
#pragma once

#include "outcome.h"

#include <string>
#include <vector>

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

// Tells the host in one sentence why an operation has failed.
void reportFailure(const Outcome& failure);

bool isJournaling();
double processorTime();   // of this thread, in seconds

// One line in the journal: how long the last of these calls has taken, the way to it, and why it failed or nothing.
void journal(const std::vector<const char*>& calls, const std::string& why, double seconds);

}   // namespace kel
