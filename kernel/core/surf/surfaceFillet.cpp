#include "surfaceFillet.h"

#include "alarm.h"
#include "attempts.h"
#include "extend.h"
#include "magnifier.h"
#include "nearOrigin.h"
#include "patchwork.h"
#include "rollingBall.h"
#include "splineFaces.h"
#include "tolerances.h"

#include "../boolean/bodyIntersection.h"
#include "../boolean/cuts.h"
#include "../boolean/movedSeams.h"
#include "../measure/nearest.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRepAlgoAPI_BuilderAlgo.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeListOfShape.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <utility>

namespace kel {

namespace {

// Returns what an operation of the engine has made of a face or an edge: the same one if it has not changed.
template<class Engine>
TopTools_ListOfShape leftOf(const TopoDS_Shape& part, Engine& engine)
{
  return engine.Modified(part).IsEmpty() ? listOf({part}) : engine.Modified(part);
}

std::vector<TopoDS_Shape> partsOf(const TopoDS_Shape& sheet, BRepAlgoAPI_BuilderAlgo& engine)
{
  std::vector<TopoDS_Shape> parts;
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (const TopoDS_Shape& part : leftOf(face, engine))
      parts.push_back(part);
  return parts;
}

// Returns the face nearest to a point, with all faces that are connected to it without crossing the edges in `fences`.
std::vector<TopoDS_Shape> around(const std::vector<TopoDS_Shape>& faces, const gp_Pnt& pick,
                                 const TopTools_MapOfShape& fences)
{
  size_t start = 0;
  double nearest = Precision::Infinite();
  for (size_t i = 0; i < faces.size(); ++i)
    if (const auto place = nearestOn(faces[i], pick); place && place->distance < nearest)
    {
      nearest = place->distance;
      start = i;
    }
  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndAncestors(compoundOf(faces), TopAbs_EDGE, TopAbs_FACE, facesAt);
  std::vector<TopoDS_Shape> found = {faces[start]};
  TopTools_MapOfShape seen;
  seen.Add(faces[start]);
  for (size_t i = 0; i < found.size(); ++i)
    for (const TopoDS_Shape& edge : entitiesOf(found[i], TopAbs_EDGE))
      if (!fences.Contains(edge))
        for (const TopoDS_Shape& next : facesAt.FindFromKey(edge))
          if (seen.Add(next))
            found.push_back(next);
  return found;
}

TopAbs_Orientation useOf(const TopoDS_Shape& edge, const std::vector<TopoDS_Shape>& faces)
{
  for (const TopoDS_Shape& face : faces)
    for (TopExp_Explorer use(face, TopAbs_EDGE); use.More(); use.Next())
      if (use.Current().IsSame(edge))
        return use.Current().Orientation();
  return TopAbs_EXTERNAL;
}

// Returns a fillet face with its arcs along v, as callers expect. The engine mostly makes them along u. A face that
// does not fill the parameter range of its surface is returned as it is.
TopoDS_Face withArcsAlongV(const TopoDS_Face& face, const TopTools_MapOfShape& rails)
{
  const std::vector<TopoDS_Shape> edges = entitiesOf(face, TopAbs_EDGE);
  const bool turned = std::any_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
    const int bound = parameterBoundOf(TopoDS::Edge(edge), face);
    return rails.Contains(edge) && (bound == 0 || bound == 1);
  });
  if (!turned || !fillsParameterRange(face))
    return face;
  double u1, u2, v1, v2;
  BRepTools::UVBounds(face, u1, u2, v1, v2);
  const Handle(Geom_BSplineSurface) surface =
    GeomConvert::SurfaceToBSplineSurface(new Geom_RectangularTrimmedSurface(BRep_Tool::Surface(face), u1, u2, v1, v2));
  surface->ExchangeUV();
  return patchworkOf({{surface}}, false).faces[0][0];
}

// The faces of a fillet, and what is left of the faces beside it.
struct Rounding
{
  std::vector<TopoDS_Shape> blends;
  std::function<TopTools_ListOfShape(const TopoDS_Shape& face)> left;
  TopTools_MapOfShape rails[2];   // for each sheet, the edges between it and the fillet
};

