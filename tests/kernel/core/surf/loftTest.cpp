// Tests for lofts: volumes against formulas, matching of different sections, and the direction of the surface at its
// ends.
#include "profiles.h"

#include "costs.h"
#include "measure/nearest.h"
#include "shape/soundness.h"
#include "shape/splineSurfaces.h"
#include "surf/extrude.h"
#include "surf/loft.h"
#include "surf/skin.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomConvert.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>

using namespace kel;
using namespace kel::test;

namespace {

// The corners run counter-clockwise seen from above, starting at the one with negative x and y.
// Several tests depend on this start and direction when they pair a square with a section that
// starts or runs differently.
TopoDS_Shape square(double side, double z)
{
  return polygon(
    {{-side / 2, -side / 2, z}, {side / 2, -side / 2, z}, {side / 2, side / 2, z}, {-side / 2, side / 2, z}});
}
// `start` turns the x axis of the frame and so moves the point at which the circle begins, without
// changing its form. A `side` of -1 flips the normal, so the circle runs the other way round.
TopoDS_Shape circleAt(double radius, double z, double start = 0, double side = 1)
{
  return circle(radius, gp_Ax2({0, 0, z}, {0, 0, side}, {std::cos(start), std::sin(start), 0}));
}
TopoDS_Shape point(double z)
{
  return BRepBuilderAPI_MakeVertex(gp_Pnt(0, 0, z)).Vertex();
}

LoftOptions shaped(bool solid, bool ruled = false, bool closed = false, bool smoothSeam = false)
{
  LoftOptions shape;
  shape.solid = solid;
  shape.ruled = ruled;
  shape.closed = closed;
  shape.smoothSeam = smoothSeam;
  return shape;
}

// Puts each section into a row of its own and runs the loft through `guarded`, so a test can look
// at the status and reason of the result. `tangencies` may be shorter than `sections`: the rows
// beyond its end get a default Tangency, so a single entry concerns the first section only.
Outcome loftOf(const std::vector<TopoDS_Shape>& sections, const LoftOptions& shape = shaped(true),
               std::vector<Tangency> tangencies = {})
{
  std::vector<LoftRow> rows;
  for (size_t i = 0; i < sections.size(); ++i)
    rows.push_back({sections[i], i < tangencies.size() ? tangencies[i] : Tangency()});
  return guarded("loft", [&] { return loft(rows, shape); });
}

}   // namespace

TEST(Loft, VolumesAndAreas)
{
  const LoftOptions ruled = shaped(true, true), ring = shaped(true, false, true, true), sheet = shaped(false);
  std::vector<TopoDS_Shape> around;
  for (int i = 0; i < 12; ++i)
  {
    // Twelve unit circles stand 30 degrees apart around the z axis, with their centres 5 away from
    // it. Each normal is `out` crossed with z, so each circle lies in a plane that contains the
    // axis. Together they outline a torus of volume 2 * pi^2 * 5 * 1^2 = 10 * pi^2.
    const gp_Dir out(std::cos(i * pi / 6), std::sin(i * pi / 6), 0);
    around.push_back(circle(1, gp_Ax2(gp_Pnt(out.XYZ() * 5), out.Crossed(gp::DZ()), out)));
  }
  // This is square(2, 4) with the same direction but the opposite corner as its start. Matching by
  // start points alone would twist the body by half a turn.
  const TopoDS_Shape turned = polygon({{1, 1, 4}, {-1, 1, 4}, {-1, -1, 4}, {1, -1, 4}});
  const TopoDS_Shape line = polygon({{0, 0, 0}, {4, 0, 0}}, false), above = polygon({{4, 0, 3}, {0, 0, 3}}, false);
  // Each row gives the expected volume, or area for a sheet, and then the number of faces. The
  // three circles form two cone frustums of pi * 3 / 3 * (4 + 2 + 1) = 7 * pi each, and two caps
  // make four faces. A section that is a point adds no cap, so the double cone has two faces. The
  // ring has neither start nor end and is one face. Its figure is looser because a surface through
  // twelve circles only comes near a torus.
  check({
    {"squares", loftOf({square(4, 0), square(2, 4)}), BodyKind::solid, frustum(4, 4, 2), 6},
    {"squares that start elsewhere", loftOf({square(4, 0), turned}), BodyKind::solid, frustum(4, 4, 2), 6},
    {"squares that run opposite ways", loftOf({square(4, 0), square(2, 4).Reversed()}), BodyKind::solid,
     frustum(4, 4, 2), 6},
    {"circles with other starts", loftOf({circleAt(2, 0), circleAt(1, 3, 1), circleAt(2, 6, 2, -1)}, ruled),
     BodyKind::solid, 14 * pi, 4},
    {"equal circles", loftOf({circleAt(5, 0), circleAt(5, 20)}), BodyKind::solid, 500 * pi, 3, 1e-9},
    {"pyramid", loftOf({square(4, 0), point(3)}), BodyKind::solid, 16, 5},
    {"double cone", loftOf({point(-3), circleAt(2, 0), point(3)}, ruled), BodyKind::solid, 8 * pi, 2},
    {"ring", loftOf(around, ring), BodyKind::solid, 10 * pi * pi, 1, 1e-3},
    {"lines that run opposite ways", loftOf({line, above}, sheet), BodyKind::sheet, 12, 1},
  });
  around.push_back(around.front());
  EXPECT_NEAR(volumeOf(loftOf(around, ring).shape), 10 * pi * pi, 0.1)
    << "the first section may be repeated at the end";
  // The sides come first in `made`, before the caps. Other tests rely on this order when they take
  // `made.front()` as a side face. An open sheet has no caps and reports its border edges instead.
  EXPECT_EQ(rolesOf(loftOf({square(4, 0), square(2, 4)})), "side0 side1 side2 side3 bottom0 top0");
  EXPECT_EQ(rolesOf(loftOf({line, above}, sheet)), "side0 bottomEdge0 topEdge0 rail0 rail1");
  for (const bool simplify : {true, false})
  {
    LoftOptions shape = shaped(true);
    shape.simplify = simplify;
    const Outcome made = loftOf({square(4, 0), square(2, 4)}, shape);
    EXPECT_NEAR(volumeOf(made.shape), frustum(4, 4, 2), 1e-6);
    // The sides of this frustum are flat. With `simplify` they must be real planes, without it
    // they must stay another surface type, and the volume must be the same either way.
    EXPECT_EQ(BRepAdaptor_Surface(TopoDS::Face(made.made.front().what)).GetType() == GeomAbs_Plane, simplify);
  }
}

