// Tests of solids that are extruded, swept, revolved and lofted with options.
#include "../modelledSolids.h"

#include "dbCurves.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "region/dbRegion.h"
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cmath>
#include <functional>

namespace {

using ProfilesWithOptions = DrawnSolids;

const VxGeVector3d up = VxGeVector3d::kZAxis;

VxDbCircle circle(double radius, double z = 0)
{
  return VxDbCircle(VxGePoint3d(0, 0, z), up, radius);
}

// The corners run counterclockwise seen from above, so a positive bulge or draft has the same
// sense wherever the square is placed. Its area is 4, which the expected volumes below build on.
VxDb3dPolyline squareOutline(const VxGePoint3d& at = {})
{
  return VxDb3dPolyline(VxDb::kSimplePoly,
                        pointsOf({at + VxGeVector3d(-1, -1, 0), at + VxGeVector3d(1, -1, 0), at + VxGeVector3d(1, 1, 0),
                                  at + VxGeVector3d(-1, 1, 0)}),
                        true);
}

// The lists are taken by value, so that callers can pass what listOf returns directly and the call
// below still gets named arrays. Returns the status as a number, 0 for success.
int loft(VxDb3dSolid& solid, VxArray<VxDbEntity*> sections, VxArray<VxDbEntity*> guides = listOf(),
         VxDbEntity* path = nullptr)
{
  VxDbLoftOptions options;
  return solid.createLoftedSolid(sections, guides, path, options);
}

// Returns a square region of side 2, with a square hole of side 1 if isPierced.
std::unique_ptr<VxDbRegion> squareArea(const VxGePoint3d& at, bool isPierced)
{
  // The hole is made at the origin and moved after it was halved, because scaling about the origin
  // would also halve its distance: for a square at x = 5 it would end up at 2.5. What remains of a
  // pierced square has the area 4 - 1 = 3.
  VxDb3dPolyline outline = squareOutline(at), hole = squareOutline();
  hole.transformBy(VxGeMatrix3d::scaling(0.5, {}));
  hole.transformBy(VxGeMatrix3d::translation(at.asVector()));
  std::unique_ptr<VxDbRegion> areas[2];
  VxDb3dPolyline* const outlines[] = {&outline, &hole};
  for (const int i : {0, 1})
  {
    VxArray<VxDbEntity*> curves = listOf(*outlines[i]);
    VxArray<VxDbRegion*> regions;
    EXPECT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
    areas[i].reset(regions.isEmpty() ? nullptr : regions[0]);
  }
  if (isPierced)
  {
    EXPECT_EQ(areas[0]->booleanOper(VxDb::kBoolSubtract, areas[1].get()), 0);
  }
  // An element of an array is not moved implicitly on return, and a unique_ptr cannot be copied.
  // The other region is deleted here.
  return std::move(areas[0]);
}

// An arc across the equator of a sphere with radius 5, at this angle about the z axis.
struct Meridian : VxDbArc
{
  // The sine 0.6 puts the ends at z = -3 and z = 3, where the sphere is 4 away from the axis. So
  // the arc meets the circles of radius 4, 5 and 4 that the test of lofts puts at z = -3, 0 and 3.
  explicit Meridian(double angle) : VxDbArc({}, {0, -1, 0}, 5, -std::asin(0.6), std::asin(0.6))
  {
    transformBy(VxGeMatrix3d::rotation(angle, up, {}));
  }
};

}   // namespace

