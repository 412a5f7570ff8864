#include "guarded.h"

#include "alarm.h"
#include "budget.h"
#include "engineFaults.h"
#include "ownNumbers.h"
#include "shape/knownBoxes.h"

#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>
#include <Standard_OutOfMemory.hxx>
#include <Standard_Type.hxx>

#include <exception>
#include <new>
#include <string>
#include <vector>

namespace kel {
namespace {

thread_local std::vector<const char*> t_calls;   // those that are running, the outermost first

// The reason is short enough to need none.
Outcome noMemory()
{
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
    // The modelling throws plain ones, with reasons for the user, the engine its own kinds.
    if (thrown.DynamicType() == STANDARD_TYPE(Standard_Failure) && !text.empty())
      return failure(text);
    return noWay(thrown.DynamicType()->Name() + (text.empty() ? "" : ", " + text));
  }
  catch (const std::bad_alloc&)
  {
    return noMemory();
  }
  catch (const std::exception& thrown)
  {
    return noWay(thrown.what());
  }
  catch (...)
  {
    return noWay("unknown exception");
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
    failed = failureThrown();
  }
  return failed->why;
}

std::optional<Outcome> runNoted(const char* operation, std::string (*call)(void*), void* data, Guard against)
{
  const size_t depth = t_calls.size();
  std::optional<OwnNumbers> numbers;
  std::optional<EngineFaults> faults;
  if (depth == 0)
    numbers.emplace();
  if (depth == 0 && against == Guard::faults)
  {
    faults.emplace();
    Budget::ofOperation().open();
  }
  t_calls.push_back(operation);
  KnownBoxes* const boxes = KnownBoxes::innermost();
  const bool isTold = isJournaling();   // the system is slow to tell a thread's time
  const double start = isTold ? processorTime() : 0;
  std::optional<Outcome> failed;
  const std::string why = run(call, data, failed);
  // A fault has skipped the ends of what ran inside.
  if (failed)
    Alarm::stop();
  KnownBoxes::returnTo(boxes);
  t_calls.resize(depth + 1);
  if (isTold)
    journal(t_calls, why, processorTime() - start);
  t_calls.pop_back();
  if (depth == 0 && why.empty())
    Budget::ofOperation().takeLeftOut();   // it has come to a result all the same
  return failed;
}

}   // namespace

Outcome failureThrown() noexcept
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
  catch (const std::bad_alloc&)   // for the notes
  {
    t_calls.resize(depth);
    return noMemory();
  }
}

}   // namespace kel
