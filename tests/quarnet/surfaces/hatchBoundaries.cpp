// Tests of the surface within the boundary of a hatch, and of offsets of the boundary to both sides.
#include "surfaces/hatchBoundaries.h"

#include "dbCurves.h"
#include "dbHatch.h"
#include "geCurve.h"
#include "surfaceShapes.h"

using HatchBoundaries = DrawnSolids;

TEST_F(HatchBoundaries, SurfaceAndBand)
{
  VxDbDatabase drawing;
  auto* const hatch = new VxDbHatch;
  VxArray<void*> edges;
  VxArray<int> types;
  // The lists of edges and types are parallel, so each edge needs its type at the same index. One
  // full circle closes the loop by itself.
  edges.append(new VxGeCircArc3d({1, 2, 0}, VxGeVector3d::kZAxis, 5));
  types.append(VxDbHatch::kCircArc);
  ASSERT_EQ(hatch->appendLoop(VxDbHatch::kExternal, edges, types), 0);
  const VxDbObjectId id = post(drawing, hatch);

  VxDbPlaneSurface* made = nullptr;
  ASSERT_EQ(vxdbiMakePlanarSurfaceFromHatchOuterBoundary(id, made), 0);
  const std::unique_ptr<VxDbPlaneSurface> surface(made);
  ASSERT_TRUE(made);
  EXPECT_NEAR(areaOf(*made), 25 * pi, 1e-6);

  VxDbEntity *outer = nullptr, *inner = nullptr;
  // The distance of 2 is the width of the whole band, so each circle is 1 away from the boundary:
  // 5 + 1 = 6 outside and 5 - 1 = 4 inside. Both entities belong to the caller.
  ASSERT_EQ(vxdbiMakeOffsetEdgesEntityFromHatchBoundary(id, 2, outer, inner), 0);
  const std::unique_ptr<VxDbEntity> first(outer), second(inner);
  ASSERT_TRUE(VxDbCircle::cast(outer) && VxDbCircle::cast(inner));
  EXPECT_NEAR(VxDbCircle::cast(outer)->radius(), 6, 1e-9);
  EXPECT_NEAR(VxDbCircle::cast(inner)->radius(), 4, 1e-9);
}
