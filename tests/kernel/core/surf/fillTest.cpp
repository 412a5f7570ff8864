// Tests for surfaces through a grid of curves, and for patches in a closed outline.
#include "profiles.h"
#include "shape/splines.h"
#include "surf/network.h"
#include "surf/patch.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomLProp_SLProps.hxx>
#include <Geom_Line.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>
#include <gp_Sphere.hxx>

using namespace kel;
using namespace kel::test;

namespace {

// Checks surfaces laid through a grid of curves and patches that fill a closed outline, with or
// without neighbouring faces to continue. The grid tests sample the result against a known height
// function. The patch tests collect the edges of a hole, pair them with the faces beside them
// where the patch should be smooth, and compare area, height or curvature with the shape expected
// there. Calls to the library mostly run inside guarded, and the Outcome it returns is checked for
// its status before its shapes are used.
double hill(double x, double y)
{
  return std::sin(x / 3) * std::cos(y / 4);
}

// Returns a curve on the surface of the hill, above the line between both points.
TopoDS_Wire over(gp_Pnt from, gp_Pnt to)
{
  // The array counts from 1, so the 41 points that divide the way into 40 equal steps go to the
  // indices 1 to 41.
  Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 41);
  for (int i = 0; i <= 40; ++i)
  {
    const gp_XYZ at = from.XYZ() * (1 - i / 40.0) + to.XYZ() * (i / 40.0);
    // The height of both given points is replaced by that of the hill, so callers may leave z at
    // 0.
    points->SetValue(i + 1, gp_Pnt(at.X(), at.Y(), hill(at.X(), at.Y())));
  }
  GeomAPI_Interpolate curve(points, false, 1e-9);
  // The interpolation is computed here, and its curve can be read only afterwards.
  curve.Perform();
  return TopoDS::Wire(wireOf({edgeAlong(curve.Curve(), 0, curve.Curve()->LastParameter())}).shape);
}

}   // namespace

TEST(Network, PassesAllItsCurves)
{
  std::vector<TopoDS_Wire> along, across;
  for (const double at : {0., 3., 7., 10.})
  {
    along.push_back(over({0, at, 0}, {10, at, 0}));
    // The curve at x = 3 runs backwards, and the swap below puts two curves out of order.
    across.push_back(at == 3 ? over({at, 10, 0}, {at, 0, 0}) : over({at, 0, 0}, {at, 10, 0}));
  }
  std::swap(across[0], across[2]);   // neither order nor direction matters
  const Outcome surface = guarded("networkLoft", [&] { return surfaceThroughGrid(along, across); });
  ASSERT_EQ(surface.status, Velt::Ok) << surface.why;
  const BRepAdaptor_Surface face(TopoDS::Face(surface.made.front().what));
  double worst = 0;
  for (int i = 0; i <= 40; ++i)
    for (const double v : {0., 0.3, 0.7, 1.})
    {
      const gp_Pnt point = face.Value(i / 40.0, v);
      // The hill is evaluated at the x and y of the sampled point, so it does not matter how the
      // surface spreads its parameters.
      worst = std::max(worst, std::abs(point.Z() - hill(point.X(), point.Y())));
    }
  EXPECT_LT(worst, 1e-3);
  EXPECT_EQ(surface.made[1].role, Role::border);
  EXPECT_LT(boxOf(surface.made[1].what).CornerMax().Y(), 0.01) << "the first border lies on the first curve";

  // A single curve in one direction does not make a grid.
  EXPECT_EQ(surfaceThroughGrid({along[0]}, across).status, Velt::InvalidInput);
  const auto line = [](const gp_Pnt& from, const gp_Pnt& to) { return TopoDS::Wire(polygon({from, to}, false)); };
  // At the corner (9, 4512009) one line ends at z = 0 and the other at z = 2, so they miss by 2.
  // The message must show the coordinate in full: with the usual six digits of a stream, 4512009
  // would become 4.51201e+06.
  const double far = 4512000;
  EXPECT_EQ(surfaceThroughGrid({line({0, far, 0}, {9, far, 0}), line({0, far + 9, 0}, {9, far + 9, 0})},
                               {line({0, far, 0}, {0, far + 9, 0}), line({9, far, 0}, {9, far + 9, 2})})
              .why,
            "two curves miss each other by 2 near (9, 4512009, 0)");
}

