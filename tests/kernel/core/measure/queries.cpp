// Tests for queries about bodies, such as rays, distances, isoparametric curves, chains and regions.
#include "costs.h"
#include "drilled.h"

#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "measure/nearest.h"
#include "shape/shapes.h"
#include "shape/splineSurfaces.h"
#include "shape/splines.h"
#include "spans.h"

#include "geEntities.h"
#include "geOcct.h"
#include "geUtil.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRep_Builder.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Geom_BSplineCurve.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <gp_Circ.hxx>

#include <map>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Adds up the straight distances between the ends of the edges, not the lengths of the curves, and
// deletes the edges. The pointers in the list are dead afterwards, so a list can be measured once,
// and its size is all that may still be read.
double lengthOf(const std::vector<EDGE*>& edges)
{
  double all = 0;
  for (EDGE* edge : edges)
  {
    const Topo::VxKelEdge view(edge);
    all += view.getStartPoint().distanceTo(view.getEndPoint());
    EXPECT_TRUE(Base::deleteEntity(edge));   // the caller owns these edges
  }
  return all;
}

}   // namespace

TEST(Queries, raysMeetFacesEdgesAndVerticesInOrder)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(2, 3, 4).Shape());
  std::vector<ENTITY*> hits;
  std::vector<double> params;
  // The parameter is relative to the length of the direction, which need not be 1.
  ASSERT_EQ(Analyze::entityRayTest({-1, 1, 1}, {2, 0, 0}, 0.001, box.get(), hits, params), Velt::Ok);
  ASSERT_EQ(params.size(), 2u);
  // The ray starts at x = -1 and advances 2 per unit of the parameter. It enters at x = 0 after
  // 0.5 and leaves at x = 2 after 1.5.
  EXPECT_NEAR(params[0], 0.5, 1e-9);
  EXPECT_NEAR(params[1], 1.5, 1e-9);
  EXPECT_TRUE(Query::isEntityFace(hits[0]) && hits[0] != hits[1]);

  // Only hits ahead of the start point count.
  ASSERT_EQ(Analyze::entityRayTest({1, 1, 1}, {1, 0, 0}, 0.001, box.get(), hits, params), Velt::Ok);
  EXPECT_EQ(hits.size(), 1u);
  // The list still holds the hit of the previous call, so this also shows that a call clears old
  // results.
  ASSERT_EQ(Analyze::entityRayTest({5, 1, 1}, {1, 0, 0}, 0.001, box.get(), hits, params), Velt::Ok);
  EXPECT_TRUE(hits.empty());

  // The ray passes a vertex at a distance of 0.1, within the radius of 0.2, without touching a face.
  ASSERT_EQ(Analyze::entityRayTest({-0.1, -5, 0}, {0, 1, 0}, 0.2, box.get(), hits, params), Velt::Ok);
  // The key tells edges from other entities. A face would be counted together with the vertices,
  // so the expected 2 also rules out faces.
  std::map<bool, int> kinds;
  for (ENTITY* hit : hits)
    ++kinds[Query::isEntityEdge(hit)];
  EXPECT_EQ(kinds[false], 2);   // that vertex and the next one along the edge
  EXPECT_EQ(kinds[true], 5);    // the edge between them, and two more at each vertex

  const BodyPtr ball = bodyFrom(BRepPrimAPI_MakeSphere(2).Shape());
  ASSERT_EQ(Analyze::entityRayTest({-5, 0, 1}, {1, 0, 0}, 0, ball.get(), hits, params), Velt::Ok);
  ASSERT_EQ(params.size(), 2u);
  // At a height of 1, the ball of radius 2 is cut along a chord with half a length of sqrt(4 - 1).
  EXPECT_NEAR(params[1] - params[0], 2 * std::sqrt(3), 1e-9);

  // The result must be as exact at the coordinates of a building site as at the origin.
  const VxGeVector3d toSite(500000, 4500000, 0), slanting(3, 2, 1);
  gp_Trsf move;
  move.SetTranslation({toSite.x, toSite.y, toSite.z});
  const gp_Ax2 upright(gp_Pnt(0, 0, -1), gp_Dir(0, 0, 1));
  for (const TopoDS_Shape& shape : {BRepPrimAPI_MakeSphere(2).Shape(), BRepPrimAPI_MakeCylinder(upright, 2, 3).Shape(),
                                    BRepPrimAPI_MakeCone(upright, 2.5, 1, 3).Shape()})
  {
    const BodyPtr here = bodyFrom(shape), there = bodyFrom(BRepBuilderAPI_Transform(shape, move, true).Shape());
    // The ray passes the point (0.1, 0.2, 0.3) at the parameter 4. That point lies inside all
    // three shapes and the start lies outside. As the shapes are convex, there must be exactly two
    // hits.
    const VxGePoint3d start = VxGePoint3d(0.1, 0.2, 0.3) - slanting * 4;
    std::vector<double> same;
    ASSERT_EQ(Analyze::entityRayTest(start, slanting, 0, here.get(), hits, params), Velt::Ok);
    ASSERT_EQ(Analyze::entityRayTest(start + toSite, slanting, 0, there.get(), hits, same), Velt::Ok);
    ASSERT_TRUE(params.size() == 2 && same.size() == 2);
    // Ray and body are shifted by the same vector, so the parameters must not change.
    EXPECT_NEAR(params[0], same[0], 1e-8);
    EXPECT_NEAR(params[1], same[1], 1e-8);
  }
  // The position of a round face's origin on its axis must not matter either.
  const gp_Dir along(1, 2, 3);
  // The cylinder's origin lies a million units back along its axis. The range of the face, 1e6 - 3
  // to 1e6 + 3, brings the piece itself back around the world's origin.
  const gp_Cylinder pipe(gp_Ax3(gp_Pnt(along.XYZ() * -1e6), along), 2);
  const BodyPtr piece = bodyFrom(BRepBuilderAPI_MakeFace(pipe, 0, 2 * M_PI, 1e6 - 3, 1e6 + 3).Face());
  // This direction is perpendicular to the axis, because 2 * 1 - 1 * 2 = 0. The ray starts 9 away
  // from the axis and therefore meets the radius of 2 at 7 and at 11.
  const VxGeVector3d across = VxGeVector3d(2, -1, 0).normal();
  ASSERT_EQ(Analyze::entityRayTest(VxGePoint3d() - across * 9, across, 0, piece.get(), hits, params), Velt::Ok);
  ASSERT_EQ(params.size(), 2u);
  EXPECT_NEAR(params[0], 7, 1e-8);
  EXPECT_NEAR(params[1], 11, 1e-8);

  // A direction without length and a missing body are reported as invalid input, not as a ray
  // without hits.
  EXPECT_EQ(Analyze::entityRayTest({0, 0, 0}, {0, 0, 0}, 0, ball.get(), hits, params), Velt::InvalidInput);
  EXPECT_EQ(Analyze::entityRayTest({0, 0, 0}, {1, 0, 0}, 0, nullptr, hits, params), Velt::InvalidInput);
}

