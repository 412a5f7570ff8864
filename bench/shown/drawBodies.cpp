// What is gained by caching the picture of a body: time to draw a column of 1,000 faces again, and after a move, relative to the
// first draw. Also the time to draw 200 columns with four threads, and to draw 1,000 boxes for the first time, relative to the
// engine's mesher alone. Runs in the host: host bench_shown.so
#include "../limits.h"
#include "../timing.h"
#include "../toothedColumn.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "giRecorder.h"
#include "kernel/kernelRuntime.h"
#include "solid/db3dSolid.h"

#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepPrimAPI_MakeBox.hxx>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <thread>

namespace {

std::unique_ptr<VxDb3dSolid> solidColumn(int faces)
{
  auto solid = std::make_unique<VxDb3dSolid>();
  solid->setKELBody(toothedColumn(faces));
  return solid;
}

void draw(VxDb3dSolid& solid)
{
  VxGiRecorder().regenType(VxGi::kShaded).draw(&solid);
}

// The best of several rounds.
template<class Prepare, class Work>
double shortestOf(Prepare prepare, Work work)
{
  double best = 1e9;
  for (int round = 0; round < 3; ++round)
  {
    prepare();
    best = std::min(best, elapsedMilliseconds(work));
  }
  return best;
}

// Divides work of so many pieces among threads.
template<class Piece>
void share(size_t threadCount, size_t pieces, const Piece& piece)
{
  std::vector<std::thread> threads;
  for (size_t thread = 0; thread < threadCount; ++thread)
    threads.emplace_back([&, thread] {
      for (size_t i = thread; i < pieces; i += threadCount)
        piece(i);
    });
  for (std::thread& thread : threads)
    thread.join();
}

// Returns the time for plain loops in this many threads, which shows how much of the machine is free.
double plainWork(size_t threadCount)
{
  return shortestOf([] {},
                    [&] {
                      share(threadCount, 200, [](size_t i) {
                        volatile double sum = double(i);
                        for (int step = 0; step < 100000; ++step)
                          sum = sum * 0.5 + step;
                      });
                    });
}

// Returns the time to draw boxes for the first time, relative to the engine's mesher for the same boxes. No two boxes are alike, so
// nothing can be reused.
double firstPictureOfBoxes()
{
  constexpr int count = 1000;
  std::vector<std::unique_ptr<VxDb3dSolid>> boxes;
  std::vector<TopoDS_Shape> shapes;
  for (int i = 0; i < count; ++i)
  {
    boxes.push_back(std::make_unique<VxDb3dSolid>());
    boxes.back()->createBox(10, 20, 30 + i);
    shapes.push_back(BRepPrimAPI_MakeBox(10, 20, 30 + i));
  }
  const double drawn = milliseconds([&] {
    for (const auto& box : boxes)
      draw(*box);
  });
  const double meshed = milliseconds([&] {
    for (const TopoDS_Shape& shape : shapes)
      BRepMesh_IncrementalMesh(shape, 0.1);
  });
  return drawn / meshed;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  VxDbDatabase drawing;
  VxDbHostApplicationServices* const host = *VxDbHostApplicationServices::getRefPtr();
  host->setWorkingDatabase(&drawing);

  std::unique_ptr<VxDb3dSolid> solid;
  const double first = shortestOf([&] { solid = solidColumn(1000); }, [&] { draw(*solid); });
  const double again = shortestOf([] {}, [&] { draw(*solid); });
  const double moved = shortestOf(
    [&] {
      solid->transformBy(VxGeMatrix3d::translation({1, 2, 3}));
    },
    [&] { draw(*solid); });
  expectAtMost(0.25, "next draw against the first", again / first);
  expectAtMost(2, "draw after a move against the next", moved / again);

  std::vector<std::unique_ptr<VxDb3dSolid>> many(200);
  const auto byThreads = [&](size_t count) {
    return shortestOf(
      [&] {
        for (auto& one : many)
          one = solidColumn(10);
      },
      [&] { share(count, many.size(), [&](size_t i) { draw(*many[i]); }); });
  };
  const double drawn = byThreads(4) / byThreads(1), plain = plainWork(4) / plainWork(1);
  std::printf("four threads against one: %.2f of the time, plain loops %.2f\n", drawn, plain);
  expectAtMost(2, "what threads spare, against plain loops", drawn / plain);
  expectAtMost(1, "the first picture of boxes against the engine's mesher", firstPictureOfBoxes());
  host->setWorkingDatabase(nullptr);
  return brokenLimits;
}
