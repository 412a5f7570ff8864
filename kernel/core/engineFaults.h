// Handling of signals for faults of the engine. The kernel sets its handlers while the engine works, and restores those of the host
// afterwards.
#pragma once

#include <csignal>
#include <cstdint>

namespace kel {

// Turns faults of the engine, such as an invalid pointer or a division by zero, into exceptions. While such an object exists, a
// fault in its thread is thrown at the innermost OCC_CATCH_SIGNALS. The same signals in threads of the host still go to the host's
// handlers, and so do faults in the allocator and signals that are sent by kill(). Afterwards all handlers and masks are as before.
// Objects may be nested.
class EngineFaultHandlers
{
public:
  EngineFaultHandlers();
  ~EngineFaultHandlers();
  EngineFaultHandlers(const EngineFaultHandlers&) = delete;
  EngineFaultHandlers& operator=(const EngineFaultHandlers&) = delete;

private:
  sigset_t m_hostMask;
  bool m_wasAtWork = false;
};

// Returns the address of the instruction that a signal has interrupted, for a handler that has received `context`. 0 if the type of
// processor is unknown.
uintptr_t interruptedPlace(const void* context);

}   // namespace kel
