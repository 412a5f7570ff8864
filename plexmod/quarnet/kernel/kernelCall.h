// kernelCall.h
//
// How the gateway calls the kernel. It never loads it, and a call into a library that is not there would end the
// process. So without a kernel every operation answers its failure: KernelFailure, false, nothing.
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

// For operations on entities, which outlive the end of the kernel.
template<class F>
std::invoke_result_t<F> callKernel(F call)
{
  return callKernelIf(modelerIsLoaded(), call);
}

// For operations that make entities out of nothing.
template<class F>
std::invoke_result_t<F> callStartedKernel(F call)
{
  return callKernelIf(kernelIsStarted(), call);
}

// A yes or no of the kernel as a status.
inline Velt::ErrorStatus statusOf(bool done, Velt::ErrorStatus failure = Velt::KernelFailure)
{
  return done ? Velt::Ok : failure;
}
