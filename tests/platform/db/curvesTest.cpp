// Tests for curve operations: first what must hold for every kind of curve, then single results against formulas.

#include "dbConvert.h"
#include "dbImpCurve.h"
#include "dbImpEllipse.h"
#include "dbImpPolyline.h"
#include "dbImpSpline.h"
#include "dbMemoryFiler.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "kinds.h"

#include <gtest/gtest.h>

#include <map>

namespace {
// Runs curve entities through their common operations and compares the results with each other,
// with finite differences and with values worked out by hand. The first part repeats its tests for
// every kind from entityKinds() that has a start and an end parameter. The rest checks conversion
// to geometry and back, and then single shapes, intersections, snaps and grips. Results that the
// library allocates belong to the test, which frees them through Owned, a unique_ptr or delete.
// The host has to be started before entities are made, so boundedCurves() and the tests outside
// the parametrised suite call vxdbStartHost() first.
constexpr double tiny = 1e-9;

// Deletes the entities that an operation put into the list. The list itself is passed as the
// output argument; do not copy an Owned, because both copies would delete the same entities.
struct Owned
{
  ~Owned()
  {
    // The array holds void pointers, and deleting through those would run no destructor.
    for (void* entity : list)
      delete static_cast<VxDbEntity*>(entity);
  }
  int length() const { return list.length(); }
  template<class T = VxDbCurve>
  T* at(int i) const
  {
    // The void pointer has to become a VxDbEntity first; the checked cast after that gives null
    // for an entity of another class.
    return T::cast(static_cast<VxDbEntity*>(list[i]));
  }
  VxDbVoidPtrArray list;
};

// The distance at the end parameter is the whole length. It starts at -1, so a call that fails
// without setting it cannot pass for a length.
double lengthOf(const VxDbCurve& curve)
{
  double end = 0.0, length = -1.0;
  curve.getEndParam(end);
  curve.getDistAtParam(end, length);
  return length;
}

VxArray<double> list(std::initializer_list<double> values)
{
  VxArray<double> made;
  for (const double value : values)
    made.append(value);
  return made;
}

VxArray<int> indices(std::initializer_list<int> values)
{
  VxArray<int> made;
  for (const int value : values)
    made.append(value);
  return made;
}

#define EXPECT_POINT(a, ...) EXPECT_LT((a).distanceTo(VxGePoint3d(__VA_ARGS__)), tiny)

// --- every kind

std::vector<EntityKind> boundedCurves()
{
  // This runs while the suite is being set up, before any test has had a chance to start the host.
  vxdbStartHost();
  std::vector<EntityKind> curves;
  for (const EntityKind& kind : entityKinds())
  {
    const auto entity = kind.make();
    double param = 0.0;
    // Unbounded curves report no end parameter and drop out, since the tests below divide the
    // range from start to end.
    if (const VxDbCurve* curve = VxDbCurve::cast(entity.get());
        curve && curve->getStartParam(param) == Velt::Ok && curve->getEndParam(param) == Velt::Ok)
      curves.push_back(kind);
  }
  return curves;
}

class Curves : public testing::TestWithParam<EntityKind>
{
protected:
  // A new entity for every test, so reversing one does not affect the others. It must be declared
  // before the reference that is bound to it.
  std::unique_ptr<VxDbEntity> entity = GetParam().make();
  VxDbCurve& curve = *VxDbCurve::cast(entity.get());
  double start = 0.0;
  double end = 0.0;

  void SetUp() override
  {
    ASSERT_EQ(curve.getStartParam(start), Velt::Ok);
    ASSERT_EQ(curve.getEndParam(end), Velt::Ok);
  }
  VxGePoint3d at(double param) const
  {
    // A failure is reported with EXPECT, because ASSERT can be used only in functions that return
    // nothing.
    VxGePoint3d point;
    EXPECT_EQ(curve.getPointAtParam(param, point), Velt::Ok);
    return point;
  }
};

// The kind's name becomes part of the test name, so it must be unique and consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(, Curves, testing::ValuesIn(boundedCurves()),
                         [](const auto& kind) { return kind.param.name; });

TEST_P(Curves, parametersPointsAndDistancesAgree)
{
  constexpr int steps = 7;
  double walked = 0.0;
  for (int i = 0; i <= steps; ++i)
  {
    // Samples from about 0.018 to 0.982 of the range. The odd offsets keep them away from both
    // ends, where a difference quotient would reach outside, and from simple fractions, where
    // corners tend to lie.
    const double param = start + (end - start) * (i + 0.13) / (steps + 0.26);
    double found = 0.0, distance = 0.0;
    EXPECT_EQ(curve.getParamAtPoint(at(param), found), Velt::Ok);
    EXPECT_NEAR(found, param, 1e-6);
    EXPECT_EQ(curve.getDistAtParam(param, distance), Velt::Ok);
    // Starting from zero, the distance has to grow strictly from sample to sample.
    EXPECT_GT(distance, walked);
    walked = distance;

    // The derivatives are compared with forward differences over a millionth of the range. The
    // tolerance grows with the length of the derivative, but does not vanish with it.
    const double step = 1e-6 * (end - start);
    VxGeVector3d first, second, firstLater;
    EXPECT_EQ(curve.getFirstDeriv(param, first), Velt::Ok);
    EXPECT_EQ(curve.getSecondDeriv(param, second), Velt::Ok);
    EXPECT_EQ(curve.getFirstDeriv(param + step, firstLater), Velt::Ok);
    EXPECT_LT(((at(param + step) - at(param)) / step - first).length(), 1e-3 * (1 + first.length()));
    EXPECT_LT(((firstLater - first) / step - second).length(), 1e-3 * (1 + second.length()));
  }
  EXPECT_GT(lengthOf(curve), walked);
  VxGePoint3d point;
  EXPECT_EQ(curve.getPointAtParam(end + 1.0, point), Velt::InvalidInput);
  double far = 0.0;
  EXPECT_EQ(curve.getParamAtPoint({100, 100, 100}, far), Velt::InvalidInput);
  // Even for a point that is not on the curve, the parameter has to stay within the range.
  EXPECT_TRUE(far >= start && far <= end);
}

