// Tests of the data of NURBS surfaces, and of editing them.
#include "nurbData.h"
#include "nurbShapes.h"

#include "costs.h"
#include "dbDxf.h"
#include "dbSpline.h"
#include "surfaces/nurbs/nurbSurfaceTools.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"

#include <cmath>
#include <functional>

namespace {

using NurbSurfaces = DrawnSolids;
// Checks that NURBS surfaces keep the numbers they are given, measure correctly, and change or
// refuse to change as asked. Most tests start from one of two shapes: the rational hill, whose
// numbers are all known, or the flat square of side 4, where raising one control point has an
// effect that is easy to work out. Refused input must leave the surface as it was, and edits in a
// drawing must undo one by one. The empty array stands for rows that are inserted without weights.
const VxArray<double> noWeights;

// Returns a rational surface with 4 × 3 control points.
NurbData hill()
{
  // The values follow the order of the members. The knots match the sizes: 4 + 3 + 1 = 8 in U and
  // 3 + 2 + 1 = 6 in V.
  NurbData data{3,
                2,
                4,
                3,
                true,
                VxArray<VxGePoint3d>(),
                VxArray<double>(),
                knotsOf({0, 0, 0, 0, 1, 1, 1, 1}),
                knotsOf({0, 0, 0, 2, 2, 2})};
  // V runs fastest: i = 7 gives row 7 / 3 = 2 and column 7 % 3 = 1. The weights go from 1 to 2.1,
  // so they are positive and a swapped pair would be noticed.
  for (int i = 0; i < 12; ++i)
  {
    data.points.append(VxGePoint3d(i / 3, i % 3, std::sin(i)));
    data.weights.append(1 + 0.1 * i);
  }
  return data;
}

}   // namespace

TEST_F(NurbSurfaces, GiveBackWhatTheyWereMadeOf)
{
  const NurbData data = hill();
  const VxDbNurbSurface surface(data.uDegree, data.vDegree, true, data.uCount, data.vCount, data.points, data.weights,
                                data.uKnots, data.vKnots);
  NurbData read;
  ASSERT_EQ(read.read(surface), 0);
  EXPECT_EQ(read.uDegree, 3);
  EXPECT_EQ(read.vDegree, 2);
  EXPECT_EQ(read.uCount, 4);
  EXPECT_EQ(read.vCount, 3);
  EXPECT_TRUE(read.isRational);
  EXPECT_EQ(read.uKnots.length(), 8);
  ASSERT_EQ(read.points.length(), 12);
  ASSERT_EQ(read.weights.length(), 12);
  // The comparison is exact, because storing the numbers must not round them.
  for (int i = 0; i < 12; ++i)
  {
    EXPECT_EQ(read.points[i], data.points[i]);
    EXPECT_EQ(read.weights[i], data.weights[i]);
  }
}

