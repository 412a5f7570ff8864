// How edges are rounded and bevelled. The engine makes nearly all blends, but it also fails at corners that look simple. So there
// are four layers over it. Each has its own list of ways, and every way calls the layer below:
//
//   blendEdges         deals with fillets that already lie at the ends of the edges: it leaves them alone, or takes them away and
//                      makes them again together with the new blends
//   blendInGoodOrder   chooses what comes first: all edges at once, one half of the body, or one kind of edge
//   blendInGoodSize    chooses the size in which the body is worked on: free forms are only precise in some sizes
//   blendAtOnce        asks the engine in several ways (engineBlend.h), or does without it (wedges.h)

#include "blends.h"

#include "blendLimits.h"
#include "blendSteps.h"
#include "engineBlend.h"
#include "wedges.h"

#include "../budget.h"
#include "../disjointSets.h"
#include "../guarded.h"
#include "../join/faceJoin.h"
#include "../measure/nearest.h"
#include "../rebuild/collisions.h"
#include "../rebuild/lengths.h"
#include "../rebuild/noses.h"
#include "../roundNumbers.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"
#include "../tolerances.h"
#include "../transformedBodies.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Makes blends slightly narrower, by less than the engine's tolerance. If a blend just fits, the last digits of its size decide
// whether the engine succeeds, and with a slightly smaller size it does. The difference has to be larger than the noise that is
// removed from numbers before the next edit (roundNumbers.h).
std::vector<EdgeBlend> narrowed(std::vector<EdgeBlend> blends)
{
  for (EdgeBlend& blend : blends)
    for (double* const size : {&blend.radius, &blend.widthOnBase, &blend.widthOnOther})
      *size -= std::min(0.5 * kSameShare * *size,
                        std::clamp(10 * kRounding * *size, 2 * RoundNumbers::kNoise, 0.5 * Precision::Confusion()));
  return blends;
}

bool runsThrough(const TopoDS_Edge& edge, const gp_Pnt& point)
{
  return nearestOn(BRepAdaptor_Curve(edge), point).distance <= 10 * Precision::Confusion();
}

// True if the engine has left one of the edges sharp, as it may where several blends meet in a corner.
bool leavesEdge(const std::vector<WedgeChain>& chains, const TopoDS_Shape& blended)
{
  constexpr double kAlong = 0.01;   // angle; edges of other faces may only touch the place
  std::vector<Tangent> middles;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
    {
      const BRepAdaptor_Curve curve(blend.edge);
      middles.push_back(tangentAt(curve, (curve.FirstParameter() + curve.LastParameter()) / 2));
    }
  const auto runsAlong = [](const BRepAdaptor_Curve& curve, const Tangent& middle) {
    const CurvePlace nearest = nearestOn(curve, middle.point);
    return nearest.distance <= 10 * Precision::Confusion() &&
           tangentAt(curve, nearest.t).derivative.IsParallel(middle.derivative, kAlong);
  };
  for (const TopoDS_Shape& shape : entitiesOf(blended, TopAbs_EDGE))
    if (const TopoDS_Edge& edge = TopoDS::Edge(shape); !BRep_Tool::Degenerated(edge))
      if (std::any_of(middles.begin(), middles.end(), [&, box = boxOf(edge)](const Tangent& middle) {
            return !box.IsOut(middle.point) && runsAlong(edge, middle);
          }))
        return true;
  return false;
}

// Returns what is left of an edge after another blend has shortened it.
std::vector<EdgeBlend> restOf(const EdgeBlend& blend, const FacesAtEdges& before, const Outcome& after,
                              const std::vector<EdgeWithFaces>& now)
{
  const TopTools_ListOfShape& faces = before.FindFromKey(blend.edge);
  const Shapes one = heirsOf(after.history, faces.First()), other = heirsOf(after.history, faces.Last());
  const Shapes base = blend.base.IsNull() ? Shapes() : heirsOf(after.history, blend.base);
  std::vector<EdgeBlend> rest;
  for (const auto& [edge, a, b] : now)
    if (((contains(one, a) && contains(other, b)) || (contains(one, b) && contains(other, a))) &&
        runsThrough(blend.edge, middleOf(edge)))
    {
      rest.push_back(blend);
      rest.back().edge = edge;
      if (!blend.base.IsNull())
        rest.back().base = contains(base, a) ? a : b;
    }
  return rest;
}

