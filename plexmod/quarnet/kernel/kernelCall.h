// kernelCall.h
//
// The functions through which the gateway calls the kernel. The gateway never loads it, and a call into a library that
// is not loaded would end the process. So without a kernel, these functions return a failure: KernelFailure, false or
// an empty value.
#pragma once

#include "kernelRuntime.h"

#include <type_traits>

template<class F>
std::invoke_result_t<F> callKernelIf(bool may, F call)
{
  using Result = std::invoke_result_t<F>;
  if (may)
    return call();
  if constexpr (std::is_same_v<Result, Velt::ErrorStatus>)
    return Velt::KernelFailure;
  else
    return Result();
}

// For operations on existing entities. These remain valid after the kernel has been terminated.
template<class F>
std::invoke_result_t<F> callKernel(F call)
{
  return callKernelIf(modelerIsLoaded(), call);
}

// For operations that create entities. They need a kernel that has been started.
template<class F>
std::invoke_result_t<F> callStartedKernel(F call)
{
  return callKernelIf(kernelIsStarted(), call);
}

// Converts a bool returned by the kernel to a status.
inline Velt::ErrorStatus statusOf(bool done, Velt::ErrorStatus failure = Velt::KernelFailure)
{
  return done ? Velt::Ok : failure;
}
