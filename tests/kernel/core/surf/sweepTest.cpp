// Tests for extrusions, revolutions and sweeps: volumes and areas against formulas, and the origin of each face.
#include "profiles.h"

#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "join/cleaning.h"
#include "planar.h"
#include "relocation.h"
#include "surf/extrude.h"
#include "surf/hostCurves.h"
#include "surf/revolve.h"
#include "surf/sweep.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColgp_HArray1OfPnt.hxx>

using namespace kel;
using namespace kel::test;

namespace {

// Returns a helix around the z axis that starts at (radius, 0, 0) and runs upwards.
TopoDS_Shape helix(double radius, double pitch, double turns)
{
  VxGeHelix curve;
  // The height is given as a total: a pitch of 4 and 3 turns make 12.
  EXPECT_TRUE(curve.set({0, 0, 0}, {0, 0, 1}, {radius, 0, 0}, radius, pitch * turns, turns, true));
  const VxGeCurve3d* const chain = &curve;
  return wireAlong(&chain, 1).shape;
}

// Returns a rectangle of 10 by 6 with rounded corners.
TopoDS_Shape plate(double radius)
{
  std::vector<TopoDS_Edge> edges;
  // The centres of the corner arcs lie one radius inside the outline. With radius 1 they are at x
  // = 4 or -4 and y = 2 or -2.
  const double x = 5 - radius, y = 3 - radius;
  const gp_Pnt centres[] = {{x, -y, 0}, {x, y, 0}, {-x, y, 0}, {-x, -y, 0}};
  const gp_Dir starts[] = {{0, -1, 0}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}};
  for (int i = 0; i < 4; ++i)
  {
    // Each arc starts in its own direction from the centre and turns left by a quarter, so it ends
    // in the direction in which the next arc starts.
    edges.push_back(edgeAlong(new Geom_Circle(gp_Ax2(centres[i], gp::DZ(), starts[i]), radius), 0, pi / 2));
    const gp_Vec out = gp_Vec(starts[(i + 1) % 4]) * radius;
    const gp_Pnt& next = centres[(i + 1) % 4];
    // With radius 3, the centres on the left coincide and so do those on the right. The straight
    // edge between them would have no length and is left out, so only two straight edges remain.
    if (next.Distance(centres[i]) > 0)
      edges.push_back(edgesAlong(polygon({centres[i].Translated(out), next.Translated(out)}, false)).front());
  }
  return region({wireOf(edges).shape});
}

}   // namespace

TEST(Extrude, VolumesAndAreas)
{
  // A side that leans by this angle moves by 4 * tan(0.1), about 0.401, over the height. The upper
  // edge of the square is then about 9.197 long.
  const double lean = 0.1, inset = 4 * std::tan(lean);
  const TopoDS_Shape square = rectangle(10, 10), holed = region({rectangle(10, 10), circle(2)});
  // The line ends inside the region and does not divide it. The results must have the faces of a
  // plain square, without walls along the line.
  const Outcome drawnOn = imprint(region({square}), polygon({{-1, 0, 0}, {1, 0, 0}}, false));
  // Each row gives the expected volume of a solid or area of a sheet, then the number of faces.
  // The slanting prism keeps its volume of 400 because only the height of 4 counts. For the region
  // as a sheet, the outline gives 40 * 4 = 160 and the hole 2 * pi * 2 * 4 = 16 pi.
  check({
    {"square", extrude(square, {0, 0, 4}, 0, true), BodyKind::solid, 400, 6},
    {"line drawn within", extrude(drawnOn.shape, {0, 0, 4}, 0, true), BodyKind::solid, 400, 6},
    {"line drawn within, as a sheet", extrude(drawnOn.shape, {0, 0, 4}, 0, false), BodyKind::sheet, 160, 4},
    {"downwards", extrude(square, {0, 0, -4}, 0, true), BodyKind::solid, 400, 6},
    {"slanting", extrude(square, {3, 0, 4}, 0, true), BodyKind::solid, 400, 6},
    {"hole", extrude(holed, {0, 0, 4}, 0, true), BodyKind::solid, 4 * (100 - 4 * pi), 7},
    {"narrower", extrude(square, {0, 0, 4}, lean, true), BodyKind::solid, frustum(4, 10, 10 - 2 * inset), 6},
    {"narrower downwards", extrude(square, {0, 0, -4}, lean, true), BodyKind::solid, frustum(4, 10, 10 - 2 * inset), 6},
    {"wider", extrude(square, {0, 0, 4}, -lean, true), BodyKind::solid, frustum(4, 10, 10 + 2 * inset), 6},
    {"narrower, so the hole is wider", extrude(holed, {0, 0, 4}, lean, true), BodyKind::solid,
     frustum(4, 10, 10 - 2 * inset) - pi * 4 / 3 * (4 + 2 * (2 + inset) + (2 + inset) * (2 + inset)), 7},
    {"outline as a sheet", extrude(square, {0, 0, 4}, 0, false), BodyKind::sheet, 160, 4},
    {"region as a sheet", extrude(holed, {0, 0, 4}, 0, false), BodyKind::sheet, 160 + 16 * pi, 5},
    {"open line, though a solid was asked for",
     extrude(polygon({{0, 0, 0}, {3, 0, 0}, {3, 1, 0}}, false), {0, 0, 2}, 0, true), BodyKind::sheet, 8, 2},
  });
}

TEST(Extrude, TapersWhatHasNoStraightSides)
{
  // The slant is the length of a leaning side measured up the side, about 4.02 for a height of 4.
  // The areas of the sheets need it in place of the height.
  const double lean = 0.1, inset = 4 * std::tan(lean), slant = 4 / std::cos(lean);
  const TopoDS_Shape corner = polygon({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false);
  const TopoDS_Shape ellipse = wireOf({edgeAlong(new Geom_Ellipse(gp_Ax2(), 5, 3), 0, 2 * pi)}).shape;
  // By Steiner's formula, the area inside an offset curve at distance d is A - L d + pi d^2.
  const double area = 15 * pi, girth = 25.526998863398124, height = 4, d = inset;
  // Integrating Steiner's formula over the height while the distance grows evenly from 0 to d
  // gives h * (A - L * d / 2 + pi * d * d / 3). For the sheets, the mean length counts: the open
  // line shrinks from 20 to 20 - 2 * d because both legs lose d at the corner, so the mean is 20 -
  // d.
  check({
    {"ellipse", extrude(ellipse, {0, 0, 4}, lean, true), BodyKind::solid,
     height * (area - girth * d / 2 + pi * d * d / 3), 3},
    {"slanting cylinder", extrude(circle(5), {2, 0, 4}, lean, true), BodyKind::solid,
     pi * 4 / 3 * (25 + (5 - d) * (5 - d) + 5 * (5 - d)), 3, 1e-4},
    {"open line leans to its left", extrude(corner, {0, 0, 4}, lean, false), BodyKind::sheet, slant * (20 - d), 2},
    {"outline as a sheet", extrude(rectangle(10, 10), {0, 0, 4}, lean, false), BodyKind::sheet, slant * (40 - 4 * d),
     4},
  });
  const std::vector<TopoDS_Shape> sides = entitiesOf(extrude(circle(5), {0, 0, 4}, lean, true).shape, TopAbs_FACE);
  EXPECT_TRUE(std::any_of(
    sides.begin(), sides.end(),
    [](const TopoDS_Shape& side) { return BRepAdaptor_Surface(TopoDS::Face(side)).GetType() == GeomAbs_Cone; }))
    << "a round outline leans as a cone, no spline";
  // At height 60 the inset would be 60 * tan(0.1), about 6.02, while the circle has a radius of 3
  // and the ellipse a smaller half axis of 3.
  for (const TopoDS_Shape& narrow : {ellipse, circle(3)})   // vanishes before the end
    EXPECT_NE(guarded("extrude", [&] { return extrude(narrow, {0, 0, 60}, lean, true); }).status, Velt::Ok);

  // Drop-shaped outlines: one edge that returns to its start at an angle. Its offsets keep this corner, so the slope of the side
  // varies slightly towards it. If the edge is divided for the offset, the offsets of its parts must stay connected.
  const std::pair<double, std::vector<gp_Pnt>> drops[] = {
    {4, {{0, -1, 0}, {3, 1, 0}, {0, 3, 0}, {-3, 1, 0}, {0, -1, 0}}},
    {20, {{0, -10, 0}, {50, 10, 0}, {25, 70, 0}, {-25, 70, 0}, {-50, 10, 0}, {0, -10, 0}}},
  };
  for (const auto& [height, poles] : drops)
  {
    const double d = height * std::tan(lean);
    const Handle(Geom_BSplineCurve) drop = spline(3, poles);
    const TopoDS_Shape outline = region({wireOf({edgeAlong(drop, 0, drop->LastParameter())}).shape});
    // The outline is symmetric about the y axis, so the angle at the corner is twice the slope of
    // its first leg. The first drop leaves towards (3, 2) at 0.588 and arrives at -0.588, which
    // makes a turn of 1.176.
    const double turn = 2 * std::atan2(poles[1].Y() - poles[0].Y(), poles[1].X());
    // The smooth part of the outline turns by 2 pi less the corner and contributes half of that.
    // The sharp corner contributes the tangent of its half turn instead. For the first drop this
    // is 3.142 - 0.588 + 0.667, about 3.220, and takes the place of pi in Steiner's formula.
    const double growth = pi - turn / 2 + std::tan(turn / 2);
    const double length = GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(drop));
    const double volume = height * (areaOf(outline) - length * d / 2 + growth * d * d / 3);
    check({{"drop", extrude(outline, {0, 0, height}, lean, true), BodyKind::solid, volume, 3, 1e-3}});
  }
}

