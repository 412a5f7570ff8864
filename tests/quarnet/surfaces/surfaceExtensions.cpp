// Tests of the extensions of surfaces, as commands of the host use them.
#include "surfaces/surfaceExtensions.h"

#include "../modelledSolids.h"
#include "dbHeader.h"
#include "flatRegions.h"
#include "surfaceShapes.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

namespace {

// Runs the extensions registered on the surface class for unions, subtractions, intersections,
// interference, slices, sections, rays and imprints, and checks the results by their area and by
// which operands are erased. The fixture owns a drawing, and tests that care about erasure post
// their operands there and open them for writing by id. Other tests pass free entities, which
// interference, slices and rays accept but the three booleans refuse. Whatever an operation
// returns belongs to the caller, so it goes into Results or a unique_ptr.
class SurfaceExtensions : public DrawnSolids
{
protected:
  // Looks on the class descriptor of VxDbSurface, not on an object, so the extension must already
  // be registered for that class.
  template<class Extension>
  static Extension& extension()
  {
    return *static_cast<Extension*>(VxDbSurface::desc()->queryX(Extension::desc()));
  }
  // The drawing must go before the base class tears down. As a member it would otherwise live
  // until the fixture is destroyed, which is after TearDown.
  void TearDown() override
  {
    m_drawing.reset();
    DrawnSolids::TearDown();
  }
  // Gives up ownership of the entity. The leading :: is needed because this member hides the free
  // function of the same name.
  VxDbObjectId post(std::unique_ptr<VxDbEntity> entity) { return ::post(*m_drawing, entity.release()); }

  std::unique_ptr<VxDbDatabase> m_drawing = std::make_unique<VxDbDatabase>();
};

}   // namespace

TEST_F(SurfaceExtensions, WhatWasUsedUpIsErased)
{
  const VxDbObjectId first = post(square()), second = post(square(5)), planar = post(square<VxDbPlaneSurface>()),
                     upright = post(wall(5)), hidden = post(box(4, 4, 4)), shown = post(box(2, 2, 2));
  const auto open = [](const VxDbObjectId& id) { return VxDbObjectPointer<VxDbEntity>(id, VxDb::kForWrite); };
  VxDbEntity* made = nullptr;
  auto& unions = extension<VxDbUnionPE>();
  // The squares lie in one plane and overlap from x = 5 to x = 10, so the first can take in the
  // second: no new entity is made, and only the second is erased.
  ASSERT_EQ(unions.unite(open(first).object(), open(second).object(), made), 0);
  EXPECT_EQ(made, nullptr);
  EXPECT_TRUE(second.isErased() && !first.isErased());
  // A flat square joined with an upright wall is no longer a plane, so the result comes as a new
  // surface and both operands are erased.
  ASSERT_EQ(unions.unite(open(planar).object(), open(upright).object(), made), 0);
  const std::unique_ptr<VxDbEntity> owner(made);
  EXPECT_TRUE(planar.isErased() && upright.isErased() && VxDbSurface::cast(made));

  // The temporary pointer closes the box at the end of this statement, so that the loop can open
  // it again.
  open(hidden)->setVisibility(VxDb::kInvisible);
  auto& subtractions = extension<VxDbSubtractPE>();
  // Both tools are accepted, but only the visible one counts as used up; the invisible one stays
  // in the drawing.
  for (const VxDbObjectId& tool : {hidden, shown})
    EXPECT_EQ(subtractions.subtract(open(first).object(), open(tool).object(), made), 0);
  EXPECT_TRUE(shown.isErased() && !hidden.isErased());
}

TEST_F(SurfaceExtensions, CommonCurvesLookLikeNewEntities)
{
  // The line found below must have this colour, which shows that it takes the current settings of
  // the drawing.
  m_drawing->header()->setCecolor(VxCmColor(VxCmEntityColor::fromIndex(3)));
  const VxDbObjectId surface = post(square()), upright = post(wall(5));
  Results results;
  // The square and the wall cross from (5, 0, 0) to (5, 10, 0), hence exactly one line.
  ASSERT_EQ(extension<VxDbIntersectPE>().intersect(VxDbObjectPointer<VxDbSurface>(surface, VxDb::kForWrite).object(),
                                                   VxDbObjectPointer<VxDbSurface>(upright, VxDb::kForWrite).object(),
                                                   results),
            0);
  ASSERT_EQ(results.count(), 1);
  EXPECT_EQ(results.at<VxDbLine>(0)->colorIndex(), 3);
  EXPECT_TRUE(surface.isErased() && upright.isErased());
}

TEST_F(SurfaceExtensions, ARegionIsUsedUpToo)
{
  for (const VxDbObjectId& surface : {post(square()), post(square<VxDbPlaneSurface>())})
  {
    // The region reaches from (5, 5) to (15, 15) and so shares a corner of 5 by 5 with the square,
    // which leaves 25. Each round needs a new region because the last one was erased.
    const VxDbObjectId region = post(rectangle({5, 5, 0}, 10, 10));
    const VxDbObjectPointer<VxDbSurface> kept(surface, VxDb::kForWrite);
    Results results;
    ASSERT_EQ(extension<VxDbIntersectPE>().intersect(
                kept.object(), VxDbObjectPointer<VxDbRegion>(region, VxDb::kForWrite).object(), results),
              0);
    EXPECT_NEAR(areaOf(*kept.object()), 25, 1e-6);
    EXPECT_TRUE(region.isErased() && !surface.isErased());
  }
}

