// Draws a part on a sheet from four sides, with hidden lines in grey.
#include "check.h"
#include "dbDatabase.h"
#include "giViewport.h"
#include "lineDrawing.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"

#include <cstdio>

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDb3dSolid part, hole;
  check(part.createWedge(80, 50, 40));
  check(hole.createFrustum(100, 8, 8, 8));
  check(part.booleanOper(VxDb::kBoolSubtract, &hole));

  VxDbDatabase sheet;
  VxArray<VxDbObjectId> lines;
  check(addView(sheet, {&part}, VxGiViewport::along({0, -1, 0}, {0, 0, 1}), {0, 0, 0}, &lines));       // from the front
  check(addView(sheet, {&part}, VxGiViewport::along({0, 0, 1}, {0, 1, 0}), {0, -65, 0}, &lines));      // from above
  check(addView(sheet, {&part}, VxGiViewport::along({1, 0, 0}, {0, 0, 1}), {90, 0, 0}, &lines));       // from the right
  check(addView(sheet, {&part}, VxGiViewport::along({2, -3, 2}, {0, 0, 1}), {100, -65, 0}, &lines));   // from a corner
  std::printf("%d lines\n", lines.length());

  check(sheet.saveDrawing(L"views.dwg"));
  PictureSheet picture(1200, 800);
  check(picture.add(sheet, VxGiViewport::top(), {0, 0, 1200, 800}));
  return !picture.save("views.png");
}
