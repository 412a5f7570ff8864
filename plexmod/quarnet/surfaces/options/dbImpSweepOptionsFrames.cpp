// The frame of a sweep's path, and how profile and path are moved to each other.

#include "dbCurves.h"
#include "dbImpSweepOptions.h"
#include "frame.h"
#include "geEntities.h"
#include "geIntersect.h"
#include "kelBase.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

namespace {

enum TextId { PathWithoutGeometry = 9329 };

}   // namespace

// --- frames

// The sweep starts at the end that is nearer to the profile.
void VxDbImpSweepOptions::updateAlignStart(const VxDbCurve& path)
{
  VxGePoint3d start, end;
  if (align == VxDbSweepOptions::kAlignSweepEntityToPath || path.getStartPoint(start) || path.getEndPoint(end))
    return;
  const VxGePoint3d base = basePoint();
  alignStart = start == end || end.distanceTo(base) > start.distanceTo(base);
}

ErrorStatus VxDbImpSweepOptions::setPathEntityTransform(const VxDbEntity* path, bool displayErrorMessages)
{
  const VxDbCurve* const curve = VxDbCurve::cast(path);
  if (!curve)
    return refuse(PathWithoutGeometry, displayErrorMessages);
  updateAlignStart(*curve);
  VxGePoint3d point;
  VxGeVector3d along;
  if (startOfPath(*curve, alignStart, point, along))
    return Velt::InvalidInput;
  const Frame profile(sweepEntityTransform), user = Frame::ofUser();
  if (along.isParallelTo(profile.z))
    pathEntityTransform.setCoordSystem(point, profile.x, profile.y, profile.z);
  else
  {
    if (!alignStart)
      along.negate();
    VxGeVector3d x = user.x;
    if (const VxGeVector3d flat = along.orthoProject(user.z).normal(); !flat.isZeroLength())
    {
      x = user.z.crossProduct(flat);
      // At a right angle, rounding errors must not decide.
      if (x.dotProduct(profile.x) < -VxGeContext::gTol.equalVector())
        x.negate();
    }
    pathEntityTransform = Frame(point, x, along).matrix();
  }
  pathEntityTransformSet = true;
  return Velt::Ok;
}

void VxDbImpSweepOptions::transformBy(const VxGeMatrix3d& matrix)
{
  if (sweepEntityTransformSet)
    sweepEntityTransform.preMultBy(matrix);
  if (pathEntityTransformSet)
    pathEntityTransform.preMultBy(matrix);
}

// A profile that was moved onto the path rotates about the start of the path, any other about its base point.
ErrorStatus VxDbImpSweepOptions::turnProfile(VxDbEntity& profile, double angle) const
{
  if (angle == 0 || !pathEntityTransformSet)
    return Velt::Ok;
  const Frame own(sweepEntityTransform), start(pathEntityTransform);
  const bool isAligned = align == VxDbSweepOptions::kAlignSweepEntityToPath;
  const bool isMoved = isAligned || align == VxDbSweepOptions::kTranslateSweepEntityToPath;
  return profile.transformBy(
    VxGeMatrix3d::rotation(angle, isAligned ? start.z : own.z, isMoved ? start.origin : own.origin));
}

void VxDbImpSweepOptions::copyMissingFrames(const VxDbImpSweepOptions& other)
{
  if (!sweepEntityTransformSet)
    setSweepEntityTransform(other.sweepEntityTransform);
  if (pathEntityTransformSet)
    return;
  pathEntityTransform = other.pathEntityTransform;
  pathEntityTransformSet = other.pathEntityTransformSet;
  alignStart = other.alignStart;
  align = other.align;
}

void VxDbImpSweepOptions::dropNeedlessBank(const VxDbEntity& path)
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (twistAngle != 0 || (!path.getPlane(plane, planarity) && planarity != VxDb::kNonPlanar))
    bank = false;
}

// --- moving profile and path to each other

