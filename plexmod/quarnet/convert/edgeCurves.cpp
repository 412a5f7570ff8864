#include "edgeCurves.h"

#include "body/dbBody.h"
#include "body/entityFromKernel.h"
#include "dbConvert.h"
#include "dbSpline.h"
#include "entityConversion.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernel/gatewayTopology.h"
#include "kernel/kelOwner.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

ErrorStatus curvesOf(const VxArray<EDGE*>& edges, const VxGePoint3d& planePoint, const VxGeVector3d& normal,
                     std::vector<EntityOwner>& curves)
{
  const VxGePlane plane(planePoint, normal);
  for (EDGE* edge : edges)
  {
    if (!edge || VxModeler::Query::isDegenerate(edge))
      continue;
    EntityOwner curve = entityOf(edge, &normal);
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

// A single elliptic arc is returned as a spline.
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
  constexpr double kNothing = 1e-10;
  curve = nullptr;
  if (VxDbKel::isFaceMultiLoop(face))
    return Velt::NotApplicable;
  VxArray<EDGE*> edges;
  if (std::abs(distance) < kNothing)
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

ErrorStatus explodeWires(KelOwner<BODY> wires, VxArray<VxDbEntity*>& results)
{
  VxDbBody holder;
  if (const ErrorStatus status = holder.setKELBody(wires.get()))
    return status;
  wires.release();
  VxDbVoidPtrArray pieces;
  const ErrorStatus status = holder.explode(pieces);
  for (void* piece : pieces)
    results.append(static_cast<VxDbEntity*>(piece));
  return status || !pieces.isEmpty() ? status : Velt::KernelFailure;
}

ErrorStatus projectOnToBody(const VxDbEntity* curve, BODY* body, const VxGeVector3d& direction,
                            VxArray<VxDbEntity*>& results)
{
  if (!curve || !body)
    return Velt::InvalidInput;
  const KelOwner<ENTITY> wire(vxdbEntity2KelEntity(curve));
  if (!wire || !VxModeler::Query::isEntityBody(wire.get()))
    return Velt::InvalidInput;
  ENTITY* shown = nullptr;
  if (const ErrorStatus status =
        VxModeler::VxApp::projectCurveOnBody(body, static_cast<BODY*>(wire.get()), direction, shown))
    return status;
  KelOwner<ENTITY> made(shown);
  if (!made || !VxModeler::Query::isEntityBody(made.get()))
    return Velt::InvalidInput;
  return explodeWires(KelOwner<BODY>(static_cast<BODY*>(made.release())), results);
}
