// Tests that a solid and its history stay together, whatever happens to the solid.
#include "../modelledSolids.h"
#include "recordedSolids.h"

#include "dbEvent.h"
#include "dbFile.h"
#include "dbMemoryFiler.h"
#include "dbReactor.h"
#include "dbSpline.h"
#include "giMapper.h"
#include "kernel/gateway.h"
#include "ownProcess.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "throughFile.h"

#include <chrono>
#include <deque>
#include <functional>
#include <future>

namespace {

// Edits, undoes, saves and reloads solids that record their history, and checks that body and
// history still agree. Most tests build boxes, change the length of one step through resize, and
// compare the volume with a product worked out by hand, which fails if the rebuild used stale
// steps. Tests that edit a solid in a drawing read from a file make that drawing the working
// database first, and set the fixture's drawing back before the other one is destroyed. The
// host-wide switches for naming and locking must likewise be restored, or be changed in a process
// of their own.
VxDb3dSolid* recordedBox()
{
  auto* solid = new VxDb3dSolid;
  EXPECT_EQ(solid->setRecordHistory(true), 0);
  EXPECT_EQ(solid->createBox(2, 3, 4), 0);
  EXPECT_TRUE(solid->recordHistory());
  return solid;
}

}   // namespace

// The history exists before the solid belongs to a drawing. Posting the clone must make the solid
// the owner of its history, and resizing it to 5 * 3 * 4 = 60 must leave the original outside at
// 24.
TEST_F(RecordedSolids, HistoryInMemoryGoesAlongIntoTheDrawing)
{
  const std::unique_ptr<VxDb3dSolid> outside(recordedBox());
  VxDb3dSolid* const clone = VxDb3dSolid::cast(outside->clone());
  EXPECT_TRUE(clone->recordHistory());
  const VxDbObjectId id = post(*drawing, clone);
  EXPECT_EQ(historyOf(id).ownerId(), id);
  EXPECT_EQ(resize(id, 0, 5), 0);
  EXPECT_NEAR(volumeAt(id), 60, 1e-9);
  EXPECT_NEAR(shapeOf(*outside).volume, 24, 1e-9);
}

// The second box sticks out of the first by 10 in total, so the union has 1000 + 4 * 4 * 10 =
// 1160. Scaling by 2 multiplies this by 8, to 9280. With the second box then lengthened from 8 to
// 12, it is 8000 + 12 * 8 * 20 = 9920.
TEST_F(RecordedSolids, MovedScaledAndMirrored)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  const struct
  {
    const char* name;
    VxGeMatrix3d matrix;
    double volume, length;   // length of the second box
    double wider;            // volume after the second box was made half as long again
  } moves[] = {
    {"moved", VxGeMatrix3d::translation({10, 0, 0}), 1160, 4, 1240},
    {"turned", VxGeMatrix3d::rotation(0.5, {1, 1, 1}), 1160, 4, 1240},
    {"scaled", VxGeMatrix3d::scaling(2), 9280, 8, 9920},
    {"mirrored", VxGeMatrix3d::mirroring(VxGePlane({1, 2, 3}, {1, 0, 0})), 1160, 4, 1240},
  };
  const auto lengthOfSecond = [&] { return VxDbObjectPointer<VxDbShBox>(stepsOf(a)[1])->length(); };
  for (const auto& move : moves)
  {
    SCOPED_TRACE(move.name);
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->transformBy(move.matrix), 0);
    // The second round undoes what was just redone, so the redo must have restored the steps as
    // well as the body.
    for (int round = 0; round < 2; ++round)
    {
      EXPECT_NEAR(volumeAt(a), move.volume, 1e-6);
      EXPECT_NEAR(lengthOfSecond(), move.length, 1e-9);
      EXPECT_EQ(vxdbUndo(drawing.get()), 0);
      EXPECT_NEAR(volumeAt(a), 1160, 1e-6);
      EXPECT_NEAR(lengthOfSecond(), 4, 1e-9);
      EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    }
    EXPECT_EQ(resize(a, 1, move.length * 1.5), 0);
    EXPECT_NEAR(volumeAt(a), move.wider, 1e-6);
    // Undoes at least once, and goes on until both the volume and the length are those from before
    // the move. This way the loop does not depend on how many undo steps the resize and the
    // transformation took. It also ends when there is nothing left to undo.
    while (!vxdbUndo(drawing.get()) && std::abs(volumeAt(a) - 1160) + std::abs(lengthOfSecond() - 4) > 1e-6)
      ;
  }
  VxGeMatrix3d uneven;
  uneven(0, 0) = 2;
  // A box step has no way to follow a scale along x alone in general, so the call is refused, and
  // the solid must keep its volume.
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->transformBy(uneven), Velt::NotUniform);
  EXPECT_NEAR(volumeAt(a), 1160, 1e-6);
}

