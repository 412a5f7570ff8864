// Intersections against closed formulas.
#include <gtest/gtest.h>

#include <ctime>
#include <random>

#include "geIntersect.h"
#include "geUtil.h"
#include "shapes.h"

using namespace shapes;

// Every test runs in three places: as written, far from the origin, and at a thousandth of the size.
const VxGeMatrix3d kTurn = VxGeMatrix3d::rotation(1, {1, 2, 3});
// The right factor acts first, so the second place turns and then moves, and the third shrinks and
// then turns. At coordinates of 1e6 neighbouring doubles are about 1.2e-10 apart, which limits how
// exact results can be there.
const VxGeMatrix3d kPlaces[] = {VxGeMatrix3d(), VxGeMatrix3d::translation({1e6, -1e6, 1e6}) * kTurn,
                                kTurn* VxGeMatrix3d::scaling(1e-3)};

// Runs each row in each place and with the two curves in both orders. The order decides which
// curve the points are sorted along, but the set of points and their tangential flag must not
// depend on it.
TEST(Intersect, PointsOfEveryPairOfKinds)
{
  // Coordinate of the points of the unit circle at 45 degrees, where the line y = x meets it.
  const double r = std::sqrt(0.5);
  const Curve circle = arc({0, 0, 0}, 1);
  const struct
  {
    const char* name;
    Curve first, second;
    // Expected points in no special order. For the ellipse with radii 2 and 0.5 and the unit
    // circle, x^2 / 4 + 4 y^2 = 1 and x^2 + y^2 = 1 give y^2 = 0.2 and x^2 = 0.8, hence x = 2
    // sqrt(0.2).
    VxGePoint3dArray points;
    // True where the curves have a common tangent at the points, even if they also cross there:
    // the cubic row is y = x^3 against the x axis. Collinear segments that share just an end count
    // as tangential too, whereas a line through the corner of a polyline does not.
    bool tangential;
  } cases[] = {
    {"crossing segments", seg({0, 0, 0}, {2, 2, 0}), seg({0, 2, 0}, {2, 0, 0}), pointsOf({{1, 1, 0}}), false},
    {"skew segments", seg({0, 0, 0}, {2, 2, 0}), seg({0, 2, 1}, {2, 0, 1}), pointsOf({}), false},
    {"an end on the other", seg({0, 0, 0}, {1, 1, 0}), seg({0, 2, 0}, {2, 0, 0}), pointsOf({{1, 1, 0}}), false},
    {"just short of it", seg({0, 0, 0}, {0.999, 0.999, 0}), seg({0, 2, 0}, {2, 0, 0}), pointsOf({}), false},
    {"one behind the other", seg({0, 0, 0}, {1, 0, 0}), seg({3, 0, 0}, {1, 0, 0}), pointsOf({{1, 0, 0}}), true},
    {"line through circle", std::make_shared<VxGeLine3d>(VxGePoint3d(5, 5, 0), VxGeVector3d(3, 3, 0)), circle,
     pointsOf({{-r, -r, 0}, {r, r, 0}}), false},
    {"line touching circle", std::make_shared<VxGeLine3d>(VxGePoint3d(7, 1, 0), VxGeVector3d(-1, 0, 0)), circle,
     pointsOf({{0, 1, 0}}), true},
    {"line piercing the circle's plane", seg({1, 0, -1}, {1, 0, 3}), circle, pointsOf({{1, 0, 0}}), false},
    {"line piercing it inside", seg({0.5, 0, -1}, {0.5, 0, 3}), circle, pointsOf({}), false},
    {"circles", circle, arc({1, 0, 0}, 1), pointsOf({{0.5, std::sqrt(0.75), 0}, {0.5, -std::sqrt(0.75), 0}}), false},
    {"circles touching from outside", circle, arc({3, 0, 0}, 2), pointsOf({{1, 0, 0}}), true},
    {"circles touching from inside", circle, arc({-0.5, 0, 0}, 0.5), pointsOf({{-1, 0, 0}}), true},
    {"concentric circles", circle, arc({0, 0, 0}, 2), pointsOf({}), false},
    {"circles in different planes", circle,
     std::make_shared<VxGeCircArc3d>(VxGePoint3d(1, 0, 0), VxGeVector3d(0, 1, 0), 1.0), pointsOf({}), false},
    {"circles linked in one point", circle,
     std::make_shared<VxGeCircArc3d>(VxGePoint3d(2, 0, 0), VxGeVector3d(0, 1, 0), 1.0), pointsOf({{1, 0, 0}}), false},
    {"half circle and the half it lacks", arc({0, 0, 0}, 1, 0, kPi), seg({0, 0, 0}, {0, -5, 0}), pointsOf({}), false},
    {"ellipse and line", seg({-5, 0, 0}, {5, 0, 0}), ellipse(3, 1), pointsOf({{-3, 0, 0}, {3, 0, 0}}), false},
    {"ellipse touching line", std::make_shared<VxGeLine3d>(VxGePoint3d(9, 1, 0), VxGeVector3d(1, 0, 0)), ellipse(3, 1),
     pointsOf({{0, 1, 0}}), true},
    {"ellipse and circle", ellipse(2, 0.5), circle,
     pointsOf({{2 * std::sqrt(0.2), std::sqrt(0.2), 0},
               {-2 * std::sqrt(0.2), std::sqrt(0.2), 0},
               {-2 * std::sqrt(0.2), -std::sqrt(0.2), 0},
               {2 * std::sqrt(0.2), -std::sqrt(0.2), 0}}),
     false},
    {"ellipse touching circle twice", ellipse(3, 1), circle, pointsOf({{0, 1, 0}, {0, -1, 0}}), true},
    {"parabola and line", bezier({{-1, 1, 0}, {0, -1, 0}, {1, 1, 0}}), seg({-2, 0.25, 0}, {2, 0.25, 0}),
     pointsOf({{-0.5, 0.25, 0}, {0.5, 0.25, 0}}), false},
    {"parabola touching line", bezier({{-1, 1, 0}, {0, -1, 0}, {1, 1, 0}}), seg({-2, 0, 0}, {2, 0, 0}),
     pointsOf({{0, 0, 0}}), true},
    {"cubic through its own tangent", bezier({{-1, -1, 0}, {-1.0 / 3, 1, 0}, {1.0 / 3, -1, 0}, {1, 1, 0}}),
     seg({-2, 0, 0}, {2, 0, 0}), pointsOf({{0, 0, 0}}), true},
    {"polyline through a corner", chain({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}), seg({0, 1, 0}, {2, -1, 0}),
     pointsOf({{1, 0, 0}}), false},
    {"line touching a rounded corner", chainOf({arc({0, 0, 0}, 1, -1, 0), arc({0, 0, 0}, 1, 0, 1)}),
     seg({1, -1, 0}, {1, 1, 0}), pointsOf({{1, 0, 0}}), true},
  };
  for (const VxGeMatrix3d& place : kPlaces)
  {
    for (const auto& c : cases)
    {
      for (const bool swapped : {false, true})
      {
        // A place is applied to copies, so the curves in the table stay as they are for the next
        // pass.
        const Curve first = moved(c.first, place), second = moved(c.second, place);
        const VxGeCurveCurveInt3d meet(swapped ? *second : *first, swapped ? *first : *second);
        SCOPED_TRACE(std::string(c.name) + (swapped ? ", swapped" : "") + " at " + std::to_string(place.entry[0][3]) +
                     " scale " + std::to_string(place.scale()));
        EXPECT_EQ(meet.overlapCount(), 0);
        ASSERT_EQ(meet.numIntPoints(), c.points.length());
        // Minus infinity lets the first parameter be negative, as happens on the unbounded lines
        // that start beyond the circle.
        double last = -INFINITY;
        for (int i = 0; i < meet.numIntPoints(); ++i)
        {
          double t1, t2;
          ASSERT_TRUE(meet.getIntParams(i, t1, t2));
          // Strictly increasing along the first argument, so a point reported twice fails as well
          // as a wrong order.
          EXPECT_GT(t1, last);
          last = t1;
          // Where curves touch, many points are almost equally near.
          const double allowed = (c.tangential ? 1e-4 : 1e-10) * place.scale() + 1e-14 * 1e6;
          // Looks for the closest expected point instead of comparing by index, because swapping
          // the curves can change the order.
          double nearest = INFINITY;
          for (const VxGePoint3d& point : c.points)
            nearest = std::min(nearest, meet.intPoint(i).distanceTo(place * point));
          // The fixed part of the allowance is 1e-14 * 1e6 = 1e-8, for rounding far from the
          // origin. At a thousandth of the size a touching point may therefore be off by 1e-7 +
          // 1e-8.
          EXPECT_LT(nearest, allowed) << i;
          // t2 belongs to the second argument, which is the curve named first when the two are
          // swapped.
          EXPECT_LT((swapped ? first : second)->evalPoint(t2).distanceTo(meet.intPoint(i)), 2e-8);
          EXPECT_EQ(meet.isTangential(i), c.tangential) << i;
        }
      }
    }
  }
}

