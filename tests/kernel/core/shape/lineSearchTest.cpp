// Tests that all intersections of a line with a spline or swept surface are found, however long the surface is.
#include "shape/lineSearch.h"

#include "../surf/profiles.h"
#include "costs.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "spans.h"
#include "surf/revolve.h"
#include "surf/sweep.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomConvert.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <TopoDS.hxx>
#include <gp.hxx>

#include <algorithm>
#include <cmath>

using namespace kel;
using namespace kel::test;

TEST(LineSearch, FindsEveryCrossing)
{
  // A tube that winds around an axis as a spline, and a surface of revolution.
  std::vector<gp_Pnt> points;
  constexpr int kTurns = 12, kSteps = 16;
  for (int i = 0; i <= kTurns * kSteps; ++i)
  {
    const double angle = 2 * pi * i / kSteps;
    // The tube's centre line has a radius of 10 and climbs 3 in each turn, which gives a height of
    // 36 after 12 turns.
    points.emplace_back(10 * std::cos(angle), 10 * std::sin(angle), 3. * i / kSteps);
  }
  const Handle(Geom_BSplineCurve) winding = spline(3, points);
  const TopoDS_Shape path = wireOf({edgeAlong(winding, winding->FirstParameter(), winding->LastParameter())}).shape;
  const Outcome coil = guarded("sweep", [&] {
    // The circle sits at the start of the path and is square to it. The tangent there is (0, 10, 3
    // / 2π), which has the direction (0, 20π, 3).
    return sweep(circle(1, gp_Ax2({10, 0, 0}, gp_Dir(0, 20 * pi, 3))), path, {}, true);
  });
  ASSERT_EQ(coil.status, Velt::Ok) << coil.why;
  const Handle(Geom_BSplineCurve) wave = spline(3, {{3, 0, 0}, {6, 0, 2}, {1, 0, 4}, {6, 0, 6}, {1, 0, 8}, {4, 0, 10}});
  const TopoDS_Shape outline = wireOf({edgeAlong(wave, wave->FirstParameter(), wave->LastParameter())}).shape;
  const Outcome vase = guarded("revolve", [&] { return revolve(outline, gp_Ax1(), 2 * pi, false); });
  ASSERT_EQ(vase.status, Velt::Ok) << vase.why;

  // Runs almost parallel to the axis at x = -9.9, within the tube of radius 1 around x = -10. It
  // enters and leaves each of the 12 turns, hence 24 crossings.
  const gp_Lin up({-9.9, 0.1, 0}, {0.001, 0.002, 1});
  gp_Trsf away;   // seen from the origin, all turns lie behind each other
  away.SetDisplacement(gp_Ax3(), gp_Ax3({4.5e6, 5.7e6, 1.1e6}, {4.5, 5.7, 1.1}));
  // The coil now lies about 7.35e6 from the origin, where neighbouring doubles are about 1e-9
  // apart. The line for it starts 7.3e6 before the coil, so t is large as well.
  const TopoDS_Shape farCoil = coil.shape.Moved(away);

  const TopoDS_Shape column = BRepBuilderAPI_MakeFace(
    new Geom_SurfaceOfLinearExtrusion(new Geom_Ellipse(gp_Elips(gp::XOY(), 4, 3)), gp::DZ()), 0, 2 * pi, -9, 9, 1e-7);
  const Handle(Geom_Surface) pipe = GeomConvert::SurfaceToBSplineSurface(
    new Geom_RectangularTrimmedSurface(new Geom_CylindricalSurface(gp_Ax3(), 4), -9, 9, false));
  ASSERT_TRUE(pipe->IsUPeriodic());
  // The face begins at u = 5 on a periodic surface, so places found between 0 and 5 have to be
  // shifted by a turn to lie in its range.
  const TopoDS_Shape turned = BRepBuilderAPI_MakeFace(pipe, 5, 5 + 2 * pi, -9, 9, 1e-7);
  const gp_XYZ out(0.8, 0.6, 0);
  // For the half axes 4 and 3 this is hypot(3.2, 1.8), about 3.67. Lines square to out cross the
  // wall twice just below this distance and miss it just above.
  const double reach = std::hypot(4 * out.X(), 3 * out.Y());   // extent of the column in this direction

  const struct
  {
    const char* name;
    const TopoDS_Shape& body;
    gp_Lin line;
    // Lines count in both directions from their location. From (0, 0, 8) along (1, 2, 3), the
    // column's wall is met at z of about 12.2 and 3.8; the column ends at 9, so one crossing is
    // left. From (0, 0, 1) both places lie within it.
    size_t crossings;
  } cases[] = {
    {"up through all turns", coil.shape, up, 2 * kTurns},
    {"from far away", farCoil, up.Translated(gp_Vec(up.Direction()) * -7.3e6).Transformed(away), 2 * kTurns},
    {"past them", coil.shape, {{0.1, 0.1, 0}, {0.001, 0.002, 1}}, 0},
    {"across the vase", vase.shape, {{0.1, 0.2, 5}, {1, 0.1, 0.01}}, 2},
    {"square to its axis", vase.shape, {{0.1, 0.2, 5}, {1, 0.1, 0}}, 2},
    {"along its side", vase.shape, {{3.5, 0.1, 0}, {0.001, 0.002, 1}}, 5},
    {"through a column", column, {{0, 0, 1}, {1, 2, 3}}, 2},
    {"over its end", column, {{0, 0, 8}, {1, 2, 3}}, 1},
    {"through a pipe that begins elsewhere", turned, {{0, 0, 1}, {1, 2, 3}}, 2},
    {"just through its side", column, {out * (reach - 1e-5), {-0.6, 0.8, 0.3}}, 2},
    {"just past it", column, {out * (reach + 1e-5), {-0.6, 0.8, 0.3}}, 0},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const TopoDS_Face face = TopoDS::Face(entitiesOf(c.body, TopAbs_FACE).front());
    const std::vector<LineIntersection> places = LineSearch(face).intersectionsWith(c.line);
    EXPECT_EQ(places.size(), c.crossings);
    for (const LineIntersection& place : places)
    {
      // The direction has length 1, so t is a distance. The point that t gives on the line and the
      // one that u and v give on the surface must agree, which ties the three results together.
      const gp_Pnt point = c.line.Location().Translated(gp_Vec(c.line.Direction()) * place.t);
      EXPECT_LT(BRep_Tool::Surface(face)->Value(place.u, place.v).Distance(point), 1e-6);
    }
  }
}

