/*
 * Holds the host's callbacks and passes errors on to them: to the error function if there is one,
 * otherwise to print, if printErrors allows it.
 */
#include "runtime.h"

#include "guarded.h"

namespace kel {

Callbacks& callbacks()
{
  static Callbacks& state = *new Callbacks;  // the host may still call while the process ends
  return state;
}

void reportError(int number, const std::wstring& text)
{
  const Callbacks& host = callbacks();
  if (host.error)
    host.error(number, text.c_str(), true);
  else if (host.print && host.printErrors)
    host.print((text + L"\n").c_str());
}

void reportFailure(const char* operation, const std::string& why)
{
  const std::string text = operation + (": " + why);
  // Widened char by char, without any decoding.
  reportError(kErrorFailed, std::wstring(text.begin(), text.end()));
}

}  // namespace kel
