// evalGraph.h
//
// A graph of nodes that compute something from each other. An edge leads from a node to one that uses its result. The
// graph evaluates selected nodes, each after those that it uses. What the nodes compute, and how failures are handled,
// is left to the nodes and the caller.
//
// A graph exists either in memory, where it owns its nodes, or in a database, where every node is a separate object
// that the graph owns by its id. All functions work in both cases.
//
// Callers identify nodes by their order in the graph, so this is kept when a graph is saved, copied, merged or restored
// by undo.
#pragma once

#include "evalExpr.h"
#include "vxArray.h"

class VxDbEvalEdgeInfo
{
public:
  VxDbEvalEdgeInfo() = default;
  VxDbEvalEdgeInfo(VxDbEvalNodeId from, VxDbEvalNodeId to, bool invertible)
    : m_from(from), m_to(to), m_invertible(invertible)
  {}

  VxDbEvalNodeId from() const { return m_from; }
  VxDbEvalNodeId to() const { return m_to; }
  bool isInvertible() const { return m_invertible; }

private:
  VxDbEvalNodeId m_from = 0;
  VxDbEvalNodeId m_to = 0;
  bool m_invertible = false;
};

class VxDbEvalGraph : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbEvalGraph)
public:
  VxDbEvalGraph();   // empty, in memory

  // Adds the graph and all its nodes to the database. The graph stays open for write: the caller must set its owner and
  // close it.
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

  // --- nodes

  // Appends the node, which the graph owns from then on, under an id that no node had before. If the graph is in a
  // database, the node stays open for write and the caller must close it. After a failure the caller still owns the
  // node.
  Velt::ErrorStatus addNode(VxDbEvalExpr* node, VxDbEvalNodeId& id);
  // Removes the node and its edges from the graph. In a database the object is not erased; the caller may do that. In
  // memory it is deleted together with the graph.
  Velt::ErrorStatus removeNode(VxDbEvalNodeId id);
  Velt::ErrorStatus getAllNodes(VxArray<VxDbEvalNodeId>& ids) const;
  // Return a node. If it is in a database, it is opened and the caller must close it. The second form returns
  // Velt::WrongKind for a proxy, which replaces a node of an unknown class.
  Velt::ErrorStatus getNode(VxDbEvalNodeId id, VxDb::OpenMode mode, VxDbObject*& node, bool openErased = false) const;
  Velt::ErrorStatus getNode(VxDbEvalNodeId id, VxDb::OpenMode mode, VxDbEvalExpr*& node, bool openErased = false) const;

  // --- edges: `to` uses what `from` has computed

  // Returns Velt::InvalidInput if a node is unknown, or if the edge would close a cycle. Does nothing if the edge
  // exists already.
  Velt::ErrorStatus addEdge(VxDbEvalNodeId from, VxDbEvalNodeId to, bool invertible = false);
  Velt::ErrorStatus removeEdge(VxDbEvalNodeId from, VxDbEvalNodeId to);
  // Return the edges in the order in which they were added. The caller deletes the edge infos.
  Velt::ErrorStatus getIncomingEdges(VxDbEvalNodeId to, VxArray<VxDbEvalEdgeInfo*>& edges) const;
  Velt::ErrorStatus getOutgoingEdges(VxDbEvalNodeId from, VxArray<VxDbEvalEdgeInfo*>& edges) const;

  // Appends all nodes and edges of the other graph under new ids, and calls remappedNodeIds of the nodes. The other
  // graph is empty afterwards. Only if its nodes cannot move (from one database to another, or out of a database), they
  // are copied, and the other graph keeps them. Returns Velt::WrongKind if it contains a proxy, which cannot replace
  // its ids. The caller deletes the map from old to new ids.
  Velt::ErrorStatus addGraph(VxDbEvalGraph* other, VxDbEvalIdMap*& map);

  // --- evaluation, on a graph open for read

  // Selects these nodes, and all that use them directly or indirectly, for the next evaluation. Nodes that they use themselves are
  // not evaluated.
  Velt::ErrorStatus activate(const VxArray<VxDbEvalNodeId>& ids) const;
  // Evaluates every selected node once, after the nodes that it uses. If one fails, the others are evaluated
  // nevertheless, and the first failure is returned, or OutOfMemory if that was among them. Proxies, and nodes that
  // depend on them, are left out. Nodes may open the graph and the nodes that they use meanwhile. Returns
  // Velt::InvalidInput if the graph is being evaluated already.
  Velt::ErrorStatus evaluate(const VxDbEvalContext* context) const;
};
