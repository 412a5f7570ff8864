// Tests of the functions of the module that the 2D part of the host calls.
#include "../modelledSolids.h"
#include "../surfaces/surfaceShapes.h"
#include "assocParams.h"
#include "dbAdaptors.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "geEntities.h"
#include "region/dbRegion.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"

namespace {

// The host reference is bound while gtest constructs the fixture, before the body of a test runs.
// VxDbCore2dKelServices::host() must therefore already return an object by then, because its
// result is dereferenced here.
class Core2dHost : public KernelTest
{
protected:
  IVxDbCore2dKelHost& host = *VxDbCore2dKelServices::host();
};

}   // namespace

TEST_F(Core2dHost, CurvesThatCrossThemselves)
{
  // A cubic with 4 control points needs 4 + 3 + 1 = 8 knots. Four equal knots at either end make
  // it one segment that starts at the first control point and ends at the last.
  const double knots[] = {0, 0, 0, 0, 1, 1, 1, 1};
  // The middle control points lie far out on opposite sides, x = 20 and then x = -10. The curve
  // runs to the right, turns back and crosses itself at x = 5, about which it is symmetric.
  const VxGeNurbCurve3d loop(3, VxGeKnotVector(8, knots), pointsOf({{0, 0, 0}, {20, 10, 0}, {-10, 10, 0}, {10, 0, 0}}));
  // The first segment and the third one, from (10, 0) to (0, 10), cross at (5, 5).
  const VxDb3dPolyline bowTie(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {10, 10, 0}, {10, 0, 0}, {0, 10, 0}}), false);
  const VxGeCircArc3d circle(VxGePoint3d::kOrigin, VxGeVector3d::kZAxis, 5);
  // Starts as true, so that the false expected for the circle can only have been written by the
  // host.
  bool crosses = true;
  EXPECT_TRUE(host.isCurveSelfIntersecting(circle, nullptr, crosses));
  EXPECT_FALSE(crosses);
  EXPECT_TRUE(host.isCurveSelfIntersecting(loop, nullptr, crosses));
  EXPECT_TRUE(crosses);
  EXPECT_TRUE(host.isCurveSelfIntersecting(circle, const_cast<VxDb3dPolyline*>(&bowTie), crosses));
  EXPECT_TRUE(crosses) << "the curve of the drawing goes before the geometry";
}

TEST_F(Core2dHost, RegionsAndTheirLoops)
{
  VxDb3dPolyline square(VxDb::kSimplePoly, pointsOf({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}), true);
  VxDbCircle circle({5, 5, 0}, VxGeVector3d::kZAxis, 2);
  VxDbLine line({0, 0, 0}, {1, 0, 0});
  VxArray<void*> curves, regions;
  curves.append(&square);
  EXPECT_EQ(host.createRegionsFromCurves(curves, regions), 0);
  ASSERT_EQ(regions.length(), 1);
  // The host hands over new regions as plain pointers. Both get an owner before the next assertion
  // can leave the test.
  const std::unique_ptr<VxDbRegion> region(static_cast<VxDbRegion*>(regions[0])),
    hole(host.createRegionFromCurve(&circle));
  // An open line encloses no area. This function has no status to return, so a null pointer is the
  // only sign of failure.
  EXPECT_EQ(host.createRegionFromCurve(&line), nullptr);
  ASSERT_NE(hole, nullptr);
  // Leaves a square with a round hole, thus a region with two loops.
  ASSERT_EQ(region->booleanOper(VxDb::kBoolSubtract, hole.get()), 0);

  VxArray<int> loops, edges, all;
  VxArray<void*> borders;
  EXPECT_EQ(host.getRegionLoopCurves(nullptr, loops, edges, all, borders), Velt::NullOutput);
  EXPECT_EQ(host.getRegionLoopCurves(region.get(), loops, edges, all, borders), 0);
  // There is one entry per loop, holding its number of edges: 4 for the square and 1 for the
  // circle. The curves of both loops follow each other in one list, hence 4 + 1 = 5 borders.
  ASSERT_EQ(edges.length(), 2);
  EXPECT_EQ(edges[0], 4);
  EXPECT_EQ(edges[1], 1);
  EXPECT_EQ(borders.length(), 5);
  // The border curves belong to the caller. They arrive as void pointers and must be cast before
  // the deletion, or no destructor would run.
  for (void* border : borders)
    delete static_cast<VxDbEntity*>(border);
}

