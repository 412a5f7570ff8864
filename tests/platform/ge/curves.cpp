// Tests one set of laws on every kind of curve: what a curve returns about itself must agree with densely sampled
// points, before and after it is moved, reversed, cut, projected or packed.
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "shapes.h"

namespace {
using shapes::kPi;
using shapes::pointsOf;
using CurvePtr = std::unique_ptr<VxGeCurve3d>;

// Builds a range of curves, from plain segments to helices, and runs the same tests on them
// through a parameterized fixture. Before a test, the fixture makes a new curve from its case,
// reads its interval and samples it densely. The tests then use those samples as the reference for
// nearest points, length, box, reversal, movement, cutting, packing and approximation by a spline.
// Most tolerances are multiples of the curve's size, so that small and large curves are judged
// alike.
VxGeKnotVector knotsOf(std::initializer_list<double> list)
{
  return VxGeKnotVector(static_cast<int>(list.size()), list.begin());
}

// The pieces must meet end to end. The arc about (4, 1, 0) starts at (4, 0, 0), bulges out to (5,
// 1, 0) and ends at (4, 2, 0), where the last segment begins.
VxGeCompositeCurve3d polyline()   // with a bulge, as a drawing's polyline has
{
  VxArray<VxGeCurve3d*> pieces;
  pieces.append(new VxGeLineSeg3d({0, 0, 0}, {4, 0, 0}));
  pieces.append(new VxGeCircArc3d({4, 1, 0}, {0, 0, 1}, {0, -1, 0}, 1.0, 0.0, kPi));
  pieces.append(new VxGeLineSeg3d({4, 2, 0}, {1, 2, 0}));
  // One flag for each piece, in the order of pieces. Nothing here deletes the pieces, so the flags
  // and the pointers have to stay in step.
  VxArray<int> owned;
  owned.append(1);
  owned.append(1);
  owned.append(1);
  return VxGeCompositeCurve3d(pieces, owned);
}

// Six points of degree 3 need 6 + 3 + 1 = 10 knots. The fourfold end knots make the curve start
// and end on its outer points. The interval from 1 to 4 and the uneven inner knots catch code that
// assumes a start at 0 or equal spans.
VxGeNurbCurve3d cubic()
{
  return VxGeNurbCurve3d(3, knotsOf({1, 1, 1, 1, 2, 2.5, 4, 4, 4, 4}),
                         pointsOf({{0, 0, 0}, {1, 2, 0}, {3, 1, 1}, {4, -2, 2}, {6, 0, 0}, {7, 1, -1}}));
}

// Periodic, so seven knots suffice for six points, and the curve closes after a period of 7.
VxGeNurbCurve3d closedSpline()
{
  return VxGeNurbCurve3d(3, knotsOf({0, 1, 2, 3.5, 4, 5, 7}),
                         pointsOf({{2, 0, 0}, {1, 2, 0}, {-1, 2, 1}, {-2, 0, 0}, {-1, -2, 0}, {1, -2, 1}}), true);
}

// The start point lies (2, 0, 0) from the centre, at right angles to the axis, so the base radius
// is 2. A top radius of 0.5 therefore gives a cone, 2 a cylinder, and a height of 0 a flat spiral.
VxGeHelix helix(double topRadius, double height, double turns)
{
  VxGeHelix result;
  // A fatal ASSERT cannot be used in a function that returns a value, hence EXPECT.
  EXPECT_TRUE(result.set({1, 2, 3}, {0, 1, 2}, {3, 2, 3}, topRadius, height, turns, true));
  return result;
}

// Holds a function instead of a curve, so that a curve is built when a test starts and no test
// sees one that another has changed.
struct Case
{
  const char* name;
  std::function<VxGeCurve3d*()> make;
};

// GoogleTest finds this by argument lookup and prints the name in place of the bytes of the
// struct.
void PrintTo(const Case& c, std::ostream* out)
{
  *out << c.name;
}

// Holds one curve with its samples. The tests compare against dense by index, so sample i must
// stay the point at paramAt(i).
class Curves : public testing::TestWithParam<Case>
{
protected:
  void SetUp() override
  {
    curve.reset(GetParam().make());
    // A fatal failure here keeps the test body from running, so the tests may rely on a valid
    // curve and interval.
    ASSERT_TRUE(curve->isValid() && curve->getInterval(interval));
    size = 0.0;
    for (int i = 0; i <= kDense; ++i)
    {
      dense.push_back(curve->evalPoint(paramAt(i)));
      // The size is the greatest distance from the first sample, not the diagonal of the box. It
      // serves only as a scale for tolerances.
      size = std::max(size, dense.back().distanceTo(dense.front()));
    }
  }

