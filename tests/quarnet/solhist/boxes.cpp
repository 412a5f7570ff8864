// Tests of histories of boxes, explicit bodies and booleans.
#include "../modelledSolids.h"
#include "body/partMoves.h"
#include "kernel/kelOwner.h"
#include "recordedSolids.h"
#include "solhist/primitiveIndex.h"

namespace {

// Checks that a solid made of recorded steps can be changed and rebuilt through those steps, by
// comparing volumes, face counts and step classes with values worked out by hand. The tests make
// boxes centred on the origin, join them with combine, change one step with resize or directly,
// and then look at both the solid and the list from stepsOf. That list counts from 0, and a
// boolean appends the steps of its tool and then itself. The solids and their undo records share
// one drawing, so the order of operations decides what an undo takes back.
SolidShape shapeAt(const VxDbObjectId& id)
{
  return shapeOf(*VxDbObjectPointer<VxDb3dSolid>(id).object());
}

}   // namespace

TEST_F(RecordedSolids, BoxIsRebuiltFromItsSizes)
{
  const VxDbObjectId id = box(10, 4, 2);
  EXPECT_NEAR(volumeAt(id), 80, 1e-9);
  const VxArray<VxDbObjectId> steps = stepsOf(id);
  ASSERT_EQ(steps.length(), 1);
  EXPECT_EQ(steps[0].objectClass(), VxDbShBox::desc());
  // Step 0 gets the length 20 instead of 10, so the volume becomes 20 * 4 * 2 = 160.
  EXPECT_EQ(resize(id, 0, 20), 0);
  EXPECT_NEAR(volumeAt(id), 160, 1e-9);
}

TEST_F(RecordedSolids, BooleansJoinTwoHistories)
{
  // The pin of 4 x 4 x 20 passes through the cube and shares 4 * 4 * 10 = 160 with it, so the
  // union has 1000 + 320 - 160 = 1160. Its 16 faces are 6 of the cube and 5 on each protruding
  // end. `wider` is the volume once the pin has the length 6: 1000 + 480 - 240 = 1240 for the
  // union.
  const struct
  {
    VxDb::BoolOperType operation;
    double volume;
    int faces;
    double wider;
  } cases[] = {
    {VxDb::kBoolUnite, 1160, 16, 1240}, {VxDb::kBoolSubtract, 840, 10, 760}, {VxDb::kBoolIntersect, 160, 6, 240}};
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.operation);
    const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
    ASSERT_EQ(combine(a, c.operation, b), 0);
    EXPECT_NEAR(volumeAt(a), c.volume, 1e-9);
    EXPECT_EQ(shapeAt(a).faces, c.faces);
    const VxArray<VxDbObjectId> steps = stepsOf(a);
    ASSERT_EQ(steps.length(), 3);
    EXPECT_EQ(steps[0].objectClass(), VxDbShBox::desc());
    EXPECT_EQ(steps[2].objectClass(), VxDbShBoolean::desc());
    // The steps of the tool now belong to the history of a, so b stays behind as a solid without a
    // body and without steps.
    EXPECT_TRUE(VxDbObjectPointer<VxDb3dSolid>(b)->isNull());
    EXPECT_EQ(stepsOf(b).length(), 0);
    EXPECT_EQ(resize(a, 1, 6), 0);
    EXPECT_NEAR(volumeAt(a), c.wider, 1e-9);
  }
}

TEST_F(RecordedSolids, BodyWithoutHistoryEntersAsItIs)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20, false);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  EXPECT_EQ(stepsOf(a)[1].objectClass(), VxDbShBrep::desc());
  // The pin still shares 160 with the longer cube: 12 * 10 * 10 + 320 - 160 = 1360.
  EXPECT_EQ(resize(a, 0, 12), 0);
  EXPECT_NEAR(volumeAt(a), 1360, 1e-9);
}