// Counts the edges that were not to be blended and have disappeared, although both faces beside them are still there.
size_t othersUsedUp(const FacesAtEdges& facesAt, const std::vector<WedgeChain>& chains, double width,
                    const Outcome& blended)
{
  constexpr double kNothing = 0.01;   // as a share of the blend's width
  TopTools_MapOfShape chosen;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
      chosen.Add(blend.edge);
  const FacesAtEdges now = facesAtEdges(blended.shape);
  const std::vector<EdgeWithFaces> borders = edgesBetween(facesAt), bordersNow = edgesBetween(now);
  const TopTools_MapOfShape faces = mapOf(entitiesOf(blended.shape, TopAbs_FACE));
  const auto isFaceLeft = [&](const TopoDS_Face& face) { return !heirsAmong(faces, blended.history, face).empty(); };
  const auto isEdgeLeft = [&](const TopoDS_Edge& edge) {
    const std::vector<EdgeBlend> rest = restOf({edge}, facesAt, blended, bordersNow);
    return std::any_of(rest.begin(), rest.end(),
                       [&](const EdgeBlend& piece) { return sizeOf(piece.edge) > kNothing * width; });
  };
  return std::count_if(borders.begin(), borders.end(), [&](const EdgeWithFaces& border) {
    return !chosen.Contains(border.edge) && !now.Contains(border.edge) && isFaceLeft(border.one) &&
           isFaceLeft(border.other) && !isEdgeLeft(border.edge);
  });
}

// True if a new blend has replaced an older and narrower one. This can happen if its edge ends at a small step down to the older
// blend: the engine sometimes continues across the step.
bool goesOverFormer(const TopoDS_Shape& body, const FacesAtEdges& facesAt, const std::vector<WedgeChain>& chains,
                    const Outcome& blended)
{
  Shapes edges;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
      edges.push_back(blend.edge);
  const TopTools_MapOfShape ends = mapOf(entitiesOf(compoundOf(edges), TopAbs_VERTEX)),
                            left = mapOf(entitiesOf(blended.shape, TopAbs_FACE));
  const auto isGone = [&](const TopoDS_Shape& face) {
    return !face.IsNull() && heirsAmong(left, blended.history, face).empty();
  };
  for (const TopoDS_Shape& step : withAnyVertexOf(ends, entitiesOf(body, TopAbs_FACE)))
    if (const Shapes borders = entitiesOf(step, TopAbs_EDGE); borders.size() == 3 && isGone(step))
      for (const TopoDS_Shape& border : without(borders, withAnyVertexOf(ends, borders)))
        if (isGone(faceAcross(facesAt, TopoDS::Edge(border), step)))
          return true;
  return false;
}

// True if the edge ends in a vertex with two others, and is the only convex or the only concave one there.
bool isAloneOfItsKind(const FacesAtEdges& facesAt, const EdgesAtVertices& edgesAt, const TopoDS_Edge& edge)
{
  const auto isAlike = [&](const TopoDS_Shape& other) {
    return isConvex(facesAt, TopoDS::Edge(other)) == isConvex(facesAt, edge);
  };
  const Shapes corners = entitiesOf(edge, TopAbs_VERTEX);
  return std::any_of(corners.begin(), corners.end(), [&](const TopoDS_Shape& corner) {
    const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
    return edges.Extent() == 3 && std::count_if(edges.begin(), edges.end(), isAlike) == 1;
  });
}

// True if two of the edges end in a vertex where their faces only touch, as where a pipe rests on a plate.
bool endWhereFacesTouch(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains)
{
  TopTools_IndexedMapOfShape edges;
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    edges.Add(edge);
  // The ends of edges that are connected by faces around their vertex.
  DisjointSets ends(2 * size_t(edges.Extent() + 1));
  const auto numberOf = [&](const TopoDS_Shape& edge, bool isEnd) { return 2 * edges.FindIndex(edge) + isEnd; };
  for (const TopoDS_Shape& loop : entitiesOf(body, TopAbs_WIRE))
  {
    const std::vector<TopoDS_Edge> along = edgesAlong(loop);
    for (size_t i = 0; i < along.size(); ++i)
    {
      const TopoDS_Edge &edge = along[i], &next = along[(i + 1) % along.size()];
      ends.join(numberOf(edge, edge.Orientation() == TopAbs_FORWARD),
                numberOf(next, next.Orientation() != TopAbs_FORWARD));
    }
  }
  TopTools_DataMapOfShapeInteger known;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
      for (const bool isEnd : {false, true})
      {
        const TopoDS_Edge edge = TopoDS::Edge(blend.edge.Oriented(TopAbs_FORWARD));
        const TopoDS_Shape corner = isEnd ? TopExp::LastVertex(edge) : TopExp::FirstVertex(edge);
        const int set = ends.setOf(numberOf(edge, isEnd));
        if (!known.IsBound(corner))
          known.Bind(corner, set);
        else if (known(corner) != set)
          return true;
      }
  return false;
}

