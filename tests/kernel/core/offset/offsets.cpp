// Tests for offsetting and hollowing bodies, thickening and offsetting sheets, and offsetting wires.
#include "offset/offsets.h"
#include "blend/blends.h"
#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "budget.h"
#include "costs.h"
#include "edit/faceMoves.h"
#include "guarded.h"
#include "kelBase.h"
#include "kelEdit.h"
#include "kelSurf.h"
#include "offset/faceOffsets.h"
#include "offset/wireOffsets.h"
#include "planar.h"
#include "rebuild/surfaceGap.h"
#include "shape/descent.h"
#include "shape/edgeSides.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "shape/wires.h"
#include "solid/primitives.h"
#include "surf/loft.h"
#include "surf/sweep.h"
#include "tolerances.h"
#include "tree/attribs.h"

#include "../boolean/piles.h"
#include "../edit/editTest.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRepPrimAPI_MakeWedge.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GC_MakeArcOfEllipse.hxx>
#include <GProp_GProps.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_Circle.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopoDS.hxx>
#include <gp_Elips.hxx>

#include <algorithm>
#include <cmath>
#include <sstream>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

TopoDS_Shape rounded(const TopoDS_Shape& body, double radius)
{
  BRepFilletAPI_MakeFillet fillet(body);
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    fillet.Add(radius, TopoDS::Edge(edge));
  return bodyForm(fillet.Shape());
}

TopoDS_Shape sewn(const Shapes& faces)
{
  BRepBuilderAPI_Sewing sewing;
  for (const TopoDS_Shape& face : faces)
    sewing.Add(face);
  sewing.Perform();
  return bodyForm(sewing.SewedShape());
}

// Returns half an ellipse with radii 15 and 10, revolved about an axis parallel to its straight side, at a distance of 100.
TopoDS_Shape halfRing(double angle)
{
  const Handle(Geom_TrimmedCurve) arc = GC_MakeArcOfEllipse(gp_Elips(gp::XOY(), 15, 10), 0, M_PI, true).Value();
  BRepBuilderAPI_MakeWire border(BRepBuilderAPI_MakeEdge(arc).Edge());
  border.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(-15, 0, 0), gp_Pnt(15, 0, 0)));
  const gp_Ax1 axis(gp_Pnt(0, -100, 0), gp::DX());
  return BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(border.Wire()).Face(), axis, angle).Shape();
}

// Returns the volume of halfRing with all faces offset inwards, summed over thin cylindrical layers around the axis.
double halfRingInside(double angle, double distance)
{
  double volume = 0, lastX = 0, lastHeight = 0;
  constexpr int kSteps = 100000;
  for (int i = 0; i <= kSteps; ++i)
  {
    const double t = M_PI_2 * i / kSteps, size = std::hypot(10 * std::cos(t), 15 * std::sin(t));
    const double x = 15 * std::cos(t) - distance * 10 * std::cos(t) / size;
    const double y = 10 * std::sin(t) - distance * 15 * std::sin(t) / size;
    const double height = std::max(y, distance), radius = 100 + (height + lastHeight) / 2;
    if (i > 0)
      volume += (x + lastX) * (height - lastHeight) * radius * (angle - 2 * std::asin(distance / radius));
    lastX = x;
    lastHeight = height;
  }
  return volume;
}

// Returns a quarter of an ellipse with radii 15 and 10, revolved about its shorter side. The curved face has a pole there.
TopoDS_Shape dome()
{
  BRepBuilderAPI_MakeWire border(
    BRepBuilderAPI_MakeEdge(GC_MakeArcOfEllipse(gp_Elips(gp::XOY(), 15, 10), 0, M_PI_2, true).Value()).Edge());
  border.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(0, 10, 0), gp_Pnt()));
  border.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(), gp_Pnt(15, 0, 0)));
  return BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(border.Wire()).Face(), gp::OY()).Shape();
}

// Returns the volume of the dome with all faces offset outwards. Below its edge the curved face continues along the ellipse.
double domeAt(double distance)
{
  constexpr int kSteps = 100000;
  double volume = 0, lastX = 0, lastY = 0;
  for (int i = -kSteps / 4; i <= kSteps; ++i)
  {
    const double t = M_PI_2 * i / kSteps, size = std::hypot(10 * std::cos(t), 15 * std::sin(t));
    const double x = (15 + distance * 10 / size) * std::cos(t), y = (10 + distance * 15 / size) * std::sin(t);
    if (y > -distance)
      volume += M_PI * std::pow((x + lastX) / 2, 2) * (y - std::max(lastY, -distance));
    lastX = x;
    lastY = y;
  }
  return volume;
}

// Returns the volume of a torus whose hole has closed, summed over cylindrical shells around its axis. `extent` returns the angle
// that lies inside the body at a given radius.
double ringWithoutHole(double ring, double tube, const std::function<double(double radius)>& extent)
{
  constexpr int kSteps = 100000;
  const double end = std::acos(-ring / tube);
  double volume = 0;
  for (int i = 0; i < kSteps; ++i)
  {
    const double t = end * (i + 0.5) / kSteps, height = tube * std::sin(t), radius = ring + tube * std::cos(t);
    volume += 2 * height * radius * extent(radius) * height * end / kSteps;
  }
  return volume;
}

// Returns the angle between the end faces of an eighth of a ring at this radius, with both faces offset outwards by 1. The offset
// faces intersect behind the axis.
double eighthAndMore(double radius)
{
  if (radius < 1)
    return 2 * M_PI;
  return radius < 1 / std::sin(M_PI / 8) ? 2 * M_PI - 4 * std::acos(1 / radius) : M_PI_4 + 2 * std::asin(1 / radius);
}

// Returns a post on a plate as it looks with all faces offset by `moved`: first the foot is filleted, then the vertical edges of
// two sides, whose fillets end in that of the foot.
TopoDS_Shape post(double moved)
{
  const auto grown = [&](const gp_Pnt& low, const gp_Pnt& high) {
    const gp_Vec all(moved, moved, moved);
    return BRepPrimAPI_MakeBox(low.Translated(-all), high.Translated(all)).Shape();
  };
  const TopoDS_Shape plate = grown({-20, -20, -5}, {20, 20, 0}), stem = grown({-4, -3, -2}, {4, 3, 20});
  TopoDS_Shape body = bodyForm(engineBoolean(Combine::unite, plate, stem).shape);
  for (const bool isRoot : {true, false})
  {
    std::vector<EdgeBlend> edges;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (const Bnd_Box box = boxOf(edge);
          box.CornerMin().Z() > moved - 1e-3 && box.CornerMin().X() > -10 && box.CornerMax().X() < 10 &&
          (isRoot ? box.CornerMax().Z() < moved + 1e-3
                  : box.CornerMax().Z() > 20 && box.CornerMax().Y() - box.CornerMin().Y() < 1))
        edges.push_back({TopoDS::Edge(edge), isRoot ? 1 - moved : 0.5 + moved});
    body = blendEdges(body, edges).shape;
  }
  return body;
}

std::function<Status(Body&)> offset(double distance)
{
  return [=](Body& body) { return VxApp::offsetBody(&body, distance); };
}

std::function<Status(Body&)> shell(std::vector<gp_Dir> open, double thickness)
{
  return [=](Body& body) {
    std::vector<FACE*> faces;
    for (const gp_Dir& side : open)
      faces.push_back(faceAt(body, side));
    return VxApp::shellBody(&body, faces.data(), faces.size(), thickness);
  };
}

std::function<Status(Body&)> thicken(double thickness)
{
  return [=](Body& body) {
    BODY* sheet = &body;
    return VxApp::thickenSheet(sheet, thickness);
  };
}

double lengthOf(const TopoDS_Shape& shape)
{
  GProp_GProps properties;
  BRepGProp::LinearProperties(shape, properties);
  return properties.Mass();
}

}   // namespace

TEST(Offsets, Bodies)
{
  const TopoDS_Shape box = block(10, 20, 30), plate = drilled(block(40, 40, 10), 20, 20, 4);
  const TopoDS_Shape cylinder = BRepPrimAPI_MakeCylinder(5, 20).Shape(), torus = BRepPrimAPI_MakeTorus(5, 1).Shape();
  const auto around = [](double) { return 2 * M_PI; };
  gp_Trsf away;
  away.SetTranslation({3000, -1000, 200});
  const TopoDS_Shape domeFarAway = BRepBuilderAPI_Transform(dome(), away, true).Shape();
  const EditCase cases[] = {
    {"grown", box, offset(2), 14 * 24 * 34},
    {"shrunk", box, offset(-2), 6 * 16 * 26},
    {"shrunk to a plane", box, offset(-5), kMustFail},
    {"turned inside out", box, offset(-6), kMustFail},
    {"cylinder to its axis", cylinder, offset(-5), kMustFail},
    {"hole becomes smaller", plate, offset(2), (44 * 44 - M_PI * 4) * 14},
    {"hole closes", plate, offset(5), 50 * 50 * 20, 6},
    {"rounds become sharp", rounded(box, 1), offset(-2), 6 * 16 * 26, 6},
    {"torus", torus, offset(1), 2 * M_PI * M_PI * 5 * 4},
    {"torus without a hole left", torus, offset(4.5), ringWithoutHole(5, 5.5, around)},
    {"torus that touches its axis", BRepPrimAPI_MakeTorus(10, 10).Shape(), offset(1), ringWithoutHole(10, 11, around)},
    {"a piece of it", BRepPrimAPI_MakeTorus(10, 10, M_PI_4).Shape(), offset(1), ringWithoutHole(10, 11, eighthAndMore)},
    {"the same shrunk", BRepPrimAPI_MakeTorus(10, 10).Shape(), offset(-1), 2 * M_PI * M_PI * 10 * 81},
    {"ellipse turned about an axis", halfRing(1.5 * M_PI), offset(-1), halfRingInside(1.5 * M_PI, 1)},
    {"the same without room", halfRing(1.5 * M_PI), offset(-8), kMustFail},
    {"dome shrunk", domeFarAway, offset(-1), domeAt(-1)},
    {"dome grown", domeFarAway, offset(1), domeAt(1)},
    {"post with round edges", post(0), offset(0.2), volumeOf(post(0.2))},
    {"not a number", box, offset(NAN), kMustFail},
  };
  for (const EditCase& c : cases)
    check(c);
}

TEST(Offsets, ClosedSplineSides)
{
  const BodyPtr cylinder = bodyFrom(BRepPrimAPI_MakeCylinder(4, 10).Shape());
  ASSERT_EQ(VxApp::convertToSpline(cylinder.get()), Velt::Ok);
  const TopoDS_Shape rod = shapeOf(*cylinder);
  const EditCase cases[] = {
    {"grown", rod, offset(0.5), M_PI * 4.5 * 4.5 * 11},
    {"shrunk", rod, offset(-0.5), M_PI * 3.5 * 3.5 * 9},
    {"hollow, open above", rod, shell({gp::DZ()}, -0.5), M_PI * (160 - 3.5 * 3.5 * 9.5), 5},
  };
  for (const EditCase& c : cases)
    check(c);
}

// A loft between two ellipses that are turned against each other. The seam of its side does not lie in a plane.
TEST(Offsets, TwistedLofts)
{
  std::vector<LoftRow> rows;
  for (const double turn : {0., 0.5})
  {
    const gp_Ax2 place(gp_Pnt(0, 0, 10 * double(rows.size())), gp::DZ(), gp_Dir(std::cos(turn), std::sin(turn), 0));
    rows.push_back({BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Elips(place, 10, 7))), {}});
  }
  LoftOptions solid;
  solid.solid = true;
  const BodyPtr body = bodyFrom(loft(rows, solid).shape);
  const TopoDS_Shape vase = shapeOf(*body), side = firstCurvedFace(*body)->shape;
  for (const double distance : {1, -1})
    for (const Outcome& moved : {offsetBody(vase, distance), offsetFaces(vase, {side}, distance)})
    {
      ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
      const Shapes now = heirsOf(moved.history, side);
      ASSERT_EQ(now.size(), 1);
      const gp_Pnt place = innerPoint(TopoDS::Face(now[0]))->point;
      EXPECT_NEAR(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place), side).Value(), 1, kJoinGap);
    }
}

// A funnel from a rectangle to a circle. At the circle, each side is tangent to those beside it.
TEST(Offsets, SidesOfAFunnel)
{
  const gp_Ax2 mouth(gp_Pnt(0, 0, 60), gp::DZ());
  const TopoDS_Shape foot =
    BRepBuilderAPI_MakePolygon(gp_Pnt(-21, -20, 0), gp_Pnt(21, -20, 0), gp_Pnt(21, 20, 0), gp_Pnt(-21, 20, 0), true);
  LoftOptions solid;
  solid.solid = true;
  const TopoDS_Shape funnel =
    loft({{foot, {}}, {BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(mouth, 24))), {}}}, solid).shape;
  for (const TopoDS_Shape& side : entitiesOf(funnel, TopAbs_FACE))
  {
    const Outcome moved = offsetFaces(funnel, {side}, 2);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    const gp_Pnt place = innerPoint(TopoDS::Face(heirsOf(moved.history, side).at(0)))->point;
    EXPECT_NEAR(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place), side).Value(), 2, kJoinGap);
  }
}

// A vase between two ellipses that were drawn through points, open at both ends. Its walls end in splines that run side by side.
TEST(Offsets, HollowingAVaseTakesHardlyLongerThanItsOffset)
{
  constexpr int kPoints = 22;
  std::vector<LoftRow> rows;
  for (const double size : {1., 0.75})
  {
    const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, kPoints);
    for (int i = 0; i < kPoints; ++i)
    {
      const double angle = 2 * M_PI * i / kPoints;
      points->SetValue(i + 1, {40 * size * std::cos(angle), 25 * size * std::sin(angle), 40 * double(rows.size())});
    }
    GeomAPI_Interpolate curve(points, true, Precision::Confusion());
    curve.Perform();
    rows.push_back({BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(curve.Curve())), {}});
  }
  LoftOptions solid;
  solid.solid = true;
  const BodyPtr vase = bodyFrom(loft(rows, solid).shape);
  const Shapes ends = {faceAt(*vase, gp::DZ())->shape, faceAt(*vase, -gp::DZ())->shape};
  EXPECT_TRUE(takesAtMost(
    4, [&] { EXPECT_EQ(shellBody(shapeOf(*vase), ends, -0.5).status, Velt::Ok); },
    [&] { EXPECT_EQ(offsetBody(shapeOf(*vase), -0.5).status, Velt::Ok); }));
}

