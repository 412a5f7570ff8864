/*
 * Searches and rewires the graph of a history through the edges that it reports for a node. The
 * edits read the edges they need first, because removing a node takes its edges along. They then
 * connect the users to another operand through redirect(), which leaves the old edge to its
 * caller. They stop at the first error and do not undo what was done before it.
 */
#include "historyGraph.h"

#include "dbOpen.h"
#include "nodes/dbImpShOperation.h"

using Velt::ErrorStatus;

namespace {

using Edges = std::vector<std::unique_ptr<VxDbEvalEdgeInfo>>;

template<class Get>
Edges edgesBy(const VxDbEvalGraph& graph, VxDbEvalNodeId id, Get get, ErrorStatus& status)
{
  VxArray<VxDbEvalEdgeInfo*> infos;
  status = (graph.*get)(id, infos);
  // The graph leaves the infos to its caller; from here on the list owns and frees them.
  return Edges(infos.begin(), infos.end());
}

Edges incoming(const VxDbEvalGraph& graph, VxDbEvalNodeId id, ErrorStatus& status)
{
  return edgesBy(graph, id, &VxDbEvalGraph::getIncomingEdges, status);
}

Edges outgoing(const VxDbEvalGraph& graph, VxDbEvalNodeId id, ErrorStatus& status)
{
  return edgesBy(graph, id, &VxDbEvalGraph::getOutgoingEdges, status);
}

}   // namespace

ErrorStatus collectSourceNodeIds(const VxDbEvalGraph& graph, NodeIds& ids)
{
  NodeIds fed;
  return collectSourceAndFedNodeIds(graph, ids, fed);
}

// Stops at the second source, because palettes call this for every solid in a selection.
VxDbEvalNodeId onlySourceNodeId(const VxDbEvalGraph& graph)
{
  NodeIds all;
  graph.getAllNodes(all);
  VxDbEvalNodeId only = 0;
  for (const VxDbEvalNodeId id : all)
  {
    ErrorStatus status = Velt::Ok;
    if (!incoming(graph, id, status).empty())
      continue;
    // An empty list of edges may also come from a failed query, so that gives 0 as well, just like
    // a second source.
    if (only || status)
      return 0;
    only = id;
  }
  return only;
}

NodeIds acceptedFrom(const VxDbEvalGraph& graph, VxDbEvalNodeId last,
                     const std::function<bool(const VxDbShHistoryNode& node)>& isAccepted)
{
  NodeIds accepted;
  std::vector<VxDbEvalNodeId> waiting{last};
  while (!waiting.empty())
  {
    const VxDbEvalNodeId id = waiting.back();
    waiting.pop_back();
    const OpenedPart<VxDbShHistoryNode> node(graph, id, VxDb::kForRead);
    // A step that is refused or cannot be opened ends only its own branch; what waits from other
    // branches is still visited.
    if (!node || !isAccepted(*node))
      continue;
    accepted.append(id);
    ErrorStatus status = Velt::Ok;
    for (const auto& edge : incoming(graph, id, status))
      waiting.push_back(edge->from());
  }
  return accepted;
}

VxDbEvalNodeId skipTrailingOperations(const VxDbEvalGraph& graph, VxDbEvalNodeId last)
{
  NodeIds passed;   // the graph of a damaged file may contain a cycle
  while (!passed.contains(last))
  {
    const OpenedPart<VxDbShHistoryNode> node(graph, last, VxDb::kForRead);
    const auto* const operation = node ? dynamic_cast<const VxDbImpShOperation*>(node->imp()) : nullptr;
    if (!operation)
      break;
    passed.append(last);
    // With a blend 7 on a colour 6 on a box 4, this goes from 7 to 6 to 4, where the cast fails
    // and the loop ends. In a cycle of 7 and 6 it comes back to 7 and stops there.
    last = operation->operandId();
  }
  return last;
}

VxDbObjectId materialOfFaces(const VxDbEvalGraph& graph, VxDbEvalNodeId last)
{
  const OpenedPart<VxDbShHistoryNode> made(graph, skipTrailingOperations(graph, last), VxDb::kForRead);
  if (made && !made->imp()->ownMaterial().isNull())
    return made->imp()->ownMaterial();
  const OpenedPart<VxDbShHistoryNode> node(graph, last, VxDb::kForRead);
  return node ? node->nodeMaterialId() : VxDbObjectId();
}

VxDbEvalNodeId onlyUser(const VxDbEvalGraph& graph, VxDbEvalNodeId id)
{
  ErrorStatus status = Velt::Ok;
  const Edges users = outgoing(graph, id, status);
  return users.size() == 1 ? users.front()->to() : 0;
}

ErrorStatus collectSourceAndFedNodeIds(const VxDbEvalGraph& graph, NodeIds& sources, NodeIds& fed)
{
  sources.removeAll();
  fed.removeAll();
  NodeIds all;
  if (const ErrorStatus status = graph.getAllNodes(all))
    return status;
  // The graph may list a user before its source. With 5 working on 2 and the order 5, 2, no source
  // is known yet at 5, so the edges are kept until all nodes have been seen.
  std::vector<std::pair<VxDbEvalNodeId, Edges>> users;
  for (const VxDbEvalNodeId id : all)
  {
    ErrorStatus status = Velt::Ok;
    Edges edges = incoming(graph, id, status);
    if (status)
      return status;
    if (edges.empty())
      sources.append(id);
    else
      users.emplace_back(id, std::move(edges));
  }
  for (const auto& [id, edges] : users)
    if (std::any_of(edges.begin(), edges.end(), [&](const auto& edge) { return sources.contains(edge->from()); }))
      fed.append(id);
  return Velt::Ok;
}