TEST_P(Curves, piecesMakeTheWhole)
{
  const double cut1 = start + 0.61 * (end - start), cut2 = start + 0.27 * (end - start);
  Owned pieces;
  // The cuts are out of order and one is repeated. They must be sorted and counted once, which
  // gives the pieces 0 to 0.27, 0.27 to 0.61 and 0.61 to 1.
  ASSERT_EQ(curve.getSplitCurves(list({cut1, cut2, cut1}), pieces.list), Velt::Ok);
  // A circle has no ends, so two cuts give two arcs: from 0.27 to 0.61, and on through the start
  // back to 0.27.
  const bool turns = VxDbCircle::cast(&curve);
  ASSERT_EQ(pieces.length(), turns ? 2 : 3);
  double sum = 0.0;
  VxGePoint3d joint = at(turns ? cut2 : start);
  for (int i = 0; i < pieces.length(); ++i)
  {
    VxGePoint3d from;
    EXPECT_EQ(pieces.at(i)->getStartPoint(from), Velt::Ok);
    // Each piece has to begin where the one before it ended, so the order of the pieces matters as
    // well.
    EXPECT_LT(from.distanceTo(joint), tiny);
    pieces.at(i)->getEndPoint(joint);
    sum += lengthOf(*pieces.at(i));
    EXPECT_EQ(pieces.at(i)->colorIndex(), curve.colorIndex());
  }
  EXPECT_NEAR(sum, lengthOf(curve), 1e-7);
  EXPECT_LT(joint.distanceTo(at(turns ? cut2 : end)), tiny);

  Owned byPoint;
  VxGePoint3dArray points;
  points.append(at(cut2));
  EXPECT_EQ(curve.getSplitCurves(points, byPoint.list), Velt::Ok);
  EXPECT_EQ(byPoint.length(), turns ? 1 : 2);
  Owned none;
  EXPECT_EQ(curve.getSplitCurves(list({end + 1.0}), none.list), Velt::InvalidInput);
  // A refused call must not leave some of the pieces in the list.
  EXPECT_EQ(none.length(), 0);
}

TEST_P(Curves, reversedCurvesRunFromEndToStart)
{
  // Taken beforehand, because the curve is reversed in place.
  const VxGePoint3d from = at(start), to = at(end), quarter = at(start + 0.25 * (end - start));
  const double length = lengthOf(curve);
  ASSERT_EQ(curve.reverseCurve(), Velt::Ok);
  VxGePoint3d newStart, newEnd;
  curve.getStartPoint(newStart);
  curve.getEndPoint(newEnd);
  if (!VxDbCircle::cast(&curve))
  {
    EXPECT_LT(newStart.distanceTo(to), tiny);
    EXPECT_LT(newEnd.distanceTo(from), tiny);
  }
  EXPECT_NEAR(lengthOf(curve), length, 1e-8);
  double newFrom = 0.0, newTo = 0.0, param = 0.0;
  curve.getStartParam(newFrom);
  curve.getEndParam(newTo);
  EXPECT_EQ(curve.getParamAtPoint(quarter, param), Velt::Ok);
  if (!VxDbCircle::cast(&curve))
  {
    // What lay at a quarter of the way now lies at three quarters. The range is read again, since
    // reversing may change it.
    EXPECT_NEAR(param, newFrom + 0.75 * (newTo - newFrom), 1e-7);
  }
}

TEST_P(Curves, splineHasTheSamePoints)
{
  VxDbSpline* made = nullptr;
  ASSERT_EQ(curve.getSpline(made), Velt::Ok);
  const std::unique_ptr<VxDbSpline> spline(made);
  EXPECT_NEAR(lengthOf(*spline), lengthOf(curve), 1e-6);
  for (const double share : {0.1, 0.45, 0.9})
  {
    VxGePoint3d closest;
    const VxGePoint3d own = at(start + share * (end - start));
    // The spline may run through its parameters in another way, so points are compared by the
    // closest one and not by parameter. The length check above catches a spline that goes too far.
    spline->getClosestPointTo(own, closest);
    EXPECT_LT(closest.distanceTo(own), tiny);
  }
}

TEST_P(Curves, projectedStraightDown)
{
  const VxGePlane plane({0, 0, 7}, {0, 0, 1});
  VxDbCurve* made = nullptr;
  ASSERT_EQ(curve.getOrthoProjectedCurve(plane, made), Velt::Ok);
  const std::unique_ptr<VxDbCurve> shadow(made);
  for (const double share : {0.0, 0.3, 0.8})
  {
    VxGePoint3d closest;
    const VxGePoint3d own = at(start + share * (end - start));
    shadow->getClosestPointTo(own, closest);
    // Projecting along the z axis keeps x and y and replaces z by the height of the plane.
    EXPECT_LT(closest.distanceTo({own.x, own.y, 7}), 1e-7);
  }
}

