/*
 * Keeps the edges of a blend as persistent names instead of pointers, so that they can be found
 * again after earlier steps have changed. A derived class hands its kernel call to blend(), which
 * puts the naming calls before and after it. Handles look the edges up in the bodies of earlier
 * steps.
 */
#include "dbImpShBlend.h"

#include "dbOpen.h"
#include "kelAttribs.h"
#include "kernel/gatewayEdit.h"
#include "naming/openNamingManager.h"
#include "solhist/historyGraph.h"

using Velt::ErrorStatus;

// --- names

ErrorStatus VxDbImpShBlend::setEdges(BODY* body, const VxArray<EDGE*>& edges)
{
  VxArray<PartId> ids;
  ErrorStatus status = Velt::Ok;
  for (int i = 0; i < edges.length() && !status; ++i)
    status = namePart(body, edges[i], ids[ids.append(0)]);
  if (!status)
  {
    assertWriteEnabled();
    std::swap(m_edges, ids);
  }
  // After the swap these are the names of the previous edges; after a failure, the new ones made
  // so far. Either way, the list that is not kept is forgotten.
  for (PartId& unused : ids)
    forgetPart(unused);
  return status;
}

VxArray<VxDbImpShBlend::PartId*> VxDbImpShBlend::partIds()
{
  VxArray<PartId*> ids;
  for (PartId& id : m_edges)
    ids.append(&id);
  return ids;
}

void VxDbImpShBlend::listEdges(VxDbFields& fields)
{
  fields.requiredList(93, 94, m_edges);
  for (int i = 0; fields.isReading() && i < m_edges.length(); ++i)
    VxDbAssocPersSubentManager::notifyAboutReadId(drawing(), fields, m_edges[i]);
}

// --- the work

ErrorStatus VxDbImpShBlend::blend(BODY* body, const Work& work)
{
  VxDbKel::BlendAnnotations annotations(body, 1);
  const OpenNamingManager names(drawing());
  if (names)
    names->preReevaluateBlend(stepId(), &annotations);
  bool changed = false;
  const ErrorStatus status = work(annotations, changed);
  if (status)
    return status;
  if (names)
    names->reevaluateBlend(stepId(), &annotations);
  // Work that succeeds but leaves `changed` false is reported as NoBlend, so `work` must set it.
  return changed ? Velt::Ok : Velt::NoBlend;
}

// The solid has lost the edge, so it is looked up in the last step before this one that still has it.
ErrorStatus VxDbImpShBlend::getHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const
{
  if (edge < 0 || edge >= numEdges())
    return Velt::InvalidInput;
  const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForRead); });
  if (!graph)
    return graph.status();
  NodeIds nodes;
  graph->getAllNodes(nodes);
  // Goes back from the operand: if that is at index 3, nodes 3, 2, 1 and 0 are tried. An operand
  // that is not found gives a negative index, and the loop does not run.
  for (int i = nodes.find(operandId()); i >= 0; --i)
  {
    const OpenedPart<VxDbShHistoryNode> node(*graph, nodes[i], VxDb::kForRead);
    const BODY* const body = node ? node->imp()->body() : nullptr;
    if (!body)
      continue;
    const VxArray<ENTITY*> edges = partsOf(body, m_edges[edge]), faces = partsOf(body, baseFace());
    if (edges.isEmpty() || (baseFace() && faces.isEmpty()))
      continue;
    auto* const blended = static_cast<EDGE*>(edges[0]);
    return VxDbKel::getEdgeBlendHandleData(blended, VxDbKel::pieceAt(blended, faces), point, first, second);
  }
  return Velt::InvalidInput;
}
