// While one of these lives, its thread works numbers out as by default, without traps and rounded to the nearest, whatever the
// host has set. Afterwards that is as it was, also when a fault has changed it.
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
