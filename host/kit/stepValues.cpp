#include "stepValues.h"

#include "rxQuery.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShBoolean.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShPrimitive.h"
#include "solid/dbImp3dSolid.h"
#include "vxText.h"

#include <functional>
#include <map>
#include <memory>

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

// Prints the kind of the step. Palettes call all booleans "Solid" and do not show axes, so the node in the history is asked.
void printKind(VxDb3dSolid& solid, int step)
{
  const auto history = historyOf(solid);
  const OpenedStep node(*history, idOfStep(step), VxDb::kForRead);
  if (const auto* const boolean = vxrxCast<VxDbShBoolean>(node.get()))
  {
    const VxDb::BoolOperType operation = boolean->operation();
    aprintf(operation == VxDb::kBoolUnite       ? L"Union"
            : operation == VxDb::kBoolIntersect ? L"Intersection"
                                                : L"Subtraction");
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
  return withMember(solid, step, VxDb::kForRead, name,
                    [&](const VxRxProperty& member, VxRxObject* object) { return member.getValue(object, value); });
}

Velt::ErrorStatus setStepValues(VxDb3dSolid& solid, const std::vector<StepValue>& values)
{
  if (!solid.isWriteEnabled())
    return Velt::NotOpenForWrite;
  const auto rebuild = [&] { return vxStatusOf([&] { return solid.imp()->reevaluateHistory(true, nullptr); }); };
  std::map<int, std::unique_ptr<VxRxObject>> before;   // copies of the steps
  const auto set = [&](const StepValue& each) {
    return withMember(solid, each.step, VxDb::kForWrite, each.name, [&](const VxRxProperty& member, VxRxObject* part) {
      const OpenedStep step(*historyOf(solid), idOfStep(each.step), VxDb::kForWrite);
      if (auto& copy = before[each.step]; !copy)
        copy.reset(step->clone());
      // Sizes are set on the step itself, which does not rebuild the solid yet. A colour does, perhaps before all sizes fit.
      const Velt::ErrorStatus status = member.setValue(isOfStep(member) ? step.get() : part, each.value);
      return status == Velt::NoFinalBody ? Velt::Ok : status;
    });
  };
  Velt::ErrorStatus status = Velt::Ok;
  for (auto each = values.begin(); each != values.end() && !status; ++each)
    status = set(*each);
  if (!status)
    status = rebuild();
  if (!status || before.empty())
    return status;
  for (const auto& [step, copy] : before)
  {
    const OpenedStep node(*historyOf(solid), idOfStep(step), VxDb::kForWrite);
    if (status == Velt::NoFinalBody && VxDbShPrimitive::cast(node.get()) && node->isEmptyBody())
      status = Velt::SizeOutOfRange;   // not even the step itself can be built
    node->copyFrom(copy.get());
  }
  rebuild();
  return status;
}

Velt::ErrorStatus moveStep(VxDb3dSolid& solid, int step, const VxGeMatrix3d& matrix)
{
  if (const Velt::ErrorStatus status = checkChangeable(solid, step))
    return status;
  const Velt::ErrorStatus status = solid.transformSubentPathsBy(pathTo(solid, step), matrix);
  if (status == Velt::NoFinalBody)
    solid.transformSubentPathsBy(pathTo(solid, step), matrix.inverse());
  return status;
}

Velt::ErrorStatus deleteStep(VxDb3dSolid& solid, int step)
{
  if (const Velt::ErrorStatus status = checkChangeable(solid, step))
    return status;
  // A deleted step cannot be brought back, so a copy tells whether anything is left of the solid without it.
  const std::unique_ptr<VxDb3dSolid> copy(static_cast<VxDb3dSolid*>(solid.clone()));
  const Velt::ErrorStatus status = copy->deleteSubentPaths(pathTo(*copy, step));
  return status ? status : solid.deleteSubentPaths(pathTo(solid, step));
}
