// Faults of the engine that the processor tells as signals: it follows a pointer to nowhere, or divides by nothing.
//
// While one of these lives they are exceptions at the innermost OCC_CATCH_SIGNALS of their thread, and numbers are worked out
// without traps. The signals of threads that have no such place, and all others, go where the host has them go. Afterwards
// handlers and traps are as they were.
#pragma once

#include <cfenv>

namespace kel {

class EngineFaults
{
public:
  EngineFaults();
  ~EngineFaults();
  EngineFaults(const EngineFaults&) = delete;
  EngineFaults& operator=(const EngineFaults&) = delete;

private:
  fenv_t m_hostNumbers;   // a jump out of a signal changes how the thread calculates
};

}   // namespace kel
