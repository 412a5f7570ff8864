// Tests for visible and hidden lines. Their lengths are compared with values from geometry.
#include "../surf/profiles.h"
#include "costs.h"
#include "drilled.h"

#include "measure/hiddenLines.h"
#include "surf/sweep.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Precision.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

#include <algorithm>

using namespace kel;
using namespace kel::test;

namespace {

TopoDS_Shape rounded()
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(10, 10, 10).Shape();
  BRepFilletAPI_MakeFillet fillet(box);
  for (TopExp_Explorer edge(box, TopAbs_EDGE); edge.More(); edge.Next())
    fillet.Add(1, TopoDS::Edge(edge.Current()));
  return fillet.Shape();
}

TopoDS_Shape splineThrough(const std::vector<gp_Pnt>& points, bool closed)
{
  const Handle(TColgp_HArray1OfPnt) nodes = new TColgp_HArray1OfPnt(1, int(points.size()));
  for (size_t i = 0; i < points.size(); ++i)
    nodes->SetValue(int(i) + 1, points[i]);
  GeomAPI_Interpolate spline(nodes, closed, 1e-7);
  spline.Perform();
  return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(spline.Curve()).Edge()).Wire();
}

TopoDS_Shape prismOver(const TopoDS_Shape& outline)
{
  BRepBuilderAPI_MakeFace face(gp_Pln(gp::XOY()), TopoDS::Wire(outline));
  return BRepPrimAPI_MakePrism(face.Face(), gp_Vec(0, 0, 4)).Shape();
}

double lengthOf(const DrawingPiece& piece)
{
  return GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece.curve.curve, piece.curve.first, piece.curve.last));
}

BodyPtr twistedOver(const TopoDS_Shape& outline, double twist)
{
  const TopoDS_Shape path = wireOf({BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 0), gp_Pnt(0, 0, 8)).Edge()}).shape;
  SweepOptions shape;
  shape.motion.twist = twist;
  const Outcome made = guarded("sweep", [&] { return sweep(outline, path, shape, true); });
  EXPECT_EQ(made.status, Velt::Ok) << made.why;
  return bodyFrom(made.shape);
}

}   // namespace

TEST(HiddenLines, lengthsSeenAndHidden)
{
  struct Case
  {
    const char* name;
    std::vector<TopoDS_Shape> shapes;
    gp_Dir toViewer;
    double edges, hiddenEdges, outlines;   // lengths; `outlines` only counts visible ones
  };
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(2, 2, 2).Shape();
  const TopoDS_Shape cylinder = BRepPrimAPI_MakeCylinder(1, 4).Shape();
  // The edges at both ends of a prism share their curves.
  const TopoDS_Shape wall =
    BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(gp_Pln(gp::XOY()), 0, 8, 0, 2).Shape(), gp_Vec(0, 0, 12)).Shape();
  const TopoDS_Shape halfRing = engineBoolean(Combine::intersect, BRepPrimAPI_MakeTorus(5, 1).Shape(),
                                              BRepPrimAPI_MakeBox(gp_Pnt(-9, 0, -9), gp_Pnt(9, 9, 9)).Shape())
                                  .shape;
  const Case cases[] = {
    {"extruded wall", {wall}, gp_Dir(0, 1, 0), 40, 0, 0},
    {"box from a corner", {box}, gp_Dir(1, 2, 3), 18, 6, 0},
    {"box behind a larger one",
     {box, BRepPrimAPI_MakeBox(gp_Pnt(-5, -5, 5), gp_Pnt(5, 5, 6)).Shape()},
     gp_Dir(0, 0, 1),
     40,
     8,
     0},   // vertical edges appear as points
    {"cylinder", {cylinder}, gp_Dir(0, 1, 0), 2 * M_PI, 0, 8},
    {"cylinder from above", {cylinder}, gp_Dir(0, 0, 1), 2 * M_PI, 0, 0},
    // From above, the sides are seen edge-on. Their outlines run along the upper fillets, with hidden ones along the lower fillets.
    {"rounded box from above", {rounded()}, gp_Dir(0, 0, 1), 32 + 8 * M_PI / 2, 0, 32 + 4 * M_PI / 2},
    // From the side, the top and bottom circles are seen edge-on, and their outlines cross those of the sides. The inner half of
    // the side outlines is hidden.
    {"ring from its side", {BRepPrimAPI_MakeTorus(5, 1).Shape()}, gp_Dir(1, 0, 0), 0, 0, 2 * (5 * M_PI + M_PI)},
    // The outline coincides with the edges of the cut. The outer half of each circle is visible, the inner half lies behind the
    // ring.
    {"half a ring along its cut", {halfRing}, gp_Dir(0, 1, 0), 2 * M_PI, 2 * M_PI, 10 * M_PI},
    {"ball", {BRepPrimAPI_MakeSphere(2).Shape()}, gp_Dir(1, 2, 3), 0, 0, 4 * M_PI},
  };
  gp_Trsf tiny, far;
  tiny.SetScaleFactor(1e-3);
  far.SetTranslation(gp_Vec(1e6, -2e6, 1e6));
  for (const Case& one : cases)
    for (const gp_Trsf& placement : {gp_Trsf(), tiny, far})
    {
      SCOPED_TRACE(std::string(one.name) + (placement.Form() == gp_Identity ? ""
                                            : placement.Form() == gp_Scale  ? ", tiny"
                                                                            : ", far"));
      std::vector<BodyPtr> bodies;
      std::vector<PlacedBody> placed;
      for (const TopoDS_Shape& shape : one.shapes)
      {
        bodies.push_back(bodyFrom(shape));
        placed.push_back({bodies.back().get(), placement});
      }
      double edges = 0, hidden = 0, outlines = 0;
      for (const Drawn what : {Drawn::edgesAndOutlines, Drawn::visibleSmoothEdges})
        for (const DrawingPiece& piece : piecesDrawn(placed, one.toViewer, what))
        {
          const double length = lengthOf(piece) / placement.ScaleFactor();
          if (piece.kind == DrawingPiece::outline)
            outlines += piece.visible ? length : 0;
          else
            (piece.visible ? edges : hidden) += length;
        }
      EXPECT_NEAR(edges, one.edges, 1e-4 * (1 + one.edges));
      EXPECT_NEAR(hidden, one.hiddenEdges, 1e-4 * (1 + one.hiddenEdges));
      EXPECT_NEAR(outlines, one.outlines, 1e-4 * one.outlines);
    }
}