// Returns a smooth spline surface with about as many spans as points.
static TopoDS_Face ground(int points)
{
  TColStd_Array2OfReal heights(1, points, 1, points);
  for (int i = 1; i <= points; ++i)
    for (int k = 1; k <= points; ++k)
      heights(i, k) = std::sin(i * 0.9) + std::cos(k * 0.7);
  GeomAPI_PointsToBSplineSurface net;
  // The net starts at 0 with steps of 1, so the height of (i, k) belongs to x = i - 1 and y = k -
  // 1.
  net.Interpolate(heights, 0, 1, 0, 1);
  return BRepBuilderAPI_MakeFace(net.Surface(), 1e-7);
}

TEST(LineSearch, EdgesMayExceedTheBoundsByRounding)
{
  const TopoDS_Face face = ground(5);
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
  {
    double first = 0, last = 0;
    // The returned handle is the curve stored in the edge, so this changes the face itself: its
    // outline then exceeds the range of the surface by 6e-9 at the low end of u and the high end
    // of v.
    BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), face, first, last)->Translate(gp_Vec2d(-6e-9, 6e-9));
  }
  EXPECT_EQ(LineSearch(face).intersectionsWith({{1.1, 2.9, 0}, {0.01, 0.02, 1}}).size(), 1u);
}