Rounding byEngine(const TopoDS_Shell& shell, const std::vector<TopoDS_Shape>& sharpEdges, double radius)
{
  const auto engine = std::make_shared<BRepFilletAPI_MakeFillet>(shell);
  {
    const Alarm alarm;
    for (const TopoDS_Shape& edge : sharpEdges)
      engine->Add(radius, TopoDS::Edge(edge));
    engine->Build();
  }
  if (!engine->IsDone())
    throw Standard_Failure("the radius does not fit between the surfaces");
  Rounding result;
  TopTools_MapOfShape once;   // several edges may have the same face
  for (const TopoDS_Shape& edge : sharpEdges)
    for (const TopoDS_Shape& face : engine->Generated(edge))
      if (once.Add(face))
        result.blends.push_back(face);
  if (result.blends.empty())
    throw Standard_Failure("there is nothing between the surfaces");
  result.left = [engine](const TopoDS_Shape& face) { return leftOf(face, *engine); };
  for (const TopoDS_Shape& edge : entitiesOf(compoundOf(result.blends), TopAbs_EDGE))
    for (TopTools_MapOfShape& rails : result.rails)
      rails.Add(edge);
  return result;
}

// Returns the lines that consist of these edges. Empty if one of them is open.
std::vector<TopoDS_Shape> closedLines(const std::vector<TopoDS_Shape>& edges)
{
  Handle(TopTools_HSequenceOfShape) all = new TopTools_HSequenceOfShape, lines;
  for (const TopoDS_Shape& edge : edges)
    all->Append(edge);
  ShapeAnalysis_FreeBounds::ConnectEdgesToWires(all, kJoinGap, true, lines);
  const bool areClosed =
    std::all_of(lines->begin(), lines->end(), [](const TopoDS_Shape& line) { return isClosed(TopoDS::Wire(line)); });
  return areClosed ? std::vector<TopoDS_Shape>(lines->begin(), lines->end()) : std::vector<TopoDS_Shape>();
}

// Cuts faces along the lines where balls touched them, and returns the new edges there. Puts into `left` those pieces of each face
// that lie beyond the fillets. `corner` has the edges in which the surfaces met.
TopTools_MapOfShape cutAlongRails(const std::vector<TopoDS_Shape>& faces, const std::vector<TopoDS_Shape>& corner,
                                  const std::vector<RolledFillet>& fillets, int side,
                                  TopTools_DataMapOfShapeListOfShape& left)
{
  const TopoDS_Shape whole = compoundOf(faces);
  std::vector<TopoDS_Shape> rails;
  for (const RolledFillet& fillet : fillets)
    rails.push_back(fillet.rails[side]);
  std::vector<TopoDS_Shape> all = rails;
  all.push_back(whole);
  BodySplitter splitter(whole, rails, BodyIntersection(all));

  TopTools_MapOfShape cuts, fences = mapOf(corner), strips;
  const FacesAtEdges facesAt = facesAtEdges(splitter.Shape());
  for (const TopoDS_Shape& rail : rails)
    for (const TopoDS_Shape& cut : leftOf(rail, splitter))
    {
      cuts.Add(cut);
      fences.Add(cut);
      // The engine may have lost the piece on one side.
      if (const TopTools_ListOfShape* const beside = facesAt.Seek(cut); !beside || beside->Extent() != 2)
        throw Standard_Failure("a surface cannot be cut along the fillet");
    }
  const std::vector<TopoDS_Shape> pieces = entitiesOf(splitter.Shape(), TopAbs_FACE);
  for (const RolledFillet& fillet : fillets)
    for (const TopoDS_Shape& piece : around(pieces, fillet.below[side], fences))
      strips.Add(piece);
  for (const TopoDS_Shape& face : faces)
  {
    TopTools_ListOfShape& staying = *left.Bound(face, {});
    for (const TopoDS_Shape& piece : leftOf(face, splitter))
      if (!strips.Contains(piece))
        staying.Append(piece);
  }
  return cuts;
}

