// historyGraph.h
//
// Reading and editing the graph of a history. An edge runs from a step to the one that uses its body; the last step is the
// sink, whose body is the solid's, and sources are steps that use no other. Operations keep every node's knowledge of its
// operands right.
#pragma once

#include "evalGraph.h"
#include "nodes/dbImpShHistoryNode.h"

#include <functional>

// What was opened through a history or its graph, closed at the end if it is in a database: in memory it is just handed out.
template<class T>
class OpenedPart
{
public:
  OpenedPart() = default;
  OpenedPart(const VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDb::OpenMode mode)
  {
    VxDbObject* object = nullptr;
    m_status = graph.getNode(id, mode, object);
    if (m_status)
      return;
    m_part = vxrxCast<T>(object);
    if (!m_part)
    {
      m_status = Velt::WrongKind;
      closePart(object);
    }
  }
  template<class Open>
  explicit OpenedPart(const Open& open) : m_status(open(m_part))
  {}
  ~OpenedPart() { closePart(m_part); }
  OpenedPart(const OpenedPart&) = delete;
  OpenedPart& operator=(const OpenedPart&) = delete;

  Velt::ErrorStatus status() const { return m_status; }
  explicit operator bool() const { return m_part; }
  T* operator->() const { return m_part; }
  T& operator*() const { return *m_part; }
  T* get() const { return m_part; }

private:
  static void closePart(VxDbObject* part)
  {
    if (part && !part->objectId().isNull())
      part->close();
  }

  T* m_part = nullptr;
  Velt::ErrorStatus m_status = Velt::NoObject;
};

// A whole step by its place in the history; 0: the primitive that all begins with.
inline VxDbSubentId idOfStep(Int64 place = 0)
{
  return VxDbSubentId(VxDb::kClassSubentType, place, VxDbShHistoryNode::desc());
}

// The step that such an id means in a history, or in that of a solid.
class OpenedStep : public OpenedPart<VxDbShHistoryNode>
{
public:
  template<class Holder>
  OpenedStep(Holder& holder, const VxDbSubentId& id, VxDb::OpenMode mode)
    : OpenedPart([&](VxDbShHistoryNode*& step) { return holder.getNodeAtSubentPath(id, mode, step); })
  {}
};

using NodeIds = VxArray<VxDbEvalNodeId>;

// In the graph's order. A graph of one node has that one as its source.
Velt::ErrorStatus collectSourceNodeIds(const VxDbEvalGraph& graph, NodeIds& ids);
VxDbEvalNodeId onlySourceNodeId(const VxDbEvalGraph& graph);   // 0 when there are several
// With all that it uses, directly or not, as far as each of them and its users are accepted.
NodeIds acceptedFrom(const VxDbEvalGraph& graph, VxDbEvalNodeId last,
                     const std::function<bool(const VxDbShHistoryNode& node)>& isAccepted);
// Behind blends and looks of parts, which only work on the body of another.
VxDbEvalNodeId behindOperations(const VxDbEvalGraph& graph, VxDbEvalNodeId last);
// Of faces that have none of their own: blends leave them that of the solid, whatever they have themselves.
VxDbObjectId materialOfFaces(const VxDbEvalGraph& graph, VxDbEvalNodeId last);
VxDbEvalNodeId onlyUser(const VxDbEvalGraph& graph, VxDbEvalNodeId id);   // 0 when there is none or several
// Also the nodes that a source feeds directly.
Velt::ErrorStatus collectSourceAndFedNodeIds(const VxDbEvalGraph& graph, NodeIds& sources, NodeIds& fed);

Velt::ErrorStatus removeAndEraseNode(VxDbEvalGraph& graph, VxDbEvalNodeId id);
// A node that changes nothing but the look of its operand: those that used it use the operand from now on.
Velt::ErrorStatus removePassingNode(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId operand);
// Those that used the first node use the added one from now on. The caller connects the two.
Velt::ErrorStatus insertAfter(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId added);
// With a node go those that have nothing left to work on, and the one that combined it with another. A node that combines
// two stays. The sink is another one afterwards when it was among them.
Velt::ErrorStatus removeStep(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId& sink);
// The new node takes the place of a source that one other node uses, or none, and stands last in the order.
// InvalidInput for any other node, which stays as it is; then there is no new id, and the new node is still the
// caller's.
Velt::ErrorStatus replaceSourceNode(VxDbEvalGraph& graph, VxDbEvalNodeId old, VxDbShHistoryNode* node,
                                    VxDbEvalNodeId& newId);
