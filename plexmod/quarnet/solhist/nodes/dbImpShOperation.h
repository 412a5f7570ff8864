// dbImpShOperation.h
//
// A step that works on the body of one other. When it fails, the solid goes on with that body as it was.
//
// Derived classes say what is done to the body. They find the parts that they work on by names, since every evaluation
// brings a new body.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbOpen.h"

class VxDbImpShOperation : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  Velt::ErrorStatus connectOperand(VxDbEvalNodeId id);   // a node of the same graph
  void remappedNodeIds(VxDbEvalIdMap& map) override;

  // The operation itself, for a node that is not in a graph yet, too. A failure leaves the operand's body as it was.
  virtual Velt::ErrorStatus workOn(ShOperand& operand);
  VxDbEvalNodeId operandId() const { return m_operand; }

  void deleteStep() override;
  void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const override;
  void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner) override;

protected:
  virtual Velt::ErrorStatus apply(const ShOperand& operand) = 0;   // to its body, in place

  // The parts by their persistent ids. One id may stand for several parts after a change, or for none.
  using PartId = UInt32;
  virtual VxArray<PartId*> partIds() = 0;
  Velt::ErrorStatus namePart(BODY* body, ENTITY* part, PartId& id);   // in place of another, which a failure leaves
  void forgetPart(PartId& id);
  VxArray<ENTITY*> partsOf(const BODY* body, PartId id) const;
  void listPart(VxDbFields& fields, int code, PartId& id) const;

  void listOperand(VxDbFields& fields) { fields.required(92, m_operand); }

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) final;

  VxDbEvalNodeId m_operand = 0;
};