// Lines over a saddle: the surface between them needs only one span from line to line.
TEST(Network, HasNoMorePolesThanItsShapeNeeds)
{
  std::vector<TopoDS_Wire> along, across;
  for (const double at : {0., 3., 7., 10.})
  {
    // The line at y = at climbs from 0 to at over a length of 10, so its height is x * y / 10. The
    // lines in the other direction follow the same formula, so they meet at the same heights.
    along.push_back(TopoDS::Wire(polygon({{0, at, 0}, {10, at, at}}, false)));
    across.push_back(TopoDS::Wire(polygon({{at, 0, 0}, {at, 10, at}}, false)));
  }
  const Outcome saddle = guarded("networkLoft", [&] { return surfaceThroughGrid(along, across); });
  ASSERT_EQ(saddle.status, Velt::Ok) << saddle.why;
  const BRepAdaptor_Surface face(TopoDS::Face(saddle.made.front().what));
  // 36 is 6 * 6. Four lines leave three spans between them, and a cubic spline with three spans
  // and simple inner knots has 3 + 3 = 6 poles.
  EXPECT_EQ(face.NbUPoles() * face.NbVPoles(), 36);
  const gp_Pnt middle = face.Value(0.5, 0.5);
  EXPECT_NEAR(middle.Z(), middle.X() * middle.Y() / 10, 1e-9);
}

TEST(Patch, FillsFlatCurvedAndSmoothBoundaries)
{
  // The second member stays empty: these borders have no neighbouring face, so the patch only has
  // to meet the edges.
  const auto bordersOf = [](const TopoDS_Shape& shape) {
    std::vector<PatchBorder> borders;
    for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
      borders.push_back({TopoDS::Edge(edge), {}});
    return borders;
  };
  std::vector<PatchBorder> square = bordersOf(rectangle(4, 4));
  // The sides of an outline may come in any order, so two of them are swapped.
  std::swap(square[0], square[2]);
  const Outcome flat = patch(square, {});
  ASSERT_EQ(flat.status, Velt::Ok) << flat.why;
  EXPECT_NEAR(areaOf(flat.shape), 16, 1e-9);

  // A saddle over a square: two corners up, two down. A ruled surface of known area is close to it.
  const Outcome saddle = guarded("patch", [&] {
    return patch(bordersOf(polygon({{0, 0, 0}, {4, 0, 1}, {4, 4, 0}, {0, 4, 1}})), {});
  });
  ASSERT_EQ(saddle.status, Velt::Ok) << saddle.why;
  // A surface that is not flat has a larger area than the square below it. The ruled surface with
  // these corners measures about 16.33, which lies between both limits.
  EXPECT_GT(areaOf(saddle.shape), 16);
  EXPECT_LT(areaOf(saddle.shape), 16.6);

  // The top of a sphere was cut off. A patch tangent to the rest must restore the height of the dome.
  const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(5).Shape();
  const TopoDS_Shape rest = BRepAlgoAPI_Cut(ball, BRepPrimAPI_MakeBox(gp_Pnt(-2, -2, 0), 4, 4, 9).Shape()).Shape();
  std::vector<PatchBorder> hole;
  // The cut also leaves flat walls that share the same edges. Only the spherical face gives the
  // slope that the patch should continue. The rim of the hole lies between z = 4.12 at its corners
  // and z = 4.58 in the middle of its sides, which the limits 3 and 4.9 enclose.
  for (const TopoDS_Shape& face : entitiesOf(rest, TopAbs_FACE))
    if (BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Sphere)
      for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        if (const Bnd_Box box = boxOf(edge.Current()); box.CornerMin().Z() > 3 && box.CornerMax().Z() < 4.9)
          hole.push_back({TopoDS::Edge(edge.Current()), {{TopoDS::Edge(edge.Current()), TopoDS::Face(face)}}});
  // The hole has four sides, but the seam of the sphere may split one of them into two edges.
  ASSERT_GE(hole.size(), 4u);
  const Outcome dome = guarded("patch", [&] { return patch(hole, {}); });
  ASSERT_EQ(dome.status, Velt::Ok) << dome.why;
  EXPECT_NEAR(boxOf(dome.shape).CornerMax().Z(), 5, 0.3);

  // Without one of its sides the outline is no longer closed.
  square.pop_back();
  EXPECT_EQ(patch(square, {}).status, Velt::InvalidInput) << "open";
  EXPECT_EQ(patch({}, {}).status, Velt::InvalidInput);
}

