// Tests for queries about the edges of sheets and the ends of curves.
#include "../kernelTest.h"

#include "kelBase.h"
#include "kelSurf.h"
#include "shape/shapes.h"

#include "geEntities.h"

#include <cmath>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Checks how sheets are extended, blended, filleted, trimmed and measured at their edges through
// the VxApp calls. The tests build flat squares and lines, raise some of them into walls, and pass
// raw pointers to the call under test. The results go through own into a BodyPtr, so that bodies
// are freed when a test ends. Expected values come from plain geometry: areas, end points, and
// sines of known angles.
BodyPtr own(BODY* body)
{
  return BodyPtr(asBody(body));
}

// The first corner is repeated at the end, because planarSheet refuses an outline that is not
// closed.
VxArray<VxGePoint3d> square(double side)
{
  VxArray<VxGePoint3d> points;
  for (const auto& [x, y] : {std::pair(0., 0.), {side, 0.}, {side, side}, {0., side}, {0., 0.}})
    points.append({x, y, 0});
  return points;
}

// Both ends of the box must match x, so an edge that merely starts or ends there is skipped: in a
// square of side 3, the edges along y = 0 and y = 3 span 0 to 3 and do not match 3. Returns the
// first match, or null if there is none.
Edge* edgeAt(const Body& body, double x)   // the edge with this constant x
{
  for (Edge* edge : body.edges)
  {
    const Bnd_Box box = boxOf(edge->shape);
    if (std::abs(box.CornerMin().X() - x) < 1e-3 && std::abs(box.CornerMax().X() - x) < 1e-3)
      return edge;
  }
  return nullptr;
}

}   // namespace

TEST(Borders, ExtendInPlaceOrApart)
{
  const BodyPtr sheet = own(Create::planarSheet(square(3)));
  Face* const face = sheet->faces[0];
  VxArray<EDGE*> edges;
  BODY* extension = nullptr;
  // The list of edges is still empty here, which is refused.
  EXPECT_EQ(VxApp::extendSurface(sheet.get(), edges, 1, 0, extension), Velt::InvalidInput);
  edges.append(edgeAt(*sheet, 3));
  // With 2 as the fourth argument the extension becomes a body of its own, 3 long and 1 wide, and
  // the sheet keeps its area of 9. With 0, further down, the sheet itself grows to 3 * 4 = 12.
  ASSERT_EQ(VxApp::extendSurface(sheet.get(), edges, 1, 2, extension), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*own(extension))), 3, 1e-9);
  EXPECT_NEAR(areaOf(shapeOf(*sheet)), 9, 1e-9) << "untouched";
  edges.append(edges[0]);   // given twice, it must count once
  ASSERT_EQ(VxApp::extendSurface(sheet.get(), edges, 1, 0, extension), Velt::Ok);
  // The call before has set this pointer, so null shows that extending in place clears it.
  EXPECT_FALSE(extension);
  EXPECT_NEAR(areaOf(shapeOf(*sheet)), 12, 1e-9);
  EXPECT_EQ(sheet->faces[0], face);
  EXPECT_EQ(edgeAt(*sheet, 4), edges[0]) << "the border keeps its address";
}

TEST(Borders, BlendCurvesJoinAsSmoothlyAsAsked)
{
  EDGE* const line = Create::edgeFromVxGeCurve(VxGeLineSeg3d({0, 0, 0}, {3, 0, 0}));
  EDGE* const other = Create::edgeFromVxGeCurve(VxGeLineSeg3d({5, 5, 0}, {5, 8, 0}));
  // The edges are raw pointers into bodies of their own, which these owners keep alive during the
  // loop and free afterwards.
  const BodyPtr owners[] = {BodyPtr(bodyOf(line)), BodyPtr(bodyOf(other))};
  for (const int continuity : {0, 1, 2})
  {
    int degree = 0;
    // The flags start as true so that the check below fails if the call leaves them unset.
    bool rational = true, closed = true, periodic = true;
    VxArray<VxGePoint3d> points;
    VxArray<double> knots, weights;
    ASSERT_EQ(VxApp::createBlendCurve(line, other, continuity, true, false, degree, rational, closed, periodic, points,
                                      knots, weights),
              Velt::Ok);
    EXPECT_FALSE(rational || closed || periodic);
    ASSERT_EQ(points.length(), degree + 1);
    // A clamped curve has as many knots as poles plus degree plus 1. With degree + 1 poles that
    // makes 2 * (degree + 1), which leaves no inner knots: the blend is a single span.
    EXPECT_EQ(knots.length(), 2 * (degree + 1));
    EXPECT_LT(points[0].distanceTo({3, 0, 0}), 1e-12);
    EXPECT_LT(points[degree].distanceTo({5, 5, 0}), 1e-12);
    // The line runs along y = 0. A common tangent puts the second pole on it, and equal curvature,
    // which is zero there, also puts the third pole on it. Lower settings must not do so by
    // chance.
    EXPECT_EQ(std::abs(points[1].y) < 1e-12, continuity > 0);
    EXPECT_EQ(std::abs(points[2].y) < 1e-12, continuity > 1) << "no bend, as on the line";
  }
}