TEST(Loft, FollowsAPath)
{
  // A bend from a thin to a thick section. The centre of each section lies on the path, so Pappus's theorem holds for
  // every slice.
  const TopoDS_Shape bend = wireOf({edgeAlong(new Geom_Circle(gp_Ax2(), 10), 0, pi / 2)}).shape;
  const std::vector<LoftRow> rows = {{circle(1, gp_Ax2({10, 0, 0}, {0, 1, 0})), {}},
                                     {circle(2, gp_Ax2({0, 10, 0}, {1, 0, 0})), {}}};
  // The path is a quarter circle of length 10 * pi / 2 = 5 * pi. If the radius grows evenly from 1
  // to 2 along it, the mean area of a section is pi * (1 + 2 + 4) / 3. The product of both is the
  // volume.
  const double volume = 5 * pi * pi * (1 + 2 + 4) / 3;
  // The reversed path begins at the second section. The rows keep their order, so the loft has to
  // cope with a path that runs against them.
  for (const TopoDS_Shape& path : {bend, TopoDS_Shape(bend.Reversed())})
  {
    const Outcome body = guarded("loft", [&] { return loft(rows, shaped(true), path); });
    ASSERT_EQ(body.status, Velt::Ok) << body.why;
    EXPECT_NEAR(volumeOf(body.shape), volume, 1e-4 * volume);
    EXPECT_EQ(entitiesOf(body.shape, TopAbs_FACE).size(), 3u);
  }
}

// A circle is lofted to a point. The guides are quarters of a circle with the same radius, so the result is half a
// ball.
TEST(Loft, FollowsGuidesToAPoint)
{
  const TopoDS_Shape tip = BRepBuilderAPI_MakeVertex(gp_Pnt(0, 0, 5)).Vertex();
  for (const bool isTipFirst : {false, true})
    for (const bool isDownward : {false, true})
    {
      std::vector<TopoDS_Wire> guides;
      for (const double out : {1, -1})
      {
        // The normal decides whether the y axis of the circle points up or down. Upward guides go
        // from angle 0 at (5 * out, 0, 0) to the tip. Downward ones begin at 3 * pi / 2, which is
        // the tip because y then points down, and end on the circle.
        const gp_Ax2 axes(gp_Pnt(), gp_Dir(0, isDownward ? out : -out, 0), gp_Dir(out, 0, 0));
        const double first = isDownward ? 3 * pi / 2 : 0;
        guides.push_back(TopoDS::Wire(wireOf({edgeAlong(new Geom_Circle(axes, 5), first, first + pi / 2)}).shape));
      }
      std::vector<LoftRow> rows = {{circle(5), {}}, {tip, {}}};
      // The order of the rows changes independently of the direction of the guides, so guides are
      // tried both along and against the rows. Half a ball of radius 5 has the volume 2 / 3 * pi *
      // 125 = 250 * pi / 3 in all four cases.
      if (isTipFirst)
        std::swap(rows[0], rows[1]);
      const Outcome dome = guarded("loft", [&] { return loft(rows, shaped(true), {}, guides); });
      ASSERT_EQ(dome.status, Velt::Ok) << dome.why;
      EXPECT_NEAR(volumeOf(dome.shape), 250 * pi / 3, 1e-3);
    }
}

