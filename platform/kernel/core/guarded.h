// Runs a piece of modelling so that neither an exception nor a fault inside the engine gets out.
//
// A fault is a jump that skips destructors. So what runs in here computes and returns: it holds no lock, touches no
// node of a body and changes nothing outside. After a failure every shape of that call is thrown away.
#pragma once

#include "outcome.h"
#include "runtime.h"

#include <memory>
#include <optional>
#include <type_traits>

namespace kel {

enum class Guard {
  faults,   // and exceptions
  exceptions   // alone: for what reads numbers off a curve or a surface thousands of times, and calls nothing guarded itself
};

// Nothing when `call(data)` came to its end, otherwise a failure that says what happened. What the call answers is the reason
// of a failure of its own, for the journal: that lists every call behind those it was made from.
std::optional<Outcome> runGuarded(const char* operation, std::string (*call)(void*), void* data, Guard against);

// The result of `f`, or `onFailure`. An Outcome takes the reason along and `commit` reports it; any other failure is
// reported here.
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

// What `f` finds, and nothing when it fails.
template<class R, class F>
std::optional<R> tried(const char* operation, F&& f, Guard against = Guard::faults)
{
  return guarded(
    operation, std::optional<R>(), [&] { return std::optional<R>(f()); }, against);
}

// The common case: an operation that answers an Outcome.
template<class F>
Outcome guarded(const char* operation, F&& f)
{
  return guarded(operation, failure({}), std::forward<F>(f));
}

// --- for what runs outside: lists of what callers have given, and the tree of a body ---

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
