/*
 * Combines two bodies with the library's boolean engine and accepts the result only after checking
 * it. combine settles what needs no engine (kinds that do not fit, boxes apart, sheets that can be
 * stitched) and bounds unbounded operands; the rest goes to insist, which calls attempt with
 * varying matching distances and at most once tries a shifted tool. attempt runs the engine, has
 * the result examined, weighs its pieces in addsUp and joins edges at vertices that no operand
 * brought. Histories of successive steps are chained, so that entities of the operands can be
 * followed into the result; flushEdges reads them.
 */
#include "booleans.h"

#include "cleaning.h"
#include "cuts.h"
#include "pieces.h"
#include "places.h"
#include "planar.h"
#include "shapes.h"
#include "sheets.h"
#include "soundness.h"
#include "stitch.h"
#include "transformed.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_BooleanOperation.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Indexed by the value of Combine, so the order must stay unite, intersect, subtract.
constexpr BOPAlgo_Operation kEngineNames[] = {BOPAlgo_FUSE, BOPAlgo_COMMON, BOPAlgo_CUT};

// The same faces in skins that list those with few edges first. The engine tells inside from outside at the first face it
// comes to, which takes long when that one is full of holes. Which order a body lists its faces in follows from their
// history, not from this.
TopoDS_Shape simplestFirst(const TopoDS_Shape& shape)
{
  if (shape.ShapeType() > TopAbs_SHELL)
    return shape;
  std::vector<std::pair<int, TopoDS_Shape>> parts;
  for (TopoDS_Iterator part(shape); part.More(); part.Next())
  {
    // Outside a shell the counts stay 0, and the stable sort leaves the parts of compounds and
    // solids in their order.
    int edges = 0;
    if (shape.ShapeType() == TopAbs_SHELL)
      for (TopExp_Explorer edge(part.Value(), TopAbs_EDGE); edge.More(); edge.Next())
        edges++;
    parts.emplace_back(edges, simplestFirst(part.Value()));
  }
  std::stable_sort(parts.begin(), parts.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

  const BRep_Builder builder;
  TopoDS_Shape sorted = shape.EmptyCopied();
  for (const auto& [edges, part] : parts)
    builder.Add(sorted, part);
  sorted.Closed(shape.Closed());
  return sorted;
}

// Intersection curves come with vertices that depend on where the body stands. Only vertices that descend from the
// operands may divide an edge.
Outcome withoutNeedlessVertices(Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  TopTools_MapOfShape keep;
  for (const TopoDS_Shape* operand : {&blank, &tool})
    for (const TopoDS_Shape& vertex : entitiesOf(*operand, TopAbs_VERTEX))
    {
      // Vertices count together with what became of them: one that the engine replaced is known in
      // the result only by its new shape.
      keep.Add(vertex);
      for (const TopoDS_Shape& now : result.history->Modified(vertex))
        keep.Add(now);
    }
  const auto vertices = entitiesOf(result.shape, TopAbs_VERTEX);
  if (std::all_of(vertices.begin(), vertices.end(), [&](const TopoDS_Shape& vertex) { return keep.Contains(vertex); }))
    return result;
  Outcome joined = joinEdges(result.shape, keep);
  return then(std::move(result), std::move(joined));
}

// True when a piece that the engine takes for one body's alone reaches into the other.
bool overlaps(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& shared, const TopoDS_Shape& other)
{
  // Asking costs more the more faces the other body has; small bodies are where everything touches.
  const int most = std::clamp(4000 / std::max(1, int(entitiesOf(other, TopAbs_FACE).size())), 6, 40);
  std::optional<Locator> locator;
  for (const TopoDS_Shape& piece : pieces)
  {
    if (shared.Contains(piece))
      continue;
    // 100 faces in the other body allow 40 samples a piece, 200 allow 20, and 1000 the least,
    // which is 6.
    int samples = 0;
    for (TopExp_Explorer face(piece, TopAbs_FACE); face.More() && samples < most; face.Next(), samples++)
    {
      const std::optional<FacePoint> border = innerPoint(TopoDS::Face(face.Current()));
      if (!border)
        continue;
      // The point lies a thousandth of the face's size behind the border, against the normal: for
      // a face of size 50 that is 0.05 into the piece.
      const gp_Pnt inside = border->point.Translated(gp_Vec(border->normal) * (-1e-3 * sizeOf(face.Current())));
      if (!locator)
        locator.emplace(other);
      // A thin piece may end before the point is reached.
      if (locator->locate(inside) == TopAbs_IN && Locator(piece).locate(inside) == TopAbs_IN)
        return true;
    }
  }
  return false;
}

// A wrong result is nearly always one that lost or doubled a piece. The pieces of each operand must have its volume, and
// the result that of the pieces it ought to consist of.
bool addsUp(Combine operation, const TopoDS_Shape& result, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
            const BOPAlgo_Builder& engine, double slack)
{
  // A solid and a sheet have no common measure here and pass unweighed; two sheets are weighed by
  // area.
  const bool solid = hasEntities(blank, TopAbs_SOLID);
  if (solid != hasEntities(tool, TopAbs_SOLID))
    return true;
  const auto differ = [=](const TopoDS_Shape& before, const TopoDS_Shape& after) {
    // Written as a negated comparison, so that a measure that is not a number counts as a
    // difference.
    return !(std::abs(solid ? volumeChange(before, after) : areaOf(after) - areaOf(before)) < slack);
  };
  const TopAbs_ShapeEnum kind = solid ? TopAbs_SOLID : TopAbs_FACE;
  const std::vector<TopoDS_Shape> ofBlank = piecesOf(blank, kind, engine), ofTool = piecesOf(tool, kind, engine);
  if (differ(blank, compoundOf(ofBlank)) || differ(tool, compoundOf(ofTool)))
    return false;

  // A piece that both operands cover is one and the same shape in both lists, which is how it is
  // known as shared.
  const TopTools_MapOfShape inTool = mapOf(ofTool), inBlank = mapOf(ofBlank);
  if (solid && (overlaps(ofBlank, inTool, tool) || overlaps(ofTool, inBlank, blank)))
    return false;

  std::vector<TopoDS_Shape> expected;
  // With pieces A and C of the blank and B and C of the tool, a union expects A, C and B, an
  // intersection C, and a difference A. The shared C is counted once.
  for (const TopoDS_Shape& piece : ofBlank)
    if (operation == Combine::unite || inTool.Contains(piece) == (operation == Combine::intersect))
      expected.push_back(piece);
  if (operation == Combine::unite)
    std::copy_if(ofTool.begin(), ofTool.end(), std::back_inserter(expected),
                 [&](const TopoDS_Shape& piece) { return !inBlank.Contains(piece); });
  return !differ(compoundOf(expected), result);
}

Outcome attempt(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double fuzzy)
{
  BRepAlgoAPI_BooleanOperation engine;
  engine.SetOperation(kEngineNames[int(operation)]);
  engine.SetArguments(listOf({blank}));
  engine.SetTools(listOf({tool}));
  // The operands are used again for the weighing and for further attempts, so the engine must not
  // alter them.
  engine.SetNonDestructive(true);
  engine.SetFuzzyValue(fuzzy);
  engine.Build();
  if (engine.HasErrors() || engine.Shape().IsNull())
    return failure("the bodies could not be intersected");

  Outcome result;
  result.shape = bodyForm(engine.Shape());
  result.history = engine.History();
  result = accept(std::move(result), {blank, tool});
  if (result.status != Velt::Ok)
    return result;
  if (!addsUp(operation, result.shape, blank, tool, *engine.Builder(), slackOf(blank, tool, fuzzy)))
    return failure("the volumes do not add up");
  return withoutNeedlessVertices(std::move(result), blank, tool);
}

// The tool moved by a hair: tangents then cross or part. This costs less exactness than matching coarsely.
Outcome attemptBeside(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  Outcome result;
  for (double sign : {1, -1})
  {
    gp_Trsf move;
    // The shift is about 1.05e-5 long and has a part along each axis, so that a face parallel to a
    // coordinate plane leaves its place too. The second round goes the opposite way.
    move.SetTranslation(gp_Vec(0.6, 0.5, 0.7) * (sign * 1e-5));
    Outcome moved = transformed(tool, move);
    result = attempt(operation, blank, moved.shape, 0);
    // The move comes first in the chain: the engine has only seen the moved tool, while the caller
    // asks about the given one.
    if (result.status == Velt::Ok)
      return then(std::move(moved), std::move(result));
  }
  return result;
}

Outcome insist(Combine operation, const TopoDS_Shape& givenBlank, const TopoDS_Shape& givenTool)
{
  // A solid that both bodies hold must stay one and the same: the engine knows it again.
  const std::vector<TopoDS_Shape> ofBlank = entitiesOf(givenBlank, TopAbs_SOLID);
  const TopTools_MapOfShape ofTool = mapOf(entitiesOf(givenTool, TopAbs_SOLID));
  const bool shared =
    std::any_of(ofBlank.begin(), ofBlank.end(), [&](const auto& solid) { return ofTool.Contains(solid); });
  // Sorting builds new solids, and one that both bodies hold would come out as two different ones.
  // Bodies without solids are left as given.
  const TopoDS_Shape blank = shared || ofBlank.empty() ? givenBlank : simplestFirst(givenBlank);
  const TopoDS_Shape tool = shared || ofTool.IsEmpty() ? givenTool : simplestFirst(givenTool);
  bool moved = false;
  return persist(std::min(sizeOf(blank), sizeOf(tool)), [&](double fuzzy) {
    // The shift is tried once, before the first attempt that would match more coarsely than 5e-5;
    // if it fails, that attempt follows.
    if (fuzzy > 5e-5 && !moved)
    {
      moved = true;
      if (Outcome beside = attemptBeside(operation, blank, tool); beside.status == Velt::Ok)
        return beside;
    }
    return attempt(operation, blank, tool, fuzzy);
  });
}

bool applies(Combine operation, BodyKind blank, BodyKind tool)
{
  if ((blank != BodyKind::solid && blank != BodyKind::sheet) || (tool != BodyKind::solid && tool != BodyKind::sheet))
    return false;
  // A sheet can lose what lies in a solid, but a solid minus a sheet and a union of the two are
  // refused.
  return blank == tool || operation == Combine::intersect ||
         (operation == Combine::subtract && tool == BodyKind::solid);
}

}   // namespace

