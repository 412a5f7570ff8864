// Time and memory to save, open and read drawings of many lines. Opening must not read any line, and ten times the
// lines may cost at most fifteen times as much. Undoing an edit must cost the same in every drawing.
#include "limits.h"
#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <functional>
#include <string>

#include <malloc.h>
#include <unistd.h>

#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "dbUndo.h"
#include "vxText.h"

namespace {
struct Cost
{
  double milliseconds = 1e9;   // processor time, which does not depend on other programs; the best of some runs
  double megabytes = 0;
};

struct Costs
{
  Cost save, open, readAll, saveUnread, saveText, openText, undo;
};

// Large blocks that malloc maps on their own are missing from uordblks, so hblkhd has to be added.
size_t memoryInUse()
{
  const struct mallinfo2 info = mallinfo2();
  return info.uordblks + info.hblkhd;
}

// Runs the work once and keeps the shortest time and the largest net growth seen so far in the
// cost. A status other than zero ends the program, so no failed run enters the results.
template<class Work>
void measure(Cost& cost, const Work& work)
{
  malloc_trim(0);   // otherwise a run could reuse the memory of the last one at no cost
  const size_t before = memoryInUse();
  const std::clock_t start = std::clock();
  if (const auto status = work())
  {
    std::printf("status %d\n", int(status));
    std::exit(1);
  }
  const double spent = 1e3 * double(std::clock() - start) / CLOCKS_PER_SEC;
  cost.milliseconds = std::min(cost.milliseconds, spent);
  // The conversion comes before the subtraction, because the unsigned difference would wrap if the
  // work frees more than it allocates. A negative growth leaves the maximum as it was.
  cost.megabytes = std::max(cost.megabytes, (double(memoryInUse()) - double(before)) / 1e6);
}

// Asks the ids alone; opening the lines to look at them would defeat the check.
int linesRead(VxDbDatabase& database)
{
  int count = 0;
  for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
    count += walk.id().objectClass() == VxDbLine::desc() && walk.id().isResident();
  return count;
}

// Each round writes the text form and then the binary form to the same path, so each read has to
// come before the next save in the other form.
Costs costsOf(int lines, const VxString& path)
{
  VxDbDatabase drawing;
  VxDbObjectId last;
  {
    VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId(), VxDb::kForWrite);
    for (int i = 0; i < lines; ++i)
    {
      auto* line = new VxDbLine(VxGePoint3d(i, 0, 0), VxGePoint3d(i, 1, i % 7));
      space->appendVxDbEntity(last, line);
      line->close();
    }
  }
  Costs costs;
  for (int round = 0; round < 7; ++round)
  {
    measure(costs.undo, [&] {
      auto status = Velt::Ok;
      for (int i = 0; i < 1000 && !status; ++i)
      {
        // The temporary pointer ends with this statement, so the line is closed again before the
        // undo.
        VxDbObjectPointer<VxDbLine>(last, VxDb::kForWrite)->setStartPoint({0, 0, double(i)});
        status = vxdbUndo(&drawing);
      }
      return status;
    });
    measure(costs.saveText, [&] { return drawing.saveDxf(path); });
    {
      VxDbDatabase read(false);
      measure(costs.openText, [&] { return read.readDxf(path); });
    }
    measure(costs.save, [&] { return drawing.saveDrawing(path); });
    VxDbDatabase read(false);
    measure(costs.open, [&] { return read.readDrawing(path); });
    // This check and the unread save have to come before readAll, which opens the objects.
    if (const int count = linesRead(read))
      std::printf("FAULT: opening %d lines read %d of them\n", lines, count);
    measure(costs.saveUnread, [&] { return read.saveDrawing(path); });
    measure(costs.readAll, [&] {
      for (VxDbHandleTableIterator walk(&read); !walk.done(); walk.step())
        VxDbObjectPointer<VxDbObject> object(walk.id());
      return Velt::Ok;
    });
  }
  return costs;
}
}   // namespace

int main()
{
  constexpr int few = 10'000;
  constexpr int many = 100'000;
  // The process number keeps simultaneous runs from writing to each other's file.
  const VxString path =
    vxFromUtf8((std::filesystem::temp_directory_path() / ("bench" + std::to_string(::getpid()))).c_str());
  const Costs small = costsOf(few, path);
  const Costs large = costsOf(many, path);
  std::filesystem::remove(vxToUtf8(path));

  std::printf("%d lines                 time   x 10        memory   x 10\n", many);
  // Compares the small drawing a with the large b. Growth from 2 MB to 25 MB is a factor of 12.5
  // and passes the limit of 15. Up to 1 MB in the small drawing, memory is not checked, and up to
  // 0.1 MB the factor prints as 0.0.
  const auto print = [&](const char* what, const Cost& a, const Cost& b, double most = 15) {
    std::printf("%-18s %8.1f ms  %5.1f   %8.1f MB  %5.1f\n", what, b.milliseconds, b.milliseconds / a.milliseconds,
                b.megabytes, a.megabytes > 0.1 ? b.megabytes / a.megabytes : 0.0);
    expectAtMost(most, "time", b.milliseconds / a.milliseconds);
    if (a.megabytes > 1)
      expectAtMost(most, "memory", b.megabytes / a.megabytes);
  };
  print("save", small.save, large.save);
  print("open", small.open, large.open);
  print("save unread", small.saveUnread, large.saveUnread);
  print("read all", small.readAll, large.readAll);
  print("save text", small.saveText, large.saveText);
  print("open text", small.openText, large.openText);
  // The edits touch one line in either drawing, so the limit is 2 instead of 15: 18 ms against 10
  // ms passes.
  print("1000 edits undone", small.undo, large.undo, 2);
  return brokenLimits;
}
