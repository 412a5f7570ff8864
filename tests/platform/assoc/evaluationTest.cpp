// Tests which actions run after a change, in which order, and what they leave in the drawing.

#include "assocDrag.h"
#include "costs.h"
#include "dbClone.h"
#include "dbFile.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "words.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {
using Status = VxDbAssocStatus;

// Gives each test a drawing of its own. Writers::run returns one letter for each action that ran,
// in order, so the tests compare strings such as "ML".
struct Evaluation : testing::Test
{
  VxDbDatabase drawing;

  // Runs once for each suite before its first test; Edits inherits it.
  static void SetUpTestSuite() { Writers::enroll(); }

  Status statusOf(const VxDbObjectId& action) { return VxDbObjectPointer<VxDbAssocAction>(action)->status(); }
  static void erase(const VxDbObjectId& id) { VxDbObjectPointer<VxDbObject>(id, VxDb::kForWrite)->erase(); }
};

TEST_F(Evaluation, ResultsFollowTheirInputs)
{
  const VxDbObjectId input = Word::add(drawing, L"a"), middle = Word::add(drawing, L""), last = Word::add(drawing, L"");
  // The last action of the chain is added to the network first.
  Writers::make(last, middle, 'L');
  // M feeds L, so it has to run first although it was added second. Each adds a pair of brackets:
  // a, <a>, <<a>>.
  Writers::make(middle, input, 'M');
  EXPECT_EQ(Writers::run(drawing), "ML");
  EXPECT_EQ(textOf(last), L"<<a>>");
  EXPECT_EQ(Writers::run(drawing), "") << "nothing has changed";

  // Actions also run by themselves at the end of a command, and are undone together with it.
  eventLog.clear();
  vxdbBeginUndoGroup(&drawing);
  write(input, L"b");
  // Closing the group is what starts the evaluation; no run is called here.
  vxdbEndUndoGroup(&drawing);
  EXPECT_EQ(eventLog, "ML");
  EXPECT_EQ(textOf(last), L"<<b>>");
  ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
  EXPECT_EQ(textOf(last), L"<<a>>");
  // Undo brings back the results along with the input, so the restored texts must not count as a
  // change.
  EXPECT_EQ(Writers::run(drawing), "");

  {
    // A change made while notifications are off is lost to the actions: the run after this block
    // finds nothing to do.
    const VxDbAssocDependencyNotificationDisabler quiet(true);
    write(input, L"c");
  }
  EXPECT_EQ(Writers::run(drawing), "");
  write(input, L"d");
  {
    // Here only the evaluation is held back. The change to "d" stays noted, and the run after the
    // block makes up for it.
    const VxDbAssocNetworkEvaluationDisabler later(&drawing, true);
    EXPECT_EQ(Writers::run(drawing), "");
  }
  EXPECT_EQ(Writers::run(drawing), "ML");
}

TEST_F(Evaluation, ACallbackMayRemoveOthers)
{
  // Registers itself for as long as it lives. When it is called, it removes the watcher in `next`,
  // while the manager is still going through its callbacks.
  struct Watcher : VxDbAssocEvaluationCallback
  {
    explicit Watcher(int order) { VxDbAssocManager::addGlobalEvaluationCallback(this, order); }
    ~Watcher() override { VxDbAssocManager::removeGlobalEvaluationCallback(this); }
    void allActionsMarkedToEvaluate(VxDbAssocNetwork*) override
    {
      ++heard;
      VxDbAssocManager::removeGlobalEvaluationCallback(next);
    }
    Watcher* next = nullptr;
    int heard = 0;
  };
  // They are registered in reverse, so the order of the calls must come from the number and not
  // from the registration.
  Watcher last(2), second(1), first(0);
  first.next = &second;
  const VxDbObjectId input = Word::add(drawing, L"a");
  Writers::make(Word::add(drawing, L""), input, 'L');
  EXPECT_EQ(Writers::run(drawing), "L");
  EXPECT_GT(first.heard, 0);
  // The second is removed before its turn, so it must not be called even in the round that has
  // already begun.
  EXPECT_EQ(second.heard, 0);
  // The removal must not make the round skip the one behind it.
  EXPECT_EQ(last.heard, first.heard);
}

