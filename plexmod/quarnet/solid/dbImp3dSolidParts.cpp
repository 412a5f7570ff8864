// Moves and removes steps of a solid's history, and faces, edges and corners of its body or of the bodies of steps.

#include "body/partMoves.h"
#include "dbImp3dSolid.h"
#include "kelSolid.h"
#include "solhist/dbShHistory.h"
#include "solidGripModes.h"
#include "solidParts.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

bool isOfStep(const VxArray<VxDbFullSubentPath>& paths)
{
  // Only the first path is looked at, so the list must not be empty, and its paths should be of
  // one kind. Both callers classify the paths first.
  return VxDbShHistory::isComplexIndex(paths[0].subentId());
}

}   // namespace

ErrorStatus VxDbImp3dSolid::deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  assertWriteEnabled();
  const SubentPathKinds kinds = classifySubentPaths(paths);
  if (kinds == SubentPathKinds::Steps && recordHistory())
    return changeByHistory(
      [&](VxDbShHistory& history, BODY*& made) { return history.deleteSubentPaths(primitiveIndicesOf(paths), made); });
  // Whole steps end here too if recording is off, since they can only be removed by way of the
  // history.
  if (kinds != SubentPathKinds::Parts)
    return Velt::InvalidInput;
  bool hasSeveralSources = false;
  // The history is closed again at the end of this if statement, before changeByHistory opens it
  // for writing.
  if (const OpenedHistory history(m_history, VxDb::kForRead); history)
    hasSeveralSources = history->numNodes() > 0 && !history->showEntityLevelGrips();
  // Here the body is the result of steps. A part can be removed only within the step it belongs
  // to, so paths to parts of the finished body are refused.
  if (hasSeveralSources)
    return isOfStep(paths) ? changeByHistory([&](VxDbShHistory& history, BODY*& made) {
      return history.deleteAtLeafNode(paths, made);
    })
                           : Velt::InvalidInput;
  VxArray<ENTITY*> parts;
  for (const VxDbFullSubentPath& path : paths)
    if (ENTITY* const part = kelSubentPtr(path.subentId()))
      parts.append(part);
  // Parts that are not found have been skipped. If none is left, the edit is not started at all.
  return parts.isEmpty() ? Velt::InvalidInput
                         : edit(false, [&](BODY*) { return VxModeler::VxApp::cleanBodyEntities(parts); });
}

PartMove VxDbImp3dSolid::partMove(const VxArray<VxDbFullSubentPath>& paths, const VxGeMatrix3d& matrix,
                                  bool byGrip) const
{
  const bool hasOnlyVertices = std::all_of(paths.begin(), paths.end(), [](const VxDbFullSubentPath& path) {
    return path.subentId().type() == VxDb::kVertexSubentType;
  });
  // Without a grip or a gizmo, the current grip mode must not influence the move, so it is not
  // even asked for.
  if (!byGrip && m_gizmo.mode == SolidGizmo::None)
    return {matrix, true, hasOnlyVertices};
  // The table is indexed by the gizmo mode, so its order must follow that numbering. A mode added
  // before Divide needs an entry here.
  constexpr UInt32 kOfGizmo[] = {SolidGripMode::None, SolidGripMode::Extend, SolidGripMode::Move,
                                 SolidGripMode::Divide};
  // An active gizmo takes precedence over the grip mode. Gizmo modes beyond Divide are not in the
  // table and count as None.
  const UInt32 mode = m_gizmo.mode == SolidGizmo::None     ? getCurrentSolidGripMode()
                      : m_gizmo.mode <= SolidGizmo::Divide ? kOfGizmo[m_gizmo.mode]
                                                           : UInt32(SolidGripMode::None);
  if (mode == SolidGripMode::Divide)
    return {matrix, true, true};
  // For example, a face in Move mode gives true, and in Extend mode false. A list with nothing but
  // vertices gives false in Move mode too.
  return {matrix, mode != SolidGripMode::None && mode != SolidGripMode::Extend && !hasOnlyVertices, false};
}

ErrorStatus VxDbImp3dSolid::transformSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxGeMatrix3d& matrix,
                                                 bool byGrip)
{
  const SubentPathKinds kinds = classifySubentPaths(paths);
  const bool isOfSteps = kinds == SubentPathKinds::Steps;
  if (isOfSteps ? !recordHistory() : kinds != SubentPathKinds::Parts)
    return Velt::InvalidInput;
  // The identity is accepted only after the paths were checked, so wrong paths are still reported.
  // It records no step and starts no edit.
  if (matrix.isEqualTo(VxGeMatrix3d::kIdentity))
    return Velt::Ok;
  if (isOfSteps)
    return changeByHistory([&](VxDbShHistory& history, BODY*& made) {
      return history.transformSubentPathsBy(primitiveIndicesOf(paths), matrix, made);
    });

  const PartMove move = partMove(paths, matrix, byGrip);
  // A solid with a history takes only parts of its steps, and one without a history only parts of
  // its own body.
  if (hasHistory() != isOfStep(paths))
    return Velt::InvalidInput;
  if (!hasHistory())
  {
    VxArray<ENTITY*> parts;
    for (const VxDbFullSubentPath& path : paths)
      parts.append(kelSubentPtr(path.subentId()));
    // One missing part refuses the whole move, so the solid is never changed for only some of the
    // paths.
    return parts.contains(nullptr) ? Velt::NoObject : edit(false, [&](BODY*) { return moveParts(parts, move); });
  }
  bool hasNothingToTell = false;
  const ErrorStatus status = changeByHistory([&](VxDbShHistory& history, BODY*& made) {
    const ErrorStatus moved = history.tweakLeafNode(paths, move, made);
    // The question is asked while the history is open, but the purge must wait until
    // changeByHistory has closed it. The flag carries the answer out.
    hasNothingToTell = !moved && history.isSingleBrepWithDisplayNodes();
    return moved;
  });
  if (hasNothingToTell)
    stopRecordingAndPurgeHistory();
  return status;
}
