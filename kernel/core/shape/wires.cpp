/*
 * Builds edges and wires from curves, points or other edges, and reads existing wires in the order
 * in which they run. For building, input becomes a list of pieces, turnToFollow gives these one
 * direction where edges came in, and join creates the vertices and edges. Neighbouring edges share
 * one vertex even if their curves leave a small gap. Reading relies on this: edgesAlong and
 * isClosed compare vertices by identity, not by position, so edges that merely touch do not count
 * as connected.
 */
#include "wires.h"

#include "shapes.h"
#include "spans.h"
#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Conic.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>
#include <set>

namespace kel {

namespace {

// A stretch of a curve, before it becomes an edge. `first` and `last` stay in the order of the
// curve; `reversed` only swaps which of them counts as the start.
struct Piece
{
  Handle(Geom_Curve) curve;
  double first = 0, last = 0;
  bool reversed = false;   // runs through the wire against the curve

  gp_Pnt start() const { return curve->Value(reversed ? last : first); }
  gp_Pnt end() const { return curve->Value(reversed ? first : last); }
};

TopoDS_Vertex vertexBetween(const gp_Pnt& a, const gp_Pnt& b)
{
  const gp_Pnt middle((a.XYZ() + b.XYZ()) / 2);
  TopoDS_Vertex vertex;
  // The vertex must reach both ends, each half the gap away; the extra 0.001 covers rounding. For
  // a gap of 0.01 the tolerance is 0.00501.
  BRep_Builder().MakeVertex(vertex, middle, std::max(Precision::Confusion(), 0.501 * a.Distance(b)));
  return vertex;
}

TopoDS_Edge edgeBetween(const Piece& piece, const TopoDS_Vertex& start, const TopoDS_Vertex& end)
{
  BRep_Builder builder;
  TopoDS_Edge edge;
  builder.MakeEdge(edge, piece.curve, Precision::Confusion());
  // In an edge, the forward vertex belongs to the first parameter and the reversed one to the
  // last. A piece that runs against its curve therefore swaps them here, and the whole edge is
  // reversed at the end.
  builder.Add(edge, (piece.reversed ? end : start).Oriented(TopAbs_FORWARD));
  builder.Add(edge, (piece.reversed ? start : end).Oriented(TopAbs_REVERSED));
  // If an edge on a circle or ellipse begins before parameter 0, the engine misses intersections on it. So the range is moved by
  // full turns.
  const double turn = piece.curve->IsKind(STANDARD_TYPE(Geom_Conic)) && piece.curve->IsPeriodic()
                        ? 2 * M_PI * std::floor((piece.first + Precision::Angular()) / (2 * M_PI))
                        : 0;
  // An arc from -π/2 to π/2 gets a turn of -2π and so runs from 3π/2 to 5π/2. The angular
  // tolerance above keeps a start just below 0 from being moved a full turn.
  builder.Range(edge, piece.first - turn, piece.last - turn);
  edge.Closed(start.IsSame(end));
  return piece.reversed ? TopoDS::Edge(edge.Reversed()) : edge;
}

// Returns the largest gap between pieces that still follow each other. It grows with their size, as gaps do when a body is
// enlarged.
double joinGapOf(const std::vector<Piece>& pieces)
{
  // At a size of 1e5 this allows gaps of 0.01, unless kJoinGap is wider already.
  constexpr double kShare = 1e-7;   // of the size
  double size = 0;
  for (const Piece& piece : pieces)
    size = std::max({size, piece.start().Distance(pieces[0].start()), piece.end().Distance(pieces[0].start())});
  return std::max(kJoinGap, kShare * size);
}

// Returns the gap up to which a piece surely runs the right way. A piece shorter than the largest gap would fit either way.
double fittingGapOf(const Piece& piece, double widest)
{
  // A point within half this distance of one end cannot be nearer to the other, so the direction
  // is certain. For a piece whose ends coincide, turning would change nothing, and the full gap
  // applies.
  const double length = piece.start().Distance(piece.end());
  return length > Precision::Confusion() ? std::min(widest, length / 2) : widest;
}

// Reverses pieces where necessary, so that each continues the one before. Pieces that fit are not reversed: two that form a closed
// wire would fit either way. False if a gap is too wide.
bool turnToFollow(std::vector<Piece>& pieces)
{
  const double widest = joinGapOf(pieces);
  if (pieces.size() > 1)
  {
    // The first piece has no predecessor, so it is judged by the second, whose own direction is
    // still open: both of its ends count. If the pieces run from 0 to 1 and from 0 to -1, the
    // first is turned to end at 0.
    const gp_Pnt nextStart = pieces[1].start(), nextEnd = pieces[1].end();
    const auto gapFrom = [&](const gp_Pnt& point) {
      return std::min(point.Distance(nextStart), point.Distance(nextEnd));
    };
    const double gap = gapFrom(pieces[0].end());
    if (gap > std::min(fittingGapOf(pieces[0], widest), fittingGapOf(pieces[1], widest)) &&
        gap > gapFrom(pieces[0].start()))
      pieces[0].reversed = !pieces[0].reversed;
  }
  // Each piece is judged by the end of the one before, which is final by then. So this must run
  // forward, after the first piece has been settled.
  for (size_t i = 1; i < pieces.size(); ++i)
  {
    const gp_Pnt reached = pieces[i - 1].end();
    const double gap = reached.Distance(pieces[i].start());
    if (gap > fittingGapOf(pieces[i], widest) && reached.Distance(pieces[i].end()) < gap)
      pieces[i].reversed = !pieces[i].reversed;
    // Measured again, because the piece may have been turned. Here the full gap counts, as the
    // direction is no longer in question.
    if (reached.Distance(pieces[i].start()) > widest)
      return false;
  }
  return true;
}

double lengthOf(const Piece& piece)
{
  return GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(piece.curve, piece.first, piece.last));
}

// True if the last piece ends where the first one begins. The ends of a short open wire are near each other too, so the gap must
// also be small compared with its length.
bool comeBack(const std::vector<Piece>& pieces)
{
  const double gap = pieces.back().end().Distance(pieces.front().start());
  // Ends that coincide always close the wire, and ends too far apart never do. Only between these
  // limits is the length computed.
  if (gap <= Precision::Confusion() || gap > joinGapOf(pieces))
    return gap <= Precision::Confusion();
  double length = 0;
  for (const Piece& piece : pieces)
    length += lengthOf(piece);
  // A single straight piece has a gap as long as itself and stays open.
  return gap < length / 2;
}

// Returns a wire of these pieces, and appends its edges to `edges`.
TopoDS_Wire join(const std::vector<Piece>& pieces, std::vector<TopoDS_Edge>& edges)
{
  // Needs at least one piece, and pieces that already follow each other. Edges are appended in the
  // order of the pieces; wireOf matches them with their origins by index.
  const size_t count = pieces.size();
  const bool closes = comeBack(pieces);
  std::vector<TopoDS_Vertex> vertices(count + 1);
  for (size_t i = 1; i < count; ++i)
    vertices[i] = vertexBetween(pieces[i - 1].end(), pieces[i].start());
  vertices[0] = vertexBetween(pieces.front().start(), closes ? pieces.back().end() : pieces.front().start());
  // A closed wire uses its first vertex again at the end. An equal vertex at the same point would
  // not do, since isClosed looks for the same one.
  vertices[count] = closes ? vertices[0] : vertexBetween(pieces.back().end(), pieces.back().end());

  BRep_Builder builder;
  TopoDS_Wire wire;
  builder.MakeWire(wire);
  for (size_t i = 0; i < count; ++i)
  {
    edges.push_back(edgeBetween(pieces[i], vertices[i], vertices[i + 1]));
    builder.Add(wire, edges.back());
  }
  wire.Closed(closes);
  return wire;
}

bool hasLength(const Piece& piece)
{
  // A closed curve has no distance between its ends, so its length along the curve decides.
  return piece.start().Distance(piece.end()) > Precision::Confusion() || lengthOf(piece) > 4 * Precision::Confusion();
}

Handle(Geom2d_Curve) curveThrough(const std::vector<gp_Pnt2d>& places)
{
  // The line has a unit direction, so its parameter is the distance from the first place.
  if (places.size() == 2)
    return new Geom2d_TrimmedCurve(new Geom2d_Line(places[0], gp_Vec2d(places[0], places[1])), 0,
                                   places[0].Distance(places[1]));
  const Handle(TColgp_HArray1OfPnt2d) points = new TColgp_HArray1OfPnt2d(1, int(places.size()));
  for (size_t i = 0; i < places.size(); ++i)
    points->SetValue(int(i) + 1, places[i]);
  // The interpolation throws if neighbours are closer than this tolerance, so edgeOnFace drops
  // such places beforehand.
  Geom2dAPI_Interpolate spline(points, false, Precision::PConfusion());
  spline.Perform();
  return Handle(Geom2d_Curve)(spline.Curve());
}

}   // namespace

