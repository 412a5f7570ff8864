// The frames of a sweep when it gets another path or profile.

#include "dbCurves.h"
#include "dbImpSweepOptions.h"
#include "frame.h"
#include "geEntities.h"
#include "surfaces/profiles/profileChecks.h"

#include <optional>

using Velt::ErrorStatus;

namespace {

// A coordinate system that moves with a curve (getCurveStartFrame).
struct StartFrame
{
  Frame frame;
  VxGeVector3d tangent;
  bool isLinear = false;

  static std::optional<StartFrame> of(const VxDbImpSweepOptions& options, const VxGeCurve3d* curve)
  {
    StartFrame start;
    VxGeMatrix3d matrix;
    if (!options.getCurveStartFrame(curve, matrix, start.tangent, start.isLinear))
      return std::nullopt;
    start.frame = Frame(matrix);
    return start;
  }
  // A straight curve lies in many planes. So the frames of two straight curves get a common normal: that of the plane
  // to which both curves are parallel.
  void shareNormal(StartFrame& other)
  {
    const VxGeVector3d common = frame.x.crossProduct(other.frame.x).normal();
    if (!common.isZeroLength())
      frame = Frame(frame.origin, frame.x, common);
    other.frame = Frame(other.frame.origin, other.frame.x, frame.z);
  }
};

// True if `move` transforms one curve into the other.
bool isMoved(const VxGeCurve3d& from, const VxGeCurve3d& to, const VxGeMatrix3d& move)
{
  constexpr double kRounding = 1e-8;
  const std::unique_ptr<VxGeCurve3d> moved(from.copy());
  return moved->transformBy(move) && moved->isEqualTo(to, VxGeTol(kRounding, kRounding));
}

// Returns a unit vector perpendicular to the tangent, as near as possible to the normal of the curve's plane.
VxGeVector3d sideOf(const VxGeVector3d& normal, const VxGeVector3d& tangent)
{
  const VxGeVector3d side = normal.orthoProject(tangent).normal();
  return side.isZeroLength() ? tangent.perpVector() : side;
}

void turn(Frame& frame, double angle, const VxGeVector3d& axis, const VxGePoint3d& centre)
{
  frame = Frame(VxGeMatrix3d::rotation(angle, axis, centre) * frame.matrix());
}

// Moves the frame of a straight profile in the same way as the profile has moved.
void followLine(Frame& frame, const VxGePoint3d (&from)[2], const VxGePoint3d (&to)[2])
{
  const VxGeVector3d before = from[1] - from[0], now = to[1] - to[0];
  const bool isSameWay = before.isCodirectionalTo(now), sharesStart = from[0] == to[0], sharesEnd = from[1] == to[1];
  if (isSameWay && (sharesStart || sharesEnd))
    return;
  VxGePoint3d pivot = sharesStart ? from[0] : from[1];
  if (!sharesStart && !sharesEnd)
  {
    double param = 0;
    const VxGePoint3d foot = VxGeLine3d(from[0], before).closestPointTo(frame.origin, &param);
    pivot = to[0] + now * param;
    frame.origin = frame.origin + (pivot - foot);
  }
  const VxGeVector3d axis = before.isParallelTo(now) ? before.perpVector() : before.crossProduct(now);
  if (!isSameWay)
    turn(frame, before.angleTo(now), axis, pivot);
}

}   // namespace

bool VxDbImpSweepOptions::getCurveStartFrame(const VxGeCurve3d* curve, VxGeMatrix3d& frame, VxGeVector3d& tangent,
                                             bool& linear) const
{
  constexpr double kEarly = 0.37283762638212,
                   kLate = 1 - kEarly;   // uneven, so that these points differ on symmetrical curves too
  VxGeInterval range;
  if (!curve || !curve->getInterval(range) || !range.isBounded())
    return false;
  const double start = alignStart ? range.lowerBound() : range.upperBound();
  const double end = alignStart ? range.upperBound() : range.lowerBound();
  VxArray<VxGeVector3d> derivatives;
  const VxGePoint3d origin = curve->evalPoint(start, 1, derivatives);
  const VxGeVector3d nearer = curve->evalPoint(kLate * start + kEarly * end) - origin;
  const VxGeVector3d x = (curve->evalPoint(kEarly * start + kLate * end) - origin).normal();
  if (nearer.isZeroLength() || x.isZeroLength())
    return false;
  linear = false;
  VxGeVector3d normal = x.crossProduct(nearer).normal();
  if (x.isParallelTo(nearer))
  {
    VxGeLine3d line;
    VxGePlane plane;
    linear = curve->isLinear(line);
    normal = !linear && curve->isPlanar(plane) ? plane.normal() : x.perpVector();
  }
  if (normal.isZeroLength())
    return false;
  tangent = derivatives.isEmpty() ? VxGeVector3d() : alignStart ? derivatives[0] : -derivatives[0];
  frame = Frame(origin, x, normal).matrix();
  return true;
}

