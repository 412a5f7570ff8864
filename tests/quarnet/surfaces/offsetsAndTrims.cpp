// Tests of offset and extended surfaces, and of trims by a selected point.
#include "drawnSurfaces.h"
#include "nurbShapes.h"

#include "assocManager.h"
#include "dbCurves.h"
#include "dbHeader.h"
#include "region/dbRegion.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/fromSurfaces/offsetSurfaces.h"
#include "surfaces/fromSurfaces/pickTrim.h"
#include "throughFile.h"

namespace {

using Ids = VxArray<VxDbObjectId>;
const Ids none;

}   // namespace

TEST_F(SurfacesFromSurfaces, Offsets)
{
  const struct
  {
    SurfacePtr surface;
    double distance;
    Velt::ErrorStatus status;
    double area;
  } cases[] = {
    {tube(), 1, Velt::Ok, 30 * pi},         {tube(), -1, Velt::Ok, 10 * pi},    {square(), 0.5, Velt::Ok, 100},
    {tube(), -2.5, Velt::KernelFailure, 0}, {tube(), 0, Velt::InvalidInput, 0}, {nurbsOf(tube()), 1, Velt::Ok, 30 * pi},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    one.surface->setColorIndex(3);
    one.surface->setUIsolineDensity(7);
    one.surface->setVIsolineDensity(9);
    VxDbSurface* made = nullptr;
    ASSERT_EQ(vxdbCreateOffsetSurface(one.surface.get(), one.distance, made, false, nullptr), one.status);
    const SurfacePtr offset(made);
    ASSERT_EQ(offset != nullptr, !one.status);
    if (!offset)
      continue;
    EXPECT_NEAR(areaOf(*offset), one.area, 1e-6);
    EXPECT_EQ(offset->colorIndex(), 3);
    EXPECT_EQ(offset->uIsolineDensity(), 7);
    EXPECT_EQ(offset->vIsolineDensity(), 9);
    EXPECT_EQ(vxdbCreateOffsetSurface(one.surface.get(), 1, made, false, nullptr), Velt::InvalidInput)
      << "the output is in use";
    EXPECT_EQ(made, offset.get());
  }
}

TEST_F(SurfacesFromSurfaces, OffsetsOfSeveralKeepTheirPlaces)
{
  const SurfacePtr first = square(), narrow = tube(), last = square(20);
  Results offsets;
  ASSERT_EQ(vxdbCreateOffsetSurfaces(listOf({first.get(), narrow.get(), last.get()}), -2.5, offsets, false, nullptr),
            0);
  ASSERT_EQ(offsets.count(), 3);
  EXPECT_NE(offsets.at<VxDbSurface>(0), nullptr);
  EXPECT_EQ(static_cast<VxArray<VxDbEntity*>&>(offsets)[1], nullptr);
  VxDbExtents box;
  ASSERT_EQ(offsets.at<VxDbSurface>(2)->getGeomExtents(box), 0);
  EXPECT_NEAR(box.minPoint().x, 20, 1e-5);
  EXPECT_NEAR(box.minPoint().z, -2.5, 1e-5);
  offsets.clear();
  EXPECT_EQ(vxdbCreateOffsetSurfaces(listOf<VxDbSurface*>({first.get(), nullptr}), 1, offsets, false, nullptr),
            Velt::InvalidInput);
}

TEST_F(SurfacesFromSurfaces, OffsetCreators)
{
  VxDbEntity* made = nullptr;
  Results regions;
  ASSERT_EQ(square()->convertToRegion(regions), 0);
  ASSERT_EQ(VxDbSurface::createOffsetSurface(regions.at<VxDbRegion>(0), 1, made), 0);
  const SurfacePtr free(VxDbSurface::cast(made));
  ASSERT_TRUE(free);
  EXPECT_NEAR(areaOf(*free), 100, 1e-6);
  EXPECT_FALSE(regions.at<VxDbRegion>(0)->isNull());
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  EXPECT_EQ(VxDbSurface::createOffsetSurface(&line, 1, made), Velt::InvalidInput);
  EXPECT_EQ(made, nullptr);

  VxDbObjectId posted;
  const SurfacePtr pipe = tube();
  ASSERT_EQ(VxDbSurface::createOffsetSurface(pipe.get(), 1, false, posted), 0);
  EXPECT_NEAR(areaAt(posted), 30 * pi, 1e-6);
  for (const bool asText : {false, true})
  {
    const VxString path = file(asText ? "offset.dxf" : "offset.dwg");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing(), path, asText, read), 0);
    EXPECT_NEAR(areaAt(counterpart(read, posted)), 30 * pi, 1e-6);
  }
}

TEST_F(SurfacesFromSurfaces, ExtensionCreators)
{
  const VxDbObjectId source = add(square());
  const VxArray<VxDbSubentId> edge = listOf({VxDbSubentId(VxDb::kEdgeSubentType, 1)});
  for (const VxDbSurface::EdgeExtensionType option : {VxDbSurface::kExtendEdge, VxDbSurface::kNewSurface})
  {
    VxDbObjectId extension;
    ASSERT_EQ(VxDbSurface::createExtendSurface(source, edge, 3, option, false, extension), 0);
    EXPECT_NEAR(areaAt(extension), 30, 1e-6);
    EXPECT_NEAR(areaAt(source), 100, 1e-6);
  }
  VxDbObjectId none;
  EXPECT_NE(
    VxDbSurface::createExtendSurface(source, listOf({VxDbSubentId(2, 99)}), 3, VxDbSurface::kNewSurface, false, none),
    0);
  EXPECT_TRUE(none.isNull());
}

