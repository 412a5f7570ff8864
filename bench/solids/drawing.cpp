// What the bodies of a drawing cost while nobody needs them: opening every solid against locking every body as well, and
// saving them unchanged against saving them changed. Then separate boxes united one by one, against making them. Runs in the
// host: host bench_solids.so
#include "../limits.h"
#include "../timing.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "kelSurf.h"
#include "solid/db3dSolid.h"

#include <cmath>
#include <filesystem>

namespace {

constexpr int solids = 500, faces = 100;

// A toothed column: a face for each side, bottom and top.
BODY* column()
{
  constexpr int sides = faces - 2;
  VxArray<VxGePoint3d> outline;
  for (int i = 0; i <= sides; ++i)
  {
    const double angle = 2 * M_PI * (i % sides) / sides, radius = i % 2 ? 90 : 100;
    outline.append(VxGePoint3d(radius * std::cos(angle), radius * std::sin(angle), 0));
  }
  BODY *sheet = VxModeler::Create::planarSheet(outline, false), *body = nullptr;
  VxModeler::VxApp::extrudeEntity(sheet, VxModeler::SweepParams(), {0, 0, 10}, true, body);
  return body;
}

template<class Work>
void forEachSolid(VxDbDatabase& drawing, VxDb::OpenMode mode, Work work)
{
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
    if (VxDbObjectPointer<VxDb3dSolid> solid(walk.id(), mode); solid)
      work(*solid.object());
}

double uniteBoxes()
{
  constexpr int count = 1000, perRow = 32;
  VxDbDatabase drawing;
  VxArray<VxDbObjectId> boxes;
  const double made = milliseconds([&] {
    for (int i = 0; i < count; ++i)
    {
      auto* const box = new VxDb3dSolid;
      vxdbPostToDb(box, &drawing);
      box->createBox(1, 1, 1);
      box->transformBy(VxGeMatrix3d::translation({2. * (i % perRow), 2. * (i / perRow), 0}));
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
  return united / made;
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
    pattern.setKELBody(column());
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
  expectAtMost(3, "1,000 boxes united one by one, against making them", uniteBoxes());
  return brokenLimits;
}
