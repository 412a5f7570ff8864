// dbImpShBoolean.h
//
// The working half of a boolean. Where only the end of a history is asked for, the last one of a row of booleans
// does the work of all.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbShBoolean.h"

#include <optional>

class BodyCombination;

class VxDbImpShBoolean : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  VxDb::BoolOperType operation() const { return m_operation; }
  Velt::ErrorStatus setOperation(VxDb::BoolOperType operation);
  Velt::ErrorStatus connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second);
  void remappedNodeIds(VxDbEvalIdMap& map) override;

  // Whether its place among other steps tells in the result, as it was the last time (faceOrigins.h).
  enum class Order : char { counts, countsNearby, isFree };
  Order order() const { return m_order; }
  void setOrder(Order order) { m_order = order; }

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override;
  bool hasBooleanUser(const VxDbEvalGraph& graph) const;   // that goes on from its body
  bool isToolNew(const VxDbEvalGraph& graph) const;
  Velt::ErrorStatus combine(const VxDbEvalGraph& graph, bool isOnlySeen, std::optional<BodyCombination>& bodies);

  VxDb::BoolOperType m_operation = VxDb::kBoolUnite;
  VxDbEvalNodeId m_first = 0;
  VxDbEvalNodeId m_second = 0;
  bool m_isLeftToUser = false;   // during an evaluation
  Order m_order = Order::counts;
};
