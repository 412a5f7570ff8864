// Tests of combining, cutting and taking apart solids, and of testing them for common volume.
#include "../modelledSolids.h"

#include "costs.h"
#include "dbCurves.h"
#include "dbHeader.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "helix/dbHelix.h"
#include "kelAttribs.h"
#include "naming/dbAssocPersSubentManager.h"
#include "region/dbRegion.h"
#include "surfaces/dbSurface.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <functional>

namespace {

using Combining = DrawnSolids;

// A flat disk that serves as a cutting surface. It must be wide enough to reach beyond the solid.
std::unique_ptr<VxDbSurface> planarSurface(const VxGePoint3d& center, const VxGeVector3d& normal, double radius)
{
  auto surface = std::make_unique<VxDbSurface>();
  EXPECT_EQ(surface->setKELBody(VxModeler::Create::planarDiskBody(center, normal, radius)), 0);
  return surface;
}

double areaOf(VxDbRegion& region)
{
  double area = 0;
  EXPECT_EQ(region.getArea(area), 0);
  return area;
}

}   // namespace

TEST_F(Combining, Booleans)
{
  // Two cubes with edges of 10. Shifted by 5 they share 500, shifted by 30 they stand apart, and
  // without a shift nothing is left of a subtraction.
  const struct
  {
    VxDb::BoolOperType operation;
    double shift, volume;
  } cases[] = {
    {VxDb::kBoolUnite, 5, 1500},  {VxDb::kBoolIntersect, 5, 500}, {VxDb::kBoolSubtract, 5, 500},
    {VxDb::kBoolUnite, 30, 2000}, {VxDb::kBoolIntersect, 30, 0},  {VxDb::kBoolSubtract, 0, 0},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const SolidPtr own = cube(), other = cube({one.shift, 0, 0});
    EXPECT_EQ(own->booleanOper(one.operation, other.get()), 0);
    EXPECT_NEAR(volumeOf(*own), one.volume, 1e-6);
    // A result without volume must be a null solid, not a body with nothing in it.
    EXPECT_EQ(own->isNull(), one.volume == 0);
    // The second solid is used up by each operation, even if it contributed nothing.
    EXPECT_TRUE(other->isNull());
  }
}

// A pocket that is cut in several steps has the same faces as one that is cut at once, unless a face was painted or a line
// imprinted in between.
TEST_F(Combining, CutsInSeveralStepsLeaveNoEdgesInFaces)
{
  const auto rod = [](double from, double to) {
    auto solid = std::make_unique<VxDb3dSolid>();
    EXPECT_EQ(solid->createFrustum(to - from, 2, 2, 2), 0);
    // The frustum is made around the origin, so it is moved to the middle between both heights.
    EXPECT_EQ(solid->transformBy(VxGeMatrix3d::translation({0, 0, (from + to) / 2})), 0);
    return solid;
  };
  const auto cut = [](VxDb3dSolid& solid, const SolidPtr& tool) {
    EXPECT_EQ(solid.booleanOper(VxDb::kBoolSubtract, tool.get()), 0);
  };
  using Edit = std::function<Velt::ErrorStatus(VxDb3dSolid&)>;
  // The boxes reach from x = -6 to 0 and from -2 to 6, so they overlap by 2. Both go down to z = 3
  // in a solid that ends at 5, which makes a pocket of 12 by 8 by 2.
  const auto pocket = [&](VxDb3dSolid& solid, const Edit& between) {
    cut(solid, box(6, 8, 4, {-3, 0, 5}));
    EXPECT_EQ(between(solid), 0);
    cut(solid, box(8, 8, 4, {2, 0, 5}));
  };
  const Edit nothing = [](VxDb3dSolid&) { return Velt::Ok; };
  const Edit paintFloor = [](VxDb3dSolid& solid) {
    // Paints the floor of the first cut only. The floor of the second one has no such colour, so
    // the two must not be joined.
    return solid.setSubentColor(faceAt(solid, {-3, 0, 3}), VxCmColor::fromIndex(1));
  };
  const Edit drawOnFloor = [](VxDb3dSolid& solid) {
    const VxDbLine line({-2, -4, 3}, {-2, 4, 3});   // where the second cut begins
    return solid.imprintEntity(&line);
  };
  const struct
  {
    const char* name;
    std::function<void(VxDb3dSolid&)> edit;
    double removed;
    int faces;
  } cases[] = {
    {"a pocket in two runs", [&](auto& s) { pocket(s, nothing); }, 12 * 8 * 2, 11},
    {"with a painted floor", [&](auto& s) { pocket(s, paintFloor); }, 12 * 8 * 2, 12},
    {"with a line drawn on the floor", [&](auto& s) { pocket(s, drawOnFloor); }, 12 * 8 * 2, 12},
    {"a hole drilled deeper", [&](auto& s) { cut(s, rod(2, 5)), cut(s, rod(-1, 2)); }, 6 * 4 * pi, 8},
    {"a post cut away again",
     [&](auto& s) {
       EXPECT_EQ(s.booleanOper(VxDb::kBoolUnite, rod(5, 9).get()), 0);
       cut(s, rod(5, 9));
     },
     0, 6},
    {"a post sliced off",
     [&](auto& s) {
       EXPECT_EQ(s.booleanOper(VxDb::kBoolUnite, rod(5, 9).get()), 0);
       VxDb3dSolid* other = nullptr;
       // The normal points down and getSlice keeps the side it points to, so the post above z = 5
       // is dropped.
       EXPECT_EQ(s.getSlice(VxGePlane({0, 0, 5}, -VxGeVector3d::kZAxis), false, other), 0);
     },
     0, 6},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.name);
    const SolidPtr solid = box(20, 20, 10);
    one.edit(*solid);
    const SolidShape shape = shapeOf(*solid);
    EXPECT_NEAR(shape.volume, 4000 - one.removed, 1e-6);
    EXPECT_EQ(shape.faces, one.faces);
  }
}