TEST(Offsets, FeaturesWithoutRoomVanish)
{
  const TopoDS_Shape box = block(20, 20, 10);
  const auto without = [&](double x, double y, double z, double dx, double dy, double dz) {
    return bodyForm(
      engineBoolean(Combine::subtract, box, BRepPrimAPI_MakeBox(gp_Pnt(x, y, z), dx, dy, dz).Shape()).shape);
  };
  const auto with = [&](const TopoDS_Shape& tool) { return bodyForm(engineBoolean(Combine::unite, box, tool).shape); };
  const TopoDS_Shape slot = without(8, 0, 5, 3, 20, 5), pocket = without(8, 8, 5, 3, 3, 5);
  const TopoDS_Shape oblong = drilled(drilled(without(5, 8, -1, 10, 4, 12), 5, 10, 2), 15, 10, 2);
  // A narrow pocket in the floor of a wide one.
  const TopoDS_Shape deep =
    engineBoolean(Combine::subtract, without(5, 5, 7, 10, 10, 3), BRepPrimAPI_MakeBox(gp_Pnt(9, 9, 4), 2, 2, 4).Shape())
      .shape;
  const TopoDS_Shape rib = with(BRepPrimAPI_MakeBox(gp_Pnt(9, 0, 10), 2, 20, 5).Shape());
  const TopoDS_Shape boss = with(BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(10, 10, 10), gp::DZ()), 1, 5).Shape());
  const gp_Elips oval(gp_Ax2(gp_Pnt(10, 10, 10), gp::DZ()), 2, 0.8);
  const TopoDS_Wire outline = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(oval));
  const TopoDS_Shape fin = with(BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline), gp_Vec(0, 0, 5)).Shape());
  const TopoDS_Shape hollow =
    engineBoolean(Combine::subtract, box, BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(13, 13, 1), gp::DZ()), 3, 8).Shape())
      .shape;
  const auto ball = [](double x, double z, double radius) {
    return engineBoolean(Combine::subtract, BRepPrimAPI_MakeBox(24, 24, 12).Shape(),
                         BRepPrimAPI_MakeSphere(gp_Pnt(x, 11, z), radius).Shape())
      .shape;
  };
  const double grown = 24 * 24 * 14, shrunk = 17 * 17 * 7;
  // `around` returns the area inside the offset curve of an ellipse with radii 5 and 3: A + L d + pi d^2, where L is its girth.
  const TopoDS_Shape column =
    BRepPrimAPI_MakePrism(
      BRepBuilderAPI_MakeFace(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Elips(gp::XOY(), 5, 3))).Wire())
        .Face(),
      gp_Vec(0, 0, 10))
      .Shape();
  const auto around = [](double distance) {
    return M_PI * 15 + 25.526998863398124 * distance + M_PI * distance * distance;
  };
  const TopoDS_Shape recessed =
    engineBoolean(Combine::subtract, column, BRepPrimAPI_MakeBox(gp_Pnt(-1, -1, 6), 2, 2, 5).Shape()).shape;
  const EditCase cases[] = {
    {"slot", slot, offset(2), grown, 6},
    {"slot whose walls just meet", slot, offset(1.5), 23 * 23 * 13, 6},
    {"slot that stays", slot, offset(1), 22 * 22 * 12 - 22 * 5},
    {"pocket", pocket, offset(2), grown, 6},
    {"slot with round ends", oblong, offset(2), grown, 6},
    {"narrow pocket in a wide one", deep, offset(2), grown - 6 * 6 * 3, 11},
    {"hole in an oval column", drilled(column, 0, 0, 0.5), offset(1), 12 * around(1), 3},
    {"pocket in an oval column", recessed, offset(1.5), 13 * around(1.5), 3},
    {"rib", rib, offset(-1.5), shrunk, 6},
    {"boss", boss, offset(-1.5), shrunk, 6},
    {"oval boss, which would fold", fin, offset(-1.5), shrunk, 6},
    {"hollow that comes out above and below", hollow, offset(-1.5), shrunk - 7 * M_PI * 4.5 * 4.5, 7},
    {"ball that comes out above", ball(7, 8, 3), offset(-1), 22 * 22 * 10 - M_PI * (4 * 64 - 11) / 3, 7},
    {"dent that leaves the side", ball(3, 13, 3.25), offset(0.5), 25 * 25 * 13 - M_PI * 10.125, 7},
  };
  for (const EditCase& c : cases)
    check(c);
}

TEST(Offsets, Shells)
{
  const TopoDS_Shape box = block(10, 20, 30), soft = rounded(box, 1);
  const gp_Dir x = gp::DX(), z = gp::DZ();
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(10, 5, 10).Shape();
  const auto coneVolume = [](double below, double above, double height) {
    return M_PI * height / 3 * (below * below + below * above + above * above);
  };
  const double wall = std::sqrt(1.25);   // horizontal thickness of a conical wall that is 1 thick
  // Returns a frustum with a fillet at its upper rim: a torus whose hole closes when the body is offset outwards.
  const auto knob = [](double below, double above, double height, double radius) {
    const TopoDS_Shape sharp = BRepPrimAPI_MakeCone(below, above, height).Shape();
    for (const TopoDS_Shape& edge : entitiesOf(sharp, TopAbs_EDGE))
      if (boxOf(edge).CornerMin().Z() > height / 2)
        return blendEdges(sharp, {{TopoDS::Edge(edge), radius}}).shape;
    return sharp;
  };
  const double skin = 2 * std::sqrt(1.01);
  // A quarter of a ball with radius 15, between two half discs. If one of these is open, the hollow consists of slices of a ball
  // with radius 14, which begin at a distance of 1 from its centre.
  const TopoDS_Shape quarter = BRepPrimAPI_MakeSphere(gp::XOY(), 15, -M_PI_2, M_PI_2, M_PI_2);
  const double scooped = M_PI / 2 * (196 * 13 - (14 * 14 * 14 - 1) / 3.0);
  // An arc on the top that is tangent to two of its edges.
  const TopoDS_Shape arc =
    BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2({4, 14, 30}, z), 6), gp_Pnt(10, 14, 30), gp_Pnt(4, 20, 30));
  const auto openCorner = [](Body& body) {
    const auto isCorner = [](const Face* face) { return areaOf(face->shape) < 10; };
    FACE* const face = *std::find_if(body.faces.begin(), body.faces.end(), isCorner);
    return VxApp::shellBody(&body, &face, 1, 1);
  };
  // A lampshade whose side is 20 long and 3 thick.
  const auto ring = [](double radius, double height) {
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ({{0, 0, height}, gp::DZ()}, radius))).Wire();
  };
  const TopoDS_Shape lampshade = thickenSheet(loft({{ring(20, 0), {}}, {ring(8, 16), {}}}, {}).shape, 3).shape;
  TopoDS_Shape sieve = block(70, 20, 5);
  for (int i = 0; i < 14; ++i)
    sieve = drilled(sieve, 10 * (i / 2) + 5, 10 * (i % 2) + 5, 3);
  const EditCase cases[] = {
    {"holes whose walls touch those of the sides", sieve, shell({-z}, -1),
     volumeOf(sieve) - 4 * (68 * 18 - 14 * 16 * M_PI), 77},
    {"thick lampshade", lampshade, shell({}, -1), volumeOf(lampshade) * (20 * 3 - 18 * 1) / (20 * 3), 8},
    {"corner beside an arc", imprint(box, compoundOf({arc})).shape, openCorner,
     12 * 22 * 32 - 6000 - (36 - 9 * M_PI) - 7 - 6, 16},
    {"cone open below", cone, shell({-z}, -1), coneVolume(10, 5, 10) - coneVolume(10 - wall, 5.5 - wall, 9), 5},
    {"cone open above", cone, shell({z}, -1), coneVolume(10, 5, 10) - coneVolume(9.5 - wall, 5 - wall, 9), 5},
    {"piece of a ball", quarter, shell({-gp::DY()}, -1), M_PI * 15 * 15 * 15 / 3 - scooped, 5},
    {"open at the top", box, shell({z}, -1), 6000 - 8 * 18 * 29, 11},
    {"walls outside", box, shell({z}, 1), 12 * 22 * 31 - 6000, 11},
    {"open at two faces that meet", box, shell({z, x}, -1), 6000 - 9 * 18 * 29, 10},
    {"hollow", box, shell({}, -1), 6000 - 8 * 18 * 28, 12},
    {"hollow around the old body", box, shell({}, 1), 12 * 22 * 32 - 6000, 12},
    {"hollow around a pointed cone", BRepPrimAPI_MakeCone(3, 0, 4).Shape(), shell({}, 0.3),
     coneVolume(3.6, 0, 4.8) - coneVolume(3, 0, 4), 4},
    {"hollow around a knob", knob(8, 7, 10, 3), shell({}, 2),
     volumeOf(knob(8.2 + skin, 6.8 + skin, 14, 5)) - volumeOf(knob(8, 7, 10, 3)), 8},
    {"hollow, rounds smaller than the walls", soft, shell({}, -2), volumeOf(soft) - 6 * 16 * 26, 32},
    {"open between rounds", soft, shell({z}, -2), volumeOf(soft) - 6 * 16 * 28, 31},
    {"walls that meet", box, shell({z}, -5), kMustFail},
    {"open at its only face", makeSphere({}, 2).shape,
     [](Body& body) {
       FACE* const face = body.faces[0];
       return VxApp::shellBody(&body, &face, 1, -0.5);
     },
     kMustFail},
    // A frustum a thousandth as large. Its hollow is computed from the girth L of an ellipse with radii 5 and 3, whose offset curve
    // at distance d inside encloses A - L d + pi d^2.
    {"tiny", makeFrustum(10e-4, 5e-4, 3e-4, 5e-4).shape, shell({}, -1e-4),
     1e-12 * (150 * M_PI - 8 * (16 * M_PI - 25.526998863398124)), 6},
  };
  for (const EditCase& c : cases)
    check(c);
}

// Lofted columns whose rounded corners shrink to nothing at some sections. The walls are tangent to each other there, so the offset
// walls have no line in which they would cross. Where such corners end in a middle section, four walls meet that have no common
// vertex once they are offset: two of them meet in a new edge.
TEST(Offsets, WallsWhoseRoundedCornersVanish)
{
  struct Column
  {
    std::vector<RoundRectangle> sections;
    double height;   // from each section to the next
    size_t walls;
    bool isRuled = false;
  };
  const Column columns[] = {
    {{{12, 12, 0}, {4, 4, 2}}, 8, 4},
    {{{12, 12, 0}, {20, 20, 10}}, 8, 4},
    {{{8 * M_SQRT2, 8 * M_SQRT2, 0}, {10, 10, 5}}, 4, 4},
    {{{12, 20, 2}, {22, 20, 2}}, 16, 8},
    {{{18, 20, 0}, {12, 18, 3}}, 8, 8},
    {{{12, 8, 2}, {24, 24, 12}, {14, 14, 7}}, 20, 8},
    {{{20, 14, 3}, {8, 24, 2}, {10, 8, 1}}, 14, 16, true},
    {{{10, 14, 1}, {12, 16, 0}, {14, 16, 0}}, 9, 16, true},
  };
  for (const auto& [sections, height, count, isRuled] : columns)
  {
    LoftOptions solid;
    solid.solid = true;
    solid.ruled = isRuled;
    std::vector<LoftRow> rows;
    for (const RoundRectangle& section : sections)
      rows.push_back({outline(section, height * double(rows.size())), {}});
    const TopoDS_Shape column = loft(rows, solid).shape;
    std::vector<TopoDS_Shape> ends, walls;
    for (const TopoDS_Shape& face : entitiesOf(column, TopAbs_FACE))
    {
      const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
      (plane && plane->Axis().IsParallel(gp::OZ(), kParallel) ? ends : walls).push_back(face);
    }
    ASSERT_EQ(walls.size(), count);
    for (const double thickness : {-0.5, 0.5})
      for (const bool isOpen : {false, true})
      {
        SCOPED_TRACE(testing::Message() << sections.back().length << " above, " << thickness
                                        << (isOpen ? ", open" : ""));
        const Outcome hollow = shellBody(column, isOpen ? ends : std::vector<TopoDS_Shape>(), thickness);
        ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
        EXPECT_EQ(entitiesOf(hollow.shape, TopAbs_FACE).size(), 2 * count + (isOpen ? 2 : 4));
        EXPECT_FALSE(crossesItself(hollow.shape));
        for (const Made& wall : hollow.made)
          if (contains(walls, wall.sources[0]))
          {
            const TopoDS_Shape place = BRepBuilderAPI_MakeVertex(innerPoint(TopoDS::Face(wall.what))->point);
            EXPECT_NEAR(BRepExtrema_DistShapeShape(place, compoundOf(walls)).Value(), 0.5, 1e-5);
          }
      }
  }
}

