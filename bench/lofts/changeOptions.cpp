// Time to change the options of a lofted surface, relative to the kernel's loft alone. Copies of the sections, checks and names may
// take as long as the loft. Runs in the host: host bench_lofts.so
#include "../limits.h"
#include "../timing.h"
#include "convert/entityConversion.h"
#include "dbCurves.h"
#include "kelSurf.h"
#include "kernel/kelOwner.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int rounds = 20, count = 6;   // the fastest counts

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  std::vector<std::unique_ptr<VxDbEntity>> circles;
  std::vector<KelOwner<ENTITY>> wires;
  std::vector<VxModeler::LoftSection> sections(count);
  VxArray<VxDbEntity*> entities, none;
  VxArray<VxModeler::LoftSection*> kelSections, noGuides;
  for (int i = 0; i < count; ++i)
  {
    circles.push_back(std::make_unique<VxDbCircle>(VxGePoint3d(0, 0, 3 * i), VxGeVector3d::kZAxis, 1 + i % 2));
    entities.append(circles.back().get());
    wires.emplace_back(vxdbEntity2KelEntity(circles.back().get()));
    sections[i].entity = wires.back().get();
    kelSections.append(&sections[i]);
  }
  VxDbLoftedSurface surface;
  VxDbLoftOptions options;
  bool isRight = !surface.createLoftedSurface(entities, none, nullptr, options);
  double kernel = 1e9, module = 1e9;
  for (int round = 0; round < rounds; ++round)
  {
    kernel = std::min(kernel, milliseconds([&] {
                        BODY* body = nullptr;
                        VxModeler::LoftParams params;
                        isRight =
                          !VxModeler::VxApp::loftProfiles(body, kelSections, noGuides, false, params) && isRight;
                        const KelOwner<BODY> owner(body);
                      }));
    module = std::min(module, milliseconds([&] { isRight = !surface.setLoftOptions(options) && isRight; }));
  }
  expectAtMost(2, "surface against the kernel's loft", module / kernel);
  return isRight ? brokenLimits : 1;
}
