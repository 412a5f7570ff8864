// Copies of objects with all that belongs to them, within a drawing and into another one.

#include "brick.h"
#include "dbBlockReference.h"
#include "dbClone.h"
#include "dbCurves.h"
#include "dbDataStore.h"
#include "dbDictionary.h"
#include "dbEvent.h"
#include "dbLongTransaction.h"
#include "dbMemoryFiler.h"
#include "dbProxy.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "part.h"
#include "vxText.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <set>

#include <unistd.h>

namespace {
// Copies bricks by deepClone, insert, wblock and check-out, and compares the copies with their
// originals. The fixture builds a new drawing for each test, so counts start from two bricks in
// model space and one child outside it. Where a call fills an id mapping, copyOf() uses it to find
// the copy of an original; insert returns none, so those tests look through the target drawing
// instead. Clone hook, reactors and the out-of-memory counter outlive a single call and have to be
// put back by the test that sets them.
struct Cloning : testing::Test
{
  VxDbDatabase drawing;
  VxDbObjectId walls, first, second;

  // Two bricks on a layer of their own. The first one's partner is the second one; it owns a child and has an
  // extension dictionary with a record that refers to the second one.
  Cloning()
  {
    Brick::enroll();
    auto* layer = new VxDbLayerTableRecord;
    layer->setName(L"Walls");
    layer->setColor(VxCmColor::fromIndex(3));
    VxDbObjectPointer<VxDbLayerTable>(drawing.layerTableId(), VxDb::kForWrite)->add(layer, walls);
    layer->close();

    auto* one = new Brick;
    auto* two = new Brick;
    VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId(), VxDb::kForWrite);
    space->appendVxDbEntity(second, two);
    space->appendVxDbEntity(first, one);
    one->setLayer(walls);
    one->brick()->size = 2;
    one->brick()->partner = second;
    // The child goes into the database but into no block, so its owner is set by hand and
    // entitiesIn() does not count it.
    auto* child = new Brick;
    drawing.addVxDbObject(child, one->brick()->child);
    child->setOwnerId(first);
    child->close();
    one->createExtensionDictionary();
    auto* record = new VxDbXrecord;
    resbuf reference(330, VxResHandle{second.handle()});
    record->setData(&reference);
    VxDbObjectId id;
    VxDbObjectPointer<VxDbDictionary>(one->extensionDictionary(), VxDb::kForWrite)->setAt(L"NEIGHBOUR", record, id);
    record->close();
    two->close();
    one->close();
  }

  // The block is closed again before the walk starts. Erased entities are not expected to count,
  // which the check-in test relies on.
  static int entitiesIn(const VxDbObjectId& block)
  {
    VxDbBlockTableRecordIterator* made = nullptr;
    VxDbObjectPointer<VxDbBlockTableRecord>(block)->newIterator(made);
    const std::unique_ptr<VxDbBlockTableRecordIterator> walk(made);
    int count = 0;
    for (; !walk->done(); walk->step())
      ++count;
    return count;
  }
};

VxArray<VxDbObjectId> list(std::initializer_list<VxDbObjectId> ids)
{
  VxArray<VxDbObjectId> all;
  for (const VxDbObjectId& id : ids)
    all.append(id);
  return all;
}

// A missing pair gives a null id, so an object that was not copied shows up as a failed comparison
// or a pointer that does not open.
VxDbObjectId copyOf(const VxDbIdMapping& mapping, const VxDbObjectId& id)
{
  VxDbIdPair pair(id);
  return mapping.compute(pair) ? pair.value() : VxDbObjectId();
}
}   // namespace

TEST_F(Cloning, takesAlongWhatIsOwnedAndKeepsOtherReferences)
{
  VxDbIdMapping mapping;
  // With a null owner the copies go into the block of their originals, as the owner check below
  // confirms.
  ASSERT_EQ(drawing.deepClone(list({first}), VxDbObjectId(), mapping), Velt::Ok);
  // Two originals and one copy. The partner is not copied within the same drawing, and the copied
  // child stands in no block.
  EXPECT_EQ(entitiesIn(drawing.modelSpaceId()), 3);
  const VxDbObjectPointer<Brick> original(first), copy(copyOf(mapping, first));
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->ownerId(), drawing.modelSpaceId());
  EXPECT_EQ(copy->brick()->size, 2);
  EXPECT_EQ(copy->layerId(), walls);
  EXPECT_EQ(copy->brick()->partner, second);
  EXPECT_EQ(copy->brick()->child, copyOf(mapping, original->brick()->child));
  EXPECT_EQ(copy->brick()->child.ownerId(), copy->objectId());
  // Sharing the dictionary would let a change to the copy's records show up in the original.
  EXPECT_NE(copy->extensionDictionary(), original->extensionDictionary());
  EXPECT_TRUE(VxDbObjectPointer<VxDbDictionary>(copy->extensionDictionary())->has(L"NEIGHBOUR"));
}

