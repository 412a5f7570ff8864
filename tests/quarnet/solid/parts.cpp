// Tests of dragging, moving and deleting faces, edges and vertices of solids, in every grip mode.
#include "grips/solidGripData.h"
#include "solidPartTests.h"

namespace {

// Changes parts of solids in three ways, by a direct call, by dragging grips and by deleting, and
// compares the volume and sometimes the number of faces with values worked out by hand. Parts are
// found by a point on them, mostly on a cube of side 10 around the origin, whose top is at z = 5.
// The grip mode decides how neighbouring faces give way, so it is set before a drag starts. Undo,
// the steps of the history and the grips after a change are checked along the way.
class SolidParts : public SolidPartTests
{};

TEST_F(SolidParts, draggedInEveryMode)
{
  // Lifting the top by 2 adds 200. Moving an edge by 2 adds a wedge of 2 * 10 / 2 * 10 = 100. A
  // lifted corner either tilts the whole top, which adds 100 and keeps 6 faces, or divides it into
  // two triangles; then only a pyramid of 50 * 2 / 3 is added, and there are 7 faces.
  const struct
  {
    int type;
    VxGePoint3d at;
    VxGeVector3d offset;
    SolidShape kept, divided;
  } cases[] = {
    {VxDb::kFaceSubentType, {0, 0, 5}, {0, 0, 2}, {1200, 6}, {1200, 6}},
    {VxDb::kEdgeSubentType, {5, 0, 5}, {2, 0, 0}, {1100, 6}, {1100, 6}},
    {VxDb::kVertexSubentType, {5, 5, 5}, {0, 0, 2}, {1100, 6}, {3100.0 / 3, 7}},
  };
  for (const auto& one : cases)
  {
    const VxDbObjectId cube = plainCube();   // moved by a program, faces that cannot stay planar are divided
    EXPECT_EQ(move(cube, listOf({part(cube, one.type, one.at)}), VxGeMatrix3d::translation(one.offset)), 0);
    EXPECT_NEAR(volumeAt(cube), one.divided.volume, 1e-3);
  }
  for (const auto& one : cases)
    for (UInt32 mode = SolidGripMode::None; mode <= SolidGripMode::Divide; ++mode)
      for (const bool byGizmo : {false, true})
      {
        SCOPED_TRACE(testing::Message() << "type " << one.type << ", mode " << mode << (byGizmo ? " and gizmo" : ""));
        const VxDbObjectId cube = plainCube();
        setMode(mode);
        if (byGizmo)
          imp(VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)).gizmo().mode = SolidGizmo::Divide;
        EXPECT_EQ(drag(part(cube, one.type, one.at), one.offset), 0);
        // Divide in the gizmo prevails over whatever the grip mode says.
        const SolidShape& expected = byGizmo || mode == SolidGripMode::Divide ? one.divided : one.kept;
        EXPECT_NEAR(shapeAt(cube).volume, expected.volume, 1e-3);
        EXPECT_EQ(shapeAt(cube).faces, expected.faces);
        // A drag must be a single step for undo.
        EXPECT_EQ(vxdbUndo(drawing.get()), 0);
        EXPECT_NEAR(volumeAt(cube), 1000, 1e-3);
      }
}

// Dragging half of a face makes new sides around it, whether the neighbouring faces may change or not.
TEST_F(SolidParts, halfOfAFaceIsDragged)
{
  const VxDbLine line({0, -5, 5}, {0, 5, 5});
  // The line cuts the top into halves of 50, so each unit of the drag counts 50. Going down by 12
  // removes no more than the 10 that are there: 1000 - 500 = 500.
  for (const UInt32 mode : {SolidGripMode::None, SolidGripMode::Move, SolidGripMode::Extend})
    for (const auto& [offset, volume] : {std::pair(2, 1100), std::pair(-2, 900), std::pair(-12, 500)})
    {
      SCOPED_TRACE(testing::Message() << "mode " << mode << ", by " << offset);
      const VxDbObjectId cube = plainCube();
      EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(cube, VxDb::kForWrite)->imprintEntity(&line), 0);
      setMode(mode);
      EXPECT_EQ(drag(part(cube, VxDb::kFaceSubentType, {2.5, 0, 5}), VxGeVector3d(0, 0, offset)), 0);
      EXPECT_NEAR(volumeAt(cube), volume, 1e-3);
    }
}

