// Tests of editing a helix by its grips, as a host does. The view is from the front, so heights can be dragged on the
// screen.
#include "../drawnSolids.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "giGripSession.h"
#include "giRecorder.h"
#include "helixes.h"
#include "ownProcess.h"

namespace {

// The values are indices into the grips of a session and into the tables of dimensionsShowTheSize,
// so their order matters. The functions tested in byNumber count differently.
enum Grip { Start, End, Axis, Top, Bottom };
constexpr int snapped = 1;   // flag of a drag that snaps to a point
// The x and z axes lie in the plane of this screen, so a drag along z is seen in full length.
const VxGiViewport front = VxGiViewport::along({0, -1, 0}, {0, 0, 1}, 0.1);

// The expected state of a helix. The height is positive even when the helix points down; then
// topCenter lies below center.
struct Size
{
  double base, top, turns, height;
  VxGePoint3d center, topCenter;
};

class HelixGrips : public KernelTest
{
protected:
  // Closes the helix after posting it, so that a session or a pointer can open it by its id.
  VxDbObjectId add(const HelixParameters& parameters = HelixParameters())
  {
    VxDbHelix* const helix = parameters.make();
    EXPECT_EQ(vxdbPostToDb(helix, &drawing), 0);
    const VxDbObjectId id = helix->objectId();
    helix->close();
    return id;
  }
  static VxArray<int> only(int grip)
  {
    VxArray<int> grips;
    grips.append(grip);
    return grips;
  }
  static VxGePoint3d topOf(const VxDbHelix& helix) { return helix.axisPoint() + helix.axisVector() * helix.height(); }

  static void expectSize(const VxDbHelix& helix, const Size& size)
  {
    EXPECT_NEAR(helix.baseRadius(), size.base, 1e-9);
    EXPECT_NEAR(helix.topRadius(), size.top, 1e-9);
    EXPECT_NEAR(helix.turns(), size.turns, 1e-9);
    EXPECT_NEAR(helix.height(), size.height, 1e-9);
    expectNear(helix.axisPoint(), size.center);
    expectNear(topOf(helix), size.topCenter);
    // totalLength follows from the parameters and lengthOf from the curve, so this notices a curve
    // that was not made anew. The tolerance allows for the approximation by a spline.
    EXPECT_NEAR(lengthOf(helix), helix.totalLength(), 0.1);
  }

