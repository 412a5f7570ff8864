// Where profile and path of a sweep stand, how they are brought together, and how the options are filed.

#include "dbConvert.h"
#include "dbCurves.h"
#include "dbFields.h"
#include "dbImpSweepOptions.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geIntersect.h"
#include "kelBase.h"
#include "profileChecks.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

enum TextId { NoFrame = 9327, PathWithoutGeometry = 9329 };

struct Frame
{
  explicit Frame(const VxGeMatrix3d& matrix) { matrix.getCoordSystem(origin, x, y, z); }

  VxGePoint3d origin;
  VxGeVector3d x, y, z;
};

Frame userFrame()
{
  // The inverse leads from user to world coordinates, so its axes are the user's axes as seen in
  // the world.
  return Frame(getWcsToUcsMatrix().inverse());
}

// The user's axis that stands most upright on a direction; on a tie the first.
VxGeVector3d uprightOn(const VxGeVector3d& direction)
{
  const Frame user = userFrame();
  const VxGeVector3d axes[] = {user.z, user.x, user.y};
  // An axis at right angles within tolerance wins at once. Otherwise the smallest cosine does: for
  // (0.6, 0.48, 0.64) in world axes, z gives 0.64, x 0.6 and y 0.48, so y is taken.
  for (const VxGeVector3d& axis : axes)
    if (axis.isPerpendicularTo(direction))
      return axis;
  return *std::min_element(std::begin(axes), std::end(axes), [&](const VxGeVector3d& a, const VxGeVector3d& b) {
    return std::abs(a.dotProduct(direction)) < std::abs(b.dotProduct(direction));
  });
}

// Where the sweep begins, and which way the path runs there.
ErrorStatus startOf(const VxDbCurve& path, bool atStart, VxGePoint3d& point, VxGeVector3d& tangent)
{
  double param = 0;
  ErrorStatus status = atStart ? path.getStartParam(param) : path.getEndParam(param);
  if (!status)
    status = atStart ? path.getStartPoint(point) : path.getEndPoint(point);
  // The derivative follows the rising parameter, so at the end of the path it points out of it;
  // setPathEntityTransform turns it round there.
  if (!status)
    status = path.getFirstDeriv(param, tangent);
  tangent.normalize();
  return status || !tangent.isZeroLength() ? status : Velt::InvalidInput;
}

}   // namespace

// --- frames

void VxDbImpSweepOptions::setBasePoint(const VxGePoint3d& point)
{
  basePointSet = true;
  sweepEntityTransform.setTranslation(point.asVector());
}

ErrorStatus VxDbImpSweepOptions::setSweepEntityTransform(const VxDbEntity* profile, bool displayErrorMessages)
{
  SweepProfileShape shape;
  if (checkSweepCurve(profile, shape, displayErrorMessages))
    return refuse(NoFrame, displayErrorMessages);
  VxGeVector3d x, normal = shape.normal;
  if (shape.planarity == VxDb::kLinear)
  {
    x = shape.normal;
    // The part of the upright axis that is square to the profile. With x = (1, 0, 0) and upright
    // (0, 0, 1) the products give (0, -1, 0) and then (0, 0, 1).
    normal = x.crossProduct(uprightOn(x)).crossProduct(x).normal();
  }
  else
  {
    const Frame user = userFrame();
    x = shape.planarity == VxDb::kPlanar && normal.isParallelTo(user.z) ? user.x.normal() : normal.perpVector();
  }
  // A base point that was set earlier is kept in the matrix's translation and must be read before
  // the matrix is overwritten.
  const VxGePoint3d origin = basePointSet ? Frame(sweepEntityTransform).origin : shape.point;
  sweepEntityTransform.setCoordSystem(origin, x, normal.crossProduct(x), normal);
  sweepEntityTransformSet = true;
  sweepEntityPlanarity = shape.planarity;
  sweepEntityPlane.set(shape.point, normal);
  return Velt::Ok;
}