Outcome combine(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  if (!applies(operation, kindOf(blank), kindOf(tool)))
    return failure("the operation does not apply to these kinds of bodies", Velt::NotApplicable);

  for (const TopoDS_Shape* operand : {&blank, &tool})
    if (const auto faces = entitiesOf(*operand, TopAbs_FACE); std::any_of(faces.begin(), faces.end(), isUnbounded))
    {
      // One operand is bounded per call; when the other is unbounded as well, the inner call finds
      // it.
      const bool first = operand == &blank;
      Outcome bounded = boundedTo(first ? tool : blank, *operand);
      Outcome result = combine(operation, first ? bounded.shape : blank, first ? tool : bounded.shape);
      return then(std::move(bounded), std::move(result));
    }

  if (boxOf(blank).IsOut(boxOf(tool)))
  {
    // Boxes apart leave nothing to cut: a union lists both, a difference is the blank itself, and
    // an intersection is an empty compound, still a success.
    Outcome apart;
    apart.shape = operation == Combine::unite      ? bodyForm(compoundOf({blank, tool}))
                  : operation == Combine::subtract ? blank
                                                   : compoundOf({});
    return apart;
  }
  // Patches of a mesh are united one by one; the engine would work through all of them each time.
  const bool sheets = kindOf(tool) == BodyKind::sheet && kindOf(blank) == BodyKind::sheet;
  if (operation == Combine::unite && sheets)
    if (Outcome joined = stitch(blank, tool, Contact::onlyThere); joined.status == Velt::Ok)
      return joined;
  Outcome result = insist(operation, blank, tool);
  // A sheet that only crosses another loses nothing, and is not to be divided either.
  if (result.status == Velt::Ok && operation == Combine::subtract && sheets &&
      std::abs(areaOf(result.shape) - areaOf(blank)) < 1e-9 * areaOf(blank))
  {
    // The whole outcome is replaced, so the history of the divided sheet goes with it. For a blank
    // of area 200 the limit is a change of 2e-7.
    result = Outcome();
    result.shape = blank;
  }
  return result;
}

