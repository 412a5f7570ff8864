// Finds the steps and parts that were drawn with a marker, and the markers of steps and parts.

#include "dbImpShHistory.h"
#include "giMarker.h"
#include "kelDraw.h"
#include "naming/dbAssocPersSubentManager.h"
#include "nodes/dbShPrimitive.h"
#include "primitiveIndex.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpShHistory::getSubentPathsAtGsMarker(int type, Int64 marker, int& count,
                                                       VxDbFullSubentPath*& paths) const
{
  const int index = SolidGsMarker::primitiveIndexFromGsMarker(marker);
  if (!nodeIdFromPrimitiveIndex(index))
    return Velt::WrongSubentType;
  VxDbSubentId id = idOfStep(index);
  if (type != VxDb::kClassSubentType)
  {
    // The marker must have been drawn for the kind of part that is asked for, so a marker of an
    // edge gives no face.
    if (type == SolidGsMarker::kNone || SolidGsMarker::gsMarkerType(marker) != type)
      return Velt::WrongSubentType;
    // The id says both which part it is and which step it belongs to.
    id = PrimitiveIndex::with(VxDbSubentId(type, static_cast<Int64>(gsMarkerToSolidIndex(marker))), index);
  }
  // The array comes from new[] and belongs to the caller. On failure neither output is touched.
  paths = new VxDbFullSubentPath[1]{VxDbFullSubentPath(ownerId(), id)};
  count = 1;
  return Velt::Ok;
}

ErrorStatus VxDbImpShHistory::getGsMarkers(const VxDbFullSubentPath& path, const BODY* ofSolid,
                                           VxArray<Int64>& markers) const
{
  const VxDbSubentId& id = path.subentId();
  // The id of a part carries the step's index packed inside, while the id of a whole step has it
  // as its plain index.
  const Int64 index = PrimitiveIndex::of(id) ? PrimitiveIndex::of(id) : id.index();
  buildMissingBodies();
  {
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return graph.status();
    const OpenedPart<VxDbShHistoryNode> node(*graph, nodeIdFromPrimitiveIndex(index), VxDb::kForRead);
    if (!node)
      return Velt::InvalidInput;
    // Primitives know the markers of their own drawing. For other steps, the parts they left on
    // the solid are looked up instead.
    if (const VxDbShPrimitive* const primitive = VxDbShPrimitive::cast(node.get()))
      return primitive->getGsMarkersAtSubentPath(path, markers, static_cast<int>(index));
  }
  return getGsMarkersOnSolid(index, ofSolid, markers);
}

ErrorStatus VxDbImpShHistory::getGsMarkersOnSolid(Int64 index, const BODY* ofSolid, VxArray<Int64>& markers) const
{
  // Stays 0 if the step is not found or has no id. No parts are collected then, and the result is
  // InvalidInput.
  UInt32 step = 0;
  {
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return graph.status();
    if (const OpenedPart<VxDbShHistoryNode> node(*graph, nodeIdFromPrimitiveIndex(index), VxDb::kForRead); node)
      step = node->stepId();
  }
  VxArray<ENTITY*> parts;
  if (step && ofSolid)
    VxDbAssocPersSubentManager::findEntitiesWithStepId(ofSolid, step, true, parts);
  const VxModeler::BodySubentIds subentIds(ofSolid);
  // Primitive index 0 stands for the solid itself, as these are its parts and not those of a
  // step's body.
  for (const ENTITY* const part : parts)
    markers.append(PrimitiveIndex::markerOf(subentIds.kelSubentId(part), 0));
  return parts.isEmpty() ? Velt::InvalidInput : Velt::Ok;
}
