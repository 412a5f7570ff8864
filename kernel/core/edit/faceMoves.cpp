#include "faceMoves.h"

#include "partedLoops.h"
#include "relocation.h"

#include "../blend/filletForm.h"
#include "../blend/reblend.h"
#include "../boolean/cuts.h"
#include "../guarded.h"
#include "../join/cleaning.h"
#include "../join/flatJoin.h"
#include "../offset/faceOffsets.h"
#include "../planar.h"
#include "../rebuild/collisions.h"
#include "../rebuild/featureEdits.h"
#include "../rebuild/lengths.h"
#include "../rebuild/noses.h"
#include "../rebuild/offsetSurface.h"
#include "../rebuild/partsOfPlane.h"
#include "../rebuild/reshape.h"
#include "../rebuild/resurface.h"
#include "../rebuild/toolVolume.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/faceReach.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_IntSS.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

namespace kel {

namespace {

// --- the ways ---

Outcome carried(const TopoDS_Shape& body, const std::vector<Move>& moves, bool mayDivideFaces)
{
  Reshape reshape(body);
  for (const Move& move : moves)
    reshape.carry(move.entity, move.motion);
  return reshape.build(mayDivideFaces);
}

// Returns the edges at which another face continues this one in its plane, as where an outline was drawn within a face.
Shapes edgesWithinPlane(const FacesAtEdges& faces, const TopoDS_Shape& face)
{
  Shapes edges;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (const TopoDS_Face across = faceAcross(faces, TopoDS::Edge(edge), face);
        !across.IsNull() && areFlush(TopoDS::Face(face), across, TopoDS::Edge(edge)))
      edges.push_back(edge);
  return edges;
}

// Joins the parts of divided faces that a move has brought into one plane again. `divisions` are the edges with which earlier moves
// have divided faces. Enters those that this move has added in `Outcome::made`.
Outcome joinedWhereFlat(const TopoDS_Shape& body, Outcome moved, const TopTools_MapOfShape& divisions)
{
  const Shapes edges = entitiesOf(body, TopAbs_EDGE);
  const TopTools_MapOfShape old = mapOf(heirsOfAll(moved.history, edges)),
                            dividing = mapOf(heirsOfAll(moved.history, commonShapes(divisions, edges)));
  TopTools_MapOfShape keep = mapOf(entitiesOf(moved.shape, TopAbs_VERTEX));   // no vertex was added to divide a face
  bool areWhole = true;
  for (const EdgeWithFaces& now : edgesBetween(facesAtEdges(moved.shape)))
  {
    const bool isNew = !old.Contains(now.edge);
    if (isNew)
      moved.made.push_back({now.edge, Role::ordinal, 0, 0, {}, 0, true});
    if ((isNew || dividing.Contains(now.edge)) && areFlush(now.one, now.other, now.edge))
      areWhole = false;
    else
      keep.Add(now.edge);
  }
  if (areWhole)
    return moved;
  Outcome joined = clean(moved.shape, keep);
  return joined.status == Velt::Ok ? then(std::move(moved), std::move(joined)) : moved;
}

// True if the face across the edge is perpendicular to this one or continues it in its plane. If it extends to the side to which
// this face is pushed, it must stay perpendicular over the whole distance.
bool isUpright(const TopoDS_Face& across, const TopoDS_Edge& edge, const TopoDS_Shape& face, const gp_Dir& normal,
               double distance)
{
  const auto leans = [&](const gp_Dir& wall) { return std::abs(wall.Dot(normal)) > kParallel; };
  if (areFlush(TopoDS::Face(face), across, edge))
    return true;
  for (double share : {0.1, 0.5, 0.9})
  {
    const auto side = sideAt(across, edge, share);
    if (!side || leans(side->normal))
      return false;
    const bool isOnTheWay = side->into.Dot(normal) * distance > 0;
    for (double part : {0.5, 1.0})
      if (const std::optional<gp_Dir> there =
            isOnTheWay ? normalAt(across, side->point.Translated(gp_Vec(normal) * distance * part)) : std::nullopt;
          there && leans(*there))
        return false;
  }
  return true;
}

bool isBetweenUprights(const FacesAtEdges& faces, const TopoDS_Shape& face, const gp_Dir& normal, double distance)
{
  const Shapes edges = entitiesOf(face, TopAbs_EDGE);
  return std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
    const TopoDS_Face across = faceAcross(faces, TopoDS::Edge(edge), face);
    return !across.IsNull() && isUpright(across, TopoDS::Edge(edge), face, normal, distance);
  });
}

// Returns what is left of the faces from which a push has taken a part away.
TopTools_MapOfShape cutFaces(const TopoDS_Shape& body, const Outcome& pushed)
{
  const TopTools_MapOfShape now = mapOf(entitiesOf(pushed.shape, TopAbs_FACE));
  TopTools_MapOfShape cut;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!now.Contains(face))
      if (const Shapes left = heirsAmong(now, pushed.history, face);
          areaOf(compoundOf(left)) < (1 - kSameShare) * areaOf(face))
        for (const TopoDS_Shape& part : left)
          cut.Add(part);
  return cut;
}

