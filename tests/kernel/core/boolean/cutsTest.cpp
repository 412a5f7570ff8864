/*
 * Checks how planes and sheets cut solids and sheet bodies, how shapes are imprinted on them, and
 * how bodies are sectioned, separated and exploded. The kernel's volumes, areas and counts of
 * faces and edges are compared with values that follow from simple shapes. Some tests pass BODY
 * pointers to VxApp and Boolean, others call cutByPlane, cutBySheet, combine and imprint directly
 * on shapes. A body that is cut keeps its front part in the same object and yields the back part
 * as a new one, so the BodyPtr owners must match that. Poses, sizes and distances vary because
 * rounding decides where geometry merely touches.
 */
#include "../measure/drilled.h"
#include "costs.h"
#include "piles.h"

#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "boolean/grazes.h"
#include "join/pieceJoin.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "measure/extents.h"
#include "planar.h"
#include "relocation.h"
#include "shape/edgeSides.h"
#include "shape/shapes.h"
#include "solid/primitives.h"
#include "solid/sheets.h"
#include "tolerances.h"

#include "gePlane.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Precision.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <gp.hxx>
#include <gp_Ax1.hxx>
#include <gp_Circ.hxx>
#include <gp_Elips.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

constexpr double pi = M_PI;

// The box is centred on the origin, so a height of 4 spans z = -2 to 2. The expected values below
// rely on this. The returned BodyPtr takes over the raw body.
BodyPtr box(double length, double width, double height)
{
  BODY* body = nullptr;
  EXPECT_EQ(VxApp::box(length, width, height, body), Velt::Ok);
  return BodyPtr(asBody(body));
}

BodyPtr disk(double radius, VxGePoint3d center = {}, VxGeVector3d normal = {0, 0, 1})
{
  return BodyPtr(asBody(Create::planarDiskBody(center, normal, radius)));
}

double volumeOf(const BodyPtr& body)
{
  // The qualifier is needed: inside this namespace the plain name finds only the overload that
  // takes a BodyPtr and hides the one for shapes.
  return kel::volumeOf(shapeOf(*body));
}
double areaOf(const BodyPtr& body)
{
  return kel::areaOf(shapeOf(*body));
}

// Cuts the body with the plane and returns the part behind it. Null if the plane does not cut the body.
BodyPtr cutOffBehind(BodyPtr& body, const VxGePlane& plane)
{
  BODY *kept = body.get(), *other = nullptr;
  EXPECT_TRUE(Boolean::sectionBodyByPlane(kept, plane, other));
  // The caller's BodyPtr still owns the front part, so the call must leave that part in the same
  // object. A replaced pointer would make the owner refer to the wrong body.
  EXPECT_EQ(kept, body.get());
  return BodyPtr(asBody(other));
}

}   // namespace

TEST(Cuts, APlaneHalvesSolidsAndSheets)
{
  BodyPtr body = box(4, 4, 4);
  FACE* const top = body->faces[0];
  VxApp::attachIntAttribToEntity(top, "paint", 7);
  // The block spans z = -2 to 2 and the plane lies at z = 1 with its normal upwards. In front
  // remains 4 * 4 * 1 = 16, behind it 4 * 4 * 3 = 48.
  const BodyPtr low = cutOffBehind(body, {{0, 0, 1}, {0, 0, 1}});
  ASSERT_TRUE(low);
  EXPECT_NEAR(volumeOf(body), 16, 1e-9);
  EXPECT_NEAR(volumeOf(low), 48, 1e-9);
  // The face in front of the plane must remain the same object, so that pointers and attributes
  // held by callers stay valid. The face made by the cut comes last, at index 5, and records its
  // role as a cut.
  EXPECT_EQ(body->faces[0], top);
  Origin origin;
  EXPECT_TRUE(getOrigin(body->faces[5], origin));
  EXPECT_EQ(origin.role, uint32_t(Role::cut));

  EXPECT_FALSE(cutOffBehind(body, {{0, 0, 2}, {0, 0, 1}})) << "the plane only touches";
  EXPECT_FALSE(cutOffBehind(body, {{0, 0, 9}, {0, 0, 1}}));
  EXPECT_NEAR(volumeOf(body), 16, 1e-9);

  BodyPtr sheet = disk(2);
  // The plane is oblique but passes through the disk's centre, so it crosses the disk along a
  // diameter. Each part has half of the area 4 * pi.
  const BodyPtr rest = cutOffBehind(sheet, {{0, 0, 0}, {1, 1, 1}});
  ASSERT_TRUE(rest);
  EXPECT_NEAR(areaOf(sheet), 2 * pi, 1e-6);
  EXPECT_NEAR(areaOf(rest), 2 * pi, 1e-6);
}

