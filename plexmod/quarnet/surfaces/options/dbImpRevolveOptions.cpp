/*
 * Decides whether a profile can be revolved about an axis, and files the options of a revolve.
 * checkRevolveCurve reduces the profile to curves and a plane, then moves the curves into a frame
 * in which the projected axis is the y axis, so that the sign of x tells the side. Straight lines
 * leave early through checkLine, as they do not determine a plane. The shape is filled in along
 * the way and may be incomplete after a refusal.
 */
#include "dbImpRevolveOptions.h"

#include "bodyKinds.h"
#include "dbFields.h"
#include "geEntities.h"
#include "kernel/gatewayGeometry.h"
#include "surfaces/profiles/profileChecks.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

enum TextId {
  CrossesItself = 9351,
  OnBothSides = 9352,
  CutByAxis = 9353,
  NearestInside = 9354,
  WithoutBorders = 9355,
  AcrossAxis = 9356,
  TouchesAslant = 9357
};

// Returns in toFrame the transformation into a coordinate system of the plane whose y axis is the projected axis. False
// if the axis is perpendicular to the plane.
bool frameOnPlane(const VxGePlane& plane, const VxGeLine3d& axis, VxGeMatrix3d& toFrame)
{
  VxGeLine3d seen;
  if (!axis.orthoProject(plane, seen))
    return false;
  const VxGeVector3d y = seen.direction(), z = plane.normal();
  VxGeMatrix3d frame;
  // The product of y and the normal lies in the plane, at a right angle to the projected axis. The
  // inverse below turns the frame into the transformation from world to frame coordinates.
  frame.setCoordSystem(seen.closestPointTo(plane.pointOnPlane()), y.crossProduct(z), y, z);
  toFrame = frame.inverse();
  return true;
}

ErrorStatus checkLine(const VxGePoint3d& start, const VxGePoint3d& end, const VxGeLine3d& axis, bool messages)
{
  if (axis.isOn(start) && axis.isOn(end))
    return Velt::InvalidInput;
  const VxGeLineSeg3d line(start, end);
  VxGePoint3d meeting;
  // The line may touch the axis with an end point; only a meeting between the ends is refused.
  if (axis.intersectWith(line, meeting) && meeting != start && meeting != end)
    return refuse(CutByAxis, messages);
  // The line passes the axis at a right angle without meeting it: the disk that it sweeps would overlap itself.
  const VxGeVector3d along = end - start;
  // Position on the line, 0 at the start and 1 at the end, of the point nearest to the axis. It is
  // only meaningful if the two are perpendicular. A line from (-2, 0, 1) to (6, 0, 1) passes the y
  // axis at 2 * 8 / 64 = 0.25 and is refused.
  const double nearest = (axis.pointOnLine() - start).dotProduct(along) / along.lengthSqrd();
  // The point tolerance as a fraction of the line's length, to match `nearest`.
  const double slack = VxGeContext::gTol.equalPoint() / along.length();
  if (along.isPerpendicularTo(axis.direction()) && nearest > slack && nearest < 1 - slack && !axis.isOn(start) &&
      !axis.isOn(end))
    return refuse(NearestInside, messages);
  return Velt::Ok;
}

// True if the curve touches the y axis, which is the axis of revolution here, and curves away from it on both sides.
// `side` has the sign of the curve's x coordinates.
bool touchesAxis(const VxGeCurve3d& curve, double side)
{
  VxArray<VxGeVector3d> derivatives;
  const VxGePoint3d nearest = curve.evalPoint(curve.paramAtExtreme(VxGeVector3d(-side, 0, 0)), 2, derivatives);
  // With side 1, the curve (t * t, t) touches at t = 0: x is 0, the tangent (0, 1) runs along the
  // axis, and the second derivative (2, 0) bends back to the curve's own side.
  return std::abs(nearest.x) < VxDbKel::resabs() && derivatives.length() == 2 &&
         derivatives[0].isPerpendicularTo(VxGeVector3d::kXAxis) && derivatives[1].x * side > VxDbKel::resabs();
}

}   // namespace