// At the corners of such outlines, the sides meet in curves. Some sides must be extended to meet at all.
TEST(Extrude, TapersOutlinesWithCurvedEdgesAtCorners)
{
  const double height = 4, lean = 0.1, inset = height * std::tan(lean);
  // The common area of two circles that overlap slightly or almost completely. Its offsets have the same shape.
  for (const double apart : {6., 1.})
  {
    // Half the opening of each arc, from its middle to the point where the circles meet. For a
    // distance of 6 and a radius of 5, this is acos(0.6), about 0.927.
    const double radius = 5, angle = std::acos(apart / 2 / radius);
    const auto arc = [&](double x, double middle) {
      return edgeAlong(new Geom_Circle(gp_Ax2({x, 0, 0}, gp::DZ()), radius), middle - angle, middle + angle);
    };
    // The area common to two circles of radius r whose centres stay where they are. It consists of
    // two equal circular segments. For a distance of 6 and r = 5 it is 25 * (1.855 - 0.96), about
    // 22.4.
    const auto lens = [=](double r) {
      const double half = std::acos(apart / 2 / r);
      return r * r * (2 * half - std::sin(2 * half));
    };
    // The left circle supplies the right arc, around angle 0, and the right circle supplies the
    // left arc, around pi.
    const TopoDS_Shape overlap = region({wireOf({arc(-apart / 2, 0), arc(apart / 2, pi)}).shape});
    // The volume comes from Simpson's rule with the areas at the bottom, the middle and the top.
    // It is not exact for this shape, so the tolerance is wider.
    check({{"lens", extrude(overlap, {0, 0, height}, lean, true), BodyKind::solid,
            height / 6 * (lens(radius) + 4 * lens(radius - inset / 2) + lens(radius - inset)), 4, 1e-4}});
  }

  // A block with a notch, one half of which is a spline. Each corner adds a term to Steiner's formula.
  const std::vector<gp_Pnt> points = {{5, 4, 0}, {0, 8, 0}, {0, 0, 0}, {10, 0, 0}, {10, 8, 0}};
  // Runs from the last point back to the first and so closes the open polygon of four straight
  // edges.
  const Handle(Geom_BSplineCurve) bent = spline(3, {points[4], {8, 7, 0}, {7, 5, 0}, points[0]});
  std::vector<TopoDS_Edge> edges = edgesAlong(polygon(points, false));
  edges.push_back(edgeAlong(bent, 0, bent->LastParameter()));
  const TopoDS_Shape notched = region({wireOf(edges).shape});
  std::vector<gp_Vec> ways;   // directions of the edges at each corner, arriving and leaving
  // A straight edge has the same direction at both ends and is entered twice. Entries 2 * i and 2
  // * i + 1 are then the directions at the start and at the end of edge i, also for the spline,
  // whose two directions differ.
  for (size_t i = 0; i < 4; ++i)
    ways.insert(ways.end(), 2, gp_Vec(points[i], points[i + 1]));
  ways.insert(ways.end(), {bent->DN(0, 1), bent->DN(bent->LastParameter(), 1)});
  double growth = pi, length = GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(bent));
  for (size_t i = 0; i < 5; ++i)
  {
    // Compares the end of edge i with the start of the next one. The remainder by 10 leads from
    // the spline back to the first edge. The angle is signed, so the inner corner of the notch
    // counts as negative.
    const double turn = ways[2 * i + 1].AngleWithRef(ways[(2 * i + 2) % 10], gp::DZ());
    // A corner replaces half its turn by the tangent of half its turn. A right angle adds 1 - pi /
    // 4, about 0.215.
    growth += std::tan(turn / 2) - turn / 2;
    // The fifth edge is the spline, whose length is already in the sum.
    length += i < 4 ? points[i].Distance(points[i + 1]) : 0;
  }
  // Outwards, the term with the length changes its sign, but the term with the square of the
  // distance does not. Five sides and two caps make 7 faces.
  check({
    {"notch", extrude(notched, {0, 0, height}, lean, true), BodyKind::solid,
     height * (areaOf(notched) - length * inset / 2 + growth * inset * inset / 3), 7, 1e-3},
    {"notch, wider", extrude(notched, {0, 0, height}, -lean, true), BodyKind::solid,
     height * (areaOf(notched) + length * inset / 2 + growth * inset * inset / 3), 7, 1e-3},
  });
}

TEST(Extrude, RoundedCornersEndWhereTheTaperReachesThem)
{
  // The rounded corners become cones. Above the apexes of these cones the sides meet in edges.
  const double height = 8, lean = 0.2, slope = std::tan(lean), end = height * slope;
  // Both radii are smaller than the inset at the top, 8 * tan(0.2) or about 1.62, so the cones
  // close below the top, at heights of about 2.47 and 4.93.
  for (const double radius : {0.5, 1.})
  {
    const Outcome body = extrude(plate(radius), {0, 0, height}, lean, true);
    ASSERT_EQ(body.status, Velt::Ok) << body.why;
    // The volume with sharp corners. At inset t the section is (10 - 2 * t) * (6 - 2 * t) = 60 -
    // 32 * t + 4 * t * t, integrated here from the bottom to the top.
    const double sharp = 60 * height - 16 * end * height + 4 * end * end * height / 3;
    // Rounding takes (4 - pi) * r * r from the section. This loss shrinks with the radius to
    // nothing at the apexes, at height radius / slope, so it adds up to a third of the product of
    // base and height.
    const double volume = sharp - (4 - pi) * std::pow(radius, 3) / (3 * slope);
    EXPECT_NEAR(volumeOf(body.shape), volume, 1e-5 * volume);
    // Four flat sides, four cones and two caps. Each of them must also have an entry that says
    // where it came from.
    EXPECT_EQ(entitiesOf(body.shape, TopAbs_FACE).size(), 10u);
    EXPECT_EQ(body.made.size(), 10u) << rolesOf(body);
  }
}

