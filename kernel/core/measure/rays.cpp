// Exported functions that intersect bodies with lines: what a ray hits, and which face lies under a picked point.
#include "rays.h"

#include "geOcct.h"
#include "guarded.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "nearest.h"
#include "shape/shapes.h"
#include "tree/topology.h"

#include "../shape/facePatch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Extrema_ExtCC.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Line.hxx>
#include <IntAna_IntLinTorus.hxx>
#include <Precision.hxx>
#include <Standard_NullObject.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Returns the translation that brings a cylinder, cone or sphere to the origin; zero for other faces. The engine squares
// coordinates, so the farther such a face is from the origin, the larger are the errors. The translation refers to the middle of
// the vertices, because the axis may have its origin anywhere.
gp_Vec toOrigin(const TopoDS_Face& face)
{
  // Only the kind of surface is needed, so `false` keeps the adaptor from computing the parameter
  // bounds of the face.
  const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(face, false).GetType();
  gp_Vec way;
  if (kind != GeomAbs_Cylinder && kind != GeomAbs_Cone && kind != GeomAbs_Sphere)
    return way;
  const std::vector<TopoDS_Shape> corners = entitiesOf(face, TopAbs_VERTEX);
  // Each corner subtracts its share, so the sum is the negated mean of the vertices. Two vertices
  // at z = 1000 and z = 1010 give a translation of -1005 along z. A face without vertices leaves
  // the vector zero and stays where it is.
  for (const TopoDS_Shape& corner : corners)
    way -= gp_Vec(BRep_Tool::Pnt(TopoDS::Vertex(corner)).XYZ()) / double(corners.size());
  return way;
}

TopoDS_Face movedBy(const gp_Vec& way, const TopoDS_Face& face)
{
  // The comparison can be exact, because `toOrigin` returns an untouched zero vector for the kinds
  // of faces that are not moved.
  if (way.SquareMagnitude() == 0)
    return face;   // it takes longer to search a moved face
  gp_Trsf move;
  move.SetTranslation(way);
  // `Moved` changes only the location and shares the geometry, so surface parameters found on the
  // moved face hold for the given face too.
  return TopoDS::Face(face.Moved(move));
}

}   // namespace

// The members are initialized in the order of their declaration, and this matters: `m_face` needs
// `m_way`, and `m_search` needs `m_face`. Keep that order in the class.
FaceTarget::FaceTarget(const TopoDS_Face& face, bool hasTolerance)
  : m_way(toOrigin(face)), m_face(movedBy(m_way, face)), m_search(m_face, Precision::Confusion(), true, hasTolerance)
{
  // Tori and spline surfaces have a zero `m_way`, so `m_ring` and `m_spline` are in the
  // coordinates of the given face, and `hits` can use the line as it is.
  if (const BRepAdaptor_Surface surface(m_face, false); surface.GetType() == GeomAbs_Torus)
    m_ring = surface.Torus();
  else if (surface.GetType() == GeomAbs_BSplineSurface)
    m_spline.emplace(m_face);
}

std::vector<RayCrossing> FaceTarget::hits(const gp_Lin& line, double from, double to)
{
  std::vector<RayCrossing> found;
  // Spline and torus intersections are checked here against the range and the loops of the face.
  // Points on a border are kept, since only TopAbs_OUT is refused. `m_search` serves just as a
  // classifier for them.
  const auto add = [&](double t, const gp_Pnt2d& at) {
    if (t >= from && t <= to && m_search.ClassifyUVPoint(at) != TopAbs_OUT)
      found.push_back({t, ElCLib::Value(t, line), at});
  };
  if (m_spline)
  {
    for (const LineIntersection& place : m_spline->intersectionsWith(line))
      add(place.t, {place.u, place.v});
    return found;
  }
  // The torus and the line are shifted so that the centre is at the origin, then divided by the
  // outer radius. With radii 4000 and 1000 the size is 5000, and the small torus has radii 0.8 and
  // 0.2.
  if (m_ring)
  {
    // The engine misses intersections with a torus that is some thousands in size, so it is given one of size 1.
    const double size = m_ring->MajorRadius() + m_ring->MinorRadius(),
                 middle = ElCLib::Parameter(line, m_ring->Location());
    // The small line starts at the foot of the perpendicular from the centre, which keeps its
    // numbers small even if the given line starts far away.
    const gp_Pnt start(gp_Vec(m_ring->Location(), ElCLib::Value(middle, line)).XYZ() / size);
    gp_Ax3 axes = m_ring->Position();
    axes.SetLocation(gp_Pnt());
    const IntAna_IntLinTorus search(gp_Lin(start, line.Direction()),
                                    gp_Torus(axes, m_ring->MajorRadius() / size, m_ring->MinorRadius() / size));
    for (int i = 1; search.IsDone() && i <= search.NbPoints(); ++i)
    {
      double u = 0, v = 0;
      search.ParamOnTorus(i, u, v);
      // The direction has unit length, so scaling back is a multiplication: with size 5000, a hit
      // at 0.5 on the small line is 2500 beyond `middle`. The angles u and v do not depend on size
      // or place.
      add(middle + search.ParamOnLine(i) * size, {u, v});
    }
    // If the search for the torus failed, the general one below takes over.
    if (search.IsDone())
      return found;
  }
  IntCurvesFace_Intersector* search = &m_search;
  // The line gets the same translation as the face. Parameters along it therefore stay valid for
  // the original line, and `from` and `to` need no conversion.
  const gp_Lin moved = line.Translated(m_way);
  try
  {
    search->Perform(moved, from, to);
  }
  catch (const Standard_NullObject&)
  {
    // For a point just outside a pole the engine measures the distance to the border, and throws because a degenerate edge has no
    // curve.
    if (!m_searchWithinBorders)
      m_searchWithinBorders.emplace(m_face, Precision::Confusion(), true, false);
    // The second searcher is built at the first such exception and kept for later lines. It
    // repeats the same search without the border tolerance.
    search = &*m_searchWithinBorders;
    search->Perform(moved, from, to);
  }
  // Only the point has to be moved back to the place of the given face. A search that is not done
  // adds nothing.
  for (int i = 1; search->IsDone() && i <= search->NbPnt(); ++i)
    found.push_back({search->WParameter(i), search->Pnt(i).Translated(-m_way),
                     gp_Pnt2d(search->UParameter(i), search->VParameter(i))});
  return found;
}