TEST_F(ProfilesWithOptions, Extruded)
{
  VxDbCircle disk = circle(2);
  VxDbArc open({}, up, 2, 0, 1);
  VxDb3dSolid solid;
  VxDbSweepOptions options;
  EXPECT_EQ(solid.createExtrudedSolid(&disk, {0, 0, 5}, options), 0);
  EXPECT_NEAR(volumeOf(solid), 20 * pi, 1e-6);
  // The caller's circle must not be changed by the extrusion, as it is the profile of the
  // following calls too.
  EXPECT_EQ(disk.radius(), 2);
  EXPECT_EQ(solid.createExtrudedSolid(&disk, {}, options), Velt::InvalidInput);
  EXPECT_EQ(solid.createExtrudedSolid(&open, {0, 0, 5}, options), Velt::InvalidInput);
  EXPECT_EQ(solid.createExtrudedSolid(nullptr, {0, 0, 5}, options), Velt::InvalidInput);
  options.setDraftAngle(std::atan(0.2));
  EXPECT_EQ(solid.createExtrudedSolid(&disk, {0, 0, 5}, options), 0);
  // The draft takes 0.2 * 5 = 1 off the radius, so this is a frustum with the radii 2 and 1.
  EXPECT_NEAR(volumeOf(solid), pi * 5 / 3 * (4 + 2 + 1), 1e-6);
  VxDb3dPolyline floor(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), true);
  // The three directions differ in length and slant, but rise or fall by 5. Only this height
  // counts for the draft: the rectangle shrinks from 20 x 10 to 18 x 8, and the mean section of
  // 200 - 30 + 4 / 3 times 5 is 2570 / 3.
  for (const VxGeVector3d& way : {VxGeVector3d(0, 0, 5), {3, 2, 5}, {-8, 0, -5}})
  {
    EXPECT_EQ(solid.createExtrudedSolid(&floor, way, options), 0);
    EXPECT_NEAR(volumeOf(solid), 2570 / 3.0, 1e-6) << "the sides withdraw alike, wherever it goes";
  }

  // With the largest possible taper the sides meet in a ridge. A greater height must fail.
  VxDbPolyline halfDisk;
  // A bulge of 1 makes a half circle, here with radius 2.5. The largest circle inside the half
  // disk has radius 1.25, so at 45 degrees nothing is left of it above that height, and a height
  // of 2 must fail.
  halfDisk.addVertexAt(0, {0, -2.5}, 1);
  halfDisk.addVertexAt(1, {0, 2.5});
  halfDisk.setClosed(true);
  options.setDraftAngle(pi / 4);
  EXPECT_EQ(solid.createExtrudedSolid(&floor, {0, 0, 5}, options), 0);
  // The sides move in as far as they rise. At height 5 the width of 10 is used up and a ridge of
  // length 10 remains, which gives 1000 - 750 + 500 / 3 = 1250 / 3.
  EXPECT_NEAR(volumeOf(solid), 1250 / 3.0, 1e-6);
  EXPECT_EQ(solid.createExtrudedSolid(&floor, {0, 0, 6}, options), Velt::KernelFailure);
  EXPECT_EQ(solid.createExtrudedSolid(&halfDisk, {0, 0, 2}, options), Velt::KernelFailure);
}

TEST_F(ProfilesWithOptions, Swept)
{
  VxDb3dPolyline outline = squareOutline(), aside = squareOutline({20, 7, 3});
  VxDbLine upright({0, 0, 0}, {0, 0, 10}), flat({0, 0, 0}, {10, 0, 0});
  VxDb3dSolid solid;
  VxDbSweepOptions scaled, twisted, plain;
  scaled.setScaleFactor(2);
  twisted.setTwistAngle(pi / 2);
  EXPECT_EQ(solid.createSweptSolid(&outline, &upright, scaled), 0);
  // The side grows from 2 to 4 along the path, so the volume is 10 / 3 * (4 + 8 + 16). The twist
  // in the next case turns the sections without changing their area, which leaves 4 * 10.
  EXPECT_NEAR(volumeOf(solid), 280 / 3.0, 1e-3);
  EXPECT_EQ(solid.createSweptSolid(&outline, &upright, twisted), 0);
  EXPECT_NEAR(volumeOf(solid), 40, 1e-2);
  EXPECT_EQ(solid.createSweptSolid(&outline, &flat, plain), Velt::KernelFailure)
    << "the path lies in the profile's plane";

  // A profile away from the path is rotated and moved onto the path, only moved there, or the path is moved to the
  // profile.
  const struct
  {
    VxDbSweepOptions::AlignOption align;
    VxDbLine* path;
    // The middle of the solid's box in x tells which of the two was moved: 5 is the middle of the
    // flat path, 0 is where the upright path stands, and 20 is where the profile was drawn.
    double x;
  } cases[] = {{VxDbSweepOptions::kAlignSweepEntityToPath, &flat, 5},
               {VxDbSweepOptions::kTranslateSweepEntityToPath, &upright, 0},
               {VxDbSweepOptions::kTranslatePathToSweepEntity, &upright, 20}};
  for (const auto& one : cases)
  {
    plain.setAlign(one.align);
    ASSERT_EQ(solid.createSweptSolid(&aside, one.path, plain), 0) << one.align;
    EXPECT_NEAR(volumeOf(solid), 40, 1e-6);
    VxDbExtents extents;
    EXPECT_EQ(solid.getGeomExtents(extents), 0);
    EXPECT_NEAR((extents.minPoint().x + extents.maxPoint().x) / 2, one.x, 1e-6);
  }
}