// Where curves run along each other the result must be a parameter range, and the points reported
// must be just the ends of such ranges. Each row is checked in each place against the same
// parameters, so moving or scaling a curve must not change its parametrisation.
TEST(Intersect, OverlapsAreRangesWithTheirEnds)
{
  // A spline within 1e-9 of the ellipse. It keeps the parameter range 0 to 2 pi, so rows can use
  // the same numbers for both.
  const Curve s = spline(ellipse(3, 1));
  const struct
  {
    const char* name;
    Curve first, second;
    std::vector<std::pair<double, double>> ranges;   // on the first curve
    // Two for a range with separate ends, none for a range without ends, and one where a closed
    // curve is covered completely and both ends are the same point.
    int points;
  } cases[] = {
    {"collinear segments", seg({0, 0, 0}, {4, 0, 0}), seg({9, 0, 0}, {1, 0, 0}), {{0.25, 1}}, 2},
    {"lines without end",
     std::make_shared<VxGeLine3d>(VxGePoint3d(), VxGeVector3d(1, 0, 0)),
     std::make_shared<VxGeLine3d>(VxGePoint3d(3, 0, 0), VxGeVector3d(-2, 0, 0)),
     {{-INFINITY, INFINITY}},
     0},
    {"ray and segment",
     seg({0, 0, 0}, {4, 0, 0}),
     std::make_shared<VxGeRay3d>(VxGePoint3d(3, 0, 0), VxGeVector3d(-1, 0, 0)),
     {{0, 0.75}},
     2},
    {"arcs of one circle", arc({0, 0, 0}, 1, 0, 2), arc({0, 0, 0}, 1, 1, 3), {{1, 2}}, 2},
    {"arcs that meet at both ends", arc({0, 0, 0}, 1, 0, 4), arc({0, 0, 0}, 1, 3, 7), {{0, 7 - 2 * kPi}, {3, 4}}, 4},
    {"one circle twice",
     arc({0, 0, 0}, 1),
     moved(arc({0, 0, 0}, 1), VxGeMatrix3d::rotation(1, {0, 0, 1})),
     {{0, 2 * kPi}},
     1},
    {"polyline along a line",
     chain({{0, 1, 0}, {0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 1, 0}}),
     seg({-5, 0, 0}, {5, 0, 0}),
     {{1, 3}},
     2},
    {"closed polyline whose start lies on the line",
     chain({{1, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 0}, {1, 0, 0}}),
     seg({-5, 0, 0}, {5, 0, 0}),
     {{7, 9}},
     2},
    {"spline and a piece of itself", s, Curve(s->subCurve(1, 2)), {{1, 2}}, 2},
    {"spline and the ellipse it came from", s, ellipse(3, 1), {{0, 2 * kPi}}, 1},
    {"straight spline on a line",
     bezier({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}}),
     seg({1, 0, 0}, {9, 0, 0}),
     {{1.0 / 3, 1}},
     2},
  };
  // One counter runs through both tables: with three places, row 7 is case 7 / 3 = 2 in place 7 %
  // 3 = 1.
  for (size_t row = 0; row < std::size(cases) * std::size(kPlaces); ++row)
  {
    const auto& c = cases[row / std::size(kPlaces)];
    const VxGeMatrix3d& place = kPlaces[row % std::size(kPlaces)];
    const Curve first = moved(c.first, place), second = moved(c.second, place);
    SCOPED_TRACE(std::string(c.name) + " in place " + std::to_string(row % std::size(kPlaces)));
    // Measures processor time. Curves that coincide are near each other along a whole stretch, so
    // a search by subdivision could go on splitting; each row has one second.
    const std::clock_t begin = std::clock();
    const VxGeCurveCurveInt3d meet(*first, *second);
    EXPECT_LT(std::clock() - begin, CLOCKS_PER_SEC);
    EXPECT_EQ(meet.numIntPoints(), c.points);
    ASSERT_EQ(meet.overlapCount(), static_cast<int>(c.ranges.size()));
    for (int i = 0; i < meet.overlapCount(); ++i)
    {
      VxGeInterval range, other;
      ASSERT_TRUE(meet.getOverlapRanges(i, range, other));
      // Parameters of the first curve. A range may run past the end of a closed curve: the closed
      // polyline has length 8 and starts in the middle of the overlap, so the range is 7 to 9 and
      // not two ranges 7 to 8 and 0 to 1.
      const auto& expected = c.ranges[static_cast<size_t>(i)];
      // Infinite bounds need their own check, since the difference of two equal infinities is not
      // a number and EXPECT_NEAR would fail.
      if (std::isfinite(expected.first))
      {
        EXPECT_NEAR(range.lowerBound(), expected.first, 1e-7);
        EXPECT_NEAR(range.upperBound(), expected.second, 1e-7);
        // Checks the range on the second curve without its expected numbers: both ranges describe
        // the same stretch, so their lengths must agree.
        EXPECT_NEAR(first->length(range.lowerBound(), range.upperBound()),
                    second->length(other.lowerBound(), other.upperBound()), 1e-6);
      }
      else
        EXPECT_FALSE(range.isBoundedBelow() || range.isBoundedAbove());
    }
    // The end of an overlap is not reported as a touching point, although the curves share their
    // direction there.
    for (int i = 0; i < meet.numIntPoints(); ++i)
      EXPECT_FALSE(meet.isTangential(i));
  }
}

