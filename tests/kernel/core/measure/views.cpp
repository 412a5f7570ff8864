// Tests for evaluating faces and edges: points, normals, tangents and parameters.
#include "drilled.h"

#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"

#include "geCurveBase.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <gp_Circ.hxx>

#include <functional>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

// Builds bodies with the modelling kernel and reads them through the face and edge views,
// comparing results with values known from geometry. Faces are evaluated at parameters, turned
// back from points into parameters, and checked for normals, loops and behaviour after a move;
// edges are checked for tangents, curvature and distances. The views are made from a raw pointer
// to the body, so each test keeps its BodyPtr in scope while it uses them. Evaluation returns the
// number of derivatives it delivered, or -1 on failure.
TEST(FaceView, normalsPointOutAndParametersComeBack)
{
  struct Case
  {
    const char* name;
    TopoDS_Shape shape;
    // Gives the exact unit normal out of the solid at a point of its surface.
    std::function<VxGeVector3d(const VxGePoint3d&)> outward;
  };
  const auto fromOrigin = [](const VxGePoint3d& p) { return (p - VxGePoint3d()).normal(); };
  const Case cases[] = {
    {"ball", BRepPrimAPI_MakeSphere(2).Shape(), fromOrigin},
    {"ball of splines", BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakeSphere(2).Shape(), true).Shape(), fromOrigin},
    {"ring", BRepPrimAPI_MakeTorus(5, 1).Shape(),
     [](const VxGePoint3d& p) {
       // Dropping z gives the direction to the nearest point of the tube's middle circle, of
       // radius 5. For (6, 0, 0) that point is (5, 0, 0) and the normal is (1, 0, 0).
       const VxGeVector3d out(p.x, p.y, 0);
       return (p - (VxGePoint3d() + out.normal() * 5)).normal();
     }},
  };
  for (const Case& one : cases)
  {
    SCOPED_TRACE(one.name);
    const BodyPtr body = bodyFrom(one.shape);
    const Topo::VxKelFace face = Topo::VxKelBody(body.get()).getFaceAt(0);
    VxGeInterval us, vs;
    ASSERT_EQ(VxApp::surfaceGetParamRange(face.entity(), us, vs), Velt::Ok);
    // Share 0 tests the borders of the range: the seams, and in V a pole of the ball, where the
    // derivative along U vanishes but a normal is still required.
    for (double shareU : {0.0, 0.13, 0.5, 0.9})
      for (double shareV : {0.0, 0.2, 0.77})
      {
        const double u = us.lowerBound() + shareU * us.length(), v = vs.lowerBound() + shareV * vs.length();
        VxGePoint3d point, again;
        VxGeVector3d normal, there;
        std::vector<VxGeVector3d> slopes;
        // Two orders of derivatives on a surface make 2 first and 3 second ones, hence 5.
        ASSERT_EQ(face.evaluate(u, v, point, &slopes, 2), 5);
        ASSERT_TRUE(face.evalNormal(u, v, normal));
        EXPECT_LT((normal - one.outward(point)).length(), 1e-6);
        double backU, backV;
        ASSERT_TRUE(face.paramOf(point, backU, backV));
        ASSERT_NE(face.evaluate(backU, backV, again), -1);
        // Points are compared instead of parameters, because at a pole or on a seam several
        // parameters stand for the same point.
        EXPECT_LT(point.distanceTo(again), 1e-6);
        VxGePoint3d foot;
        // A point lifted off the surface along its normal must fall back to where it started, with
        // the same normal.
        ASSERT_TRUE(face.evalNormalAtPoint(point + normal * 0.3, there, &foot));
        EXPECT_LT(foot.distanceTo(point), 1e-6);
        EXPECT_LT((there - normal).length(), 1e-5);
      }
    VxGePoint3d outside;
    // Past the end of the V range, evaluation has to fail unless the surface is periodic in V. The
    // ring goes round in V as well and accepts the value; the ball does not.
    EXPECT_EQ(face.evaluate(us.lowerBound(), vs.upperBound() + 1, outside) == -1, face.getPeriodV() == 0);
  }
}

