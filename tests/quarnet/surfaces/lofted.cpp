// Surfaces drawn through cross sections.
#include "lastingSurfaces.h"

#include "dbCurves.h"
#include "dbSpline.h"
#include "surfaces/dbLoftOptions.h"
#include "surfaces/dbLoftedSurface.h"
#include "surfaces/profiles/dbLoftProfile.h"

#include <cmath>
#include <deque>

namespace {

using Lofted = DrawnSolids;
using LoftedPtr = std::unique_ptr<VxDbLoftedSurface>;

const VxGeVector3d up = VxGeVector3d::kZAxis;

template<class... Entities>
VxArray<VxDbEntity*> listOf(Entities&... entities)
{
  VxArray<VxDbEntity*> list;
  (list.append(&entities), ...);
  return list;
}

LoftedPtr loft(const VxArray<VxDbEntity*>& sections, VxDbLoftOptions options = {})
{
  auto surface = std::make_unique<VxDbLoftedSurface>();
  EXPECT_EQ(surface->createLoftedSurface(sections, listOf(), nullptr, options), 0);
  return surface;
}

LoftedPtr barrel()
{
  VxDbCircle low({}, up, 1), middle({0, 0, 5}, up, 3), high({0, 0, 10}, up, 1);
  return loft(listOf(low, middle, high));
}

}   // namespace

TEST_F(Lofted, ThroughSections)
{
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 3);
  const LoftedPtr surface = loft(listOf(low, high));
  EXPECT_NEAR(areaOf(*surface), pi * 4 * std::hypot(2, 10), 1e-3);
  EXPECT_EQ(surface->numCrossSections(), 2);
  EXPECT_EQ(VxDbCircle::cast(surface->getCrossSection(1))->radius(), 3);
  EXPECT_FALSE(surface->getCrossSection(2) || surface->getGuideCurve(0) || surface->getPathEntity());
  EXPECT_EQ(surface->loftSurfaceType(), VxDbLoftedSurface::kLoftSurf);
  const std::unique_ptr<VxDbLoftProfile> profile(surface->crossSection(0));
  EXPECT_EQ(profile->continuity(), 0);
  EXPECT_EQ(VxDbCircle::cast(profile->entity())->radius(), 1);
  EXPECT_EQ(surface->startContinuity(true), 0);
  EXPECT_EQ(surface->setStartContinuity(3, true), 3);
  EXPECT_EQ(surface->setStartContinuity(1, true), 16) << "nobody drives it";

  VxDbLoftOptions options;
  EXPECT_EQ(surface->createLoftedSurface(listOf(low), listOf(), nullptr, options), 3);
  EXPECT_EQ(surface->numCrossSections(), 2) << "a refused loft leaves it alone";
}

TEST_F(Lofted, LastAndRebuild)
{
  const auto makeStraight = [](VxDbLoftedSurface& surface) {
    VxDbLoftOptions options;
    options.setRuled(true);
    return surface.setLoftOptions(options);
  };
  expectToLast(barrel(), file("barrel"), makeStraight, 8 * pi * std::hypot(2, 5));
}

// The kernel works on splines of this size near the origin and in a handier one.
TEST_F(Lofted, LargeSplines)
{
  VxGePoint3dArray points;
  for (const double x : {0, 60, 150, 250})
    points.append(VxGePoint3d(x, 2000, 0));
  VxDbSpline low(points), high(points);
  ASSERT_EQ(high.transformBy(VxGeMatrix3d::translation({0, 0, 10})), 0);
  const LoftedPtr surface = loft(listOf(low, high));
  EXPECT_NEAR(areaOf(*surface), 2500, 1e-4);
  VxDbExtents extents;
  ASSERT_EQ(surface->getGeomExtents(extents), 0);
  EXPECT_TRUE(extents.minPoint().isEqualTo({0, 2000, 0}, VxGeTol(1e-6)));
  EXPECT_TRUE(extents.maxPoint().isEqualTo({250, 2000, 10}, VxGeTol(1e-6)));
}

// Files have no field for a smooth seam: it travels in the extended data.
TEST_F(Lofted, Rings)
{
  VxDbDatabase drawing;
  std::deque<VxDbCircle> circles;
  for (int i = 0; i < 6; ++i)
  {
    circles.emplace_back(VxGePoint3d(10, 0, 0), VxGeVector3d::kYAxis, 1);
    circles.back().transformBy(VxGeMatrix3d::rotation(i * pi / 3, up, {}));
  }
  VxArray<VxDbEntity*> sections;
  for (VxDbCircle& circle : circles)
    sections.append(&circle);
  VxDbLoftOptions options;
  options.setPeriodic(true);
  LoftedPtr made = loft(sections, options);
  EXPECT_NEAR(areaOf(*made), 40 * pi * pi, 4);
  const VxDbObjectId id = post(drawing, made.release());
  for (const bool asText : {false, true})
  {
    const VxString path = file("ring");
    ASSERT_EQ(asText ? drawing.saveDxf(path) : drawing.saveDrawing(path), 0);
    VxDbDatabase read(false);
    ASSERT_EQ(asText ? read.readDxf(path) : read.readDrawing(path), 0);
    const VxDbObjectPointer<VxDbLoftedSurface> surface(counterpart(read, id), VxDb::kForWrite);
    ASSERT_TRUE(surface);
    surface->getLoftOptions(options);
    EXPECT_TRUE(options.closed() && options.periodic()) << asText;
    options.setPeriodic(false);
    EXPECT_EQ(surface->setLoftOptions(options), 0);
    EXPECT_GT(surface->numCrossSections(), 5);
  }
}
