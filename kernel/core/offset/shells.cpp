#include "faceOffsets.h"
#include "offsets.h"

#include "../blend/blendLimits.h"
#include "../boolean/booleans.h"
#include "../guarded.h"
#include "../join/cleaning.h"
#include "../join/faceJoin.h"
#include "../join/flatJoin.h"
#include "../planar.h"
#include "../rebuild/collisions.h"
#include "../rebuild/engineOffset.h"
#include "../rebuild/lengths.h"
#include "../rebuild/partsOfPlane.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../solid/sheets.h"
#include "../solid/stitch.h"
#include "../tolerances.h"
#include "../workpiece.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace kel {

namespace {

// Builds the hollow solid from the skin of the solid, its offset copy, and a rim in each open face. The inner one of both skins is
// reversed. Open faces keep their place while the others move, so that the loops of their offset copies lie in them.
Outcome walled(const TopoDS_Shape& solid, const Outcome& moved, const Shapes& openFaces, double thickness)
{
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result;
  result.history = new BRepTools_History;
  BRep_Builder builder;
  Shapes faces;
  const bool inside = thickness < 0;
  const auto keep = [&](const TopoDS_Shape& face, bool outer) { faces.push_back(outer ? face : face.Reversed()); };
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
  {
    if (!contains(openFaces, face))
    {
      keep(face, inside);
      continue;
    }
    const Shapes now = heirsOf(moved.history, face);
    if (now.size() != 1)
      return internalFailure("an open face has fallen into pieces");
    const TopoDS_Shape& outer = inside ? face : now[0];
    const TopoDS_Shape& inner = inside ? now[0] : face;
    // Add one strip for the outer loop and one around each hole.
    TopoDS_Iterator border(outer.Oriented(TopAbs_FORWARD)), other(inner.Oriented(TopAbs_FORWARD));
    for (; border.More() && other.More(); border.Next(), other.Next())
    {
      // Where the rim has no width, only a boolean can divide it. This happens at vertices, or along whole edges beside another open
      // face, so measure from vertices and from the middles of edges only. Between two splines that run side by side, the engine would
      // search for seconds.
      Shapes places = entitiesOf(other.Value(), TopAbs_VERTEX);
      for (const TopoDS_Shape& edge : entitiesOf(other.Value(), TopAbs_EDGE))
        places.push_back(BRepBuilderAPI_MakeVertex(middleOf(TopoDS::Edge(edge))).Vertex());
      if (BRepExtrema_DistShapeShape(compoundOf(places), border.Value()).Value() < kSamePlace)
        return internalFailure("the skins touch in an open face");
      TopoDS_Shape rim = outer.Oriented(TopAbs_FORWARD).EmptyCopied();
      builder.Add(rim, border.Value());
      builder.Add(rim, other.Value().Reversed());
      faces.push_back(rim.Oriented(outer.Orientation()));
      result.history->AddModified(face, rim);
    }
    if (border.More() || other.More())
      return internalFailure("the borders of an open face have changed");
  }
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
  {
    uint32_t part = 0;
    if (!contains(openFaces, face))
      for (const TopoDS_Shape& wall : heirsOf(moved.history, face))
      {
        // Take the face from the moved body, because histories lose its orientation.
        for (const TopoDS_Shape& there : entitiesOf(moved.shape, TopAbs_FACE))
          if (there.IsSame(wall))
            keep(there, !inside);
        result.made.push_back({wall, Role::offset, 0, part++, {face}});
      }
  }
  TopoDS_Solid hollow;
  builder.MakeSolid(hollow);
  for (const TopoDS_Shape& shell : shellsOf(faces))
    builder.Add(hollow, shell);
  result.shape = hollow;
  return result;
}

// True if parts of an open face's offset copy touch in a vertex, so that the walls between them touch along a line.
bool doWallsTouch(const Outcome& moved, const Shapes& openFaces)
{
  return moved.status == Velt::Ok && std::any_of(openFaces.begin(), openFaces.end(), [&](const TopoDS_Shape& face) {
           const Shapes parts = heirsOf(moved.history, face);
           const auto share = [&](TopAbs_ShapeEnum kind) {
             size_t count = 0;
             for (const TopoDS_Shape& part : parts)
               count += entitiesOf(part, kind).size();
             return count > entitiesOf(compoundOf(parts), kind).size();
           };
           return parts.size() > 1 && share(TopAbs_VERTEX) && !share(TopAbs_EDGE);
         });
}

// Subtracts the smaller of the solid and its offset copy from the larger.
Outcome difference(const TopoDS_Shape& solid, const Outcome& moved, double thickness)
{
  return thickness < 0 ? combineInGivenPose(Combine::subtract, solid, moved.shape)
                       : combineInGivenPose(Combine::subtract, moved.shape, solid);
}

// Completes the history of a hollow that was made by booleans. Offset faces are listed as made from the faces of the solid, which
// survive themselves. A rim is what has become of its open face.
void completeHistory(Outcome& result, const TopoDS_Shape& solid, const Outcome& moved, const Shapes& openFaces)
{
  const Shapes after = entitiesOf(result.shape, TopAbs_FACE), all = entitiesOf(solid, TopAbs_FACE),
               closed = heirsOfAll(moved.history, without(all, openFaces));
  if (result.history.IsNull())
    result.history = new BRepTools_History;
  for (const TopoDS_Shape& face : all)
  {
    const Shapes walls = heirsOf(moved.history, face);
    uint32_t part = 0;
    for (const TopoDS_Shape& wall : contains(openFaces, face) ? without(walls, closed) : walls)
      for (const TopoDS_Shape& now : heirsOf(result.history, wall))
      {
        if (!contains(after, now) || contains(heirsOf(result.history, face), now))
          continue;
        if (contains(openFaces, face))
          result.history->AddModified(face, now);
        else
          result.made.push_back({now, Role::offset, 0, part++, {face}});
      }
  }
}

// Hollows the solid by a boolean. This also works if an open face lies beside a face that rises from it, or beside another open
// face. The edges of the open face and those of its offset copy then cross, so that no rim can connect them.
Outcome cutOut(const TopoDS_Shape& solid, const Outcome& moved, const Shapes& openFaces, double thickness)
{
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result = difference(solid, moved, thickness);
  if (result.status == Velt::Ok)
    completeHistory(result, solid, moved, openFaces);
  return result;
}

// True if the face consists of straight lines in this direction.
bool runsAlong(const TopoDS_Face& face, const gp_Dir& direction)
{
  const BRepAdaptor_Surface surface(face, false);
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return surface.Plane().Axis().Direction().IsNormal(direction, kParallel);
  case GeomAbs_Cylinder: return surface.Cylinder().Axis().Direction().IsParallel(direction, kParallel);
  case GeomAbs_SurfaceOfExtrusion: return surface.Direction().IsParallel(direction, kParallel);
  default: return false;
  }
}