// The range is checked before hasLength evaluates the curve. Endless curves have bounds such as
// 2e100, which std::isfinite accepts, so Precision::IsInfinite is asked as well. Building through
// join gives a closed curve a single vertex for both ends.
TopoDS_Edge edgeAlong(const Handle(Geom_Curve) & curve, double first, double last)
{
  const Piece piece{curve, first, last};
  if (curve.IsNull() || !std::isfinite(first) || !std::isfinite(last) || Precision::IsInfinite(first) ||
      Precision::IsInfinite(last) || !(first < last) || !hasLength(piece))
    return {};
  std::vector<TopoDS_Edge> edges;
  join({piece}, edges);
  return edges.front();
}

// The curve must not be null, as it is asked for its range before the other overload can check it.
TopoDS_Edge edgeAlong(const Handle(Geom_Curve) & curve)
{
  return edgeAlong(curve, curve->FirstParameter(), curve->LastParameter());
}

TopoDS_Edge edgeOnFace(const TopoDS_Face& face, const std::vector<gp_Pnt2d>& given)
{
  std::vector<gp_Pnt2d> places;
  for (const gp_Pnt2d& place : given)
  {
    if (!std::isfinite(place.X() + place.Y()))
      return {};
    // The distance is taken from the last place that was kept, so tiny steps add up until one
    // counts. At a limit of 1e-9, of the values 0, 0.6e-9 and 1.2e-9 only the second is dropped.
    if (places.empty() || place.Distance(places.back()) > Precision::PConfusion())
      places.push_back(place);
  }
  if (places.size() < 2)
    return {};
  const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(curveThrough(places), BRep_Tool::Surface(face));
  // The edge has only a pcurve until here. Without a curve in space, wireOf would refuse it.
  return BRepLib::BuildCurves3d(edge, kSamePlace) ? edge : TopoDS_Edge();
}

