/*
 * Answers questions about the shape of profiles, paths and axes. Checks that need exact geometry
 * first turn the entity into a geometric curve with curveOf(), while others ask the entity for its
 * plane or extents. Library calls that return a status give zero for success, hence the negated
 * calls. Temporary entities and curves are held by a unique_ptr while they are examined.
 */
#include "profileChecks.h"

#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "db3dProfileData.h"
#include "dbCurves.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geUtil.h"
#include "hostHelpers.h"
#include "kelTopo.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;

bool isProfileCurve(const VxDbEntity* entity)
{
  return VxDbCurve::cast(entity) && !VxDbRay::cast(entity) && !VxDbXline::cast(entity);
}

bool isFlat(VxDbEntity* profile)
{
  VxDb3dProfileData data(profile, false);
  // The data wraps the caller's entity without copying it, and would delete it on destruction if
  // it remained the owner.
  data.setIsOwnerOfEntity(false);
  return data.isPlanar();
}

bool isMultiFace(const VxDbEntity* entity)
{
  const BodyKind kind = bodyKindOf(entity);
  // This has to come first, as the geometry pointer is dereferenced below without a test.
  if (kind != BodyKind::Region && kind != BodyKind::Surface)
    return false;
  const VxDbKelBodyLockGuard lock(*VxDbImpModelerGeometry::getImpModelerGeometry(entity));
  VxArray<FACE*> faces;
  return lock.body() && !VxModeler::Query::getAllFaces(lock.body(), faces, false) && faces.length() > 1;
}

std::optional<VxGePlane> planeOf(const VxDbEntity& entity)
{
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  return !entity.getPlane(plane, planarity) && planarity == VxDb::kPlanar ? std::optional(plane) : std::nullopt;
}

std::unique_ptr<VxGeCurve3d> curveOf(const VxDbEntity* entity)
{
  VxGeCurve3d* made = nullptr;
  if (const VxDbCurve* const curve = VxDbCurve::cast(entity))
    curve->getGelibCurve(made);
  // getGelibCurve() makes a new curve, which is owned from here on, so an invalid one is deleted
  // on return.
  std::unique_ptr<VxGeCurve3d> owner(made);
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
    // The edges are new entities, and each is deleted at the end of its pass. An edge without a
    // valid curve adds nothing, so there can be fewer borders than edges.
    const std::unique_ptr<const VxDbEntity> made(edge);
    if (auto curve = curveOf(edge))
      borders.push_back(std::move(curve));
  }
  return borders;
}

// Takes over the entities: afterwards the caller owns those in `curves`, and the pointers to the
// others in `entities` are dangling.
void keepCurves(const VxArray<VxDbEntity*>& entities, VxArray<VxDbCurve*>& curves)
{
  for (VxDbEntity* const entity : entities)
    if (VxDbCurve* const curve = VxDbCurve::cast(entity))
      curves.append(curve);
    else
      delete entity;
}

bool hasSegmentAlong(const VxDbEntity& profile, const VxGeVector3d& direction)
{
  const std::unique_ptr<VxGeCurve3d> curve = curveOf(&profile);
  VxArray<VxGeCurve3d*> pieces;
  if (curve)
    curve->explode(pieces);
  const std::vector<std::unique_ptr<VxGeCurve3d>> owners(pieces.begin(), pieces.end());
  return std::any_of(owners.begin(), owners.end(), [&](const auto& piece) {
    VxGeLine3d line;
    return piece->isLinear(line) && line.direction().isParallelTo(direction);
  });
}

bool hasKinks(const VxGeCurve3d& curve)
{
  const auto* const spline = dynamic_cast<const VxGeNurbCurve3d*>(&curve);
  VxArray<double> params;
  return spline && spline->getParamsOfC1Discontinuity(params) && !params.isEmpty();
}

bool crossesItself(const VxGeCurve3d& curve)
{
  VxGePoint3dArray crossings;
  return !hasKinks(curve) && VxDbGeUtils::intersectCurveWithSelf(&curve, crossings) > 0;
}