Outcome blendAtOnce(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool mayUseWedges)
{
  if (Outcome made = guarded("outlines", [&] { return blendOutlines(body, blends); }); made.status == Velt::Ok)
    return made;
  const auto engine = engineFor(body, blends);
  const std::vector<WedgeChain> chains = chainsOf(*engine, blends);
  if (engine->NbContours() == 0)
    return withReason(blendByWedges(body, chains, blends.size()),
                      "an edge does not lie between two faces that meet at an angle");
  for (const EdgeBlend& blend : blends)
    if (engine->Contour(blend.edge) == 0)
      return internalFailure("the engine mistakes an edge for smooth");
  const FacesAtEdges facesAt = facesAtEdges(body);
  BlendLimits limits(body);
  bool hasTip = false;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& edge : chain)
    {
      limits.add(edge.edge, facesAt, std::max({edge.radius, edge.widthOnBase, edge.widthOnOther}));
      hasTip |= leavesTip(facesAt, edge);
    }
  // At a tip, the engine may search forever for the border of the blend.
  if (hasTip)
    return blendByWedges(body, chains);
  // Where faces only touch, the engine may search for seconds for a patch between the blends of both.
  if (endWhereFacesTouch(body, chains))
    return withReason(blendByWedges(body, chains), "the blends have no room where faces touch in a point");
  const Check isSound = editCheck(body);
  const auto isAsWide = [&](const Made& blend) {
    std::vector<double> radii;   // of the fillets in this corner
    for (const WedgeChain& chain : chains)
      for (const EdgeBlend& edge : chain)
        if (blend.sources[0].IsSame(edge.edge))
          return hasRequestedWidth(facesAt, edge, TopoDS::Face(blend.what));
        else if (contains(entitiesOf(edge.edge, TopAbs_VERTEX), blend.sources[0]))
          radii.push_back(edge.radius);
    const bool isOfBalls = radii.size() == 3 && radii[0] > 0 && radii[1] == radii[0] && radii[2] == radii[0] &&
                           limits.edgesHaveSameConvexity() &&
                           facesAtVertices(body).FindFromKey(blend.sources[0]).Extent() == 3;
    return !isOfBalls || isOnSphere(TopoDS::Face(blend.what), radii[0]);
  };
  const auto check = [&](Outcome made) {
    if (made.status == Velt::Ok && leavesEdge(chains, made.shape))
      return internalFailure("an edge has no blend");
    if (made.status == Velt::Ok && goesOverFormer(body, facesAt, chains, made))
      return internalFailure("the blend goes on over a former one");
    if (made.status == Velt::Ok && limits.leavesSliver(body, made.shape))
      return internalFailure("the blend leaves a sliver beside it");
    if (made.status == Velt::Ok && !std::all_of(made.made.begin(), made.made.end(), isAsWide))
      return internalFailure("the blend is not as wide as asked for");
    return isSound(std::move(made));
  };
  const auto askNarrower = [&] { return blendByEngine(body, *engineFor(body, narrowed(blends)), limits); };
  const auto usedUpBy = [&](const Outcome& made) {
    return made.status == Velt::Ok ? othersUsedUp(facesAt, chains, limits.width(), made) : 0;
  };
  // If a blend just touches the border of a face, rounding decides whether it ends there, or continues beyond and uses up the next
  // edge. A slightly narrower blend may leave that edge.
  const auto ask = [&] {
    Outcome made = blendByEngine(body, *engine, limits);
    const size_t usedUp = usedUpBy(made);
    if (usedUp == 0)
      return made;
    Outcome narrower = guarded("slightly narrower", [&] { return check(askNarrower()); });
    return narrower.status == Velt::Ok && usedUpBy(narrower) < usedUp ? narrower : made;
  };
  const auto askInOrder = [&](const std::vector<WedgeChain>& ordered) {
    std::vector<EdgeBlend> all;
    for (const WedgeChain& chain : ordered)
      all.insert(all.end(), chain.begin(), chain.end());
    return blendByEngine(body, *engineFor(body, all), limits);
  };
  // Where convex and concave fillets meet in a corner, the engine only finds the patch between them if it is given the one that is
  // alone of its kind before the others.
  const auto askLoneOnesFirst = [&] {
    const EdgesAtVertices edgesAt = edgesAtVertices(body);
    const auto isLone = [&](const WedgeChain& chain) {
      return std::any_of(chain.begin(), chain.end(),
                         [&](const EdgeBlend& blend) { return isAloneOfItsKind(facesAt, edgesAt, blend.edge); });
    };
    std::vector<WedgeChain> ordered = chains;
    std::stable_partition(ordered.begin(), ordered.end(), isLone);
    return std::is_partitioned(chains.begin(), chains.end(), isLone)
             ? internalFailure("the edges are in this order already")
             : askInOrder(ordered);
  };
  std::vector<Way> ways = {{"by the engine", ask}, {"by the engine, slightly narrower", askNarrower}};
  if (mayUseWedges)
    ways.push_back({"wedges", [&] { return blendByWedges(body, chains); }});
  ways.push_back(
    {"by the engine, beside seams", [&] { return blendWithSeamsMoved(body, chains, blends, limits, true); }});
  ways.push_back({"by the engine, edges back", [&] {
                    const auto runsForward = [](const TopoDS_Edge& edge) { return !runsTowardsLowerX(edge); };
                    return blendByEngineOn(withEdgesReversed(body, runsForward), body, blends, limits);
                  }});
  // Where fillets of several radii meet in a corner, it depends on their order whether the engine finds the patch between them.
  if (std::any_of(chains.begin(), chains.end(),
                  [&](const WedgeChain& chain) { return chain[0].radius != chains[0][0].radius; }))
    ways.push_back({"by the engine, last edges first", [&] { return askInOrder({chains.rbegin(), chains.rend()}); }});
  if (blends[0].radius > 0)
    ways.push_back({"by the engine, lone edges first", askLoneOnesFirst});
  ways.push_back(
    {"by the engine, seams between corners", [&] { return blendWithSeamsMoved(body, chains, blends, limits, false); }});
  return tryWays(ways, check);
}

