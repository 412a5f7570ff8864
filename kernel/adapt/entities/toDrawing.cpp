// Edges and vertices as new entities of the drawing.
#include "kelEntities.h"

#include "guarded.h"
#include "kelTopo.h"
#include "shape/wires.h"
#include "surf/hostCurves.h"
#include "tree/topology.h"

#include "dbConvert.h"

#include <TopoDS.hxx>

using namespace kel;

namespace VxModeler {

// Converts a vertex, an edge, or a body that consists of a single edge or vertex.
ES KelUtils::kelToDbEntity(const ENTITY* entity, VxDbEntity*& result, const VxGeVector3d* normal, bool, bool)
{
  result = nullptr;
  if (!bodyOf(entity))
    return Velt::InvalidInput;
  // Points are settled first, because the test below lets only edges through.
  if (VxGePoint3d point; Query::isEntityPoint(entity, point))
  {
    result = new VxDbPoint(point);
    return Velt::Ok;
  }
  const Body* body = asBody(entity);
  // An edge is accepted whatever body it belongs to. A body must have no faces and exactly one
  // edge, so a wire of two edges is UnsupportedKind.
  if (!asEdge(entity) && !(body && body->faces.empty() && body->edges.size() == 1))
    return Velt::UnsupportedKind;
  const HostCurve geometry =
    guarded("kelToDbEntity", HostCurve(), [&] { return hostCurveForDrawing(shapeOf(entity)); });
  if (!geometry)
    return Velt::KernelFailure;
  // The converter fills a pointer to a curve, for which `result`, a pointer to the base class,
  // cannot be passed directly.
  VxDbCurve* curve = nullptr;
  const ES status = vxdbConvertGelibCurveToVxDbCurve(geometry.get(), curve, normal);
  result = curve;
  return status;
}

ES VxApp::createCurveOnSurface(const FACE* face, const VxArray<VxGePoint2d>& places, VxDbCurve*& curve)
{
  curve = nullptr;
  const TopoDS_Shape shape = shapeOf(face);
  if (shape.IsNull())
    return Velt::InvalidInput;
  std::vector<gp_Pnt2d> path;
  for (const VxGePoint2d& place : places)
    path.emplace_back(place.x, place.y);
  // A null edge and a failure in the engine both leave the geometry empty, and both are reported
  // as InvalidInput below.
  const HostCurve geometry = guarded("createCurveOnSurface", HostCurve(), [&] {
    const TopoDS_Edge edge = edgeOnFace(TopoDS::Face(shape), path);
    return edge.IsNull() ? HostCurve() : hostCurveOf(edge);
  });
  return geometry ? vxdbConvertGelibCurveToVxDbCurve(geometry.get(), curve) : Velt::InvalidInput;
}

}   // namespace VxModeler
