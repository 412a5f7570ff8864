#include "offsets.h"

#include "attempts.h"
#include "cleanBeside.h"
#include "collisions.h"
#include "descent.h"
#include "edgeSides.h"
#include "lengths.h"
#include "removal.h"
#include "resurface.h"
#include "skins.h"

#include "../planar.h"
#include "../solid/booleans.h"
#include "../solid/cleaning.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <cmath>

namespace kel {

namespace {

// Rounds and holes without room at the distance. The engine would turn them inside out.
std::vector<TopoDS_Shape> swallowedFaces(const TopoDS_Shape& body, double distance)
{
  std::vector<TopoDS_Shape> swallowed;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!hasRoom(TopoDS::Face(face), distance))
      swallowed.push_back(face);
  return swallowed;
}

// Nothing of a face at a distance may come nearer to where it started from than that. Looked at in corners and in the
// middle of edges and of edges' neighbours; a skin that passed through itself shows there.
bool keepsDistance(const std::vector<TopoDS_Shape>& moved, const std::vector<TopoDS_Shape>& from, double distance)
{
  const double least = std::abs(distance) * (1 - 1e-3) - 1e-5;
  if (least <= 0)
    return true;
  std::vector<Bnd_Box> reach;
  for (const TopoDS_Shape& face : from) {
    reach.push_back(boxOf(face));
    reach.back().Enlarge(least);
  }
  const auto isClear = [&](const gp_Pnt& point) {
    const TopoDS_Shape vertex = BRepBuilderAPI_MakeVertex(point).Vertex();
    for (size_t i = 0; i < from.size(); i++)
      if (!reach[i].IsOut(point)) {
        const BRepExtrema_DistShapeShape gap(vertex, from[i]);
        if (gap.IsDone() && gap.Value() < least)
          return false;
      }
    return true; };
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& face : moved) {
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      if (seen.Add(vertex) && !isClear(BRep_Tool::Pnt(TopoDS::Vertex(vertex))))
        return false;
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE)) {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      if (!seen.Add(edge) || BRep_Tool::Degenerated(edge))
        continue;
      const BRepAdaptor_Curve curve(edge);
      if (!isClear(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2)))
        return false;
    }
  }
  return true;
}

Outcome movedBody(const TopoDS_Shape& body, double distance)
{
  const std::vector<TopoDS_Shape> swallowed = swallowedFaces(body, distance);
  if (!swallowed.empty()) {
    Outcome simpler = removeFaces(body, swallowed);
    if (simpler.status != Velt::Ok)
      return failure("a round face has no room at this distance");
    if (!swallowedFaces(simpler.shape, distance).empty())
      return failure("a round face has no room at this distance");
    Outcome moved = movedBody(simpler.shape, distance);
    return then(std::move(simpler), std::move(moved));
  }

  const std::vector<TopoDS_Shape> before = entitiesOf(body, TopAbs_FACE);
  std::vector<NewSurface> surfaces;
  for (const TopoDS_Shape& face : before)
    surfaces.push_back({face, offsetSurface(TopoDS::Face(face), distance)});
  const auto meetAgain = [&] {
    for (const NewSurface& entry : surfaces)
      if (entry.surface.IsNull())
        return failure("a face has no surface at this distance");
    return resurface(body, surfaces); };
  const auto checked = [&](const std::function<Outcome()>& way) {
    return [&, way] {
      Outcome moved = way();
      if (moved.status != Velt::Ok)
        return moved;
      const std::vector<TopoDS_Shape> after = entitiesOf(moved.shape, TopAbs_FACE);
      if (after.size() != before.size() || !keepsDistance(after, before, distance))
        return failure("faces would pass each other");
      return moved; }; };
  return firstSound(body, {checked(meetAgain), checked([&] { return moveSkin(body, distance); })});
}

}  // namespace

Outcome offsetBody(const TopoDS_Shape& body, double distance)
{
  if (!isDistance(distance))
    return failure("the distance makes no sense", Velt::InvalidInput);
  const BodyKind kind = kindOf(body);
  if (kind != BodyKind::solid && kind != BodyKind::sheet)
    return failure("only solids and sheets have an offset", Velt::NotApplicable);
  return movedBody(body, distance);
}

Outcome offsetSheet(const TopoDS_Shape& sheet, double distance)
{
  Outcome moved = offsetBody(sheet, distance);
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result;
  result.shape = moved.shape;
  const auto take = [&](const TopoDS_Shape& entity) {
    uint32_t part = 0;
    for (const TopoDS_Shape& now : heirsOf(moved.history, entity))
      result.made.push_back({now, Role::offset, 0, part++, {entity}}); };
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    take(face);
  const FacesAtEdges faces = facesAtEdges(sheet);
  for (int i = 1; i <= faces.Extent(); i++)
    if (faces(i).Extent() == 1)
      take(faces.FindKey(i));
  return result;
}

Outcome thickenSheet(const TopoDS_Shape& sheet, double thickness)
{
  if (!isDistance(thickness))
    return failure("the thickness makes no sense", Velt::InvalidInput);
  if (kindOf(sheet) != BodyKind::sheet)
    return failure("only sheets can be thickened", Velt::NotApplicable);
  if (!swallowedFaces(sheet, thickness).empty())
    return failure("the sheet bends too tightly for this thickness");
  Outcome result = accept(thickenSkin(sheet, thickness));
  if (result.status != Velt::Ok)
    return result;
  std::vector<TopoDS_Shape> moved;
  for (const Made& made : result.made)
    if (made.role == Role::offset)
      moved.push_back(made.what);
  if (facesCollide(result.shape, sheet) || !keepsDistance(moved, entitiesOf(sheet, TopAbs_FACE), thickness))
    return failure("the sheet would run into itself");
  return result;
}

