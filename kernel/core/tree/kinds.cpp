// Exported functions that tell what kind of object an entity is, by its place in a body and by its geometry.
#include "geOcct.h"
#include "kelBase.h"
#include "kelTopo.h"
#include "topology.h"

#include "../guarded.h"
#include "../planar.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepGProp.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GProp_GProps.hxx>

#include <algorithm>

using namespace kel;

namespace VxModeler::Query {
namespace {

// Returns an edge, or the only edge of a body without faces. Null for all others.
const Edge* curveOf(const ENTITY* entity)
{
  const Body* body = asBody(entity);
  if (!body)
    return asEdge(entity);
  return body->faces.empty() && body->edges.size() == 1 ? body->edges.front() : nullptr;
}

// Returns the type of an edge's curve; GeomAbs_OtherCurve also without an edge.
GeomAbs_CurveType kindOf(const Edge* edge)
{
  const auto kind = [&] { return BRepAdaptor_Curve(edge->shape).GetType(); };
  // A null edge never reaches the adaptor, so callers may pass on the result of `curveOf`
  // unchecked.
  return edge ? guarded("curve kind", GeomAbs_OtherCurve, kind, Guard::exceptions) : GeomAbs_OtherCurve;
}

// Gives a face itself or the faces of a sheet body. For solids, edges and null the list is empty.
std::vector<TopoDS_Face> facesOf(const ENTITY* entity)
{
  std::vector<TopoDS_Face> faces;
  if (const Face* face = asFace(entity))
    faces.push_back(face->shape);
  else if (const Body* body = asBody(entity); body && Topo::VxKelBody(body).isSheetBody())
    for (const Face* face : body->faces)
      faces.push_back(face->shape);
  return faces;
}

}   // namespace

bool isEntityBody(const ENTITY* entity)
{
  return asBody(entity);
}
bool isEntityFace(const ENTITY* entity)
{
  return asFace(entity);
}
bool isEntityEdge(const ENTITY* entity)
{
  return asEdge(entity);
}

bool isEntityLine(const ENTITY* entity)
{
  return kindOf(curveOf(entity)) == GeomAbs_Line;
}

bool isEntityCircle(const ENTITY* entity)
{
  const Edge* edge = curveOf(entity);
  // A kind of GeomAbs_Circle implies that the edge is not null, so it can be dereferenced. The
  // ends are compared as vertex nodes, not by position.
  return kindOf(edge) == GeomAbs_Circle && edge->start == edge->end;
}

// Complements `isEntityCircle`: a circular edge satisfies exactly one of the two.
bool isEntityArc(const ENTITY* entity)
{
  const Edge* edge = curveOf(entity);
  return kindOf(edge) == GeomAbs_Circle && edge->start != edge->end;
}

bool isEntityEllipse(const ENTITY* entity)
{
  return kindOf(curveOf(entity)) == GeomAbs_Ellipse;
}

bool isEntitySpline(const ENTITY* entity)
{
  const Edge* edge = curveOf(entity);
  const GeomAbs_CurveType kind = kindOf(edge);
  // Whatever is not a line, circle or ellipse counts, so a parabola does too. The edge is tested
  // because `kindOf` gives GeomAbs_OtherCurve for null as well.
  return edge && kind != GeomAbs_Line && kind != GeomAbs_Circle && kind != GeomAbs_Ellipse;
}

// Accepts a vertex, or a body that consists of a single vertex and nothing else. `point` is
// written only when the result is true.
bool isEntityPoint(const ENTITY* entity, VxGePoint3d& point)
{
  const Vertex* vertex = asVertex(entity);
  if (const Body* body = asBody(entity))
    vertex = body->edges.empty() && body->faces.empty() && body->vertices.size() == 1 ? body->vertices[0] : nullptr;
  if (vertex)
    point = fromGp(BRep_Tool::Pnt(vertex->shape));
  return vertex;
}

bool isWireBody(const BODY* body, bool)
{
  return Topo::VxKelBody(body).isWireBody();
}

bool isEntityRegion(const ENTITY* entity)
{
  const std::vector<TopoDS_Face> faces = facesOf(entity);
  return guarded("isEntityRegion", false, [&] { return commonPlane(faces).has_value(); });
}

bool coplanarRegions(const BODY* one, const BODY* other)
{
  std::vector<TopoDS_Face> faces = facesOf(one);
  const std::vector<TopoDS_Face> more = facesOf(other);
  // Without this test, the faces of one argument alone would decide when the other has none.
  if (faces.empty() || more.empty())
    return false;
  // All faces are tested as one set, so two flat sheets on parallel planes fail.
  faces.insert(faces.end(), more.begin(), more.end());
  return guarded("coplanarRegions", false, [&] { return commonPlane(faces).has_value(); });
}

// Edges are judged by length and faces by area; an error during either measurement counts as
// degenerate. Bodies, vertices and null give false.
bool isDegenerate(const ENTITY* entity, bool)
{
  if (const Edge* edge = asEdge(entity))
    return guarded("isDegenerate", true, [&] {
      if (BRep_Tool::Degenerated(edge->shape))
        return true;
      const BRepAdaptor_Curve curve(edge->shape);
      const double first = curve.FirstParameter(), last = curve.LastParameter();
      // The start is compared with the middle, not the end, because a closed edge ends where it
      // starts. On a circle of radius 5 the middle is 10 away, which settles it without measuring.
      // The length is needed for curves such as a figure eight, whose middle may fall on the
      // start.
      return curve.Value(first).Distance(curve.Value((first + last) / 2)) < resabs() &&
             GCPnts_AbscissaPoint::Length(curve, resabs()) < resabs();
    });
  if (const Face* face = asFace(entity))
    return guarded("isDegenerate", true, [&] {
      GProp_GProps area;
      BRepGProp::SurfaceProperties(face->shape, area);
      // The limit for an area is the square of the length tolerance: a tolerance of 0.001 would
      // give 0.000001.
      return std::abs(area.Mass()) < resabs() * resabs();
    });
  return false;
}

bool isManifoldEntity(const ENTITY* entity)
{
  // Counts uses, not faces: a seam that one face uses twice has two, and an edge where three
  // sheets meet has three and fails. A body without edges passes.
  const auto manifold = [](const Edge* edge) { return edge->uses.size() <= 2; };
  if (const Body* body = asBody(entity))
    return std::all_of(body->edges.begin(), body->edges.end(), manifold);
  const Edge* edge = asEdge(entity);
  return edge ? manifold(edge) : asFace(entity) != nullptr;
}

bool hasRotation(const BODY*)
{
  return false;
}

}   // namespace VxModeler::Query
