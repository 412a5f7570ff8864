/*
 * Builds the parallel of an outline from the pieces that a roof plan leaves over. These become
 * stretches of parameters on the outline's edges; each is offset, fitted with a spline and made an
 * edge, and the edges are joined to a wire. The order of the stretches has to survive to the end,
 * as the history is matched by index.
 */
#include "creasedParallel.h"

#include "roofPlan.h"
#include "tolerances.h"
#include "wires.h"

#include <GeomConvert_ApproxCurve.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_TrimmedCurve.hxx>

namespace kel {

Outcome creasedParallel(const TopoDS_Wire& wire, const gp_Pln& plane, double distance)
{
  const BentOutline outline(wire, plane.Axis().Direction(), distance);
  const RoofPlan plan = roofPlan(outline);

  struct Stretch
  {
    size_t edge;
    double first, last;
  };
  std::vector<Stretch> stretches;
  for (const RoofPlan::Piece& piece : plan.pieces)
  {
    if (piece.isUsedUp)
      continue;
    // Border places may lie on another round, so they are brought to the round of the piece's
    // middle.
    const double middle = (piece.first + piece.last) / 2;
    const RoofPlan::Border &left = plan.borders[piece.left], &right = plan.borders[piece.right];
    const Stretch stretch = {piece.edge, outline.paramAt(outline.onRoundOf(left.to.after, middle), piece.edge),
                             outline.paramAt(outline.onRoundOf(right.to.before, middle), piece.edge)};
    // With no ridge between them, pieces of the same edge stay one stretch.
    const bool goesOn = !left.ridge && !stretches.empty() && stretches.back().edge == piece.edge;
    if (goesOn)
      stretches.back().last = stretch.last;
    else
      stretches.push_back(stretch);
  }
  std::vector<TopoDS_Edge> edges;
  for (const auto& [edge, first, last] : stretches)
  {
    // Geom_OffsetCurve moves towards tangent cross direction, which is to the right here, hence
    // the minus.
    const Handle(Geom_Curve) parallel =
      new Geom_OffsetCurve(outline.edges()[edge].curve, -outline.distance(), outline.up());
    GeomConvert_ApproxCurve fitted(new Geom_TrimmedCurve(parallel, first, last), kSamePlace, GeomAbs_C1, 200, 8);
    edges.push_back(fitted.HasResult() ? edgeAlong(fitted.Curve(), first, last) : TopoDS_Edge());
    if (edges.back().IsNull())
      return failure("an edge vanishes");
  }
  Outcome made = wireOf(edges);
  made.history = new BRepTools_History;
  if (made.status != Velt::Ok)
    return made;
  const std::vector<TopoDS_Edge> sources = edgesAlong(wire), now = edgesAlong(made.shape);
  for (size_t i = 0; i < now.size(); i++)
    made.history->AddModified(sources[outline.edges()[stretches[i].edge].source], now[i]);
  return made;
}

}   // namespace kel