TEST(Extrude, RoundOutlinesTaperToAnApexOrARidge)
{
  const double lean = 0.4, slope = std::tan(lean);
  // The inset reaches the radius of 3 exactly at the end, so the cone has a volume of 9 * pi * (3
  // / slope) / 3 and no upper face. That leaves two faces.
  check({{"disk", extrude(region({circle(3)}), {0, 0, 3 / slope}, lean, true), BodyKind::solid, 9 * pi / slope, 2}});
  // An inset of 3 is half the width of the plate, so the body ends in a ridge. With sharp corners
  // its volume is (180 - 144 + 36) / slope = 72 / slope. There are 8 sides and a bottom, or only 6
  // sides with radius 3, where two straight edges are missing.
  for (const double radius : {1., 3.})   // with the larger radius, cones and flat sides end at the same height
    check({{"plate", extrude(plate(radius), {0, 0, 3 / slope}, lean, true), BodyKind::solid,
            (72 - (4 - pi) * std::pow(radius, 3) / 3) / slope, radius < 3 ? 9u : 7u}});
}

TEST(Extrude, TapersFarFromTheOrigin)
{
  const TopoDS_Shape plate = region({rectangle(10, 10), circle(2)});
  const double lean = 0.1, inset = 4 * std::tan(lean);
  // The tolerance grows with the distance because coordinates get coarser: near 1e7, neighbouring
  // doubles are about 2e-9 apart. It is about 2e-6 at 1e5 and 1e-4 at 1e7.
  for (double distance : {1e5, 1e6, 1e7})
  {
    gp_Trsf move;
    move.SetTranslation({distance, -distance, distance / 2});
    const Outcome leaning = extrude(transformed(plate, move).shape, {0, 0, 4}, lean, true);
    ASSERT_EQ(leaning.status, Velt::Ok) << leaning.why << " at " << distance;
    EXPECT_NEAR(volumeOf(leaning.shape),
                frustum(4, 10, 10 - 2 * inset) - pi * 4 / 3 * (4 + 2 * (2 + inset) + (2 + inset) * (2 + inset)),
                1e-11 * distance + 1e-6);
  }
}

// Flat faces of a torus that was cut by a block. Their curved and straight edges meet in vertices that are only exact to some
// millionths.
TEST(Extrude, FacesWithCornersThatJustMeet)
{
  const TopoDS_Shape ring = engineBoolean(Combine::subtract, BRepPrimAPI_MakeTorus(3.5, 1.5).Shape(),
                                          BRepPrimAPI_MakeBox(gp_Pnt(-1, 1, -1), 2, 2, 2).Shape())
                              .shape;
  std::vector<double> first;
  // The same body at different sizes must give the same volumes once these are divided by the cube
  // of the size. The height of the extrusion grows with the size too.
  for (const double size : {1., 25.4, 1000.})
  {
    gp_Trsf scale;
    scale.SetScaleFactor(size);
    const TopoDS_Shape body = BRepBuilderAPI_Transform(ring, scale, true).Shape();
    std::vector<double> volumes;
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face)))
        for (const double taper : {0., 0.1})
        {
          const Outcome made = extrude(face, gp_Vec(plane->Axis().Direction()) * size / 2, taper, true);
          ASSERT_EQ(made.status, Velt::Ok) << made.why << " at size " << size;
          volumes.push_back(volumeOf(made.shape) / std::pow(size, 3));
        }
    // Sorting makes the comparison independent of the order in which the faces come.
    std::sort(volumes.begin(), volumes.end());
    // The first size supplies the values with which the later sizes are compared.
    first = first.empty() ? volumes : first;
    ASSERT_EQ(volumes.size(), first.size());
    for (size_t i = 0; i < first.size(); ++i)
      EXPECT_NEAR(volumes[i], first[i], 1e-5);
  }
  // Five sides of the block cut the ring, and each flat face is extruded straight and tapered. The
  // sixth side, at y = 1, lies in the hole of the torus, whose inner radius is 2.
  EXPECT_EQ(first.size(), 10u);
}

