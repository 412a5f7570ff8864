// A first client for newcomers: drills a block, makes it longer by changing the first step of its history, and saves
// the drawing and a picture. README.md shows this file.
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "stepValues.h"

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  auto* block = new VxDb3dSolid;
  VxDb3dSolid drill;
  if (vxdbPostToDb(block, &drawing) || block->setRecordHistory(true) || block->createBox(40, 30, 20) ||
      drill.createFrustum(30, 5, 5, 5) || block->booleanOper(VxDb::kBoolSubtract, &drill) ||
      setStepValue(*block, 1, L"Length", 60.0) || block->close())
    return 1;
  PictureSheet picture(900, 600);
  if (picture.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600}))
    return 1;
  return drawing.saveDrawing(L"block.dwg") || !picture.save("block.png");
}
