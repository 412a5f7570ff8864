// Finds steps and their parts by index or id, and turns steps into explicit bodies.

#include "dbImpShHistory.h"
#include "hostHelpers.h"
#include "kernel/gatewayTopology.h"
#include "naming/dbAssocPersSubentManager.h"
#include "nodes/dbImpShBrep.h"
#include "nodes/dbImpShPrimitive.h"
#include "primitiveIndex.h"

using Velt::ErrorStatus;

// Indices start at 1. With three steps, 1 gives the first id and 3 the last, while 0 and 4 give 0.
// An index is a position in the present list, so it may mean another step once steps were added or
// removed.
VxDbEvalNodeId VxDbImpShHistory::nodeIdFromPrimitiveIndex(Int64 primitiveIndex) const
{
  const NodeIds ids = nodeIds();
  return primitiveIndex >= 1 && primitiveIndex <= ids.length() ? ids[static_cast<int>(primitiveIndex) - 1] : 0;
}

void VxDbImpShHistory::visitNodes(VxDb::OpenMode mode, const Visit& visit) const
{
  const Graph graph(*this, VxDb::kForRead);
  int index = 0;
  for (const VxDbEvalNodeId id : nodeIds())
  {
    // Counts steps that cannot be opened as well, so that the index agrees with
    // nodeIdFromPrimitiveIndex.
    ++index;
    const OpenedPart<VxDbShHistoryNode> node(*graph, id, mode);
    // A visitor ends the walk by returning true.
    if (node && visit(*node, index))
      return;
  }
}

ErrorStatus VxDbImpShHistory::getNodeAtSubentPath(const VxDbSubentId& id, VxDb::OpenMode mode,
                                                  VxDbShHistoryNode*& node) const
{
  node = nullptr;
  if (id.type() != VxDb::kClassSubentType || id.typeClass() != VxDbShHistoryNode::desc())
    return Velt::InvalidInput;
  const Graph graph(*this, VxDb::kForRead);
  if (!graph)
    return graph.status() == Velt::NoObject ? Velt::NoPrimitive : graph.status();
  VxDbEvalNodeId found = id.index() ? nodeIdFromPrimitiveIndex(id.index()) : 0;
  // An index of 0, or one without a step, falls back to the only source if that is a primitive.
  // Callers that must not get another step than they asked for have to check the index first.
  if (!found && m_sink)
    if (const VxDbEvalNodeId only = onlySourceNodeId(*graph);
        only && OpenedPart<VxDbShPrimitive>(*graph, only, VxDb::kForRead))
      found = only;
  if (!found)
    return Velt::NoPrimitive;
  VxDbObject* object = nullptr;
  const ErrorStatus status = graph->getNode(found, mode, object);
  node = VxDbShHistoryNode::cast(object);
  // A node that is found stays open for the caller to close. An object of another class is of no
  // use to the caller, so it is closed here, provided it lives in a database.
  if (!status && !node && !object->objectId().isNull())
    object->close();
  return status || node ? status : Velt::NoPrimitive;
}

// --- parts of the bodies of steps

ENTITY* VxDbImpShHistory::internalSubentPtr(const VxDbSubentId& id) const
{
  buildMissingBodies();
  // With a primitive index the id means a part of that step's body, without one the whole body of
  // the step.
  if (const int index = PrimitiveIndex::of(id))
  {
    const auto node = openNode<VxDbShPrimitive>(nodeIdFromPrimitiveIndex(index), VxDb::kForRead);
    return node ? node->kelSubentPtr(id) : nullptr;
  }
  const OpenedStep node(*this, id, VxDb::kForRead);
  return node ? static_cast<ENTITY*>(node->bodyForSharing()) : nullptr;
}

VxDbEntity* VxDbImpShHistory::subentPtr(const VxDbSubentId& id) const
{
  buildMissingBodies();
  const auto node = openNode<VxDbShPrimitive>(nodeIdFromPrimitiveIndex(PrimitiveIndex::of(id)), VxDb::kForRead);
  return node ? node->subentPtr(PrimitiveIndex::without(id)) : nullptr;
}

