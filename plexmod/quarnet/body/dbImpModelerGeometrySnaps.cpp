// Points of a body that a user can snap to or drag, and the box around it.

#include "dbImpModelerGeometry.h"

#include "bodyKinds.h"
#include "entityFromKernel.h"
#include "giMarker.h"
#include "grips/gripView.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>

using Velt::ErrorStatus;
using VxModeler::Topo::VxKelEdge;

namespace {

enum SnapMode { End = 1, Middle = 2, Center = 3, Quadrant = 5, Perpendicular = 8, Tangent = 9, Nearest = 10 };

bool hasTightExtents = false;

// An edge seen end on shows its start.
VxGePoint3d nearestToSight(const VxGePoint3d& start, const VxGePoint3d& end, const VxGePoint3d& pick,
                           const VxGeVector3d& sight)
{
  constexpr double nothing = 1e-7;
  const VxGeVector3d seen = (end - start).orthoProject(sight);
  if (seen.length() <= nothing)
    return start;
  const double place = (pick - start).orthoProject(sight).dotProduct(seen) / seen.lengthSqrd();
  return start + (end - start) * std::clamp(place, 0.0, 1.0);
}

void snapToLine(const VxKelEdge& edge, int mode, const VxGePoint3d& pick, const VxGePoint3d& last,
                const VxGeVector3d& sight, VxGePoint3dArray& points)
{
  const VxGePoint3d start = edge.getStartPoint(), end = edge.getEndPoint();
  VxGePoint3d foot;
  double t = 0;
  switch (mode)
  {
  case End:
    points.append(start);
    points.append(end);
    break;
  case Middle: points.append(start + (end - start) * 0.5); break;
  case Perpendicular:
    if (edge.getPerpPoint(last, foot, t))
      points.append(foot);
    break;
  case Nearest: points.append(nearestToSight(start, end, pick, sight)); break;
  default: break;
  }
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

  // The insertion leads from the entity's space to that of the points.
  const VxGeMatrix3d back = insertion.inverse();
  VxGePoint3dArray own;
  if (type == SolidGsMarker::kFace)
  {
    VxGePoint3d center;
    if (mode == Center && VxModeler::Topo::VxKelFace(part).getSnapCenter(center))
      own.append(center);
  }
  else if (VxModeler::Query::isEntityLine(part))
    snapToLine(VxKelEdge(part), mode, back * pick, back * last, back * sightThrough(pick, view), own);
  else if (VxModeler::Query::isDegenerate(part))
  {
    if (mode == End || mode == Nearest)
      own.append(VxKelEdge(part).getStartPoint());
  }
  else
  {
    const std::unique_ptr<VxDbEntity> curve = entityOf(part);
    return curve ? curve->getOsnapPoints(mode, 0, pick, last, view, points, geomIds, insertion) : Velt::KernelFailure;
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