TEST(Loft, FollowsGuides)
{
  // Two circles with a guide on either side, each an outward arc.
  const auto arc = [](double side) {
    // The centre lies 1.5 beyond the axis, on the far side. At both ends the arc is 3.5 away from
    // the centre horizontally and 2 vertically, so it meets the circles of radius 2 at z = 0 and z
    // = 4. Halfway up it reaches about 4.03 - 1.5 = 2.53.
    return TopoDS::Wire(
      wireOf({edgeAlong(new Geom_Circle(gp_Ax2({side * -1.5, 0, 2}, {0, -side, 0}, {side, 0, 0}), std::hypot(3.5, 2)),
                        -std::atan2(2, 3.5), std::atan2(2, 3.5))})
        .shape);
  };
  // The upper circle starts 1 radian further round, so its start does not lie above that of the
  // lower one, nor on a guide.
  const std::vector<LoftRow> rows = {{circleAt(2, 0), {}}, {circleAt(2, 4, 1), {}}};
  const std::vector<TopoDS_Wire> guides = {arc(1), arc(-1)};
  const Outcome body = guarded("loft", [&] { return loft(rows, shaped(true), {}, guides); });
  ASSERT_EQ(body.status, Velt::Ok) << body.why;
  // A straight cylinder between the circles would have pi * 2^2 * 4 = 16 * pi. The guides bulge
  // outwards, so the body must hold more.
  EXPECT_GT(volumeOf(body.shape), 16 * pi);
  for (const TopoDS_Wire& guide : guides)
  {
    const BRepAdaptor_Curve curve(edgesAlong(guide).front());
    // Checks 21 points spread over the whole guide, both ends included, against the side face. A
    // surface that met the guides only at the sections would fail in between.
    for (int i = 0; i <= 20; ++i)
    {
      const TopoDS_Shape point =
        BRepBuilderAPI_MakeVertex(
          curve.Value(curve.FirstParameter() + i * (curve.LastParameter() - curve.FirstParameter()) / 20))
          .Vertex();
      EXPECT_LT(BRepExtrema_DistShapeShape(point, body.made.front().what).Value(), 2e-3) << i;
    }
  }

  // Returns an arc between both circles. Its centre lies at a distance of `back` behind the axis.
  const auto rib = [](double angle, double back) {
    const gp_Dir out(std::cos(angle), std::sin(angle), 0);
    // At the angles `-half` and `half` the arc is 2 below and above its centre and back + 2 in
    // front of it, which is a distance of 2 from the axis. A smaller `back` gives a smaller radius
    // and a stronger bulge: 1.5 reaches about 2.53 from the axis, 4 only about 2.32.
    const double radius = std::hypot(back + 2, 2), half = std::asin(2 / radius);
    const gp_Ax2 axes(gp_Pnt(0, 0, 2).Translated(gp_Vec(out) * -back), out.Crossed(gp::DZ()), out);
    return TopoDS::Wire(wireOf({edgeAlong(new Geom_Circle(axes, radius), -half, half)}).shape);
  };
  // Guides that lie on a barrel give this barrel, whatever their number.
  for (const int count : {2, 3, 4, 8})
  {
    std::vector<TopoDS_Wire> staves;
    // The offset of 0.1 keeps the guides away from the start points of both circles, which lie at
    // 0 and 1 radian.
    for (int i = 0; i < count; ++i)
      staves.push_back(rib(0.1 + 2 * pi * i / count, 1.5));
    const Outcome barrel = guarded("loft", [&] { return loft(rows, shaped(true), {}, staves); });
    ASSERT_EQ(barrel.status, Velt::Ok) << barrel.why;
    // This integrates pi * r^2 over the height, with r = sqrt(square - h^2) - 1.5 for h from -2 to
    // 2. The terms are 1.5^2 * 4 = 9, then -3 times the integral of the root, which is 7 + square
    // * asin(2 / sqrt(square)), then 4 * square - 16 / 3 from the squared root.
    const double square = 3.5 * 3.5 + 4,
                 volume = pi * (9 - 3 * (7 + square * std::asin(2 / std::sqrt(square))) + 4 * square - 16 / 3.);
    EXPECT_NEAR(volumeOf(barrel.shape), volume, 1e-4 * volume) << count;
  }

  // Eight guides side by side, every other one farther out.
  std::vector<TopoDS_Wire> ribs;
  for (int i = 0; i < 8; ++i)
    ribs.push_back(rib(i * pi / 4, i % 2 ? 1.5 : 4));
  const Outcome ribbed = guarded("loft", [&] { return loft(rows, shaped(true), {}, ribs); });
  ASSERT_EQ(ribbed.status, Velt::Ok) << ribbed.why;
  for (const TopoDS_Wire& rib : ribs)
  {
    const BRepAdaptor_Curve curve(edgesAlong(rib).front());
    // Parameter 0 is the middle of the arc, since its range runs from `-half` to `half`. There the
    // neighbouring guides differ most, by about 0.2, so a surface that averaged them would miss
    // this point.
    const TopoDS_Shape middle = BRepBuilderAPI_MakeVertex(curve.Value(0)).Vertex();
    EXPECT_LT(BRepExtrema_DistShapeShape(middle, ribbed.made.front().what).Value(), 1e-3);
  }
  // This guide stands at x = 9, while both circles have radius 2, so it touches neither section.
  const TopoDS_Wire elsewhere = TopoDS::Wire(polygon({{9, 0, 0}, {9, 0, 4}}, false));
  EXPECT_EQ(guarded("loft", [&] { return loft(rows, shaped(true), {}, {elsewhere}); }).status, Velt::KernelFailure);
}

