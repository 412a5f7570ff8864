/*
 * Merges flat faces that an edit has added with the neighbours in their plane, then takes out
 * corners left in the middle of an edge. cleanBeside finds the groups itself, joins them and hands
 * the result to straightenedAt with the corners of the new faces. joinOver gets its seams from the
 * caller, lets clean dissolve them and ends in the same last step.
 */
#include "cleanBeside.h"

#include "../shape/edgeSides.h"
#include "flatJoin.h"

#include "../planar.h"
#include "../sets.h"
#include "../shape/cleaning.h"
#include "../shape/edgeJoin.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"

#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <map>

namespace kel {

Outcome straightenedAt(const TopTools_MapOfShape& corners, Outcome edited)
{
  const EdgesAtCorners edgesAt = edgesAtCorners(edited.shape);
  FacesAtEdges facesAt;
  // A corner is superfluous when exactly two edges meet there and both border the same faces. The
  // map of faces is built at the first corner with two edges and then serves the others.
  const auto liesWithinEdge = [&](const TopTools_ListOfShape& edges) {
    if (edges.Extent() != 2)
      return false;
    if (facesAt.IsEmpty())
      facesAt = facesAtEdges(edited.shape);
    const TopTools_ListOfShape &one = facesAt.FindFromKey(edges.First()), &other = facesAt.FindFromKey(edges.Last());
    return one.Extent() == other.Extent() &&
           std::all_of(one.begin(), one.end(), [&](const TopoDS_Shape& face) { return other.Contains(face); });
  };
  // joinEdges is told what to keep, so every corner that was not asked for has to be listed here
  // as well.
  TopTools_MapOfShape keep;
  for (int i = 1; i <= edgesAt.Extent(); i++)
    if (!corners.Contains(edgesAt.FindKey(i)) || !liesWithinEdge(edgesAt(i)))
      keep.Add(edgesAt.FindKey(i));
  if (keep.Extent() == edgesAt.Extent())
    return edited;
  Outcome straightened = joinEdges(edited.shape, keep);
  return then(std::move(edited), std::move(straightened));
}

Outcome cleanBeside(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& newFaces)
{
  TopTools_MapOfShape fresh;
  for (const TopoDS_Shape& face : newFaces)
    fresh.Add(face);
  TopTools_IndexedMapOfShape faces;
  TopExp::MapShapes(body, TopAbs_FACE, faces);

  Sets sets(faces.Extent() + 1);   // faces that become one
  std::vector<std::pair<int, int>> oldBorders;
  const FacesAtEdges facesAt = facesAtEdges(body);
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    if (facesAt(i).Extent() != 2)
      continue;
    const TopoDS_Shape &a = facesAt(i).First(), &b = facesAt(i).Last();
    const int first = faces.FindIndex(a), second = faces.FindIndex(b);
    // A border between two old faces is noted even when they share a plane, because it must
    // survive. Faces are joined only over an edge with a new face on it.
    if (!fresh.Contains(a) && !fresh.Contains(b))
      oldBorders.emplace_back(first, second);
    else if (commonPlane({TopoDS::Face(a), TopoDS::Face(b)}))
      sets.join(first, second);
  }
  // Two old faces with a border between them stay apart, and so does what would have joined both.
  std::vector<char> apart(faces.Extent() + 1, false);
  // If new face 3 continues old faces 1 and 2, all three are in one set. A border between 1 and 2
  // then marks the whole set, and 3 stays single too.
  for (const auto& [first, second] : oldBorders)
    if (sets.of(first) == sets.of(second))
      apart[sets.of(first)] = true;

  std::map<int, std::vector<TopoDS_Shape>> members;
  for (int i = 1; i <= faces.Extent(); i++)
    if (!apart[sets.of(i)])
      members[sets.of(i)].push_back(faces(i));
  std::vector<std::vector<TopoDS_Shape>> groups;
  for (auto& set : members)
    if (set.second.size() > 1)
      groups.push_back(std::move(set.second));

  Outcome unchanged;
  unchanged.shape = body;
  if (groups.empty())
    return unchanged;
  // A join that is not accepted costs only the merging: the caller gets the body back as it came.
  Outcome joined = accept(joinFlatFaces(body, groups), {body});
  if (joined.status != Velt::Ok)
    return unchanged;

  // Corners that went with the join may be listed too, as straightenedAt goes through those still
  // in the shape.
  TopTools_MapOfShape corners;
  for (const auto& group : groups)
    for (const TopoDS_Shape& face : group)
      if (fresh.Contains(face))
        for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
          corners.Add(vertex);
  return straightenedAt(corners, std::move(joined));
}

Outcome joinOver(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges)
{
  TopTools_MapOfShape keep, ends;
  const TopTools_MapOfShape seams = mapOf(edges);
  for (const TopoDS_Shape& edge : edges)
    for (const TopoDS_Shape& vertex : entitiesOf(edge, TopAbs_VERTEX))
      ends.Add(vertex);
  const FacesAtEdges faces = facesAtEdges(body);
  for (int i = 1; i <= faces.Extent(); i++)
    if (faces(i).Extent() > 1 && !seams.Contains(faces.FindKey(i)))   // where a face closes it may close anew
      keep.Add(faces.FindKey(i));
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
    if (!ends.Contains(vertex))
      keep.Add(vertex);
  return straightenedAt(ends, clean(body, keep));
}

}   // namespace kel
