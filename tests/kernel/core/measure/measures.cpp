// Boxes, areas, volumes, centres and moments against formulas.
#include "../kernelTest.h"

#include "costs.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "offset/offsets.h"
#include "shape/integration.h"
#include "shape/shapes.h"
#include "surf/loft.h"

#include "geEntities.h"

#include <BRepAlgoAPI_Common.hxx>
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
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRep_Builder.hxx>
#include <Geom2d_BezierCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_Hyperbola.hxx>
#include <Geom_Parabola.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>
#include <gp_Elips.hxx>
#include <gp_Quaternion.hxx>

#include <algorithm>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Turns the shape about an axis through the origin first and shifts it afterwards, so a body
// centred on the origin ends up centred at the shift vector. With the default angle of 0 the axis
// has no effect. The last argument of the transform makes it copy the geometry and rewrite its
// coordinates, instead of hanging a location on the shared original.
TopoDS_Shape moved(const TopoDS_Shape& shape, const gp_Vec& by, const gp_Dir& axis = gp::DZ(), double angle = 0)
{
  gp_Trsf turn, shift;
  turn.SetRotation(gp_Ax1(gp::Origin(), axis), angle);
  shift.SetTranslation(by);
  return BRepBuilderAPI_Transform(shape, shift * turn, true).Shape();
}

// One row of the table below: a shape with the values that the formulas give for it. The corners
// are the extremes of the shape itself, so a box that is widened by a tolerance does not match
// them.
struct Solid
{
  const char* name;
  TopoDS_Shape shape;
  double area, volume;
  gp_Pnt centre, low, high;
};

std::vector<Solid> solids()
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(2, 3, 4).Shape(), ball = BRepPrimAPI_MakeSphere(2).Shape();
  // The tube's centre line has a radius of 5 and the tube a radius of 1. Turned by 0.7 about x,
  // the centre line reaches 5 * cos(0.7), about 3.82, along y and 5 * sin(0.7), about 3.22, along
  // z. The tube adds 1 to both, while the reach along x remains 6.
  const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(5, 1).Shape();
  // The highest point of a tilted ring lies within its face, away from the seams.
  const double tilt = 0.7, across = 5 * std::cos(tilt) + 1, up = 5 * std::sin(tilt) + 1;
  // A slice of a ball has no poles. It reaches from one cut to the other, and is widest at the equator.
  const TopoDS_Shape slab = BRepPrimAPI_MakeBox(gp_Pnt(-5, -5, -1), gp_Pnt(5, 5, 1)).Shape();
  // Examples of the formulas: the cone has a slant of 5, so its area is 9 * pi + 15 * pi, and its
  // centre lies at a quarter of its height. The slice of the ball has a round side of 2 * pi * 2 *
  // 2 = 8 * pi and two discs whose squared radius is 4 - 1 = 3, which makes 14 * pi.
  return {
    {"box", box, 52, 24, {1, 1.5, 2}, {0, 0, 0}, {2, 3, 4}},
    {"box far away",
     moved(box, gp_Vec(1e6, 0, -1e6)),
     52,
     24,
     {1e6 + 1, 1.5, 2 - 1e6},
     {1e6, 0, -1e6},
     {1e6 + 2, 3, 4 - 1e6}},
    {"cylinder", BRepPrimAPI_MakeCylinder(2, 5).Shape(), 28 * M_PI, 20 * M_PI, {0, 0, 2.5}, {-2, -2, 0}, {2, 2, 5}},
    {"cone", BRepPrimAPI_MakeCone(3, 0, 4).Shape(), 24 * M_PI, 12 * M_PI, {0, 0, 1}, {-3, -3, 0}, {3, 3, 4}},
    {"ball", ball, 16 * M_PI, 32 * M_PI / 3, {0, 0, 0}, {-2, -2, -2}, {2, 2, 2}},
    {"turned ball",
     moved(ball, gp_Vec(1, 0, 0), gp_Dir(1, 2, 3), 1),
     16 * M_PI,
     32 * M_PI / 3,
     {1, 0, 0},
     {-1, -2, -2},
     {3, 2, 2}},
    {"ball of splines",
     BRepBuilderAPI_NurbsConvert(ball, true).Shape(),
     16 * M_PI,
     32 * M_PI / 3,
     {0, 0, 0},
     {-2, -2, -2},
     {2, 2, 2}},
    {"slice of a ball",
     BRepAlgoAPI_Common(ball, slab).Shape(),
     14 * M_PI,
     22 * M_PI / 3,
     {0, 0, 0},
     {-2, -2, -1},
     {2, 2, 1}},
    {"ring", ring, 20 * M_PI * M_PI, 10 * M_PI * M_PI, {0, 0, 0}, {-6, -6, -1}, {6, 6, 1}},
    {"tilted ring",
     moved(ring, gp_Vec(0, 0, 0), gp::DX(), tilt),
     20 * M_PI * M_PI,
     10 * M_PI * M_PI,
     {0, 0, 0},
     {-6, -across, -up},
     {6, across, up}},
  };
}