// Offsets of one curve that were fitted separately: their knots agree except for rounding errors.
TEST(Loft, RowsWithNearlyTheSameKnotsShareThem)
{
  // Builds a cubic from its inner knots. The end knots count four times and each inner one once,
  // so the curve needs four poles more than it has inner knots. `inner` is passed by value because
  // the end knots are added to it, and the array of knots below refers to its memory without
  // copying it.
  const auto row = [](double y, std::vector<double> inner) {
    const int count = int(inner.size()) + 4;
    TColgp_Array1OfPnt poles(1, count);
    for (int i = 1; i <= count; ++i)
      poles(i) = gp_Pnt(i, y + i % 2, 0);
    inner.insert(inner.begin(), 0);
    inner.push_back(1);
    TColStd_Array1OfInteger multiplicities(1, int(inner.size()));
    multiplicities.Init(1);
    multiplicities.ChangeFirst() = multiplicities.ChangeLast() = 4;
    return Handle(Geom_Curve)(
      new Geom_BSplineCurve(poles, TColStd_Array1OfReal(inner.front(), 1, int(inner.size())), multiplicities, 3));
  };
  for (const double apart : {0.0, 1e-14, 3e-10, 6e-10, 9e-10, 2e-9})
  {
    SCOPED_TRACE(apart);
    // The knots near 0.5 form a chain with steps of `apart`, from 0.5 - apart to 0.5 + 3 * apart.
    // At 3e-10 neighbours are that close, yet the ends are 1.2e-9 apart, so what counts as equal
    // for neighbours may not do so for the whole chain. The extra 1e-14 keeps the knots of one row
    // strictly increasing when `apart` is 0.
    const std::vector<Handle(Geom_Curve)> curves = {row(0, {0.3, 0.5}),
                                                    row(1, {0.5 + apart, 0.5 + 2 * apart + 1e-14, 0.7}),
                                                    row(2, {0.5 - apart, 0.5 + 3 * apart + 1e-14})};
    const Ribbon ribbon = ribbonOf(curves);
    for (size_t i = 0; i < curves.size(); ++i)
    {
      // Sharing knots may move a curve only by a tiny amount. Every row is compared with its own
      // original, also right at the crowded knots.
      const Handle(Geom_BSplineCurve) now = rowCurve(ribbon, i);
      for (const double t : {0.0, 0.2, 0.45, 0.5, 0.6, 0.9, 1.0})
        EXPECT_LT(now->Value(t).Distance(curves[i]->Value(t)), 1e-8);
    }
  }
}

