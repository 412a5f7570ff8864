#include "profileOffset.h"

#include "arcLength.h"
#include "crossing.h"
#include "pathFrames.h"
#include "region.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/splines.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAPI_InterCurveCurve.hxx>
#include <GeomAPI.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel {

namespace {

// An edge of the wire while it is offset. `first` and `last` are parameters of its curve; start() and end() follow the wire.
struct Side
{
  Handle(Geom_Curve) curve;
  double first = 0, last = 0;
  bool reversed = false;

  double& start() { return reversed ? last : first; }
  double& end() { return reversed ? first : last; }
};

// Removes superfluous multiplicity of knots. False if the spline still has knots at which it may have a corner: the engine cannot
// offset it then.
bool hasSmoothKnots(const Handle(Geom_BSplineCurve) & spline)
{
  for (int knot = spline->NbKnots() - 1; knot > 1; --knot)
    if (spline->Multiplicity(knot) >= spline->Degree())
      spline->RemoveKnot(knot, spline->Degree() - 1, Precision::Confusion());
  return spline->Continuity() != GeomAbs_C0;
}

// True if the offset of a curve runs backwards somewhere, because the curve is too tightly curved for the distance.
bool runsBack(const Handle(Geom_OffsetCurve) & offset, double first, double last)
{
  const Handle(Geom_Curve) curve = offset->BasisCurve();
  const std::vector<double> params = sampleParams(GeomAdaptor_Curve(curve, first, last), 16);
  return std::any_of(params.begin(), params.end(),
                     [&](double param) { return offset->DN(param, 1).Dot(curve->DN(param, 1)) <= 0; });
}

// Offsets one edge, but does not yet fit its ends to its neighbours. To make that possible, a spline is extended by `beyond` at
// both ends. False if the edge is too tightly curved for the distance.
bool offsetEdge(Side& side, const gp_Vec& normal, double distance, double beyond)
{
  // Distance to the left of the curve, which may run against the wire.
  const double toLeft = side.reversed ? -distance : distance;
  if (const Handle(Geom_Line) line = Handle(Geom_Line)::DownCast(side.curve))
  {
    const gp_Vec left = normal.Crossed(gp_Vec(line->Position().Direction()));
    side.curve = Handle(Geom_Curve)::DownCast(line->Translated(left * toLeft));
    return true;
  }
  if (const Handle(Geom_Circle) circle = Handle(Geom_Circle)::DownCast(side.curve))
  {
    const bool around = gp_Vec(circle->Position().Direction()).Dot(normal) > 0;   // then its centre lies to the left
    const double radius = circle->Radius() - (around ? toLeft : -toLeft);
    if (radius <= Precision::Confusion())
      return false;
    side.curve = new Geom_Circle(circle->Position(), radius);
    return true;
  }

  const Handle(Geom_BSplineCurve) own = splineOf(side.curve, side.first, side.last);
  double first = own->FirstParameter(), last = own->LastParameter();
  const Handle(Geom_BSplineCurve) spline = extendAtBothEnds(own, beyond, first, last);
  const Handle(Geom_OffsetCurve) offset = new Geom_OffsetCurve(spline, -toLeft, gp_Dir(normal));
  if (runsBack(offset, first, last))
    return false;
  GeomConvert_ApproxCurve approximation(offset, kSamePlace, GeomAbs_C1, 200, 8);
  if (!approximation.HasResult())
    return false;
  side.curve = approximation.Curve();
  side.first = first;
  side.last = last;
  return true;
}

double nearestParam(const Handle(Geom_Curve) & curve, double param, double to)
{
  return curve->IsPeriodic() ? param + curve->Period() * std::round((to - param) / curve->Period()) : param;
}

// Makes two neighbouring edges end at their intersection nearest to the old corner. False if that is farther away than `farthest`:
// it then belongs to another part of the edges.
bool meet(Side& before, Side& after, const gp_Pln& plane, const gp_Pnt& corner, double farthest)
{
  // The offsets of tangent edges still meet, apart from the errors of their approximation.
  if (before.curve->Value(before.end()).Distance(after.curve->Value(after.start())) < 3 * kSamePlace)
    return true;
  // Intersect a spline with its extension at this corner, but without the extension at its other end.
  const auto reach = [&](const Side& side, bool atStart) {
    Handle(Geom_Curve) curve = side.curve;
    if (curve->IsKind(STANDARD_TYPE(Geom_BoundedCurve)))
      curve = atStart != side.reversed ? new Geom_TrimmedCurve(curve, curve->FirstParameter(), side.last)
                                       : new Geom_TrimmedCurve(curve, side.first, curve->LastParameter());
    return GeomAPI::To2d(curve, plane);
  };
  Geom2dAPI_InterCurveCurve meetings(reach(before, false), reach(after, true), Precision::Confusion());
  // The engine mistakes arcs that intersect at a small angle for coincident ones. With a smaller tolerance it finds the point.
  if (meetings.NbPoints() == 0 && meetings.NbSegments() > 0)
    meetings.Init(reach(before, false), reach(after, true), kNothing);
  double nearest = std::numeric_limits<double>::infinity();
  const double oldEnd = before.end(), oldStart = after.start();
  for (int i = 1; i <= meetings.NbPoints(); ++i)
  {
    const auto& point = meetings.Intersector().Point(i);
    const double end = nearestParam(before.curve, point.ParamOnFirst(), oldEnd);
    const double start = nearestParam(after.curve, point.ParamOnSecond(), oldStart);
    const double distance = before.curve->Value(end).Distance(corner);
    if (distance < nearest)
    {
      nearest = distance;
      before.end() = end;
      after.start() = start;
    }
  }
  return nearest <= farthest;
}

// How far a corner moves when the edges beside it are offset.
struct CornerMove
{
  double distance;   // the larger one of the distances by which both edges are offset
  double move;       // by which the corner between straight edges moves: at an acute corner much more than `distance`

