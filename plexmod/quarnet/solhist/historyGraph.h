// historyGraph.h
//
// Queries and edits of the graph of a history. An edge leads from a step to one that works on its body. The last step is the sink,
// whose body is that of the solid; sources are steps that work on no other. Nodes also store the ids of their operands, which the
// edits keep up to date.
#pragma once

#include "evalGraph.h"
#include "nodes/dbImpShHistoryNode.h"

#include <functional>

// An object that was opened through a history or its graph, or the reason why there is none. The destructor closes it if it is in a
// database; objects in memory need no closing.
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

// Returns the id of the whole step with this index in the history; 0 means the primitive with which the history begins.
inline VxDbSubentId idOfStep(Int64 index = 0)
{
  return VxDbSubentId(VxDb::kClassSubentType, index, VxDbShHistoryNode::desc());
}

// Opens the step to which such an id refers, in a history or in that of a solid.
class OpenedStep : public OpenedPart<VxDbShHistoryNode>
{
public:
  template<class Holder>
  OpenedStep(Holder& holder, const VxDbSubentId& id, VxDb::OpenMode mode)
    : OpenedPart([&](VxDbShHistoryNode*& step) { return holder.getNodeAtSubentPath(id, mode, step); })
  {}
};

using NodeIds = VxArray<VxDbEvalNodeId>;

// Lists the sources in the order of the graph.
Velt::ErrorStatus collectSourceNodeIds(const VxDbEvalGraph& graph, NodeIds& ids);
VxDbEvalNodeId onlySourceNodeId(const VxDbEvalGraph& graph);   // 0 when there are several
// Lists `last` and the steps on which it works, directly or not. Stops at each step that is not accepted.
NodeIds acceptedFrom(const VxDbEvalGraph& graph, VxDbEvalNodeId last,
                     const std::function<bool(const VxDbShHistoryNode& node)>& isAccepted);
// Returns the last step that is more than a change to the body of another. Skips the blends, colours and materials of parts after
// it.
VxDbEvalNodeId skipTrailingOperations(const VxDbEvalGraph& graph, VxDbEvalNodeId last);
// Returns the material of faces that have none of their own. Blends do not change it, whatever material they have themselves.
VxDbObjectId materialOfFaces(const VxDbEvalGraph& graph, VxDbEvalNodeId last);
VxDbEvalNodeId onlyUser(const VxDbEvalGraph& graph, VxDbEvalNodeId id);   // 0 when there is none or several
// Lists the sources, and the steps that work directly on a source.
Velt::ErrorStatus collectSourceAndFedNodeIds(const VxDbEvalGraph& graph, NodeIds& sources, NodeIds& fed);

Velt::ErrorStatus removeAndEraseNode(VxDbEvalGraph& graph, VxDbEvalNodeId id);
// Removes a node that has a single operand. The nodes that worked on it work on the operand from now on.
Velt::ErrorStatus removeNodeWithOneOperand(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId operand);
// Makes the nodes that worked on the first node work on the added one. The caller connects the two.
Velt::ErrorStatus insertAfter(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId added);
// Removes a node, unless it combines two others. Also removes nodes that are left without an operand, and a boolean that is left
// with one. Updates the sink if that was removed.
Velt::ErrorStatus removeStep(VxDbEvalGraph& graph, VxDbEvalNodeId id, VxDbEvalNodeId& sink);
// Replaces a source by a new node, which comes last in the order. InvalidInput, with nothing changed, if the old node is not a
// source or several nodes work on it. If newId is 0 afterwards, the new node still belongs to the caller.
Velt::ErrorStatus replaceSourceNode(VxDbEvalGraph& graph, VxDbEvalNodeId old, VxDbShHistoryNode* node,
                                    VxDbEvalNodeId& newId);
