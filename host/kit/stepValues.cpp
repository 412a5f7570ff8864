#include "stepValues.h"

#include "dbExtensions.h"
#include "rxQuery.h"
#include "solhist/nodes/dbShHistoryNode.h"
#include "solid/db3dSolid.h"

Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value)
{
  if (!solid.isWriteEnabled())
    return Velt::NotOpenForWrite;
  auto* const parts = vxrxCast<VxDbSubEntityProvider>(solid.queryX(VxDbSubEntityProvider::desc()));
  if (!parts)
    return Velt::NotApplicable;
  VxRxObject* object = nullptr;
  const VxDbSubentId id(VxDb::kClassSubentType, step, VxDbShHistoryNode::desc());
  if (const Velt::ErrorStatus status = parts->openSubEntity(&solid, object, id, VxDb::kForWrite))
    return status;
  const auto* const member =
    dynamic_cast<VxRxProperty*>(VxRxMemberQueryEngine::theEngine()->find(object, name, nullptr));
  const Velt::ErrorStatus status = member ? member->setValue(object, value) : Velt::NotFound;
  const Velt::ErrorStatus closed = parts->closeSubEntity(object);
  return status ? status : closed;
}
