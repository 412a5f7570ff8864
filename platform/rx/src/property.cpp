#include "impClass.h"
#include "rxMember.h"

#include <algorithm>

// The builder of the object's class may still have an overrule to install.
static void buildMembersOf(const VxRxObject* object)
{
  if (object)
    VxRxImpClass::buildMembers(object->isA());
}

Velt::ErrorStatus VxRxProperty::getValue(const VxRxObject* object, VxRxValue& value) const
{
  buildMembersOf(object);
  auto* overrule = static_cast<VxRxPropertyOverrule*>(nextOverrule(nullptr));
  return overrule ? overrule->getValue(this, object, value) : subGetValue(object, value);
}

Velt::ErrorStatus VxRxProperty::setValue(VxRxObject* object, const VxRxValue& value) const
{
  buildMembersOf(object);
  auto* overrule = static_cast<VxRxPropertyOverrule*>(nextOverrule(nullptr));
  return overrule ? overrule->setValue(this, object, value) : subSetValue(object, value);
}

Velt::ErrorStatus VxRxProperty::subGetValue(const VxRxObject*, VxRxValue&) const
{
  return Velt::NotApplicable;
}
Velt::ErrorStatus VxRxProperty::subSetValue(VxRxObject*, const VxRxValue&) const
{
  return Velt::NotApplicable;
}

// --- indexed properties

Velt::ErrorStatus VxRxIndexedProperty::tryGetCount(const VxRxObject* object, int& count) const
{
  buildMembersOf(object);
  auto* overrule = static_cast<VxRxCollectionPropertyOverrule*>(nextOverrule(nullptr));
  return overrule ? overrule->tryGetCount(this, object, count) : subTryGetCount(object, count);
}

Velt::ErrorStatus VxRxIndexedProperty::subTryGetCount(const VxRxObject*, int&) const
{
  return Velt::NotApplicable;
}
Velt::ErrorStatus VxRxIndexedProperty::subGetValue(const VxRxObject*, int, VxRxValue&) const
{
  return Velt::NotApplicable;
}
Velt::ErrorStatus VxRxIndexedProperty::subSetValue(VxRxObject*, int, const VxRxValue&) const
{
  return Velt::NotApplicable;
}
Velt::ErrorStatus VxRxIndexedProperty::subInsertValue(VxRxObject*, int, const VxRxValue&) const
{
  return Velt::NotApplicable;
}
Velt::ErrorStatus VxRxIndexedProperty::subRemoveValue(VxRxObject*, int) const
{
  return Velt::NotApplicable;
}

VxRxValueIterator* VxRxIndexedProperty::subNewValueIterator(const VxRxObject* object) const
{
  struct ByIndex : VxRxValueIterator
  {
    ByIndex(const VxRxIndexedProperty& p, const VxRxObject* o) : property(p), object(o)
    {
      if (property.tryGetCount(object, count) != Velt::Ok)
        count = 0;
    }
    bool done() const override { return index >= count; }
    void next() override { ++index; }
    Velt::ErrorStatus getValue(VxRxValue& value) const override
    {
      return done() ? Velt::OutOfRange : property.getValue(object, index, value);
    }

    const VxRxIndexedProperty& property;
    const VxRxObject* object;
    int count = 0;
    int index = 0;
  };
  return new ByIndex(*this, object);
}

// --- overrules

// Of an indexed property only the count can be overruled.
static bool fits(const VxRxMember* member, const VxRxMemberOverrule* overrule)
{
  if (dynamic_cast<const VxRxProperty*>(member))
    return dynamic_cast<const VxRxPropertyOverrule*>(overrule);
  return dynamic_cast<const VxRxIndexedProperty*>(member) &&
         dynamic_cast<const VxRxCollectionPropertyOverrule*>(overrule);
}

Velt::ErrorStatus VxRxMemberOverrule::addOverrule(VxRxMember* member, VxRxMemberOverrule* overrule, bool atEnd)
{
  if (!fits(member, overrule))
    return Velt::InvalidInput;
  auto& chain = member->m_overrules;
  if (std::find(chain.begin(), chain.end(), overrule) != chain.end())
    return Velt::AlreadyExists;
  chain.insert(atEnd ? chain.end() : chain.begin(), overrule);
  return Velt::Ok;
}

Velt::ErrorStatus VxRxMemberOverrule::removeOverrules(const VxArray<Record>& records)
{
  for (const Record& record : records)
    if (record.member)
    {
      auto& chain = record.member->m_overrules;
      chain.erase(std::remove(chain.begin(), chain.end(), record.overrule), chain.end());
    }
  return Velt::Ok;
}

Velt::ErrorStatus VxRxPropertyOverrule::getValue(const VxRxProperty* property, const VxRxObject* object,
                                                 VxRxValue& value)
{
  auto* following = static_cast<VxRxPropertyOverrule*>(next(property, this));
  return following ? following->getValue(property, object, value) : property->subGetValue(object, value);
}

Velt::ErrorStatus VxRxPropertyOverrule::setValue(const VxRxProperty* property, VxRxObject* object,
                                                 const VxRxValue& value)
{
  auto* following = static_cast<VxRxPropertyOverrule*>(next(property, this));
  return following ? following->setValue(property, object, value) : property->subSetValue(object, value);
}

Velt::ErrorStatus VxRxCollectionPropertyOverrule::tryGetCount(const VxRxIndexedProperty* property,
                                                              const VxRxObject* object, int& count)
{
  auto* following = static_cast<VxRxCollectionPropertyOverrule*>(next(property, this));
  return following ? following->tryGetCount(property, object, count) : property->subTryGetCount(object, count);
}
