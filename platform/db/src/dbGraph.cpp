#include "dbGraph.h"

#include "dbImpObject.h"

#include <algorithm>
#include <limits>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS(VxGraphNode)
VXDB_DEFINE_CLASS(VxGraph)

namespace {
constexpr UInt32 kLastPossibleId = std::numeric_limits<UInt32>::max();

// The number of the edge between two nodes; 0 when there is none.
UInt32 edgeBetween(const VxGraph::Nodes& neighbours, const VxGraphNode* other)
{
  for (const auto& [id, neighbour] : neighbours)
    if (neighbour == other)
      return id;
  return 0;
}
}   // namespace

// --- nodes

void VxGraphNode::backup()
{
  if (m_graph && m_recordsUndo)
    m_graph->record(VxGraph::kNodeChanged, [this](VxDbFields& fields) {
      fields.value(90, m_id);
      listFields(fields);
    });
}

void VxGraphNode::listFields(VxDbFields& fields)
{
  fields.value(90, m_id);
}

VxGraph::~VxGraph()
{
  for (const auto& [id, node] : m_nodes)
    delete node;
}

VxGraphNode* VxGraph::node(UInt32 id) const
{
  const auto found = m_nodes.find(id);
  return found == m_nodes.end() ? nullptr : found->second;
}

void VxGraph::enter(VxGraphNode& node)
{
  node.m_graph = this;
  m_nodes[node.m_id] = &node;
  m_lastId = std::max(m_lastId, node.m_id);
  nodeEntered(node);
}

ErrorStatus VxGraph::add(VxGraphNode* node)
{
  if (!node || node->m_graph)
    return Velt::InvalidInput;
  if (m_lastId == kLastPossibleId)
    return Velt::OutOfRange;
  UInt32 id = m_lastId + 1;
  record(kNodeAdded, [&id](VxDbFields& fields) { fields.value(90, id); });
  node->m_id = id;
  enter(*node);
  return Velt::Ok;
}

ErrorStatus VxGraph::remove(VxGraphNode* node, bool deleteNode)
{
  if (const ErrorStatus status = disconnectFromAll(node))
    return status;
  record(kNodeRemoved, [&](VxDbFields& fields) { listNode(fields, node); });
  nodeLeaves(*node);
  m_nodes.erase(node->m_id);
  node->m_id = 0;
  node->m_graph = nullptr;
  if (deleteNode)
    delete node;
  return Velt::Ok;
}

void VxGraph::clear(bool deleteNodes)
{
  while (!m_nodes.empty())
    remove(m_nodes.rbegin()->second, deleteNodes);
}

// Deletes all nodes without recording undo, for readers.
void VxGraph::drop()
{
  for (const auto& [id, node] : m_nodes)
  {
    nodeLeaves(*node);
    delete node;
  }
  m_nodes.clear();
}

// --- edges

void VxGraph::join(UInt32 id, VxGraphNode& a, VxGraphNode& b)
{
  a.m_neighbours[id] = &b;
  b.m_neighbours[id] = &a;
  m_lastId = std::max(m_lastId, id);
}

void VxGraph::part(UInt32 id, VxGraphNode& a, VxGraphNode& b)
{
  recordEdge({id, a.m_id, b.m_id}, true);
  a.m_neighbours.erase(id);
  b.m_neighbours.erase(id);
}

ErrorStatus VxGraph::connect(VxGraphNode* a, VxGraphNode* b)
{
  if (!a || !b || a == b || a->m_graph != this || b->m_graph != this)
    return Velt::InvalidInput;
  const bool shorter = a->m_neighbours.size() < b->m_neighbours.size();
  if (shorter ? edgeBetween(a->m_neighbours, b) : edgeBetween(b->m_neighbours, a))
    return Velt::Ok;
  if (m_lastId == kLastPossibleId)
    return Velt::OutOfRange;
  const UInt32 id = m_lastId + 1;
  recordEdge({id, a->m_id, b->m_id}, false);
  join(id, *a, *b);
  return Velt::Ok;
}

ErrorStatus VxGraph::disconnect(VxGraphNode* a, VxGraphNode* b)
{
  if (!a || !b || a->m_graph != this || b->m_graph != this)
    return Velt::InvalidInput;
  const bool shorter = a->m_neighbours.size() < b->m_neighbours.size();
  if (const UInt32 id = shorter ? edgeBetween(a->m_neighbours, b) : edgeBetween(b->m_neighbours, a))
    part(id, *a, *b);
  return Velt::Ok;
}

ErrorStatus VxGraph::disconnectFromAll(VxGraphNode* node)
{
  if (!node || node->m_graph != this)
    return Velt::InvalidInput;
  while (!node->m_neighbours.empty())
  {
    const auto [id, neighbour] = *node->m_neighbours.rbegin();
    part(id, *node, *neighbour);
  }
  return Velt::Ok;
}

VxArray<VxGraphNode*> VxGraph::adjacentNodes(const VxGraphNode* node) const
{
  VxArray<VxGraphNode*> nodes;
  if (node && node->m_graph == this)
    for (const auto& [id, neighbour] : node->m_neighbours)
      nodes.append(neighbour);
  return nodes;
}

// --- filing

