/*
 * Answers queries about faces, edges and vertices, and turns body files and isolines into drawing
 * entities. Most queries are thin wrappers that run one modeler function inside callKernel and
 * pass on its result. File reading and isolines first obtain kernel entities and then send each
 * through convert(), which takes ownership, so those pointers must not be used afterwards.
 */
#include "kernelQueries.h"

#include "body/entityFromKernel.h"
#include "dbCurves.h"
#include "kelAttribs.h"
#include "kelEntities.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernel/gateway.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/kernelCall.h"
#include "namingKel.h"

using Velt::ErrorStatus;
namespace VxApp = VxModeler::VxApp;
using namespace VxModeler::Topo;

namespace {

// Converts a kernel entity, which is consumed even if it has no counterpart in a drawing.
VxDbEntity* convert(ENTITY* kelEntity, bool makeCurves)
{
  VxDbEntity* entity = kelEntity2VxDbEntity3(kelEntity, 0, true, true, nullptr, false, makeCurves);
  // Without a counterpart nothing has taken over the kernel entity, so it is deleted here and
  // callers need only test for null.
  if (!entity)
    VxDbKel::deleteEntity(kelEntity);
  return entity;
}

bool isWhiteOrBlack(const VxCmEntityColor& color)
{
  // Only exact values set as true colours match: 0xFFFFFF does, 0xFEFEFE does not, nor does a
  // colour given by index.
  return color.isByColor() && (color.value() == 0xFFFFFF || color.value() == 0);
}

}   // namespace

ErrorStatus vxdbReadKestrinBodyFile(const VxString& fileName, bool text, VxArray<VxDbEntity*>& entities,
                                    bool makeCurves)
{
  VxArray<ENTITY*> restored;
  if (const ErrorStatus status = VxDbKel::restoreEntities(restored, fileName, text, nullptr, true, true, true, true))
    return status;
  // Cleared only after the file has been restored, so a failed read leaves the caller's list as it
  // was. The old entities are removed from the list, not deleted.
  entities.removeAll();
  for (ENTITY* kelEntity : restored)
  {
    if (!kelEntity)
      continue;
    VxCmEntityColor color;
    const bool colored = VxModeler::Attrib::getEntityColorFromModelerAttribute(kelEntity, color);
    if (colored)
    {
      if (isWhiteOrBlack(color))
        color = VxCmEntityColor::fromIndex(7);
      // Must come before convert(), which consumes the kernel entity. The same colour is set on
      // the drawing entity below, so that both agree.
      VxDbKel::setColor(kelEntity, color, true);
    }
    VxDbEntity* entity = convert(kelEntity, makeCurves);
    if (!entity)
      continue;
    if (colored)
      entity->setColor(color, true, nullptr);
    entities.append(entity);
  }
  return Velt::Ok;
}

bool vxdbGetLastRestoredBodyFileScaleInfo(double& scale)
{
  return callKernel([&] { return VxModeler::getLastRestoredBodyFileScaleInfo(scale); });
}

bool vxdbIsPlanarFace(FACE* face, VxGePlane& plane)
{
  return callKernel([&] { return VxKelFace(face).getPlane(plane); });
}

ErrorStatus vxdbGetFaceIsoline(FACE* face, bool alongU, double param, VxArray<VxDbCurve*>& curves)
{
  if (!face)
    return Velt::InvalidInput;
  VxArray<void*> edges;
  const ErrorStatus status =
    alongU ? VxDbKel::getIsoCurvesAtU(face, param, edges) : VxDbKel::getIsoCurvesAtV(face, param, edges);
  if (status)
    return status;
  // Each edge is converted with curves requested, whatever the outcome of the others. Results are
  // added to `curves`, which is not emptied first.
  for (void* edge : edges)
  {
    VxDbEntity* entity = convert(static_cast<ENTITY*>(edge), true);
    if (VxDbCurve* curve = vxrxCast<VxDbCurve>(entity))
      curves.append(curve);
    else
      delete entity;
  }
  return Velt::Ok;
}

ErrorStatus vxdbCreateCurveOnSurface(FACE* face, const VxArray<VxGePoint2d>& points, VxDbCurve*& curve)
{
  return callKernel([&] { return VxApp::createCurveOnSurface(face, points, curve); });
}

ErrorStatus vxdbGetEdgePointDistance(EDGE* edge, const VxGePoint3d& point, VxGePoint3d& closest, double& param,
                                     double& distance)
{
  return statusOf(callKernel([&] {
    // The order matters: distance() fills `closest`, and paramOf() then finds the parameter of
    // that very point. If the first fails, the second is not run. The combined bool becomes a
    // status through statusOf.
    return VxKelEdge(edge).distance(point, distance, closest) && VxKelEdge(edge).paramOf(closest, param, 0.0);
  }));
}

ErrorStatus vxdbGetEdgeEndPoints(EDGE* edge, FACE* face, VxGePoint3d& start, VxGePoint3d& end,
                                 VxGeVector3d& startTangent, VxGeVector3d& endTangent, bool& reversed, bool& closed)
{
  return callKernel(
    [&] { return VxApp::getEdgeEndPoints(edge, face, start, end, startTangent, endTangent, reversed, closed); });
}

ErrorStatus vxdbGetParamOnAdjSurf(double param, const VxGePoint3d& point, EDGE* edge, FACE* face, EDGE* otherEdge,
                                  FACE* otherFace, double& u, double& v)
{
  // The modeler function requires this output, but it is not passed on to the caller.
  bool onEdge = false;
  return callKernel(
    [&] { return VxApp::getParamOnAdjSurf(param, point, edge, face, otherEdge, otherFace, u, v, onEdge); });
}

bool vxdbIsSameSurfaceOrientation(EDGE* edge, FACE* face, EDGE* otherEdge, FACE* otherFace)
{
  return callKernel([&] { return VxApp::isSameSurfaceOrientation(edge, face, otherEdge, otherFace); });
}

ErrorStatus vxdbGetAllVertexFaces(VERTEX* vertex, VxArray<FACE*>& faces, bool append)
{
  // With `append` set, faces are added behind those already in the list, without a test for
  // duplicates, so calls for several vertices can share one list.
  if (!append)
    faces.removeAll();
  // The kernel function fills a standard vector, so its faces are copied over to the host's array
  // type. They still belong to their body.
  std::vector<FACE*> around;
  bool enclosed = false;
  callKernel([&] { PersSubentNaming::KELInterface::getAllVertexFaces(vertex, around, enclosed); });
  for (FACE* face : around)
    faces.append(face);
  return Velt::Ok;
}
