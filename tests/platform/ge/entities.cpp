// Tests for lines, planes and boxes, and for their intersections.
#include "shapes.h"

using namespace shapes;

namespace {
// Checks lines, rays, segments, planes and boxes against small cases whose answers can be worked
// out by hand. The helpers build the three linear kinds from two points behind one base type, so a
// table can pair them freely. Intersections are tried near the origin and again after a large
// move. Other tests cover how parameters run, what happens to flattened geometry, and the type
// numbers that callers rely on.
std::shared_ptr<VxGeLinearEnt3d> line(const VxGePoint3d& p, const VxGePoint3d& q)
{
  return std::make_shared<VxGeLine3d>(p, q);
}
std::shared_ptr<VxGeLinearEnt3d> ray(const VxGePoint3d& p, const VxGePoint3d& q)
{
  return std::make_shared<VxGeRay3d>(p, q);
}
std::shared_ptr<VxGeLinearEnt3d> segment(const VxGePoint3d& p, const VxGePoint3d& q)
{
  return std::make_shared<VxGeLineSeg3d>(p, q);
}
}   // namespace

TEST(Linear, MeetInOnePointOfBoth)
{
  // All rows share this one segment, from y = -1 to y = 1 at x = 1, which is why the helpers
  // return shared pointers.
  const auto upright = segment({1, -1, 0}, {1, 1, 0});
  const struct
  {
    const char* name;
    std::shared_ptr<VxGeLinearEnt3d> first, second;
    // True only for a single common point. Entities that lie along one line do not meet in this
    // sense, even when they share just an end, as in "end to end in line".
    bool meet;
    VxGePoint3d point;
  } cases[] = {
    {"segments", segment({0, 0, 0}, {2, 0, 0}), upright, true, {1, 0, 0}},
    {"too short", segment({0, 0, 0}, {0.5, 0, 0}), upright, false, {}},
    {"but its line reaches", line({0, 0, 0}, {0.5, 0, 0}), upright, true, {1, 0, 0}},
    {"ray towards", ray({0, 0, 0}, {0.5, 0, 0}), upright, true, {1, 0, 0}},
    {"ray away", ray({0, 0, 0}, {-0.5, 0, 0}), upright, false, {}},
    {"end on the other", segment({0, 0, 0}, {1, 0, 0}), upright, true, {1, 0, 0}},
    {"end to end at an angle", segment({0, 0, 0}, {1, 1, 0}), upright, true, {1, 1, 0}},
    {"end to end in line", segment({1, 1, 0}, {1, 5, 0}), upright, false, {}},
    {"overlapping", segment({1, 0, 0}, {1, 5, 0}), upright, false, {}},
    {"parallel", segment({2, 0, 0}, {2, 5, 0}), upright, false, {}},
    {"skew", line({0, 0, 1e-6}, {2, 0, 1e-6}), upright, false, {}},
    {"without length", segment({1, 0, 0}, {1, 0, 0}), upright, false, {}},
  };
  // The second placement repeats the table about 1e6 from the origin, where rounding is much
  // coarser but the answers, including the skew gap of 1e-6, must stay the same.
  for (const VxGeMatrix3d& place :
       {VxGeMatrix3d(), VxGeMatrix3d::translation({1e6, 1e6, -1e6}) * VxGeMatrix3d::rotation(2, {3, 1, 2})})
  {
    for (const auto& c : cases)
    {
      // Copies are moved because upright is shared: moving it in place would displace it again for
      // each later row.
      const std::unique_ptr<VxGeLinearEnt3d> first(c.first->copy()), second(c.second->copy());
      ASSERT_TRUE(first->transformBy(place) && second->transformBy(place));
      VxGePoint3d point;
      ASSERT_EQ(first->intersectWith(*second, point), c.meet) << c.name;
      ASSERT_EQ(second->intersectWith(*first, point), c.meet) << c.name;
      EXPECT_TRUE(!c.meet || point == place * c.point) << c.name;
    }
  }
}

