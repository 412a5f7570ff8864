// Changes of single steps: moving them, removing them, and editing the faces, edges and vertices of their bodies.

#include "body/partMoves.h"
#include "dbImpShHistory.h"
#include "hostHelpers.h"
#include "kelDraw.h"
#include "kelSolid.h"
#include "kernel/gatewayTopology.h"
#include "naming/dbAssocPersSubentManager.h"
#include "nodes/dbImpShPrimitive.h"
#include "nodes/dbImpShSubentDisplay.h"
#include "nodes/dbShBrep.h"
#include "primitiveIndex.h"
#include "stepNames.h"

#include <map>

using Velt::ErrorStatus;

// Drops indices without a step as well as duplicates, and keeps the order. With three steps, the
// indices 2, 9, 2 and 1 give the ids of steps 2 and 1.
NodeIds VxDbImpShHistory::nodeIdsFromPrimitiveIndices(const VxArray<Int64>& indices) const
{
  NodeIds ids;
  for (const Int64 index : indices)
    if (const VxDbEvalNodeId id = nodeIdFromPrimitiveIndex(index); id && !ids.contains(id))
      ids.append(id);
  return ids;
}

// --- whole steps

ErrorStatus VxDbImpShHistory::removeSteps(const NodeIds& ids)
{
  if (ids.isEmpty())
    return Velt::Ok;
  assertWriteEnabled();
  const Graph graph(*this, VxDb::kForWrite);
  if (!graph)
    return graph.status();
  for (const VxDbEvalNodeId id : ids)
    if (nodeIds().contains(id))   // it may have been removed together with another step
      if (const ErrorStatus status = removeStep(*graph, id, m_sink))
        return status;
  return Velt::Ok;
}

ErrorStatus VxDbImpShHistory::deleteSteps(const VxArray<Int64>& indices, KelOwner<BODY>& body)
{
  const NodeIds ids = nodeIdsFromPrimitiveIndices(indices), sources = sourceIds();
  if (ids.isEmpty())
    return Velt::InvalidInput;
  // At least one source has to remain. With two sources, deleting one goes on and deleting both is
  // refused. A history without sources is refused as well, since all_of is true for an empty list.
  if (std::all_of(sources.begin(), sources.end(), [&](VxDbEvalNodeId id) { return ids.contains(id); }))
    return Velt::CannotUnerase;
  const int before = nodeIds().length();
  if (const ErrorStatus status = removeSteps(ids))
    return status;
  // An unchanged number of steps means that nothing was removed, so there is nothing to evaluate.
  return nodeIds().length() == before ? Velt::InvalidInput : reevaluateUsers(body);
}

ErrorStatus VxDbImpShHistory::moveSteps(const VxArray<Int64>& indices, const VxGeMatrix3d& matrix, KelOwner<BODY>& body)
{
  const NodeIds ids = nodeIdsFromPrimitiveIndices(indices);
  const auto isPrimitive = [this](VxDbEvalNodeId id) { return bool(openNode<VxDbShPrimitive>(id, VxDb::kForRead)); };
  // An empty list is refused here too, as none_of is true for it.
  if (std::none_of(ids.begin(), ids.end(), isPrimitive))   // the others only move together with primitives
    return Velt::InvalidInput;
  VxArray<UInt32> steps;
  // Moves the first count steps back, last one first. If the step at position 2 fails to move,
  // those at 1 and 0 are moved back, and the failed one is left alone.
  const auto moveBack = [&](int count) {
    while (count > 0)
      if (const auto node = openNode(ids[--count], VxDb::kForWrite); node)
        node->imp()->follow(matrix.inverse());
  };
  for (int i = 0; i < ids.length(); ++i)
  {
    const auto node = openNode(ids[i], VxDb::kForWrite);
    if (const ErrorStatus status = node ? node->transformBy(matrix) : node.status())
    {
      moveBack(i);
      return status;
    }
    if (node->stepId())
      steps.append(node->stepId());
  }
  // Only a matrix that mirrors concerns the names, such as a scaling by (-1, 1, 1) with
  // determinant -1. A rotation or a shift has a positive one.
  const auto mirrorNames = [&] {
    if (matrix.det() < 0)
      StepNames::mirror(ownOrWorkingDatabase(this), steps);
  };
  mirrorNames();
  const ErrorStatus status = reevaluateUsers(body);
  // Only running out of memory takes the move back. After another failure the steps stay where
  // they were moved, and the status tells the caller.
  if (status == Velt::OutOfMemory)
  {
    mirrorNames();
    moveBack(ids.length());
  }
  return status;
}

// --- parts. Changes are made on copies of the bodies, from which the later steps are evaluated. Primitives become explicit bodies
// only if the result is a solid.

namespace {

// Copies the body of a primitive, and passes the parts with these ids to `change`: null for a part that the body does not have.
template<class Change>
ErrorStatus changeCopy(const VxDbShPrimitive& node, const std::vector<VxDbSubentId>& ids, const Change& change,
                       KelOwner<BODY>& changed)
{
  changed = copyOf<BODY>(node.bodyForSharing());
  if (!changed)
    return Velt::NoNodeBody;
  // The ids are looked up in the copy, so that the change works on the copy and not on the body of
  // the step. They must no longer carry a primitive index.
  const VxModeler::BodySubentIds subentIds(changed.get());
  VxArray<ENTITY*> parts;
  for (const VxDbSubentId& id : ids)
    parts.append(subentIds.kelSubentPtr(id));
  return change(parts);
}

}   // namespace