// Finds the counterpart of a part of the solid in a step, through the step ids that are attached to the part.
VxDbSubentId VxDbImpShHistory::subentIdOfEntity(const ENTITY* part) const
{
  buildMissingBodies();
  VxArray<UInt32> steps;
  VxDbAssocPersSubentManager::getStepIdsFromEntity(part, true, steps);
  VxDbSubentId found;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int index) {
    // The first step in order whose id is attached to the part ends the search, even if it has no
    // counterpart. The id returned is then the default one.
    if (!node.stepId() || !steps.contains(node.stepId()))
      return false;
    VxArray<ENTITY*> counterparts;
    const VxDbShPrimitive* const primitive = VxDbShPrimitive::cast(&node);
    if (primitive && primitive->bodyForSharing())
      VxDbAssocPersSubentManager::findEntitiesInOtherBody(part, primitive->bodyForSharing(), counterparts);
    if (!counterparts.isEmpty())
      found = PrimitiveIndex::with(primitive->kelSubentId(counterparts[0]), index);
    return true;
  });
  return found;
}

bool VxDbImpShHistory::insureSinglePrimitiveIsNamed(VxDbDatabase* joining)
{
  if (nodeIds().length() != 1)
    return false;
  const auto single = openNode<VxDbShPrimitive>(m_sink, VxDb::kForWrite);
  if (!single)
    return false;
  VxDbImpShPrimitive& imp = *single->imp();
  const bool wasNamed = imp.stepId() != 0;
  imp.ensureStep(joining ? joining : database());
  // A body made before the step had an id has no names, so it is made again. If no id could be
  // given, an existing body stays.
  if (!imp.body() || (!wasNamed && imp.stepId()))
    imp.regenerate();
  return true;
}

bool VxDbImpShHistory::ensureStepIds()
{
  // The steps are collected for read first, so that only those without an id are opened for write.
  NodeIds without;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    if (VxDbShPrimitive::cast(&node) && !node.stepId())
      without.append(node.nodeId());
    return false;
  });
  bool isAnyNew = false;
  for (const VxDbEvalNodeId id : without)
    if (const auto primitive = openNode<VxDbShPrimitive>(id, VxDb::kForWrite); primitive)
    {
      primitive->imp()->ensureStep(database());
      isAnyNew = isAnyNew || primitive->stepId();
    }
  return isAnyNew;
}

// --- conversion to explicit bodies

ErrorStatus VxDbImpShHistory::convertNodeToBrep(VxDbEvalNodeId id, KelOwner<BODY> body)
{
  auto brep = std::make_unique<VxDbShBrep>();
  {
    const auto old = openNode<VxDbShPrimitive>(id, VxDb::kForRead);
    if (!old)
      return Velt::DifferentClasses;
    // The explicit body takes over colour, material and step id, so that names which refer to the
    // step go on working.
    brep->imp()->setBody(std::move(body));
    brep->setColor(old->color());
    brep->setNodeMaterialId(old->nodeMaterialId());
    brep->setStepId(old->stepId());
  }
  VxDbEvalNodeId added = 0;
  assertWriteEnabled();
  const Graph graph(*this, VxDb::kForWrite);
  const ErrorStatus status = graph ? replaceSourceNode(*graph, id, brep.get(), added) : graph.status();
  // The new id, not the status, tells whether the graph has taken the node. Without one, brep
  // still owns the node and deletes it.
  if (!added)
    return status;
  brep.release();
  // Only the latest replacement is remembered, for getNodeReplacement.
  m_replaced = id;
  m_replacing = added;
  m_sink = m_sink == id ? added : m_sink;
  return status;
}

ErrorStatus VxDbImpShHistory::convertToBrep(const VxArray<VxDbFullSubentPath>& paths, KelOwner<BODY>& body)
{
  buildMissingBodies();
  // The indices are turned into ids before the first conversion, because replacing nodes can
  // change the list that the indices refer to.
  NodeIds ids;
  for (const VxDbFullSubentPath& path : paths)
    ids.append(nodeIdFromPrimitiveIndex(path.subentId().index()));
  ErrorStatus result = Velt::Ok;
  for (const VxDbEvalNodeId id : ids)
  {
    KelOwner<BODY> own;
    if (const auto old = openNode<VxDbShPrimitive>(id, VxDb::kForRead); old)
      own = copyOf<BODY>(old->bodyForSharing());
    // A step that cannot be converted does not stop the others. The last such failure is returned,
    // unless the evaluation fails as well.
    if (const ErrorStatus status = own ? convertNodeToBrep(id, std::move(own)) : Velt::DifferentClasses)
      result = status;
  }
  if (const ErrorStatus status = reevaluate(body, false, nullptr))
    return status;
  return result;
}
