// Tests that faces and edges of solids with a history keep their names when the history changes.
#include "../naming/namedSolids.h"
#include "dbSpline.h"
#include "dbUndo.h"
#include "giMarker.h"
#include "recordedSolids.h"
#include "region/dbRegion.h"
#include "solhist/nodes/dbShSweep.h"
#include "solid/orphanedSteps.h"
#include "solid/solidParts.h"
#include "surfaces/options/dbSweepOptions.h"
#include "throughFile.h"

#include <cmath>

namespace {

UInt32 stepOfNode(const VxDbObjectId& node)
{
  return VxDbObjectPointer<VxDbShHistoryNode>(node)->stepId();
}

// Returns how many faces of the solid were named by this step.
int facesOfStep(const VxDbObjectId& solid, UInt32 step)
{
  const BodyOf owner(solid);
  int count = 0;
  for (const auto& face : owner.topology().getFaces())
  {
    VxArray<UInt32> steps;
    Manager::getStepIdsFromEntity(face.entity(), false, steps);
    count += steps.contains(step);
  }
  return count;
}

std::unique_ptr<VxDbPolyline> square(bool isBackwards)
{
  auto outline = std::make_unique<VxDbPolyline>();
  for (const VxGePoint2d& corner : {VxGePoint2d(-5, -5), {5, -5}, {5, 5}, {-5, 5}})
    outline->addVertexAt(isBackwards ? 0 : outline->numVerts(), corner);
  outline->setClosed(true);
  return outline;
}

// Extrudes the square, and cuts a half-round slot of this radius into the middle of one side.
void makeSlotted(VxDb3dSolid& solid, double radius)
{
  VxDbSweepOptions options;
  ASSERT_EQ(solid.setRecordHistory(true), 0);
  ASSERT_EQ(solid.createExtrudedSolid(square(false).get(), {0, 0, 10}, options), 0);
  VxDb3dSolid drill;
  ASSERT_EQ(drill.createFrustum(40, radius, radius, radius), 0);
  ASSERT_EQ(drill.transformBy(VxGeMatrix3d::translation({5, 0, 0})), 0);
  ASSERT_EQ(solid.booleanOper(VxDb::kBoolSubtract, &drill), 0);
}

}   // namespace

TEST_F(RecordedSolids, FacesAreNamedByTheStepsThatMadeThem)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  const UInt32 first = stepOfNode(stepsOf(a)[0]), second = stepOfNode(stepsOf(b)[0]);
  EXPECT_NE(first, second);
  EXPECT_EQ(facesOfStep(a, first), 6);
  ASSERT_EQ(combine(a, VxDb::kBoolIntersect, b), 0);
  EXPECT_EQ(facesOfStep(a, first), 2);
  EXPECT_EQ(facesOfStep(a, second), 4);
}

TEST_F(RecordedSolids, ADamagedStepNumberCostsNoOtherNames)
{
  const VxDbObjectId damaged = box(2, 3, 4), whole = box(10, 10, 10);
  const UInt32 step = stepOfNode(stepsOf(whole)[0]);
  VxDbObjectPointer<VxDbShHistoryNode>(stepsOf(damaged)[0], VxDb::kForWrite)->setStepId(UINT32_MAX);
  VxDbDatabase read(false), again(false);
  ASSERT_EQ(throughFile(*drawing, file("drawing"), false, read), 0);
  host().setWorkingDatabase(&read);
  EXPECT_EQ(resize(counterpart(read, damaged), 0, 5), 0);
  ASSERT_EQ(throughFile(read, file("drawing"), false, again), 0);
  const VxDbObjectPointer<Manager> names(Manager::getInstanceFromDatabase(&again, false));
  EXPECT_TRUE(names && names->isValidStep(step));
  host().setWorkingDatabase(drawing.get());
}

TEST_F(RecordedSolids, NamedEdgeFollowsTheStepThatMovesIt)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  const UInt32 id = idOfEdge(a, {2, 0, 5});
  ASSERT_NE(id, 0u);
  EXPECT_EQ(resize(a, 1, 6), 0);
  const std::vector<VxGePoint3d> places = midpointsOf(id, a);
  ASSERT_EQ(places.size(), 1u);
  EXPECT_TRUE(places[0].isEqualTo({3, 0, 5}));
}

