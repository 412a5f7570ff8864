// Tests for moving, offsetting, tapering and removing faces, and for moving edges and vertices.
#include "blend/blends.h"
#include "blend/reblend.h"
#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "costs.h"
#include "edit/faceMoves.h"
#include "editTest.h"
#include "guarded.h"
#include "join/cleaning.h"
#include "kelEdit.h"
#include "kelSurf.h"
#include "kernelJournal.h"
#include "offset/offsets.h"
#include "planar.h"
#include "relocation.h"
#include "shape/descent.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "shape/wires.h"
#include "solid/primitives.h"
#include "surf/loft.h"
#include "tree/attribs.h"

#include "../boolean/piles.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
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
#include <GProp_GProps.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// Returns a block with a lower block beside it: 10 x 10 x 10 and 10 x 10 x 4.
TopoDS_Shape step()
{
  return engineBoolean(Combine::subtract, block(20, 10, 10), BRepPrimAPI_MakeBox(gp_Pnt(10, 0, 4), 10, 10, 6).Shape())
    .shape;
}

// The interpolation is periodic, so the four points are given without repeating the first, and the
// outline is smooth where it closes. The face lies in the plane z = 0.
TopoDS_Face splineDisk()
{
  Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 4);
  const double xy[4][2] = {{6, 0}, {0, 4}, {-5, 1}, {0, -4}};
  for (int i = 0; i < 4; ++i)
    points->SetValue(i + 1, gp_Pnt(xy[i][0], xy[i][1], 0));
  GeomAPI_Interpolate spline(points, true, 1e-7);
  spline.Perform();
  return BRepBuilderAPI_MakeFace(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(spline.Curve()).Edge()).Wire());
}

// The outline has no simple area, so the tests that use this column compare with its measured
// volume and not with a formula.
TopoDS_Shape splineColumn()
{
  return BRepPrimAPI_MakePrism(splineDisk(), gp_Vec(0, 0, 10)).Shape();
}

// Returns a column whose outline is a spline with a slight bend where it closes. The spline is made periodic, which treats that
// point as smooth.
TopoDS_Shape leaf()
{
  Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 9);
  // Nine points are needed for eight places, because an interpolation that is not periodic closes
  // only if the last point repeats the first. Odd points are pulled in to 0.7: i = 1 gives about
  // (0.49, 1.48), i = 2 gives (0, 3).
  for (int i = 0; i <= 8; ++i)
    points->SetValue(i + 1, gp_Pnt(std::cos(i * M_PI_4), 3 * std::sin(i * M_PI_4), 0).Scaled({}, i % 2 ? 0.7 : 1));
  GeomAPI_Interpolate spline(points, false, 1e-7);
  spline.Perform();
  spline.Curve()->SetPeriodic();
  const TopoDS_Wire wire = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(spline.Curve()).Edge()).Wire();
  return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(wire).Face(), gp_Vec(0, 0, 2)).Shape();
}

// The face is looked up when the edit runs and not when the case is written, because `check`
// builds the body from the shape only then. A positive distance moves the face along its normal,
// away from the material.
std::function<Status(Body&)> offset(const gp_Dir& normal, double distance)
{
  return [=](Body& body) {
    FACE* face = faceAt(body, normal);
    return VxApp::offsetFaces(&face, 1, distance);
  };
}

std::function<Status(Body&)> move(const gp_Dir& normal, const VxGeMatrix3d& matrix)
{
  return [=](Body& body) {
    FACE* face = faceAt(body, normal);
    return VxApp::moveFaces(&face, 1, matrix);
  };
}

VxGeMatrix3d shift(double x, double y, double z)
{
  return VxGeMatrix3d::translation(VxGeVector3d(x, y, z));
}

// Suits bodies in which the meant face is the first that is not flat, such as the wall of a
// drilled plate's only hole.
std::function<Status(Body&)> moveCurvedFace(const VxGeMatrix3d& matrix)
{
  return [=](Body& body) {
    FACE* face = firstCurvedFace(body);
    return VxApp::moveFaces(&face, 1, matrix);
  };
}

// The option decides what happens to a flat face that no longer fits its moved corner. With 0 it
// is turned as a whole, with 2 it may be divided. Raising one top corner of the 10 x 20 x 30 block
// by 3 gives 6300 and six faces with 0, but 6100 and seven faces with 2.
std::function<Status(Body&)> tweak(std::function<ENTITY*(const Body&)> find, const VxGeMatrix3d& matrix, int option)
{
  return [=](Body& body) {
    const VxDbKel::BodySubentityTweakData record{find(body), matrix, true};
    return VxApp::tweakBodySubentities(&record, 1, option);
  };
}

// These two lookups fit the 10 x 20 x 30 block with one corner at the origin: the middle of its
// top edge at x = 10, and the corner at the far end of that edge.
ENTITY* upperEdge(const Body& body)
{
  return edgeAt(body, gp_Pnt(10, 10, 30));
}
ENTITY* upperCorner(const Body& body)
{
  return vertexAt(body, gp_Pnt(10, 20, 30));
}

}   // namespace

TEST(EditFaces, OffsetAlongTheNormal)
{
  const TopoDS_Shape box = block(10, 20, 30), plate = drilled(block(40, 40, 10), 20, 20, 4);
  // 10 x 10 at the foot, 6 x 6 at the top.
  const TopoDS_Shape frustum = BRepPrimAPI_MakeWedge(10, 10, 10, 2, 2, 8, 8).Shape();
  const TopoDS_Shape cylinder = BRepPrimAPI_MakeCylinder(5, 20).Shape(), cone = BRepPrimAPI_MakeCone(5, 2, 10).Shape();
  // Sixteen holes of radius 3 stand in a grid of four by four, with centres at 10, 20, 30 and 40
  // in both directions. Pushing the side at x = 50 in by 15 puts it at 35, so the column of holes
  // at 40 disappears and twelve holes remain: 6 + 12 = 18 faces.
  TopoDS_Shape sieve = block(50, 50, 10);
  for (int i = 0; i < 16; ++i)
    sieve = drilled(sieve, 10 + 10 * (i % 4), 10 + 10 * (i / 4), 3);
  // The scaled cylinder has radius 10 and height 40. The offset of 2 must still count in the units
  // of the result, which gives a height of 42 and not 44.
  gp_Trsf twice;
  twice.SetScale(gp::Origin(), 2);
  const gp_Dir x = gp::DX(), y = gp::DY(), z = gp::DZ();
  const auto offsetCurvedFace = [](double distance) {
    return [=](Body& body) {
      FACE* face = firstCurvedFace(body);
      return VxApp::offsetFaces(&face, 1, distance);
    };
  };
  // Both faces go into one call, so their common edge has to follow both: 12 x 20 x 32.
  const auto offsetTwo = [](Body& body) {
    FACE* faces[] = {faceAt(body, gp::DX()), faceAt(body, gp::DZ())};
    return VxApp::offsetFaces(faces, 2, 2);
  };
  const double hole = M_PI * 16 * 10;
  // A pyramid with a height of 10 over a square of 10. Offsetting a side by 1 moves it horizontally by `lean`, and the apex becomes
  // an edge.
  const TopoDS_Shape pyramid = makePyramid(10, 5 * std::sqrt(2), 5 * std::sqrt(2), 0, 4).shape;
  // A side runs in by 5 over a height of 10, so its horizontal shift is sqrt(1 + 0.5 * 0.5).
  // Outwards, this adds a strip whose section is a triangle of 50. Inwards, the level where the
  // pyramid was w wide has the area w * (w - lean), and the sum over w from lean to 10 is the
  // volume in the case.
  const double lean = std::sqrt(1.25);
  const auto offsetSide = [](double distance) {
    return [=](Body& body) {
      // The pyramid is centred on the origin along z. Its base therefore lies wholly below zero,
      // and the first face that reaches above zero is a side.
      for (Face* side : body.faces)
        if (boxOf(side->shape).CornerMax().Z() > 0)
        {
          FACE* face = side;
          return VxApp::offsetFaces(&face, 1, distance);
        }
      return Status(Velt::InvalidInput);
    };
  };
  // Raising a corner of the top divides it into two triangles with a valley between them. Extended beyond the offset wall, the
  // upper triangle forms the end of a pyramid that is 100 high.
  const auto belowRaisedCorner = [&](double distance) {
    // The raised corner adds a tetrahedron of 10 * 20 / 2 * 3 / 3 = 100. With the wall at 12 it
    // grows by the factor 1.2 in each direction to 172.8, less the part of 0.8 that would stick
    // out beyond y = 0. With the wall at 8 it shrinks to 51.2.
    return [=](Body& body) {
      const Status raised = tweak(upperCorner, shift(0, 0, 3), 2)(body);
      return raised == Velt::Ok ? offset(gp::DX(), distance)(body) : raised;
    };
  };
  // Returns a block with a spherical dent.
  const auto dented = [](const gp_Pnt& middle, double radius) {
    return engineBoolean(Combine::subtract, block(24, 24, 12), BRepPrimAPI_MakeSphere(middle, radius).Shape()).shape;
  };
  LoftOptions solid;
  solid.solid = true;
  // The three sections are circles of radius 12, 6 and 10, since each corner radius is half of
  // both sides. At the narrowest place the radius is 6, so an offset of -7.2 leads beyond the axis
  // and must be refused.
  const TopoDS_Shape waist =
    loft({{outline({24, 24, 12}, 0), {}}, {outline({12, 12, 6}, 12), {}}, {outline({20, 20, 10}, 24), {}}}, solid)
      .shape;
  // Volume of a cap with height h = 1.25 cut from a ball of radius r = 3.25, which is pi * h * h *
  // (3r - h) / 3. The ball's lowest point is at 9.75 and the lowered top at 11. At the old top the
  // dent is 3.09 wide around x = 3 and breaks through the side, at the new one only 2.56.
  const double restOfDent = M_PI * 1.25 * 1.25 * (3 * 3.25 - 1.25) / 3;
  // Where a case gives no number of faces, it must stay the same. Limits are passed by a small
  // amount: the cone loses 0.3 of radius for each unit of height and would end at about 16.7, so
  // raising its top from 10 to 17 must fail. The frustum would end at 25, so 26 must fail too.
  // Raised by 5 only, its top is 4 x 4. The flat faces that swallow a ball, a rod or a step must
  // also give up the faces of what is gone.
  const EditCase cases[] = {
    {"top of a box", box, offset(z, 3), 200 * 33},
    {"dent that gets shallow", dented({3, 13, 13}, 3.25), offset(z, -1), 24 * 24 * 11 - restOfDent},
    {"dent that vanishes", dented({7, 20, 14}, 2.75), offset(z, -1), 24 * 24 * 11, 6},
    {"down to nothing", box, offset(z, -30), kMustFail},
    {"below the bottom", box, offset(z, -31), kMustFail},
    {"no distance", box, offset(z, 0), kMustFail},
    {"not a number", box, offset(z, NAN), kMustFail},
    {"two neighbours", box, offsetTwo, 12 * 20 * 32},
    {"wall to which a groove is tangent", shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; -column 4 24 x @ 0 4 12")),
     offset(-gp::DY(), -4), 24 * (20 * 12 - 4 * M_PI)},
    {"top with a knob that would grow into a dent",
     shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +ball 2 @ 4 12 11; -ball 3.25 @ 9 12 12")), offset(z, -0.25), kMustFail},
    {"top past a ball and a rod that are sunk in it",
     shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +ball 2 @ 4 12 11; +column 2 10 x @ 10 12 11")), offset(z, -4),
     24 * 24 * 8, 6},
    {"wall below a raised corner", box, belowRaisedCorner(2),
     12 * 20 * 30 + 100 * (std::pow(1.2, 3) - std::pow(0.2, 3)), 7},
    {"wall below a raised corner inwards", box, belowRaisedCorner(-2), 8 * 20 * 30 + 100 * std::pow(0.8, 3), 7},
    {"top of a frustum, which shrinks", frustum, offset(y, 5), 5 * (100 + 16 + 40)},
    {"past the tip of a frustum", frustum, offset(y, 16), kMustFail},
    {"top of a cylinder", cylinder, offset(z, 2), M_PI * 25 * 22},
    {"top of a cylinder that was scaled", transformed(cylinder, twice).shape, offset(z, 2), M_PI * 100 * 42},
    {"top of a cone", cone, offset(z, 2), M_PI * 12 / 3 * (25 + 5 * 1.4 + 1.4 * 1.4)},
    {"past the tip of a cone", cone, offset(z, 7), kMustFail},
    {"side of a pyramid", pyramid, offsetSide(1), 1000 / 3.0 + 50 * lean},
    {"side of a pyramid inwards", pyramid, offsetSide(-1),
     10 * (100 / 3.0 * (1 - std::pow(lean / 10, 3)) - 5 * lean * (1 - lean * lean / 100))},
    {"a ball inside",
     engineBoolean(Combine::subtract, block(24, 24, 12), BRepPrimAPI_MakeSphere(gp_Pnt(4, 16, 5), 3.25).Shape()).shape,
     offsetCurvedFace(0.25), 24 * 24 * 12 - 36 * M_PI},
    {"side of a cylinder", cylinder, offsetCurvedFace(2), M_PI * 49 * 20},
    {"side of a cone of free form", shapeOf(pileFrom("+loft 5 2 4 z @ 0 0 0")), offsetCurvedFace(0.4),
     M_PI * 4 / 3 * (5.5 * 5.5 + 5.5 * 2.5 + 2.5 * 2.5)},
    {"side of a waist past its axis", waist, offsetCurvedFace(-7.2), kMustFail},
    {"top of a cylinder of splines", BRepBuilderAPI_NurbsConvert(cylinder).Shape(), offset(z, 2), M_PI * 25 * 22},
    {"side of a cylinder to its axis", cylinder, offsetCurvedFace(-5), kMustFail},
    {"hole made smaller", plate, offsetCurvedFace(2), 16000 - M_PI * 4 * 10},
    {"hole made smaller over a lump in it",
     engineBoolean(Combine::unite, plate, BRepPrimAPI_MakeBox(gp_Pnt(23, 20, 3), 0.5, 1, 1).Shape()).shape,
     offsetCurvedFace(2), 16000 - M_PI * 4 * 10, 7},
    {"top moved past a hollow",
     engineBoolean(Combine::subtract, block(24, 24, 12), BRepPrimAPI_MakeBox(gp_Pnt(9, 9, 9), 2, 2, 1).Shape()).shape,
     offset(z, -6), 24 * 24 * 6, 6},
    {"top moved past a ball that touches it then",
     engineBoolean(Combine::subtract, block(24, 24, 12), BRepPrimAPI_MakeSphere(gp_Pnt(9, 9, 8), 2).Shape()).shape,
     offset(z, -6), 24 * 24 * 6, 6},
    {"end moved past a boss, below another part",
     shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 3 4 3 @ 18 8 12; +box 3 4 3 @ 18 8 17")), offset(x, -8),
     16 * 24 * 12 + 3 * 4 * 3, 12},
    {"head with a lower rim, pushed down to its stem",
     shapeOf(pileFrom("+box 8 8 8 @ 8 8 0; +box 24 24 4 @ 0 0 8; -box 2 24 2 @ 0 0 10")), offset(z, -6), 8 * 8 * 6, 6},
    {"end pushed through most of the body", shapeOf(pileFrom("+box 24 4 4 @ 0 10 4; +box 4 24 12 @ 12 0 0")),
     offset(x, -16), 4 * 24 * 12 - 4 * 4 * 4 + 8 * 4 * 4, 16},
    {"top of a post pushed through a plate, above a larger one",
     shapeOf(pileFrom("+box 24 24 6 @ 0 0 0; +box 4 4 18 @ 10 10 6; +box 24 24 3 @ 0 0 15")), offset(z, -12),
     24 * 24 * 6 + 4 * 4 * 6 + (24 * 24 - 4 * 4) * 3, 21},
    {"top of a round post through its plate, which is no wider",
     shapeOf(pileFrom("+box 60 20 8 @ 0 0 0; +column 10 20 z @ 30 10 0")), offset(z, -15),
     60 * 20 * 8 - M_PI * 100 * 3},
    {"hole closed", plate, offsetCurvedFace(4), kMustFail},
    {"side of a plate into its hole", plate, offset(x, -20), 8000 - hole / 2, 8},
    {"upper step to the lower one", step(), offset(z, -6), 800, 7},
    {"upper step below the lower one", step(), offset(z, -8), 600, 8},
    {"a side with a notch, around another face in its plane",
     shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; -box 1 6 1 @ 23 18 0; /box 3 4 3 @ 23 8 4")), offset(x, 2),
     26 * 24 * 12 - 6 * 3 - 4 * 3 * 2, 14},
    {"side of a sieve past some of its holes", sieve, offset(x, -15), 35 * 50 * 10 - 12 * M_PI * 9 * 10, 18},
  };
  for (const EditCase& c : cases)
    check(c);
  // The section is the same at each height, so a column of 15 instead of 10 has one and a half
  // times the volume.
  check({"top of a column of any outline", splineColumn(), offset(z, 5), 1.5 * volumeOf(splineColumn())});
}

// A face that is pushed in beyond the whole body bounds nothing any more. This must be refused quickly.
TEST(EditFaces, FacesPushedThroughTheBodyAreRefusedQuickly)
{
  const TopoDS_Shape part = shapeOf(pileFrom("+box 40 40 5 @ 0 0 0; +box 10 10 10 @ 5 5 4"));
  // The outermost upper face is the top of the post at 14. Moved down by 20 it would lie at -6,
  // below the plate. Offsetting and moving are both tried, because each has its own entry point.
  const std::function<Status(Body&)> outs[] = {offset(gp::DZ(), -20),
                                               move(gp::DZ(), VxGeMatrix3d::translation({0, 0, -20}))};
  for (const auto& out : outs)
    EXPECT_TRUE(takesAtMost(
      1, [&] { EXPECT_NE(out(*bodyFrom(part)), Velt::Ok); },
      [&] { EXPECT_EQ(offset(gp::DZ(), 2)(*bodyFrom(part)), Velt::Ok); }));
}

// The top can only move once the fillet is removed. The seams of all the other holes must not be moved first.
TEST(EditFaces, OneRoundedHoleAmongManyDelaysNothing)
{
  Shapes bores;
  // Seven rows of seven bores, with centres from 5 to 65. The division i / 7 has to stay one of
  // integers, as it gives the row. The bores begin below the plate and end above it, so that no
  // face of a tool coincides with a face of the plate.
  for (int i = 0; i < 49; ++i)
    bores.push_back(
      BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(i / 7 * 10 + 5, i % 7 * 10 + 5, -1), gp::DZ()), 3, 7).Shape());
  const TopoDS_Shape sieve = engineBoolean(Combine::subtract, block(70, 70, 5), compoundOf(bores)).shape;
  // The circle begins and ends at the seam, at (8, 5, 5). `edgeAt` compares the middle of the
  // curve's range, which is the opposite point (2, 5, 5).
  const TopoDS_Shape rim = edgeAt(*bodyFrom(sieve), gp_Pnt(2, 5, 5))->shape,
                     rounded = blendEdges(sieve, {{TopoDS::Edge(rim), 1}}).shape;
  // A new body is made for each run, so that a repeated run starts from the same plate and not
  // from one that was already raised.
  const auto raise = [](const TopoDS_Shape& plate) {
    return [&] { EXPECT_EQ(offset(gp::DZ(), 2)(*bodyFrom(plate)), Velt::Ok); };
  };
  EXPECT_TRUE(takesAtMost(5, raise(rounded), raise(sieve)));
}