TEST_F(SolidParts, faceFollowsThePointer)
{
  const VxGiViewport obliqueView = VxGiViewport::along({1, 0, 1}, {0, 0, 1}, 0.01);
  // The view is oblique, so a pointer in the plane of the face is followed along the line of
  // sight. From (-3, 0, 5) in direction (1, 0, 1) this meets the axis of the face at z = 8, which
  // lifts it by 3. Move takes the offset as it is and shears the cube, and so does a typed point.
  // A pointer outside the plane counts with its own height, here 1.
  const struct
  {
    UInt32 mode;
    VxGePoint3d to;
    UInt32 history;
    double volume;
  } cases[] = {
    {SolidGripMode::None, {-3, 0, 5}, 0, 1300}, {SolidGripMode::Extend, {3, 0, 5}, 0, 700},
    {SolidGripMode::Move, {-3, 0, 5}, 0, 1000}, {SolidGripMode::None, {-3, 0, 5}, VxDbGripData::kTyped, 1000},
    {SolidGripMode::None, {-3, 0, 6}, 0, 1100},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId cube = plainCube();
    setMode(one.mode);
    VxGripSession session(listOf({top(cube)}), &obliqueView);
    ASSERT_EQ(session.grips().length(), 1);
    EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(0, 0, 5));
    EXPECT_STRNE(session.grips()[0]->toolTip(session.grips()[0]), L"");
    session.pick(0);
    EXPECT_EQ(session.dragTo(one.to, one.history), 0);
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(volumeAt(cube), one.volume, 1e-3);
  }
}

TEST_F(SolidParts, facesDeleted)
{
  const VxDbObjectId cube = drilledCube(false);
  // The point is in the middle of the hole and selects its wall. Without the wall the hole closes,
  // and 40 pi, for radius 2 and length 10, come back.
  EXPECT_EQ(erase(cube, listOf({part(cube, VxDb::kFaceSubentType, {0, 0, 0})})), 0);
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-3);
  // The four sides around the top are parallel in pairs and cannot close the gap, so the kernel
  // refuses.
  EXPECT_EQ(erase(cube, listOf({top(cube)})), Velt::KernelFailure);
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-3);
  // One undo for each call of erase, the refused one included.
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_NEAR(volumeAt(cube), 1000 - 40 * M_PI, 1e-3);
}

// A refused move must leave the solid and its history as they were.
TEST_F(SolidParts, refused)
{
  const VxDbObjectId cube = drilledCube();
  const VxDbFullSubentPath face = top(cube, true);
  VxDbSubentId other(VxDb::kClassSubentType, 1, VxDbShBox::desc());
  // Halves the height only, so the scaling is not uniform.
  VxGeMatrix3d flat;
  flat(2, 2) = 0.5;
  // Covers an empty list, a face mixed with a step, paths that do not fit, and a face pushed by 20
  // through a cube of 10. The last row moves by nothing, which is accepted and must change nothing
  // either. All rows use the same cube, so damage by one shows in the next.
  const struct
  {
    Paths paths;
    VxGeMatrix3d matrix;
    Velt::ErrorStatus status;
  } cases[] = {
    {listOf({}), shift(1, 0, 0), Velt::InvalidInput},
    {listOf({face, step(cube, 2)}), shift(1, 0, 0), Velt::InvalidInput},
    {listOf({{cube, other}}), shift(1, 0, 0), Velt::InvalidInput},
    {listOf({top(cube)}), shift(0, 0, 1), Velt::InvalidInput},
    {listOf({face}), shift(0, 0, -20), Velt::KernelFailure},
    {listOf({step(cube, 2)}), flat, Velt::NotUniform},
    {listOf({step(cube, 3)}), shift(1, 0, 0), Velt::InvalidInput},
    {listOf({face}), {}, Velt::Ok},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    EXPECT_EQ(move(cube, one.paths, one.matrix), one.status);
    EXPECT_NEAR(volumeAt(cube), 1000 - 40 * M_PI, 1e-3);
    EXPECT_EQ(stepsOf(cube)[0].objectClass(), VxDbShBox::desc());
  }
  // A refused drag keeps the only step of the history; one that succeeds leaves no steps, because
  // the box no longer describes the body.
  const VxDbObjectId single = box(10, 10, 10);
  EXPECT_EQ(drag(top(single), {0, 0, -20}), Velt::KernelFailure);
  EXPECT_EQ(stepsOf(single).length(), 1);
  EXPECT_EQ(drag(top(single), {0, 0, 2}), 0);
  EXPECT_EQ(stepsOf(single).length(), 0);
}

TEST_F(SolidParts, pathsAfterADivision)
{
  const VxDbObjectId cube = plainCube();
  setMode(SolidGripMode::Divide);
  VxGripSession session(listOf({top(cube), part(cube, VxDb::kVertexSubentType, {5, 5, 5})}), &view);
  ASSERT_EQ(session.grips().length(), 2);
  session.pick(1);
  EXPECT_EQ(session.drag({0, 0, 2}), 0);
  EXPECT_EQ(session.commit(), 0);
  // The grips are fetched anew after the commit, as the division changes how many there are.
  EXPECT_EQ(session.grips().length(), 3) << "the top is two triangles now";
  EXPECT_EQ(session.grips()[1]->point, VxGePoint3d(5, 5, 7));
}