// Returns what is left of the body after a plane face was pushed in, without bosses that the face has passed completely and that
// stood on nothing but the removed material. A part stays if it is larger than the removed volume or than the rest. It also stays
// if the face was drawn within a plane, and the part ends in the same far side of the body as the removed material: there the face
// was pushed through the body.
TopoDS_Shape withoutBossesPassed(const Outcome& pushed, const TopoDS_Shape& body, const TopoDS_Shape& face,
                                 double distance)
{
  const TopoDS_Shape& left = pushed.shape;
  Shapes parts = partsOf(left);
  if (parts.size() == 1)
    return left;
  const TopTools_MapOfShape old = mapOf(entitiesOf(body, TopAbs_FACE)),
                            cut = edgesWithinPlane(facesAtEdges(body), face).empty() ? TopTools_MapOfShape()
                                                                                     : cutFaces(body, pushed);
  const gp_Pln plane = *planeOf(TopoDS::Face(face));
  const gp_Dir out = plane.Axis().Direction();
  const double start = plane.Location().XYZ().Dot(out.XYZ());
  const auto isFarSide = [&](const TopoDS_Shape& side) {
    const std::optional<gp_Pln> own = cut.Contains(side) ? planeOf(TopoDS::Face(side)) : std::nullopt;
    return own && own->Axis().Direction().IsOpposite(out, kParallel);
  };
  const auto isPassed = [&](const TopoDS_Shape& part) {
    const Shapes faces = entitiesOf(part, TopAbs_FACE);
    return !old.Contains(mapOf(faces)) && std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& side) {
      const FaceReach::Range reach = FaceReach(TopoDS::Face(side)).extentAlong(out);
      return reach.low > start + distance - kJoinGap && reach.high < start + kJoinGap && !isFarSide(side);
    });
  };
  const auto passed = std::stable_partition(parts.begin(), parts.end(), std::not_fn(isPassed));
  if (passed == parts.end())
    return left;
  const TopoDS_Shape rest = bodyForm(compoundOf({parts.begin(), passed}));
  const double most = std::min(-volumeChange(body, left), volumeOf(rest));
  return volumeOf(compoundOf({passed, parts.end()})) < most ? rest : left;
}

// True if a new face and its neighbour leave their common edge in the same direction, like the sides of a blade. This happens
// beside a fillet if the face has been pushed past the wall that ends in the fillet. Walls may touch along the direction of the
// push, as where a post is as wide as its plate. Only for faces that are pushed in: a face that is pulled out may leave such a
// groove.
bool leavesBlades(const Outcome& pushed, const TopoDS_Shape& body, const gp_Dir& direction)
{
  const TopTools_MapOfShape old = mapOf(heirsOfAll(pushed.history, entitiesOf(body, TopAbs_FACE)));
  const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(pushed.shape));
  return std::any_of(edges.begin(), edges.end(), [&](const EdgeWithFaces& at) {
    if (old.Contains(at.one) && old.Contains(at.other))
      return false;
    const auto one = sideAt(at.one, at.edge), other = sideAt(at.other, at.edge);
    return one && other && one->into.IsEqual(other->into, kSmoothAngle) && !one->into.IsNormal(direction, kSmoothAngle);
  });
}

// True if a face may be gone after a push because it was drawn within a plane: it may go right through the body and divide it, or
// reach the next wall. It must not take away a part with all of its sides, because that may be another body that was united with
// this one.
bool mayVanish(const TopoDS_Shape& face, const TopoDS_Shape& body, const Outcome& pushed, double distance)
{
  const Shapes drawn = edgesWithinPlane(facesAtEdges(body), face);
  return drawn.size() == entitiesOf(face, TopAbs_EDGE).size() ||
         (!drawn.empty() && (distance > 0 || !cutFaces(body, pushed).IsEmpty()));
}

Outcome pushedTo(const TopoDS_Shape& body, const TopoDS_Shape& face, const ToolVolume& volume, double distance)
{
  Outcome result = mergeVolume(body, face, volume, distance < 0);
  if (result.status != Velt::Ok)
    return result;
  if (const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face)); plane && distance < 0)
  {
    result.shape = withoutBossesPassed(result, body, face, distance);
    if (leavesBlades(result, body, plane->Axis().Direction()))
      return failure("a fillet beside the face has no room");
  }
  const bool isLeft = !heirsAmong(mapOf(entitiesOf(result.shape, TopAbs_FACE)), result.history, face).empty();
  return isLeft || mayVanish(face, body, result, distance) ? result : failure("the face would leave the body");
}

// Adds the volume that the face sweeps over to the solid, or removes it.
Outcome pushed(const TopoDS_Shape& body, const TopoDS_Shape& face, const gp_Dir& normal, double distance)
{
  // Sweep a copy of the face, because the sweep writes into its edges.
  BRepPrimAPI_MakePrism prism(face, gp_Vec(normal) * distance, true);
  ToolVolume volume{prism.Shape(), prism.LastShape(), {}};
  if (volumeOf(volume.solid) < 0)
    volume.solid.Reverse();
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    for (const TopoDS_Shape& side : prism.Generated(edge))
      volume.rest.push_back({side, Role::side, 0, 0, {edge}});
  return pushedTo(body, face, volume, distance);
}

