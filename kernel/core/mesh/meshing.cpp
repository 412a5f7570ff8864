#include "meshing.h"

#include "../tolerances.h"
#include "chart.h"
#include "defaultFloatingPointScope.h"
#include "engineFaults.h"
#include "regionMesh.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <OSD_Parallel.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <memory>

namespace kel {

namespace {

constexpr size_t kMostNodes = 200000;   // per face, whatever tolerance is asked for

bool isStraight(Handle(Geom2d_Curve) curve)
{
  while (const Handle(Geom2d_TrimmedCurve) part = Handle(Geom2d_TrimmedCurve)::DownCast(curve))
    curve = part->BasisCurve();
  return !Handle(Geom2d_Line)::DownCast(curve).IsNull();
}

}   // namespace

// Triangulates one face. While run() works, it only reads the divided edges of the mesh and writes to this object, so several faces
// can be processed in parallel.
class ShapeMesh::FaceMesher
{
public:
  FaceMesher(const TopoDS_Shape& face, ShapeMesh& mesh)
    : m_face(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), m_surface(m_face, false), m_size(mesh.m_size),
      m_isFlat(m_surface.GetType() == GeomAbs_Plane),
      m_isTurned((face.Orientation() == TopAbs_REVERSED) != face.Location().Transformation().IsNegative())
  {
    int wire = 0;
    for (TopExp_Explorer loop(m_face, TopAbs_WIRE); loop.More(); loop.Next(), ++wire)
      for (TopoDS_Iterator walk(loop.Current()); walk.More(); walk.Next())
      {
        const TopoDS_Edge& edge = TopoDS::Edge(walk.Value());
        const bool isReversed = edge.Orientation() == TopAbs_REVERSED, isPole = BRep_Tool::Degenerated(edge);
        if ((edge.Orientation() != TopAbs_FORWARD && !isReversed) ||
            (m_isFlat && isPole))   // a degenerate edge on a plane is only a point
          continue;
        const Line& line = mesh.lineOf(edge);
        Use& use = m_uses.emplace_back(Use{wire, int(&line - mesh.m_lines.data()), isReversed, isPole});
        if (m_isFlat)
          continue;
        use.curve = BRep_Tool::CurveOnSurface(edge, m_face, use.first, use.last);
        if (use.curve.IsNull())
          throw Standard_Failure("an edge has no place on its face");
      }
  }

  // Adds points to edges that deviate too much from a straight line in the chart between two of their points.
  void followBorders(ShapeMesh& mesh)
  {
    if (m_isFlat)
      return;
    chooseChart(mesh);
    for (const Use& use : m_uses)
      if (isBent(use))
      {
        Line& line = mesh.m_lines[use.line];
        std::vector<double> finer = {line.parameters.front()};
        for (size_t i = 1; i < line.parameters.size(); ++i)
          follow(*use.curve, line.parameters[i - 1], line.parameters[i], 0, finer);
        if (finer.size() > line.parameters.size())
          mesh.divide(line, std::move(finer));
      }
  }

  // Divides the face into triangles.
  void run(const ShapeMesh& mesh)
  {
    placeBorders(mesh);
    std::vector<std::vector<int>> polygons;
    for (auto use = m_uses.begin(); use != m_uses.end();)
    {
      std::vector<std::vector<int>> lines;
      for (const int wire = use->wire; use != m_uses.end() && use->wire == wire; ++use)
      {
        lines.push_back(use->nodes);
        if (use->isReversed)
          std::reverse(lines.back().begin(), lines.back().end());
      }
      addPolygons(std::move(lines), polygons);
    }
    if (polygons.empty())
      return;
    std::vector<gp_XY> nodes;
    for (const Node& node : m_nodes)
      nodes.push_back(m_chart.fromSurface(node.place));
    RegionMesh region(std::move(nodes), std::move(polygons));
    if (!m_isFlat)
    {
      fill(region, mesh);
      refine(region);
    }
    write(region);
  }