TEST_F(Evaluation, AnUndoneEvaluationIsRepeated)
{
  const VxDbObjectId input = Word::add(drawing, L"a"), result = Word::add(drawing, L"");
  Writers::make(result, input, 'L');
  EXPECT_EQ(Writers::run(drawing), "L");
  {
    // Without this, the end of the group would evaluate at once, and the change and its result
    // would be undone together. Held back, the evaluation becomes an undo step of its own.
    const VxDbAssocNetworkEvaluationDisabler later(&drawing, true);
    vxdbBeginUndoGroup(&drawing);
    write(input, L"b");
    vxdbEndUndoGroup(&drawing);
  }
  EXPECT_EQ(Writers::run(drawing), "L");
  ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok) << "the evaluation alone";
  // The input still says "b", so the result is out of date again, and the next run has to notice
  // it.
  EXPECT_EQ(textOf(result), L"<a>");
  EXPECT_EQ(Writers::run(drawing), "L");
  EXPECT_EQ(textOf(result), L"<b>");
}

// A surface that two actions edit one after the other. If one of them has to run again, the surface is restored first,
// and all later edits are repeated.
struct Edits : Evaluation
{
  // The members are initialized in this order, and it matters: the words must exist before their
  // actions, and the restoring action must precede the edits on the surface, with T before U.
  VxDbObjectId surface = Word::add(drawing, L"s"), tool = Word::add(drawing, L"1"), tool2 = Word::add(drawing, L"2");
  VxDbObjectId restore = Writers::restore(surface, 'R');
  VxDbObjectId trim = Writers::append(surface, tool, 'T'), trim2 = Writers::append(surface, tool2, 'U');

  // Brings each test to the same evaluated state: R gives "s", T appends "1" and U appends "2".
  // Only EXPECT can be used here, as ASSERT returns from the function and does not compile in a
  // constructor.
  Edits()
  {
    EXPECT_EQ(Writers::run(drawing), "RTU");
    EXPECT_EQ(textOf(surface), L"s12");
  }
};

TEST_F(Edits, AMovedToolRestoresTheSurfaceFirst)
{
  write(tool, L"7");
  // U runs too, though its tool is unchanged, because restoring the surface also takes away its
  // edit. Without R the new text would be appended to "s12".
  EXPECT_EQ(Writers::run(drawing), "RTU");
  EXPECT_EQ(textOf(surface), L"s72");
  write(tool2, L"8");
  EXPECT_EQ(Writers::run(drawing), "RTU");
  EXPECT_EQ(textOf(surface), L"s78");
}

TEST_F(Edits, ReadersOfAnUnchangedStateAreLeftAlone)
{
  // An action that reads the surface as it was before the edits, and makes an offset of it.
  const VxDbObjectId offset = Word::add(drawing, L"");
  // The new action is last on the surface and would read "s12". The steps below move its
  // dependency in front of that of T.
  const VxDbObjectId action = Writers::make(offset, surface, 'O');
  VxArray<VxDbObjectId> inputs, chain;
  VxDbObjectPointer<VxDbAssocAction>(action)->getDependencies(true, false, inputs);
  // The chain holds the dependencies on the surface in their order: that of R is at 0 and that of
  // T at 1.
  VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(surface).object(), true, true, chain);
  {
    const VxDbObjectPointer<VxDbAssocDependency> reader(inputs[0], VxDb::kForWrite);
    static_cast<VxDbImpAssocDependency*>(reader->imp())->positionBeforeOtherDependency(chain[1]);
  }
  // O now runs between the restoring and the first edit, and so reads the bare "s".
  EXPECT_EQ(Writers::run(drawing), "ROTU");
  EXPECT_EQ(textOf(offset), L"<s>");

  write(tool, L"7");
  EXPECT_EQ(Writers::run(drawing), "RTU") << "what the offset sees is as before";
  // If this action itself has changed, the surface is restored for it, and the edits are repeated afterwards.
  VxDbObjectPointer<VxDbAssocAction>(action, VxDb::kForWrite)->setStatus(Status::changedDirectly);
  // The bare state is gone from the surface after the edits, so O cannot run alone.
  EXPECT_EQ(Writers::run(drawing), "ROTU");
  EXPECT_EQ(textOf(offset), L"<s>");
  EXPECT_EQ(textOf(surface), L"s72");
}

