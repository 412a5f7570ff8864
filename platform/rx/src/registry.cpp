#include "rxRegistry.h"

#include "impClass.h"
#include "rxLinker.h"

#include <mutex>
#include <set>
#include <utility>

VxRxObject* VxRxDictionary::at(const wchar_t* name) const
{
  if (!name)
    return nullptr;
  std::shared_lock lock(m_lock);
  const auto found = m_objects.find(name);
  return found == m_objects.end() ? nullptr : found->second;
}

VxRxObject* VxRxDictionary::atPut(const wchar_t* name, VxRxObject* object)
{
  if (!name)
    return nullptr;
  std::unique_lock lock(m_lock);
  return std::exchange(m_objects[name], object);
}

VxRxDictionary* vxrxSysRegistry()
{
  static VxRxDictionary& registry = *[] {
    auto* services = new VxRxDictionary;
    services->atPut(L"KernelServices", new VxRxImpKernel);
    auto* root = new VxRxDictionary;
    root->atPut(L"ClassDictionary", &ClassRegistry::instance().dictionary());
    root->atPut(L"ServiceDictionary", services);
    root->atPut(L"DynamicLinker", new VxRxDynamicLinker);
    return root;
  }();
  return &registry;
}

VxRxSet* VxRxImpKernel::newSet(int)
{
  return new VxRxSet;
}

namespace {
std::set<std::wstring, std::less<>>& services()
{
  static auto& names = *new std::set<std::wstring, std::less<>>;
  return names;
}
}   // namespace

void vxrxRegisterService(const wchar_t* name)
{
  if (name)
    services().emplace(name);
}

bool vxrxHasService(const wchar_t* name)
{
  return name && services().count(name);
}
