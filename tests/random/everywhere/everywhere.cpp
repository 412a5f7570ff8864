// host everywhere.so FIRST LAST [OPERATION…]        random cases by their numbers
// host everywhere.so FIRST LAST here [OPERATION…]   the same at the origin alone: ten times as many cases in the same time,
//                                                   for faults that do not depend on the place
// host everywhere.so OPERATION CHOICE…              one case, as this program prints it; the kernel's journals of all its
//                                                   places are then in the current folder
// host everywhere.so kept                           the cases of keptCases.cpp
// host everywhere.so kept sizes                     prints commands for sed that renew the sizes in keptCases.cpp
// host everywhere.so within FIRST LAST [OPERATION…] random cases at the origin, one after the other within this process, as in
//                                                   a long session; prints the result of each
//
// An operation must have the same result wherever its input lies. So each random case runs at the origin, and then with all its
// input moved, rotated, mirrored and scaled, and the results are compared. A case with a difference is simplified as long as it
// still fails, and printed. At the end the program lists the methods by which the kernel has reached its results, counted at all
// places. It also lists operations that failed only after seconds. If the kernel reached its limit of work at some places only,
// that is reported as out of time and does not count as a difference.
//
// Except with `within`, every run is a process of its own: nothing that one place leaves behind can influence another, and a run
// may crash or hang.
#include "stage.h"

#include "../piles/methodCounts.h"

#include "kernel/gateway.h"
#include "kernel/kernelRuntime.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <map>
#include <sstream>

namespace {

const std::vector<Place>& allPlaces()
{
  static const std::vector<Place> places = {
    {"here", {}},
    {"moved by 100", VxGeMatrix3d::translation({100, 50, 0})},
    {"moved by 3000", VxGeMatrix3d::translation({3000, -1000, 200})},
    {"moved by 1e6", VxGeMatrix3d::translation({1e6, 1e6, 0})},
    {"on its side", VxGeMatrix3d::rotation(M_PI_2, VxGeVector3d::kXAxis)},
    {"turned", VxGeMatrix3d::rotation(0.7, {1, 2, 3})},
    {"mirrored", VxGeMatrix3d::mirroring(VxGePlane({}, VxGeVector3d::kXAxis))},
    {"scaled by 0.001", VxGeMatrix3d::scaling(1e-3)},
    {"scaled by 25.4", VxGeMatrix3d::scaling(25.4)},
    {"scaled by 1000", VxGeMatrix3d::scaling(1e3)},
  };
  return places;
}

std::vector<const Place*> placesOf(const Operation& operation)
{
  std::vector<const Place*> places;
  for (const Place& place : allPlaces())
    if (places.empty() || !operation.isHereOnly)
      places.push_back(&place);
  return places;
}

struct Run
{
  std::string end;   // how the process ended, if it crashed or hung
  int status = 0;
  double size = 0;
  Measures measures;
  std::string story, complaint;
  std::vector<int> choices;
  std::vector<VxGePoint3d> chosenParts;
};

Run playHere(const Operation& operation, const Choices& choices, const Place& place = allPlaces().front(),
             const std::vector<VxGePoint3d>& parts = {})
{
  Stage stage(choices, place.matrix, parts);
  operation.play(stage);
  const double size = &place == &allPlaces().front() ? stage.size() : 0;
  return {
    "", stage.status(), size, stage.results(), stage.story(), stage.complaint(), stage.choices(), stage.chosenParts()};
}

// --- one run in its own process

void write(int file, const Run& run)
{
  std::ostringstream text;
  text.precision(17);
  const Measures& m = run.measures;
  text << run.status << ' ' << run.size << ' ' << m.bodies << ' ' << m.faces << ' ' << m.length << ' ' << m.area << ' '
       << m.volume << ' ' << m.moment.x << ' ' << m.moment.y << ' ' << m.moment.z << ' ' << m.isSound << ' '
       << m.isFitted << '\n'
       << run.story << '\n'
       << run.complaint << '\n';
  for (int choice : run.choices)
    text << choice << ' ';
  text << '\n';
  for (const VxGePoint3d& part : run.chosenParts)
    text << part.x << ' ' << part.y << ' ' << part.z << ' ';
  const std::string all = text.str();
  if (::write(file, all.data(), all.size()) != ssize_t(all.size()))
    std::_Exit(1);
}

Run read(const std::string& all)
{
  Run run;
  std::istringstream text(all);
  Measures& m = run.measures;
  text >> run.status >> run.size >> m.bodies >> m.faces >> m.length >> m.area >> m.volume >> m.moment.x >> m.moment.y >>
    m.moment.z >> m.isSound >> m.isFitted;
  text.ignore();
  std::getline(text, run.story);
  std::getline(text, run.complaint);
  std::string choices;
  std::getline(text, choices);
  std::istringstream made(choices);
  for (int choice; made >> choice;)
    run.choices.push_back(choice);
  for (VxGePoint3d part; text >> part.x >> part.y >> part.z;)
    run.chosenParts.push_back(part);
  return run;
}

bool isQuiet = false;   // suppresses the messages of kernel and module about refused operations

[[noreturn]] void playApart(const Operation& operation, const Choices& choices, const Place& place,
                            const std::vector<VxGePoint3d>& parts, int file)
{
  constexpr rlimit longest{120, 130};   // seconds of processor time
  setrlimit(RLIMIT_CPU, &longest);
  if (isQuiet && !std::freopen("/dev/null", "w", stdout))
    std::_Exit(2);
  write(file, playHere(operation, choices, place, parts));
  std::fflush(stdout);
  std::_Exit(0);
}

Run play(const Operation& operation, const Choices& choices, const Place& place,
         const std::vector<VxGePoint3d>& parts = {})
{
  int ends[2];
  if (pipe(ends) != 0)
    std::exit(2);
  std::fflush(stdout);
  const pid_t child = fork();
  if (child == 0)
    playApart(operation, choices, place, parts, ends[1]);
  close(ends[1]);
  std::string all;
  char buffer[4096];
  for (ssize_t count; (count = ::read(ends[0], buffer, sizeof buffer)) > 0;)
    all.append(buffer, size_t(count));
  close(ends[0]);
  int result = 0;
  waitpid(child, &result, 0);
  Run run = read(all);
  if (WIFSIGNALED(result))
    run.end = WTERMSIG(result) == SIGXCPU || WTERMSIG(result) == SIGKILL ? "does not end" : strsignal(WTERMSIG(result));
  else if (WEXITSTATUS(result) != 0)
    run.end = "process ended";
  return run;
}

// --- comparing

struct Fault
{
  const Place* place = nullptr;
  std::string text;
  bool isOfStatus = false;

