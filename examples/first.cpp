// Drills a block, then changes the length of the block and the radius of the hole in its history. Saves the drawing and a picture.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbServices.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "solids.h"
#include "stepValues.h"

#include <cstdio>

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);   // the drill is in no drawing
  auto* const block = new VxDb3dSolid;
  check(vxdbPostToDb(block, &drawing));
  check(block->setRecordHistory(true));
  check(block->createBox(40, 30, 20));
  VxDb3dSolid drill;
  check(drill.setRecordHistory(true));
  check(drill.createFrustum(30, 5, 5, 5));
  check(block->booleanOper(VxDb::kBoolSubtract, &drill));
  check(setStepValue(*block, 1, L"Length", 60.0));
  check(setStepValue(*block, 2, L"Radius", 8.0));
  std::printf("volume %.2f\n", volumeOf(*block));
  check(block->close());
  check(drawing.saveDrawing(L"block.dwg"));

  PictureSheet picture(900, 600);
  check(picture.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600}));
  return !picture.save("block.png");
}