// A patch for a hole in a sphere must restore the sphere, including its curvature.
TEST(Patch, ContinuesTheCurvature)
{
  const TopoDS_Shape rest =
    BRepAlgoAPI_Cut(BRepPrimAPI_MakeSphere(5).Shape(), BRepPrimAPI_MakeCylinder(2, 9).Shape()).Shape();
  std::vector<PatchBorder> hole;
  // The rim of the hole lies at a height of sqrt(25 - 4), about 4.58. The other edges of the
  // spherical face, such as its seam, reach lower than 4 and are left out.
  for (const TopoDS_Shape& face : entitiesOf(rest, TopAbs_FACE))
    if (BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Sphere)
      for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        if (boxOf(edge.Current()).CornerMin().Z() > 4)
          hole.push_back({TopoDS::Edge(edge.Current()), {{TopoDS::Edge(edge.Current()), TopoDS::Face(face)}}});
  for (const bool withCurvature : {false, true})
  {
    const Outcome cap = guarded("patch", [&] { return patch(hole, {{}, {}, 0.5, withCurvature}); });
    ASSERT_EQ(cap.status, Velt::Ok) << cap.why;
    const TopoDS_Face face = TopoDS::Face(cap.made.front().what);
    // A sphere gives 1 for both extremes, so the start values 2 and 0 are certain to be replaced
    // by the first sample.
    double worst = 0, flattest = 2, sharpest = 0;
    for (const double away : {0., 0.5, 1., 1.5, 1.9, 1.999})   // distance from the axis
    {
      // This point lies on the sphere of radius 5 at the given distance from the axis. The
      // distances end at 1.999, just inside the rim at 2, where a poor transition would show.
      const gp_Pnt there(away * std::cos(1), away * std::sin(1), std::sqrt(25 - away * away));
      // The parameters of the patch are not known in advance, so the nearest point on it provides
      // them.
      GeomAPI_ProjectPointOnSurf nearest(there, BRep_Tool::Surface(face));
      worst = std::max(worst, nearest.LowerDistance());
      double u, v;
      nearest.LowerDistanceParameters(u, v);
      GeomLProp_SLProps bend(BRep_Tool::Surface(face), u, v, 2, 1e-9);
      // The mean curvature of the sphere is 1 / 5, hence the factor 5. Its sign depends on the way
      // the surface faces, so only the size counts.
      flattest = std::min(flattest, 5 * std::abs(bend.MeanCurvature()));
      sharpest = std::max(sharpest, 5 * std::abs(bend.MeanCurvature()));
    }
    EXPECT_LT(worst, 1e-5);
    EXPECT_NEAR(flattest, 1, 1e-3);
    EXPECT_NEAR(sharpest, 1, 1e-3);
  }
}

