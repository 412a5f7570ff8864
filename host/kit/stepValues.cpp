#include "stepValues.h"

#include "dbExtensions.h"
#include "rxQuery.h"
#include "solhist/nodes/dbShHistoryNode.h"
#include "solid/db3dSolid.h"
#include "vxText.h"

#include <functional>

namespace {

VxDbSubentId idOf(int step)
{
  return {VxDb::kClassSubentType, step, VxDbShHistoryNode::desc()};
}

// Opens a step as an object with members.
Velt::ErrorStatus withStep(VxDb3dSolid& solid, int step, VxDb::OpenMode mode,
                           const std::function<Velt::ErrorStatus(VxRxObject* step)>& use)
{
  auto* const parts = vxrxCast<VxDbSubEntityProvider>(solid.queryX(VxDbSubEntityProvider::desc()));
  if (!parts)
    return Velt::NotApplicable;
  VxRxObject* object = nullptr;
  if (const Velt::ErrorStatus status = parts->openSubEntity(&solid, object, idOf(step), mode))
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

}   // namespace

// Only steps that exist have extents, or no body that could have any.
int countSteps(VxDb3dSolid& solid)
{
  const auto exists = [&](int step) {
    VxDbExtents extents;
    const Velt::ErrorStatus status = solid.getSubentPathGeomExtents({solid.objectId(), idOf(step)}, extents);
    return !status || status == Velt::NoNodeBody;
  };
  int count = 0;
  while (exists(count + 1))
    ++count;
  return count;
}

void printSteps(VxDb3dSolid& solid)
{
  const int count = countSteps(solid);
  for (int step = 1; step <= count; ++step)
  {
    VxRxValue kind;
    getStepValue(solid, step, L"LocalizedName", kind);
    aprintf(L"%d %s", step, kind.toString());
    withStep(solid, step, VxDb::kForRead, [](VxRxObject* object) {
      VxArray<VxRxMember*> members;
      VxRxMemberQueryEngine::theEngine()->list(object, nullptr, members);
      for (const VxRxMember* const member : members)
      {
        const auto* const size = dynamic_cast<const VxRxProperty*>(member);
        VxRxValue value;
        if (size && size->owner()->isDerivedFrom(VxDbShHistoryNode::desc()) && !size->getValue(object, value))
          aprintf(L"  %s %s", size->name(), value.toString());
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
  return withMember(solid, step, VxDb::kForWrite, name,
                    [&](const VxRxProperty& member, VxRxObject* object) { return member.setValue(object, value); });
}