  // Returns how far the corner between curved edges may move.
  double farthest() const { return 3 * move + kJoinGap; }
  // Returns how far the edges are extended to meet at the corner. The length is limited, for at a cusp they never meet.
  double beyond() const { return std::clamp(move, 3 * distance, 20 * distance); }
};

// Offsets a wire of one closed edge that has a corner. It is halved, so that the corner lies between two edges, and joined again
// afterwards.
Outcome offsetLoop(const TopoDS_Edge& edge, const gp_Pln& plane, double distance)
{
  const Handle(Geom_Curve) curve = curveAlong(edge);
  const double first = curve->FirstParameter(), last = curve->LastParameter(), middle = (first + last) / 2;
  const Outcome halves = wireOf({edgeAlong(curve, first, middle), edgeAlong(curve, middle, last)});
  if (halves.status != Velt::Ok)
    return halves;
  const Outcome offset = offsetEdgeByEdge(TopoDS::Wire(halves.shape), plane, distance);
  if (offset.status != Velt::Ok)
    return offset;
  return wireOf({edgeAlong(joinToSpline(TopoDS::Wire(offset.shape)))}, {edge});
}

}   // namespace

Handle(Geom_BSplineCurve)
  extendAtBothEnds(const Handle(Geom_BSplineCurve) & spline, double length, double& first, double& last)
{
  constexpr double kLeast = 0.05;   // of the spline's length: a shorter extension does not join it smoothly
  length = std::max(length, kLeast * ArcLength(GeomAdaptor_Curve(spline)).whole());
  Handle(Geom_BSplineCurve) longer = spline;
  if (const auto more = extended(longer, length, true, Extension::natural); !more.IsNull() && hasSmoothKnots(more))
    longer = more;
  if (const auto more = extended(longer, length, false, Extension::natural); !more.IsNull() && hasSmoothKnots(more))
  {
    const double shift = more->LastParameter() - longer->LastParameter();
    first += shift;
    last += shift;
    longer = more;
  }
  return longer;
}

Outcome offsetEdgeByEdge(const TopoDS_Wire& wire, const gp_Pln& plane, double distance)
{
  return offsetEdgeByEdge(wire, plane, std::vector<double>(edgesAlong(wire).size(), distance));
}

