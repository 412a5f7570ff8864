// Tests for trimming sheets. The pieces must not depend on position or unit.
#include "../measure/drilled.h"
#include "profiles.h"

#include "costs.h"
#include "surf/trim.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Geom_BSplineCurve.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <gp_Elips.hxx>

using namespace kel;
using namespace kel::test;

namespace {

// Returns a drop-shaped curve with one corner. It reaches beyond a box of side 2.
TopoDS_Shape drop()
{
  // The index i % 6 makes the last point equal the first, (0.2, 0, 9). As the spline is not
  // periodic, its ends meet there in the corner. At i = 3 the reach is 1.2, so the curve passes
  // the box wall at x = -1.
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 7);
  for (int i = 0; i < 7; ++i)
  {
    const double turn = i % 6 * pi / 3, reach = std::sin(turn / 2) + 0.2;
    points->SetValue(i + 1, {reach * std::cos(turn), reach * std::sin(turn) / 2, 9});
  }
  GeomAPI_Interpolate spline(points, false, 1e-9);
  spline.Perform();
  return wireOf({edgeAlong(spline.Curve(), spline.Curve()->FirstParameter(), spline.Curve()->LastParameter())}).shape;
}

gp_Trsf movedBy(const gp_Vec& way)
{
  gp_Trsf move;
  move.SetTranslation(way);
  return move;
}

gp_Trsf scaledBy(double factor)
{
  gp_Trsf scale;
  scale.SetScaleFactor(factor);
  return scale;
}

}   // namespace

TEST(CutApart, IsTheSameFarAwayAndInOtherUnits)
{
  const struct
  {
    TopoDS_Shape sheet, curve;
    size_t pieces;
  } cases[] = {
    {BRepPrimAPI_MakeSphere(1.5).Shell(), polygon({{-1, -0.5, 9}, {1, -0.5, 9}, {1, 0.5, 9}, {-1, 0.5, 9}}), 3},
    {BRepPrimAPI_MakeBox(gp_Pnt(-1, -1, -1), 2, 2, 2).Shell(), drop(), 2},
    // Only the corners of the rectangle reach beyond the hole of the torus. There the surface of the torus is vertical.
    {BRepPrimAPI_MakeTorus(2.5, 1.5).Shell(), polygon({{-1, -0.5, 9}, {1, -0.5, 9}, {1, 0.5, 9}, {-1, 0.5, 9}}), 5},
  };
  for (const auto& one : cases)
  {
    double first = 0;
    // The unmoved place has to come first, since its area becomes the reference for the others.
    for (const gp_Trsf& place : {gp_Trsf(), movedBy({1e6, 1e6, 0}), scaledBy(1e-3), scaledBy(25.4), scaledBy(1000)})
    {
      // The flag true writes the move into the geometry itself, so the coordinates really become
      // large or small instead of staying behind a location.
      const TopoDS_Shape sheet = BRepBuilderAPI_Transform(one.sheet, place, true).Shape(),
                         curve = BRepBuilderAPI_Transform(one.curve, place, true).Shape();
      const Outcome inside = guarded("trim", [&] {
        return cutApart(sheet, {{curve, true, {0, 0, -1}}}, [&](const TrimPieces& pieces, const gp_Trsf& there) {
          EXPECT_EQ(pieces.pieces.size(), one.pieces);
          // The product applies place first and there second, which takes the point from the
          // coordinates of the table to those of the pieces. For the sphere it lies close to the
          // bottom, at z = -1.414 for x = -0.5.
          const gp_Pnt below = gp_Pnt(-0.5, 0, -1.4).Transformed(there * place);
          return keepPiecesOnSides(pieces, {pieces.pieces[pieceAt(pieces, below)].bounds.at(0).isOnNormalSide()});
        });
      });
      ASSERT_EQ(inside.status, Velt::Ok) << inside.why;
      // Areas grow with the square of the scale, 645.16 times for 25.4, so they are brought back
      // to the original size.
      const double area = areaOf(inside.shape) / std::pow(place.ScaleFactor(), 2);
      first = first > 0 ? first : area;
      EXPECT_NEAR(area, first, 1e-5 * first);
      // A result that was still the whole sheet would have a steady area too. This limit rules it
      // out.
      EXPECT_LT(area, 0.995 * areaOf(one.sheet));
    }
  }
}