// Works in three passes: first the changed copies of all concerned bodies are made, then they are
// put into the steps and the later steps are evaluated, and finally the changes are kept or taken
// back, depending on whether the result is a closed solid.
ErrorStatus VxDbImpShHistory::changeParts(const VxArray<VxDbFullSubentPath>& paths, const PartsChange& change,
                                          KelOwner<BODY>& body)
{
  struct Changed
  {
    VxDbEvalNodeId id;
    bool isExplicit;
    KelOwner<BODY> body;
  };
  std::vector<Changed> changes;
  std::map<int, std::vector<VxDbSubentId>> parts;
  // Ids without a primitive index gather under 0, for which no step is found below, so they make
  // the whole call fail.
  for (const VxDbFullSubentPath& path : paths)
    parts[PrimitiveIndex::of(path.subentId())].push_back(PrimitiveIndex::without(path.subentId()));
  if (parts.empty())
    return Velt::InvalidInput;
  assertWriteEnabled();
  // A step that has no body yet could not be copied.
  buildMissingBodies();
  for (const auto& [index, ids] : parts)
  {
    const auto node = openNode<VxDbShPrimitive>(nodeIdFromPrimitiveIndex(index), VxDb::kForWrite);
    if (!node)
      return Velt::InvalidInput;
    KelOwner<BODY> changed;
    // No step has received a new body at this point, so returning just drops the copies made so
    // far.
    if (const ErrorStatus status = changeCopy(*node, ids, change, changed))
      return status;
    const ErrorStatus named =
      StepNames::nameBody(ownOrWorkingDatabase(this), node->stepId(), [&](VxDbAssocPersSubentManager& names) {
        names.reevaluateTweak(node->stepId(), changed.get());
      });
    if (named)
      return named;
    const bool isExplicit = VxDbShBrep::cast(node.get());
    if (isExplicit)
      node->imp()->assertWriteEnabled();   // an undo brings back the body of such a step, not its sizes
    changes.push_back({node->nodeId(), isExplicit, std::move(changed)});
  }

  // Swaps the body of the step with the one held in the record, so a second call restores what the
  // first one changed.
  const auto exchange = [this](Changed& one) {
    if (const auto node = openNode<VxDbShPrimitive>(one.id, VxDb::kForWrite); node)
      one.body = node->imp<VxDbImpShHistoryNode>()->exchangeBody(std::move(one.body));
  };
  for (Changed& one : changes)
    exchange(one);
  const ErrorStatus status = reevaluateUsers(body);
  const bool isSolid = VxDbKel::isClosedSolid(body.get());
  for (Changed& one : changes)
  {
    // With a solid as result, an explicit body simply keeps its changed body. A primitive first
    // gets its former body back, and the changed one moves into the explicit body that replaces
    // it. Without a solid, both kinds get their former body back.
    if (isSolid && one.isExplicit)
      continue;
    exchange(one);
    if (isSolid)
      if (const ErrorStatus converted = convertNodeToBrep(one.id, std::move(one.body)))
        return converted;
  }
  if (isSolid)
    return status;
  body.reset();
  // An evaluation that succeeded but gave no closed solid is reported as InvalidInput.
  return status ? status : Velt::InvalidInput;
}

ErrorStatus VxDbImpShHistory::moveParts(const VxArray<VxDbFullSubentPath>& paths, const PartMove& move,
                                        KelOwner<BODY>& body)
{
  // One missing part makes the whole move fail. The leading :: is needed, since the plain name
  // would find this method instead of the free function.
  return changeParts(
    paths,
    [&](const VxArray<ENTITY*>& parts) { return parts.contains(nullptr) ? Velt::NoObject : ::moveParts(parts, move); },
    body);
}

ErrorStatus VxDbImpShHistory::removeParts(const VxArray<VxDbFullSubentPath>& paths, KelOwner<BODY>& body)
{
  // All parts have to belong to one step. An empty list gives index 0, which has no step and is
  // refused below.
  const int index = paths.isEmpty() ? 0 : PrimitiveIndex::of(paths[0].subentId());
  for (const VxDbFullSubentPath& path : paths)
    if (PrimitiveIndex::of(path.subentId()) != index)
      return Velt::InvalidInput;
  {
    // The block closes the graph and the step before changeParts opens the step for write.
    const Graph graph(*this, VxDb::kForRead);
    if (!graph)
      return Velt::NoObject;
    const OpenedPart<VxDbShHistoryNode> node(*graph, nodeIdFromPrimitiveIndex(index), VxDb::kForRead);
    if (!node)
      return Velt::InvalidInput;
    // Parts of a step that is no explicit body are not removed. The call then ends with Ok and
    // without a new body.
    if (!VxDbShBrep::cast(node.get()))
      return Velt::Ok;
  }
  return changeParts(
    paths,
    [](VxArray<ENTITY*> parts) {
      // Missing parts are skipped, unlike in moveParts, and only a list with nothing left is
      // refused.
      parts.setLogicalLength(int(std::remove(parts.begin(), parts.end(), nullptr) - parts.begin()));
      return parts.isEmpty() ? Velt::InvalidInput : VxModeler::VxApp::cleanBodyEntities(parts);
    },
    body);
}

// An explicit body with two display steps gives true. A second explicit body or a step of another
// kind gives false, as does a history without steps.
bool VxDbImpShHistory::isSingleBrepWithDisplayNodes() const
{
  int bodies = 0, others = 0;
  visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    if (VxDbShBrep::cast(&node))
      ++bodies;
    else if (!dynamic_cast<VxDbImpShSubentDisplay*>(node.imp()))
      ++others;
    return others > 0;
  });
  return bodies == 1 && others == 0;
}
