// Tests for queries and edits of spline wires.
#include "../kernelTest.h"

#include "kelSurf.h"

#include "geCurve.h"
#include "geEntities.h"
#include "geUtil.h"

#include <cmath>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Checks that spline wires can be read, fitted, filleted, projected, edited and extended. Most
// tests make a wire from a curve, let the library work on it, and read the result back through
// splineIn as a geometry curve that can be evaluated. Edits change the wire in place, so a test
// that needs the original shape again makes a new wire from the curve.
BodyPtr own(BODY* body)
{
  return BodyPtr(asBody(body));
}
BodyPtr wireOfCurve(const VxGeCurve3d& curve)
{
  return own(Create::wireFromVxGeCurve(curve));
}

// The container type cannot be deduced from the list, so callers name it: the fit data takes a
// VxGePoint3dArray, while the wire and spline functions take a VxArray.
template<class Points>
Points pointsOf(std::initializer_list<VxGePoint3d> list)
{
  Points points;
  for (const VxGePoint3d& point : list)
    points.append(point);
  return points;
}

VxGeNurbCurve3d through(std::initializer_list<VxGePoint3d> points)
{
  VxGeFitData data;
  data.points = pointsOf<VxGePoint3dArray>(points);
  return VxGeNurbCurve3d(data);
}

// Returns the spline that a caller builds from the data of a wire.
VxGeNurbCurve3d splineIn(const BODY* wire)
{
  int degree = 0;
  bool rational = false, periodic = false;
  VxArray<VxGePoint3d> points;
  VxGeKnotVector knots;
  VxArray<double> weights;
  // A function that returns a value cannot use ASSERT_TRUE, because that returns without one. A
  // failure is recorded here and the function goes on.
  EXPECT_TRUE(CurveUtils::getSplineDefnData(wire, degree, rational, periodic, points, knots, weights));
  VxGePoint3dArray poles;
  for (const VxGePoint3d& point : points)
    poles.append(point);
  // Weights are passed on for a rational spline only. The other constructor builds the curve
  // without them.
  return rational ? VxGeNurbCurve3d(degree, knots, poles, weights, periodic)
                  : VxGeNurbCurve3d(degree, knots, poles, periodic);
}

}   // namespace

TEST(CurveUtils, ASplineComesBackAsItWentIn)
{
  const VxGeNurbCurve3d open = through({{0, 0, 0}, {2, 3, 0}, {5, 1, 1}, {7, 4, 0}});
  // A circular arc cannot be an exact polynomial spline, so it covers the rational case, and the
  // fitted curve covers the other one.
  const VxGeCircArc3d arc({1, 2, 3}, {0, 0, 1}, {1, 0, 0}, 2, 0.3, 2);
  for (const VxGeCurve3d* curve : {static_cast<const VxGeCurve3d*>(&open), static_cast<const VxGeCurve3d*>(&arc)})
  {
    const BodyPtr wire = wireOfCurve(*curve);
    ASSERT_TRUE(wire);
    const VxGeNurbCurve3d back = splineIn(wire.get());
    ASSERT_TRUE(back.isValid());
    VxGePoint3dArray before, after;
    curve->getSamplePoints(9, before);
    back.getSamplePoints(9, after);
    // The arc is measured by angle and the spline by its own parameter, so samples with the same
    // index may lie at different places. Each sample is therefore compared with the nearest point
    // of the original. The last samples are both end points and must coincide, which also fixes
    // the direction.
    for (int i = 0; i < 9; ++i)
      EXPECT_LT(curve->closestPointTo(after[i]).distanceTo(after[i]), 1e-9);
    EXPECT_LT(before[8].distanceTo(after[8]), 1e-9);
  }
}

