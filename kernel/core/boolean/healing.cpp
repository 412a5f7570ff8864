#include "healing.h"

#include "bodyIntersection.h"
#include "disjointSets.h"

#include "../faceLoops.h"
#include "../guarded.h"
#include "../join/edgeJoin.h"
#include "../join/pieceJoin.h"
#include "../shape/edgeSides.h"
#include "../shape/pcurves.h"
#include "../shape/pieces.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/seamPlace.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_Surface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeReal.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

namespace kel {

namespace {

bool boundsNothing(const TopoDS_Shape& part)
{
  return part.ShapeType() == TopAbs_VERTEX || part.Orientation() == TopAbs_INTERNAL;
}

// Returns for each vertex with a wide tolerance its largest distance from the end of an edge.
TopTools_DataMapOfShapeReal missesAtCorners(const TopoDS_Shape& body)
{
  TopTools_DataMapOfShapeReal gaps;
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const BRepAdaptor_Surface ground(face, false);
    for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
    {
      const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
      for (TopExp_Explorer end(edge, TopAbs_VERTEX); end.More(); end.Next())
      {
        const TopoDS_Vertex& corner = TopoDS::Vertex(end.Current());
        if (BRep_Tool::Tolerance(corner) <= kSamePlace)
          continue;
        const gp_Pnt place = BRep_Tool::Pnt(corner);
        const double at = BRep_Tool::Parameter(corner, edge);
        double first = 0, last = 0, gap = 0;
        if (!BRep_Tool::Degenerated(edge))
          gap = BRepAdaptor_Curve(edge).Value(at).Distance(place);
        if (const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, face, first, last); !path.IsNull())
          gap = std::max(gap, ground.Value(path->Value(at).X(), path->Value(at).Y()).Distance(place));
        if (double* const known = gaps.ChangeSeek(corner))
          *known = std::max(*known, gap);
        else
          gaps.Bind(corner, gap);
      }
    }
  }
  return gaps;
}

bool isStub(const TopoDS_Edge& edge, double longest)
{
  if (BRep_Tool::Degenerated(edge) ||
      BRep_Tool::Pnt(TopExp::FirstVertex(edge)).Distance(BRep_Tool::Pnt(TopExp::LastVertex(edge))) > longest)
    return false;
  const BRepAdaptor_Curve curve(edge);
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  return curve.Value(first).Distance(curve.Value((first + last) / 2)) < longest && sizeOf(edge) < longest;
}

// Returns the body with some edges replaced by copies.
Outcome withCopiesOf(const std::vector<TopoDS_Shape>& edges, const TopoDS_Shape& body)
{
  const BRep_Builder builder;
  const Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  for (const TopoDS_Shape& edge : edges)
  {
    const TopoDS_Shape forward = edge.Oriented(TopAbs_FORWARD);
    TopoDS_Shape copy = forward.EmptyCopied();
    for (TopoDS_Iterator corner(forward); corner.More(); corner.Next())
      builder.Add(copy, corner.Value());
    exchange->Replace(forward, copy);
  }
  const TopoDS_Shape result = exchange->Apply(body);
  return Outcome(result, exchange->History());
}

