// Makes surfaces from other entities.

#include "surfaceFromEntity.h"

#include "bodyKinds.h"
#include "dbConvert.h"
#include "dbFaces.h"
#include "dbImpSurface.h"
#include "dbPlaneSurface.h"
#include "kernel/gatewayGeometry.h"
#include "options/dbSweepOptions.h"
#include "profiles/flatOutline.h"
#include "region/dbRegion.h"
#include "region/regionsFromCurves.h"
#include "sweeps/dbExtrudedSurface.h"

#include <algorithm>

using Velt::ErrorStatus;

bool vxedIsDegeneratePlanarFace(const VxArray<VxGePoint3d>& corners)
{
  VxArray<VxGePoint3d> distinct;
  for (const VxGePoint3d& corner : corners)
    if (std::none_of(distinct.begin(), distinct.end(), [&](const VxGePoint3d& one) { return one.isEqualTo(corner); }))
      distinct.append(corner);
  if (distinct.length() < 3 || distinct.length() > 4)
    return distinct.length() < 3;
  const VxGeVector3d side = distinct[1] - distinct[0];
  return side.isParallelTo(distinct[2] - distinct[0]) && side.isParallelTo(distinct.last() - distinct[0]);
}

namespace {

using SurfaceOwner = std::unique_ptr<VxDbSurface>;

bool isDegenerate(const FlatOutline& outline)
{
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner : outline.corners)
    corners.append(corner);
  return vxedIsDegeneratePlanarFace(corners);
}

ErrorStatus planeSurfaceOf(const VxDbRegion* region, SurfaceOwner& surface)
{
  auto made = std::make_unique<VxDbPlaneSurface>();
  const ErrorStatus status = made->createFromRegion(region);
  if (!status)
    surface = std::move(made);
  return status;
}

ErrorStatus planeSurfaceWithin(const VxDbEntity& border, SurfaceOwner& surface)
{
  RegionOwners regions;
  if (const ErrorStatus status = createRegionsFromCurves({&border}, regions))
    return status;
  return regions.size() == 1 ? planeSurfaceOf(regions.front().get(), surface) : Velt::InvalidInput;
}

// Unites triangles, which must lie in one plane.
ErrorStatus planeSurfaceOf(const std::vector<FlatOutline::Triangle>& triangles, SurfaceOwner& surface)
{
  RegionOwners regions;
  for (const auto& [a, b, c] : triangles)
  {
    const VxDbFace face(a, b, c, c);
    if (const ErrorStatus status = createRegionsFromCurves({&face}, regions))
      return status;
  }
  for (size_t i = 1; i < regions.size(); ++i)
    if (const ErrorStatus status = regions[0]->booleanOper(VxDb::kBoolUnite, regions[i].get()))
      return status;
  return planeSurfaceOf(regions[0].get(), surface);
}

ErrorStatus surfaceOfFace(const VxDbFace& face, SurfaceOwner& surface);

// For a face that is not flat: makes two triangles, divided by the diagonal from the first vertex.
ErrorStatus foldedSurfaceOf(const FlatOutline& outline, SurfaceOwner& surface)
{
  const auto& [a, b, c, d] = outline.corners;
  SurfaceOwner one, other;
  ErrorStatus status = surfaceOfFace(VxDbFace(a, b, c, c), one);
  if (!status)
    status = surfaceOfFace(VxDbFace(c, d, a, a), other);
  VxDbSurface* made = nullptr;
  if (!status)
    status = one->unionWith(other.get(), made);
  if (!status)
    surface = made ? SurfaceOwner(made) : std::move(one);
  return status;
}

// If the outline of a face crosses itself, the face is drawn with a third triangle beside the crossing. So the surface
// gets that, too.
ErrorStatus surfaceOfFace(const VxDbFace& face, SurfaceOwner& surface)
{
  FlatOutline outline;
  getFlatOutline(&face, outline);
  const auto& [a, b, c, d] = outline.corners;
  const VxGeVector3d normal = (b - a).crossProduct(c - b);
  const bool isFlat =
    c.isEqualTo(d) || normal.isZeroLength() || (normal.isPerpendicularTo(d - c) && normal.isPerpendicularTo(a - d));
  if (!isFlat)
    return foldedSurfaceOf(outline, surface);
  if (isDegenerate(outline))
    return Velt::Degenerate;
  FlatOutline::Crossing crossing;
  if (outline.findCrossing(crossing))
    return planeSurfaceOf({crossing.triangles[0], crossing.triangles[1], {d, b, crossing.point}}, surface);
  return planeSurfaceWithin(face, surface);
}

// Returns the thickness of an entity as a vector. Zero if it has none.
VxGeVector3d thicknessOf(const VxDbEntity& entity)
{
  double thickness = 0;
  VxGeVector3d normal;
  const bool isThick = !VxDbPoint::cast(&entity) && !vxdbGetEntityThickness(&entity, thickness, normal) &&
                       std::abs(thickness) > VxDbKel::resabs();
  return isThick ? normal * thickness : VxGeVector3d();
}

ErrorStatus extrudedSurfaceOf(const VxDbEntity& entity, const VxGeVector3d& direction, SurfaceOwner& surface)
{
  auto made = std::make_unique<VxDbExtrudedSurface>();
  VxDbSweepOptions options;
  const ErrorStatus status = made->createExtrudedSurface(const_cast<VxDbEntity*>(&entity), direction, options);
  if (!status)
    surface = std::move(made);
  return status;
}

ErrorStatus surfaceOf(const VxDbEntity& entity, SurfaceOwner& surface)
{
  if (const VxDbSolid* const solid = VxDbSolid::cast(&entity))
  {
    FlatOutline outline;
    FlatOutline::Crossing crossing;
    getFlatOutline(solid, outline);
    if (isDegenerate(outline))
      return Velt::Degenerate;
    if (outline.findCrossing(crossing))
      return planeSurfaceOf({crossing.triangles[0], crossing.triangles[1]}, surface);
  }
  if (const VxGeVector3d direction = thicknessOf(entity); !direction.isZeroLength())
    return extrudedSurfaceOf(entity, direction, surface);
  if (const VxDbFace* const face = VxDbFace::cast(&entity))
    return surfaceOfFace(*face, surface);
  if (const VxDbCurve* const curve = VxDbCurve::cast(&entity))
    return curve->isClosed() && curve->isPlanar() ? planeSurfaceWithin(entity, surface) : Velt::InvalidInput;
  if (VxDbSolid::cast(&entity) || VxDbTrace::cast(&entity))
    return planeSurfaceWithin(entity, surface);
  if (const VxDbRegion* const region = VxDbRegion::cast(&entity))
    return planeSurfaceOf(region, surface);
  const BodyKind kind = bodyKindOf(&entity);
  if (kind != BodyKind::Solid && kind != BodyKind::Body)
    return Velt::Ok;
  KelOwner<BODY> body = VxDbImpModelerGeometry::getImpModelerGeometry(&entity)->copyBody();
  if (!body)
    return Velt::InvalidInput;
  surface = VxDbImpSurface::plainSurfaceOf(std::move(body));
  return Velt::Ok;
}

}   // namespace

ErrorStatus VxDbImpSurface::createFrom(const VxDbEntity* entity, VxDbSurface*& surface)
{
  SurfaceOwner made;
  const ErrorStatus status = entity && entity->isReadEnabled() ? surfaceOf(*entity, made) : Velt::InvalidInput;
  surface = made.release();
  return status;
}
