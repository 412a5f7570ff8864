// Tests of implied actions. An entity that can rebuild itself gets such an action as soon as another action depends on
// the entity.
#include "followedCurves.h"

#include "../surfaces/edgeRefs.h"
#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "kernelJournal.h"
#include "naming/dbAssocPersSubentManager.h"

namespace {

using Implied = VxDbAssocImpliedSurfaceOrSolidActionBody;
using Names = VxDbAssocPersSubentManager;

class ImpliedActions : public FollowedCurves
{
protected:
  static UInt32 stepOf(const VxDbObjectId& id)
  {
    return Names::getStepIdForObject(VxDbObjectPointer<VxDbEntity>(id).object(), false, true);
  }
};

TEST_F(ImpliedActions, SurfacesAndSolidsThatGetOne)
{
  // The profile is never added to the drawing, so the surface has nothing to follow and can be
  // rebuilt only from its own data.
  VxDbLine profile({0, 0, 0}, {10, 0, 0});
  VxDbSweepOptions options;
  auto* const extruded = new VxDbExtrudedSurface;
  ASSERT_EQ(extruded->createExtrudedSurface(&profile, {0, 0, 5}, options), 0);
  auto* const recorded = new VxDb3dSolid;
  EXPECT_EQ(recorded->setRecordHistory(true), Velt::NoDatabase) << "steps are recorded in a drawing";
  EXPECT_FALSE(recorded->recordHistory());
  ASSERT_EQ(recorded->createBox(1, 2, 3), 0);
  const VxDbObjectId surface = post(drawing, extruded), solid = post(drawing, recorded);
  EXPECT_EQ((VxDbObjectPointer<VxDb3dSolid>(solid, VxDb::kForWrite)->setRecordHistory(true)), 0);
  const VxDbObjectId plain = post(drawing, square().release());
  const VxDbObjectId bare = postBox(drawing, 4);

  // Read before the implied action exists, because adding it must leave the step number of a solid
  // with recorded history as it was.
  const UInt32 stepOfSolid = stepOf(solid);
  VxDbObjectId action;
  EXPECT_EQ(Implied::createAndPostToDatabase(plain, action), Velt::WrongClass);
  EXPECT_TRUE(action.isNull());
  for (const VxDbObjectId& none : {plain, bare})
    EXPECT_FALSE(Implied::needsToAddToEntity(none));
  for (const VxDbObjectId& one : {surface, solid})
  {
    EXPECT_TRUE(Implied::needsToAddToEntity(one));
    EXPECT_EQ(Implied::addToEntityIfNeeded(one), 0);
    EXPECT_FALSE(Implied::needsToAddToEntity(one));
  }
  EXPECT_NE(stepOf(surface), 0u);
  EXPECT_EQ(stepOf(solid), stepOfSolid);
  // The command has no edits of its own; it lets the new actions be evaluated. They must give back
  // the same sizes, 10 * 5 = 50 and 1 * 2 * 3 = 6.
  command([] {});
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  EXPECT_NEAR(volumeAt(solid), 6, 1e-6);
}

// Edits that are not associative stay until the surface gets another size, because only then is it rebuilt. Live edits
// are then made again. The same holds for copies.
TEST_F(ImpliedActions, KeepPermanentEdits)
{
  const VxDbObjectId surface = extrude(drawing, post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), {0, 10, 0}),
                     wall = extrude(drawing, post(drawing, new VxDbLine({0, 0, 0}, {0, 0, 10})), {0, 10, 0});
  for (const bool isLive : {false, true})
  {
    // The first round extends the edge at x = 10 permanently, which gives 12 * 10 = 120. The
    // second extends the edge at y = 10 live, which gives 12 * 12 = 144. That edge is 12 long by
    // then, so its middle is at x = 6.
    auto edges = listOf({edgeAt<VxDbSurface>(surface, isLive ? VxGePoint3d(6, 10, 0) : VxGePoint3d(10, 5, 0))});
    edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
      EXPECT_EQ(surface.extendEdges(edges, 2, VxDbSurface::kExtendEdge, isLive), 0);
    });
    // The fillet takes the surface as an input, so another action depends on it and the implied
    // action is needed. It trims nothing, and so the areas show the extensions alone.
    command([&] {
      VxDbObjectId action;
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createFilletSurfaceAction(post(drawing, new VxDbSurface), surface,
                                                                         {6, 5, 0}, wall, {0, 5, 6}, 2, VxDb::kTrimNone,
                                                                         {}, action, true),
                0);
    });
    EXPECT_NEAR(areaAt(surface), isLive ? 144 : 120, 1e-6);
  }
  const VxDbObjectId copy = copyAlone(surface);
  for (const VxDbObjectId& id : {surface, copy})
  {
    // A new height rebuilds the surface from its profile, which is 10 long. The permanent
    // extension is lost and the live one is made again: 10 * (20 + 2) = 220.
    edit<VxDbExtrudedSurface>(id, [](VxDbExtrudedSurface& surface) { EXPECT_EQ(surface.setHeight(20), 0); });
    EXPECT_NEAR(areaAt(id), 220, 1e-6);
  }
}

