// The signals that the kernel needs while the engine works, and puts back for the host.
#pragma once

#include <csignal>

namespace kel {

// Faults that the processor tells as signals: the engine follows a pointer to nowhere, or divides by nothing. While one of
// these lives they are exceptions at the innermost OCC_CATCH_SIGNALS of its thread. The same signals in threads of the host go
// to the host's handlers as ever, and so do those that somebody sends. Afterwards handlers and masks are as they were. One may
// live within another.
class EngineFaults
{
public:
  EngineFaults();
  ~EngineFaults();
  EngineFaults(const EngineFaults&) = delete;
  EngineFaults& operator=(const EngineFaults&) = delete;

private:
  sigset_t m_hostMask;
  bool m_wasAtWork = false;
};

}   // namespace kel