// Contracts tiny edges to vertices. Where a face touches an edge, rounding may have it cross the edge twice, which leaves a short
// edge in between, or a loop of them.
Outcome withoutStubs(Outcome result, const std::vector<TopoDS_Shape>& operands)
{
  // Longest tiny edge, as a share of the body: about the square root of the rounding error.
  constexpr double kStubShare = 2e-6;
  // A single short edge may be intended, so it is only removed if it is shorter than this many tolerances of its vertices.
  constexpr double kCornerWidths = 3;
  const double longest = kStubShare * sizeOf(result.shape);
  TopTools_MapOfShape stubs;
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    for (TopoDS_Iterator loop(face); loop.More(); loop.Next())
    {
      const std::vector<TopoDS_Shape> edges = entitiesOf(loop.Value(), TopAbs_EDGE);
      const bool isWhole = face.NbChildren() > 1 && std::all_of(edges.begin(), edges.end(), [=](const auto& edge) {
                             return isStub(TopoDS::Edge(edge), longest);
                           });
      for (const TopoDS_Shape& edge : edges)
        if (isWhole ||
            isStub(TopoDS::Edge(edge), std::min(longest, kCornerWidths * BRep_Tool::MaxTolerance(edge, TopAbs_VERTEX))))
          stubs.Add(edge);
    }
  for (const TopoDS_Shape& operand : stubs.IsEmpty() ? std::vector<TopoDS_Shape>() : operands)
    stubs.Subtract(mapOf(entitiesOf(operand, TopAbs_EDGE)));
  if (stubs.IsEmpty())
    return result;

  TopTools_IndexedMapOfShape ends;
  for (TopTools_MapOfShape::Iterator edge(stubs); edge.More(); edge.Next())
    TopExp::MapShapes(edge.Value(), TopAbs_VERTEX, ends);
  DisjointSets places(size_t(ends.Extent()));
  for (TopTools_MapOfShape::Iterator edge(stubs); edge.More(); edge.Next())
    places.join(ends.FindIndex(TopExp::FirstVertex(TopoDS::Edge(edge.Value()))) - 1,
                ends.FindIndex(TopExp::LastVertex(TopoDS::Edge(edge.Value()))) - 1);
  std::map<int, std::vector<TopoDS_Vertex>> corners;
  for (int i = 0; i < ends.Extent(); ++i)
    corners[places.setOf(i)].push_back(TopoDS::Vertex(ends(i + 1)));

  const Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  for (const auto& [place, all] : corners)
  {
    gp_XYZ middle;
    for (const TopoDS_Vertex& end : all)
      middle += BRep_Tool::Pnt(end).XYZ() / double(all.size());
    double reach = 0;
    for (const TopoDS_Vertex& end : all)
      reach = std::max(reach, BRep_Tool::Pnt(end).Distance(middle) + BRep_Tool::Tolerance(end));
    TopoDS_Vertex corner;
    BRep_Builder().MakeVertex(corner, middle, reach);
    for (const TopoDS_Vertex& end : all)
      exchange->Replace(end.Oriented(TopAbs_FORWARD), corner);
  }
  for (const TopoDS_Shape& loop : entitiesOf(result.shape, TopAbs_WIRE))
    if (const std::vector<TopoDS_Shape> edges = entitiesOf(loop, TopAbs_EDGE);
        std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) { return stubs.Contains(edge); }))
      exchange->Remove(loop);
  for (TopTools_MapOfShape::Iterator edge(stubs); edge.More(); edge.Next())
    exchange->Remove(edge.Value());
  const TopoDS_Shape healed = exchange->Apply(result.shape);
  return flawOf(healed, operands).empty() ? then(std::move(result), Outcome(healed, exchange->History())) : result;
}

// Adds vertices to borders where the seams of closed faces will end after they were moved.
Outcome withCornersForSeams(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces,
                            const TopTools_MapOfShape& settled)
{
  std::vector<std::vector<TopoDS_Shape>> groups =
    connectedFaces(compoundOf(faces), [](const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face&) {
      return BRep_Tool::IsClosed(edge, one);
    });
  TopTools_MapOfShape grouped;
  for (const std::vector<TopoDS_Shape>& group : groups)
    grouped.Unite(mapOf(group));
  for (const TopoDS_Shape& face : faces)
    if (!grouped.Contains(face))
      groups.push_back({face});
  const SeamsAtVertices seamsAt(body, settled);

  const BRep_Builder builder;
  const Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  TopTools_MapOfShape met;
  for (const std::vector<TopoDS_Shape>& group : groups)
    if (const std::optional<SeamPlace> place = betterSeam(group, seamsAt))
      for (const auto& [border, parameter] : place->crossings)
      {
        if (!met.Add(border))
          continue;
        const TopoDS_Shape forward = border.Oriented(TopAbs_FORWARD);
        double first = 0, last = 0;
        BRep_Tool::Range(border, first, last);
        TopoDS_Vertex corner;
        builder.MakeVertex(corner, BRepAdaptor_Curve(border).Value(parameter), BRep_Tool::Tolerance(border));
        TopoDS_Wire both;
        builder.MakeWire(both);
        for (const bool isFirst : {true, false})
        {
          TopoDS_Edge part = TopoDS::Edge(forward.EmptyCopied());
          builder.Add(part, isFirst ? TopExp::FirstVertex(TopoDS::Edge(forward)).Oriented(TopAbs_FORWARD)
                                    : corner.Oriented(TopAbs_FORWARD));
          builder.Add(part, isFirst ? corner.Oriented(TopAbs_REVERSED)
                                    : TopExp::LastVertex(TopoDS::Edge(forward)).Oriented(TopAbs_REVERSED));
          builder.Range(part, isFirst ? first : parameter, isFirst ? parameter : last);
          builder.Add(both, part);
        }
        exchange->Replace(forward, both);
      }
  if (met.IsEmpty())
    return Outcome(body);
  const TopoDS_Shape result = exchange->Apply(body);
  return Outcome(result, exchange->History());
}