TEST_F(RecordedSolids, MovedAndResizedInOneGroup)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  // Both edits form one group, so a single undo must take back the scaling and the new length
  // together, from 9920 to 1160.
  vxdbBeginUndoGroup(drawing.get());
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(2)), 0);
  EXPECT_EQ(resize(a, 1, 12), 0);
  vxdbEndUndoGroup(drawing.get());
  for (int round = 0; round < 2; ++round)
  {
    EXPECT_NEAR(volumeAt(a), 9920, 1e-6);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(a), 1160, 1e-6);
    EXPECT_NEAR(VxDbObjectPointer<VxDbShBox>(stepsOf(a)[1])->length(), 4, 1e-9);
    EXPECT_EQ(vxdbRedo(drawing.get()), 0);
  }
  // After the last redo the second box is 12 long and the solid is still scaled. A length of 8
  // gives 8000 + 8 * 8 * 20 = 9280, which shows that the step can still be edited after undo and
  // redo.
  EXPECT_EQ(resize(a, 1, 8), 0);
  EXPECT_NEAR(volumeAt(a), 9280, 1e-6);
}

// Reactors on steps must not be notified of a rebuild as if it were a change of the steps.
TEST_F(RecordedSolids, RebuildingChangesNoStep)
{
  struct Watch : VxDbObjectReactor
  {
    void notify(int, bool, VxDbObject*, VxDbObject*) override { ++notices; }
    int notices = 0;
  } watch;
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  const VxArray<VxDbObjectId> steps = stepsOf(a);
  // The length is changed before the reactors are added, so the rebuild has work to do but this
  // change is not counted.
  VxDbObjectPointer<VxDbShBox>(steps[1], VxDb::kForWrite)->setLength(6);
  for (const VxDbObjectId& step : steps)
    VxDbObjectPointer<VxDbObject>(step)->addReactor(&watch);
  EXPECT_EQ(rebuild(a), 0);
  EXPECT_NEAR(volumeAt(a), 1240, 1e-9);
  EXPECT_EQ(watch.notices, 0);
  // A real change must be noticed. Otherwise the zero above would prove nothing.
  VxDbObjectPointer<VxDbShBox>(steps[1], VxDb::kForWrite)->setLength(4);
  EXPECT_GT(watch.notices, 0);
  // The steps outlive the watch, which is a local variable, so it must be removed from them before
  // the test ends.
  for (const VxDbObjectId& step : steps)
    VxDbObjectPointer<VxDbObject>(step)->removeReactor(&watch);
}

// The order matters: copyFrom must leave the recording on, and only then can createBox show that
// it ends it.
TEST_F(RecordedSolids, OtherBodiesAndTheHistory)
{
  const VxDbObjectId id = box(2, 3, 4);
  VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  VxDb3dSolid other;
  ASSERT_EQ(other.createSphere(1), 0);
  EXPECT_EQ(solid->copyFrom(&other), 0);
  EXPECT_TRUE(solid->recordHistory()) << "a body that is copied in takes no history away";
  EXPECT_EQ(solid->createBox(1, 1, 1), 0);
  EXPECT_FALSE(solid->recordHistory()) << "the second body ends the recording";
}

