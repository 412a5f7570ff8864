// The answer of an operation that is declared but cannot be done yet: a failure, never a crash at the call. Each part
// of the kernel lists its own in one notYet.cpp; building the operation takes it off that list.
#pragma once

#include "guarded.h"

namespace kel {

template<class R>
R notYet(const char* operation)
{
  reportFailure(operation, "not available");
  if constexpr (std::is_same_v<R, Status>)
    return Velt::KernelFailure;
  else if constexpr (!std::is_void_v<R>)
    return R{};
}

}  // namespace kel
