// memberOverrules.h
//
// What a class of the module changes about members that it inherits. The members belong to the host and serve all its
// objects, so an overrule answers for its own class only and passes everybody else on. The module takes all of them off
// when it is unloaded and puts them back when it starts again; the objects themselves stay, as members may still be on
// their way through them.
#pragma once

#include "rxQuery.h"

// Puts the overrule before all others of the inherited member of that name.
void overruleInherited(VxRxMemberCollectionBuilder& builder, const wchar_t* name, VxRxMemberOverrule* overrule);

int addOverruleRecord(const VxRxMemberOverrule::Record& record);   // its index
void removeMemberOverrules();
void restoreMemberOverrules();   // at a second start: the builders of members run only once

// The member does not apply to objects of class Owner.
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

// Objects of class Owner answer with a text of their own, where they have one: `answer` fails where they have not.
template<class Owner, Velt::ErrorStatus (*answer)(const Owner& object, VxString& text)>
class AnsweredText : public VxRxPropertyOverrule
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