// The two sides of a half disk have both vertices in common. Redrawing the profile from the other vertex must not change which edge
// is which, also right after an undo.
TEST_F(RecordedSolids, EdgesOfAHalfDiskAreNotConfused)
{
  const auto halfDisk = [](double radius, bool fromRight) {
    auto outline = std::make_unique<VxDbPolyline>();
    outline->addVertexAt(0, VxGePoint2d(fromRight ? radius : -radius, 0), fromRight ? 1 : 0);
    outline->addVertexAt(1, VxGePoint2d(fromRight ? -radius : radius, 0), fromRight ? 0 : 1);
    outline->setClosed(true);
    return outline;
  };
  const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    VxDbSweepOptions options;
    ASSERT_EQ(solid->setRecordHistory(true), 0);
    ASSERT_EQ(solid->createExtrudedSolid(halfDisk(5, false).get(), {0, 0, 10}, options), 0);
  }
  const UInt32 left = idOfEdge(id, {-5, 0, 5}), right = idOfEdge(id, {5, 0, 5});
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    SubentIds ids;
    ids.add(edgeThrough(*solid.object(), {5, 0, 4}));
    ASSERT_EQ(solid->filletEdges(ids, ::listOf({0.5}), VxArray<double>(), VxArray<double>()), 0);
  }
  const UInt32 leftLater = idOfEdge(id, {-5, 0, 5});
  for (const double radius : {5, 6})
  {
    vxdbBeginUndoGroup(drawing.get());
    EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(id)[0], VxDb::kForWrite)
                ->setSweepEntity(halfDisk(radius, true).release()),
              0);
    EXPECT_EQ(rebuild(id), 0);
    vxdbEndUndoGroup(drawing.get());
    for (const UInt32 edge : {left, leftLater})
    {
      ASSERT_EQ(midpointsOf(edge, id).size(), 1u);
      EXPECT_TRUE(midpointsOf(edge, id)[0].isEqualTo({-radius, 0, 5}));
    }
    EXPECT_TRUE(midpointsOf(right, id).empty());
  }
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_TRUE(midpointsOf(left, id)[0].isEqualTo({-5, 0, 5}));
}

// Both edges of the slot lie between the same two faces, so only the faces around these tell them apart, whichever edge comes first
// in the body.
TEST_F(RecordedSolids, EdgesOfARoundSlotAreNotConfused)
{
  const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
  makeSlotted(*VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite).object(), 1);
  const UInt32 edges[] = {idOfEdge(id, {5, -1, 5}), idOfEdge(id, {5, 1, 5})};
  const auto expectInPlace = [&](const VxDbObjectId& solid) {
    for (const int i : {0, 1})
    {
      ASSERT_EQ(midpointsOf(edges[i], solid).size(), 1u);
      EXPECT_TRUE(midpointsOf(edges[i], solid)[0].isEqualTo({5, i ? 1.0 : -1.0, 5}));
    }
  };
  expectInPlace(id);
  EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(id)[0], VxDb::kForWrite)->setSweepEntity(square(true).release()),
            0);
  VxDbDatabase read(false);
  ASSERT_EQ(throughFile(*drawing, file("slot"), false, read), 0);
  host().setWorkingDatabase(&read);
  for (VxDbDatabase* const one : {drawing.get(), &read})
  {
    const VxDbObjectId solid = counterpart(*one, id);
    EXPECT_EQ(rebuild(solid), 0);
    expectInPlace(solid);
  }
  host().setWorkingDatabase(drawing.get());
}

