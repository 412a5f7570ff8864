#include "rxMember.h"

#include "impClass.h"
#include "rxQuery.h"
#include "vxHeap.h"

#include <algorithm>

VxRxMember::VxRxMember(const wchar_t* name, const VxRxValueType& type, VxRxClass* owner)
  : m_name(name), m_owner(owner), m_type(&type), m_attributes(std::make_shared<VxRxAttributeCollection>())
{}

void* VxRxMember::operator new(size_t size) noexcept
{
  return vxHeapAlloc(nullptr, size);
}
void VxRxMember::operator delete(void* p) noexcept
{
  vxHeapFree(nullptr, p);
}
void VxRxMember::deleteMember(VxRxMember* member)
{
  delete member;
}

VxRxMemberOverrule* VxRxMember::nextOverrule(const VxRxMemberOverrule* current) const
{
  auto next = m_overrules.begin();
  if (current)
  {
    next = std::find(m_overrules.begin(), m_overrules.end(), current);
    if (next != m_overrules.end())
      ++next;
  }
  return next == m_overrules.end() ? nullptr : *next;
}

void VxRxMemberCollectionBuilder::add(VxRxMember* member)
{
  if (!member)
    return;
  member->m_owner = m_owner;
  VxRxImpClass::of(m_owner).members.add(member);
}

void VxRxImpClass::buildMembers(VxRxClass* cls)
{
  if (VxRxClass* parent = cls->myParent())
    buildMembers(parent);
  VxRxImpClass& imp = of(cls);
  if (imp.membersBuilt || !imp.definition.makeMembers)
    return;
  imp.membersBuilt = true;   // the builder may ask for what it has added so far
  VxRxMemberCollectionBuilder builder(cls);
  imp.definition.makeMembers(builder, imp.definition.userData);
}

void ClassMembers::add(VxRxMember* member)
{
  m_inOrder.push_back(member);
  m_byName.emplace(member->name(), member);
}

VxRxMember* ClassMembers::find(std::wstring_view name) const
{
  const auto found = m_byName.find(name);
  return found == m_byName.end() ? nullptr : found->second;
}

void vxdbImpSetOwnerForEnumTag(VxRxClass* enumeration, VxRxEnumTag* tag)
{
  tag->m_owner = enumeration;
}

VxRxEnumTag* vxrxNewEnumTag(VxRxClass* enumeration, const wchar_t* name, int value)
{
  auto* tag = new VxRxEnumTag(name, VxRxValue(value));
  vxdbImpSetOwnerForEnumTag(enumeration, tag);
  return tag;
}

// --- members of the member's value

const VxArray<VxRxMember*>& VxRxPropertyBase::children() const
{
  if (!m_childrenKnown)
  {
    m_childrenKnown = true;
    VxArray<VxRxMember*> found;
    subChildren(found);
    for (VxRxMember* child : found)
      if (child)
        m_children.append(child);
  }
  return m_children;
}

Velt::ErrorStatus VxRxPropertyBase::children(const VxRxObject* object, VxArray<VxRxMember*>& members) const
{
  return subChildrenEx(object, members);
}

Velt::ErrorStatus VxRxPropertyBase::subChildren(VxArray<VxRxMember*>&) const
{
  return Velt::Ok;
}

Velt::ErrorStatus VxRxPropertyBase::subChildrenEx(const VxRxObject*, VxArray<VxRxMember*>& members) const
{
  members.append(children());
  return Velt::Ok;
}

Velt::ErrorStatus VxRxPropertyBase::subLocalName(const VxRxObject*, VxString& name) const
{
  const auto* text =
    static_cast<const VxRxLocalizedNameAttribute*>(attributes().get(VxRxLocalizedNameAttribute::desc()));
  if (!text || VxRxResourceLoader::loadString(owner(), text->id(), 0, name) != Velt::Ok)
    name = this->name();
  return Velt::Ok;
}