TEST_F(Edits, AnErasedEditIsTakenBack)
{
  vxdbBeginUndoGroup(&drawing);
  erase(trim);
  vxdbEndUndoGroup(&drawing);
  // Erasing T leads to an evaluation at the end of the group: the surface goes back to "s" and U
  // alone is repeated.
  EXPECT_EQ(textOf(surface), L"s2");
  // R is still needed for U. It goes only with the last edit.
  EXPECT_FALSE(restore.isErased());

  vxdbBeginUndoGroup(&drawing);
  erase(trim2);
  vxdbEndUndoGroup(&drawing);
  EXPECT_EQ(textOf(surface), L"s");
  EXPECT_TRUE(restore.isErased()) << "alone it would take back every later edit by hand";

  // Each undo takes back one group: first U returns, then T.
  for (const wchar_t* expected : {L"s2", L"s12"})
  {
    ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
    EXPECT_EQ(textOf(surface), expected);
  }
  EXPECT_FALSE(trim.isErased() || trim2.isErased() || restore.isErased());
  // The revived actions must still be linked to their tools, which only a further change can show.
  write(tool, L"7");
  EXPECT_EQ(Writers::run(drawing), "RTU");
  EXPECT_EQ(textOf(surface), L"s72");
}

TEST_F(Edits, AResultCanBeSetFree)
{
  // The action given last is spared, while the later edit goes.
  EXPECT_EQ(VxDbAssocAction::removeActionsControllingObject(surface, 0, trim), Velt::Ok);
  EXPECT_TRUE(trim2.isErased());
  EXPECT_FALSE(trim.isErased());
  EXPECT_EQ(VxDbAssocAction::removeActionsControllingObject(surface), Velt::Ok);
  EXPECT_TRUE(trim.isErased());
  // Unlike an erased edit, one that is removed this way is not taken back from the surface.
  EXPECT_EQ(textOf(surface), L"s12") << "it keeps its shape";
}

TEST_F(Edits, DamagedLinksAreEndured)
{
  {
    // The block closes both actions again before the links are followed. It leaves R with two
    // dependencies on the same surface, and T with a word in place of its body.
    const VxDbObjectPointer<VxDbAssocAction> twice(restore, VxDb::kForWrite), strayed(trim);
    VxDbObjectId again;
    twice->addDependency(nullptr, nullptr, false, true, VxDbAssocDependency::kFirst, again);
    VxDbObjectPointer<VxDbAssocDependency>(again, VxDb::kForWrite)->attachToObject(VxDbCompoundObjectId(surface));
    static_cast<VxDbImpAssocAction*>(strayed->imp())->body = tool;
  }
  VxArray<VxDbObjectId> inputs;
  VxDbImpAssocActionBody::getAllInputEntitiesToHighlight(VxDbObjectPointer<Word>(surface).object(), false, inputs);
  // T has no usable body to name its input, so only the tool of U is found, and the search gets
  // past the damage.
  ASSERT_EQ(inputs.length(), 1);
  EXPECT_EQ(inputs[0], tool2);

  erase(trim);
  erase(trim2);
  Writers::run(drawing);
  // R must still see that no edit is left, although its own second dependency is on the surface
  // too.
  EXPECT_TRUE(restore.isErased());
  EXPECT_EQ(textOf(surface), L"s");
}

