/*
 * Implements a custom associative action that subtracts a solid from a surface, and registers its
 * class so that tests can create it. LiveCut::make ties a surface to its backup, an action with
 * its body, a parameter for the tool and a dependency on the surface. An evaluation reads the tool
 * through the parameter and cuts the surface that the dependency writes to. Copying and erasing go
 * through the overrides of ImpLiveCut.
 */
#include "liveCuts.h"

#include "assocObjectInUse.h"

#include <mutex>

VXDB_DEFINE_CLASS_WITH_IMP(LiveCut, ImpLiveCut)

int LiveCut::runs = 0;

void ImpLiveCut::evaluateOverride()
{
  // Counts before the early return, so a run that only marks the action for erasure counts too.
  ++LiveCut::runs;
  if (publicSelf()->hasAnyErasedOrBrokenDependencies())
  {
    publicSelf()->setStatus(VxDbAssocStatus::toErase);
    return;
  }
  publicSelf()->evaluateDependencies();
  VxDb3dSolid tool;
  {
    const VxDbObjectPointer<VxDbAssocKelBodyActionParam> param(publicSelf()->paramAtName(L"Tool"));
    tool.setKELBody(param->body(true));
  }
  VxArray<VxDbObjectId> written;
  // Asks for written objects only. The dependency from make() is on the surface, so the first
  // entry is the surface to cut.
  VxDbObjectPointer<VxDbAssocAction>(publicSelf()->parentAction())->getDependentObjects(false, true, written);
  const VxDbAssocObjectInUse inUse(written[0], VxDb::kForWrite);
  VxDbSurface* apart = nullptr;
  if (!reportEvaluationError(inUse.as<VxDbSurface>()->subtractSolid(&tool, apart)))
    publicSelf()->setStatus(VxDbAssocStatus::upToDate);
}

// Copies the action only together with all objects that it depends on.
Velt::ErrorStatus ImpLiveCut::addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids)
{
  VxArray<VxDbObjectId> objects;
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction());
  action->getDependentObjects(true, true, objects);
  // One object left out of the copy is enough to leave the action out, which is not an error.
  for (const VxDbObjectId& object : objects)
    if (VxDbIdPair pair(object); !mapping.compute(pair) || !pair.isCloned())
      return Velt::Ok;
  ids.append(action->objectId());
  return Velt::Ok;
}

Velt::ErrorStatus ImpLiveCut::subErase(bool erasing)
{
  if (erasing && !isUndoing())
  {
    if (VxDbAssocManager::isActionEvaluationInProgress(database()))
      VxDbAssocPurgeRedundantNoOpActionsEvaluationCallback::rememberEntitiesControlledByAction(
        publicSelf()->parentAction());
    else
      VxDbAssocAction::markDependentActionsToEvaluate(publicSelf()->parentAction());
  }
  return VxDbImpAssocActionBody::subErase(erasing);
}

VxDbObjectId LiveCut::make(const VxDbObjectId& surface, const VxDbObjectId& tool)
{
  VxDbObjectId backup, action, body, param, dependency;
  // The backup keeps the uncut shape, so that repeated evaluations do not cut an already cut
  // surface.
  EXPECT_EQ(StateBackup::addToEntityIfNeeded(surface, true, VxDbObjectId(), backup), 0);
  EXPECT_EQ(createActionAndActionBodyAndPostToDatabase(desc(), surface, action, body), 0);
  const VxDbObjectPointer<LiveCut> cut(body, VxDb::kForWrite);
  int index = -1;
  EXPECT_EQ(cut->addParam(L"Tool", VxDbAssocKelBodyActionParam::desc(), param, index), 0);
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocKelBodyActionParam>(param, VxDb::kForWrite)->setBody(tool, true, false, 0), 0);
  EXPECT_EQ(cut->addDependency(nullptr, nullptr, true, true, 0, dependency), 0);
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocDependency>(dependency, VxDb::kForWrite)->attachToObject(surface), 0);
  return action;
}

void LiveCut::enroll()
{
  // Several suites may use the fixture, but the class is registered once per process.
  static std::once_flag once;
  std::call_once(once, [] {
    newVxRxClass(
      L"LiveCut", L"VxDbAssocParamBasedActionBody", 0, []() -> VxRxObject* { return new LiveCut; }, L"LIVECUT",
      L"Tests");
  });
}
