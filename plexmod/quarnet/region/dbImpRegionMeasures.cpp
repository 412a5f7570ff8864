// Area, perimeter and mass properties of regions. If the kernel cannot measure a region because the curves of its outline do not
// quite meet, they are joined exactly and measured again.

#include "dbImpRegion.h"

#include "body/bodyMeasures.h"
#include "body/entityFromKernel.h"
#include "dbConvert.h"
#include "geCurve.h"
#include "geEntities.h"
#include "kelMeasure.h"
#include "kernel/gatewayTopology.h"
#include "regionsFromCurves.h"
#include "rxRegistry.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

using CurvePtr = std::unique_ptr<VxGeCurve3d>;
using RegionPtr = std::unique_ptr<VxDbRegion>;

// Handed to the kernel when it measures an area, and reported by getAreaProp as the accuracy of
// its values.
constexpr double kRelativeAccuracy = 0.001;
// Smallest size of a region that is rebuilt, and smallest relative size of its curves.
constexpr double kSmallestSize = 1e-5;

ErrorStatus sizeOf(const VxDbEntity& entity, double& size)
{
  VxDbExtents box;
  if (const ErrorStatus status = entity.getGeomExtents(box))
    return status;
  const VxGeVector3d spans = box.maxPoint() - box.minPoint();
  // The longest side of the box along the world axes, not its diagonal: spans of 3, 4 and 0 give
  // 4.
  size = std::max({spans.x, spans.y, spans.z});
  return Velt::Ok;
}

VxGePoint3d startOf(const VxGeCurve3d& curve)
{
  VxGePoint3d start;
  curve.hasStartPoint(start);
  return start;
}

VxGePoint3d endOf(const VxGeCurve3d& curve)
{
  VxGePoint3d end;
  curve.hasEndPoint(end);
  return end;
}

double lengthOf(const VxGeCurve3d& curve)
{
  VxGeInterval range;
  // A curve without a bounded range counts as having no length, so outlineOf drops it.
  return curve.getInterval(range) && range.isBounded() ? curve.length(range.lowerBound(), range.upperBound()) : 0;
}

// Reverses curves where necessary, so that all of them run in one direction around the outline.
void orient(std::vector<CurvePtr>& curves)
{
  // Needs at least two curves, in their order around the outline. The first has none before it to
  // follow, so it is turned until its end is the one nearer to the second. If it runs from (1, 0)
  // to (0, 0) and the second starts at (1, 0), it is reversed.
  const VxGeCurve3d &first = *curves[0], &second = *curves[1];
  const auto toSecond = [&](const VxGePoint3d& point) {
    return std::min(point.distanceTo(startOf(second)), point.distanceTo(endOf(second)));
  };
  if (toSecond(endOf(first)) > toSecond(startOf(first)))
    curves[0]->reverseParam();
  // Each curve follows the one before, which must have its final direction by then, so the loop
  // has to run forwards. Distances are compared because the ends may not quite meet.
  for (size_t i = 1; i < curves.size(); ++i)
  {
    const VxGePoint3d before = endOf(*curves[i - 1]);
    if (before.distanceTo(startOf(*curves[i])) > before.distanceTo(endOf(*curves[i])))
      curves[i]->reverseParam();
  }
}

// Changes segments and arcs so that each starts exactly where the curve before it ends.
void join(std::vector<CurvePtr>& curves)
{
  for (size_t i = 0; i < curves.size(); ++i)
  {
    // The first curve starts where the last one ends, which closes the outline. Only starts are
    // moved and ends stay in place, so replacing a curve does not disturb its neighbours. If one
    // ends at (1, 0) and the next segment starts at (1.001, 0), that segment now starts at (1, 0).
    const VxGePoint3d start = endOf(*curves[i ? i - 1 : curves.size() - 1]), end = endOf(*curves[i]);
    VxGeInterval range;
    // The middle of the range is the third point of a new arc and keeps it curved to the same
    // side. Curves of other types, and arcs that cannot be set through the three points, stay as
    // they are.
    curves[i]->getInterval(range);
    if (curves[i]->type() == VxGe::kLineSeg3d)
      curves[i] = std::make_unique<VxGeLineSeg3d>(start, end);
    else if (auto arc = std::make_unique<VxGeCircArc3d>();
             curves[i]->type() == VxGe::kCircArc3d &&
             arc->set(start, curves[i]->evalPoint((range.lowerBound() + range.upperBound()) / 2), end))
      curves[i] = std::move(arc);
  }
}