  VxDbDatabase drawing;
};

TEST_F(HelixGrips, dragged)
{
  // By default the turn height of 5 is held, so turns follow the height: the top raised from 15 to
  // 30 gives 6 turns, and dragged 20 down it ends at -5 with 1 turn. The bottom grip keeps the top
  // in place and moves the base, except for the cone that stands on its tip: there the base stays
  // and the top rises to 20. The start scales both radii, so a cone of 2 and 1 becomes 4 and 2,
  // and ignores the 7 along the axis. The end changes the top radius alone.
  const struct
  {
    const char* name;
    HelixParameters parameters;
    int grip;
    VxGeVector3d offset;
    // An offset out of reach leaves the original size: 3015 / 5 would be 603 turns, more than the
    // 500 that a helix can have.
    Size size;
  } cases[] = {
    {"top up", {}, Top, {0, 0, 15}, {2, 2, 6, 30, {0, 0, 0}, {0, 0, 30}}},
    {"top below the base", {}, Top, {0, 0, -20}, {2, 2, 1, 5, {0, 0, 0}, {0, 0, -5}}},
    {"top up, turns held", {2, 2, 3, 5, VxDbHelix::kTurns}, Top, {0, 0, 15}, {2, 2, 3, 30, {0, 0, 0}, {0, 0, 30}}},
    {"top out of reach", {}, Top, {0, 0, 3000}, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"bottom down", {}, Bottom, {0, 0, -5}, {2, 2, 4, 20, {0, 0, -5}, {0, 0, 15}}},
    {"bottom above the top", {}, Bottom, {0, 0, 20}, {2, 2, 1, 5, {0, 0, 20}, {0, 0, 15}}},
    {"bottom of a cone on its tip", {0, 2, 3, 5}, Bottom, {0, 0, -5}, {0, 2, 4, 20, {0, 0, 0}, {0, 0, 20}}},
    {"bottom out of reach", {}, Bottom, {0, 0, -3000}, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"start", {}, Start, {2, 0, 0}, {4, 4, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"start of a cone", {2, 1, 3, 5}, Start, {2, 0, 7}, {4, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"end", {}, End, {1, 0, 0}, {2, 3, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"axis", {}, Axis, {1, 2, 3}, {2, 2, 3, 15, {1, 2, 3}, {1, 2, 18}}},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const VxDbObjectId id = add(c.parameters);
    VxGripSession session(id, &front);
    ASSERT_EQ(session.grips().length(), 5);
    ASSERT_EQ(session.pick(only(c.grip)), 0);
    // Offsets count from where the grip was picked and do not add up, so the last one decides. For
    // the top out of reach, the first part still gives a valid height of 915. The expected 15
    // shows that a failing offset brings back the original size and not the last valid one.
    for (const double part : {0.3, 2.0, 1.0})
      EXPECT_EQ(session.drag(c.offset * part), 0);
    // The image already has the new size before the commit. After it, the helix in the drawing
    // must have the same.
    expectSize(*VxDbHelix::cast(session.image()), c.size);
    EXPECT_EQ(session.commit(), 0);
    expectSize(*VxDbObjectPointer<VxDbHelix>(id).object(), c.size);
    // One undo takes back the whole commit but not the posting before it, so the id can still be
    // opened.
    EXPECT_EQ(vxdbUndo(&drawing), 0);
    expectSame(*VxDbObjectPointer<VxDbHelix>(id).object(), *HelixPtr(c.parameters.make()));
  }
}

// Dragged together, all grips move by the same offset.
TEST_F(HelixGrips, startMovesWithTheAxis)
{
  VxArray<int> both;
  both.append(Axis);
  both.append(Start);
  VxGripSession session(add(), &front);
  session.pick(both);
  EXPECT_EQ(session.drag({2, 0, 0}), 0);
  const VxDbHelix& helix = *VxDbHelix::cast(session.image());
  expectNear(helix.axisPoint(), {2, 0, 0});
  // The start goes along with the axis from 2 to 4, and its own offset takes it on to 6. The base
  // radius is then 4.
  expectNear(helix.startPoint(), {6, 0, 0});
}

// A snapped point sets the height of the helix. If the point lies at the height of the base, its position on the screen
// counts instead.
TEST_F(HelixGrips, endsWhereItIsSnappedTo)
{
  const VxGiViewport obliqueView = VxGiViewport::along({1, -2, 1}, {0, 0, 1}, 0.1);
  // A snapped point counts by its height, whatever its x and y: 30 gives 6 turns, -5 turns the
  // helix over. The third point lies at the height of the base. Going from it by 30 times the view
  // direction (1, -2, 1) leads to (0, 0, 30), so on the screen it coincides with that point of the
  // axis, and the height becomes 30.
  const struct
  {
    int grip;
    VxGePoint3d point;
    Size size;
  } cases[] = {{Top, {7, 9, 30}, {2, 2, 6, 30, {0, 0, 0}, {0, 0, 30}}},
               {Top, {7, 9, -5}, {2, 2, 1, 5, {0, 0, 0}, {0, 0, -5}}},
               {Top, {-30, 60, 0}, {2, 2, 6, 30, {0, 0, 0}, {0, 0, 30}}},
               {Bottom, {-9, 7, -15}, {2, 2, 6, 30, {0, 0, -15}, {0, 0, 15}}}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = add();
    VxGripSession session(id, &obliqueView);
    session.pick(only(one.grip));
    EXPECT_EQ(session.dragTo(one.point, VxDbGripData::kObjectSnap), 0);
    EXPECT_EQ(session.commit(), 0);
    expectSize(*VxDbObjectPointer<VxDbHelix>(id).object(), one.size);
  }
}

// Heights are measured on the screen. So without a view, and in a view along the axis, dragging must not change them.
TEST_F(HelixGrips, heightsNeedAView)
{
  // One helix serves all combinations, because no session is committed.
  const VxDbObjectId id = add();
  const VxGiViewport above = VxGiViewport::top();
  // The cast gives both list elements the same type; with a bare nullptr the type of the list
  // could not be deduced.
  for (const VxGiViewport* view : {&above, static_cast<const VxGiViewport*>(nullptr)})
    for (const int grip : {Top, Bottom})
      for (const int flags : {0, snapped})
      {
        VxGripSession session(id, view);
        session.pick(only(grip));
        // The drag reports success although it changes nothing.
        EXPECT_EQ(session.drag({0, 0, 7}, flags), 0);
        EXPECT_EQ(VxDbHelix::cast(session.image())->height(), 15);
      }
}

// --- dimensions

TEST_F(HelixGrips, dimensionsShowTheSize)
{
  // The unit format and precision are set in the working drawing and not in the one that holds the
  // helix; the dimensions are expected to follow the former.
  WorkingDrawing working;
  constexpr int architectural = 4;
  working.drawing.setLunits(architectural);
  working.drawing.setLuprec(2);
  // One row for each grip, in the order of Grip: the first dimension before the drag, the second
  // before the drag, and the first after it. Raising the bottom by 7, for instance, shortens the
  // height from 15 to 8.
  const double sizes[][3] = {{2, 0, 4}, {2, 0, 3}, {15, 0, 15}, {15, 0, 22}, {15, 0, 8}};
  const VxGeVector3d offsets[] = {{2, 0, 0}, {1, 0, 0}, {1, 0, 0}, {0, 0, 7}, {0, 0, 7}};
  for (const int grip : {Start, End, Axis, Top, Bottom})
  {
    SCOPED_TRACE(grip);
    const VxDbObjectId id = add();
    VxGripSession session(id, &front);
    const auto hovering = session.hover(grip);
    ASSERT_EQ(hovering.length(), grip == Axis ? 2 : 1);
    EXPECT_NEAR(hovering[0]->dimension()->measurement(), sizes[grip][0], 1e-9);
    session.pick(only(grip));
    const auto& dimensions = session.dimensions();
    ASSERT_EQ(dimensions.length(), 2);
    EXPECT_NEAR(dimensions[0]->dimension()->measurement(), sizes[grip][0], 1e-9);
    EXPECT_NEAR(dimensions[1]->dimension()->measurement(), sizes[grip][1], 1e-9);
    session.drag(offsets[grip]);
    EXPECT_NEAR(dimensions[0]->dimension()->measurement(), sizes[grip][2], 1e-9);
    // The second dimension shows how far the grip was dragged. For the start it is an angle
    // instead, which stays 0 when the start moves straight outwards.
    EXPECT_NEAR(dimensions[1]->dimension()->measurement(), grip == Start ? 0 : offsets[grip].length(), 1e-9);
    EXPECT_EQ(dimensions[0]->dimension()->unitFormat(), architectural);
    EXPECT_EQ(dimensions[0]->dimension()->precision(), 2);
  }
}

TEST_F(HelixGrips, typedValues)
{
  constexpr double quarter = M_PI / 2;
  // The first dimension sets a size, the second a change from the size before the drag: 5 typed
  // after a drag upwards gives 15 + 5 = 20, after one downwards 15 - 5 = 10. The drag thus decides
  // the side, also for a height typed while the top is below the base. For the start, the second
  // value is an angle, and the radius remains that of the dragged point (2, 1), the root of 5.
  const struct
  {
    const char* name;
    int grip, dimension;
    VxGeVector3d drag;
    double value;
    // A value that leads to no valid size brings back the one before the drag. A height of 0 typed
    // after dragging the top by 2 gives 15, not 17. A value typed for the axis grip changes
    // nothing.
    Size size;
  } cases[] = {
    {"height", Top, 0, {0, 0, 2}, 12, {2, 2, 2.4, 12, {0, 0, 0}, {0, 0, 12}}},
    {"height on the other side", Top, 0, {0, 0, -20}, 12, {2, 2, 2.4, 12, {0, 0, 0}, {0, 0, -12}}},
    {"higher", Top, 1, {0, 0, 2}, 5, {2, 2, 4, 20, {0, 0, 0}, {0, 0, 20}}},
    {"lower", Top, 1, {0, 0, -2}, 5, {2, 2, 2, 10, {0, 0, 0}, {0, 0, 10}}},
    {"lower by everything", Top, 1, {0, 0, -2}, 15, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"height from the bottom", Bottom, 0, {0, 0, -2}, 20, {2, 2, 4, 20, {0, 0, -5}, {0, 0, 15}}},
    {"deeper", Bottom, 1, {0, 0, -2}, 5, {2, 2, 4, 20, {0, 0, -5}, {0, 0, 15}}},
    {"less deep", Bottom, 1, {0, 0, 2}, 5, {2, 2, 2, 10, {0, 0, 5}, {0, 0, 15}}},
    {"radius", Start, 0, {1, 0, 0}, 5, {5, 5, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"angle", Start, 1, {0, 1, 0}, quarter, {std::sqrt(5.0), std::sqrt(5.0), 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"top radius", End, 0, {1, 0, 0}, 5, {2, 5, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"wider", End, 1, {1, 0, 0}, 1.5, {2, 3.5, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"narrower", End, 1, {-1, 0, 0}, 1.5, {2, 0.5, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"narrower than nothing", End, 1, {-1, 0, 0}, 2.5, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"nothing", Top, 0, {0, 0, 2}, 0, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"less than nothing", End, 0, {1, 0, 0}, -1, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {"axis", Axis, 0, {1, 0, 0}, 7, {2, 2, 3, 15, {0, 0, 0}, {0, 0, 15}}},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const VxDbObjectId id = add();
    VxGripSession session(id, &front);
    session.pick(only(c.grip));
    session.drag(c.drag);
    // The session accepts the value even where the helix cannot follow it.
    EXPECT_TRUE(session.type(session.dimensions()[c.dimension], c.value));
    EXPECT_EQ(session.commit(), 0);
    const VxDbObjectPointer<VxDbHelix> helix(id);
    EXPECT_NEAR(helix->baseRadius(), c.size.base, 1e-9);
    EXPECT_NEAR(helix->topRadius(), c.size.top, 1e-9);
    EXPECT_NEAR(helix->turns(), c.size.turns, 1e-9);
    expectNear(helix->axisPoint(), c.size.center);
    // This covers the height as well, since topOf multiplies the axis vector by it.
    expectNear(topOf(*helix.object()), c.size.topCenter);
  }
}

// A typed change of the height must work wherever the helix stands in the view.
TEST_F(HelixGrips, growsByATypedChangeWithoutADrag)
{
  const VxGiViewport view = VxGiViewport::perspective({100, 100, 100}, {}, {0, 0, 1}, 0.1);
  // The helix stands at ten places in a perspective view, and without a drag there is no side to
  // take the sign from. At each place 5 must add to the 15.
  for (double x = 0; x < 10; ++x)
  {
    SCOPED_TRACE(x);
    const VxDbObjectId id = add();
    // The temporary pointer closes the helix at the end of the statement, before the session uses
    // it.
    EXPECT_EQ(VxDbObjectPointer<VxDbHelix>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({x, 0, 0})), 0);
    VxGripSession session(id, &view);
    session.pick(only(Top));
    EXPECT_TRUE(session.type(session.dimensions()[1], 5));
    EXPECT_NEAR(VxDbHelix::cast(session.image())->height(), 20, 1e-9);
  }
}

TEST_F(HelixGrips, typedRadiusAndAngleHold)
{
  const VxDbObjectId id = add();
  const auto start = [](const VxGripSession& session) { return VxDbHelix::cast(session.image())->startPoint(); };
  VxGripSession session(id, &front);
  session.pick(only(Start));
  VxDbDimData *const radius = session.dimensions()[0], *const angle = session.dimensions()[1];
  session.type(radius, 5);
  // The start at (2, 0) is dragged to (0, 1). This gives the direction, while the typed radius
  // sets the distance, hence (0, 5).
  session.drag({-2, 1, 0});
  expectNear(start(session), {0, 5, 0});
  session.drag({-2, -3, 0});
  expectNear(start(session), {0, -5, 0});
  session.type(angle, M_PI / 2);
  // A quarter turn from the x axis fits both (0, 5) and (0, -5); the start stays on the side where
  // it is.
  expectNear(start(session), {0, -5, 0});
  // The dragged point (-2, 0.1) lies slightly on the other side, but the typed angle keeps its
  // side.
  session.drag({-4, 0.1, 0});
  expectNear(start(session), {0, -5, 0});
  // Without the typed radius the distance of the dragged point counts again: (-3, 0) is 3 away
  // from the axis. The angle still holds, so the start comes to (0, -3).
  session.clearTyped(radius);
  session.drag({-5, 0, 0});
  expectNear(start(session), {0, -3, 0});
  session.clearTyped(angle);
  session.drag({1, 0, 0});
  expectNear(start(session), {3, 0, 0});
}

TEST_F(HelixGrips, severalAtOnce)
{
  const VxDbObjectId id = add();
  VxGripSession session(id, &front);
  VxArray<int> grips = only(Bottom);
  grips.append(End);
  session.pick(grips);
  // Each grip takes its part of the offset: the bottom goes down by 15, which makes the height 30,
  // and the end goes out by 1, which makes the top radius 3.
  EXPECT_EQ(session.drag({1, 0, -15}, snapped), 0);
  EXPECT_EQ(VxDbHelix::cast(session.image())->height(), 30);
  EXPECT_NEAR(VxDbHelix::cast(session.image())->topRadius(), 3, 1e-9);
  EXPECT_TRUE(session.dimensions()[0]->flags & VxDbDimData::kHidden);
  EXPECT_FALSE(session.dimensions()[2]->flags & VxDbDimData::kHidden);
}

// Getting the grips again must not affect a running session.
TEST_F(HelixGrips, twoSessions)
{
  const VxDbObjectId id = add();
  VxGripSession first(id, &front);
  first.pick(only(Top));
  VxArray<VxDbGripData*> again;
  // The caller owns the grip data it gets here and deletes it while the first session still runs.
  // That session must not depend on these objects.
  VxDbObjectPointer<VxDbHelix>(id)->getGripPoints(again, 0.1, 5, front.viewDir(), 4);
  for (const VxDbGripData* grip : again)
    delete grip;
  EXPECT_EQ(first.drag({0, 0, 15}), 0);
  EXPECT_EQ(first.commit(), 0);
  EXPECT_EQ(VxDbObjectPointer<VxDbHelix>(id)->height(), 30);
}

TEST_F(HelixGrips, trianglesAreNotSeenEdgeOn)
{
  const VxDbObjectId id = add();
  for (const VxGiViewport& view : {front, VxGiViewport::along({1, 0, 0}, {0, 0, 1}, 0.1)})
  {
    VxGripSession session(id, &view);
    VxGiRecorder picture;
    session.recordGrips(picture);
    std::vector<VxGiGlyph> triangles;
    for (const VxGiRecord& record : picture.records())
      if (record.kind == VxGiRecord::Glyph && record.glyph.name == L"triangle")
        triangles.push_back(record.glyph);
    ASSERT_EQ(triangles.size(), 3u);
    // For unit vectors, a product below 0.3 means that dir2 is within about 17 degrees of the
    // screen plane. Both views are horizontal but at right angles, so a fixed direction along x or
    // y would fail in one of them.
    for (const VxGiGlyph& upright : {triangles[1], triangles[2]})
      EXPECT_LT(std::fabs(upright.dir2.dotProduct(view.viewDir())), 0.3);
    // The bottom grip stands 1 below the base and not on the axis point.
    expectNear(session.grips()[Bottom]->point, {0, 0, -1});
  }
}

// --- grips by number

TEST_F(HelixGrips, byNumber)
{
  // The functions called by number take no view, so the current one is set here for the whole
  // test. Heights could not be dragged without it.
  const VxGiScopedViewport view(nullptr, &front), ofDrawing(&drawing, &front);
  using Move = Velt::ErrorStatus (VxDbHelix::*)(const VxArray<int>&, const VxGeVector3d&);
  // Both functions are called through the same pointer type. It also selects the overload that
  // takes indices; moveGripPointsAt has another one that takes the data of grips.
  const Move grip = &VxDbHelix::moveGripPointsAt, stretch = &VxDbHelix::moveStretchPointsAt;
  // Grips count axis, start, top, end; stretch points count start, end, top, bottom. The offset is
  // {1, 0, 3} throughout, and each point uses the part that suits it: the top makes the height 18
  // with 3.6 turns, the bottom makes it 12 with 2.4.
  const struct
  {
    Move move;
    int index;
    Size size;
  } cases[] = {
    {grip, 0, {2, 2, 3, 15, {1, 0, 3}, {1, 0, 18}}},      {grip, 1, {3, 3, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {grip, 2, {2, 2, 3.6, 18, {0, 0, 0}, {0, 0, 18}}},    {grip, 3, {2, 3, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {stretch, 0, {3, 3, 3, 15, {0, 0, 0}, {0, 0, 15}}},   {stretch, 1, {2, 3, 3, 15, {0, 0, 0}, {0, 0, 15}}},
    {stretch, 2, {2, 2, 3.6, 18, {0, 0, 0}, {0, 0, 18}}}, {stretch, 3, {2, 2, 2.4, 12, {0, 0, 3}, {0, 0, 15}}}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectPointer<VxDbHelix> helix(add(), VxDb::kForWrite);
    EXPECT_EQ((*helix.object().*one.move)(only(one.index), {1, 0, 3}), 0);
    expectSize(*helix.object(), one.size);
  }

  const VxDbObjectPointer<VxDbHelix> moved(add(), VxDb::kForWrite);
  // Start, end and top together move the helix as a whole. Applied one after the other, they would
  // change both radii and the height.
  VxArray<int> all = only(0);
  all.append(1);
  all.append(2);
  EXPECT_EQ(moved->moveStretchPointsAt(all, {1, 0, 3}), 0);
  expectSize(*moved.object(), {2, 2, 3, 15, {1, 0, 3}, {1, 0, 18}});

  const VxDbObjectPointer<VxDbHelix> helix(add(), VxDb::kForWrite);
  VxGePoint3dArray points;
  VxArray<int> modes, ids;
  ASSERT_EQ(helix->getGripPoints(points, modes, ids), 0);
  ASSERT_EQ(points.length(), 4);
  expectNear(points[2], {0, 0, 15});
  ASSERT_EQ(helix->getStretchPoints(points), 0);
  EXPECT_EQ(points.length(), 7);
  EXPECT_EQ(helix->moveGripPointsAt(only(4), {1, 0, 0}), Velt::OutOfRange);
  // Kept for comparing addresses. The next move replaces the curve, so this pointer must not be
  // followed afterwards.
  const auto* const curve = helix->imp()->curve();
  EXPECT_EQ(helix->moveGripPointsAt(VxArray<int>(), {1, 0, 0}), 0);
  EXPECT_NE(helix->imp()->curve(), curve) << "made anew";
}

// --- without associative persistence a helix is edited like any curve

void moveAsCurve()
{
  (*VxDbHostApplicationServices::getRefPtr())->setAssociativePersistenceOff(true);
  modelerStart();
  const HelixPtr helix(HelixParameters().make());
  VxArray<VxDbGripData*> grips;
  ASSERT_EQ(helix->getGripPoints(grips, 0.1, 5, front.viewDir(), 4), 0);
  ASSERT_EQ(grips.length(), 1);
  VxArray<void*> appData;
  // The data identifies the grip to the move, so the grip is deleted only after that.
  appData.append(grips[0]->appData);
  EXPECT_EQ(helix->moveGripPointsAt(appData, {1, 2, 3}, 0), 0);
  delete grips[0];
  expectNear(helix->axisPoint(), {1, 2, 3});
  expectNear(helix->startPoint(), {3, 2, 3});
  expectNear(endOf(*helix), {3, 2, 18});

  VxGeMatrix3d stretched;
  // Doubles z and keeps x and y. The end at 18 goes to 36, while the radius stays 2.
  stretched(2, 2) = 2;
  EXPECT_EQ(helix->transformBy(stretched), 0);
  expectNear(endOf(*helix), {3, 2, 36});
}

TEST_F(HelixGrips, withoutAssociativePersistence)
{
  // The setting is made in the host, which the whole process shares, so it would otherwise reach
  // the tests that run later.
  RUN_IN_OWN_PROCESS(moveAsCurve());
}

}   // namespace
