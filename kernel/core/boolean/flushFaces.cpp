#include "flushFaces.h"

#include "booleans.h"
#include "guarded.h"
#include "healing.h"
#include "resultCache.h"
#include "tree/attribs.h"
#include "tree/topology.h"

#include "../join/cleaning.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"

#include <algorithm>

namespace kel {

std::vector<TopoDS_Shape> facesOf(const Body& body)
{
  std::vector<TopoDS_Shape> faces;
  for (const Face* face : body.faces)
    faces.push_back(face->shape);
  return faces;
}

std::vector<TopoDS_Shape> flushEdgesAfterCut(const Outcome& cut, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  std::vector<TopoDS_Shape> flush = flushEdges(cut, blank, tool);
  if (flush.empty())
    return flush;
  const TopTools_MapOfShape old = withHeirs(entitiesOf(blank, TopAbs_FACE), cut);
  const FacesAtEdges facesAt = facesAtEdges(cut.shape);
  const auto isOld = [&](const TopoDS_Shape& edge) {
    const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
    return old.Contains(faces.First()) && old.Contains(faces.Last());
  };
  flush.erase(std::remove_if(flush.begin(), flush.end(), isOld), flush.end());
  return flush;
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
      const TopoDS_Shape before = shapeOf(combined);
      Outcome joined = withoutNewDividingSeams(withOneSeamPerFace(clean(before, keep)), {before});
      joined.sameEntities = true;
      return joined;
    });
  };
  if (Outcome joined = cachedOr(std::move(key), join); joined.status == Velt::Ok)
    commit(combined, std::move(joined));
}

}   // namespace kel
