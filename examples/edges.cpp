// Surfaces between the edges of others: a blend joins two pipes, and a patch closes one of them. When that pipe is moved, both
// follow.
#include "assocGeomRef.h"
#include "check.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "parts.h"
#include "pictureSheet.h"
#include "surfaces/dbSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"

#include <cstdio>

namespace {

// Creates two pipes in the working database, then hands edges of them to the blend and the patch
// as path references. The pipes are known by id from then on, so moving one means opening it again
// by id. Areas and pictures are taken once before the move and once after its undo group has
// ended, with no call in between that rebuilds the blend or the patch.
constexpr int tangent = 1;   // to the surface at the edge

// The direction serves twice: normalised it is the axis of the circle, and at full length it is
// the extrusion, so {0, 0, 30} gives a pipe 30 long.
VxDbObjectId addPipe(const VxGePoint3d& start, const VxGeVector3d& direction, double radius)
{
  const VxDbCircle circle(start, direction.normal(), radius);
  VxDb3dProfile profile(&circle);
  VxDbSweepOptions options;
  VxDbObjectId pipe;
  check(VxDbSurface::createExtrudedSurface(&profile, direction, options, false, pipe));
  return pipe;
}

// Finds the edge by a point near it, so the point must match where the surface lies at the time of
// the call.
VxDbPathRef edgeOf(const VxDbObjectId& surface, const VxGePoint3d& near)
{
  VxArray<VxDbEdgeRef> edges;
  const VxDbSubentId edge = edgeNear(*VxDbObjectPointer<VxDbSurface>(surface), near);
  edges.append(VxDbEdgeRef(VxDbFullSubentPath(surface, edge)));
  return VxDbPathRef(edges);
}

void printAreas(std::initializer_list<VxDbObjectId> surfaces)
{
  for (const VxDbObjectId& surface : surfaces)
  {
    double area = 0;
    check(VxDbObjectPointer<VxDbSurface>(surface)->getArea(area));
    std::printf("area %.1f\n", area);
  }
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  VxDbDatabase drawing;
  (*VxDbHostApplicationServices::getRefPtr())->setWorkingDatabase(&drawing);   // the surfaces are added to this drawing
  const VxDbObjectId upright = addPipe({0, 0, 0}, {0, 0, 30}, 12), level = addPipe({40, 0, 60}, {30, 0, 0}, 8);

  // Both points lie on rims that face the gap: (12, 0, 30) on the upper end of the upright pipe
  // with radius 12, and (40, 0, 52) at 60 - 8 on the near end of the level one.
  VxDbLoftProfile start(edgeOf(upright, {12, 0, 30})), end(edgeOf(level, {40, 0, 52}));
  start.setContinuity(tangent);
  end.setContinuity(tangent);
  VxDbBlendOptions options;
  const VxArray<VxDbObjectId> noConstraints;
  VxDbObjectId elbow, cap;
  check(VxDbSurface::createBlendSurface(&start, &end, &options, true, elbow));
  check(VxDbSurface::createPatchSurface(edgeOf(level, {70, 0, 52}), noConstraints, tangent, 0.5, true, cap));
  PictureSheet picture(1200, 600);
  const VxGiViewport view = VxGiViewport::along({1, -3, 1}, {0, 0, 1});
  check(picture.add(drawing, view, {0, 0, 600, 600}));
  printAreas({elbow, cap});

  check(vxdbBeginUndoGroup(&drawing));
  check(VxDbObjectPointer<VxDbSurface>(level, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({20, 0, 10})));
  check(vxdbEndUndoGroup(&drawing));
  // The same view as before, placed in the right half of the picture, so that both states can be
  // compared side by side.
  check(picture.add(drawing, view, {600, 0, 600, 600}));
  printAreas({elbow, cap});
  return !picture.save("edges.png");
}
