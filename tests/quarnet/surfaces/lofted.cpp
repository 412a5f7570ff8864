// Tests of surfaces lofted through cross sections.
#include "keptSurfaces.h"

#include "dbCurves.h"
#include "dbDxf.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "naming/dbAssocPersSubentManager.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "throughFile.h"

#include <cmath>
#include <deque>

namespace {

using Lofted = DrawnSolids;
using LoftedPtr = std::unique_ptr<VxDbLoftedSurface>;

const VxGeVector3d up = VxGeVector3d::kZAxis;

// Makes a loft without guides or path. A failure is only recorded, because a function with a
// result cannot use ASSERT_EQ, so the surface is returned even then.
LoftedPtr loft(const VxArray<VxDbEntity*>& sections, VxDbLoftOptions options = {})
{
  auto surface = std::make_unique<VxDbLoftedSurface>();
  EXPECT_EQ(surface->createLoftedSurface(sections, listOf(), nullptr, options), 0);
  return surface;
}

// A smooth loft bulges through the circles. If it is ruled, it consists of two cones, whose area
// the tests can calculate.
LoftedPtr barrel()
{
  VxDbCircle low({}, up, 1), middle({0, 0, 5}, up, 3), high({0, 0, 10}, up, 1);
  return loft(listOf(low, middle, high));
}

// Returns a loft from a square of side 2 to one twice as wide.
LoftedPtr funnel()
{
  const auto corners = pointsOf({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
  VxDb3dPolyline low(VxDb::kSimplePoly, corners, true), high(VxDb::kSimplePoly, corners, true);
  // The order matters: scaling about the origin leaves the square at height 0, and it is then
  // raised to 5. The other way round it would end at height 10.
  high.transformBy(VxGeMatrix3d::scaling(2, {}));
  high.transformBy(VxGeMatrix3d::translation({0, 0, 5}));
  return loft(listOf(low, high));
}

}   // namespace

TEST_F(Lofted, ThroughSections)
{
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 3);
  const LoftedPtr surface = loft(listOf(low, high));
  // This is the side of a truncated cone, pi * (1 + 3) times the slant height. The radius changes
  // by 2 over a height of 10.
  EXPECT_NEAR(areaOf(*surface), pi * 4 * std::hypot(2, 10), 1e-3);
  EXPECT_EQ(surface->numCrossSections(), 2);
  EXPECT_EQ(VxDbCircle::cast(surface->getCrossSection(1))->radius(), 3);
  // The sections are counted from 0, so index 2 is past the end and gives null, as do the guides
  // and the path that were not set.
  EXPECT_FALSE(surface->getCrossSection(2) || surface->getGuideCurve(0) || surface->getPathEntity());
  EXPECT_EQ(surface->loftSurfaceType(), VxDbLoftedSurface::kLoftSurf);
  const std::unique_ptr<VxDbLoftProfile> profile(surface->crossSection(0));
  EXPECT_EQ(profile->continuity(), 0);
  EXPECT_EQ(VxDbCircle::cast(profile->entity())->radius(), 1);
  EXPECT_EQ(surface->startContinuity(true), 0);
  // The range is checked first, so 3 is invalid input even here. The value 1 is valid, but is
  // refused because no action makes this surface.
  EXPECT_EQ(surface->setStartContinuity(3, true), Velt::InvalidInput);
  EXPECT_EQ(surface->setStartContinuity(1, true), Velt::NullId) << "nobody drives it";

  VxDbLoftOptions options;
  EXPECT_EQ(surface->createLoftedSurface(listOf(low), listOf(), nullptr, options), Velt::InvalidInput);
  EXPECT_EQ(surface->numCrossSections(), 2) << "a refused loft leaves it alone";
}

TEST_F(Lofted, Listing)
{
  std::wstring text;
  // The output is collected in a local string, so it must be reset before the string goes out of
  // scope.
  vxutSetOutput([&text](const wchar_t* part) { text += part; });
  barrel()->list();
  vxutSetOutput({});
  for (const wchar_t* part : {L"Cross sections: 3", L"Paths: 0", L"Guides: 0", L"Not associative"})
    EXPECT_NE(text.find(part), std::wstring::npos) << vxToUtf8(part);
}

TEST_F(Lofted, LastAndRebuild)
{
  // Switching to ruled makes two cones from the barrel, each with pi * (1 + 3) * hypot(2, 5),
  // together 8 pi * hypot(2, 5). The area changes, which proves that the surface was really
  // rebuilt.
  const auto makeStraight = [](VxDbLoftedSurface& surface) {
    VxDbLoftOptions options;
    options.setRuled(true);
    return surface.setLoftOptions(options);
  };
  expectKeptAndRebuilt(barrel(), file("barrel"), makeStraight, 8 * pi * std::hypot(2, 5));

  // The circles stand across the ends of the arc and are carried along it. This gives a quarter of
  // a torus with an area of 2 pi * 1 * 10 * pi / 2 = 10 pi * pi.
  VxDbCircle start({10, 0, 0}, VxGeVector3d::kYAxis, 1), end({0, 10, 0}, VxGeVector3d::kXAxis, 1);
  VxDbArc bend({}, up, 10, 0, pi / 2);
  VxDbLoftOptions options;
  auto elbow = std::make_unique<VxDbLoftedSurface>();
  ASSERT_EQ(elbow->createLoftedSurface(listOf(start, end), listOf(), &bend, options), 0);
  // The measured area is used for the comparisons that follow, because the loft matches the exact
  // value only to about 0.01, while they allow 1e-6.
  const double area = areaOf(*elbow);
  EXPECT_NEAR(area, 10 * pi * pi, 0.01);
  // Setting the same options again rebuilds the surface without changing its shape, so the area
  // must stay the same.
  const auto makeAnew = [&](VxDbLoftedSurface& surface) { return surface.setLoftOptions(options); };
  expectKeptAndRebuilt(std::move(elbow), file("elbow"), makeAnew, area);
}

// A persistent id must refer to the same edge after moving and rebuilding.
TEST_F(Lofted, PartsKeepTheirNames)
{
  using Manager = VxDbAssocPersSubentManager;
  VxDbDatabase drawing;
  const VxDbObjectId id = post(drawing, funnel().release());
  const VxDbObjectPointer<VxDbLoftedSurface> surface(id, VxDb::kForWrite);
  const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromDatabase(&drawing, true), VxDb::kForWrite);
  ASSERT_TRUE(surface && manager);
  // Entities of the body may be used only between locking and unlocking, so they must not leave
  // the function passed in. An ASSERT_EQ that fails inside it returns from that function only, and
  // the body is still unlocked.
  const auto withBody = [&](const auto& use) {
    auto* body = const_cast<BODY*>(surface->getLockedKELBody());
    use(body, VxModeler::Topo::VxKelBody(body).getEdges());
    surface->unlockKELBody();
  };
  UInt32 border = 0;
  withBody([&](BODY* body, const auto& edges) {
    for (const auto& edge : edges)
      if (edge.getMidPoint().isEqualTo({1, 0, 0}))
      {
        ENTITY* entity = edge.entity();
        border = manager->createNewPersSubent(body, entity, surface.object(), false);
      }
  });
  ASSERT_NE(border, 0u);
  // Compares in both directions: the edge found must be at the place, and no other edge may be
  // there.
  const auto expectAt = [&](const VxGePoint3d& place) {
    withBody([&](BODY* body, const auto& edges) {
      VxArray<ENTITY*> found;
      manager->getEntitiesFromPersSubentId(border, body, surface.object(), found);
      ASSERT_EQ(found.length(), 1);
      for (const auto& edge : edges)
        EXPECT_EQ(edge.entity() == found[0], edge.getMidPoint().isEqualTo(place, VxGeTol(1e-6)));
    });
  };
  expectAt({1, 0, 0});
  VxDbLoftOptions options;
  options.setRuled(true);
  EXPECT_EQ(surface->setLoftOptions(options), 0);
  expectAt({1, 0, 0});
  EXPECT_EQ(surface->transformBy(VxGeMatrix3d::mirroring(VxGePlane({5, 0, 0}, {1, 0, 0}))), 0);
  // The change of the options forces a rebuild after the mirroring. The edge must then be found at
  // 5 + (5 - 1) = 9.
  options.setRuled(false);
  EXPECT_EQ(surface->setLoftOptions(options), 0);
  expectAt({9, 0, 0});
}

