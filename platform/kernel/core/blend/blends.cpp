#include "blends.h"

#include "blendLimits.h"
#include "blendSteps.h"
#include "wedges.h"

#include "../alarm.h"
#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../boolean/healing.h"
#include "../boolean/movedSeams.h"
#include "../budget.h"
#include "../guarded.h"
#include "../image.h"
#include "../measure/facePatch.h"
#include "../measure/nearest.h"
#include "../planar.h"
#include "../rebuild/cleanBeside.h"
#include "../rebuild/collisions.h"
#include "../rebuild/descent.h"
#include "../rebuild/lengths.h"
#include "../roundNumbers.h"
#include "../shape/edgeOnSurface.h"
#include "../shape/edgeSides.h"
#include "../shape/integration.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../surf/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gce_MakeCirc.hxx>
#include <gp_Circ.hxx>

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

namespace kel {

namespace {

// One face that has come of a chain of edges.
struct BlendFace
{
  explicit BlendFace(const TopoDS_Shape& blend) : face(blend)
  {
    double area = 0;
    gp_XYZ sum;
    integrateRoughly(TopoDS::Face(face), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
      area += weight * normal.Magnitude();
      sum += point.XYZ() * (weight * normal.Magnitude());
    });
    if (area != 0)
      middle = sum / area;
  }
  void consider(const TopoDS_Edge& edge, int number)
  {
    if (const CurvePlace nearest = nearestOn(BRepAdaptor_Curve(edge), middle); nearest.distance < distance)
      maker = number, place = nearest.t, distance = nearest.distance;
  }

  TopoDS_Shape face;
  gp_Pnt middle;
  int maker = 0;                           // the edge that it lies along,
  double place = 0, distance = HUGE_VAL;   // and where
};

// Of edges that go on smoothly in each other the engine says that one has made the blends of all. Blends at one edge, which
// other features have cut apart, are numbered as it runs.
void tellBlends(BRepFilletAPI_LocalOperation& engine, int contour, std::vector<Made>& made)
{
  std::vector<BlendFace> blends;
  std::vector<Bnd_Box> boxes;
  TopTools_MapOfShape met;
  for (int i = 1; i <= engine.NbEdges(contour); ++i)
  {
    boxes.push_back(boxOf(engine.Edge(contour, i)));
    for (const TopoDS_Shape& face : engine.Generated(engine.Edge(contour, i)))
      if (face.ShapeType() == TopAbs_FACE && met.Add(face))
        blends.emplace_back(face);
  }
  for (BlendFace& blend : blends)
    for (size_t i = 0; i < boxes.size(); ++i)
      if (boxes[i].Distance(Bnd_Box(blend.middle, blend.middle)) < blend.distance)
        blend.consider(engine.Edge(contour, int(i) + 1), int(i) + 1);
  std::stable_sort(blends.begin(), blends.end(), [](const BlendFace& a, const BlendFace& b) {
    return std::pair(a.maker, a.place) < std::pair(b.maker, b.place);
  });
  uint32_t part = 0;
  for (size_t i = 0; i < blends.size(); ++i)
  {
    part = i && blends[i].maker == blends[i - 1].maker ? part + 1 : 0;
    made.push_back({blends[i].face, Role::blend, 0, part, {engine.Edge(contour, blends[i].maker)}});
  }
}

// Three fillets of one radius leave a piece of a ball in their corner, which ends where it touches the three faces. What the
// engine fits there may lie elsewhere.
bool isOnBall(const TopoDS_Face& patch, double radius)
{
  constexpr int kSteps = 6;
  constexpr double kMost = 0.1;   // as a share of the radius; what is fitted sways by a few hundredths
  std::vector<gp_Pnt> corners;
  for (const TopoDS_Shape& corner : entitiesOf(patch, TopAbs_VERTEX))
    corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(corner)));
  if (corners.size() < 3)
    return true;
  const gp_Circ round = gce_MakeCirc(corners[0], corners[1], corners[2]);
  const double height = std::sqrt(std::max(0., radius * radius - round.Radius() * round.Radius()));
  const FacePatch ball(patch);
  double least = HUGE_VAL;
  for (const double side : {height, -height})
  {
    const gp_Pnt middle = round.Location().Translated(gp_Vec(round.Axis().Direction()) * side);
    double miss = 0;
    for (const double u : ball.samples(true, kSteps))
      for (const double v : ball.samples(false, kSteps))
        if (ball.contains({u, v}))
          miss = std::max(miss, std::abs(ball.surface().Value(u, v).Distance(middle) - radius));
    least = std::min(least, miss);
  }
  return least < kMost * radius;
}

bool isFreeForm(const Made& blend)
{
  const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(TopoDS::Face(blend.what), false).GetType();
  return kind > GeomAbs_Torus && kind != GeomAbs_SurfaceOfRevolution;
}

// Hollows of a solid that no blend touches. The engine at times loses them.
Shapes lostHollows(const TopoDS_Shape& body, const BRepFilletAPI_LocalOperation& engine, const TopoDS_Shape& blended)
{
  Shapes lost;
  if (entitiesOf(body, TopAbs_SOLID).size() != 1 || entitiesOf(blended, TopAbs_SOLID).size() != 1)
    return lost;
  const TopTools_MapOfShape left = mapOf(entitiesOf(blended, TopAbs_FACE));
  for (const TopoDS_Shape& shell : entitiesOf(body, TopAbs_SHELL))
  {
    const Shapes edges = entitiesOf(shell, TopAbs_EDGE);
    if (!left.HasIntersection(mapOf(entitiesOf(shell, TopAbs_FACE))) &&
        std::none_of(edges.begin(), edges.end(),
                     [&](const TopoDS_Shape& edge) { return engine.Contour(TopoDS::Edge(edge)) > 0; }))
      lost.push_back(shell);
  }
  return lost;
}