// Checks on which side a curve arrives at an overlap and on which side it leaves. The two parts of
// a configuration name follow the direction of travel: what lies before the point, then what lies
// after it.
TEST(Intersect, SidesOfAnOverlapSeenAlongTheCurve)
{
  using Int = VxGeCurveCurveInt3d;
  const Curve axis = seg({0, -5, 0}, {0, 5, 0});
  // Runs down the axis and returns over the arc at x > 0. Seen downwards that is the left side, so
  // it leaves the overlap to the left at the low end and comes back from the left at the high end.
  const Curve halfDisc = chainOf({seg({0, 1, 0}, {0, -1, 0}), arc({0, 0, 0}, 1, -kPi / 2, kPi / 2)});
  const Curve clockwise = chain({{0, -1, 0}, {0, 1, 0}, {1, 0, 0}, {0, -1, 0}});
  // Starts on the axis at the origin, so nothing comes before the overlap and the expected
  // configuration there is 0.
  const Curve open = chain({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}});
  const Curve crossing = chain({{-1, -1, 0}, {0, -1, 0}, {0, 1, 0}, {1, 1, 0}});
  const struct
  {
    const char* name;
    Curve curve;
    int atLow, atHigh;   // expected configuration at the lower and at the upper end of the overlap
  } cases[] = {
    {"half disc on its diameter", halfDisc, Int::kOverlapLeft, Int::kLeftOverlap},
    {"triangle run clockwise", clockwise, Int::kRightOverlap, Int::kOverlapRight},
    {"open end on the axis", open, 0, Int::kOverlapRight},
    {"crossing over", crossing, Int::kLeftOverlap, Int::kOverlapRight},
  };
  for (const auto& c : cases)
  {
    const VxGeCurveCurveInt3d meet(*c.curve, *axis, {0, 0, 1});
    ASSERT_EQ(meet.overlapCount(), 1) << c.name;
    ASSERT_EQ(meet.numIntPoints(), 2) << c.name;
    for (int i = 0; i < 2; ++i)
    {
      int own, other;
      ASSERT_TRUE(meet.getIntConfigs(i, own, other));
      // The lower ends have y = -1 or 0 and the upper ones y = 1. The index cannot tell them
      // apart, because some curves run down the axis and others up.
      const bool low = meet.intPoint(i).y < 0.5;
      EXPECT_EQ(own, low ? c.atLow : c.atHigh) << c.name;
      // Without a normal there is no left or right, so the same points must report 0.
      const VxGeCurveCurveInt3d unseen(*c.curve, *axis);
      ASSERT_TRUE(unseen.getIntConfigs(i, own, other));
      EXPECT_EQ(own, 0) << c.name;
    }
  }
}

