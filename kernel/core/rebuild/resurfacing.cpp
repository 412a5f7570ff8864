#include "resurfacing.h"

#include "reshape.h"
#include "surfaceGap.h"

#include "../join/cleaning.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Curve.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

Resurfacing::Resurfacing(const TopoDS_Shape& body, const std::vector<NewSurface>& surfaces)
  : m_body(body), m_rebuild(body), m_facesAt(facesAtEdges(body)), m_facesAround(facesAtVertices(body)),
    m_edgesAround(edgesAtVertices(body))
{
  for (const NewSurface& entry : surfaces)
  {
    m_surfaces.Bind(entry.face, entry.surface);
    if (entry.motion.Form() != gp_Identity)
      m_motions.Bind(entry.face, entry.motion);
    if (!entry.isLonger)
      m_moving.Add(entry.face);
    if (entry.freeEdgesFollow)
      m_withFollowingEdges.Add(entry.face);
    m_hasFreeForms |= BRepAdaptor_Surface(TopoDS::Face(entry.face), false).GetType() > GeomAbs_Torus;
    for (const auto& [corner, place] : entry.corners)
      m_places.Bind(corner, place);
  }
}

bool Resurfacing::collapseToEdges(const std::vector<TopoDS_Shape>& strips)
{
  for (const TopoDS_Shape& strip : strips)
    m_gone.Add(strip);
  for (const TopoDS_Shape& strip : strips)
    if (continuesLargerStrip(strip, strips))
      for (const TopoDS_Shape& edge : entitiesOf(strip, TopAbs_EDGE))
        m_vanished.Add(edge);
    else if (!collapseStrip(TopoDS::Face(strip)))
      return false;
  return joinVertices(strips);
}

// True if the strip is the smaller one of two that follow each other between the same faces: the engine may divide a fillet shortly
// before its end. The smaller part then vanishes without leaving an edge.
bool Resurfacing::continuesLargerStrip(const TopoDS_Shape& strip, const std::vector<TopoDS_Shape>& strips) const
{
  const auto facesBeside = [&](const TopoDS_Shape& one) {
    TopTools_MapOfShape beside;
    for (const TopoDS_Shape& edge : entitiesOf(one, TopAbs_EDGE))
      for (const TopoDS_Shape& face : m_facesAt.FindFromKey(edge))
        if (!m_gone.Contains(face))
          beside.Add(face);
    return beside;
  };
  const TopTools_MapOfShape edges = mapOf(entitiesOf(strip, TopAbs_EDGE)), beside = facesBeside(strip);
  return beside.Extent() == 2 && std::any_of(strips.begin(), strips.end(), [&](const TopoDS_Shape& other) {
           const std::vector<TopoDS_Shape> own = entitiesOf(other, TopAbs_EDGE);
           const auto common =
             std::count_if(own.begin(), own.end(), [&](const TopoDS_Shape& edge) { return edges.Contains(edge); });
           return !other.IsSame(strip) && common == 1 && beside.IsEqual(facesBeside(other)) &&
                  areaOf(strip) < areaOf(other);
         });
}

bool Resurfacing::shrinkToPoints(const std::vector<TopoDS_Shape>& faces)
{
  for (const TopoDS_Shape& face : faces)
  {
    m_gone.Add(face);
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      m_vanished.Add(edge);
  }
  constexpr int kLeast = 3;   // two faces would meet in a line, not in a point
  return joinVertices(faces, kLeast);
}