// Does the same for a plane face among inclined ones: the volume lies between the old and the new plane, and inside the planes of
// all faces around. Vertices where more than three faces meet can become edges.
Outcome pushedBetween(const TopoDS_Shape& body, const TopoDS_Shape& face, double distance)
{
  const std::optional<FacePoint> middle = innerPoint(TopoDS::Face(face));
  if (!middle)
    return failure("the face is too thin");
  const double reach = 2 * sizeOf(body) + 10 * std::abs(distance);
  const TopoDS_Face wide = BRepBuilderAPI_MakeFace(gp_Pln(middle->point, middle->normal), -reach, reach, -reach, reach);
  BRepPrimAPI_MakePrism prism(wide, gp_Vec(middle->normal) * distance);
  Outcome slab;
  slab.shape = prism.Shape();
  if (volumeOf(slab.shape) < 0)
    slab.shape.Reverse();
  const auto leftOf = [&](const TopoDS_Shape& side) {
    return heirsAmong(mapOf(entitiesOf(slab.shape, TopAbs_FACE)), slab.history, side);
  };
  const auto facesAt = facesAtVertices(body);
  TopTools_MapOfShape known;
  known.Add(face);
  for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
    for (const TopoDS_Shape& beside : facesAt.FindFromKey(vertex))
    {
      if (!known.Add(beside))
        continue;
      const std::optional<gp_Pln> side = planeOf(TopoDS::Face(beside));
      if (!side)
        return failure("a bent face around cannot follow");
      // The face lies behind the planes of faces that it meets at a convex edge, and in front of the others.
      const gp_Dir out = side->Axis().Direction();
      const bool behind = gp_Vec(side->Location(), middle->point).Dot(out) < 0;
      Halves halves = cutByPlane(slab.shape, gp_Pln(side->Location(), behind ? out.Reversed() : out));
      if (halves.front.status != Velt::Ok)
        return halves.front;
      slab = then(std::move(slab), std::move(halves.front));
    }
  // If the face is not convex, planes at its reflex vertices have cut away a part of it.
  if (const double area = areaOf(face); std::abs(areaOf(compoundOf(leftOf(wide))) - area) > kDistanceShare * area)
    return internalFailure("the face is not convex");
  for (const TopoDS_Shape& edge : entitiesOf(wide, TopAbs_EDGE))
    for (const TopoDS_Shape& side : prism.Generated(edge))
      if (!leftOf(side).empty())
        return failure("the faces around would no longer meet");
  const Shapes end = leftOf(prism.LastShape());
  return end.empty() ? failure("the face would vanish") : pushedTo(body, face, {slab.shape, end.back(), {}}, distance);
}

// Returns the faces at the edges of this plane face. Empty if one of them continues it smoothly or meets it at a concave edge. The
// angle between the two may be zero, as where a groove is tangent to a wall. A ball or rod that is sunk in the face does no harm if
// the face is pushed in past all of it.
Shapes sidesOf(const TopoDS_Shape& body, const TopoDS_Shape& face, double distance)
{
  const gp_Pln plane = *planeOf(TopoDS::Face(face));
  const gp_Dir normal = plane.Axis().Direction();
  const FacesAtEdges facesAt = facesAtEdges(body);
  Shapes around, standing;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Face across = faceAcross(facesAt, TopoDS::Edge(edge), face);
    const auto side = across.IsNull() ? std::nullopt : sideAt(across, TopoDS::Edge(edge));
    if (!side || meetSmoothly(TopoDS::Face(face), across, TopoDS::Edge(edge)))
      return {};
    (side->into.Dot(normal) > kParallel ? standing : around).push_back(across);
  }
  const Handle(Geom_Plane) end = new Geom_Plane(plane.Translated(gp_Vec(normal) * (distance - kJoinGap)));
  const auto isClear = [&](const TopoDS_Shape& one) {
    return GeomAPI_IntSS(end, BRep_Tool::Surface(TopoDS::Face(one)), Precision::Confusion()).NbLines() == 0;
  };
  // The plane of a rod's flat end always meets the new plane, so the faces beside it count.
  const auto isPassed = [&](const TopoDS_Shape& one) {
    const Shapes edges = entitiesOf(one, TopAbs_EDGE);
    return isClear(one) || std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
             const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), one);
             return next.IsSame(face) || contains(around, next) || (!next.IsNull() && isClear(next));
           });
  };
  if (!standing.empty() && (distance > 0 || !std::all_of(standing.begin(), standing.end(), isPassed)))
    return {};
  around.insert(around.end(), standing.begin(), standing.end());
  return around;
}

// Pulls a flat face out by a column over it whose sides continue the faces beside it. This also works for faces that are not
// convex, and if further faces touch the corners.
Outcome pushedAlongWalls(const TopoDS_Shape& body, const TopoDS_Shape& face, double distance)
{
  const Shapes edges = entitiesOf(face, TopAbs_EDGE), around = sidesOf(body, face, distance);
  if (distance < 0 || around.empty())
    return internalFailure("the face does not go out between others");
  const gp_Dir normal = planeOf(TopoDS::Face(face))->Axis().Direction();
  BRepPrimAPI_MakePrism prism(face, gp_Vec(normal) * distance, true);
  TopoDS_Shape upright = prism.Shape();
  if (volumeOf(upright) < 0)
    upright.Reverse();
  std::vector<NewSurface> leaning;
  for (size_t i = 0; i < edges.size(); ++i)
  {
    const TopoDS_Face& across = TopoDS::Face(around[i]);
    if (isUpright(across, TopoDS::Edge(edges[i]), face, normal, distance))
      continue;
    if (!planeOf(across))
      return failure("a bent face around cannot follow");
    const TopoDS_Face side = TopoDS::Face(orientedAsIn(upright, {prism.Generated(edges[i]).First()})[0]);
    leaning.push_back({side, flatSurface(side, *planeOf(across))});
  }
  const Outcome column = resurface(upright, leaning);
  if (column.status != Velt::Ok)
    return column;
  const Shapes end = heirsOf(column.history, prism.LastShape());
  return end.size() == 1 ? pushedTo(body, face, {column.shape, end[0], {}}, distance)
                         : failure("the face would vanish");
}

