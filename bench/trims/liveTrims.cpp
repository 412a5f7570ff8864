// Time to update trims that follow their circles: when one hole is resized in a plate with 400 others, relative to the kernel's
// trim alone, and when one circle changes among 500 trimmed surfaces, relative to 5. Runs in the host: host bench_trims.so
#include "../limits.h"
#include "../timing.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocAction.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "kelSurf.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/dbSurface.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"
#include "surfaces/gatewaySurface.h"

#include <cmath>

namespace {

// Builds drawings in which trimmed squares depend on circles, and times what one change of a
// circle costs. benchPlate compares this with a direct trim of the same plate, while
// millisecondsAmong varies how many other squares share the drawing. Both create objects through
// post, describe holes with addHole and apply changes through resize, with a radius that grows
// each round so that no round repeats a value.
constexpr int rounds = 5;

using Factory = VxDbAssocSurfaceActionFactory;
using Trims = VxArray<VxDbSurfaceTrimInfo>;

// Takes the id before closing the entity. Callers keep only the id and open the object again when
// they need it, as resize does.
VxDbObjectId post(VxDbDatabase& drawing, VxDbEntity* entity)
{
  vxdbPostToDb(entity, &drawing);
  const VxDbObjectId id = entity->objectId();
  entity->close();
  return id;
}

VxDbObjectId postSquare(VxDbDatabase& drawing, const VxGePoint3d& corner, double side)
{
  VxArray<VxGePoint3d> outline;
  // The last offset repeats the first, so the outline ends on the corner where it began.
  for (const VxGeVector3d& to : {VxGeVector3d(0, 0, 0), VxGeVector3d(side, 0, 0), VxGeVector3d(side, side, 0),
                                 VxGeVector3d(0, side, 0), VxGeVector3d(0, 0, 0)})
    outline.append(corner + to);
  auto* const surface = new VxDbSurface;
  surface->setKELBody(VxModeler::Create::planarSheet(outline));
  return post(drawing, surface);
}

void addHole(Trims& trims, const VxDbObjectId& circle)
{
  trims.append(VxDbSurfaceTrimInfo());
  trims.last().setTrimInfo(VxDbCompoundObjectId(circle), -VxGeVector3d::kZAxis, VxDbSurfaceTrimInfo::kKeepNormalSide);
}

// Calls start without the end that benchPlate calls when it drills the 400 holes.
bool trim(const VxDbObjectId& surface, const Trims& trims)
{
  VxDbKel::TrimSurfaceWithTrimInfo trim;
  VxArray<EDGE*> edges;
  VxArray<VxArray<FACE*>> faces;
  return !trim.start(surface, trims, false, 0, edges, faces);
}

void resize(VxDbDatabase& drawing, const VxDbObjectId& circle, double radius)
{
  vxdbBeginUndoGroup(&drawing);
  // The temporary pointer is gone at the end of this statement, so the circle is no longer held
  // when the group ends.
  VxDbObjectPointer<VxDbCircle>(circle, VxDb::kForWrite)->setRadius(radius);
  vxdbEndUndoGroup(&drawing);
}

bool benchPlate()
{
  VxDbDatabase drawing;
  const VxDbObjectId plate = postSquare(drawing, {0, 0, 0}, 200);
  Trims holes, next;
  for (int i = 0; i < 400; ++i)
    addHole(holes,
            post(drawing, new VxDbCircle({10.0 * (i % 20) + 5, 10.0 * (i / 20) + 5, 0}, VxGeVector3d::kZAxis, 1)));
  {
    VxDbKel::TrimSurfaceWithTrimInfo drill;
    VxArray<EDGE*> edges;
    VxArray<VxArray<FACE*>> faces;
    double area = 0;
    // The end call runs only if start returned zero.
    if (drill.start(plate, holes, false, 0, edges, faces) || drill.end(plate, area))
      return false;
  }
  // Lies between the holes: the nearest centre, (95, 95), is 7.07 away, and even the last timed
  // radius of 3.5 plus the hole's 1 stays below that.
  const VxDbObjectId circle = post(drawing, new VxDbCircle({100, 100, 0}, VxGeVector3d::kZAxis, 3));
  addHole(next, circle);
  // Timed before the action exists, while the plate has its 400 holes but not yet the one of this
  // circle.
  const double bare = shortestOf(rounds, [&] { trim(plate, next); });
  VxArray<VxDbObjectId> actions;
  if (Factory::createTrimSurfaceAction(plate, next, false, actions, true))
    return false;
  double radius = 3;
  const double live = shortestOf(rounds, [&] { resize(drawing, circle, radius += 0.1); });
  expectAtMost(2, "live trim of a plate with 400 holes against the trim alone", live / bare);
  return true;
}

double millisecondsAmong(int count)
{
  VxDbDatabase drawing;
  VxDbObjectId circle;
  for (int i = 0; i < count; ++i)
  {
    Trims hole;
    VxArray<VxDbObjectId> actions;
    const VxDbObjectId surface = postSquare(drawing, {20.0 * i, 0, 0}, 10);
    circle = post(drawing, new VxDbCircle({20.0 * i + 5, 5, 0}, VxGeVector3d::kZAxis, 2));
    addHole(hole, circle);
    if (Factory::createTrimSurfaceAction(surface, hole, false, actions, true))
      return NAN;
  }
  double radius = 1;
  // This first change is not timed. The timed ones run from 1.1 to 1.5, well inside the square of
  // side 10 around the circle.
  resize(drawing, circle, radius);
  return shortestOf(rounds, [&] { resize(drawing, circle, radius += 0.1); });
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int, char**)
{
  modelerStart();
  const bool isTrimmed = benchPlate();
  const double few = millisecondsAmong(5), many = millisecondsAmong(500);
  expectAtMost(3, "one circle among 500 trimmed surfaces instead of 5", many / few);
  return isTrimmed ? brokenLimits : 1;
}
