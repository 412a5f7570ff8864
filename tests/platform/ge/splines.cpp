// Tests for splines that are made from their data, from fit points and from other curves, for helices, and for data
// from which no curve can be made.
#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"

namespace {
// Tests splines, helices, arcs and composite curves, mostly by getting the same number in a second
// way: from the data put in, from a closed formula or from dense sampling. Small helpers turn
// brace lists into the library's arrays, and apart measures how far two curves differ at equal
// parameters, on which the conversion and refitting tests rest. Other tests pass unusable or
// arbitrary numbers and check that calls refuse them or at least return. Random input comes from
// fixed seeds.
constexpr double kPi = 3.14159265358979323846;
constexpr double kInf = std::numeric_limits<double>::infinity();

VxGePoint3dArray pointsOf(std::initializer_list<VxGePoint3d> list)
{
  VxGePoint3dArray points;
  for (const VxGePoint3d& point : list)
    points.append(point);
  return points;
}

VxGeKnotVector knotsOf(std::initializer_list<double> list)
{
  return VxGeKnotVector(static_cast<int>(list.size()), list.begin());
}

VxArray<double> numbersOf(std::initializer_list<double> list)
{
  VxArray<double> numbers;
  for (const double number : list)
    numbers.append(number);
  return numbers;
}

// Shared by many tables, so their knots must fit five points: 5 + degree + 1 knots for an ordinary
// curve and six for one period. The ends differ and the points do not lie in one plane.
const VxGePoint3dArray kFive = pointsOf({{0, 0, 0}, {1, 2, 0}, {3, 1, 1}, {4, -2, 2}, {6, 0, 0}});

// Returns the largest distance between two curves at equal parameters.
double apart(const VxGeCurve3d& a, const VxGeCurve3d& b)
{
  // The second curve is evaluated over the interval of the first, so it must have the same
  // parameter range. A curve of the same shape but with other parameters counts as different.
  VxGeInterval interval;
  a.getInterval(interval);
  double most = 0.0;
  for (int i = 0; i <= 500; ++i)
  {
    const double t = interval.lowerBound() + interval.length() * i / 500;
    most = std::max(most, a.evalPoint(t).distanceTo(b.evalPoint(t)));
  }
  return most;
}
}   // namespace

// Checks that a spline returns the degree, knots, points and weights it was given, exactly and
// without rescaling, and that changing between the periodic and the ordinary form loses nothing.
TEST(Spline, GivesItsDataBack)
{
  const struct
  {
    const char* name;
    int degree;
    // A periodic row lists the knots of one period only. In the last row the knots are just 3e-10
    // apart, so they must not be merged as equal.
    VxGeKnotVector knots;
    VxArray<double> weights;
    bool periodic;
  } cases[] = {
    {"clamped", 3, knotsOf({0, 0, 0, 0, 0.3, 1, 1, 1, 1}), VxArray<double>(), false},
    {"double knot", 2, knotsOf({-1, -1, -1, 5, 5, 7, 7, 7}), VxArray<double>(), false},
    {"rational", 2, knotsOf({0, 0, 0, 0.1, 0.2, 1, 1, 1}), numbersOf({1, 0.5, 2, 0.7, 1}), false},
    {"one period", 3, knotsOf({0, 1, 2, 3.5, 4, 5}), VxArray<double>(), true},
    {"one period, even degree", 2, knotsOf({0, 1, 2, 3.5, 4, 5}), VxArray<double>(), true},
    {"one period, double joint", 3, knotsOf({0, 0, 2, 3.5, 4, 5}), numbersOf({1, 0.5, 2, 0.7, 1}), true},
    {"small range", 3, knotsOf({0, 0, 0, 0, 3e-10, 1e-9, 1e-9, 1e-9, 1e-9}), VxArray<double>(), false},
  };
  for (const auto& c : cases)
  {
    const VxGeNurbCurve3d curve(c.degree, c.knots, kFive, c.weights, c.periodic);
    ASSERT_TRUE(curve.isValid()) << c.name;
    EXPECT_EQ(curve.degree(), c.degree) << c.name;
    EXPECT_EQ(curve.isPeriodic(), c.periodic) << c.name;
    ASSERT_EQ(curve.knots().length(), c.knots.length()) << c.name;
    for (int i = 0; i < c.knots.length(); ++i)
      EXPECT_EQ(curve.knots()[i], c.knots[i]) << c.name << i;
    ASSERT_EQ(curve.numControlPoints(), kFive.length()) << c.name;
    for (int i = 0; i < kFive.length(); ++i)
      EXPECT_EQ(curve.controlPointAt(i).distanceTo(kFive[i]), 0.0) << c.name << i;
    ASSERT_EQ(curve.weights().length(), c.weights.length()) << c.name;
    for (int i = 0; i < c.weights.length(); ++i)
      EXPECT_EQ(curve.weights()[i], c.weights[i]) << c.name << i;

    // Conversion to the other form (periodic or not) and back must give the same curve over the same interval.
    VxGeNurbCurve3d other = curve;
    // Succeeds at once on a curve that is periodic already. The other rows start and end at
    // different points and must be refused.
    EXPECT_EQ(other.makePeriodic(), c.periodic) << c.name;
    ASSERT_TRUE(other.makeNonPeriodic()) << c.name;
    EXPECT_LT(apart(curve, other), 1e-12) << c.name;
    // In the ordinary form the first control point is the start of the curve, also when the curve
    // came from a periodic one.
    EXPECT_TRUE(other.controlPointAt(0).isEqualTo(other.evalPoint(c.knots.startParam()))) << c.name;
    if (!c.periodic)
      continue;
    ASSERT_TRUE(other.makePeriodic()) << c.name;
    EXPECT_LT(apart(curve, other), 1e-12) << c.name;
    // No additional control points where the curve closes.
    EXPECT_EQ(other.numControlPoints(), kFive.length()) << c.name;
  }
}

