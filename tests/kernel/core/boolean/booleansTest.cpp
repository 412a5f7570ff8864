#include "boolean/booleans.h"
#include "blend/blends.h"
#include "boolean/cuts.h"
#include "costs.h"
#include "geMatrix.h"
#include "join/cleaning.h"
#include "join/edgeJoin.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "offset/offsets.h"
#include "piles.h"
#include "planar.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "shape/wires.h"
#include "solid/primitives.h"
#include "surf/loft.h"
#include "surf/region.h"
#include "surf/revolve.h"
#include "tolerances.h"

#include "../measure/drilled.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAPI_PointsToBSpline.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Ellipse.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <gp.hxx>
#include <gp_Ax1.hxx>
#include <gp_Pln.hxx>

#include <cmath>
#include <random>
#include <sstream>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

constexpr double pi = M_PI;

// Rotates the shape about the z axis. That is the axis of most bodies here, so only their seams move.
TopoDS_Shape rotatedAboutZ(const TopoDS_Shape& shape, double angle)
{
  gp_Trsf around;
  around.SetRotation(gp::OZ(), angle);
  return transformed(shape, around).shape;
}

TopoDS_Shape movedBy(const TopoDS_Shape& shape, double x, double y, double z)
{
  gp_Trsf move;
  move.SetTranslation({x, y, z});
  return transformed(shape, move).shape;
}

size_t count(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind)
{
  return entitiesOf(shape, kind).size();
}

struct Combination
{
  const char* name;
  Combine operation;
  TopoDS_Shape blank, tool;
  double volume;
  size_t solids, faces;
};

TopoDS_Shape asExpected(const Combination& c, double slack)
{
  SCOPED_TRACE(c.name);
  const Outcome result = combine(c.operation, c.blank, c.tool);
  if (result.status != Velt::Ok)
  {
    ADD_FAILURE() << result.why;
    return {};
  }
  EXPECT_NEAR(volumeOf(result.shape), c.volume, slack);
  EXPECT_EQ(count(result.shape, TopAbs_SOLID), c.solids);
  EXPECT_EQ(count(result.shape, TopAbs_FACE), c.faces);
  const TopTools_MapOfShape heirs = withHeirs(entitiesOf(compoundOf({c.blank, c.tool}), TopAbs_FACE), result);
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    EXPECT_TRUE(heirs.Contains(face)) << "it would lose its name and colour";
  return result.shape;
}

}   // namespace

TEST(Booleans, VolumesAndParts)
{
  const TopoDS_Shape box = makeBox(4, 4, 4).shape, small = makeBox(2, 2, 2).shape,
                     drill = makeFrustum(6, 1, 1, 1).shape;
  const TopoDS_Shape ball = makeSphere({}, 2).shape, slab = makeBox(6, 6, 1).shape;
  const Combination cases[] = {
    {"hole", Combine::subtract, box, drill, 64 - 4 * pi, 1, 7},
    {"pin", Combine::unite, box, drill, 64 + 2 * pi, 1, 10},
    {"core", Combine::intersect, box, drill, 4 * pi, 1, 3},
    {"cut in two", Combine::subtract, box, slab, 48, 2, 12},
    {"void inside", Combine::subtract, box, small, 56, 1, 12},
    {"swallowed", Combine::unite, box, small, 64, 1, 6},
    {"nothing left", Combine::subtract, small, box, 0, 0, 0},
    {"itself", Combine::subtract, box, box, 0, 0, 0},
    {"itself, united", Combine::unite, box, box, 64, 1, 6},
    {"apart, united", Combine::unite, box, movedBy(box, 9, 0, 0), 128, 2, 12},
    {"apart, intersected", Combine::intersect, box, movedBy(box, 9, 0, 0), 0, 0, 0},
    {"side by side", Combine::intersect, box, movedBy(box, 4, 0, 0), 0, 0, 0},
    {"touching along an edge", Combine::unite, box, movedBy(box, 4, 4, 0), 128, 2, 12},
    {"ball in the corner", Combine::subtract, box, movedBy(ball, 2, 2, 2), 64 - 4 * pi / 3, 1, 7},
    {"ball that touches from inside", Combine::intersect, box, ball, 32 * pi / 3, 1, 1},
  };
  for (const Combination& c : cases)
    asExpected(c, 1e-6 * (1 + c.volume));
}

// Bodies from other programs, or placed by eye, often miss each other by very little. Below the tolerance they count as equal, and
// above it they are cut exactly. The engine alone overlooks the curves in which they cross, and takes them for separate.
TEST(Booleans, BodiesThatNearlyCoincide)
{
  const auto rounded = [](const Outcome& body, double radius) {
    std::vector<EdgeBlend> edges;
    for (const TopoDS_Shape& edge : entitiesOf(body.shape, TopAbs_EDGE))
      edges.push_back({TopoDS::Edge(edge), radius});
    return blendEdges(body.shape, edges).shape;
  };
  const TopoDS_Shape ring = makeTorus({}, 100, 20).shape, block = makeBox(300, 300, 80).shape,
                     mould = combine(Combine::subtract, block, ring).shape, soft = rounded(makeBox(200, 100, 50), 10),
                     small = rounded(makeBox(10, 20, 30), 2), column = makeFrustum(100, 20, 20, 20).shape;
  const gp_Vec x(1, 0, 0), y(0, 1, 0);
  // The last number is the common volume as a share of the tool.
  const struct
  {
    const char* name;
    TopoDS_Shape blank, tool;
    gp_Vec shift;
    double angle, common;   // the angle is about the x axis
  } cases[] = {
    {"rings at a small angle", ring, ring, {}, 1e-4, 1},
    {"rings at a tiny angle", ring, ring, {}, 1e-6, 1},
    {"a ring in its mould", mould, ring, {}, 1e-4, 0},
    {"a rounded box beside itself", soft, soft, x * 2e-4, 0, 1},
    {"a rounded box at a small angle", soft, soft, {}, 3e-5, 1},
    {"a rounded box with rounding errors", small, small, y * 1e-6, 1e-7, 1},
    {"a column half sunk in another", column, movedBy(column, 0, 0, 50), gp_Vec(3, 5, 5) * 1e-7, 0, 0.5},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    gp_Trsf turn, move;
    turn.SetRotation(gp::OX(), c.angle);
    move.SetTranslation(c.shift);
    const TopoDS_Shape tool = transformed(c.tool, move * turn).shape;
    const double own = volumeOf(c.blank), other = volumeOf(tool), common = c.common * other,
                 slack = areaOf(tool) * (c.shift.Magnitude() + c.angle * sizeOf(tool) / 2) + 1e-6 * other;
    for (const auto& [operation, volume] :
         {std::pair(Combine::unite, own + other - common), std::pair(Combine::intersect, common),
          std::pair(Combine::subtract, own - common)})
    {
      const Outcome made = combine(operation, c.blank, tool);
      ASSERT_EQ(made.status, Velt::Ok) << made.why;
      EXPECT_NEAR(volumeOf(made.shape), volume, slack);
    }
  }
}

// Pins with little play are near the walls of their holes all around, but cannot cross them.
TEST(Booleans, PinsWithPlayTakeNoLonger)
{
  constexpr int kRows = 16;
  const TopoDS_Shape plate = sieve(kRows);
  const auto plugging = [&](double radius) {
    std::vector<TopoDS_Shape> pins;
    for (int i = 0; i < kRows * kRows; ++i)
      pins.push_back(movedBy(makeFrustum(4, radius, radius, radius).shape, i % kRows + 0.5, i / kRows + 0.5, 1));
    return [&plate, pins = compoundOf(pins)] { EXPECT_EQ(combine(Combine::subtract, plate, pins).status, Velt::Ok); };
  };
  EXPECT_TRUE(takesAtMost(2, plugging(0.29), plugging(0.25)));
}

TEST(Booleans, SheetsAndSolids)
{
  const auto square = [](const gp_Dir& normal) {
    return BRepBuilderAPI_MakeFace(gp_Pln(gp_Pnt(), normal), -3, 3, -3, 3).Shape();
  };
  const TopoDS_Shape box = makeBox(4, 4, 4).shape, flat = square(gp::DZ()), upright = square(gp::DX());
  const TopoDS_Shape shifted = movedBy(flat, 3, 0, 0);
  const Handle(Geom_Ellipse) outline = new Geom_Ellipse(gp::XOY(), 2, 1);
  const TopoDS_Shape ellipse = regionOf({TopoDS::Wire(wireOf({edgeAlong(outline, -2 * pi, 0)}).shape)}).shape;
  const Velt::ErrorStatus no = Velt::NotApplicable;
  const struct
  {
    const char* name;
    Combine operation;
    TopoDS_Shape blank, tool;
    Velt::ErrorStatus status;
    double area;
    size_t faces;
  } cases[] = {
    {"part of a sheet inside", Combine::intersect, flat, box, Velt::Ok, 16, 1},
    {"the same, solid first", Combine::intersect, box, flat, Velt::Ok, 16, 1},
    {"part of a sheet outside", Combine::subtract, flat, box, Velt::Ok, 20, 1},
    {"solid without sheet", Combine::subtract, box, flat, no, 0, 0},
    {"solid and sheet", Combine::unite, box, flat, no, 0, 0},
    {"overlapping sheets, common", Combine::intersect, flat, shifted, Velt::Ok, 18, 1},
    {"overlapping sheets, rest", Combine::subtract, flat, shifted, Velt::Ok, 18, 1},
    {"crossing sheets, common", Combine::intersect, flat, upright, Velt::Ok, 0, 0},
    {"crossing sheets, rest", Combine::subtract, flat, upright, Velt::Ok, 36, 1},
    {"crossing sheets, united", Combine::unite, flat, upright, Velt::Ok, 72, 4},
    {"half an ellipse whose border ends where it usually starts", Combine::subtract, ellipse, shifted, Velt::Ok, pi, 1},
    {"sheets apart", Combine::unite, flat, movedBy(flat, 0, 0, 1), Velt::Ok, 72, 2},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const Outcome result = combine(c.operation, c.blank, c.tool);
    ASSERT_EQ(result.status, c.status) << result.why;
    if (result.status == Velt::Ok)
    {
      EXPECT_NEAR(areaOf(result.shape), c.area, 1e-9);
      EXPECT_EQ(count(result.shape, TopAbs_FACE), c.faces);
    }
  }
}