// Pushes a plane face in by a single cut at its new plane. This works if the part that is cut off has no other sides than the faces
// at the edges of this one, and plane faces that touch its vertices and stand out no farther.
Outcome cutBack(const TopoDS_Shape& body, const TopoDS_Shape& face, double distance)
{
  const std::optional<FacePoint> middle = innerPoint(TopoDS::Face(face));
  Shapes around = sidesOf(body, face, distance);
  if (distance > 0 || !middle || around.empty())
    return internalFailure("the face does not go back between others");
  const auto facesAt = facesAtVertices(body);
  const double farthest = middle->point.XYZ().Dot(middle->normal.XYZ()) + kJoinGap;
  for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
    for (const TopoDS_Shape& beside : facesAt.FindFromKey(vertex))
      if (planeOf(TopoDS::Face(beside)) && FaceReach(TopoDS::Face(beside)).extentAlong(middle->normal).high < farthest)
        around.push_back(beside);
  Halves halves = cutByPlane(body, {middle->point.Translated(gp_Vec(middle->normal) * distance), middle->normal});
  Outcome& left = halves.back;
  if (left.status != Velt::Ok)
    return left;
  // The cut may have made the face itself anew, with new edges between it and the walls that were cut.
  const Shapes whole = heirsOf(halves.front.history, face);
  Shapes cuts, old = heirsOfAll(halves.front.history, around);
  old.insert(old.end(), whole.begin(), whole.end());
  for (const Made& made : left.made)
    if (made.what.ShapeType() == TopAbs_FACE)
      cuts.push_back(made.what);
  for (const Made& made : halves.front.made)
    old.push_back(made.what);
  const Shapes off = entitiesOf(halves.front.shape, TopAbs_FACE);
  if (cuts.size() != 1 || whole.size() != 1 || !contains(off, whole[0]) ||
      std::abs(areaOf(whole[0]) - areaOf(face)) > kDistanceShare * areaOf(face) ||
      !std::all_of(off.begin(), off.end(), [&](const TopoDS_Shape& one) { return contains(old, one); }))
    return internalFailure("more than the face would go");

  const Handle(BRepTools_History) history = new BRepTools_History;
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
  {
    const TopTools_MapOfShape there = mapOf(entitiesOf(left.shape, kind));
    for (const TopoDS_Shape& before : entitiesOf(body, kind))
      for (const TopoDS_Shape& now : heirsOf(left.history, before))
        if (there.Contains(now) && !now.IsSame(before))
          history->AddModified(before, now);
  }
  history->AddModified(face, cuts[0]);
  left.history = history;
  left.made.clear();
  return left;
}

Outcome pushFaces(const TopoDS_Shape& body, const Shapes& faces, double distance, bool mayChangeTopology);

struct Push
{
  TopoDS_Shape face;
  double distance;
};

// With `mustStayWhole`, fails if a face has lost a part to another one before it is pushed itself.
Outcome pushedInOrder(const TopoDS_Shape& body, const std::vector<Push>& pushes, bool mustStayWhole)
{
  Outcome result;
  result.shape = body;
  const Shapes all = entitiesOf(body, TopAbs_FACE);
  for (const auto& [face, distance] : pushes)
  {
    const Shapes now = heirsOf(result.history, face);
    if (now.size() != 1)
      return internalFailure("another face would take this one away");
    if (contains(heirsOfAll(result.history, without(all, {face})), now[0]))
      return internalFailure("another face has become part of this one");
    if (mustStayWhole && areaOf(now[0]) < (1 - kSameShare) * areaOf(face))
      return internalFailure("another face has covered a part of this one");
    Outcome next =
      withSourcesIn(body, result, pushFaces(result.shape, orientedAsIn(result.shape, now), distance, true));
    result = then(std::move(result), std::move(next));
    if (result.status != Velt::Ok)
      break;
  }
  return result;
}

// Returns how far the first face is ahead of the other one. Nothing unless both are flat and move in the same direction.
std::optional<double> leadOf(const Push& one, const Push& other)
{
  const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(one.face)), behind = planeOf(TopoDS::Face(other.face));
  if (!plane || !behind)
    return std::nullopt;
  const gp_Dir way = one.distance < 0 ? -plane->Axis().Direction() : plane->Axis().Direction(),
               otherWay = other.distance < 0 ? -behind->Axis().Direction() : behind->Axis().Direction();
  if (!way.IsEqual(otherWay, kParallel))
    return std::nullopt;
  return gp_Vec(behind->Location(), plane->Location()).Dot(way);
}

// Pushes several faces one after the other, for cases where vertices or edges between them open. Of faces that move in the same
// direction the foremost goes first, so that none passes another. The order of the directions matters as well: a face that moves
// first may leave something behind that both together would not. So the directions follow the order of the faces within the body,
// and then the reverse order, whatever order the caller gave. The result with the fewest faces and edges is taken, and of equal
// ones the one that changes the volume most.
// If all faces are parallel, and all add material or all remove some, they may pass each other as long as none covers a part of
// another. Then the hindmost goes first the second time.
Outcome pushedInTurn(const TopoDS_Shape& body, const std::vector<Push>& pushes)
{
  const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(pushes[0].face));
  const bool mayPass =
    plane && std::all_of(pushes.begin(), pushes.end(), [&](const Push& push) {
      const std::optional<gp_Pln> own = planeOf(TopoDS::Face(push.face));
      return own && own->Axis().IsParallel(plane->Axis(), kParallel) && push.distance * pushes[0].distance > 0;
    });
  const Check sound = editCheck(body);
  const Shapes faces = entitiesOf(body, TopAbs_FACE);
  Outcome best;
  size_t fewest = 0;
  double largestChange = 0;
  for (const bool isFirst : {true, false})
  {
    std::vector<Push> order;
    for (const TopoDS_Shape& face : faces)
      for (const Push& push : pushes)
        if (push.face.IsSame(face))
        {
          auto place = std::find_if(order.begin(), order.end(),
                                    [&](const Push& other) { return leadOf(push, other).has_value(); });
          if (place == order.end() && !isFirst)
            place = order.begin();   // so that the directions are in reverse order
          for (; place != order.end(); ++place)
            if (const auto lead = leadOf(push, *place); !lead || (isFirst || !mayPass ? *lead : -*lead) > kSamePlace)
              break;
          order.insert(place, push);
        }
    Outcome result = guarded("one after the other", [&] { return sound(pushedInOrder(body, order, mayPass)); });
    const bool isDone = result.status == Velt::Ok;
    const size_t count =
      isDone ? entitiesOf(result.shape, TopAbs_FACE).size() + entitiesOf(result.shape, TopAbs_EDGE).size() : 0;
    const double change = isDone ? std::abs(volumeChange(body, result.shape)) : 0;
    if (isFirst ||
        (isDone && (best.status != Velt::Ok || count < fewest || (count == fewest && change > largestChange))))
    {
      best = std::move(result);
      fewest = count;
      largestChange = change;
    }
  }
  return best;
}

