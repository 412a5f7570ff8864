// Tests for tapered extrusions whose outline is offset inwards by more than its radius of curvature: the sides meet in ridges, as
// in a roof.
#include "profiles.h"

#include "boolean/booleans.h"
#include "shape/soundness.h"
#include "surf/arcLength.h"
#include "surf/extrude.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <TColgp_HArray1OfPnt.hxx>

#include <algorithm>

using namespace kel;
using namespace kel::test;

namespace {

// Returns the volume of a tapered body over one closed curve that runs counter-clockwise: the volume of the prism minus what is
// missing above each line along an inward normal. Such a line ends at the centre of the circle that touches the curve there and
// does not meet it anywhere else.
double volumeUnderRoof(const TopoDS_Shape& outline, double height, double inset)
{
  constexpr int kPlaces = 2000;
  const Handle(Geom_Curve) curve = curveAlong(edgesAlong(outline).front());
  const double first = curve->FirstParameter(), step = (curve->LastParameter() - first) / kPlaces;
  std::vector<gp_Pnt> places;
  for (int i = 0; i < kPlaces; ++i)
    places.push_back(curve->Value(first + i * step));
  double sum = 0;
  for (int i = 0; i < kPlaces; ++i)
  {
    gp_Pnt place;
    gp_Vec along, turn;
    curve->D2(first + i * step, place, along, turn);
    const double speed = along.Magnitude();
    const gp_Vec inward = gp_Vec(gp::DZ()).Crossed(along) / speed;
    const double bend = turn.Dot(inward) / (speed * speed);
    double end = bend * inset > 1 ? 1 / bend : inset;
    for (const gp_Pnt& other : places)
      if (const double rise = gp_Vec(place, other).Dot(inward); rise > 1e-9)
        end = std::min(end, place.SquareDistance(other) / 2 / rise);
    const double missing = end - end * end * (1 / inset + bend) / 2 + bend * end * end * end / 3 / inset;
    sum += step * (gp_Vec(place.XYZ()).Crossed(along).Z() / 2 - missing * speed);
  }
  return sum * height;
}

TopoDS_Shape closedSpline(const std::vector<gp_Pnt>& points)
{
  const Handle(TColgp_HArray1OfPnt) places = new TColgp_HArray1OfPnt(1, int(points.size()));
  std::copy(points.begin(), points.end(), places->begin());
  GeomAPI_Interpolate through(places, true, 1e-7);
  through.Perform();
  return wireOf({edgeAlong(through.Curve(), through.Curve()->FirstParameter(), through.Curve()->LastParameter())})
    .shape;
}

TopoDS_Edge ellipticArc(double x, double major, double minor, double from, double to)
{
  return edgeAlong(new Geom_Ellipse(gp_Ax2({x, 0, 0}, gp::DZ(), gp::DX()), major, minor), from, to);
}

TopoDS_Edge line(const gp_Pnt& from, const gp_Pnt& to)
{
  return edgeAlong(new Geom_Line(from, gp_Dir(gp_Vec(from, to))), 0, from.Distance(to));
}

Outcome tapered(const TopoDS_Shape& outline, const gp_Vec& path, double inset)
{
  return guarded("extrude", [&] { return extrude(outline, path, std::atan(inset / path.Z()), true); });
}

}   // namespace

