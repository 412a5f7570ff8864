// Gives the current thread the default floating-point environment for its lifetime (no traps, rounding to nearest), whatever the
// host has set. Afterwards restores that of the host, even if a fault has changed it.
#pragma once

#include <cfenv>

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
