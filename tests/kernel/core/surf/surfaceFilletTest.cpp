// Tests for fillets between two sheets.
#include "profiles.h"

#include "surf/extrude.h"
#include "surf/loft.h"
#include "surf/surfaceFillet.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_TrimmedCurve.hxx>

using namespace kel;
using namespace kel::test;

static TopoDS_Shape tube(const gp_Ax2& axes, double radius, double length)
{
  for (const TopoDS_Shape& face : entitiesOf(BRepPrimAPI_MakeCylinder(axes, radius, length).Shape(), TopAbs_FACE))
    if (BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Cylinder)
      return bodyForm(face);
  return {};
}

// Returns half a circle of radius 5, which starts in the direction of the x axis.
static TopoDS_Shape halfCircle(const gp_Pnt& centre, const gp_Dir& axis)
{
  const Handle(Geom_Curve) whole = new Geom_Circle(gp_Ax2(centre, axis, gp::DX()), 5);
  return wireOf({edgeAlong(new Geom_TrimmedCurve(whole, 0, pi))}).shape;
}

TEST(SurfaceFillet, PicksChooseTheQuadrant)
{
  const TopoDS_Shape floor = region({rectangle(10, 10)}),
                     wall = extrude(polygon({{0, -5, -5}, {0, 5, -5}}, false), {0, 0, 10}, 0, false).shape;
  for (const double x : {3., -3.})
    for (const double z : {3., -3.})
    {
      const SurfaceFillet made = filletBetween(floor, {x, 0, 0}, wall, {0, 0, z}, 2);
      ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
      EXPECT_NEAR(areaOf(made.fillet.shape), 10 * pi, 1e-5);
      EXPECT_NEAR(areaOf(made.first.shape), 30, 1e-9);
      EXPECT_NEAR(areaOf(made.second.shape), 30, 1e-9);
      const Bnd_Box box = boxOf(made.fillet.shape);
      EXPECT_NEAR(x > 0 ? box.CornerMax().X() : box.CornerMin().X(), x > 0 ? 2 : -2, 1e-4);
      EXPECT_NEAR(z > 0 ? box.CornerMax().Z() : box.CornerMin().Z(), z > 0 ? 2 : -2, 1e-4);
      const BRepAdaptor_Surface surface(TopoDS::Face(made.fillet.made.front().what));
      const double u = (surface.FirstUParameter() + surface.LastUParameter()) / 2;
      EXPECT_LT(surface.Value(u, surface.FirstVParameter()).Distance(surface.Value(u, surface.LastVParameter())), 2.83)
        << "an arc, no rail";
    }
}

// A low wall that crosses a high one does not divide it.
TEST(SurfaceFillet, PicksChooseTheQuadrantBesideALowWall)
{
  const TopoDS_Shape high = extrude(polygon({{-8, 0, 0}, {9, 0, 0}}, false), {0, 0, 5}, 0, false).shape,
                     low = extrude(polygon({{0, -8, 0}, {0, 9, 0}}, false), {0, 0, 4}, 0, false).shape;
  for (const double x : {5., -5.})
    for (const double y : {5., -5.})
    {
      SCOPED_TRACE(testing::Message() << x << " " << y);
      const SurfaceFillet made = filletBetween(high, {x, 0, 2}, low, {0, y, 2}, 1);
      ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
      EXPECT_NEAR(areaOf(made.fillet.shape), 4.5 * pi / 2, 1e-5);
      EXPECT_NEAR(areaOf(made.first.shape), 5 * (x > 0 ? 8 : 7), 1e-6);
      EXPECT_NEAR(areaOf(made.second.shape), 4 * (y > 0 ? 8 : 7), 1e-6);
      const Bnd_Box box = boxOf(made.fillet.shape);
      EXPECT_GT((box.CornerMin().X() + box.CornerMax().X()) * x, 0);
      EXPECT_GT((box.CornerMin().Y() + box.CornerMax().Y()) * y, 0);
    }
}

// The wall crosses two sides of the room. The fillet lies at one side, where the wall is cut off, so that it no longer reaches the
// other side. The room must be divided there all the same.
TEST(SurfaceFillet, PicksChooseTheQuadrantWhereAHighWallCrossesARoom)
{
  const TopoDS_Shape around = polygon({{-5, -4, 0}, {5, -4, 0}, {5, 4, 0}, {-5, 4, 0}}, true),
                     room = extrude(around, {0, 0, 4}, 0, false).shape,
                     wall = extrude(polygon({{0, -9, 0}, {0, 9, 0}}, false), {0, 0, 5}, 0, false).shape;
  const SurfaceFillet made = filletBetween(room, {5, 0, 2}, wall, {0, -7, 2}, 1);
  ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
  EXPECT_NEAR(areaOf(made.first.shape), 4 * (5 + 8 + 4), 1e-6);
  EXPECT_NEAR(areaOf(made.second.shape), 5 * 4, 1e-6);
}