// The result must not depend on the position of the seam or the poles of the round face under the boss.
TEST(EditFaces, ABossPassesTheSeamBesideIt)
{
  // All three bodies contain the origin, where the bosses begin. The ring is shifted by its own
  // radius of 14, so the middle of its tube passes through that point.
  const TopoDS_Shape column = BRepPrimAPI_MakeCylinder(gp_Ax2({0, 0, -10}, gp::DZ()), 10, 20).Shape(),
                     ball = BRepPrimAPI_MakeSphere(10).Shape(),
                     ring = BRepPrimAPI_MakeTorus(gp_Ax2({-14, 0, 0}, gp::DZ()), 14, 6).Shape();
  // The boss is 15 long and starts inside the body, so only its outer end sticks out. The same
  // function builds the start and the expected result.
  const auto withBoss = [](const TopoDS_Shape& body, const gp_Dir& way, double radius) {
    return engineBoolean(Combine::unite, body, BRepPrimAPI_MakeCylinder(gp_Ax2({}, way), radius, 15).Shape()).shape;
  };
  // `grows` is added to the boss radius of 2. With 1.5 the boss becomes 3.5 wide, with -1.2 it
  // shrinks to 0.8 and uncovers surface that it had hidden, including a pole.
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    gp_Dir way;
    double grows;
  } cases[] = {
    {"over the seam of a column", column, {1, 0.1, 0}, 1.5}, {"to it", column, {1, 0.3, 0}, 1.5},
    {"over the seam of a ball", ball, {1, 0.1, 0}, 1.5},     {"over a pole", ball, {0.1, 0.2, 1}, 1.5},
    {"until a pole comes out", ball, {0.1, 0, -1}, -1.2},    {"the other one", ball, {0, 0.1, 1}, -1.2},
    {"as far as the seam", ball, {1, 0.2, 0.1}, 1.5},        {"on a ring", ring, {0.3, -0.2, 0.9}, 1.5},
    {"where a ring is widest", ring, {1, 0.5, 0.45}, 1.5},
  };
  for (const auto& c : cases)
    check({c.name, withBoss(c.body, c.way, 2),
           [&](Body& body) {
             FACE* boss = nullptr;
             // The boss is the only cylinder with radius 2, as the column has 10. It must be found
             // before the edit, which changes that radius.
             for (Face* face : body.faces)
               if (const BRepAdaptor_Surface surface(TopoDS::Face(face->shape));
                   surface.GetType() == GeomAbs_Cylinder && surface.Cylinder().Radius() == 2)
                 boss = face;
             return VxApp::offsetFaces(&boss, 1, c.grows);
           },
           volumeOf(withBoss(c.body, c.way, 2 + c.grows))});
}

// Offsets a wall whose seam ends at the corner of a rib or touches a hole. The next such feature lies a quarter turn away or less.
TEST(EditFaces, AWallGrowsWithFeaturesAllAround)
{
  // The radius is a parameter, so that the expected hub can be built directly at its final size.
  // The two crossed ribs pass through the column and stick out on four sides, from z = 2 to 10.
  const auto hub = [](const std::string& radius) {
    return shapeOf(pileFrom("+box 40 40 4 @ -20 -20 0; +column " + radius +
                            " 16 z @ 0 0 0; +box 36 2 8 @ -18 -1 2; +box 2 36 8 @ -1 -18 2"));
  };
  const auto pierced = [](double radius) {
    TopoDS_Shape disc = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, -10), gp::DZ()), radius, 20);
    // Eight bores, an eighth of a turn apart, begin 30 away from the axis and run out through the
    // wall. Their floors stay in place when the wall grows from 45 to 46, so each bore only gets
    // deeper.
    for (int i = 0; i < 8; ++i)
    {
      const gp_Vec out(std::cos(i * M_PI / 4), std::sin(i * M_PI / 4), 0);
      disc = engineBoolean(Combine::subtract, disc,
                           BRepPrimAPI_MakeCylinder(gp_Ax2(gp::Origin().Translated(30 * out), out), 3, 60))
               .shape;
    }
    return disc;
  };
  const auto widen = [](Body& body) {
    FACE* wall = firstCurvedFace(body);
    return VxApp::offsetFaces(&wall, 1, 1);
  };
  const auto softHub = [&](const std::string& radius) {
    const TopoDS_Shape body = hub(radius);
    const std::vector<TopoDS_Shape> edges = entitiesOf(body, TopAbs_EDGE);
    // Only the column reaches up to 16. The ribs end at 10 and the plate at 4, so the first edge
    // above 15 is the rim of the column.
    const auto rim =
      std::find_if(edges.begin(), edges.end(), [](const auto& edge) { return boxOf(edge).CornerMin().Z() > 15; });
    return blendEdges(body, {{TopoDS::Edge(*rim), 1}}).shape;
  };
  // The fillet at the rim is curved as well, but it is a torus. The wall is therefore chosen by
  // the type of its surface and not as the first curved face.
  const auto narrow = [](Body& body) {
    FACE* wall = *std::find_if(body.faces.begin(), body.faces.end(), [](const Face* face) {
      return BRepAdaptor_Surface(TopoDS::Face(face->shape)).GetType() == GeomAbs_Cylinder;
    });
    return VxApp::offsetFaces(&wall, 1, -2);
  };
  check({"hub between four ribs", hub("8"), widen, volumeOf(hub("9"))});
  // The fillet on the rim keeps its radius of 1 while the wall goes from 8 to 6. So the result
  // must equal a narrower hub that got the same fillet afterwards.
  check({"by as much as its rim is wide on both sides", softHub("8"), narrow, volumeOf(softHub("6"))});
  check({"disc with eight holes", pierced(45), widen, volumeOf(pierced(46))});
}

TEST(EditFaces, ABossLeavesWhatItTouches)
{
  // The radius of the boss is the only thing that changes between the start and the expected part,
  // so the text for the rest is passed separately.
  const auto part = [](const std::string& boss, const std::string& rest) {
    return shapeOf(pileFrom("+box 40 40 4 @ -20 -20 0; +column " + boss + rest));
  };
  // In both parts the boss of radius 8 just touches something. The first stands at x = -12 and
  // reaches the plate's side at -20. The second is touched by holes of radius 2 whose centres are
  // 10 away. At radius 7 the boss is free of them, and plate becomes visible in the gap.
  const std::string flush = " 16 z @ -12 0 0; -column 3 18 z @ -12 0 -1",
                    hub = " 16 z @ 0 0 0; -column 3 18 z @ 0 0 -1; -column 2 6 z @ 10 0 -1; -column 2 6 z @ 0 10 -1";
  // The bore inside the boss and the small holes are cylinders too, so the radius of 8 identifies
  // the face. The offset of -1 makes it 7.
  const auto shrink = [](Body& body) {
    FACE* boss = nullptr;
    for (Face* face : body.faces)
      if (const BRepAdaptor_Surface surface(TopoDS::Face(face->shape));
          surface.GetType() == GeomAbs_Cylinder && surface.Cylinder().Radius() == 8)
        boss = face;
    return VxApp::offsetFaces(&boss, 1, -1);
  };
  check({"flush with a side", part("8", flush), shrink, volumeOf(part("7", flush))});
  check({"a hub between holes", part("8", hub), shrink, volumeOf(part("7", hub))});
}

