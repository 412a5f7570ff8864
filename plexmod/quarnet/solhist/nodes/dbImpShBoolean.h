// dbImpShBoolean.h
//
// The implementation class of a boolean. If only the result of a history is needed, the last boolean of a chain does
// the work of all.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbShBoolean.h"

#include <optional>

class BooleanChain;

class VxDbImpShBoolean : public VxDbImpShHistoryNode
{
public:
  using VxDbImpShHistoryNode::VxDbImpShHistoryNode;

  VxDb::BoolOperType operation() const { return m_operation; }
  Velt::ErrorStatus setOperation(VxDb::BoolOperType operation);
  Velt::ErrorStatus connectOperands(VxDbEvalNodeId first, VxDbEvalNodeId second);
  void remappedNodeIds(VxDbEvalIdMap& map) override;

  // Whether the result depended on the order of steps in the previous evaluation: on that of all steps, only of those
  // whose tools touch, or not at all (faceOrigins.h).
  enum class OrderDependence : char { all, touching, none };
  OrderDependence orderDependence() const { return m_orderDependence; }
  void setOrderDependence(OrderDependence dependence) { m_orderDependence = dependence; }

protected:
  void listFields(VxDbFields& fields) override;

private:
  Velt::ErrorStatus rebuild(const VxDbEvalContext* context) override;
  bool hasBooleanUser(const VxDbEvalGraph& graph) const;   // true if this step is the first operand of another boolean
  bool isToolNew(const VxDbEvalGraph& graph) const;
  Velt::ErrorStatus combine(const VxDbEvalGraph& graph, bool isOnlyShown, std::optional<BooleanChain>& bodies);

  VxDb::BoolOperType m_operation = VxDb::kBoolUnite;
  VxDbEvalNodeId m_first = 0;
  VxDbEvalNodeId m_second = 0;
  bool m_isLeftToNextBoolean = false;   // the next boolean does the work, in this evaluation
  OrderDependence m_orderDependence = OrderDependence::all;
};
