// Tests that undo and redo restore the drawing byte for byte after any change.

#include "dbEvent.h"
#include "dbMemoryFiler.h"
#include "dbReactor.h"
#include "dbResbuf.h"
#include "dbUndo.h"
#include "part.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

namespace {
using Snapshot = std::vector<UInt8>;

// Returns everything that undo must restore. Objects that have not been added yet are left out.
Snapshot snapshot(VxDbDatabase& database)
{
  VxDbUndoFiler out(&database);
  for (VxDbHandleTableIterator it(&database); !it.done(); it.step())
  {
    const VxDbStub* stub = it.id().stub();
    // Undoing an addition leaves the stub in the handle table, marked as erased. Skipping it makes
    // the state equal to the one before the object was added.
    if (stub->erased)
      continue;
    // Handle, owner and class come from the stub and not from the object, so an exchange of ids or
    // a successor of another class shows as well. Owner and class are written as addresses, so
    // snapshots can be compared only within the same run and database.
    out.writeUInt64(stub->handle);
    out.writeAddress(stub->owner);
    out.writeAddress(stub->objectClass);
    stub->object->dwgOut(&out);
  }
  out.writeInt16(database.showHist());
  return out.buffer().bytes();
}

class Undo : public testing::Test
{
protected:
  VxDbDatabase database{false};

