// Makes a flange in three sizes from a table: copies one solid, sets the sizes in the history of each copy, and prints its steps.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "parts.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "stepValues.h"

namespace {

struct Size
{
  double plate, hub, bore, place;
};
constexpr Size sizes[] = {{20, 10, 6, 0}, {28, 14, 9, 56}, {38, 19, 13, 130}};

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);   // these solids are in no drawing yet
  VxDb3dSolid master, hub, bore;
  for (VxDb3dSolid* const solid : {&master, &hub, &bore})
    check(solid->setRecordHistory(true));
  check(master.createFrustum(8, 20, 20, 20));   // step 1
  check(hub.createFrustum(30, 10, 10, 10));
  check(hub.transformBy(VxGeMatrix3d::translation({0, 0, 15})));
  check(master.booleanOper(VxDb::kBoolUnite, &hub));   // the hub becomes step 2, the union step 3
  check(bore.createFrustum(100, 6, 6, 6));
  check(master.booleanOper(VxDb::kBoolSubtract, &bore));           // steps 4 and 5
  check(filletEdges(master, {edgeNear(master, {10, 0, 4})}, 3));   // step 6, at the foot of the hub

  for (const Size& size : sizes)
  {
    auto* const flange = static_cast<VxDb3dSolid*>(master.clone());
    check(vxdbPostToDb(flange, &drawing));
    check(setStepValues(*flange, {{1, L"Radius", size.plate}, {2, L"Radius", size.hub}, {4, L"Radius", size.bore}}));
    check(flange->transformBy(VxGeMatrix3d::translation({size.place, 0, 0})));
    printSteps(*flange);
    check(flange->close());
  }

  PictureSheet picture(1200, 600);
  check(picture.add(drawing, VxGiViewport::along({1, -3, 2}, {0, 0, 1}), {0, 0, 1200, 600}));
  return !picture.save("sizes.png");
}