// Ribs of a hull, or of a closed fuselage, through drawn points have no knot in common. With the knots of all, the surface would have
// 400 poles in each row.
TEST(Loft, PassesManyRibsWithFewPoles)
{
  for (const bool isClosed : {false, true})
  {
    std::vector<TopoDS_Shape> ribs;
    for (int i = 0; i <= 20; ++i)
    {
      // A closed rib has 20 points in steps of 18 degrees and leaves out the repeated first point,
      // since the interpolation is periodic. An open rib covers half a turn with 21 points in
      // steps of 9 degrees, including both ends.
      const int count = isClosed ? 20 : 21;
      const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, count);
      for (int k = 0; k < count; ++k)
      {
        const double angle = (isClosed ? 2 : 1) * k * pi / 20;
        // The width changes from rib to rib while the depth stays at 2. The spacing of the points
        // therefore changes in proportion, and with it the knots that the interpolation chooses.
        points->SetValue(k + 1, {0.6 * i, (3 + 0.3 * std::sin(0.2 * i)) * std::cos(angle), -2 * std::sin(angle)});
      }
      GeomAPI_Interpolate rib(points, isClosed, Precision::Confusion());
      rib.Perform();
      ribs.push_back(wireOf({edgeAlong(rib.Curve(), 0, rib.Curve()->LastParameter())}).shape);
    }
    const Outcome hull = loftOf(ribs, shaped(false));
    ASSERT_EQ(hull.status, Velt::Ok) << hull.why;
    const TopoDS_Face side = TopoDS::Face(hull.made.front().what);
    EXPECT_LT(BRepAdaptor_Surface(side).NbUPoles(), 200);
    // A closed hull must also join without a kink where its ribs start and end, while an open one
    // must not be taken for closed.
    EXPECT_EQ(closesSmoothly(splineSurfaceOf(side), 0), isClosed);
    // i % 20 is 0 for the first and the last rib, which must lie on the surface to 1e-10. The ribs
    // between them may be off by up to 1e-7.
    for (const size_t i : {0, 7, 13, 20})
      for (const gp_Pnt& point : pointsAlong(edgesAlong(ribs[i]).front(), 2))
        EXPECT_LT(nearestOn(side, point)->distance, i % 20 ? 1e-7 : 1e-10) << i;
  }
}

TEST(Loft, MatchesUnlikeSections)
{
  // A square made of a single periodic curve. Its corners must count as well, also the one at which it starts.
  const Handle(Geom_BSplineCurve) corners = spline(1, {{-2, -2, 0}, {2, -2, 0}, {2, 2, 0}, {-2, 2, 0}, {-2, -2, 0}});
  // After this the curve has no ends of its own, so the corner at its start is an ordinary knot
  // where the period closes. It can be missed by a search that looks at inner knots only.
  corners->SetPeriodic();
  const TopoDS_Shape oneCurve = wireOf({edgeAlong(corners, 0, 4)}).shape;
  // The same body is built with a lower side of 0.004, 4 and 4000, so a fixed length used as a
  // tolerance in the matching would show. Dividing the volume by the cube of the size lets one
  // expected value serve for all.
  for (const double size : {1e-3, 1., 1e3})
  {
    gp_Trsf scale;
    scale.SetScaleFactor(size);
    const auto sized = [&](const TopoDS_Shape& wire) { return BRepBuilderAPI_Transform(wire, scale, true).Shape(); };
    const Outcome squares = loftOf({sized(oneCurve), sized(square(2, 4))}, shaped(true, true));
    ASSERT_EQ(squares.status, Velt::Ok) << squares.why;
    EXPECT_NEAR(volumeOf(squares.shape) / std::pow(size, 3), frustum(4, 4, 2), 1e-5);
    // Four sides and two caps: the single curve has to be split at all of its four corners.
    EXPECT_EQ(entitiesOf(squares.shape, TopAbs_FACE).size(), 6u);
  }

  // The volume of a ruled body between two sections lies between known bounds.
  const LoftOptions ruled = shaped(true, true);
  const Outcome body = loftOf({square(4, 0), circleAt(2, 3)}, ruled);
  ASSERT_EQ(body.status, Velt::Ok) << body.why;
  EXPECT_EQ(entitiesOf(body.shape, TopAbs_FACE).size(), 6u) << "four sides and two caps";
  // The circle of radius 2 fits exactly into the square of side 4. The areas in between therefore
  // lie between 4 * pi and 16, and the height is 3.
  EXPECT_GT(volumeOf(body.shape), 3 * 4 * pi);
  EXPECT_LT(volumeOf(body.shape), 3 * 16);
  // Sides of different lengths are matched with arcs of different lengths, also if the circle is a spline.
  const Handle(Geom_BSplineCurve) ring = GeomConvert::CurveToBSplineCurve(
    new Geom_TrimmedCurve(new Geom_Circle(gp_Ax2({0, 0, 40}, {0, 0, 1}), 10), 0, 2 * pi), Convert_RationalC1);
  const TopoDS_Shape uneven = polygon({{-10, -5, 0}, {10, -5, 0}, {10, 5, 0}, {-10, 5, 0}});
  for (const TopoDS_Shape& end :
       {circleAt(10, 40), wireOf({edgeAlong(ring, ring->FirstParameter(), ring->LastParameter())}).shape})
    for (const LoftOptions& shape : {ruled, shaped(true)})
    {
      const Outcome hood = loftOf({uneven, end}, shape);
      ASSERT_EQ(hood.status, Velt::Ok) << hood.why;
      EXPECT_EQ(kindOf(hood.shape), BodyKind::solid);
      // The lower section has the area 20 * 10 = 200, the upper one 100 * pi, or about 314, and
      // the height is 40. The volume must lie between these two prisms, for the smooth loft as
      // well as for the ruled one.
      EXPECT_GT(volumeOf(hood.shape), 40 * 200);
      EXPECT_LT(volumeOf(hood.shape), 40 * 100 * pi);
    }
  const TopoDS_Shape triangle = polygon({{0, 2, 3}, {-2, -1, 3}, {2, -1, 3}});
  // The triangle has only three sides, yet four side faces and two caps are expected, one side
  // face for each side of the square.
  EXPECT_EQ(entitiesOf(loftOf({square(4, 0), triangle}, ruled).shape, TopAbs_FACE).size(), 6u);
}

