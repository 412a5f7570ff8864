#include "patch.h"

#include "attempts.h"
#include "patchWays.h"
#include "region.h"
#include "tolerances.h"
#include "transformedBodies.h"
#include "workpiece.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// A patch without neighbours is one smooth face if it misses its boundary by less than this share of its size.
constexpr double kExactShare = 1e-5;

// Returns copies of the borders in the order in which they follow each other. Empty if they are not one chain.
std::vector<TopoDS_Edge> chained(const std::vector<PatchBorder>& borders)
{
  Handle(TopTools_HSequenceOfShape) edges = new TopTools_HSequenceOfShape, wires;
  for (const PatchBorder& border : borders)
    edges->Append(edgeAlong(curveAlong(border.edge)));   // the engine writes into what it is given
  ShapeAnalysis_FreeBounds::ConnectEdgesToWires(edges, kJoinGap, false, wires);
  if (wires.IsNull() || wires->Length() != 1)
    return {};
  return edgesAlong(wires->Value(1));
}

// True if all neighbours are tangent to the plane.
bool endIn(const gp_Pln& plane, const std::vector<PatchBorder>& borders)
{
  for (const PatchBorder& border : borders)
    for (const gp_Pnt& point : pointsAlong(border.edge, 4))
      if (!border.neighbours.empty() &&
          !gp_Dir(continuationAt(border.neighbours, point).normal).IsParallel(plane.Axis().Direction(), kParallel))
        return false;
  return true;
}

// Lists the faces and edges of a patch in `made`, and checks the patch.
Outcome labelled(Outcome result)
{
  uint32_t side = 0, border = 0;
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    result.made.push_back({face, Role::side, side++, 0, {}});
  for (const TopoDS_Shape& edge : entitiesOf(result.shape, TopAbs_EDGE))
    result.made.push_back({edge, Role::border, border++, 0, {}});
  return acceptIfSound(std::move(result));
}

Outcome bentPatch(const std::vector<PatchBorder>& borders, const PatchInside& inside, const TopoDS_Wire& outline)
{
  constexpr double kSteep = 0.5;   // least DomeShape::steepness of a patch that rises to one top
  // Largest DomeShape::areaRatio: between neighbours that lean outwards on all sides, a patch would become much larger
  // than its boundary.
  constexpr double kWidest = 8;
  const auto count =
    std::count_if(borders.begin(), borders.end(), [](const PatchBorder& border) { return border.neighbours.empty(); });
  const bool isEmpty = inside.edges.empty() && inside.points.empty(), isFree = isEmpty && count == long(borders.size());
  const auto bent = [&](double largestShare) {
    return Way{"bent as little as possible",
               [&, largestShare] { return smoothPatchIn(outline, borders, inside, largestShare); }};
  };
  std::vector<Way> ways;
  if (isFree)
  {
    const auto fromSideToSide = [&](bool mayFold) {
      return Way{"from side to side", [&, mayFold] { return patchBetweenSides(outline, mayFold); }};
    };
    ways = {bent(kExactShare), fromSideToSide(true)};
    // While a curve is moved, it changes at random whether the first way is exact enough, and the patch would jump.
    if (hasFourSides(outline))
      ways.insert(ways.begin(), fromSideToSide(false));
  }
  else if (isEmpty && count == 0)
  {
    const Footprint footprint = footprintOf(outline);
    const DomeShape dome = domeShapeOver(footprint, borders, inside.bulge);
    if (dome.areaRatio > kWidest * (1 + 2 * inside.bulge))
      return failure("the patch would reach far beyond its boundary");
    if (footprint.isRound && dome.steepness > kSteep)
      ways = {{"rising to one top", [=, &outline, &borders, &inside] {
                 return roundPatchOver(outline, footprint, borders, dome, inside.withCurvature);
               }}};
  }
  ways.push_back(bent(kMeetingShare));
  return tryWays(ways, [&](Outcome made) {
    if (made.status == Velt::Ok && crossesItself(made.shape))
      return failure("the patch would cross itself");
    return made.status == Velt::Ok ? labelled(std::move(made)) : made;
  });
}

// Returns everything from which a patch is made, as one shape.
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

Outcome patchHere(const std::vector<PatchBorder>& borders, const PatchInside& inside)
{
  const std::vector<TopoDS_Edge> chain = chained(borders);
  const Outcome outline = chain.empty() ? failure("the boundary is not one line", Velt::InvalidInput) : wireOf(chain);
  if (outline.status != Velt::Ok)
    return outline;
  const TopoDS_Wire wire = TopoDS::Wire(outline.shape);
  if (!isClosed(wire))
    return failure("the boundary is open", Velt::InvalidInput);
  const std::optional<gp_Pln> plane = planeOf(wire);
  if (plane && inside.edges.empty() && inside.points.empty() && endIn(*plane, borders))
    return regionOf({wire});
  return bentPatch(borders, inside, wire);
}

}   // namespace

Outcome patch(const std::vector<PatchBorder>& borders, const PatchInside& inside)
{
  if (!std::isfinite(inside.bulge) || inside.bulge < 0)
    return failure("the bulge is no size", Velt::InvalidInput);
  return runAtGoodSize(
    together(borders, inside), {},
    [&](const Workpiece& piece) {
      std::vector<PatchBorder> there = borders;
      for (PatchBorder& border : there)
      {
        border.edge = TopoDS::Edge(piece.image(border.edge));
        for (Neighbour& neighbour : border.neighbours)
          neighbour = imageOf(neighbour, piece.image);
      }
      PatchInside within = inside;
      for (TopoDS_Edge& edge : within.edges)
        edge = TopoDS::Edge(piece.image(edge));
      for (gp_Pnt& point : within.points)
        point.Transform(piece.transform);
      return patchHere(there, within);
    },
    true);
}

}   // namespace kel