TEST(CurveUtils, FitsPeriodicSplines)
{
  const auto points = pointsOf<VxArray<VxGePoint3d>>({{2, 0, 0}, {0, 2, 0}, {-2, 0, 0}, {0, -2, 0}, {2, 0, 0}});
  BODY* made = nullptr;
  ASSERT_TRUE(CurveUtils::splineFitPeriodic(points, 3, 0, 0, made));
  const BodyPtr wire = own(made);
  const VxGeNurbCurve3d spline = splineIn(wire.get());
  EXPECT_TRUE(spline.isPeriodic());
  // The last of the five points repeats the first, so a periodic spline needs four poles.
  EXPECT_EQ(spline.numControlPoints(), 4);
  for (const VxGePoint3d& point : points)
    EXPECT_TRUE(spline.isOn(point));
  EXPECT_FALSE(CurveUtils::splineFitPeriodic(pointsOf<VxArray<VxGePoint3d>>({{0, 0, 0}, {1, 0, 0}}), 3, 0, 0, made));
  // The successful call before has left an address in made, so null shows that a failure clears
  // it.
  EXPECT_FALSE(made);
}

TEST(CurveUtils, FilletsSplines)
{
  // Two nearly straight splines that meet at a right angle: the arc is nearly a quarter of a circle.
  const BodyPtr across = wireOfCurve(through({{0, 0, 0}, {3, 0.01, 0}, {6, -0.01, 0}, {10, 0, 0}}));
  const BodyPtr up = wireOfCurve(through({{0, 0, 0}, {0.01, 3, 0}, {-0.01, 6, 0}, {0, 10, 0}}));
  const VxGeNurbCurve3d a = splineIn(across.get()), b = splineIn(up.get());
  VxGeCircArc3d* arc = nullptr;
  double t1 = 0, t2 = 0;
  // The two parameters, taken near the middle of each spline, tell which part of it the arc should
  // join.
  ASSERT_TRUE(CurveUtils::filletSplines(across.get(), a.paramOf({5, 0, 0}), up.get(), b.paramOf({0, 5, 0}), {0, 0, 1},
                                        2, arc, t1, t2));
  // The arc is allocated by the call and belongs to the caller.
  const std::unique_ptr<VxGeCircArc3d> fillet(arc);
  EXPECT_NEAR(fillet->radius(), 2, 1e-9);
  // A quarter of a circle with radius 2 has the length 2 * pi / 2 = pi. The slight waves of the
  // splines explain the wide tolerance.
  EXPECT_NEAR(fillet->length(fillet->startAng(), fillet->endAng()), M_PI, 0.1);
  VxGePoint3d start, end;
  fillet->hasStartPoint(start);
  fillet->hasEndPoint(end);
  // The returned parameters mark where the arc touches the splines: its start lies on the first at
  // t1, its end on the second at t2.
  EXPECT_LT(start.distanceTo(a.evalPoint(t1)), 1e-5);
  EXPECT_LT(end.distanceTo(b.evalPoint(t2)), 1e-5);
  EXPECT_FALSE(CurveUtils::filletSplines(across.get(), 0, up.get(), 0, {0, 0, 1}, 200, arc, t1, t2)) << "no room";
  EXPECT_FALSE(CurveUtils::filletSplines(nullptr, 0, up.get(), 0, {0, 0, 1}, 2, arc, t1, t2));
}

TEST(CurveUtils, CrossingsOfAWireWithItself)
{
  struct Case
  {
    const char* name;
    VxArray<VxGePoint3d> points;
    int crossings;
  };
  // Shared corners are not crossings, so the square has none even though it is closed. In the bow
  // tie the two diagonals cross at (1, 1).
  const Case cases[] = {
    {"square", pointsOf<VxArray<VxGePoint3d>>({{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 0}}), 0},
    {"bow tie", pointsOf<VxArray<VxGePoint3d>>({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}, {0, 0, 0}}), 1},
    {"open", pointsOf<VxArray<VxGePoint3d>>({{0, 0, 0}, {2, 0, 0}, {1, 2, 0}}), 0},
  };
  for (const Case& c : cases)
  {
    SCOPED_TRACE(c.name);
    const BodyPtr wire = own(Create::wireFromPoints(c.points));
    CurveIntxnPtList points;
    EXPECT_EQ(CurveUtils::intersectCurveWithSelf(wire.get(), &points), c.crossings);
    EXPECT_EQ(points.count(), c.crossings);
  }
  // The list is optional, and the point where a circle closes is not counted as a crossing.
  EXPECT_EQ(CurveUtils::intersectCurveWithSelf(wireOfCurve(VxGeCircArc3d({}, {0, 0, 1}, 1)).get(), nullptr), 0);
}