TEST_F(ImpliedActions, KeepEditsMadeOutsideTheDrawing)
{
  VxDbLine profile({0, 0, 0}, {10, 0, 0});
  VxDbSweepOptions options;
  auto* const extruded = new VxDbExtrudedSurface;
  ASSERT_EQ(extruded->createExtrudedSurface(&profile, {0, 10, 0}, options), 0);
  auto edges = listOf({VxDbFullSubentPath(VxDbObjectId(), VxDb::kEdgeSubentType, 1)});
  // The surface is not in a drawing yet, so the path to its edge has no object id.
  ASSERT_EQ(extruded->extendEdges(edges, 2, VxDbSurface::kExtendEdge, false), 0);
  const VxDbObjectId surface = post(drawing, extruded);
  EXPECT_NEAR(areaAt(surface), 120, 1e-6);
  edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
    edges = listOf({VxDbFullSubentPath(surface.objectId(), VxDb::kEdgeSubentType, 1)});
    EXPECT_EQ(surface.extendEdges(edges, 1, VxDbSurface::kExtendEdge, true), 0);
  });
  // The live edit must start from the 120 that the surface has now. Its edge is at least 10 long,
  // so the area grows to at least 130; a start from the profile alone would give only 100 + 10.
  EXPECT_GT(areaAt(surface), 129);
}

TEST_F(ImpliedActions, CostOneBuild)
{
  VxDbLine profile({0, 0, 0}, {10, 0, 0});
  VxDbSweepOptions options;
  auto* const extruded = new VxDbExtrudedSurface;
  ASSERT_EQ(extruded->createExtrudedSurface(&profile, {0, 10, 0}, options), 0);
  const VxDbObjectId surface = post(drawing, extruded);
  const auto extend = [&] {
    edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
      auto edges = listOf({VxDbFullSubentPath(surface.objectId(), VxDb::kEdgeSubentType, 1)});
      EXPECT_EQ(surface.extendEdges(edges, 2, VxDbSurface::kExtendEdge, true), 0);
    });
  };
  // The first live edit both adds the implied action and evaluates it with the extension. The
  // kernel must still be asked for just one extrusion.
  EXPECT_EQ(timesAsked("extrudeEntity", extend), 1);
  EXPECT_FALSE(Implied::needsToAddToEntity(surface));
}

// The later edits are not copied with the surface and the solid, because their circle and their tool are not. So the
// implied actions must not be copied either: they would rebuild the copies without these edits.
TEST_F(ImpliedActions, AreNotCopiedWithoutLaterEdits)
{
  VxDbLine profile({0, 0, 0}, {10, 0, 0});
  VxDbSweepOptions options;
  auto* const extruded = new VxDbExtrudedSurface;
  ASSERT_EQ(extruded->createExtrudedSurface(&profile, {0, 10, 0}, options), 0);
  const VxDbObjectId surface = post(drawing, extruded), solid = postBox(drawing, 10, 10, 10),
                     tool = postBox(drawing, 4, 4, 4);
  trim(surface, {post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, 2))});
  edit<VxDb3dSolid>(solid, [](VxDb3dSolid& solid) { EXPECT_EQ(solid.setRecordHistory(true), 0); });
  move(tool, {5, 5, 5});
  VxArray<VxDbObjectId> operands[] = {listOf({solid}), listOf({tool})}, actions;
  command(
    [&] { EXPECT_EQ(VxDbAssocSurfaceActionFactory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
  const double area = areaAt(surface), volume = volumeAt(solid);
  // The circle cuts out pi * 2 * 2. The tool of size 4, centred at a corner of the box, overlaps
  // it by 2 * 2 * 2, so 1000 - 8 = 992 remain.
  EXPECT_NEAR(area, 100 - 4 * pi, 1e-6);
  EXPECT_NEAR(volume, 992, 1e-6);
  const VxDbObjectId copies[] = {copyAlone(surface), copyAlone(solid)};
  // The new colour counts as a change of the copies but leaves their shape alone. An implied
  // action that came with them would now build them whole again, with an area of 100 and a volume
  // of 1000.
  for (const VxDbObjectId& copy : copies)
    edit<VxDbEntity>(copy, [](VxDbEntity& copy) { EXPECT_EQ(copy.setColorIndex(1), 0); });
  EXPECT_NEAR(areaAt(copies[0]), area, 1e-6);
  EXPECT_NEAR(volumeAt(copies[1]), volume, 1e-6);

  // If one of the tools is copied with the solid, its boolean needs the implied action to start from.
  const VxDbObjectId kept = postBox(drawing, 20, 1, 1);
  operands[1] = listOf({kept});
  command(
    [&] { EXPECT_EQ(VxDbAssocSurfaceActionFactory::createBoolOperAction(VxDb::kBoolSubtract, operands, actions), 0); });
  VxDbIdMapping mapping(&drawing, &drawing);
  command([&] { EXPECT_EQ(drawing.deepClone(listOf({solid, kept}), solid.ownerId(), mapping), 0); });
  // `compute` looks up the pair by the original's id and fills in the id of its copy.
  VxDbIdPair pair(solid);
  ASSERT_TRUE(mapping.compute(pair));
  EXPECT_FALSE(Implied::needsToAddToEntity(pair.value()));
}

}   // namespace
