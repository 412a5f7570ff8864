// Tests of the grips of plain surfaces and of control points.
#include "nurbShapes.h"

#include "bodyKinds.h"
#include "costs.h"
#include "dbCurves.h"
#include "giGripSession.h"
#include "giRecorder.h"
#include "surfaces/nurbs/nurbSurfaceTools.h"

#include <limits>

namespace {

// Moves surfaces by their grips, as a user would, and checks what reaches the drawing. Most tests
// post a surface, open a grip session on its id, pick a grip, drag it and commit; then they read
// the surface again through the id. The fixture hands the host its own internal services, so that
// a test can count the notices given to the user. The earlier services go back before the base
// class tears down, since the host must not keep a pointer to a member of a fixture that is about
// to go.
class SurfaceGrips : public InWorkingDrawing
{
protected:
  void SetUp() override
  {
    InWorkingDrawing::SetUp();
    m_before = host().internalServices();
    host().setInternalServices(&services);
  }
  void TearDown() override
  {
    host().setInternalServices(m_before);
    InWorkingDrawing::TearDown();
  }
  VxDbObjectId post(VxDbEntity* entity) { return ::post(drawing(), entity); }
  VxDbObjectId addWithControlPoints(NurbSurfacePtr surface)
  {
    const VxDbObjectId id = post(surface.release());
    vxdbiSetNurbsSurfaceCVHullDisplay(VxDbObjectPointer<VxDbNurbSurface>(id, VxDb::kForWrite).object(), true);
    return id;
  }
  // Reads the surface in the drawing, not the image of a drag, so it tells whether a change has
  // been committed.
  static double heightAt(const VxDbObjectId& id)
  {
    return middleOf(*VxDbObjectPointer<VxDbNurbSurface>(id).object()).z;
  }

  VeltInternalServices services;

private:
  static VxDbHostApplicationServices& host() { return **VxDbHostApplicationServices::getRefPtr(); }

  VeltInternalServices* m_before = nullptr;
};

// The point in row 2 and column 2 has the index 2 * 5 + 2 = 12. The 25 control points take 0 to
// 24, so the grip of the whole surface follows as 25.
constexpr int middlePoint = 12, middleOfSurface = 25;   // indices of grips with 5 × 5 control points

}   // namespace

TEST_F(SurfaceGrips, APlainSurfaceIsMovedByItsMiddle)
{
  const VxDbObjectId id = post(square().release());
  VxGripSession session(id);
  ASSERT_EQ(session.grips().length(), 1);
  EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(5, 5, 0));
  ASSERT_EQ(session.pick(0), 0);
  EXPECT_EQ(session.drag({1, 0, 0}), 0);
  EXPECT_EQ(session.commit(), 0);
  // The session stays usable after the commit and gives the grip at its new place.
  EXPECT_EQ(session.grips()[0]->point, VxGePoint3d(6, 5, 0));
  EXPECT_NEAR(areaOf(*VxDbObjectPointer<VxDbSurface>(id).object()), 100, 1e-6);
  // A surface that was never given a shape has no grip.
  EXPECT_TRUE(VxGripSession(post(new VxDbSurface)).grips().isEmpty());
}

TEST_F(SurfaceGrips, AnyPointStretchesTheWhole)
{
  const struct
  {
    VxDbObjectId id;
    int points;
  } cases[] = {
    {post(square().release()), 1}, {post(flatNurbs().release()), 1}, {post(square<VxDbPlaneSurface>().release()), 4}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectPointer<VxDbSurface> surface(one.id, VxDb::kForWrite);
    VxGePoint3dArray points;
    EXPECT_EQ(surface->getStretchPoints(points), 0);
    EXPECT_EQ(points.length(), one.points);
    // Only the point with index 0 is moved, even where there are four. The lifts of 3 and 2 add up
    // to 5, and the lowest point of the extents is at 5 only if no corner stayed behind.
    EXPECT_EQ(surface->moveStretchPointsAt(listOf({0}), {0, 0, 3}), 0);
    EXPECT_EQ(surface->moveGripPointsAt(listOf({0}), {0, 0, 2}), 0) << "by their numbers";
    VxDbExtents extents;
    EXPECT_EQ(surface->getGeomExtents(extents), 0);
    EXPECT_NEAR(extents.minPoint().z, 5, 1e-6);
  }
}