Outcome pushFaces(const TopoDS_Shape& body, const Shapes& faces, double distance, bool mayChangeTopology)
{
  const FacesAtEdges around = facesAtEdges(body);
  // Parts of a plane cannot leave it without new walls.
  mayChangeTopology = mayChangeTopology || std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
                        return !edgesWithinPlane(around, face).empty();
                      });
  std::vector<NewSurface> surfaces;
  bool upright = true, known = true, isFree = false;
  gp_Dir normal;
  for (const TopoDS_Shape& face : faces)
  {
    surfaces.push_back({face, offsetSurface(TopoDS::Face(face), distance)});
    if (surfaces.back().surface.IsNull())
    {
      surfaces.back().surface = offsetSpline(TopoDS::Face(face), distance);
      isFree = true;
    }
    known &= !surfaces.back().surface.IsNull();
    const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
    upright &= plane && isBetweenUprights(around, face, plane->Axis().Direction(), distance);
    if (upright)
      normal = plane->Axis().Direction();
  }
  const auto meetAgain = [&] {
    if (!known)
      return failure("a round face has no room at this distance");
    Outcome moved = resurface(body, surfaces);
    // A narrow part of a spline surface may have been offset past its own axis.
    const auto isPast = [&](const TopoDS_Shape& face) {
      return !keepsDistance(heirsOf(moved.history, face), {face}, distance);
    };
    if (moved.status == Velt::Ok && isFree && std::any_of(faces.begin(), faces.end(), isPast))
      return failure("faces would pass each other");
    return moved;
  };
  const auto push = [&] {
    return mayChangeTopology && upright && faces.size() == 1 ? pushed(body, faces[0], normal, distance)
                                                             : internalFailure("the faces around are not upright");
  };
  const auto pushAlone = [&](Outcome (&method)(const TopoDS_Shape&, const TopoDS_Shape&, double)) {
    return mayChangeTopology && faces.size() == 1 && planeOf(TopoDS::Face(faces[0])) && kindOf(body) == BodyKind::solid
             ? method(body, faces[0], distance)
             : internalFailure("not for this way");
  };
  std::vector<Way> ways = {{"surfaces moved", meetAgain},
                           {"swept volume", push},
                           {"volume between planes", [&] { return pushAlone(pushedBetween); }},
                           {"volume along walls", [&] { return pushAlone(pushedAlongWalls); }},
                           {"cut back", [&] { return pushAlone(cutBack); }}};
  // Where the whole plane can move, each of its parts can.
  const auto pushWhole = [&](const TopoDS_Shape& whole, const TopoDS_Shape& face) {
    return editBesideFillets(whole, {face}, [&](const TopoDS_Shape& now, const Shapes& there) {
      return pushFaces(now, there, distance, true);
    });
  };
  if (mayChangeTopology && kindOf(body) == BodyKind::solid)
    ways.push_back({"parts of a plane", [&] { return pushPartsOfPlane(body, faces, distance, pushWhole); }});
  if (mayChangeTopology && faces.size() > 1)
    ways.push_back({"in turn", [&] {
                      std::vector<Push> pushes;
                      for (const TopoDS_Shape& face : faces)
                        pushes.push_back({face, distance});
                      return pushedInTurn(body, pushes);
                    }});
  return tryWays(ways, editCheck(body));
}

// --- any motion ---

Shapes facesAmong(const std::vector<Move>& moves)
{
  Shapes faces;
  for (const Move& move : moves)
    if (move.entity.ShapeType() == TopAbs_FACE)
      faces.push_back(move.entity);
  return faces;
}

bool areAlike(const std::vector<Move>& moves)
{
  return std::all_of(moves.begin(), moves.end(),
                     [&](const Move& move) { return isSameMotion(move.motion, moves[0].motion); });
}

// Returns the distance if a translation pushes all faces along their normals, each as far as the others. Nothing if it does
// anything else.
std::optional<double> pushOf(const Shapes& faces, const gp_Vec& translation)
{
  double distance = 0;
  for (const TopoDS_Shape& face : faces)
  {
    const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
    if (!plane || translation.Crossed(plane->Axis().Direction()).Magnitude() > Precision::Confusion())
      return {};
    const double own = translation.Dot(plane->Axis().Direction());
    if (distance != 0 && std::abs(own - distance) > Precision::Confusion())
      return {};
    distance = own;
  }
  return distance;
}

