#include "stepValues.h"

#include "kelBase.h"
#include "rxQuery.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShBoolean.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShPrimitive.h"
#include "solhist/nodes/dbShRevolve.h"
#include "solhist/nodes/dbShSubentDisplay.h"
#include "solhist/nodes/dbShSweep.h"
#include "solid/dbImp3dSolid.h"
#include "vxText.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace {

OpenedPart<VxDbShHistory> historyOf(const VxDb3dSolid& solid)
{
  return OpenedPart<VxDbShHistory>([&](VxDbShHistory*& history) {
    VxDbObject* object = nullptr;
    const Velt::ErrorStatus status = solid.imp()->historyLink().openObjectOfRef(object, VxDb::kForRead);
    history = VxDbShHistory::cast(object);
    return status;
  });
}

bool hasStep(VxDb3dSolid& solid, int step)
{
  return step >= 1 && step <= countSteps(solid);
}

Velt::ErrorStatus checkChangeable(VxDb3dSolid& solid, int step)
{
  return !solid.isWriteEnabled() ? Velt::NotOpenForWrite : hasStep(solid, step) ? Velt::Ok : Velt::NotFound;
}

VxArray<VxDbFullSubentPath> pathTo(const VxDb3dSolid& solid, int step)
{
  VxArray<VxDbFullSubentPath> paths;
  paths.append(VxDbFullSubentPath(solid.objectId(), idOfStep(step)));
  return paths;
}

// Opens a step as an object with members.
Velt::ErrorStatus withStep(VxDb3dSolid& solid, int step, VxDb::OpenMode mode,
                           const std::function<Velt::ErrorStatus(VxRxObject* step)>& use)
{
  auto* const parts = vxrxCast<VxDbSubEntityProvider>(solid.queryX(VxDbSubEntityProvider::desc()));
  if (!parts || !hasStep(solid, step))
    return Velt::NotFound;
  VxRxObject* object = nullptr;
  if (const Velt::ErrorStatus status = parts->openSubEntity(&solid, object, idOfStep(step), mode))
    return status;
  const Velt::ErrorStatus status = use(object);
  const Velt::ErrorStatus closed = parts->closeSubEntity(object);
  return status ? status : closed;
}

Velt::ErrorStatus withMember(VxDb3dSolid& solid, int step, VxDb::OpenMode mode, const wchar_t* name,
                             const std::function<Velt::ErrorStatus(const VxRxProperty&, VxRxObject* step)>& use)
{
  return withStep(solid, step, mode, [&](VxRxObject* object) {
    const auto* const member =
      dynamic_cast<VxRxProperty*>(VxRxMemberQueryEngine::theEngine()->find(object, name, nullptr));
    return member ? use(*member, object) : Velt::NotFound;
  });
}

bool isOfStep(const VxRxMember& member)   // and not of every part of a solid, as the colour is
{
  return member.owner()->isDerivedFrom(VxDbShHistoryNode::desc());
}

// Prints the kind of the step. Palettes call booleans and coloured faces "Solid" and do not show axes, so the node in the history is
// asked.
void printKind(VxDb3dSolid& solid, int step)
{
  const auto history = historyOf(solid);
  const OpenedStep node(*history, idOfStep(step), VxDb::kForRead);
  const wchar_t* name = nullptr;
  if (const auto* const boolean = vxrxCast<VxDbShBoolean>(node.get()))
  {
    const VxDb::BoolOperType operation = boolean->operation();
    name = operation == VxDb::kBoolUnite       ? L"Union"
           : operation == VxDb::kBoolIntersect ? L"Intersection"
                                               : L"Subtraction";
  }
  else if (vxrxCast<VxDbShSubentColor>(node.get()))
    name = L"Colour";
  else if (vxrxCast<VxDbShSubentMaterial>(node.get()))
    name = L"Material";
  if (name)
  {
    aprintf(L"%s", name);
    return;
  }
  VxRxValue kind, position;
  getStepValue(solid, step, L"LocalizedName", kind);
  aprintf(L"%s", kind.toString());
  const VxGeVector3d axis = node ? node->transform() * VxGeVector3d::kZAxis : VxGeVector3d::kZAxis;
  if (!axis.isEqualTo(VxGeVector3d::kZAxis) && !getStepValue(solid, step, L"Position", position))
    aprintf(L" along %s", VxRxValue(axis).toString());
}

