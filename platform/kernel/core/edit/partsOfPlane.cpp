/*
 * Moves some faces of a plane that edges divide into several, while its other faces stay. The
 * plane is first joined into one face and moved as a whole by the caller's function; what differs
 * between that body and the old one is a layer with all that could be added or taken away. Walls
 * along the borders to neighbours in the plane cut the piece over each face out of this layer. The
 * pieces are merged into the body one after the other, and the history of the result so far tells
 * where the next face is now.
 */
#include "partsOfPlane.h"

#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../planar.h"
#include "../shape/cleaning.h"
#include "../shape/edgeSides.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../tolerances.h"
#include "descent.h"
#include "drawnVolume.h"
#include "flatJoin.h"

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

// The borders to the rest of the plane. Those that end at the plane's own border go on straight, since what is added or taken
// away may be wider than the plane.
Shapes longerBorders(const TopoDS_Shape& face, const Shapes& borders, double reach)
{
  const Shapes others = without(entitiesOf(face, TopAbs_EDGE), borders);
  // A vertex shared with an edge that is no border lies on the plane's own border, and only there
  // does a border go on. Ends at which borders meet just each other stay, so that their walls join
  // there.
  const TopTools_MapOfShape atEnd = mapOf(entitiesOf(compoundOf(others), TopAbs_VERTEX));
  Shapes all;
  for (const TopoDS_Shape& border : borders)
  {
    const TopoDS_Edge edge = TopoDS::Edge(border.Oriented(TopAbs_FORWARD));
    const BRepAdaptor_Curve curve(edge);
    const bool isStraight = curve.GetType() == GeomAbs_Line;
    TopoDS_Vertex ends[] = {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)};
    for (TopoDS_Vertex& end : ends)
    {
      if (!atEnd.Contains(end))
        continue;
      const bool isLast = &end == &ends[1];
      gp_Pnt place;
      gp_Vec along;
      curve.D1(isLast ? curve.LastParameter() : curve.FirstParameter(), place, along);
      // The tangent points from the first parameter to the last, so the last end goes on with it
      // and the first one against it.
      place.Translate(along.Normalized() * (isLast ? reach : -reach));
      const TopoDS_Vertex beyond = BRepBuilderAPI_MakeVertex(place);
      // A bent border is kept and gets a straight edge along its tangent, which needs the old
      // `end`; so this comes before `end` is replaced. A straight border becomes one longer edge
      // after the loop.
      if (!isStraight)
        all.push_back(BRepBuilderAPI_MakeEdge(end, beyond).Edge());
      end = beyond;
    }
    all.push_back(isStraight ? BRepBuilderAPI_MakeEdge(ends[0], ends[1]).Edge() : edge);
  }
  return all;
}

// What lies between the old and the new plane, divided over the borders of one of its faces: the solid over that.
struct Layer
{
  const TopoDS_Shape& body;
  const Shapes& plane;
  TopoDS_Shape shape;
  double distance;

  Outcome pieceOver(const TopoDS_Shape& face, const FacePoint& middle, const Shapes& borders) const
  {
    constexpr double kMargin = 0.37;   // odd, not to end on other faces
    // For sizes of 14 and 10 and a distance of -2 this is 2 * 4 + 2.37 * 2 = 12.74.
    const double reach = 2 * (sizeOf(shape) - sizeOf(compoundOf(plane))) + (2 + kMargin) * std::abs(distance);
    gp_Trsf below;
    below.SetTranslation(gp_Vec(middle.normal) * -reach);
    // The walls stand from `reach` below the plane to `reach` above it, so they cross the layer
    // whichever sign the distance has.
    const TopoDS_Shape walls = BRepPrimAPI_MakePrism(compoundOf(longerBorders(face, borders, reach)).Moved(below),
                                                     gp_Vec(middle.normal) * (2 * reach), true)
                                 .Shape();
    Outcome piece;
    piece.shape = shape;
    // Halfway through the layer: for a distance of -4 it lies 2 behind the face. This one point
    // decides which half each cut leaves, and which lump is taken at the end.
    const gp_Pnt within = middle.point.Translated(gp_Vec(middle.normal) * (distance / 2));
    for (const TopoDS_Shape& wall : shellsOf(entitiesOf(walls, TopAbs_FACE)))
    {
      Halves halves = cutBySheet(piece.shape, wall);
      if (halves.front.status != Velt::Ok)
        return halves.front;
      const bool isBehind = Locator(halves.back.shape).locate(within) == TopAbs_IN;
      piece.shape = isBehind ? halves.back.shape : halves.front.shape;
    }
    // Lumps apart from each other can lie on the same side of all walls, so the cuts alone do not
    // single out the one over the face.
    for (const TopoDS_Shape& lump : entitiesOf(piece.shape, TopAbs_SOLID))
      if (Locator(lump).locate(within) == TopAbs_IN)
      {
        piece.shape = lump;
        return piece;
      }
    return noWay("nothing lies over the face");
  }
};