// Returns the vertices of a flat face without the given ones. The point in which the straight edges beside a rounded corner would
// meet takes the place of its two vertices.
std::vector<gp_Pnt> cornersWithout(const OfShape<gp_Pnt>& vertices, const TopoDS_Face& face)
{
  constexpr double kNarrowestCorner = 0.45;   // radians
  OfShape<gp_Pnt> sharp;
  const auto isStraight = [](const TopoDS_Edge& edge) { return BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line; };
  const std::vector<TopoDS_Edge> outline = edgesAlong(BRepTools::OuterWire(face));
  for (size_t i = 0; i < outline.size(); ++i)
  {
    const TopoDS_Edge &before = outline[(i + outline.size() - 1) % outline.size()],
                      &after = outline[(i + 1) % outline.size()];
    if (isStraight(outline[i]) || !isStraight(before) || !isStraight(after))
      continue;
    const gp_Vec in(startOf(before), endOf(before)), over(endOf(before), startOf(after)),
      out(startOf(after), endOf(after)), turn = in.Crossed(out);
    const double ahead = over.Crossed(out).Dot(turn);
    // The round end of a slot or lever is no rounded corner, because the edges beside it are parallel or meet far away.
    if (ahead > 0 && in.Crossed(over).Dot(turn) > 0 && M_PI - in.Angle(out) > kNarrowestCorner)
      for (const TopoDS_Shape& end : entitiesOf(outline[i], TopAbs_VERTEX))
        sharp.Bind(end, endOf(before).Translated(in * (ahead / turn.SquareMagnitude())));
  }
  std::vector<gp_Pnt> corners;
  for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
  {
    const gp_Pnt* const corner = sharp.Seek(vertex);
    const gp_Pnt point = corner ? *corner : BRep_Tool::Pnt(TopoDS::Vertex(vertex));
    if (!vertices.IsBound(vertex) && std::none_of(corners.begin(), corners.end(), [&](const gp_Pnt& other) {
          return other.IsEqual(point, kSamePlace);
        }))
      corners.push_back(point);
  }
  return corners;
}

// Returns the plane of a face after one or two of its vertices have moved. It is turned about a line through the vertex that lies
// farthest from them: parallel to the line between two moved vertices, or perpendicular to the direction towards a single one. If
// several vertices are equally far from a single one, it is turned about the line through two of them that is farthest from it.
// Distances that differ by rounding errors count as equal; otherwise the choice would depend on where the body stands. A triangle
// keeps both vertices that have not moved.
std::optional<gp_Pln> turnedToMeet(const gp_Pln& old, const std::vector<gp_Pnt>& before, const std::vector<gp_Pnt>& now,
                                   const std::vector<gp_Pnt>& still)
{
  if (std::all_of(now.begin(), now.end(),
                  [&](const gp_Pnt& point) { return old.Distance(point) < Precision::Confusion(); }))
    return old;
  if (now.size() > 2 || still.empty())
    return {};
  const auto away = [&](const gp_Pnt& point) {
    return before.size() > 1 ? gp_Lin(before[0], gp_Vec(before[0], before[1])).Distance(point)
                             : point.Distance(before[0]);
  };
  const bool isTriangle = before.size() + still.size() == 3;
  double most = 0;
  for (const gp_Pnt& point : still)
    most = std::max(most, away(point));
  std::vector<gp_Pnt> farthest;
  std::copy_if(still.begin(), still.end(), std::back_inserter(farthest),
               [&](const gp_Pnt& point) { return isTriangle || away(point) > most - kSamePlace; });
  gp_Pnt far = farthest[0];
  gp_Vec hinge = now.size() > 1 ? gp_Vec(now[0], now[1]) : gp_Vec(far, before[0]).Crossed(old.Axis().Direction());
  double reach = 0;
  for (const gp_Pnt& one : farthest)
    for (const gp_Pnt& other : farthest)
      if (now.size() == 1 && one.Distance(other) > kSamePlace)
        if (const double own = gp_Lin(one, gp_Vec(one, other)).Distance(before[0]); own > reach + kSamePlace)
        {
          reach = own;
          far = one;
          hinge = gp_Vec(one, other);
        }
  const gp_Vec normal = hinge.Crossed(gp_Vec(far, now[0]));
  if (normal.Magnitude() < Precision::Confusion())
    return {};
  return gp_Pln(far, normal.Dot(old.Axis().Direction()) < 0 ? -normal : normal);
}

// Returns how far a translation pushes each plane face along its own normal. Empty if a face is not plane.
std::vector<Push> pushesOf(const Shapes& faces, const gp_Vec& translation)
{
  std::vector<Push> pushes;
  for (const TopoDS_Shape& face : faces)
  {
    const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
    if (!plane)
      return {};
    if (const double distance = translation.Dot(plane->Axis().Direction()); std::abs(distance) > Precision::Confusion())
      pushes.push_back({face, distance});
  }
  return pushes;
}

// Returns the new surfaces after a move. Moved faces take their surfaces along, and planes are turned to contain moved edges and
// vertices. Empty if a face cannot follow.
std::vector<NewSurface> movedSurfaces(const TopoDS_Shape& body, const std::vector<Move>& moves)
{
  OfShape<gp_Pnt> points;
  for (const Move& move : moves)
    if (move.entity.ShapeType() != TopAbs_FACE)
      for (const TopoDS_Shape& vertex : entitiesOf(move.entity, TopAbs_VERTEX))
        points.Bind(vertex, BRep_Tool::Pnt(TopoDS::Vertex(vertex)).Transformed(move.motion));

  std::vector<NewSurface> planes;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    const std::optional<gp_Pln> old = planeOf(TopoDS::Face(face));
    const auto moved =
      std::find_if(moves.begin(), moves.end(), [&](const Move& move) { return move.entity.IsSame(face); });
    if (moved != moves.end())
    {
      planes.push_back(
        {face,
         old ? flatSurface(TopoDS::Face(face), old->Transformed(moved->motion))
             : Handle(Geom_Surface)::DownCast(BRep_Tool::Surface(TopoDS::Face(face))->Transformed(moved->motion)),
         moved->motion});
      continue;
    }
    std::vector<gp_Pnt> before, now;
    std::vector<std::pair<TopoDS_Shape, gp_Pnt>> corners;
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      if (const gp_Pnt* const point = points.Seek(vertex))
      {
        before.push_back(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
        now.push_back(*point);
        corners.emplace_back(vertex, *point);
      }
    if (now.empty())
      continue;
    if (!old)
      return {};
    const std::optional<gp_Pln> turned = turnedToMeet(*old, before, now, cornersWithout(points, TopoDS::Face(face)));
    if (!turned)
      return {};
    planes.push_back({face, flatSurface(TopoDS::Face(face), *turned), {}, false, std::move(corners)});
  }
  return planes;
}