// The single corner of the drop is far from the start of the square. The loft must not be twisted because of that.
TEST(Loft, RunsStraightWhereverItsSectionsStart)
{
  TColgp_Array1OfPnt poles(1, 4);
  // The first and last poles coincide, which closes the curve and leaves its only corner at (3, 0,
  // 6). The squares start at a corner with negative x and y. In the second set the drop lies in
  // the middle, so it has to suit a neighbour on either side.
  poles(1) = poles(4) = {3, 0, 6};
  poles(2) = {-6, 7, 6};
  poles(3) = {-6, -7, 6};
  const TopoDS_Shape drop = wireOf({edgeAlong(new Geom_BezierCurve(poles), 0, 1)}).shape;
  for (const auto& sections : {std::vector{drop, square(4, 0)}, {square(4, 12), drop, square(6, 0)}})
    for (const bool solid : {true, false})
    {
      const Outcome made = loftOf(sections, shaped(solid, true));
      ASSERT_EQ(made.status, Velt::Ok) << made.why;
      EXPECT_FALSE(crossesItself(made.shape));
    }
  // If the sections are matched at their start points and one is turned by half, all rulings meet in the middle.
  LoftOptions bound = shaped(false, true);
  // With fixed starts, each point (x, y, 0) is joined to (-x, -y, 6), so every ruling passes
  // through (0, 0, 3).
  bound.matching.mayChangeStart = false;
  const TopoDS_Shape turned = polygon({{2, 2, 6}, {-2, 2, 6}, {-2, -2, 6}, {2, -2, 6}});
  EXPECT_EQ(loftOf({square(4, 0), turned}, bound).status, Velt::KernelFailure);
}

// If several corners are equally close, rounding errors must not decide which of them are matched.
TEST(Loft, IsTheSameTurnedAndInOtherUnits)
{
  const TopoDS_Shape sections[] = {square(6, 0), polygon({{3, 0, 9}, {-1.5, 2.6, 9}, {-1.5, -2.6, 9}}), circleAt(3, 9),
                                   polygon({{3, 0, 9}, {0, 3, 9}, {-3, 0, 9}, {0, -3, 9}})};
  for (const bool ruled : {true, false})
    for (const TopoDS_Shape& upper : sections)
      for (const TopoDS_Shape& lower : sections)
      {
        // The loops run over the same array, so this leaves out a section paired with itself.
        // Every other pair is tried both ways up.
        if (upper.IsSame(lower))
          continue;
        double first = 0;
        for (const double size : {1.0, 25.4, 0.1})
          for (const double angle : {0.0, 0.3, M_PI_2, 2.0})
          {
            gp_Trsf turn, scale, lift;
            turn.SetRotation(gp::OZ(), angle);
            scale.SetScaleFactor(size);
            lift.SetTranslation({0, 0, 20});
            // The rightmost transformation acts first: the upper section is lifted by 20, then
            // turned, then scaled, so the gap scales with the sections. The sections lie at z = 0
            // or 9, so the lifted one is above the other in every pair.
            const Outcome body = loftOf({BRepBuilderAPI_Transform(lower, scale * turn, true).Shape(),
                                         BRepBuilderAPI_Transform(upper, scale * turn * lift, true).Shape()},
                                        shaped(true, ruled));
            ASSERT_EQ(body.status, Velt::Ok) << body.why;
            const double volume = volumeOf(body.shape) / std::pow(size, 3);
            // Keeps the volume of the first run, with size 1 and angle 0, as the reference for the
            // other eleven.
            first = first > 0 ? first : volume;
            EXPECT_NEAR(volume, first, 1e-6 * first);
          }
      }
}

