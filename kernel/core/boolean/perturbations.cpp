#include "perturbations.h"

#include "attempts.h"
#include "bodyIntersection.h"
#include "booleanFromFaces.h"
#include "budget.h"
#include "farFeatures.h"
#include "guarded.h"
#include "healing.h"
#include "measure/windings.h"
#include "movedSeams.h"
#include "nearOrigin.h"
#include "relocation.h"
#include "shape/facePatch.h"
#include "wrongSides.h"

#include "../shape/knownBoxes.h"
#include "../shape/pieces.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <BOPAlgo_BOP.hxx>
#include <BOPDS_DS.hxx>
#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <IntTools_Context.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Pln.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

namespace kel {

namespace {

constexpr BOPAlgo_Operation kEngineNames[] = {BOPAlgo_FUSE, BOPAlgo_COMMON, BOPAlgo_CUT};

struct Perturbation
{
  const char* name;
  bool turned = false;   // rotate both bodies together by an odd angle
  // Move the seams and poles of the blank, or give it edges and vertices where it touches itself.
  enum { none, seamsMoved, contactsAdded } changed = none;
  int aside = 0;            // 1 or -1: shift the tool slightly, so that faces which only touch cross or separate
  bool isCopy = false;      // take faces for equal that hardly differ, if one body is nearly a copy of the other
  double most = INFINITY;   // steps that the engine may take to intersect the bodies
  bool seamsStay = false;
};

// In the order in which they are tried. For each of them pilesTest.cpp or booleansTest.cpp has bodies for which all others fail.
constexpr Perturbation kPerturbations[] = {{"as they are"},
                                           {"taken for equal", false, Perturbation::none, 0, true},
                                           {"turned", true},
                                           {"touches told", false, Perturbation::contactsAdded},
                                           {"blank's seams moved", false, Perturbation::seamsMoved},
                                           {"moved to", false, Perturbation::none, 1},
                                           {"moved fro", false, Perturbation::none, -1}};

constexpr double kShift = 1e-5;   // enough for faces that only touch to separate or cross

// Faces that are nearer to each other than this share of the smaller body's size are examined closely.
constexpr double kNearShare = 1e-3;

constexpr double kTolerableMiss = 1e-4;   // distance of curves from their faces, as a share of the smaller body

// Returns a shift of the tool along all flush faces, so that these stay flush. Nothing if they leave no direction free.
std::optional<gp_Vec> shiftFor(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  std::vector<gp_Pln> planes;
  for (const TopoDS_Shape& face : entitiesOf(blank, TopAbs_FACE))
    if (const BRepAdaptor_Surface surface(TopoDS::Face(face), false); surface.GetType() == GeomAbs_Plane)
      planes.push_back(surface.Plane());
  gp_Vec shift(0.6, 0.5, 0.7);
  std::vector<gp_Dir> taken;
  for (const TopoDS_Shape& face : entitiesOf(tool, TopAbs_FACE))
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
    if (surface.GetType() != GeomAbs_Plane)
      continue;
    const gp_Pln plane = surface.Plane();
    const gp_Dir normal = plane.Axis().Direction();
    if (std::any_of(planes.begin(), planes.end(),
                    [&](const gp_Pln& other) {
                      return normal.IsParallel(other.Axis().Direction(), Precision::Angular()) &&
                             other.Distance(plane.Location()) < Precision::Confusion();
                    }) &&
        std::none_of(taken.begin(), taken.end(),
                     [&](const gp_Dir& old) { return old.IsParallel(normal, kSmoothAngle); }))
      taken.push_back(normal);
  }
  if (taken.size() == 1)
    shift -= gp_Vec(taken[0]) * shift.Dot(taken[0]);
  else if (taken.size() == 2)
    shift = gp_Vec(taken[0]).Crossed(taken[1]).Normalized();
  return taken.size() < 3 ? std::optional<gp_Vec>(shift * kShift) : std::nullopt;
}

// True if a solid has walls, gaps or edges as small as the shift, which must have caused them.
bool hasSlivers(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands)
{
  const TopTools_MapOfShape old = mapOf(entitiesOf(compoundOf(operands), TopAbs_FACE));
  for (const TopoDS_Shape& edge : entitiesOf(result, TopAbs_EDGE))
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)) && sizeOf(edge) < 3 * kShift)
      return true;
  const PointClassifier classifier(result);
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
  {
    if (old.Contains(face))
      continue;
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(face));
    const gp_Vec step = place ? gp_Vec(place->normal) * (3 * kShift) : gp_Vec();
    if (!place || classifier.classify(place->point.Translated(step)) != TopAbs_OUT ||
        classifier.classify(place->point.Translated(-step)) != TopAbs_IN)
      return true;
  }
  return false;
}