TEST_F(NurbSurfaces, AreMeasuredAnywhere)
{
  VxDbNurbSurface surface;
  ASSERT_EQ(hill().write(surface), 0);
  const auto at = [&](double u, double v) {
    VxGePoint3d point;
    EXPECT_EQ(surface.evaluate(u, v, point), 0);
    return point;
  };
  // Both parameters lie inside their ranges, 0 to 1 and 0 to 2, with room for a step to either
  // side.
  constexpr double u = 0.37, v = 1.3, step = 1e-4;
  VxGePoint3d point;
  VxGeVector3d normal, found[5];
  ASSERT_EQ(surface.evaluate(u, v, point, found[0], found[1], found[2], found[3], found[4]), 0);
  EXPECT_EQ(point, at(u, v));
  const VxGePoint3d left = at(u - step, v), right = at(u + step, v), below = at(u, v - step), above = at(u, v + step);
  // The change along V, taken a step after and a step before u. The difference of the two leads to
  // the mixed derivative.
  const VxGeVector3d rises = at(u + step, v + step) - at(u + step, v - step),
                     risesBefore = at(u - step, v + step) - at(u - step, v - step);
  // Central differences in the order in which evaluate returns the derivatives: by U, by V, twice
  // by U, by U and V, twice by V.
  const VxGeVector3d differences[] = {
    (right - left) / (2 * step), (above - below) / (2 * step), ((right - point) - (point - left)) / (step * step),
    (rises - risesBefore) / (4 * step * step), ((above - point) - (point - below)) / (step * step)};
  for (int i = 0; i < 5; ++i)
    EXPECT_LT((found[i] - differences[i]).length(), 1e-5) << i;
  EXPECT_EQ(surface.getNormal(u, v, normal), 0);
  EXPECT_LT((normal - found[0].crossProduct(found[1]).normal()).length(), 1e-9);

  VxArray<VxDbCurve*> isolines;
  // The second call appends to the array of the first, so it ends up with one curve for each
  // direction.
  ASSERT_FALSE(surface.getIsolineAtU(u, isolines) || surface.getIsolineAtV(v, isolines));
  ASSERT_EQ(isolines.length(), 2);
  // The curve at a fixed U runs along V from 0 to 2, and the one at a fixed V runs along U from 0
  // to 1.
  const VxGePoint3d ends[2][2] = {{at(u, 0), at(u, 2)}, {at(0, v), at(1, v)}};
  for (const int i : {0, 1})
  {
    // Takes over the curve, which the caller has to delete.
    const std::unique_ptr<VxDbCurve> isoline(isolines[i]);
    VxGePoint3d start, end, closest;
    ASSERT_FALSE(isoline->getStartPoint(start) || isoline->getEndPoint(end) ||
                 isoline->getClosestPointTo(point, closest));
    EXPECT_TRUE(start.isEqualTo(ends[i][0], VxGeTol(1e-8)) && end.isEqualTo(ends[i][1], VxGeTol(1e-8)));
    EXPECT_LT(closest.distanceTo(point), 1e-8);
  }

  bool isOn = false, isPlanar = true;
  for (const double height : {0.0, 0.01})
  {
    EXPECT_EQ(surface.isPointOnSurface(point + normal * height, isOn), 0);
    EXPECT_EQ(isOn, height == 0);
  }
  EXPECT_EQ(surface.isPlanar(isPlanar, point, normal), 0);
  EXPECT_FALSE(isPlanar);
  // Writes the normal of the plane into the variable used so far for the hill, so this follows the
  // last use of the old value. Either sign of the normal is accepted.
  EXPECT_EQ(flatNurbs()->isPlanar(isPlanar, point, normal), 0);
  EXPECT_TRUE(isPlanar && std::abs(normal.z) == 1);
}

TEST_F(NurbSurfaces, KeepTheirShapeWhenNumbersDoNotFit)
{
  // Each entry breaks one rule of otherwise valid numbers: 11 points or 11 weights for 12 places,
  // 9 knots instead of 8, a negative count, a degree of 0, a weight of 0.
  const std::function<void(NurbData&)> faults[] = {
    [](NurbData& data) { data.points.removeAt(0); }, [](NurbData& data) { data.weights.removeAt(0); },
    [](NurbData& data) { data.uKnots.append(1); },   [](NurbData& data) { data.vCount = -3; },
    [](NurbData& data) { data.vDegree = 0; },        [](NurbData& data) { data.weights[2] = 0; },
  };
  const NurbSurfacePtr surface = flatNurbs();
  for (const auto& spoil : faults)
  {
    // Made anew for each fault, so that faults do not pile up.
    NurbData data = hill();
    spoil(data);
    EXPECT_EQ(data.write(*surface), Velt::InvalidInput);
    // The target is still the flat square, so the numbers were refused before anything was
    // replaced.
    EXPECT_NEAR(areaOf(*surface), 16, 1e-6);
  }
}

