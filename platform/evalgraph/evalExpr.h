// evalExpr.h
//
// A node of an evaluation graph: the base of everything that computes something from the nodes before it. It knows its
// number and the way to its graph, and files the number; which nodes it uses and what it computes is the derived
// class's matter. Derived classes bring an implementation derived from VxDbImpEvalExpr.
#pragma once

#include "dbImpFieldsObject.h"
#include "evalContext.h"

class VxDbEvalGraph;

class VxDbEvalExpr : public VxDbObject
{
  VXDB_CLASS(VxDbEvalExpr)
public:
  VxDbEvalNodeId nodeId() const;   // 0 outside a graph

  // All three go to the implementation.

  // Node ids of the graph have changed; the node replaces those that it keeps.
  virtual void remappedNodeIds(VxDbEvalIdMap& map);
  // Called with the node open for write. It records no undo by itself: the node says what it changes.
  virtual Velt::ErrorStatus evaluate(const VxDbEvalContext* context);
  // The node joins the database and stays open for write.
  virtual Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

protected:
  // Neither makes an implementation.
  VxDbEvalExpr() = default;
  explicit VxDbEvalExpr(VxDbSystemInternals* none) : VxDbObject(none) {}
};

class VxDbImpEvalExpr : public VxDbImpFieldsObject
{
public:
  explicit VxDbImpEvalExpr(VxDbEvalExpr* self) : VxDbImpFieldsObject(self) {}

  VxDbEvalNodeId nodeId() const { return m_nodeId; }
  // Velt::NoObject outside a graph. Whoever gets a graph with an object id closes it.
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
  VxDbEvalGraph* m_graph = nullptr;   // that holds this node in memory
};