TEST(Spline, OpenKnotsAreClampedWithoutChangingTheCurve)
{
  // Uniform knots: between 3 and 5 the curve is the usual sum of basis functions.
  const VxGeNurbCurve3d curve(3, knotsOf({0, 1, 2, 3, 4, 5, 6, 7, 8}), kFive);
  // Nine knots for five points of degree 3 are the right number, though the end knots are not
  // repeated. The curve is defined from the fourth knot to the fourth from last, here 3 to 5.
  ASSERT_TRUE(curve.isValid());
  VxGeInterval interval;
  curve.getInterval(interval);
  EXPECT_EQ(interval.lowerBound(), 3.0);
  EXPECT_EQ(interval.upperBound(), 5.0);
  // At a uniform knot a cubic weighs three neighbouring points with 1/6, 4/6 and 1/6, here (0, 0,
  // 0) + 4 (1, 2, 0) + (3, 1, 1) = (7, 9, 1), divided by 6.
  const VxGePoint3d start = VxGePoint3d() + (kFive[0].asVector() + kFive[1].asVector() * 4 + kFive[2].asVector()) / 6;
  EXPECT_TRUE(curve.evalPoint(3).isEqualTo(start));
  // Clamping replaces the outer control points, so the first one is now the start of the curve.
  EXPECT_TRUE(curve.controlPointAt(0).isEqualTo(start));

  // A closed curve may be given in this form, with its first points repeated at the end. It becomes periodic on
  // request.
  VxGePoint3dArray wrapped = kFive;
  for (int i = 0; i < 3; ++i)
    wrapped.append(kFive[i]);
  // Eight points of degree 3 need 8 + 3 + 1 = 12 knots, and the range 3 to 8 has five spans. The
  // three repeated points must be dropped, which leaves five.
  const VxGeNurbCurve3d closed(3, knotsOf({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}), wrapped, true);
  ASSERT_TRUE(closed.isPeriodic());
  EXPECT_EQ(closed.numControlPoints(), 5);
  for (int i = 0; i < 5; ++i)
    EXPECT_TRUE(closed.controlPointAt(i).isEqualTo(kFive[i])) << i;
}