TEST_F(RecordedSolids, StepBecomesAnExplicitBody)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  VxArray<VxDbFullSubentPath> paths;
  // Index 1 is the id of a node in the history, here the step of the cube, and not a position in
  // stepsOf.
  paths.append(VxDbFullSubentPath(a, VxDbSubentId(VxDb::kClassSubentType, 1, VxDbShHistoryNode::desc())));
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->convertToBrepAtSubentPaths(paths), 0);
  EXPECT_NEAR(volumeAt(a), 1160, 1e-9);
  const VxArray<VxDbObjectId> steps = stepsOf(a);
  ASSERT_EQ(steps.length(), 3);
  EXPECT_EQ(steps[0].objectClass(), VxDbShBox::desc());
  EXPECT_EQ(steps[2].objectClass(), VxDbShBrep::desc());
  VxDbEvalNodeId replaced = 0, replacing = 0;
  VxDbObjectPointer<VxDbShHistory>(historyOf(a))->getNodeReplacement(replaced, replacing);
  EXPECT_EQ(replaced, 1u);
  EXPECT_EQ(replacing, VxDbObjectPointer<VxDbShBrep>(steps[2])->nodeId());
  // Step 0 is now the pin, because the explicit body that replaced the cube is at the end of the
  // list. Changing the cube instead would give 760.
  EXPECT_EQ(resize(a, 0, 6), 0);
  EXPECT_NEAR(volumeAt(a), 1240, 1e-9);
}

TEST_F(RecordedSolids, TheOnlyStepBecomesAnExplicitBody)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(10, 10, 10);
  VxArray<VxDbFullSubentPath> paths;
  paths.append(VxDbFullSubentPath(a, VxDbSubentId(VxDb::kClassSubentType, 1, VxDbShHistoryNode::desc())));
  // The group makes the conversion one unit, so the single undo below takes back the whole of it.
  vxdbBeginUndoGroup(drawing.get());
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->convertToBrepAtSubentPaths(paths), 0);
  vxdbEndUndoGroup(drawing.get());
  const auto expectOne = [&](const VxRxClass* kind) {
    EXPECT_NEAR(volumeAt(a), 1000, 1e-9);
    ASSERT_EQ(stepsOf(a).length(), 1);
    EXPECT_EQ(stepsOf(a)[0].objectClass(), kind);
  };
  expectOne(VxDbShBrep::desc());
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  expectOne(VxDbShBox::desc());
  EXPECT_EQ(vxdbRedo(drawing.get()), 0);
  expectOne(VxDbShBrep::desc());
  EXPECT_EQ(rebuild(a), 0);
  expectOne(VxDbShBrep::desc());

  VxArray<VxDbFullSubentPath> top;
  // PrimitiveIndex counts steps from 1, so this is the top face of the first step of b.
  top.append(VxDbFullSubentPath(b, PrimitiveIndex::with(facesTowards(*::cube(), {0, 0, 1})[0], 1)));
  PartMove up;
  up.matrix = VxGeMatrix3d::translation({0, 0, 2});
  {
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(b), VxDb::kForWrite);
    BODY* made = nullptr;
    EXPECT_EQ(history->tweakLeafNode(top, up, made), 0);
    // The caller owns the body that tweakLeafNode returns, so KelOwner takes it over. Moving the
    // top up by 2 gives 10 * 10 * 12 = 1200.
    EXPECT_NEAR(::volumeOf(KelOwner<BODY>(made).get()), 1200, 1e-9);
  }
  EXPECT_EQ(rebuild(b), 0);
  EXPECT_NEAR(volumeAt(b), 1200, 1e-9);
  EXPECT_EQ(stepsOf(b)[0].objectClass(), VxDbShBrep::desc());
}