// The sheets end before they meet. A ball of radius 2 touches both in spite of the gap; a ball of radius 0.4 would fall through.
TEST(SurfaceFillet, GoesOverGapsThatAreNarrowerThanTheBall)
{
  const struct
  {
    gp_Pnt start, end;   // ends of the wall's lower edge
    double foot;
  } walls[] = {{{-5.5, -5, 0}, {-5.5, 5, 0}, 0}, {{-5, -5, 0}, {-5.8, 5, 0}, 0}, {{-5.5, -5, 0}, {-5.5, 5, 0}, 0.7}};
  const TopoDS_Shape flat = region({rectangle(10, 10)}),
                     folded =
                       extrude(polygon({{-5, -5, 0}, {4, -5, 0}, {4, -5, -1}}, false), {0, 10, 0}, 0, false).shape;
  for (const TopoDS_Shape& floor : {flat, folded})
    for (const auto& [start, end, foot] : walls)
    {
      SCOPED_TRACE(testing::Message() << end.X() << " from " << foot);
      const TopoDS_Shape wall =
        extrude(polygon({start.Translated({0, 0, foot}), end.Translated({0, 0, foot})}, false), {0, 0, 8}, 0, false)
          .shape;
      const SurfaceFillet made = filletBetween(floor, {2, 0, 0}, wall, {-5.5, 0, 5}, 2);
      ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
      const double length = start.Distance(end), middle = (start.X() + end.X()) / 2;
      EXPECT_NEAR(areaOf(made.fillet.shape), length * pi, 0.1);
      EXPECT_NEAR(areaOf(made.first.shape), 10 * (5 - middle) - 2 * length, 0.1);
      EXPECT_NEAR(areaOf(made.second.shape), length * (6 + foot), 0.1);
      EXPECT_NE(filletBetween(floor, {2, 0, 0}, wall, {-5.5, 0, 5}, 0.4).fillet.status, Velt::Ok);
    }
  // With a wall that is inclined so much, one end of the fillet would lie beyond the floor.
  const TopoDS_Shape leaning = extrude(polygon({{-5, -5, 0}, {-5.8, 5, 0}}, false), {-8, 0, 4}, 0, false).shape;
  EXPECT_NE(filletBetween(flat, {2, 0, 0}, leaning, {-9.4, 0, 2}, 2).fillet.status, Velt::Ok);
}

TEST(SurfaceFillet, RefusesWhatCannotBeRounded)
{
  const TopoDS_Shape floor = region({rectangle(10, 10)}),
                     wall = extrude(polygon({{0, -5, -5}, {0, 5, -5}}, false), {0, 0, 10}, 0, false).shape;
  const TopoDS_Shape away = extrude(polygon({{0, -5, 1}, {0, 5, 1}}, false), {0, 0, 4}, 0, false).shape;
  const auto madeWith = [&](const TopoDS_Shape& other, double radius) {
    return guarded("filletSurfaces", [&] { return filletBetween(floor, {3, 0, 0}, other, {0, 0, 3}, radius).fillet; });
  };
  EXPECT_EQ(madeWith(wall, 0).status, Velt::InvalidInput);
  EXPECT_EQ(madeWith(wall, std::nan("")).status, Velt::InvalidInput);
  EXPECT_EQ(madeWith(wall, 20).status, Velt::KernelFailure);
  EXPECT_EQ(madeWith(wall, 20).why, "the radius does not fit between the surfaces");
  EXPECT_EQ(madeWith(away, 1).status, Velt::KernelFailure);
  // Within a tube of radius 5, the fillets at both ends of a thin one would cross.
  EXPECT_NE(filletBetween(tube(gp_Ax2({0, 0, -9}, gp::DZ()), 5, 18), {5, 0, 8},
                          tube(gp_Ax2({-9, 0, 0}, gp::DX()), 1, 18), {0, 0, 1}, 2.5)
              .fillet.status,
            Velt::Ok);
  // Between two walls, the fillets would leave nothing of the tube.
  const TopoDS_Shape walls =
    extrude(polygon({{-5, -9, -9}, {-5, -9, 9}, {5, -9, 9}, {5, -9, -9}}, false), {0, 18, 0}, 0, false).shape;
  EXPECT_NE(filletBetween(walls, {5, 0, 8}, tube(gp_Ax2({-9, 0, 0}, gp::DX()), 1, 18), {0, 0, 1}, 5).fillet.status,
            Velt::Ok);
  // A bent tube ends where it touches a larger one from inside. The engine does not divide that along one of the two lines.
  const TopoDS_Shape bend =
    sweep(circle(1, gp_Ax2({5, 0.6, 0}, gp::DZ())), halfCircle({0, 0.6, 0}, gp::DY()), {}, false).shape;
  EXPECT_NE(
    filletBetween(tube(gp_Ax2({-10, 0, -8}, gp::DX()), 8, 20), {8.5, 0, 0}, bend, {0, 0.6, -6}, 0.7).fillet.status,
    Velt::Ok);
  // The ball does not fit into the ends of an oval tube.
  const Handle(Geom_Curve) ellipse = new Geom_Ellipse(gp_Ax2({0, 0, -4}, gp::DZ()), 4, 2);
  const TopoDS_Shape oval = extrude(wireOf({edgeAlong(ellipse)}).shape, {0, 0, 9}, 0, false).shape;
  EXPECT_NE(filletBetween(floor, {0, 0, 0}, oval, {0, 2, 4}, 1.01).fillet.status, Velt::Ok);
}

