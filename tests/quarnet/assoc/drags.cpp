// Tests of dragging curves that surfaces follow. During the drag, copies of the surfaces follow the curves. The drawing
// itself changes only when the drag ends.
#include "followedCurves.h"

#include "../profileGripTests.h"
#include "../surfaces/edgeRefs.h"
#include "assoc/actions/dbAssocOffsetSurfaceActionBody.h"
#include "assocDrag.h"
#include "dbPolyline.h"
#include "giGripSession.h"

namespace {

class Drags : public FollowedCurves
{
protected:
  void SetUp() override
  {
    FollowedCurves::SetUp();
    line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0}));
    surface = extrude(line);
  }

  // Adds a surface extruded from the profile, without an action.
  VxDbObjectId addWall(const VxDbObjectId& profile)
  {
    auto* const wall = new VxDbExtrudedSurface;
    VxDbSweepOptions options;
    EXPECT_EQ(wall->createExtrudedSurface(VxDbObjectPointer<VxDbEntity>(profile).object(), {0, 0, 5}, options), 0);
    return post(drawing, wall);
  }

  VxDbObjectId line, surface;
};

TEST_F(Drags, SamplesShowTheSurfaceOnACopy)
{
  const auto longer = [](VxDbEntity& entity) { static_cast<VxDbLine&>(entity).setEndPoint({12, 0, 0}); };
  VxArray<VxDbObjectId> dragged;
  dragged.append(line);
  for (const Int16 option : {0, 1, 2})
  {
    SCOPED_TRACE(option);
    const DragSetting setting(option);
    VxDbAssocDragSession drag(dragged);
    EXPECT_EQ(VxDbAssocDragInterface::instance()->isMember(surface), option > 0);
    for (int i = 0; i < 2; ++i)
    {
      drag.sample(longer);
      const auto* const image = VxDbSurface::cast(drag.image(surface));
      ASSERT_EQ(image != nullptr, option > 0);
      EXPECT_NEAR(image ? areaOf(*image) : 60, 60, 1e-6);
      EXPECT_NEAR(areaAt(surface), 50, 1e-6);
      EXPECT_EQ(VxDbObjectPointer<VxDbLine>(line)->endPoint(), VxGePoint3d(10, 0, 0));
    }
  }
  command([] {});
  EXPECT_NEAR(areaAt(surface), 50, 1e-6) << "nothing has happened";
}

// The apex of the cone is a point that the surface keeps itself, not one of the drawing. A surface that is not
// associative keeps the circle as well. Both must move with the drag.
TEST_F(Drags, WhatASurfaceKeepsItselfComesAlong)
{
  const VxDbObjectId low = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2));
  VxDbPathRef rim = pathOf(low);
  VxDbVertexRef tip(VxGePoint3d(0, 0, 3));
  for (const bool associative : {true, false})
  {
    const VxDbObjectId cone = loft(drawing, rim, tip, associative);
    for (const Int16 option : {0, 1, 2})
    {
      SCOPED_TRACE(option);
      const DragSetting setting(option);
      VxDbAssocDragSession drag(associative ? listOf({cone, low}) : listOf({cone}));
      drag.sample([](VxDbEntity& entity) { entity.transformBy(VxGeMatrix3d::translation({0, 0, 5})); });
      VxDbExtents extents;
      ASSERT_TRUE(drag.image(cone));
      EXPECT_EQ(drag.image(cone)->getGeomExtents(extents), 0);
      EXPECT_NEAR(extents.minPoint().z, 5, 1e-6);
      EXPECT_NEAR(extents.maxPoint().z, 8, 1e-6);
    }
  }
}

