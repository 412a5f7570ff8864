#include "flushFaces.h"

#include "attempts.h"
#include "booleans.h"
#include "farFeatures.h"
#include "guarded.h"
#include "healing.h"
#include "resultCache.h"
#include "tree/attribs.h"
#include "tree/topology.h"

#include "../join/cleaning.h"
#include "../shape/shapes.h"

#include <algorithm>

namespace kel {

namespace {

// Joins the faces beside these edges. If the body has many holes, pockets and bosses, those far from the edges are left out.
Outcome joinNearby(const TopoDS_Shape& body, const TopTools_MapOfShape& edges, const TopTools_MapOfShape& keep)
{
  const auto withMovedSeams = [](Outcome joined, const TopoDS_Shape& before) {
    return withoutNewDividingSeams(withOneSeamPerFace(std::move(joined)), {before});
  };
  const FarFeatures others(body, boxOf(compoundOf({edges.cbegin(), edges.cend()})));
  const TopoDS_Shape& rest = others.restOfBody();
  const auto nearby = [&] {
    Outcome joined = clean(rest, keep);
    const std::vector<TopoDS_Shape> left = entitiesOf(joined.shape, TopAbs_EDGE);
    if (std::any_of(left.begin(), left.end(), [&](const TopoDS_Shape& edge) { return edges.Contains(edge); }))
      return internalFailure("an edge stays");
    // A seam has to run between the holes, so it is moved only after the far holes are back.
    return others.areInCurvedFaces() ? withMovedSeams(others.putBack(std::move(joined), true), body)
                                     : others.putBack(withMovedSeams(std::move(joined), rest), true);
  };
  const auto whole = [&] { return withMovedSeams(clean(body, keep), body); };
  return others.areMany() ? tryWays({{"where they are near", nearby}, {"whole", whole}}) : whole();
}

}   // namespace

std::vector<TopoDS_Shape> facesOf(const Body& body)
{
  std::vector<TopoDS_Shape> faces;
  for (const Face* face : body.faces)
    faces.push_back(face->shape);
  return faces;
}

void joinFlushFaces(Body& combined, const std::vector<TopoDS_Shape>& flush)
{
  if (flush.empty())
    return;
  TopTools_MapOfShape keep = entitiesToKeep(combined), seams, ends;
  for (const TopoDS_Shape& edge : flush)
    if (!keep.Contains(edge))
    {
      seams.Add(edge);
      for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
        ends.Add(vertex);
    }
  if (seams.IsEmpty())
    return;
  for (const Edge* edge : combined.edges)
    if (!seams.Contains(edge->shape))
      keep.Add(edge->shape);
  for (const Vertex* vertex : combined.vertices)
    if (!ends.Contains(vertex->shape))
      keep.Add(vertex->shape);
  CacheKey key{kJoinFlush, facesOf(combined)};
  key.shapes.emplace_back();
  for (const Edge* edge : combined.edges)
    if (!keep.Contains(edge->shape))
      key.shapes.push_back(edge->shape);
  // A result with needless edges is still right, so the operation succeeds even if this fails.
  const auto join = [&] {
    return guarded("flush faces", [&] {
      Outcome joined = joinNearby(shapeOf(combined), seams, keep);
      joined.sameEntities = true;
      return joined;
    });
  };
  if (Outcome joined = cachedOr(std::move(key), join); joined.status == Velt::Ok)
    commit(combined, std::move(joined));
}

}   // namespace kel
