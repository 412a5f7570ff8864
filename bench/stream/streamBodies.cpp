// Time to write a body into the data of a drawing and to read it back, in text and in binary form, and how it grows
// with the number of faces. Runs in the host: host bench_stream.so
#include "../limits.h"
#include "../timing.h"
#include "../toothedColumn.h"
#include "opmx/bodyStream.h"
#include "dbMemoryFiler.h"
#include "kernel/gateway.h"
#include "kernel/kernelRuntime.h"

#include <algorithm>
#include <cstdio>

namespace {

// Returns the shortest time of several rounds to save and restore the body.
double roundTrip(ENTITY* body, int drawingVersion)
{
  double best = 1e9;
  for (int round = 0; round < 10; ++round)
  {
    ENTITY* restored = nullptr;
    bool isBack = false;
    best = std::min(best, milliseconds([&] {
                      VxDbMemoryDwgFiler filer;
                      filer.setDwgVersion(drawingVersion, 0);
                      isBack = !vxdbModelerSaveEntityToDwgFiler(&filer, body, nullptr, -1) && !filer.seek(0, 0) &&
                               !vxdbModelerRestoreEntityFromDwgFiler(&filer, restored, nullptr, 7);
                    }));
    if (!isBack)
      return NAN;
    VxDbKel::deleteEntity(restored);
  }
  return best;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  double time[2][2] = {};
  for (const int size : {0, 1})
  {
    const int faces = size ? 1000 : 100;
    ENTITY* body = toothedColumn(faces);
    time[0][size] = roundTrip(body, 33);
    time[1][size] = roundTrip(body, 23);
    std::printf("%4d faces: binary %.2f ms, text %.2f ms, text / binary %.2f\n", faces, time[0][size], time[1][size],
                time[1][size] / time[0][size]);
    VxDbKel::deleteEntity(body);
  }
  expectAtMost(15, "binary, ten times the faces", time[0][1] / time[0][0]);
  expectAtMost(15, "text, ten times the faces", time[1][1] / time[1][0]);
  return brokenLimits;
}