TEST_F(NurbSurfaces, AreEditedByPointsAndWeights)
{
  WorkingDrawing working;
  const VxDbObjectId id = post(working.drawing, flatNurbs().release());
  // Opens the surface for one change and measures its middle while it is still open. Opening it
  // anew for each change makes each one a separate undo step.
  const auto edit = [&](auto change) {
    const VxDbObjectPointer<VxDbNurbSurface> surface(id, VxDb::kForWrite);
    EXPECT_EQ(change(*surface.object()), 0);
    return middleOf(*surface.object()).z;
  };
  // The middle point counts 0.5 * 0.5 = 0.25 at the middle of the surface.
  EXPECT_NEAR(edit([](VxDbNurbSurface& one) { return one.setControlPointAt(2, 2, {2, 2, 1}); }), 0.25, 1e-9);
  // With weight 2 its share is 0.25 * 2 = 0.5 of a total of 0.75 + 0.5 = 1.25, which gives 0.5 /
  // 1.25 = 0.4.
  EXPECT_NEAR(edit([](VxDbNurbSurface& one) { return one.setWeight(2, 2, 2); }), 0.4, 1e-9);
  double weight = 0;
  EXPECT_EQ(VxDbObjectPointer<VxDbNurbSurface>(id)->getWeight(2, 2, weight), 0);
  EXPECT_EQ(weight, 2);
  const auto liftAll = [](VxDbNurbSurface& one) {
    int uCount = 0, vCount = 0;
    VxArray<VxGePoint3d> points;
    EXPECT_EQ(one.getControlPoints(uCount, vCount, points), 0);
    for (VxGePoint3d& point : points)
      point.z += 3;
    return one.setControlPoints(uCount, vCount, points);
  };
  // Moving all points alike moves the surface by as much, whatever the weights: 0.4 + 3 = 3.4.
  EXPECT_NEAR(edit(liftAll), 3.4, 1e-9);
  for (const double height : {0.4, 0.25, 0.0})
  {
    ASSERT_EQ(vxdbUndo(&working.drawing), 0);
    EXPECT_NEAR(middleOf(*VxDbObjectPointer<VxDbNurbSurface>(id).object()).z, height, 1e-9) << "one step for each edit";
  }
}

TEST_F(NurbSurfaces, EditsThatAreNoneAndThoseThatAreRefused)
{
  const NurbSurfacePtr surface = flatNurbs();
  // Kept only for comparison, never read through. An edit would show as a different body.
  const BODY* const body = surface->getLockedKELBody();
  surface->unlockKELBody();
  // A row across this surface needs five points, so four are too few, while five fit and let the
  // other faults show.
  const VxArray<VxGePoint3d> four = pointsOf({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}});
  VxArray<VxGePoint3d> five = four;
  five.append({4, 0, 0});
  VxGePoint3d point;
  double u = 0, v = 0;
  VxGeKnotVector knots;
  ASSERT_EQ(surface->getUKnots(knots), 0);
  // The calls run in the order of the list, on the same surface, before the loop starts. An
  // unchanged point and a weight that differs by 5e-8 succeed without counting as edits. A
  // parameter beyond the range gives another status than one exactly at its end. The last call
  // fills u and v for the check below.
  const struct
  {
    Velt::ErrorStatus status, expected;
  } cases[] = {
    {surface->setControlPointAt(2, 2, controlPointAt(*surface, 2, 2)), Velt::Ok},
    {surface->setWeight(2, 2, 1 + 5e-8), Velt::Ok},
    {surface->getControlPointAt(-1, 0, point), Velt::InvalidInput},
    {surface->setControlPointAt(5, 0, point), Velt::InvalidInput},
    {surface->setWeight(1, 1, -2), Velt::KernelFailure},
    {surface->setControlPoints(3, 5, four), Velt::InvalidInput},
    {surface->InsertControlPointsAtU(knots.endParam() + 1, five, noWeights), Velt::SizeOutOfRange},
    {surface->InsertControlPointsAtU(knots.endParam(), five, noWeights), Velt::KernelFailure},
    {surface->InsertControlPointsAtU(0.3 * knots.endParam(), four, noWeights), Velt::InvalidInput},
    {surface->RemoveControlPointsAtV(9), Velt::KernelFailure},
    {surface->rebuild(3, 3, 2, 5, false), Velt::InvalidInput},
    {surface->evaluate(knots.endParam() + 1, 0, point), Velt::InvalidInput},
    {surface->getParameterOfPoint({1, 3, 0}, u, v), Velt::Ok},
  };
  for (const auto& one : cases)
    EXPECT_EQ(one.status, one.expected) << &one - cases;
  EXPECT_EQ(surface->getLockedKELBody(), body) << "none of these is an edit";
  surface->unlockKELBody();
  // Going from the point to its parameters and back must end at the same place.
  EXPECT_EQ(surface->evaluate(u, v, point), 0);
  EXPECT_LT(point.distanceTo({1, 3, 0}), 1e-9);
}

