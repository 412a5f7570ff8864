/*
 * Triangulates one face from its borders alone and stores the result in the face and its edges.
 * Each wire becomes a loop of nodes, the loops are joined to one polygon, its ears are cut off,
 * and inner sides are halved where they stray from the surface. Nodes are indices into two lists
 * that grow together, places on the surface and points in space. The scale has to be set before
 * anything is measured, and nothing is written until the triangles are final.
 */
#include "plainMesh.h"

#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <Geom2d_Curve.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array1OfPnt2d.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <vector>

namespace kel {

namespace {

// In radians, about 20 degrees: a full circle gets some 18 chords even where the chord alone would
// allow fewer.
constexpr double kAngle = 0.35;
// Looked at only between rounds of refine(), so the last round may end above it.
constexpr size_t kMostNodes = 20000;

// One occurrence of an edge in a wire. A seam occurs twice, with the same parameters but different
// nodes, for its two sides have different places on the surface.
struct Use
{
  TopoDS_Edge edge;
  std::vector<double> parameters;   // rising
  std::vector<int> nodes;           // likewise
};

bool isFlat(const TopoDS_Face& face)
{
  return BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane;
}

class Triangulator
{
public:
  // With the face turned forward, its wires run as the surface sees them, which the signs of the
  // areas below rely on. A plane is taken without the bounds of the face, as its places come from
  // points in space.
  Triangulator(const TopoDS_Face& face, double chord)
    : m_face(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), m_surface(m_face, !isFlat(m_face)), m_chord(chord)
  {}

  bool run()
  {
    const double u = (m_surface.FirstUParameter() + m_surface.LastUParameter()) / 2;
    const double v = (m_surface.FirstVParameter() + m_surface.LastVParameter()) / 2;
    gp_Pnt point;
    gp_Vec du, dv;
    m_surface.D1(u, v, point, du, dv);
    // Brings both parameters to roughly the lengths they have in space. On a cylinder of radius
    // 50, u counts 50 times and v once, so 0.1 in u measures 5. The lower limit keeps places apart
    // where a derivative vanishes.
    m_scale = {std::max(du.Magnitude(), kRounding), std::max(dv.Magnitude(), kRounding)};

    std::vector<std::vector<int>> loops = readLoops();
    if (loops.empty())
      return false;
    cutEars(joined(std::move(loops)));
    refine();
    write();
    return !m_triangles.empty();
  }

private:
  gp_XY at(int node) const
  {
    return {m_places[size_t(node)].X() * m_scale.X(), m_places[size_t(node)].Y() * m_scale.Y()};
  }

  // Takes the point from the surface and not from the edge's curve, and returns the index that
  // both lists share.
  int add(const gp_Pnt2d& place)
  {
    m_places.push_back(place);
    m_points.push_back(m_surface.Value(place.X(), place.Y()));
    return int(m_places.size()) - 1;
  }

  // As a neighbour has divided the edge; otherwise by its own shape.
  std::vector<double> parametersOf(const TopoDS_Edge& edge) const
  {
    // Taking over the neighbour's parameters is what makes the points on both sides of the border
    // match.
    Handle(Poly_PolygonOnTriangulation) line;
    Handle(Poly_Triangulation) mesh;
    TopLoc_Location place;
    BRep_Tool::PolygonOnTriangulation(edge, line, mesh, place);
    if (!line.IsNull() && line->HasParameters())
      return {line->Parameters()->begin(), line->Parameters()->end()};
    double first, last;
    BRep_Tool::Range(edge, first, last);
    // Such an edge has no curve in space to be measured, only a stretch of the surface's
    // parameters. A range from 0 to 6 gives 0, 2, 4 and 6.
    if (BRep_Tool::Degenerated(edge))
      return {first, (2 * first + last) / 3, (first + 2 * last) / 3, last};
    const BRepAdaptor_Curve curve(edge);
    const GCPnts_TangentialDeflection steps(curve, kAngle, m_chord);
    std::vector<double> parameters;
    for (int i = 1; i <= steps.NbPoints(); i++)
      parameters.push_back(steps.Parameter(i));
    return parameters;
  }