// If path and profile meet several times, returns the point nearest to the start of the path. Points outside the extents of
// the profile do not count.
bool VxDbImpSweepOptions::findMeeting(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& point,
                                      VxGeVector3d& along) const
{
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(&path), profileCurve = curveOf(&profile);
  VxGePoint3d from;
  VxGeVector3d tangent;
  VxDbExtents extents;
  if (!curve || startOfPath(path, alignStart, from, tangent) || profile.getGeomExtents(extents))
    return false;
  VxGePoint3dArray candidates;
  const Frame frame(sweepEntityTransform);
  const VxGeLine3d profileLine(frame.origin, frame.x);
  const bool isStraight = sweepEntityPlanarity == VxDb::kLinear;
  const auto takeEnds = [&](const VxGeEntity3d& where) {
    for (VxGePoint3d end : {VxGePoint3d(), VxGePoint3d()})
      if ((candidates.isEmpty() ? curve->hasStartPoint(end) : curve->hasEndPoint(end)) && where.isOn(end))
        candidates.append(end);
  };
  const auto takeCrossings = [&](const VxGeLine3d& line) {
    const VxGeCurveCurveInt3d crossings(*curve, line);
    for (int i = 0; i < crossings.numIntPoints(); ++i)
      candidates.append(crossings.intPoint(i));
  };
  if (sweepEntityPlanarity == VxDb::kNonPlanar)
  {
    if (profileCurve)
      takeEnds(*profileCurve);
  }
  else if (pathPlanarity == VxDb::kNonPlanar)
    isStraight ? takeEnds(profileLine) : takeEnds(sweepEntityPlane);
  else if (isStraight)
    takeCrossings(profileLine);
  else if (pathPlanarity == VxDb::kPlanar)
  {
    VxGeLine3d line;
    if (!pathPlane.intersectWith(sweepEntityPlane, line))
      return false;
    takeCrossings(line);
  }
  else
  {
    VxGePoint3d start, end, crossing;
    if (curve->hasStartPoint(start) && curve->hasEndPoint(end) &&
        sweepEntityPlane.intersectWith(VxGeLineSeg3d(start, end), crossing))
      candidates.append(crossing);
  }

  const VxGeBoundBlock3d box(extents.minPoint(), extents.maxPoint());
  bool isFound = false;
  for (const VxGePoint3d& candidate : candidates)
    if (box.clamp(candidate) == candidate && (!isFound || candidate.distanceTo(from) < point.distanceTo(from)))
    {
      VxArray<VxGeVector3d> derivatives;
      curve->evalPoint(curve->paramOf(candidate), 1, derivatives);
      along = derivatives.isEmpty() ? VxGeVector3d() : derivatives[0].normal();
      point = candidate;
      isFound = true;
    }
  return isFound;
}

namespace {

// Returns the rotation about the plane's normal that brings one direction as near as possible to another.
VxGeMatrix3d turnInPlane(const VxGePlane& plane, const VxGeVector3d& from, const VxGeVector3d& to,
                         const VxGePoint3d& centre)
{
  const VxGeVector3d normal = plane.normal(), before = from.orthoProject(normal), after = to.orthoProject(normal);
  const bool canTurn = !before.isZeroLength() && !after.isZeroLength();
  return VxGeMatrix3d::rotation(canTurn ? before.angleTo(after, normal) : 0, normal, centre);
}

// Returns the direction in which a flat or straight profile extends sideways from a path in this plane. Otherwise nothing.
std::optional<VxGeVector3d> sidewaysDirection(const VxDbEntity& profile, const VxGePlane& pathPlane)
{
  if (const std::optional<VxGePlane> plane = planeOf(profile))
    return pathPlane.normal().crossProduct(plane->normal());
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(&profile);
  VxGeLine3d line;
  return curve && curve->isLinear(line) ? std::optional(line.direction()) : std::nullopt;
}

// Reverses `side` if it leads away from `to`. At a right angle it stays: rounding errors must not decide.
VxGeVector3d nearerSide(const VxGeVector3d& side, const VxGeVector3d& to)
{
  return side.dotProduct(to) < -VxGeContext::gTol.equalVector() ? -side : side;
}

}   // namespace

