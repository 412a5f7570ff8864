// Tests of what the cursor finds on solids, curves and meshes: points to snap to, and coordinate systems of faces.
#include "../modelledSolids.h"
#include "../surfaces/nurbShapes.h"
#include "cursor/dynamicUcs.h"
#include "cursor/osnap3d.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "giMarker.h"
#include "mesh/dbSubDMesh.h"
#include "solid/solidSamples.h"

#include <optional>

namespace {

// Puts the same cube into the drawing twice, as a solid and as a mesh, both centred on the origin
// with faces at 5 and -5. Tests that loop over the cubes thus demand the same answers from both.
class Cursor : public InWorkingDrawing
{
protected:
  void SetUp() override
  {
    InWorkingDrawing::SetUp();
    auto* const solid = new VxDb3dSolid;
    ASSERT_EQ(solid->createBox(10, 10, 10), 0);
    auto* const mesh = new VxDbSubDMesh;
    ASSERT_EQ(mesh->setBox(10, 10, 10, 1, 1, 1, 0), 0);
    cubes[0] = post(drawing(), solid);
    cubes[1] = post(drawing(), mesh);
  }
  // Marker 0 stands for no particular edge or face. The default last point lies above the cube,
  // off its centre, so that a snap that depends on it can be told from one that depends on the
  // pick.
  static int snap(VxDbEntity& entity, int mode, const VxGePoint3d& pick, VxGePoint3dArray& points,
                  const VxGePoint3d& last = {3, -2, 20}, Int64 marker = 0)
  {
    VxArray<int> ids;
    return vxdb3dOsnapCustomGetOsnapInfo(mode, &entity, marker, pick, last, {}, points, ids, VxArray<VxGeCurve3d*>(),
                                         VxArray<int>());
  }

  VxDbObjectId cubes[2];
};

}   // namespace

TEST_F(Cursor, snapsToFaces)
{
  const struct
  {
    int mode;
    // The pick (1, 2, 0) lies inside the cube, below its top face. The three modes give the centre
    // of this face, the point straight above the pick, and the foot of the perpendicular from the
    // last point (3, -2, 20).
    VxGePoint3d point;
  } cases[] = {{8, {0, 0, 5}}, {64, {1, 2, 5}}, {32, {3, -2, 5}}};
  for (const VxDbObjectId& id : cubes)
  {
    const VxDbObjectPointer<VxDbEntity> cube(id);
    for (const auto& one : cases)
    {
      SCOPED_TRACE(one.mode);
      VxGePoint3dArray points;
      EXPECT_EQ(snap(*cube.object(), one.mode, {1, 2, 0}, points), 0);
      ASSERT_EQ(points.length(), 1);
      EXPECT_LT(points[0].distanceTo(one.point), 1e-6);
    }
    VxGePoint3dArray points;
    // Seen from a height of 105, the line of sight through (1, 2, 0) meets the top face after 100
    // of 105 parts of its way. The point is therefore (100 / 105, 200 / 105, 5) and no longer the
    // one straight above the pick.
    const VxGiViewport eye = VxGiViewport::perspective({0, 0, 105}, {0, 0, 0}, {0, 1, 0});
    hostServicesGlobals()->viewport = &eye;
    EXPECT_EQ(snap(*cube.object(), 64, {1, 2, 0}, points), 0);
    // Reset before the assertion, which may leave the test, since eye is a local variable.
    hostServicesGlobals()->viewport = nullptr;
    ASSERT_EQ(points.length(), 1);
    EXPECT_LT(points[0].distanceTo({100.0 / 105, 200.0 / 105, 5}), 1e-6);
    EXPECT_EQ(snap(*cube.object(), 5, {1, 2, 0}, points), 2);

    // If the marker of an edge is given, the snaps to ends and midpoints must return those of this edge.
    VxGePoint3dArray ends, middle;
    const Int64 edge = SolidGsMarker::indexToEdgeMarker(1, 0);
    EXPECT_EQ(snap(*cube.object(), 2, {1, 2, 0}, ends, {}, edge), 0);
    EXPECT_EQ(snap(*cube.object(), 4, {1, 2, 0}, middle, {}, edge), 0);
    ASSERT_TRUE(ends.length() == 2 && middle.length() == 1);
    EXPECT_NEAR(ends[0].distanceTo(middle[0]), 5, 1e-9);
    EXPECT_NEAR(ends[1].distanceTo(ends[0]), 10, 1e-9);
  }

  // Only the nearest control point or knot of the face is returned.
  const NurbSurfacePtr flat = flatNurbs();
  for (const int mode : {2, 16})
  {
    VxGePoint3dArray points;
    EXPECT_EQ(snap(*flat, mode, {1.9, 2.2, 0}, points), 0);
    ASSERT_EQ(points.length(), 1);
    EXPECT_LT(points[0].distanceTo({2, 2, 0}), 1e-6);
  }
}