// Planes have neither seams nor degenerate edges. They are skipped, because one face may have the rims of hundreds of holes.
bool isOnPlane(const TopoDS_Shape& face)
{
  return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane;
}

// Returns the seams and the degenerate edges of all faces.
TopTools_MapOfShape seamsOf(const TopoDS_Shape& body)
{
  TopTools_MapOfShape seams;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!isOnPlane(face))
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (BRep_Tool::Degenerated(TopoDS::Edge(edge)) ||
            BRepTools::IsReallyClosed(TopoDS::Edge(edge), TopoDS::Face(face)))
          seams.Add(edge);
  return seams;
}

// Returns vertices that a user has put into an edge. All others are there because something ends at them: another edge, or the seam
// of a neighbouring face, which users never see.
std::vector<TopoDS_Shape> drawnCornersOf(const TopoDS_Shape& body)
{
  const TopTools_MapOfShape seams = seamsOf(body);
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  std::vector<TopoDS_Shape> corners;
  for (int i = 1; i <= edgesAt.Extent(); ++i)
    if (edgesAt(i).Extent() == 2 && !seams.Contains(edgesAt(i).First()) && !seams.Contains(edgesAt(i).Last()))
      corners.push_back(edgesAt.FindKey(i));
  return corners;
}

// Joins edges at vertices where a seam used to end. A vertex stays if another seam ends there, or if it is the last one of a closed
// edge.
Outcome withoutEnds(const std::vector<TopoDS_Shape>& ends, Outcome joined, bool isExaminedLater)
{
  const EdgesAtVertices edgesAt = edgesAtVertices(joined.shape);
  TopTools_MapOfShape keep = mapOf(entitiesOf(joined.shape, TopAbs_VERTEX));
  const int all = keep.Extent();
  for (const TopoDS_Shape& end : ends)
  {
    const int found = edgesAt.FindIndex(end);
    if (found == 0 || edgesAt(found).Extent() != 2)
      continue;
    TopTools_MapOfShape corners = mapOf(entitiesOf(edgesAt(found).First(), TopAbs_VERTEX));
    const bool isRound = corners.IsEqual(mapOf(entitiesOf(edgesAt(found).Last(), TopAbs_VERTEX)));
    corners.Remove(end);
    if (!isRound || corners.HasIntersection(keep))
      keep.Remove(end);
  }
  if (keep.Extent() == all)
    return joined;
  Outcome whole = joinEdges(joined.shape, keep, isExaminedLater);
  return then(std::move(joined), std::move(whole));
}

}   // namespace

void removeContactEdges(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands,
                        BRepTools_History& history)
{
  const TopoDS_Shape before = compoundOf(operands);
  const TopTools_MapOfShape old = mapOf(entitiesOf(before, TopAbs_FACE));
  TopTools_MapOfShape drawn;
  for (TopExp_Explorer edge(before, TopAbs_EDGE); edge.More(); edge.Next())
    if (boundsNothing(edge.Current()) && drawn.Add(edge.Current()))
      for (const TopoDS_Shape& part : history.Modified(edge.Current()))
        drawn.Add(part);

  const BRep_Builder builder;
  const std::function<void(TopoDS_Shape)> strip = [&](TopoDS_Shape holder) {
    holder = holder.Oriented(TopAbs_FORWARD).Located({});
    std::vector<TopoDS_Shape> needless;
    for (TopoDS_Iterator part(holder); part.More(); part.Next())
      if (part.Value().ShapeType() == TopAbs_WIRE)
      {
        strip(part.Value());
        if (!hasEntities(part.Value(), TopAbs_EDGE))
          needless.push_back(part.Value());
      }
      else if (boundsNothing(part.Value()) && !drawn.Contains(part.Value()))
        needless.push_back(part.Value());
    if (needless.empty())
      return;
    const bool free = holder.Free();
    holder.Free(true);
    for (const TopoDS_Shape& part : needless)
      builder.Remove(holder, part);
    holder.Free(free);
  };
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
    if (!old.Contains(face))
      strip(face);
}

