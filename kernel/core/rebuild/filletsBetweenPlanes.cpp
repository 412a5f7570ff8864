#include "filletsBetweenPlanes.h"

#include "rebuild.h"

#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Line.hxx>
#include <IntAna_Int3Pln.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>

namespace kel {

namespace {

// One side of a face: the part of its loop along which it meets the face `beyond`. It consists of edges that stay, and
// of edges at removed fillets between both faces.
struct Side
{
  TopoDS_Face beyond;
  Shapes borders;   // the edges that stay, oriented as in the loop
  gp_Vec way;
  bool isNew = false;   // at least a part of the edge has to be made anew
};

class FilletRemoval
{
public:
  FilletRemoval(const TopoDS_Shape& body, const Shapes& fillets)
    : m_body(body), m_facesAt(facesAtEdges(body)), m_edgesAround(edgesAtVertices(body)), m_gone(mapOf(fillets)),
      m_rebuild(body), m_corners(entitiesOf(compoundOf(fillets), TopAbs_VERTEX)), m_filletVertices(mapOf(m_corners))
  {}

  Outcome run()
  {
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
      if (m_gone.Contains(face))
        m_rebuild.exchangeFace(face, {});
      else if (m_filletVertices.HasIntersection(mapOf(entitiesOf(face, TopAbs_VERTEX))) && !goOn(TopoDS::Face(face)))
        return internalFailure(m_why);
    return m_rebuild.build();
  }

private:
  bool fail(const char* why)
  {
    m_why = why;
    return false;
  }

  // Extends a face until it meets its neighbours.
  bool goOn(const TopoDS_Face& face)
  {
    if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane)
      return fail("a face beside the fillets is bent");
    const BRep_Builder builder;
    TopLoc_Location location;
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face, location);
    TopoDS_Face fresh;
    builder.MakeFace(fresh, surface, location, BRep_Tool::Tolerance(face));
    const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
    for (TopoDS_Iterator wire(forward); wire.More(); wire.Next())
      if (!m_filletVertices.HasIntersection(mapOf(entitiesOf(wire.Value(), TopAbs_VERTEX))))
        builder.Add(fresh, wire.Value());
      else if (const TopoDS_Wire whole = around(forward, TopoDS::Wire(wire.Value())); !whole.IsNull())
        builder.Add(fresh, whole);
      else
        return false;
    m_rebuild.exchangeFace(face, {fresh.Oriented(face.Orientation())});
    return true;
  }

  TopoDS_Wire around(const TopoDS_Face& face, const TopoDS_Wire& wire)
  {
    const std::vector<Side> sides = sidesOf(face, wire);
    if (sides.size() < 3)
    {
      fail("a face meets too few others");
      return {};
    }
    std::vector<TopoDS_Vertex> corners;   // corners[i] lies between side i and the next one
    for (size_t i = 0; i < sides.size(); ++i)
    {
      corners.push_back(cornerOf(face, sides[i], sides[(i + 1) % sides.size()]));
      if (corners.back().IsNull())
        return {};
    }
    const BRep_Builder builder;
    TopoDS_Wire whole;
    builder.MakeWire(whole);
    for (size_t i = 0; i < sides.size(); ++i)
    {
      const TopoDS_Shape edge = edgeOf(face, sides[i], corners[(i + sides.size() - 1) % sides.size()], corners[i]);
      if (edge.IsNull())
        return {};
      builder.Add(whole, edge);
    }
    whole.Closed(true);
    return whole;
  }

