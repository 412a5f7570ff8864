// A surface that follows its curves: lofts a hull through three ribs, then widens the middle one.
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbSpline.h"
#include "dbUndo.h"
#include "pictureSheet.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"

#include <cmath>
#include <cstdio>

namespace {

constexpr double ribs[][3] = {{0, 12, 14}, {50, 18, 15}, {110, 1, 12}};   // place, half the width, depth

void printArea(const VxDbObjectId& surface)
{
  double area = 0;
  check(VxDbObjectPointer<VxDbSurface>(surface)->getArea(area));
  std::printf("area %.1f\n", area);
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);   // the surface is added to this drawing
  VxDbObjectId curves[3], hull;
  VxDbLoftProfile profiles[3];
  VxArray<VxDbLoftProfile*> sections, noGuides;
  for (int i = 0; i < 3; ++i)
  {
    VxGePoint3dArray points;
    for (double angle = 0; angle <= 180; angle += 45)
      points.append(
        {ribs[i][0], -ribs[i][1] * std::cos(angle * M_PI / 180), -ribs[i][2] * std::sin(angle * M_PI / 180)});
    auto* const curve = new VxDbSpline(points);
    check(vxdbPostToDb(curve, &drawing));
    curves[i] = curve->objectId();
    profiles[i] = VxDbLoftProfile(curve);
    sections.append(&profiles[i]);
    check(curve->close());
  }
  VxDbLoftOptions options;
  check(VxDbSurface::createLoftedSurface(sections, noGuides, nullptr, options, true, hull));
  PictureSheet picture(1200, 500);
  const VxGiViewport view = VxGiViewport::along({1, -2, 1.5}, {0, 0, 1});
  check(picture.add(drawing, view, {0, 0, 600, 500}));
  printArea(hull);

  // The surface is updated at the end of the undo group.
  check(vxdbBeginUndoGroup(&drawing));
  check(VxDbObjectPointer<VxDbSpline>(curves[1], VxDb::kForWrite)->transformBy(VxGeMatrix3d::scaling(1.6, {50, 0, 0})));
  check(vxdbEndUndoGroup(&drawing));
  check(picture.add(drawing, view, {600, 0, 600, 500}));
  printArea(hull);
  return !picture.save("surface.png");
}