Outcome Resurfacing::run()
{
  if (!m_gone.IsEmpty())
    m_anyMoved = true;
  for (OfShape<Handle(Geom_Surface)>::Iterator face(m_surfaces); face.More(); face.Next())
    for (const TopoDS_Shape& vertex : entitiesOf(face.Key(), TopAbs_VERTEX))
      if (m_done.Add(vertex) && !placeVertex({vertex}))
        return failure("the faces around would no longer meet in corners");
  for (int i = 1; i <= m_facesAt.Extent(); ++i)
    if (const TopoDS_Shape& edge = m_facesAt.FindKey(i); m_vanished.Contains(edge))
      m_rebuild.exchangeEdge(edge, apexEdge(TopoDS::Edge(edge)));
    else if (!m_twins.IsBound(edge) && isAffected(edge, m_facesAt(i)) && !rebuildEdge(TopoDS::Edge(edge)))
      return failure(m_why);
  for (OfShape<TopoDS_Shape>::Iterator twin(m_twins); twin.More(); twin.Next())
    if (!replaceByTwin(TopoDS::Edge(twin.Key()), TopoDS::Edge(twin.Value())))
      return failure("an edge would shrink to nothing");
  if (!m_anyMoved)
    return failure("nothing would move");
  for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
    if (m_gone.Contains(face))
      m_rebuild.exchangeFace(face, {});
    else
      rebuildFace(TopoDS::Face(face));
  return m_rebuild.build();
}

// Joins vertices of removed faces that are connected by vanished edges. Fails if fewer than `least` faces meet there, except at the
// apex of a cone, or if the surfaces around do not meet in a point.
bool Resurfacing::joinVertices(const std::vector<TopoDS_Shape>& vanished, int least)
{
  TopTools_MapOfShape known;
  for (const TopoDS_Shape& face : vanished)
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
    {
      if (!known.Add(vertex))
        continue;
      std::vector<TopoDS_Shape> corner = {vertex};
      TopTools_MapOfShape around;
      for (size_t i = 0; i < corner.size(); ++i)
      {
        for (const TopoDS_Shape& other : m_facesAround.FindFromKey(corner[i]))
          if (!m_gone.Contains(other))
            around.Add(other);
        for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(corner[i]))
          if (m_vanished.Contains(edge))
            for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
              if (known.Add(end))
                corner.push_back(end);
      }
      if ((around.Extent() < least && !apexAt(corner)) || !placeVertex(corner))
        return false;
    }
  return true;
}

// Finds the two long edges of a strip; all others vanish. If the strip has only two edges to its neighbours, they may meet in a
// point, as at the end of a bevel.
bool Resurfacing::collapseStrip(const TopoDS_Face& strip)
{
  std::vector<TopoDS_Edge> along;
  for (const TopoDS_Shape& edge : entitiesOf(strip, TopAbs_EDGE))
  {
    const TopoDS_Face next = faceAcross(m_facesAt, TopoDS::Edge(edge), strip);
    if (next.IsNull() || m_gone.Contains(next))
      m_vanished.Add(edge);
    else
      along.push_back(TopoDS::Edge(edge));
  }
  if (along.empty())
    return true;   // a patch in a corner between strips
  const auto lengthOf = [](const TopoDS_Edge& edge) { return GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge)); };
  const auto touch = [](const TopoDS_Edge& one, const TopoDS_Edge& other) {
    TopoDS_Vertex common;
    return TopExp::CommonVertex(one, other, common);
  };
  size_t first = 0, second = 0;
  double longest = 0;
  for (size_t i = 0; i < along.size(); ++i)
    for (size_t k = i + 1; k < along.size(); ++k)
      if (const double length = lengthOf(along[i]) + lengthOf(along[k]);
          length > longest && (along.size() == 2 || !touch(along[i], along[k])))
      {
        longest = length;
        first = i;
        second = k;
      }
  if (second == 0)
    return false;
  for (size_t i = 0; i < along.size(); ++i)
    if (i != first && i != second)
      m_vanished.Add(along[i]);
  m_twins.Bind(along[second], along[first]);
  TopTools_ListOfShape& between = *m_between.Bound(along[first], {});
  for (size_t i : {first, second})
    between.Append(faceAcross(m_facesAt, along[i], strip));
  return !lieOnOneSurface(TopoDS::Face(between.First()), TopoDS::Face(between.Last()));
}