TEST_F(SurfaceGrips, ControlPointsAreGripsWhileTheyAreShown)
{
  const VxDbObjectId id = post(flatNurbs().release());
  EXPECT_EQ(VxGripSession(id).grips().length(), 1);
  vxdbiSetNurbsSurfaceCVHullDisplay(VxDbObjectPointer<VxDbNurbSurface>(id, VxDb::kForWrite).object(), true);
  const struct
  {
    // At the middle, the middle control point counts 0.5 in U and 0.5 in V, so a lift of 1 raises
    // the surface by 0.25. With the grip of the surface picked as well, the whole rises by 1 too,
    // which gives 1.25.
    VxArray<int> grips;
    double height;
  } cases[] = {{listOf({middlePoint}), 0.25}, {listOf({middlePoint, middleOfSurface}), 1.25}};
  for (const auto& one : cases)
  {
    VxGripSession session(id);
    ASSERT_EQ(session.grips().length(), 26);
    EXPECT_EQ(session.grips()[middlePoint]->point, VxGePoint3d(2, 2, 0));
    ASSERT_EQ(session.pick(one.grips), 0);
    EXPECT_EQ(session.drag({0, 0, 5}), 0);
    // Offsets count from the start of the drag and do not add up: the earlier 5 leaves no trace in
    // the expected heights.
    EXPECT_EQ(session.drag({0, 0, 1}), 0);
    EXPECT_NEAR(middleOf(*VxDbNurbSurface::cast(session.image())).z, one.height, 1e-9);
    // Until the commit, only the image of the session has changed.
    EXPECT_EQ(heightAt(id), 0);
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(heightAt(id), one.height, 1e-9);
    ASSERT_EQ(vxdbUndo(&drawing()), 0);
    EXPECT_NEAR(heightAt(id), 0, 1e-9);
    ASSERT_EQ(vxdbRedo(&drawing()), 0);
    EXPECT_NEAR(heightAt(id), one.height, 1e-9);
    // Leaves the surface flat again for the next case.
    ASSERT_EQ(vxdbUndo(&drawing()), 0);
  }
}

TEST_F(SurfaceGrips, OneControlPointAsASelectedPart)
{
  const VxDbObjectId id = addWithControlPoints(flatNurbs());
  VxArray<VxDbFullSubentPath> paths;
  // The id of a control point is 1 + u + 256 * v, so this is the point (2, 2).
  paths.append(VxDbFullSubentPath(id, VxDb::kVertexSubentType, 1 + 2 + 256 * 2));
  VxGripSession session(paths);
  ASSERT_EQ(session.grips().length(), 1);
  ASSERT_EQ(session.pick(0), 0);
  EXPECT_EQ(session.drag({0, 0, 1}), 0);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_NEAR(heightAt(id), 0.25, 1e-9);

  const VxDbObjectPointer<VxDbNurbSurface> surface(id, VxDb::kForWrite);
  // The point was already lifted by 1. Another 3 makes 4, and a quarter of that is 1.
  EXPECT_EQ(surface->transformSubentPathsBy(paths, VxGeMatrix3d::translation({0, 0, 3})), 0);
  EXPECT_NEAR(middleOf(*surface.object()).z, 1, 1e-9);
  vxdbiSetNurbsSurfaceCVHullDisplay(surface.object(), false);
  // The same path gives no grip once the control points are hidden.
  EXPECT_TRUE(VxGripSession(paths).grips().isEmpty());
}

// Callers that do not know periodic surfaces get more control points. The grips must still move those of the surface
// itself.
TEST_F(SurfaceGrips, PeriodicSurfacesAreMovedByTheirOwnPoints)
{
  NurbSurfacePtr surface = nurbsOf(tube());
  ASSERT_EQ(surface->rebuild(3, 1, 6, 2, false), 0);
  const VxDbObjectId id = addWithControlPoints(std::move(surface));
  for (const int version : {0, 2})
  {
    const PeriodicVersion form(version);
    VxGripSession session(id);
    // The surface has 6 × 2 points of its own, and one grip for the whole makes 13, whichever form
    // callers get.
    EXPECT_EQ(session.grips().length(), 13);
    const VxGePoint3d before = session.grips()[4]->point;
    ASSERT_EQ(session.pick(4), 0);
    EXPECT_EQ(session.drag({0, 0, 1}), 0);
    EXPECT_EQ(session.commit(), 0);
    // The second round starts from the surface that the first one moved, so the place is compared
    // with the one before the drag and not with a fixed point.
    EXPECT_TRUE(VxGripSession(id).grips()[4]->point.isEqualTo(before + VxGeVector3d(0, 0, 1))) << version;
  }
}

