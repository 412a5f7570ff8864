#include "toolsProviders.h"

#include "assoc/dbAssocSurfaceActionBody.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShLoft.h"
#include "surfaces/dbLoftedSurface.h"

#include <map>

using Velt::ErrorStatus;
using Tool = VxDbEntManipTool;
using Tools = std::vector<VxRxObject*>;
using Paths = VxArray<VxDbFullSubentPath>;

QUARNET_DEFINE_CLASS(VxDbSurfaceToolsProviderPE)
QUARNET_DEFINE_CLASS(VxDb3dSolidToolsProviderPE)
QUARNET_DEFINE_CLASS(VxDbSplineToolsProviderPE)

namespace {

// Null when the host has none.
Tool* addTool(VxDbEntity& entity, int kind, Tools& tools)
{
  Tool* tool = nullptr;
  if (vxdbGetManipTool(&entity, kind, tool, true) || !tool)
    return nullptr;
  tools.push_back(tool->item());
  return tool;
}

}   // namespace

// --- surfaces

namespace {

// The selected edges by the action that blended them.
class BlendedEdges
{
public:
  void add(const VxDbObjectId& body, const VxDbFullSubentPath& edge) { m_edges[body].append(edge); }
  void addTool(VxDbSurface& surface, int kind, void (Tool::*tell)(const Tool::Ids&, const VxArray<Paths>&),
               Tools& tools) const
  {
    Tool* const tool = m_edges.empty() ? nullptr : ::addTool(surface, kind, tools);
    if (!tool)
      return;
    Tool::Ids bodies;
    VxArray<Paths> edges;
    for (const auto& [body, paths] : m_edges)
    {
      bodies.append(body);
      edges.append(paths);
    }
    (tool->*tell)(bodies, edges);
    tool->finish(true);
  }

private:
  std::map<VxDbObjectId, Paths> m_edges;
};

}   // namespace

ErrorStatus VxDbSurfaceToolsProviderPE::getTools(VxDbEntity* entity, const Paths* selected, Tools& tools)
{
  VxDbSurface* const surface = VxDbSurface::cast(entity);
  if (!surface || associativePersistenceIsOff())
    return Velt::InvalidInput;
  if (const VxDbLoftedSurface* const loft = VxDbLoftedSurface::cast(surface))
  {
    const VxDbLoftedSurface::LoftSurfaceType type = loft->loftSurfaceType();
    if (type == VxDbLoftedSurface::kLoftSurf)
      for (const int kind : {Tool::kLoftStart, Tool::kLoftEnd})
        addTool(*surface, kind, tools);
    if (type != VxDbLoftedSurface::kLoftNetworkSurf)
      addTool(*surface, Tool::kBulge, tools);
    return Velt::Ok;
  }
  const VxDbObjectId maker = VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface, true, true);
  if (isObjectOfClass(maker, L"VxDbAssocPatchSurfaceActionBody"))
    addTool(*surface, Tool::kBulge, tools);
  if (isObjectOfClass(maker, L"VxDbAssocFilletSurfaceActionBody"))
    if (Tool* const tool = addTool(*surface, Tool::kFillet, tools))
      tool->finish(true);
  if (!selected)
    return Velt::Ok;

  BlendedEdges fillets, chamfers;
  VxArray<VxDbObjectId> actions;
  for (const VxDbFullSubentPath& path : *selected)
  {
    VxDbAssocSurfaceActionBody::findActionsThatAffectedTopologicalSubentity(surface, path.subentId(), actions);
    for (const VxDbObjectId& action : actions)
    {
      const VxDbObjectId body = VxDbAssocAction::actionBody(action);
      if (isObjectOfClass(body, L"VxDbAssocEdgeFilletActionBody"))
        fillets.add(body, path);
      if (isObjectOfClass(body, L"VxDbAssocEdgeChamferActionBody"))
        chamfers.add(body, path);
    }
  }
  fillets.addTool(*surface, Tool::kFillet, &Tool::setEdgeFillets, tools);
  chamfers.addTool(*surface, Tool::kChamfer, &Tool::setEdgeChamfers, tools);
  return Velt::Ok;
}

// --- solids

namespace {

bool isStep(const VxDbSubentId& id)
{
  return id.type() == VxDb::kClassSubentType && id.typeClass() == VxDbShHistoryNode::desc();
}

// Null for an id that names no step.
VxRxClass* kindOfStep(VxDb3dSolid& solid, const VxDbSubentId& id)
{
  const OpenedPart<VxDbShHistoryNode> step(
    [&](VxDbShHistoryNode*& node) { return solid.imp()->getNodeAtSubentPath(id, VxDb::kForRead, node); });
  return step ? step->isA() : nullptr;
}

void addLoftTools(VxDb3dSolid& solid, const VxDbSubentId& step, Tools& tools)
{
  for (const int kind : {Tool::kLoftStart, Tool::kLoftEnd, Tool::kBulge})
    if (Tool* const tool = addTool(solid, kind, tools))
      tool->setSubents(step);
}

void addBlendTool(VxDb3dSolid& solid, int kind, const Paths& steps, Tools& tools)
{
  if (steps.isEmpty())
    return;
  if (Tool* const tool = addTool(solid, kind, tools))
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
  VxDbSubentId loft(VxDb::kClassSubentType, 0, VxDbShHistoryNode::desc());
  if (!selected)
  {
    if (kindOfStep(*solid, loft) == VxDbShLoft::desc())
      addLoftTools(*solid, loft, tools);
    return Velt::Ok;
  }
  bool hasLoft = false;
  Paths chamfers, fillets;
  for (const VxDbFullSubentPath& path : *selected)
  {
    const VxDbSubentId& id = path.subentId();
    VxRxClass* const kind = isStep(id) ? kindOfStep(*solid, id) : nullptr;
    if (!kind)
      continue;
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