  // Changes the object. Outside of a group, this is an undo step of its own.
  void edit(const VxDbObjectId& id, const std::function<void(Part&)>& change)
  {
    // The last argument also admits erased parts, which the random test needs to bring them back.
    // The part is closed when this function returns, after the change has run, and that close ends
    // the step.
    VxDbObjectPointer<Part> part(id, VxDb::kForWrite, true);
    ASSERT_EQ(part.status(), Velt::Ok);
    change(*part.object());
  }
  int size(const VxDbObjectId& id) { return VxDbObjectPointer<Part>(id, VxDb::kForRead, true)->size(); }
};

// A trial must be rolled back completely, both on its own and within a group that has already changed the same objects.
TEST_F(Undo, aTrialLeavesNoTrace)
{
  const VxDbObjectId first = addPart(database, 1), second = addPart(database, 2);
  const Snapshot atStart = snapshot(database);
  const auto tryOut = [&] {
    const Snapshot before = snapshot(database);
    {
      // The trial is rolled back by its destructor, so the comparison must come after the end of
      // this block.
      const VxDbUndoTrial trial(&database);
      edit(first, [](Part& part) { part.setSize(50); });
      edit(first, [](Part& part) { part.grow(3); });
      edit(second, [](Part& part) { part.erase(); });
      addPart(database, 7);
      EXPECT_EQ(size(first), 53);
    }
    EXPECT_EQ(snapshot(database), before);
  };
  tryOut();
  // Inside the group, the trials must return to the sizes 10 and 20 that the group has set so far,
  // not to the state at its start.
  vxdbBeginUndoGroup(&database);
  edit(first, [](Part& part) { part.setSize(10); });
  tryOut();
  edit(first, [](Part& part) { part.setSize(20); });
  tryOut();
  vxdbEndUndoGroup(&database);
  EXPECT_EQ(size(first), 20);
  ASSERT_EQ(vxdbUndo(&database), Velt::Ok);
  EXPECT_EQ(snapshot(database), atStart);
  // This trial runs while a step waits to be redone. An ordinary edit here would clear the redo
  // history.
  tryOut();
  ASSERT_EQ(vxdbRedo(&database), Velt::Ok) << "a trial is no edit";
  EXPECT_EQ(size(first), 20);
}

// Records the drawing after each random group, then walks back, forth and back again through the
// recorded states. Every state must be reached byte for byte, even when some steps run out of
// memory on the way.
TEST_F(Undo, aThousandRandomEditsThereAndBackAndThereAgain)
{
  // The fixed seed gives the same edits on every run, so a failure can be repeated.
  std::mt19937 random(20);
  std::vector<VxDbObjectId> ids;
  for (int i = 0; i < 12; ++i)
    ids.push_back(addPart(database, i));
  // Takes back even the additions of the parts and then redoes them all, so the random edits start
  // on objects that have already been through undo and redo.
  while (vxdbUndo(&database) == Velt::Ok)
  {}
  while (vxdbRedo(&database) == Velt::Ok)
  {}

  // The choice may fall on an erased part, or on the very part that is being edited, so exchanges,
  // owners and reactors can also refer to the object itself.
  auto any = [&] { return ids[random() % ids.size()]; };
  auto oneEdit = [&] {
    const int amount = int(random() % 100);
    switch (random() % 11)
    {
    case 0: edit(any(), [&](Part& p) { p.setSize(amount); }); break;
    case 1: edit(any(), [&](Part& p) { p.grow(amount); }); break;
    case 2:
      edit(any(), [&](Part& p) {
        p.grow(1);
        p.setSize(amount);
        p.grow(2);
        p.setColorIndex(UInt16(amount));
      });
      break;
    case 3: edit(any(), [&](Part& p) { p.erase(!p.isErased()); }); break;
    case 4: ids.push_back(addPart(database, amount)); break;
    // The remainders vary both flags independently. An amount of 4 passes false and true, an
    // amount of 3 passes true and false.
    case 5: edit(any(), [&](Part& p) { p.swapIdWith(any(), amount % 2, amount % 3); }); break;
    case 6: {
      Part* successor = new Part;
      successor->setSize(amount);
      edit(any(), [&](Part& p) { p.handOverTo(successor, amount % 2, amount % 3); });
      break;
    }
    case 7:
      edit(any(), [&](Part& p) {
        resbuf* chain = vxutBuildList(1001, L"TEST", 1070, amount, 1005, any(), 0);
        p.setXData(chain);
        vxutRelRb(chain);
      });
      break;
    case 8: edit(any(), [&](Part& p) { p.addPersistentReactor(any()); }); break;
    case 9: edit(any(), [&](Part& p) { p.setOwnerId(any()); }); break;
    case 10: database.setShowHist(Int16(amount)); break;
    }
  };

  std::vector<Snapshot> states{snapshot(database)};
  for (int group = 0; group < 300; ++group)
  {
    vxdbBeginUndoGroup(&database);
    for (unsigned i = 1 + random() % 6; i > 0; --i)
      oneEdit();
    vxdbEndUndoGroup(&database);
    const Snapshot now = snapshot(database);
    // A group may change nothing in the end, for example when it erases a part and brings it back.
    // Only states that differ from the one before are kept, so there can be more undo steps than
    // states.
    if (now != states.back())
      states.push_back(now);
  }

  // Memory often runs out during undo or redo. The step must then have changed nothing, and must succeed when it is
  // repeated.
  int failures = 0;
  // Runs one undo or redo that may fail after 0 to 11 filings, and tells whether a step was taken.
  // After a failure, it checks that nothing has changed and repeats the step without a limit.
  const auto takes = [&](auto step) {
    const Snapshot before = snapshot(database);
    ImpPart::filingsUntilOutOfMemory = int(random() % 12);
    const Velt::ErrorStatus status = step(&database);
    // A value of -1 turns the forced failure off. This must happen before the snapshot and the
    // repetition.
    ImpPart::filingsUntilOutOfMemory = -1;
    if (status != Velt::OutOfMemory)
      return status == Velt::Ok;
    ++failures;
    EXPECT_TRUE(snapshot(database) == before);
    return step(&database) == Velt::Ok;
  };
  // The drawing is expected to be in the first state already, so that one needs no step. Several
  // steps may lie between two states, hence the inner loop, which also ends when no step is left;
  // the assertion then reports the state that was not reached.
  auto walk = [&](auto step, auto first, auto last) {
    for (auto state = first; state != last; ++state)
    {
      Snapshot now = snapshot(database);
      while (now != *state && takes(step))
        now = snapshot(database);
      // The difference of addresses gives the index in the vector, whether the iterator runs
      // forwards or backwards.
      ASSERT_TRUE(now == *state) << "state " << &*state - states.data();
    }
  };
  walk(vxdbUndo, states.rbegin(), states.rend());
  walk(vxdbRedo, states.begin(), states.end());
  walk(vxdbUndo, states.rbegin(), states.rend());
  // Makes sure that the path for failing steps has really been taken, and not just by chance once
  // or twice.
  EXPECT_GT(failures, 100);
  for (VxDbHandleTableIterator it(&database); !it.done(); it.step())
    EXPECT_FALSE(it.id().stub()->isOpen());
}

// With a limit of 0, filing the old state fails at once, and the exception must leave edit before
// the size changes. The next edit and its undo then work as if the failed attempt had never been
// made.
TEST_F(Undo, whatCannotBeTakenBackIsNotChanged)
{
  const VxDbObjectId id = addPart(database, 1);
  ImpPart::filingsUntilOutOfMemory = 0;
  EXPECT_THROW(edit(id, [](Part& part) { part.setSize(2); }), std::bad_alloc);
  ImpPart::filingsUntilOutOfMemory = -1;
  EXPECT_EQ(size(id), 1);
  edit(id, [](Part& part) { part.setSize(3); });
  EXPECT_EQ(vxdbUndo(&database), Velt::Ok);
  EXPECT_EQ(size(id), 1);
}

// Two objects exchange their ids, but extended data stays with the id. So data that is written after the exchange
// belongs to the other object once the exchange is undone.
TEST_F(Undo, anObjectThatChangedBeforeAndAfterItsExchange)
{
  const VxDbObjectId first = addPart(database, 1), second = addPart(database, 2);
  const Snapshot atStart = snapshot(database);
  vxdbBeginUndoGroup(&database);
  edit(first, [&](Part& part) {
    // This change comes before the exchange and the extended data after it, all in one session.
    // Undo must therefore sort out which object each part of the step belongs to.
    part.setSize(3);
    part.swapIdWith(second, true, true);
    resbuf* chain = vxutBuildList(1001, L"TEST", 1070, 5, 0);
    part.setXData(chain);
    vxutRelRb(chain);
  });
  vxdbEndUndoGroup(&database);
  const Snapshot changed = snapshot(database);
  ASSERT_EQ(vxdbUndo(&database), Velt::Ok);
  EXPECT_EQ(snapshot(database), atStart);
  ASSERT_EQ(vxdbRedo(&database), Velt::Ok);
  EXPECT_EQ(snapshot(database), changed);
}

TEST_F(Undo, anEditOutsideGroupsIsAGroupFromOpenToClose)
{
  const VxDbObjectId id = addPart(database, 1);
  edit(id, [](Part& p) {
    p.setSize(2);
    p.grow(3);
  });
  edit(id, [](Part& p) { p.setSize(9); });
  // The sizes were 1, then 2 and 5 in one session, then 9. The first undo leads to 5 and the
  // second to 1, without stopping at 2.
  vxdbUndo(&database);
  EXPECT_EQ(size(id), 5);
  vxdbUndo(&database);
  EXPECT_EQ(size(id), 1);
  vxdbUndo(&database);
  EXPECT_TRUE(id.isErased());   // as before the part was added
  EXPECT_EQ(vxdbUndo(&database), Velt::NotFound);
  vxdbRedo(&database);
  EXPECT_FALSE(id.isErased());
  edit(id, [](Part& p) { p.setSize(7); });
  EXPECT_EQ(vxdbRedo(&database), Velt::NotFound);   // the change has cleared the redo history

  // Changes of other objects during a change belong to the same undo step. Solids rely on this for the steps of their
  // history.
  const VxDbObjectId step = addPart(database, 1);
  // The inner edit closes its part while the outer one is still open, so it must not end the step.
  // A single undo takes the sizes back from 2 to 1 and from 8 to 7.
  edit(id, [&](Part& p) {
    edit(step, [](Part& s) { s.setSize(2); });
    p.setSize(8);
  });
  vxdbUndo(&database);
  EXPECT_EQ(size(step), 1);
  EXPECT_EQ(size(id), 7);

  // Closing an object while it is still being read must not affect the undo steps.
  VxDbImpObject* imp = id.stub()->object->imp();
  // The flag is set only around an open and close that change nothing. If this close upset the
  // bookkeeping, the two edits that follow would no longer be separate steps, and one undo would
  // not lead from 4 to 3.
  imp->setFlags(VxDbImpObject::kReading);
  edit(id, [](Part&) {});
  imp->setFlags(VxDbImpObject::kReading, false);
  for (int size : {3, 4})
    edit(step, [size](Part& s) { s.setSize(size); });
  vxdbUndo(&database);
  EXPECT_EQ(size(step), 3);
}

// The part stays open for writing while one group ends and the next begins. Undo must take back
// only the second group, from 3 to 2, although both changes were made in the same session.
TEST_F(Undo, aSessionThatSpansGroupsIsCutWhereTheyMeet)
{
  const VxDbObjectId id = addPart(database, 1);
  VxDbObjectPointer<Part> part(id, VxDb::kForWrite);
  for (int size : {2, 3})
  {
    vxdbBeginUndoGroup(&database);
    part->setSize(size);
    vxdbEndUndoGroup(&database);
  }
  part.close();
  vxdbUndo(&database);
  EXPECT_EQ(size(id), 2);
}

TEST_F(Undo, theLastCloseOfUndoRunsWithItsStateSet)
{
  const VxDbObjectId id = addPart(database, 1);
  edit(id, [](Part& p) { p.setSize(2); });
  ImpPart* imp = static_cast<Part*>(id.stub()->object)->part();
  // Earlier edits have closed the part too, so the counter starts afresh just before the undo.
  imp->closes = 0;
  vxdbUndo(&database);
  EXPECT_EQ(imp->closes, 1);
  EXPECT_TRUE(imp->flagsAtClose & VxDbImpObject::kUndoing);
  EXPECT_FALSE(imp->isUndoing());
}

TEST_F(Undo, nothingIsRecordedWhileDisabled)
{
  const VxDbObjectId id = addPart(database, 1);
  edit(id, [](Part& p) { p.setSize(2); });
  {
    VxDbDisableUndoRecordingHelper off(&database);
    EXPECT_EQ(id.stub()->object->imp()->undoFiler(), nullptr);
    edit(id, [](Part& p) { p.setSize(3); });
  }
  // The change to 3 was not recorded, so the last step is still the one from 1 to 2. Undo restores
  // the size stored there and leads from 3 straight to 1.
  vxdbUndo(&database);
  EXPECT_EQ(size(id), 1);
}

TEST_F(Undo, revisionNumbersGoBackAndForth)
{
  const VxDbObjectId id = addPart(database, 1);
  VxDbRevisionGuid& revision = static_cast<Part*>(id.stub()->object)->part()->revision;
  edit(id, [&](Part& p) {
    // While this object lives, enabling has no effect, which is why the revision is still disabled
    // after the edit.
    VxDbRevisionGuidDisabler off(true);
    revision.enable(&p, true);
  });
  EXPECT_FALSE(revision.isEnabled());
  edit(id, [&](Part& p) { revision.enable(&p, true); });
  edit(id, [&](Part& p) { revision.generateDifferent(&p); });
  const GUID generated = revision.guid();
  EXPECT_NE(generated, GUID());
  vxdbUndo(&database);
  EXPECT_EQ(revision.guid(), GUID());
  vxdbRedo(&database);
  EXPECT_EQ(revision.guid(), generated);
}

// Notes each notice as its number, negative if it came from undo. It also opens and closes a group
// within each notice, which must not split the step in progress.
struct Listener : VxDbObjectReactor, VxRxEventReactor
{
  std::vector<int> notices;
  VxDbObjectId growAtCommandEnd;

