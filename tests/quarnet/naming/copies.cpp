// Tests of copies of solids whose parts have persistent names. Each copy must get names of its own, whichever drawing
// it is made in.
#include "../solhist/recordedSolids.h"
#include "assocDependency.h"
#include "body/dbBody.h"
#include "dbAdaptors.h"
#include "dbClone.h"
#include "dbDictionary.h"
#include "dbExtensions.h"
#include "dbLongTransaction.h"
#include "namedSolids.h"
#include "naming/dbAssocKelBasedEntityPersSubentId.h"
#include "throughFile.h"

namespace {

using Places = std::vector<VxGePoint3d>;

// Collects the step of the solid as a whole and those recorded on its faces; the set drops
// repeats.
std::set<UInt32> stepsOn(const VxDbObjectId& id)
{
  VxArray<KelEntityStepIds> faces;
  Manager::getStepIdsFromEntities(BodyOf(id).body, false, &faces, nullptr, nullptr);
  std::set<UInt32> steps{stepOf(id)};
  for (const KelEntityStepIds& face : faces)
    steps.insert(face.stepIds.begin(), face.stepIds.end());
  return steps;
}

bool areEquivalent(const VxDbObjectId& first, const VxDbObjectId& second)
{
  auto* const extension =
    vxrxCast<VxDbAssocObjectEquivalencePE>(VxDb3dSolid::desc()->queryX(VxDbAssocObjectEquivalencePE::desc()));
  return extension && extension->isEquivalentWith(VxDbObjectPointer<VxDbObject>(first).object(),
                                                  VxDbObjectPointer<VxDbObject>(second).object(), nullptr);
}

// The manager is looked up through the database of the id, so this also works for copies in other
// drawings. Each step on the body must be known to that manager, and its audit must report no
// error.
void expectValid(const VxDbObjectId& id)
{
  const ManagerPtr manager = managerOf(*id.database());
  for (const UInt32 step : stepsOn(id))
    EXPECT_TRUE(manager->isValidStep(step)) << step;
  EXPECT_EQ(manager->auditBody(BodyOf(id).body, nullptr), 0);
}

VxArray<VxDbObjectId> only(const VxDbObjectId& id)
{
  VxArray<VxDbObjectId> ids;
  ids.append(id);
  return ids;
}

}   // namespace

// The tests resolve one persistent edge id on the solid and on its copies. Finding both halves
// means that the id is valid for that solid; finding nothing means that its names are different
// ones.
class CopiedSolids : public NamedSolids
{
protected:
  // Adds a box with a slot in one edge, so its faces come from two steps.
  void SetUp() override
  {
    NamedSolids::SetUp();
    solid = post(new VxDb3dSolid);
    rebuild(solid, 10);
    // The id is taken while the edge is whole. The slot then removes y from -1 to 1 of an edge
    // that runs from -5 to 5, and the same id stands for both remaining pieces, with midpoints at
    // y = -3 and 3.
    edge = idOfEdge(solid, {5, 0, 5});
    subtract(solid, box(4, 2, 20, {5, 0, 0}));
    ASSERT_EQ(stepsOn(solid).size(), 2u);
  }

  VxDbObjectId solid;
  UInt32 edge = 0;
  const Places halves{{5, -3, 5}, {5, 3, 5}};
};

TEST_F(CopiedSolids, WithinADrawing)
{
  Manager::setKeepClonersForFutureUse(true, true, nullptr);
  VxDbIdMapping mapping;
  ASSERT_EQ(drawing.deepClone(only(solid), drawing.modelSpaceId(), mapping), 0);
  VxDbIdPair pair(solid);
  ASSERT_TRUE(mapping.compute(pair));
  // Saved here because the pair is filled again below, for the second copy.
  const VxDbObjectId copy = pair.value();
  EXPECT_TRUE(areEquivalent(solid, copy));
  EXPECT_FALSE(areEquivalent(solid, postBox(drawing, 10, 10, 10)));
  for (const UInt32 own : stepsOn(solid))
    EXPECT_FALSE(stepsOn(copy).count(own)) << own;
  expectValid(copy);
  EXPECT_EQ(midpointsOf(edge, solid), halves);
  EXPECT_EQ(midpointsOf(edge, copy), Places());

  {
    // With cloning disabled the copy keeps the steps of the original. This is for callers that replace an object by its
    // copy.
    const std::unique_ptr<VxDbCore2dAssocStateHandle> disabled(
      VxDbCore2dAssocPersSubentManagerServices::host()->disableDeepCloning());
    // Cloning of steps is off only while the handle lives, that is, to the end of this block.
    ASSERT_EQ(drawing.deepClone(only(solid), drawing.modelSpaceId(), mapping), 0);
    ASSERT_TRUE(mapping.compute(pair));
    EXPECT_EQ(stepsOn(pair.value()), stepsOn(solid));
  }

  // A reference to the edge can be transferred to the corresponding edge of the copy.
  auto* const parts = vxrxCast<VxDbAssocPersSubentIdPE>(VxDb3dSolid::desc()->queryX(VxDbAssocPersSubentIdPE::desc()));
  VxDbAssocKelBasedEntityPersSubentId reference(VxDb::kEdgeSubentType, edge);
  const VxDbObjectPointer<VxDb3dSolid> from(solid), to(copy);
  EXPECT_EQ(parts->transferPersSubent(from.object(), &drawing, to.object(), &drawing, &reference), 0);
  // The transfer moves the id instead of duplicating it: the original no longer resolves it, and
  // the copy finds both halves.
  EXPECT_EQ(midpointsOf(edge, solid), Places());
  EXPECT_EQ(midpointsOf(edge, copy), halves);
  Manager::setKeepClonersForFutureUse(false, true, nullptr);
  EXPECT_TRUE(Manager::getPreviouslyUsedCloners().isEmpty());
}

