// Tests of querying solids through the extensions of their class, and of trimming them by curves.
#include "solid/solidExtensions.h"

#include "../modelledSolids.h"
#include "flatRegions.h"
#include "surfaces/dbPlaneSurface.h"

namespace {

using SolidExtensions = DrawnSolids;

}   // namespace

// Checks ray intersection, interference, trimming and face counting on unposted solids, regions
// and surfaces, mostly by comparing volumes and areas with values worked out by hand. The first
// two tests fetch an extension from the class of solids, not from an object, and hand it the solid
// as an argument. The trimming tests look both at the changed target and at the surface pointer
// passed in, because the result may arrive in either place. The expected numbers rest on a cube of
// side 10 centred on the origin.
TEST_F(SolidExtensions, RaysMeetFaces)
{
  auto* const extension = static_cast<VxDbRayIntersectPE*>(VxDb3dSolid::desc()->queryX(VxDbRayIntersectPE::desc()));
  ASSERT_NE(extension, nullptr);
  const SolidPtr solid = cube();
  VxArray<VxDbSubentId> faces;
  VxArray<double> params;
  VxArray<VxGePoint3d> points;
  // The ray comes down from z = 20, so the top at z = 5 must be listed before the bottom at z =
  // -5. The faces are in the same order as the points.
  EXPECT_EQ(extension->rayIntersect(solid.get(), {0, 0, 20}, {0, 0, -2}, faces, params, points), 0);
  ASSERT_EQ(points.length(), 2);
  EXPECT_TRUE(points[0].isEqualTo({0, 0, 5}) && points[1].isEqualTo({0, 0, -5}));
  EXPECT_EQ(faces[0], facesTowards(*solid, VxGeVector3d::kZAxis)[0]);
  // The arrays still hold the two hits from before. A ray that misses succeeds and must empty
  // them.
  EXPECT_EQ(extension->rayIntersect(solid.get(), {0, 0, 20}, {1, 0, 0}, faces, params, points), 0);
  EXPECT_TRUE(faces.isEmpty() && params.isEmpty() && points.isEmpty());
  EXPECT_EQ(extension->rayIntersect(nullptr, {0, 0, 20}, {1, 0, 0}, faces, params, points), Velt::InvalidInput);
}

TEST_F(SolidExtensions, WhatTwoHaveInCommon)
{
  auto* const extension = static_cast<VxDbInterferencePE*>(VxDb3dSolid::desc()->queryX(VxDbInterferencePE::desc()));
  ASSERT_NE(extension, nullptr);
  const SolidPtr solid = cube(), near = cube({5, 0, 0}), touching = cube({10, 0, 0});
  VxDbLine line({0, 0, 10}, {1, 0, 10});
  VxArray<VxDbEntity*> common;
  EXPECT_EQ(extension->createInterferenceObjects(common, solid.get(), nullptr, 0), Velt::InvalidInput);
  EXPECT_EQ(extension->createInterferenceObjects(common, solid.get(), &line, 0), Velt::NothingToOffer);
  // The cubes share just the face at x = 5. That is no error, but it yields no object either.
  EXPECT_EQ(extension->createInterferenceObjects(common, solid.get(), touching.get(), 0), 0);
  EXPECT_TRUE(common.isEmpty());
  EXPECT_EQ(extension->createInterferenceObjects(common, solid.get(), near.get(), 0), 0);
  ASSERT_EQ(common.length(), 1);
  const SolidPtr volume(VxDb3dSolid::cast(common[0]));
  // The second cube starts at x = 0, so the overlap is 5 x 10 x 10 = 500.
  EXPECT_NEAR(volumeOf(*volume), 500, 1e-6);

  VxDbPlaneSurface sheet;
  ASSERT_EQ(sheet.createFromRegion(rectangle({}, 20, 3).get()), 0);
  // Solid and sheet must give the same result in either order. The sheet runs from the origin to x
  // = 20 and the cube ends at x = 5, which leaves 5 x 3 = 15.
  for (VxArray<VxDbEntity*> pair :
       {listOf<VxDbEntity*>({solid.get(), &sheet}), listOf<VxDbEntity*>({&sheet, solid.get()})})
  {
    // The array holds plain pointers whose objects belong to the smart pointers around them.
    // Emptying it keeps the count at one result per order.
    common.removeAll();
    EXPECT_EQ(extension->createInterferenceObjects(common, pair[0], pair[1], 0), 0);
    ASSERT_EQ(common.length(), 1);
    const std::unique_ptr<VxDbSurface> inside(VxDbSurface::cast(common[0]));
    double area = 0;
    EXPECT_EQ(inside->getArea(area), 0);
    EXPECT_NEAR(area, 15, 1e-6);
  }
}

