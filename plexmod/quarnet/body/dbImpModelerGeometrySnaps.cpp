// Snap points and grip points of bodies, and their bounding boxes.

#include "dbImpModelerGeometry.h"

#include "bodyKinds.h"
#include "dbConvert.h"
#include "dbSpline.h"
#include "entityFromKernel.h"
#include "geEntities.h"
#include "giMarker.h"
#include "grips/gripView.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>

using Velt::ErrorStatus;
using VxModeler::Topo::VxKelEdge;
using VxModeler::Topo::VxKelFace;

namespace {

enum SnapMode { End = 1, Middle = 2, Center = 3, Quadrant = 5, Perpendicular = 8, Tangent = 9, Nearest = 10 };

bool hasTightExtents = false;

// Returns the point of a straight edge that is nearest to the line of sight through the picked point. If the edge is
// seen end on, its start.
VxGePoint3d nearestToSight(const VxGePoint3d& start, const VxGePoint3d& end, const VxGePoint3d& pick,
                           const VxGeVector3d& sight)
{
  constexpr double kNothing = 1e-7;
  const VxGeVector3d seen = (end - start).orthoProject(sight);
  if (seen.length() <= kNothing)
    return start;
  const double place = (pick - start).orthoProject(sight).dotProduct(seen) / seen.lengthSqrd();
  return start + (end - start) * std::clamp(place, 0.0, 1.0);
}

// Appends the snap points of a straight edge. Its ends are given as they are shown: a block may be stretched, which
// changes the angles.
void snapToLine(const VxGePoint3d& start, const VxGePoint3d& end, int mode, const VxGePoint3d& pick,
                const VxGePoint3d& last, const VxGeVector3d& sight, VxGePoint3dArray& points)
{
  switch (mode)
  {
  case End:
    points.append(start);
    points.append(end);
    break;
  case Middle: points.append(start + (end - start) * 0.5); break;
  case Perpendicular: points.append(VxGeLine3d(start, end).closestPointTo(last)); break;
  case Nearest: points.append(nearestToSight(start, end, pick, sight)); break;
  default: break;
  }
}

// Returns a line, arc or circle that coincides with the spline. Null if there is none.
std::unique_ptr<VxGeCurve3d> straightOrRound(const VxGeCurve3d& spline)
{
  constexpr int kStepsOfSpan = 12;
  constexpr double kFarAway = 1000;   // largest radius: users do not look for the centre of an almost straight edge
  const VxGeTol samePlace(1e-7);
  VxArray<double> knots;
  spline.getSpans(knots);
  if (knots.isEmpty())
    return nullptr;
  const int steps = kStepsOfSpan * knots.length();
  const auto pointAt = [&](int step) {
    return spline.evalPoint(knots.first() + (knots.last() - knots.first()) * step / steps);
  };
  const VxGePoint3d start = pointAt(0), third = pointAt(steps / 3), end = spline.evalPoint(knots.last());
  VxGeLine3d line;
  if (spline.isLinear(line, samePlace))
    return std::make_unique<VxGeLineSeg3d>(start, end);

  const bool isClosed = start.isEqualTo(end, samePlace);
  VxGeCircArc3d arc;
  if (!arc.set(start, third, isClosed ? pointAt(2 * steps / 3) : end) ||
      arc.radius() > kFarAway * start.distanceTo(third))
    return nullptr;
  if (isClosed)
    arc = VxGeCircArc3d(arc.center(), arc.normal(), arc.radius());
  for (int step = 1; step < steps; ++step)   // most splines deviate at the first point
    if (!arc.isOn(pointAt(step), samePlace))
      return nullptr;
  return std::make_unique<VxGeCircArc3d>(arc);
}

// Returns a straight or circular spline as line, arc or circle, otherwise null. Lofts and sweeps have such splines as
// edges, and users want to snap to their middles and centres.
std::unique_ptr<VxDbEntity> plainCurveOf(const VxDbEntity& curve)
{
  VxGeCurve3d* geometry = nullptr;
  if (!VxDbSpline::cast(&curve) || static_cast<const VxDbCurve&>(curve).getGelibCurve(geometry))
    return nullptr;
  const std::unique_ptr<VxGeCurve3d> spline(geometry), plain = straightOrRound(*spline);
  VxDbCurve* made = nullptr;
  if (plain)
    vxdbConvertGelibCurveToVxDbCurve(plain.get(), made);
  return std::unique_ptr<VxDbEntity>(made);
}

}   // namespace

