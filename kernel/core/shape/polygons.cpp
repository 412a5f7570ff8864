#include "polygons.h"

#include "../spans.h"
#include "pointsOnFaces.h"
#include "wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_GCurve.hxx>
#include <BRep_ListIteratorOfListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>
#include <tuple>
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

// True if two sides that follow each other only meet within this distance of their common corner. Both may end a little beside it.
bool meetInCorner(const Side& before, const Side& after, double distance)
{
  constexpr double kNarrowest = 1e-3;
  const gp_XY in = before.direction(), out = after.direction();
  const double turn = in.Dot(out) > 0 ? 1 : std::abs(in.Crossed(out));
  return turn > kNarrowest && (after.from - before.to).Modulus() <= distance * turn;
}

class Polygon
{
public:
  explicit Polygon(const TopoDS_Face& face)
    : m_surface(face, false), m_basis(BRep_Tool::Surface(face, m_location)),
      m_isPeriodic(m_surface.GetType() != GeomAbs_Plane)
  {
    if (m_surface.GetType() > GeomAbs_Cone || face.NbChildren() != 1)
      return;
    std::vector<TopoDS_Edge> edges = edgesAlong(TopoDS_Iterator(face).Value());
    const size_t count = edges.size();
    if (count == 4 && edges[1].IsSame(edges[2]))   // a seam that seems to return before the circle at its end
      std::swap(edges[2], edges[3]);
    m_isRead = count > 2 && std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Edge& edge) { return add(edge); });
    for (size_t i = 0; i < count && m_isRead; ++i)
      m_isRead = TopExp::LastVertex(edges[i], true).IsSame(TopExp::FirstVertex(edges[(i + 1) % count], true));
    m_isTube = count == 4 && (edges[0].IsSame(edges[2]) || edges[1].IsSame(edges[3]));
  }

  bool isSound()
  {
    if (!m_isRead)
      return false;
    measureInLengths();
    const double least = 2 * m_tolerance;
    double doubleArea = 0, low = INFINITY, high = -INFINITY;
    for (size_t i = 0; i < m_sides.size(); ++i)
    {
      const Side &side = m_sides[i], &next = m_sides[(i + 1) % m_sides.size()];
      if ((side.to - side.from).Modulus() <= least || !meetInCorner(side, next, m_tolerance))
        return false;
      doubleArea += (side.from - m_sides[0].from).Crossed(side.to - m_sides[0].from);
      low = std::min(low, side.low);
      high = std::max(high, side.high);
    }
    // After a whole turn the face reaches its own beginning.
    const bool meetsItself = m_isPeriodic && high - low >= 2 * M_PI * m_radius - least;
    return doubleArea > 0 && (!meetsItself || m_isTube) && othersAreApart(least);
  }