Outcome blendInThisSize(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool mayUseWedges = true)
{
  std::vector<TopoDS_Shape> edges;
  for (const EdgeBlend& blend : blends)
    edges.push_back(blend.edge);
  return withClosedEdgesDivided(body, edges, [&](const Outcome& divided) {
    return blendAtOnce(divided.shape, blendsOnHeirs(divided, blends), mayUseWedges);
  });
}

double leastWidth(const std::vector<EdgeBlend>& blends)
{
  double width = HUGE_VAL;
  for (const EdgeBlend& blend : blends)
    width = std::min(width, std::max({blend.radius, blend.widthOnBase, blend.widthOnOther}));
  return width;
}

// Returns the factor by which the body has to be scaled for precise free-form blends. The engine approximates these to within a
// fixed length, which has to be small compared with the blend.
double fineFactor(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  constexpr double kFineWidth = 24, kManageableSize = 1024;
  return std::exp2(std::round(std::log2(std::min(kFineWidth / leastWidth(blends), kManageableSize / sizeOf(body)))));
}

// True if all blends can be made exactly, but the engine has only approximated some, as it does between spheres.
bool isAnyApproximated(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, const Outcome& blended)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  bool isAnyFreeForm = false;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& edge : chain)
    {
      if (!hasExactBlend(facesAt, edge))
        return false;
      isAnyFreeForm |= std::any_of(blended.made.begin(), blended.made.end(), [&](const Made& made) {
        return made.sources[0].IsSame(edge.edge) && isFreeForm(made);
      });
    }
  return isAnyFreeForm;
}