// A curve compared with itself coincides everywhere, and that must not be reported. What counts is
// where separate parts of it meet; the joint of a closed curve does not count.
TEST(Intersect, WithItself)
{
  const Curve figureEight = std::make_shared<VxGeNurbCurve3d>([] {
    VxGeFitData data;
    for (int i = 0; i < 12; ++i)
    {
      // The shift of 0.3 keeps the fit points away from t = 0 and t = pi, where the curve passes
      // through its crossing.
      const double t = 2 * kPi * (i + 0.3) / 12;
      data.points.append({std::sin(t), std::sin(t) * std::cos(t), 0});
    }
    // Closes the curve without repeating the first point at the end.
    data.periodic = true;
    return data;
  }());
  const struct
  {
    const char* name;
    Curve curve;
    // A part that is run over twice counts with the two ends of the overlap: the retraced chain
    // goes to x = 2 and back to x = 1, which gives the points 1 and 2.
    int points;
  } cases[] = {
    {"segment", seg({0, 0, 0}, {1, 0, 0}), 0},
    {"circle", arc({0, 0, 0}, 1), 0},
    {"ellipse", ellipse(100, 1), 0},
    {"circle as spline", spline(arc({0, 0, 0}, 1)), 0},
    {"closed polyline", chain({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 0}}), 0},
    {"closed but for rounding", chain({{0, 0, 0}, {10, 0, 0}, {10, 9, 0}, {5e-10, 0, 0}}), 0},
    {"rounded slot",
     chainOf({seg({0, 0, 0}, {5, 0, 0}), arc({5, 1, 0}, 1, -kPi / 2, kPi / 2), seg({5, 2, 0}, {0, 2, 0}),
              arc({0, 1, 0}, 1, kPi / 2, 3 * kPi / 2)}),
     0},
    {"circle in two arcs", chainOf({arc({0, 0, 0}, 1, 0, 2), arc({0, 0, 0}, 1, 2, 2 * kPi)}), 0},
    {"figure eight", figureEight, 1},
    {"bow tie", chain({{0, 0, 0}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}}), 1},
    {"end on the inside", chain({{0, 0, 0}, {2, 0, 0}, {1, 1, 0}, {1, 0, 0}}), 1},
    {"corner on the inside", chain({{0, 0, 0}, {2, 0, 0}, {2, 1, 0}, {1, 0, 0}, {0, 1, 0}}), 1},
    {"retraced", chain({{0, 0, 0}, {2, 0, 0}, {1, 0, 0}}), 2},
    {"loop of one cubic", bezier({{0, 0, 0}, {3, 2, 0}, {-2, 2, 0}, {1, 0, 0}}), 1},
    {"cubic with a cusp", bezier({{0, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, 0}}), 0},
    {"s-bend", bezier({{0, 0, 0}, {3, 0, 0}, {-2, 1, 0}, {1, 1, 0}}), 0},
    {"circle run twice", chainOf({arc({0, 0, 0}, 1), arc({0, 0, 0}, 1)}), 2},
    {"spline run twice", chainOf({spline(ellipse(3, 1)), spline(ellipse(3, 1))}), 2},
    // The parametrisation of its segments is uneven, and the tangent jumps at their ends.
    {"rational polyline", std::make_shared<VxGeNurbCurve3d>([] {
       // With weights 2 and 0.2 the middle of the first knot span lies only 0.2 / 2.2 = 1/11 of
       // the way along its segment.
       const double knots[] = {0, 0, 1, 2, 3, 3}, weights[] = {2, 0.2, 5, 1.2};
       VxArray<double> uneven;
       for (const double weight : weights)
         uneven.append(weight);
       VxGePoint3dArray points;
       for (const VxGePoint3d& point : {VxGePoint3d(-1, -2, 0), {-5, 4, 0}, {-8, -10, 0}, {2, 7, 0}})
         points.append(point);
       return VxGeNurbCurve3d(1, VxGeKnotVector(6, knots), points, uneven);
     }()),
     1},
    {"starts in its own crossing", chain({{0, 0, 0}, {1, 1, 0}, {1, -1, 0}, {-1, 1, 0}, {-1, -1, 0}, {0, 0, 0}}), 1},
  };
  for (const auto& c : cases)
  {
    for (const VxGeMatrix3d& place : kPlaces)
    {
      // The copy is a different object with the same shape, so the comparison must not depend on
      // both arguments being one object.
      const Curve curve = moved(c.curve, place), same(curve->copy());
      EXPECT_EQ(VxGeCurveCurveInt3d(*curve, *curve).numIntPoints(), c.points) << c.name << place.entry[0][3];
      EXPECT_EQ(VxGeCurveCurveInt3d(*curve, *same).numIntPoints(), c.points) << c.name << ", copied";
    }
    VxGePoint3dArray points;
    // The database helper must find the same number, both as its return value and in the array
    // that it fills.
    EXPECT_EQ(VxDbGeUtils::intersectCurveWithSelf(c.curve.get(), points), c.points) << c.name;
    EXPECT_EQ(points.length(), c.points);
  }
  // Fit point i + 6 is fit point i mirrored in the y axis, so the single crossing must lie on that
  // axis. There is no such symmetry for y, so y is not checked.
  EXPECT_NEAR(VxGeCurveCurveInt3d(*figureEight, *figureEight).intPoint(0).x, 0, 1e-12);
  // The loop is very narrow, and its crossing must still be found.
  const Curve narrowLoop = bezier({{0, 0, 0}, {0.979, 1, 0}, {-0.024, 0.85, 0}, {1, 0, 0}});
  EXPECT_EQ(VxGeCurveCurveInt3d(*narrowLoop, *narrowLoop).numIntPoints(), 1);
}

