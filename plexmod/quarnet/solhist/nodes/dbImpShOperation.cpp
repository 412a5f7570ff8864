/*
 * Takes the body of the operand step out of the history graph, has the derived class change it in
 * place and keeps the result as the body of this step. connectOperand must have recorded the
 * operand before rebuild can find it. The parts worked on are kept as persistent ids in the naming
 * manager of the drawing. Derived classes expose their id fields through partIds, so that names
 * are deleted, collected and cloned here for all of them.
 */
#include "dbImpShOperation.h"

#include "kelAttribs.h"
#include "naming/dbAssocPersSubentManagerCloner.h"
#include "naming/openNamingManager.h"
#include "solhist/historyGraph.h"

using Velt::ErrorStatus;

ErrorStatus ShOperand::take(const VxDbEvalGraph& graph, VxDbEvalNodeId id)
{
  const OpenedPart<VxDbShHistoryNode> node(graph, id, VxDb::kForRead);
  if (!node)
    return node.status();
  // An ordinary step gives its body away here and has none afterwards, while a primitive hands out
  // a copy and keeps its own.
  body = node->imp()->bodyForTaking();
  color = node->color();
  material = node->nodeMaterialId();
  return body ? Velt::Ok : Velt::NoFinalBody;
}

ErrorStatus VxDbImpShOperation::namePart(BODY* body, ENTITY* part, PartId& id)
{
  const OpenNamingManager names(drawing());
  if (!names)
    return names.status();
  const PartId named = part ? names->createNewPersSubent(body, part, nullptr, true) : 0;
  if (!named)
    return Velt::InvalidInput;
  names->reportSolidId(named);
  assertWriteEnabled();
  // The former name is given up only now that the new one exists, so every earlier return leaves
  // id as it was.
  forgetPart(id);
  id = named;
  return Velt::Ok;
}

void VxDbImpShOperation::forgetPart(PartId& id)
{
  if (const OpenNamingManager names(drawing()); names && id)
    names->deletePersSubent(id);
  id = 0;
}

VxArray<ENTITY*> VxDbImpShOperation::partsOf(const BODY* body, PartId id) const
{
  // Stays empty if the id is 0 or the naming manager cannot be opened.
  VxArray<ENTITY*> parts;
  if (const OpenNamingManager names(drawing(), VxDb::kForRead); names && id)
    names->getEntitiesFromPersSubentId(id, body, nullptr, parts);
  return parts;
}

void VxDbImpShOperation::listPart(VxDbFields& fields, int code, PartId& id) const
{
  fields.required(code, id);
  // The id has its value only after the field has been read, so the notification must come second.
  if (fields.isReading())
    VxDbAssocPersSubentManager::notifyAboutReadId(drawing(), fields, id);
}

void VxDbImpShOperation::deleteStep()
{
  VxDbImpShHistoryNode::deleteStep();
  for (PartId* const id : partIds())
    forgetPart(*id);
}

void VxDbImpShOperation::collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const
{
  VxDbImpShHistoryNode::collectPersSubentNamingData(stepIds, persistentIds);
  // partIds is not const because it hands out pointers for writing; here they are only read.
  for (const PartId* const id : const_cast<VxDbImpShOperation*>(this)->partIds())
    persistentIds.append(*id);
}

void VxDbImpShOperation::clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner)
{
  VxDbImpShHistoryNode::clonePersSubentNamingData(cloner);
  assertWriteEnabled();
  // An id of 0 stands for no name, so there is nothing to clone and it stays 0.
  for (PartId* const id : partIds())
    *id = *id ? cloner->clonePersSubent(*id) : 0;
}

ErrorStatus VxDbImpShOperation::connectOperand(VxDbEvalNodeId id)
{
  const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForWrite); });
  if (!graph)
    return graph.status();
  assertWriteEnabled();
  const ErrorStatus status = graph->addEdge(id, nodeId());
  // Recorded only once the edge exists, so that the graph and this field name the same operand.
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

// Without a step id there are no names by which to find the parts, so the body is passed on unchanged.
ErrorStatus VxDbImpShOperation::rebuild(const VxDbEvalContext*)
{
  ShOperand operand;
  {
    const OpenedPart<VxDbEvalGraph> graph([this](VxDbEvalGraph*& opened) { return getGraph(opened, VxDb::kForRead); });
    if (const ErrorStatus status = graph ? operand.take(*graph, m_operand) : graph.status())
      return status;
  }
  const ErrorStatus status = stepId() ? workOn(operand) : Velt::Ok;
  // Done even if workOn failed, so that later steps still get the operand's body. If the operand
  // could not be taken, this line is not reached and no body is set.
  setBody(std::move(operand.body));
  return status;
}
