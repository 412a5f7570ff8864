#include "guarded.h"

#include "runtime.h"
#include "solid/knownBoxes.h"

#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>
#include <Standard_Type.hxx>

#include <exception>

namespace kel {
namespace {

bool run(void (*call)(void*), void* data, std::string& why)
{
  try
  {
    OCC_CATCH_SIGNALS
    call(data);
    return true;
  }
  catch (const Standard_Failure& failure)
  {
    why = failure.DynamicType()->Name();
    if (const char* text = failure.GetMessageString(); text && *text)
      why += std::string(", ") + text;
  }
  catch (const std::exception& exception)
  {
    why = exception.what();
  }
  catch (...)
  {
    why = "unknown exception";
  }
  return false;
}

}   // namespace

bool runGuarded(const char* operation, void (*call)(void*), void* data, std::string& why)
{
  KnownBoxes* const boxes = KnownBoxes::innermost();
  const bool ended = run(call, data, why);
  KnownBoxes::returnTo(boxes);
  journal(operation, why);
  return ended;
}

}   // namespace kel