TEST_P(Curves, offsetsLieAtTheirDistance)
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  // This status is also what offsetting has to return, so a curve that is not flat must refuse
  // both for the same reason.
  const auto status = curve.getPlane(plane, planarity);
  EXPECT_EQ(status == Velt::NotPlanar, planarity == VxDb::kNonPlanar);
  for (const double distance : {0.05, -0.05})
  {
    Owned offset;
    EXPECT_EQ(curve.getOffsetCurves(distance, offset.list), status);
    if (status)
      continue;
    ASSERT_EQ(offset.length(), 1);
    // The expected point, away from corners: to the right of the curve when looking against the normal.
    const double param = start + 0.37 * (end - start);
    VxGeVector3d ahead;
    curve.getFirstDeriv(param, ahead);
    // Heading along +x with the normal +z, the product is -y, so a distance of 0.05 lies to the
    // right and -0.05 to the left.
    const VxGePoint3d expected = at(param) + ahead.normal().crossProduct(plane.normal()) * distance;
    VxGePoint3d closest;
    offset.at(0)->getClosestPointTo(expected, closest);
    EXPECT_LT(closest.distanceTo(expected), 1e-6);
  }
}

// --- conversion to geometry and back

TEST(CurveGeometry, kindOfEachEntity)
{
  // A kind that is missing from this table must refuse the conversion, so a new kind that can be
  // converted needs an entry here.
  const std::map<std::string, VxGe::EntityId> expected = {
    {"line", VxGe::kLineSeg3d},
    {"arc", VxGe::kCircArc3d},
    {"circle", VxGe::kCircArc3d},
    {"ellipse", VxGe::kEllipArc3d},
    {"ray", VxGe::kRay3d},
    {"xline", VxGe::kLine3d},
    {"splineOfFitPoints", VxGe::kSplineEnt3d},
    {"splinePeriodic", VxGe::kSplineEnt3d},
    {"splineRational", VxGe::kSplineEnt3d},
    {"polyline", VxGe::kCompositeCurve3d},
    {"polylineClosed", VxGe::kCompositeCurve3d},
    {"polyline2d", VxGe::kCompositeCurve3d},
    {"polyline2dFitted", VxGe::kSplineEnt3d},
    {"polyline3d", VxGe::kCompositeCurve3d},
    {"polyline3dFitted", VxGe::kSplineEnt3d},
  };
  vxdbStartHost();
  for (const EntityKind& kind : entityKinds())
  {
    SCOPED_TRACE(kind.name);
    const auto entity = kind.make();
    VxGeCurve3d* made = nullptr;
    const auto status = entity->impEntity()->getGelibCurve(made);
    const std::unique_ptr<VxGeCurve3d> curve(made);
    const auto found = expected.find(kind.name);
    ASSERT_EQ(status == Velt::Ok, found != expected.end());
    if (status)
      continue;
    EXPECT_EQ(curve->type(), found->second);

    VxDbCurve* back = nullptr;
    ASSERT_EQ(vxdbConvertGelibCurveToVxDbCurve(curve.get(), back), Velt::Ok);
    const std::unique_ptr<VxDbCurve> same(back);
    // Compares the geometry and not the class of the entity, because a fitted polyline comes back
    // as a spline.
    const auto again = same->impCurve()->geometry();
    EXPECT_TRUE(again->isEqualTo(*curve, VxGeTol(1e-8))) << "comes back as another curve";
  }
}

TEST(CurveGeometry, chainsThatAreNotFlat)
{
  vxdbStartHost();
  VxGePoint3dArray points;
  for (const VxGePoint3d& point :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(1, 0, 0), VxGePoint3d(1, 1, 0), VxGePoint3d(1, 1, 1)})
    points.append(point);
  const VxGeCompositeCurve3d chain(points);
  VxDbCurve* made = nullptr;
  // This conversion accepts flat chains alone and must leave the pointer null. The one called next
  // falls back to a 3D polyline.
  EXPECT_EQ(VxDbImpEntity::vxGeToVxDbCurve(&chain, made, nullptr), Velt::NotPlanar);
  EXPECT_EQ(made, nullptr);
  ASSERT_EQ(vxdbConvertGelibCurveToVxDbCurve(&chain, made), Velt::Ok);
  EXPECT_TRUE(VxDb3dPolyline::cast(made));
  delete made;

  const VxGeVector3d down(0, 0, -1);
  const VxGeCircArc3d arc({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 1.0, 0.0, M_PI_2);
  // The arc runs from (1, 0, 0) to (0, 1, 0) about +z. With the opposite normal it has to swap its
  // ends to cover the same quarter.
  ASSERT_EQ(vxdbConvertGelibCurveToVxDbCurve(&arc, made, &down), Velt::Ok);
  VxGePoint3d start;
  made->getStartPoint(start);
  EXPECT_POINT(start, 0, 1, 0);   // seen from below it starts at the other end
  EXPECT_EQ(VxDbArc::cast(made)->normal(), down);
  delete made;
}

// --- single results

