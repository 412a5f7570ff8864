// Intersections of a region's outline with other entities. These are converted to kernel edges, which are intersected
// with each edge of the outline.

#include "angles.h"
#include "dbImpRegion.h"

#include "dbCurves.h"
#include "dbSpline.h"
#include "geEntities.h"
#include "geUtil.h"
#include "giMarker.h"
#include "kelEntities.h"
#include "kelSurf.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/kelOwner.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

using EdgePtr = KelOwner<EDGE>;

constexpr double kAlongPlane = 1e-7;   // largest sine between a plane and a direction that counts as parallel to it

// The plane and bounding box of a region. Infinite lines are clipped to this box before they are intersected.
struct Target
{
  VxGePlane plane;
  VxGePoint3d low, high;

  // Returns the vector along `sight` that leads onto the plane from a point at this height above it. Zero if `sight` is
  // parallel to the plane.
  VxGeVector3d toPlane(double height, const VxGeVector3d& sight) const
  {
    // The length and sign of `sight` cancel out in the result. For a height of 5 above the plane z
    // = 0 and a sight of (1, 0, -1), the slope is -1 and the result (5, 0, -5), which leads down
    // to the plane.
    const double slope = sight.dotProduct(plane.normal());
    return std::abs(slope) > kAlongPlane ? sight * (-height / slope) : VxGeVector3d();
  }
};

enum class Reach { Infinite, FromStart };   // the values are those of clipLine3D

bool clip(const Target& target, Reach reach, double margin, VxGePoint3d& start, VxGePoint3d& end)
{
  // The box lists the low corner before the high one. A margin gives thickness to the box of a
  // region that is parallel to a coordinate plane, which otherwise has none. The ends passed in
  // are replaced by those of the clipped line.
  const VxGePoint3d &low = target.low, &high = target.high;
  const double box[] = {low.x - margin,  low.y - margin,  low.z - margin,
                        high.x + margin, high.y + margin, high.z + margin};
  return clipLine3D(box, start, end, static_cast<int>(reach));
}

EdgePtr segment(const VxGePoint3d& start, const VxGePoint3d& end)
{
  // Points that coincide give null instead of an edge without length, and meet leaves out null
  // edges.
  return EdgePtr(fuzzeqpt(start, end) ? nullptr : VxModeler::Create::edgeFromVxGeCurve(VxGeLineSeg3d(start, end)));
}

// Returns the part of a line that can intersect the region. Null if there is none.
EdgePtr segmentAt(const Target& target, VxGePoint3d start, VxGeVector3d direction, Reach reach,
                  const VxGeVector3d* sight)
{
  if (sight)
  {
    // Moves the line along the sight into the region's plane. The start is shifted onto the plane,
    // and the direction loses its part across it: for the plane z = 0 seen along z, (1, 0, 1)
    // becomes (1, 0, 0).
    start += target.toPlane(target.plane.signedDistanceTo(start), *sight);
    direction += target.toPlane(direction.dotProduct(target.plane.normal()), *sight);
  }
  // A line that runs along the sight is seen as a point and has no direction left.
  if (direction.isZeroLength())
    return nullptr;
  // With a direction of length 1, the dot product below is a distance along the line.
  direction.normalize();
  // Start shortly before the region, because a line loses precision over a long distance.
  const double ahead = (target.low - start).dotProduct(direction) - 2 * target.low.distanceTo(target.high);
  // No point of the box is further than one diagonal from its low corner, so a start two diagonals
  // before that corner lies before the whole box. With the corner 1000 ahead and a diagonal of 10,
  // the start moves by 980. A ray must not move backwards, hence the limit of 0, while an infinite
  // line may.
  start += direction * (reach == Reach::Infinite ? ahead : std::max(ahead, 0.0));
  VxGePoint3d end = start + direction;
  if (!clip(target, reach, 0, start, end))
    return nullptr;
  // If clipping leaves a single point, a piece of length 1 from there is used, because segment
  // would return null for it.
  return segment(start, fuzzeqpt(start, end) ? start + direction : end);   // it may only touch a corner
}

EdgePtr curvedEdge(const VxDbCurve& curve)
{
  VxGeCurve3d* geometry = nullptr;
  if (VxModeler::KelUtils::getGeCurveFromDbCurve(&curve, geometry))
    return nullptr;
  // The temporary owner deletes the geometry at the end of this statement, after the edge has been
  // made from it.
  return EdgePtr(VxModeler::Create::edgeFromVxGeCurve(*std::unique_ptr<VxGeCurve3d>(geometry)));
}

