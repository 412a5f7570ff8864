// Base class of tests of solids that record their history, in a working drawing.
#pragma once

#include "../drawnSolids.h"
#include "dbPolyline.h"
#include "dbServices.h"
#include "evalGraph.h"
#include "solhist/dbShHistory.h"
#include "solhist/nodes/dbShBoolean.h"
#include "solhist/nodes/dbShBox.h"
#include "solhist/nodes/dbShBrep.h"
#include "solhist/shEvaluation.h"
#include "solid/dbImp3dSolid.h"

// Returns a rectangle from y = 0 to y = depth.
inline std::unique_ptr<VxDbPolyline> rectangle(double left, double right, double depth)
{
  auto outline = std::make_unique<VxDbPolyline>();
  int index = 0;
  // The corners run counterclockwise from the lower left when left < right and depth > 0:
  // rectangle(3, 5, 1) gives (3,0), (5,0), (5,1), (3,1).
  for (const VxGePoint2d& corner : {VxGePoint2d(left, 0), {right, 0}, {right, depth}, {left, depth}})
    outline->addVertexAt(index++, corner);
  // Closing the outline supplies the fourth side, so the first corner is not added again.
  outline->setClosed(true);
  return outline;
}

// Records what a listener is told, one word for each call.
struct EvaluationLog : VxDbShEvaluateCallback
{
  // The comma operator logs the word first and then returns 0 as the status.
  Int32 nodeStarted(VxDbShHistoryNode*) override { return say("started"), 0; }
  void nodeSucceeded(VxDbShHistoryNode*) override { say("succeeded"); }
  void nodeCancelled(VxDbShHistoryNode*) override { say("cancelled"); }
  void nodeFailed(VxDbShHistoryNode*) override { say("failed"); }
  void statusReported(VxDbShHistoryNode* node, Velt::ErrorStatus status) override
  {
    // A null node marks a status for the whole evaluation, so status 0 is logged as "node:0" or
    // "all:0".
    say(node ? "node:" + std::to_string(status) : "all:" + std::to_string(status));
  }
  void messageReported(VxDbShHistoryNode*, int, const wchar_t*) override { say("message"); }
  // A space follows each word, the last one too, so an expected log must end in a space, as in
  // "started succeeded ".
  void say(const std::string& word) { calls += word + ' '; }
  std::string calls;
};

// The helpers pass solids around as ids and close what they open before they return, so calls can
// follow one another without open conflicts.
class RecordedSolids : public DrawnSolids
{
protected:
  void SetUp() override
  {
    DrawnSolids::SetUp();
    host().setWorkingDatabase(drawing.get());
  }
  void TearDown() override
  {
    // The host must let go of the drawing before it is destroyed, or it would keep a dangling
    // pointer.
    host().setWorkingDatabase(nullptr);
    drawing.reset();
    DrawnSolids::TearDown();
  }
  static VxDbHostApplicationServices& host() { return **VxDbHostApplicationServices::getRefPtr(); }

  // Adds a box to the drawing and closes it.
  VxDbObjectId box(double length, double width, double height, bool records = true)
  {
    auto* solid = new VxDb3dSolid;
    const VxDbObjectId id = post(*drawing, solid);
    VxDbObjectPointer<VxDb3dSolid> opened(id, VxDb::kForWrite);
    // Recording is switched before the box is made, so that the creation itself falls under the
    // setting.
    EXPECT_EQ(opened->setRecordHistory(records), 0);
    EXPECT_EQ(opened->createBox(length, width, height), 0);
    return id;
  }
  static Velt::ErrorStatus combine(const VxDbObjectId& first, VxDb::BoolOperType operation, const VxDbObjectId& second)
  {
    // Both solids stay open for write during the operation and close on return. The status goes
    // back unchecked, so a test can also expect a failure.
    VxDbObjectPointer<VxDb3dSolid> solid(first, VxDb::kForWrite), tool(second, VxDb::kForWrite);
    return solid->booleanOper(operation, tool.object());
  }

  static VxDbImp3dSolid& imp(const VxDbObjectPointer<VxDb3dSolid>& solid) { return *solid->imp(); }
  static VxDbObjectId historyOf(const VxDbObjectId& solid)
  {
    VxDbObjectId id;
    imp(VxDbObjectPointer<VxDb3dSolid>(solid)).getHistoryId(id);
    return id;
  }
  static VxArray<VxDbObjectId> stepsOf(const VxDbObjectId& solid)
  {
    VxArray<VxDbObjectId> steps;
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(solid));
    VxDbEvalGraph* graph = nullptr;
    VxArray<VxDbEvalNodeId> ids;
    // A solid without a history, or a graph that does not open, gives an empty list rather than a
    // test failure.
    if (!history || history->openGraph(VxDb::kForRead, graph))
      return steps;
    graph->getAllNodes(ids);
    for (const VxDbEvalNodeId id : ids)
    {
      VxDbObject* node = nullptr;
      EXPECT_EQ(graph->getNode(id, VxDb::kForRead, node), 0);
      // Only the id is kept and the node is closed at once, so that callers can open the step
      // again for write.
      steps.append(node->objectId());
      node->close();
    }
    graph->close();
    return steps;
  }
  static Velt::ErrorStatus rebuild(const VxDbObjectId& solid, VxDbShEvaluateCallback* callback = nullptr)
  {
    // The temporary pointer lives until the end of the full expression, which keeps the solid open
    // for write throughout the evaluation.
    return imp(VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)).reevaluateHistory(true, callback);
  }
  // Sets the length of the box that is this step, and rebuilds the solid.
  static Velt::ErrorStatus resize(const VxDbObjectId& solid, int step, double length)
  {
    {
      // The index counts in the order of stepsOf and must name a box step. The inner block closes
      // the box before the rebuild starts.
      const VxDbObjectPointer<VxDbShBox> box(stepsOf(solid)[step], VxDb::kForWrite);
      EXPECT_TRUE(box);
      box->setLength(length);
    }
    return rebuild(solid);
  }

  std::unique_ptr<VxDbDatabase> drawing = std::make_unique<VxDbDatabase>();
};
