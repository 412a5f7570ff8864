// Gives the current thread the default floating-point environment for its lifetime (no traps, rounding to nearest), whatever the
// host has set. Afterwards restores that of the host, even if a fault has changed it.
#pragma once

#include <cfenv>

class DefaultFloatingPointScope
{
public:
  DefaultFloatingPointScope()
  {
    fegetenv(&m_host);
    fesetenv(FE_DFL_ENV);
  }
  ~DefaultFloatingPointScope() { fesetenv(&m_host); }
  DefaultFloatingPointScope(const DefaultFloatingPointScope&) = delete;
  DefaultFloatingPointScope& operator=(const DefaultFloatingPointScope&) = delete;

private:
  fenv_t m_host;
};
