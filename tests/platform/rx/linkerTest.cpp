#include "rxClass.h"
#include "rxLinker.h"
#include "rxRegistry.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

namespace {
struct Linker : testing::Test
{
  VxRxDynamicLinker* linker = vxrxCast<VxRxDynamicLinker>(vxrxSysRegistry()->at(L"DynamicLinker"));
  std::wstring output;

  Linker()
  {
    vxutSetOutput([this](const wchar_t* text) { output += text; });
  }
  ~Linker() override { vxutSetOutput(nullptr); }
};

std::vector<int> heard;
int answer = 0;
int listen(int message, void*)
{
  heard.push_back(message);
  return answer;
}
}   // namespace

TEST_F(Linker, moduleHearsOnlyWhatChangesItsState)
{
  const wchar_t* file = L"RxTestModule.pmx";
  ASSERT_TRUE(linker->loadModule(file, false, false)) << vxToUtf8(output.c_str());
  // The symbols of a loaded module must be visible to the whole process.
  auto* messages = reinterpret_cast<std::vector<int>& (*)()>(dlsym(RTLD_DEFAULT, "rxTestModuleMessages"));
  ASSERT_NE(messages, nullptr);

  EXPECT_TRUE(vxrxLoadModule(file, false, false));
  EXPECT_EQ(messages(), std::vector<int>({1}));
  EXPECT_TRUE(linker->unloadModule(file, false));
  EXPECT_FALSE(linker->unloadModule(file, false));
  EXPECT_TRUE(linker->loadModule(file, false, false));
  EXPECT_EQ(messages(), std::vector<int>({1, 2, 1}));
}

TEST_F(Linker, registeredModuleIsSpokenToThroughItsHandler)
{
  EXPECT_FALSE(linker->registerModule(8, L"Listener", L"Listener.pmx", nullptr));
  EXPECT_TRUE(linker->registerModule(8, L"Listener", L"Listener.pmx", listen));
  answer = 1;
  EXPECT_FALSE(linker->loadModule(L"Listener.pmx", false, false));
  answer = 0;
  EXPECT_TRUE(linker->loadModule(L"Listener.pmx", false, false));
  EXPECT_FALSE(linker->unloadModule(L"Listener.pmx", false)) << "it never allowed that";
  EXPECT_EQ(heard, std::vector<int>({1, 1}));
}

TEST_F(Linker, saysWhyAFileIsNotLoaded)
{
  EXPECT_FALSE(linker->loadModule(L"Absent.pmx", false, false));
  EXPECT_NE(output.find(L"Absent.pmx"), std::wstring::npos);
  output.clear();
  EXPECT_FALSE(VxRxSharedObject::tryLoad(L"absent26", true).isLoaded());
  EXPECT_NE(output.find(L"libabsent26.so"), std::wstring::npos);
  EXPECT_FALSE(linker->loadModule(L"libvxpal.so", false, false)) << "a library without entry point is no module";
}

TEST_F(Linker, libraryStaysLoadedWhenItsHandleMoves)
{
  VxRxSharedObject library = VxRxSharedObject::tryLoad(L"vxpal", true);
  ASSERT_TRUE(library.isLoaded());
  VxRxSharedObject other;
  other = std::move(library);
  EXPECT_TRUE(other.isLoaded());
  EXPECT_FALSE(library.isLoaded());
}