double neededTolerance(const TopoDS_Shape& body)
{
  const TopTools_DataMapOfShapeReal misses = missesAtCorners(body);
  double widest = 0;
  for (TopTools_DataMapOfShapeReal::Iterator corner(misses); corner.More(); corner.Next())
    widest = std::max(widest, corner.Value());
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
    widest = std::max(widest, BRep_Tool::Tolerance(TopoDS::Edge(edge.Current())));
  return widest;
}

void reduceVertexTolerances(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands)
{
  TopTools_DataMapOfShapeReal misses = missesAtCorners(result);
  if (misses.IsEmpty())
    return;
  for (TopExp_Explorer corner(compoundOf(operands), TopAbs_VERTEX); corner.More(); corner.Next())
    misses.UnBind(corner.Current());
  std::vector<std::pair<TopoDS_Shape, double>> before;
  for (TopTools_DataMapOfShapeReal::Iterator corner(misses); corner.More(); corner.Next())
  {
    const double wide = BRep_Tool::Tolerance(TopoDS::Vertex(corner.Key())),
                 needed = std::max(2 * corner.Value(), Precision::Confusion());
    if (needed >= wide)
      continue;
    before.emplace_back(corner.Key(), wide);
    ShapeFix_ShapeTolerance().SetTolerance(corner.Key(), needed);
  }
  if (!before.empty() && !flawOf(result, operands).empty())
    for (const auto& [corner, wide] : before)
      ShapeFix_ShapeTolerance().SetTolerance(corner, wide);
}

Outcome withContactEdges(const TopoDS_Shape& body)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  BOPAlgo_PaveFiller intersection;
  intersection.SetArguments(listOf(faces));
  intersection.SetNonDestructive(true);
  intersection.Perform();
  WithFaceDivider<BOPAlgo_Builder> engine;
  engine.SetArguments(listOf(faces));
  buildResult(engine, intersection);
  if (intersection.HasErrors() || engine.HasErrors())
    return internalFailure("the faces could not be intersected");
  Outcome result = sameEntities({}, engine.History());
  if (std::none_of(faces.begin(), faces.end(),
                   [&](const auto& face) { return !result.history->Modified(face).IsEmpty(); }))
    return internalFailure("the body touches itself nowhere");

  result.shape = withReplacedFaces(body, [&](const TopoDS_Shape& face) -> std::vector<TopoDS_Shape> {
    std::vector<TopoDS_Shape> pieces;
    for (const TopoDS_Shape& piece : result.history->Modified(face.Oriented(TopAbs_FORWARD)))
      pieces.push_back(piece.Oriented(face.Orientation()));
    return pieces.empty() ? std::vector<TopoDS_Shape>{face} : pieces;
  });
  return std::abs(volumeChange(body, result.shape)) < kSameVolume * boxVolumeOf(body)
           ? acceptIfSound(std::move(result), {body})
           : internalFailure("the body runs through itself");
}

bool joinSolidsAtDoubledFaces(Outcome& united)
{
  if (partsOf(united.shape).size() < 2)
    return false;
  // Two faces that lie on each other have the same edges.
  std::map<std::vector<const void*>, TopoDS_Shape> known;
  TopTools_MapOfShape doubled;
  const std::vector<TopoDS_Shape> faces = entitiesOf(united.shape, TopAbs_FACE);
  for (const TopoDS_Shape& face : faces)
  {
    std::vector<const void*> edges;
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      edges.push_back(edge.TShape().get());
    std::sort(edges.begin(), edges.end());
    const auto [twin, isNew] = known.emplace(std::move(edges), face);
    if (isNew)
      continue;
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(face));
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(twin->second));
    ShapeAnalysis_Surface finder(surface);
    if (!place || finder.Value(finder.ValueOfUV(place->point, Precision::Confusion())).Distance(place->point) >
                    10 * Precision::Confusion())
      continue;
    doubled.Add(face);
    doubled.Add(twin->second);
  }
  if (doubled.IsEmpty())
    return false;
  std::vector<TopoDS_Shape> rest;
  std::copy_if(faces.begin(), faces.end(), std::back_inserter(rest),
               [&](const TopoDS_Shape& face) { return !doubled.Contains(face); });
  Outcome joined = solidOf(compoundOf(rest));
  if (joined.status != Velt::Ok)
    return false;
  united = then(std::move(united), std::move(joined));
  return true;
}

