/*
 * Checks fillets between two curves, periodic splines through points, and splines that pass
 * through a kernel body and back. Simple fillets are expected without the kernel, those of splines
 * only with it. The functions hand out new curves as plain pointers, which the tests put into
 * smart pointers at once.
 */
#include "convert/kernelCurves.h"

#include "geEntities.h"
#include "kelSurf.h"
#include "kernelTest.h"

namespace {

using KernelCurves = KernelTest;

// Calls filletTwoCurves with radius 1 and owns the curve it makes. byKernel works both ways: it
// goes in as the permission to use the kernel, and comes out telling whether the kernel was used.
struct Fillet
{
  int result = 0;
  std::unique_ptr<VxGeCurve3d> curve;
  double param1 = 0, param2 = 0;
  bool byKernel = false;

  Fillet(const VxGeCurve3d* first, double pick1, const VxGeCurve3d* second, double pick2, bool fallback)
    : byKernel(fallback)
  {
    VxGeCurve3d* made = nullptr;
    result = filletTwoCurves(first, pick1, second, pick2, VxGeVector3d::kZAxis, 1, made, param1, param2, byKernel);
    curve.reset(made);
  }
};

VxArray<VxGePoint3d> corners(std::initializer_list<VxGePoint3d> points)
{
  VxArray<VxGePoint3d> list;
  for (const VxGePoint3d& point : points)
    list.append(point);
  return list;
}

}   // namespace

TEST_F(KernelCurves, FilletOfLinesNeedsNoKernel)
{
  const VxGeLineSeg3d x({0, 0, 0}, {4, 0, 0}), y({0, 0, 0}, {0, 4, 0});
  const Fillet fillet(&x, 0.5, &y, 0.5, true);
  EXPECT_EQ(fillet.result, 1);
  EXPECT_FALSE(fillet.byKernel);
  ASSERT_NE(fillet.curve, nullptr);
  // The arc of radius 1 touches both lines at distance 1 from the corner, which is 1 / 4 of their
  // length. It is a quarter circle, so its length is half of pi.
  EXPECT_NEAR(fillet.param1, 0.25, 1e-12);
  EXPECT_NEAR(fillet.param2, 0.25, 1e-12);
  VxGeInterval interval;
  fillet.curve->getInterval(interval);
  EXPECT_NEAR(fillet.curve->length(interval.lowerBound(), interval.upperBound()), 3.14159265358979 / 2, 1e-9);

  EXPECT_EQ(Fillet(nullptr, 0, &y, 0, false).result, 0);
  EXPECT_EQ(Fillet(&x, 0, nullptr, 0, true).result, 3);
}

TEST_F(KernelCurves, FilletOfSplinesNeedsTheKernel)
{
  VxGeFitData rising, falling;
  rising.points = corners({{0, 0, 0}, {2, 0.5, 0}, {4, 0, 0}});
  falling.points = corners({{0, 0, 0}, {0.5, 2, 0}, {0, 4, 0}});
  const VxGeNurbCurve3d first(rising), second(falling);
  // Without the permission to use the kernel there is no fillet for splines, and the result is 0.
  EXPECT_EQ(Fillet(&first, 2, &second, 2, false).result, 0);
  const Fillet fillet(&first, 2, &second, 2, true);
  ASSERT_EQ(fillet.result, 1);
  EXPECT_TRUE(fillet.byKernel);
  ASSERT_NE(fillet.curve, nullptr);
  VxGePoint3d start;
  ASSERT_TRUE(fillet.curve->hasStartPoint(start));
  // The arc may start on either curve, so the nearer one counts.
  EXPECT_LT(std::min(first.closestPointTo(start).distanceTo(start), second.closestPointTo(start).distanceTo(start)),
            1e-6);
}

TEST_F(KernelCurves, PeriodicSplineThroughPoints)
{
  VxGeNurbCurve3d* made = nullptr;
  // Two points are too few and are refused at once. Three equal points pass that check but fail in
  // the kernel. Neither call may set the pointer.
  EXPECT_EQ(fitPeriodicSpline(corners({{0, 0, 0}, {1, 0, 0}}), 3, 1e-6, VxGe::kChord, made), Velt::InvalidInput);
  EXPECT_EQ(fitPeriodicSpline(corners({{1, 0, 0}, {1, 0, 0}, {1, 0, 0}}), 3, 1e-6, VxGe::kSqrtChord, made),
            Velt::KernelFailure);
  EXPECT_EQ(made, nullptr);

  const VxArray<VxGePoint3d> points = corners({{0, 0, 0}, {4, 0, 0}, {4, 9, 0}, {0, 9, 0}});
  ASSERT_EQ(fitPeriodicSpline(points, 3, 1e-6, VxGe::kSqrtChord, made), 0);
  const std::unique_ptr<VxGeNurbCurve3d> curve(made);
  EXPECT_TRUE(curve->isPeriodic());
  EXPECT_TRUE(curve->hasFitData());
  for (const VxGePoint3d& point : points)
    EXPECT_TRUE(curve->isOn(point, VxGeTol(1e-6)));
  VxGeInterval interval;
  ASSERT_TRUE(curve->getInterval(interval));
  // The points are 4, 9 and 4 apart. The way back to the first point is 9 long, and its root of 3
  // is not part of the interval.
  EXPECT_NEAR(interval.length(), 2 + 3 + 2, 1e-9) << "roots of the distances, without the closing piece";
}

TEST_F(KernelCurves, SplineOfTheKernelComesBack)
{
  VxGeFitData data;
  data.points = corners({{0, 0, 0}, {1, 2, 0}, {3, 1, 1}, {5, 0, 0}});
  // The second spline comes from a circular arc, which a spline can hold exactly only with
  // weights, so these must survive too.
  for (const VxGeNurbCurve3d& spline : {VxGeNurbCurve3d(data), VxGeNurbCurve3d(VxGeCircArc3d())})
  {
    const kelclient::BodyPtr wire(VxModeler::Create::wireFromVxGeCurve(spline, false, true, true, true));
    const std::unique_ptr<VxGeNurbCurve3d> again(nurbCurveFromKelSpline(wire.get()));
    ASSERT_NE(again, nullptr);
    EXPECT_TRUE(again->isEqualTo(spline));
  }
  EXPECT_EQ(nurbCurveFromKelSpline(nullptr), nullptr);
}