TEST(Patch, IsTangentToWalls)
{
  // Flat ends have no height, so the limit of 1 leaves only the walls. The limit of 4.9 then keeps
  // their upper edges and drops seams and vertical edges, which start at the bottom.
  const auto rimOf = [](const TopoDS_Shape& body) {
    std::vector<PatchBorder> rim;
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (const Bnd_Box wall = boxOf(face); wall.CornerMax().Z() - wall.CornerMin().Z() > 1)
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
          if (boxOf(edge.Current()).CornerMin().Z() > 4.9)
            rim.push_back({TopoDS::Edge(edge.Current()), {{TopoDS::Edge(edge.Current()), TopoDS::Face(face)}}});
    return rim;
  };
  const auto filled = [&](const TopoDS_Shape& body, const PatchInside& inside) {
    return guarded("patch", [&] { return patch(rimOf(body), inside); });
  };
  const TopoDS_Shape tube = BRepPrimAPI_MakeCylinder(2, 5).Shape(), cube = BRepPrimAPI_MakeBox(4, 4, 5).Shape();
  // Spherical caps: a half sphere on a tube, and a smaller cap on a cone with walls inclined by 45 degrees.
  const double wide = 2 * std::sqrt(2);
  // The cone narrows from 7 to 2 over a height of 5, which makes 45 degrees. A sphere tangent to
  // it there has the radius 2 / sin(45 degrees) = 2 * sqrt(2).
  const Outcome dome = filled(tube, {}), cap = filled(BRepPrimAPI_MakeCone(7, 2, 5).Shape(), {});
  ASSERT_EQ(dome.status, Velt::Ok) << dome.why;
  ASSERT_EQ(cap.status, Velt::Ok) << cap.why;
  EXPECT_NEAR(areaOf(dome.shape), 8 * pi, 0.01);
  // The area of a spherical cap is 2 * pi * radius * height. The radius is about 2.83 and the
  // height 2.83 - 2 = 0.83, which gives about 14.7. The half sphere on the tube has 2 * pi * 4 = 8
  // * pi.
  EXPECT_NEAR(areaOf(cap.shape), 2 * pi * wide * (wide - 2), 0.01);

  double before = 0;
  for (const double bulge : {0., 0.5, 1., 3.})
  {
    const Outcome higher = filled(tube, {{}, {}, bulge});
    ASSERT_EQ(higher.status, Velt::Ok) << higher.why;
    // A larger bulge has to raise the patch noticeably: the area grows by more than 5 from one
    // value to the next.
    EXPECT_GT(areaOf(higher.shape), before + 5);
    before = areaOf(higher.shape);
  }
  EXPECT_EQ(filled(cube, {}).status, Velt::KernelFailure) << "no surface is upright along both sides of a corner";
  EXPECT_EQ(filled(tube, {{}, {}, std::nan("")}).status, Velt::InvalidInput);
}

// Closes the hole that a branch has left in a pipe. The seam of the pipe may cross the hole, and the slope of the
// neighbouring surface changes around it.
TEST(Patch, ClosesTheHoleOfABranch)
{
  for (const double turn : {0.0, 0.5, M_PI})
    for (const double radius : {1.0, 2.0, 4.5})
    {
      SCOPED_TRACE(turn);
      SCOPED_TRACE(radius);
      // The third direction places the seam of the pipe. At 0 it passes through the middle of the
      // hole. At 0.5 it lies at y = 5 * sin(0.5), about 2.4, which only the hole of radius 4.5
      // reaches. At pi it is on the far side.
      const gp_Ax2 axes({0, 0, -20}, gp::DZ(), gp_Dir(std::cos(turn), std::sin(turn), 0));
      TopoDS_Shape pipe;
      // Only the curved face is kept, so that the cut below opens a hole in a surface instead of
      // hollowing a solid.
      for (const TopoDS_Shape& face : entitiesOf(BRepPrimAPI_MakeCylinder(axes, 5, 40).Shape(), TopAbs_FACE))
        if (BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Cylinder)
          pipe = face;
      // The branch starts on the axis of the pipe and leaves along x, so it pierces one side only.
      // With radius 4.5 the hole reaches about 64 degrees around the pipe on either side.
      const TopoDS_Shape branch = BRepPrimAPI_MakeCylinder(gp_Ax2({}, gp::DX()), radius, 15).Shape();
      const TopoDS_Shape rest = BRepAlgoAPI_Cut(pipe, branch).Shape();
      std::vector<PatchBorder> hole;
      // The edges of the hole stay within the radius of the branch in height. The ends of the pipe
      // lie at z = -20 and 20, and the remaining parts of the seam extend to them, so both are
      // left out.
      for (const TopoDS_Shape& face : entitiesOf(rest, TopAbs_FACE))
        for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
          if (const Bnd_Box box = boxOf(edge);
              box.CornerMax().Z() < radius + 0.1 && box.CornerMin().Z() > -radius - 0.1)
            hole.push_back({TopoDS::Edge(edge), {{TopoDS::Edge(edge), TopoDS::Face(face)}}});
      for (const bool withCurvature : {false, true})
      {
        const Outcome cover = guarded("patch", [&] { return patch(hole, {{}, {}, 0.5, withCurvature}); });
        ASSERT_EQ(cover.status, Velt::Ok) << cover.why;
        // What the cut has removed is the area that the cover has to restore, here within 2
        // percent.
        const double missing = areaOf(pipe) - areaOf(rest);
        EXPECT_NEAR(areaOf(cover.shape), missing, 0.02 * missing);
      }
    }
}

