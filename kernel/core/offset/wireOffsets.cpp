#include "wireOffsets.h"

#include "../planar.h"
#include "../rebuild/lengths.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../surf/region.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>
#include <functional>

namespace kel {

namespace {

// A piece of an offset wire. `reversed` tells whether its curve runs against the wire.
struct Piece
{
  Handle(Geom_Curve) curve;
  double first = 0, last = 0;
  bool reversed = false;
  std::vector<TopoDS_Shape> sources;   // edges of the old wire from which it is offset

  gp_Pnt start() const { return curve->Value(reversed ? last : first); }
  gp_Pnt end() const { return curve->Value(reversed ? first : last); }
};

Piece segment(const gp_Pnt& from, const gp_Pnt& to)
{
  return {new Geom_Line(from, gp_Vec(from, to)), 0, from.Distance(to), false, {}};
}

// Returns what closes the gap instead of an arc around the corner: a straight line, or the tangents at both ends of the
// arc up to their intersection.
std::vector<Piece> closingGap(const Piece& arc, GapClosure gap)
{
  const gp_Pnt from = arc.start(), to = arc.end(), corner = GeomAdaptor_Curve(arc.curve).Circle().Location();
  if (gap == GapClosure::round)
    return {arc};
  if (gap == GapClosure::straight)
    return {segment(from, to)};
  const gp_Vec across(corner, from.Translated(gp_Vec(from, to) / 2));
  if (across.Magnitude() < kSamePlace)
    return {};   // the wire turns back, so the tangents are parallel
  const gp_Pnt tip = corner.Translated(across * (corner.SquareDistance(from) / across.SquareMagnitude()));
  return {segment(from, tip), segment(tip, to)};
}

// Extends the piece by the next one if both lie on one line or circle, because the engine also divides edges between
// their vertices. False if they do not.
bool append(Piece& piece, const Piece& next)
{
  const GeomAdaptor_Curve a(piece.curve), b(next.curve);
  if (a.GetType() != b.GetType() || piece.end().Distance(next.start()) > kSamePlace)
    return false;
  if (a.GetType() == GeomAbs_Line)
  {
    const gp_Vec direction(piece.start(), piece.end()), nextDirection(next.start(), next.end());
    if (direction.Angle(nextDirection) > kRounding)
      return false;
    const gp_Pnt start = piece.start(), end = next.end();
    piece.curve = new Geom_Line(start, gp_Vec(start, end));
    piece.first = 0;
    piece.last = start.Distance(end);
    piece.reversed = false;
  }
  else if (a.GetType() == GeomAbs_Circle)
  {
    const gp_Circ one = a.Circle(), other = b.Circle();
    const bool sameSense =
      (one.Axis().Direction().Dot(other.Axis().Direction()) > 0) == (piece.reversed == next.reversed);
    if (!sameSense || one.Location().Distance(other.Location()) > Precision::Confusion() ||
        std::abs(one.Radius() - other.Radius()) > Precision::Confusion() ||
        piece.last - piece.first + next.last - next.first > 2 * M_PI + kRounding)
      return false;
    (piece.reversed ? piece.first : piece.last) += (next.last - next.first) * (piece.reversed ? -1 : 1);
  }
  else
    return false;
  piece.sources.insert(piece.sources.end(), next.sources.begin(), next.sources.end());
  return true;
}

TopoDS_Wire wireOf(const std::vector<Piece>& pieces, bool closed, std::vector<Made>& made)
{
  BRep_Builder builder;
  TopoDS_Wire wire;
  builder.MakeWire(wire);
  TopoDS_Vertex first = BRepBuilderAPI_MakeVertex(pieces.front().start()), start = first;
  for (size_t i = 0; i < pieces.size(); ++i)
  {
    const Piece& piece = pieces[i];
    const TopoDS_Vertex end =
      closed && i + 1 == pieces.size() ? first : TopoDS_Vertex(BRepBuilderAPI_MakeVertex(piece.end()));
    TopoDS_Edge edge;
    builder.MakeEdge(edge, piece.curve, Precision::Confusion());
    builder.Add(edge, (piece.reversed ? end : start).Oriented(TopAbs_FORWARD));
    builder.Add(edge, (piece.reversed ? start : end).Oriented(TopAbs_REVERSED));
    builder.Range(edge, piece.first, piece.last);
    for (const auto& [corner, place] : {std::pair(start, piece.start()), {end, piece.end()}})
      // Covers the small gaps that count as closed.
      builder.UpdateVertex(corner, 1.01 * place.Distance(BRep_Tool::Pnt(corner)));
    if (!piece.sources.empty())
      made.push_back({edge, Role::offset, 0, 0, piece.sources});
    builder.Add(wire, edge.Oriented(piece.reversed ? TopAbs_REVERSED : TopAbs_FORWARD));
    start = end;
  }
  wire.Closed(closed);
  return wire;
}

// Offsets one wire. The engine computes the offset and tells from which edge each piece comes. Pieces around corners
// are then replaced by what `gap` asks for, and pieces that continue each other are joined. A piece too near to the old
// wire shows that the offset intersects itself, which is a failure. A closed wire still begins at the offset of its
// first edge. Empty if the wire vanishes.
Outcome offsetWire(const TopoDS_Wire& wire, const gp_Dir& normal, double distance, GapClosure gap,
                   GeomAbs_JoinType join)
{
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  const bool closed = isClosed(wire);
  const gp_Pln plane(startOf(edges[0]), closed && areaVector(wire).Dot(normal) < 0 ? normal.Reversed() : normal);
  for (const TopoDS_Edge& edge : edges)
  {
    const BRepAdaptor_Curve curve(edge);
    for (double share : {0.0, 0.3, 0.7, 1.0})
      if (plane.Distance(curve.Value(curve.FirstParameter() +
                                     share * (curve.LastParameter() - curve.FirstParameter()))) > kSamePlace)
        return failure("the wire does not lie across the direction", Velt::InvalidInput);
  }

  // The engine writes into the wire, so it gets a copy. The copy lies on a face, which determines the side to which a
  // positive distance leads.
  BRepBuilderAPI_Copy copy(wire, false);
  BRep_Builder builder;
  TopoDS_Face ground;
  builder.MakeFace(ground, new Geom_Plane(plane), Precision::Confusion());
  builder.Add(ground, copy.Shape());
  BRepOffsetAPI_MakeOffset engine;
  engine.Init(ground, join, !closed);
  engine.Perform(distance);
  const bool mayVanish = closed && distance < 0;
  if (!engine.IsDone() && !mayVanish)
    return failure("the offset of the wire cannot be built at this distance");
  if (!engine.IsDone() || engine.Shape().IsNull())   // the engine also fails for a circle that vanishes
    return {};

  // Find the source edge of each piece, and the pieces around corners.
  NCollection_DataMap<TopoDS_Shape, TopoDS_Shape, TopTools_ShapeMapHasher> sourceOf;
  TopTools_MapOfShape aroundCorners;
  for (const TopoDS_Edge& edge : edges)
    for (const TopoDS_Shape& beside : engine.Generated(copy.ModifiedShape(edge)))
      sourceOf.Bind(beside, edge);
  for (const TopoDS_Shape& vertex : entitiesOf(wire, TopAbs_VERTEX))
    for (const TopoDS_Shape& around : engine.Generated(copy.ModifiedShape(vertex)))
      aroundCorners.Add(around);

  const auto isTooNear = [&](const gp_Pnt& place) {
    const BRepExtrema_DistShapeShape away(BRepBuilderAPI_MakeVertex(place).Vertex(), wire);
    return !away.IsDone() || away.Value() < std::abs(distance) * (1 - kDistanceShare) - kSamePlace;
  };
  const auto isPieceTooNear = [&](const TopoDS_Shape& edge) {
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edge), first, last);
    return isTooNear(curve->Value((first + last) / 2));
  };
  if (const std::vector<TopoDS_Shape> found = entitiesOf(engine.Shape(), TopAbs_EDGE);
      mayVanish && std::all_of(found.begin(), found.end(), isPieceTooNear))
    return {};
  // At a vertex where the wire is almost smooth, the engine leaves the gap open.
  const auto meet = [near = std::max(kSamePlace, kCornerAngle * std::abs(distance))](
                      const Piece& one, const Piece& next) { return one.end().Distance(next.start()) < near; };
  Outcome result;
  std::vector<TopoDS_Shape> wires;
  for (const TopoDS_Shape& found : entitiesOf(engine.Shape(), TopAbs_WIRE))
  {
    std::vector<Piece> pieces;
    for (const TopoDS_Edge& edge : edgesAlong(found))
    {
      Piece piece;
      piece.curve = BRep_Tool::Curve(edge, piece.first, piece.last);
      piece.reversed = edge.Orientation() == TopAbs_REVERSED;
      if (isPieceTooNear(edge))
        return failure("the wire would cross itself at this distance");
      std::vector<Piece> next{piece};
      if (join == GeomAbs_Arc && aroundCorners.Contains(edge))
        next = closingGap(piece, gap);
      else if (const TopoDS_Shape* source = sourceOf.Seek(edge))
        next[0].sources.push_back(*source);
      if (next.empty() || (next.size() > 1 && isTooNear(next[0].end())))
        return failure("the wire has no room for its corners at this distance");
      for (const Piece& one : next)
        if (pieces.empty() || !append(pieces.back(), one))
          pieces.push_back(one);
    }
    if (pieces.empty())
      continue;
    const bool ring = meet(pieces.back(), pieces.front());
    const bool torn = std::adjacent_find(pieces.begin(), pieces.end(), std::not_fn(meet)) != pieces.end();
    if (torn || (closed && !ring))
      return failure("the parallel of the wire has gaps");
    if (ring && pieces.size() > 1 && append(pieces.back(), pieces.front()))
      pieces.erase(pieces.begin());
    if (ring)
      std::rotate(
        pieces.begin(),
        std::find_if(pieces.begin(), pieces.end(),
                     [&](const Piece& piece) { return !piece.sources.empty() && piece.sources[0].IsSame(edges[0]); }),
        pieces.end());
    wires.push_back(wireOf(pieces, ring, result.made));
  }
  if (wires.empty())
    return failure("the offset of the wire cannot be built at this distance");
  result.shape = compoundOf(wires);
  return result;
}

