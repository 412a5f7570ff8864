#include "strips.h"

#include "clearance.h"

#include "../rebuild/offsetSurface.h"
#include "../rebuild/surfaceGap.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// A sharp edge between whose faces a gap opens once they are offset. Extended, these may meet again farther out.
struct OpenEdge : EdgeWithFaces
{
  EdgeSide here, there;   // both faces at the middle of the edge
  std::vector<Handle(Geom_Surface)> moved;
  gp_Pnt corner;   // where the offset tangent planes meet

  double reach() const { return corner.Distance(here.point); }

  // True if the offset faces meet near to where their tangent planes do. Much farther out they may meet by chance.
  bool meetsAgain() const
  {
    constexpr double kFarther = 2;
    const auto meeting = commonPoint(corner, moved);
    return meeting && meeting->Distance(here.point) < kFarther * reach();
  }

  // True if a strip at the distance would keep clear of other faces anywhere along the edge.
  bool hasRoom(const Clearance& clearance, double distance) const
  {
    const auto shares = {0.5, 0.1, 0.3, 0.7, 0.9};
    return std::any_of(shares.begin(), shares.end(), [&](double share) {
      const auto own = sideAt(one, edge, share), across = sideAt(other, edge, share);
      return own && across &&
             clearance.isClear(own->point.Translated((gp_Vec(own->normal) + across->normal).Normalized() * distance));
    });
  }
};

std::vector<OpenEdge> openEdges(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  std::vector<OpenEdge> open;
  for (const EdgeWithFaces& border : edgesBetween(facesAtEdges(body)))
  {
    const auto& [edge, one, other] = border;
    const auto here = sideAt(one, edge), there = sideAt(other, edge);
    if (contains(still, one) || contains(still, other) || !here || !there ||
        here->normal.Dot(there->into) * distance > -kSmoothAngle * std::abs(distance))
      continue;
    const Handle(Geom_Surface) first = offsetSurface(one, distance), second = offsetSurface(other, distance);
    const gp_Vec both = gp_Vec(here->normal) + gp_Vec(there->normal);
    if (!first.IsNull() && !second.IsNull())
      open.push_back({border,
                      *here,
                      *there,
                      {first, second},
                      here->point.Translated(both * (distance / (1 + here->normal.Dot(there->normal))))});
  }
  return open;
}

// True if the edges have a common end, and are tangent to each other there.
bool goOnInEachOther(const EdgeWithFaces& a, const EdgeWithFaces& b)
{
  constexpr double kStraight = 0.02;
  for (const double end : {0., 1.})
    for (const double start : {0., 1.})
      if (const auto here = sideAt(a.one, a.edge, end), there = sideAt(b.one, b.edge, start);
          here && there && here->point.Distance(there->point) < kJoinGap &&
          gp_Vec(here->normal.Crossed(here->into)).CrossMagnitude(there->normal.Crossed(there->into)) < kStraight)
        return true;
  return false;
}

}   // namespace

std::optional<CutOff> stripsAtEdges(const TopoDS_Shape& body, double distance, const Shapes& still)
{
  constexpr double kPast = 1.1;
  std::vector<OpenEdge> open = openEdges(body, distance, still);
  const auto meeting =
    std::stable_partition(open.begin(), open.end(), [](const OpenEdge& edge) { return !edge.meetsAgain(); });
  if (meeting == open.begin())
    return {};
  const Clearance clearance(without(entitiesOf(body, TopAbs_FACE), still), std::abs(distance) * (1 + kStepAside / 2),
                            still);
  const auto hasRoom = [&](const OpenEdge& edge) { return edge.hasRoom(clearance, distance * (1 + kStepAside)); };
  CutOff cutOff;
  std::vector<EdgeWithFaces> edges;
  for (auto edge = open.begin(); edge != meeting; ++edge)
    if (hasRoom(*edge))
    {
      edges.push_back(*edge);
      const auto add = [&](std::vector<gp_Pnt>& places, const gp_Vec& move) {
        if (const gp_Pnt place = edge->here.point.Translated(move); clearance.isClear(place))
          places.push_back(place);
      };
      for (const EdgeSide& side : {edge->here, edge->there})
        add(cutOff.farOut, gp_Vec(side.normal) * (distance / 2) - gp_Vec(side.into) * (kPast * edge->reach()));
      add(cutOff.behindStrips,
          (gp_Vec(edge->here.normal) + gp_Vec(edge->there.normal)).Normalized() * (kPast * distance));
    }
  if (edges.empty())
    return {};
  // If such an edge continues in others, extend its strip over these too, even if their faces meet again. Otherwise the
  // strip would end without reaching another face.
  std::vector<OpenEdge> others(meeting, open.end());
  for (size_t i = 0; i < edges.size(); ++i)
    for (size_t k = others.size(); k-- > 0;)
      if (goOnInEachOther(edges[i], others[k]) && hasRoom(others[k]))
      {
        edges.push_back(others[k]);
        others.erase(others.begin() + long(k));
      }
  cutOff.strips = stripsOver(edges, distance);
  return cutOff;
}

}   // namespace kel