Outcome combineRegions(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(blank, TopAbs_FACE);
  const std::optional<gp_Pln> plane = faces.empty() ? std::nullopt : planeOf(TopoDS::Face(faces[0]));
  if (!plane)
    return failure("not a region", Velt::NotApplicable);
  Outcome own = laidOn(*plane, blank), other = laidOn(*plane, tool);
  if (own.status != Velt::Ok || other.status != Velt::Ok)
    return own.status != Velt::Ok ? own : other;
  Outcome result = combine(operation, own.shape, other.shape);
  // The two histories become one before the chain is closed, so that entities of the tool can be
  // followed as well as those of the blank.
  own.history->Merge(other.history);
  return then(std::move(own), std::move(result));
}

std::vector<TopoDS_Shape> flushEdges(const Outcome& united, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  TopTools_DataMapOfShapeInteger owners;
  int owner = 1;
  for (const TopoDS_Shape* operand : {&blank, &tool})
  {
    const auto claim = [&](const TopoDS_Shape& face) {
      // 1 stands for the blank and 2 for the tool; a face that comes from both holds 3.
      if (int* known = owners.ChangeSeek(face))
        *known |= owner;
      else
        owners.Bind(face, owner);
    };
    for (const TopoDS_Shape& face : entitiesOf(*operand, TopAbs_FACE))
    {
      claim(face);
      if (!united.history.IsNull())
        for (const TopoDS_Shape& part : united.history->Modified(face))
          claim(part);
    }
    owner = 2;
  }

  const auto continues = [](const TopoDS_Shape& a, const TopoDS_Shape& b) {
    const BRepAdaptor_Surface one(TopoDS::Face(a), false), other(TopoDS::Face(b), false);
    if (one.GetType() != other.GetType())
      return false;
    if (one.GetType() == GeomAbs_Plane)
      return one.Plane().Axis().IsParallel(other.Plane().Axis(), Precision::Angular()) &&
             one.Plane().Distance(other.Plane().Location()) < Precision::Confusion();
    if (one.GetType() != GeomAbs_Cylinder ||
        std::abs(one.Cylinder().Radius() - other.Cylinder().Radius()) > Precision::Confusion())
      return false;
    // IsCoaxial wants the same direction too, so the reversed axis is asked about as well.
    const gp_Ax1 axis = one.Cylinder().Axis(), same = other.Cylinder().Axis();
    return axis.IsCoaxial(same, Precision::Angular(), Precision::Confusion()) ||
           axis.IsCoaxial(same.Reversed(), Precision::Angular(), Precision::Confusion());
  };

  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndAncestors(united.shape, TopAbs_EDGE, TopAbs_FACE, facesAt);
  std::vector<TopoDS_Shape> flush;
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    const TopTools_ListOfShape& faces = facesAt(i);
    // Open borders of a sheet and edges with three or more faces drop out, and so does a seam,
    // which has one face on both sides.
    if (faces.Extent() != 2 || faces.First().IsSame(faces.Last()))
      continue;
    const int *one = owners.Seek(faces.First()), *other = owners.Seek(faces.Last());
    // 1 and 2 give 3, as does a face of both owners beside any neighbour that has an owner; two
    // faces of the blank alone give 1.
    if (one && other && (*one | *other) == 3 && continues(faces.First(), faces.Last()))
      flush.push_back(facesAt.FindKey(i));
  }
  return flush;
}

}   // namespace kel
