#include "guarded.h"

#include "alarm.h"
#include "budget.h"
#include "defaultFloatingPointScope.h"
#include "engineFaults.h"
#include "shape/knownBoxes.h"

#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>
#include <Standard_OutOfMemory.hxx>
#include <Standard_Type.hxx>

#include <cerrno>
#include <exception>
#include <new>
#include <string>
#include <vector>

namespace kel {
namespace {

thread_local std::vector<const char*> t_calls;   // guarded calls that are running, the outermost first
thread_local bool t_hasLackedMemory = false;     // during the outermost call

// The text is so short that std::string needs no memory for it.
Outcome noMemory()
{
  t_hasLackedMemory = true;
  return failure("out of memory", Velt::OutOfMemory);
}

Outcome explained()
{
  try
  {
    throw;
  }
  catch (const Standard_OutOfMemory&)
  {
    return noMemory();
  }
  catch (const Standard_Failure& thrown)
  {
    const std::string text = thrown.GetMessageString();
    // Our own modelling throws a plain Standard_Failure with a reason for the user, while the engine throws derived
    // classes.
    if (thrown.DynamicType() == STANDARD_TYPE(Standard_Failure) && !text.empty())
      return failure(text);
    return internalFailure(thrown.DynamicType()->Name() + (text.empty() ? "" : ", " + text));
  }
  catch (const std::bad_alloc&)
  {
    return noMemory();
  }
  catch (const std::exception& thrown)
  {
    return internalFailure(thrown.what());
  }
  catch (...)
  {
    return internalFailure("unknown exception");
  }
}

std::string run(std::string (*call)(void*), void* data, std::optional<Outcome>& failed)
{
  try
  {
    OCC_CATCH_SIGNALS
    return call(data);
  }
  catch (...)
  {
    failed = failureFromException();
  }
  return failed->why;
}

std::optional<Outcome> runNoted(const char* operation, std::string (*call)(void*), void* data, Guard against)
{
  const size_t depth = t_calls.size();
  std::optional<DefaultFloatingPointScope> numbers;
  std::optional<EngineFaultHandlers> faults;
  if (depth == 0)
  {
    numbers.emplace();
    t_hasLackedMemory = false;
    errno = 0;
  }
  if (depth == 0 && against == Guard::faults)
  {
    faults.emplace();
    Budget::ofOperation().startOperation();
  }
  t_calls.push_back(operation);
  KnownBoxes* const boxes = KnownBoxes::innermost();
  const bool isTold = isJournaling();   // without a journal no time is measured, because that is slow
  const double start = isTold ? processorTime() : 0;
  std::optional<Outcome> failed;
  const std::string why = run(call, data, failed);
  // The engine reports a lack of memory as an ordinary failure. With enough memory, the call might have succeeded.
  t_hasLackedMemory = t_hasLackedMemory || errno == ENOMEM;
  if (!why.empty() && t_hasLackedMemory)
    failed = noMemory();
  // A fault has skipped destructors. This does what they would have done.
  if (failed)
    Alarm::stop();
  KnownBoxes::unwindTo(boxes);
  t_calls.resize(depth + 1);
  if (isTold)
    writeToJournal(t_calls, why, processorTime() - start);
  t_calls.pop_back();
  if (depth == 0 && why.empty())
    Budget::ofOperation()
      .testAndClearWayLeftOut();   // forgets ways that were left out: the operation has succeeded without them
  return failed;
}

}   // namespace

Outcome failureFromException() noexcept
{
  try
  {
    return explained();
  }
  catch (...)   // there is no memory even for the reason
  {
    return noMemory();
  }
}

std::optional<Outcome> runGuarded(const char* operation, std::string (*call)(void*), void* data, Guard against)
{
  const size_t depth = t_calls.size();
  try
  {
    return runNoted(operation, call, data, against);
  }
  catch (const std::bad_alloc&)   // no memory for the list of calls or the journal
  {
    t_calls.resize(depth);
    return noMemory();
  }
}

}   // namespace kel
