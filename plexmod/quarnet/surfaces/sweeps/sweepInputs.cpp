#include "sweepInputs.h"

#include "angles.h"
#include "dbCurves.h"
#include "geCurveBase.h"
#include "kelAttribs.h"
#include "naming/dbAssocPersSubentManager.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

namespace {

struct NumberedEdges
{
  NumberedEdges(const VxDbAssocPersSubentManager& manager, const BODY* numberedProfile)
  {
    manager.getProfileEdgesFromProfileBody(numberedProfile, edges, reversed);
  }
  VxArray<EDGE*> edges;
  VxArray<bool> reversed;
};

void appendCopy(const OwnEntity& entity, VxArray<VxDbEntity*>& entities)
{
  if (entity)
    entities.append(entity.copy());
}

// A mirrored arc runs from its end to its start, which a path must not do. So the arc is mirrored again, in its own
// plane: that only restores its direction.
ErrorStatus transformPath(OwnEntity& path, const VxGeMatrix3d& matrix)
{
  const ErrorStatus status = path.transformBy(matrix);
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  const bool isArc = VxDbArc::cast(path.get()) || VxDbEllipse::cast(path.get());
  if (status || matrix.det() > 0 || !isArc || path.get()->getPlane(plane, planarity))
    return status;
  return path.transformBy(VxGeMatrix3d::mirroring(plane));
}

}   // namespace

ErrorStatus SweepInputs::transformBy(const VxGeMatrix3d& matrix)
{
  direction.transformBy(matrix);
  options.transformBy(matrix);
  const ErrorStatus status = profile.transformBy(matrix);
  return status ? status : transformPath(path, matrix);
}

void SweepInputs::profileEntities(VxArray<VxDbEntity*>& entities) const
{
  appendCopy(profile, entities);
  appendCopy(path, entities);
}

void SweepInputs::name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
                       const InputEdgeNumbers& numbers) const
{
  const NumberedEdges numbered(manager, numberedProfile);
  FACE* caps[2] = {};
  VxModeler::VxApp::getSweepBodyEndcapFaces(body, caps);
  const VxArray<UInt32> edgeIds = numbers.profile.ids(numberedProfile);
  if (const KelOwner<BODY> alongPath = path ? numberedProfileOf(path.get()) : nullptr)
    manager.reevaluateSweep(step, body, options.solid, !caps[0] && !caps[1], caps, numbered.edges, numbered.reversed,
                            edgeIds, numbers.path.idsAlong(alongPath.get(), !options.alignStart), alongPath.get());
  else
    manager.reevaluateExtrude(step, body, options.solid, caps, numbered.edges, edgeIds);
}

ErrorStatus RevolveInputs::transformBy(const VxGeMatrix3d& matrix)
{
  axisPoint.transformBy(matrix);
  direction.transformBy(matrix);
  return profile.transformBy(matrix);
}

void RevolveInputs::profileEntities(VxArray<VxDbEntity*>& entities) const
{
  appendCopy(profile, entities);
  if (VxDbLine* const axis = makeRevolveAxisLine(profile.get(), axisPoint, direction))
    entities.append(axis);
}

void RevolveInputs::name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
                         const InputEdgeNumbers& numbers) const
{
  constexpr double kNearlyAll = kFullTurn - 1e-5;
  const NumberedEdges numbered(manager, numberedProfile);
  FACE* caps[2] = {};
  VxModeler::VxApp::getSweepBodyEndcapFaces(body, caps);
  manager.reevaluateRevolve(step, body, options.solid, std::abs(angle) > kNearlyAll, direction, caps, numbered.edges,
                            numbers.profile.ids(numberedProfile));
}

ErrorStatus getSweepPathLength(const VxDbEntity* path, double& length)
{
  length = 0;
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(path);
  VxGeInterval range;
  if (!curve || !curve->getInterval(range))
    return Velt::KernelFailure;
  length = curve->length(range.lowerBound(), range.upperBound());
  return Velt::Ok;
}
