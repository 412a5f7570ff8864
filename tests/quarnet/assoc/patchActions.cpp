// Tests of patches that follow their border and their values, or offer grips on the curves that they keep.
#include "followedCurves.h"

#include "assoc/actions/dbAssocPatchSurfaceActionBody.h"
#include "assocDrag.h"
#include "grips/solidGripData.h"
#include "surfaces/dbSurface.h"

namespace {

// Fixture for patches over a border. Its tests compare patches that follow their input with
// patches that keep the shape they were made with.
class PatchActions : public FollowedCurves
{
protected:
  // Makes a patch without inner curves and passes 0 for both numbers; a test that needs other
  // values calls the factory itself. With associative false the border is used once and later
  // changes to it do not reshape the patch.
  VxDbObjectId patch(const VxDbPathRef& border, const VxArray<VxDbVertexRef>& points, bool associative)
  {
    return make([&](const VxDbObjectId& id, VxDbObjectId& action) {
      return VxDbAssocSurfaceActionFactory::createPatchSurfaceAction(id, border.edgeRefs(), VxArray<VxDbEdgeRef>(),
                                                                     points, 0, 0, action, associative);
    });
  }
  // The flat patch over this circle has the area 4 * pi, about 12.566, which the tests below start
  // from.
  VxDbObjectId addCircle() { return post(drawing, new VxDbCircle({0, 0, 0}, VxGeVector3d::kZAxis, 2)); }
};

TEST_F(PatchActions, FollowTheirBorder)
{
  const VxDbObjectId circle = addCircle();
  const VxDbObjectId surface = patch(pathOf(circle), VxArray<VxDbVertexRef>(), true);
  EXPECT_NEAR(areaAt(surface), 12.566, 1e-3);
  // The radius 3 gives 9 * pi, about 28.274.
  edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setRadius(3); });
  EXPECT_NEAR(areaAt(surface), 28.274, 1e-3);
  const VxDbObjectPointer<VxDbAssocPatchSurfaceActionBody> action(makerOf(surface));
  VxArray<VxDbGripData*> grips;
  // The border belongs to the circle, so this patch has no curves of its own to drag. That is
  // reported as success with an empty list, unlike the refusal for a loose patch over a body's
  // edge below.
  EXPECT_EQ(action->getGripPoints(grips, 1, 1, VxGeVector3d::kZAxis, 0), 0);
  EXPECT_EQ(grips.length(), 0);
  VxGePoint3dArray stretched;
  EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(surface)->getStretchPoints(stretched), Velt::NothingToOffer);
  VxGePoint3d point;
  EXPECT_EQ(action->getContinuityGripPoint(point), Velt::NotApplicable) << "no edge of a body is in it";
}

// Edges of other surfaces are not curves of the patch itself, so it must offer no grips on them.
TEST_F(PatchActions, OverAHoleThatATrimLeaves)
{
  const VxDbObjectId circle = addCircle(), sheet = post(drawing, square(-5).release());
  // The circle must be in place before it trims. It hovers 1 above the sheet and cuts a hole
  // around {0, 5, 0}.
  edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setCenter({0, 5, 1}); });
  trim(sheet, {circle});
  VxDbSubentId rim;
  {
    const VxDbObjectPointer<VxDbSurface> open(sheet);
    // The rim has radius 2, so its midpoint lies 2 from the centre of the hole and passes the
    // limit of 3.
    for (const auto& edge : VxModeler::Topo::VxKelBody(open->getLockedKELBody()).getEdges())
      if (edge.getMidPoint().distanceTo({0, 5, 0}) < 3)
        rim = open->internalSubentId(edge.entity());
    // Unlocking comes after the loop, because the edges and the entities taken from them belong to
    // the locked body.
    open->unlockKELBody();
  }
  // Both patches span the same rim, so a later change of the hole shows the difference between
  // following and not following.
  const VxDbObjectId follower = patch(pathOf(sheet, rim), VxArray<VxDbVertexRef>(), true),
                     loose = patch(pathOf(sheet, rim), VxArray<VxDbVertexRef>(), false);
  VxArray<VxDbGripData*> grips;
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocPatchSurfaceActionBody>(makerOf(loose))
              ->getGripPoints(grips, 1, 1, VxGeVector3d::kZAxis, 0),
            Velt::NotApplicable);
  VxGePoint3d point;
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocPatchSurfaceActionBody>(makerOf(follower))->getContinuityGripPoint(point), 0);
  EXPECT_NEAR(point.distanceTo({0, 5, 0}), 2, 1e-6);
  // The change travels from the circle through the trim to the rim and then to the patch: 4 * pi
  // becomes 9 * pi. The loose patch keeps its area, but its action ends because the border it was
  // made from has changed.
  edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setRadius(3); });
  EXPECT_NEAR(areaAt(follower), 9 * pi, 1e-3);
  EXPECT_NEAR(areaAt(loose), 4 * pi, 1e-3);
  EXPECT_TRUE(makerOf(loose).isNull());
}