// Markers can number 127 steps at most. An edit that would need more is refused as a whole.
TEST_F(RecordedSolids, HistoriesHaveALongestLength)
{
  const VxDbObjectId all = box(10, 10, 10);
  // The first box is one step, and each of the 63 unions adds two, the box and the boolean: 1 + 63
  // * 2 = 127. The small boxes are 20 apart and touch neither each other nor the large one.
  for (int i = 1; i < 64; ++i)
  {
    const VxDbObjectId next = box(1, 1, 1);
    VxDbObjectPointer<VxDb3dSolid>(next, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({20.0 * i, 0, 0}));
    ASSERT_EQ(combine(all, VxDb::kBoolUnite, next), 0);
  }
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(all, VxDb::kForWrite);
    const VxGePoint3d edge(5, 0, 5);
    const SubentIds top = facesTowards(*solid.object(), {0, 0, 1});
    VxArray<double> radii, none;
    radii.append(1);
    // The history is exactly full here, so an edit that needs even one more step must fail.
    EXPECT_EQ(solid->filletEdges(edgesAt(*solid.object(), &edge), radii, none, none), Velt::HistoryFull);
    EXPECT_EQ(solid->setSubentColor(top[0], VxCmColor::fromIndex(1)), Velt::HistoryFull);
    EXPECT_EQ(solid->setSubentMaterialMapper(top[0], VxGiMapper()), Velt::HistoryFull);
  }
  // The refused edits must leave no step behind, and resizing an existing step must still work: 12
  // * 10 * 10 + 63 = 1263.
  EXPECT_EQ(stepsOf(all).length(), 127);
  EXPECT_EQ(resize(all, 0, 12), 0);
  EXPECT_NEAR(volumeAt(all), 1263, 1e-6);
}

// Steps that edit single edges or faces find them by their persistent names. Without naming, such edits must work as on a solid
// without a history.
TEST_F(RecordedSolids, PartsAreEditedWithoutNames)
{
  const auto edit = [&] {
    // This switch is not set back, which is why the edits run in a process of their own.
    host().setAssociativePersistenceOff(true);
    const VxDbObjectId rounded = box(10, 10, 10), painted = box(10, 10, 10);
    const VxGePoint3d edge(5, 0, 5);
    VxArray<double> radii, none;
    radii.append(1);
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(rounded, VxDb::kForWrite);
      EXPECT_EQ(solid->filletEdges(edgesAt(*solid.object(), &edge), radii, none, none), 0);
    }
    // The rounded edge is 10 long. A radius of 1 takes away 1 - pi / 4 of its cross-section, about
    // 2.146 in total.
    EXPECT_NEAR(volumeAt(rounded), 1000 - 10 * (1 - M_PI / 4), 1e-6);
    const VxDbObjectPointer<VxDb3dSolid> solid(painted, VxDb::kForWrite);
    const VxDbSubentId top = facesTowards(*solid.object(), {0, 0, 1})[0];
    EXPECT_EQ(solid->setSubentColor(top, VxCmColor::fromIndex(1)), 0);
    VxCmColor color;
    EXPECT_EQ(solid->getSubentColor(top, color), 0);
    EXPECT_EQ(color.colorIndex(), 1);
  };
  RUN_IN_OWN_PROCESS(edit());
}

// A release without histories may have changed the body. A history that does not match the body is not used.
TEST_F(RecordedSolids, BodyChangedElsewhereEndsTheHistory)
{
  const VxDbObjectId id = box(2, 3, 4);
  // The step is changed without a rebuild, so the file gets a body of 24 with a history that would
  // give 7 * 3 * 4 = 84. This mismatch looks like a body that was changed elsewhere.
  VxDbObjectPointer<VxDbShBox>(stepsOf(id)[0], VxDb::kForWrite)->setLength(7);
  const VxString path = file("drawing");
  ASSERT_EQ(drawing->saveDrawing(path, 24), 0);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), 0);
  EXPECT_NEAR(volumeAt(counterpart(read, id)), 24, 1e-9);
  EXPECT_FALSE(VxDbObjectPointer<VxDb3dSolid>(counterpart(read, id))->recordHistory());
}

