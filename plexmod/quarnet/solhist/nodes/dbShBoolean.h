// dbShBoolean.h
//
// Two bodies combined into one: the union of the operands, what they have in common, or the first without the second.
#pragma once

#include "dbShHistoryNode.h"

class VxDbImpShBoolean;

class QUARNET_API VxDbShBoolean : public VxDbShHistoryNode
{
  QUARNET_CLASS_WITH_IMP(VxDbShBoolean, VxDbShHistoryNode, VxDbImpShBoolean)
public:
  VxDb::BoolOperType operation() const;
  Velt::ErrorStatus setOperation(VxDb::BoolOperType operation);
  // The operands must be nodes of the same graph.
  Velt::ErrorStatus connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second);
};
