#include "reshape.h"

#include "../planar.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cstddef>
#include <optional>

namespace kel {

namespace {

constexpr const char* kHasHoles = "a face with holes cannot be divided into triangles";

struct Corner
{
  TopoDS_Vertex vertex;   // after the change
  gp_Pnt before;
  bool moved;
};

// A loop of the face: its vertices, and the edges that begin at them.
struct Loop
{
  std::vector<Corner> corners;
  std::vector<TopoDS_Edge> edges;   // after the change
  bool still = true, straight = true;

  Loop(const Rebuild& now, const TopoDS_Shape& wire)
  {
    for (const TopoDS_Edge& old : edgesAlong(wire))
    {
      const TopoDS_Edge edge = now.edgeNow(old);
      still &= !now.isExchanged(old);
      straight &= BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line;
      edges.push_back(TopoDS::Edge(edge.Oriented(old.Orientation())));
      const TopoDS_Vertex start = TopExp::FirstVertex(old, true);
      corners.push_back({now.vertexNow(start), BRep_Tool::Pnt(start), now.isMoved(start)});
    }
  }
};

class Division
{
public:
  Division(const Rebuild& now, const TopoDS_Face& old)
    : m_now(now), m_old(old), m_normal(planeOf(TopoDS::Face(old.Oriented(TopAbs_FORWARD)))->Axis().Direction())
  {}

  std::vector<TopoDS_Shape> run()
  {
    if (!readBorders())
      return {};
    std::vector<TopoDS_Shape> parts;
    while (m_corners.size() > 3 && hasMoved())
    {
      const std::optional<size_t> ear = nextEar();
      if (!ear)
        return fail("a face cannot be divided into triangles");
      parts.push_back(piece({before(*ear), m_corners[*ear], after(*ear)}, {}));
      m_corners.erase(m_corners.begin() + std::ptrdiff_t(*ear));
    }
    if (!m_holes.empty() && hasMoved())
      return fail(kHasHoles);
    parts.push_back(piece(m_corners, m_holes));
    if (std::any_of(parts.begin(), parts.end(), [](const TopoDS_Shape& part) { return part.IsNull(); }))
      return fail("a face would shrink to nothing");
    return parts;
  }