TEST(Extrude, SaysWhereEachFaceCameFrom)
{
  // A closed outline gives one side for each edge in the order of the edges, then the two caps.
  EXPECT_EQ(rolesOf(extrude(polygon({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}), {0, 0, 1}, 0, true)),
            "side0 side1 side2 bottom0 top0");
  // An open line has no caps. Instead, the lower and upper edges of each side are named, and the
  // rails are the upright edges at the two ends of the line.
  EXPECT_EQ(rolesOf(extrude(polygon({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, false), {0, 0, 1}, 0, false)),
            "side0 side1 bottomEdge0 topEdge0 bottomEdge1 topEdge1 rail0 rail1");
}

TEST(Extrude, RefusesWhatGivesNoBody)
{
  const TopoDS_Shape square = rectangle(10, 10);
  const double nan = std::nan("");
  // Zero, undefined or empty input must be refused as such. For the cases below that are well
  // formed but give no body, any status other than Ok will do.
  EXPECT_EQ(extrude(square, {0, 0, 0}, 0, true).status, Velt::InvalidInput);
  EXPECT_EQ(extrude(square, {0, 0, nan}, 0, true).status, Velt::InvalidInput);
  EXPECT_EQ(extrude(square, {0, 0, 1}, nan, true).status, Velt::InvalidInput);
  EXPECT_EQ(extrude({}, {0, 0, 1}, 0, true).status, Velt::InvalidInput);
  EXPECT_NE(extrude(square, {1, 0, 0}, 0, true).status, Velt::Ok) << "within its plane";
  EXPECT_NE(extrude(polygon({{0, 0, 0}, {1, 0, 0}}, false), {2, 0, 0}, 0, false).status, Velt::Ok) << "along itself";
  EXPECT_NE(guarded("extrude",
                    [&] {
                      // The inset of 6.02 at height 60 is more than half the side of 10.
                      return extrude(square, {0, 0, 60}, 0.1, true);
                    })
              .status,
            Velt::Ok)
    << "runs over its tip";
}

TEST(Revolve, VolumesAndAreas)
{
  const gp_Ax1 y(gp_Pnt(), gp_Dir(0, 1, 0));
  const TopoDS_Shape away = polygon({{3, 0, 0}, {5, 0, 0}, {5, 1, 0}, {3, 1, 0}}),
                     at = polygon({{0, 0, 0}, {5, 0, 0}, {5, 1, 0}, {0, 1, 0}});
  const TopoDS_Shape open = polygon({{0, 0, 0}, {5, 0, 0}, {5, 1, 0}, {0, 1, 0}}, false),
                     off = polygon({{4, 0, 0}, {4, 2, 0}}, false);
  // The two inner poles lie on the axis and the middle of the curve lies halfway between them, at
  // the origin. There the curve touches the axis without crossing it.
  const Handle(Geom_Curve) waist = spline(2, {{3, -3, 0}, {0, -1, 0}, {0, 1, 0}, {3, 3, 0}});
  const TopoDS_Shape touching =
    wireOf({edgeAlong(waist, 0, 2), TopoDS::Edge(entitiesOf(polygon({{3, 3, 0}, {3, -3, 0}}, false), TopAbs_EDGE)[0])})
      .shape;
  // The angle 0 stands for a whole turn, and so does an angle beyond one, such as -7. The ring has
  // pi * (25 - 9) * 1 = 16 pi, and a quarter of it gains two end faces. For the touching curve,
  // the full cylinder of 54 pi loses twice 6.6 pi, which leaves 40.8 pi.
  check({
    {"ring", revolve(away, y, 0, true), BodyKind::solid, 16 * pi, 4},
    {"whole turn by its angle", revolve(away, y, 2 * pi, true), BodyKind::solid, 16 * pi, 4},
    {"more than a turn", revolve(away, y, -7, true), BodyKind::solid, 16 * pi, 4},
    {"quarter", revolve(away, y, pi / 2, true), BodyKind::solid, 4 * pi, 6},
    {"quarter backwards", revolve(away, y, -pi / 2, true), BodyKind::solid, 4 * pi, 6},
    {"disc", revolve(at, y, 0, true), BodyKind::solid, 25 * pi, 3},
    {"ends on the axis", revolve(open, y, 0, true), BodyKind::solid, 25 * pi, 3},
    {"ends beside the axis", revolve(off, y, 0, true), BodyKind::solid, 32 * pi, 3},
    {"open sheet", revolve(off, y, pi, false), BodyKind::sheet, 8 * pi, 1},
    {"torus", revolve(circle(1, gp_Ax2({4, 0, 0}, {0, 0, 1})), y, 0, true), BodyKind::solid, 8 * pi * pi, 1},
    {"smooth curve that touches the axis", revolve(touching, y, 0, true), BodyKind::solid, 40.8 * pi, 3},
  });
  EXPECT_EQ(rolesOf(revolve(away, y, 1, true)), "side0 side1 side2 side3 bottom0 top0");
  // After a whole turn the body closes on itself, so there are no caps to name.
  EXPECT_EQ(rolesOf(revolve(away, y, 0, true)), "side0 side1 side2 side3");
  // The outline has four edges, but the one on the axis sweeps no face.
  EXPECT_EQ(rolesOf(revolve(at, y, 0, true)), "side0 side1 side2");
  // The solid is closed by disks at the two ends of the line, and these are the borders.
  EXPECT_EQ(rolesOf(revolve(off, y, 0, true)), "side0 border0 border2") << "named alike with any number of sides";
  EXPECT_EQ(rolesOf(revolve(polygon({{4, 0, 0}, {5, 1, 0}, {4, 2, 0}}, false), y, 0, true)),
            "side0 side1 border0 border2");
  EXPECT_EQ(rolesOf(revolve(off, y, 1, false)), "side0 bottomEdge0 topEdge0 rail0 rail1");
}

TEST(Revolve, Refusals)
{
  const gp_Ax1 y(gp_Pnt(), gp_Dir(0, 1, 0)), z;
  // The line lies at y = 0, perpendicular to the axis, so it only sweeps a flat ring.
  EXPECT_NE(revolve(polygon({{2, 0, 0}, {5, 0, 0}}, false), y, 0, true).status, Velt::Ok) << "a disk without height";
  EXPECT_NE(revolve(rectangle(2, 2), y, 0, true).status, Velt::Ok);
  // The axis is perpendicular to the plane of the outline. Turning about it leaves the outline in
  // this plane, so no volume arises.
  EXPECT_NE(guarded("revolve", [&] { return revolve(rectangle(2, 2), z, 0, true); }).status, Velt::Ok)
    << "in the plane across";
  EXPECT_EQ(revolve(rectangle(2, 2), y, std::nan(""), true).status, Velt::InvalidInput);
}

TEST(Sweep, VolumesAndAreas)
{
  // Both sections look the same along x, a square of 2 by 2. The second is sheared by up to 0.5
  // along the path, which must not change the volume.
  const TopoDS_Shape square = polygon({{0, -1, -1}, {0, 1, -1}, {0, 1, 1}, {0, -1, 1}}),
                     leaning = polygon({{-0.5, -1, -1}, {0.5, 1, -1}, {0.5, 1, 1}, {-0.5, -1, 1}});
  const TopoDS_Shape ring = region({square, circle(0.5, gp_Ax2(gp_Pnt(), gp_Dir(1, 0, 0)))});
  // The paths are 20, 40 and 30 long. The frame starts in the middle of a side, so it has five
  // pieces. The third path bends by only about 5e-5 at its second point, and its pieces must still
  // count as separate.
  const TopoDS_Shape corner = polygon({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false),
                     frame = polygon({{0, 0, 0}, {5, 0, 0}, {5, 10, 0}, {-5, 10, 0}, {-5, 0, 0}}),
                     rounded = polygon({{0, 0, 0}, {10, 0, 0}, {20, 0, 0.0005}, {20, 10, 0}}, false);
  const TopoDS_Shape bend =
    wireOf({edgeAlong(new Geom_Circle(gp_Ax2({0, 10, 0}, {0, 0, 1}, {0, -1, 0}), 10), 0, pi / 2)}).shape;
  const TopoDS_Shape round = circle(10, gp_Ax2({0, 10, 0}, {0, 0, 1}, {0, -1, 0})),
                     straight = polygon({{0, 0, 0}, {10, 0, 0}}, false);
  SweepOptions plain, twist, narrow, taper, inset;
  // The first inset belongs to the start and the second to the end, and a negative one moves
  // outwards. A side of 2 becomes 2 - 0.4 = 1.6 at the start and 2 + 1 = 3 at the end.
  inset.insets = {0.2, -0.5};
  taper.taper = 0.05;
  twist.motion.twist = 3;
  narrow.motion.scale = 0.5;
  // Volumes are the area of the section times the length of the path, whether twisted or not. An
  // open path gives one wall for each edge and piece and two caps: the corner has 4 * 2 + 2 = 10
  // faces. The closed frame has no caps, so 4 * 5 = 20.
  check({
    {"mitred corner", sweep(square, corner, plain, true), BodyKind::solid, 80, 10},
    {"sheet", sweep(square, corner, plain, false), BodyKind::sheet, 160, 8},
    {"a point off the line by the last digit", sweep(square, rounded, plain, true), BodyKind::solid, 120, 14},
    {"the same as a sheet", sweep(square, rounded, plain, false), BodyKind::sheet, 240, 12},
    {"the same with a section that leans", sweep(leaning, rounded, plain, true), BodyKind::solid, 120, 14},
    {"with a hole", sweep(ring, corner, plain, true), BodyKind::solid, 20 * (4 - pi / 4), 12},
    {"frame", sweep(square, frame, plain, true), BodyKind::solid, 160, 20},
    {"frame with a hole", sweep(ring, frame, plain, true), BodyKind::solid, 40 * (4 - pi / 4), 25},
    {"bend", sweep(square, bend, plain, true), BodyKind::solid, 20 * pi, 6},
    {"full circle", sweep(square, round, plain, true), BodyKind::solid, 80 * pi, 4},
    {"twisted bar", sweep(square, straight, twist, true), BodyKind::solid, 40, 6},
    {"twisted around a corner", sweep(square, corner, twist, true), BodyKind::solid, 80, 10},
    {"narrowing bar", sweep(square, straight, narrow, true), BodyKind::solid, frustum(10, 2, 1), 6},
    {"tapered bar", sweep(square, straight, taper, true), BodyKind::solid, frustum(10, 2, 2 - 20 * std::tan(0.05)), 6},
    {"drawn in at the start and out at the end", sweep(square, straight, inset, true), BodyKind::solid,
     frustum(10, 1.6, 3), 6},
    {"the same drawn out", extrude(square, {10, 0, 0}, 0, true, inset.insets), BodyKind::solid, frustum(10, 1.6, 3), 6},
    {"twisted in a bend, with a hole", sweep(ring, bend, twist, true), BodyKind::solid, 5 * pi * (4 - pi / 4), 7},
  });
}

// Later edits recognise such sides as flat only if they lie on planes, as those of a tapered extrusion do. Even the smallest twist
// makes them curved.
TEST(Sweep, SidesOfAFrustumAreOnPlanes)
{
  const TopoDS_Shape block = polygon({{-40, -25, 0}, {40, -25, 0}, {40, 25, 0}, {-40, 25, 0}}),
                     gusset = polygon({{-20, -20, 0}, {40, -20, 0}, {40, -10, 0}, {-10, 40, 0}, {-20, 40, 0}}),
                     upright = polygon({{0, 0, 0}, {0, 0, 60}}, false);
  for (const TopoDS_Shape& section : {block, gusset})
    for (const auto& [scale, twist] : {std::pair(0.5, 0.), std::pair(1.6, 0.), std::pair(0.5, 1e-6)})
    {
      SweepOptions shape;
      shape.motion.scale = scale;
      shape.motion.twist = twist;
      const std::vector<TopoDS_Shape> faces = entitiesOf(sweep(section, upright, shape, true).shape, TopAbs_FACE);
      const size_t flat = std::count_if(faces.begin(), faces.end(), [](const TopoDS_Shape& face) {
        return BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Plane;
      });
      // With any twist only the two end faces stay flat.
      EXPECT_EQ(flat, twist == 0 ? faces.size() : 2) << scale << " " << twist;
    }
}

TEST(Sweep, KeepsUprightOnAHelix)
{
  const TopoDS_Shape path = helix(5, 4, 3);
  // Three turns at radius 5 are 30 pi around and 12 up, about 95 along the helix. The rise is the
  // upward part of the unit tangent.
  const double length = std::hypot(30 * pi, 12), rise = 12 / length;
  const gp_Dir across(0, rise, -std::sqrt(1 - rise * rise)), out(1, 0, 0);   // perpendicular to the path at its start
  const auto corner = [&](double a, double b) {
    return gp_Pnt(5, 0, 0).Translated(gp_Vec(out) * a + gp_Vec(across) * b);
  };
  const TopoDS_Shape square = polygon({corner(-0.5, -0.5), corner(0.5, -0.5), corner(0.5, 0.5), corner(-0.5, 0.5)});
  SweepOptions upright;
  upright.motion.roll = PathMotion::Roll::upright;
  upright.motion.up = {0, 0, 1};
  const Outcome spring = guarded("sweep", [&] { return sweep(square, path, upright, true); });
  ASSERT_EQ(spring.status, Velt::Ok) << spring.why;
  // The section is a square with side 1, so the volume equals the length of the path.
  EXPECT_NEAR(volumeOf(spring.shape), length, 1e-3 * length);
  // The first four entries are the sides, and the caps follow at 4 and 5. After three whole turns,
  // the end must be the start moved up by 12, which fails if the section rolls on the way.
  const Bnd_Box start = boxOf(spring.made[4].what), end = boxOf(spring.made[5].what);
  EXPECT_LT(end.CornerMin().Distance(start.CornerMin().Translated({0, 0, 12})), 1e-3)
    << "after whole turns it stands as it began";
  EXPECT_LT(end.CornerMax().Distance(start.CornerMax().Translated({0, 0, 12})), 1e-3);
}

TEST(Sweep, StaysTrueToLongAndUnevenPaths)
{
  // If the centre of a section moves along the path and the section is perpendicular to it, the volume is area times length.
  for (const double turns : {0.5, 3., 200.})
  {
    const double length = turns * std::hypot(20 * pi, 3);
    const Outcome spring = guarded("sweep", [&] {
      // The normal of the circle is the direction of the helix at its start: 20 pi around and 3 up
      // for each turn.
      return sweep(circle(1, gp_Ax2({10, 0, 0}, {0, 20 * pi, 3})), helix(10, 3, turns), {}, true);
    });
    ASSERT_EQ(spring.status, Velt::Ok) << spring.why;
    // Compared as a ratio, so that one tolerance serves both half a turn and 200 turns.
    EXPECT_NEAR(volumeOf(spring.shape) / (pi * length), 1, 1e-4) << turns;
  }
  const std::vector<gp_Pnt> points = {{0, 0, 0}, {10, 0, 0}, {20, 4, 3}, {30, -3, 3}, {40, 0, -4}, {50, 2, 2}};
  const TopoDS_Shape square = polygon({{0, -1, -1}, {0, 1, -1}, {0, 1, 1}, {0, -1, 1}});
  // Degree 1 makes a polyline with corners, the higher degrees make smooth curves. The first two
  // poles lie on the x axis, so each curve starts along x, perpendicular to the square.
  for (const int degree : {1, 2, 3})
  {
    const Handle(Geom_BSplineCurve) curve = spline(degree, points);
    const TopoDS_Shape path = wireOf({edgeAlong(curve, curve->FirstParameter(), curve->LastParameter())}).shape;
    const Outcome bar = guarded("sweep", [&] { return sweep(square, path, {}, true); });
    ASSERT_EQ(bar.status, Velt::Ok) << bar.why;
    const double volume = 4 * GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve));
    EXPECT_NEAR(volumeOf(bar.shape), volume, 1e-6 * volume) << "degree " << degree;
  }
}

