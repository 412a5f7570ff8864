// Tests of unions, intersections and subtractions that follow their operands.
#include "../modelledSolids.h"
#include "assoc/actionValues.h"
#include "assoc/actions/dbAssocBoolOperActionBody.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocDrag.h"
#include "dbSymbolTables.h"
#include "followedCurves.h"
#include "liveCuts.h"
#include "region/dbRegion.h"
#include "throughFile.h"

namespace {

using Factory = VxDbAssocSurfaceActionFactory;

// Targets go into the first operand set and tools into the second. The boolean is created in a
// command, so the cut is normally done on return. If subtract() is called inside another command,
// the first run waits until that one ends.
class Booleans : public Actions
{
protected:
  void subtract(const VxDbObjectId& target, const VxDbObjectId& tool)
  {
    VxArray<VxDbObjectId> operands[2], actions;
    operands[0].append(target);
    operands[1].append(tool);
    command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
  }
};

bool isShown(const VxDbObjectId& id)
{
  return VxDbObjectPointer<VxDbEntity>(id)->visibility() == VxDb::kVisible;
}

}   // namespace

TEST_F(Booleans, FollowTheirOperands)
{
  // All tools are posted before the loop starts. The squares are 10 wide and shifted by 5:
  // together they cover 15 * 10 = 150 and share 5 * 10 = 50. Moving the tool by -2 leaves a shift
  // of 3, hence 130 and 70. The box takes 2 * 2 at first, then 1 * 1.
  const struct
  {
    VxDb::BoolOperType operation;
    VxDbObjectId tool;
    VxGeVector3d move;
    double before, after;
  } rows[] = {
    {VxDb::kBoolSubtract, postBox(drawing, 4, 4, 4), {-1, -1, 0}, 96, 99},
    {VxDb::kBoolUnite, post(drawing, square(5).release()), {-2, 0, 0}, 150, 130},
    {VxDb::kBoolIntersect, post(drawing, square(5).release()), {-2, 0, 0}, 50, 70},
  };
  for (const auto& row : rows)
  {
    SCOPED_TRACE(row.operation);
    const VxDbObjectId surface = post(drawing, square().release());
    edit<VxDbSurface>(surface, [](VxDbSurface& surface) { EXPECT_EQ(surface.setColorIndex(6), 0); });
    VxArray<VxDbObjectId> operands[2], actions;
    operands[0].append(surface);
    // Union and intersection take all their operands from the first set. A subtraction needs its
    // tool in the second.
    operands[row.operation == VxDb::kBoolSubtract ? 1 : 0].append(row.tool);
    command([&] { EXPECT_EQ(Factory::createBoolOperAction(row.operation, operands, actions), 0); });
    EXPECT_EQ(actions.length(), 3) << "two backups, and the boolean";
    EXPECT_NEAR(areaAt(surface), row.before, 1e-6);
    EXPECT_FALSE(isShown(row.tool));
    move(row.tool, row.move);
    EXPECT_NEAR(areaAt(surface), row.after, 1e-6);
    move(row.tool, -row.move);
    EXPECT_NEAR(areaAt(surface), row.before, 1e-6);
    // This undoes the move back, so the tool is in its moved place again. The redo returns to the
    // state from which the file checks below start.
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_NEAR(areaAt(surface), row.after, 1e-6);
    ASSERT_EQ(vxdbRedo(&drawing), 0);
    EXPECT_NEAR(areaAt(surface), row.before, 1e-6);

    // A user who shows all hidden entities also shows the tools. The boolean must still follow them.
    edit<VxDbEntity>(row.tool, [](VxDbEntity& tool) { EXPECT_EQ(tool.setVisibility(VxDb::kVisible), 0); });
    ASSERT_FALSE(row.tool.isErased());
    for (const bool asText : {false, true})
    {
      const VxString path = file("booleans");
      VxDbDatabase read(false);
      ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
      // The move is made in the drawing that was read, which shows that the boolean still works
      // there. The original stays as it was, so both formats start from the same state.
      vxdbBeginUndoGroup(&read);
      VxDbObjectPointer<VxDbEntity>(counterpart(read, row.tool), VxDb::kForWrite)
        ->transformBy(VxGeMatrix3d::translation(row.move));
      vxdbEndUndoGroup(&read);
      EXPECT_NEAR(areaAt(counterpart(read, surface)), row.after, 1e-6) << asText;
    }

    // Without the boolean the target gets back its full area and its own colour, loses its backup
    // action, and the tool shows again.
    erase(actions.last());
    EXPECT_NEAR(areaAt(surface), 100, 1e-6);
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(surface)->colorIndex(), 6) << "not that of new ones";
    EXPECT_TRUE(writersOn(surface).empty());
    EXPECT_TRUE(isShown(row.tool));
  }
}

TEST_F(Booleans, ToolsShowAgainWhenNobodyUsesThem)
{
  const VxDbObjectId tool = postBox(drawing, 4, 4, 4);
  VxArray<VxDbObjectId> actions[2];
  // Two targets share one tool. It must stay hidden as long as one of the two booleans uses it, so
  // erasing the first is not enough. Undoing the second erasure must hide it again.
  for (const int i : {0, 1})
  {
    VxArray<VxDbObjectId> operands[2];
    operands[0].append(post(drawing, square(0, i).release()));
    operands[1].append(tool);
    command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions[i]), 0); });
  }
  erase(actions[0].last());
  EXPECT_FALSE(isShown(tool));
  erase(actions[1].last());
  EXPECT_TRUE(isShown(tool));
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_FALSE(isShown(tool));
}

