#include "clearance.h"
#include "strips.h"

#include "../rebuild/offsetSurface.h"
#include "../rebuild/surfaceGap.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// A face at a vertex, with its normal there and its offset surface.
struct Side
{
  TopoDS_Face face;
  gp_Vec normal;
  Handle(Geom_Surface) moved;
};

// A sharp edge that ends at a vertex, with the faces on both sides.
struct Arrival
{
  Side one, other;
  gp_Vec on;     // unit tangent at the vertex, in the direction in which the edge would continue
  double bend;   // curvature at the vertex

  bool isBetween(const Side& side) const { return side.face.IsSame(one.face) || side.face.IsSame(other.face); }
};

// A vertex with the faces and sharp edges around it. Lengths along an edge are in units of the distance.
class SharpVertex
{
public:
  SharpVertex(const TopoDS_Vertex& vertex, const Shapes& edges, const FacesAtEdges& facesAt, double distance)
    : m_point(BRep_Tool::Pnt(vertex)), m_distance(distance)
  {
    for (const TopoDS_Shape& edge : edges)
      for (const TopoDS_Shape& shape : facesAt.FindFromKey(edge))
      {
        const TopoDS_Face& face = TopoDS::Face(shape);
        const std::optional<gp_Dir> normal = normalAt(face, m_point);
        const Handle(Geom_Surface) moved = offsetSurface(face, distance);
        if (!normal || moved.IsNull())
          return;   // without edges, so cutOff() returns nothing
        if (!sideOf(face))
          m_sides.push_back({face, *normal, moved});
      }
    for (const TopoDS_Shape& edge : edges)
      if (const auto arrival = arrivalOf(TopoDS::Edge(edge), facesAt.FindFromKey(edge), vertex))
        m_arrivals.push_back(*arrival);
  }

  // Returns the strip that cuts off an edge which would no longer end at this vertex once its faces are offset. If there are
  // several, it is the straightest one: the others run around the face at which that one ends.
  std::optional<CutOff> cutOff() const
  {
    const Arrival* endless = nullptr;
    double reach = 0;
    for (const Arrival& edge : m_arrivals)
      if (const auto own = reachOf(edge); own && (!endless || edge.bend < endless->bend))
      {
        endless = &edge;
        reach = *own;
      }
    if (!endless)
      return {};
    // Place the strip at the nearest distance at which it reaches the faces on both sides. If it reaches them nowhere, strips along
    // the edges around may bound it.
    constexpr double kStep = 0.5, kFarthest = 3, kPast = 0.1, kUnder = 0.9;
    double length = 1;
    while (length < kFarthest && !std::isfinite(widthAt(*endless, length)))
      length += kStep;
    double width = widthAt(*endless, length);
    if (!std::isfinite(width))
    {
      length = 1;
      width = kFarthest * std::abs(m_distance);
    }
    const gp_Pln across(placeOver(*endless, length, 1), endless->on);
    return CutOff{{{BRepBuilderAPI_MakeFace(across, -width, width, -width, width), {endless->one.face}}},
                  {placeOver(*endless, std::max(length, reach) + kPast, kUnder)},
                  {placeOver(*endless, length + kPast, kUnder)}};
  }

private:
  const Side* sideOf(const TopoDS_Shape& face) const
  {
    const auto own =
      std::find_if(m_sides.begin(), m_sides.end(), [&](const Side& side) { return side.face.IsSame(face); });
    return own == m_sides.end() ? nullptr : &*own;
  }