// Cups whose fillet at the foot is tangent to inclined walls, which end in the opening. Cutting such a cup in half and uniting the
// halves must restore its volume.
TEST(Offsets, CupsWithARoundedFoot)
{
  constexpr double kLow = 40, kHigh = 60, kHeight = 60, kFoot = 3, kWall = 2;
  const auto ring = [](double radius, double height) {
    const gp_Circ circle(gp_Ax2({0, 0, height}, gp::DZ()), radius);
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(circle)).Wire();
  };
  // Returns the volume inside the round cup with its walls and floor offset inwards by this distance.
  const auto room = [](double inward) {
    constexpr int kSteps = 10000;
    const double slope = (kHigh - kLow) / kHeight, lean = std::hypot(1, slope), round = kFoot - inward;
    double sum = 0;
    for (int i = 0; i < kSteps; ++i)
    {
      const double z = inward + (kHeight - inward) * (i + 0.5) / kSteps, below = kFoot - z;
      const double radius = below > round * slope / lean
                              ? kLow + slope * kFoot - kFoot * lean + std::sqrt(round * round - below * below)
                              : kLow + slope * z - inward * lean;
      sum += M_PI * radius * radius * (kHeight - inward) / kSteps;
    }
    return sum;
  };
  const struct
  {
    TopoDS_Shape low, high;
    double volume;   // 0 if there is no formula
    size_t faces;
  } cups[] = {{ring(kLow, 0), ring(kHigh, kHeight), room(0) - room(kWall), 7},
              {outline({80, 56, 15}, 0), outline({120, 84, 15}, kHeight), 0, 35}};
  for (const auto& [low, high, volume, faces] : cups)
  {
    SCOPED_TRACE(faces);
    LoftOptions solid;
    solid.solid = true;
    const TopoDS_Shape body = loft({{low, {}}, {high, {}}}, solid).shape;
    std::vector<EdgeBlend> foot;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (boxOf(edge).CornerMax().Z() < 1)
        foot.push_back({TopoDS::Edge(edge), kFoot});
    const Outcome rounded = blendEdges(body, foot);
    ASSERT_EQ(rounded.status, Velt::Ok) << rounded.why;
    std::vector<TopoDS_Shape> open;
    for (const TopoDS_Shape& face : entitiesOf(rounded.shape, TopAbs_FACE))
      if (boxOf(face).CornerMin().Z() > kHeight - 1)
        open.push_back(face);
    const Outcome cup = shellBody(rounded.shape, open, -kWall);
    ASSERT_EQ(cup.status, Velt::Ok) << cup.why;
    EXPECT_EQ(entitiesOf(cup.shape, TopAbs_FACE).size(), faces);
    if (volume > 0)
    {
      EXPECT_NEAR(volumeOf(cup.shape), volume, 1e-4 * volume);
    }
    const Halves halves = cutByPlane(cup.shape, gp_Pln(gp::Origin(), gp::DX()));
    ASSERT_EQ(halves.front.status, Velt::Ok) << halves.front.why;
    EXPECT_NEAR(volumeOf(halves.front.shape), volumeOf(cup.shape) / 2, 1e-4 * volumeOf(cup.shape));
    EXPECT_NEAR(volumeOf(combine(Combine::unite, halves.front.shape, halves.back.shape).shape), volumeOf(cup.shape),
                1e-4 * volumeOf(cup.shape));
  }
}

// Thickens the walls of a loft without its ends. The volume between the walls and their offset must be the integral of the area
// over the distance.
TEST(Offsets, SheetsWhoseRoundedCornersVanish)
{
  const TopoDS_Shape sheet = loft({{outline({12, 12, 0}, 0), {}}, {outline({4, 4, 2}, 8), {}}}, {}).shape;
  for (const double thickness : {-0.5, 0.5})
  {
    SCOPED_TRACE(thickness);
    const Outcome halfway = offsetSheet(sheet, thickness / 2), moved = offsetSheet(sheet, thickness),
                  solid = thickenSheet(sheet, thickness);
    for (const Outcome* made : {&halfway, &moved, &solid})
      ASSERT_EQ(made->status, Velt::Ok) << made->why;
    EXPECT_EQ(entitiesOf(solid.shape, TopAbs_FACE).size(), 16u);
    EXPECT_NEAR(volumeOf(solid.shape), (areaOf(sheet) + 4 * areaOf(halfway.shape) + areaOf(moved.shape)) / 12, 1e-4);
  }
}

// Thickens hoppers whose walls are inclined at different angles, so the offsets of two walls do not simply meet above their common
// edge, nor do those of four walls that meet where a duct continues. What the outer side gains in volume, the inner side must lose.
TEST(Offsets, HoppersAreMadeThick)
{
  constexpr double kThickness = 0.5;
  LoftOptions ruled;
  ruled.ruled = true;
  for (const std::vector<RoundRectangle>& sections :
       {std::vector<RoundRectangle>{{60, 40, 0}, {16, 10, 0}}, {{30, 40, 0}, {10, 8, 0}, {10, 8, 0}}})
  {
    std::vector<LoftRow> rows;
    for (const RoundRectangle& section : sections)
      rows.push_back({outline(section, 20 * double(rows.size())), {}});
    const TopoDS_Shape sheet = loft(rows, ruled).shape;
    const Outcome outer = thickenSheet(sheet, kThickness), inner = thickenSheet(sheet, -kThickness);
    for (const Outcome* made : {&outer, &inner})
    {
      ASSERT_EQ(made->status, Velt::Ok) << made->why;
      EXPECT_EQ(entitiesOf(made->shape, TopAbs_FACE).size(), 8 * rows.size());
    }
    EXPECT_NEAR((volumeOf(outer.shape) + volumeOf(inner.shape)) / (2 * kThickness * areaOf(sheet)), 1, 2e-3);
  }
}

// An arc revolved about an axis that it meets at an angle, so that the bowl has a pointed or an almost smooth tip. Its offsets must
// end on the axis, too. Bowls whose tip is cut off must be as exact.
TEST(Offsets, PointedBowls)
{
  constexpr double kRadius = 4, kTop = 0.9, kCut = 1;
  const struct
  {
    double beside, distance;   // of the arc's centre from the axis
    bool isOpen = false;
  } cases[] = {{1, 1}, {1, 0.5}, {1, -0.5}, {4e-6, 1}, {0.4, -0.5}, {1, 0.5, true}};
  for (const auto& [beside, distance, isOpen] : cases)
  {
    SCOPED_TRACE(testing::Message() << beside << ' ' << distance << (isOpen ? ", open" : ""));
    const auto areaAt = [beside = beside, isOpen = isOpen](double radius) {
      const double tip = isOpen ? std::asin(kCut / kRadius) : std::acos(beside / radius);
      return 2 * M_PI * radius * (radius * (std::sin(kTop) + std::sin(tip)) - beside * (kTop + tip));
    };
    const gp_Circ circle(gp_Ax2({-beside, 0, 0}, gp::DZ(), gp::DX()), kRadius);
    const TopoDS_Edge arc = BRepBuilderAPI_MakeEdge(circle, -std::acos(beside / kRadius), kTop);
    TopoDS_Shape bowl = BRepPrimAPI_MakeRevol(arc, gp::OY()).Shape();
    if (isOpen)
      bowl = combine(Combine::subtract, bowl,
                     BRepPrimAPI_MakeCylinder(gp_Ax2({0, -kCut, 0}, -gp::DY()), 2 * kRadius, kRadius).Shape())
               .shape;
    const Outcome moved = offsetSheet(bowl, distance);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    const double radius = kRadius + distance;
    EXPECT_NEAR(areaOf(moved.shape), areaAt(radius), 1e-4);
    const Outcome thick = thickenSheet(moved.shape, 0.3);
    ASSERT_EQ(thick.status, Velt::Ok) << thick.why;
    EXPECT_NEAR(volumeOf(thick.shape), (areaAt(radius) + 4 * areaAt(radius + 0.15) + areaAt(radius + 0.3)) / 20, 1e-3);
  }
}

// The free edge of a plate continues as a fold to a flap, and that of a wave as a fold to a lower wall. Offsetting moves the fold
// away from the free edge. This edge must break off at the fold, not run diagonally over to it.
TEST(Offsets, BordersBreakOffBesideFlaps)
{
  const auto flat = [](const std::vector<gp_Pnt>& corners) {
    BRepBuilderAPI_MakePolygon outline;
    for (const gp_Pnt& corner : corners)
      outline.Add(corner);
    outline.Close();
    return BRepBuilderAPI_MakeFace(outline.Wire()).Face();
  };
  TColgp_Array1OfPnt poles(1, 4);
  poles(1) = {0, 0, 0};
  poles(2) = {10, 12, 0};
  poles(3) = {20, -12, 0};
  poles(4) = {30, 0, 0};
  const TopoDS_Edge wave = BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(poles));
  const TopoDS_Shape sheets[] = {sewn({flat({{0, 0, 0}, {10, 0, 0}, {30, 0, 0}, {40, 0, 0}, {40, 30, 0}, {0, 30, 0}}),
                                       flat({{30, 0, 0}, {10, 0, 0}, {10, 0, 15}, {30, 0, 15}})}),
                                 sewn({BRepPrimAPI_MakePrism(wave, gp_Vec(0, 0, 20)).Shape(),
                                       flat({{30, 0, 0}, {30, 25, 0}, {30, 25, 15}, {30, 0, 15}})})};
  for (const TopoDS_Shape& sheet : sheets)
    for (const double distance : {0.5, -0.5})
    {
      SCOPED_TRACE(testing::Message() << &sheet - sheets << " by " << distance);
      const Outcome halfway = offsetSheet(sheet, distance / 2), moved = offsetSheet(sheet, distance),
                    solid = thickenSheet(sheet, distance);
      for (const Outcome* made : {&halfway, &moved, &solid})
        ASSERT_EQ(made->status, Velt::Ok) << made->why;
      EXPECT_NEAR(volumeOf(solid.shape),
                  std::abs(distance) * (areaOf(sheet) + 4 * areaOf(halfway.shape) + areaOf(moved.shape)) / 6, 0.01);
      const Shapes faces = entitiesOf(moved.shape, TopAbs_FACE);
      const auto normalOf = [](const TopoDS_Shape& face) { return innerPoint(TopoDS::Face(face))->normal; };
      TopTools_MapOfShape sources;
      for (const Made& made : moved.made)
      {
        sources.Add(made.sources[0]);
        for (const TopoDS_Shape& face : commonShapes(mapOf({made.what}), faces))
          EXPECT_GT(normalOf(face).Dot(normalOf(made.sources[0])), 0);
      }
      EXPECT_EQ(size_t(sources.Extent()), entitiesOf(sheet, TopAbs_FACE).size() + bordersOf(sheet).size());
    }
}

// Round windows that touch a fold or lie across it. Thickening may fail there, but must never close a window.
TEST(Offsets, WindowsAtFoldsStayOpen)
{
  const auto turned = [](const gp_Pnt& start, const gp_Pnt& end) {
    return BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeEdge(start, end).Shape(), gp::OZ()).Shape();
  };
  const TopoDS_Shape whole = sewn({turned({10, 0, 0}, {10, 0, 10}), turned({10, 0, 10}, {5, 0, 16})});
  for (const auto& [radius, thickness] : {std::pair(2., 0.3), {1., -0.1}})
  {
    SCOPED_TRACE(radius);
    const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, 9}, gp::DX()), radius, 20).Shape(),
                       sheet = combine(Combine::subtract, whole, drill).shape;
    const double window = areaOf(whole) - areaOf(sheet);
    const Outcome solid = thickenSheet(sheet, thickness);
    EXPECT_TRUE(thickness < 0 || solid.status == Velt::Ok) << solid.why;
    EXPECT_TRUE(thickness < 0 || offsetSheet(sheet, thickness).status == Velt::Ok);
    if (solid.status == Velt::Ok)
    {
      const double gone = volumeOf(thickenSheet(whole, thickness).shape) - volumeOf(solid.shape);
      EXPECT_NEAR(gone / std::abs(thickness), window, 0.1 * window);
    }
  }
}

// A spline whose first control points coincide has no tangent at its start.
TEST(Offsets, FlatSheetsWithEdgesThatHaveNoTangent)
{
  TColgp_Array1OfPnt points(1, 4);
  points(1) = points(2) = {0, 0, 0};
  points(3) = {10, 6, 0};
  points(4) = {20, 0, 0};
  BRepBuilderAPI_MakeWire outline(BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(points)),
                                  BRepBuilderAPI_MakeEdge(points(4), points(1)));
  const TopoDS_Shape sheet = BRepBuilderAPI_MakeFace(outline.Wire()).Face();
  EXPECT_EQ(offsetSheet(sheet, 1).status, Velt::Ok);
  const Outcome thick = thickenSheet(sheet, 1);
  ASSERT_EQ(thick.status, Velt::Ok) << thick.why;
  EXPECT_NEAR(volumeOf(thick.shape), areaOf(sheet), 1e-6);
}

// Thickens an inclined pipe whose side faces are ruled but not flat. Both its ends are offset alike, so the outer side gains in
// volume what the inner one loses.
TEST(Offsets, LeaningPipesOfStraightCurves)
{
  const gp_Pnt corners[] = {{15, 0, 0}, {0, 20, 0}, {-18, 0, 0}, {0, -13, 0}};
  BRepBuilderAPI_MakeWire outline;
  for (int i = 0; i < 4; ++i)
  {
    TColgp_Array1OfPnt ends(1, 2);
    ends(1) = corners[i];
    ends(2) = corners[(i + 1) % 4];
    outline.Add(BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(ends)));
  }
  const TopoDS_Shape pipe = BRepPrimAPI_MakePrism(outline.Wire(), gp_Vec(5, 0, 20)).Shape();
  const Outcome outer = thickenSheet(pipe, 0.5), inner = thickenSheet(pipe, -0.5);
  ASSERT_EQ(outer.status, Velt::Ok) << outer.why;
  ASSERT_EQ(inner.status, Velt::Ok) << inner.why;
  EXPECT_NEAR(volumeOf(outer.shape) + volumeOf(inner.shape), areaOf(pipe), 1e-3);
}

// A loft with its flat ends, but without one of its curved walls. The ends have an arc as their free edge there, and must keep it
// when they are offset.
TEST(Offsets, FlatFacesOfSheetsEndInArcs)
{
  LoftOptions solid;
  solid.solid = true;
  Shapes faces =
    entitiesOf(loft({{outline({12, 12, 0}, 0), {}}, {outline({4, 4, 2}, 8), {}}}, solid).shape, TopAbs_FACE);
  const auto isBent = [](const TopoDS_Shape& face) { return !planeOf(TopoDS::Face(face)); };
  faces.erase(std::find_if(faces.begin(), faces.end(), isBent));
  const TopoDS_Shape sheet = shellsOf(faces)[0];
  const auto straightIn = [](const TopoDS_Shape& shape) {
    const Shapes edges = entitiesOf(shape, TopAbs_EDGE);
    return std::count_if(edges.begin(), edges.end(), [](const TopoDS_Shape& edge) {
      return BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() == GeomAbs_Line;
    });
  };
  const Outcome moved = offsetSheet(sheet, 0.3);
  ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
  EXPECT_EQ(straightIn(moved.shape), straightIn(sheet));
}