TEST_F(Core2dHost, EdgesAndTheirFaces)
{
  const SolidPtr solid = cube();
  VxDbSurface sheet;
  // A disk has a single face and a single edge, so its edge 1 can only belong to face 1.
  ASSERT_EQ(sheet.setKELBody(VxModeler::Create::planarDiskBody(VxGePoint3d::kOrigin, VxGeVector3d::kZAxis, 5)), 0);
  const VxDbSubentId edge(VxDb::kEdgeSubentType, 1), face(VxDb::kFaceSubentType, 1);
  EXPECT_EQ(host.getBoundaryEdgeFace(&sheet, edge), face);
  // An identifier of the wrong type, here a face, gives a null identifier.
  EXPECT_TRUE(host.getBoundaryEdgeFace(&sheet, face).isNull());
  EXPECT_TRUE(host.getBoundaryEdgeFace(solid.get(), edge).isNull()) << "two faces meet there";

  BODY* const body = const_cast<BODY*>(solid->getLockedKELBody());
  int number = 0;
  VxDbSubentId back;
  // Only the round trip is checked. The number that the kernel uses for edge 7 is left open. The
  // body stays locked until both conversions are done.
  EXPECT_EQ(host.convertToKestrinEdgeId(body, VxDbSubentId(VxDb::kEdgeSubentType, 7), number), 0);
  EXPECT_EQ(host.convertKestrinEdgeId(body, number, back), 0);
  EXPECT_EQ(back, VxDbSubentId(VxDb::kEdgeSubentType, 7));
  solid->unlockKELBody();
}

TEST_F(Core2dHost, Fillets)
{
  const VxGeLineSeg3d first({0, 0, 0}, {10, 0, 0}), second({0, 0, 0}, {0, 10, 0});
  VxGeCurve3d* fillet = nullptr;
  double onFirst = 0, onSecond = 0;
  bool fallback = false;
  // The status is not 0 although an arc is delivered, so a caller has to look at the pointer as
  // well.
  EXPECT_EQ(host.filletCurves(&first, 0.5, &second, 0.5, VxGeVector3d::kZAxis, 2, fillet, onFirst, onSecond, fallback),
            Velt::NothingToOffer);
  const std::unique_ptr<VxGeCurve3d> owner(fillet);
  ASSERT_NE(fillet, nullptr);
  VxGePoint3d start, end;
  EXPECT_TRUE(fillet->hasStartPoint(start) && fillet->hasEndPoint(end));
  // The lines meet at a right angle, so an arc of radius 2 touches them at (2, 0) and (0, 2). Its
  // ends are sqrt(4 + 4) = 2 * sqrt(2) apart.
  EXPECT_NEAR(start.distanceTo(end), 2 * std::sqrt(2), 1e-9);
}