TopoDS_Shape withHollows(const TopoDS_Shape& body, const Shapes& hollows)
{
  const TopoDS_Shape old = entitiesOf(body, TopAbs_SOLID)[0];
  TopoDS_Shape solid = old.EmptyCopied();
  for (const Shapes& shells : {entitiesOf(old, TopAbs_SHELL), hollows})
    for (const TopoDS_Shape& shell : shells)
      BRep_Builder().Add(solid, shell);
  return bodyForm(solid);
}

// Runs an engine that knows its edges, and tells what it made from what.
Outcome byEngine(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation& engine, const BlendLimits& limits)
{
  {
    const Alarm alarm(entitiesOf(body, TopAbs_FACE).size());
    engine.Build();
  }
  if (!engine.IsDone())
    return failure("the blend does not fit: too large, or in the way of another one");

  Outcome result;
  result.shape = bodyForm(engine.Shape());
  dropStrayCurves(result.shape, body);
  const Shapes hollows = lostHollows(body, engine, result.shape);
  if (!hollows.empty())
    result.shape = withHollows(result.shape, hollows);
  // Before any blend is measured, for one that fits badly may have no end to its area.
  if (!limits.areKept(body, result.shape))
    return failure("the blend does not fit the faces beside it");
  result.history =
    new BRepTools_History(listOf({compoundOf(without(entitiesOf(body, TopAbs_SHELL), hollows))}), engine);
  for (int contour = 1; contour <= engine.NbContours(); contour++)
    tellBlends(engine, contour, result.made);
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
  {
    uint32_t part = 0;
    for (const TopoDS_Shape& face : engine.Generated(vertex))
      if (face.ShapeType() == TopAbs_FACE)
        result.made.push_back({face, Role::blend, 0, part++, {vertex}});
  }
  if (!limits.isOnItsSide(body, result))
    return failure("the blend does not fit the faces beside it");
  return withFittingPatches(body, std::move(result), limits.width(),
                            [&](const TopoDS_Shape& blended) { return limits.areKept(body, blended); });
}

template<class Engine, class Add>
std::unique_ptr<Engine> engineWith(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, Add&& add)
{
  // The engine follows smooth edges until it is back at the first one. Where others lead into a ring, it never is.
  auto engine = std::make_unique<Engine>(body);
  for (const EdgeBlend& blend : blends)
    if (engine->Contour(blend.edge) == 0)
    {
      const Alarm alarm;
      add(*engine, blend);
    }
  return engine;
}

std::unique_ptr<BRepFilletAPI_LocalOperation> engineFor(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  if (blends[0].radius > 0)
    return engineWith<BRepFilletAPI_MakeFillet>(
      body, blends, [](auto& engine, const EdgeBlend& blend) { engine.Add(blend.radius, blend.edge); });
  return engineWith<BRepFilletAPI_MakeChamfer>(body, blends, [](auto& engine, const EdgeBlend& blend) {
    engine.Add(blend.onBase, blend.onOther, blend.edge, blend.base);
  });
}

// A blend that just fits comes through or not by the last digits of its size. Slightly narrower it does, by less than what the
// engine takes for a width. Less than the noise of numbers would be gone when the body is laid flat for the next edit.
std::vector<EdgeBlend> narrowed(std::vector<EdgeBlend> blends)
{
  for (EdgeBlend& blend : blends)
    for (double* const size : {&blend.radius, &blend.onBase, &blend.onOther})
      *size -= std::min(0.5 * kSameShare * *size,
                        std::clamp(10 * kRounding * *size, 2 * Rounding::kNoise, 0.5 * Precision::Confusion()));
  return blends;
}

// The same on a body whose parts were exchanged one by one.
std::vector<EdgeBlend> blendsOf(const Outcome& exchanged, std::vector<EdgeBlend> blends)
{
  for (EdgeBlend& blend : blends)
  {
    blend.edge = TopoDS::Edge(heirsOf(exchanged.history, blend.edge)[0]);
    if (!blend.base.IsNull())
      blend.base = TopoDS::Face(heirsOf(exchanged.history, blend.base)[0]);
  }
  return blends;
}

// On a body that is the same but for how it is described.
Outcome byEngineOn(Outcome there, const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends,
                   const BlendLimits& limits)
{
  if (there.status != Velt::Ok)
    return there;
  Outcome made =
    withSourcesIn(body, there, byEngine(there.shape, *engineFor(there.shape, blendsOf(there, blends)), limits));
  return then(std::move(there), std::move(made));
}

// Round faces with their seams away from where the edges end, where the engine takes them for borders: across, or between these.
Grounds besideEnds(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, bool isAcross)
{
  TopTools_MapOfShape edges, ends;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
    {
      edges.Add(blend.edge);
      ends.Unite(mapOf(entitiesOf(blend.edge, TopAbs_VERTEX)));
    }
  Grounds grounds;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face)) &&
          ends.HasIntersection(mapOf(entitiesOf(edge, TopAbs_VERTEX))))
        if (const Handle(Geom_Surface) turned = isAcross ? turnedInItself(BRep_Tool::Surface(TopoDS::Face(face)), M_PI)
                                                         : withSeamBetweenCorners(TopoDS::Face(face), edges);
            !turned.IsNull())
          grounds.Bind(face, turned);
  return grounds;
}