TEST(Sweep, RollsAlongPathsThatLeaveTheirPlane)
{
  // A frame whose corners do not lie in one plane, and a pipe with bends in perpendicular planes. However the section rotates on
  // its way, the volume is its area times the length of the path.
  const TopoDS_Shape frame = polygon({{0, 0, 0}, {30, 0, 5}, {30, 20, 0}, {0, 20, 5}});
  const auto bend = [](gp_Pnt centre, gp_Dir axis, gp_Dir from) {
    return edgeAlong(new Geom_Circle(gp_Ax2(centre, axis, from), 10), 0, pi / 2);
  };
  const auto line = [](gp_Pnt from, gp_Pnt to) { return edgesAlong(polygon({from, to}, false)).front(); };
  // The first bend lies in the plane z = 0 and ends at (20, 10, 0). The second starts there, lies
  // in the plane x = 20 and ends at (20, 20, 10), where the last line goes straight up.
  const TopoDS_Shape pipe = wireOf({line({0, 0, 0}, {10, 0, 0}), bend({10, 10, 0}, {0, 0, 1}, {0, -1, 0}),
                                    bend({20, 10, 10}, {1, 0, 0}, {0, 0, -1}), line({20, 20, 10}, {20, 20, 25})})
                              .shape;
  for (const TopoDS_Shape& path : {frame, pipe})
    for (const PathMotion::Roll roll : {PathMotion::Roll::least, PathMotion::Roll::upright, PathMotion::Roll::bank})
    {
      const std::vector<TopoDS_Edge> edges = edgesAlong(path);
      // The section is built on axes taken from the start of the path, so it is perpendicular to
      // either path. Its sides of 2 and 1.4 give the area of 2.8.
      const gp_Ax2 across(startOf(edges.front()), gp_Dir(tangentAtStart(edges)));
      const auto corner = [&](double x, double y) {
        return across.Location().Translated(gp_Vec(across.XDirection()) * x + gp_Vec(across.YDirection()) * y);
      };
      SweepOptions shape;
      shape.motion.roll = roll;
      shape.motion.up = {0, 0, 1};
      const Outcome bar = guarded("sweep", [&] {
        return sweep(polygon({corner(-1, -0.7), corner(1, -0.7), corner(1, 0.7), corner(-1, 0.7)}), path, shape, true);
      });
      ASSERT_EQ(bar.status, Velt::Ok) << bar.why;
      EXPECT_NEAR(volumeOf(bar.shape) / (2.8 * lengthOf(edges)), 1, 1e-5) << int(roll);
    }
}