// A peg or a hole in the walls of a loft must be offset together with them.
TEST(Offsets, FeaturesInSplineWalls)
{
  LoftOptions solid;
  solid.solid = true;
  const TopoDS_Shape column = loft({{outline({12, 12, 0}, 0), {}}, {outline({6, 6, 3}, 8), {}}}, solid).shape;
  const TopoDS_Shape peg = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, 4), gp::DY()), 1, 8);
  const TopoDS_Shape part = combine(Combine::unite, drilled(column, 4.5, 0, 0.75), peg).shape;
  const std::vector<TopoDS_Shape> faces = entitiesOf(part, TopAbs_FACE);
  ASSERT_EQ(faces.size(), 9u);
  const Outcome moved = offsetBody(part, -0.3);
  ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
  EXPECT_EQ(entitiesOf(moved.shape, TopAbs_FACE).size(), faces.size());
  for (const TopoDS_Shape& face : faces)
  {
    const std::vector<TopoDS_Shape> now = heirsOf(moved.history, face);
    ASSERT_EQ(now.size(), 1u);
    const TopoDS_Shape place = BRepBuilderAPI_MakeVertex(innerPoint(TopoDS::Face(now[0]))->point);
    EXPECT_NEAR(BRepExtrema_DistShapeShape(place, face).Value(), 0.3, 1e-5);
  }
}

// The open face of a shell stays in its place and is extended to the offset faces around it, also if it lies below walls that rise
// from it.
TEST(Offsets, ShellsOpenAnywhere)
{
  const struct Case
  {
    const char* name;
    const char* pile;
    gp_Pnt open;   // a point on the open face
    double thickness;
    double hollow;
    double rounds = 0;                 // radius of the vertical edges above the block
    std::optional<gp_Pnt> also = {};   // a point on a second open face
  } cases[] = {
    {"floor of a pocket",
     "+box 40 30 12 @ 0 0 0; -box 10 10 6 @ 15 10 6",
     {20, 15, 6},
     -0.5,
     39 * 29 * 11 - 11 * 11 * 5.5},
    {"side of a thin wall",
     "+box 40 30 12 @ 0 0 0; -box 5 30 6 @ 33 0 6",
     {40, 15, 9},
     -1.1,
     27.8 * (30.8 * 9.8 + 8.1 * 3.8 + 0.9 * 6)},
    {"top of a boss", "+box 40 30 12 @ 0 0 0; +box 10 10 8 @ 15 10 12", {20, 15, 20}, -1, 38 * 28 * 10 + 8 * 8 * 9},
    {"side of a slot",
     "+box 40 30 12 @ 0 0 0; -box 3 30 6 @ 12 0 6",
     {12, 15, 9},
     -0.5,
     29 * (11.5 * 11 + 3.5 * 5 + 24 * 11)},
    {"side of a rounded boss",
     "+box 40 30 12 @ 0 0 0; +box 10 10 8 @ 15 10 12",
     {25, 15, 16},
     -0.5,
     39 * 29 * 11 + 8 * (9 * 9 - (4 - M_PI) * 1.5 * 1.5) + 6 * 8 * 0.5,
     2},
    {"round of a boss",
     "+box 40 30 12 @ 0 0 0; +box 10 10 8 @ 15 10 12",
     {23 + M_SQRT2, 18 + M_SQRT2, 16},
     -0.5,
     39 * 29 * 11 + 8 * (9 * 9 - (4 - M_PI) * 1.5 * 1.5) + 8 * M_PI_4 * (2 * 2 - 1.5 * 1.5),
     2},
    {"around another face in the same plane, walls outside",
     "+box 24 24 12 @ 0 0 0; /box 3 3 2 @ 12 7 11",
     {1, 1, 12},
     0.5,
     2 * 24 * 24 * 12 - 25 * 25 * 12.5 - 3 * 3 * 0.5},
    {"two that meet, one of them around another face in its plane",
     "+box 24 24 12 @ 0 0 0; /box 3 3 2 @ 12 7 11",
     {1, 1, 12},
     -0.5,
     23.5 * 23 * 11.5 - 3 * 3 * 0.5,
     0,
     gp_Pnt(24, 1, 1)},
    // The other faces in the plane of the open side stay closed.
    {"a side around the end of a boss, walls outside",
     "+box 24 24 12 @ 0 0 0; +column 3 7 y @ 0 17 4; -ball 0.75 @ 24.5 8 7",
     {12, 24, 1},
     0.5625,
     5782.2330487},   // the opening ends half-way between the boss and the side beside it
    {"a side with a groove up to its upper edge, walls outside",
     "+box 24 24 12 @ 0 0 0; -column 4 6 y @ 24 0 8; -box 2 2 1 @ 4 4 11",
     {12, 12, 0},
     0.5625,
     5719.364475},   // the groove keeps a radius of 3.4375
    // The walls are too thick for the space between the cuts. This must fail, not return a solid as if it were hollow.
    {"thick walls in each other's way",
     "+box 40 30 12 @ 0 0 0; -box 11 9 7 @ 13 9 6; +box 7 4 7 @ 18 7 10; -column 2.5 5 z @ 10 17 6; -box 5 34 4 @ 27 "
     "-2 6",
     {15, 16, 6},
     -1.1,
     kMustFail},
    // 12808.4372 is the volume of the block with all its faces offset inwards.
    {"window drawn on a side, which moves as one, where bores grow into each other",
     "+box 40 30 12 @ 0 0 0; -column 1 40 x @ 0 11 6; -column 2 12 z @ 30 8 0; /box 2 1 2 @ 13 21 -1",
     {14, 21.5, 0},
     -0.3,
     12808.4372 + 2 * 1 * 0.3},
  };
  for (const Case& c : cases)
  {
    TopoDS_Shape body = shapeOf(pileFrom(c.pile));
    std::vector<EdgeBlend> rounds;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (const Bnd_Box box = boxOf(edge);
          c.rounds > 0 && box.CornerMin().Z() > 11.9 && box.CornerMax().Z() > 19.9 && box.CornerMin().Z() < 12.1)
        rounds.push_back({TopoDS::Edge(edge), c.rounds});
    if (!rounds.empty())
      body = blendEdges(body, rounds).shape;
    std::vector<TopoDS_Shape> open;
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      for (const gp_Pnt& place : {c.open, c.also.value_or(c.open)})
        if (!contains(open, face) &&
            BRepExtrema_DistShapeShape(face, BRepBuilderAPI_MakeVertex(place).Vertex()).Value() < 1e-9)
          open.push_back(face);
    ASSERT_EQ(open.size(), c.also ? 2u : 1u) << c.name;
    const Outcome shell = shellBody(body, open, c.thickness);
    EXPECT_EQ(shell.status == Velt::Ok, c.hollow != kMustFail) << c.name << ": " << shell.why;
    if (shell.status == Velt::Ok)
    {
      EXPECT_NEAR(volumeOf(body) - volumeOf(shell.shape), c.hollow, 1e-6 * c.hollow) << c.name;
    }
  }
}

// Hollows boxes with rounded corners and a rounded top. The hollow must have the volume of a smaller frustum.
TEST(Offsets, RoundedBoxesAreHollowed)
{
  constexpr double kDegree = M_PI / 180;
  const struct
  {
    double draft, corner, top, wall;
  } cases[] = {
    {0, 8, 5, 2},             // inside, the holes of the tori at the corners just close
    {1 * kDegree, 8, 2, 3},   // inside, the fillets of the top have vanished
    {1 * kDegree, 8, 2, 2},   // inside, they have just vanished
    {3 * kDegree, 8, 4, 2},   // smaller inside, with spline surfaces at the corners
    {2 * kDegree, 12, 2, 1},
    {1 * kDegree, 3, 3, 2},   // a spline surface fills the corners
    {1 * kDegree, 3, 3, 3},
    {1 * kDegree, 6, 3, 1.5},
    {0, 2, 4, 1},   // the fillets of the top are wider than those of the corners
    {0, 2, 4, 2},   // inside, the fillets of the corners have vanished
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(testing::Message() << c.draft << ", " << c.corner << ", " << c.top << ", " << c.wall);
    const TopoDS_Shape body = roundedFrustum(100, 60, 30, c.draft, c.corner, c.top);
    const double less = 2 * c.wall / std::cos(c.draft);
    const double room = volumeOf(
      roundedFrustum(100 - less, 60 - less, 30 - c.wall, c.draft, c.corner - c.wall, std::max(c.top - c.wall, 0.0)));
    TopoDS_Shape floor, top;
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (boxOf(face).CornerMax().Z() < 1e-3)
        floor = face;
      else if (boxOf(face).CornerMin().Z() > 30 - 1e-3)
        top = face;
    const Outcome hollow = shellBody(body, {floor}, -c.wall);
    ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
    EXPECT_NEAR(volumeOf(body) - volumeOf(hollow.shape), room, 1e-6 * room);
    if (c.wall >= c.top)
      continue;
    // The flat part of the top is as large inside as outside.
    const Outcome frame = shellBody(body, {floor, top}, -c.wall);
    ASSERT_EQ(frame.status, Velt::Ok) << frame.why;
    EXPECT_NEAR(volumeOf(hollow.shape) - volumeOf(frame.shape), areaOf(top) * c.wall, 1e-6 * room);
  }
}

// Hollows covers with a curved top whose edges were all rounded at once. The hollow must have the volume of a smaller cover.
TEST(Offsets, CoversWithACurvedTopAreHollowed)
{
  const auto cover = [](double draft, double wall) {
    constexpr double kTop = 120, kRound = 6;
    const double less = 2 * wall / std::cos(draft);
    const gp_Ax2 axis(gp_Pnt(50 - less / 2, 10, 30 - kTop), gp::DY().Reversed());
    const TopoDS_Shape body =
      bodyForm(engineBoolean(Combine::intersect, roundedFrustum(100 - less, 60 - less, 40, draft, 0, 0),
                             BRepPrimAPI_MakeCylinder(axis, kTop - wall, 80).Shape())
                 .shape);
    std::vector<EdgeBlend> rounds;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (boxOf(edge).CornerMax().Z() > 1)
        rounds.push_back({TopoDS::Edge(edge), kRound - wall});
    return blendEdges(body, rounds).shape;
  };
  for (const double draft : {0.02, 0.05})
    for (const double wall : {-2., 1.5, 3.})
    {
      SCOPED_TRACE(testing::Message() << draft << ", " << wall);
      const BodyPtr body = bodyFrom(cover(draft, 0));
      const Outcome hollow = shellBody(shapeOf(*body), {faceAt(*body, -gp::DZ())->shape}, -wall);
      ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
      const double inside = volumeOf(cover(draft, std::max(wall, 0.))),
                   outside = volumeOf(cover(draft, std::min(wall, 0.)));
      EXPECT_NEAR(volumeOf(hollow.shape), outside - inside, 1e-5 * inside);
    }
}

// A line imprinted across the open face divides it in two. Opening both parts must give the same as opening the whole face: nothing
// may remain between them.
TEST(Offsets, ALineAcrossAnOpeningChangesNothing)
{
  const TopoDS_Shape body = roundedFrustum(80, 50, 30, 0, 5, 3);
  const Outcome divided = imprint(body, shapeOf(pileFrom("+box 40 60 9 @ -9 -55 25")));
  ASSERT_EQ(divided.status, Velt::Ok) << divided.why;
  const auto openedAtTheTop = [](const TopoDS_Shape& solid, size_t faces, double wall) {
    std::vector<TopoDS_Shape> top;
    for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
      if (boxOf(face).CornerMin().Z() > 30 - 1e-3)
        top.push_back(face);
    EXPECT_EQ(top.size(), faces);
    const Outcome hollow = shellBody(solid, top, wall);
    EXPECT_EQ(hollow.status, Velt::Ok) << hollow.why;
    return hollow.status == Velt::Ok ? volumeOf(hollow.shape) : 0;
  };
  for (const double wall : {-0.5, -1.5, 2.0})
  {
    const double whole = openedAtTheTop(body, 1, wall);
    EXPECT_NEAR(openedAtTheTop(divided.shape, 2, wall), whole, 1e-6 * whole) << wall;
  }
}

// A wall thicker than the radius of a fillet leaves a sharp edge in the hollow. Whatever the fillet ended in must vanish with it:
// the corner of a chamfer, or the end of a fillet on a concave edge.
TEST(Offsets, HollowsAreSharpWhereFilletsVanish)
{
  constexpr double kWall = 1.3, kLong = 80 - kWall, kWide = 50 - 2 * kWall, kHigh = 40 - 2 * kWall;
  const double bevel = 1 - kWall * (2 - M_SQRT2), other = 1 + kWall;
  const struct
  {
    const char* pile;
    std::vector<gp_Pnt> rounds, bevels;
    double room;
  } cases[] = {
    {"+box 80 50 40 @ 0 0 0",
     {{40, 0, 0}, {40, 0, 40}},
     {{80, 25, 0}},   // its chamfer continues around the ends of the fillets
     kLong * kWide * kHigh - bevel * bevel * (kWide + kHigh / 2) + bevel * bevel * bevel * 2 / 3},
    {"+box 80 50 40 @ 0 0 0; -box 40 50 20 @ 40 0 20",
     {{40, 25, 20}, {60, 0, 20}, {80, 25, 20}},
     {},
     kWide * (kLong * kHigh - 40 * 20 + (1 - M_PI_4) * other * other)},
  };
  const auto openedAtSide = [&](const TopoDS_Shape& body) {
    const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
    const auto side =
      std::find_if(faces.begin(), faces.end(), [](const auto& face) { return boxOf(face).CornerMax().X() < 1e-3; });
    return shellBody(body, {*side}, -kWall);
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.pile);
    const TopoDS_Shape sharp = shapeOf(pileFrom(c.pile));
    TopoDS_Shape body = sharp;
    for (const bool areRounds : {true, false})
    {
      std::vector<EdgeBlend> blends;
      for (const auto& [edge, one, next] : edgesBetween(facesAtEdges(body)))
        for (const gp_Pnt& place : areRounds ? c.rounds : c.bevels)
          if (BRepExtrema_DistShapeShape(edge, BRepBuilderAPI_MakeVertex(place).Vertex()).Value() < 1e-9)
            blends.push_back({edge, areRounds ? 1. : 0., one, 1, 1});
      if (!blends.empty())
        body = blendEdges(body, blends).shape;
    }
    const Outcome hollow = openedAtSide(body);
    ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
    EXPECT_NEAR(volumeOf(body) - volumeOf(hollow.shape), c.room, 1e-6 * c.room);
    EXPECT_TRUE(takesAtMost(
      // Left to itself, the engine would search for seconds.
      15, [&] { openedAtSide(body); }, [&] { openedAtSide(sharp); }));
  }
}

