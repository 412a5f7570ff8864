// evalGraph.h
//
// Steps that build on each other: nodes in a fixed order, edges from what is used to what uses it, and the evaluation of
// some of them, operands first. What the nodes compute, and what becomes of failures, is no matter of the graph.
//
// A graph lives in memory, where it owns its nodes, or in a database, where every node is an object of its own that the
// graph owns by id. All operations work in both.
//
// The order of the nodes is data: it survives filing, copying, undo and merging, and callers address nodes by it.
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

  // The graph and all its nodes join the database. The graph stays open for write: the caller sets its owner and closes
  // it.
  Velt::ErrorStatus postInDatabase(VxDbObjectId& id, VxDbDatabase* database);

  // --- nodes

  // The graph takes the node and puts it last, under an id that no node had before. In a database the node stays open
  // for write, and the caller closes it. After a failure the node is still the caller's.
  Velt::ErrorStatus addNode(VxDbEvalExpr* node, VxDbEvalNodeId& id);
  // The node and its edges leave the graph. In a database the object stays, for the caller to erase; in memory it lives
  // as long as the graph.
  Velt::ErrorStatus removeNode(VxDbEvalNodeId id);
  Velt::ErrorStatus getAllNodes(VxArray<VxDbEvalNodeId>& ids) const;
  // A node in a database is opened, and the caller closes it; one in memory is just handed out. The second form answers
  // Velt::WrongKind for a node whose class is not known, which stands in the graph as a proxy.
  Velt::ErrorStatus getNode(VxDbEvalNodeId id, VxDb::OpenMode mode, VxDbObject*& node, bool openErased = false) const;
  Velt::ErrorStatus getNode(VxDbEvalNodeId id, VxDb::OpenMode mode, VxDbEvalExpr*& node, bool openErased = false) const;

  // --- edges: `to` uses what `from` has computed

  // Velt::InvalidInput for an unknown node and for an edge that would close a circle. An edge that is there already stays.
  Velt::ErrorStatus addEdge(VxDbEvalNodeId from, VxDbEvalNodeId to, bool invertible = false);
  Velt::ErrorStatus removeEdge(VxDbEvalNodeId from, VxDbEvalNodeId to);
  // In the order of adding. The caller deletes the edge infos.
  Velt::ErrorStatus getIncomingEdges(VxDbEvalNodeId to, VxArray<VxDbEvalEdgeInfo*>& edges) const;
  Velt::ErrorStatus getOutgoingEdges(VxDbEvalNodeId from, VxArray<VxDbEvalEdgeInfo*>& edges) const;

  // Moves all nodes and edges of the other graph behind those of this one, under new ids, and tells them so. The other
  // graph is empty afterwards. Only nodes that cannot move (from one database to another, or out of a database) are
  // copied, and the other graph keeps its own. Velt::WrongKind when it holds a proxy, which cannot learn new ids.
  // The caller deletes the map from old to new ids.
  Velt::ErrorStatus addGraph(VxDbEvalGraph* other, VxDbEvalIdMap*& map);

  // --- evaluation, on a graph open for read

  // Selects these nodes, and all that use them directly or indirectly, for the next evaluation. Nodes that they use themselves are
  // not evaluated.
  Velt::ErrorStatus activate(const VxArray<VxDbEvalNodeId>& ids) const;
  // Evaluates every active node once, operands first, and answers the first failure; the others run all the same. A proxy
  // and what depends on it are left out. Nodes may open the graph and their operands meanwhile. Velt::InvalidInput while
  // the graph is being evaluated already.
  Velt::ErrorStatus evaluate(const VxDbEvalContext* context) const;
};