// The engine may join the few points that it finds of an intersection curve by straight lines, or lose the part of a curve behind a
// seam.
TEST(Booleans, CurvesLieInBothFaces)
{
  const struct
  {
    const char* name;
    double radius, height;   // of the column
    double ball;
    gp_Pnt middle;
    bool isLying;
  } cases[] = {{"a short end of a curve", 2.5, 11, 3, {1, 3, -5}, false},
               {"a curve over the seam of the column", 2, 6, 2.5, {2, 2, 3}, true}};
  for (const bool isMirrored : {false, true})
    for (const auto& c : cases)
    {
      SCOPED_TRACE(c.name);
      gp_Trsf turn, move, mirror;
      if (c.isLying)
        turn.SetRotation(gp::OX(), pi / 2);
      move.SetTranslation(gp_Vec(c.middle.XYZ()));
      if (isMirrored)
        mirror.SetMirror(gp::YOZ());
      const TopoDS_Shape column = transformed(makeFrustum(c.height, c.radius, c.radius, c.radius).shape, mirror).shape,
                         ball = transformed(makeSphere({}, c.ball).shape, mirror * move * turn).shape;
      const Outcome united = combine(Combine::unite, column, ball), common = combine(Combine::intersect, column, ball);
      for (const Outcome* made : {&united, &common})
        EXPECT_LT(largestTolerance(made->shape), 1e-6);
      EXPECT_NEAR(volumeOf(united.shape) + volumeOf(common.shape), volumeOf(column) + volumeOf(ball), 1e-6);
    }
}

// The bars are hundreds of times longer than thick, so the curves in which they meet other bodies are tiny compared with their
// faces.
TEST(Booleans, LongBarsMeetWhereverTheyCross)
{
  const auto barThrough = [](const gp_Pnt& place, const gp_Dir& way) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2(place.Translated(gp_Vec(way) * -1560), way), 5, 4500).Shape();
  };
  const Combination cases[] = {
    {"a post", Combine::unite, makeFrustum(1000, 21, 21, 21).shape, barThrough({0, 0, 100}, {1.7, 0, 1}), 0, 1, 7},
    {"a hoop on both sides", Combine::unite, makeTorus({}, 800, 10).shape, barThrough({0, 300, 2}, gp::DX()), 0, 1, 6},
  };
  for (const Combination& c : cases)
    asExpected(c, HUGE_VAL);
}

// An intersection curve that crosses a seam comes in two fitted parts, which become one edge. Its tolerance must not be larger than
// theirs.
TEST(Booleans, AnEdgeAcrossSeamsIsAsExactAsItsParts)
{
  const TopoDS_Shape ring = makeTorus({}, 10, 3).shape;
  const Outcome united = combine(Combine::unite, ring, movedBy(ring, 8, 0, 1));
  ASSERT_EQ(united.status, Velt::Ok) << united.why;
  for (const TopoDS_Shape& edge : entitiesOf(united.shape, TopAbs_EDGE))
    EXPECT_LT(BRep_Tool::Tolerance(TopoDS::Edge(edge)), 3e-7);
}

// The rim of a hole that lies on the seam of a tube is divided and joined again with every further hole.
TEST(Booleans, AnEdgeDividedAgainAndAgainGetsNoMoreSpans)
{
  TColgp_Array1OfPnt places(1, 5);
  for (int i = 1; i <= 5; ++i)
    places(i) = {double(i), i * (6. - i), 0};
  Handle(Geom_BSplineCurve) curve = GeomAPI_PointsToBSpline(places).Curve();
  const gp_Pnt corner = curve->Value(0.4);
  int spans = 0;
  for (int i = 0; i < 12; ++i)
  {
    const double middle = GeomAPI_ProjectPointOnCurve(corner, curve).LowerDistanceParameter();
    const auto part = [&](double first, double last) {
      const Handle(Geom_BSplineCurve) own = Handle(Geom_BSplineCurve)::DownCast(curve->Copy());
      own->Segment(first, last);
      return BRepBuilderAPI_MakeEdge(own).Edge();
    };
    BRepBuilderAPI_MakeWire border(part(curve->FirstParameter(), middle), part(middle, curve->LastParameter()),
                                   BRepBuilderAPI_MakeEdge(places(5), places(1)));
    const Outcome joined = joinEdges(bodyForm(BRepBuilderAPI_MakeFace(gp_Pln(), border).Face()), {}, true);
    ASSERT_EQ(count(joined.shape, TopAbs_EDGE), 2u) << i;
    for (const TopoDS_Shape& edge : entitiesOf(joined.shape, TopAbs_EDGE))
      if (const BRepAdaptor_Curve whole(TopoDS::Edge(edge)); whole.GetType() == GeomAbs_BSplineCurve)
        curve = whole.BSpline();
    spans = i ? spans : curve->NbKnots();
  }
  EXPECT_EQ(curve->NbKnots(), spans);
}

// An open cone divides an open pipe from rim to rim. The line between them is an edge of the pipe on both sides, so it must stay
// and not become the pipe's seam.
TEST(Booleans, AnEdgeThatDividesAPipeStays)
{
  const double rise = std::atan(0.25);
  const TopoDS_Shape cone = BRepBuilderAPI_MakeFace(gp_Cone(gp_Ax3({}, gp::DY()), rise, 10), 0, 2 * pi, 0,
                                                    20 / std::cos(rise)),
                     pipe = BRepBuilderAPI_MakeFace(gp_Cylinder(gp_Ax3({5, 5, 0}, gp::DZ()), 20), 0, 2 * pi, 0, 10);
  const Outcome united = combine(Combine::unite, cone, pipe);
  ASSERT_EQ(united.status, Velt::Ok) << united.why;
  EXPECT_EQ(count(united.shape, TopAbs_FACE), 3u);
  EXPECT_FALSE(crossesItself(united.shape));
}

// The left side of the rectangle crosses the ellipse at its lowest point. In large drawings, the engine overlooks this
// intersection.
TEST(Booleans, RegionsCrossUprightSidesInAnySize)
{
  const double share = 2.5 / 3, common = 7.5 * (std::acos(share) - share * std::sqrt(1 - share * share));
  const double areas[] = {15 * pi + 8 - common, common, 15 * pi - common};
  for (const double size : {1., 1000., 2000.})
    for (const Combine operation : {Combine::unite, Combine::intersect, Combine::subtract})
    {
      SCOPED_TRACE(testing::Message() << size << ' ' << int(operation));
      const Handle(Geom_Ellipse) outline = new Geom_Ellipse(gp::XOY(), 5 * size, 3 * size);
      const TopoDS_Shape ellipse = regionOf({TopoDS::Wire(wireOf({edgeAlong(outline, 0, 2 * pi)}).shape)}).shape;
      const TopoDS_Shape rectangle = BRepBuilderAPI_MakeFace(gp_Pln(), 0, 8 * size, -3.5 * size, -2.5 * size).Shape();
      const Outcome made = combineRegions(operation, ellipse, rectangle);
      ASSERT_EQ(made.status, Velt::Ok) << made.why;
      EXPECT_NEAR(areaOf(made.shape) / (size * size), areas[int(operation)], 1e-6);
    }
}

// The common face may get the plane of the sheet or that of the solid's face, and their axes differ.
TEST(Booleans, ASheetInAFaceOfASolid)
{
  const TopoDS_Shape step =
    combine(Combine::unite, movedBy(makeBox(4, 4, 2).shape, 0, 0, -1), movedBy(makeBox(2, 4, 2).shape, 1, 0, 1)).shape;
  for (const double turn : {0.0, 0.7, 2.0})
  {
    const gp_Pln plane(gp_Ax3({}, gp::DZ(), gp_Dir(std::cos(turn), std::sin(turn), 0)));
    const Outcome common = combine(Combine::intersect, BRepBuilderAPI_MakeFace(plane, -9, 9, -9, 9).Shape(), step);
    ASSERT_EQ(common.status, Velt::Ok) << common.why;
    EXPECT_NEAR(areaOf(common.shape), 16, 1e-9);
  }
}

// The body consists of two blocks that intersect each other.
TEST(Booleans, SelfIntersectingBodiesAreRefused)
{
  TopoDS_Solid crossed;
  const BRep_Builder builder;
  builder.MakeSolid(crossed);
  for (const TopoDS_Shape& block : {makeBox(10, 2, 2).shape, movedBy(makeBox(2, 10, 2).shape, 0, 0.5, 0.5)})
    builder.Add(crossed, entitiesOf(block, TopAbs_SHELL)[0]);
  for (const int operation : {0, 1, 2})
  {
    BODY *blank = bodyFrom(crossed).release(), *tool = bodyFrom(makeBox(1.5, 1.5, 9).shape).release();
    EXPECT_NE(VxApp::booleanBodies(operation, tool, blank), Velt::Ok) << operation;
    const BodyPtr rest(asBody(blank)), unused(asBody(tool));
  }
}

// One side of the block lies so close to the border of the sheet that the engine finds no intersection.
TEST(Booleans, ASheetIsCutWhereABlockEndsBesideItsBorder)
{
  for (int i = 0; i < 4; ++i)
    for (const double apart : {0.0, 3.3e-7, 5e-7})
    {
      SCOPED_TRACE(apart);
      gp_Trsf turn;
      turn.SetRotation(gp_Ax1({}, gp_Dir(1, 2, 3)), 2 + 3 * i);
      const TopoDS_Shape sheet = transformed(BRepBuilderAPI_MakeFace(gp_Pln(), -5, 5, -5, 5), turn).shape;
      const TopoDS_Shape block = transformed(movedBy(makeBox(3, 2, 4).shape, apart - 3.5, 0, 0), turn).shape;
      EXPECT_NEAR(areaOf(combine(Combine::subtract, sheet, block).shape), 94, 1e-5);
      EXPECT_NEAR(areaOf(combine(Combine::intersect, sheet, block).shape), 6, 1e-5);
      EXPECT_NEAR(areaOf(combine(Combine::intersect, block, sheet).shape), 6, 1e-5);
    }
}

