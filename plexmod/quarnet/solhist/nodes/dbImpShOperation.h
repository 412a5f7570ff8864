// dbImpShOperation.h
//
// A step that works on the body of one other. When it fails, the solid goes on with that body as it was.
//
// Derived classes say what is done to the body. They find the parts that they work on by names, since every evaluation
// brings a new body.
#pragma once

#include "dbImpShHistoryNode.h"

class VxDbImpShOperation : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  Velt::ErrorStatus connectOperand(VxDbEvalNodeId id);   // a node of the same graph
  void remappedNodeIds(VxDbEvalIdMap& map) override;

  // The operation itself, for a node that is not in a graph yet, too. A failure leaves the operand's body as it was.
  Velt::ErrorStatus workOn(ShOperand& operand);

protected:
  virtual Velt::ErrorStatus apply(const ShOperand& operand) = 0;   // to its body, in place
  VxDbEvalNodeId operandId() const { return m_operand; }
  void listOperand(VxDbFields& fields) { fields.required(92, m_operand); }

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) final;

  VxDbEvalNodeId m_operand = 0;
};
