// bodyCombination.h
//
// What a row of booleans makes of a body, worked out in as few operations of the kernel as possible: each of them costs
// what the whole body costs. So tools that stand apart are united or subtracted together; the result is the same, up to
// the order of its faces and their looks. Of a body that is only seen, while something is dragged, the order is nobody's
// concern: there all tools go together, and those that stay as they are have been united for the sample before. What comes
// before the first tool that changes is worked out on its own, so that the kernel remembers it.
#pragma once

#include "dbImpShHistoryNode.h"
#include "kelTypes.h"

class VxDbImpShBoolean;

class BodyCombination
{
public:
  BodyCombination(ShOperand first, bool isOnlySeen) : m_made(std::move(first)), m_isOnlySeen(isOnlySeen) {}

  void add(const VxDbImpShBoolean& step, ShOperand tool, bool isNew = false);
  // Null when nothing is left. A step that the kernel refuses is left out; then its status is the answer.
  Velt::ErrorStatus finish(KelOwner<BODY>& result);

private:
  struct Tool
  {
    KelOwner<BODY> body;
    VxDb::BoolOperType operation;
    VxDbExtents place;
  };

  bool canWait(VxDb::BoolOperType operation, const VxDbExtents& place) const;
  void work();
  bool workAtOnce();
  static KelOwner<BODY> united(std::vector<KelOwner<BODY>> all);   // null when the kernel refuses

  ShOperand m_made;   // with the look of the latest step
  bool m_isOnlySeen;
  bool m_hasNew = false;
  std::vector<Tool> m_tools;   // that wait
  Velt::ErrorStatus m_status = Velt::Ok;
};
