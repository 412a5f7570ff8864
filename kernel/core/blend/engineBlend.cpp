#include "engineBlend.h"

#include "blendSteps.h"

#include "../alarm.h"
#include "../boolean/healing.h"
#include "../boolean/movedSeams.h"
#include "../budget.h"
#include "../measure/nearest.h"
#include "../shape/descent.h"
#include "../shape/facePatch.h"
#include "../shape/integration.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Standard_ErrorHandler.hxx>
#include <TopoDS.hxx>
#include <gce_MakeCirc.hxx>
#include <gp_Circ.hxx>

#include <algorithm>
#include <cmath>
#include <exception>
#include <utility>

namespace kel {

namespace {

// A face that was made for a chain of edges, and the edge of the chain that is nearest to it.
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
  int maker = 0;                           // number of the nearest edge
  double place = 0, distance = HUGE_VAL;   // parameter of the nearest point on it, and how far that is
};

// Lists the blends of a chain with their edges. The engine names one edge as the source of all blends in a chain, so the edge
// nearest to each blend is taken instead. If other features have cut the blend of an edge apart, its pieces are numbered along the
// edge.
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

// Returns the voids of a solid that no blend touches and that the engine has lost.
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

template<class Engine, class Add>
std::unique_ptr<Engine> engineWith(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, Add&& add)
{
  // The engine follows smooth edges until it is back at the first one. That never happens if they lead into a closed ring without
  // it, so an alarm stops the engine.
  auto engine = std::make_unique<Engine>(body);
  for (const EdgeBlend& blend : blends)
    if (engine->Contour(blend.edge) == 0)
    {
      const Alarm alarm;
      add(*engine, blend);
    }
  return engine;
}

// Returns new surfaces for closed faces whose seam ends at one of the edges, where the engine mistakes it for a border. The seam is
// moved to the opposite side, or to between the vertices of the face.
NewSurfaces besideEnds(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains, bool toOppositeSide)
{
  TopTools_MapOfShape edges, ends;
  for (const WedgeChain& chain : chains)
    for (const EdgeBlend& blend : chain)
    {
      edges.Add(blend.edge);
      ends.Unite(mapOf(entitiesOf(blend.edge, TopAbs_VERTEX)));
    }
  NewSurfaces newSurfaces;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::IsClosed(TopoDS::Edge(edge), TopoDS::Face(face)) &&
          ends.HasIntersection(mapOf(entitiesOf(edge, TopAbs_VERTEX))))
        if (const Handle(Geom_Surface) turned = toOppositeSide
                                                  ? rotatedAboutOwnAxis(BRep_Tool::Surface(TopoDS::Face(face)), M_PI)
                                                  : surfaceWithSeamBetweenVertices(TopoDS::Face(face), edges);
            !turned.IsNull())
          newSurfaces.Bind(face, turned);
  return newSurfaces;
}

}   // namespace

std::unique_ptr<BRepFilletAPI_LocalOperation> engineFor(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  if (blends[0].radius > 0)
    return engineWith<BRepFilletAPI_MakeFillet>(
      body, blends, [](auto& engine, const EdgeBlend& blend) { engine.Add(blend.radius, blend.edge); });
  return engineWith<BRepFilletAPI_MakeChamfer>(body, blends, [](auto& engine, const EdgeBlend& blend) {
    engine.Add(blend.widthOnBase, blend.widthOnOther, blend.edge, blend.base);
  });
}

std::vector<WedgeChain> chainsOf(const BRepFilletAPI_LocalOperation& engine, const std::vector<EdgeBlend>& blends)
{
  std::vector<WedgeChain> chains(engine.NbContours());
  for (const EdgeBlend& blend : blends)
    if (const int contour = engine.Contour(blend.edge); contour == 0)
      chains.push_back({blend});
    else if (WedgeChain& chain = chains[contour - 1]; chain.empty())
      for (int i = 1; i <= engine.NbEdges(contour); ++i)
      {
        chain.push_back(blend);
        chain.back().edge = engine.Edge(contour, i);
      }
  return chains;
}

