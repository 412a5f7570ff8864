#include "blendSteps.h"
#include "filletForm.h"

#include "../rebuild/collisions.h"
#include "../rebuild/resurface.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <TopoDS.hxx>

#include <algorithm>
#include <optional>
#include <utility>

namespace kel {

namespace {

// An existing fillet, or an edge that gets a fillet or a chamfer.
struct Rounding
{
  TopoDS_Shape what;
  Shapes between;   // the faces that meet in the edge
  gp_Pnt place;
  EdgeBlend size;
};

std::optional<Rounding> roundingOf(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  const std::optional<FilletForm> form = filletFormOf(facesAt, face);
  if (!form)
    return {};
  const Shapes between = supportFacesOf(facesAt, face);
  const std::optional<FacePoint> middle = innerPoint(face);
  if (!middle || between.size() != 2)
    return {};
  return Rounding{face, between, middle->point, {{}, form->radius}};
}

// Returns the fillets at the ends of the edges that are no wider than the new ones, and all fillets that continue these or meet
// them. For chamfers the width does not matter.
std::vector<Rounding> filletsAtEnds(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  Shapes edges, known;
  double widest = 0;
  for (const EdgeBlend& blend : blends)
  {
    edges.push_back(blend.edge);
    widest = std::max(widest, blend.radius > 0 ? blend.radius : HUGE_VAL);
  }
  std::vector<Rounding> fillets;
  const auto add = [&](const TopoDS_Face& face, double most) {
    if (contains(known, face))
      return;
    known.push_back(face);
    if (std::optional<Rounding> fillet = roundingOf(facesAt, face); fillet && fillet->size.radius < most)
      fillets.push_back(std::move(*fillet));
  };
  const TopTools_MapOfShape ends = mapOf(entitiesOf(compoundOf(edges), TopAbs_VERTEX));
  for (const TopoDS_Shape& face : withAnyVertexOf(ends, entitiesOf(body, TopAbs_FACE)))
    add(TopoDS::Face(face), widest * (1 + kSameShare));
  for (size_t i = 0; i < fillets.size(); ++i)
    for (const TopoDS_Shape& edge : entitiesOf(fillets[i].what, TopAbs_EDGE))
      if (const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), fillets[i].what);
          !next.IsNull() && !contains(fillets[i].between, next))
        add(next, HUGE_VAL);
  return fillets;
}

// Returns the edges of these roundings as they are now. Empty if one of them is gone, or if two have become one: a fillet may be
// divided, for example by an imprint, and each piece may have its own colour.
std::vector<EdgeBlend> edgesNow(const Outcome& state, const std::vector<Rounding>& roundings)
{
  const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(state.shape));
  std::vector<EdgeBlend> now;
  for (const Rounding& one : roundings)
  {
    const TopoDS_Shape edge = nearestEdgeBetween(edges, heirsOf(state.history, one.between[0]),
                                                 heirsOf(state.history, one.between[1]), one.place);
    const auto isSame = [&](const EdgeBlend& other) { return other.edge.IsSame(edge); };
    if (edge.IsNull() || std::any_of(now.begin(), now.end(), isSame))
      return {};
    now.push_back(one.size);
    now.back().edge = TopoDS::Edge(edge);
    if (!one.size.base.IsNull())
      for (const TopoDS_Shape& base : heirsOf(state.history, one.size.base))
        if (contains(entitiesOf(base, TopAbs_EDGE), edge))
          now.back().base = TopoDS::Face(base);
  }
  return now;
}

// Returns the true source of a new face that the engine reports as made from `source`, an edge or a vertex: the rounding of that
// edge or, if `source` lies on the border of a blend from the step before, the source of that blend. Null if there is neither.
TopoDS_Shape standsFor(const TopoDS_Shape& source, const std::vector<EdgeBlend>& edges,
                       const std::vector<Rounding>& roundings, const std::vector<Made>& before)
{
  for (size_t i = 0; i < edges.size(); ++i)
    if (edges[i].edge.IsSame(source))
      return roundings[i].what;
  for (const Made& below : before)
    if (contains(entitiesOf(below.what, source.ShapeType()), source))
      return below.sources[0];
  return {};
}

Outcome blendBefore(const std::vector<Rounding>& others, const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends,
                    const BlendFunction& blend)
{
  Shapes strips;
  for (const Rounding& other : others)
    strips.push_back(other.what);
  Outcome result = editCheck(body)(collapseToEdges(body, strips));
  if (result.status != Velt::Ok)
    return internalFailure("the fillets at the ends cannot be taken away");

  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<Rounding> own;
  for (const EdgeBlend& one : blends)
  {
    const TopTools_ListOfShape& faces = facesAt.FindFromKey(one.edge);
    if (contains(strips, faces.First()) || contains(strips, faces.Last()))
      continue;   // the edge was removed with the fillet
    own.push_back({one.edge, {faces.First(), faces.Last()}, middleOf(one.edge), one});
    if (!one.base.IsNull() && !faces.Contains(one.base))
    {
      // The chain has the base of its first edge. If that is a side, the bevel goes on beside the same top.
      const auto isTop = [&](const TopoDS_Shape& face) {
        return std::any_of(blends.begin(), blends.end(), [&](const EdgeBlend& other) {
          const TopTools_ListOfShape& beside = facesAt.FindFromKey(other.edge);
          return other.base.IsSame(one.base) && beside.Contains(one.base) && beside.Contains(face);
        });
      };
      const bool isFirstTop = isTop(faces.First());
      if (one.widthOnBase != one.widthOnOther && isFirstTop == isTop(faces.Last()))
        return internalFailure("it is not known on which side the bevel goes on from its base");
      own.back().size.base = TopoDS::Face(isFirstTop ? faces.Last() : faces.First());
    }
  }
  for (const bool areOwn : {true, false})
  {
    const std::vector<Rounding>& roundings = areOwn ? own : others;
    const std::vector<EdgeBlend> edges = edgesNow(result, roundings);
    if (edges.empty())
      return failure("the blend leaves nothing of another edge");
    Outcome next = blend(result.shape, edges);
    if (next.status != Velt::Ok)
      return next;
    for (Made& made : next.made)
    {
      TopoDS_Shape source = standsFor(made.sources[0], edges, roundings, result.made);
      if (source.IsNull() && !areOwn)
        return failure("the fillets at the ends would run on along other edges");
      if (source.IsNull())
        source = blends[0].edge;
      made.sources = {source};
    }
    result = thenRestoringFaces(std::move(result), std::move(next));
  }
  return result;
}

}   // namespace

Outcome blendBeforeFillets(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const BlendFunction& blend)
{
  const std::vector<Rounding> others = filletsAtEnds(body, blends);
  return others.empty() ? internalFailure("no fillet lies at the ends of the edges")
                        : editCheck(body)(blendBefore(others, body, blends, blend));
}

}   // namespace kel
