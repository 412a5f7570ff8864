// Tests of editing solids by the grips of their primitives, as a host does.
#include "../modelledSolids.h"
#include "../solhist/recordedSolids.h"

#include "dbResbuf.h"
#include "giGripSession.h"
#include "giRecorder.h"
#include "grips/solidGripData.h"
#include "ownProcess.h"
#include "solhist/nodes/dbShBrep.h"
#include "solhist/nodes/dbShCylinder.h"

#include <malloc.h>

namespace {

// Builds solids with a recorded history, drags their grips through a VxGripSession, and checks the
// result by volume, extents and status. In the usual path a lambda creates the shape, the grip is
// looked up by its index and picked, the drag is committed, and the solid is measured. Many tests
// then call rebuild, which shows whether the recorded step followed the edit as well as the
// visible body. The tests share the fixture's drawing and its view, and the view must be set
// before a session is opened, because grips and drags depend on it.
class SolidGrips : public RecordedSolids
{
protected:
  using Make = Velt::ErrorStatus (*)(VxDb3dSolid& solid);

  VxDbObjectId made(Make make)
  {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // Recording is switched on before the shape is created, so that the creation becomes a step of
    // the history. The solid is already in the drawing by then.
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(make(*solid.object()), 0);
    return id;
  }
  // Grips are found by the index in their data, not by their position in the list. The cast relies
  // on ShPrimitiveAppData being the common base of the grip data. A missing grip fails the test
  // but still gives 0, so that the caller can go on.
  static int place(const VxGripSession& session, int index)
  {
    for (int i = 0; i < session.grips().length(); ++i)
      if (static_cast<const ShPrimitiveAppData*>(session.grips()[i]->appData)->index == index)
        return i;
    ADD_FAILURE() << "no grip " << index;
    return 0;
  }
  Velt::ErrorStatus drag(const VxDbObjectId& id, int grip, const VxGeVector3d& offset, int flags = 0)
  {
    VxGripSession session(id, &view);
    session.pick(place(session, grip));
    const Velt::ErrorStatus status = session.drag(offset, flags);
    // Commit must report the same status as the drag, so a refused drag may not turn into a
    // success here.
    EXPECT_EQ(session.commit(), status);
    return status;
  }
  static VxDbExtents extents(const VxDbObjectId& id)
  {
    VxDbExtents extents;
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id)->getGeomExtents(extents), 0);
    return extents;
  }
  // The drill has radius 2 and is longer than the cube, so it goes right through and leaves 1000 -
  // 40 * pi.
  VxDbObjectId drilledCube()
  {
    const VxDbObjectId cube = box(10, 10, 10);
    const VxDbObjectId drill = made([](VxDb3dSolid& s) { return s.createFrustum(20, 2, 2, 2); });
    EXPECT_EQ(combine(cube, VxDb::kBoolSubtract, drill), 0);
    return cube;
  }
  static Velt::ErrorStatus makeBox(VxDb3dSolid& solid) { return solid.createBox(10, 4, 2); }

  // Looking along a diagonal, no axis of an upright box points straight at the viewer, so all its
  // grips are offered. Tests that need another view replace this one or pass their own.
  VxGiViewport view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
};