TEST(Roof, CurvesAreOffsetBeyondTheirRadius)
{
  // Radius of curvature 1.25 at its ends.
  const TopoDS_Shape ellipse = wireOf({ellipticArc(0, 20, 5, 0, 2 * pi)}).shape;
  const auto wave = [](double from) {
    std::vector<gp_Pnt> points;
    for (int i = 0; i < 24; ++i)
    {
      const double turn = from + i * pi / 12;
      points.emplace_back(1125 * std::cos(turn), (250 + 30 * std::sin(5 * turn)) * std::sin(turn), 0);
    }
    return closedSpline(points);
  };
  const TopoDS_Shape egg = closedSpline({{10, 0, 0}, {4, 4, 0}, {-4, 6, 0}, {-8, 0, 0}, {-4, -6, 0}, {4, -4, 0}});
  // The blunt end has two places of high curvature, whose ridges meet and continue as one.
  const TopoDS_Shape boat =
    closedSpline({{0, -4, 0}, {8, -4, 0}, {10, -3, 0}, {10, 3, 0}, {8, 4, 0}, {0, 4, 0}, {-12, 0, 0}});
  std::vector<gp_Pnt> unsteady;
  for (int i = 0; i < 60; ++i)
  {
    const double turn = i * pi / 30, radius = 1 + 0.01 * std::sin(i * i);
    unsteady.emplace_back(20 * radius * std::cos(turn), 8 * radius * std::sin(turn), 0);
  }
  struct Drawn
  {
    const char* name;
    TopoDS_Shape outline;
    double height, inset;
    size_t sides;
  };
  for (const Drawn& drawn : {Drawn{"ellipse", ellipse, 4, 1.3, 2},
                             {"ellipse, nearly used up", ellipse, 4, 4.9, 2},
                             {"wave", wave(0), 625, 625 * std::tan(0.17), 2},
                             {"wave that begins between its ends", wave(1), 625, 625 * std::tan(0.17), 2},
                             {"egg", egg, 5, 3, 2},
                             {"boat", boat, 5, 3, 3},
                             {"ellipse with an unsteady hand", closedSpline(unsteady), 5, 3, 9}})
  {
    const double volume = volumeUnderRoof(drawn.outline, drawn.height, drawn.inset);
    for (const gp_Vec& path : {gp_Vec(0, 0, drawn.height), gp_Vec(drawn.height / 2, 0, drawn.height)})
      check({{drawn.name, tapered(drawn.outline, path, drawn.inset), BodyKind::solid, volume, drawn.sides + 2, 1e-4}});
    const Outcome backwards = tapered(drawn.outline.Reversed(), {0, 0, drawn.height}, drawn.inset);
    check({{drawn.name, backwards, BodyKind::solid, volume, drawn.sides + 2, 1e-4}});
    EXPECT_FALSE(crossesItself(backwards.shape)) << drawn.name;
  }
  EXPECT_EQ(rolesOf(tapered(ellipse, {0, 0, 4}, 2)), "side0 side0.1 bottom0 top0");

  // The side has the same slope everywhere, so its area follows from the area that it covers in the plane.
  const Outcome sheet = guarded("extrude",
                                [&] {
                                  return extrude(ellipse, {0, 0, 4}, std::atan(0.5), false);
                                }),
                solid = tapered(ellipse, {0, 0, 4}, 2);
  ASSERT_EQ(sheet.status, Velt::Ok) << sheet.why;
  EXPECT_NEAR(areaOf(sheet.shape), (100 * pi - areaOf(solid.made.back().what)) * std::sqrt(5), 1e-4);

  EXPECT_EQ(tapered(ellipse, {0, 0, 4}, 5.1).why, "the taper is too large");
  const TopoDS_Shape bone =
    closedSpline({{-10, -4, 0}, {0, -1, 0}, {10, -4, 0}, {13, 0, 0}, {10, 4, 0}, {0, 1, 0}, {-10, 4, 0}, {-13, 0, 0}});
  EXPECT_EQ(tapered(bone, {0, 0, 4}, 2.5).why, "the outline would fall apart");
}

// Outlines of lines, arcs and halves of ellipses, joined at corners or tangentially. Each of their sides ends at a ridge of its
// own.
TEST(Roof, AnOutlineMayConsistOfSeveralCurves)
{
  const double height = 4, length = 12, width = 6, major = 10, quarter = pi / 2;
  const TopoDS_Shape ellipse = wireOf({ellipticArc(0, major, width / 2, 0, 2 * pi)}).shape;
  const TopoDS_Edge end = ellipticArc(length, major, width / 2, -quarter, quarter);
  const auto corner = [&](double x, double y, double from) {
    return edgeAlong(new Geom_Circle(gp_Ax2({x, y, 0}, gp::DZ()), 1), from, from + quarter);
  };
  const TopoDS_Shape cigar =
    wireOf({end, line({length, 3, 0}, {0, 3, 0}), ellipticArc(0, major, width / 2, quarter, 3 * quarter),
            line({0, -3, 0}, {length, -3, 0})})
      .shape;
  const TopoDS_Shape bullet =
    wireOf({end, line({length, 3, 0}, {0, 3, 0}), line({0, 3, 0}, {0, -3, 0}), line({0, -3, 0}, {length, -3, 0})})
      .shape;
  const TopoDS_Shape rounded =
    wireOf({end, line({length, 3, 0}, {1, 3, 0}), corner(1, 2, quarter), line({0, 2, 0}, {0, -2, 0}),
            corner(1, -2, 2 * quarter), line({1, -3, 0}, {length, -3, 0})})
      .shape;
  // The concave corner of a notch is offset farther than its sides, which are extended to it.
  const double depth = 4, side = std::hypot(depth, width / 2), slope = std::atan2(depth, width / 2);
  const TopoDS_Shape notched = wireOf({end, line({length, 3, 0}, {0, 3, 0}), line({0, 3, 0}, {depth, 0, 0}),
                                       line({depth, 0, 0}, {0, -3, 0}), line({0, -3, 0}, {length, -3, 0})})
                                 .shape;
  const double growth = 2 * std::tan((quarter + slope) / 2) - std::tan(slope);
  for (const double inset : {0.95, 1.5, 2.5})
  {
    const double whole = volumeUnderRoof(ellipse, height, inset), least = std::min(inset, 1.);
    // The rectangle at one end is offset on three sides. Each rounded corner lacks the area between a square and its inscribed
    // circle.
    const double box = height * (length * width - (2 * length + width) * inset / 2 + 2 * inset * inset / 3);
    const double corners = height * 2 * (1 - pi / 4) * (1 - std::pow(1 - least, 3)) / 3 / inset;
    const double notch = height * (width * (length - depth / 2) - (length + side) * inset + growth * inset * inset / 3);
    check({
      {"notched", tapered(notched, {0, 0, height}, inset), BodyKind::solid, whole / 2 + notch, 8, 1e-6},
      {"cigar", tapered(cigar, {0, 0, height}, inset), BodyKind::solid, whole + height * length * (width - inset), 8,
       1e-6},
      {"bullet", tapered(bullet, {0, 0, height}, inset), BodyKind::solid, whole / 2 + box, 7, 1e-6},
      {"rounded", tapered(rounded, {0, 0, height}, inset), BodyKind::solid, whole / 2 + box - corners, 9, 1e-6},
    });
  }
}