bool fitPlane(const std::vector<std::unique_ptr<VxGeCurve3d>>& curves, VxGePlane& plane)
{
  // The same number is requested for each curve whatever its length, so a short edge weighs as
  // much as a long one. Four edges give about 80 points.
  constexpr int kSamplesOfEach = 20;
  VxGePoint3dArray points;
  for (const auto& curve : curves)
  {
    VxGePoint3dArray samples;
    curve->getSamplePoints(kSamplesOfEach, samples);
    for (const VxGePoint3d& sample : samples)
      points.append(sample);
  }
  return VxGeUtil::getPlaneFromPoints(points, VxGeContext::gTol.equalPoint(), plane, true);
}

ErrorStatus refuse(int text, bool isShown, ErrorStatus status)
{
  if (isShown)
    printText(text);
  return status;
}

ErrorStatus startOfPath(const VxDbCurve& path, bool atStart, VxGePoint3d& point, VxGeVector3d& tangent)
{
  double param = 0;
  ErrorStatus status = atStart ? path.getStartParam(param) : path.getEndParam(param);
  if (!status)
    status = atStart ? path.getStartPoint(point) : path.getEndPoint(point);
  if (!status)
    status = path.getFirstDeriv(param, tangent);
  // The tangent points the way the parameter rises, at the end of the path as well as at its
  // start.
  tangent.normalize();
  if (status || !tangent.isZeroLength())
    return status;
  // If control points of a spline coincide at its end, the first derivative is zero there. The next one that is not
  // gives the direction.
  constexpr int kHighest = 3;
  VxArray<VxGeVector3d> derivatives;
  if (const std::unique_ptr<VxGeCurve3d> curve = curveOf(&path))
    curve->evalPoint(param, kHighest, derivatives);
  // Index 0 is the first derivative, known to be zero, so index i holds derivative i + 1. Shortly
  // before the end, at a parameter distance h, the first derivative is about -h times the second,
  // so the second is turned round there to point along the path. The third comes with h * h / 2
  // and keeps its sign.
  for (int i = 1; i < derivatives.length() && tangent.isZeroLength(); ++i)
    tangent = (derivatives[i] * (atStart || i % 2 == 0 ? 1 : -1)).normal();
  return tangent.isZeroLength() ? Velt::InvalidInput : Velt::Ok;
}

VxGePoint3d getAxisPointNearProfile(const VxDbEntity& profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis)
{
  VxDbExtents extents;
  // If the extents cannot be read, the origin stands in for the middle. Extents from (0, 0, 0) to
  // (4, 2, 0) give (2, 1, 0).
  const VxGePoint3d middle = profile.getGeomExtents(extents)
                               ? VxGePoint3d()
                               : extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2;
  return VxGeLine3d(axisPoint, axis).closestPointTo(middle);
}

VxDbLine* makeRevolveAxisLine(const VxDbEntity* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis)
{
  constexpr double kBeyond = 0.25;   // as a part of the span
  VxDbExtents extents;
  const VxGeVector3d along = axis.normal();
  if (!profile || along.isZeroLength() || profile->getGeomExtents(extents))
    return nullptr;
  const VxGePoint3d corners[] = {extents.minPoint(), extents.maxPoint()};
  double first = HUGE_VAL, last = -HUGE_VAL;
  for (int i = 0; i < 8; ++i)
  {
    // The bits of i choose the minimum or maximum of x, y and z: 5 is binary 101 and gives maximum
    // x, minimum y, maximum z. All eight corners are needed, as a slanted axis can have its
    // extremes at any of them.
    const VxGePoint3d corner(corners[i & 1].x, corners[i >> 1 & 1].y, corners[i >> 2].z);
    const double place = (corner - axisPoint).dotProduct(along);
    first = std::min(first, place);
    last = std::max(last, place);
  }
  if (!(last - first > VxGeContext::gTol.equalPoint()))
    return nullptr;
  // A profile from 2 to 10 along the axis gives 0.25 * 8 = 2, so the line runs from 0 to 12.
  const double more = kBeyond * (last - first);
  return new VxDbLine(axisPoint + along * (first - more), axisPoint + along * (last + more));
}