  std::optional<Arrival> arrivalOf(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces,
                                   const TopoDS_Vertex& vertex) const
  {
    const Side &one = *sideOf(faces.First()), &other = *sideOf(faces.Last());
    const bool isStart = TopExp::FirstVertex(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD))).IsSame(vertex);
    const auto there = sideAt(other.face, edge, isStart ? 0 : 1);
    if (one.face.IsSame(other.face) || !there ||
        one.normal.Dot(there->into) * m_distance > -kSmoothAngle * std::abs(m_distance))
      return {};
    const BRepAdaptor_Curve curve(edge);
    gp_Pnt end;
    gp_Vec along, turn;
    curve.D2(isStart ? curve.FirstParameter() : curve.LastParameter(), end, along, turn);
    const double speed = along.Magnitude();
    return Arrival{one, other, along * ((isStart ? -1 : 1) / speed), along.CrossMagnitude(turn) / std::pow(speed, 3)};
  }

  // Returns how far the extended edge would reach: to where the offset tangent planes of its two faces and of a third one meet.
  // Nothing if the offset faces themselves still meet within twice that distance, so that the edge ends there, or if the edge is
  // tangent to the third face.
  std::optional<double> reachOf(const Arrival& edge) const
  {
    constexpr double kFarther = 2;
    double reach = INFINITY;
    for (const Side& third : m_sides)
    {
      if (edge.isBetween(third))
        continue;
      const gp_Vec &a = edge.one.normal, &b = edge.other.normal, &c = third.normal;
      const double volume = a.Dot(b.Crossed(c));
      if (std::abs(volume) < kSmoothAngle)
        return {};
      const gp_Vec move = (b.Crossed(c) + c.Crossed(a) + a.Crossed(b)) * (m_distance / volume);
      const auto meeting = commonPoint(m_point.Translated(move), {edge.one.moved, edge.other.moved, third.moved});
      if (meeting && meeting->Distance(m_point) < kFarther * move.Magnitude())
        return {};
      reach = std::min(reach, move.Dot(edge.on) / std::abs(m_distance));
    }
    return std::isfinite(reach) ? std::optional(reach) : std::nullopt;
  }

  // Returns a point over the extended edge: `length` beyond the vertex, and `height` away from it between the normals of both
  // faces.
  gp_Pnt placeOver(const Arrival& edge, double length, double height) const
  {
    const gp_Vec out = (edge.one.normal + edge.other.normal).Normalized();
    return m_point.Translated(out * (height * m_distance) + edge.on * (length * std::abs(m_distance)));
  }

  // Returns half the width with which a flat strip perpendicular to the extended edge reaches the offset faces around. Infinite if
  // it does not meet them.
  double widthAt(const Arrival& edge, double length) const
  {
    constexpr double kMargin = 1.37;   // no round number, so that the strip does not end on other faces
    const gp_Pnt middle = placeOver(edge, length, 1);
    double width = 0;
    for (const Side* side : {&edge.one, &edge.other})
    {
      double nearest = INFINITY;
      for (const Side& third : m_sides)
        if (!edge.isBetween(third))
          if (const auto rim = commonPoint(middle, {side->moved, third.moved}, {gp_Ax1(middle, edge.on)}))
            nearest = std::min(nearest, rim->Distance(middle));
      width = std::max(width, kMargin * nearest);
    }
    return width;
  }

  gp_Pnt m_point;
  double m_distance;
  std::vector<Side> m_sides;
  std::vector<Arrival> m_arrivals;
};

}   // namespace

std::vector<CutOff> stripsAtVertices(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  const TopTools_MapOfShape unmoved = mapOf(entitiesOf(compoundOf(still), TopAbs_VERTEX));
  std::vector<CutOff> cutOffs;
  for (int i = 1; i <= edgesAt.Extent(); ++i)
  {
    const TopoDS_Vertex& vertex = TopoDS::Vertex(edgesAt.FindKey(i));
    if (unmoved.Contains(vertex))
      continue;
    const SharpVertex sharp(vertex, {edgesAt(i).begin(), edgesAt(i).end()}, facesAt, distance);
    if (const std::optional<CutOff> own = sharp.cutOff())
      cutOffs.push_back(*own);
  }
  if (cutOffs.empty())
    return {};
  const Clearance clearance(without(entitiesOf(body, TopAbs_FACE), still), std::abs(distance) * (1 + kStepAside),
                            still);
  const auto dropCrowded = [&](std::vector<gp_Pnt>& places) {
    places.erase(std::remove_if(places.begin(), places.end(), [&](const gp_Pnt& at) { return !clearance.isClear(at); }),
                 places.end());
  };
  for (CutOff& one : cutOffs)
  {
    dropCrowded(one.farOut);
    dropCrowded(one.behindStrips);
  }
  return cutOffs;
}

}   // namespace kel