TEST(EditFaces, FilletsBesideThemFollow)
{
  // Edges are chosen by their bounding boxes. The edges are read from the body that is passed in,
  // so nested calls can fillet edges that an earlier fillet has made. The order of such calls
  // decides which round runs through and which one ends at it.
  const auto rounded = [](const TopoDS_Shape& body, double radius, std::function<bool(const Bnd_Box&)> isMeant) {
    std::vector<EdgeBlend> fillets;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (isMeant(boxOf(edge)))
        fillets.push_back({TopoDS::Edge(edge), radius});
    return blendEdges(body, fillets).shape;
  };
  const auto every = [](const Bnd_Box&) { return true; };
  // The blocks here are 20 to 40 wide at most across but 30 high where it matters, and edges
  // shortened by fillets are still longer than 25. So this height picks the vertical edges of
  // blocks, posts and pockets, and leaves out those of a plate that is 5 thick.
  const auto upright = [](const Bnd_Box& box) { return box.CornerMax().Z() - box.CornerMin().Z() > 25; };
  const auto upper = [](const Bnd_Box& box) { return box.CornerMin().Z() > 19; };
  const TopoDS_Shape box = block(10, 20, 30), soft = rounded(box, 2, every), column = rounded(box, 3, upright);
  const TopoDS_Shape rimmed = rounded(column, 1, upper),
                     rod = rounded(BRepPrimAPI_MakeCylinder(5, 20).Shape(), 1, upper);
  // Chooses three edges of the front: the vertical one at x = 10 and the two long ones at the
  // bottom and the top. The box of the side at y = 0 contains no more of y than the tolerance.
  const TopoDS_Shape against = rounded(box, 2, [](const Bnd_Box& place) {
    return place.CornerMax().Y() < 1e-3 &&
           (place.CornerMin().X() > 9 || place.CornerMax().X() - place.CornerMin().X() > 9);
  });
  // One edge only, the one at x = 10 and z = 30. Its round of radius 2 ends at x = 8 on the top
  // and at z = 28 on the side, and the next bodies place a hole and a rib exactly there.
  const TopoDS_Shape oneRound =
    rounded(box, 2, [](const Bnd_Box& place) { return place.CornerMin().X() > 9 && place.CornerMin().Z() > 29; });
  // The hole has its axis at x = 8, on the border between the top and the round, so it cuts that
  // border into two edges.
  const TopoDS_Shape drilled =
    engineBoolean(Combine::subtract, oneRound, BRepPrimAPI_MakeCylinder(gp_Ax2({8, 10, -1}, gp::DZ()), 1, 32)).shape;
  // The top of the rib lies at 28, level with the lower end of the round. When the top of the
  // block is raised by 3, the round leaves the rib and a strip of wall appears between them.
  const TopoDS_Shape ribbed =
    engineBoolean(Combine::unite, oneRound, BRepPrimAPI_MakeBox({9, 8, 0}, {16, 12, 28}).Shape()).shape;
  const TopoDS_Shape topped = rounded(box, 2, [](const Bnd_Box& place) { return place.CornerMin().Z() > 29; });
  // The hole of radius 2 stands at (4, 4) and touches the borders of two rounds, at x = 2 and at y
  // = 2, without cutting them.
  const TopoDS_Shape touched =
    engineBoolean(Combine::subtract, topped, BRepPrimAPI_MakeCylinder(gp_Ax2({4, 4, -1}, gp::DZ()), 2, 32)).shape;
  const auto softInside = [&](TopoDS_Shape body) {   // fillets all edges between 5 and 35, the vertical ones first
    const auto isInside = [](const Bnd_Box& place) {
      const gp_Pnt low = place.CornerMin(), high = place.CornerMax();
      return std::min(low.X(), low.Y()) > 5 && std::max(high.X(), high.Y()) < 35;
    };
    body = rounded(body, 2, [&](const Bnd_Box& place) { return isInside(place) && upright(place); });
    // The floor and top edges follow after the vertical ones, so they run around the corners as
    // one chain. The middle of an edge's box tells the two heights apart.
    for (const double height : {5, 35})
      body = rounded(body, 2, [&](const Bnd_Box& place) {
        return isInside(place) && std::abs(place.CornerMin().Z() + place.CornerMax().Z() - 2 * height) < 0.1;
      });
    return body;
  };
  // The pocket has its floor at 5 and is cut one unit beyond the top at 35. `from` sets its wall
  // at x = 10 or 13, and the second is the expected result of pushing that wall by 3.
  const auto withPocket = [&](double from) {
    return softInside(
      engineBoolean(Combine::subtract, block(40, 40, 35), BRepPrimAPI_MakeBox({from, 10, 5}, {30, 30, 36}).Shape())
        .shape);
  };
  const TopoDS_Shape stud =
    engineBoolean(Combine::unite, block(40, 40, 5), BRepPrimAPI_MakeBox({10, 10, 5}, {30, 30, 35}).Shape()).shape;
  const TopoDS_Shape key = softInside(stud);
  // The outer edges of the plate lie at 0 and 40 and are left out. What remains at z = 5 is the
  // outline where a post or a pocket meets the plate.
  const auto foot = [](const Bnd_Box& place) {
    return place.CornerMin().X() > 5 && place.CornerMax().X() < 35 && place.CornerMax().Z() < 6;
  };
  // `footed` has rounds of 2 above and 1 below. In `footFirst` the corners are rounded after the
  // foot. In `flared` the round of 4 at the foot ends at z = 9, so lowering the top from 35 by 26
  // reaches exactly its end, while 28 would cut into it.
  const TopoDS_Shape footed = rounded(rounded(stud, 2, upper), 1, foot),
                     footFirst = rounded(rounded(stud, 1, foot), 2, upright), flared = rounded(stud, 4, foot);
  const TopoDS_Shape bowl = rounded(
    engineBoolean(Combine::subtract, block(40, 40, 35), BRepPrimAPI_MakeBox({10, 10, 5}, {30, 30, 36}).Shape()).shape,
    4, foot);
  const TopoDS_Shape low = shapeOf(pileFrom("+box 40 40 5 @ 0 0 0; +box 10 10 4 @ 20 15 5"));
  // An L-shaped column: a quarter of the square block is cut away. It has one vertical corner that
  // points inwards and five that point outwards, and its rim is rounded over both kinds.
  const TopoDS_Shape corner =
    engineBoolean(Combine::subtract, block(20, 20, 30), BRepPrimAPI_MakeBox({10, 10, -1}, {21, 21, 31}).Shape()).shape;
  const TopoDS_Shape angle = rounded(rounded(corner, 1, upright), 1, upper);
  // Both the outer rim and the rim of the trough get a round of 1.5. A wall of 5 lies between them
  // at the end.
  const TopoDS_Shape trough = rounded(shapeOf(pileFrom("+box 40 15 30 @ 0 0 0; -box 30 5 6 @ 5 5 24")), 1.5,
                                      [](const Bnd_Box& place) { return place.CornerMin().Z() > 29; });
  // Volume with fillets of 2 on all edges, around this flat core.
  const auto softVolume = [](double x, double y, double z) {
    // The rounded block is its core grown by 2 in all directions. That adds 2 on each of six
    // faces, a quarter cylinder along each of twelve edges, and eight corners that make up one
    // ball of radius 2. For the 10 x 20 x 30 block the core is 6 x 16 x 26.
    return x * y * z + 4 * (x * y + y * z + x * z) + 4 * M_PI * (x + y + z) + 32 * M_PI / 3;
  };
  const double cut = 1 - M_PI / 4;   // area between a unit square's corner and the quarter circle inside it
  // Returns what a fillet of 1 removes from the edge of a rod: a unit square revolved about the axis, without the quarter disc
  // inside it.
  const auto rim = [&](double radius) { return 2 * M_PI * (radius * cut - (5.0 / 6 - M_PI / 4)); };
  // The corners of this body are tori whose tube is wider than their ring.
  const BodyPtr shrunk = bodyFrom(rounded(rounded(box, 4, upright), 3, upper));
  // The offset makes the block 8 x 18 x 29 - 1 high and takes 1 off each radius: 4 to 3 at the
  // corners and 3 to 2 around the top. The rings at the corners keep their radius of 1, the
  // difference of the two.
  ASSERT_EQ(VxApp::offsetBody(shrunk.get(), -1), Velt::Ok);
  const auto widen = [](Body& body) {
    FACE* side = firstCurvedFace(body);
    return VxApp::offsetFaces(&side, 1, 1);
  };
  // Offsets the flat face at this coordinate along the axis (1 to 3 for x to z).
  const auto push = [](int axis, double place, double distance) {
    // A flat face across the axis has a box that is thin there, so both its ends must lie within
    // 0.1 of the place. If several faces match, the last one is taken.
    return [=](Body& body) {
      FACE* there = nullptr;
      for (Face* face : body.faces)
        if (const Bnd_Box box = boxOf(face->shape);
            box.CornerMin().Coord(axis) > place - 0.1 && box.CornerMax().Coord(axis) < place + 0.1)
          there = face;
      return VxApp::offsetFaces(&there, 1, distance);
    };
  };
  // The distance counts along the normal. The pocket's or post's wall at x = 10 moves by 3 to 13
  // or 7, depending on where its material is. The rib grows to 29, and above 28 the round recedes
  // from it, so the gap that has to be filled is 8 - sqrt(4 - t * t) wide at height t. The
  // trough's end goes from 35 to 37, where the wall of 3 is just two rounds of 1.5 wide.
  const auto raiseRib = push(3, 28, 1), pushPocket = push(1, 10, 3), widenTrough = push(1, 35, -2);
  const auto removeRounds = [](Body& body) {
    std::vector<FACE*> rounds;
    for (Face* face : body.faces)
      if (!planeOf(face->shape))
        rounds.push_back(face);
    return VxApp::removeFaces(rounds.data(), rounds.size());
  };
  // A round in a vertical corner is tall, while the round around the rim is low. So only the
  // corner rounds are removed, and the rim has to run around sharp corners again.
  const auto removeUpright = [&](Body& body) {
    std::vector<FACE*> rounds;
    for (Face* face : body.faces)
      if (!planeOf(face->shape) && upright(boxOf(face->shape)))
        rounds.push_back(face);
    return VxApp::removeFaces(rounds.data(), rounds.size());
  };
  gp_Trsf aside;
  aside.SetTranslation({50, 0, 0});
  // The second block stands 50 away. Both fronts can thus be pushed in one call, though the rounds
  // beside them need different treatment.
  const TopoDS_Shape two = engineBoolean(Combine::unite, ribbed, transformed(topped, aside).shape).shape;
  // Only faces that lie wholly at y = 0 are taken. One front loses the area of one round corner of
  // radius 2 and the other that of two, which is 3 * 4 = 12 times `cut` for a push of 1.
  const auto pushFronts = [](Body& body) {
    std::vector<FACE*> fronts;
    for (Face* face : body.faces)
      if (boxOf(face->shape).CornerMax().Y() < 1e-3)
        fronts.push_back(face);
    return VxApp::offsetFaces(fronts.data(), fronts.size(), 1);
  };
  // Everything but the base shrinks by 1. The base has its box at z = 0. The walls lean, so a
  // shift of 1 along the normal moves their foot by 1 / cos(draft), and on two opposite sides
  // together by twice that. The radii go from 6 to 5 and from 2 to 1, and the height from 30 to
  // 29.
  const auto shrinkAboveBase = [](Body& body) {
    std::vector<FACE*> others;
    for (Face* face : body.faces)
      if (boxOf(face->shape).CornerMax().Z() > 1e-3)
        others.push_back(face);
    return VxApp::offsetFaces(others.data(), others.size(), -1);
  };
  const auto up = VxGeMatrix3d::translation(VxGeVector3d(0, 0, 3));
  // The side turns about its line at z = 0 and loses a wedge of 20 * 30 * 30 / 2 = 9000 times the
  // tangent. The two rounds of 3 beside it lean along and so are longer by 1 / cos(0.05), while
  // the two at the back stay upright.
  const auto lean = [](Body& body) {
    FACE* side = faceAt(body, gp::DX());
    return VxApp::taperFaces(&side, 1, VxGeVector3d(0, 0, 1), VxGePoint3d(0, 0, 0), 0.05);
  };
  // The cone narrows from 5 at the foot over a height of 20. Taper angles count from the vertical
  // and not from the present slope, so at 0.05 the upper radius is 5 - 20 * tan(0.05), however
  // wide it was before.
  const auto pin = [&](double top) { return rounded(BRepPrimAPI_MakeCone(5, top, 20).Shape(), 1, upper); };
  const auto leanPin = [](Body& body) {
    FACE* side = firstCurvedFace(body);
    return VxApp::taperFaces(&side, 1, VxGeVector3d(0, 0, 1), VxGePoint3d(0, 0, 0), 0.05);
  };
  constexpr double kDraft = M_PI / 180;
  const TopoDS_Shape cover = roundedFrustum(100, 60, 30, kDraft, 8, 2);   // its upper corners are spline surfaces
  // These select the top edge at x = 10, the top edge at y = 0 and the vertical edge between them.
  // In which order they are rounded decides the shape of the corner.
  const auto atWall = [&](const Bnd_Box& place) { return upper(place) && place.CornerMin().X() > 9; };
  const auto atFront = [&](const Bnd_Box& place) { return upper(place) && place.CornerMax().Y() < 1; };
  const auto between = [&](const Bnd_Box& place) {
    return upright(place) && place.CornerMin().X() > 9 && place.CornerMax().Y() < 1;
  };
  const TopoDS_Shape below =
    engineBoolean(Combine::unite, rounded(box, 1.5, atWall), BRepPrimAPI_MakeBox({9, 8, 0}, {16, 12, 28}).Shape())
      .shape;
  // The rim's radius of 2 is larger than the corner's 1, so the rim cannot simply bend around the
  // corner.
  const TopoDS_Shape rimLast = rounded(rounded(box, 1, upright), 2, upper);
  // Here the two rims meet first and the vertical edge is rounded last, which lets the small round
  // run up into the place where the rims meet.
  const TopoDS_Shape cornerLast =
    rounded(rounded(box, 2, [&](const Bnd_Box& place) { return atWall(place) || atFront(place); }), 1, between);
  // The vertical rounds come last and are 2 wide, so they run on over the round of 3 along the
  // top.
  const TopoDS_Shape cornersOver = rounded(rounded(box, 3, atWall), 2, upright);
  const auto atBack = [&](const Bnd_Box& place) { return place.CornerMin().Y() > 19; };
  // The next three steps build one rim between unlike ends. At the back, the corner at x = 0 gets
  // a radius of 3 and the one at x = 10 a radius of 1. The rim between them then gets 2, which is
  // narrower than the one and wider than the other.
  const TopoDS_Shape oneCorner =
    rounded(box, 3, [&](const Bnd_Box& place) { return upright(place) && atBack(place) && place.CornerMax().X() < 1; });
  const TopoDS_Shape otherCorner = rounded(
    oneCorner, 1, [&](const Bnd_Box& place) { return atBack(place) && !upper(place) && place.CornerMax().X() > 9; });
  const TopoDS_Shape runningOut =
    rounded(otherCorner, 2, [&](const Bnd_Box& place) { return atBack(place) && upper(place); });
  // Most expected volumes are the starting volume plus the distance times the area of the section
  // that is carried along. The section of a block's side is 20 * 30 = 600, less r * r * `cut` for
  // each rounded edge that runs along the move. With two rounds of 2 that is 600 - 8 * cut. Where
  // rounds lie at the foot they add material instead.
  const EditCase cases[] = {
    {"all edges round, top up", soft, offset(gp::DZ(), 3), softVolume(6, 16, 29)},
    {"the same moved", soft, move(gp::DZ(), up), softVolume(6, 16, 29)},
    {"top down", soft, offset(gp::DZ(), -3), softVolume(6, 16, 23)},
    {"bottom down", soft, offset(-gp::DZ(), 3), softVolume(6, 16, 29)},
    {"back inwards", soft, offset(-gp::DX(), -1), softVolume(5, 16, 26)},
    {"no room left for the rounds", soft, offset(gp::DZ(), -27), kMustFail},
    {"side between upright rounds", column, offset(gp::DX(), 3), 30 * (13 * 20 - 36 * cut)},
    {"it leans alone", column, lean, 6000 - 9000 * std::tan(0.05) - 540 * cut * (1 + 1 / std::cos(0.05))},
    {"a cone leans on below its round rim", pin(3), leanPin, volumeOf(pin(5 - 20 * std::tan(0.05)))},
    {"rounds that run over others", rimmed, offset(gp::DX(), 3), volumeOf(rimmed) + 3 * 600 - 6 * cut},
    {"top of a rod", rod, offset(gp::DZ(), 3), M_PI * 25 * 23 - rim(5)},
    {"side of a rod", rod, widen, M_PI * 36 * 20 - rim(6)},
    {"rounds whose rings have no hole", shapeOf(*shrunk), offset(gp::DZ(), 3),
     volumeOf(shapeOf(*shrunk)) + 3 * (8 * 18 - 36 * cut)},
    {"rounds that others run against", against, offset(gp::DX(), 3), volumeOf(against) + 3 * (600 - 8 * cut)},
    {"a round whose border a hole divides", drilled, offset(gp::DZ(), 3), volumeOf(drilled) + 3 * (200 - M_PI)},
    {"a round that ends at the top of a rib", ribbed, offset(gp::DZ(), 3), volumeOf(ribbed) + 3 * 200, 13},
    {"the rib goes on up beside it", ribbed, raiseRib, volumeOf(ribbed) + 4 * (6 + 2 - std::sqrt(0.75) - M_PI / 3)},
    {"from below a smaller round past its lower end", below, raiseRib, volumeOf(below) + 4 * 6, 15},
    {"a round that ends at a face stays where it need not go", two, pushFronts, volumeOf(two) + 600 - 12 * cut},
    {"rounds that touch a hole between them", touched, offset(-gp::DX(), 3), volumeOf(touched) + 3 * (600 - 8 * cut),
     11},
    {"top of a key whose foot is as round", key, offset(gp::DZ(), 3), volumeOf(key) + 3 * (400 - 16 * cut)},
    {"side of one whose top and foot are round", footed, pushPocket, volumeOf(footed) + 3 * (600 - 6 * cut)},
    {"side of one whose foot was rounded before its corners", footFirst, pushPocket,
     volumeOf(footFirst) + 3 * (600 + 2 * cut)},
    {"beside corners in and out", angle, offset(-gp::DX(), 3), volumeOf(angle) + 3 * (600 - 2 * cut)},
    {"end of a trough until its rims touch", trough, widenTrough, volumeOf(trough) - 60 - 9 * cut},
    {"side of a pocket as round", withPocket(10), pushPocket, volumeOf(withPocket(13))},
    {"top of a post to the round at its foot", flared, offset(gp::DZ(), -26), volumeOf(flared) - 26 * 400, 11},
    {"below the upper end of that", flared, offset(gp::DZ(), -28), kMustFail},
    {"side of its plate past that", flared, offset(gp::DX(), -8), kMustFail},
    {"side of a plate past a low post and its round", rounded(low, 2, foot), offset(gp::DX(), -30), 10 * 40 * 5, 6},
    {"top around a pocket past the round at its floor", bowl, offset(gp::DZ(), -28), kMustFail},
    {"all its rounds taken away", withPocket(10), removeRounds, 40 * 40 * 35 - 20 * 20 * 30, 11},
    {"corners sharp again below their rim", rimmed, removeUpright, volumeOf(rounded(box, 1, upper)), 10},
    {"the same below a wider one", rimLast, removeUpright, volumeOf(rounded(box, 2, upper)), 10},
    {"beside a rim that was rounded wider than the corners", rimLast, offset(gp::DX(), 3),
     volumeOf(rimLast) + 3 * (600 - 8 * cut)},
    {"beside a corner that was rounded after its rim", cornerLast, offset(gp::DX(), 3),
     volumeOf(cornerLast) + 3 * (600 - 4 * cut)},
    {"beside corners that run on over its rim", cornersOver, offset(gp::DX(), 3),
     volumeOf(cornersOver) + 3 * (600 - 8 * cut)},
    {"beside a free form that runs out in them", runningOut, offset(gp::DY(), 3),
     volumeOf(runningOut) + 3 * (300 - 9 * cut)},
    {"top of a lid with a draft", cover, offset(gp::DZ(), 3), volumeOf(roundedFrustum(100, 60, 33, kDraft, 8, 2))},
    {"a wall of it", cover, offset(gp_Dir(std::cos(kDraft), 0, std::sin(kDraft)), -3),
     volumeOf(roundedFrustum(100 - 3 / std::cos(kDraft), 60, 30, kDraft, 8, 2))},
    {"a lid with tight corners becomes smaller", roundedFrustum(100, 60, 30, kDraft, 6, 2), shrinkAboveBase,
     volumeOf(roundedFrustum(100 - 2 / std::cos(kDraft), 60 - 2 / std::cos(kDraft), 29, kDraft, 5, 1))},
  };
  for (const EditCase& c : cases)
    check(c);

  // Offsets in steps, as while a face is dragged, and the position of a fillet's handle.
  const BodyPtr body = bodyFrom(rounded(box, 2, upright));
  FACE *top = faceAt(*body, gp::DZ()), *side = faceAt(*body, gp::DX());
  // Offsets before `start` and a second `stop` are refused. The steps add up: 1 and 2 bring the
  // side from 10 to 13. The step of -20 in between would turn the block inside out, fails, and
  // must leave the body as the first step made it.
  LOP::OffsetReblend steps(true);
  EXPECT_FALSE(steps.doOffset(1));
  ASSERT_TRUE(steps.start(&side, 1));
  EXPECT_TRUE(steps.doOffset(1));
  EXPECT_FALSE(steps.doOffset(-20));
  EXPECT_TRUE(steps.doOffset(2));
  EXPECT_TRUE(steps.stop(true));
  EXPECT_FALSE(steps.stop(true));
  EXPECT_NEAR(volumeOf(shapeOf(*body)), 30 * (13 * 20 - 16 * cut), 1e-6);

  VxGePoint3d handle;
  VxGeVector3d way;
  // The side is now at 13, so the fillet of radius 2 at this corner has its axis at (11, 18). The
  // handle lies in the middle of the quarter circle, which is 2 * sqrt(0.5) from the axis in x and
  // y. The given point contributes only its height of 12.
  const double half = std::sqrt(0.5);
  for (Face* face : body->faces)
    if (const Bnd_Box place = boxOf(face->shape); place.CornerMin().X() > 10.9 && place.CornerMin().Y() > 17.9)
    {
      const VxGePoint3d near(30, 30, 12);
      ASSERT_EQ(VxApp::getFilletFaceHandle(face, near, handle, VxGeVector3d(-1, 0, 0), way), Velt::Ok);
      EXPECT_TRUE(handle.isEqualTo(VxGePoint3d(11 + 2 * half, 18 + 2 * half, 12)));
      EXPECT_TRUE(way.isEqualTo(VxGeVector3d(-half, -half, 0)));
    }
  // The direction is still zero if the loop has found no fillet. Without this line the test would
  // pass in that case.
  EXPECT_FALSE(way.isZeroLength());
  EXPECT_EQ(VxApp::getFilletFaceHandle(top, handle, handle, way, way), Velt::NotApplicable);
}

// Removing fillets can take seconds, so a refused edit must try it only once.
TEST(EditFaces, ARefusedEditRemovesFilletsOnlyOnce)
{
  // One edge of the block is enough, whichever it is. The loop then goes over all faces, so faces
  // beside the fillet and faces away from it are both covered.
  const TopoDS_Shape box = block(10, 20, 30), edge = entitiesOf(box, TopAbs_EDGE)[9];
  const Outcome rounded = blendEdges(box, {{TopoDS::Edge(edge), 2}});
  for (const TopoDS_Shape& face : entitiesOf(box, TopAbs_FACE))
  {
    int edits = 0;   // attempts with the fillet and without it
    // The face belongs to the sharp block and has to be traced through the history to the rounded
    // one. The callback fails each time, which forces the function through all its ways to make
    // the edit succeed.
    editBesideFillets(rounded.shape, heirsOf(rounded.history, face),
                      [&](const TopoDS_Shape&, const std::vector<TopoDS_Shape>&) {
                        ++edits;
                        return failure("never");
                      });
    EXPECT_LE(edits, 2);
  }
}