TEST_F(NurbSurfaces, ChangeTheirNumbersAndLeadThroughPoints)
{
  using Surface = VxDbNurbSurface;
  // Pointers to the methods of each direction, so that the same steps run for U and for V.
  const struct
  {
    Velt::ErrorStatus (Surface::*getCount)(int&) const;
    Velt::ErrorStatus (Surface::*getSpans)(int&) const;
    Velt::ErrorStatus (Surface::*insertKnot)(double);
    Velt::ErrorStatus (Surface::*insertRow)(double, const Surface::Points&, const Surface::Numbers&);
    Velt::ErrorStatus (Surface::*removeRow)(int);
  } directions[] = {{&Surface::getNumberOfControlPointsInU, &Surface::getNumberOfSpansInU, &Surface::InsertKnotAtU,
                     &Surface::InsertControlPointsAtU, &Surface::RemoveControlPointsAtU},
                    {&Surface::getNumberOfControlPointsInV, &Surface::getNumberOfSpansInV, &Surface::InsertKnotAtV,
                     &Surface::InsertControlPointsAtV, &Surface::RemoveControlPointsAtV}};
  for (const auto& direction : directions)
  {
    // The first entry is the one for U.
    const bool inU = &direction == directions;
    SCOPED_TRACE(inU ? "U" : "V");
    const NurbSurfacePtr surface = flatNurbs();
    const auto count = [&](Velt::ErrorStatus (Surface::*query)(int&) const) {
      int found = -1;
      EXPECT_EQ((*surface.*query)(found), 0);
      return found;
    };
    VxGeKnotVector knots;
    ASSERT_EQ(inU ? surface->getUKnots(knots) : surface->getVKnots(knots), 0);
    const double size = knots.endParam() - knots.startParam();
    EXPECT_EQ(surface->setControlPointAt(2, 2, {2, 2, 1}), 0);
    // A knot adds one control point and one span, 5 to 6 and 2 to 3, but must not alter the shape:
    // the middle stays at 0.25.
    EXPECT_EQ((*surface.*direction.insertKnot)(knots.startParam() + 0.3 * size), 0);
    EXPECT_EQ(count(direction.getCount), 6);
    EXPECT_EQ(count(direction.getSpans), 3);
    EXPECT_NEAR(middleOf(*surface).z, 0.25, 1e-9);

    // A straight row at 2.4, which is 0.6 of the side of 4, with one point for each of the five in
    // the other direction.
    VxArray<VxGePoint3d> row;
    for (int i = 0; i < 5; ++i)
      row.append(inU ? VxGePoint3d(2.4, i, 0) : VxGePoint3d(i, 2.4, 0));
    EXPECT_EQ((*surface.*direction.insertRow)(knots.startParam() + 0.6 * size, row, noWeights), 0);
    EXPECT_EQ(count(direction.getCount), 7);
    // The index that the new row got is not returned, so it is searched for by its third point. If
    // there is none, place ends as 7, which is no row.
    int place = 0;
    while (place < 7 && !(controlPointAt(*surface, inU ? place : 2, inU ? 2 : place) == row[2]))
      ++place;
    EXPECT_EQ((*surface.*direction.removeRow)(place), 0);
    EXPECT_EQ(count(direction.getCount), 6);

    const VxGeVector3d along = inU ? VxGeVector3d(4, 0, 1) : VxGeVector3d(0, 4, 1);
    VxGePoint3d point;
    VxGeVector3d du, dv;
    const double middle = knots.startParam() + 0.4 * size;
    // Only the tangent of the tested direction is prescribed; a null pointer leaves the other one
    // open.
    EXPECT_EQ(
      surface->modifyPositionAndTangent(middle, middle, {1.5, 1.5, 2}, inU ? &along : nullptr, inU ? nullptr : &along),
      0);
    EXPECT_EQ(surface->evaluate(middle, middle, point, du, dv), 0);
    EXPECT_LT(point.distanceTo({1.5, 1.5, 2}), 1e-9);
    EXPECT_LT(((inU ? du : dv) - along).length(), 1e-9);
  }
}