// A side with a tiny bulge is an arc with a very large radius, or a line. In both cases the solid must be made, and can
// be drilled.
TEST_F(ProfilesWithOptions, NearlyStraightArcs)
{
  for (const double size : {1., 1000.})
    for (const double bulge : {1e-11, 1e-10, 1e-8, 1e-7, 1e-6, 1e-5, 1e-4})
    {
      VxDbPolyline outline;
      outline.addVertexAt(0, {0, 0}, bulge);
      outline.addVertexAt(1, {size, 0});
      outline.addVertexAt(2, {size, size});
      outline.addVertexAt(3, {0, size});
      outline.setClosed(true);
      VxDbLine path({0, 0, 0}, {0, 0, size});
      VxDb3dSolid solid;
      VxDbSweepOptions sweep;
      VxDbRevolveOptions turn;
      // The bulge adds a flat segment outside the square. Its height is bulge * size / 2, and its
      // area is about two thirds of height times chord, which is size * size * bulge / 3.
      const double area = size * size * (1 + bulge / 3);
      ASSERT_EQ(solid.createExtrudedSolid(&outline, {0, 0, size}, sweep), 0) << size << " " << bulge;
      EXPECT_NEAR(volumeOf(solid) / (area * size), 1, 1e-6);
      VxDb3dSolid drill;
      const double radius = 0.1 * size;
      drill.createFrustum(3 * size, radius, radius, radius);
      // The axis of the drill lies on the bulging side, so the cut goes through the nearly
      // straight face and takes half a cylinder away. This is pi * 0.01 / 2 of the cube; the
      // tolerance also covers the bulge, which adds 3.3e-5 at most.
      drill.transformBy(VxGeMatrix3d::translation({size / 2, 0, 0}));
      EXPECT_EQ(solid.booleanOper(VxDb::kBoolSubtract, &drill), 0) << size << " " << bulge;
      EXPECT_NEAR(volumeOf(solid) / (size * size * size), 1 - pi * 0.01 / 2, 1e-4);
      ASSERT_EQ(solid.createSweptSolid(&outline, &path, sweep), 0) << size << " " << bulge;
      EXPECT_NEAR(volumeOf(solid) / (area * size), 1, 1e-6);
      ASSERT_EQ(solid.createRevolvedSolid(&outline, {-size, 0, 0}, {0, 1, 0}, 1, 0, turn), 0) << size << " " << bulge;
      // The axis is one size to the left of the square, so the centroid is 1.5 * size away from
      // it. With an angle of 1 the volume is the area times this distance.
      EXPECT_NEAR(volumeOf(solid) / (area * 1.5 * size), 1, 1e-6);

      VxArray<VxDbRegion*> regions;
      ASSERT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&outline}), regions), 0);
      const std::unique_ptr<VxDbRegion> region(regions[0]);
      VxDbVoidPtrArray sides;
      ASSERT_EQ(region->explode(sides), 0);
      int arcs = 0;
      for (void* const side : sides)
      {
        // The exploded curves belong to the caller, so each is deleted at the end of its turn.
        const std::unique_ptr<VxDbEntity> entity(static_cast<VxDbEntity*>(side));
        arcs += VxDbArc::cast(entity.get()) != nullptr;
      }
      // The limit between line and arc depends on the bulge alone and is the same for both sizes.
      // A bulge of 1e-8 itself still gives a line.
      EXPECT_EQ(arcs, bulge > 1e-8) << size << " " << bulge;
    }
}

// Vertices that should coincide may be slightly apart, farther in large drawings.
TEST_F(ProfilesWithOptions, VerticesInOnePlace)
{
  for (const double size : {1., 1e4})
    for (const double gap : {0., 1e-10, 1e-8, 1e-7, 1e-6, 1e-9 * size})
      for (const bool isCutOff : {false, true})   // cuts off the corner, otherwise two vertices are on the same side
      {
        // The outline is 5 * size wide and 4 * size high, with its centroid 3.5 * size from the y
        // axis. In units of size cubed the extrusion gives 20 * 3 = 60, and the turn by an angle
        // of 2 gives 20 * 3.5 * 2 = 140. The gap is too small to count in either.
        const double x = 6 * size, y = 4 * size;
        VxDb3dPolyline outline(
          VxDb::kSimplePoly,
          pointsOf({{size, 0, 0}, {isCutOff ? x - gap : x, 0, 0}, {x, gap, 0}, {x, y, 0}, {size, y, 0}}), true);
        VxDb3dSolid solid;
        VxDbSweepOptions sweep;
        VxDbRevolveOptions turn;
        EXPECT_EQ(solid.createExtrudedSolid(&outline, {0, 0, 3 * size}, sweep), 0) << size << " " << gap;
        EXPECT_NEAR(volumeOf(solid) / std::pow(size, 3), 60, 1e-4);
        EXPECT_EQ(solid.createRevolvedSolid(&outline, {}, {0, 1, 0}, 2, 0, turn), 0) << size << " " << gap;
        EXPECT_NEAR(volumeOf(solid) / std::pow(size, 3), 140, 1e-4);
        VxArray<VxDbRegion*> regions;
        EXPECT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&outline}), regions), 0);
        const std::unique_ptr<VxDbRegion> region(regions.isEmpty() ? nullptr : regions[0]);
        EXPECT_TRUE(region) << size << " " << gap;
      }
}

