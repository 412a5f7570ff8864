/*
 * Merges flat faces by cancelling their common edges and building one face from the outline that
 * remains. `areFlush` and `withCoplanarNeighbours` find faces that continue each other, while
 * `joinFlatFaces` takes finished groups, swaps in the face that `joined` builds for each, and
 * records what became of the old faces and edges.
 */
#include "flatJoin.h"

#include "../faceLoops.h"
#include "../planar.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"

#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>

namespace kel {

namespace {

// Returns the face that is bounded by all edges that only one of the faces has. Null if these do not form closed loops.
TopoDS_Face joined(const std::vector<TopoDS_Shape>& faces)
{
  // Holds the edges met an odd number of times, whatever their orientation. Two squares with a
  // common edge give eight visits: the common edge is added and then removed, and six edges
  // remain.
  TopTools_MapOfShape once;
  for (const TopoDS_Shape& face : faces)
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (!once.Add(edge.Current()))
        once.Remove(edge.Current());
  const BRep_Builder builder;
  TopoDS_Face all, result;
  TopoDS_Wire borders;
  builder.MakeWire(borders);
  for (const TopoDS_Shape& face : faces)
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (once.Contains(edge.Current()))
        builder.Add(borders, edge.Current());
  // `all` is only a carrier for the unsorted borders, from which the loops are read. `result` gets
  // a separate wire for each loop, so holes are kept. The first face must be flat, because its
  // plane is used unchecked.
  for (TopoDS_Face* const face : {&all, &result})
    builder.MakeFace(*face, new Geom_Plane(*planeOf(TopoDS::Face(faces[0]))), Precision::Confusion());
  builder.Add(all, borders);
  try
  {
    for (const EdgeLoop& loop : visibleLoopsOf(all))
    {
      TopoDS_Wire wire;
      builder.MakeWire(wire);
      for (const EdgeUse& use : loop)
        builder.Add(wire, use.edge.Oriented(use.reversed ? TopAbs_REVERSED : TopAbs_FORWARD));
      // The builder does not set this flag itself when edges are added.
      wire.Closed(true);
      builder.Add(result, wire);
    }
  }
  catch (const Standard_Failure&)
  {
    // A null face tells `joinFlatFaces` to skip this group and go on with the others.
    return {};
  }
  return result;
}

}   // namespace

bool areFlush(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge)
{
  // Two flat faces that meet smoothly at an edge have the same normal there, so they lie in one
  // plane.
  return planeOf(one) && planeOf(other) && meetSmoothly(one, other, edge);
}

std::vector<TopoDS_Shape> withCoplanarNeighbours(const TopoDS_Shape& body, const TopoDS_Shape& face)
{
  for (const std::vector<TopoDS_Shape>&plane :
       connectedFaces(body, [](const TopoDS_Edge&edge, const TopoDS_Face&one, const TopoDS_Face&other) {
         return areFlush(one, other, edge);
       }))
    if (std::any_of(plane.begin(), plane.end(), [&](const TopoDS_Shape& one) { return one.IsSame(face); }))
      return plane;
  // Reached if no group contains the face, for example because it is curved.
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
    const TopTools_MapOfShape left = mapOf(entitiesOf(whole, TopAbs_EDGE));
    // The new face takes the place of the first one and the others are removed. Replacing each of
    // them would put it into the body several times.
    exchange->Replace(faces[0], whole);
    for (const TopoDS_Shape& face : faces)
    {
      result.history->AddModified(face, whole);
      if (!face.IsSame(faces[0]))
        exchange->Remove(face);
      // Edges missing from the new face are the ones that cancelled out, so the history reports
      // them as removed.
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (!left.Contains(edge))
          result.history->Remove(edge);
    }
  }
  // All groups are exchanged in one pass, so their faces must be those of `body` itself, and no
  // face may be in two groups.
  result.shape = bodyForm(exchange->Apply(body));
  return result;
}

}   // namespace kel