Outcome withTouchedFacesJoined(Outcome result, const TopoDS_Shape& body, const TopoDS_Shape& other, bool keepsOutlines,
                               bool isExaminedLater)
{
  std::vector<TopoDS_Shape> pieces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const TopTools_ListOfShape& heirs = result.history->Modified(face); heirs.Extent() > 1)
      pieces.insert(pieces.end(), heirs.begin(), heirs.end());
  if (pieces.empty())
    return result;
  const FacesAtEdges facesAt = facesAtEdges(result.shape);
  const auto countSidesAt = [&](const TopoDS_Shape& edge) {   // a face counts twice at its seam
    int sides = 0;
    if (const TopTools_ListOfShape* const faces = facesAt.Seek(edge))
      for (const TopoDS_Shape& face : *faces)
        sides += BRepTools::IsReallyClosed(TopoDS::Edge(edge), TopoDS::Face(face)) ? 2 : 1;
    return sides;
  };
  TopTools_MapOfShape staying;
  for (const TopoDS_Shape* operand : {&body, &other})
  {
    const TopTools_MapOfShape seams = seamsOf(*operand);
    for (const TopoDS_Shape& edge : entitiesOf(*operand, TopAbs_EDGE))
    {
      if (seams.Contains(edge))
        continue;
      const auto keep = [&](const TopoDS_Shape& now) {
        const int sides = countSidesAt(now);
        if (operand == &body || (sides != 4 && (keepsOutlines || sides > 2)))
          staying.Add(now);
      };
      keep(edge);
      for (const TopoDS_Shape& now : result.history->Modified(edge))
        keep(now);
    }
  }
  // An edge along which two faces only touch has four sides, two of each face. If it has another number above two, a face ends
  // there.
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (const int sides = countSidesAt(facesAt.FindKey(i)); sides > 2 && sides != 4)
      staying.Add(facesAt.FindKey(i));
  // Keep pieces apart that belong to solids which only touch.
  const TopTools_MapOfShape divided = mapOf(pieces);
  TopTools_DataMapOfShapeShape owners;   // the first solid that has a piece at an edge
  for (const TopoDS_Shape& solid : entitiesOf(result.shape, TopAbs_SOLID))
    for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
      for (const TopoDS_Shape& edge :
           divided.Contains(face) ? entitiesOf(face, TopAbs_EDGE) : std::vector<TopoDS_Shape>())
        if (const TopoDS_Shape* const owner = owners.Seek(edge); !owner)
          owners.Bind(edge, solid);
        else if (!owner->IsSame(solid))
          staying.Add(edge);
  // Faces that were really cut stay divided, because faces of the other body lie between their pieces.
  Outcome joined = joinPieces(result.shape, pieces, staying, isExaminedLater);
  return joined.status == Velt::Ok ? then(std::move(result), std::move(joined)) : result;
}

// Returns what a part has become in an operation that has not removed it.
static TopoDS_Shape nowOf(const TopoDS_Shape& part, const Outcome& changed)
{
  const TopTools_ListOfShape heirs =
    changed.history.IsNull() ? TopTools_ListOfShape() : changed.history->Modified(part);
  return heirs.IsEmpty() ? part : heirs.First();
}

static std::vector<TopoDS_Shape> nowOf(std::vector<TopoDS_Shape> parts, const Outcome& changed)
{
  std::transform(parts.begin(), parts.end(), parts.begin(), [&](const auto& part) { return nowOf(part, changed); });
  return parts;
}

