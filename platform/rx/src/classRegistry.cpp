#include "impClass.h"

#include <cwchar>
#include <utility>

namespace {
constexpr const wchar_t* kRootClass = L"VxRxObject";

std::optional<std::wstring> optionalText(const wchar_t* text)
{
  return text ? std::optional<std::wstring>(text) : std::nullopt;
}

[[noreturn]] void abortWithoutParent(const VxRxClass* cls)
{
  const ClassDefinition& definition = VxRxImpClass::of(cls).definition;
  vxrx_abort((L"Class " + definition.name + L" needs its parent " + definition.parent).c_str());
}

struct PlainClass : VxRxClass
{
  explicit PlainClass(ClassDefinition definition) : VxRxClass(std::make_unique<VxRxImpClass>(std::move(definition))) {}
};
}   // namespace

ClassRegistry& ClassRegistry::instance()
{
  // Never destroyed, because static objects of modules use the host until the process ends.
  static ClassRegistry& registry = *new ClassRegistry;
  return registry;
}

ClassRegistry::ClassRegistry()
{
  begin();
  for (ClassDefinition& definition : builtinClasses())
    define(std::move(definition));
  end();
}

VxRxClass* ClassRegistry::find(const wchar_t* name) const
{
  return dynamic_cast<VxRxClass*>(m_dictionary.at(name));
}

VxRxClass* ClassRegistry::define(ClassDefinition definition)
{
  std::lock_guard lock(m_registering);
  if (VxRxClass* known = find(definition.name.c_str()))
  {
    VxRxImpClass& imp = VxRxImpClass::of(known);
    definition.name.swap(imp.definition.name);   // callers keep what name() gave them
    imp.definition = std::move(definition);
    imp.attributes.clear();
    requireParent(known);
    return known;
  }
  VxRxClass* cls = new PlainClass(std::move(definition));
  adopt(cls);
  return cls;
}

void ClassRegistry::adopt(VxRxClass* cls)
{
  std::lock_guard lock(m_registering);
  if (m_dictionary.at(cls->name()))
    vxrx_abort(L"Class mismatch");
  m_dictionary.atPut(cls->name(), cls);
  m_all.push_back(cls);
  requireParent(cls);
}

bool ClassRegistry::findParent(VxRxClass* cls) const
{
  VxRxImpClass& imp = VxRxImpClass::of(cls);
  if (imp.definition.name == kRootClass)
    return true;
  VxRxClass* parent = find(imp.definition.parent.empty() ? kRootClass : imp.definition.parent.c_str());
  if (!parent || parent->isDerivedFrom(cls))
    return false;
  imp.parent.store(parent, std::memory_order_release);
  return true;
}

void ClassRegistry::requireParent(VxRxClass* cls)
{
  if (findParent(cls))
    return;
  if (m_open)
    m_orphans.push_back(cls);
  else
    abortWithoutParent(cls);
}

void ClassRegistry::begin()
{
  m_open = true;
  m_orphans.clear();
}

void ClassRegistry::end()
{
  m_open = false;
  const VxRxClass* orphan = nullptr;
  for (VxRxClass* cls : std::exchange(m_orphans, {}))
    if (!findParent(cls))
      orphan = cls;
  if (orphan)
    abortWithoutParent(orphan);
}

// --- the functions of rxClass.h

VxRxClass* newVxRxClass(const wchar_t* name, const wchar_t* parent, int proxyFlags, VxRxCreateFn create,
                        const wchar_t* dxfName, const wchar_t* appName)
{
  return newVxRxClass(name, parent, 0, 0, proxyFlags, create, dxfName, appName, nullptr, nullptr, nullptr);
}

VxRxClass* newVxRxClass(const wchar_t* name, const wchar_t* parent, int dwgVersion, int maintVersion, int proxyFlags,
                        VxRxCreateFn create, const wchar_t* dxfName, const wchar_t* appName,
                        VxRxAppNameFn appNameChanged)
{
  return newVxRxClass(name, parent, dwgVersion, maintVersion, proxyFlags, create, dxfName, appName, appNameChanged,
                      nullptr, nullptr);
}

// The application name of a class never changes here, so there is nothing to call its callback for.
VxRxClass* newVxRxClass(const wchar_t* name, const wchar_t* parent, int dwgVersion, int maintVersion, int proxyFlags,
                        VxRxCreateFn create, const wchar_t* dxfName, const wchar_t* appName, VxRxAppNameFn,
                        VxRxMakeMembersFn makeMembers, void* userData)
{
  return ClassRegistry::instance().define({name, parent ? parent : L"", dwgVersion, maintVersion, proxyFlags, create,
                                           optionalText(dxfName), optionalText(appName), makeMembers, userData});
}

void vxrxBeginClassObjectInitialization()
{
  ClassRegistry::instance().begin();
}
void vxrxEndClassObjectInitialization()
{
  ClassRegistry::instance().end();
}

VxRxClass* vxrxFindVxRxClass(const wchar_t* name)
{
  return ClassRegistry::instance().find(name);
}

VxRxClass* vxrxFindClassByDxfName(const wchar_t* dxfName)
{
  if (dxfName)
    for (VxRxClass* cls : vxrxAllClasses())
      if (cls->dxfName() && std::wcscmp(cls->dxfName(), dxfName) == 0)
        return cls;
  return nullptr;
}

const std::vector<VxRxClass*>& vxrxAllClasses()
{
  return ClassRegistry::instance().all();
}

int vxrxGetClassId(const VxRxClass* cls)
{
  return cls ? VxRxImpClass::of(cls).id : 0;
}

void vxrxSetClassId(const VxRxClass* cls, int id)
{
  if (cls)
    VxRxImpClass::of(cls).id = id;
}

bool vxrxIsRegistered(const VxRxClass* holder, const wchar_t* name)
{
  const VxRxObject* registered = holder ? ClassRegistry::instance().dictionary().at(name) : nullptr;
  if (registered && registered != holder)
    vxrx_abort(L"Class mismatch");
  return registered;
}

void vxrxSetLocalizedName(VxRxClass* cls, int resourceId)
{
  cls->attributes().add(new VxRxLocalizedNameAttribute(resourceId));
}
