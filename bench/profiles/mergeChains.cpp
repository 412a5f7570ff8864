// Time to merge shuffled segments into one profile. Twice as many may take six times as long. Runs in the host: host
// bench_profiles.so
#include "../limits.h"
#include "../timing.h"
#include "dbCurves.h"
#include "surfaces/profiles/db3dProfileData.h"

#include <algorithm>
#include <random>

namespace {

constexpr int rounds = 5;   // the fastest counts

double millisecondsFor(int count)
{
  std::vector<std::unique_ptr<VxDb3dProfileData>> segments;
  VxArray<VxDb3dProfileData*> shuffled, merged;
  const auto corner = [](int i) { return VxGePoint3d(i, i % 3, 0); };
  for (int i = 0; i < count; ++i)
  {
    segments.push_back(std::make_unique<VxDb3dProfileData>(new VxDbLine(corner(i), corner(i + 1)), false));
    shuffled.append(segments.back().get());
  }
  std::shuffle(shuffled.begin(), shuffled.end(), std::mt19937(7));
  bool isOne = false;
  const double taken = milliseconds(
    [&] { isOne = !VxDb3dProfileData::mergeProfileData(shuffled, false, true, merged) && merged.length() == 1; });
  for (const VxDb3dProfileData* const profile : merged)
    delete profile;
  return isOne ? taken : -1;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  double few = 1e9, many = 1e9;
  for (int round = 0; round < rounds; ++round)
  {
    few = std::min(few, millisecondsFor(200));
    many = std::min(many, millisecondsFor(400));
  }
  expectAtMost(6, "merging 400 segments instead of 200", many / few);
  return few > 0 && many > 0 ? brokenLimits : 1;
}
