// Tests for planes through points, and for helper functions on plain numbers.
#include <gtest/gtest.h>

#include "geMatrix.h"
#include "geUtil.h"

namespace {
// Appends the listed points in order, so a table row can spell out its points in braces. An empty
// list gives an empty array.
VxGePoint3dArray pointsOf(std::initializer_list<VxGePoint3d> list)
{
  VxGePoint3dArray points;
  for (const VxGePoint3d& point : list)
    points.append(point);
  return points;
}
}   // namespace

TEST(Util, PlaneOfPoints)
{
  const struct
  {
    const char* name;
    VxGePoint3dArray points;
    // flat is the expected result of the strict call, fit that of the call with true as fourth
    // argument. The lifted corner separates them: it misses flatness within 1e-10, yet a plane can
    // still be fitted.
    bool flat, fit;
    VxGeVector3d normal;
  } cases[] = {
    {"square", pointsOf({{0, 0, 5}, {1, 0, 5}, {1, 1, 5}, {0, 1, 5}}), true, true, {0, 0, 1}},
    {"square run clockwise", pointsOf({{0, 1, 5}, {1, 1, 5}, {1, 0, 5}, {0, 0, 5}}), true, true, {0, 0, -1}},
    {"thin and far away", pointsOf({{1e6, 0, 0}, {1e6 + 1, 0, 0}, {1e6 + 1, 0, 1e-4}}), true, true, {0, -1, 0}},
    {"figure eight: no side", pointsOf({{0, 0, 0}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}}), true, true, {0, 0, 1}},
    {"one lifted corner", pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0.1}, {0, 1, 0}}), false, true,
     VxGeVector3d(-0.05, -0.05, 1)},
    {"collinear", pointsOf({{0, 0, 0}, {1, 1, 1}, {3, 3, 3}}), false, false, {}},
    {"coincident", pointsOf({{1, 2, 3}, {1, 2, 3}, {1, 2, 3}}), false, false, {}},
    {"no number", pointsOf({{1, 2, 3}, {NAN, 2, 3}, {1, 5, 3}}), false, false, {}},
    {"none", pointsOf({}), false, false, {}},
  };
  for (const auto& c : cases)
  {
    VxGePlane plane;
    EXPECT_EQ(VxGeUtil::getPlaneFromPoints(c.points, 1e-10, plane), c.flat) << c.name;
    // This call writes to the same plane as the strict one before it, so the checks below look at
    // the fitted plane.
    EXPECT_EQ(VxGeUtil::getPlaneFromPoints(c.points, 1e-10, plane, true), c.fit) << c.name;
    if (c.fit)
    {
      // Only the angle is compared, so the expected normal need not have unit length. For the
      // lifted corner, the cross products of successive corners add up to (-0.1, -0.1, 2), the
      // direction (-0.05, -0.05, 1). A fit may weigh the points differently, hence the looser
      // 1e-3.
      EXPECT_LT(plane.normal().angleTo(c.normal), c.flat ? 1e-9 : 1e-3) << c.name;
      EXPECT_TRUE(plane.isOn(VxGeUtil::centroidOf(c.points))) << c.name;
    }
  }
}

TEST(Util, NormalsOfPolygons)
{
  VxGeVector3d normal;
  // The cross product of these edges is only 1e-12 long, so a fixed cutoff on that length would
  // reject a valid triangle.
  EXPECT_TRUE(VxGeUtil::computePolygonNormal(pointsOf({{0, 0, 0}, {0, 1e-6, 0}, {0, 1e-6, 1e-6}}), normal));
  EXPECT_EQ(normal, VxGeVector3d(1, 0, 0));
  // The two loops of the figure eight enclose opposite areas that add up to zero. No normal
  // follows from that, although getPlaneFromPoints accepts the same points.
  EXPECT_FALSE(VxGeUtil::computePolygonNormal(pointsOf({{0, 0, 0}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}}), normal));
}

TEST(Util, PlanarityWithinTheKernelsResolution)
{
  VxGeVector3d normal;
  EXPECT_EQ(planarityOfPoints(pointsOf({{0, 0, 0}, {9, 0, 0}, {4, 5e-7, 0}}), normal), VxDb::kLinear);
  EXPECT_EQ(planarityOfPoints(pointsOf({{0, 0, 0}, {9, 0, 5e-7}, {9, 9, 0}, {0, 9, 0}}), normal), VxDb::kPlanar);
  // The lifted corner tilts the plane by less than 1e-7 radians, which changes z by less than
  // 1e-14.
  EXPECT_NEAR(normal.z, 1, 1e-12);
  EXPECT_EQ(planarityOfPoints(pointsOf({{0, 0, 0}, {9, 0, 1e-3}, {9, 9, 0}, {0, 9, 0}}), normal), VxDb::kNonPlanar);
}

