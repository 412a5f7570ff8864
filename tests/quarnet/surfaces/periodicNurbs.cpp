// Tests of periodic NURBS surfaces, in each form in which callers get their data.
#include "nurbData.h"
#include "nurbShapes.h"

#include "dbResbuf.h"
#include "surfaces/nurbs/nurbSurfaceTools.h"

#include <cmath>

namespace {

using PeriodicNurbs = DrawnSolids;

struct Form
{
  int points = 0, knots = 0;
};

// Gets the same data in two ways, as one block through NurbData and piece by piece from the
// surface, and expects both to agree on the form in force. The index form.points is one past the
// last row and must be refused.
void expectForm(const VxDbNurbSurface& surface, const Form& form)
{
  NurbData data;
  int count = 0;
  ASSERT_EQ(data.read(surface), 0);
  EXPECT_EQ(data.uCount, form.points);
  EXPECT_EQ(data.uKnots.length(), form.knots);
  EXPECT_EQ(data.points.length(), form.points * data.vCount);
  EXPECT_EQ(surface.getNumberOfControlPointsInU(count), 0);
  EXPECT_EQ(count, form.points);
  EXPECT_EQ(surface.getNumberOfKnotsInU(count), 0);
  EXPECT_EQ(count, form.knots);
  // Points lie U first with vCount in each row, so (3, 1) is at 3 * 2 + 1 = 7 when vCount is 2.
  // Column 1 exists only with at least two points in V.
  for (int u = 0; u < form.points; ++u)
    EXPECT_EQ(controlPointAt(surface, u, 1), data.points[u * data.vCount + 1]);
  VxGePoint3d point;
  EXPECT_EQ(surface.getControlPointAt(form.points, 0, point), Velt::InvalidInput);
}

}   // namespace

TEST_F(PeriodicNurbs, PeriodicFormsGoByVersionAndMark)
{
  // The new form has one knot more than points. The old one has 7 + 2 + 1 = 10 knots, as an open
  // B-spline of degree 2 with 7 points does.
  const Form newForm{6, 7}, oldForm{7, 10};
  // A refused version must leave the current one in force, on which the first expectForm below
  // relies.
  EXPECT_FALSE(vxdbSetPeriodicNurbSurfaceVersion(3));
  EXPECT_FALSE(vxdbSetPeriodicNurbSurfaceVersion(-1));
  const NurbSurfacePtr surface = nurbsOf(tube());
  // setXData does not take the chain over, so it is released here. An empty list still puts the
  // name on the surface, which is not the same as a surface without data.
  const auto mark = [&](std::initializer_list<Int16> numbers) {
    VxResbufBuilder chain;
    chain.add(1001, L"VELT_NURBS_DATA");
    for (const Int16 number : numbers)
      chain.add(1070, number);
    resbuf* const data = chain.take();
    EXPECT_EQ(surface->setXData(data), 0);
    vxutRelRb(data);
  };
  expectForm(*surface, newForm);
  {
    const PeriodicVersion none(0);
    expectForm(*surface, oldForm);
    // Under version 0 readers see 7 points, yet the surface itself has 6, so 5 is the last index
    // that can be set.
    EXPECT_EQ(surface->setControlPointAt(6, 0, {}), Velt::InvalidInput) << "edits count as the surface does";
    EXPECT_EQ(surface->setControlPointAt(5, 0, controlPointAt(*surface, 4, 0)), 0);
  }
  // Version 1 goes by the data on the surface. Without any it gives the new form, and of the data
  // tried here only the pair 100, 1 does so too.
  const PeriodicVersion marked(1);
  expectForm(*surface, newForm);
  for (const auto& numbers : {std::initializer_list<Int16>{100, 0}, {100}, {7, 1}, {}})
  {
    mark(numbers);
    expectForm(*surface, oldForm);
  }
  mark({100, 1});
  expectForm(*surface, newForm);
}