// The same cuts at the border of a block, in random orientations and far from the origin, must remove the same volumes as near it.
TEST(Booleans, FarFromTheOriginAsNearIt)
{
  const TopoDS_Shape block = makeBox(10, 10, 10).shape, fin = movedBy(makeBox(2, 10, 6).shape, 0, 0, 8);
  const struct
  {
    const char* name;
    TopoDS_Shape blank, tool;
    double volume;
  } cases[] = {
    {"half a bore", block, movedBy(makeFrustum(12, 2, 2, 2).shape, 5, 0, 0), 1000 - 20 * pi},
    {"a groove along an edge", block, movedBy(makeBox(2, 12, 2).shape, 5, 0, 5), 990},
    {"a hole through block and fin", combine(Combine::unite, block, fin).shape,
     movedBy(makeFrustum(30, 0.5, 0.5, 0.5).shape, 0, 0, 0), 1120 - 4.0 * pi},
    {"a ball from the corner", block, movedBy(makeSphere({}, 3).shape, 5, 5, 5), 1000 - 4.5 * pi},
  };
  std::mt19937 random(3);
  const auto within = [&](double low, double high) { return low + (high - low) * (random() / 4294967296.); };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    for (double distance : {1e5, 1e6, 1e7})
      for (int pose = 0; pose < 6; ++pose)
      {
        gp_Trsf turn, move;
        turn.SetRotation(gp_Ax1({}, gp_Dir(within(-1, 1), within(-1, 1), within(0.1, 1))), within(0, 6));
        move.SetTranslation(gp_Vec(gp_Dir(within(-1, 1), within(-1, 1), within(-1, 1))) * distance);
        const Outcome result =
          combine(Combine::subtract, transformed(c.blank, move * turn).shape, transformed(c.tool, move * turn).shape);
        ASSERT_EQ(result.status, Velt::Ok) << result.why << " at " << distance;
        EXPECT_NEAR(volumeOf(result.shape), c.volume, 1e-13 * distance * 600 + 1e-5) << "at " << distance;
        EXPECT_EQ(flawOf(result.shape), "");
      }
  }
}

// The engine gives both ends of an extrusion one surface with two locations. When a result is moved back from the origin, the
// second end must not get the location of the first.
TEST(Booleans, DrillAPlateAwayFromTheOrigin)
{
  const gp_Pnt corners[] = {{0, 0, 0}, {2500, 0, 0}, {2500, 1750, 0}, {0, 1750, 0}};
  BRepBuilderAPI_MakePolygon outline;
  for (const gp_Pnt& corner : corners)
    outline.Add(corner);
  outline.Close();
  const TopoDS_Shape plate =
    BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline.Wire(), true).Face(), gp_Vec(0, 0, 20)).Shape();
  const Outcome drilled = combine(Combine::subtract, plate, movedBy(makeFrustum(60, 50, 50, 50).shape, 1250, 875, 0));
  ASSERT_EQ(drilled.status, Velt::Ok) << drilled.why;
  EXPECT_NEAR(volumeOf(drilled.shape), (2500 * 1750 - 2500 * pi) * 20, 1);
  EXPECT_EQ(flawOf(drilled.shape), "");
}

// Bodies on a common grid often touch along faces, edges and tangents. The volumes of union, intersection and difference must agree
// with each other.
TEST(Booleans, RandomPairsOnAGridAddUp)
{
  std::mt19937 random(20);
  const auto pick = [&](int low, int high) { return low + int(random() % unsigned(high - low + 1)); };
  const auto body = [&] {
    Outcome made;
    const int kind = pick(0, 6), radius = pick(1, 3);
    switch (kind)
    {
    case 0: made = makeBox(pick(1, 6), pick(1, 6), pick(1, 6)); break;
    case 1: made = makeFrustum(pick(1, 6), radius, radius, radius); break;
    case 2: made = makeFrustum(pick(1, 6), radius, radius, pick(0, 3)); break;
    case 3: made = makeSphere({}, radius); break;
    case 4: made = makeTorus({}, pick(3, 4), pick(1, 2)); break;
    case 5: made = makePyramid(pick(2, 6), pick(1, 4), pick(1, 4), pick(0, 2), unsigned(pick(3, 8))); break;
    default: made = makeWedge(pick(1, 6), pick(1, 6), pick(1, 6));
    }
    gp_Trsf turn, move;
    const gp_Ax1 axes[] = {gp::OX(), gp::OY(), gp::OZ()};
    turn.SetRotation(axes[pick(0, 2)], pick(0, 3) * pi / 2);
    move.SetTranslation(gp_Vec(pick(-6, 6), pick(-6, 6), pick(-6, 6)) / 2);
    return transformed(made.shape, move * turn).shape;
  };
  int refused = 0;
  constexpr int pairs = 120;
  const auto contentOf = [](const TopoDS_Shape& shape) {
    std::stringstream text;
    BRepTools::Write(shape, text, false, false, TopTools_FormatVersion_CURRENT);
    std::string content, line;
    while (std::getline(text, line))
      // Flags of the engine, which change when a shape is only read.
      if (line.size() != 7 || line.find_first_not_of("01") != line.npos)
        content += line + '\n';
    return content;
  };
  for (int pair = 0; pair < pairs; ++pair)
  {
    SCOPED_TRACE(pair);
    const TopoDS_Shape a = body(), b = body();
    const std::string before = contentOf(a) + contentOf(b);
    const Outcome united = combine(Combine::unite, a, b), common = combine(Combine::intersect, a, b),
                  rest = combine(Combine::subtract, a, b);
    EXPECT_TRUE(contentOf(a) + contentOf(b) == before) << "other bodies share these shapes";
    if (united.status != Velt::Ok || common.status != Velt::Ok || rest.status != Velt::Ok)
    {
      ++refused;
      continue;
    }
    const double shared = volumeOf(common.shape), slack = 1e-4 * (volumeOf(a) + volumeOf(b));
    EXPECT_NEAR(volumeOf(united.shape), volumeOf(a) + volumeOf(b) - shared, slack);
    EXPECT_NEAR(volumeOf(rest.shape), volumeOf(a) - shared, slack);
  }
  EXPECT_LE(refused, pairs / 50);
}

// Holes, pockets and bosses far from the tool are left out of the boolean, but the result must have all of them.
TEST(Booleans, APlateKeepsWhatIsFarFromTheTool)
{
  constexpr int kRows = 6;
  const auto placeOf = [](int i) { return gp_Pnt(10 * (i % kRows) - 25, 10 * (i / kRows) - 25, 0); };
  TopoDS_Shape plate = makeBox(60, 60, 4).shape;
  double volume = 60 * 60 * 4;
  for (int i = 0; i < kRows * kRows; ++i)
  {
    const gp_Pnt place = placeOf(i);
    const bool isBoss = i % 3 == 2;   // the others are holes and pockets
    const Outcome next = combine(isBoss ? Combine::unite : Combine::subtract, plate,
                                 movedBy(makeFrustum(6, 2, 2, 2).shape, place.X(), place.Y(), i % 3 == 0 ? 0 : 3));
    ASSERT_EQ(next.status, Velt::Ok) << next.why;
    plate = next.shape;
    volume += (isBoss ? 4 : i % 3 == 0 ? -4 : -2) * 4 * pi;
  }
  EXPECT_NEAR(volumeOf(plate), volume, 1e-4);
  const size_t faces = count(plate, TopAbs_FACE);
  const TopoDS_Shape post = makeBox(2, 2, 8).shape;
  const TopoDS_Shape arch =
    combine(Combine::subtract, makeBox(12, 2, 8).shape, movedBy(makeBox(8, 2, 6).shape, 0, 0, -1)).shape;
  const TopoDS_Shape bridged = combine(Combine::unite, plate, movedBy(arch, 0, 20, 6)).shape;
  const TopoDS_Shape hollow = combine(Combine::subtract, makeBox(20, 20, 20).shape, makeBox(16, 16, 16).shape).shape,
                     tunnelled = combine(Combine::subtract, hollow, movedBy(makeBox(6, 2, 2).shape, 9, 6, 6)).shape;
  const Combination cases[] = {
    {"one more hole", Combine::subtract, plate, post, volume - 16, 1, faces + 4},
    {"one more pin", Combine::unite, plate, post, volume + 16, 1, faces + 10},
    {"what is in a small place", Combine::intersect, plate, post, 16, 1, 6},
    {"cut in two", Combine::subtract, plate, makeBox(2, 60, 4).shape, volume - 2 * 60 * 4, 2, faces + 6},
    {"taken from a block", Combine::subtract, movedBy(makeBox(4, 4, 4).shape, 30, 0, 0), plate, 32, 1, 6},
    {"added to a post", Combine::unite, post, plate, volume + 16, 1, faces + 10},
    {"cut under a bridge", Combine::subtract, bridged, makeBox(2, 60, 4).shape, volumeOf(bridged) - 2 * 60 * 4, 1,
     count(bridged, TopAbs_FACE) + 6},
  };
  for (const Combination& c : cases)
    EXPECT_EQ(flawOf(asExpected(c, 1e-4)), "") << c.name;
}

TEST(Booleans, ASheetKeepsWhatIsFarFromTheTool)
{
  const double opening = 0.09 * pi;
  const TopoDS_Shape sheet = bodyForm(punched(6));
  gp_Trsf over;
  over.SetRotation(gp::OX(), pi);
  for (const TopoDS_Shape& other : {movedBy(sheet, 5, 0, 0), movedBy(transformed(sheet, over).shape, 5, 6, 0)})
  {
    const Outcome united = combine(Combine::unite, sheet, other);
    EXPECT_NEAR(areaOf(united.shape), 66 * (1 - opening), 1e-6) << "whichever way it faces";
    EXPECT_EQ(flawOf(united.shape), "");
  }

  TopoDS_Shape skin = movedBy(entitiesOf(sieve(6), TopAbs_SHELL)[0], -3, -3, 0);
  for (int wall = 0; wall < 4; ++wall)
    skin =
      combine(Combine::subtract, skin, rotatedAboutZ(movedBy(makeBox(0.2, 8, 2).shape, 3, 0, 0), wall * pi / 2)).shape;
  EXPECT_NEAR(areaOf(skin), 2 * (5.8 * 5.8 - 36 * opening) + 36 * 0.6 * pi * 0.4, 1e-6);
  EXPECT_EQ(count(skin, TopAbs_SHELL), 1u) << "held together by its tunnels alone";

  const auto drilling = [&](int rows) {
    return [&, rows, plate = bodyForm(punched(rows)),
            piece = movedBy(BRepBuilderAPI_MakeFace(gp_Pln(), 0, 0.2, 0, 0.2), 1, 1, 0)] {
      EXPECT_NEAR(areaOf(combineRegions(Combine::subtract, plate, piece).shape), rows * rows * (1 - opening) - 0.04,
                  1e-6);
    };
  };
  EXPECT_TRUE(takesAtMost(12, drilling(30), drilling(3)));
}

// After one hole is closed, only holes far from the tool lead into the hollow.
TEST(Booleans, APlugClosesOneOfTheHolesInAHollowBall)
{
  constexpr int kRound = 15;
  gp_Trsf down;
  down.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = movedBy(transformed(makeFrustum(6, 1, 1, 1).shape, down).shape, 9, 0, 0);
  std::vector<TopoDS_Shape> drills = {movedBy(makeFrustum(6, 1, 1, 1).shape, 0, 0, 9)};
  for (int i = 0; i < kRound; ++i)
    drills.push_back(rotatedAboutZ(drill, (i + 0.5) * 2 * pi / kRound));
  const TopoDS_Shape hollow = combine(Combine::subtract, makeSphere({}, 10).shape, makeSphere({}, 8).shape).shape,
                     ball = combine(Combine::subtract, hollow, compoundOf(drills)).shape,
                     plug = movedBy(makeFrustum(6, 2, 2, 2).shape, 0, 0, 9);
  const double common = volumeOf(combine(Combine::intersect, ball, plug).shape);
  const Combination plugged = {"", Combine::unite, ball, plug, volumeOf(ball) + volumeOf(plug) - common, 1, kRound + 6};
  EXPECT_EQ(flawOf(asExpected(plugged, 1e-4)), "");
}