// A path in space that joins lines and arcs into one spline. The sweep must recognise the parts, so that its faces are cylinders
// and tori.
TEST(Sweep, RecognisesJoinedLinesAndArcs)
{
  GeomConvert_CompCurveToBSplineCurve joined(new Geom_TrimmedCurve(new Geom_Line({}, {1, 0, 0}), 0, 10));
  // The first arc continues the line from (10, 0, 0) to (20, 10, 0). The second leaves the plane
  // there and rises to (20, 20, 10).
  const gp_Ax2 flat({10, 10, 0}, {0, 0, 1}, {0, -1, 0}), upright({20, 10, 10}, {1, 0, 0}, {0, 0, -1});
  for (const gp_Ax2& axes : {flat, upright})
    ASSERT_TRUE(joined.Add(new Geom_TrimmedCurve(new Geom_Circle(axes, 10), 0, pi / 2), 1e-7, true));
  const Handle(Geom_BSplineCurve) spline = joined.BSplineCurve();
  const TopoDS_Shape path = edgeAlong(spline, spline->FirstParameter(), spline->LastParameter());
  const gp_Ax2 start({}, {1, 0, 0});
  const double length = 10 + 10 * pi;
  // The path has three parts. The circle gives one face for each part and two caps, 5 in all. The
  // rectangle gives 4 * 3 + 2 = 14.
  for (const auto& [section, area, faces] : {std::tuple(region({circle(3, start)}), 9 * pi, 5u),
                                             {polygon({{0, -3, -2}, {0, 3, -2}, {0, 3, 2}, {0, -3, 2}}), 24.0, 14u}})
  {
    // C++17 does not let a lambda capture a structured binding, so the section gets a name of its
    // own here.
    const Outcome pipe = guarded("sweep", [&, &profile = section] { return sweep(profile, path, {}, true); });
    ASSERT_EQ(pipe.status, Velt::Ok) << pipe.why;
    EXPECT_NEAR(volumeOf(pipe.shape), area * length, 1e-9 * area * length);
    EXPECT_EQ(entitiesOf(pipe.shape, TopAbs_FACE).size(), faces);
  }
  // A section that rotates about the path does not give cylinders or tori.
  SweepOptions banked;
  banked.motion.roll = PathMotion::Roll::bank;
  // The section is an open piece of a circle with a single edge, swept as a sheet. One face in the
  // result means that the path was not divided.
  const Outcome gutter = guarded(
    "sweep", [&] { return sweep(wireOf({edgeAlong(new Geom_Circle(start, 3), 0, 2)}).shape, path, banked, false); });
  ASSERT_EQ(gutter.status, Velt::Ok) << gutter.why;
  EXPECT_EQ(entitiesOf(gutter.shape, TopAbs_FACE).size(), 1u);
}

// Splines that only resemble lines and arcs must not be taken apart: one is nearly an arc between its close points, the other has a
// short hook at the end of a long line.
TEST(Sweep, LeavesDrawnSplinesAsTheyAre)
{
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 1000);
  for (int i = 1; i <= points->Length(); ++i)
    points->SetValue(i, {0.01 * i, std::sin(0.006 * i), 0});
  GeomAPI_Interpolate wave(points, false, 1e-7);
  wave.Perform();
  GeomConvert_CompCurveToBSplineCurve hook(new Geom_TrimmedCurve(new Geom_Line({}, {1, 0, 0}), 0, 1000));
  TColgp_Array1OfPnt poles(1, 4);
  // The first two poles lie on the line that precedes them, so the hook continues it smoothly.
  // Only the third pole stands aside, by 1, after a line of 1000.
  for (int i = 0; i < 4; ++i)
    poles(i + 1) = {1000.0 + i, i == 2 ? 1.0 : 0.0, 0};
  ASSERT_TRUE(hook.Add(new Geom_BezierCurve(poles), 1e-7, true));
  for (const Handle(Geom_BSplineCurve) & path : {wave.Curve(), hook.BSplineCurve()})
  {
    const TopoDS_Shape section = region({circle(0.1, gp_Ax2(path->StartPoint(), path->DN(0, 1)))});
    const Outcome bar = guarded("sweep", [&] {
      return sweep(section, edgeAlong(path, path->FirstParameter(), path->LastParameter()), {}, true);
    });
    ASSERT_EQ(bar.status, Velt::Ok) << bar.why;
    const double volume = 0.01 * pi * GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(path));
    EXPECT_NEAR(volumeOf(bar.shape), volume, 1e-5 * volume);
    // One tube and two caps. More faces would mean that the path was divided.
    EXPECT_EQ(entitiesOf(bar.shape, TopAbs_FACE).size(), 3u);
  }
}

// Adding a very small twist must change the orientation of a duct only slightly, not turn it over.
TEST(Sweep, ATwistAddsToHowAPolylineTurnsTheProfile)
{
  const TopoDS_Shape path = polygon({{0, 0, 0}, {0, 0, 40}, {30, 20, 60}, {70, 20, 40}}, false);
  SweepOptions plain;
  plain.motion.roll = PathMotion::Roll::upright;
  plain.motion.up = {1, 0, 0};
  SweepOptions twisted = plain;
  twisted.motion.twist = 1e-3;
  // A twist of 0.001 moves a corner of a 6 by 2 rectangle by about 0.003 if it turns about its
  // centre, since half the diagonal is 3.16. The limits of 0.01 below leave room for this but not
  // for a different roll.
  const Bnd_Box before = boxOf(sweep(rectangle(6, 2), path, plain, true).shape),
                after = boxOf(sweep(rectangle(6, 2), path, twisted, true).shape);
  EXPECT_LT(before.CornerMin().Distance(after.CornerMin()), 0.01);
  EXPECT_LT(before.CornerMax().Distance(after.CornerMax()), 0.01);
}

TEST(Sweep, AProfileMayLeanAgainstAPolyline)
{
  // Every piece is an oblique prism. Its volume is its length times the area of the section as seen along it.
  const Outcome pipe = guarded("sweep", [&] {
    return sweep(circle(5, gp_Ax2({10, 0, 0}, {0, 1, 1})), polygon({{10, 0, 0}, {0, 30, 30}, {0, 70, 70}}, false), {},
                 true);
  });
  ASSERT_EQ(pipe.status, Velt::Ok) << pipe.why;
  // The lean is the cosine of the angle between the normal of the circle and the first leg: 42.43
  // / 43.59, about 0.973. The mitre keeps the area as seen along the path, so the factor holds for
  // both legs. The volume is about 7656.
  const double first = std::hypot(10, 30, 30), lean = std::hypot(30, 30) / first;
  const double volume = 25 * pi * lean * (first + std::hypot(40, 40));
  EXPECT_NEAR(volumeOf(pipe.shape), volume, 1e-4 * volume);
}

