#include "edgeCurves.h"

#include "dbConvert.h"
#include "dbHatch.h"
#include "dbOpen.h"
#include "dbSpline.h"
#include "entityConversion.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"
#include "kernel/kelOwner.h"
#include "region/dbRegion.h"
#include "surfaces/dbPlaneSurface.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

using EntityOwner = std::unique_ptr<VxDbEntity>;

ErrorStatus curvesOf(const VxArray<EDGE*>& edges, const VxGePoint3d& planePoint, const VxGeVector3d& normal,
                     std::vector<EntityOwner>& curves)
{
  const VxGePlane plane(planePoint, normal);
  for (EDGE* edge : edges)
  {
    if (!edge || VxModeler::Query::isDegenerate(edge))
      continue;
    EntityOwner curve(kelEntity2VxDbEntity3(edge, 0, false, false, &normal, false, true));
    if (!curve)
      return Velt::KernelFailure;
    if (VxDbArc* const arc = VxDbArc::cast(curve.get()))
    {
      arc->setNormal(normal);
      arc->setCenter(arc->center().project(plane, normal));
    }
    curves.push_back(std::move(curve));
  }
  return Velt::Ok;
}

std::vector<EntityOwner> owned(const VxArray<void*>& entities)
{
  std::vector<EntityOwner> all;
  for (void* entity : entities)
    all.emplace_back(static_cast<VxDbEntity*>(entity));
  return all;
}

}   // namespace

ErrorStatus vxdbiConvertKelEdgesToDbCurves(const VxArray<EDGE*>& edges, const VxGePoint3d& planePoint,
                                           const VxGeVector3d& normal, VxArray<VxDbEntity*>& curves)
{
  std::vector<EntityOwner> made;
  const ErrorStatus status = curvesOf(edges, planePoint, normal, made);
  for (size_t i = 0; i < made.size() && !status; ++i)
    curves.append(made[i].release());
  return status;
}

// An ellipse becomes a spline.
ErrorStatus vxdbiExtractAndJoinEdges(VxArray<EDGE*> edges, const VxGePoint3d& planePoint, const VxGeVector3d& normal,
                                     VxDbEntity*& curve)
{
  curve = nullptr;
  std::vector<EntityOwner> pieces;
  if (const ErrorStatus status = curvesOf(edges, planePoint, normal, pieces))
    return status;
  if (pieces.empty())
    return Velt::KernelFailure;
  if (pieces.size() > 1)
  {
    VxArray<VxDbEntity*> all;
    for (const EntityOwner& piece : pieces)
      all.append(piece.get());
    return vxdbJoinEntities(all, curve);
  }
  if (!VxDbEllipse::cast(pieces[0].get()))
  {
    curve = pieces[0].release();
    return Velt::Ok;
  }
  VxDbSpline* spline = nullptr;
  const ErrorStatus status = vxdbConvertEntityToSpline(pieces[0].get(), spline);
  curve = spline;
  return status;
}

ErrorStatus vxdbiOffsetFaceEdges(FACE* face, double distance, bool flip, const VxGePoint3d& planePoint,
                                 const VxGeVector3d& normal, VxDbKel::GapClosureType gaps, VxDbEntity*& curve)
{
  constexpr double nothing = 1e-10;
  curve = nullptr;
  if (VxDbKel::isFaceMultiLoop(face))
    return Velt::NotApplicable;
  VxArray<EDGE*> edges;
  if (std::abs(distance) < nothing)
  {
    VxDbKel::getAllFaceEdges(face, edges, false);
    return vxdbiExtractAndJoinEdges(edges, planePoint, normal, curve);
  }
  ENTITY* made = nullptr;
  const ErrorStatus status = VxDbKel::offsetFaceEdges(face, flip ? -distance : distance, gaps, made);
  if (!made)
    return status ? status : Velt::KernelFailure;
  const KelOwner<ENTITY> wire(made);
  if (status)
    return status;
  if (const ErrorStatus listed = VxDbKel::getAllEdges(static_cast<BODY*>(made), edges, false))
    return listed;
  return vxdbiExtractAndJoinEdges(edges, planePoint, normal, curve);
}

ErrorStatus vxdbiCreateOffsetEdgesEntity(FACE* face, const VxGePoint3d&, const VxGePoint3d&, double distance, bool flip,
                                         VxDbKel::GapClosureType gaps, VxDbEntity*& curve)
{
  curve = nullptr;
  VxGePoint3d point;
  VxGeVector3d normal;
  if (!face || !VxModeler::Topo::VxKelFace(face).isPlanar(&point, &normal))
    return Velt::InvalidInput;
  return vxdbiOffsetFaceEdges(face, distance, flip, point, normal, gaps, curve);
}

// --- around hatches

ErrorStatus vxdbiMakePlanarSurfaceFromHatchOuterBoundary(const VxDbObjectId& id, VxDbPlaneSurface*& surface)
{
  surface = nullptr;
  const VxDbObjectPointer<VxDbHatch> hatch(id);
  if (!hatch)
    return hatch.status();
  VxArray<void*> curves, regions;
  const ErrorStatus exploded = VxDbHatchUtil::explodeHatchLoop(hatch.object(), 0, curves);
  const std::vector<EntityOwner> border = owned(curves);
  if (exploded)
    return exploded;
  const ErrorStatus bounded = VxDbRegion::createFromCurves(curves, regions);
  const std::vector<EntityOwner> areas = owned(regions);
  if (bounded || areas.empty())
    return bounded;
  auto made = std::make_unique<VxDbPlaneSurface>();
  const ErrorStatus status = made->createFromRegion(VxDbRegion::cast(areas[0].get()));
  if (!status)
    surface = made.release();
  return status;
}

ErrorStatus vxdbiMakeOffsetEdgesEntityFromHatchBoundary(const VxDbObjectId& hatch, double width, VxDbEntity*& first,
                                                        VxDbEntity*& second)
{
  first = second = nullptr;
  VxDbPlaneSurface* made = nullptr;
  if (const ErrorStatus status = vxdbiMakePlanarSurfaceFromHatchOuterBoundary(hatch, made))
    return status;
  if (!made)
    return Velt::InvalidInput;
  const std::unique_ptr<VxDbPlaneSurface> surface(made);
  VxArray<FACE*> faces;
  VxDbKel::getAllFaces(surface->getLockedKELBody(), faces, false);
  const auto offset = [&](bool flip, VxDbEntity*& curve) {
    return vxdbiCreateOffsetEdgesEntity(faces[0], {}, {}, width / 2, flip, VxDbKel::GapClosureType::extended, curve);
  };
  ErrorStatus status = faces.isEmpty() ? Velt::Ok : offset(true, second);
  if (!status && !faces.isEmpty() && (status = offset(false, first)))
  {
    delete second;
    second = nullptr;
  }
  surface->unlockKELBody();
  return status;
}
