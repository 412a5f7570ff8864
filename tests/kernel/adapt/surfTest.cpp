// Tests for sweeps and trims of entities in the drawing: who owns which body, and how a trimmed surface is returned.
#include "kelBase.h"
#include "kelEntities.h"
#include "kelSurf.h"
#include "shape/shapes.h"
#include "tree/topology.h"

#include "dbClass.h"
#include "dbCurves.h"
#include "dbDatabase.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace kel;
using namespace VxModeler;

namespace {

// A flat sheet with one corner at the origin. The first point is repeated at the end to close the
// outline.
BODY* square(double side, double z = 0)
{
  VxArray<VxGePoint3d> points;
  for (const auto& [x, y] : {std::pair(0., 0.), {side, 0.}, {side, side}, {0., side}, {0., 0.}})
    points.append({x, y, z});
  return Create::planarSheet(points);
}

BODY* line(const VxGePoint3d& start, const VxGePoint3d& end)
{
  VxArray<VxGePoint3d> points;
  points.append(start);
  points.append(end);
  return Create::wireFromPoints(points);
}

// Stands upright at `x`, from y = -1 to 9 and z = -3 to 3, so it reaches beyond a square of side 4
// at height 0 on all sides and cuts right through it.
BODY* wall(double x)
{
  BODY* made = nullptr;
  EXPECT_EQ(VxApp::extrudeEntity(line({x, -1, -3}, {x, 9, -3}), {}, {0, 0, 6}, false, made), Velt::Ok);
  return made;
}

double areaIn(const BODY* body)
{
  return areaOf(shapeOf(*asBody(body)));
}

}   // namespace

TEST(Sweeps, OwnershipFollowsTheStatus)
{
  // Only differences from this count matter, since entities from elsewhere may be alive already.
  const size_t before = liveEntities();
  BODY *profile = square(2), *path = line({0, 0, 0}, {0, 0, 5}), *made = nullptr;
  SweepRail rail;
  SweepParams params;
  // A scale of -1 is refused before anything is consumed, so profile and path can be passed again
  // to the next call.
  params.scaleFactor = -1;
  EXPECT_EQ(VxApp::sweepEntity(nullptr, nullptr, params, {}, true, rail, made, false, true, profile, path),
            Velt::InvalidInput);
  EXPECT_EQ(liveEntities(), before + 2) << "the caller deletes both";
  params.scaleFactor = 1;
  ASSERT_EQ(VxApp::sweepEntity(nullptr, nullptr, params, {}, true, rail, made, false, true, profile, path), Velt::Ok);
  EXPECT_EQ(liveEntities(), before + 2) << "a body for the profile; the path stays";
  // 2 x 2 swept over a length of 5.
  EXPECT_NEAR(volumeOf(shapeOf(*asBody(made))), 20, 1e-6);
  Base::deleteEntity(made);

  // This path lies in the plane of its profile, so no volume can come of it. Unlike the refusal
  // above, this failure comes after both were consumed: `flat` and `along` must not be deleted
  // here, and only the first path is left.
  BODY* flat = square(2);
  BODY* along = line({0, 0, 0}, {5, 0, 0});
  EXPECT_EQ(VxApp::sweepEntity(nullptr, nullptr, params, {}, true, rail, made, false, true, flat, along),
            Velt::KernelFailure);
  EXPECT_EQ(liveEntities(), before + 1) << "150 has consumed profile and path";
  Base::deleteEntity(path);

  // A copy of the region is passed in the variable that receives the result.
  BODY* body = square(3);
  // The cast selects the overload for entities, as a bare `nullptr` would fit the one for bodies
  // too. `body` is input and output at once: the square goes in, and the solid of 3 x 3 x 2 = 18
  // comes back in its place.
  ASSERT_EQ(VxApp::extrudeEntity(static_cast<const VxDbEntity*>(nullptr), params, {0, 0, 2}, true, body), Velt::Ok);
  EXPECT_NEAR(volumeOf(shapeOf(*asBody(body))), 18, 1e-9);
  Base::deleteEntity(body);
  EXPECT_EQ(liveEntities(), before);
}

namespace {

// Shared by the two bridge functions below and the tests. It owns the body, and `installSurface`
// is what replaces it.
BODY* surfaceBody = nullptr;   // body of the surface in the drawing

// Hands out a copy that belongs to the caller, so trimming does not touch the installed body. A
// null id is refused and leaves `body` as it was.
ES copySurface(const VxDbObjectId& surface, BODY*& body)
{
  ENTITY* copy = nullptr;
  if (surface.isNull())
    return Velt::NullId;
  Base::copyWithOwner(surfaceBody, copy);
  body = static_cast<BODY*>(copy);
  return Velt::Ok;
}

// Takes over `body` and deletes the one before, so pointers to the old one are invalid afterwards.
ES installSurface(const VxDbObjectId&, BODY* body)
{
  Base::deleteEntity(surfaceBody);
  surfaceBody = body;
  return Velt::Ok;
}

}   // namespace

