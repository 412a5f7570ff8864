// dbImpShOperation.h
//
// A step that works on the body of one other. When it fails, the solid goes on with that body as it was.
//
// Derived classes say what is done to the body. They find the parts that they work on by names, since every evaluation
// brings a new body.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbOpen.h"

class VxDbAssocPersSubentManager;

// The drawing's register of names, open for as long as this lives.
class PartNames : public VxDbObjectPointer<VxDbAssocPersSubentManager>
{
public:
  PartNames(VxDbDatabase* drawing, VxDb::OpenMode mode);
};

class VxDbImpShOperation : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  Velt::ErrorStatus connectOperand(VxDbEvalNodeId id);   // a node of the same graph
  void remappedNodeIds(VxDbEvalIdMap& map) override;

  // The operation itself, for a node that is not in a graph yet, too. A failure leaves the operand's body as it was.
  virtual Velt::ErrorStatus workOn(ShOperand& operand);
  VxDbEvalNodeId operandId() const { return m_operand; }

protected:
  virtual Velt::ErrorStatus apply(const ShOperand& operand) = 0;   // to its body, in place

  using PartId = UInt32;                                                                          // a persistent id
  Velt::ErrorStatus nameParts(BODY* body, const VxArray<ENTITY*>& parts, VxArray<PartId>& ids);   // in place of others
  void forgetParts(VxArray<PartId>& ids);
  VxArray<ENTITY*> partsOf(const BODY* body, PartId id) const;

  void listOperand(VxDbFields& fields) { fields.required(92, m_operand); }

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) final;

  VxDbEvalNodeId m_operand = 0;
};