// A pipe along a line and an arc at a right angle must keep its width at the corner, in any orientation.
TEST_F(ProfilesWithOptions, CornersBetweenLinesAndArcs)
{
  for (const double angle : {0., 0.7})
    for (const double bulge : {0.01, 0.1})
    {
      VxDbPolyline path;
      path.addVertexAt(0, {0, 0});
      path.addVertexAt(1, {500, 0}, bulge);
      path.addVertexAt(2, {500, 400});
      VxDbCircle outline({}, up, 10);
      // Profile and path are turned alike about the origin, so their position to each other is the
      // same for both angles and a difference can only come from the orientation.
      const VxGeMatrix3d turn = VxGeMatrix3d::rotation(angle, VxGeVector3d(1, 2, 3).normal());
      path.transformBy(turn);
      outline.transformBy(turn);
      double end = 0, length = 0;
      path.getEndParam(end);
      path.getDistAtParam(end, length);
      VxDbSweepOptions options;
      // The circle is drawn in the plane of the path, so it has to be turned upright before it can
      // be swept.
      options.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
      VxDb3dSolid solid;
      ASSERT_EQ(solid.createSweptSolid(&outline, &path, options), 0);
      // The area of the circle times the length of its path is the volume only if the pipe is
      // neither pinched nor widened where line and arc meet.
      EXPECT_NEAR(volumeOf(solid) / (100 * pi * length), 1, 1e-4) << angle << " " << bulge;
    }
}

// If control points coincide at an end of the path, its derivative is zero there.
TEST_F(ProfilesWithOptions, SweptAlongPathsWithZeroDerivatives)
{
  const VxGePoint3d start, bend(0, 0, 6), end(4, 0, 12);
  VxGeKnotVector knots;
  // The division of integers is intended: it gives 0 four times and then 1 four times. These are
  // the 8 knots that a cubic with 4 control points needs to begin and end in its outer points,
  // with parameters from 0 to 1.
  for (int i = 0; i < 8; ++i)
    knots.append(i / 4);
  // The second list is the same curve backwards. Its derivative is zero at the end instead, and
  // there, not at its start, it meets the outline.
  for (const auto& points : {pointsOf({start, start, bend, end}), pointsOf({end, bend, start, start})})
  {
    VxDbSpline path(3, false, false, false, points, knots, VxArray<double>());
    double length = 0;
    ASSERT_EQ(path.getDistAtParam(1, length), 0);
    VxDb3dPolyline outline = squareOutline();
    VxDb3dSolid solid;
    VxDbSweepOptions options;
    ASSERT_EQ(solid.createSweptSolid(&outline, &path, options), 0);
    EXPECT_NEAR(volumeOf(solid), 4 * length, 1e-3);
  }
}

// The extents of a bent pipe must be exact in any orientation.
TEST_F(ProfilesWithOptions, BendsInPipesCountForTheirBox)
{
  const VxGeMatrix3d turn = VxGeMatrix3d::rotation(3, VxGeVector3d(-3, -3, 1).normal());
  // The arc starts at (20, 0, 0) in the direction of y, which is the normal of the section. Both
  // are turned together, so the section stays perpendicular to the path.
  VxDbArc path({0, 0, 0}, 20, 0, 1.5);
  VxDbCircle section({20, 0, 0}, VxGeVector3d::kYAxis, 8);
  for (VxDbEntity* const curve : {static_cast<VxDbEntity*>(&path), static_cast<VxDbEntity*>(&section)})
    ASSERT_EQ(curve->transformBy(turn), 0);
  VxDbSweepOptions options;
  VxDb3dSolid bend;
  ASSERT_EQ(bend.createSweptSolid(&section, &path, options), 0);
  VxDbExtents extents;
  ASSERT_EQ(bend.getGeomExtents(extents), 0);
  // This is the downward direction as seen before the turn. The centre line reaches 20 times its
  // part in the plane of the arc, and the pipe goes 8 farther. That holds because the direction
  // points to about 1.09 on the arc, between its ends at 0 and 1.5; otherwise an end would be the
  // lowest place.
  const VxGeVector3d down = turn.inverse() * -up;
  EXPECT_NEAR(extents.minPoint().z, -20 * std::hypot(down.x, down.y) - 8, 1e-9);
}

