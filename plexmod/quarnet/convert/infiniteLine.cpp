#include "infiniteLine.h"

#include "dbCurves.h"
#include "dbDatabase.h"
#include "hostHelpers.h"

namespace {

// Returns the extents of the space that contains the entity. False if that is neither model nor paper space.
bool spaceExtents(const VxDbEntity* entity, VxDbExtents& extents)
{
  const VxDbDatabase* const db = ownOrWorkingDatabase(entity->imp());
  if (!db)
    return false;
  const VxDbObjectId space = entity->ownerId().isNull() ? db->currentSpaceId() : entity->ownerId();
  if (space == db->modelSpaceId())
    extents.set(db->extmin(), db->extmax());
  else if (space == db->paperSpaceId())
    extents.set(db->pextmin(), db->pextmax());
  else
    return false;
  return true;
}

// Returns the point where the line leaves a box that contains its base point. Of the intersections with the planes of the box's
// sides, this is the one nearest to the sum of its two corners.
VxGePoint3d exitOf(const VxGePoint3d& base, const VxGeVector3d& direction, const VxDbExtents& box)
{
  constexpr double kSmallest = 1e-7;
  const VxGePoint3d sum = box.minPoint() + box.maxPoint().asVector();
  VxGePoint3d best = base;
  bool found = false;
  for (int axis = 0; axis < 3; ++axis)
  {
    if (std::abs(direction[axis]) <= kSmallest)
      continue;
    const double side = direction[axis] > 0 ? box.maxPoint()[axis] : box.minPoint()[axis];
    const VxGePoint3d exit = base + direction * ((side - base[axis]) / direction[axis]);
    if (!found || exit.distanceTo(sum) < best.distanceTo(sum))
      best = exit;
    found = true;
  }
  return best;
}

// A construction line has no orientation, so its segment always points in the positive direction of the first axis that it is not
// perpendicular to.
VxGeVector3d towardsPositive(const VxGeVector3d& direction)
{
  constexpr double kSmallest = 1e-7;
  for (int axis = 0; axis < 3; ++axis)
    if (std::abs(direction[axis]) > kSmallest)
      return direction[axis] < 0 ? -direction : direction;
  return direction;
}

}   // namespace

bool clipToDrawing(const VxDbEntity* line, VxGePoint3d& start, VxGePoint3d& end)
{
  const VxDbRay* const ray = VxDbRay::cast(line);
  const VxDbXline* const xline = VxDbXline::cast(line);
  VxDbExtents box;
  if ((!ray && !xline) || !spaceExtents(line, box))
    return false;
  if (box.isEmpty())
    box = VxDbExtents();   // nothing has been drawn yet
  const VxGePoint3d base = ray ? ray->basePoint() : xline->basePoint();
  const VxGeVector3d direction = ray ? ray->unitDir() : towardsPositive(xline->unitDir());
  box.addPoint(base);
  box.addPoint(base + direction);
  start = ray ? base : exitOf(base, -direction, box);
  end = exitOf(base, direction, box);
  if (start == end)
    end = start + direction;
  return true;
}
