// What the kernel needs of its thread while the engine works, and puts back for the host.
#pragma once

#include <cfenv>
#include <csignal>

namespace kel {

// Numbers are worked out as by default: without traps, rounded to the nearest. Also after a fault, which changes that.
class OwnNumbers
{
public:
  OwnNumbers()
  {
    fegetenv(&m_host);
    fesetenv(FE_DFL_ENV);
  }
  ~OwnNumbers() { fesetenv(&m_host); }
  OwnNumbers(const OwnNumbers&) = delete;
  OwnNumbers& operator=(const OwnNumbers&) = delete;

private:
  fenv_t m_host;
};

// Faults that the processor tells as signals: the engine follows a pointer to nowhere, or divides by nothing. While one of
// these lives they are exceptions at the innermost OCC_CATCH_SIGNALS of its thread. The same signals in threads of the host go
// to the host's handlers as ever, and so do those that somebody sends. Afterwards handlers and masks are as they were.
class EngineFaults
{
public:
  EngineFaults();
  ~EngineFaults();
  EngineFaults(const EngineFaults&) = delete;
  EngineFaults& operator=(const EngineFaults&) = delete;

private:
  sigset_t m_hostMask;
};

}   // namespace kel