void printValue(const VxRxProperty& member, const VxRxObject* object, const VxString& name)
{
  VxRxValue value;
  if (!member.getValue(object, value))
    aprintf(L"  %s %s", name, value.toString());
}

// --- changes of steps. Only changeSteps rebuilds the solid

using StepCopies = std::map<int, std::unique_ptr<VxRxObject>>;   // by the number of the step

// Before the first change of a step, puts a copy of it into `before`.
Velt::ErrorStatus setValue(VxDb3dSolid& solid, const StepValue& value, StepCopies& before)
{
  return withMember(solid, value.step, VxDb::kForWrite, value.name, [&](const VxRxProperty& member, VxRxObject* part) {
    const OpenedStep step(*historyOf(solid), idOfStep(value.step), VxDb::kForWrite);
    if (before.count(value.step) == 0)
    {
      std::unique_ptr<VxRxObject> copy(step->clone());
      if (!copy)
        return Velt::ErrorStatus(Velt::OutOfMemory);
      before[value.step] = std::move(copy);
    }
    // Sizes are set on the step itself, which does not rebuild the solid yet. A colour does, perhaps before all sizes fit.
    const Velt::ErrorStatus status = member.setValue(isOfStep(member) ? step.get() : part, value.value);
    return status == Velt::NoFinalBody ? Velt::Ok : status;
  });
}

// True if the step still has the value that was set. Nothing if the value does not apply, such as MajorRadius while an ellipse is a
// circle.
std::optional<bool> isAsSet(VxDb3dSolid& solid, const StepValue& value)
{
  std::optional<bool> isSame;
  withMember(solid, value.step, VxDb::kForRead, value.name, [&](const VxRxProperty& member, VxRxObject* object) {
    VxRxValue read;
    if (isOfStep(member) && member.getValue(object, read))
      return Velt::NotApplicable;
    const auto *const size = rxvalue_cast<double>(&read), *const wanted = rxvalue_cast<double>(&value.value);
    if (size && wanted)   // a negative height is read as a positive one
      isSame = std::abs(std::abs(*size) - std::abs(*wanted)) <= 1e-12 * std::abs(*wanted);
    else
      isSame = !isOfStep(member) || read == value.value;
    return Velt::Ok;
  });
  return isSame;
}

// Sets the values of one step in this order. Returns the index of the first that is refused or does not stay, or the number of values
// if all of them stay.
size_t setInOrder(VxDb3dSolid& solid, const std::vector<StepValue>& values, StepCopies& before)
{
  std::vector<bool> applied;   // right after each value was set
  for (const StepValue& value : values)
  {
    if (setValue(solid, value, before))
      return applied.size();
    applied.push_back(isAsSet(solid, value).has_value());
  }
  for (size_t i = 0; i < values.size(); ++i)
    // If a radius made the ellipse a circle for a while, it did not apply then, and the next radius may have exchanged the axes.
    if (const std::optional<bool> isSame = isAsSet(solid, values[i]); isSame && !(*isSame && applied[i]))
      return i;
  return values.size();
}

