/*
 * Chooses the editing tools for a surface from its class, the action that created it and the
 * selected edges. Lofts are settled by their type alone. For other surfaces the creating action is
 * asked first; then each selected edge is traced to the fillet or chamfer actions that shaped it,
 * and each of the two kinds gets one tool for all its edges.
 */
#include "surfaceToolsProvider.h"

#include "dbAssocSurfaceActionBody.h"
#include "grips/manipTool.h"
#include "hostHelpers.h"
#include "surfaces/lofts/dbLoftedSurface.h"

#include <map>

using Velt::ErrorStatus;
using Tool = VxDbEntManipTool;
using Tools = std::vector<VxRxObject*>;
using Paths = VxArray<VxDbFullSubentPath>;

QUARNET_DEFINE_CLASS(VxDbSurfaceToolsProviderPE)

namespace {

// The selected edges, grouped by the action that blended them.
class BlendedEdges
{
public:
  void add(const VxDbObjectId& body, const VxDbFullSubentPath& edge) { m_edges[body].append(edge); }
  void addTool(VxDbSurface& surface, int kind, void (Tool::*tell)(const Tool::Ids&, const VxArray<Paths>&),
               Tools& tools) const
  {
    Tool* const tool = m_edges.empty() ? nullptr : addManipTool(surface, kind, tools);
    if (!tool)
      return;
    // The tool takes two parallel lists. If action F1 blended edges a and b, and F2 blended c, the
    // bodies are F1 and F2 and the edges are {a, b} and {c}, in the order of the map's ids.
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
        addManipTool(*surface, kind, tools);
    // A plain loft has start, end and bulge tools, a network loft has none, and other types have
    // only the bulge.
    if (type != VxDbLoftedSurface::kLoftNetworkSurf)
      addManipTool(*surface, Tool::kBulge, tools);
    return Velt::Ok;
  }
  const VxDbObjectId maker = VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface, true, true);
  if (isObjectOfClass(maker, L"VxDbAssocPatchSurfaceActionBody"))
    addManipTool(*surface, Tool::kBulge, tools);
  if (isObjectOfClass(maker, L"VxDbAssocFilletSurfaceActionBody"))
    if (Tool* const tool = addManipTool(*surface, Tool::kFillet, tools))
      tool->finish(true);
  if (!selected)
    return Velt::Ok;

  BlendedEdges fillets, chamfers;
  VxArray<VxDbObjectId> actions;
  for (const VxDbFullSubentPath& path : *selected)
  {
    // The status can be ignored because the call empties actions first: a path that cannot be
    // traced adds nothing, and no actions remain from the path before it.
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
  // Without a matching edge, addTool adds nothing, so both calls can be made unconditionally.
  fillets.addTool(*surface, Tool::kFillet, &Tool::setEdgeFillets, tools);
  chamfers.addTool(*surface, Tool::kChamfer, &Tool::setEdgeChamfers, tools);
  return Velt::Ok;
}
