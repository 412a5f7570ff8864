// What it costs to change surfaces that keep their profiles, beside what the kernel needs for the shape alone.
#include "surfaceShapes.h"

#include "costs.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "kelEntities.h"
#include "surfaces/gatewaySurface.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"

#include <deque>

namespace {

using RebuildSpeed = DrawnSolids;

VxDb3dPolyline saw(double radius)
{
  VxArray<VxGePoint3d> corners;
  for (int i = 0; i < 24; ++i)
    corners.append({radius + i % 2, double(i), 0});
  return VxDb3dPolyline(VxDb::kSimplePoly, corners, false);
}

}   // namespace

TEST_F(RebuildSpeed, MostOfASetterIsTheKernels)
{
  WorkingDrawing working;
  const VxGeVector3d y(0, 1, 0);
  VxDb3dPolyline profile = saw(5);
  VxDbSweepOptions sweep;
  VxDbRevolveOptions revolve;
  auto* const extruded = new VxDbExtrudedSurface;
  ASSERT_EQ(extruded->createExtrudedSurface(&profile, {0, 0, 5}, sweep), 0);
  auto* const turned = new VxDbRevolvedSurface;
  ASSERT_EQ(turned->createRevolvedSurface(&profile, {}, y, 2, 0, revolve), 0);
  const VxDbObjectId extrudedId = post(working.drawing, extruded), turnedId = post(working.drawing, turned);
  const VxDbObjectPointer<VxDbExtrudedSurface> wall(extrudedId, VxDb::kForWrite);
  const VxDbObjectPointer<VxDbRevolvedSurface> ring(turnedId, VxDb::kForWrite);
  double size = 1;
  EXPECT_TRUE(takesAtMost(
    2, [&] { EXPECT_EQ(wall->setHeight(size += 0.01), 0); },
    [&] {
      BODY* body = nullptr;
      EXPECT_EQ(VxDbKel::extrudeEntity(&profile, sweep, {0, 0, size += 0.01}, false, body, nullptr, nullptr), 0);
      VxModeler::Base::deleteEntity(body);
    }));
  EXPECT_TRUE(takesAtMost(
    2, [&] { EXPECT_EQ(ring->setRevolveAngle(size += 0.01), 0); },
    [&] {
      BODY* body = nullptr;
      ENTITY* wire = nullptr;
      VxModeler::KelUtils::dbToKelEntity(&profile, wire, false);
      EXPECT_EQ(VxDbKel::revolveEntity(wire, {}, y, size += 0.01, false, body, false), 0);
      VxModeler::Base::deleteEntity(body);
    }));

  // The kernel uses no section up.
  VxDbCircle circles[] = {{{}, y, 2}, {{0, 5, 0}, y, 3}, {{0, 9, 0}, y, 1}};
  VxArray<VxDbEntity*> entities;
  VxArray<VxDbLoftProfileData*> sections;
  std::deque<VxDbLoftProfileData> profiles;
  for (VxDbCircle& circle : circles)
  {
    entities.append(&circle);
    VxDbLoftProfileData& section = profiles.emplace_back(&circle, true);
    ENTITY* wire = nullptr;
    VxModeler::KelUtils::dbToKelEntity(&circle, wire);
    ASSERT_EQ(section.setKelEntity(wire), 0);
    sections.append(&section);
  }
  VxDbLoftOptions loft;
  auto* const lofted = new VxDbLoftedSurface;
  ASSERT_EQ(lofted->createLoftedSurface(entities, VxArray<VxDbEntity*>(), nullptr, loft), 0);
  const VxDbObjectPointer<VxDbLoftedSurface> barrel(post(working.drawing, lofted), VxDb::kForWrite);
  EXPECT_TRUE(takesAtMost(
    2, [&] { EXPECT_EQ(barrel->setLoftOptions(loft), 0); },
    [&] {
      BODY* body = nullptr;
      EXPECT_EQ(VxDbKel::loftProfiles(body, sections, VxArray<VxDbLoftProfileData*>(), false, loft, false), 0);
      VxModeler::Base::deleteEntity(body);
    }));
  for (VxDbLoftProfileData& section : profiles)
    section.deleteKelEntity();
}

TEST_F(RebuildSpeed, ReadingBuildsNothing)
{
  constexpr int count = 500;
  VxDbDatabase drawing;
  VxDbCircle profile({}, {0, 0, 1}, 2);
  VxDbSweepOptions options;
  VxDbExtrudedSurface surface;
  ASSERT_EQ(surface.createExtrudedSurface(&profile, {0, 0, 5}, options), 0);
  std::vector<VxDbObjectId> ids;
  for (int i = 0; i < count; ++i)
    ids.push_back(post(drawing, VxDbEntity::cast(surface.clone())));
  ASSERT_EQ(drawing.saveDrawing(file("many")), 0);
  VxDbDatabase rebuilt(false);
  ASSERT_EQ(rebuilt.readDrawing(file("many")), 0);
  double height = 4;
  EXPECT_TRUE(takesAtMost(
    0.25,
    [&] {
      VxDbDatabase read(false);
      ASSERT_EQ(read.readDrawing(file("many")), 0);
    },
    [&] {
      height += 0.1;
      for (const VxDbObjectId& id : ids)
        EXPECT_EQ(VxDbObjectPointer<VxDbExtrudedSurface>(counterpart(rebuilt, id), VxDb::kForWrite)->setHeight(height),
                  0);
    }));
}