// While a dimension is dragged, removing a face fails for the same reason at each value. All attempts after the first must be
// quick.
TEST(EditFaces, RefusedRemovalsAreRemembered)
{
  // Builds a new block with a pocket of 5 x 7 and tries to remove the pocket's floor. The floor is
  // the only face with an area of 35. The journal shows whether the attempt was really made or
  // answered from memory.
  const auto isTriedAnew = [](double width) {
    const BodyPtr body = bodyFrom(engineBoolean(Combine::subtract, block(width, 24, 12),
                                                BRepPrimAPI_MakeBox(gp_Pnt(1, 10, 7), gp_Pnt(6, 17, 12)).Shape())
                                    .shape);
    FACE* const floor = *std::find_if(body->faces.begin(), body->faces.end(),
                                      [](const Face* face) { return std::abs(areaOf(face->shape) - 35) < 1e-6; });
    const auto ways = journalOf([&] { EXPECT_EQ(VxApp::removeFaces(&floor, 1), Velt::KernelFailure); });
    return std::any_of(ways.begin(), ways.end(),
                       [](const std::string& way) { return way.find("> anew") != std::string::npos; });
  };
  modelerTerm();
  EXPECT_TRUE(isTriedAnew(24));
  // The second body is built from scratch and shares nothing with the first. So the refusal must
  // be remembered by what the shape is and not by which object it is. A width of 25 is a different
  // shape and has to be tried.
  EXPECT_FALSE(isTriedAnew(24));
  EXPECT_TRUE(isTriedAnew(25));
  // Ending the modeler drops what was remembered, so the same width is tried again. The call at
  // the start does the same, which keeps earlier tests from influencing the first answer.
  modelerTerm();
  EXPECT_TRUE(isTriedAnew(24));
}

// Fillets around an opening in an inclined wall. Offsetting a face of the opening makes the fillet beside it again, and those at
// its ends. All must keep their colours.
TEST(EditFaces, FilletsMadeAgainKeepTheirColours)
{
  const TopoDS_Shape open = engineBoolean(Combine::subtract, BRepPrimAPI_MakeWedge(30, 30, 40, 24).Shape(),
                                          BRepPrimAPI_MakeBox({5, 5, 20}, {40, 11, 28}).Shape())
                              .shape;
  // The wall leans from x = 30 at y = 0 to 24 at y = 30. The opening therefore meets it between 29
  // and 27.8, and its four rim edges lie inside this box. Their ends are compared one by one, so
  // the long edges into the depth are left out.
  const Bnd_Box mouth({27, 4, 19}, {30, 12, 29});
  std::vector<EdgeBlend> rim;
  for (const TopoDS_Shape& edge : entitiesOf(open, TopAbs_EDGE))
    if (const Bnd_Box place = boxOf(edge); !mouth.IsOut(place.CornerMin()) && !mouth.IsOut(place.CornerMax()))
      rim.push_back({TopoDS::Edge(edge), 1});
  const BodyPtr body = bodyFrom(blendEdges(open, rim).shape);
  // The face at y = 11 is flat across y, so its box is thin there. Each face is painted, which
  // makes a face without colour after the edit one whose origin was lost.
  FACE* ceiling = nullptr;
  for (Face* face : body->faces)
  {
    changeAttribs(*face, [](KelAttribs& attribs) { attribs.color = 1; });
    if (const Bnd_Box place = boxOf(face->shape); place.CornerMin().Y() > 10.9 && place.CornerMax().Y() < 11.1)
      ceiling = face;
  }
  // The normal of this face points into the opening. The distance of -1 moves it away from there,
  // to y = 12, and makes the opening wider.
  ASSERT_EQ(VxApp::offsetFaces(&ceiling, 1, -1), Velt::Ok);
  for (const Face* face : body->faces)
    EXPECT_TRUE(attribsOf(*face).color);
}

TEST(EditFaces, ExtrudedFacesKeepTheirAddress)
{
  // Extrudes the top of the body and merges the result, as it happens when a face is drawn out by
  // hand. A negative height asks for a cut instead of a union.
  const auto draw = [](double height, double taper) {
    return [=](Body& entity) {
      Face* top = faceAt(entity, gp::DZ());
      Create::VxSweeper sweeper;
      sweeper.setDraftAngle(-taper);
      EXPECT_TRUE(sweeper.extrudePlanarFace(top, height));
      BODY *body = &entity, *volume = sweeper.getSweptBody();
      const Status status = VxApp::mergeSweptVolume(body, top, volume, height < 0);
      // A successful merge takes the swept body over and clears the pointer. After a failure the
      // pointer is still set and the body has to be deleted here.
      EXPECT_EQ(!volume, status == Velt::Ok);
      deleteBody(asBody(volume));
      // The pointer to the drawn face must still lead to a living face, since its user goes on
      // holding it.
      EXPECT_TRUE(asFace(top));
      return status;
    };
  };
  const TopoDS_Shape box = block(10, 10, 10), rod = BRepPrimAPI_MakeCylinder(5, 20).Shape();
  // The axes turn the wedge upright, so that its 6 x 6 end is the top at z = 10. A prism of 5 on
  // it holds 36 * 5 = 180, and so does the cut of the same depth.
  const TopoDS_Shape frustum = BRepPrimAPI_MakeWedge(gp_Ax2(gp::Origin(), -gp::DY(), gp::DX()), 10, 10, 10, 2, 2, 8, 8);
  // The four new walls make ten faces of six, even where the walls are upright on a leaning body.
  // With the plain block and the rod the new walls lie in the old ones and are merged. The
  // narrower case shrinks the section from 10 to 8 over 5, as atan(0.2) takes 1 off each side.
  const EditCase cases[] = {
    {"out", box, draw(5, 0), 1500},
    {"in", box, draw(-5, 0), 500},
    {"narrower", box, draw(5, std::atan(0.2)), 1000 + 5 * (100 + 64 + 80) / 3.0, 10},
    {"out of a rod", rod, draw(5, 0), M_PI * 25 * 25},
    {"out of a frustum", frustum, draw(5, 0), 10 * (100 + 36 + 60) / 3.0 + 180, 10},
    {"into a frustum", frustum, draw(-5, 0), 10 * (100 + 36 + 60) / 3.0 - 180, 10},
  };
  for (const EditCase& c : cases)
    check(c);

  const BodyPtr body = bodyFrom(frustum);
  Face* top = faceAt(*body, gp::DZ());
  const NamingId name{7, 1, 0};
  // The face gets a name of its own, from which the walls that are drawn out of it derive theirs.
  changeAttribs(*top, [&](KelAttribs& attribs) {
    attribs.origin.reset();
    attribs.names = {name};
  });
  ASSERT_EQ(draw(5, 0)(*body), Velt::Ok);
  EXPECT_EQ(faceAt(*body, gp::DZ()), top);
  EXPECT_EQ(attribsOf(*top).names, std::vector<NamingId>{name});
  std::set<uint32_t> sides;
  // The first six faces are those of the frustum, which keep their places in the list. Whatever
  // follows was made by the extrusion.
  for (size_t i = 6; i < body->faces.size(); ++i)
  {
    const std::optional<Origin> origin = attribsOf(*body->faces[i]).origin;
    ASSERT_TRUE(origin);
    EXPECT_EQ(origin->role, uint32_t(Role::side));
    EXPECT_EQ(origin->from, std::vector<NamingId>{name});
    sides.insert(origin->index);
  }
  EXPECT_EQ(sides.size(), 4u) << "each is known by its edge of the drawn face";
}

TEST(EditFaces, MovedFacesTakeTheirNeighboursAlong)
{
  const TopoDS_Shape box = block(10, 20, 30), plate = drilled(block(40, 40, 10), 20, 20, 4);
  const gp_Dir z = gp::DZ();
  const double holed = 16000 - M_PI * 160;
  // The axis goes through the middle of the top. One side gains what the other loses, so the
  // volume stays at 6000.
  const VxGeMatrix3d tilt = VxGeMatrix3d::rotation(0.2, VxGeVector3d(0, 1, 0), VxGePoint3d(5, 10, 30));
  const VxGeMatrix3d spin = VxGeMatrix3d::rotation(0.2, VxGeVector3d(0, 0, 1), VxGePoint3d(5, 10, 30));
  const VxGeMatrix3d lean = VxGeMatrix3d::rotation(0.1, VxGeVector3d(1, 1, 0));
  // The pyramid reaches from -4 to 4 along z, and its base has an area of 50.
  const TopoDS_Shape column = leaf(), pyramid = makePyramid(8, 5, 5, 0, 4).shape;
  // A slanted column of 4 x 4 x 7 whose top is shifted by (4, 4). Moving the top by (14, 28, -7.5)
  // takes it below the base at z = 0.
  const TopoDS_Shape leaning =
    BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(gp_Pln(), 0, 4, 0, 4).Face(), gp_Vec(4, 4, 7)).Shape();
  // Distance from the axis to a side of the base: the corners are 5 away, so the sides are 5 /
  // sqrt(2). The side turns about its foot line and the base of 50 stays. The tip goes with it,
  // from 8 above the base to 8 * cos(0.2) + foot * sin(0.2).
  const double foot = std::sqrt(12.5);
  const VxGeMatrix3d aboutFoot = VxGeMatrix3d::rotation(0.2, VxGeVector3d(0, 1, 0), VxGePoint3d(foot, 0, -4));
  // A mirror reverses the handedness of the shape. The normal and the direction of the offset must
  // still point outwards, giving 10 * 20 * 32 = 6400.
  gp_Trsf mirror;
  mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()));
  // Doubles x only. Such a matrix is no rigid motion and must be refused.
  VxGeMatrix3d stretch;
  stretch(0, 0) = 2;
  const auto moveAll = [](Body& body) {
    std::vector<FACE*> faces(body.faces.begin(), body.faces.end());
    return VxApp::moveFaces(faces.data(), faces.size(), shift(1, 2, 3));
  };
  // The rib extends beyond the plate at the side and below. Its top, one of its sides and the bottom of the plate are moved
  // together.
  const TopoDS_Shape ribbed = shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 6 1 4 @ -1 5 -1"));
  // The faces are recognised by a point inside them: the bottom of the plate at z = 0, the top of
  // the rib at 3 and its side at y = 6. The plate's bottom goes down to -2 while the rib's own
  // bottom stays at -1. That leaves a hollow of 5 * 0.5 * 1 under the rib, and outside the plate 1
  // * 0.5 * 2 of the rib remains.
  const auto moveRib = [](Body& body) {
    std::vector<FACE*> faces;
    for (Face* face : body.faces)
      if (const gp_Pnt middle = innerPoint(TopoDS::Face(face->shape))->point;
          std::abs(middle.Z()) < 1e-6 || std::abs(middle.Z() - 3) < 1e-6 || std::abs(middle.Y() - 6) < 1e-6)
        faces.push_back(face);
    return VxApp::moveFaces(faces.data(), faces.size(), shift(0, -0.5, -2));
  };
  // A hole may move along its own axis without any effect, which is why the shift by (5, 3, 2)
  // gives the same volume. Moved by 20, its axis lies in the side at x = 40 and half of it is
  // left, 80 * pi. Moved by 30 it has left the plate, and the edit must fail and not return a
  // solid plate. The leaning wall keeps its section across itself, so its level section grows by 1
  // / cos(0.1).
  const EditCase cases[] = {
    {"up", box, move(z, shift(0, 0, 5)), 7000},
    {"aside, which leans the box", box, move(z, shift(3, 0, 5)), 7000},
    {"tilted about its middle", box, move(z, tilt), 6000},
    {"spun, which would twist the sides", box, move(z, spin), kMustFail},
    {"stretched", box, move(z, stretch), kMustFail},
    {"all faces", box, moveAll, 6000},
    {"past the end of a rib", ribbed, moveRib, 24 * 24 * 14 - 5 * 0.5 + 2 * 0.5, 14},
    {"outwards after a mirror", transformed(box, mirror).shape, offset(z, 2), 6400},
    {"hole aside", plate, moveCurvedFace(shift(5, 0, 0)), holed},
    {"hole aside and along itself", plate, moveCurvedFace(shift(5, 3, 2)), holed},
    {"hole over the border", plate, moveCurvedFace(shift(20, 0, 0)), 16000 - M_PI * 80, 8},
    {"hole out of the plate", plate, moveCurvedFace(shift(30, 0, 0)), kMustFail},
    {"far aside and below the bottom", leaning, move(z, shift(14, 28, -7.5)), kMustFail},
    {"side of a pyramid, which takes the tip along", pyramid, move(gp_Dir(8, 0, foot), aboutFoot),
     50 * (8 * std::cos(0.2) + foot * std::sin(0.2)) / 3},
    {"wall leant between ends that stay", column, moveCurvedFace(lean), volumeOf(column) / std::cos(0.1)},
  };
  for (const EditCase& c : cases)
    check(c);
}

// The lid of a slender cone is moved sideways by more than its width. The plane of the lid then intersects the line of the cone's
// seam also on the far side of the apex.
TEST(EditFaces, TheLidOfASlimConeIsPutBack)
{
  const BodyPtr body = bodyFrom(BRepPrimAPI_MakeCone(gp_Ax2(gp_Pnt(0, 0, -4), gp::DZ()), 3, 0.25, 8).Shape());
  const double volume = volumeOf(shapeOf(*body));
  FACE* lid = faceAt(*body, gp::DZ());
  // The rotation is applied first and then the shift. The lid has a radius of only 0.25, so the
  // shift by 1 carries it well past its own width.
  const VxGeMatrix3d move = shift(0, 1, 0) * VxGeMatrix3d::rotation(0.1, VxGeVector3d(1, 1, 0));
  // The face pointer stays in use for the way back. If the cone had continued on the wrong side of
  // its apex, the inverse would not restore the volume.
  for (const VxGeMatrix3d& way : {move, move.inverse()})
    ASSERT_EQ(VxApp::moveFaces(&lid, 1, way), Velt::Ok);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), volume, 1e-6);
}

// All faces of a rounded column except its base move together. The fillet is tangent to the seam of the side.
TEST(EditFaces, ARoundedColumnSlidesOverItsBase)
{
  // The conversion to splines is part of the case: the engine no longer sees a prism whose walls
  // it could extend by themselves.
  const TopoDS_Shape sharp = BRepBuilderAPI_NurbsConvert(splineColumn());
  std::vector<EdgeBlend> rim;
  for (const TopoDS_Shape& edge : entitiesOf(sharp, TopAbs_EDGE))
    if (boxOf(edge).CornerMin().Z() > 9)
      rim.push_back({TopoDS::Edge(edge), 0.5});
  const TopoDS_Shape column = blendEdges(sharp, rim).shape;
  const auto slide = [](Body& body) {
    std::vector<FACE*> faces;
    for (Face* face : body.faces)
      if (boxOf(face->shape).CornerMax().Z() > 1e-3)
        faces.push_back(face);
    return VxApp::moveFaces(faces.data(), faces.size(), shift(0, -1, -1));
  };
  // Each level of the column keeps its section when it slides sideways. So only the step down by 1
  // counts, and it takes one layer with the area of the disk from the foot.
  check({"column", column, slide, volumeOf(column) - areaOf(splineDisk())});
}

// The end of a curved bar with a spline section is moved on along its bend. In rotated poses, the ends of its curves no longer
// coincide exactly.
TEST(EditFaces, TheEndOfABentBarMovesAlongItsBendInAnyPose)
{
  const gp_Ax1 axis(gp_Pnt(20, 0, 0), gp::DY());
  const TopoDS_Shape bow = BRepPrimAPI_MakeRevol(splineDisk(), axis, 1.0).Shape();
  // The first pose is unturned and serves as the plain case. The others use an axis that is
  // parallel to no coordinate direction, so that all coordinates are rounded.
  for (const double angle : {0., 0.7, 2.})
  {
    gp_Trsf turned;
    turned.SetRotation(gp_Ax1(gp::Origin(), gp_Dir(1, 2, 3)), angle);
    const gp_Ax1 there = axis.Transformed(turned);
    // The section starts at z = 0 with its normal along z and is swept by an angle of 1. The
    // normal of the far end is z turned by the same angle, and then by the pose.
    const gp_Dir out = gp::DZ().Rotated(axis, 1).Transformed(turned);
    // The bar covers an angle of 1 and is moved on by 0.1 about the same axis. The volume of such
    // a body is proportional to its angle, so it grows to 1.1 times.
    const VxGeMatrix3d farther =
      VxGeMatrix3d::rotation(0.1, VxGeVector3d(there.Direction().X(), there.Direction().Y(), there.Direction().Z()),
                             VxGePoint3d(there.Location().X(), there.Location().Y(), there.Location().Z()));
    check({"bow", BRepBuilderAPI_Transform(bow, turned, true).Shape(), move(out, farther), 1.1 * volumeOf(bow)});
  }
}

