// A module that records the messages of the linker.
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
    // Code in a module may load this module itself, to be sure that it is there, even as early as this.
    if (!vxrxLoadModule(L"RxTestModule.pmx", false, false))
      return 1;
    static_cast<VxRxDynamicLinker*>(vxrxSysRegistry()->at(L"DynamicLinker"))->allowUnload(appHandle);
  }
  return 0;
}