// The faces of the piece, and what they are made from: a wall from the border under it.
DrawnVolume drawn(const TopoDS_Shape& piece, const TopoDS_Shape& face, const FacePoint& middle, const Shapes& borders,
                  double distance)
{
  DrawnVolume volume{piece, {}, {}};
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
      const BRepAdaptor_Curve curve(TopoDS::Edge(border));
      // Half the way up from the middle of the border, the probe is clear of both the old plane
      // and the new one, so it finds the wall and not the faces that meet it at its foot or top.
      const gp_Pnt over = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2).Translated(way / 2);
      return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(over).Vertex(), side).Value() < kSamePlace;
    };
    const auto border = std::find_if(borders.begin(), borders.end(), isUnder);
    const bool isWall = border != borders.end();
    // Walls are told apart by their borders and have number 0. The other sides all come from the
    // face itself, so they are counted: 0, 1, 2.
    volume.rest.push_back({side, Role::side, 0, isWall ? 0 : part++, {isWall ? *border : face}});
  }
  return volume;
}

}   // namespace

// Stages: the plane in one face, moved; the layer between the old and the new body; of that the pieces over the faces, one after
// the other.
Outcome pushPartsOfPlane(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, double distance,
                         const std::function<Outcome(const TopoDS_Shape& whole, const TopoDS_Shape& face)>& pushWhole)
{
  const Shapes plane = continuedFlat(body, faces[0]);
  if (plane.size() == 1 || !without(faces, plane).empty())
    return noWay("the faces are no parts of one plane");
  Outcome whole = joinFlatFaces(body, {plane});
  if (whole.status != Velt::Ok)
    return whole;
  Outcome joined = joinEdges(whole.shape, {});
  whole = then(std::move(whole), std::move(joined));
  const Shapes one = asTheyStand(whole.shape, heirsOf(whole.history, faces[0]));
  if (whole.status != Velt::Ok || one.size() != 1)
    return noWay("the plane cannot be made one face");
  const Outcome moved = pushWhole(whole.shape, one[0]);
  if (moved.status != Velt::Ok)
    return moved;
  // The larger body comes first: the moved one when material is added, the old one when it is
  // taken away.
  const Outcome between = distance > 0 ? combineAsLaid(Combine::subtract, moved.shape, body)
                                       : combineAsLaid(Combine::subtract, body, moved.shape);
  if (between.status != Velt::Ok)
    return between;

  const Layer layer{body, plane, between.shape, distance};
  const FacesAtEdges facesAt = facesAtEdges(body);
  Outcome result;
  result.shape = body;
  for (const TopoDS_Shape& face : faces)
  {
    // Only edges with a face of the same plane across them need a wall. At the others the layer
    // ends by itself.
    Shapes borders;
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), face);
          !next.IsNull() && contains(plane, next))
        borders.push_back(edge);
    const std::optional<FacePoint> middle = innerPoint(TopoDS::Face(face));
    // The piece is cut over the face as it was in the old body, but merged where the face is now.
    // Earlier merges may have divided it or left nothing of it, and then there is no single face
    // to start from.
    const Shapes now = heirsOf(result.history, face);
    if (!middle || now.size() != 1)
      return noWay("another face would take this one away");
    const Outcome piece = layer.pieceOver(face, *middle, borders);
    if (piece.status != Velt::Ok)
      return piece;
    const DrawnVolume volume = drawn(piece.shape, face, *middle, borders, distance);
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
