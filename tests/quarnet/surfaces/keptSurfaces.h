// Checks of surfaces that keep how they were made.
#pragma once

#include "surfaceShapes.h"

#include "geEntities.h"
#include "throughFile.h"

// Checks that the surface keeps its area when it is moved, mirrored, saved in both formats, undone and copied, and that
// it is then rebuilt where it is.
template<class Surface, class Change>
void expectKeptAndRebuilt(std::unique_ptr<Surface> made, const VxString& path, Change change, double areaAfterwards)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  const double area = areaOf(*made);
  ASSERT_EQ(made->transformBy(VxGeMatrix3d::mirroring(VxGePlane({7, 0, 0}, {1, 0, 0}))), 0);
  const VxDbObjectId id = post(drawing, made.release());
  const auto expectToRebuild = [&](Surface& surface) {
    VxDbExtents before, after;
    EXPECT_NEAR(areaOf(surface), area, 1e-6);
    EXPECT_EQ(surface.getGeomExtents(before), 0);
    EXPECT_EQ(change(surface), 0);
    EXPECT_NEAR(areaOf(surface), areaAfterwards, 1e-6);
    EXPECT_EQ(surface.getGeomExtents(after), 0);
    EXPECT_TRUE(VxGeBoundBlock3d(before.minPoint(), before.maxPoint()).isOn(after.minPoint(), VxGeTol(1e-3)));
    EXPECT_TRUE(VxGeBoundBlock3d(before.minPoint(), before.maxPoint()).isOn(after.maxPoint(), VxGeTol(1e-3)));
  };
  for (const bool asText : {false, true})
  {
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    const VxDbObjectPointer<Surface> surface(counterpart(read, id), VxDb::kForWrite);
    ASSERT_TRUE(surface) << asText;
    expectToRebuild(*surface.object());
  }
  {
    const VxDbObjectPointer<Surface> surface(id, VxDb::kForWrite);
    EXPECT_EQ(change(*surface.object()), 0);
  }
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  const VxDbObjectPointer<Surface> surface(id);
  const std::unique_ptr<VxRxObject> copy(surface->clone());
  expectToRebuild(*Surface::cast(copy.get()));
  EXPECT_NEAR(areaOf(*surface.object()), area, 1e-6) << "the copy has a profile of its own";
}
