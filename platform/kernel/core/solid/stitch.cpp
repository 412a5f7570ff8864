/*
 * Pairs the borders of two sheets by comparing their starts, middles and ends, then rebuilds both
 * so that each pair shares one edge. BorderFinder holds the blank's borders and is asked once for
 * each border of the tool. Corners gathers the end vertices of all pairs, and its join() has to
 * run before commonEdge() asks it for the vertices to build with. The replacements are collected
 * in one BRepTools_ReShape and applied together to a compound of both sheets, so one history
 * covers both.
 */
#include "stitch.h"

#include "shapes.h"
#include "soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepLib.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace kel {

namespace {

struct Border
{
  TopoDS_Edge edge;
  gp_Pnt      start, end, middle;

  // Turned forward, so that start and end follow the parameters of the curve and not the way a
  // face runs along the edge.
  explicit Border(const TopoDS_Edge& border) : edge(TopoDS::Edge(border.Oriented(TopAbs_FORWARD)))
  {
    const BRepAdaptor_Curve curve(edge);
    start = curve.Value(curve.FirstParameter());
    end = curve.Value(curve.LastParameter());
    // Halfway by parameter, not by length.
    middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  }
};

// Borders by where their middles lie, in cubes as wide as twice the distance that counts as the same place.
class BorderFinder
{
public:
  BorderFinder(const std::vector<TopoDS_Edge>& edges, double near) : m_near(near)
  {
    for (const TopoDS_Edge& edge : edges) {
      m_borders.emplace_back(edge);
      m_cells.emplace(keyOf(cellOf(m_borders.back().middle, 0, 0, 0)), m_borders.size() - 1);
    }
  }

  // `reversed` tells whether the found one runs the other way.
  const Border* find(const Border& border, bool& reversed) const
  {
    // Squares are compared, which saves a root for each candidate.
    const auto same = [&](const gp_Pnt& a, const gp_Pnt& b) { return a.SquareDistance(b) < m_near * m_near; };
    // Two middles closer than m_near lie at most one cell apart on each axis, so these 27 cells
    // are enough. With m_near 0.5 a cell is 1 wide: 0.9 lies in cell 0 and 1.2 in cell 1, found by
    // a step of 1. The cell of the middle itself comes first.
    for (int dx : {0, -1, 1})
      for (int dy : {0, -1, 1})
        for (int dz : {0, -1, 1}) {
          const auto [first, last] = m_cells.equal_range(keyOf(cellOf(border.middle, dx, dy, dz)));
          for (auto cell = first; cell != last; ++cell) {
            const Border& other = m_borders[cell->second];
            if (!same(other.middle, border.middle))
              continue;
            // Also set when the ends then fit neither way, so it means something only if a border
            // is returned.
            reversed = !(same(other.start, border.start) && same(other.end, border.end));
            if (!reversed || (same(other.start, border.end) && same(other.end, border.start)))
              return &other;
          }
        }
    return nullptr;
  }

private:
  struct Cell { int64_t x, y, z; };

  Cell cellOf(const gp_Pnt& p, int dx, int dy, int dz) const
  {
    const double width = 2 * m_near;
    // Rounded down, as a cast would put both -0.3 and 0.3 of a cell's width into cell 0.
    return {int64_t(std::floor(p.X() / width)) + dx, int64_t(std::floor(p.Y() / width)) + dy,
            int64_t(std::floor(p.Z() / width)) + dz};
  }
  static uint64_t keyOf(const Cell& cell)  // cells that share a key cost time, nothing else
  {
    return uint64_t(cell.x) * 73856093u ^ uint64_t(cell.y) * 19349663u ^ uint64_t(cell.z) * 83492791u;
  }