  // Returns the triangles, and appends the points within the face to those of the mesh.
  FaceFacets take(std::vector<gp_Pnt>& points)
  {
    for (const gp_Pnt& point : m_inner)
    {
      m_facets.points.push_back(int(points.size()));
      points.push_back(point);
    }
    return std::move(m_facets);
  }

private:
  struct Use
  {
    int wire, line;
    bool isReversed, isPole;
    Handle(Geom2d_Curve) curve = {};   // pcurve; null on planes
    double first = 0, last = 0;
    std::vector<int> nodes = {};   // along the edge, as indices into m_nodes
  };
  struct Node
  {
    gp_XY place;
    int point;   // index in the whole mesh
  };

  gp_Pnt valueAt(const gp_XY& place) const { return m_surface.Value(place.X(), place.Y()); }

  // True if the edge may deviate from a straight line in the chart between two of its points.
  bool isBent(const Use& use) const { return !use.isPole && (m_chart.isStereographic() || !isStraight(use.curve)); }

  // Chooses a stereographic chart for a sphere. If all edges are straight in the parameters of the sphere, these stay the chart,
  // and the face gets facets in rows.
  void chooseChart(const ShapeMesh& mesh)
  {
    const auto isAlong = [](const Use& use) { return isStraight(use.curve); };
    if (m_surface.GetType() != GeomAbs_Sphere || std::all_of(m_uses.begin(), m_uses.end(), isAlong))
      return;
    std::vector<std::pair<gp_XY, gp_XY>> sides;
    for (const Use& use : m_uses)
    {
      std::vector<double> parameters = mesh.m_lines[use.line].parameters;
      if (use.isPole)
        parameters = {use.first, use.last};
      // Near a pole a straight line between two parameters may be a long detour on the sphere, so each piece is divided further.
      constexpr int kParts = 8;
      for (size_t i = 1; i < parameters.size(); ++i)
        for (int part = 0; part < kParts; ++part)
        {
          const auto at = [&](int end) {
            return use.curve->Value(parameters[i - 1] + (parameters[i] - parameters[i - 1]) * end / kParts).XY();
          };
          sides.emplace_back(at(part + use.isReversed), at(part + !use.isReversed));
        }
    }
    const auto chart = Chart::ofSphere(m_surface.Sphere().Radius(), m_size, sides);
    if (!chart)
      return;
    m_chart = *chart;
    // In this chart seams and poles are places like any other, so their edges are not needed.
    std::vector<int> uses(mesh.m_lines.size());
    for (const Use& use : m_uses)
      ++uses[use.line];
    const auto isInner = [&](const Use& use) { return use.isPole || uses[use.line] > 1; };
    m_uses.erase(std::remove_if(m_uses.begin(), m_uses.end(), isInner), m_uses.end());
  }

  void follow(const Geom2d_Curve& curve, double from, double to, int depth, std::vector<double>& finer) const
  {
    constexpr int kDeepest = 8;
    const gp_XY start = curve.Value(from).XY(), end = curve.Value(to).XY();
    const gp_Pnt there = valueAt(curve.Value((from + to) / 2).XY());
    const gp_Pnt straight = valueAt(m_chart.toSurface((m_chart.fromSurface(start) + m_chart.fromSurface(end)) / 2));
    const gp_Vec along(valueAt(start), valueAt(end)), aside(there, straight);
    const double length = along.Magnitude();
    const double distance = length > gp::Resolution() ? aside.CrossMagnitude(along) / length : aside.Magnitude();
    if (distance > 2 * m_size.chord && depth < kDeepest)
    {
      follow(curve, from, (from + to) / 2, depth + 1, finer);
      follow(curve, (from + to) / 2, to, depth + 1, finer);
    }
    else
      finer.push_back(to);
  }

  int add(const gp_XY& place, int point)
  {
    m_nodes.push_back({place, point});
    return int(m_nodes.size()) - 1;
  }

