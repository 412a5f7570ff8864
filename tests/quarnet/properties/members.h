// Helpers that find members by their names, and read and write them as palettes do.
#pragma once

#include "rxQuery.h"
#include "vxText.h"

#include <gtest/gtest.h>

inline VxRxProperty* property(const VxRxObject* objectOrClass, const wchar_t* name)
{
  return dynamic_cast<VxRxProperty*>(VxRxMemberQueryEngine::theEngine()->find(objectOrClass, name, nullptr));
}

inline Velt::ErrorStatus get(const VxRxObject& object, const wchar_t* name, VxRxValue& value)
{
  const VxRxProperty* const member = property(&object, name);
  return member ? member->getValue(&object, value) : Velt::NotFound;
}

template<class T>
T get(const VxRxObject& object, const wchar_t* name)
{
  VxRxValue value;
  EXPECT_EQ(get(object, name, value), 0) << vxToUtf8(name);
  const T* const result = rxvalue_cast<T>(&value);
  EXPECT_NE(result, nullptr) << vxToUtf8(name) << " is of another type";
  return result ? *result : T{};
}

inline Velt::ErrorStatus set(VxRxObject& object, const wchar_t* name, const VxRxValue& value)
{
  const VxRxProperty* const member = property(&object, name);
  return member ? member->setValue(&object, value) : Velt::NotFound;
}

// Returns the members that the class itself adds, in the order in which its builder adds them.
inline std::vector<VxRxProperty*> ownMembers(VxRxClass* cls)
{
  VxArray<VxRxMember*> all;
  VxRxMemberQueryEngine::theEngine()->list(cls, nullptr, all);
  std::vector<VxRxProperty*> own;
  for (VxRxMember* member : all)
    if (member->owner() == cls)
      own.push_back(dynamic_cast<VxRxProperty*>(member));
  return own;
}

// Returns what palettes show of a member: "name: type unit text description category order markers".
inline std::string descriptionOf(const VxRxMember& member)
{
  std::string text = vxToUtf8(member.name()) + ": " + vxToUtf8(member.type().name());
  const auto numbered = [&text](const char* what, int id) {
    VxString wording;
    EXPECT_EQ(VxRxResourceLoader::loadString(nullptr, id, 0, wording), 0) << "no text " << id;
    text += what + std::to_string(id);
  };
  const VxRxAttributeCollection& attributes = member.attributes();
  for (int i = 0; i < attributes.count(); ++i)
  {
    const VxRxAttribute* const one = attributes.at(i);
    if (auto* unit = vxrxCast<VxRxUnitTypeAttribute>(one))
      text += " unit " + std::to_string(unit->unit());
    else if (auto* name = vxrxCast<VxRxLocalizedNameAttribute>(one))
      numbered(" N", name->id());
    else if (auto* description = vxrxCast<VxRxDescriptionAttribute>(one))
      numbered(" D", description->id());
    else if (auto* place = vxrxCast<VxRxUiPlacementAttribute>(one))
      text += ' ' + vxToUtf8(place->category()) + ' ' + std::to_string(int(place->order()));
    else if (auto* com = vxrxCast<VxRxCOMAttribute>(one))
      text += " com " + vxToUtf8(com->name());
    else
      text += vxrxCast<VxRxViewerAttribute>(one) ? " viewer" : " ?";
  }
  return text;
}

// Checks that all texts exist which the class and its own members refer to.
inline void expectTexts(const wchar_t* className)
{
  SCOPED_TRACE(vxToUtf8(className));
  VxRxClass* const cls = vxrxFindVxRxClass(className);
  ASSERT_TRUE(cls);
  VxString wording;
  const auto* const name =
    vxrxCast<VxRxLocalizedNameAttribute>(cls->attributes().get(VxRxLocalizedNameAttribute::desc()));
  EXPECT_TRUE(!name || !VxRxResourceLoader::loadString(nullptr, name->id(), 0, wording)) << "no text " << name->id();
  for (const VxRxProperty* member : ownMembers(cls))
    if (member)
      descriptionOf(*member);
}

inline void expectDescriptions(VxRxClass* cls, const std::vector<std::string>& expected)
{
  std::vector<std::string> found;
  for (const VxRxProperty* member : ownMembers(cls))
    found.push_back(descriptionOf(*member));
  EXPECT_EQ(found, expected);
}

// Checks that every member of the object's class refuses null, objects of other classes and values of other types,
// without changing value or object. `foreign` is an object of another class.
inline void expectRefusals(VxRxObject& object, VxRxObject& foreign, const std::vector<std::wstring>& writable)
{
  for (const VxRxProperty* member : ownMembers(object.isA()))
  {
    SCOPED_TRACE(vxToUtf8(member->name()));
    const VxRxValue kept(VxString(L"kept")), otherType(VxString(L"no such value"));
    VxRxValue value(VxString(L"kept"));
    EXPECT_EQ(member->getValue(nullptr, value), Velt::WrongClass);
    EXPECT_EQ(member->getValue(&foreign, value), Velt::WrongClass);
    EXPECT_TRUE(value == kept);

    VxRxValue before, after;
    EXPECT_EQ(member->getValue(&object, before), 0);
    const bool isWritable = std::find(writable.begin(), writable.end(), member->name()) != writable.end();
    EXPECT_EQ(member->setValue(nullptr, before), isWritable ? Velt::WrongClass : Velt::NotApplicable);
    EXPECT_EQ(member->setValue(&foreign, before), isWritable ? Velt::WrongClass : Velt::NotApplicable);
    EXPECT_EQ(member->setValue(&object, otherType), isWritable ? Velt::InvalidInput : Velt::NotApplicable);
    EXPECT_EQ(member->setValue(&object, before), isWritable ? Velt::Ok : Velt::NotApplicable);
    EXPECT_EQ(member->getValue(&object, after), 0);
    EXPECT_TRUE(before == after);
  }
}