// The fin and the first slot have removed most of some blind holes. What is left of these holes ends at the fin or at the slot, and
// must still do so after the next cut.
TEST(Booleans, HollowsStayWithTheFeatureThatTheyLieIn)
{
  const auto plate = [](double angle) {
    return rotatedAboutZ(movedBy(makeBox(30, 1, 80).shape, 15, 0, 0), angle * pi / 180);
  };
  gp_Trsf down;
  down.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = transformed(makeFrustum(8, 1.3, 1.3, 1.3).shape, down).shape;
  std::vector<TopoDS_Shape> drills;
  for (const double height : {-6, 0, 6})
    for (int i = 0; i < 8; ++i)
      drills.push_back(rotatedAboutZ(movedBy(drill, std::sqrt(121 - height * height), 0, height), (i + 0.5) * pi / 4));
  TopoDS_Shape ball = combine(Combine::subtract, makeSphere({}, 12).shape, compoundOf(drills)).shape;
  ball = combine(Combine::subtract, ball, plate(150)).shape;
  ball = combine(Combine::unite, ball, plate(120)).shape;
  const double common = volumeOf(combine(Combine::intersect, ball, plate(240)).shape);
  asExpected({"", Combine::subtract, ball, plate(240), volumeOf(ball) - common, 2, 79}, 1e-3);
}

TEST(Booleans, ATubeKeepsWhatIsFarFromTheTool)
{
  constexpr int kRows = 6, kRound = 8, kHoles = kRows * kRound;
  constexpr double kInner = 8, kOuter = 10;
  gp_Trsf down;
  down.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = movedBy(transformed(makeFrustum(6, 1, 1, 1).shape, down).shape, 9, 0, 0);
  // Only the last row has a hole on the seams.
  const auto drillAt = [&](int i) {
    const double step = i % kRound + (i / kRound < kRows - 1 ? 0.5 : 0);
    return movedBy(rotatedAboutZ(drill, step * 2 * pi / kRound), 0, 0, 5 * (i / kRound));
  };
  double hole = 0;   // volume that a hole removes, summed up in slices along the axis of the tube
  for (int i = 0; i < 1000; ++i)
  {
    const double angle = (i + 0.5) * pi / 1000, aside = std::cos(angle);
    hole += 2 * std::pow(std::sin(angle), 2) * pi / 1000 *
            (std::sqrt(kOuter * kOuter - aside * aside) - std::sqrt(kInner * kInner - aside * aside));
  }
  const auto pipe = [&](double radius) {
    return movedBy(makeFrustum(5 * kRows, radius, radius, radius).shape, 0, 0, 2.5 * (kRows - 1));
  };
  const TopoDS_Shape plain = combine(Combine::subtract, pipe(kOuter), pipe(kInner)).shape;
  const double ring = 5 * pi * (kOuter * kOuter - kInner * kInner);

  TopoDS_Shape tube = plain;
  for (int i = 0; i < kHoles; ++i)
  {
    const Outcome next = combine(Combine::subtract, tube, drillAt(i));
    ASSERT_EQ(next.status, Velt::Ok) << next.why;
    tube = next.shape;
  }
  const double volume = kRows * ring - kHoles * hole;
  const size_t faces = 4 + kHoles;
  EXPECT_NEAR(volumeOf(tube), volume, 1e-4);
  const TopoDS_Shape between = movedBy(rotatedAboutZ(drill, pi / kRound), 0, 0, 2.5);
  gp_Trsf aslant;
  aslant.SetRotation(gp::OY(), 0.3);
  const TopoDS_Shape notch = movedBy(transformed(makeFrustum(80, 1, 1, 1).shape, aslant).shape, kOuter, 0, 0);
  const double common = volumeOf(combine(Combine::intersect, plain, notch).shape);
  const Combination cases[] = {
    {"one more hole", Combine::subtract, tube, between, volume - hole, 1, faces + 1},
    {"one more pin", Combine::unite, tube, between, volume + 6 * pi - hole, 1, faces + 4},
    {"what is in a small place", Combine::intersect, tube, between, hole, 1, 3},
    {"cut in two", Combine::subtract, tube, movedBy(makeBox(40, 40, 1).shape, 0, 0, 7.5), volume - ring / 5, 2,
     faces + 4},
    {"taken from a pin", Combine::subtract, between, tube, 6 * pi - hole, 2, 6},
    {"a notch that moves both seams", Combine::subtract, tube, notch, volume - common, 1, faces + 1},
  };
  for (const Combination& c : cases)
    EXPECT_EQ(flawOf(asExpected(c, 1e-4)), "") << c.name;

  // The seams of the tube can run from one notch to the other, so no edge gets an extra vertex. With a slit along the whole tube,
  // each of its sides is still one face.
  const TopoDS_Shape slit = movedBy(makeBox(10, 0.5, 40).shape, 10, 0, 12.5);
  TopoDS_Shape notched = tube;
  for (const double end : {-2.5, 27.5})
    notched =
      combine(Combine::subtract, notched, rotatedAboutZ(movedBy(makeBox(10, 0.5, 1).shape, 10, 0, end), pi / 16)).shape;
  const TopoDS_Shape open = combine(Combine::subtract, notched, rotatedAboutZ(slit, pi + pi / 16)).shape;
  EXPECT_EQ(entitiesOf(notched, TopAbs_FACE).size(), faces + 6);
  EXPECT_EQ(entitiesOf(open, TopAbs_FACE).size(), faces + 10);

  // The rim of a half ball passes through the poles of the sphere, but must be one edge.
  constexpr int kDimples = 18;
  TopoDS_Shape dimpled = plain;
  for (int i = 0; i < kDimples; ++i)
    dimpled = combine(Combine::subtract, dimpled,
                      rotatedAboutZ(movedBy(makeSphere({}, 1).shape, 10, 0, 5 * (i / kRound)),
                                    (i % kRound + 0.5) * 2 * pi / kRound))
                .shape;
  EXPECT_EQ(entitiesOf(dimpled, TopAbs_EDGE).size(), entitiesOf(plain, TopAbs_EDGE).size() + kDimples);

  const auto drilling = [&](const TopoDS_Shape& body) {
    return [&] { EXPECT_EQ(combine(Combine::subtract, body, between).status, Velt::Ok); };
  };
  EXPECT_TRUE(takesAtMost(12, drilling(tube), drilling(plain)));
}

// In the lower bulge, the tool reaches only into a hole, so it must cut nothing there. The edge of the hole does not lie as far out
// as the bulge would without the hole.
TEST(Booleans, AToolCutsNothingWhereABulgeHasAHole)
{
  constexpr int kRound = 15;
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 9);
  for (int i = 0; i <= 8; ++i)
    points->SetValue(i + 1, {11.5 - 1.5 * std::cos(i * pi / 2), 0, 5. * i});
  GeomAPI_Interpolate outline(points, false, 1e-7);
  outline.Perform();
  const TopoDS_Wire wave = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(outline.Curve()));
  const TopoDS_Shape plain = revolve(wave, gp::OZ(), 0, true).shape;
  gp_Trsf down;
  down.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = movedBy(transformed(makeFrustum(6, 1, 1, 1).shape, down).shape, 11, 0, 10);
  std::vector<TopoDS_Shape> drills;
  for (int i = 0; i < kRound; ++i)
    drills.push_back(rotatedAboutZ(drill, i * 2 * pi / kRound));
  const TopoDS_Shape column = combine(Combine::subtract, plain, compoundOf(drills)).shape;
  const TopoDS_Shape wall = movedBy(makeBox(4, 40, 60).shape, 14.98, 0, 20);   // it barely enters both bulges
  const double caps = volumeOf(combine(Combine::intersect, plain, wall).shape);
  EXPECT_GT(caps, 1e-4);
  asExpected({"", Combine::subtract, column, wall, volumeOf(column) - caps / 2, 1, kRound * 2 + 4}, 1e-6);
}

TEST(Booleans, ConsumeTheToolOnlyWhenTheySucceed)
{
  const size_t before = liveEntities();
  BODY *blank = nullptr, *tool = nullptr;
  ASSERT_EQ(VxApp::box(4, 4, 4, blank), Velt::Ok);
  ASSERT_EQ(VxApp::frustum(6, 1, 1, 1, tool), Velt::Ok);
  BODY* const body = blank;
  ASSERT_EQ(VxApp::booleanBodies(2, tool, blank), Velt::Ok);
  EXPECT_EQ(blank, body);
  EXPECT_EQ(tool, nullptr);

  EXPECT_EQ(VxApp::booleanBodies(3, blank, blank), Velt::InvalidInput);
  EXPECT_EQ(VxApp::booleanBodies(0, tool, blank), Velt::InvalidInput);

  ASSERT_EQ(VxApp::box(9, 9, 9, tool), Velt::Ok);
  ASSERT_EQ(VxApp::booleanBodies(2, tool, blank), Velt::Ok);
  EXPECT_EQ(blank, nullptr) << "nothing is left";
  EXPECT_EQ(liveEntities(), before);
}

TEST(Booleans, TinyBodiesAreCombinedLikeOthers)
{
  const auto dented = [](double size) {
    BODY *blank = nullptr, *tool = nullptr;
    EXPECT_EQ(VxApp::frustum(size, size / 2, size / 2, size / 2, blank), Velt::Ok);
    EXPECT_EQ(VxApp::sphere({0.2 * size, 0.1 * size, 0.4 * size}, 0.3 * size, tool), Velt::Ok);
    EXPECT_EQ(VxApp::booleanBodies(2, tool, blank), Velt::Ok);
    return volumeOf(shapeOf(*BodyPtr(asBody(blank)))) / (size * size * size);
  };
  EXPECT_NEAR(dented(1e-4), dented(1), 1e-6);
}

