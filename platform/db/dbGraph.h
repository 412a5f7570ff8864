// dbGraph.h
//
// Nodes joined by edges, as part of the data of one object. The graph owns its nodes, is filed within the record of the
// object that owns it, and writes a small record of each change into that object's undo log.
//
// Nodes are ordered by their numbers. A number is given once and never again, so undo and redo find every node under
// the number that it had. Edges have no direction.
//
// This is not the evaluation graph, whose nodes are objects of the drawing.
#pragma once

#include "dbClass.h"
#include "dbFields.h"
#include "rxObject.h"
#include "vxArray.h"

#include <functional>
#include <map>

class VxDbObject;
class VxGraph;

class VxGraphNode : public VxRxObject
{
  VXDB_CLASS(VxGraphNode)
public:
  explicit VxGraphNode(bool recordsUndo = true) : m_recordsUndo(recordsUndo) {}
  VxGraphNode(const VxGraphNode&) = delete;
  VxGraphNode& operator=(const VxGraphNode&) = delete;

  UInt32 nodeId() const { return m_id; }   // 0 outside a graph
  VxGraph* graph() const { return m_graph; }

  // Must be called before every change of the node's filed data. Does nothing for a node that records no undo.
  void backup();

protected:
  // Derived classes list these fields first. A node that its runtime class creates must be able to read them.
  virtual void listFields(VxDbFields& fields);

private:
  friend class VxGraph;

  UInt32 m_id = 0;
  VxGraph* m_graph = nullptr;
  std::map<UInt32, VxGraphNode*> m_neighbours;   // by the number of the edge
  bool m_recordsUndo = true;
};

class VxGraph : public VxRxObject
{
  VXDB_CLASS(VxGraph)
public:
  using Nodes = std::map<UInt32, VxGraphNode*>;

  explicit VxGraph(bool recordsUndo = true) : m_recordsUndo(recordsUndo) {}
  ~VxGraph() override;   // deletes all nodes
  VxGraph(const VxGraph&) = delete;
  VxGraph& operator=(const VxGraph&) = delete;

  // Sets the object that the graph's data belong to. It must be open for write when the graph changes. Without an owner
  // no undo is recorded.
  void setOwningObject(VxDbObject* owner) { m_owner = owner; }
  VxDbObject* owningObject() const { return m_owner; }
  // Tells apart the graphs of one owner in its undo records. The owner sets it and does not file it.
  UInt32 graphId() const { return m_graphId; }
  void setGraphId(UInt32 id) { m_graphId = id; }

  // --- nodes

  const Nodes& nodes() const { return m_nodes; }
  VxGraphNode* node(UInt32 id) const;   // null when there is none

  // The graph takes the node under a new number. Velt::InvalidInput for a node of a graph, OutOfRange when all numbers
  // have been given: then the node is still the caller's.
  Velt::ErrorStatus add(VxGraphNode* node);
  // Removes the node and its edges. If the node is not deleted, it belongs to the caller again.
  Velt::ErrorStatus remove(VxGraphNode* node, bool deleteNode);
  void clear(bool deleteNodes);

  // --- edges, at most one between two nodes

  Velt::ErrorStatus connect(VxGraphNode* a, VxGraphNode* b);   // Ok also when they are connected
  Velt::ErrorStatus disconnect(VxGraphNode* a, VxGraphNode* b);
  Velt::ErrorStatus disconnectFromAll(VxGraphNode* node);
  VxArray<VxGraphNode*> adjacentNodes(const VxGraphNode* node) const;   // in the order of connecting

  // --- filing, within the owner's record. Reading replaces everything; after a failure the graph is empty.

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer);
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer);
  void listFields(VxDbFields& fields);   // does the same for owners that use VxDbFields

  // --- undo. A record begins with the owner's class, one of these as UInt16, and the graph's id. The owner's
  // applyPartialUndo reads the three and leaves the rest to the graph, which writes the reverse record.

  enum Change : UInt16 { kNodeAdded = 0, kNodeRemoved = 1, kNodeChanged = 2, kEdgeChanged = 3 };
  Velt::ErrorStatus applyPartialUndo(VxDbDwgFiler* filer, UInt16 change);

  // Changes of the graph in this scope are not recorded for undo, and do not mark the owner as modified. For results
  // that are kept only to save computing them again.
  class Unrecorded
  {
  public:
    explicit Unrecorded(VxGraph& graph) : m_graph(graph) { ++m_graph.m_unrecorded; }
    ~Unrecorded() { --m_graph.m_unrecorded; }
    Unrecorded(const Unrecorded&) = delete;
    Unrecorded& operator=(const Unrecorded&) = delete;

  private:
    VxGraph& m_graph;
  };

protected:
  // For graphs that look up nodes by their contents. nodeEntered: the node is now part of the graph, with these
  // contents. nodeLeaves: it is about to leave, or to change its contents.
  virtual void nodeEntered(VxGraphNode&) {}
  virtual void nodeLeaves(VxGraphNode&) {}

private:
  friend class VxGraphNode;
  struct Edge
  {
    UInt32 id = 0, a = 0, b = 0;
  };

  void record(Change change, const std::function<void(VxDbFields&)>& list);
  void recordEdge(Edge edge, bool isConnected);
  void listNode(VxDbFields& fields, VxGraphNode*& node);
  void enter(VxGraphNode& node);
  void join(UInt32 id, VxGraphNode& a, VxGraphNode& b);
  void part(UInt32 id, VxGraphNode& a, VxGraphNode& b);
  void drop();

  Nodes m_nodes;
  UInt32 m_lastId = 0;   // the last number that was given to a node or an edge
  VxDbObject* m_owner = nullptr;
  UInt32 m_graphId = 0;
  int m_unrecorded = 0;
  bool m_recordsUndo = true;
};