// Both arcs are equal, but one has its angles 2 pi higher. They start like the line, so the profile must have the same
// position on all three paths.
TEST_F(ProfilesWithOptions, AProfileLiesTheSameOnEveryPath)
{
  VxDb3dPolyline triangle(VxDb::kSimplePoly, pointsOf({{50, 0, 0}, {53, 0, 0}, {50, 1, 0}}), true);
  VxDbLine line({}, {10, 0, 0});
  // Both arcs begin at the origin in the direction of x and are 1e4 * 1e-3 = 10 long, like the
  // line. At their end they are 10 * 10 / 2e4 = 0.005 away from it, which is why the boxes are
  // compared with a tolerance of 0.01.
  VxDbArc arc({0, 1e4, 0}, up, 1e4, -pi / 2, -pi / 2 + 1e-3), same({0, 1e4, 0}, up, 1e4, 1.5 * pi, 1.5 * pi + 1e-3);
  VxDbSweepOptions aligned;
  aligned.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  VxDbExtents extents[3];
  VxDbExtents* next = extents;
  for (VxDbEntity* path : std::initializer_list<VxDbEntity*>{&line, &arc, &same})
  {
    VxDb3dSolid solid;
    ASSERT_EQ(solid.createSweptSolid(&triangle, path, aligned), 0);
    ASSERT_EQ(solid.getGeomExtents(*next++), 0);
  }
  for (const VxDbExtents& one : {extents[1], extents[2]})
  {
    EXPECT_LT(one.minPoint().distanceTo(extents[0].minPoint()), 0.01);
    EXPECT_LT(one.maxPoint().distanceTo(extents[0].maxPoint()), 0.01);
  }
}

TEST_F(ProfilesWithOptions, FacesOfOthers)
{
  const SolidPtr block = cube();
  VxDb3dSolid drill, solid;
  ASSERT_EQ(drill.createFrustum(20, 2, 2, 2), 0);
  ASSERT_EQ(block->booleanOper(VxDb::kBoolSubtract, &drill), 0);
  // The faces are looked up after the drilling, because their ids must belong to the body as it is
  // then. The block is not changed any more below.
  const VxDbSubentId top = facesTowards(*block, up)[0], side = facesTowards(*block, VxGeVector3d::kXAxis)[0],
                     bore = curvedFaces(*block)[0];
  const double area = 100 - 4 * pi;
  VxDbLine path({0, 0, 5}, {0, 0, 12});
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  EXPECT_EQ(solid.createExtrudedSolid(block.get(), top, 3.0, sweep), 0);
  EXPECT_NEAR(volumeOf(solid), 3 * area, 1e-6);
  EXPECT_EQ(solid.createExtrudedSolid(block.get(), top, VxGeVector3d(1, 0, 2), sweep), 0);
  // The direction is slanted, and its height of 2 above the face counts, not its length.
  EXPECT_NEAR(volumeOf(solid), 2 * area, 1e-6);
  EXPECT_EQ(solid.createSweptSolid(block.get(), top, &path, sweep), 0);
  EXPECT_NEAR(volumeOf(solid), 7 * area, 1e-6);
  // The axis lies in the plane of the side face, 10 away from its centre. The face has the area
  // 100, so half a turn gives 100 * 10 * pi.
  EXPECT_EQ(solid.createRevolvedSolid(block.get(), side, {5, 10, 0}, up, pi, 0, turn), 0);
  EXPECT_NEAR(volumeOf(solid), 1000 * pi, 1e-6);
  EXPECT_EQ(solid.createExtrudedSolid(block.get(), bore, 3.0, sweep), Velt::InvalidInput);
  // The curved face is refused in both ways of extruding, but with different errors: by a height
  // it is invalid input, along a direction it is not planar.
  EXPECT_EQ(solid.createExtrudedSolid(block.get(), bore, up, sweep), Velt::NotPlanar);
}

// If the path passes through the area, the area is moved along it to the start, and made perpendicular to the path
// there.
TEST_F(ProfilesWithOptions, AreasOnPathsThroughThem)
{
  const auto area = squareArea({}, true);
  VxDbPlaneSurface sheet;
  // The sheet is made before the loop tilts the area, so both profiles are still level in their
  // first sweep.
  ASSERT_EQ(sheet.createFromRegion(area.get()), 0);
  const VxGePoint3d centre(-10, 0, 0);
  const VxGeVector3d aside(0, -1, 0);
  VxDbArc through(centre, aside, 10, -0.5, 0.5);
  // The ring starts in the middle of the area. The other circle starts at (20, 0, 0), opposite the
  // area, and comes through it after half a turn.
  VxDbCircle ring(centre, aside, 10), beginsBehind({10, 0, 0}, aside, 10);
  VxDbSweepOptions aligned, plain;
  aligned.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  for (VxDbEntity* profile : std::initializer_list<VxDbEntity*>{area.get(), &sheet})
  {
    VxDb3dSolid solid;
    ASSERT_EQ(solid.createSweptSolid(profile, &beginsBehind, plain), 0);
    EXPECT_NEAR(volumeOf(solid), 3 * 20 * pi, 1e-5);
    // The first sweep needs the area perpendicular to the path, as its options do not align it.
    // The tilt comes afterwards, about the origin, so that the paths still pass through the area
    // and the alignment has something to correct.
    ASSERT_EQ(profile->transformBy(VxGeMatrix3d::rotation(0.4, aside)), 0);
    ASSERT_EQ(solid.createSweptSolid(profile, &through, aligned), 0);
    // The arc covers an angle of 1 at radius 10, so it is 10 long.
    EXPECT_NEAR(volumeOf(solid), 3 * 10, 1e-6);
    ASSERT_EQ(solid.createSweptSolid(profile, &ring, aligned), 0);
    EXPECT_NEAR(volumeOf(solid), 3 * 20 * pi, 1e-5);
  }
}