TEST_F(PeriodicNurbs, RowsBesideAParameterOfAClosedSurface)
{
  for (const int version : {0, 1, 2})
  {
    const PeriodicVersion form(version);
    const NurbSurfacePtr surface = nurbsOf(tube());
    VxGeKnotVector knots;
    int row = 0, count = 0;
    VxArray<VxGePoint3d> points;
    ASSERT_EQ(surface->getUKnots(knots), 0);
    ASSERT_EQ(surface->getNumberOfControlPointsInU(count), 0);
    for (int i = 0; i <= 24; ++i)
    {
      // Takes 25 values from one end of the range to the other, so the seam is reached from both
      // sides.
      const double u = knots.startParam() + i / 24.0 * (knots.endParam() - knots.startParam());
      ASSERT_EQ(vxdbiGetClosestCtrlPtsOnNurbsSurfaceInV(surface.get(), u, row, points), 0);
      // The count belongs to the form in force: row 6 would fit the 7 points of the old form, but
      // not the 6 of the new one.
      EXPECT_TRUE(row >= 0 && row < count);
      EXPECT_EQ(points.length(), 2);
      ASSERT_EQ(vxdbiGetHullPointsOnNurbsSurfaceInV(surface.get(), u, points), 0);
      EXPECT_EQ(points.length(), 2);
    }
  }
}

// A row of control points that is shown for a parameter must lie beside this point of the surface, for every degree, and at the
// seam, too. Adding the row there must not rotate the surface.
TEST_F(PeriodicNurbs, RowsAreWhereTheyAreShown)
{
  // Folds the difference into -pi to pi, so that angles of 3.1 and -3.1 are 0.083 apart and not
  // 6.2.
  const auto turn = [](const VxGePoint3d& from, const VxGePoint3d& to) {
    return std::remainder(std::atan2(to.y, to.x) - std::atan2(from.y, from.x), 2 * pi);
  };
  const auto shownAt = [](const VxDbNurbSurface& surface, double u) {
    VxGePoint3d point;
    EXPECT_EQ(surface.evaluate(u, 0, point), 0);
    return point;
  };
  const NurbSurfacePtr converted = nurbsOf(tube());
  for (const int degree : {0, 1, 2, 3, 4, 5})   // 0: not rebuilt
    for (const double u : {0.0, 0.1, 1.7, 3.3, 4.6, 6.1, 2 * pi})
    {
      SCOPED_TRACE("degree " + std::to_string(degree) + " at " + std::to_string(u));
      const NurbSurfacePtr surface(VxDbNurbSurface::cast(converted->clone()));
      ASSERT_EQ(degree ? surface->rebuild(degree, 1, 8, 2, false) : Velt::Ok, 0);
      const NurbSurfacePtr before(VxDbNurbSurface::cast(surface->clone()));
      VxArray<VxGePoint3d> hull;
      ASSERT_EQ(vxdbiGetHullPointsOnNurbsSurfaceInV(surface.get(), u, hull), 0);
      EXPECT_NEAR(turn(shownAt(*before, u), hull[0]), 0, 0.25);
      const bool hasRoom = degree > 1 || (u > 0 && u < 2 * pi);   // at degree 1 no knot can be added at the seam
      ASSERT_EQ(surface->InsertControlPointsAtU(u, hull, VxArray<double>()), hasRoom ? Velt::Ok : Velt::KernelFailure);
      // Eight points around the tube are 0.785 apart, so a rotation by a whole point would exceed
      // the 0.5 allowed here. After a refused insertion the same check shows that the shape was
      // kept.
      for (int i = 0; i < 12; ++i)
        EXPECT_NEAR(turn(shownAt(*before, i * pi / 6), shownAt(*surface, i * pi / 6)), 0, 0.5) << i;
    }
}