// Replaces the second long edge of a strip by the edge that was made for the first.
bool Resurfacing::replaceByTwin(const TopoDS_Edge& edge, const TopoDS_Edge& twin)
{
  const TopoDS_Edge now = m_rebuild.edgeNow(twin);
  const BRepAdaptor_Curve old(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)));
  double first = 0, last = 0;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(now, first, last);
  const auto [point, way] = tangentAt(old, (old.FirstParameter() + old.LastParameter()) / 2);
  const GeomAPI_ProjectPointOnCurve foot(point, curve);
  if (foot.NbPoints() == 0)
    return false;
  const gp_Vec wayNow = tangentAt(*curve, foot.LowerDistanceParameter()).derivative;
  m_rebuild.exchangeEdge(edge, TopoDS::Edge(now.Oriented(way.Dot(wayNow) > 0 ? TopAbs_FORWARD : TopAbs_REVERSED)));
  if (m_approximated.Contains(twin))
    m_approximated.Add(edge);
  return true;
}

const TopTools_ListOfShape& Resurfacing::facesOf(const TopoDS_Shape& edge) const
{
  const TopTools_ListOfShape* between = m_between.Seek(edge);
  return between ? *between : m_facesAt.FindFromKey(edge);
}

Handle(Geom_Surface) Resurfacing::surfaceOf(const TopoDS_Shape& face) const
{
  const Handle(Geom_Surface)* fresh = m_surfaces.Seek(face);
  return fresh ? *fresh : BRep_Tool::Surface(TopoDS::Face(face));
}

SurfaceGaps& Resurfacing::gapsTo(const TopoDS_Shape& face)
{
  if (!m_gaps.IsBound(face))
    m_gaps.Bind(face, std::make_shared<SurfaceGaps>(surfaceOf(face)));
  return *m_gaps.Find(face);
}

bool Resurfacing::isAffected(const TopoDS_Shape& edge, const TopTools_ListOfShape& faces) const
{
  for (const TopoDS_Shape& face : faces)
    if (m_surfaces.IsBound(face))
      return true;
  for (TopExp_Explorer vertex(edge, TopAbs_VERTEX); vertex.More(); vertex.Next())
    if (m_rebuild.isMoved(vertex.Current()))
      return true;
  return false;
}

// Returns the apex of a cone whose edge vanishes between these vertices.
std::optional<gp_Pnt> Resurfacing::apexAt(const std::vector<TopoDS_Shape>& vertices) const
{
  for (const TopoDS_Shape& vertex : vertices)
    for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(vertex))
      for (const TopoDS_Shape& face : m_facesAt.FindFromKey(edge))
        if (m_vanished.Contains(edge) && !m_gone.Contains(face))
          if (const GeomAdaptor_Surface cone(surfaceOf(face)); cone.GetType() == GeomAbs_Cone)
            return cone.Cone().Apex();
  return {};
}

// Returns the degenerate edge that replaces a vanished edge of a cone if the cone now ends at its apex there. Null for all others.
TopoDS_Edge Resurfacing::apexEdge(const TopoDS_Edge& vanished) const
{
  for (const TopoDS_Shape& face : m_facesAt.FindFromKey(vanished))
    if (const GeomAdaptor_Surface cone(surfaceOf(face)); !m_gone.Contains(face) && cone.GetType() == GeomAbs_Cone)
      if (const gp_Pnt end = BRep_Tool::Pnt(m_rebuild.vertexNow(TopExp::FirstVertex(vanished)));
          end.Distance(cone.Cone().Apex()) < Precision::Confusion())
      {
        double first = 0, last = 0;
        BRep_Tool::Range(vanished, first, last);
        return m_rebuild.edgeBetweenEnds(vanished, nullptr, first, last);
      }
  return {};
}

// Returns the apex of a cone, or the end of a revolved curve that is nearer to the point. Nothing for other surfaces.
static std::optional<gp_Pnt> apexNear(const GeomAdaptor_Surface& surface, const gp_Pnt& point)
{
  if (surface.GetType() == GeomAbs_Cone)
    return surface.Cone().Apex();
  if (surface.GetType() != GeomAbs_SurfaceOfRevolution)
    return {};
  const gp_Pnt first = surface.Value(0, surface.FirstVParameter()), last = surface.Value(0, surface.LastVParameter());
  return first.Distance(point) < last.Distance(point) ? first : last;
}