private:
  // False if the edge is no line or circle on the surface, from one vertex to another and straight in its parameters.
  bool add(const TopoDS_Edge& edge)
  {
    const Handle(BRep_TEdge) data = Handle(BRep_TEdge)::DownCast(edge.TShape());
    if (data->Degenerated() || !data->SameParameter() || !data->SameRange() || edge.NbChildren() != 2 ||
        (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED))
      return false;
    const BRepAdaptor_Curve curve(edge);
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    const bool isLine = curve.GetType() == GeomAbs_Line;
    const double longest = isLine ? INFINITY : 2 * M_PI + Precision::PConfusion();
    if (!curve.Is3DCurve() || !(first < last) || last - first > longest ||
        (!isLine && (curve.GetType() != GeomAbs_Circle || !m_isPeriodic)))
      return false;
    const Geom2dAdaptor_Curve pcurve = pcurveOf(edge);
    if (pcurve.Curve().IsNull()
          ? m_isPeriodic
          : pcurve.GetType() != GeomAbs_Line || pcurve.FirstParameter() != first || pcurve.LastParameter() != last)
      return false;

    const auto placeAt = [&](double at) {
      return pcurve.Curve().IsNull() ? projectedParameters(m_surface, curve.Value(at)) : pcurve.Value(at);
    };
    // The middle is needed, too: a line between two points of a cylinder may be a chord.
    for (const double at : eachDivided({first, last}, isLine ? 2 : 4))
      if (const gp_Pnt2d place = placeAt(at);
          !(m_surface.Value(place.X(), place.Y()).Distance(curve.Value(at)) <= data->Tolerance()))
        return false;
    TopoDS_Vertex corners[2];
    TopExp::Vertices(edge, corners[0], corners[1]);
    for (size_t i = 0; i < 2; ++i)
      if (corners[i].IsNull() || !(curve.Value(i == 0 ? first : last).Distance(BRep_Tool::Pnt(corners[i])) <=
                                   BRep_Tool::Tolerance(corners[i])))
        return false;
      else
        m_tolerance = std::max(m_tolerance, BRep_Tool::Tolerance(corners[i]));
    const bool isForward = edge.Orientation() == TopAbs_FORWARD;
    m_sides.push_back({placeAt(isForward ? first : last).XY(), placeAt(isForward ? last : first).XY(), 0, 0});
    return true;
  }

  // Returns the pcurve of an edge on the face, with a range of its own; empty if it has none. Planes need none.
  Geom2dAdaptor_Curve pcurveOf(const TopoDS_Edge& edge) const
  {
    const TopLoc_Location there = m_location.Predivided(edge.Location());
    for (BRep_ListIteratorOfListOfCurveRepresentation form(Handle(BRep_TEdge)::DownCast(edge.TShape())->Curves());
         form.More(); form.Next())
      if (const Handle(BRep_CurveRepresentation)& own = form.Value(); own->IsCurveOnSurface(m_basis, there))
      {
        const Handle(BRep_GCurve) range = Handle(BRep_GCurve)::DownCast(own);
        return {own->IsCurveOnClosedSurface() && edge.Orientation() == TopAbs_REVERSED ? own->PCurve2() : own->PCurve(),
                range->First(), range->Last()};
      }
    return {};
  }

  // Converts the angles around a cylinder or cone to lengths. Those on a cone are too small, except for its narrowest part.
  void measureInLengths()
  {
    if (m_surface.GetType() == GeomAbs_Cylinder)
      m_radius = m_surface.Cylinder().Radius();
    if (m_surface.GetType() == GeomAbs_Cone)
    {
      m_radius = INFINITY;
      for (const Side& side : m_sides)
        m_radius = std::min(
          m_radius, std::abs(m_surface.Cone().RefRadius() + side.from.Y() * std::sin(m_surface.Cone().SemiAngle())));
    }
    for (Side& side : m_sides)
    {
      side.from.SetX(side.from.X() * m_radius);
      side.to.SetX(side.to.X() * m_radius);
      std::tie(side.low, side.high) = std::minmax({side.from.X(), side.to.X()});
    }
  }

  // True if sides that do not follow each other are farther from each other than this.
  bool othersAreApart(double distance) const
  {
    const size_t count = m_sides.size();
    std::vector<size_t> order(count);
    for (size_t i = 0; i < count; ++i)
      order[i] = i;
    std::sort(order.begin(), order.end(), [&](size_t a, size_t b) { return m_sides[a].low < m_sides[b].low; });
    for (auto one = order.begin(); one != order.end(); ++one)
      for (auto other = one + 1; other != order.end() && m_sides[*other].low <= m_sides[*one].high + distance; ++other)
        if (const bool isNext = (*one + 1) % count == *other || (*other + 1) % count == *one;
            !isNext && !areApart(m_sides[*one], m_sides[*other], distance))
          return false;
    return true;
  }

  BRepAdaptor_Surface m_surface;
  TopLoc_Location m_location;
  Handle(Geom_Surface) m_basis;
  std::vector<Side> m_sides;   // in the direction in which they run around the face
  double m_tolerance = Precision::Confusion(), m_radius = 1;
  bool m_isPeriodic, m_isRead = false;
  bool m_isTube = false;   // bounded by two circles, and by a seam between them that is used twice
};

}   // namespace

bool isSoundPolygon(const TopoDS_Face& face)
{
  return Polygon(TopoDS::Face(face.Oriented(TopAbs_FORWARD))).isSound();
}

}   // namespace kel