// Rounds closed lines in which faces meet, by rolling a ball around each of them.
Rounding byRolling(const std::vector<TopoDS_Shape> (&kept)[2], const std::vector<TopoDS_Shape>& lines, double radius)
{
  Rounding result;
  std::vector<RolledFillet> fillets;
  std::vector<TopoDS_Shape> touched[2];
  for (const TopoDS_Shape& line : lines)
  {
    IntersectionLoop loop;
    for (const TopoDS_Shape& edge : entitiesOf(line, TopAbs_EDGE))
      loop.edges.push_back(TopoDS::Edge(edge));
    for (const int side : {0, 1})
    {
      for (const TopoDS_Shape& face : kept[side])
        if (mapOf(entitiesOf(face, TopAbs_EDGE)).Contains(loop.edges.front()))
          loop.faces[side] = TopoDS::Face(face);
      touched[side].push_back(loop.faces[side]);
    }
    fillets.push_back(makeRolledFillet(loop, radius));
    result.blends.push_back(patchworkOf({{fillets.back().surface}}, false).faces[0][0]);
  }
  const std::vector<TopoDS_Shape> corner = entitiesOf(compoundOf(lines), TopAbs_EDGE);
  TopTools_DataMapOfShapeListOfShape left;
  for (const int side : {0, 1})
    result.rails[side] = cutAlongRails(entitiesOf(compoundOf(touched[side]), TopAbs_FACE), corner, fillets, side, left);
  result.left = [left](const TopoDS_Shape& face) { return left.IsBound(face) ? left.Find(face) : listOf({face}); };
  return result;
}

// Returns what is left of a sheet after cutting and rounding, with the history over both steps.
Outcome cutBack(const TopoDS_Shape& sheet, const std::vector<TopoDS_Shape>& kept, bool reversed,
                BRepAlgoAPI_BuilderAlgo& cutting, const Rounding& rounding, uint32_t which)
{
  const TopTools_MapOfShape keeps = mapOf(kept);
  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& old : entitiesOf(sheet, TopAbs_FACE))
    for (const TopoDS_Shape& part : leftOf(old, cutting))
      for (const TopoDS_Shape& face : keeps.Contains(part) ? rounding.left(part) : TopTools_ListOfShape())
      {
        faces.push_back(reversed ? face.Reversed() : face);
        if (!face.IsSame(old))
          result.history->AddModified(old, face);
      }
  if (faces.empty())
    return failure("nothing would be left of a surface");
  result.shape = bodyForm(compoundOf(faces));
  for (const TopoDS_Shape& edge : entitiesOf(result.shape, TopAbs_EDGE))
    if (rounding.rails[which].Contains(edge))
      result.made.push_back({edge, Role::cut, which, 0, {}});
  return acceptIfSound(std::move(result), {sheet});
}

bool seamMeets(const TopoDS_Shape& sheet, const TopoDS_Shape& other)
{
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face)) && !BRep_Tool::Degenerated(TopoDS::Edge(edge)) &&
          BRepExtrema_DistShapeShape(edge, other).Value() < Precision::Confusion())
        return true;
  return false;
}

// Returns a sheet with its seam moved away from the other sheet. If the seam of a tube crosses the line in which both
// meet, the engine rounds only half of that line, or never returns.
Outcome withSeamAwayFrom(const TopoDS_Shape& other, const TopoDS_Shape& sheet)
{
  if (seamMeets(sheet, other))
    if (Outcome moved = sheetWithSeamMoved(sheet); moved.status == Velt::Ok && !seamMeets(moved.shape, other))
      return moved;
  Outcome same;
  same.shape = sheet;
  same.sameEntities = true;
  return same;
}

// Returns the given edges of the faces. Those that end inside a face are continued straight on across the sheet.
std::vector<TopoDS_Shape> partingLines(const TopoDS_Shape& sheet, const std::vector<TopoDS_Shape>& faces,
                                       const TopTools_MapOfShape& edges)
{
  std::vector<TopoDS_Shape> lines;
  const EdgesAtVertices edgesAt = edgesAtVertices(compoundOf(faces));
  const double reach = sizeOf(sheet);
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    {
      if (!edges.Contains(edge))
        continue;
      lines.push_back(edge);
      if (useOf(edge, {face}) != TopAbs_INTERNAL)
        continue;
      for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
      {
        const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(end));
        const std::optional<gp_Dir> up = normalAt(TopoDS::Face(face), place);
        if (edgesAt.FindFromKey(end).Extent() > 1 || !up)
          continue;
        const gp_Dir ahead = -tangentFromEnd(TopoDS::Edge(edge), end);
        const gp_Pln upright(gp_Ax3(place, up->Crossed(ahead), ahead));
        const Outcome met = sectionCurves(sheet, BRepBuilderAPI_MakeFace(upright, 0, reach, -reach, reach));
        for (const TopoDS_Shape& line : entitiesOf(met.shape, TopAbs_WIRE))
          if (nearestOn(line, place)->distance < Precision::Approximation())
            lines.push_back(line);
      }
    }
  return lines;
}