// Setting up an action with other operands restores the old ones, and uses the new ones at once.
TEST_F(Booleans, MayGetOtherOperands)
{
  const VxDbObjectId surface = post(drawing, square().release()), first = postBox(drawing, 4, 4, 4),
                     second = postBox(drawing, 2, 2, 2), other = post(drawing, square(0, 0.5).release());
  VxArray<VxDbObjectId> operands[2], actions;
  operands[0].append(surface);
  operands[1].append(first);
  command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
  // Exactly one of the two boxes is in use at a time, so the other must be visible.
  const auto expectAreas = [&](double area, double otherArea, bool usesFirst) {
    EXPECT_NEAR(areaAt(surface), area, 1e-6);
    EXPECT_NEAR(areaAt(other), otherArea, 1e-6);
    EXPECT_EQ(isShown(first), !usesFirst);
    EXPECT_EQ(isShown(second), usesFirst);
  };
  expectAreas(96, 100, true);
  // Sets up the same action again with whatever the operand sets hold at the moment of the call.
  // The sets are captured by reference, so the test changes an entry and then calls this.
  const auto setUp = [&] {
    edit<VxDbAssocBoolOperActionBody>(
      VxDbAssocAction::actionBody(actions.last()),
      [&](VxDbAssocBoolOperActionBody& body) { EXPECT_EQ(body.setup(VxDb::kBoolSubtract, operands), 0); });
  };
  // The smaller box reaches to 1 in x and y, so it takes 1 from the surface instead of 4, and the
  // first box shows again.
  operands[1][0] = second;
  setUp();
  expectAreas(99, 100, false);
  // The old target must be restored to 100 while the new one loses 1.
  operands[0][0] = other;
  setUp();
  expectAreas(100, 99, false);
  // The box now spans 1 to 3 in y and lies fully over the target in that direction, so it takes 1
  // * 2.
  move(second, {0, 2, 0});
  expectAreas(100, 98, false);
  operands[0][0] = surface;
  setUp();
  expectAreas(98, 100, false);
  // Three setups and one move have followed the first boolean, so four undo steps lead back to its
  // result.
  for (int i = 0; i < 4; ++i)
    ASSERT_EQ(vxdbUndo(&drawing), 0);
  expectAreas(96, 100, true);
}

// Uniting two surfaces that follow lines leaves the action of either alive: both lines can still be changed.
TEST_F(Booleans, OperandsMayFollowCurves)
{
  VxDbObjectId lines[2], surfaces[2];
  // The surfaces span 0 to 10 and 5 to 15 in x, so their union measures 150. The first of them
  // receives the result.
  for (const int i : {0, 1})
  {
    lines[i] = post(drawing, new VxDbLine({5.0 * i, 0, 0}, {5.0 * i + 10, 0, 0}));
    surfaces[i] = FollowedCurves::extrude(drawing, lines[i], {0, 10, 0});
  }
  VxArray<VxDbObjectId> operands[2], actions;
  operands[0] = listOf({surfaces[0], surfaces[1]});
  command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolUnite, operands, actions), 0); });
  EXPECT_NEAR(areaAt(surfaces[0]), 150, 1e-6);
  // The union now spans 0 to 18, and after the next change -2 to 18. With the height of 10 that
  // gives 180 and 200. Either line has to be evaluated through its own extrusion before the union
  // runs.
  command([&] { VxDbObjectPointer<VxDbLine>(lines[1], VxDb::kForWrite)->setEndPoint({18, 0, 0}); });
  EXPECT_NEAR(areaAt(surfaces[0]), 180, 1e-6);
  command([&] { VxDbObjectPointer<VxDbLine>(lines[0], VxDb::kForWrite)->setStartPoint({-2, 0, 0}); });
  EXPECT_NEAR(areaAt(surfaces[0]), 200, 1e-6);
}

// A boolean does not change its tool, so a tool on a locked layer still cuts.
TEST_F(Booleans, TheToolMayLieOnALockedLayer)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), tool = postBox(drawing, 4, 4, 4),
                     surface = FollowedCurves::extrude(drawing, line, {0, 10, 0});
  VxArray<VxDbObjectId> operands[2], actions;
  operands[0].append(surface);
  operands[1].append(tool);
  // The order matters: the boolean is set up while the tool can still be hidden, and the tool gets
  // its new layer before that is locked. All this happens in one command, so the first cut already
  // runs with a locked tool.
  command([&] {
    EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0);
    auto* const layer = new VxDbLayerTableRecord;
    layer->setName(L"Tools");
    EXPECT_EQ(VxDbObjectPointer<VxDbLayerTable>(drawing.layerTableId(), VxDb::kForWrite)->add(layer), 0);
    EXPECT_EQ(VxDbObjectPointer<VxDbEntity>(tool, VxDb::kForWrite)->setLayer(L"Tools"), 0);
    layer->setIsLocked(true);
    layer->close();
  });
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  // A tool on a locked layer cannot be hidden. So the setup of a boolean with this tool must fail and leave it as it
  // was.
  edit<VxDbAssocBoolOperActionBody>(
    VxDbAssocAction::actionBody(actions.last()),
    [&](VxDbAssocBoolOperActionBody& body) { EXPECT_NE(body.setup(VxDb::kBoolSubtract, operands), 0); });
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  // The extrusion grows to 120 and the locked box still takes its 4, so the refused setup has not
  // harmed the boolean.
  command([&] { VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setEndPoint({12, 0, 0}); });
  EXPECT_NEAR(areaAt(surface), 116, 1e-6);
}