// The tolerance holds for each coordinate by itself, not for the distance between the points.
void expectNear(const VxGePoint3d& found, const gp_Pnt& expected, double tolerance)
{
  EXPECT_NEAR(found.x, expected.X(), tolerance);
  EXPECT_NEAR(found.y, expected.Y(), tolerance);
  EXPECT_NEAR(found.z, expected.Z(), tolerance);
}

}   // namespace

// The measuring calls get 0.001 as their last argument, yet the results are held to a far narrower
// 1e-7. A failed ASSERT ends the whole test, so the solids after that one in the table are not
// reached.
TEST(Measures, solidsFollowTheirFormulas)
{
  for (const Solid& solid : solids())
  {
    SCOPED_TRACE(solid.name);
    const BodyPtr body = bodyFrom(solid.shape);
    const Topo::VxKelBody view(body.get());
    double area = 0;
    VxGePoint3d centre, low, high;
    VxGeBoundBlock3d block;
    ASSERT_TRUE(Analyze::area(body.get(), area, 0.001));
    ASSERT_TRUE(view.getCentroid(centre, 0.001));
    ASSERT_TRUE(view.getBoundingBox(block));
    block.getMinMaxPoints(low, high);
    // Area and volume are compared relative to their size, centres and corners absolutely. For the
    // box at 1e6 that asks for about thirteen correct digits, so sums taken about the origin would
    // have little room for rounding.
    EXPECT_NEAR(area, solid.area, 1e-7 * solid.area);
    EXPECT_NEAR(view.getVolume(0.001), solid.volume, 1e-7 * solid.volume);
    expectNear(centre, solid.centre, 1e-7);
    expectNear(low, solid.low, 1e-7);
    expectNear(high, solid.high, 1e-7);
  }
}

// The parameter moves very slowly along this curve at one place, and the curve turns sharply at others.
TEST(Measures, sidesOverUnevenCurves)
{
  // The first and last poles keep their default, the origin. The curve is therefore closed, and a
  // single edge forms the whole outline.
  TColgp_Array1OfPnt poles(1, 5);
  poles(2) = {0, -10, 0};
  poles(3) = {50, 50, 0};
  poles(4) = {-10, 0, 0};
  const Handle(Geom_BezierCurve) curve = new Geom_BezierCurve(poles);
  const TopoDS_Wire outline = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(curve).Edge());
  const TopoDS_Shape wall = BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline, true), gp_Vec(0, 0, 10)).Shape();

  // The reference values come from a fine polygon along the curve, because its length has no
  // simple formula.
  constexpr int kSteps = 100000;
  double girth = 0, ground = 0;
  for (int i = 0; i < kSteps; ++i)
  {
    const gp_Pnt from = curve->Value(double(i) / kSteps), to = curve->Value(double(i + 1) / kSteps);
    girth += from.Distance(to);
    // This is the signed area of the triangle between the origin and one step. The sum is negative
    // if the curve runs clockwise, hence the absolute values below.
    ground += (from.X() * to.Y() - to.X() * from.Y()) / 2;
  }
  // The side wall is the outline times the height of 10. The bottom and the top add the enclosed
  // area twice.
  EXPECT_NEAR(areaOf(wall), 10 * girth + 2 * std::abs(ground), 1e-5);
  EXPECT_NEAR(volumeOf(wall), 10 * std::abs(ground), 1e-5);
}

