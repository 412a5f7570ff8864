/*
 * Exercises PersSubentManager without any geometry, on streams that keep their words in memory.
 * The state of a manager is compared through the words it writes, so a change counts once it shows
 * there. Most tests start from the same small sample; the undo tests collect records in a log and
 * replay them from the last to the first, which fills a second log for the way back.
 */
#include "streams.h"

#include <gtest/gtest.h>

#include <functional>
#include <numeric>

using namespace PersSubentNaming;

namespace {

// One set of ids serves for both callbacks, so a test can pass the same kind of object as either
// filter.
class Only : public IsToBeHandedCallback, public IsMirroredCallback
{
public:
  explicit Only(std::set<uint32_t> ids) : m_ids(std::move(ids)) {}
  bool isToBeHanded(uint32_t id) override { return m_ids.count(id); }
  bool isMirrored(uint32_t id) override { return m_ids.count(id); }

private:
  std::set<uint32_t> m_ids;
};

Words filed(const PersSubentManager& manager, IsToBeHandedCallback* filter = nullptr)
{
  WordsOut out;
  manager.write(&out, filter);
  return out.words;
}

Words entriesOf(const PersSubentManager& manager)   // without the counter, which undo leaves alone
{
  Words words = filed(manager);
  // The counter is the third word, after the version and the length of the data.
  words.erase(words.begin() + 2);
  return words;
}

std::vector<uint32_t> idsOf(const PersSubentManager& manager)
{
  std::vector<uint32_t> ids;
  manager.getAllStepIds(ids);
  return ids;
}

PersSubentRecord between(std::vector<uint32_t> steps)
{
  PersSubentRecord record;
  record.kind = SubentKind::edge;
  record.count = 2;
  record.ties = record.runs = 2;
  for (uint32_t step : steps)
    record.around.push_back({{step, 2u << 24 | 5, 1}});
  return record;
}

// Two steps, one of them mirrored and with parents, and an edge between them.
struct Sample
{
  // Members are initialized in the order of declaration, so the manager must come first. Box,
  // blend and edge then get 1, 2 and 3, and the next number is 4, which a test below relies on.
  PersSubentManager manager{3};
  uint32_t box = manager.createNewStep();
  uint32_t blend = manager.createNewStep();
  uint32_t edge = manager.addPersSubent(between({box, blend}));

  Sample()
  {
    manager.sourceNumber(blend, {{box, 7, 0}, {box, 3, 0}});
    Only both({box, edge});
    manager.mirrorStepIds(&both, nullptr);
  }
};

}   // namespace

TEST(NamingManager, issuesEachNumberOnce)
{
  PersSubentManager manager(3);
  const uint32_t first = manager.createNewStep(), second = manager.createNewStep();
  EXPECT_LT(first, second);
  // Deleting the highest number must not free it, since names in a body may still mention it.
  manager.deleteStep(second);
  EXPECT_FALSE(manager.isValidStep(second));
  const uint32_t third = manager.createNewStep();
  EXPECT_GT(third, second);

  // The next number would be kStepOutsideDatabase, which is reserved, so the counter skips it and
  // issues the one after.
  manager.insureStepIdExists(kStepOutsideDatabase - 1);
  EXPECT_EQ(manager.createNewStep(), kStepOutsideDatabase + 1);
  EXPECT_TRUE(manager.isValidStep(kStepOutsideDatabase));
  EXPECT_TRUE(manager.isValidStep(kStepWhileNotIssuing));

  PersSubentManager reloaded(3);
  WordsIn in(filed(manager));
  reloaded.read(&in);
  // The counter is written with the data, so a manager read from a stream goes on where the writer
  // stopped.
  EXPECT_EQ(reloaded.createNewStep(), kStepOutsideDatabase + 2);

  PersSubentManager smaller(3);
  // Taking over also raises the counter; otherwise the smaller manager would issue numbers that
  // are already in use.
  smaller.takeOver(reloaded);
  EXPECT_EQ(smaller.createNewStep(), kStepOutsideDatabase + 3);

  // Here the only number left is reserved, so none is issued and the answer is 0.
  manager.insureStepIdExists(kStepWhileNotIssuing - 1);
  EXPECT_EQ(manager.createNewStep(), 0u);
}