Outcome moveAlone(const TopoDS_Shape& body, const std::vector<Move>& moves, const MoveOptions& options)
{
  const Shapes faces = facesAmong(moves);
  const gp_Trsf& motion = moves[0].motion;
  const bool areFaces = faces.size() == moves.size(), areTogether = areFaces && areAlike(moves);
  if (areTogether && faces.size() == entitiesOf(body, TopAbs_FACE).size())
    return transformed(body, motion);
  const bool areShifted = areTogether && !options.mayDivideFaces && isTranslation(motion);
  if (const auto distance = areShifted ? pushOf(faces, motion.TranslationPart()) : std::nullopt)
    return pushFaces(body, faces, *distance, options.mayChangeTopology);

  const auto carry = [&] {
    Outcome moved = carried(body, moves, options.mayDivideFaces);
    return moved.status == Velt::Ok && options.mayDivideFaces
             ? joinedWhereFlat(body, std::move(moved), options.divisions)
             : moved;
  };
  const auto turn = [&] {
    const std::vector<NewSurface> surfaces = movedSurfaces(body, moves);
    return surfaces.empty() ? failure("a bent face cannot follow") : resurface(body, surfaces);
  };
  // If a feature is moved or a face is tilted, the surfaces around it stay where they are. If a single plane face is shifted
  // sideways, they move along: within its plane, the face itself would show no change.
  const bool isAside = moves.size() == 1 && areShifted && planeOf(TopoDS::Face(faces[0]));
  if (areFaces && !options.mayDivideFaces && !isAside)
  {
    const std::vector<Push> pushes =
      areShifted && options.mayChangeTopology ? pushesOf(faces, motion.TranslationPart()) : std::vector<Push>();
    std::vector<Way> ways = {{"surfaces moved", turn}};
    if (moves.size() == 1)   // several faces that are carried together would incline those around them
      ways.push_back({"corners carried", carry});
    else if (!pushes.empty())
      ways.push_back({"in turn", [&] {
                        return areFeature(body, faces) ? internalFailure("the faces are a feature")
                                                       : pushedInTurn(body, pushes);
                      }});
    return tryWays(ways, editCheck(body));
  }
  return tryWays({{"corners carried", carry}, {"surfaces moved", turn}}, editCheck(body));
}

// Moves edges of a plane region. For this, the region is extruded to a column, and the sides of the column are moved. So curved
// edges beside the moved ones are extended along their own curves.
Outcome movedInPlane(const TopoDS_Shape& region, const std::vector<Move>& moves, const MoveOptions& options)
{
  Outcome own = copied(region);   // the sweep writes into the edges
  const Shapes faces = entitiesOf(own.shape, TopAbs_FACE);
  const std::optional<gp_Pln> plane = faces.size() == 1 ? planeOf(TopoDS::Face(faces[0])) : std::nullopt;
  if (!plane || kindOf(region) != BodyKind::sheet)
    return internalFailure("not for this way");
  const gp_Dir up = plane->Axis().Direction();
  BRepPrimAPI_MakePrism prism(faces[0], gp_Vec(up) * sizeOf(region));
  std::vector<Move> sides;
  for (const Move& move : moves)
  {
    const Shapes edge = heirsOf(own.history, move.entity);
    const TopTools_ListOfShape side = edge.size() == 1 ? prism.Generated(edge[0]) : TopTools_ListOfShape();
    if (side.Extent() != 1 || move.entity.ShapeType() != TopAbs_EDGE ||
        !gp_Vec(up).IsParallel(gp_Vec(up).Transformed(move.motion), kParallel) ||
        std::abs(gp_Vec(move.motion.TranslationPart()).Dot(up)) > Precision::Confusion())
      return failure("a border would leave the plane");
    sides.push_back({orientedAsIn(prism.Shape(), {side.First()})[0], move.motion});
  }
  Outcome column = moveEntities(prism.Shape(), sides, options);
  if (column.status != Velt::Ok)
    return column;
  const Shapes now = heirsOf(column.history, faces[0]);
  if (now.size() != 1)
    return failure("the region would fall into pieces");
  const std::optional<gp_Pln> after = planeOf(TopoDS::Face(now[0]));
  column.shape = bodyForm(after && after->Axis().Direction().Dot(up) < 0 ? now[0].Reversed() : now[0]);
  column.made.clear();
  return then(std::move(own), std::move(column));
}

// True if a plane face that stands out all around is pushed in beyond the whole body, so that nothing would be left.
bool passesBody(const TopoDS_Shape& body, const TopoDS_Shape& face, const gp_Vec& translation)
{
  const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(face));
  if (!plane || translation.Dot(plane->Axis().Direction()) >= 0 || kindOf(body) != BodyKind::solid)
    return false;
  const gp_Dir in = plane->Axis().Direction().Reversed();
  const double end = (plane->Location().XYZ() + translation.XYZ()).Dot(in.XYZ());
  const Shapes all = entitiesOf(body, TopAbs_FACE), borders = entitiesOf(face, TopAbs_EDGE);
  if (std::any_of(all.begin(), all.end(),
                  [&](const TopoDS_Shape& other) { return FaceReach(TopoDS::Face(other)).extentAlong(in).high > end; }))
    return false;
  const FacesAtEdges facesAt = facesAtEdges(body);
  return std::all_of(borders.begin(), borders.end(), [&](const TopoDS_Shape& border) {
    const TopoDS_Edge& edge = TopoDS::Edge(border);
    const TopoDS_Face beside = faceAcross(facesAt, edge, face);
    const auto side = beside.IsNull() ? std::nullopt : sideAt(beside, edge);
    return side && side->into.Dot(in) > 0;
  });
}

}   // namespace

