// A network that was moved and mirrored must be rebuilt where it is.
#include "surfaces/lofts/dbImpLoftedSurface.h"

#include "dbCurves.h"
#include "dbPolyline.h"
#include "surfaces/profiles/borrowedProfiles.h"

#include <gtest/gtest.h>

#include <deque>

TEST(Networks, AreBuiltAnewInPlace)
{
  // The profiles keep pointers to the lines. A deque leaves its elements where they are when it
  // grows, whereas a vector would move them and leave the pointers dangling.
  std::deque<VxDbLine> lines;
  BorrowedProfiles us, vs;
  // All six lines lie on the surface z = x · y / 10, so the two directions really meet. For
  // example, the lines at y = 5 and x = 10 cross at height 5.
  for (const double at : {0, 5, 10})
  {
    us.add(&lines.emplace_back(VxGePoint3d(0, at, 0), VxGePoint3d(10, at, at)));
    vs.add(&lines.emplace_back(VxGePoint3d(at, 0, 0), VxGePoint3d(at, 10, at)));
  }
  VxDbLoftedSurface surface;
  ASSERT_EQ(surface.imp()->createNetworkSurface(us, vs), 0);
  // The mirror plane at x = 20 takes the network from 0 … 10 to 30 … 40. A body rebuilt from
  // inputs that did not move along would miss these extents.
  ASSERT_EQ(surface.transformBy(VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0, 0}))), 0);
  VxDbExtents before, after;
  double area = 0;
  EXPECT_EQ(surface.getGeomExtents(before), 0);
  EXPECT_EQ(surface.imp()->regenerateBody(), 0);
  EXPECT_EQ(surface.getGeomExtents(after), 0);
  EXPECT_EQ(surface.getArea(area), 0);
  EXPECT_NEAR(area, 128.079, 2e-3);
  EXPECT_TRUE(after.minPoint().isEqualTo(before.minPoint(), VxGeTol(1e-4)));
  EXPECT_TRUE(after.maxPoint().isEqualTo(before.maxPoint(), VxGeTol(1e-4)));

  // Polylines with corners are smoothed.
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner : {VxGePoint3d(0, 0, 0), VxGePoint3d(0, 5, 1), VxGePoint3d(0, 10, 0)})
    corners.append(corner);
  VxDb3dPolyline bent(VxDb::kSimplePoly, corners);
  BorrowedProfiles angular;
  angular.add(&bent);
  // Lines of the two directions alternate in the deque, so index 5 is the last one across, at x =
  // 10. It joins the right ends of the two lines below, as the polyline joins their left ends.
  angular.add(&lines[5]);
  BorrowedProfiles ends;
  VxDbLine first({0, 0, 0}, {10, 0, 0}), last({0, 10, 0}, {10, 10, 10});
  ends.add(&first);
  ends.add(&last);
  ASSERT_EQ(surface.imp()->createNetworkSurface(ends, angular), 0);
  EXPECT_EQ(surface.numGuideCurves(), 2);
}
