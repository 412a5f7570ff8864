/*
 * Puts flawOf and crossesItself to shapes whose state is known from how they are built: a plate
 * with holes, pairs of solids, springs and narrow leaves. flawOf answers with a text that is empty
 * for a sound shape, crossesItself with yes or no. Helpers build the shapes, and tables set solids
 * that just touch beside ones that are slightly too deep, so that both wrong alarms and missed
 * crossings show.
 */
#include "../surf/profiles.h"

#include "shape/soundness.h"
#include "solid/primitives.h"
#include "surf/hostCurves.h"
#include "surf/loft.h"
#include "transformed.h"

#include "geCurve.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRep_Builder.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <Geom_Plane.hxx>

namespace kel::test {
namespace {

TopoDS_Shape circleAt(double x, double y, double radius)
{
  return circle(radius, gp_Ax2(gp_Pnt(x, y, 0), gp::DZ()));
}

// What is known of a plate with many holes must not hide what one more hole does to it.
TEST(Soundness, OneMoreHoleInAPlateWithMany)
{
  const Handle(Geom_Plane) plane = new Geom_Plane(gp::XOY());
  TopoDS_Face plate = BRepBuilderAPI_MakeFace(plane, TopoDS::Wire(circleAt(0, 0, 100)), true).Face();
  const BRep_Builder builder;
  // A grid of 7 by 7 holes, 10 apart: i = 0 lies at (-30, -30), 24 at the middle and 48 at (30,
  // 30). They are reversed because the border of a hole runs against the outline.
  for (int i = 0; i < 49; i++)
    builder.Add(plate, circleAt(10 * (i % 7 - 3), 10 * (i / 7 - 3), 2).Reversed());
  ASSERT_EQ(flawOf(plate, {}), "");

  // The new hole at (5, 5) is 7.07 away from its nearest neighbours, and the radii need only 4. At
  // (3, 0) the distance is 3, too little, and from 99 a radius of 3 reaches 102, past the outline
  // at 100.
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
    // Copies of a shape share their content, so the wires go into an empty copy; otherwise each
    // hole would stay in the plate for the next case.
    TopoDS_Shape drilled = plate.EmptyCopied();
    for (const TopoDS_Shape& wire : entitiesOf(plate, TopAbs_WIRE))
      builder.Add(drilled, wire);
    builder.Add(drilled, circleAt(c.x, c.y, c.radius).Reversed());
    // Once with the sound plate given as known and once with nothing known: the verdict has to be
    // the same.
    EXPECT_EQ(flawOf(drilled, {plate}).empty(), c.sound);
    EXPECT_EQ(flawOf(drilled, {}).empty(), c.sound);
  }
}

// Puts both into one compound without uniting them, so an overlap stays as it is.
TopoDS_Shape beside(const Outcome& body, const Outcome& other, const gp_Vec& away)
{
  gp_Trsf move;
  move.SetTranslation(away);
  return compoundOf({body.shape, transformed(other.shape, move).shape});
}

// A barrel between two rings of radius 2 at heights 0 and 4, led by four arcs a quarter turn
// apart.
TopoDS_Shape loftAlongGuides()
{
  const auto ring = [](double z) { return TopoDS::Wire(circle(2, gp_Ax2({0, 0, z}, gp::DZ()))); };
  std::vector<TopoDS_Wire> guides;
  for (int i = 0; i < 4; i++)
  {
    const gp_Dir out(std::cos(i * pi / 2), std::sin(i * pi / 2), 0);
    // The centre lies 1.5 beyond the axis, so a ring's edge is 3.5 away outwards and 2 up or down.
    // With radius √(3.5² + 2²) = 4.03 and these angles the arcs end exactly on the rings, and they
    // bulge to 2.53 halfway.
    const gp_Pnt middle = gp_Pnt(0, 0, 2).Translated(gp_Vec(out) * -1.5);
    const double half = std::atan2(2, 3.5);
    guides.push_back(TopoDS::Wire(
      wireOf({edgeAlong(new Geom_Circle(gp_Ax2(middle, out.Crossed(gp::DZ()), out), std::hypot(3.5, 2)), -half, half)})
        .shape));
  }
  LoftShape solid;
  solid.solid = true;
  return loft({LoftRow{ring(0), {}}, LoftRow{ring(4), {}}}, solid, {}, guides).shape;
}

TEST(Soundness, FindsBodiesThatRunThroughThemselves)
{
  const Outcome box = makeBox(4, 4, 4), cylinder = makeFrustum(4, 2, 2, 2), ball = makeSphere({}, 2),
                ring = makeTorus({}, 2, 1);
  Outcome rod = makeFrustum(2, 0.03, 0.03, 0.03);
  rod.shape = BRepBuilderAPI_NurbsConvert(rod.shape, true).Shape();
  // Touching in a point or along a line is no crossing, while sharing a part of a flat side is.
  // The distances for touching add half the box, 2, and the reach of the other: 2 + 2 for the
  // ball, 2 + 0.03 for the rod, 2 + 1 for the ring lying and 2 + 3 for it standing. The deep cases
  // are 0.001 less, for the rod 0.0001.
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
    // Also expected of the shapes that do cross: flawOf has nothing to say about them, and only
    // crossesItself tells them apart.
    EXPECT_EQ(flawOf(c.shape), "");
    EXPECT_EQ(crossesItself(c.shape), c.crosses);
  }
}

// Two arcs with common ends.
TopoDS_Shape leaf(double length, double width)
{
  // Both arcs are built on the same two vertices, so that they join into a closed wire.
  const TopoDS_Vertex start = BRepBuilderAPI_MakeVertex(gp_Pnt()), end = BRepBuilderAPI_MakeVertex({length, 0, 0});
  const auto arc = [&](double bulge) {
    const Handle(Geom_TrimmedCurve) course =
      GC_MakeArcOfCircle(gp_Pnt(), gp_Pnt(length / 2, bulge, 0), gp_Pnt(length, 0, 0)).Value();
    return BRepBuilderAPI_MakeEdge(course, start, end).Edge();
  };
  // The bulges differ by width, which is therefore the gap at the middle. The second arc is
  // reversed to lead back to the start.
  const TopoDS_Wire border = BRepBuilderAPI_MakeWire(arc(length / 4), TopoDS::Edge(arc(length / 4 + width).Reversed()));
  return BRepBuilderAPI_MakeFace(gp_Pln(gp::XOY()), border).Face();
}

TEST(Soundness, ASmallFaceMayBeAsNarrow)
{
  // Width counts in proportion to size: the first two leaves have the same ratio of 2e-5 and pass.
  // The third is as wide as the second but a thousand times longer, and must be refused.
  EXPECT_EQ(flawOf(leaf(2, 4e-5)), "");
  EXPECT_EQ(flawOf(leaf(2e-3, 4e-8)), "");
  EXPECT_NE(flawOf(leaf(2, 4e-8)), "");
}

}   // namespace
}   // namespace kel::test
