// Tests of combining surfaces, slicing them, and converting them to regions and solids.
#include "nurbShapes.h"

#include "../modelledSolids.h"
#include "assocActionBody.h"
#include "assocDependency.h"
#include "dbCurves.h"
#include "dbHeader.h"
#include "dbPolyline.h"
#include "region/dbRegion.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"

#include <functional>
#include <tuple>

namespace {

using SurfaceCombining = DrawnSolids;

// A null curve or a failed query gives -1, which matches no expected length. Callers can therefore
// pass a result of the wrong type, as long as it comes as null.
double lengthOf(const VxDbCurve* curve)
{
  double end = 0, length = 0;
  if (!curve || curve->getEndParam(end) || curve->getDistAtParam(end, length))
    return -1;
  return length;
}

// Returns a closed torus with radii 6 and 2.
SurfacePtr ring()
{
  auto surface = std::make_unique<VxDbRevolvedSurface>();
  // The circle stands upright in the plane y = 0, with its centre 6 from the z axis, and is turned
  // around that axis once.
  VxDbCircle circle({6, 0, 0}, {0, 1, 0}, 2);
  VxDbRevolveOptions options;
  EXPECT_EQ(surface->createRevolvedSurface(&circle, {}, {0, 0, 1}, 2 * pi, 0, options), 0);
  return surface;
}

// Thickening pipes to either side must give two solids whose volumes are together thickness times area. Each end is a
// planar ring, so there are as many edges as faces.
void expectBothSides(const VxDbSurface& pipes)
{
  // What the outer side gains, the inner side lacks. For a round pipe of radius r and height h,
  // the two volumes are pi * h * ((r + t)^2 - r^2) and pi * h * (r^2 - (r - t)^2), together 2 * t
  // times the area 2 * pi * r * h. With t = 0.5 the sum equals the area itself.
  double volume = 0;
  for (const double thickness : {0.5, -0.5})
  {
    VxDb3dSolid* solid = nullptr;
    ASSERT_EQ(pipes.thicken(thickness, false, solid), 0) << thickness;
    const SolidPtr owner(solid);
    volume += volumeOf(*solid);
    const VxModeler::Topo::VxKelBody body(solid->getLockedKELBody());
    // A thickened pipe has an inner wall, an outer wall and two rings, so 4 faces. Each ring has
    // two circles as borders, which makes 4 edges.
    EXPECT_EQ(body.getEdgeCount(), body.getFaceCount()) << thickness;
    int rims = 0;
    for (const VxModeler::Topo::VxKelFace& face : body.getFaces())
      rims += face.isPlanar();
    // Half of the faces must be planar, namely 2 of the 4 of each pipe. An additional sliver or a
    // missing ring would upset this.
    EXPECT_EQ(2 * rims, body.getFaceCount()) << thickness;
    solid->unlockKELBody();
  }
  // Holds because the thicknesses 0.5 and 0.5 add up to 1.
  EXPECT_NEAR(volume, areaOf(pipes), 1e-3);
}

}   // namespace

TEST_F(SurfaceCombining, Unions)
{
  // Squares of 100 that overlap by half make 150, and those that only share a border 200. A plane
  // surface can take in another part of its own plane. With a wall that crosses it, it stays at
  // 100, and the union of 200 becomes a new surface.
  const struct
  {
    SurfacePtr blank, tool;
    double inPlace, apart;   // resulting areas of the surface itself and of the new one
  } cases[] = {
    {square(), square(5), 150, 0},
    {square(), square(10), 200, 0},
    {square<VxDbPlaneSurface>(), square<VxDbPlaneSurface>(5), 150, 0},
    {square<VxDbPlaneSurface>(), wall(5), 100, 200},
    {square<VxDbPlaneSurface>(), wall<VxDbPlaneSurface>(5), 100, 200},
  };
  for (const auto& one : cases)
  {
    // The distance from the start of the table is the number of the row, which tells the rows
    // apart in a failure.
    SCOPED_TRACE(&one - cases);
    VxDbSurface* made = nullptr;
    ASSERT_EQ(one.blank->unionWith(one.tool.get(), made), 0);
    const SurfacePtr apart(made);
    EXPECT_NEAR(areaOf(*one.blank), one.inPlace, 1e-6);
    // The other operand is only read, whatever the outcome.
    EXPECT_NEAR(areaOf(*one.tool), 100, 1e-6);
    EXPECT_EQ(made != nullptr, one.apart > 0);
    if (made)
    {
      // The new surface must be of the plain class itself, since a plane surface could not hold
      // floor and wall together.
      EXPECT_EQ(made->isA(), VxDbSurface::desc());
      EXPECT_NEAR(areaOf(*made), one.apart, 1e-6);
    }
  }
}

