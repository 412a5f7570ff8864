// Tests of faces, edges and vertices of entities: selected by their markers, extracted, hit by rays, snapped to and
// dragged.
#include "../drawnSolids.h"
#include "body/dbBody.h"
#include "body/dbImpModelerGeometry.h"
#include "costs.h"
#include "dbBlockReference.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "dbServices.h"
#include "giInteract.h"
#include "giMarker.h"
#include "kelEdit.h"
#include "kelSurf.h"
#include "region/dbRegion.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbLoftOptions.h"

#include <map>

namespace {

using EntityPtr = std::unique_ptr<VxDbEntity>;
// This is the tolerance for comparing lengths, areas and points, and also how near an edge must
// pass to a point to be found there.
constexpr double closeBy = 1e-6;

// The cast is not checked, so the entity must be one whose implementation derives from
// VxDbImpModelerGeometry, as those of solids, bodies, regions and surfaces do here.
VxDbImpModelerGeometry& impOf(VxDbEntity& entity)
{
  return *static_cast<VxDbImpModelerGeometry*>(entity.imp());
}

// The area starts at -1, so a call that fails without setting it returns a value no real face can
// have.
double areaOf(VxDbEntity& entity)
{
  double area = -1;
  EXPECT_EQ(impOf(entity).area(area), 0);
  return area;
}

// Returns the marker of the edge that passes through the point.
Int64 edgeThrough(VxDbEntity& entity, const VxGePoint3d& point)
{
  VxDbImpModelerGeometry& imp = impOf(entity);
  // startIter() has to come first for the same type. nextSubentId() then hands out one part after
  // the other and ends with a null id.
  imp.startIter(VxDb::kEdgeSubentType);
  for (VxDbSubentId id = imp.nextSubentId(VxDb::kEdgeSubentType); !id.isNull();
       id = imp.nextSubentId(VxDb::kEdgeSubentType))
  {
    const VxModeler::Topo::VxKelEdge edge(imp.kelSubentPtr(id));
    double distance = 1;
    VxGePoint3d closest;
    // The first edge that is near enough wins. A point at a corner would fit several edges, so
    // callers should name a point that lies on one edge alone.
    if (edge.distance(point, distance, closest) && distance < closeBy)
      return SolidGsMarker::indexToEdgeMarker(UInt32(id.index()), 0);
  }
  ADD_FAILURE() << "no edge there";
  return 0;
}

// The array of paths belongs to the caller and is freed here. The count starts at -1, so if a
// refused call leaves it alone, the loop does not run and the result is empty.
std::vector<VxDbSubentId> partsAt(const VxDbEntity& entity, int type, Int64 marker, Velt::ErrorStatus status = Velt::Ok)
{
  int count = -1;
  VxDbFullSubentPath* found = nullptr;
  EXPECT_EQ(entity.getSubentPathsAtGsMarker(type, marker, {}, VxGeMatrix3d::kIdentity, count, found), status);
  const std::unique_ptr<VxDbFullSubentPath[]> paths(found);
  std::vector<VxDbSubentId> parts;
  for (int i = 0; i < count; ++i)
  {
    EXPECT_EQ(paths[i].leafId(), entity.objectId());
    parts.push_back(paths[i].subentId());
  }
  return parts;
}

VxArray<Int64> markersOf(const VxDbEntity& entity, int type, Int64 index)
{
  VxArray<Int64> markers;
  EXPECT_EQ(entity.getGsMarkersAtSubentPath(VxDbFullSubentPath(entity.objectId(), type, index), markers), 0);
  return markers;
}

// The pieces belong to the caller and are wrapped at once, so they are freed even when a test
// stops early. With another status, the function checks that exploding is refused as expected.
std::vector<EntityPtr> piecesOf(const VxDbEntity& entity, Velt::ErrorStatus status = Velt::Ok)
{
  VxDbVoidPtrArray found;
  EXPECT_EQ(entity.explode(found), status);
  std::vector<EntityPtr> pieces;
  for (void* piece : found)
    pieces.emplace_back(static_cast<VxDbEntity*>(piece));
  return pieces;
}

// Each test gets a new box of 10 by 20 by 30 centred on the origin, which reaches from -5 to 5,
// from -10 to 10 and from -15 to 15. The expected points and areas below follow from these
// numbers.
class PartsOfEntities : public DrawnSolids
{
protected:
  void SetUp() override
  {
    DrawnSolids::SetUp();
    m_box = std::make_unique<VxDb3dSolid>();
    ASSERT_EQ(m_box->createBox(10, 20, 30), 0);
  }
  void TearDown() override
  {
    // The box goes before the base class cleans up, in the reverse order of SetUp().
    m_box.reset();
    DrawnSolids::TearDown();
  }