TEST(Util, KnotsAroundAValue)
{
  const double data[] = {0, 0, 1, 1, 1, 4};
  const VxGeKnotVector knots(6, data);
  const struct
  {
    double value;
    // Values outside the knots get the nearest end index twice. A value on a knot gets the last of
    // the equal knots twice, so 0 gives 1, 1, and 1 - 1e-10 still counts as 1 and gives 4, 4.
    // Between knots the neighbours are returned: 3 gives 4, 5.
    int low, high;
  } cases[] = {{-1, 0, 0}, {0, 1, 1}, {0.5, 1, 2}, {1 - 1e-10, 4, 4}, {3, 4, 5}, {4, 5, 5}, {9, 5, 5}};
  for (const auto& c : cases)
  {
    // -9 is no valid index, so an output that is left unwritten fails the comparison.
    int low = -9, high = -9;
    vxgeiGetContainingIntervalIndices(knots, c.value, low, high);
    EXPECT_EQ(low, c.low) << c.value;
    EXPECT_EQ(high, c.high) << c.value;
  }
  VxArray<double> averages;
  // With degree 2, six knots give three averages, each over two successive knots starting at the
  // second: (0 + 1) / 2 = 0.5, then (1 + 1) / 2 = 1 twice.
  vxgeiGetBlossomAverage(knots, 2, averages);
  ASSERT_EQ(averages.length(), 3);
  EXPECT_DOUBLE_EQ(averages[0], 0.5);
  EXPECT_DOUBLE_EQ(averages[2], 1);
}

TEST(Util, EntityCoordinatesUseTheSamePerpendiculars)
{
  const VxGeVector3d normal(1, 2, 3);
  const VxGePoint3d point(4, 5, 6);
  const VxGePoint3d local = wcs2ecs(point, normal);
  EXPECT_NEAR(local.x, point.asVector().dotProduct(normal.perpVector()), 1e-14);
  // The normal is not of unit length, but z is still a true distance because it is measured along
  // the unit normal.
  EXPECT_NEAR(local.z, point.asVector().dotProduct(normal.normal()), 1e-14);
  EXPECT_EQ(ecs2wcs(local, normal), point);
  // Lengths stay positive when they are mirrored.
  EXPECT_EQ(xformDbl(VxGeMatrix3d::scaling(-2), 3), 6);
}

TEST(Util, ClipsToABox)
{
  const double box[] = {0, 0, 0, 2, 2, 0};   // flat
  const struct
  {
    VxGePoint3d p, q;
    // Mode 2 clips the segment itself, 1 lets it run on beyond q, and 0 extends it both ways.
    // Where nothing is visible, from and to repeat p and q, because the points must stay
    // unchanged.
    int mode;
    bool visible;
    VxGePoint3d from, to;
  } cases[] = {
    {{-1, 1, 0}, {1, 1, 0}, 2, true, {0, 1, 0}, {1, 1, 0}},
    {{-1, 1, 0}, {1, 1, 0}, 1, true, {0, 1, 0}, {2, 1, 0}},
    {{1, 1, 0}, {1.5, 1, 0}, 1, true, {1, 1, 0}, {2, 1, 0}},
    {{1, 1, 0}, {1.5, 1, 0}, 0, true, {0, 1, 0}, {2, 1, 0}},
    {{3, 1, 0}, {4, 1, 0}, 0, true, {0, 1, 0}, {2, 1, 0}},
    {{3, 1, 0}, {4, 1, 0}, 1, false, {3, 1, 0}, {4, 1, 0}},
    {{1, 1, 1}, {1, 1, 2}, 2, false, {1, 1, 1}, {1, 1, 2}},
    {{1, 1, 1e-8}, {1, 2, 1e-8}, 0, false, {1, 1, 1e-8}, {1, 2, 1e-8}},
    {{1, 1, 0}, {1, 1, 0}, 0, true, {1, 1, 0}, {1, 1, 0}},
  };
  for (const auto& c : cases)
  {
    VxGePoint3d p = c.p, q = c.q;
    // The rows have no names, so the index is taken from the address. This needs c to be a
    // reference into the array, not a copy.
    const int row = static_cast<int>(&c - cases);
    EXPECT_EQ(clipLine3D(box, p, q, c.mode), c.visible) << row;
    EXPECT_EQ(p, c.from) << row;
    EXPECT_EQ(q, c.to) << row;
  }
  // The plane holds the coefficients of ax + by + cz + d = 0, here z = 5. From z = 3 the line
  // needs two steps of (1, 0, 1) and arrives at (3, 2, 5), while flat runs parallel and never
  // meets it.
  const double p[] = {1, 2, 3}, along[] = {1, 0, 1}, flat[] = {1, 0, 0}, plane[] = {0, 0, 1, -5};
  double meeting[3];
  EXPECT_TRUE(lpint(p, along, plane, meeting));
  EXPECT_EQ(VxGePoint3d(meeting[0], meeting[1], meeting[2]), VxGePoint3d(3, 2, 5));
  EXPECT_FALSE(lpint(p, flat, plane, meeting));
}