namespace {

// Makes a node work on another operand, in the graph and in the node's own record of its operands.
ErrorStatus redirect(VxDbEvalGraph& graph, VxDbEvalNodeId user, const Edges& operands, VxDbEvalNodeId old,
                     VxDbEvalNodeId successor)
{
  VxDbImpEvalIdMap map;
  // Unchanged operands are mapped to themselves: with operands 3 and 5, old 5 and successor 8, the
  // map holds 3 to 3 and 5 to 8. The operands are passed in because old may have left the graph by
  // now.
  for (const auto& edge : operands)
    map.insert(edge->from(), edge->from() == old ? successor : edge->from());
  if (const ErrorStatus status = graph.addEdge(successor, user))
    return status;
  const OpenedPart<VxDbEvalExpr> opened(graph, user, VxDb::kForWrite);
  if (opened)
    opened->remappedNodeIds(map);
  return opened.status();
}

}   // namespace

ErrorStatus removeNodeWithOneOperand(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId operand)
{
  ErrorStatus status = Velt::Ok;
  for (const auto& edge : outgoing(graph, id, status))
  {
    const Edges operands = incoming(graph, edge->to(), status);
    if (!status)
      status = redirect(graph, edge->to(), operands, id, operand);
    if (status)
      return status;
  }
  // Needs no removeEdge() as in insertAfter(), since the old edges disappear with the node.
  return status ? status : removeAndEraseNode(graph, id);
}

ErrorStatus removeAndEraseNode(VxDbEvalGraph& graph, VxDbEvalNodeId id)
{
  VxDbObject* node = nullptr;
  if (const ErrorStatus status = graph.getNode(id, VxDb::kForRead, node))
    return status;
  const VxDbObjectId object = node->objectId();
  // An object in a database has to be closed before it is opened for writing below; one in memory
  // has no id and is not erased.
  if (!object.isNull())
    node->close();
  const ErrorStatus status = graph.removeNode(id);
  if (status || object.isNull())
    return status;
  const VxDbObjectPointer<VxDbObject> erased(object, VxDb::kForWrite);
  return erased ? erased->erase() : erased.status();
}

ErrorStatus insertAfter(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId added)
{
  ErrorStatus status = Velt::Ok;
  // The caller must connect id to added only afterwards. If that edge were there already, added
  // would count as a user and be made to work on itself.
  for (const auto& edge : outgoing(graph, id, status))
  {
    const Edges operands = incoming(graph, edge->to(), status);
    if (!status)
      status = redirect(graph, edge->to(), operands, id, added);
    if (!status)
      status = graph.removeEdge(id, edge->to());
    if (status)
      return status;
  }
  return status;
}

ErrorStatus removeStep(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId& sink)
{
  ErrorStatus status = Velt::Ok;
  const Edges operands = incoming(graph, id, status);
  if (status || operands.size() > 1)
    return status;
  const VxDbEvalNodeId operand = operands.empty() ? 0 : operands.front()->from();
  const Edges users = outgoing(graph, id, status);
  if (!status)
    status = operand ? removeNodeWithOneOperand(graph, id, operand) : removeAndEraseNode(graph, id);
  if (!status && sink == id)
    sink = operand;
  // Users of a removed source have lost an operand. With sources 1 and 2 in a boolean 3, removing
  // 2 leaves 3 with operand 1 alone, so 3 goes too and its users work on 1; if 3 was the sink, 1
  // takes its place.
  if (!operand)
    for (const auto& edge : users)
      status = status ? status : removeStep(graph, edge->to(), sink);
  return status;
}

ErrorStatus replaceSourceNode(VxDbEvalGraph& graph, VxDbEvalNodeId old, VxDbShHistoryNode* node, VxDbEvalNodeId& newId)
{
  // Set first, so that the early returns below leave the new node with the caller.
  newId = 0;
  ErrorStatus status = Velt::Ok;
  const bool isSource = incoming(graph, old, status).empty();
  const Edges users = status ? Edges() : outgoing(graph, old, status);
  if (status || !isSource || users.size() > 1)
    return status ? status : Velt::InvalidInput;
  const VxDbEvalNodeId user = users.empty() ? 0 : users.front()->to();
  // Has to be read while old is still connected, as redirect() must find it among the operands to
  // map it to newId.
  const Edges operands = user ? incoming(graph, user, status) : Edges();
  if (status || (status = graph.addNode(node, newId)))
    return status;
  if (!node->objectId().isNull())
    node->close();
  if (const OpenedPart<VxDbShHistoryNode> replaced(graph, old, VxDb::kForWrite); replaced)
    replaced->setStepId(0);   // the new node has this id now, so it must not be removed with the old one
  status = removeAndEraseNode(graph, old);
  return status || !user ? status : redirect(graph, user, operands, old, newId);
}