TEST_F(Cloning, copiesReferToEachOther)
{
  VxDbIdMapping mapping;
  ASSERT_EQ(drawing.deepClone(list({first, second}), drawing.paperSpaceId(), mapping), Velt::Ok);
  EXPECT_EQ(entitiesIn(drawing.paperSpaceId()), 2);
  // Unlike in the previous test the partner is among the copied objects, so the reference has to
  // move on to its copy.
  EXPECT_EQ(VxDbObjectPointer<Brick>(copyOf(mapping, first))->brick()->partner, copyOf(mapping, second));
}

TEST_F(Cloning, isOneUndoStep)
{
  VxDbIdMapping mapping;
  ASSERT_EQ(drawing.deepClone(list({first, second}), VxDbObjectId(), mapping), Velt::Ok);
  ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
  // A single undo takes back both copies but must stop before the bricks that the constructor
  // added.
  EXPECT_EQ(entitiesIn(drawing.modelSpaceId()), 2);
  ASSERT_EQ(vxdbRedo(&drawing), Velt::Ok);
  EXPECT_EQ(entitiesIn(drawing.modelSpaceId()), 4);
}

// The first copy brings its layer along. The second time, the drawing already has a layer of that name, which must not
// change.
TEST_F(Cloning, anotherDrawingGetsTheLayerOrUsesItsOwn)
{
  VxDbDatabase other;
  VxDbObjectId layer;
  for (const int colour : {3, 5})
  {
    ASSERT_EQ(other.insert(list({first})), Velt::Ok);
    // The layer was named "Walls"; the lookup has to ignore case.
    ASSERT_EQ(VxDbObjectPointer<VxDbLayerTable>(other.layerTableId())->getAt(L"walls", layer), Velt::Ok);
    const VxDbObjectPointer<VxDbLayerTableRecord> record(layer, VxDb::kForWrite);
    EXPECT_EQ(record->color().colorIndex(), colour);
    record->setColor(VxCmColor::fromIndex(5));
  }
  // The partner was copied as well, because it is a hard pointer, but only once for each copy.
  EXPECT_EQ(entitiesIn(other.modelSpaceId()), 4);
}

TEST_F(Cloning, aWholeDrawingIsCopiedWithItsSettings)
{
  // Gives the drawing a setting that holds an id, which must point into the new drawing afterwards
  // and not back into this one.
  drawing.setClayer(walls);
  VxDbDatabase* made = nullptr;
  ASSERT_EQ(drawing.wblock(made), Velt::Ok);
  const std::unique_ptr<VxDbDatabase> copy(made);
  EXPECT_EQ(entitiesIn(copy->modelSpaceId()), 2);
  EXPECT_EQ(copy->clayer().database(), copy.get());
  EXPECT_EQ(VxDbObjectPointer<VxDbLayerTableRecord>(copy->clayer())->color().colorIndex(), 3);
  // This count includes the child outside the block, so it is three on both sides.
  EXPECT_EQ(copy->classCount(Brick::desc()), drawing.classCount(Brick::desc()));
}

