#include "patch.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "attempts.h"
#include "dome.h"
#include "image.h"
#include "patchwork.h"
#include "region.h"
#include "roundPatch.h"
#include "skin.h"
#include "spans.h"
#include "tolerances.h"
#include "wires.h"
#include "workpiece.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kLargestKink = 0.02;   // radians, to smooth neighbours
constexpr double kLeastEnclosed =
  1e-6;   // beside the square of its size; an outline that encloses less lies in no plane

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

// Whether the neighbours go on in the plane.
bool endIn(const gp_Pln& plane, const std::vector<PatchBorder>& borders)
{
  constexpr double kAngle = 1e-6;
  for (const PatchBorder& border : borders)
  {
    const BRepAdaptor_Curve curve(border.edge);
    for (const double param : alongSpans(curve, 4))
      if (!border.neighbours.empty() &&
          !gp_Dir(beyond(border.neighbours, curve.Value(param)).normal).IsParallel(plane.Axis().Direction(), kAngle))
        return false;
  }
  return true;
}

// Whether a patch goes on from its neighbours. It could also be folded back along them, and touch them as smoothly.
bool goesOn(const TopoDS_Shape& patch, const std::vector<PatchBorder>& borders, double size)
{
  const auto distanceOf = [&](const gp_Pnt& place) {
    return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place).Vertex(), patch).Value();
  };
  return std::all_of(borders.begin(), borders.end(), [&](const PatchBorder& border) {
    if (border.neighbours.empty())
      return true;
    const BRepAdaptor_Curve curve(border.edge);
    const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    const gp_Vec way = beyond(border.neighbours, middle).direction * (0.01 * size);
    return distanceOf(middle.Translated(way)) <= distanceOf(middle.Translated(-way));
  });
}

// With faces and borders told apart, once it is sound.
Outcome labelled(Outcome result)
{
  uint32_t side = 0, border = 0;
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    result.made.push_back({face, Role::side, side++, 0, {}});
  for (const TopoDS_Shape& edge : entitiesOf(result.shape, TopAbs_EDGE))
    result.made.push_back({edge, Role::border, border++, 0, {}});
  return accept(std::move(result));
}

// The area that a patch may have, as a multiple of the triangles between its boundary and its middle. A hemisphere has twice
// theirs.
double largestShare(double bulge)
{
  return 4 * (1 + 2 * bulge);
}

// Far larger than those triangles: the engine has swung out where nothing holds it.
bool swingsOut(const TopoDS_Shape& patch, const TopoDS_Wire& boundary, double bulge)
{
  std::vector<gp_Pnt> points;
  gp_XYZ middle;
  for (const TopoDS_Edge& edge : edgesAlong(boundary))
  {
    const Handle(Geom_Curve) curve = curveAlong(edge);
    for (const double param : alongSpans(GeomAdaptor_Curve(curve), 8))
    {
      points.push_back(curve->Value(param));
      middle += points.back().XYZ();
    }
  }
  middle /= double(points.size());
  double area = 0;
  for (size_t i = 0; i < points.size(); i++)
    area += gp_Vec(middle, points[i]).Crossed(gp_Vec(middle, points[(i + 1) % points.size()])).Magnitude() / 2;
  return areaOf(patch) > largestShare(bulge) * area;
}

// A patch can only cross itself where it leans over: seen from above its borders, it shows its back there.
bool leansOver(const TopoDS_Shape& patch)
{
  constexpr int kLooks = 12;
  bool isUp = false, isDown = false;
  for (const TopoDS_Shape& face : entitiesOf(patch, TopAbs_FACE))
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face));
    const double u = surface.FirstUParameter(), v = surface.FirstVParameter();
    for (int i = 0; i <= kLooks; i++)
      for (int j = 0; j <= kLooks; j++)
      {
        gp_Pnt point;
        gp_Vec du, dv;
        surface.D1(u + (surface.LastUParameter() - u) * i / kLooks, v + (surface.LastVParameter() - v) * j / kLooks,
                   point, du, dv);
        const double up = du.Crossed(dv).Z() * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
        (up > 0 ? isUp : isDown) = true;
      }
  }
  return isUp && isDown;
}