// Moves the seams of these faces to where they divide fewer borders. Returns the same body if there is no such place. `ends`
// collects vertices at which seams used to end: the borders can be joined there only after the face on the other side has moved its
// seam, too.
static Outcome withSeamsElsewhere(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces,
                                  const std::vector<TopoDS_Shape>& operands, const std::vector<TopoDS_Shape>& settled,
                                  std::vector<TopoDS_Shape>& ends, bool isExaminedLater)
{
  const SeamsAtVertices seamsAt(body, mapOf(settled));
  TopTools_MapOfShape seams;
  for (const TopoDS_Shape& face : faces)
  {
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face)))
        seams.Add(edge);
    seams.Unite(mapOf(seamDividingBorder(TopoDS::Face(face), seamsAt)));
  }
  // Edges that did not change still belong to the operands. Copy them, because they need a pcurve on another surface.
  const TopTools_MapOfShape borders = mapOf(entitiesOf(compoundOf(faces), TopAbs_EDGE));
  std::vector<TopoDS_Shape> whole;
  for (const TopoDS_Shape& operand : operands)
    for (const TopoDS_Shape& edge : entitiesOf(operand, TopAbs_EDGE))
      if (borders.Contains(edge))
        whole.push_back(edge);
  Outcome own = withCopiesOf(whole, body);
  const std::vector<TopoDS_Shape> copied = nowOf(faces, own), held = nowOf(settled, own);
  Outcome cornered = withCornersForSeams(own.shape, copied, mapOf(held));
  const std::vector<TopoDS_Shape> ready = nowOf(copied, cornered), stay = nowOf(held, cornered);
  own = then(std::move(own), std::move(cornered));
  Outcome joined = joinOverSeams(own.shape, ready, mapOf(stay), isExaminedLater);
  if (joined.status != Velt::Ok || joined.shape.IsSame(own.shape))
    return sameEntities(body);
  const TopTools_MapOfShape edges = mapOf(entitiesOf(joined.shape, TopAbs_EDGE)),
                            corners = mapOf(entitiesOf(body, TopAbs_VERTEX));
  const std::vector<TopoDS_Shape> endsBefore = ends;
  for (const TopoDS_Shape& seam : entitiesOf(body, TopAbs_EDGE))
    if (seams.Contains(seam) && !edges.Contains(nowOf(seam, own)))
      for (const TopoDS_Shape& end : entitiesOf(seam, TopAbs_VERTEX))
        ends.push_back(end);
  for (const TopoDS_Shape& corner : entitiesOf(body, TopAbs_VERTEX))
    if (seams.Contains(corner))
      ends.push_back(corner);
  // Also try new vertices: a seam may have missed the one that was made for it.
  for (const TopoDS_Shape& corner : entitiesOf(joined.shape, TopAbs_VERTEX))
    if (!corners.Contains(corner))
      ends.push_back(corner);
  joined = withoutEnds(ends, std::move(joined), isExaminedLater);
  if (!hasClosedBorders(joined.shape, mapOf(entitiesOf(body, TopAbs_FACE))))
  {
    ends = endsBefore;
    return sameEntities(body);
  }
  return then(std::move(own), std::move(joined));
}

// Returns faces beside settled ones if a vertex in the common border is only there because their seam ends at it.
static std::vector<TopoDS_Shape> facesToFollow(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& settled,
                                               const TopTools_MapOfShape& known)
{
  const TopTools_MapOfShape borders = mapOf(entitiesOf(compoundOf(settled), TopAbs_EDGE));
  std::optional<SeamsAtVertices> seamsAt;
  std::vector<TopoDS_Shape> beside;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    if (known.Contains(face) || BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane ||
        !mapOf(entitiesOf(face, TopAbs_EDGE)).HasIntersection(borders))
      continue;
    if (!seamsAt)
      seamsAt.emplace(body, mapOf(settled));
    if (!seamDividingBorder(TopoDS::Face(face), *seamsAt).empty())
      beside.push_back(face);
  }
  return beside;
}

using FacePieces = std::vector<TopoDS_Shape>;   // of one face

// Removes faces from the list whose seams can be moved at the same time, and returns them. They must have no vertex in common and
// no seam between them, because such a seam follows the first face that moves, and the other face can follow later.
static std::vector<FacePieces> takeApart(std::vector<FacePieces>& faces, const TopoDS_Shape& body)
{
  std::vector<FacePieces> apart, others;
  if (faces.size() < 2)
  {
    std::swap(apart, faces);
    return apart;
  }
  const SeamsAtVertices seamsAt(body);
  TopTools_MapOfShape taken;
  for (FacePieces& pieces : faces)
  {
    TopTools_MapOfShape reached;
    for (const TopoDS_Shape& corner : entitiesOf(compoundOf(pieces), TopAbs_VERTEX))
    {
      reached.Add(corner);
      for (const TopoDS_Shape& edge : seamsAt.edges.FindFromKey(corner))
        if (seamsAt.movable.Contains(edge))
          reached.Unite(mapOf(entitiesOf(edge, TopAbs_VERTEX)));
    }
    const bool isApart = !taken.HasIntersection(reached);
    (isApart ? apart : others).push_back(std::move(pieces));
    if (isApart)
      taken.Unite(reached);
  }
  faces = std::move(others);
  return apart;
}