// Where faces are joined, the pockets far away must neither be lost nor make it slow.
TEST_F(Combining, FacesWithManyPocketsAreJoined)
{
  constexpr int side = 8;
  constexpr double step = 20, length = side * step;
  const SolidPtr plate = box(length, length, 10, {length / 2, length / 2, 0});
  for (int i = 0; i < side * side; ++i)
  {
    // Pockets lie in rows of 8 with middles 20 apart, the tenth one at (30, 30). The box is 4 high
    // and centred on the upper face, so each pocket is 2 deep.
    const VxGeVector3d place(step * (i % side + 0.5), step * (i / side + 0.5), 5);
    ASSERT_EQ(plate->booleanOper(VxDb::kBoolSubtract, box(8, 8, 4, place).get()), 0);
  }
  // Each timed cut starts from an untouched plate, and so does the union below.
  const auto copyOfPlate = [&] { return SolidPtr(static_cast<VxDb3dSolid*>(plate->clone())); };
  double width = 8;
  const auto cutting = [&](const VxGeVector3d& place) {
    return [&, place] {
      width += 0.01;   // the kernel remembers the result of an equal cut
      EXPECT_EQ(copyOfPlate()->booleanOper(VxDb::kBoolSubtract, box(width, 8, 4, place).get()), 0);
    };
  };
  // The pocket at (70, 70) is widened by the first cut, so its faces have to be joined. The second
  // cut lies at (80, 80) amid four pockets and touches none of them.
  const VxGeVector3d pocket(step * 3.5, step * 3.5, 5), between = pocket + VxGeVector3d(step / 2, step / 2, 0);
  // Compares the cut that joins faces with the one that does not, and allows it three times as
  // long.
  EXPECT_TRUE(takesAtMost(3, cutting(pocket + VxGeVector3d(4, 0, 0)), cutting(between)));

  const SolidPtr both = copyOfPlate(), other = copyOfPlate();
  // Moved by its own length, the second plate touches the first along a whole side.
  ASSERT_EQ(other->transformBy(VxGeMatrix3d::translation({length, 0, 0})), 0);
  ASSERT_EQ(both->booleanOper(VxDb::kBoolUnite, other.get()), 0);
  const SolidShape shape = shapeOf(*both);
  EXPECT_NEAR(shape.volume, 2 * volumeOf(*plate), 1e-6);
  // The sides that touched are gone and the others run on, so 6 outer faces remain. Each of the
  // 128 pockets keeps its 4 walls and its floor.
  EXPECT_EQ(shape.faces, 6 + 2 * side * side * 5);
}

// Because two of the holes touch, the faces beside the covered hole can only be joined together with the whole plate.
TEST_F(Combining, FacesBesideHolesThatTouchAreJoined)
{
  const SolidPtr plate = box(40, 40, 8, {20, 20, 4});
  const auto drill = [&](double x, double y, double end) {
    VxDb3dSolid tool;
    ASSERT_EQ(tool.createFrustum(30 - end, 2, 2, 2), 0);
    // The tool reaches from the given end up to z = 30, far above the plate, whose upper face is
    // at 8.
    ASSERT_EQ(tool.transformBy(VxGeMatrix3d::translation({x, y, (30 + end) / 2})), 0);
    ASSERT_EQ(plate->booleanOper(VxDb::kBoolSubtract, &tool), 0);
  };
  for (int i = 0; i < 16; ++i)
    drill(5 + 10 * (i / 4), 5 + 10 * (i % 4), 3);
  // Its axis is 4 from that of the hole at (15, 15), which is twice the radius, so the two touch
  // along a line. It ends below the plate and goes right through.
  drill(15, 19, -1);
  // The box fills the hole at (5, 5) from z = 4 upwards. Below it a closed cavity of height 1
  // remains, whose upper end is the last face counted below.
  ASSERT_EQ(plate->booleanOper(VxDb::kBoolUnite, box(6, 6, 4, {5, 5, 6}).get()), 0);
  // The sides of the plate, 16 blind holes, one that goes through, and the end of the covered one.
  EXPECT_EQ(shapeOf(*plate).faces, 6 + 16 * 2 + 1 + 1);
}

// The hole must not depend on where the seam of the drill lies, even if the intersection curve begins on it.
TEST_F(Combining, ThinDrillsGoRightThrough)
{
  constexpr double radius = 10;
  const struct
  {
    // Height and top radius of the bar or cone; length, position and angle of the drill.
    double height, top, length, place, angle;
  } cases[] = {
    {20, radius, 30, 1, 0},
    {20, radius, 30, -4, M_PI_4},
    {30, radius, 40, -4, M_PI},
    {30, radius / 2, 40, -1.5, M_PI_4},
  };
  // Uniting is tried as well, because the drill is longer than the form is wide and sticks out on
  // both sides.
  for (const auto& one : cases)
    for (const VxDb::BoolOperType operation : {VxDb::kBoolSubtract, VxDb::kBoolUnite})
    {
      SCOPED_TRACE(testing::Message() << &one - cases << ' ' << operation);
      double volumes[2];
      for (const int turn : {0, 1})
      {
        VxDb3dSolid form, drill;
        ASSERT_EQ(form.createFrustum(one.height, radius, radius, one.top), 0);
        ASSERT_EQ(drill.createFrustum(one.length, 1, 1, 1), 0);
        // The rightmost matrix acts first: the drill is turned about its own axis, laid down along
        // x, swung to its angle and then moved to its height. Only the first of these differs
        // between both turns, and it moves nothing but the seam.
        ASSERT_EQ(drill.transformBy(VxGeMatrix3d::translation({0, 0, one.place}) *
                                    VxGeMatrix3d::rotation(one.angle, VxGeVector3d::kZAxis) *
                                    VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kYAxis) *
                                    VxGeMatrix3d::rotation(turn, VxGeVector3d::kZAxis)),
                  0);
        EXPECT_EQ(form.booleanOper(operation, &drill), 0);
        volumes[turn] = volumeOf(form);
      }
      // Both turns describe the same body, so the volumes are compared with each other and no
      // exact value is needed.
      EXPECT_NEAR(volumes[0], volumes[1], 1e-3);
    }
}