TEST(FaceView, facesOfADrilledBox)
{
  const BodyPtr body = bodyFrom(drilled());
  int holes = 0, flat = 0;
  for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
  {
    VxGePoint3d point, centre;
    VxGeVector3d normal;
    EXPECT_TRUE(face.getSnapCenter(centre));
    // For flat faces this call also fills in the point and normal that the checks below use.
    if (face.isPlanar(&point, &normal))
    {
      ++flat;
      // Seen from (0, 0, 1) inside the box, every flat face must lie on the side its normal points
      // to; a flipped normal would make the product negative.
      EXPECT_GT((point - VxGePoint3d(0, 0, 1)).dotProduct(normal), 0.5);
      if (std::abs(normal.z) > 0.5)
      {
        EXPECT_FALSE(face.contains(VxGePoint3d(0, 0, point.z)));   // in the hole
        EXPECT_TRUE(face.contains(VxGePoint3d(2, 0, point.z)));
        // The centre to snap to is that of the whole face, even though it lies in the hole and so
        // off the face.
        EXPECT_LT(centre.distanceTo(VxGePoint3d(0, 0, point.z)), 1e-9);
      }
      continue;
    }
    ++holes;
    ASSERT_TRUE(face.evalNormalAtPoint(VxGePoint3d(0.9, 0, 1), normal));
    EXPECT_LT((normal + VxGeVector3d::kXAxis).length(), 1e-9);   // in a hole, outwards means towards its axis
    EXPECT_LT(centre.distanceTo(VxGePoint3d(0, 0, 1)), 1e-9);
    EXPECT_TRUE(face.isClosedInU());
    EXPECT_FALSE(face.isClosedInV());
    EXPECT_NEAR(face.getPeriodU(), 2 * M_PI, 1e-12);
    EXPECT_EQ(face.getPeriodV(), 0);
  }
  // Without these totals, the test would also pass if faces were absent from the list. Six sides
  // of the box and one wall of the hole are expected.
  EXPECT_EQ(holes, 1);
  EXPECT_EQ(flat, 6);
}

TEST(FaceView, curvesOfLoopsFollowEachOther)
{
  const BodyPtr body = bodyFrom(drilled());
  for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
  {
    std::vector<std::vector<VxGeCurve3d*>> loops;
    ASSERT_TRUE(face.getCurvesLoops(loops));
    ASSERT_EQ(loops.size(), face.getLoops().size());
    for (const std::vector<VxGeCurve3d*>& loop : loops)
      for (size_t i = 0; i < loop.size(); ++i)
      {
        VxGePoint3d end, start;
        // The remainder makes the last curve meet the first, so loops must also close. A loop of a
        // single closed curve is compared with itself.
        ASSERT_TRUE(loop[i]->hasEndPoint(end) && loop[(i + 1) % loop.size()]->hasStartPoint(start));
        EXPECT_TRUE(end == start);
      }
    // The caller owns the curves. They are deleted in a pass of their own because the checks above
    // read each curve together with its successor.
    for (const std::vector<VxGeCurve3d*>& loop : loops)
      for (VxGeCurve3d* curve : loop)
        delete curve;
  }
}

TEST(FaceView, parametersStayWithMovedFaces)
{
  const BodyPtr body = bodyFrom(BRepPrimAPI_MakeCone(3, 1, 4).Shape());
  const VxGeMatrix3d turn = VxGeMatrix3d::rotation(1, VxGeVector3d(1, 2, 3), VxGePoint3d(4, 0, 0));
  // The views are fetched once and must stay valid while the body moves under them. The body turns
  // once more for each face, so the point before is taken anew in every round.
  for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
  {
    VxGeInterval us, vs;
    ASSERT_EQ(VxApp::surfaceGetParamRange(face.entity(), us, vs), Velt::Ok);
    const double u = us.lowerBound() + 0.3 * us.length(), v = vs.lowerBound() + 0.6 * vs.length();
    VxGePoint3d before, after;
    ASSERT_EQ(face.evaluate(u, v, before), 0);
    ASSERT_TRUE(Base::transformBody(body.get(), turn));
    ASSERT_EQ(face.evaluate(u, v, after), 0);
    // The same u and v must name the same spot of the material, which means the old point carried
    // along by the turn.
    EXPECT_LT(after.distanceTo(turn * before), 1e-9);
  }
}

