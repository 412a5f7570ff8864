// dbShBoolean.h
//
// Two bodies combined into one: the union of the operands, what they have in common, or the first without the second.
#pragma once

#include "dbImpShHistoryNode.h"
#include "kelTypes.h"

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

  // Uses both up. The first operand's faces keep their addresses; the result is null when nothing is left.
  static Velt::ErrorStatus combine(VxDb::BoolOperType operation, ShOperand& first, ShOperand& second,
                                   const VxCmColor& color, const VxDbObjectId& material, KelOwner<BODY>& result);

  VxDb::BoolOperType operation() const { return m_operation; }
  Velt::ErrorStatus setOperation(VxDb::BoolOperType operation);
  Velt::ErrorStatus connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second);
  void remappedNodeIds(VxDbEvalIdMap& map) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override;

  VxDb::BoolOperType m_operation = VxDb::kBoolUnite;
  VxDbEvalNodeId m_first = 0;
  VxDbEvalNodeId m_second = 0;
};