// Typed heights are rounded, so the upper solid reaches 1e-5 into the lower one, with its oval foot inside the round top.
TEST_F(Combining, StackedLoftsAreUnited)
{
  const auto horn = [] {
    VxDbEllipse foot({0, 0, 0}, VxGeVector3d::kZAxis, {10, 0, 0}, 0.6);
    VxDbCircle top({0, 0, 12}, VxGeVector3d::kZAxis, 10);
    VxArray<VxDbEntity*> sections, guides;
    sections.append(&foot);
    sections.append(&top);
    VxDbLoftOptions options;
    auto solid = std::make_unique<VxDb3dSolid>();
    EXPECT_EQ(solid->createLoftedSolid(sections, guides, nullptr, options), 0);
    return solid;
  };
  const SolidPtr lower = horn(), upper = horn();
  const double volume = volumeOf(*lower);
  // The height is 1e-5 short of the 12 at which the lower solid ends.
  ASSERT_EQ(upper->transformBy(VxGeMatrix3d::translation({3, 1.2, 12 - 1e-5})), 0);
  ASSERT_EQ(lower->booleanOper(VxDb::kBoolUnite, upper.get()), 0);
  // The tiny overlap is far below the tolerance, so twice the volume of one solid is expected.
  EXPECT_NEAR(volumeOf(*lower), 2 * volume, 1e-3 * volume);
}

// A helical gear and its mirror image make a herringbone gear. Their spline faces meet only in edges.
TEST_F(Combining, TwistedHalvesAreJoinedNearlyAsFastAsStraightOnes)
{
  constexpr int teeth = 10;
  constexpr double width = 8, inner = 8, outer = 10;
  VxDbPolyline outline;
  for (int i = 0; i < 2 * teeth; ++i)
  {
    // Vertices alternate between the outer and the inner radius, two for each tooth.
    const double angle = M_PI * i / teeth, radius = i % 2 ? inner : outer;
    outline.addVertexAt(i, {radius * std::cos(angle), radius * std::sin(angle)});
  }
  outline.setClosed(true);
  // The outline consists of 2 * teeth triangles around the middle, each with the area inner *
  // outer * sin(pi / teeth) / 2. Twisting does not change the area of a cross section, so the same
  // volume holds for both runs.
  const double volume = 2 * width * teeth * inner * outer * std::sin(M_PI / teeth);
  const auto join = [&](double twist) {
    VxDbLine path({0, 0, 0}, {0, 0, width});
    VxDbSweepOptions options;
    options.setTwistAngle(twist);
    VxDb3dSolid half;
    ASSERT_EQ(half.createSweptSolid(&outline, &path, options), 0);
    const SolidPtr other(static_cast<VxDb3dSolid*>(half.clone()));
    // The mirror plane is the one in which the sweep starts, so both halves meet there in the same
    // outline whatever the twist.
    ASSERT_EQ(other->transformBy(VxGeMatrix3d::mirroring({VxGePoint3d(), VxGeVector3d::kZAxis})), 0);
    ASSERT_EQ(half.booleanOper(VxDb::kBoolUnite, other.get()), 0);
    EXPECT_NEAR(volumeOf(half), volume, 1e-4 * volume);
  };
  // The straight gear is the measure: its flat sides run on from one half into the other. The
  // twisted one is allowed ten times as long.
  EXPECT_TRUE(takesAtMost(
    10, [&] { join(0.3); }, [&] { join(0); }));
}

// The conical end of the bore becomes one face again, and so do the faces around it.
TEST_F(Combining, HalvesOfACentreDrilledShaftJoin)
{
  // A cylinder or cone of the given height around the z axis, with its middle at the given height.
  const auto pin = [](double height, double radius, double top, double middle) {
    auto solid = std::make_unique<VxDb3dSolid>();
    EXPECT_EQ(solid->createFrustum(height, radius, radius, top), 0);
    EXPECT_EQ(solid->transformBy(VxGeMatrix3d::translation({0, 0, middle})), 0);
    return solid;
  };
  constexpr double bore = 2.12, drill = 1;
  // The countersink narrows from 2.12 at z = 0 to a point at 4.24. The hole reaches from -1 to
  // 4.8, and the tip closes it with a cone that ends at 5.4.
  const SolidPtr shaft = pin(60, 15, 15, 30), countersink = pin(2 * bore, bore, 0, bore),
                 hole = pin(5.8, drill, drill, 1.9), tip = pin(0.6, drill, 0, 5.1);
  ASSERT_EQ(shaft->booleanOper(VxDb::kBoolSubtract, countersink.get()), 0);
  // The tip is joined to the hole first, so the bore is cut with a single tool.
  ASSERT_EQ(hole->booleanOper(VxDb::kBoolUnite, tip.get()), 0);
  ASSERT_EQ(shaft->booleanOper(VxDb::kBoolSubtract, hole.get()), 0);
  // Counted before the cut, as the number that the joined halves have to reach again.
  const int faces = shapeOf(*shaft).faces;
  VxDb3dSolid* half = nullptr;
  // The plane contains the axis, so it divides each cone and cylinder lengthwise.
  ASSERT_EQ(shaft->getSlice(VxGePlane({}, VxGeVector3d::kYAxis), true, half), 0);
  const SolidPtr other(half);
  ASSERT_EQ(shaft->booleanOper(VxDb::kBoolUnite, half), 0);
  EXPECT_EQ(shapeOf(*shaft).faces, faces);
}

