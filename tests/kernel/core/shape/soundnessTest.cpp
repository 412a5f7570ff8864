/*
 * Tests two kinds of check. flawOf looks for damage in the faces of a shape, such as loops that
 * cross, borders that do not close or edges that do not fit their vertices, and returns a text
 * that is empty for a sound shape. crossesItself and facesCollide look for faces that run through
 * each other, which flawOf does not report. Most tests pair a sound shape with one that is barely
 * wrong, so that a check that is too strict fails as well as one that is too lax. Some also
 * compare running times, to show that shortcuts take effect.
 */
#include "../surf/profiles.h"
#include "costs.h"

#include "mesh/meshing.h"
#include "rebuild/collisions.h"
#include "relocation.h"
#include "shape/polygons.h"
#include "shape/soundness.h"
#include "solid/primitives.h"
#include "surf/hostCurves.h"
#include "surf/loft.h"

#include "geCurve.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Builder.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <gp_Cylinder.hxx>

#include <functional>

namespace kel::test {
namespace {

// The circle runs counterclockwise as seen from above, as an outline does. Callers have to reverse
// it for a hole.
TopoDS_Shape circleAt(double x, double y, double radius)
{
  return circle(radius, gp_Ax2(gp_Pnt(x, y, 0), gp::DZ()));
}

// The check may skip what is known to be sound in the old plate, but it must find every flaw that a further hole causes.
TEST(Soundness, OneMoreHoleInAPlateWithMany)
{
  const Handle(Geom_Plane) plane = new Geom_Plane(gp::XOY());
  TopoDS_Face plate = BRepBuilderAPI_MakeFace(plane, TopoDS::Wire(circleAt(0, 0, 100)), true).Face();
  const BRep_Builder builder;
  // The centres form a grid of 7 by 7 with steps of 10: i = 0 gives (-30, -30) and i = 48 gives
  // (30, 30).
  for (int i = 0; i < 49; ++i)
    builder.Add(plate, circleAt(10 * (i % 7 - 3), 10 * (i / 7 - 3), 2).Reversed());
  ASSERT_EQ(flawOf(plate, {}), "");

  // The holes have a radius of 2. At (5, 5) the nearest centres are about 7.07 away, more than the
  // 4 that two radii need, while at (3, 0) the distance of 3 makes the circles cross.
  const struct
  {
    const char* name;
    double x, y, radius;
    bool sound;
  } cases[] = {
    {"clear of all", 5, 5, 2, true},      {"crosses a hole", 3, 0, 2, false},       {"inside a hole", 20, 20, 1, false},
    {"around a hole", -30, 30, 4, false}, {"crosses the outline", 99, 0, 3, false},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    // Starts from the bare surface and adds the plate's own wires, not copies. So each case has
    // one further hole, and the old loops can be recognised as those of the plate.
    TopoDS_Shape drilled = plate.EmptyCopied();
    for (const TopoDS_Shape& wire : entitiesOf(plate, TopAbs_WIRE))
      builder.Add(drilled, wire);
    builder.Add(drilled, circleAt(c.x, c.y, c.radius).Reversed());
    // The plate is passed as already checked here and left out below. Both ways must lead to the
    // same verdict.
    EXPECT_EQ(flawOf(drilled, {plate}).empty(), c.sound);
    EXPECT_EQ(flawOf(drilled, {}).empty(), c.sound);
  }
}

// Faces whose loops cross or lie outside each other. The engine's own check accepts them, or does not report what it has found.
TEST(Soundness, LoopsThatCrossOrLieOutsideEachOther)
{
  const Handle(Geom_Surface) wall = new Geom_CylindricalSurface(gp::XOY(), 2);
  const BRep_Builder builder;
  const auto cornerAt = [&](const gp_Pnt2d& place) {
    return BRepBuilderAPI_MakeVertex(wall->Value(place.X(), place.Y())).Vertex();
  };
  const gp_Pnt2d start(6.5, 0);   // beyond the seam, as edits may leave a face
  const TopoDS_Vertex common = cornerAt(start);
  // Builds a closed loop of straight lines in the parameter plane. It starts and ends at the
  // common vertex, so all loops of a face touch there. Three places give four edges, the last of
  // which leads back to the start.
  const auto loopThrough = [&](std::vector<gp_Pnt2d> places) {
    BRepBuilderAPI_MakeWire loop;
    TopoDS_Vertex from = common;
    places.insert(places.begin(), start);
    for (size_t i = 1; i <= places.size(); ++i)
    {
      const gp_Pnt2d &a = places[i - 1], &b = places[i % places.size()];
      const TopoDS_Vertex to = i < places.size() ? cornerAt(b) : common;
      const TopoDS_Edge edge =
        BRepBuilderAPI_MakeEdge(new Geom2d_Line(a, gp_Vec2d(a, b)), wall, from, to, 0, a.Distance(b));
      // The edge was made from its pcurve alone and has no curve in space yet.
      BRepLib::BuildCurve3d(edge);
      loop.Add(edge);
      from = to;
    }
    return loop.Wire();
  };
  const auto flawWithin = [&](const std::vector<TopoDS_Wire>& loops) {
    TopoDS_Face face;
    builder.MakeFace(face, wall, Precision::Confusion());
    for (const TopoDS_Wire& loop : loops)
      builder.Add(face, loop);
    return flawOf(face);
  };
  const TopoDS_Wire outline = loopThrough({{8, 0}, {8, 3}, {6.5, 3}});
  EXPECT_EQ(flawWithin({outline}), "");
  // The hole touches the outline at the common corner and is otherwise inside it, which is
  // allowed. In the next case, the corner at height 4 lies above the outline, which ends at 3.
  EXPECT_EQ(flawWithin({outline, loopThrough({{7, 2}, {7.5, 1}})}), "");
  EXPECT_NE(flawWithin({outline, loopThrough({{7, 4}, {7.5, 1}})}), "");
  // The same rectangle run through the other way round, so that it encloses the outside.
  EXPECT_NE(flawWithin({loopThrough({{6.5, 3}, {8, 3}, {8, 0}})}), "");
}

TEST(Soundness, AHoleAcrossTheOutlineWhereverItsCircleBegins)
{
  // The steps of 1 go round the whole circle. For x = 1, a third of it lies outside the square, so
  // the loop's first vertex is sometimes inside and sometimes outside.
  for (const double begin : {0., 1., 2., 3., 4., 5., 6.})
    for (const double x : {1, 3})
    {
      const gp_Circ circle(gp_Ax2(gp_Pnt(x, 5, 0), -gp::DZ()), 2);
      BRepBuilderAPI_MakeFace square(gp_Pln(), 0, 10, 0, 10);
      square.Add(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(circle, begin, begin + 2 * pi)));
      // The circle has a radius of 2 and the square begins at x = 0, so the hole fits for x = 3
      // and crosses the side for x = 1.
      EXPECT_EQ(flawOf(square.Face()).empty(), x > circle.Radius()) << begin;
    }
}

// A curve that leaves a line tangentially, with a difference of fourth order, after first dipping below it.
TEST(Soundness, EdgesThatLeaveACornerSideBySide)
{
  for (const auto& [dip, isSound] : {std::pair(0.05, true), {0.3, false}})
  {
    TColgp_Array1OfPnt poles(1, 5);
    // These poles give the curve y = x³ (x - dip), which is below the line until x = dip. Its
    // lowest point is at 3/4 of dip: about 6.6e-7 deep for 0.05, which is tolerated, and 8.5e-4
    // for 0.3, which is a flaw.
    for (int i = 0; i < 5; ++i)
      poles(i + 1) = gp_Pnt(i / 4., i == 3 ? -dip / 4 : i == 4 ? 1 - dip : 0, 0);
    const TopoDS_Edge wave = BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(poles));
    const TopoDS_Vertex tip = TopExp::FirstVertex(wave), end = TopExp::LastVertex(wave);
    const TopoDS_Vertex below = BRepBuilderAPI_MakeVertex(gp_Pnt(1, 0, 0));
    const TopoDS_Wire border =
      BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(tip, below), BRepBuilderAPI_MakeEdge(below, end), wave);
    EXPECT_EQ(flawOf(BRepBuilderAPI_MakeFace(gp_Pln(), border).Face()).empty(), isSound) << dip;
  }
}