std::vector<RayCrossing> crossingsOf(const TopoDS_Face& face, const gp_Lin& line, double from)
{
  // The box test comes first because it is much cheaper than setting up a `FaceTarget`. It treats
  // the line as endless in both directions; `from` is applied later, in `hits`.
  Bnd_Box box = boxOf(face);
  box.Enlarge(Precision::Confusion());
  if (!std::isfinite(line.Location().XYZ().Modulus()) || box.IsOut(line))
    return {};
  std::vector<RayCrossing> crossings = FaceTarget(face).hits(line, from, 1e100);
  std::sort(crossings.begin(), crossings.end(), [](const RayCrossing& a, const RayCrossing& b) { return a.t < b.t; });
  // The difference cannot be negative after sorting. Each crossing is compared with the last one
  // kept, so of 0, 0.8e-7 and 1.6e-7 the first and the third remain.
  const auto same = [](const RayCrossing& a, const RayCrossing& b) { return b.t - a.t <= Precision::Confusion(); };
  crossings.erase(std::unique(crossings.begin(), crossings.end(), same), crossings.end());
  return crossings;
}

namespace {

struct Hit
{
  ENTITY* entity;
  // In units of length from the origin of the ray; `entityRayTest` converts it to multiples of the
  // direction.
  double t;
};

// Returns the parameter at which the ray is nearest to an edge. Nothing if the distance is larger than `radius`.
std::optional<double> passing(const TopoDS_Edge& edge, const gp_Lin& ray, double radius)
{
  Bnd_Box box = boxOf(edge);
  box.Enlarge(radius);
  // A degenerated edge has no curve in space, so it must be left out before the adaptor is made.
  if (BRep_Tool::Degenerated(edge) || box.IsOut(ray))
    return {};
  const BRepAdaptor_Curve curve(edge);
  double nearest = INFINITY, at = 0;
  const auto consider = [&](const gp_Pnt& point) {
    // Points behind the origin are measured from the origin itself. For a ray from 0 along x, the
    // point (-3, 4, 0) gets t = 0 and distance 5, not 4.
    const double t = std::max(0.0, ElCLib::Parameter(ray, point)), distance = ElCLib::Value(t, ray).Distance(point);
    // A later candidate must be clearly nearer, so an extremum that practically coincides with an
    // end does not replace it.
    if (distance < nearest - Precision::Confusion())
    {
      nearest = distance;
      at = t;
    }
  };
  // The extrema below are only places where the connection is perpendicular to both curves, so the
  // ends are tested separately. For an edge parallel to the ray they are the only candidates.
  consider(curve.Value(curve.FirstParameter()));
  consider(curve.Value(curve.LastParameter()));
  const GeomAdaptor_Curve line(new Geom_Line(ray));
  const Extrema_ExtCC search(line, curve);
  if (search.IsDone() && !search.IsParallel())
    for (int i = 1; i <= search.NbExt(); ++i)
    {
      Extrema_POnCurv onRay, onEdge;
      search.Points(i, onRay, onEdge);
      consider(onEdge.Value());
    }
  return nearest <= radius ? std::optional<double>(at) : std::nullopt;
}

// Faces must really be crossed, while edges and vertices count within `radius`. A face can appear
// several times, an edge or a vertex once.
std::vector<Hit> shoot(const gp_Lin& ray, double radius, const Tree& targets)
{
  std::vector<Hit> hits;
  for (Face* face : targets.faces)
    for (const RayCrossing& crossing : crossingsOf(face->shape, ray, 0))
      hits.push_back({face, crossing.t});
  for (Edge* edge : targets.edges)
    if (const std::optional<double> t = passing(edge->shape, ray, radius))
      hits.push_back({edge, *t});
  for (Vertex* vertex : targets.vertices)
  {
    const gp_Pnt point = BRep_Tool::Pnt(vertex->shape);
    const double t = ElCLib::Parameter(ray, point);
    // A vertex behind the origin is dropped, whereas an edge that reaches behind it may still
    // count with t = 0.
    if (t >= 0 && ray.Distance(point) <= radius)
      hits.push_back({vertex, t});
  }
  // The sort is stable, so at equal parameters faces stay before edges and edges before vertices.
  std::stable_sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.t < b.t; });
  return hits;
}

}   // namespace
}   // namespace kel