// If only the body in the file is damaged, the history must rebuild it.
TEST_F(RecordedSolids, SurviveADamagedBodyFromAnEarlierRelease)
{
  const VxDbObjectId id = box(2, 3, 4);
  const std::string path = vxToUtf8(file("drawing"));
  ASSERT_EQ(drawing->saveDxf(file("drawing"), 24), 0);
  std::stringstream text;
  text << std::ifstream(path).rdbuf();
  std::string damaged = text.str();
  const size_t body = damaged.find("VxDbModelerGeometry");
  ASSERT_NE(body, std::string::npos);
  // Two missing lines make the solid unreadable. After saving it in the other format, it is readable again except for its body.
  const size_t entity = damaged.rfind("VxDbEntity", body);
  size_t line = entity;
  // Goes back over three line ends, to the start of the second line before the marker. DXF
  // alternates group codes and values, so the erased lines are the value of the previous group and
  // the code of the marker, and the groups after them no longer pair up correctly.
  for (int i = 0; i < 3; ++i)
    line = damaged.rfind('\n', line - 1);
  damaged.erase(line + 1, entity - line - 1);
  std::ofstream(path) << damaged;

  VxDbDatabase first(false), read(false);
  ASSERT_EQ(first.readDxf(file("drawing")), 0);
  ASSERT_EQ(throughFile(first, file("drawing"), false, read), Velt::Ok);
  host().setWorkingDatabase(&read);
  const VxDbObjectId solid = counterpart(read, id);
  const VxDbObjectPointer<VxDb3dSolid> opened(solid);
  ASSERT_TRUE(opened);
  // The body must really be lost here. Otherwise the volume below would not show that the history
  // rebuilt it.
  EXPECT_TRUE(opened->isNull());
  // This pointer lives until the end of the test, so the solid is closed explicitly before resize
  // edits it.
  opened->close();
  ASSERT_FALSE(stepsOf(solid).isEmpty());
  EXPECT_EQ(resize(solid, 0, 5), 0);
  EXPECT_NEAR(volumeAt(solid), 60, 1e-9);
  host().setWorkingDatabase(drawing.get());
}

// Histories are checked after a drawing was read, but must wait while another thread has the drawing locked.
TEST_F(RecordedSolids, AreCheckedAfterAReadUnderTheLockOfTheDrawing)
{
  // Locks the drawing from another thread before its histories are checked.
  class Other final : public VxRxEventReactor
  {
  public:
    explicit Other(std::chrono::milliseconds patience) : m_patience(patience)
    {
      VxDbEventImp::vxDbEventObj()->addReactor(this);
    }
    ~Other() override { VxDbEventImp::vxDbEventObj()->removeReactor(this); }
    void drawingOpened(VxDbDatabase* read) override
    {
      // The promise is local and the thread refers to it, so this method must not return before
      // the thread has set it. The wait below ensures that, and also that the lock is already held
      // when the read goes on.
      std::promise<void> locked;
      sawEnd = std::async(std::launch::async, [&locked, this, lock = read->imp()->lock()] {
        lock->lock();
        locked.set_value();
        // Holds the lock until the end is announced or the patience runs out. The result tells
        // which came first.
        const bool isOver = end.get_future().wait_for(m_patience) == std::future_status::ready;
        lock->unlock();
        return isOver;
      });
      locked.get_future().wait();
    }
    std::promise<void> end;
    std::future<bool> sawEnd;

  private:
    std::chrono::milliseconds m_patience;
  };
  box(2, 3, 4);
  ASSERT_EQ(drawing->saveDrawing(file("drawing"), 24), 0);
  for (const bool isLockingOff : {false, true})
  {
    VxDbImpLock::setLockingDisabled(isLockingOff);
    // With locking, the read can only finish once the thread gives up after 100 ms, so the thread
    // never sees the end in time. Without locking, the read does not wait, and the end is
    // announced long before the 60 seconds are over. The long patience keeps a slow machine from
    // failing the test.
    Other other(std::chrono::milliseconds(isLockingOff ? 60000 : 100));
    VxDbDatabase read(false);
    EXPECT_EQ(read.readDrawing(file("drawing")), 0);
    other.end.set_value();
    VxDbImpLock::setLockingDisabled(false);
    // The result is true only if the read finished while the other thread was still holding on.
    // That must be so exactly when locking is off.
    EXPECT_EQ(other.sawEnd.get(), isLockingOff);
  }
}

