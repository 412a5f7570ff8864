// Time to rebuild a helix with 500 turns, relative to 5, and to change it twenty times within one scope, relative to
// twenty single changes. Runs in the host: host bench_helix.so
#include "../limits.h"
#include "../timing.h"
#include "helix/dbImpHelix.h"
#include "kernel/kernelRuntime.h"

namespace {

constexpr int rounds = 20;

void changeTwentyTimes(VxDbHelix& helix)
{
  for (int i = 0; i < 20; ++i)
    helix.setTopRadius(1 + 0.1 * i);
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  VxDbHelix helix;
  helix.setBaseRadius(2);
  const auto rebuild = [&helix] { helix.createHelix(); };
  helix.setTurns(5);
  const double few = shortestOf(rounds, rebuild);
  helix.setTurns(500);
  const double many = shortestOf(rounds, rebuild);

  helix.setTurns(5);
  const double oneByOne = shortestOf(rounds, [&helix] { changeTwentyTimes(helix); });
  const double together = shortestOf(rounds, [&helix] {
    helix.imp()->beginCreateHelixScope();
    changeTwentyTimes(helix);
    helix.imp()->endCreateHelixScope();
  });
  expectAtMost(150, "500 turns instead of 5", many / few);
  expectAtMost(0.2, "twenty changes in one scope", together / oneByOne);
  return brokenLimits;
}
