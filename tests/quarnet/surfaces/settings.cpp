// Tests of what surfaces have besides their body: isolines, the type of their wireframe, measures and listings.
#include "surfaceShapes.h"

#include "../modelledSolids.h"
#include "dbClone.h"
#include "dbDxf.h"
#include "dbHeader.h"
#include "dbOpen.h"
#include "giRecorder.h"
#include "region/dbRegion.h"
#include "throughFile.h"

namespace {

using SurfaceSettings = InWorkingDrawing;

// Counts what is drawn as wireframe. The number has no meaning by itself and serves to compare the
// same surface before and after a change.
size_t linesDrawn(VxDbSurface& surface)
{
  VxGiRecorder recorder;
  recorder.regenType(VxGi::kWireframe).draw(&surface);
  return recorder.records().size();
}

// The ASSERT leaves just this helper if the surface is null, which protects the lines below it;
// the calling test goes on.
void expectSettings(const VxDbSurface* surface, int u, int v, VxDbSurface::WireframeType type)
{
  ASSERT_TRUE(surface);
  EXPECT_EQ(surface->uIsolineDensity(), u);
  EXPECT_EQ(surface->vIsolineDensity(), v);
  EXPECT_EQ(surface->getWireframeType(), type);
}

}   // namespace

TEST_F(SurfaceSettings, Measures)
{
  const SurfacePtr surface = square(), hollow = tube(), empty = std::make_unique<VxDbSurface>();
  double perimeter = 0;
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  EXPECT_NEAR(areaOf(*surface), 100, 1e-6);
  EXPECT_EQ(surface->getPerimeter(perimeter), 0);
  EXPECT_NEAR(perimeter, 40, 1e-6);
  // A plain surface does not call itself planar, even when its body is flat. The shape of the body
  // is told by getPlane.
  EXPECT_FALSE(surface->isPlanar());
  EXPECT_EQ(surface->getPlane(plane, planarity), 0);
  EXPECT_EQ(planarity, VxDb::kPlanar);
  EXPECT_TRUE(plane.normal().isParallelTo(VxGeVector3d::kZAxis));
  // A curved surface is no error: the call succeeds and says so through the planarity. A surface
  // without a body does fail, as the last check shows.
  EXPECT_EQ(hollow->getPlane(plane, planarity), 0);
  EXPECT_EQ(planarity, VxDb::kNonPlanar);
  EXPECT_EQ(areaOf(*empty), 0);
  EXPECT_EQ(empty->getPlane(plane, planarity), Velt::InvalidInput);

  // Several faces have a common plane or none.
  for (const double step : {0.0, 3.0})
  {
    const SurfacePtr pair = square();
    VxDbSurface* apart = nullptr;
    ASSERT_EQ(pair->unionWith(square(20, step).get(), apart), 0);
    EXPECT_EQ(pair->getPlane(plane, planarity), 0);
    // With a step of 0 both squares lie in one plane, with 3 they do not. The step itself serves
    // as the condition.
    EXPECT_EQ(planarity, step ? VxDb::kNonPlanar : VxDb::kPlanar);
  }
}

TEST_F(SurfaceSettings, NewSurfacesTakeTheWorkingDrawings)
{
  // Set before the surface is made, since a new surface takes the densities at its creation. The
  // values differ, so exchanged directions would be noticed.
  drawing().header()->setSurfu(4);
  drawing().header()->setSurfv(5);
  const SurfacePtr hollow = tube();
  expectSettings(hollow.get(), 4, 5, VxDbSurface::kIsolines);
  const size_t few = linesDrawn(*hollow);
  EXPECT_EQ(hollow->setUIsolineDensity(14), 0);
  EXPECT_EQ(hollow->setVIsolineDensity(14), 0);
  // Both densities rise from 4 and 5 to 14, so more lines must be drawn.
  EXPECT_GT(linesDrawn(*hollow), few);
}

