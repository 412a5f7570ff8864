// host CLIENT.so [arguments]
//
// The smallest host there can be: it starts the host libraries, loads the module as a CAD host does, runs one
// client's clientMain and unloads the module again. Clients are the show that ./run starts, the examples, and the tests
// of everything that needs the module.
#include "assocHost.h"
#include "evalHost.h"
#include "giHost.h"
#include "rxClass.h"
#include "rxLinker.h"
#include "rxRegistry.h"
#include "vxText.h"

#include <cstdio>
#include <dlfcn.h>
#include <exception>
#include <filesystem>

namespace {

// Prints a text of the module. The message about loading the kernel comes without a line end, so one is added.
void showText(const wchar_t* text)
{
  constexpr int kLoadingKernel = 8002;
  VxString loading;
  const bool isLineOpen = vxResourceText(kLoadingKernel, loading) && loading == text;
  std::fputs((vxToUtf8(text) + (isLineOpen ? "\n" : "")).c_str(), stdout);
}

}   // namespace

int main(int argc, char** argv)
{
  constexpr const wchar_t* kModule = L"VxQuarnetObj.pmx";
  if (argc < 2)
  {
    std::fprintf(stderr, "usage: host CLIENT.so [arguments]\n");
    return 2;
  }
  vxgiStartHost();
  vxevalStartHost();
  vxassocStartHost();
  if (!vxrxLoadModule(kModule, false, false))
  {
    std::fprintf(stderr, "host: the module does not load\n");
    return 1;
  }

  // A client given without a folder lies beside the host program.
  const std::filesystem::path given = argv[1];
  const auto client = given.has_parent_path() ? std::filesystem::absolute(given)
                                              : std::filesystem::read_symlink("/proc/self/exe").parent_path() / given;
  void* library = dlopen(client.c_str(), RTLD_LAZY | RTLD_GLOBAL | RTLD_NODELETE);
  auto clientMain = library ? reinterpret_cast<int (*)(int, char**)>(dlsym(library, "clientMain")) : nullptr;
  if (!clientMain)
  {
    std::fprintf(stderr, "host: %s\n", dlerror());
    return 1;
  }
  vxutSetOutput(showText);
  int status = 1;
  try
  {
    // All arguments, so that a client can start the host program again in the same way.
    status = clientMain(argc, argv);
  }
  catch (const std::exception& failure)
  {
    std::fprintf(stderr, "%s\n", failure.what());
  }

  vxrxCast<VxRxDynamicLinker>(vxrxSysRegistry()->at(L"DynamicLinker"))->unloadModule(kModule, false);
  return status;
}