Outcome besideSeams(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains,
                    const std::vector<EdgeBlend>& blends, const BlendLimits& limits, bool isAcross)
{
  const Grounds grounds = besideEnds(body, chains, isAcross);
  if (grounds.IsEmpty())
    return noWay("no seam ends at the edges");
  Outcome made = byEngineOn(withSeamsAside(body, grounds), body, blends, limits);
  return made.status == Velt::Ok ? withoutSeamsBetween(std::move(made), {body}) : made;
}

// Edges that continue each other smoothly, with the size of the first one given.
std::vector<WedgeChain> chainsOf(const BRepFilletAPI_LocalOperation& engine, const std::vector<EdgeBlend>& blends)
{
  std::vector<WedgeChain> chains(engine.NbContours());
  for (const EdgeBlend& blend : blends)
    if (WedgeChain& chain = chains[engine.Contour(blend.edge) - 1]; chain.empty())
      for (int i = 1; i <= engine.NbEdges(engine.Contour(blend.edge)); i++)
      {
        chain.push_back(blend);
        chain.back().edge = engine.Edge(engine.Contour(blend.edge), i);
      }
  return chains;
}

bool runsThrough(const TopoDS_Edge& edge, const gp_Pnt& point)
{
  return nearestOn(BRepAdaptor_Curve(edge), point).distance <= 10 * Precision::Confusion();
}

// Where several blends meet in a corner, the engine may leave one of the edges as it is.
bool leavesEdge(const std::vector<WedgeChain>& chains, const TopoDS_Shape& blended)
{
  std::vector<gp_Pnt> middles;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
      middles.push_back(middleOf(blend.edge));
  for (const TopoDS_Shape& shape : entitiesOf(blended, TopAbs_EDGE))
    if (const TopoDS_Edge& edge = TopoDS::Edge(shape); !BRep_Tool::Degenerated(edge))
      if (std::any_of(middles.begin(), middles.end(), [&, box = boxOf(edge)](const gp_Pnt& middle) {
            return !box.IsOut(middle) && runsThrough(edge, middle);
          }))
        return true;
  return false;
}

// What is left of an edge after another blend has shortened it.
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

// Counts the edges that nobody has chosen and of which the blends leave nothing, though both faces beside them are still there.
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

// Where an edge ends at a step down to a former blend, the engine may go on and put a wider one in the place of that.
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
  for (const TopoDS_Shape& step : withAnyOf(ends, entitiesOf(body, TopAbs_FACE)))
    if (const Shapes borders = entitiesOf(step, TopAbs_EDGE); borders.size() == 3 && isGone(step))
      for (const TopoDS_Shape& border : without(borders, withAnyOf(ends, borders)))
        if (isGone(faceAcross(facesAt, TopoDS::Edge(border), step)))
          return true;
  return false;
}

bool isConvex(const FacesAtEdges& facesAt, const TopoDS_Edge& edge)
{
  const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
  const auto one = sideAt(TopoDS::Face(faces.First()), edge);
  const auto other = sideAt(TopoDS::Face(faces.Last()), edge, 0.5, faces.Extent() == 1);
  return one && other && one->normal.Dot(other->into) < 0;
}

// Whether it is the only one of three edges in a corner that turns in, or stands out.
bool isAloneOfItsKind(const FacesAtEdges& facesAt, const EdgesAtCorners& edgesAt, const TopoDS_Edge& edge)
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