// A plane through the pole of a ball: the engine may miss the ball altogether, in some poses but not in others.
TEST(Cuts, APlaneThroughThePoleOfABallHalvesIt)
{
  for (const double turn : {0., 0.7, pi / 2})
  {
    BODY *ball = nullptr, *block = nullptr;
    ASSERT_EQ(VxApp::sphere({}, 1, ball), Velt::Ok);
    ASSERT_EQ(VxApp::box(2, 3, 2, block), Velt::Ok);
    // The rightmost matrix acts first: the ball is turned so that its poles lie along x, then
    // moved. One pole comes to (3, -5, 1), which lies on the cutting plane x + y = -2 used below.
    ASSERT_TRUE(
      Base::transformBody(ball, VxGeMatrix3d::translation({4, -5, 1}) * VxGeMatrix3d::rotation(pi / 2, {0, 1, 0})));
    // Operation 0 unites, 1 intersects and 2 subtracts the first body from the second. The result
    // is left in the second body, here the block. Ball and block do not meet, so the union has two
    // lumps.
    ASSERT_EQ(VxApp::booleanBodies(0, ball, block), Velt::Ok);
    BodyPtr both(asBody(block));
    const VxGeMatrix3d pose = VxGeMatrix3d::rotation(turn, {1, 2, 3});
    ASSERT_TRUE(Base::transformBody(block, pose));
    const BodyPtr back = cutOffBehind(both, {pose * VxGePoint3d(-3, 1, 0), pose * VxGeVector3d(1, 1, 0)});
    ASSERT_TRUE(back) << turn;
    // A spherical cap that begins at 1/sqrt(2) of the radius, and a prism cut off the block's corner.
    const double depth = 1 - std::sqrt(0.5);
    // The ball's centre (4, -5, 1) has x + y = -1 and is thus 1/sqrt(2) from the plane x + y = -2,
    // which gives the depth of the cap. The block's corner at (-1, -1.5) loses a triangle with
    // legs of 0.5 over a height of 2, which is 0.25.
    EXPECT_NEAR(volumeOf(back), pi * depth * depth * (3 - depth) / 3 + 2 * 0.5 * 0.5 / 2, 1e-6) << turn;
    EXPECT_EQ(back->lumps.size(), 2u);
  }
}

// A cone as large as a roof in millimetres. In its halves the apex is slightly off, and so close to it even a tiny distance is a
// large angle.
TEST(Cuts, HalvesOfASpireHaveHalfItsVolume)
{
  const double radius = 1000, height = 2000, half = pi * radius * radius * height / 6;
  // The surface of a half is half the base disk, half the cone's wall and the triangle made by the
  // cut. That triangle has the base 2 * radius and the given height, hence radius * height.
  const double skin = pi * radius * (radius + std::hypot(radius, height)) / 2 + radius * height;
  for (const double turn : {0., 1.})
  {
    BODY* cone = nullptr;
    ASSERT_EQ(VxApp::frustum(height, radius, radius, 0, cone), Velt::Ok);
    const VxGeMatrix3d pose = VxGeMatrix3d::translation({0, 0, 300}) * VxGeMatrix3d::rotation(turn, {0, 0, 1});
    ASSERT_TRUE(Base::transformBody(cone, pose));
    BodyPtr front(asBody(cone));
    BodyPtr back = cutOffBehind(front, {pose * VxGePoint3d(), pose * VxGeVector3d(1, 1, 0)});
    ASSERT_TRUE(back) << turn;
    for (const BodyPtr* part : {&front, &back})
    {
      // The tolerance is relative because the volume is about 1e9. An absolute one as small as
      // those for the little blocks would be below what can be computed here.
      EXPECT_NEAR(volumeOf(*part), half, 1e-7 * half) << turn;
      EXPECT_NEAR(areaOf(*part), skin, 1e-7 * skin) << turn;
    }
  }
}

// Cuts a part of a sphere that a slot has left and that lies across the sphere's seam.
TEST(Cuts, APlaneHalvesPartsOfBalls)
{
  BODY *ball = nullptr, *slot = nullptr;
  ASSERT_EQ(VxApp::sphere({}, 5, ball), Velt::Ok);
  ASSERT_EQ(VxApp::box(6, 5, 12, slot), Velt::Ok);
  ASSERT_TRUE(Base::transformBody(slot, VxGeMatrix3d::rotation(2.8, {1, 1, 1}) * VxGeMatrix3d::translation({2, 1, 2})));
  ASSERT_EQ(VxApp::booleanBodies(2, slot, ball), Velt::Ok);
  const BodyPtr rest(asBody(ball));
  // Only the spherical face is of interest, and the slot also leaves planar ones. The sheet made
  // from it has no volume, so the test compares areas: what the two parts cover must add up to the
  // face before the cut.
  const auto round =
    std::find_if(rest->faces.begin(), rest->faces.end(), [](FACE* face) { return !Topo::VxKelFace(face).isPlanar(); });
  ASSERT_NE(round, rest->faces.end());
  FACE* const faces[] = {*round};
  BODY* sheet = nullptr;
  ASSERT_EQ(VxApp::createBodyFromFaces(sheet, faces, 1), Velt::Ok);
  BodyPtr front(asBody(sheet));
  const double whole = areaOf(front);
  const BodyPtr back = cutOffBehind(front, {{3, -2, 3}, {-1, 1, 1}});
  ASSERT_TRUE(back);
  EXPECT_NEAR(areaOf(front) + areaOf(back), whole, 1e-5);
}