  std::unique_ptr<VxDb3dSolid> m_box;
};

}   // namespace

TEST_F(PartsOfEntities, MarkersLeadToPartsAndBack)
{
  const Int64 face = SolidGsMarker::indexToFaceMarker(2, 0), edge = SolidGsMarker::indexToEdgeMarker(5, 0),
              vertex = SolidGsMarker::indexToVertexMarker(8, 0);
  EXPECT_EQ(partsAt(*m_box, 1, face), std::vector<VxDbSubentId>({{1, 2}}));
  EXPECT_EQ(partsAt(*m_box, 2, edge), std::vector<VxDbSubentId>({{2, 5}}));
  EXPECT_EQ(partsAt(*m_box, 3, vertex), std::vector<VxDbSubentId>({{3, 8}}));
  // Asking for edges at the marker of a face is no error. The call succeeds and finds nothing.
  EXPECT_TRUE(partsAt(*m_box, 2, face).empty()) << "a face is no edge";
  // Asking for faces at the marker of an edge gives the two faces that meet there.
  const std::vector<VxDbSubentId> beside = partsAt(*m_box, 1, edge);
  ASSERT_EQ(beside.size(), 2u);
  partsAt(*m_box, 1, 0, Velt::InvalidInput);
  // A box has 12 edges, so the marker of a thirteenth is well formed but leads to no part.
  partsAt(*m_box, 1, SolidGsMarker::indexToEdgeMarker(13, 0), Velt::WrongSubentType);

  for (const VxDbSubentId& one : beside)
  {
    const VxArray<Int64> markers = markersOf(*m_box, 1, one.index());
    // A face answers with its own marker first and then with those of its 4 edges, which makes 5.
    // The edge that led to the face must be among them.
    ASSERT_EQ(markers.length(), 5);
    EXPECT_EQ(markers[0], SolidGsMarker::indexToFaceMarker(UInt32(one.index()), 0));
    EXPECT_TRUE(markers.contains(edge));
  }
  EXPECT_EQ(markersOf(*m_box, 2, 5).length(), 1);
  EXPECT_EQ(markersOf(*m_box, 3, 8)[0], vertex);
}

TEST_F(PartsOfEntities, EveryPartBecomesAnEntity)
{
  VxDbImpModelerGeometry& imp = impOf(*m_box);
  // The pairs hold the type of the parts and how many of them a box has: 6 faces, 12 edges and 8
  // vertices.
  const std::pair<int, int> counts[] = {{1, 6}, {2, 12}, {3, 8}};
  std::map<double, int> areas;
  for (const auto& [type, count] : counts)
  {
    int seen = 0;
    imp.startIter(UInt32(type));
    for (VxDbSubentId id = imp.nextSubentId(UInt32(type)); !id.isNull(); id = imp.nextSubentId(UInt32(type)))
    {
      ++seen;
      // The path has a null object id because the box was not added to a drawing.
      const EntityPtr part(m_box->subentPtr(VxDbFullSubentPath(VxDbObjectId(), id)));
      ASSERT_TRUE(part);
      VxArray<VxGePoint3d> points;
      VxArray<Int64> markers;
      EXPECT_EQ(imp.getVertexData(id, points, markers), 0);
      EXPECT_EQ(points.length(), type == 1 ? 4 : type == 2 ? 2 : 1);
      EXPECT_EQ(markers.length(), points.length());
      // Rounding makes the areas usable as keys of the map, where tiny differences would otherwise
      // count as different areas. The box has two faces each of 10 * 20, 10 * 30 and 20 * 30.
      if (type == 1)
        ++areas[std::round(areaOf(*part))];
    }
    EXPECT_EQ(seen, count);
  }
  EXPECT_EQ(areas, (std::map<double, int>{{200, 2}, {300, 2}, {600, 2}}));

  VxDbEntity* copy = nullptr;
  ASSERT_EQ(m_box->copyFace({1, 1}, copy), 0);
  const EntityPtr top(copy);
  ASSERT_TRUE(VxDbRegion::cast(copy));
  EXPECT_NEAR(areaOf(*copy), 200, closeBy);
  // There is no seventh face. The refused call also sets the pointer to null, which loses nothing
  // because the earlier copy is already owned above.
  EXPECT_EQ(m_box->copyFace({1, 7}, copy), Velt::InvalidInput);
  EXPECT_EQ(copy, nullptr);
  EXPECT_EQ(m_box->internalSubentPtr({1, 0x1000001}), nullptr) << "a part of a step of the history";
}