// The sweep starts at the end that is nearer to the profile.
void VxDbImpSweepOptions::updateAlignStart(const VxDbCurve& path)
{
  VxGePoint3d start, end;
  // When the profile is to be aligned to the path, alignStart stays as it was set.
  if (align == VxDbSweepOptions::kAlignSweepEntityToPath || path.getStartPoint(start) || path.getEndPoint(end))
    return;
  const VxGePoint3d base = Frame(sweepEntityTransform).origin;
  // Distances of 2 to the start and 5 to the end choose the start; equal ones choose the end,
  // unless both ends coincide.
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
  if (startOf(*curve, alignStart, point, along))
    return Velt::InvalidInput;
  const Frame profile(sweepEntityTransform), user = userFrame();
  // Parallel counts either way. The path then takes over the profile's axes, so aligning the two
  // frames moves the profile without turning it.
  if (along.isParallelTo(profile.z))
    pathEntityTransform.setCoordSystem(point, profile.x, profile.y, profile.z);
  else
  {
    if (!alignStart)
      along.negate();
    VxGeVector3d x = user.x;
    // Here x lies level in the user's xy plane, square to the path and on the side of the
    // profile's x, so that the profile is not flipped. Along (1, 0, 0) gives (0, 1, 0) in world
    // axes, or (0, -1, 0) if the profile's x points that way. A path straight up has no level part
    // and keeps the user's x.
    if (const VxGeVector3d flat = along.orthoProject(user.z).normal(); !flat.isZeroLength())
    {
      x = user.z.crossProduct(flat);
      if (x.dotProduct(profile.x) < 0)
        x.negate();
    }
    pathEntityTransform.setCoordSystem(point, x, along.crossProduct(x), along);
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

// --- brought together

// Of several meetings the one nearest to the start counts. One beside the profile is none.
bool VxDbImpSweepOptions::findMeeting(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& point,
                                      VxGeVector3d& along) const
{
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(&path), profileCurve = curveOf(&profile);
  VxGePoint3d from;
  VxGeVector3d tangent;
  VxDbExtents extents;
  if (!curve || startOf(path, alignStart, from, tangent) || profile.getGeomExtents(extents))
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
  // The line has no ends, so crossings beside the profile turn up too; the box test below drops
  // those outside its extents.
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
    // The segment between the ends stands for the straight path, so a plane that lies beyond them
    // gives no meeting.
    VxGePoint3d start, end, crossing;
    if (curve->hasStartPoint(start) && curve->hasEndPoint(end) &&
        sweepEntityPlane.intersectWith(VxGeLineSeg3d(start, end), crossing))
      candidates.append(crossing);
  }

  // Clamping leaves a point unchanged just when it is inside. With a box from (0, 0, 0) to (4, 2,
  // 0), the point (5, 1, 0) becomes (4, 1, 0) and is dropped.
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

ErrorStatus VxDbImpSweepOptions::prepareSweepEntities(VxDbEntity* profile, VxDbEntity* path)
{
  // Read before the frame is set. On later calls no meeting is sought, and the stored frames place
  // the entities.
  const bool isFirst = !sweepEntityTransformSet;
  if (isFirst)
    if (const ErrorStatus status = setSweepEntityTransform(profile, true))
      return status;
  if (!path)
    return Velt::Ok;
  VxDbCurve* const curve = VxDbCurve::cast(path);
  // Must come before the search for a meeting, which needs the planarity and plane of the path. It
  // also refuses what is not a curve, so the pointer can be used from here on.
  if (const ErrorStatus status = checkPathCurve(path, true))
    return status;
  // The search measures from the chosen end, so that is settled first; setPathEntityTransform
  // settles it again, as the meeting may have moved the base point.
  updateAlignStart(*curve);

  VxGePoint3d meeting;
  VxGeVector3d along;   // zero where there is nothing to turn by
  if (isFirst && findMeeting(*profile, *curve, meeting, along))
  {
    if (!basePointSet)
      setBasePoint(meeting);
    const bool isAcross = sweepEntityPlanarity == VxDb::kLinear
                            ? along.isPerpendicularTo(Frame(sweepEntityTransform).x)
                            : sweepEntityPlanarity == VxDb::kNonPlanar || along.isParallelTo(sweepEntityPlane.normal());
    // A profile that the path does not cross squarely has to be turned by its frame; without a
    // direction the sliding below is skipped.
    if (align == VxDbSweepOptions::kAlignSweepEntityToPath && !isAcross)
      along = {};
  }
  if (!pathEntityTransformSet)
    if (const ErrorStatus status = setPathEntityTransform(path, true))
      return status;
  // The frames are recorded by now, but neither entity is moved.
  if (align == VxDbSweepOptions::kNoAlignment)
    return Velt::Ok;

  VxGePoint3d start;
  VxGeVector3d tangent;
  if (const ErrorStatus status = startOf(*curve, alignStart, start, tangent))
    return status;
  const Frame base(sweepEntityTransform), target(pathEntityTransform);
  // Measures the angle about the plane's normal, which gives it a sign. Needs a planar path, since
  // checkPathCurve sets pathPlane for no other.
  const auto turnInPathPlane = [&](const VxGeVector3d& from, const VxGeVector3d& to, const VxGePoint3d& centre) {
    const VxGeVector3d normal = pathPlane.normal();
    return VxGeMatrix3d::rotation(from.angleTo(to, normal), normal, centre);
  };

  // A profile through which the path runs slides along it to the start.
  if (pathPlanarity != VxDb::kNonPlanar && !along.isZeroLength())
  {
    // Each step is multiplied in front and so acts after the earlier ones: base point to meeting,
    // turn about the meeting, then meeting to start.
    VxGeMatrix3d move = VxGeMatrix3d::translation(meeting - base.origin);
    if (pathPlanarity == VxDb::kPlanar)
    {
      move.preMultBy(turnInPathPlane(along, tangent, meeting));
      const VxGeVector3d normal = sweepEntityPlane.normal();
      const bool isOpposite = std::abs(normal.angleTo(along) - M_PI) < VxModeler::Query::resabs();
      // This turn shares axis and centre with the one before, so they add up. With along at 30
      // degrees in the path plane, the tangent at 90 and the normal at 10, they turn by 60 and 20,
      // and the normal ends at 90, along the tangent.
      if (align != VxDbSweepOptions::kTranslateSweepEntityToPath && curve->isClosed() && !isOpposite)
        move.preMultBy(turnInPathPlane(normal, along, meeting));
    }
    return profile->transformBy(move.preMultBy(VxGeMatrix3d::translation(start - meeting)));
  }

  ErrorStatus status = Velt::Ok;
  VxGeMatrix3d move = VxGeMatrix3d::translation(target.origin - base.origin);
  if (align == VxDbSweepOptions::kAlignSweepEntityToPath)
    return profile->transformBy(
      move.setToAlignCoordSys(base.origin, base.x, base.y, base.z, target.origin, target.x, target.y, target.z));
  if (align == VxDbSweepOptions::kTranslateSweepEntityToPath)
    status = profile->transformBy(move);
  else if (align == VxDbSweepOptions::kTranslatePathToSweepEntity)
    status = path->transformBy(move.inverse());
  else
    return Velt::InvalidInput;
  // On a closed path the profile must stand upright, or the sweep would not come back to it.
  if (!status && curve->isClosed() && pathPlanarity == VxDb::kPlanar && !startOf(*curve, alignStart, start, tangent))
    status = profile->transformBy(turnInPathPlane(sweepEntityPlane.normal(), tangent, start));
  return status;
}

// --- filing

namespace {

// Says so in the owner's extended data.
bool isSavedWithMiter(const VxDbObject& owner)
{
  const std::unique_ptr<resbuf, void (*)(resbuf*)> data(owner.xData(L"VELT"), [](resbuf* chain) { vxutRelRb(chain); });
  for (const resbuf* item = data.get(); item; item = item->next)
    if (const VxString* const text = item->get<VxString>(); text && *text == L"VxDbSavedByObjectVersion")
      return true;
  return false;
}

}   // namespace

// The oldest records know only whether the profile is aligned. Releases before 27 have no treatment of corners, unless a
// later one has saved for them.
void VxDbImpSweepOptions::listFields(VxDbFields& fields, const VxDbObject& owner)
{
  constexpr int firstRelease = 26, releaseWithMiter = 27, revisionWithAlign = 12;
  int release = 0, revision = 0;
  if (VxDbDwgFiler* const filer = fields.dwgFiler())
    filer->dwgVersion(release, revision);
  // Applies to reading alone, since writing uses the newer form. Release 26 with revision 11 holds
  // a flag in place of the alignment, with revision 12 the number itself.
  const bool isOldest = fields.isReading() && release == firstRelease && revision < revisionWithAlign;
  const bool isTagged = fields.dxfFiler() != nullptr;
  const auto listFrames = [&] {
    fields.value(46, sweepEntityTransform);
    fields.value(47, pathEntityTransform);
  };
  // The same list reads and writes. Values without tags are told apart by their place, so a change
  // of order or condition here shifts all that follow.
  fields.value(42, draftAngle);
  fields.value(43, startDraftDist);
  fields.value(44, endDraftDist);
  fields.value(45, twistAngle);
  fields.value(48, scaleFactor);
  fields.value(49, alignAngle);
  if (isTagged)
    listFrames();
  fields.value(290, solid);
  if (isOldest)
  {
    bool isAligned = false;
    fields.value(291, isAligned);
    align = isAligned ? VxDbSweepOptions::kAlignSweepEntityToPath : VxDbSweepOptions::kTranslateSweepEntityToPath;
  }
  else
    fields.valueAs<Int16>(70, align);
  // Without tags, the condition must come out the same in writing and reading, or the fields after
  // it slip. When it fails, miterOption keeps its value.
  if (isTagged || release >= releaseWithMiter || isSavedWithMiter(owner))
    fields.valueAs<Int16>(71, miterOption);
  fields.value(292, alignStart);
  fields.value(293, bank);
  fields.value(294, basePointSet);
  // The oldest records lack this vector, so it stays as it was; tagged ones have it after 296.
  if (!isTagged && !isOldest)
    fields.value(11, twistRefVec);
  fields.value(295, sweepEntityTransformSet);
  fields.value(296, pathEntityTransformSet);
  if (isTagged)
    fields.value(11, twistRefVec);
  else
    listFrames();
}