// The hook adds an object to be copied. An id pair that it assigns at the end redirects references to the original.
TEST_F(Cloning, theHookAddsObjectsAndPairs)
{
  struct Hook : VxDbCloneHook
  {
    VxDbObjectId more, from, to;
    void addObjects(VxDbIdMapping&, VxArray<VxDbObjectId>& ids) override
    {
      if (!more.isNull())
        ids.append(more);
    }
    void postProcess(VxDbIdMapping& mapping) override
    {
      if (!from.isNull())
        mapping.assign(VxDbIdPair(from, to, false));
    }
  } hook;
  // The hook is global and lives on this stack frame, so it must be taken out before the test
  // returns. The checks up to there are EXPECT and not ASSERT, because an early return would skip
  // that.
  vxdbSetCloneHook(&hook);
  VxDbIdMapping mapping;
  hook.more = second;
  // The list names the first brick alone. The hook adds the second one, so the partner must be
  // translated as if both had been listed.
  EXPECT_EQ(drawing.deepClone(list({first}), VxDbObjectId(), mapping), Velt::Ok);
  EXPECT_EQ(VxDbObjectPointer<Brick>(copyOf(mapping, first))->brick()->partner, copyOf(mapping, second));
  hook.more.setNull();
  // Nothing is copied for the second brick this time; the pair alone turns the copy's partner from
  // second into first.
  hook.from = second;
  hook.to = first;
  EXPECT_EQ(drawing.deepClone(list({first}), VxDbObjectId(), mapping), Velt::Ok);
  EXPECT_EQ(VxDbObjectPointer<Brick>(copyOf(mapping, first))->brick()->partner, first);
  vxdbSetCloneHook(nullptr);
}

// The second brick's record comes from a newer release and cannot be read. Its copy must still own a copy of the child,
// and refer to the copied partner.
TEST_F(Cloning, whatNobodyCanReadIsCopiedWithItsReferences)
{
  VxDbObjectId child;
  {
    // The scope closes the brick before the drawing is saved.
    const VxDbObjectPointer<Brick> brick(second, VxDb::kForWrite);
    brick->brick()->behaviour = ImpBrick::refusesRecord;
    brick->brick()->partner = first;
    brick->brick()->setBody("a body");
    child = brick->brick()->child = Brick::add(drawing, 3);
    VxDbObjectPointer<Brick>(child, VxDb::kForWrite)->setOwnerId(second);
  }
  // The process id keeps test runs that happen side by side from using the same file.
  const std::string file = std::filesystem::temp_directory_path() / ("proxies" + std::to_string(::getpid()));
  const VxString path = vxFromUtf8(file.c_str());
  ASSERT_EQ(drawing.saveDrawing(path), Velt::Ok);
  VxDbDatabase read(false), other;
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  // On POSIX a file that is still open stays readable after its name is gone, so data that is
  // loaded late can still be fetched.
  std::filesystem::remove(file);
  Brick::add(other, 1);   // so that the same handles belong to other objects there

  VxDbObjectId proxy;
  // Handles survive saving and reading, so the second brick's handle finds the proxy that took its
  // place.
  read.getVxDbObjectId(proxy, false, second.handle());
  ASSERT_EQ(other.insert(list({proxy})), Velt::Ok);
  int proxies = 0;
  // No mapping comes back from insert, so the copy has to be searched for among all objects of the
  // target.
  for (VxDbHandleTableIterator walk(&other); !walk.done(); walk.step())
  {
    const VxDbObjectPointer<VxDbProxyEntity> copy(walk.id());
    if (!copy)
      continue;
    ++proxies;
    VxDbIdCollector held(&other);
    ASSERT_EQ(copy->dwgOut(&held), Velt::Ok);
    std::vector<double> sizes;   // of the bricks that it refers to
    // References to anything but a brick are skipped, and an owned brick counts with a negative
    // size. The partner of size 2 and the child of size 3 thus give {2, -3}, in the order in which
    // they were filed.
    for (const auto& [kind, id] : held.references())
      if (const VxDbObjectPointer<Brick> brick(id); brick)
        sizes.push_back(kind == VxDb::IdKind::hardOwner ? -brick->brick()->size : brick->brick()->size);
    EXPECT_EQ(sizes, (std::vector<double>{2, -3}));
    std::vector<VxDsPtr<IVxDsRecord>> records;
    copy->imp()->getVxDsRecords(L"BRICK_BODY", records);
    EXPECT_EQ(records.size(), 1u);
  }
  // The first brick has the second one as its partner and the other way round, so following that
  // circle carelessly would leave a further proxy.
  EXPECT_EQ(proxies, 1);
}