Outcome togetherAsTheyAre(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool mayUseWedges)
{
  if (Outcome made = guarded("outlines", [&] { return blendOutlines(body, blends); }); made.status == Velt::Ok)
    return made;
  const auto engine = engineFor(body, blends);
  for (const EdgeBlend& blend : blends)
    if (engine->Contour(blend.edge) == 0)
      return failure("an edge does not lie between two faces that meet at an angle");
  const std::vector<WedgeChain> chains = chainsOf(*engine, blends);
  const FacesAtEdges facesAt = facesAtEdges(body);
  BlendLimits limits(body);
  bool hasTip = false;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& edge : chain)
    {
      limits.add(edge.edge, facesAt, std::max({edge.radius, edge.onBase, edge.onOther}));
      hasTip |= leavesTip(facesAt, edge);
    }
  // The engine may look for the rim of a tip for ever.
  if (hasTip)
    return blendByWedges(body, chains);
  const Check isSound = soundEdit(body);
  const auto isAsWide = [&](const Made& blend) {
    std::vector<double> radii;   // of the fillets in this corner
    for (const WedgeChain& chain : chains)
      for (const EdgeBlend& edge : chain)
        if (blend.sources[0].IsSame(edge.edge))
          return hasItsWidth(facesAt, edge, TopoDS::Face(blend.what));
        else if (contains(entitiesOf(edge.edge, TopAbs_VERTEX), blend.sources[0]))
          radii.push_back(edge.radius);
    const bool isOfBalls = radii.size() == 3 && radii[0] > 0 && radii[1] == radii[0] && radii[2] == radii[0] &&
                           limits.areEven() && facesAtCorners(body).FindFromKey(blend.sources[0]).Extent() == 3;
    return !isOfBalls || isOnBall(TopoDS::Face(blend.what), radii[0]);
  };
  const auto check = [&](Outcome made) {
    if (made.status == Velt::Ok && leavesEdge(chains, made.shape))
      return noWay("an edge has no blend");
    if (made.status == Velt::Ok && goesOverFormer(body, facesAt, chains, made))
      return noWay("the blend goes on over a former one");
    if (made.status == Velt::Ok && limits.leavesSliver(body, made.shape))
      return noWay("the blend leaves a sliver beside it");
    if (made.status == Velt::Ok && !std::all_of(made.made.begin(), made.made.end(), isAsWide))
      return noWay("the blend is not as wide as asked for");
    return isSound(std::move(made));
  };
  const auto askNarrower = [&] { return byEngine(body, *engineFor(body, narrowed(blends)), limits); };
  const auto usedUpBy = [&](const Outcome& made) {
    return made.status == Velt::Ok ? othersUsedUp(facesAt, chains, limits.width(), made) : 0;
  };
  // Where a blend just touches the border of a face, its last digits say whether it ends there, or goes on beyond and along the
  // next edge.
  const auto ask = [&] {
    Outcome made = byEngine(body, *engine, limits);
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
    return byEngine(body, *engineFor(body, all), limits);
  };
  // Where fillets of both kinds meet in a corner, the engine only finds the patch between them when the one that is alone of its kind
  // comes before the others.
  const auto askLoneOnesFirst = [&] {
    const EdgesAtCorners edgesAt = edgesAtCorners(body);
    const auto isLone = [&](const WedgeChain& chain) {
      return std::any_of(chain.begin(), chain.end(),
                         [&](const EdgeBlend& blend) { return isAloneOfItsKind(facesAt, edgesAt, blend.edge); });
    };
    std::vector<WedgeChain> ordered = chains;
    std::stable_partition(ordered.begin(), ordered.end(), isLone);
    return std::is_partitioned(chains.begin(), chains.end(), isLone) ? noWay("the edges are in this order already")
                                                                     : askInOrder(ordered);
  };
  std::vector<Way> ways = {{"by the engine", ask}, {"by the engine, slightly narrower", askNarrower}};
  if (mayUseWedges)
    ways.push_back({"wedges", [&] { return blendByWedges(body, chains); }});
  ways.push_back({"by the engine, beside seams", [&] { return besideSeams(body, chains, blends, limits, true); }});
  ways.push_back({"by the engine, edges back", [&] {
                    const auto runsForward = [](const TopoDS_Edge& edge) { return !runsBack(edge); };
                    return byEngineOn(withEdgesReversed(body, runsForward), body, blends, limits);
                  }});
  // Where fillets of several radii meet in a corner, it depends on their order whether the engine finds the patch between them.
  if (std::any_of(chains.begin(), chains.end(),
                  [&](const WedgeChain& chain) { return chain[0].radius != chains[0][0].radius; }))
    ways.push_back({"by the engine, last edges first", [&] { return askInOrder({chains.rbegin(), chains.rend()}); }});
  if (blends[0].radius > 0)
    ways.push_back({"by the engine, lone edges first", askLoneOnesFirst});
  ways.push_back(
    {"by the engine, seams between corners", [&] { return besideSeams(body, chains, blends, limits, false); }});
  return tryWays(ways, check);
}

Outcome togetherInOneSize(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool mayUseWedges = true)
{
  std::vector<TopoDS_Shape> edges;
  for (const EdgeBlend& blend : blends)
    edges.push_back(blend.edge);
  return withLoopsDivided(body, edges, [&](const Outcome& divided) {
    return togetherAsTheyAre(divided.shape, blendsOf(divided, blends), mayUseWedges);
  });
}

// The size in which a blend of free form comes out fine, as a factor. The engine fits it to within a length, which has to be
// little beside the blend.
double fineFactor(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  constexpr double kFineWidth = 24, kManageableSize = 1024;
  double width = HUGE_VAL;
  for (const EdgeBlend& blend : blends)
    width = std::min(width, std::max({blend.radius, blend.onBase, blend.onOther}));
  return std::exp2(std::round(std::log2(std::min(kFineWidth / width, kManageableSize / sizeOf(body)))));
}

// The engine only comes near to some blends that have an exact form, as between balls.
bool comesNear(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, const Outcome& blended)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  bool isAnyNear = false;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& edge : chain)
    {
      if (!hasExactBlend(facesAt, edge))
        return false;
      isAnyNear |= std::any_of(blended.made.begin(), blended.made.end(),
                               [&](const Made& made) { return made.sources[0].IsSame(edge.edge) && isFreeForm(made); });
    }
  return isAnyNear;
}

// What comes out there may not fit together in the body's own size. A sheet goes on ending at the very same edges, by which it may
// hang together with others.
Outcome inFineSize(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool mayUseWedges)
{
  const double factor = fineFactor(body, blends);
  if (factor == 1)
    return togetherInOneSize(body, blends, mayUseWedges);
  gp_Trsf scale;
  scale.SetScaleFactor(factor);
  const Image there({body}, scale);
  std::vector<EdgeBlend> scaled = blends;
  for (EdgeBlend& blend : scaled)
  {
    blend.edge = TopoDS::Edge(there(blend.edge));
    if (!blend.base.IsNull())
      blend.base = TopoDS::Face(there(blend.base));
    for (double* const size : {&blend.radius, &blend.onBase, &blend.onOther})
      *size *= factor;
  }
  Outcome fine = togetherInOneSize(there(body), scaled, mayUseWedges);
  if (fine.status != Velt::Ok)
    return fine;
  fine = accept(there.back(std::move(fine), there.withCorners(bordersOf(body))), {body});
  return fine.status == Velt::Ok ? fine : togetherInOneSize(body, blends, mayUseWedges);
}