ErrorStatus VxDbImpRevolveOptions::checkRevolveCurve(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                     const VxGeVector3d& direction, RevolveProfileShape& shape,
                                                     bool displayErrorMessages)
{
  // Cleared first, so that a failure does not leave results of an earlier call.
  shape = {};
  if (!profile || !profile->isReadEnabled() || direction.isZeroLength() || isMultiFace(profile))
    return Velt::InvalidInput;
  const VxGeLine3d axis(axisPoint, direction);
  std::vector<std::unique_ptr<VxGeCurve3d>> curves;
  VxGePlane plane;
  if (const BodyKind kind = bodyKindOf(profile); kind == BodyKind::Region || kind == BodyKind::Surface)
  {
    curves = bordersOf(*profile);
    if (curves.empty() || !fitPlane(curves, plane))
      return refuse(WithoutBorders, displayErrorMessages);
    VxDb::Planarity planarity = VxDb::kNonPlanar;
    shape.isPlanar = !profile->getPlane(plane, planarity) && planarity == VxDb::kPlanar;
    shape.isClosed = true;
  }
  else
  {
    // Any other kind of entity leaves a null curve, which the test below turns into InvalidInput.
    curves.push_back(isProfileCurve(profile) ? curveOf(profile) : nullptr);
    const VxGeCurve3d* const curve = curves.front().get();
    VxGePoint3d start, end;
    VxGeLine3d line;
    if (!curve || !curve->hasStartPoint(start) || !curve->hasEndPoint(end))
      return Velt::InvalidInput;
    shape.isPlanar = curve->isPlanar(plane);
    if (curve->isLinear(line))
      return checkLine(start, end, axis, displayErrorMessages);
    shape.isClosed = curve->isClosed();
    // The ends of a closed curve coincide, so without the first condition one that starts on the
    // axis would count.
    shape.endsOnAxis = !shape.isClosed && axis.isOn(start) && axis.isOn(end);
    if (!shape.isPlanar && !fitPlane(curves, plane))
      return Velt::InvalidInput;
    if (crossesItself(*curve))
      return refuse(CrossesItself, displayErrorMessages);
  }

  VxGeMatrix3d toFrame;
  if (!frameOnPlane(plane, axis, toFrame))
    return refuse(AcrossAxis, displayErrorMessages);
  VxGeBoundBlock3d extents;
  for (const auto& curve : curves)
  {
    // Has to come before the extents and touchesAxis, which both take x as the distance from the
    // axis.
    curve->transformBy(toFrame);
    extents.extend(curve->boundBlock());
  }
  VxGePoint3d low, high;
  extents.getMinMaxPoints(low, high);
  const double slack = VxDbKel::resabs();
  if (low.x < -slack && high.x > slack)
    return refuse(OnBothSides, displayErrorMessages);
  // The profile now lies on one side, give or take the slack. One that stays within the slack of
  // the axis gets -1.
  const double side = high.x > slack ? 1 : -1;
  // A curve may touch an axis that lies in its plane. If the axis is tilted or offset from the
  // plane, touching its projection is refused.
  const bool isAxisInPlane = plane.isOn(axisPoint) && direction.isPerpendicularTo(plane.normal());
  if (!isAxisInPlane &&
      std::any_of(curves.begin(), curves.end(), [&](const auto& curve) { return touchesAxis(*curve, side); }))
    return refuse(TouchesAslant, displayErrorMessages);
  return Velt::Ok;
}

void VxDbImpRevolveOptions::listFields(VxDbFields& fields)
{
  fields.value(43, draftAngle);
  fields.value(44, startDraftDist);
  fields.value(45, endDraftDist);
  fields.value(46, twistAngle);
  fields.value(290, solid);
  fields.value(291, closeToAxis);
}