  explicit operator bool() const { return place; }
  // The place and the text up to the first number, which are the same for faults of one kind.
  std::string kind() const { return place->name + (": " + text.substr(0, text.find_first_of("-0123456789"))); }
};

std::string faultOf(const Run& run, const Run& first)
{
  if (!run.end.empty())
    return run.end;
  if (!run.complaint.empty())
    return run.complaint;
  if (run.status != first.status)
    return "status " + std::to_string(run.status) + " instead of " + std::to_string(first.status);
  return run.status ? "" : differenceOf(run.measures, first.measures);
}

struct Case
{
  const Operation* operation;
  Choices choices;
  Run first;

  Case(const Operation& played, const Choices& chosen)
    : operation(&played), choices(chosen), first(play(played, chosen, allPlaces().front()))
  {}

  Fault faultAt(const Place& place) const
  {
    const Run run = &place == &allPlaces().front() ? first : play(*operation, choices, place, first.chosenParts);
    const std::string text = faultOf(run, first);
    return text.empty() ? Fault() : Fault{&place, text, run.end.empty() && run.status != first.status};
  }
};

// Returns the simplest case found within a minute that has the same kind of fault at the same place.
Case reduced(Case whole, Fault& fault)
{
  int left = 100;   // tries
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  const auto isSimpler = [&](std::vector<int> choices) {
    if (--left < 0 || std::chrono::steady_clock::now() > end)
      return false;
    const Case other(*whole.operation, Choices(std::move(choices)));
    if (!other.first.end.empty() && fault.place != &allPlaces().front())
      return false;   // the run at the origin crashed, so there is nothing to compare with
    const Fault same = other.faultAt(*fault.place);
    if (!same || same.kind() != fault.kind())
      return false;
    whole = other;
    fault = same;
    return true;
  };
  for (bool goesOn = true; goesOn && left > 0;)
  {
    goesOn = false;
    for (size_t i = whole.first.choices.size(); i-- > 0;)
    {
      const std::vector<int> now = whole.first.choices;
      if (i >= now.size() || now[i] == 0)
        continue;
      for (const int less : {0, now[i] / 2, now[i] - 1})
      {
        std::vector<int> fewer = now;
        fewer[i] = less;
        if (less < now[i] && isSimpler(fewer))
        {
          goesOn = true;
          break;
        }
      }
    }
  }
  return whole;
}

void print(const Case& one, const std::string& what)
{
  std::printf("    %s, %s\n    %s", one.first.story.c_str(), what.c_str(), one.operation->name);
  for (int choice : one.first.choices)
    std::printf(" %d", choice);
  std::printf("\n");
  std::fflush(stdout);
}

void print(const Case& one, const Fault& fault)
{
  print(one, fault.place->name + (": " + fault.text));
}

const Operation* operationNamed(const char* name)
{
  for (const Operation& operation : allOperations())
    if (std::strcmp(operation.name, name) == 0)
      return &operation;
  return nullptr;
}

int playOne(const Operation& operation, std::vector<int> choices)
{
  VxDbKel::setJournaling(true);
  const Case one(operation, Choices(std::move(choices)));
  std::printf("%s\n", one.first.story.c_str());
  int faults = 0;
  for (const Place* const at : placesOf(operation))
  {
    const Place& place = *at;
    const Run run = play(operation, one.choices, place, one.first.chosenParts);
    const std::string fault = faultOf(run, one.first);
    const Measures& m = run.measures;
    const VxGeVector3d middle = m.weight() != 0 ? m.moment / m.weight() : VxGeVector3d();
    std::printf("%-15s  status %d, %d bodies, %d faces, length %.9g, area %.9g, volume %.9g at %.4f %.4f %.4f  %s\n",
                place.name, run.status, m.bodies, m.faces, m.length, m.area, m.volume, middle.x, middle.y, middle.z,
                fault.c_str());
    faults += !fault.empty();
  }
  return faults ? 1 : 0;
}

Case caseOf(const KeptCase& kept)
{
  std::istringstream words(kept.choices);
  std::string name;
  words >> name;
  return {*operationNamed(name.c_str()), Choices(std::vector<int>(std::istream_iterator<int>(words), {}))};
}

// Plays the kept cases. If the test is divided into shards, each plays its own part of them.
int playKept()
{
  isQuiet = true;
  const auto number = [](const char* name, size_t other) {
    const char* const given = std::getenv(name);
    return given ? size_t(std::atoi(given)) : other;
  };
  constexpr double kOther = 1e-3;   // relative difference in size from which a case is another one
  const size_t shards = number("GTEST_TOTAL_SHARDS", 1);
  int wrong = 0, played = 0;
  for (size_t i = number("GTEST_SHARD_INDEX", 0); i < keptCases().size(); i += shards)
  {
    const KeptCase& kept = keptCases()[i];
    ++played;
    const Case one = caseOf(kept);
    const Run& here = one.first;
    Fault fault;
    if ((here.status != 0) != kept.isRefused || std::abs(here.size - kept.size) > kOther * kept.size)
      fault = {&allPlaces().front(), "status " + std::to_string(here.status) + ", size " + std::to_string(here.size) +
                                       " instead of " + std::to_string(kept.size) +
                                       ": another result, or the choices now make another case"};
    for (const Place* const place : placesOf(*one.operation))
      fault = fault ? fault : one.faultAt(*place);
    if (fault)
      print(one, fault);
    wrong += bool(fault);
  }
  std::printf("%d of %d cases differ\n", wrong, played);
  return wrong ? 1 : 0;
}

// Prints a command for each kept case that finds its row by the first choices, because long rows are divided.
int printSizes()
{
  isQuiet = true;
  for (const KeptCase& kept : keptCases())
    std::printf("s/{[0-9.]*, \"%.90s/{%.5g, \"%.90s/\n", kept.choices, caseOf(kept).first.size, kept.choices);
  return 0;
}

// True if the only difference is that the kernel reached its limit of work at some places and not at others.
bool isOutOfTime(const std::vector<Fault>& faults, const std::vector<std::string>& journal)
{
  constexpr double kNearlyAll = 3;   // seconds; a refusal because the limit of work is reached takes about four
  return !faults.empty() && !MethodCounts::lateRefusalsIn(journal, kNearlyAll).empty() &&
         std::all_of(faults.begin(), faults.end(), [](const Fault& fault) { return fault.isOfStatus; });
}

// The results of all cases of one operation.
struct Tally
{
  int cases = 0, refused = 0, wrong = 0, outOfTime = 0;
  double seconds = 0;
};

// Of each kind of fault only the first few are simplified, because that takes longer than finding them.
constexpr int kOfAKind = 3;

int playRange(int from, int to, const std::vector<Operation>& operations)
{
  isQuiet = true;
  std::map<std::string, Tally> tallies;
  std::map<std::string, int> kinds;
  int wrong = 0;
  MethodCounts methodCounts;   // also counts the methods used in child processes, in which the cases run
  for (int number = from; number <= to; ++number)
  {
    const auto start = std::chrono::steady_clock::now();
    const Operation& operation = operations[size_t(number) % operations.size()];
    const Case one(operation, Choices(unsigned(number)));
    std::vector<Fault> faults;
    for (const Place* const place : placesOf(operation))
    {
      // A case that is wrong at the origin already is not tried anywhere else.
      const Fault fault =
        faults.empty() || faults.front().place != &allPlaces().front() ? one.faultAt(*place) : Fault();
      if (fault)
        faults.push_back(fault);
    }
    const std::vector<std::string> journal = methodCounts.count(number);
    for (const std::string& refusal : MethodCounts::lateRefusalsIn(journal))
      print(one, "refused late: " + refusal);
    Tally& tally = tallies[operation.name];
    ++tally.cases;
    tally.refused += one.first.status != 0;
    if (isOutOfTime(faults, journal))
    {
      ++tally.outOfTime;
      print(one, "in time at some places only");
      faults.clear();
    }
    tally.wrong += !faults.empty();
    tally.seconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    wrong += !faults.empty();
    if (faults.empty())
      continue;
    std::printf("%d %s\n", number, operation.name);
    bool isNew = false;
    for (const Fault& fault : faults)
    {
      isNew |= kinds[operation.name + (", " + fault.kind())]++ < kOfAKind;
      std::printf("  %s: %s\n", fault.place->name, fault.text.c_str());
    }
    Fault fault = faults.front();
    print(one, fault);
    if (isNew)
      print(reduced(one, fault), fault);
  }
  for (const auto& [name, tally] : tallies)
    std::printf("%-20s %5d cases, %5d refused, %5d differ, %5d out of time, %7.2f s each\n", name.c_str(), tally.cases,
                tally.refused, tally.wrong, tally.outOfTime, tally.seconds / tally.cases);
  for (const auto& [kind, count] : kinds)
    std::printf("%5d %s\n", count, kind.c_str());
  methodCounts.print();
  std::printf("%d of %d cases differ\n", wrong, to - from + 1);
  return wrong ? 1 : 0;
}

int playWithin(int from, int to, const std::vector<Operation>& operations)
{
  int wrong = 0;
  for (int number = from; number <= to; ++number)
  {
    const Operation& operation = operations[size_t(number) % operations.size()];
    const Run run = playHere(operation, Choices(unsigned(number)));
    const Measures& m = run.measures;
    std::printf("%d %s: status %d, %d bodies, %d faces, length %.9g, area %.9g, volume %.9g  %s\n", number,
                operation.name, run.status, m.bodies, m.faces, m.length, m.area, m.volume, run.complaint.c_str());
    std::fflush(stdout);
    wrong += !run.complaint.empty();
  }
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  std::printf("%d of %d cases are wrong, %ld s of the processor\n", wrong, to - from + 1, long(time.tv_sec));
  return wrong ? 1 : 0;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int count, char** arguments)
{
  modelerStart();
  if (count > 2 && std::strcmp(arguments[2], "kept") == 0)
    return count > 3 ? printSizes() : playKept();
  const bool isWithin = count > 2 && std::strcmp(arguments[2], "within") == 0;
  if (isWithin)
  {
    ++arguments;
    --count;
  }
  if (const Operation* const operation = count > 2 ? operationNamed(arguments[2]) : nullptr)
  {
    std::vector<int> choices;
    for (int i = 3; i < count; ++i)
      choices.push_back(std::atoi(arguments[i]));
    return playOne(*operation, std::move(choices));
  }
  const int first = count > 2 ? std::atoi(arguments[2]) : 1, last = count > 3 ? std::atoi(arguments[3]) : first + 99;
  std::vector<Operation> chosen;
  bool isHereOnly = false;
  for (int i = 4; i < count; ++i)
    if (const Operation* const operation = operationNamed(arguments[i]))
      chosen.push_back(*operation);
    else
      isHereOnly |= std::strcmp(arguments[i], allPlaces().front().name) == 0;
  if (chosen.empty())
    std::copy_if(allOperations().begin(), allOperations().end(), std::back_inserter(chosen),
                 [](const Operation& operation) { return !operation.isHereOnly; });
  for (Operation& operation : chosen)
    operation.isHereOnly |= isHereOnly;
  return isWithin ? playWithin(first, last, chosen) : playRange(first, last, chosen);
}
