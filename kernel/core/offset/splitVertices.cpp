/*
 * Replaces each given vertex with two coincident ones, joined by an edge of zero length. The order
 * of faces and edges around the vertex decides which two faces gain that edge; turning it by one
 * place picks the other pair. New ends and joining edges are recorded for all vertices first, then
 * edges are exchanged, then the faces that use them.
 */
#include "splitVertices.h"

#include "../rebuild/rebuild.h"
#include "../shape/shapes.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_BezierCurve.hxx>
#include <Geom_BezierCurve.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>

namespace kel {

// Faces and edges turn together, so edge i still lies between face i and the next. Faces 0 and 2
// of the result are the old 1 and 3.
VertexOfFourFaces VertexOfFourFaces::withNextFaceFirst() const
{
  VertexOfFourFaces turned = *this;
  std::rotate(turned.faces.begin(), turned.faces.begin() + 1, turned.faces.end());
  std::rotate(turned.edges.begin(), turned.edges.begin() + 1, turned.edges.end());
  return turned;
}

double VertexOfFourFaces::roomFor(const gp_XYZ& newEdge) const
{
  // Both edges bound the same face. They cross if `newEdge` leads forwards along the one and backwards along the other.
  const auto between = [&](const TopoDS_Edge& one, const TopoDS_Edge& other) {
    const gp_XYZ on = tangentFromEnd(one, vertex).XYZ(), back = tangentFromEnd(other, vertex).XYZ();
    const double both = on.Dot(back);
    // With unit tangents, the lines from the two new vertices meet at lengths s along `on` and t
    // along `back`. This is the larger of -s and -t, hence positive if either line had to run
    // backwards. For tangents (1,0) and (0,1), `newEdge` (1,-1) gives s = t = 1 and so -1, while
    // (-1,1) gives 1.
    return std::max(newEdge.Dot(back) * both - newEdge.Dot(on), newEdge.Dot(back) - newEdge.Dot(on) * both) /
           (1 - both * both);
  };
  // Edges 0 and 3 bound face 0, edges 1 and 2 bound face 2; the tighter face decides.
  return std::min(between(edges[0], edges[3]), between(edges[1], edges[2]));
}

std::optional<VertexOfFourFaces> vertexOfFourFaces(const TopoDS_Vertex& vertex, const std::vector<TopoDS_Shape>& edges,
                                                   const FacesAtEdges& facesAt)
{
  VertexOfFourFaces around{vertex, {}, {}};
  if (edges.size() != around.edges.size())
    return {};
  std::vector<TopoDS_Shape> left = edges;
  const TopoDS_Shape start = facesAt.FindFromKey(edges[0]).First();
  TopoDS_Shape face = start;
  for (size_t i = 0; i < edges.size(); ++i)
  {
    // Removing used edges from `left` keeps the walk from turning back over the edge it has just
    // crossed.
    const auto edge = std::find_if(left.begin(), left.end(),
                                   [&](const TopoDS_Shape& one) { return facesAt.FindFromKey(one).Contains(face); });
    if (edge == left.end())
      return {};
    around.faces[i] = TopoDS::Face(face);
    around.edges[i] = TopoDS::Edge(*edge);
    left.erase(edge);
    face = faceAcross(facesAt, around.edges[i], face);
    if (face.IsNull())
      return {};
  }
  // The walk must end where it began, or the faces do not form one ring.
  return face.IsSame(start) ? std::optional(around) : std::nullopt;
}

namespace {

class Splitting
{
public:
  explicit Splitting(const TopoDS_Shape& body) : m_body(body), m_rebuild(body) {}

  Outcome split(const std::vector<VertexOfFourFaces>& vertices)
  {
    // An edge between two split vertices needs both new ends before it is copied.
    for (const VertexOfFourFaces& vertex : vertices)
      split(vertex);
    for (const TopoDS_Shape& edge : entitiesOf(m_body, TopAbs_EDGE))
      if (const Ends* const ends = m_ends.Seek(edge))
        exchangeEdge(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), *ends);
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
      exchangeFace(TopoDS::Face(face));
    Outcome result = m_rebuild.build();
    for (const auto& [vertex, now] : m_vertices)
      result.history->AddModified(vertex, now);
    return result;
  }

private:
  using Ends = std::array<TopoDS_Vertex, 2>;