// Near the ends of their common edge, patches of a smooth mesh may meet at small angles. But a slight ridge between patches is an
// edge.
TEST(HiddenLines, ridgesBetweenPatches)
{
  const struct
  {
    const char* name;
    double startAngle, endAngle;   // between two patches, each 3 by 3 in size
    double cutAt;                  // place along their common edge beyond which both are cut off
    double lines;
  } cases[] = {
    {"ridge", 0.03, 0.03, 3, 21},
    {"smooth mesh", 0.03, -0.03, 3, 18},
    {"part of a smooth mesh", 0.03, -0.03, 1, 14},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.name);
    BRepBuilderAPI_Sewing sewing;
    for (const int side : {-1, 1})
    {
      TColgp_Array2OfPnt poles(1, 4, 1, 4);
      for (int i = 0; i <= 3; ++i)
        for (int j = 0; j <= 3; ++j)
          poles(i + 1, j + 1) = {double(side * i), double(j), i * (one.startAngle * (3 - j) + one.endAngle * j) / 6};
      const Handle(Geom_Surface) patch = GeomConvert::SurfaceToBSplineSurface(new Geom_BezierSurface(poles));
      sewing.Add(BRepBuilderAPI_MakeFace(patch, Precision::Confusion()));
    }
    sewing.Perform();
    const TopoDS_Shape space = BRepPrimAPI_MakeBox(gp_Pnt(-9, -9, -9), gp_Pnt(9, one.cutAt, 9)).Shape();
    const BodyPtr body = bodyFrom(engineBoolean(Combine::intersect, sewing.SewedShape(), space).shape);
    double lines = 0;
    for (const DrawingPiece& piece : piecesDrawn({{body.get(), {}}}, gp::DZ(), Drawn::edgesAndOutlines))
      lines += lengthOf(piece);
    EXPECT_NEAR(lines, one.lines, 0.01);
  }
}

// Body and view are rotated together, so the visible lines must stay the same.
TEST(HiddenLines, springsLookTheSameInEachPose)
{
  const BodyPtr body = bodyFrom(spring(4, 2));
  gp_Trsf turn;
  turn.SetRotation(gp_Ax1(gp_Pnt(1, 2, 3), gp_Dir(1, 2, -1)), 0.9);
  std::vector<double> outlines;
  for (const gp_Trsf& pose : {gp_Trsf(), turn})
  {
    double edges = 0, seen = 0;
    for (const DrawingPiece& piece :
         piecesDrawn({{body.get(), pose}}, gp_Dir(0, 1, 0).Transformed(pose), Drawn::edgesAndOutlines))
    {
      const double length = lengthOf(piece);
      if (piece.kind != DrawingPiece::outline)
        edges += length;
      else if (piece.visible)
        seen += length;
    }
    EXPECT_NEAR(edges, 2 * M_PI, 1e-3) << "only the ends";
    outlines.push_back(seen);
  }
  EXPECT_NEAR(outlines[0], outlines[1], 5e-3 * outlines[0]);
  EXPECT_GT(outlines[0], 4 * 10 * M_PI) << "at least the outer half of each turn, on both sides";
}