TEST_F(Cursor, snapsToCurves)
{
  VxGePoint3dArray points;
  for (int i = 0; i < 5; ++i)
    points.append({double(i), double(i % 2), 0});
  // Degree 3 with 5 control points needs 5 + 3 + 1 = 9 knots. They have three different values, 0,
  // 1 and 2, hence 3 points in one mode and 5 control points in the other.
  const double knots[] = {0, 0, 0, 0, 1, 2, 2, 2, 2};
  VxDbSpline spline(VxGeNurbCurve3d(3, VxGeKnotVector(9, knots), points));
  VxDb3dPolyline corners(VxDb::kSimplePoly, points);
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  const struct
  {
    VxDbEntity& entity;
    int mode;
    Velt::ErrorStatus status;
    int count;
  } cases[] = {{spline, 2, Velt::Ok, 5},
               {spline, 16, Velt::Ok, 3},
               {corners, 16, Velt::NothingToOffer, 0},
               {corners, 8, Velt::Ok, 1},
               {line, 8, Velt::InvalidInput, 0}};
  for (const auto& one : cases)
  {
    VxGePoint3dArray found;
    EXPECT_EQ(snap(one.entity, one.mode, {}, found), one.status);
    EXPECT_EQ(found.length(), one.count);
  }
}

TEST_F(Cursor, coordinateSystemInAFace)
{
  VxGePlane view({1, -4, 0}, {0, 0, 1});
  // Returns the status of the extension, or -1 if the entity has none, so that this can't be taken
  // for success.
  const auto ask = [&](VxDbEntity& entity, const VxDbSubentId& part, VxArray<VxGePlane>& planes, double& distance,
                       double& size) {
    auto* const extension = static_cast<VxDbDynamicUCSPE*>(entity.queryX(VxDbDynamicUCSPE::desc()));
    double height = 0;
    return extension ? extension->candidatePlanes(planes, distance, size, height, &entity, part, view, 0) : -1;
  };
  for (const VxDbObjectId& id : cubes)
  {
    const VxDbObjectPointer<VxDbEntity> cube(id);
    int tops = 0;
    for (int face = 0; face <= 6; ++face)
    {
      VxArray<VxGePlane> planes;
      double distance = 0, size = 0;
      // The planes may be read only after success, which is why the status is tested first. The
      // bottom face is left out by its height, and just the top one may remain.
      if (ask(*cube.object(), VxDbSubentId(1, face), planes, distance, size) || planes[0].pointOnPlane().z < 0)
        continue;
      ++tops;
      EXPECT_LT(planes[0].normal().angleTo({0, 0, 1}), 1e-9);
      VxGePoint3d origin;
      VxGeVector3d x, y;
      planes[0].getCoordSystem(origin, x, y);
      // The edge nearest to (1, -4) is the one at y = -5, at a distance of 1. The origin is the
      // left end of this edge, although its right end is closer, and x runs along it. The size is
      // the diagonal of the face.
      EXPECT_TRUE(origin.isEqualTo({-5, -5, 5}) && x.isEqualTo({1, 0, 0}) && y.isEqualTo({0, 1, 0}));
      EXPECT_NEAR(distance, 1, 1e-9);
      EXPECT_NEAR(size, 10 * std::sqrt(2.0), 1e-6);
    }
    EXPECT_EQ(tops, 1);
    VxArray<VxGePlane> planes;
    double distance = 0, size = 0;
    EXPECT_EQ(ask(*cube.object(), VxDbSubentId(3, 1), planes, distance, size), Velt::WrongSubentType);
  }
  VxArray<VxGePlane> none;
  double distance = 0, size = 0;

  // Beside an edge that runs upwards, x is upwards; if it runs downwards, x is to the right.
  const SolidPtr cube = box(10, 10, 10);
  view.set({4, 1, 0}, VxGeVector3d::kZAxis);
  for (const VxGeVector3d& expected : {VxGeVector3d::kYAxis, VxGeVector3d::kXAxis})
  {
    VxArray<VxGePlane> planes;
    ASSERT_EQ(ask(*cube, faceAt(*cube, {0, 0, 5}), planes, distance, size), 0);
    VxGePoint3d origin;
    VxGeVector3d x, y;
    planes[0].getCoordSystem(origin, x, y);
    EXPECT_TRUE(x.isEqualTo(expected));
    // Half a turn brings the opposite side of the cube to the same place beside the view point,
    // and its edge runs the other way.
    ASSERT_EQ(cube->transformBy(VxGeMatrix3d::rotation(pi, VxGeVector3d::kZAxis)), 0);
  }
  view.set({1, -4, 0}, VxGeVector3d::kZAxis);

  // The nearest corner is the inner one of the notch, not the point where its sides would meet if they were extended.
  // The same corner must be chosen in every position of the solid.
  const SolidPtr notched = box(40, 40, 10), notch = box(20, 20, 20, {20, 7, 0});
  ASSERT_EQ(notched->booleanOper(VxDb::kBoolSubtract, notch.get()), 0);
  // The solid turns about the view point itself, so the distance must stay the same in all
  // positions.
  const VxGeMatrix3d turn = VxGeMatrix3d::rotation(0.7, {0, 0, 1}, view.pointOnPlane());
  VxGePoint3d top(-15, 0, 5), origin;
  for (int i = 0; i < 9; ++i)
  {
    VxArray<VxGePlane> planes;
    ASSERT_EQ(ask(*notched, faceAt(*notched, top), planes, distance, size), 0);
    // The notch reaches from x = 10 and from y = -3, so its inner corner is (10, -3). From (1, -4)
    // that is 9 to the right and 1 up, hence the root of 82. The sides of the notch, if extended,
    // would come closer.
    EXPECT_NEAR(distance, std::sqrt(82), 1e-9);
    // From the second pass on, the origin must be the former one turned along with the solid.
    EXPECT_TRUE(i == 0 || planes[0].pointOnPlane().isEqualTo(origin, VxGeTol(1e-6)));
    origin = turn * planes[0].pointOnPlane();
    // The point that picks the face has to follow the solid, or faceAt could hit the notch.
    top.transformBy(turn);
    ASSERT_EQ(notched->transformBy(turn), 0);
  }

  VxDb3dSolid cylinder;
  ASSERT_EQ(cylinder.createFrustum(10, 3, 3, 3), 0);
  EXPECT_EQ(ask(cylinder, curvedFaces(cylinder)[0], none, distance, size), Velt::NotApplicable);
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  // A line does have the extension, otherwise ask would return -1. It just has nothing to offer.
  EXPECT_EQ(ask(line, VxDbSubentId(1, 1), none, distance, size), Velt::NothingToOffer);
}