// A flat cut at the corner of a block lies between fillets that vanish in the hollow. It must keep its distance and cut off the
// hollow's sharp corner.
TEST(Offsets, HollowsAreCutOffWhereRoundCornersAre)
{
  // The cut, kCut, is measured along the diagonal of the sharp corner.
  constexpr double kSide = 30, kRadius = 4, kWall = 5.2, kCut = 4.5;
  const gp_Dir out(1, 1, 1);
  const gp_Pln cut(gp_Pnt(kSide, kSide, kSide).Translated(gp_Vec(out) * -kCut), out);
  const TopoDS_Shape body = cutByPlane(rounded(block(kSide, kSide, kSide), kRadius), cut).back.shape;
  const Outcome hollow = shellBody(body, {}, -kWall);
  ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
  const double room = std::pow(kSide - 2 * kWall, 3) - std::sqrt(0.75) * std::pow(kCut - kWall * (std::sqrt(3) - 1), 3);
  EXPECT_NEAR(volumeOf(body) - volumeOf(hollow.shape), room, 1e-6 * room);
}

// Bottles lofted through sections at equal distances, with a fillet around the foot.
TEST(Offsets, BottlesAreHollow)
{
  constexpr double kStep = 60, kFoot = 4, kWall = 1.5;
  const std::vector<RoundRectangle> bottles[] = {
    {{70, 40, 12}, {80, 46, 14}},
    {{70, 40, 12}, {76, 44, 14}, {66, 38, 13}},
    {{60, 60, 18}, {54, 54, 20}, {60, 60, 16}, {66, 66, 18}},
    {{60, 60, 30}, {66, 66, 33}, {54, 54, 27}},
  };
  for (const std::vector<RoundRectangle>& sections : bottles)
    for (const double thickness : {-kWall, kWall})
    {
      SCOPED_TRACE(testing::Message() << sections.size() << " from " << sections[0].radius << ", " << thickness);
      std::vector<LoftRow> rows;
      for (const RoundRectangle& section : sections)
        rows.push_back({outline(section, kStep * double(rows.size())), {}});
      LoftOptions solid;
      solid.solid = true;
      const TopoDS_Shape sharp = loft(rows, solid).shape;
      std::vector<EdgeBlend> foot;
      for (const TopoDS_Shape& edge : entitiesOf(sharp, TopAbs_EDGE))
        if (boxOf(edge).CornerMax().Z() < 1e-3)
          foot.push_back({TopoDS::Edge(edge), kFoot});
      const BodyPtr body = bodyFrom(blendEdges(sharp, foot).shape);
      const TopoDS_Shape top = faceAt(*body, gp::DZ())->shape;
      const Shapes skin = without(entitiesOf(shapeOf(*body), TopAbs_FACE), {top});
      const Outcome hollow = shellBody(shapeOf(*body), {top}, thickness);
      ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
      EXPECT_EQ(hollow.made.size(), skin.size());
      for (const Made& wall : hollow.made)
      {
        const gp_Pnt place = innerPoint(TopoDS::Face(wall.what))->point;
        EXPECT_NEAR(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place), compoundOf(skin)).Value(), kWall,
                    0.01 * kWall);
      }
    }
}

// Vases between two wavy outlines, with a fillet around their mouth. The fillet of the larger skin may cross the side of the opening.
TEST(Offsets, WavyVasesAreHollow)
{
  constexpr double kWall = 0.5, kHeight = 10;
  constexpr int kPoints = 12;
  struct Outline
  {
    double radius, wave, phase;
  };
  std::vector<LoftRow> rows;
  for (const Outline& outline : {Outline{8.1, 0.06, 2.85}, {8.4, 0.09, 4.7}})
  {
    const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, kPoints);
    for (int i = 0; i < kPoints; ++i)
    {
      const double angle = 2 * M_PI * i / kPoints;
      const double radius = outline.radius * (1 + outline.wave * std::cos(2 * angle + outline.phase));
      points->SetValue(i + 1, {radius * std::cos(angle), radius * std::sin(angle), kHeight * double(rows.size())});
    }
    GeomAPI_Interpolate curve(points, true, Precision::Confusion());
    curve.Perform();
    rows.push_back({BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(curve.Curve())), {}});
  }
  LoftOptions solid;
  solid.solid = true;
  const TopoDS_Shape sharp = loft(rows, solid).shape;
  std::vector<EdgeBlend> mouth;
  for (const TopoDS_Shape& edge : entitiesOf(sharp, TopAbs_EDGE))
    if (boxOf(edge).CornerMin().Z() > kHeight - 1e-3)
      mouth.push_back({TopoDS::Edge(edge), 0.7});
  const BodyPtr body = bodyFrom(blendEdges(sharp, mouth).shape);
  const Outcome hollow = shellBody(shapeOf(*body), {faceAt(*body, gp::DZ())->shape}, kWall);
  ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
  for (const Made& wall : hollow.made)
  {
    const gp_Pnt place = innerPoint(TopoDS::Face(wall.what))->point;
    EXPECT_NEAR(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place), shapeOf(*body)).Value(), kWall, 1e-3);
  }

  // If the wall is thicker than the fillet, the room inside is that of a vase without it.
  const auto roomIn = [](const TopoDS_Shape& vase) {
    const BodyPtr whole = bodyFrom(vase);
    return volumeOf(vase) - volumeOf(shellBody(shapeOf(*whole), {faceAt(*whole, gp::DZ())->shape}, -0.8).shape);
  };
  EXPECT_NEAR(roomIn(shapeOf(*body)), roomIn(sharp), 0.01);
}

// Opening the flat top of a vase or a tin between its fillets leaves a strip around the mouth. The strip must be known as the heir
// of the open face, from which it takes its colour, although it may be as large as that face was.
TEST(Offsets, AMouthBetweenRoundsComesFromItsOpenFace)
{
  constexpr double kHeight = 60;
  std::vector<LoftRow> rows;
  for (const double radius : {12, 18, 15, 22})
  {
    const gp_Circ section(gp_Ax2({0, 0, kHeight / 3 * double(rows.size())}, gp::DZ()), radius);
    rows.push_back({BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(section)).Wire(), {}});
  }
  LoftOptions solid;
  solid.solid = true;
  const struct
  {
    TopoDS_Shape sharp;
    double lip, wall;
  } cases[] = {{loft(rows, solid).shape, 4, 1}, {BRepPrimAPI_MakeCylinder(10, kHeight).Shape(), 5, 2.5}};
  for (const auto& c : cases)
  {
    std::vector<EdgeBlend> lip;
    for (const TopoDS_Shape& edge : entitiesOf(c.sharp, TopAbs_EDGE))
      if (boxOf(edge).CornerMin().Z() > kHeight - 1e-3)
        lip.push_back({TopoDS::Edge(edge), c.lip});
    const BodyPtr body = bodyFrom(blendEdges(c.sharp, lip).shape);
    const TopoDS_Shape top = faceAt(*body, gp::DZ())->shape;
    const Outcome hollow = shellBody(shapeOf(*body), {top}, -c.wall);
    ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
    const Shapes strip = heirsAmong(mapOf(entitiesOf(hollow.shape, TopAbs_FACE)), hollow.history, top);
    ASSERT_EQ(strip.size(), 1u);
    EXPECT_NEAR(areaOf(strip[0]), 2 * std::sqrt(M_PI * areaOf(top)) * c.wall, 1e-3);
  }
}

// The fillets of a hole and of the rim divide the top into parts, and each part can be opened alone. A small corner cannot be
// opened behind thick walls, because the hollow does not reach below it.
TEST(Offsets, PartsOfATopBetweenRoundsAreOpenedByThemselves)
{
  const auto atTop = [](const TopoDS_Shape& body, TopAbs_ShapeEnum kind) {
    Shapes parts = entitiesOf(body, kind);
    parts.erase(std::remove_if(parts.begin(), parts.end(),
                               [](const TopoDS_Shape& part) { return boxOf(part).CornerMin().Z() < 20 - 1e-3; }),
                parts.end());
    return parts;
  };
  const auto rounded = [&](const char* pile) {
    const TopoDS_Shape sharp = shapeOf(pileFrom(pile));
    std::vector<EdgeBlend> rims;
    for (const TopoDS_Shape& edge : atTop(sharp, TopAbs_EDGE))
      rims.push_back({TopoDS::Edge(edge), 3});
    return blendEdges(sharp, rims).shape;
  };
  const TopoDS_Shape cornered = rounded("+box 20 30 20 @ 0 0 0; -column 2 22 z @ 7.5 7.5 -1");
  const Shapes top = atTop(cornered, TopAbs_FACE);
  ASSERT_EQ(top.size(), 2u);
  EXPECT_EQ(shellBody(cornered, top, -2).status, Velt::Ok);
  EXPECT_NE(shellBody(cornered, top, -4).status, Velt::Ok);

  const TopoDS_Shape halved = rounded("+box 80 30 20 @ 0 0 0; -column 10 22 z @ 40 15 -1");
  const Shapes halves = atTop(halved, TopAbs_FACE);
  ASSERT_EQ(halves.size(), 2u);
  for (const double wall : {3, 5})
  {
    const double closed = volumeOf(shellBody(halved, {}, -wall).shape),
                 open = volumeOf(shellBody(halved, halves, -wall).shape);
    EXPECT_LT(open, closed - 1);
    for (const TopoDS_Shape& half : halves)
      EXPECT_NEAR(volumeOf(shellBody(halved, {half}, -wall).shape), (closed + open) / 2, 1e-3) << wall;
  }
}

// A wing whose section is one curve, from the trailing edge around the nose and back. In the hollow, both sides meet before the
// trailing edge.
TEST(Offsets, WingsOfOneCurveAreHollow)
{
  constexpr double kChord = 150, kBelly = 60, kSpan = 400, kWall = 1.5;
  const auto section = [](double size, double height) {
    const double corners[4][2] = {{0, 0}, {kChord, kBelly}, {kChord, -kBelly}, {0, 0}};
    TColgp_Array1OfPnt poles(1, 4);
    for (int i = 0; i < 4; ++i)
      poles(i + 1).SetCoord(size * corners[i][0], size * corners[i][1], height);
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(poles))).Wire();
  };
  // Returns the area inside the offset section, up to the point where both sides meet.
  const auto within = [](double inward) {
    constexpr int kSteps = 100000;
    double area = 0, lastX = 0, lastY = 0;
    for (int i = 0; i <= kSteps; ++i)
    {
      const double t = 0.5 * i / kSteps, alongX = kChord * (1 - 2 * t), alongY = kBelly * (1 - 6 * t * (1 - t));
      const double share = inward / std::hypot(alongX, alongY);
      const double x = 3 * t * (1 - t) * kChord + share * alongY,
                   y = 3 * t * (1 - t) * (1 - 2 * t) * kBelly - share * alongX;
      if (i > 0 && y > 0 && lastY > 0)
        area += (x - lastX) * (y + lastY);
      lastX = x;
      lastY = y;
    }
    return area;
  };
  for (const double tip : {1., 0.6})
    for (const bool isOpen : {true, false})
    {
      SCOPED_TRACE(testing::Message() << "tip " << tip << (isOpen ? ", open" : ""));
      LoftOptions solid;
      solid.solid = true;
      const TopoDS_Shape wing = loft({{section(1, 0), {}}, {section(tip, kSpan), {}}}, solid).shape;
      const BodyPtr body = bodyFrom(wing);
      const Shapes open = isOpen ? Shapes{faceAt(*body, gp::DZ())->shape, faceAt(*body, -gp::DZ())->shape} : Shapes();
      const TopoDS_Shape skin = compoundOf(without(entitiesOf(shapeOf(*body), TopAbs_FACE), open));
      const Outcome hollow = shellBody(shapeOf(*body), open, -kWall);
      ASSERT_EQ(hollow.status, Velt::Ok) << hollow.why;
      for (const Made& wall : hollow.made)
      {
        const gp_Pnt place = innerPoint(TopoDS::Face(wall.what))->point;
        EXPECT_NEAR(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place), skin).Value(), kWall, 1e-4);
      }
      if (tip == 1)
      {
        const double room = within(kWall) * (kSpan - (isOpen ? 0 : 2 * kWall));
        EXPECT_NEAR(volumeOf(hollow.shape), within(0) * kSpan - room, 2e-6 * volumeOf(wing));
      }
    }
}

// Hollows bodies in several poses. The result must not depend on an intersection line that the engine misses in one pose, nor on
// the position of a seam.
TEST(Offsets, HollowsAreTheSameAnywhere)
{
  gp_Trsf turned, aside, mirrored;
  turned.SetRotation(gp_Ax1({}, gp_Dir(1, 2, 3)), 0.7);
  aside.SetTranslation({100, 50, 0});
  mirrored.SetMirror(gp::Origin());
  const auto leaning = [](const TopoDS_Shape& shape, double angle) {
    gp_Trsf turn;
    turn.SetRotation(gp::OX(), angle);
    return shape.Moved(turn);
  };
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(gp_Pnt(-10, -10, -10), 20, 20, 10).Shape();
  const TopoDS_Shape post = leaning(BRepPrimAPI_MakeBox(gp_Pnt(-3, -3, -5), 6, 6, 15).Shape(), 0.5);
  const TopoDS_Shape withPost = engineBoolean(Combine::unite, block, post).shape;
  // The hollow of a block that is open at the top, together with that of the post on it.
  const TopoDS_Shape inside = engineBoolean(Combine::unite, BRepPrimAPI_MakeBox(gp_Pnt(-9, -9, -9), 18, 18, 9).Shape(),
                                            leaning(BRepPrimAPI_MakeBox(gp_Pnt(-2, -2, -4), 4, 4, 13).Shape(), 0.5))
                                .shape;
  const Outcome pyramid = makePyramid(2, 3, 3, 1.5, 4);
  const TopoDS_Shape notched =
    engineBoolean(Combine::subtract, pyramid.shape, BRepPrimAPI_MakeBox(gp_Pnt(-2, -1, -1), 2, 2, 2).Shape()).shape;
  const TopoDS_Shape bored =
    engineBoolean(Combine::subtract, notched,
                  leaning(BRepPrimAPI_MakeCone(gp_Ax2({0, 0, -2}, gp::DZ()), 1, 0.5, 4).Shape(), 0.5))
      .shape;
  constexpr double ovalGirth = 19.376896441095;   // girth of an ellipse with radii 4 and 2
  const TopoDS_Wire oval =
    BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2({10, 0, 0}, gp::DZ(), gp::DX()), 4, 2)));
  const TopoDS_Shape ring = BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(oval), gp::OY()).Shape();
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    gp_Pnt open;   // a point on the open face, or far away for a closed hollow
    double thickness, volume;
  } cases[] = {
    {"post that leans over an open face", withPost, {8, 8, 0}, -1, volumeOf(withPost) - volumeOf(inside)},
    {"tent open at two sides, which its thick base reaches around",
     makePyramid(3, 5.5, 5.5, 0, 5).shape,
     {2.75 * std::cos(M_PI / 5), 2.75 * std::sin(M_PI / 5), 0},
     1,
     206.232450},
    {"bored pyramid", bored, {100, 0, 0}, -0.25, 9.435806},
    {"oval ring", ring, {100, 0, 0}, -0.25, 20 * M_PI * (ovalGirth * 0.25 - M_PI * 0.0625)},
  };
  for (const auto& c : cases)
    for (const gp_Trsf& place : {gp_Trsf(), turned, aside, mirrored})
    {
      SCOPED_TRACE(c.name);
      const TopoDS_Shape body = BRepBuilderAPI_Transform(c.body, place, true).Shape();
      std::vector<TopoDS_Shape> open;
      for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
        if (BRepExtrema_DistShapeShape(face, BRepBuilderAPI_MakeVertex(c.open.Transformed(place)).Vertex()).Value() <
            1e-9)
          open.push_back(face);
      const Outcome shell = shellBody(body, open, c.thickness);
      ASSERT_EQ(shell.status, Velt::Ok) << shell.why;
      EXPECT_NEAR(volumeOf(shell.shape), c.volume, 1e-5 * c.volume);
    }
}