  void placeBorders(const ShapeMesh& mesh)
  {
    Bnd_Box2d reach;
    for (Use& use : m_uses)
    {
      if (use.isPole)
      {
        reach.Add(use.curve->Value(use.first));
        reach.Add(use.curve->Value(use.last));
        continue;
      }
      const Line& line = mesh.m_lines[use.line];
      for (size_t i = 0; i < line.parameters.size(); ++i)
      {
        gp_XY place;
        if (m_isFlat)
          ElSLib::Parameters(m_surface.Plane(), mesh.points[line.points[i]], place.ChangeCoord(1),
                             place.ChangeCoord(2));
        else
          place = use.curve->Value(line.parameters[i]).XY();
        use.nodes.push_back(add(place, line.points[i]));
        reach.Add(gp_Pnt2d(place));
      }
    }
    if (m_isFlat || m_uses.empty())
      return;
    if (!m_chart.isStereographic())
    {
      m_us = dividingParametersOf(m_surface, reach, true, m_size);
      m_vs = dividingParametersOf(m_surface, reach, false, m_size);
      const auto scaleOf = [](const std::vector<double>& steps) {
        return double(steps.size() - 1) / std::max(steps.back() - steps.front(), kNothing);
      };
      m_chart = Chart({scaleOf(m_us), scaleOf(m_vs)});
    }
    for (Use& use : m_uses)
      if (use.isPole)
      {
        const gp_XY from = use.curve->Value(use.first).XY(), to = use.curve->Value(use.last).XY();
        const int steps = std::max(1, int(std::round((m_chart.fromSurface(to) - m_chart.fromSurface(from)).Modulus())));
        const int point = mesh.m_lines[use.line].points.front();
        for (int i = 0; i <= steps; ++i)
          use.nodes.push_back(add(from + (to - from) * i / steps, point));
      }
  }

  // Joins the edges of a wire to polygons, in its direction. The order of the edges follows from their places in the chart. A wire
  // whose seam was left out becomes several polygons.
  void addPolygons(std::vector<std::vector<int>> lines, std::vector<std::vector<int>>& polygons) const
  {
    std::vector<int> polygon;
    const auto finish = [&] {
      if (polygon.size() > 1)
        polygons.push_back(std::move(polygon));
      polygon.clear();
    };
    for (size_t next = 0;;)
    {
      polygon.insert(polygon.end(), lines[next].begin(), lines[next].end() - 1);
      const int end = lines[next].back();
      lines.erase(lines.begin() + long(next));
      // After an edge that is hardly longer than the gaps between edges, the nearest one may be the wrong one. So edges that begin
      // at the same vertex come first.
      const auto gapTo = [&](int node) {
        const Node &from = m_nodes[end], &to = m_nodes[node];
        return std::pair(from.point != to.point,
                         (m_chart.fromSurface(to.place) - m_chart.fromSurface(from.place)).SquareModulus());
      };
      const auto nearest = std::min_element(lines.begin(), lines.end(), [&](const auto& one, const auto& other) {
        return gapTo(one.front()) < gapTo(other.front());
      });
      if (nearest == lines.end())
        break;
      next = size_t(nearest - lines.begin());
      constexpr double kSameNode = 1e-6;   // in units of a step
      const auto gap = gapTo(nearest->front());
      if (gap > std::pair(false, kSameNode * kSameNode) && gapTo(polygon.front()) < gap)
        finish();
    }
    finish();
  }

  // Adds the areas between the sides of the region and edges that curve into it. They are no part of the face, so no nodes may be
  // placed there.
  void addBays(const ShapeMesh& mesh, std::vector<std::pair<gp_XY, gp_XY>>& sides) const
  {
    for (const Use& use : m_uses)
      if (isBent(use))
      {
        const std::vector<double>& parameters = mesh.m_lines[use.line].parameters;
        for (size_t i = 1; i < parameters.size(); ++i)
        {
          const gp_XY from = m_chart.fromSurface(m_nodes[use.nodes[i - 1]].place),
                      to = m_chart.fromSurface(m_nodes[use.nodes[i]].place),
                      between = m_chart.fromSurface(use.curve->Value((parameters[i - 1] + parameters[i]) / 2).XY());
          if (((to - from).Crossed(between - from) > 0) != use.isReversed)
            sides.insert(sides.end(), {{from, between}, {between, to}, {to, from}});
        }
      }
  }

