// Tests of surfaces that are mirrored together with the curves that they follow.
#include "followedCurves.h"

#include "assoc/actions/dbAssocOffsetSurfaceActionBody.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

namespace {

using Mirrors = FollowedCurves;

// If a surface is mirrored together with its curves, its draft angle, twist or distance must count towards the other side, also
// when a curve changes later.
TEST_F(Mirrors, SurfacesStayOnTheSideOfTheirCurves)
{
  VxDbSweepOptions plain, leaning, twisting;
  VxDbRevolveOptions turning;
  VxDbLoftOptions bent;
  leaning.setDraftAngle(0.2);
  twisting.setTwistAngle(0.5);
  bent.setNormal(VxDbLoftOptions::kUseDraftAngles);
  bent.setDraftStart(1.2);
  bent.setDraftStartMag(3);
  VxDb3dProfile line, path;
  VxDbObjectId id, wall, floor;
  // Each function creates one kind of surface from whatever `line` and `path` refer to when it is
  // called, since all is captured by reference. The fillet has to stay last: it alone sets `wall`
  // and `floor`, which are null for the others and would otherwise keep ids from a drawing that is
  // gone.
  const std::function<int()> kinds[] = {
    [&] {
      return VxDbSurface::createExtrudedSurface(&line, {0, 0, 5}, plain, true, id);
    },
    [&] {
      return VxDbSurface::createExtrudedSurface(&line, {0, 0, 5}, leaning, true, id);
    },
    [&] { return VxDbSurface::createRevolvedSurface(&line, &path, false, 1, 0, turning, true, id); },
    [&] { return VxDbSurface::createSweptSurface(&line, &path, twisting, true, id); },
    [&] {
      VxDbPathRef lines[2];
      line.getPathRef(lines[0]);
      path.getPathRef(lines[1]);
      VxDbLoftProfile first(lines[0]), last(lines[1]);
      return VxDbSurface::createLoftedSurface(listOf({&first, &last}), VxArray<VxDbLoftProfile*>(), nullptr, bent, true,
                                              id);
    },
    [&] {
      VxDbSurface::createExtrudedSurface(&line, {0, 0, 5}, plain, true, wall);
      VxDbSurface::createExtrudedSurface(&line, {0, 5, 0}, plain, true, floor);
      return VxDbSurface::createFilletSurface(wall, {6, 0.5, 3}, floor, {6, 3, 0}, 2, VxDb::kTrimNone, {0, 0, 1}, true,
                                              id);
    },
  };
  for (const auto& create : kinds)
  {
    // Gives the index of the kind in the trace, which only works because `create` is a reference
    // into the array.
    SCOPED_TRACE(&create - kinds);
    VxDbExtents seen[2];
    // The same steps run with and without the mirroring, each time in a new drawing, and the
    // extents of both runs are compared at the end.
    for (const bool isMirrored : {false, true})
    {
      WorkingDrawing working;
      VxDbDatabase& there = working.drawing;
      // The second line stays at x = 2 while the first begins at x = 3, so they never meet. The
      // second can thus be the axis, the path or the other end of the loft.
      const VxDbObjectId first = post(there, new VxDbLine({3, 0, 0}, {9, 1, 0})),
                         second = post(there, new VxDbLine({2, 0, 0}, {2, 1, 8}));
      VxDbObjectId offset;
      line.set(pathOf(first));
      path.set(pathOf(second));
      command(there, [&] { ASSERT_EQ(create(), 0); });
      // The offset follows the surface, which follows the lines, so its extents also show to which
      // side the surface faces.
      command(there, [&] {
        const VxDbObjectPointer<VxDbEntity> surface(id);
        ASSERT_EQ(VxDbSurface::createOffsetSurface(surface.object(), 1, true, offset), 0);
      });
      const double way = isMirrored ? -1 : 1;
      if (isMirrored)
        command(there, [&] {
          // Ids that this kind has not set are null and fail to open, so they are skipped.
          for (const VxDbObjectId& one : {first, second, wall, floor, id, offset})
            if (const VxDbObjectPointer<VxDbEntity> open(one, VxDb::kForWrite); open)
              open->transformBy(VxGeMatrix3d::mirroring({{}, {1, 0, 0}}));
        });
      // The edit comes after the mirroring so that the actions must compute the shapes anew.
      // Without it, the check would only see geometry that was transformed.
      command(there, [&] { VxDbObjectPointer<VxDbLine>(first, VxDb::kForWrite)->setEndPoint({10 * way, 2, 0}); });
      seen[isMirrored] = extentsOf(offset);
    }
    // Mirroring in x swaps the ends of that range and changes their signs: 2 to 11 becomes -11 to
    // -2. The ranges in y and z stay.
    const VxGePoint3d low = seen[0].minPoint(), high = seen[0].maxPoint();
    EXPECT_TRUE(seen[1].minPoint().isEqualTo({-high.x, low.y, low.z}, VxGeTol(1e-3)));
    EXPECT_TRUE(seen[1].maxPoint().isEqualTo({-low.x, high.y, high.z}, VxGeTol(1e-3)));
  }
}

TEST_F(Mirrors, OffsetsGoToTheSideThatIsSetMeanwhile)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {10, 0, 0})), wall = extrude(drawing, line),
                     offset = post(drawing, new VxDbSurface);
  VxDbObjectId action;
  command(
    [&] { EXPECT_EQ(VxDbAssocSurfaceActionFactory::createOffsetSurfaceAction(offset, wall, 1, action, true), 0); });
  const double before = extentsOf(offset).minPoint().y;
  command([&] {
    for (const VxDbObjectId& one : {line, wall, offset})
      VxDbObjectPointer<VxDbEntity>(one, VxDb::kForWrite)->transformBy(VxGeMatrix3d::mirroring({{}, {1, 0, 0}}));
    // Set after the mirroring but within the same command, so the new distance has to count as it
    // is and must not be turned round once more.
    VxDbObjectPointer<VxDbAssocOffsetSurfaceActionBody>(makerOf(offset), VxDb::kForWrite)->setDistance(-1);
  });
  // Mirroring in x leaves y alone, so the change of sign comes from the distance going from 1 to
  // -1.
  EXPECT_NEAR(extentsOf(offset).minPoint().y, -before, 1e-3);
}

}   // namespace
