// moduleProperty.h
//
// How a class of the module shows its data as members. Each class has one table, whose rows name the reader and the writer
// of a member:
//
//     const MemberRow members[] = {
//       {L"Width", member<VxDbThing, &VxDbThing::width, &VxDbThing::setWidth>, MemberUnit::length, 128, 2654, L"Geometry"},
//     };
//     QUARNET_MEMBERS(VxDbThing, members)
//
// The class is either one of objects, or a type of values that has members of its own, such as the options of a sweep.
// Then the object given to the member is the boxed value.
#pragma once

#include "rxMember.h"

#include <functional>
#include <type_traits>

// The object as an Owner; null when it is none.
template<class Owner>
Owner* memberOwner(VxRxObject* object)
{
  if constexpr (std::is_base_of_v<VxRxObject, Owner>)
    return vxrxCast<Owner>(object);
  else
    return rxvalue_cast<Owner>(VxRxValue::unbox(object));
}

// A reader is called in one of three forms:
//   T           read() const         always has a value
//   ErrorStatus read(T&) const       hands its value out with whatever status, but for NotApplicable
//   ErrorStatus read(VxRxValue&)     decides by itself
// A writer takes the value and answers a status or nothing. Without one the member is read-only. Both may also be the
// field itself. Conditions tell for which objects the member can be read, and for which it cannot be changed; they are
// asked before anything else.
template<class Owner, class T, auto read, auto write = nullptr, auto applies = nullptr, auto isFixed = nullptr>
class ModuleProperty : public VxRxProperty
{
public:
  explicit ModuleProperty(const wchar_t* name) : VxRxProperty(name, VxRxValueType::Desc<T>::value()) {}

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    if constexpr (!std::is_null_pointer_v<decltype(applies)>)
      if (object && !applies(object))
        return Velt::NotApplicable;
    const Owner* const owner = memberOwner<Owner>(const_cast<VxRxObject*>(object));
    if (!owner)
      return Velt::WrongClass;
    if constexpr (std::is_invocable_v<decltype(read), const Owner&>)
    {
      value = T(std::invoke(read, *owner));
      return Velt::Ok;
    }
    else if constexpr (std::is_invocable_v<decltype(read), const Owner&, T&>)
    {
      T result{};
      const Velt::ErrorStatus status = std::invoke(read, *owner, result);
      if (status != Velt::NotApplicable)
        value = result;
      return status;
    }
    else
      return std::invoke(read, *owner, value);
  }

  Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    if constexpr (std::is_null_pointer_v<decltype(write)>)
      return VxRxProperty::subSetValue(object, value);
    else
    {
      if constexpr (!std::is_null_pointer_v<decltype(isFixed)>)
        if (object && isFixed(object))
          return Velt::NotApplicable;
      Owner* const owner = memberOwner<Owner>(object);
      if (!owner)
        return Velt::WrongClass;
      const T* const given = rxvalue_cast<T>(&value);
      if (!given)
        return Velt::InvalidInput;
      if constexpr (std::is_member_object_pointer_v<decltype(write)>)
      {
        owner->*write = *given;
        return Velt::Ok;
      }
      else if constexpr (std::is_void_v<std::invoke_result_t<decltype(write), Owner&, const T&>>)
      {
        std::invoke(write, *owner, *given);
        return Velt::Ok;
      }
      else
        return std::invoke(write, *owner, *given);
    }
  }
};

// What a reader of the first two forms reads. Only declared.
namespace MemberValue {
template<class T, class Owner, class = std::enable_if_t<std::is_object_v<T>>>
T of(T Owner::*);
template<class T, class Owner, class = std::enable_if_t<!std::is_same_v<T, Velt::ErrorStatus>>>
std::decay_t<T> of(T (Owner::*)() const);
template<class T, class Owner>
T of(Velt::ErrorStatus (Owner::*)(T&) const);
template<class T, class Owner>
std::decay_t<T> of(T (*)(const Owner&));
template<class T, class Owner>
T of(Velt::ErrorStatus (*)(const Owner&, T&));
}   // namespace MemberValue

// For the column `create`. A reader of the third form needs T.
template<class Owner, auto read, auto write = nullptr, class T = decltype(MemberValue::of(read))>
VxRxMember* member(const wchar_t* name)
{
  return new ModuleProperty<Owner, T, read, write>(name);
}

// The same with a condition for reading, or one against writing.
template<auto applies, class Owner, auto read, auto write = nullptr, class T = decltype(MemberValue::of(read))>
VxRxMember* memberWhere(const wchar_t* name)
{
  return new ModuleProperty<Owner, T, read, write, applies>(name);
}
template<auto isFixed, class Owner, auto read, auto write, class T = decltype(MemberValue::of(read))>
VxRxMember* memberUnless(const wchar_t* name)
{
  return new ModuleProperty<Owner, T, read, write, nullptr, isFixed>(name);
}

// A member of a member's value that palettes show as one of the object. Conditions get the object that is shown; null ones
// say "always" and "never".
struct ValueMember
{
  const wchar_t* name;
  bool (*applies)(const VxRxObject*) = nullptr;
  bool (*isFixed)(const VxRxObject*) = nullptr;
};

// A member whose value has members of its own, such as the options of a sweep, and which of them are shown.
template<class Member, const auto& shown>
class WithValueMembers : public Member
{
public:
  using Member::Member;

protected:
  Velt::ErrorStatus subChildren(VxArray<VxRxMember*>& members) const override
  {
    for (const ValueMember& one : shown)
      members.append(makeSubProperty(this, this->type().name(), one.name, one.applies, one.isFixed));
    return Velt::Ok;
  }
};

namespace MemberUnit {
constexpr int none = -1, plain = VxRxUnitTypeAttribute::kPlain, length = VxRxUnitTypeAttribute::kLength,
              rotation = VxRxUnitTypeAttribute::kRotation, area = VxRxUnitTypeAttribute::kArea,
              angle = VxRxUnitTypeAttribute::kAngle;
}

// What a member is and what palettes say of it. Numbers are those of texts.
struct MemberRow
{
  const wchar_t* name;
  VxRxMember* (*create)(const wchar_t* name);
  int unit = MemberUnit::none;
  int localizedName = 0;
  int description = 0;
  const wchar_t* category = nullptr;      // null: palettes do not list it
  float order = 0;                        // within the category
  VxRxAttribute* (*marker)() = nullptr;   // says something further
  const wchar_t* comName = nullptr;
  const wchar_t* refersTo = nullptr;
  const wchar_t* displayAs = nullptr;
};

inline VxRxAttribute* viewerMarker()
{
  return new VxRxViewerAttribute;
}

void addMember(VxRxMemberCollectionBuilder& builder, const MemberRow& row);

template<size_t count>
void addMembers(VxRxMemberCollectionBuilder& builder, const MemberRow (&rows)[count])
{
  for (const MemberRow& row : rows)
    addMember(builder, row);
}

// The class's makeMembers, for one whose members are all in the table.
#define QUARNET_MEMBERS(Class, rows)                                                                                   \
  void Class::makeMembers(VxRxMemberCollectionBuilder& builder, void*)                                                 \
  {                                                                                                                    \
    addMembers(builder, rows);                                                                                         \
  }
