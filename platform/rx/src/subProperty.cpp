#include "rxQuery.h"

#include <cwchar>

// Reads and writes a member of the parent's value: the value goes into a box, the member works on the box, and a
// change goes back through the parent.
class SubProperty : public VxRxProperty
{
public:
  SubProperty(const VxRxProperty& parent, VxRxProperty& member, bool (*applies)(const VxRxObject*),
              bool (*readOnly)(const VxRxObject*))
    : VxRxProperty(member.name(), member.type(), parent.owner()), m_parent(parent), m_member(member),
      m_applies(applies), m_readOnly(readOnly)
  {
    showAttributesOf(member);
  }

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    VxRxBoxedValue box{VxRxValue()};
    const Velt::ErrorStatus status = parentValue(object, box.value);
    return status == Velt::Ok ? m_member.getValue(&box, value) : status;
  }

  Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    if (m_readOnly && m_readOnly(object))
      return Velt::NotApplicable;
    VxRxBoxedValue box{VxRxValue()};
    Velt::ErrorStatus status = parentValue(object, box.value);
    if (status == Velt::Ok)
      status = m_member.setValue(&box, value);
    return status == Velt::Ok ? m_parent.setValue(object, box.value) : status;
  }

private:
  Velt::ErrorStatus parentValue(const VxRxObject* object, VxRxValue& value) const
  {
    return m_applies && !m_applies(object) ? Velt::NotApplicable : m_parent.getValue(object, value);
  }

  const VxRxProperty& m_parent;
  VxRxProperty& m_member;
  bool (*m_applies)(const VxRxObject*);
  bool (*m_readOnly)(const VxRxObject*);
};

// The parent knows its value type, so the type's name adds nothing.
VxRxPropertyBase* makeSubProperty(const VxRxPropertyBase* parent, const wchar_t*, const wchar_t* member,
                                  bool (*applies)(const VxRxObject*), bool (*readOnly)(const VxRxObject*))
{
  const auto* property = dynamic_cast<const VxRxProperty*>(parent);
  if (!property || !member)
    return nullptr;
  for (VxRxPropertyBase* made : parent->m_subProperties)
    if (std::wcscmp(made->name(), member) == 0)
      return made;
  auto* inValue =
    dynamic_cast<VxRxProperty*>(VxRxMemberQueryEngine::theEngine()->find(&parent->type(), member, nullptr));
  if (!inValue)
    return nullptr;
  auto* made = new SubProperty(*property, *inValue, applies, readOnly);
  parent->m_subProperties.push_back(made);
  return made;
}