TEST(Offsets, BoresThatGrowIntoEachOtherOpen)
{
  const TopoDS_Shape touching =
    shapeOf(pileFrom("+box 40 30 12 @ 0 0 0; -column 1 40 x @ 0 11 6; -column 2 12 z @ 30 8 0"));
  const Outcome smaller = offsetBody(touching, -0.3);
  ASSERT_EQ(smaller.status, Velt::Ok) << smaller.why;
  EXPECT_FALSE(crossesItself(smaller.shape));
  EXPECT_NEAR(volumeOf(smaller.shape),
              volumeOf(shapeOf(pileFrom("+box 39.4 29.4 11.4 @ 0.3 0.3 0.3; -column 1.3 40 x @ 0 11 6; "
                                        "-column 2.3 12 z @ 30 8 0"))),
              1e-3);
}

// In this pose the engine misses a cell between the offset faces. It finds all of them once the part is turned.
TEST(Offsets, CellsAreLookedForInASecondPose)
{
  const TopoDS_Shape part = shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 6 1 5 @ 15 4 13; -column 3 4 z @ 20 17 -1; "
                                             "-box 4 8 3 @ 19 6 -1; +ball 4 @ 14 -2 11"));
  const Outcome smaller = guarded("offset", [&] { return offsetBody(part, -0.1875); });
  ASSERT_EQ(smaller.status, Velt::Ok) << smaller.why;
  EXPECT_NEAR(
    volumeOf(smaller.shape),
    volumeOf(shapeOf(pileFrom("+box 23.625 23.625 11.625 @ 0.1875 0.1875 0.1875; "
                              "+box 5.625 0.625 4.625 @ 15.1875 4.1875 13.1875; -column 3.1875 4.1875 z @ 20 17 -1; "
                              "-box 4.375 8.375 3.1875 @ 18.8125 5.8125 -1; +ball 3.8125 @ 14 -2 11"))),
    1e-3);
}

// If the offset side of the boss were extended farther than needed, it would cut off a corner beside the pocket.
TEST(Offsets, FacesReachNoFartherThanTheyMust)
{
  const Outcome larger = offsetBody(
    shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 6 1 3 @ 5 11 12; -column 3 3 z @ 1 11 10; -ball 4 @ 5 0 4")), 0.8125);
  ASSERT_EQ(larger.status, Velt::Ok) << larger.why;
  EXPECT_EQ(entitiesOf(larger.shape, TopAbs_FACE).size(), 14U);
  EXPECT_NEAR(volumeOf(larger.shape),
              volumeOf(shapeOf(pileFrom("+box 25.625 25.625 13.625 @ -0.8125 -0.8125 -0.8125; "
                                        "+box 7.625 2.625 3 @ 4.1875 10.1875 12.8125; "
                                        "-column 2.1875 3 z @ 1 11 10.8125; -ball 3.1875 @ 5 0 4"))),
              1e-6);
}

// Offsetting a blade moves its sharp corners far along its sides: here they emerge from under the box above.
TEST(Offsets, SharpCornersAreReached)
{
  const Outcome larger =
    offsetBody(shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +cone 0 4 2 x @ 2 7 9; +box 6 7 5 @ 2 6 13")), 0.9375);
  ASSERT_EQ(larger.status, Velt::Ok) << larger.why;
  EXPECT_NEAR(volumeOf(larger.shape),
              volumeOf(shapeOf(
                pileFrom("+cone 0 7.9713137 3.9856569 x @ 0.9518431 7 9; &box 9 25.875 9 @ -0.9375 -0.9375 12.9375; "
                         "+box 25.875 25.875 13.875 @ -0.9375 -0.9375 -0.9375; "
                         "+box 7.875 8.875 6.875 @ 1.0625 5.0625 12.0625"))),
              1e-3);
}

// The sides of slender cones are extended by an offset, although their apexes lie far beyond the body.
TEST(Offsets, SlenderConesMeetAgain)
{
  const auto posts = [](double more) {
    const double slope = 0.5 / 12, aside = more * std::sqrt(1 + slope * slope);
    const auto post = [&](double x, double z) {
      return BRepPrimAPI_MakeCone(gp_Ax2({x, 0, z - more}, gp::DZ()), 3 + slope * more + aside,
                                  2.5 - slope * more + aside, 12 + 2 * more)
        .Shape();
    };
    return engineBoolean(Combine::unite, post(0, 0), post(4, 3)).shape;
  };
  const Outcome larger = offsetBody(posts(0), 0.5);
  ASSERT_EQ(larger.status, Velt::Ok) << larger.why;
  EXPECT_NEAR(volumeOf(larger.shape), volumeOf(posts(0.5)), 1e-3);
}

// The offset faces enclose a cell that comes closer to the body than the offset distance only at the middle of one edge. It belongs
// to the larger body all the same.
TEST(Offsets, NothingNearIsLeftOut)
{
  const auto wedge = [](double x, double y, double z, const gp_Vec& place) {
    gp_Trsf turn, move;
    turn.SetRotation(gp::OX(), place.Magnitude() > 0 ? 0.5 : 0);
    move.SetTranslation(place);
    return BRepBuilderAPI_Transform(BRepPrimAPI_MakeWedge(x, y, z, 0.).Shape(), move * turn, true).Shape();
  };
  const TopoDS_Shape notched = engineBoolean(Combine::subtract, wedge(12, 6, 11, {}), wedge(2, 4, 7, {6, 6, -5})).shape;
  const TopoDS_Shape body = engineBoolean(Combine::unite, notched, wedge(11, 9, 10, {4, -2, -2})).shape;
  const gp_Pnt beside(8.5826, 3.5367, 1.8845);
  ASSERT_LT(BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(beside).Vertex(), body).Value(), 1.2);
  const Outcome larger = offsetBody(body, 1.25);
  ASSERT_EQ(larger.status, Velt::Ok) << larger.why;
  EXPECT_EQ(PointClassifier(larger.shape).classify(beside), TopAbs_IN);
}

// The offset groove is a torus without a hole. The engine cannot make such a torus, so the expected volume is put together in
// another way.
TEST(Offsets, AGrooveOfARingGrowsOverItsHole)
{
  const auto grooved = [](double thinner) {
    const gp_Pnt low(3 + thinner, thinner - 6, thinner - 6), high(9 - thinner, 6 - thinner, 6 - thinner);
    return engineBoolean(Combine::subtract, BRepPrimAPI_MakeBox(low, high).Shape(),
                         makeTorus({}, 2.5, 1.5 + thinner).shape)
      .shape;
  };
  for (const double thinner : {1., 1.25})
  {
    const Outcome smaller = offsetBody(grooved(0), -thinner);
    ASSERT_EQ(smaller.status, Velt::Ok) << smaller.why;
    EXPECT_NEAR(volumeOf(smaller.shape), volumeOf(grooved(thinner)), 1e-5);
  }
}

// A groove crosses some of the many holes in a plate.
TEST(Offsets, PartsMayHaveManyFaces)
{
  const auto plate = [](double larger) {
    const gp_Pnt low(-larger, -larger, -larger), high(50 + larger, 50 + larger, 8 + larger);
    TopoDS_Shape part = BRepPrimAPI_MakeBox(low, high).Shape();
    for (int i = 0; i < 25; ++i)
      part = drilled(part, i / 5 * 10 + 5, i % 5 * 10 + 5, 2 - larger);
    const gp_Pnt bottom(-9, 4.5 + larger, 5 + larger), top(59, 5 - larger, 20);
    return bottom.Y() < top.Y() ? engineBoolean(Combine::subtract, part, BRepPrimAPI_MakeBox(bottom, top).Shape()).shape
                                : part;
  };
  for (const double distance : {0.5, -0.5})
  {
    const Outcome moved = offsetBody(plate(0), distance);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    EXPECT_NEAR(volumeOf(moved.shape), volumeOf(plate(distance)), 1e-4);
  }
}

// Walls of 7 leave no room for a hollow in bosses 10 wide, on a plate 5 thick. This must be reported quickly.
TEST(Offsets, WallsWithoutRoomAreRefusedQuickly)
{
  Shapes bosses;
  for (int i = 0; i < 64; ++i)
  {
    const gp_Pnt low(i / 8 * 20 + 5, i % 8 * 20 + 5, 4);
    bosses.push_back(BRepPrimAPI_MakeBox(low, 10, 10, 10).Shape());
  }
  const BodyPtr part = bodyFrom(engineBoolean(Combine::unite, block(160, 160, 5), compoundOf(bosses)).shape);
  for (const Shapes& open : {Shapes(), Shapes{faceAt(*part, -gp::DZ())->shape}})
    EXPECT_TRUE(takesAtMost(
      5, [&] { EXPECT_NE(shellBody(part->shape, open, -7).status, Velt::Ok); },
      [&] { EXPECT_EQ(shellBody(part->shape, open, -2).status, Velt::Ok); }));
}

// The round corners of a loft are no fillets that could be removed to make room, so the refusal must come quickly.
TEST(Offsets, ALoftWithoutRoomIsRefusedQuickly)
{
  constexpr double kCorner = 5;
  LoftOptions solid;
  solid.solid = true;
  std::vector<LoftRow> rows;
  for (const auto& [length, width] : {std::pair(40, 30), {50, 36}, {36, 26}})
    rows.push_back({outline({double(length), double(width), kCorner}, 30. * double(rows.size())), {}});
  const TopoDS_Shape column = loft(rows, solid).shape;
  EXPECT_TRUE(takesAtMost(
    5, [&] { EXPECT_NE(offsetBody(column, -kCorner).status, Velt::Ok); },
    [&] { EXPECT_EQ(offsetBody(column, -1).status, Velt::Ok); }));
}

// A hook that becomes thinner towards its end. Its surfaces before and behind the bend are tangent to each other only in some points
// of the edge between them. Searching for their intersection would use up the time for the method that succeeds.
TEST(Offsets, TaperedHooksMoveInwards)
{
  constexpr double kShank = 40, kBend = 20, kAngle = 200 * M_PI / 180, kRadius = 6;
  const gp_Circ bend(gp_Ax2({kBend, 0, kShank}, gp::DY(), -gp::DX()), kBend);
  const TopoDS_Shape path = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Pnt(), gp_Pnt(0, 0, kShank)),
                                                    BRepBuilderAPI_MakeEdge(bend, 0, kAngle));
  const gp_Circ section(gp_Ax2(gp_Pnt(), gp::DZ(), gp::DY()), kRadius);
  SweepOptions tapered;
  tapered.motion.scale = 0.5;
  const TopoDS_Shape hook = sweep(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(section)), path, tapered, true).shape;
  const Outcome smaller = offsetBody(hook, -1);
  ASSERT_EQ(smaller.status, Velt::Ok) << smaller.why;
  const double length = kShank + kBend * kAngle, slope = kRadius / 2 / length;
  const auto cubeAt = [&](double place) { return std::pow(kRadius - slope * place - std::hypot(1, slope), 3); };
  EXPECT_NEAR(volumeOf(smaller.shape), M_PI * (cubeAt(1) - cubeAt(length - 1)) / (3 * slope), 1);
}

// Round bars that turn at a corner and become thicker towards their end. The edge in the corner begins on the seams of both sides.
TEST(Offsets, TaperedBarsWithACorner)
{
  constexpr double kLength = 40, kRadius = 8, kSlope = kRadius / 2 / (2 * kLength);
  const gp_Circ section(gp_Ax2(gp_Pnt(), gp::DZ(), gp::DX()), kRadius);
  SweepOptions tapered;
  tapered.motion.scale = 1.5;
  for (const double angle : {M_PI / 6, M_PI / 3, M_PI / 2})
    for (const double distance : {-1, 1})
    {
      SCOPED_TRACE(testing::Message() << angle << ", " << distance);
      const gp_Pnt corner(0, 0, kLength), end(kLength * std::sin(angle), 0, kLength * (1 + std::cos(angle)));
      const TopoDS_Shape path = BRepBuilderAPI_MakePolygon(gp_Pnt(), corner, end).Wire();
      const TopoDS_Shape bar =
        sweep(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(section)), path, tapered, true).shape;
      const Outcome moved = offsetBody(bar, distance);
      ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
      const auto cubeAt = [&](double place) {
        return std::pow(kRadius + kSlope * place + distance * std::hypot(1, kSlope), 3);
      };
      const double volume = M_PI * (cubeAt(2 * kLength + distance) - cubeAt(-distance)) / (3 * kSlope);
      EXPECT_NEAR(volumeOf(moved.shape), volume, 1e-3 * volume);
    }
}

// The walls of this channel are 4 thick, so there is no room for a shell of 4.5. It must be refused rather than break through the
// walls beside the open faces.
TEST(Offsets, HollowsBreakThroughNoWall)
{
  const BodyPtr channel = bodyFrom(shapeOf(pileFrom("+box 40 60 30 @ 0 0 0; -box 32 60 26 @ 4 0 4")));
  const Shapes open = {faceAt(*channel, gp::DX())->shape, faceAt(*channel, gp::DY())->shape};
  EXPECT_NE(shellBody(channel->shape, open, -4.5).status, Velt::Ok);
  EXPECT_EQ(shellBody(channel->shape, open, -1).status, Velt::Ok);
}