// An offset of a surface that has both an action and a boolean must start from the result of the boolean.
TEST_F(Booleans, LaterActionsStartFromTheResult)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
  const VxDbObjectId surface = FollowedCurves::extrude(drawing, line, {0, 10, 0}), tool = postBox(drawing, 4, 4, 4);
  const VxDbObjectId offset = post(drawing, square().release());
  VxDbObjectId action;
  subtract(surface, tool);
  // Offsetting a flat surface does not change its area, so the offset shows which shape it started
  // from: 96 with the cut, 100 without it.
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, surface, 1, action, true), 0); });
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  EXPECT_NEAR(areaAt(offset), 96, 1e-6);
  move(tool, {-1, -1, 0});
  EXPECT_NEAR(areaAt(offset), 99, 1e-6);
}

// The offset only gives the faces of the cone persistent names. That is no change, so the cone's actions must stay up
// to date.
TEST_F(Booleans, AreUpToDateAfterLaterActions)
{
  VxDbSweepOptions tapered;
  tapered.setDraftAngle(0.1);
  const VxDbObjectId circle = post(drawing, new VxDbCircle({0, 0, 0}, {0, 0, 1}, 4)), tool = postBox(drawing, 2, 20, 2);
  const VxDbObjectId cone = FollowedCurves::extrude(drawing, circle, {0, 0, 5}, tapered);
  const VxDbObjectId offset = post(drawing, square().release());
  VxDbObjectId action;
  subtract(cone, tool);
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, cone, 0.5, action, true), 0); });
  // This goes through all actions that write to the cone. If naming the faces counted as a change,
  // one of them would be waiting for another evaluation.
  for (const VxDbObjectId& writer : writersOn(cone))
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocAction>(writer)->status(), VxDbAssocStatus::upToDate);
}

// The offsets were made before the surface was cut. Erasing the surface's line ends its action and the boolean, and
// then the offsets must follow the cut surface.
TEST_F(Booleans, LeaveTheResultToOffsetsOfAnEarlierShape)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), tool = postBox(drawing, 4, 4, 4);
  const VxDbObjectId surface = FollowedCurves::extrude(drawing, line, {0, 10, 0});
  const VxDbObjectId offsets[] = {post(drawing, square().release()), post(drawing, square().release())};
  VxDbObjectId action;
  // The offsets are made in separate commands, and both must later switch to the new shape, not
  // just the first.
  for (const VxDbObjectId& offset : offsets)
    command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, surface, 1, action, true), 0); });
  subtract(surface, tool);
  // The cut comes after the offsets in the chain, so they still show the uncut 100.
  EXPECT_NEAR(areaAt(offsets[0]), 100, 1e-6);
  erase(line);
  for (const VxDbObjectId& offset : offsets)
    EXPECT_NEAR(areaAt(offset), 96, 1e-6);
}

TEST_F(Booleans, StayWhenAnEarlierFilletIsMadeAnew)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})),
                     edge = post(drawing, new VxDbLine({0, 0, 0}, {0, 10, 0})), tool = postBox(drawing, 4, 4, 4),
                     fillet = post(drawing, square().release());
  const VxDbObjectId floor = FollowedCurves::extrude(drawing, line, {0, 10, 0}),
                     wall = FollowedCurves::extrude(drawing, edge, {0, 0, 10});
  VxDbObjectId action;
  // The points pick the sides that are kept: one on the floor, one on the wall. The radius of 2
  // trims the floor to x from 2 to 10, which leaves 80.
  command([&] {
    EXPECT_EQ(Factory::createFilletSurfaceAction(fillet, floor, {6, 5, 0}, wall, {0, 5, 6}, 2, VxDb::kTrimBoth, {},
                                                 action, true),
              0);
  });
  // The box now spans 8 to 12 in x and y, and so takes 2 * 2 from the far corner of the trimmed
  // floor.
  move(tool, {10, 10, 0});
  subtract(floor, tool);
  EXPECT_NEAR(areaAt(floor), 76, 1e-6);
  // The longer line rebuilds the floor, the fillet trims it again, and then the box cuts it: 9 *
  // 10 - 3 * 2 = 84. If the trim were lost, 104 would remain.
  command([&] { VxDbObjectPointer<VxDbLine>(line, VxDb::kForWrite)->setEndPoint({11, 0, 0}); });
  EXPECT_NEAR(areaAt(floor), 84, 1e-6);
}

TEST_F(Booleans, EndWithTheirTarget)
{
  VxArray<VxDbObjectId> operands[2], actions;
  // With empty operand sets nothing may be created, not even a backup.
  EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolUnite, operands, actions), Velt::InvalidInput);
  EXPECT_TRUE(actions.isEmpty());
  const VxDbObjectId surface = post(drawing, square().release()), tool = postBox(drawing, 4, 4, 4);
  operands[0].append(surface);
  operands[1].append(tool);
  command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
  const VxDbObjectPointer<VxDbAssocBoolOperActionBody> body(VxDbAssocAction::actionBody(actions.last()));
  VxArray<VxDbObjectId> sets[2];
  EXPECT_EQ(body->getEntitySets(sets), 0);
  EXPECT_EQ(sets[0].first(), surface);
  EXPECT_EQ(sets[1].first(), tool);
  // A boolean cannot go on without its only tool. It ends, and the target is restored to its full
  // area.
  erase(tool);
  EXPECT_TRUE(actions.last().isErased());
  EXPECT_NEAR(areaAt(surface), 100, 1e-6);
}

