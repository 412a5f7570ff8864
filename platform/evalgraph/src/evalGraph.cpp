/*
 * Holds the nodes and edges of an evaluation graph and runs selected nodes in order of dependence.
 * The public class at the end forwards to the implementation, which keeps nodes either by pointer,
 * in memory, or by database id; getNode hides the difference from the other steps. Edges are a
 * plain list, and withUsers follows them forward: addEdge uses it to refuse cycles, activate to
 * extend a selection, and unusable to spread an exclusion. An evaluation takes activate first and
 * then evaluate, which uses up the selection. New, merged and copied nodes come in through hold.
 */
#include "evalGraph.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "vxStatusOf.h"

#include <algorithm>
#include <set>

using Velt::ErrorStatus;
using NodeId = VxDbEvalNodeId;

class VxDbImpEvalGraph : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpEvalGraph(VxDbEvalGraph* self) : VxDbImpFieldsObject(self) {}
  ~VxDbImpEvalGraph() override;

  ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);
  ErrorStatus addNode(VxDbEvalExpr* node, NodeId& id);
  ErrorStatus removeNode(NodeId id);
  ErrorStatus getNode(NodeId id, VxDb::OpenMode mode, VxDbObject*& node, bool openErased) const;
  ErrorStatus getNode(NodeId id, VxDb::OpenMode mode, VxDbEvalExpr*& node, bool openErased = false) const;
  ErrorStatus addEdge(NodeId from, NodeId to, bool invertible);
  ErrorStatus removeEdge(NodeId from, NodeId to);
  template<NodeId (VxDbEvalEdgeInfo::*end)() const>
  ErrorStatus getEdges(NodeId id, VxArray<VxDbEvalEdgeInfo*>& edges) const;
  ErrorStatus addGraph(VxDbImpEvalGraph& other, VxDbEvalIdMap*& map);
  void getAllNodes(VxArray<NodeId>& ids) const;

  void activate(const VxArray<NodeId>& ids);
  ErrorStatus evaluate(const VxDbEvalContext* context);

  VxDbObject* clone() override;
  // It would have to replace the nodes.
  ErrorStatus copyFrom(const VxRxObject*) override { return Velt::NotApplicable; }
  ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  struct Node
  {
    NodeId id = 0;
    VxDbObjectId object;              // null if the node is in memory
    VxDbObject* inMemory = nullptr;   // null if the node is in a database
  };

  VxDbEvalGraph* publicSelf() const { return static_cast<VxDbEvalGraph*>(self()); }
  static VxDbImpEvalExpr& impOf(VxDbEvalExpr* node) { return *static_cast<VxDbImpEvalExpr*>(node->imp()); }
  const Node* find(NodeId id) const;
  std::set<NodeId> withUsers(std::set<NodeId> ids) const;
  ErrorStatus post(Node& node, VxDbDatabase* database);
  void hold(Node& node);
  ErrorStatus copyNodes(VxArray<Node>& copies) const;
  static void deleteNodes(VxArray<Node>& nodes);
  std::set<NodeId> unusable(ErrorStatus& failure) const;

  VxArray<Node> m_nodes;
  VxArray<VxDbEvalEdgeInfo> m_edges;
  // Starts at 1, as 0 means no node. Removing a node does not lower it, so its id is not given out
  // again.
  NodeId m_nextId = 1;
  VxArray<Node> m_removed;   // callers may still hold nodes that left the graph in memory

  // Set by activate and cleared at the end of evaluate. It is not part of listFields, so the
  // selection is not saved.
  std::set<NodeId> m_active;
  bool m_evaluating = false;
};

VXDB_DEFINE_CLASS_WITH_IMP(VxDbEvalGraph, VxDbImpEvalGraph)

VxDbImpEvalGraph::~VxDbImpEvalGraph()
{
  deleteNodes(m_nodes);
  deleteNodes(m_removed);
}