// If `origins` is not empty, it needs an entry for each edge, in the same order. The orientation
// of an edge is only a first guess at its direction, which turnToFollow may change.
Outcome wireOf(const std::vector<TopoDS_Edge>& given, const std::vector<TopoDS_Edge>& origins)
{
  std::vector<Piece> pieces;
  for (const TopoDS_Edge& edge : given)
  {
    Piece piece;
    piece.curve = edge.IsNull() ? nullptr : BRep_Tool::Curve(edge, piece.first, piece.last);
    piece.reversed = edge.Orientation() == TopAbs_REVERSED;
    if (piece.curve.IsNull())
      return failure("an edge has no curve", Velt::InvalidInput);
    pieces.push_back(piece);
  }
  if (pieces.empty())
    return failure("a wire needs at least one edge", Velt::InvalidInput);
  if (!turnToFollow(pieces))
    return failure("the edges do not follow each other", Velt::InvalidInput);

  Outcome result;
  std::vector<TopoDS_Edge> edges;
  result.shape = join(pieces, edges);
  result.history = new BRepTools_History;
  for (size_t i = 0; i < edges.size(); ++i)
    result.history->AddModified((origins.empty() ? given : origins)[i], edges[i]);
  return result;
}

Outcome wireThrough(const std::vector<gp_Pnt>& points)
{
  std::vector<Piece> pieces;
  const gp_Pnt* last = nullptr;
  for (const gp_Pnt& point : points)
  {
    if (!std::isfinite(point.X() + point.Y() + point.Z()))
      return failure("a point is no number", Velt::InvalidInput);
    if (last)
    {
      // `last` is the last point in use, not the last one given: a skipped point does not move it.
      // So each piece starts exactly where the one before ended, and turnToFollow is not needed.
      // If the final point equals the first, join closes the wire.
      const gp_Vec step(*last, point);
      if (step.Magnitude() <= Precision::Confusion())
        continue;
      pieces.push_back({new Geom_Line(*last, gp_Dir(step)), 0, step.Magnitude()});
    }
    last = &point;
  }
  if (pieces.empty())
    return failure("a wire needs two different points", Velt::InvalidInput);
  Outcome result;
  std::vector<TopoDS_Edge> edges;
  result.shape = join(pieces, edges);
  return result;
}

static bool follows(const TopoDS_Edge& a, const TopoDS_Edge& b)
{
  // Passing true makes both calls respect the orientation of the edge.
  return TopExp::LastVertex(a, true).IsSame(TopExp::FirstVertex(b, true));
}