// Far from the origin, the engine sometimes fits a pcurve that winds around the surface hundreds of times.
TEST(Measures, windingPcurvesAreIntegratedQuickly)
{
  constexpr double kTurns = 500;
  TColgp_Array1OfPnt2d poles(1, 3);
  // At its middle parameter, a quadratic Bezier curve takes half of its middle pole. This one thus
  // gets to about 2 * pi * 500 in both directions, which is 500 turns, and comes back. It starts
  // at (0, 0) and ends at (3, 0), two corners of the face in parameter space.
  poles(2) = {4 * M_PI * kTurns, 4 * M_PI * kTurns};
  poles(3) = {3, 0};
  const TopoDS_Face face = BRepBuilderAPI_MakeFace(new Geom_ToroidalSurface(gp_Ax3(), 5, 1), 0, 3, 0, 1, 1e-7);
  const TopoDS_Edge border = TopoDS::Edge(entitiesOf(face, TopAbs_EDGE)[0]);
  BRep_Builder().UpdateEdge(border, new Geom2d_BezierCurve(poles), face, 1e-7);
  // A Bezier curve is defined from 0 to 1, so the edge needs that range on this face to run along
  // the whole new pcurve.
  BRep_Builder().Range(border, face, 0, 1);

  int samples = 0;
  // Counting the samples instead of the time makes the result independent of the machine. The
  // limit of 10000 leaves fewer than 20 samples for each of the 500 turns. The value of the
  // integral is not checked, as such a border encloses no sensible area.
  integrate(face, [&](const gp_Pnt&, const gp_Vec&, double) { ++samples; });
  EXPECT_LT(samples, 10000);
}

// The inner edges were fitted, so they run a tiny distance beside the line at which the integral over their face
// begins. The strip between them must not take long.
TEST(Measures, hollowedLoftsTakeNoLongerThanTheirWallsNeed)
{
  const auto circle = [](double z, double radius) -> TopoDS_Shape {
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2({0, 0, z}, gp::DZ()), radius)).Edge()).Wire();
  };
  LoftOptions solid;
  solid.solid = true;
  const TopoDS_Shape column = loft({{circle(0, 5), {}}, {circle(10, 4), {}}}, solid).shape;
  const std::vector<TopoDS_Shape> faces = entitiesOf(column, TopAbs_FACE);
  // The top is the face that lies entirely near z = 10. The side and the bottom both begin at z =
  // 0, so their boxes start far below the limit.
  const auto top = std::find_if(faces.begin(), faces.end(),
                                [](const TopoDS_Shape& face) { return boxOf(face).CornerMin().Z() > 9.9; });
  const Outcome cup = shellBody(column, {*top}, -0.5);
  ASSERT_EQ(cup.status, Velt::Ok) << cup.why;
  // The volume of the plain column serves as the yardstick, so the limit scales with the speed of
  // the machine.
  EXPECT_TRUE(takesAtMost(
    50, [&] { volumeOf(cup.shape); }, [&] { volumeOf(column); }, 5));
}

