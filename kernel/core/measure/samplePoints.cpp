// Exported functions that return characteristic points: grips, control points, a point inside a face.
#include "geBase.h"
#include "geOcct.h"
#include "guarded.h"
#include "guardedReads.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "nearest.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "shape/splineSurfaces.h"
#include "tree/topology.h"

#include "../shape/facePatch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <GeomConvert.hxx>
#include <Geom_BezierSurface.hxx>
#include <TopoDS.hxx>

using namespace kel;

namespace VxModeler {
namespace {

// Returns the point in the middle of the face's parameter range. If it lies outside the loops, returns some point well
// inside.
std::optional<gp_Pnt> pointOn(const TopoDS_Face& face)
{
  const FacePatch patch(face);
  // For a full cylinder of height 10 with v from 0, this is u = pi, v = 5.
  const gp_Pnt2d middle((patch.uFirst() + patch.uLast()) / 2, (patch.vFirst() + patch.vLast()) / 2);
  // The middle is tried first because it needs just one test. In a flat ring it falls into the
  // hole, and the search for an inner point follows.
  if (patch.contains(middle))
    return patch.surface().Value(middle.X(), middle.Y());
  const std::optional<FacePoint> inner = innerPoint(face);
  return inner ? std::optional<gp_Pnt>(inner->point) : std::nullopt;
}

// Returns the surface of a spline face, converted to one that is not periodic. Null for other faces.
Handle(Geom_BSplineSurface) splineOf(const TopoDS_Face& face)
{
  // Bezier surfaces are never periodic, so the converted surface needs no clamping. The cast gives
  // null for every other kind of surface.
  if (const auto patch = Handle(Geom_BezierSurface)::DownCast(BRep_Tool::Surface(face)); !patch.IsNull())
    return GeomConvert::SurfaceToBSplineSurface(patch);
  const Handle(Geom_BSplineSurface) spline = splineSurfaceOf(face);
  // The null check must stay in front of `clamped`, as faces that are not splines arrive here too.
  return spline.IsNull() ? spline : clamped(spline);
}

template<class F>
Velt::ErrorStatus splinePoints(const char* operation, const FACE* entity, VxArray<VxGePoint3d>& points, F&& collect)
{
  const Face* face = asFace(entity);
  if (!face)
    return Velt::InvalidInput;
  const auto found = guardedOptional<std::vector<gp_Pnt>>(operation, [&] {
    std::vector<gp_Pnt> all;
    // A face without a spline surface is no error here: the list stays empty, and the caller gets
    // `NothingToOffer`.
    if (const Handle(Geom_BSplineSurface) spline = splineOf(face->shape); !spline.IsNull())
      collect(*spline, all);
    return all;
  });
  if (!found)
    return Velt::KernelFailure;
  // The old contents are removed only once the engine has succeeded, so they survive a
  // `KernelFailure` but not a `NothingToOffer`.
  points.removeAll();
  for (const gp_Pnt& point : *found)
    points.append(fromGp(point));
  return points.isEmpty() ? Velt::NothingToOffer : Velt::Ok;
}

}   // namespace

bool Geom::getFaceHelpPoint(const BODY* entity, VxGePoint3d& point, FACE*& found)
{
  // The first face that yields a point is taken. A face for which the search fails is skipped, and
  // the outputs are set only on success.
  if (const Body* body = asBody(entity))
    for (Face* face : body->faces)
      if (const auto inner = guardedOptional<gp_Pnt>("getFaceHelpPoint", [&] { return pointOn(face->shape); }))
      {
        point = fromGp(*inner);
        found = face;
        return true;
      }
  return false;
}

bool Geom::distance(const ENTITY& entity, const VxGePoint3d& point, double& distance, VxGePoint3d& closest)
{
  const TopoDS_Shape shape = shapeOf(&entity);
  const auto place = guardedOptional<ShapePlace>("distance", [&] {
    // A solid also contains the points inside it, so there its face is not enough.
    const std::vector<TopoDS_Shape> faces = entitiesOf(shape, TopAbs_FACE);
    // Shape types are numbered from compound through solid and shell to vertex, so the comparison
    // admits shells and faces but no solids or compounds. A ball has a single face, yet its centre
    // must be treated as part of the solid.
    return faces.size() == 1 && shape.ShapeType() > TopAbs_SOLID
             ? nearestOnFace(FacePatch(TopoDS::Face(faces.front())), toGp(point))
             : nearestOn(shape, toGp(point));
  });
  if (!place)
    return false;
  distance = place->distance;
  closest = fromGp(place->point);
  return true;
}

namespace VxApp {

ES surfaceGetParamRange(const FACE* entity, VxGeInterval& u, VxGeInterval& v)
{
  const Face* face = asFace(entity);
  if (!face)
    return Velt::InvalidInput;
  const auto range =
    guardedOptional<std::array<double, 4>>("surfaceGetParamRange", [&] { return FacePatch(face->shape).range(); });
  if (!range)
    return Velt::KernelFailure;
  // The four values are first u, last u, first v and last v.
  u = VxGeInterval((*range)[0], (*range)[1]);
  v = VxGeInterval((*range)[2], (*range)[3]);
  return Velt::Ok;
}

ES getSamplePointAboutEntity(const ENTITY* entity, VxGePoint3d& point)
{
  if (const Vertex* vertex = asVertex(entity))
    point = fromGp(BRep_Tool::Pnt(vertex->shape));
  else if (asEdge(entity))
    point = Topo::VxKelEdge(entity).getMidPoint();
  else if (const Face* face = asFace(entity))
  {
    const auto inner = guardedOptional<gp_Pnt>("getSamplePointAboutEntity", [&] { return pointOn(face->shape); });
    if (!inner)
      return Velt::KernelFailure;
    point = fromGp(*inner);
  }
  else if (const Body* body = asBody(entity))
  {
    // The function requires a place for the face, but only the point is used here.
    FACE* face;
    if (Geom::getFaceHelpPoint(body, point, face))
      return Velt::Ok;
    // A body without a usable face point is represented by its first edge, or by its first vertex
    // if it has no edges.
    const ENTITY* part = !body->edges.empty()      ? static_cast<ENTITY*>(body->edges[0])
                         : !body->vertices.empty() ? body->vertices[0]
                                                   : nullptr;
    // The recursion ends after one step, because `part` is never a body.
    return getSamplePointAboutEntity(part, point);
  }
  else
    return Velt::InvalidInput;
  return Velt::Ok;
}

ES getGripPoints(const BODY* entity, VxArray<VxGePoint3d>& points, VxArray<int>& snapModes)
{
  constexpr int kEnd = 1, kCentre = 3;
  const Body* body = asBody(entity);
  if (!body)
    return Velt::InvalidInput;
  // Points and modes are appended in pairs, so equal indices belong together. A point that is
  // already there keeps its first mode. Vertices are added first, so a centre that coincides with
  // a vertex stays an end point.
  const auto add = [&](const VxGePoint3d& point, int mode) {
    for (const VxGePoint3d& there : points)
      if (there == point)
        return;
    points.append(point);
    snapModes.append(mode);
  };
  for (const Vertex* vertex : body->vertices)
    add(fromGp(BRep_Tool::Pnt(vertex->shape)), kEnd);
  // Only circles and their arcs have a centre here. Several arcs around the same centre add it
  // once.
  for (const Edge* edge : body->edges)
    if (const auto centre =
          readQuickly<std::optional<gp_Pnt>>(edge, "getGripPoints", [](const BRepAdaptor_Curve& curve) {
            return curve.GetType() == GeomAbs_Circle ? std::optional<gp_Pnt>(curve.Circle().Location()) : std::nullopt;
          }))
      add(fromGp(*centre), kCentre);
  // Faces are asked for centres only if no edges exist.
  if (body->edges.empty())
    for (const Face* face : body->faces)
      if (VxGePoint3d centre; Topo::VxKelFace(face).getSnapCenter(centre))
        add(centre, kCentre);
  return Velt::Ok;
}

ES getSurfaceControlPoints(const FACE* face, VxArray<VxGePoint3d>& points)
{
  return splinePoints("getSurfaceControlPoints", face, points, [](const Geom_BSplineSurface& spline, auto& all) {
    // Poles are numbered from 1, and v runs fastest: 4 by 3 poles give 12 points in the order
    // (1,1), (1,2), (1,3), (2,1). Poles generally lie off the surface.
    for (int i = 1; i <= spline.NbUPoles(); ++i)
      for (int j = 1; j <= spline.NbVPoles(); ++j)
        all.push_back(spline.Pole(i, j));
  });
}

ES getNURBSKnotPoints(const FACE* face, VxArray<VxGePoint3d>& points)
{
  return splinePoints("getNURBSKnotPoints", face, points, [](const Geom_BSplineSurface& spline, auto& all) {
    // These indices enclose the range in which the surface is defined. Each distinct knot counts
    // once, whatever its multiplicity, so 3 knots in u and 2 in v give 6 points, all on the
    // surface.
    for (int i = spline.FirstUKnotIndex(); i <= spline.LastUKnotIndex(); ++i)
      for (int j = spline.FirstVKnotIndex(); j <= spline.LastVKnotIndex(); ++j)
        all.push_back(spline.Value(spline.UKnot(i), spline.VKnot(j)));
  });
}

}   // namespace VxApp
}   // namespace VxModeler
