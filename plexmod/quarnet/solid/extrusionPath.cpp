/*
 * Tests whether an entity can be the path of an extrusion, and brings path and region into a
 * position from which the sweep can start. pathIsValid looks at the kind and shape of the curve,
 * then makes a wire from it to find crossings. alignPathToRegion chooses the end to start from,
 * moves the path onto the region if needed and turns the region for a closed path. It changes both
 * of its arguments, so a caller that must keep the originals passes copies.
 */
#include "extrusionPath.h"

#include "convert/wireBodies.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "geUtil.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "region/dbRegion.h"
#include "vxText.h"

using Velt::ErrorStatus;

namespace {

// Enumerators without a number follow the one before, so PathNotSmooth is 8086 and
// ClosedPathNotFlat 8087; inserting one in between would shift the messages.
enum TextId { PathCrossesItself = 8085, PathNotSmooth, ClosedPathNotFlat, PathInPlane = 8160, PathMoved = 8173 };

// The result is false in each case, so a check can be written as condition || refuse(reason).
bool refuse(TextId reason)
{
  showMessage(reason);
  return false;
}

bool isPathKind(const VxDbEntity* entity)
{
  return VxDbLine::cast(entity) || VxDbCircle::cast(entity) || VxDbArc::cast(entity) || VxDbEllipse::cast(entity) ||
         VxDbSpline::cast(entity) || VxDbPolyline::cast(entity) || VxDb2dPolyline::cast(entity) ||
         VxDb3dPolyline::cast(entity);
}

bool crossesItself(const VxDbSpline& spline)
{
  VxGeCurve3d* geometry = nullptr;
  VxGePoint3dArray points;
  const bool isThere = !spline.getGelibCurve(geometry);
  // The curve belongs to the caller of getGelibCurve and is freed here on return.
  const std::unique_ptr<VxGeCurve3d> owner(geometry);
  return isThere && VxDbGeUtils::intersectCurveWithSelf(geometry, points) > 0;
}

bool isSmoothAndFlatEnough(const VxDbEntity* path)
{
  if (const VxDbSpline* const spline = VxDbSpline::cast(path))
    return !spline->isValid() ? refuse(PathNotSmooth) : !crossesItself(*spline) || refuse(PathCrossesItself);
  const VxDb3dPolyline* const polyline = VxDb3dPolyline::cast(path);
  // Other kinds and flat 3D polylines pass at once. One that is not flat has to be of the simple
  // kind and open.
  if (!polyline || polyline->isPlanar())
    return true;
  if (polyline->polyType() != VxDb::kSimplePoly)
    return refuse(PathNotSmooth);
  return !polyline->isClosed() || refuse(ClosedPathNotFlat);
}

VxGePoint3d middleOf(const VxDbRegion& region, const VxGePlane& plane)
{
  const VxDbRegion* const list = &region;
  double area = 0, perimeter = 0;
  VxDbExtents extents;
  VxGePoint3d centroid;
  VxGeVector3d moments, products, principal, axes[3];
  // If the properties cannot be computed, a point of the region's plane serves as the middle
  // instead.
  return VxDbKel::computeMassProps(&list, 1, VxGeMatrix3d::kIdentity, area, perimeter, extents, centroid, moments,
                                   products, principal, axes, nullptr)
           ? plane.pointOnPlane()
           : centroid;
}

bool startsOn(VxDbRegion& region, const VxGePoint3d& start)
{
  // The result is stored so that the body can be unlocked before returning. Only the first face is
  // tested.
  const bool isOn = VxModeler::Topo::VxKelBody(region.getLockedKELBody()).getFaceAt(0).contains(start);
  region.unlockKELBody();
  return isOn;
}

}   // namespace

bool pathIsValid(const VxDbEntity* path, BODY*& wire)
{
  // Cleared first, so the caller may delete the wire after a refusal too. When the result is true,
  // the caller owns it.
  wire = nullptr;
  if (!path || !isPathKind(path) || !isSmoothAndFlatEnough(path))
    return false;
  KelOwner<BODY> made;
  WireShape shape;
  if (entityToWireBody(path, made, shape) || !made)
    return false;
  LoopErrorStatus error = LoopErrorStatus::none;
  wireSelfIntersects(made.get(), error);
  if (error != LoopErrorStatus::none)
    return refuse(PathCrossesItself);
  wire = made.release();
  return true;
}

ErrorStatus alignPathToRegion(VxDbRegion& region, VxDbCurve& path, bool& isReversed)
{
  const double resolution = VxModeler::Query::resabs();
  double first = 0, last = 0;
  VxGePoint3d start, end;
  VxGeVector3d leaving, arriving;
  VxGePlane plane;
  isReversed = false;
  if (path.getStartParam(first) || path.getEndParam(last) || path.getStartPoint(start) || path.getEndPoint(end) ||
      path.getFirstDeriv(first, leaving) || path.getFirstDeriv(last, arriving) || region.getPlane(plane))
    return Velt::InvalidInput;
  const VxGePoint3d middle = middleOf(region, plane);
  // The sweep starts at the end nearer to the middle: with the middle at 0, start at 10 and end at
  // 1 on one line, the ends are swapped. A closed path has no other end to choose.
  if (end.distanceTo(middle) < start.distanceTo(middle) && start.distanceTo(end) > resolution)
  {
    isReversed = true;
    std::swap(start, end);
    // The derivative at the end points out of the path, so its opposite leads into it. The curve
    // itself is not reversed; isReversed tells the caller.
    leaving = -arriving;
  }
  const VxGeVector3d normal = plane.normal();
  // A path that leaves within the region's plane is refused before anything has been moved.
  if (normal.isPerpendicularTo(leaving))
  {
    printText(PathInPlane);
    return Velt::KernelFailure;
  }
  if (!startsOn(region, start))
  {
    const VxGeVector3d move = middle - start;
    path.transformBy(VxGeMatrix3d::translation(move));
    printText(PathMoved);
    // Both points follow the path, since the test for a closed path and the centre of the rotation
    // below use them.
    start += move;
    end += move;
  }
  // Only a closed path turns the region, until its normal points along the path. For the normal
  // (0, 0, 1) and the direction (0, 1, 1) this is 45 degrees about (-1, 0, 0), through the start
  // so that this point stays put.
  if (start.distanceTo(end) <= resolution && !normal.isParallelTo(leaving))
    region.transformBy(VxGeMatrix3d::rotation(normal.angleTo(leaving), normal.crossProduct(leaving), start));
  return Velt::Ok;
}