TEST_F(SolidGrips, everyShape)
{
  const double pi = M_PI;
  constexpr const wchar_t *boxes = L"BoxAppData", *cones = L"ConeAppData", *tori = L"TorusAppData";
  // Each case gives the shape, the index of the grip, the offset, the volumes before and after,
  // and the expected class of the grip data. Grip 5 of the box is its top: 3 up makes the height 5
  // and the volume 10 * 4 * 5 = 200. Moved 5 down, it passes the bottom at -1 and ends at -4,
  // which leaves a box of height 3 and volume 120. The side grip 8 behaves differently: moved by
  // -11 it would pass the opposite side, and the box keeps its 80 although the drag succeeds.
  const struct
  {
    Make make;
    int grip;
    VxGeVector3d offset;
    double before, after;
    const wchar_t* data = boxes;
  } cases[] = {
    {makeBox, 5, {0, 0, 3}, 80, 200},
    {makeBox, 6, {0, 0, -3}, 80, 200},
    {makeBox, 3, {5, 2, 0}, 80, 180},
    {makeBox, 5, {0, 0, -5}, 80, 120},
    {makeBox, 8, {-11, 0, 0}, 80, 80},
    {[](VxDb3dSolid& s) { return s.createWedge(10, 4, 2); }, 8, {10, 0, 0}, 40, 80},
    {[](VxDb3dSolid& s) { return s.createWedge(10, 4, 2); }, 5, {0, 0, -6}, 40, 80},
    {[](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 3); }, 4, {3, 0, 0}, 90 * pi, 360 * pi, cones},
    {[](VxDb3dSolid& s) { return s.createFrustum(10, 4, 4, 2); }, 7, {-2, 0, 0}, 280 * pi / 3, 160 * pi, cones},
    {[](VxDb3dSolid& s) { return s.createSphere(3); }, 2, {3, 0, 0}, 36 * pi, 288 * pi, L"ShPrimitiveAppData"},
    {[](VxDb3dSolid& s) { return s.createTorus(5, 2); }, 5, {-5, 0, 0}, 40 * pi * pi, 80 * pi * pi, tori},
    {[](VxDb3dSolid& s) { return s.createTorus(5, 2); }, 4, {0, 0, -1}, 40 * pi * pi, 10 * pi * pi, tori},
    {[](VxDb3dSolid& s) { return s.createPyramid(10, 4, 5, 0); },
     1,
     {0, 0, 10},
     500 / 3.0,
     1000 / 3.0,
     L"PyramidAppData"},
  };
  for (const auto& one : cases)
  {
    // The difference of the addresses is the number of the case, which then appears in failure
    // messages.
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = made(one.make);
    EXPECT_EQ(VxGripSession(id, &view).grips()[0]->appDataClass, vxrxFindVxRxClass(one.data));
    EXPECT_NEAR(volumeAt(id), one.before, 1e-3);
    EXPECT_EQ(drag(id, one.grip, one.offset), 0);
    EXPECT_NEAR(volumeAt(id), one.after, 1e-3);
    // The whole drag must be a single undo step, however the session carried it out.
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(id), one.before, 1e-3);
    EXPECT_EQ(vxdbRedo(drawing.get()), 0);
    EXPECT_NEAR(volumeAt(id), one.after, 1e-3);
    // The step must have followed both edits, and both undos.
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_NEAR(volumeAt(id), one.after, 1e-3);
    // The first undo takes back the rebuild, the second the drag. The rebuild that follows works
    // from the step alone, so it would bring back the dragged size if the undo had restored only
    // the body.
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(vxdbUndo(drawing.get()), 0);
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_NEAR(volumeAt(id), one.before, 1e-3);
  }
}

TEST_F(SolidGrips, areAllThere)
{
  // The second frustum has a top radius that differs from its base, and so one grip more than the
  // cylinder before it. Pyramids have 12 whether they end in a point or not.
  const std::pair<Make, int> cases[] = {{makeBox, 11},
                                        {[](VxDb3dSolid& s) { return s.createWedge(10, 4, 2); }, 11},
                                        {[](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 3); }, 7},
                                        {[](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 1); }, 8},
                                        {[](VxDb3dSolid& s) { return s.createSphere(3); }, 5},
                                        {[](VxDb3dSolid& s) { return s.createTorus(5, 2); }, 6},
                                        {[](VxDb3dSolid& s) { return s.createPyramid(10, 4, 5, 0); }, 12},
                                        {[](VxDb3dSolid& s) { return s.createPyramid(10, 4, 5, 2); }, 12}};
  for (const auto& [make, count] : cases)
    EXPECT_EQ(VxGripSession(made(make), &view).grips().length(), count);
}

TEST_F(SolidGrips, heightsAreMarkedTheSameWayRound)
{
  // The top and bottom grips move in opposite directions, yet both must give the same side: the
  // horizontal direction at right angles to the line of sight.
  const VxGripSession session(made(makeBox), &view);
  for (const int grip : {5, 6})
    EXPECT_EQ(static_cast<const ShPrimitiveAppData*>(session.grips()[place(session, grip)]->appData)->side,
              VxGeVector3d::kZAxis.crossProduct(view.viewDir()));
}

