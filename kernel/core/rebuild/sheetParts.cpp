#include "sheetParts.h"

#include "../shape/facePatch.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

// Returns the vertex at one end of an edge, and the parameter share close to it at which to examine the faces beside
// the edge.
std::pair<TopoDS_Vertex, double> cornerOf(const TopoDS_Edge& edge, bool atEnd)
{
  const TopoDS_Edge forward = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
  return atEnd ? std::pair(TopExp::LastVertex(forward), 0.99) : std::pair(TopExp::FirstVertex(forward), 0.01);
}

}   // namespace

// Returns the vector within the first plane from a vertex to the point in which the three planes meet after they have
// moved. Nothing if they do not meet in a point.
std::optional<gp_Vec> EdgeMoves::cornerMove(const Plane& own, const Plane& one, const Plane& other)
{
  const double volume = own.normal.Dot(one.normal.Crossed(other.normal));
  if (std::abs(volume) < kSmoothAngle)
    return {};
  return (one.normal.Crossed(other.normal) * own.distance + other.normal.Crossed(own.normal) * one.distance +
          own.normal.Crossed(one.normal) * other.distance) /
           volume -
         own.normal * own.distance;
}

EdgeMoves::EdgeMoves(const TopoDS_Shape& body, double distance, const Shapes& still)
  : m_facesAt(facesAtEdges(body)), m_still(still), m_distance(distance)
{
  for (const TopoDS_Shape& shape : bordersOf(body))
    for (const bool atEnd : {false, true})
    {
      const TopoDS_Edge& border = TopoDS::Edge(shape);
      const auto [corner, share] = cornerOf(border, atEnd);
      const TopoDS_Face& face = TopoDS::Face(m_facesAt.FindFromKey(border).First());
      if (const auto side = sideAt(face, border, share))
        m_walls.push_back({corner, face, {side->into, 0}});
    }
}

std::vector<EdgeMoves::Move> EdgeMoves::of(const TopoDS_Face& face) const
{
  // Vertices move farther than edges. Both values are no round numbers, so that surfaces do not end on other faces.
  constexpr double kCorners = 2.3, kMargin = 0.37;
  std::vector<std::pair<TopoDS_Vertex, Plane>> neighbours;   // tangent planes of neighbours at the vertices so far
  std::vector<Move> moves;
  const auto marginAt = [&](const EdgeSide& side) { return gp_Vec(side.into) * (-kMargin * std::abs(m_distance)); };
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const TopoDS_Face other = faceAcross(m_facesAt, edge, face);
    // On a sphere, one sample must lie near the point where the edge reaches farthest.
    constexpr double kShares[] = {0.01, 0.125, 0.25, 0.375, 0.5, 0.625, 0.75, 0.875, 0.99};
    if (other.IsNull() && !BRep_Tool::IsClosed(edge, face))   // a free edge of a sheet
      for (const double share : kShares)
        if (const auto here = sideAt(face, edge, share))
          moves.push_back({here->point, {}, marginAt(*here)});
    if (other.IsNull() || meetSmoothly(face, other, edge))
      continue;
    for (const double share : kShares)
    {
      const auto here = sideAt(face, edge, share), there = sideAt(other, edge, share);
      const double across = here && there ? -here->into.Dot(there->normal) : 0;
      if (std::abs(across) < kSmoothAngle)
        continue;
      // Distance to the line in which the tangent planes meet after both have moved.
      const double distance = (offsetOf(other) - offsetOf(face) * here->normal.Dot(there->normal)) / across;
      moves.push_back({here->point, gp_Vec(here->into) * (-kCorners * std::max(distance, 0.0)), marginAt(*here)});
    }
    // At a sharp edge, a vertex may move far along the other edges.
    for (const bool atEnd : {false, true})
    {
      const auto [corner, share] = cornerOf(edge, atEnd);
      const auto here = sideAt(face, edge, share), there = sideAt(other, edge, share);
      if (!here || !there)
        continue;
      const Plane own{here->normal, offsetOf(face)}, next{there->normal, offsetOf(other)};
      const auto reachTo = [&, &point = here->point](const Plane& third) {
        if (const auto move = cornerMove(own, third, next))
          moves.push_back({point, *move * (1 + kMargin), {}});   // longer, because round faces curve away
      };
      constexpr double kAside = 0.1;   // a round face that is almost tangent to the wall does not meet it again
      for (const Wall& wall : m_walls)
        if (wall.corner.IsSame(corner) && wall.face.IsSame(other) &&
            wall.plane.normal.CrossMagnitude(own.normal) > kAside)
          reachTo(wall.plane);
      for (const auto& [vertex, before] : neighbours)
        if (vertex.IsSame(corner))
          reachTo(before);
      neighbours.emplace_back(corner, next);
    }
  }
  return moves;
}

