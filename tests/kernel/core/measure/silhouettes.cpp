// Tests for the silhouettes of curved faces against values from geometry.
#include "../kernelTest.h"

#include "blend/blends.h"
#include "measure/silhouettes.h"
#include "shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <TopoDS.hxx>

using namespace kel;
using namespace kel::test;

// Builds solids with the modelling kernel, wraps each face in a FacePatch and asks silhouettesOf
// for the curves that a viewer sees there. A viewer is a direction with an optional eye point;
// without the point, the view is parallel. Each piece is a curve with a parameter range, so
// lengths are measured over that range and not over the whole curve. The first test compares
// counts and total lengths with formulas; the later ones check points on a ring, the reach of
// lines on fillets and independence of scale. Blended shapes are used only after their status has
// been asserted.
TEST(Silhouettes, linesWhereFacesTurnAway)
{
  struct Case
  {
    const char* name;
    TopoDS_Shape shape;
    Viewer viewer;
    // Pieces summed over the faces of the body. Outlines that are edges already do not count,
    // which is why a box expects 0.
    size_t count;
    double length;
  };
  // The balls have radius r around the origin, and the eye sits at height d. Rays that graze the
  // ball touch it at radius 2 * sqrt(1 - 4 / 100), about 1.96 instead of 2.
  const double r = 2, d = 10;
  // From a near eye point, the silhouette of a ball is a circle smaller than its equator.
  const double seen = r * std::sqrt(1 - r * r / (d * d));
  const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(r).Shape(), ring = BRepPrimAPI_MakeTorus(5, 1).Shape();
  const TopoDS_Shape cylinder = BRepPrimAPI_MakeCylinder(1, 4).Shape();
  // The box starts at z = 0, so the cut runs exactly along the equator, which is also where the
  // silhouette from above would lie.
  const TopoDS_Shape half =
    engineBoolean(Combine::intersect, ball, BRepPrimAPI_MakeBox(gp_Pnt(-5, -5, 0), gp_Pnt(5, 5, 5)).Shape()).shape;
  // Where the upper half of the torus is missing, edges take the place of the silhouette.
  const TopoDS_Shape notched =
    engineBoolean(Combine::subtract, ring, BRepPrimAPI_MakeBox(gp_Pnt(0, -2, 0), gp_Pnt(9, 2, 9)).Shape()).shape;
  // The notch spans y from -2 to 2 on one side of the ring, so a circle of radius R loses an arc
  // of 2 * R * asin(2 / R). That is about 4.08 for the outer circle of radius 6 and 4.19 for the
  // inner one of radius 4.
  const double notch = 2 * 6 * std::asin(2 / 6.) + 2 * 4 * std::asin(2 / 4.);
  // Mirroring reverses handedness, so this case would fail if the side on which a face has its
  // material were taken from the surface alone. Lengths and counts must stay as they were.
  gp_Trsf mirror;
  mirror.SetMirror(gp::YOZ());
  // With the ball's own axis along (0, 1, 2), the cut at z = 0 is not a line of constant parameter
  // on the surface, yet it still coincides with the silhouette from above.
  const TopoDS_Shape leaning =
    engineBoolean(Combine::intersect, BRepPrimAPI_MakeSphere(gp_Ax2(gp_Pnt(), gp_Dir(0, 1, 2)), r).Shape(),
                  BRepPrimAPI_MakeBox(gp_Pnt(-5, -5, 0), gp_Pnt(5, 5, 5)).Shape())
      .shape;
  // A bore narrower than the steps in which silhouettes are searched.
  const TopoDS_Shape bored =
    engineBoolean(Combine::subtract, ball, BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(), gp_Dir(5, 2, 0)), 0.05, 3).Shape())
      .shape;
  // The bore runs from the centre out through the ball, within the plane of the silhouette. It
  // takes 2 * asin(0.05 / r) out of the great circle and adds two straight lines along its own
  // walls, each sqrt(r * r - 0.05 * 0.05) long, hence 3 pieces. The cone has a slant of sqrt(3 * 3
  // + 4 * 4) = 5, so two lines give 10. Seen from above with a tilt of only 0.1, below its slope
  // of 3 / 4, the cone's whole side faces the viewer and no line remains.
  const Case cases[] = {
    {"ball with a fine bore",
     bored,
     {gp_Vec(0, 0, 1), {}},
     3,
     2 * r * (M_PI - std::asin(0.05 / r)) + 2 * std::sqrt(r * r - 0.05 * 0.05)},
    {"ball", ball, {gp_Vec(1, 2, 3), {}}, 1, 2 * M_PI * r},
    {"ball from the side of its seam", ball, {gp_Vec(1, 0, 0), {}}, 1, 2 * M_PI * r},
    {"ball from above its pole", ball, {gp_Vec(0, 0, 1), {}}, 1, 2 * M_PI * r},
    {"ball through a lens", ball, {gp_Vec(0, 0, 1), gp_Pnt(0, 0, d)}, 1, 2 * M_PI * seen},
    {"ball of splines", BRepBuilderAPI_NurbsConvert(ball, true).Shape(), {gp_Vec(1, 2, 3), {}}, 1, 2 * M_PI * r},
    {"half a ball", half, {gp_Vec(1, 1, 0), {}}, 1, M_PI * r},
    {"half a ball from above", half, {gp_Vec(0, 0, 1), {}}, 0, 0},   // its edge is the outline
    {"half a ball that leans, from above", leaning, {gp_Vec(0, 0, 1), {}}, 0, 0},
    {"cylinder", cylinder, {gp_Vec(1, 0.3, 0.5), {}}, 2, 8},
    {"cylinder from the side of its seam", cylinder, {gp_Vec(0, 1, 0), {}}, 2, 8},
    {"cylinder from above", cylinder, {gp_Vec(0, 0, 1), {}}, 0, 0},
    {"cone", BRepPrimAPI_MakeCone(3, 0, 4).Shape(), {gp_Vec(1, 0.2, 0), {}}, 2, 10},
    {"cone from above", BRepPrimAPI_MakeCone(3, 0, 4).Shape(), {gp_Vec(0.1, 0, 1), {}}, 0, 0},
    {"ring along its axis", ring, {gp_Vec(0, 0, 1), {}}, 2, 2 * M_PI * (6 + 4)},
    {"notched ring", notched, {gp_Vec(0, 0, 1), {}}, 2, 2 * M_PI * (6 + 4) - notch},
    {"notched ring in a mirror",
     BRepBuilderAPI_Transform(notched, mirror).Shape(),
     {gp_Vec(0, 0, 1), {}},
     2,
     2 * M_PI * (6 + 4) - notch},
    {"box", BRepPrimAPI_MakeBox(1, 1, 1).Shape(), {gp_Vec(1, 2, 3), {}}, 0, 0},
  };
  for (const Case& one : cases)
  {
    SCOPED_TRACE(one.name);
    const BodyPtr body = bodyFrom(one.shape);
    size_t count = 0;
    double length = 0;
    for (const Face* face : body->faces)
      for (const CurvePiece& piece : silhouettesOf(FacePatch(face->shape), one.viewer))
      {
        ++count;
        length += GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece.curve, piece.first, piece.last));
      }
    // The count catches lines that are split or found twice, which the total length alone could
    // miss.
    EXPECT_EQ(count, one.count);
    // The 1 in the tolerance leaves some room where the expected length is 0.
    EXPECT_NEAR(length, one.length, 1e-5 * (1 + one.length));
  }
}

