// Solids extruded, swept, turned and lofted out of profiles, with options.
#include "../modelledSolids.h"

#include "dbCurves.h"
#include "dbPolyline.h"
#include "surfaces/dbLoftOptions.h"
#include "surfaces/dbRevolveOptions.h"
#include "surfaces/dbSweepOptions.h"

#include <cmath>

namespace {

using ProfilesWithOptions = DrawnSolids;

constexpr double pi = 3.14159265358979323846;
const VxGeVector3d up = VxGeVector3d::kZAxis;

VxDbCircle circle(double radius, double z = 0)
{
  return VxDbCircle(VxGePoint3d(0, 0, z), up, radius);
}

VxDb3dPolyline squareOutline(const VxGePoint3d& at = {})
{
  return VxDb3dPolyline(VxDb::kSimplePoly,
                        pointsOf({at + VxGeVector3d(-1, -1, 0), at + VxGeVector3d(1, -1, 0), at + VxGeVector3d(1, 1, 0),
                                  at + VxGeVector3d(-1, 1, 0)}),
                        true);
}

using Entities = std::initializer_list<VxDbEntity*>;

int loft(VxDb3dSolid& solid, Entities sections, Entities guides = {}, VxDbEntity* path = nullptr)
{
  VxArray<VxDbEntity*> sectionList, guideList;
  for (VxDbEntity* section : sections)
    sectionList.append(section);
  for (VxDbEntity* guide : guides)
    guideList.append(guide);
  VxDbLoftOptions options;
  return solid.createLoftedSolid(sectionList, guideList, path, options);
}

// Over the equator of a sphere at the origin, up and down to an angle.
VxDbArc meridian(const VxGeVector3d& equator, double radius, double reach)
{
  const VxGeVector3d normal = equator.crossProduct(up);
  const double middle = normal.perpVector().angleTo(equator, normal);
  return VxDbArc({}, normal, radius, middle - reach, middle + reach);
}

}   // namespace

TEST_F(ProfilesWithOptions, Extruded)
{
  VxDbCircle disk = circle(2);
  VxDbArc open({}, up, 2, 0, 1);
  VxDb3dSolid solid;
  VxDbSweepOptions options;
  EXPECT_EQ(solid.createExtrudedSolid(&disk, {0, 0, 5}, options), 0);
  EXPECT_NEAR(volumeOf(solid), 20 * pi, 1e-6);
  EXPECT_EQ(disk.radius(), 2);
  EXPECT_EQ(solid.createExtrudedSolid(&disk, {}, options), 3);
  EXPECT_EQ(solid.createExtrudedSolid(&open, {0, 0, 5}, options), 3);
  EXPECT_EQ(solid.createExtrudedSolid(nullptr, {0, 0, 5}, options), 3);
  options.setDraftAngle(std::atan(0.2));
  EXPECT_EQ(solid.createExtrudedSolid(&disk, {0, 0, 5}, options), 0);
  EXPECT_NEAR(volumeOf(solid), pi * 5 / 3 * (4 + 2 + 1), 1e-6);

  const SolidPtr block = cube();
  VxDb3dSolid cylinder;
  ASSERT_EQ(cylinder.createFrustum(5, 2, 2, 2), 0);
  options = {};
  EXPECT_EQ(solid.createExtrudedSolid(block.get(), facesTowards(*block, up)[0], 3.0, options), 0);
  EXPECT_NEAR(volumeOf(solid), 300, 1e-6);
  EXPECT_EQ(solid.createExtrudedSolid(&cylinder, curvedFaces(cylinder)[0], 3.0, options), 3);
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
  EXPECT_NEAR(volumeOf(solid), 280 / 3.0, 1e-3);
  EXPECT_EQ(solid.createSweptSolid(&outline, &upright, twisted), 0);
  EXPECT_NEAR(volumeOf(solid), 40, 1e-2);
  EXPECT_EQ(solid.createSweptSolid(&outline, &flat, plain), 150) << "the path lies in the profile's plane";

  // Drawn elsewhere, it is brought upright onto the path, or moved, or the path comes to it.
  const struct
  {
    VxDbSweepOptions::AlignOption align;
    VxDbLine* path;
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

TEST_F(ProfilesWithOptions, Turned)
{
  VxDbArc half({}, up, 3, -pi / 2, pi / 2);
  VxDbCircle ring({10, 0, 0}, up, 1), across({0.5, 0, 0}, up, 1);
  VxDbLine cut({-1, 0, 0}, {1, 1, 0});
  VxDb3dSolid solid;
  VxDbRevolveOptions options;
  const struct
  {
    VxDbEntity* profile;
    VxGeVector3d axis;
    double angle;
    int status;
    double volume;
  } cases[] = {{&half, {0, 1, 0}, 2 * pi, 0, 36 * pi},
               {&ring, {0, 1, 0}, -4 * pi, 0, 20 * pi * pi},
               {&ring, {0, 1, 0}, -pi, 0, 10 * pi * pi},
               {&ring, {0, 1, 0}, 0, 3, 0},
               {&across, {0, 1, 0}, pi, 3, 0},
               {&cut, {0, 1, 0}, pi, 3, 0},
               {&ring, {0, 0, 1}, pi, 3, 0}};
  for (const auto& one : cases)
  {
    ASSERT_EQ(solid.createRevolvedSolid(one.profile, {}, one.axis, one.angle, 0.5, options), one.status);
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
  EXPECT_EQ(loft(solid, {&one, &two, &three}), 0);
  EXPECT_NEAR(volumeOf(solid), pi * 10 / 3 * (1 + 3 + 9), 1e-2);
  EXPECT_EQ(loft(solid, {&tip, &top}), 0);
  EXPECT_NEAR(volumeOf(solid), 4 * pi, 1e-3);

  VxDbCircle start({10, 0, 0}, {0, 1, 0}, 1), end({0, 10, 0}, {1, 0, 0}, 1);
  VxDbArc bend({}, up, 10, 0, pi / 2);
  EXPECT_EQ(loft(solid, {&start, &end}, {}, &bend), 0);
  EXPECT_NEAR(volumeOf(solid), 5 * pi * pi, 1e-2);

  VxDbCircle low = circle(4, -3), wide = circle(5), high = circle(4, 3);
  const double reach = std::asin(0.6);
  VxDbArc east = meridian({1, 0, 0}, 5, reach), north = meridian({0, 1, 0}, 5, reach),
          west = meridian({-1, 0, 0}, 5, reach), south = meridian({0, -1, 0}, 5, reach);
  EXPECT_EQ(loft(solid, {&low, &wide, &high}, {&east, &north, &west, &south}), 0);
  EXPECT_NEAR(volumeOf(solid), 132 * pi, 0.8);

  EXPECT_EQ(loft(solid, {&one, &line}), 3);
  EXPECT_EQ(loft(solid, {&one, &tip, &two}), 3);
  EXPECT_EQ(loft(solid, {&one}), 3);
  EXPECT_EQ(loft(solid, {&start, &end}, {&bend}, &bend), 3);
}