TEST(Booleans, EnlargedBodiesMeetInLinesAndCircles)
{
  gp_Trsf size;
  size.SetScaleFactor(1000);
  TopoDS_Shape box = makeBox(4, 4, 4).shape,
               column = BRepPrimAPI_MakeCylinder(gp_Ax2({1, 2, 1}, gp::DZ()), 4, 2).Shape();
  for (TopoDS_Shape* const body : {&box, &column})
  {
    for (const TopoDS_Shape& face : entitiesOf(*body, TopAbs_FACE))
      BRep_Builder().UpdateFace(TopoDS::Face(face), 2e-7);   // some operations leave such tolerances
    *body = transformed(*body, size).shape;
  }
  const Outcome dented = combine(Combine::subtract, box, column);
  ASSERT_EQ(dented.status, Velt::Ok) << dented.why;
  for (const TopoDS_Shape& edge : entitiesOf(dented.shape, TopAbs_EDGE))
    EXPECT_LE(BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType(), GeomAbs_Circle);
}

// The engine takes hours for a dome of half a kilometre in a drawing in millimetres.
TEST(Booleans, VastBodiesAreCombinedLikeOthers)
{
  const auto common = [](double size) {
    BODY *blank = nullptr, *tool = nullptr;
    EXPECT_EQ(VxApp::frustum(0.22 * size, 0.32 * size, 0.32 * size, 0, blank), Velt::Ok);
    EXPECT_EQ(VxApp::frustum(0.31 * size, 0.4 * size, 0.4 * size, 0, tool), Velt::Ok);
    EXPECT_TRUE(Base::transformBody(tool, VxGeMatrix3d::translation({0.2 * size, 0, 0})));
    EXPECT_EQ(VxApp::booleanBodies(1, tool, blank), Velt::Ok);
    return volumeOf(shapeOf(*BodyPtr(asBody(blank)))) / (size * size * size);
  };
  EXPECT_NEAR(common(1e6), common(1), 1e-6);
}

// The volume of the small ball is less than the error in the volume of the large cylinder.
TEST(Booleans, SmallBodiesMeetWallsOfVastOnes)
{
  const auto halved = [](int operation, double radius) {
    BODY *ball = nullptr, *silo = nullptr;
    EXPECT_EQ(VxApp::sphere({}, 1, ball), Velt::Ok);
    EXPECT_EQ(VxApp::frustum(2 * radius, radius, radius, radius, silo), Velt::Ok);
    EXPECT_TRUE(Base::transformBody(silo, VxGeMatrix3d::translation({radius, 0, 0})));
    EXPECT_EQ(VxApp::booleanBodies(operation, silo, ball), Velt::Ok);
    return volumeOf(shapeOf(*BodyPtr(asBody(ball))));
  };
  constexpr double kSilo = 2e4, kHalf = 2 * M_PI / 3;
  EXPECT_NEAR(halved(1, kSilo), kHalf, 1e-4);
  EXPECT_NEAR(halved(2, kSilo), kHalf, 1e-4);
  EXPECT_NEAR(halved(0, kSilo) / (2 * M_PI * std::pow(kSilo, 3)), 1, 1e-9);
}

// The order, neighbours and names of faces must not depend on the position of the bodies.
TEST(Booleans, MovedInputsGiveTheSameTree)
{
  const VxGeMatrix3d poses[] = {VxGeMatrix3d::kIdentity,
                                VxGeMatrix3d::translation({5, -7, 3}) * VxGeMatrix3d::rotation(0.4, {0, 0, 1}),
                                VxGeMatrix3d::translation({100, 20, -30}) * VxGeMatrix3d::rotation(2, {1, 2, 3})};
  const auto named = [](Outcome made, uint32_t step) {
    BODY* body = nullptr;
    EXPECT_EQ(create(body, std::move(made)), Velt::Ok);
    for (Face* face : asBody(body)->faces)
      setNamingIds(face, {{step, KelAccess::index(*face), 0}});
    return body;
  };
  std::string first;
  for (const VxGeMatrix3d& pose : poses)
  {
    // A ball with two slots, a pin through it and a foot that merges with the pin's end.
    BODY* body = named(makeSphere({}, 3), 1);
    const struct
    {
      int operation;
      Outcome tool;
      VxGeVector3d place;
    } steps[] = {{2, makeBox(9, 1, 2), {0, 0, 3}},
                 {2, makeBox(1, 9, 2), {0, 0, 3}},
                 {0, makeFrustum(8, 1, 1, 1), {0, 0, -1}},
                 {0, makeBox(4, 4, 1), {0, 0, -5.5}}};
    ASSERT_TRUE(Base::transformBody(body, pose));
    uint32_t step = 2;
    for (const auto& next : steps)
    {
      BODY* tool = named(next.tool, step++);
      ASSERT_TRUE(Base::transformBody(tool, pose * VxGeMatrix3d::translation(next.place)));
      ASSERT_EQ(VxApp::booleanBodies(next.operation, tool, body), Velt::Ok);
    }
    const BodyPtr result(asBody(body));
    if (first.empty())
      first = describe(*result);
    EXPECT_EQ(describe(*result), first);
  }
}

// A ball that intersects a column. In the first case, one of its poles lies less than 0.001 beside the column; in the others, a
// seam crosses the intersection.
TEST(Booleans, RoundFacesMeetAlikeWhereverTheirSeamsAndPolesAre)
{
  const double beside = pi / 2;
  const struct
  {
    double radius;
    gp_Pnt middle;
    double lean;
  } cases[] = {{2, {-1, 1, 0}, 0.5}, {2, {-1, 1, 0}, 0}, {2, {0, 1.5, 0}, beside}, {1.5, {1, 0, 1}, 1}};
  const TopoDS_Shape column = makeFrustum(4, 1, 1, 1).shape;
  for (const auto& c : cases)
  {
    gp_Trsf lean;
    lean.SetRotation(gp::OX(), c.lean);
    const TopoDS_Shape ball =
      movedBy(transformed(makeSphere({}, c.radius).shape, lean).shape, c.middle.X(), c.middle.Y(), c.middle.Z());
    const Outcome common = combine(Combine::intersect, column, ball);
    ASSERT_EQ(common.status, Velt::Ok) << common.why;
    for (const double turn : {0.7, 2., 3.5, 5.})
    {
      const Outcome turned = combine(Combine::intersect, rotatedAboutZ(column, turn), ball);
      ASSERT_EQ(turned.status, Velt::Ok) << turned.why;
      EXPECT_NEAR(volumeOf(turned.shape), volumeOf(common.shape), kJoinGap);   // as exact as vertices on a seam
      EXPECT_EQ(count(turned.shape, TopAbs_FACE), count(common.shape, TopAbs_FACE)) << c.lean << ' ' << turn;
    }
  }
}

TEST(Booleans, SeamsLeaveNoEdges)
{
  std::vector<LoftRow> sections;
  for (const double z : {-2.5, 0., 2.5})
    sections.push_back(
      {BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2({0, 0, z}, gp::DZ()), 2 - z * z / 10))), {}});
  LoftOptions solid;
  solid.solid = true;
  const Outcome barrel = loft(sections, solid);
  ASSERT_EQ(barrel.status, Velt::Ok) << barrel.why;
  const TopoDS_Wire oval = BRepBuilderAPI_MakeWire(
                      BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2({0, 0, -2.5}, gp::DZ()), 2.2, 2))),
                    bow = BRepBuilderAPI_MakeWire(
                      BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2(gp::Origin(), gp::DY(), gp::DZ()), 8, 2), 1.3, 1.8));
  const TopoDS_Shape extruded = BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(oval), gp_Vec(0, 0, 5)),
                     revolved = revolve(bow, gp::OZ(), 0, true).shape;
  const TopoDS_Shape block = makeBox(4, 6, 9).shape;
  for (const TopoDS_Shape& column : {makeFrustum(5, 2, 2, 2).shape, barrel.shape, extruded, revolved})
    for (const double turn : {0., 1., 2., 4.})
    {
      const Outcome half = combine(Combine::subtract, rotatedAboutZ(column, turn), movedBy(block, -2, 0, 0));
      ASSERT_EQ(half.status, Velt::Ok);
      EXPECT_NEAR(volumeOf(half.shape), volumeOf(column) / 2, 1e-6);
      EXPECT_EQ(count(half.shape, TopAbs_FACE), 4u) << turn;
      EXPECT_EQ(count(half.shape, TopAbs_EDGE), 6u) << turn;
      // At this angle, two of the edges cross the former seam. Fillets must be possible on all edges.
      for (const TopoDS_Shape& edge : turn == 1 ? entitiesOf(half.shape, TopAbs_EDGE) : std::vector<TopoDS_Shape>())
        EXPECT_EQ(blendEdges(half.shape, {{TopoDS::Edge(edge), 0.2}}).status, Velt::Ok);
    }

  const Outcome pipe = thickenSheet(revolve(bow, gp::OZ(), 0, false).shape, 0.3);
  ASSERT_EQ(pipe.status, Velt::Ok) << pipe.why;
  for (const TopoDS_Shape& face : entitiesOf(pipe.shape, TopAbs_FACE))   // revolved surfaces are easier to work with
    EXPECT_NE(BRepAdaptor_Surface(TopoDS::Face(face)).GetType(), GeomAbs_OffsetSurface);
  for (const double turn : {0., 1., 2., 4.})
  {
    const Outcome half = combine(Combine::subtract, rotatedAboutZ(pipe.shape, turn), movedBy(block, -2, 0, 0));
    EXPECT_EQ(count(half.shape, TopAbs_FACE), 6u) << turn;
  }
}

// The side of a long pillar has large parameters along its axis, and small ones around it.
TEST(Booleans, HalvesOfALongPillarBecomeOneAgain)
{
  for (const double height : {1000., 14000.})
  {
    const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2({-200, 0, height - 200}, gp::DX()), 40, 400),
                       half = movedBy(makeBox(400, 200, 3 * height).shape, 0, 100, 0);
    const TopoDS_Shape pillar = combine(Combine::subtract, BRepPrimAPI_MakeCylinder(80, height), drill).shape;
    const Outcome whole = combine(Combine::unite, combine(Combine::subtract, pillar, half).shape,
                                  combine(Combine::intersect, pillar, half).shape);
    ASSERT_EQ(whole.status, Velt::Ok) << whole.why;
    EXPECT_EQ(count(clean(whole.shape).shape, TopAbs_FACE), 4u) << height;
  }
}

