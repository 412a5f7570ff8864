/*
 * Examines entities that are offered as profiles. The tests for kinks, crossings and a common
 * plane work on geometry curves, which curveOf takes from a single curve and bordersOf from the
 * edges of an area.
 */
#include "profileChecks.h"

#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbCurves.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geUtil.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "profiles/db3dProfileData.h"

using Velt::ErrorStatus;

bool isProfileCurve(const VxDbEntity* entity)
{
  // Rays and xlines are curves too, but they have no limits, so they are ruled out.
  return VxDbCurve::cast(entity) && !VxDbRay::cast(entity) && !VxDbXline::cast(entity);
}

bool isFlat(VxDbEntity* profile)
{
  VxDb3dProfileData data(profile, false);
  // The entity is only borrowed. Without this, the destructor of data could close or delete it.
  data.setIsOwnerOfEntity(false);
  return data.isPlanar();
}

bool isMultiFace(const VxDbEntity* entity)
{
  const BodyKind kind = bodyKindOf(entity);
  if (kind != BodyKind::Region && kind != BodyKind::Surface)
    return false;
  // The faces belong to the locked body, so the guard has to live until they are counted.
  const VxDbKelBodyLockGuard lock(*VxDbImpModelerGeometry::getImpModelerGeometry(entity));
  VxArray<FACE*> faces;
  return lock.body() && !VxModeler::Query::getAllFaces(lock.body(), faces, false) && faces.length() > 1;
}

std::unique_ptr<VxGeCurve3d> curveOf(const VxDbEntity* entity)
{
  VxGeCurve3d* made = nullptr;
  if (const VxDbCurve* const curve = VxDbCurve::cast(entity))
    curve->getGelibCurve(made);
  std::unique_ptr<VxGeCurve3d> owner(made);
  // A curve that is null or invalid gives null, and an invalid one is deleted on return.
  return owner && owner->isValid() ? std::move(owner) : nullptr;
}

std::vector<std::unique_ptr<VxGeCurve3d>> bordersOf(const VxDbEntity& area)
{
  std::vector<std::unique_ptr<VxGeCurve3d>> borders;
  VxDbImpModelerGeometry* const owner = VxDbImpModelerGeometry::getImpModelerGeometry(&area);
  VxArray<int> loopsPerFace, edgesPerLoop, edgesPerFace;
  VxArray<VxDbEntity*> edges;
  if (owner)
    owner->getAllLoopsCurves(loopsPerFace, edgesPerLoop, edgesPerFace, edges);
  for (const VxDbEntity* edge : edges)
  {
    // Each edge is owned here and deleted after its curve is taken. Edges without a valid curve
    // are left out, so there can be fewer borders than edges.
    const std::unique_ptr<const VxDbEntity> made(edge);
    if (auto curve = curveOf(edge))
      borders.push_back(std::move(curve));
  }
  return borders;
}

bool hasKinks(const VxGeCurve3d& curve)
{
  const auto* const spline = dynamic_cast<const VxGeNurbCurve3d*>(&curve);
  VxArray<double> params;
  // Only a NURB curve can give true; other types count as smooth.
  return spline && spline->getParamsOfC1Discontinuity(params) && !params.isEmpty();
}

bool crossesItself(const VxGeCurve3d& curve)
{
  VxGePoint3dArray crossings;
  // A curve with kinks is not examined and gives false.
  return !hasKinks(curve) && VxDbGeUtils::intersectCurveWithSelf(&curve, crossings) > 0;
}

bool fitPlane(const std::vector<std::unique_ptr<VxGeCurve3d>>& curves, VxGePlane& plane)
{
  constexpr int samplesOfEach = 20;
  VxGePoint3dArray points;
  for (const auto& curve : curves)
  {
    // The samples of all curves are pooled, so that three curves with 20 samples each yield one
    // plane for 60 points.
    VxGePoint3dArray samples;
    curve->getSamplePoints(samplesOfEach, samples);
    for (const VxGePoint3d& sample : samples)
      points.append(sample);
  }
  return VxGeUtil::getPlaneFromPoints(points, VxGeContext::gTol.equalPoint(), plane, true);
}

ErrorStatus refuse(int text, bool isShown, ErrorStatus status)
{
  if (isShown)
    aprintf(loadResourceString(text).c_str());
  // Handing the status back lets a caller report and return in one statement.
  return status;
}

VxGePoint3d getAxisPointNearProfile(const VxDbEntity& profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis)
{
  VxDbExtents extents;
  // Without extents, the origin serves as the middle. Extents from (0,0,0) to (4,2,0) have the
  // middle (2,1,0), and an x axis through the origin then gives (2,0,0).
  const VxGePoint3d middle = profile.getGeomExtents(extents)
                               ? VxGePoint3d()
                               : extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2;
  return VxGeLine3d(axisPoint, axis).closestPointTo(middle);
}