TEST_F(Booleans, ValuesAreSetThroughTheResult)
{
  const VxDbObjectId surface = post(drawing, square().release()), tool = postBox(drawing, 4, 4, 4);
  VxDbEvalVariant value(2.0);
  const VxDbFullSubentPath whole(surface, VxDbSubentId::kNull);
  // A path without an entity is invalid input, while an entity that no action has made gives an
  // error of its own.
  EXPECT_EQ(vxdbSetAssocActionValueParam(VxDbFullSubentPath(), L"Depth", L"", value, 0, 6, -1, nullptr),
            Velt::InvalidInput);
  EXPECT_EQ(vxdbSetAssocActionValueParam(whole, L"Depth", L"", value, 0, 6, -1, nullptr), Velt::NoCreationAction);
  VxDbObjectId cut;
  command([&] { cut = LiveCut::make(surface, tool); });
  // The index 0 and the class select the cut among the actions on the surface. The value is
  // assigned anew on each call, because the function also writes its result into it.
  const auto set = [&](double number, const wchar_t* expression = L"") {
    value = VxDbEvalVariant(number);
    return vxdbSetAssocActionValueParam(whole, L"Depth", expression, value, 0, 6, 0, LiveCut::desc());
  };
  // Reads the depth from the action itself and not from the variant that was passed in. The result
  // is 0 if the parameter holds no number, and set() refuses 0 as a depth, so the two cannot be
  // confused.
  const auto depth = [&] {
    VxDbEvalVariant found;
    VxString expression, evaluator;
    double number = 0;
    VxDbObjectPointer<VxDbAssocActionBody>(VxDbAssocAction::actionBody(cut))
      ->getValueParam(L"Depth", found, expression, evaluator);
    return found.getNumber(number) ? number : 0;
  };
  EXPECT_EQ(set(2), 0);
  EXPECT_EQ(depth(), 2);
  EXPECT_EQ(set(-1), Velt::InvalidInput);
  EXPECT_EQ(set(0), Velt::InvalidInput);
  // The expression takes precedence over the number: 2 - 5 gives -3 and is refused, although the
  // number 1 would be valid. The earlier depth of 2 must survive all the refusals.
  EXPECT_EQ(set(1, L"2 - 5"), Velt::InvalidInput);
  EXPECT_EQ(depth(), 2);
  // Again the expression counts and not the number 1. Its result of 6 is stored and also handed
  // back in the variant.
  EXPECT_EQ(set(1, L"2 * 3"), 0);
  EXPECT_EQ(depth(), 6);
  EXPECT_EQ(*value.get<double>(), 6) << "what was really set";
}

TEST_F(Booleans, ShowOnCopiesWhatADragMakes)
{
  const VxDbObjectId surface = post(drawing, square().release()), tool = postBox(drawing, 4, 4, 4);
  subtract(surface, tool);
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  host.setWorkingDatabase(&drawing);
  const auto away = [](VxDbEntity& entity) { entity.transformBy(VxGeMatrix3d::translation({-1, -1, 0})); };
  for (const Int16 option : {0, 2})
  {
    SCOPED_TRACE(option);
    const DragSetting setting(option);
    {
      // This session is dropped without a call of end(), so nothing of it may reach the drawing.
      // The inner scope ends it before the next evaluation.
      VxDbAssocDragSession drag(listOf({tool}));
      // Both samples apply the same move and must give the same result, so a sample starts from
      // the original place of the tool. If the moves added up, the box would end at 0 after the
      // second and the area would be 100.
      for (int i = 0; i < 2; ++i)
      {
        drag.sample(away);
        const auto* const image = VxDbSurface::cast(drag.image(surface));
        // Only option 2 yields an image of the cut surface. Without one, the area check below
        // compares 99 with itself and passes.
        EXPECT_EQ(image != nullptr, option == 2);
        EXPECT_NEAR(image ? areaOf(*image) : 99, 99, 1e-6);
        EXPECT_NEAR(areaAt(surface), 96, 1e-6);
      }
    }
    VxDbAssocManager::evaluateTopLevelNetwork(&drawing);
    EXPECT_NEAR(areaAt(surface), 96, 1e-6) << "nothing has happened";
    VxDbAssocDragSession drag(listOf({tool}));
    drag.sample(away);
    // Ending the drag applies the move to the real tool. The surface then follows, and one undo
    // takes back the whole drag.
    drag.end(away);
    EXPECT_NEAR(areaAt(surface), 99, 1e-6);
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  }
  host.setWorkingDatabase(nullptr);
}