Outcome together(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto isExact = [&](const EdgeBlend& blend) { return hasExactBlend(facesAt, blend); };
  if (!std::all_of(blends.begin(), blends.end(), isExact))
    return inFineSize(body, blends, true);
  Budget& budget = Budget::ofOperation();
  const double before = budget.spent();
  Outcome result = togetherInOneSize(body, blends);
  if (result.status != Velt::Ok || std::none_of(result.made.begin(), result.made.end(), isFreeForm))
    return result;
  const std::vector<WedgeChain> chains = chainsOf(*engineFor(body, blends), blends);
  const bool isNear = comesNear(body, chains, result);
  if (isNear)
    if (Outcome exact = guarded("exactly", [&] { return blendByWedges(body, chains); }); exact.status == Velt::Ok)
      return exact;
  budget.allowMore(budget.spent() - before);   // what other ways have used up must not decide about the result
  return inFineSize(body, blends, !isNear);    // wedges are the same in any size
}

// Edges that turn in before those that stand out, or after them: where both meet in a corner, the second kind ends at what the
// first has left.
Outcome inTurns(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, bool isConvexFirst)
{
  const FacesAtEdges before = facesAtEdges(body);
  std::vector<EdgeBlend> first, second;
  for (const EdgeBlend& blend : blends)
    (isConvex(before, blend.edge) == isConvexFirst ? first : second).push_back(blend);
  if (first.empty() || second.empty())
    return noWay("all edges are of one kind");
  const auto cornersOf = [](const std::vector<EdgeBlend>& edges) {
    std::vector<TopoDS_Shape> corners;
    for (const EdgeBlend& one : edges)
      for (const TopoDS_Shape& corner : entitiesOf(one.edge, TopAbs_VERTEX))
        corners.push_back(corner);
    return mapOf(corners);
  };
  if (isConvexFirst && !cornersOf(first).HasIntersection(cornersOf(second)))
    return noWay("both kinds meet nowhere, and the other order has been tried");
  Outcome result = together(body, first);
  if (result.status != Velt::Ok)
    return result;

  const std::vector<EdgeWithFaces> now = edgesBetween(facesAtEdges(result.shape));
  std::vector<EdgeBlend> left;
  std::vector<TopoDS_Shape> sources;   // of those that are left
  for (const EdgeBlend& blend : second)
  {
    const std::vector<EdgeBlend> rest = restOf(blend, before, result, now);
    if (rest.empty())
      return failure("a blend leaves nothing of another edge");
    left.insert(left.end(), rest.begin(), rest.end());
    sources.resize(left.size(), blend.edge);
  }
  const auto engine = engineFor(result.shape, left), engineBefore = engineFor(body, blends);
  const std::vector<EdgeWithFaces> old = edgesBetween(before);
  const auto isOld = [&](const TopoDS_Edge& edge) {
    return std::any_of(old.begin(), old.end(), [&](const EdgeWithFaces& one) {
      return engineBefore->Contour(one.edge) == 0 && runsThrough(one.edge, middleOf(edge));
    });
  };
  for (int contour = 1; contour <= engine->NbContours(); contour++)
    for (int i = 1; i <= engine->NbEdges(contour); i++)
      if (const TopoDS_Edge edge = engine->Edge(contour, i);
          std::none_of(left.begin(), left.end(), [&](const EdgeBlend& one) { return one.edge.IsSame(edge); }) &&
          isOld(edge))
        return failure("a blend would go on where another one has rounded a corner");
  Outcome next = together(result.shape, left);
  for (Made& made : next.made)
  {
    const TopoDS_Shape& from = made.sources[0];
    auto source = std::find_if(left.begin(), left.end(), [&](const EdgeBlend& one) {
      return one.edge.IsSame(from) || contains(entitiesOf(one.edge, TopAbs_VERTEX), from);
    });
    if (source == left.end() && from.ShapeType() == TopAbs_EDGE)   // where the blend has gone on
      source = std::find_if(left.begin(), left.end(), [&](const EdgeBlend& one) {
        return engine->Contour(one.edge) == engine->Contour(TopoDS::Edge(from));
      });
    made.sources = {sources[source == left.end() ? 0 : source - left.begin()]};
  }
  return then(std::move(result), std::move(next));
}

// Both halves of a body with their blends, as one body again.
Outcome reunited(const TopoDS_Shape& body, const Outcome (&halves)[2])
{
  Outcome both;
  both.history = new BRepTools_History;
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
  {
    const TopTools_MapOfShape there[2] = {mapOf(entitiesOf(halves[0].shape, kind)),
                                          mapOf(entitiesOf(halves[1].shape, kind))};
    for (const TopoDS_Shape& old : entitiesOf(body, kind))
    {
      bool isGone = true;
      for (const int half : {0, 1})
        for (const TopoDS_Shape& now : heirsOf(halves[half].history, old))
          if (there[half].Contains(now))
          {
            isGone = false;
            if (!now.IsSame(old))
              both.history->AddModified(old, now);
          }
      if (isGone)
        both.history->Remove(old);
    }
  }
  for (const Outcome& half : halves)
    for (const Made& made : half.made)
      if (made.role == Role::blend)
        both.made.push_back(made);
  Outcome united = combineAsLaid(Combine::unite, halves[0].shape, halves[1].shape);
  if (united.status != Velt::Ok)
    return united;
  Outcome joined = joinOver(united.shape, flushEdges(united, halves[0].shape, halves[1].shape));
  Outcome result = then(std::move(both), then(std::move(united), std::move(joined)));

  // A blend that was divided is one face again.
  std::vector<Made> once;
  for (Made& made : result.made)
    if (std::none_of(once.begin(), once.end(), [&](const Made& other) { return other.what.IsSame(made.what); }))
    {
      made.part = uint32_t(std::count_if(once.begin(), once.end(),
                                         [&](const Made& other) { return other.sources[0].IsSame(made.sources[0]); }));
      once.push_back(made);
    }
  result.made = once;

  // Where the blends of both halves do not meet, a step is left of the cut.
  TopTools_MapOfShape known = withHeirs(entitiesOf(body, TopAbs_FACE), result);
  for (const Made& made : once)
    known.Add(made.what);
  const Shapes faces = entitiesOf(result.shape, TopAbs_FACE);
  return std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) { return known.Contains(face); })
           ? result
           : noWay("the halves do not meet");
}