// A polygon mesh of a round face lies inside the surface, so rays just inside the rim miss the mesh. They must hit the
// face all the same.
TEST(Queries, raysHitSplineFacesUpToTheirEdges)
{
  // The cone widens from a radius of 25 at the bottom to 45 at a height of 45. The conversion
  // turns its faces into spline surfaces.
  const BodyPtr funnel = bodyFrom(BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakeCone(25, 45, 45).Shape()).Shape());
  std::vector<ENTITY*> hits;
  std::vector<double> params;
  int odd = 0;
  constexpr int kRays = 500;
  for (int i = 0; i < kRays; ++i)
  {
    // The rays run upwards between 0.005 and 0.095 inside the rim. They pass beside the small
    // bottom, enter through the slanted side and leave through the top. For a radius of 44.995,
    // the side is met at a height of about 44.989, just 0.011 below the top.
    const double angle = 2 * M_PI * i / kRays, radius = 45 - 0.1 * (i % 10 + 0.5) / 10;
    const VxGePoint3d start(radius * std::cos(angle), radius * std::sin(angle), -1);
    ASSERT_EQ(Analyze::entityRayTest(start, {0, 0, 1}, 1e-7, funnel.get(), hits, params), Velt::Ok);
    // Rays with a wrong number of hits are counted, so that a failure reports one number instead
    // of hundreds of lines.
    odd += params.size() != 2;
  }
  EXPECT_EQ(odd, 0);
}

