// Tests of rounding and chamfering edges of surfaces, and of surfaces that lose their creation data.
#include "../modelledSolids.h"
#include "drawnSurfaces.h"

#include "dbDictionary.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "giRecorder.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/plainSurface.h"
#include "surfaces/surfaceAnalysis.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

namespace {

class EdgeBlends : public SurfacesFromSurfaces
{
protected:
  // Gives chamferEdges the face it asks for besides the edges. The check reports a surface without
  // such a face here, rather than as a puzzling status of the chamfer.
  static VxDbSubentId firstFaceOf(VxDbSurface& surface)
  {
    const VxDbSubentId id(VxDb::kFaceSubentType, 1);
    EXPECT_NE(surface.internalSubentPtr(id), nullptr);
    return id;
  }
};

}   // namespace

TEST_F(EdgeBlends, RoundAndCutOff)
{
  const struct
  {
    double radius, other;   // radius of a fillet; both distances of a chamfer
    Velt::ErrorStatus status;
    // The surface starts with 200 and the edge is 10 long. A fillet of radius 2 takes a strip of 2
    // * 10 from both sides and adds a quarter cylinder of pi * 2 / 2 * 10. The chamfer takes 20 +
    // 10 and adds a strip sqrt(2 * 2 + 1 * 1) wide. A size of 11 does not fit, so the area stays.
    double area;
  } cases[] = {{2, 0, Velt::Ok, 200 - 40 + 10 * pi},
               {2, 1, Velt::Ok, 170 + 10 * std::sqrt(5)},
               {11, 0, Velt::KernelFailure, 200},
               {11, 1, Velt::KernelFailure, 200}};
  for (const auto& one : cases)
    for (const bool associative : {false, true})   // an action makes the edit when it is evaluated
    {
      SCOPED_TRACE(testing::Message() << one.radius << ' ' << one.other << ' ' << associative);
      const VxDbObjectId id = add(squareWithWall());
      {
        const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
        const SubentIds edge = edgesAt(*surface.object(), &innerEdge);
        ASSERT_EQ(edge.count(), 1);
        // A second distance of 0 selects the fillet. Sizes that do not fit must be reported by
        // this call even in the associative case.
        const Velt::ErrorStatus status =
          one.other ? surface->chamferEdges(edge, firstFaceOf(*surface.object()), one.radius, one.other, associative)
                    : surface->filletEdges(edge, one.radius, associative);
        EXPECT_EQ(status, one.status);
      }
      // Nothing evaluates the action in this test, so the associative edit leaves the area at 200.
      EXPECT_NEAR(areaAt(id), associative ? 200 : one.area, 1e-3);
    }
  VxDbSurface empty;
  // A surface without a body is refused before the missing edges or the null face matter.
  EXPECT_EQ(empty.filletEdges(SubentIds(), 1, false), Velt::NoMeshData);
  EXPECT_EQ(empty.chamferEdges(SubentIds(), VxDbSubentId(), 1, 1, true), Velt::NoMeshData);
}

// A floor between two walls, whose edges are rounded with different radii.
TEST_F(EdgeBlends, EachEdgeHasItsOwnRadius)
{
  const SurfacePtr trough = squareWithWall();
  VxDbSurface* apart = nullptr;
  ASSERT_EQ(trough->unionWith(surfaceAround({{10, 0, 0}, {10, 10, 0}, {10, 10, 10}, {10, 0, 10}}).get(), apart), 0);
  const VxGePoint3d otherEdge(10, 5, 0);
  SubentIds edges = edgesAt(*trough, &innerEdge);
  // The order counts, as the radii are matched to the edges by position: the first edge gets 1,
  // the one added here gets 2.
  edges.add(edgesAt(*trough, &otherEdge)[0]);
  EXPECT_EQ(trough->filletEdges(edges, listOf({1.0, 2.0}), listOf({0.0, 0.0}), listOf({0.0, 0.0})), 0);
  // Each edge is 10 long and a radius r takes 20 * r and adds 10 * pi / 2 * r. The radii add up to
  // 3, hence the common factor.
  EXPECT_NEAR(areaOf(*trough), 300 - 20 * 3 + 10 * pi / 2 * 3, 1e-3);
}

namespace {

class PlainSurfaces : public SurfacesFromSurfaces
{
protected:
  // A line of 10 extruded by 10 gives the area of 100 that expectKind looks for, together with the
  // isoline density, wireframe type and colour set here.
  VxDbObjectId addExtruded()
  {
    VxDbLine line({}, {10, 0, 0});
    VxDbSweepOptions options;
    auto surface = std::make_unique<VxDbExtrudedSurface>();
    EXPECT_EQ(surface->createExtrudedSurface(&line, {0, 10, 0}, options), 0);
    surface->setUIsolineDensity(7);
    surface->setWireframeType(VxDbSurface::kIsoparms);
    surface->setColorIndex(3);
    return add(std::move(surface));
  }
};

}   // namespace