// Returns the picked side of a sheet that the other one only divides in part, as a low wall does with a high one. The
// line between them is first continued to the border of the sheet. If the sheet is still connected around that line,
// all of it is returned.
Outcome pickedSide(const TopoDS_Shape& sheet, const gp_Pnt& pick, const std::vector<TopoDS_Shape>& faces,
                   const TopTools_MapOfShape& common)
{
  const std::vector<TopoDS_Shape> lines = partingLines(sheet, faces, common);
  BRepAlgoAPI_Splitter cutting;
  cutting.SetArguments(listOf({sheet}));
  cutting.SetTools(listOf(lines));
  cutting.SetNonDestructive(true);
  cutting.Build();
  if (cutting.HasErrors())
    return sameEntities(sheet);
  TopTools_MapOfShape fences, met;
  for (const TopoDS_Shape& edge : entitiesOf(compoundOf(lines), TopAbs_EDGE))
    for (const TopoDS_Shape& part : leftOf(edge, cutting))
      fences.Add(part);
  const std::vector<TopoDS_Shape> kept = around(partsOf(sheet, cutting), pick, fences);
  for (const TopoDS_Shape& face : kept)
    for (TopExp_Explorer use(face, TopAbs_EDGE); use.More(); use.Next())
      if (fences.Contains(use.Current()) && !met.Add(use.Current()))
        return sameEntities(sheet);
  const Rounding none = {{}, [](const TopoDS_Shape& face) { return listOf({face}); }, {}};
  Outcome side = cutBack(sheet, kept, false, cutting, none, 0);
  return side.status == Velt::Ok ? side : sameEntities(sheet);
}

SurfaceFillet failed(const char* why)
{
  return {failure(why), {}, {}};
}

// True if start, middle and end of an edge are nearer to the sheet than the distance.
bool isBeside(const TopoDS_Shape& sheet, const TopoDS_Edge& edge, double distance)
{
  const gp_Pnt places[] = {startOf(edge), middleOf(edge), endOf(edge)};
  return std::all_of(std::begin(places), std::end(places),
                     [&](const gp_Pnt& place) { return nearestOn(sheet, place)->distance < distance; });
}

// Extends the borders of a sheet that are nearer to the other sheet than the radius, by the radius.
Outcome grownTowards(const TopoDS_Shape& sheet, const TopoDS_Shape& other, double radius)
{
  const TopTools_MapOfShape borders = mapOf(bordersOf(sheet));
  std::vector<Neighbour> near;
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (TopExp_Explorer use(face, TopAbs_EDGE); use.More(); use.Next())
      if (const TopoDS_Edge& edge = TopoDS::Edge(use.Current());
          borders.Contains(edge) && isBeside(other, edge, radius))
        near.push_back({edge, TopoDS::Face(face)});
  return near.empty() ? sameEntities(sheet) : extend(sheet, near, radius);
}

// Returns what a fillet has left of a sheet that had been extended. The added strips are dropped. Fails if the rest
// still reaches beyond the old borders.
Outcome withinOldBorders(const TopoDS_Shape& sheet, Outcome grown, Outcome cut)
{
  std::vector<TopoDS_Shape> strips, faces;
  for (const Made& strip : std::exchange(grown.made, {}))
    strips.push_back(strip.what);
  const TopTools_MapOfShape beyond = withHeirs(strips, cut);
  for (const TopoDS_Shape& face : entitiesOf(cut.shape, TopAbs_FACE))
    if (!beyond.Contains(face))
      faces.push_back(face);
  cut.shape = bodyForm(compoundOf(faces));
  const std::vector<TopoDS_Shape> borders = bordersOf(cut.shape);
  const bool isWithin =
    !borders.empty() && std::all_of(borders.begin(), borders.end(), [&](const TopoDS_Shape& border) {
      return isBeside(sheet, TopoDS::Edge(border), kJoinGap);
    });
  return isWithin ? then(std::move(grown), std::move(cut)) : failure("the surfaces end before the fillet");
}