TEST_F(CopiedSolids, StepsOfHistoriesAreTheCopysOwn)
{
  auto* recorded = new VxDb3dSolid;
  ASSERT_EQ(vxdbPostToDb(recorded, &drawing), 0);
  // The order matters: recording is switched on before createBox(), so that the box is created
  // with a history.
  ASSERT_EQ(recorded->setRecordHistory(true), 0);
  ASSERT_EQ(recorded->createBox(10, 10, 10), 0);
  const VxDbObjectId original = recorded->objectId();
  ASSERT_EQ(recorded->close(), 0);
  VxDbIdMapping mapping;
  ASSERT_EQ(drawing.deepClone(only(original), drawing.modelSpaceId(), mapping), 0);
  VxDbIdPair pair(original);
  ASSERT_TRUE(mapping.compute(pair));
  EXPECT_TRUE(areEquivalent(original, pair.value()));
  // Step 0 may be present on both solids; all others must differ.
  for (const UInt32 own : stepsOn(original))
    EXPECT_TRUE(own == 0 || !stepsOn(pair.value()).count(own)) << own;
  // Erasing the copy must not take away steps that the original still uses.
  VxDbObjectPointer<VxDb3dSolid>(pair.value(), VxDb::kForWrite)->erase();
  expectValid(original);
}

TEST_F(CopiedSolids, IntoOtherDrawings)
{
  const auto solidIn = [](VxDbDatabase& database) {
    for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
      if (walk.id().objectClass() == VxDb3dSolid::desc())
        return walk.id();
    return VxDbObjectId();
  };
  VxDbDatabase* made = nullptr;
  ASSERT_EQ(drawing.wblock(made, only(solid)), 0);
  // Each wblock() call hands over a new database, so this one gets an owner before `made` is
  // reused.
  std::unique_ptr<VxDbDatabase> block(made);
  expectValid(solidIn(*block));
  EXPECT_TRUE(areEquivalent(solid, solidIn(*block)));

  // Writing out the whole drawing copies its manager and everything that refers to it.
  ASSERT_EQ(drawing.wblock(made), 0);
  std::unique_ptr<VxDbDatabase> whole(made);
  expectValid(solidIn(*whole));
  // Unlike a copy within the drawing, this one still resolves the old id, since the manager was
  // copied along with it.
  EXPECT_EQ(midpointsOf(edge, solidIn(*whole)), halves);
  EXPECT_EQ(whole->classCount(Manager::desc()), 1);
}

TEST_F(CopiedSolids, CheckedOutAndInAgain)
{
  const std::set<UInt32> before = stepsOn(solid);
  // The second pass continues with the solid that the first one checked in, so the steps must
  // survive two round trips.
  for (const bool isOtherDrawing : {false, true})
  {
    VxDbDatabase other;
    VxDbDatabase& working = isOtherDrawing ? other : drawing;
    VxDbObjectId transaction;
    ASSERT_EQ(vxdbCheckOut(only(solid), working.paperSpaceId(), transaction), 0);
    ASSERT_EQ(vxdbCheckIn(transaction), 0);
    EXPECT_TRUE(solid.isErased());
    // The original is erased by now and another object has taken its place, so the id is looked up
    // anew. If no solid is found, the old erased id remains and the assertion below stops the
    // test.
    for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
      if (walk.id().objectClass() == VxDb3dSolid::desc() && !walk.id().isErased())
        solid = walk.id();
    ASSERT_FALSE(solid.isErased());
    EXPECT_EQ(stepsOn(solid), before);
    expectValid(solid);
    EXPECT_EQ(midpointsOf(edge, solid), halves);
  }
}