TEST_F(Cursor, samplesOfEachKind)
{
  VxDb3dSolid any;
  auto* const samples =
    static_cast<VxDbPropertyFilterCustomizationPE*>(any.queryX(VxDbPropertyFilterCustomizationPE::desc()));
  ASSERT_NE(samples, nullptr);
  EXPECT_FALSE(samples->subTypesOff());
  const struct
  {
    const wchar_t* kind;
    double volume;
  } cases[] = {
    {L"{F09497B5-D749-4C49-A6B8-377B2E19DAEA}", 1},       {L"{3F3043C4-45B0-48FD-B5C7-CD7DE308D055}", 1.0472},
    {L"{AB5F56AE-84D7-459F-B8E4-CE3AB9AAA79D}", 3.1416},  {L"{54DCDE1E-82C2-4CC6-93D2-CDB6BAB66D63}", 0.6667},
    {L"{85F990A3-B999-4B54-B51C-12285EF699A9}", 4.1888},  {L"{0817807B-A8CA-4CEB-8667-377C4A855145}", 19.7392},
    {L"{0C150FCE-51EB-4882-99FC-58563430EA7B}", 0.5},     {L"{1916D077-D7E8-442D-B801-20A09BE68B76}", 12.5664},
    {L"{AFF3D134-574E-4F11-96F2-3204F340B5EA}", 7.33e-4}, {L"{B2703319-69D4-4DC9-BEF4-0F53439C440D}", 31.4159},
    {L"{1B25232D-9DD7-46DA-8666-3AF0FB82F44B}", 3.1416}};
  for (const auto& one : cases)
  {
    VxDbObjectId id;
    ASSERT_TRUE(samples->createSampleSolid(&drawing(), nullptr, nullptr, id, one.kind));
    // The tolerance is relative for large volumes and about 1e-4 for small ones. The smallest
    // sample has 7.33e-4, so an empty solid would still fail.
    EXPECT_NEAR(volumeAt(id), one.volume, 1e-4 * (1 + one.volume));
    EXPECT_TRUE(VxDbObjectPointer<VxDb3dSolid>(id)->recordHistory());
  }
  VxDbObjectId id;
  // The first kind again, but with small letters in its first group: kinds are compared exactly,
  // and an unknown one creates nothing.
  EXPECT_FALSE(samples->createSampleSolid(&drawing(), nullptr, nullptr, id, L"{f09497b5-D749-4C49-A6B8-377B2E19DAEA}"));
}