// Planes that contain faces or axes of the body. In these sections, edges touch each other.
TEST(Cuts, HalvesLieOnTheirSidesAndMeetInTheSection)
{
  const auto block = [](double x, double y, double z, double length, double width, double height) {
    return BRepPrimAPI_MakeBox(gp_Pnt(x, y, z), length, width, height).Shape();
  };
  const auto bore = [](const gp_Pnt& start, const gp_Dir& way, double radius, double length) {
    return BRepPrimAPI_MakeCylinder(gp_Ax2(start, way), radius, length).Shape();
  };
  const auto without = [](TopoDS_Shape solid, const std::vector<TopoDS_Shape>& tools) {
    for (const TopoDS_Shape& tool : tools)
      solid = combine(Combine::subtract, solid, tool).shape;
    return solid;
  };
  const TopoDS_Shape tube =
    without(bore({}, gp::DZ(), 15, 35), {bore({}, gp::DZ(), 10, 35), bore({9.2388, 3.82683, 0}, gp::DZ(), 3, 20)});
  const struct
  {
    const char* name;
    TopoDS_Shape solid;
    // The plane is perpendicular to x at this place and its normal points along +x, so front is
    // the volume at larger x. The section is the area in which the plane meets the closed solid,
    // including faces that lie in the plane.
    double x, front, section;
  } cases[] = {
    {"one of two blocks ends there", compoundOf({block(0, 0, 0, 30, 50, 50), block(40, 0, 0, 10, 50, 50)}), 30, 25000,
     2500},
    {"a bore along a pocket",
     without(block(0, 0, 0, 110, 20, 30), {bore({0, 10, 25}, gp::DX(), 5, 110), block(55, 0, 0, 15, 5, 30)}), 55,
     55 * (600 - 25 * pi) - 2250, 600 - 25 * pi},
    {"a groove beside two pockets",
     without(block(0, 0, 0, 30, 60, 40),
             {bore({10, 0, 1.25}, gp::DY(), 2.5, 60), block(12.5, 2.5, 0, 15, 50, 2.5), block(5, 10, 0, 25, 40, 2.5)}),
     12.5, 39875, 2300},
    {"a tube with a slanting top", cutByPlane(tube, gp_Pln({12.5, 0, 12.5}, gp_Dir(-1, 0, -1))).front.shape, 0,
     3104.8846, 250},
    {"it touches a ball in a corner",
     shapeOf(pileFrom("+ring 35 10 z @ 0 0 0; +wedge 37.5 35 20 @ 0 0 -10; +ball 20 @ -15 35 -10")), 5, 37292.740,
     1089.0739},
    {"it touches a column on a ring", shapeOf(pileFrom("+ring 40 15 z @ 0 0 0; +column 5 50 y @ -30.625 0 -15")),
     -35.625, 154848.571, 2220.004},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const gp_Pln plane({c.x, 0, 0}, gp::DX());
    const Halves halves = cutByPlane(c.solid, plane);
    ASSERT_EQ(halves.front.status, Velt::Ok) << halves.front.why;
    EXPECT_NEAR(kel::volumeOf(halves.front.shape), c.front, 0.01);
    EXPECT_NEAR(kel::volumeOf(halves.back.shape), kel::volumeOf(c.solid) - c.front, 0.01);
    // Right volumes alone could hide pieces that ended up on the wrong side. The extents show that
    // no half reaches past the plane by more than the tolerance.
    EXPECT_GT(extentsOf(halves.front.shape).low.X(), c.x - kSamePlace);
    EXPECT_LT(extentsOf(halves.back.shape).high.X(), c.x + kSamePlace);
    // The section is computed separately from the halves, by intersecting the plane's unbounded
    // face with the solid. It must therefore cope with the touching edges on its own.
    const Outcome section = combine(Combine::intersect, unboundedFace(plane), c.solid);
    ASSERT_EQ(section.status, Velt::Ok) << section.why;
    EXPECT_NEAR(kel::areaOf(section.shape), c.section, 1e-3);

    // A sheet that extends beyond the solid must cut it in the same way, but it does not separate lumps that are apart already.
    const Halves bySheet = cutBySheet(c.solid, boundedTo(c.solid, unboundedFace(plane)).shape);
    ASSERT_EQ(bySheet.front.status, Velt::Ok) << bySheet.front.why;
    // For the two blocks the sheet only covers an end face and separates nothing, so the whole
    // volume of 100000 stays in front instead of 25000.
    EXPECT_NEAR(kel::volumeOf(bySheet.front.shape),
                entitiesOf(c.solid, TopAbs_SOLID).size() > 1 ? kel::volumeOf(c.solid) : c.front, 0.01);
  }
}

TEST(Cuts, HalvesOfAColumnHaveOneWallEach)
{
  const TopoDS_Shape column = makeFrustum(5, 2, 2, 2).shape;
  gp_Trsf mirror;
  // Mirrors in the plane y = 0. This reverses the handedness of the column, so the wall must also
  // stay whole when its surface runs the other way round.
  mirror.SetMirror(gp_Ax2(gp::Origin(), gp::DY()));
  for (const TopoDS_Shape& body : {column, transformed(column, mirror).shape})
    for (const gp_Dir& across : {gp::DX(), gp::DY(), gp_Dir(1, 1, 0), gp_Dir(1, 3, 0)})
    {
      const Halves halves = cutByPlane(body, gp_Pln({0.3, 0, 0}, across));
      for (const Outcome& half : {halves.front, halves.back})
      {
        ASSERT_EQ(half.status, Velt::Ok);
        // A half has a top, a bottom, the cut and one wall. Its edges are two arcs, two chords and
        // two upright lines. If the column's seam remained as a line, the wall would count twice
        // and there would be more edges.
        EXPECT_EQ(entitiesOf(half.shape, TopAbs_FACE).size(), 4u);
        EXPECT_EQ(entitiesOf(half.shape, TopAbs_EDGE).size(), 6u);
      }
    }
}