TEST(Soundness, AnEdgeThatEndsBesideItsCorner)
{
  for (int shortened = 0; shortened < 4; ++shortened)
    for (const bool atStart : {true, false})
    {
      const TopoDS_Face square = BRepBuilderAPI_MakeFace(gp_Pln(), 0, 1, 0, 1);
      const TopoDS_Edge edge = TopoDS::Edge(entitiesOf(square, TopAbs_EDGE)[size_t(shortened)]);
      // Shortens the curve by a tenth at one end but leaves the vertices in place, so the edge
      // ends 0.1 away from its corner.
      BRep_Builder().Range(edge, atStart ? 0.1 : 0, atStart ? 1 : 0.9);
      EXPECT_NE(flawOf(square), "") << shortened << ' ' << atStart;
    }
}

// Chamfers made by the engine have contained such edges. One of them ended the process while many faces were triangulated in
// parallel.
TEST(Soundness, AnEdgeWithALengthThatIsMarkedAsDegenerate)
{
  std::vector<TopoDS_Shape> squares;
  for (int i = 0; i < 30; ++i)
    squares.push_back(BRepBuilderAPI_MakeFace(gp_Pln(), 0, 1, 0, 1));
  // The squares are made one by one and share no edges, so only the last one is damaged.
  const TopoDS_Edge edge = TopoDS::Edge(entitiesOf(squares.back(), TopAbs_EDGE).front());
  BRep_Builder().Degenerated(edge, true);
  EXPECT_NE(flawOf(squares.back()), "");
  // All 30 squares are triangulated together. The damaged one may not disturb the others, and a
  // sound square gives two triangles.
  EXPECT_EQ(ShapeMesh(squares, {0.1, 0.3}).faces.front().triangles.size(), 2u);
}

