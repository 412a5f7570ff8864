// Time for solids whose bodies are not needed: to open every solid, relative to locking its body as well, and to save unchanged
// bodies, relative to changed ones. Then the time to unite separate boxes one by one, relative to making them, and for four times
// as many. Runs in the host: host bench_solids.so
#include "../limits.h"
#include "../timing.h"
#include "../toothedColumn.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "solid/db3dSolid.h"

#include <filesystem>

namespace {

constexpr int solids = 500, faces = 100;

template<class Work>
void forEachSolid(VxDbDatabase& drawing, VxDb::OpenMode mode, Work work)
{
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDb3dSolid> solid(walk.id(), mode); solid)
      work(*solid.object());
}

struct Unions
{
  double made = 1e9, united = 1e9, undone = 1e9;
};

// Unites boxes, every other one of which has a colour of its own, and undoes the unions. Keeps the shortest times.
void uniteBoxes(int count, Unions& times)
{
  constexpr int perRow = 32;
  VxDbDatabase drawing;
  VxArray<VxDbObjectId> boxes;
  const double made = milliseconds([&] {
    for (int i = 0; i < count; ++i)
    {
      auto* const box = new VxDb3dSolid;
      vxdbPostToDb(box, &drawing);
      box->createBox(1, 1, 1);
      box->transformBy(VxGeMatrix3d::translation({2. * (i % perRow), 2. * (i / perRow), 0}));
      if (i % 2)
        box->setColorIndex(1);
      boxes.append(box->objectId());
      box->close();
    }
  });
  const double united = milliseconds([&] {
    for (int i = 1; i < count; ++i)
    {
      const VxDbObjectPointer<VxDb3dSolid> all(boxes[0], VxDb::kForWrite), next(boxes[i], VxDb::kForWrite);
      all->booleanOper(VxDb::kBoolUnite, next.object());
    }
  });
  const double undone = milliseconds([&] {
    for (int i = 1; i < count; ++i)
      vxdbUndo(&drawing);
  });
  times = {std::min(times.made, made), std::min(times.united, united), std::min(times.undone, undone)};
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  const auto folder = std::filesystem::temp_directory_path();
  const VxString source((folder / "bench_solids.dwg").wstring().c_str()),
    target((folder / "bench_saved.dwg").wstring().c_str());
  {
    VxDbDatabase drawing;
    VxDb3dSolid pattern;
    pattern.setKELBody(toothedColumn(faces));
    for (int i = 0; i < solids; ++i)
    {
      auto* const solid = static_cast<VxDb3dSolid*>(pattern.clone());
      vxdbPostToDb(solid, &drawing);
      solid->close();
    }
    drawing.saveDrawing(source);
  }
  VxDbDatabase read(false), locked(false);
  const double opening = milliseconds([&] {
    read.readDrawing(source);
    forEachSolid(read, VxDb::kForRead, [](VxDb3dSolid&) {});
  });
  const double locking = milliseconds([&] {
    locked.readDrawing(source);
    forEachSolid(locked, VxDb::kForRead, [](VxDb3dSolid& solid) {
      solid.getLockedKELBody();
      solid.unlockKELBody();
    });
  });
  const double unchanged = milliseconds([&] { read.saveDrawing(target); });
  forEachSolid(locked, VxDb::kForWrite, [](VxDb3dSolid& solid) {
    solid.getLockedWritableKELBody();
    solid.commitWritableKELBody();
  });
  const double changed = milliseconds([&] { locked.saveDrawing(target); });
  std::filesystem::remove(folder / "bench_solids.dwg");
  std::filesystem::remove(folder / "bench_saved.dwg");

  expectAtMost(0.2, "read, against every body locked as well", opening / locking);
  expectAtMost(0.2, "save, against every body changed", unchanged / changed);
  Unions few, many;
  for (int round = 0; round < 3; ++round)
  {
    uniteBoxes(1000, few);
    uniteBoxes(4000, many);
  }
  expectAtMost(1, "1,000 boxes united one by one, against making them", few.united / few.made);
  expectAtMost(6, "4,000 boxes united instead of 1,000", many.united / few.united);
  expectAtMost(12, "as many unions taken back", many.undone / few.undone);
  return brokenLimits;
}
