// Tests for editing by grips as the host does it, with the database's own entities and with one that uses every feature
// of grips.
#include "dbCurves.h"
#include "dbUndo.h"
#include "giGripSession.h"
#include "giRecorder.h"
#include "pillar.h"

#include <gtest/gtest.h>

namespace {
// The log is global, so each test resets it first. The sessions are locals of the test bodies and
// are gone when TearDown runs, while the database is a member and outlives it. Records counted
// there must therefore have been released by the sessions, not by the destructor of a pillar.
class Grips : public testing::Test
{
protected:
  void SetUp() override { pillarLog = PillarLog(); }
  void TearDown() override
  {
    EXPECT_EQ(pillarLog.openInCallback, 0);
    EXPECT_EQ(pillarLog.recordsAlive, 0) << "records that nobody released";
  }

  // Closing the entity leaves the id as the only way to it, so that no test holds it open while a
  // session works.
  VxDbObjectId add(VxDbEntity* entity)
  {
    VxDbObjectId id;
    database.addVxDbObject(entity, id);
    entity->close();
    return id;
  }

  VxDbDatabase database;
};

TEST_F(Grips, aLineIsDraggedOnACopyAndChangedOnce)
{
  const VxDbObjectId id = add(new VxDbLine({0, 0, 0}, {10, 0, 0}));
  // Opens the line anew at each call, so it reads what the database holds and not the image of the
  // session.
  const auto end = [&] { return VxDbObjectPointer<VxDbLine>(id)->endPoint(); };
  VxGripSession session(id);
  ASSERT_EQ(session.grips().length(), 3);
  EXPECT_EQ(session.grips()[1]->point, VxGePoint3d(5, 0, 0));

  // Grip 2 is the end point, after the start and the middle. The samples 1, 7 and 5 would add up
  // to 13 if each moved the image on from the last one; counted from the start, the last one alone
  // gives 5.
  ASSERT_EQ(session.pick(2), VxDbGripData::kGoOn);
  for (const double y : {1.0, 7.0, 5.0})
    EXPECT_EQ(session.drag({0, y, 0}), Velt::Ok);
  EXPECT_EQ(vxrxCast<VxDbLine>(session.image())->endPoint(), VxGePoint3d(10, 5, 0)) << "offsets count from the start";
  EXPECT_EQ(end(), VxGePoint3d(10, 0, 0));
  session.cancel();
  EXPECT_EQ(end(), VxGePoint3d(10, 0, 0));
  // After a cancel no drag is left to commit, and the line must stay as it was.
  EXPECT_EQ(session.commit(), Velt::NotApplicable);

  session.pick(2);
  // dragTo takes the target point where drag takes an offset: from (10, 0, 0) this is the same
  // move as an offset of (0, 5, 0).
  session.dragTo({10, 5, 0});
  EXPECT_EQ(session.commit(), Velt::Ok);
  EXPECT_EQ(end(), VxGePoint3d(10, 5, 0));
  EXPECT_EQ(session.grips()[2]->point, end()) << "the grips have moved along";
  EXPECT_EQ(vxdbUndo(&database), Velt::Ok);
  EXPECT_EQ(end(), VxGePoint3d(10, 0, 0));
  EXPECT_EQ(VxDbObjectPointer<VxDbLine>(id)->startPoint(), VxGePoint3d(0, 0, 0)) << "one undo step, no more";
}

TEST_F(Grips, everyDragEndsWithBothReleases)
{
  const VxDbObjectId id = addPillar(database);
  {
    // The inner scope destroys the session while its second drag is still going on, so the
    // destructor has to abort that drag and release everything before the log is compared.
    VxGripSession session(id);
    // Hovering yields the height alone; picking the grip up adds the dimension for the change,
    // which makes two.
    ASSERT_EQ(session.hover(0).length(), 1);
    EXPECT_EQ(session.hover(0)[0]->dimension()->measurement(), 10);
    ASSERT_EQ(session.pick(0), VxDbGripData::kGoOn);
    EXPECT_EQ(session.dimensions().length(), 2);
    EXPECT_EQ(session.drag({0, 0, 3}), Velt::Ok);
    EXPECT_EQ(session.commit(), Velt::Ok);
    EXPECT_EQ(heightOf(id), 13);
    session.pick(0);
    session.drag({0, 0, 1});
  }   // abandoned in the middle
  EXPECT_EQ(heightOf(id), 13);
  // Both statuses arrive for each of the two drags, whether it was committed or abandoned.
  EXPECT_EQ(pillarLog.gripStatus, (std::vector<int>{1, 2, 1, 2}));
  EXPECT_EQ(pillarLog.dragStatus,
            (std::vector<int>{VxDb::kDragStart, VxDb::kDragEnd, VxDb::kDragStart, VxDb::kDragAbort}));
  // The callback of the grip hears 0 when a drag begins, then 1 for the committed drag and 2 for
  // the abandoned one.
  EXPECT_EQ(pillarLog.ofGrip, (std::vector<int>{0, 1, 0, 2}));
}

TEST_F(Grips, typedValuesReplaceTheDrag)
{
  // Indices into the session's dimensions, which follow the order in which makeDimensions appends
  // them.
  enum { height, change };
  struct Case
  {
    const char* what;
    double dragBefore;
    std::vector<std::pair<int, double>> typed;
    double dragAfter;
    bool held;
    double result;
  };
  // Each pillar starts 10 high. A typed height replaces the drag, so 7 and then 12 gives 12. A
  // typed change takes only its direction from the drag: 7 and then 2 gives 10 + 2 = 12, but -1
  // and then 2 gives 10 - 2 = 8. Different dimensions build on each other, 20 + 1 = 21, while
  // typing into the same one again replaces its value, 10 + 4 = 14 and not 15.
  for (const Case& one :
       {Case{"height", 0, {{height, 12}}, 0, false, 12}, Case{"height after a drag", 7, {{height, 12}}, 0, false, 12},
        Case{"change upwards", 7, {{change, 2}}, 0, false, 12},
        Case{"change downwards", -1, {{change, 2}}, 0, false, 8},
        Case{"both in their order", 0, {{height, 20}, {change, 1}}, 0, false, 21},
        Case{"the same one twice", 0, {{change, 1}, {change, 4}}, 0, false, 14},
        Case{"a value stays when the drag goes on", 0, {{height, 12}}, 3, false, 12},
        Case{"unless the grip looks after it", 0, {{height, 12}}, 3, true, 13},
        Case{"a held value alone", 0, {{height, 12}}, 0, true, 12}})
  {
    SCOPED_TRACE(one.what);
    // With the flag set, setValue marks the dimension as held, and a later drag wins over the
    // typed value: 10 + 3 = 13 instead of 12.
    pillarLog.holdsTypedValues = one.held;
    const VxDbObjectId id = addPillar(database);
    VxGripSession session(id);
    session.pick(0);
    // Zero stands for no sample at all. A change typed without a drag counts upwards.
    if (one.dragBefore)
      session.drag({0, 0, one.dragBefore});
    for (const auto& [dimension, value] : one.typed)
      EXPECT_TRUE(session.type(session.dimensions()[dimension], value));
    if (one.dragAfter)
      session.drag({0, 0, one.dragAfter});
    EXPECT_EQ(static_cast<const Pillar*>(session.image())->pillar()->height, one.result);
    // Typed values show on the image only; the stored pillar keeps its height until the commit,
    // which a single undo then takes back.
    EXPECT_EQ(heightOf(id), 10);
    EXPECT_EQ(session.commit(), Velt::Ok);
    EXPECT_EQ(heightOf(id), one.result);
    EXPECT_EQ(vxdbUndo(&database), Velt::Ok);
    EXPECT_EQ(heightOf(id), 10);
  }
}

TEST_F(Grips, aClearedValueLeavesTheDrag)
{
  const VxDbObjectId id = addPillar(database);
  VxGripSession session(id);
  EXPECT_FALSE(session.type(session.hover(0)[0], 5)) << "nothing is picked up yet";
  session.pick(0);
  session.drag({0, 0, 3});
  // Once the typed 50 is cleared, the commit falls back on the drag made before it: 10 + 3 = 13.
  session.type(session.dimensions()[0], 50);
  session.clearTyped(session.dimensions()[0]);
  EXPECT_EQ(session.commit(), Velt::Ok);
  EXPECT_EQ(heightOf(id), 13);
}

TEST_F(Grips, refusalsChangeNothing)
{
  const VxDbObjectId id = addPillar(database);
  VxGripSession session(id);
  // A pillar has a single grip, so index 1 is out of range and must be refused, as a driven grip
  // is.
  EXPECT_EQ(session.pick(1), VxDbGripData::kRefused);
  session.grips()[0]->flags |= VxDbGripData::kDriven;
  EXPECT_EQ(session.pick(0), VxDbGripData::kRefused);
  session.grips()[0]->flags &= ~VxDbGripData::kDriven;

  // When the callback answers this way, the session lets go of its grips and fetches new ones. The
  // two refused picks before it released nothing, so the log holds exactly one pair.
  pillarLog.hotGripAnswer = VxDbGripData::kAskAgain;
  EXPECT_EQ(session.pick(0), VxDbGripData::kAskAgain);
  EXPECT_EQ(pillarLog.gripStatus, (std::vector<int>{1, 2})) << "released before they were asked for again";
  pillarLog.hotGripAnswer = VxDbGripData::kGoOn;

  session.pick(0);
  // 10 - 20 lies below the ground, which moveGripPoints rejects. The commit must report the same
  // error and not store an earlier shape.
  EXPECT_EQ(session.drag({0, 0, -20}), Velt::OutOfRange);
  EXPECT_EQ(session.commit(), Velt::OutOfRange);
  EXPECT_EQ(heightOf(id), 10);
}

// Some entities are dragged themselves instead of a clone. They remember the shape at the start of the drag, and every
// sample must begin from it.
TEST_F(Grips, entitiesThatMoveThemselvesStartEverySampleAnew)
{
  const VxDbObjectId id = addPillar(database);
  VxDbObjectPointer<Pillar>(id)->pillar()->movesItself = true;
  VxGripSession session(id);
  session.pick(0);
  // If the samples added up, the height would be 10 + 1 + 4 + 2 = 17; starting anew each time
  // gives 10 + 2 = 12.
  for (const double z : {1.0, 4.0, 2.0})
    session.drag({0, 0, z});
  EXPECT_EQ(heightOf(id), 12) << "shown on the entity itself";
  session.cancel();
  EXPECT_EQ(heightOf(id), 10);
  session.pick(0);
  session.drag({0, 0, 2});
  // The pillar puts its old height back when the drag ends, so 12 can only be stored by a move
  // made after that. That move also finds heightAtStart at zero and asserts write access, which
  // the samples did not do.
  EXPECT_EQ(session.commit(), Velt::Ok);
  EXPECT_EQ(heightOf(id), 12);
  EXPECT_EQ(vxdbUndo(&database), Velt::Ok);
  EXPECT_EQ(heightOf(id), 10);
}

TEST_F(Grips, partsAreMovedAndReleasedByTheirPaths)
{
  const VxDbObjectId id = addPillar(database);
  VxArray<VxDbFullSubentPath> parts;
  for (const int index : {3, 5, 7})
    parts.append(VxDbFullSubentPath(id, VxDb::kVertexSubentType, index));
  {
    VxGripSession session(parts);
    ASSERT_EQ(session.grips().length(), 3);
    VxArray<int> two;
    // Picks the parts 3 and 7 and leaves 5 alone. The last path decides, so the height becomes 7 +
    // 1 = 8.
    two.append(0);
    two.append(2);
    session.pick(two);
    EXPECT_EQ(session.drag({0, 0, 1}), Velt::Ok);
    EXPECT_EQ(heightOf(id), 10);
    EXPECT_EQ(session.commit(), Velt::Ok);
    EXPECT_EQ(heightOf(id), 8);
    // Cleared so that only the releases made by the destructor are compared. They must reach part
    // 5 too, although it was never picked, with one status going to all parts before the other
    // begins.
    pillarLog.partStatus.clear();
  }
  EXPECT_EQ(pillarLog.partStatus, (std::vector<std::pair<Int64, int>>{{3, 1}, {5, 1}, {7, 1}, {3, 2}, {5, 2}, {7, 2}}));
  EXPECT_TRUE(pillarLog.gripStatus.empty());
}

TEST_F(Grips, observersSeeTheImageAndThenTheEntity)
{
  struct Observer : VxGripDragObserver
  {
    std::vector<std::pair<int, double>> samples;
    int begun = 0, committed = 0;
    void begin(const VxDbObjectId&) override { ++begun; }
    void sample(int state, VxDbEntity* image) override
    {
      samples.emplace_back(state, static_cast<Pillar*>(image)->pillar()->height);
    }
    void end(bool done) override { committed += done; }
  } observer;
  // The observer is shared by all sessions and is a local here, so it has to be taken away before
  // the test returns, yet only after the session has ended its second drag.
  VxGripSession::setObserver(&observer);
  const VxDbObjectId id = addPillar(database);
  {
    VxGripSession session(id);
    session.pick(0);
    session.drag({0, 0, 1});
    session.drag({0, 0, 2});
    session.commit();
    session.pick(0);
  }
  VxGripSession::setObserver(nullptr);
  // The state is 1 for the first sample, 2 for the next and 3 for the one that the commit makes.
  // The second drag is begun without a sample, so it adds to begun but neither to samples nor to
  // committed.
  EXPECT_EQ(observer.samples, (std::vector<std::pair<int, double>>{{1, 11}, {2, 12}, {3, 12}}));
  EXPECT_EQ(observer.begun, 2);
  EXPECT_EQ(observer.committed, 1);
}

TEST_F(Grips, showThemselvesOnTheScreen)
{
  const VxDbObjectId id = add(new VxDbLine({0, 0, 0}, {10, 0, 0}));
  const VxGiViewport front = VxGiViewport::along({0, -1, 0}, {0, 0, 1}, 0.1);
  VxGripSession session(id, &front);
  session.grips()[1]->flags |= VxDbGripData::kDriven;
  session.pick(2);
  session.drag({0, 0, 3});
  VxGiRecorder picture;
  session.recordGrips(picture);
  std::vector<VxGiGlyph> glyphs;
  for (const VxGiRecord& record : picture.records())
    if (record.kind == VxGiRecord::Glyph)
      glyphs.push_back(record.glyph);
  ASSERT_EQ(glyphs.size(), 3u);
  EXPECT_EQ(glyphs[0].drawType, Pellora::kNormal);
  EXPECT_TRUE(glyphs[1].disabled);
  EXPECT_EQ(glyphs[2].point, VxGePoint3d(10, 0, 3));
  EXPECT_TRUE(picture.complaints().empty());
  const VxDbExtents extents = picture.extents();
  // The grip points span 3 in height. The glyphs reach beyond them by 0.5 in all, at the 0.1 given
  // to the viewport, so the extents must count their size too.
  EXPECT_NEAR(extents.maxPoint().z - extents.minPoint().z, 3 + 5 * 0.1, 1e-12);
}
}   // namespace