// The path of the frame begins within one of its sides. The two walls that meet there are joined into one, which is longer than
// each of them was.
TEST(Sweep, ARoundFrameIsCutAlsoWhereItsPathBeganWithinASide)
{
  const TopoDS_Shape path = polygon({{0, 0, 0}, {60, 0, 0}, {60, 80, 0}, {-60, 80, 0}, {-60, 0, 0}});
  // The sweep gives five walls, and cleaning joins the two that share the first side. Without this
  // step the cuts below would not meet a joined wall.
  const TopoDS_Shape frame = clean(sweep(circle(4, gp_Ax2({}, {1, 0, 0})), path, {}, true).shape).shape;
  ASSERT_EQ(entitiesOf(frame, TopAbs_FACE).size(), 4u);
  // The upper face of the board lies in the plane of the path, so exactly the lower half of the
  // tube is cut into it.
  const TopoDS_Shape board = BRepPrimAPI_MakeBox(gp_Pnt(-80, -20, -20), gp_Pnt(80, 100, 0)).Shape();
  // The area of 16 pi times the length of the path: 60 + 80 + 120 + 80 + 60 = 400.
  const double volume = 16 * pi * 400;
  // One column stands on each side of the point where the path began.
  for (const double x : {-30, 30})
  {
    const TopoDS_Shape column = BRepPrimAPI_MakeCylinder(gp_Ax2({x, 0, -9}, {0, 0, 1}), 4, 18).Shape();
    const Outcome drilled = guarded("drill", [&] { return combine(Combine::subtract, frame, column); });
    ASSERT_EQ(drilled.status, Velt::Ok) << drilled.why;
    // Two cylinders of equal radius that cross at a right angle have 16 / 3 * r * r * r in common,
    // here about 341.3.
    EXPECT_NEAR(volumeOf(drilled.shape), volume - 16 * 64 / 3., 1e-6 * volume) << x;
  }
  const Outcome grooved = guarded("cut", [&] { return combine(Combine::subtract, board, frame); });
  ASSERT_EQ(grooved.status, Velt::Ok) << grooved.why;
  EXPECT_NEAR(volumeOf(grooved.shape), 160 * 120 * 20 - volume / 2, 1e-6 * volume);
}

TEST(Sweep, ThreadsAndSpringsCanBeCut)
{
  // The groove keeps its orientation and depth, so the removed volume follows from its section.

  for (const double turns : {3., 15.})
  {
    const Outcome groove = guarded("sweep", [&] {
      return sweep(polygon({{10.5, 0, -0.9}, {10.5, 0, 0.9}, {9, 0, 0}}), helix(10, 2, turns), {}, true);
    });
    ASSERT_EQ(groove.status, Velt::Ok) << groove.why;
    // The triangle has an area of 1.8 * 1.5 / 2 = 1.35 and its centroid at radius 10. Of it, the
    // part within the bolt is 1.2 wide and 1 deep, with an area of 0.6 and its centroid at 10 - 1
    // / 3. Area times the way of the centroid gives both volumes.
    const double whole = 1.35 * 2 * pi * 10 * turns, taken = 0.6 * 2 * pi * (10 - 1 / 3.) * turns,
                 height = 2 * turns + 10;
    EXPECT_NEAR(volumeOf(groove.shape), whole, 1e-6 * whole);
    // The bolt extends beyond both ends of the groove: with 3 turns it reaches from -5 to 11, the
    // groove from -0.9 to 6.9.
    const TopoDS_Shape bolt = BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, -5}, {0, 0, 1}), 10, height).Shape();
    const Outcome cut = guarded("cut", [&] { return combine(Combine::subtract, bolt, groove.shape); });
    ASSERT_EQ(cut.status, Velt::Ok) << cut.why;
    // The tolerance is relative to the removed volume and not to the whole bolt, where an error in
    // the groove would hardly show.
    EXPECT_NEAR(volumeOf(cut.shape), 100 * pi * height - taken, 1e-5 * taken);

    // A bore along the axis must not change the faces of the thread.
    const TopoDS_Shape bore = BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, -6}, {0, 0, 1}), 4, height + 2).Shape();
    const Outcome bored = guarded("bore", [&] { return combine(Combine::subtract, cut.shape, bore); });
    ASSERT_EQ(bored.status, Velt::Ok) << bored.why;
    const std::vector<TopoDS_Shape> before = entitiesOf(cut.shape, TopAbs_FACE);
    const TopTools_MapOfShape after = mapOf(entitiesOf(bored.shape, TopAbs_FACE));
    // The bore has radius 4 and the groove only reaches down to 9, so just the two flat ends of
    // the bolt may be replaced. The other faces must be the same ones as before.
    EXPECT_EQ(std::count_if(before.begin(), before.end(), [&](const auto& face) { return !after.Contains(face); }), 2);
  }

  // Grinds the lower end of the spring flat at z = 0.3. Only the start of the coil lies that low,
  // so springs of 5 and of 30 turns must lose the same volume.
  const TopoDS_Shape stone = BRepPrimAPI_MakeBox(gp_Pnt(-20, -20, -9), gp_Pnt(20, 20, 0.3)).Shape();
  std::vector<double> lost;
  for (const double turns : {5., 30.})
  {
    const Outcome spring = guarded("sweep", [&] {
      return sweep(circle(1, gp_Ax2({10, 0, 0}, {0, 20 * pi, 3})), helix(10, 3, turns), {}, true);
    });
    const Outcome ground = guarded("cut", [&] { return combine(Combine::subtract, spring.shape, stone); });
    ASSERT_EQ(ground.status, Velt::Ok) << ground.why;
    lost.push_back(volumeOf(spring.shape) - volumeOf(ground.shape));
    // The coil, its two ends and the ground face.
    EXPECT_EQ(entitiesOf(ground.shape, TopAbs_FACE).size(), 4u);
  }
  // Two equal losses could both be zero, so the amount is checked as well.
  EXPECT_GT(lost[0], 25);
  EXPECT_NEAR(lost[0], lost[1], 1e-3);
}

// Threads that run out at both ends. The height is a whole number of turns, so the removed volume equals that of as many rings.
TEST(Sweep, NutsAndStudsAreCutInOneGo)
{
  const struct
  {
    bool isNut;
    // Of the groove; `before` and `turns` count turns, and the groove begins below the body.
    double radius, pitch, before, turns;
    int height;   // in turns
  } cases[] = {{true, 6, 2, 2.13, 8, 4}, {true, 3.0518, 0.99343, 2.4, 10, 5}, {false, 6, 1, 1.63, 7, 4}};
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.radius);
    // The side turns the groove outwards into a nut or inwards into a stud. In the first case the
    // path starts at z = -4.26, and the groove is 0.8 deep.
    const double side = c.isNut ? 1 : -1, low = -c.before * c.pitch, depth = 0.4 * c.pitch, wide = 0.4 * c.pitch;
    // The base lies half a depth outside the material, so that the groove cuts cleanly through the
    // surface. It ends in a point at full depth.
    const TopoDS_Shape section = polygon({{c.radius - side * depth / 2, 0, low - wide},
                                          {c.radius - side * depth / 2, 0, low + wide},
                                          {c.radius + side * depth, 0, low}});
    gp_Trsf down;
    down.SetTranslation({0, 0, low});
    // After moving down, the helix still ends above the body: in the first case at 8 - 2.13 = 5.87
    // turns, while the body is 4 turns high.
    const TopoDS_Shape path = transformed(helix(c.radius, c.pitch, c.turns), down).shape;
    const Outcome groove = guarded("sweep", [&] { return sweep(section, path, {}, true); });
    ASSERT_EQ(groove.status, Velt::Ok) << groove.why;

    const double height = c.height * c.pitch, outer = c.radius + (c.isNut ? 5 : 0), inner = c.isNut ? c.radius : 0;
    TopoDS_Shape blank = BRepPrimAPI_MakeCylinder(outer, height).Shape();
    if (c.isNut)
      blank = combine(Combine::subtract, blank, BRepPrimAPI_MakeCylinder(inner, height).Shape()).shape;
    const Outcome cut = guarded("cut", [&] { return combine(Combine::subtract, blank, groove.shape); });
    ASSERT_EQ(cut.status, Velt::Ok) << cut.why;
    // Of the triangle, two thirds of its depth lie in the material, with an area of 2 / 3 * wide *
    // depth and a centroid a third of the depth from the surface. In the first case, 0.427 * 2 *
    // pi * 6.267 * 4 gives about 67.2.
    const double taken = wide * 2 / 3 * depth * 2 * pi * (c.radius + side * depth / 3) * c.height;
    EXPECT_NEAR(volumeOf(cut.shape), pi * (outer * outer - inner * inner) * height - taken, 1e-4 * taken);
  }
}