// The patch continues the wall of the tube at its upper rim, and a larger bulge must give a higher
// dome.
TEST_F(PatchActions, BulgeOutOfATube)
{
  const VxDbObjectId tube = extrude(drawing, addCircle());
  // Starts as the top of the tube and is raised to the top of the latest dome. Each dome must thus
  // exceed the one before by more than 0.2, not merely the tube.
  double highest = extentsOf(tube).maxPoint().z;
  VxDbSubentId rim;
  {
    const VxDbObjectPointer<VxDbSurface> open(tube);
    for (const auto& edge : VxModeler::Topo::VxKelBody(open->getLockedKELBody()).getEdges())
      if (edge.getMidPoint().z > highest - 1e-3)
        rim = open->internalSubentId(edge.entity());
    open->unlockKELBody();
  }
  for (const double bulge : {0.25, 0.5, 1.})
  {
    const VxDbObjectId dome = make([&](const VxDbObjectId& id, VxDbObjectId& action) {
      return VxDbAssocSurfaceActionFactory::createPatchSurfaceAction(
        id, pathOf(tube, rim).edgeRefs(), VxArray<VxDbEdgeRef>(), VxArray<VxDbVertexRef>(), 1, bulge, action, true);
    });
    EXPECT_GT(extentsOf(dome).maxPoint().z, highest + 0.2);
    highest = extentsOf(dome).maxPoint().z;
  }
}

TEST_F(PatchActions, PointsInsideAreFollowedLikeTheBorder)
{
  const VxDbObjectId circle = addCircle(), tip = post(drawing, new VxDbPoint({0, 0, 1}));
  VxArray<VxDbVertexRef> points;
  // The reference names the point entity and also carries its present position. The entity lets
  // the follower notice the move to z = 2, while the loose patch stays at 1.
  points.append(VxDbVertexRef(VxDbCompoundObjectId(tip), VxDbSubentId(), {0, 0, 1}));
  const VxDbObjectId follower = patch(pathOf(circle), points, true), loose = patch(pathOf(circle), points, false);
  edit<VxDbPoint>(tip, [](VxDbPoint& tip) { tip.setPosition({0, 0, 2}); });
  EXPECT_NEAR(extentsOf(follower).maxPoint().z, 2, 1e-3);
  EXPECT_NEAR(extentsOf(loose).maxPoint().z, 1, 1e-3);
  move(loose, {0, 0, 5});
  EXPECT_NEAR(extentsOf(loose).maxPoint().z, 6, 1e-3) << "its own points come along";
}