// One boolean subtracts several tools, which need not touch each other.
TEST_F(Booleans, OfSolids)
{
  // The history setting comes before the box is created, because a box that is made earlier would
  // not be recorded as a step. The solid is closed before its id is used elsewhere.
  const auto addBox = [&](double size, double shift, bool isRecorded) {
    auto* const solid = new VxDb3dSolid;
    EXPECT_EQ(vxdbPostToDb(solid, &drawing), 0);
    EXPECT_EQ(solid->setRecordHistory(isRecorded), 0);
    EXPECT_EQ(solid->createBox(size, size, size), 0);
    EXPECT_EQ(solid->transformBy(VxGeMatrix3d::translation({shift, shift, shift})), 0);
    EXPECT_EQ(solid->close(), 0);
    return solid->objectId();
  };
  for (const bool isRecorded : {false, true})
  {
    SCOPED_TRACE(isRecorded);
    const VxDbObjectId target = addBox(10, 0, isRecorded), sheet = post(drawing, square().release());
    const VxDbObjectId tools[] = {addBox(4, 5, isRecorded), addBox(4, -5, isRecorded)};
    VxArray<VxDbObjectId> operands[2], actions;
    operands[0].append(target);
    operands[1] = listOf({tools[0], tools[1]});
    command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
    // Both tools reach 2 into opposite corners of the cube: 1000 - 8 - 8 = 984. After the move the
    // first reaches in by just 1: 1000 - 1 - 8 = 991.
    EXPECT_NEAR(volumeAt(target), 984, 1e-6);
    move(tools[0], {1, 1, 1});
    EXPECT_NEAR(volumeAt(target), 991, 1e-6);
    if (isRecorded)
    {
      VxDb3dSolid* larger = nullptr;
      // The lambda keeps a pointer to the solid that the session hands to it, so that the sample
      // can be measured afterwards. In end() it receives the solid again and applies the same
      // change.
      const auto enlarge = [&](VxDbEntity& solid) {
        larger = VxDb3dSolid::cast(&solid);
        EXPECT_EQ(larger->createBox(12, 12, 12), 0);
      };
      VxDbAssocDragSession drag(listOf({target}));
      drag.sample(enlarge);
      // The larger cube ends at 6 and -6. The first tool begins at 4 and takes 2 * 2 * 2, the
      // second ends at -3 and takes 3 * 3 * 3. The cut must already show during the drag.
      EXPECT_NEAR(shapeOf(*larger).volume, 1728 - 8 - 27, 1e-6);
      drag.end(enlarge);
      EXPECT_NEAR(volumeAt(target), 1728 - 8 - 27, 1e-6);
      ASSERT_EQ(vxdbUndo(&drawing), 0);
    }
    erase(actions.last());
    EXPECT_NEAR(volumeAt(target), 1000, 1e-6);
    EXPECT_TRUE(isShown(tools[0]) && isShown(tools[1]));

    operands[0][0] = sheet;
    // The second box spans 8 to 12 in z as well, so at first it does not touch the sheet and takes
    // nothing. After the move below it takes 2 * 2 and leaves 92.
    operands[1] = listOf({addBox(4, 0, isRecorded), addBox(4, 10, isRecorded)});
    command([&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
    EXPECT_NEAR(areaAt(sheet), 96, 1e-6);
    move(operands[1][1], {0, 0, -10});
    EXPECT_NEAR(areaAt(sheet), 92, 1e-6);
  }
}

// The next evaluation would undo a change that was made to a solid by hand, so such a change ends the boolean that cuts
// the solid. Booleans that use the solid as a tool continue.
TEST_F(Booleans, EndWhenTheirSolidIsEdited)
{
  const auto side = [](VxDb3dSolid& solid) {
    SubentIds ids;
    ids.add(faceAt(solid, {5, 0, 0}));
    return ids;
  };
  const auto drill = [](VxDb3dSolid& solid) {
    return solid.booleanOper(VxDb::kBoolSubtract, box(1, 1, 20, {3, 3, 0}).get());
  };
  // Rounding a vertical edge of length 10 with radius 1 removes (1 - pi / 4) * 10, which is the
  // growth of -10 + 2.5 * pi in the table.
  const auto round = [](VxDb3dSolid& solid) {
    const VxGePoint3d middle(5, 5, 0);
    return solid.filletEdges(edgesAt(solid, &middle), listOf({1.0}), listOf({0.0}), listOf({0.0}));
  };
  // The growth is counted from 960, the volume after the cut. Slicing keeps half of it, so it
  // loses 480. Setting the body of a whole cube adds the 40 of the hole. Uniting the solid into
  // another one empties it.
  const struct
  {
    const char* name;
    double growth;
    std::function<Velt::ErrorStatus(VxDb3dSolid&)> edit;
    bool isRecorded = false;
  } rows[] = {
    {"drill", -10, drill},
    {"drill, recorded", -10, drill, true},
    {"add apart", 1,
     [&](VxDb3dSolid& solid) {
       const VxDbObjectPointer<VxDb3dSolid> other(post(drawing, box(1, 1, 1, {8, 0, 0}).release()), VxDb::kForWrite);
       return solid.booleanOper(VxDb::kBoolUnite, other.object());
     }},
    {"round", -10 + 2.5 * pi, round},
    {"round, recorded", -10 + 2.5 * pi, round, true},
    {"slice", -480,
     [](VxDb3dSolid& solid) {
       VxDb3dSolid* other = nullptr;
       return solid.getSlice(VxGePlane({0, 0, 0}, {1, 0, 0}), false, other);
     }},
    {"extrude", 100, [&](VxDb3dSolid& solid) { return solid.extrudeFaces(side(solid), 1, 0); }},
    {"set", 40, [](VxDb3dSolid& solid) { return solid.setKELBody(cube()->KELBodyCopy()); }},
    {"use up", -960, [](VxDb3dSolid& solid) { return cube()->booleanOper(VxDb::kBoolUnite, &solid); }},
  };
  for (const auto& row : rows)
  {
    SCOPED_TRACE(row.name);
    const VxDbObjectId solid = postBox(drawing, 10, 10, 10), tool = postBox(drawing, 2, 2, 20),
                       mould = postBox(drawing, 20, 20, 20);
    // The solid is the target of the first boolean and the tool of the second. So an edit of it
    // must end the first and keep the second.
    subtract(solid, tool);
    subtract(mould, solid);
    // The mould must match the solid in every state, so its volume is what remains of 8000. The
    // visibility of the tool shows whether the first boolean still lives.
    const auto expect = [&](double volume, bool isLive) {
      EXPECT_NEAR(volumeAt(solid), volume, 1e-6);
      EXPECT_NEAR(volumeAt(mould), 8000 - volume, 1e-6);
      EXPECT_EQ(isShown(tool), !isLive);
    };
    // An edit that fails, or one that finds nothing to do, must not end the boolean.
    edit<VxDb3dSolid>(solid, [&](VxDb3dSolid& solid) {
      EXPECT_NE(solid.offsetFaces(side(solid), -20), 0);
      EXPECT_EQ(solid.cleanBody(), 0) << "there is nothing to clean";
    });
    expect(960, true);
    edit<VxDb3dSolid>(solid, [&](VxDb3dSolid& solid) {
      EXPECT_EQ(solid.setRecordHistory(row.isRecorded), 0);
      EXPECT_EQ(row.edit(solid), 0);
    });
    expect(960 + row.growth, false);
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    expect(960, true);
    ASSERT_EQ(vxdbRedo(&drawing), 0);
    // After the redo the boolean is ended again, so moving its former tool changes nothing.
    move(tool, {5, 0, 0});
    expect(960 + row.growth, false);
    // The two steps are the move of the tool and the redone edit. After that the boolean must be
    // alive: at x from 4 to 6 the tool overlaps the solid by half and takes 1 * 2 * 10, leaving
    // 980.
    for (int i = 0; i < 2; ++i)
      ASSERT_EQ(vxdbUndo(&drawing), 0);
    move(tool, {5, 0, 0});
    expect(980, true);
  }
}

// The faces of a tool can be painted, also those that an edit by hand has added.
TEST_F(Booleans, TheirToolsCanBePainted)
{
  const VxDbObjectId mould = postBox(drawing, 20, 20, 20), tool = postBox(drawing, 10, 10, 10);
  subtract(mould, tool);
  edit<VxDb3dSolid>(
    tool, [](VxDb3dSolid& tool) { EXPECT_EQ(tool.booleanOper(VxDb::kBoolSubtract, box(2, 2, 20).get()), 0); });
  // The first place is on an outer side, the second on the wall of the drilled hole.
  for (const VxGePoint3d& place : {VxGePoint3d(5, 0, 0), {1, 0, 0}})
  {
    edit<VxDb3dSolid>(tool, [&](VxDb3dSolid& tool) {
      EXPECT_EQ(tool.setSubentColor(faceAt(tool, place), VxCmColor::fromIndex(5)), 0);
    });
    // The colour is read in a second edit, after the command that painted the face has ended, so
    // it must have survived the evaluation.
    edit<VxDb3dSolid>(tool, [&](VxDb3dSolid& tool) {
      VxCmColor color;
      EXPECT_EQ(tool.getSubentColor(faceAt(tool, place), color), 0);
      EXPECT_EQ(color.colorIndex(), 5);
    });
  }
}

// A colour that is set after the cut must also be set in the backup from which the cut starts, otherwise the next
// evaluation loses it.
TEST_F(Booleans, TheirTargetsCanBePainted)
{
  const VxDbSubentId face(VxDb::kFaceSubentType, 1);
  // The pointer argument serves just to pass the entity type and is never followed, so null will
  // do.
  const auto check = [&](auto* kind, const VxDbObjectId& target, const VxDbObjectId& tool) {
    using Entity = std::remove_pointer_t<decltype(kind)>;
    const auto paint = [&] {
      edit<Entity>(target, [&](Entity& entity) { EXPECT_EQ(entity.setSubentColor(face, VxCmColor::fromIndex(5)), 0); });
    };
    // Fails to find paint both when the face has no colour of its own and when it has a different
    // one. The colour function returns 0 on success, hence the negation.
    const auto expectPaint = [&](bool isThere) {
      VxCmColor color;
      const bool isFound = !VxDbObjectPointer<Entity>(target)->getSubentColor(face, color);
      EXPECT_EQ(isFound && color.colorIndex() == 5, isThere);
    };
    subtract(target, tool);
    paint();
    expectPaint(true);
    // The undo must take the paint from the backup as well. Moving the tool forces a new cut,
    // which would bring the colour back if the backup still had it.
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    move(tool, {1, 0, 0});
    expectPaint(false);
    paint();
    move(tool, {1, 0, 0});
    expectPaint(true);
    // Colouring the whole entity also clears the colours of its faces, and this must reach the
    // backup, too.
    edit<Entity>(target, [](Entity& entity) { EXPECT_EQ(entity.setColorIndex(3), 0); });
    move(tool, {1, 0, 0});
    expectPaint(false);
    paint();
    // With false the colours of the faces are kept. The last writer is the boolean, so erasing it
    // restores the target from the backup, where the paint must be found.
    edit<Entity>(target, [](Entity& entity) { EXPECT_EQ(entity.setColorIndex(4, false), 0); });
    erase(writersOn(target).back());
    expectPaint(true);
  };
  VxDb3dSolid* const solid = nullptr;
  VxDbSurface* const surface = nullptr;
  const VxDbObjectId target = post(drawing, cube().release());
  // The tool is a copy of the target, so the faces of both have the same persistent names.
  const VxDbObjectId copy = post(drawing, VxDbEntity::cast(VxDbObjectPointer<VxDb3dSolid>(target)->clone()));
  // The tool's face gets a colour of its own, so a mix-up of the equal names would show as 7
  // instead of 5.
  edit<VxDb3dSolid>(copy, [&](VxDb3dSolid& copy) { EXPECT_EQ(copy.setSubentColor(face, VxCmColor::fromIndex(7)), 0); });
  move(copy, {5, 5, -5});
  check(solid, target, copy);
  check(surface, post(drawing, square().release()), postBox(drawing, 4, 4, 40));
  // The offset consists of a floor and a wall, and the cut removes the wall.
  const VxDbObjectId input = post(drawing, squareWithWall().release()), offset = post(drawing, square().release());
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, input, 1, action, true), 0); });
  const VxDbObjectId tool = postBox(drawing, 10, 40, 40);
  // The box ends at x = 0.5 at first and, after the three moves in check(), at 3.5.
  move(tool, {-4.5, 0, 0});
  check(surface, offset, tool);
}