  double paramAt(int i) const { return interval.lowerBound() + interval.length() * i / kDense; }
  // Returns the largest error that the distance between sample points can cause.
  double blur() const { return 0.02 * size; }

  // The number of steps, so there are 4801 samples, and index kDense is the end of the curve.
  static constexpr int kDense = 4800;
  CurvePtr curve;
  VxGeInterval interval;
  std::vector<VxGePoint3d> dense;
  double size = 0.0;
};

const Case kCases[] = {
  {"segment",
   [] {
     return new VxGeLineSeg3d({1, 2, 3}, {-4, 5, 1});
   }},
  {"circle",
   [] {
     return new VxGeCircArc3d({1, 2, 3}, {1, 1, 1}, 2.5);
   }},
  {"arc",
   [] {
     // The angles from 5.0 to 7.5 pass a full turn at about 6.28, and the normal points down, so
     // both the wrap and the sense of rotation are exercised.
     return new VxGeCircArc3d({1, 2, 3}, {0, 0, -1}, {1, 1, 0}, 2.5, 5.0, 7.5);
   }},
  {"ellipse",
   [] {
     return new VxGeEllipArc3d({1, 2, 3}, {1, 1, 0}, {0, 0, 1}, 5.0, 0.5);
   }},
  {"ellipticalArc",
   [] {
     // The first radius is smaller than the second, so code that takes the first for the longer
     // one fails here.
     return new VxGeEllipArc3d({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 1.0, 3.0, 0.5, 4.0);
   }},
  {"polyline", [] { return new VxGeCompositeCurve3d(polyline()); }},
  {"triangle",
   [] {
     return new VxGeCompositeCurve3d(pointsOf({{0, 0, 0}, {4, 0, 0}, {0, 3, 0}, {0, 0, 0}}));
   }},
  {"cubic", [] { return new VxGeNurbCurve3d(cubic()); }},
  {"closedSpline", [] { return new VxGeNurbCurve3d(closedSpline()); }},
  {"rationalSpline",
   [] {
     return new VxGeNurbCurve3d(VxGeCircArc3d({1, 0, 0}, {0, 0, 1}, 2.0));
   }},
  {"splineOverPolyline", [] { return new VxGeNurbCurve3d(polyline()); }},
  {"highDegree",
   [] {
     // Eight points of degree 7 need 16 knots, which leaves a single span. The control points
     // swing between 9 and -9, far outside the curve itself.
     return new VxGeNurbCurve3d(
       7, knotsOf({0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1}),
       pointsOf({{0, 0, 0}, {1, 9, 0}, {2, -9, 0}, {3, 9, 0}, {4, -9, 0}, {5, 9, 0}, {6, -9, 0}, {7, 0, 0}}));
   }},
  {"helix", [] { return new VxGeHelix(helix(0.5, 7.0, 2.25)); }},
  {"spiral", [] { return new VxGeHelix(helix(5.0, 0.0, 3.0)); }},
  {"partOfHelix", [] { return helix(2.0, 4.0, 3.0).subCurve(0.25, 0.75); }},
  {"tiny",
   [] {
     VxGeNurbCurve3d curve = cubic();
     curve.transformBy(VxGeMatrix3d::scaling(1e-3));
     return new VxGeNurbCurve3d(curve);
   }},
  {"farAway",
   [] {
     // Near 1e6 neighbouring doubles lie about 1e-10 apart, which leaves little room below the
     // tolerance of 1e-9 used by many tests.
     return new VxGeNurbCurve3d(VxGeCircArc3d({1e6, 1e6, 0}, {0, 0, 1}, 2.0));
   }},
};

// Takes over a raw pointer returned by the library. Null is allowed, so a refused operation can be
// compared with nullptr.
CurvePtr own(VxGeCurve3d* curve)
{
  return CurvePtr(curve);
}
}   // namespace

// GoogleTest accepts only letters, digits and underscores in these names and wants them unique,
// which new entries in kCases must respect.
INSTANTIATE_TEST_SUITE_P(All, Curves, testing::ValuesIn(kCases),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(Curves, DerivativesAreThoseOfThePoints)
{
  // The shares keep clear of joints, where a difference would mix two pieces. For the cubic they
  // fall at 1.39, 2.11, 2.83 and 3.67, away from its inner knots at 2 and 2.5.
  for (const double share : {0.13, 0.37, 0.61, 0.89})
  {
    const double t = interval.lowerBound() + share * interval.length();
    const double h = 1e-4 * interval.length();
    VxArray<VxGeVector3d> d, before, after;
    curve->evalPoint(t, 3, d);
    curve->evalPoint(t - h, 2, before);
    curve->evalPoint(t + h, 2, after);
    ASSERT_EQ(d.length(), 3);
    // Central differences check derivatives one order at a time: points give the first, and the
    // first and second at t - h and t + h give the second and third. Entry 0 of d is the first
    // derivative.
    const VxGeVector3d slope = (curve->evalPoint(t + h) - curve->evalPoint(t - h)) / (2 * h);
    // Each further derivative divides by the parameter once more, so the limits divide by the
    // interval length again. They loosen with the order because differences lose accuracy.
    const double speed = size / interval.length();
    EXPECT_LT((slope - d[0]).length(), 1e-4 * speed);
    EXPECT_LT(((after[0] - before[0]) / (2 * h) - d[1]).length(), 1e-3 * speed / interval.length());
    EXPECT_LT(((after[1] - before[1]) / (2 * h) - d[2]).length(), 1e-1 * speed / std::pow(interval.length(), 2));
  }
}

TEST_P(Curves, NearestPointIsTheNearestOfAll)
{
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(1);
  std::uniform_real_distribution<> any(-1.0, 1.0);
  for (int i = 0; i < 60; ++i)
  {
    const VxGePoint3d point =
      dense[static_cast<size_t>(i) * 60] + VxGeVector3d(any(random), any(random), any(random)) * (size * (i % 3));
    double least = INFINITY;
    for (const VxGePoint3d& place : dense)
      least = std::min(least, place.distanceTo(point));
    double t = 0.0;
    const VxGePoint3d nearest = curve->closestPointTo(point, &t);
    // The answer may not be farther than the best sample, which catches a search stuck in a local
    // minimum. It may be nearer only by what the gaps between samples explain.
    EXPECT_LE(nearest.distanceTo(point), least + 1e-9 * size) << i;
    EXPECT_GE(nearest.distanceTo(point), least - blur()) << i;
    EXPECT_TRUE(curve->evalPoint(t).isEqualTo(nearest));
    EXPECT_TRUE(interval.contains(t));
  }
  // A point of the curve is found again, also at a joint and at the ends.
  for (int i = 0; i <= kDense; i += 125)
  {
    const VxGePoint3d point = dense[static_cast<size_t>(i)];
    EXPECT_LT(curve->evalPoint(curve->paramOf(point)).distanceTo(point), 1e-9 * size + 1e-9) << i;
    EXPECT_TRUE(curve->isOn(point)) << i;
  }
  EXPECT_EQ(curve->paramOf(dense.front()), interval.lowerBound());
  // The end of a closed curve is also its start, and the lower parameter wins.
  EXPECT_EQ(curve->paramOf(dense.back()), curve->isClosed() ? interval.lowerBound() : interval.upperBound());
}

TEST_P(Curves, LengthIsThatOfAFinePolygon)
{
  double sum = 0.0;
  for (int i = 0; i < kDense; ++i)
    sum += dense[static_cast<size_t>(i)].distanceTo(dense[static_cast<size_t>(i) + 1]);
  const double length = curve->length(interval.lowerBound(), interval.upperBound(), 1e-9);
  // Chords are slightly shorter than the arcs they span and cut across corners, so the polygon
  // allows only a loose comparison. The two parts need no polygon and must add up far more
  // closely.
  EXPECT_NEAR(length, sum, 2e-5 * sum);
  const double middle = interval.lowerBound() + 0.37 * interval.length();
  EXPECT_NEAR(curve->length(interval.lowerBound(), middle) + curve->length(middle, interval.upperBound()), length,
              1e-8 * sum);
}

TEST_P(Curves, BoxTouchesTheCurve)
{
  VxGeBoundBlock3d expected;
  for (const VxGePoint3d& point : dense)
    expected.extend(point);
  VxGePoint3d low, high, wantedLow, wantedHigh;
  curve->boundBlock().getMinMaxPoints(low, high);
  expected.getMinMaxPoints(wantedLow, wantedHigh);
  for (int axis = 0; axis < 3; ++axis)
  {
    EXPECT_LE(low[axis], wantedLow[axis] + 1e-9 * size);
    EXPECT_GE(high[axis], wantedHigh[axis] - 1e-9 * size);
    // The box must also be tight. One drawn round the control points would hold the curve but fail
    // here, as for highDegree. The slack covers an extreme that falls between two samples.
    EXPECT_NEAR(low[axis], wantedLow[axis], 1e-5 * size);
    EXPECT_NEAR(high[axis], wantedHigh[axis], 1e-5 * size);
  }
}

TEST_P(Curves, ReversedRunsBackOverTheSameInterval)
{
  const CurvePtr back = own(static_cast<VxGeCurve3d*>(curve->copy()));
  back->reverseParam();
  VxGeInterval same;
  ASSERT_TRUE(back->getInterval(same));
  EXPECT_DOUBLE_EQ(same.lowerBound(), interval.lowerBound());
  EXPECT_DOUBLE_EQ(same.upperBound(), interval.upperBound());
  // Reversing mirrors the parameter within the interval: the point at step i is now found at step
  // kDense - i.
  for (int i = 0; i <= kDense; i += 100)
    EXPECT_TRUE(back->evalPoint(paramAt(kDense - i)).isEqualTo(dense[static_cast<size_t>(i)], VxGeTol(1e-9))) << i;
  back->reverseParam();
  EXPECT_TRUE(back->isEqualTo(*curve, VxGeTol(1e-9)));
}

TEST_P(Curves, MovesAndComesBack)
{
  const CurvePtr moved = own(curve->copy());
  // Uniform scaling keeps circles circular, so the kind can stay the same. The mirroring turns the
  // handedness round, which an arc has to absorb without running backwards.
  const VxGeMatrix3d matrix = VxGeMatrix3d::translation({3, -4, 5}) * VxGeMatrix3d::rotation(1.0, {1, 2, 3}) *
                              VxGeMatrix3d::scaling(2.0) * VxGeMatrix3d::mirroring(VxGePlane({1, 0, 0}, {1, 1, 0}));
  ASSERT_TRUE(moved->transformBy(matrix));
  for (int i = 0; i <= kDense; i += 100)
    EXPECT_TRUE(moved->evalPoint(paramAt(i)).isEqualTo(matrix * dense[static_cast<size_t>(i)], VxGeTol(1e-8))) << i;
  EXPECT_FALSE(moved->isEqualTo(*curve));
  ASSERT_TRUE(moved->transformBy(matrix.inverse()));
  EXPECT_TRUE(moved->isEqualTo(*curve, VxGeTol(1e-8)));
}

TEST_P(Curves, PiecesKeepTheirPlaceAndJoinAgain)
{
  const double cut = interval.lowerBound() + 0.4 * interval.length();
  const CurvePtr first = own(curve->subCurve(interval.lowerBound(), cut));
  const CurvePtr second = own(curve->subCurve(cut, interval.upperBound()));
  ASSERT_TRUE(first && second);
  VxGePoint3d end;
  ASSERT_TRUE(first->hasEndPoint(end));
  EXPECT_TRUE(end.isEqualTo(curve->evalPoint(cut), VxGeTol(1e-9)));
  // A piece keeps the parameters of the whole curve, so both are evaluated at the same values.
  if (curve->type() != VxGe::kLineSeg3d)   // a segment always runs from 0 to 1
    for (int i = 0; i < kDense; i += 100)
    {
      const VxGeCurve3d& piece = paramAt(i) < cut ? *first : *second;
      EXPECT_TRUE(piece.evalPoint(paramAt(i)).isEqualTo(dense[static_cast<size_t>(i)], VxGeTol(1e-9))) << i;
    }
  const CurvePtr joined = own(first->joinWith(*second, VxGeTol(1e-9)));
  ASSERT_TRUE(joined);
  EXPECT_TRUE(joined->hasStartPoint(end) && end.isEqualTo(dense.front(), VxGeTol(1e-9)));
  EXPECT_TRUE(joined->hasEndPoint(end) && end.isEqualTo(dense.back(), VxGeTol(1e-9)));
  VxGeInterval whole;
  joined->getInterval(whole);
  // The joined curve runs by arc length, so its interval is as long as the curve, and its
  // parameters no longer match those of the original.
  EXPECT_NEAR(whole.length(), curve->length(interval.lowerBound(), interval.upperBound()), 1e-7 * size);
  EXPECT_EQ(curve->subCurve(cut, cut), nullptr);
  // Joining in the wrong order must fail unless the curve is closed, where the end of the second
  // piece does meet the start of the first.
  if (!curve->isClosed())
  {
    EXPECT_EQ(own(second->joinWith(*first)), nullptr);
  }
}

TEST_P(Curves, AnyMatrixHasAnImage)
{
  VxGeMatrix3d shear;   // which also projects along z
  shear(0, 1) = 0.5;
  shear(2, 2) = 0.0;
  shear(2, 0) = 0.25;
  const CurvePtr image = own(curve->affineImage(shear));
  ASSERT_TRUE(image);
  for (int i = 0; i <= kDense; i += 100)
  {
    // The point (1, 2, 3) goes to (2, 2, 0.25). Such an image may be another kind of curve with
    // other parameters, so the test asks only that the expected point lies on it.
    const VxGePoint3d expected = shear * dense[static_cast<size_t>(i)];
    EXPECT_LT(image->closestPointTo(expected).distanceTo(expected), 1e-6 * size) << i;
  }
}

TEST_P(Curves, SurviveAsNumbers)
{
  VxArray<double> numbers;
  ASSERT_TRUE(VxGeIO::pack(*curve, numbers));
  const CurvePtr same = own(VxGeIO::unpack(numbers));
  ASSERT_TRUE(same);
  EXPECT_EQ(same->type(), curve->type());
  for (int i = 0; i <= kDense; i += 100)
    EXPECT_TRUE(same->evalPoint(paramAt(i)).isEqualTo(dense[static_cast<size_t>(i)], VxGeTol(1e-12))) << i;

  // Damaged data (cut short, extended, or with one number replaced) must give a curve or null, but never crash.
  for (int i = 0; i < numbers.length(); ++i)
  {
    VxArray<double> damaged = numbers;
    damaged.setLogicalLength(i);
    // Each shortened copy must be refused, as must the one with an extra number below, so the
    // reader has to use up exactly what was packed.
    EXPECT_EQ(VxGeIO::unpack(damaged), nullptr) << i;
    // The values aim at places where a number is read as a count, a kind or a flag: negative, huge
    // but still within an int, beyond any int, not a number, zero and a fraction. Converting 1e300
    // or NAN to an int is undefined in C++, so the range has to be checked first.
    for (const double bad : {-1.0, 2e9, 1e300, double(NAN), 0.0, 0.5})
    {
      damaged = numbers;
      damaged[i] = bad;
      const CurvePtr anything = own(VxGeIO::unpack(damaged));
      VxGePoint3d point;
      EXPECT_TRUE(!anything || anything->hasStartPoint(point));
    }
  }
  numbers.append(0.0);
  EXPECT_EQ(VxGeIO::unpack(numbers), nullptr);
}

TEST_P(Curves, SamplesAndRoundTripsOfClosedCurves)
{
  VxGePoint3dArray samples;
  ASSERT_TRUE(curve->getSamplePoints(7, samples));
  ASSERT_EQ(samples.length(), 7);
  EXPECT_TRUE(samples[0].isEqualTo(dense.front()) && samples[6].isEqualTo(dense.back()));
  EXPECT_FALSE(curve->getSamplePoints(1, samples));
  if (!curve->isClosed(VxGeTol(1e-9)))
    return;
  // Past its end a closed curve goes round again, so 1.3 intervals from the start must give the
  // same point as 0.3.
  const double beyond = interval.upperBound() + 0.3 * interval.length();
  EXPECT_TRUE(curve->evalPoint(beyond).isEqualTo(curve->evalPoint(beyond - interval.length()), VxGeTol(1e-9)));
}

TEST_P(Curves, SplineOverAnyCurveCoversIt)
{
  const double tol = 1e-6;
  const VxGeNurbCurve3d spline(*curve, tol);
  ASSERT_TRUE(spline.isValid());
  VxGeInterval same;
  spline.getInterval(same);
  EXPECT_DOUBLE_EQ(same.lowerBound(), interval.lowerBound());
  EXPECT_DOUBLE_EQ(same.upperBound(), interval.upperBound());
  // The spline shares the interval, but not necessarily the parameters inside it, so the distance
  // is measured to its nearest point. The step of 37 has no common factor with 4800, which keeps
  // the samples from falling on regular divisions.
  for (int i = 0; i <= kDense; i += 37)
    EXPECT_LT(spline.closestPointTo(dense[static_cast<size_t>(i)]).distanceTo(dense[static_cast<size_t>(i)]), tol) << i;
}
