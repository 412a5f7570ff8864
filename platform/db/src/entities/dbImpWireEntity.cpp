/*
 * Gives entities that consist of curves their extents, drawing, intersections and object snaps,
 * all derived from the list that wires() returns. A derived class mainly has to supply that list,
 * and an extrusion if it has thickness. Intersections run over pairs of wires, or are handed to
 * the other entity if that one has no wires. Results are gathered in a local array, freed of
 * duplicates and then appended to the caller's points.
 */
#include "dbImpWireEntity.h"

#include "geEntities.h"
#include "giDraw.h"
#include "wires.h"

#include <algorithm>

Velt::ErrorStatus VxDbImpWireEntity::geomExtents(VxDbExtents& extents)
{
  // The box is gathered locally, so the caller's extents stay as they were on failure.
  VxDbExtents own;
  for (const auto& wire : wires())
  {
    VxGePoint3d low, high;
    wire->boundBlock().getMinMaxPoints(low, high);
    // One test covers six coordinates: an infinite or NaN term makes the sum non-finite, and even
    // opposite infinities add up to NaN.
    if (!std::isfinite(low.x + low.y + low.z + high.x + high.y + high.z))
      return Velt::NotApplicable;   // a ray or an endless line
    own.addExt(VxDbExtents(low, high));
  }
  if (own.isEmpty())
    return Velt::NotApplicable;
  // Thickness sweeps the box along the height. A flat box at z = 0 with a height of (0, 0, 5) ends
  // up reaching from z = 0 to z = 5.
  if (const VxDbExtrusion* upright = extrusion(); upright && upright->thickness != 0.0)
    own.addExt(VxDbExtents(own.minPoint() + upright->height(), own.maxPoint() + upright->height()));
  extents = own;
  return Velt::Ok;
}

bool VxDbImpWireEntity::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpEntity::worldDraw(draw);
  for (const auto& wire : wires())
    drawWire(draw, *wire);
  return true;
}

// Draws the wire as a polyline and, if there is thickness, a second one shifted by the height.
// Both carry the same marker, so they stand for the same part of the entity. An outline of fewer
// than two points draws nothing.
void VxDbImpWireEntity::drawWire(VxGiWorldDraw* draw, const VxGeCurve3d& wire, Int64 marker)
{
  VxGePoint3dArray points;
  vxdbAppendOutline(wire, points);
  if (points.length() < 2)
    return;
  draw->geometry().polyline(points.length(), points.asArrayPtr(), nullptr, marker);
  const VxDbExtrusion* upright = extrusion();
  if (!upright || upright->thickness == 0.0)
    return;
  for (VxGePoint3d& point : points)
    point += upright->height();
  draw->geometry().polyline(points.length(), points.asArrayPtr(), nullptr, marker);
}

// --- intersections

Velt::ErrorStatus VxDbImpWireEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                                   VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker)
{
  return intersectWith(other, type, points, nullptr, thisMarker, otherMarker);
}

Velt::ErrorStatus VxDbImpWireEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                                   const VxGePlane& projectionPlane, VxGePoint3dArray& points,
                                                   Int64 thisMarker, Int64 otherMarker)
{
  return intersectWith(other, type, points, &projectionPlane, thisMarker, otherMarker);
}

// Both public forms end here; a null plane means intersection in space, without projection.
Velt::ErrorStatus VxDbImpWireEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                                   VxGePoint3dArray& points, const VxGePlane* plane, Int64 thisMarker,
                                                   Int64 otherMarker)
{
  if (!other)
    return Velt::InvalidInput;
  const bool extendThis = type & VxDb::kExtendThis, extendOther = type & VxDb::kExtendArg;
  const auto* wired = dynamic_cast<const VxDbImpWireEntity*>(other->impEntity());
  if (!wired)
  {
    // The other entity does not consist of wires, so it does the work with the wires of this one.
    const auto turned = VxDb::Intersect((extendThis ? VxDb::kExtendArg : 0) | (extendOther ? VxDb::kExtendThis : 0));
    // The markers change places along with the entities, just as the extension flags did.
    return plane ? other->intersectWith(self(), turned, *plane, points, otherMarker, thisMarker)
                 : other->intersectWith(self(), turned, points, otherMarker, thisMarker);
  }
  const VxDbWires own = wires(extendThis, thisMarker);
  VxGePoint3dArray found;
  // Two different markers of the same entity take the other branch, since they name different
  // parts. Here three wires need 6 calls instead of 9, and no crossing is searched for twice.
  if (wired == this && thisMarker == otherMarker)
  {
    // Intersect every wire with itself and with all that follow it.
    for (auto wire = own.begin(); wire != own.end(); ++wire)
      for (auto next = wire; next != own.end(); ++next)
        vxdbIntersectCurves(**wire, **next, plane, found);
  }
  else
  {
    const VxDbWires theirs = wired->wires(extendOther, otherMarker);
    for (const auto& wire : own)
      for (const auto& theirWire : theirs)
        vxdbIntersectCurves(*wire, *theirWire, plane, found);
  }
  // Neighbouring wires can report the same point at their joint. Only the new points are compared,
  // so what the caller had already collected stays as it is.
  vxdbRemoveDuplicates(found);
  points.append(found);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpWireEntity::getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick,
                                                    const VxGePoint3d& last, const VxGeMatrix3d& view,
                                                    VxGePoint3dArray& points, VxArray<int>&,
                                                    const VxGeMatrix3d& insertion)
{
  // `insertion` transforms from the entity's space, in which the search takes place, to that of the points.
  const VxGeMatrix3d back = insertion.inverse();
  // The third row of the view matrix is the view's z axis in world coordinates, so this is the
  // direction of sight.
  const VxGeVector3d viewDir(view(2, 0), view(2, 1), view(2, 2));
  const VxDbSnap snap{mode, back * pick, back * last, back * viewDir};
  VxGePoint3dArray found;
  for (const auto& wire : wires(false, marker))
    vxdbSnapTo(*wire, snap, found);
  vxdbRemoveDuplicates(found);
  // Each wire may contribute its own nearest point, but this mode has one answer: the point
  // closest to the line of sight through the pick. Depth along that line does not count, because
  // the user cannot see it.
  if (mode == VxDbSnap::kNearest && found.length() > 1)
  {
    const VxGeLine3d sight(snap.pick, snap.viewDir);
    const auto away = [&](const VxGePoint3d& point) { return sight.closestPointTo(point).distanceTo(point); };
    found[0] = *std::min_element(found.begin(), found.end(),
                                 [&](const VxGePoint3d& a, const VxGePoint3d& b) { return away(a) < away(b); });
    found.setLogicalLength(1);
  }
  // Finding nothing is no error: nothing is appended and the result is still Ok.
  for (const VxGePoint3d& point : found)
    points.append(insertion * point);
  return Velt::Ok;
}