  const char* why() const { return m_why; }

private:
  // Reads the loops of the face. Fails if the outer loop has curved edges, because only straight ones can be divided,
  // or if a hole has moved.
  bool readBorders()
  {
    const TopoDS_Wire outline = BRepTools::OuterWire(m_old);
    for (TopoDS_Iterator wire(m_old.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      const Loop loop(m_now, wire.Value());
      const bool isOutline = wire.Value().IsSame(outline);
      if (isOutline && loop.straight && loop.corners.size() > 2)
      {
        m_corners = loop.corners;
        m_edges = loop.edges;
      }
      else if (!isOutline && loop.still)
      {
        m_holes.push_back(wire.Value());
        for (const Corner& corner : loop.corners)
          m_obstacles.push_back(corner.before);
      }
      else
      {
        m_why = isOutline ? "a face with bent borders cannot be divided into triangles" : kHasHoles;
        return false;
      }
    }
    return true;
  }

  bool hasMoved() const
  {
    return std::any_of(m_corners.begin(), m_corners.end(), [](const Corner& corner) { return corner.moved; });
  }

  const Corner& before(size_t i) const { return m_corners[(i + m_corners.size() - 1) % m_corners.size()]; }
  const Corner& after(size_t i) const { return m_corners[(i + 1) % m_corners.size()]; }

  // Returns the vertex to cut off next: a moved one if one of them is an ear, otherwise any other ear. Nothing if there
  // is none.
  std::optional<size_t> nextEar() const
  {
    std::optional<size_t> ear;
    for (size_t i = 0; i < m_corners.size(); ++i)
      if ((!ear || m_corners[i].moved) && isEar(i))
      {
        ear = i;
        if (m_corners[i].moved)
          break;
      }
    return ear;
  }

  // True if the triangle of a vertex and its two neighbours lies in the face and contains no other vertex. False at a
  // reflex or straight angle.
  bool isEar(size_t i) const
  {
    const gp_Pnt &a = before(i).before, &b = m_corners[i].before, &c = after(i).before;
    const auto turn = [&](const gp_Pnt& from, const gp_Pnt& over, const gp_Pnt& to) {
      return gp_Vec(from, over).Crossed(gp_Vec(over, to)).Dot(m_normal);
    };
    const auto isInside = [&](const gp_Pnt& point) {
      return turn(a, b, point) >= 0 && turn(b, c, point) >= 0 && turn(c, a, point) >= 0;
    };
    return turn(a, b, c) > Precision::Confusion() &&
           std::none_of(m_corners.begin(), m_corners.end(),
                        [&](const Corner& corner) {
                          return &corner != &before(i) && &corner != &m_corners[i] && &corner != &after(i) &&
                                 isInside(corner.before);
                        }) &&
           std::none_of(m_obstacles.begin(), m_obstacles.end(), isInside);
  }

  // Returns a flat face between the changed vertices; null if it would have no area.
  TopoDS_Face piece(const std::vector<Corner>& corners, const std::vector<TopoDS_Shape>& holes)
  {
    const BRep_Builder builder;
    const gp_Pnt origin = BRep_Tool::Pnt(corners[0].vertex);
    gp_Vec area;
    TopoDS_Wire wire;
    builder.MakeWire(wire);
    for (size_t i = 0; i < corners.size(); ++i)
    {
      const TopoDS_Vertex &from = corners[i].vertex, &to = corners[(i + 1) % corners.size()].vertex;
      area += gp_Vec(origin, BRep_Tool::Pnt(from)).Crossed(gp_Vec(origin, BRep_Tool::Pnt(to)));
      builder.Add(wire, edgeBetween(from, to));
    }
    wire.Closed(true);
    TopoDS_Face face;
    if (area.Magnitude() < Precision::Confusion())
      return face;
    builder.MakeFace(face, new Geom_Plane(gp_Pln(origin, area)), Precision::Confusion());
    builder.Add(face, wire);
    for (const TopoDS_Shape& hole : holes)
      builder.Add(face, hole);
    face.Orientation(m_old.Orientation());
    return face;
  }

  // Returns the edge between two vertices: one of the outer loop or of an earlier piece, otherwise a new one.
  TopoDS_Edge edgeBetween(const TopoDS_Vertex& from, const TopoDS_Vertex& to)
  {
    for (const TopoDS_Edge& edge : m_edges)
    {
      const TopoDS_Vertex start = TopExp::FirstVertex(edge, true), end = TopExp::LastVertex(edge, true);
      if (start.IsSame(from) && end.IsSame(to))
        return edge;
      if (start.IsSame(to) && end.IsSame(from))
        return TopoDS::Edge(edge.Reversed());
    }
    m_edges.push_back(BRepBuilderAPI_MakeEdge(from, to));
    return m_edges.back();
  }

  std::vector<TopoDS_Shape> fail(const char* why)
  {
    m_why = why;
    return {};
  }

  const Rebuild& m_now;
  const TopoDS_Face& m_old;
  const gp_Dir m_normal;
  std::vector<Corner> m_corners;      // of the part that is still to be divided
  std::vector<TopoDS_Edge> m_edges;   // of the outline, and those between pieces
  std::vector<TopoDS_Shape> m_holes;
  std::vector<gp_Pnt> m_obstacles;   // corners of the holes
  const char* m_why = "";
};

}   // namespace

std::vector<TopoDS_Shape> dividedFace(const Rebuild& now, const TopoDS_Face& old, const char*& why)
{
  Division division(now, old);
  std::vector<TopoDS_Shape> parts = division.run();
  why = division.why();
  return parts;
}

}   // namespace kel