// Returns the same shape with the faces of each shell sorted by their number of edges. The engine tells inside from outside at the
// first face it comes to, which takes long if this is full of holes. The order of faces in the final body follows from their
// history, not from this.
TopoDS_Shape simplestFirst(const TopoDS_Shape& shape)
{
  if (shape.ShapeType() > TopAbs_SHELL)
    return shape;
  std::vector<std::pair<int, TopoDS_Shape>> parts;
  for (TopoDS_Iterator part(shape); part.More(); part.Next())
  {
    int edges = 0;
    if (shape.ShapeType() == TopAbs_SHELL)
      for (TopExp_Explorer edge(part.Value(), TopAbs_EDGE); edge.More(); edge.Next())
        ++edges;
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

// True if no piece was lost or doubled, which is the cause of nearly all wrong results. The pieces of each operand must have its
// volume, and the result that of the pieces it ought to consist of.
bool addsUp(Combine operation, const TopoDS_Shape& result, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
            const BOPAlgo_Builder& engine, double slack)
{
  const bool solid = hasEntities(blank, TopAbs_SOLID);
  if (solid != hasEntities(tool, TopAbs_SOLID))
    return true;
  const auto differ = [=](const TopoDS_Shape& before, const TopoDS_Shape& after) {
    return !(solid ? keepsVolume(before, after, slack) : std::abs(areaChange(before, after)) < slack);
  };
  const TopAbs_ShapeEnum kind = solid ? TopAbs_SOLID : TopAbs_FACE;
  const std::vector<TopoDS_Shape> ofBlank = piecesOf(blank, kind, engine), ofTool = piecesOf(tool, kind, engine);
  if (differ(blank, compoundOf(ofBlank)) || differ(tool, compoundOf(ofTool)))
    return false;

  const TopTools_MapOfShape inTool = mapOf(ofTool), inBlank = mapOf(ofBlank);
  std::vector<TopoDS_Shape> expected;
  for (const TopoDS_Shape& piece : ofBlank)
    if (operation == Combine::unite || inTool.Contains(piece) == (operation == Combine::intersect))
      expected.push_back(piece);
  if (operation == Combine::unite)
    std::copy_if(ofTool.begin(), ofTool.end(), std::back_inserter(expected),
                 [&](const TopoDS_Shape& piece) { return !inBlank.Contains(piece); });
  return !differ(compoundOf(expected), result);
}

// Orients the faces of the result like the sheet from which they come. The engine reverses some pieces, such as those that the
// sheet shares with a face of the other body, and these could not be joined again.
TopoDS_Shape turnedLike(const TopoDS_Shape& sheet, const TopoDS_Shape& result, const BOPAlgo_Builder& engine)
{
  TopTools_DataMapOfShapeShape origins;
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (const TopoDS_Shape& piece : piecesOf(face, TopAbs_FACE, engine))
      origins.Bind(piece, face);
  const Handle(IntTools_Context) context = new IntTools_Context;
  return withReplacedFaces(result, [&](const TopoDS_Shape& face) -> std::vector<TopoDS_Shape> {
    const TopoDS_Shape* const origin = origins.Seek(face);
    return {origin && BOPTools_AlgoTools::IsSplitToReverse(face, *origin, context) ? face.Reversed() : face};
  });
}

bool isFaceUsedTwice(const TopoDS_Shape& body)
{
  TopTools_MapOfShape used;
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
    if (!used.Add(face.Current()))
      return true;
  return false;
}

// True if the engine has left two coincident faces within the material. If an edge there belongs to only one of the bodies, faces
// that lie on each other are divided into different pieces, and the engine does not recognise them as the same.
bool hasFilm(const TopoDS_Shape& result, BOPAlgo_Builder& engine)
{
  struct Piece
  {
    explicit Piece(const TopoDS_Shape& shape)
      : face(shape), box(boxOf(shape)), patch(TopoDS::Face(shape)), place(innerPoint(TopoDS::Face(shape)))
    {}
    bool covers(const Piece& other) const
    {
      const std::optional<gp_Pnt2d> foot = other.place ? patch.foot(other.place->point) : std::nullopt;
      return foot && patch.surface().Value(foot->X(), foot->Y()).Distance(other.place->point) < kSamePlace &&
             patch.contains(*foot);
    }

    TopoDS_Shape face;
    Bnd_Box box;
    FacePatch patch;
    std::optional<FacePoint> place;
  };
  const TopTools_MapOfShape left = mapOf(entitiesOf(result, TopAbs_FACE));
  const auto piecesLeftOf = [&](int face) {
    std::deque<Piece> pieces;
    for (const TopoDS_Shape& piece : piecesOf(engine.PDS()->Shape(face), TopAbs_FACE, engine))
      if (left.Contains(piece))
        pieces.emplace_back(piece);
    return pieces;
  };
  for (const BOPDS_InterfFF& meeting : engine.PDS()->InterfFF())
  {
    if (!meeting.TangentFaces())
      continue;
    int first = 0, second = 0;
    meeting.Indices(first, second);
    const std::deque<Piece> own = piecesLeftOf(first), others = piecesLeftOf(second);
    for (const Piece& piece : own)
      for (const Piece& other : others)
        if (!piece.face.IsSame(other.face) && !piece.box.IsOut(other.box) &&
            (piece.covers(other) || other.covers(piece)))
          return true;
  }
  return false;
}

// Removes what the engine leaves behind: needless vertices, edges and seams.
Outcome tidied(Combine operation, Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay,
               bool isExaminedLater)
{
  if (hasEntities(blank, TopAbs_SOLID) && hasEntities(tool, TopAbs_SOLID))
  {
    result = withTouchedFacesJoined(std::move(result), blank, tool, operation != Combine::subtract, isExaminedLater);
    result = withTouchedFacesJoined(std::move(result), tool, blank, true, isExaminedLater);
  }
  result = withoutNeedlessVertices(std::move(result), blank, tool, isExaminedLater);
  return seamsStay ? result : withoutDividingSeams(std::move(result), {blank, tool}, isExaminedLater);
}

Outcome examined(Combine operation, const WindingDivision& own, const WindingDivision& other, BOPAlgo_Builder& engine,
                 bool seamsStay, bool addsUpAlready)
{
  const TopoDS_Shape &blank = own.body(), &tool = other.body();
  const bool solids = hasEntities(blank, TopAbs_SOLID) && hasEntities(tool, TopAbs_SOLID);
  if (solids && hasPieceOnWrongSide(operation, own.divided(), other.divided(), engine))
    return internalFailure("a piece lies on the wrong side");
  Outcome result(bodyForm(engine.Shape()), engine.History());
  removeContactEdges(result.shape, {own.divided(), other.divided()}, *result.history);
  if (operation == Combine::unite && hasEntities(blank, TopAbs_SOLID))
    joinSolidsAtDoubledFaces(result);
  if (!hasEntities(result.shape, TopAbs_SOLID))
    result.shape = turnedLike((hasEntities(blank, TopAbs_SOLID) ? other : own).divided(), result.shape, engine);
  if (hasFilm(result.shape, engine))
    return internalFailure("a film is left within the material");
  result = other.rejoined(own.rejoined(std::move(result)));
  if (result.status != Velt::Ok)
    return result;
  // The boolean and its tidying nearly always succeed, so both are examined together, and one by one only if that fails.
  reduceVertexTolerances(result.shape, {blank, tool});
  const Outcome tidy = guarded("at once", internalFailure("the engine has failed"), [&] {
    return acceptIfSound(tidied(operation, result, blank, tool, seamsStay, true), {blank, tool});
  });
  if (tidy.status != Velt::Ok)
  {
    const std::string flaw = flawOf(result.shape, {blank, tool});
    if (!flaw.empty())
      return internalFailure(flaw);
  }
  if (isFaceUsedTwice(result.shape))
    return internalFailure("two parts would share a face");
  if (!addsUpAlready &&
      !addsUp(operation, result.shape, own.divided(), other.divided(), engine, allowedDifference(blank, tool)))
    return internalFailure("the volumes do not add up");
  const bool sheetFirst = !hasEntities(blank, TopAbs_SOLID);
  const TopoDS_Shape &sheet = sheetFirst ? blank : tool, &solid = sheetFirst ? tool : blank;
  if (!solids && hasEntities(solid, TopAbs_SOLID) &&
      isSheetCutWrongly(operation, sheet, solid, result.shape, *result.history,
                        kSheetSlackShare * std::min(sizeOf(blank), sizeOf(tool))))
    return internalFailure("a piece of the sheet was overlooked");
  return tidy.status == Velt::Ok ? tidy : tidied(operation, std::move(result), blank, tool, seamsStay, false);
}

// True if the engine may have overlooked a small curve in which two faces cross. The result is closed all the same, but then the
// pieces of these faces cross each other, whether they belong to the result or not. In sheets that lie in one plane, it may have
// overlooked a point where borders cross, and the pieces overlap.
bool mayMissCurve(const TopoDS_Shape& blank, const TopoDS_Shape& tool, const BodyIntersection& intersection,
                  const BOPAlgo_Builder& engine)
{
  const bool areSolids = hasEntities(blank, TopAbs_SOLID);
  const TopTools_MapOfShape unmet = areSolids ? intersection.facesMissingCurves() : TopTools_MapOfShape();
  const auto piecesIn = [&](const TopoDS_Shape& body) {
    std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
    if (areSolids)
      faces.erase(std::remove_if(faces.begin(), faces.end(), [&](const auto& face) { return !unmet.Contains(face); }),
                  faces.end());
    return piecesOf(compoundOf(faces), TopAbs_FACE, engine);
  };
  const std::vector<TopoDS_Shape> ofBlank = piecesIn(blank), ofTool = piecesIn(tool);
  // Skip pieces that both bodies have in common: these are known to lie on each other.
  const auto suspectsOf = [&](std::vector<TopoDS_Shape> own, const std::vector<TopoDS_Shape>& others,
                              const TopoDS_Shape& other) {
    const TopTools_MapOfShape common = mapOf(others);
    own.erase(std::remove_if(own.begin(), own.end(), [&](const auto& piece) { return common.Contains(piece); }),
              own.end());
    return partNear(boxOf(other), compoundOf(own));
  };
  return (!areSolids || !unmet.IsEmpty()) &&
         crossEachOther(suspectsOf(ofBlank, ofTool, tool), suspectsOf(ofTool, ofBlank, blank), areSolids) &&
         !crossesItself(partNear(boxOf(tool), blank)) && !crossesItself(partNear(boxOf(blank), tool));
}

Outcome answerFrom(const BodyIntersection& intersection, Combine operation, const WindingDivision& own,
                   const WindingDivision& other, bool seamsStay)
{
  const TopoDS_Shape &blank = own.divided(), &tool = other.divided();
  const bool solids = hasEntities(blank, TopAbs_SOLID) && hasEntities(tool, TopAbs_SOLID);
  const double size = std::min(sizeOf(blank), sizeOf(tool));
  const TopTools_MapOfShape near = solids ? intersection.facesBesideOthers(kNearShare * size) : TopTools_MapOfShape();
  std::vector<TopoDS_Shape> chosen;
  if (solids)
  {
    BooleanFromFaces quick(operation, blank, tool, intersection, near, allowedDifference(blank, tool));
    // Do not let the engine assemble the solids if this result is refused: that has never given a better one.
    if (quick.missesCurve() ||
        (quick.isDone() && (quick.hasIncompleteCurve() || mayMissCurve(blank, tool, intersection, quick))))
      return internalFailure("a curve may have been overlooked");
    if (quick.isDone())
      return examined(operation, own, other, quick, seamsStay, true);
    chosen = quick.chosenFaces();
  }

  BOPAlgo_BOP engine;
  engine.SetOperation(kEngineNames[int(operation)]);
  engine.SetArguments(listOf({blank}));
  engine.SetTools(listOf({tool}));
  buildResult(engine, intersection);
  if (engine.HasErrors() || engine.Shape().IsNull())
    return internalFailure("the bodies could not be intersected");
  // Where faces nearly coincide, the engine may take bodies that overlap for separate ones.
  if (!near.IsEmpty() && (chosen.empty() || !keepsVolume(compoundOf(chosen), engine.Shape(),
                                                         kNearShare * std::min(boxVolumeOf(blank), boxVolumeOf(tool)))))
    return internalFailure("the bodies nearly coincide");
  if (hasEntities(blank, TopAbs_SOLID) == hasEntities(tool, TopAbs_SOLID) &&
      mayMissCurve(blank, tool, intersection, engine))
    return internalFailure("a curve may have been overlooked");
  return examined(operation, own, other, engine, seamsStay, false);
}

Outcome attempt(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const Perturbation& way)
{
  const WindingDivision own(blank, tool), other(tool, blank);
  const KnownBoxes known{own.divided(), other.divided()};
  const Handle(StepLimit) stepLimit = new StepLimit(way.most);
  double tolerance = 0;
  if (way.isCopy)
  {
    const double size = std::min(sizeOf(blank), sizeOf(tool)), most = kTolerableMiss * size;
    const bool solids = hasEntities(blank, TopAbs_SOLID) && hasEntities(tool, TopAbs_SOLID);
    const double gap = solids ? std::max(gapToCopy(blank, tool, most), gapToCopy(tool, blank, most)) : 0;
    if (gap == 0)
      return internalFailure("neither body is a copy of the other");
    constexpr double kBetweenEdges = 8;   // edges are much farther apart than faces that meet at a small angle
    tolerance = std::clamp(kBetweenEdges * gap, kSameShare * size, most);
  }
  return makeFromIntersection(
    {own.divided(), other.divided()}, stepLimit->Start(),
    [&](const BodyIntersection& intersection) {
      return intersection.HasErrors() || stepLimit->UserBreak()   // the engine checks the limit only now and then
               ? internalFailure("the bodies could not be intersected")
               : answerFrom(intersection, operation, own, other, way.seamsStay);
    },
    tolerance);
}

Outcome attemptTurned(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const Perturbation& way)
{
  if (!way.turned)
    return attempt(operation, blank, tool, way);
  return runMoved({blank, tool}, obliqueRotation(),
                  [&](const auto& bodies) { return attempt(operation, bodies[0], bodies[1], way); });
}

Outcome attemptChanged(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const Perturbation& way)
{
  Outcome changed;
  const bool ofBlank = way.changed != Perturbation::none, touches = way.changed == Perturbation::contactsAdded;
  if (ofBlank)
    changed = touches ? withContactEdges(blank) : withSeamsMoved(blank, tool);
  else if (way.aside != 0)
  {
    const std::optional<gp_Vec> shift = shiftFor(blank, tool);
    if (!shift)
      return internalFailure("the bodies touch all around");
    gp_Trsf move;
    move.SetTranslation(*shift * way.aside);
    changed = transformed(tool, move);
  }
  else
    return attemptTurned(operation, blank, tool, way);
  if (changed.status != Velt::Ok)
    return changed;
  Outcome result = attemptTurned(operation, ofBlank ? changed.shape : blank, ofBlank ? tool : changed.shape, way);
  if (way.aside != 0 && result.status == Velt::Ok && hasEntities(blank, TopAbs_SOLID) &&
      hasSlivers(result.shape, {blank, tool}))
    return internalFailure("the bodies touch too closely");
  result = then(std::move(changed), std::move(result));
  if (!touches || result.status != Velt::Ok)
    return result;
  removeContactEdges(result.shape, {blank, tool}, *result.history);
  return acceptIfSound(withoutNeedlessVertices(std::move(result), blank, tool), {blank, tool});
}

// Replaces lumps by the solids of the other body that have the same faces. Both bodies may have a lump in common, but as different
// solids around the same faces.
TopoDS_Shape withSolidsOf(const TopoDS_Shape& other, const TopoDS_Shape& shape)
{
  const std::vector<TopoDS_Shape> others = entitiesOf(other, TopAbs_SOLID);
  std::vector<TopoDS_Shape> parts = partsOf(shape);
  bool changed = false;
  for (TopoDS_Shape& part : parts)
  {
    const TopTools_MapOfShape faces = mapOf(entitiesOf(part, TopAbs_FACE));
    const auto twin = std::find_if(others.begin(), others.end(), [&](const TopoDS_Shape& solid) {
      const std::vector<TopoDS_Shape> own = entitiesOf(solid, TopAbs_FACE);
      return int(own.size()) == faces.Extent() &&
             std::all_of(own.begin(), own.end(), [&](const TopoDS_Shape& face) { return faces.Contains(face); });
    });
    if (twin == others.end() || twin->IsSame(part))
      continue;
    part = *twin;
    changed = true;
  }
  return changed ? bodyForm(compoundOf(parts)) : shape;
}

Outcome underPerturbations(Combine operation, const TopoDS_Shape& givenBlank, const TopoDS_Shape& sentTool,
                           bool seamsStay)
{
  const TopoDS_Shape givenTool = withSolidsOf(givenBlank, sentTool);
  // A solid that both bodies have in common must stay the same object, because the engine recognises it by that. So its faces are
  // not sorted.
  const std::vector<TopoDS_Shape> ofBlank = entitiesOf(givenBlank, TopAbs_SOLID);
  const TopTools_MapOfShape ofTool = mapOf(entitiesOf(givenTool, TopAbs_SOLID));
  const bool shared =
    std::any_of(ofBlank.begin(), ofBlank.end(), [&](const auto& solid) { return ofTool.Contains(solid); });
  const TopoDS_Shape blank = shared || ofBlank.empty() ? givenBlank : simplestFirst(givenBlank);
  const TopoDS_Shape tool = shared || ofTool.IsEmpty() ? givenTool : simplestFirst(givenTool);
  const KnownBoxes known{blank, tool};
  const double size = std::min(sizeOf(blank), sizeOf(tool));
  // All attempts take about as many steps as the first. Between faces that nearly touch, the engine may take a hundred times as
  // many and still fail, so it is stopped long before.
  constexpr double kTimesAsMuch = 10, kLeast = 50000;
  const size_t faces = entitiesOf(blank, TopAbs_FACE).size() + entitiesOf(tool, TopAbs_FACE).size();
  Budget& budget = Budget::ofOperation();
  double most = INFINITY;
  bool isStuck = false;
  const auto attempted = [&](const Perturbation& way) {
    if (isStuck)
      return internalFailure("the engine goes on for too long");
    Perturbation limited = way;
    limited.most = most;
    limited.seamsStay = seamsStay;
    const double before = budget.spent();
    Outcome made = attemptChanged(operation, blank, tool, limited);
    const double taken = budget.spent() - before;
    isStuck = taken > most;
    if (&way == kPerturbations)
      most = std::max(kTimesAsMuch * taken, kLeast + Budget::kStepsPerFace * double(faces));
    if (made.status != Velt::Ok)
      return made;
    const bool isNear =
      neededTolerance(made.shape) <= std::max({kTolerableMiss * size, largestTolerance(blank), largestTolerance(tool)});
    return isNear ? made : internalFailure("curves miss their faces");
  };
  std::vector<Way> ways;
  for (const Perturbation& way : kPerturbations)
    ways.push_back({way.name, [&] { return attempted(way); }});
  return tryWays(ways);
}

// Combines a solid without its voids, and then subtracts these as far as the tool has not filled them. Where a void touches the
// outer shell in a line, the engine confuses the faces around that line.
Outcome combineAroundHollows(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay)
{
  std::vector<TopoDS_Shape> skins;
  if (blank.ShapeType() == TopAbs_SOLID)
    for (TopoDS_Iterator skin(blank); skin.More(); skin.Next())
      skins.push_back(skin.Value());
  if (skins.size() < 2)
    return internalFailure("no hollows");
  std::iter_swap(skins.begin(), std::max_element(skins.begin(), skins.end(),
                                                 [](const auto& a, const auto& b) { return sizeOf(a) < sizeOf(b); }));
  const BRep_Builder builder;
  std::vector<TopoDS_Shape> solids;
  for (const TopoDS_Shape& skin : skins)
  {
    solids.push_back(blank.EmptyCopied());
    builder.Add(solids.back(), solids.size() == 1 ? skin : skin.Reversed());
  }

  Outcome around = underPerturbations(operation, solids.front(), tool, seamsStay), hollows;
  hollows.shape = bodyForm(compoundOf({solids.begin() + 1, solids.end()}));
  if (operation == Combine::unite)
    hollows = underPerturbations(Combine::subtract, hollows.shape, tool, seamsStay);
  if (around.status != Velt::Ok || hollows.status != Velt::Ok)
    return internalFailure("the body cannot be built around its hollows");
  const Outcome last = underPerturbations(Combine::subtract, around.shape, hollows.shape, seamsStay);
  Outcome result = then(around, last);
  if (result.status == Velt::Ok)
    result.history = mergedHistory({blank, tool}, {result, then(hollows, last)});
  return result;
}

// Combines each solid of the blank with the tool by itself. If solids of one body touch in a line and the tool reaches that line,
// the engine may take them for one. Not for unions, in which the solids may be joined.
Outcome combineOneByOne(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay)
{
  const std::vector<TopoDS_Shape> solids = entitiesOf(blank, TopAbs_SOLID);
  if (solids.size() < 2 || operation == Combine::unite)
    return internalFailure("no solids that could be looked at one by one");
  std::vector<Outcome> outcomes;
  std::vector<TopoDS_Shape> parts;
  for (const TopoDS_Shape& solid : solids)
  {
    outcomes.push_back(underPerturbations(operation, solid, tool, seamsStay));
    if (outcomes.back().status != Velt::Ok)
      return outcomes.back();
    for (const TopoDS_Shape& part : partsOf(outcomes.back().shape))
      parts.push_back(part);
  }
  return acceptIfSound(Outcome(bodyForm(compoundOf(parts)), mergedHistory({blank, tool}, outcomes)), {blank, tool});
}

}   // namespace

Outcome combinePerturbed(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay)
{
  std::vector<Way> ways = {{"directly", [&] { return underPerturbations(operation, blank, tool, seamsStay); }}};
  if (hasEntities(tool, TopAbs_SOLID))
    ways.push_back({"around hollows", [&] { return combineAroundHollows(operation, blank, tool, seamsStay); }});
  if (hasEntities(blank, TopAbs_SOLID))
    ways.push_back({"one by one", [&] { return combineOneByOne(operation, blank, tool, seamsStay); }});
  return tryWays(ways);
}

Handle(BRepTools_History) mergedHistory(const std::vector<TopoDS_Shape>& operands, const std::vector<Outcome>& outcomes)
{
  const Handle(BRepTools_History) history = new BRepTools_History;
  for (const TopoDS_Shape& operand : operands)
    for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& old : entitiesOf(operand, kind))
      {
        TopTools_MapOfShape heirs;
        for (const Outcome& outcome : outcomes)
          if (!outcome.history.IsNull())
            for (const TopoDS_Shape& heir : outcome.history->Modified(old))
              if (heirs.Add(heir))
                history->AddModified(old, heir);
      }
  return history;
}

}   // namespace kel