// An action may remove the actions that control its result. This must not remove the action itself, nor others that
// edit the same word in place.
TEST_F(Edits, ARunningActionSetsFreeWhatItDoesNotEdit)
{
  // All three run as usual and stay: T reads this text but edits the surface in place, and so do
  // the others.
  write(tool, L"free");
  EXPECT_EQ(Writers::run(drawing), "RTU");
  EXPECT_FALSE(trim.isErased() || trim2.isErased() || restore.isErased());

  const VxDbObjectId made = Word::add(drawing, L""), maker = Writers::make(made, tool, 'M');
  EXPECT_EQ(Writers::run(drawing), "M");
  // M makes its word rather than editing it, so it counts among the actions that control the
  // result and goes. The result stays.
  EXPECT_TRUE(maker.isErased());
  EXPECT_EQ(textOf(made), L"<free>");
}

TEST_F(Edits, ActionsOnAnObjectAreSortedByWhatTheyDo)
{
  const VxDbObjectId made = Word::add(drawing, L"");
  const VxDbObjectId maker = Writers::make(made, surface, 'M');
  const auto bodyOf = [](const VxDbObjectId& action) { return VxDbAssocAction::actionBody(action); };
  const VxDbObjectPointer<Word> word(surface), result(made);
  VxDbObjectId creation;
  VxArray<VxDbObjectId> edits, readers;
  // The same arrays serve both rounds, so the lengths below also show that they are filled anew
  // and not added to.
  for (const bool ignoreInternal : {true, false})
  {
    VxDbAssocActionBody::getActionBodiesOnObject(word.object(), ignoreInternal, true, &creation, &edits, &readers);
    // The restoring action is an internal one: it is named as the creation only if internal
    // actions are not ignored.
    EXPECT_EQ(creation, ignoreInternal ? VxDbObjectId() : bodyOf(restore));
    ASSERT_EQ(edits.length(), 2);
    EXPECT_EQ(edits[0], bodyOf(trim));
    ASSERT_EQ(readers.length(), 1);
    EXPECT_EQ(readers[0], bodyOf(maker));
  }
  EXPECT_EQ(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(made), bodyOf(maker));
  // The fourth argument chooses the direction: true gives the action after T, false the one before
  // it.
  EXPECT_EQ(VxDbImpAssocAction::getPrevOrNextActionOnObject(surface, trim, true, false, true), trim2);
  EXPECT_EQ(VxDbImpAssocAction::getPrevOrNextActionOnObject(surface, trim, false, false, true), restore);

  VxArray<VxDbObjectId> inputs;
  VxDbImpAssocActionBody::getAllInputEntitiesToHighlight(result.object(), false, inputs);
  // The direct input is the surface alone. With `true` the search goes on through the surface to
  // its two tools, which makes three.
  EXPECT_EQ(inputs.length(), 1);
  VxDbImpAssocActionBody::getAllInputEntitiesToHighlight(result.object(), true, inputs);
  EXPECT_EQ(inputs.length(), 3);
  EXPECT_EQ(VxDbImpAssocActionBody::setInputHighlighting(maker, 0, true), Velt::Ok);
  // Switched off at the action, the highlighting reads as off from its result too, and the list
  // below comes back empty.
  EXPECT_EQ(VxDbImpAssocActionBody::inputHighlighting(made, true), 0);
  VxDbImpAssocActionBody::getAllInputEntitiesToHighlight(result.object(), true, inputs);
  EXPECT_TRUE(inputs.isEmpty());
}