  // Adds nodes within the region: at the crossings of the rows of m_us and m_vs, or evenly on a sphere.
  void fill(RegionMesh& region, const ShapeMesh& mesh)
  {
    if (!m_chart.isStereographic() && (m_us.size() < 3 || m_vs.size() < 3))
      return;
    constexpr double kRoom = 0.4;
    std::vector<std::pair<gp_XY, gp_XY>> sides;
    for (size_t half = 0; half < 3 * region.triangleCount(); ++half)
      if (region.opposite(int(half)) < 0)
        sides.emplace_back(region.nodes()[region.from(int(half))], region.nodes()[region.to(int(half))]);
    addBays(mesh, sides);
    const auto crossingsAt = [&](double v) {
      std::vector<double> crossings;
      for (const auto& [a, b] : sides)
        if ((a.Y() > v) != (b.Y() > v))
          crossings.push_back(a.X() + (v - a.Y()) * (b.X() - a.X()) / (b.Y() - a.Y()));
      std::sort(crossings.begin(), crossings.end());
      return crossings;
    };
    if (m_chart.isStereographic())
      for (const gp_XY& point : m_chart.pointsCoveringSphere())
      {
        const std::vector<double> crossings = crossingsAt(point.Y());
        const auto beyond = std::upper_bound(crossings.begin(), crossings.end(), point.X());
        if ((beyond - crossings.begin()) % 2 && region.nodes().size() < kMostNodes)
          region.insert(point, kRoom * m_chart.step(point));
      }
    for (size_t row = 1; row + 1 < m_vs.size() && region.nodes().size() < kMostNodes; ++row)
    {
      const double v = m_chart.fromSurface({0, m_vs[row]}).Y();
      const std::vector<double> crossings = crossingsAt(v);
      for (size_t i = 1; i < crossings.size(); i += 2)
        for (size_t column = 1; column + 1 < m_us.size(); ++column)
          if (const double u = m_chart.fromSurface({m_us[column], 0}).X();
              u > crossings[i - 1] + kRoom && u < crossings[i] - kRoom)
            region.insert({u, v}, kRoom);
    }
  }

  void refine(RegionMesh& region)
  {
    constexpr double kRoom = 0.02;
    std::vector<gp_Pnt> points;
    for (bool goesOn = true; goesOn && region.nodes().size() < kMostNodes;)
    {
      for (size_t i = points.size(); i < region.nodes().size(); ++i)
        points.push_back(valueAt(m_chart.toSurface(region.nodes()[i])));
      std::vector<std::pair<int, std::pair<int, int>>> far;
      for (const int triangle : region.takeChanged())
        for (int half = 3 * triangle; half < 3 * triangle + 3; ++half)
          if (const int other = region.opposite(half); other >= 0 && region.from(half) < region.to(half))
          {
            const gp_Pnt &a = points[region.from(half)], &b = points[region.to(half)];
            const gp_XY middle = (region.nodes()[region.from(half)] + region.nodes()[region.to(half)]) / 2;
            const gp_Vec aside(gp_Pnt((a.XYZ() + b.XYZ()) / 2), valueAt(m_chart.toSurface(middle)));
            if (aside.SquareMagnitude() <= m_size.chord * m_size.chord)
              continue;
            const auto normal = [&](int of) {
              const auto corners = region.triangle(size_t(of / 3));
              return gp_Vec(points[corners[0]], points[corners[1]])
                .Crossed(gp_Vec(points[corners[0]], points[corners[2]]));
            };
            // A deviation along the surface does no harm, only one along its normal does. But the normals of the triangles are
            // useless if the triangles cut through a strongly curved part, or have no area, as beside a pole. So a large deviation
            // counts in any direction.
            constexpr double kBent = 0.15;
            const gp_Vec across = normal(half) + normal(other);
            const double square = a.SquareDistance(b);
            if (aside.SquareMagnitude() > kBent * kBent * square ||
                (across.Magnitude() > kRounding * square &&
                 std::abs(aside.Dot(across)) > m_size.chord * across.Magnitude()))
              far.push_back({half, {region.from(half), region.to(half)}});
          }
      goesOn = false;
      for (const auto& [half, ends] : far)
        if (region.from(half) == ends.first && region.to(half) == ends.second)
          goesOn |= region.insertMidpoint(half, kRoom * m_chart.step(region.nodes()[ends.first])) >= 0;
    }
  }

  void write(const RegionMesh& region)
  {
    for (const Node& node : m_nodes)
    {
      m_facets.points.push_back(node.point);
      m_facets.places.emplace_back(node.place);
    }
    for (size_t i = m_nodes.size(); i < region.nodes().size(); ++i)
    {
      const gp_XY place = m_chart.toSurface(region.nodes()[i]);
      m_facets.places.emplace_back(place);
      m_inner.push_back(valueAt(place));
    }
    for (size_t i = 0; i < region.triangleCount(); ++i)
    {
      std::array<int, 3> corners = region.triangle(i);
      if (m_isTurned)
        std::swap(corners[1], corners[2]);
      // Leave out triangles with a side without length, which arise at poles.
      const auto isSame = [&](int one, int other) {
        return size_t(std::max(one, other)) < m_nodes.size() && m_nodes[one].point == m_nodes[other].point;
      };
      const auto [a, b, c] = corners;
      if (!isSame(a, b) && !isSame(b, c) && !isSame(c, a))
        m_facets.triangles.push_back(corners);
    }
  }

