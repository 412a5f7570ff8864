// dbImpShOperation.h
//
// The base of steps that change the body of one other step. If such a step fails, the history continues with that body
// as it was.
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

  // Carries out the operation, also for a node that is not in a graph yet. The operand's body is unchanged on failure.
  virtual Velt::ErrorStatus workOn(ShOperand& operand);
  VxDbEvalNodeId operandId() const { return m_operand; }

  void deleteStep() override;
  void collectPersSubentNamingData(VxArray<UInt32>& stepIds, VxArray<UInt32>& persistentIds) const override;
  void clonePersSubentNamingData(VxDbAssocPersSubentManagerCloner* cloner) override;

protected:
  virtual Velt::ErrorStatus apply(const ShOperand& operand) = 0;   // changes the operand's body in place

  // The parts to work on are known by persistent ids. After a change of earlier steps an id may stand for several
  // parts, or for none.
  using PartId = UInt32;
  virtual VxArray<PartId*> partIds() = 0;
  Velt::ErrorStatus namePart(BODY* body, ENTITY* part, PartId& id);   // replaces the former id, except on failure
  void forgetPart(PartId& id);
  VxArray<ENTITY*> partsOf(const BODY* body, PartId id) const;
  void listPart(VxDbFields& fields, int code, PartId& id) const;

  void listOperand(VxDbFields& fields) { fields.required(92, m_operand); }

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) final;

  VxDbEvalNodeId m_operand = 0;
};
