/*
 * Lists the edges that bound a face as closed loops, whose order and first edges are chosen by
 * where the edges lie. Boundary splits the boundary into uses of edges, pairs the two uses of an
 * edge, links each use to its successor, and hides seams that the surface crosses smoothly. The
 * loops are then walked along these links, past what is hidden, and sorted by orderOf. A boundary
 * that cannot be linked raises Standard_Failure, which hasClosedBorders turns into false.
 */
#include "faceLoops.h"

#include "shape/shapes.h"
#include "tolerances.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Plane.hxx>
#include <Geom_Surface.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace kel {
namespace {

constexpr double kShareOfPeriod = 1e-4;
constexpr double kShareOfExtent = 1e-3;

// Moves a value into the first period, but one just below its end to just below zero, so that both
// sides of a seam sort together. With period 1, 0.99995 becomes -0.00005, while 0.5 stays.
double wrapped(double value, double period)
{
  return value - std::floor(value / period + kShareOfPeriod) * period;
}

// Returns the range of u on an extruded surface. There u is the parameter of the curve and v is a length, so their
// ranges cannot be compared. 0 for other surfaces.
double curveRange(const Handle(Geom_Surface) & surface)
{
  const GeomAdaptor_Surface ground(surface);
  const double range = ground.LastUParameter() - ground.FirstUParameter();
  return ground.GetType() == GeomAbs_SurfaceOfExtrusion && !Precision::IsInfinite(range) ? range : 0;
}

constexpr int kNone = -1;

// One use of an edge in the face's boundary, run in the direction that keeps the face on the left.
struct HalfEdge
{
  TopoDS_Edge edge;   // oriented as in the boundary
  TopoDS_Vertex start, end;
  int wire = kNone;   // an edge inside the face belongs to none
  int next = kNone;
  int twin = kNone;   // the other use of the same edge
  bool hidden = false;
  // Kept apart from `hidden`, because a degenerate edge is passed by its own `next`, and a hidden
  // seam by that of its twin.
  bool degenerate = false;
};

class Boundary
{
public:
  // The face is taken forward, so that edge orientations fit the (u, v) of the surface. Whether
  // the face is reversed matters later, in loops().
  explicit Boundary(const TopoDS_Face& face) : m_face(TopoDS::Face(face.Oriented(TopAbs_FORWARD)))
  {
    m_surface = BRep_Tool::Surface(m_face, m_location);
    m_plane = Handle(Geom_Plane)::DownCast(m_surface);
    collect();
    pairTwins();
    for (size_t first = 0, last; first < m_uses.size(); first = last)
    {
      for (last = first; last < m_uses.size() && m_uses[last].wire == m_uses[first].wire; ++last)
      {}
      if (m_uses[first].wire == kNone)
        chainInner(int(first), int(last));
      else
        chainWire(int(first), int(last));
    }
    hideSeams();
  }