// Straight from one half of the boundary to the other.
Outcome ruledInside(const TopoDS_Wire& boundary)
{
  std::vector<TopoDS_Edge> edges = edgesAlong(boundary);
  if (edges.size() == 1)
  {
    const Handle(Geom_Curve) whole = curveAlong(edges[0]);
    const double first = whole->FirstParameter(), last = whole->LastParameter(), middle = (first + last) / 2;
    edges = {edgeAlong(whole, first, middle), edgeAlong(whole, middle, last)};
  }
  if (edges.size() != 2)
    return failure("the patch would reach far beyond its boundary");
  const Patchwork patchwork =
    patchworkOf({ruledSurfaces(ribbonOf({curveAlong(edges[0]), curveAlong(edges[1])->Reversed()}))});
  Outcome result;
  result.shape = bodyForm(patchwork.faces[0][0]);
  return labelled(std::move(result));
}

// From a ground, or from the plane that the engine lays through the borders.
Outcome filled(const std::vector<PatchBorder>& borders, const PatchInside& inside, const Handle(Geom_Surface) & ground,
               double size)
{
  constexpr double kSameParameter = 1e-5, kNear = 1e-4, kKink = 1e-2, kBend = 1e-1;   // how well it meets the borders
  BRepOffsetAPI_MakeFilling filling(3, 15, 2, false, kSameParameter, kNear, kKink, kBend, 8, ground.IsNull() ? 12 : 24);
  if (!ground.IsNull())
    filling.LoadInitSurface(BRepBuilderAPI_MakeFace(ground, Precision::Confusion()));
  bool smooth = false;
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
    smooth = true;
  }
  for (const TopoDS_Edge& edge : inside.edges)
    filling.Add(alone(edge), GeomAbs_C0, false);
  for (const gp_Pnt& point : inside.points)
    filling.Add(point);
  filling.Build();
  if (!filling.IsDone())
    return failure("the boundary cannot be filled");
  if (filling.G0Error() > kMeetingShare * size || (smooth && filling.G1Error() > kLargestKink))
    return failure("the patch would not meet its boundary");
  Outcome result;
  result.shape = bodyForm(filling.Shape());
  if (!goesOn(result.shape, borders, size))
    return failure("the patch would turn back at its boundary");
  for (const gp_Pnt& point : inside.points)
    if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), result.shape).Value() >
        kMeetingShare * size)
      return failure("the patch would miss a point");
  if (leansOver(result.shape) && crossesItself(result.shape))
    return failure("the patch would cross itself");
  return labelled(std::move(result));
}

Outcome bentPatch(const std::vector<PatchBorder>& borders, const PatchInside& inside, const TopoDS_Wire& wire)
{
  const auto isFree = [](const PatchBorder& border) { return border.neighbours.empty(); };
  const auto isOut = [&](const Outcome& made, double bulge) {
    return made.status == Velt::Ok && inside.edges.empty() && inside.points.empty() &&
           swingsOut(made.shape, wire, bulge);
  };
  if (!std::all_of(borders.begin(), borders.end(), isFree))
  {
    const Footprint footprint = footprintOf(wire);
    const Rise rise = riseOver(footprint, borders, inside.bulge);
    // From neighbours that lead away on all sides it would have to come back from afar. Whether the engine finds such a way
    // depends on the last digits.
    if (std::none_of(borders.begin(), borders.end(), isFree) && inside.edges.empty() && inside.points.empty() &&
        rise.spread > 2 * largestShare(inside.bulge))
      return failure("the patch would reach far beyond its boundary");
    std::vector<Way> ways;
    if (footprint.isRound && inside.edges.empty() && inside.points.empty() &&
        std::none_of(borders.begin(), borders.end(), isFree))
      ways.push_back({"hood", [&] { return roundPatchOver(wire, footprint, borders, rise, inside.withCurvature); }});
    // Long slots in shallow surfaces are met better from the plane.
    const Handle(Geom_Surface) dome = domeOver(wire, footprint, rise);
    const auto from = [&](const Handle(Geom_Surface) & start) {
      return [&, start] {
        Outcome bent = filled(borders, inside, start, sizeOf(wire));
        return isOut(bent, inside.bulge) ? failure("the patch would reach far beyond its boundary") : bent;
      };
    };
    ways.insert(ways.end(), {{"smooth, from a dome", from(dome)}, {"smooth, from the plane", from(nullptr)}});
    return tryWays(ways);
  }
  Outcome free = filled(borders, inside, nullptr, sizeOf(wire));
  return isOut(free, 0) ? ruledInside(wire) : free;
}