Outcome offsetEdgeByEdge(const TopoDS_Wire& wire, const gp_Pln& plane, const std::vector<double>& distances)
{
  const gp_Vec normal(plane.Axis().Direction());
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  if (edges.size() == 1 && isClosed(wire) && hasCorners(edges, true))
    return offsetLoop(edges.front(), plane, distances.front());
  const size_t count = edges.size(), firstCorner = isClosed(wire) && count > 1 ? 0 : 1;
  const auto before = [&](size_t edge) { return edge ? edge - 1 : count - 1; };
  std::vector<CornerMove> corners;   // corner i is where edge i begins
  for (size_t i = 0; i < count; ++i)
  {
    const double distance = std::max(std::abs(distances[i]), std::abs(distances[before(i)])),
                 turn = i < firstCorner ? 0 : turnBetween(edges[before(i)], edges[i]);
    corners.push_back({distance, distance / std::max(std::cos(turn / 2), kRounding)});
  }

  std::vector<Side> sides;
  for (size_t i = 0; i < count; ++i)
  {
    Side side;
    side.curve = BRep_Tool::Curve(edges[i], side.first, side.last);
    side.reversed = edges[i].Orientation() == TopAbs_REVERSED;
    if (!offsetEdge(side, normal, distances[i], std::max(corners[i].beyond(), corners[(i + 1) % count].beyond())))
      return failure("an edge bends more than the distance allows");
    sides.push_back(side);
  }
  for (size_t i = firstCorner; i < count; ++i)
  {
    // Tangent edges that are offset by different distances do not meet near their old corner.
    if (distances[before(i)] != distances[i] && !hasCorners({edges[before(i)], edges[i]}, false))
      return failure("a corner cannot be kept");
    if (!meet(sides[before(i)], sides[i], plane, startOf(edges[i]), corners[i].farthest()))
      return failure("a corner cannot be kept");
  }

  std::vector<TopoDS_Edge> result;
  for (const Side& side : sides)
  {
    const TopoDS_Edge edge = edgeAlong(side.curve, side.first, side.last);
    if (edge.IsNull())
      return failure("an edge vanishes");
    result.push_back(side.reversed ? TopoDS::Edge(edge.Reversed()) : edge);
  }
  return wireOf(result, edges);
}

std::optional<gp_Pln> planeOfSection(const TopoDS_Shape& section, const gp_Vec& direction)
{
  if (std::optional<gp_Pln> plane = planeOf(section))
    return plane;
  std::optional<gp_Lin> line;
  for (const TopoDS_Shape& edge : entitiesOf(section, TopAbs_EDGE))
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    if (curve.GetType() != GeomAbs_Line ||
        (line && !line->Direction().IsParallel(curve.Line().Direction(), Precision::Angular())))
      return std::nullopt;
    line = curve.Line();
  }
  if (!line)
    return std::nullopt;
  const gp_Vec along(line->Direction()), across = direction - along * direction.Dot(along);
  return across.Magnitude() > Precision::Angular() * direction.Magnitude()
           ? std::optional(gp_Pln(line->Location(), gp_Dir(across)))
           : std::nullopt;
}

gp_Pln insetPlaneOf(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& direction)
{
  std::optional<gp_Pln> plane = planeOfSection(wire, direction);
  if (!plane)
    throw Standard_Failure("only a planar profile can be tapered");
  std::optional<gp_Dir> up;
  if (!face.IsNull())
    up = normalOf(face);
  else if (!isClosed(wire))
    up = gp_Dir(direction);
  if (up && up->Dot(plane->Axis().Direction()) < 0)
    plane = gp_Pln(plane->Location(), plane->Axis().Direction().Reversed());
  return *plane;
}

TopoDS_Wire insetWire(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& direction, double distance)
{
  const gp_Pln plane = insetPlaneOf(wire, face, direction);
  const Outcome result = offsetEdgeByEdge(wire, plane, distance);
  // If the distance is too large, edges may pass each other and intersect on the far side. The outline is then larger, or runs the
  // other way round.
  const auto isUsedUp = [&] {
    const gp_Vec up = plane.Axis().Direction();
    const double before = areaVector(wire).Dot(up), after = areaVector(TopoDS::Wire(result.shape)).Dot(up);
    return distance > 0 && isClosed(wire) && (after > before || (before > 0 && after < 0));
  };
  if (result.status != Velt::Ok || isUsedUp())
    throw Standard_Failure("the profile has no room for this taper");
  return TopoDS::Wire(result.shape);
}

}   // namespace kel
