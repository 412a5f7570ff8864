// Tests of the backups that keep an entity as it was before live edits, and of the edits that start from them.
#include "liveCuts.h"

#include "assoc/actions/dbAssocExtrudedSurfaceActionBody.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbCurves.h"
#include "dbSymbolTables.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "throughFile.h"

namespace {

using Backups = Actions;

// Gives a null id if the entity has no backup, so callers can compare results without checking
// first.
VxDbObjectId backupOf(const VxDbObjectId& entity)
{
  const VxDbObjectPointer<StateBackup> body(StateBackup::getFromEntityIfFirst(entity));
  return body ? body->backupEntity() : VxDbObjectId();
}

VxGePoint3d cornerOf(const VxDbObjectId& id)
{
  return extentsOf(id).minPoint();
}

}   // namespace

TEST_F(Backups, KeepTheStateOfAnEntity)
{
  const VxDbObjectId id = post(drawing, square().release());
  VxDbObjectId action, second;
  command([&] { EXPECT_EQ(StateBackup::addToEntityIfNeeded(id, true, VxDbObjectId(), action), 0); });
  EXPECT_FALSE(action.isNull());
  EXPECT_EQ(writersOn(id), std::vector{action});
  const VxDbObjectId backup = backupOf(id);
  {
    const VxDbObjectPointer<VxDbSurface> copy(backup);
    ASSERT_TRUE(copy);
    EXPECT_TRUE(StateBackup::isBackupEntity(copy.object()));
    EXPECT_TRUE(VxDbSymbolUtilities::isHiddenLayer(copy->layerId()));
    EXPECT_EQ(copy->xData(), nullptr);
    EXPECT_EQ(copy->isA(), VxDbSurface::desc());
  }
  // A second request succeeds but adds nothing: the id stays null, and the entity keeps the backup
  // it has.
  command([&] { EXPECT_EQ(StateBackup::addToEntityIfNeeded(id, true, VxDbObjectId(), second), 0); });
  EXPECT_TRUE(second.isNull());
  EXPECT_EQ(backupOf(id), backup);
  EXPECT_FALSE(StateBackup::needsToAddInitialStateBackupToEntity(id));

  // Moving the backup itself has no lasting effect, whereas moving the entity takes the backup
  // along. Otherwise the next evaluation would put the entity back at its old place. One undo must
  // return the backup, too.
  move(backup, {5, 0, 0});
  EXPECT_TRUE(cornerOf(backup).isEqualTo({0, 0, 0}, VxGeTol(1e-3)));
  move(id, {5, 0, 0});
  EXPECT_TRUE(cornerOf(backup).isEqualTo({5, 0, 0}, VxGeTol(1e-3)));
  EXPECT_TRUE(cornerOf(id).isEqualTo({5, 0, 0}, VxGeTol(1e-3)));
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_TRUE(cornerOf(backup).isEqualTo({0, 0, 0}, VxGeTol(1e-3)));

  // A change by hand is lost at the next evaluation unless the backup is updated, too.
  const auto halve = [&] {
    SurfacePtr half = surfaceAround({{0, 0, 0}, {5, 0, 0}, {5, 10, 0}, {0, 10, 0}});
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(id, VxDb::kForWrite)->copyFrom(half.get()), 0);
  };
  // The halved surface measures 5 * 10 = 50, but the evaluation at the end of the command copies
  // the backup over it, which gives 100 again.
  command(halve);
  EXPECT_NEAR(areaAt(id), 100, 1e-6);
  // Here the entity is restored explicitly, so the full area is back while the command is still
  // running.
  command([&] {
    halve();
    EXPECT_EQ(StateBackup::updateControlledEntityFromFirstRestoreAction(id), 0);
    EXPECT_NEAR(areaAt(id), 100, 1e-6);
  });
  // Now the halved shape is written to the backup, so the evaluation restores 50 instead of 100.
  // The backup entity stays the same and just gets new contents.
  command([&] {
    halve();
    EXPECT_EQ(StateBackup::updateFromExplicitlyChangedEntity(id), 0);
  });
  EXPECT_NEAR(areaAt(id), 50, 1e-6);
  EXPECT_EQ(backupOf(id), backup);

  // The action owns the life of its backup: erasing the one erases the other, and undo must bring
  // back both and their connection.
  erase(action);
  EXPECT_TRUE(backup.isErased());
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_FALSE(backup.isErased());
  EXPECT_EQ(backupOf(id), backup);
}

// Starts with a 10 x 10 surface that is cut by a box of side 4 around the origin. The box covers 2
// x 2 of the corner, so 96 remain. The run counter is cleared last, so that the tests count just
// their own evaluations.
struct LiveCuts : Actions
{
  VxDbObjectId surface, tool, cut;

  void SetUp() override
  {
    Actions::SetUp();
    surface = post(drawing, square().release());
    tool = postBox(drawing, 4, 4, 4);   // overlaps a corner of the surface
    command([&] { cut = LiveCut::make(surface, tool); });
    EXPECT_NEAR(areaAt(surface), 96, 1e-6);
    LiveCut::runs = 0;
  }
};