TEST(Sweep, FindsSelfIntersections)
{
  const TopoDS_Shape square = polygon({{0, -1, -1}, {0, 1, -1}, {0, 1, 1}, {0, -1, 1}});
  // The bend has a radius of 0.5, but the section reaches 1 to each side and so passes the centre.
  const TopoDS_Shape tight =
    wireOf({edgeAlong(new Geom_Circle(gp_Ax2({0, 0.5, 0}, {0, 0, 1}, {0, -1, 0}), 0.5), 0, pi)}).shape;
  // The last leg runs down at x = 5 and crosses the first one at (5, 0, 0). The next path turns
  // back on itself.
  const TopoDS_Shape loop = polygon({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {5, 10, 0}, {5, -10, 0}}, false);
  const TopoDS_Shape back = polygon({{0, 0, 0}, {10, 0, 0}, {5, 0, 0}}, false);
  for (const TopoDS_Shape& path : {tight, loop, back})
    EXPECT_NE(guarded("sweep", [&] { return sweep(square, path, {}, true); }).status, Velt::Ok);
  // The section is a circle that reaches beyond the centre of the bend, although the swept surface is a single face.
  const TopoDS_Shape bend = wireOf({edgeAlong(new Geom_Circle(gp_Ax2({}, {0, 0, 1}, {1, 0, 0}), 10), 0, pi / 2)}).shape;
  // The bend has a radius of 10, so a ring of radius 9 stays clear of its centre and one of 11
  // does not.
  for (const double radius : {9.0, 11.0})
  {
    const TopoDS_Shape ring = circle(radius, gp_Ax2({10, 0, 0}, {0, 1, 0}));
    EXPECT_EQ(guarded("sweep", [&] { return sweep(ring, bend, {}, false); }).status == Velt::Ok, radius < 10);
  }
  // The profile lies outside the far side of the frame.
  const TopoDS_Shape frame = polygon({{0, 0, 0}, {10, 0, 0}, {10, 20, 0}, {0, 20, 0}});
  // The far side of the frame is at y = 20 and the profile at y = 22, measured from a path that
  // starts at y = 0.
  const TopoDS_Shape beyond = polygon({{5, 22, 0}, {5, 22, 2}}, false);
  EXPECT_EQ(guarded("sweep", [&] { return sweep(beyond, frame, {}, false); }).status, Velt::KernelFailure);
  SweepOptions shrinking, bad;
  // A scale of zero would shrink the section to a point, and this is refused as input before any
  // sweep.
  shrinking.motion.scale = 0;
  bad.motion.twist = 1e7;   // a million turns would fill the memory
  const TopoDS_Shape straight = polygon({{0, 0, 0}, {10, 0, 0}}, false);
  EXPECT_EQ(sweep(square, straight, shrinking, true).status, Velt::InvalidInput);
  EXPECT_EQ(sweep(square, straight, bad, true).status, Velt::InvalidInput);
  EXPECT_EQ(sweep(square, {}, {}, true).status, Velt::InvalidInput);
}

// A strip crosses itself if it extends beyond the centre of the sharpest bend, however short this bend is.
TEST(Sweep, EndsAtTheCentreOfItsSharpestBend)
{
  const Handle(Geom_BSplineCurve) path =
    spline(3, {{0, 0, 0}, {0, 0, 12}, {0, 0, 20}, {12, 0, 32}, {12, 0, 44}, {12, 0, 52}});
  double radius = INFINITY;
  // The path bends first towards positive x, where the strip extends, and later back the other
  // way. Only the first bend has its centre on the side of the strip, so half the path is enough.
  for (double param = 0; param < path->LastParameter() / 2; param += 1e-3)
  {
    gp_Pnt point;
    gp_Vec first, second;
    path->D2(param, point, first, second);
    // The radius of curvature is the cube of the speed divided by the size of the cross product of
    // both derivatives. On a straight part this is infinite and does not affect the minimum.
    radius = std::min(radius, std::pow(first.Magnitude(), 3) / first.Crossed(second).Magnitude());
  }
  for (const double size : {1., 25.4})
    for (const double share : {0.98, 1.02})
    {
      gp_Trsf larger;
      larger.SetScaleFactor(size);
      // Strip and path are scaled together, so the outcome must not depend on the size.
      const auto there = [&](const TopoDS_Shape& shape) {
        return BRepBuilderAPI_Transform(shape, larger, true).Shape();
      };
      const TopoDS_Shape strip = polygon({{0, 0, 0}, {share * radius, 0, 0}}, false);
      const Outcome swept = guarded(
        "sweep", [&] { return sweep(there(strip), there(edgeAlong(path, 0, path->LastParameter())), {}, false); });
      EXPECT_EQ(swept.status, share < 1 ? Velt::Ok : Velt::KernelFailure) << swept.why;
    }
}

// Two coinciding control points bring the derivative of a spline to zero, at a corner or elsewhere.
TEST(Sweep, FollowsPathsWithZeroDerivatives)
{
  const struct
  {
    const char* name;
    int degree;
    std::vector<gp_Pnt> points;
    // Counts the walls and the two end faces. Only the case with a real corner has two walls.
    // Where the path goes straight on, the zero derivative must not divide the wall.
    size_t faces;
  } cases[] = {
    {"at the start", 3, {{0, 0, 0}, {0, 0, 0}, {10, 0, 0}, {20, 10, 0}, {30, 10, 0}}, 3},
    {"at the end, in space", 3, {{0, 0, 0}, {10, 0, 3}, {20, 10, 0}, {30, 10, 5}, {30, 10, 5}}, 3},
    {"at a corner", 2, {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {20, 0, 0}, {20, 10, 0}, {20, 20, 0}}, 4},
    {"going straight on", 2, {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {20, 0, 0}, {30, 0, 0}, {40, 0, 0}}, 3},
  };
  for (const auto& c : cases)
    for (const double size : {1.0, 0.01})
    {
      SCOPED_TRACE(c.name);
      std::vector<gp_Pnt> points = c.points;
      for (gp_Pnt& point : points)
        point.Scale({}, size);
      const Handle(Geom_BSplineCurve) curve = spline(c.degree, points);
      const std::vector<TopoDS_Edge> path = {edgeAlong(curve, curve->FirstParameter(), curve->LastParameter())};
      // The first derivative is zero where the first two points coincide, so the direction comes
      // from a helper that works on the edges and not from the derivative of the curve.
      const TopoDS_Shape disk = region({circle(size, gp_Ax2({}, gp_Dir(tangentAtStart(path))))});
      const Outcome bar = guarded("sweep", [&] { return sweep(disk, wireOf(path).shape, {}, true); });
      ASSERT_EQ(bar.status, Velt::Ok) << bar.why;
      // The radius of the disk equals the size, so its area is pi * size * size. The tolerance
      // below is relative and therefore suits both sizes.
      const double volume = pi * size * size * kel::lengthOf(path);
      EXPECT_NEAR(volumeOf(bar.shape), volume, 1e-5 * volume);
      EXPECT_EQ(entitiesOf(bar.shape, TopAbs_FACE).size(), c.faces);
    }
}