// Points are raised from known places of waved sheets, and must find back to them, as fast as thousands of scanned points need. The
// sheets are asked in turns, as the faces of a scanned body are.
TEST(Queries, nearestPointsOfSplineFaces)
{
  const int degrees[] = {3, 3};
  // Forty spans in both directions give the surface many patches, among which a search has to find
  // the right one.
  const std::vector<double> knots = clampedKnots(eachDivided({0, 1}, 40), 3), both[] = {knots, knots};
  const Handle(Geom_BSplineSurface) wave = interpolatingSurface(
    [](double u, double v) { return gp_Pnt(10 * u, 10 * v, std::sin(5 * u) * std::cos(4 * v)); }, degrees, both);
  std::vector<BodyPtr> sheets;
  // Each sheet gets a copy of the surface. Otherwise the twelve faces would share one geometry
  // object, and taking turns would not be a test.
  for (int i = 0; i < 12; ++i)
    sheets.push_back(
      bodyFrom(BRepBuilderAPI_MakeFace(Handle(Geom_Surface)::DownCast(wave->Copy()), Precision::Confusion()).Face()));
  const BodyPtr half = bodyFrom(BRepBuilderAPI_MakeFace(wave, 0, 0.5, 0, 1, Precision::Confusion()).Face());
  VxGeVector3d normal;
  VxGePoint3d foot;
  // This runs as the timed part and checks the results as well. A failed ASSERT leaves just the
  // lambda, not the test.
  const auto scan = [&] {
    for (int i = 0; i < 200; ++i)
    {
      // Steps of 0.618, reduced to their fraction, scatter u over the whole width while v rises
      // evenly, so successive points lie far apart.
      const double u = std::fmod(0.618 * i, 1), v = i / 200.0;
      const TangentPlane there = tangentPlaneAt(*wave, u, v);
      const VxGeVector3d up = fromGp(there.normal().Normalized());
      const VxGePoint3d from = fromGp(there.point);
      const Topo::VxKelFace face(sheets[i % sheets.size()]->faces[0]);
      // The points lie one unit below the sheet, on it, and one unit above it, in turns. The
      // sheet's sharpest bend has a radius of about 4, so the place from which a point was raised
      // remains the nearest one.
      ASSERT_TRUE(face.evalNormalAtPoint(from + up * (i % 3 - 1), normal, &foot));
      EXPECT_LT(foot.distanceTo(from) + (normal - up).length(), 1e-6) << i;
      double atU, atV;
      ASSERT_TRUE(face.paramOf(from + up * (i % 3 - 1), atU, atV));
      EXPECT_LT(std::abs(atU - u) + std::abs(atV - v), 1e-6) << i;
    }
  };
  const auto searchAnew = [&] {
    for (int i = 0; i < 20; ++i)
      nearestOn(sheets[0]->faces[0]->shape, {5, 5, 3});
  };
  // The scan asks 400 questions, two for each of its 200 points, and is measured against 20 calls
  // of nearestOn. That cannot be met if each question costs as much as such a call.
  EXPECT_TRUE(takesAtMost(1, scan, searchAnew));
  // The face ends at u = 0.5, which is x = 5, although its surface goes on to 10. The answer must
  // lie on the face, not on the surface beyond it.
  ASSERT_TRUE(Topo::VxKelFace(half->faces[0]).evalNormalAtPoint({8, 5, 0}, normal, &foot));
  EXPECT_NEAR(foot.x, 5, 1e-6) << "beyond the edge of the face";
}

TEST(Queries, whatLiesUnderAPick)
{
  const BodyPtr body = bodyFrom(drilled());
  FACE* face = nullptr;
  double u, v;
  VxGePoint3d point;
  // The direction points away from the body, towards the viewer. The line passes both the top at z
  // = 2 and the bottom at z = 0, and the face on the viewer's side must win.
  ASSERT_EQ(VxApp::getNearestFaceAndUVPoint(body.get(), {2, 0, 9}, {0, 0, 1}, face, u, v), Velt::Ok);
  // The parameters are turned back into a point, which shows that they belong to the face that was
  // returned.
  ASSERT_EQ(Topo::VxKelFace(face).evaluate(u, v, point), 0);
  EXPECT_LT(point.distanceTo({2, 0, 2}), 1e-9);
  // A line of sight through the hole meets nothing. The wall of the hole is the nearest face.
  ASSERT_EQ(VxApp::getNearestFaceAndUVPoint(body.get(), {0.5, 0, 1}, {0, 0, 1}, face, u, v), Velt::Ok);
  ASSERT_EQ(Topo::VxKelFace(face).evaluate(u, v, point), 0);
  // The pick lies 0.5 from the axis of the hole, so the nearest place on the wall of radius 1 is
  // straight out along x, at the same height.
  EXPECT_LT(point.distanceTo({1, 0, 1}), 1e-6);

  double distance;
  // From the axis, a whole circle of the wall is equally near. The distance is therefore checked,
  // but not the point.
  ASSERT_TRUE(Geom::distance(*body.get(), {0, 0, 1}, distance, point));
  EXPECT_NEAR(distance, 1, 1e-6);
  const BodyPtr ball = bodyFrom(BRepPrimAPI_MakeSphere(5).Shape());
  ASSERT_TRUE(Geom::distance(*ball.get(), {1, 2, 3}, distance, point));
  EXPECT_EQ(distance, 0) << "the point lies inside the solid";
  ASSERT_TRUE(Geom::getFaceHelpPoint(body.get(), point, face));
  EXPECT_TRUE(Topo::VxKelFace(face).contains(point));
  for (const Topo::VxKelFace& each : Topo::VxKelBody(body.get()).getFaces())
  {
    ASSERT_EQ(VxApp::getSamplePointAboutEntity(each.entity(), point), Velt::Ok);
    EXPECT_TRUE(each.contains(point));   // also if there is a hole in the middle of the face
  }
}