  // False for an edge without a place on the surface.
  bool addNodes(Use& use)
  {
    // On a plane, the points in space are projected, so the edge needs no curve on the surface. A
    // degenerated edge has no points to project and takes the other way.
    if (m_surface.GetType() == GeomAbs_Plane && !BRep_Tool::Degenerated(use.edge))
    {
      const BRepAdaptor_Curve curve(use.edge);
      for (double parameter : use.parameters)
      {
        double u, v;
        ElSLib::Parameters(m_surface.Plane(), curve.Value(parameter), u, v);
        use.nodes.push_back(add({u, v}));
      }
      return true;
    }
    double first, last;
    // The edge is passed with its orientation, for that selects which of the two curves of a seam
    // is meant.
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(use.edge, m_face, first, last);
    if (curve.IsNull())
      return false;
    for (double parameter : use.parameters)
      use.nodes.push_back(add(curve->Value(parameter)));
    return true;
  }

  // Each wire as nodes in its direction. Its edges follow each other by their places on the surface.
  std::vector<std::vector<int>> readLoops()
  {
    std::vector<std::vector<int>> loops;
    for (TopExp_Explorer wire(m_face, TopAbs_WIRE); wire.More(); wire.Next())
    {
      std::vector<std::vector<int>> lines;
      for (TopExp_Explorer walk(wire.Current(), TopAbs_EDGE); walk.More(); walk.Next())
      {
        const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
        if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED)
          continue;
        Use use{edge, parametersOf(edge), {}};
        if (!addNodes(use))
          return {};
        lines.push_back(use.nodes);
        // Only the copy for the loop is turned round; the use keeps its nodes in the order of its
        // parameters, as write() needs them.
        if (edge.Orientation() == TopAbs_REVERSED)
          std::reverse(lines.back().begin(), lines.back().end());
        m_uses.push_back(std::move(use));
      }
      if (lines.empty())
        continue;
      std::vector<int> loop;
      size_t next = 0;
      while (true)
      {
        loop.insert(loop.end(), lines[next].begin(),
                    lines[next].end() - 1);   // the next line starts where this one ends
        const gp_XY end = at(lines[next].back());
        lines.erase(lines.begin() + long(next));
        if (lines.empty())
          break;
        // The next line is the one that starts nearest to this end, measured on the surface.
        // Vertices would not do: at a seam, one vertex has places on both sides.
        next = size_t(std::min_element(lines.begin(), lines.end(),
                                       [&](const auto& a, const auto& b) {
                                         return (at(a.front()) - end).SquareModulus() <
                                                (at(b.front()) - end).SquareModulus();
                                       }) -
                      lines.begin());
      }
      loops.push_back(std::move(loop));
    }
    return loops;
  }

  // One polygon: each hole is joined to the rest across the shortest way, which is walked there and back.
  std::vector<int> joined(std::vector<std::vector<int>> loops) const
  {
    // Twice the signed area, positive for counter-clockwise loops. An outline of 10 by 10 gives
    // 200, a clockwise hole of 2 by 2 gives -8, so sorting downwards puts the outline first.
    const auto area = [&](const std::vector<int>& loop) {
      double sum = 0;
      for (size_t i = 0; i < loop.size(); i++)
        sum += at(loop[i]).Crossed(at(loop[(i + 1) % loop.size()]));
      return sum;
    };
    std::sort(loops.begin(), loops.end(), [&](const auto& a, const auto& b) { return area(a) > area(b); });
    std::vector<int> whole = std::move(loops.front());
    loops.erase(loops.begin());
    // Each round takes the hole nearest to the polygon so far, which includes the holes already
    // joined, so a hole may be reached by way of another.
    while (!loops.empty())
    {
      double shortest = std::numeric_limits<double>::max();
      size_t which = 0, from = 0, to = 0;
      for (size_t loop = 0; loop < loops.size(); loop++)
        for (size_t i = 0; i < whole.size(); i++)
          for (size_t j = 0; j < loops[loop].size(); j++)
            if (const double way = (at(whole[i]) - at(loops[loop][j])).SquareModulus(); way < shortest)
            {
              shortest = way;
              which = loop;
              from = i;
              to = j;
            }
      std::vector<int> hole = std::move(loops[which]);
      loops.erase(loops.begin() + long(which));
      // Hole 4 5 6, joined from node 1 of 0 1 2 3 to its node 5, is turned to 5 6 4 and extended
      // by 5 and 1. The polygon becomes 0 1 5 6 4 5 1 2 3.
      std::rotate(hole.begin(), hole.begin() + long(to), hole.end());
      hole.push_back(hole.front());
      hole.push_back(whole[from]);
      whole.insert(whole.begin() + long(from) + 1, hole.begin(), hole.end());
    }
    return whole;
  }