// The seat is a thickened spline surface. Wherever a plane has cut it, its halves meet only in edges.
TEST_F(Combining, HalvesOfASeatAreJoinedAboutAsFastAsTheyAreCut)
{
  // Both variants do the same work up to the cut. What is measured is therefore how much the union
  // adds to it.
  const auto make = [&](bool isJoined) {
    const auto rib = [](double x) {
      VxGePoint3dArray points;
      for (int i = -5; i <= 5; ++i)
        points.append({x, 40. * i, 0.0006 * x * x + 1.92 * i * i});
      return VxDbSpline(points);
    };
    VxDbSpline back = rib(-200), middle = rib(0), front = rib(200);
    VxDbLoftedSurface sheet;
    VxDbLoftOptions options;
    ASSERT_EQ(sheet.createLoftedSurface(listOf(back, middle, front), VxArray<VxDbEntity*>(), nullptr, options), 0);
    VxDb3dSolid *seat = nullptr, *half = nullptr;
    ASSERT_EQ(sheet.thicken(8, false, seat), 0);
    const SolidPtr owner(seat);
    const double volume = volumeOf(*seat);
    // An oblique plane, so the cut follows none of the ribs.
    ASSERT_EQ(seat->getSlice(VxGePlane({}, VxGeVector3d(4, 10, 3).normal()), true, half), 0);
    const SolidPtr other(half);
    if (!isJoined)
      return;
    ASSERT_EQ(seat->booleanOper(VxDb::kBoolUnite, half), 0);
    EXPECT_NEAR(volumeOf(*seat), volume, 1e-6 * volume);
    // Top, bottom and four narrow sides, as before the cut.
    EXPECT_EQ(shapeOf(*seat).faces, 6);
  };
  EXPECT_TRUE(takesAtMost(
    3, [&] { make(true); }, [&] { make(false); }));
}

TEST_F(Combining, NothingIsLostToABrokenSolid)
{
  const SolidPtr broken = crossingCubes(), small = box(1, 1, 1, {-2, -2, -2});
  EXPECT_EQ(small->booleanOper(VxDb::kBoolSubtract, broken.get()), Velt::KernelFailure);
  // After the failure both solids must be as they were. In particular the second one must not have
  // been emptied, as it is after a success.
  EXPECT_NEAR(volumeOf(*small), 1, 1e-9);
  EXPECT_NEAR(volumeOf(*broken), 3000, 1e-6);
}

TEST_F(Combining, AToolThatOnlyStandsOnASolidLeavesNoLine)
{
  // The small box stands on the upper face at z = 5: in the middle, flush with one edge, and in a
  // corner. Its foot must not be left as an outline in that face.
  for (const VxGeVector3d& place : {VxGeVector3d(0, 0, 6), VxGeVector3d(0, 4, 6), VxGeVector3d(4, 4, 6)})
  {
    const SolidPtr own = cube(), other = box(2, 2, 2, place);
    ASSERT_EQ(own->booleanOper(VxDb::kBoolSubtract, other.get()), 0);
    EXPECT_EQ(shapeOf(*own).faces, 6);
    EXPECT_NEAR(volumeOf(*own), 1000, 1e-6);
  }
}

// The chamfers at the ends of the stud reach exactly to the root of its thread, so the root meets them at their rims.
TEST_F(Combining, AThreadRunsOutInChamfers)
{
  constexpr double radius = 6, pitch = 1, height = 3, depth = 0.5, root = radius - depth;
  const auto outline = [](std::initializer_list<VxGePoint2d> corners) {   // in the plane of the x and z axes
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxGePoint2d& corner : corners)
      line->addVertexAt(line->numVerts(), corner);
    line->setClosed(true);
    // The outlines are drawn with y as the height; this turn makes it z.
    EXPECT_EQ(line->transformBy(VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kXAxis)), 0);
    return line;
  };
  const auto half =
    outline({{0, 0}, {root, 0}, {radius, depth}, {radius, height - depth}, {root, height}, {0, height}});
  VxDbRevolveOptions whole;
  VxDb3dSolid stud, groove;
  ASSERT_EQ(stud.createRevolvedSolid(half.get(), {}, VxGeVector3d::kZAxis, 2 * M_PI, 0, whole), 0);
  const double before = volumeOf(stud);

  // The groove narrows from 0.75 at the surface to 0.125 at the root.
  const auto wideAt = [](double deep) { return 0.75 - 1.25 * deep; };   // width of the groove at this depth
  // The profile starts 0.1 outside the stud, so that no skin is left at the surface, and the helix
  // starts one pitch below its end.
  const double above = -0.1, low = -pitch;
  const auto profile = outline({{radius - above, low - wideAt(above) / 2},
                                {radius - above, low + wideAt(above) / 2},
                                {root, low + wideAt(depth) / 2},
                                {root, low - wideAt(depth) / 2}});
  VxDbHelix path;
  path.setAxisPoint({0, 0, low}, false);
  path.setStartPoint({radius, 0, low});
  path.setTopRadius(radius);
  // Two turns more than the stud has, one beyond each end. With the height of 5 below this keeps
  // the pitch at 1.
  path.setTurns(height / pitch + 2);
  path.setHeight(height + 2 * pitch);
  ASSERT_EQ(path.createHelix(), 0);
  VxDbSweepOptions options;
  ASSERT_EQ(groove.createSweptSolid(profile.get(), &path, options), 0);
  ASSERT_EQ(stud.booleanOper(VxDb::kBoolSubtract, &groove), 0);
  const auto takenAt = [&](double deep) {   // area of the groove at this depth, which is the same share of every height
    // The chamfers shorten the stud to 2 at the surface, while at the root it has its full height
    // of 3.
    return 2 * M_PI * (radius - deep) * wideAt(deep) / pitch * (height - 2 * (depth - deep));
  };
  // Simpson's rule over the depth. It is exact here, because the area is a product of three linear
  // terms and so a cubic in the depth.
  const double taken = depth / 6 * (takenAt(0) + 4 * takenAt(depth / 2) + takenAt(depth));
  EXPECT_NEAR(volumeOf(stud), before - taken, 1e-4 * taken);
}

