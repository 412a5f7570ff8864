/*
 * Checks that filletTwoCurves rounds the corner of two lines by itself, even when it may use the
 * kernel, and how it reports a null curve. Fillet makes the call with radius 1 and owns the
 * resulting curve.
 */
#include "frame/kernelCurves.h"

#include "geEntities.h"
#include "kernelTest.h"

namespace {

using KernelCurves = KernelTest;

struct Fillet
{
  int                          result = 0;
  std::unique_ptr<VxGeCurve3d> curve;
  double                       param1 = 0, param2 = 0;
  bool                         byKernel = false;

  Fillet(const VxGeCurve3d* first, double pick1, const VxGeCurve3d* second, double pick2, bool fallback)
    : byKernel(fallback)
  {
    VxGeCurve3d* made = nullptr;
    result = filletTwoCurves(first, pick1, second, pick2, VxGeVector3d::kZAxis, 1, made, param1, param2, byKernel);
    curve.reset(made);
  }
};

}   // namespace

TEST_F(KernelCurves, FilletOfLinesNeedsNoKernel)
{
  const VxGeLineSeg3d x({0, 0, 0}, {4, 0, 0}), y({0, 0, 0}, {0, 4, 0});
  const Fillet fillet(&x, 0.5, &y, 0.5, true);
  EXPECT_EQ(fillet.result, 1);
  EXPECT_FALSE(fillet.byKernel);
  ASSERT_NE(fillet.curve, nullptr);
  // The arc touches each line at distance 1 from the corner, and the lines are 4 long, so both
  // parameters are 1 / 4.
  EXPECT_NEAR(fillet.param1, 0.25, 1e-12);
  EXPECT_NEAR(fillet.param2, 0.25, 1e-12);
  VxGeInterval interval;
  fillet.curve->getInterval(interval);
  EXPECT_NEAR(fillet.curve->length(interval.lowerBound(), interval.upperBound()), 3.14159265358979 / 2, 1e-9);

  EXPECT_EQ(Fillet(nullptr, 0, &y, 0, false).result, 0);
  EXPECT_EQ(Fillet(&x, 0, nullptr, 0, true).result, 3);
}
