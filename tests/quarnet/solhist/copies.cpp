// Tests of copies of solids with a history, and of what is drawn of a history.
#include "dbClone.h"
#include "giMarker.h"
#include "giRecorder.h"
#include "recordedSolids.h"
#include "solhist/nodes/dbShCylinder.h"

namespace {

// Cuts a 4 x 4 hole through a recorded 10 x 10 x 10 box, which leaves 1000 - 160 = 840, and checks
// what becomes of its two box steps when the solid is cloned, swapped or drawn. The copying test
// hands its copies to one shared check, which resizes a step and compares volumes. That check puts
// the original back to 840 at its end, because the next copy is made from the same block.
class HistoryCopies : public RecordedSolids
{
protected:
  void SetUp() override
  {
    RecordedSolids::SetUp();
    block = box(10, 10, 10);
    const VxDbObjectId tool = box(4, 4, 20);
    ASSERT_EQ(combine(block, VxDb::kBoolSubtract, tool), 0);
  }
  static void expectIndependent(const VxDbObjectId& original, const VxDbObjectId& copy)
  {
    EXPECT_EQ(historyOf(copy).ownerId(), copy);
    EXPECT_NE(historyOf(copy), historyOf(original));
    EXPECT_NEAR(volumeAt(copy), 840, 1e-9);
    // Step 1 is the hole. At a length of 6 it removes 6 * 4 * 10 = 240, so 760 is left, while the
    // original must stay at 840.
    EXPECT_EQ(resize(copy, 1, 6), 0);
    EXPECT_NEAR(volumeAt(copy), 760, 1e-9);
    EXPECT_NEAR(volumeAt(original), 840, 1e-9);
    // The copy is erased before the original is resized, which shows that the original needs
    // nothing of the copy.
    EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(copy, VxDb::kForWrite)->erase(), 0);
    EXPECT_EQ(resize(original, 1, 5), 0);
    EXPECT_NEAR(volumeAt(original), 800, 1e-9);
    EXPECT_EQ(resize(original, 1, 4), 0);
  }

  VxDbObjectId block;
};

}   // namespace

TEST_F(HistoryCopies, ChangeWithoutEachOther)
{
  {
    SCOPED_TRACE("clone");
    VxDb3dSolid* const clone = VxDb3dSolid::cast(VxDbObjectPointer<VxDb3dSolid>(block)->clone());
    expectIndependent(block, post(*drawing, clone));
  }
  VxArray<VxDbObjectId> ids;
  ids.append(block);
  {
    SCOPED_TRACE("deep clone");
    VxDbIdMapping mapping;
    ASSERT_EQ(drawing->deepClone(ids, VxDbObjectId(), mapping), 0);
    VxDbIdPair pair(block);
    ASSERT_TRUE(mapping.compute(pair));
    expectIndependent(block, pair.value());
  }
  {
    SCOPED_TRACE("another drawing");
    VxDbDatabase* made = nullptr;
    ASSERT_EQ(drawing->wblock(made, ids), 0);
    const std::unique_ptr<VxDbDatabase> owned(made);
    VxDbObjectId copy;
    for (VxDbHandleTableIterator walk(made); !walk.done(); walk.step())
      if (walk.id().objectClass() == VxDb3dSolid::desc())
        copy = walk.id();
    host().setWorkingDatabase(made);
    expectIndependent(block, copy);
    // The working database is set back before the new drawing is deleted at the end of this scope.
    host().setWorkingDatabase(drawing.get());
  }
}

// When solids swap their ids, each history must be owned by the new id of its solid.
TEST_F(HistoryCopies, FollowTheirSolidsWhenIdsAreSwapped)
{
  const VxDbObjectId other = box(1, 2, 3);
  ASSERT_EQ(VxDbObjectPointer<VxDb3dSolid>(block, VxDb::kForWrite)->swapIdWith(other, true, true), 0);
  EXPECT_EQ(historyOf(block).ownerId(), block);
  EXPECT_EQ(historyOf(other).ownerId(), other);
  EXPECT_EQ(resize(block, 0, 2), 0);
  // The block id now stands for the 1 x 2 x 3 box, so a length of 2 gives 2 * 2 * 3 = 12.
  EXPECT_NEAR(volumeAt(block), 12, 1e-9);
  EXPECT_EQ(resize(other, 1, 6), 0);
  EXPECT_NEAR(volumeAt(other), 760, 1e-9);
}

TEST_F(HistoryCopies, AreDrawnWhereTheyAreShown)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(block, VxDb::kForWrite);
  solid->setShowHistory(true);
  const auto edgesOfSteps = [&](int regenType) {
    VxGiRecorder picture;
    picture.regenType(regenType).database(drawing.get()).draw(solid.object());
    std::map<int, int> counts;
    for (const Int64 marker : picture.markers(SolidGsMarker::kEdge))
      ++counts[SolidGsMarker::primitiveIndexFromGsMarker(marker)];
    std::map<Int64, int> seen;
    for (const VxGiRecord& record : picture.visible())
      for (const Int64 marker : record.markers)
        if (SolidGsMarker::gsMarkerType(marker) == SolidGsMarker::kEdge)
        {
          // An edge may be drawn in one visible record only, so a second sighting of its marker
          // fails here.
          EXPECT_EQ(++seen[marker], 1);
        }
    EXPECT_TRUE(picture.complaints().empty());
    return counts;
  };
  // Index 0 is the resulting body, with 12 outer edges and 12 around the hole. Indices 1 and 2 are
  // the two boxes.
  const std::map<int, int> all = {{0, 24}, {1, 12}, {2, 12}}, bodyAlone = {{0, 24}};
  drawing->setShowHist(1);
  EXPECT_EQ(edgesOfSteps(VxGi::kWireframe), all);
  EXPECT_EQ(edgesOfSteps(VxGi::kHiddenLines).count(1), 0u);
  drawing->setShowHist(0);
  EXPECT_EQ(edgesOfSteps(VxGi::kWireframe), bodyAlone);
  drawing->setShowHist(1);
  solid->setShowHistory(false);
  EXPECT_EQ(edgesOfSteps(VxGi::kWireframe), bodyAlone);
}