// Each row breaks one condition of a valid curve or converts a curve that is empty or has no ends.
// A curve made that way must answer false, empty, zero or null to the calls below instead of
// failing in them.
TEST(Spline, UnusableDataGivesAnInvalidCurveThatAnswersNothing)
{
  const VxGePoint3dArray bad = pointsOf({{0, 0, 0}, {1, 2, 0}, {NAN, 1, 1}, {4, -2, 2}, {6, 0, 0}});
  // Correct for degree 3 and five points, so that rows using it fail only because of their other
  // argument.
  const VxGeKnotVector good = knotsOf({0, 0, 0, 0, 1, 2, 2, 2, 2});
  const VxGeNurbCurve3d cases[] = {
    VxGeNurbCurve3d(),
    VxGeNurbCurve3d(0, good, kFive),
    VxGeNurbCurve3d(26, good, kFive),
    VxGeNurbCurve3d(3, knotsOf({0, 0, 0, 0, 1, 2, 2, 2}), kFive),      // one too few
    VxGeNurbCurve3d(3, knotsOf({0, 0, 0, 0, 3, 2, 2, 2, 2}), kFive),   // decreasing
    VxGeNurbCurve3d(3, knotsOf({0, 0, 0, 0, 0, 2, 2, 2, 2}), kFive),   // too many equal knots at the start
    VxGeNurbCurve3d(3, knotsOf({1, 1, 1, 1, 1, 1, 1, 1, 1}), kFive),   // an empty parameter range
    VxGeNurbCurve3d(3, knotsOf({0, 0, 0, 0, NAN, 2, 2, 2, 2}), kFive),
    VxGeNurbCurve3d(3, knotsOf({0, 0, 0, 0, 1, kInf, kInf, kInf, kInf}), kFive),
    VxGeNurbCurve3d(3, good, bad),
    VxGeNurbCurve3d(3, good, kFive, numbersOf({1, 1, 0, 1, 1})),
    VxGeNurbCurve3d(3, good, kFive, numbersOf({1, 1, 1, 1})),
    VxGeNurbCurve3d(VxGeLine3d()),
    VxGeNurbCurve3d(VxGeHelix()),
    VxGeNurbCurve3d(VxGeCompositeCurve3d()),
    VxGeNurbCurve3d(VxGeFitData()),
  };
  int number = 0;
  // Takes a copy because some of the calls change a curve. This also shows that an invalid curve
  // can be copied.
  for (VxGeNurbCurve3d curve : cases)
  {
    SCOPED_TRACE(number++);
    VxGeInterval interval;
    VxGePoint3d point;
    VxGePlane plane;
    VxGeLine3d line;
    VxArray<VxGeVector3d> derivatives;
    VxArray<double> params;
    VxGePoint3dArray samples;
    // Evaluation stops at the first call that returns true, and then the check fails. So when it
    // passes, each of these calls was made and refused.
    EXPECT_FALSE(curve.isValid() || curve.getInterval(interval) || curve.hasStartPoint(point) ||
                 curve.hasEndPoint(point) || curve.isClosed() || curve.isOn({0, 0, 0}) || curve.isLinear(line) ||
                 curve.isPlanar(plane) || curve.getSamplePoints(5, samples) || curve.makePeriodic() ||
                 curve.makeNonPeriodic() || curve.setControlPointAt(0, {1, 1, 1}) || curve.isEqualTo(curve) ||
                 curve.getParamsOfC1Discontinuity(params) || curve.buildFitData(VxGe::kChord) ||
                 curve.transformBy(VxGeMatrix3d()) || VxGeIO::pack(curve, params));
    EXPECT_TRUE(curve.boundBlock().isEmpty());
    curve.evalPoint(0.5, 2, derivatives);
    EXPECT_TRUE(derivatives.isEmpty());
    EXPECT_EQ(curve.length(0, 1), 0.0);
    EXPECT_EQ(curve.subCurve(0, 1), nullptr);
    EXPECT_EQ(curve.affineImage(VxGeMatrix3d()), nullptr);
    // The answers have no meaning here; these calls just have to return.
    curve.closestPointTo({1, 2, 3});
    curve.paramAtExtreme({1, 2, 3});
    curve.reverseParam();
    EXPECT_EQ(curve.knots().length(), 0);
  }
}

// Whatever numbers define a curve, no query may crash or run forever.
TEST(Spline, AnyNumbersAreSurvived)
{
  std::mt19937 random(3);
  // Zeros of both signs, values whose squares overflow or vanish, and values that are not finite.
  // The ordinary numbers among them let some curves turn out valid, so that the queries do real
  // work too.
  const double odd[] = {0.0, -0.0, 1.0, -1.0, 1e-300, 1e300, -1e300, 1e16, 1e-9, kInf, -kInf, NAN, 0.5, 2.0, 3.0};
  const auto any = [&] { return odd[random() % std::size(odd)]; };
  const auto point = [&] { return VxGePoint3d(any(), any(), any()); };
  const auto vector = [&] { return VxGeVector3d(any(), any(), any()); };
  for (int round = 0; round < 3000; ++round)
  {
    std::vector<std::unique_ptr<VxGeCurve3d>> curves;
    curves.push_back(std::make_unique<VxGeCircArc3d>(point(), vector(), vector(), any(), any(), any()));
    curves.push_back(std::make_unique<VxGeEllipArc3d>(point(), vector(), vector(), any(), any(), any(), any()));
    curves.push_back(std::make_unique<VxGeLineSeg3d>(point(), point()));
    auto helix = std::make_unique<VxGeHelix>();
    // The minimum turns 1e300 and infinity into 3 turns. A value that is not a number passes
    // through, because the comparison with it is false.
    helix->set(point(), vector(), point(), any(), any(), std::min(any(), 3.0), round % 2 == 0);
    helix->setInterval(VxGeInterval(any(), any()));
    curves.push_back(std::move(helix));
    VxGeKnotVector knots;
    VxGePoint3dArray points;
    VxArray<double> weights;
    VxGeFitData fit;
    const int count = static_cast<int>(random() % 6);
    double knot = -1.0;
    for (int i = 0; i < count; ++i)
    {
      points.append(point());
      weights.append(any());
      fit.params.append(any());
    }
    // count + 3 is the right number of knots for degree 2. Every third round takes arbitrary ones;
    // in the others they rise by 0, 1 or 2 from -1, so repeated knots occur but no decreasing
    // ones.
    for (int i = 0; i < count + 3; ++i)
      knots.append(knot = round % 3 == 0 ? any() : knot + static_cast<double>(random() % 3));
    curves.push_back(std::make_unique<VxGeNurbCurve3d>(2, knots, points, round % 4 == 0 ? weights : VxArray<double>(),
                                                       round % 5 == 0));
    fit.points = points;
    fit.hasTangents = round % 2 == 0;
    fit.startTangent = vector();
    fit.periodic = round % 3 == 0;
    // Custom parameters use the arbitrary values in fit.params; the other rounds go through the
    // first three kinds.
    fit.knotParam = round % 7 == 0 ? VxGe::kCustomParameterization : VxGe::KnotParameterization(round % 3);
    curves.push_back(std::make_unique<VxGeNurbCurve3d>(fit, 1 + round % 6));
    curves.push_back(std::make_unique<VxGeCompositeCurve3d>(points));

    VxGeMatrix3d matrix;
    // One entry of the upper three rows is replaced, so the matrix may become singular, skewed or
    // non-finite while its last row stays intact.
    matrix(random() % 3, random() % 4) = any();
    for (const auto& curve : curves)
    {
      VxGePlane plane;
      VxGeLine3d line;
      VxArray<VxGeVector3d> derivatives;
      VxArray<double> numbers;
      curve->evalPoint(any(), 4, derivatives);
      curve->closestPointTo(point());
      curve->paramOf(point());
      curve->length(any(), any());
      curve->boundBlock();
      curve->paramAtExtreme(vector());
      curve->isLinear(line);
      curve->isPlanar(plane);
      // The lower limit keeps zero, negative and tiny tolerances away from the approximation; a
      // value that is not a number still gets through.
      VxGeNurbCurve3d(*curve, std::max(any(), 1e-9));
      // The new curves belong to the caller. Deleting is also right when null comes back.
      delete curve->subCurve(any(), any());
      delete curve->affineImage(matrix);
      delete curve->joinWith(*curves.front());
      VxGeIO::pack(*curve, numbers);
      // Unpacks even if packing was refused, so the reader meets incomplete data as well.
      delete VxGeIO::unpack(numbers);
      // The calls that change the curve come last, so the queries on it above see it as it was
      // made.
      curve->transformBy(matrix);
      curve->reverseParam();
    }
  }
}

