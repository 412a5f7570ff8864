// Exported functions on edges: smooth chains, edges on a plane, intersections, and how edges are used by the faces
// beside them.
#include "geIntersect.h"
#include "geOcct.h"
#include "gePlane.h"
#include "geUtil.h"
#include "guarded.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "nearest.h"
#include "spans.h"
#include "tree/topology.h"

#include "../shape/facePatch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>

#include <algorithm>
#include <deque>
#include <memory>

using namespace kel;

namespace VxModeler {
namespace {

constexpr double kOneLine = 0.01;   // largest angle between edges of a smooth chain, in radians

// The curve of an edge as a curve of the host; null if the entity is no edge. Its parameter is proportional to that of
// the edge.
struct EdgeCurve
{
  std::unique_ptr<VxGeCurve3d> curve;
  double first = 0, last = 0;

  EdgeCurve(const char* operation, const EDGE* entity)
  {
    if (const Edge* edge = asEdge(entity))
      curve.reset(guarded(operation, static_cast<VxGeCurve3d*>(nullptr), [&] {
        const Handle(Geom_Curve) shape = BRep_Tool::Curve(edge->shape, first, last);
        return fromGeom(shape, first, last);
      }));
  }
  double paramOf(double t) const
  {
    VxGeInterval range;
    curve->getInterval(range);
    return first + (last - first) * (t - range.lowerBound()) / range.length();
  }
};

int addCommonPoints(const EdgeCurve& one, const VxGeCurve3d* other, const EdgeCurve* otherEdge, CurveIntxnPtList& list,
                    double tolerance)
{
  if (!one.curve || !other)
    return 0;
  const VxGeTol closeness(std::max(tolerance, Query::resabs()));
  const VxGeCurveCurveInt3d common(*one.curve, *other, VxGeVector3d::kIdentity, closeness);
  for (int i = 0; i < common.numIntPoints(); ++i)
  {
    const VxGePoint3d point = common.intPoint(i);
    double t1 = 0, t2 = 0;
    common.getIntParams(i, t1, t2);
    list.addPoint(point.x, point.y, point.z, one.paramOf(t1), otherEdge ? otherEdge->paramOf(t2) : t2, 0, 0,
                  common.isTangential(i));
  }
  return common.numIntPoints();
}

// Returns the tangent of an edge at one of its vertices, pointing out of the edge.
VxGeVector3d leaving(const Edge* edge, const Vertex* at)
{
  const Topo::VxKelEdge view(edge);
  return at == edge->end ? view.getEndTangent() : -view.getStartTangent();
}

bool share(const Edge* one, const Edge* other)
{
  for (const Coedge* a : one->uses)
    for (const Coedge* b : other->uses)
      if (a->loop ? b->loop && a->loop->face == b->loop->face : a->wire == b->wire)
        return true;
  return false;
}

// Returns the edge that continues this one most smoothly beyond the vertex. Null if no edge that shares a face or a
// wire with it does so within kOneLine.
Edge* next(const Edge* edge, const Vertex* at)
{
  const VxGeVector3d direction = leaving(edge, at);
  Edge* best = nullptr;
  double smallest = kOneLine;
  for (Edge* other : at->edges)
  {
    if (other == edge || !share(edge, other))
      continue;
    const double angle = direction.angleTo(-leaving(other, at));
    if (angle <= smallest)
    {
      smallest = angle;
      best = other;
    }
  }
  return best;
}

// Returns the tangent of an edge at the place nearest to a point, in the direction of the face's loop. Nothing if the
// edge does not bound the face.
std::optional<gp_Vec> course(const Edge& edge, const Face& face, const gp_Pnt& near)
{
  for (const Coedge* use : edge.uses)
    if (use->loop && use->loop->face == &face)
    {
      const BRepAdaptor_Curve curve(edge.shape);
      const gp_Vec tangent = curve.DN(nearestOn(curve, near).t, 1);
      return use->reversed ? -tangent : tangent;
    }
  return {};
}

}   // namespace

int Geom::intersectEdgeEdge(const EDGE& one, const EDGE& other, CurveIntxnPtList& list, double tolerance)
{
  const EdgeCurve second("intersectEdgeEdge", &other);
  return addCommonPoints(EdgeCurve("intersectEdgeEdge", &one), second.curve.get(), &second, list, tolerance);
}

int Geom::intersectEdgeCurve(const EDGE* edge, const VxGeCurve3d& curve, CurveIntxnPtList& list, double tolerance)
{
  return addCommonPoints(EdgeCurve("intersectEdgeCurve", edge), &curve, nullptr, list, tolerance);
}

void Geom::getBodyEdgesOnPlane(const BODY* entity, const VxGePlane* plane, VxArray<EDGE*>& edges)
{
  edges.removeAll();
  const Body* body = asBody(entity);
  if (!body || !plane)
    return;
  const gp_Pnt origin = toGp(plane->pointOnPlane());
  const gp_Vec normal = toGp(plane->normal());
  for (Edge* edge : body->edges)
    if (guarded("getBodyEdgesOnPlane", false, [&] {
          const BRepAdaptor_Curve curve(edge->shape);
          const std::vector<double> params = sampleParams(curve, 12);
          return std::all_of(params.begin(), params.end(), [&](double param) {
            return std::abs(gp_Vec(origin, curve.Value(param)).Dot(normal)) <= Query::resabs();
          });
        }))
      edges.append(edge);
}

namespace VxApp {

ES getSmoothEdgeChain(const EDGE* entity, VxArray<EDGE*>& chain)
{
  Edge* start = asEdge(entity);
  chain.removeAll();
  if (!start)
    return Velt::InvalidInput;
  std::deque<Edge*> edges{start};
  const auto follow = [&](bool forward) {
    Edge* edge = start;
    const Vertex* at = forward ? start->end : start->start;
    while (at)
    {
      edge = next(edge, at);
      if (!edge || std::find(edges.begin(), edges.end(), edge) != edges.end())
        return;
      forward ? edges.push_back(edge) : edges.push_front(edge);
      at = at == edge->end ? edge->start : edge->end;
    }
  };
  follow(true);
  follow(false);
  for (Edge* edge : edges)
    chain.append(edge);
  return Velt::Ok;
}

ES getEdgeEndPoints(const EDGE* entity, const FACE* face, VxGePoint3d& start, VxGePoint3d& end,
                    VxGeVector3d& startTangent, VxGeVector3d& endTangent, bool& reversed, bool& closed)
{
  const Topo::VxKelEdge edge(entity);
  const Topo::VxKelCoedge use = edge.getCoedge(Topo::VxKelFace(face));
  if (!asEdge(entity) || !asFace(face) || use.isNull())
    return Velt::InvalidInput;
  reversed = use.isReversed();
  start = reversed ? edge.getEndPoint() : edge.getStartPoint();
  end = reversed ? edge.getStartPoint() : edge.getEndPoint();
  startTangent = reversed ? -edge.getEndTangent() : edge.getStartTangent();
  endTangent = reversed ? -edge.getStartTangent() : edge.getEndTangent();
  closed = start.distanceTo(end) <= Query::resabs();
  return Velt::Ok;
}

ES getParamOnAdjSurf(double t, const VxGePoint3d& point, const EDGE* entity, const FACE*, const EDGE* otherEntity,
                     const FACE* otherFaceEntity, double& u, double& v, bool& onEdge)
{
  const Edge* edge = asEdge(entity);
  const Edge* otherEdge = otherEntity ? asEdge(otherEntity) : edge;
  const Face* otherFace = asFace(otherFaceEntity);
  if (!edge || !otherEdge || !otherFace || !std::isfinite(t))
    return Velt::InvalidInput;
  struct Place
  {
    gp_Pnt2d at;
    bool onEdge;
  };
  const auto place = guardedOptional<Place>("getParamOnAdjSurf", [&] {
    const CurvePlace nearest = nearestOn(BRepAdaptor_Curve(otherEdge->shape), toGp(point));
    const std::optional<gp_Pnt2d> at = FacePatch(otherFace->shape).foot(nearest.point);
    return at ? std::optional<Place>(Place{*at, nearest.distance <= Query::resabs()}) : std::nullopt;
  });
  if (!place)
    return Velt::KernelFailure;
  place->at.Coord(u, v);
  onEdge = place->onEdge;
  return Velt::Ok;
}

bool isSameSurfaceOrientation(const EDGE* edge1, const FACE* face1, const EDGE* edge2, const FACE* face2)
{
  const Edge *one = asEdge(edge1), *other = asEdge(edge2);
  const Face *oneFace = asFace(face1), *otherFace = asFace(face2);
  if (!one || !other || !oneFace || !otherFace)
    return false;
  // If two adjacent faces are oriented alike, their loops run along the common edge in opposite directions.
  return guarded("isSameSurfaceOrientation", false, [&] {
    const BRepAdaptor_Curve curve(one->shape);
    const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    const std::optional<gp_Vec> along = course(*one, *oneFace, middle), back = course(*other, *otherFace, middle);
    return along && back && along->Dot(*back) < 0;
  });
}

}   // namespace VxApp
}   // namespace VxModeler