TEST_F(PartsOfEntities, RaysAndProjectedCurvesMeetFaces)
{
  VxArray<VxDbSubentId> hits;
  VxArray<double> params;
  // The ray falls from z = 100 with a direction of length 2. It meets the top at z = 15 after 42.5
  // lengths and the bottom at z = -15 after 57.5, so the parameters differ by 15, not by 30. The
  // nearer face comes first.
  ASSERT_EQ(impOf(*m_box).rayTest({1, 2, 100}, {0, 0, -2}, 0.01, hits, params), 0);
  ASSERT_EQ(hits.length(), 2);
  EXPECT_EQ(hits[0], VxDbSubentId(1, 1));
  EXPECT_NEAR(params[1] - params[0], 15, closeBy) << "in lengths of the direction";

  const VxDbLine line({-20, 1, 100}, {20, 1, 100});
  VxArray<VxDbEntity*> shown;
  // The line is 40 long but the box is 10 wide, so the trace on the top is cut to 10. The bottom
  // lies behind the top and gets no trace.
  ASSERT_EQ(m_box->projectOnToSolid(&line, {0, 0, -1}, shown), 0);
  ASSERT_EQ(shown.length(), 1);
  const EntityPtr trace(shown[0]);
  const VxDbLine* const onTop = VxDbLine::cast(shown[0]);
  ASSERT_TRUE(onTop);
  EXPECT_NEAR(onTop->startPoint().z, 15, closeBy);
  EXPECT_NEAR(onTop->startPoint().distanceTo(onTop->endPoint()), 10, closeBy);
  EXPECT_EQ(m_box->projectOnToSolid(nullptr, {0, 0, -1}, shown), Velt::InvalidInput);
}

TEST_F(PartsOfEntities, LengthsAndExtentsFollowTheBody)
{
  VxDbBody wire;
  ASSERT_EQ(wire.setKELBody(VxModeler::Create::wireFromPoints(pointsOf({{0, 0, 0}, {15, 0, 0}, {15, 5, 0}}))), 0);
  // The wire consists of two straight pieces of 15 and 5.
  EXPECT_NEAR(impOf(wire).length(), 20, closeBy);
  // The extents are asked for anew at each call, so a value that was kept from before a change
  // would be noticed.
  const auto right = [&] {
    VxDbExtents extents;
    EXPECT_EQ(m_box->getGeomExtents(extents), 0);
    return extents.maxPoint().x;
  };
  EXPECT_NEAR(right(), 5, closeBy);
  ASSERT_EQ(m_box->transformBy(VxGeMatrix3d::translation({5, 0, 0})), 0);
  EXPECT_NEAR(right(), 10, closeBy);
  // The new box replaces the shape together with its move. It is centred on the origin again and
  // ends at x = 1.
  ASSERT_EQ(m_box->createBox(2, 2, 2), 0);
  EXPECT_NEAR(right(), 1, closeBy);
  // The body is changed behind the back of the solid. The commit is what tells the solid that its
  // extents are out of date, and they must then grow from 1 to 1 + 1 = 2.
  EXPECT_EQ(VxModeler::VxApp::offsetBody(m_box->getLockedWritableKELBody(), 1), 0);
  m_box->commitWritableKELBody();
  EXPECT_NEAR(right(), 2, closeBy) << "another module has changed the body";
}