static void addOnce(FacePieces& pieces, const TopoDS_Shape& piece)
{
  if (std::none_of(pieces.begin(), pieces.end(), [&](const TopoDS_Shape& known) { return known.IsSame(piece); }))
    pieces.push_back(piece);
}

// Moves the seams of these faces to better places if there are any. The seams of neighbouring faces follow.
static Outcome withBetterSeams(Outcome result, std::vector<FacePieces> waiting,
                               const std::vector<TopoDS_Shape>& operands, bool isExaminedLater)
{
  std::vector<TopoDS_Shape> settled, ends;
  bool isSecondRound = false;
  for (bool hasMoved = false;;)
  {
    // After a seam has moved, neighbouring faces whose seams can follow it come first.
    if (hasMoved)
    {
      std::vector<TopoDS_Shape> known = settled;
      for (const FacePieces& pieces : waiting)
        known.insert(known.end(), pieces.begin(), pieces.end());
      for (const TopoDS_Shape& face : facesToFollow(result.shape, settled, mapOf(known)))
        waiting.insert(waiting.begin(), {face});
    }
    const std::vector<FacePieces> next = takeApart(waiting, result.shape);
    if (next.empty() && isSecondRound)
      return result;
    if (next.empty())
    {
      // A seam that had no good place may have one now that the seams of its neighbours can follow. Try all settled faces a second
      // time.
      isSecondRound = true;
      hasMoved = false;
      const SeamsAtVertices seamsNow(result.shape);
      for (const TopoDS_Shape& face : settled)
        if (!misplacedSeam(TopoDS::Face(face), seamsNow).empty())
          waiting.push_back({face});
      settled.clear();
      continue;
    }
    std::vector<TopoDS_Shape> all;
    for (const FacePieces& pieces : next)
      all.insert(all.end(), pieces.begin(), pieces.end());
    Outcome moved = withSeamsElsewhere(result.shape, all, operands, settled, ends, isExaminedLater);
    hasMoved = !moved.shape.IsSame(result.shape);
    settled = nowOf(settled, moved);
    for (FacePieces& pieces : waiting)
      pieces = nowOf(pieces, moved);
    for (const FacePieces& pieces : next)
    {
      const std::vector<TopoDS_Shape> faces = nowOf(pieces, moved);
      // A torus has two seams. If it has become one face again, the seam around the tube may still divide a border.
      const ClosedDirections closed(BRep_Tool::Surface(TopoDS::Face(faces[0])));
      if (pieces.size() > 1 && mapOf(faces).Extent() == 1 && closed.u && closed.v)
        waiting.push_back({faces[0]});
      else
        settled.insert(settled.end(), faces.begin(), faces.end());
    }
    result = then(std::move(result), std::move(moved));
  }
}

static Outcome withSeamsOffBorders(Outcome result, const std::vector<TopoDS_Shape>& operands, bool isExaminedLater)
{
  const TopTools_MapOfShape faces = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  std::vector<FacePieces> left;   // the pieces of each changed face that may have a seam
  for (const TopoDS_Shape& operand : operands)
    for (const TopoDS_Shape& face : entitiesOf(operand, TopAbs_FACE))
    {
      if (faces.Contains(face) || BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane)
        continue;
      left.emplace_back();
      for (const TopoDS_Shape& piece : result.history->Modified(face))
        if (faces.Contains(piece))
          left.back().push_back(piece);
    }
  if (left.empty())
    return result;
  const SeamsAtVertices seamsAt(result.shape);
  const FacesAtEdges facesAt = facesAtEdges(result.shape);
  std::vector<FacePieces> waiting;
  for (FacePieces& pieces : left)
  {
    bool isDivided = false;
    for (size_t i = 0; i < pieces.size(); ++i)   // grows within the loop
    {
      const TopoDS_Face piece = TopoDS::Face(pieces[i]);
      for (const TopoDS_Shape& edge : entitiesOf(piece, TopAbs_EDGE))
        if (const TopoDS_Face other = faceAcross(facesAt, TopoDS::Edge(edge), piece);
            !other.IsNull() && meetAtSeam(TopoDS::Edge(edge), piece, other))
        {
          // Count the face as divided even if an earlier operation could not join the two.
          isDivided = true;
          addOnce(pieces, other);
        }
      isDivided |= !seamDividingBorder(piece, seamsAt).empty();
    }
    const TopTools_MapOfShape own = mapOf(pieces);
    const auto known = std::find_if(waiting.begin(), waiting.end(),
                                    [&](const FacePieces& others) { return mapOf(others).HasIntersection(own); });
    if (known == waiting.end() && isDivided)
      waiting.push_back(pieces);
    else if (known != waiting.end())
      for (const TopoDS_Shape& piece : pieces)
        addOnce(*known, piece);
  }
  // Faces in several pieces come first, because they have fewer places for a seam.
  std::stable_partition(waiting.begin(), waiting.end(), [](const auto& pieces) { return pieces.size() > 1; });
  return withBetterSeams(std::move(result), std::move(waiting), operands, isExaminedLater);
}