// A ring that passes through a wall once is connected behind the wall. Its seam may lie in the wall.
TEST(SurfaceFillet, RoundsRings)
{
  const TopoDS_Shape wall = region({circle(4, gp_Ax2({8, 0, 0}, gp::DY()))});
  double left = 64 * pi * pi;
  constexpr int steps = 1000;
  for (int i = 0; i < steps; ++i)
  {
    const double across = std::cos(2 * pi * i / steps);
    left -= 2 * (8 + 2 * across) * std::asin(0.5 / (8 + 2.5 * across)) * 2 * pi / steps;
  }
  for (const double seam : {0., 1.})
  {
    const gp_Ax2 axes({0, 0, 0}, gp::DZ(), gp_Dir(std::cos(seam), std::sin(seam), 0));
    const TopoDS_Shape ring = bodyForm(entitiesOf(BRepPrimAPI_MakeTorus(axes, 8, 2).Shape(), TopAbs_FACE).front());
    const SurfaceFillet made = filletBetween(ring, {8, 1, 2}, wall, {11.9, 0, 0}, 0.5);
    ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
    EXPECT_NEAR(areaOf(made.first.shape), left, 1e-3) << seam;
  }
}

// Crossing tubes with their seams anywhere, also across the intersection curve. There the engine alone makes a fillet along half of
// the curve, or does not return.
TEST(SurfaceFillet, RoundsCrossingTubes)
{
  const struct
  {
    double radius;           // of the smaller tube
    double upright, lying;   // picked points: height on the vertical tube, position along the lying one
    double area, left;       // of the fillet, summed along the path of the ball; of what is left of the vertical tube
    size_t lines = 1;        // in which the picked parts meet
  } cases[] = {{1, 7, 7, 4.51596, 191.8595},
               {1, 0.01, 7, 4.20260, 0.6315},
               {1.5, 0.01, 0.01, 5.53372, 4.4728},
               {0.5, 7, 0.01, 9.37304, 192.1163, 2}};
  for (const auto& c : cases)
    for (const bool turned : {false, true})
    {
      SCOPED_TRACE(testing::Message() << c.area << (turned ? " turned" : ""));
      const gp_Dir seam = turned ? gp_Dir(0.3, 1, 0) : gp_Dir(1, 0, 0);
      const SurfaceFillet made =
        filletBetween(tube(gp_Ax2(gp_Pnt(0, 0, -8), gp_Dir(0, 0, 1), seam), 2, 16), {2, 0, c.upright},
                      tube(gp_Ax2(gp_Pnt(-8, 0, 0), gp_Dir(1, 0, 0)), c.radius, 16), {c.lying, 0, c.radius}, 0.5);
      ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
      EXPECT_EQ(made.fillet.made.size(), c.lines);
      EXPECT_NEAR(areaOf(made.fillet.shape), c.area, 1e-4);
      EXPECT_NEAR(areaOf(made.first.shape), c.left, 1e-3);
    }
}

// A lofted surface has no points beyond its seam, but the rolling ball crosses the seam.
TEST(SurfaceFillet, RollsOverTheSeamOfALoft)
{
  const auto ring = [](double height) { return circle(3, gp_Ax2({0, 0, height}, gp::DZ())); };
  const SurfaceFillet made = filletBetween(region({rectangle(20, 20)}), {8, 0, 0},
                                           loft({{ring(-5), {}}, {ring(5), {}}}, {}).shape, {3, 0, 4}, 1);
  ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
  EXPECT_NEAR(areaOf(made.fillet.shape), 2 * pi * (4 * pi / 2 - 1), 1e-5);
}