TEST(Queries, isoCurvesStopAtHoles)
{
  const BodyPtr body = bodyFrom(drilled());
  for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
  {
    VxGeVector3d normal;
    double u, v;
    std::vector<EDGE*> edges;
    // Only the top and the bottom have a normal along z. The outer sides and the wall of the hole
    // are skipped.
    if (!face.isPlanar(nullptr, &normal) || std::abs(normal.z) < 0.5)
      continue;
    // These are the parameters of the hole's centre. It lies on the surface of the face but not
    // within its borders.
    ASSERT_TRUE(face.paramOf({0, 0, normal.z > 0 ? 2.0 : 0.0}, u, v));
    ASSERT_EQ(VxApp::getIsoCurvesAtU(face.entity(), u, edges), Velt::Ok);
    // The hole takes 2 out of a width of 6, which leaves a piece of 2 on either side.
    EXPECT_EQ(edges.size(), 2u);
    EXPECT_NEAR(lengthOf(edges), 4, 1e-6);
    // Rounding may put the tangent line slightly inside or outside the hole. In all three cases it
    // must remain one edge, without a tiny gap or a split at the point of contact.
    for (double dip : {0.0, 1e-12, -1e-12})
    {
      ASSERT_EQ(VxApp::getIsoCurvesAtV(face.entity(), v + 1 + dip, edges), Velt::Ok);   // touches the hole
      EXPECT_EQ(edges.size(), 1u);
      EXPECT_NEAR(lengthOf(edges), 6, 1e-6);
    }
    // The list still holds the pointers that lengthOf has deleted. A call must replace them, even
    // if it finds nothing.
    EXPECT_EQ(VxApp::getIsoCurvesAtU(face.entity(), u + 100, edges), Velt::Ok);
    EXPECT_TRUE(edges.empty());   // outside the face
    ASSERT_EQ(VxApp::getIsoLinesAtUV(1, 3, face.entity(), edges), Velt::Ok);
    // One line runs in one direction and three in the other. The two through the middle lose 2 to
    // the hole, and the outer two keep their full 6.
    EXPECT_NEAR(lengthOf(edges), 4 + 4 + 6 + 6, 1e-6);
  }
  const BodyPtr ball = bodyFrom(BRepPrimAPI_MakeSphere(2).Shape());
  std::vector<EDGE*> edges;
  ASSERT_EQ(VxApp::getIsoLinesAtUV(4, 0, Topo::VxKelBody(ball.get()).getFaceAt(0).entity(), edges), Velt::Ok);
  EXPECT_EQ(edges.size(), 4u);
  // lengthOf measures straight from pole to pole, which is 4 for each of the four half circles.
  EXPECT_NEAR(lengthOf(edges), 16, 1e-6);   // half circles from pole to pole
}

TEST(Queries, commonPointsOfEdges)
{
  struct Case
  {
    TopoDS_Edge other;
    int count;
  };
  const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(gp_Pnt(-5, 0, 0), gp_Pnt(5, 0, 0)).Edge();
  // The line lies on the x axis from -5 to 5. The first circle crosses it at -2 and 2, the second
  // touches it at the origin, the third edge passes 1 above it, and the last one shares the
  // stretch from 3 to 5.
  const Case cases[] = {
    {BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 2)).Edge(), 2},
    {BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(gp_Pnt(0, 2, 0), gp::DZ()), 2)).Edge(), 1},
    {BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 1), gp_Pnt(0, 5, 1)).Edge(), 0},
    {BRepBuilderAPI_MakeEdge(gp_Pnt(3, 0, 0), gp_Pnt(9, 0, 0)).Edge(), 2},   // both ends of the common part
  };
  const BodyPtr body = bodyFrom(BRepBuilderAPI_MakeWire(line).Wire());
  const Topo::VxKelEdge edge = Topo::VxKelBody(body.get()).getEdges()[0];
  for (const Case& one : cases)
  {
    const BodyPtr with = bodyFrom(BRepBuilderAPI_MakeWire(one.other).Wire());
    const Topo::VxKelEdge other = Topo::VxKelBody(with.get()).getEdges()[0];
    CurveIntxnPtList list;
    // The return value is the number of common points, which the list then holds.
    ASSERT_EQ(Geom::intersectEdgeEdge(*edge.entity(), *other.entity(), list, Query::resabs()), one.count);
    for (int i = 0; i < list.count(); ++i)
    {
      const CurveIntxnPtList::Point& common = list.point(i);
      VxGePoint3d first, second;
      // The first parameter belongs to the first edge and the second to the other one. Both must
      // lead to the same point in space, so swapped parameters would show up here.
      EXPECT_NE(edge.evaluate(common.t1, first), -1);
      EXPECT_NE(other.evaluate(common.t2, second), -1);
      EXPECT_LT(first.distanceTo({common.x, common.y, common.z}), 1e-6);
      EXPECT_LT(second.distanceTo({common.x, common.y, common.z}), 1e-6);
    }
  }
  CurveIntxnPtList list;
  // The segment crosses the line at x = 1.
  EXPECT_EQ(Geom::intersectEdgeCurve(edge.entity(), VxGeLineSeg3d({1, -1, 0}, {1, 1, 0}), list, 1e-6), 1);
}