TEST_F(SolidGrips, otherSideStays)
{
  const VxDbObjectId id = made(makeBox);
  // The corner at (5, 2) goes to (10, 4), while the opposite corner at (-5, -2) must stay.
  drag(id, 3, {5, 2, 0});
  EXPECT_EQ(extents(id).minPoint(), VxGePoint3d(-5, -2, -1));
  EXPECT_EQ(extents(id).maxPoint(), VxGePoint3d(10, 4, 1));
  // The top goes from 1 to -4, below the bottom at -1. The old bottom is now the upper face, so
  // the box spans -4 to -1.
  drag(id, 5, {0, 0, -5});
  EXPECT_EQ(extents(id).minPoint(), VxGePoint3d(-5, -2, -4));
  EXPECT_EQ(extents(id).maxPoint(), VxGePoint3d(10, 4, -1));
  // Grip 0 moves the whole box, so the lowest corner goes from (-5, -2, -4) to (-4, 0, -1).
  drag(id, 0, {1, 2, 3});
  EXPECT_EQ(extents(id).minPoint(), VxGePoint3d(-4, 0, -1));
}

TEST_F(SolidGrips, knowTheirShapesAxes)
{
  const VxDbObjectId id = made(makeBox);
  // A quarter turn about x takes z to -y. The grip must report the turned axes of the shape and
  // not those of the world.
  const VxGeMatrix3d upright = VxGeMatrix3d::rotation(pi / 2, VxGeVector3d::kXAxis);
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->transformBy(upright), 0);
  const VxGripSession session(id, &view);
  VxGeVector3d normal, x;
  VxGePoint3d origin;
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id)->getGripEntityUCS(session.grips()[0]->appData, normal, origin, x), 0);
  EXPECT_TRUE(normal.isEqualTo(-VxGeVector3d::kYAxis));
  EXPECT_TRUE(x.isEqualTo(VxGeVector3d::kXAxis));
}

TEST_F(SolidGrips, refused)
{
  enum { polar = 2 };
  const VxDbObjectId box = made(makeBox);
  // The corner would end at x = -6, beyond the opposite side at -5. Unlike the side grip, which
  // leaves the box as it is and succeeds, the corner grip reports an error.
  EXPECT_EQ(drag(box, 3, {-11, 0, 0}), Velt::InvalidInput);
  EXPECT_NEAR(volumeAt(box), 80, 1e-6);
  const VxDbObjectId lemon = made([](VxDb3dSolid& s) { return s.createTorus(-1, 3); });
  // The major radius is negative here. The two drags go the same way and differ only in length,
  // and only the longer one is refused.
  EXPECT_EQ(drag(lemon, 5, {-3, 0, 0}, polar), Velt::InvalidInput);
  EXPECT_EQ(drag(lemon, 5, {-1, 0, 0}, polar), 0);
  const VxDbObjectId cone = made([](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 0); });
  // This grip sets the top radius and lies on the negative x side, so moving it by +1 would make
  // the radius -1. Moving it by -3 gives radius 3, which turns the cone into a cylinder of volume
  // 90 * pi.
  EXPECT_EQ(drag(cone, 7, {1, 0, 0}, polar), Velt::InvalidInput);
  EXPECT_EQ(drag(cone, 7, {-3, 0, 0}, polar), 0);
  EXPECT_NEAR(volumeAt(cone), 90 * M_PI, 1e-3);
}

// Grips of another primitive must be refused, as after a change of the history while the grips were shown.
TEST_F(SolidGrips, ofAnotherShape)
{
  // The session owns the grip data, so it must live until the call on the sphere is over. The call
  // goes to the solid directly, because a session on the sphere would only offer the sphere's own
  // grips.
  const VxGripSession session(made(makeBox), &view);
  VxArray<void*> side;
  side.append(session.grips()[place(session, 10)]->appData);
  const VxDbObjectId sphere = made([](VxDb3dSolid& s) { return s.createSphere(3); });
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(sphere, VxDb::kForWrite)->moveGripPointsAt(side, {0, 1, 0}, 0),
            Velt::InvalidInput);
  EXPECT_NEAR(volumeAt(sphere), 36 * M_PI, 1e-3);
}