TEST_F(Evaluation, AnActionCanMakeOthersForItself)
{
  const VxDbObjectId surface = Word::add(drawing, L"s"), tool = Word::add(drawing, L"1");
  // No restoring action is set up here, unlike in Edits. T makes it during its first run, and it
  // reports as a small r.
  Writers::append(surface, tool, 'T');
  EXPECT_EQ(Writers::run(drawing), "T");
  EXPECT_EQ(Writers::run(drawing), "") << "the new one is up to date";
  write(tool, L"2");
  // Without the restoring the text would be "s12".
  EXPECT_EQ(Writers::run(drawing), "rT");
  EXPECT_EQ(textOf(surface), L"s2");
}

TEST_F(Evaluation, AFailureIsReportedAndDoesNotStopTheOthers)
{
  // Records the errors and checks that uses of objects come in pairs.
  struct Watcher : VxDbAssocEvaluationCallback
  {
    std::vector<Velt::ErrorStatus> errors;
    int pairs = 0;
    bool ran = false;
    void reportActionError(const VxDbAssocAction*, Velt::ErrorStatus status, const VxDbObjectId&, VxDbObject*,
                           void*) override
    {
      errors.push_back(status);
    }
    void beginActionUseObject(VxDbAssocAction* action, const VxDbObjectId&, bool, bool, VxDbObject*&) override
    {
      // While an action uses an object, it must be the one that the drawing names as running.
      ran = vxdbAssocGetCurrentlyEvaluatedActionPointer(action->database()) == action;
      ++pairs;
    }
    void endActionUseObject(VxDbAssocAction*, const VxDbObjectId&, VxDbObject*) override { --pairs; }
  } watcher;
  const VxDbObjectId bad = Word::add(drawing, L"bad"), good = Word::add(drawing, L"good");
  const VxDbObjectId first = Word::add(drawing, L""), second = Word::add(drawing, L"");
  const VxDbObjectId failing = Writers::make(first, bad, 'F');
  Writers::make(second, good, 'G');
  EXPECT_EQ(Writers::run(drawing, &watcher), "FG");
  EXPECT_EQ(watcher.errors, std::vector<Velt::ErrorStatus>{Velt::NotPlanar});
  // Zero means that each begin had its end, also for the action that failed. That there were such
  // calls at all is shown by `ran`.
  EXPECT_EQ(watcher.pairs, 0);
  EXPECT_TRUE(watcher.ran);
  EXPECT_EQ(statusOf(failing), Status::failed);
  // The pointer must not outlast the evaluation, least of all after a failure.
  EXPECT_EQ(vxdbAssocGetCurrentlyEvaluatedActionPointer(&drawing), nullptr);
  write(bad, L"better");
  // A failed action gets another chance when its input changes; G is up to date and stays quiet.
  EXPECT_EQ(Writers::run(drawing), "F");
  EXPECT_EQ(statusOf(failing), Status::upToDate);

  erase(good);
  // The action goes without running once more, and its result keeps the last text.
  EXPECT_EQ(Writers::run(drawing), "");
  EXPECT_EQ(textOf(second), L"<good>");
  VxArray<VxDbObjectId> actions;
  VxDbAssocAction::getActionsDependentOnObject(VxDbObjectPointer<Word>(second).object(), true, true, actions);
  EXPECT_TRUE(actions.isEmpty()) << "without its input the action is gone";
}