// A copy shares all its faces with the original. Combining the two must still give the whole solid, or nothing if one is
// subtracted.
TEST_F(Combining, WithItsOwnCopy)
{
  const struct
  {
    VxDb::BoolOperType operation;
    double share;
  } cases[] = {{VxDb::kBoolUnite, 1}, {VxDb::kBoolIntersect, 1}, {VxDb::kBoolSubtract, 0}};
  VxDb3dSolid drill;
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const SolidPtr own = cube();
    // The subtraction leaves the drill empty, so it is made anew for each case. The hole gives the
    // cube a curved face to share with its copy.
    ASSERT_EQ(drill.createFrustum(20, 2, 2, 2), 0);
    ASSERT_EQ(own->booleanOper(VxDb::kBoolSubtract, &drill), 0);
    const double volume = volumeOf(*own);
    const std::unique_ptr<VxRxObject> copy(own->clone());
    ASSERT_EQ(own->booleanOper(one.operation, vxrxCast<VxDb3dSolid>(copy.get())), 0);
    EXPECT_NEAR(volumeOf(*own), volume * one.share, 1e-6);
  }
}

// Callers keep addresses of faces, so a face that remains must stay the same object.
TEST_F(Combining, FacesStayWhereTheyAre)
{
  const SolidPtr own = cube(), other = cube({5, 0, 0});
  const SubentIds left = facesTowards(*own, {-1, 0, 0});
  // The address in the kernel, not the id, which may be numbered differently after the operation.
  const ENTITY* const face = own->internalSubentPtr(left[0]);
  ASSERT_EQ(own->booleanOper(VxDb::kBoolSubtract, other.get()), 0);
  // Found again by its direction. The cut takes away the half from x = 0 on, so the left face is
  // not touched.
  const SubentIds leftNow = facesTowards(*own, {-1, 0, 0});
  ASSERT_EQ(leftNow.count(), 1);
  EXPECT_EQ(own->internalSubentPtr(leftNow[0]), face);
}

TEST_F(Combining, RefusalsChangeNothing)
{
  const SolidPtr own = cube(), other = cube({5, 0, 0});
  // Different colours, so that a face which was given its solid's colour before the refusal would
  // show up below.
  own->setColorIndex(1);
  other->setColorIndex(2);
  // A value beyond the three operations.
  EXPECT_EQ(own->booleanOper(VxDb::BoolOperType(3), other.get()), Velt::KernelFailure);
  EXPECT_EQ(own->booleanOper(VxDb::kBoolUnite, nullptr), Velt::InvalidInput);
  EXPECT_EQ(own->booleanOper(VxDb::kBoolSubtract, own.get()), Velt::InvalidInput);
  for (VxDb3dSolid* solid : {own.get(), other.get()})
  {
    EXPECT_NEAR(volumeOf(*solid), 1000, 1e-6);
    // The colour belongs to the solid alone; no face may have got one of its own.
    EXPECT_FALSE(VxDbKel::hasColor(solid->getLockedKELBody()));
    solid->unlockKELBody();
  }
  EXPECT_EQ(own->colorIndex(), 1);
}

TEST_F(Combining, OpenBodiesAreRefused)
{
  const SolidPtr own = cube(), open = cube({5, 0, 0});
  // Makes an open body out of a cube: its faces remain, but they no longer enclose a volume.
  EXPECT_TRUE(VxModeler::Topo::convertToDoubleSidedSheet(open->getLockedWritableKELBody()));
  open->commitWritableKELBody();
  std::wstring text;
  vxutSetOutput([&text](const wchar_t* part) { text += part; });
  EXPECT_EQ(own->booleanOper(VxDb::kBoolUnite, open.get()), Velt::InvalidInput);
  // The callback refers to a local string, so it is taken away as soon as the message was caught.
  vxutSetOutput({});
  EXPECT_NE(text.find(L"not closed"), std::wstring::npos);
  bool interferes = false;
  VxDb3dSolid* other = nullptr;
  VxDbRegion* region = nullptr;
  // Each of the other operations has to refuse the open body too, as an argument or as the solid
  // itself.
  EXPECT_EQ(own->checkInterference(open.get(), false, interferes, other), Velt::InvalidInput);
  EXPECT_EQ(open->getSlice(VxGePlane(), true, other), Velt::InvalidInput);
  EXPECT_EQ(open->getSection(VxGePlane(), region), Velt::InvalidInput);
  EXPECT_EQ(open->cleanBody(), Velt::InvalidInput);
  EXPECT_NEAR(volumeOf(*own), 1000, 1e-6);
}

TEST_F(Combining, AnEmptySolidAddsAndRemovesNothing)
{
  VxDb3dSolid empty;
  const SolidPtr solid = cube();
  EXPECT_EQ(solid->booleanOper(VxDb::kBoolSubtract, &empty), 0);
  EXPECT_NEAR(volumeOf(*solid), 1000, 1e-6);
  // Uniting into an empty solid moves the whole body over and leaves the other one empty.
  EXPECT_EQ(empty.booleanOper(VxDb::kBoolUnite, solid.get()), 0);
  EXPECT_NEAR(volumeOf(empty), 1000, 1e-6);
  EXPECT_TRUE(solid->isNull());
}

