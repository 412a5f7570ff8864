/*
 * Resolves an object to the history step it stands for, and rebuilds solids after a change. An
 * opened part supplies its own solid and step id, a solid uses the id from idOfStep, and any other
 * object has no solid and is taken as the step itself.
 */
#include "stepProperty.h"

#include "solid/dbImp3dSolid.h"
#include "solidSubEntities.h"

#include <cwchar>

namespace {

using StepAsPart = VxDb3dSolidHistoryNodeSubEntity;

VxDb3dSolid* solidOf(const VxRxObject* object)
{
  const auto* const part = vxrxCast<StepAsPart>(object);
  return part ? VxDb3dSolid::cast(part->entity()) : VxDb3dSolid::cast(const_cast<VxRxObject*>(object));
}

VxDbSubentId stepIdOf(const VxRxObject* object)
{
  const auto* const part = vxrxCast<StepAsPart>(object);
  return part ? part->subentId() : idOfStep();
}

}   // namespace

AddressedStep::AddressedStep(const VxRxObject* object, VxDb::OpenMode mode)
  : m_itself(const_cast<VxRxObject*>(object)), m_solid(solidOf(object)), m_step([&](VxDbShHistoryNode*& step) {
      // Uses m_solid, so that member must stay declared before m_step. Without a solid nothing is
      // opened and the status is Ok.
      return m_solid ? m_solid->imp()->getNodeAtSubentPath(stepIdOf(object), mode, step) : Velt::Ok;
    })
{}

bool isOpenedStep(const VxRxObject* object)
{
  return vxrxCast<StepAsPart>(object) != nullptr;
}

Velt::ErrorStatus rebuildByHistory(VxDb3dSolid& solid)
{
  return vxStatusOf([&] { return solid.imp()->reevaluateHistory(true, nullptr); });
}

int textIdOfStep(const VxRxObject& step)
{
  const struct
  {
    const wchar_t* step;
    int text;
  } kinds[] = {
    {L"VxDbShBox", 643},     {L"VxDbShCone", 644},    {L"VxDbShCylinder", 645}, {L"VxDbShPyramid", 646},
    {L"VxDbShSphere", 647},  {L"VxDbShTorus", 648},   {L"VxDbShWedge", 649},    {L"VxDbShExtrusion", 650},
    {L"VxDbShSweep", 651},   {L"VxDbShRevolve", 652}, {L"VxDbShLoft", 653},     {L"VxDbShFillet", 700},
    {L"VxDbShChamfer", 701}, {L"VxDbShBrep", 281},
  };
  constexpr int kOther = 640;
  // Names are compared with the exact class of the step, so a class derived from a listed one gets
  // kOther.
  for (const auto& kind : kinds)
    if (!std::wcscmp(step.isA()->name(), kind.step))
      return kind.text;
  return kOther;
}