TEST(Spline, KinksAreJudgedByTheDerivatives)
{
  VxArray<double> params;
  // An exact circle has double knots, but no discontinuity.
  EXPECT_FALSE(VxGeNurbCurve3d(VxGeCircArc3d({0, 0, 0}, {0, 0, 1}, 2.0)).getParamsOfC1Discontinuity(params));

  // First a point at which only the length of the derivative changes, then a corner.
  const VxGeNurbCurve3d curve(1, knotsOf({0, 0, 1, 2, 3, 3}), pointsOf({{0, 0, 0}, {1, 0, 0}, {3, 0, 0}, {3, 2, 0}}));
  // The derivative has length 1 before the parameter 1 and length 2 after it, in the same
  // direction. At 2 its direction changes. Both break the C1 condition.
  EXPECT_TRUE(curve.getParamsOfC1Discontinuity(params));
  ASSERT_EQ(params.length(), 2);
  EXPECT_EQ(params[0], 1.0);
  // Only the corner counts here, since a change of speed alone does not bend the curve. The array
  // held two values before, so the call must replace them and not append.
  EXPECT_TRUE(curve.getParamsOfG1Discontinuity(params));
  ASSERT_EQ(params.length(), 1);
  EXPECT_EQ(params[0], 2.0);

  // A periodic curve may have its corner at the joint.
  VxGeNurbCurve3d closed(1, knotsOf({0, 0, 1, 2, 2}), pointsOf({{0, 0, 0}, {1, 0, 0}, {0, 0, 0}}));
  EXPECT_TRUE(closed.getParamsOfG1Discontinuity(params));
  EXPECT_EQ(params.length(), 1);
  // The curve runs to x = 1 and back. While it is not periodic just the turn at 1 counts; once
  // periodic, the turn at the joint counts too, and only once.
  ASSERT_TRUE(closed.makePeriodic());
  EXPECT_TRUE(closed.getParamsOfG1Discontinuity(params));
  EXPECT_EQ(params.length(), 2);
}