TEST_F(PartsOfEntities, ChangesOfLentBodiesAreUndone)
{
  VxDbDatabase drawing;
  auto* const made = new VxDbBody;
  ASSERT_EQ(made->setKELBody(kelclient::box(2, 2, 2).release()), 0);
  const VxDbObjectId id = post(drawing, made);
  {
    const VxDbObjectPointer<VxDbBody> body(id, VxDb::kForWrite);
    body->assertWriteEnabled();   // stores the state for the undo
    // Moving each side of the cube outwards by 1 turns 2 * 2 * 2 = 8 into 4 * 4 * 4 = 64. The undo
    // must bring back the 8.
    EXPECT_EQ(VxModeler::VxApp::offsetBody(body->getLockedWritableKELBody(), 1), 0);
    body->commitWritableKELBody();
    EXPECT_NEAR(shapeOf(*body.object()).volume, 64, closeBy);
  }
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(shapeOf(*VxDbObjectPointer<VxDbBody>(id).object()).volume, 8, closeBy);
}

TEST_F(PartsOfEntities, SnapsOfEdgesAndFaces)
{
  VxDb3dSolid cylinder, cone, ball, funnel;
  // The axis runs from z = -10 to z = 10, so the rim used below lies at z = 10. The cone has the
  // upper radius 0 and its tip in the same place.
  ASSERT_EQ(cylinder.createFrustum(20, 5, 5, 5), 0);
  ASSERT_EQ(cone.createFrustum(20, 5, 5, 0), 0);
  ASSERT_EQ(ball.createSphere(5), 0);
  VxDb3dPolyline square(VxDb::kSimplePoly, pointsOf({{-9, -9, 0}, {9, -9, 0}, {9, 9, 0}, {-9, 9, 0}}), true);
  VxDbCircle mouth({0, 0, 30}, {0, 0, 1}, 5), foot({}, {0, 0, 1}, 9);
  // The funnel leads from a square to a circle and the vase from one circle to another. Their rims
  // come from lofting and not from a cylinder, yet must offer the same snaps.
  VxArray<VxDbEntity*> sections = listOf(square, mouth), rounds = listOf(foot, mouth), guides;
  VxDbLoftOptions options;
  ASSERT_EQ(funnel.createLoftedSolid(sections, guides, nullptr, options), 0);
  VxDb3dSolid vase;
  ASSERT_EQ(vase.createLoftedSolid(rounds, guides, nullptr, options), 0);
  const Int64 upright = edgeThrough(*m_box, {5, 10, 0}), rim = edgeThrough(cylinder, {5, 0, 10});
  // The view from the top is the identity and looks along z, so the upright edge of the box
  // shrinks to a point in it. From the front the edge is seen at full length.
  const VxGeMatrix3d fromFront = VxGiViewport::along({0, -1, 0}, {0, 0, 1}).viewTransform(), fromTop;
  const struct
  {
    const char* what;
    VxDb3dSolid& solid;
    int mode;
    Int64 marker;
    // The first point is where the user points, which matters to the nearest snap. The second is
    // the one from which a perpendicular is dropped.
    VxGePoint3d pick, last;
    const VxGeMatrix3d& view;
    // The expected points are listed in the order that the sorting below produces. In the front
    // view the depth of the picked point does not count: {7, -50, 3} gives {5, 10, 3}, and a
    // height of 40 is held at the end of the edge, at 15.
    std::vector<VxGePoint3d> points;
  } cases[] = {
    {"ends", *m_box, 1, upright, {}, {}, fromFront, {{5, 10, -15}, {5, 10, 15}}},
    {"middle", *m_box, 2, upright, {}, {}, fromFront, {{5, 10, 0}}},
    {"perpendicular", *m_box, 8, upright, {}, {0, 0, 4}, fromFront, {{5, 10, 4}}},
    {"perpendicular, seen end on", *m_box, 8, upright, {}, {0, 0, 4}, fromTop, {{5, 10, 4}}},
    {"nearest", *m_box, 10, upright, {7, -50, 3}, {}, fromFront, {{5, 10, 3}}},
    {"nearest beyond the end", *m_box, 10, upright, {7, -50, 40}, {}, fromFront, {{5, 10, 15}}},
    {"nearest, seen end on", *m_box, 10, upright, {5, 10, 99}, {}, fromTop, {{5, 10, -15}}},
    {"no centre on a line", *m_box, 3, upright, {}, {}, fromFront, {}},
    {"no such mode", *m_box, 4, upright, {}, {}, fromFront, {}},
    {"centre of the rim", cylinder, 3, rim, {}, {}, fromTop, {{0, 0, 10}}},
    {"quadrants of the rim", cylinder, 5, rim, {}, {}, fromTop, {{-5, 0, 10}, {0, -5, 10}, {0, 5, 10}, {5, 0, 10}}},
    {"centre of a lofted rim", funnel, 3, edgeThrough(funnel, {5, 0, 30}), {}, {}, fromTop, {{0, 0, 30}}},
    {"where a lofted rim begins", vase, 1, edgeThrough(vase, {9, 0, 0}), {}, {}, fromTop, {{9, 0, 0}}},
    {"middle of a lofted side", funnel, 2, edgeThrough(funnel, {3, -9, 0}), {}, {}, fromTop, {{0, -9, 0}}},
    {"centre of a face", *m_box, 3, SolidGsMarker::indexToFaceMarker(1, 0), {}, {}, fromTop, {{0, 0, 15}}},
    {"tip of a cone", cone, 1, SolidGsMarker::indexToFaceMarker(1, 0), {}, {}, fromTop, {{0, 0, 10}}},
    {"no tip on a ball", ball, 1, SolidGsMarker::indexToFaceMarker(1, 0), {}, {}, fromTop, {}},
    {"nothing else of a face", *m_box, 2, SolidGsMarker::indexToFaceMarker(1, 0), {}, {}, fromTop, {}},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    VxGePoint3dArray points;
    VxArray<int> geomIds;
    // The status is 0 even when there is no such point or no such mode. The empty list is the
    // answer.
    EXPECT_EQ(one.solid.getOsnapPoints(one.mode, one.marker, one.pick, one.last, one.view, points, geomIds), 0);
    ASSERT_EQ(size_t(points.length()), one.points.size());
    // The coordinates x and y are rounded for the comparison. Otherwise noise around 0 could
    // decide which of the quadrants {0, -5, 10} and {0, 5, 10} comes first.
    std::sort(points.begin(), points.end(), [](const VxGePoint3d& a, const VxGePoint3d& b) {
      return std::make_tuple(std::round(a.x), std::round(a.y), a.z) <
             std::make_tuple(std::round(b.x), std::round(b.y), b.z);
    });
    for (int i = 0; i < points.length(); ++i)
      EXPECT_LT(points[i].distanceTo(one.points[size_t(i)]), closeBy);
  }
}