// Newer releases save the history itself. Older ones only pass it on, as data that they do not understand. It must be usable after
// reading, unless the body was changed there. Explicit bodies are saved as a whole.
TEST_F(RecordedSolids, TravelThroughFiles)
{
  // Unlike the other two, b is made without a recorded history, so it enters the union as an
  // explicit body. The three steps expected below are the first box, this body and the boolean.
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20, false), lone = box(2, 3, 4);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  for (const auto& [version, isText] :
       {std::pair(33, false), {33, true}, {29, false}, {29, true}, {24, false}, {24, true}})
  {
    // Text files are traced as the version plus 100, so 129 means version 29 as DXF.
    SCOPED_TRACE(version + isText * 100);
    const VxString path = file("drawing");
    ASSERT_EQ(isText ? drawing->saveDxf(path, version) : drawing->saveDrawing(path, version), 0);
    VxDbDatabase read(false);
    host().setWorkingDatabase(&read);
    ASSERT_EQ(isText ? read.readDxf(path) : read.readDrawing(path), 0);
    const VxDbObjectId solid = counterpart(read, a);
    EXPECT_NEAR(volumeAt(solid), 1160, 1e-9);
    ASSERT_EQ(stepsOf(solid).length(), 3);
    EXPECT_EQ(resize(solid, 0, 12), 0);
    // The first box becomes 12 * 10 * 10 = 1200, and the parts of b outside it still add 160.
    EXPECT_NEAR(volumeAt(solid), 1360, 1e-9);
    EXPECT_EQ(resize(counterpart(read, lone), 0, 4), 0);
    EXPECT_NEAR(volumeAt(counterpart(read, lone)), 48, 1e-9);
    host().setWorkingDatabase(drawing.get());
  }
}

// A history that comes back from an older release is rebuilt and compared with the body in the file. So rebuilding must give
// exactly the same body.
TEST_F(RecordedSolids, LoftsAndSweepsComeBackFromEarlierReleases)
{
  VxGeFitData data;
  data.periodic = true;
  for (int i = 0; i < 8; ++i)
  {
    // The points lie alternately on an ellipse with radii 2.5 and 4 and at 0.7 of that, which
    // gives a closed wavy curve. The first point is not repeated, because the fit is periodic.
    const double turn = i * M_PI / 4, reach = i % 2 ? 0.7 : 1;
    data.points.append({2.5 * reach * std::cos(turn), 4 * reach * std::sin(turn), 8});
  }
  VxDbSpline wave(VxGeNurbCurve3d(data, 3));
  VxDbEllipse ellipse({}, VxGeVector3d::kZAxis, {3, 0, 0}, 0.6);
  const auto outline = rectangle(-2, 2, 5);
  VxDb3dPolyline bent(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {0, 0, 12}, {8, 0, 20}}), false);
  VxDbSweepOptions sweep;
  VxDbLoftOptions loft, closed;
  closed.setClosed(true);
  closed.setPeriodic(true);
  VxArray<VxDbEntity*> cornered = listOf<VxDbEntity*>({outline.get(), &wave}),
                       round = listOf<VxDbEntity*>({&ellipse, &wave}), around, guides;
  // The list of sections keeps pointers to these circles. A deque does not move its elements when
  // it grows at the end, whereas a vector could.
  std::deque<VxDbCircle> rings;
  for (int i = 0; i < 4; ++i)
  {
    const double turn = i * M_PI / 2;
    // Each circle faces along the tangent of a ring with radius 10, so the closed loft runs once
    // around the origin.
    around.append(&rings.emplace_back(VxGePoint3d(10 * std::cos(turn), 10 * std::sin(turn), 0),
                                      VxGeVector3d(-std::sin(turn), std::cos(turn), 0), 2));
  }
  const std::function<Velt::ErrorStatus(VxDb3dSolid&)> kinds[] = {
    [&](VxDb3dSolid& solid) { return solid.createLoftedSolid(around, guides, nullptr, closed); },
    [&](VxDb3dSolid& solid) { return solid.createLoftedSolid(cornered, guides, nullptr, loft); },
    [&](VxDb3dSolid& solid) { return solid.createLoftedSolid(round, guides, nullptr, loft); },
    [&](VxDb3dSolid& solid) { return solid.createSweptSolid(&ellipse, &bent, sweep); },
    [&](VxDb3dSolid& solid) { return solid.createSweptSolid(outline.get(), &bent, sweep); }};
  std::vector<VxDbObjectId> solids;
  for (const auto& make : kinds)
  {
    auto* const solid = new VxDb3dSolid;
    solid->setRecordHistory(true);
    EXPECT_EQ(make(*solid), Velt::Ok);
    solids.push_back(post(*drawing, solid));
  }
  for (const int release : {24, 27})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(*drawing, file("drawing"), false, read, release), Velt::Ok);
    // The recording is still on only if the rebuilt body matched the one in the file. The number
    // in the message is the index of the failing entry in the list of kinds.
    for (const VxDbObjectId& solid : solids)
      EXPECT_TRUE(VxDbObjectPointer<VxDb3dSolid>(counterpart(read, solid))->recordHistory()) << &solid - solids.data();
  }
}