TEST_F(ProfilesWithOptions, Revolved)
{
  // The half circle is open, but ends on the axis at both sides, so a full turn closes it to a
  // sphere with volume 4 / 3 * pi * 27. The line called cut crosses the axis and is refused.
  VxDbArc half({}, up, 3, -pi / 2, pi / 2);
  VxDbCircle ring({10, 0, 0}, up, 1), across({0.5, 0, 0}, up, 1);
  // The ellipse reaches from x = 0 to 6 and touches the axis without crossing it, which is
  // allowed. Its area is 3 * 1.2 * pi and its centre is 3 away, which gives 21.6 * pi * pi.
  VxDbEllipse touching({3, 0, 0}, up, {3, 0, 0}, 0.4);
  VxDbLine cut({-1, 0, 0}, {1, 1, 0});
  VxDb3dSolid solid;
  VxDbRevolveOptions options;
  const struct
  {
    VxDbEntity* profile;
    VxGeVector3d axis;
    double angle;
    Velt::ErrorStatus status;
    double volume;
  } cases[] = {{&half, {0, 1, 0}, 2 * pi, Velt::Ok, 36 * pi},
               {&ring, {0, 1, 0}, -4 * pi, Velt::Ok, 20 * pi * pi},
               {&ring, {0, 1, 0}, -pi, Velt::Ok, 10 * pi * pi},
               {&ring, {0, 1, 0}, 0, Velt::InvalidInput, 0},
               {&touching, {0, 1, 0}, 2 * pi, Velt::Ok, 21.6 * pi * pi},
               {&across, {0, 1, 0}, pi, Velt::InvalidInput, 0},
               {&cut, {0, 1, 0}, pi, Velt::InvalidInput, 0},
               {&ring, {0, 0, 1}, pi, Velt::InvalidInput, 0}};
  for (const auto& one : cases)
  {
    ASSERT_EQ(solid.createRevolvedSolid(one.profile, {}, one.axis, one.angle, 0.5, options), one.status);
    // One solid serves for all cases, so its volume says something about a case only if that case
    // succeeded.
    if (!one.status)
    {
      EXPECT_NEAR(volumeOf(solid), one.volume, 1e-5);
    }
  }
}

TEST_F(ProfilesWithOptions, Lofted)
{
  VxDbCircle one = circle(1), two = circle(2, 5), three = circle(3, 10), top = circle(2, 3);
  VxDbPoint tip(VxGePoint3d(0, 0, 0));
  VxDbLine line({0, 0, 5}, {1, 0, 5});
  VxDb3dSolid solid;
  EXPECT_EQ(loft(solid, listOf(one, two, three)), 0);
  // The three circles lie on one cone, so the smooth loft should be the frustum from radius 1 to
  // 3. The tolerances in this test are wider where the loft is compared with a curved shape.
  EXPECT_NEAR(volumeOf(solid), pi * 10 / 3 * (1 + 3 + 9), 5e-3);
  EXPECT_EQ(loft(solid, listOf(tip, top)), 0);
  EXPECT_NEAR(volumeOf(solid), 4 * pi, 1e-3);

  VxDbCircle start({10, 0, 0}, {0, 1, 0}, 1), end({0, 10, 0}, {1, 0, 0}, 1);
  VxDbArc bend({}, up, 10, 0, pi / 2);
  EXPECT_EQ(loft(solid, listOf(start, end), listOf(), &bend), 0);
  EXPECT_NEAR(volumeOf(solid), 5 * pi * pi, 1e-2);

  VxDbCircle low = circle(4, -3), wide = circle(5), high = circle(4, 3);
  Meridian east(0), north(pi / 2), west(pi), south(-pi / 2);
  EXPECT_EQ(loft(solid, listOf(low, wide, high), listOf(east, north, west, south)), 0);
  // The circles and guides lie on a sphere with radius 5, cut off at z = -3 and 3: pi * (25 * 6 -
  // 2 * 27 / 3) = 132 * pi. The drill of radius 1 then takes 6 * pi away.
  EXPECT_NEAR(volumeOf(solid), 132 * pi, 0.8);
  VxDb3dSolid drill;
  ASSERT_EQ(drill.createFrustum(20, 1, 1, 1), 0);
  EXPECT_EQ(solid.booleanOper(VxDb::kBoolSubtract, &drill), 0) << "it closes without being periodic";
  EXPECT_NEAR(volumeOf(solid), 126 * pi, 0.8);

  // These are refused: a closed section with an open one, a point between other sections, a single
  // section, and guides together with a path.
  EXPECT_EQ(loft(solid, listOf(one, line)), Velt::InvalidInput);
  EXPECT_EQ(loft(solid, listOf(one, tip, two)), Velt::InvalidInput);
  EXPECT_EQ(loft(solid, listOf(one)), Velt::InvalidInput);
  EXPECT_EQ(loft(solid, listOf(start, end), listOf(bend), &bend), Velt::InvalidInput);
}