// The block is inserted with twice the width. A line that is perpendicular to a slanted edge in the drawing is not so
// in the block's own coordinates.
TEST_F(PartsOfEntities, PerpendicularInAStretchedBlock)
{
  VxDb3dSolid wedge;
  ASSERT_EQ(wedge.createWedge(10, 10, 10), 0);
  VxGeMatrix3d insertion;
  insertion(0, 0) = 2;
  VxGePoint3dArray points;
  VxArray<int> geomIds;
  // The slanted edge runs along (1, 0, -1) in the block and along (2, 0, -1) once stretched. From
  // {0, 5, 0} to the last point it is (1, 4, 2), and 1 * 2 - 2 * 1 = 0, so the foot is {0, 5, 0}.
  // With the last point brought into the block as {0.5, 9, 2}, the perpendicular would end at
  // {-0.75, 5, 0.75}.
  EXPECT_EQ(wedge.getOsnapPoints(8, edgeThrough(wedge, {0, 5, 0}), {}, {1, 9, 2}, {}, points, geomIds, insertion), 0);
  ASSERT_EQ(points.length(), 1);
  EXPECT_LT(points[0].distanceTo({0, 5, 0}), closeBy);
}

TEST_F(PartsOfEntities, CurvesWithoutAMiddleCostNothing)
{
  VxDb3dSolid ball, drill;
  ASSERT_TRUE(!ball.createSphere(5) && !drill.createFrustum(20, 1, 1, 1));
  // The drill runs beside the centre of the ball, so the rim it leaves is a curve in space and not
  // a circle. The point {3, 0, 4} lies on it: 9 + 16 = 25, and it is 1 away from the axis at x =
  // 2.
  ASSERT_EQ(drill.transformBy(VxGeMatrix3d::translation({2, 0, 0})), 0);
  ASSERT_EQ(ball.booleanOper(VxDb::kBoolSubtract, &drill), 0);
  const Int64 rim = edgeThrough(ball, {3, 0, 4});
  const auto snap = [&](int mode, int count) {
    VxGePoint3dArray points;
    VxArray<int> geomIds;
    EXPECT_EQ(ball.getOsnapPoints(mode, rim, {3, 0, 4}, {}, {}, points, geomIds), 0);
    EXPECT_EQ(points.length(), count);
  };
  // The search for a middle, which finds nothing, is measured against the nearest snap on the same
  // edge, so the limit does not hang on the speed of the machine.
  EXPECT_TRUE(takesAtMost(
    1, [&] { snap(2, 0); }, [&] { snap(10, 1); }, 20));
}

