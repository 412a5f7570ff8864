// Tests of converting other entities to surfaces.
#include "surfaces/surfaceFromEntity.h"

#include "dbFaces.h"
#include "region/dbRegion.h"
#include "surfaceShapes.h"

#include "surfaces/sweeps/dbExtrudedSurface.h"

namespace {

using SurfacesFromEntities = DrawnSolids;

// The surface can be null even if the status is 0, as for a point, so tests must look at both.
struct Made
{
  Velt::ErrorStatus status;
  SurfacePtr surface;
};

Made surfaceOf(const VxDbEntity& entity)
{
  VxDbSurface* surface = nullptr;
  const Velt::ErrorStatus status = VxDbSurface::createFrom(&entity, surface);
  return {status, SurfacePtr(surface)};
}

// Returns -1 if there is no surface or if it is not a plane surface. No area is negative, so the
// comparison in the test then fails.
double planeArea(const VxDbEntity& entity)
{
  const Made made = surfaceOf(entity);
  EXPECT_EQ(made.status, 0);
  return made.surface && made.surface->isA() == VxDbPlaneSurface::desc() ? areaOf(*made.surface) : -1;
}

}   // namespace

TEST_F(SurfacesFromEntities, Curves)
{
  VxDbCircle circle({}, VxGeVector3d::kZAxis, 2);
  EXPECT_NEAR(planeArea(circle), 4 * pi, 1e-6);
  // With a thickness the circle becomes a wall of 2 pi * 2 * 1 = 4 pi. This equals the area of the
  // disk above, so only the class tells the two results apart.
  circle.setThickness(1);
  VxDbLine line({}, {3, 0, 0});
  EXPECT_EQ(surfaceOf(line).status, Velt::InvalidInput);
  // The sign gives only the direction of the extrusion: the area is 3 * 2 = 6.
  line.setThickness(-2);
  // The outline of the trace is a rectangle of 4 by 1 with a perimeter of 10, so the walls have 10
  // * 3 = 30. Top and bottom are not covered.
  VxDbTrace trace({0, 0, 0}, {0, 1, 0}, {4, 0, 0}, {4, 1, 0});
  trace.setThickness(3);
  for (const auto& [entity, area] : {std::pair<VxDbEntity*, double>{&circle, 4 * pi}, {&line, 6}, {&trace, 30}})
  {
    const Made wall = surfaceOf(*entity);
    ASSERT_EQ(wall.status, 0);
    EXPECT_EQ(wall.surface->isA(), VxDbExtrudedSurface::desc());
    EXPECT_NEAR(areaOf(*wall.surface), area, 1e-6);
  }
  EXPECT_EQ(surfaceOf(VxDbArc({}, 2, 0, 1)).status, Velt::InvalidInput);
}

TEST_F(SurfacesFromEntities, Bodies)
{
  const VxDbCircle inner({5, 5, 0}, VxGeVector3d::kZAxis, 2), outer({5, 5, 0}, VxGeVector3d::kZAxis, 4);
  VxArray<VxDbEntity*> curves;
  curves.append(const_cast<VxDbCircle*>(&outer));
  curves.append(const_cast<VxDbCircle*>(&inner));
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  ASSERT_EQ(regions.length(), 2);
  const std::unique_ptr<VxDbRegion> one(regions[0]), other(regions[1]);
  double areas[2] = {};
  one->getArea(areas[0]);
  other->getArea(areas[1]);
  // The test does not rely on the order of the regions, so the larger one is found by its area.
  // Subtracting the smaller leaves a ring of 16 pi - 4 pi = 12 pi.
  VxDbRegion &large = areas[0] > areas[1] ? *one : *other, &small = areas[0] > areas[1] ? *other : *one;
  ASSERT_EQ(large.booleanOper(VxDb::kBoolSubtract, &small), 0);
  EXPECT_NEAR(planeArea(large), 12 * pi, 1e-6);

  VxDb3dSolid cube;
  ASSERT_EQ(cube.createBox(10, 10, 10), 0);
  const Made sides = surfaceOf(cube);
  ASSERT_EQ(sides.status, 0);
  EXPECT_EQ(sides.surface->isA(), VxDbSurface::desc());
  EXPECT_NEAR(areaOf(*sides.surface), 600, 1e-6);
  EXPECT_EQ(shapeOf(*sides.surface).faces, 6);
}

TEST_F(SurfacesFromEntities, FlatFaces)
{
  // A solid and a trace take their corners in zigzag order, with the last two exchanged, while a
  // face takes them around the outline. All three calls describe the same square.
  EXPECT_NEAR(planeArea(VxDbSolid({0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, 0})), 4, 1e-6);
  EXPECT_NEAR(planeArea(VxDbTrace({0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, 0})), 4, 1e-6);
  EXPECT_NEAR(planeArea(VxDbFace({0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0})), 4, 1e-6);
  // A repeated last corner makes a triangle, with half the area of the square.
  EXPECT_NEAR(planeArea(VxDbFace({0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {2, 2, 0})), 2, 1e-6);
  // The vertices are in an order in which the outline intersects itself.
  EXPECT_NEAR(planeArea(VxDbSolid({0, 0, 0}, {0, 2, 0}, {2, 2, 0}, {2, 0, 0})), 2, 1e-6);
  // The outline is a bow tie of two triangles that meet at (1, 1), each with an area of 1.
  EXPECT_NEAR(planeArea(VxDbSolid({0, 0, 0}, {2, 2, 0}, {0, 2, 0}, {2, 0, 0})), 2, 1e-6);
  // A face covers more than the bow tie: its two triangles have an area of 2 each and share 1,
  // which leaves 3.
  EXPECT_NEAR(planeArea(VxDbFace({0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0})), 3, 1e-6);
  EXPECT_NEAR(planeArea(VxDbFace({0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, 0})), 3, 1e-6);

  // One corner is raised, so the face is split along the diagonal from the first to the third
  // corner. Each triangle has an area of sqrt(5); the other diagonal would give about 4.449 in
  // total.
  const Made bent = surfaceOf(VxDbFace({0, 0, 0}, {2, 0, 0}, {2, 2, 1}, {0, 2, 0}));
  ASSERT_EQ(bent.status, 0);
  EXPECT_NEAR(areaOf(*bent.surface), 4.4721360, 1e-6);
  EXPECT_EQ(shapeOf(*bent.surface).faces, 2);
}

TEST_F(SurfacesFromEntities, NothingToCover)
{
  EXPECT_EQ(surfaceOf(VxDbSolid({0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0})).status, Velt::Degenerate);
  EXPECT_EQ(surfaceOf(VxDbFace({0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 0, 0})).status, Velt::Degenerate);
  // A point is no error, but there is nothing to cover: the status is 0 and the surface stays
  // null.
  const Made none = surfaceOf(VxDbPoint({1, 2, 3}));
  EXPECT_EQ(none.status, 0);
  EXPECT_FALSE(none.surface);
  VxDbSurface* surface = nullptr;
  EXPECT_EQ(VxDbSurface::createFrom(nullptr, surface), Velt::InvalidInput);
  // Repeated points count once. Two different points span no plane, but the three that remain in
  // the next call do.
  EXPECT_TRUE(vxedIsDegeneratePlanarFace(pointsOf({{0, 0, 0}, {0, 0, 0}, {1, 0, 0}})));
  EXPECT_FALSE(vxedIsDegeneratePlanarFace(pointsOf({{0, 0, 0}, {0, 0, 0}, {1, 0, 0}, {0, 1, 0}})));
}