// A bent tube of radius 2 ends in an upright one of radius 5. Its seam may lie anywhere.
TEST(SurfaceFillet, KeepsTheSpoutOfAJug)
{
  const TopoDS_Shape path =
    wireOf({edgeAlong(spline(3, {{0, 0, 0}, {4, 0, 0}, {8, 0, 0}, {12, 0, 0}, {17, 0, 2}, {20, 0, 8}}))}).shape;
  // The spout is straight where the ball touches it, which is as far from the axis of the jug as the centre of the ball.
  double left = 4 * pi * lengthOf(edgesAlong(path));
  constexpr int steps = 1000;
  for (int i = 0; i < steps; ++i)
    left -= 2 * std::sqrt(36 - 9 * std::pow(std::cos(2 * pi * i / steps), 2)) * 2 * pi / steps;
  for (const double seam : {2., 5., 6.})
  {
    SCOPED_TRACE(seam);
    const gp_Ax2 start({0, 0, 0}, gp::DX(), gp_Dir(0, std::cos(seam), std::sin(seam)));
    const SurfaceFillet made = filletBetween(tube(gp_Ax2({0, 0, -10}, gp::DZ()), 5, 20), {-5, 0, 0},
                                             sweep(circle(2, start), path, {}, false).shape, {20, 2, 8}, 1);
    ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
    EXPECT_NEAR(areaOf(made.second.shape), left, 1e-3 * left);
  }
}

// A handle of radius 1 is bent around half a circle of radius 5 and stands on a floor. Its seam may lie anywhere.
TEST(SurfaceFillet, KeepsTheHandleOfALid)
{
  double left = 10 * pi * pi;
  constexpr int steps = 1000;
  for (int i = 0; i < steps; ++i)
  {
    const double across = std::cos(2 * pi * i / steps);
    left -= 2 * (5 + across) * std::asin(0.5 / (5 + 1.5 * across)) * 2 * pi / steps;
  }
  for (int eighth = 0; eighth < 8; ++eighth)
  {
    SCOPED_TRACE(eighth);
    const double seam = (eighth + 0.5) * pi / 4;
    const gp_Ax2 start({5, 0, 0}, gp::DZ(), gp_Dir(std::cos(seam), std::sin(seam), 0));
    const SurfaceFillet made =
      filletBetween(region({rectangle(20, 20)}), {0, 8, 0},
                    sweep(circle(1, start), halfCircle({}, -gp::DY()), {}, false).shape, {0, 0, 6}, 0.5);
    ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
    EXPECT_NEAR(areaOf(made.second.shape), left, 1e-3);
  }
}

// A tube of radius 3 ends on one of radius 4. Inside the tube, the rolling ball is far from the intersection curve.
TEST(SurfaceFillet, RollsAroundBends)
{
  const TopoDS_Shape lying = tube(gp_Ax2({-10, 0, 0}, {1, 0, 0}), 4, 20), upright = tube(gp_Ax2(), 3, 12);
  for (const double radius : {1., 2., 2.8})
  {
    SCOPED_TRACE(radius);
    const SurfaceFillet made = filletBetween(lying, {0, 0, 4}, upright, {0, 3, 9}, radius);
    ASSERT_EQ(made.fillet.status, Velt::Ok) << made.fillet.why;
    const double inner = 3 - radius, outer = 4 + radius;
    const BRepAdaptor_Surface surface(TopoDS::Face(made.fillet.made.front().what));
    for (const double u : {0.13, 0.5, 0.77})
      for (const double v : {0., 0.4, 1.})
      {
        const gp_Pnt at =
          surface.Value(surface.FirstUParameter() + u * (surface.LastUParameter() - surface.FirstUParameter()),
                        surface.FirstVParameter() + v * (surface.LastVParameter() - surface.FirstVParameter()));
        // The distance to the curve on which the ball's centre moves.
        double nearest = 99;
        for (int i = 0; i < 20000; ++i)
        {
          const double angle = i * pi / 10000, y = inner * std::sin(angle);
          nearest = std::min(nearest, at.Distance({inner * std::cos(angle), y, std::sqrt(outer * outer - y * y)}));
        }
        EXPECT_NEAR(nearest, radius, 1e-4);
      }
    EXPECT_GT(areaOf(made.first.shape), pi * inner * inner * 0.4);
    EXPECT_LT(areaOf(made.first.shape), pi * 9 * 1.3);
    EXPECT_NEAR(boxOf(made.second.shape).CornerMax().Z(), 12, 1e-6);
    EXPECT_GT(boxOf(made.second.shape).CornerMin().Z(), std::sqrt(7));
  }
}