void VxDbImpEvalGraph::deleteNodes(VxArray<Node>& nodes)
{
  for (Node& node : nodes)
    delete node.inMemory;
  nodes.removeAll();
}

const VxDbImpEvalGraph::Node* VxDbImpEvalGraph::find(NodeId id) const
{
  const Node* found = std::find_if(m_nodes.begin(), m_nodes.end(), [id](const Node& node) { return node.id == id; });
  return found == m_nodes.end() ? nullptr : found;
}

// --- nodes

// Adds the node to the database. It stays open for write.
ErrorStatus VxDbImpEvalGraph::post(Node& node, VxDbDatabase* database)
{
  // Already in the database, for example from an earlier attempt at postInDatabase that stopped at
  // a later node.
  if (!node.inMemory)
    return Velt::Ok;
  VxDbEvalExpr* known = VxDbEvalExpr::cast(node.inMemory);
  if (const ErrorStatus status =
        known ? known->postInDatabase(node.object, database) : database->addVxDbObject(node.inMemory, node.object))
    return status;
  if (known)
    impOf(known).m_graph = nullptr;
  node.inMemory = nullptr;
  return Velt::Ok;
}

ErrorStatus VxDbImpEvalGraph::postInDatabase(VxDbObjectId& id, VxDbDatabase* database)
{
  id.setNull();
  if (!database)
    return Velt::NoDatabase;
  if (isResident())
    return Velt::AlreadyInDatabase;
  // If a node cannot be added, the graph stays in memory and still works.
  for (Node& node : m_nodes)
  {
    // post clears inMemory, so the pointer is kept here to close the node afterwards. It is null
    // for a node that was posted before.
    VxDbObject* object = node.inMemory;
    if (const ErrorStatus status = post(node, database))
      return status;
    if (object)
      object->close();
  }
  if (const ErrorStatus status = database->addVxDbObject(self(), id))
    return status;
  // The owner can be set only now, because the graph had no id while its nodes were added.
  for (const Node& node : m_nodes)
    if (VxDbObjectPointer<VxDbObject> object(node.object, VxDb::kForWrite); object)
      object->setOwnerId(id);
  return Velt::Ok;
}

ErrorStatus VxDbImpEvalGraph::addNode(VxDbEvalExpr* expr, NodeId& id)
{
  id = 0;
  if (!expr || impOf(expr).m_graph)
    return Velt::InvalidInput;
  if (expr->imp()->isResident())
    return Velt::AlreadyInDatabase;
  assertWriteEnabled();
  Node node{m_nextId, VxDbObjectId(), expr};
  if (isResident())
    if (const ErrorStatus status = post(node, database()))
      return status;
  // The number is taken after post has succeeded, so a failure uses up no id.
  id = m_nextId++;
  hold(node);
  impOf(expr).setNodeId(id);
  return Velt::Ok;
}

// Appends a node, which may have belonged to another graph.
void VxDbImpEvalGraph::hold(Node& node)
{
  // A null object id cannot be opened, so a node in memory takes the second branch and gets a
  // pointer to this graph. getGraph relies on one or the other link.
  if (VxDbObjectPointer<VxDbObject> object(node.object, VxDb::kForWrite); object)
    object->setOwnerId(objectId());
  else if (VxDbEvalExpr* expr = VxDbEvalExpr::cast(node.inMemory))
    impOf(expr).m_graph = publicSelf();
  m_nodes.append(node);
}

ErrorStatus VxDbImpEvalGraph::removeNode(NodeId id)
{
  const Node* node = find(id);
  if (!node)
    return Velt::InvalidInput;
  assertWriteEnabled();
  VxDbEvalExpr* expr = nullptr;
  // A proxy, or a node that cannot be opened, keeps its own data unchanged but still leaves the
  // graph below.
  if (getNode(id, VxDb::kForWrite, expr, true) == Velt::Ok)
  {
    impOf(expr).setNodeId(0);
    impOf(expr).m_graph = nullptr;
    expr->close();
  }
  if (node->inMemory)
    m_removed.append(*node);
  m_nodes.removeAt(int(node - m_nodes.begin()));
  // Runs backwards, so that a removal does not shift edges still to be checked.
  for (int i = m_edges.length(); i-- > 0;)
    if (m_edges[i].from() == id || m_edges[i].to() == id)
      m_edges.removeAt(i);
  return Velt::Ok;
}