TEST(LineSearch, CostsNoMoreForTheSpansAround)
{
  // The result keeps a reference to the face, which must therefore outlive it. The line at (9.1,
  // 12.9) meets both the small and the large ground.
  const auto looking = [](const TopoDS_Face& face) {
    return [&face] { EXPECT_EQ(LineSearch(face).intersectionsWith({{9.1, 12.9, 0}, {0.01, 0.02, 1}}).size(), 1u); };
  };
  // Three times as many points each way make about nine times as many spans, hence the 9 below.
  const TopoDS_Face few = ground(40), many = ground(120);
  EXPECT_TRUE(growsLinearly(9, looking(many), looking(few)));
}

TEST(PointClassifier, TakesAsLongWhicheverFaceComesFirst)
{
  constexpr double kDepth = 5;
  std::vector<TopoDS_Shape> faces =
    entitiesOf(BRepPrimAPI_MakePrism(ground(80), gp_Vec(0, 0, -kDepth)).Shape(), TopAbs_FACE);
  // The solid is built here from the present order of faces and kept in the returned function.
  // Reversing the list later does not affect it, and the building is not part of what is timed.
  const auto locating = [&] {
    return [body = PointClassifier(BRepBuilderAPI_MakeSolid(TopoDS::Shell(shellsOf(faces)[0])).Solid())] {
      // The ground passes through its net, and the place (20, 10) belongs to the indices 21 and
      // 11. So the height is known without asking the engine.
      const double top = std::sin(21 * 0.9) + std::cos(11 * 0.7);
      for (const double step : {-0.1, 0.1})
      {
        EXPECT_EQ(body.classify({20, 10, top + step}), step < 0 ? TopAbs_IN : TopAbs_OUT);
        EXPECT_EQ(body.classify({20, 10, top - kDepth + step}), step < 0 ? TopAbs_OUT : TopAbs_IN);
      }
    };
  };
  const auto sidesFirst = locating();
  std::reverse(faces.begin(), faces.end());
  EXPECT_TRUE(takesAtMost(5, locating(), sidesFirst));
}

TEST(OutlineSearch, FindsTheNearestPlace)
{
  const Handle(Geom_Curve) wave = spline(3, {{3, 0, 0}, {6, 0, 2}, {1, 0, 4}, {6, 0, 6}, {1, 0, 8}, {4, 0, 10}});
  const Handle(Geom_Curve) dish = spline(2, {{0, 0, 0}, {4, 0, 0}, {8, 0, 9}});
  for (const Handle(Geom_Surface) & surface : {Handle(Geom_Surface)(new Geom_SurfaceOfRevolution(wave, gp::OZ())),
                                               Handle(Geom_Surface)(new Geom_SurfaceOfRevolution(dish, gp::OZ())),
                                               Handle(Geom_Surface)(new Geom_SurfaceOfLinearExtrusion(wave, gp::DY()))})
  {
    const GeomAdaptor_Surface whole(surface);
    const OutlineSearch search(whole, spansOf(whole, true), spansOf(whole, false));
    int found = 0;
    for (double x = -7; x <= 7; x += 1.3)
      for (double z = 0.5; z < 10; z += 1.1)
      {
        const gp_Pnt point(x, x / 3, z);
        // No foot is a permitted answer and is skipped. Where there is one, its distance must
        // equal the smallest one that the engine's general projection finds.
        const std::optional<gp_Pnt2d> foot = search.footOf(point);
        if (!foot)
          continue;
        ++found;
        EXPECT_NEAR(surface->Value(foot->X(), foot->Y()).Distance(point),
                    GeomAPI_ProjectPointOnSurf(point, surface).LowerDistance(), 1e-7);
      }
    // The grid has 11 by 9 points, so more than half of the 99 need a foot. Without this, a search
    // that finds nothing would pass.
    EXPECT_GT(found, 50);   // the other points lie beyond the ends of the wave
  }
}
