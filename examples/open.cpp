// Opens a drawing, and prints the steps of all solids in it. The drawing is that of first.cpp, or the one that follows the client in
// the command line: host open.so part.dwg
#include "check.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "stepValues.h"
#include "vxText.h"

#include <memory>

extern "C" __attribute__((visibility("default"))) int clientMain(int argc, char** argv)
{
  VxDbDatabase drawing(false);
  check(drawing.readDrawing(vxFromUtf8(argc > 2 ? argv[2] : "block.dwg")));
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId());
  VxDbBlockTableRecordIterator* entities = nullptr;
  check(space->newIterator(entities));
  for (const std::unique_ptr<VxDbBlockTableRecordIterator> each(entities); !each->done(); each->step())
  {
    VxDbObjectId id;
    check(each->getEntityId(id));
    if (const VxDbObjectPointer<VxDb3dSolid> solid(id); solid)   // null for entities of other classes
      printSteps(*solid);
  }

  PictureSheet picture(900, 600);
  check(picture.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600}));
  return !picture.save("open.png");
}