  std::vector<EdgeLoop> loops(bool reversed)
  {
    std::vector<std::vector<int>> found;
    std::vector<char> taken(m_uses.size(), false);
    for (int first = 0; first < int(m_uses.size()); ++first)
    {
      // A cycle of nothing but hidden uses yields no loop: a full sphere, bounded by its seam and
      // two poles, has none.
      if (taken[first] || m_uses[first].hidden)
        continue;
      std::vector<int>& loop = found.emplace_back();
      for (int use = first; !taken[use]; use = nextVisible(use))
      {
        taken[use] = true;
        loop.push_back(use);
      }
    }

    std::vector<gp_Pnt2d> starts;
    for (std::vector<int>& loop : found)
    {
      std::vector<gp_Pnt2d> middles;
      if (loop.size() > 1 || found.size() > 1)
        for (int use : loop)
          middles.push_back(pointOn(m_uses[use], 0.5));
      const int start = loop.size() > 1 ? orderOf(middles, m_surface)[0] : 0;
      if (found.size() > 1)
        starts.push_back(middles[start]);
      std::rotate(loop.begin(), loop.begin() + start, loop.end());
    }
    std::vector<int> order = found.size() > 1 ? orderOf(starts, m_surface) : std::vector<int>(found.size(), 0);
    if (found.size() > 1 && m_wires.size() > 1)
      std::stable_partition(order.begin(), order.end(),
                            [&, outer = findOuterWire()](int loop) { return m_uses[found[loop][0]].wire == outer; });

    std::vector<EdgeLoop> loops;
    for (int i : order)
    {
      std::vector<int>& loop = found[i];
      if (reversed)   // seen from the other side the boundary runs the other way, from the same start
        std::reverse(loop.begin() + 1, loop.end());
      EdgeLoop& edges = loops.emplace_back();
      for (int use : loop)
      {
        const TopoDS_Edge& edge = m_uses[use].edge;
        const bool against = edge.Orientation() == TopAbs_REVERSED;
        // The flag is true if the loop runs against the edge's curve. A reversed edge on a
        // reversed face gives false, because both reversals cancel.
        edges.push_back({TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), against != reversed});
      }
    }
    return loops;
  }

private:
  void add(const TopoDS_Edge& edge, int wire)
  {
    HalfEdge use;
    use.edge = edge;
    use.wire = wire;
    use.start = TopExp::FirstVertex(edge, true);
    use.end = TopExp::LastVertex(edge, true);
    use.hidden = use.degenerate = BRep_Tool::Degenerated(edge);
    m_uses.push_back(use);
  }

