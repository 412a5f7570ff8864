/*
 * Creates, opens, files, copies, erases and empties the evaluation graph that a history owns. The
 * graph is held by pointer or by database id, and openGraph hides the difference from the methods
 * that read or change nodes. Turning on recording creates a missing graph, and postInDatabase
 * turns a graph held by pointer into one held by id. The sink is the step whose body becomes the
 * result; it is 0 while there is none, so creating or purging the graph resets it.
 */
#include "dbImpShHistory.h"

#include "dbDatabase.h"
#include "formatVersion.h"

using Velt::ErrorStatus;

// --- switches

ErrorStatus VxDbImpShHistory::setRecordHistory(bool record)
{
  assertWriteEnabled();
  m_records = record;
  // Turning recording off keeps an existing graph. The flag stays set even if the graph cannot be
  // made.
  return record ? ensureGraph() : Velt::Ok;
}

ErrorStatus VxDbImpShHistory::setShowHistory(bool show)
{
  assertWriteEnabled();
  m_shows = show;
  return Velt::Ok;
}

// --- the graph

ErrorStatus VxDbImpShHistory::openGraph(VxDb::OpenMode mode, VxDbEvalGraph*& graph, bool openErased) const
{
  graph = nullptr;
  if (!m_graph.id().isNull())
    return vxdbOpenObject(graph, m_graph.id(), mode, openErased);
  graph = VxDbEvalGraph::cast(m_graph.object());
  return graph ? Velt::Ok : Velt::NoObject;
}

ErrorStatus VxDbImpShHistory::ensureGraph()
{
  if (hasGraph())
    return Velt::Ok;
  assertWriteEnabled();
  m_sink = 0;
  auto graph = std::make_unique<VxDbEvalGraph>();
  if (!isResident())
  {
    m_graph.set(graph.release(), true);
    return Velt::Ok;
  }
  VxDbObjectId id;
  if (const ErrorStatus status = graph->postInDatabase(id, database()))
    return status;
  VxDbEvalGraph* const posted = graph.release();
  const ErrorStatus status = posted->setOwnerId(objectId());
  posted->close();
  // The id is stored only once the graph has this history as its owner, so after a failure
  // hasGraph stays false.
  if (!status)
    m_graph.set(id);
  return status;
}

ErrorStatus VxDbImpShHistory::postInDatabase(VxDbObjectId& id, VxDbDatabase* database)
{
  if (!m_graph.id().isNull())
    return Velt::AlreadyInDatabase;
  if (!database)
    return Velt::NoDatabase;
  // The graph is posted first, but it can get its owner only after the history has an id of its
  // own.
  VxDbObjectId graphId;
  auto* const graph = VxDbEvalGraph::cast(m_graph.object());
  if (graph)
    if (const ErrorStatus status = graph->postInDatabase(graphId, database))
      return status;
  if (const ErrorStatus status = database->addVxDbObject(self(), id))
    return status;
  if (graph && !graph->setOwnerId(id))
    m_graph.set(graphId);   // this closes the graph
  return Velt::Ok;
}

NodeIds VxDbImpShHistory::nodeIds() const
{
  NodeIds ids;
  if (const Graph graph(*this, VxDb::kForRead); graph)
    graph->getAllNodes(ids);
  return ids;
}

NodeIds VxDbImpShHistory::sourceIds() const
{
  NodeIds ids;
  if (const Graph graph(*this, VxDb::kForRead); graph && m_sink)
    collectSourceNodeIds(*graph, ids);
  return ids;
}

bool VxDbImpShHistory::isEvaluable() const
{
  const auto isUnreadable = [](ErrorStatus status) { return status == Velt::WrongKind || status == Velt::BadRecord; };
  const Graph graph(*this, VxDb::kForRead);
  // A graph that is merely absent or erased does not count against evaluation; only a wrong kind
  // or a bad record does.
  if (!graph)
    return !isUnreadable(graph.status());
  for (const VxDbEvalNodeId id : nodeIds())
    if (const OpenedPart<VxDbEvalExpr> node(*graph, id, VxDb::kForRead); isUnreadable(node.status()))
      return false;
  return true;
}

ErrorStatus VxDbImpShHistory::purgeGraph()
{
  if (!hasGraph())
    return Velt::Ok;
  assertWriteEnabled();
  m_sink = 0;
  const Graph graph(*this, VxDb::kForWrite);
  if (!graph)
    return graph.status() == Velt::Erased ? Velt::Ok : graph.status();
  // A node that cannot be removed does not stop the loop. The last failure is returned.
  ErrorStatus result = Velt::Ok;
  const NodeIds ids = nodeIds();
  for (int i = ids.length() - 1; i >= 0; --i)
    if (const ErrorStatus status = removeAndEraseNode(*graph, ids[i]))
      result = status;
  return result;
}

// --- copies, erasing, filing

VxDbObject* VxDbImpShHistory::clone()
{
  VxDbObject* const copy = VxDbImpFieldsObject::clone();
  VxDbShHistory* const history = VxDbShHistory::cast(copy);
  const Graph graph(*this, VxDb::kForRead);
  if (history && graph)
    history->imp()->m_graph.set(graph->clone(), true);
  return copy;
}

// Erases or restores the graph together with the history. The graph then erases or restores its nodes, which stay in
// it.
ErrorStatus VxDbImpShHistory::subErase(bool erasing)
{
  const ErrorStatus status = VxDbImpFieldsObject::subErase(erasing);
  if (status || isUndoing() || m_graph.id().isNull())
    return status;
  // Opened even if erased, because restoring has to reach a graph that is erased at that moment.
  const VxDbObjectPointer<VxDbEvalGraph> graph(m_graph.id(), VxDb::kForWrite, true);
  if (!graph)
    return graph.status();
  return graph->isErased() == erasing ? Velt::Ok : graph->erase(erasing);
}

void VxDbImpShHistory::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbShHistory");
  listFormatVersion(fields);
  if (fields.filerType() == VxDb::kWblockCloneFiler)
  {
    VxDbObjectId owner = ownerId();   // so that the solid is cloned too
    fields.value(340, owner);
  }
  VxDbObjectId graph = m_graph.id();
  fields.required(360, graph);
  fields.required(92, m_sink);
  fields.required(280, m_shows);
  fields.required(281, m_records);
  // Setting the holder only for a different id keeps a graph held by pointer when the id read is
  // null too.
  if (fields.isReading() && graph != m_graph.id())
    m_graph.set(graph);
}