// Files a node with the name of its class. A name from a damaged file may be that of any class, so it is checked.
void VxGraph::listNode(VxDbFields& fields, VxGraphNode*& node)
{
  VxString name = node ? node->isA()->name() : L"";
  fields.value(1, name);
  if (fields.isReading())
  {
    if (fields.status())
      return;
    const VxRxClass* const kind = vxrxFindVxRxClass(name);
    if (kind && kind->isDerivedFrom(VxGraphNode::desc()))
      node = static_cast<VxGraphNode*>(kind->create());
    if (!node)
      return fields.refuse(Velt::WrongClass);
  }
  node->listFields(fields);
}

void VxGraph::listFields(VxDbFields& fields)
{
  VxArray<VxGraphNode*> nodes;
  std::map<UInt32, Edge> ordered;
  for (const auto& [id, node] : m_nodes)
  {
    nodes.append(node);
    for (const auto& [edge, neighbour] : node->m_neighbours)
      ordered[edge] = {edge, node->m_id, neighbour->m_id};
  }
  VxArray<Edge> edges;
  for (const auto& [id, edge] : ordered)
    edges.append(edge);
  if (fields.isReading())
  {
    drop();
    nodes.removeAll();
    edges.removeAll();
  }

  fields.list(90, nodes, [&](VxGraphNode*& node) {
    listNode(fields, node);
    if (!fields.isReading())
      return;
    std::unique_ptr<VxGraphNode> read(node);
    if (fields.status())
      return;
    if (!read->m_id || this->node(read->m_id))
      return fields.refuse(Velt::BadRecord);
    enter(*read.release());
  });
  fields.list(90, edges, [&](Edge& edge) {
    fields.value(90, edge.id);
    fields.value(90, edge.a);
    fields.value(90, edge.b);
  });
  if (!fields.isReading())
    return;

  UInt32 last = 0;
  for (const Edge& edge : edges)
  {
    VxGraphNode *const a = node(edge.a), *const b = node(edge.b);
    if (!a || !b || a == b || edge.id <= last)
    {
      fields.refuse(Velt::BadRecord);
      break;
    }
    join(last = edge.id, *a, *b);
  }
  if (fields.status())
    drop();
}

ErrorStatus VxGraph::dwgOutFields(VxDbDwgFiler* filer) const
{
  const auto fields = VxDbFields::writer(filer);
  const_cast<VxGraph*>(this)->listFields(*fields);
  return fields->status();
}

ErrorStatus VxGraph::dwgInFields(VxDbDwgFiler* filer)
{
  const auto fields = VxDbFields::reader(filer);
  listFields(*fields);
  return fields->status();
}

ErrorStatus VxGraph::dxfOutFields(VxDbDxfFiler* filer) const
{
  const auto fields = VxDbFields::writer(filer);
  const_cast<VxGraph*>(this)->listFields(*fields);
  return fields->status();
}

ErrorStatus VxGraph::dxfInFields(VxDbDxfFiler* filer)
{
  const auto fields = VxDbFields::reader(filer);
  listFields(*fields);
  return fields->status();
}

// --- undo

void VxGraph::record(Change change, const std::function<void(VxDbFields&)>& list)
{
  if (!m_recordsUndo || m_unrecorded || !m_owner)
    return;
  VxDbImpObject& owner = *m_owner->imp();
  owner.assertWriteEnabled(false, true);
  VxDbDwgFiler* const filer = owner.undoFiler();
  if (!filer)
    return;
  filer->writeAddress(m_owner->isA());
  filer->writeUInt16(change);
  filer->writeUInt32(m_graphId);
  list(*VxDbFields::writer(filer));
}

void VxGraph::recordEdge(Edge edge, bool isConnected)
{
  record(kEdgeChanged, [&](VxDbFields& fields) {
    fields.value(290, isConnected);
    fields.value(90, edge.id);
    fields.value(90, edge.a);
    fields.value(90, edge.b);
  });
}

ErrorStatus VxGraph::applyPartialUndo(VxDbDwgFiler* filer, UInt16 change)
{
  const auto fields = VxDbFields::reader(filer);
  UInt32 id = 0;
  switch (change)
  {
  case kNodeAdded: fields->value(90, id); return fields->status() ? fields->status() : remove(node(id), true);

  case kNodeRemoved: {
    VxGraphNode* made = nullptr;
    listNode(*fields, made);
    std::unique_ptr<VxGraphNode> read(made);
    if (fields->status())
      return fields->status();
    id = read->m_id;
    if (!id || node(id))
      return Velt::InvalidInput;
    record(kNodeAdded, [&id](VxDbFields& reverse) { reverse.value(90, id); });
    enter(*read.release());
    return Velt::Ok;
  }

  case kNodeChanged: {
    fields->value(90, id);
    VxGraphNode* const changed = node(id);
    if (fields->status() || !changed)
      return Velt::InvalidInput;
    changed->backup();
    nodeLeaves(*changed);
    changed->listFields(*fields);
    nodeEntered(*changed);
    return fields->status();
  }

  case kEdgeChanged: {
    Edge edge;
    bool wasConnected = false;
    fields->value(290, wasConnected);
    fields->value(90, edge.id);
    fields->value(90, edge.a);
    fields->value(90, edge.b);
    VxGraphNode *const a = node(edge.a), *const b = node(edge.b);
    if (fields->status() || !a || !b)
      return Velt::InvalidInput;
    if (!wasConnected)
    {
      part(edge.id, *a, *b);
      return Velt::Ok;
    }
    recordEdge(edge, false);
    join(edge.id, *a, *b);
    return Velt::Ok;
  }
  }
  return Velt::InvalidInput;
}