// The entity in the drawing is a mere line, needed for its id: the kernel body comes through the
// bridge, whichever id is asked for.
class Trim : public testing::Test
{
protected:
  void SetUp() override
  {
    vxdbStartHost();
    registerEntityBridge({nullptr, copySurface, installSurface});
    surfaceBody = square(4);
    VxDbLine* entity = new VxDbLine;
    ASSERT_EQ(m_database.addVxDbObject(entity, m_surface), Velt::Ok);
    entity->close();
  }
  void TearDown() override { Base::deleteEntity(surfaceBody); }

  // The fixture keeps each tool and deletes it in its destructor, so tools outlive every trim that
  // uses them. Curves are projected straight down, which brings lines at height 7 onto the square
  // at height 0.
  TrimRecord record(BODY* tool, int relation, bool isCurve = false)
  {
    m_tools.push_back(tool);
    TrimRecord made;
    made.tool = tool;
    made.relation = relation;
    made.isCurve = isCurve;
    made.projection = {0, 0, -1};
    return made;
  }
  ~Trim() override
  {
    for (BODY* tool : m_tools)
      Base::deleteEntity(tool);
  }

  VxDbDatabase m_database;
  VxDbObjectId m_surface;
  std::vector<BODY*> m_tools;
};

TEST_F(Trim, KeepsTheWantedSidesAndInstallsThem)
{
  double total = 0;
  for (const int relation : {0, 1})
  {
    // Each pass needs a whole square again, since `end` has replaced the last one by its trimmed
    // part.
    installSurface(m_surface, square(4));
    VxArray<TrimRecord> records;
    records.append(record(wall(1), relation));
    records.append(record(line({-1, 2, 7}, {5, 2, 7}), 0, true));
    VxApp::TrimSurfaceWithTrimInfo trim;
    VxArray<EDGE*> cuts;
    VxArray<VxArray<FACE*>> faces;
    ASSERT_EQ(trim.start(m_surface, records, false, 7, cuts, faces), Velt::Ok);
    EXPECT_EQ(cuts.length(), 2);
    EXPECT_EQ(faces.length(), 2);
    VxArray<ENTITY*> bodies;
    trim.getNewBlankBodies(bodies);
    ASSERT_EQ(bodies.length(), 1);
    // `start` has only worked on a copy; the drawing keeps its 16 until `end`.
    EXPECT_NEAR(areaIn(surfaceBody), 16, 1e-9) << "not yet";
    double area = 0;
    ASSERT_EQ(trim.end(m_surface, area), Velt::Ok);
    // The very body that was listed before is installed, not a copy, so it belongs to the surface
    // now and must not be deleted here.
    EXPECT_EQ(surfaceBody, bodies[0]);
    EXPECT_NEAR(areaIn(surfaceBody), area, 1e-9);
    total += area;
  }
  // The wall at x = 1 parts the square into 4 and 12, and the line at y = 2 halves both: 2 + 6 =
  // 8.
  EXPECT_NEAR(total, 8, 1e-9) << "both sides of the wall, below the line";
}

TEST_F(Trim, GoesOnWithoutUselessTools)
{
  // Puts a useful wall before the useless tool and checks that its cut is still made. `end` is not
  // called, so the installed square stays whole for the next call.
  const auto statusOf = [&](const TrimRecord& useless) {
    VxArray<TrimRecord> records;
    records.append(record(wall(1), 0));
    records.append(useless);
    VxApp::TrimSurfaceWithTrimInfo trim;
    VxArray<EDGE*> cuts;
    VxArray<VxArray<FACE*>> faces;
    const ES status = trim.start(m_surface, records, false, 7, cuts, faces);
    VxArray<ENTITY*> bodies;
    trim.getNewBlankBodies(bodies);
    EXPECT_EQ(bodies.length(), 1);
    // The wall leaves 4 or 12, both below 13, while an untrimmed square has 16. That number also
    // stands in when there is no body, so that the check fails instead of reading an empty array.
    EXPECT_LT(bodies.isEmpty() ? 16 : areaIn(static_cast<BODY*>(bodies[0])), 13);
    return status;
  };
  // This wall misses the square altogether; the line after it ends within the square and so parts
  // nothing. Each case has its own status.
  EXPECT_EQ(statusOf(record(wall(50), 0)), ES(20091));
  EXPECT_EQ(statusOf(record(line({2, 2, 7}, {3, 2, 7}), 0, true)), ES(20092));

  VxApp::TrimSurfaceWithTrimInfo trim;
  VxArray<EDGE*> cuts;
  VxArray<VxArray<FACE*>> faces;
  double area = 0;
  // The null id makes `copySurface` refuse, so there is nothing to install, and `end` must fail
  // too, even with a good surface.
  EXPECT_NE(trim.start(VxDbObjectId(), VxArray<TrimRecord>(), false, 7, cuts, faces), Velt::Ok);
  EXPECT_NE(trim.end(m_surface, area), Velt::Ok);
}