// The drills meet the seam around the ring's tube, which lies at the outermost circle of the torus and at the start of the revolved
// ellipse.
TEST(Booleans, SeamsAroundTubesLeaveNoEdges)
{
  const TopoDS_Wire oval =
    BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2({6, 0, 0}, gp::DY(), gp::DZ()), 2.2, 2)));
  const TopoDS_Shape turned = BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(oval), gp::OZ());
  gp_Trsf lie;
  lie.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape rod = transformed(makeFrustum(4, 0.7, 0.7, 0.7).shape, lie).shape,
                     upright = makeFrustum(4, 0.7, 0.7, 0.7).shape;
  for (const TopoDS_Shape& ring : {makeTorus({}, 6, 2).shape, turned})
    for (const TopoDS_Shape& drill :
         {movedBy(rod, 8, 0, 0), movedBy(rod, 4, 0, 0), movedBy(upright, 6, 0, 2), movedBy(upright, 6, 0, -2)})
    {
      const Outcome core = combine(Combine::intersect, ring, drill);
      ASSERT_EQ(core.status, Velt::Ok) << core.why;
      EXPECT_EQ(count(core.shape, TopAbs_FACE), 3u);
      EXPECT_EQ(count(core.shape, TopAbs_EDGE), 3u);   // one of them is the seam of the drill
    }
}

// Counts seams and degenerate edges, which callers never see.
size_t seamsIn(const TopoDS_Shape& body)
{
  size_t seams = 0;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      seams +=
        BRep_Tool::Degenerated(TopoDS::Edge(edge)) || BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face));
  return seams;
}

// The drill meets the seam of the sphere, both seams of the torus, and the seam of the revolved ellipse where the revolution
// begins.
TEST(Booleans, ABlindHoleHasOneRimWhereverItIs)
{
  const TopoDS_Wire oval =
    BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2({6, 0, 0}, gp::DY(), gp::DZ()), 2.2, 2)));
  const TopoDS_Shape turned = BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(oval), gp::OZ());
  gp_Trsf lie;
  lie.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = movedBy(transformed(makeFrustum(4, 0.7, 0.7, 0.7).shape, lie).shape, 9, 0, 0);
  for (const TopoDS_Shape& round : {makeSphere({}, 8).shape, makeTorus({}, 6, 2).shape, turned})
    for (const double turn : {0., 1., 3.})
    {
      const Outcome drilled = combine(Combine::subtract, rotatedAboutZ(round, turn), drill);
      ASSERT_EQ(drilled.status, Velt::Ok) << drilled.why;
      EXPECT_EQ(count(drilled.shape, TopAbs_FACE), 3u);
      EXPECT_EQ(count(drilled.shape, TopAbs_EDGE) - seamsIn(drilled.shape), 2u) << turn;
    }
}

// The hole moves the seam of the shaft's side. The seams of the chamfers beside it must move as well, otherwise the rims between
// them would be divided.
TEST(Booleans, RimsOfADrilledShaftAreWhole)
{
  TopoDS_Shape shaft = makeFrustum(6, 4, 4, 4).shape;
  for (const double side : {-1., 1.})
    shaft = combine(Combine::unite, shaft,
                    movedBy(makeFrustum(1, 3.5 - side / 2, 3.5 - side / 2, 3.5 + side / 2).shape, 0, 0, -3.5 * side))
              .shape;
  gp_Trsf lie;
  lie.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = movedBy(transformed(makeFrustum(4, 1, 1, 1).shape, lie).shape, 4, 0, 0);
  for (const double turn : {0., 2.})
  {
    const Outcome drilled = combine(Combine::subtract, rotatedAboutZ(shaft, turn), drill);
    ASSERT_EQ(drilled.status, Velt::Ok) << drilled.why;
    EXPECT_EQ(count(drilled.shape, TopAbs_FACE), 7u);
    EXPECT_EQ(count(drilled.shape, TopAbs_EDGE) - seamsIn(drilled.shape), 6u) << turn;
  }
}

// The pipe's seam lies where the revolved circle begins.
TEST(Booleans, AnOpeningInABentPipeLeavesItsWallOneFace)
{
  gp_Trsf lie, around;
  lie.SetRotation(gp::OY(), pi / 2);
  around.SetRotation(gp::OZ(), -0.9);
  const struct
  {
    TopoDS_Shape tool;
    size_t faces, edges;
  } cases[] = {{movedBy(makeBox(10, 9, 9).shape, 10.1, 0, 0), 8, 10},
               {movedBy(makeBox(1, 3, 9).shape, 6, 0, 0), 7, 14},
               {movedBy(transformed(makeFrustum(4, 0.7, 0.7, 0.7).shape, lie).shape, 8.2, 0.1, 0.2), 5, 4}};
  for (const double begin : {0., 0.835, 1.62, 3.98})
  {
    const gp_Ax2 section({6, 0, 0}, -gp::DY(), gp_Dir(std::cos(begin), 0, std::sin(begin)));
    const Outcome pipe =
      revolve(regionOf({BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(section, 2)))}).shape,
              gp_Ax1({}, gp::DZ()), pi / 2, true);
    for (const auto& c : cases)
    {
      const Outcome cut = combine(Combine::subtract, transformed(pipe.shape, around).shape, c.tool);
      ASSERT_EQ(cut.status, Velt::Ok) << begin << ' ' << cut.why;
      EXPECT_EQ(count(cut.shape, TopAbs_FACE), c.faces) << begin;
      EXPECT_EQ(count(cut.shape, TopAbs_EDGE) - seamsIn(cut.shape), c.edges) << begin << ' ' << c.faces;
    }
  }
}

// The intersection curve crosses itself at the point where the column touches the ball.
TEST(Booleans, ABallIsDrilledByAColumnThatTouchesItFromInside)
{
  const TopoDS_Shape ball = makeSphere({}, 7).shape, column = makeFrustum(20, 3, 3, 3).shape;
  for (const double turn : {0., 1., 2., 5.})
  {
    const Outcome drilled = combine(Combine::subtract, ball, movedBy(rotatedAboutZ(column, turn), 4, 0, 0));
    ASSERT_EQ(drilled.status, Velt::Ok) << turn << ' ' << drilled.why;
    EXPECT_EQ(count(drilled.shape, TopAbs_FACE), 2u) << turn;
    EXPECT_NEAR(volumeOf(drilled.shape), 1144.20171, 1e-5) << turn;
  }
}

// The torus touches one side of the block along a circle, which meets edges of this side.
TEST(Booleans, ARingThatTouchesAWallFromInsideLeavesTheSameFacesAnywhere)
{
  const auto placed = [](const Outcome& made, double turn, const gp_Vec& way, const gp_Trsf& place) {
    gp_Trsf lean, move;
    lean.SetRotation(gp::OX(), turn);
    move.SetTranslation(way);
    return transformed(made.shape, place * move * lean).shape;
  };
  gp_Trsf places[6], nearer;
  places[1].SetTranslation({1e6, 1e6, 0});
  places[2].SetRotation(gp_Ax1({}, gp_Dir(1, 2, 3)), 0.7);
  places[3].SetScaleFactor(25.4);
  nearer.SetTranslation({3000, -1000, 200});
  places[4] = nearer * places[2];
  places[5] = places[1] * places[2];
  for (const gp_Trsf& place : places)
  {
    const TopoDS_Shape block = placed(makeBox(11, 11, 7), 0, {}, place),
                       column = placed(makeFrustum(11, 5.5, 5.5, 5.5), 0.5, {-3, -1, -2}, place),
                       ring = placed(makeTorus({}, 4.5, 2.5), M_PI_2, {-1, -3, 3}, place);
    const Outcome cut = combine(Combine::subtract, combine(Combine::unite, block, column).shape, ring);
    ASSERT_EQ(cut.status, Velt::Ok) << cut.why;
    EXPECT_EQ(count(cut.shape, TopAbs_SOLID), 2u);   // one of them is a sliver outside the circle
    EXPECT_EQ(count(cut.shape, TopAbs_FACE), 18u);
    EXPECT_EQ(count(cut.shape, TopAbs_EDGE) - seamsIn(cut.shape), 42u);
  }
}

// The column touches an edge of the block along its whole length.
TEST(Booleans, AColumnThatTouchesAnEdgeKeepsItsWallWhole)
{
  const TopoDS_Shape block = makeBox(24, 24, 12).shape;
  for (const double turn : {0., 1.})
  {
    gp_Trsf lie, around;
    lie.SetRotation(gp::OY(), pi / 2);
    around.SetRotation(gp::OZ(), turn);
    const TopoDS_Shape column = transformed(makeFrustum(6, 1, 1, 1).shape, lie * around).shape;
    const Outcome both = combine(Combine::unite, block, movedBy(column, 0, 12, 7));
    ASSERT_EQ(both.status, Velt::Ok) << both.why;
    EXPECT_EQ(count(both.shape, TopAbs_SOLID), 2u) << turn;
    EXPECT_EQ(count(both.shape, TopAbs_FACE), 9u) << turn;
  }
}

TEST(Booleans, TheRimOfAHoleIsOneEdgeWhereverTheSeamWas)
{
  gp_Trsf lie, around;
  lie.SetRotation(gp::OY(), pi / 2);
  const TopoDS_Shape drill = movedBy(transformed(makeFrustum(4, 0.7, 0.7, 0.7).shape, lie).shape, 2.2, 0.1, 0.2),
                     column = makeFrustum(5, 2, 2, 2).shape;
  for (const double turn : {0., 1.})
  {
    around.SetRotation(gp::OZ(), turn);
    const Outcome drilled = combine(Combine::subtract, transformed(column, around).shape, drill);
    ASSERT_EQ(drilled.status, Velt::Ok) << drilled.why;
    EXPECT_EQ(count(drilled.shape, TopAbs_EDGE) - seamsIn(drilled.shape), 4u) << turn;
  }
}

// Returns the largest distance between the edges of a body and their pcurves.
double largestPcurveError(const TopoDS_Shape& body)
{
  double widest = 0;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    {
      const BRepAdaptor_Curve own(TopoDS::Edge(edge)), there(TopoDS::Edge(edge), TopoDS::Face(face));
      for (int i = 0; i <= 100 && !BRep_Tool::Degenerated(TopoDS::Edge(edge)); ++i)
      {
        const double at = own.FirstParameter() + (own.LastParameter() - own.FirstParameter()) * i / 100;
        widest = std::max(widest, own.Value(at).Distance(there.Value(at)));
      }
    }
  return widest;
}

// The second ball removes the pole at which the seam of the first one's face ends.
TEST(Booleans, WhatIsLeftOfABallIsOneFace)
{
  const TopoDS_Shape block = makeBox(24, 24, 12).shape, ball = makeSphere({}, 2.75).shape,
                     second = makeSphere({-13, -6, -1}, 3.25).shape;
  for (const double turn : {0., 1., 3., 5.})
  {
    const Outcome once = combine(Combine::subtract, block, movedBy(rotatedAboutZ(ball, turn), -11, -7, 4));
    ASSERT_EQ(once.status, Velt::Ok) << once.why;
    const Outcome twice = combine(Combine::subtract, once.shape, second);
    ASSERT_EQ(twice.status, Velt::Ok) << twice.why;
    EXPECT_EQ(count(twice.shape, TopAbs_FACE), 8u) << turn;
    EXPECT_LT(largestPcurveError(twice.shape), kSamePlace) << turn;
  }
}