// In a perspective view the line of sight starts at the eye point, whatever the direction of view.
TEST_F(PartsOfEntities, NearestPointInPerspective)
{
  VxDbDatabase drawing;
  const VxGiViewport view = VxGiViewport::perspective({5, -90, 0}, {5, 0, 0}, {0, 0, 1});
  // The box belongs to no drawing. The drawing with the perspective view is therefore also made
  // the working one while the snap is computed.
  const VxGiScopedViewport current(&drawing, &view);
  VxDbDatabase* const before = (*VxDbHostApplicationServices::getRefPtr())->workingDatabase();
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);
  VxGePoint3dArray points;
  VxArray<int> geomIds;
  EXPECT_EQ(
    m_box->getOsnapPoints(10, edgeThrough(*m_box, {5, 10, 0}), {5, 0, 9}, {}, view.viewTransform(), points, geomIds),
    0);
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(before);
  // This check may leave the test at once, so it comes after the working database has been put
  // back. Otherwise that setting would still point to the drawing after its destruction.
  ASSERT_EQ(points.length(), 1);
  // The eye is 90 in front of the picked point and 100 in front of the edge, so the height 9 grows
  // to 9 * 100 / 90 = 10. A parallel line of sight would give 9.
  EXPECT_NEAR(points[0].z, 10, closeBy);
}

TEST_F(PartsOfEntities, EntitiesAreTakenApart)
{
  m_box->setColorIndex(3);
  std::map<double, int> areas;
  const std::vector<EntityPtr> faces = piecesOf(*m_box);
  for (const EntityPtr& face : faces)
  {
    ASSERT_TRUE(VxDbRegion::cast(face.get()));
    EXPECT_EQ(face->colorIndex(), 3);
    ++areas[std::round(areaOf(*face))];
  }
  EXPECT_EQ(areas, (std::map<double, int>{{200, 2}, {300, 2}, {600, 2}}));
  // A flat face becomes a region, and the region of a rectangle falls apart into its 4 sides.
  const std::vector<EntityPtr> lines = piecesOf(*faces[0]);
  ASSERT_EQ(lines.size(), 4u);
  for (const EntityPtr& line : lines)
    EXPECT_TRUE(VxDbLine::cast(line.get()));

  VxDb3dSolid cylinder, ball;
  ASSERT_EQ(cylinder.createFrustum(20, 5, 5, 5), 0);
  ASSERT_EQ(ball.createSphere(5), 0);
  int surfaces = 0;
  for (const EntityPtr& face : piecesOf(cylinder))
    surfaces += VxDbSurface::cast(face.get()) != nullptr;
  // The side of the cylinder is the one curved face and becomes a surface. The two flat ends do
  // not.
  EXPECT_EQ(surfaces, 1);
  const std::vector<EntityPtr> skin = piecesOf(ball);
  ASSERT_EQ(skin.size(), 1u);
  ASSERT_TRUE(VxDbSurface::cast(skin[0].get()));
  // Taking apart goes down step by step: the ball gives a surface, the surface a plain body, and
  // the body cannot be taken apart any further. A solid without a shape is refused in the same
  // way.
  const std::vector<EntityPtr> last = piecesOf(*skin[0]);
  ASSERT_EQ(last.size(), 1u);
  ASSERT_TRUE(VxDbBody::cast(last[0].get()));
  piecesOf(*last[0], Velt::NotApplicable);
  piecesOf(VxDb3dSolid(), Velt::NotApplicable);
}