// Files do not store the type of the wireframe.
TEST_F(SurfaceSettings, SurviveFilesUndoAndCopies)
{
  SurfacePtr made = square();
  made->setUIsolineDensity(3);
  made->setVIsolineDensity(9);
  made->setWireframeType(VxDbSurface::kIsoparms);
  const VxDbObjectId id = post(drawing(), made.release());
  for (const bool asText : {false, true})
  {
    const VxString path = file("surfaces");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing(), path, asText, read), 0);
    const VxDbObjectPointer<VxDbSurface> surface(counterpart(read, id));
    // The type was set to kIsoparms, so reading gives the default here, while undo and cloning
    // below keep what was set.
    expectSettings(surface.object(), 3, 9, VxDbSurface::kIsolines);
    EXPECT_NEAR(areaOf(*surface.object()), 100, 1e-6);
  }
  {
    // The scope closes the surface before the undo. Both changes have to be taken back, the
    // density from 1 to 3 and the type to kIsoparms.
    const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
    surface->setUIsolineDensity(1);
    surface->setWireframeType(VxDbSurface::kIsolines);
  }
  ASSERT_EQ(vxdbUndo(&drawing()), 0);
  const VxDbObjectPointer<VxDbSurface> surface(id);
  expectSettings(surface.object(), 3, 9, VxDbSurface::kIsoparms);
  const std::unique_ptr<VxRxObject> copy(surface->clone());
  expectSettings(VxDbSurface::cast(copy.get()), 3, 9, VxDbSurface::kIsoparms);
}

TEST_F(SurfaceSettings, TaggedDensitiesInAnyOrder)
{
  VxLyDxfOutFiler out(nullptr);
  ASSERT_EQ(VxDbSurface().dxfOutFields(&out), 0);
  resbuf* const chain = out.getResbuf();
  resbuf* last = chain;
  // Stops at the last group but one, so that last and last->next are the two densities at the end
  // of the chain.
  while (last->next->next)
    last = last->next;
  ASSERT_EQ(last->type, 71);
  const struct
  {
    int first, second;
    Velt::ErrorStatus status;
  } cases[] = {{72, 71, Velt::Ok}, {72, 73, Velt::ForeignGroup}};
  for (const auto& one : cases)
  {
    last->type = one.first;
    last->next->type = one.second;
    last->value = Int16(9);
    last->next->value = Int16(3);
    VxLyDxfInFiler in(nullptr, chain);
    VxDbSurface read;
    EXPECT_EQ(read.dxfInFields(&in), one.status);
    EXPECT_EQ(read.vIsolineDensity(), 9);
    // Compares two truths: u is 3 exactly when reading succeeded.
    EXPECT_EQ(read.uIsolineDensity() == 3, one.status == 0);
  }
  // The chain is used by both cases and belongs to the test, so it is released after the loop.
  vxutRelRb(chain);
}

TEST_F(SurfaceSettings, Listing)
{
  std::wstring text;
  // The function writes into a local string, so the output has to be reset below before the string
  // goes out of scope.
  vxutSetOutput([&text](const wchar_t* part) { text += part; });
  const SurfacePtr surface = square();
  // An unusual number, so that the text found in the listing comes from this surface and not from
  // a default.
  surface->setUIsolineDensity(17);
  surface->list();
  vxutSetOutput({});
  for (const wchar_t* part : {L"U isolines: 17", L"X = 10.0000  Y = 10.0000", L"Not associative"})
    EXPECT_NE(text.find(part), std::wstring::npos) << vxToUtf8(part);
  EXPECT_TRUE(surface->creationActionBodyId().isNull());
}

TEST_F(SurfaceSettings, APlanarSurfaceIsARegionAndBack)
{
  Results regions;
  ASSERT_EQ(square()->convertToRegion(regions), 0);
  VxDbPlaneSurface surface;
  EXPECT_EQ(surface.createFromRegion(nullptr), Velt::InvalidInput);
  // A region without a body is refused just like a null pointer, and the surface can still be
  // created afterwards.
  EXPECT_EQ(surface.createFromRegion(std::make_unique<VxDbRegion>().get()), Velt::InvalidInput);
  VxDbVoidPtrArray pieces;
  // A surface that was not created yet has nothing to explode.
  EXPECT_EQ(surface.explode(pieces), Velt::NotApplicable);
  ASSERT_EQ(surface.createFromRegion(regions.at<VxDbRegion>(0)), 0);
  EXPECT_NEAR(areaOf(surface), 100, 1e-6);
  ASSERT_EQ(surface.explode(pieces), 0);
  // Exploding hands over new objects as untyped pointers, so the test takes ownership of the
  // region.
  const std::unique_ptr<VxDbEntity> region(static_cast<VxDbEntity*>(pieces[0]));
  double area = 0;
  ASSERT_TRUE(VxDbRegion::cast(region.get()));
  EXPECT_EQ(VxDbRegion::cast(region.get())->getArea(area), 0);
  EXPECT_NEAR(area, 100, 1e-6);
}