// Checking out moves the solid with all its steps. After checking in, it must have the same steps again.
TEST_F(RecordedSolids, CheckedOutAndInAgain)
{
  // Skipping erased objects matters here, as the drawing still contains the original after the
  // check-in.
  const auto onlySolidIn = [](VxDbDatabase& there) {
    for (VxDbHandleTableIterator walk(&there); !walk.done(); walk.step())
      if (walk.id().objectClass() == VxDb3dSolid::desc() && !walk.id().isErased())
        return walk.id();
    return VxDbObjectId();
  };
  // A fillet of radius 2 on a 10 by 10 section removes 2 * 2 - pi * 2 * 2 / 4 = 4 - pi, which
  // leaves about 99.14. A length of 20 thus gives about 1982.8.
  const auto roundedVolume = [](double length) { return (100 - (4 - pi)) * length; };
  VxDbDatabase other;
  const VxDbObjectId solid = box(10, 10, 10);
  {
    const VxDbObjectPointer<VxDb3dSolid> opened(solid, VxDb::kForWrite);
    const VxGePoint3d edge(0, 5, 5);
    ASSERT_EQ(opened->filletEdges(edgesAt(*opened.object(), &edge), listOf({2.}), VxArray<double>(), VxArray<double>()),
              0);
  }
  VxDbObjectId transaction;
  ASSERT_EQ(vxdbCheckOut(only(solid), other.modelSpaceId(), transaction), 0);
  // The length is changed while the solid is in the other drawing, so its history must work there
  // too. The volume after the check-in shows that the change came back.
  EXPECT_EQ(resize(onlySolidIn(other), 0, 20), 0);
  ASSERT_EQ(vxdbCheckIn(transaction), 0);
  EXPECT_TRUE(solid.isErased());
  const VxDbObjectId back = onlySolidIn(*drawing);
  EXPECT_NEAR(volumeAt(back), roundedVolume(20), 1e-6);
  expectValid(back);
  EXPECT_EQ(resize(back, 0, 30), 0);
  EXPECT_NEAR(volumeAt(back), roundedVolume(30), 1e-6);
}

TEST_F(CopiedSolids, ThroughEarlierReleases)
{
  // No body is given this step, so the checks below depend on what the manager itself keeps in the
  // file.
  const UInt32 ofHistory = managerOf(drawing)->createNewStep(true);
  managerOf(drawing)->reportSolidId(ofHistory);
  for (const bool isText : {false, true})
  {
    const VxString path = file("earlier");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, isText, read, 29), 0);
    const ManagerPtr manager = managerOf(read);
    EXPECT_FALSE(manager->isIdPurgeable(step));
    EXPECT_FALSE(manager->isIdPurgeable(edge));
    EXPECT_TRUE(manager->isSolidId(ofHistory));
    EXPECT_TRUE(manager->isValidStep(ofHistory));
    EXPECT_EQ(midpointsOf(edge, counterpart(read, solid)), halves);
    // Neither the saved drawing nor the one read may hold this entry afterwards.
    for (VxDbDatabase* one : {&drawing, &read})
      EXPECT_FALSE(VxDbObjectPointer<VxDbDictionary>(one->namedObjectsDictionaryId())
                     ->has(L"VELT_ASSOCPERSSUBENTMANAGER_NOT_PURGEABLE_IDS"));
  }
}

TEST_F(CopiedSolids, RevisionsOfAllBodies)
{
  auto* const extension = vxrxCast<VxDbRevisionGuidPE>(VxDb3dSolid::desc()->queryX(VxDbRevisionGuidPE::desc()));
  ASSERT_TRUE(extension);
  EXPECT_TRUE(VxDbBody::desc()->queryX(VxDbRevisionGuidPE::desc()));
  const VxDbObjectPointer<VxDbObject> opened(solid, VxDb::kForWrite);
  EXPECT_TRUE(extension->isEnabled(opened.object()));
  const GUID before = extension->revisionGuid(opened.object());
  EXPECT_EQ(extension->generateDifferent(opened.object()), 0);
  EXPECT_FALSE(extension->revisionGuid(opened.object()) == before);
  // A null object must be refused with an error status.
  EXPECT_EQ(extension->enable(nullptr, true), Velt::WrongClass);
}
