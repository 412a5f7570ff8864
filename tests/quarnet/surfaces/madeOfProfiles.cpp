// Surfaces that keep the profile they were made from: extruded and revolved ones.
#include "lastingSurfaces.h"

#include "dbCurves.h"
#include "dbDictionary.h"
#include "dbResbuf.h"
#include "geEntities.h"
#include "surfaces/dbExtrudedSurface.h"
#include "surfaces/dbRevolveOptions.h"
#include "surfaces/dbRevolvedSurface.h"
#include "surfaces/dbSweepOptions.h"

#include <cmath>

namespace {

using MadeOfProfiles = DrawnSolids;

const VxGeVector3d up = VxGeVector3d::kZAxis;

std::unique_ptr<VxDbExtrudedSurface> extruded()
{
  VxDbCircle circle({}, up, 2);
  VxDbSweepOptions options;
  auto surface = std::make_unique<VxDbExtrudedSurface>();
  EXPECT_EQ(surface->createExtrudedSurface(&circle, {0, 0, 5}, options), 0);
  return surface;
}

std::unique_ptr<VxDbRevolvedSurface> ring(double angle = 2 * pi)
{
  VxDbCircle circle({10, 3, 0}, up, 1);
  VxDbRevolveOptions options;
  auto surface = std::make_unique<VxDbRevolvedSurface>();
  EXPECT_EQ(surface->createRevolvedSurface(&circle, {}, {0, 1, 0}, angle, 0, options), 0);
  return surface;
}

}   // namespace

TEST_F(MadeOfProfiles, Extruded)
{
  const auto surface = extruded();
  EXPECT_NEAR(areaOf(*surface), 20 * pi, 1e-6);
  EXPECT_EQ(surface->setHeight(-2), 0);
  EXPECT_EQ(surface->getHeight(), 2);
  EXPECT_EQ(surface->getSweepVec(), VxGeVector3d(0, 0, -2));
  EXPECT_NEAR(areaOf(*surface), 8 * pi, 1e-6);
  VxDbSweepOptions options;
  options.setDraftAngle(1.56);
  EXPECT_EQ(surface->setSweepOptions(options), 3);
  EXPECT_EQ(surface->setSweepVec({}), 3);
  surface->getSweepOptions(options);
  EXPECT_EQ(options.draftAngle(), 0);
  EXPECT_NEAR(areaOf(*surface), 8 * pi, 1e-6) << "refused changes leave it alone";
  options.setDraftAngle(std::atan(0.2));
  EXPECT_EQ(surface->setExtrude({0, 0, 5}, options), 0);
  EXPECT_NEAR(areaOf(*surface), pi * 3 * std::hypot(1, 5), 1e-6);
  EXPECT_EQ(surface->createExtrudedSurface(nullptr, up, options), 3);
}

TEST_F(MadeOfProfiles, Revolved)
{
  for (const double angle : {2 * pi, 4 * pi, -2 * pi})
    EXPECT_NEAR(areaOf(*ring(angle)), 40 * pi * pi, 1e-5);
  const auto surface = ring();
  EXPECT_EQ(surface->getAxisPnt(), VxGePoint3d(0, 3, 0));
  EXPECT_EQ(surface->setRevolveAngle(pi), 0);
  EXPECT_NEAR(areaOf(*surface), 20 * pi * pi, 1e-5);
  EXPECT_EQ(surface->setAxisVec({}), 3);
  EXPECT_EQ(surface->getAxisVec(), VxGeVector3d(0, 1, 0));

  VxDbLine line({3, 0, 0}, {3, 0, 4});
  VxDbRevolveOptions options;
  EXPECT_EQ(surface->createRevolvedSurface(&line, {}, up, -pi / 2, pi / 2, options), 0);
  EXPECT_NEAR(areaOf(*surface), 6 * pi, 1e-6);
  VxGePoint3d start;
  EXPECT_EQ(VxDbLine::cast(surface->getRevolveEntity())->getStartPoint(start), 0);
  EXPECT_EQ(start, VxGePoint3d(0, 3, 0));
  EXPECT_EQ(line.startPoint(), VxGePoint3d(3, 0, 0));
}

TEST_F(MadeOfProfiles, LastAndRebuild)
{
  expectToLast(
    extruded(), file("extruded"), [](VxDbExtrudedSurface& surface) { return surface.setHeight(2); }, 8 * pi);
  expectToLast(
    ring(pi / 2), file("ring"), [](VxDbRevolvedSurface& surface) { return surface.setRevolveAngle(pi / 4); },
    5 * pi * pi);
}

// Later releases that save for 26 tell by a mark that corners are treated.
TEST_F(MadeOfProfiles, RecordsForReleasesWithoutMiters)
{
  constexpr auto other = static_cast<VxDbSweepOptions::MiterOption>(1);
  for (const bool isMarked : {false, true})
  {
    VxDbDatabase drawing;
    auto* const surface = extruded().release();
    VxDbSweepOptions options;
    surface->getSweepOptions(options);
    options.setMiterOption(other);
    EXPECT_EQ(surface->setSweepOptions(options), 0);
    const VxDbObjectId id = post(drawing, surface);
    if (isMarked)
    {
      regAppName(&drawing, L"VELT");
      const std::unique_ptr<resbuf, void (*)(resbuf*)> mark(
        vxutBuildList(1001, L"VELT", 1000, L"VxDbSavedByObjectVersion", 1070, Int16(0)),
        [](resbuf* chain) { vxutRelRb(chain); });
      EXPECT_EQ(VxDbObjectPointer<VxDbExtrudedSurface>(id, VxDb::kForWrite)->setXData(mark.get()), 0);
    }
    ASSERT_EQ(drawing.saveDrawing(file("older"), 26), 0);
    VxDbDatabase read(false);
    ASSERT_EQ(read.readDrawing(file("older")), 0);
    const VxDbObjectPointer<VxDbExtrudedSurface> found(counterpart(read, id), VxDb::kForWrite);
    ASSERT_TRUE(found);
    found->getSweepOptions(options);
    EXPECT_EQ(options.miterOption(), isMarked ? other : VxDbSweepOptions::kStandardMiter);
    EXPECT_EQ(found->setHeight(2), 0);
    EXPECT_NEAR(areaOf(*found.object()), 8 * pi, 1e-6);
  }
}