// The cone is not associative, so its action keeps the circle, which grips must be able to reshape during a drag.
TEST_F(Drags, GripsReshapeWhatASurfaceKeepsItself)
{
  VxDbPathRef rim = pathOf(post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2)));
  VxDbVertexRef tip(VxGePoint3d(0, 0, 3));
  const VxDbObjectId cone = loft(drawing, rim, tip, false);
  for (const Int16 option : {0, 1, 2})
  {
    const DragSetting setting(option);
    VxGripSession session(cone, &obliqueView());
    EXPECT_EQ(session.pick(0), 0);
    EXPECT_EQ(session.drag({0, 0, -2}), 0);
    VxDbExtents extents;
    EXPECT_EQ(session.image()->getGeomExtents(extents), 0);
    EXPECT_NEAR(extents.minPoint().z, -2, 1e-6) << option;
  }
}

// A stretch lengthens the line, but moves the surface as a whole. The surface must nevertheless follow the line.
TEST_F(Drags, AStretchReshapesWhatFollows)
{
  for (const Int16 option : {1, 2})
  {
    const DragSetting setting(option);
    VxDbAssocDragSession drag(listOf({line, surface}));
    drag.sample([](VxDbEntity& entity) {
      if (VxDbLine* const line = VxDbLine::cast(&entity))
        line->setEndPoint({12, 0, 0});
      else
        entity.transformBy(VxGeMatrix3d::translation({2, 0, 0}));
    });
    EXPECT_NEAR(areaOf(*VxDbSurface::cast(drag.image(surface))), 60, 1e-6) << option;
  }
}

// A wall must keep its rounded edge and its cut by a solid when its height is dragged, in whichever order these were
// made, and whether the wall rebuilds itself or an action does it.
TEST_F(Drags, ASurfaceWithAnotherSizeKeepsItsEdits)
{
  auto* const bend = new VxDbPolyline;
  for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), {6, 0}, {6, 6}})
    bend->addVertexAt(static_cast<int>(bend->numVerts()), corner);
  const VxDbObjectId outline = post(drawing, bend);
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  host.setWorkingDatabase(&drawing);
  for (const bool isDriven : {false, true})
    for (const bool isCutFirst : {false, true})
    {
      const VxDbObjectId wall = isDriven ? extrude(outline) : addWall(outline), box = postBox(drawing, 1);
      move(box, {2, 0, 2});
      for (const bool isCut : {isCutFirst, !isCutFirst})
        if (isCut)
        {
          VxArray<VxDbObjectId> operands[] = {listOf({wall}), listOf({box})}, actions;
          command([&] {
            EXPECT_EQ(VxDbAssocSurfaceActionFactory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0);
          });
        }
        else
        {
          VxDbSubentId edge = edgeAt<VxDbSurface>(wall, {6, 0, 2.5}).subentId();
          edit<VxDbSurface>(
            wall, [&](VxDbSurface& wall) { EXPECT_EQ(wall.filletEdges(listOf<VxDbSubentId*>({&edge}), 1, true), 0); });
        }
      VxGripSession session(wall, &obliqueView());
      EXPECT_EQ(session.pick(gripAt(session, ProfileGrip::Height)), 0);
      EXPECT_TRUE(session.type(session.dimensions()[0], 7));
      EXPECT_NEAR(areaOf(*VxDbSurface::cast(session.image())), 7 * (10 + pi / 2) - 1, 1e-6) << isDriven << isCutFirst;
    }
  host.setWorkingDatabase(nullptr);
}

// A loft starts at an edge of a surface that follows a line. When the line is dragged, the loft must follow the edge of
// the surface's copy.
TEST_F(Drags, SurfacesOnSurfacesFollow)
{
  const DragSetting setting(2);
  const VxDbObjectId above = post(drawing, new VxDbLine({0, 2, 5}, {10, 2, 5}));
  VxDbPathRef rim = pathRef(edgeAt<VxDbSurface>(surface, {5, 0, 5})), top = pathOf(above);
  const VxDbObjectId roof = loft(drawing, rim, top);
  const EvaluationRecorder recorder;
  VxDbAssocDragSession drag(listOf({line}));
  drag.sample([](VxDbEntity& line) { line.transformBy(VxGeMatrix3d::translation({0, -2, 0})); });
  const auto* const image = VxDbSurface::cast(drag.image(roof));
  ASSERT_TRUE(image);
  EXPECT_NEAR(areaOf(*image), 40, 1e-6);
  EXPECT_TRUE(recorder.errors.empty());
}