// Both drawings have a block "*U<n>" of the same number, with different contents.
TEST_F(Cloning, anonymousBlocksAreNotTakenForEachOther)
{
  VxDbDatabase other;
  const auto addReference = [](VxDbDatabase& database, int lines) {
    auto* const block = new VxDbBlockTableRecord;
    block->setName(L"*U");
    VxDbObjectId blockId, id;
    VxDbObjectPointer<VxDbBlockTable>(database.blockTableId(), VxDb::kForWrite)->add(block, blockId);
    for (int i = 0; i < lines; ++i)
    {
      auto* const line = new VxDbLine;
      block->appendVxDbEntity(line);
      line->close();
    }
    block->close();
    auto* const reference = new VxDbBlockReference({}, blockId);
    VxDbObjectPointer<VxDbBlockTableRecord>(database.modelSpaceId(), VxDb::kForWrite)->appendVxDbEntity(id, reference);
    reference->close();
    return id;
  };
  const VxDbObjectId one = addReference(drawing, 1);
  addReference(other, 2);
  ASSERT_EQ(other.insert(list({one})), Velt::Ok);
  // Sorted by the number of lines first, so begin() is the block with one line that came from the
  // other drawing.
  std::set<std::pair<int, VxString>> blocks;
  for (VxDbHandleTableIterator walk(&other); !walk.done(); walk.step())
    if (const VxDbObjectPointer<VxDbBlockReference> reference(walk.id()); reference)
    {
      const VxDbObjectId id = reference->blockTableRecord();
      const VxString name = VxDbObjectPointer<VxDbBlockTableRecord>(id)->name();
      VxDbObjectId named;
      VxDbObjectPointer<VxDbBlockTable>(other.blockTableId())->getAt(name, named);
      // Looking the name up must lead back to the same block, which fails if two blocks share a
      // name.
      EXPECT_EQ(named, id);
      blocks.emplace(entitiesIn(id), name);
    }
  ASSERT_EQ(blocks.size(), 2u);
  EXPECT_EQ(blocks.begin()->first, 1);
  EXPECT_NE(blocks.begin()->second, blocks.rbegin()->second);
}

TEST_F(Cloning, refusesWhatCannotBeCopied)
{
  VxDbIdMapping mapping;
  const int before = drawing.classCount(Brick::desc());
  EXPECT_EQ(drawing.deepClone(list({first, VxDbObjectId()}), VxDbObjectId(), mapping), Velt::NullId);
  VxDbObjectPointer<Brick>(second, VxDb::kForWrite)->erase();
  EXPECT_EQ(drawing.deepClone(list({first, second}), VxDbObjectId(), mapping), Velt::Erased);
  // One less for the erased brick. Neither refused call may leave a copy of the valid first brick
  // behind.
  EXPECT_EQ(drawing.classCount(Brick::desc()), before - 1);
  EXPECT_EQ(VxDbDatabase().insert(list({VxDbObjectId()})), Velt::InvalidInput);
}

TEST_F(Cloning, isWholeOrNotAtAllWhenMemoryEnds)
{
  const auto parts = list({addPart(drawing, 1), addPart(drawing, 2)});
  const auto copy = [&](int filings) {
    const int before = drawing.classCount(Part::desc());
    VxDbIdMapping mapping;
    ImpPart::filingsUntilOutOfMemory = filings;
    const Velt::ErrorStatus status = drawing.deepClone(parts, drawing.modelSpaceId(), mapping);
    // The counter is static, so it is reset right after the call, before a failed check or a later
    // filing can be affected by it.
    ImpPart::filingsUntilOutOfMemory = -1;
    // A status other than zero is a failure and must leave the count as it was; success adds both
    // parts.
    EXPECT_EQ(drawing.classCount(Part::desc()), status ? before : before + 2);
    for (VxDbHandleTableIterator each(&drawing); !each.done(); each.step())
      EXPECT_FALSE(each.id().stub()->isOpen());
    return status;
  };
  int refusals = 0;
  // Two parts, each written and read, make four filings. Allowing 0 to 3 of them must fail and 4
  // to 7 must succeed, hence four refusals.
  for (int filings = 0; filings < 8; ++filings)
    refusals += copy(filings) == Velt::OutOfMemory;
  EXPECT_EQ(refusals, 4) << "each is written and read";
}

