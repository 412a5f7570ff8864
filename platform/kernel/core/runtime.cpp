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

void reportError(int number, const std::string& text)
{
  reportError(number, std::wstring(text.begin(), text.end()));  // the engine's messages are plain ASCII
}

void reportFailure(const char* operation, const std::string& why)
{
  reportError(kErrorFailed, operation + (": " + why));
}

}  // namespace kel