TEST(CurveShapes, extending)
{
  vxdbStartHost();
  VxDbLine line({0, 0, 0}, {3, 4, 0});
  // A line's parameter is the distance from its start. The line has length 5, so 10 doubles it to
  // (6, 8), and -5 below adds as much at the other end.
  EXPECT_EQ(line.extend(10.0), Velt::Ok);
  EXPECT_POINT(line.endPoint(), 6, 8, 0);
  EXPECT_EQ(line.extend(-5.0), Velt::Ok);
  EXPECT_POINT(line.startPoint(), -3, -4, 0);
  // The parameter 1 already lies on the line, so there is nothing to extend.
  EXPECT_EQ(line.extend(1.0), Velt::InvalidInput);

  VxDbArc arc({0, 0, 0}, 1.0, 0.0, M_PI_2);
  EXPECT_EQ(arc.extend(M_PI), Velt::Ok);
  EXPECT_NEAR(lengthOf(arc), M_PI, tiny);
  // An arc's parameter is its angle, and 7 is more than a full turn of about 6.28.
  EXPECT_EQ(arc.extend(7.0), Velt::InvalidInput);

  VxDbPolyline polyline;
  polyline.addVertexAt(0, {0, 0});
  polyline.addVertexAt(1, {2, 0}, std::tan(M_PI / 8));   // a quarter turn to the left
  polyline.addVertexAt(2, {3, 1});
  // Each segment covers one unit of parameter. The arc about (2, 1) already ends at 2, so going on
  // to 3 adds a second quarter turn and ends at (2, 2).
  EXPECT_EQ(polyline.extend(3.0), Velt::Ok);
  VxGePoint3d end;
  polyline.getEndPoint(end);
  EXPECT_POINT(end, 2, 2, 0);
  // Half a unit of the first segment, which is 2 long, moves the start back by 1.
  EXPECT_EQ(polyline.extend(-0.5), Velt::Ok);
  polyline.getStartPoint(end);
  EXPECT_POINT(end, -1, 0, 0);
  EXPECT_NEAR(lengthOf(polyline), 3 + M_PI, tiny);

  // A spline is extended in its own parametrisation: along its tangent, with the same derivative.
  const VxGeCircArc3d quarter({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 1.0, 0.0, 1.0);
  VxDbSpline spline{VxGeNurbCurve3d(quarter)};
  EXPECT_EQ(spline.extend(3.0), Velt::Ok);
  EXPECT_EQ(spline.extend(-2.0), Velt::Ok);
  double from = 0.0, to = 0.0;
  spline.getStartParam(from);
  spline.getEndParam(to);
  EXPECT_EQ(from, -2.0);
  EXPECT_EQ(to, 3.0);
  VxGePoint3d corner;
  VxGeVector3d before, after;
  // The old start must still be found at parameter 0, although the range now begins at -2.
  spline.getPointAtParam(0.0, corner);
  EXPECT_POINT(corner, 1, 0, 0);
  spline.getFirstDeriv(-1e-7, before);
  spline.getFirstDeriv(1e-7, after);
  EXPECT_LT((before - after).length(), 1e-5);
  VxArray<double> kinks;
  // Looks at the whole range, so it covers the joint at the old end too, which the comparison
  // above leaves out.
  EXPECT_FALSE(spline.impSpline()->curve()->getParamsOfC1Discontinuity(kinks, VxGeTol(1e-6, 1e-6)));
}

TEST(CurveShapes, widePolylineOffsetsToBothSides)
{
  vxdbStartHost();
  VxDbPolyline polyline;   // three sides of a rectangle
  for (const VxGePoint2d& corner : {VxGePoint2d(0, 0), VxGePoint2d(10, 0), VxGePoint2d(10, 5), VxGePoint2d(0, 5)})
    polyline.addVertexAt(polyline.numVerts(), corner, 0.0, 2.0, 2.0);
  double width = 0.0;
  EXPECT_EQ(polyline.getConstantWidth(width), Velt::Ok);
  EXPECT_EQ(width, 2.0);
  Owned outer, inner;
  ASSERT_EQ(polyline.getOffsetCurves(1.0, outer.list), Velt::Ok);
  ASSERT_EQ(polyline.getOffsetCurves(-1.0, inner.list), Velt::Ok);
  // The corners run anticlockwise, so a positive distance goes outwards: the long sides gain 1 at
  // their one corner and the short side gains 1 at both.
  EXPECT_NEAR(lengthOf(*outer.at(0)), 11 + 7 + 11, tiny);
  EXPECT_NEAR(lengthOf(*inner.at(0)), 9 + 3 + 9, tiny);

  polyline.setClosed(true);
  Owned ring;
  ASSERT_EQ(polyline.getOffsetCurves(1.0, ring.list), Velt::Ok);
  EXPECT_TRUE(ring.at(0)->isClosed());
  // Closed, the rectangle of 10 by 5 grows by 1 on every side to 12 by 7.
  EXPECT_NEAR(lengthOf(*ring.at(0)), 2 * (12 + 7), tiny);
  // Moving inwards by 3 from both sides would need a height of 6, but there are 5. The list keeps
  // the earlier ring and gets nothing new.
  EXPECT_EQ(polyline.getOffsetCurves(-3.0, ring.list), Velt::Degenerate);
  EXPECT_EQ(ring.length(), 1);

  polyline.setWidthsAt(1, 2.0, 1.0);
  EXPECT_EQ(polyline.getConstantWidth(width), Velt::ValuesDiffer);
}

TEST(CurveShapes, taperSurvivesACut)
{
  vxdbStartHost();
  VxDbPolyline polyline;
  polyline.addVertexAt(0, {0, 0}, 1.0, 0.0, 4.0);   // half a circle
  polyline.addVertexAt(1, {2, 0});
  Owned pieces;
  // The width grows from 0 to 4, so it is 1 after a quarter of the segment. That piece turns by a
  // quarter of pi, and its bulge is the tangent of a fourth of that, pi / 16.
  ASSERT_EQ(polyline.getSplitCurves(list({0.25}), pieces.list), Velt::Ok);
  const VxDbPolyline* first = pieces.at<VxDbPolyline>(0);
  double start = -1, end = -1, bulge = 0;
  first->getWidthsAt(0, start, end);
  first->getBulgeAt(0, bulge);
  EXPECT_EQ(start, 0.0);
  EXPECT_EQ(end, 1.0);
  EXPECT_NEAR(bulge, std::tan(M_PI / 16), tiny);
  EXPECT_NEAR(lengthOf(*pieces.at(1)), 0.75 * M_PI, tiny);
}

TEST(CurveShapes, mirrorAndShear)
{
  vxdbStartHost();
  VxDbArc arc({0, 0, 0}, 1.0, 0.0, M_PI_2);
  // Mirroring reverses the direction of turning. The normal is expected to stay +z, so the ends
  // are exchanged and the arc covers 90 to 180 degrees.
  ASSERT_EQ(arc.transformBy(VxGeMatrix3d::mirroring(VxGePlane({0, 0, 0}, {1, 0, 0}))), Velt::Ok);
  EXPECT_EQ(arc.normal(), VxGeVector3d::kZAxis);
  EXPECT_NEAR(arc.startAngle(), M_PI_2, tiny);
  EXPECT_NEAR(arc.endAngle(), M_PI, tiny);

  VxGeMatrix3d stretch;
  stretch(0, 0) = 3.0;
  const auto before = contentOf(arc);
  EXPECT_EQ(arc.transformBy(stretch), Velt::NotUniform);
  // A refused transformation must leave the arc exactly as it was.
  EXPECT_EQ(contentOf(arc), before);
  VxDbEllipse ellipse({1, 0, 0}, {0, 0, 1}, {0, 2, 0}, 0.75);
  ASSERT_EQ(ellipse.transformBy(stretch), Velt::Ok);
  // The shorter half axis was 2 * 0.75 = 1.5 along x. Stretched to 4.5 it is longer than the other
  // one, so the two change roles.
  EXPECT_NEAR(ellipse.majorRadius(), 4.5, tiny);
  EXPECT_NEAR(ellipse.minorRadius(), 2.0, tiny);
  EXPECT_POINT(ellipse.center(), 3, 0, 0);
}

TEST(CurveShapes, whatIsRefused)
{
  vxdbStartHost();
  VxDbEllipse ellipse;
  EXPECT_EQ(ellipse.set({0, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.0), Velt::InvalidInput);
  // The major axis has to be perpendicular to the normal, and this one leans out of the plane.
  EXPECT_EQ(ellipse.set({0, 0, 0}, {0, 0, 1}, {1, 0, 1}, 0.5), Velt::InvalidInput);
  VxDbCircle circle;
  EXPECT_EQ(circle.setRadius(-1.0), Velt::InvalidInput);
  EXPECT_EQ(circle.setNormal({0, 0, 0}), Velt::InvalidInput);
  VxDbCurve* shadow = nullptr;
  // Seen along its own direction the line shrinks to a point, for which there is no curve.
  EXPECT_EQ(VxDbLine({0, 0, 0}, {0, 0, 1}).getOrthoProjectedCurve(VxGePlane(), shadow), Velt::Degenerate);
  Owned offset;
  EXPECT_EQ(VxDbSpline().getOffsetCurves(1.0, offset.list), Velt::NotApplicable);
  double thickness = 0.0;
  VxGeVector3d normal;
  EXPECT_EQ(vxdbGetEntityThickness(&ellipse, thickness, normal), Velt::InvalidInput);
}

TEST(CurveShapes, joining)
{
  vxdbStartHost();
  // The second line ends where the first one ends, so it has to be turned round to lead on to the
  // arc at (1, 1).
  VxDbLine a({0, 0, 0}, {1, 0, 0}), b({1, 1, 0}, {1, 0, 0}), far({5, 5, 0}, {6, 6, 0}), up({1, 1, 0}, {1, 1, 1});
  VxDbArc arc({0, 1, 0}, 1.0, 0.0, M_PI);
  VxArray<VxDbEntity*> curves;
  for (VxDbEntity* curve : {static_cast<VxDbEntity*>(&a), static_cast<VxDbEntity*>(&arc), static_cast<VxDbEntity*>(&b)})
    curves.append(curve);
  VxDbEntity* joined = nullptr;
  ASSERT_EQ(vxdbJoinEntities(curves, joined), Velt::Ok);
  const VxDbPolyline* polyline = VxDbPolyline::cast(joined);
  ASSERT_TRUE(polyline);
  // The chain has the corners (0, 0), (1, 0), (1, 1) and (-1, 1), although the arc was given
  // before the line that leads to it.
  EXPECT_EQ(polyline->numVerts(), 4);
  EXPECT_NEAR(lengthOf(*polyline), 2 + M_PI, tiny);
  delete joined;
  curves.append(&far);
  // One curve that touches none of the others makes the whole join fail.
  EXPECT_EQ(vxdbJoinEntities(curves, joined), Velt::InvalidInput);

  curves.removeAll();
  for (VxDbEntity* curve : {&a, &far, &b, &up})
    curves.append(curve);
  VxArray<VxDbEntity*> polylines;
  ASSERT_EQ(vxdbJoinLinesIntoPolylines(curves, polylines), Velt::Ok);
  // The lines a, b and up form one chain, which leaves the plane at its last piece and so needs a
  // 3D polyline. The line far has no neighbour and remains a result of its own.
  ASSERT_EQ(polylines.length(), 2);
  EXPECT_TRUE(VxDb3dPolyline::cast(polylines[0]));
  for (VxDbEntity* made : polylines)
    delete made;
}

// --- intersections

struct Meeting
{
  const char* name;
  // Functions that make the entities, so that each row gets its own pair; the loop below takes
  // ownership of them.
  std::function<VxDbEntity*()> one, other;
  VxDb::Intersect type;
  std::vector<VxGePoint3d> expected;
};

TEST(CurveShapes, meetings)
{
  vxdbStartHost();
  // The inner function has to capture by value, since the parameters are gone by the time it is
  // called.
  const auto line = [](VxGePoint3d a, VxGePoint3d b) { return [=]() -> VxDbEntity* { return new VxDbLine(a, b); }; };
  const auto circle = [](VxGePoint3d c, double r) {
    return [=]() -> VxDbEntity* { return new VxDbCircle(c, {0, 0, 1}, r); };
  };
  const auto corner = []() -> VxDbEntity* {
    auto* polyline = new VxDbPolyline;
    polyline->addVertexAt(0, {0, 0});
    polyline->addVertexAt(1, {1, 0});
    polyline->addVertexAt(2, {1, 1});
    return polyline;
  };
  const Meeting meetings[] = {
    {"crossing", line({0, 0, 0}, {2, 2, 0}), line({0, 2, 0}, {2, 0, 0}), VxDb::kOnBothOperands, {{1, 1, 0}}},
    {"too short", line({0, 0, 0}, {0.5, 0.5, 0}), line({0, 2, 0}, {2, 0, 0}), VxDb::kOnBothOperands, {}},
    {"this one run on", line({0, 0, 0}, {0.5, 0.5, 0}), line({0, 2, 0}, {2, 0, 0}), VxDb::kExtendThis, {{1, 1, 0}}},
    {"the other run on", line({0, 0, 0}, {0.5, 0.5, 0}), line({0, 2, 0}, {2, 0, 0}), VxDb::kExtendArg, {}},
    {"line and circle",
     line({-2, 0, 0}, {2, 0, 0}),
     circle({0, 0, 0}, 1),
     VxDb::kOnBothOperands,
     {{-1, 0, 0}, {1, 0, 0}}},
    {"corner run on upwards", corner, line({-5, 3, 0}, {5, 3, 0}), VxDb::kExtendThis, {{1, 3, 0}}},
    {"corner run on backwards", corner, line({-2, -1, 0}, {-2, 1, 0}), VxDb::kExtendThis, {{-2, 0, 0}}},
  };
  for (const Meeting& meeting : meetings)
  {
    SCOPED_TRACE(meeting.name);
    const std::unique_ptr<VxDbEntity> one(meeting.one()), other(meeting.other());
    VxGePoint3dArray points;
    EXPECT_EQ(one->intersectWith(other.get(), meeting.type, points), Velt::Ok);
    // Finding no intersection is still Ok, with an empty list. The count is asserted so that the
    // indices below stay valid.
    ASSERT_EQ(size_t(points.length()), meeting.expected.size());
    for (size_t i = 0; i < meeting.expected.size(); ++i)
      EXPECT_LT(points[int(i)].distanceTo(meeting.expected[i]), tiny);
  }

  // These curves intersect only as seen from above. The returned points lie on the first one.
  VxDbLine low({-1, 0, 0}, {1, 0, 2}), high({0.5, -1, 9}, {0.5, 1, 9}), upright({0.5, 0, 3}, {0.5, 0, 4});
  VxDbCircle ring({0, 0, 5}, {0, 0, 1}, 0.5);
  for (const VxDbEntity* other : {static_cast<VxDbEntity*>(&high), static_cast<VxDbEntity*>(&upright)})
  {
    VxGePoint3dArray points;
    // The first line rises with x, z = x + 1, so at x = 0.5 the point has z = 1.5, whatever the
    // height of the other curve.
    low.intersectWith(other, VxDb::kOnBothOperands, VxGePlane(), points);
    ASSERT_EQ(points.length(), 1);
    EXPECT_POINT(points[0], 0.5, 0, 1.5);
  }
  VxGePoint3dArray column;   // seen from above it is a point
  column.append({0, 0, 1});
  column.append({0, 0, 3});
  VxGePoint3dArray points;
  low.intersectWith(std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, column).get(), VxDb::kOnBothOperands,
                    VxGePlane(), points);
  ASSERT_EQ(points.length(), 1);
  EXPECT_POINT(points[0], 0, 0, 1);
  points.removeAll();
  low.intersectWith(&ring, VxDb::kOnBothOperands, VxGePlane(), points);
  ASSERT_EQ(points.length(), 2);
  // The ring crosses at x = -0.5 and 0.5, and the points come in the direction of the first line,
  // so z is 0.5 here.
  EXPECT_POINT(points[0], -0.5, 0, 0.5);
}

// --- snaps and grips

TEST(CurveShapes, snaps)
{
  vxdbStartHost();
  VxDbLine line({0, 0, 0}, {4, 0, 0});
  VxDbArc arc({0, 0, 0}, 2.0, 0.0, M_PI);
  VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 2.0);
  VxDbPolyline polyline;
  polyline.addVertexAt(0, {0, 0});
  polyline.addVertexAt(1, {4, 0}, 1.0);
  polyline.addVertexAt(2, {6, 0});
  VxDbPoint point({1, 2, 3});
  const struct
  {
    const VxDbEntity* entity;
    int mode;
    // Compared by position, so the order matters. The circle's perpendicular points lie both ways
    // along the direction (1, 4) at radius 2. The polyline's arc turns anticlockwise about (5, 0),
    // so its middle lies below at (5, -1).
    std::vector<VxGePoint3d> expected;
  } cases[] = {
    {&line, 1, {{0, 0, 0}, {4, 0, 0}}},
    {&line, 2, {{2, 0, 0}}},
    {&line, 3, {}},
    {&line, 8, {{1, 0, 0}}},    // perpendicular from (1, 4)
    {&line, 10, {{3, 0, 0}}},   // nearest to (3, 1)
    {&arc, 1, {{2, 0, 0}, {-2, 0, 0}}},
    {&arc, 2, {{0, 2, 0}}},
    {&arc, 3, {{0, 0, 0}}},
    {&arc, 5, {{2, 0, 0}, {0, 2, 0}, {-2, 0, 0}}},
    {&circle, 1, {}},
    {&circle, 5, {{2, 0, 0}, {0, 2, 0}, {-2, 0, 0}, {0, -2, 0}}},
    {&circle, 8, {{2 / std::sqrt(17), 8 / std::sqrt(17), 0}, {-2 / std::sqrt(17), -8 / std::sqrt(17), 0}}},
    {&polyline, 1, {{0, 0, 0}, {4, 0, 0}, {6, 0, 0}}},
    {&polyline, 2, {{2, 0, 0}, {5, -1, 0}}},
    {&polyline, 3, {{5, 0, 0}}},
    {&polyline, 9, {}},
    {&point, 4, {{1, 2, 3}}},
    {&point, 1, {}},
  };
  for (const auto& one : cases)
  {
    // Class names begin with four letters of prefix, so the fifth one tells the cases apart in the
    // output.
    SCOPED_TRACE(testing::Message() << one.entity->isA()->name()[4] << one.mode);
    VxGePoint3dArray found;
    VxArray<int> ids;
    // All rows share the pick point (3, 1, 5) and the last point (1, 4, 0). A mode that does not
    // suit the entity is answered with Ok and no points.
    EXPECT_EQ(one.entity->getOsnapPoints(one.mode, 0, {3, 1, 5}, {1, 4, 0}, VxGeMatrix3d(), found, ids), Velt::Ok);
    ASSERT_EQ(size_t(found.length()), one.expected.size());
    for (size_t i = 0; i < one.expected.size(); ++i)
      EXPECT_LT(found[int(i)].distanceTo(one.expected[i]), 1e-8);
  }
  // Tangents from a point at twice the radius touch at 60 degrees to either side.
  VxGePoint3dArray found;
  VxArray<int> ids;
  circle.getOsnapPoints(9, 0, {}, {4, 0, 0}, VxGeMatrix3d(), found, ids);
  ASSERT_EQ(found.length(), 2);
  EXPECT_POINT(found[0], 1, std::sqrt(3), 0);
  // The same in a block that is inserted at twice its size.
  found.removeAll();
  // The last point is given in the scaled space, where the line reaches to x = 8. Its foot at x =
  // 6 would lie beyond the end of the unscaled line.
  line.getOsnapPoints(8, 0, {}, {6, 5, 0}, VxGeMatrix3d(), found, ids, VxGeMatrix3d::scaling(2.0));
  ASSERT_EQ(found.length(), 1);
  EXPECT_POINT(found[0], 6, 0, 0);
}

