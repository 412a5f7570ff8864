// What ./run shows: the best that the module can do so far, on a real drawing.
#include "rxClass.h"
#include "showHelix.h"
#include "vxText.h"

#include <cwchar>

namespace {

void showClasses()
{
  int count = 0;
  aprintf(L"Classes of the module:\n");
  for (const VxRxClass* one : vxrxAllClasses())
  {
    // The runtime library's own classes belong to no application either.
    const wchar_t* application = one->appName();
    if (application ? std::wcscmp(application, L"Plexmod Classes") : !std::wcsncmp(one->name(), L"VxRx", 4))
      continue;
    aprintf(L"  %s : %s\n", one->name(), one->myParent() ? one->myParent()->name() : L"-");
    ++count;
  }
  aprintf(L"%d classes\n", count);
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  showClasses();
  showHelix();
  return 0;
}