// If two collinear sides of the profile are joined, the fillets on the edges of both become one, which must keep its colour.
TEST_F(RecordedSolids, BlendsOfSidesThatAreJoinedKeepTheirPaint)
{
  const auto outline = [](std::initializer_list<VxGePoint2d> corners) {
    auto line = std::make_unique<VxDbPolyline>();
    for (const VxGePoint2d& corner : corners)
      line->addVertexAt(line->numVerts(), corner);
    line->setClosed(true);
    return line;
  };
  const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
  constexpr double high = 10, radius = 1;
  // Returns a point on the fillet of the upper edge between these vertices of the profile.
  const auto onBlend = [=](const VxGePoint2d& from, const VxGePoint2d& to) {
    const VxGeVector2d along = to - from, inward = VxGeVector2d(-along.y, along.x) / along.length();
    const double deep = radius * (1 - std::sqrt(0.5));
    const VxGePoint2d point = from + along * 0.5 + inward * deep;
    return VxGePoint3d(point.x, point.y, high - deep);
  };
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    VxDbSweepOptions options;
    ASSERT_EQ(solid->setRecordHistory(true), 0);
    ASSERT_EQ(
      solid->createExtrudedSolid(outline({{0, 0}, {10, 0}, {14, 1}, {14, 12}, {0, 12}}).get(), {0, 0, high}, options),
      0);
    SubentIds edge;
    edge.add(edgeThrough(*solid.object(), {12, 0.5, high}));
    ASSERT_EQ(solid->filletEdges(edge, ::listOf({radius}), VxArray<double>(), VxArray<double>()), 0);
    ASSERT_EQ(solid->setSubentColor(faceAt(*solid.object(), onBlend({10, 0}, {14, 1})), VxCmColor::fromIndex(1)), 0);
  }
  EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(id)[0], VxDb::kForWrite)
              ->setSweepEntity(outline({{0, 0}, {14, 1}, {14, 12}, {0, 12}}).release()),
            0);
  EXPECT_EQ(rebuild(id), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(id);
  VxCmColor color;
  EXPECT_EQ(solid->getSubentColor(faceAt(*solid.object(), onBlend({0, 0}, {14, 1})), color), 0);
  EXPECT_EQ(color.colorIndex(), 1);
}

// The colour of a side must stay on the remaining parts of the side, and must not appear on new sides. The colour of a circle
// continues on all sides of the polygon that replaces it.
TEST_F(RecordedSolids, NewSidesOfAProfileAreNotPainted)
{
  const auto polygon = [](const std::vector<VxGePoint2d>& corners) {
    auto outline = std::make_unique<VxDbPolyline>();
    for (const VxGePoint2d& corner : corners)
      outline->addVertexAt(outline->numVerts(), corner);
    outline->setClosed(true);
    return outline;
  };
  const auto plate = polygon({{-20, -15}, {20, -15}, {20, 15}, {-20, 15}});
  const VxDbCircle disk({0, 0, 0}, VxGeVector3d::kZAxis, 20);
  const struct
  {
    const char* change;
    const VxDbEntity& before;
    std::vector<VxGePoint2d> after;
    int painted;
  } cases[] = {
    {"corner cut off", *plate, {{-20, -15}, {15, -15}, {20, -10}, {20, 15}, {-20, 15}}, 1},
    {"notch", *plate, {{-20, -15}, {20, -15}, {20, -5}, {15, -5}, {15, 5}, {20, 5}, {20, 15}, {-20, 15}}, 2},
    {"disk to square", disk, {{-20, -20}, {20, -20}, {20, 20}, {-20, 20}}, 4},
  };
  for (const auto& one : cases)
  {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    const std::unique_ptr<VxDbEntity> before(VxDbEntity::cast(one.before.clone()));
    ASSERT_EQ(solid->setRecordHistory(true), 0);
    VxDbSweepOptions options;
    ASSERT_EQ(solid->createExtrudedSolid(before.get(), {0, 0, 10}, options), 0);
    ASSERT_EQ(solid->setSubentColor(faceAt(*solid.object(), {20, 0, 5}), VxCmColor::fromIndex(1)), 0);
    EXPECT_EQ((VxDbObjectPointer<VxDbShExtrusion>(stepsOf(id)[0], VxDb::kForWrite)
                 ->setSweepEntity(polygon(one.after).release())),
              0);
    EXPECT_EQ(imp(solid).reevaluateHistory(true, nullptr), 0);
    const SubentIds faces = facesTowards(*solid.object());
    int painted = 0;
    for (int i = 0; i < faces.count(); ++i)
    {
      VxCmColor color;
      painted += !solid->getSubentColor(faces[i], color) && color.colorIndex() == 1;
    }
    EXPECT_EQ(painted, one.painted) << one.change;
  }
}