// Checks that openings can be cut straight out through the walls, and returns in `length` how far to cut from the offset copy of
// the open face along its normal. If a neighbour rises from the open face, the cut ends in the plane of the face, otherwise beyond
// it. Walls outside the solid are cut back to the face. Fails for curved faces, and between side faces that are inclined.
Outcome openable(const FacesAtEdges& around, const Shapes& openFaces, double thickness, double& length)
{
  length = thickness < 0 ? -2 * thickness : -thickness;
  for (const TopoDS_Shape& face : openFaces)
  {
    if (!planeOf(TopoDS::Face(face)))
      return haveSmoothNeighbours(around, {face}) ? failure("a bent face with smooth neighbours cannot be opened")
                                                  : internalFailure("bent faces are not opened by a straight cut");
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Face wall = faceAcross(around, TopoDS::Edge(edge), face);
      if (wall.IsNull() || meetSmoothly(TopoDS::Face(face), wall, TopoDS::Edge(edge)))
        continue;
      if (contains(openFaces, wall))
        return failure("a strip would stay between two openings");
      const auto here = sideAt(TopoDS::Face(face), TopoDS::Edge(edge)), there = sideAt(wall, TopoDS::Edge(edge));
      if (!here || !there || !runsAlong(wall, here->normal))
        return failure("a face between leaning walls cannot be opened");
      if (here->normal.Dot(there->into) > 0)
        length = -thickness;
    }
  }
  return {};
}

// Returns the sides of a face and of its neighbour at their edge. Nothing if there is no single neighbour.
std::optional<std::pair<EdgeSide, EdgeSide>> bothSidesAt(const FacesAtEdges& around, const TopoDS_Edge& edge,
                                                         const TopoDS_Shape& face)
{
  const TopoDS_Face next = faceAcross(around, edge, face);
  const auto here = sideAt(TopoDS::Face(face), edge), there = next.IsNull() ? std::nullopt : sideAt(next, edge);
  return here && there ? std::optional(std::pair(*here, *there)) : std::nullopt;
}

