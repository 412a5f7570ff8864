#include "blendRequest.h"
#include "overLines.h"

#include "../attempts.h"
#include "../budget.h"
#include "../guarded.h"
#include "../rebuild/collisions.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <iterator>
#include <optional>
#include <set>
#include <utility>

namespace kel {

namespace {

// Returns the edges with all that continue them smoothly, because a blend follows these.
std::vector<const Edge*> withSmoothContinuations(std::vector<const Edge*> edges)
{
  constexpr double kSmooth = 0.1;   // larger than the angles past which the engine continues a blend
  std::set<const Edge*> known(edges.begin(), edges.end());
  for (size_t i = 0; i < edges.size(); ++i)
  {
    const Edge* const edge = edges[i];
    for (const Vertex* end : {edge->start, edge->end})
      for (const Edge* next : end ? end->edges : std::vector<Edge*>())
        if (tangentFromEnd(next->shape, end->shape).IsOpposite(tangentFromEnd(edge->shape, end->shape), kSmooth) &&
            known.insert(next).second)
          edges.push_back(next);
  }
  return edges;
}

// Returns the faces that touch the edges, even if only in a vertex.
std::set<const Face*> facesAround(const std::vector<const Edge*>& edges)
{
  std::set<const Face*> faces;
  const auto addFacesAt = [&](const Edge* edge) {
    for (const Coedge* use : edge->uses)
      if (use->loop)
        faces.insert(use->loop->face);
  };
  for (const Edge* edge : edges)
  {
    addFacesAt(edge);
    for (const Vertex* end : {edge->start, edge->end})
      for (const Edge* next : end ? end->edges : std::vector<Edge*>())
        addFacesAt(next);
  }
  return faces;
}

// True if the borders of a sheet are still exact after a blend: they have pcurves on its faces, and all edges that end at their
// vertices reach these within tolerance.
bool fits(const Shapes& borders, const TopoDS_Shape& sheet)
{
  const FacesAtEdges facesAt = facesAtEdges(sheet);
  double first = 0, last = 0;
  for (const TopoDS_Shape& border : borders)
    for (const TopoDS_Shape& face : facesAt.FindFromKey(border))
      if (BRep_Tool::CurveOnSurface(TopoDS::Edge(border), TopoDS::Face(face), first, last).IsNull())
        return false;
  const TopTools_MapOfShape corners = mapOf(entitiesOf(compoundOf(borders), TopAbs_VERTEX));
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i)); !BRep_Tool::Degenerated(edge))
      for (TopExp_Explorer end(edge, TopAbs_VERTEX); end.More(); end.Next())
        if (const TopoDS_Vertex& corner = TopoDS::Vertex(end.Current()); corners.Contains(corner))
          if (const gp_Pnt reached = BRepAdaptor_Curve(edge).Value(BRep_Tool::Parameter(corner, edge));
              reached.Distance(BRep_Tool::Pnt(corner)) > BRep_Tool::Tolerance(corner))
            return false;
  return true;
}

// Returns the body with one of its shells replaced.
TopoDS_Shape exchanged(const TopoDS_Shape& body, const TopoDS_Shape& skin, const TopoDS_Shape& now)
{
  if (body.IsSame(skin))
    return now;
  if (body.ShapeType() >= TopAbs_SHELL)
    return body;
  TopoDS_Shape result = body.EmptyCopied();
  for (TopoDS_Iterator part(body); part.More(); part.Next())
    BRep_Builder().Add(result, exchanged(part.Value(), skin, now));
  return result;
}