TEST(Queries, smoothChainsFollowTangents)
{
  // An extruded slot: two lines and two half circles. Each of its rims is a chain of four edges; vertical edges are
  // chains of one.
  BRepBuilderAPI_MakeWire wire;
  wire.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(-3, -1, 0), gp_Pnt(3, -1, 0)).Edge());
  // The arc runs counterclockwise from the first point to the second, so it bulges outwards and
  // continues the straight lines without a corner.
  wire.Add(
    BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(gp_Pnt(3, 0, 0), gp::DZ()), 1), gp_Pnt(3, -1, 0), gp_Pnt(3, 1, 0)).Edge());
  wire.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(3, 1, 0), gp_Pnt(-3, 1, 0)).Edge());
  wire.Add(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(gp_Pnt(-3, 0, 0), gp::DZ()), 1), gp_Pnt(-3, 1, 0), gp_Pnt(-3, -1, 0))
             .Edge());
  const BodyPtr slot =
    bodyFrom(BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(wire.Wire()).Face(), gp_Vec(0, 0, 2)).Shape());
  int rims = 0, alone = 0;
  for (const Topo::VxKelEdge& edge : Topo::VxKelBody(slot.get()).getEdges())
  {
    VxArray<EDGE*> chain;
    ASSERT_EQ(VxApp::getSmoothEdgeChain(edge.entity(), chain), Velt::Ok);
    // The question is put to every edge, not once per chain. Each of the eight rim edges must find
    // its whole rim, which makes 8 and not 2.
    rims += chain.length() == 4;
    alone += chain.length() == 1;
  }
  EXPECT_EQ(rims, 8);
  EXPECT_EQ(alone, 4);

  VxArray<EDGE*> low;
  const VxGePlane ground({0, 0, 0}, {0, 0, 1});
  // The vertical edges touch the plane with one end, but they do not lie on it and must not be
  // listed.
  Geom::getBodyEdgesOnPlane(slot.get(), &ground, low);
  EXPECT_EQ(low.length(), 4);
}

TEST(Queries, facesBesideAnEdge)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(2, 3, 4).Shape());
  for (const Topo::VxKelEdge& edge : Topo::VxKelBody(box.get()).getEdges())
  {
    const std::vector<Topo::VxKelFace> faces = edge.getFaces();
    ASSERT_EQ(faces.size(), 2u);
    VxGePoint3d starts[2], ends[2];
    for (int i = 0; i < 2; ++i)
    {
      VxGeVector3d out, in;
      bool reversed, closed;
      ASSERT_EQ(
        VxApp::getEdgeEndPoints(edge.entity(), faces[i].entity(), starts[i], ends[i], out, in, reversed, closed),
        Velt::Ok);
      EXPECT_FALSE(closed);
      // The tangent at the start has a length of 1. Multiplied by the length of a straight edge,
      // it must lead from one end to the other.
      EXPECT_LT((out * starts[i].distanceTo(ends[i]) - (ends[i] - starts[i])).length(), 1e-9);
      // The point of the face at the middle of the edge.
      double u, v;
      bool onEdge;
      VxGePoint3d point;
      // The middle of the edge is given on the neighbouring face, 1 - i, and its parameters on
      // face i are wanted. Both faces are named together with the same edge.
      ASSERT_EQ(VxApp::getParamOnAdjSurf(0, edge.getMidPoint(), edge.entity(), faces[1 - i].entity(), edge.entity(),
                                         faces[i].entity(), u, v, onEdge),
                Velt::Ok);
      ASSERT_EQ(faces[i].evaluate(u, v, point), 0);
      EXPECT_LT(point.distanceTo(edge.getMidPoint()), 1e-9);
      EXPECT_TRUE(onEdge);
    }
    // The same edge runs in opposite directions along both faces.
    EXPECT_TRUE(starts[0] == ends[1] && ends[0] == starts[1]);
    // Two faces agree in orientation if they run along their common edge in opposite directions. A
    // face compared with itself runs in the same direction twice, so the answer is false.
    EXPECT_TRUE(VxApp::isSameSurfaceOrientation(edge.entity(), faces[0].entity(), edge.entity(), faces[1].entity()));
    EXPECT_FALSE(VxApp::isSameSurfaceOrientation(edge.entity(), faces[0].entity(), edge.entity(), faces[0].entity()));
  }
}

TEST(Queries, gripsTakeNoLongerThanMidpointsOfEdges)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(1, 2, 3).Shape());
  const auto middles = [&] {
    for (const EDGE* edge : box->edges)
      Topo::VxKelEdge(edge).getMidPoint();
  };
  // The arrays are new in each run. Points from earlier runs would otherwise add to the cost of
  // the later ones.
  const auto grips = [&] {
    VxArray<VxGePoint3d> points;
    VxArray<int> modes;
    VxApp::getGripPoints(box.get(), points, modes);
  };
  EXPECT_TRUE(takesAtMost(5, grips, middles, 1000));
}

