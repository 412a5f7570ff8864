// Exported functions that edit faces, sheets and wires. They check the arguments; the modelling works on shapes.
#include "faceMoves.h"
#include "geOcct.h"
#include "kelEdit.h"

#include "../blend/filletForm.h"
#include "../blend/reblend.h"
#include "../guarded.h"
#include "../offset/offsets.h"
#include "../offset/wireOffsets.h"
#include "../rebuild/removal.h"
#include "../rebuild/toolVolume.h"
#include "../restorable.h"
#include "../shape/edgeSides.h"
#include "../tree/attribs.h"
#include "../tree/topology.h"
#include "../workpiece.h"

#include <cmath>

using namespace kel;

namespace VxModeler::VxApp {

namespace {

// Both moveAll and offsetFaces hand this to editParts, which reports it only when the modelling
// gives no reason of its own.
constexpr const char* kAroundStay = "the faces around cannot follow this move";

// One coordinate that is NaN or infinite makes the whole vector unusable. Callers pair this with
// isZeroLength for vectors that become a gp_Dir, because gp_Dir cannot be built from a zero
// vector.
bool isFinite(const VxGeVector3d& v)
{
  return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}
bool isFinite(const VxGePoint3d& p)
{
  return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
}

// Runs an edit on the body to which the entities belong, and commits the result. `why` is reported if the edit fails
// without a reason that a user understands.
template<class Entity>
ES editParts(const char* operation, Entity* const* entities, size_t count, const char* why, const Work& edit)
{
  // Entities that do not share one body end the edit here, before anything is modelled or
  // committed.
  Body* body = commonBody(entities, count);
  if (!body)
    return Velt::InvalidInput;
  // Read this from the inside out: runInOwnPose gives the edit a Workpiece with the body and its
  // parts, withReason adds `why` to a failure that has no reason, and commit takes the outcome to
  // the body. The parts keep the order of `entities`, on which moveAll relies.
  return commit(
    *body,
    withReason(guarded(operation, [&] { return runInOwnPose(shapeOf(*body), shapesOf(entities, count), edit); }), why));
}

// Moves each entity by its matrix. Fails if a matrix does not preserve angles, because a stretched face would no longer
// fit its neighbours.
ES moveAll(const char* operation, const std::vector<ENTITY*>& entities,
           const std::vector<const VxGeMatrix3d*>& matrices, const MoveOptions& options)
{
  return editParts(operation, entities.data(), entities.size(), kAroundStay, [&](const Workpiece& piece) {
    std::vector<Move> moves;
    for (const VxGeMatrix3d* matrix : matrices)
    {
      gp_Trsf motion;
      // This failure carries its own reason, so the general one from kAroundStay does not replace
      // it.
      if (!toGp(*matrix, motion))
        return failure("the matrix does more than move, turn, mirror and scale evenly");
      // The number of moves made so far is the index of the current entity: with three matrices it
      // reads parts 0, 1 and 2. So `entities` and `matrices` must have the same length and order.
      // The motion is converted too, as the piece lies in its own pose.
      moves.push_back({piece.parts[moves.size()], piece.motion(motion)});
    }
    MoveOptions there = options;
    // The remembered dividing edges belong to the body as it is stored, while moveEntities sees
    // the shapes of the piece, so they are mapped first. Any entity leads to the right body, since
    // editParts has already found that they share one.
    if (options.mayDivideFaces)
      there.divisions = piece.images(faceDivisions(*bodyOf(entities[0])));
    return moveEntities(piece.body, moves, there);
  });
}

}   // namespace

// --- bodies and their faces ---

ES offsetBody(BODY* entity, double distance)
{
  Body* body = asBody(entity);
  if (!body)
    return Velt::InvalidInput;
  // The prefix `kel::` is needed here and in the functions below: without it the name would find
  // the exported function itself, which hides the modelling one.
  return commit(*body, guardedEdit("offsetBody", shapeOf(*body), [&] {
    return withReason(kel::offsetBody(shapeOf(*body), distance), "the body has no shape at this distance");
  }));
}

ES offsetFaces(FACE* const* faces, size_t count, double distance, bool, bool)
{
  return editParts("offsetFaces", faces, count, kAroundStay, [&](const Workpiece& piece) {
    // The distance must be converted like the shapes, or it would be measured in the wrong scale.
    return kel::offsetFaces(piece.body, piece.parts, piece.length(distance));
  });
}

ES moveFaces(FACE* const* faces, size_t count, const VxGeMatrix3d& matrix, bool)
{
  // Each face gets a pointer to the same matrix, so all move as one. The default options apply:
  // faces are not divided, but the topology may change.
  return moveAll("moveFaces", {faces, faces + count}, std::vector<const VxGeMatrix3d*>(count, &matrix), {});
}

ES taperFaces(FACE* const* faces, size_t count, const VxGeVector3d& draft, const VxGePoint3d& base, double angle, bool,
              Anno::PointerTrackerFaceTaper*)
{
  if (!isFinite(draft) || !isFinite(base) || draft.isZeroLength())
    return Velt::InvalidInput;
  return editParts("taperFaces", faces, count, "the faces around cannot follow a taper by this angle",
                   [&](const Workpiece& piece) {
                     // The axis goes through `base` along `draft` and is brought into the pose of
                     // the piece. The angle is passed on as it is.
                     return kel::taperFaces(piece.body, piece.parts, piece.axis({toGp(base), toGp(draft)}), angle);
                   });
}

ES removeFaces(FACE* const* faces, size_t count, bool, bool)
{
  return editParts("removeFaces", faces, count, "the faces around cannot close the gap", [](const Workpiece& piece) {
    // This is tried first, within its own guard, so that its failure does not end the edit. Plain
    // removal then starts from the same unchanged piece, and if that fails too, its reason is the
    // one reported.
    const Outcome below = guarded("below others", [&] { return removeFilletsBelowOthers(piece.body, piece.parts); });
    return below.status == Velt::Ok ? below : kel::removeFaces(piece.body, piece.parts);
  });
}

ES shellBody(BODY* entity, FACE* const* openFaces, size_t count, double thickness)
{
  Body* body = asBody(entity);
  // Without open faces the check for a common body is skipped, and the shell is made with an empty
  // list. Faces of another body are refused.
  if (!body || (count && commonBody(openFaces, count) != body))
    return Velt::InvalidInput;
  return commit(*body, guardedEdit("shellBody", shapeOf(*body), [&] {
    return withReason(kel::shellBody(shapeOf(*body), shapesOf(openFaces, count), thickness),
                      "walls of this thickness do not fit the body");
  }));
}

ES mergeSweptVolume(BODY*& entity, FACE* face, BODY*& volume, bool remove)
{
  Body *body = asBody(entity), *swept = asBody(volume);
  // The volume is consumed at the end, so it must not be the body itself. The face is optional,
  // but if there is one it must belong to the body.
  if (!body || !swept || body == swept || (asFace(face) && bodyOf(face) != body))
    return Velt::InvalidInput;
  const TopoDS_Shape source = shapeOf(face);
  // The faces of the drawn volume are sorted here: one marked as end cap 2 becomes `end`, and the
  // others go to `rest` with their origins, by which the merge can tell what they were made from.
  ToolVolume drawn{shapeOf(*swept), {}, {}};
  for (const Face* part : swept->faces)
  {
    const KelAttribs& attribs = attribsOf(*part);
    if (attribs.endCap == 2)
      drawn.end = part->shape;
    else
    {
      // A face without a recorded origin gets the ordinal role and its index in the drawn volume,
      // so that it can still be told from its neighbours.
      const Origin origin = attribs.origin.value_or(Origin{uint32_t(Role::ordinal), KelAccess::index(*part), 0, {}});
      drawn.rest.push_back({part->shape, Role(origin.role), origin.index, origin.part, {}});
      if (!source.IsNull())
        drawn.rest.back().sources = {source};
    }
  }
  // `drawn` holds shapes as they are stored, but the merge works in the pose of the piece, so each
  // face and source is replaced by its image in a copy. Part 0 is the drawn solid, the only part
  // passed to runInOwnPose.
  const auto merge = [&](const Workpiece& piece) {
    ToolVolume there{piece.parts[0], piece.image(drawn.end), drawn.rest};
    for (Made& made : there.rest)
    {
      made.what = piece.image(made.what);
      for (TopoDS_Shape& face : made.sources)
        face = piece.image(face);
    }
    return mergeVolume(piece.body, piece.image(source), there, remove);
  };
  const ES status = commit(
    *body, withReason(guarded("mergeSweptVolume", [&] { return runInOwnPose(shapeOf(*body), {drawn.solid}, merge); }),
                      remove ? "what is drawn cannot be taken away from the body"
                             : "what is drawn cannot be added to the body"));
  // Nothing is consumed before the commit has succeeded, so after a failure the caller still has
  // both bodies.
  if (status != Velt::Ok)
    return status;
  consume(volume);
  // Taking away a volume that covers the whole body leaves no faces, and then the body goes as
  // well.
  if (body->faces.empty())
    consume(entity);
  return Velt::Ok;
}

ES tweakBodySubentities(const VxDbKel::BodySubentityTweakData* records, int count, int option, bool)
{
  constexpr int kTriangles = 2;
  std::vector<ENTITY*> entities;
  std::vector<const VxGeMatrix3d*> matrices;
  MoveOptions options{option == kTriangles, true};
  for (int i = 0; records && i < count; ++i)
  {
    entities.push_back(records[i].entity);
    matrices.push_back(&records[i].transform);
    // One record without the flag forbids it for the whole edit: true, false, true ends as false.
    options.mayChangeTopology &= records[i].flag;
    if (!asFace(records[i].entity) && !asEdge(records[i].entity) && !asVertex(records[i].entity))
      return Velt::InvalidInput;
  }
  return moveAll("tweakBodySubentities", entities, matrices, options);
}

int isTweakableEntity(const ENTITY* entity)
{
  const Body* body = bodyOf(entity);
  if (!body || (!asFace(entity) && !asEdge(entity) && !asVertex(entity)))
    return 1;
  // The result is inverted: 0 means that the entity can be tweaked, 1 that it cannot. A test that
  // breaks down counts as false and so gives 1.
  return guarded("isTweakableEntity", false, [&] { return isMovable(shapeOf(*body), shapeOf(entity)); }) ? 0 : 1;
}

// --- wires ---

ES offsetFaceEdges(FACE* face, double distance, GapClosureType gap, ENTITY*& wire)
{
  wire = nullptr;
  const Face* own = asFace(face);
  if (!own)
    return Velt::InvalidInput;
  // create needs a BODY pointer to fill, and `wire` is an ENTITY pointer, so the result passes
  // through a local.
  BODY* made = nullptr;
  const ES status =
    create(made, guarded("offsetFaceEdges", [&] { return offsetBorders(own->shape, distance, GapClosure(gap)); }),
           {bodyOf(face)});
  wire = made;
  return status;
}

ES offsetWireBody(BODY* wire, double distance, const VxGeVector3d& normal, ENTITY*& result)
{
  result = nullptr;
  const Body* body = asBody(wire);
  // A body with faces is not a wire and is refused.
  if (!body || !body->faces.empty() || !isFinite(normal) || normal.isZeroLength())
    return Velt::InvalidInput;
  BODY* made = nullptr;
  const ES status =
    create(made, guarded("offsetWireBody", [&] { return offsetWires(shapeOf(*body), gp_Dir(toGp(normal)), distance); }),
           {body});
  result = made;
  return status;
}

// --- sheets ---

ES thickenSheet(BODY*& sheet, double thickness, bool)
{
  Body* body = asBody(sheet);
  if (!body)
    return Velt::InvalidInput;
  // The sheet itself is changed, unlike in offsetSheet, which leaves its input alone and creates a
  // new body.
  return commit(*body, guardedEdit("thickenSheet", shapeOf(*body), [&] {
    return withReason(kel::thickenSheet(shapeOf(*body), thickness), "the sheet cannot be made this thick");
  }));
}

ES offsetSheet(const BODY* sheet, double distance, BODY*& result, bool, Anno::PointerTrackerOffset*)
{
  result = nullptr;
  const Body* body = asBody(sheet);
  if (!body)
    return Velt::InvalidInput;
  return create(result, guarded("offsetSheet", [&] { return kel::offsetSheet(shapeOf(*body), distance); }), {body});
}

ES offsetSheets(const VxArray<BODY*>& sheets, double distance, VxArray<BODY*>& results, bool,
                Anno::PointerTrackerOffset*)
{
  results.removeAll();
  // One usable result is enough for success, and a failed sheet leaves a null at its index, so
  // results match sheets by position. If the second of three fails, the list is body, null, body
  // and the status is Ok. If none succeeds, the last failure is returned; an empty list is invalid
  // input.
  ES status = sheets.isEmpty() ? Velt::InvalidInput : Velt::Ok;
  bool any = false;
  for (int i = 0; i < sheets.length(); ++i)
  {
    BODY* result = nullptr;
    if (const ES own = offsetSheet(sheets[i], distance, result); own != Velt::Ok)
      status = own;
    any |= result != nullptr;
    results.append(result);
  }
  return any ? Velt::Ok : status;
}

ES getFilletFaceHandle(FACE* face, const VxGePoint3d& near, VxGePoint3d& handle, const VxGeVector3d& towards,
                       VxGeVector3d& direction)
{
  const Face* fillet = asFace(face);
  if (!fillet || !isFinite(near) || !isFinite(towards))
    return Velt::InvalidInput;
  const std::optional<FacePoint> place = guarded("getFilletFaceHandle", std::optional<FacePoint>(), [&] {
    return middleOfFillet(shapeOf(*bodyOf(face)), fillet->shape, toGp(near));
  });
  if (!place)
    return Velt::NotApplicable;
  handle = fromGp(place->point);
  direction = fromGp(place->normal);
  // The normal is turned to the side of `towards`: (0,0,1) with (0,0,-5) has the product -5 and
  // becomes (0,0,-1). A perpendicular `towards` leaves it as it is.
  if (direction.dotProduct(towards) < 0)
    direction = -direction;
  return Velt::Ok;
}

}   // namespace VxModeler::VxApp