// Faces look as before, although the solid itself gets the drawing's current colour.
TEST_F(Combining, FacesKeepTheirColours)
{
  VxDbDatabase drawing;
  drawing.header()->setCecolor(VxCmColor(VxCmEntityColor::fromIndex(3)));
  auto *own = new VxDb3dSolid, *other = new VxDb3dSolid;
  ASSERT_EQ(own->createBox(10, 10, 10), 0);
  // With radius 6 the sphere bulges out of the faces at distance 5, but not over the corners at
  // 8.66. The result thus has faces of both solids.
  ASSERT_EQ(other->createSphere(6), 0);
  own->setColorIndex(1);
  other->setColorIndex(2);
  const VxDbObjectId ownId = post(drawing, own), otherId = post(drawing, other);
  {
    // This block closes both solids before the volumes are read and the union is undone.
    VxDbObjectPointer<VxDb3dSolid> blank(ownId, VxDb::kForWrite), tool(otherId, VxDb::kForWrite);
    ASSERT_EQ(blank->booleanOper(VxDb::kBoolUnite, tool.object()), 0);
    EXPECT_EQ(blank->color(), drawing.header()->cecolor());
    for (const auto& face : VxModeler::Topo::VxKelBody(blank->getLockedKELBody()).getFaces())
    {
      VxCmColor color;
      EXPECT_EQ(VxDbKel::getColor(face.entity(), color), 0);
      // Flat faces come from the cube and the others from the sphere, so the shape tells which
      // colour to expect.
      EXPECT_EQ(color.colorIndex(), face.isPlanar() ? 1 : 2);
    }
    blank->unlockKELBody();
  }
  EXPECT_EQ(volumeAt(otherId), 0);
  // One undo has to bring back both solids, the one that was emptied included. The sphere has 4 /
  // 3 * pi * 216 = 288 * pi.
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(volumeAt(ownId), 1000, 1e-6);
  EXPECT_NEAR(volumeAt(otherId), 288 * pi, 1e-3);
}

