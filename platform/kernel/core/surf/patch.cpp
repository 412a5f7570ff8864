#include "patch.h"

#include "../solid/shapes.h"
#include "../solid/soundness.h"
#include "region.h"
#include "wires.h"

#include <BRepBuilderAPI_Copy.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

namespace {

constexpr double kLargestGap = 1e-3;    // to the boundary, as a part of its size
constexpr double kLargestKink = 0.02;   // radians, to smooth neighbours

// The same curve as an edge that belongs to no body: the engine writes into what it is given.
TopoDS_Edge alone(const TopoDS_Edge& edge)
{
  const Handle(Geom_Curve) curve = curveAlong(edge);
  return edgeAlong(curve, curve->FirstParameter(), curve->LastParameter());
}

// The edges as one chain; nothing when they are none.
std::vector<TopoDS_Edge> chained(const std::vector<PatchBorder>& borders)
{
  Handle(TopTools_HSequenceOfShape) edges = new TopTools_HSequenceOfShape, wires;
  for (const PatchBorder& border : borders)
    edges->Append(alone(border.edge));
  ShapeAnalysis_FreeBounds::ConnectEdgesToWires(edges, kJoinGap, false, wires);
  if (wires.IsNull() || wires->Length() != 1)
    return {};
  return edgesAlong(wires->Value(1));
}

}   // namespace

Outcome patch(const std::vector<PatchBorder>& borders, const std::vector<TopoDS_Edge>& inner)
{
  const std::vector<TopoDS_Edge> chain = chained(borders);
  const Outcome outline = chain.empty() ? failure("the boundary is not one line", Velt::InvalidInput) : wireOf(chain);
  if (outline.status != Velt::Ok)
    return outline;
  if (!isClosed(TopoDS::Wire(outline.shape)))
    return failure("the boundary is open", Velt::InvalidInput);
  const bool smooth =
    std::any_of(borders.begin(), borders.end(), [](const PatchBorder& border) { return !border.neighbours.empty(); });
  if (!smooth && inner.empty() && planeOf(outline.shape))
    return regionOf({TopoDS::Wire(outline.shape)});

  BRepOffsetAPI_MakeFilling filling(3, 15, 2, false, 1e-5, 1e-4, 1e-2, 1e-1, 8, 12);
  for (const PatchBorder& border : borders)
  {
    if (border.neighbours.empty())
    {
      filling.Add(alone(border.edge), GeomAbs_C0);
      continue;
    }
    const Neighbour& neighbour = border.neighbours.front();
    BRepBuilderAPI_Copy copy(neighbour.face, false);
    filling.Add(TopoDS::Edge(copy.ModifiedShape(neighbour.edge)), TopoDS::Face(copy.Shape()), GeomAbs_G1);
  }
  for (const TopoDS_Edge& edge : inner)
    filling.Add(alone(edge), GeomAbs_C0, false);
  filling.Build();
  if (!filling.IsDone())
    return failure("the boundary cannot be filled");
  if (filling.G0Error() > kLargestGap * sizeOf(outline.shape) || (smooth && filling.G1Error() > kLargestKink))
    return failure("the patch would not meet its boundary");

  Outcome result;
  result.shape = bodyForm(filling.Shape());
  uint32_t side = 0, border = 0;
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    result.made.push_back({face, Role::side, side++, 0, {}});
  for (const TopoDS_Shape& edge : entitiesOf(result.shape, TopAbs_EDGE))
    result.made.push_back({edge, Role::border, border++, 0, {}});
  return accept(std::move(result));
}

}   // namespace kel