  std::vector<Side> sidesOf(const TopoDS_Face& face, const TopoDS_Wire& wire) const
  {
    std::vector<Side> sides;
    const auto hasLooseEnd = [&](const TopoDS_Shape& edge) {
      return m_filletVertices.HasIntersection(mapOf(entitiesOf(edge, TopAbs_VERTEX)));
    };
    // True if two sides are parts of one: they lead to the same neighbour, and only a removed fillet lies between them,
    // or a vertex that an earlier fillet has left within an edge.
    const auto goesOn = [&](const Side& before, const Side& next) {
      return before.beyond.IsSame(next.beyond) &&
             (before.isNew || next.isNew ||
              ((hasLooseEnd(before.borders.back()) || hasLooseEnd(next.borders.front())) &&
               m_edgesAround.FindFromKey(TopExp::LastVertex(TopoDS::Edge(before.borders.back()), true)).Extent() == 2));
    };
    const auto join = [](Side& before, const Side& next) {
      before.borders.insert(before.borders.end(), next.borders.begin(), next.borders.end());
      before.isNew = true;
    };
    for (const TopoDS_Shape& border : inTurn(wire))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(border);
      const TopoDS_Face next = faceAcross(m_facesAt, edge, face);
      const bool isGone = !next.IsNull() && m_gone.Contains(next);
      Side side{isGone ? beyond(next, edge, face) : next, {}, {}, isGone};
      if (side.beyond.IsNull())
        continue;
      const BRepAdaptor_Curve curve(edge);
      side.way = tangentAt(curve, (curve.FirstParameter() + curve.LastParameter()) / 2).derivative *
                 (edge.Orientation() == TopAbs_REVERSED ? -1 : 1);
      if (!isGone)
        side.borders.push_back(edge);
      if (!sides.empty() && goesOn(sides.back(), side))
        join(sides.back(), side);
      else
        sides.push_back(side);
    }
    if (sides.size() > 1 && goesOn(sides.back(), sides.front()))
    {
      join(sides.back(), sides.front());
      sides.erase(sides.begin());
    }
    return sides;
  }

  // Returns the edges in the order in which the loop runs through them. Empty if it is not connected.
  static Shapes inTurn(const TopoDS_Wire& wire)
  {
    Shapes left, edges;
    for (TopoDS_Iterator edge(wire); edge.More(); edge.Next())
      left.push_back(edge.Value());
    while (!left.empty())
    {
      const auto next = std::find_if(left.begin(), left.end(), [&](const TopoDS_Shape& edge) {
        return edges.empty() || TopExp::FirstVertex(TopoDS::Edge(edge), true)
                                  .IsSame(TopExp::LastVertex(TopoDS::Edge(edges.back()), true));
      });
      if (next == left.end())
        return {};
      edges.push_back(*next);
      left.erase(next);
    }
    return edges;
  }

  // Returns the face on the other side of a fillet. Null if the border lies at an end of the fillet, or if the fillet
  // is a patch in a corner.
  TopoDS_Face beyond(const TopoDS_Face& fillet, const TopoDS_Edge& border, const TopoDS_Face& face) const
  {
    if (BRepAdaptor_Surface(fillet, false).GetType() != GeomAbs_Cylinder ||
        BRepAdaptor_Curve(border).GetType() != GeomAbs_Line)
      return {};
    TopoDS_Face found;
    for (const TopoDS_Shape& edge : entitiesOf(fillet, TopAbs_EDGE))
      if (const TopoDS_Face next = faceAcross(m_facesAt, TopoDS::Edge(edge), fillet);
          !next.IsNull() && !next.IsSame(face) && !m_gone.Contains(next) &&
          BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() == GeomAbs_Line)
        found = next;
    return found;
  }

  TopoDS_Vertex cornerOf(const TopoDS_Face& face, const Side& before, const Side& next)
  {
    if (!before.borders.empty() && !next.borders.empty())
    {
      const TopoDS_Vertex end = TopExp::LastVertex(TopoDS::Edge(before.borders.back()), true);
      if (end.IsSame(TopExp::FirstVertex(TopoDS::Edge(next.borders.front()), true)) && !m_filletVertices.Contains(end))
        return end;
    }
    std::vector<gp_Pln> planes;
    for (const TopoDS_Face& one : {face, before.beyond, next.beyond})
      if (const BRepAdaptor_Surface surface(one, false); surface.GetType() == GeomAbs_Plane)
        planes.push_back(surface.Plane());
    if (planes.size() < 3)
    {
      fail("a face beside the fillets is bent");
      return {};
    }
    const IntAna_Int3Pln meeting(planes[0], planes[1], planes[2]);
    if (!meeting.IsDone() || meeting.IsEmpty())
    {
      fail("the faces around do not meet in a point");
      return {};
    }
    const gp_Pnt place = meeting.Value();
    for (const TopoDS_Shape& corner : m_corners)
      if (BRep_Tool::Pnt(TopoDS::Vertex(corner)).Distance(place) < kSamePlace)
        return TopoDS::Vertex(corner.Oriented(TopAbs_FORWARD));
    TopoDS_Vertex corner;
    BRep_Builder().MakeVertex(corner, place, Precision::Confusion());
    m_corners.push_back(corner);
    return corner;
  }

  // Returns the edge of a side between two vertices, oriented as in the loop: the old edge, the one already made for
  // the neighbour, or a new one.
  TopoDS_Shape edgeOf(const TopoDS_Face& face, const Side& side, const TopoDS_Vertex& from, const TopoDS_Vertex& to)
  {
    if (!side.isNew && TopExp::FirstVertex(TopoDS::Edge(side.borders[0]), true).IsSame(from) &&
        TopExp::LastVertex(TopoDS::Edge(side.borders[0]), true).IsSame(to))
      return side.borders[0];
    const gp_Pnt start = BRep_Tool::Pnt(from), end = BRep_Tool::Pnt(to);
    const double length = start.Distance(end);
    if (length < 10 * Precision::Confusion() || side.way.Dot(gp_Vec(start, end)) <= 0)
    {
      fail("an edge would shrink to nothing");
      return {};
    }
    for (const EdgeWithFaces& known : m_edges)
      if (const TopoDS_Vertex first = TopExp::FirstVertex(known.edge), last = TopExp::LastVertex(known.edge);
          known.one.IsSame(side.beyond) && known.other.IsSame(face) &&
          ((first.IsSame(from) && last.IsSame(to)) || (first.IsSame(to) && last.IsSame(from))))
        return known.edge.Oriented(first.IsSame(from) ? TopAbs_FORWARD : TopAbs_REVERSED);
    const BRep_Builder builder;
    TopoDS_Edge edge;
    builder.MakeEdge(edge, new Geom_Line(start, gp_Vec(start, end)), Precision::Confusion());
    builder.Add(edge, from.Oriented(TopAbs_FORWARD));
    builder.Add(edge, to.Oriented(TopAbs_REVERSED));
    builder.Range(edge, 0, length);
    m_edges.push_back({edge, face, side.beyond});
    for (const TopoDS_Shape& old : side.borders)
      m_rebuild.exchangeEdge(old, TopoDS::Edge(edge.Oriented(old.Orientation())));
    return edge;
  }

  TopoDS_Shape m_body;
  FacesAtEdges m_facesAt;
  EdgesAtVertices m_edgesAround;
  TopTools_MapOfShape m_gone;
  Rebuild m_rebuild;
  Shapes m_corners;   // vertices at which faces may meet: those of the fillets, and new ones
  TopTools_MapOfShape m_filletVertices;
  std::vector<EdgeWithFaces> m_edges;   // new edges, oriented as in the loop of their first face
  const char* m_why = "";
};

}   // namespace

Outcome removeFilletsBetweenPlanes(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& fillets)
{
  return FilletRemoval(body, fillets).run();
}

}   // namespace kel