TEST(Soundness, ABorderThatClosesOnlyAfterAWholeTurn)
{
  const TopoDS_Face ball = TopoDS::Face(entitiesOf(makeSphere({}, 2).shape, TopAbs_FACE).front());
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(ball);
  // The circle of latitude closes in space, but in the parameter plane it leads from u = 0 to u =
  // 2π. Without a seam, these ends are not joined.
  const TopoDS_Edge around = BRepBuilderAPI_MakeEdge(new Geom2d_Line({0, 0.3}, gp::DX2d()), surface, 0, 2 * pi);
  BRepLib::BuildCurve3d(around);
  TopoDS_Face cap;
  BRep_Builder().MakeFace(cap, surface, Precision::Confusion());
  BRep_Builder().Add(cap, BRepBuilderAPI_MakeWire(around).Wire());
  EXPECT_EQ(flawOf(cap), "the border of a face does not close");
}

TEST(Soundness, FacesThatShareAVertexMayIntersect)
{
  const TopoDS_Face wall = BRepBuilderAPI_MakeFace(gp_Cylinder(gp::XOY(), 2), 0, pi, 0, 6);
  TopoDS_Vertex common;
  for (const TopoDS_Shape& corner : entitiesOf(wall, TopAbs_VERTEX))
    if (BRep_Tool::Pnt(TopoDS::Vertex(corner)).Distance({-2, 0, 6}) < 1e-7)
      common = TopoDS::Vertex(corner);
  // The wall is half a cylinder with y >= 0 and the common corner is at x = -2. With a lean of 1,
  // the triangle's upper side first runs inside the cylinder and meets the wall again at y of
  // about 0.4. With -1, the triangle stays at x <= -2 and touches the wall at the corner alone.
  for (const double lean : {1., -1.})
  {
    BRepBuilderAPI_MakePolygon corners(common, BRepBuilderAPI_MakeVertex({-2 + lean, 10, 6}),
                                       BRepBuilderAPI_MakeVertex({-2, 9, -6}), true);
    EXPECT_EQ(facesCollide(compoundOf({wall, BRepBuilderAPI_MakeFace(corners.Wire())}), wall), lean > 0);
  }
}

// Puts both bodies into one compound without joining them, so they have no faces or edges in
// common even where they touch.
TopoDS_Shape beside(const Outcome& body, const Outcome& other, const gp_Vec& away)
{
  gp_Trsf move;
  move.SetTranslation(away);
  return compoundOf({body.shape, transformed(other.shape, move).shape});
}

TopoDS_Shape loftAlongGuides()
{
  const auto ring = [](double z) { return TopoDS::Wire(circle(2, gp_Ax2({0, 0, z}, gp::DZ()))); };
  std::vector<TopoDS_Wire> guides;
  for (int i = 0; i < 4; ++i)
  {
    const gp_Dir out(std::cos(i * pi / 2), std::sin(i * pi / 2), 0);
    const gp_Pnt middle = gp_Pnt(0, 0, 2).Translated(gp_Vec(out) * -1.5);
    const double half = std::atan2(2, 3.5);
    // The arc's centre is 1.5 beyond the axis on the far side, at height 2. Its ends are at 3.5 -
    // 1.5 = 2 from the axis and at the heights 0 and 4, exactly on the two rings; halfway up it
    // bulges to about 2.53.
    guides.push_back(TopoDS::Wire(
      wireOf({edgeAlong(new Geom_Circle(gp_Ax2(middle, out.Crossed(gp::DZ()), out), std::hypot(3.5, 2)), -half, half)})
        .shape));
  }
  LoftOptions solid;
  solid.solid = true;
  return loft({LoftRow{ring(0), {}}, LoftRow{ring(4), {}}}, solid, {}, guides).shape;
}

