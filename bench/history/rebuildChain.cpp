// A solid made of 40 boxes that are united one by one. Time to rebuild it from its history, relative to the same calls of the
// kernel, and to draw it with its steps, relative to drawing them as separate solids.
#include "../limits.h"
#include "../timing.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "giRecorder.h"
#include "kelSolid.h"
#include "kernel/kelOwner.h"
#include "sizeChanges.h"
#include "solid/dbImp3dSolid.h"

#include <algorithm>

namespace {

constexpr int count = 40;
constexpr double step = 0.5;

VxGeMatrix3d placeOf(int i)
{
  return VxGeMatrix3d::translation({step * i, i % 2 * step, 0});
}

KelOwner<BODY> placedBox(int i)
{
  BODY* box = nullptr;
  VxModeler::VxApp::box(1, 1, 1, box);
  VxModeler::Base::transformBody(box, placeOf(i));
  return KelOwner<BODY>(box);
}

VxDbObjectId recordedBox(VxDbDatabase& drawing, int i)
{
  auto* const solid = new VxDb3dSolid;
  vxdbPostToDb(solid, &drawing);
  solid->setRecordHistory(true);
  solid->createBox(1, 1, 1);
  solid->transformBy(placeOf(i));
  const VxDbObjectId id = solid->objectId();
  solid->close();
  return id;
}

// Returns the time to draw solids once more. The first draw, which computes facets and points of edges, does not count.
double drawnAgain(const VxArray<VxDbObjectId>& solids)
{
  double best = 1e9;
  for (int round = 0; round < 6; ++round)
  {
    const double time = milliseconds([&] {
      VxGiRecorder picture;
      for (const VxDbObjectId& id : solids)
        picture.regenType(VxGi::kWireframe).database(id.database()).draw(VxDbObjectPointer<VxDb3dSolid>(id).object());
    });
    if (round)
      best = std::min(best, time);
  }
  return best;
}

// Adds the united solid without its history, and its boxes as separate solids. Returns all of them.
VxArray<VxDbObjectId> separately(VxDbDatabase& drawing, const VxDbObjectId& chain)
{
  VxArray<VxDbObjectId> solids;
  auto* const whole = VxDb3dSolid::cast(VxDbObjectPointer<VxDb3dSolid>(chain)->clone());
  whole->setRecordHistory(false);
  vxdbPostToDb(whole, &drawing);
  solids.append(whole->objectId());
  whole->close();
  for (int i = 0; i < count; ++i)
  {
    solids.append(recordedBox(drawing, i));
    VxDbObjectPointer<VxDb3dSolid>(solids.last(), VxDb::kForWrite)->setRecordHistory(false);
  }
  return solids;
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);
  const VxDbObjectId chain = recordedBox(drawing, 0);
  for (int i = 1; i < count; ++i)
  {
    const VxDbObjectId next = recordedBox(drawing, i);
    const VxDbObjectPointer<VxDb3dSolid> solid(chain, VxDb::kForWrite), tool(next, VxDb::kForWrite);
    if (solid->booleanOper(VxDb::kBoolUnite, tool.object()))
      return 1;
  }
  double byHistory = 1e9, byKernel = 1e9;
  for (int round = 0; round < 5; ++round)
  {
    byHistory = std::min(byHistory, milliseconds([&] {
                           const VxDbObjectPointer<VxDb3dSolid> solid(chain, VxDb::kForWrite);
                           solid->imp()->reevaluateHistory(true, nullptr);
                         }));
    byKernel = std::min(byKernel, milliseconds([&] {
                          KelOwner<BODY> body = placedBox(0);
                          for (int i = 1; i < count; ++i)
                          {
                            KelOwner<BODY> next = placedBox(i);
                            VxModeler::VxApp::booleanBodies(VxDb::kBoolUnite, inOut(next), inOut(body));
                          }
                        }));
  }
  expectAtMost(1.5, "40 unions by the history against the kernel", byHistory / byKernel);

  VxDbObjectPointer<VxDb3dSolid>(chain, VxDb::kForWrite)->setShowHistory(true);
  drawing.setShowHist(1);
  VxArray<VxDbObjectId> recorded;
  recorded.append(chain);
  const double withSteps = drawnAgain(recorded), apart = drawnAgain(separately(drawing, chain));
  expectAtMost(1.5, "drawn again with its steps against solids of their own", withSteps / apart);
  changeSizes();
  return brokenLimits;
}
