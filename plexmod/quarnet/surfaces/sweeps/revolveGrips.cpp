// Grips of revolved surfaces and solids, and the changes that drags make to their inputs.

#include "angles.h"
#include "geEntities.h"
#include "gePlane.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "surfaces/fromProfiles/profileOutline.h"
#include "surfaces/profiles/profileChecks.h"
#include "sweepInputs.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

VxGeVector3d within(const VxGeVector3d& offset, const VxGeVector3d& normal)
{
  return normal.isZeroLength() ? offset : offset.orthoProject(normal);
}

// Returns the point of the profile from which the angle is shown. On an open curve this is a little behind the middle,
// because the curve may have a grip of its own there.
VxGePoint3d markedPoint(const VxDbEntity* profile)
{
  constexpr double kBehindMiddle = 0.6;
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(profile);
  VxGeInterval range;
  return curve && !curve->isClosed() && curve->getInterval(range)
           ? curve->evalPoint(range.lowerBound() + kBehindMiddle * (range.upperBound() - range.lowerBound()))
           : ProfileOutline(profile).middle();
}

}   // namespace

ErrorStatus RevolveInputs::getGripSystem(const ProfileGrip& grip, Frame& frame) const
{
  if (grip.kind == ProfileGrip::Turn)
  {
    frame = Frame(grip.base, grip.start.normal(), grip.axis);
    return Velt::Ok;
  }
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (!profile)
    return Velt::InvalidInput;
  if (const ErrorStatus status = profile.get()->getPlane(plane, planarity))
    return status;
  if (planarity == VxDb::kPlanar)
  {
    frame = Frame(plane.pointOnPlane(), direction.crossProduct(plane.normal()).normal(), plane.normal());
    return Velt::Ok;
  }
  if (planarity != VxDb::kLinear)
    return Velt::NotPlanar;
  const ProfileOutline line(profile.get());
  const VxGePoint3d middle = line.middle();
  const VxGeVector3d away = (middle - VxGeLine3d(axisPoint, direction).closestPointTo(middle)).normal();
  frame = Frame(middle, away, away.crossProduct(direction).normal());
  return Velt::Ok;
}

ErrorStatus RevolveInputs::getGrips(const GripView& view, GripRecords& grips) const
{
  Frame frame;
  ProfileGrip grip;
  grip.kind = ProfileGrip::RevolvedProfile;
  const ErrorStatus frameStatus = getGripSystem(grip, frame);
  if (!frameStatus)
    grip.normal = frame.z;
  if (const ErrorStatus status = addEntityGrips<RevolvedSurfaceAppData>(profile, grip, frameStatus, frame, grips))
    return status;

  auto axis = std::make_unique<RevolvedSurfaceAppData>();
  axis->index = Int32(grips.size());
  axis->profile = grip;
  axis->profile.kind = ProfileGrip::Axis;
  axis->point = axisPoint;
  orientMark(*axis, frameStatus, frame, profile.get());
  grips.push_back(std::move(axis));
  if (auto turn = turnGrip(view))
  {
    turn->index = Int32(grips.size());
    grips.push_back(std::move(turn));
  }
  return Velt::Ok;
}

// Returns the grip of the angle. Null if the viewer looks at a right angle to the axis, or the marked point is on it.
std::unique_ptr<ShPrimitiveAppData> RevolveInputs::turnGrip(const GripView& view) const
{
  const VxGiViewport* const seen = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  const VxGeVector3d sight = view.direction.orthoProject(direction);
  if (!sight.isZeroLength() && (!seen || isSeenFromEnd(sight, *seen)))
    return nullptr;
  const VxGePoint3d marked = markedPoint(profile.get());
  const VxGePoint3d centre = VxGeLine3d(axisPoint, direction).closestPointTo(marked);
  if (marked == centre)
    return nullptr;
  auto own = std::make_unique<RevolvedSurfaceAppData>();
  own->profile.kind = ProfileGrip::Turn;
  own->profile.base = centre;
  own->profile.start = marked - centre;
  own->profile.axis = direction.normal();
  own->profile.value = angle;
  const VxGeVector3d end = VxGeVector3d(own->profile.start).rotateBy(angle, direction);
  own->point = centre + end;
  own->grip.isArrow = true;
  own->direction = direction.crossProduct(end);
  own->side = own->direction.crossProduct(view.direction);
  return own;
}

ErrorStatus RevolveInputs::moveGrips(const GripDrag& drag)
{
  const ShPrimitiveAppData* const axis = drag.last(ProfileGrip::Axis);
  const ShPrimitiveAppData* const turn = drag.last(ProfileGrip::Turn);
  const VxArray<int> points = drag.pointsOf(ProfileGrip::RevolvedProfile);
  if (!axis && !turn && points.isEmpty())
    return Velt::InvalidInput;
  if (turn)
  {
    constexpr double kNothing = 0.0001;
    const VxGeVector3d leg = (turn->point + drag.offset - axisPoint).orthoProject(direction);
    angle = leg.isZeroLength() ? 0 : turn->profile.start.angleTo(leg, direction);
    if (angle < kNothing)
      angle = kFullTurn;
  }
  if (axis)
    axisPoint += within(drag.offset, axis->profile.normal);
  if (!points.isEmpty())
    if (const ErrorStatus status = moveEntityGrips(
          profile, points, within(drag.offset, drag.last(ProfileGrip::RevolvedProfile)->profile.normal)))
      return status;
  axisPoint = getAxisPointNearProfile(*profile.get(), axisPoint, direction);
  return Velt::Ok;
}

// An angle below 0 leads to the same position as the rest of a full turn, so it is replaced by that.
ErrorStatus RevolveInputs::setGripValue(const ProfileGrip& grip, double value)
{
  if (grip.kind != ProfileGrip::Turn)
    return Velt::InvalidInput;
  value = std::fmod(value, kFullTurn);
  angle = value > 0 ? value : value + kFullTurn;
  return Velt::Ok;
}