// True if the face grows beyond one of its sharp edges when it is offset with its neighbours.
bool grows(const FacesAtEdges& around, const TopoDS_Shape& face, double thickness)
{
  const Shapes edges = entitiesOf(face, TopAbs_EDGE);
  return std::any_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
    const auto sides = bothSidesAt(around, TopoDS::Edge(edge), face);
    return sides && sides->first.normal.Dot(sides->second.into) * thickness < -kSmoothAngle * std::abs(thickness);
  });
}

bool hasBentBorder(const TopoDS_Shape& face, const Shapes& others)
{
  const Shapes common = commonShapes(mapOf(entitiesOf(compoundOf(others), TopAbs_EDGE)), entitiesOf(face, TopAbs_EDGE));
  return std::any_of(common.begin(), common.end(), [](const TopoDS_Shape& edge) {
    return BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() != GeomAbs_Line;
  });
}

// Returns the offset copy of an open flat face as a sheet: the floor of the opening.
Outcome floorsUnder(const TopoDS_Shape& solid, const Outcome& moved, const TopoDS_Shape& face, const Shapes& openFaces,
                    double thickness)
{
  const Shapes plane = withCoplanarNeighbours(solid, face), others = without(plane, {face}),
               closed = without(others, openFaces);
  const auto isGone = [&](const TopoDS_Shape& one) { return heirsOf(moved.history, one).empty(); };
  // The floor has to be cut out anew if faces of the plane have moved as one, or if a curved edge between them has moved with its
  // ends and no longer lies over its old place.
  const bool isCutAnew = std::any_of(plane.begin(), plane.end(), isGone) || hasBentBorder(face, others);
  const TopTools_MapOfShape own = mapOf(heirsOf(moved.history, face));
  const Shapes apart = without(entitiesOf(solid, TopAbs_FACE), plane);
  gp_Trsf along;
  along.SetTranslation(gp_Vec(planeOf(TopoDS::Face(face))->Axis().Direction()) * thickness);
  Outcome floors;
  floors.shape =
    bodyForm(compoundOf(orientedAsIn(moved.shape, heirsOfAll(moved.history, isCutAnew ? plane : Shapes{face}))));
  // The face may share its offset copy with another face in its plane that it did not touch, if fillets between both have vanished.
  if (std::any_of(apart.begin(), apart.end(),
                  [&](const TopoDS_Shape& one) { return !heirsAmong(own, moved.history, one).empty(); }))
    floors = combineInGivenPose(Combine::intersect, floors.shape, bodyForm(compoundOf({face}).Moved(along)));
  else if (isCutAnew && !others.empty())
  {
    if (const Outcome whole = clean(floors.shape); whole.status == Velt::Ok)
      floors.shape = whole.shape;
    const FacesAtEdges around = facesAtEdges(solid);
    if (std::any_of(closed.begin(), closed.end(),
                    [&](const TopoDS_Shape& one) { return grows(around, one, thickness); }))
      return cutOutAbove(face, plane, floors.shape, thickness);
    floors = combineInGivenPose(Combine::subtract, floors.shape, bodyForm(compoundOf(others).Moved(along)));
  }
  return floors.status == Velt::Ok && !hasEntities(floors.shape, TopAbs_FACE)
           ? failure("a face that is to be open has no room at this thickness")
           : floors;
}

// A prism over a floor.
struct Column
{
  Column(const TopoDS_Shape& floor, const gp_Vec& up)
  {
    BRepPrimAPI_MakePrism prism(floor, up);
    body = prism.Shape();
    top = prism.LastShape();
    for (const TopoDS_Shape& edge : entitiesOf(floor, TopAbs_EDGE))
      for (const TopoDS_Shape& side : prism.Generated(edge))
        sides.push_back(side);
  }

  TopoDS_Shape body, top;
  Shapes sides;
};

// True if the offset copy of a flat face has the outline of the face, as between fillets.
bool isAsWide(const TopoDS_Shape& floor, const TopoDS_Shape& face, const gp_Vec& up)
{
  const TopoDS_Shape outline = compoundOf(entitiesOf(face, TopAbs_EDGE));
  const Shapes borders = entitiesOf(floor, TopAbs_EDGE);
  return std::all_of(borders.begin(), borders.end(), [&](const TopoDS_Shape& border) {
    const auto isOnOutline = [&](double share) {
      const gp_Pnt above = pointAlong(TopoDS::Edge(border), share).Translated(up);
      return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(above).Vertex(), outline).Value() <
             kDistanceShare * up.Magnitude();
    };
    return isOnOutline(0) && isOnOutline(0.5) && isOnOutline(1);
  });
}

