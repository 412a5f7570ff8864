#include "dbImpShOperation.h"

#include "kelAttribs.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/historyGraph.h"

using Velt::ErrorStatus;

ErrorStatus ShOperand::take(const VxDbEvalGraph& graph, VxDbEvalNodeId id)
{
  const OpenedPart<VxDbShHistoryNode> node(graph, id, VxDb::kForRead);
  if (!node)
    return node.status();
  body = node->imp()->bodyForTaking();
  color = node->color();
  material = node->nodeMaterialId();
  return body ? Velt::Ok : Velt::NoFinalBody;
}

PartNames::PartNames(VxDbDatabase* drawing, VxDb::OpenMode mode)
  : VxDbObjectPointer(VxDbAssocPersSubentManager::getInstanceFromDatabase(drawing, true), mode)
{}

ErrorStatus VxDbImpShOperation::nameParts(BODY* body, const VxArray<ENTITY*>& parts, VxArray<PartId>& ids)
{
  const PartNames names(drawing(), VxDb::kForWrite);
  if (!names)
    return names.status();
  assertWriteEnabled();
  forgetParts(ids);
  for (ENTITY* part : parts)
  {
    const PartId id = part ? names->createNewPersSubent(body, part, nullptr, true) : 0;
    if (!id)
      return Velt::InvalidInput;
    names->reportSolidId(id);
    ids.append(id);
  }
  return Velt::Ok;
}

VxArray<ENTITY*> VxDbImpShOperation::partsOf(const BODY* body, PartId id) const
{
  VxArray<ENTITY*> parts;
  if (const PartNames names(drawing(), VxDb::kForRead); names && id)
    names->getEntitiesFromPersSubentId(id, body, nullptr, parts);
  return parts;
}

void VxDbImpShOperation::forgetParts(VxArray<PartId>& ids)
{
  if (const PartNames names(drawing(), VxDb::kForWrite); names)
    for (const PartId id : ids)
      names->deletePersSubent(id);
  ids.removeAll();
}

ErrorStatus VxDbImpShOperation::connectOperand(VxDbEvalNodeId id)
{
  const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForWrite); });
  if (!graph)
    return graph.status();
  assertWriteEnabled();
  const ErrorStatus status = graph->addEdge(id, nodeId());
  if (!status)
    m_operand = id;
  return status;
}

void VxDbImpShOperation::remappedNodeIds(VxDbEvalIdMap& map)
{
  assertWriteEnabled();
  m_operand = map.find(m_operand);
}

ErrorStatus VxDbImpShOperation::workOn(ShOperand& operand)
{
  VxDbKel::addColor(operand.body.get(), operand.color, color());
  return apply(operand);
}

// A step that never got a number has nothing that it could find its parts by.
ErrorStatus VxDbImpShOperation::rebuild(const VxDbEvalContext*)
{
  ShOperand operand;
  {
    const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForRead); });
    if (const ErrorStatus status = graph ? operand.take(*graph, m_operand) : graph.status())
      return status;
  }
  const ErrorStatus status = stepId() ? workOn(operand) : Velt::Ok;
  setBody(std::move(operand.body));
  return status;
}
