// What it costs to change surfaces that keep their profiles, beside what the kernel needs for the shape alone.
#include "surfaceShapes.h"

#include "../costs.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "kelEntities.h"
#include "surfaces/dbExtrudedSurface.h"
#include "surfaces/dbLoftOptions.h"
#include "surfaces/dbLoftedSurface.h"
#include "surfaces/dbRevolveOptions.h"
#include "surfaces/dbRevolvedSurface.h"
#include "surfaces/dbSweepOptions.h"
#include "surfaces/gatewaySurface.h"
#include "surfaces/profiles/dbLoftProfileData.h"

#include <deque>

namespace {

using RebuildSpeed = DrawnSolids;

// By what the process itself uses: others may be busy on the machine.
template<class Work>
double secondsFor(const Work& work)
{
  const std::clock_t start = std::clock();
  work();
  return double(std::clock() - start) / CLOCKS_PER_SEC;
}

template<class One, class Other>
double ratioOf(const One& one, const Other& other)
{
  return timesAsLong(1, other, one);
}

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
  const double extrusion =
    ratioOf([&] { EXPECT_EQ(wall->setHeight(size += 0.1), 0); },
            [&] {
              BODY* body = nullptr;
              EXPECT_EQ(VxDbKel::extrudeEntity(&profile, sweep, {0, 0, size += 0.1}, false, body, nullptr, nullptr), 0);
              VxModeler::Base::deleteEntity(body);
            });
  const double revolution =
    ratioOf([&] { EXPECT_EQ(ring->setRevolveAngle(size += 0.1), 0); },
            [&] {
              BODY* body = nullptr;
              ENTITY* wire = nullptr;
              VxModeler::KelUtils::dbToKelEntity(&profile, wire, false);
              EXPECT_EQ(VxDbKel::revolveEntity(wire, {}, y, size += 0.1, false, body, false), 0);
              VxModeler::Base::deleteEntity(body);
            });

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
  const double lofting =
    ratioOf([&] { EXPECT_EQ(barrel->setLoftOptions(loft), 0); },
            [&] {
              BODY* body = nullptr;
              EXPECT_EQ(VxDbKel::loftProfiles(body, sections, VxArray<VxDbLoftProfileData*>(), false, loft, false), 0);
              VxModeler::Base::deleteEntity(body);
            });
  for (VxDbLoftProfileData& section : profiles)
    section.deleteKelEntity();

  EXPECT_LT(extrusion, 2);
  EXPECT_LT(revolution, 2);
  EXPECT_LT(lofting, 2);
  std::printf("setHeight %.2f, setRevolveAngle %.2f, setLoftOptions %.2f times the kernel\n", extrusion, revolution,
              lofting);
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
  VxDbDatabase read(false);
  const double reading = secondsFor([&] { ASSERT_EQ(read.readDrawing(file("many")), 0); });
  const double rebuilding = secondsFor([&] {
    for (const VxDbObjectId& id : ids)
      EXPECT_EQ(VxDbObjectPointer<VxDbExtrudedSurface>(counterpart(read, id), VxDb::kForWrite)->setHeight(4), 0);
  });
  std::printf("reading %.3f s, rebuilding %.3f s\n", reading, rebuilding);
  EXPECT_LT(reading, (reading + rebuilding) / 5);
}
