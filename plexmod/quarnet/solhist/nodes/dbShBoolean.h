// dbShBoolean.h
//
// Two bodies combined into one: the union of the operands, what they have in common, or the first without the second.
#pragma once

#include "dbImpShHistoryNode.h"
#include "grips/shapeGrips.h"
#include "kelTypes.h"

#include <optional>

class BodyCombination;
class VxDbImpShBoolean;

class QUARNET_API VxDbShBoolean : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShBoolean, VxDbShHistoryNode, VxDbImpShBoolean)
public:
  VxDb::BoolOperType operation() const;
  Velt::ErrorStatus setOperation(VxDb::BoolOperType operation);
  // Nodes of the same graph.
  Velt::ErrorStatus connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second);
};

class VxDbImpShBoolean : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  VxDb::BoolOperType operation() const { return m_operation; }
  Velt::ErrorStatus setOperation(VxDb::BoolOperType operation);
  Velt::ErrorStatus connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second);
  void remappedNodeIds(VxDbEvalIdMap& map) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override;
  bool hasBooleanUser(const VxDbEvalGraph& graph) const;   // that goes on from its body
  bool isToolNew(const VxDbEvalGraph& graph);
  Velt::ErrorStatus combine(const VxDbEvalGraph& graph, bool isOnlySeen, std::optional<BodyCombination>& bodies);

  VxDb::BoolOperType m_operation = VxDb::kBoolUnite;
  VxDbEvalNodeId m_first = 0;
  VxDbEvalNodeId m_second = 0;
  bool m_isLeftToUser = false;    // during an evaluation
  ShapeMeasures m_toolMeasures;   // when it was last only seen
};