// The wall stands 1e-4 beside the edge of the floor, as if a file had rounded the coordinates. The union must join it
// to the edge instead of dividing the floor.
TEST_F(SurfaceCombining, BordersThatAllButMeetAreJoined)
{
  const SurfacePtr floor = square(), side = sideWall();
  ASSERT_EQ(side->transformBy(VxGeMatrix3d::translation({1e-4, 0, 0})), 0);
  VxDbSurface* made = nullptr;
  ASSERT_EQ(floor->unionWith(side.get(), made), 0);
  EXPECT_EQ(made, nullptr);
  // One face for the floor and one for the wall. A divided floor would add a third.
  EXPECT_EQ(shapeOf(*floor).faces, 2);
}

TEST_F(SurfaceCombining, WithSolids)
{
  const SolidPtr cube = box(4, 4, 4);
  VxDbSurface* made = nullptr;
  const SurfacePtr less = square(), common = square();
  EXPECT_EQ(less->subtractSolid(cube.get(), made), 0);
  // The box and the square have an area of 4 in common, so 96 of 100 are left.
  EXPECT_NEAR(areaOf(*less), 96, 1e-6);
  Results results;
  EXPECT_EQ(common->intersectWithSolid(cube.get(), results), 0);
  EXPECT_NEAR(areaOf(*common), 4, 1e-6);
  // A plain surface takes the result itself, so nothing is added to the list.
  EXPECT_EQ(results.count(), 0);
  EXPECT_EQ(made, nullptr);

  // The same intersection with a plane surface behaves differently: the common part comes as a new
  // surface, and the operand keeps its 100.
  const auto planar = square<VxDbPlaneSurface>();
  EXPECT_EQ(planar->intersectWithSolid(cube.get(), results), 0);
  ASSERT_TRUE(results.at<VxDbSurface>(0));
  EXPECT_NEAR(areaOf(*results.at<VxDbSurface>(0)), 4, 1e-6);
  EXPECT_NEAR(areaOf(*planar), 100, 1e-6);
}

TEST_F(SurfaceCombining, SheetsThatCrossHaveALineInCommon)
{
  const SurfacePtr surface = square();
  Results results;
  // The temporary wall lives until the end of the whole statement, long enough for the call.
  ASSERT_EQ(surface->intersectWithSurface(wall(5).get(), results), 0);
  ASSERT_EQ(results.count(), 1);
  EXPECT_NEAR(lengthOf(results.at<VxDbLine>(0)), 10, 1e-9);
  // Intersecting with another sheet gives curves and leaves the surface whole, unlike the
  // intersection with a solid.
  EXPECT_NEAR(areaOf(*surface), 100, 1e-6);
  results.clear();
  // A parallel square 3 higher does not touch the first one. That is reported by a status of its
  // own and not as success with an empty list.
  EXPECT_EQ(surface->intersectWithSurface(square(0, 3).get(), results), Velt::NoInterference);
  EXPECT_EQ(results.count(), 0);
}