TEST(Soundness, FindsSelfIntersections)
{
  const Outcome box = makeBox(4, 4, 4), cylinder = makeFrustum(4, 2, 2, 2), ball = makeSphere({}, 2),
                ring = makeTorus({}, 2, 1);
  Outcome rod = makeFrustum(2, 0.03, 0.03, 0.03);
  rod.shape = BRepBuilderAPI_NurbsConvert(rod.shape, true).Shape();
  // The box reaches from -2 to 2, so a body of radius 2 touches its side at a distance of 4 and
  // the thin rod at 2.03. The pairs differ by 0.001, or 0.0001 for the rod, which fixes how small
  // an overlap must be found and that mere contact is none.
  const struct
  {
    const char* name;
    TopoDS_Shape shape;
    bool crosses;
  } cases[] = {
    {"boxes that overlap", beside(box, box, {1, 1, 1}), true},
    {"boxes with a part of a side in common", beside(box, box, {4, 1, 1}), true},
    {"boxes apart by little", beside(box, box, {4.001, 1, 1}), false},
    {"a cylinder touches a side along a line", beside(box, cylinder, {4, 0, 0}), false},
    {"a thin spline touches a side", beside(box, rod, {2.03, 1, 1}), false},
    {"a thin spline a little too deep", beside(box, rod, {2.0299, 1, 1}), true},
    {"a cylinder a little too deep", beside(box, cylinder, {3.999, 0, 0}), true},
    {"a ball touches a side", beside(box, ball, {4, 0.3, 0.2}), false},
    {"a ball a little too deep", beside(box, ball, {3.999, 0.3, 0.2}), true},
    {"a ring lies on a side", beside(box, ring, {0.3, 0.2, 3}), false},
    {"a ring a little too deep", beside(box, ring, {0.3, 0.2, 2.999}), true},
    {"a ring stands at a side", beside(box, ring, {5, 0.3, 0.2}), false},
    {"a ring stands a little too deep", beside(box, ring, {4.999, 0.3, 0.2}), true},
    {"a ball as a spline", BRepBuilderAPI_NurbsConvert(ball.shape, true).Shape(), false},
    {"a side that closes without being periodic", loftAlongGuides(), false},
    {"a spring", spring(6, 1.02), false},
    {"a spring whose turns run into each other", spring(3, 0.98), true},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    ASSERT_FALSE(c.shape.IsNull());
    // Even the shapes that cross themselves consist of sound faces, so crossesItself alone has to
    // tell them apart.
    EXPECT_EQ(flawOf(c.shape), "");
    EXPECT_EQ(crossesItself(c.shape), c.crosses);
  }
}

// Where a body is enlarged, the tolerances of its edges grow, too. Exact ones are still known to be exact, which saves most of the
// search.
TEST(Soundness, AnEnlargedBodyIsSearchedAsFast)
{
  // The pins have a radius of 1 and are 3 apart, so none touch, before or after the enlargement.
  std::vector<TopoDS_Shape> pins;
  for (int i = 0; i < 100; ++i)
  {
    gp_Trsf move;
    move.SetTranslation(gp_Vec(3 * (i % 10), 3 * (i / 10), 0));
    pins.push_back(transformed(makeFrustum(4, 1, 1, 1).shape, move).shape);
  }
  gp_Trsf growth;
  growth.SetScaleFactor(20);
  const TopoDS_Shape small = compoundOf(pins), large = transformed(small, growth).shape;
  EXPECT_TRUE(takesAtMost(
    5, [&] { EXPECT_FALSE(crossesItself(large)); }, [&] { EXPECT_FALSE(crossesItself(small)); }));
}

// The sides of a polygon are not compared with all others, but each crossing is found.
TEST(Soundness, WheelsWithManyTeeth)
{
  const auto wheel = [](int teeth, double firstTip) {
    std::vector<gp_Pnt> corners;
    for (int i = 0; i < 2 * teeth; ++i)
    {
      // Tips at radius 10 alternate with notches at 9. A negative firstTip puts the first corner
      // on the opposite side: -9.99 stops 0.01 before the tip at (-10, 0), and -10.01 passes
      // through it.
      const double angle = i * pi / teeth, radius = i == 0 ? firstTip : i % 2 ? 9 : 10;
      corners.emplace_back(radius * std::cos(angle), radius * std::sin(angle), 0);
    }
    return BRepBuilderAPI_MakeFace(gp_Pln(), TopoDS::Wire(polygon(corners))).Face();
  };
  EXPECT_EQ(flawOf(wheel(100, -9.99)), "");   // a slot that ends just before the tip of the opposite tooth
  EXPECT_NE(flawOf(wheel(100, -10.01)), "");
  const TopoDS_Shape large = wheel(800, 10), small = wheel(100, 10);
  EXPECT_TRUE(growsLinearly(
    8, [&] { flawOf(large); }, [&] { flawOf(small); }));
}

