// Exported functions that clean, check and repair bodies, sew sheets, and make solids of sheets or meshes.
#include "faceLoops.h"
#include "geOcct.h"
#include "guarded.h"
#include "kelEdit.h"
#include "kelSolid.h"
#include "nearOrigin.h"
#include "primitives.h"
#include "relocation.h"
#include "sheets.h"
#include "stitch.h"
#include "tree/attribs.h"
#include "tree/pendingSewing.h"
#include "tree/rollback.h"
#include "tree/topology.h"
#include "workpiece.h"

#include "../join/cleaning.h"
#include "../join/pieceJoin.h"
#include "../shape/compare.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Shape.hxx>

namespace kel {
namespace {

// Makes one new body of several sheets, which stay with the caller.
Status sewBodies(BODY*& result, BODY* const* sheets, size_t count, bool solid)
{
  // Cleared first, so that the caller finds null after each early return.
  result = nullptr;
  std::vector<const Body*> sources;
  std::vector<TopoDS_Shape> shapes;
  for (size_t i = 0; i < count; ++i)
  {
    sources.push_back(asBody(sheets[i]));
    if (!sources[i])
      return Velt::InvalidInput;
    shapes.push_back(shapeOf(*sources[i]));
  }
  if (shapes.empty())
    return Velt::InvalidInput;
  return create(result,
                guarded("stitch",
                        [&] {
                          const TopoDS_Shape all = compoundOf(shapes);
                          // The gap that may be bridged grows with the size of all sheets
                          // together.
                          Outcome sewn = sew(all, kJoinGap * sizeOf(all));
                          if (!solid || sewn.status != Velt::Ok)
                            return sewn;
                          // Sewing and closing are two steps, and `then` joins them into one
                          // outcome. If sewing fails, its own failure is returned and no solid is
                          // tried.
                          Outcome closed = solidOf(sewn.shape);
                          return then(std::move(sewn), std::move(closed));
                        }),
                sources);
}

// Joins faces and edges that continue each other, but spares the edges and vertices in `keep`. Works at a size at which the engine
// can tell what coincides. Returns the very same body if there is nothing to join.
Outcome cleanedInGoodSize(const TopoDS_Shape& body, const TopTools_MapOfShape& keep)
{
  // Has to be found out inside the callback, where the result can be compared with the piece it
  // was made from. The body that comes back may be another shape even if nothing was joined.
  bool isChanged = false;
  Outcome cleaned = runAtGoodSize(body, {}, [&](const Workpiece& piece) {
    // `keep` has shapes of the original body, while the engine works on the piece, so their
    // counterparts there are looked up.
    const TopTools_MapOfShape staying = piece.images(keep);
    // First join faces that lines on the body have divided. Otherwise the engine may join some pieces of a round face in such a way
    // that the others no longer fit.
    Outcome result = joinFacesOnOneSurface(piece.body, staying);
    // If a line crossed the seam of a round face, the engine may lose a piece of the boundary along with it.
    if (Outcome rest = clean(result.shape, staying); hasClosedBorders(rest.shape))
      result = then(std::move(result), std::move(rest));
    isChanged = !result.shape.IsSame(piece.body);
    return result;
  });
  // Cleaning is optional: if it fails or leaves open borders, the body is returned as it was, and
  // the caller sees no failure.
  return isChanged && cleaned.status == Velt::Ok && hasClosedBorders(cleaned.shape) ? cleaned : sameEntities(body);
}

// Closes the gaps of a damaged body, corrects orientations, and moves edges onto their faces. Fails if the body is still not sound.
Outcome repaired(const TopoDS_Shape& body)
{
  // A sound body is not touched, so its entities stay the same.
  if (flawOf(body).empty())
    return sameEntities(body);
  Outcome copy = copied(body, true);   // the engine mends in place
  ShapeFix_Shape engine(copy.shape);
  engine.Perform();
  // The history of the engine tells what became of each face and edge of the copy. `then` puts it
  // behind the step from the body to the copy, so that the outcome leads from the original to the
  // mended shape.
  Outcome result = then(std::move(copy), sameEntities(bodyForm(engine.Shape()), engine.Context()->History()));

  // A solid whose faces are correct may still have tiny gaps, or be inside out.
  if (kindOf(body) == BodyKind::solid && !flawOf(result.shape).empty())
  {
    // The solid is taken apart into a sheet and closed anew. This is judged by the kind of the
    // original body, as the engine may have returned something else.
    Outcome solid = solidOf(sheetOf(result.shape).shape);
    result = then(std::move(result), std::move(solid));
  }
  return acceptIfSound(std::move(result));
}

}   // namespace
}   // namespace kel

