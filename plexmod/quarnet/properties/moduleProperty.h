// moduleProperty.h
//
// Macros and templates that define the members of a class: the named properties by which palettes and other programs show its data.
// Each class has one table, whose rows name the functions that read and write a member:
//
//     const MemberRow members[] = {
//       {L"Width", member<VxDbThing, &VxDbThing::width, &VxDbThing::setWidth>, MemberUnit::length, 128, 2654, L"Geometry"},
//     };
//     QUARNET_MEMBERS(VxDbThing, members)
//
// VxDbThing is either a class of objects, or a type of values that has members of its own, such as the options of a sweep. In the
// second case, the member functions receive the boxed value as their object.
#pragma once

#include "rxMember.h"

#include <functional>
#include <type_traits>

// Converts the object to an Owner. Null if it is none.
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
//   ErrorStatus read(T&) const       the value is passed on with any status but NotApplicable
//   ErrorStatus read(VxRxValue&)     sets the value, or leaves it as it was
// A writer takes the value and returns a status or nothing. Without a writer, the member is read-only. Reader and writer may also
// be pointers to a data member. `applies` tells for which objects the member can be read, `isFixed` for which it cannot be changed.
// These conditions are checked first.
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

// The type of the value that a reader of the first two forms returns. These functions are declared only for decltype.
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

// Creates a member, for the column `create` of the table. T must be given if the reader takes a VxRxValue.
template<class Owner, auto read, auto write = nullptr, class T = decltype(MemberValue::of(read))>
VxRxMember* member(const wchar_t* name)
{
  return new ModuleProperty<Owner, T, read, write>(name);
}

// The same with a condition: memberWhere for members that only some objects have, memberUnless for members that are read-only in
// some objects.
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

// A member of a value, such as one of the options of a sweep, that palettes show as a member of the object. The conditions are
// called with that object. Null means that the member always applies, or is never read-only.
struct ValueMember
{
  const wchar_t* name;
  bool (*applies)(const VxRxObject*) = nullptr;
  bool (*isFixed)(const VxRxObject*) = nullptr;
};

// A member whose value has members of its own. `shown` lists those that palettes show as members of the object.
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

// A row of a table: the member, and how palettes show it. localizedName and description are numbers of texts.
struct MemberRow
{
  const wchar_t* name;
  VxRxMember* (*create)(const wchar_t* name);
  int unit = MemberUnit::none;
  int localizedName = 0;
  int description = 0;
  const wchar_t* category = nullptr;      // null: palettes do not list it
  float order = 0;                        // within the category
  VxRxAttribute* (*marker)() = nullptr;   // creates a further attribute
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

// Defines makeMembers for a class whose members are all in one table.
#define QUARNET_MEMBERS(Class, rows)                                                                                   \
  void Class::makeMembers(VxRxMemberCollectionBuilder& builder, void*)                                                 \
  {                                                                                                                    \
    addMembers(builder, rows);                                                                                         \
  }