// The outline is that of a folded strip. The patch must have the fold, too, instead of smoothing it out.
TEST(Patch, KeepsCornersOfItsBoundary)
{
  std::vector<PatchBorder> borders;
  for (const TopoDS_Shape& edge :
       entitiesOf(polygon({{0, 0, 0}, {0, 0, 9}, {4, 0, 13}, {4, 2, 13}, {0, 2, 9}, {0, 2, 0}}), TopAbs_EDGE))
    borders.push_back({TopoDS::Edge(edge), {}});
  const Outcome strip = guarded("patch", [&] { return patch(borders); });
  ASSERT_EQ(strip.status, Velt::Ok) << strip.why;
  // The upright part measures 9 * 2 = 18. The inclined one has the length 4 * sqrt(2) and the
  // width 2, which adds 8 * sqrt(2). A rounded fold would miss this sum.
  EXPECT_NEAR(areaOf(strip.shape), 18 + 8 * std::sqrt(2), 1e-9);
}

// While one side rises evenly, the area of the patch must grow evenly, too. With straight sides beside it, the patch is a part of a
// cylinder.
TEST(Patch, FollowsASideThatRises)
{
  const auto patchOver = [](const TopoDS_Edge(&sides)[4]) {
    const Outcome made = guarded("patch", [&] {
      return patch({{sides[0], {}}, {sides[1], {}}, {sides[2], {}}, {sides[3], {}}});
    });
    EXPECT_EQ(made.status, Velt::Ok) << made.why;
    return areaOf(made.shape);
  };
  // The arc passes through a point above the middle of the chord, so height is the rise of the arc
  // and not its radius.
  const auto arc = [](const gp_Pnt& from, const gp_Pnt& to, double height) {
    const gp_Pnt top = gp_Pnt((from.XYZ() + to.XYZ()) / 2).Translated(gp_Vec(0, 0, height));
    return edgeAlong(GC_MakeArcOfCircle(from, top, to).Value());
  };
  const gp_Pnt a(0, 0, 0), b(10, 0, 0), c(10, 8, 0), d(0, 8, 0);
  std::vector<double> areas;
  for (double height = 1; height < 10; height += 0.5)
  {
    // Only the side from d to c changes. The other three keep a rise of 1.
    areas.push_back(patchOver({arc(a, b, 1), arc(b, c, 1), arc(d, c, height), arc(a, d, 1)}));
    // An arc over a chord of 10 with rise h has the radius h / 2 + 12.5 / h and the angle 4 *
    // atan(h / 5). For h = 5 this gives 2.5 + 2.5 = 5 and pi, a half circle, and the area 8 * 5 *
    // pi.
    const double radius = height / 2 + 12.5 / height, angle = 4 * std::atan(height / 5);
    EXPECT_NEAR(patchOver({arc(a, b, height), edgeAlong(new Geom_Line(b, gp::DY()), 0, 8), arc(d, c, height),
                           edgeAlong(new Geom_Line(a, gp::DY()), 0, 8)}),
                8 * radius * angle, 1e-4);
  }
  // Compares the growth in successive steps. A sudden change to another shape at some height would
  // show as a jump. The loop leaves out the first and last areas, which lack a neighbour on one
  // side.
  for (size_t i = 1; i + 1 < areas.size(); ++i)
    EXPECT_NEAR(areas[i + 1] - areas[i], areas[i] - areas[i - 1], 1) << i;
}

