// evalExpr.h
//
// The base class of the nodes of an evaluation graph. A node computes something from other nodes. This class only saves
// the node's id and finds its graph; derived classes decide which nodes they use and what they compute. They need an
// implementation class derived from VxDbImpEvalExpr.
#pragma once

#include "dbImpFieldsObject.h"
#include "evalContext.h"

class VxDbEvalGraph;

class VxDbEvalExpr : public VxDbObject
{
  VXDB_CLASS(VxDbEvalExpr)
public:
  VxDbEvalNodeId nodeId() const;   // 0 outside a graph

  // By default, the next three functions call the implementation class.

  // Called if node ids of the graph have changed. The node must replace the ids that it has stored.
  virtual void remappedNodeIds(VxDbEvalIdMap& map);
  // Called with the node open for write. Opening alone records nothing for undo: the node must call assertWriteEnabled
  // before it changes.
  virtual Velt::ErrorStatus evaluate(const VxDbEvalContext* context);
  // Adds the node to the database. It stays open for write.
  virtual Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

protected:
  // Both leave it to the derived class to make the implementation object.
  VxDbEvalExpr() = default;
  explicit VxDbEvalExpr(VxDbSystemInternals* none) : VxDbObject(none) {}
};

class VxDbImpEvalExpr : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpEvalExpr(VxDbEvalExpr* self) : VxDbImpFieldsObject(self) {}

  VxDbEvalNodeId nodeId() const { return m_nodeId; }
  // Returns Velt::NoObject if the node is in no graph. A graph in a database is opened, and the caller must close it.
  Velt::ErrorStatus getGraph(VxDbEvalGraph*& graph, VxDb::OpenMode mode) const;

  virtual void remappedNodeIds(VxDbEvalIdMap& map);
  virtual Velt::ErrorStatus evaluate(const VxDbEvalContext* context);
  virtual Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  friend class VxDbImpEvalGraph;
  void setNodeId(VxDbEvalNodeId id);

  VxDbEvalNodeId m_nodeId = 0;
  VxDbEvalGraph* m_graph = nullptr;   // the graph that holds this node in memory; null in a database
};