// Blends the edges in the size in which free forms become precise, or in the body's own size if the result has gaps once it is
// scaled back. A sheet keeps the very edges at which it ends, because others may share them.
Outcome blendInFineSize(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool mayUseWedges)
{
  const double factor = fineFactor(body, blends);
  if (factor == 1)
    return blendInThisSize(body, blends, mayUseWedges);
  gp_Trsf scale;
  scale.SetScaleFactor(factor);
  const TransformedBodies there({body}, scale);
  std::vector<EdgeBlend> scaled = blends;
  for (EdgeBlend& blend : scaled)
  {
    blend.edge = TopoDS::Edge(there(blend.edge));
    if (!blend.base.IsNull())
      blend.base = TopoDS::Face(there(blend.base));
    for (double* const size : {&blend.radius, &blend.widthOnBase, &blend.widthOnOther})
      *size *= factor;
  }
  Outcome fine = blendInThisSize(there(body), scaled, mayUseWedges);
  if (fine.status != Velt::Ok)
    return fine;
  fine = acceptIfSound(there.mapBack(std::move(fine), there.imagesWithCorners(bordersOf(body))), {body});
  return fine.status == Velt::Ok ? fine : blendInThisSize(body, blends, mayUseWedges);
}

Outcome blendInGoodSize(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto isExact = [&](const EdgeBlend& blend) { return hasExactBlend(facesAt, blend); };
  if (!std::all_of(blends.begin(), blends.end(), isExact))
    return blendInFineSize(body, blends, true);
  Budget& budget = Budget::ofOperation();
  const double before = budget.spent();
  Outcome result = blendInThisSize(body, blends);
  if (result.status != Velt::Ok || std::none_of(result.made.begin(), result.made.end(), isFreeForm))
    return result;
  const std::vector<WedgeChain> chains = chainsOf(*engineFor(body, blends), blends);
  const bool isInexact = isAnyApproximated(body, chains, result);
  if (isInexact)
    if (Outcome exact = guarded("exactly", [&] { return blendByWedges(body, chains); }); exact.status == Velt::Ok)
      return exact;
  budget.allowMore(budget.spent() - before);          // the steps taken so far must not limit the next attempt
  return blendInFineSize(body, blends, !isInexact);   // wedges are the same in any size
}

// Blends some edges before the others. Where both meet in a corner, the second ones end at what the first have left.
Outcome blendInTwoSteps(const TopoDS_Shape& body, const std::vector<EdgeBlend>& first,
                        const std::vector<EdgeBlend>& second)
{
  Outcome result = blendInGoodSize(body, first);
  if (result.status != Velt::Ok)
    return result;

  const FacesAtEdges before = facesAtEdges(body);
  const std::vector<EdgeWithFaces> now = edgesBetween(facesAtEdges(result.shape));
  std::vector<EdgeBlend> left;
  std::vector<TopoDS_Shape> sources;   // the edge from which each of them is left
  for (const EdgeBlend& blend : second)
  {
    const std::vector<EdgeBlend> rest = restOf(blend, before, result, now);
    if (rest.empty())
      return failure("a blend leaves nothing of another edge");
    left.insert(left.end(), rest.begin(), rest.end());
    sources.resize(left.size(), blend.edge);
  }
  const auto engine = engineFor(result.shape, left);
  std::unique_ptr<BRepFilletAPI_LocalOperation> engineBefore;
  const std::vector<EdgeWithFaces> old = edgesBetween(before);
  const auto isOld = [&](const TopoDS_Edge& edge) {
    if (!engineBefore)
    {
      std::vector<EdgeBlend> all = first;
      all.insert(all.end(), second.begin(), second.end());
      engineBefore = engineFor(body, all);
    }
    return std::any_of(old.begin(), old.end(), [&](const EdgeWithFaces& one) {
      return engineBefore->Contour(one.edge) == 0 && runsThrough(one.edge, middleOf(edge));
    });
  };
  for (int contour = 1; contour <= engine->NbContours(); ++contour)
    for (int i = 1; i <= engine->NbEdges(contour); ++i)
      if (const TopoDS_Edge edge = engine->Edge(contour, i);
          std::none_of(left.begin(), left.end(), [&](const EdgeBlend& one) { return one.edge.IsSame(edge); }) &&
          isOld(edge))
        return failure("a blend would go on where another one has rounded a corner");
  Outcome next = blendInGoodSize(result.shape, left);
  for (Made& made : next.made)
  {
    const TopoDS_Shape& from = made.sources[0];
    auto source = std::find_if(left.begin(), left.end(), [&](const EdgeBlend& one) {
      return one.edge.IsSame(from) || contains(entitiesOf(one.edge, TopAbs_VERTEX), from);
    });
    if (source == left.end() && from.ShapeType() == TopAbs_EDGE)   // the blend continues along another edge
      source = std::find_if(left.begin(), left.end(), [&](const EdgeBlend& one) {
        return engine->Contour(one.edge) == engine->Contour(TopoDS::Edge(from));
      });
    made.sources = {sources[source == left.end() ? 0 : source - left.begin()]};
  }
  return then(std::move(result), std::move(next));
}