// Cuts an elliptic dome, a bowl with a pointed bottom, and a bullet through their axes. A half united with its mirror image must be
// the whole body again. A rod whose wall passes through the pole must divide these bodies without loss, too.
TEST(Cuts, DomesAndBowlsAreDividedUpToTheirPole)
{
  const Handle(TColgp_HArray1OfPnt) places = new TColgp_HArray1OfPnt(1, 4);
  places->SetValue(1, {40, 0, 80});
  places->SetValue(2, {45, 0, 40});
  places->SetValue(3, {30, 0, 8});
  places->SetValue(4, {0, 0, 0});
  GeomAPI_Interpolate bowl(places, false, Precision::Confusion());
  bowl.Perform();
  // Each outline runs from the rim to the tip on the z axis, and the border below relies on that
  // order. The ellipse goes from (300, 0, 0) to (0, 0, 150). The arc around x = -80 ends where cos
  // is 0.8: x = -80 + 80 = 0 and z = 100 * 0.6 = 60.
  const TopoDS_Edge outlines[] = {
    BRepBuilderAPI_MakeEdge(gp_Elips({gp::Origin(), -gp::DY(), gp::DX()}, 300, 150), 0, pi / 2),
    BRepBuilderAPI_MakeEdge(bowl.Curve()),
    BRepBuilderAPI_MakeEdge(gp_Circ({{-80, 0, 0}, -gp::DY(), gp::DX()}, 100), 0, std::acos(0.8))};
  for (const TopoDS_Edge& outline : outlines)
  {
    const BRepAdaptor_Curve curve(outline);
    const gp_Pnt rim = curve.Value(curve.FirstParameter()), tip = curve.Value(curve.LastParameter()),
                 middle(0, 0, rim.Z());
    // The outline is closed by an edge along the axis and one from the axis to the rim. Revolved
    // around z, the first sweeps no surface and the second makes the flat side.
    const TopoDS_Wire border =
      BRepBuilderAPI_MakeWire(outline, BRepBuilderAPI_MakeEdge(tip, middle), BRepBuilderAPI_MakeEdge(middle, rim));
    const auto turned = [&](double angle) {
      return bodyForm(BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(border).Face(), gp::OZ(), angle).Shape());
    };
    const TopoDS_Shape whole = turned(2 * pi);
    // A half made by revolution instead of a cut is tested as well. It turns from +x through +y,
    // so it lies where y is positive and its mirror plane has the normal y.
    std::vector<std::pair<TopoDS_Shape, gp_Dir>> halves = {{turned(pi), gp::DY()}};
    for (const gp_Dir& across : {gp::DX(), gp::DY(), gp_Dir(1, 3, 0)})
      halves.emplace_back(cutByPlane(whole, gp_Pln(gp::Origin(), across)).front.shape, across);
    for (const auto& [half, across] : halves)
    {
      EXPECT_NEAR(kel::volumeOf(half) / kel::volumeOf(whole), 0.5, 1e-8);
      gp_Trsf mirror;
      mirror.SetMirror(gp_Ax2(gp::Origin(), across));
      const Outcome joined = combine(Combine::unite, half, transformed(half, mirror).shape);
      ASSERT_EQ(joined.status, Velt::Ok) << joined.why;
      EXPECT_NEAR(kel::areaOf(joined.shape) / kel::areaOf(whole), 1, 1e-8);
    }
    // The rod has radius 4 around x = 4, so its wall contains the z axis and hence the pole. It
    // spans z = -1 to 199, beyond both ends of these bodies, the tallest of which is 150.
    const TopoDS_Shape rod = BRepPrimAPI_MakeCylinder(gp_Ax2({4, 0, -1}, gp::DZ()), 4, 200).Shape();
    const Outcome core = combine(Combine::intersect, whole, rod), rest = combine(Combine::subtract, whole, rod);
    ASSERT_EQ(core.status, Velt::Ok) << core.why;
    ASSERT_EQ(rest.status, Velt::Ok) << rest.why;
    EXPECT_NEAR((kel::volumeOf(core.shape) + kel::volumeOf(rest.shape)) / kel::volumeOf(whole), 1, 1e-8);
  }
}

// The cutting plane touches the torus from inside, so the section curves of one half cross in that point. A seam of the other half
// ends there, but its rim must remain one edge.
TEST(Cuts, TheRimOfWhatIsCutOffARingIsOneEdge)
{
  for (const double turn : {0., 0.9, 2.3})
  {
    // The ring turns about its own axis while the plane stays. Its shape is the same each time,
    // but its seam meets the plane elsewhere.
    gp_Trsf around;
    around.SetRotation(gp::OZ(), turn);
    const Halves halves = cutByPlane(transformed(makeTorus({}, 6.6, 5).shape, around).shape, {{1.8, 0, 0}, gp::DX()});
    ASSERT_EQ(halves.front.status, Velt::Ok) << halves.front.why;
    EXPECT_EQ(entitiesOf(halves.front.shape, TopAbs_EDGE).size(), 1u) << turn;
  }
}

TEST(Cuts, ImprintsOfARingThatTouchesAreAlikeInAnySize)
{
  for (const double size : {1., 25.4, 1000.})
  {
    const Outcome drawn =
      imprint(makeBox(9 * size, 2 * size, 2 * size).shape, makeTorus({}, 7 * size, 2.5 * size).shape);
    ASSERT_EQ(drawn.status, Velt::Ok) << drawn.why;
    // The ring's inner radius is 7 - 2.5 = 4.5, so it touches both ends of the box at x = 4.5 and
    // -4.5. There two lines cross and divide each end into 4 faces. Each side at y = 1 and -1 is
    // cut near both ends into 3, and top and bottom stay whole: 8 + 6 + 2 = 16.
    EXPECT_EQ(entitiesOf(drawn.shape, TopAbs_FACE).size(), 16u) << size;
  }
}