TEST(EditFaces, FeaturesEditedAsAWhole)
{
  const TopoDS_Shape plate = block(60, 40, 12);
  const auto without = [](const TopoDS_Shape& body, const TopoDS_Shape& tool) {
    return engineBoolean(Combine::subtract, body, tool).shape;
  };
  // A bore along x at half the height of the plate. It starts at -1 and is 62 long, so it passes
  // both ends of the 60.
  const auto bore = [](double y, double radius) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(-1, y, 6), gp::DX()), radius, 62).Shape();
  };
  // Returns the faces inside the box.
  const auto facesIn = [](const Body& body, const Bnd_Box& box) {
    std::vector<FACE*> faces;
    for (Face* face : body.faces)
      if (const Bnd_Box own = boxOf(face->shape); !box.IsOut(own.CornerMin()) && !box.IsOut(own.CornerMax()))
        faces.push_back(face);
    return faces;
  };
  // The faces are picked when the edit runs, from the body as it is then. A face counts only if
  // its whole box lies inside, so the plate's large faces are left out and the feature's own faces
  // are taken together.
  const auto moveIn = [&](const gp_Pnt& low, const gp_Pnt& high, const VxGeMatrix3d& matrix) {
    return [=](Body& body) {
      const std::vector<FACE*> faces = facesIn(body, Bnd_Box(low, high));
      return VxApp::moveFaces(faces.data(), faces.size(), matrix);
    };
  };
  // The normals of a hole or pocket point into the empty space. A negative distance therefore
  // makes it larger: the hole of radius 4 becomes 7 with -3.
  const auto offsetIn = [&](const gp_Pnt& low, const gp_Pnt& high, double distance) {
    return [=](Body& body) {
      const std::vector<FACE*> faces = facesIn(body, Bnd_Box(low, high));
      return VxApp::offsetFaces(faces.data(), faces.size(), distance);
    };
  };
  const TopoDS_Shape slotted = without(plate, BRepPrimAPI_MakeBox(gp_Pnt(51, -1, 6), 4, 42, 7));
  const TopoDS_Shape notched = without(plate, BRepPrimAPI_MakeBox(gp_Pnt(55, 33, -1), 6, 8, 14));
  const TopoDS_Shape pocketed = without(plate, BRepPrimAPI_MakeBox(gp_Pnt(10, 10, 5), 8, 6, 8));
  // The second pocket has the same size and depth. Shifted by 20, the first one coincides with it
  // exactly and one pocket remains. Shifted by 22 it sticks out by 2, so the two together are 10
  // long.
  const TopoDS_Shape twins = without(pocketed, BRepPrimAPI_MakeBox(gp_Pnt(30, 10, 5), 8, 6, 8));
  // The hole goes through the plate from x = 26 to 34. The pocket is moved to 24 to 32 and
  // deepened to 9. The two share 6 x 4 x 9, which must be counted once only.
  const TopoDS_Shape beside = without(pocketed, BRepPrimAPI_MakeBox(gp_Pnt(26, 11, -1), 8, 4, 14));
  const TopoDS_Shape hollow = without(plate, BRepPrimAPI_MakeBox(gp_Pnt(50, 10, 4), 8, 6, 4));
  const TopoDS_Shape crossed = without(drilled(plate, 30, 11, 4), bore(11, 2));
  // The first hole goes through, the second ends at z = 6. Shifted by 17, the first has its axis
  // at 32 and its wall at 35, which is just where the other one begins. They touch in a line and
  // the volume stays.
  const TopoDS_Shape touching =
    shapeOf(pileFrom("+box 60 40 12 @ 0 0 0; -column 3 12 z @ 15 20 0; -column 5 6 z @ 40 20 6"));
  // The knob starts one unit inside the plate and ends at 19, so 7 of it is visible. The later
  // tilt turns the end about its own middle, which leaves that volume as it is.
  const TopoDS_Shape knob =
    engineBoolean(Combine::unite, plate, BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(20, 20, 11), gp::DZ()), 5, 8).Shape())
      .shape;
  // A quarter turn about the middle of the pocket. It is 8 x 6, so the turned one differs from the
  // first, but its volume is the same.
  const auto spin = VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d(0, 0, 1), VxGePoint3d(14, 13, 0));
  const auto tilt = VxGeMatrix3d::rotation(0.2, VxGeVector3d(0, 1, 0), VxGePoint3d(20, 20, 19));
  const double hole = M_PI * 16 * 12, all = 60 * 40 * 12;
  // Fillets the edges at which a knob, a window or a pad meets the top of the plate.
  const auto rounded = [](const TopoDS_Shape& body) {
    const Bnd_Box top({9, 9, 11.5}, {31, 31, 12.5});
    std::vector<EdgeBlend> rim;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (const Bnd_Box own = boxOf(edge); !top.IsOut(own.CornerMin()) && !top.IsOut(own.CornerMax()))
        rim.push_back({TopoDS::Edge(edge), 1});
    return blendEdges(body, rim).shape;
  };
  // These three get a round of 1 where they meet the top of the plate. The round belongs to the
  // feature and has to move along. The window begins at 10, so a shift by -9.5 leaves 0.5 of plate
  // and the round would already pass the border.
  const TopoDS_Shape window = rounded(without(plate, BRepPrimAPI_MakeBox(gp_Pnt(10, 10, -1), 20, 20, 14)));
  const TopoDS_Shape footed = rounded(knob);
  const TopoDS_Shape pad =
    rounded(engineBoolean(Combine::unite, plate, BRepPrimAPI_MakeBox(gp_Pnt(10, 10, 11), 20, 20, 5)).shape);
  // Some volumes count only what lies in the plate. The half bore has its axis in the top face.
  // Lowered by 6 it is a whole one and removes 9 * pi over 12. The ball of radius 4 is hidden to
  // one half at first. Shifted to the border, three quarters of it show, which is 64 * pi. The
  // widened hole of radius 7 has its axis 5 from the side, so its section is the circle without
  // the segment beyond that side.
  const EditCase cases[] = {
    {"knob with its rounded foot", footed, moveIn({12, 12, 11}, {28, 28, 20}, shift(2, -1, 0)), volumeOf(footed)},
    {"window with a rounded rim aside", window, moveIn({8, 8, -1}, {32, 32, 13}, shift(2, 3, 0)), volumeOf(window), 14},
    {"window with a rounded rim over the border", window, moveIn({8, 8, -1}, {32, 32, 13}, shift(-9.5, 0, 0)),
     kMustFail},
    {"pad on a rounded foot aside", pad, moveIn({8, 8, 11}, {32, 32, 17}, shift(15, -4, 0)), volumeOf(pad), 15},
    {"pad on a rounded foot up", pad, moveIn({8, 8, 11}, {32, 32, 17}, shift(3, 0, 2)), volumeOf(pad) + 800, 15},
    {"slot deeper", slotted, moveIn({50, -1, 5}, {56, 41, 13}, shift(0, 0, -1)), all - 4 * 40 * 7},
    {"slot over the border", slotted, moveIn({50, -1, 5}, {56, 41, 13}, shift(7, 0, 0)), all - 2 * 40 * 6, 8},
    {"cut corner off the plate", notched, moveIn({54, 32, -1}, {61, 41, 13}, shift(10, -4, 0)), kMustFail},
    {"cut corner larger", notched, moveIn({54, 32, -1}, {61, 41, 13}, shift(-1, -1, 0)), all - 6 * 8 * 12},
    {"pocket aside and deeper", pocketed, moveIn({9, 9, 4}, {19, 17, 13}, shift(3, 1, -2)), all - 8 * 6 * 9},
    {"pocket turned", pocketed, moveIn({9, 9, 4}, {19, 17, 13}, spin), all - 8 * 6 * 7},
    {"pocket deeper and into a hole", beside, moveIn({9, 9, 4}, {19, 17, 13}, shift(14, 0, -2)),
     all - 8 * 4 * 12 - 8 * 6 * 9 + 6 * 4 * 9, 16},
    {"pocket onto an equal one", twins, moveIn({9, 9, 4}, {19, 17, 13}, shift(20, 0, 0)), all - 8 * 6 * 7, 11},
    {"pocket through it", twins, moveIn({9, 9, 4}, {19, 17, 13}, shift(22, 0, 0)), all - 10 * 6 * 7, 14},
    {"hollow through the side of the plate", hollow, offsetIn({57, 9, 3}, {59, 17, 9}, -3), all - 10 * 6 * 4, 11},
    {"hole into a wider one, up to its wall", drilled(drilled(plate, 20, 20, 10), 45, 20, 3),
     moveIn({41, 16, -1}, {49, 24, 13}, shift(-18, 0, 0)), kMustFail},
    {"hole up to a blind one from outside", touching, moveIn({11, 16, -1}, {19, 24, 13}, shift(17, 0, 0)),
     volumeOf(touching)},
    {"bore off the hole that it crosses", crossed, moveIn({-1, 8, 3}, {61, 14, 9}, shift(0, 12, 0)),
     all - hole - M_PI * 4 * 60, 8},
    {"hole through the side of the plate", drilled(plate, 30, 5, 4), offsetIn({25, 0, -1}, {35, 10, 13}, -3),
     all - 12 * (49 * (M_PI - std::acos(5 / 7.)) + 5 * std::sqrt(24)), 8},
    {"half a bore into the plate",
     without(plate, BRepPrimAPI_MakeCylinder(gp_Ax2({48, 20, 12}, gp::DX()), 3, 13).Shape()),
     moveIn({47, 16, 8}, {61, 24, 13}, shift(0, 0, -6)), all - 9 * M_PI * 12},
    {"round boss over the border",
     engineBoolean(Combine::unite, plate, BRepPrimAPI_MakeSphere(gp_Pnt(5, 20, 12), 4).Shape()).shape,
     moveIn({0, 15, 11}, {10, 25, 17}, shift(-5, 0, 0)), all + 64 * M_PI},
    {"end of a round boss tilted", knob, moveIn({14, 14, 18}, {26, 26, 20}, tilt), all + M_PI * 25 * 7},
  };
  for (const EditCase& c : cases)
    check(c);
}

TEST(EditFaces, EdgesAndCornersTweaked)
{
  const TopoDS_Shape box = block(10, 20, 30);
  // The corner is looked up by where it is at that moment. A corner that was raised by 3 before
  // has to be named by its new position, such as (10, 20, 33).
  const auto cornerBy = [](const gp_Pnt& corner, double up) {
    return tweak([=](const Body& body) { return vertexAt(body, corner); }, shift(0, 0, up), 2);
  };
  // Raises the upper corner first, which divides the top into two triangles, and then runs the
  // next edit. If the first step is refused, its status is returned, so a case cannot succeed by
  // the second step alone.
  const auto upThen = [&](const std::function<Status(Body&)>& next) {
    return [=](Body& body) {
      const Status raised = tweak(upperCorner, shift(0, 0, 3), 2)(body);
      return raised == Velt::Ok ? next(body) : raised;
    };
  };
  // Lifting the edge by 3 tilts the top and adds half of 200 * 3. Lifting a corner with a turned
  // top raises the two beside it by 1.5, which adds 300 as well. The corner moved by (-1, -1, -3)
  // cuts a tetrahedron under each of its three faces: 100 from the top, 100 and 50 from the sides.
  // Taking the edge down to the middle makes top and side one slope, and half the block remains.
  const EditCase cases[] = {
    {"edge up", box, tweak(upperEdge, shift(0, 0, 3), 0), 6300},
    {"edge out", box, tweak(upperEdge, shift(3, 0, 0), 0), 6000 + 3 * 30 * 20 / 2.0},
    {"edge below the box", box, tweak(upperEdge, shift(0, 0, -40), 0), kMustFail},
    {"edge to where its sides are one plane", box, tweak(upperEdge, shift(-5, 1, -15), 0), 3000},
    {"corner up, a triangle on top", box, tweak(upperCorner, shift(0, 0, 3), 2), 6100, 7},
    {"corner up, the top turned", box, tweak(upperCorner, shift(0, 0, 3), 0), 6300},
    {"corner in, three triangles", box, tweak(upperCorner, shift(-1, -1, -3), 2), 5750, 9},
    {"corner through the bottom", box, tweak(upperCorner, shift(0, 0, -40), 2), kMustFail},
    {"edge to where its sides are one plane, which may be divided", box, tweak(upperEdge, shift(-5, 0, -15), 2), 3000},
    {"corner up and down again", box, upThen(cornerBy({10, 20, 33}, -3)), 6000, 6},
    {"two corners up, the top leans", box, upThen(cornerBy({10, 0, 30}, 3)), 6300, 6},
  };
  for (const EditCase& c : cases)
    check(c);

  const BodyPtr painted = bodyFrom(box);
  // The normal points straight up only on the triangle that was not raised, so only that one is
  // painted. The tweak then brings both into one plane again.
  const auto paintThenLower = [&](Body& body) {
    changeAttribs(*faceAt(body, gp::DZ()), [](KelAttribs& attribs) { attribs.color = 1; });
    return cornerBy({10, 20, 33}, -3)(body);
  };
  EXPECT_EQ(upThen(paintThenLower)(*painted), Velt::Ok);
  EXPECT_EQ(painted->faces.size(), 7u) << "triangles that look different stay two";

  // When faces come into one plane, only the edges vanish with which moves have divided them. Moved parts and drawn lines stay.
  const BodyPtr sharp = bodyFrom(box);
  // The chamfer takes 4 off the top and 4 off the side. So the top ends at x = 6, where the
  // vertices and the line of the next cases lie.
  const EdgeBlend chamfer{edgeAt(*sharp, {10, 10, 30})->shape, 0, faceAt(*sharp, gp::DZ())->shape, 4, 4};
  const TopoDS_Shape chamfered = blendEdges(sharp->shape, {chamfer}).shape;
  // Lines drawn onto the top. The first cuts off the corner at (10, 20), the second joins two
  // opposite corners, just as the division by a tweak could do.
  const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(gp_Pnt(10, 12, 30), gp_Pnt(6, 20, 30)),
                    diagonal = BRepBuilderAPI_MakeEdge(gp_Pnt(0, 0, 30), gp_Pnt(10, 20, 30));
  // The radius of 20 is half of the side of 40, so the round ends in the middle of two sides.
  const BodyPtr square = bodyFrom(block(40, 40, 10));
  const TopoDS_Shape halfRounded = blendEdges(square->shape, {{edgeAt(*square, {40, 40, 5})->shape, 20}}).shape;
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    std::function<ENTITY*(const Body&)> find;
    double height;
  } thereAndBack[] = {
    {"end of a chamfer", chamfered,
     [](const Body& body) {
       return vertexAt(body, {6, 0, 30});
     },
     -2.4},
    {"face beside a chamfer", chamfered, [](const Body& body) { return faceAt(body, gp::DZ()); }, -4},
    {"corner behind a drawn line", imprint(box, line).shape, upperCorner, 3},
    {"end of a drawn line", imprint(box, line).shape,
     [](const Body& body) {
       return vertexAt(body, {10, 12, 30});
     },
     3},
    {"corner beside a line between two others", imprint(box, diagonal).shape,
     [](const Body& body) {
       return vertexAt(body, {10, 0, 30});
     },
     3},
    {"foot of a post on a column", shapeOf(pileFrom("+column 10 30 z @ 10 10 0; +box 5 5 25 @ 15 5 15")),
     [](const Body& body) {
       return vertexAt(body, {15, 10, 30});
     },
     -2},
    {"opposite a corner that is rounded along half the sides", halfRounded,
     [](const Body& body) {
       return vertexAt(body, {0, 0, 10});
     },
     -2},
  };
  // Each part is moved away and back by the same height. Volume and number of faces must then be
  // as before: an edge that the first move made has to vanish, and an edge that was there before
  // has to stay.
  for (const auto& c : thereAndBack)
  {
    SCOPED_TRACE(c.name);
    const BodyPtr body = bodyFrom(c.body);
    // The part is looked up once and used for both moves, so it must survive the first.
    ENTITY* const part = c.find(*body);
    for (const double way : {c.height, -c.height})
      EXPECT_EQ(tweak([=](const Body&) { return part; }, shift(0, 0, way), 2)(*body), Velt::Ok);
    EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(c.body), 1e-6);
    EXPECT_EQ(body->faces.size(), entitiesOf(c.body, TopAbs_FACE).size());
  }

  // A face turns about a corner in the same way if a fillet has rounded it. So a fillet may come before or after a move.
  const struct
  {
    const char* name;
    TopoDS_Shape body;
    gp_Pnt lowered;
  } besideFillets[] = {
    {"top with a hole, opposite corner", drilled(box, 5, 10, 2), {0, 0, 30}},
    {"divided top, next corner", box, {10, 0, 30}},
  };
  // Both orders raise one corner by 3 and lower another by 3. They differ only in whether the
  // vertical edge at the raised corner is rounded between the two moves or after them.
  for (const auto& c : besideFillets)
  {
    SCOPED_TRACE(c.name);
    double volumes[2];
    for (const bool isFilletFirst : {false, true})
    {
      BodyPtr body = bodyFrom(c.body);
      const auto fillet = [&] {
        // The edge reaches up to 33 after the first move, so its middle is at 16.5. The body is
        // replaced by a new one, so pointers into the old one must not be used afterwards.
        body = bodyFrom(blendEdges(body->shape, {{edgeAt(*body, {10, 20, 16.5})->shape, 2}}).shape);
      };
      EXPECT_EQ(cornerBy({10, 20, 30}, 3)(*body), Velt::Ok);
      if (isFilletFirst)
        fillet();
      EXPECT_EQ(cornerBy(c.lowered, -3)(*body), Velt::Ok);
      if (!isFilletFirst)
        fillet();
      volumes[isFilletFirst] = volumeOf(shapeOf(*body));
    }
    EXPECT_NEAR(volumes[0], volumes[1], 1e-4);
  }

  const BodyPtr wedge = bodyFrom(box);
  ASSERT_EQ(tweak(upperEdge, shift(-5, 1, -15), 0)(*wedge), Velt::Ok);
  // The middle of the edge was at (10, 10, 30) and has moved by (-5, 1, -15). The faces beside it
  // now lie in one plane, and still the edge must be there, since it is what the user holds.
  EXPECT_NE(edgeAt(*wedge, {5, 11, 15}), nullptr);

  const BodyPtr rounded = bodyFrom(BRepPrimAPI_MakeCylinder(5, 20).Shape());
  // Zero is the answer for an entity that can be tweaked. The flat end of a cylinder and the
  // corner of a block can be, the cylinder's first edge and a null pointer cannot.
  EXPECT_EQ(VxApp::isTweakableEntity(faceAt(*rounded, gp::DZ())), 0);
  EXPECT_NE(VxApp::isTweakableEntity(rounded->edges[0]), 0);
  EXPECT_NE(VxApp::isTweakableEntity(nullptr), 0);
  EXPECT_EQ(VxApp::isTweakableEntity(upperCorner(*bodyFrom(box))), 0);
}