// The kernel moves and scales splines of this size for its computation. The result must be at the original position.
TEST_F(Lofted, LargeSplines)
{
  // All points are on one straight line, so the surfaces between the curves and their copies 10
  // higher are flat, with an area of 250 * 10 = 2500.
  VxGePoint3dArray points;
  for (const double x : {0, 60, 150, 250})
    points.append(VxGePoint3d(x, 2000, 0));
  VxDbSpline low(points), high(points);
  VxDb3dPolyline lowFitted(VxDb::kCubicSplinePoly, points, false), highFitted(VxDb::kCubicSplinePoly, points, false);
  for (VxDbEntity* const one : listOf(high, highFitted))
    ASSERT_EQ(one->transformBy(VxGeMatrix3d::translation({0, 0, 10})), 0);
  for (const auto& sections : {listOf(low, high), listOf(lowFitted, highFitted)})
  {
    const LoftedPtr surface = loft(sections);
    EXPECT_NEAR(areaOf(*surface), 2500, 1e-4);
    VxDbExtents extents;
    ASSERT_EQ(surface->getGeomExtents(extents), 0);
    // The area would not show a shift, so the corners are compared too.
    EXPECT_TRUE(extents.minPoint().isEqualTo({0, 2000, 0}, VxGeTol(1e-6)));
    EXPECT_TRUE(extents.maxPoint().isEqualTo({250, 2000, 10}, VxGeTol(1e-6)));
  }
}