TEST(Silhouettes, linesOfARingLieOnIt)
{
  const BodyPtr body = bodyFrom(BRepPrimAPI_MakeTorus(5, 1).Shape());
  const FacePatch patch(body->faces[0]->shape);
  // Seen along X, the normal is square to the view on the top and bottom circles of radius 5 and
  // on two tube circles of radius 1, together 2 * pi * (5 + 5 + 1 + 1) = 24 * pi. Each circle is
  // crossed at two points and falls into two arcs, which makes 8 pieces.
  const struct
  {
    gp_Vec view;
    size_t count;
    double length;   // 0 if there is no formula
  } cases[] = {
    {{1, 0.5, 1}, 2, 0},                                // one closed line outside, one inside
    {{1, 0, 0}, 8, 24 * M_PI},                          // from the side, four circles that cross
    {{std::cos(0.2), std::sin(0.2), 0}, 8, 24 * M_PI}   // the same, beside the seams
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.view.Y());
    double length = 0;
    const std::vector<CurvePiece> pieces = silhouettesOf(patch, {one.view, {}});
    EXPECT_EQ(pieces.size(), one.count);
    for (const CurvePiece& piece : pieces)
    {
      length += GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece.curve, piece.first, piece.last));
      for (int i = 0; i <= 50; ++i)
      {
        const gp_Pnt point = piece.curve->Value(piece.first + (piece.last - piece.first) * i / 50);
        // Leads from the origin to the nearest point of the circle of radius 5 in the middle of
        // the tube. The hole keeps points of the ring at least 4 from the axis, so the vector
        // normalized here is never zero.
        const gp_Vec toAxis(gp_Vec(point.X(), point.Y(), 0).Normalized() * 5);
        const gp_Vec out = gp_Vec(point.XYZ()) - toAxis;
        // The offset from that circle is also the surface normal. For (0, 5, 1) it is (0, 0, 1):
        // length 1 puts the point on the ring, and a zero product with the view puts it on the
        // silhouette.
        EXPECT_NEAR(out.Magnitude(), 1, 1e-3);
        EXPECT_NEAR(out.Dot(one.view.Normalized()), 0, 1e-2);
      }
    }
    if (one.length > 0)
    {
      EXPECT_NEAR(length, one.length, 1e-2);
    }
  }
}