// Solids outside the drawing have no material that their faces would have to keep, so coplanar faces are joined. This also holds if
// the host works in another drawing that has a current material.
TEST_F(Combining, CoplanarFacesOfToolsOutsideTheDrawingAreJoined)
{
  VxDbDatabase drawing, elsewhere;
  elsewhere.setCmaterial(elsewhere.globalMaterial());
  // The eight combinations cover both working drawings, with and without a history in the solid
  // and in its tools.
  for (VxDbDatabase* const working : {&drawing, &elsewhere})
    for (const bool records : {false, true})
      for (const bool toolsRecord : {false, true})
      {
        (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(working);
        const VxDbObjectId id = post(drawing, cube().release());
        const VxDbObjectPointer<VxDb3dSolid> bar(id, VxDb::kForWrite);
        EXPECT_EQ(bar->setRecordHistory(records), 0);
        // The cube at 20 stands apart from the first one; the cube at 10 then fills the gap. The
        // union has to join faces on both sides of it, which leaves a plain bar with 6 faces.
        for (const double place : {20., 10.})
        {
          VxDb3dSolid tool;
          EXPECT_EQ(tool.setRecordHistory(toolsRecord), 0);
          EXPECT_EQ(tool.createBox(10, 10, 10), 0);
          EXPECT_EQ(tool.transformBy(VxGeMatrix3d::translation({place, 0, 0})), 0);
          EXPECT_EQ(bar->booleanOper(VxDb::kBoolUnite, &tool), 0);
        }
        EXPECT_EQ(shapeOf(*bar.object()).faces, 6);
      }
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(nullptr);
}

// Uniting solids that stand apart stores no copy of the whole body. Nevertheless each union can be undone and redone, with the
// colours of its solids.
TEST_F(Combining, SolidsThatStandApart)
{
  VxDbDatabase drawing;
  const VxCmColor red = VxCmColor::fromIndex(1);
  constexpr int count = 4;
  std::vector<VxDbObjectId> cubes;
  for (int i = 0; i < count; ++i)
  {
    // Cubes with edges of 1 at x = 0, 2, 4 and 6, so that gaps of 1 remain between them.
    cubes.push_back(postBox(drawing, 1));
    VxDbObjectPointer<VxDb3dSolid>(cubes.back(), VxDb::kForWrite)
      ->transformBy(VxGeMatrix3d::translation({2. * i, 0, 0}));
  }
  VxDbObjectPointer<VxDb3dSolid>(cubes[2], VxDb::kForWrite)->setColor(red);
  const auto unite = [&](int i) {
    const VxDbObjectPointer<VxDb3dSolid> all(cubes[0], VxDb::kForWrite), next(cubes[size_t(i)], VxDb::kForWrite);
    EXPECT_EQ(all->booleanOper(VxDb::kBoolUnite, next.object()), 0);
  };
  const auto expectUnited = [&](int united) {
    SCOPED_TRACE(united);
    EXPECT_NEAR(volumeAt(cubes[0]), united, 1e-9);
    // The last of n cubes has its middle at 2 * (n - 1) and ends half an edge later: 6.5 for four
    // cubes.
    EXPECT_NEAR(extentsOf(cubes[0]).maxPoint().x, 2 * united - 1.5, 1e-6);
    // Cubes that were united are empty, the others still have their volume.
    for (int i = 1; i < count; ++i)
      EXPECT_NEAR(volumeAt(cubes[size_t(i)]), i < united ? 0 : 1, 1e-9);
    const VxDbObjectPointer<VxDb3dSolid> all(cubes[0]);
    int redFaces = 0;
    for (int face = 1; face <= 6 * united; ++face)
    {
      VxCmColor color;
      // The call returns zero on success, so a face counts only if its colour could be read and is
      // red.
      redFaces += !all->getSubentColor(VxDbSubentId(VxDb::kFaceSubentType, face), color) && color == red;
    }
    // The red cube is the third one, so its 6 faces belong to the body only from three cubes on.
    EXPECT_EQ(redFaces, united > 2 ? 6 : 0);
    EXPECT_TRUE(VxDbAssocPersSubentManager::doesBodyHaveAllMandatoryPersSubentNamingData(all->getLockedKELBody()));
    all->unlockKELBody();
  };
  unite(1);
  expectUnited(2);
  // The third and fourth cube form one step, so a single undo leads from four cubes back to two.
  vxdbBeginUndoGroup(&drawing);
  unite(2);
  unite(3);
  vxdbEndUndoGroup(&drawing);
  // The second round starts from states that were redone, and must find them the same as the
  // first.
  for (int round = 0; round < 2; ++round)
  {
    expectUnited(4);
    EXPECT_EQ(vxdbUndo(&drawing), 0);
    expectUnited(2);
    EXPECT_EQ(vxdbUndo(&drawing), 0);
    expectUnited(1);
    EXPECT_EQ(vxdbRedo(&drawing), 0);
    expectUnited(2);
    EXPECT_EQ(vxdbRedo(&drawing), 0);
  }
}

TEST_F(Combining, Interference)
{
  const SolidPtr own = cube();
  const struct
  {
    double shift, common;
  } cases[] = {{5, 500}, {10, 0}, {30, 0}};
  for (const auto& one : cases)
  {
    const SolidPtr other = cube({one.shift, 0, 0});
    // Starts with the wrong answer, so the test fails if the call does not set it.
    bool interferes = one.common == 0;
    VxDb3dSolid* common = nullptr;
    EXPECT_EQ(own->checkInterference(other.get(), true, interferes, common), 0);
    // The common solid belongs to the caller. It stays null where the cubes merely touch at 10 or
    // stand apart at 30.
    const SolidPtr owner(common);
    EXPECT_EQ(interferes, one.common > 0);
    EXPECT_NEAR(common ? volumeOf(*common) : 0, one.common, 1e-6);
    // The pointer is cleared within the call, as the solid of the first call already has its
    // owner. Without a request for the solid it must stay null.
    EXPECT_EQ(own->checkInterference(other.get(), false, interferes, common = nullptr), 0);
    EXPECT_EQ(interferes, one.common > 0);
    EXPECT_EQ(common, nullptr);
  }
}

TEST_F(Combining, CutsByPlaneAndBySurface)
{
  for (const bool bySurface : {false, true})
    for (const bool keepOther : {false, true})
    {
      const SolidPtr solid = cube();
      VxDb3dSolid* other = nullptr;
      const VxGePoint3d point(2, 0, 0);
      const VxGeVector3d normal = VxGeVector3d::kXAxis;
      // The normal points towards +x, so the solid keeps the part from 2 to 5 with a volume of
      // 300. The rest of 700 goes to the other one, if it is wanted.
      EXPECT_EQ(bySurface ? solid->getSlice(planarSurface(point, normal, 20).get(), keepOther, other)
                          : solid->getSlice(VxGePlane(point, normal), keepOther, other),
                0);
      const SolidPtr owner(other);
      EXPECT_NEAR(volumeOf(*solid), 300, 1e-6);
      ASSERT_EQ(other != nullptr, keepOther);
      // Without a second solid this compares 700 with itself; the line above has already checked
      // that it is rightly missing.
      EXPECT_NEAR(other ? volumeOf(*other) : 700, 700, 1e-6);
    }
}

TEST_F(Combining, BothHalvesKeepTheirColours)
{
  const WorkingDrawing working;   // its new entities have the colour of their layer
  const SolidPtr solid = cube();
  ASSERT_EQ(solid->setColorIndex(3), 0);
  ASSERT_EQ(solid->setSubentColor(faceAt(*solid, {0, 0, 5}), VxCmColor::fromIndex(2)), 0);
  VxDb3dSolid* made = nullptr;
  ASSERT_EQ(solid->getSlice(VxGePlane({}, VxGeVector3d::kXAxis), true, made), 0);
  const SolidPtr other(made);
  for (const double side : {-5., 5.})
  {
    // The new solid is the part on the side away from the normal, here the one with negative x.
    VxDb3dSolid& half = side < 0 ? *other : *solid;
    VxCmColor color;
    EXPECT_EQ(half.getSubentColor(faceAt(half, {side, 0, 0}), color), 0);
    EXPECT_EQ(color.colorIndex(), 3);
    // The upper face was painted before the cut, so both of its halves must show that colour.
    EXPECT_EQ(half.getSubentColor(faceAt(half, {side / 2, 0, 5}), color), 0);
    EXPECT_EQ(color.colorIndex(), 2);
  }
}

// The solid has the current colour of its drawing, so none of its faces has to keep a colour.
TEST_F(Combining, HalvesLookAlikeWhereTheHostWorksInAnotherDrawing)
{
  const WorkingDrawing elsewhere;
  VxDbDatabase drawing;
  drawing.setCecolor(VxCmColor::fromIndex(3));
  const VxDbObjectPointer<VxDb3dSolid> solid(post(drawing, cube().release()), VxDb::kForWrite);
  ASSERT_EQ(solid->setColorIndex(3), 0);
  ASSERT_EQ(solid->setMaterial(drawing.globalMaterial()), 0);
  VxDb3dSolid* made = nullptr;
  ASSERT_EQ(solid->getSlice(VxGePlane({}, VxGeVector3d::kXAxis), true, made), 0);
  const SolidPtr other(made);
  EXPECT_EQ(other->colorIndex(), 3);
  // The material must come from the solid's own drawing and not from the one in which the host
  // works.
  EXPECT_EQ(other->materialId(), drawing.globalMaterial());
}

TEST_F(Combining, APlaneBesideTheSolidChangesNothing)
{
  const SolidPtr solid = cube();
  const UInt32 changes = solid->numChanges();
  // At -20 the whole solid lies on the side of the normal, at 20 on the other side. In neither
  // case may it be cut or emptied.
  for (const double side : {-20., 20.})
  {
    VxDb3dSolid* other = nullptr;
    EXPECT_EQ(solid->getSlice(VxGePlane({side, 0, 0}, VxGeVector3d::kXAxis), true, other), 0);
    EXPECT_EQ(other, nullptr);
  }
  // An unchanged count shows that the solid was not even written to, beyond having the same
  // volume.
  EXPECT_EQ(solid->numChanges(), changes);
  EXPECT_NEAR(volumeOf(*solid), 1000, 1e-6);
}

TEST_F(Combining, Sections)
{
  const SolidPtr sphere = std::make_unique<VxDb3dSolid>(), solid = cube(), u = box(30, 10, 10);
  ASSERT_EQ(sphere->createSphere(5), 0);
  // Cuts a notch 10 wide from z = 0 upwards out of the middle, which leaves two legs on a bar.
  ASSERT_EQ(u->booleanOper(VxDb::kBoolSubtract, box(10, 10, 10, {0, 0, 5}).get()), 0);
  const struct
  {
    VxDb3dSolid& solid;
    VxGePoint3d point;
    VxGeVector3d normal;
    double area;
    int faces;
  } cases[] = {
    {*solid, {0, 0, 1}, {0, 0, 1}, 100, 1},      {*solid, {0, 0, 5}, {0, 0, -1}, 100, 1},
    {*sphere, {0, 0, 0}, {0, 1, 0}, 25 * pi, 1}, {*sphere, {0, 0, 5}, {0, 0, 1}, 0, 0},
    {*sphere, {0, 0, 9}, {0, 0, 1}, 0, 0},       {*u, {0, 0, 3}, {0, 0, 1}, 200, 2},
    {*u, {0, 0, 0}, {0, 0, 1}, 300, 1},          {*u, {0, 0, 0}, {0, 0, -1}, 300, 1},   // along the floor of the notch
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDbRegion* region = nullptr;
    EXPECT_EQ(one.solid.getSection(VxGePlane(one.point, one.normal), region), 0);
    const std::unique_ptr<VxDbRegion> owner(region);
    // No region at all is expected where there is no area, instead of an empty one.
    ASSERT_EQ(region != nullptr, one.faces > 0);
    if (!region)
      continue;
    VxGeVector3d normal;
    EXPECT_NEAR(areaOf(*region), one.area, 1e-6 * one.area);
    EXPECT_EQ(region->getNormal(normal), 0);
    // The region must face the way of the plane, even along the faces of a solid.
    EXPECT_TRUE(normal.isEqualTo(one.normal));
    EXPECT_EQ(shapeOf(*region).faces, one.faces);
  }
}

// Scaling a solid also scales the gaps between its edges, but the curves of its sections must meet exactly.
TEST_F(Combining, CurvesOfSectionsMeet)
{
  const SolidPtr plate = box(60, 40, 10, {0, 0, 5});
  VxDb3dSolid boss;
  ASSERT_EQ(boss.createFrustum(20, 12, 12, 12), 0);
  ASSERT_EQ(boss.transformBy(VxGeMatrix3d::translation({0, 0, 15})), 0);
  ASSERT_EQ(plate->booleanOper(VxDb::kBoolUnite, &boss), 0);
  // Enlarges the gaps a hundredfold, to a size that the check below would notice.
  ASSERT_EQ(plate->transformBy(VxGeMatrix3d::scaling(100)), 0);
  VxDbRegion* made = nullptr;
  // The oblique plane cuts through the plate and, above it, through a narrow strip of the boss.
  ASSERT_EQ(plate->getSection(VxGePlane({}, {0, 0.7, 0.7}), made), 0);
  const std::unique_ptr<VxDbRegion> section(made);
  VxDbVoidPtrArray curves;
  ASSERT_EQ(section->explode(curves), 0);
  std::vector<VxGePoint3d> ends;
  for (void* const one : curves)
  {
    // The exploded curves belong to the caller.
    const std::unique_ptr<VxDbCurve> curve(VxDbCurve::cast(static_cast<VxDbEntity*>(one)));
    ASSERT_TRUE(curve);
    curve->getStartPoint(ends.emplace_back());
    curve->getEndPoint(ends.emplace_back());
  }
  // Six curves with two ends each: the lower edge, two sides, two parts of the upper edge beside
  // the boss, and the arc across it.
  EXPECT_EQ(ends.size(), 12u);
  for (const VxGePoint3d& end : ends)
    EXPECT_EQ(std::count_if(ends.begin(), ends.end(), [&](const VxGePoint3d& o) { return end.distanceTo(o) < 1e-8; }),
              2);
}

TEST_F(Combining, LumpsBecomeSolids)
{
  const SolidPtr solid = cube();
  VxArray<VxDb3dSolid*> others;
  // A solid in one piece is left alone and yields no others.
  EXPECT_EQ(solid->separateBody(others), 0);
  EXPECT_TRUE(others.isEmpty());
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolUnite, cube({20, 0, 0}).get()), 0);
  ASSERT_EQ(solid->booleanOper(VxDb::kBoolUnite, cube({40, 0, 0}).get()), 0);
  EXPECT_EQ(solid->separateBody(others), 0);
  // The first lump stays in the solid, so three separate cubes yield two new ones.
  ASSERT_EQ(others.length(), 2);
  EXPECT_NEAR(volumeOf(*solid), 1000, 1e-6);
  for (VxDb3dSolid* other : others)
  {
    EXPECT_NEAR(volumeOf(*other), 1000, 1e-6);
    // The new solids are not in a drawing, so the caller has to delete them.
    delete other;
  }
}