// A hole gets wider where the outline gets narrower, and vice versa.
TEST(Roof, HolesLeanTheOtherWay)
{
  const double height = 4;
  const TopoDS_Shape outer = wireOf({ellipticArc(0, 20, 8, 0, 2 * pi)}).shape,
                     inner = wireOf({ellipticArc(0, 4, 0.5, 0, 2 * pi)}).shape;
  // Steiner's formula for the body over an outline that is offset outwards.
  const auto widened = [&](const TopoDS_Shape& outline, double area, double inset) {
    const double girth = ArcLength(BRepAdaptor_Curve(edgesAlong(outline).front())).whole();
    return height * (area + girth * inset / 2 + pi * inset * inset / 3);
  };
  const TopoDS_Shape holed = region({outer, inner});
  check({
    {"narrower", tapered(holed, {0, 0, height}, 3.5), BodyKind::solid,
     volumeUnderRoof(outer, height, 3.5) - widened(inner, 2 * pi, 3.5), 5, 1e-6},
    {"wider", tapered(holed, {0, 0, height}, -0.3), BodyKind::solid,
     widened(outer, 160 * pi, 0.3) - volumeUnderRoof(inner, height, 0.3), 5, 1e-6},
  });
  EXPECT_EQ(tapered(holed, {0, 0, height}, 4).why, "the taper is too large") << "the hole comes to the outline";
}

// Tapered bodies with ridges can be cut and drilled like others, in any size.
TEST(Roof, TaperedBodiesCanBeCut)
{
  const TopoDS_Shape ellipse = wireOf({ellipticArc(0, 20, 5, 0, 2 * pi)}).shape;
  for (const double size : {0.001, 1., 1000.})
  {
    gp_Trsf scale;
    scale.SetScale(gp_Pnt(), size);
    const Outcome roof = tapered(BRepBuilderAPI_Transform(ellipse, scale, true).Shape(), {0, 0, 4 * size}, 3 * size);
    ASSERT_EQ(roof.status, Velt::Ok) << roof.why;
    const double whole = volumeOf(roof.shape);
    const TopoDS_Shape half =
      BRepPrimAPI_MakeBox(gp_Pnt(-50 * size, 0, -size), 100 * size, 50 * size, 10 * size).Shape();
    const TopoDS_Shape drill =   // through a ridge
      BRepPrimAPI_MakeCylinder(gp_Ax2({15 * size, 0, -size}, gp::DZ()), 0.5 * size, 10 * size).Shape();
    const auto left = [&](const TopoDS_Shape& tool) {
      const Outcome rest = guarded("subtract", [&] { return combine(Combine::subtract, roof.shape, tool); });
      EXPECT_EQ(rest.status, Velt::Ok) << rest.why << " at size " << size;
      return volumeOf(rest.shape) / whole;
    };
    EXPECT_NEAR(left(half), 0.5, 1e-5);
    const Outcome core = guarded("intersect", [&] { return combine(Combine::intersect, roof.shape, drill); });
    EXPECT_NEAR(left(drill), 1 - volumeOf(core.shape) / whole, 1e-6);
    EXPECT_GT(volumeOf(core.shape), 0);
  }
}