TEST_F(SurfaceExtensions, InterferenceTakesThemInAnyOrder)
{
  const SurfacePtr surface = square();
  // The cube is centred at the origin, so it covers only the quarter of its base from 0 to 2 in x
  // and y: 2 * 2 = 4.
  const SolidPtr cube = box(4, 4, 4);
  auto& interference = extension<VxDbInterferencePE>();
  Results common, curves;
  ASSERT_EQ(interference.createInterferenceObjects(common, cube.get(), surface.get(), 0), 0);
  EXPECT_NEAR(areaOf(*common.at<VxDbSurface>(0)), 4, 1e-6);
  ASSERT_EQ(interference.createInterferenceObjects(curves, surface.get(), wall(5).get(), 0), 0);
  EXPECT_EQ(curves.at<VxDbLine>(0)->colorIndex(), 1);
  EXPECT_EQ(interference.createInterferenceObjects(curves, cube.get(), cube.get(), 0), Velt::InvalidInput);
  EXPECT_EQ(interference.createInterferenceObjects(curves, surface.get(), nullptr, 0), Velt::InvalidInput);
}

TEST_F(SurfaceExtensions, CutsAndRays)
{
  const SurfacePtr surface = square();
  Results halves, lines;
  VxDbEntity* made = nullptr;
  // The cut at x = 3 puts the piece behind the plane, 3 * 10 = 30, into the array. No second
  // entity is made for the rest.
  const VxGePlane plane({3, 0, 0}, VxGeVector3d::kXAxis);
  ASSERT_EQ(extension<VxDbSlicePE>().sliceByPlane(surface.get(), plane, halves, made), 0);
  EXPECT_EQ(made, nullptr);
  EXPECT_NEAR(areaOf(*halves.at<VxDbSurface>(0)), 30, 1e-6);
  // The plane x = 1 runs through the piece just cut off, which spans x from 0 to 3, and meets it
  // in one line.
  ASSERT_EQ(
    extension<VxDbSectionPE>().section(halves.at<VxDbSurface>(0), VxGePlane({1, 0, 0}, VxGeVector3d::kXAxis), lines),
    0);
  EXPECT_EQ(lines.count(), 1);

  const SurfacePtr hollow = tube();
  VxArray<VxDbSubentId> faces;
  VxArray<double> params;
  VxArray<VxGePoint3d> points;
  // The tube stands from z = 0 to z = 5 with radius 2, so a ray at z = 1 enters at x = -2 and
  // leaves at x = 2. The points must come in that order, though the direction is not of unit
  // length.
  ASSERT_EQ(extension<VxDbRayIntersectPE>().rayIntersect(hollow.get(), {-10, 0, 1}, {2, 0, 0}, faces, params, points),
            0);
  ASSERT_EQ(points.length(), 2);
  EXPECT_TRUE(points[0].isEqualTo({-2, 0, 1}, VxGeTol(1e-6, 1e-6)) &&
              points[1].isEqualTo({2, 0, 1}, VxGeTol(1e-6, 1e-6)));
}

// An extruded surface keeps its whole profile, so slicing it makes two new surfaces and leaves it as it was.
TEST_F(SurfaceExtensions, AnExtrudedOneStaysBesideItsHalves)
{
  VxDbLine line({}, {10, 0, 0}), across({5, 0, 0}, {5, 0, 5});
  VxDbSweepOptions options;
  VxDbExtrudedSurface surface;
  ASSERT_EQ(surface.createExtrudedSurface(&line, {0, 0, 5}, options), 0);
  Results halves;
  VxDbEntity* made = nullptr;
  // The cutter overlaps the surface on all sides, so it parts it completely at x = 3. Its normal
  // is +x, and the new entity is the piece in front, 7 * 5 = 35, while the array gets 3 * 5 = 15.
  const SurfacePtr cutter = surfaceAround({{3, -5, -5}, {3, 5, -5}, {3, 5, 10}, {3, -5, 10}});
  ASSERT_EQ(extension<VxDbSlicePE>().sliceBySurface(&surface, cutter.get(), halves, made), 0);
  const std::unique_ptr<VxDbEntity> kept(made);
  ASSERT_TRUE(VxDbSurface::cast(made) && halves.at<VxDbSurface>(0));
  EXPECT_NEAR(areaOf(*VxDbSurface::cast(made)), 35, 1e-6);
  EXPECT_NEAR(areaOf(*halves.at<VxDbSurface>(0)), 15, 1e-6);
  EXPECT_NEAR(areaOf(surface), 50, 1e-6);

  // The line lies on the surface from its lower to its upper edge, so imprinting splits the one
  // face into two, this time in the surface itself.
  EXPECT_EQ(extension<VxDbImprintPE>().imprint(&surface, &across), 0);
  EXPECT_EQ(shapeOf(surface).faces, 2);
}

TEST_F(SurfaceExtensions, WithoutADrawingNothingIsChanged)
{
  const SurfacePtr first = square(), second = square(5);
  VxDbEntity* made = nullptr;
  Results results;
  EXPECT_EQ(extension<VxDbUnionPE>().unite(first.get(), second.get(), made), Velt::NoDatabase);
  EXPECT_EQ(extension<VxDbSubtractPE>().subtract(first.get(), second.get(), made), Velt::NoDatabase);
  EXPECT_EQ(extension<VxDbIntersectPE>().intersect(first.get(), second.get(), results), Velt::NoDatabase);
  // The full area shows that the refusals came before anything was cut from the first square.
  EXPECT_NEAR(areaOf(*first), 100, 1e-6);
}