TEST(CurveShapes, grips)
{
  vxdbStartHost();
  VxDbLine line({0, 0, 0}, {4, 0, 0});
  EXPECT_EQ(line.moveGripPointsAt(indices({0}), {0, 1, 0}), Velt::Ok);
  EXPECT_POINT(line.startPoint(), 0, 1, 0);
  // The end is named by its own grip and by the middle one, but must move once: from y = 0 to 1,
  // while the start goes from 1 to 2.
  EXPECT_EQ(line.moveGripPointsAt(indices({1, 2}), {0, 1, 0}), Velt::Ok);   // the middle takes both ends along
  EXPECT_POINT(line.startPoint(), 0, 2, 0);
  EXPECT_POINT(line.endPoint(), 4, 1, 0);
  EXPECT_EQ(line.moveGripPointsAt(indices({3}), {0, 1, 0}), Velt::OutOfRange);

  VxDbCircle circle({1, 1, 0}, {0, 0, 1}, 2.0);
  // Pulls a point on the circle from (3, 1) to (4, 1) while the centre stays, so the radius grows
  // by 1.
  circle.moveGripPointsAt(indices({1}), {1, 0, 0});
  EXPECT_NEAR(circle.radius(), 3.0, tiny);

  VxDbArc arc({0, 0, 0}, 1.0, 0.0, M_PI);   // its middle pulled from (0, 1) to (0, 0.5)
  ASSERT_EQ(arc.moveGripPointsAt(indices({1}), {0, -0.5, 0}), Velt::Ok);
  // The ends stay 2 apart and the arc rises by 0.5, so the radius is (1 + 0.25) / (2 * 0.5) =
  // 1.25.
  EXPECT_NEAR(arc.radius(), 1.25, tiny);
  const auto before = contentOf(arc);
  // Three points on one line give no arc.
  EXPECT_EQ(arc.moveGripPointsAt(indices({1}), {0, -0.5, 0}), Velt::InvalidInput);
  EXPECT_EQ(contentOf(arc), before);

  VxDbEllipse ellipse({0, 0, 0}, {0, 0, 1}, {2, 0, 0}, 0.5);
  ellipse.moveGripPointsAt(indices({2}), {0, 3, 0});   // the shorter axis becomes the longer one
  // The half axis along y goes from 1 to 4 and passes the one of 2 along x.
  EXPECT_NEAR(ellipse.majorRadius(), 4.0, tiny);
  EXPECT_NEAR(ellipse.minorRadius(), 2.0, tiny);

  VxGePoint3dArray fit;
  for (int i = 0; i < 5; ++i)
    fit.append({double(i), double(i % 2), 0});
  VxDbSpline spline(fit);
  EXPECT_EQ(spline.type(), VxDbSpline::kFitPoints);
  ASSERT_EQ(spline.moveGripPointsAt(indices({2}), {0, 0, 1}), Velt::Ok);
  VxGePoint3d closest;
  // A moved fit point must still lie on the curve, so the spline has to be fitted anew.
  spline.getClosestPointTo({2, 0, 1}, closest);
  EXPECT_POINT(closest, 2, 0, 1);
  EXPECT_EQ(spline.numFitPoints(), 5);
  const VxGeNurbCurve3d fitted = *spline.impSpline()->curve();
  spline.setType(VxDbSpline::kControlPoints);
  // Changing the type must not change the shape. The copy above is needed to compare with the
  // curve from before.
  EXPECT_TRUE(fitted.isEqualTo(*spline.impSpline()->curve()));
  EXPECT_EQ(spline.setType(VxDbSpline::kFitPoints), Velt::Ok);
  EXPECT_EQ(spline.numFitPoints(), 5);
  spline.setControlPointAt(1, {9, 9, 9});
  // A curve with a control point set by hand no longer follows from its fit points, so the spline
  // has to give up that type.
  EXPECT_EQ(spline.type(), VxDbSpline::kControlPoints);
}