// The engine loses a vertex while it joins the offset faces of this part.
TEST(Offsets, ACornerThatIsLostDoesNotMatter)
{
  const Outcome smaller = offsetBody(shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +cone 4 3 7 z @ -2 22 7")), -0.8125);
  ASSERT_EQ(smaller.status, Velt::Ok) << smaller.why;
  const double lean = 0.8125 * std::sqrt(50) / 7, below = 4 - 0.8125 / 7 - lean, above = 3 + 0.8125 / 7 - lean;
  std::ostringstream inside;
  inside << "+box 22.375 22.375 10.375 @ 0.8125 0.8125 0.8125; +cone " << below << ' ' << above
         << " 5.375 z @ -2 22 7.8125";
  EXPECT_NEAR(volumeOf(smaller.shape), volumeOf(shapeOf(pileFrom(inside.str()))), 1e-3);
}

// The flat side of the cut is offset onto the axis of the cone, where the conical face has its seam.
TEST(Offsets, HalfConesHaveOneRoundFaceAlsoWhenMirrored)
{
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(5, 0, 8).Shape();
  const TopoDS_Shape cut =
    engineBoolean(Combine::subtract, cone, BRepPrimAPI_MakeBox(gp_Pnt(-10, -10, -1), 8, 20, 10).Shape()).shape;
  gp_Trsf mirror;
  mirror.SetMirror(gp_Ax2({}, gp::DX()));
  const double height = 6 - 2 * std::sqrt(89.) / 5, radius = height * 5 / 8;
  for (const TopoDS_Shape& body : {cut, BRepBuilderAPI_Transform(cut, mirror, true).Shape()})
  {
    const Outcome smaller = offsetBody(body, -2);
    ASSERT_EQ(smaller.status, Velt::Ok) << smaller.why;
    EXPECT_EQ(entitiesOf(smaller.shape, TopAbs_FACE).size(), 3U);
    EXPECT_NEAR(volumeOf(smaller.shape), M_PI * radius * radius * height / 6, 1e-6);
  }
}

// Grooves with a narrow mouth and bosses with a narrow neck: the offset faces do not meet there any more.
TEST(Offsets, MouthsOfGroovesAndNecksOfBossesStayOpen)
{
  const TopoDS_Shape box = block(20, 20, 10);
  const auto bore = [](double x, double y) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(x, y, 7), gp::DY()), 4, 10).Shape();
  };
  const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(gp_Pnt(10, 19, 1), 3.5).Shape();
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(gp_Ax2(gp_Pnt(8, 1, 5), gp::DX()), 1, 2, 7).Shape();
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    double distance;
    size_t faces;
  } cases[] = {
    {"edge that a ball has broken", engineBoolean(Combine::subtract, box, ball).shape, 1, 7 + 2},
    {"hollow cone beside a side", engineBoolean(Combine::subtract, box, cone).shape, 0.3, 9 + 2},
    {"groove", engineBoolean(Combine::subtract, box, bore(10, 5)).shape, 0.6, 9 + 2},
    {"corner", engineBoolean(Combine::subtract, box, bore(18, 15)).shape, 1, 8 + 1},
    {"ball on a neck", engineBoolean(Combine::unite, box, BRepPrimAPI_MakeSphere(gp_Pnt(10, 10, 11), 2).Shape()).shape,
     -0.6, 7 + 1},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const Outcome moved = offsetBody(c.body, c.distance);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    EXPECT_EQ(entitiesOf(moved.shape, TopAbs_SHELL).size(), 1U);
    EXPECT_EQ(entitiesOf(moved.shape, TopAbs_FACE).size(), c.faces);
  }
}

TEST(Offsets, ThickSheets)
{
  const TopoDS_Shape box = block(10, 20, 30);
  const BodyPtr solid = bodyFrom(box), round = bodyFrom(BRepPrimAPI_MakeCylinder(5, 20).Shape()),
                halfCone = bodyFrom(BRepPrimAPI_MakeCone(5, 0, 5, M_PI).Shape());
  const TopoDS_Shape top = faceAt(*solid, gp::DZ())->shape, tube = firstCurvedFace(*round)->shape;
  const TopoDS_Shape fold = shellsOf({top, faceAt(*solid, gp::DX())->shape})[0];
  const auto sideAt = [&](const gp_Dir& way) { return faceAt(*solid, way)->shape; };
  const TopoDS_Shape pipe = shellsOf({sideAt(gp::DX()), sideAt(gp::DY()), sideAt(-gp::DX()), sideAt(-gp::DY())})[0];
  // A notch through a vertical edge of an open box.
  const TopoDS_Shape notch = BRepPrimAPI_MakeBox(gp_Pnt(-1, -1, 10), 4, 3, 5).Shape();
  const BodyPtr notched = bodyFrom(engineBoolean(Combine::subtract, box, notch).shape);
  std::vector<TopoDS_Shape> walls;
  for (const gp_Dir& way : {gp::DZ().Reversed(), gp::DX().Reversed(), gp::DY(), gp::DX(), gp::DY().Reversed()})
    walls.push_back(faceAt(*notched, way)->shape);
  const BodyPtr pierced =
    bodyFrom(engineBoolean(Combine::subtract, box, BRepPrimAPI_MakeBox(gp_Pnt(3, 5, 26), 4, 10, 9).Shape()).shape);
  std::vector<TopoDS_Shape> pocket = {faceAt(*pierced, gp::DZ())->shape};
  for (const Face* face : pierced->faces)
    if (const gp_Pnt middle = innerPoint(TopoDS::Face(face->shape))->point; middle.Z() > 25 && middle.Z() < 30 &&
                                                                            middle.X() > 3.1 && middle.X() < 7.1 &&
                                                                            middle.Y() > 4.9 && middle.Y() < 15.1)
      pocket.push_back(face->shape);
  const auto edge = [&](const gp_Pnt& middle) { return EdgeBlend{TopoDS::Edge(edgeAt(*solid, middle)->shape), 2}; };
  const TopoDS_Shape crate = shellsOf(walls)[0],
                     rounded = blendEdges(box, {edge({10, 20, 15}), edge({10, 10, 0})}).shape;
  // The sides that are tangent to the fillets of two vertical edges are missing, so free edges of fillets and of flat faces meet in
  // one vertex.
  const BodyPtr smooth = bodyFrom(blendEdges(box, {edge({10, 0, 15}), edge({10, 20, 15})}).shape);
  std::vector<TopoDS_Shape> left;
  for (const Face* face : smooth->faces)
    if (!planeOf(face->shape) || std::abs(planeOf(face->shape)->Axis().Direction().Y()) < 0.5)
      left.push_back(face->shape);
  const double corners = (4 - M_PI) * 2;   // volume that both fillets take away from the corners of the block
  // A column whose foot touches an edge of the box.
  const BodyPtr column = bodyFrom(
    engineBoolean(Combine::unite, box, BRepPrimAPI_MakeCylinder(gp_Ax2({7, 8, 30}, gp::DZ()), 3, 5).Shape()).shape);
  const auto largest = [&](const gp_Dir& way) {
    TopoDS_Shape found;
    for (const Face* face : column->faces)
      if (const auto plane = planeOf(face->shape); plane && plane->Axis().Direction().IsEqual(way, 1e-6) &&
                                                   (found.IsNull() || areaOf(face->shape) > areaOf(found)))
        found = face->shape;
    return found;
  };
  // Two fillets that end in each other, with all faces that touch the side between them.
  const BodyPtr twice = bodyFrom(rounded);
  std::vector<TopoDS_Shape> right;
  for (const Face* face : twice->faces)
    if (const auto plane = planeOf(face->shape); !plane || plane->Axis().Direction().Dot(gp_Dir(1, -0.5, 0.5)) > 0)
      right.push_back(face->shape);
  // The volume inside walls of 1.9: fillets of 0.1 are left of those with a radius of 2.
  const double inner = 8 * 18.1 * 28.1 + 0.1 * 16.1 * 26.1 + (16.1 + 26.1) * M_PI_4 * 0.01 + 0.002 / 3;
  // Half a column on a side of the box, as high as the box. Only that side and the column are used, without the top.
  const TopoDS_Shape withColumn =
    engineBoolean(Combine::unite, box, BRepPrimAPI_MakeCylinder(gp_Ax2({8, 10, 20}, gp::DZ()), 4, 10).Shape()).shape;
  std::vector<TopoDS_Shape> beside;
  for (const TopoDS_Shape& face : entitiesOf(withColumn, TopAbs_FACE))
    if (innerPoint(TopoDS::Face(face))->point.X() > 9.9)
      beside.push_back(face);
  // Half a barrel on the top, whose round face is tangent to a side of the box.
  const TopoDS_Shape withBarrel =
    engineBoolean(Combine::unite, box, BRepPrimAPI_MakeCylinder(gp_Ax2({3, 18, 30}, gp::DX()), 2, 4).Shape()).shape;
  std::vector<TopoDS_Shape> open = entitiesOf(withBarrel, TopAbs_FACE);
  open.erase(std::remove_if(open.begin(), open.end(), [](const auto& face) { return !planeOf(TopoDS::Face(face)); }),
             open.end());
  const auto slice = [](double radius, double from) {   // area of a circle beyond a chord
    return radius * radius * std::acos(from / radius) - from * std::sqrt(radius * radius - from * from);
  };
  const EditCase cases[] = {
    {"rounds that end in each other", shellsOf(right)[0], thicken(-1.9), volumeOf(rounded) - inner, 14},
    {"half a column that ends with the sheet", shellsOf(beside)[0], thicken(1),
     600 + slice(5, 2) + 11 * slice(5, 3) - 10 * slice(4, 2), 14},
    {"under an open barrel", shellsOf(open)[0], thicken(1), 12 * 22 * 32 - 6000 - 4 * (4 + 1) + 2 * slice(2, 1), 20},
    {"between rounds", shellsOf(left)[0], thicken(-1), 2 * (200 - corners) + 28 * (16 + 2 * M_PI_4 * 3) + 28 * 20, 16},
    {"around a hole that touches an edge", shellsOf({largest(gp::DZ()), largest(gp::DX())})[0], thicken(1),
     200 - 9 * M_PI + 600 + 20, 9},
    {"closed", shellsOf(entitiesOf(rounded, TopAbs_FACE))[0], thicken(-1), volumeOf(shellBody(rounded, {}, -1).shape),
     16},
    {"open box with a notch", crate, thicken(1), 12 * 22 * 31 - 10 * 20 * 30 - (3 + 2 + 1) * 5, 20},
    {"pocket that has lost a side", shellsOf(pocket)[0], thicken(1), 160 + 88 + 16, 16},
    {"flat", top, thicken(2), 400, 6},
    {"flat, downwards", top, thicken(-2), 400, 6},
    {"folded", fold, thicken(1), 20 * (10 + 30 + 1), 10},
    {"tube inwards", tube, thicken(-2), M_PI * (25 - 9) * 20, 4},
    {"tube past its axis", tube, thicken(-6), kMustFail},
    {"half a cone up to its tip", firstCurvedFace(*halfCone)->shape, thicken(1),
     M_PI * (std::sqrt(50) * (2.5 + std::sqrt(0.125)) + std::sqrt(0.5) / 6), 5},
    {"square pipe inwards", pipe, thicken(-4), 30 * (200 - 2 * 12), 16},
    {"square pipe inwards until its walls lie on each other", pipe, thicken(-5), kMustFail},
    {"no sheet", box, thicken(1), kMustFail},
  };
  for (const EditCase& c : cases)
    check(c);
  EXPECT_LT(largestTolerance(thickenSheet(fold, 1).shape), 1e-6);   // the following checks rely on it
}

// An arch and a roof, 40 long and 10 wide. Their curvature adds as much volume on the outer side as it takes away on the inner one.
TEST(Offsets, SheetsCutFromCornerToCorner)
{
  const gp_Pnt foot, end(40, 0, 0);
  TColgp_Array1OfPnt poles(1, 3);
  poles(1) = foot;
  poles(2) = gp_Pnt(20, 0, 10);
  poles(3) = end;
  const struct
  {
    TopoDS_Shape outline;
    double bend;
  } cases[] = {{BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(poles)).Edge(), std::atan(0.5)},
               {BRepBuilderAPI_MakePolygon(foot, gp_Pnt(20, 0, 5), end).Wire(), 0.25}};
  const gp_Ax2 diagonal({-40, -10, -20}, gp::DZ(), gp_Dir(40, 10, 0));
  for (const auto& [outline, bend] : cases)
  {
    const TopoDS_Shape whole = BRepPrimAPI_MakePrism(outline, gp_Vec(0, 10, 0)).Shape(),
                       half =
                         combine(Combine::subtract, whole, BRepPrimAPI_MakeBox(diagonal, 150, 50, 50).Shape()).shape;
    for (const double thickness : {1., -1.})
    {
      const Outcome wall = thickenSheet(half, thickness);
      ASSERT_EQ(wall.status, Velt::Ok) << wall.why;
      EXPECT_NEAR(std::abs(volumeOf(wall.shape) - areaOf(half)), 5 * bend, 1e-3);
    }
  }
}

// The rounded corner of the top ends at the fold to a side.
TEST(Offsets, RoundedEdgesEndAtAFold)
{
  const TopoDS_Shape box = block(10, 20, 30);
  const BodyPtr solid = bodyFrom(box);
  const BodyPtr round = bodyFrom(blendEdges(box, {{TopoDS::Edge(edgeAt(*solid, {10, 20, 15})->shape), 5}}).shape);
  const TopoDS_Shape fold = shellsOf({faceAt(*round, gp::DZ())->shape, faceAt(*round, gp::DX())->shape})[0];
  // The offset moves the end of the round edge outwards together with the fold, and the rest of it less and less.
  const double area = areaOf(fold), corner = 15 + 5 / M_PI;
  for (const double thickness : {1., -1.})
  {
    const Outcome wall = solidBetweenSkins(fold, offsetAllFaces(fold, thickness, {}, FreeBorders::meetCorners));
    ASSERT_EQ(wall.status, Velt::Ok) << wall.why;
    EXPECT_EQ(entitiesOf(wall.shape, TopAbs_FACE).size(), 11U);
    EXPECT_NEAR(volumeOf(wall.shape), area + thickness * corner, 1e-5);
  }
}