enum class Sheets { whole, grown, parted };

SurfaceFillet filletAlong(const TopoDS_Shape& first, const gp_Pnt& firstPick, const TopoDS_Shape& second,
                          const gp_Pnt& secondPick, double radius, Sheets are = Sheets::whole);

// Makes a fillet between sheets that end before they meet. Both are extended until they do, for the ball may still
// touch them within their old borders.
SurfaceFillet filletOverGap(const TopoDS_Shape& first, const gp_Pnt& firstPick, const TopoDS_Shape& second,
                            const gp_Pnt& secondPick, double radius)
{
  Outcome one = grownTowards(first, second, radius), other = grownTowards(second, first, radius);
  if (one.status != Velt::Ok || other.status != Velt::Ok)
    return failed("the surfaces do not meet");
  SurfaceFillet result = filletAlong(one.shape, firstPick, other.shape, secondPick, radius, Sheets::grown);
  if (result.fillet.status != Velt::Ok)
    return result;
  result.first = withinOldBorders(first, std::move(one), std::move(result.first));
  result.second = withinOldBorders(second, std::move(other), std::move(result.second));
  for (const Outcome* sheet : {&result.first, &result.second})
    if (sheet->status != Velt::Ok)
      return {*sheet, {}, {}};
  return result;
}