TEST(Cuts, ASheetSlicesWhatItSeparates)
{
  const struct
  {
    double radius, volume;
  } cases[] = {{9, 24}, {1, 0}};   // the small disk ends inside the block
  // The sheet lies at z = 0.5 with its normal upwards, so the part in front is 4 * 4 * 1.5 = 24. A
  // volume of 0 marks the case in which nothing is separated.
  for (const auto& c : cases)
  {
    BodyPtr body = box(4, 4, 4);
    BODY *sheet = disk(c.radius, {0, 0, 0.5}, {0, 0, 1}).release(), *solid = body.get(), *one = nullptr, *two = nullptr;
    const BodyPtr keep(asBody(sheet));
    ASSERT_EQ(VxApp::sliceBodyBySheet(sheet, solid, one, two), Velt::Ok);
    EXPECT_EQ(sheet, keep.get());
    if (c.volume == 0)
    {
      // If nothing is separated, the solid keeps its pointer and both outputs are null. After a
      // real cut it is the other way round: the solid is null, the first part is the object passed
      // in, and the second is new and needs an owner.
      EXPECT_EQ(solid, body.get());
      EXPECT_FALSE(one || two);
      continue;
    }
    EXPECT_EQ(solid, nullptr);
    EXPECT_EQ(one, body.get());
    const BodyPtr other(asBody(two));
    EXPECT_NEAR(volumeOf(body), c.volume, 1e-9);
    EXPECT_NEAR(volumeOf(other), 64 - c.volume, 1e-9);
  }

  // A tube separates its inside from the rest. Its normals point away from the axis.
  BodyPtr block = box(4, 4, 4);
  const TopoDS_Shape cylinder = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, -3), gp::DZ()), 1, 6).Shape();
  const BodyPtr tube = bodyFrom(entitiesOf(cylinder, TopAbs_FACE)[0]);
  BODY *sheet = tube.get(), *solid = block.get(), *one = nullptr, *two = nullptr;
  ASSERT_EQ(VxApp::sliceBodyBySheet(sheet, solid, one, two), Velt::Ok);
  // The normals point outwards, so the core lies behind the sheet and arrives as the second part.
  // Its volume is pi * 1 * 1 * 4, the height of the block and not of the longer tube.
  const BodyPtr core(asBody(two));
  ASSERT_TRUE(core);
  EXPECT_NEAR(volumeOf(core), 4 * pi, 1e-6);
}

// A sheet cuts one of two blocks. In inclined poses the bounding boxes of both blocks reach the sheet.
TEST(Cuts, OneOfTwoLumpsIsCutWhicheverWayTheyLean)
{
  gp_Trsf up, lean;
  up.SetTranslation({0, 0, 3.5});
  const TopoDS_Shape blocks = compoundOf({makeBox(2, 1, 2).shape, transformed(makeBox(3, 7, 3).shape, up).shape});
  for (const double angle : {0.0, 0.7, 2.0})
  {
    SCOPED_TRACE(angle);
    lean.SetRotation(gp_Ax1({}, gp_Dir(1, 2, 3)), angle);
    const TopoDS_Shape sheet = BRepBuilderAPI_MakeFace(gp_Pln(), -3, 3, -0.5, 0.5);
    const Halves halves = cutBySheet(transformed(blocks, lean).shape, transformed(sheet, lean).shape);
    ASSERT_EQ(halves.front.status, Velt::Ok) << halves.front.why;
    // The sheet halves the small block of 2 * 1 * 2 = 4. The large one of 3 * 7 * 3 = 63 is not
    // cut and stays in front, so the front has 63 + 2 = 65 and the back 2.
    EXPECT_NEAR(kel::volumeOf(halves.front.shape), 65, 1e-6);
    EXPECT_NEAR(kel::volumeOf(halves.back.shape), 2, 1e-6);
  }
}

TEST(Cuts, AFaceThatLiesInThePlaneStaysWithItsSheet)
{
  const TopoDS_Shape skin = sheetOf(makeBox(2, 2, 2).shape).shape;
  // The plane contains the bottom of the box's skin, and the other faces lie above it. The bottom
  // must not be split off: all six faces, 6 * 4 = 24, stay in front and nothing is behind.
  const Halves below = cutByPlane(skin, gp_Pln(gp_Pnt(0, 0, -1), gp::DZ()));
  EXPECT_NEAR(kel::areaOf(below.front.shape), 24, 1e-9);
  EXPECT_TRUE(entitiesOf(below.back.shape, TopAbs_FACE).empty());
}

TEST(Cuts, ASheetLeavesNoLinesWhereItSeparatesNothing)
{
  const TopoDS_Shape large = BRepPrimAPI_MakeBox(gp_Pnt(-2, -2, -2), 4, 4, 4).Shape();
  const TopoDS_Shape small = BRepPrimAPI_MakeBox(gp_Pnt(2.5, -0.5, -0.5), 1, 1, 1).Shape();
  BodyPtr both = bodyFrom(compoundOf({large, small}));
  const BodyPtr cutter = disk(1.3, {3, 0, 0.25});   // reaches through the small block and ends in the large one
  BODY *sheet = cutter.get(), *solid = both.get(), *one = nullptr, *two = nullptr;
  ASSERT_EQ(VxApp::sliceBodyBySheet(sheet, solid, one, two), Velt::Ok);
  const BodyPtr other(asBody(two));
  ASSERT_TRUE(other);
  // The small block becomes two blocks and the large one is left as it was, so there are three
  // blocks with 12 edges each. A line left where the disk ends inside the large block would add
  // edges.
  EXPECT_EQ(both->edges.size() + other->edges.size(), 3u * 12);
}

