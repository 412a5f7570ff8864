// Tests of the control polygon that a NURBS surface can show.
#include "nurbShapes.h"

#include "dbClone.h"
#include "dbCurves.h"
#include "giInteract.h"
#include "giMarker.h"
#include "giRecorder.h"
#include "surfaces/nurbs/nurbSurfaceTools.h"
#include "throughFile.h"

namespace {

using NurbHulls = DrawnSolids;

}   // namespace

// Follows the display of the control polygon through the life of one surface, and checks the text
// that a surface lists about itself. The first test draws the surface and counts vertex markers,
// and it asks both the display flag and the manipulation tool, which must agree. Copies, clones
// and drawings read from a file start with a hidden hull, while undo brings it back. The steps
// share one surface and build on its state, so their order matters.
TEST_F(NurbHulls, ShowTheirHullUntilCopiedOrOpened)
{
  WorkingDrawing working;
  VxDbDatabase& drawing = working.drawing;
  const VxDbObjectId id = post(drawing, flatNurbs().release());
  const auto markers = [](const VxDbObjectId& surface) {
    VxGiRecorder recorder;
    recorder.regenType(VxGi::kWireframe).draw(VxDbObjectPointer<VxDbNurbSurface>(surface).object());
    EXPECT_TRUE(recorder.complaints().empty());
    return recorder.markers(SolidGsMarker::kVertex);
  };
  const auto show = [&](bool on) {
    vxdbiSetNurbsSurfaceCVHullDisplay(VxDbObjectPointer<VxDbNurbSurface>(id, VxDb::kForWrite).object(), on);
  };
  const auto isShown = [](const VxDbObjectId& surface) {
    VxDbEntManipTool* tool = nullptr;
    const VxDbObjectPointer<VxDbNurbSurface> object(surface);
    // A status of 0 means success, hence the negation. Where no tool is found, the pointer is not
    // used and the hull counts as hidden.
    const bool hasTool = !vxdbGetManipTool(object.object(), VxDbEntManipTool::kControlFrame, tool, false);
    EXPECT_EQ(vxdbiGetNurbsSurfaceCVHullDisplay(object.object()), hasTool && tool->isShown());
    return hasTool && tool->isShown();
  };
  EXPECT_TRUE(markers(id).empty());
  show(true);
  EXPECT_EQ(markers(id).size(), 25u);
  // The marker is made from the same id as below, 1 + 2 + 256 * 3 = 771, which stands for the
  // control point (2, 3).
  EXPECT_EQ(markers(id).count(SolidGsMarker::indexToVertexMarker(1 + 2 + 256 * 3, 0)), 1u);
  EXPECT_TRUE(isShown(id));
  {
    const VxDbObjectPointer<VxDbNurbSurface> surface(id);
    const VxDbFullSubentPath path(id, VxDb::kVertexSubentType, 1 + 2 + 256 * 3);
    const std::unique_ptr<VxDbEntity> point(surface->subentPtr(path));
    ASSERT_TRUE(VxDbPoint::cast(point.get()));
    EXPECT_EQ(VxDbPoint::cast(point.get())->position(), controlPointAt(*surface.object(), 2, 3));
    EXPECT_FALSE(surface->internalSubentPtr(path.subentId())) << "it names no vertex of the body";
    const std::unique_ptr<VxDbEntity> border(surface->subentPtr({id, VxDb::kEdgeSubentType, 1}));
    EXPECT_TRUE(VxDbCurve::cast(border.get())) << "edges are still those of the body";
    VxDbNurbSurface copy;
    EXPECT_EQ(copy.copyFrom(surface.object()), 0);
    EXPECT_FALSE(vxdbiGetNurbsSurfaceCVHullDisplay(&copy));
    // The copy has the whole shape, 4 × 4 = 16, and lacks only the display.
    EXPECT_NEAR(areaOf(copy), 16, 1e-6);
  }
  EXPECT_FALSE(isShown(post(drawing, VxDbEntity::cast(VxDbObjectPointer<VxDbNurbSurface>(id)->clone()))));
  NurbSurfacePtr fresh = flatNurbs();
  vxdbiSetNurbsSurfaceCVHullDisplay(fresh.get(), true);
  // Posting does not hide a hull: one that was switched on beforehand is still shown, unlike that
  // of the clone above.
  EXPECT_TRUE(isShown(post(drawing, fresh.release())));

  VxArray<VxDbObjectId> ids;
  ids.append(id);
  VxDbIdMapping mapping;
  ASSERT_EQ(drawing.deepClone(ids, VxDbObjectId(), mapping), 0);
  VxDbIdPair pair(id);
  // Fills in the id of the clone that belongs to the original.
  ASSERT_TRUE(mapping.compute(pair));
  EXPECT_FALSE(isShown(pair.value()));
  EXPECT_TRUE(isShown(id));

  for (const bool asText : {false, true})
  {
    const VxString path = file("hull");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    const VxDbObjectId found = counterpart(read, id);
    EXPECT_FALSE(isShown(found));
    // The last corner shows that the surface itself was read correctly, and that only its display
    // was left out.
    EXPECT_EQ(controlPointAt(*VxDbObjectPointer<VxDbNurbSurface>(found).object(), 4, 4), VxGePoint3d(4, 4, 0));
  }
  show(false);
  EXPECT_FALSE(isShown(id));
  // Hiding is a change that can be undone.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_TRUE(isShown(id));

  VxDbEntManipTool* tool = nullptr;
  const VxDbObjectPointer<VxDbNurbSurface> surface(id, VxDb::kForWrite);
  ASSERT_EQ(vxdbGetManipTool(surface.object(), VxDbEntManipTool::kControlFrame, tool, false), 0);
  for (const bool isErased : {true, false})
  {
    // The tool is fetched once, before the loop. The same object must report a hidden hull while
    // the surface is erased and a shown one after it is restored.
    EXPECT_EQ(surface->erase(isErased), 0);
    EXPECT_EQ(tool->isShown(), !isErased);
  }
}

TEST_F(NurbHulls, AreListed)
{
  std::wstring text;
  vxutSetOutput([&text](const wchar_t* part) { text += part; });
  flatNurbs()->list();
  // The output function refers to the local text, so it must be taken away before the test ends.
  vxutSetOutput({});
  for (const wchar_t* part : {L"hull: hidden", L"vertices in V: 5", L"Degree in U: 3", L"Not associative"})
    EXPECT_NE(text.find(part), std::wstring::npos) << vxToUtf8(part);
}