TEST_F(Edits, ActionsHearOfTransformsBeforehand)
{
  VxArray<VxDbObjectId> chain;
  eventLog.clear();
  {
    const VxDbObjectPointer<Word> word(surface, VxDb::kForWrite);
    // The first entry belongs to the restoring action, whose mark is followed below.
    VxDbAssocDependency::getDependenciesOnObject(word.object(), true, true, chain);
    const VxDbObjectPointer<VxDbAssocDependency> dependency(chain[0]);
    word->transformBy(VxGeMatrix3d::mirroring(VxGePlane()));
    // The log is already filled while the word is still open, so the actions hear of the transform
    // without a run.
    EXPECT_EQ(eventLog, "~b~~");
    EXPECT_EQ(dependency->transformMark(), 2);
    // The mirrored surface does not fit its actions until they have been evaluated.
    EXPECT_FALSE(VxDbImpAssocAction::checkConsistencyOfAllActionsAfterMirror(surface));
    {
      // With the notifier off, the second mirroring adds nothing to the log.
      const VxDbAssocTransformByNotifierEnabler quiet(false);
      word->transformBy(VxGeMatrix3d::mirroring(VxGePlane()));
    }
    EXPECT_EQ(eventLog, "~b~~");
  }
  // The block has closed the word by now, which the actions need to write to. The evaluation
  // clears the mark and makes the actions consistent again.
  Writers::run(drawing);
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocDependency>(chain[0])->transformMark(), 0);
  EXPECT_TRUE(VxDbImpAssocAction::checkConsistencyOfAllActionsAfterMirror(surface));
}

// --- copies and files

TEST_F(Edits, ActionsAreCopiedWithAllThatTheyNeed)
{
  VxArray<VxDbObjectId> ids;
  ids.append(surface);
  VxDbIdMapping alone, together;
  ASSERT_EQ(drawing.deepClone(ids, VxDbObjectId(), alone), Velt::Ok);
  const VxDbObjectPointer<Word> copy(alone.pairs()[0].value());
  // Copied without its tools, the surface keeps the restoring action only: T and U would have
  // nothing to read.
  VxArray<VxDbObjectId> actions;
  VxDbAssocAction::getActionsDependentOnObject(copy.object(), true, true, actions);
  EXPECT_EQ(actions.length(), 1) << "only what brings back the first state needs nothing else";

  ids.append(tool);
  ids.append(tool2);
  VxDbDatabase other;
  // The first round copies within the drawing, the second into another one.
  for (const bool across : {false, true})
  {
    if (across)
      ASSERT_EQ(other.insert(ids), Velt::Ok);
    else
      ASSERT_EQ(drawing.deepClone(ids, VxDbObjectId(), together), Velt::Ok);
    VxDbDatabase& there = across ? other : drawing;
    VxDbObjectId word, input;
    VxDbBlockTableRecordIterator* walk = nullptr;
    VxDbObjectPointer<VxDbBlockTableRecord>(there.modelSpaceId())->newIterator(walk);
    // The copies are found by their text, leaving out the originals and the lone copy from above,
    // which says "s12" too. The other drawing holds only copies.
    for (; !walk->done(); walk->step())
    {
      VxDbObjectId id;
      walk->getEntityId(id);
      if (id != surface && textOf(id) == L"s12" && id != copy->objectId())
        word = id;
      if (id != tool && textOf(id) == L"1")
        input = id;
    }
    // The iterator belongs to the caller.
    delete walk;
    EXPECT_EQ(Writers::run(there), "") << "copies are up to date";
    write(input, L"5");
    // Three letters and no more: the copied tool drives the copied actions and leaves the
    // originals alone.
    EXPECT_EQ(Writers::run(there), "RTU");
    EXPECT_EQ(textOf(word), L"s52");
    EXPECT_EQ(textOf(surface), L"s12");
  }

  // The change is not evaluated before the copying, so T is waiting when the words are copied.
  write(tool, L"7");
  VxDbDatabase another;
  ASSERT_EQ(another.insert(ids), Velt::Ok);
  EXPECT_EQ(Writers::run(another), "") << "it might lose what was made there";
  ASSERT_EQ(drawing.deepClone(ids, VxDbObjectId(), together), Velt::Ok);
  // Three for the originals and three for the copies made just now; the earlier copies are up to
  // date.
  EXPECT_EQ(Writers::run(drawing).size(), 6u) << "copies wait as their originals do";
}