// An edit may replace a surface by one of the plain class. This must keep the id and everything that belongs to it, and
// undo must restore the original class.
TEST_F(PlainSurfaces, TakeThePlaceOfOthers)
{
  ASSERT_EQ(regAppName(&drawing(), L"MARK"), 0);
  // The second surface is there for the order of entities: a replacement that was appended at the
  // end would come after it.
  const VxDbObjectId first = addExtruded(), last = add(square(20));
  VxDbObjectId extension;
  {
    const VxDbObjectPointer<VxDbSurface> surface(first, VxDb::kForWrite);
    // These buffers live on the stack and are linked by hand, so they must not be released. The
    // chain returned by xData in expectKind must be.
    resbuf mark(1001, VxString(L"MARK")), value(1070, Int16(7));
    mark.next = &value;
    EXPECT_EQ(surface->setXData(&mark), 0);
    EXPECT_EQ(surface->createExtensionDictionary(), 0);
    extension = surface->extensionDictionary();
  }
  const auto expectKind = [&](const VxRxClass* kind) {
    const VxDbObjectPointer<VxDbSurface> surface(first);
    ASSERT_TRUE(surface);
    EXPECT_EQ(surface->isA(), kind);
    EXPECT_NEAR(areaOf(*surface.object()), 100, 1e-6);
    EXPECT_EQ(surface->uIsolineDensity(), 7);
    EXPECT_EQ(surface->getWireframeType(), VxDbSurface::kIsoparms);
    EXPECT_EQ(surface->colorIndex(), 3);
    EXPECT_EQ(surface->extensionDictionary(), extension);
    resbuf* const mark = surface->xData(L"MARK");
    EXPECT_NE(mark, nullptr);
    vxutRelRb(mark);
  };
  // Lists the ids in the order of the model space. The caller owns the iterator that newIterator
  // creates, hence the unique_ptr.
  const auto order = [&] {
    std::vector<VxDbObjectId> ids;
    const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing().modelSpaceId());
    VxDbBlockTableRecordIterator* found = nullptr;
    EXPECT_EQ(space->newIterator(found), 0);
    const std::unique_ptr<VxDbBlockTableRecordIterator> each(found);
    for (; !each->done(); each->step())
      each->getEntityId(ids.emplace_back());
    return ids;
  };
  const std::vector<VxDbObjectId> before = {first, last};
  EXPECT_EQ(order(), before);
  const VeltInternalServices& services = *(*VxDbHostApplicationServices::getRefPtr())->internalServices();
  const int notices = services.plainSurfaceNotices;
  // The group makes the whole conversion a single step for the undo and redo below.
  vxdbBeginUndoGroup(&drawing());
  ASSERT_EQ(vxdbiConvertToPlainSurface(first), 0);
  vxdbEndUndoGroup(&drawing());
  expectKind(VxDbSurface::desc());
  EXPECT_EQ(order(), before);
  EXPECT_EQ(vxdbiConvertToPlainSurface(first), Velt::WrongKind) << "it is one";
  // The refused second call must not be announced, so the count grows by one only.
  EXPECT_EQ(services.plainSurfaceNotices, notices + 1);
  ASSERT_EQ(vxdbUndo(&drawing()), 0);
  expectKind(VxDbExtrudedSurface::desc());
  EXPECT_EQ(order(), before);
  ASSERT_EQ(vxdbRedo(&drawing()), 0);
  expectKind(VxDbSurface::desc());
  // A null id is accepted and does nothing, unlike a surface that is plain already.
  EXPECT_EQ(vxdbiConvertToPlainSurface(VxDbObjectId()), 0);
}

TEST_F(PlainSurfaces, AnalysisAndHighlighting)
{
  const SurfacePtr surface = square();
  VxDbCircle circle;
  vxdbiSetAnalysisType(surface.get(), 2);
  // The type is kept for surfaces only. Setting it on a circle or on null is ignored, and asking
  // for it there gives 0.
  vxdbiSetAnalysisType(&circle, 2);
  vxdbiSetAnalysisType(nullptr, 2);
  EXPECT_EQ(vxdbiGetAnalysisType(surface.get()), 2u);
  EXPECT_EQ(vxdbiGetAnalysisType(&circle), 0u);
  EXPECT_EQ(vxdbiGetAnalysisType(nullptr), 0u);
  for (const int option : {-1, 3})
    EXPECT_EQ(vxdbiSetInputHighlightingOption(VxDbObjectId(), option, true), Velt::InvalidInput);
  EXPECT_FALSE(VxDbImpSurface::refreshInputSurface(add(square())));
  EXPECT_FALSE(VxDbImpSurface::refreshInputSurface(VxDbObjectId()));
}

// The curvature is collected from all faces that were shaded with an analysis. Without any, the values must not change.
TEST_F(PlainSurfaces, CurvatureOfWhatWasShown)
{
  VxDb3dSolid ring;
  ASSERT_EQ(ring.createTorus(3, 1), 0);
  // The values start at 7, which no result comes near, so it is visible whether the calls wrote to
  // them.
  double largest = 7, smallest = 7, deviation = 7, mean = 7;
  const auto shade = [&](UInt32 type) {
    vxdbiSetAnalysisType(&ring, type);
    // This comes before drawing, so that faces shaded earlier do not count in the values fetched
    // afterwards.
    vxdbiSurfaceAnalysisGetResetCurvCalculation();
    VxGiRecorder().regenType(VxGi::kShaded).draw(&ring);
    vxdbiSurfaceAnalysisGetMaxMinCurvature(largest, smallest);
    vxdbiSurfaceAnalysisGetStdDeviationCurvature(deviation, mean);
  };
  shade(0);
  EXPECT_TRUE(largest == 7 && smallest == 7 && deviation == 7 && mean == 7);
  shade(2);
  // The Gaussian curvature of a torus with radii 3 and 1 is 1 / (1 * 4) = 0.25 on the outermost
  // circle and -1 / (1 * 2) = -0.5 on the innermost. Weighted by area it cancels out to a mean of
  // 0.
  EXPECT_NEAR(largest, 0.25, 1e-3);
  EXPECT_NEAR(smallest, -0.5, 0.02);
  EXPECT_NEAR(mean, 0, 0.05) << "inside it is as much as outside";
  EXPECT_NEAR(deviation, 0.25, 0.05);
}
