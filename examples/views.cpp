// Draws a part on a sheet from four sides, with hidden lines in grey.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "kernel/gatewayFlatten.h"
#include "pictureSheet.h"
#include "solid/db3dSolid.h"

#include <cstdio>

namespace {

struct View
{
  VxGeVector3d toViewer, up, place;
};
const View views[] = {{{0, -1, 0}, {0, 0, 1}, {0, 0, 0}},
                      {{0, 0, 1}, {0, 1, 0}, {0, -65, 0}},
                      {{1, 0, 0}, {0, 0, 1}, {90, 0, 0}},
                      {{2, -3, 2}, {0, 0, 1}, {100, -65, 0}}};

void add(VxDbDatabase& sheet, const VxArray<VxDbEntity*>& lines, int color)
{
  for (VxDbEntity* const line : lines)
  {
    check(line->setColorIndex(color));
    check(vxdbPostToDb(line, &sheet));
    check(line->close());
  }
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDb3dSolid part, hole;
  check(part.createWedge(80, 50, 40));
  check(hole.createFrustum(100, 8, 8, 8));
  check(part.booleanOper(VxDb::kBoolSubtract, &hole));

  // One call draws the body once for each view: turned so that its view is seen from above, and moved to its place.
  VxArray<const BODY*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> places;
  bodies.append(part.getLockedKELBody());
  counts.append(int(std::size(views)));
  for (const View& view : views)
    places.append(VxGeMatrix3d::translation(view.place) * VxGiViewport::along(view.toViewer, view.up).viewTransform());
  VxDbDatabase sheet;
  VxArray<VxDbEntity*> visible, hidden;
  check(VxDbKel::flattenAHL(&sheet, bodies, counts, places, VxGeVector3d::kZAxis, false, false, VxGePlane(), false,
                            visible, hidden, nullptr));
  part.unlockKELBody();
  add(sheet, hidden, 9);
  add(sheet, visible, 7);
  std::printf("%d visible lines, %d hidden lines\n", visible.length(), hidden.length());

  check(sheet.saveDrawing(L"views.dwg"));
  PictureSheet picture(1200, 800);
  check(picture.add(sheet, VxGiViewport::top(), {0, 0, 1200, 800}));
  return !picture.save("views.png");
}