  // Takes away one corner per round, whether or not a good one exists, so a polygon of 9 nodes
  // always makes 7 triangles and no side is left out.
  void cutEars(std::vector<int> polygon)
  {
    while (polygon.size() > 2)
    {
      const size_t size = polygon.size();
      size_t ear = 0;
      double best = -std::numeric_limits<double>::max();
      for (size_t i = 0; i < size; i++)
      {
        const int a = polygon[(i + size - 1) % size], b = polygon[i], c = polygon[(i + 1) % size];
        const gp_XY pa = at(a), pb = at(b), pc = at(c);
        const double area = (pb - pa).Crossed(pc - pa);
        // The height of the corner over the side that cutting it leaves, divided by that side: 0.5
        // for a right angle with equal legs, 0 for a flat corner, negative for a reflex one. The
        // lower limit prevents a division by zero where a way is walked there and back and both
        // neighbours are the same node.
        double quality = area / std::max((pc - pa).SquareModulus(), gp::Resolution());
        if (quality <= best)
          continue;
        // An ear that holds other corners, or has one on the side that it leaves, comes last: only crossing chords leave no
        // other.
        const auto inside = [&](const gp_XY& p) {
          // The triangle's own corners, and their repetitions from joined holes, give zero at one
          // of the first two sides and so never count. The third side has its slack the other way,
          // to catch corners lying on it.
          const double slack = kRounding * std::abs(area);
          return (pb - pa).Crossed(p - pa) > slack && (pc - pb).Crossed(p - pb) > slack &&
                 (pa - pc).Crossed(p - pc) > -slack;
        };
        if (area > 0 && std::any_of(polygon.begin(), polygon.end(), [&](int node) { return inside(at(node)); }))
          quality = -1e6;
        // Asked again because the quality may just have been lowered.
        if (quality > best)
        {
          best = quality;
          ear = i;
        }
      }
      m_triangles.push_back({polygon[(ear + size - 1) % size], polygon[ear], polygon[(ear + 1) % size]});
      polygon.erase(polygon.begin() + long(ear));
    }
  }

  // Halves inner sides that run too far from the surface, the longest first.
  void refine()
  {
    for (bool changed = true; changed && m_places.size() < kMostNodes;)
    {
      changed = false;
      // Collected anew each round, as cutting changes the triangles. The smaller node comes first,
      // so both triangles find the same entry.
      std::map<std::pair<int, int>, std::vector<size_t>> sides;
      for (size_t i = 0; i < m_triangles.size(); i++)
        for (size_t k = 0; k < 3; k++)
          sides[std::minmax(m_triangles[i][k], m_triangles[i][(k + 1) % 3])].push_back(i);
      std::vector<std::pair<double, std::pair<int, int>>> far;
      for (const auto& [side, owners] : sides)
      {
        // Sides with one owner are the border, which must stay as the neighbours have it.
        if (owners.size() != 2)
          continue;
        const gp_Pnt &a = m_points[size_t(side.first)], &b = m_points[size_t(side.second)];
        const gp_XY middle = (m_places[size_t(side.first)].XY() + m_places[size_t(side.second)].XY()) / 2;
        // A side across 0.4 radians of a cylinder of radius 10 is off by 0.2 in its middle. With a
        // chord of 0.1 it is halved, and its halves, off by 0.05, stay.
        if (m_surface.Value(middle.X(), middle.Y()).Distance(gp_Pnt((a.XYZ() + b.XYZ()) / 2)) > m_chord)
          far.emplace_back(a.SquareDistance(b), side);
      }
      std::sort(far.rbegin(), far.rend());
      std::vector<char> cut(m_triangles.size(), false);
      for (const auto& [length, side] : far)
      {
        const std::vector<size_t>& owners = sides[side];
        // The owners listed for a side hold only until one of them is cut. A side passed over here
        // is found again in the next round.
        if (cut[owners[0]] || cut[owners[1]])
          continue;
        const int middle = add((m_places[size_t(side.first)].XY() + m_places[size_t(side.second)].XY()) / 2);
        for (size_t owner : owners)
        {
          cut[owner] = changed = true;
          std::array<int, 3> other = m_triangles[owner];
          // With 9 in the middle of side 1 2, triangle 1 2 3 becomes 9 2 3 and its copy 1 9 3,
          // both running the same way as before.
          std::replace(m_triangles[owner].begin(), m_triangles[owner].end(), side.first, middle);
          std::replace(other.begin(), other.end(), side.second, middle);
          m_triangles.push_back(other);
        }
      }
    }
  }