// Sets values of one step. One value can rule out or change another: a higher body allows less taper, and a new height moves the
// centre. So if a value is refused or does not stay, all are set again with this one last. Values that contradict each other are set
// in the given order.
Velt::ErrorStatus setTogether(VxDb3dSolid& solid, const std::vector<StepValue>& given, StepCopies& before)
{
  std::vector<StepValue> values = given;
  for (size_t tries = values.size() * values.size(); tries > 0; --tries)
  {
    const bool reports = VxModeler::outputErrorString(false);
    const size_t failed = setInOrder(solid, values, before);
    VxModeler::outputErrorString(reports);
    if (failed == values.size())
      return Velt::Ok;
    const int step = given[0].step;
    if (const auto copy = before.find(step); copy != before.end())
      OpenedStep(*historyOf(solid), idOfStep(step), VxDb::kForWrite)->copyFrom(copy->second.get());
    std::rotate(values.begin() + failed, values.begin() + failed + 1, values.end());
  }
  Velt::ErrorStatus status = Velt::Ok;
  for (auto each = given.begin(); each != given.end() && !status; ++each)
    status = setValue(solid, *each, before);
  return status;
}

Velt::ErrorStatus setProfile(VxDb3dSolid& solid, int step, const VxDbEntity& profile, StepCopies& before)
{
  const OpenedStep node(*historyOf(solid), idOfStep(step), VxDb::kForWrite);
  auto* const extrusion = vxrxCast<VxDbShExtrusion>(node.get());
  auto* const revolution = vxrxCast<VxDbShRevolve>(node.get());
  if ((!extrusion && !revolution) || !profile.isReadEnabled())
    return Velt::InvalidInput;
  std::unique_ptr<VxRxObject> former(node->clone());
  std::unique_ptr<VxDbEntity> copy(static_cast<VxDbEntity*>(profile.clone()));
  if (!former || !copy)
    return Velt::OutOfMemory;
  before[step] = std::move(former);
  // The step keeps its profile where the solid is now, and that of a revolution rotated by the start angle.
  const VxGeMatrix3d moved = node->transform(), back = moved.inverse();
  if (revolution)
    copy->transformBy(
      VxGeMatrix3d::rotation(revolution->startAngle(), back * revolution->direction(), back * revolution->axisPoint()));
  copy->transformBy(moved);
  return extrusion ? extrusion->setSweepEntity(copy.release()) : revolution->setSweepEntity(copy.release());
}

// Calls `change`, which leaves copies of the steps that it changes in `before`, and rebuilds the solid. If anything fails, the steps
// are restored.
Velt::ErrorStatus changeSteps(VxDb3dSolid& solid, const std::function<Velt::ErrorStatus(StepCopies& before)>& change)
{
  const auto rebuild = [&] {
    const UInt32 changes = solid.numChanges();
    const Velt::ErrorStatus rebuilt = solid.imp()->reevaluateHistory(true, nullptr);
    // The solid keeps its body if the new one is not closed, such as that of an open profile.
    return !rebuilt && solid.numChanges() == changes ? Velt::InvalidInput : rebuilt;
  };
  StepCopies before;
  Velt::ErrorStatus status = vxStatusOf([&] {
    const Velt::ErrorStatus changed = change(before);
    return changed ? changed : rebuild();
  });
  if (!status || before.empty())
    return status;
  return vxStatusOf([&] {
    for (const auto& [step, copy] : before)
    {
      const OpenedStep node(*historyOf(solid), idOfStep(step), VxDb::kForWrite);
      if (status == Velt::NoFinalBody && VxDbShPrimitive::cast(node.get()) && node->isEmptyBody())
        status = Velt::SizeOutOfRange;   // not even the step itself can be built
      node->copyFrom(copy.get());
    }
    rebuild();
    return status;
  });
}

}   // namespace

int countSteps(VxDb3dSolid& solid)
{
  const auto history = historyOf(solid);
  return history ? history->numNodes() : 0;
}