TEST(Patch, StaysBetweenTwoBordersAtAnAngle)
{
  for (const double angle : {0.02, 0.17, 1.0})
  {
    gp_Trsf turn;
    turn.SetRotation(gp::OX(), angle);
    // Half of this circle stays flat and the other half is turned about the x axis, so the two
    // borders meet at (3, 0, 0) and (-3, 0, 0).
    const Handle(Geom_Curve) ring = new Geom_Circle(gp_Ax2(), 3);
    const auto turned = Handle(Geom_Curve)::DownCast(ring->Transformed(turn));
    const Outcome between = guarded("patch", [&] {
      return patch({{edgeAlong(ring, 0, pi), {}}, {edgeAlong(turned, pi, 2 * pi), {}}});
    });
    ASSERT_EQ(between.status, Velt::Ok) << between.why;
    // Two flat half discs joined along the x axis have the area 9 * pi, and a good patch needs no
    // more. Seen at a right angle to the plane midway between them, the outline encloses 9 * pi *
    // cos(angle / 2), and no surface within it can be smaller. For an angle of 1 the limits are
    // about 28.3 and 24.8.
    EXPECT_LE(areaOf(between.shape), 9 * pi + 1e-6);
    EXPECT_GT(areaOf(between.shape), 9 * pi * std::cos(angle / 2) - 1e-3);
  }
}

// Many patches are possible around more than half of a cylinder. The choice must not depend on pose or size.
TEST(Patch, DependsOnItsBoundaryAlone)
{
  // An angle of 4 is about 229 degrees, more than half of the way around.
  const double angle = 4, radius = 6, height = 14;
  const auto areaIn = [&](const gp_Trsf& pose) {
    const gp_Pnt start(radius, 0, 0), end(radius * std::cos(angle), radius * std::sin(angle), 0);
    const Handle(Geom_Curve) low = new Geom_Circle(gp_Ax2(), radius),
                             high = new Geom_Circle(gp_Ax2({0, 0, height}, gp::DZ()), radius);
    std::vector<PatchBorder> borders;
    for (const TopoDS_Edge& edge : {edgeAlong(low, 0, angle), edgeAlong(new Geom_Line(end, gp::DZ()), 0, height),
                                    edgeAlong(high, 0, angle), edgeAlong(new Geom_Line(start, gp::DZ()), 0, height)})
      borders.push_back({TopoDS::Edge(BRepBuilderAPI_Transform(edge, pose, true).Shape()), {}});
    const Outcome made = guarded("patch", [&] { return patch(borders, {}); });
    EXPECT_EQ(made.status, Velt::Ok) << made.why;
    // Scaling multiplies areas by the square of its factor, for 25.4 by about 645, so dividing by
    // it makes the poses comparable.
    return areaOf(made.shape) / std::pow(pose.ScaleFactor(), 2);
  };
  // The untransformed outline serves as the reference. No particular area is demanded, only that
  // the other poses give the same one.
  const double area = areaIn({});
  gp_Trsf turn, scale;
  turn.SetRotation(gp_Ax1({}, gp_Dir(1, 2, 3)), 0.7);
  scale.SetScaleFactor(25.4);
  EXPECT_NEAR(areaIn(turn) / area, 1, 1e-5);
  EXPECT_NEAR(areaIn(scale) / area, 1, 1e-5);
}