// Edges that end beside their vertex, at a corner where both sides of the face are almost tangent to each other. The small gap must
// hardly change the area.
TEST(Measures, gapsBesideNarrowCorners)
{
  // The corner at (5.1, 5.1) lies just outside the straight line from (10, 0) to (0, 10), so the
  // two sides that meet there run almost in one line. The four corners enclose (10 * 5.1 + 5.1 *
  // 10) / 2 = 51.
  TColgp_Array2OfPnt corners(1, 2, 1, 2);
  corners(1, 1) = {0, 0, 0};
  corners(2, 1) = {10, 0, 0};
  corners(1, 2) = {0, 10, 0};
  corners(2, 2) = {5.1, 5.1, 0};
  const TopoDS_Face face = BRepBuilderAPI_MakeFace(new Geom_BezierSurface(corners), 0, 1, 0, 1, 1e-7);
  const BRep_Builder builder;
  constexpr double tolerance = 0.3;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), face, first, last);
    // This picks the side at v = 1. Its new pcurve rises by 0.01 over the width of the face, so it
    // ends about 0.07 beside the corner in space, within the tolerance of 0.3.
    if (pcurve->Value((first + last) / 2).Y() == 1)
      builder.UpdateEdge(TopoDS::Edge(edge), new Geom2d_Line({0, 1}, gp_Dir2d(1, 0.01)), face, tolerance);
  }
  // The corner at (5.1, 5.1) is the one vertex with both coordinates above 5. It moves by about
  // 0.21, also within the tolerance, so that neither side ends exactly at its vertex any more.
  for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
    if (const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(vertex)); point.X() > 5 && point.Y() > 5)
      builder.UpdateVertex(TopoDS::Vertex(vertex), point.Translated(gp_Vec(0.15, 0.15, 0)), tolerance);
  EXPECT_NEAR(areaOf(face), 51, 0.5);
}

TEST(Measures, boxesInOtherCoordinateSystems)
{
  // A cube that stands on a vertex is as high as its diagonal. In a coordinate system along its edges, the box is the
  // cube itself.
  const gp_Dir corner(1, 1, 1);
  gp_Trsf turn;
  // This is the shortest turn that takes the cube's diagonal to the z axis. The cube keeps one
  // vertex at the origin, and the opposite one ends up at a height of the square root of 3.
  turn.SetRotation(gp_Quaternion(gp_Vec(corner), gp_Vec(gp::DZ())));
  const BodyPtr body = bodyFrom(BRepBuilderAPI_Transform(BRepPrimAPI_MakeBox(1, 1, 1).Shape(), turn, true).Shape());
  VxGeBoundBlock3d block;
  VxGePoint3d low, high;
  ASSERT_TRUE(Analyze::boundingBox(body.get(), block));
  block.getMinMaxPoints(low, high);
  EXPECT_NEAR(high.z - low.z, std::sqrt(3), 1e-9);

  // The inverse of a rotation is its transpose, so rows and columns are swapped here. The indices
  // of gp_Trsf begin at 1, those of this matrix at 0.
  VxGeMatrix3d back;
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column)
      back(row, column) = turn.Value(column + 1, row + 1);
  // The shift acts after the turn, so the box must begin at x = 10. This also settles the
  // direction of the matrix: it leads from the body's coordinates to those of the box.
  back(0, 3) = 10;
  ASSERT_TRUE(Analyze::boundingBox(body.get(), block, true, &back));
  block.getMinMaxPoints(low, high);
  expectNear(low, {10, 0, 0}, 1e-9);
  expectNear(high, {11, 1, 1}, 1e-9);
}

