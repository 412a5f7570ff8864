// Drills a block, then makes it longer by changing the first step of its history. Saves the drawing and a picture.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "stepValues.h"

#include <cstdio>

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  auto* const block = new VxDb3dSolid;
  check(vxdbPostToDb(block, &drawing));
  check(block->setRecordHistory(true));
  check(block->createBox(40, 30, 20));
  VxDb3dSolid drill;
  check(drill.createFrustum(30, 5, 5, 5));
  check(block->booleanOper(VxDb::kBoolSubtract, &drill));
  check(setStepValue(*block, 1, L"Length", 60.0));
  double area = 0;
  check(block->getArea(area));
  check(block->close());
  check(drawing.saveDrawing(L"block.dwg"));
  std::printf("area %.2f\n", area);

  PictureSheet picture(900, 600);
  check(picture.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600}));
  return !picture.save("block.png");
}