// Returns a line or curve as a kernel edge, and null for other entities. Of the curves, only an ellipse can be
// extended.
EdgePtr edgeOf(const VxDbEntity* entity, bool extend, const Target& target, const VxGeVector3d* sight)
{
  if (const VxDbLine* const line = VxDbLine::cast(entity))
  {
    const VxGePoint3d start = line->startPoint(), end = line->endPoint();
    // A line that is not extended is neither clipped nor moved into the plane here; meet projects
    // it later if there is a sight.
    return extend ? segmentAt(target, start, end - start, Reach::Infinite, sight) : segment(start, end);
  }
  if (const VxDbXline* const line = VxDbXline::cast(entity))
    return segmentAt(target, line->basePoint(), line->unitDir(), Reach::Infinite, sight);
  // Extending a ray makes it infinite in both directions, so it can also meet the region behind
  // its base point.
  if (const VxDbRay* const ray = VxDbRay::cast(entity))
    return segmentAt(target, ray->basePoint(), ray->unitDir(), extend ? Reach::Infinite : Reach::FromStart, sight);
  // The end angle is replaced by the start angle plus kFullTurn, so the arc becomes the whole
  // ellipse. This case must come before the general one below, which would convert the arc as it
  // is.
  if (const VxDbEllipse* const piece = VxDbEllipse::cast(entity); piece && extend)
    return curvedEdge(VxDbEllipse(piece->center(), piece->normal(), piece->majorAxis(), piece->radiusRatio(),
                                  piece->startAngle(), piece->startAngle() + kFullTurn));
  const bool isCurved =
    VxDbCircle::cast(entity) || VxDbArc::cast(entity) || VxDbEllipse::cast(entity) || VxDbSpline::cast(entity);
  return isCurved ? curvedEdge(*VxDbCurve::cast(entity)) : nullptr;
}

void addCorners(const VxGePoint3dArray& corners, CurveIntxnPtList& points)
{
  for (const VxGePoint3d& corner : corners)
    points.addPoint(corner.x, corner.y, corner.z, 0, 0, 0, 0, false);
}

ErrorStatus append(const CurveIntxnPtList& found, VxGePoint3dArray& points)
{
  // Points that the caller already has in the array are kept, and the new ones follow them.
  for (int i = 0; i < found.count(); ++i)
    points.append(VxGePoint3d(found.point(i).x, found.point(i).y, found.point(i).z));
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImpRegion::intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                         Int64 thisMarker, Int64 otherMarker)
{
  CurveIntxnPtList found;
  // Of the type, only the kExtendArg bit is used. The outline of a region is closed, so there is
  // nothing to extend on this side.
  const ErrorStatus status = meet(other, nullptr, type & VxDb::kExtendArg, thisMarker, otherMarker, found);
  return status ? status : append(found, points);
}

ErrorStatus VxDbImpRegion::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                         const VxGePlane& projectionPlane, VxGePoint3dArray& points, Int64 thisMarker,
                                         Int64 otherMarker)
{
  CurveIntxnPtList found;
  // Only the direction of the projection plane matters, not its position: meet projects onto a
  // plane through the region.
  const VxGeVector3d sight = projectionPlane.normal();
  const ErrorStatus status = meet(other, &sight, type & VxDb::kExtendArg, thisMarker, otherMarker, found);
  return status ? status : append(found, points);
}

ErrorStatus VxDbImpRegion::meet(const VxDbEntity* other, const VxGeVector3d* sight, bool extendOther, Int64 thisMarker,
                                Int64 otherMarker, CurveIntxnPtList& points)
{
  // Held to the end, because `own` points to edges inside this body.
  const VxDbKelBodyLockGuard lock(*this);
  Target target;
  if (!lock.body() || !other)
    return Velt::Ok;
  if (const ErrorStatus status = getPlane(target.plane))
    return status;
  getBoundingBox(target.low, target.high);

  VxArray<EDGE*> own, theirs;
  // Owns the edges made here. The two arrays above hold plain pointers, some to these edges and
  // some to edges of the regions' bodies, so this must live until the last intersection is done.
  std::vector<EdgePtr> made;
  const auto keep = [&made](EdgePtr edge, VxArray<EDGE*>& edges) {
    if (!edge)
      return;
    edges.append(edge.get());
    made.push_back(std::move(edge));
  };
  if (other == self())
  {
    VxGePoint3dArray corners = cornersAt(thisMarker);
    // Equal markers name the same part, whose corners would otherwise be added twice. If neither
    // marker names an edge or vertex, all vertices are returned.
    if (otherMarker != thisMarker)
      corners.append(cornersAt(otherMarker));
    if (corners.isEmpty())
      for (const auto& vertex : VxModeler::Topo::VxKelBody(lock.body()).getVertices())
        corners.append(vertex.getPoint());
    addCorners(corners, points);
    return Velt::Ok;
  }
  if (const VxDbRegion* const region = VxDbRegion::cast(other))
    theirs = region->imp()->edgesAt(otherMarker);
  else
    keep(edgeOf(other, extendOther, target, sight), theirs);
  own = edgesAt(thisMarker);

  if (sight)
  {
    const VxGePoint3d origin = target.plane.pointOnPlane();
    VxGeVector3d normal = target.plane.normal();
    // The sight lies in the plane, so nothing can be projected onto the plane along it. The
    // outline is replaced by one segment across the sight, a diagonal long on both sides of the
    // origin. For a normal along z and a sight along x, it runs along y.
    if (std::abs(normal.dotProduct(*sight)) <= kAlongPlane)
    {
      // Seen edge-on, a region is a line.
      const VxGeVector3d reach = normal.crossProduct(*sight).normal() * target.low.distanceTo(target.high);
      own.removeAll();
      keep(EdgePtr(VxModeler::Create::edgeFromVxGeCurve(VxGeLineSeg3d(origin - reach, origin + reach))), own);
      // The other edges now go onto the plane through the same origin that faces the sight, and
      // the new segment lies in that plane too.
      normal = *sight;
    }
    // The projections are collected apart, because `theirs` is still being read in the loop.
    VxArray<EDGE*> seen;
    for (const EDGE* edge : theirs)
      keep(EdgePtr(VxModeler::CurveUtils::projectCurve(edge, origin, normal, *sight)), seen);
    theirs = seen;
  }
  for (const EDGE* mine : own)
    for (const EDGE* edge : theirs)
      VxDbKel::intersectEdgeEdge(*mine, *edge, points);
  return Velt::Ok;
}