TEST(CurveShapes, splineWithoutServiceOrCurve)
{
  vxdbStartHost();
  VxDbSpline spline;
  EXPECT_TRUE(spline.impSpline()->isCurvePtrNull());
  EXPECT_EQ(spline.impSpline()->createEntity(), Velt::KernelFailure);
  EXPECT_EQ(spline.rebuild(3, VxGeKnotVector()), Velt::NotApplicable);
  VxGePoint3d point;
  // Without a curve a spline has no points either, and has to say so instead of returning a
  // default.
  EXPECT_EQ(spline.getStartPoint(point), Velt::NotApplicable);

  const VxGeCircArc3d arc({0, 0, 0}, {0, 0, 1}, 1.0);
  spline.impSpline()->setCurvePtr(new VxGeNurbCurve3d(arc), true);
  EXPECT_EQ(spline.makePeriodic(), Velt::Ok);
  VxDbMemoryDwgFiler filer;
  EXPECT_EQ(spline.impSpline()->dwgOutDefinitionData(&filer, true), Velt::Ok);
  // Goes back to the start, so that the second spline reads what the first one wrote.
  filer.seek(0, 0);
  VxDbSpline read;
  EXPECT_EQ(read.impSpline()->dwgInDefinitionData(&filer, true), Velt::Ok);
  EXPECT_TRUE(read.isPeriodic());
  EXPECT_NEAR(lengthOf(read), 2 * M_PI, 1e-7);
  // A colour other than the default shows whether the copy takes the entity's properties along and
  // not just its curve.
  spline.setColorIndex(5);
  const std::unique_ptr<VxDbSpline> copy(spline.impSpline()->makeSplineCopy());
  EXPECT_EQ(contentOf(*copy), contentOf(spline));
}