namespace {

// Walls from the engine. It cannot open a face whose neighbours continue it smoothly, nor swallow rounds.
Outcome shellAtOnce(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& openFaces, double thickness)
{
  if (openFaces.empty() || !swallowedFaces(solid, thickness).empty())
    return failure("not for this way");
  Outcome result = accept(hollowSkin(solid, openFaces, thickness));
  if (result.status != Velt::Ok)
    return result;
  TopTools_MapOfShape open;
  for (const TopoDS_Shape& face : openFaces)
    open.Add(face);
  std::vector<TopoDS_Shape> closed, walls;
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
    if (!open.Contains(face))
      closed.push_back(face);
  for (const Made& made : result.made)
    walls.push_back(made.what);
  if (crossesItself(result.shape) || !keepsDistance(walls, closed, thickness))
    return failure("the walls would meet");
  return result;
}

// Walls by cutting the smaller of the solid and its offset out of the larger one, and then the openings.
Outcome shellByCutting(const TopoDS_Shape& solid, const std::vector<TopoDS_Shape>& openFaces, double thickness)
{
  // An opening is cut straight out. Beside a wall that rises from the open face it would cut that too.
  const FacesAtEdges around = facesAtEdges(solid);
  for (const TopoDS_Shape& face : openFaces)
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (const TopoDS_Face wall = faceAcross(around, TopoDS::Edge(edge), face); !wall.IsNull()) {
        const auto here = sideAt(TopoDS::Face(face), TopoDS::Edge(edge)), there = sideAt(wall, TopoDS::Edge(edge));
        if (!here || !there || here->normal.Dot(there->into) > 1e-3)
          return failure("a face between rising walls cannot be opened this way");
      }

  const Outcome moved = movedBody(solid, thickness);
  if (moved.status != Velt::Ok)
    return moved;
  const bool inside = thickness < 0;
  const TopoDS_Shape& outer = inside ? solid : moved.shape;
  const TopoDS_Shape& inner = inside ? moved.shape : solid;
  Outcome result = combine(Combine::subtract, outer, inner);

  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> sides;  // of the openings, with the faces they open
  for (const TopoDS_Shape& face : openFaces) {
    const std::vector<TopoDS_Shape> within = inside ? heirsOf(moved.history, face) : std::vector<TopoDS_Shape>{face};
    for (const TopoDS_Shape& floor : within) {
      const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(floor));
      if (!plane)
        return failure("a bent face with smooth neighbours cannot be opened");
      const gp_Vec out = gp_Vec(plane->Axis().Direction()) * (2 * std::abs(thickness));
      if (result.status == Velt::Ok) {
        BRepPrimAPI_MakePrism opening(floor, out);
        Outcome opened = combine(Combine::subtract, result.shape, opening.Shape());
        for (const TopoDS_Shape& edge : entitiesOf(floor, TopAbs_EDGE))
          for (const TopoDS_Shape& side : opening.Generated(edge))
            for (const TopoDS_Shape& now : heirsOf(opened.history, side))
              sides.emplace_back(now, face);
        result = then(std::move(result), std::move(opened));
      }
    }
  }
  if (result.status != Velt::Ok)
    return result;
  std::vector<TopoDS_Shape> fresh;
  for (const auto& side : sides)
    fresh.push_back(side.first);
  Outcome joined = cleanBeside(result.shape, fresh);
  for (auto& side : sides)
    side.first = heirsOf(joined.history, side.first).front();
  result = then(std::move(result), std::move(joined));

  // The solid's own faces live on, whichever side they are on; those of the offset are made from them.
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE)) {
    uint32_t part = 0;
    for (const TopoDS_Shape& wall : heirsOf(moved.history, face))
      for (const TopoDS_Shape& now : heirsOf(result.history, wall))
        result.made.push_back({now, Role::offset, 0, part++, {face}});
  }
  addNewFaces(result, solid, sides);
  return result;
}

}  // namespace

Outcome shellBody(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& openFaces, double thickness)
{
  if (!isDistance(thickness))
    return failure("the thickness makes no sense", Velt::InvalidInput);
  if (kindOf(body) != BodyKind::solid)
    return failure("only solids can be hollowed", Velt::NotApplicable);

  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> lumps;
  for (const TopoDS_Shape& solid : entitiesOf(body, TopAbs_SOLID)) {
    TopTools_MapOfShape own;
    for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
      own.Add(face);
    std::vector<TopoDS_Shape> open;
    for (const TopoDS_Shape& face : openFaces)
      if (own.Contains(face))
        open.push_back(face);
    Outcome hollow = shellAtOnce(solid, open, thickness);
    if (hollow.status != Velt::Ok)
      hollow = shellByCutting(solid, open, thickness);
    if (hollow.status != Velt::Ok)
      return hollow;
    lumps.push_back(hollow.shape);
    if (!hollow.history.IsNull())
      result.history->Merge(hollow.history);
    result.made.insert(result.made.end(), hollow.made.begin(), hollow.made.end());
  }
  result.shape = bodyForm(compoundOf(lumps));
  if (lumps.size() > 1 && facesCollide(result.shape, body))
    return failure("the lumps would grow into each other");
  return result;
}

}  // namespace kel