// Draft angles below 90 degrees lead outwards, whatever the direction of the sections.
TEST_F(ProfilesWithOptions, LoftsLeanAlikeHoweverTheirSectionsAreDrawn)
{
  VxDbCircle low = circle(5), high = circle(5, 20), lowTurned({}, -up, 5), highTurned({0, 0, 20}, -up, 5);
  VxArray<VxDbEntity*> none;
  VxDbLoftOptions options;
  options.setNormal(VxDbLoftOptions::kUseDraftAngles);
  options.setDraftStart(pi / 3);
  options.setDraftEnd(pi / 3);
  VxDb3dSolid barrel;
  VxArray<VxDbEntity*> alike = listOf(low, high);
  ASSERT_EQ(barrel.createLoftedSolid(alike, none, nullptr, options), 0);
  // A straight cylinder would have 500 * pi. The greater volume shows that the sides lean
  // outwards, so the comparison below is not made with a plain cylinder.
  EXPECT_GT(volumeOf(barrel), 600 * pi);
  // The last pair also starts from the top, so the order of the sections must not matter either.
  for (VxArray<VxDbEntity*> sections : {listOf(low, highTurned), listOf(lowTurned, high), listOf(highTurned, low)})
  {
    VxDb3dSolid solid;
    ASSERT_EQ(solid.createLoftedSolid(sections, none, nullptr, options), 0);
    EXPECT_NEAR(volumeOf(solid), volumeOf(barrel), 1e-3);
  }
}

TEST_F(ProfilesWithOptions, TheBasePointOfAProfileMeetsThePath)
{
  VxDbCircle profile({10, 0, 0}, up, 1);
  VxDbLine path({}, {0, 0, 5});
  for (const double x : {9, 10, 11})
  {
    VxDbSweepOptions options;
    options.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
    options.setBasePoint({x, 0, 0});
    VxDb3dSolid solid;
    VxDbExtents extents;
    ASSERT_EQ(solid.createSweptSolid(&profile, &path, options), 0);
    ASSERT_EQ(solid.getGeomExtents(extents), 0);
    // The base point is put on the path, at x = 0. The circle begins at x = 9, so its left side
    // comes to 9 - x: 0, -1 and -2.
    EXPECT_NEAR(extents.minPoint().x, 9 - x, 1e-6);
  }
}

TEST_F(ProfilesWithOptions, LoftsUpsideDownHaveTheirEndsExchanged)
{
  struct End
  {
    double angle, magnitude;
  };
  // Angle and magnitude are set for both ends, so that exchanging the circles together with their
  // values describes the same solid from the other side.
  const auto volumeBetween = [&](VxDbCircle& first, const End& start, VxDbCircle& last, const End& end) {
    VxDbLoftOptions options;
    options.setNormal(VxDbLoftOptions::kUseDraftAngles);
    options.setDraftStart(start.angle);
    options.setDraftStartMag(start.magnitude);
    options.setDraftEnd(end.angle);
    options.setDraftEndMag(end.magnitude);
    VxArray<VxDbEntity*> sections = listOf(first, last), none;
    VxDb3dSolid solid;
    EXPECT_EQ(solid.createLoftedSolid(sections, none, nullptr, options), 0);
    return volumeOf(solid);
  };
  VxDbCircle low = circle(5), high = circle(3, 20);
  const End upright{pi / 2, 1}, leaning{pi / 3, 1}, leaningFarther{pi / 3, 2};
  double before = 0;
  for (const auto& [start, end] :
       {std::pair(leaning, upright), {upright, leaning}, {leaning, leaningFarther}, {leaningFarther, leaning}})
  {
    const double volume = volumeBetween(low, start, high, end);
    EXPECT_NEAR(volumeBetween(high, end, low, start), volume, 1e-3);
    // Neighbouring cases differ in an angle, in a magnitude or in the end that has it. If one of
    // these were ignored, both orders could still agree, and only this comparison would notice.
    EXPECT_GT(std::abs(volume - before), 10) << "every value counts";
    before = volume;
  }
}