// In earlier releases a spline with corners made a single side. Its colour must be on all sides that this spline makes now. To get such
// a solid, the test paints the side of a smooth spline, and then moves control points of the curve that the step keeps.
TEST_F(RecordedSolids, OneSideOfAnEarlierReleaseIsSeveralNow)
{
  VxGePoint3dArray points = pointsOf(
    {{0, -5, 0}, {5, -5, 0}, {5, 0, 0}, {5, 5, 0}, {0, 5, 0}, {-5, 5, 0}, {-5, 0, 0}, {-5, -5, 0}, {0, -5, 0}});
  VxGeKnotVector knots;
  for (const double knot : {0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4})
    knots.append(knot);
  VxDbSpline round(VxGeNurbCurve3d(2, knots, points));
  const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    VxDbSweepOptions options;
    ASSERT_EQ(solid->setRecordHistory(true), 0);
    ASSERT_EQ(solid->createExtrudedSolid(&round, {0, 0, 10}, options), 0);
    ASSERT_EQ(solid->setSubentColor(faceAt(*solid.object(), {5, 0, 5}), VxCmColor::fromIndex(1)), 0);
  }
  {
    const VxDbObjectPointer<VxDbShExtrusion> step(stepsOf(id)[0], VxDb::kForWrite);
    VxDbSpline* const kept = VxDbSpline::cast(step->sweepEntity());
    for (const auto& [index, x] : {std::pair(2, 7), {6, -7}})
      ASSERT_EQ(kept->setControlPointAt(index, {double(x), 0, 0}), 0);
    ASSERT_EQ(step->setHeight(12), 0);
  }
  ASSERT_EQ(rebuild(id), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(id);
  const SubentIds sides = curvedFaces(*solid.object());
  EXPECT_EQ(sides.count(), 3);
  for (int i = 0; i < sides.count(); ++i)
  {
    VxCmColor color;
    EXPECT_EQ(solid->getSubentColor(sides[i], color), 0);
    EXPECT_EQ(color.colorIndex(), 1);
  }
}

// A plate gets another size, while its holes stay or move with its centre. The colour must stay in the same hole.
TEST_F(RecordedSolids, PaintStaysInItsHole)
{
  constexpr double high = 10, radius = 3;
  const auto plate = [](const VxGeVector2d& size, const std::vector<VxGePoint2d>& holes) {
    const auto regionOf = [](VxDbEntity& line) {
      VxArray<VxDbRegion*> regions;
      EXPECT_EQ(VxDbRegion::createFromCurves(::listOf(line), regions), 0);
      return std::unique_ptr<VxDbRegion>(regions[0]);
    };
    VxDb3dPolyline outline(VxDb::kSimplePoly,
                           pointsOf({{0, 0, 0}, {size.x, 0, 0}, {size.x, size.y, 0}, {0, size.y, 0}}), true);
    std::unique_ptr<VxDbRegion> region = regionOf(outline);
    for (const VxGePoint2d& hole : holes)
    {
      VxDbCircle circle({hole.x, hole.y, 0}, VxGeVector3d::kZAxis, radius);
      EXPECT_EQ(region->booleanOper(VxDb::kBoolSubtract, regionOf(circle).get()), 0);
    }
    return region;
  };
  // If the painted hole had moved with the centre, it would be where the last hole is.
  const std::vector<VxGePoint2d> holes = {{10, 10}, {10, 20}, {25, 10}, {25, 20},
                                          {40, 10}, {40, 20}, {55, 10}, {55, 20}};
  constexpr size_t painted = 2;
  for (const VxGeVector2d& gone : {VxGeVector2d(0, 0), VxGeVector2d(30, 10)})
  {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    const auto wall = [&](const VxGePoint2d& hole) { return VxGePoint3d(hole.x + radius, hole.y, high / 2); };
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      VxDbSweepOptions options;
      ASSERT_EQ(solid->setRecordHistory(true), 0);
      ASSERT_EQ(solid->createExtrudedSolid(plate({65, 30}, holes).get(), {0, 0, high}, options), 0);
      ASSERT_EQ(solid->setSubentColor(faceAt(*solid.object(), wall(holes[painted])), VxCmColor::fromIndex(1)), 0);
    }
    std::vector<VxGePoint2d> next;
    for (const VxGePoint2d& hole : holes)
      next.push_back(hole + gone);
    EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(id)[0], VxDb::kForWrite)
                ->setSweepEntity(plate({125, 50}, next).release()),
              0);
    EXPECT_EQ(rebuild(id), 0);
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    for (const VxGePoint2d& hole : next)
    {
      VxCmColor color;
      EXPECT_EQ(!solid->getSubentColor(faceAt(*solid.object(), wall(hole)), color) && color.colorIndex() == 1,
                &hole == &next[painted])
        << gone.x << ", hole at " << hole.x << ", " << hole.y;
    }
  }
}