TEST(CurveUtils, ProjectsAlongADirection)
{
  const BodyPtr wire = wireOfCurve(VxGeLineSeg3d({0, 0, 5}, {4, 0, 5}));
  EDGE* image = CurveUtils::projectCurve(wire->edges[0], {0, 0, 1}, {0, 0, 1}, {1, 0, 1});
  ASSERT_TRUE(image);
  const BodyPtr owner(bodyOf(image));
  const VxGeNurbCurve3d line = splineIn(reinterpret_cast<BODY*>(image));
  // The line lies at z = 5 and the plane at z = 1, so points move by -4 times (1, 0, 1): (0, 0, 5)
  // arrives at (-4, 0, 1) and (4, 0, 5) at (0, 0, 1).
  EXPECT_LT(line.controlPointAt(0).distanceTo({-4, 0, 1}), 1e-9);
  EXPECT_LT(line.controlPointAt(1).distanceTo({0, 0, 1}), 1e-9);

  // Far from the origin, rounding gets coarse: neighbouring doubles near 2e6 are about 2.3e-10
  // apart. The limit of 1e-8 below leaves room for a few dozen such steps.
  const VxGePoint3d far(1e6, -2e6, 5e5);
  const VxGePlane plane(far + VxGeVector3d(1, 1, 1), {1, 2, 3});
  const BodyPtr there = wireOfCurve(VxGeLineSeg3d(far, far + VxGeVector3d(10, 3, 4)));
  image = CurveUtils::projectCurve(there->edges[0], plane.pointOnPlane(), plane.normal(), {0.3, -0.2, 1});
  ASSERT_TRUE(image);
  const BodyPtr farOwner(bodyOf(image));
  EXPECT_NEAR(plane.signedDistanceTo(splineIn(reinterpret_cast<BODY*>(image)).controlPointAt(1)), 0, 1e-8);

  EXPECT_FALSE(CurveUtils::projectCurve(wire->edges[0], {0, 0, 1}, {0, 0, 1}, {1, 0, 0})) << "along the plane";
  // The line runs along x and is projected along x, so its image would shrink to a point.
  EXPECT_FALSE(CurveUtils::projectCurve(wire->edges[0], {0, 0, 1}, {1, 0, 0}, {1, 0, 0})) << "seen from its end";
}