// Opens the hollow: replaces the face and the floor under it by these side faces between their edges. A boolean has the same
// result, but searches long for its intersections with free-form faces.
Outcome openedBetween(const TopoDS_Shape& face, const TopoDS_Shape& floor, const Shapes& sides, const Outcome& hollow)
{
  const Shapes faces = entitiesOf(hollow.shape, TopAbs_FACE),
               ends = commonShapes(mapOf(faces), heirsOfAll(hollow.history, {face, floor}));
  Outcome joined = stitch(compoundOf(without(faces, ends)), compoundOf(sides));
  if (joined.status != Velt::Ok || !bordersOf(joined.shape).empty())
    return internalFailure("the sides leave a gap");
  for (const TopoDS_Shape& end : ends)
    joined.history->Remove(end);
  Outcome solid = solidOf(joined.shape);
  Outcome opened = then(std::move(joined), std::move(solid));
  opened.sameEntities = false;
  return opened;
}

// Makes a closed hollow and then cuts the openings into it. A face that continues smoothly in its neighbours can only move together
// with them, so it cannot be open from the start. Open faces in `still` can: they keep their place.
Outcome cutOutAndOpened(const TopoDS_Shape& solid, const Shapes& openFaces, const Shapes& still, double thickness)
{
  const Shapes closed = without(openFaces, still);
  if (closed.empty())
    return internalFailure("there is nothing to open");
  const FacesAtEdges around = facesAtEdges(solid);
  double length = 0;
  if (const Outcome possible = openable(around, closed, thickness, length); possible.status != Velt::Ok)
    return possible;

  const Outcome moved = offsetAllFaces(solid, thickness, still);
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result = difference(solid, moved, thickness);
  std::vector<Made> sides;                                   // side faces of the openings, made from the open faces
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> rims;   // open faces, and the end faces of their prisms
  for (const TopoDS_Shape& face : closed)
  {
    const Outcome floors = floorsUnder(solid, moved, face, openFaces, thickness);
    if (floors.status != Velt::Ok)
      return floors;
    const gp_Vec out(planeOf(TopoDS::Face(face))->Axis().Direction());
    // Openings that touch become one, so no side face may stay between them.
    const bool isAlone = withAnyVertexOf(mapOf(entitiesOf(face, TopAbs_VERTEX)), without(openFaces, {face})).empty();
    for (const TopoDS_Shape& floor : entitiesOf(floors.shape, TopAbs_FACE))
    {
      if (result.status != Velt::Ok)
        return result;
      Column opening(floor, out * -thickness);
      Outcome opened = guarded("sides between borders", [&] {
        return isAlone && isAsWide(floor, face, out * -thickness)
                 ? openedBetween(face, floor, opening.sides, result)
                 : internalFailure("the floor has another outline, or another opening beside it");
      });
      if (opened.status != Velt::Ok)
      {
        opening = Column(floor, out * length);
        opened = combineInGivenPose(Combine::subtract, result.shape, opening.body);
      }
      for (const TopoDS_Shape& side : opening.sides)
        sides.push_back({side, Role::side, 0, 0, {face}});
      rims.emplace_back(face, opening.top);
      result = then(std::move(result), std::move(opened));
    }
  }
  if (result.status != Velt::Ok)
    return result;

  Shapes fresh;
  for (const Made& side : sides)
    fresh.push_back(side.what);
  Outcome joined = joinNewFaces(result.shape, heirsOfAll(result.history, fresh));
  result = then(std::move(result), std::move(joined));
  const TopTools_MapOfShape after = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  for (const auto& [face, rim] : rims)
    for (const TopoDS_Shape& now : heirsOf(result.history, rim))
      if (after.Contains(now) && !contains(heirsOf(result.history, face), now))
        result.history->AddModified(face, now);
  completeHistory(result, solid, moved, openFaces);
  carryOverMadeFaces(result, solid, sides);
  return result;
}

// True if `isGood` holds for all angles between the normals of the face and of its neighbours.
bool meetsAtAngles(const FacesAtEdges& facesAt, const TopoDS_Shape& face, bool (*isGood)(double angle))
{
  const Shapes edges = entitiesOf(face, TopAbs_EDGE);
  return std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
    const auto sides = bothSidesAt(facesAt, TopoDS::Edge(edge), face);
    return isGood(sides ? sides->first.normal.Angle(sides->second.normal) : M_PI);
  });
}

bool isHardlyKinked(double angle)
{
  return angle < kPatchKink;
}