TEST(Queries, samplePointsOfParts)
{
  const BodyPtr cylinder = bodyFrom(BRepPrimAPI_MakeCylinder(2, 5).Shape()),
                ball = bodyFrom(BRepPrimAPI_MakeSphere(2).Shape());
  VxArray<VxGePoint3d> points;
  VxArray<int> modes;
  ASSERT_EQ(VxApp::getGripPoints(cylinder.get(), points, modes), Velt::Ok);
  EXPECT_EQ(points.length(), 4);   // the vertex and the centre of each of the two edges
  // The list is emptied so that the next count covers the ball alone.
  points.removeAll();
  ASSERT_EQ(VxApp::getGripPoints(ball.get(), points, modes), Velt::Ok);
  // A ball offers its centre and nothing else; its poles and its seam must not appear as grips.
  ASSERT_EQ(points.length(), 1);
  EXPECT_TRUE(points[0] == VxGePoint3d());

  const Topo::VxKelFace round = Topo::VxKelBody(ball.get()).getFaceAt(0);
  // The face of a ball made by the engine is a true sphere and has no control points. The list
  // must also lose the centre that it still holds.
  EXPECT_EQ(VxApp::getSurfaceControlPoints(round.entity(), points), Velt::NothingToOffer);
  EXPECT_EQ(points.length(), 0);
  const BodyPtr splines = bodyFrom(BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakeSphere(2).Shape(), true).Shape());
  const Topo::VxKelFace spline = Topo::VxKelBody(splines.get()).getFaceAt(0);
  EXPECT_TRUE(spline.isSpline());
  ASSERT_EQ(VxApp::getNURBSKnotPoints(spline.entity(), points), Velt::Ok);
  EXPECT_GT(points.length(), 4);
  // Knot points lie on the surface itself, so their distance from the centre is the radius.
  // Control points need not lie there, which is why just their number is checked below.
  for (const VxGePoint3d& point : points)
    EXPECT_NEAR(point.distanceTo(VxGePoint3d()), 2, 1e-9);
  ASSERT_EQ(VxApp::getSurfaceControlPoints(spline.entity(), points), Velt::Ok);
  EXPECT_GT(points.length(), 8);

  VxGePoint3d centre;
  // The loop has no filter. A seam along the side would have its centre 2 away from the axis and
  // fail, so the body must list the two rims alone.
  for (const Topo::VxKelEdge& rim : Topo::VxKelBody(cylinder.get()).getEdges())
  {
    ASSERT_EQ(VxApp::getCentroid(rim.entity(), centre), Velt::Ok);
    EXPECT_NEAR(std::hypot(centre.x, centre.y), 0, 1e-6);
  }
  EXPECT_EQ(VxApp::getCentroid(nullptr, centre), Velt::InvalidInput);
}

TEST(Queries, regionsAreOrientedAsOne)
{
  // Two squares in one plane with opposite normals.
  BRep_Builder builder;
  TopoDS_Compound both;
  builder.MakeCompound(both);
  for (double x : {0.0, 5.0})
  {
    // The second square steps back from x = 5 to 4, so its corners run clockwise while those of
    // the first run counterclockwise. That is what makes the normals opposite.
    const double step = x ? -1 : 1;
    BRepBuilderAPI_MakePolygon square(gp_Pnt(x, 0, 1), gp_Pnt(x + step, 0, 1), gp_Pnt(x + step, 1, 1), gp_Pnt(x, 1, 1),
                                      true);
    builder.Add(both, BRepBuilderAPI_MakeFace(square.Wire()).Face());
  }
  const BodyPtr region = bodyFrom(both);
  const auto normals = [&] {
    std::vector<double> all;
    for (const Topo::VxKelFace& face : Topo::VxKelBody(region.get()).getFaces())
    {
      VxGeVector3d normal;
      EXPECT_TRUE(face.getPlanarFaceNormal(normal));
      // Rounding leaves exactly 1 or -1, so that the lists can be compared with ==.
      all.push_back(std::round(normal.z));
    }
    return all;
  };
  const std::vector<Topo::VxKelFace> faces = Topo::VxKelBody(region.get()).getFaces();
  // Without opposite normals at the start, the checks below would prove nothing.
  ASSERT_EQ(normals()[0], -normals()[1]);
  const double first = normals()[0];
  // The first call adapts the second face to the first one.
  ASSERT_TRUE(Geom::orientRegionBody(region.get()));
  EXPECT_EQ(normals(), std::vector<double>({first, first}));
  // If the faces already agree, a further call turns the whole region over. It is therefore not
  // harmless to repeat it. The reversal afterwards brings back the first direction.
  ASSERT_TRUE(Geom::orientRegionBody(region.get()));
  EXPECT_EQ(normals(), std::vector<double>({-first, -first}));
  ASSERT_TRUE(Geom::reverseBodyFaceNormal(region.get()));
  VxGePoint3d origin;
  VxGeVector3d normal;
  ASSERT_EQ(Geom::getRegionOriginAndNormal(region.get(), origin, normal), 1);
  EXPECT_NEAR(normal.z, first, 1e-12);
  EXPECT_NEAR(origin.z, 1, 1e-12);
  // The faces are turned in place. The body keeps the same entities in the same order, so pointers
  // to them remain valid.
  EXPECT_TRUE(Topo::VxKelBody(region.get()).getFaces() == faces);

  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(1, 1, 1).Shape());
  // A solid is not a region. The calls refuse it, and the query for origin and normal returns 0
  // instead of 1.
  EXPECT_FALSE(Geom::orientRegionBody(box.get()));
  EXPECT_FALSE(Geom::reverseBodyFaceNormal(box.get()));
  EXPECT_EQ(Geom::getRegionOriginAndNormal(box.get(), origin, normal), 0);
}

