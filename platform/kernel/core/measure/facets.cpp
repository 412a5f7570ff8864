#include "facets.h"

#include "facetGaps.h"
#include "mesh/meshing.h"
#include "shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <deque>

namespace kel {
namespace {

constexpr double kChordShare = 5e-4, kSmallestChordShare = 1e-5;
constexpr double kAngle = 0.35, kSmallestAngle = 0.01;

// Hands out one point for each place that several faces share.
class Points
{
public:
  explicit Points(std::vector<gp_Pnt>& all) : m_all(all) {}

  int add(const gp_Pnt& point)
  {
    m_all.push_back(point);
    return int(m_all.size()) - 1;
  }

  int ofVertex(const TopoDS_Vertex& vertex)
  {
    if (const int* known = m_vertices.Seek(vertex))
      return *known;
    const int point = add(BRep_Tool::Pnt(vertex));
    m_vertices.Bind(vertex, point);
    return point;
  }

  // The points along an edge; `inner` gives their places the first time.
  template<class F>
  const std::vector<int>& ofEdge(const TopoDS_Edge& edge, int count, F&& inner)
  {
    const int* known = m_edges.Seek(edge);
    if (!known)
    {
      m_edges.Bind(edge, int(m_lines.size()));
      std::vector<int>& line = m_lines.emplace_back();
      const TopoDS_Edge forward = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
      line.push_back(ofVertex(TopExp::FirstVertex(forward)));
      const bool flat = BRep_Tool::Degenerated(edge);   // all its points are one
      for (int i = 1; i + 1 < count; i++)
        line.push_back(flat ? line.front() : add(inner(i)));
      line.push_back(ofVertex(TopExp::LastVertex(forward)));
      known = m_edges.Seek(edge);
    }
    return m_lines[size_t(*known)];
  }

private:
  std::vector<gp_Pnt>& m_all;
  TopTools_DataMapOfShapeInteger m_vertices, m_edges;
  std::deque<std::vector<int>> m_lines;
};

// `whole` tells that the triangles reach every border: a triangulation of so many points can only have one number of them.
FaceFacets facetsOfFace(const TopoDS_Face& face, Points& points, bool& whole)
{
  whole = false;
  FaceFacets facets;
  TopLoc_Location location;
  const Handle(Poly_Triangulation)& mesh = BRep_Tool::Triangulation(face, location);
  if (mesh.IsNull())
    return facets;
  const auto node = [&](int i) { return mesh->Node(i).Transformed(location.Transformation()); };

  int loops = 0, onBorder = 0;
  for (TopoDS_Iterator loop(face); loop.More(); loop.Next())
    loops++;
  facets.points.assign(size_t(mesh->NbNodes()), -1);
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    // A seam comes twice, once for each of its sides.
    const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
    const Handle(Poly_PolygonOnTriangulation)& line = BRep_Tool::PolygonOnTriangulation(edge, mesh, location);
    if (line.IsNull())
      continue;
    const std::vector<int>& shared =
      points.ofEdge(edge, line->NbNodes(), [&](int i) { return node(line->Node(i + 1)); });
    for (int i = 0; i < line->NbNodes() && i < int(shared.size()); i++)
      facets.points[size_t(line->Node(i + 1)) - 1] = shared[size_t(i)];
  }
  for (int i = 1; i <= mesh->NbNodes(); i++)
  {
    if (facets.points[size_t(i) - 1] >= 0)
      onBorder++;
    else
      facets.points[size_t(i) - 1] = points.add(node(i));
    facets.places.push_back(mesh->HasUVNodes() ? mesh->UVNode(i) : gp_Pnt2d());
  }

  whole = mesh->NbTriangles() == 2 * mesh->NbNodes() - onBorder + 2 * loops - 4;
  const bool inward = (face.Orientation() == TopAbs_REVERSED) != location.Transformation().IsNegative();
  for (int i = 1; i <= mesh->NbTriangles(); i++)
  {
    int a, b, c;
    mesh->Triangle(i).Get(a, b, c);
    if (inward)
      std::swap(b, c);
    const auto at = [&](int corner) { return facets.points[size_t(corner) - 1]; };
    if (at(a) != at(b) && at(b) != at(c) && at(c) != at(a))   // at a pole one side has no length
      facets.triangles.push_back({a - 1, b - 1, c - 1});
  }
  return facets;
}

// The sides that the triangles of a face must have along its borders.
std::vector<std::pair<int, int>> borderOf(const TopoDS_Face& face, Points& points)
{
  std::vector<std::pair<int, int>> border;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopAbs_Orientation side = walk.Current().Orientation();
    const std::vector<int>& line = points.ofEdge(TopoDS::Edge(walk.Current()), 2, [](int) { return gp_Pnt(); });
    for (size_t i = 1; i < line.size(); i++)
      if (side == TopAbs_FORWARD)
        border.emplace_back(line[i - 1], line[i]);
      else if (side == TopAbs_REVERSED)
        border.emplace_back(line[i], line[i - 1]);
  }
  return border;
}

}   // namespace

FacetSize usable(FacetSize size, double bodySize)
{
  size.chord = size.chord > 0 ? std::max(size.chord, kSmallestChordShare * bodySize) : kChordShare * bodySize;
  size.chord = std::max(size.chord, Precision::Confusion());
  size.angle = size.angle > 0 ? std::clamp(size.angle, kSmallestAngle, M_PI_2) : kAngle;
  return size;
}

std::vector<gp_Pnt> polylineOf(const Adaptor3d_Curve& curve, FacetSize size)
{
  if (curve.GetType() == GeomAbs_Line)
    return {curve.Value(curve.FirstParameter()), curve.Value(curve.LastParameter())};
  const GCPnts_TangentialDeflection steps(curve, size.angle, size.chord);
  std::vector<gp_Pnt> line;
  for (int i = 1; i <= steps.NbPoints(); i++)
    line.push_back(steps.Value(i));
  return line;
}

Facets facetsOf(const Body& body, FacetSize asked)
{
  Facets facets;
  const FacetSize size = usable(asked, sizeOf(body.shape));
  facets.chord = size.chord;
  MeshedCopy copy = meshed(body.shape, size.chord, size.angle);

  Points points(facets.points);
  std::vector<std::pair<size_t, TopoDS_Face>> torn;
  for (const Face* face : body.faces)
  {
    const TopoDS_Face copied = TopoDS::Face(copy.of(face->shape).Oriented(face->shape.Orientation()));
    bool whole;
    facets.faces.push_back(facetsOfFace(copied, points, whole));
    if (!whole)
      torn.emplace_back(facets.faces.size() - 1, copied);
  }
  // Only now all edges have their points.
  for (const auto& [index, face] : torn)
    closeGaps(facets.faces[index], borderOf(face, points), facets.points, face);
  for (const Edge* edge : body.edges)
  {
    const TopoDS_Edge copied = TopoDS::Edge(copy.of(edge->shape));
    std::vector<gp_Pnt> line;   // only for edges without faces
    if (!edge->uses.empty() && !edge->uses[0]->loop)
      line = polylineOf(BRepAdaptor_Curve(edge->shape), size);
    facets.edges.push_back(
      points.ofEdge(copied, std::max(2, int(line.size())), [&](int i) { return line[size_t(i)]; }));
  }
  return facets;
}

}   // namespace kel