TEST(Cuts, SectionsOfSolidsAndSheets)
{
  // The common area of a disk and a solid is a region.
  BODY *sheet = disk(9, {0, 0, 1}, {0, 0, 1}).release(), *copy = box(4, 4, 4).release();
  ASSERT_EQ(VxApp::booleanBodies(1, sheet, copy), Velt::Ok);
  const BodyPtr region(asBody(copy));
  ASSERT_TRUE(region);
  EXPECT_TRUE(Query::isEntityRegion(region.get()));
  EXPECT_NEAR(areaOf(region), 16, 1e-9);

  // The section of a solid and a plane consists of its curves.
  const BodyPtr body = box(4, 4, 4), plane = disk(-1, {0, 0, 1}), away = disk(1, {9, 9, 9});
  BODY* wires = nullptr;
  ASSERT_EQ(VxApp::sectionBody(plane.get(), body.get(), wires), Velt::Ok);
  const BodyPtr outline(asBody(wires));
  ASSERT_TRUE(outline);
  EXPECT_EQ(outline->wires.size(), 1u);
  EXPECT_EQ(outline->edges.size(), 4u);
  EXPECT_EQ(VxApp::sectionBody(away.get(), body.get(), wires), Velt::Ok);
  // The variable still held the previous outline, which has its own owner. A section that finds
  // nothing is no error but must reset the output to null.
  EXPECT_EQ(wires, nullptr);
}

TEST(Cuts, ImprintsDivideFaces)
{
  const struct
  {
    const char* name;
    TopoDS_Shape tool;
    size_t faces;
    Velt::ErrorStatus status;
  } cases[] = {
    {"line across", BRepBuilderAPI_MakeEdge(gp_Pnt(-2, 0, 2), gp_Pnt(2, 0, 2)).Shape(), 7, Velt::Ok},
    {"circle inside", BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(gp_Pnt(0, 0, 2), gp::DZ()), 1)).Shape(), 7, Velt::Ok},
    {"line that ends inside", BRepBuilderAPI_MakeEdge(gp_Pnt(-1, 0, 2), gp_Pnt(1, 0, 2)).Shape(), 6, Velt::Ok},
    {"plane through the middle", unboundedFace(gp_Pln(gp_Pnt(0, 0, 1), gp::DZ())), 10, Velt::Ok},
    {"cylinder standing on top", BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, 2), gp::DZ()), 1, 1).Shape(), 7,
     Velt::Ok},
    {"line above", BRepBuilderAPI_MakeEdge(gp_Pnt(-2, 0, 3), gp_Pnt(2, 0, 3)).Shape(), 6, Velt::NotApplicable},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const BodyPtr body = box(4, 4, 4), tool = bodyFrom(c.tool);
    const size_t edges = body->edges.size();
    EXPECT_EQ(VxApp::imprint(tool.get(), body.get()), c.status);
    EXPECT_EQ(body->faces.size(), c.faces);
    EXPECT_EQ(body->edges.size() > edges, c.status == Velt::Ok);
    EXPECT_NEAR(volumeOf(body), 64, 1e-9);
  }
}

TEST(Cuts, LinesAreImprintedOneByOne)
{
  const struct
  {
    const char* name;
    TopoDS_Shape line;
    size_t faces, edges;
  } cases[] = {
    {"ends inside", BRepBuilderAPI_MakeEdge(gp_Pnt(-1, 0, 2), gp_Pnt(1, 0, 2)).Shape(), 6, 13},
    {"crosses the first", BRepBuilderAPI_MakeEdge(gp_Pnt(0, -1, 2), gp_Pnt(0, 1, 2)).Shape(), 6, 16},
    {"goes on to a border", BRepBuilderAPI_MakeEdge(gp_Pnt(1, 0, 2), gp_Pnt(2, 0, 2)).Shape(), 6, 18},
    {"goes on to the other", BRepBuilderAPI_MakeEdge(gp_Pnt(-1, 0, 2), gp_Pnt(-2, 0, 2)).Shape(), 7, 20},
    {"touches all borders", BRepBuilderAPI_MakeEdge(gp_Circ(gp_Ax2(gp_Pnt(0, 0, 2), gp::DZ()), 2)).Shape(), 11, 26},
  };
  // One body collects all lines, so the counts are cumulative and the order of the cases matters.
  // The second line divides the first and itself: 13 + 3 = 16. Each line to a border also splits
  // that border, adding two edges, and the second of them completes a cut. The circle adds 4 arcs
  // and splits two more borders, 20 + 6 = 26, and cuts off 4 corners.
  const BodyPtr body = box(4, 4, 4);
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    const BodyPtr tool = bodyFrom(c.line);
    EXPECT_EQ(VxApp::imprint(tool.get(), body.get()), Velt::Ok);
    EXPECT_EQ(body->faces.size(), c.faces);
    EXPECT_EQ(body->edges.size(), c.edges);
    EXPECT_NEAR(areaOf(body), 96, 1e-9);
    EXPECT_NEAR(volumeOf(body), 64, 1e-9);
  }
}

// Imprints a block on a column. Two of its sides cross the column's wall; the other two only touch it, so rounding decides whether
// the engine finds a line there. None must be drawn.
TEST(Cuts, TouchingFacesImprintNothing)
{
  const struct
  {
    double length, width;   // of the block
    size_t faces;           // a patch that lies across the column's seam counts twice
  } cases[] = {{2, 3, 5}, {3, 2, 6}};
  for (const auto& c : cases)
    for (const double away : {0, 1, 300})
    {
      SCOPED_TRACE(testing::Message() << c.length << ' ' << away);
      BODY* column = nullptr;
      ASSERT_EQ(VxApp::frustum(3, 1.5, 1.5, 1.5, column), Velt::Ok);
      const BodyPtr body(asBody(column)), block = box(c.length, c.width, 2);
      for (const BodyPtr* placed : {&body, &block})
        ASSERT_TRUE(Base::transformBody(placed->get(), VxGeMatrix3d::translation({3000 * away, -1000 * away, 200})));
      EXPECT_EQ(VxApp::imprint(block.get(), body.get()), Velt::Ok);
      // The column starts with 3 faces and the block marks two patches on its wall, hence 5. With
      // a length of 3 the patches lie at the ends of x and one is divided by the seam, hence 6.
      // Cleaning must remove these lines and restore 3.
      EXPECT_EQ(body->faces.size(), c.faces);
      EXPECT_EQ(VxApp::cleanEntity(body.get()), Velt::Ok);
      EXPECT_EQ(body->faces.size(), 3u);
    }
}