// Spiral slabs have straight outlines when seen from the side. In some poses three points of such an outline lie exactly on one
// line.
TEST(HiddenLines, windingSlabsLookTheSameInEachPose)
{
  VxGeHelix helix;
  helix.set({0, 0, 0}, {0, 0, 1}, {590, 0, 0}, 590, 2100, 0.75, true);
  const VxGeCurve3d* const curve = &helix;
  SweepOptions upright;
  upright.checkCrossing = false;
  upright.motion.roll = PathMotion::Roll::upright;
  upright.motion.up = {0, 0, 1};
  const TopoDS_Shape section = polygon({{80, 0, 0}, {1100, 0, 0}, {1100, 0, 120}, {80, 0, 120}});
  const BodyPtr body = bodyFrom(sweep(section, wireAlong(&curve, 1).shape, upright, true).shape);
  double first = 0;
  for (int i = 0; i < 12; ++i)
  {
    gp_Trsf pose;
    pose.SetRotation(gp_Ax1(gp_Pnt(), i % 3 == 0 ? gp::DX() : i % 3 == 1 ? gp::DY() : gp::DZ()), 0.7 * i);
    double seen = 0;
    for (const DrawingPiece& piece :
         piecesDrawn({{body.get(), pose}}, gp_Dir(0, 1, 0).Transformed(pose), Drawn::edgesAndOutlines))
      if (piece.visible)
        seen += lengthOf(piece);
    if (i == 0)
      first = seen;
    EXPECT_NEAR(seen, first, 1e-3 * first) << i;
  }
}

// The side of these bodies is a single face. It shows two outlines, and an edge where the section has a corner.
TEST(HiddenLines, sweptSectionsOfOneCurve)
{
  std::vector<gp_Pnt> round;
  for (int i = 0; i < 4; ++i)
  {
    const double angle = i * M_PI / 2, radius = 2 + 0.5 * std::cos(2 * angle + 4);
    round.emplace_back(radius * std::cos(angle), radius * std::sin(angle), 0);
  }
  const std::vector<gp_Pnt> drop = {{0, 0, 0}, {2, 1, 0}, {3, 0, 0}, {2, -1, 0}, {0, 0, 0}};
  const TopoDS_Shape path = splineThrough({{0, 0, 0}, {0, 0, 4}, {6, 0, 12}, {3, 9, 20}}, false);
  const double length = GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(TopoDS::Edge(entitiesOf(path, TopAbs_EDGE)[0])));
  for (const bool hasCorner : {false, true})
  {
    SCOPED_TRACE(hasCorner ? "drop" : "round");
    const TopoDS_Shape section = splineThrough(hasCorner ? drop : round, !hasCorner);
    const Outcome made = sweep(section, path, {}, true);
    ASSERT_EQ(made.status, Velt::Ok) << made.why;
    double lengths[3] = {};
    const BodyPtr body = bodyFrom(made.shape);
    for (const DrawingPiece& piece : piecesDrawn({{body.get(), gp_Trsf()}}, gp_Dir(0, 1, 0), Drawn::edgesAndOutlines))
      lengths[piece.kind] += lengthOf(piece);
    EXPECT_EQ(lengths[DrawingPiece::smoothEdge], 0);
    EXPECT_GT(lengths[DrawingPiece::outline], (hasCorner ? 0.9 : 1.8) * length);
    EXPECT_EQ(lengths[DrawingPiece::edge] > 0.9 * length, hasCorner);
  }
}

// Seen edge-on, a closed edge runs back and forth along one line, and its start lies somewhere on it.
TEST(HiddenLines, closedEdgesSeenEdgeOn)
{
  std::vector<gp_Pnt> round;
  for (int i = 0; i < 8; ++i)
    round.emplace_back(5 * std::cos(1 + i * M_PI / 4), 3 * std::sin(1 + i * M_PI / 4), 0);
  const TopoDS_Shape wave = splineThrough(round, true);
  const Handle(Geom_BSplineCurve) clamped = Handle(Geom_BSplineCurve)::DownCast(
    BRepAdaptor_Curve(TopoDS::Edge(entitiesOf(wave, TopAbs_EDGE)[0])).BSpline()->Copy());
  clamped->SetNotPeriodic();
  for (const TopoDS_Shape& outline : {wave, TopoDS_Shape(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(clamped)))})
  {
    const BodyPtr body = bodyFrom(prismOver(outline));
    EXPECT_EQ(piecesDrawn({{body.get(), gp_Trsf()}}, gp_Dir(0, 1, 0), Drawn::edgesAndOutlines).size(), 4);
  }
}