  void collect()
  {
    std::vector<TopoDS_Edge> inner;
    for (TopoDS_Iterator wire(m_face); wire.More(); wire.Next())
    {
      if (wire.Value().ShapeType() != TopAbs_WIRE)
        continue;
      const size_t before = m_uses.size();
      for (TopoDS_Iterator it(wire.Value()); it.More(); it.Next())
      {
        const TopoDS_Edge& edge = TopoDS::Edge(it.Value());
        if (edge.Orientation() == TopAbs_INTERNAL)
          inner.push_back(edge);
        else if (edge.Orientation() != TopAbs_EXTERNAL)
          add(edge, int(m_wires.size()));
      }
      // Wires without boundary edges get no number, so that indices here match `wire` in the uses.
      if (m_uses.size() > before)
        m_wires.push_back(TopoDS::Wire(wire.Value()));
    }
    // An edge inside has the face on both sides, and so gets one use in each direction. These come
    // last, which keeps the uses of each wire adjacent.
    for (const TopoDS_Edge& edge : inner)
    {
      add(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), kNone);
      add(TopoDS::Edge(edge.Oriented(TopAbs_REVERSED)), kNone);
    }
  }

  void pairTwins()
  {
    std::vector<std::pair<const void*, int>> byCore(m_uses.size());
    for (int i = 0; i < int(m_uses.size()); ++i)
      byCore[i] = {m_uses[i].edge.TShape().get(), i};
    // Uses of one edge share a core and so become neighbours. A use that is already paired is
    // passed over, so a third use of the same edge keeps no twin.
    std::sort(byCore.begin(), byCore.end());
    for (size_t i = 1; i < byCore.size(); ++i)
    {
      HalfEdge& a = m_uses[byCore[i - 1].second];
      HalfEdge& b = m_uses[byCore[i].second];
      if (a.twin == kNone && a.edge.IsSame(b.edge))
      {
        a.twin = byCore[i].second;
        b.twin = byCore[i - 1].second;
      }
    }
  }

  // Finds the uses of one wire that start at a vertex.
  class Starts
  {
  public:
    Starts(const std::vector<HalfEdge>& uses, int first, int last) : m_uses(uses)
    {
      for (int i = first; i < last; ++i)
        m_sorted.push_back({uses[i].start.TShape().get(), i});
      std::sort(m_sorted.begin(), m_sorted.end());
    }

    std::vector<int> at(const TopoDS_Vertex& vertex) const
    {
      std::vector<int> found;
      const void* core = vertex.TShape().get();
      // Indices are not negative, so this finds the first entry with this core. IsSame then tells
      // apart vertices that differ in location.
      auto it = std::lower_bound(m_sorted.begin(), m_sorted.end(), std::make_pair(core, 0));
      for (; it != m_sorted.end() && it->first == core; ++it)
        if (m_uses[it->second].start.IsSame(vertex))
          found.push_back(it->second);
      return found;
    }

  private:
    const std::vector<HalfEdge>& m_uses;
    std::vector<std::pair<const void*, int>> m_sorted;
  };

  // Links each use to one that starts where it ends. No use may follow two others, so the links
  // form whole cycles, and the walk in loops() comes back to its first use.
  void chainWire(int first, int last)
  {
    if (last == first + 1 && m_uses[first].start.IsSame(m_uses[first].end))
    {
      m_uses[first].next = first;
      return;
    }
    const Starts starts(m_uses, first, last);
    std::vector<char> followed(last - first, false);
    for (int i = first; i < last; ++i)
    {
      const std::vector<int> candidates = starts.at(m_uses[i].end);
      const int next = candidates.size() == 1 ? candidates[0] : nearest(i, candidates);
      if (next == kNone || followed[next - first])
        throw Standard_Failure("the boundary of a face does not close");
      followed[next - first] = true;
      m_uses[i].next = next;
    }
  }

  // Chains the edges inside the face to loops that run along each edge there and back, including its branches.
  void chainInner(int first, int last)
  {
    const Starts starts(m_uses, first, last);
    for (int i = first; i < last; ++i)
    {
      // An edge that is also in a wire has three uses. The wire's use is paired with the first one
      // inside, which leaves the second without a twin.
      if (m_uses[i].twin == kNone)
        throw Standard_Failure("a face has an edge inside and on its boundary at once");
      const std::vector<int> around = starts.at(m_uses[i].end);
      const auto back = std::find(around.begin(), around.end(), m_uses[i].twin);
      // Takes the start that follows the twin in the list, cyclically. If uses 4, 6 and 8 start
      // here, a twin of 6 leads to 8, and a twin of 8 to 4. At a free end the twin is the sole
      // start, so the path turns back.
      m_uses[i].next = back == around.end() ? m_uses[i].twin : back + 1 == around.end() ? around.front() : back[1];
    }
  }

  // Returns which of the candidates continues the boundary. These are edges that start at the end of the edge `from`.
  // On a seam they start at different (u, v), and the nearest one continues the boundary. Where the boundary touches
  // itself, it is the first one clockwise from this edge, with the face in between.
  int nearest(int from, const std::vector<int>& candidates)
  {
    // Distances are relative to the range of each parameter, because one may be an angle and the other a length.
    double u0 = 0, u1 = 1, v0 = 0, v1 = 1;
    if (m_plane.IsNull() && candidates.size() > 1)
      BRepTools::UVBounds(m_face, u0, u1, v0, v1);
    const gp_Pnt2d end = pointOn(m_uses[from], 1);
    const auto distanceTo = [&](const gp_Pnt2d& place) {
      return std::hypot((place.X() - end.X()) / std::max(u1 - u0, Precision::PConfusion()),
                        (place.Y() - end.Y()) / std::max(v1 - v0, Precision::PConfusion()));
    };
    double least = std::numeric_limits<double>::max();
    double scale = distanceTo(pointOn(m_uses[from], 0));
    std::vector<double> distances;
    for (int candidate : candidates)
    {
      distances.push_back(distanceTo(pointOn(m_uses[candidate], 0)));
      least = std::min(least, distances.back());
      scale = std::max(scale, distances.back());
    }
    const gp_Vec2d back(end, pointOn(m_uses[from], 0.99));
    int best = kNone;
    double leastTurn = std::numeric_limits<double>::max();
    for (size_t i = 0; i < candidates.size(); ++i)
    {
      // This rules out starts on the other side of a seam. The remaining ones nearly coincide in
      // (u, v), so the turn decides between them.
      if (distances[i] > least + 0.01 * scale)
        continue;
      const gp_Vec2d out(pointOn(m_uses[candidates[i]], 0), pointOn(m_uses[candidates[i]], 0.01));
      double turn = std::atan2(back.Crossed(out), back.Dot(out));   // counter-clockwise
      // Converts to a clockwise angle: -90 degrees become 90, and 90 become 270. Going straight
      // back is about 0 and becomes 360, which makes it the last choice.
      turn = turn < -kRounding ? -turn : 2 * M_PI - turn;
      if (turn < leastTurn)
      {
        leastTurn = turn;
        best = candidates[i];
      }
    }
    return best;
  }

  // Returns the point at this share of the way along the use, in (u, v) of the surface: 0 is its
  // start and 1 its end, also for reversed edges.
  gp_Pnt2d pointOn(const HalfEdge& use, double share) const
  {
    const bool reversed = use.edge.Orientation() == TopAbs_REVERSED;
    double first = 0, last = 0;
    // Edges on planes may come without a curve in (u, v), so the curve in space is taken and
    // converted.
    if (!m_plane.IsNull())
    {
      TopLoc_Location location;
      const Handle(Geom_Curve)& curve = BRep_Tool::Curve(use.edge, location, first, last);
      if (!curve.IsNull())
      {
        gp_Pnt point = curve->Value(first + (reversed ? 1 - share : share) * (last - first));
        // The curve has the location of the edge, the plane that of the face. This leads from the
        // first to the second.
        if (location != m_location)
          point.Transform(m_location.Transformation().Inverted().Multiplied(location.Transformation()));
        double u, v;
        ElSLib::Parameters(m_plane->Pln(), point, u, v);
        return {u, v};
      }
    }
    // For a seam, the orientation of the edge selects which of its two curves is returned.
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(use.edge, m_face, first, last);
    if (curve.IsNull())
      throw Standard_Failure("an edge has no curve on its face");
    return curve->Value(first + (reversed ? 1 - share : share) * (last - first));
  }

  void hideSeams()
  {
    // Both uses of a seam end up alike, because the test looks at the same edge. A seam along a
    // corner stays visible.
    for (HalfEdge& use : m_uses)
      if (!use.hidden && use.twin != kNone && use.wire != kNone && BRep_Tool::IsClosed(use.edge, m_face))
        use.hidden = m_uses[use.twin].hidden || smoothAcross(use.edge);
  }

  bool smoothAcross(const TopoDS_Edge& seam) const
  {
    constexpr int kSamples = 7;
    double first = 0, last = 0;
    const auto side = [&](TopAbs_Orientation use) {
      return BRep_Tool::CurveOnSurface(TopoDS::Edge(seam.Oriented(use)), m_face, first, last);
    };
    // These calls also set `first` and `last`, which the loop needs.
    const Handle(Geom2d_Curve) left = side(TopAbs_FORWARD), right = side(TopAbs_REVERSED);
    for (int i = 0; i < kSamples; ++i)
    {
      // Samples lie in the middle of seven equal parts. This leaves out the ends, where a pole may
      // have no normal.
      const double t = first + (i + 0.5) / kSamples * (last - first);
      const gp_Vec a = tangentPlaneAt(*m_surface, left->Value(t)).normal(),
                   b = tangentPlaneAt(*m_surface, right->Value(t)).normal();
      // Angle() throws for vectors without length, so such places are not judged.
      if (a.Magnitude() > gp::Resolution() && b.Magnitude() > gp::Resolution() && a.Angle(b) > kSmoothAngle)
        return false;
    }
    return true;
  }

  int nextVisible(int use) const
  {
    int next = m_uses[use].next;
    for (size_t steps = 0; m_uses[next].hidden; ++steps)
    {
      if (steps > m_uses.size())
        throw Standard_Failure("the boundary of a face runs in circles");
      // Without the seam, one use is followed by what comes after the other. If the wire of a
      // cylinder is bottom, seam up, top, seam down, then bottom leads to seam up, and from there
      // past seam down to bottom again. So bottom and top become a loop each.
      next = m_uses[m_uses[next].degenerate ? next : m_uses[next].twin].next;
    }
    return next;
  }

  int findOuterWire() const
  {
    const TopoDS_Wire outer = BRepTools::OuterWire(m_face);
    for (size_t i = 0; i < m_wires.size(); ++i)
      if (m_wires[i].IsSame(outer))
        return int(i);
    return 0;
  }

  TopoDS_Face m_face;
  TopLoc_Location m_location;
  Handle(Geom_Surface) m_surface;
  Handle(Geom_Plane) m_plane;
  std::vector<TopoDS_Wire> m_wires;
  std::vector<HalfEdge> m_uses;   // wire by wire
};

}   // namespace