TEST_F(PartsOfEntities, ReleaseTwelveGetsABlockOfThePieces)
{
  VxDbDatabase drawing;
  // The drawing takes over the box, so m_box is null from here on and TearDown() has nothing to
  // delete.
  VxDbObjectPointer<VxDb3dSolid> solid(post(drawing, m_box.release()));
  VxDbObject* replacement = nullptr;
  VxDbObjectId id;
  bool exchangesXData = true;
  ASSERT_EQ(impOf(*solid.object()).decomposeForR12Save(replacement, id, exchangesXData), 0);
  const std::unique_ptr<VxDbObject> owned(replacement);
  const VxDbBlockReference* const reference = VxDbBlockReference::cast(replacement);
  ASSERT_TRUE(reference);
  EXPECT_FALSE(exchangesXData);
  const VxDbObjectPointer<VxDbBlockTableRecord> block(reference->blockTableRecord());
  ASSERT_TRUE(block);
  // Names that start with *U belong to anonymous blocks.
  EXPECT_EQ(block->name().left(2), L"*U");
  VxDbBlockTableRecordIterator* entities = nullptr;
  ASSERT_EQ(block->newIterator(entities), 0);
  int count = 0;
  for (const std::unique_ptr<VxDbBlockTableRecordIterator> each(entities); !each->done(); each->step())
    ++count;
  EXPECT_EQ(count, 6 + 24);

  VxDbObjectPointer<VxDb3dSolid> empty(post(drawing, new VxDb3dSolid));
  // For an empty solid the call succeeds but offers no replacement. The pointer is reused here,
  // while the earlier block reference is still held by its owner above.
  EXPECT_EQ(impOf(*empty.object()).decomposeForR12Save(replacement, id, exchangesXData), 0);
  EXPECT_EQ(replacement, nullptr);
}

TEST_F(PartsOfEntities, RegionWithAHole)
{
  // The arguments are half the width and half the height, so rectangle(5, 10) measures 10 by 20.
  const auto rectangle = [](double x, double y) {
    auto* polyline = new VxDbPolyline;
    const VxGePoint2d corners[] = {{-x, -y}, {x, -y}, {x, y}, {-x, y}};
    for (const VxGePoint2d& corner : corners)
      polyline->addVertexAt(polyline->numVerts(), corner);
    polyline->setClosed(true);
    return EntityPtr(polyline);
  };
  const EntityPtr outer = rectangle(5, 10), inner = rectangle(2, 2);
  VxArray<VxDbEntity*> curves;
  curves.append(outer.get());
  curves.append(inner.get());
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  // Nested curves give one region each. The inner one is not cut out of the outer one by itself.
  ASSERT_EQ(regions.length(), 2);
  std::unique_ptr<VxDbRegion> plate(regions[0]), hole(regions[1]);
  // The order of the two regions is not relied upon. The larger one becomes the plate.
  if (areaOf(*plate) < areaOf(*hole))
    std::swap(plate, hole);
  EXPECT_NEAR(areaOf(*plate), 200, closeBy);
  ASSERT_EQ(plate->booleanOper(VxDb::kBoolSubtract, hole.get()), 0);

  VxGePoint3dArray points;
  VxArray<int> snapModes, geomIds;
  ASSERT_EQ(plate->getGripPoints(points, snapModes, geomIds), 0);
  // The outline and the hole have 4 corners each, which gives 8 grips, and 4 sides each, which
  // gives 8 pieces.
  EXPECT_EQ(points.length(), 8);
  EXPECT_EQ(piecesOf(*plate).size(), 8u);
}