void VxDbImpEvalGraph::getAllNodes(VxArray<NodeId>& ids) const
{
  ids.removeAll();
  for (const Node& node : m_nodes)
    ids.append(node.id);
}

ErrorStatus VxDbImpEvalGraph::getNode(NodeId id, VxDb::OpenMode mode, VxDbObject*& object, bool openErased) const
{
  object = nullptr;
  const Node* node = find(id);
  if (!node)
    return Velt::InvalidInput;
  object = node->inMemory;
  return object ? Velt::Ok : vxdbOpenObject(object, node->object, mode, openErased);
}

ErrorStatus VxDbImpEvalGraph::getNode(NodeId id, VxDb::OpenMode mode, VxDbEvalExpr*& expr, bool openErased) const
{
  expr = nullptr;
  VxDbObject* object = nullptr;
  if (const ErrorStatus status = getNode(id, mode, object, openErased))
    return status;
  expr = VxDbEvalExpr::cast(object);
  if (expr)
    return Velt::Ok;
  // The caller gets no pointer, so the proxy has to be closed here.
  object->close();
  return Velt::WrongKind;
}

// --- edges

ErrorStatus VxDbImpEvalGraph::addEdge(NodeId from, NodeId to, bool invertible)
{
  // The set contains the target itself and whatever depends on it, so an edge from a node to
  // itself is refused as well. With edges 1 to 2 and 2 to 3, adding 3 to 1 collects 1, 2 and 3
  // from node 1, finds 3 among them and returns InvalidInput.
  if (!find(from) || !find(to) || withUsers({to}).count(from))
    return Velt::InvalidInput;
  // An existing edge is left as it is, including its invertible flag, and no write access is asked
  // for.
  for (const VxDbEvalEdgeInfo& edge : m_edges)
    if (edge.from() == from && edge.to() == to)
      return Velt::Ok;
  assertWriteEnabled();
  m_edges.append(VxDbEvalEdgeInfo(from, to, invertible));
  return Velt::Ok;
}

ErrorStatus VxDbImpEvalGraph::removeEdge(NodeId from, NodeId to)
{
  for (int i = 0; i < m_edges.length(); ++i)
    if (m_edges[i].from() == from && m_edges[i].to() == to)
    {
      assertWriteEnabled();
      m_edges.removeAt(i);
      return Velt::Ok;
    }
  return Velt::InvalidInput;
}

// Returns copies of the edges that have the node at `end`.
template<NodeId (VxDbEvalEdgeInfo::*end)() const>
ErrorStatus VxDbImpEvalGraph::getEdges(NodeId id, VxArray<VxDbEvalEdgeInfo*>& edges) const
{
  edges.removeAll();
  if (!find(id))
    return Velt::InvalidInput;
  for (const VxDbEvalEdgeInfo& edge : m_edges)
    if ((edge.*end)() == id)
      edges.append(new VxDbEvalEdgeInfo(edge));
  return Velt::Ok;
}

// Returns these nodes and all that use them, directly or indirectly.
std::set<NodeId> VxDbImpEvalGraph::withUsers(std::set<NodeId> ids) const
{
  std::vector<NodeId> open(ids.begin(), ids.end());
  while (!open.empty())
  {
    const NodeId id = open.back();
    open.pop_back();
    // insert reports whether the id is new, so a node is followed once at most and the loop ends
    // even if a damaged drawing contains a cycle.
    for (const VxDbEvalEdgeInfo& edge : m_edges)
      if (edge.from() == id && ids.insert(edge.to()).second)
        open.push_back(edge.to());
  }
  return ids;
}

// --- merging

