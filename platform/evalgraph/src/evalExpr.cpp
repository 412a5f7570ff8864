/*
 * Gives graph nodes their default behaviour by passing the public calls on to the implementation
 * object, where derived classes can override them. A node finds its graph through m_graph while in
 * memory and through its owner id in a database. The graph and undo both change the node's id
 * through setNodeId.
 */
#include "evalExpr.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "evalGraph.h"

VXDB_DEFINE_CLASS(VxDbEvalExpr)

namespace {
VxDbImpEvalExpr& impOf(const VxDbEvalExpr* node)
{
  return *static_cast<VxDbImpEvalExpr*>(node->imp());
}
}   // namespace

VxDbEvalNodeId VxDbEvalExpr::nodeId() const
{
  return impOf(this).nodeId();
}

void VxDbEvalExpr::remappedNodeIds(VxDbEvalIdMap& map)
{
  impOf(this).remappedNodeIds(map);
}

Velt::ErrorStatus VxDbEvalExpr::evaluate(const VxDbEvalContext* context)
{
  return impOf(this).evaluate(context);
}

Velt::ErrorStatus VxDbEvalExpr::postInDatabase(VxDbObjectId& id, VxDbDatabase* database)
{
  return impOf(this).postInDatabase(id, database);
}

// --- the implementation

void VxDbImpEvalExpr::remappedNodeIds(VxDbEvalIdMap&)
{}

Velt::ErrorStatus VxDbImpEvalExpr::evaluate(const VxDbEvalContext*)
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpEvalExpr::postInDatabase(VxDbObjectId& id, VxDbDatabase* database)
{
  return database ? database->addVxDbObject(self(), id) : Velt::NoDatabase;
}

Velt::ErrorStatus VxDbImpEvalExpr::getGraph(VxDbEvalGraph*& graph, VxDb::OpenMode mode) const
{
  graph = m_graph;
  if (graph)
    return Velt::Ok;
  // The owner's class is checked before the owner is opened, since a node without a graph may have
  // no owner or one of another kind.
  const VxRxClass* ownersClass = ownerId().objectClass();
  if (!ownersClass || !ownersClass->isDerivedFrom(VxDbEvalGraph::desc()))
    return Velt::NoObject;
  return vxdbOpenObject(graph, ownerId(), mode);
}

void VxDbImpEvalExpr::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbEvalExpr");
  fields.value(90, m_nodeId);
}

// Records only the id for undo, because a copy of the whole node might include a large body.
void VxDbImpEvalExpr::setNodeId(VxDbEvalNodeId id)
{
  if (id == m_nodeId)
    return;
  assertWriteEnabled(false, true);
  if (VxDbDwgFiler* filer = undoFiler())
  {
    // The class lets applyPartialUndo recognise the record as its own; after it only the old id is
    // left to read.
    filer->writeAddress(VxDbEvalExpr::desc());
    filer->writeUInt32(m_nodeId);
  }
  m_nodeId = id;
}

Velt::ErrorStatus VxDbImpEvalExpr::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != VxDbEvalExpr::desc())
    return VxDbImpFieldsObject::applyPartialUndo(filer, recordClass);
  VxDbEvalNodeId id = 0;
  const Velt::ErrorStatus status = filer->readUInt32(id);
  // Undo uses the same setter, so the id that it replaces is recorded in turn if there is an undo
  // filer.
  if (status == Velt::Ok)
    setNodeId(id);
  return status;
}
