// Time to find a member by name in a class of 45 members, relative to one of 8. Runs in the host: host bench_members.so
#include "../limits.h"
#include "../timing.h"
#include "rxQuery.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

struct Subject
{
  VxRxClass* cls = nullptr;
  std::vector<std::wstring> names;
};

Subject classWith(int members)
{
  // The builder passed below captures nothing, so the number of members reaches it through this
  // static variable.
  static int count;
  const VxString name = VxString::format(L"BenchOf%d", members);
  count = members;
  Subject subject;
  subject.cls = newVxRxClass(
    name, L"VxRxObject", 0, 0, 0, nullptr, nullptr, nullptr, nullptr,
    [](VxRxMemberCollectionBuilder& builder, void*) {
      for (int i = 0; i < count; ++i)
        builder.add(new VxRxProperty(VxString::format(L"SurfaceMember%d", i), VxRxValueType::Desc<int>::value()));
    },
    nullptr);
  for (int i = 0; i < members; ++i)
    subject.names.emplace_back(VxString::format(L"SurfaceMember%d", i).c_str());
  return subject;
}

// Nanoseconds for one lookup.
double lookup(const Subject& subject)
{
  const auto* engine = VxRxMemberQueryEngine::theEngine();
  constexpr int lookups = 90000;
  double best = 1e9;
  for (int round = 0; round < 20; ++round)
  {
    int found = 0;
    const double time = milliseconds([&] {
      // Cycles through the names, so that all members weigh the same: 90,000 is 11,250 times 8 and
      // 2,000 times 45.
      for (int i = 0; i < lookups; ++i)
        found += engine->find(subject.cls, subject.names[i % subject.names.size()].c_str(), nullptr) != nullptr;
    });
    // A single failed lookup gives 0, which clientMain turns into exit code 1 instead of comparing
    // a meaningless time.
    if (found != lookups)
      return 0;
    best = std::min(best, 1e6 * time / lookups);
  }
  return best;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  // The lookup in the class of 8 is complete before the class of 45 is made, which overwrites the
  // static count that the builder reads.
  const double few = lookup(classWith(8)), many = lookup(classWith(45));
  if (few == 0 || many == 0)
    return 1;
  expectAtMost(2, "finding one of 45 members instead of 8", many / few);
  return brokenLimits;
}