// Trims a square of side 10. The piece that contains the selected point must remain.
TEST_F(SurfacesFromSurfaces, TrimsKeepThePickedPiece)
{
  const VxGeVector3d down = -VxGeVector3d::kZAxis;
  const VxGeVector3d aslant(1, 0, -1);
  const VxDbObjectId circle = addCircle({5, 5, 4}, 2), outside = addCircle({-2, 8, 4}, 0.5), crossing = add(wall(3));
  const double disk = 4 * pi;
  const struct
  {
    Ids tools, curves;
    VxGePoint3d pick;
    double area;
  } cases[] = {
    {none, listOf({circle}), {5, 5, 0}, disk},
    {none, listOf({circle}), {1, 1, 0}, 100 - disk},
    {none, listOf({circle, outside}), {1, 1, 0}, 100 - disk - pi / 4},
    {listOf({crossing}), none, {1, 1, 0}, 30},
    {listOf({crossing}), none, {9, 1, 0}, 70},
    {listOf({crossing}), listOf({circle}), {9, 1, 0}, 70 - disk},
    {listOf({crossing}), none, {20, 1, 0}, 100},
  };
  for (const auto& one : cases)
    for (const bool associative : {false, true})
    {
      SCOPED_TRACE(&one - cases);
      const VxDbObjectId surface = add(square());
      VxArray<VxGeVector3d> projections;
      for (const VxDbObjectId& curve : one.curves)
        projections.append(curve == outside ? aslant : down);
      vxdbBeginUndoGroup(&drawing());
      EXPECT_EQ(
        VxDbSurface::trimSurface(surface, one.tools, one.curves, projections, one.pick, down, false, associative), 0);
      vxdbEndUndoGroup(&drawing());
      EXPECT_NEAR(areaAt(surface), one.area, 1e-6);
      if (one.area < 100)
        vxdbUndo(&drawing());
      EXPECT_NEAR(areaAt(surface), 100, 1e-6);
    }
}

TEST_F(SurfacesFromSurfaces, TrimsChooseAmongTheBlanks)
{
  const VxGeVector3d down = -VxGeVector3d::kZAxis;
  Results regions;
  ASSERT_EQ(square(20)->convertToRegion(regions), 0);
  auto* const region = static_cast<VxDbRegion*>(regions.at<VxDbRegion>(0)->clone());
  const Ids blanks = listOf({add(square()), post(drawing(), region)});
  const Ids curves = listOf({addCircle({25, 5, 4}, 2)});
  ASSERT_EQ(vxdbTrimSurfaceByPickPoint(blanks, none, curves, listOf({listOf({blanks[1]})}), listOf({down}), {25, 5, 1},
                                       down, false, false),
            0);
  EXPECT_NEAR(areaAt(blanks[0]), 100, 1e-6);
  double area = 0;
  const VxDbObjectPointer<VxDbRegion> trimmed(blanks[1]);
  ASSERT_EQ(trimmed->getArea(area), 0);
  EXPECT_NEAR(area, 4 * pi, 1e-6);
}

// A refused trim must leave no object open or locked, so that each can be erased.
TEST_F(SurfacesFromSurfaces, TrimRefusals)
{
  const VxGeVector3d down = -VxGeVector3d::kZAxis;
  const VxDbObjectId surface = add(square()), circle = addCircle({5, 5, 4}, 2), solid = postBox(drawing(), 1);
  const struct
  {
    Ids blanks, tools, curves;
    int projections;
  } cases[] = {
    {listOf({surface}), none, listOf({circle, circle}), 1},
    {listOf({surface, solid}), none, listOf({circle}), 1},
    {listOf({surface}), listOf({solid}), none, 0},
    {listOf({surface}), none, listOf({surface}), 1},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxArray<VxGeVector3d> projections;
    for (int i = 0; i < one.projections; ++i)
      projections.append(down);
    VxArray<Ids> blanksOfCurves;
    blanksOfCurves.setLogicalLength(one.curves.length());
    EXPECT_EQ(vxdbTrimSurfaceByPickPoint(one.blanks, one.tools, one.curves, blanksOfCurves, projections, {5, 5, 0},
                                         down, false, false),
              Velt::InvalidInput);
  }
  for (const VxDbObjectId& id : {surface, circle, solid})
  {
    VxDbObjectPointer<VxDbEntity> entity(id);
    EXPECT_FALSE(entity->isWriteEnabled());
    EXPECT_EQ(entity.upgrade(), 0);
  }
  EXPECT_NEAR(areaAt(surface), 100, 1e-6);
}

TEST_F(SurfacesFromSurfaces, TrimRecordsHoldTheirTool)
{
  const VxDbObjectId circle = addCircle({5, 5, 4}, 2);
  VxDbSurfaceTrimInfo trim;
  EXPECT_EQ(trim.toolBody(), nullptr);
  trim.setTrimInfo(VxDbCompoundObjectId(circle), VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepOtherSide);
  ENTITY* const wire = trim.toolBody();
  ASSERT_NE(wire, nullptr);
  const VxDbSurfaceTrimInfo copy(trim);
  trim.setToolBodyId(VxDbCompoundObjectId(add(wall(3))));
  EXPECT_EQ(copy.toolBody(), wire) << "lives on in the copy";
  EXPECT_EQ(trim.toolBody(), nullptr) << "a surface is no curve";
  EXPECT_EQ(copy.relation(), VxDbSurfaceTrimInfo::kKeepOtherSide);

  trim.setTrimInfo(wire, VxDbSurfaceTrimInfo::kKeepNormalSide, VxDbSubentId(1, 2));
  EXPECT_TRUE(trim.toolBodyId().isEmpty());
  EXPECT_EQ(trim.toolBody(), wire);
  EXPECT_FALSE(trim.isCurve());
}