TEST(CutApart, ACurveThatAlsoTouchesWallsCutsTheRest)
{
  // The box reaches 4.5 along x and 3 along y, so the ellipse crosses the walls at x = -4.5 and
  // 4.5 but only touches those at y = -3 and 3.
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(gp_Pnt(-4.5, -3, -4), 9, 6, 8).Shell();
  const TopoDS_Shape ellipse = BRepBuilderAPI_MakeEdge(gp_Elips(gp_Ax2(gp_Pnt(0, 0, 9), gp::DZ()), 5, 3));
  const double across = std::sqrt(1 - 0.9 * 0.9);   // the box cuts the ellipse at 0.9 of its half axis
  // For one end this is the part of the ellipse between x = -4.5 and 4.5, about 45.36. For one
  // wall it is a strip 2.615 wide and 8 high, about 20.92. The box has two of each, in total
  // 132.57.
  const double ends = 2 * 5 * 3 * (0.9 * across + std::asin(0.9)), walls = 2 * 3 * across * 8;
  for (const double angle : {0.0, 0.3, 0.7, 1.1, 1.9, 2.6})
  {
    gp_Trsf turn;
    turn.SetRotation(gp_Ax1({}, gp_Dir(1, 2, 3)), angle);
    const TopoDS_Shape sheet = BRepBuilderAPI_Transform(box, turn, true).Shape(),
                       curve = BRepBuilderAPI_Transform(ellipse, turn, true).Shape();
    const Outcome cut = cutApart(sheet, {{curve, true, gp_Vec(0, 0, -1).Transformed(turn)}},
                                 [&](const TrimPieces& pieces, const gp_Trsf&) {
                                   EXPECT_FALSE(pieces.endsInside[0] || pieces.missesSheet[0]) << angle;
                                   return keepPiecesOnSides(pieces, {false});
                                 });
    ASSERT_EQ(cut.status, Velt::Ok) << cut.why;
    EXPECT_NEAR(areaOf(cut.shape), 2 * (ends + walls), 1e-3) << angle;
  }
}

TEST(CutApart, OfASheetFromAMirrorTheSameSideIsLeftOfACurve)
{
  gp_Trsf mirror;
  mirror.SetMirror(gp_Ax2({}, gp::DX()));   // the box is symmetrical, so it keeps its place
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(gp_Pnt(-1, -1, -1), 2, 2, 2).Shell();
  const auto leftOf = [](const TopoDS_Shape& sheet) {
    // The curve is not mirrored, so the two calls differ only in the sheet.
    return areaOf(cutApart(sheet, {{drop(), true, {0, 0, -1}}}, [](const TrimPieces& pieces, const gp_Trsf&) {
                    return keepPiecesOnSides(pieces, {true});
                  }).shape);
  };
  EXPECT_NEAR(leftOf(BRepBuilderAPI_Transform(box, mirror, true).Shape()), leftOf(box), 1e-6);
}

// The hole cuts the walls along ellipses. The middle of such a cut may be the end of an ellipse's long axis.
TEST(CutApart, AHoleGoesThroughAllWallsOfALeaningTube)
{
  const gp_Vec up(1, -2, 12);
  const gp_Dir across = gp_Vec(gp::DX()).Crossed(up);   // perpendicular to the first wall
  const TopoDS_Shape tube = BRepPrimAPI_MakePrism(polygon({{-6, 0, 0}, {6, 0, 0}, {0, 6, 0}}), up).Shape();
  // The circle lies in the first wall, where it cuts out an area of pi. The direction across
  // points to negative y, away from the other two walls, so the cut must also work against it.
  const TopoDS_Shape curve = circle(1, gp_Ax2(gp_Pnt(up.XYZ() / 2), across));
  const Outcome hole = cutApart(tube, {{curve, true, across}}, [](const TrimPieces& pieces, const gp_Trsf&) {
    return keepPiecesOnSides(pieces, {true});
  });
  ASSERT_EQ(hole.status, Velt::Ok) << hole.why;
  // The other walls stand at about 45 degrees to the hole, which stretches their share to about
  // 1.4 pi.
  EXPECT_GT(areaOf(hole.shape), 2 * pi) << "of the other walls no less than of the first";
  EXPECT_LT(areaOf(hole.shape), 3 * pi);
}

TEST(CutApart, AHoleCostsTheSameAmongMany)
{
  const auto drilling = [](int rows) {
    // Sheet and hole are made once, when drilling is called, so running the returned function
    // repeats only the cut and its checks.
    return [rows, sheet = bodyForm(punched(rows)), hole = circle(0.2, gp_Ax2({1, 1, 0}, gp::DZ()))] {
      const Outcome cut = cutApart(sheet, {{hole, true, {0, 0, -1}}}, [](const TrimPieces& pieces, const gp_Trsf&) {
        EXPECT_EQ(pieces.pieces.size(), 2u);
        return keepPiecesOnSides(pieces, {pieces.pieces[pieceAt(pieces, {2, 1, 0})].bounds.at(0).isOnNormalSide()});
      });
      EXPECT_NEAR(areaOf(cut.shape), rows * rows * (1 - 0.09 * pi) - 0.04 * pi, 1e-6);
    };
  };
  // The larger sheet has 900 cells and the smaller one 9, a hundred times fewer, yet the limit is
  // 12.
  EXPECT_TRUE(takesAtMost(12, drilling(30), drilling(3)));
}

TEST(SeenAt, TakesTheSideTowardsTheViewer)
{
  const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(1.5).Shell();
  for (const gp_Vec& view : {gp_Vec(0, 0, 1), gp_Vec(0, 0, -1), gp_Vec(1, 2, 3), gp_Vec(-3, 1, 2)})
    for (const gp_Vec& way : {gp_Vec(), gp_Vec(3000, -1000, 200)})
    {
      // The line through the centre meets the ball twice, and the point on the side that view
      // points to is wanted. For (1, 2, 3) it lies about (0.401, 0.802, 1.203) from the centre.
      const auto seen = pickedPointOn(ball.Moved(TopLoc_Location(movedBy(way))), gp_Pnt(way.XYZ()), view);
      ASSERT_TRUE(seen);
      EXPECT_LT(seen->Distance(gp_Pnt(way.XYZ()).Translated(view.Normalized() * 1.5)), 1e-6);
    }
}
