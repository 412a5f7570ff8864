#include "blendLimits.h"
#include "blendSteps.h"
#include "engineBlend.h"

#include "../attempts.h"
#include "../boolean/booleans.h"
#include "../boolean/cuts.h"
#include "../guarded.h"
#include "../join/faceJoin.h"
#include "../planar.h"
#include "../rebuild/collisions.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>
#include <utility>

namespace kel {

namespace {

// Unites both halves of a body after their edges were blended.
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
  Outcome united = combineInGivenPose(Combine::unite, halves[0].shape, halves[1].shape);
  if (united.status != Velt::Ok)
    return united;
  Outcome joined = joinFacesAcross(united.shape, flushEdges(united, halves[0].shape, halves[1].shape));
  Outcome result = then(std::move(both), then(std::move(united), std::move(joined)));

  // A blend that was divided is one face again, so list it once.
  std::vector<Made> once;
  for (Made& made : result.made)
    if (std::none_of(once.begin(), once.end(), [&](const Made& other) { return other.what.IsSame(made.what); }))
    {
      made.part = uint32_t(std::count_if(once.begin(), once.end(),
                                         [&](const Made& other) { return other.sources[0].IsSame(made.sources[0]); }));
      once.push_back(made);
    }
  result.made = once;

  // If the blends of both halves do not meet, a part of the cut is left as a step.
  TopTools_MapOfShape known = withHeirs(entitiesOf(body, TopAbs_FACE), result);
  for (const Made& made : once)
    known.Add(made.what);
  const Shapes faces = entitiesOf(result.shape, TopAbs_FACE);
  return std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) { return known.Contains(face); })
           ? result
           : internalFailure("the halves do not meet");
}

// True if the plane has cut off a blend whose edge does not reach the plane.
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

// Divides a body by a plane, blends the pieces of the edges in each half, and unites the halves. Nothing if the plane cuts off a
// blend whose edge does not reach it.
std::optional<Outcome> inHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const gp_Pln& plane,
                                const BlendFunction& blend)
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
      return internalFailure("there is no place to divide the body");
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

// Two points between which a plane may divide the body, at right angles to the line from one to the other.
using Gap = std::pair<gp_Pnt, gp_Pnt>;

// Divides the body in the first gap where no flat face lies in the plane and no curved face crosses it. With `mayCutBent`,
// cylinders may be cut at right angles to their axis.
Outcome inHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const std::vector<Gap>& gaps,
                 bool mayCutBent, const BlendFunction& blend)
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
  return internalFailure("there is no place to divide the body");
}

// Divides the body between the given vertices, where they are farthest apart, and the halves again if necessary.
Outcome dividedBetween(const TopTools_MapOfShape& corners, const TopoDS_Shape& body,
                       const std::vector<EdgeBlend>& blends, const BlendFunction& blend)
{
  const Shapes own = commonShapes(corners, entitiesOf(body, TopAbs_VERTEX));
  std::vector<gp_Dir> ways;
  std::vector<Gap> gaps;
  for (const TopoDS_Shape& shape : withAnyVertexOf(mapOf(own), entitiesOf(body, TopAbs_EDGE)))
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
    for (size_t i = 1; i < places.size(); ++i)
      if (places[i] - places[i - 1] > kSamePlace)
        gaps.emplace_back(ElCLib::Value(places[i - 1], edge.Line()), ElCLib::Value(places[i], edge.Line()));
  }
  std::stable_sort(gaps.begin(), gaps.end(),
                   [](const Gap& a, const Gap& b) { return a.first.Distance(a.second) > b.first.Distance(b.second); });
  return editCheck(body)(
    inHalves(body, blends, gaps, true, [&](const TopoDS_Shape& half, const std::vector<EdgeBlend>& its) {
      return tryWays({{"all at once", [&] { return blend(half, its); }},
                      {"divided again", [&] { return dividedBetween(corners, half, its, blend); }}});
    }));
}

// True if the engine finds a fillet along each edge and only fails where they meet. Otherwise dividing the body does not help, for
// there is no more room in a half of it.
bool failsInCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const auto engine = engineFor(body, blends);
  guarded("found along the edges", [&] {
    buildBlends(body, *engine);
    return Outcome();
  });
  const auto* const fillets = dynamic_cast<const BRepFilletAPI_MakeFillet*>(engine.get());
  for (int i = 1; fillets && i <= fillets->NbContours(); ++i)
    if (fillets->StripeStatus(i) != ChFiDS_Ok)
      return false;
  return true;
}

}   // namespace

Outcome blendInHalves(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const BlendFunction& blend)
{
  const auto longest = std::max_element(blends.begin(), blends.end(), [](const EdgeBlend& a, const EdgeBlend& b) {
    return sizeOf(a.edge) < sizeOf(b.edge);
  });
  if (BRepAdaptor_Curve(longest->edge).GetType() != GeomAbs_Line)
    return internalFailure("there is no place to divide the body");
  return inHalves(body, blends, {{pointAlong(longest->edge, 0), pointAlong(longest->edge, 1)}}, false, blend);
}

Outcome blendBetweenCorners(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const BlendFunction& blend)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  const auto standsOut = [&](const TopoDS_Shape& edge) { return isConvex(facesAt, TopoDS::Edge(edge)); };
  TopTools_MapOfShape corners;
  for (const EdgeBlend& one : blends)
    for (const TopoDS_Shape& corner : entitiesOf(one.edge, TopAbs_VERTEX))
      if (const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
          std::any_of(edges.begin(), edges.end(), standsOut) && !std::all_of(edges.begin(), edges.end(), standsOut))
        corners.Add(corner);
  if (corners.IsEmpty() || !failsInCorners(body, blends))
    return internalFailure("there is no place to divide the body");
  return dividedBetween(corners, body, blends, blend);
}

}   // namespace kel