// The wall rebuilds itself with another height. Its edges keep their persistent names, so the loft on its upper edge
// must follow.
TEST_F(Drags, SurfacesOnASurfaceWithAnotherSizeFollow)
{
  const VxDbObjectId wall = addWall(line), above = post(drawing, new VxDbLine({0, 0, 20}, {10, 0, 20}));
  VxDbPathRef rim = pathRef(edgeAt<VxDbSurface>(wall, {5, 0, 5})), top = pathOf(above);
  const VxDbObjectId roof = loft(drawing, rim, top);
  const EvaluationRecorder recorder;
  VxDbAssocDragSession drag(listOf({wall}));
  const std::unique_ptr<VxRxObject> higher(VxDbObjectPointer<VxDbEntity>(wall)->clone());
  EXPECT_EQ(VxDbExtrudedSurface::cast(higher.get())->setHeight(7), 0);
  drag.sample(VxDbEntity::cast(higher.get()));
  const auto* const image = VxDbSurface::cast(drag.image(roof));
  EXPECT_NEAR(image ? areaOf(*image) : areaAt(roof), 130, 1e-6);
  EXPECT_TRUE(recorder.errors.empty());
}

// A cancelled distance is forgotten, whether it was dragged or typed. It is typed in a view from above, where the arrow
// of the grip cannot be dragged.
TEST_F(Drags, CancelledDistancesAreForgotten)
{
  using Maker = VxDbAssocOffsetSurfaceActionBody;
  const VxDbObjectId input = post(drawing, square().release());
  const VxDbObjectId offset = make(
    [&](const VxDbObjectId& id, VxDbObjectId& action) { return Maker::createInstance(id, input, 2, true, action); });
  const VxGiViewport above = VxGiViewport::top();
  for (const Int16 option : {0, 1, 2})
    for (const bool isTyped : {false, true})
    {
      const DragSetting setting(option);
      const double height = extentsOf(offset).minPoint().z;
      {
        VxGripSession session(offset, isTyped ? &above : &obliqueView());
        EXPECT_EQ(session.pick(0), 0);
        if (isTyped)
          EXPECT_TRUE(session.type(session.dimensions()[0], 3));
        else
          EXPECT_EQ(session.drag({0, 0, 1}), 0);
        VxDbExtents image;
        EXPECT_EQ(session.image()->getGeomExtents(image), 0);
        EXPECT_NEAR(image.minPoint().z, option ? height + 1 : height, 1e-3);
        session.cancel();
      }
      move(input, {0, 0, 1});
      EXPECT_NEAR(extentsOf(offset).minPoint().z, height + 1, 1e-3) << option << isTyped;
    }
}

TEST_F(Drags, GripsOfTheLineMoveTheSurfaceInOneStep)
{
  for (const Int16 option : {0, 1, 2})
    for (const bool commits : {false, true})
    {
      SCOPED_TRACE(option);
      const DragSetting setting(option);
      VxGripSession session(line);
      int end = -1;
      for (int i = 0; i < session.grips().length(); ++i)
        if (session.grips()[i]->point.isEqualTo({10, 0, 0}))
          end = i;
      ASSERT_GE(end, 0);
      session.pick(end);
      ASSERT_EQ(session.drag({2, 0, 0}), 0);
      EXPECT_NEAR(areaAt(surface), 50, 1e-6);
      if (!commits)
      {
        session.cancel();
        EXPECT_NEAR(areaAt(surface), 50, 1e-6);
        continue;
      }
      EXPECT_EQ(session.commit(), 0);
      EXPECT_NEAR(areaAt(surface), 60, 1e-6);
      ASSERT_EQ(vxdbUndo(&drawing), 0);
      EXPECT_NEAR(areaAt(surface), 50, 1e-6);
    }
  EXPECT_EQ(VxDbObjectPointer<VxDbLine>(line)->endPoint(), VxGePoint3d(10, 0, 0));
}

}   // namespace
