#include "cuts.h"

#include "attempts.h"
#include "bodyIntersection.h"
#include "guarded.h"
#include "healing.h"
#include "movedSeams.h"
#include "perturbations.h"
#include "planar.h"
#include "planeSection.h"
#include "planeSides.h"
#include "shape/facePatch.h"
#include "workpiece.h"
#include "wrongSides.h"

#include "../join/edgeJoin.h"
#include "../join/pieceJoin.h"
#include "../shape/pieces.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>

#include <algorithm>
#include <cmath>
#include <functional>

namespace kel {

namespace {

TopoDS_Face squareAround(const gp_Pln& plane, const TopoDS_Shape& shape)
{
  const Bnd_Box box = boxOf(shape);
  const gp_Pnt middle((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
  const gp_Pnt foot = middle.Translated(gp_Vec(plane.Axis().Direction()) *
                                        -gp_Vec(plane.Location(), middle).Dot(plane.Axis().Direction()));
  const double reach = sizeOf(shape);
  return BRepBuilderAPI_MakeFace(gp_Pln(foot, plane.Axis().Direction()), -reach, reach, -reach, reach);
}

// Returns the signed distance of a point from the sheet, along the sheet's normal at the nearest point.
double heightOver(const TopoDS_Shape& sheet, const gp_Pnt& point)
{
  BRepExtrema_DistShapeShape nearest(BRepBuilderAPI_MakeVertex(point), sheet);
  for (int i = 1; i <= nearest.NbSolution(); ++i)
  {
    TopoDS_Shape support = nearest.SupportOnShape2(i);
    const gp_Pnt foot = nearest.PointOnShape2(i);
    if (support.ShapeType() != TopAbs_FACE)   // on a border: take a face that has it
      for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
        for (const TopoDS_Shape& part : entitiesOf(face, support.ShapeType()))
          if (part.IsSame(support))
            support = face;
    if (support.ShapeType() == TopAbs_FACE)
      if (const auto normal = normalAt(TopoDS::Face(support), foot))
        return gp_Vec(foot, point).Dot(*normal);
  }
  return 0;
}

// The sheet that cuts a body. `plane` is set if the sheet is flat and reaches beyond the body on all sides: then each piece has to
// lie on one side of it.
struct Cutter
{
  TopoDS_Shape sheet;
  std::optional<gp_Pln> plane;
};

// True if a solid that ends at a plane has no face there whose normal points back into it. The engine may leave a film on the cut:
// two faces back to back.
bool endsCleanly(const TopoDS_Shape& solid, PlaneSide side, const gp_Pln& plane)
{
  for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next())
    if (orientationIn(plane, face.Current()) == (side == PlaneSide::front ? 1 : -1))
      return false;
  return true;
}

// Returns on which side of a sheet a piece lies, for sheets that are curved or end within the body. If the sheet has given the
// piece a new face, a point just inside the piece decides.
PlaneSide besideSheet(const TopoDS_Shape& piece, const TopTools_MapOfShape& old, const TopoDS_Shape& sheet)
{
  std::optional<gp_Pnt> somewhere;
  for (const TopoDS_Shape& face : entitiesOf(piece, TopAbs_FACE))
    if (const auto place = innerPoint(TopoDS::Face(face)))
    {
      if (!old.Contains(face))
        return heightOver(sheet, place->point.Translated(gp_Vec(place->normal) * (-kStepAside * sizeOf(face)))) > 0
                 ? PlaneSide::front
                 : PlaneSide::back;
      if (!somewhere)
        somewhere = place->point;
    }
  const double height = somewhere ? heightOver(sheet, *somewhere) : 0;
  return std::abs(height) <= kSamePlace ? PlaneSide::within : height > 0 ? PlaneSide::front : PlaneSide::back;
}

// Removes the faces that the engine leaves inside a solid where the sheet ends within it.
TopoDS_Shape withoutHangingFaces(const TopoDS_Shape& solid)
{
  TopoDS_Solid result;
  const BRep_Builder builder;
  builder.MakeSolid(result);
  for (TopoDS_Iterator shell(solid); shell.More(); shell.Next())
    if (TopExp_Explorer face(shell.Value(), TopAbs_FACE);
        face.More() && face.Current().Orientation() != TopAbs_INTERNAL)
      builder.Add(result, shell.Value());
  return result;
}

// Calls `work` for a body and a tool. If that fails, moves the body's seams and tries again: the engine may fail where the tool
// passes through a vertex on a seam.
Outcome alsoWithSeamsMoved(const TopoDS_Shape& body, const TopoDS_Shape& tool,
                           const std::function<Outcome(const TopoDS_Shape& body, const TopoDS_Shape& tool)>& work)
{
  const auto withOthers = [&] {
    Outcome changed = withSeamsMoved(body, tool);
    if (changed.status != Velt::Ok)
      return changed;
    Outcome made = work(changed.shape, tool);
    return then(std::move(changed), std::move(made));
  };
  return tryWays({{"as they are", [&] { return work(body, tool); }}, {"seams moved", withOthers}});
}

// Divides the body by the sheet and returns all pieces.
Outcome split(const TopoDS_Shape& body, const Cutter& cutter, const BodyIntersection& intersection)
{
  if (!intersection.hasAllCurves())
    return failure("the body cannot be cut cleanly there");
  BodySplitter engine(body, {cutter.sheet}, intersection);
  if (!engine.isDone())
    return failure("the body cannot be cut cleanly there");

  const bool solid = hasEntities(body, TopAbs_SOLID);
  std::vector<TopoDS_Shape> pieces = piecesOf(body, solid ? TopAbs_SOLID : TopAbs_FACE, engine);
  // Fail if the engine has overlooked a lump through which the sheet passes. An undivided lump is right only if the sheet ends
  // inside it, and then it still holds faces of the sheet at this point.
  if (!cutter.plane)
    for (const TopoDS_Shape& lump : entitiesOf(body, TopAbs_SOLID))
      if (!boxOf(lump).IsOut(boxOf(cutter.sheet)) &&
          isSheetCutWrongly(Combine::intersect, cutter.sheet, lump, compoundOf(piecesOf(lump, TopAbs_SOLID, engine)),
                            *engine.History(), kSheetSlackShare * sizeOf(lump)))
        return internalFailure("a piece was overlooked");
  if (solid)
    std::transform(pieces.begin(), pieces.end(), pieces.begin(), withoutHangingFaces);
  Outcome result;
  result.shape = compoundOf(pieces);
  result.history = engine.History();
  removeContactEdges(result.shape, {body, cutter.sheet}, *result.history);
  if (largestTolerance(result.shape) > kJoinGap)   // smaller tolerances may be needed to hold a short edge together
    reduceVertexTolerances(result.shape, {body, cutter.sheet});
  return solid ? withTouchedFacesJoined(std::move(result), body, cutter.sheet, false) : result;
}

// Divides a body by a plane: intersects it with the space in front of the plane, and subtracts the same space from it. Booleans
// succeed more often than split(), but two are needed.
Outcome splitBySpace(const TopoDS_Shape& body, const Cutter& cutter)
{
  const gp_Vec up(cutter.plane->Axis().Direction());
  const TopoDS_Shape space =
    BRepPrimAPI_MakePrism(entitiesOf(cutter.sheet, TopAbs_FACE)[0], up * (2 * sizeOf(body))).Shape();
  const Outcome front = combineInGivenPose(Combine::intersect, body, space);
  if (front.status != Velt::Ok)
    return front;
  const Outcome back = combineInGivenPose(Combine::subtract, body, space);
  if (back.status != Velt::Ok)
    return back;
  Outcome result;
  result.shape = compoundOf({front.shape, back.shape});
  result.history = mergedHistory({body}, {front, back});
  return result;
}

// Returns the pieces if they add up to the body and each lies on one side of the cutter; these sides are returned in `places`.
// Lists in `made` the faces that the cutter has added.
Outcome examined(Outcome pieces, const TopoDS_Shape& body, const Cutter& cutter, std::vector<PlaneSide>& places,
                 bool isExaminedLater)
{
  if (pieces.status != Velt::Ok)
    return pieces;
  const bool solid = hasEntities(body, TopAbs_SOLID);
  if (const double slack = allowedDifference(body, body);
      solid ? !keepsVolume(body, pieces.shape, slack) : std::abs(areaChange(body, pieces.shape)) > slack)
    return failure("the body cannot be cut cleanly there");

  const TopTools_MapOfShape old = withHeirs(entitiesOf(body, TopAbs_FACE), pieces);
  uint32_t index = 0;
  for (const TopoDS_Shape& face : entitiesOf(pieces.shape, TopAbs_FACE))
    if (!old.Contains(face))
      pieces.made.push_back({face, Role::cut, index++, 0, {}});
  places.clear();
  for (const TopoDS_Shape& piece : partsOf(pieces.shape))
  {
    // Allow a small overlap, because a cut through touching parts may have been moved slightly.
    places.push_back(cutter.plane ? sideOf(piece, *cutter.plane, kJoinGap) : besideSheet(piece, old, cutter.sheet));
    if (places.back() == PlaneSide::across)
      return internalFailure("a piece was overlooked");
    if (solid && cutter.plane && !endsCleanly(piece, places.back(), *cutter.plane))
      return internalFailure("a film is left on the cut");
  }
  return isExaminedLater ? pieces : acceptIfSound(std::move(pieces), {body});
}

// Returns the plane of a flat sheet that is unbounded or reaches beyond the body on all sides. Nothing for other sheets.
std::optional<gp_Pln> planeAcross(const TopoDS_Shape& body, const TopoDS_Shape& sheet)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  const std::optional<gp_Pln> plane = faces.size() == 1 ? planeOf(TopoDS::Face(faces[0])) : std::nullopt;
  if (!plane || isUnbounded(faces[0]))
    return plane;
  const Bnd_Box around = boxOf(body);
  for (const TopoDS_Shape& border : entitiesOf(sheet, TopAbs_EDGE))
    if (!boxOf(border).IsOut(around))
      return {};
  // No border of the sheet comes near the body. So it covers either the whole section of the box by the plane or nothing of it, and
  // one point in the box decides.
  const gp_XYZ low = around.CornerMin().XYZ(), high = around.CornerMax().XYZ(), middle = (low + high) / 2;
  const gp_Dir normal = plane->Axis().Direction();
  const gp_XYZ way(std::copysign(high.X() - middle.X(), normal.X()), std::copysign(high.Y() - middle.Y(), normal.Y()),
                   std::copysign(high.Z() - middle.Z(), normal.Z()));
  const double height = normal.XYZ().Dot(plane->Location().XYZ() - middle), reach = normal.XYZ().Dot(way);
  if (!(std::abs(height) < reach))
    return {};
  const FacePatch patch(TopoDS::Face(faces[0]));
  const std::optional<gp_Pnt2d> foot = patch.foot(middle + way * (height / reach));
  return foot && patch.contains(*foot) ? plane : std::nullopt;
}

// The pieces into which a sheet divides a body.
struct Parted
{
  Outcome pieces;
  std::vector<PlaneSide> places;   // the side of the sheet on which each piece lies
};

// Divides a body by a sheet. With `isExaminedLater` the caller checks whether the pieces are sound.
Parted partedBy(const TopoDS_Shape& sheet, const TopoDS_Shape& body, bool isExaminedLater)
{
  const std::optional<gp_Pln> plane = planeAcross(body, sheet);
  Parted parted;
  for (const TopoDS_Shape& part : partsOf(body))
    parted.places.push_back(plane ? sideOf(part, *plane) : PlaneSide::across);
  if (std::count(parted.places.begin(), parted.places.end(), PlaneSide::across) == 0)
  {
    parted.pieces.shape = body;
    parted.pieces.history = new BRepTools_History;
    return parted;
  }

  const auto part = [&](const Workpiece& piece) {
    Cutter cutter{boundedTo(piece.body, piece.parts[0]).shape, {}};
    if (plane)
      cutter.plane = planeOf(TopoDS::Face(entitiesOf(cutter.sheet, TopAbs_FACE)[0]));
    const auto along = [&](const TopoDS_Shape& whole, const TopoDS_Shape&) {
      return makeFromIntersection({whole, cutter.sheet}, {}, [&](const BodyIntersection& intersection) {
        return examined(split(whole, cutter, intersection), whole, cutter, parted.places, isExaminedLater);
      });
    };
    std::vector<Way> ways = {{"by the sheet", [&] { return alsoWithSeamsMoved(piece.body, cutter.sheet, along); }}};
    if (plane)
      ways.push_back({"by the space in front", [&] {
                        return examined(splitBySpace(piece.body, cutter), piece.body, cutter, parted.places,
                                        isExaminedLater);
                      }});
    return tryWays(ways);
  };
  // The body is cut in another place and size (workpiece.h). Pieces that are sound there may not be so after they were moved back.
  const auto areSound = [&](Outcome pieces) {
    for (const TopoDS_Shape& one : partsOf(pieces.shape))
      if (const std::string flaw = flawOf(one, {body}); !flaw.empty())
        return internalFailure(flaw);
    return pieces;
  };
  parted.pieces = runInCommonPose(body, {sheet}, part, isExaminedLater ? Check() : areSound);
  return parted;
}

Halves uncut(const TopoDS_Shape& body)
{
  Halves whole;
  whole.front.shape = body;
  whole.back.shape = compoundOf({});
  return whole;
}

Halves failed(const Outcome& why)
{
  return {why, why};
}

// Gives the free edges that the cut has added to a sheet the role `cut`.
void nameCutEdges(Outcome& half, const TopoDS_Shape& body)
{
  const TopTools_MapOfShape old = withHeirs(entitiesOf(body, TopAbs_EDGE), half);
  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndAncestors(half.shape, TopAbs_EDGE, TopAbs_FACE, facesAt);
  uint32_t index = 0;
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (facesAt(i).Extent() == 1 && !old.Contains(facesAt.FindKey(i)))
      half.made.push_back({facesAt.FindKey(i), Role::cut, index++, 0, {}});
}

// Divides a body and tidies both halves. This nearly always succeeds, so the halves are examined once at the end, in their original
// size. Only if that fails, all is repeated with a check after each step.
Halves halvesOf(const TopoDS_Shape& body, const TopoDS_Shape& cutter, bool isExaminedLater)
{
  const auto [pieces, places] = partedBy(cutter, body, isExaminedLater);
  if (pieces.status != Velt::Ok)
    return failed(pieces);
  std::vector<TopoDS_Shape> sides[3];
  const std::vector<TopoDS_Shape> parts = partsOf(pieces.shape);
  if (!boxOf(cutter).IsOpen() && parts.size() == partsOf(body).size())
    return uncut(body);   // the sheet only passes between the lumps
  for (size_t i = 0; i < parts.size(); ++i)
    sides[int(places[i])].push_back(parts[i]);
  if (sides[0].empty() || sides[1].empty())
    return uncut(body);
  sides[1].insert(sides[1].end(), sides[2].begin(), sides[2].end());

  Halves halves;
  for (int side : {0, 1})
  {
    Outcome& half = side == 0 ? halves.front : halves.back;
    half.shape = bodyForm(compoundOf(sides[side]));
    half.history = pieces.history;
    const TopTools_MapOfShape mine = mapOf(entitiesOf(half.shape, TopAbs_FACE));
    std::copy_if(pieces.made.begin(), pieces.made.end(), std::back_inserter(half.made),
                 [&](const Made& made) { return mine.Contains(made.what); });
    // Tidy each half by itself, because a seam of the other half may end at the cut.
    Outcome tidy = guarded("tidied", [&] {
      Outcome straight = withoutNeedlessVertices(half, body, cutter, isExaminedLater);
      return acceptIfSound(withoutDividingSeams(std::move(straight), {body}, isExaminedLater), {body});
    });
    if (tidy.status == Velt::Ok)
      half = std::move(tidy);
    else if (isExaminedLater)
      return halvesOf(body, cutter, false);   // otherwise the half stays as it was cut, which is known to be sound
    if (kindOf(body) == BodyKind::sheet)
      nameCutEdges(half, body);
  }
  return halves;
}

}   // namespace

TopoDS_Face unboundedFace(const gp_Pln& plane)
{
  return BRepBuilderAPI_MakeFace(plane);
}

bool isUnbounded(const TopoDS_Shape& face)
{
  return !hasEntities(face, TopAbs_EDGE);
}

Outcome boundedTo(const TopoDS_Shape& other, const TopoDS_Shape& sheet)
{
  Outcome result;
  result.shape = sheet;
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  if (std::none_of(faces.begin(), faces.end(), isUnbounded))
    return result;
  if (const Bnd_Box box = boxOf(other); box.IsVoid() || box.IsOpen())
    return failure("two unbounded sheets", Velt::NotApplicable);
  std::vector<TopoDS_Shape> bounded;
  result.history = new BRepTools_History;
  for (const TopoDS_Shape& face : faces)
  {
    bounded.push_back(face);
    if (!isUnbounded(face))
      continue;
    bounded.back() = squareAround(*planeOf(TopoDS::Face(face)), other);
    result.history->AddModified(face, bounded.back());
  }
  result.shape = bodyForm(compoundOf(bounded));
  return result;
}

Halves cutBySheet(const TopoDS_Shape& body, const TopoDS_Shape& cutter)
{
  const BodyKind kind = kindOf(body);
  if ((kind != BodyKind::solid && kind != BodyKind::sheet) || kindOf(cutter) != BodyKind::sheet)
    return failed(failure("only solids and sheets can be cut, and only by sheets", Velt::NotApplicable));
  if (boxOf(body).IsOpen())
    return failed(failure("an unbounded sheet cannot be cut", Velt::NotApplicable));
  if (!boxOf(cutter).IsOpen() && boxOf(body).IsOut(boxOf(cutter)))
    return uncut(body);

  return halvesOf(body, cutter, true);
}

Halves cutByPlane(const TopoDS_Shape& body, const gp_Pln& plane)
{
  return cutBySheet(body, unboundedFace(plane));
}

// Joins the parts of a flat section where they have common edges, and records them as successors of the plane.
static Outcome joinedSection(Outcome parts, const TopoDS_Shape& plane)
{
  parts.shape = joinEdges(joinFacesOnOneSurface(parts.shape, {}).shape, {}).shape;
  parts.history = new BRepTools_History;
  for (const TopoDS_Shape& face : entitiesOf(parts.shape, TopAbs_FACE))
    parts.history->AddModified(entitiesOf(plane, TopAbs_FACE)[0], face);
  return acceptIfSound(std::move(parts));
}

// Returns the section as those faces of the divided solid that lie in the plane. This takes longer than sheetPartsInSolid.
static Outcome sectionOfPieces(const TopoDS_Shape& solid, const TopoDS_Shape& plane)
{
  const gp_Pln ground = *planeOf(TopoDS::Face(entitiesOf(plane, TopAbs_FACE)[0]));
  const auto [pieces, places] = partedBy(plane, solid, false);
  if (pieces.status != Velt::Ok)
    return pieces;
  TopTools_MapOfShape cut;
  for (const Made& made : pieces.made)
    cut.Add(made.what);
  // Pieces on both sides of the plane have the faces of the cut, so take them from the front. Old faces of the solid in the plane
  // may be on either side.
  std::vector<TopoDS_Shape> faces;
  const std::vector<TopoDS_Shape> parts = partsOf(pieces.shape);
  for (size_t i = 0; i < parts.size(); ++i)
    for (const TopoDS_Shape& face : entitiesOf(parts[i], TopAbs_FACE))
      if (cut.Contains(face) ? places[i] == PlaneSide::front : orientationIn(ground, face) != 0)
        faces.push_back(face);
  Outcome flat;
  flat.shape = compoundOf({});
  if (faces.empty())
    return flat;
  // The engine may have moved the cut slightly off the plane.
  flat = orientedOnPlane({planeOf(TopoDS::Face(faces[0]))->Location(), ground.Axis().Direction()}, compoundOf(faces));
  return flat.status == Velt::Ok ? joinedSection(std::move(flat), plane) : flat;
}

Outcome sectionByPlane(const TopoDS_Shape& solid, const TopoDS_Shape& plane)
{
  const auto ofSkin = [&] {
    return runInCommonPose(solid, {plane}, [](const Workpiece& piece) {
      Outcome parts = alsoWithSeamsMoved(piece.body, boundedTo(piece.body, piece.parts[0]).shape, sheetPartsInSolid);
      return parts.status == Velt::Ok ? joinedSection(std::move(parts), piece.parts[0]) : parts;
    });
  };
  return tryWays({{"of the skin", ofSkin}, {"of the pieces", [&] { return sectionOfPieces(solid, plane); }}});
}

namespace {

// True if two faces only touch along an edge of their section. Whether the engine returns such an edge depends on rounding.
bool isTouch(const BRepAlgoAPI_Section& section, const TopoDS_Shape& edge)
{
  TopoDS_Shape one, other;
  if (!section.HasAncestorFaceOn1(edge, one) || !section.HasAncestorFaceOn2(edge, other))
    return false;   // the section follows an edge of one body
  const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
  const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
  const std::optional<gp_Dir> up = normalAt(TopoDS::Face(one), middle), there = normalAt(TopoDS::Face(other), middle);
  return up && there && up->IsParallel(*there, kSmoothAngle);
}

// Returns the edges in which two bodies cross, and with `withContactEdges` also those in which they only touch.
Outcome sectionEdges(const TopoDS_Shape& one, const TopoDS_Shape& other, bool withContactEdges)
{
  const BodyIntersection intersection({one, other});
  if (!intersection.hasAllCurves())
    return failure("the bodies could not be intersected");
  BRepAlgoAPI_Section engine(one, other, intersection);
  if (engine.HasErrors() || engine.Shape().IsNull())
    return failure("the bodies could not be intersected");
  Outcome result;
  result.shape = engine.Shape();
  if (withContactEdges)
    return result;
  std::vector<TopoDS_Shape> edges = entitiesOf(engine.Shape(), TopAbs_EDGE);
  edges.erase(
    std::remove_if(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) { return isTouch(engine, edge); }),
    edges.end());
  result.shape = compoundOf(edges);
  return result;
}

// Returns the body with its faces divided along the edges of the tool, and where faces of the tool cross them. Returns the body
// itself if nothing divides it.
Outcome drawnOn(const TopoDS_Shape& body, const TopoDS_Shape& tool)
{
  std::vector<TopoDS_Shape> lines = entitiesOf(tool, TopAbs_EDGE, TopAbs_FACE);
  if (const std::vector<TopoDS_Shape> faces = entitiesOf(tool, TopAbs_FACE); !faces.empty())
  {
    const Outcome crossing = sectionEdges(body, compoundOf(faces), false);
    if (crossing.status != Velt::Ok)
      return crossing;
    for (const TopoDS_Shape& edge : entitiesOf(crossing.shape, TopAbs_EDGE))
      lines.push_back(edge);
  }
  Outcome same;
  same.shape = body;
  if (lines.empty())
    return same;
  std::vector<TopoDS_Shape> all = {body};
  all.insert(all.end(), lines.begin(), lines.end());
  const BodyIntersection intersection(all);
  BodySplitter engine(body, lines, intersection);
  if (!engine.isDone())
    return failure("the lines do not divide the faces cleanly");
  Outcome result;
  result.shape = bodyForm(engine.Shape());
  result.history = engine.History();
  if (entitiesOf(result.shape, TopAbs_EDGE).size() == entitiesOf(body, TopAbs_EDGE).size())
    return same;
  if (std::abs(areaChange(body, result.shape)) > allowedDifference(body, body))
    return failure("the lines do not divide the faces cleanly");
  return acceptIfSound(std::move(result), {body});
}

}   // namespace