// Whether a blend ends at a plane that none of its edges reaches.
bool isAnyCutOff(const std::vector<Made>& blends, const gp_Pln& plane)
{
  const auto liesThere = [&](const TopoDS_Shape& border) {
    const TopoDS_Edge& edge = TopoDS::Edge(border);
    return std::max(plane.Distance(pointAlong(edge, 0.3)), plane.Distance(pointAlong(edge, 0.6))) <
           Precision::Confusion();
  };
  return std::any_of(blends.begin(), blends.end(), [&](const Made& blend) {
    const Shapes borders = entitiesOf(blend.what, TopAbs_EDGE);
    return std::any_of(borders.begin(), borders.end(), liesThere) &&
           std::none_of(blends.begin(), blends.end(), [&](const Made& same) {
             return same.what.IsSame(blend.what) && !boxOf(same.sources[0]).IsOut(plane);
           });
  });
}

// Each half of a body with its own pieces of the edges. Nothing where the plane cuts off a blend that only reaches it.
std::optional<Outcome> inHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const gp_Pln& plane,
                                const Blender& blend)
{
  const Halves cut = cutByPlane(body, plane);
  const TopTools_MapOfShape corners = mapOf(entitiesOf(body, TopAbs_VERTEX));
  Outcome halves[2] = {cut.front, cut.back};
  for (Outcome& half : halves)
  {
    if (half.status != Velt::Ok)
      return half;
    const TopTools_MapOfShape edges = mapOf(entitiesOf(half.shape, TopAbs_EDGE));
    std::vector<EdgeBlend> own;
    std::vector<TopoDS_Shape> sources;
    for (const EdgeBlend& blend : blends)
      for (const TopoDS_Shape& now : heirsOf(half.history, blend.edge))
        if (edges.Contains(now))
        {
          own.push_back(blend);
          own.back().edge = TopoDS::Edge(now);
          sources.push_back(blend.edge);
        }
    if (own.empty())
      return noWay("there is no place to divide the body");
    Outcome rounded = blend(half.shape, own);
    if (isAnyCutOff(rounded.made, plane))
      return {};
    for (Made& made : rounded.made)
      if (!corners.Contains(made.sources[0]))
      {
        const auto source =
          std::find_if(own.begin(), own.end(), [&](const EdgeBlend& one) { return one.edge.IsSame(made.sources[0]); });
        if (source == own.end())
          return failure("a blend goes on beyond its edge");
        made.sources = {sources[source - own.begin()]};
      }
    half = then(half, std::move(rounded));
    if (half.status != Velt::Ok)
      return half;
  }
  return reunited(body, halves);
}

// From one place to another, with room for a plane across.
using Gap = std::pair<gp_Pnt, gp_Pnt>;

// Divided in the first gap where no face runs along the plane. Bent ones may be cut straight across, or are in the way.
Outcome inHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const std::vector<Gap>& gaps,
                 bool mayCutBent, const Blender& blend)
{
  const Shapes faces = entitiesOf(body, TopAbs_FACE);
  const auto isFree = [&](const gp_Pln& plane) {
    return std::none_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
      if (const std::optional<gp_Pln> flat = planeOf(TopoDS::Face(face)))
        return flat->Position().IsCoplanar(plane.Position(), kSamePlace, kParallel);
      const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
      return !boxOf(face).IsOut(plane) && !(mayCutBent && surface.GetType() == GeomAbs_Cylinder &&
                                            surface.Cylinder().Axis().IsParallel(plane.Axis(), kParallel));
    });
  };
  for (const auto& [from, to] : gaps)
    for (const double share : {0.5, 0.35, 0.65, 0.2, 0.8, 0.1, 0.9})
      if (const gp_Pln plane(from.Translated(share * gp_Vec(from, to)), gp_Vec(from, to)); isFree(plane))
        if (std::optional<Outcome> result = inHalves(body, blends, plane, blend))
          return *result;
  return noWay("there is no place to divide the body");
}

// Where edges turn in and out by turns all around a face, as at the floor of a slot, the engine fails, but not on a part
// of them. So the body is divided across the longest, where only flat faces are in the way.
Outcome inHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const auto longest = std::max_element(blends.begin(), blends.end(), [](const EdgeBlend& a, const EdgeBlend& b) {
    return sizeOf(a.edge) < sizeOf(b.edge);
  });
  if (BRepAdaptor_Curve(longest->edge).GetType() != GeomAbs_Line)
    return noWay("there is no place to divide the body");
  return inHalves(body, blends, {{pointAlong(longest->edge, 0), pointAlong(longest->edge, 1)}}, false, together);
}