// Swaps a fixed inner point for a curve and then removes the curve. The height of the patch tells
// which input is in force.
TEST_F(PatchActions, GoThroughWhatLiesInside)
{
  using Maker = VxDbAssocPatchSurfaceActionBody;
  const VxDbObjectId circle = addCircle(), line = post(drawing, new VxDbLine({-1, 0, 1}, {1, 0, 1}));
  // This reference holds a bare position without an entity, so nothing in the drawing can move it.
  const VxArray<VxDbVertexRef> tip = listOf({VxDbVertexRef(VxGePoint3d(0, -1, 1))});
  const VxArray<VxDbEdgeRef> none;
  const VxDbObjectId follower = make([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return Maker::createInstance(id, pathOf(circle).edgeRefs(), none, tip, true, action);
  });
  // The wide tolerance leaves room for the patch to rise slightly above the point or line that it
  // passes through.
  const auto expectHeight = [&](double height) { EXPECT_NEAR(extentsOf(follower).maxPoint().z, height, 0.2); };
  expectHeight(1);
  // The point and the line both lie at z = 1, so the height does not change here. That the line
  // has taken over shows when it is lifted and the height becomes 2.
  edit<Maker>(makerOf(follower), [&](Maker& maker) {
    EXPECT_EQ(maker.setConstraintPoints(VxArray<VxDbVertexRef>()), 0);
    EXPECT_EQ(maker.setConstraintCurves(pathOf(line).edgeRefs()), 0);
  });
  expectHeight(1);
  edit<VxDbLine>(line, [](VxDbLine& line) { line.transformBy(VxGeMatrix3d::translation({0, 0, 1})); });
  expectHeight(2);
  // Without inner points or curves the patch is flat again, in the plane of the circle.
  edit<Maker>(makerOf(follower), [&](Maker& maker) { EXPECT_EQ(maker.setConstraintCurves(none), 0); });
  expectHeight(0);
}

TEST_F(PatchActions, GripsChangeWhatThePatchHasKept)
{
  const VxDbObjectId circle = addCircle();
  const VxDbObjectId surface = patch(pathOf(circle), VxArray<VxDbVertexRef>(), false);
  // The grips are asked for twice and the second set is deleted first. The first set must remain
  // usable, so the two may not share data.
  VxArray<VxDbGripData*> grips, ofAnotherView;
  for (VxArray<VxDbGripData*>* const asked : {&grips, &ofAnotherView})
    EXPECT_EQ(VxDbObjectPointer<VxDbAssocPatchSurfaceActionBody>(makerOf(surface))
                ->getGripPoints(*asked, 1, 1, VxGeVector3d::kZAxis, 0),
              0);
  ASSERT_EQ(grips.length(), 5);
  for (VxDbGripData* const grip : ofAnotherView)
    delete grip;
  VxArray<void*> picked;
  for (VxDbGripData* const grip : grips)
  {
    VxGeVector3d direction, side;
    VxDbFullSubentPath path;
    VxGePoint3d point;
    EXPECT_EQ(vxdbiShPrimitiveGripAppData(static_cast<VxRxObject*>(grip->appData), direction, side, path, point), 0);
    EXPECT_EQ(point, grip->point);
    // The point of the circle on the x axis: dragging it outwards by 0.5 changes the radius from 2
    // to 2.5.
    if (point.isEqualTo({2, 0, 0}))
      picked.append(grip->appData);
    // The picked data is used by the drags below, after its grip is gone, so the test relies on a
    // grip not owning that data.
    delete grip;
  }
  ASSERT_EQ(picked.length(), 1);
  // Each offset of a drag counts from its start, not from the previous one.
  for (const double offset : {0.5, 1.0})
    command([&] {
      const VxDbObjectPointer<VxDbAssocAction> action(
        VxDbObjectPointer<VxDbAssocActionBody>(makerOf(surface))->parentAction());
      VxDbAssocDeferUpdateDragData::addDragData(action.object(), picked, {offset, 0, 0}, 0);
      // The drag data merely waits in the action; the changed status makes the command evaluate it
      // at its end.
      action->setStatus(VxDbAssocStatus::changedDirectly);
    });
  // The second drag gives 2 + 1 = 3 and so 9 * pi. Had it been added to the first, the radius
  // would be 3.5.
  EXPECT_NEAR(areaAt(surface), 28.274, 1e-3);
  // The patch keeps its own border, so dragging that leaves the circle in the drawing alone.
  EXPECT_EQ(VxDbObjectPointer<VxDbCircle>(circle)->radius(), 2);
  // Takes back the second drag alone, which leaves the radius 2.5 of the first.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), pi * 2.5 * 2.5, 1e-3);
}

}   // namespace