// An imprinted curve touches edges of the block. Rounding decides whether the engine finds that they cross, which differs between
// poses.
TEST(Cuts, ImprintedCirclesMayTouchEdgesInAnyPose)
{
  // The ring is centred on the block's edge at x = -2, z = -2. It leaves a circle of radius 0.5 in
  // each of the two faces that meet there, centred 3.5 from that edge. As 3.5 + 0.5 = 4, both
  // touch the opposite edge of their face. Two circles make 6 + 2 = 8 faces.
  const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(gp_Ax2(gp_Pnt(-2, 0, -2), gp::DY()), 3.5, 0.5).Shape();
  for (const double scale : {1.0, 25.4, 1e3})
    for (const double angle : {0.0, 0.7, M_PI_2})
    {
      SCOPED_TRACE(std::to_string(scale) + " turned by " + std::to_string(angle));
      const VxGeMatrix3d pose = VxGeMatrix3d::scaling(scale) * VxGeMatrix3d::rotation(angle, {1, 2, 3});
      const BodyPtr body = box(4, 4, 4), tool = bodyFrom(ring);
      for (const BodyPtr* placed : {&body, &tool})
        ASSERT_TRUE(Base::transformBody(placed->get(), pose));
      EXPECT_EQ(VxApp::imprint(tool.get(), body.get()), Velt::Ok);
      EXPECT_EQ(body->faces.size(), 8u);
    }
}

TEST(Cuts, ImprintsOnBallsAreCleanedInAnySize)
{
  // One end of the drum, at y = -3.5, only touches the ball of radius 3.5. The wall and the other
  // end cross it and together mark a single patch, so there are 2 faces until cleaning joins them
  // again.
  const TopoDS_Shape drum = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(-3, -3.5, -3), gp::DY()), 5.5, 3).Shape();
  for (const double scale : {1e-3, 1.0, 25.4, 1e3})
  {
    SCOPED_TRACE(scale);
    const BodyPtr body = bodyFrom(BRepPrimAPI_MakeSphere(3.5).Shape()), tool = bodyFrom(drum);
    for (const BodyPtr* placed : {&body, &tool})
      ASSERT_TRUE(Base::transformBody(placed->get(), VxGeMatrix3d::scaling(scale)));
    EXPECT_EQ(VxApp::imprint(tool.get(), body.get()), Velt::Ok);
    EXPECT_EQ(body->faces.size(), 2u);
    EXPECT_EQ(VxApp::cleanEntity(body.get()), Velt::Ok);
    EXPECT_EQ(body->faces.size(), 1u);
  }
}

// Sections, imprints and slices of curved faces, on which the engine is the first to fail far from the origin.
TEST(Cuts, FarFromTheOriginAsNearIt)
{
  for (const VxGeVector3d& place : {VxGeVector3d(), VxGeVector3d(1e6, -2e6, 3e5)})
  {
    SCOPED_TRACE(place.x);
    const auto there = [&](const TopoDS_Shape& shape) {
      BodyPtr body = bodyFrom(shape);
      EXPECT_TRUE(Base::transformBody(body.get(), VxGeMatrix3d::translation(place)));
      return body;
    };
    const TopoDS_Shape across = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, -9, 0.5), gp::DY()), 1, 18).Shape();
    const TopoDS_Shape ball = BRepPrimAPI_MakeSphere(3).Shape();
    const BodyPtr body = there(ball), tube = there(entitiesOf(across, TopAbs_FACE)[0]);
    BODY* wires = nullptr;
    ASSERT_EQ(VxApp::sectionBody(tube.get(), body.get(), wires), Velt::Ok);
    const BodyPtr rims(asBody(wires));
    ASSERT_TRUE(rims);
    EXPECT_EQ(rims->wires.size(), 2u);
    // The imprint needs a ball of its own, because the slice below must start from one without
    // lines. The tube enters and leaves the ball, which gives two closed curves and two patches
    // beside the rest, hence 3 faces.
    const BodyPtr drawnOn = there(ball);
    EXPECT_EQ(VxApp::imprint(tube.get(), drawnOn.get()), Velt::Ok);
    EXPECT_EQ(drawnOn->faces.size(), 3u);

    BODY *sheet = tube.get(), *solid = body.get(), *one = nullptr, *two = nullptr;
    ASSERT_EQ(VxApp::sliceBodyBySheet(sheet, solid, one, two), Velt::Ok);
    const BodyPtr core(asBody(two));
    ASSERT_TRUE(core);
    // After the slice this body holds only the part outside the tube. Together with the core it
    // must make up the ball, 4 / 3 * pi * 27 = 36 * pi.
    EXPECT_NEAR(volumeOf(core) + volumeOf(body), 36 * pi, 1e-4);
    EXPECT_NEAR(volumeOf(core), 18.0357, 1e-3);
  }
}