TEST_F(SurfaceCombining, Refusals)
{
  const SurfacePtr surface = square(), empty = std::make_unique<VxDbSurface>();
  const SolidPtr cube = box(4, 4, 4);
  VxDbSurface *made = nullptr, *other = nullptr;
  VxDb3dSolid* solid = nullptr;
  Results results, regions;
  // Only made to obtain a region, which is then passed where a surface is expected.
  ASSERT_EQ(square()->convertToRegion(regions), 0);
  auto* const region = regions.at<VxDbEntity>(0);
  // Callers in other modules may pass objects that are not surfaces.
  EXPECT_EQ(surface->subtractSurface(static_cast<VxDbSurface*>(region), made), Velt::InvalidInput);
  // A solid and a surface are not derived from each other, so static_cast would not compile here.
  EXPECT_EQ(surface->unionWith(reinterpret_cast<VxDbSurface*>(cube.get()), made), Velt::InvalidInput);
  EXPECT_EQ(surface->unionWith(surface.get(), made), Velt::InvalidInput);
  EXPECT_EQ(surface->unionWith(nullptr, made), Velt::InvalidInput);
  // The status tells which side is empty: NotApplicable if it is the argument, InvalidInput if it
  // is the surface on which the method is called.
  EXPECT_EQ(surface->unionWith(empty.get(), made), Velt::NotApplicable);
  EXPECT_EQ(empty->unionWith(surface.get(), made), Velt::InvalidInput);
  EXPECT_EQ(empty->collectInterference(results, surface.get(), 0), Velt::InvalidInput);
  EXPECT_EQ(empty->splitByPlane(VxGePlane(), made, other), Velt::InvalidInput);
  EXPECT_EQ(empty->splitBySurface(surface.get(), made, other), Velt::InvalidInput);
  EXPECT_EQ(surface->splitBySurface(empty.get(), made, other), Velt::NotApplicable);
  EXPECT_EQ(empty->thicken(1, false, solid), Velt::InvalidInput);
  EXPECT_EQ(empty->projectOnToSurface(region, VxGeVector3d::kZAxis, results), Velt::InvalidInput);
  // After all the refusals the surface must still be whole.
  EXPECT_NEAR(areaOf(*surface), 100, 1e-6);
}

TEST_F(SurfaceCombining, Interference)
{
  const SurfacePtr surface = square();
  const SolidPtr cube = box(4, 4, 4);
  Results results;
  // Takes a solid or a surface. The common part is a surface in the first case and a curve in the
  // second, and neither operation may change the surface itself.
  ASSERT_EQ(surface->collectInterference(results, cube.get(), 0), 0);
  ASSERT_TRUE(results.at<VxDbSurface>(0));
  EXPECT_NEAR(areaOf(*results.at<VxDbSurface>(0)), 4, 1e-6);
  results.clear();
  ASSERT_EQ(surface->collectInterference(results, wall(5).get(), 0), 0);
  EXPECT_NEAR(lengthOf(results.at<VxDbCurve>(0)), 10, 1e-9);
  results.clear();
  EXPECT_EQ(surface->collectInterference(results, square(0, 3).get(), 0), Velt::NoInterference);
  EXPECT_NEAR(areaOf(*surface), 100, 1e-6);
}