TEST(Queries, interferenceNeedsCommonSpace)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(2, 2, 2).Shape());
  struct Case
  {
    TopoDS_Shape shape;
    bool interferes;
  };
  const Case cases[] = {
    {BRepPrimAPI_MakeBox(gp_Pnt(1, 1, 1), gp_Pnt(3, 3, 3)).Shape(), true},
    {BRepPrimAPI_MakeBox(gp_Pnt(2, 0, 0), gp_Pnt(3, 2, 2)).Shape(), false},   // side by side
    {BRepPrimAPI_MakeBox(gp_Pnt(5, 0, 0), gp_Pnt(6, 2, 2)).Shape(), false},
    {BRepPrimAPI_MakeSphere(gp_Pnt(1, 1, 1), 0.5).Shape(), true},                            // within
    {BRepPrimAPI_MakeSphere(gp_Pnt(3, 1, 1), 1).Shape(), false},                             // touches in a point
    {BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(1, 1, -5), gp::DZ()), 0.5, 10).Shape(), true},   // no vertex inside
  };
  for (const Case& one : cases)
  {
    const BodyPtr other = bodyFrom(one.shape);
    // The answer must not depend on the order of the bodies, so both orders are tried, also where
    // one body lies within the other.
    EXPECT_EQ(Analyze::interferesWith(box.get(), other.get()), one.interferes);
    EXPECT_EQ(Analyze::interferesWith(other.get(), box.get()), one.interferes);
  }
  EXPECT_FALSE(Analyze::interferesWith(box.get(), nullptr));
}

TEST(Queries, curvesProjectedOnBodies)
{
  // A step that is low at small x and high at large x.
  const BodyPtr step = bodyFrom(engineBoolean(Combine::unite, BRepPrimAPI_MakeBox(4, 4, 1).Shape(),
                                              BRepPrimAPI_MakeBox(gp_Pnt(2, 0, 0), gp_Pnt(4, 4, 3)).Shape())
                                  .shape);
  const BodyPtr line =
    bodyFrom(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Pnt(-1, 1, 9), gp_Pnt(9, 1, 9)).Edge()).Wire());
  for (bool swapped : {false, true})
  {
    ENTITY* result = nullptr;
    // The body and the curve may be passed in either order.
    ASSERT_EQ(VxApp::projectCurveOnBody(swapped ? line.get() : step.get(), swapped ? step.get() : line.get(),
                                        {0, 0, -1}, result),
              Velt::Ok);
    ASSERT_TRUE(result);
    double length = 0;
    for (const Topo::VxKelEdge& edge : Topo::VxKelBody(result).getEdges())
    {
      const VxGePoint3d middle = edge.getMidPoint();
      // The step is 1 high below x = 2 and 3 high above it. The line also passes over the bottom
      // at z = 0, which is hidden from above and must not receive a copy.
      EXPECT_NEAR(middle.z, middle.x < 2 ? 1 : 3, 1e-6);   // on top of the step, not on its bottom
      length += edge.getStartPoint().distanceTo(edge.getEndPoint());
    }
    // The line overhangs the step on both sides, and just the 4 units above it count. The upright
    // wall at x = 2 is parallel to the direction and adds no length.
    EXPECT_NEAR(length, 4, 1e-4);
    EXPECT_TRUE(Base::deleteEntity(result));
  }
  ENTITY* none = nullptr;
  // Moved along y at a height of 9, the line misses the step, whose top is at 3. That is a success
  // without a result, while a direction without length is an error.
  EXPECT_EQ(VxApp::projectCurveOnBody(step.get(), line.get(), {0, 1, 0}, none), Velt::Ok);
  EXPECT_EQ(none, nullptr);
  EXPECT_EQ(VxApp::projectCurveOnBody(step.get(), line.get(), {0, 0, 0}, none), Velt::InvalidInput);
}