// Before each cut, a solid with a history is rebuilt from its steps, if it has any. Either way there must be only one
// hole.
TEST_F(Booleans, CutOneHoleInASolidThatRecords)
{
  for (const bool hasSteps : {true, false})
  {
    SCOPED_TRACE(hasSteps);
    const VxDbObjectId solid = post(drawing, new VxDb3dSolid), tool = postBox(drawing, 2, 2, 20);
    // History that is switched on before the box is created records it as a step. Switched on
    // afterwards, it leaves a solid that records but has no steps from which to rebuild.
    edit<VxDb3dSolid>(solid, [=](VxDb3dSolid& solid) {
      EXPECT_EQ(solid.setRecordHistory(hasSteps), 0);
      EXPECT_EQ(solid.createBox(10, 10, 10), 0);
      EXPECT_EQ(solid.setRecordHistory(true), 0);
    });
    subtract(solid, tool);
    // A colour change is no change of shape, so the boolean goes on. The moved tool then overlaps
    // by half, which leaves 1000 - 20. A second hole beside the old one would give 940.
    edit<VxDb3dSolid>(solid, [](VxDb3dSolid& solid) { EXPECT_EQ(solid.setColorIndex(1), 0); });
    move(tool, {5, 0, 0});
    EXPECT_NEAR(volumeAt(solid), 980, 1e-6);
    // Offsetting a face is not recorded as a step, so it ends the boolean: the hole stays, and the tool is shown again.
    edit<VxDb3dSolid>(solid, [](VxDb3dSolid& solid) {
      SubentIds side;
      side.add(faceAt(solid, {-5, 0, 0}));
      EXPECT_EQ(solid.offsetFaces(side, 1), 0);
    });
    EXPECT_TRUE(isShown(tool));
    // The side added 10 * 10 * 1 to the 980. The boolean has ended, so the tool no longer cuts
    // when it returns to the middle.
    move(tool, {-5, 0, 0});
    EXPECT_NEAR(volumeAt(solid), 1080, 1e-6);
    // This takes back the move and the offset, so the boolean is alive again with the tool still
    // at x = 5.
    for (int i = 0; i < 2; ++i)
      ASSERT_EQ(vxdbUndo(&drawing), 0);
    move(tool, {-5, 0, 0});
    EXPECT_NEAR(volumeAt(solid), 960, 1e-6);
    // A solid that is created anew is cut again, at its new position. A body that is set from outside may already have
    // the hole, so it ends the boolean.
    edit<VxDb3dSolid>(solid, [](VxDb3dSolid& solid) {
      EXPECT_EQ(solid.createBox(12, 12, 12), 0);
      EXPECT_EQ(solid.transformBy(VxGeMatrix3d::translation({6, 0, 0})), 0);
    });
    // The new box spans 0 to 12 in x, and the tool reaches 1 into it: 1728 - 1 * 2 * 12 = 1704.
    EXPECT_NEAR(volumeAt(solid), 1704, 1e-6);
    ASSERT_EQ(vxdbUndo(&drawing), 0);
    edit<VxDb3dSolid>(solid, [](VxDb3dSolid& solid) { EXPECT_EQ(solid.setKELBody(solid.KELBodyCopy()), 0); });
    // The old hole is now part of the body. If the boolean were still alive, the moved tool would
    // cut away more and leave less than 960.
    move(tool, {3, 0, 0});
    EXPECT_NEAR(volumeAt(solid), 960, 1e-6);
    // Setting the body has removed the steps of the solid.
    subtract(solid, tool);
    edit<VxDb3dSolid>(solid,
                      [](VxDb3dSolid& solid) { EXPECT_EQ(solid.cleanBody(), 0) << "there is nothing to clean"; });
    // The new boolean cuts a second hole at x = 3. Moving the tool out of the solid must close
    // just that one and keep the first.
    move(tool, {20, 0, 0});
    EXPECT_NEAR(volumeAt(solid), 960, 1e-6);
  }
}