bool vxdbIsEnabledTightExtents()
{
  return hasTightExtents;
}
void vxdbSetEnableTightExtents(bool on)
{
  hasTightExtents = on;
}

ErrorStatus VxDbImpModelerGeometry::getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick,
                                                   const VxGePoint3d& last, const VxGeMatrix3d& view,
                                                   VxGePoint3dArray& points, VxArray<int>& geomIds,
                                                   const VxGeMatrix3d& insertion)
{
  const int modes[] = {End, Middle, Center, Quadrant, Perpendicular, Tangent, Nearest};
  const int type = SolidGsMarker::gsMarkerType(marker);
  const bool isOurs = bodyKindOf(self()) == BodyKind::Solid || SolidGsMarker::primitiveIndexFromGsMarker(marker) == 0;
  if (std::find(std::begin(modes), std::end(modes), mode) == std::end(modes) || !isOurs || isNull() ||
      (type != SolidGsMarker::kFace && type != SolidGsMarker::kEdge))
    return Velt::Ok;

  int count = 0;
  VxDbFullSubentPath* found = nullptr;
  const ErrorStatus status = getSubentPathsAtGsMarker(type, marker, pick, view, count, found, 0, nullptr);
  const std::unique_ptr<VxDbFullSubentPath[]> paths(found);
  if (status || count != 1)
    return status;
  const VxDbKelBodyLockGuard lock(*this);
  ENTITY* const part = internalSubentPtr(paths[0].subentId());
  if (!part)
    return Velt::KernelFailure;

  // `insertion` transforms from the entity's space to that of the points.
  VxGePoint3dArray own;
  if (type == SolidGsMarker::kFace)
  {
    const VxKelFace face(part);
    VxGePoint3d center;
    if (mode == Center && face.getSnapCenter(center))
      own.append(center);
    if (mode == End)
      for (const VxGePoint3d& tip : face.getApexes())
        own.append(tip);
  }
  else if (VxModeler::Query::isEntityLine(part))
    snapToLine(insertion * VxKelEdge(part).getStartPoint(), insertion * VxKelEdge(part).getEndPoint(), mode, pick, last,
               sightThrough(pick, view), points);
  else if (VxModeler::Query::isDegenerate(part))
  {
    if (mode == End || mode == Nearest)
      own.append(VxKelEdge(part).getStartPoint());
  }
  else
  {
    const std::unique_ptr<VxDbEntity> curve = entityOf(part);
    const int before = points.length();
    const auto snapTo = [&](const VxDbEntity& one) {
      return one.getOsnapPoints(mode, 0, pick, last, view, points, geomIds, insertion);
    };
    if (const ErrorStatus status = curve ? snapTo(*curve) : Velt::KernelFailure; status || points.length() > before)
      return status;
    const std::unique_ptr<VxDbEntity> plain = plainCurveOf(*curve);
    return plain ? snapTo(*plain) : Velt::Ok;
  }
  for (const VxGePoint3d& point : own)
    points.append(insertion * point);
  return Velt::Ok;
}

ErrorStatus VxDbImpModelerGeometry::getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>&)
{
  const VxDbKelBodyLockGuard lock(*this);
  return lock.body() ? VxModeler::VxApp::getGripPoints(lock.body(), points, snapModes) : Velt::InvalidInput;
}

ErrorStatus VxDbImpModelerGeometry::geomExtents(VxDbExtents& extents)
{
  if (!m_extents)
  {
    const VxDbKelBodyLockGuard lock(*this);
    if (!lock.body())
      return Velt::Ok;
    VxDbExtents own;
    if (VxDbKel::getBodyExtents(lock.body(), own, false, hasTightExtents))
      return Velt::KernelFailure;
    m_extents = own;
  }
  extents = *m_extents;
  return Velt::Ok;
}
