// The host's functions for messages of the kernel, and the kernel's journal.
#pragma once

#include "outcome.h"

#include <string>
#include <vector>

namespace kel {

inline constexpr int kErrorFailed = 1;       // an operation failed; the text says which and why
inline constexpr int kErrorNoMemory = 2;     // an operation failed because there was too little memory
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

// Writes a line into the journal: how long the last of these calls has taken, the calls that led to it, and why it has
// failed, if it has.
void writeToJournal(const std::vector<const char*>& calls, const std::string& why, double seconds);

}   // namespace kel