// Both edges of a round slot lie between the same two faces, and so do their fillets. One fillet is painted, and must stay the
// painted one when the profile is drawn in the opposite direction, and in a mirrored solid.
TEST_F(RecordedSolids, PaintStaysWithOneOfTwoEqualBlends)
{
  constexpr double slot = 2, radius = 0.3;
  const VxGePoint3d centre(5 - radius, std::sqrt(slot * slot + 2 * slot * radius), 5), mouth(5, slot, 5);
  const VxGePoint3d onBlend = centre + (mouth - centre).normal() * radius;
  const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    makeSlotted(*solid.object(), slot);
    SubentIds edges;
    for (const double y : {slot, -slot})
      edges.add(edgeThrough(*solid.object(), {5, y, 5}));
    ASSERT_EQ(solid->filletEdges(edges, ::listOf({radius, radius}), VxArray<double>(), VxArray<double>()), 0);
    ASSERT_EQ(solid->setSubentColor(faceAt(*solid.object(), onBlend), VxCmColor::fromIndex(1)), 0);
  }
  const auto expectPaintAt = [&](double side) {
    EXPECT_EQ(rebuild(id), 0);
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    for (const double y : {side, -side})
    {
      VxCmColor color;
      const VxDbSubentId blend = faceAt(*solid.object(), {onBlend.x, y * onBlend.y, onBlend.z});
      EXPECT_EQ(!solid->getSubentColor(blend, color) && color.colorIndex() == 1, y == side) << y;
    }
  };
  expectPaintAt(1);
  EXPECT_EQ(VxDbObjectPointer<VxDbShExtrusion>(stepsOf(id)[0], VxDb::kForWrite)->setSweepEntity(square(true).release()),
            0);
  expectPaintAt(1);
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)
              ->transformBy(VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kYAxis))),
            0);
  expectPaintAt(-1);
}

TEST_F(RecordedSolids, PaintedFacesGetOtherColoursWithoutNewNames)
{
  const VxDbObjectId id = box(10, 10, 10);
  const VxGePoint3d right(5, 0, 0), back(0, 5, 0);
  for (const auto& [face, color] : {std::pair(right, 1), {back, 2}, {right, 3}})
  {
    managerOf(*drawing)->setStatus(color == 3 ? Manager::kNoNewIds : Manager::kFull);
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(solid->setSubentColor(faceAt(*solid.object(), face), VxCmColor::fromIndex(color)), 0);
  }
  EXPECT_EQ(rebuild(id), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(id);
  VxCmColor color;
  EXPECT_EQ(solid->getSubentColor(faceAt(*solid.object(), right), color), 0);
  EXPECT_EQ(color.colorIndex(), 3);
}

// A box that was made while the manager gave no numbers gets its step number as soon as one of its edges is named, and is then
// rebuilt with it.
TEST_F(RecordedSolids, StepWithoutNumberGetsOneWhenItIsNeeded)
{
  managerOf(*drawing)->setStatus(Manager::kNoNewIds);
  const VxDbObjectId a = box(10, 10, 10);
  EXPECT_EQ(stepOfNode(stepsOf(a)[0]), 0u);
  managerOf(*drawing)->setStatus(Manager::kFull);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(a, VxDb::kForWrite);
    VxDbAssocPersSubentManager::removePersSubentNamingDataFromBody(solid->getLockedWritableKELBody());
    solid->commitWritableKELBody();
  }
  const UInt32 id = idOfEdge(a, {5, 0, 5});
  EXPECT_NE(id, 0u);
  const UInt32 step = stepOfNode(stepsOf(a)[0]);
  EXPECT_NE(step, 0u);
  EXPECT_EQ(facesOfStep(a, step), 6);
  EXPECT_EQ(resize(a, 0, 12), 0);
  ASSERT_EQ(midpointsOf(id, a).size(), 1u);
  EXPECT_TRUE(midpointsOf(id, a)[0].isEqualTo({6, 0, 5}));
}