// Returns the edges of the only face as curves, without those that are tiny compared to the region.
ErrorStatus outlineOf(const BODY* body, double size, std::vector<CurvePtr>& curves)
{
  VxArray<FACE*> faces;
  VxArray<EDGE*> edges;
  if (VxModeler::Query::getAllFaces(body, faces, false) || faces.length() != 1 || VxDbKel::isFaceMultiLoop(faces[0]))
    return Velt::NotApplicable;
  if (const ErrorStatus status = VxModeler::Query::getAllFaceEdges(faces[0], edges, false))
    return status;
  // A single edge, such as a full circle, closes on itself and leaves nothing to join.
  if (edges.length() < 2)
    return Velt::NotApplicable;
  for (EDGE* const edge : edges)
  {
    const std::unique_ptr<VxDbEntity> entity = entityOf(edge);
    const VxDbCurve* const curve = VxDbCurve::cast(entity.get());
    VxGeCurve3d* geometry = nullptr;
    if (!curve)
      return Velt::InvalidInput;
    if (const ErrorStatus status = vxdbConvertVxDbCurveToGelibCurve(curve, geometry))
      return status;
    // Owned at once, so that the geometry is deleted if it turns out to be too short or a later
    // edge fails.
    CurvePtr owned(geometry);
    // For a region of size 100, curves shorter than 0.001 are dropped. Where the next curve is a
    // segment or an arc, join then closes the gap.
    if (lengthOf(*owned) / size >= kSmallestSize)
      curves.push_back(std::move(owned));
  }
  return Velt::Ok;
}

ErrorStatus regionInside(const std::vector<CurvePtr>& outline, RegionPtr& region)
{
  // Owns the curves, while the set below just lists them for the call.
  std::vector<std::unique_ptr<VxDbCurve>> curves;
  VxRxSet given, made;
  for (const CurvePtr& geometry : outline)
  {
    VxDbCurve* curve = nullptr;
    if (const ErrorStatus status = vxdbConvertGelibCurveToVxDbCurve(geometry.get(), curve))
      return status;
    curves.emplace_back(curve);
    given.add(curve);
  }
  const ErrorStatus status = createRegionsFromCurves(given, made);
  // The new regions get owners before the status is looked at, so those that are not returned are
  // deleted in each case.
  std::vector<RegionPtr> regions;
  for (const std::unique_ptr<VxRxSetIterator> next(made.newIterator()); !next->done(); next->next())
    regions.emplace_back(static_cast<VxDbRegion*>(next->object()));
  // Several regions, or none, leave the result null even with a status of Ok, so callers test
  // both.
  if (!status && regions.size() == 1)
    region = std::move(regions[0]);
  return status;
}

}   // namespace

ErrorStatus VxDbImpRegion::rebuildFromBoundary(RegionPtr& region)
{
  // Cleared first, so the caller finds null after any failure.
  region.reset();
  double size = 0;
  if (const ErrorStatus status = sizeOf(*self(), size))
    return status;
  if (size <= kSmallestSize)
    return Velt::NotApplicable;
  std::vector<CurvePtr> curves;
  {
    // The lock is needed only while the edges are read; the curves are independent of the body
    // afterwards.
    const VxDbKelBodyLockGuard lock(*this);
    if (const ErrorStatus status = outlineOf(lock.body(), size, curves))
      return status;
  }
  // Dropping tiny curves may leave a single one, and orient needs two.
  if (curves.size() > 1)
  {
    orient(curves);
    join(curves);
  }
  return regionInside(curves, region);
}

ErrorStatus VxDbImpRegion::area(double& area)
{
  area = 0;
  const ErrorStatus status =
    ask([&](const BODY* body) { return VxModeler::Analyze::area(body, area, kRelativeAccuracy); });
  // A negative area counts as not measured, even if the kernel reports success. An empty region is
  // measured, with 0.
  const bool isMeasured = !status && area >= 0;
  RegionPtr exact;
  // InvalidInput means that the body is no region, so there is no outline to rebuild. If
  // rebuilding yields nothing, the first status is returned.
  if (isMeasured || status == Velt::InvalidInput || rebuildFromBoundary(exact) || !exact)
    return status;
  // Naming the base class avoids the override, so a rebuilt region that cannot be measured either
  // is not rebuilt again.
  return exact->imp()->VxDbImpModelerGeometry::area(area);
}

ErrorStatus VxDbImpRegion::getPerimeter(double& perimeter)
{
  perimeter = 0;
  return ask([&](const BODY* body) { return VxModeler::Analyze::length(body, perimeter); });
}