TEST(Borders, DraftDirectionsOfABody)
{
  BODY* made = nullptr;
  SweepParams params;
  params.draftAngle = 0.2;
  ASSERT_EQ(VxApp::extrudeEntity(Create::planarSheet(square(4)), params, {0, 0, 3}, true, made), Velt::Ok);
  const BodyPtr solid = own(made);
  VxGeVector3d leaving, normal;
  ASSERT_EQ(VxApp::getDraftAngleVector(solid.get(), {4, 2, 0}, false, {0, 1, 0}, {1, 0, 0}, leaving, normal), Velt::Ok);
  // The walls lean inwards as they rise: at the wall x = 4, one unit up along the wall moves x by
  // -sin(0.2), about -0.2. The outward normal is perpendicular to that and therefore tilts upwards
  // by the same angle.
  EXPECT_LT((leaving - VxGeVector3d(-std::sin(0.2), 0, std::cos(0.2))).length(), 1e-9);
  EXPECT_LT((normal - VxGeVector3d(std::cos(0.2), 0, std::sin(0.2))).length(), 1e-9);
  // The walls of a sheet have no outside, so the given direction decides.
  ASSERT_EQ(VxApp::extrudeEntity(Create::planarSheet(square(4)), params, {0, 0, 9}, false, made), Velt::Ok);
  const BodyPtr sheet = own(made);
  for (const double side : {-1.0, 1.0})
  {
    // The foot is (0, 2, 0) for side -1 and (4, 2, 0) for side 1, the middles of two opposite
    // walls. The direction passed points away from the square in both cases, so the normal's x has
    // the sign of side and a size of cos(0.2), about 0.98.
    const VxGePoint3d foot(2 + 2 * side, 2, 0);
    ASSERT_EQ(VxApp::getDraftAngleVector(sheet.get(), foot, false, {0, 1, 0}, {side, 0, 0}, leaving, normal), Velt::Ok);
    EXPECT_GT(normal.x * side, 0.9);
  }
  EXPECT_EQ(VxApp::getDraftAngleVector(nullptr, {4, 2, 0}, false, {0, 1, 0}, {1, 0, 0}, leaving, normal),
            Velt::InvalidInput);
}

TEST(Borders, TheMoreTangentSideIsChosen)
{
  // A flat strip that extends a sheet is tangent to it. A wall on the same edge is perpendicular to it.
  const BodyPtr sheet = own(Create::planarSheet(square(3)));
  BODY* strip = nullptr;
  VxArray<EDGE*> edges;
  edges.append(edgeAt(*sheet, 3));
  ASSERT_EQ(VxApp::extendSurface(sheet.get(), edges, 1, 2, strip), Velt::Ok);
  const BodyPtr leaving = own(strip);
  BODY* wall = nullptr;
  VxArray<VxGePoint3d> line;
  line.append({3, 0, 0});
  line.append({3, 3, 0});
  ASSERT_EQ(VxApp::extrudeEntity(Create::wireFromPoints(line), {}, {0, 0, 5}, false, wall), Velt::Ok);
  const BodyPtr upright = own(wall);
  // The foot is the coedge along z = 0. The other edges of the wall reach up to z = 5, so the
  // height of their boxes rules them out.
  COEDGE* foot = nullptr;
  for (Coedge* coedge : upright->coedges)
    if (boxOf(coedge->edge->shape).CornerMax().Z() < 0.1)
      foot = coedge;
  VxArray<EDGE*> borders;
  for (Edge* edge : leaving->edges)
    borders.append(edge);
  double a = 0, b = 0;
  ASSERT_EQ(VxApp::compareTakeoffVectors(edges[0], edgeAt(*sheet, 3)->uses[0], foot, borders, a, b), Velt::Ok);
  // The values behave like the cosine of the angle to the strip: 1 for the sheet, which lies in
  // the same plane, and 0 for the wall at a right angle.
  EXPECT_NEAR(a, 1, 1e-9);
  EXPECT_NEAR(b, 0, 1e-9);
}

