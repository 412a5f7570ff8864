#include "stepValues.h"

#include "rxQuery.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShBoolean.h"
#include "solid/dbImp3dSolid.h"
#include "vxText.h"

#include <cwchar>
#include <functional>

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

void printSteps(VxDb3dSolid& solid)
{
  const int count = countSteps(solid);
  for (int step = 1; step <= count; ++step)
  {
    aprintf(L"%d ", step);
    printKind(solid, step);
    withStep(solid, step, VxDb::kForRead, [](VxRxObject* object) {
      VxArray<VxRxMember*> members;
      VxRxMemberQueryEngine::theEngine()->list(object, nullptr, members);
      for (const VxRxMember* const member : members)
      {
        const auto* const size = dynamic_cast<const VxRxProperty*>(member);
        if (!size || !size->owner()->isDerivedFrom(VxDbShHistoryNode::desc()))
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

Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value)
{
  if (!solid.isWriteEnabled())
    return Velt::NotOpenForWrite;
  return withMember(solid, step, VxDb::kForWrite, name, [&](const VxRxProperty& member, VxRxObject* object) {
    VxRxValue before, after;
    const bool isKnown = !member.getValue(object, before);
    const Velt::ErrorStatus status = member.setValue(object, value);
    if (!status || !isKnown || member.getValue(object, after))
      return status;
    // A negative height also moves the step to the other side of its base, and another one moves it back.
    const double* const height = std::wcscmp(name, L"Height") ? nullptr : rxvalue_cast<double>(&value);
    const bool isMoved = height && *height < 0 && after == VxRxValue(-*height);
    if (isMoved)
      before = VxRxValue(-*rxvalue_cast<double>(&before));
    if (after != before && member.setValue(object, before))
      member.setValue(object, value);   // the solid could not be built before, either
    return status;
  });
}
