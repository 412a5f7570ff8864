// Time to find the regions in a grid of 60 x 60 lines, relative to one of 30 x 30, which has a quarter of the lines. Runs in the
// host: host bench_regions.so
#include "../limits.h"
#include "../timing.h"
#include "dbCurves.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"

#include <algorithm>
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
  expectAtMost(6, "regions of a grid of 60 x 60 lines instead of 30 x 30", large / small);
  return brokenLimits;
}