TEST_F(SurfaceCombining, Cuts)
{
  const auto byPlane = [](double x) {
    return [x](VxDbSurface& surface, VxDbSurface*& other, VxDbSurface*& made) {
      return surface.splitByPlane(VxGePlane({x, 0, 0}, VxGeVector3d::kXAxis), other, made);
    };
  };
  const auto bySurface = [](SurfacePtr cutter) {
    // std::function requires something that can be copied, but a lambda that holds a SurfacePtr
    // can only be moved. The shared pointer solves this and keeps the cutter alive as long as the
    // row.
    return [cutter = std::shared_ptr<VxDbSurface>(std::move(cutter))](VxDbSurface& surface, VxDbSurface*& other,
                                                                      VxDbSurface*& made) {
      return surface.splitBySurface(cutter.get(), other, made);
    };
  };
  // The tube has a radius of 2 and cuts a disk of pi * 2^2 out of the square.
  const double disk = 4 * pi;
  const struct
  {
    std::function<Velt::ErrorStatus(VxDbSurface&, VxDbSurface*&, VxDbSurface*&)> cut;
    Velt::ErrorStatus status;
    // The surface keeps the part on the side to which the normal of the plane points: cut at x =
    // 3, the part beyond it has 7 * 10 = 70, and the new surface gets 30. The tube leaves the
    // surface the part outside of it.
    double kept, other;
  } cases[] = {
    {byPlane(3), Velt::Ok, 70, 30},
    {byPlane(30), Velt::NoInterference, 100, 0},
    {bySurface(wall(3)), Velt::Ok, 70, 30},
    {bySurface(wall(30)), Velt::NoInterference, 100, 0},
    {bySurface(tube({5, 5, -2})), Velt::Ok, 100 - disk, disk},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const SurfacePtr surface = square();
    VxDbSurface *other = nullptr, *made = nullptr;
    EXPECT_EQ(one.cut(*surface, other, made), one.status);
    const SurfacePtr owner(other);
    // Both parts have a place, one in the surface and one in the other result, so the third
    // pointer stays null.
    EXPECT_EQ(made, nullptr);
    EXPECT_NEAR(areaOf(*surface), one.kept, 1e-3);
    EXPECT_NEAR(other ? areaOf(*other) : 0, one.other, 1e-3);
  }
}

TEST_F(SurfaceCombining, Sections)
{
  Results results;
  ASSERT_EQ(tube()->sectionWithPlane(VxGePlane({0, 0, 2.5}, VxGeVector3d::kZAxis), results), 0);
  ASSERT_EQ(results.count(), 1);
  // A section across the tube is recognised as a true circle of radius 2, with a length of 2 * pi
  // * 2.
  EXPECT_NEAR(lengthOf(results.at<VxDbCircle>(0)), 4 * pi, 1e-6);
  results.clear();
  const SurfacePtr surface = square();
  ASSERT_EQ(surface->sectionWithPlane(VxGePlane({5, 0, 0}, VxGeVector3d::kXAxis), results), 0);
  ASSERT_EQ(results.count(), 1);
  // The section of a square is a polyline, whereas the intersection with a wall at the same place
  // gives a line.
  EXPECT_NEAR(lengthOf(results.at<VxDbPolyline>(0)), 10, 1e-9);
  EXPECT_EQ(surface->sectionWithPlane(VxGePlane({30, 0, 0}, VxGeVector3d::kXAxis), results), Velt::NoInterference);
}

TEST_F(SurfaceCombining, AnImprintDividesTheFace)
{
  const SurfacePtr surface = square();
  VxDbLine diagonal({0, 0, 0}, {10, 10, 0});
  VxDbPoint nothing;
  // The diagonal splits one face into two triangles. Nothing is removed, so the area stays 100.
  ASSERT_EQ(surface->imprintEntity(&diagonal), 0);
  EXPECT_EQ(shapeOf(*surface).faces, 2);
  EXPECT_NEAR(areaOf(*surface), 100, 1e-6);
  EXPECT_EQ(surface->imprintEntity(nullptr), Velt::InvalidInput);
  EXPECT_EQ(surface->imprintEntity(std::make_unique<VxDbSurface>().get()), Velt::NotApplicable);
}

TEST_F(SurfaceCombining, ThickenedSheets)
{
  // The tube has radius 2 and height 5. One unit outwards gives 5 * pi * (9 - 4) = 25 * pi, and
  // inwards 5 * pi * (4 - 1) = 15 * pi. For the ring, the negative side is the outer one: the
  // cross-section pi * (2.5^2 - 2^2) = 2.25 * pi travels 2 * pi * 6. NURBS forms of the same
  // shapes must give the same volumes.
  const struct
  {
    SurfacePtr surface;
    double thickness, volume;
  } cases[] = {{square(), 1, 100},
               {tube(), 1, 25 * pi},
               {tube(), -1, 15 * pi},
               {nurbsOf(tube()), 1, 25 * pi},
               {nurbsOf(tube()), -1, 15 * pi},
               {ring(), -0.5, 2 * pi * 6 * pi * 2.25},
               {nurbsOf(ring()), -0.5, 2 * pi * 6 * pi * 2.25}};
  for (const auto& one : cases)
  {
    VxDb3dSolid* solid = nullptr;
    ASSERT_EQ(one.surface->thicken(one.thickness, false, solid), 0);
    const SolidPtr owner(solid);
    EXPECT_NEAR(shapeOf(*solid).volume, one.volume, 1e-3);
  }
}