// The parametrisation of the upper line is uneven: half of its parameter range covers only 3.5 of its length of 10.
TEST(Loft, JoinsWhatLiesHalfwayAlongItsSections)
{
  TColgp_Array1OfPnt poles(1, 3);
  poles(1) = {0, 0, 5};
  poles(2) = {0, 2, 5};
  poles(3) = {0, 10, 5};
  const TopoDS_Edge slow = edgeAlong(new Geom_BezierCurve(poles), 0, 1);
  const std::vector<LoftRow> rows = {{polygon({{0, 0, 0}, {10, 0, 0}}, false), {}}, {wireOf({slow}).shape, {}}};
  for (const bool byLength : {false, true})
  {
    LoftOptions shape = shaped(false, true);
    shape.matching.byLength = byLength;
    const Outcome made = guarded("loft", [&] { return loft(rows, shape); });
    ASSERT_EQ(made.status, Velt::Ok) << made.why;
    // At parameter 0.5 the upper line is at y = 0.5 * 2 + 0.25 * 10 = 3.5, and at half its length
    // at y = 5. The lower line is at x = 5 in both cases. The middle of the ruling between them is
    // thus (2.5, 1.75, 2.5) or (2.5, 2.5, 2.5).
    const gp_Pnt halfway(2.5, byLength ? 2.5 : 1.75, 2.5);
    EXPECT_LT(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(halfway).Vertex(), made.shape).Value(), 1e-6);
  }
}

TEST(Loft, DoesNotIntersectItself)
{
  // A much smaller section lies close to the first one.
  const Outcome body = loftOf({square(20, 0), circleAt(2, 5), square(20, 50)});
  ASSERT_EQ(body.status, Velt::Ok) << body.why;
  EXPECT_FALSE(crossesItself(body.shape));
}

TEST(Loft, StartsAndEndsAtGivenAngles)
{
  // Returns the slope of the side at its start or end, as an angle in the plane through the axis.
  const auto slopeAt = [](const Outcome& body, bool end) {
    const BRepAdaptor_Surface side(TopoDS::Face(body.made.front().what));
    gp_Pnt where;
    gp_Vec u, v;
    // The v direction runs from the first section to the last. Measured against the direction away
    // from the axis, pi / 2 is straight up, a smaller angle leans outwards and a larger one
    // inwards.
    side.D1(side.FirstUParameter() + 0.1 * (side.LastUParameter() - side.FirstUParameter()),
            end ? side.LastVParameter() : side.FirstVParameter(), where, u, v);
    const gp_Vec out = gp_Vec(where.X(), where.Y(), 0).Normalized();
    return std::atan2(v.Z(), v.Dot(out));
  };
  Tangency straight, slanting;
  straight.kind = Tangency::perpendicular;
  slanting.kind = Tangency::angle;
  slanting.radians = 1;
  const Outcome upright = loftOf({circleAt(2, 0), circleAt(1, 3)}, shaped(true), {straight, straight});
  ASSERT_EQ(upright.status, Velt::Ok) << upright.why;
  EXPECT_NEAR(slopeAt(upright, false), pi / 2, 1e-6);
  EXPECT_NEAR(slopeAt(upright, true), pi / 2, 1e-6);
  const Outcome flared = loftOf({circleAt(2, 0), circleAt(2, 3)}, shaped(true), {slanting, slanting});
  ASSERT_EQ(flared.status, Velt::Ok) << flared.why;
  EXPECT_NEAR(slopeAt(flared, false), 1, 1e-3);
  // The side leaves the first circle outwards at 1 radian and has to come back in to the equal
  // circle at the end. There v points inwards, which gives pi - 1.
  EXPECT_NEAR(slopeAt(flared, true), pi - 1, 1e-3) << "seen from the end both sides are alike";
}