ErrorStatus VxDbImpSweepOptions::transferPathEntityTransform(const VxDbEntity& oldPath, const VxDbEntity& newPath)
{
  if (align == VxDbSweepOptions::kNoAlignment)
    return Velt::Ok;
  const std::unique_ptr<VxGeCurve3d> oldCurve = curveOf(&oldPath), newCurve = curveOf(&newPath);
  std::optional<StartFrame> from = StartFrame::of(*this, oldCurve.get()), to = StartFrame::of(*this, newCurve.get());
  if (!pathEntityTransformSet || !from || !to || from->isLinear != to->isLinear)
    return setPathEntityTransform(&newPath, false);
  if (from->isLinear)
    from->shareNormal(*to);
  else if (!isMoved(*oldCurve, *newCurve, from->frame.moveTo(to->frame)))
  {
    from->tangent.normalize();
    to->tangent.normalize();
    if (from->tangent.isZeroLength() || to->tangent.isZeroLength())
      return setPathEntityTransform(&newPath, false);
    SweepProfileShape before, now;
    checkSweepCurve(&oldPath, before, false);
    if (const ErrorStatus status = checkSweepCurve(&newPath, now, false))
      return status;
    const VxGeVector3d oldSide = sideOf(before.normal, from->tangent), newSide = sideOf(now.normal, to->tangent);
    from->frame = Frame(from->frame.origin, oldSide, from->tangent);
    to->frame = Frame(to->frame.origin, newSide.dotProduct(oldSide) < 0 ? -newSide : newSide, to->tangent);
  }
  pathEntityTransform.preMultBy(from->frame.moveTo(to->frame));
  return Velt::Ok;
}

struct VxDbImpSweepOptions::Ends
{
  VxGePoint3d points[2];
  bool isLinear;   // true if the profile is straight between them
};

ErrorStatus VxDbImpSweepOptions::transferSweepEntityTransform(const VxDbEntity& oldProfile,
                                                              const VxDbEntity& newProfile, const VxDbEntity& newPath,
                                                              const VxGeMatrix3d& oldPathFrame)
{
  if (align == VxDbSweepOptions::kNoAlignment)
    return Velt::Ok;
  const std::unique_ptr<VxGeCurve3d> oldCurve = curveOf(&oldProfile), newCurve = curveOf(&newProfile);
  std::optional<StartFrame> from = StartFrame::of(*this, oldCurve.get()), to = StartFrame::of(*this, newCurve.get());
  if (!sweepEntityTransformSet || !from || !to)
    return setSweepEntityTransform(&newProfile, false);

  const Frame profile(sweepEntityTransform), oldStart(oldPathFrame);
  const VxDbCurve* const path = VxDbCurve::cast(&newPath);
  const bool isAligned = align == VxDbSweepOptions::kAlignSweepEntityToPath, isOnClosedPath = path && path->isClosed();
  if (from->isLinear && to->isLinear)
    from->shareNormal(*to);
  if (const VxGeMatrix3d move = from->frame.moveTo(to->frame); isMoved(*oldCurve, *newCurve, move))
  {
    // The old profile is given where the sweep had put it: moved onto the path and, if isTurned, also rotated to it.
    const bool isTurned = isAligned || isOnClosedPath;
    sweepEntityTransform = move * (isTurned ? oldStart : Frame(oldStart.origin, profile.x, profile.z)).matrix();
  }
  else
  {
    // Move the old profile from the path back to where its frame was determined.
    oldCurve->transformBy(oldStart.moveTo(profile));
    Ends before{{}, from->isLinear}, now{{}, to->isLinear};
    if (!oldCurve->hasStartPoint(before.points[0]) || !oldCurve->hasEndPoint(before.points[1]) ||
        !newCurve->hasStartPoint(now.points[0]) || !newCurve->hasEndPoint(now.points[1]))
      return Velt::InvalidInput;
    if (const ErrorStatus status = followReshapedProfile(newProfile, before, now))
      return status;
  }
  // If the new profile was drawn on a closed flat path, it is placed as in a new sweep. So it stays on the side of the
  // path on which it was drawn.
  const std::unique_ptr<VxGeCurve3d> closedPath =
    isOnClosedPath && !isAligned && planeOf(newPath) ? curveOf(path) : nullptr;
  if (closedPath && closedPath->closestPointTo(basePoint()) == basePoint())
    sweepEntityTransformSet = false;
  return Velt::Ok;
}

ErrorStatus VxDbImpSweepOptions::followReshapedProfile(const VxDbEntity& newProfile, const Ends& before,
                                                       const Ends& now)
{
  Frame profile(sweepEntityTransform);
  const VxGeVector3d oldLine = before.points[1] - before.points[0], newLine = now.points[1] - now.points[0];
  const bool hasMoved = before.points[0] != now.points[0] && before.points[1] != now.points[1];
  if (before.isLinear && now.isLinear)
  {
    if (oldLine.isZeroLength() || newLine.isZeroLength())
      return Velt::InvalidInput;
    followLine(profile, before.points, now.points);
  }
  else if (now.isLinear)
  {
    if (!newLine.isPerpendicularTo(profile.z))
      return setSweepEntityTransform(&newProfile, false);
    if (hasMoved)
      profile.origin = now.points[0] + newLine / 2;
  }
  else
  {
    SweepProfileShape shape;
    if (const ErrorStatus status = checkSweepCurve(&newProfile, shape, false))
      return before.isLinear ? setSweepEntityTransform(&newProfile, false) : status;
    if (before.isLinear)
    {
      const bool isAcross = shape.normal.isParallelTo(profile.z);   // the sign of the normal does not matter
      if (!isAcross && oldLine.isPerpendicularTo(profile.z) && oldLine.isPerpendicularTo(shape.normal))
        turn(profile, profile.z.angleTo(shape.normal, oldLine), oldLine, before.points[0]);
      if (hasMoved)
        profile.origin = shape.point;
    }
    else
    {
      if (shape.normal.isParallelTo(profile.z) || (shape.planarity == VxDb::kNonPlanar && !hasMoved))
        return Velt::Ok;
      const VxGeVector3d x = profile.x.orthoProject(shape.normal).normal();
      if (x.isZeroLength())
        return setSweepEntityTransform(&newProfile, false);
      profile = Frame(shape.point, x, shape.normal);
    }
  }
  sweepEntityTransform = profile.matrix();
  return Velt::Ok;
}