// A moved vertex turns the faces beside it about the vertex that is farthest from it. If two are equally far, a face must turn
// about the line through both, whichever edge of the pyramid is moved.
TEST(EditFaces, AllEdgesOfAPyramidMoveAlike)
{
  std::vector<double> volumes;
  for (int side = 0; side < 5; ++side)
  {
    // The five corners of the base lie at 36 degrees and then every 72, and a slanted edge runs
    // from each to the tip on the axis.
    const double angle = 0.2 * M_PI * (2 * side + 1), x = std::cos(angle), y = std::sin(angle);
    const BodyPtr body = bodyFrom(makePyramid(8, 5, 5, 0, 5).shape);
    // The pyramid is 8 high around z = 0, so an edge has its middle at z = 0, halfway between 5
    // and the axis.
    const auto edge = [&](const Body& all) { return edgeAt(all, gp_Pnt(2.5 * x, 2.5 * y, 0)); };
    ASSERT_EQ(tweak(edge, shift(0.5 * x, 0.5 * y, 1), 0)(*body), Velt::Ok);
    // There is no formula for the result. By symmetry it must be the same for all five edges, so
    // each volume is compared with the first.
    volumes.push_back(volumeOf(shapeOf(*body)));
    EXPECT_NEAR(volumes.back(), volumes.front(), 1e-6);
  }
}

// Three vertices of the L-shaped face are equally far from its inner one, and two of them lie on one line with it. The line about
// which the face turns must not depend on the pose.
TEST(EditFaces, TheInnerEdgeOfAnAngleMovesAlikeInEveryPose)
{
  // The section of the angle is 2 x 1 without a quarter of it, 1.5, and its outline is 6 long. At
  // a height of 2 the sides have an area of 12 and the two ends of 3.
  const TopoDS_Shape angle = engineBoolean(Combine::subtract, block(2, 1, 2), block(1, 0.5, 2)).shape;
  for (int pose = 0; pose < 8; ++pose)
  {
    gp_Trsf turn;
    turn.SetRotation(gp_Ax1({}, {1, 2, 3}), 0.7 * pose);
    const BodyPtr body = bodyFrom(transformed(angle, turn).shape);
    // A vector is only turned, a point would be moved as well. The edge is pushed along itself by
    // 0.5, which lifts one end of the body and lets the other one follow.
    const gp_Vec way = gp_Vec(0, 0, 0.5).Transformed(turn);
    const auto edge = [&](const Body& all) { return edgeAt(all, gp_Pnt(1, 0.5, 1).Transformed(turn)); };
    ASSERT_EQ(tweak(edge, shift(way.X(), way.Y(), way.Z()), 0)(*body), Velt::Ok) << pose;
    // Both L-shaped ends turn about their far side and get a slope of one half.
    EXPECT_NEAR(areaOf(shapeOf(*body)), 12 + 3 * std::hypot(1, 0.5), 1e-6) << pose;
  }
}

TEST(EditFaces, Taper)
{
  const TopoDS_Shape box = block(10, 20, 30), plate = drilled(block(40, 40, 10), 20, 20, 4);
  // Tapers either the first curved face or the four upright sides together. The fixed plane passes
  // through the origin, so the section at z = 0 keeps its size.
  const auto taper = [](bool isCurved, double angle, const VxGeVector3d& draft) {
    return [=](Body& body) {
      std::vector<FACE*> faces;
      if (isCurved)
        faces = {firstCurvedFace(body)};
      else
        for (const gp_Dir& side : {gp::DX(), -gp::DX(), gp::DY(), -gp::DY()})
          faces.push_back(faceAt(body, side));
      return VxApp::taperFaces(faces.data(), faces.size(), draft, VxGePoint3d(0, 0, 0), angle);
    };
  };
  // Returns the volume of a block on a base of 10 x 20 whose sides are inclined inwards by k at the top.
  const auto leaning = [](double k) { return 5 * (200 + 4 * (10 - k) * (20 - k) + (10 - 2 * k) * (20 - 2 * k)); };
  // At an angle of 0.1 the top of the block is 3.01 narrower on each side. `leaning` applies
  // Simpson's rule to the sections at 0, 15 and 30, which is exact as the area is quadratic in the
  // height. At 0.2 it would be 6.08 on each side, more than half of 10, so the sides meet before
  // the top. The hole becomes wider upwards, because its wall leans away from the opening.
  const double in = 30 * std::tan(0.1), wide = 4 + 10 * std::tan(0.1), slender = 5 - 10 * std::tan(0.1);
  // The length of 2 is intended: only the direction may count.
  const VxGeVector3d up(0, 0, 2);
  const TopoDS_Face rounded = BRepBuilderAPI_MakeFace(TopoDS::Wire(outline({20, 10, 3}, 0)));
  const TopoDS_Shape column = BRepPrimAPI_MakePrism(rounded, gp_Vec(0, 0, 10)).Shape();
  // The line ends inside the top and divides nothing. It has to survive or be handled while the
  // walls below it change.
  const TopoDS_Shape lined = imprint(column, BRepBuilderAPI_MakeEdge(gp_Pnt(-2, 0, 10), gp_Pnt(2, 0, 10)).Edge()).shape;
  // Collects the walls only, without the two ends, whose normals are parallel to z. The list is
  // used for tapering all of them at once, as reference for tapering one wall of the result.
  std::vector<TopoDS_Shape> walls = entitiesOf(column, TopAbs_FACE);
  const auto isEnd = [](const TopoDS_Shape& face) {
    const auto plane = planeOf(TopoDS::Face(face));
    return plane && plane->Axis().IsParallel(gp::OZ(), 0.1);
  };
  walls.erase(std::remove_if(walls.begin(), walls.end(), isEnd), walls.end());
  const TopoDS_Shape leaningColumn = taperFaces(column, walls, gp::OZ(), 0.1).shape;
  // Tapers the end of a block with one rounded edge. The volume follows from the area of its section and the moment of that area
  // about the floor.
  TopoDS_Edge border;
  for (const TopoDS_Shape& edge : entitiesOf(box, TopAbs_EDGE))
    if (boxOf(edge).CornerMin().X() > 9 && boxOf(edge).CornerMin().Z() > 29)
      border = TopoDS::Edge(edge);
  const TopoDS_Shape soft = blendEdges(box, {{border, 2}}).shape;
  // The section is 10 x 30 with a square of 4 taken off and a quarter circle of radius 2, with the
  // area pi, put back. The square has its middle at 29. The quarter circle has its moment about
  // the floor from its straight side at 28, plus 8 / 3. At height z the end leans in by z *
  // tan(0.1), so the loss is the tangent times the moment.
  const double section = 300 - 4 + M_PI, moment = 4500 - 4 * 29 + M_PI * 28 + 8 / 3.0;
  const auto taperEnd = [&](Body& body) {
    FACE* end = faceAt(body, -gp::DY());
    return VxApp::taperFaces(&end, 1, up, VxGePoint3d(0, 0, 0), 0.1);
  };
  // An angle of 0 means upright and not unchanged. After the second step the column must therefore
  // have its first volume again, with walls that followed the tapered corner both ways.
  const auto taperAndBack = [&](Body& body) {
    const Status tapered = taper(true, 0.1, up)(body);
    return tapered == Velt::Ok ? taper(true, 0, up)(body) : tapered;
  };
  const auto taperWall = [&](const gp_Dir& normal, double height, double angle) {
    return [=](Body& body) {
      FACE* wall = faceAt(body, normal);
      return VxApp::taperFaces(&wall, 1, up, VxGePoint3d(0, 0, height), angle);
    };
  };
  // Normal of the wall at the greatest x after a taper of 0.1. It points slightly upwards, because
  // the wall leans inwards.
  const gp_Dir leaningOut(std::cos(0.1), 0, std::sin(0.1));
  // For the parting line the fixed height is 15. The lower half of the side turns about it and
  // gets wider towards the floor by 15 * tan(0.1), which adds a wedge of 20 * 15 * 15 / 2 times
  // the tangent. The cone on its tip has no radius at the fixed plane, so set upright it would be
  // a line and must fail.
  const EditCase cases[] = {
    {"end of a rounded edge", soft, taperEnd, 20 * section - std::tan(0.1) * moment},
    {"a cone, which leans already", BRepPrimAPI_MakeCone(5, 3, 10).Shape(), taper(true, 0.1, up),
     M_PI * 10 / 3 * (25 + 5 * slender + slender * slender)},
    {"a cone set upright", BRepPrimAPI_MakeCone(5, 3, 10).Shape(), taper(true, 0, up), 250 * M_PI},
    {"a cone set upright on its tip", BRepPrimAPI_MakeCone(0, 5, 10).Shape(), taper(true, 0, up), kMustFail},
    {"a column whose walls follow its tapered corner", column, taperAndBack, volumeOf(column)},
    {"such a column with a line on its top", lined, taperAndBack, volumeOf(column)},
    {"one of several walls that were all chosen to lean, set upright", leaningColumn, taperWall(leaningOut, 0, 0),
     volumeOf(column)},
    {"one of several walls that were all chosen to lean, at another angle", leaningColumn,
     taperWall(leaningOut, 0, -0.1), volumeOf(taperFaces(column, walls, gp::OZ(), -0.1).shape)},
    {"one side of a parting line", engineBoolean(Combine::unite, box, block(10, 20, 15)).shape,
     taperWall(gp::DX(), 15, 0.1), 6000 + 20 * 15 * 15 * std::tan(0.1) / 2},
    {"a free form set upright", BRepBuilderAPI_NurbsConvert(BRepPrimAPI_MakeCone(5, 3, 10).Shape()).Shape(),
     taper(true, 0, up), kMustFail},
    {"narrower upwards", box, taper(false, 0.1, up), leaning(in)},
    {"wider upwards", box, taper(false, -0.1, up), leaning(-in)},
    {"closed before the top", box, taper(false, 0.2, up), kMustFail},
    {"no direction", box, taper(false, 0.1, VxGeVector3d(0, 0, 0)), kMustFail},
    {"a hole opens", plate, taper(true, 0.1, up), 16000 - M_PI * 10 / 3 * (16 + 4 * wide + wide * wide)},
    {"a hole closes before the top", plate, taper(true, -0.5, up), kMustFail},
  };
  for (const EditCase& c : cases)
    check(c);
}

// For this body the engine's own taper never returns.
TEST(EditFaces, ATaperOfARoundedCornerReturns)
{
  const BodyPtr body = bodyFrom(block(24, 24, 12));
  std::vector<EdgeBlend> fillets;
  // Two edges that meet in one corner: the top edge at x = 24 and the vertical one beside it. The
  // round of the first ends in that of the second.
  for (const gp_Pnt& middle : {gp_Pnt(24, 12, 12), gp_Pnt(24, 24, 6)})
    fillets.push_back({edgeAt(*body, middle)->shape, 1.5});
  const TopoDS_Shape soft = blendEdges(body->shape, fillets).shape;
  std::vector<TopoDS_Shape> upright;
  // Takes the faces that stand on the floor near the far corner: two walls and the vertical round,
  // whose box begins at 22.5. The bottom has its low corner at the origin and the round along the
  // top begins far above 1.
  for (const TopoDS_Shape& face : entitiesOf(soft, TopAbs_FACE))
    if (const gp_Pnt low = boxOf(face).CornerMin(); std::max(low.X(), low.Y()) > 22 && low.Z() < 1)
      upright.push_back(face);
  ASSERT_EQ(upright.size(), 3u);
  // The guard turns a taper that does not come back into a failure, so the test itself ends.
  const Outcome leant = guarded("taper", [&] { return taperFaces(soft, upright, gp_Ax1({0, 0, 6}, gp::DZ()), 0.27); });
  EXPECT_EQ(leant.status, Velt::KernelFailure);
}

TEST(EditFaces, TaperOfCurvedOutlines)
{
  // Interpolates without a period. If the first point is repeated at the end, the curve closes
  // with a corner, which the third outline needs.
  const auto spline = [](const std::vector<gp_Pnt>& given) {
    Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, int(given.size()));
    std::copy(given.begin(), given.end(), points->begin());
    GeomAPI_Interpolate engine(points, false, 1e-7);
    engine.Perform();
    return BRepBuilderAPI_MakeEdge(engine.Curve()).Edge();
  };
  const gp_Pnt left(0, 0, 0), right(20, 0, 0), below(10, -10, 0);
  const TopoDS_Edge bow = spline({left, gp_Pnt(10, 3, 0), right});
  const struct
  {
    const char* name;
    TopoDS_Wire outline;
    size_t faces;
  } cases[] = {
    {"spline and lines",
     BRepBuilderAPI_MakeWire(bow, BRepBuilderAPI_MakeEdge(right, below), BRepBuilderAPI_MakeEdge(below, left)), 5},
    {"spline and arc",
     BRepBuilderAPI_MakeWire(bow, BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(right, below, left).Value())), 4},
    {"spline back to its start, where it has a corner; the wall is divided there",
     BRepBuilderAPI_MakeWire(
       spline({gp_Pnt(10, 0, 0), gp_Pnt(0, 4, 0), gp_Pnt(-5, 1, 0), gp_Pnt(0, -4, 0), gp_Pnt(10, 0, 0)})),
     4},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const TopoDS_Shape column = BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(c.outline).Face(), gp_Vec(0, 0, 10));
    const auto tapered = [&](double angle) {
      // The direction of the outline decides whether the prism is turned inside out, and the
      // outlines here run either way. A negative volume shows it, and reversing makes the solid
      // valid.
      const BodyPtr body = bodyFrom(volumeOf(column) < 0 ? column.Reversed() : column);
      std::vector<FACE*> sides;
      // The outermost flat faces up and down are the ends, and everything else is a wall. In the
      // third outline one curved wall with a corner becomes two after the taper, so four faces are
      // expected.
      for (Face* face : body->faces)
        if (face != faceAt(*body, gp::DZ()) && face != faceAt(*body, -gp::DZ()))
          sides.push_back(face);
      EXPECT_EQ(VxApp::taperFaces(sides.data(), sides.size(), VxGeVector3d(0, 0, 1), VxGePoint3d(0, 0, 0), angle),
                Velt::Ok);
      EXPECT_EQ(body->faces.size(), c.faces);
      EXPECT_EQ(flawOf(shapeOf(*body)), "");
      EXPECT_FALSE(crossesItself(shapeOf(*body)));
      return volumeOf(shapeOf(*body));
    };
    // What tapering by an angle adds at some height, the opposite angle removes, except at the corners, where the difference is
    // small.
    GProp_GProps outline;
    BRepGProp::LinearProperties(c.outline, outline);
    // The column is 10 high, and at height z a wall of length L moves by z times the slope. Over
    // the whole height that is L * 10 * 10 / 2 = 50 * L. The difference of both directions is
    // twice as much.
    const double change = outline.Mass() * 50;   // for each unit of slope
    EXPECT_NEAR(tapered(-0.01) - tapered(0.01), 2 * change * std::tan(0.01), 1e-3);
    EXPECT_NEAR(tapered(-0.1) - tapered(0.1), 2 * change * std::tan(0.1), 0.2);
  }
}