// Half a ball in a side of the block, more than half of one, and one in an edge. Their seams and poles lie in different places.
TEST(Booleans, ABallLeavesNoExtraVertices)
{
  const struct
  {
    gp_Pnt middle;
    size_t edges;
  } cases[] = {{{-6, -12, -2}, 13}, {{-2, -2, 5}, 13}, {{12, -10, -3}, 15}};
  const TopoDS_Shape block = makeBox(24, 24, 12).shape, ball = makeSphere({}, 2.5).shape;
  for (const auto& c : cases)
    for (const double turn : {0., 1., 2.5})
      for (const bool isMirrored : {false, true})
      {
        gp_Trsf mirror, around, lean;
        if (isMirrored)
          mirror.SetMirror(gp::YOZ());
        around.SetRotation(gp::OZ(), turn);
        lean.SetRotation(gp::OX(), 2 * turn);
        const TopoDS_Shape tool =
          movedBy(transformed(ball, around * lean * mirror).shape, c.middle.X(), c.middle.Y(), c.middle.Z());
        for (const Combine operation : {Combine::subtract, Combine::unite})
        {
          const Outcome made = combine(operation, block, tool);
          ASSERT_EQ(made.status, Velt::Ok) << made.why;
          EXPECT_EQ(count(made.shape, TopAbs_FACE), 7u) << c.edges << ' ' << turn;
          EXPECT_EQ(count(made.shape, TopAbs_EDGE) - seamsIn(made.shape), c.edges) << turn << ' ' << int(operation);
        }
      }
}

// One vertex of the square hole lies beyond the rim of the half ball. The seam could lead to the pole from any of the other
// vertices.
TEST(Booleans, AHoleThroughTheRimOfHalfABallLeavesNoExtraVertices)
{
  gp_Trsf lean;
  lean.SetRotation(gp::OX(), pi / 6);
  const TopoDS_Shape above = movedBy(makeBox(24, 24, 12).shape, 0, 0, 6),
                     half = combine(Combine::subtract, makeSphere({}, 10).shape, above).shape,
                     tool = movedBy(transformed(movedBy(makeBox(20, 1, 1).shape, 15, 0, 0), lean).shape, 0, 0, -0.5);
  const Outcome made = combine(Combine::subtract, half, tool);
  ASSERT_EQ(made.status, Velt::Ok) << made.why;
  EXPECT_EQ(count(made.shape, TopAbs_FACE), 7u);
  EXPECT_EQ(count(made.shape, TopAbs_EDGE) - seamsIn(made.shape), 15u);
}

// The seam of the bowl divides its rim even if it ends at one of the holes. So the kernel must not try all holes, which would take
// long.
TEST(Booleans, ABowlWithHolesIsDrilledLikeOneWithout)
{
  constexpr int kRound = 5;
  const TopoDS_Shape hollow = combine(Combine::subtract, makeSphere({}, 10).shape, makeSphere({}, 8).shape).shape,
                     plain = combine(Combine::subtract, hollow, movedBy(makeBox(24, 24, 12).shape, 0, 0, 6)).shape;
  const auto drillAt = [](int place) {
    gp_Trsf lean;
    lean.SetRotation(gp::OY(), (place < kRound ? 0.65 : 0.8) * pi);
    const TopoDS_Shape drill = transformed(movedBy(makeFrustum(4, 0.5, 0.5, 0.5).shape, 0, 0, 9), lean).shape;
    return rotatedAboutZ(drill, place * 2 * pi / kRound);
  };
  TopoDS_Shape drilled = plain;
  for (int i = 1; i < 2 * kRound; ++i)
    drilled = combine(Combine::subtract, drilled, drillAt(i)).shape;
  const auto drilling = [&](const TopoDS_Shape& bowl) {
    return [&, bowl] { EXPECT_EQ(combine(Combine::subtract, bowl, drillAt(0)).status, Velt::Ok); };
  };
  EXPECT_TRUE(takesAtMost(12, drilling(drilled), drilling(plain)));
}

// The tool cuts a narrow notch into a disk, and touches its side at (4, 4.5).
TEST(Booleans, AWallThatACutTouchesStaysWhole)
{
  const TopoDS_Shape disk = makeFrustum(1, 8.5, 8.5, 8.5).shape,
                     tool = shapeOf(pileFrom("+box 6 20 5 @ -8 2 -2; +box 20 20 5 @ -2 4.5 -2")),
                     space = shapeOf(pileFrom("+box 24 24 5 @ -8 -19.5 -2; -box 6 20 5 @ -8 2 -2"));
  for (const double turn : {0., 1., 2.4, 4.})
  {
    const TopoDS_Shape blank = movedBy(rotatedAboutZ(disk, turn), 4, -4, 0);
    for (const Outcome& cut : {combine(Combine::subtract, blank, tool), combine(Combine::intersect, blank, space)})
    {
      ASSERT_EQ(cut.status, Velt::Ok) << cut.why;
      EXPECT_EQ(count(cut.shape, TopAbs_FACE), 5u) << turn;
      EXPECT_EQ(count(cut.shape, TopAbs_EDGE), 9u) << turn;
    }
  }
}

// The drill touches the floor of the upper notch, and the vertical lines through the sides of the notch. There the side of the
// column is no wider than a point.
TEST(Booleans, AWallStaysWholeInWhateverOrderItIsOpened)
{
  const TopoDS_Shape column = makeFrustum(9, 4, 4, 4).shape, high = shapeOf(pileFrom("+box 4 2 4 @ 2 -1 1.5")),
                     drill = shapeOf(pileFrom("+column 1 6 x @ 0 0 0.5")),
                     low = shapeOf(pileFrom("+box 4 2 4 @ 2 -0.5 -6.5"));
  for (const std::vector<TopoDS_Shape>& tools : {std::vector<TopoDS_Shape>{high, drill, low}, {high, low, drill}})
    for (const double turn : {0., 1.})
    {
      TopoDS_Shape body = rotatedAboutZ(column, turn);
      for (const TopoDS_Shape& tool : tools)
        body = combine(Combine::subtract, body, tool).shape;
      EXPECT_EQ(count(body, TopAbs_FACE), 13u) << turn;
    }
}

// The opening that the torus cuts into the side of the column touches itself at one point.
TEST(Booleans, FacesThatNarrowToAPointStayWholeInTheNextBoolean)
{
  gp_Trsf lie;
  lie.SetRotation(gp::OX(), M_PI_2);
  const TopoDS_Shape column = makeFrustum(6.5, 2.5, 2.5, 2.5).shape,
                     ring = movedBy(transformed(makeTorus({}, 3.5, 1).shape, lie).shape, 5, 0, -2.25),
                     drill = movedBy(makeFrustum(6, 2.25, 2.25, 2.25).shape, 0, 3, 4.75);
  for (const auto& [first, second] : {std::pair(ring, drill), {drill, ring}})
  {
    const Outcome cut = combine(Combine::subtract, combine(Combine::subtract, column, first).shape, second);
    ASSERT_EQ(cut.status, Velt::Ok) << cut.why;
    EXPECT_EQ(count(cut.shape, TopAbs_FACE), 6u);
  }
}

// The engine returns this intersection curve in two parts, which may meet anywhere.
TEST(Booleans, TheFootOfABossOnABarrelIsOneEdge)
{
  TColgp_Array1OfPnt outline(1, 5);
  for (int i = 1; i <= 5; ++i)
    outline(i) = {i == 3 ? 7. : 5. + i % 2, 0, 3. * i - 9};
  BRepBuilderAPI_MakePolygon inside(outline(5), {0, 0, 6}, {0, 0, -6}, outline(1));
  BRepBuilderAPI_MakeWire profile(inside.Wire(), BRepBuilderAPI_MakeEdge(GeomAPI_PointsToBSpline(outline).Curve()));
  const TopoDS_Shape barrel = BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(profile.Wire()), gp::OZ()).Shape();
  for (const double turn : {0.8, 1.6, 2.4, 3.2})
  {
    const gp_Ax2 way({0, 0, 0.5}, gp_Dir(std::cos(turn), std::sin(turn), 0));
    const Outcome whole = combine(Combine::unite, barrel, BRepPrimAPI_MakeCylinder(way, 1.5, 10).Shape());
    ASSERT_EQ(whole.status, Velt::Ok);
    EXPECT_EQ(count(whole.shape, TopAbs_EDGE), count(barrel, TopAbs_EDGE) + 3) << turn;
  }
}

// Subtracting a block from a solid that contains it leaves the other block, whether the two share a face, an edge or nothing.
TEST(Booleans, ALumpIsTakenOutOfTheSolidThatHoldsIt)
{
  for (const VxGeVector3d& place : {VxGeVector3d(10, 0, 0), VxGeVector3d(10, 10, 0), VxGeVector3d(20, 0, 0)})
  {
    SCOPED_TRACE(testing::Message() << place.x << ' ' << place.y);
    BODY *body = nullptr, *other = nullptr;
    ENTITY* clone = nullptr;
    ASSERT_EQ(VxApp::box(10, 10, 10, body), Velt::Ok);
    ASSERT_TRUE(Base::copyWithOwner(body, clone));
    ASSERT_EQ(VxApp::box(10, 10, 10, other), Velt::Ok);
    ASSERT_TRUE(Base::transformBody(other, VxGeMatrix3d::translation(place)));
    ASSERT_EQ(VxApp::booleanBodies(0, other, body), Velt::Ok);
    BODY* tool = static_cast<BODY*>(clone);
    ASSERT_EQ(VxApp::booleanBodies(2, tool, body), Velt::Ok);
    const BodyPtr rest(asBody(body));
    EXPECT_EQ(rest->faces.size(), 6u);
    EXPECT_NEAR(volumeOf(rest->shape), 1000, 1e-9);
  }
}

TEST(Booleans, WiresAreJoinedEndToEnd)
{
  const auto line = [](gp_Pnt from, gp_Pnt to) { return bodyFrom(BRepBuilderAPI_MakeEdge(from, to).Shape()); };
  const gp_Pnt corners[] = {{0, 0, 0}, {3, 0, 0}, {0, 4, 0}};
  const BodyPtr outline = line(corners[0], corners[1]);
  ASSERT_TRUE(Boolean::unite(outline.get(), line(corners[2], corners[1]).release()));
  ASSERT_TRUE(Boolean::unite(outline.get(), line(corners[2], corners[0]).release()));
  ASSERT_EQ(outline->wires.size(), 1u);
  EXPECT_EQ(outline->edges.size(), 3u);
  EXPECT_EQ(outline->vertices.size(), 3u);
  EXPECT_NE(outline->coedges[2]->next, nullptr) << "it closes";
  const BodyPtr away = line({9, 9, 9}, {9, 9, 8});
  EXPECT_FALSE(Boolean::unite(outline.get(), away.get()));
  EXPECT_EQ(outline->edges.size(), 3u);
}

