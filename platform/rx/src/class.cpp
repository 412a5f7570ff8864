#include "impClass.h"

VxRxImpClass::~VxRxImpClass()
{
  for (ExtensionPlace* place = extensions; place;)
  {
    ExtensionPlace* next = place->next;
    delete place;
    place = next;
  }
}

VxRxClass::VxRxClass(std::unique_ptr<VxRxImpClass> imp) : m_imp(std::move(imp))
{}
VxRxClass::~VxRxClass() = default;

namespace {
const wchar_t* textOrNull(const std::optional<std::wstring>& text)
{
  return text ? text->c_str() : nullptr;
}
}   // namespace

const wchar_t* VxRxClass::name() const
{
  return m_imp->definition.name.c_str();
}
VxRxClass* VxRxClass::myParent() const
{
  return m_imp->parent.load(std::memory_order_acquire);
}
const wchar_t* VxRxClass::dxfName() const
{
  return textOrNull(m_imp->definition.dxfName);
}
const wchar_t* VxRxClass::appName() const
{
  return textOrNull(m_imp->definition.appName);
}
int VxRxClass::dwgVersion() const
{
  return m_imp->definition.dwgVersion;
}
int VxRxClass::maintVersion() const
{
  return m_imp->definition.maintVersion;
}
int VxRxClass::proxyFlags() const
{
  return m_imp->definition.proxyFlags;
}
VxRxAttributeCollection& VxRxClass::attributes()
{
  return m_imp->attributes;
}
const VxRxAttributeCollection& VxRxClass::attributes() const
{
  return m_imp->attributes;
}

VxRxObject* VxRxClass::create() const
{
  return m_imp->definition.create ? m_imp->definition.create() : nullptr;
}

bool VxRxClass::isDerivedFrom(const VxRxClass* other) const
{
  const VxRxClass* cls = this;
  while (cls && cls != other)
    cls = cls->myParent();
  return cls && other;
}

// --- extensions

VxRxObject* VxRxClass::addX(const VxRxClass* protocol, VxRxObject* extension)
{
  if (!protocol)
    return nullptr;
  std::atomic<ExtensionPlace*>* end = &m_imp->extensions;
  for (; ExtensionPlace* place = *end; end = &place->next)
    if (place->protocol == protocol)
      return place->extension.exchange(extension);
  *end = new ExtensionPlace{protocol, extension};
  return nullptr;
}

VxRxObject* VxRxClass::delX(const VxRxClass* protocol)
{
  for (ExtensionPlace* place = m_imp->extensions; place; place = place->next)
    if (place->protocol == protocol)
      return place->extension.exchange(nullptr);
  return nullptr;
}

VxRxObject* VxRxClass::queryX(const VxRxClass* protocol) const
{
  if (!protocol)
    return nullptr;
  for (const VxRxClass* cls = this; cls; cls = cls->myParent())
  {
    VxRxObject* ofDerivedProtocol = nullptr;
    for (const ExtensionPlace* place = cls->m_imp->extensions; place; place = place->next)
      if (VxRxObject* extension = place->extension)
      {
        if (place->protocol == protocol)
          return extension;
        if (!ofDerivedProtocol && place->protocol->isDerivedFrom(protocol))
          ofDerivedProtocol = extension;
      }
    if (ofDerivedProtocol)
      return ofDerivedProtocol;
  }
  return nullptr;
}
