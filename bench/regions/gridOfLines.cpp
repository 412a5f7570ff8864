// How the search for loops grows with the number of lines: a grid of 30 x 30 against one of 60 x 60, which has four times
// as many. Runs in the host: host bench_regions.so
#include "../timing.h"
#include "dbCurves.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"

#include <algorithm>
#include <cstdio>
#include <memory>

namespace {

double millisecondsFor(int size)
{
  std::vector<std::unique_ptr<VxDbEntity>> lines;
  VxArray<VxDbEntity*> curves;
  for (int i = 0; i <= size; ++i)
    for (int k = 0; k < size; ++k)
      for (const bool upright : {false, true})
      {
        const VxGePoint3d from = upright ? VxGePoint3d(i, k, 0) : VxGePoint3d(k, i, 0);
        lines.push_back(
          std::make_unique<VxDbLine>(from, from + (upright ? VxGeVector3d::kYAxis : VxGeVector3d::kXAxis)));
        curves.append(lines.back().get());
      }
  double best = 1e9;
  for (int round = 0; round < 3; ++round)
  {
    VxArray<VxDbRegion*> regions;
    bool isComplete = false;
    best = std::min(best, milliseconds([&] {
                      isComplete =
                        !VxDbRegion::createFromCurves(curves, regions) && regions.length() == size * size + 1;
                    }));
    for (VxDbRegion* region : regions)
      delete region;
    if (!isComplete)
      return NAN;
  }
  return best;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  const double small = millisecondsFor(30), large = millisecondsFor(60);
  std::printf("regions of a grid: 30 x 30 %.0f ms, 60 x 60 %.0f ms, %.1f times (at most 6)\n", small, large,
              large / small);
  return large <= 6 * small ? 0 : 1;
}