TEST_F(SolidGrips, byView)
{
  const VxDbObjectId id = made(makeBox);
  const auto count = [&](const VxGeVector3d& from) {
    // The up direction is y, since z would be parallel to the line of sight in the view from
    // above.
    const VxGiViewport seen = VxGiViewport::along(from, {0, 1, 0});
    return VxGripSession(id, &seen).grips().length();
  };
  EXPECT_EQ(count({1, 1, 1}), 11);
  // Seen along one of its axes, the box offers fewer grips than in the slanted view.
  EXPECT_EQ(count({0, 0, 1}), 9);
  EXPECT_EQ(count({1, 0, 0}), 3);
  VxGiRecorder picture;
  // Drawing the grips must produce something, and nothing the recorder objects to.
  VxGripSession(id, &view).recordGrips(picture);
  EXPECT_FALSE(picture.records().empty());
  EXPECT_TRUE(picture.complaints().empty());
}

// In a perspective view, the top is dragged until the box looks half as high again. The box must then be half as high
// again.
TEST_F(SolidGrips, inPerspective)
{
  const VxGePoint3d eye(30, 20, 10), base(0, 0, -1), top(0, 0, 1);
  view = VxGiViewport::perspective(eye, {}, {0, 0, 1}, 0.01);
  const auto seen = [&](const VxGePoint3d& point) {   // projects a point into the plane of the view's target
    const VxGeVector3d sight = point - eye;
    // The line from the eye through the point is cut with the plane through the origin at right
    // angles to the view direction. The factor makes the component along that direction zero.
    return eye - sight * (eye.asVector().dotProduct(view.viewDir()) / sight.dotProduct(view.viewDir()));
  };
  const VxDbObjectId id = made(makeBox);
  // The goal is the point 1.5 times as far from the seen base as the seen top. Subtracting the
  // real top turns it into an offset for the grip, which starts there. The height must become 2 *
  // 1.5 = 3, and the volume 10 * 4 * 3 = 120.
  EXPECT_EQ(drag(id, 5, seen(base) + (seen(top) - seen(base)) * 1.5 - top), 0);
  EXPECT_NEAR(volumeAt(id), 120, 1e-6);
}

TEST_F(SolidGrips, dimensions)
{
  const auto sizes = [](const VxGripSession& session) {
    std::vector<double> sizes;
    for (const VxDbDimData* one : session.dimensions())
      sizes.push_back(std::round(one->dimension()->measurement() * 1e6) / 1e6);
    return sizes;
  };
  using Sizes = std::vector<double>;
  const VxDbObjectId id = made(makeBox);
  {
    VxGripSession session(id, &view);
    // Hovering shows one dimension, while a picked side grip has two: the whole size first, then
    // the change since the pick.
    EXPECT_EQ(session.hover(place(session, 8)).length(), 1);
    session.pick(place(session, 8));
    EXPECT_EQ(sizes(session), (Sizes{10, 0}));
    session.drag({5, 0, 0});
    EXPECT_EQ(sizes(session), (Sizes{15, 5}));
    // After a cancel the same session can pick again, and the box is back at its original size.
    // The corner then gives 4 + 2 = 6 and 10 + 5 = 15.
    session.cancel();
    session.pick(place(session, 3));
    session.drag({5, 2, 0});
    EXPECT_EQ(sizes(session), (Sizes{6, 15}));
    const auto* const width = static_cast<const VxDbAlignedDimension*>(session.dimensions()[0]->dimension());
    EXPECT_GT(width->dimLinePoint().x, width->xLine2Point().x) << "beside the shape";
  }
  {
    constexpr int typed = 16;
    VxGripSession session(made([](VxDb3dSolid& s) { return s.createFrustum(10, 3, 3, 0); }), &view);
    session.pick(place(session, 7));
    EXPECT_EQ(sizes(session), Sizes{0}) << "the top is a point";
    session.drag({-2, 0, 0}, typed);
    EXPECT_EQ(sizes(session), Sizes{2});
  }
  // The first session was cancelled and its second drag never committed, so the box in the drawing
  // must be unchanged.
  EXPECT_NEAR(volumeAt(id), 80, 1e-6);
  // Dimension 0 is the whole length, so 25 gives 25 * 4 * 2 = 200. Dimension 1 is the change, so 5
  // gives a length of 15 and a volume of 120. The negative values would turn the box inside out
  // and must leave it as it was.
  const struct
  {
    int dimension;
    double value, volume;
  } typed[] = {{0, 25, 200}, {1, 5, 120}, {0, -25, 80}, {1, -11, 80}};
  for (const auto& one : typed)
  {
    const VxDbObjectId box = made(makeBox);
    VxGripSession session(box, &view);
    session.pick(place(session, 8));
    EXPECT_TRUE(session.type(session.dimensions()[one.dimension], one.value));
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(volumeAt(box), one.volume, 1e-6);
    EXPECT_NEAR(extents(box).minPoint().x, -5, 1e-6);
  }
}