// At a corner, the volume that is missing on one side is added on the other.
TEST_F(SurfaceCombining, SheetsWithCornersAreThickenedOnBothSides)
{
  VxDbPolyline low, high;
  // Each tuple holds x, y and the bulge. The upper outline is 1.3 times as large but has the same
  // bulges, because a bulge describes the angle of an arc and not its size.
  for (const auto& [x, y, bulge] : {std::tuple{0., 0., 0.5}, {2., 1., 0.}, {1., 3., -0.3}, {3., 4., 0.}})
  {
    low.addVertexAt(low.numVerts(), {x, y}, bulge);
    high.addVertexAt(high.numVerts(), {1.3 * x, 1.3 * y}, bulge);
  }
  ASSERT_EQ(high.setElevation(5), 0);
  VxDbLoftedSurface surface;
  VxDbLoftOptions options;
  ASSERT_EQ(surface.createLoftedSurface(listOf(low, high), VxArray<VxDbEntity*>(), nullptr, options), 0);
  double volume = 0;
  for (const double thickness : {0.2, -0.2})
  {
    VxDb3dSolid* solid = nullptr;
    ASSERT_EQ(surface.thicken(thickness, false, solid), 0);
    // The temporary owner deletes the solid at the end of the statement, after its volume was
    // read.
    volume += shapeOf(*SolidPtr(solid)).volume;
  }
  // The thicknesses 0.2 and 0.2 add up to 0.4. The surface is curved and has corners, so the sum
  // is only expected to agree within 1 %.
  EXPECT_NEAR(volume, 0.4 * areaOf(surface), 0.01 * volume);
}

TEST_F(SurfaceCombining, OvalPipesAreThickenedHoweverTheyStand)
{
  for (const double angle : {0., 1.2})
  {
    SCOPED_TRACE(angle);
    VxDbEllipse outline({20, 5, 0}, VxGeVector3d::kZAxis, {6, 0, 0}, 0.5);
    // Turns the ellipse about a slanted axis, so that the pipe is aligned with none of the
    // coordinate axes. The angle 0 leaves it upright for comparison.
    ASSERT_EQ(outline.transformBy(VxGeMatrix3d::rotation(angle, VxGeVector3d(1, 2, 3).normal())), 0);
    VxDbExtrudedSurface pipe;
    VxDbSweepOptions options;
    // The normal is read after the rotation, which keeps the direction of the extrusion
    // perpendicular to the ellipse.
    ASSERT_EQ(pipe.createExtrudedSurface(&outline, outline.normal() * 10, options), 0);
    expectBothSides(pipe);
  }
}