namespace VxModeler::LOP {

bool BlendEdge::getEdgePointNormalData(EDGE* entity, FACE* base, VxGePoint3d& point, VxGeVector3d& first,
                                       VxGeVector3d& second)
{
  const Edge* edge = asEdge(entity);
  std::vector<const Face*> faces;
  for (size_t i = 0; edge && i < edge->uses.size(); ++i)
    if (const Loop* loop = edge->uses[i]->loop)
      faces.push_back(loop->face);
  // The edge must have exactly two uses in loops. The border of a sheet has one and is refused, as
  // is an edge where three faces meet. A null edge ends here too, since its list stays empty.
  if (faces.size() != 2 || (base && faces[0] != base && faces[1] != base))
    return false;
  // With a base given, `first` always describes the base and `second` the other face. Without one,
  // the order of the uses decides.
  if (base && faces[1] == base)
    std::swap(faces[0], faces[1]);

  using Sides = std::pair<std::optional<EdgeSide>, std::optional<EdgeSide>>;
  const Sides sides = guarded("getEdgePointNormalData", Sides(), [&] {
    return Sides(sideAt(faces[0]->shape, edge->shape), sideAt(faces[1]->shape, edge->shape));
  });
  if (!sides.first || !sides.second)
    return false;
  point = fromGp(sides.first->point);
  first = fromGp(sides.first->into);
  second = fromGp(sides.second->into);
  return true;
}

// Remembers the faces for doOffset, so it must come first. If they share no body, an earlier
// selection stays as it was.
bool OffsetReblend::start(FACE* const* faces, size_t count)
{
  if (!commonBody(faces, count))
    return false;
  m_faces.assign(faces, faces + count);
  return true;
}

// Each call edits the body at once through the exported offsetFaces, and stop does not take it
// back.
bool OffsetReblend::doOffset(double distance)
{
  return VxApp::offsetFaces(m_faces.data(), m_faces.size(), distance) == Velt::Ok;
}

bool OffsetReblend::stop(bool)
{
  // This is read before the list is cleared, so a second stop in a row returns false.
  const bool started = !m_faces.empty();
  m_faces.clear();
  return started;
}

}   // namespace VxModeler::LOP