  TopoDS_Face m_face;
  BRepAdaptor_Surface m_surface;
  FacetSize m_size;
  bool m_isFlat, m_isTurned;
  std::vector<Use> m_uses;   // wire by wire
  std::vector<Node> m_nodes;
  Chart m_chart;
  std::vector<double> m_us, m_vs;   // parameters at which the surface gets rows of nodes
  FaceFacets m_facets;
  std::vector<gp_Pnt> m_inner;   // points within the face, not on its edges
};

int ShapeMesh::pointOf(const TopoDS_Vertex& vertex)
{
  if (const int* const known = m_pointOf.Seek(vertex))
    return *known;
  m_pointOf.Bind(vertex, int(points.size()));
  points.push_back(BRep_Tool::Pnt(vertex));
  return int(points.size()) - 1;
}

ShapeMesh::Line& ShapeMesh::lineOf(const TopoDS_Edge& edge)
{
  if (const int* const known = m_lineOf.Seek(edge))
    return m_lines[*known];
  m_lineOf.Bind(edge, int(m_lines.size()));
  Line& line = m_lines.emplace_back(Line{TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), {}, {}});
  if (!BRep_Tool::Degenerated(edge))
    divide(line, dividingParametersOf(BRepAdaptor_Curve(line.edge), m_size));
  else   // a degenerate edge is a single point
    line.points.assign(2, pointOf(TopExp::FirstVertex(line.edge)));
  return line;
}

void ShapeMesh::divide(Line& line, std::vector<double> parameters)
{
  const BRepAdaptor_Curve curve(line.edge);
  std::vector<int> before = std::move(line.points);
  const std::vector<double> known = std::move(line.parameters);
  line.points = {pointOf(TopExp::FirstVertex(line.edge))};
  size_t next = 1;
  for (size_t i = 1; i + 1 < parameters.size(); ++i)
  {
    while (next < known.size() && known[next] < parameters[i])
      ++next;
    if (next < known.size() && known[next] == parameters[i])
      line.points.push_back(before[next]);
    else
    {
      line.points.push_back(int(points.size()));
      points.push_back(curve.Value(parameters[i]));
    }
  }
  line.points.push_back(pointOf(TopExp::LastVertex(line.edge)));
  line.parameters = std::move(parameters);
}

const std::vector<int>& ShapeMesh::pointsAlong(const TopoDS_Edge& edge)
{
  return lineOf(edge).points;
}

ShapeMesh::ShapeMesh(const std::vector<TopoDS_Shape>& shapes, FacetSize size) : m_size(size)
{
  std::vector<std::unique_ptr<FaceMesher>> meshers;
  for (const TopoDS_Shape& face : shapes)
    meshers.push_back(std::make_unique<FaceMesher>(face, *this));
  for (const auto& mesher : meshers)
    mesher->followBorders(*this);

  constexpr int kSmallBody = 20;   // number of faces up to which several threads cost more than they save
  std::atomic<bool> hasFailed = false;
  const auto cutUp = [&](int i) {
    // Guards of the calling thread do not reach other threads, where a fault would end the process. Floating-point settings are
    // needed even in the calling thread: parallel work runs with those that the host had when any was started first.
    const DefaultFloatingPointScope numbers;
    const EngineFaultHandlers faults;
    try
    {
      OCC_CATCH_SIGNALS
      meshers[i]->run(*this);
    }
    catch (const Standard_Failure&)
    {
      hasFailed = true;
    }
  };
  OSD_Parallel::For(0, int(meshers.size()), cutUp, int(meshers.size()) <= kSmallBody);
  if (hasFailed)
    throw Standard_Failure("a face cannot be divided into facets");
  for (const auto& mesher : meshers)
    faces.push_back(mesher->take(points));
}

}   // namespace kel