Outcome amongNeighbours(const Body& body, const Shell& shell, const std::set<const Face*>& around,
                        const std::vector<TopoDS_Shape>& parts, const Work& blend)
{
  Shapes near, far;
  for (const Face* face : body.faces)
    (around.count(face) ? near : far).push_back(face->shape);
  const TopoDS_Shape sheet = bodyForm(compoundOf(near));
  // The borders of the sheet are the edges that it shares with far faces. Edges with a single face would not be enough: where the
  // solid touches itself, four faces share an edge, and two of them may be in the sheet.
  const Shapes borders = commonShapes(mapOf(entitiesOf(compoundOf(far), TopAbs_EDGE)), entitiesOf(sheet, TopAbs_EDGE));
  Outcome result = runInOwnPose(sheet, parts, blend, false, borders);
  if (result.status != Velt::Ok)
    return result;
  const Shapes now = entitiesOf(result.shape, TopAbs_FACE);
  const auto isUsedUp = [&, there = mapOf(now)](const TopoDS_Shape& face) {
    return heirsAmong(there, result.history, face).empty();
  };
  // The new sheet fits in the place of the old one if both together are closed once one of them is reversed.
  if (!isClosedSkin(compoundOf({sheet, result.shape.Reversed()})) || !fits(borders, result.shape) ||
      std::any_of(near.begin(), near.end(), isUsedUp))
    return internalFailure("the blend reaches faces farther away");

  // The blend may also run into faces that the sheet does not touch: close behind it, or across a gap.
  Bnd_Box reach;
  for (const Made& made : result.made)
    reach.Add(boxOf(made.what));
  Shapes others;
  std::copy_if(far.begin(), far.end(), std::back_inserter(others),
               [&](const TopoDS_Shape& face) { return !boxOf(face).IsOut(reach); });
  if (!others.empty() &&
      facesCollide(compoundOf({compoundOf(others), result.shape}), compoundOf({compoundOf(others), sheet})))
    return internalFailure("the blend meets faces farther away");

  const TopoDS_Shape skin = entitiesOf(shapeOf(body), TopAbs_SHELL)[KelAccess::index(shell)];
  TopoDS_Shape whole = skin.EmptyCopied();
  for (const Face* face : shell.faces)
    if (!around.count(face))
      BRep_Builder().Add(whole, face->shape);
  for (const TopoDS_Shape& face : now)
    BRep_Builder().Add(whole, face);
  whole.Closed(true);
  result.shape = withoutStrayShells(exchanged(shapeOf(body), skin, whole), shapeOf(body));
  return result;
}

}   // namespace

Outcome blendLocally(const Body& body, const std::vector<const Edge*>& edges, const std::vector<TopoDS_Shape>& parts,
                     const BlendsInWorkpiece& blendsIn, const char* refusal)
{
  constexpr size_t kFew = 4;   // a sheet saves time if the shell has at least this many times its faces
  const std::vector<const Edge*> allEdges = withSmoothContinuations(edges);
  const std::set<const Face*> around = facesAround(allEdges);
  const Shell* const shell = around.empty() ? nullptr : (*around.begin())->shell;
  const auto isOfShell = [&](const Face* face) { return face->shell == shell; };
  const auto blend = [&](const Workpiece& piece) {
    return withReason(blendEdges(piece.body, blendsIn(piece)), refusal);
  };
  Budget& budget = Budget::ofOperation();
  const auto overLines = [&] {
    return guarded("over lines", [&] { return blendOverLines(body, allEdges, parts, blendsIn); });
  };
  const bool areLinesFirst = doLinesEndAtPatches(allEdges);
  const auto inBody = [&] {
    const double before = budget.spent();
    Outcome result = runInOwnPose(shapeOf(body), parts, blend, false);
    if (result.status == Velt::Ok || result.status == Velt::InvalidInput || areLinesFirst)
      return result;
    budget.allowMore(budget.spent() - before);
    Outcome joined = overLines();
    return joined.status == Velt::Ok ? joined : result;
  };
  if (areLinesFirst)
  {
    const double before = budget.spent();
    if (Outcome joined = overLines(); joined.status == Velt::Ok)
      return joined;
    budget.allowMore(budget.spent() - before);
  }
  if (!shell || !shell->lump->solid || kFew * around.size() > shell->faces.size() ||
      !std::all_of(around.begin(), around.end(), isOfShell))
    return inBody();
  std::optional<Outcome> approximated;   // used if the whole solid cannot be blended
  const auto alone = [&] {
    bool isInexact = false;
    const auto blendAndLook = [&](const Workpiece& piece) {
      if (shell->faces.size() <= kMostFacesToReblend && meetsOppositeFillet(piece.body, blendsIn(piece)))
        return internalFailure("the blend ends at others that turn the other way");
      Outcome result = blend(piece);
      isInexact = result.status == Velt::Ok && isNeedlesslyApproximated(piece.body, blendsIn(piece), result);
      return result;
    };
    const double before = budget.spent();
    Outcome result = amongNeighbours(body, *shell, around, parts, blendAndLook);
    if (result.status == Velt::Ok && isInexact)
      approximated = std::exchange(result, internalFailure("the whole solid may get a more exact blend"));
    if (result.status != Velt::Ok)
      budget.allowMore(budget.spent() - before);
    return result;
  };
  Outcome result = tryWays({{"among neighbours", alone}, {"in the body", inBody}});
  return result.status != Velt::Ok && approximated ? *approximated : result;
}

}   // namespace kel