TEST(EditFaces, Remove)
{
  const TopoDS_Shape plate = drilled(block(40, 40, 10), 20, 20, 4);
  // A cylinder of radius 5 and height 20 whose top is cut by a plane at 45 degrees through (0, 20)
  // in x and z. Half of the top stays flat, so removing the bevel can extend it and give the full
  // cylinder, 500 * pi.
  const TopoDS_Shape splines =
    BRepBuilderAPI_NurbsConvert(
      engineBoolean(Combine::subtract, BRepPrimAPI_MakeCylinder(5, 20).Shape(),
                    BRepPrimAPI_MakeBox(gp_Ax2(gp_Pnt(0, -20, 20), gp_Dir(1, 0, 1)), 40, 40, 40).Shape())
        .shape)
      .Shape();
  const auto remove = [](std::function<FACE*(const Body&)> find) {
    return [=](Body& body) {
      FACE* face = find(body);
      return VxApp::removeFaces(&face, 1);
    };
  };
  const TopoDS_Shape apart =
    engineBoolean(Combine::unite, block(10, 20, 30), BRepPrimAPI_MakeSphere(gp_Pnt(50, 0, 0), 4).Shape()).shape;
  // A hole with a flat floor at 8. The cone added below runs from there to a tip at 5. If the cone
  // is removed alone, the hole has no floor that the remaining faces could close.
  const TopoDS_Shape blind = engineBoolean(Combine::subtract, block(20, 20, 20),
                                           BRepPrimAPI_MakeCylinder(gp_Ax2({10, 10, 8}, gp::DZ()), 4, 12).Shape())
                               .shape;
  // The cylinder has its axis 5 below the floor and a radius of 13, so it reaches 8 and sticks out
  // of the plate of 5 by 3. The cut at a height of 9 keeps all of that.
  const TopoDS_Shape hump = engineBoolean(Combine::intersect, block(56, 40, 9),
                                          BRepPrimAPI_MakeCylinder(gp_Ax2({28, 0, -5}, gp::DY()), 13, 40).Shape())
                              .shape;
  const TopoDS_Shape humped = clean(engineBoolean(Combine::unite, block(56, 40, 5), hump).shape).shape;
  std::vector<EdgeBlend> edges;
  for (const TopoDS_Shape& edge : entitiesOf(humped, TopAbs_EDGE))
    edges.push_back({TopoDS::Edge(edge), 1});
  // Removal succeeds where the neighbours can close the gap: the frustum runs on to its tip, 25
  // above a base of 100. The floor of a pocket, the only face of a ball or no face at all must be
  // refused, with the body unchanged.
  const EditCase cases[] = {
    {"hole", plate, remove(firstCurvedFace), 16000, 6},
    {"ball that stands apart", apart, remove(firstCurvedFace), 6000, 6},
    {"all there is", BRepPrimAPI_MakeSphere(4).Shape(), remove(firstCurvedFace), kMustFail},
    {"side that nothing can replace", plate, remove([](const Body& body) { return faceAt(body, gp::DX()); }),
     kMustFail},
    {"none", plate, remove([](const Body&) { return nullptr; }), kMustFail},
    {"floor of a pocket", shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; -box 5 7 5 @ 1 10 0")), remove([](const Body& body) {
       return *std::find_if(body.faces.begin(), body.faces.end(), [](const Face* face) {
         return std::abs(areaOf(face->shape) - 35) < 1e-6 && boxOf(face->shape).CornerMin().Z() > 4;
       });
     }),
     kMustFail},
    {"tip of a drilled hole",
     engineBoolean(Combine::subtract, blind, BRepPrimAPI_MakeCone(gp_Ax2({10, 10, 5}, gp::DZ()), 0, 4, 3).Shape())
       .shape,
     remove([](const Body& body) {
       return *std::find_if(body.faces.begin(), body.faces.end(), [](const Face* face) {
         return BRepAdaptor_Surface(TopoDS::Face(face->shape)).GetType() == GeomAbs_Cone;
       });
     }),
     kMustFail},
    // The engine would extend the hump to a whole cylinder, which comes out below.
    {"all fillets of a plate with a gentle hump", blendEdges(humped, edges).shape,
     [](Body& body) {
       std::vector<FACE*> fillets;
       // The hump is curved too, but has a far larger area. The longest fillet is 56 long with a
       // quarter circle of radius 1, about 88, so a limit of 100 separates them.
       for (Face* face : body.faces)
         if (!planeOf(face->shape) && areaOf(face->shape) < 100)
           fillets.push_back(face);
       return VxApp::removeFaces(fillets.data(), int(fillets.size()));
     },
     kMustFail},
    {"end of a pyramid", BRepPrimAPI_MakeWedge(10, 10, 10, 2, 2, 8, 8).Shape(),
     remove([](const Body& body) { return faceAt(body, gp::DY()); }), 100 * 25 / 3.0, 5},
    {"bevel of a body of splines", splines, remove([](const Body& body) { return faceAt(body, gp_Dir(1, 0, 1)); }),
     M_PI * 500, 3},
  };
  for (const EditCase& c : cases)
    check(c);
}

// If the bottom were pushed before the side, a piece of the boss would be left.
TEST(EditFaces, ItDoesNotMatterInWhichOrderFacesAreGiven)
{
  const TopoDS_Shape boss = shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +column 3 7 y @ 6 -1 4"));
  // The same two faces are passed in both orders, and the same result is expected. The bottom and
  // the side each move in by 3.75. What is left is 24 x 20.25 x 8.25, and the boss shows 4.75 of
  // its length, from -1 to 3.75.
  for (const auto& [first, second] : {std::pair(-gp::DZ(), -gp::DY()), {-gp::DY(), -gp::DZ()}})
    check({"bottom and the side around a boss", boss,
           [ways = std::array{first, second}](Body& body) {
             FACE* faces[2] = {};
             for (Face* face : body.faces)
               for (int i = 0; i < 2; ++i)
                 if (const auto plane = planeOf(face->shape);
                     plane && plane->Axis().Direction().IsEqual(ways[size_t(i)], 1e-6) && areaOf(face->shape) > 100)
                   faces[i] = face;
             return VxApp::offsetFaces(faces, 2, -3.75);
           },
           24 * 20.25 * 8.25 + M_PI * 9 * 4.75, 9});

  // The lower boss becomes a pocket, so its side has to be pushed before its top.
  check({"tops of two bosses and a side of the lower one",
         shapeOf(pileFrom("+box 60 40 12 @ 0 0 0; +box 12 14 6 @ 20 10 12; +box 5 5 11 @ 40 10 12")),
         [](Body& body) {
           std::vector<FACE*> faces;
           // Takes both tops, at 18 and 23, and the side of the lower boss at x = 20. Moved in by
           // 8, the lower top lies at 10, which is 2 below the plate, and the side at 28. So a
           // pocket of 4 x 14 x 2 is left, and a stump of 5 x 5 x 3 from the other boss.
           for (Face* face : body.faces)
             if (const Bnd_Box box = boxOf(face->shape);
                 box.CornerMin().Z() > 13 || (box.CornerMin().X() > 19 && box.CornerMax().X() < 21))
               faces.push_back(face);
           return VxApp::offsetFaces(faces.data(), faces.size(), -8);
         },
         60 * 40 * 12 - 4 * 14 * 2 + 5 * 5 * 3, 16});
}

// An imprinted line divides a flat face in two. One part is moved out of the plane, or both are moved together.
TEST(EditFaces, PartsOfAPlaneMoveAlone)
{
  const auto halved = [](const TopoDS_Shape& body, const gp_Pnt& from, const gp_Pnt& to) {
    return imprint(body, compoundOf({BRepBuilderAPI_MakeEdge(from, to)})).shape;
  };
  const TopoDS_Shape box = block(10, 20, 30), frustum = BRepPrimAPI_MakeWedge(10, 10, 10, 2, 2, 8, 8).Shape();
  const BodyPtr solid = bodyFrom(box);
  std::vector<EdgeBlend> rounds;
  // Rounds the four edges of the top by 2. The flat part left between them runs from x = 2 to 8,
  // and the line that halves it has to end exactly there.
  for (const gp_Pnt& middle : {gp_Pnt(0, 10, 30), gp_Pnt(10, 10, 30), gp_Pnt(5, 0, 30), gp_Pnt(5, 20, 30)})
    rounds.push_back({TopoDS::Edge(edgeAt(*solid, middle)->shape), 2});
  const TopoDS_Shape soft = blendEdges(box, rounds).shape;
  const gp_Pnt left(0, 10, 30), right(10, 10, 30), low(5, 10, 2), high(5, 10, 8);
  const TopoDS_Shape halfRound = halved(soft, {2, 10, 30}, {8, 10, 30}), halfSteep = halved(frustum, low, high);
  // Volume of a slice of 1 on top of the frustum. The walls lean in by 0.2 on each side, so its
  // square section shrinks from 6 to 5.6. Only one half is moved out, so the case counts half of
  // it.
  const double steep = volumeOf(frustum), layer = (std::pow(6, 3) - std::pow(5.6, 3)) / (3 * 0.4);
  const gp_Dir y = gp::DY(), z = gp::DZ();
  // Both halves lie in one plane and move by the same distance. The line between them must remain,
  // so the number of faces does not change.
  const auto both = [=](double distance) {
    return [=](Body& body) {
      std::vector<FACE*> halves;
      for (Face* face : body.faces)
        if (const auto plane = planeOf(face->shape); plane && plane->Axis().Direction().IsEqual(z, 1e-6))
          halves.push_back(face);
      return VxApp::offsetFaces(halves.data(), halves.size(), distance);
    };
  };
  // The part framed by the imprint is the smallest face of these bodies, so no position is needed
  // to find it.
  const auto smallest = [](double distance) {
    return [=](Body& body) {
      FACE* face = *std::min_element(body.faces.begin(), body.faces.end(), [](const Face* one, const Face* other) {
        return areaOf(one->shape) < areaOf(other->shape);
      });
      return VxApp::offsetFaces(&face, 1, distance);
    };
  };
  // Moves the faces in which the points lie.
  const auto moveAt = [](const std::vector<gp_Pnt>& points, double up) {
    return [=](Body& body) {
      std::vector<FACE*> faces;
      // A point must lie well inside a face. On an edge it would be at distance zero from two
      // faces and select both.
      for (const gp_Pnt& point : points)
        for (Face* face : body.faces)
          if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), face->shape).Value() < 1e-6)
            faces.push_back(face);
      return VxApp::moveFaces(faces.data(), faces.size(), shift(0, 0, up));
    };
  };
  // Parts of the top may pass the rest of the body. With the bottom they go down by 40: one half
  // then spans -10 to -40 and the other reaches from -40 to 30, which gives 100 * 30 + 100 * 70. A
  // half that goes down by the full height of 30 takes its side of the block away and leaves 3000
  // and six faces. If the window is pushed beyond the far side, a hole through the plate remains.
  const EditCase cases[] = {
    {"out between upright faces", halved(box, left, right), offset(z, 3), 6000 + 300, 8},
    {"in between upright faces", halved(box, left, right), offset(z, -3), 6000 - 300, 8},
    {"right through the body", halved(box, left, right), offset(z, -30), 3000, 6},
    {"down together with the bottom", halved(box, left, right), moveAt({{5, 5, 30}, {5, 5, 0}}, -40),
     100 * 70 + 100 * 30, 8},
    {"down together with the bottom and a step",
     shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 24 12 2 @ 0 0 12; /box 6 24 2 @ 0 0 11")),
     moveAt({{1, 20, 12}, {13, 1, 14}, {1, 1, 0}}, -20), 6 * 12 * 12 + 24 * 12 * 14 + 18 * 12 * 32, 11},
    {"a strip through the plate into a rib",
     shapeOf(pileFrom("+box 16 16 3 @ 0 0 0; +box 4 16 10 @ 6 0 3; /box 8 16 2 @ 4 0 -1")), moveAt({{8, 8, 0}}, 5),
     8 * 16 * 3 + 4 * 16 * 8, 18},
    {"right through the body, past a knob",
     halved(shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 4 4 4 @ -4 10 4")), {12, 0, 12}, {12, 24, 12}),
     moveAt({{6, 12, 12}}, -13), 12 * 24 * 12, 6},
    {"the top of a part that was united with the body",
     shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; +box 12 12 12 @ 24 6 0")), moveAt({{30, 12, 12}}, -13), kMustFail},
    {"the same beside a cone", shapeOf(pileFrom("+box 24 16 4 @ 0 0 0; +box 3 12 3 @ -3 3 1; +cone 4 3 4 z @ 8 10 4")),
     moveAt({{-1, 6, 4}}, -4), kMustFail},
    {"up together with the floor of a pocket, past a bridge over it",
     shapeOf(pileFrom("+box 24 24 6 @ 0 0 0; -box 6 12 3 @ 9 6 3; +box 12 6 4 @ 6 6 6")),
     moveAt({{1, 1, 6}, {12, 15, 3}}, 5), 24 * 24 * 11 - 12 * 6 - 6 * 6 * 3, 17},
    {"all but a corner, around an outline beside a pocket",
     shapeOf(pileFrom("+box 24 24 6 @ 0 0 0; -box 4 12 3 @ 10 6 3; /box 4 4 2 @ 6 10 5; /box 4 4 2 @ 0 0 5")),
     moveAt({{8, 12, 6}, {20, 20, 6}}, 2), 24 * 24 * 8 - 4 * 12 * 5 - 4 * 4 * 2, 19},
    {"a window beyond the far side", shapeOf(pileFrom("+box 24 24 12 @ 0 0 0; /box 6 6 6 @ 9 9 9")), smallest(-13),
     (24 * 24 - 36) * 12, 10},
    {"a window as far as the other side of a slot",
     shapeOf(pileFrom("+box 30 20 10 @ 0 0 0; -box 10 30 10 @ 10 -5 5; /box 4 4 3 @ 18 8 6")), smallest(10),
     6000 - 1000 + 120, 14},
    {"between leaning faces", halfSteep, offset(y, 1), steep + layer / 2, 8},
    {"between fillets", halfRound, offset(z, 3), volumeOf(soft) + 300, 14},
    {"both between fillets", halfRound, both(3), volumeOf(soft) + 600},
  };
  for (const EditCase& c : cases)
    check(c);
}

// If the other half of the cone stays in its place, the engine searches without end for its intersection with the moved half. So
// the edit must be refused.
TEST(EditFaces, HalfOfAConeCannotMoveAlone)
{
  const TopoDS_Shape cone = BRepPrimAPI_MakeCone(4, 1, 7).Shape();
  // The line runs along the cone from foot to lid on the side opposite the seam. Together with the
  // seam it divides the wall in two, so there are four faces with the ends.
  const Outcome halves = imprint(cone, compoundOf({BRepBuilderAPI_MakeEdge(gp_Pnt(-4, 0, 0), gp_Pnt(-1, 0, 7))}));
  ASSERT_EQ(entitiesOf(halves.shape, TopAbs_FACE).size(), 4u);
  // The volume of 0 is what marks a case that must fail.
  check({"half a cone", halves.shape, moveCurvedFace(shift(0.25, -0.2, 0.1)), 0});
}

TEST(EditFaces, HolesAreRemovedHoweverMany)
{
  constexpr int kAlong = 10;
  TopoDS_Shape plate = block(10 * kAlong, 10 * kAlong, 10);
  std::vector<TopoDS_Shape> drills;
  // The tools are collected and subtracted in one operation. Subtracting a hundred holes one after
  // the other would go through the growing plate each time.
  for (int i = 0; i < kAlong * kAlong; ++i)
    drills.push_back(
      BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(i % kAlong * 10 + 5, i / kAlong * 10 + 5, -1), gp::DZ()), 2, 12).Shape());
  const BodyPtr body = bodyFrom(engineBoolean(Combine::subtract, plate, compoundOf(drills)).shape);
  std::vector<FACE*> bores;
  // Only the first half of the bores is removed. The others must stay untouched, which shows in
  // both the number of faces and the volume.
  for (Face* face : body->faces)
    if (!planeOf(face->shape) && bores.size() < drills.size() / 2)
      bores.push_back(face);
  ASSERT_EQ(VxApp::removeFaces(bores.data(), bores.size()), Velt::Ok);
  EXPECT_EQ(body->faces.size(), 6 + drills.size() / 2);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(plate) - 10 * M_PI * 4 * double(drills.size()) / 2, 1e-4);
}

TEST(EditFaces, RemovedFacesLeaveNoExtraVertices)
{
  const TopoDS_Shape slotted =
    engineBoolean(Combine::subtract, block(60, 40, 12), BRepPrimAPI_MakeBox(gp_Pnt(29, -1, 5), 3, 42, 8).Shape()).shape;
  // Cuts a corner of 7 x 8 off the slotted block. The two walls of this notch are removed again
  // below, which has to bring back one sharp vertical edge.
  const BodyPtr body = bodyFrom(
    engineBoolean(Combine::subtract, slotted, BRepPrimAPI_MakeBox(gp_Pnt(-1, -1, -1), 8, 9, 14).Shape()).shape);
  std::vector<FACE*> notch;
  // The notch's walls are the only faces that end before x = 8 and y = 9. The faces of the slot
  // lie near 30, and the outer faces reach farther.
  for (Face* face : body->faces)
    if (boxOf(face->shape).CornerMax().X() < 8 && boxOf(face->shape).CornerMax().Y() < 9)
      notch.push_back(face);
  ASSERT_EQ(notch.size(), 2u);
  ASSERT_EQ(VxApp::removeFaces(notch.data(), notch.size()), Velt::Ok);
  // The volume would not show a vertex left in the middle of a straight edge. The number of edges
  // does, as each such vertex divides one edge into two.
  EXPECT_EQ(body->edges.size(), entitiesOf(slotted, TopAbs_EDGE).size());
}

TEST(EditFaces, RingsAreWholeWhenACutIsRemoved)
{
  const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(9, 2).Shape();
  gp_Trsf lean;
  // The tool is tilted, so its cut is parallel to neither the ring's axis nor its seams. The
  // curves on the ring are then general ones.
  lean.SetRotation(gp_Ax1(gp_Pnt(8, 0, -1), gp_Dir(1, 2, 3)), 0.3);
  const TopoDS_Shape tool = BRepPrimAPI_MakeBox(gp_Pnt(8, 0, -1), 9, 4, 4).Shape().Moved(lean);
  const BodyPtr body = bodyFrom(engineBoolean(Combine::subtract, ring, tool).shape);
  std::vector<FACE*> notch;
  for (Face* face : body->faces)
    if (planeOf(face->shape))
      notch.push_back(face);
  ASSERT_EQ(notch.size(), 4u);
  ASSERT_EQ(VxApp::removeFaces(notch.data(), notch.size()), Velt::Ok);
  // A whole ring is a single face. Two or more would mean that the gap was closed by a patch.
  EXPECT_EQ(body->faces.size(), 1u);
  EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(ring), 1e-4);
}