// Finds the new position of a vertex, or of several that become one. False if the surfaces around do not meet.
bool Resurfacing::placeVertex(const std::vector<TopoDS_Shape>& vertices)
{
  std::vector<Handle(Geom_Surface)> surfaces;
  TopTools_MapOfShape known = m_gone;
  gp_XYZ middle;
  for (const TopoDS_Shape& vertex : vertices)
  {
    middle += BRep_Tool::Pnt(TopoDS::Vertex(vertex)).XYZ() / double(vertices.size());
    for (const TopoDS_Shape& face : m_facesAround.FindFromKey(vertex))
      if (known.Add(face))
        surfaces.push_back(surfaceOf(face));
  }
  const gp_Pnt point(middle);
  if (const std::optional<gp_Pnt> apex = apexAt(vertices); apex && isOnAll(surfaces, *apex))
    return moveVertices(vertices, *apex);
  if (const gp_Pnt* const place = m_places.Seek(vertices[0]);
      place && vertices.size() == 1 && isOnAll(surfaces, *place))
    return moveVertices(vertices, *place);
  const auto isChanged = [&](const TopoDS_Shape& face) { return m_moving.Contains(face) || m_gone.Contains(face); };
  if (const TopTools_ListOfShape& around = m_facesAround.FindFromKey(vertices[0]);
      vertices.size() == 1 && std::none_of(around.begin(), around.end(), isChanged))
    return moveVertices(vertices, point);
  if (const std::optional<gp_Pnt> place = alongEdge(vertices))
    return moveVertices(vertices, *place);
  // Seams, free edges and edges between tangent faces stay in the plane that is perpendicular to their face: the surfaces alone
  // would let them slide sideways.
  std::vector<gp_Ax1> guides, led;
  for (const TopoDS_Shape& vertex : vertices)
    for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(vertex))
    {
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      {
        for (const Handle(Geom_Surface) & surface : surfaces)
          if (const std::optional<gp_Pnt> apex = apexNear(GeomAdaptor_Surface(surface), point))
            return moveVertices(vertices, *apex);
        continue;
      }
      const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
      if (m_gone.Contains(faces.First()) || m_gone.Contains(faces.Last()) ||
          (faces.Extent() != 1 && !isSmooth(TopoDS::Edge(edge))))
        continue;
      // Tangent faces that are moved together take a vertex between them along.
      const gp_Trsf motion = commonMotion(faces);
      if (const gp_Pnt there = point.Transformed(motion);
          faces.Extent() > 1 && motion.Form() != gp_Identity && isOnAll(surfaces, there))
        return moveVertices(vertices, there);
      const bool atStart = TopExp::FirstVertex(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD))).IsSame(vertex);
      if (const auto side = sideAt(TopoDS::Face(faces.First()), TopoDS::Edge(edge), atStart ? 0 : 1))
      {
        guides.push_back(gp_Ax1(BRep_Tool::Pnt(TopoDS::Vertex(vertex)), side->into).Transformed(motion));
        if (faces.Extent() == 1 && m_withFollowingEdges.Contains(faces.First()) && !m_hasFreeForms)
          led.push_back(guides.back());
      }
    }
  // If several free edges lead to a vertex at a fold, the vertex must not go outwards beyond the perpendicular plane of any of
  // them.
  const auto within = [&](std::optional<gp_Pnt> corner) {
    for (const gp_Ax1& border : led)
      if (corner && gp_Vec(border.Location(), *corner).Dot(border.Direction()) < -kJoinGap)
        corner = commonPoint(*corner, surfaces, {border});
    return corner;
  };

  std::vector<gp_Pnt> starts = {point};
  for (const TopoDS_Shape& face : m_facesAround.FindFromKey(vertices[0]))
    if (const gp_Trsf* motion = m_motions.Seek(face))
    {
      starts.insert(starts.begin(), point.Transformed(*motion));
      if (isOnOldCurves(vertices, starts[0]) && isOnAll(surfaces, starts[0]))
        return moveVertices(vertices, starts[0]);
      break;
    }
  // There may be two solutions, for example if a plane through the axis of a round face meets it on both sides. The one along the
  // old edges is preferred.
  std::optional<gp_Pnt> found;
  for (const gp_Pnt& start : starts)
    if (const std::optional<gp_Pnt> corner = within(commonPoint(start, surfaces, guides)))
    {
      if (isOnOldCurves(vertices, *corner))
        return moveVertices(vertices, *corner);
      if (!found)
        found = corner;
    }
  if (found)
    return moveVertices(vertices, *found);
  // If the surfaces have no common point, it does not matter where seams would lead the vertex.
  m_areSeamsToBlame = std::any_of(starts.begin(), starts.end(),
                                  [&](const gp_Pnt& start) { return commonPoint(start, surfaces, {}).has_value(); });
  return false;
}

