/*
 * Tidies a body after an edit by merging faces, then dropping vertices that no longer divide
 * anything. `joinNewFaces` groups coplanar faces around the new ones, has `joinFlatFaces` merge
 * them, and passes the accepted outcome to `withEdgesJoinedAt`. `joinFacesAcross` leaves the
 * merging to `clean`. Both ways protect the rest of the body by a `keep` set that names what has
 * to stay, so whatever is missing from it may vanish.
 */
#include "faceJoin.h"

#include "cleaning.h"
#include "edgeJoin.h"
#include "flatJoin.h"

#include "../planar.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"

#include <algorithm>

namespace kel {

Outcome withEdgesJoinedAt(const TopTools_MapOfShape& corners, Outcome edited)
{
  const EdgesAtVertices edgesAt = edgesAtVertices(edited.shape);
  FacesAtEdges facesAt;
  const auto liesWithinEdge = [&](const TopTools_ListOfShape& edges) {
    if (edges.Extent() != 2)
      return false;
    // Filled only once a corner with exactly two edges turns up, since many edits leave none.
    if (facesAt.IsEmpty())
      facesAt = facesAtEdges(edited.shape);
    const TopTools_ListOfShape &one = facesAt.FindFromKey(edges.First()), &other = facesAt.FindFromKey(edges.Last());
    // Equal counts and containment together mean that both edges border the same faces. If one
    // lies between A and B and the other between A and C, their vertex stays.
    return one.Extent() == other.Extent() &&
           std::all_of(one.begin(), one.end(), [&](const TopoDS_Shape& face) { return other.Contains(face); });
  };
  TopTools_MapOfShape keep;
  for (int i = 1; i <= edgesAt.Extent(); ++i)
    if (!corners.Contains(edgesAt.FindKey(i)) || !liesWithinEdge(edgesAt(i)))
      keep.Add(edgesAt.FindKey(i));
  if (keep.Extent() == edgesAt.Extent())
    return edited;
  Outcome straightened = joinEdges(edited.shape, keep);
  return then(std::move(edited), std::move(straightened));
}

Outcome joinNewFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& newFaces)
{
  const TopTools_MapOfShape fresh = mapOf(newFaces);
  const auto isOld = [&](const TopoDS_Face& one, const TopoDS_Face& other) {
    return !fresh.Contains(one) && !fresh.Contains(other);
  };
  std::vector<Shapes> groups =
    connectedFaces(body, [&](const TopoDS_Edge&, const TopoDS_Face& one, const TopoDS_Face& other) {
      // At least one of the two faces must be new, so two old faces are never linked directly.
      return !isOld(one, other) && commonPlane({one, other});
    });
  // Leave out groups that contain two old faces with an edge between them: that edge has to stay.
  const auto hasOldBorder = [&](const Shapes& group) {
    // Old faces A and B can still share a group through a new face that touches both. Merging it
    // would also swallow an edge between A and B.
    const std::vector<EdgeWithFaces> borders = edgesBetween(facesAtEdges(compoundOf(group)));
    return std::any_of(borders.begin(), borders.end(),
                       [&](const EdgeWithFaces& border) { return isOld(border.one, border.other); });
  };
  groups.erase(std::remove_if(groups.begin(), groups.end(), hasOldBorder), groups.end());

  Outcome unchanged;
  unchanged.shape = body;
  if (groups.empty())
    return unchanged;
  Outcome joined = acceptIfSound(joinFlatFaces(body, groups), {body});
  if (joined.status != Velt::Ok)
    return unchanged;

  // Taken from the new faces as they were before the merge. Vertices that vanished with them do no
  // harm, because `withEdgesJoinedAt` only walks the vertices of the joined body.
  TopTools_MapOfShape corners;
  for (const Shapes& group : groups)
    for (const TopoDS_Shape& face : group)
      if (fresh.Contains(face))
        corners.Unite(mapOf(entitiesOf(face, TopAbs_VERTEX)));
  return withEdgesJoinedAt(corners, std::move(joined));
}

Outcome joinFacesAcross(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& edges)
{
  TopTools_MapOfShape keep;
  const TopTools_MapOfShape joints = mapOf(edges), ends = mapOf(entitiesOf(compoundOf(edges), TopAbs_VERTEX));
  const FacesAtEdges faces = facesAtEdges(body);
  for (int i = 1; i <= faces.Extent(); ++i)
    if (faces(i).Extent() > 1 && !joints.Contains(faces.FindKey(i)))   // the seam of a closed face may move
      keep.Add(faces.FindKey(i));
  // Only the ends of the given edges may go, as they can lie within a straight line once the edge
  // is gone.
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
    if (!ends.Contains(vertex))
      keep.Add(vertex);
  return clean(body, keep);
}

}   // namespace kel