TEST_F(RecordedSolids, StepsWithoutNumbersGetThemBeforeABlend)
{
  for (const bool isRebuiltBefore : {false, true})
  {
    SCOPED_TRACE(isRebuiltBefore);
    managerOf(*drawing)->setStatus(Manager::kOff);
    const VxDbObjectId id = box(10, 10, 10);
    ASSERT_EQ(combine(id, VxDb::kBoolSubtract, box(4, 4, 20)), 0);
    managerOf(*drawing)->setStatus(Manager::kFull);
    EXPECT_EQ(isRebuiltBefore ? rebuild(id) : Velt::Ok, 0);
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      SubentIds ids;
      ids.add(edgeThrough(*solid.object(), {5, 5, 0}));
      EXPECT_EQ(solid->filletEdges(ids, ::listOf({1.0}), VxArray<double>(), VxArray<double>()), 0);
    }
    EXPECT_EQ(resize(id, 0, 20), 0);
    EXPECT_NEAR(volumeAt(id), 1840 - 10 * (1 - M_PI / 4), 1e-6);
  }
}

// The side of the tool lies in the same plane as that of the plate, so only the names tell them apart. The tool must get its names
// even if there is no working drawing.
TEST_F(RecordedSolids, ToolsFromMemoryAreNamedWithoutAWorkingDrawing)
{
  host().setWorkingDatabase(nullptr);
  const VxDbObjectId id = box(60, 40, 8);
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    VxDb3dSolid boss;
    ASSERT_EQ(boss.createBox(20, 20, 20), 0);
    ASSERT_EQ(boss.transformBy(VxGeMatrix3d::translation({20, 0, 12})), 0);
    ASSERT_EQ(solid->booleanOper(VxDb::kBoolUnite, &boss), 0);
    SubentIds ids;
    ids.add(edgeThrough(*solid.object(), {10, 0, 4}));
    ASSERT_EQ(solid->filletEdges(ids, ::listOf({2.0}), VxArray<double>(), VxArray<double>()), 0);
  }
  const double rounding = volumeAt(id) - (60 * 40 * 8 + 20 * 20 * 18);
  EXPECT_EQ(resize(id, 0, 70), 0);
  EXPECT_NEAR(volumeAt(id), 70 * 40 * 8 + 20 * 20 * 18 + rounding, 1e-6);
}

TEST_F(RecordedSolids, ErasedStepsGiveUpTheirNumbersAndTakeThemBack)
{
  const VxDbObjectId a = box(10, 10, 10);
  const UInt32 step = stepOfNode(stepsOf(a)[0]);
  EXPECT_TRUE(managerOf(*drawing)->isValidStep(step));
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite)->erase(), 0);
  EXPECT_FALSE(managerOf(*drawing)->isValidStep(step));
  EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(a, VxDb::kForWrite, true)->erase(false), 0);
  EXPECT_EQ(stepOfNode(stepsOf(a)[0]), step);
  EXPECT_TRUE(managerOf(*drawing)->isValidStep(step));
  EXPECT_TRUE(managerOf(*drawing)->isSolidId(step));
}

TEST_F(RecordedSolids, PurgeFindsOrphanedStepsAlone)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  const UInt32 id = idOfEdge(a, {2, 0, 5});
  {
    const ManagerPtr manager = managerOf(*drawing);
    manager->reportSolidId(manager->createNewStep(true));
  }
  EXPECT_EQ(vxdbiPurgeOrphanedSolidHistory(drawing.get()), 1);
  EXPECT_EQ(vxdbiPurgeOrphanedSolidHistory(drawing.get()), 0);
  EXPECT_EQ(resize(a, 1, 6), 0);
  EXPECT_EQ(midpointsOf(id, a).size(), 1u);
}