ErrorStatus VxDbImpRegion::getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                       double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                       double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                       double radiiGyration[2], VxGePoint2d& extentsLow, VxGePoint2d& extentsHigh,
                                       double& accuracy)
{
  if (!momInertia || !prinMoments || !prinAxes || !radiiGyration)
    return Velt::InvalidInput;
  // These are the results for an empty region: everything 0, the extents a point at the origin,
  // and the principal axes along x and y. Its origin and axes are not checked.
  VxDbExtents extents(VxGePoint3d::kOrigin, VxGePoint3d::kOrigin);
  VxGePoint3d middle;
  VxGeVector3d moments, products, principal, radii, axes[3] = {VxGeVector3d::kXAxis, VxGeVector3d::kYAxis};
  double newArea = 0, newPerimeter = 0;
  const bool isEmpty = isNull();
  if (!isEmpty)
  {
    VxGePlane plane;
    const auto isUnit = [](const VxGeVector3d& axis) {
      return std::abs(axis.length() - 1) <= VxGeContext::gTol.equalVector();
    };
    // With perpendicular axes of length 1, the change to the caller's coordinates neither scales
    // nor skews, so lengths and areas keep their values.
    if (!isUnit(xAxis) || !isUnit(yAxis) || !xAxis.isPerpendicularTo(yAxis))
      return Velt::InvalidInput;
    if (const ErrorStatus status = getPlane(plane))
      return status;
    // In a frame that lies in the plane of the region, the outline has z = 0, so the results can
    // be returned in two dimensions.
    if (!plane.normal().isPerpendicularTo(xAxis) || !plane.normal().isPerpendicularTo(yAxis) || !plane.isOn(origin))
      return Velt::InvalidInput;
    VxGeMatrix3d frame;
    frame.setCoordSystem(origin, xAxis, yAxis, xAxis.crossProduct(yAxis));
    const auto* const own = static_cast<const VxDbRegion*>(self());
    extents = VxDbExtents();
    if (VxDbKel::computeMassProps(&own, 1, frame.inverse(), newArea, newPerimeter, extents, middle, moments, products,
                                  principal, axes, &radii))
      return Velt::KernelFailure;
  }
  // The outputs are written from here on, after the last test, so a failure leaves the caller's
  // values unchanged.
  area = newArea;
  perimeter = newPerimeter;
  accuracy = isEmpty ? 0 : kRelativeAccuracy;
  centroid = {middle.x, middle.y};
  prodInertia = products.x;
  for (int i = 0; i < 2; ++i)
  {
    momInertia[i] = moments[i];
    prinMoments[i] = principal[i];
    prinAxes[i] = {axes[i].x, axes[i].y};
    radiiGyration[i] = radii[i];
  }
  extentsLow = {extents.minPoint().x, extents.minPoint().y};
  extentsHigh = {extents.maxPoint().x, extents.maxPoint().y};
  return Velt::Ok;
}

ErrorStatus VxDbKel::computeMassProps(const VxDbRegion* const* regions, size_t count, const VxGeMatrix3d& transform,
                                      double& area, double& perimeter, VxDbExtents& extents, VxGePoint3d& centroid,
                                      VxGeVector3d& momInertia, VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                      VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration)
{
  // The lengths are added up below, so the sum must start at 0.
  perimeter = 0;
  std::vector<KelOwner<BODY>> bodies;
  for (size_t i = 0; i < count; ++i)
  {
    if (!regions || !regions[i])
      return Velt::InvalidInput;
    // An empty region has no body to copy and is passed over without an error. The copies are
    // deleted when the function returns.
    if (KelOwner<BODY> copy = static_cast<VxDbImpRegion*>(regions[i]->imp())->copyBody())
      bodies.push_back(std::move(copy));
  }
  MassProps props{extents, centroid, momInertia, prodInertia, prinMoments, prinAxes};
  if (const ErrorStatus status = measureBodies(bodies, transform, props))
    return status;
  area = props.area;
  // The radii are computed from the total area, so that must be known first.
  props.getRadiiOfGyration(area, radiiGyration);
  // A body whose length cannot be measured adds nothing to the perimeter.
  for (const KelOwner<BODY>& body : bodies)
    if (double length = 0; VxModeler::Analyze::length(body.get(), length))
      perimeter += length;
  return Velt::Ok;
}

ErrorStatus computeRegionMassProps(const VxDbRegion* const* regions, size_t count, const VxGeMatrix3d& transform,
                                   double& area, double& perimeter, VxDbExtents& extents, VxGePoint3d& centroid,
                                   VxGeVector3d& momInertia, VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                   VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration)
{
  const auto measure = [&](const VxDbRegion* const* measured, size_t number) {
    return VxDbKel::computeMassProps(measured, number, transform, area, perimeter, extents, centroid, momInertia,
                                     prodInertia, prinMoments, prinAxes, radiiGyration);
  };
  // The regions are measured as they are first. Rebuilding is tried only after a failure, and the
  // second attempt writes to the same outputs.
  const ErrorStatus status = measure(regions, count);
  if (!status)
    return status;
  // Owns the rebuilt regions, to which the list below points, until the second measurement is
  // done.
  std::vector<RegionPtr> exact;
  std::vector<const VxDbRegion*> joined;
  for (size_t i = 0; i < count; ++i)
  {
    if (!regions || !regions[i])
      return Velt::InvalidInput;
    double size = 0;
    // Empty and tiny regions are left out, because rebuildFromBoundary would not give a region for
    // them and the whole attempt would be abandoned.
    if (regions[i]->isNull() || (!sizeOf(*regions[i], size) && size <= kSmallestSize))
      continue;
    RegionPtr region;
    // One region that cannot be rebuilt ends the attempt with the status of the first measurement,
    // since a total without it would be wrong.
    if (regions[i]->imp()->rebuildFromBoundary(region) || !region)
      return status;
    // The pointer is taken before the owner is moved, which would leave `region` null. The region
    // itself stays where it is.
    joined.push_back(region.get());
    exact.push_back(std::move(region));
  }
  return measure(joined.data(), joined.size());
}