// Dragging towards the viewer in the ground plane is down on the screen, so a typed value must also count downwards.
TEST_F(SolidGrips, typedValuesGoWhereTheShapeIsSeenToGo)
{
  enum { size, change };
  constexpr int snapped = 1;
  const auto makeSphere = [](VxDb3dSolid& s) { return s.createSphere(1); };
  // The drag only decides the direction, and the typed value then replaces its amount. In this
  // view an offset of (0.5, 0.5, 0) looks like 0.5 downwards, so a typed change of 0.5 lowers the
  // top from 1 to 0.5. An offset of (3, 3, 0) looks like 3 downwards, which is past the base at
  // -1, so a typed size of 3 reaches from -1 to -4. With the snapped flag the real z of the offset
  // counts: (-3, -3, -1) looks like a move up, but goes down.
  const struct
  {
    Make make;
    int grip;
    VxGeVector3d offset;
    int flags, dimension;
    double value, low, high;
  } cases[] = {
    {makeBox, 5, {0.5, 0.5, 0}, 0, change, 0.5, -1, 0.5}, {makeBox, 5, {-0.5, -0.5, 0}, 0, change, 0.5, -1, 1.5},
    {makeBox, 5, {0.5, 0.5, 0}, 0, size, 3, -1, 2},       {makeBox, 5, {3, 3, 0}, 0, size, 3, -4, -1},
    {makeSphere, 3, {}, 0, change, 0.5, -1.5, 1.5},       {makeBox, 5, {-3, -3, -1}, snapped, change, 0.5, -1, 0.5},
    {makeSphere, 3, {}, 0, change, -0.5, -1, 1},          {makeBox, 5, {}, 0, change, -0.5, -1, 0.5},
    {makeBox, 5, {1, 1, 0.1}, 0, change, 0.5, -1, 0.5},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = made(one.make);
    VxGripSession session(id, &view);
    session.pick(place(session, one.grip));
    EXPECT_EQ(session.drag(one.offset, one.flags), 0);
    // Typing comes after the drag, as the direction is taken from it. Without a drag the sign of
    // the value decides: -0.5 lowers the top of the box, but leaves the sphere unchanged.
    EXPECT_TRUE(session.type(session.dimensions()[one.dimension], one.value));
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(extents(id).minPoint().z, one.low, 1e-6);
    EXPECT_NEAR(extents(id).maxPoint().z, one.high, 1e-6);
  }
}

TEST_F(SolidGrips, pyramidsHaveNoNegativeHeight)
{
  const VxDbObjectId id = made([](VxDb3dSolid& s) { return s.createPyramid(10, 4, 5, 0); });
  VxGripSession session(id, &view);
  session.pick(place(session, 1));
  // A box may be turned over through its base, but a pyramid has to keep its height of 10, also
  // when it is rebuilt from its step.
  session.type(session.dimensions()[0], -5);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_EQ(rebuild(id), 0);
  EXPECT_NEAR(volumeAt(id), 500 / 3.0, 1e-3);
}