// The sides of an area with a hole are two pipes, one within the other. If they are thickened towards each other, they
// overlap earlier than in the other direction.
TEST_F(SurfaceCombining, PipesWithinEachOtherAreThickenedTogether)
{
  const auto areaIn = [](VxDbEntity&& outline) {
    VxArray<VxDbRegion*> areas;
    EXPECT_EQ(VxDbRegion::createFromCurves(listOf(outline), areas), 0);
    // The caller takes over the region. Each outline bounds just one area, so the first entry is
    // the one wanted.
    return std::unique_ptr<VxDbRegion>(areas[0]);
  };
  const VxGePoint3d middle(20, 5, 0);
  const auto area = areaIn(VxDbEllipse(middle, VxGeVector3d::kZAxis, {6, 0, 0}, 0.8)),
             hole = areaIn(VxDbCircle(middle, VxGeVector3d::kZAxis, 2));
  ASSERT_EQ(area->booleanOper(VxDb::kBoolSubtract, hole.get()), 0);
  VxDbExtrudedSurface pipes;
  VxDbSweepOptions options;
  // Each loop of the area becomes a pipe, and one surface holds both.
  ASSERT_EQ(pipes.createExtrudedSurface(area.get(), {0, 0, 10}, options), 0);
  expectBothSides(pipes);
  VxDb3dSolid* solid = nullptr;
  // The ellipse has half axes of 6 and 4.8, the hole a radius of 2, so the gap is 2.8 at its
  // narrowest. Two layers of 1.5 towards each other need 3 and overlap. In the other direction
  // they grow apart, and the hole still has a radius of 0.5. The 0.5 used above fits either way.
  EXPECT_EQ(pipes.thicken(1.5, false, solid), Velt::KernelFailure);
  EXPECT_EQ(pipes.thicken(-1.5, false, solid), 0);
  const SolidPtr owner(solid);
}

TEST_F(SurfaceCombining, Regions)
{
  Results regions;
  ASSERT_EQ(square()->convertToRegion(regions), 0);
  ASSERT_EQ(regions.count(), 1);
  double area = 0;
  ASSERT_TRUE(regions.at<VxDbRegion>(0));
  EXPECT_EQ(regions.at<VxDbRegion>(0)->getArea(area), 0);
  EXPECT_NEAR(area, 100, 1e-6);
  regions.clear();
  // A tube lies in no plane, so it cannot become a region.
  EXPECT_EQ(tube()->convertToRegion(regions), Velt::NotPlanar);
}

TEST_F(SurfaceCombining, ACurveIsProjected)
{
  VxDbCircle circle({5, 5, 7}, VxGeVector3d::kZAxis, 2);
  Results results;
  ASSERT_EQ(square()->projectOnToSurface(&circle, -VxGeVector3d::kZAxis, results), 0);
  ASSERT_TRUE(results.at<VxDbCircle>(0));
  // The circle is parallel to the square, so its projection remains a circle and only drops from z
  // = 7 to 0.
  EXPECT_TRUE(results.at<VxDbCircle>(0)->center().isEqualTo({5, 5, 0}));
}

// A surface gets the current colour only if the union succeeds.
TEST_F(SurfaceCombining, ARefusalLeavesTheColour)
{
  VxDbDatabase drawing;
  drawing.header()->setCecolor(VxCmColor(VxCmEntityColor::fromIndex(3)));
  VxDbSurface* const surface = square().release();
  surface->setColorIndex(1);
  const VxDbObjectPointer<VxDbSurface> posted(post(drawing, surface), VxDb::kForWrite);
  VxDbSurface* made = nullptr;
  // Subtracting an equal square would leave nothing. The operation is refused, and the surface
  // keeps its own colour 1 instead of taking the current colour 3.
  EXPECT_EQ(posted->subtractSurface(square().get(), made), Velt::NotApplicable);
  EXPECT_EQ(posted->colorIndex(), 1);
  EXPECT_EQ(posted->unionWith(square(5).get(), made), 0);
  EXPECT_EQ(posted->colorIndex(), 3);
}

