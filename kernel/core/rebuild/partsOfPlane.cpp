#include "partsOfPlane.h"

#include "toolVolume.h"

#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../join/edgeJoin.h"
#include "../join/flatJoin.h"
#include "../planar.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

Shapes bordersToOthers(const TopoDS_Shape& face, const Shapes& plane)
{
  return commonShapes(mapOf(entitiesOf(compoundOf(without(plane, {face})), TopAbs_EDGE)),
                      entitiesOf(face, TopAbs_EDGE));
}

bool isOn(const TopoDS_Shape& shape, const gp_Pnt& point)
{
  return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), shape).Value() < kSamePlace;
}

// Returns the direction in which a border is extended beyond the outline of the plane, because the shape over the plane may be
// wider: straight on, or halfway between both edges at a corner of the outline. A border that is tangent to the outline continues
// perpendicular to it.
gp_Vec beyond(const TopoDS_Edge& border, const TopoDS_Shape& end, const Shapes& outline, const gp_Dir& up)
{
  const gp_Vec inward = tangentFromEnd(border, end);
  gp_Vec sides, along;
  for (const TopoDS_Shape& edge : outline)
    if (contains(entitiesOf(edge, TopAbs_VERTEX), end))
    {
      along = tangentFromEnd(TopoDS::Edge(edge), end);
      sides += along;
    }
  if (sides.Magnitude() >= kSmoothAngle)
    return sides.Normalized() * (sides.Dot(inward) < 0 ? 1 : -1);
  if (along.CrossMagnitude(inward) >= kSmoothAngle)
    return -inward;
  const gp_Vec across = along.Crossed(up), chord(BRep_Tool::Pnt(TopoDS::Vertex(end)), middleOf(border));
  return across * (across.Dot(chord) < 0 ? 1 : -1);
}

// Returns the edges between a face and the others of its plane, extended by `reach` where they end at the outline of the plane.
Shapes longerBorders(const TopoDS_Shape& face, const Shapes& plane, double reach, const gp_Dir& up)
{
  const Shapes borders = bordersToOthers(face, plane), outline = bordersOf(compoundOf(plane)),
               own = without(entitiesOf(face, TopAbs_EDGE), borders);
  const TopTools_MapOfShape atEnd = mapOf(entitiesOf(compoundOf(own), TopAbs_VERTEX));
  Shapes all;
  for (const TopoDS_Shape& border : borders)
  {
    const TopoDS_Edge edge = TopoDS::Edge(border.Oriented(TopAbs_FORWARD));
    const bool isStraight = BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line;
    TopoDS_Vertex ends[] = {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)};
    for (TopoDS_Vertex& end : ends)
    {
      if (!atEnd.Contains(end))
        continue;
      const gp_Vec way = beyond(edge, end, outline, up);
      const TopoDS_Vertex last = BRepBuilderAPI_MakeVertex(BRep_Tool::Pnt(end).Translated(way * reach));
      if (isStraight && way.CrossMagnitude(tangentFromEnd(edge, end)) < kParallel)
        end = last;   // a single edge makes a single side face
      else
        all.push_back(BRepBuilderAPI_MakeEdge(end, last).Edge());
    }
    all.push_back(isStraight ? BRepBuilderAPI_MakeEdge(ends[0], ends[1]).Edge() : edge);
  }
  return all;
}

// Orients a wall that was built on the borders of a face so that its normals point away from the face.
Outcome lookingAway(const TopoDS_Shape& wall, const TopoDS_Face& face, const Shapes& plane)
{
  Outcome even = orientFaces(wall);   // the edges on which the wall stands run in either direction
  if (even.status != Velt::Ok)
    return even;
  for (const TopoDS_Shape& border : bordersToOthers(face, plane))
    if (const auto side = sideAt(face, TopoDS::Edge(border)))
      for (const TopoDS_Shape& part : entitiesOf(even.shape, TopAbs_FACE))
        if (const auto out = isOn(part, side->point) ? normalAt(TopoDS::Face(part), side->point) : std::nullopt)
        {
          if (out->Dot(side->into) > 0)
            even.shape.Reverse();
          return even;
        }
  return internalFailure("a border is too short");
}

// Describes a piece for `mergeVolume`: which of its faces is the far end, and from which edge or face each of the others was made.
ToolVolume drawn(const TopoDS_Shape& piece, const TopoDS_Shape& face, const FacePoint& middle, const Shapes& borders,
                 double distance)
{
  ToolVolume volume{piece, {}, {}};
  const gp_Vec way = gp_Vec(middle.normal) * distance;
  const gp_Pln end(middle.point.Translated(way), middle.normal);
  uint32_t part = 0;
  for (const TopoDS_Shape& side : entitiesOf(piece, TopAbs_FACE))
  {
    const std::optional<gp_Pln> own = planeOf(TopoDS::Face(side));
    if (own && own->Axis().IsParallel(end.Axis(), kParallel) && end.Distance(own->Location()) < kSamePlace)
    {
      volume.end = side;
      continue;
    }
    const auto isUnder = [&](const TopoDS_Shape& border) {
      return isOn(side, middleOf(TopoDS::Edge(border)).Translated(way / 2));
    };
    const auto border = std::find_if(borders.begin(), borders.end(), isUnder);
    const bool isWall = border != borders.end();
    volume.rest.push_back({side, Role::side, 0, isWall ? 0 : part++, {isWall ? *border : face}});
  }
  return volume;
}

