/*
 * Revolves a spline into a vase, trims it with a circle and then changes both curves, printing the
 * area after each stage to show that the surface follows. Each stage runs through command, whose
 * end brings dependent surfaces up to date, so an area is read only after that. The curves are
 * closed once posted and are afterwards reached through their ids.
 */
#include "showSurfaces.h"

#include "assocGeomRef.h"
#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbSpline.h"
#include "dbUndo.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "vxText.h"

namespace {

VxDbObjectId add(VxDbDatabase& drawing, VxDbEntity* entity)
{
  check(vxdbPostToDb(entity, &drawing));
  const VxDbObjectId id = entity->objectId();
  check(entity->close());
  return id;
}

// Runs the change as one command. Surfaces that depend on what has changed are updated at its end.
template<class Change>
void command(VxDbDatabase& drawing, const Change& change)
{
  check(vxdbBeginUndoGroup(&drawing));
  change();
  check(vxdbEndUndoGroup(&drawing));
}

// Opens the surface anew for each reading, so it gets the state after the last command and leaves
// nothing open for the next one.
void tellArea(const wchar_t* what, const VxDbObjectId& surface)
{
  double area = 0;
  check(VxDbObjectPointer<VxDbSurface>(surface)->getArea(area));
  aprintf(L"%s: area %.1f\n", what, area);
}

}   // namespace

void showSurfaces(PictureSheet& sheet, const PictureSheet::Place& place)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  VxDbDatabase drawing;
  host.setWorkingDatabase(&drawing);
  VxGePoint3dArray points;
  for (const VxGePoint3d& point : {VxGePoint3d(12, 0, 0), {20, 0, 15}, {10, 0, 35}, {16, 0, 50}})
    points.append(point);
  const VxDbObjectId line = add(drawing, new VxDbSpline(points)),
                     circle = add(drawing, new VxDbCircle({0, -40, 15}, -VxGeVector3d::kYAxis, 5));

  VxDbObjectId vase;
  command(drawing, [&] {
    VxArray<VxDbEdgeRef> edges;
    // The profile refers to the spline by its id instead of holding a copy, which ties the vase to
    // the curve in the drawing.
    edges.append(VxDbEdgeRef(VxDbCompoundObjectId(line), VxDbSubentId(), VxDbSubentId()));
    VxDb3dProfile profile{VxDbPathRef(edges)};
    VxDbRevolveOptions options;
    check(
      VxDbSurface::createRevolvedSurface(&profile, {0, 0, 0}, VxGeVector3d::kZAxis, 2 * M_PI, 0, options, true, vase));
  });
  tellArea(L"A vase, revolved from a spline", vase);
  command(drawing, [&] {
    VxArray<VxDbObjectId> curves;
    curves.append(circle);
    VxArray<VxGeVector3d> directions;
    directions.append(VxGeVector3d::kYAxis);
    // The circle lies at y = -40, outside the vase, and is projected onto it along the y axis.
    check(VxDbSurface::trimSurface(vase, VxArray<VxDbObjectId>(), curves, directions, {0, -20, 40},
                                   -VxGeVector3d::kYAxis, false, true));
  });
  tellArea(L"  trimmed by a circle", vase);
  command(drawing, [&] {
    // Index 2 is the third fit point, moved out from x = 10 to 18 at the same height. Each
    // temporary pointer closes its curve at the end of its statement, so both are closed before
    // the command ends.
    check(VxDbObjectPointer<VxDbSpline>(line, VxDb::kForWrite)->setFitPointAt(2, {18, 0, 35}));
    check(VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(8));
  });
  tellArea(L"  updated after spline and circle were changed", vase);
  check(sheet.add(drawing, VxGiViewport::along({1, -3, 1}, {0, 0, 1}), place));
  host.setWorkingDatabase(nullptr);
}