// Divided between the corners, where they are farthest apart, and the halves again as far as they need it.
Outcome dividedBetween(const TopTools_MapOfShape& corners, const TopoDS_Shape& body,
                       const std::vector<EdgeBlend>& blends)
{
  const Shapes own = thoseIn(corners, entitiesOf(body, TopAbs_VERTEX));
  std::vector<gp_Dir> ways;
  std::vector<Gap> gaps;
  for (const TopoDS_Shape& shape : withAnyOf(mapOf(own), entitiesOf(body, TopAbs_EDGE)))
  {
    const BRepAdaptor_Curve edge(TopoDS::Edge(shape));
    const auto runsAlong = [&](const gp_Dir& way) { return way.IsParallel(edge.Line().Direction(), kParallel); };
    if (edge.GetType() != GeomAbs_Line || std::any_of(ways.begin(), ways.end(), runsAlong))
      continue;
    ways.push_back(edge.Line().Direction());
    std::vector<double> places;
    for (const TopoDS_Shape& corner : own)
      places.push_back(ElCLib::Parameter(edge.Line(), BRep_Tool::Pnt(TopoDS::Vertex(corner))));
    std::sort(places.begin(), places.end());
    for (size_t i = 1; i < places.size(); i++)
      if (places[i] - places[i - 1] > kSamePlace)
        gaps.emplace_back(ElCLib::Value(places[i - 1], edge.Line()), ElCLib::Value(places[i], edge.Line()));
  }
  std::stable_sort(gaps.begin(), gaps.end(),
                   [](const Gap& a, const Gap& b) { return a.first.Distance(a.second) > b.first.Distance(b.second); });
  return soundEdit(body)(
    inHalves(body, blends, gaps, true, [&](const TopoDS_Shape& half, const std::vector<EdgeBlend>& its) {
      return tryWays({{"all at once", [&] { return together(half, its); }},
                      {"divided again", [&] { return dividedBetween(corners, half, its); }}});
    }));
}

// Whether the engine has a fillet along each edge, and fails where they meet. A half of the body has no more room for them.
bool failsInCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const auto engine = engineFor(body, blends);
  guarded("found along the edges", [&] {
    const Alarm alarm(entitiesOf(body, TopAbs_FACE).size());
    engine->Build();
    return Outcome();
  });
  const auto* const fillets = dynamic_cast<const BRepFilletAPI_MakeFillet*>(engine.get());
  for (int i = 1; fillets && i <= fillets->NbContours(); i++)
    if (fillets->StripeStatus(i) != ChFiDS_Ok)
      return false;
  return true;
}

// The engine also fails where a wall or a floor has several corners at which both kinds meet, and an edge between them stays sharp.
Outcome betweenCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const EdgesAtCorners edgesAt = edgesAtCorners(body);
  const auto standsOut = [&](const TopoDS_Shape& edge) { return isConvex(facesAt, TopoDS::Edge(edge)); };
  TopTools_MapOfShape corners;
  for (const EdgeBlend& blend : blends)
    for (const TopoDS_Shape& corner : entitiesOf(blend.edge, TopAbs_VERTEX))
      if (const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
          std::any_of(edges.begin(), edges.end(), standsOut) && !std::all_of(edges.begin(), edges.end(), standsOut))
        corners.Add(corner);
  if (corners.IsEmpty() || !failsInCorners(body, blends))
    return noWay("there is no place to divide the body");
  return dividedBetween(corners, body, blends);
}

// Where an edge ends between others that run along one plane, its blend reaches beyond, and one of these goes on beside it.
Outcome withoutCornersOfGoneEdges(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, Outcome blended)
{
  const TopTools_MapOfShape left = mapOf(entitiesOf(blended.shape, TopAbs_EDGE));
  TopTools_MapOfShape corners;
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
    if (!left.Contains(edge))   // the engine's history calls many corners gone that are still there
      for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
        corners.Add(end);
  // What was made in another size has corners of its own.
  const auto isEnd = [&](const TopoDS_Shape& corner) {
    return std::any_of(blends.begin(), blends.end(), [&](const EdgeBlend& blend) {
      const Shapes ends = entitiesOf(blend.edge, TopAbs_VERTEX);
      return std::any_of(ends.begin(), ends.end(), [&](const TopoDS_Shape& end) {
        return BRep_Tool::Pnt(TopoDS::Vertex(end)).Distance(BRep_Tool::Pnt(TopoDS::Vertex(corner))) < kSamePlace;
      });
    });
  };
  const EdgesAtCorners edgesAt = edgesAtCorners(blended.shape);
  for (int i = 1; i <= edgesAt.Extent(); i++)
    if (edgesAt(i).Extent() == 2 && isEnd(edgesAt.FindKey(i)))
      corners.Add(edgesAt.FindKey(i));
  return straightenedAt(corners, std::move(blended));
}

Outcome blendedAsTheyRun(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  std::vector<Way> ways = {{"all at once", [&] { return together(body, blends); }}};
  if (blends.size() > 3 && blends[0].radius > 0 && kindOf(body) == BodyKind::solid)
    ways.push_back({"in halves", [&] { return soundEdit(body)(inHalves(body, blends)); }});
  if (blends.size() > 1)
  {
    ways.push_back({"concave edges first", [&] { return inTurns(body, blends, false); }});
    ways.push_back({"convex edges first", [&] { return inTurns(body, blends, true); }});
  }
  Outcome result = tryWays(ways);
  return result.status == Velt::Ok ? withoutCornersOfGoneEdges(body, blends, std::move(result)) : result;
}

// Also the edges that continue them smoothly. One that lies between such faces itself continues none.
std::vector<EdgeBlend> withThoseThatGoOn(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const auto engine = engineFor(body, blends);
  std::vector<EdgeBlend> all, known;
  for (const EdgeBlend& blend : blends)
    (engine->Contour(blend.edge) == 0 ? all : known).push_back(blend);
  for (const WedgeChain& chain : chainsOf(*engine, known))
    all.insert(all.end(), chain.begin(), chain.end());
  return all;
}