// Objects are checked out into a working block, in the same drawing or in another one.
TEST_F(Cloning, checkedOutObjectsComeBackAsTheyWereEdited)
{
  struct Listener : VxDbAssocPersSubentLongTransactionReactor, VxRxEventReactor
  {
    VxDbObjectId original;
    std::string heard;
    void dropCloneRecord(const VxDbObjectId&) override { heard += " drop"; }
    // Whether the original is already erased shows when the call arrives: protecting has to come
    // before the erasure and releasing after it. The wrong words would spoil the comparison below.
    void protectClonedBackIds(const VxDbObjectId&) override { heard += original.isErased() ? " late" : " protect"; }
    void releaseProtectedIds(const VxDbObjectId&) override { heard += original.isErased() ? " release" : " early"; }
    void deepCloneEnds(VxDbIdMapping&) override
    {
      VxDbObjectId id;
      // Notes which kind of cloning is going on; the exclamation mark stands for an id that was
      // filled in.
      heard += " clone" + std::to_string(int(vxdbCloneContext(&id)));
      heard += id.isNull() ? "" : "!";
    }
  } listener;
  VxDbAssocPersSubentLongTransactionNotifier::add(&listener);
  VxDbEventImp::vxDbEventObj()->addReactor(&listener);
  VxDbDatabase other;
  // The second pass needs both originals again, which the undo at the end of the first pass brings
  // back.
  for (VxDbDatabase* place : {&drawing, &other})
  {
    VxDbObjectId transaction;
    listener.heard.clear();
    listener.original = first;
    ASSERT_EQ(vxdbCheckOut(list({first, second}), place->paperSpaceId(), transaction), Velt::Ok);
    {
      const VxDbObjectPointer<VxDbLongTransaction> made(transaction);
      EXPECT_EQ(made->originBlock(), drawing.modelSpaceId());
      EXPECT_EQ(made->destinationBlock(), place->paperSpaceId());
    }
    VxDbBlockTableRecordIterator* walk = nullptr;
    VxDbObjectPointer<VxDbBlockTableRecord>(place->paperSpaceId())->newIterator(walk);
    VxDbObjectId copies[2];
    for (VxDbObjectId& copy : copies)
    {
      ASSERT_FALSE(walk->done());
      walk->getEntityId(copy);
      walk->step();
    }
    delete walk;
    VxDbObjectPointer<Brick>(copies[0], VxDb::kForWrite)->brick()->size = 9;
    VxDbObjectPointer<Brick>(copies[1], VxDb::kForWrite)->erase();

    ASSERT_EQ(vxdbCheckIn(transaction), Velt::Ok);
    // The check-out causes the first clone entry, the check-in the second one and all that
    // follows.
    EXPECT_EQ(listener.heard, " clone2! clone3! protect release drop");
    EXPECT_TRUE(first.isErased() && second.isErased() && transaction.isErased());
    EXPECT_EQ(entitiesIn(place->paperSpaceId()), 0);
    // The edited copy replaces its original. The other copy was erased in the working block, so
    // its original is erased as well and nothing takes its place.
    ASSERT_EQ(entitiesIn(drawing.modelSpaceId()), 1);
    VxDbObjectPointer<VxDbBlockTableRecord>(drawing.modelSpaceId())->newIterator(walk);
    VxDbObjectId back;
    walk->getEntityId(back);
    delete walk;
    EXPECT_EQ(VxDbObjectPointer<Brick>(back)->brick()->size, 9);

    ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
    EXPECT_EQ(entitiesIn(drawing.modelSpaceId()), 2);
    if (place == &drawing)
    {
      // The undo returns the edited copy to the working block, while the erasure of the other one
      // happened before the check-in and stays.
      EXPECT_EQ(entitiesIn(drawing.paperSpaceId()), 1) << "the check-in alone";
    }
  }
  EXPECT_EQ(vxdbCloneContext(nullptr), VxDbCloneContext::none);
  VxDbObjectId none;
  // A layer is no entity and spoils the whole list. The transaction id stays null, which the next
  // line uses.
  EXPECT_EQ(vxdbCheckOut(list({first, walls}), other.modelSpaceId(), none), Velt::InvalidInput);
  EXPECT_EQ(vxdbCheckIn(none), Velt::NullId);
  VxDbEventImp::vxDbEventObj()->removeReactor(&listener);
  VxDbAssocPersSubentLongTransactionNotifier::remove(&listener);
}