// Projects a closed curve onto a ball. Its ends lie exactly above the ball's outline, so the extruded curve touches the
// ball there.
TEST(Queries, aLeafProjectedOnABall)
{
  constexpr double radius = 2.5;
  // Nine points at steps of 45 degrees, the last equal to the first, so the curve is closed. Every
  // second point is pulled in to 0.7. At x = 2.5 and -2.5 the points lie exactly above the outline
  // of the ball, while those at y = 3 and -3 lie beyond it.
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 9);
  for (int i = 0; i <= 8; ++i)
    points->SetValue(i + 1, gp_Pnt(radius * std::cos(i * M_PI_4) * (i % 2 ? 0.7 : 1),
                                   3 * std::sin(i * M_PI_4) * (i % 2 ? 0.7 : 1), 20));
  GeomAPI_Interpolate spline(points, false, 1e-7);
  spline.Perform();
  const Handle(Geom_BSplineCurve) leaf = spline.Curve();
  double length = 0;
  gp_Pnt before;
  bool wasAbove = false;
  constexpr int kSteps = 100000;
  for (int i = 0; i <= kSteps; ++i)
  {
    const double share = double(i) / kSteps;
    const gp_Pnt at = leaf->Value(leaf->FirstParameter() * (1 - share) + leaf->LastParameter() * share);
    // This is the square of the ball's height above the point. It is negative where the curve lies
    // outside the outline, so the height is limited to 0 before the root is taken.
    const double square = radius * radius - at.X() * at.X() - at.Y() * at.Y();
    const gp_Pnt there(at.X(), at.Y(), std::sqrt(std::max(square, 0.0)));
    const bool isAbove = square > 0;
    // A step counts if at least one of its ends lies above the ball, so the steps across the
    // outline are included. The first round has no point before it and adds nothing.
    length += i > 0 && (isAbove || wasAbove) ? there.Distance(before) : 0;
    before = there;
    wasAbove = isAbove;
  }
  for (const double distance : {0.0, 100.0, 3000.0})
  {
    const BodyPtr ball = bodyFrom(BRepPrimAPI_MakeSphere(radius).Shape()),
                  curve = bodyFrom(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(leaf).Edge()).Wire());
    // Both bodies move by the same vector, so the length from the loop above holds at each
    // distance.
    for (const BodyPtr* body : {&ball, &curve})
      ASSERT_TRUE(Base::transformBody(body->get(), VxGeMatrix3d::translation({distance, distance / 2, 0})));
    ENTITY* result = nullptr;
    ASSERT_EQ(VxApp::projectCurveOnBody(ball.get(), curve.get(), {0, 0, -1}, result), Velt::Ok);
    double laid = 0;
    // The edges are curved, so their length is integrated along the curve. The distance between
    // their ends would be too short.
    for (const TopoDS_Shape& edge : entitiesOf(shapeOf(result), TopAbs_EDGE))
      laid += GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(TopoDS::Edge(edge)));
    EXPECT_NEAR(laid, length, 1e-2) << distance;
    Base::deleteEntity(result);
  }
}

TEST(Queries, curvesProjectedOnManyParts)
{
  // Forty bars above a plate. Seen from above, the line lies on the bars, and on the plate between them.
  std::vector<TopoDS_Shape> parts = {BRepPrimAPI_MakeBox(gp_Pnt(0, 0, 0), gp_Pnt(400, 20, 2)).Shape()};
  // Each bar is 4 wide and the next one begins 9.9 further on. The last ends at 393.1, still above
  // the plate.
  for (int i = 0; i < 40; ++i)
    parts.push_back(BRepPrimAPI_MakeBox(gp_Pnt(3 + i * 9.9, 0, 5), gp_Pnt(7 + i * 9.9, 20, 7)).Shape());
  const BodyPtr bridge = bodyFrom(compoundOf(parts)), ball = bodyFrom(BRepPrimAPI_MakeSphere(5).Shape());
  const BodyPtr line =
    bodyFrom(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Pnt(-9, 3, 20), gp_Pnt(409, 3, 20)).Edge()).Wire());
  const BodyPtr ring = bodyFrom(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 2)).Edge()).Wire());
  const BodyPtr bar = bodyFrom(BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, -9, -20), gp::DY()), 1, 18).Shape());
  // Adds up the projected edges that start lower than the given height, and deletes the result. A
  // limit of 3 selects the plate, whose top is at 2, and leaves out the bars, whose tops are at 7.
  // A limit of 99 takes everything.
  const auto lengthOn = [](const BodyPtr& body, double below, const BodyPtr& curve) {
    ENTITY* result = nullptr;
    EXPECT_EQ(VxApp::projectCurveOnBody(body.get(), curve.get(), {0, 0, -1}, result), Velt::Ok);
    double length = 0;
    for (const TopoDS_Shape& edge : entitiesOf(shapeOf(result), TopAbs_EDGE))
      if (const BRepAdaptor_Curve curve(TopoDS::Edge(edge)); curve.Value(curve.FirstParameter()).Z() < below)
        length += GCPnts_AbscissaPoint::Length(curve);
    Base::deleteEntity(result);
    return length;
  };
  // The forty bars hide 40 * 4 = 160 of the plate's length of 400.
  EXPECT_NEAR(lengthOn(bridge, 3, line), 240, 1e-4);
  for (const char* place : {"near", "far"})
  {
    SCOPED_TRACE(place);
    EXPECT_NEAR(lengthOn(bridge, 99, line), 400, 1e-4);
    // At y = 3, the ball of radius 5 is cut along a circle of radius 4, whose upper half is 4 * pi
    // long.
    EXPECT_NEAR(lengthOn(ball, 99, line), 4 * M_PI, 1e-4) << "the upper half of a circle";
    // The bar covers the parts of the ring between x = -1 and 1, two arcs of 60 degrees. Both
    // begin and end where the round side of the bar stands upright, parallel to the direction of
    // projection.
    EXPECT_NEAR(lengthOn(bar, 99, ring), 6.394489, 1e-4) << "two arcs, of which each begins and ends at the side";
    // All bodies move together after the checks, so the second round repeats them far from the
    // origin and expects the same lengths.
    for (const BodyPtr* body : {&line, &ring, &bridge, &ball, &bar})
      ASSERT_TRUE(Base::transformBody(body->get(), VxGeMatrix3d::translation({1e6, -2e6, 0})));
  }
}
