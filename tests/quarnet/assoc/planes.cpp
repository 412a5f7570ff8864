// Plane surfaces within boundaries that change.
#include "assoc/actions/dbAssocPlaneSurfaceActionBody.h"
#include "dbCurves.h"
#include "liveCuts.h"

namespace {

using LivePlanes = Actions;

}   // namespace

TEST_F(LivePlanes, FollowTheirBoundary)
{
  const VxDbObjectId circle = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2));
  const VxDbObjectId surface = post(drawing, square<VxDbPlaneSurface>().release());
  VxArray<VxDbEdgeRef> edges;
  edges.append(VxDbEdgeRef(VxDbObjectPointer<VxDbEntity>(circle).object()));
  VxDbObjectId action;
  command(
    [&] { EXPECT_EQ(VxDbAssocPlaneSurfaceActionBody::createInstance(surface, VxDbPathRef(edges), true, action), 0); });
  EXPECT_NEAR(areaAt(surface), 4 * pi, 1e-6);
  command([&] { VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(3); });
  EXPECT_NEAR(areaAt(surface), 9 * pi, 1e-6);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 4 * pi, 1e-6);
}