// A session without persistent naming cannot use histories, but must save them for one that can.
TEST_F(RecordedSolids, WaitForASessionThatUsesThem)
{
  const VxDbObjectId id = box(2, 3, 4);
  for (const bool asText : {false, true})
  {
    VxDbDatabase without(false), with(false);
    // Only the first read happens without naming. The switch must be off again before the second
    // one, which is expected to bring the history back.
    host().setAssociativePersistenceOff(true);
    EXPECT_EQ(throughFile(*drawing, file("early"), asText, without, 24), Velt::Ok);
    host().setAssociativePersistenceOff(false);
    // Naming is on again at this point, but the solid that was read without it must still report
    // no history.
    EXPECT_FALSE(VxDbObjectPointer<VxDb3dSolid>(counterpart(without, id))->recordHistory());
    ASSERT_EQ(throughFile(without, file("later"), asText, with), Velt::Ok);
    host().setWorkingDatabase(&with);
    const VxDbObjectId there = counterpart(with, id);
    EXPECT_TRUE(VxDbObjectPointer<VxDb3dSolid>(there)->recordHistory());
    ASSERT_EQ(stepsOf(there).length(), 1);
    EXPECT_EQ(resize(there, 0, 5), 0);
    EXPECT_NEAR(volumeAt(there), 60, 1e-9);
    host().setWorkingDatabase(drawing.get());
  }
}

// Reading a drawing must not build any bodies, so that large drawings open fast.
TEST_F(RecordedSolids, ReadingBuildsNoBody)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolSubtract, b), 0);
  ASSERT_EQ(drawing->saveDrawing(file("drawing"), 33), 0);
  const size_t before = VxModeler::liveEntities();
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(file("drawing")), 0);
  // The count is compared before anything asks for a volume, since that needs the body and would
  // build it.
  EXPECT_EQ(VxModeler::liveEntities(), before);
  EXPECT_NEAR(volumeAt(counterpart(read, a)), 840, 1e-9);
}