// Blends the concave edges before the convex ones, or the other way round.
Outcome oneKindFirst(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool isConvexFirst)
{
  const FacesAtEdges before = facesAtEdges(body);
  std::vector<EdgeBlend> first, second;
  for (const EdgeBlend& blend : blends)
    (isConvex(before, blend.edge) == isConvexFirst ? first : second).push_back(blend);
  if (first.empty() || second.empty())
    return internalFailure("all edges are of one kind");
  const auto cornersOf = [](const std::vector<EdgeBlend>& edges) {
    std::vector<TopoDS_Shape> corners;
    for (const EdgeBlend& one : edges)
      for (const TopoDS_Shape& corner : entitiesOf(one.edge, TopAbs_VERTEX))
        corners.push_back(corner);
    return mapOf(corners);
  };
  if (isConvexFirst && !cornersOf(first).HasIntersection(cornersOf(second)))
    return internalFailure("both kinds meet nowhere, and the other order has been tried");
  return blendInTwoSteps(body, first, second);
}

// Joins two edges at the end of a blend if the edge that ended between them is used up.
Outcome withoutCornersOfGoneEdges(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, Outcome blended)
{
  const TopTools_MapOfShape left = mapOf(entitiesOf(blended.shape, TopAbs_EDGE));
  TopTools_MapOfShape corners;
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    if (!left.Contains(edge))   // the engine's history reports many vertices as removed that are still there
      for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
        corners.Add(end);
  // A blend that was made in another size has new vertices, so compare their positions.
  const auto isEnd = [&](const TopoDS_Shape& corner) {
    return std::any_of(blends.begin(), blends.end(), [&](const EdgeBlend& blend) {
      const Shapes ends = entitiesOf(blend.edge, TopAbs_VERTEX);
      return std::any_of(ends.begin(), ends.end(), [&](const TopoDS_Shape& end) {
        return BRep_Tool::Pnt(TopoDS::Vertex(end)).Distance(BRep_Tool::Pnt(TopoDS::Vertex(corner))) < kSamePlace;
      });
    });
  };
  const EdgesAtVertices edgesAt = edgesAtVertices(blended.shape);
  for (int i = 1; i <= edgesAt.Extent(); ++i)
    if (edgesAt(i).Extent() == 2 && isEnd(edgesAt.FindKey(i)))
      corners.Add(edgesAt.FindKey(i));
  return withEdgesJoinedAt(corners, std::move(blended));
}

// True if the engine might mistake the edge for smooth, which it does below 6 degrees. To ask it takes longer in large bodies.
bool meetsAtSlightAngle(const FacesAtEdges& facesAt, const TopoDS_Edge& edge)
{
  constexpr double kSlight = 0.15;   // radians
  const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
  const auto here = sideAt(TopoDS::Face(faces.First()), edge), there = sideAt(TopoDS::Face(faces.Last()), edge);
  return !here || !there || here->normal.Angle(there->normal) < kSlight || BRep_Tool::MaxContinuity(edge) != GeomAbs_C0;
}

Outcome blendInGoodOrder(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  std::vector<EdgeBlend> slight, others;   // edges that the engine mistakes for smooth, and all others
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto mayLookSmooth = [&](const EdgeBlend& blend) { return meetsAtSlightAngle(facesAt, blend.edge); };
  if (blends.size() > 1 && std::any_of(blends.begin(), blends.end(), mayLookSmooth))
    guarded("edges told apart", [&] {
      const auto engine = engineFor(body, blends);
      for (const EdgeBlend& blend : blends)
        (engine->Contour(blend.edge) == 0 ? slight : others).push_back(blend);
      return Outcome();
    });
  std::vector<Way> ways;   // only those that apply, because once the budget is spent no other than the first is begun
  if (!slight.empty() && !others.empty())
    ways.push_back({"slight angles first", [&] { return blendInTwoSteps(body, slight, others); }});
  ways.push_back({"all at once", [&] { return blendInGoodSize(body, blends); }});
  constexpr double kNarrow = 0.05;   // hardly wider than the engine's own tolerances
  if (leastWidth(blends) < kNarrow)
    ways.push_back({"in a larger size", [&] { return blendInFineSize(body, blends, false); }});
  if (blends.size() > 3 && blends[0].radius > 0 && kindOf(body) == BodyKind::solid)
    ways.push_back({"in halves", [&] { return editCheck(body)(blendInHalves(body, blends, blendInGoodSize)); }});
  if (blends.size() > 1)
  {
    ways.push_back({"concave edges first", [&] { return oneKindFirst(body, blends, false); }});
    ways.push_back({"convex edges first", [&] { return oneKindFirst(body, blends, true); }});
  }
  Outcome result = tryWays(ways);
  return result.status == Velt::Ok ? withoutCornersOfGoneEdges(body, blends, std::move(result)) : result;
}