// The engine's slow check is not needed after a part of a turn, nor after a whole one, which gives faces with seams.
TEST(Soundness, RevolvedOutlinesPassTheFastCheck)
{
  const TopoDS_Face outline = BRepBuilderAPI_MakeFace(TopoDS::Wire(polygon({{2, 0, 0}, {4, 0, 1}, {3, 0, 3}})));
  // A turn of 1 leaves the outline as an end face on both sides, while a whole turn gives only
  // walls, which close at a seam.
  for (const double turn : {1., 2 * pi})
    for (const TopoDS_Shape& face : entitiesOf(BRepPrimAPI_MakeRevol(outline, gp::OZ(), turn).Shape(), TopAbs_FACE))
      EXPECT_TRUE(isSoundPolygon(TopoDS::Face(face))) << turn;
}

// The wall of a cylinder is one of the faces that are not passed to the engine's check if they are sound.
TEST(Soundness, DamagedTubes)
{
  const BRep_Builder builder;
  // The first damage halves the range of all curves of the edge. The second halves that of the
  // pcurve alone, which then no longer agrees with the curve in space. The third moves the vertex
  // away from the circle without a tolerance that would cover the gap.
  const std::function<void(const TopoDS_Edge& circle, const TopoDS_Face& tube)> damages[] = {
    [&](const TopoDS_Edge& circle, const TopoDS_Face&) { builder.Range(circle, 0, pi); },
    [&](const TopoDS_Edge& circle, const TopoDS_Face& tube) { builder.Range(circle, tube, 0, pi); },
    [&](const TopoDS_Edge& circle, const TopoDS_Face&) {
      builder.UpdateVertex(TopExp::FirstVertex(circle), {2, 0, 1e-3}, 1e-7);
    },
  };
  for (const auto& damage : damages)
  {
    // The damage changes the edges in place, so each one needs a new tube, which must be sound
    // beforehand.
    const TopoDS_Face tube = BRepBuilderAPI_MakeFace(gp_Cylinder(gp::XOY(), 2), 0, 2 * pi, 0, 6);
    EXPECT_EQ(flawOf(tube), "");
    for (const TopoDS_Shape& edge : entitiesOf(tube, TopAbs_EDGE))
      if (BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() == GeomAbs_Circle)
      {
        damage(TopoDS::Edge(edge), tube);
        // One of the two circles is enough; the other stays intact.
        break;
      }
    EXPECT_NE(flawOf(tube), "") << &damage - damages;
  }
}

// Returns a face between two arcs with common ends.
TopoDS_Shape leaf(double length, double width)
{
  const TopoDS_Vertex start = BRepBuilderAPI_MakeVertex(gp_Pnt()), end = BRepBuilderAPI_MakeVertex({length, 0, 0});
  const auto arc = [&](double bulge) {
    const Handle(Geom_TrimmedCurve) course =
      GC_MakeArcOfCircle(gp_Pnt(), gp_Pnt(length / 2, bulge, 0), gp_Pnt(length, 0, 0)).Value();
    return BRepBuilderAPI_MakeEdge(course, start, end).Edge();
  };
  // Both arcs are made from start to end, so one has to be reversed for the border to run round.
  // The width is the distance of the arcs halfway along.
  const TopoDS_Wire border = BRepBuilderAPI_MakeWire(arc(length / 4), TopoDS::Edge(arc(length / 4 + width).Reversed()));
  return BRepBuilderAPI_MakeFace(gp_Pln(gp::XOY()), border).Face();
}

TEST(Soundness, SmallFacesMayBeNarrower)
{
  // What counts is the width relative to the length. The first two leaves both have a ratio of
  // 2e-5 and are sound, while the third is as wide as the second but a thousand times longer, a
  // ratio of 2e-8.
  EXPECT_EQ(flawOf(leaf(2, 4e-5)), "");
  EXPECT_EQ(flawOf(leaf(2e-3, 4e-8)), "");
  EXPECT_NE(flawOf(leaf(2, 4e-8)), "");
}

}   // namespace
}   // namespace kel::test
