/*
 * Checks how alternative ways to one result are tried in turn: which result counts, what the
 * journal records, which reason a refusal passes on, and how long it may all take. The ways are
 * small lambdas that succeed, refuse or throw, listed in the order to be tested and handed to
 * tryWays, partly nested and partly inside guarded. journalOf runs such work with journaling on
 * and returns the lines that it left.
 */
#include "attempts.h"

#include "budget.h"
#include "guarded.h"
#include "kelBase.h"
#include "solid/primitives.h"

#include <Standard_Failure.hxx>
#include <StdFail_NotDone.hxx>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace kel;

namespace {

Outcome cube()
{
  return makeBox(1, 1, 1);
}

// What the journal says about the work.
std::vector<std::string> journalOf(const std::function<void()>& work)
{
  // The process number keeps test runs at the same time apart. Calls within one process share the
  // name, which works one after another because each removes the folder at its end.
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("ways" + std::to_string(getpid()));
  std::filesystem::create_directory(folder);
  VxModeler::Debug::setJournalPath(folder.c_str());
  VxModeler::Debug::setJournaling(true);
  work();
  VxModeler::Debug::setJournaling(false);
  VxModeler::Debug::setJournalPath("");
  std::ifstream file(folder / "kernelJournal.txt");
  std::vector<std::string> lines;
  // Drops the time in front, which differs from run to run: "12 ms  edit" has the mark at 2, and
  // from 2 + 5 on it reads "edit".
  for (std::string line; std::getline(file, line);)
    lines.push_back(line.substr(line.find(" ms  ") + 5));
  std::filesystem::remove_all(folder);
  return lines;
}

}   // namespace

TEST(Attempts, TheFirstSoundResultCountsAndTheJournalNamesIt)
{
  const auto throws = []() -> Outcome { throw StdFail_NotDone("inside"); };
  const auto inner = [&] { return tryWays({{"straight", [] { return noWay("bent"); }}, {"round", cube}}); };
  // Stands behind a way that succeeds, so merely being called is a failure of the test.
  const auto never = []() -> Outcome {
    ADD_FAILURE() << "a result was there";
    return {};
  };
  Outcome result;
  // Inner work comes before what surrounds it, so "edit" itself is the last line.
  EXPECT_EQ(journalOf([&] {
              result = guarded("edit", [&] {
                return tryWays({{"thrown", throws}, {"nested", inner}, {"last", never}},
                               [](Outcome made) { return made; });
              });
            }),
            (std::vector<std::string>{"edit > thrown failed: StdFail_NotDone, inside",
                                      "edit > nested > straight failed: bent", "edit > nested > round",
                                      "edit > nested", "edit"}));
  EXPECT_EQ(result.status, Velt::Ok);
}

TEST(Attempts, RefusalsTellTheFirstReasonThatIsForTheUser)
{
  const auto engine = []() -> Outcome { throw StdFail_NotDone("inside"); };
  const auto thrown = []() -> Outcome { throw Standard_Failure("an edge would vanish"); };
  const auto refused = [] { return failure("a face would vanish", Velt::NotApplicable); };
  const auto other = [] { return noWay("not for this way"); };
  // Reason and status are checked apart: the second and the fourth row expect the same reason, yet
  // the status is NotApplicable only where the refusal is the first way.
  const struct
  {
    std::vector<Way> ways;
    const char* why;
    Status status;
  } cases[] = {
    {{{"a", other}, {"b", engine}}, "the edit fits nowhere", Velt::KernelFailure},
    {{{"a", other}, {"b", refused}, {"c", thrown}}, "a face would vanish", Velt::KernelFailure},
    {{{"a", engine}, {"b", thrown}, {"c", refused}}, "an edge would vanish", Velt::KernelFailure},
    {{{"a", refused}, {"b", thrown}}, "a face would vanish", Velt::NotApplicable},
  };
  for (const auto& c : cases)
  {
    const Outcome result = orTell(tryWays(c.ways), "the edit fits nowhere");
    EXPECT_EQ(result.why, c.why);
    EXPECT_EQ(result.status, c.status);
  }
}

TEST(Attempts, OneBudgetSpansAllWaysWithWhatTheyCall)
{
  int begun = 0;
  // Spins until processorTime has moved on by 0.2 and never looks at the budget itself, so once
  // begun it runs to its end.
  const auto slow = [&] {
    begun++;
    for (const double start = processorTime(); processorTime() < start + 0.2;)
      ;
    return noWay("slow");
  };
  const auto nested = [&] { return tryWays(std::vector<Way>(5, {"slow", slow})); };
  const double start = processorTime();
  guarded("edit", [&] { return tryWays(std::vector<Way>(20, {"nested", nested})); });
  // Unstopped, 20 times 5 ways of 0.2 would take 20 seconds. More than five begun means that a
  // second nested set was reached; the limit below shows that nested sets get no fresh budget. Its
  // 0.5 leaves room for the way that is running when time is up.
  EXPECT_GT(begun, 5);
  EXPECT_LT(processorTime() - start, Budget::kSeconds + 0.5);
}