// One bit of the evaluation graph is damaged, and the body has a material mapper that its steps do not have. The history must be
// ignored, and the body kept.
TEST_F(RecordedSolids, UnreadableHistoryIsLeftAlone)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  VxDbObjectId graph;
  // The id of the graph is fetched now, because its bytes are looked up in the saved file later.
  VxDbObjectPointer<VxDbShHistory>(historyOf(a))->getGraph(graph);
  {
    // The pointer has a scope of its own, so the solid is closed before the drawing is saved.
    const VxDbObjectPointer<VxDb3dSolid> solid(a, VxDb::kForWrite);
    BODY* const body = solid->getLockedWritableKELBody();
    VxArray<FACE*> faces;
    VxModeler::Query::getAllFaces(body, faces, false);
    VxGiMapper mapper;
    mapper.projection = 3;
    // The mapper is put on the body directly and not through the solid, so no step records it.
    VxDbKel::setMaterialMapper(faces[0], mapper);
    solid->commitWritableKELBody();
  }
  const VxString path = file("drawing");
  for (const int version : {29, 33})
  {
    SCOPED_TRACE(version);
    ASSERT_EQ(drawing->saveDrawing(path, version), 0);
    VxDbMemoryDwgFiler record(drawing.get());
    // The graph must be written in the same version as the file, or its bytes would not be found
    // there.
    record.setDwgVersion(version, 0);
    ASSERT_EQ(VxDbObjectPointer<VxDbObject>(graph)->dwgOut(&record), 0);
    std::string bytes(record.buffer().bytes().begin(), record.buffer().bytes().end()), damaged = bytes;
    // Flipping the lowest bit of the last byte keeps the length, so the data around the graph
    // stays in place.
    damaged.back() ^= 1;
    renameInFile(path, bytes, damaged);

    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(path), 0);
    const VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, a), VxDb::kForWrite);
    EXPECT_NEAR(shapeOf(*solid.object()).volume, 1160, 1e-9);
    EXPECT_FALSE(solid->recordHistory());
    VxDb3dSolid tool;
    // The slab is 2 high and wider than the solid, so 10 * 10 * 2 = 200 remains. The solid must be
    // editable like one that never had a history.
    ASSERT_EQ(tool.createBox(20, 20, 2), 0);
    EXPECT_EQ(solid->booleanOper(VxDb::kBoolIntersect, &tool), 0);
    EXPECT_NEAR(shapeOf(*solid.object()).volume, 200, 1e-9);
  }
}

// A step of an unknown class stays where it is. As long as the class is unknown, the history cannot be used, but must be saved
// completely.
TEST_F(RecordedSolids, UnknownStepsSurvive)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  const VxString path = file("drawing");
  const auto rename = [&](const char* from, const char* to) { renameInFile(path, from, to); };
  ASSERT_EQ(drawing->saveDxf(path), 0);
  // Both the DXF name and the class name are replaced, so that nothing in the file leads to the
  // known class.
  rename("VXSH_BOX_CLASS", "VXSH_BUX_CLASS");
  rename("VxDbShBox", "VxDbShBux");
  for (const int version : {33, 29})
  {
    SCOPED_TRACE(version);
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDxf(path), 0);
    const VxDbObjectPointer<VxDb3dSolid> solid(counterpart(read, a), VxDb::kForWrite);
    EXPECT_NEAR(shapeOf(*solid.object()).volume, 1160, 1e-9);
    EXPECT_FALSE(solid->recordHistory());
    // Recording cannot be started anew while the unknown steps are still attached.
    EXPECT_EQ(solid->setRecordHistory(true), Velt::NoObject);
    // Saves over the file that was just read, so the second round reads what the first one wrote,
    // and the steps must survive two trips.
    ASSERT_EQ(read.saveDxf(path, version), 0);
  }
  rename("VXSH_BUX_CLASS", "VXSH_BOX_CLASS");
  rename("VxDbShBux", "VxDbShBox");
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDxf(path), 0);
  host().setWorkingDatabase(&read);
  // With the names restored, the steps must work again. A length of 6 for the second box gives
  // 1000 + 6 * 4 * 10 = 1240.
  EXPECT_EQ(resize(counterpart(read, a), 1, 6), 0);
  EXPECT_NEAR(volumeAt(counterpart(read, a)), 1240, 1e-9);
  host().setWorkingDatabase(drawing.get());
}
