// Entities that know how they were made get an action for it when others need one.
#include "followedCurves.h"

#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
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

TEST_F(ImpliedActions, WhoGetsOne)
{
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
  command([] {});
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  EXPECT_NEAR(volumeAt(solid), 6, 1e-6);
}

}   // namespace
