// Tests of editing splines of the drawing through the kernel.
#include "../drawnSolids.h"

#include "dbSpline.h"
#include "kelSurf.h"

#include <cmath>

namespace {

using SplineEdits = DrawnSolids;
using VxModeler::CurveUtils::ExtensionType;

// Measures up to the end parameter. The length starts at -1, which cannot be mistaken for a real
// one.
double lengthOf(const VxDbSpline& spline)
{
  double end = 0, length = -1;
  spline.getEndParam(end);
  spline.getDistAtParam(end, length);
  return length;
}

double distanceTo(const VxDbSpline& spline, const VxGePoint3d& point)
{
  VxGePoint3d closest;
  return spline.getClosestPointTo(point, closest) ? -1 : closest.distanceTo(point);
}

// Uses EXPECT_EQ, because the fatal assertions of gtest cannot stand in a function that returns a
// value.
VxGePoint3d endOf(const VxDbSpline& spline)
{
  VxGePoint3d end;
  EXPECT_EQ(spline.getEndPoint(end), 0);
  return end;
}

// The fit points are unevenly spaced, at 0, 1, 2 and 4 for a length of 4. They are collinear, so
// the length of the curve equals the argument.
VxDbSpline straight(double length)
{
  return VxDbSpline(pointsOf({{0, 0, 0}, {length / 4, 0, 0}, {length / 2, 0, 0}, {length, 0, 0}}));
}

// Built before main() runs and shared by the tests, hence constant. Its last point, (6, -1, 0), is
// where the rebuilt spline must still end.
const VxArray<VxGePoint3d> wave = pointsOf({{0, 0, 0}, {2, 1, 0}, {4, 0, 0}, {6, -1, 0}});

}   // namespace

TEST_F(SplineEdits, PeriodicFit)
{
  VxArray<VxGePoint3d> circle;
  // Eight points, 45 degrees apart on a radius of 5. The first is not repeated at the end, so it
  // is the fit that has to close the curve.
  for (int i = 0; i < 8; ++i)
    circle.append({5 * std::cos(i * M_PI / 4), 5 * std::sin(i * M_PI / 4), 0});
  VxDbSpline spline(wave);
  // Two points are too few for a periodic curve. The spline starts as the wave, so that the next
  // line can show that the refusal left it alone.
  EXPECT_EQ(spline.setPeriodicFit(pointsOf({{0, 0, 0}, {1, 0, 0}}), 3, 1e-6, VxGe::kChord), Velt::InvalidInput);
  EXPECT_LT(distanceTo(spline, wave[1]), 1e-6);

  ASSERT_EQ(spline.setPeriodicFit(circle, 3, 1e-6, VxGe::kChord), 0);
  EXPECT_TRUE(spline.isClosed());
  EXPECT_TRUE(spline.isPeriodic());
  for (const VxGePoint3d& point : circle)
    EXPECT_LT(distanceTo(spline, point), 1e-6);
  // The circumference is 2 * pi * 5. The fit only comes close to a circle, so a deviation of 0.1 %
  // is allowed.
  EXPECT_NEAR(lengthOf(spline), 10 * M_PI, 0.01 * M_PI);
}