// Moving seams nearly always succeeds, so the result is examined once at the end. Only if that fails, all is repeated with a check
// after each step.
Outcome withoutDividingSeams(Outcome result, const std::vector<TopoDS_Shape>& operands, bool isExaminedLater)
{
  const auto moved = [&](bool later) { return withoutStubs(withSeamsOffBorders(result, operands, later), operands); };
  if (isExaminedLater)
    return moved(true);
  Outcome atOnce = guarded("seams", Outcome(internalFailure("the engine has failed")), [&] { return moved(true); });
  if (atOnce.status == Velt::Ok && (atOnce.shape.IsSame(result.shape) || flawOf(atOnce.shape, {result.shape}).empty()))
    return atOnce;
  return moved(false);
}

Outcome withOneSeamPerFace(Outcome joined)
{
  std::vector<FacePieces> wound;
  for (const TopoDS_Shape& face : entitiesOf(joined.shape, TopAbs_FACE))
    if (!isOnPlane(face) && exceedsFullTurn(TopoDS::Face(face)))
      wound.push_back({face});
  if (wound.empty())
    return joined;
  const TopoDS_Shape before = joined.shape;
  return withBetterSeams(std::move(joined), std::move(wound), {before}, false);
}

// Returns the vertices at which seams divide borders.
static std::vector<TopoDS_Shape> dividedBySeams(const TopoDS_Shape& body)
{
  const TopTools_MapOfShape seams = seamsOf(body);
  if (seams.IsEmpty())
    return {};
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  std::vector<TopoDS_Shape> corners = entitiesOf(compoundOf({seams.cbegin(), seams.cend()}), TopAbs_VERTEX);
  // A closed border has to begin somewhere, so a seam at its only vertex does not divide it.
  const auto isBeginning = [&](const TopoDS_Shape& corner) {
    const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
    return std::count_if(edges.begin(), edges.end(), [&](const auto& edge) { return !seams.Contains(edge); }) < 2;
  };
  corners.erase(std::remove_if(corners.begin(), corners.end(), isBeginning), corners.end());
  return corners;
}

Outcome withoutNewDividingSeams(Outcome result, const std::vector<TopoDS_Shape>& operands)
{
  const TopoDS_Shape before = compoundOf(operands);
  const TopTools_MapOfShape faces = mapOf(entitiesOf(before, TopAbs_FACE)),
                            known = withHeirs(dividedBySeams(before), result);
  const std::vector<TopoDS_Shape> divided = dividedBySeams(result.shape);
  // Pieces beside a seam can perhaps be joined now if one of them has changed.
  std::vector<TopoDS_Shape> curved = entitiesOf(result.shape, TopAbs_FACE);
  curved.erase(std::remove_if(curved.begin(), curved.end(), isOnPlane), curved.end());
  const std::vector<FacePieces> parted = connectedFaces(compoundOf(curved), meetAtSeam);
  const bool isNew =
    std::any_of(parted.begin(), parted.end(),
                [&](const FacePieces& pieces) { return !faces.Contains(mapOf(pieces)); }) ||
    std::any_of(divided.begin(), divided.end(), [&](const auto& corner) { return !known.Contains(corner); });
  return isNew ? withoutDividingSeams(std::move(result), operands) : result;
}

Outcome withoutNeedlessVertices(Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                                bool isExaminedLater)
{
  TopTools_MapOfShape corners = withHeirs(drawnCornersOf(blank), result);
  corners.Unite(withHeirs(drawnCornersOf(tool), result));
  Outcome joined = joinEdges(result.shape, corners, isExaminedLater);
  return then(std::move(result), std::move(joined));
}

}   // namespace kel