TEST(Borders, FilletsLeaveLockedOriginalsAlone)
{
  VxArray<VxGePoint3d> line;
  line.append({1, 0, -3});
  line.append({1, 4, -3});
  BODY *floor = Create::planarSheet(square(4)), *wall = nullptr, *fillet = nullptr;
  ASSERT_EQ(VxApp::extrudeEntity(Create::wireFromPoints(line), {}, {0, 0, 6}, false, wall), Velt::Ok);
  // The fillet call may replace the pointers floor and wall by other bodies, so the originals get
  // their owners first.
  const BodyPtr original = own(floor), upright = own(wall);
  const size_t before = liveEntities();
  // A radius of 90 has no room on a sheet 4 wide. The count of live entities shows that the failed
  // call leaves nothing behind and removes nothing.
  EXPECT_EQ(VxApp::filletSurfaces(floor, {3, 2, 9}, wall, {1, 2, 2}, 90, 3, {0, 0, 1}, fillet), Velt::KernelFailure);
  EXPECT_EQ(liveEntities(), before);
  ASSERT_EQ(VxApp::filletSurfaces(floor, {3, 2, 9}, wall, {1, 2, 2}, 1, 1, {0, 0, 0}, fillet), Velt::Ok);
  const BodyPtr blend = own(fillet), trimmed = own(floor);
  EXPECT_EQ(wall, upright.get()) << "not to be trimmed";
  EXPECT_NE(floor, original.get());
  EXPECT_NEAR(areaOf(shapeOf(*original)), 16, 1e-9);
  // The wall stands at x = 1 and the radius is 1, so the fillet touches the floor at x = 2. The
  // picked side, with x = 3, remains: 2 * 4 = 8. The blend is a quarter circle of length pi / 2
  // over a width of 4, which gives 2 * pi.
  EXPECT_NEAR(areaOf(shapeOf(*trimmed)), 8, 1e-9);
  EXPECT_NEAR(areaOf(shapeOf(*blend)), 2 * M_PI, 1e-6);

  BODY *one = original.get(), *other = upright.get();
  // This overload takes surface parameters instead of points and trims the given body itself: the
  // pointer stays the same while the area falls below 16.
  ASSERT_EQ(VxApp::filletSurfaces(one, nullptr, 3, 2, other, nullptr, 0, 0, 1, 3, fillet), Velt::Ok);
  own(fillet);
  EXPECT_EQ(one, original.get());
  EXPECT_LT(areaOf(shapeOf(*original)), 16);
}

TEST(Borders, WhatBoundsAPickedPiece)
{
  // A sheet with a wall through it at x = 1, and a line above it along y = 2 that is projected down. The second half of
  // the line has the opposite direction.
  const BodyPtr sheet = own(Create::planarSheet(square(4)));
  VxArray<VxGePoint3d> foot;
  foot.append({1, -1, -3});
  foot.append({1, 5, -3});
  const VxGeLineSeg3d start({-1, 2, 7}, {1, 2, 7}), rest({5, 2, 7}, {1, 2, 7});
  const VxGeCurve3d* const line[] = {&start, &rest};
  BODY* wall = nullptr;
  ASSERT_EQ(VxApp::extrudeEntity(Create::wireFromPoints(foot), {}, {0, 0, 6}, false, wall), Velt::Ok);
  const BodyPtr upright = own(wall), above = own(Create::wireFromVxGeCurves(line, 2));
  VxArray<BODY*> blanks, tools, curves;
  blanks.append(sheet.get());
  tools.append(wall);
  curves.append(above.get());
  VxArray<VxGeVector3d> projections;
  projections.append({0, 0, -1});

  const auto pickAt = [&](double x, double y) {
    // The start value 5 is neither of the expected results, so the check also shows that the call
    // sets the index when no sheet is hit.
    int blank = 5;
    VxArray<TrimRecord> records;
    EXPECT_EQ(VxApp::trimSurfaceCollectTrimInfo(blanks, tools, curves, VxArray<VxArray<int>>(), projections, {x, y, 9},
                                                {0, 0, 1}, false, 0, blank, records),
              Velt::Ok);
    EXPECT_EQ(blank, x < 9 ? 0 : -1);
    return records;
  };
  // Pieces left of the wall add their relation and those right of it subtract it. If the left has
  // 1 and the right 0, the sum is 2, and if it is the other way round, -2. Equal relations on both
  // sides would give 0. Which side gets 1 is left open.
  int sides = 0;
  for (const double x : {0.5, 3.})
    for (const double y : {1., 3.})
    {
      const VxArray<TrimRecord> records = pickAt(x, y);
      // The wall and the line divide the sheet into four pieces, and each is bounded by both of
      // them, hence two records.
      ASSERT_EQ(records.length(), 2);
      for (const TrimRecord& record : records)
      {
        EXPECT_EQ(record.tool, record.isCurve ? static_cast<ENTITY*>(above.get()) : wall);
        EXPECT_EQ(record.toolFace, record.isCurve ? 0u : 1u);
        if (record.isCurve)
        {
          EXPECT_EQ(record.relation, y < 2 ? 0 : 1) << "left of the line, seen against the projection";
        }
        else
          sides += (x < 1 ? 1 : -1) * record.relation;
      }
    }
  EXPECT_EQ(std::abs(sides), 2) << "both pieces on one side of the wall agree, the others differ";
  EXPECT_EQ(pickAt(9, 9).length(), 0);
}