TEST_F(NurbSurfaces, DeviationAndRows)
{
  // Two equal squares, of which one gets a bump. They differ most where the bump peaks, at the
  // middle, by 0.25.
  const NurbSurfacePtr flat = flatNurbs(), raised = flatNurbs();
  double u = 0, v = 0, deviation = 0;
  ASSERT_EQ(raised->setControlPointAt(2, 2, {2, 2, 1}), 0);
  ASSERT_EQ(vxdbiGetNurbsSurfaceMaximumDeviation(raised.get(), flat.get(), u, v, deviation), 0);
  EXPECT_NEAR(deviation, 0.25, 1e-9);
  VxGePoint3d place;
  // The parameters found are valid on the flat surface too, where they lead to its middle.
  EXPECT_EQ(flat->evaluate(u, v, place), 0);
  EXPECT_LT(place.distanceTo({2, 2, 0}), 1e-9);
  EXPECT_EQ(vxdbiGetNurbsSurfaceMaximumDeviation(raised.get(), nullptr, u, v, deviation), Velt::InvalidInput);

  // The Greville abscissae of five cubic control points are at 0, 1/6, 1/2, 5/6 and 1 of the range.
  VxGeKnotVector knots;
  ASSERT_EQ(raised->getVKnots(knots), 0);
  // Turns a share of the range into a parameter.
  const auto at = [&](double share) { return knots.startParam() + share * (knots.endParam() - knots.startParam()); };
  int row = 0;
  VxArray<VxGePoint3d> points;
  // The nearest abscissa decides: 0.05 is closer to 0 than to 1/6, 0.3 is 0.13 from 1/6 but 0.2
  // from 1/2, and 0.4 is closest to 1/2.
  const struct
  {
    double share;
    int row;
  } rows[] = {{0, 0}, {0.05, 0}, {0.3, 1}, {0.4, 2}, {1, 4}};
  for (const auto& one : rows)
  {
    // The row that runs along U is chosen by a parameter in V, hence the V knots above. The call
    // for the other direction gets the same parameters.
    ASSERT_EQ(vxdbiGetClosestCtrlPtsOnNurbsSurfaceInU(raised.get(), at(one.share), row, points), 0);
    EXPECT_EQ(row, one.row);
    EXPECT_EQ(points[2], controlPointAt(*raised, 2, one.row));
    ASSERT_EQ(vxdbiGetClosestCtrlPtsOnNurbsSurfaceInV(raised.get(), at(one.share), row, points), 0);
    EXPECT_EQ(points[2], controlPointAt(*raised, one.row, 2));
  }
  for (const auto hull : {vxdbiGetHullPointsOnNurbsSurfaceInU, vxdbiGetHullPointsOnNurbsSurfaceInV})
  {
    // 1/3 lies midway between the abscissae 1/6 and 1/2, so the result is the mean of row 1 at
    // height 0 and row 2 at height 1.
    ASSERT_EQ(hull(raised.get(), at(1 / 3.0), points), 0);
    ASSERT_EQ(points.length(), 5);
    EXPECT_NEAR(points[2].z, 0.5, 1e-9) << "half way between two rows";
  }
}

TEST_F(NurbSurfaces, CreasesArePossibleWhereKnotsAreDense)
{
  // An inner knot that occurs as often as the degree allows a crease: three times at degree 3,
  // twice at degree 2. Twice at degree 3 is not enough. Degree 1 is an exception and gives false
  // although its inner knot reaches the degree.
  const struct
  {
    int degree;
    VxGeKnotVector knots;
    bool isDense;
  } cases[] = {{3, knotsOf({0, 0, 0, 0, 1, 1, 1, 2, 2, 2, 2}), true},
               {2, knotsOf({0, 0, 0, 1, 1, 2, 2, 2}), true},
               {3, knotsOf({0, 0, 0, 0, 1, 1, 2, 2, 2, 2}), false},
               {1, knotsOf({0, 0, 1, 2, 2}), false}};
  for (const auto& one : cases)
  {
    // The number of points follows from the knots: 11 - 3 - 1 = 7 in the first case.
    NurbData data{one.degree,
                  1,
                  one.knots.length() - one.degree - 1,
                  2,
                  false,
                  VxArray<VxGePoint3d>(),
                  VxArray<double>(),
                  one.knots,
                  knotsOf({0, 0, 1, 1})};
    for (int u = 0; u < data.uCount; ++u)
      for (const int v : {0, 1})
        data.points.append(VxGePoint3d(u, v, u * u));
    VxDbNurbSurface surface;
    ASSERT_EQ(data.write(surface), 0);
    EXPECT_EQ(vxdbiHasPotentialG1Discontinuity(&surface), one.isDense);
  }
  // Null is answered with false and not with an error.
  EXPECT_FALSE(vxdbiHasPotentialG1Discontinuity(nullptr));
}

