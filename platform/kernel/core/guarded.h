// Runs a piece of modelling so that neither an exception nor a fault inside the engine gets out.
//
// A fault is a jump that skips destructors. So what runs in here computes and returns: it holds no lock, touches no
// node of a body and changes nothing outside. After a failure every shape of that call is thrown away.
#pragma once

#include "outcome.h"

#include <memory>
#include <optional>
#include <type_traits>

namespace kel {

// True when `call(data)` came to its end; otherwise `why` says what happened. The journal lists every call.
bool runGuarded(const char* operation, void (*call)(void*), void* data, std::string& why);

// Tells the host about a failure that no status carries.
void reportFailure(const char* operation, const std::string& why);

// The result of `f`, or `onFailure`. An Outcome takes the reason along and `commit` reports it; any other failure is
// reported here.
template<class R, class F>
R guarded(const char* operation, R onFailure, F&& f)
{
  struct Run
  {
    std::remove_reference_t<F>* f;
    std::optional<R> result;
  } run{std::addressof(f), std::nullopt};
  std::string why;
  const bool ended = runGuarded(
    operation,
    [](void* data) {
      Run& r = *static_cast<Run*>(data);
      r.result.emplace((*r.f)());
    },
    &run, why);
  if constexpr (std::is_same_v<R, Outcome>)
  {
    Outcome outcome = ended ? std::move(*run.result) : std::move(onFailure);
    if (outcome.status != Velt::Ok)
      outcome.why = operation + (": " + (ended ? outcome.why : why));
    return outcome;
  }
  else
  {
    if (ended)
      return std::move(*run.result);
    reportFailure(operation, why);
    return onFailure;
  }
}

// The common case: an operation that answers an Outcome.
template<class F>
Outcome guarded(const char* operation, F&& f)
{
  return guarded(operation, failure({}), std::forward<F>(f));
}

}   // namespace kel