// A solid of several steps has one grip, which moves it as a whole. Later changes of a step must use the new position.
TEST_F(SolidGrips, ofSeveralSteps)
{
  const VxDbObjectId cube = drilledCube();
  {
    VxGripSession session(cube, &view);
    ASSERT_EQ(session.grips().length(), 1);
    EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(0, 0, -5));
    session.pick(0);
    EXPECT_EQ(session.drag({10, 0, 0}), 0);
    EXPECT_EQ(session.commit(), 0);
  }
  // Only one radius changes, so the hole becomes an ellipse that removes 3 * 2 * 10 * pi = 60 *
  // pi. The rebuild replays the steps, so the corner is at x = 5 only if the steps moved along
  // with the solid.
  EXPECT_EQ(VxDbObjectPointer<VxDbShCylinder>(stepsOf(cube)[1], VxDb::kForWrite)->setXRadius(3), 0);
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 60 * M_PI, 1e-3);
  EXPECT_EQ(extents(cube).minPoint(), VxGePoint3d(5, -5, -5));
}

TEST_F(SolidGrips, ofABodyWithoutSizes)
{
  const VxDbObjectId id = made(makeBox);
  {
    // The box step is replaced by one that holds only its body. The checks below make sure that
    // this is the single step left, as otherwise the sizes of the box would still give it all its
    // grips.
    const VxDbObjectPointer<VxDbShBox> shape(stepsOf(id)[0]);
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(id), VxDb::kForWrite);
    ASSERT_EQ(history->createBrep(VxCmColor(), VxDbObjectId(), shape->bodyForSharing()), 0);
  }
  ASSERT_EQ(stepsOf(id).length(), 1);
  ASSERT_EQ(stepsOf(id)[0].objectClass(), VxDbShBrep::desc());
  EXPECT_EQ(VxGripSession(id, &view).grips().length(), 1);
  EXPECT_EQ(drag(id, 0, {1, 2, 3}), 0);
  EXPECT_EQ(rebuild(id), 0);
  EXPECT_EQ(extents(id).minPoint(), VxGePoint3d(-4, 0, 2));
}

TEST_F(SolidGrips, ofOneStep)
{
  const VxDbObjectId cube = drilledCube();
  VxArray<VxDbFullSubentPath> paths;
  // Steps are counted from 1 in a path, but from 0 in the list of steps, so 2 is the drill.
  paths.append(VxDbFullSubentPath(cube, VxDbSubentId(VxDb::kClassSubentType, 2, VxDbShHistoryNode::desc())));
  VxGripSession session(paths, &view);
  session.pick(place(session, 4));
  EXPECT_EQ(session.drag({1, 0, 0}), 0);
  EXPECT_EQ(session.commit(), 0);
  // The radius grip changes both radii from 2 to 3, so the hole takes 90 * pi, not the 60 * pi of
  // a change in x alone.
  EXPECT_NEAR(volumeAt(cube), 1000 - 90 * M_PI, 1e-3);
}

// The drill was converted to an explicit body, which has no sizes, but can still be moved.
TEST_F(SolidGrips, ofOneStepWithoutSizes)
{
  const VxDbObjectId cube = drilledCube();
  VxArray<VxDbFullSubentPath> paths;
  paths.append(VxDbFullSubentPath(cube, VxDbSubentId(VxDb::kClassSubentType, 2, VxDbShHistoryNode::desc())));
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->convertToBrepAtSubentPaths(paths), 0);
  const VxArray<VxDbObjectId> steps = stepsOf(cube);
  // The converted step may be at either of two positions, so it is searched for, and the next line
  // checks that it was found.
  const int brep = steps[1].objectClass() == VxDbShBrep::desc() ? 1 : 2;
  ASSERT_EQ(steps[brep].objectClass(), VxDbShBrep::desc());
  const VxDbSubentId step(VxDb::kClassSubentType, brep + 1, VxDbShHistoryNode::desc());
  // Unlike the fixture's function of this name, this one opens the session on the step, so only
  // the drill moves and not the whole solid.
  const auto drag = [&](const VxGeVector3d& offset) {
    VxArray<VxDbFullSubentPath> ofStep;
    ofStep.append(VxDbFullSubentPath(cube, step));
    VxGripSession session(ofStep, &view);
    EXPECT_EQ(session.grips().length(), 1);
    session.pick(0);
    const Velt::ErrorStatus status = session.drag(offset);
    EXPECT_EQ(session.commit(), status);
    return status;
  };
  // Moved by 5, the axis of the drill lies in a side face of the cube. Only half of the drill is
  // still inside, so the hole is halved to 20 * pi.
  const double drilled = 1000 - 40 * M_PI, aside = 1000 - 20 * M_PI;
  EXPECT_EQ(drag({5, 0, 0}), 0);
  EXPECT_NEAR(volumeAt(cube), aside, 1e-3);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), drilled, 1e-3);
  // This takes back the rebuild and brings it back again. A further rebuild must still find the
  // drill in its first place.
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(vxdbRedo(drawing.get()), 0);
  EXPECT_EQ(rebuild(cube), 0);
  EXPECT_NEAR(volumeAt(cube), drilled, 1e-3);
}