// Interpolates points for combinations of count, degree and parametrisation, including fewer
// points than the degree normally needs. The curve must keep the requested degree and pass through
// the points.
TEST(Spline, MeetsItsFitPoints)
{
  std::mt19937 random(5);
  std::uniform_real_distribution<> any(0.0, 10.0);
  for (const int count : {2, 3, 4, 5, 8, 60})
    for (const bool periodic : {false, true})
      for (const int degree : {1, 2, 3, 4, 5, 7})
        for (const auto kind : {VxGe::kChord, VxGe::kSqrtChord, VxGe::kUniform})
        {
          SCOPED_TRACE(testing::Message() << count << " points, degree " << degree << ", periodic " << periodic
                                          << ", parameters " << kind);
          VxGeFitData data;
          data.periodic = periodic;
          data.knotParam = kind;
          for (int i = 0; i < count; ++i)   // on a rough circle, so that even high degrees stay close to it
            data.points.append(
              VxGePoint3d(10 * std::cos(2 * kPi * i / count), 10 * std::sin(2 * kPi * i / count), any(random) / count));
          const VxGeNurbCurve3d curve(data, degree);
          // Two points cannot form a closed curve, so this must be refused whatever the degree.
          if (periodic && count < 3)
          {
            EXPECT_FALSE(curve.isValid());
            continue;
          }
          ASSERT_TRUE(curve.isValid());
          EXPECT_EQ(curve.isPeriodic(), periodic);
          EXPECT_EQ(curve.degree(), degree);
          VxGeFitData kept;
          ASSERT_TRUE(curve.getFitData(kept));
          // The curve chooses the parameters of its fit points itself, so they are read back from
          // it before it is evaluated there.
          for (int i = 0; i < count; ++i)
            EXPECT_LT(curve.evalPoint(kept.params[i]).distanceTo(data.points[i]), 1e-9) << i;
        }
}

// A spline through scattered points has sharp bends and comes close to itself.
TEST(Spline, ItsOwnPointsAreFoundAtSharpTurns)
{
  std::mt19937 random(8);
  std::uniform_real_distribution<> any(-10, 10);
  for (int round = 0; round < 200; ++round)
  {
    VxGeFitData data;
    // Between 3 and 10 points.
    for (int i = 3 + round % 8; i > 0; --i)
      data.points.append(VxGePoint3d(any(random), any(random), 0));
    const VxGeNurbCurve3d curve(data);
    VxGePoint3dArray points;
    ASSERT_TRUE(curve.getSamplePoints(100, points));
    // The samples lie on the curve, so the nearest point must be at distance zero but for
    // rounding. A search that settles for another branch or stops at a bend gives a larger
    // distance.
    for (const VxGePoint3d& point : points)
      ASSERT_LT(curve.closestPointTo(point).distanceTo(point), 1e-9) << round;
  }
}

TEST(Spline, FitPointsDescribeTheCurve)
{
  VxGeNurbCurve3d curve(3, knotsOf({0, 0, 0, 0, 0.3, 1, 1, 1, 1}), kFive);
  const VxGeNurbCurve3d before = curve;
  // With custom parameters the fit points are taken at the distinct knots, here 0, 0.3 and 1,
  // which is why three are expected below.
  ASSERT_TRUE(curve.buildFitData(VxGe::kCustomParameterization));
  // Exactly zero, because adding fit data must not touch the control points or knots.
  EXPECT_EQ(apart(before, curve), 0.0);
  VxGeFitData data;
  ASSERT_TRUE(curve.getFitData(data));
  EXPECT_EQ(data.points.length(), 3);
  EXPECT_LT(apart(before, VxGeNurbCurve3d(data)), 1e-12);   // refitted through the unmoved points, it is the same curve

  // The fit points are reversed and transformed with the curve, also for periodic curves of any degree.
  for (const int degree : {2, 3})
  {
    VxGeNurbCurve3d closed(degree, knotsOf({0, 1, 2, 3.5, 4, 5}), kFive, true);
    // Fit data is added first, so that the reversal and the translation have to carry it along.
    ASSERT_TRUE(closed.buildFitData(VxGe::kCustomParameterization));
    closed.reverseParam();
    ASSERT_TRUE(closed.transformBy(VxGeMatrix3d::translation({1, 2, 3})));
    ASSERT_TRUE(closed.getFitData(data));
    ASSERT_EQ(data.points.length(), 5);
    for (int i = 0; i < 5; ++i)
      EXPECT_TRUE(closed.evalPoint(data.params[i]).isEqualTo(data.points[i])) << degree << i;
    // Refitting is compared for degree 3 only. A fit without a stated degree is cubic, so it
    // cannot reproduce the curve of degree 2 between its points.
    EXPECT_TRUE(degree != 3 || apart(closed, VxGeNurbCurve3d(data)) < 1e-12);
  }
  EXPECT_TRUE(curve.hasFitData());
  // Moves the middle control point from (3, 1, 1) to (3, 3, 3).
  ASSERT_TRUE(curve.setControlPointAt(2, {3, 3, 3}));
  EXPECT_FALSE(curve.hasFitData());   // the points no longer lie on it
  EXPECT_GT(apart(before, curve), 0.1);
}