// The ids of control points repeat after 256 rows, but each grip must move its own row.
TEST_F(SurfaceGrips, LargeSurfacesKeepTheirRowsApart)
{
  // Row 266 shares its ids with row 266 - 256 = 10, which is the row that a mix-up would move.
  constexpr int rows = 300, far = 266;
  VxArray<VxGePoint3d> points;
  VxGeKnotVector uKnots;
  const double ends[] = {0, 0, 1, 1};
  // Degree 1 needs 300 + 1 + 1 = 302 knots. The loop appends 0 to 299, and the first and last
  // value are each appended once more.
  uKnots.append(0);
  for (int u = 0; u < rows; ++u)
  {
    uKnots.append(u);
    for (const int v : {0, 1})
      points.append(VxGePoint3d(u, v, 0));
  }
  uKnots.append(rows - 1);
  auto surface = std::make_unique<VxDbNurbSurface>();
  ASSERT_EQ(surface->set(1, 1, false, rows, 2, points, VxArray<double>(), uKnots, VxGeKnotVector(4, ends)), 0);
  const VxDbObjectId id = addWithControlPoints(std::move(surface));
  VxGripSession session(id);
  // Each row has two points, so the first grip of a row has twice its number.
  ASSERT_EQ(session.pick(2 * far), 0);
  EXPECT_EQ(session.drag({0, 0, 1}), 0);
  EXPECT_EQ(session.commit(), 0);
  const VxDbObjectPointer<VxDbNurbSurface> moved(id);
  EXPECT_EQ(controlPointAt(*moved.object(), far, 0).z, 1);
  EXPECT_EQ(controlPointAt(*moved.object(), far - 256, 0).z, 0);
}

TEST_F(SurfaceGrips, TheUserIsToldWhatCannotBeMoved)
{
  const VxDbObjectId id = addWithControlPoints(flatNurbs());
  const VxGeVector3d endless(0, 0, std::numeric_limits<double>::infinity());
  // The notices add up over both sessions, so the number of the round is also the expected total.
  // The refused drag leaves nothing to commit, yet the commit succeeds.
  for (const int drags : {1, 2})
  {
    VxGripSession session(id);
    ASSERT_EQ(session.pick(middlePoint), 0);
    session.drag(endless);
    EXPECT_EQ(session.commit(), 0);
    EXPECT_EQ(services.nurbsEditNotices, drags) << "once in a drag";
    EXPECT_EQ(heightAt(id), 0);
  }
  // Two knots coincide at degree 2, so the surface could get a crease. The host is notified, and the grip cannot be
  // dragged.
  const NurbSurfacePtr sharp = flatNurbs();
  ASSERT_EQ(sharp->rebuild(2, 2, 4, 4, false), 0);
  VxGeKnotVector knots;
  ASSERT_EQ(sharp->getUKnots(knots), 0);
  // Degree 2 with 4 points has 7 knots, three at either end, so knots[3] is the single inner one.
  // Inserting it again makes it double.
  ASSERT_EQ(sharp->InsertKnotAtU(knots[3]), 0);
  VxGripSession session(addWithControlPoints(NurbSurfacePtr(VxDbNurbSurface::cast(sharp->clone()))));
  EXPECT_EQ(session.pick(0), VxDbGripData::kRefused);
  EXPECT_EQ(services.nurbsEditNotices, 3);
}

TEST_F(SurfaceGrips, TimeGrowsWithTheNumberOfControlPoints)
{
  const VxDbObjectId small = addWithControlPoints(flatNurbs(10)), large = addWithControlPoints(flatNurbs(40));
  // The id is captured by reference, so it must outlive the returned function; both ids live until
  // the test ends.
  const auto showing = [](const VxDbObjectId& id, int count) {
    return [&id, count] { EXPECT_EQ(VxGripSession(id).grips().length(), count + 1); };
  };
  // 1600 points against 100 is the factor of 16.
  EXPECT_TRUE(growsLinearly(16, showing(large, 1600), showing(small, 100), 10));
}