TEST(CurveUtils, EditsKeepTheEdge)
{
  const VxGeNurbCurve3d curve = through({{0, 0, 0}, {2, 3, 0}, {5, 1, 0}, {7, 4, 0}});
  // The length is taken over the curve's own interval, since an extended spline need not have the
  // same range as the original.
  const auto lengthOf = [](const VxGeNurbCurve3d& one) {
    VxGeInterval range;
    one.getInterval(range);
    return one.length(range.lowerBound(), range.upperBound());
  };
  VxGeInterval range;
  curve.getInterval(range);
  const double middle = (range.lowerBound() + range.upperBound()) / 2;

  const BodyPtr wire = wireOfCurve(curve);
  Edge* const edge = wire->edges[0];
  // The spline is bent so that it passes (3, 5, 1) at the given parameter. The edge has to stay
  // the same object, since others may hold its address.
  ASSERT_TRUE(CurveUtils::splineEditPoint(wire.get(), middle, {3, 5, 1}, nullptr));
  EXPECT_EQ(wire->edges[0], edge);
  EXPECT_LT(splineIn(wire.get()).evalPoint(middle).distanceTo({3, 5, 1}), 1e-7);
  // A parameter beyond the end of the curve is refused.
  EXPECT_FALSE(CurveUtils::splineEditPoint(wire.get(), range.upperBound() + 5, {3, 5, 1}, nullptr));

  for (const CurveUtils::ExtensionType type :
       {CurveUtils::ExtensionType::natural, CurveUtils::ExtensionType::line, CurveUtils::ExtensionType::arc})
    for (const int end : {0, 1})
    {
      const BodyPtr longer = wireOfCurve(curve);
      ASSERT_EQ(VxApp::extendSplineByLength(longer.get(), 1.5, end, type), Velt::Ok);
      const VxGeNurbCurve3d result = splineIn(longer.get());
      EXPECT_NEAR(lengthOf(result), lengthOf(curve) + 1.5, 1e-5);
      VxGePoint3d kept, expected;
      // With end = 1 the curve grows at its end, so its start must not move, and with 0 the
      // reverse holds.
      end ? (result.hasStartPoint(kept), curve.hasStartPoint(expected))
          : (result.hasEndPoint(kept), curve.hasEndPoint(expected));
      EXPECT_LT(kept.distanceTo(expected), 1e-9);
    }

  const double knots[] = {0, 0, 0, 0, 0.25, 0.5, 0.75, 1, 1, 1, 1};
  const BodyPtr again = wireOfCurve(curve);
  ASSERT_TRUE(CurveUtils::splineRebuild(again.get(), 3, VxGeKnotVector(11, knots)));
  const VxGeNurbCurve3d result = splineIn(again.get());
  // The number of poles is the number of knots minus degree minus 1: 11 - 3 - 1 = 7. The four
  // knots used at the end would leave 4 - 3 - 1 = 0 poles, and the call must fail.
  EXPECT_EQ(result.numControlPoints(), 7);
  // Seven poles on new knots only approximate the curve, hence the wide limit.
  EXPECT_LT(result.closestPointTo(curve.evalPoint(middle)).distanceTo(curve.evalPoint(middle)), 0.05);
  EXPECT_FALSE(CurveUtils::splineRebuild(again.get(), 3, VxGeKnotVector(4, knots)));
}

TEST(CurveUtils, ExtendsToTheFirstBoundary)
{
  // The spline to be extended runs along the x axis up to 10. The far line crosses that axis at x
  // = 20. The near one, at x = 12, begins at y = 5 and meets the axis only if it is prolonged
  // itself.
  const BodyPtr far = wireOfCurve(VxGeLineSeg3d({20, -9, 0}, {20, 9, 0})),
                near = wireOfCurve(VxGeLineSeg3d({12, 5, 0}, {12, 9, 0}));
  VxArray<ENTITY*> lines, none;
  lines.append(far->edges[0]);
  lines.append(near->edges[0]);
  // Builds a new spline on each call, because extending changes the wire. Returns the x of its new
  // end, or 0 if the call fails, as it does when there is no boundary.
  const auto endAfter = [&](const VxArray<ENTITY*>& extendable, const VxArray<ENTITY*>& fixed) {
    const BodyPtr wire = wireOfCurve(through({{0, 0, 0}, {3, 0, 0}, {7, 0, 0}, {10, 0, 0}}));
    if (VxApp::extendSplineCurve(wire.get(), extendable, fixed, nullptr, CurveUtils::ExtensionType::line) != Velt::Ok)
      return 0.0;
    VxGePoint3d start, end;
    splineIn(wire.get()).hasStartPoint(start);
    splineIn(wire.get()).hasEndPoint(end);
    EXPECT_LT(start.distanceTo({0, 0, 0}), 1e-6) << "nothing lies on that side";
    return end.x;
  };
  EXPECT_NEAR(endAfter(lines, none), 12, 1e-5) << "the near line would meet it if it were longer";
  EXPECT_NEAR(endAfter(none, lines), 20, 1e-5);
  EXPECT_EQ(endAfter(none, none), 0);
}