TEST_F(SplineEdits, Extensions)
{
  VxDbSpline byLength = straight(4);
  ASSERT_EQ(byLength.extendByLength(3, 1, ExtensionType::line, false), 0);
  EXPECT_NEAR(lengthOf(byLength), 7, 1e-6);
  // A negative length does not shorten the spline. It is refused, and the length stays at 4 + 3 =
  // 7.
  EXPECT_EQ(byLength.extendByLength(-1, 1, ExtensionType::line, false), Velt::KernelFailure);
  EXPECT_NEAR(lengthOf(byLength), 7, 1e-6);

  // A spline must reach the boundary, however far it is. An infinite line counts as far as the drawing extends.
  const WorkingDrawing working;
  VxDbXline endless;
  endless.setUnitDir(VxGeVector3d::kYAxis);
  // The boundary stands at x, across the spline, which lies on the x axis from 0 to its length.
  // The farthest one is at 5000, or 1250 times the length of that spline.
  const struct
  {
    double length, x;
    ExtensionType type;
    bool isEndless;
  } cases[] = {
    {4, 9, ExtensionType::line, false},    {10, 20, ExtensionType::line, false},   {10, 21, ExtensionType::line, true},
    {4, 5000, ExtensionType::line, false}, {4, 900, ExtensionType::natural, true},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.x);
    VxDbLine line({one.x, -1, 0}, {one.x, 1, 0});
    endless.setBasePoint({one.x, 0, 0});
    VxArray<VxDbEntity*> boundaries;
    // The list only borrows its entities. The cast gives both branches the same pointer type.
    boundaries.append(one.isEndless ? static_cast<VxDbEntity*>(&endless) : &line);
    VxDbSpline spline = straight(one.length);
    // Remembered because an extension must not turn a spline of fit points into one of control
    // points.
    const int type = spline.type();
    ASSERT_EQ(spline.extendToBoundaries(boundaries, nullptr, one.type, false, false), 0);
    EXPECT_LT(endOf(spline).distanceTo({one.x, 0, 0}), 1e-5);
    EXPECT_EQ(spline.type(), type);
  }

  VxDbSpline spline = straight(4);
  // Parallel to the spline at a distance of 5, so a straight extension never meets it.
  VxDbLine beside({-3, 5, 0}, {30, 5, 0});
  VxArray<VxDbEntity*> boundaries;
  // Without boundaries there is nothing to do, which is a success. One that cannot be reached is a
  // failure. Type and length must survive both.
  EXPECT_EQ(spline.extendToBoundaries(boundaries, nullptr, ExtensionType::line, false, false), 0);
  boundaries.append(&beside);
  EXPECT_EQ(spline.extendToBoundaries(boundaries, nullptr, ExtensionType::line, false, false), Velt::KernelFailure);
  EXPECT_EQ(spline.type(), VxDbSpline::kFitPoints);
  EXPECT_NEAR(lengthOf(spline), 4, 1e-6);
}

TEST_F(SplineEdits, PointsAndDegrees)
{
  VxDbSpline fitted(wave), controlled(wave);
  // Editing takes place on both kinds of spline, those with fit points and those with control
  // points, and must keep the kind.
  ASSERT_EQ(controlled.setType(VxDbSpline::kControlPoints), 0);
  for (VxDbSpline* const spline : {&fitted, &controlled})
  {
    const int type = spline->type();
    double end = 0;
    ASSERT_EQ(spline->getEndParam(end), 0);
    ASSERT_EQ(spline->editPoint(end / 2, {3, 3, 0}, nullptr), 0);
    EXPECT_LT(distanceTo(*spline, {3, 3, 0}), 1e-6);
    EXPECT_EQ(spline->type(), type);
    // Twice the end parameter lies beyond the curve, so there is no point to edit.
    EXPECT_EQ(spline->editPoint(2 * end, {3, 3, 0}, nullptr), Velt::KernelFailure);
  }
  // Degree 4 with 6 control points needs 6 + 4 + 1 = 11 knots. The fivefold knots at the ends hold
  // the curve to its end points.
  const double knots[] = {0, 0, 0, 0, 0, 0.5, 1, 1, 1, 1, 1};
  ASSERT_EQ(fitted.rebuild(4, VxGeKnotVector(11, knots)), 0);
  EXPECT_EQ(fitted.degree(), 4);
  EXPECT_EQ(fitted.numControlPoints(), 6);
  EXPECT_LT(endOf(fitted).distanceTo(wave.last()), 1e-6);
}

// One undo brings the curve back.
TEST_F(SplineEdits, AreUndone)
{
  VxDbDatabase drawing;
  const VxDbObjectId id = post(drawing, new VxDbSpline(wave));
  {
    // Open for writing only within this block, so that the change is complete and the object
    // closed when the undo starts.
    const VxDbObjectPointer<VxDbSpline> spline(id, VxDb::kForWrite);
    ASSERT_EQ(spline->extendByLength(3, 0, ExtensionType::natural, false), 0);
  }
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  const VxDbObjectPointer<VxDbSpline> spline(id);
  EXPECT_NEAR(lengthOf(*spline.object()), lengthOf(VxDbSpline(wave)), 1e-9);
}
