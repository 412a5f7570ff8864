#include "stepProperty.h"

#include "dbExtensions.h"
#include "solid/dbImp3dSolid.h"

namespace {

const VxDbSubEntity* openedStep(const VxRxObject* object)
{
  const auto* const part = vxrxCast<VxDbSubEntity>(object);
  const bool isStep = part && part->subentId().type() == VxDb::kClassSubentType &&
                      part->subentId().typeClass() == VxDbShHistoryNode::desc();
  return isStep ? part : nullptr;
}

VxDb3dSolid* solidOf(const VxRxObject* object)
{
  const VxDbSubEntity* const part = openedStep(object);
  return part ? VxDb3dSolid::cast(part->entity()) : VxDb3dSolid::cast(const_cast<VxRxObject*>(object));
}

VxDbSubentId stepIdOf(const VxRxObject* object)
{
  const VxDbSubEntity* const part = openedStep(object);
  return part ? part->subentId() : VxDbSubentId(VxDb::kClassSubentType, 0, VxDbShHistoryNode::desc());
}

}   // namespace

AddressedStep::AddressedStep(const VxRxObject* object, VxDb::OpenMode mode)
  : m_itself(const_cast<VxRxObject*>(object)), m_solid(solidOf(object)), m_step([&](VxDbShHistoryNode*& step) {
      return m_solid ? m_solid->imp()->getNodeAtSubentPath(stepIdOf(object), mode, step) : Velt::Ok;
    })
{}

bool isOpenedStep(const VxRxObject* object)
{
  return openedStep(object) != nullptr;
}

Velt::ErrorStatus rebuildByHistory(VxDb3dSolid& solid)
{
  return solid.imp()->reevaluateHistory(true, nullptr);
}