// A long surface with many waves, and wavy edges, must be editable like any other.
TEST_F(NurbSurfaces, LongOnesAreEditedLikeOthers)
{
  VxArray<VxGePoint3d> points;
  // The distance from the axis stays between 4 and 6, so the outline waves without touching the
  // axis it is turned around.
  for (int i = 0; i < 60; ++i)
    points.append({5 + std::sin(0.7 * i), 0, double(i)});
  VxDbSpline outline(points);
  VxDbRevolveOptions options;
  auto vase = std::make_unique<VxDbRevolvedSurface>();
  ASSERT_EQ(vase->createRevolvedSurface(&outline, {}, {0, 0, 1}, 2 * pi, 0, options), 0);
  const NurbSurfacePtr surface = nurbsOf(std::move(vase));
  // A small move off the old place in each direction, so that the call is a real edit.
  const VxGePoint3d moved = controlPointAt(*surface, 3, 30) + VxGeVector3d(0.1, 0.1, 0.1);
  EXPECT_EQ(surface->setControlPointAt(3, 30, moved), 0);
  EXPECT_EQ(controlPointAt(*surface, 3, 30), moved);
}

TEST_F(NurbSurfaces, NeedOneSplineFace)
{
  VxDbNurbSurface surface;
  VxDb3dSolid box;
  int count = 0;
  VxGePoint3d point;
  // Without a body there is nothing to read the degree from.
  EXPECT_EQ(surface.getDegreeInU(count), Velt::KernelFailure);
  ASSERT_EQ(box.createBox(1, 1, 1), 0);
  // The surface accepts the box. The refusals come from the later calls, which do not find the one
  // spline face they need.
  EXPECT_EQ(surface.setKELBody(box.KELBodyCopy()), 0);
  EXPECT_EQ(surface.getDegreeInU(count), Velt::KernelFailure);
  EXPECT_EQ(surface.getControlPointAt(0, 0, point), Velt::KernelFailure);
  EXPECT_EQ(surface.setControlPointAt(0, 0, point), Velt::KernelFailure);
  EXPECT_EQ(surface.rebuild(3, 3, 5, 5, false), Velt::KernelFailure);
  // This query has no status to return, so it answers false here.
  EXPECT_FALSE(vxdbiHasPotentialG1Discontinuity(&surface));
}

// Text drawings store with each NURBS surface a number that is reserved for other programs. It must be kept.
TEST_F(NurbSurfaces, KeepTheReservedNumber)
{
  // The returned pointer owns the whole list and frees it with vxutRelRb.
  const auto write = [](const VxDbNurbSurface& surface) {
    VxLyDxfOutFiler out(nullptr);
    EXPECT_EQ(surface.dxfOutFields(&out), 0);
    return std::unique_ptr<resbuf, void (*)(resbuf*)>(out.getResbuf(), vxutRelRb);
  };
  const auto reserved = [](resbuf* item) -> VxResValue& {
    // The list must contain a group 170, as nothing else ends the search. The result refers into
    // the list, which therefore has to live as long as it is used.
    while (item->type != 170)
      item = item->next;
    return item->value;
  };
  const auto groups = write(*flatNurbs());
  // The type matters as well as the number, since std::get below accepts nothing but an Int16.
  reserved(groups.get()) = Int16(7);
  VxLyDxfInFiler in(nullptr, groups.get());
  VxDbNurbSurface read;
  EXPECT_EQ(read.dxfInFields(&in), 0);
  // The temporary list lives until the end of the full expression, long enough for the value to be
  // read.
  EXPECT_EQ(std::get<Int16>(reserved(write(read).get())), 7);
}

TEST_F(NurbSurfaces, TimeGrowsWithTheNumberOfPoints)
{
  const NurbSurfacePtr small = flatNurbs(10), large = flatNurbs(40);
  const auto reading = [](const VxDbNurbSurface& surface, int count) {
    return [&surface, count] {
      // One run reads each control point once, 1600 against 100.
      for (int i = 0; i < count * count; ++i)
        controlPointAt(surface, i / count, i % count);
    };
  };
  double height = 0;
  const auto moving = [&height](VxDbNurbSurface& surface, int count) {
    return [&height, &surface, count] {
      // A new height each time makes each call a real edit, because setting a point to its present
      // place changes nothing. Both surfaces share the counter.
      height += 0.01;
      EXPECT_EQ(surface.setControlPointAt(count / 2, count / 2, {2, 2, height}), 0);
    };
  };
  EXPECT_TRUE(growsLinearly(16, reading(*large, 40), reading(*small, 10), 10));
  // Here a run moves a single point, but its time may still grow with the size of the surface, up
  // to the same factor of 16.
  EXPECT_TRUE(growsLinearly(16, moving(*large, 40), moving(*small, 10), 10));
}