// The highest point of a round face may lie anywhere: beside a pole, a seam, or between the samples.
TEST(Measures, boxesOfTurnedRoundBodies)
{
  const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(2).Shape(), ring = BRepPrimAPI_MakeTorus(5, 1).Shape();
  // Axis and angle follow from the counter, so each run meets the same 60 attitudes and a failure
  // can be repeated. The first round leaves the bodies unturned.
  for (int i = 0; i < 60; ++i)
  {
    const gp_Dir axis(std::sin(7 * i), std::cos(5 * i), std::sin(3 * i + 1));
    const double angle = 0.1 * i;
    // The coordinates of this direction are the cosines between the body's own axis and the x, y
    // and z axes. They suffice to calculate the box.
    const gp_Dir up = gp::DZ().Rotated(gp_Ax1(gp::Origin(), axis), angle);
    const BodyPtr bodies[] = {bodyFrom(moved(ball, {}, axis, angle)), bodyFrom(moved(ring, {}, axis, angle))};
    for (const BodyPtr& body : bodies)
    {
      const bool isRing = body == bodies[1];
      // A circle of radius 5 reaches 5 * sqrt(1 - c * c) along a direction whose cosine with the
      // circle's axis is c, and the tube adds 1. For c = 0 that is 6, for c = 1 just 1. Rounding
      // can push c slightly past 1, so the root's argument is kept from going negative.
      const auto reach = [&](double along) { return isRing ? 5 * std::sqrt(std::max(0.0, 1 - along * along)) + 1 : 2; };
      const gp_Pnt high(reach(up.X()), reach(up.Y()), reach(up.Z()));
      VxGeBoundBlock3d block;
      VxGePoint3d low, top;
      ASSERT_TRUE(Topo::VxKelBody(body.get()).getBoundingBox(block));
      block.getMinMaxPoints(low, top);
      SCOPED_TRACE(i);
      expectNear(top, high, 1e-6);
      // Both bodies are symmetric about the origin, so the low corner is the high one mirrored at
      // that point.
      expectNear(low, high.Transformed([] {
        gp_Trsf flip;
        flip.SetMirror(gp::Origin());
        return flip;
      }()),
                 1e-6);
    }
  }
}

TEST(Measures, boxesHoldPartsOfConics)
{
  // The conics lean by 45 degrees so that their extremes lie between the ends of the edge. Along
  // the parabola, x is (t * t / 2 - t) / sqrt(2), which is smallest at t = 1, and z is largest at
  // t = -1. A box around the two end points would miss both.
  const gp_Ax2 leaning(gp::Origin(), gp::DY(), gp_Dir(1, 0, -1));
  for (const Handle(Geom_Curve) & curve :
       {Handle(Geom_Curve)(new Geom_Parabola(leaning, 0.5)), Handle(Geom_Curve)(new Geom_Hyperbola(leaning, 2, 1))})
  {
    const Bnd_Box box = boxOf(BRepBuilderAPI_MakeEdge(curve, -2, 1.5));
    for (double t = -2; t <= 1.5; t += 0.1)
      EXPECT_FALSE(box.IsOut(curve->Value(t))) << t;
  }
}