Outcome offsetFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance)
{
  if (faces.empty() || !isDistance(distance))
    return failure("the distance or the faces make no sense", Velt::InvalidInput);
  if (const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(faces[0]));
      faces.size() == 1 && plane && passesBody(body, faces[0], gp_Vec(plane->Axis().Direction()) * distance))
    return failure("an edge would shrink to nothing");
  const auto push = [&](const TopoDS_Shape& shape, const Shapes& own, double by) {
    return editBesideFillets(
      shape, own, [&](const TopoDS_Shape& now, const Shapes& there) { return pushFaces(now, there, by, true); });
  };
  const auto asTheyHang = [&] {
    return editInPlaceOrApart([&] { return push(body, faces, distance); }, body, faces, 2 * std::abs(distance),
                              [&](const Feature& feature) {
                                return push(feature.solid, feature.faces, feature.isHole ? -distance : distance);
                              });
  };
  const auto parted = [&] {
    return editCheck(body)(editWithPartedLoops(
      body, faces, [&](const TopoDS_Shape& now, const Shapes& own) { return push(now, own, distance); }));
  };
  const auto partedAt = [&](Noses noses) {
    return editCheck(body)(editBesideFillets(body, faces, [&](const TopoDS_Shape& now, const Shapes& there) {
      const auto pushParts = [&](const Outcome& divided) {
        return pushFaces(divided.shape, orientedAsIn(divided.shape, heirsOfAll(divided.history, there)), distance,
                         true);
      };
      return editDividedAtNoses(now, there, pushParts, noses);
    }));
  };
  return tryWays({{"as they hang together", asTheyHang},
                  {"apart from what touches them", parted},
                  {"parted at noses", [&] { return partedAt(Noses::exact); }},
                  {"parted at approximated noses", [&] { return partedAt(Noses::approximated); }}});
}

Outcome moveEntities(const TopoDS_Shape& body, const std::vector<Move>& moves, const MoveOptions& options)
{
  if (moves.empty())
    return failure("nothing to move", Velt::InvalidInput);
  if (areAlike(moves) && isSameMotion(moves[0].motion, {}))
  {
    Outcome unchanged;
    unchanged.shape = body;
    return unchanged;
  }
  const Shapes faces = facesAmong(moves);
  if (moves.size() == 1 && faces.size() == 1 && isTranslation(moves[0].motion) &&
      passesBody(body, faces[0], moves[0].motion.TranslationPart()))
    return failure("an edge would shrink to nothing");
  if (faces.empty() && !options.mayDivideFaces)
    return tryWays({{"in place", [&] { return moveAlone(body, moves, options); }},
                    {"as a column", [&] { return movedInPlane(body, moves, options); }}},
                   editCheck(body));
  if (faces.size() != moves.size() || options.mayDivideFaces)
    return moveAlone(body, moves, options);
  const auto inPlace = [&] {
    return editBesideFillets(body, faces, [&](const TopoDS_Shape& shape, const Shapes& now) {
      std::vector<Move> same = moves;
      for (size_t i = 0; i < same.size(); ++i)
        same[i].entity = now[i];
      return moveAlone(shape, same, options);
    });
  };
  const gp_Trsf& motion = moves[0].motion;
  if (!options.mayChangeTopology || !areAlike(moves))
    return inPlace();
  double reach = 0;
  for (const TopoDS_Shape& vertex : entitiesOf(compoundOf(faces), TopAbs_VERTEX))
  {
    const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(vertex));
    reach = std::max(reach, point.Distance(point.Transformed(motion)));
  }
  const auto alike = [&](const Shapes& all) {
    std::vector<Move> same;
    for (const TopoDS_Shape& face : all)
      same.push_back({face, motion});
    return same;
  };
  const auto asChosen = [&] {
    return editInPlaceOrApart(inPlace, body, faces, 1.5 * reach, [&](const Feature& feature) {
      return feature.isWhole ? transformed(feature.solid, motion) : moveAlone(feature.solid, alike(feature.faces), {});
    });
  };
  const auto followed = [&] {
    const Shapes leaders = withoutFollowingFillets(body, faces);
    return leaders.empty() || leaders.size() == faces.size() ? internalFailure("no fillets would follow")
                                                             : moveEntities(body, alike(leaders), options);
  };
  return tryWays({{"as chosen", asChosen}, {"followed by fillets", followed}});
}

bool isMovable(const TopoDS_Shape& body, const TopoDS_Shape& entity)
{
  const FacesAtEdges around = facesAtEdges(body);
  if (entity.ShapeType() == TopAbs_FACE)
  {
    for (const TopoDS_Shape& edge : entitiesOf(entity, TopAbs_EDGE))
    {
      const TopoDS_Face across = faceAcross(around, TopoDS::Edge(edge), entity);
      if (!across.IsNull() && meetSmoothly(TopoDS::Face(entity), across, TopoDS::Edge(edge)) &&
          !mayBeFilletAlong(around, across, TopoDS::Edge(edge)) &&
          !areFlush(TopoDS::Face(entity), across, TopoDS::Edge(edge)))
        return false;
    }
    return true;
  }
  // A vertex or edge can move if only plane faces meet there.
  const auto facesAt = facesAtVertices(body);
  for (const TopoDS_Shape& vertex : entitiesOf(entity, TopAbs_VERTEX))
  {
    const TopTools_ListOfShape* const faces = facesAt.Seek(vertex);
    if (!faces ||
        !std::all_of(faces->begin(), faces->end(), [](const auto& face) { return planeOf(TopoDS::Face(face)); }))
      return false;
  }
  return true;
}

}   // namespace kel