// Compares the spline made from a helix with the helix itself at equal parameters, for ordinary
// shapes and for degenerate ones such as no turns, no height or no radius. The largest distance
// must stay within the tolerance that was asked for.
TEST(Helix, ApproximationKeepsItsPromise)
{
  const struct
  {
    const char* name;
    double base, top, height, turns;
  } cases[] = {
    {"one turn", 1, 1, 1, 1},       {"a sliver", 1, 1, 1, 0.01},   {"500 turns", 2, 2, 100, 500},
    {"flat spiral", 0, 5, 0, 10},   {"from the axis", 0, 1, 3, 1}, {"half a turn inwards", 3, 0, 2, 0.5},
    {"downwards", 1, 2, -4, 2.25},  {"no turns", 1, 3, 5, 0},      {"on the axis", 0, 0, 5, 3},
    {"nothing at all", 0, 0, 0, 0}, {"a circle", 1, 1, 0, 1},      {"a wide cone", 0, 1000, 1, 0.25},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    VxGeHelix helix;
    // The axis has length 2, so the height must not be scaled by it. The base radius is given
    // through the start point, at that distance from the axis.
    ASSERT_TRUE(helix.set({1, 1, 1}, {0, 0, 2}, {1 + c.base, 1, 1}, c.top, c.height, c.turns, true));
    // The distance between a circle and the sides of a regular polygon with 55 corners on it,
    // about 0.0016 for radius 1. It is zero if both radii are zero, and the conversion must cope
    // with that.
    const double tol = std::max(c.base, c.top) * (1 - std::cos(kPi / 55));
    const VxGeNurbCurve3d curve(helix, tol);
    ASSERT_TRUE(curve.isValid());
    double worst = 0.0;
    // Even with 500 turns this leaves 80 samples for each turn.
    for (int i = 0; i <= 40000; ++i)
      worst = std::max(worst, curve.evalPoint(i / 40000.0).distanceTo(helix.evalPoint(i / 40000.0)));
    EXPECT_LE(worst, std::max(tol, 1e-12));
    EXPECT_TRUE(curve.controlPointAt(0).isEqualTo(helix.evalPoint(0)));
    EXPECT_TRUE(curve.controlPointAt(curve.numControlPoints() - 1).isEqualTo(helix.evalPoint(1)));
    // The end lies at the top radius, turned by the full angle. For the row that goes downwards
    // 2.25 turns end in the direction of y, so the point is (1, 1 + 2, 1 - 4).
    EXPECT_TRUE(
      helix.evalPoint(1).isEqualTo(VxGePoint3d(1, 1, 1 + c.height) +
                                     VxGeVector3d(std::cos(2 * kPi * c.turns), std::sin(2 * kPi * c.turns), 0) * c.top,
                                   VxGeTol(1e-9)));
  }
}

TEST(Helix, LengthsAndParts)
{
  VxGeHelix helix;
  ASSERT_TRUE(helix.set({0, 0, 0}, {0, 0, 1}, {2, 0, 0}, 2.0, 3.0, 4.0, false));
  // Unrolled, the helix is the long side of a right triangle: 4 turns of radius 2 give 16 pi along
  // the ground, and the height is 3.
  EXPECT_NEAR(helix.length(0, 1), std::hypot(16 * kPi, 3.0), 1e-9);
  EXPECT_LT(helix.evalPoint(0.01).y, 0.0);   // clockwise
  ASSERT_TRUE(helix.setInterval(VxGeInterval(0.25, 0.5)));
  // A quarter of the parameter range holds a quarter of the 4 turns.
  EXPECT_DOUBLE_EQ(helix.turns(), 1.0);
  // The Archimedean spiral r = a w has the length a (w sqrt(1 + w^2) + asinh w) / 2.
  ASSERT_TRUE(helix.set({0, 0, 0}, {0, 0, 1}, {0, 0, 0}, 3.0, 0.0, 2.0, true));
  // Two turns make the angle 4 pi. The radius reaches 3 there, so a = 3 / w.
  const double w = 4 * kPi;
  EXPECT_NEAR(helix.length(0, 1), 3.0 / w * (w * std::sqrt(1 + w * w) + std::asinh(w)) / 2, 1e-9);
  // A radius that hardly grows must not spoil the formula.
  ASSERT_TRUE(helix.set({0, 0, 0}, {0, 0, 1}, {2, 0, 0}, 2.0 + 1e-9, 3.0, 4.0, true));
  // The tolerance is wider than above because the radius really grows a little, which adds about
  // 1e-8 to the length.
  EXPECT_NEAR(helix.length(0, 1), std::hypot(16 * kPi, 3.0), 1e-7);

  // A zero axis, a negative radius and a value that is not a number must each be refused.
  EXPECT_FALSE(helix.set({0, 0, 0}, {0, 0, 0}, {2, 0, 0}, 2.0, 3.0, 4.0, true));
  EXPECT_FALSE(helix.set({0, 0, 0}, {0, 0, 1}, {2, 0, 0}, -2.0, 3.0, 4.0, true));
  EXPECT_FALSE(helix.set({0, 0, 0}, {0, 0, 1}, {2, 0, 0}, 2.0, NAN, 4.0, true));
}