// True if an edge lies between two faces that keep their surfaces, and at least one of these is a spline or swept surface.
bool Resurfacing::isBetweenKeptFreeForms(const TopoDS_Shape& edge) const
{
  const TopTools_ListOfShape& faces = facesOf(edge);
  return faces.Extent() == 2 && !BRep_Tool::Degenerated(TopoDS::Edge(edge)) &&
         std::none_of(faces.begin(), faces.end(),
                      [&](const TopoDS_Shape& face) { return m_moving.Contains(face) || m_gone.Contains(face); }) &&
         std::any_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
           return GeomAdaptor_Surface(surfaceOf(face)).GetType() > GeomAbs_Torus;
         });
}

// Returns the new position of a vertex along an edge that leads to it more exactly than the surfaces around it do. Such an edge is
// extended along its tangent. It may be:
// - the seam of a spline surface, which need not lie in a plane;
// - an old edge between spline surfaces. They may be almost tangent to each other, so that their intersection is unclear; but as long
//   as they keep their shape, it is where the old edge leads.
std::optional<gp_Pnt> Resurfacing::alongEdge(const std::vector<TopoDS_Shape>& corner) const
{
  constexpr int kMostSteps = 30;
  for (const TopoDS_Shape& vertex : corner)
    for (const TopoDS_Shape& shape : m_edgesAround.FindFromKey(vertex))
    {
      const TopoDS_Edge edge = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
      const bool isOfSpline = GeomAdaptor_Surface(surfaceOf(facesOf(edge).First())).GetType() == GeomAbs_BSplineSurface;
      const Handle(Geom_Curve) seam = isOfSpline ? seamNow(edge) : nullptr;
      if (m_vanished.Contains(shape) || (seam.IsNull() && !isBetweenKeptFreeForms(shape)))
        continue;
      std::vector<Handle(Geom_Surface)> own, others;
      TopTools_MapOfShape known = m_gone;
      for (const TopoDS_Shape& place : corner)
        for (const TopoDS_Shape& face : m_facesAround.FindFromKey(place))
          if (known.Add(face))
            (facesOf(shape).Contains(face) ? own : others).push_back(surfaceOf(face));
      if (others.empty())
        continue;
      double first = 0, last = 0;
      const Handle(Geom_Curve) curve = seam.IsNull() ? BRep_Tool::Curve(edge, first, last) : seam;
      double at = BRep_Tool::Parameter(TopoDS::Vertex(vertex), edge);
      gp_Pnt point;
      gp_Vec along;
      if (!seam.IsNull())
      {
        // Begin at the place to which a moved face takes the vertex. If a face that is tangent to the seam moves along, this is the
        // new position. It could not be found from elsewhere, because the seam only touches that face.
        const gp_Pnt carried = BRep_Tool::Pnt(TopoDS::Vertex(vertex)).Transformed(commonMotion(facesOf(edge)));
        ShapeAnalysis_Curve().Project(seam, carried, Precision::Confusion(), point, at);
      }
      try
      {
        for (int step = 0; step < kMostSteps; ++step)
        {
          const double end = std::clamp(at, curve->FirstParameter(), curve->LastParameter());
          curve->D1(end, point, along);
          point.Translate(along * (at - end));
          const SurfaceGap gap = gapTo(others[0], point);
          const double slope = gap.away.Dot(along);
          if (std::abs(gap.distance) < kArrived || std::abs(slope) < gp::Resolution())
            break;
          at -= gap.distance / slope;
        }
        if (isOnAll(others, point) && isOnAll(own, point, kJoinGap))
          return point;
      }
      catch (const Standard_DomainError&)   // the point lies beyond the end of a surface
      {}
    }
  return {};
}