TEST(CurveShapes, polylineEdgesAsParts)
{
  vxdbStartHost();
  VxDbPolyline polyline;
  polyline.addVertexAt(0, {0, 0});
  polyline.addVertexAt(1, {4, 0}, 1.0);
  polyline.addVertexAt(2, {6, 0});
  int count = 0;
  VxDbFullSubentPath* paths = nullptr;
  // Markers count the edges from 1, so 2 is the half circle between the last two vertices, with
  // radius 1 and length pi.
  ASSERT_EQ(polyline.getSubentPathsAtGsMarker(VxDb::kEdgeSubentType, 2, {}, VxGeMatrix3d(), count, paths), Velt::Ok);
  const std::unique_ptr<VxDbEntity> edge(polyline.subentPtr(paths[0]));
  // The array of paths was allocated by the call and belongs to the caller, as does the entity
  // made from it.
  delete[] paths;
  ASSERT_TRUE(VxDbArc::cast(edge.get()));
  EXPECT_NEAR(lengthOf(*VxDbCurve::cast(edge.get())), M_PI, tiny);
  Owned pieces;
  polyline.explode(pieces.list);
  ASSERT_EQ(pieces.length(), 2);
  EXPECT_TRUE(pieces.at<VxDbLine>(0));
}
}   // namespace