TEST(EditFaces, RemoveFilletsAndChamfersOfARim)
{
  // Upright edges are recognised by their length, those of the rim by lying wholly above 29.
  const auto edgesOf = [](const TopoDS_Shape& body, bool upright) {
    std::vector<TopoDS_Edge> edges;
    for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
      if (const Bnd_Box box = boxOf(edge);
          upright ? box.CornerMax().Z() - box.CornerMin().Z() > 25 : box.CornerMin().Z() > 29)
        edges.push_back(TopoDS::Edge(edge));
    return edges;
  };
  const TopoDS_Shape box = block(10, 20, 30);
  std::vector<EdgeBlend> uprights, rim;
  for (const TopoDS_Edge& edge : edgesOf(box, true))
    uprights.push_back({edge, 3});
  const TopoDS_Shape column = blendEdges(box, uprights).shape;   // tangent to each other all around
  std::vector<EdgeBlend> slopes;
  // The column before its rim is cut serves twice: it gives the top face that the chamfers refer
  // to, and its number of edges is the expected one at the end.
  const BodyPtr plain = bodyFrom(column);
  for (const TopoDS_Edge& edge : edgesOf(column, false))
  {
    // The same eight edges, four lines and four arcs, get either a fillet of 1 or a chamfer that
    // takes 1 off both faces.
    rim.push_back({edge, 1});
    slopes.push_back({edge, 0, faceAt(*plain, gp::DZ())->shape, 1, 1});
  }
  for (const Outcome& rimmed : {blendEdges(column, rim), blendEdges(column, slopes)})
  {
    ASSERT_EQ(rimmed.status, Velt::Ok);
    const BodyPtr body = bodyFrom(rimmed.shape);
    std::vector<FACE*> faces;
    // The new faces begin at 29. The walls begin at 0 and the top lies at 30, so both are outside
    // this range.
    for (Face* face : body->faces)
      if (const Bnd_Box place = boxOf(face->shape); place.CornerMin().Z() > 28 && place.CornerMin().Z() < 29.5)
        faces.push_back(face);
    EXPECT_EQ(faces.size(), 8u);
    ASSERT_EQ(VxApp::removeFaces(faces.data(), faces.size()), Velt::Ok);
    EXPECT_NEAR(volumeOf(shapeOf(*body)), volumeOf(column), 1e-6);
    EXPECT_EQ(body->edges.size(), plain->edges.size());
    EXPECT_EQ(flawOf(shapeOf(*body)), "");
  }
}

TEST(EditFaces, RegionsTweakedInTheirPlane)
{
  const BodyPtr plate = bodyFrom(drilled(block(40, 40, 10), 20, 20, 4));
  // The region is the flat top of the plate as a body of its own, with a square border and a round
  // hole.
  const BodyPtr region = bodyFrom(faceAt(*plate, gp::DZ())->shape);
  const auto tweakEdge = [&](Edge* edge, const VxGeMatrix3d& matrix) {
    const VxDbKel::BodySubentityTweakData record{edge, matrix, true};
    return VxApp::tweakBodySubentities(&record, 1, 0);
  };
  const double hole = M_PI * 16;
  Edge* side = edgeAt(*region, gp_Pnt(40, 20, 10));
  Edge* round = nullptr;
  // Only the circle starts and ends at the same vertex.
  for (Edge* edge : region->edges)
    if (edge->start == edge->end)
      round = edge;
  ASSERT_TRUE(round);

  ASSERT_EQ(tweakEdge(side, shift(10, 0, 0)), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*region)), 50 * 40 - hole, 1e-6);
  // The hole moves to (32, 23), which lies inside only because the region was widened to 50
  // before. Moving it does not change the area.
  ASSERT_EQ(tweakEdge(round, shift(12, 3, 0)), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*region)), 50 * 40 - hole, 1e-6);
  EXPECT_TRUE(asEdge(side) && asEdge(round));
  // A refused tweak must leave the region as it was, so the area is measured again.
  EXPECT_NE(tweakEdge(round, shift(100, 0, 0)), Velt::Ok) << "out of the region";
  EXPECT_NEAR(areaOf(shapeOf(*region)), 50 * 40 - hole, 1e-6);

  // An arc next to the moved edge keeps its circle: half a disc becomes a larger or smaller segment.
  const Handle(Geom_TrimmedCurve) arc = GC_MakeArcOfCircle(gp_Circ(gp::XOY(), 10), 0, M_PI, true).Value();
  BRepBuilderAPI_MakeWire border(BRepBuilderAPI_MakeEdge(arc).Edge());
  border.Add(BRepBuilderAPI_MakeEdge(gp_Pnt(-10, 0, 0), gp_Pnt(10, 0, 0)));
  const BodyPtr half = bodyFrom(BRepBuilderAPI_MakeFace(border.Wire()).Face());
  Edge* chord = edgeAt(*half, gp_Pnt(0, 0, 0));
  // Area between the diameter and a chord at a distance of 3.
  const double part = 100 * std::asin(0.3) + 3 * std::sqrt(91);
  ASSERT_EQ(tweakEdge(chord, shift(0, -3, 0)), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*half)), 50 * M_PI + part, 1e-5);
  ASSERT_EQ(tweakEdge(chord, shift(0, 6, 0)), Velt::Ok);
  EXPECT_NEAR(areaOf(shapeOf(*half)), 50 * M_PI - part, 1e-5);
  EXPECT_EQ(half->edges.size(), 2u);
}

// A cup lofted from a circle to a square. Its inner walls are splines without known edges between them. As the walls already exist
// below the rim, the body can simply be cut at the new height.
TEST(EditFaces, TheRimOfAHollowedLoftMovesDown)
{
  const TopoDS_Shape foot = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(), 10)).Edge()).Wire();
  const TopoDS_Shape top = wireThrough({{-6, -6, 20}, {6, -6, 20}, {6, 6, 20}, {-6, 6, 20}, {-6, -6, 20}}).shape;
  LoftOptions solid;
  solid.solid = true;
  const auto faceAtTop = [](const TopoDS_Shape& body) {
    const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
    return *std::find_if(faces.begin(), faces.end(),
                         [](const TopoDS_Shape& face) { return boxOf(face).CornerMin().Z() > 19.9; });
  };
  const TopoDS_Shape column = loft({{foot, {}}, {top, {}}}, solid).shape;
  // The top face is left open and the walls get a thickness of 1 inwards. What remains at z = 20
  // is the rim between the outer and the inner outline.
  const TopoDS_Shape cup = shellBody(column, {faceAtTop(column)}, -1).shape;
  const Outcome lower = offsetFaces(cup, {faceAtTop(cup)}, -3);
  ASSERT_EQ(lower.status, Velt::Ok) << lower.why;
  const TopoDS_Shape above = BRepPrimAPI_MakeBox(gp_Pnt(-20, -20, 17), 40, 40, 10).Shape();
  // The box begins at 17, where the lowered rim lies, and covers the whole cup above it. The two
  // ways to shorten the cup must give the same volume.
  EXPECT_NEAR(volumeOf(lower.shape), volumeOf(engineBoolean(Combine::subtract, cup, above).shape), 1e-3);
}

// Walls that are almost tangent to each other have a badly defined intersection. When the rim moves beyond their ends, their edges
// are extended instead, and moving it back must restore the volume.
TEST(EditFaces, AHollowedLoftWithRoundCornersMovesOutAndBack)
{
  LoftOptions solid;
  solid.solid = true;
  // Each list is one column, with its sections 20 apart in height. A corner radius of 0 gives a
  // sharp square, and one of half the side gives a circle, so the walls change their form on the
  // way.
  const std::vector<RoundRectangle> columns[] = {{{22, 8, 2}, {12, 12, 0}}, {{12, 8, 2}, {24, 24, 12}, {14, 14, 7}}};
  for (const std::vector<RoundRectangle>& sections : columns)
  {
    std::vector<LoftRow> rows;
    for (const RoundRectangle& section : sections)
      rows.push_back({outline(section, 20. * double(rows.size())), {}});
    const TopoDS_Shape column = loft(rows, solid).shape;
    const double top = 20. * double(rows.size() - 1);
    const auto faceAt = [](const TopoDS_Shape& body, double height) {
      const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
      return *std::find_if(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
        const Bnd_Box box = boxOf(face);
        return box.CornerMin().Z() > height - 1e-3 && box.CornerMax().Z() < height + 1e-3;
      });
    };
    const TopoDS_Shape cup = shellBody(column, {faceAt(column, top)}, -1).shape;
    // The height of 1 is the inner floor of the cup, as the wall is 1 thick. The floor is lowered,
    // the rim raised and the underside moved down.
    const struct
    {
      double height, way;   // height of the face, and how far it moves upwards
      int out;              // 1 for faces that point upwards, otherwise -1
    } moves[] = {{1, -0.5, 1}, {top, 2, 1}, {0, -2, -1}};
    for (const auto& [height, way, out] : moves)
    {
      SCOPED_TRACE(testing::Message() << sections.size() << " sections, at " << height);
      // Offsets count along the normal. For the underside, which points down, a way of -2 times -1
      // is an offset of 2 outwards.
      const Outcome away = offsetFaces(cup, {faceAt(cup, height)}, out * way);
      ASSERT_EQ(away.status, Velt::Ok) << away.why;
      // An edit that returned the cup unchanged would pass the comparison at the end. So the
      // volume must have changed noticeably in between.
      EXPECT_GT(std::abs(volumeOf(away.shape) - volumeOf(cup)), 10);
      const Outcome back = offsetFaces(away.shape, {faceAt(away.shape, height + way)}, -out * way);
      ASSERT_EQ(back.status, Velt::Ok) << back.why;
      EXPECT_NEAR(volumeOf(back.shape), volumeOf(cup), 1e-3);
    }
  }
}

// The inner walls of these cups have been intersected anew: their edges run obliquely across the surfaces and leave them near the
// old rim. If the cup is made lower, its new rim may consist of new edges.
TEST(EditFaces, TheRimsOfTwistedCupsMove)
{
  // The sections are turned against each other by an eighth of a turn or less, so the ruled walls
  // between them are twisted.
  struct Section
  {
    RoundRectangle shape;
    double angle, height;
  };
  const struct
  {
    std::vector<Section> sections;
    double wall, way;
    bool isOpenBelow;
  } cases[] = {
    {{{{22, 14, 0}, M_PI_4, 0}, {{20, 24, 0}, 0, 10}, {{10, 14, 0}, M_PI_4, 22}}, 0.5, 2, false},
    {{{{16, 8, 3}, 0, 0}, {{8, 16, 2}, 0, 12}, {{22, 12, 1}, M_PI_4, 20}}, 0.3, -0.2, true},
  };
  for (const auto& [sections, wall, way, isOpenBelow] : cases)
  {
    SCOPED_TRACE(way);
    LoftOptions solid;
    solid.solid = solid.ruled = true;
    std::vector<LoftRow> rows;
    for (const Section& section : sections)
    {
      gp_Trsf turned;
      turned.SetRotation(gp::OZ(), section.angle);
      rows.push_back({BRepBuilderAPI_Transform(outline(section.shape, section.height), turned).Shape(), {}});
    }
    const TopoDS_Shape column = loft(rows, solid).shape;
    const double top = sections.back().height;
    const auto faceAt = [](const TopoDS_Shape& body, double height) {
      const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
      return *std::find_if(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
        const Bnd_Box box = boxOf(face);
        return box.CornerMin().Z() > height - 0.1 && box.CornerMax().Z() < height + 0.1;
      });
    };
    // The second cup is a tube: its lower face is left open too, so the walls end at two rims.
    std::vector<TopoDS_Shape> open = {faceAt(column, top)};
    if (isOpenBelow)
      open.push_back(faceAt(column, 0));
    const Outcome cup = shellBody(column, open, wall);
    ASSERT_EQ(cup.status, Velt::Ok) << cup.why;
    const Outcome moved = offsetFaces(cup.shape, {faceAt(cup.shape, top)}, way);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    // The box starts at the lower of the two rims. For a way of 2 it cuts the raised cup back at
    // 22. For -0.2 it cuts the original cup at 19.8.
    const TopoDS_Shape above = BRepPrimAPI_MakeBox(gp_Pnt(-20, -20, top + std::min(way, 0.)), 40, 40, 10).Shape();
    // The longer cup, cut at the height of the shorter, must have the same volume. This checks
    // both directions with one comparison and needs no formula for the twisted walls.
    const TopoDS_Shape& longer = way > 0 ? moved.shape : cup.shape;
    const TopoDS_Shape& shorter = way > 0 ? cup.shape : moved.shape;
    EXPECT_NEAR(volumeOf(engineBoolean(Combine::subtract, longer, above).shape), volumeOf(shorter), 1e-3);
  }
}

// Spline surfaces end at the rim of the body. A lofted cup must be extended along its own rulings, and so have the same volume as a
// conical one.
TEST(EditFaces, ALoftedCupGrowsAsARoundOneDoes)
{
  const auto circle = [](double z, double radius) -> TopoDS_Shape {
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2({0, 0, z}, gp::DZ()), radius)).Edge()).Wire();
  };
  LoftOptions solid;
  solid.solid = true;
  // Both bodies have the same form, 10 wide at the foot and 6 at a height of 20, but one has
  // spline walls and the other a cone.
  const TopoDS_Shape lofted = loft({{circle(0, 10), {}}, {circle(20, 6), {}}}, solid).shape,
                     round = BRepPrimAPI_MakeCone(10, 6, 20).Shape();
  const auto rimOf = [](const TopoDS_Shape& body) {
    const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
    return *std::find_if(faces.begin(), faces.end(),
                         [](const TopoDS_Shape& face) { return boxOf(face).CornerMin().Z() > 19.9; });
  };
  // Zero leaves the bodies solid, -1 hollows them, so that an inner wall has to grow as well.
  for (const double wall : {0., -1.})
  {
    double volumes[2] = {};
    for (const bool isRound : {false, true})
    {
      TopoDS_Shape body = isRound ? round : lofted;
      if (wall != 0)
        body = shellBody(body, {rimOf(body)}, wall).shape;
      // The cone goes on with the same slope, from a radius of 6 at 20 to 4.4 at 28. A wall
      // extended along its tangents elsewhere would deviate from that.
      const Outcome taller = offsetFaces(body, {rimOf(body)}, 8);
      ASSERT_EQ(taller.status, Velt::Ok) << taller.why;
      EXPECT_EQ(entitiesOf(taller.shape, TopAbs_FACE).size(), entitiesOf(body, TopAbs_FACE).size());
      volumes[isRound] = volumeOf(taller.shape);
    }
    EXPECT_NEAR(volumes[0], volumes[1], 1e-3) << wall;
  }
}

// The edge between the wall and the bite is part of a closed curve, which begins where the seam of the wall ends.
TEST(EditFaces, TheWallOfABiteMovesWhereASeamEndsAtIt)
{
  const auto circle = [](const gp_Pnt& middle, double radius) -> TopoDS_Shape {
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(middle, gp::DZ()), radius)).Edge()).Wire();
  };
  LoftOptions solid;
  solid.solid = true;
  const TopoDS_Shape leaning = loft({{circle({0, 0, -10}, 7), {}}, {circle({-2, 0, 2}, 9), {}}}, solid).shape;
  // The position along x is the only parameter. So the body moved by 0.5 can be compared with one
  // that was cut at 10 instead of 9.5.
  const auto biteAt = [](double x) {
    return BRepPrimAPI_MakeCone(gp_Ax2({x, -1.375, 1.7213}, {0, -1, std::sqrt(3)}), 7.5, 3.75, 14.5).Shape();
  };
  const TopoDS_Shape body = combine(Combine::subtract, leaning, biteAt(9.5)).shape;   // puts the seam at a vertex
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  // The lofted wall is no cone to the engine, though it looks similar. The only face with that
  // type is the one the tool has left.
  const auto wall = std::find_if(faces.begin(), faces.end(), [](const TopoDS_Shape& face) {
    return BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Cone;
  });
  ASSERT_NE(wall, faces.end());
  gp_Trsf aside;
  aside.SetTranslation({0.5, 0, 0});
  const Outcome moved = moveEntities(body, {{*wall, aside}});
  ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
  EXPECT_NEAR(volumeOf(moved.shape), volumeOf(engineBoolean(Combine::subtract, leaning, biteAt(10)).shape), 1e-3);
  // The moved body must also work as input for a next step. The two halves of a cut have to add up
  // to the whole, which they would not if an edge were badly closed.
  const Halves halves = cutByPlane(moved.shape, gp_Pln(gp_Pnt(), gp::DX()));
  ASSERT_EQ(halves.front.status, Velt::Ok) << halves.front.why;
  EXPECT_NEAR(volumeOf(halves.front.shape) + volumeOf(halves.back.shape), volumeOf(moved.shape), 1e-3);
}