// Erasing the boolean also removes its hole, even if the solid is moved and painted in the same command.
TEST_F(Booleans, TakeTheirCutsWithThem)
{
  const VxDbObjectId solid = postBox(drawing, 10, 10, 10);
  subtract(solid, postBox(drawing, 2, 2, 20));
  // The edits come after the erasure but before the evaluation, so restoring the uncut body must
  // not throw away the move: the solid ends at 5 + 1 = 6 and has no hole.
  command([&] {
    VxDbObjectPointer<VxDbAssocAction>(writersOn(solid).back(), VxDb::kForWrite)->erase();
    const VxDbObjectPointer<VxDb3dSolid> open(solid, VxDb::kForWrite);
    EXPECT_EQ(open->setColorIndex(3), 0);
    EXPECT_EQ(open->transformBy(VxGeMatrix3d::translation({1, 0, 0})), 0);
  });
  EXPECT_NEAR(volumeAt(solid), 1000, 1e-6);
  EXPECT_NEAR(extentsOf(solid).maxPoint().x, 6, 1e-3);
  EXPECT_TRUE(writersOn(solid).empty());
}

TEST_F(Booleans, StartFromWhatIsEditedBeforeTheirFirstRun)
{
  const VxDbObjectId solid = postBox(drawing, 10, 10, 10), tool = postBox(drawing, 2, 2, 20);
  // The outer command delays the evaluation, so the solid is drilled before the boolean has run
  // once. The drilled hole must therefore enter the backup instead of ending the boolean: 1000 -
  // 10 - 40 = 950.
  command([&] {
    subtract(solid, tool);
    edit<VxDb3dSolid>(solid, [](VxDb3dSolid& solid) {
      EXPECT_EQ(solid.booleanOper(VxDb::kBoolSubtract, box(1, 1, 20, {3, 3, 0}).get()), 0);
    });
  });
  EXPECT_NEAR(volumeAt(solid), 950, 1e-6);
  // The tool takes just 20 now, and the drilled hole remains: 1000 - 10 - 20 = 970.
  move(tool, {5, 0, 0});
  EXPECT_NEAR(volumeAt(solid), 970, 1e-6);
}