// All that a patch is made from.
TopoDS_Shape together(const std::vector<PatchBorder>& borders, const PatchInside& inside)
{
  std::vector<TopoDS_Shape> all(inside.edges.begin(), inside.edges.end());
  for (const PatchBorder& border : borders)
  {
    all.push_back(border.edge);
    for (const Neighbour& neighbour : border.neighbours)
      all.push_back(neighbour.face);
  }
  return compoundOf(all);
}

// The same elsewhere.
template<class F>
std::pair<std::vector<PatchBorder>, PatchInside> imageOf(std::vector<PatchBorder> borders, PatchInside inside,
                                                         const F& image, const gp_Trsf& way)
{
  for (PatchBorder& border : borders)
  {
    border.edge = TopoDS::Edge(image(border.edge));
    for (Neighbour& neighbour : border.neighbours)
      neighbour = {TopoDS::Edge(image(neighbour.edge)), TopoDS::Face(image(neighbour.face))};
  }
  for (TopoDS_Edge& edge : inside.edges)
    edge = TopoDS::Edge(image(edge));
  for (gp_Pnt& point : inside.points)
    point.Transform(way);
  return {std::move(borders), std::move(inside)};
}

Outcome patchHere(const std::vector<PatchBorder>& borders, const PatchInside& inside)
{
  const auto outlineOf = [](const std::vector<PatchBorder>& around) {
    const std::vector<TopoDS_Edge> chain = chained(around);
    return chain.empty() ? failure("the boundary is not one line", Velt::InvalidInput) : wireOf(chain);
  };
  const Outcome outline = outlineOf(borders);
  if (outline.status != Velt::Ok)
    return outline;
  const TopoDS_Wire wire = TopoDS::Wire(outline.shape);
  if (!isClosed(wire))
    return failure("the boundary is open", Velt::InvalidInput);
  const std::optional<gp_Pln> plane = planeOf(wire);
  if (plane && inside.edges.empty() && inside.points.empty() && endIn(*plane, borders))
    return regionOf({wire});

  // What lies between borders that bend is the engine's choice, and that depends on how they stand and on their size.
  constexpr double kLength = 8;
  if (areaVector(wire).Magnitude() < kLeastEnclosed * sizeOf(wire) * sizeOf(wire))
    return bentPatch(borders, inside, wire);
  const Footprint footprint = footprintOf(wire);
  gp_Trsf pose, scale;
  pose.SetTransformation(footprint.axes);
  scale.SetScaleFactor(kLength / footprint.length);
  pose.PreMultiply(scale);
  const Image laid({together(borders, inside)}, pose);
  const auto [there, within] = imageOf(borders, inside, laid, pose);
  return laid.back(bentPatch(there, within, TopoDS::Wire(outlineOf(there).shape)));
}

}   // namespace

Outcome patch(const std::vector<PatchBorder>& borders, const PatchInside& inside)
{
  if (!std::isfinite(inside.bulge) || inside.bulge < 0)
    return failure("the bulge is no size", Velt::InvalidInput);
  return onWorkpiece(
    together(borders, inside), {},
    [&](const Workpiece& piece) {
      const auto [there, within] = imageOf(borders, inside, piece.image, piece.there);
      return patchHere(there, within);
    },
    true);
}

}   // namespace kel