// A rounded edge must follow when its box is changed by a grip.
TEST_F(SolidGrips, ofARoundedShape)
{
  // Rounding with radius 1 removes this area from the cross-section, a unit square less a quarter
  // of a circle.
  const double cut = 1 - M_PI / 4;
  const VxDbObjectId cube = made([](VxDb3dSolid& s) { return s.createBox(10, 10, 10); });
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
    // The middle of a top edge, which selects that edge. It runs along y and keeps its length of
    // 10 when the height doubles, so the rounding removes 10 * cut before and after.
    const VxGePoint3d middle(5, 0, 5);
    VxArray<double> radii, none;
    radii.append(1);
    ASSERT_EQ(solid->filletEdges(edgesAt(*solid.object(), &middle), radii, none, none), 0);
  }
  EXPECT_EQ(VxGripSession(cube, &view).grips().length(), 11);
  EXPECT_EQ(drag(cube, 5, {0, 0, 10}), 0);
  EXPECT_NEAR(volumeAt(cube), 2000 - 10 * cut, 1e-3);
}

TEST_F(SolidGrips, severalTogether)
{
  const VxDbObjectId id = made(makeBox);
  VxGripSession session(id, &view);
  VxArray<int> grips;
  grips.append(place(session, 5));
  grips.append(place(session, 8));
  // With two grips picked, the top and a side no longer change sizes. The box moves as a whole by
  // the full offset, and the dimensions are hidden as there is no size to show.
  session.pick(grips);
  EXPECT_EQ(session.drag({1, 2, 3}), 0);
  for (const VxDbDimData* one : session.dimensions())
    EXPECT_TRUE(one->flags & VxDbDimData::kHidden);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_NEAR(volumeAt(id), 80, 1e-6);
  EXPECT_EQ(extents(id).minPoint(), VxGePoint3d(-4, 0, 2));
}

TEST_F(SolidGrips, aPickedPointIsTheNewBase)
{
  const VxDbObjectId id = made(makeBox);
  VxGripSession session(id, &view);
  session.pick(place(session, 6));
  // Grip 6 is the bottom, so of the picked point only z = -4 counts. The x and y of 7 must not
  // shift or widen the box.
  EXPECT_EQ(session.dragTo({7, 7, -4}, VxDbGripData::kObjectSnap), 0);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_EQ(extents(id).minPoint(), VxGePoint3d(-5, -2, -4));
  EXPECT_EQ(extents(id).maxPoint(), VxGePoint3d(5, 2, 1));
}

// Without a view, only the solid as a whole can be moved, because other values are read from the screen.
TEST_F(SolidGrips, withoutAView)
{
  const VxDbObjectId id = made(makeBox);
  ASSERT_EQ(VxGripSession(id).grips().length(), 1);
  // This session only supplies the data of a size grip. Such data must be refused when it is
  // passed to the solid directly, without a view.
  const VxGripSession seen(id, &view);
  VxArray<void*> top;
  top.append(seen.grips()[place(seen, 5)]->appData);
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->moveGripPointsAt(top, {0, 0, 1}, 0),
            Velt::InvalidInput);
  EXPECT_NEAR(volumeAt(id), 80, 1e-6);
}

