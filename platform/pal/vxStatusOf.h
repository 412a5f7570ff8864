// vxStatusOf.h
//
// Converts exceptions to statuses, so that a function that returns a status does so even if there is no memory.
#pragma once

#include "veltStatus.h"

#include <new>
#include <type_traits>

// Returns the result of `work`. If that is a status, returns OutOfMemory when std::bad_alloc is thrown.
template<class Work>
decltype(auto) vxStatusOf(Work&& work)
{
  if constexpr (std::is_same_v<decltype(work()), Velt::ErrorStatus>)
  {
    try
    {
      return work();
    }
    catch (const std::bad_alloc&)
    {
      return Velt::ErrorStatus(Velt::OutOfMemory);
    }
  }
  else
    return work();
}
