// Tests of surfaces made from edges of entities in blocks. They must be where the block reference shows the edges, and
// follow the reference.
#include "../modelledSolids.h"
#include "edgeRefs.h"
#include "surfaceShapes.h"

#include "dbBlockReference.h"
#include "dbCurves.h"
#include "dbSymbolTables.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

#include <functional>

namespace {

using InsideBlocks = InWorkingDrawing;
using LoftProfiles = VxArray<VxDbLoftProfile*>;

}   // namespace

TEST_F(InsideBlocks, EdgesOfACube)
{
  auto* const block = new VxDbBlockTableRecord;
  block->setName(L"Cube");
  VxDbObjectId blockId, cubeId;
  ASSERT_EQ(VxDbObjectPointer<VxDbBlockTable>(drawing().blockTableId(), VxDb::kForWrite)->add(block, blockId), 0);
  // The cube is added while the new block is still open. The block is closed before the reference
  // to it is made.
  ASSERT_EQ(block->appendVxDbEntity(cubeId, box(10, 10, 10).release()), 0);
  block->close();
  const VxDbObjectId reference = post(drawing(), new VxDbBlockReference({100, 0, 0}, blockId));

  VxArray<VxDbEdgeRef> rim;   // edges of the top face
  // These points are in the coordinates of the block, because the edges are looked up in the cube
  // itself. The path then names the reference before the cube, which puts the edges around x = 100
  // in the drawing.
  for (const VxGePoint3d& middle : {VxGePoint3d(0, 5, 5), {5, 0, 5}, {0, -5, 5}, {-5, 0, 5}})
    rim.append(
      VxDbEdgeRef(VxDbFullSubentPath(listOf({reference, cubeId}), edgeAt<VxDb3dSolid>(cubeId, middle).subentId())));
  const VxDbPathRef edge(listOf({rim[0]}));
  // The line is 10 above the first edge of the rim, which runs from (95, 5, 5) to (105, 5, 5). The
  // loft between them has an area of 10 * 10 = 100.
  const VxDbObjectId line = post(drawing(), new VxDbLine({95, 5, 15}, {105, 5, 15}));
  VxDbSweepOptions sweep;
  VxDbLoftOptions loft;
  const struct
  {
    const char* name;
    std::function<Velt::ErrorStatus(bool, VxDbObjectId&)> create;
    // The second area is expected after the reference has moved up by 3. The line stays at height
    // 15 and the edge rises from 5 to 8, so the loft shrinks to 10 * 7 = 70, while the others keep
    // their size.
    double area, areaAfterwards;
  } cases[] = {{"extruded",
                [&](bool follows, VxDbObjectId& id) {
                  VxDb3dProfile profile(edge);
                  return VxDbSurface::createExtrudedSurface(&profile, {0, 0, 5}, sweep, follows, id);
                },
                50, 50},
               {"lofted",
                [&](bool follows, VxDbObjectId& id) {
                  VxDbLoftProfile low(edge), high(pathRef({line, VxDbSubentId()}));
                  low.setContinuity(0);
                  const LoftProfiles sections = listOf({&low, &high});
                  return VxDbSurface::createLoftedSurface(sections, LoftProfiles(), nullptr, loft, follows, id);
                },
                100, 70},
               {"patch",
                [&](bool follows, VxDbObjectId& id) {
                  return VxDbSurface::createPatchSurface(VxDbPathRef(rim), VxArray<VxDbObjectId>(), 0, 0, follows, id);
                },
                100, 100}};
  // Each change has an undo group of its own, so that one undo takes back just this change. The
  // reference is closed again before the group ends.
  const auto edit = [&](const VxGeMatrix3d& matrix) {
    vxdbBeginUndoGroup(&drawing());
    VxDbObjectPointer<VxDbBlockReference>(reference, VxDb::kForWrite)->transformBy(matrix);
    vxdbEndUndoGroup(&drawing());
  };
  // A mirrored cube looks the same, but its edges are in another order.
  for (const bool isMirrored : {false, true})
  {
    // The plane goes through the middle of the cube, so it occupies the same space afterwards.
    // This change is not undone, and all cases of the second round use it.
    if (isMirrored)
      edit(VxGeMatrix3d::mirroring(VxGePlane({100, 0, 0}, VxGeVector3d::kXAxis)));
    for (const auto& one : cases)
    {
      SCOPED_TRACE(one.name);
      VxDbObjectId surface;
      ASSERT_EQ(one.create(true, surface), 0);
      EXPECT_NEAR(areaAt(surface), one.area, 1e-3) << isMirrored;
      // In the coordinates of the block the cube starts at x = -5. A surface made there without
      // regard to the reference would fail here.
      EXPECT_TRUE(extentsOf(surface).minPoint().x > 94.9);
      edit(VxGeMatrix3d::translation({0, 0, 3}));
      EXPECT_NEAR(areaAt(surface), one.areaAfterwards, 1e-3);
      // The lowest part of all three surfaces is at the top edges of the cube, so it must be at 5
      // + 3 = 8.
      EXPECT_NEAR(extentsOf(surface).minPoint().z, 8, 1e-3);
      // Puts the reference back, so that the next case starts at the original height.
      vxdbUndo(&drawing());
    }
  }
}
