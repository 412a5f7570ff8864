#include "polygons.h"

#include "wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_GCurve.hxx>
#include <BRep_ListIteratorOfListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>
#include <vector>

namespace kel {

namespace {

struct Side
{
  gp_XY from, to;
  double low, high;   // range of x

  gp_XY direction() const { return (to - from) / (to - from).Modulus(); }
};

double distanceTo(const gp_XY& point, const Side& side)
{
  const gp_XY along = side.to - side.from;
  const double share = (point - side.from).Dot(along) / along.SquareModulus();
  return (point - side.from - along * std::clamp(share, 0., 1.)).Modulus();
}

// True if the sides are farther from each other than this.
bool areApart(const Side& a, const Side& b, double distance)
{
  if (std::min(a.from.Y(), a.to.Y()) > std::max(b.from.Y(), b.to.Y()) + distance ||
      std::min(b.from.Y(), b.to.Y()) > std::max(a.from.Y(), a.to.Y()) + distance)
    return true;
  const auto dividesEnds = [](const Side& line, const Side& side) {
    const gp_XY along = line.to - line.from;
    return (along.Crossed(side.from - line.from) > 0) != (along.Crossed(side.to - line.from) > 0);
  };
  return !(dividesEnds(a, b) && dividesEnds(b, a)) &&
         std::min({distanceTo(a.from, b), distanceTo(a.to, b), distanceTo(b.from, a), distanceTo(b.to, a)}) > distance;
}

// True if two sides that follow each other only meet in their common corner.
bool turnsClearly(const Side& before, const Side& after)
{
  constexpr double kNarrowest = 1e-3;
  const gp_XY in = before.direction(), out = after.direction();
  return in.Dot(out) > 0 || std::abs(in.Crossed(out)) > kNarrowest;
}

class Polygon
{
public:
  explicit Polygon(const TopoDS_Face& face) : m_surface(BRep_Tool::Surface(face, m_location))
  {
    const Handle(Geom_Plane) plane = Handle(Geom_Plane)::DownCast(m_surface);
    if (plane.IsNull() || face.NbChildren() != 1)
      return;
    m_plane = plane->Pln().Transformed(m_location);
    const std::vector<TopoDS_Edge> edges = edgesAlong(TopoDS_Iterator(face).Value());
    m_isRead =
      edges.size() > 2 && std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Edge& edge) { return add(edge); });
    for (size_t i = 0; i < edges.size() && m_isRead; ++i)
      m_isRead = TopExp::LastVertex(edges[i], true).IsSame(TopExp::FirstVertex(edges[(i + 1) % edges.size()], true));
  }

  bool isSound() const
  {
    if (!m_isRead)
      return false;
    const double least = 2 * m_tolerance;
    double doubleArea = 0;
    for (const Side& side : m_sides)
    {
      if ((side.to - side.from).Modulus() <= least)
        return false;
      doubleArea += (side.from - m_sides[0].from).Crossed(side.to - m_sides[0].from);
    }
    return doubleArea > 0 && onlyMeetInCorners(least);
  }

private:
  // False if the edge is no line on the plane from one vertex to another.
  bool add(const TopoDS_Edge& edge)
  {
    const Handle(BRep_TEdge) data = Handle(BRep_TEdge)::DownCast(edge.TShape());
    if (data->Degenerated() || !data->SameParameter() || !data->SameRange() || edge.NbChildren() != 2 ||
        (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED))
      return false;
    const BRepAdaptor_Curve curve(edge);
    const double range[] = {curve.FirstParameter(), curve.LastParameter()};
    TopoDS_Vertex corners[2];
    TopExp::Vertices(edge, corners[0], corners[1]);
    if (!curve.Is3DCurve() || curve.GetType() != GeomAbs_Line || !(range[0] < range[1]) || corners[0].IsNull() ||
        corners[1].IsNull())
      return false;
    gp_XY ends[2];
    for (size_t i = 0; i < 2; ++i)
    {
      const gp_Pnt end = curve.Value(range[i]);
      const double width = BRep_Tool::Tolerance(corners[i]);
      if (!(end.Distance(BRep_Tool::Pnt(corners[i])) <= width && m_plane.Distance(end) <= data->Tolerance()))
        return false;
      m_tolerance = std::max(m_tolerance, width);
      double u = 0, v = 0;
      ElSLib::PlaneParameters(m_plane.Position(), end, u, v);
      ends[i] = {u, v};
    }
    if (!fits(*data, edge.Location(), range, ends))
      return false;
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(ends[0], ends[1]);
    m_sides.push_back({ends[0], ends[1], std::min(ends[0].X(), ends[1].X()), std::max(ends[0].X(), ends[1].X())});
    return true;
  }

  // True if the edge has no pcurve on the face, or one that is the same line.
  bool fits(const BRep_TEdge& edge, const TopLoc_Location& location, const double (&range)[2],
            const gp_XY (&ends)[2]) const
  {
    const TopLoc_Location there = m_location.Predivided(location);
    for (BRep_ListIteratorOfListOfCurveRepresentation form(edge.Curves()); form.More(); form.Next())
      if (form.Value()->IsCurveOnSurface(m_surface, there))
      {
        const Geom2dAdaptor_Curve line(form.Value()->PCurve());
        if (line.GetType() != GeomAbs_Line || form.Value()->IsCurveOnClosedSurface())
          return false;
        for (size_t i = 0; i < 2; ++i)
          if (!((line.Value(range[i]).XY() - ends[i]).Modulus() <= edge.Tolerance()))
            return false;
      }
    return true;
  }

  bool onlyMeetInCorners(double least) const
  {
    const size_t count = m_sides.size();
    std::vector<size_t> order(count);
    for (size_t i = 0; i < count; ++i)
      order[i] = i;
    std::sort(order.begin(), order.end(), [&](size_t a, size_t b) { return m_sides[a].low < m_sides[b].low; });
    for (auto one = order.begin(); one != order.end(); ++one)
      for (auto other = one + 1; other != order.end() && m_sides[*other].low <= m_sides[*one].high + least; ++other)
      {
        const auto [first, last] = std::minmax(*one, *other);
        const bool isNext = last == first + 1, isAround = first == 0 && last == count - 1;
        if (isNext || isAround ? !turnsClearly(m_sides[isNext ? first : last], m_sides[isNext ? last : first])
                               : !areApart(m_sides[first], m_sides[last], least))
          return false;
      }
    return true;
  }

  TopLoc_Location m_location;
  Handle(Geom_Surface) m_surface;
  gp_Pln m_plane;
  std::vector<Side> m_sides;   // in the direction in which they run around the face
  double m_tolerance = Precision::Confusion();
  bool m_isRead = false;
};

}   // namespace

bool isSoundPolygon(const TopoDS_Face& face)
{
  return Polygon(TopoDS::Face(face.Oriented(TopAbs_FORWARD))).isSound();
}

}   // namespace kel