// Both surfaces are cut where they meet, and the picked parts are kept. The edges that these have in common are
// rounded: a ball is rolled along them, or the engine makes the fillet. Then both surfaces are cut back to the fillet.
SurfaceFillet filletAlong(const TopoDS_Shape& first, const gp_Pnt& firstPick, const TopoDS_Shape& second,
                          const gp_Pnt& secondPick, double radius, Sheets are)
{
  BRepAlgoAPI_BuilderAlgo cutting;
  cutting.SetArguments(listOf({first, second}));
  cutting.SetNonDestructive(true);
  cutting.Build();
  if (cutting.HasErrors())
    return failed("the surfaces could not be intersected");
  const std::vector<TopoDS_Shape> parts[] = {partsOf(first, cutting), partsOf(second, cutting)};
  TopTools_MapOfShape common;
  const TopTools_MapOfShape others = mapOf(entitiesOf(compoundOf(parts[1]), TopAbs_EDGE));
  for (const TopoDS_Shape& edge : entitiesOf(compoundOf(parts[0]), TopAbs_EDGE))
    if (others.Contains(edge))
      common.Add(edge);
  if (common.IsEmpty() && are == Sheets::whole)
    return filletOverGap(first, firstPick, second, secondPick, radius);
  if (common.IsEmpty())
    return failed(are == Sheets::parted ? "the picked parts do not meet" : "the surfaces do not meet");
  const auto endsWithin = [&](const TopoDS_Shape& edge) {
    return useOf(edge, parts[0]) == TopAbs_INTERNAL || useOf(edge, parts[1]) == TopAbs_INTERNAL;
  };
  if (are != Sheets::parted && std::any_of(common.cbegin(), common.cend(), endsWithin))
  {
    Outcome one = pickedSide(first, firstPick, parts[0], common),
            other = pickedSide(second, secondPick, parts[1], common);
    SurfaceFillet result = filletAlong(one.shape, firstPick, other.shape, secondPick, radius, Sheets::parted);
    result.first = then(std::move(one), std::move(result.first));
    result.second = then(std::move(other), std::move(result.second));
    return result;
  }

  std::vector<TopoDS_Shape> kept[] = {around(parts[0], firstPick, common), around(parts[1], secondPick, common)};
  std::vector<TopoDS_Shape> sharpEdges;   // the edges that both parts still have
  for (const TopoDS_Shape& edge : entitiesOf(compoundOf(kept[0]), TopAbs_EDGE))
    if (common.Contains(edge) && useOf(edge, kept[1]) != TopAbs_EXTERNAL)
      sharpEdges.push_back(edge);
  if (sharpEdges.empty())
    return failed("the picked parts do not meet");
  const bool reversed = useOf(sharpEdges.front(), kept[0]) == useOf(sharpEdges.front(), kept[1]);
  const BRep_Builder builder{};
  TopoDS_Shell shell;
  builder.MakeShell(shell);
  for (const TopoDS_Shape& face : kept[0])
    builder.Add(shell, face);
  for (const TopoDS_Shape& face : kept[1])
    builder.Add(shell, reversed ? face.Reversed() : face);

  SurfaceFillet result;
  std::vector<TopoDS_Shape> blends;
  const auto take = [&](const Rounding& rounding) {
    blends = rounding.blends;
    result.first = cutBack(first, kept[0], false, cutting, rounding, 0);
    result.second = cutBack(second, kept[1], reversed, cutting, rounding, 1);
    const bool areCut = result.first.status == Velt::Ok && result.second.status == Velt::Ok;
    return areCut ? Outcome() : failure("the surfaces cannot be cut back to the fillet");
  };
  const auto roundByEngine = [&] {
    const bool isInWay = seamMeets(first, second) || seamMeets(second, first);
    return isInWay ? internalFailure("a seam lies in the way") : take(byEngine(shell, sharpEdges, radius));
  };
  const auto roundByRolling = [&] {
    // If a line does not bound the picked parts, they lie on both sides of it, and the ball might roll on the wrong one.
    if (std::any_of(sharpEdges.begin(), sharpEdges.end(), endsWithin))
      return internalFailure("a line does not bound the picked parts");
    const std::vector<TopoDS_Shape> lines = closedLines(sharpEdges);
    return lines.empty() ? internalFailure("a line is open") : take(byRolling(kept, lines, radius));
  };
  const Outcome rounded = withReason(tryWays({{"rolling ball", roundByRolling}, {"by the engine", roundByEngine}}),
                                     "the line in which the surfaces meet cannot be rounded");
  if (rounded.status != Velt::Ok)
    return {rounded, {}, {}};

  TopTools_MapOfShape sides;
  for (const Outcome* sheet : {&result.first, &result.second})
    for (const Made& made : sheet->made)
      sides.Add(made.what);
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& blend : blends)
    faces.push_back(withArcsAlongV(TopoDS::Face(blend), sides));
  result.fillet.shape = bodyForm(compoundOf(faces));
  for (size_t i = 0; i < faces.size(); ++i)
    result.fillet.made.push_back({faces[i], Role::blend, uint32_t(i), 0, {}});
  result.fillet = acceptIfSound(std::move(result.fillet));
  if (result.fillet.status == Velt::Ok && crossesItself(result.fillet.shape))
    return failed("the fillet runs through itself");
  return result;
}

}   // namespace

SurfaceFillet filletBetween(const TopoDS_Shape& first, const gp_Pnt& firstPick, const TopoDS_Shape& second,
                            const gp_Pnt& secondPick, double radius)
{
  if (!(radius > Precision::Confusion()) || !std::isfinite(radius))
    return {failure("the radius is no size", Velt::InvalidInput), {}, {}};
  // Work near the origin and in a suitable size: the accuracy of the rolling ball is an absolute length.
  gp_Trsf growth;
  growth.SetScaleFactor(growthToRoundNumbers({first, second}, Magnifier::kGoodSize));
  const gp_Trsf transformation = growth * translationToOrigin(firstPick);
  const TransformedBodies image({first, second}, transformation);
  const TopoDS_Shape sheets[] = {image(first), image(second)};
  Outcome one = withSeamAwayFrom(sheets[1], sheets[0]), other = withSeamAwayFrom(sheets[0], sheets[1]);
  SurfaceFillet result = filletAlong(one.shape, firstPick.Transformed(transformation), other.shape,
                                     secondPick.Transformed(transformation), radius * growth.ScaleFactor());
  if (result.fillet.status == Velt::Ok)
  {
    result.fillet = image.mapBack(std::move(result.fillet));
    result.first = image.mapBack(then(std::move(one), std::move(result.first)));
    result.second = image.mapBack(then(std::move(other), std::move(result.second)));
  }
  return result;
}

}   // namespace kel