TEST_F(RecordedSolids, FailuresLeaveEverythingAlone)
{
  const VxDbObjectId a = box(10, 10, 10), small = box(4, 4, 4);
  // The small box lies inside a, so nothing would remain of it. Both solids must keep their body
  // and their one step.
  EXPECT_EQ(combine(small, VxDb::kBoolSubtract, a), Velt::NoFinalBody);
  EXPECT_NEAR(volumeAt(a), 1000, 1e-9);
  EXPECT_NEAR(volumeAt(small), 64, 1e-9);
  EXPECT_EQ(stepsOf(a).length() + stepsOf(small).length(), 2);
  EXPECT_EQ(resize(small, 0, 5), 0);
  EXPECT_NEAR(volumeAt(small), 80, 1e-9);
  const VxDbObjectId plain = box(4, 4, 4, false);
  EXPECT_EQ(combine(plain, VxDb::kBoolSubtract, a), Velt::NoFinalBody);
  EXPECT_EQ(stepsOf(plain).length(), 0);

  {
    // The pointer lives only in this block, so that the step is closed before the rebuild
    // evaluates it.
    VxDbObjectPointer<VxDbShBox>(stepsOf(a)[0], VxDb::kForWrite)->setLength(-5);
  }
  EvaluationLog log;
  EXPECT_EQ(rebuild(a, &log), Velt::NoFinalBody);
  EXPECT_EQ(log.calls, "started node:151 failed all:0 ");
  // A failed rebuild keeps the last valid body, although the step still has the negative length.
  EXPECT_NEAR(volumeAt(a), 1000, 1e-9);
  BODY* made = nullptr;

  VxDbShHistory empty;
  VxArray<VxDbFullSubentPath> face;
  face.append(VxDbFullSubentPath(a, PrimitiveIndex::with(VxDbSubentId(VxDb::kFaceSubentType, 1), 1)));
  EXPECT_EQ(empty.deleteAtLeafNode(VxArray<VxDbFullSubentPath>(), made), Velt::NoObject);
  EXPECT_EQ(empty.tweakLeafNode(face, PartMove(), made), Velt::InvalidInput);
}

// Markers can number 127 nodes at most: 64 boxes and 63 unions.
TEST_F(RecordedSolids, HistoriesEndWhereMarkersDo)
{
  const VxDbObjectId a = box(1, 1, 1);
  Velt::ErrorStatus status = Velt::Ok;
  int unions = 0;
  // After n unions a has 2n + 1 steps. The limit of 70 ends the loop if no error ever comes.
  for (; !status && unions < 70; ++unions)
  {
    const VxDbObjectId next = box(1, 1, 1);
    // Each box is half a unit further along than the one before, so it overlaps the row and the
    // union stays in one piece.
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(next, VxDb::kForWrite)
                ->transformBy(VxGeMatrix3d::translation({0.5 * (unions + 1), 0, 0})),
              0);
    status = combine(a, VxDb::kBoolUnite, next);
  }
  EXPECT_EQ(status, Velt::HistoryFull);
  // The counter also includes the attempt that failed: 63 unions succeed and fill 127 steps, and
  // the 64th is refused.
  EXPECT_EQ(unions, 64);
  EXPECT_EQ(stepsOf(a).length(), 127);
}

TEST_F(RecordedSolids, UndoAndRedo)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  for (int round = 0; round < 2; ++round)
  {
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(a), 1000, 1e-9);
    EXPECT_NEAR(volumeAt(b), 320, 1e-9);
    EXPECT_EQ(stepsOf(a).length(), 1);
    EXPECT_EQ(stepsOf(b).length(), 1);
    EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(a), 1160, 1e-9);
    EXPECT_EQ(stepsOf(a).length(), 3);
    EXPECT_EQ(stepsOf(b).length(), 0);
  }
  EXPECT_EQ(resize(a, 1, 6), 0);
  EXPECT_NEAR(volumeAt(a), 1240, 1e-9);

  // One undo takes back the boolean, as the loop above shows, so the first two of these three
  // belong to resize.
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(combine(b, VxDb::kBoolSubtract, a), 0) << "the tool has its last step again";
  // What remains of the pin are its two ends outside the cube: 4 * 4 * (20 - 10) = 160.
  EXPECT_NEAR(volumeAt(b), 160, 1e-9);
}

TEST_F(RecordedSolids, ErasedAndBack)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  const VxArray<VxDbObjectId> steps = stepsOf(a);
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->erase(), 0);
  for (const VxDbObjectId& step : steps)
    EXPECT_TRUE(step.isErased());
  // The third argument allows opening an erased solid. Its steps must come back with it under the
  // same ids.
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite, true)->erase(false), 0);
  ASSERT_EQ(stepsOf(a).length(), 3);
  EXPECT_EQ(stepsOf(a)[2], steps[2]);
  EXPECT_EQ(resize(a, 1, 6), 0);
  EXPECT_NEAR(volumeAt(a), 1240, 1e-9);
}