Outcome sectionCurves(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  if (boxOf(one).IsOpen())
    return boxOf(other).IsOpen() ? failure("two unbounded sheets", Velt::NotApplicable) : sectionCurves(other, one);
  return runInCommonPose(one, {other}, [](const Workpiece& piece) {
    Outcome result = boundedTo(piece.body, piece.parts[0]);
    if (result.status == Velt::Ok)
      result = alsoWithSeamsMoved(piece.body, result.shape, [](const TopoDS_Shape& body, const TopoDS_Shape& tool) {
        return sectionEdges(body, tool, true);
      });
    if (result.status != Velt::Ok)
      return result;
    Handle(TopTools_HSequenceOfShape) edges = new TopTools_HSequenceOfShape;
    for (const TopoDS_Shape& edge : entitiesOf(result.shape, TopAbs_EDGE))
      edges->Append(edge);
    Handle(TopTools_HSequenceOfShape) wires = new TopTools_HSequenceOfShape;
    if (!edges->IsEmpty())
      ShapeAnalysis_FreeBounds::ConnectEdgesToWires(edges, Precision::Confusion(), false, wires);
    result.shape = bodyForm(compoundOf({wires->begin(), wires->end()}));
    return acceptIfSound(std::move(result));
  });
}

Outcome imprint(const TopoDS_Shape& body, const TopoDS_Shape& tool)
{
  const BodyKind kind = kindOf(body);
  if (kind != BodyKind::solid && kind != BodyKind::sheet)
    return failure("only faces can be drawn on", Velt::NotApplicable);
  Outcome result = runInCommonPose(body, {tool}, [](const Workpiece& piece) {
    const Outcome bounded = boundedTo(piece.body, piece.parts[0]);
    return bounded.status == Velt::Ok ? alsoWithSeamsMoved(piece.body, bounded.shape, drawnOn) : bounded;
  });
  const auto edges = [](const TopoDS_Shape& shape) { return entitiesOf(shape, TopAbs_EDGE).size(); };
  return result.status == Velt::Ok && edges(result.shape) == edges(body)
           ? failure("nothing new lies on the faces", Velt::NotApplicable)
           : result;
}

}   // namespace kel