// True if all seams, free edges and edges between tangent faces at these vertices lead to the point along their own curves, or are
// moved together with it.
bool Resurfacing::isOnOldCurves(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& point)
{
  for (const TopoDS_Shape& vertex : vertices)
    for (const TopoDS_Shape& edge : m_edgesAround.FindFromKey(vertex))
    {
      double first = 0, last = 0;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edge), first, last);
      const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
      if (curve.IsNull() || commonMotion(faces).Form() != gp_Identity ||
          (faces.Extent() != 1 && !isSmooth(TopoDS::Edge(edge))))
        continue;
      const GeomAPI_ProjectPointOnCurve foot(point, curve);
      if (foot.NbPoints() == 0 || foot.LowerDistance() > Precision::Confusion())
        return false;
    }
  return true;
}

// Returns the motion that all faces of an edge have in common, otherwise the identity. A face that stays counts as moved if the
// motion keeps it on its own surface, like the plate on which a boss slides. It does not count if both faces lie on the same
// surface, because only the edge between them would move.
gp_Trsf Resurfacing::commonMotion(const TopTools_ListOfShape& faces) const
{
  const gp_Trsf* common = nullptr;
  for (const TopoDS_Shape& face : faces)
    if (const gp_Trsf* own = m_motions.Seek(face); own && !common)
      common = own;
    else if (own && !isSameMotion(*own, *common))
      return {};
  const auto goes = [&](const TopoDS_Shape& face) {
    return m_motions.IsBound(face) ||
           (!m_moving.Contains(face) && !lieOnOneSurface(TopoDS::Face(faces.First()), TopoDS::Face(faces.Last())) &&
            lieOnOneSurface(TopoDS::Face(face), TopoDS::Face(face.Moved(TopLoc_Location(*common), false))));
  };
  return common && std::all_of(faces.begin(), faces.end(), goes) ? *common : gp_Trsf();
}

bool Resurfacing::isSmooth(const TopoDS_Edge& edge)
{
  if (m_between.IsBound(edge))
    return false;
  if (const bool* known = m_smooth.Seek(edge))
    return *known;
  const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
  const bool smooth =
    faces.Extent() == 2 && meetSmoothly(TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), edge);
  m_smooth.Bind(edge, smooth);
  return smooth;
}

// True if two faces that were tangent at an edge still are, and continue each other in the same direction. A face that moves by
// twice the radius of a fillet touches it on the far side, and there the surface would turn back.
bool Resurfacing::staysSmooth(const TopoDS_Edge& edge, const Stretch& now)
{
  const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(edge);
  const gp_Pnt point = now.curve->Value((now.first + now.last) / 2);
  const gp_Vec one = gapsTo(faces.First()).to(point).away, other = gapsTo(faces.Last()).to(point).away;
  if (one.Crossed(other).Magnitude() >= kSmoothAngle)
    return false;
  // A torus that has lost its hole has become a revolved arc, whose normal may point to the other side.
  const auto isFree = [&](const TopoDS_Shape& face) {
    return m_surfaces.IsBound(face) && GeomAdaptor_Surface(surfaceOf(face)).GetType() > GeomAbs_Torus;
  };
  if (std::any_of(faces.begin(), faces.end(), isFree))
    return true;
  const gp_Pnt before = middleOf(edge);
  const auto awayBefore = [&](const TopoDS_Shape& face) {
    return gapTo(BRep_Tool::Surface(TopoDS::Face(face)), before).away;
  };
  return one.Dot(other) * awayBefore(faces.First()).Dot(awayBefore(faces.Last())) > 0;
}

bool Resurfacing::moveVertices(const std::vector<TopoDS_Shape>& vertices, const gp_Pnt& point)
{
  if (vertices.size() > 1)
    m_rebuild.joinVertices(vertices, point);
  else if (point.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertices[0]))) > Precision::Confusion())
    m_rebuild.moveVertex(vertices[0], point);
  const TopoDS_Vertex& vertex = TopoDS::Vertex(vertices[0]);
  m_anyMoved |= point.Distance(BRep_Tool::Pnt(vertex)) > BRep_Tool::Tolerance(vertex);
  return true;
}

}   // namespace kel
