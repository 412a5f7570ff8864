// What many sections cost, and what many solids cost when a section goes dark: each for one number of them and for twice
// as many, as a ratio. Runs in the host: host bench_sections.so
#include "dbConvert.h"
#include "dbDatabase.h"
#include "section/dbSection.h"
#include "solid/db3dSolid.h"

#include <chrono>
#include <cstdio>

namespace {

template<class Work>
double seconds(const Work& work)
{
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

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
  return seconds([&] { post<VxDbSection>(drawing, count); });
}

double switchOff(int solids)
{
  VxDbDatabase drawing;
  post<VxDb3dSolid>(drawing, solids);
  auto* const section = new VxDbSection;
  vxdbPostToDb(section, &drawing);
  section->enableLiveSection(true);
  vxgiTakeRegenQueue();
  const double time = seconds([&] { section->enableLiveSection(false); });
  section->close();
  if (int(vxgiTakeRegenQueue().size()) < solids)
    std::printf("not all solids are queued\n");
  return time;
}

void compare(const char* what, double (*measure)(int), int count)
{
  const double once = measure(count), twice = measure(2 * count);
  std::printf("%s: %d in %.3f s, %d in %.3f s, ratio %.2f\n", what, count, once, 2 * count, twice, twice / once);
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  compare("sections posted", postSections, 2000);
  compare("solids queued", switchOff, 50000);
  return 0;
}
