#include "impClass.h"

VxRxImpClass::~VxRxImpClass()
{
  for (ExtensionSlot* slot = extensions; slot;)
  {
    ExtensionSlot* next = slot->next;
    delete slot;
    slot = next;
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
  std::atomic<ExtensionSlot*>* end = &m_imp->extensions;
  for (; ExtensionSlot* slot = *end; end = &slot->next)
    if (slot->protocol == protocol)
      return slot->extension.exchange(extension);
  *end = new ExtensionSlot{protocol, extension};
  return nullptr;
}

VxRxObject* VxRxClass::delX(const VxRxClass* protocol)
{
  for (ExtensionSlot* slot = m_imp->extensions; slot; slot = slot->next)
    if (slot->protocol == protocol)
      return slot->extension.exchange(nullptr);
  return nullptr;
}

VxRxObject* VxRxClass::queryX(const VxRxClass* protocol) const
{
  if (!protocol)
    return nullptr;
  for (const VxRxClass* cls = this; cls; cls = cls->myParent())
  {
    VxRxObject* ofDerivedProtocol = nullptr;
    for (const ExtensionSlot* slot = cls->m_imp->extensions; slot; slot = slot->next)
      if (VxRxObject* extension = slot->extension)
      {
        if (slot->protocol == protocol)
          return extension;
        if (!ofDerivedProtocol && slot->protocol->isDerivedFrom(protocol))
          ofDerivedProtocol = extension;
      }
    if (ofDerivedProtocol)
      return ofDerivedProtocol;
  }
  return nullptr;
}