ErrorStatus VxDbImpEvalGraph::copyNodes(VxArray<Node>& copies) const
{
  for (const Node& node : m_nodes)
  {
    VxDbObject* original = nullptr;
    ErrorStatus status = getNode(node.id, VxDb::kForRead, original, true);
    VxDbObject* copy = status ? nullptr : VxDbObject::cast(original->clone());
    if (original)
      original->close();
    if (!copy)
    {
      // All or nothing: the copies made so far are deleted, and the caller gets an empty list.
      deleteNodes(copies);
      return status ? status : Velt::WrongKind;
    }
    copies.append(Node{node.id, VxDbObjectId(), copy});
  }
  return Velt::Ok;
}

ErrorStatus VxDbImpEvalGraph::addGraph(VxDbImpEvalGraph& other, VxDbEvalIdMap*& map)
{
  // Looks for proxies and nodes that cannot be opened before anything changes in either graph.
  for (const Node& node : other.m_nodes)
  {
    VxDbEvalExpr* expr = nullptr;
    if (const ErrorStatus status = other.getNode(node.id, VxDb::kForRead, expr))
      return status;
    expr->close();
  }
  const bool moves = !other.isResident() || other.database() == database();
  VxArray<Node> copies;
  if (!moves)
    if (const ErrorStatus status = other.copyNodes(copies))
      return status;
  VxArray<Node>& incoming = moves ? other.m_nodes : copies;
  assertWriteEnabled();
  VxDbWriteAccessGuard access(&*other.self(), moves);
  if (moves)
    other.assertWriteEnabled();
  if (isResident())
    for (Node& node : incoming)
    {
      VxDbObject* object = node.inMemory;
      if (const ErrorStatus status = post(node, database()))
        return status;
      if (object)
        object->close();
    }

  auto ids = std::make_unique<VxDbImpEvalIdMap>();
  // The map has to be complete before the first node is told, since a node may refer to one that
  // comes later. If m_nextId is 8, nodes 1, 2 and 5 become 8, 9 and 10, the next free id is 11,
  // and an edge from 1 to 5 becomes one from 8 to 10.
  for (const Node& node : incoming)
    ids->insert(node.id, m_nextId++);
  for (Node node : incoming)
  {
    node.id = ids->find(node.id);
    hold(node);
    VxDbEvalExpr* expr = nullptr;
    if (getNode(node.id, VxDb::kForWrite, expr) != Velt::Ok)
      continue;
    impOf(expr).setNodeId(node.id);
    expr->remappedNodeIds(*ids);
    expr->close();
  }
  for (const VxDbEvalEdgeInfo& edge : other.m_edges)
    m_edges.append(VxDbEvalEdgeInfo(ids->find(edge.from()), ids->find(edge.to()), edge.isInvertible()));
  if (moves)
  {
    // The entries are dropped without deleting the nodes, which belong to this graph now;
    // otherwise two destructors would delete those in memory.
    other.m_nodes.removeAll();
    other.m_edges.removeAll();
  }
  map = ids.release();
  return Velt::Ok;
}

// --- evaluation

void VxDbImpEvalGraph::activate(const VxArray<NodeId>& ids)
{
  // Unknown ids are ignored, and the result replaces an earlier selection instead of adding to it.
  std::set<NodeId> known;
  for (const NodeId id : ids)
    if (find(id))
      known.insert(id);
  m_active = withUsers(known);
}

// Returns the nodes that cannot be opened, all proxies, and all nodes that use any of these. `failure` returns the
// first error; a proxy is not an error.
std::set<NodeId> VxDbImpEvalGraph::unusable(ErrorStatus& failure) const
{
  std::set<NodeId> ids;
  for (const Node& node : m_nodes)
  {
    VxDbEvalExpr* expr = nullptr;
    const ErrorStatus status = getNode(node.id, VxDb::kForRead, expr);
    if (status)
      ids.insert(node.id);
    else
      expr->close();
    if (status && status != Velt::WrongKind && !failure)
      failure = status;
  }
  // Nodes that use an unusable one would compute from a missing result. With edges 1 to 2 and 2 to
  // 3 and a proxy at 1, all three are left out.
  return withUsers(ids);
}

