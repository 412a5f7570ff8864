// bodyCombination.h
//
// What a row of booleans makes of a body, worked out in as few operations of the kernel as possible: each of them costs
// what the whole body costs. Tools that do not need each other's work are united or subtracted together, and those that do
// wait for the next operation.
//
// The result is that of one step after the other, to the names of the faces and their order. A step that divides a face or
// makes two into one is therefore worked out in its turn; which ones do so is known from the last time. Of a body that is only
// seen, while something is dragged, names are nobody's concern. There, what comes before the first tool that changes is worked
// out on its own, so that the kernel remembers it.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbShBoolean.h"

class VxDbImpShBoolean;

class BodyCombination
{
public:
  BodyCombination(ShOperand first, bool isOnlySeen) : m_made(std::move(first)), m_isOnlySeen(isOnlySeen) {}

  // The step lives as long as this.
  void add(VxDbImpShBoolean& step, ShOperand tool, bool isNew = false);
  // Null when nothing is left. A step that the kernel refuses is left out; then its status is the answer.
  Velt::ErrorStatus finish(KelOwner<BODY>& result);

private:
  struct Tool
  {
    KelOwner<BODY> body;
    VxDbImpShBoolean* step;
    VxDbExtents place;
    bool isNew;
  };
  using Tools = std::vector<Tool>;
  using Row = std::vector<const Tool*>;   // for one operation of each kind

  bool standsApart(const Tool& tool) const;   // from all others
  bool goesAlone(const Tool& tool) const;
  Tools::iterator endOfGroup(Tools::iterator first);
  void workAlone(Tool& tool);
  bool workTogether(Tools::iterator first, Tools::iterator last);
  std::vector<Row> rowsOf(Tools::iterator first, Tools::iterator last) const;
  static bool work(const Row& row, KelOwner<BODY>& made);
  static KelOwner<BODY> united(std::vector<KelOwner<BODY>> all);   // null when the kernel refuses

  ShOperand m_made;   // with the look of the latest step
  bool m_isOnlySeen;
  Tools m_tools;
  Velt::ErrorStatus m_status = Velt::Ok;
};