TEST_F(Core2dHost, ReferencesToFaces)
{
  VxDbDatabase drawing;
  VxDbPolyline corner;
  // Two segments, so the extrusion has two faces: number 1 in the plane y = 0 and number 2 in the
  // plane x = 10.
  for (const VxGePoint2d& point : {VxGePoint2d(0, 0), {10, 0}, {10, 10}})
    corner.addVertexAt(corner.numVerts(), point);
  VxDbCircle circle({}, VxGeVector3d::kZAxis, 5);
  VxDbSweepOptions options;
  auto* const walls = new VxDbExtrudedSurface;
  ASSERT_EQ(walls->createExtrudedSurface(&corner, {0, 0, 5}, options), 0);
  const VxDbObjectId id = post(drawing, wall(3).release()), wallsId = post(drawing, walls),
                     diskId = post(drawing, host.createRegionFromCurve(&circle));
  const auto faceOf = [](const VxDbObjectId& entity, int number) {
    return VxDbFaceRef(VxDbFullSubentPath(entity, VxDbSubentId(VxDb::kFaceSubentType, number)));
  };
  const VxDbFaceRef face = faceOf(id, 0);
  const struct
  {
    VxDbFaceRef face;
    VxGeVector3d normal;   // in either direction
    // The foot of the perpendicular from (7, 5, 1), such as (3, 5, 1) on the wall at x = 3. For
    // the disk the queried point itself is expected: (7, 5) is about 8.6 from the centre, beyond
    // the radius of 5.
    VxGePoint3d foot;
  } cases[] = {{face, VxGeVector3d::kXAxis, {3, 5, 1}},
               {faceOf(wallsId, 1), VxGeVector3d::kYAxis, {7, 0, 1}},
               {faceOf(wallsId, 2), VxGeVector3d::kXAxis, {10, 5, 1}},
               {faceOf(diskId, 1), VxGeVector3d::kZAxis, {7, 5, 1}}};
  VxGeVector3d normal;
  VxGePoint3d foot;
  for (const auto& one : cases)
  {
    EXPECT_EQ(host.getFaceNormalAtPoint({7, 5, 1}, one.face, normal, foot), 0);
    // The absolute value lets the normal point to either side of the face.
    EXPECT_NEAR(std::abs(normal.dotProduct(one.normal)), 1, 1e-9);
    EXPECT_TRUE(foot.isEqualTo(one.foot));
  }
  EXPECT_EQ(host.getFaceNormalAtPoint({7, 5, 1}, VxDbFaceRef(), normal, foot), Velt::InvalidInput);

  VxDbAssocActionParam* made = nullptr;
  VxDbGeomRef* found = nullptr;
  // Any point would do here. What counts is that a reference to a vertex is refused where a face
  // is accepted.
  const VxDbVertexRef point(foot);
  EXPECT_EQ(host.createActionParamForGeomRef(&point, made), Velt::InvalidInput);
  ASSERT_EQ(host.createActionParamForGeomRef(&face, made), 0);
  const std::unique_ptr<VxDbAssocActionParam> param(made);
  EXPECT_EQ(host.getGeomRefFromActionParam(made, found), 0);
  // The face passed to createActionParamForGeomRef() is not stored in the parameter, so reading it
  // back succeeds but gives no reference.
  EXPECT_EQ(found, nullptr) << "it is empty";
  // The body must stay locked while the reference below is made from it and stored. The unlocking
  // opens the same surface once more.
  const BODY* const body = VxDbObjectPointer<VxDbSurface>(id)->getLockedKELBody();
  EXPECT_EQ(host.setGeomRefOnActionParam(made, &point), Velt::InvalidInput);
  // This reference names no object of the drawing. It carries the body itself, which must still be
  // there when the reference is read back.
  EXPECT_EQ(host.setGeomRefOnActionParam(
              made, std::make_unique<VxDbFaceRef>(VxDbCompoundObjectId(), kNullSubentId, body).get()),
            0);
  VxDbObjectPointer<VxDbSurface>(id)->unlockKELBody();
  EXPECT_EQ(host.getGeomRefFromActionParam(made, found), 0);
  const std::unique_ptr<VxDbGeomRef> owned(found);
  ASSERT_TRUE(VxDbFaceRef::cast(found));
  EXPECT_TRUE(VxDbFaceRef::cast(found)->body());
}

TEST_F(Core2dHost, SurfacesForgetTheirProfiles)
{
  VxDbDatabase drawing;
  VxDbLine line({0, 0, 0}, {10, 0, 0});
  VxDbSweepOptions options;
  auto* const extruded = new VxDbExtrudedSurface;
  ASSERT_EQ(extruded->createExtrudedSurface(&line, {0, 0, 5}, options), 0);
  const VxDbObjectId id = post(drawing, extruded);
  IVxDbCore2dAssocSurfaceHost& actions = *VxDbCore2dAssocSurfaceServices::host();
  EXPECT_TRUE(actions.isLegacySurface(id));
  // The object is exchanged under its identifier: the class changes to the plain one, while the
  // area stays 10 * 5 = 50.
  EXPECT_EQ(actions.convertToPlainSurface(id), 0);
  EXPECT_EQ(id.objectClass(), VxDbSurface::desc());
  EXPECT_NEAR(areaOf(*VxDbObjectPointer<VxDbSurface>(id).object()), 50, 1e-6);
  // The surface is plain by now, so a second conversion is refused. A null identifier, in
  // contrast, counts as success.
  EXPECT_EQ(actions.convertToPlainSurface(id), Velt::WrongKind);
  EXPECT_EQ(actions.convertToPlainSurface(VxDbObjectId()), 0);
}