ErrorStatus VxDbImpEvalGraph::evaluate(const VxDbEvalContext* context)
{
  // Nodes may open this graph while they are evaluated; this stops one from starting a second run.
  // The selection of the first run is kept.
  if (m_evaluating)
    return Velt::InvalidInput;
  m_evaluating = true;
  ErrorStatus result = Velt::Ok;
  const std::set<NodeId> leftOut = unusable(result);
  std::vector<NodeId> waiting;
  for (const Node& node : m_nodes)
    if (m_active.count(node.id) && !leftOut.count(node.id))
      waiting.push_back(node.id);

  while (!waiting.empty())
  {
    const auto isWaiting = [&](NodeId id) { return std::find(waiting.begin(), waiting.end(), id) != waiting.end(); };
    // Picks the first node in graph order that uses no waiting node. Nodes that are not selected
    // do not count as waiting and hold nothing up. With nodes 1, 2 and 3 selected and an edge from
    // 3 to 1, the order is 2, 3, 1.
    const auto next = std::find_if(waiting.begin(), waiting.end(), [&](NodeId id) {
      return std::none_of(m_edges.begin(), m_edges.end(),
                          [&](const auto& edge) { return edge.to() == id && isWaiting(edge.from()); });
    });
    if (next == waiting.end())
    {
      result = result ? result : Velt::InvalidInput;   // a cycle, in a damaged drawing
      break;
    }
    VxDbEvalExpr* expr = nullptr;
    ErrorStatus status = getNode(*next, VxDb::kForWrite, expr);
    // Erasing makes next invalid, so its id is used before. The node goes even if it could not be
    // opened, so its users still get their turn.
    waiting.erase(next);
    if (status == Velt::Ok)
    {
      status = vxStatusOf([&] { return expr->evaluate(context); });
      expr->close();
    }
    if (status && (!result || status == Velt::OutOfMemory))
      result = status;
  }
  m_active.clear();
  m_evaluating = false;
  return result;
}

// --- copying, erasing and fields

// Returns a copy of the graph in memory, with copies of its nodes.
VxDbObject* VxDbImpEvalGraph::clone()
{
  VxArray<Node> nodes;
  if (copyNodes(nodes))
    return nullptr;
  VxDbObject* copy = VxDbImpFieldsObject::clone();
  if (!copy)
  {
    deleteNodes(nodes);
    return nullptr;
  }
  auto& imp = *static_cast<VxDbImpEvalGraph*>(copy->imp());
  // Entries that came with the copy do not belong to it. They are replaced by the copied nodes,
  // and hold points these to the new graph.
  imp.m_nodes.removeAll();
  for (Node& node : nodes)
    imp.hold(node);
  return copy;
}

ErrorStatus VxDbImpEvalGraph::subErase(bool erasing)
{
  if (const ErrorStatus status = VxDbImpFieldsObject::subErase(erasing))
    return status;
  if (isUndoing())
    return Velt::Ok;   // the nodes have records of their own
  // Erased nodes are opened too, because this also brings a graph back when erasing is false. In
  // memory the ids are null and nothing is opened.
  for (const Node& node : m_nodes)
    if (VxDbObjectPointer<VxDbObject> object(node.object, VxDb::kForWrite, true); object)
      if (const ErrorStatus status = object->erase(erasing))
        return status;
  return Velt::Ok;
}