TEST(Measures, momentsOfSolidsAndSheets)
{
  const BodyPtr box = bodyFrom(BRepPrimAPI_MakeBox(2, 3, 4).Shape());
  BODY* bodies[] = {box.get()};
  double area = 0, volume = 0;
  VxGePoint3d centre;
  VxGeVector3d moments, products, principal, axes[3];
  ASSERT_TRUE(Analyze::massProps(bodies, 1, area, volume, centre, moments, products, principal, axes, 0.001));
  // Moments and products refer to the origin, where the box has a corner, and the volume of 24
  // serves as its mass. The moment about x is 24 * 25 / 3 = 200.
  EXPECT_NEAR(moments.x, 24 * (9 + 16) / 3.0, 1e-9);
  EXPECT_NEAR(moments.y, 24 * (4 + 16) / 3.0, 1e-9);
  EXPECT_NEAR(moments.z, 24 * (4 + 9) / 3.0, 1e-9);
  EXPECT_NEAR(products.x, 24 * 1 * 1.5, 1e-9);   // xy
  EXPECT_NEAR(products.y, 24 * 1 * 2, 1e-9);     // xz
  EXPECT_NEAR(products.z, 24 * 1.5 * 2, 1e-9);   // yz
  // The principal moments refer to the centre of mass instead, hence the divisor of 12: about x it
  // is 24 * 25 / 12 = 50.
  EXPECT_NEAR(principal.x, 24 * (9 + 16) / 12.0, 1e-9);
  EXPECT_NEAR(principal.z, 24 * (4 + 9) / 12.0, 1e-9);
  EXPECT_TRUE(axes[0] == VxGeVector3d::kXAxis && axes[1] == VxGeVector3d::kYAxis && axes[2] == VxGeVector3d::kZAxis);

  // Two planar sheets: a right triangle, and its copy beside it.
  BRepBuilderAPI_MakePolygon border;
  for (const gp_Pnt& corner : {gp_Pnt(0, 0, 0), gp_Pnt(3, 0, 0), gp_Pnt(0, 4, 0)})
    border.Add(corner);
  border.Close();
  const TopoDS_Shape triangle = BRepBuilderAPI_MakeFace(border.Wire()).Face();
  const BodyPtr one = bodyFrom(triangle), other = bodyFrom(moved(triangle, gp_Vec(10, 0, 0)));
  BODY* sheets[] = {one.get(), other.get()};
  // Sheets have no volume, so their area takes the place of the mass. The triangles have 6 each,
  // and their centres at x = 1 and x = 11 give a common centre at 6.
  ASSERT_TRUE(Analyze::massProps(sheets, 2, area, volume, centre, moments, products, principal, axes, 0.001));
  EXPECT_NEAR(area, 12, 1e-9);
  EXPECT_EQ(volume, 0);
  expectNear(centre, {6, 4 / 3.0, 0}, 1e-9);
  // About its base of 3, a triangle with a height of 4 has a moment of 3 * 64 / 12 = 16, and there
  // are two of them.
  EXPECT_NEAR(moments.x, 2 * 3 * 64 / 12.0, 1e-9);
  // The third axis is normal to the sheets, but it may point either way.
  EXPECT_NEAR(std::abs(axes[2].z), 1, 1e-9);
  double length = 0;
  ASSERT_TRUE(Analyze::length(one.get(), length));
  EXPECT_NEAR(length, 12, 1e-9);

  // The moments of a small body far from the origin are exact.
  const gp_Vec site(512345.678, 5123456.789, 0);
  // About the origin, the moments of this cube are near 2.6e13, where neighbouring doubles lie
  // 0.004 apart. Subtracting the part that is due to the distance would drown the expected 1/6, so
  // the integral must be taken near the body.
  const BodyPtr part = bodyFrom(moved(BRepPrimAPI_MakeBox(1, 1, 1).Shape(), site));
  bodies[0] = part.get();
  ASSERT_TRUE(Analyze::massProps(bodies, 1, area, volume, centre, moments, products, principal, axes, 0.001));
  EXPECT_NEAR(principal.x, 1 / 6.0, 1e-6);
  EXPECT_NEAR(principal.z, 1 / 6.0, 1e-6);

  // The moments of a revolved knob are exact, although the second body lies far away from it.
  const gp_Elips outline(gp_Ax2(gp::Origin(), gp::DY(), gp::DZ()), 2, 1);
  // The arc runs from (0, 0, 2) to (0, 0, -2), and a straight edge on the axis closes it.
  // Revolved, it becomes an ellipsoid with half axes of 1, 1 and 2.
  const TopoDS_Wire half = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(outline, 0, M_PI),
                                                   BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, -2), gp_Pnt(0, 0, 2)));
  const BodyPtr knob = bodyFrom(BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(half), gp::OZ()).Shape()),
                weight = bodyFrom(moved(BRepPrimAPI_MakeBox(2, 2, 2).Shape(), gp_Vec(99, -1, -1)));
  BODY* lever[] = {knob.get(), weight.get()};
  ASSERT_TRUE(Analyze::massProps(lever, 2, area, volume, centre, moments, products, principal, axes, 0.001));
  // The ellipsoid's volume is 8 * pi / 3, and its moment about x is that times (1 + 4) / 5. The
  // weight is centred at (100, 0, 0), on the x axis, so its distance adds nothing to its own 8 * 8
  // / 12.
  EXPECT_NEAR(moments.x, 8 * M_PI / 3 * (1 + 4) / 5 + 8 * 8 / 12.0, 1e-6);

  // A missing body makes the calls return false.
  bodies[0] = nullptr;
  EXPECT_FALSE(Analyze::massProps(bodies, 1, area, volume, centre, moments, products, principal, axes, 0.001));
  EXPECT_FALSE(Analyze::area(nullptr, area, 0.001));
}
