// Tests of editing the control points of a spline surface whose trims follow their tools.
#include "followedCurves.h"

#include "../surfaces/nurbShapes.h"
#include "giGripSession.h"
#include "surfaces/nurbs/nurbSurfaceTools.h"

namespace {

using TrimmedNurbs = FollowedCurves;

}   // namespace

TEST_F(TrimmedNurbs, KeepTheirLiveTrims)
{
  // The square is rebuilt to 5 by 5 control points so that there is a net to drag. Its 25 points
  // and one further grip make the 26 grips counted below.
  NurbSurfacePtr flat = nurbsOf(square());
  ASSERT_EQ(flat->rebuild(3, 3, 5, 5, false), 0);
  vxdbiSetNurbsSurfaceCVHullDisplay(flat.get(), true);
  const VxDbObjectId id = post(drawing, flat.release()),
                     circle = post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, 2));
  trim(id, {circle});
  EXPECT_NEAR(areaAt(id), 100 - 4 * pi, 1e-6);

  VxGripSession session(id);
  ASSERT_EQ(session.grips().length(), 26);
  ASSERT_EQ(session.pick(0), 0);
  EXPECT_EQ(session.drag({0, 0, 0.1}), 0);
  EXPECT_EQ(session.commit(), 0);
  // The tolerance grows from 1e-6 to 0.01 because lifting a corner by 0.1 bends the surface and
  // changes its area a little.
  EXPECT_NEAR(areaAt(id), 100 - 4 * pi, 0.01);
  EXPECT_NEAR(controlPointAt(*VxDbObjectPointer<VxDbNurbSurface>(id).object(), 0, 0).z, 0.1, 1e-9);
  // The hole shrinks from 4 pi to pi. The surface must still know the area it had lost, and the
  // renewed trim must leave the dragged corner at 0.1.
  edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setRadius(1); });
  EXPECT_NEAR(areaAt(id), 100 - pi, 0.01) << "what the trim took away is there again";
  EXPECT_NEAR(controlPointAt(*VxDbObjectPointer<VxDbNurbSurface>(id).object(), 0, 0).z, 0.1, 1e-9);

  // The surface is also edited by its own functions, which must keep the trim. A refused call must change nothing.
  edit<VxDbNurbSurface>(id, [](VxDbNurbSurface& surface) {
    // Index 9 lies outside the 5 by 5 net.
    EXPECT_EQ(surface.setControlPointAt(9, 9, {}), Velt::InvalidInput);
    EXPECT_NEAR(areaOf(surface), 100 - pi, 0.01);
    EXPECT_EQ(surface.setControlPointAt(0, 0, {0, 0, 0.2}), 0);
    EXPECT_EQ(surface.InsertKnotAtU(4), 0);
  });
  EXPECT_NEAR(areaAt(id), 100 - pi, 0.03);
  edit<VxDbCircle>(circle, [](VxDbCircle& circle) { circle.setRadius(0.5); });
  EXPECT_NEAR(areaAt(id), 100 - pi / 4, 0.03);
  const VxDbObjectPointer<VxDbNurbSurface> surface(id);
  int rows = 0;
  EXPECT_EQ(surface->getNumberOfControlPointsInU(rows), 0);
  // One inserted knot adds one row to the five: 5 + 1 = 6.
  EXPECT_EQ(rows, 6);
  EXPECT_NEAR(controlPointAt(*surface.object(), 0, 0).z, 0.2, 1e-9);
}
