// memberOverrules.h
//
// With overrules, a class of the module changes members that it inherits. These members belong to the host and are used
// for objects of all classes. So an overrule handles objects of its own class only, and passes all others on. The
// module removes its overrules from the members when it is unloaded, and adds them again when it is initialised again.
// The overrule objects themselves are never deleted, because calls may still be running in them.
#pragma once

#include "rxQuery.h"

// Adds an overrule to the inherited member with this name. It is called before the member's other overrules.
void overruleInherited(VxRxMemberCollectionBuilder& builder, const wchar_t* name, VxRxMemberOverrule* overrule);

int addOverruleRecord(const VxRxMemberOverrule::Record& record);   // returns its index
void removeMemberOverrules();
void restoreMemberOverrules();   // for a further initialisation, because makeMembers is called only once

// Hides a member from objects of class Owner.
template<class Owner>
class HiddenProperty : public VxRxPropertyOverrule
{
public:
  Velt::ErrorStatus getValue(const VxRxProperty* property, const VxRxObject* object, VxRxValue& value) override
  {
    return vxrxCast<Owner>(object) ? Velt::NotApplicable : VxRxPropertyOverrule::getValue(property, object, value);
  }
};

template<class Owner>
class HiddenCollection : public VxRxCollectionPropertyOverrule
{
public:
  Velt::ErrorStatus tryGetCount(const VxRxIndexedProperty* property, const VxRxObject* object, int& count) override
  {
    return vxrxCast<Owner>(object) ? Velt::NotApplicable
                                   : VxRxCollectionPropertyOverrule::tryGetCount(property, object, count);
  }
};

// Replaces the value of a text member for objects of class Owner. If `answer` fails, the inherited value is returned.
template<class Owner, Velt::ErrorStatus (*answer)(const Owner& object, VxString& text)>
class ComputedText : public VxRxPropertyOverrule
{
public:
  Velt::ErrorStatus getValue(const VxRxProperty* property, const VxRxObject* object, VxRxValue& value) override
  {
    const auto* const owner = vxrxCast<Owner>(object);
    VxString text;
    if (!owner || answer(*owner, text))
      return VxRxPropertyOverrule::getValue(property, object, value);
    value = text;
    return Velt::Ok;
  }
};
