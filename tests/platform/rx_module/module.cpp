// A module that writes down what the linker tells it.
#include "rxLinker.h"
#include "rxRegistry.h"

#include <vector>

extern "C" std::vector<int>& rxTestModuleMessages()
{
  static std::vector<int> messages;
  return messages;
}

extern "C" int vxrxEntryPoint(int message, void* appHandle)
{
  rxTestModuleMessages().push_back(message);
  if (message == VxRxDynamicLinker::kInit)
  {
    // Some code of a module makes sure that the module is there, and may run this early.
    if (!vxrxLoadModule(L"RxTestModule.pmx", false, false))
      return 1;
    static_cast<VxRxDynamicLinker*>(vxrxSysRegistry()->at(L"DynamicLinker"))->allowUnload(appHandle);
  }
  return 0;
}