// Along x, the drill meets the seams of the ball and the column. The drawn edges must be the same as along y, where it does not.
TEST(HiddenLines, drilledEdgesAreWholeWhereASeamDividesThem)
{
  const TopoDS_Shape column = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, -8), gp::DZ()), 5, 16).Shape();
  for (const TopoDS_Shape& blank : {BRepPrimAPI_MakeSphere(5).Shape(), column})
  {
    std::vector<double> lengths[2];
    for (const bool alongX : {true, false})
    {
      const gp_Dir way = alongX ? gp::DX() : gp::DY(), aside = alongX ? gp_Dir(3, 1, 2) : gp_Dir(-1, 3, 2);
      const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Vec(way).XYZ() * -9, way), 2, 18).Shape();
      const BodyPtr body = bodyFrom(engineBoolean(Combine::subtract, blank, drill).shape);
      for (const DrawingPiece& piece : piecesDrawn({{body.get(), gp_Trsf()}}, aside, Drawn::edgesAndOutlines))
        lengths[alongX].push_back(lengthOf(piece));
      std::sort(lengths[alongX].begin(), lengths[alongX].end());
    }
    ASSERT_EQ(lengths[0].size(), lengths[1].size());
    for (size_t i = 0; i < lengths[0].size(); ++i)
      EXPECT_NEAR(lengths[0][i], lengths[1][i], 1e-3);
  }
}

TEST(HiddenLines, eachHoleCostsTheSame)
{
  const BodyPtr few = bodyFrom(sieve(5)), many = bodyFrom(sieve(15));
  const auto drawing = [](const BodyPtr& body) {
    return [&body] { piecesDrawn({{body.get(), gp_Trsf()}}, gp_Dir(1, 2, 3), Drawn::edgesAndOutlines); };
  };
  EXPECT_TRUE(growsLinearly(9, drawing(many), drawing(few)));
}

// Seen along the axis of a helical gear, the ends of its teeth are almost edge-on. They are spline surfaces, which must not make
// the drawing much slower.
TEST(HiddenLines, AHelicalGearFromAbove)
{
  constexpr int kTeeth = 6;
  BRepBuilderAPI_MakeWire outline;
  const auto at = [](double radius, double angle) { return gp_Pnt(radius * cos(angle), radius * sin(angle), 0); };
  for (int i = 0; i < kTeeth; ++i)
  {
    const double start = 2 * pi * i / kTeeth, middle = start + pi / kTeeth, end = start + 2 * pi / kTeeth;
    outline.Add(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 10), start, middle).Edge());
    outline.Add(BRepBuilderAPI_MakeEdge(at(10, middle), at(8, middle)).Edge());
    outline.Add(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 8), middle, end).Edge());
    outline.Add(BRepBuilderAPI_MakeEdge(at(8, end), at(10, end)).Edge());
  }
  const BodyPtr helical = twistedOver(outline.Wire(), 0.25), spur = twistedOver(outline.Wire(), 0);
  const auto drawing = [](const BodyPtr& body) {
    return [&body] { piecesDrawn({{body.get(), gp_Trsf()}}, gp::DZ(), Drawn::edgesAndOutlines); };
  };
  EXPECT_TRUE(takesAtMost(100, drawing(helical), drawing(spur)));
}

// Seen from above, the twisted wall of an oval column hides parts of its edge on the plate. These parts begin at the ends of the
// longer axis.
TEST(HiddenLines, ATwistedColumnFromAbove)
{
  constexpr double kTwist = 0.1;
  const gp_Elips oval(gp::XOY(), 10, 6);
  const BodyPtr column = twistedOver(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(oval)).Wire(), kTwist);
  const TopoDS_Shape plate = BRepPrimAPI_MakeBox(gp_Pnt(-20, -20, -2), gp_Pnt(20, 20, 0)).Shape();
  const BodyPtr both = bodyFrom(engineBoolean(Combine::unite, shapeOf(*column), plate).shape);
  double hidden = 0;
  for (const DrawingPiece& piece : piecesDrawn({{both.get(), gp_Trsf()}}, gp::DZ(), Drawn::edgesAndOutlines))
    if (!piece.visible && piece.kind == DrawingPiece::edge)
      hidden += lengthOf(piece);
  const double last = pi - std::atan(10 / (6 * std::tan(kTwist / 2)));   // half the twist beyond the shorter axis
  EXPECT_NEAR(hidden, 2 * GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(new Geom_Ellipse(oval), 0, last)), 1e-2);
}
