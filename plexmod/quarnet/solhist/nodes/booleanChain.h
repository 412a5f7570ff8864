// booleanChain.h
//
// A chain of booleans on one body, carried out in as few kernel operations as possible, because the duration of each operation
// grows with the size of the whole body. Tools that do not affect each other are united or subtracted together, the others in a
// later operation.
//
// The result is the same as that of one step after the other, including names and order of the faces. So a step that divides a face
// or merges two is carried out alone. Each step knows from the previous evaluation whether it does so. For a body that is only
// shown, during a drag, names do not matter. There, the steps before the first tool that changes are carried out separately, so
// that the kernel can reuse their result.
#pragma once

#include "dbImpShHistoryNode.h"
#include "dbShBoolean.h"

class VxDbImpShBoolean;

class BooleanChain
{
public:
  BooleanChain(ShOperand first, bool isOnlyShown) : m_made(std::move(first)), m_isOnlyShown(isOnlyShown) {}

  // `step` must outlive this object. isNew: the tool is being changed by the present drag.
  void add(VxDbImpShBoolean& step, ShOperand tool, bool isNew = false);
  // Returns the combined body, null if nothing is left of it. Skips a step that the kernel refuses, and returns its status.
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
  using Row = std::vector<const Tool*>;   // for one union and one subtraction

  bool touchesNoOther(const Tool& tool) const;
  bool goesAlone(const Tool& tool) const;
  Tools::iterator endOfGroup(Tools::iterator first);
  void workAlone(Tool& tool);
  bool workTogether(Tools::iterator first, Tools::iterator last);
  std::vector<Row> rowsOf(Tools::iterator first, Tools::iterator last) const;
  static bool work(const Row& row, KelOwner<BODY>& made);
  static KelOwner<BODY> united(std::vector<KelOwner<BODY>> all);   // null when the kernel refuses

  ShOperand m_made;   // the result so far, with the colour and material of the latest step
  bool m_isOnlyShown;
  Tools m_tools;
  Velt::ErrorStatus m_status = Velt::Ok;
};
