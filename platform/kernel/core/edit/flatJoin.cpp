/*
 * Joins flat faces that lie in one plane by collecting their outer edges and walking these into
 * closed wires of one new face. Edges that two faces of a group share drop out. Faces that go
 * together are found by following smooth edges between planes. The new faces take the place of the
 * old ones in a single exchange, with a history of what became of faces and edges.
 */
#include "flatJoin.h"

#include "../planar.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// An edge as a border runs along it, the face on its left.
struct Side
{
  TopoDS_Edge edge;
  TopoDS_Vertex start, end;
  bool used = false;

  // Both tangents point the way the border runs. On a reversed edge the border starts at the
  // curve's last parameter, so there the tangent is turned round.
  gp_Vec leaving() const { return along(edge.Orientation() != TopAbs_REVERSED, 1); }
  gp_Vec arriving() const { return along(edge.Orientation() == TopAbs_REVERSED, -1); }

private:
  gp_Vec along(bool atFirst, double sign) const
  {
    const BRepAdaptor_Curve curve(edge);
    gp_Pnt point;
    gp_Vec tangent;
    curve.D1(atFirst ? curve.FirstParameter() : curve.LastParameter(), point, tangent);
    return tangent * (atFirst ? sign : -sign);
  }
};

// Edges that only one of the faces has bound them all together. They are followed from corner to corner until each border is
// back at its start. Null when one does not close.
TopoDS_Face joined(const std::vector<TopoDS_Shape>& faces)
{
  // Needs at least one face, and the first one flat: its plane carries the result.
  const gp_Pln plane = *planeOf(TopoDS::Face(faces[0]));
  const gp_Dir up = plane.Axis().Direction();
  // The map takes shapes of opposite orientation as the same, so an edge between two faces counts
  // 2 though each runs it its own way.
  TopTools_DataMapOfShapeInteger uses;
  for (const TopoDS_Shape& face : faces)
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (int* count = uses.ChangeSeek(edge.Current()))
        ++*count;
      else
        uses.Bind(edge.Current(), 1);
  std::vector<Side> sides;
  for (const TopoDS_Shape& face : faces)
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (uses.Find(edge.Current()) == 1)
      {
        const TopoDS_Edge& side = TopoDS::Edge(edge.Current());
        // Given true, the vertices follow the edge's orientation, so that `start` and `end` fit
        // the border and not the curve.
        sides.push_back({side, TopExp::FirstVertex(side, true), TopExp::LastVertex(side, true)});
      }

  BRep_Builder builder;
  TopoDS_Face result;
  builder.MakeFace(result, new Geom_Plane(plane), Precision::Confusion());
  for (Side& first : sides)
  {
    if (first.used)
      continue;
    TopoDS_Wire wire;
    builder.MakeWire(wire);
    for (Side* side = &first;;)
    {
      side->used = true;
      builder.Add(wire, side->edge);
      if (side->end.IsSame(first.start))
        break;
      // Where several borders touch in a corner, the next is the one that bounds the same piece of the face.
      Side* next = nullptr;
      double least = HUGE_VAL;
      const gp_Vec back = -side->arriving();
      for (Side& other : sides)
        if (!other.used && other.start.IsSame(side->end))
        {
          // Measured clockwise from the way back, seen from above, the smallest turn keeps the
          // face on the left. Having come from the west, north is at 90 degrees and south at 270,
          // so north is taken. Going straight back gives 0 and becomes 360, the last choice.
          double turn = -back.AngleWithRef(other.leaving(), up);
          if (turn <= Precision::Angular())
            turn += 2 * M_PI;
          if (turn < least)
          {
            least = turn;
            next = &other;
          }
        }
      if (!next)
        return {};
      side = next;
    }
    wire.Closed(true);
    builder.Add(result, wire);
  }
  return result;
}

}   // namespace

bool areFlush(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge)
{
  return planeOf(one) && planeOf(other) && meetSmoothly(one, other, edge);
}

std::vector<TopoDS_Shape> continuedFlat(const TopoDS_Shape& body, const TopoDS_Shape& face)
{
  for (const std::vector<TopoDS_Shape>&plane :
       facesInOne(body, [](const TopoDS_Edge&edge, const TopoDS_Face&one, const TopoDS_Face&other) {
         return areFlush(one, other, edge);
       }))
    if (std::any_of(plane.begin(), plane.end(), [&](const TopoDS_Shape& one) { return one.IsSame(face); }))
      return plane;
  return {face};
}

Outcome joinFlatFaces(const TopoDS_Shape& body, const std::vector<std::vector<TopoDS_Shape>>& groups)
{
  Outcome result;
  result.history = new BRepTools_History;
  Handle(BRepTools_ReShape) exchange = new BRepTools_ReShape;
  for (const std::vector<TopoDS_Shape>& faces : groups)
  {
    const TopoDS_Face whole = joined(faces);
    if (whole.IsNull())
      continue;
    TopTools_MapOfShape left;
    for (const TopoDS_Shape& edge : entitiesOf(whole, TopAbs_EDGE))
      left.Add(edge);
    // The first face gives its place to the new one and the rest are taken out, so the new face
    // comes in once.
    exchange->Replace(faces[0], whole);
    for (const TopoDS_Shape& face : faces)
    {
      result.history->AddModified(face, whole);
      if (!face.IsSame(faces[0]))
        exchange->Remove(face);
      // Edges on the outer border are reused in the new face and need no entry; the others are
      // gone.
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (!left.Contains(edge))
          result.history->Remove(edge);
    }
  }
  result.shape = bodyForm(exchange->Apply(body));
  return result;
}

}   // namespace kel