TEST_F(LiveCuts, FollowTheirTool)
{
  // The box now reaches to 1 in x and y and covers 1 x 1, which leaves 99. This works only because
  // the cut starts from the whole surface in the backup: cutting the present shape again could
  // never give area back.
  move(tool, {-1, -1, 0});
  EXPECT_NEAR(areaAt(surface), 99, 1e-6);
  EXPECT_EQ(LiveCut::runs, 1);
  EXPECT_FALSE(cut.isErased()) << "the cut asks for its own removal";
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  ASSERT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 99, 1e-6);
  // The surface now begins at -1 and the box still ends at 1, so the overlap is 2 x 2 again. The
  // backup has to move with the surface for this.
  move(surface, {-1, -1, 0});
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);

  // A second edit starts from the result of the first.
  const VxDbObjectId other = postBox(drawing, 4, 4, 4);
  VxDbObjectId cut2;
  // The second box covers 7 to 11 and the surface ends at 9, so it takes another 2 x 2. The
  // surface then has four writers, two for either cut.
  move(other, {9, 9, 0});
  command([&] { cut2 = LiveCut::make(surface, other); });
  EXPECT_EQ(writersOn(surface).size(), 4u);
  EXPECT_NEAR(areaAt(surface), 92, 1e-6);
  // The first box now overlaps the surface by 1 in x and 2 in y: 100 - 2 - 4 = 94. The second cut
  // must run again on top of the changed result of the first.
  move(tool, {-1, 0, 0});
  EXPECT_NEAR(areaAt(surface), 94, 1e-6);
  // Removing the first cut must leave the second one working, which gives 100 - 4 = 96. When the
  // second goes as well, the whole surface is back and no backup action may remain on it.
  erase(cut);
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  erase(cut2);
  EXPECT_NEAR(areaAt(surface), 100, 1e-6);
  EXPECT_TRUE(writersOn(surface).empty());
  move(surface, {1, 0, 0});
  EXPECT_NEAR(cornerOf(surface).x, 0, 1e-3) << "nothing takes back what the user does now";
}

TEST_F(LiveCuts, GoOnAfterFilesAndInCopies)
{
  // Moves the tool in an undo group of the given database, so the check also works on drawings
  // that were read from a file. The temporary pointer closes the tool at the end of its statement,
  // before the group ends and the cut is evaluated.
  const auto expectToFollow = [](VxDbDatabase& where, const VxDbObjectId& result, const VxDbObjectId& by) {
    EXPECT_NEAR(areaAt(result), 96, 1e-6);
    vxdbBeginUndoGroup(&where);
    VxDbObjectPointer<VxDbEntity>(by, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({-1, -1, 0}));
    vxdbEndUndoGroup(&where);
    EXPECT_NEAR(areaAt(result), 99, 1e-6);
  };
  for (const bool asText : {false, true})
  {
    SCOPED_TRACE(asText);
    const VxString path = file("cuts");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    expectToFollow(read, counterpart(read, surface), counterpart(read, tool));
  }

  // Gives the id of the clone, or a null id if the mapping has no entry for the original.
  const auto copyOf = [](const VxDbIdMapping& mapping, const VxDbObjectId& id) {
    VxDbIdPair pair(id);
    return mapping.compute(pair) ? pair.value() : VxDbObjectId();
  };
  VxDbIdMapping both, alone;
  command([&] { EXPECT_EQ(drawing.deepClone(listOf({surface, tool}), drawing.modelSpaceId(), both), 0); });
  const VxDbObjectId copy = copyOf(both, surface);
  // The copy needs a backup of its own. If it shared that of the original, moving the copied tool
  // could disturb the original, which must stay at 96.
  EXPECT_NE(backupOf(copy), backupOf(surface));
  expectToFollow(drawing, copy, copyOf(both, tool));
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);

  // Without its tool the copied cut cannot go on. The copy keeps the cut shape of 96 as plain
  // geometry, with no actions on it.
  command([&] { EXPECT_EQ(drawing.deepClone(listOf({surface}), drawing.modelSpaceId(), alone), 0); });
  EXPECT_NEAR(areaAt(copyOf(alone, surface)), 96, 1e-6);
  EXPECT_TRUE(writersOn(copyOf(alone, surface)).empty());

  VxDbDatabase* made = nullptr;
  ASSERT_EQ(drawing.wblock(made, listOf({surface, tool})), 0);
  const std::unique_ptr<VxDbDatabase> block(made);
  // The backups are surfaces too, so they have to be skipped. What remains must be cut and have
  // two writers, the backup and the cut.
  for (VxDbHandleTableIterator walk(made); !walk.done(); walk.step())
    if (const VxDbObjectPointer<VxDbSurface> found(walk.id()); found && !StateBackup::isBackupEntity(found.object()))
    {
      EXPECT_EQ(writersOn(walk.id()).size(), 2u);
      EXPECT_NEAR(areaAt(walk.id()), 96, 1e-6);
    }
}

// A live cut of a surface that is itself made by an action, from a line.
struct Chains : Actions
{
  VxDbObjectId surface, tool, line, maker, cut;