// Throws Standard_Failure if the boundary does not close or an edge has no curve on the face.
std::vector<EdgeLoop> visibleLoopsOf(const TopoDS_Face& face)
{
  return Boundary(face).loops(face.Orientation() == TopAbs_REVERSED);
}

bool hasClosedBorders(const TopoDS_Shape& shape, const TopTools_MapOfShape& known)
{
  try
  {
    for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
      if (!known.Contains(face))
        visibleLoopsOf(TopoDS::Face(face));
    return true;
  }
  catch (const Standard_Failure&)
  {
    return false;
  }
}

// Returns the indices of the places by rising u, and by rising v where u is nearly equal. The
// places are passed by value because they are wrapped here.
std::vector<int> orderOf(std::vector<gp_Pnt2d> places, const Handle(Geom_Surface) & surface)
{
  std::vector<int> order(places.size());
  std::iota(order.begin(), order.end(), 0);
  if (places.size() < 2)
    return order;

  const double uPeriod = surface->IsUPeriodic() ? surface->UPeriod() : 0;
  const double vPeriod = surface->IsVPeriodic() ? surface->VPeriod() : 0;
  gp_Pnt2d low(INFINITY, INFINITY), high(-INFINITY, -INFINITY);
  for (gp_Pnt2d& place : places)
  {
    place.SetCoord(uPeriod ? wrapped(place.X(), uPeriod) : place.X(),
                   vPeriod ? wrapped(place.Y(), vPeriod) : place.Y());
    low.SetCoord(std::min(low.X(), place.X()), std::min(low.Y(), place.Y()));
    high.SetCoord(std::max(high.X(), place.X()), std::max(high.Y(), place.Y()));
  }
  // On a plane with places spread over 200 in u and 50 in v, `near` is 0.2.
  const double range = curveRange(surface),
               extent = range > 0 ? range : std::max(high.X() - low.X(), high.Y() - low.Y()),
               near = uPeriod ? uPeriod * kShareOfPeriod : extent * kShareOfExtent;

  std::sort(order.begin(), order.end(), [&](int a, int b) { return places[a].X() < places[b].X(); });
  for (auto first = order.begin(); first != order.end();)
  {
    auto last = first + 1;
    // Each place is compared with its neighbour, not with the first of the column: with `near` at
    // 0.2, u of 0, 0.15 and 0.3 form one column. A tolerance inside the comparison itself would
    // break the strict order that std::sort requires.
    while (last != order.end() && places[*last].X() - places[last[-1]].X() <= near)
      ++last;
    std::sort(first, last, [&](int a, int b) { return places[a].Y() < places[b].Y(); });
    first = last;
  }
  return order;
}

}   // namespace kel
