// Tests of plane surfaces whose boundaries change.
#include "assoc/actions/dbAssocPlaneSurfaceActionBody.h"
#include "dbCurves.h"
#include "liveCuts.h"

namespace {

using LivePlanes = Actions;

}   // namespace

TEST_F(LivePlanes, FollowTheirBoundary)
{
  const VxDbObjectId circle = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2));
  // The square is just a starting shape, which the first evaluation replaces by the area inside
  // the circle.
  const VxDbObjectId surface = post(drawing, square<VxDbPlaneSurface>().release());
  VxArray<VxDbEdgeRef> edges;
  edges.append(VxDbEdgeRef(VxDbObjectPointer<VxDbEntity>(circle).object()));
  VxDbObjectId action;
  command(
    [&] { EXPECT_EQ(VxDbAssocPlaneSurfaceActionBody::createInstance(surface, VxDbPathRef(edges), true, action), 0); });
  EXPECT_NEAR(areaAt(surface), 4 * pi, 1e-6);
  command([&] { VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(3); });
  EXPECT_NEAR(areaAt(surface), 9 * pi, 1e-6);
  // The new radius and the surface that followed belong to one command, so one undo restores both.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 4 * pi, 1e-6);
}

// An open outline bounds no area, so the surface must keep its last shape and catch up when the
// outline is closed again.
TEST_F(LivePlanes, WaitForABoundaryThatOpens)
{
  auto* const outline = new VxDbPolyline;
  const VxGePoint2d corners[] = {{0, 0}, {4, 0}, {4, 4}, {0, 4}};
  for (unsigned i = 0; i < 4; ++i)
    outline->addVertexAt(i, corners[i]);
  outline->setClosed(true);
  const VxDbObjectId id = post(drawing, outline), surface = post(drawing, square<VxDbPlaneSurface>().release());
  VxArray<VxDbEdgeRef> edges;
  edges.append(VxDbEdgeRef(VxDbObjectPointer<VxDbEntity>(id).object()));
  VxDbObjectId action;
  command(
    [&] { EXPECT_EQ(VxDbAssocPlaneSurfaceActionBody::createInstance(surface, VxDbPathRef(edges), true, action), 0); });
  // The corner moves in the first pass while the outline opens, and the surface stays at 4 * 4 =
  // 16. The second pass sets the same corner again and closes the outline. The parallel sides then
  // measure 4 and 8 at height 4, which gives (4 + 8) / 2 * 4 = 24.
  for (const bool closed : {false, true})
  {
    command([&] {
      const VxDbObjectPointer<VxDbPolyline> outline(id, VxDb::kForWrite);
      outline->setClosed(closed);
      outline->setPointAt(2, VxGePoint2d(8, 4));
    });
    EXPECT_NEAR(areaAt(surface), closed ? 24 : 16, 1e-6);
  }
}