TEST(Linear, TheParameterRunsAlongTheVectorGiven)
{
  // The vector sets the speed: parameter 2 is 1 + 2 steps of (0, 3, 0), that is (1, 6, 0). The
  // direction, by contrast, comes back with length 1.
  const VxGeLine3d line({1, 0, 0}, VxGeVector3d(0, 3, 0));
  EXPECT_EQ(line.evalPoint(2), VxGePoint3d(1, 6, 0));
  EXPECT_EQ(line.direction(), VxGeVector3d(0, 1, 0));
  // The ray points the opposite way, which does not matter for being colinear.
  EXPECT_TRUE(line.isColinearTo(VxGeRay3d({1, 7, 0}, VxGeVector3d(0, -1, 0))));
  EXPECT_FALSE(line.isColinearTo(VxGeRay3d({2, 7, 0}, VxGeVector3d(0, -1, 0))));

  VxGeLine3d below;
  // The projection keeps the parameter, so point 2 of the line, (2, 0, 7), lands on (2, 0, 0). A
  // line at right angles to the plane shrinks to a point and is refused.
  EXPECT_TRUE(VxGeLine3d({0, 0, 5}, VxGeVector3d(1, 0, 1)).orthoProject(VxGePlane(), below));
  EXPECT_EQ(below.evalPoint(2), VxGePoint3d(2, 0, 0));
  EXPECT_FALSE(VxGeLine3d({0, 0, 5}, VxGeVector3d(0, 0, 1)).orthoProject(VxGePlane(), below));
}

TEST(Linear, PiecesOfEndlessLines)
{
  const VxGeLine3d line({0, 0, 0}, VxGeVector3d(2, 0, 0));
  const std::unique_ptr<VxGeCurve3d> middle(line.subCurve(1, 3)), forward(line.subCurve(1, INFINITY)),
    backward(line.subCurve(-INFINITY, 1)), none(line.subCurve(3, 1));
  EXPECT_EQ(middle->type(), VxGe::kLineSeg3d);
  // The piece covers x from 2 to 6, but a segment has its own parameter from 0 to 1, so 1 is its
  // far end.
  EXPECT_EQ(middle->evalPoint(1), VxGePoint3d(6, 0, 0));
  // Both rays start at x = 2, and only the forward one reaches x = 9. The loop goes over addresses
  // because unique pointers cannot be copied into a list.
  for (const auto& half : {&forward, &backward})
  {
    VxGePoint3d start;
    EXPECT_EQ((*half)->type(), VxGe::kRay3d);
    EXPECT_TRUE((*half)->hasStartPoint(start));
    EXPECT_EQ(start, VxGePoint3d(2, 0, 0));
    EXPECT_EQ((*half)->isOn({9, 0, 0}), half == &forward);
  }
  EXPECT_EQ(none, nullptr);
  // Projected along its own direction, a line or segment has no image.
  const VxGeMatrix3d flat = VxGeScale3d(0, 1, 1).getMatrix();
  EXPECT_EQ(line.affineImage(flat), nullptr);
  EXPECT_EQ(middle->affineImage(flat), nullptr);
}

TEST(Plane, CutsLinesAndPlanes)
{
  const VxGePlane plane({0, 0, 2}, {0, 0, 1});
  VxGePoint3d point;
  // Touching the plane with an end counts as meeting it, while stopping 0.1 short does not.
  EXPECT_TRUE(plane.intersectWith(VxGeLineSeg3d({1, 1, 0}, {1, 1, 2}), point));
  EXPECT_EQ(point, VxGePoint3d(1, 1, 2));
  EXPECT_FALSE(plane.intersectWith(VxGeLineSeg3d({1, 1, 0}, {1, 1, 1.9}), point));
  // The line rises by 1 for each step in x, so it reaches height 2 at (3, 1, 2), beyond the second
  // point given.
  EXPECT_TRUE(plane.intersectWith(VxGeLine3d({1, 1, 0}, VxGePoint3d(2, 1, 1)), point));
  EXPECT_EQ(point, VxGePoint3d(3, 1, 2));
  // A line within the plane has no single point to return.
  EXPECT_FALSE(plane.intersectWith(VxGeLine3d({1, 1, 2}, VxGePoint3d(2, 1, 2)), point));

  VxGeLine3d line;
  const VxGePlane steep({1e6, 0, 0}, {1, 0, 1});
  ASSERT_TRUE(plane.intersectWith(steep, line));
  // Two points on both planes are enough to fix the whole line. It runs at z = 2 and x = 999998,
  // so this also tries large coordinates.
  for (double t : {0.0, 5.0})
    EXPECT_TRUE(plane.isOn(line.evalPoint(t)) && steep.isOn(line.evalPoint(t)));
  EXPECT_FALSE(plane.intersectWith(VxGePlane({0, 0, 5}, {0, 0, -1}), line));
}