// Only the tip of a cone protrudes from a lying column. The engine may lose so small a piece, but the cone must not be mistaken for
// one outside the column.
TEST(Booleans, TipsThatJustComeThrough)
{
  const TopoDS_Shape log = shapeOf(pileFrom("+column 5 20 x @ -10 0 0")),
                     cone = shapeOf(pileFrom("+cone 2 0 8 z @ 0 0 0"));
  const double all = volumeOf(log), within = volumeOf(cone);
  for (const double height : {0.02, 0.07, 0.5})
  {
    SCOPED_TRACE(height);
    gp_Trsf up;
    up.SetTranslation({0, 1, std::sqrt(24) + height - 8});
    const TopoDS_Shape tool = BRepBuilderAPI_Transform(cone, up, true).Shape();
    for (const auto& [operation, volume] :
         {std::pair(Combine::unite, all), {Combine::subtract, all - within}, {Combine::intersect, within}})
    {
      const Outcome made = combine(operation, log, tool);
      if (made.status == Velt::Ok)
        EXPECT_NEAR(volumeOf(made.shape), volume, 0.02);
      else
        EXPECT_LT(height, 0.1) << made.why;
    }
  }
}

// Two columns with the same outline, one on top of the other, become one longer column, even if their outlines begin at different
// points.
TEST(Booleans, AlignedCurvedSidesBecomeOneFace)
{
  const auto columnOver = [](const TopoDS_Edge& outline) {
    const TopoDS_Wire border = BRepBuilderAPI_MakeWire(outline);
    return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(border, true), gp_Vec(0, 0, 4)).Shape();
  };
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 4);
  const gp_Pnt places[] = {{3, 0, 0}, {1, 2, 0}, {-2, 1, 0}, {0, -2, 0}};
  std::copy(std::begin(places), std::end(places), points->begin());
  GeomAPI_Interpolate loop(points, true, 1e-7);
  loop.Perform();
  const TopoDS_Shape oval = columnOver(BRepBuilderAPI_MakeEdge(gp_Elips(gp::XOY(), 3, 2))),
                     wave = columnOver(BRepBuilderAPI_MakeEdge(loop.Curve())),
                     drilled = shapeOf(pileFrom("+column 2 4 z @ 0 0 0; -column 0.5 10 x @ -5 0 2")),
                     round = shapeOf(pileFrom("+column 2 4 z @ 0 0 0")),
                     cone = shapeOf(pileFrom("+cone 2 4 4 z @ 0 0 0")),
                     tip = shapeOf(pileFrom("+cone 0 2 4 z @ 0 0 0")),
                     beside = shapeOf(pileFrom("+column 2 4 z @ 0 0 0; -box 2 4 4 @ -2 -2 0"));
  gp_Trsf up, half, mirrored, wider;
  up.SetTranslation({0, 0, 4});
  half.SetRotation(gp::OZ(), M_PI);
  mirrored.SetMirror(gp::ZOX());
  wider.SetScale(gp::Origin(), 1.0001);
  const struct
  {
    const char* name;
    TopoDS_Shape lower, upper;
    gp_Trsf way;   // transformation of the upper column
    size_t faces;
  } cases[] = {
    {"ellipses", oval, oval, up, 3},
    {"ellipses that begin on opposite sides", oval, oval, up * half, 3},
    {"ellipses, one mirrored", oval, oval, up * mirrored, 3},
    {"ellipses, one a little wider", oval, oval, up * wider, 5},
    {"closed splines", wave, wave, up, 3},
    {"different closed splines", wave, wave, up * mirrored, 8},
    {"circles, the lower column drilled", drilled, round, up, 4},
    {"cones", tip, cone, up, 2},
    {"halves of a column", beside, beside, mirrored * half, 3},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const TopoDS_Shape upper = BRepBuilderAPI_Transform(c.upper, c.way, true).Shape();
    BODY *blank = bodyFrom(c.lower).release(), *tool = bodyFrom(upper).release();
    FACE* walls[2] = {};
    for (const uint32_t i : {0, 1})
      for (Face* face : asBody(i == 0 ? blank : tool)->faces)
        if (!planeOf(face->shape) && areaOf(face->shape) > 15)
        {
          walls[i] = face;
          setNamingIds(face, {{i + 1, 0, 0}});
        }
    ASSERT_EQ(VxApp::booleanBodies(0, tool, blank), Velt::Ok);
    const BodyPtr body(asBody(blank));
    EXPECT_EQ(body->faces.size(), c.faces);
    std::vector<NamingId> names;
    getNamingIds(walls[0], names);
    EXPECT_EQ(names.size(), c.faces < 5 ? 2u : 1u);
    EXPECT_NEAR(volumeOf(body->shape), volumeOf(c.lower) + volumeOf(upper), 1e-4);
    EXPECT_EQ(treeFault(*body), "");
  }
}

// Each body is cut in the middle. One half is joined with the other, and with its own mirror image.
TEST(Booleans, HalvesJoinToWholeFaces)
{
  const char* const wholes[] = {
    // Between the cut spokes, the seam of the rim touches the closed edge around the uncut spoke at its vertex.
    "+ring 30 2 z @ 0 0 0; +column 1 60 x @ -30 0 0; +column 1 60 y @ 0 -30 0",
    "+ring 41 4 z @ 0 0 0; +column 3 82 x @ -41 0 0; +column 3 82 y @ 0 -41 0",
    // The seams of the chambers move to vertices whose parameters must then change by a full turn.
    "+box 60 40 40 @ -30 -20 -20; -column 8 60 x @ -30 0 0; -column 11 8 x @ -14 0 0; -column 11 8 x @ 6 0 0; "
    "-column 6 20 z @ -10 0 0; -column 6 20 z @ 10 0 -20",
    // Both parts of the bore are full cylinders, with seams in different places.
    "+box 60 10 10 @ -30 -5 -5; -column 2.5 10 y @ 0 -5 0; -column 3 30 x @ 0 0 0",
    // Each half of a dome has its own poles.
    "+ball 30 @ 0 0 0; &box 60 60 30 @ -30 -30 0",
    "+ball 30 @ 0 0 0; &box 60 60 30 @ -30 -30 0; -column 4 30 z @ 0 0 0",
    "+ball 30 @ 0 0 0; &box 60 60 30 @ -30 -30 0; -column 4 30 z @ 10 0 0",
    "+ball 12 @ 0 0 0; +column 7.5 38 x @ -19 0 0; +column 7.5 38 y @ 0 -19 0",
  };
  gp_Trsf mirrored;
  mirrored.SetMirror(gp::ZOX());
  for (const char* const text : wholes)
  {
    const TopoDS_Shape whole = shapeOf(pileFrom(text)), side = movedBy(makeBox(99, 50, 99).shape, 0, 25, 0),
                       half = combine(Combine::subtract, whole, side).shape;
    for (const TopoDS_Shape& other :
         {transformed(half, mirrored).shape, combine(Combine::intersect, whole, side).shape})
    {
      BODY *blank = bodyFrom(half).release(), *tool = bodyFrom(other).release();
      ASSERT_EQ(VxApp::booleanBodies(0, tool, blank), Velt::Ok) << text;
      const BodyPtr body(asBody(blank));
      EXPECT_EQ(body->faces.size(), count(whole, TopAbs_FACE)) << text;
      EXPECT_NEAR(volumeOf(body->shape), volumeOf(whole), 1e-3) << text;
      EXPECT_EQ(treeFault(*body), "") << text;
      for (const Face* face : body->faces)
        if (BRepAdaptor_Surface(face->shape, false).IsUPeriodic())
        {
          double left = 0, right = 0, low = 0, high = 0;
          BRepTools::UVBounds(face->shape, left, right, low, high);
          EXPECT_LT(right - left, 2 * pi + 1e-3) << text;
        }
    }
  }
}

// Where the cut divided a rim, no vertex may be left, not even where the seam of a neighbouring face ends.
TEST(Booleans, RimsAreWholeWhenHalvesAreJoined)
{
  for (const char* const text : {"+box 40 30 20 @ -20 -15 -10; +column 4 60 z @ 0 0 -30",
                                 "+box 40 30 20 @ -20 -15 -10; -column 4 60 z @ 1 0 -30",
                                 "+column 18 30 z @ 0 0 -15; +column 5 40 x @ -20 0 2; +column 4 60 y @ -2 -30 2"})
  {
    const TopoDS_Shape whole = shapeOf(pileFrom(text));
    for (const gp_Dir& across : {gp::DX(), gp::DY()})
    {
      const Halves halves = cutByPlane(whole, gp_Pln(gp::Origin(), across));
      BODY *blank = bodyFrom(halves.front.shape).release(), *tool = bodyFrom(halves.back.shape).release();
      ASSERT_EQ(VxApp::booleanBodies(0, tool, blank), Velt::Ok) << text;
      EXPECT_EQ(BodyPtr(asBody(blank))->edges.size(), bodyFrom(whole)->edges.size()) << text;
    }
  }
}

// Coplanar faces of two blocks side by side become one face, unless one of them has a colour.
TEST(Booleans, CoplanarFacesOfAUnionJoinUnlessOneIsPainted)
{
  for (const bool painted : {false, true})
  {
    BODY *blank = nullptr, *tool = nullptr;
    ASSERT_EQ(VxApp::box(4, 4, 4, blank), Velt::Ok);
    ASSERT_EQ(VxApp::box(4, 4, 4, tool), Velt::Ok);
    ASSERT_TRUE(Base::transformBody(tool, VxGeMatrix3d::translation({4, 0, 0})));
    if (painted)
      VxApp::attachIntAttribToEntity(asBody(tool)->faces[0], "paint", 1);
    setNamingIds(asBody(blank)->faces[0], {{1, 0, 0}});
    setNamingIds(asBody(tool)->faces[0], {{2, 0, 0}});
    FACE* const top = asBody(blank)->faces[0];
    ASSERT_EQ(VxApp::booleanBodies(0, tool, blank), Velt::Ok);
    const BodyPtr body(asBody(blank));
    EXPECT_EQ(body->faces.size(), painted ? 7u : 6u);
    EXPECT_EQ(body->faces[0], top);
    std::vector<NamingId> names;
    getNamingIds(top, names);
    EXPECT_EQ(names.size(), painted ? 1u : 2u);
  }
}
