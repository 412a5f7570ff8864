// Time to add twice as many sections, to switch off a live section among many solids, to draw solids that a live section cuts, and
// to cut ten solids with many others behind them. Runs in the host: host bench_sections.so
#include "../limits.h"
#include "../timing.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "giRecorder.h"
#include "kelSolid.h"
#include "kernel/kelOwner.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"
#include "solid/db3dSolid.h"

#include <cstdio>

namespace {

template<class Entity>
void post(VxDbDatabase& drawing, int count)
{
  for (int i = 0; i < count; ++i)
  {
    auto* const entity = new Entity;
    vxdbPostToDb(entity, &drawing);
    entity->close();
  }
}

double postSections(int count)
{
  VxDbDatabase drawing;
  return milliseconds([&] { post<VxDbSection>(drawing, count); });
}

// Switches off a live section, which queues all solids of the drawing for redrawing. Compares the time with that for opening each
// solid, because most of it is spent on access to their memory.
void switchOff(int solids)
{
  VxDbDatabase drawing;
  post<VxDb3dSolid>(drawing, solids);
  auto* const section = new VxDbSection;
  vxdbPostToDb(section, &drawing);
  section->enableLiveSection(true);
  vxgiTakeRegenQueue();
  const double time = milliseconds([&] { section->enableLiveSection(false); });
  section->close();
  const double opening = milliseconds([&] {
    for (VxDbHandleTableIterator all(&drawing); !all.done(); all.step())
      VxDbObjectPointer<VxDb3dSolid>(all.id());
  });
  if (int(vxgiTakeRegenQueue().size()) < solids)
    std::printf("not all solids are queued\n");
  expectAtMost(8, "solids queued against solids opened", time / opening);
}

// Cuts a block of cubes with a section. It passes through ten of them, and the others lie behind it.
double cut(int solids)
{
  VxDbDatabase drawing;
  VxArray<VxDbEntity*> all;
  for (int i = 0; i < solids; ++i)
  {
    auto* const solid = new VxDb3dSolid;
    solid->createBox(1, 1, 1);
    solid->transformBy(VxGeMatrix3d::translation({2.0 * (i % 10), 2.0 * (i / 10), 0}));
    all.append(solid);
  }
  VxGePoint3dArray line;
  line.append({-5, 0, 0});
  line.append({30, 0, 0});
  auto* const section = new VxDbSection(line, {0, 0, 1});
  vxdbPostToDb(section, &drawing);
  VxDbObjectPointer<VxDbSectionSettings>(section->getSettings(), VxDb::kForWrite)
    ->setCurrentSectionType(VxDbSectionSettings::k3dSection);
  VxArray<VxDbEntity*> made[5];
  const double time =
    milliseconds([&] { section->generateSectionGeometry(all, made[0], made[1], made[2], made[3], made[4]); });
  section->close();
  for (const auto& some : made)
    all.append(some);
  for (VxDbEntity* const entity : all)
    delete entity;
  return time;
}

// Measures the time to draw a row of cubes along the live section, for the first time and again.
void drawLive(int solids)
{
  VxDbDatabase drawing;
  VxDbHostApplicationServices* const host = *VxDbHostApplicationServices::getRefPtr();
  host->setWorkingDatabase(&drawing);
  post<VxDb3dSolid>(drawing, solids);
  VxArray<VxDbObjectId> ids;
  for (VxDbHandleTableIterator all(&drawing); !all.done(); all.step())
    if (const VxDbObjectPointer<VxDb3dSolid> solid(all.id(), VxDb::kForWrite); solid)
    {
      solid->createBox(1, 1, 1);
      solid->transformBy(VxGeMatrix3d::translation({2.0 * ids.length(), 0, 0}));
      ids.append(all.id());
    }
  VxGePoint3dArray line;
  line.append({-5, 0, 0});
  line.append({2.0 * solids + 5, 0, 0});
  auto* const section = new VxDbSection(line, {0, 0, 1});
  vxdbPostToDb(section, &drawing);
  section->enableLiveSection(true);
  section->close();
  const auto draw = [&] {
    for (const VxDbObjectId& id : ids)
      VxGiRecorder().regenType(VxGi::kShaded).draw(VxDbObjectPointer<VxDb3dSolid>(id).object());
  };
  const double first = milliseconds(draw), again = shortestOf(3, draw);
  const double slices = milliseconds([&] {
    for (int i = 0; i < solids; ++i)
    {
      KelOwner<BODY> box, other;
      VxModeler::VxApp::box(1, 1, 1, inOut(box));
      VxModeler::Boolean::sectionBodyByPlane(inOut(box), VxGePlane({}, {0, 1, 0}), inOut(other));
    }
  });
  std::printf("%d solids in a live section: %.1f ms, drawn again %.1f ms\n", solids, first, again);
  expectAtMost(1.5, "first draw against as many slices by the kernel", first / slices);
  expectAtMost(0.1, "drawn again against the first time", again / first);
  host->setWorkingDatabase(nullptr);
}

void compare(const char* what, double (*measure)(int), int count)
{
  double once = 1e9, twice = 1e9;
  for (int round = 0; round < 3; ++round)
  {
    once = std::min(once, measure(count));
    twice = std::min(twice, measure(2 * count));
  }
  std::printf("%d in %.1f ms, %d in %.1f ms\n", count, once, 2 * count, twice);
  expectAtMost(3, what, twice / once);
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  compare("twice as many sections posted", postSections, 2000);
  switchOff(50000);
  drawLive(500);
  cut(10);
  const double few = cut(10), many = cut(1000);
  expectAtMost(3, "10 solids cut with 990 behind them instead of alone", many / few);
  return brokenLimits;
}
