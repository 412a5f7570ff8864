/*
 * Collects the step ids that the histories of the drawing's solids still use, and has the naming
 * manager purge the others. The collection must be complete, because ids that were missed would
 * look unused; one unreadable solid or step therefore cancels the purge, and the result is 0.
 */
#include "orphanedSteps.h"

#include "dbDatabase.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "naming/dbImpAssocPersSubentManager.h"
#include "naming/openNamingManager.h"
#include "solhist/dbImpShHistory.h"

namespace {

using StepIds = std::set<UInt32>;

// False if something could not be read.
bool collectStepsOf(const VxDbObjectId& solid, StepIds& steps)
{
  const VxDbObjectPointer<VxDb3dSolid> opened(solid);
  if (!opened)
    return false;
  VxArray<UInt32> stepIds, persistentIds;
  const VxDbOwnedObjectHolder& link = opened->imp()->historyLink();
  // A solid without history uses no steps, which is not a failure.
  if (link.isNull())
    return true;
  const OpenedHistory history(link, VxDb::kForRead);
  if (!history)
    return false;
  int read = 0;
  history->imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
    node.collectPersSubentNamingData(stepIds, persistentIds);
    ++read;
    return false;
  });
  steps.insert(stepIds.begin(), stepIds.end());
  steps.insert(persistentIds.begin(), persistentIds.end());
  // Steps that could not be visited show up as a difference: 4 read out of 5 gives false.
  return read == history->numNodes();
}

bool collectUsedSteps(VxDbDatabase& drawing, StepIds& steps)
{
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
  {
    const VxDbObjectId id = walk.id();
    const VxRxClass* const cls = id.objectClass();
    // Erased solids do not count, so steps that only they use are not kept.
    if (!id.isErased() && cls && cls->isDerivedFrom(VxDb3dSolid::desc()) && !collectStepsOf(id, steps))
      return false;
  }
  return true;
}

}   // namespace

int vxdbiPurgeOrphanedSolidHistory(VxDbDatabase* drawing)
{
  StepIds used;
  if (!drawing || associativePersistenceIsOff() || !collectUsedSteps(*drawing, used))
    return 0;
  const OpenNamingManager manager(drawing);
  return manager ? static_cast<int>(manager->imp()->purgeUnusedSolidIds(used)) : 0;
}