TEST_F(ProfilesWithOptions, Areas)
{
  const auto pierced = squareArea({5, 0, 0}, true), low = squareArea({}, false), high = squareArea({0, 0, 3}, false);
  ASSERT_TRUE(pierced && low && high);
  VxDbLine path({5, 0, 0}, {5, 0, 10});
  VxDb3dSolid solid;
  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  EXPECT_EQ(solid.createExtrudedSolid(pierced.get(), {0, 0, -4}, sweep), 0);
  EXPECT_NEAR(volumeOf(solid), 12, 1e-6);
  EXPECT_EQ(solid.createSweptSolid(pierced.get(), &path, sweep), 0);
  EXPECT_NEAR(volumeOf(solid), 30, 1e-6);
  EXPECT_EQ(solid.createRevolvedSolid(pierced.get(), {}, {0, 1, 0}, pi, 0, turn), 0);
  // The pierced square has the area 3 and its centre 5 away from the axis, which gives 3 * 5 * pi
  // for half a turn.
  EXPECT_NEAR(volumeOf(solid), 15 * pi, 1e-6);
  EXPECT_EQ(loft(solid, listOf(*low, *high)), 0);
  EXPECT_NEAR(volumeOf(solid), 12, 1e-6);
  EXPECT_EQ(loft(solid, listOf(*pierced, *high)), Velt::InvalidInput) << "its hole would be gone";
}

// Lines that were joined with an elliptical arc are one spline. Its corners make edges, like those of a polyline.
TEST_F(ProfilesWithOptions, SplinesWithCorners)
{
  VxDbLine floor({0, 0, 0}, {3, 0, 0}), axis({0, 6, 0}, {0, 0, 0}), path({0, 0, 0}, {0, 0, 2});
  // The major axis points along y, so the quarter from 3 * pi / 2 to 2 * pi runs from (3, 0) to
  // (0, 6) and joins the two lines. The outline encloses pi * 3 * 6 / 4 = 4.5 * pi.
  VxDbEllipse side({0, 0, 0}, up, {0, 6, 0}, 0.5, 3 * pi / 2, 2 * pi);
  const VxArray<VxDbEntity*> all = listOf(floor, side, axis);
  VxDbEntity* joined = nullptr;
  ASSERT_EQ(vxdbJoinEntities(all, joined), 0);
  // The joined curve belongs to the caller. The plain pointer stays in use below and is valid as
  // long as this owner lives.
  const std::unique_ptr<VxDbEntity> outline(joined);
  ASSERT_TRUE(VxDbSpline::cast(joined));
  const std::unique_ptr<VxDbEntity> higher(VxDbEntity::cast(joined->clone()));
  ASSERT_EQ(higher->transformBy(VxGeMatrix3d::translation(up * 2)), 0);
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(listOf(*joined), regions), 0);
  const std::unique_ptr<VxDbRegion> region(regions[0]);

  VxDbSweepOptions sweep;
  VxDbRevolveOptions turn;
  VxDb3dSolid solid;
  const struct
  {
    // The calls are stored and run in the loop, one after the other on the same solid. The
    // revolved solid must stay the last, as it is opened after the loop.
    std::function<int()> make;
    double volume;
    // The three sides and two ends make 5 faces if the corners become edges. In the turn, the side
    // on the axis makes no face, which leaves the flat one and the curved one. Half an ellipsoid
    // has the volume 2 / 3 * pi * 9 * 6 = 36 * pi.
    int faces;
  } cases[] = {{[&] { return solid.createExtrudedSolid(joined, up * 2, sweep); }, 9 * pi, 5},
               {[&] { return solid.extrude(region.get(), 2, 0); }, 9 * pi, 5},
               {[&] { return solid.createSweptSolid(joined, &path, sweep); }, 9 * pi, 5},
               {[&] { return loft(solid, listOf(*joined, *higher)); }, 9 * pi, 5},
               {[&] {
                  return solid.createRevolvedSolid(joined, {}, {0, 1, 0}, 2 * pi, 0, turn);
                },
                36 * pi, 2}};
  for (const auto& one : cases)
  {
    ASSERT_EQ(one.make(), 0);
    EXPECT_NEAR(volumeOf(solid), one.volume, 1e-4);
    EXPECT_EQ(shapeOf(solid).faces, one.faces);
  }
  EXPECT_EQ(solid.shellBody(facesTowards(solid, {0, -1, 0}), -0.5), 0) << "the revolved solid has a mouth to open";
}