TEST(Plane, FollowsItsAxes)
{
  VxGePlane plane({1, 2, 3}, {1, 1, 1});
  // The plane is x + y + z = 6, and (7, 7, 7) drops onto it at (2, 2, 2).
  const VxGePoint3d on = VxGePoint3d(7, 7, 7).orthoProject(plane);
  // The axes of this system are not at right angles, so moving the normal like any other vector
  // would tilt the plane wrongly. A point on the plane must still lie on it afterwards.
  const VxGeMatrix3d shear = VxGeMatrix3d().setCoordSystem({4, 5, 6}, {1, 0, 0}, {1, 2, 0}, {0, 1, 3});
  ASSERT_TRUE(plane.transformBy(shear));
  EXPECT_TRUE(plane.isOn(shear * on));
  const VxGePlane before = plane;
  // This scaling squeezes the plane into a line. The call has to fail and leave the plane as it
  // was.
  EXPECT_FALSE(plane.transformBy(VxGeScale3d(1, 0, 0).getMatrix()));
  EXPECT_TRUE(plane.isCoplanarTo(before));
}

TEST(Box, GrowsClampsAndMoves)
{
  VxGeBoundBlock3d box;
  EXPECT_TRUE(box.isEmpty());
  EXPECT_FALSE(box.contains({0, 0, 0}));
  // An empty box has nothing to clamp to and returns the point unchanged.
  EXPECT_EQ(box.clamp({5, 5, 5}), VxGePoint3d(5, 5, 5));
  // The NAN coordinate is skipped while the 2 and 0 beside it still count, and an empty box adds
  // nothing. The result spans y from 0 to 2 at x = 1.
  box.extend(VxGePoint3d(1, 0, 0)).extend(VxGePoint3d(NAN, 2, 0)).extend(VxGeBoundBlock3d());
  VxGePoint3d min, max;
  box.getMinMaxPoints(min, max);
  EXPECT_EQ(min, VxGePoint3d(1, 0, 0));
  EXPECT_EQ(max, VxGePoint3d(1, 2, 0));
  EXPECT_TRUE(box.contains({1, 1, 0}));
  EXPECT_EQ(box.clamp({5, 5, 5}), VxGePoint3d(1, 2, 0));
  EXPECT_TRUE(box.transformBy(VxGeMatrix3d::rotation(kPi / 2, {0, 0, 1})));
  // A quarter turn takes (x, y) to (-y, x), so the box now runs from x = -2 to 0 at y = 1.
  EXPECT_TRUE(box.isOn({-1, 1, 0}));
  EXPECT_FALSE(box.isOn({-1, 1.1, 0}));
}

TEST(Entity, KnowsItsKinds)
{
  const VxGeLineSeg3d segment;
  EXPECT_EQ(segment.type(), 23);   // callers compare types with these numbers
  EXPECT_EQ(VxGeCircArc3d().type(), 11);
  EXPECT_EQ(VxGeNurbCurve3d(segment).type(), 39);
  EXPECT_TRUE(segment.isKindOf(VxGe::kLinearEnt3d) && segment.isKindOf(VxGe::kCurve3d) &&
              segment.isKindOf(VxGe::kEntity3d));
  // A segment and a line are separate kinds under the same linear base, so one does not count as
  // the other.
  EXPECT_FALSE(segment.isKindOf(VxGe::kSurface) || segment.isKindOf(VxGe::kLine3d));
  EXPECT_TRUE(VxGePlane().isKindOf(VxGe::kSurface));
  EXPECT_TRUE(VxGePointEnt3d({1, 2, 3}).isOn({1, 2, 3}));
}
