/*
 * Unites a volume with a body or subtracts it, joins faces that came out flush, and then records
 * the far end in the history. A failed combination is returned at once, without joins or new
 * entries.
 */
#include "toolVolume.h"

#include "../boolean/booleans.h"
#include "../join/faceJoin.h"
#include "../shape/descent.h"
#include "../shape/shapes.h"

namespace kel {

Outcome mergeVolume(const TopoDS_Shape& body, const TopoDS_Shape& face, const ToolVolume& volume, bool remove)
{
  Outcome result = combineInGivenPose(remove ? Combine::subtract : Combine::unite, body, volume.solid);
  if (result.status != Velt::Ok)
    return result;

  // The face at the far end is not joined with its neighbours, because it is the one that the user has moved. Nor are
  // blends.
  const auto ends = [&] { return volume.end.IsNull() ? Shapes() : heirsOf(result.history, volume.end); };
  Shapes own = ends();
  for (const Made& face : volume.rest)
    if (face.role == Role::blend)
      for (const TopoDS_Shape& now : heirsOf(result.history, face.what))
        own.push_back(now);
  // An edge of an end face or a blend is dropped even if the face on its other side could be
  // joined.
  if (const Shapes joints = without(flushEdges(result, body, volume.solid), entitiesOf(compoundOf(own), TopAbs_EDGE));
      !joints.empty())
  {
    Outcome joined = joinFacesAcross(result.shape, joints);
    result = then(std::move(result), std::move(joined));
  }

  // Merging into a new history gives the result one even if the steps before left it null.
  Handle(BRepTools_History) history = new BRepTools_History;
  if (!result.history.IsNull())
    history->Merge(result.history);
  const Shapes after = entitiesOf(result.shape, TopAbs_FACE);
  std::vector<Made> made = volume.rest;
  // Calling ends() again reads the history as it is after the joins, so the faces may differ from
  // those in `own`.
  for (const TopoDS_Shape& now : ends())
    if (contains(after, now))
    {
      if (face.IsNull())
        made.push_back({now, Role::top, 0, 0, {}});
      else
        history->AddModified(face, now);
    }
  result.history = history;
  carryOverMadeFaces(result, body, made);
  return result;
}

}   // namespace kel