  double                                    m_near;
  // find() hands out pointers into this, which hold because nothing is added after the
  // constructor.
  std::vector<Border>                       m_borders;
  std::unordered_multimap<uint64_t, size_t> m_cells;
};

// Corners that meet become one vertex, an old one where it reaches that far.
class Corners
{
public:
  // The root of the first argument stays the root of the united group. stitch() passes the blank's
  // vertex first, so the groups take their place from the blank.
  void meet(const TopoDS_Vertex& a, const TopoDS_Vertex& b)
  {
    const TopoDS_Vertex one = rootOf(a), other = rootOf(b);
    // A root bound to itself would keep rootOf() running forever.
    if (!one.IsSame(other))
      m_roots.Bind(other, one);
    m_all.Add(a);
    m_all.Add(b);
  }

  // Gives each group one vertex at the point of its root, wide enough to cover all members with
  // their tolerances. If the root has tolerance 0.001 and a member 0.002 away has 0.001 too, the
  // reach is 0.003 and a new vertex of that tolerance is made; a later member with reach 0.002
  // keeps it.
  void join()
  {
    TopTools_DataMapOfShapeShape joined;
    for (int i = 1; i <= m_all.Extent(); i++) {
      const TopoDS_Vertex vertex = TopoDS::Vertex(m_all(i)), root = rootOf(vertex);
      const double reach = BRep_Tool::Pnt(vertex).Distance(BRep_Tool::Pnt(root)) + BRep_Tool::Tolerance(vertex);
      const TopoDS_Shape* known = joined.Seek(root);
      const TopoDS_Vertex now = TopoDS::Vertex(known ? *known : root);
      if (reach <= 1.01 * BRep_Tool::Tolerance(now)) {
        if (!known)
          joined.Bind(root, root);
        continue;
      }
      TopoDS_Vertex wider;
      BRep_Builder().MakeVertex(wider, BRep_Tool::Pnt(root), reach);
      joined.UnBind(root);
      joined.Bind(root, wider);
    }
    // A second pass, because the vertex of a group is final only after all its members were
    // measured. Find() has an entry for each root, since the first pass binds one for every vertex
    // it visits.
    for (int i = 1; i <= m_all.Extent(); i++)
      m_joined.Bind(m_all(i), joined.Find(rootOf(TopoDS::Vertex(m_all(i)))));
  }

  TopoDS_Vertex at(const TopoDS_Vertex& vertex) const
  {
    // The orientation asked for is kept, as it tells the start of an edge from its end. Vertices
    // that met no other come back as they are.
    const TopoDS_Shape* joined = m_joined.Seek(vertex);
    return joined ? TopoDS::Vertex(joined->Oriented(vertex.Orientation())) : vertex;
  }

  void replaceIn(BRepTools_ReShape& changes) const
  {
    // This also reaches edges that are in no pair but end at a joined corner.
    for (int i = 1; i <= m_all.Extent(); i++)
      if (const TopoDS_Vertex vertex = TopoDS::Vertex(m_all(i).Oriented(TopAbs_FORWARD)); !at(vertex).IsSame(vertex))
        changes.Replace(vertex, at(vertex));
  }

private:
  TopoDS_Vertex rootOf(TopoDS_Vertex vertex) const
  {
    while (const TopoDS_Shape* root = m_roots.Seek(vertex))
      vertex = TopoDS::Vertex(*root);
    return vertex;
  }