TEST(EdgeView, arcsAndLines)
{
  BRepBuilderAPI_MakeWire wire;
  // A quarter circle from (2, 0, 0) to (0, 2, 0), where the straight edge begins. The checks below
  // rely on the edges coming back in this order.
  wire.Add(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 2), 0, M_PI / 2).Edge());
  wire.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(0, 2, 0), gp_Pnt(-5, 2, 0)).Edge());
  const BodyPtr body = bodyFrom(wire.Wire());
  const std::vector<Topo::VxKelEdge> edges = Topo::VxKelBody(body.get()).getEdges();
  ASSERT_EQ(edges.size(), 2u);

  VxGeVector3d curvature;
  EXPECT_LT((edges[0].getStartTangent(false, &curvature) - VxGeVector3d(0, 1, 0)).length(), 1e-12);
  // Towards the centre, with a length of 1 / radius.
  EXPECT_LT((curvature - VxGeVector3d(-0.5, 0, 0)).length(), 1e-12);
  EXPECT_LT((edges[1].getStartTangent(false, &curvature) - VxGeVector3d(-1, 0, 0)).length(), 1e-12);
  EXPECT_EQ(curvature.length(), 0);
  EXPECT_TRUE(edges[0].getEndPoint() == edges[1].getStartPoint());
  EXPECT_LT(edges[0].getMidPoint().distanceTo(VxGePoint3d(std::sqrt(2), std::sqrt(2), 0)), 1e-12);

  VxGePoint3d point;
  double t, distance;
  std::vector<VxGeVector3d> slopes;
  ASSERT_TRUE(edges[0].distance(VxGePoint3d(5, 5, 0), distance, point));
  // The point (5, 5, 0) is sqrt(50) from the centre, so about 5.07 remain to the arc of radius 2.
  EXPECT_NEAR(distance, std::sqrt(50) - 2, 1e-9);
  ASSERT_TRUE(edges[0].paramOf(point, t, 0));
  EXPECT_EQ(edges[0].evaluate(t, point, &slopes, 3), 3);
  // The arc's parameter is its angle, so the first derivative is as long as the radius.
  EXPECT_NEAR(slopes[0].length(), 2, 1e-9);
  // The arc's range ends at pi / 2, so 10 lies outside it and is refused.
  EXPECT_EQ(edges[0].evaluate(10, point), -1);
  EXPECT_FALSE(edges[0].paramOf(VxGePoint3d(5, 5, 0), t, 0));

  // The perpendicular foot on a straight edge may lie beyond its end, but the nearest point may not.
  ASSERT_TRUE(edges[1].getPerpPoint(VxGePoint3d(3, 7, 0), point, t));
  EXPECT_LT(point.distanceTo(VxGePoint3d(3, 2, 0)), 1e-9);
  // The line is extended to (3, 2, 0) for the foot, but the edge only covers x from -5 to 0, so
  // the nearest point is its start at (0, 2, 0).
  ASSERT_TRUE(Geom::getClosestPointOnEdge(VxGePoint3d(3, 7, 0), edges[1].entity(), point, t));
  EXPECT_LT(point.distanceTo(VxGePoint3d(0, 2, 0)), 1e-9);

  // An edge view with a body but no edge behind it has to report failure from its queries.
  const Topo::VxKelEdge none(body.get());
  EXPECT_FALSE(none.distance(point, distance, point));
  EXPECT_EQ(none.evaluate(0, point), -1);
}
