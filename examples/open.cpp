// Opens a drawing, and prints the steps of all solids in it. The drawing is that of first.cpp, or the one that follows the client in
// the command line: host open.so part.dwg
#include "check.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"
#include "solids.h"
#include "stepValues.h"
#include "vxText.h"

extern "C" __attribute__((visibility("default"))) int clientMain(int argc, char** argv)
{
  VxDbDatabase drawing(false);
  check(drawing.readDrawing(vxFromUtf8(argc > 2 ? argv[2] : "block.dwg")));
  for (const VxDbObjectId& id : solidsIn(drawing))
    printSteps(*VxDbObjectPointer<VxDb3dSolid>(id));

  PictureSheet picture(900, 600);
  check(picture.add(drawing, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {0, 0, 900, 600}));
  return !picture.save("open.png");
}