bool isBlendMissing(VxDb3dSolid& solid, int step)
{
  if (!hasStep(solid, step))
    return false;
  const auto history = historyOf(solid);
  const OpenedStep node(*history, idOfStep(step), VxDb::kForRead);
  if (!vxrxCast<VxDbShFillet>(node.get()) && !vxrxCast<VxDbShChamfer>(node.get()))
    return false;
  VxArray<Int64> markers;   // of the faces and edges that the step has made
  history->getGsMarkersFromStepId(pathTo(solid, step)[0], markers, solid.getLockedKELBody());
  solid.unlockKELBody();
  return markers.isEmpty();
}

void printSteps(VxDb3dSolid& solid)
{
  const int count = countSteps(solid);
  for (int step = 1; step <= count; ++step)
  {
    aprintf(L"%d ", step);
    printKind(solid, step);
    if (isBlendMissing(solid, step))
      aprintf(L" (missing)");
    withStep(solid, step, VxDb::kForRead, [](VxRxObject* object) {
      VxArray<VxRxMember*> members;
      VxRxMemberQueryEngine::theEngine()->list(object, nullptr, members);
      for (const VxRxMember* const member : members)
      {
        const auto* const size = dynamic_cast<const VxRxProperty*>(member);
        if (!size || !isOfStep(*size))
          continue;
        if (size->children().isEmpty())
          printValue(*size, object, size->name());
        for (const VxRxMember* const part : size->children())
          printValue(dynamic_cast<const VxRxProperty&>(*part), object,
                     VxString::format(L"%s/%s", size->name(), part->name()));
      }
      return Velt::Ok;
    });
    aprintf(L"\n");
  }
}

Velt::ErrorStatus getStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, VxRxValue& value)
{
  return vxStatusOf([&] {
    return withMember(solid, step, VxDb::kForRead, name,
                      [&](const VxRxProperty& member, VxRxObject* object) { return member.getValue(object, value); });
  });
}

Velt::ErrorStatus setStepValues(VxDb3dSolid& solid, const std::vector<StepValue>& values)
{
  if (!solid.isWriteEnabled())
    return Velt::NotOpenForWrite;
  return changeSteps(solid, [&](StepCopies& before) {
    std::map<int, std::vector<StepValue>> valuesOfSteps;
    for (const StepValue& each : values)
      valuesOfSteps[each.step].push_back(each);
    Velt::ErrorStatus status = Velt::Ok;
    for (auto each = valuesOfSteps.begin(); each != valuesOfSteps.end() && !status; ++each)
      status = setTogether(solid, each->second, before);
    return status;
  });
}

Velt::ErrorStatus setStepProfile(VxDb3dSolid& solid, int step, const VxDbEntity& profile)
{
  if (const Velt::ErrorStatus status = checkChangeable(solid, step))
    return status;
  return changeSteps(solid, [&](StepCopies& before) { return setProfile(solid, step, profile, before); });
}

Velt::ErrorStatus moveStep(VxDb3dSolid& solid, int step, const VxGeMatrix3d& matrix)
{
  return vxStatusOf([&] {
    if (const Velt::ErrorStatus status = checkChangeable(solid, step))
      return status;
    const Velt::ErrorStatus status = solid.transformSubentPathsBy(pathTo(solid, step), matrix);
    if (status == Velt::NoFinalBody)
      solid.transformSubentPathsBy(pathTo(solid, step), matrix.inverse());
    return status;
  });
}

Velt::ErrorStatus deleteStep(VxDb3dSolid& solid, int step)
{
  return vxStatusOf([&] {
    if (const Velt::ErrorStatus status = checkChangeable(solid, step))
      return status;
    // A deleted step cannot be brought back, so a copy tells whether anything is left of the solid without it.
    {
      const std::unique_ptr<VxDb3dSolid> copy(static_cast<VxDb3dSolid*>(solid.clone()));
      const Velt::ErrorStatus status =
        copy ? copy->deleteSubentPaths(pathTo(*copy, step)) : Velt::ErrorStatus(Velt::OutOfMemory);
      if (status)
        return status;
    }
    return solid.deleteSubentPaths(pathTo(solid, step));
  });
}