ENTITY* VxDbImpRegion::partAt(Int64 marker)
{
  const int kind = SolidGsMarker::gsMarkerType(marker);
  // A kind of 0 names no part. The null result makes edgesAt fall back on the whole outline and
  // cornersAt return nothing.
  return kind ? kelSubentPtr({kind, static_cast<Int64>(gsMarkerToSolidIndex(marker))}) : nullptr;
}

VxArray<EDGE*> VxDbImpRegion::edgesAt(Int64 marker)
{
  const VxDbKelBodyLockGuard lock(*this);
  VxArray<EDGE*> edges;
  if (!lock.body())
    return edges;
  const int kind = SolidGsMarker::gsMarkerType(marker);
  ENTITY* const part = partAt(marker);
  // A marker of a vertex stands for all edges that meet there. Any other kind, or a part that is
  // not found, gives the whole outline.
  if (part && kind == SolidGsMarker::kEdge)
    edges.append(static_cast<EDGE*>(part));
  else if (part && kind == SolidGsMarker::kVertex)
    for (const auto& edge : VxModeler::Topo::VxKelVertex(part).getEdges())
      edges.append(edge.entity());
  else
    VxModeler::Query::getAllEdges(lock.body(), edges, false);
  return edges;
}

VxGePoint3dArray VxDbImpRegion::cornersAt(Int64 marker)
{
  // Takes no lock of its own; meet holds one while it calls this for its own region.
  const int kind = SolidGsMarker::gsMarkerType(marker);
  ENTITY* const part = partAt(marker);
  VxGePoint3dArray corners;
  if (part && kind == SolidGsMarker::kEdge)
  {
    const VxModeler::Topo::VxKelEdge edge(part);
    corners.append(edge.getStartPoint());
    corners.append(edge.getEndPoint());
  }
  else if (part && kind == SolidGsMarker::kVertex)
    corners.append(VxModeler::Topo::VxKelVertex(part).getPoint());
  return corners;
}

ErrorStatus VxDbImpRegion::intersectWithLine(const vxline& line, CurveIntxnPtList& points, int& count,
                                             const double* normal, bool clipped)
{
  constexpr double kParallel = 1e-7, kMargin = 1e-7;
  const VxDbKelBodyLockGuard lock(*this);
  Target target;
  if (!lock.body())
    return Velt::Ok;
  if (getPlane(target.plane))
    return Velt::KernelFailure;
  // The normal may point either way but must have length 1. Against a plane facing z, (0, 0, -1)
  // passes, while (0, 0, 2) gives a difference of 1 and is refused.
  if (normal && std::abs(std::abs(target.plane.normal().dotProduct({normal[0], normal[1], normal[2]})) - 1) > kParallel)
    return Velt::KernelFailure;
  VxGePoint3d start = line.start, end = line.end;
  getBoundingBox(target.low, target.high);
  // A line that misses the box is no error; it adds no points and leaves the count alone.
  if (clipped && !clip(target, Reach::Infinite, kMargin, start, end))
    return Velt::Ok;
  // The count is added to and not reset, so the caller has to initialise it.
  for (const EDGE* edge : edgesAt(0))
    count += VxDbKel::intersectEdgeCurve(edge, VxGeLineSeg3d(start, end), points);
  return Velt::Ok;
}
