/*
 * Decides whether an entity can be the profile or the path of a sweep, and measures it for the
 * code that places and sweeps it. A profile is sorted by type, as a flat face or region, a curved
 * face or a curve, and each kind fills the same SweepProfileShape. The check of a path works on
 * its geometric curve and stores planarity and plane in the options, where the later alignment
 * reads them. The last check compares the direction at the start of the path with the profile. An
 * error status converts to true here, so a bare "if (status)" means failure.
 */
#include "dbImpSweepOptions.h"

#include "dbPolyline.h"
#include "frame.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geUtil.h"
#include "kernel/gatewayGeometry.h"
#include "region/dbRegion.h"
#include "surfaces/dbSurface.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

namespace {

// Numbers of the messages that go to refuse(), whose result the checks return as their status.
enum TextId {
  ProfileCrossesItself = 9325,
  PathCrossesItself = 9326,
  PathWithoutGeometry = 9329,
  NoProfile = 9330,
  OpenProfile = 9331,
  NoPath = 9332,
  PathInProfile = 9333,
  ScaleAlong3dPolyline = 9334,
  ScaleAlongClosedPath = 9335
};

// --- profiles

ErrorStatus measureRegion(const VxDbRegion& region, SweepProfileShape& shape)
{
  VxGePlane plane;
  if (const ErrorStatus status = region.getPlane(plane))
    return status;
  // Two perpendicular axes within the plane. The area properties are computed in their
  // coordinates, so the centre comes back in 2D and must be converted: a centre of (2, 3) lies at
  // the origin of the plane plus 2 x plus 3 y.
  const VxGeVector3d x = plane.normal().perpVector(), y = plane.normal().crossProduct(x);
  double area = 0, moments[2], product = 0, mainMoments[2], gyration[2];
  VxGePoint2d centre, low, high;
  VxGeVector2d axes[2];
  const ErrorStatus status = region.getAreaProp(plane.pointOnPlane(), x, y, shape.length, area, centre, moments,
                                                product, mainMoments, axes, gyration, low, high);
  shape.point = plane.pointOnPlane() + x * centre.x + y * centre.y;
  shape.normal = plane.normal();
  shape.planarity = VxDb::kPlanar;
  shape.isClosed = true;
  return status;
}

// Measures a curved face by its boundary.
ErrorStatus measureCurvedFace(const VxDbSurface& surface, SweepProfileShape& shape)
{
  // The length is the sum over all borders, holes included. The planarity keeps its default,
  // non-planar, and the point is just a point of the fitted plane, not a centroid. The shape
  // counts as closed, so that a face also passes as the profile of a solid.
  const auto borders = bordersOf(surface);
  VxGePlane plane;
  if (borders.empty() || !fitPlane(borders, plane))
    return Velt::InvalidInput;
  for (const auto& border : borders)
    if (VxGeInterval range; border->getInterval(range))
      shape.length += border->length(range.lowerBound(), range.upperBound());
  shape.point = plane.pointOnPlane();
  shape.normal = plane.normal();
  shape.isClosed = true;
  return Velt::Ok;
}

// Returns the middle of a curve: the centre of a closed arc, the centroid of any other closed curve, the midpoint of an
// open one.
VxGePoint3d middleOf(const VxGeCurve3d& curve, const VxGeInterval& range)
{
  // This is the middle of the parameter range, not of the length: a range from 0 to 10 is
  // evaluated at 5, which is halfway along the curve only if the parameter advances evenly.
  if (!curve.isClosed())
    return curve.evalPoint((range.lowerBound() + range.upperBound()) / 2);
  if (const auto* const arc = dynamic_cast<const VxGeArcEnt3d*>(&curve))
    return arc->center();
  // 21 samples are requested and 20 kept. With the repeated start point the centroid would be
  // pulled towards the start.
  constexpr int kSamples = 20;
  VxGePoint3dArray points;
  curve.getSamplePoints(kSamples + 1, points);
  points.setLogicalLength(kSamples);   // the last sample is the first one again
  return VxGeUtil::centroidOf(points);
}

// Orients the normal of a flat profile like the z axis of the user's coordinate system or, if that is not parallel to
// it, like that of the system in which the profile was drawn.
VxGeVector3d normalAsSeen(const VxDbEntity& profile, const VxGeVector3d& normal)
{
  VxGeMatrix3d ofProfile;
  profile.getEcs(ofProfile);
  // A parallel axis may point the opposite way, and then its direction wins: a normal of (0, 0,
  // -1) becomes (0, 0, 1) if the user's z is (0, 0, 1).
  for (const VxGeVector3d& up : {Frame::ofUser().z, Frame(ofProfile).z})
    if (up.isParallelTo(normal))
      return up.normal();
  return normal;
}

ErrorStatus measureCurve(const VxDbEntity& profile, SweepProfileShape& shape, bool messages)
{
  VxGePlane plane;
  // NotPlanar is no failure here, since a profile may be a space curve. It gets a fitted plane
  // further down.
  if (const ErrorStatus status = profile.getPlane(plane, shape.planarity); status && status != Velt::NotPlanar)
    return status;
  std::vector<std::unique_ptr<VxGeCurve3d>> curves;
  curves.push_back(curveOf(&profile));
  const VxGeCurve3d* const curve = curves.front().get();
  VxGeInterval range;
  VxGePoint3d start, end;
  // Length and middle need a bounded curve, so one without a range or without both ends is
  // rejected.
  if (!curve || !curve->getInterval(range) || !curve->hasStartPoint(start) || !curve->hasEndPoint(end))
    return Velt::KernelFailure;
  shape.isClosed = curve->isClosed();
  shape.length = curve->length(range.lowerBound(), range.upperBound());
  shape.point = middleOf(*curve, range);
  // A straight profile has no normal of its own, so the field holds its direction instead. If
  // start and end coincide there is no direction, and the profile is rejected.
  if (shape.planarity == VxDb::kLinear)
  {
    shape.normal = (end - start).normal();
    return shape.normal.isZeroLength() ? Velt::InvalidInput : Velt::Ok;
  }
  if (crossesItself(*curve))
    return refuse(ProfileCrossesItself, messages);
  // If no plane can be fitted either, the normal remains zero and the profile is still accepted.
  if (shape.planarity == VxDb::kPlanar)
    shape.normal = normalAsSeen(profile, plane.normal());
  else if (fitPlane(curves, plane))
    shape.normal = plane.normal();
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImpSweepOptions::checkSweepCurve(const VxDbEntity* profile, SweepProfileShape& shape,
                                                 bool displayErrorMessages) const
{
  // Callers may reuse a shape. Resetting it first keeps old values out of the result, also when
  // the check fails early.
  shape = {};
  if (!profile || !profile->isReadEnabled())
    return Velt::InvalidInput;
  if (isMultiFace(profile))
    return refuse(NoProfile, displayErrorMessages);
  ErrorStatus status = Velt::Ok;
  if (const VxDbSurface* const surface = VxDbSurface::cast(profile))
  {
    // A face that yields exactly one region is flat and is measured as that region. Any other
    // result leads to the measurement by borders. The owners delete the regions at the end of this
    // block, so the raw pointers must not be used after it.
    VxArray<VxDbEntity*> regions;
    const_cast<VxDbSurface*>(surface)->convertToRegion(regions);
    const std::vector<std::unique_ptr<VxDbEntity>> owners(regions.begin(), regions.end());
    const VxDbRegion* const region = owners.size() == 1 ? VxDbRegion::cast(regions[0]) : nullptr;
    if (region)
      status = measureRegion(*region, shape);
    else if (measureCurvedFace(*surface, shape))
      status = refuse(NoProfile, displayErrorMessages);
  }
  else if (const VxDbRegion* const region = VxDbRegion::cast(profile))
    status = measureRegion(*region, shape);
  else if (isProfileCurve(profile))
    status = measureCurve(*profile, shape, displayErrorMessages);
  else
    return refuse(NoProfile, displayErrorMessages);
  // An earlier error takes precedence. Otherwise only an open profile for a solid is refused: an
  // open arc passes with solid off and fails with solid on.
  return status || shape.isClosed || !solid ? status : refuse(OpenProfile, displayErrorMessages);
}

ErrorStatus VxDbImpSweepOptions::checkSweepCurve(const VxDbEntity* profile, VxDb::Planarity& planarity,
                                                 VxGePoint3d& point, VxGeVector3d& normal, bool& closed,
                                                 double& approxArcLen, bool displayErrorMessages) const
{
  // The results are copied out even if the check fails. They then hold whatever was measured
  // before the failure, or the defaults.
  SweepProfileShape shape;
  const ErrorStatus status = checkSweepCurve(profile, shape, displayErrorMessages);
  planarity = shape.planarity;
  point = shape.point;
  normal = shape.normal;
  closed = shape.isClosed;
  approxArcLen = shape.length;
  return status;
}

// --- paths

ErrorStatus VxDbImpSweepOptions::checkPathCurve(const VxDbEntity* path, bool displayErrorMessages)
{
  if (!path || !path->isReadEnabled())
    return Velt::InvalidInput;
  if (!isProfileCurve(path))
    return refuse(NoPath, displayErrorMessages);
  // A factor that differs from 1 by no more than the tolerance counts as unscaled, so rounding
  // errors do not rule out a path.
  const bool isScaled = std::abs(scaleFactor - 1) > VxDbKel::resabs();
  const VxDb3dPolyline* const polyline = VxDb3dPolyline::cast(path);
  if (isScaled && polyline && polyline->polyType() == VxDb::kSimplePoly)
    return refuse(ScaleAlong3dPolyline, displayErrorMessages);
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(path);
  if (!curve)
    return refuse(PathWithoutGeometry, displayErrorMessages);
  if (hasKinks(*curve))
    return Velt::Ok;

  ErrorStatus status = Velt::Ok;
  VxGePlane plane;
  VxGeLine3d line;
  if (curve->isPlanar(plane))
  {
    // The refusal is kept in the status instead of being returned at once, so that planarity and
    // plane are stored for this path too.
    if (crossesItself(*curve))
      status = refuse(PathCrossesItself, displayErrorMessages);
    // A line is planar as well, but it lies in infinitely many planes. So pathPlane is only stored
    // for a path that determines its plane.
    pathPlanarity = curve->isLinear(line) ? VxDb::kLinear : VxDb::kPlanar;
    if (pathPlanarity == VxDb::kPlanar)
      pathPlane = plane;
  }
  // A scaled profile would come back to the start of a closed path in another size, for example
  // twice as large with a factor of 2, and the ends would not join.
  return isScaled && curve->isClosed() ? refuse(ScaleAlongClosedPath, displayErrorMessages) : status;
}

ErrorStatus VxDbImpSweepOptions::checkStartVector(const VxDbEntity* profile, const VxDbEntity* path) const
{
  const VxDbCurve* const curve = VxDbCurve::cast(path);
  VxGePoint3d start;
  VxGeVector3d along;
  if (!profile || !curve)
    return Velt::InvalidInput;
  if (startOfPath(*curve, alignStart, start, along))
    return Velt::Ok;   // the sweep itself reports that the path has no start
  return checkStartVector(*profile, along);
}

ErrorStatus VxDbImpSweepOptions::checkStartVector(const VxDbEntity& profile, const VxGeVector3d& along)
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (profile.getPlane(plane, planarity))
    return Velt::Ok;
  // A direction lies in a plane if it is perpendicular to the normal. For a profile in the xy
  // plane, (1, 0, 0) is refused, while (0, 0, 1) and the slanted (1, 0, 1) pass.
  bool staysInside = planarity == VxDb::kPlanar && along.isPerpendicularTo(plane.normal());
  VxGePoint3d start, end;
  // For a line the plane says nothing definite, so its own direction is compared with that of the
  // path.
  if (const VxDbCurve* const line = VxDbCurve::cast(&profile);
      line && planarity == VxDb::kLinear && !line->getStartPoint(start) && !line->getEndPoint(end))
    staysInside = along.isParallelTo(end - start);
  return staysInside ? refuse(PathInProfile, true, Velt::KernelFailure) : Velt::Ok;
}