TEST_F(Edits, SavedActionsGoOnWorking)
{
  const auto folder = std::filesystem::temp_directory_path() / "assocEvaluationTest";
  std::filesystem::create_directories(folder);
  const VxString path((folder / "edits.dwg").wstring().c_str());
  ASSERT_EQ(drawing.saveDrawing(path), Velt::Ok);
  VxDbDatabase read(false);
  ASSERT_EQ(read.readDrawing(path), Velt::Ok);
  // Handles are kept in the file while ids are not, so an object is found in the drawing that was
  // read by the handle of its original.
  const auto there = [&](const VxDbObjectId& id) {
    VxDbObjectId same;
    read.getVxDbObjectId(same, false, id.handle());
    return same;
  };
  write(there(tool), L"7");
  // The actions run only because of the new text, and R still knows the first state of the surface
  // after reading.
  EXPECT_EQ(Writers::run(read), "RTU");
  EXPECT_EQ(textOf(there(surface)), L"s72");
  std::filesystem::remove_all(folder);
}

// --- drags

TEST_F(Edits, ADragShowsResultsAndLeavesTheDrawingAlone)
{
  VxArray<VxDbObjectId> dragged;
  dragged.append(tool);
  const auto longer = [](VxDbEntity& entity) { static_cast<Word&>(entity).setText(L"long"); };
  eventLog.clear();
  {
    // This session ends with the block, without a call of end(), and so counts as cancelled.
    VxDbAssocDragSession drag(dragged);
    EXPECT_TRUE(VxDbAssocDragInterface::instance()->isMember(tool));
    // The second sample must start from the same state as the first and not from its result.
    for (int i = 0; i < 2; ++i)
    {
      drag.sample(longer);
      ASSERT_TRUE(drag.image(surface));
      // The image shows the edited copy, while the checks after it find the surface and the tool
      // in the drawing as they were.
      EXPECT_STREQ(static_cast<const Word*>(drag.image(surface))->text(), L"slong2");
      EXPECT_EQ(textOf(surface), L"s12");
      EXPECT_EQ(textOf(tool), L"1");
    }
  }
  // Each sample runs the whole chain once; the 0 comes before the samples and the 2 after them.
  EXPECT_EQ(eventLog, "0RTURTU2");
  EXPECT_EQ(Writers::run(drawing), "") << "nothing has happened";

  VxDbAssocDragSession drag(dragged);
  drag.sample(longer);
  // Only end() carries the change over to the drawing.
  drag.end(longer);
  EXPECT_EQ(textOf(surface), L"slong2");
  // The session is over with end(), although the object still lives.
  EXPECT_EQ(VxDbAssocDragInterface::instance(), nullptr);
  // One undo takes back the whole drag, the evaluation included.
  ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
  EXPECT_EQ(textOf(surface), L"s12");
}

TEST_F(Edits, GripsOfActionsMoveBeforeTheNextEvaluation)
{
  VxArray<int> grips;
  grips.append(4);
  // The same grip of the same action is given twice, with moves of 0 and 1, yet the log below
  // shows it only once, ahead of the chain.
  for (int i = 0; i < 2; ++i)
    VxDbAssocDeferUpdateDragData::addDragData(VxDbObjectPointer<VxDbAssocAction>(trim2).object(), grips,
                                              VxGeVector3d(i, 0, 0), false);
  EXPECT_EQ(Writers::run(drawing), "4RTU");
  // The mark outlasts the evaluation that moved the grip. The next run clears it, even if no
  // action runs.
  EXPECT_TRUE(VxDbAssocDeferUpdateDragData::directlyModifiedDuringDragging(trim2));
  EXPECT_EQ(Writers::run(drawing), "");
  EXPECT_FALSE(VxDbAssocDeferUpdateDragData::directlyModifiedDuringDragging(trim2));
}
// A change at the beginning of a long chain runs all of it, in a time that grows with its length.
TEST_F(Evaluation, LongChainsTakeLinearTime)
{
  // Has a drawing of its own, which hides that of the test, so that the two chains do not share a
  // network.
  struct Chain
  {
    explicit Chain(int count) : length(size_t(count))
    {
      VxDbObjectId last = first;
      for (int i = 0; i < count; ++i)
      {
        const VxDbObjectId next = Word::add(drawing, L"");
        Writers::make(next, last, 'c');
        last = next;
      }
      // Evaluates everything beforehand, so that change() measures a repeated run and not the
      // first one.
      Writers::run(drawing);
    }
    void change()
    {
      // The text alternates, so each call is a real change that reaches the end of the chain.
      write(first, ++step % 2 ? L"a" : L"b");
      // One letter for each action: none is left out and none runs twice.
      EXPECT_EQ(Writers::run(drawing).length(), length);
    }

    VxDbDatabase drawing;
    VxDbObjectId first = Word::add(drawing, L"");
    size_t length;
    int step = 0;
  };
  // The lengths differ by a factor of 10, which is the number given to growsLinearly.
  Chain ofFew(100), ofMany(1000);
  EXPECT_TRUE(growsLinearly(
    10, [&] { ofMany.change(); }, [&] { ofFew.change(); }));
}