  void notify(int what, bool byUndo, VxDbObject* source, VxDbObject*) override
  {
    notices.push_back(byUndo ? -what : what);
    vxdbBeginUndoGroup(source->database());   // as if other code copied something in the meantime
    vxdbEndUndoGroup(source->database());
  }
  void commandEnded(VxDbDatabase*) override { VxDbObjectPointer<Part>(growAtCommandEnd, VxDb::kForWrite)->grow(10); }
};

TEST_F(Undo, reactorsHearOnceForASessionAndOfUndo)
{
  const VxDbObjectId id = addPart(database, 1);
  Listener listener;
  id.stub()->object->addReactor(&listener);
  edit(id, [](Part& p) {
    p.setSize(2);
    p.setSize(3);
  });
  edit(id, [](Part& p) { p.erase(); });
  vxdbUndo(&database);
  // The listener lives on the stack, so it must be detached before the test returns.
  id.stub()->object->removeReactor(&listener);
  using R = VxDbObjectReactor;
  // The first session sets the size twice but yields one notice. Erasing yields two, modified and
  // erased, and undoing it yields modified and unerased, both marked as caused by undo.
  EXPECT_EQ(listener.notices, (std::vector<int>{R::kModified, R::kModified, R::kErased, -R::kModified, -R::kUnErased}));
}

TEST_F(Undo, whatListenersChangeAtTheEndOfACommandBelongsToIt)
{
  const VxDbObjectId id = addPart(database, 1);
  Listener listener;
  listener.growAtCommandEnd = id;
  VxDbEventImp::vxDbEventObj()->addReactor(&listener);
  vxdbBeginUndoGroup(&database);
  edit(id, [](Part& p) { p.setSize(2); });
  vxdbEndUndoGroup(&database);
  VxDbEventImp::vxDbEventObj()->removeReactor(&listener);
  // The edit sets 2 and the listener adds 10 when the command ends. One undo must take back both,
  // since the growth belongs to the group that was just ending.
  EXPECT_EQ(size(id), 12);
  vxdbUndo(&database);
  EXPECT_EQ(size(id), 1);
}
}   // namespace