// True if the rest of the skin can be thickened with side faces perpendicular to it. If the neighbours of the open face are
// perpendicular to it, these side faces lie in the open face. If the neighbours are tangent to it, the side faces lead straight out
// of the opening.
bool opensSquarely(const FacesAtEdges& facesAt, const TopoDS_Shape& face)
{
  return meetsAtAngles(facesAt, face,
                       [](double angle) { return isHardlyKinked(angle) || std::abs(angle - M_PI_2) < kParallel; });
}

// Thickens the skin without its open faces. Side faces over the free edges are entered as what has become of the open faces.
Outcome thickened(const TopoDS_Shape& solid, const Shapes& openFaces,
                  const std::function<Outcome(const TopoDS_Shape& skin)>& thicken)
{
  const FacesAtEdges facesAt = facesAtEdges(solid);
  if (openFaces.empty() || !std::all_of(openFaces.begin(), openFaces.end(),
                                        [&](const TopoDS_Shape& face) { return opensSquarely(facesAt, face); }))
    return internalFailure("the walls would not end in the opening");
  Outcome result = thicken(bodyForm(compoundOf(shellsOf(without(entitiesOf(solid, TopAbs_FACE), openFaces)))));
  if (result.status != Velt::Ok)
    return result;
  std::vector<Made> walls;
  for (const Made& made : result.made)
    if (made.role == Role::offset)
      walls.push_back(made);
    else
      for (const TopoDS_Shape& open : openFaces)
        if (contains(entitiesOf(open, TopAbs_EDGE), made.sources[0]))
          result.history->AddModified(open, made.what);
  result.made = std::move(walls);
  return result;
}

// True if the body consists of spline patches and flat faces, as made from a smooth mesh, and the open faces continue smoothly in
// all their neighbours.
bool areInQuilt(const Shapes& openFaces, const TopoDS_Shape& solid, const FacesAtEdges& facesAt)
{
  const Shapes faces = entitiesOf(solid, TopAbs_FACE);
  const auto countOf = [&](GeomAbs_SurfaceType type) {
    return std::count_if(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
      return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == type;
    });
  };
  const auto patches = countOf(GeomAbs_BSplineSurface);
  return patches > 0 && patches + countOf(GeomAbs_Plane) == std::ptrdiff_t(faces.size()) &&
         std::all_of(openFaces.begin(), openFaces.end(),
                     [&](const TopoDS_Shape& face) { return meetsAtAngles(facesAt, face, isHardlyKinked); });
}

// True if the hollow does not reach one of the open faces, so that this face still has its whole area.
bool leavesClosed(const Outcome& hollow, const Shapes& openFaces)
{
  const TopTools_MapOfShape after = mapOf(entitiesOf(hollow.shape, TopAbs_FACE));
  return std::any_of(openFaces.begin(), openFaces.end(), [&](const TopoDS_Shape& face) {
    const Shapes now = heirsOf(hollow.history, face);
    return now.size() == 1 && after.Contains(now[0]) &&
           std::abs(areaOf(now[0]) - areaOf(face)) < kDistanceShare * areaOf(face);
  });
}

// Enters the side faces of openings as what has become of the open faces. Between fillets, nothing else is left of these.
Outcome withSidesFromOpenFaces(Outcome hollow)
{
  const auto sides = std::stable_partition(hollow.made.begin(), hollow.made.end(),
                                           [](const Made& made) { return made.role != Role::side; });
  for (auto side = sides; side != hollow.made.end(); ++side)
    hollow.history->AddModified(side->sources[0], side->what);
  hollow.made.erase(sides, hollow.made.end());
  return hollow;
}

// True if nothing is left of a face beside these.
bool isAnyGoneBeside(const Shapes& faces, const FacesAtEdges& facesAt, const Outcome& after)
{
  return std::any_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
    const Shapes borders = entitiesOf(face, TopAbs_EDGE);
    return std::any_of(borders.begin(), borders.end(), [&](const TopoDS_Shape& border) {
      const TopoDS_Face beside = faceAcross(facesAt, TopoDS::Edge(border), face);
      return !beside.IsNull() && heirsOf(after.history, beside).empty();
    });
  });
}