TEST_F(SolidGrips, ofAnErasedSolid)
{
  const VxDbObjectId id = made(makeBox);
  VxGripSession session(id, &view);
  session.pick(place(session, 5));
  // The solid is erased behind the back of the session, while a grip is already picked.
  VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->erase();
  EXPECT_EQ(session.drag({0, 0, 1}), Velt::Erased);
  EXPECT_EQ(session.commit(), Velt::Erased);
  EXPECT_EQ(session.grips().length(), 0);
}

// Stretching must not move points in the extended data, and neither must its undo.
TEST_F(SolidGrips, stretched)
{
  const VxDbObjectId id = made(makeBox);
  // Compares the lowest corner and the extended data together. Both chains are released by their
  // deleters, also when a check fails.
  const auto expectState = [&](const VxGePoint3d& corner) {
    EXPECT_EQ(extents(id).minPoint(), corner);
    const std::unique_ptr<resbuf, decltype(&vxutRelRb)> data(VxDbObjectPointer<VxDb3dSolid>(id)->xData(L"A"),
                                                             vxutRelRb);
    const std::unique_ptr<resbuf, decltype(&vxutRelRb)> expected(vxutBuildList(1001, L"A", 1011, VxGePoint3d(1, 2, 3)),
                                                                 vxutRelRb);
    EXPECT_TRUE(vxdbEqualChains(data.get(), expected.get()));
  };
  {
    const std::unique_ptr<resbuf, decltype(&vxutRelRb)> data(vxutBuildList(1001, L"A", 1011, VxGePoint3d(1, 2, 3)),
                                                             vxutRelRb);
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->setXData(data.get()), 0);
  }
  VxArray<int> points;
  points.append(0);
  // Stretch point 0 takes the whole box with it, from x = -5 to x = 5.
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)->moveStretchPointsAt(points, {10, 0, 0}), 0);
  expectState({5, -2, -1});
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  expectState({-5, -2, -1});
  EXPECT_EQ(vxdbRedo(drawing.get()), 0);
  expectState({5, -2, -1});
}

// Everything that was made to show a drag must be deleted when the drag is cancelled.
TEST_F(SolidGrips, nothingIsLeftOfACancelledDrag)
{
  // Counts the records that are alive. It is static because a local class cannot use the automatic
  // variables of its function.
  static int records = 0;
  struct Record : VxRxObject
  {
    Record() { ++records; }
    ~Record() override { --records; }
  };
  const VxDbObjectId id = made(makeBox);
  VxGripSession session(id, &view);
  session.pick(place(session, 8));
  for (int i = 1; i <= 100; ++i)
  {
    EXPECT_EQ(session.drag({i * 0.1, 0, 0}), 0);
    // The solid takes over the record: nothing here deletes it, and all 100 must be gone after the
    // cancel.
    imp(VxDbObjectPointer<VxDb3dSolid>(id)).keepDimensionRecord(new Record);
  }
  EXPECT_EQ(records, 100);
  session.cancel();
  EXPECT_EQ(records, 0);
  EXPECT_NEAR(volumeAt(id), 80, 1e-6);

  // No other memory may be left either.
  const auto dragAndCancel = [&](int times) {
    for (int i = 0; i < times; ++i)
    {
      VxGripSession other(id, &view);
      other.pick(place(other, 3));
      other.drag({1, 1, 0});
      other.cancel();
    }
    // The number of bytes currently allocated from the heap.
    return mallinfo2().uordblks;
  };
  // The first rounds make the allocations that happen only once, so that they are not counted as a
  // leak. The 50 rounds after them may then add at most 100 bytes each.
  const size_t before = dragAndCancel(5);
  EXPECT_LE(dragAndCancel(50), before + 50 * 100);
}

// Without associative persistence histories cannot be used, so a solid only has the grip that moves it. That of a
// sphere is at its centre.
TEST_F(SolidGrips, withoutAssociativePersistence)
{
  // The setting belongs to the host and is not turned back here, so the test runs in its own
  // process to keep it from the other tests.
  RUN_IN_OWN_PROCESS({
    host().setAssociativePersistenceOff(true);
    const VxDbObjectId sphere = made([](VxDb3dSolid& s) { return s.createSphere(3); });
    const VxGripSession session(sphere, &view);
    EXPECT_EQ(session.grips().length(), 1);
    EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(0, 0, 0));
  });
}

}   // namespace