  void split(const VertexOfFourFaces& old)
  {
    const gp_Pnt point = BRep_Tool::Pnt(old.vertex);
    Ends ends;
    for (TopoDS_Vertex& end : ends)
    {
      m_builder.MakeVertex(end, point, BRep_Tool::Tolerance(old.vertex));
      m_vertices.emplace_back(old.vertex, end);
    }
    // Halving the index gives edges 0 and 1 the first new vertex, edges 2 and 3 the second.
    for (size_t i = 0; i < 4; ++i)
    {
      const TopoDS_Edge edge = TopoDS::Edge(old.edges[i].Oriented(TopAbs_FORWARD));
      Ends* now = m_ends.ChangeSeek(edge);
      if (!now)
        now = m_ends.Bound(edge, {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)});
      *std::find_if(now->begin(), now->end(), [&](const auto& end) { return end.IsSame(old.vertex); }) = ends[i / 2];
    }
    const double tolerance = BRep_Tool::Tolerance(old.vertex);
    TColgp_Array1OfPnt points(1, 2);
    points.Init(point);
    TopoDS_Edge between;
    m_builder.MakeEdge(between, new Geom_BezierCurve(points), tolerance);
    m_builder.Add(between, ends[0].Oriented(TopAbs_FORWARD));
    m_builder.Add(between, ends[1].Oriented(TopAbs_REVERSED));
    // In faces 1 and 3 both edges at the vertex get the same new end, so no gap opens there.
    for (const size_t i : {0, 2})
    {
      TColgp_Array1OfPnt2d places(1, 2);
      places.Init(BRep_Tool::Parameters(old.vertex, old.faces[i]));
      m_builder.UpdateEdge(between, new Geom2d_BezierCurve(places), old.faces[i], tolerance);
      if (!m_between.IsBound(old.faces[i]))
        m_between.Bind(old.faces[i], {});
      m_between.ChangeFind(old.faces[i]).Bind(old.vertex, between);
    }
  }

  void exchangeEdge(const TopoDS_Edge& old, const Ends& ends)
  {
    // The empty copy keeps the curves but not the old vertices.
    TopoDS_Edge fresh = TopoDS::Edge(old.EmptyCopied());
    m_builder.Add(fresh, ends[0].Oriented(TopAbs_FORWARD));
    m_builder.Add(fresh, ends[1].Oriented(TopAbs_REVERSED));
    m_rebuild.exchangeEdge(old, fresh);
  }

  void exchangeFace(const TopoDS_Face& old)
  {
    const std::vector<TopoDS_Shape> edges = entitiesOf(old, TopAbs_EDGE);
    if (std::none_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) { return m_rebuild.isExchanged(edge); }))
      return;
    const OfShape<TopoDS_Edge>* const between = m_between.Seek(old);
    // Built forwards, with the orientation restored at the end, so that a reversal is not applied
    // twice.
    TopoDS_Face fresh = TopoDS::Face(old.EmptyCopied().Oriented(TopAbs_FORWARD));
    for (TopoDS_Iterator wire(old.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      TopoDS_Shape border = wire.Value().EmptyCopied().Oriented(TopAbs_FORWARD);
      for (TopoDS_Iterator edge(wire.Value().Oriented(TopAbs_FORWARD)); edge.More(); edge.Next())
      {
        const TopoDS_Edge now = TopoDS::Edge(m_rebuild.edgeNow(edge.Value()).Oriented(edge.Value().Orientation()));
        m_builder.Add(border, now);
        // The search uses the old edge, since new edges are filed under old vertices. `true` asks
        // for the end in the direction of the wire.
        const TopoDS_Edge* const next =
          between ? between->Seek(TopExp::LastVertex(TopoDS::Edge(edge.Value()), true)) : nullptr;
        // If the wire of face 0 arrives along edge 3, it stops at the second new vertex, so the
        // new edge is added reversed and leads back to the first, where edge 0 goes on.
        if (next)
          m_builder.Add(border, next->Oriented(TopExp::FirstVertex(*next).IsSame(TopExp::LastVertex(now, true))
                                                 ? TopAbs_FORWARD
                                                 : TopAbs_REVERSED));
      }
      border.Closed(wire.Value().Closed());
      m_builder.Add(fresh, border.Oriented(wire.Value().Orientation()));
    }
    m_rebuild.exchangeFace(old, {fresh.Oriented(old.Orientation())});
  }

  BRep_Builder m_builder;
  TopoDS_Shape m_body;
  Rebuild m_rebuild;
  OfShape<Ends> m_ends;                      // new ends of old edges
  OfShape<OfShape<TopoDS_Edge>> m_between;   // new edges, by face and old vertex
  std::vector<std::pair<TopoDS_Vertex, TopoDS_Vertex>> m_vertices;
};

}   // namespace

Outcome withVerticesSplit(const TopoDS_Shape& body, const std::vector<VertexOfFourFaces>& vertices)
{
  return Splitting(body).split(vertices);
}

}   // namespace kel