TEST(NamingManager, undoesAndRedoesEveryChange)
{
  // Each change runs on a sample of its own and must alter the written entries, or undoing it
  // would prove nothing.
  const std::vector<std::function<void(Sample&)>> changes = {
    [](Sample& s) { s.manager.createNewStep(); },
    [](Sample& s) { s.manager.insureStepIdExists(50); },
    [](Sample& s) {
      s.manager.addPersSubent(between({s.box, s.box}));
    },
    [](Sample& s) { s.manager.deleteStep(s.blend); },
    [](Sample& s) { s.manager.deleteStep(s.edge); },
    [](Sample& s) { s.manager.setStatus(1); },
    [](Sample& s) {
      s.manager.sourceNumber(s.blend, {{s.box, 9, 0}});
    },
    [](Sample& s) { s.manager.purgeUnusedIds({s.box}); },
    [](Sample& s) {
      Sample other;
      other.manager.createNewStep();
      s.manager.takeOver(other.manager);
      EXPECT_TRUE(other.manager.isEmpty());
    },
    [](Sample& s) {
      Only both({s.box, s.blend}), first({s.box});
      s.manager.mirrorStepIds(&both, &first);
      EXPECT_FALSE(s.manager.isMirrored(s.box));
      EXPECT_FALSE(s.manager.isMirrored(s.blend));
    },
  };
  for (size_t i = 0; i < changes.size(); ++i)
  {
    SCOPED_TRACE(i);
    Sample sample;
    const Words before = entriesOf(sample.manager);
    UndoLog undo, redo, again;
    sample.manager.beginUndoRecording(&undo);
    changes[i](sample);
    sample.manager.endUndoRecording();
    const Words after = entriesOf(sample.manager);
    EXPECT_NE(after, before);

    const auto apply = [&sample](UndoLog& from, UndoLog& reverse) {
      // Goes from the newest record to the oldest, because a later change may build on an earlier
      // one. The reverse records pile up in the order of undoing, so the redo walks them backwards
      // as well.
      for (auto record = from.records.rbegin(); record != from.records.rend(); ++record)
      {
        Replay replay(record->words, reverse);
        sample.manager.applyPartialUndo(&replay);
        EXPECT_FALSE(replay.input.isFailed());
        // Words left over would mean that reading and writing of the record disagree.
        EXPECT_EQ(replay.input.left(), 0u);
      }
    };
    apply(undo, redo);
    EXPECT_EQ(entriesOf(sample.manager), before);
    apply(redo, again);
    EXPECT_EQ(entriesOf(sample.manager), after);
  }
}

// The size of an undo record must depend on what changed and not on the size of the manager: it is
// the same with 10 steps as with 10000.
TEST(NamingManager, recordsAnEntryOnceHoweverManyEntriesThereAre)
{
  size_t words[2];
  for (int i : {0, 1})
  {
    PersSubentManager manager(3);
    for (int step = 0; step < (i ? 10000 : 10); ++step)
      manager.createNewStep();
    UndoLog undo, inner;
    manager.beginUndoRecording(&undo);
    // A recording begun inside another adds nothing of its own. The outer log gets the changes of
    // both, and only the second end closes it, so the deletion after that is not recorded.
    manager.beginUndoRecording(&inner);
    const uint32_t step = manager.createNewStep();
    manager.endUndoRecording();
    manager.sourceNumber(step, {{step, 1, 0}});
    manager.endUndoRecording();
    manager.deleteStep(step);
    ASSERT_EQ(undo.records.size(), 1u);
    EXPECT_TRUE(inner.records.empty());
    words[i] = undo.records[0].words.size();
  }
  EXPECT_EQ(words[0], words[1]);
}

