#include "rxLinker.h"

#include "library.h"
#include "rxClass.h"
#include "rxRegistry.h"
#include "vxText.h"

#include <algorithm>

VxRxDynamicLinker::Module& VxRxDynamicLinker::module(const wchar_t* file)
{
  const std::wstring path = file;
  const std::wstring name = path.substr(path.rfind(L'/') + 1);
  const auto known = std::find_if(m_modules.begin(), m_modules.end(), [&](const Module& m) { return m.name == name; });
  if (known != m_modules.end())
    return *known;
  m_modules.emplace_back();
  m_modules.back().name = name;
  return m_modules.back();
}

bool VxRxDynamicLinker::registerModule(int kind, const wchar_t* logicalName, const wchar_t* file, Handler handler)
{
  if (kind != kObjectModule || !logicalName || !file || !handler)
    return false;
  Module& known = module(file);
  if (!known.handler)
    known.handler = handler;
  return true;
}

bool VxRxDynamicLinker::loadModule(const wchar_t* file, bool, bool)
{
  if (!file)
    return false;
  Module& loading = module(file);
  if (loading.state == State::loading || loading.state == State::loaded)
    return true;

  // If loading fails, restores the state, so that it can be tried again. This also covers an exception from an abort
  // handler.
  struct Settle
  {
    Module& module;
    State result;
    ~Settle() { module.state = result; }
  } settle{loading, loading.state};
  loading.state = State::loading;
  loading.mayUnload = false;

  if (!loading.handler)
  {
    void* library = openLibrary(vxToUtf8(file));
    if (!library)
      return false;
    loading.handler = reinterpret_cast<Handler>(dlsym(library, "vxrxEntryPoint"));
    if (!loading.handler)
    {
      aprintf(L"%s has no entry point\n", file);
      return false;
    }
  }
  if (loading.handler(kInit, &loading) != 0)
  {
    aprintf(L"%s could not initialise\n", file);
    return false;
  }
  settle.result = State::loaded;
  return true;
}

bool VxRxDynamicLinker::unloadModule(const wchar_t* file, bool)
{
  if (!file)
    return false;
  Module& leaving = module(file);
  if (leaving.state != State::loaded || !leaving.mayUnload || leaving.handler(kUnload, &leaving) != 0)
    return false;
  leaving.state = State::unloaded;
  return true;
}

void VxRxDynamicLinker::allowUnload(void* appHandle)
{
  for (Module& module : m_modules)
    if (&module == appHandle)
      module.mayUnload = true;
}

bool vxrxLoadModule(const wchar_t* file, bool a, bool b)
{
  auto* linker = vxrxCast<VxRxDynamicLinker>(vxrxSysRegistry()->at(L"DynamicLinker"));
  return linker && linker->loadModule(file, a, b);
}