TEST(Arc, AnglesAndThreePoints)
{
  VxGeCircArc3d arc;
  ASSERT_TRUE(arc.set({1, 0, 0}, {0, 1, 0}, {-1, 0, 0}));
  EXPECT_TRUE(arc.center().isEqualTo({0, 0, 0}));
  EXPECT_TRUE(arc.normal().isEqualTo({0, 0, 1}));
  EXPECT_NEAR(arc.endAng() - arc.startAng(), kPi, 1e-12);
  // Three points on a line have no circle. The failed call must also invalidate the arc that was
  // set before.
  EXPECT_FALSE(arc.set({0, 0, 0}, {1, 1, 1}, {2, 2, 2}));
  EXPECT_FALSE(arc.isValid());

  // An end below the start is raised by a full turn: 5 to 1 gives 1 + 2 pi - 5. Whole turns too
  // many are dropped, so 5 pi becomes pi, but a difference of zero or of whole turns means a full
  // circle.
  const struct
  {
    double start, end, length;
  } angles[] = {{0, 2 * kPi, 2 * kPi},     {0, 0, 2 * kPi},  {5, 1, 2 * kPi - 4}, {-1, 1, 2},
                {1, 1 + 6 * kPi, 2 * kPi}, {0, 5 * kPi, kPi}};
  for (const auto& a : angles)
  {
    const VxGeCircArc3d circle({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 1.0, a.start, a.end);
    EXPECT_NEAR(circle.length(circle.startAng(), circle.endAng()), a.length, 1e-12) << a.start << ' ' << a.end;
    // Only the end angle may be adjusted; the start must come back exactly.
    EXPECT_EQ(circle.startAng(), a.start);
  }
  EXPECT_FALSE(VxGeCircArc3d({0, 0, 0}, {0, 0, 0}, 1.0).isValid());
  EXPECT_FALSE(VxGeCircArc3d({0, 0, 0}, {0, 0, 1}, 0.0).isValid());
  // From the centre all points are equally near. The first one must be returned.
  const VxGeCircArc3d part({5, 5, 0}, {0, 0, 1}, {1, 0, 0}, 1.0, 0.5, 2.0);
  EXPECT_EQ(part.paramOf({5, 5, 0}), 0.5);
  EXPECT_EQ(part.paramAtExtreme({0, 0, 1}), 0.5);
  EXPECT_NEAR(part.paramAtExtreme({0, 1, 0}), kPi / 2, 1e-12);

  // Seen obliquely a circle is an ellipse, from the side a segment, from the front itself.
  const VxGeCircArc3d circle({1, 0, 0}, {0, 0, 1}, 2.0);
  // Projects the circle along the view direction: subtracting n[i] * n[k] from the identity
  // removes the part of a vector along n. The image is a new curve, which the pointer owns.
  const auto imageOf = [&](const VxGeVector3d& view) {
    const VxGeVector3d n = view.normal();
    VxGeMatrix3d flatten;
    for (int i = 0; i < 3; ++i)
      for (int k = 0; k < 3; ++k)
        flatten(i, k) -= n[i] * n[k];
    return std::unique_ptr<VxGeCurve3d>(circle.affineImage(flatten));
  };
  const auto oblique = imageOf({0, 1, 1});
  ASSERT_EQ(oblique->type(), VxGe::kEllipArc3d);
  EXPECT_NEAR(static_cast<VxGeEllipArc3d&>(*oblique).majorRadius(), 2.0, 1e-12);
  // The view is inclined by 45 degrees to the normal of the circle, which shortens one radius to 2
  // cos 45 = sqrt(2).
  EXPECT_NEAR(static_cast<VxGeEllipArc3d&>(*oblique).minorRadius(), std::sqrt(2.0), 1e-12);
  const auto side = imageOf({0, 1, 0});
  ASSERT_EQ(side->type(), VxGe::kLineSeg3d);
  // Seen from the side the circle covers its diameter.
  EXPECT_NEAR(side->length(0, 1), 4.0, 1e-12);
  EXPECT_EQ(imageOf({0, 0, 1})->type(), VxGe::kCircArc3d);
}

TEST(Composite, PiecesAndParameters)
{
  VxGeCurve3d* kept = new VxGeLineSeg3d({3, 0, 0}, {3, 4, 0});
  VxArray<VxGeCurve3d*> pieces;
  pieces.append(new VxGeLineSeg3d({0, 0, 0}, {3, 0, 0}));
  pieces.append(kept);
  VxArray<int> flags;
  // Flag 1 hands the first piece over to the chain, while flag 0 makes it copy the second one,
  // which the test may then delete.
  flags.append(1);
  flags.append(0);
  const VxGeCompositeCurve3d chain(pieces, flags);
  delete kept;   // the chain has its own copy
  ASSERT_EQ(chain.count(), 2);
  int i = 0;
  // The global parameter is the length along the chain. The pieces are 3 and 4 long, so 5 lies 2
  // into the second piece, and 2 / 4 = 0.5.
  EXPECT_DOUBLE_EQ(chain.globalToLocal(5.0, i), 0.5);
  EXPECT_EQ(i, 1);
  EXPECT_DOUBLE_EQ(chain.localToGlobal(1, 0.5), 5.0);
  EXPECT_DOUBLE_EQ(chain.globalToLocal(3.0, i), 0.0);   // the piece that follows a joint
  EXPECT_EQ(i, 1);
  VxArray<VxGeVector3d> derivatives;
  chain.evalPoint(3.0, 1, derivatives);
  // At a joint the piece that follows decides the derivative. It has length 1 and not 4, because
  // it refers to the global parameter.
  EXPECT_TRUE(derivatives[0].isEqualTo({0, 1, 0}));

  const VxGeCompositeCurve3d empty;
  VxGePoint3d point;
  VxGeLine3d line;
  VxGePlane plane;
  EXPECT_EQ(empty.count(), 0);
  EXPECT_FALSE(empty.hasStartPoint(point) || empty.isLinear(line) || empty.isPlanar(plane));
  EXPECT_EQ(empty.at(0), nullptr);

  const struct
  {
    const char* name;
    VxGePoint3dArray points;
    // A chain counts as linear only if it does not turn back, so three points on one line can
    // still be just planar.
    bool linear, planar;
  } shapes[] = {
    {"straight", pointsOf({{0, 0, 0}, {1, 1, 1}, {3, 3, 3}}), true, true},
    {"there and back", pointsOf({{0, 0, 0}, {3, 3, 3}, {1, 1, 1}}), false, true},
    {"flat", pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {5, 1, 0}}), false, true},
    {"bent", pointsOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 1, 1}}), false, false},
    {"flat, small and far away",
     pointsOf({{5e5, 5e6, 0},
               {5e5 + 0.02, 5e6 + 0.01, 0},
               {5e5 + 0.013, 5e6 + 0.0065, 0.1},
               {5e5 + 0.007, 5e6 + 0.0035, 0.1}}),
     false, true},
  };
  for (const auto& s : shapes)
  {
    const VxGeCompositeCurve3d shape(s.points);
    EXPECT_EQ(shape.isLinear(line), s.linear) << s.name;
    EXPECT_EQ(shape.isPlanar(plane), s.planar) << s.name;
    // The spline made from the chain must give the same answers as the chain.
    const VxGeNurbCurve3d spline(shape);
    EXPECT_EQ(spline.isLinear(line), s.linear) << s.name;
    EXPECT_EQ(spline.isPlanar(plane), s.planar) << s.name;
  }
}

