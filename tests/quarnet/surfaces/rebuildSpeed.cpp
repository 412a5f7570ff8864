// Tests of how much work it is to change and read surfaces that keep their profiles.
#include "surfaceShapes.h"

#include "costs.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "kernelJournal.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"

namespace {

using RebuildSpeed = DrawnSolids;

}   // namespace

// Counts how often the kernel is asked for the named operation while a setter runs. One call means
// that the body is rebuilt for the change and not a second time on the way.
TEST_F(RebuildSpeed, ASetterBuildsOnce)
{
  WorkingDrawing working;
  VxDbLine profile({5, 0, 0}, {6, 2, 0});
  VxDbSweepOptions sweep;
  VxDbRevolveOptions revolve;
  VxDbExtrudedSurface wall;
  ASSERT_EQ(wall.createExtrudedSurface(&profile, {0, 0, 5}, sweep), 0);
  EXPECT_EQ(timesAsked("extrudeEntity", [&] { EXPECT_EQ(wall.setHeight(6), 0); }), 1);
  VxDbRevolvedSurface ring;
  // The line lies between 5 and 6 units from the y axis, so the ring does not touch its axis at
  // any angle.
  ASSERT_EQ(ring.createRevolvedSurface(&profile, {}, {0, 1, 0}, 2, 0, revolve), 0);
  EXPECT_EQ(timesAsked("revolveEntity", [&] { EXPECT_EQ(ring.setRevolveAngle(1), 0); }), 1);

  // Three circles along the y axis with different radii, so the loft needs a real body through all
  // of them.
  VxDbCircle circles[] = {{{}, {0, 1, 0}, 2}, {{0, 5, 0}, {0, 1, 0}, 3}, {{0, 9, 0}, {0, 1, 0}, 1}};
  VxArray<VxDbEntity*> sections;
  for (VxDbCircle& circle : circles)
    sections.append(&circle);
  VxDbLoftOptions loft;
  VxDbLoftedSurface barrel;
  ASSERT_EQ(barrel.createLoftedSurface(sections, VxArray<VxDbEntity*>(), nullptr, loft), 0);
  // The options are the same as those used for creating, and still one build is expected.
  EXPECT_EQ(timesAsked("loftProfiles", [&] { EXPECT_EQ(barrel.setLoftOptions(loft), 0); }), 1);
}

// Compares the time for reading a hundred surfaces with the time for rebuilding them. Reading may
// take at most a quarter of it, which would not hold if each surface were built again from its
// profile.
TEST_F(RebuildSpeed, ReadingBuildsNothing)
{
  constexpr int count = 100;
  VxDbDatabase drawing;
  VxDbCircle profile({}, {0, 0, 1}, 2);
  VxDbSweepOptions options;
  VxDbExtrudedSurface surface;
  ASSERT_EQ(surface.createExtrudedSurface(&profile, {0, 0, 5}, options), 0);
  std::vector<VxDbObjectId> ids;
  for (int i = 0; i < count; ++i)
    ids.push_back(post(drawing, VxDbEntity::cast(surface.clone())));
  ASSERT_EQ(drawing.saveDrawing(file("many")), 0);
  // Read once outside the measured part, so that the second function is charged for the rebuilding
  // alone.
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
      // Each run uses a new height. With a constant one a repeated run would set the value that
      // the surfaces already have.
      height += 0.1;
      for (const VxDbObjectId& id : ids)
        EXPECT_EQ(VxDbObjectPointer<VxDbExtrudedSurface>(counterpart(rebuilt, id), VxDb::kForWrite)->setHeight(height),
                  0);
    }));
}