TEST_F(SolidParts, modes)
{
  const VxDbObjectId cube = drilledCube(false);
  // The rows are in the order of the grips, because the paths are made from them; the position of
  // a row is used as the index of its grip. The wall of the hole offers no modes, and the corner
  // lacks 103.
  const struct
  {
    int type;
    VxGePoint3d at;
    std::vector<UInt32> modes;
  } cases[] = {
    {VxDb::kFaceSubentType, {0, 0, 5}, {103, 102, 104}},
    {VxDb::kFaceSubentType, {0, 0, 0}, {}},
    {VxDb::kEdgeSubentType, {5, 0, 5}, {103, 102, 104}},
    {VxDb::kVertexSubentType, {5, 5, 5}, {102, 104}},
  };
  Paths paths;
  for (const auto& one : cases)
    paths.append(part(cube, one.type, one.at));
  const VxGripSession session(paths, &view);
  ASSERT_EQ(session.grips().length(), 4);
  const VxDbObjectPointer<VxDb3dSolid> solid(cube, VxDb::kForWrite);
  UInt32 current = 0;
  for (const auto& one : cases)
  {
    VxArray<VxDbGripMode> offered;
    EXPECT_TRUE(modes().availableGripModes(solid.object(), session.grips()[int(&one - cases)], offered, current));
    std::vector<UInt32> numbers;
    for (const VxDbGripMode& mode : offered)
    {
      numbers.push_back(mode.mode);
      for (const VxString& text : mode.texts)
        EXPECT_FALSE(text.isEmpty());
    }
    EXPECT_EQ(numbers, one.modes);
    // The mode in force is reported apart from the list, which does not contain it.
    EXPECT_EQ(current, 101u);
  }
  // The record has number 0 until a mode is chosen, although 101 is reported as current.
  EXPECT_EQ(modes().currentGripModeRecord(solid.object(), session.grips()[0]).mode, 0u);
  EXPECT_TRUE(modes().setCurrentGripMode(solid.object(), session.grips()[0], 104));
  {
    // The mode belongs to the working drawing: another one starts with 101, and what is set there
    // does not reach the first, which still has 104 afterwards.
    const WorkingDrawing other;
    EXPECT_EQ(mode(), 101u);
    setMode(102);
  }
  EXPECT_EQ(modes().currentGripModeRecord(solid.object(), session.grips()[0]).mode, 104u);
  modes().resetGripMode(solid.object());
  EXPECT_EQ(mode(), 101u);

  auto* const gizmos = extension<VxDbMultiModesGizmoPE>(solid);
  ASSERT_TRUE(gizmos);
  SolidGizmo& gizmo = imp(solid).gizmo();
  // Notes the mode before the first call and after each of three, four in all.
  const auto cycle = [&] {
    std::vector<UInt32> seen{gizmo.mode};
    for (int i = 0; i < 3; ++i)
    {
      gizmos->cycleGizmoMode(solid.object());
      seen.push_back(gizmo.mode);
    }
    return seen;
  };
  // A corner alone switches between 3 and 2, while all grips together also pass through 1.
  VxArray<VxDbGripData*> corner;
  corner.append(session.grips()[3]);
  gizmos->updateGizmoForGrips(solid.object(), corner);
  EXPECT_EQ(cycle(), (std::vector<UInt32>{3, 2, 3, 2}));
  gizmos->updateGizmoForGrips(solid.object(), session.grips());
  EXPECT_EQ(cycle(), (std::vector<UInt32>{2, 1, 3, 2}));
  gizmos->clearGizmoMode(solid.object());
  EXPECT_EQ(gizmo.mode, 0u);

  VxGeVector3d direction, side;
  VxDbFullSubentPath path;
  VxGePoint3d point;
  const auto* const data = static_cast<const ShPrimitiveAppData*>(session.grips()[0]->appData);
  EXPECT_EQ(vxdbiShPrimitiveGripAppData(data, direction, side, path, point), 0);
  EXPECT_EQ(path, paths[0]);
  // Both vectors lie in the plane of the top, so their product points along z.
  EXPECT_TRUE(direction.crossProduct(side).isParallelTo({0, 0, 1}));
  // A pointer to something other than the data of a grip must be recognised and refused.
  EXPECT_EQ(vxdbiShPrimitiveGripAppData(solid.object(), direction, side, path, point), Velt::InvalidInput);
}

}   // namespace