// Checks the search for the nearest and the farthest point on random curves of degree 1 to 9, half
// of them with weights, against many samples of the same curve.
TEST(Spline, NearestAndFarthestPointsOfRandomOnes)
{
  std::mt19937 random(11);
  std::uniform_real_distribution<> any(-1.0, 1.0);
  for (int round = 0; round < 150; ++round)
  {
    SCOPED_TRACE(round);
    const int degree = 1 + round % 9;
    const int count = degree + 1 + static_cast<int>(random() % 12);
    VxGePoint3dArray points;
    VxArray<double> weights;
    VxGeKnotVector knots;
    double knot = any(random) * 100;
    for (int i = 0; i < count; ++i)
    {
      points.append(VxGePoint3d(any(random), any(random), any(random)));
      // The exponential keeps the weights positive, between about 0.14 and 7.4.
      weights.append(std::exp(2 * any(random)));
    }
    // Makes clamped knots. For degree 3 and five points, knots 0 to 3 are equal, 4 and 5 grow, and
    // 6 to 8 repeat knot 5.
    for (int i = 0; i < count + degree + 1; ++i)
      knots.append(i > degree&& i <= count ? knot += std::fabs(any(random)) : knot);
    const VxGeNurbCurve3d curve(degree, knots, points, round % 2 ? weights : VxArray<double>());
    ASSERT_TRUE(curve.isValid());

    std::vector<VxGePoint3d> dense;
    constexpr int kDense = 3000;
    for (int i = 0; i <= kDense; ++i)
      dense.push_back(curve.evalPoint(knots.startParam() + (knots.endParam() - knots.startParam()) * i / kDense));
    for (int i = 0; i < 20; ++i)
    {
      const VxGePoint3d from(any(random), any(random), any(random));
      // The same random vector serves as a point for the nearest search and as a direction for the
      // farthest one.
      const VxGeVector3d towards = from.asVector();
      double nearest = kInf, farthest = -kInf;
      for (const VxGePoint3d& point : dense)
      {
        nearest = std::min(nearest, point.distanceTo(from));
        farthest = std::max(farthest, point.asVector().dotProduct(towards));
      }
      // The samples lie on the curve, so the true minimum cannot be larger than the best of them.
      // A search that ends in a merely local minimum usually fails this, and 1e-12 covers
      // rounding.
      EXPECT_LE(curve.closestPointTo(from).distanceTo(from), nearest + 1e-12);
      EXPECT_GE(curve.evalPoint(curve.paramAtExtreme(towards)).asVector().dotProduct(towards), farthest - 1e-12);
    }
  }
}