// Where its influence is greatest, the control point has a weight of two thirds around the tube and of one half along it. So moving
// it by 3 moves the surface there by 1.
TEST_F(PeriodicNurbs, DeviateMostWhereAPointWasMoved)
{
  const NurbSurfacePtr before = nurbsOf(tube()), moved = nurbsOf(tube());
  for (VxDbNurbSurface* const surface : {before.get(), moved.get()})
    ASSERT_EQ(surface->rebuild(3, 3, 8, 5, false), 0);
  // Point 2 is the middle one of 5 along the tube, where a cubic with a single inner knot has its
  // weight of one half. The surface moves by 3 * 2/3 * 1/2 = 1.
  ASSERT_EQ(moved->setControlPointAt(3, 2, controlPointAt(*moved, 3, 2) + VxGeVector3d(3, 0, 0)), 0);
  double u = 0, v = 0, deviation = 0;
  for (const int version : {0, 2})
  {
    const PeriodicVersion form(version);
    ASSERT_EQ(vxdbiGetNurbsSurfaceMaximumDeviation(moved.get(), before.get(), u, v, deviation), 0);
    EXPECT_NEAR(deviation, 1, 1e-9);
    VxGePoint3d from, to;
    ASSERT_FALSE(before->evaluate(u, v, from) || moved->evaluate(u, v, to));
    EXPECT_TRUE(to.isEqualTo(from + VxGeVector3d(1, 0, 0), VxGeTol(1e-9)));
  }
  EXPECT_EQ(vxdbiGetNurbsSurfaceMaximumDeviation(moved.get(), flatNurbs().get(), u, v, deviation), Velt::InvalidInput)
    << "with other parameters";
}

TEST_F(PeriodicNurbs, StayPeriodicWhenRebuilt)
{
  const NurbSurfacePtr surface = nurbsOf(tube());
  // The second pass rebuilds what the first one made, so the surface must still be periodic by
  // then.
  for (const int count : {8, 12})
  {
    bool isPeriodic = false;
    double period = 0;
    ASSERT_EQ(surface->rebuild(3, 1, count, 2, false), 0);
    EXPECT_EQ(surface->isPeriodicInU(isPeriodic), 0);
    EXPECT_TRUE(isPeriodic);
    EXPECT_EQ(surface->getPeriodInU(period), 0);
    EXPECT_NEAR(period, 2 * pi, 1e-9);
    expectForm(*surface, {count, count + 1});
    EXPECT_NEAR(areaOf(*surface), 20 * pi, 0.2);
  }
  EXPECT_EQ(surface->setControlPointAt(0, 0, controlPointAt(*surface, 0, 0) + VxGeVector3d(0, 0, -1)), 0);
  VxDbDatabase drawing;
  // A clone is posted, as the smart pointer still owns the edited surface.
  const VxDbObjectId id = post(drawing, VxDbEntity::cast(surface->clone()));
  EXPECT_FALSE(id.isNull());
}

// An exact arc needs weights. Rebuilding must keep them, although other control points would come close.
TEST_F(PeriodicNurbs, KeepTheirArcsWhenRebuilt)
{
  // A quarter of a cylinder with radius 4 and height 5, and 3 points around by 2 along. The knot
  // counts follow from that: 3 + 2 + 1 = 6 and 2 + 1 + 1 = 4.
  NurbData quarter{2,
                   1,
                   3,
                   2,
                   true,
                   pointsOf({{4, 0, 0}, {4, 0, 5}, {4, 4, 0}, {4, 4, 5}, {0, 4, 0}, {0, 4, 5}}),
                   VxArray<double>(),
                   knotsOf({0, 0, 0, 1, 1, 1}),
                   knotsOf({0, 0, 1, 1})};
  // Weights go in the order of the points, so each is appended twice, for the lower and the upper
  // point. The middle one is the cosine of 45 degrees, half the angle of the arc.
  for (const double weight : {1., std::sqrt(0.5), 1.})
    for (int i = 0; i < 2; ++i)
      quarter.weights.append(weight);
  // With degree + 3 points there are two inner knots, so the arc is really divided, both at its
  // own degree and at a raised one.
  for (const int degree : {2, 4})
  {
    VxDbNurbSurface surface;
    ASSERT_EQ(quarter.write(surface), 0);
    ASSERT_EQ(surface.rebuild(degree, 1, degree + 3, 2, false), 0);
    EXPECT_NEAR(areaOf(surface), 10 * pi, 1e-9);
    for (const double u : {0.1, 0.3, 0.77})
    {
      VxGePoint3d point;
      ASSERT_EQ(surface.evaluate(u, 0.5, point), 0);
      EXPECT_NEAR(std::hypot(point.x, point.y), 4, 1e-9);
    }
  }
}