TEST_F(Booleans, OfRegions)
{
  // The caller owns the region that is returned and must post it to a drawing or delete it.
  const auto disk = [](double x, double radius) {
    VxDbCircle outline({x, 0, 0}, VxGeVector3d::kZAxis, radius);
    VxArray<VxDbRegion*> made;
    EXPECT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&outline}), made), 0);
    return made[0];
  };
  const VxDbObjectId region = post(drawing, disk(0, 5)), tool = post(drawing, disk(5, 1));
  // Areas are given in units of pi, so a disk counts as the square of its radius: 25 - 1 = 24 once
  // the tool lies fully inside.
  const auto expectArea = [&](double circles) {
    double area = 0;
    EXPECT_EQ(VxDbObjectPointer<VxDbRegion>(region)->getArea(area), 0);
    EXPECT_NEAR(area, circles * pi, 1e-6);
  };
  const auto drill = [&](const VxDbObjectId& id, double radius) {
    edit<VxDbRegion>(id, [&](VxDbRegion& region) {
      const std::unique_ptr<VxDbRegion> drill(disk(3, radius));
      EXPECT_EQ(region.booleanOper(VxDb::kBoolSubtract, drill.get()), 0);
    });
  };
  subtract(region, tool);
  move(tool, {-2, 0, 0});
  expectArea(24);
  // Drilling the tool leaves it 1 - 0.25 = 0.75, so the target grows to 24.25. The boolean goes
  // on, since the edited region is its tool.
  drill(tool, 0.5);
  expectArea(24.25);
  EXPECT_FALSE(isShown(tool));
  // Editing the target ends the boolean. The disk of radius 2 also swallows the old hole and the
  // island in it, so 25 - 4 = 21 remain.
  drill(region, 2);
  expectArea(21);
  EXPECT_TRUE(isShown(tool));
}

TEST_F(Booleans, WhatCannotBeCombinedStaysAsItIs)
{
  VxDbDatabase other;
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {1, 0, 0})), box = postBox(drawing, 4);
  // The cases are a target without an area, an entity that would cut itself, and a tool from
  // another drawing. None of them may hide the tool or leave an action behind.
  for (const auto& [target, tool] : {std::pair(line, box), {box, box}, {box, postBox(other, 4)}})
  {
    VxArray<VxDbObjectId> operands[2], actions;
    operands[0].append(target);
    operands[1].append(tool);
    command(
      [&] { EXPECT_EQ(Factory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), Velt::InvalidInput); });
    EXPECT_TRUE(isShown(tool) && writersOn(target).empty() && writersOn(tool).empty());
  }
}

// A tool with a history can rebuild itself, so the boolean needs no backup of it.
TEST_F(Booleans, ToolsMayHaveAHistory)
{
  auto* const solid = new VxDb3dSolid;
  ASSERT_EQ(vxdbPostToDb(solid, &drawing), 0);
  const VxDbObjectId tool = solid->objectId(), surface = post(drawing, square().release());
  // The history must be on before the box is created, so that the box becomes a step. The solid
  // stays open for this and is closed before the boolean uses it.
  ASSERT_EQ(solid->setRecordHistory(true), 0);
  ASSERT_EQ(solid->createBox(4, 4, 4), 0);
  ASSERT_EQ(solid->close(), 0);
  subtract(surface, tool);
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  move(tool, {-1, -1, 0});
  EXPECT_NEAR(areaAt(surface), 99, 1e-6);
  // The boolean reads the tool without changing it, so its volume stays 4 * 4 * 4.
  EXPECT_NEAR(volumeAt(tool), 64, 1e-6);
  command([&] {
    const VxDbObjectPointer<VxDb3dSolid> open(tool, VxDb::kForWrite);
    EXPECT_EQ(open->createBox(8, 8, 8), 0);
  });
  // The box that is created anew lies around the origin and not at the moved place. It reaches to
  // 4 in x and y, so it takes 16.
  EXPECT_NEAR(areaAt(surface), 84, 1e-6);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 99, 1e-6);
}