// Thousands of actions are created one by one. The time for each must not grow with their number, and undo and redo
// must restore their list.
TEST_F(Evaluation, ManyActionsAreAddedInLinearTime)
{
  // Returns a function that fills a new drawing each time. The actions are not run, so what is
  // measured is adding them.
  const auto making = [](int count) {
    return [count] {
      VxDbDatabase drawing;
      for (int i = 0; i < count; ++i)
        Writers::make(Word::add(drawing, L""), Word::add(drawing, L""), 'm');
    };
  };
  EXPECT_TRUE(growsLinearly(10, making(4000), making(400)));

  VxDbDatabase drawing;
  const VxDbObjectId input = Word::add(drawing, L"");
  // Asks for the network without creating it. Before the first action there is none, and the list
  // is empty.
  const auto actions = [&] {
    VxArray<VxDbObjectId> ids;
    const VxDbObjectId network = VxDbAssocNetwork::getInstanceFromObject(drawing.modelSpaceId(), false);
    if (const VxDbObjectPointer<VxDbAssocNetwork> open(network); open)
      open->getActions(ids);
    return std::vector<VxDbObjectId>(ids.begin(), ids.end());
  };
  // states[i] is the list after i groups; the first entry is the empty drawing.
  std::vector<std::vector<VxDbObjectId>> states{actions()};
  const auto inGroup = [&](const auto& change) {
    vxdbBeginUndoGroup(&drawing);
    change();
    vxdbEndUndoGroup(&drawing);
    states.push_back(actions());
  };
  for (const char name : {'a', 'b', 'c'})
    inGroup([&] { Writers::make(Word::add(drawing, L""), input, name); });
  // Removes the middle one of three, so that undo has to put it back at its place and not at the
  // end.
  inGroup([&] {
    VxDbObjectPointer<VxDbAssocNetwork>(states[3][0].ownerId(), VxDb::kForWrite)->removeAction(states[3][1], true);
  });
  EXPECT_EQ(states.back().size(), 2u);
  // The second round shows that redo leaves a state that can be undone again.
  for (int round = 0; round < 2; ++round)
  {
    // The test comes before the decrement: with 5 states the body sees 3, 2, 1 and 0, and the
    // unsigned index does not go below zero there.
    for (size_t i = states.size() - 1; i-- > 0;)
    {
      ASSERT_EQ(vxdbUndo(&drawing), Velt::Ok);
      EXPECT_EQ(actions(), states[i]) << i;
    }
    for (size_t i = 1; i < states.size(); ++i)
    {
      ASSERT_EQ(vxdbRedo(&drawing), Velt::Ok);
      EXPECT_EQ(actions(), states[i]) << i;
    }
  }
}
}   // namespace