// Offsets one wire. If extended edges are to close the gaps at corners, the engine is first asked to extend lines and
// arcs until they meet. If that fails, as for other curves, tangents at the ends of the edges close the gaps.
Outcome offsetWire(const TopoDS_Wire& wire, const gp_Dir& normal, double distance, GapClosure gap)
{
  Outcome result =
    offsetWire(wire, normal, distance, gap, gap == GapClosure::extended ? GeomAbs_Intersection : GeomAbs_Arc);
  return gap == GapClosure::extended && (result.status == Velt::KernelFailure || result.shape.IsNull())
           ? offsetWire(wire, normal, distance, gap, GeomAbs_Arc)
           : result;
}

// Puts the offsets of several wires together. Fails if one of them has failed, or if nothing is left of any.
Outcome joined(const std::vector<Outcome>& results)
{
  Outcome all;
  std::vector<TopoDS_Shape> wires;
  for (const Outcome& result : results)
  {
    if (result.status != Velt::Ok)
      return result;
    for (const TopoDS_Shape& wire : entitiesOf(result.shape, TopAbs_WIRE))
      wires.push_back(wire);
    all.made.insert(all.made.end(), result.made.begin(), result.made.end());
  }
  if (wires.empty())
    return results.empty() ? failure("there is no wire", Velt::InvalidInput)
                           : failure("nothing of the wire is left at this distance");
  all.shape = bodyForm(compoundOf(wires));
  return all;
}

}   // namespace

Outcome offsetWires(const TopoDS_Shape& wires, const gp_Dir& normal, double distance, GapClosure gap)
{
  if (!isDistance(distance))
    return failure("the distance makes no sense", Velt::InvalidInput);
  std::vector<Outcome> results;
  for (const TopoDS_Shape& wire : entitiesOf(wires, TopAbs_WIRE))
    results.push_back(offsetWire(TopoDS::Wire(wire), normal, distance, gap));
  return joined(results);
}

Outcome offsetBorders(const TopoDS_Face& face, double distance, GapClosure gap)
{
  const std::optional<gp_Pln> plane = planeOf(face);
  if (!isDistance(distance) || !plane)
    return failure("the face is not flat, or the distance makes no sense", Velt::InvalidInput);
  std::vector<Outcome> results;
  for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
  {
    // The outside of a hole's wire is the material of the face, so the distance is reversed.
    const bool hole = areaVector(TopoDS::Wire(wire.Value())).Dot(plane->Axis().Direction()) < 0;
    results.push_back(
      offsetWire(TopoDS::Wire(wire.Value()), plane->Axis().Direction(), hole ? -distance : distance, gap));
  }
  return joined(results);
}

}   // namespace kel
