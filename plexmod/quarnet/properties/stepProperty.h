// stepProperty.h
//
// Members of the steps of a history (solhist/nodes). The same member answers for the step itself, for a solid made of that
// one primitive, and for a step that was opened as a part of its solid. A change made through the solid rebuilds it at once;
// one made on the step waits for the next evaluation.
//
// Rows name them by stepMember, with a condition for members that apply only to some steps of the class, or by stepOptions,
// when the value has members of its own.
#pragma once

#include "dbOpen.h"
#include "moduleProperty.h"
#include "solhist/historyGraph.h"

class VxDb3dSolid;

// The step that an object stands for, open for as long as this lives.
class AddressedStep
{
public:
  AddressedStep(const VxRxObject* object, VxDb::OpenMode mode);

  Velt::ErrorStatus status() const { return m_solid ? m_step.status() : Velt::Ok; }
  VxDb3dSolid* solid() const { return m_solid; }   // null where the object stands for itself
  VxRxObject* object() const { return m_solid ? m_step.get() : m_itself; }

private:
  VxRxObject* m_itself;
  VxDb3dSolid* m_solid;
  OpenedPart<VxDbShHistoryNode> m_step;
};

bool isOpenedStep(const VxRxObject* object);   // as a part of its solid
Velt::ErrorStatus rebuildByHistory(VxDb3dSolid& solid);
int textOfStep(const VxRxObject& step);   // the number of the text that says what it is

// For conditions: whether the object stands for a step of the class that is so.
template<class Step, auto test>
bool stepIs(const VxRxObject* object)
{
  const AddressedStep step(object, VxDb::kForRead);
  const Step* const found = step.status() ? nullptr : vxrxCast<Step>(step.object());
  return found && std::invoke(test, *found);
}

template<class Member>
class StepProperty : public Member
{
public:
  using Member::Member;

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    const AddressedStep step(object, VxDb::kForRead);
    return step.status() ? step.status() : Member::subGetValue(step.object(), value);
  }

  // The step is closed before its solid is rebuilt. A value that it took stays, even when no solid can be made of it: the
  // way from one possible shape to another may lead through such values.
  Velt::ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    VxDb3dSolid* solid = nullptr;
    {
      const AddressedStep step(object, value == VxRxValue::varies() ? VxDb::kForRead : VxDb::kForWrite);
      if (step.status())
        return step.status();
      if (const Velt::ErrorStatus status = Member::subSetValue(step.object(), value))
        return status;
      solid = step.solid();
    }
    return solid ? rebuildByHistory(*solid) : Velt::Ok;
  }
};

// A solid has a position of its own, so that of its step is read only from the opened step.
template<class Member>
class StepPositionProperty : public StepProperty<Member>
{
public:
  using StepProperty<Member>::StepProperty;

protected:
  Velt::ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    return isOpenedStep(object) ? StepProperty<Member>::subGetValue(object, value) : Velt::NotApplicable;
  }
};

template<class Owner, auto read, auto write = nullptr, auto applies = nullptr,
         class T = decltype(MemberValue::of(read))>
VxRxMember* stepMember(const wchar_t* name)
{
  return new StepProperty<ModuleProperty<Owner, T, read, write, applies>>(name);
}

template<class Owner, auto read, auto write, const auto& shown, class T = decltype(MemberValue::of(read))>
VxRxMember* stepOptions(const wchar_t* name)
{
  return new WithValueMembers<StepProperty<ModuleProperty<Owner, T, read, write>>, shown>(name);
}

template<class Owner>
VxRxMember* stepPosition(const wchar_t* name)
{
  return new StepPositionProperty<ModuleProperty<Owner, VxGePoint3d, &Owner::position, &Owner::setPosition>>(name);
}