std::vector<TopoDS_Edge> edgesAlong(const TopoDS_Shape& wire)
{
  std::vector<TopoDS_Edge> edges;
  // The iterator applies the orientation of the wire to its edges but keeps the stored order. So
  // the edges of a reversed wire may have to be sorted below.
  for (TopoDS_Iterator edge(wire); edge.More(); edge.Next())
    edges.push_back(TopoDS::Edge(edge.Value()));
  const auto gap = std::adjacent_find(edges.begin(), edges.end(),
                                      [](const TopoDS_Edge& a, const TopoDS_Edge& b) { return !follows(a, b); });
  if (gap == edges.end())
    return edges;   // wires are stored in order, but not all borders of faces

  TopTools_MapOfShape ends;
  for (const TopoDS_Edge& edge : edges)
    ends.Add(TopExp::LastVertex(edge, true));
  // An open wire begins where no other edge ends.
  const auto first = std::find_if(edges.begin(), edges.end(), [&](const TopoDS_Edge& edge) {
    return !ends.Contains(TopExp::FirstVertex(edge, true));
  });
  // In a closed wire each vertex is also an end, so nothing is found and the first stored edge
  // remains the start.
  if (first != edges.end())
    std::iter_swap(edges.begin(), first);

  // Faces may list hundreds of edges in any order. So the edges that are left are looked up by their first vertices.
  TopTools_IndexedMapOfShape corners;
  // Indices in `corners` start at 1, and an unknown vertex gives 0. So the set at 0 stays empty
  // and means that no edge continues there.
  std::vector<std::set<size_t>> places(edges.size() + 1);
  const auto placesWith = [&](const TopoDS_Edge& edge) -> std::set<size_t>& {
    return places[size_t(corners.Add(TopExp::FirstVertex(edge, true)))];
  };
  for (size_t i = 1; i < edges.size(); ++i)
    placesWith(edges[i]).insert(i);
  // Before each step, the edges up to i - 1 are final, and the sets hold the positions of all
  // others. If no edge continues, the one at i stays, so further parts of a border follow one
  // after another.
  for (size_t i = 1; i < edges.size(); ++i)
  {
    const std::set<size_t>& next = places[size_t(corners.FindIndex(TopExp::LastVertex(edges[i - 1], true)))];
    const size_t from = next.empty() ? i : *next.begin();
    placesWith(edges[from]).erase(from);
    if (from == i)
      continue;
    // The edge at i moves to the place that becomes free, and its entry must move along. With AB,
    // CD, BC, step 1 finds BC at position 2, enters CD there and swaps them to AB, BC, CD.
    placesWith(edges[i]).erase(i);
    placesWith(edges[i]).insert(from);
    std::swap(edges[i], edges[from]);
  }
  return edges;
}

// Both steps are needed: reversing only the order, or only the edges, would leave edges that no
// longer follow each other. The path is a copy, so the caller's edges keep their orientation.
std::vector<TopoDS_Edge> reversedPath(std::vector<TopoDS_Edge> path)
{
  std::reverse(path.begin(), path.end());
  for (TopoDS_Edge& edge : path)
    edge.Reverse();
  return path;
}

std::vector<TopoDS_Wire> wiresOf(const TopoDS_Shape& shape)
{
  std::vector<TopoDS_Wire> wires;
  for (const TopoDS_Shape& wire : entitiesOf(shape, TopAbs_WIRE, TopAbs_FACE))
    wires.push_back(TopoDS::Wire(wire));
  for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE, TopAbs_WIRE))
  {
    TopoDS_Wire& wire = wires.emplace_back();
    BRep_Builder builder;
    builder.MakeWire(wire);
    builder.Add(wire, edge);
    // The builder does not set this flag by itself.
    wire.Closed(BRep_Tool::IsClosed(TopoDS::Edge(edge)));
  }
  return wires;
}

Handle(Geom_Curve) curveAlong(const TopoDS_Edge& edge)
{
  double first, last;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  // The trimmed curve holds its own copy of the basis curve, so reversing it does not touch the
  // edge. Its parameters do change: a line from 2 to 5 then runs from -5 to -2.
  const Handle(Geom_Curve) piece = new Geom_TrimmedCurve(curve, first, last);
  if (edge.Orientation() == TopAbs_REVERSED)
    piece->Reverse();
  return piece;
}

std::vector<gp_Pnt> pointsAlong(const TopoDS_Edge& edge, int steps)
{
  const BRepAdaptor_Curve curve(edge);
  std::vector<gp_Pnt> points;
  for (const double param : sampleParams(curve, steps))
    points.push_back(curve.Value(param));
  // The adaptor ignores the orientation of the edge, so the points come in the direction of the
  // curve.
  if (edge.Orientation() == TopAbs_REVERSED)
    std::reverse(points.begin(), points.end());
  return points;
}

gp_Pnt startOf(const TopoDS_Edge& edge)
{
  // This is the position of the vertex. The curve may begin slightly beside it, as join puts
  // vertices in the middle of a gap.
  return BRep_Tool::Pnt(TopExp::FirstVertex(edge, true));
}
gp_Pnt endOf(const TopoDS_Edge& edge)
{
  return BRep_Tool::Pnt(TopExp::LastVertex(edge, true));
}

gp_Pnt middleOf(const TopoDS_Edge& edge)
{
  const BRepAdaptor_Curve curve(edge);
  return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
}

// Decides by the vertices and not by the flag of the wire. A single edge counts as closed if it
// has the same vertex at both ends; a wire without edges does not.
bool isClosed(const TopoDS_Wire& wire)
{
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  return !edges.empty() && TopExp::LastVertex(edges.back(), true).IsSame(TopExp::FirstVertex(edges.front(), true));
}

}   // namespace kel