TEST_F(SolidExtensions, ACurveIsCutThroughASolid)
{
  VxDbCircle circle({0, 0, 10}, VxGeVector3d::kZAxis, 2);
  VxDbLine line({0, 0, 10}, {1, 0, 10});
  const SolidPtr solid = cube();
  VxDbSurface* surface = nullptr;
  // An open curve encloses nothing to cut out, and a line is no body to cut.
  EXPECT_EQ(vxdbProjectCurveAndTrimBody(&line, solid.get(), VxGeVector3d::kZAxis, -30, surface), Velt::InvalidInput);
  EXPECT_EQ(vxdbProjectCurveAndTrimBody(&circle, &line, VxGeVector3d::kZAxis, -30, surface), Velt::InvalidInput);
  // The cut runs from z = 10 down to z = -20 and so passes right through the cube. It removes 4 *
  // pi * 10. A solid is changed in place, so no surface comes back.
  EXPECT_EQ(vxdbProjectCurveAndTrimBody(&circle, solid.get(), VxGeVector3d::kZAxis, -30, surface), 0);
  EXPECT_EQ(surface, nullptr);
  EXPECT_NEAR(volumeOf(*solid), 1000 - 40 * pi, 1e-3);

  const RegionPtr frame = rectangle({-3, -3, 10}, 6, 6);
  ASSERT_EQ(frame->booleanOper(VxDb::kBoolSubtract, rectangle({-1, -1, 10}, 2, 2).get()), 0);
  const SolidPtr framed = cube();
  EXPECT_EQ(vxdbProjectCurveAndTrimBody(frame.get(), framed.get(), VxGeVector3d::kZAxis, -30, surface), 0);
  // The frame covers 36 - 4 = 32 and is cut 10 deep. The 2 x 2 core inside its hole stays.
  EXPECT_NEAR(volumeOf(*framed), 1000 - 32 * 10, 1e-6);

  VxDbDatabase drawing;
  const VxDbObjectPointer<VxDb3dSolid> posted(postBox(drawing, 1));
  EXPECT_EQ(vxdbProjectCurveAndTrimBody(&circle, posted.object(), VxGeVector3d::kZAxis, -30, surface),
            Velt::NotOpenForWrite);
}

TEST_F(SolidExtensions, ACurveIsCutThroughSheets)
{
  VxDbCircle circle({5, 5, 10}, VxGeVector3d::kZAxis, 2);
  const double left = 100 - 4 * pi;
  const RegionPtr region = rectangle({}, 10, 10);
  VxDbPlaneSurface planar;
  VxDbSurface plain, *made = nullptr;
  ASSERT_EQ(planar.createFromRegion(region.get()), 0);
  ASSERT_EQ(plain.setKELBody(region->KELBodyCopy()), 0);
  const auto trim = [&](VxDbEntity& target) {
    EXPECT_EQ(vxdbProjectCurveAndTrimBody(&circle, &target, VxGeVector3d::kZAxis, -30, made), 0);
  };
  const auto areaOfSurface = [](const VxDbSurface& surface) {
    double area = 0;
    EXPECT_EQ(surface.getArea(area), 0);
    return area;
  };
  trim(plain);
  EXPECT_EQ(made, nullptr);
  EXPECT_NEAR(areaOfSurface(plain), left, 1e-3);
  trim(*region);
  EXPECT_EQ(made, nullptr);
  EXPECT_NEAR(areaOf(*region), left, 1e-3);
  // Unlike the two targets before, a plane surface keeps its area of 100, and the trimmed result
  // is a new surface that the caller owns.
  trim(planar);
  const std::unique_ptr<VxDbSurface> owner(made);
  ASSERT_TRUE(made);
  EXPECT_NEAR(areaOfSurface(*made), left, 1e-3);
  EXPECT_NEAR(areaOfSurface(planar), 100, 1e-6);
}

TEST_F(SolidExtensions, NumberOfFaces)
{
  EXPECT_EQ(vxdbGetNumberOfFaces(nullptr), 0);
  EXPECT_EQ(vxdbGetNumberOfFaces(std::make_unique<VxDb3dSolid>().get()), 0);
  EXPECT_EQ(vxdbGetNumberOfFaces(cube().get()), 6);
}
