// Exceptions that end at an exported function, which promises a status. For what runs outside `guarded`: lists of what callers
// have given, and the tree of a body.
#pragma once

#include "outcome.h"
#include "runtime.h"

namespace kel {

// Within a catch clause: the failure that was thrown.
Outcome failureThrown() noexcept;

// Within a catch clause: its status, and it is reported.
inline Status tellThrown() noexcept
{
  const Outcome failed = failureThrown();
  reportFailure(failed);
  return failed.status;
}

// The status that `f` answers, or that of what it throws, which is reported.
template<class F>
Status told(F&& f) noexcept
{
  try
  {
    return f();
  }
  catch (...)
  {
    return tellThrown();
  }
}

}   // namespace kel