using namespace kel;

namespace VxModeler {

Velt::ErrorStatus Analyze::entityRayTest(const VxGePoint3d& origin, const VxGeVector3d& direction, double radius,
                                         const ENTITY* entity, std::vector<ENTITY*>& hits, std::vector<double>& params)
{
  Tree single;
  if (Face* face = asFace(entity))
    single.faces.push_back(face);
  else if (Edge* edge = asEdge(entity))
    single.edges.push_back(edge);
  else if (Vertex* vertex = asVertex(entity))
    single.vertices.push_back(vertex);
  const Body* body = asBody(entity);
  // A body is itself a `Tree`, and a single entity is wrapped in one, so `shoot` handles both
  // alike. The cast gives both branches the same type and avoids a copy of the body's tree.
  const Tree& targets = body ? static_cast<const Tree&>(*body) : single;
  const double length = direction.length();
  const VxGePoint3d target = origin + direction;
  // The comparisons are negated so that NaN is refused as well. One infinite or NaN coordinate in
  // the origin or the direction makes the sum not finite.
  if ((targets.faces.empty() && targets.edges.empty() && targets.vertices.empty()) || !(length > gp::Resolution()) ||
      !std::isfinite(target.x + target.y + target.z) || !(radius >= 0))
    return Velt::InvalidInput;

  const auto found = guardedOptional<std::vector<Hit>>(
    "entityRayTest", [&] { return shoot(gp_Lin(toGp(origin), toGp(direction)), radius, targets); });
  if (!found)
    return Velt::KernelFailure;
  // The results are touched only after success; on an error the caller's arrays keep their
  // contents.
  hits.clear();
  params.clear();
  for (const Hit& hit : *found)
  {
    hits.push_back(hit.entity);
    // The caller's parameter satisfies hit = origin + parameter * direction. A hit at distance 10
    // with a direction of length 4 gives 2.5.
    params.push_back(hit.t / length);
  }
  return Velt::Ok;
}

Velt::ErrorStatus VxApp::getNearestFaceAndUVPoint(const BODY* entity, const VxGePoint3d& point,
                                                  const VxGeVector3d& view, FACE*& face, double& u, double& v)
{
  const Body* body = asBody(entity);
  if (!body || body->faces.empty())
    return Velt::InvalidInput;
  struct Place
  {
    size_t face;
    gp_Pnt2d at;
  };
  const auto found = guardedOptional<Place>("getNearestFaceAndUVPoint", [&] {
    std::optional<Place> nearest;
    double distance = INFINITY;
    // Without a usable view direction there is no line of sight, and the closest face is searched
    // at once.
    if (view.length() > gp::Resolution())
    {
      const gp_Lin line(toGp(point), toGp(view));
      // The line is followed both ways, and the crossing with the smallest absolute parameter
      // wins: of -2 and 5 it is -2. At equal distances the earlier face stays.
      for (size_t i = 0; i < body->faces.size(); ++i)
        for (const RayCrossing& crossing : crossingsOf(body->faces[i]->shape, line, -1e100))
          if (std::abs(crossing.t) < distance)
          {
            distance = std::abs(crossing.t);
            nearest = Place{i, crossing.place};
          }
    }
    if (nearest)
      return nearest;
    // Nothing lies in the line of sight, so take the closest face.
    size_t closest = 0;
    gp_Pnt foot;
    // `distance` is still infinite here, because the loop above changes it only together with
    // `nearest`.
    for (size_t i = 0; i < body->faces.size(); ++i)
      if (const std::optional<ShapePlace> place = nearestOn(body->faces[i]->shape, toGp(point));
          place && place->distance < distance)
      {
        distance = place->distance;
        closest = i;
        foot = place->point;
      }
    // The closest point is known only in space, so its surface parameters are determined
    // afterwards, for the winning face alone.
    if (const std::optional<gp_Pnt2d> at = FacePatch(body->faces[closest]->shape).foot(foot))
      nearest = Place{closest, *at};
    return nearest;
  });
  if (!found)
    return Velt::KernelFailure;
  face = body->faces[found->face];
  found->at.Coord(u, v);
  return Velt::Ok;
}

}   // namespace VxModeler