ErrorStatus VxDbImpSweepOptions::prepareSweepEntities(VxDbEntity* profile, VxDbEntity* path)
{
  const bool isFirst = !sweepEntityTransformSet;
  if (isFirst)
    if (const ErrorStatus status = setSweepEntityTransform(profile, true))
      return status;
  if (!path)
    return Velt::Ok;
  VxDbCurve* const curve = VxDbCurve::cast(path);
  if (const ErrorStatus status = checkPathCurve(path, true))
    return status;
  updateAlignStart(*curve);
  VxGePoint3d meeting, start;
  VxGeVector3d along, tangent;   // along: zero if the profile is not to be rotated with the path
  if (isFirst)
    settleBasePoint(*profile, *curve, meeting, along);
  if (!pathEntityTransformSet)
    if (const ErrorStatus status = setPathEntityTransform(path, true))
      return status;
  if (align == VxDbSweepOptions::kNoAlignment)
    return Velt::Ok;
  if (const ErrorStatus status = startOfPath(*curve, alignStart, start, tangent))
    return status;
  if (pathPlanarity == VxDb::kNonPlanar || along.isZeroLength())
    return alignWithPath(*profile, *curve, isFirst);

  // The path runs through the profile: slide the profile along it to the start.
  VxGeMatrix3d move = VxGeMatrix3d::translation(meeting - basePoint());
  if (pathPlanarity == VxDb::kPlanar)
  {
    move.preMultBy(turnInPlane(pathPlane, along, tangent, meeting));
    const VxGeVector3d across = pathPlane.normal(), aside = sidewaysDirection(*profile, pathPlane)
                                                              .value_or(across.crossProduct(sweepEntityPlane.normal()));
    if (align != VxDbSweepOptions::kTranslateSweepEntityToPath && curve->isClosed())
      move.preMultBy(turnInPlane(pathPlane, aside, nearerSide(across.crossProduct(along), aside), meeting));
  }
  return profile->transformBy(move.preMultBy(VxGeMatrix3d::translation(start - meeting)));
}

void VxDbImpSweepOptions::settleBasePoint(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& meeting,
                                          VxGeVector3d& along)
{
  VxGePoint3d start;
  VxGeVector3d tangent;
  const bool isStraight = sweepEntityPlanarity == VxDb::kLinear;
  if (isStraight && !startOfPath(path, alignStart, start, tangent))
    if (const Frame line(sweepEntityTransform); line.x.isPerpendicularTo(tangent))
      sweepEntityTransform = Frame(line.origin, line.x, alignStart ? tangent : -tangent).matrix();
  if (!findMeeting(profile, path, meeting, along))
    return;
  if (!basePointSet)
    setBasePoint(meeting);
  const bool isAcross = isStraight
                          ? along.isPerpendicularTo(Frame(sweepEntityTransform).x)
                          : sweepEntityPlanarity == VxDb::kNonPlanar || along.isParallelTo(sweepEntityPlane.normal());
  if (align == VxDbSweepOptions::kAlignSweepEntityToPath && !isAcross)
    along = {};
}

ErrorStatus VxDbImpSweepOptions::alignWithPath(VxDbEntity& profile, VxDbCurve& path, bool isFirst)
{
  const Frame base(sweepEntityTransform), target(pathEntityTransform);
  VxGeMatrix3d move = VxGeMatrix3d::translation(target.origin - base.origin);
  ErrorStatus status = Velt::InvalidInput;
  if (align == VxDbSweepOptions::kAlignSweepEntityToPath)
    return profile.transformBy(
      move.setToAlignCoordSys(base.origin, base.x, base.y, base.z, target.origin, target.x, target.y, target.z));
  if (align == VxDbSweepOptions::kTranslateSweepEntityToPath)
    status = profile.transformBy(move);
  else if (align == VxDbSweepOptions::kTranslatePathToSweepEntity)
  {
    status = path.transformBy(move.inverse());
    pathEntityTransform.preMultBy(move.inverse());
  }
  // On a closed path the profile must be perpendicular to the path, otherwise the sweep would not return to it. A profile that an
  // earlier sweep has already positioned keeps its direction relative to the path.
  VxGePoint3d start;
  VxGeVector3d tangent;
  if (status || !path.isClosed() || pathPlanarity != VxDb::kPlanar || startOfPath(path, alignStart, start, tangent))
    return status;
  if (isFirst && sweepEntityPlanarity != VxDb::kLinear)
    return profile.transformBy(turnInPlane(pathPlane, sweepEntityPlane.normal(), tangent, start));
  const std::optional<VxGeVector3d> aside = sidewaysDirection(profile, pathPlane);
  if (!aside)
    return profile.transformBy(turnInPlane(pathPlane, base.z, target.z, start));
  const VxGeVector3d up = pathPlane.normal(), former = (base.moveTo(target) * *aside).orthoProject(up);
  const bool isNew = isFirst || former.isZeroLength();
  return profile.transformBy(
    turnInPlane(pathPlane, *aside, isNew ? nearerSide(up.crossProduct(tangent), *aside) : former, start));
}