// False if a border that was extended beyond a gap in the plane has cut off a part of the piece.
bool coversFace(const TopoDS_Shape& piece, const TopoDS_Shape& face)
{
  const gp_Pln plane = *planeOf(TopoDS::Face(face));
  double area = 0;
  for (const TopoDS_Shape& side : entitiesOf(piece, TopAbs_FACE))
    if (const std::optional<gp_Pln> own = planeOf(TopoDS::Face(side));
        own && own->Axis().IsParallel(plane.Axis(), kParallel) && plane.Distance(own->Location()) < kSamePlace)
      area += areaOf(side);
  return std::abs(area - areaOf(face)) < kSameShare * areaOf(face);
}

}   // namespace

Outcome cutOutAbove(const TopoDS_Shape& face, const std::vector<TopoDS_Shape>& plane, const TopoDS_Shape& shape,
                    double height)
{
  const std::optional<FacePoint> middle = innerPoint(TopoDS::Face(face));
  if (!middle)
    return internalFailure("the face is too thin");
  const gp_Vec up(middle->normal);
  constexpr double kMargin = 0.37;   // no round number, so that the walls do not end on other faces
  const double wider = std::abs(sizeOf(shape) - sizeOf(compoundOf(plane))),
               reach = 2 * wider + 2 * std::abs(height) + kMargin * sizeOf(face);
  gp_Trsf below;
  below.SetTranslation(up * -reach);
  const TopoDS_Shape borders = compoundOf(longerBorders(face, plane, reach, middle->normal));
  const TopoDS_Shape walls = BRepPrimAPI_MakePrism(borders.Moved(below), up * (2 * reach), true).Shape();
  const auto isOver = [&](const TopoDS_Shape& part, const FacePoint& foot) {
    return isOn(part, foot.point.Translated(up * height));
  };
  const auto isThere = [&](const TopoDS_Shape& one) { return hasEntities(one, TopAbs_FACE) && isOver(one, *middle); };
  // Cut with all walls at once: a face around a hole needs at least two to be cut off.
  Shapes sheets;
  for (const TopoDS_Shape& wall : shellsOf(entitiesOf(walls, TopAbs_FACE)))
  {
    const Outcome sheet = lookingAway(wall, TopoDS::Face(face), plane);
    if (sheet.status != Velt::Ok)
      return sheet;
    sheets.push_back(sheet.shape);
  }
  const Halves halves = cutBySheet(shape, bodyForm(compoundOf(sheets)));
  if (halves.front.status != Velt::Ok)
    return halves.front;
  Outcome part;
  part.shape = isThere(halves.back.shape) ? halves.back.shape : halves.front.shape;
  for (const TopoDS_Shape& one : partsOf(part.shape))
    if (isThere(one))
    {
      for (const TopoDS_Shape& other : without(plane, {face}))
        if (const std::optional<FacePoint> foot = innerPoint(TopoDS::Face(other)); foot && isOver(one, *foot))
          return internalFailure("what lies over the face cannot be told from the rest");
      part.shape = one;
      return part;
    }
  return internalFailure("nothing lies over the face");
}

// Makes the plane one face and moves it. The difference between the old and the new body is a layer, whose pieces over the given
// faces are merged with the body one by one.
Outcome pushPartsOfPlane(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance,
                         const std::function<Outcome(const TopoDS_Shape& whole, const TopoDS_Shape& face)>& pushWhole)
{
  const Shapes plane = withCoplanarNeighbours(body, faces[0]);
  if (plane.size() == 1 || !without(faces, plane).empty())
    return internalFailure("the faces are no parts of one plane");
  Outcome whole = joinFlatFaces(body, {plane});
  if (whole.status != Velt::Ok)
    return whole;
  Outcome joined = joinEdges(whole.shape, {});
  whole = then(std::move(whole), std::move(joined));
  const Shapes one = orientedAsIn(whole.shape, heirsOf(whole.history, faces[0]));
  if (whole.status != Velt::Ok || one.size() != 1)
    return internalFailure("the plane cannot be made one face");
  const Outcome moved = pushWhole(whole.shape, one[0]);
  if (moved.status != Velt::Ok)
    return moved;
  const Outcome between = distance > 0 ? combineInGivenPose(Combine::subtract, moved.shape, body)
                                       : combineInGivenPose(Combine::subtract, body, moved.shape);
  if (between.status != Velt::Ok)
    return between;

  Outcome result;
  result.shape = body;
  for (const TopoDS_Shape& face : faces)
  {
    const std::optional<FacePoint> middle = innerPoint(TopoDS::Face(face));
    const Shapes now = heirsOf(result.history, face);
    if (!middle || now.size() != 1)
      return internalFailure("another face would take this one away");
    const Outcome piece = cutOutAbove(face, plane, between.shape, distance / 2);
    if (piece.status != Velt::Ok)
      return piece;
    if (!coversFace(piece.shape, face))
      return internalFailure("a border cuts off more than the rest of the plane");
    const ToolVolume volume = drawn(piece.shape, face, *middle, bordersToOthers(face, plane), distance);
    if (volume.end.IsNull())
      return failure("the face would vanish");
    Outcome merged = mergeVolume(result.shape, now[0], volume, distance < 0);
    result = then(std::move(result), std::move(merged));
    if (result.status != Velt::Ok)
      return result;
  }
  return result;
}

}   // namespace kel
