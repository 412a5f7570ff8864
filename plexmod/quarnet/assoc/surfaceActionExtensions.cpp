/*
 * Copies entities with a kernel body for a drag, and checks each evaluation once its actions are
 * marked. The check first decides whether the evaluation needs a kernel that cannot be had; the
 * result is kept in a flag, which the later question about cancelling reads. Only if the
 * evaluation can go on does it look for mirrored surfaces that must lose their actions.
 */
#include "surfaceActionExtensions.h"

#include "assocAction.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "kernel/kernelRuntime.h"
#include "runningEvaluation.h"
#include "surfaces/dbSurface.h"

#include <algorithm>

QUARNET_DEFINE_CLASS(VxDbAssocKelBasedEntityDragPE)

VxDbEntity* VxDbAssocKelBasedEntityDragPE::makeEntityCloneForDragging(VxDbEntity* entity)
{
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
    return nullptr;
  const VxDbEntity* const source = holder->stateBackupEntity() ? holder->stateBackupEntity() : entity;
  VxDbEntity* const clone = VxDbEntity::cast(source->clone());
  // An entity without an id may itself be a copy, so the original that it knows is handed on. A
  // copy of a copy thus still leads to the first entity.
  const VxDbObjectId original = entity->objectId().isNull() ? holder->originalObject() : entity->objectId();
  if (VxDbImpModelerGeometry* const made = VxDbImpModelerGeometry::getImpModelerGeometry(clone);
      made && !original.isNull())
    made->setOriginalObject(original);
  return clone;
}

namespace {

class PassCallback : public VxDbAssocEvaluationCallback
{
public:
  void allActionsMarkedToEvaluate(VxDbAssocNetwork* network) override
  {
    // The order matters: the actions are searched only if the kernel has not started, and
    // kernelReady is asked only if one of them works on a body. The flag is set anew in each pass,
    // so one cancelled evaluation does not block the next.
    m_lacksKernel = !kernelIsStarted() && isAnyOnBody(actionsToEvaluate(network->objectId())) && !kernelReady();
    if (!m_lacksKernel)
      checkMirroredSurfaces(network);
  }
  // The actions stay marked, so that a session with a kernel evaluates them.
  bool cancelActionEvaluation() override { return m_lacksKernel; }

private:
  static bool isAnyOnBody(const VxArray<VxDbObjectId>& actions)
  {
    return std::any_of(actions.begin(), actions.end(), [](const VxDbObjectId& id) {
      VxArray<VxDbObjectId> objects;
      if (const VxDbObjectPointer<VxDbAssocAction> action(id); action)
        action->getDependentObjects(true, true, objects);
      return std::any_of(objects.begin(), objects.end(), [](const VxDbObjectId& object) {
        return bodyKindOfClass(object.objectClass()) != BodyKind::None;
      });
    });
  }

  static void checkMirroredSurfaces(VxDbAssocNetwork* network)
  {
    const VxDbAssocEvaluationCallback* const current =
      VxDbAssocManager::getCurrentEvaluationCallback(network->database());
    // Samples work on substitutes, so the actions of the real surfaces must not be removed on
    // their account.
    if (current && isSample(current->draggingState()))
      return;
    VxArray<VxDbObjectId> surfaces, lost;
    if (!findSurfaces(actionsToEvaluate(network->objectId()), surfaces))
      return;
    // All surfaces are checked before any action is removed, so that a removal cannot influence
    // the check of another surface.
    for (const VxDbObjectId& surface : surfaces)
      if (!VxDbImpAssocAction::checkConsistencyOfAllActionsAfterMirror(surface))
        lost.append(surface);
    for (const VxDbObjectId& surface : lost)
      VxDbAssocAction::removeActionsControllingObject(surface);
  }

  // Lists the marked actions in the network and in all networks below it.
  static VxArray<VxDbObjectId> actionsToEvaluate(const VxDbObjectId& top)
  {
    VxArray<VxDbObjectId> networks, actions;
    networks.append(top);
    // The list grows while it is walked, hence the index. If the top network holds action A and
    // network N, and N holds action B, the result is A and B; N is only searched. A network
    // already in the list is not added again, so the loop ends.
    for (int i = 0; i < networks.length(); ++i)
    {
      const VxDbObjectPointer<VxDbAssocNetwork> network(networks[i]);
      if (!network)
        continue;
      for (const VxDbObjectId& id : static_cast<VxDbImpAssocNetwork*>(network->imp())->getActionsToEvaluate())
        if (!id.objectClass()->isDerivedFrom(VxDbAssocNetwork::desc()))
          actions.append(id);
        else if (!networks.contains(id))
          networks.append(id);
    }
    return actions;
  }

  // Lists the surfaces on which the actions depend. False if nothing was mirrored.
  static bool findSurfaces(const VxArray<VxDbObjectId>& actions, VxArray<VxDbObjectId>& surfaces)
  {
    bool isAnyMirrored = false;
    for (const VxDbObjectId& id : actions)
    {
      VxArray<VxDbObjectId> dependencies;
      if (const VxDbObjectPointer<VxDbAssocAction> action(id); action)
        action->getDependencies(true, true, dependencies);
      for (const VxDbObjectId& one : dependencies)
      {
        const VxDbObjectPointer<VxDbAssocDependency> dependency(one);
        const VxRxClass* const kind = dependency->dependentOnObject().objectClass();
        if (!dependency->isObjectStateDependent() || vxdbAssocIsInactive(dependency->status()) || !kind)
          continue;
        // One mirrored input is enough, even if it is not a surface: the caller then checks all
        // surfaces found, not just the mirrored ones.
        isAnyMirrored = isAnyMirrored || dependency->transformMark() == VxDbAssocDependency::kMirrored;
        if (kind->isDerivedFrom(VxDbSurface::desc()) && !surfaces.contains(dependency->dependentOnObject()))
          surfaces.append(dependency->dependentOnObject());
      }
    }
    return isAnyMirrored;
  }

  bool m_lacksKernel = false;
};

}   // namespace

void watchEvaluations()
{
  // The manager is given only the address, so the callback must outlive this call.
  static PassCallback callback;
  VxDbAssocManager::addGlobalEvaluationCallback(&callback, 0);
}
