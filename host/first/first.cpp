// The smallest client: a drilled block in a drawing. README.md shows it.
#include "dbConvert.h"
#include "dbDatabase.h"
#include "solid/db3dSolid.h"

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  auto* block = new VxDb3dSolid;
  VxDb3dSolid drill;
  if (block->createBox(40, 30, 20) || drill.createFrustum(30, 5, 5, 5) ||
      block->booleanOper(VxDb::kBoolSubtract, &drill) || vxdbPostToDb(block, &drawing))
    return 1;
  block->close();
  return drawing.saveDrawing(L"block.dwg");
}