namespace {

// A range of parameters that grows with each value, also across the end of a period.
class Range
{
public:
  explicit Range(double period) : m_period(period) {}

  double add(double value, double beside)
  {
    if (m_period != 0)
      value -= m_period * std::round((value - beside) / m_period);
    reachTo(value);
    return value;
  }
  void reachTo(double value)
  {
    m_first = std::min(m_first, value);
    m_last = std::max(m_last, value);
  }
  void takeAll() { m_isWhole = true; }
  double middle() const { return m_first > m_last ? 0 : (m_first + m_last) / 2; }

  // Returns the part of the surface's whole range that this range covers.
  std::pair<double, double> within(double first, double last) const
  {
    constexpr double kGap = 1;   // radians; leaving out less is not worth it
    if (m_period == 0)
      return {std::max(first, m_first), std::min(last, m_last)};
    return m_isWhole || m_last - m_first > m_period - kGap ? std::pair(first, last) : std::pair(m_first, m_last);
  }

private:
  double m_period, m_first = INFINITY, m_last = -INFINITY;
  bool m_isWhole = false;
};

}   // namespace

TopoDS_Face neededPart(const Shapes& faces, const TopoDS_Face& sheet, const EdgeMoves& borders)
{
  const BRepAdaptor_Surface surface(sheet);
  const GeomAbs_SurfaceType type = surface.GetType();
  if (type > GeomAbs_Torus)
    return sheet;
  const bool isFlat = type == GeomAbs_Plane;
  Range us(isFlat ? 0 : 2 * M_PI), vs(type == GeomAbs_Torus ? 2 * M_PI : 0);
  for (const TopoDS_Shape& shape : faces)
  {
    const FacePatch patch(TopoDS::Face(shape));
    const auto at = [&](double uShare, double vShare) {
      return projectedParameters(surface,
                                 patch.surface().Value(patch.uFirst() * (1 - uShare) + patch.uLast() * uShare,
                                                       patch.vFirst() * (1 - vShare) + patch.vLast() * vShare));
    };
    // Cover the face itself, in steps along its two middle lines, because a round face may span more than half a turn.
    constexpr int kSteps = 8;
    double u = us.middle(), v = vs.middle();
    for (int i = 0; i <= kSteps; ++i)
    {
      u = us.add(at(double(i) / kSteps, 0.5).X(), u);
      v = vs.add(at(0.5, double(i) / kSteps).Y(), v);
    }
    if (isFlat)   // the axes of the two planes may differ
      for (const gp_Pnt2d& corner : {at(0, 0), at(0, 1), at(1, 0), at(1, 1)})
      {
        us.add(corner.X(), 0);
        vs.add(corner.Y(), 0);
      }
    for (const TopoDS_Shape& edge : entitiesOf(patch.face(), TopAbs_EDGE))
      if (type == GeomAbs_Cone && BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      {
        // The apex moves farther than the rest, and may then be needed all around.
        us.takeAll();
        vs.reachTo(projectedParameters(surface, surface.Cone().Apex()).Y());
      }
    // Add how far the edges of the face may move.
    for (const auto& [border, move, margin] : borders.of(patch.face()))
    {
      const gp_Pnt2d place = projectedParameters(surface, border),
                     before = projectedParameters(patch.surface(), border);
      const TangentPlane old = tangentPlaneAt(patch.surface(), before), now = tangentPlaneAt(surface, place);
      const auto step = [&move = move, &margin = margin](const gp_Vec& along, const gp_Vec& old) {
        const double speed = along.Magnitude();
        return (move.Dot(along) / speed + margin.Dot(along) / std::max(speed, old.Magnitude())) / speed;
      };
      us.reachTo(us.add(place.X(), us.middle()) + step(now.du, old.du));
      vs.reachTo(vs.add(place.Y(), vs.middle()) + step(now.dv, old.dv));
    }
  }
  const auto [uFirst, uLast] = us.within(surface.FirstUParameter(), surface.LastUParameter());
  const auto [vFirst, vLast] = vs.within(surface.FirstVParameter(), surface.LastVParameter());
  return BRepBuilderAPI_MakeFace(BRep_Tool::Surface(sheet), uFirst, uLast, vFirst, vLast, Precision::Confusion());
}

}   // namespace kel
