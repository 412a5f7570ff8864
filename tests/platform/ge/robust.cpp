// Tests that any input numbers give a result: no crash, no exception and no endless loop.
#include <gtest/gtest.h>

#include <random>

#include "geIntersect.h"
#include "geUtil.h"
#include "shapes.h"

using namespace shapes;

// Feeds extreme and non-finite numbers to intersections, fillets, plane fitting, chain offsets and
// matrix operations, and checks little more than that the calls return and that what they report
// as a result is finite or valid. A second test measures a spline far from the origin, where
// rounding is coarser than the tolerance.
TEST(Robust, InvalidNumbersNeverCrashNorHang)
{
  const double odd[] = {0, 1, -1, NAN, INFINITY, -INFINITY, 1e308, 1e-308, 1e-11, 1e9};
  // The seed fixes the sequence of numbers, but the language leaves open in which order arguments
  // are evaluated, so another compiler may build other curves in the same round.
  std::mt19937 engine(5);
  const auto number = [&] { return odd[engine() % std::size(odd)]; };
  const auto point = [&] { return VxGePoint3d(number(), number(), number()); };
  const auto curve = [&]() -> Curve {
    switch (engine() % 7)
    {
    case 0: return seg(point(), point());
    case 1: return std::make_shared<VxGeLine3d>(point(), point());
    case 2: return std::make_shared<VxGeRay3d>(point(), point());
    case 3: return arc(point(), number(), number(), number());
    case 4: return ellipse(number(), number(), number(), number());
    case 5: return chain({point(), point(), point()});
    default: return bezier({point(), point(), point()});
    }
  };
  for (int round = 0; round < 3000; ++round)
  {
    const Curve a = curve(), b = curve();
    const VxGeCurveCurveInt3d meet(*a, *b, point().asVector());
    // One coordinate that is infinite or not a number makes the distance non-finite too.
    for (int i = 0; i < meet.numIntPoints(); ++i)
      EXPECT_TRUE(std::isfinite(meet.intPoint(i).distanceTo({}))) << round;
    const VxGeCurveCurveInt3d self(*a, *a);

    VxGeCircArc3d fillet;
    double t1 = number(), t2 = number();
    bool ok = false;
    fillet.set(*a, *b, number(), t1, t2, ok);
    // Refusing is fine, but reported success must come with a valid arc.
    EXPECT_TRUE(!ok || fillet.isValid()) << round;

    VxGePlane plane(point(), point().asVector());
    VxGeUtil::getPlaneFromPoints(pointsOf({point(), point(), point(), point()}), number(), plane, true);
    VxArray<VxGeCurve3d*> pieces;
    if (a->type() == VxGe::kCompositeCurve3d)
      VxGeUtil::offsetChain(static_cast<const VxGeCompositeCurve3d&>(*a), point().asVector(), number(), pieces);
    // offsetChain leaves its pieces to the caller.
    for (VxGeCurve3d* piece : pieces)
      delete piece;
    // The matrix may be singular or hold values that are not numbers; the calls on it just have to
    // return.
    VxGeMatrix3d matrix = VxGeMatrix3d::rotation(number(), point().asVector(), point());
    VxGeScale3d().removeScale(matrix);
    matrix.inverse();
  }
}

// Far from the origin, coordinates are rounded by more than the tolerance. A subdivision that continues until it
// reaches the tolerance would never end.
TEST(Robust, LengthFarFromTheOrigin)
{
  for (const double away : {0.0, 5e6, 1e12})
  {
    const VxGeCircArc3d arc({away, away, 0}, {0, 0, 1}, {1, 0, 0}, 1.0, 0.0, 6.0);
    const VxGeNurbCurve3d spline(arc);
    VxGeInterval range;
    ASSERT_TRUE(spline.getInterval(range));
    // Radius 1 over an angle of 6 gives length 6. The allowance grows with the distance, to about
    // 5e-7 at 5e6 and 0.1 at 1e12, where neighbouring doubles are about 1.2e-4 apart.
    EXPECT_NEAR(spline.length(range.lowerBound(), range.upperBound()), 6.0, 1e-9 + 1e-15 * away * 100);
  }
}
