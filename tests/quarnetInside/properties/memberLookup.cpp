/*
 * Checks the lookup of a member by its name and the reading of its value from an object. The
 * conditions keep their lookup in a static variable, so it lasts from one call to the next and
 * meets objects of different classes.
 */
#include "properties/memberLookup.h"

#include "properties/moduleProperty.h"

#include <gtest/gtest.h>

namespace {

// A test class with one member, which tells whether the gate is open. Reading it can be made to fail although it
// returns a value.
struct Gate : VxRxObject
{
  explicit Gate(bool open, Velt::ErrorStatus status = Velt::Ok) : isOpen(open), readerStatus(status) {}
  static VxRxClass* desc() { return vxrxFindVxRxClass(L"Gate"); }
  VxRxClass* isA() const override { return desc(); }
  Velt::ErrorStatus read(bool& value) const
  {
    value = isOpen;
    return readerStatus;
  }
  bool isOpen;
  Velt::ErrorStatus readerStatus;
};

void makeGateMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addMembers(builder, {{L"Open", member<Gate, &Gate::read>}});
}

bool isOpen(const VxRxObject* object)
{
  static const MemberLookup open(L"Open");
  return open.value(object) == VxRxValue(true);
}

// Not the opposite of isOpen(): both must be false if the member is missing or reading it fails.
bool isShut(const VxRxObject* object)
{
  static const MemberLookup open(L"Open");
  return open.value(object) == VxRxValue(false);
}

bool isOpenAskedByAStranger(const VxRxObject* object)
{
  // Has its own lookup, separate from that of isOpen(), so that the first object it meets can be
  // one without the member.
  static const MemberLookup open(L"Open");
  return open.value(object) == VxRxValue(true);
}

}   // namespace

TEST(MemberLookup, ConditionsHoldOnlyForWhatCanBeRead)
{
  // The class must be registered before a Gate is asked, since desc() finds it by name.
  newVxRxClass(L"Gate", L"VxRxObject", 0, 0, 0, nullptr, nullptr, nullptr, nullptr, makeGateMembers, nullptr);
  const Gate open(true), shut(false), openBroken(true, Velt::WrongClass), shutBroken(false, Velt::WrongClass);
  const VxRxObject stranger;
  EXPECT_TRUE(isOpen(&open) && isShut(&shut));
  EXPECT_FALSE(isOpen(&shut) || isShut(&open));
  for (const VxRxObject* unknown :
       {static_cast<const VxRxObject*>(&openBroken), static_cast<const VxRxObject*>(&shutBroken), &stranger})
    EXPECT_FALSE(isOpen(unknown) || isShut(unknown));

  EXPECT_FALSE(isOpenAskedByAStranger(&stranger));
  EXPECT_TRUE(isOpenAskedByAStranger(&open)) << "only what was found is kept";
}