// Returns the edges with those that continue them smoothly.
std::vector<EdgeBlend> withContinuations(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  std::vector<EdgeBlend> all;
  for (const WedgeChain& chain : chainsOf(*engineFor(body, blends), blends))
    all.insert(all.end(), chain.begin(), chain.end());
  return all;
}

// Blends the edges of a body in which all edges run forward. Edges that a boolean has joined may run one way here and the other way
// in a mirrored body, and the engine would then treat the two differently.
Outcome withEdgesForward(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends,
                         Outcome (*blend)(const TopoDS_Shape&, const std::vector<EdgeBlend>&))
{
  Outcome there = withEdgesReversed(body, runsTowardsLowerX);
  if (there.status != Velt::Ok)
    return blend(body, blends);
  Outcome made = withSourcesIn(body, there, blend(there.shape, blendsOnHeirs(there, blends)));
  return then(std::move(there), std::move(made));
}

Outcome blended(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  return haveRoom(facesAtEdges(body), blends) ? withEdgesForward(body, blends, blendInGoodOrder)
                                              : failure("the blend is wider than a face beside it");
}

Outcome betweenCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  return blendBetweenCorners(body, blends, blendInGoodSize);
}

Outcome blendedWithFillets(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  return blendWithFillets(body, withContinuations(body, blends),
                          [](const TopoDS_Shape& sharp, const std::vector<EdgeBlend>& all) {
                            return tryWays({{"as they run", [&] { return blended(sharp, all); }},
                                            {"between corners", [&] { return betweenCorners(sharp, all); }}});
                          });
}

// Blends edges that end at existing fillets, as if these had been made later. Chamfers may also continue straight across the
// fillets.
Outcome blendedAtRounds(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const auto engine = engineFor(body, blends);
  if (std::any_of(blends.begin(), blends.end(),
                  [&](const EdgeBlend& blend) { return engine->Contour(blend.edge) == 0; }))
    return internalFailure("an edge does not lie between two faces that meet at an angle");
  const std::vector<WedgeChain> chains = chainsOf(*engine, blends);
  std::vector<EdgeBlend> all;
  for (const WedgeChain& chain : chains)
    all.insert(all.end(), chain.begin(), chain.end());
  std::vector<Way> ways = {{"below others", [&] { return blendBeforeFillets(body, all, blended); }}};
  if (blends[0].radius == 0)
    ways.insert(ways.begin(), {"straight across", [&] { return chamferAcrossFillets(body, chains); }});
  // This is for both rims of a plate with round corners, if nothing is left of the side faces between them.
  if (all.size() > kFewWedges)
    ways.push_back({"many wedges", [&] { return blendByWedges(body, chains, 2 * kFewWedges); }});
  return tryWays(ways);
}

// Blends the edges in a larger size. Edges with exact blends may continue in others with free-form blends, for which the body may
// be too small.
Outcome blendedAsTheyGoOn(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  constexpr size_t kMostEdges = 24;   // with more edges, the engine takes seconds to refuse a blend that is too large
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto isExact = [&](const EdgeBlend& blend) { return hasExactBlend(facesAt, blend); };
  const std::vector<EdgeBlend> all = withContinuations(body, blends);
  if (all.size() > kMostEdges || fineFactor(body, blends) <= 1 || !std::all_of(blends.begin(), blends.end(), isExact) ||
      std::all_of(all.begin(), all.end(), isExact) || !haveRoom(facesAt, all))
    return internalFailure("a larger size changes nothing");
  return blendInFineSize(body, all, false);
}

}   // namespace

