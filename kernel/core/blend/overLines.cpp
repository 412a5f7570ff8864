#include "overLines.h"

#include "blendLimits.h"

#include "../boolean/cuts.h"
#include "../join/faceJoin.h"
#include "../planar.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../tolerances.h"
#include "../tree/attribs.h"

#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>
#include <set>

namespace kel {

namespace {

// Returns the lines that end at the given edges and divide flat faces, unless they are marked as edges that have to stay.
std::vector<const Edge*> linesAt(const std::vector<const Edge*>& edges)
{
  std::set<const Edge*> known;
  std::vector<const Edge*> lines;
  for (const Edge* edge : edges)
    for (const Vertex* end : {edge->start, edge->end})
      for (const Edge* line : end ? end->edges : std::vector<Edge*>())
        if (line->uses.size() == 2 && attribsOf(*line).mergeable && known.insert(line).second)
        {
          const TopoDS_Face &one = line->uses[0]->loop->face->shape, &other = line->uses[1]->loop->face->shape;
          if (!one.IsSame(other) && commonPlane({one, other}))
            lines.push_back(line);
        }
  return lines;
}

// Returns the edges with those around the curved faces beside them. Where a rounded corner has to be removed and made again, a line
// at its far end is also in the way.
std::vector<const Edge*> withEdgesOfCorners(std::vector<const Edge*> edges)
{
  for (size_t i = 0, count = edges.size(); i < count; ++i)
    for (const Coedge* use : edges[i]->uses)
      if (use->loop && !planeOf(use->loop->face->shape))
        for (const Loop* loop : use->loop->face->loops)
          for (const Coedge* border : *loop)
            edges.push_back(border->edge);
  return edges;
}

// True if the line is part of a flat section around the body: other edges lead from its start to its end, all in one plane that
// is not the plane of its faces.
bool goesAroundBody(const Edge& line)
{
  const gp_Pnt start = BRep_Tool::Pnt(line.start->shape);
  const gp_Vec along(start, BRep_Tool::Pnt(line.end->shape));
  const gp_Dir up = planeOf(line.uses[0]->loop->face->shape)->Axis().Direction();
  return std::any_of(line.start->edges.begin(), line.start->edges.end(), [&](const Edge* first) {
    const gp_Vec across = along.Crossed(tangentFromEnd(first->shape, line.start->shape));
    if (across.Magnitude() <= kParallel * along.Magnitude() || up.IsParallel(across, kParallel))
      return false;
    const gp_Pln section(start, across);
    std::set<const Edge*> known = {&line};
    std::vector<const Vertex*> reached = {line.start};
    for (size_t i = 0; i < reached.size(); ++i)
      for (const Edge* edge : reached[i]->edges)
        if (known.insert(edge).second && section.Distance(pointAlong(edge->shape, 0.3)) < kJoinGap &&
            section.Distance(pointAlong(edge->shape, 0.6)) < kJoinGap)
          reached.push_back(edge->start == reached[i] ? edge->end : edge->start);
    return std::find(reached.begin(), reached.end(), line.end) != reached.end();
  });
}

// Draws lines of the body again on what an edit has left of the faces beside them. Each part descends from the old face that it
// lies in.
Outcome drawnAgain(const TopoDS_Shape& body, const Shapes& lines, Outcome edited)
{
  Outcome drawn = imprint(edited.shape, compoundOf(lines));
  if (drawn.status == Velt::NotApplicable)   // nothing is left of the lines
    return edited;
  Outcome result = then(std::move(edited), std::move(drawn));
  if (result.status != Velt::Ok)
    return result;
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (const TopoDS_Shape& line : lines)
    for (const TopoDS_Shape& face : facesAt.FindFromKey(line))
    {
      const auto liesElsewhere = [&](const TopoDS_Shape& part) {
        const std::optional<FacePoint> inside = innerPoint(TopoDS::Face(part));
        return !inside ||
               BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(inside->point).Vertex(), face).Value() > kSamePlace;
      };
      Shapes parts = heirsOf(result.history, face);
      parts.erase(std::remove_if(parts.begin(), parts.end(), liesElsewhere), parts.end());
      if (parts.empty())
        return internalFailure("nothing is left of a face beside a line");
      result.history->ReplaceModified(face, parts[0]);
      for (const TopoDS_Shape& part : parts)
        result.history->AddModified(face, part);
    }
  return result;
}

// Returns each edge once. Empty if an edge would get two sizes.
std::vector<EdgeBlend> eachOnce(const std::vector<EdgeBlend>& blends)
{
  std::vector<EdgeBlend> once;
  for (const EdgeBlend& blend : blends)
  {
    const auto known =
      std::find_if(once.begin(), once.end(), [&](const EdgeBlend& one) { return one.edge.IsSame(blend.edge); });
    if (known == once.end())
      once.push_back(blend);
    else if (known->radius != blend.radius || !known->base.IsSame(blend.base) ||
             known->widthOnBase != blend.widthOnBase || known->widthOnOther != blend.widthOnOther ||
             known->startSetback + known->endSetback + blend.startSetback + blend.endSetback > 0)
      return {};
  }
  return once;
}

// Joins the faces beside these lines, blends the edges, and draws the lines again if any of them has to stay.
Outcome blendOver(const std::vector<const Edge*>& obstacles, const Body& body, const std::vector<TopoDS_Shape>& parts,
                  const BlendsInWorkpiece& blendsIn)
{
  const TopTools_MapOfShape apart = entitiesToKeep(body);
  Shapes lines;
  bool haveToStay = false;
  for (const Edge* line : obstacles)
  {
    lines.push_back(line->shape);
    haveToStay = haveToStay || apart.Contains(line->shape) || !goesAroundBody(*line);
  }
  if (lines.empty())
    return internalFailure("no line ends at the edges");
  const TopoDS_Shape whole = shapeOf(body);
  Outcome joined = joinFacesAcross(whole, lines);
  if (joined.status != Velt::Ok || joined.history.IsNull())
    return internalFailure("the faces beside the lines stay apart");
  Shapes heirs;
  for (const TopoDS_Shape& part : parts)
  {
    const Shapes now = heirsOf(joined.history, part);
    if (now.size() != 1)
      return internalFailure("an edge has not stayed one");
    heirs.push_back(now[0]);
  }
  const auto blend = [&](const Workpiece& piece) {
    const std::vector<EdgeBlend> blends = eachOnce(blendsIn(piece));
    return blends.empty() ? internalFailure("an edge would get two sizes") : blendEdges(piece.body, blends);
  };
  Outcome blended = withSourcesIn(whole, joined, runInOwnPose(joined.shape, heirs, blend, false));
  Outcome result = then(std::move(joined), std::move(blended));
  return result.status == Velt::Ok && haveToStay ? drawnAgain(whole, lines, std::move(result)) : result;
}

}   // namespace

bool doLinesEndAtPatches(const std::vector<const Edge*>& edges)
{
  const auto hasPatch = [&](const Vertex* corner) {
    return std::count_if(edges.begin(), edges.end(),
                         [&](const Edge* edge) { return edge->start == corner || edge->end == corner; }) > 2;
  };
  const std::vector<const Edge*> lines = linesAt(edges);
  return std::any_of(lines.begin(), lines.end(),
                     [&](const Edge* line) { return hasPatch(line->start) || hasPatch(line->end); });
}

Outcome blendOverLines(const Body& body, const std::vector<const Edge*>& edges, const std::vector<TopoDS_Shape>& parts,
                       const BlendsInWorkpiece& blendsIn)
{
  const std::vector<const Edge*> near = linesAt(edges), all = linesAt(withEdgesOfCorners(edges));
  std::vector<Way> ways = {{"those at the edges", [&] { return blendOver(near, body, parts, blendsIn); }}};
  if (all.size() > near.size())
    ways.push_back({"also those at corners", [&] { return blendOver(all, body, parts, blendsIn); }});
  return tryWays(ways);
}

}   // namespace kel