  void SetUp() override
  {
    Actions::SetUp();
    line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
    tool = postBox(drawing, 4, 4, 4);
    command([&] {
      const VxDbObjectPointer<VxDbLine> profile(line);
      VxDbSweepOptions options;
      auto* const extruded = new VxDbExtrudedSurface;
      EXPECT_EQ(extruded->createExtrudedSurface(profile.object(), {0, 10, 0}, options), 0);
      // The surface must be in the drawing before the action is created, since the action refers
      // to it by its id.
      surface = post(drawing, extruded);
      VxArray<VxDbEdgeRef> edges;
      edges.append(VxDbEdgeRef(profile.object()));
      EXPECT_EQ(VxDbAssocExtrudedSurfaceActionBody::createInstance(surface, VxDbPathRef(edges), {0, 10, 0}, options,
                                                                   true, maker),
                0);
    });
    VxArray<VxDbObjectId> operands[2], actions;
    operands[0].append(surface);
    operands[1].append(tool);
    command([&] {
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0);
    });
    // The boolean comes last in the list, after the backups that were made for it.
    cut = actions.last();
    EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  }
  // Call this within a command, so that the surface is evaluated when the command ends. The
  // profile is 10 long, so the uncut area is 10 * height.
  void setHeight(double height)
  {
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocExtrudedSurfaceActionBody>(VxDbAssocAction::actionBody(maker), VxDb::kForWrite)
                ->setHeight(height),
              0);
  }
};

TEST_F(Chains, FollowBothEnds)
{
  // The extrusion has to run before the cut: 10 * 20 - 4 = 196. A cut that started from an old
  // backup would give 96.
  command([&] { setHeight(20); });
  EXPECT_NEAR(areaAt(surface), 196, 1e-6);
  // Both inputs change in one command. One evaluation must take in the lower height and the moved
  // box: 100 - 1 = 99.
  command([&] {
    setHeight(10);
    VxDbObjectPointer<VxDbEntity>(tool, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({-1, -1, 0}));
  });
  EXPECT_NEAR(areaAt(surface), 99, 1e-6);
  move(tool, {1, 1, 0});
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
}

// The backup from which the live cut starts must outlive the action that made the surface.
TEST_F(Chains, GoOnWithoutTheMaker)
{
  erase(maker);
  EXPECT_NEAR(areaAt(surface), 96, 1e-6);
  move(tool, {-1, -1, 0});
  EXPECT_NEAR(areaAt(surface), 99, 1e-6);
  VxDbObjectId backup;
  // The surface may still have a backup or may get a new one here. The last check allows for both:
  // either no writer remains, or the last one is the action made here.
  command([&] { EXPECT_EQ(StateBackup::addToEntityIfNeeded(surface, true, VxDbObjectId(), backup), 0); });
  erase(cut);
  EXPECT_NEAR(areaAt(surface), 100, 1e-6);
  EXPECT_TRUE(writersOn(surface).empty() || backup == writersOn(surface).back());
}

TEST_F(Backups, OfLockedAndExchangedEntities)
{
  const VxDbObjectId id = post(drawing, square().release());
  VxDbObjectId action;
  const auto lock = [&](bool locked) {
    VxDbObjectPointer<VxDbLayerTableRecord>(VxDbObjectPointer<VxDbEntity>(id)->layerId(), VxDb::kForWrite)
      ->setIsLocked(locked);
  };
  // Making a backup must work although the layer of the entity is locked. The layer is unlocked
  // again before the entity is opened for writing further down.
  lock(true);
  command([&] { EXPECT_EQ(StateBackup::addToEntityIfNeeded(id, true, VxDbObjectId(), action), 0); });
  lock(false);
  const VxDbObjectId body = VxDbAssocAction::actionBody(action), first = backupOf(id);
  ASSERT_FALSE(first.isNull());

  // If the backup takes over an entity of another class, it keeps a new backup entity and erases the old one.
  const VxDbObjectId circle = post(drawing, new VxDbCircle({1, 2, 3}, VxGeVector3d::kZAxis, 4));
  const VxDbObjectId layer = VxDbObjectPointer<VxDbEntity>(circle)->layerId();
  command([&] {
    const VxDbObjectPointer<StateBackup> open(body, VxDb::kForWrite);
    EXPECT_EQ(open->setBackupEntityFromControlledEntity(circle), 0);
    // The backup now holds a circle, so it can no longer be written back to the surface.
    EXPECT_EQ(open->setEntityFromBackupEntity(VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite).object()),
              Velt::InvalidInput);
  });
  EXPECT_TRUE(first.isErased());
  EXPECT_TRUE(writersOn(id).empty());
  EXPECT_EQ(writersOn(circle), std::vector{action});
  // The action has left the surface and now controls the circle, so the evaluation takes the
  // radius back from 5 to the saved 4.
  command([&] { VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(5); });
  const VxDbObjectPointer<VxDbCircle> restored(circle);
  EXPECT_EQ(restored->radius(), 4);
  EXPECT_EQ(restored->layerId(), layer) << "and not the hidden one of the backup";
}
