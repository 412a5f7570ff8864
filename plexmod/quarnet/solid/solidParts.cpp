/*
 * Translates between ids, markers and kernel entities, for parts of the solid's body and for parts
 * of its history's steps. Where a history is involved, it is opened for read and asked; otherwise
 * the body answers. Two helpers sort the paths of a selection by whether they mean steps or parts
 * of the body.
 */
#include "solidParts.h"

#include "dbImp3dSolid.h"
#include "giMarker.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShPrimitive.h"

namespace {

bool isStep(const VxDbSubentId& id)
{
  return id.type() == VxDb::kClassSubentType && id.typeClass() == VxDbShHistoryNode::desc();
}

}   // namespace

ENTITY* VxDbImp3dSolid::internalSubentPtr(const VxDbSubentId& id)
{
  // An id of class type means a step if there is a history. For faces, edges and vertices the
  // index tells whether they belong to a step.
  const bool isOfStep = id.type() == VxDb::kClassSubentType ? hasHistory() : VxDbShHistory::isComplexIndex(id);
  if (!isOfStep)
    return kelSubentPtr(id);
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->internalSubentPtr(id) : nullptr;
}

VxDbSubentId internalSubentId(VxDb3dSolid* solid, ENTITY* part)
{
  if (!solid)
    return VxDbSubentId();
  VxDbImp3dSolid& imp = *solid->imp();
  if (!imp.hasHistory())
    return imp.kelSubentId(part);
  const OpenedHistory history(imp.historyLink(), VxDb::kForRead);
  return history ? history->subentIdOfEntity(part) : VxDbSubentId();
}

UInt64 gsMarkerToSolidIndex(VxDb3dSolid* solid, Int64 marker)
{
  const int index = SolidGsMarker::primitiveIndexFromGsMarker(marker);
  // Index 0 means that the marker belongs to the body itself, so no step has to be searched. An
  // invalid marker gives 0.
  if (!SolidGsMarker::validMarkerValue(marker) || index == 0)
    return SolidGsMarker::validMarkerValue(marker) ? gsMarkerToSolidIndex(marker) : 0;
  VxDbImp3dSolid& imp = *solid->imp();
  const OpenedStep node(imp, idOfStep(index), VxDb::kForRead);
  const VxDbShPrimitive* const primitive = VxDbShPrimitive::cast(node.get());
  const ENTITY* const drawn = primitive ? primitive->getEntityAtGsMarker(marker) : nullptr;
  const VxDbKelBodyLockGuard lock(imp);
  VxArray<ENTITY*> left;
  // The step's entity is not part of the final body, so its remains are looked up there.
  if (drawn && lock.body())
    VxDbAssocPersSubentManager::findEntitiesInOtherBody(drawn, lock.body(), left);
  // If later steps have split the part into several, the first piece stands for all.
  return left.isEmpty() ? 0 : static_cast<UInt64>(imp.kelSubentId(left[0]).index());
}

SubentPathKinds classifySubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  bool hasSteps = false, hasParts = false;
  for (const VxDbFullSubentPath& path : paths)
  {
    const int type = path.subentId().type();
    hasSteps = hasSteps || isStep(path.subentId());
    // Relies on the types of faces, edges and vertices having consecutive values.
    hasParts = hasParts || (type >= VxDb::kFaceSubentType && type <= VxDb::kVertexSubentType);
  }
  return hasSteps ? (hasParts ? SubentPathKinds::Both : SubentPathKinds::Steps)
                  : (hasParts ? SubentPathKinds::Parts : SubentPathKinds::None);
}

VxArray<Int64> primitiveIndicesOf(const VxArray<VxDbFullSubentPath>& paths)
{
  VxArray<Int64> indices;
  // Keeps the order of the paths, and repeats an index that occurs twice.
  for (const VxDbFullSubentPath& path : paths)
    if (path.subentId().type() == VxDb::kClassSubentType)
      indices.append(path.subentId().index());
  return indices;
}