// Parts of steps are addressed through the solid: the place of the step is in the upper byte of the index.
TEST_F(RecordedSolids, PartsOfSteps)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20);
  ASSERT_EQ(combine(a, VxDb::kBoolSubtract, b), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(a);
  const VxDbSubentId edgeOfFirst(VxDb::kEdgeSubentType, 1 | 1 << 24);
  ENTITY* const edge = solid->internalSubentPtr(edgeOfFirst);
  ASSERT_NE(edge, nullptr);
  const VxModeler::Topo::VxKelEdge whole(edge);
  EXPECT_NEAR(whole.getStartPoint().distanceTo(whole.getEndPoint()), 10, 1e-9);
  EXPECT_EQ(solid->internalSubentPtr(VxDbSubentId(VxDb::kEdgeSubentType, 1 | 4 << 24)), nullptr);

  const BodyOf owner(a);
  int inner = 0;
  for (const auto& face : owner.topology().getFaces())
  {
    const VxDbSubentId id = internalSubentId(solid.object(), face.entity());
    EXPECT_EQ(id.type(), VxDb::kFaceSubentType);
    inner += VxDbShHistory::primitiveIndex(id) == 2;
  }
  EXPECT_EQ(inner, 4);

  // A face in the picture of a step leads to what is left of it in the solid.
  const auto leftOf = [&](int step, const VxGePoint3d& middle) {
    const VxDbObjectPointer<VxDbShBox> node(stepsOf(a)[step - 1]);
    const VxModeler::Topo::VxKelBody body(node->bodyForSharing());
    for (const auto& face : body.getFaces())
      if (VxGePoint3d center; face.getSnapCenter(center) && center.isEqualTo(middle))
        return gsMarkerToSolidIndex(
          solid.object(), SolidGsMarker::indexToFaceMarker(UInt32(node->kelSubentId(face.entity()).index()), step));
    ADD_FAILURE() << "no such face";
    return UInt64(0);
  };
  const ENTITY* const right =
    solid->internalSubentPtr(VxDbSubentId(VxDb::kFaceSubentType, Int64(leftOf(1, {5, 0, 0}))));
  ASSERT_NE(right, nullptr);
  VxGePoint3d center;
  EXPECT_TRUE(VxModeler::Topo::VxKelFace(const_cast<ENTITY*>(right)).getSnapCenter(center));
  EXPECT_TRUE(center.isEqualTo({5, 0, 0}));
  EXPECT_EQ(leftOf(2, {0, 0, 10}), 0u) << "the cut has used it up";
}

// A solid without a history keeps its names when it becomes a step, because others may refer to its parts by them.
TEST_F(RecordedSolids, PartsOfABodyThatEntersAsItIs)
{
  const VxDbObjectId a = box(10, 10, 10), b = box(4, 4, 20, false);
  const VxGePoint3d end(2, 0, 10);
  const VxDbLine acrossTop({-2, 0, 10}, end);
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(b, VxDb::kForWrite)->imprintEntity(&acrossTop), 0);
  UInt32 corner = 0;
  {
    BodyOf owner(b);
    for (const auto& vertex : owner.topology().getVertices())
      if (ENTITY* entity = vertex.entity(); vertex.getPoint().isEqualTo(end))
        corner = managerOf(*drawing)->createNewPersSubent(owner.body, entity, owner.solid.object(), false);
  }
  ASSERT_EQ(combine(a, VxDb::kBoolUnite, b), 0);
  for (const double length : {10, 12})
  {
    EXPECT_EQ(resize(a, 0, length), 0);
    const BodyOf owner(a);
    int ofSecond = 0;
    for (const auto& face : owner.topology().getFaces())
      ofSecond += VxDbShHistory::primitiveIndex(internalSubentId(owner.solid.object(), face.entity())) == 2;
    EXPECT_EQ(ofSecond, 11);
    VxArray<ENTITY*> found;
    managerOf(*drawing)->getEntitiesFromPersSubentId(corner, owner.body, owner.solid.object(), found);
    ASSERT_EQ(found.length(), 1);
    EXPECT_TRUE(VxModeler::Topo::VxKelVertex(found[0]).getPoint().isEqualTo(end));
  }

  // Each time an explicit body is evaluated, the names of the new step must replace those of the previous one.
  BodyOf owner(a);
  VxArray<UInt32> steps[2];
  for (VxArray<UInt32>& list : steps)
  {
    const ManagerPtr manager = managerOf(*drawing);
    manager->reevaluatePrimitive(manager->createNewStep(true), true, owner.body);
    Manager::getStepIdsFromEntity(owner.topology().getFaces()[0].entity(), false, list);
  }
  EXPECT_EQ(steps[0].length(), steps[1].length());
}