// Many turns lie close to each other here, 50 / 500 = 0.1 apart, so comparing each piece with each
// other one would be expensive.
TEST(Intersect, LongHelixInBoundedTime)
{
  VxGeHelix helix;
  ASSERT_TRUE(helix.set({}, {0, 0, 1}, {1, 0, 0}, 1, 50, 500, true));
  const VxGeNurbCurve3d approximation(helix, 1e-3);
  // The clock starts after the approximation has been made, so its cost is not counted.
  const std::clock_t begin = std::clock();
  EXPECT_EQ(VxGeCurveCurveInt3d(approximation, approximation).numIntPoints(), 0);
  const VxGeLine3d line({1, 0, 0}, VxGeVector3d(0, 0, 1));
  // The line passes through the start of the helix and meets it again after each full turn: 500
  // turns and the start make 501 points.
  EXPECT_EQ(VxGeCurveCurveInt3d(helix, line).numIntPoints(), 501);
  EXPECT_LT(std::clock() - begin, 5 * CLOCKS_PER_SEC);
}

// Compares the intersections of random plane cubics with a count made by brute force on polylines.
// The fixed seed keeps the curves repeatable, and the round number in a message tells which pair
// failed.
TEST(Intersect, RandomCubicsAgreeWithDenseSampling)
{
  std::mt19937 engine(99);
  std::uniform_real_distribution<> place(-1, 1);
  for (int round = 0; round < 150; ++round)
  {
    const auto point = [&] { return VxGePoint3d(place(engine), place(engine), 0); };
    const Curve a = bezier({point(), point(), point(), point()}), b = bezier({point(), point(), point(), point()});
    // Counts how often polylines through many points of both curves cross. Crossings only appear or vanish in pairs,
    // where curves touch, so both counts must be odd or both even.
    constexpr int kSteps = 400;
    VxGePoint3dArray p, q;
    a->getSamplePoints(kSteps, p);
    b->getSamplePoints(kSteps, q);
    int crossings = 0;
    for (int i = 1; i < kSteps; ++i)
    {
      for (int j = 1; j < kSteps; ++j)
      {
        // Tells on which side of the line from u to v the point w lies. The z component is enough
        // because the curves lie in the plane z = 0.
        const auto side = [](const VxGePoint3d& u, const VxGePoint3d& v, const VxGePoint3d& w) {
          return (v - u).crossProduct(w - u).z > 0;
        };
        // Two segments cross when the ends of each lie on different sides of the other.
        crossings += side(p[i - 1], p[i], q[j - 1]) != side(p[i - 1], p[i], q[j]) &&
                     side(q[j - 1], q[j], p[i - 1]) != side(q[j - 1], q[j], p[i]);
      }
    }
    const VxGeCurveCurveInt3d meet(*a, *b);
    EXPECT_EQ(meet.numIntPoints(), crossings) << round;
    for (int i = 0; i < meet.numIntPoints(); ++i)
    {
      double t1, t2;
      ASSERT_TRUE(meet.getIntParams(i, t1, t2));
      // Both parameters must lead to the same place, which also catches a correct count with wrong
      // positions.
      EXPECT_LT(a->evalPoint(t1).distanceTo(b->evalPoint(t2)), 1e-12) << round;
    }
  }
}
