// Runs a modelling function so that neither exceptions nor faults inside the engine get out.
//
// A fault is a jump that skips destructors. So the function only computes and returns: it holds no lock, touches no node of a body
// and changes nothing outside. After a failure, all shapes made by that call are thrown away.
#pragma once

#include "outcome.h"
#include "runtime.h"

#include <memory>
#include <optional>
#include <type_traits>

namespace kel {

enum class Guard {
  faults,   // against faults of the engine, and against exceptions
  // Against exceptions alone, which costs less: for functions that evaluate a curve or surface thousands of times, and call nothing
  // guarded themselves.
  exceptions
};

// Runs `call(data)`. Returns nothing if the call has returned, otherwise a failure that names the exception or fault. `call`
// returns the reason if it has failed by itself, otherwise an empty text; this is for the journal, which lists each call after the
// calls that led to it. If it has failed by itself after memory ran out, the result is an OutOfMemory failure.
std::optional<Outcome> runGuarded(const char* operation, std::string (*call)(void*), void* data, Guard against);

// Returns the result of `f`. If `f` throws or has a fault, the result depends on its type: an Outcome is a failure with the reason,
// which `commit` reports later. For any other type, the failure is reported here, and `onFailure` is returned.
template<class R, class F>
R guarded(const char* operation, R onFailure, F&& f, Guard against = Guard::faults)
{
  struct Run
  {
    std::remove_reference_t<F>* f;
    std::optional<R> result;
  } run{std::addressof(f), std::nullopt};
  const std::optional<Outcome> failed = runGuarded(
    operation,
    [](void* data) {
      Run& r = *static_cast<Run*>(data);
      r.result.emplace((*r.f)());
      if constexpr (std::is_same_v<R, Outcome>)
        return r.result->why;
      return std::string();
    },
    &run, against);
  if (!failed)
    return std::move(*run.result);
  if constexpr (std::is_same_v<R, Outcome>)
    return *failed;
  reportFailure(*failed);
  return onFailure;
}

// Returns the result of `f`, or nothing if it fails.
template<class R, class F>
std::optional<R> guardedOptional(const char* operation, F&& f, Guard against = Guard::faults)
{
  return guarded(
    operation, std::optional<R>(), [&] { return std::optional<R>(f()); }, against);
}

// The common case: `f` returns an Outcome.
template<class F>
Outcome guarded(const char* operation, F&& f)
{
  return guarded(operation, failure({}), std::forward<F>(f));
}

// --- for code that runs outside of `guarded`, such as reading the arguments of callers or changing the tree of a body ---

// Returns the exception as a failure. To be called within a catch clause.
Outcome failureFromException() noexcept;

// Reports the exception to the host, and returns its status. To be called within a catch clause.
inline Status reportException() noexcept
{
  const Outcome failed = failureFromException();
  reportFailure(failed);
  return failed.status;
}

// Returns the status that `f` returns. If `f` throws, reports that and returns the status for it.
template<class F>
Status reportingExceptions(F&& f) noexcept
{
  try
  {
    return f();
  }
  catch (...)
  {
    return reportException();
  }
}

}   // namespace kel