// Edges that a boolean has joined run one way here and the other way in a mirror. With all of them running forward the engine
// takes the same way through.
Outcome withEdgesForward(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends,
                         Outcome (*blend)(const TopoDS_Shape&, const std::vector<EdgeBlend>&))
{
  Outcome there = withEdgesReversed(body, runsBack);
  if (there.status != Velt::Ok)
    return blend(body, blends);
  Outcome made = withSourcesIn(body, there, blend(there.shape, blendsOf(there, blends)));
  return then(std::move(there), std::move(made));
}

Outcome blended(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  return haveRoom(facesAtEdges(body), blends) ? withEdgesForward(body, blends, blendedAsTheyRun)
                                              : failure("the blend is wider than a face beside it");
}

Outcome blendedWithOthers(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  return blendWithOthers(body, withThoseThatGoOn(body, blends),
                         [](const TopoDS_Shape& sharp, const std::vector<EdgeBlend>& all) {
                           return tryWays({{"as they run", [&] { return blended(sharp, all); }},
                                           {"between corners", [&] { return betweenCorners(sharp, all); }}});
                         });
}

// Of edges that end where others were rounded: bevels go straight on there, or all comes as if the others had been rounded later.
Outcome blendedAtRounds(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const auto engine = engineFor(body, blends);
  if (std::any_of(blends.begin(), blends.end(),
                  [&](const EdgeBlend& blend) { return engine->Contour(blend.edge) == 0; }))
    return noWay("an edge does not lie between two faces that meet at an angle");
  const std::vector<WedgeChain> chains = chainsOf(*engine, blends);
  std::vector<EdgeBlend> all;
  for (const WedgeChain& chain : chains)
    all.insert(all.end(), chain.begin(), chain.end());
  std::vector<Way> ways = {{"below others", [&] { return blendBelowOthers(body, all, blended); }}};
  if (blends[0].radius == 0)
    ways.insert(ways.begin(), {"straight across", [&] { return bevelAcrossRounds(body, chains); }});
  if (all.size() > kFewWedges)   // rims around a plate with round corners, which leave nothing of the wall between them
    ways.push_back({"many wedges", [&] { return blendByWedges(body, chains, 2 * kFewWedges); }});
  return tryWays(ways);
}

// Edges with exact blends may go on in others with blends of free form, for which the body may be too small.
Outcome blendedAsTheyGoOn(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  constexpr size_t kMostEdges = 24;   // the engine takes seconds to refuse a size that is too large for more
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto isExact = [&](const EdgeBlend& blend) { return hasExactBlend(facesAt, blend); };
  const std::vector<EdgeBlend> all = withThoseThatGoOn(body, blends);
  if (all.size() > kMostEdges || fineFactor(body, blends) <= 1 || !std::all_of(blends.begin(), blends.end(), isExact) ||
      std::all_of(all.begin(), all.end(), isExact) || !haveRoom(facesAt, all))
    return noWay("a larger size changes nothing");
  return inFineSize(body, all, false);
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
    if (!(isChamfer ? isLength(blend.onBase) && isLength(blend.onOther) : isLength(blend.radius)) ||
        !edges.Contains(blend.edge))
      return failure("a size or an edge makes no sense", Velt::InvalidInput);
    if (isChamfer && !contains(entitiesOf(blend.base, TopAbs_EDGE), blend.edge))
      return failure("an edge does not lie on its base face", Velt::InvalidInput);
  }
  if (!haveRoom(facesAtEdges(body), blends))   // nor would there be any with other fillets made again
    return failure("the blend is wider than a face beside it");
  const bool isSolid = kindOf(body) == BodyKind::solid, mayTouchOthers = isSolid && blends[0].radius > 0;
  const bool areFew = mayTouchOthers && entitiesOf(body, TopAbs_FACE).size() <= kEvenFaces,
             isMixed = areFew && meetsOtherKind(body, blends);
  const auto withOthers = [&] { return withEdgesForward(body, blends, blendedWithOthers); };
  const auto asTheyEnd = [&] {
    Outcome result = blended(body, blends);
    if (areFew && !isMixed && result.status == Velt::Ok &&
        std::any_of(result.made.begin(), result.made.end(), isFreeForm))
      if (Outcome even = guarded("with others", withOthers); even.status == Velt::Ok)
        return even;
    return result;
  };
  std::vector<Way> ways = {{"as they end", asTheyEnd}};
  if (mayTouchOthers)
    ways.insert(isMixed ? ways.begin() : ways.end(), {"with others", withOthers});
  if (isSolid)
    ways.push_back({"at rounds", [&] { return withEdgesForward(body, blends, blendedAtRounds); }});
  ways.push_back({"as they go on", [&] { return withEdgesForward(body, blends, blendedAsTheyGoOn); }});
  if (mayTouchOthers && blends.size() > 1)   // one alone only takes longer to be refused in halves
    ways.push_back({"between corners", [&] { return withEdgesForward(body, blends, betweenCorners); }});
  Outcome result = tryWays(ways);
  return result.status == Velt::Ok ? drawBack(body, blends, std::move(result)) : result;
}

bool isOnlyNear(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const Outcome& blended)
{
  // Between the faces beside its edge a blend is as good as exact.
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
         comesNear(body, chainsOf(*engineFor(body, blends), blends), blended);
}

}   // namespace kel