void buildBlends(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation& engine)
{
  const Alarm alarm(entitiesOf(body, TopAbs_FACE).size());
  try
  {
    OCC_CATCH_SIGNALS
    engine.Build();
  }
  catch (const std::exception&)   // of the alarm
  {
    Budget::ofOperation().end();
    throw;
  }
}

Outcome blendByEngine(const TopoDS_Shape& body, BRepFilletAPI_LocalOperation& engine, const BlendLimits& limits)
{
  buildBlends(body, engine);
  if (!engine.IsDone())
    return failure("the blend does not fit: too large, or in the way of another one");

  Outcome result;
  result.shape = bodyForm(engine.Shape());
  dropStrayPcurves(result.shape, body);
  const Shapes hollows = lostHollows(body, engine, result.shape);
  if (!hollows.empty())
    result.shape = withHollows(result.shape, hollows);
  // Check this before any blend is measured, because the area of one that fits badly may come out infinite.
  if (!limits.allowAmountOfChange(body, result.shape))
    return failure("the blend does not fit the faces beside it");
  result.history =
    new BRepTools_History(listOf({compoundOf(without(entitiesOf(body, TopAbs_SHELL), hollows))}), engine);
  for (int contour = 1; contour <= engine.NbContours(); ++contour)
    tellBlends(engine, contour, result.made);
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
  {
    uint32_t part = 0;
    for (const TopoDS_Shape& face : engine.Generated(vertex))
      if (face.ShapeType() == TopAbs_FACE)
        result.made.push_back({face, Role::blend, 0, part++, {vertex}});
  }
  if (!limits.allowPlaceOfChange(body, result))
    return failure("the blend does not fit the faces beside it");
  return withFittingPatches(body, std::move(result), limits.width(),
                            [&](const TopoDS_Shape& blended) { return limits.allowAmountOfChange(body, blended); });
}

std::vector<EdgeBlend> blendsOnHeirs(const Outcome& equalBody, std::vector<EdgeBlend> blends)
{
  for (EdgeBlend& blend : blends)
  {
    blend.edge = TopoDS::Edge(heirsOf(equalBody.history, blend.edge)[0]);
    if (!blend.base.IsNull())
      blend.base = TopoDS::Face(heirsOf(equalBody.history, blend.base)[0]);
  }
  return blends;
}

Outcome blendByEngineOn(Outcome equalBody, const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends,
                        const BlendLimits& limits)
{
  if (equalBody.status != Velt::Ok)
    return equalBody;
  Outcome made = withSourcesIn(
    body, equalBody,
    blendByEngine(equalBody.shape, *engineFor(equalBody.shape, blendsOnHeirs(equalBody, blends)), limits));
  return then(std::move(equalBody), std::move(made));
}

Outcome blendWithSeamsMoved(const TopoDS_Shape& body, const std::vector<WedgeChain>& chains,
                            const std::vector<EdgeBlend>& blends, const BlendLimits& limits, bool toOppositeSide)
{
  const NewSurfaces newSurfaces = besideEnds(body, chains, toOppositeSide);
  if (newSurfaces.IsEmpty())
    return internalFailure("no seam ends at the edges");
  Outcome made = blendByEngineOn(withSeamsRotated(body, newSurfaces), body, blends, limits);
  return made.status == Velt::Ok ? withoutDividingSeams(std::move(made), {body}) : made;
}

bool isFreeForm(const Made& blend)
{
  const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(TopoDS::Face(blend.what), false).GetType();
  return kind > GeomAbs_Torus && kind != GeomAbs_SurfaceOfRevolution;
}

bool isOnSphere(const TopoDS_Face& patch, double radius)
{
  constexpr int kSteps = 6;
  constexpr double kMost = 0.1;   // as a share of the radius; good patches deviate by a few hundredths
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

}   // namespace kel