void VxDbImpEvalGraph::listFields(VxDbFields& fields)
{
  constexpr Int32 kVersion = 1;
  // The order of these calls is the format for reading and writing alike, and the order of nodes
  // and edges is kept with it.
  fields.beginClass(L"VxDbEvalGraph");
  fields.version(90, kVersion);
  fields.value(90, m_nextId);
  fields.list(90, m_nodes, [&](Node& node) {
    fields.value(90, node.id);
    fields.value(360, node.object);
  });
  fields.list(90, m_edges, [&](VxDbEvalEdgeInfo& edge) {
    // An edge info has no setters, so reading fills local variables and builds a new one.
    NodeId from = edge.from(), to = edge.to();
    bool invertible = edge.isInvertible();
    fields.value(90, from);
    fields.value(90, to);
    fields.value(290, invertible);
    if (fields.isReading())
      edge = VxDbEvalEdgeInfo(from, to, invertible);
  });
  // Makes sure that the next id is above those read: with a stored 3 and a node 7 it becomes 8,
  // while a stored 10 stays.
  if (fields.isReading())
    for (const Node& node : m_nodes)
      m_nextId = std::max(m_nextId, node.id + 1);
}

// --- the public class

namespace {
// imp() gives non-const access even for a const graph, which lets activate and evaluate change the
// selection on a graph open for read.
VxDbImpEvalGraph& impOf(const VxDbEvalGraph* graph)
{
  return *static_cast<VxDbImpEvalGraph*>(graph->imp());
}
}   // namespace

VxDbEvalGraph::VxDbEvalGraph()
{
  makeImp<VxDbImpEvalGraph>(this);
}

ErrorStatus VxDbEvalGraph::postInDatabase(VxDbObjectId& id, VxDbDatabase* database)
{
  return impOf(this).postInDatabase(id, database);
}

ErrorStatus VxDbEvalGraph::addNode(VxDbEvalExpr* node, NodeId& id)
{
  return impOf(this).addNode(node, id);
}

ErrorStatus VxDbEvalGraph::removeNode(NodeId id)
{
  return impOf(this).removeNode(id);
}

ErrorStatus VxDbEvalGraph::getAllNodes(VxArray<NodeId>& ids) const
{
  assertReadEnabled();
  impOf(this).getAllNodes(ids);
  return Velt::Ok;
}

ErrorStatus VxDbEvalGraph::getNode(NodeId id, VxDb::OpenMode mode, VxDbObject*& node, bool openErased) const
{
  return impOf(this).getNode(id, mode, node, openErased);
}

ErrorStatus VxDbEvalGraph::getNode(NodeId id, VxDb::OpenMode mode, VxDbEvalExpr*& node, bool openErased) const
{
  return impOf(this).getNode(id, mode, node, openErased);
}

ErrorStatus VxDbEvalGraph::addEdge(NodeId from, NodeId to, bool invertible)
{
  return impOf(this).addEdge(from, to, invertible);
}

ErrorStatus VxDbEvalGraph::removeEdge(NodeId from, NodeId to)
{
  return impOf(this).removeEdge(from, to);
}

ErrorStatus VxDbEvalGraph::getIncomingEdges(NodeId to, VxArray<VxDbEvalEdgeInfo*>& edges) const
{
  return impOf(this).getEdges<&VxDbEvalEdgeInfo::to>(to, edges);
}

ErrorStatus VxDbEvalGraph::getOutgoingEdges(NodeId from, VxArray<VxDbEvalEdgeInfo*>& edges) const
{
  return impOf(this).getEdges<&VxDbEvalEdgeInfo::from>(from, edges);
}

ErrorStatus VxDbEvalGraph::addGraph(VxDbEvalGraph* other, VxDbEvalIdMap*& map)
{
  // map stays null after a failure. A graph cannot be merged with itself, since the loop would
  // append to the list it walks through.
  map = nullptr;
  return other && other != this ? impOf(this).addGraph(impOf(other), map) : Velt::InvalidInput;
}

ErrorStatus VxDbEvalGraph::activate(const VxArray<NodeId>& ids) const
{
  impOf(this).activate(ids);
  return Velt::Ok;
}

ErrorStatus VxDbEvalGraph::evaluate(const VxDbEvalContext* context) const
{
  return impOf(this).evaluate(context);
}