// A sheet folded at a right angle, with a hole drilled through the fold.
TEST(Offsets, OpeningsOverABendMoveAlong)
{
  const BodyPtr solid = bodyFrom(block(20, 20, 20));
  const TopoDS_Shape fold = shellsOf({faceAt(*solid, gp::DZ())->shape, faceAt(*solid, gp::DX())->shape})[0];
  const Bnd_Box box = boxOf(fold);
  const gp_Pnt middle(box.CornerMax().X(), (box.CornerMin().Y() + box.CornerMax().Y()) / 2, box.CornerMax().Z());
  const gp_Vec way(10, 0, 10);
  const TopoDS_Shape drill =
    BRepPrimAPI_MakeCylinder(gp_Ax2(middle.Translated(-way), gp_Dir(way)), 3, 2 * way.Magnitude()).Shape();
  const TopoDS_Shape sheet = engineBoolean(Combine::subtract, fold, drill).shape;
  // Each half of the opening is half an ellipse, 3 wide and `length` long. Offsetting moves the fold by 1, which adds a strip
  // between the halves or takes a strip of the opening away.
  const double length = 3 * std::sqrt(2), gone = 1 / length;
  const double left = std::acos(gone) - gone * std::sqrt(1 - gone * gone);
  for (const auto& [distance, area] :
       {std::pair(1., 840 - M_PI * 3 * length - 2 * 6), {-1., 760 - 2 * 3 * length * left}})
  {
    const Outcome moved = offsetSheet(sheet, distance);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    EXPECT_EQ(entitiesOf(moved.shape, TopAbs_FACE).size(), 2U);
    EXPECT_NEAR(areaOf(moved.shape), area, 1e-4);
  }
}

// A surface between two different arcs twists along its edges. Its edges must be offset along the normals like the rest of it: then
// the change in area has one term in the distance and one in its square.
TEST(Offsets, SheetsBetweenUnlikeSections)
{
  const auto section = [](double y, double height) {
    const Handle(Geom_TrimmedCurve) arc =
      GC_MakeArcOfCircle(gp_Pnt(0, y, 0), gp_Pnt(10, y, height), gp_Pnt(20, y, 0)).Value();
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(arc)).Wire();
  };
  const TopoDS_Shape sheet = loft({{section(0, 5), {}}, {section(30, 2), {}}}, {}).shape;
  const auto gain = [&](double distance) {
    const Outcome moved = offsetSheet(sheet, distance);
    EXPECT_EQ(moved.status, Velt::Ok) << moved.why;
    return areaOf(moved.shape) - areaOf(sheet);
  };
  const double out = gain(1), in = gain(-1);
  EXPECT_NEAR(gain(2), 2 * (out - in) / 2 + 4 * (out + in) / 2, 1e-3);
}

TEST(Offsets, OffsetFacesKnowTheirSources)
{
  const BodyPtr tube = bodyFrom(firstCurvedFace(*bodyFrom(BRepPrimAPI_MakeCylinder(5, 20).Shape()))->shape);
  const VxModeler::NamingId name{7, 1, 0};
  changeAttribs(*tube->faces[0], [&](KelAttribs& attribs) {
    attribs.origin.reset();
    attribs.names = {name};
  });

  VxArray<BODY*> sheets, results;
  sheets.append(tube.get());
  sheets.append(nullptr);
  ASSERT_EQ(VxApp::offsetSheets(sheets, 1, results), Velt::Ok);
  ASSERT_EQ(results.length(), 2);
  EXPECT_FALSE(results[1]);
  const BodyPtr wider(asBody(results[0]));
  ASSERT_TRUE(wider);
  EXPECT_NEAR(areaOf(shapeOf(*wider)), 2 * M_PI * 6 * 20, 1e-6);
  const KelAttribs& attribs = attribsOf(*wider->faces[0]);
  ASSERT_TRUE(attribs.origin);
  EXPECT_EQ(attribs.origin->role, uint32_t(Role::offset));
  EXPECT_EQ(attribs.origin->from, std::vector<VxModeler::NamingId>{name});
  EXPECT_TRUE(attribs.names.empty());
  for (const Edge* edge : wider->edges)
    EXPECT_TRUE(attribsOf(*edge).origin);

  EXPECT_NE(VxApp::offsetSheets(sheets, -5, results), Velt::Ok);
  EXPECT_EQ(results.length(), 2);

  const BodyPtr can = bodyFrom(BRepPrimAPI_MakeCylinder(2, 12).Shape());
  const TopoDS_Shape cup = shellsOf({firstCurvedFace(*can)->shape, faceAt(*can, -gp::DZ())->shape})[0];
  EXPECT_NE(offsetSheet(cup, -2).status, Velt::Ok) << "its floor does not stay where the wall has come to the axis";
}

TEST(Offsets, Wires)
{
  using Gap = VxApp::GapClosureType;
  const TopoDS_Shape square = BRepPrimAPI_MakeBox(gp_Pnt(10, 10, -1), 10, 10, 12).Shape();
  const BodyPtr plate = bodyFrom(engineBoolean(Combine::subtract, block(40, 40, 10), square).shape);
  struct Case
  {
    double distance;
    Gap gap;
    double length;
  } cases[] = {
    {1, Gap::extended, 4 * 42 + 4 * 8},
    {1, Gap::round, 4 * 40 + 2 * M_PI + 4 * 8},
    {1, Gap::straight, 4 * 40 + 4 * std::sqrt(2) + 4 * 8},
    {-1, Gap::extended, 4 * 38 + 4 * 12},
    {6, Gap::extended, 4 * 52},     // the hole has vanished
    {-21, Gap::extended, 4 * 52},   // only the outline of the hole is left
    {0, Gap::extended, 0},
  };
  for (const Case& c : cases)
    for (const gp_Dir& side : {gp::DZ(), -gp::DZ()})
    {
      SCOPED_TRACE(c.distance);
      ENTITY* wire = nullptr;
      EXPECT_EQ(VxApp::offsetFaceEdges(faceAt(*plate, side), c.distance, c.gap, wire) == Velt::Ok, c.length > 0);
      const BodyPtr owner(asBody(wire));
      if (c.length > 0)
      {
        ASSERT_TRUE(owner);
        EXPECT_NEAR(lengthOf(shapeOf(*owner)), c.length, 1e-6);
      }
    }

  // An open wire is offset to its right.
  const BodyPtr bend =
    bodyFrom(BRepBuilderAPI_MakePolygon(gp_Pnt(0, 0, 0), gp_Pnt(10, 0, 0), gp_Pnt(10, 10, 0)).Wire());
  for (double up : {1, -1})
  {
    ENTITY* wire = nullptr;
    ASSERT_EQ(VxApp::offsetWireBody(bend.get(), 1, VxGeVector3d(0, 0, up), wire), Velt::Ok);
    const BodyPtr owner(asBody(wire));
    EXPECT_EQ(owner->edges.size(), 2u);
    EXPECT_NEAR(lengthOf(shapeOf(*owner)), 20 + 2 * up, 1e-6);
  }
  // The offset of a circle drawn in two halves is one whole circle.
  const Handle(Geom_Circle) ring = new Geom_Circle(gp_Ax2(), 3);
  const Outcome around =
    offsetWires(wireOf({edgeAlong(ring, 0, M_PI), edgeAlong(ring, M_PI, 2 * M_PI)}).shape, gp::DZ(), 1);
  ASSERT_EQ(around.status, Velt::Ok) << around.why;
  EXPECT_EQ(entitiesOf(around.shape, TopAbs_EDGE).size(), 1u);
  EXPECT_NEAR(lengthOf(around.shape), 8 * M_PI, 1e-6);
  // The lid is tangent to the wall except for a thousandth. The offset must not leave a gap there.
  TColgp_Array1OfPnt lid(1, 4);
  lid(1) = gp_Pnt(10, 5, 0);
  lid(2) = gp_Pnt(10.004, 10, 0);
  lid(3) = gp_Pnt(3, 10, 0);
  lid(4) = gp_Pnt(0, 5, 0);
  const Outcome chest = wireOf(
    {BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 0), gp_Pnt(10, 0, 0)), BRepBuilderAPI_MakeEdge(gp_Pnt(10, 0, 0), lid(1)),
     BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(lid)), BRepBuilderAPI_MakeEdge(lid(4), gp_Pnt(0, 0, 0))});
  const Outcome aroundChest = offsetWires(chest.shape, gp::DZ(), 4, kel::GapClosure::round);
  ASSERT_EQ(aroundChest.status, Velt::Ok) << aroundChest.why;
  EXPECT_NEAR(lengthOf(aroundChest.shape), lengthOf(chest.shape) + 8 * M_PI, 0.01);
  EXPECT_EQ(flawOf(aroundChest.shape), "");
  // A wire that crosses itself has no offset. If it is passed together with others, the call must fail and not leave it out.
  const auto closedWire = [](const gp_Pnt& a, const gp_Pnt& b, const gp_Pnt& c, const gp_Pnt& d) {
    return BRepBuilderAPI_MakePolygon(a, b, c, d, true).Wire();
  };
  const TopoDS_Shape squareWire = closedWire({50, 0, 0}, {60, 0, 0}, {60, 10, 0}, {50, 10, 0}),
                     crossed = closedWire({0, 0, 0}, {10, 10, 0}, {20, 0, 0}, {0, 10, 0});
  EXPECT_EQ(offsetWires(squareWire, gp::DZ(), 3).status, Velt::Ok);
  EXPECT_NE(offsetWires(compoundOf({squareWire, crossed}), gp::DZ(), 3).status, Velt::Ok);

  ENTITY* wire = nullptr;
  EXPECT_NE(VxApp::offsetWireBody(bend.get(), 1, VxGeVector3d(1, 0, 0), wire), Velt::Ok) << "not across the direction";
  EXPECT_FALSE(wire);
}

// Two skins, one inside the other, are thickened towards each other. This is possible until the inner skin, once thick, would reach
// into the material of the outer one.
TEST(Offsets, NestedSheetsAreThickened)
{
  const auto skinOf = [](double side) {
    const gp_Pnt corner(-side / 2, -side / 2, -side / 2);
    return shellsOf(entitiesOf(BRepPrimAPI_MakeBox(corner, side, side, side).Shape(), TopAbs_FACE))[0];
  };
  const TopoDS_Shape skins = compoundOf({skinOf(20), skinOf(10)});
  const Outcome walls = thickenSheet(skins, 3);
  ASSERT_EQ(walls.status, Velt::Ok) << walls.why;
  EXPECT_NEAR(volumeOf(walls.shape), std::pow(26, 3) - std::pow(20, 3) + std::pow(16, 3) - std::pow(10, 3), 1e-6);
  EXPECT_NE(thickenSheet(skins, 6).status, Velt::Ok);
}

TEST(Offsets, AWallThatStandsOnAFloorBecomesOneWithIt)
{
  const auto sheet = [](const gp_Ax3& place, double length, double width) {
    return shellsOf({BRepBuilderAPI_MakeFace(gp_Pln(place), 0, length, 0, width).Face()})[0];
  };
  const TopoDS_Shape floor = sheet(gp_Ax3(), 4, 4), wall = sheet(gp_Ax3({2, 1, 0}, gp::DX(), gp::DY()), 2, 1);
  const Outcome both = thickenSheet(compoundOf({floor, wall}), 0.1);
  ASSERT_EQ(both.status, Velt::Ok) << both.why;
  EXPECT_NEAR(volumeOf(both.shape), 1.6 + 0.2 - 0.02, 1e-6);
}

// A spline surface with many bends, as along a swept pipe: finding the nearest point must be cheaper for all points after the
// first.
TEST(Offsets, FurtherPointsOverASplineSurfaceCostLessThanTheFirst)
{
  constexpr int kBends = 80, kPoints = 20;
  TColgp_Array2OfPnt net(1, kBends, 1, 6);
  for (int i = 1; i <= kBends; ++i)
    for (int k = 1; k <= 6; ++k)
      net(i, k) = {double(i), double(k), std::sin(i) * std::cos(k)};
  const Handle(Geom_Surface) surface(GeomAPI_PointsToBSplineSurface(net).Surface());
  const auto pointAt = [](int i) { return gp_Pnt(3.5 * (i + 1), 3.3, 0.1 * i); };
  SurfaceGaps gaps(surface);
  for (int i = 0; i < kPoints; ++i)
    EXPECT_EQ(gaps.to(pointAt(i)).distance, gapTo(surface, pointAt(i)).distance);
  const auto measuring = [&](int count) {
    return [&surface, &pointAt, count] {
      SurfaceGaps over(surface);
      for (int i = 0; i < count; ++i)
        over.to(pointAt(i));
    };
  };
  EXPECT_TRUE(takesAtMost(0.75 * kPoints, measuring(kPoints), measuring(1)));
}

// The thickness must be exact everywhere, also if it is less than a hundredth of the sheet's size.
TEST(Offsets, ThinWallsOnTrimmedSheets)
{
  const TopoDS_Shape tool = BRepPrimAPI_MakeCylinder(gp_Ax2({}, gp_Dir(3, 1, 1)), 1.7, 20).Shape();
  const TopoDS_Shape corner = BRepPrimAPI_MakeBox(gp_Ax2({}, gp_Dir(1, 2, 1)), 20, 20, 20).Shape();
  const TopoDS_Shape overSeam = BRepPrimAPI_MakeCylinder(gp_Ax2({3.5, 0.3, -20}, gp::DZ()), 1.2, 40).Shape();
  for (const TopoDS_Shape& solid : {BRepPrimAPI_MakeSphere(5).Shape(), BRepPrimAPI_MakeTorus(5, 2).Shape(),
                                    BRepPrimAPI_MakeCylinder(5, 10).Shape()})
    for (const TopoDS_Shape& cut : {tool, corner, overSeam})
      for (const double thickness : {0.01, -0.01, 0.001})
      {
        SCOPED_TRACE(thickness);
        const TopoDS_Shape sheet = combine(Combine::subtract, entitiesOf(solid, TopAbs_FACE)[0], cut).shape;
        const Outcome wall = guarded("thicken", [&] { return thickenSheet(sheet, thickness); });
        ASSERT_EQ(wall.status, Velt::Ok) << wall.why;
        const double volume = areaOf(sheet) * std::abs(thickness);
        EXPECT_NEAR(volumeOf(wall.shape), volume, 0.005 * volume);
      }
}