// A surface with colour 5 is cut, extended or combined with one of colour 3 while the current colour is 1.
TEST_F(SurfaceCombining, ResultsHaveTheColoursOfWhatTheyAreMadeOf)
{
  using Made = VxDbSurface*;
  const struct
  {
    // A function and not a surface, so that each row makes its own and can give it away to its
    // drawing.
    SurfacePtr (*make)();
    std::function<Velt::ErrorStatus(VxDbSurface& surface, const VxDbSurface& other, Made& first, Made& second)> change;
    // A set, because several faces or surfaces may show the same colour. The current colour 1
    // occurs in no row, so a result that took it would be noticed.
    std::set<int> colors;
  } cases[] = {{[] { return square(); },
                [](auto& one, auto&, Made& first, Made& second) {
                  return one.splitByPlane(VxGePlane({5, 0, 0}, VxGeVector3d::kXAxis), first, second);
                },
                {5}},
               {[] { return ring(); },   // stays, and both halves are new surfaces
                [](auto& one, auto&, Made& first, Made& second) {
                  return one.splitByPlane(VxGePlane({}, VxGeVector3d::kZAxis), first, second);
                },
                {5}},
               {[] { return square(); },
                [](auto& one, auto& other, Made& made, Made&) { return one.unionWith(&other, made); },
                {3, 5}},
               {[] { return square(); },
                [](auto& one, auto&, Made&, Made&) {
                  VxArray<VxDbFullSubentPath> edge;
                  // The edge is addressed by the identifier of its surface, so the surface has to
                  // be in the drawing before the change is called.
                  edge.append(VxDbFullSubentPath(one.objectId(), VxDb::kEdgeSubentType, 1));
                  return one.extendEdges(edge, 3, VxDbSurface::kNewSurface, false);
                },
                {5}}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    WorkingDrawing working;
    working.drawing.header()->setCecolor(VxCmColor::fromIndex(1));
    // Never added to the drawing. Its colour 3 can be found there only if a union has carried it
    // over.
    const SurfacePtr other = wall(5);
    other->setColorIndex(3);
    Made first = nullptr, second = nullptr;
    {
      const VxDbObjectPointer<VxDbSurface> surface(post(working.drawing, one.make().release()), VxDb::kForWrite);
      surface->setColorIndex(5);
      ASSERT_EQ(one.change(*surface.object(), *other, first, second), 0);
    }
    // New surfaces must be in the drawing too, because the walk below sees nothing else. Pointers
    // that a row does not use stay null.
    for (const Made made : {first, second})
      if (made)
        post(working.drawing, made);
    std::set<int> colors;
    for (VxDbHandleTableIterator walk(&working.drawing); !walk.done(); walk.step())
      if (const VxDbObjectPointer<VxDbSurface> surface(walk.id()); surface)
        colors.merge(colorsShown(*surface.object()));
    EXPECT_EQ(colors, one.colors);
  }
}

TEST_F(SurfaceCombining, ABooleanEndsTheActionsOfASurfaceThatItReplaces)
{
  VxDbDatabase drawing;
  Results results;
  VxDbSurface* made = nullptr;
  // The first two rows only read the surface, and the third one fails. Only the last one replaces
  // the body of the surface, so only there must the link to the action end.
  const struct
  {
    const char* name;
    std::function<int(VxDbSurface&)> use;
    int status;
    bool ends;
  } rows[] = {
    {"section", [&](auto& s) { return s.sectionWithPlane({{5, 0, 0}, VxGeVector3d::kXAxis}, results); }, 0, false},
    {"curves of intersection", [&](auto& s) { return s.intersectWithSurface(ring().get(), results); }, 0, false},
    {"nothing left", [&](auto& s) { return s.subtractSurface(square().get(), made); }, Velt::NotApplicable, false},
    {"subtraction", [&](auto& s) { return s.subtractSurface(square(5).get(), made); }, 0, true},
  };
  for (const auto& row : rows)
  {
    SCOPED_TRACE(row.name);
    const VxDbObjectId id = post(drawing, square().release());
    VxDbObjectId action, body, dependency;
    // Gives the surface an action that counts as its origin. The dependency made next is attached
    // to the surface and ties the two together.
    VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(VxDbAssocParamBasedActionBody::desc(), id, action,
                                                                    body);
    VxDbObjectPointer<VxDbAssocActionBody>(body, VxDb::kForWrite)
      ->addDependency(nullptr, nullptr, false, true, 0, dependency);
    VxDbObjectPointer<VxDbAssocDependency>(dependency, VxDb::kForWrite)->attachToObject(id);
    const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
    EXPECT_EQ(row.use(*surface.object()), row.status);
    // Either the link is gone completely or it still names the very body made above.
    EXPECT_EQ(surface->creationActionBodyId(), row.ends ? VxDbObjectId::kNull : body);
  }
}