  TopTools_IndexedMapOfShape   m_all;
  TopTools_DataMapOfShapeShape m_roots, m_joined;
};

// An edge that lies on the faces of both.
TopoDS_Edge commonEdge(const Border& own, const Border& other, bool reversed, const TopoDS_Face& otherFace,
                       const Corners& corners)
{
  double first, last, otherFirst, otherLast;
  BRep_Tool::Range(own.edge, first, last);
  const Handle(Geom2d_Curve) given = BRep_Tool::CurveOnSurface(other.edge, otherFace, otherFirst, otherLast);
  // Copied, because Reverse() changes the curve in place and the given one still belongs to the
  // other edge.
  Handle(Geom2d_Curve) curve = Handle(Geom2d_Curve)::DownCast(given->Copy());
  if (reversed) {
    curve->Reverse();
    // The ends swap, so that the range still rises: on a line, where u becomes -u, 2 to 5 turns
    // into -5 to -2.
    const double end = given->ReversedParameter(otherFirst);
    otherFirst = given->ReversedParameter(otherLast);
    otherLast = end;
  }
  // An edge has one range for its curve in space and those on its faces, so the other's curve is
  // fitted to the range of `own`.
  if (std::abs(first - otherFirst) > 1e-12 || std::abs(last - otherLast) > 1e-12)
    GeomLib::SameRange(Precision::PConfusion(), curve, otherFirst, otherLast, first, last, curve);

  const BRep_Builder builder;
  // The copy keeps the curve in space and those on the blank's faces, but has no vertices yet.
  TopoDS_Edge edge = TopoDS::Edge(own.edge.EmptyCopied());
  for (TopoDS_Iterator vertex(own.edge); vertex.More(); vertex.Next())
    builder.Add(edge, corners.at(TopoDS::Vertex(vertex.Value())));
  TopLoc_Location location;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(otherFace, location);
  builder.UpdateEdge(edge, curve, surface, location, BRep_Tool::Tolerance(edge));
  // BRepLib::SameParameter() passes over edges that already carry this flag, so it is cleared
  // first.
  builder.SameParameter(edge, false);
  BRepLib::SameParameter(edge, BRep_Tool::Tolerance(edge));
  return edge;
}

}  // namespace

Outcome stitch(const TopoDS_Shape& blank, const std::vector<TopoDS_Edge>& blankBorder,
               const TopoDS_Shape& tool, const std::vector<TopoDS_Edge>& toolBorder)
{
  // Grows with the tool: at a size of 100, places less than 0.1 apart count as the same.
  const BorderFinder finder(blankBorder, std::max(1e-3 * sizeOf(tool), Precision::Confusion()));
  struct Pair { const Border* own; Border other; bool reversed; };
  std::vector<Pair> pairs;
  TopTools_MapOfShape taken;
  Corners corners;
  for (const TopoDS_Edge& edge : toolBorder) {
    const Border border(edge);
    bool reversed = false;
    const Border* own = finder.find(border, reversed);
    // A border of the blank is used once; a second one of the tool in the same place stays free.
    if (!own || !taken.Add(own->edge))
      continue;
    pairs.push_back({own, border, reversed});
    // A border that runs the other way ends where the blank's begins, so its last vertex meets the
    // first one there.
    corners.meet(TopExp::FirstVertex(own->edge), reversed ? TopExp::LastVertex(border.edge) : TopExp::FirstVertex(border.edge));
    corners.meet(TopExp::LastVertex(own->edge), reversed ? TopExp::FirstVertex(border.edge) : TopExp::LastVertex(border.edge));
  }
  if (pairs.empty())
    return failure("no borders coincide", Velt::NotApplicable);
  corners.join();

  TopTools_IndexedDataMapOfShapeListOfShape toolFaces;
  TopExp::MapShapesAndAncestors(tool, TopAbs_EDGE, TopAbs_FACE, toolFaces);
  const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
  for (const Pair& pair : pairs) {
    // Each border of the tool has to be an edge of one of its faces; the first face found receives
    // the common edge.
    const TopoDS_Face face = TopoDS::Face(toolFaces.FindFromKey(pair.other.edge).First());
    const TopoDS_Edge common = commonEdge(*pair.own, pair.other, pair.reversed, face, corners);
    changes->Replace(pair.own->edge, common);
    // The common edge runs like the blank's, so it is turned where the tool's ran the other way.
    changes->Replace(pair.other.edge, pair.reversed ? common.Reversed() : TopoDS_Shape(common));
  }
  corners.replaceIn(*changes);

  Outcome result;
  result.shape = bodyForm(changes->Apply(compoundOf({blank, tool})));
  result.history = changes->History();
  result.sameEntities = true;
  return accept(std::move(result), {blank, tool});
}

}  // namespace kel