using namespace kel;

namespace VxModeler {
namespace VxApp {

// Any entity stands for its whole body here. `entitiesToKeep` decides what must not be joined.
ES cleanEntity(ENTITY* entity)
{
  Body* body = bodyOf(entity);
  if (!body)
    return Velt::InvalidInput;
  return commit(*body, guarded("clean", [&] { return cleanedInGoodSize(shapeOf(*body), entitiesToKeep(*body)); }));
}

// Faces are removed first, in a step of their own. The edges and vertices are then handed to the
// cleaning in reverse, as the set of all those that must stay.
ES cleanBodyEntities(const VxArray<ENTITY*>& entities)
{
  Body* body = commonBody(entities.asArrayPtr(), size_t(entities.length()));
  if (!body)
    return Velt::InvalidInput;
  std::vector<FACE*> faces;
  for (ENTITY* entity : entities)
    if (Face* face = asFace(entity))
      faces.push_back(face);
  if (!faces.empty())
    if (const ES status = removeFaces(faces.data(), faces.size()); status != Velt::Ok)
      return status;

  // Edges can only be removed between faces of one surface, and vertices between edges of one curve.
  TopTools_MapOfShape needless;
  for (ENTITY* entity : entities)
    if (asEdge(entity) || asVertex(entity))
      needless.Add(shapeOf(entity));
  // With faces alone the work is done by now. With neither faces, edges nor vertices there was
  // nothing to remove.
  if (needless.IsEmpty())
    return faces.empty() ? Velt::InvalidInput : Velt::Ok;
  TopTools_MapOfShape keep;
  for (const Edge* edge : body->edges)
    if (!needless.Contains(edge->shape))
      keep.Add(edge->shape);
  // The end of a needless edge is not kept even if the caller didn't name it. Otherwise it would
  // remain as a needless vertex in the middle of a neighbouring edge.
  for (const Vertex* vertex : body->vertices)
    if (!needless.Contains(vertex->shape) &&
        std::none_of(vertex->edges.begin(), vertex->edges.end(),
                     [&](const Edge* edge) { return needless.Contains(edge->shape); }))
      keep.Add(vertex->shape);
  // Taken before the commit, which changes the body. Removing a vertex joins two edges into one,
  // so the count of edges falls for vertices as well, and an equal count means that nothing could
  // be removed.
  const size_t before = body->edges.size();
  const ES status = commit(*body, guarded("clean", [&] { return cleanedInGoodSize(shapeOf(*body), keep); }));
  return status == Velt::Ok && faces.empty() && body->edges.size() == before ? Velt::NotApplicable : status;
}

// The unnamed parameters have no effect. `body` is optional and takes part like one more sheet.
ES sculptWithSheets(BODY* body, bool, bool, double, const VxArray<void*>& sheets, const VxArray<int>&, BODY*& result)
{
  result = nullptr;
  std::vector<const Body*> sources;
  std::vector<TopoDS_Shape> shapes;
  // Each source is listed, but a shape is added only for one that is neither null nor there
  // already. So sheets A, B, A give three sources and two shapes, by which the test below finds
  // both errors at once.
  const auto add = [&](const Body* source) {
    if (std::find(sources.begin(), sources.end(), source) == sources.end() && source)
      shapes.push_back(shapeOf(*source));
    sources.push_back(source);
  };
  for (void* sheet : sheets)
    add(asBody(static_cast<BODY*>(sheet)));
  if (body)
    add(asBody(body));
  if (sources.empty() || shapes.size() < sources.size())
    return Velt::InvalidInput;
  // `runInCommonPose` takes one body and its partners separately. For enclosing a volume they are
  // all equal, so they are put together again.
  const auto enclose = [](const Workpiece& piece) {
    std::vector<TopoDS_Shape> all = piece.parts;
    all.push_back(piece.body);
    return enclosedVolume(all);
  };
  const std::vector<TopoDS_Shape> others(shapes.begin() + 1, shapes.end());
  const ES status =
    create(result, guarded("sculpt", [&] { return runInCommonPose(shapes.front(), others, enclose); }), sources);
  // No enclosed volume counts as `Ok` without a body, so the reason has to be reported here.
  if (status == Velt::Ok && !result)
    reportFailure(failure("the surfaces enclose no volume: some are missing, or gaps between them are too wide"));
  if (status == Velt::Ok)
    for (void* sheet : sheets)
      deleteBody(asBody(static_cast<BODY*>(sheet)));
  return status;
}

// Each entry of `faceStarts` points into `faceList` at a number of corners, which is followed by
// the indices of these corners. A list 3, 0, 1, 2, 3, 0, 2, 3 with starts 0 and 4 holds two
// triangles. On success `faces` has an entry for each polygon and `vertices` one for each point,
// in the order of the mesh.
ES bodyFromMesh(const IndexMesh& mesh, BODY*& body, VxArray<FACE*>& faces, VxArray<VERTEX*>* vertices)
{
  body = nullptr;
  faces.removeAll();
  if (vertices)
    vertices->removeAll();

  Polyhedron polyhedron;
  for (const VxGePoint3d& point : mesh.points)
  {
    // One infinite or undefined coordinate makes the sum so too; opposite infinities add up to
    // NaN.
    if (!std::isfinite(point.x + point.y + point.z))
      return Velt::InvalidInput;
    polyhedron.points.push_back(toGp(point));
  }
  const int size = int(mesh.faceList.length()), points = int(mesh.points.length());
  for (int start : mesh.faceStarts)
  {
    // Written as a subtraction, since `start` plus a huge count could overflow. In a list of 4
    // numbers that starts with 3, exactly 3 are left, which is just enough.
    if (start < 0 || start >= size || mesh.faceList[start] < 3 || mesh.faceList[start] > size - start - 1)
      return Velt::InvalidInput;
    std::vector<int>& corners = polyhedron.faces.emplace_back();
    for (int i = 1; i <= mesh.faceList[start]; ++i)
    {
      corners.push_back(mesh.faceList[start + i]);
      if (corners.back() < 0 || corners.back() >= points)
        return Velt::InvalidInput;
    }
  }
  if (polyhedron.faces.empty())
    return Velt::InvalidInput;

  // Declared outside the callback, because the lists for the caller are filled from it after the
  // body exists.
  PolyhedronShapes shapes;
  const ES status = create(body, guarded("body from mesh", [&] {
                             shapes = shapesOf(polyhedron);
                             Outcome result;
                             std::vector<TopoDS_Shape> all;
                             for (size_t i = 0; i < shapes.faces.size(); ++i)
                               if (!shapes.faces[i].IsNull())
                               {
                                 all.push_back(shapes.faces[i]);
                                 // The index is that of the polygon in the mesh, so skipped
                                 // polygons leave gaps in the numbering.
                                 result.made.push_back({shapes.faces[i], Role::ordinal, uint32_t(i), 0, {}});
                               }
                             result.shape = bodyForm(compoundOf(all));
                             return acceptIfSound(std::move(result));
                           }));
  if (status != Velt::Ok)
    return status;
  // `create` can return `Ok` without a body, and the lines below need one.
  if (!body)
    return Velt::InvalidInput;

  const Body& made = *asBody(body);
  // Counts faces of the body, while the loop counts polygons; a polygon without area gets null and
  // doesn't advance it. This relies on the body listing its faces in the order in which they went
  // into the compound.
  size_t next = 0;
  for (const TopoDS_Face& face : shapes.faces)
    faces.append(face.IsNull() ? nullptr : made.faces[next++]);
  if (vertices)
  {
    // Vertices are looked up by shape rather than by position. The hasher ignores orientation,
    // which may differ between a vertex as it was made and as the body has it.
    NCollection_DataMap<TopoDS_Shape, Vertex*, TopTools_ShapeMapHasher> places;
    for (Vertex* vertex : made.vertices)
      places.Bind(vertex->shape, vertex);
    for (const TopoDS_Vertex& vertex : shapes.vertices)
      vertices->append(vertex.IsNull() ? nullptr : places.Find(vertex));
  }
  return Velt::Ok;
}

ES boolStitch(BODY*& blank, BODY*& tool)
{
  Body* patch = asBody(tool);
  if (!blank || KelAccess::kind(*blank) != KelAccess::kBody || !patch || blank == patch)
    return Velt::InvalidInput;
  // While no rollback is open, the stitching is only noted for later. The caller's pointer to the
  // tool is cleared nevertheless, as after stitching at once, but on a failure it stays.
  if (!isRollbackOpen())
  {
    const ES status = stitchLater(blank, *patch);
    if (status == Velt::Ok)
      tool = nullptr;
    return status;
  }
  Body* body = asBody(blank);
  const ES status = commit(*body, guarded("stitch", [&] { return stitch(shapeOf(*body), shapeOf(*patch)); }), {patch});
  if (status == Velt::Ok)
    consume(tool);
  return status;
}

ES stitchSurfaces(BODY*& result, BODY* const* sheets, size_t count, bool)
{
  return sewBodies(result, sheets, count, false);
}

ES stitchToSolid(BODY*& result, BODY* const* sheets, size_t count, bool)
{
  return sewBodies(result, sheets, count, true);
}

bool areIdenticalBodies(const BODY* a, const BODY* b)
{
  const Body *one = asBody(a), *other = asBody(b);
  // The same body needs no comparison. Null equals nothing, not even null, and a comparison that
  // fails counts as different.
  return one && other &&
         (one == other || guarded("compare", false, [&] { return haveSameGeometry(shapeOf(*one), shapeOf(*other)); }));
}

}   // namespace VxApp

bool Topo::convertSheetToSolid(BODY* sheet)
{
  Body* body = asBody(sheet);
  if (!body || body->faces.empty())
    return false;
  // A body that is solid already counts as success and isn't changed.
  if (kindOf(shapeOf(*body)) == BodyKind::solid)
    return true;
  return commit(*body, guarded("sheet to solid", [&] { return solidOf(shapeOf(*body)); })) == Velt::Ok;
}

bool Topo::convertToDoubleSidedSheet(BODY* solid)
{
  Body* body = asBody(solid);
  if (!body || body->faces.empty())
    return false;
  // A single solid lump is enough to convert the body; without one it is a sheet already.
  if (std::none_of(body->lumps.begin(), body->lumps.end(), [](const Lump* lump) { return lump->solid; }))
    return true;
  return commit(*body, guarded("solid to sheet", [&] { return sheetOf(shapeOf(*body)); })) == Velt::Ok;
}

namespace Repair {

// Levels from 70 on also look for places where the shape crosses itself, but only if it has no
// other flaw. An entity without a shape is not sound.
bool checkEntity(const ENTITY* entity, int level)
{
  constexpr int kAlsoCrossings = 70;
  const TopoDS_Shape shape = shapeOf(entity);
  return !shape.IsNull() && guarded("check", false, [&] {
    // This is checked at the body's own size, because gaps are different at another one.
    bool isSound = false;
    runNearOrigin({shape}, [&](const std::vector<TopoDS_Shape>& placed) {
      isSound = flawOf(placed[0]).empty();
      // Both runs expect an outcome, but a check makes none. The failure ends them without a
      // shape, and the verdict gets out through `isSound`.
      return failure("nothing is made");
    });
    if (isSound && level >= kAlsoCrossings)
      runAtGoodSize(shape, {}, [&](const Workpiece& piece) {
        isSound = !crossesItself(piece.body, kBlendMargin);
        return failure("nothing is made");
      });
    return isSound;
  });
}

Status repairBody(BODY* body)
{
  Body* damaged = asBody(body);
  return damaged ? commit(*damaged, guarded("repair", [&] { return repaired(shapeOf(*damaged)); }))
                 : Velt::InvalidInput;
}

Status orientFaces(BODY* body)
{
  Body* sheet = asBody(body);
  if (!sheet)
    return Velt::InvalidInput;
  if (kindOf(shapeOf(*sheet)) != BodyKind::sheet)
    return Velt::Ok;   // faces of solids are oriented outwards already
  // The qualified name is needed, as the plain one would find this function itself.
  return commit(*sheet, guarded("orient faces", [&] { return kel::orientFaces(shapeOf(*sheet)); }));
}

Status setEdgeMergeableMarkers(const VxArray<EDGE*>& edges, bool mergeable)
{
  // All edges are tested before the first is changed, so an invalid one leaves the others as they
  // were.
  for (const EDGE* edge : edges)
    if (!asEdge(edge))
      return Velt::InvalidInput;
  // Edges that have the wanted value already are skipped, so no change is recorded for them.
  for (EDGE* edge : edges)
    if (attribsOf(*edge).mergeable != mergeable)
      changeAttribs(*edge, [=](KelAttribs& attribs) { attribs.mergeable = mergeable; });
  return Velt::Ok;
}

}   // namespace Repair
}   // namespace VxModeler