TEST(Loft, LeavesSectionsWithCornersAtGivenAngles)
{
  // Returns the largest difference between the expected slope of the sides at the bottom and the actual one.
  const auto worstLean = [](const Outcome& body, double expected) {
    double worst = 0;
    for (const Made& made : body.made)
      if (made.role == Role::side)
      {
        const BRepAdaptor_Surface side(TopoDS::Face(made.what));
        for (const double share : {0., 0.3, 1.})
        {
          gp_Pnt where;
          gp_Vec u, v;
          side.D1(side.FirstUParameter() + share * (side.LastUParameter() - side.FirstUParameter()),
                  side.FirstVParameter(), where, u, v);
          // The lean is the angle between the normal of the side and the horizontal, which is 0
          // for an upright wall. Its sign is dropped, so leaning inwards and outwards count alike.
          // The shares 0 and 1 test the corners, where neighbouring sides meet.
          worst = std::max(worst, std::abs(std::asin(std::abs(u.Crossed(v).Normalized().Z())) - expected));
        }
      }
    return worst;
  };
  // The first two angles lean outwards, and 2 is beyond pi / 2 and leans inwards. The expected
  // leans are about 1.17, 0.37 and 0.43.
  for (const double angle : {0.4, 1.2, 2.})
  {
    Tangency slanting;
    slanting.kind = Tangency::angle;
    slanting.radians = angle;
    const Outcome body = loftOf({square(8, 0), circleAt(4, 9)}, shaped(true), {slanting, slanting});
    ASSERT_EQ(body.status, Velt::Ok) << body.why;
    EXPECT_LT(worstLean(body, std::abs(pi / 2 - angle)), 1e-6) << angle;
  }

  // A loft that continues the inclined sides of a body upwards must be tangent to them, also at their edges.
  const double lean = 0.3, top = 8 - 4 * std::tan(lean);
  const Outcome below = extrude(region({square(8, 0)}), {0, 0, 2}, lean, true);
  Tangency smooth;
  smooth.kind = Tangency::smooth;
  for (const TopoDS_Shape& face : entitiesOf(below.shape, TopAbs_FACE))
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (boxOf(edge.Current()).CornerMin().Z() > 1.9 && boxOf(face).CornerMin().Z() < 1)
        smooth.neighbours.push_back({TopoDS::Edge(edge.Current()), TopoDS::Face(face)});
  const Outcome above = loftOf({square(top, 2), circleAt(1, 6)}, shaped(true), {smooth});
  ASSERT_EQ(above.status, Velt::Ok) << above.why;
  EXPECT_LT(worstLean(above, lean), 1e-6);
}

TEST(Loft, RefusesWhatDoesNotFit)
{
  const TopoDS_Shape line = polygon({{0, 0, 0}, {4, 0, 0}}, false);
  // In order: no section, a single one, a closed one with an open one, two points, a point between
  // two sections, and a null shape.
  for (const auto& sections : std::vector<std::vector<TopoDS_Shape>>{{},
                                                                     {square(1, 0)},
                                                                     {square(1, 0), line},
                                                                     {point(0), point(1)},
                                                                     {square(1, 0), point(1), square(1, 2)},
                                                                     {square(1, 0), TopoDS_Shape()}})
    EXPECT_EQ(loftOf(sections).status, Velt::InvalidInput);
  // Two equal sections in the same place enclose nothing. Only success is ruled out here, not a
  // particular failure. Two separate sections are refused as well if the loft has to close into a
  // ring.
  EXPECT_NE(loftOf({square(1, 0), square(1, 0)}).status, Velt::Ok);
  EXPECT_EQ(loftOf({square(1, 0), square(1, 1)}, shaped(true, false, true)).status, Velt::InvalidInput);
}

// Any corner may be matched with any other, as between two gears. The time must not grow much faster than the number of
// corners.
TEST(Loft, SectionsWithManyCornersAreMatchedInTime)
{
  // Returns the timed work as a callable. It outlives this call, so `teeth` and `section` are
  // captured by value. The corners alternate between the radii 4 and 5, two for each tooth.
  const auto gear = [](int teeth) {
    const auto section = [=](double z) {
      std::vector<gp_Pnt> corners;
      for (int i = 0; i < 2 * teeth; ++i)
        corners.emplace_back((i % 2 ? 5 : 4) * std::cos(i * pi / teeth), (i % 2 ? 5 : 4) * std::sin(i * pi / teeth), z);
      return polygon(corners);
    };
    return [=] { EXPECT_EQ(loftOf({section(0), section(3)}).status, Velt::Ok); };
  };
  // Compares sections of 80 corners with sections of 20, four times as many.
  EXPECT_TRUE(takesAtMost(100, gear(40), gear(10)));
}