Outcome blendEdges(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  if (blends.empty())
    return failure("no edge to blend", Velt::InvalidInput);
  const TopTools_MapOfShape edges = mapOf(entitiesOf(body, TopAbs_EDGE));
  for (const EdgeBlend& blend : blends)
  {
    const bool isChamfer = !blend.base.IsNull();
    if (!(isChamfer ? isLength(blend.widthOnBase) && isLength(blend.widthOnOther) : isLength(blend.radius)) ||
        !edges.Contains(blend.edge))
      return failure("a size or an edge makes no sense", Velt::InvalidInput);
    if (isChamfer && !contains(entitiesOf(blend.base, TopAbs_EDGE), blend.edge))
      return failure("an edge does not lie on its base face", Velt::InvalidInput);
  }
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (const EdgeBlend& blend : blends)
    if (const TopTools_ListOfShape& faces = facesAt.FindFromKey(blend.edge);
        faces.Extent() == 2 && meetSmoothly(TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), blend.edge))
      return failure("an edge does not lie between two faces that meet at an angle");
  if (!haveRoom(facesAt, blends))   // even if existing fillets are removed and made again, there is no room
    return failure("the blend is wider than a face beside it");
  const bool isSolid = kindOf(body) == BodyKind::solid, mayTouchOthers = isSolid && blends[0].radius > 0;
  const bool areFew = mayTouchOthers && entitiesOf(body, TopAbs_FACE).size() <= kMostFacesToReblend,
             isMixed = areFew && meetsOppositeFillet(body, blends);
  const auto withOthers = [&] { return withEdgesForward(body, blends, blendedWithFillets); };
  // The result should not depend on the order in which edges are rounded. If a free form fills the gap between an older fillet and
  // a new one, try to round both at once, which may give an exact corner. Where convex fillets meet concave ones (`isMixed`), the
  // result always depends on the order, so rounding all at once is tried first.
  const auto asTheyEnd = [&] {
    Outcome result = blended(body, blends);
    if (areFew && !isMixed && result.status == Velt::Ok &&
        std::any_of(result.made.begin(), result.made.end(), isFreeForm))
      if (Outcome even = guarded("with others", withOthers); even.status == Velt::Ok)
        return even;
    return result;
  };
  const auto parted = [&] {
    Shapes beside;
    for (const EdgeBlend& blend : blends)
      for (const TopoDS_Shape& face : facesAt.FindFromKey(blend.edge))
        beside.push_back(face);
    return editDividedAtNoses(
      body, beside, [&](const Outcome& divided) { return blended(divided.shape, blendsOnHeirs(divided, blends)); });
  };
  std::vector<Way> ways = {{"as they end", asTheyEnd}};
  if (mayTouchOthers)
    ways.insert(isMixed ? ways.begin() : ways.end(), {"with others", withOthers});
  if (isSolid)
    ways.push_back({"at rounds", [&] { return withEdgesForward(body, blends, blendedAtRounds); }});
  ways.push_back({"as they go on", [&] { return withEdgesForward(body, blends, blendedAsTheyGoOn); }});
  ways.push_back({"parted at noses", parted});
  if (mayTouchOthers && blends.size() > 1)   // a single edge is refused here as well, only later
    ways.push_back({"between corners", [&] { return withEdgesForward(body, blends, betweenCorners); }});
  Outcome result = tryWays(ways);
  return result.status == Velt::Ok ? applySetbacks(body, blends, std::move(result)) : result;
}

bool isNeedlesslyApproximated(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const Outcome& blended)
{
  // A blend that only touches the two faces beside its edge is exact enough.
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto runsOn = [&](const Made& blend) {
    if (!isFreeForm(blend) || !facesAt.Contains(blend.sources[0]))
      return false;
    const TopTools_ListOfShape& beside = facesAt.FindFromKey(blend.sources[0]);
    const Shapes others = without(entitiesOf(body, TopAbs_FACE), Shapes(beside.begin(), beside.end()));
    return mapOf(entitiesOf(blend.what, TopAbs_EDGE))
      .HasIntersection(mapOf(entitiesOf(compoundOf(heirsOfAll(blended.history, others)), TopAbs_EDGE)));
  };
  return std::any_of(blended.made.begin(), blended.made.end(), runsOn) &&
         isAnyApproximated(body, chainsOf(*engineFor(body, blends), blends), blended);
}

}   // namespace kel