  void write() const
  {
    TColgp_Array1OfPnt points(1, int(m_points.size()));
    TColgp_Array1OfPnt2d places(1, int(m_places.size()));
    for (size_t i = 0; i < m_points.size(); i++)
    {
      points(int(i) + 1) = m_points[i];
      places(int(i) + 1) = m_places[i];
    }
    // A face thinner than the chord has no triangles; the engine wants one all the same.
    Poly_Array1OfTriangle triangles(1, std::max(1, int(m_triangles.size())));
    triangles.Init(Poly_Triangle(1, 1, 1));
    for (size_t i = 0; i < m_triangles.size(); i++)
      triangles(int(i) + 1) = Poly_Triangle(m_triangles[i][0] + 1, m_triangles[i][1] + 1, m_triangles[i][2] + 1);
    const Handle(Poly_Triangulation) mesh = new Poly_Triangulation(points, places, triangles);
    mesh->Deflection(m_chord);
    const BRep_Builder builder;
    builder.UpdateFace(m_face, mesh);

    const auto lineOf = [](const Use& use) {
      TColStd_Array1OfInteger nodes(1, int(use.nodes.size()));
      TColStd_Array1OfReal parameters(1, int(use.nodes.size()));
      for (size_t i = 0; i < use.nodes.size(); i++)
      {
        nodes(int(i) + 1) = use.nodes[i] + 1;
        parameters(int(i) + 1) = use.parameters[i];
      }
      return Handle(Poly_PolygonOnTriangulation)(new Poly_PolygonOnTriangulation(nodes, parameters));
    };
    for (size_t i = 0; i < m_uses.size(); i++)
    {
      // IsSame ignores orientation, so it finds the other side of a seam. Both sides are stored in
      // one call, made for the forward use with its own nodes first; the reversed use adds
      // nothing.
      const auto twin = std::find_if(m_uses.begin(), m_uses.end(), [&](const Use& use) {
        return &use != &m_uses[i] && use.edge.IsSame(m_uses[i].edge);
      });
      if (twin == m_uses.end())
        builder.UpdateEdge(m_uses[i].edge, lineOf(m_uses[i]), mesh);
      else if (m_uses[i].edge.Orientation() == TopAbs_FORWARD)   // a seam
        builder.UpdateEdge(m_uses[i].edge, lineOf(m_uses[i]), lineOf(*twin), mesh);
    }
  }

  // Must stay ahead of m_surface, which is built from it.
  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  double m_chord;
  gp_XY m_scale;
  std::vector<Use> m_uses;
  std::vector<gp_Pnt2d> m_places;
  std::vector<gp_Pnt> m_points;
  std::vector<std::array<int, 3>> m_triangles;
};

}   // namespace

bool triangulatePlainly(const TopoDS_Face& face, double chord)
{
  return Triangulator(face, chord).run();
}

}   // namespace kel