Outcome hollowed(const TopoDS_Shape& body, const Shapes& openFaces, double thickness)
{
  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> lumps;
  for (const TopoDS_Shape& solid : entitiesOf(body, TopAbs_SOLID))
  {
    const Shapes own = entitiesOf(solid, TopAbs_FACE), open = commonShapes(mapOf(own), openFaces);
    if (open.size() == own.size())
      return failure("no wall would be left");
    std::optional<Outcome> known, thick;
    const auto moved = [&]() -> const Outcome& {
      return known ? *known : known.emplace(guarded("walls", [&] { return offsetAllFaces(solid, thickness, open); }));
    };
    const auto thickenedByCells = [&] {
      const auto thicken = [&](const TopoDS_Shape& skin) { return thickenByCells(skin, thickness); };
      return thick ? *thick : thick.emplace(thickened(solid, open, thicken));
    };
    const auto withWalls = [&](Outcome hollow) {
      if (hollow.status == Velt::Ok && std::none_of(hollow.made.begin(), hollow.made.end(),
                                                    [](const Made& made) { return made.role == Role::offset; }))
        return failure("no room is left for a hollow");
      return hollow.status == Velt::Ok && leavesClosed(hollow, open)
               ? failure("the hollow does not reach a face that is to be open")
               : withSidesFromOpenFaces(std::move(hollow));
    };
    const Check sound = editCheck(solid);
    const FacesAtEdges around = facesAtEdges(solid);
    Shapes apart;   // open faces without smooth neighbours
    std::copy_if(open.begin(), open.end(), std::back_inserter(apart),
                 [&](const TopoDS_Shape& face) { return !haveSmoothNeighbours(around, {face}); });
    // Rims between both skins have the same result as subtracting the smaller body from the larger, in a quarter of the time.
    std::vector<Way> ways = {
      {"rims between skins", [&] { return walled(solid, moved(), open, thickness); }},
      {"cut out", [&] { return cutOut(solid, moved(), open, thickness); }},
      // Where walls touch along a line, the other booleans would only take long to fail.
      {"thickened by cells where walls touch",
       [&] { return doWallsTouch(moved(), open) ? thickenedByCells() : internalFailure("no walls touch"); }},
      {"cut out, then opened", [&] { return cutOutAndOpened(solid, open, {}, thickness); }},
      {"partly opened",
       [&] {
         return apart.empty() ? internalFailure("all open faces go on smoothly")
                              : cutOutAndOpened(solid, open, apart, thickness);
       }},
      {"thickened by cells", thickenedByCells}};
    // On a body of smooth patches, an open face can neither keep its place while its neighbours move, nor be cut off exactly. Fillets
    // that are made again may cross the side faces of the opening; the engine moves them as they are.
    bool hasMoved = false;
    const auto thickenWhole = [&](bool byEngine) {
      return thickened(solid, open, [&](const auto& skin) {
        const Outcome whole = byEngine ? offsetSkin(solid, thickness) : offsetAllFaces(solid, thickness);
        if (whole.status == Velt::Ok && isAnyGoneBeside(open, around, whole))
          return internalFailure("a fillet beside the opening vanishes, so its side would lean");
        hasMoved = whole.status == Velt::Ok;
        return hasMoved && byEngine && !keepsDistance(heirsOfAll(whole.history, own), own, thickness)
                 ? internalFailure("faces would pass each other")
                 : solidBetweenSkins(skin, whole);
      });
    };
    if (!open.empty() && areInQuilt(open, solid, around))
      ways.insert(ways.begin(), {{"thickened as a whole", [&] { return thickenWhole(false); }},
                                 {"thickened by the engine", [&] {
                                    return hasMoved ? thickenWhole(true) : internalFailure("the skin has no offset");
                                  }}});
    Outcome hollow = tryWays(ways, [&](Outcome made) { return sound(withWalls(std::move(made))); });
    if (hollow.status != Velt::Ok)
      return hollow;
    lumps.push_back(hollow.shape);
    if (!hollow.history.IsNull())
      result.history->Merge(hollow.history);
    result.made.insert(result.made.end(), hollow.made.begin(), hollow.made.end());
  }
  result.shape = bodyForm(compoundOf(lumps));
  if (lumps.size() > 1 && facesCollide(result.shape, body))
    return failure("the parts of the body would grow into each other");
  return result;
}

}   // namespace

Outcome shellBody(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& openFaces, double thickness)
{
  if (!isDistance(thickness))
    return failure("the thickness makes no sense", Velt::InvalidInput);
  if (kindOf(body) != BodyKind::solid)
    return failure("only solids can be hollowed", Velt::NotApplicable);
  return runInOwnPose(body, openFaces, [&](const Workpiece& piece) {
    return hollowed(piece.body, piece.parts, piece.length(thickness));
  });
}

}   // namespace kel
