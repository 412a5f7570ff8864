/*
 * Picks the manipulation tools for a solid from the classes of its history steps. getTools looks
 * either at the step that idOfStep() names or at the selected steps, and sorts them by class. The
 * helpers then append the tools to the caller's list: three for a loft, and one shared tool each
 * for all chamfers and all fillets.
 */
#include "toolsProviders.h"

#include "dbImp3dSolid.h"
#include "grips/manipTool.h"
#include "hostHelpers.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShLoft.h"

using Velt::ErrorStatus;
using Tool = VxDbEntManipTool;
using Tools = std::vector<VxRxObject*>;
using Paths = VxArray<VxDbFullSubentPath>;

QUARNET_DEFINE_CLASS(VxDb3dSolidToolsProviderPE)
QUARNET_DEFINE_CLASS(VxDbSplineToolsProviderPE)

namespace {

bool isStep(const VxDbSubentId& id)
{
  return id.type() == VxDb::kClassSubentType && id.typeClass() == VxDbShHistoryNode::desc();
}

// Null for an id that names no step.
VxRxClass* kindOfStep(VxDb3dSolid& solid, const VxDbSubentId& id)
{
  const OpenedStep step(*solid.imp(), id, VxDb::kForRead);
  return step ? step->isA() : nullptr;
}

void addLoftTools(VxDb3dSolid& solid, const VxDbSubentId& step, Tools& tools)
{
  for (const int kind : {Tool::kLoftStart, Tool::kLoftEnd, Tool::kBulge})
    if (Tool* const tool = addManipTool(solid, kind, tools))
      tool->setSubents(step);
}

void addBlendTool(VxDb3dSolid& solid, int kind, const Paths& steps, Tools& tools)
{
  // Without a step of this kind no tool is made, so the caller can pass both lists unchecked.
  if (steps.isEmpty())
    return;
  if (Tool* const tool = addManipTool(solid, kind, tools))
  {
    tool->setSubents(steps);
    tool->finish(true);
  }
}

}   // namespace

ErrorStatus VxDb3dSolidToolsProviderPE::getTools(VxDbEntity* entity, const Paths* selected, Tools& tools)
{
  VxDb3dSolid* const solid = VxDb3dSolid::cast(entity);
  if (!solid || associativePersistenceIsOff())
    return Velt::InvalidInput;
  VxDbSubentId loft = idOfStep();
  if (!selected)
  {
    // A first shape of another class adds nothing, and the result is still Ok.
    if (kindOfStep(*solid, loft) == VxDbShLoft::desc())
      addLoftTools(*solid, loft, tools);
    return Velt::Ok;
  }
  bool hasLoft = false;
  Paths chamfers, fillets;
  for (const VxDbFullSubentPath& path : *selected)
  {
    const VxDbSubentId& id = path.subentId();
    // Other selected subentities, such as faces, and ids that open no step give null and are
    // skipped.
    VxRxClass* const kind = isStep(id) ? kindOfStep(*solid, id) : nullptr;
    if (!kind)
      continue;
    // Classes are compared by identity, so a step of a derived class would not match. If several
    // lofts are selected, the last one gets the tools.
    if (kind == VxDbShLoft::desc())
    {
      loft = id;
      hasLoft = true;
    }
    if (kind == VxDbShChamfer::desc())
      chamfers.append(path);
    if (kind == VxDbShFillet::desc())
      fillets.append(path);
  }
  if (hasLoft)
    addLoftTools(*solid, loft, tools);
  addBlendTool(*solid, Tool::kChamfer, chamfers, tools);
  addBlendTool(*solid, Tool::kFillet, fillets, tools);
  return Velt::Ok;
}