// Where convex and concave edges meet, fillets end in spline surfaces that are hardly wider than their silhouettes. No silhouette
// may run beyond its face.
TEST(Silhouettes, linesOfRoundedCornersStayThere)
{
  const TopoDS_Shape notched = engineBoolean(Combine::subtract, BRepPrimAPI_MakeBox(4, 4, 4).Shape(),
                                             BRepPrimAPI_MakeBox(gp_Pnt(2, 2, 2), gp_Pnt(4, 4, 4)).Shape())
                                 .shape;
  // Edges are picked by their middles, since their order in the shape is not relied on. The last
  // two picks meet at (2, 2, 4), one convex and one concave; the count below makes sure that each
  // middle matched one edge.
  std::vector<EdgeBlend> fillets;
  for (const TopoDS_Shape& edge : entitiesOf(notched, TopAbs_EDGE))
    for (const gp_Pnt& middle : {gp_Pnt(0, 2, 4), gp_Pnt(3, 2, 4), gp_Pnt(2, 2, 3)})
      if (const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
          curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2).Distance(middle) < 1e-6)
        fillets.push_back({TopoDS::Edge(edge), 0.25});
  ASSERT_EQ(fillets.size(), 3u);
  const Outcome rounded = blendEdges(notched, fillets);
  ASSERT_EQ(rounded.status, Velt::Ok);
  // The body is 4 wide and its longest edges measure 4, so a piece of 5 or more must have left its
  // face.
  for (const gp_Vec& view : {gp_Vec(1, 1, 1), gp_Vec(1, 0, 1), gp_Vec(-2, 1, 3)})
    for (const TopoDS_Shape& face : entitiesOf(rounded.shape, TopAbs_FACE))
      for (const CurvePiece& piece : silhouettesOf(FacePatch(TopoDS::Face(face)), {view, {}}))
        EXPECT_LT(GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece.curve, piece.first, piece.last)), 5);
}

TEST(Silhouettes, smallBodiesShowThoseOfLargeOnes)
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(8, 6, 5).Shape();
  std::vector<EdgeBlend> fillets;
  for (const TopoDS_Shape& edge : entitiesOf(box, TopAbs_EDGE))
    fillets.push_back({TopoDS::Edge(edge), 0.3});
  const Outcome rounded = blendEdges(box, fillets);
  ASSERT_EQ(rounded.status, Velt::Ok);
  const double size = 1e-3;   // a drawing in metres of a part measured in millimetres
  gp_Trsf smaller;
  // Scaling about this point takes p to 0.001 * p + 0.999 * centre, so the body ends up near
  // (299700, 199800, 0) and is only 0.008 long. Tolerances that ignore size or distance from the
  // origin would show here.
  smaller.SetScale({3e5, 2e5, 0}, size);   // far from the origin
  const gp_Vec view(-1, 2, 0.05);
  // The eye moves with the body below, while the direction stays, because scaling turns nothing.
  const gp_Pnt eye = gp_Pnt().Translated(view * 20);
  for (const bool isNear : {false, true})
    for (const TopoDS_Shape& face : entitiesOf(rounded.shape, TopAbs_FACE))
    {
      // The point matters only in the near view; otherwise the viewer gets none and the view is
      // parallel.
      const auto lengthOf = [&](const TopoDS_Shape& shape, const gp_Pnt& from) {
        double length = 0;
        for (const CurvePiece& piece :
             silhouettesOf(FacePatch(TopoDS::Face(shape)), {view, isNear ? std::optional(from) : std::nullopt}))
          length += GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece.curve, piece.first, piece.last));
        return length;
      };
      const double length = lengthOf(face, eye);
      // Dividing by the scale brings the small length back to the units of the large face.
      EXPECT_NEAR(lengthOf(BRepBuilderAPI_Transform(face, smaller).Shape(), eye.Transformed(smaller)) / size, length,
                  1e-3 * (1 + length));
    }
}
