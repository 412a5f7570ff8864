// stepProperty.h
//
// Members of history steps (solhist/nodes). The same member works for the step itself, for a solid that consists of this one
// primitive, and for a step that has been opened as a part of its solid. A change made through the solid or its part rebuilds the
// solid at once; a change made on the step itself takes effect at the next evaluation.
//
// Rows of member tables create these members by stepMember, with a condition if only some steps of the class have the member, or by
// stepOptions if the value has members of its own.
#pragma once

#include "dbOpen.h"
#include "moduleProperty.h"
#include "solhist/historyGraph.h"

class VxDb3dSolid;

// Finds the step that an object stands for, and keeps it open during its lifetime.
class AddressedStep
{
public:
  AddressedStep(const VxRxObject* object, VxDb::OpenMode mode);

  Velt::ErrorStatus status() const { return m_solid ? m_step.status() : Velt::Ok; }
  VxDb3dSolid* solid() const { return m_solid; }   // null if the object is the step itself
  VxRxObject* object() const { return m_solid ? m_step.get() : m_itself; }

private:
  VxRxObject* m_itself;
  VxDb3dSolid* m_solid;
  OpenedPart<VxDbShHistoryNode> m_step;
};

bool isOpenedStep(const VxRxObject* object);   // true for a step that has been opened as a part of its solid
Velt::ErrorStatus rebuildByHistory(VxDb3dSolid& solid);
int textIdOfStep(const VxRxObject& step);   // the number of the text that names the kind of step

// A condition for members: true if the object stands for a step of class Step for which `test` is true.
template<class Step, auto test>
bool stepSatisfies(const VxRxObject* object)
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

  // The step is closed before its solid is rebuilt. A value that the step has accepted is kept even if no solid can be made with
  // it, because it may take several such changes to get from one valid shape to another.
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

// The position of a step. Solids have a position member of their own, so this one can only be read from an opened step.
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