TEST(NamingManager, refusesADamagedUndoRecord)
{
  Sample sample;
  UndoLog undo;
  sample.manager.beginUndoRecording(&undo);
  sample.manager.deleteStep(sample.edge);
  sample.manager.endUndoRecording();
  const Words now = filed(sample.manager), record = undo.records.at(0).words;
  // Tries each way to cut the record short, including nothing at all. A refused record must leave
  // the manager as it was and write no reverse record.
  for (size_t length = 0; length < record.size(); ++length)
  {
    UndoLog reverse;
    Replay replay(Words(record.begin(), record.begin() + length), reverse);
    sample.manager.applyPartialUndo(&replay);
    EXPECT_TRUE(replay.input.isFailed());
    EXPECT_TRUE(reverse.records.empty());
    EXPECT_EQ(filed(sample.manager), now);
  }
}

TEST(NamingManager, readsWhatItWroteAndNothingDamaged)
{
  Sample sample;
  const Words words = filed(sample.manager);
  const auto readInto = [](PersSubentManager& manager, const Words& from) {
    WordsIn in(from);
    manager.read(&in);
    return !in.isFailed();
  };
  Sample whole;
  ASSERT_TRUE(readInto(whole.manager, words));
  EXPECT_EQ(filed(whole.manager), words);

  // The sample already has entries, so a failed read must also clear what was there before.
  for (size_t length = 0; length < words.size(); ++length)
  {
    Sample cut;
    EXPECT_FALSE(readInto(cut.manager, Words(words.begin(), words.begin() + length)));
    EXPECT_TRUE(cut.manager.isEmpty());
  }
  for (size_t place = 0; place < words.size(); ++place)
  {
    Words huge = words;
    // A huge word may be a valid value in some places. Where it is not, the manager must end up
    // empty and not half filled.
    huge[place] = 0x7fffffff;
    Sample damaged;
    EXPECT_TRUE(readInto(damaged.manager, huge) || damaged.manager.isEmpty()) << place;
  }
}

TEST(NamingManager, skipsDataOfAnotherVersionByItsLength)
{
  // Version 9, then a length of 3 and three words to skip. Reading fails, but 77 stays in the
  // stream, so whatever follows can still be read.
  Words words = {9, 3, 1, 2, 3, 77};
  WordsIn in(words);
  PersSubentManager manager(3);
  manager.read(&in);
  EXPECT_TRUE(in.isFailed());
  EXPECT_EQ(in.left(), 1u);
  EXPECT_TRUE(manager.isEmpty());
}

TEST(NamingManager, writesWhatTheFilterAccepts)
{
  Sample sample;
  Only some({sample.blend, sample.edge});
  sample.manager.setVersion(2);
  const Words words = filed(sample.manager, &some);
  EXPECT_EQ(words[0], 2u);
  PersSubentManager part(2);
  WordsIn in(words);
  part.read(&in);
  EXPECT_EQ(idsOf(part), (std::vector<uint32_t>{sample.blend, sample.edge}));
}

TEST(NamingManager, purgesWhatNothingNeeds)
{
  Sample sample;
  PersSubentRecord foreign = between({4});
  const uint32_t lonely = sample.manager.createNewStep();
  ASSERT_EQ(lonely, 4u);
  // Without this mark, the 4 in the record would be taken for the lonely step and keep it alive.
  foreign.otherDatabase = true;   // its step 4 belongs to another manager
  const uint32_t elsewhere = sample.manager.addPersSubent(foreign);
  // An empty list of used ids purges nothing.
  EXPECT_EQ(sample.manager.purgeUnusedIds({}), 0u);
  // Only the lonely step goes. Box and blend are not listed but stay because the edge is named
  // from them, and the unknown 999 does no harm.
  EXPECT_EQ(sample.manager.purgeUnusedIds({sample.edge, elsewhere, 999}), 1u);
  EXPECT_EQ(idsOf(sample.manager), (std::vector<uint32_t>{sample.box, sample.blend, sample.edge, elsewhere}));
}