// The numbers of a matrix are read whatever their group codes are, but other types must be refused.
TEST_F(Lofted, TaggedMatrices)
{
  VxLyDxfOutFiler out(nullptr);
  ASSERT_EQ(barrel()->dxfOutFields(&out), 0);
  const std::unique_ptr<resbuf, void (*)(resbuf*)> chain(out.getResbuf(), vxutRelRb);
  resbuf* item = chain.get();
  // Looks for the marker with which the data of this class begins, since the items of the base
  // classes come before it.
  while (item && !(item->get<VxString>() && *item->get<VxString>() == L"VxDbLoftedSurface"))
    item = item->next;
  ASSERT_TRUE(item);
  resbuf* const third = item->next->next->next;
  // A real number under another group code is accepted and all three sections are read. An integer
  // in its place stops the reading before there are any sections.
  const struct
  {
    int group;
    VxResValue value;
    Velt::ErrorStatus status;
    int sections;
  } cases[] = {{41, 0.0, Velt::Ok, 3}, {70, Int16(0), Velt::ForeignGroup, 0}};
  for (const auto& one : cases)
  {
    *third = [&] {
      resbuf changed(one.group, one.value);
      // The link to the next item is kept, so that only this value changes and the rest of the
      // chain can still be read and released.
      changed.next = third->next;
      return changed;
    }();
    VxLyDxfInFiler in(nullptr, chain.get());
    VxDbLoftedSurface read;
    EXPECT_EQ(read.dxfInFields(&in), one.status);
    EXPECT_EQ(read.numCrossSections(), one.sections);
  }
}

// The file format has no field for a periodic loft, so this is stored in the extended data.
TEST_F(Lofted, Rings)
{
  VxDbDatabase drawing;
  std::deque<VxDbCircle> circles;
  for (int i = 0; i < 6; ++i)
  {
    circles.emplace_back(VxGePoint3d(10, 0, 0), VxGeVector3d::kYAxis, 1);
    // The circles are turned about the z axis in steps of 60 degrees, so they are sections of a
    // torus with radii 10 and 1. They point along the ring at each place.
    circles.back().transformBy(VxGeMatrix3d::rotation(i * pi / 3, up, {}));
  }
  VxArray<VxDbEntity*> sections;
  for (VxDbCircle& circle : circles)
    sections.append(&circle);
  VxDbLoftOptions options;
  options.setPeriodic(true);
  LoftedPtr made = loft(sections, options);
  // A torus has 4 pi * pi * 10 * 1 = 40 pi * pi, about 395. The loft only approximates it, so a
  // deviation of 4, about 1 %, is allowed.
  EXPECT_NEAR(areaOf(*made), 40 * pi * pi, 4);
  const VxDbObjectId id = post(drawing, made.release());
  for (const bool asText : {false, true})
  {
    const VxString path = file("ring");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    const VxDbObjectPointer<VxDbLoftedSurface> surface(counterpart(read, id), VxDb::kForWrite);
    ASSERT_TRUE(surface);
    surface->getLoftOptions(options);
    // Only the periodic option was set before saving, but a periodic loft must also be closed when
    // it is read.
    EXPECT_TRUE(options.closed() && options.periodic()) << asText;
    // Rebuilding as a loft that is not periodic shows that the sections were read completely and
    // can still be used.
    options.setPeriodic(false);
    EXPECT_EQ(surface->setLoftOptions(options), 0);
    EXPECT_GT(surface->numCrossSections(), 5);
  }
}