// A drawing in millimetres at national grid coordinates, where the spacing of floating-point numbers is larger than the engine's
// tolerance for coincident points.
TEST(Cuts, HalvesAreAsSoundAsTheWholeFarAway)
{
  for (const double angle : {0.5, 1.0, 2.0})
  {
    SCOPED_TRACE(angle);
    // Near 5.4e9 neighbouring doubles are 2^-20, about 1e-6, apart, while OpenCASCADE takes points
    // as coincident within 1e-7. The test therefore asks whether the halves are valid and does not
    // compare volumes.
    const VxGeMatrix3d pose = VxGeMatrix3d::translation({5e8, 5.4e9, 1e5}) * VxGeMatrix3d::rotation(angle, {0, 0, 1});
    BodyPtr wall = box(6000, 300, 4000);
    ASSERT_TRUE(Base::transformBody(wall.get(), pose));
    const BodyPtr other = cutOffBehind(wall, VxGePlane(pose * VxGePoint3d(), pose * VxGeVector3d::kXAxis));
    for (const Body* half : {wall.get(), other.get()})
      EXPECT_TRUE(Repair::checkEntity(half, 0));
  }
}

TEST(Cuts, BodiesAreSeparatedAndExploded)
{
  BodyPtr body = box(4, 4, 4);
  VxApp::attachIntAttribToEntity(body->faces[2], "paint", 7);
  // The boolean works on raw pointers, so the owner lets go of the body first and takes the result
  // back afterwards. The slab removes the middle from z = -0.5 to 0.5 and leaves two lumps of 4 *
  // 4 * 1.5 = 24.
  BODY *blank = body.release(), *slab = box(6, 6, 1).release();
  ASSERT_EQ(VxApp::booleanBodies(2, slab, blank), Velt::Ok);
  body.reset(asBody(blank));
  VxArray<ENTITY*> lumps;
  ASSERT_EQ(VxApp::separateBody(body.get(), lumps), Velt::Ok);
  ASSERT_EQ(lumps.length(), 2);
  // The first lump stays in the body that was passed in, which already has an owner. Only the
  // second needs a new one.
  EXPECT_EQ(lumps[0], body.get());
  const BodyPtr other(asBody(lumps[1]));
  EXPECT_NEAR(volumeOf(body) + volumeOf(other), 48, 1e-9);
  VxArray<ENTITY*> painted;
  VxApp::findEntitiesWithIntAttrib(other.get(), "paint", 7, painted);
  EXPECT_EQ(painted.length(), 1);

  // Counts the bodies that explodeBody returns and deletes them, since the caller owns them. A
  // solid falls into its faces, a sheet of one face into its outline, and a ball, which has a
  // single face without a border, into nothing.
  const auto pieces = [](const BodyPtr& whole) {
    std::vector<BODY*> parts;
    EXPECT_EQ(VxApp::explodeBody(whole.get(), parts), Velt::Ok);
    const size_t count = parts.size();
    for (BODY* part : parts)
      Base::deleteEntity(part);
    return count;
  };
  EXPECT_EQ(pieces(body), 6u);
  EXPECT_EQ(pieces(disk(1)), 1u) << "the outline";
  BODY* ball = nullptr;
  ASSERT_EQ(VxApp::sphere({}, 1, ball), Velt::Ok);
  EXPECT_EQ(pieces(BodyPtr(asBody(ball))), 0u);

  FACE* faces[] = {other->faces[0], body->faces[0]};
  BODY* sheet = nullptr;
  ASSERT_EQ(VxApp::createBodyFromFaces(sheet, faces, 2), Velt::Ok);
  const BodyPtr both(asBody(sheet));
  EXPECT_NEAR(areaOf(both), 32, 1e-9);
  faces[1] = nullptr;
  EXPECT_EQ(VxApp::createBodyFromFaces(sheet, faces, 2), Velt::InvalidInput);
}

TEST(Cuts, EachHoleCostsTheSame)
{
  gp_Trsf higher;
  higher.SetTranslation({0.1, 0.1, 0.1});
  const TopoDS_Shape few = sieve(4), many = sieve(12);
  // The lambda holds copies of the plate and of one shifted slightly, so that only the search is
  // timed and not their construction. The factor 9 below is (12 / 4)^2.
  const auto looking = [&](const TopoDS_Shape& plate) {
    return [bodies = std::vector{plate, plate.Moved(higher)}] { verticesAtGrazes(bodies); };
  };
  EXPECT_TRUE(growsLinearly(9, looking(many), looking(few)));

  const auto lieBothInPlanes = [](const auto& edge) { return planeOf(edge.one) && planeOf(edge.other); };
  // The direct children of a face are its wires, so more than one means that it has inner borders.
  const auto hasHoles = [](const TopoDS_Shape& face) { return face.NbChildren() > 1; };
  for (const bool isRim : {true, false})
  {
    SCOPED_TRACE(isRim ? "rim of a hole" : "edge of the plate");
    const auto asking = [&](const TopoDS_Shape& plate) {
      const auto edges = edgesBetween(facesAtEdges(plate));
      const auto sought = std::find_if(edges.begin(), edges.end(), [&](const auto& edge) {
        // The rim of a hole lies between the plate and a curved wall, an edge of the plate between
        // two planes. In both cases a neighbouring face must have holes, because the test asks
        // whether their number slows down a question about one edge.
        return lieBothInPlanes(edge) != isRim && (hasHoles(edge.one) || hasHoles(edge.other));
      });
      // The edge is copied into the lambda, as the list it was found in is gone when the lambda
      // runs.
      return [edge = *sought] { meetAtSeam(edge.edge, edge.one, edge.other); };
    };
    EXPECT_TRUE(takesAtMost(3, asking(many), asking(few), 1000));
  }
}
