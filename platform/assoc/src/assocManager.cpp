/*
 * Keeps the switches that hold back evaluation and notification, the default answers of an
 * evaluation callback, and the notice that goes to dependent actions when an object is
 * transformed. The switches are scope objects over shared state: constructors change it,
 * destructors take the change back, and the notifier and the evaluation ask for it. The remembered
 * entities are shared in the same way, in one map with a set for each drawing.
 */
#include "assocManager.h"

#include "assocAction.h"
#include "assocActionBody.h"
#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "evaluation.h"

#include <map>
#include <set>

VxDbAssocEvaluationCallback::~VxDbAssocEvaluationCallback() = default;
VxDbAssocDeferEraseDuringDraggingEvaluationCallback::~VxDbAssocDeferEraseDuringDraggingEvaluationCallback() = default;
VxDbAssocTransformByNotifierEnabler::~VxDbAssocTransformByNotifierEnabler()
{
  // Puts back the value found at the start of the scope, so nested scopes have to end in reverse
  // order.
  smIsEnabled = m_before;
}
bool VxDbAssocTransformByNotifierEnabler::smIsEnabled = true;

// --- scopes

namespace {
// A count instead of a flag, so that scopes can nest: with two active disablers, the end of one
// leaves 1 and notifications stay off.
int notificationDisablers = 0;

// Drawings whose evaluation is disabled, once for each VxDbAssocNetworkEvaluationDisabler.
std::multiset<const VxDbDatabase*>& heldOff()
{
  // Allocated and not destroyed, so scopes that end during program exit still find it.
  static auto& databases = *new std::multiset<const VxDbDatabase*>;
  return databases;
}
}   // namespace

VxDbAssocDependencyNotificationDisabler::VxDbAssocDependencyNotificationDisabler(bool disable) : m_disable(disable)
{
  notificationDisablers += m_disable;
}
VxDbAssocDependencyNotificationDisabler::~VxDbAssocDependencyNotificationDisabler()
{
  notificationDisablers -= m_disable;
}
bool VxDbAssocDependencyNotificationDisabler::isDisabled()
{
  return notificationDisablers > 0;
}

VxDbAssocNetworkEvaluationDisabler::VxDbAssocNetworkEvaluationDisabler(VxDbDatabase* database, bool disable)
  : m_database(disable ? database : nullptr)
{
  if (m_database)
    heldOff().insert(m_database);
}
VxDbAssocNetworkEvaluationDisabler::~VxDbAssocNetworkEvaluationDisabler()
{
  if (m_database)
    heldOff().erase(heldOff().find(m_database));
}
bool VxDbAssocManager::isNetworkEvaluationDisabled(VxDbDatabase* database)
{
  return heldOff().count(database) > 0;
}

// --- defaults of a callback

void VxDbAssocEvaluationCallback::allActionsMarkedToEvaluate(VxDbAssocNetwork*)
{}
void VxDbAssocEvaluationCallback::beginActionUseObject(VxDbAssocAction*, const VxDbObjectId&, bool, bool,
                                                       VxDbObject*& substitute)
{
  // Null means no substitute, so VxDbAssocObjectInUse opens the object itself.
  substitute = nullptr;
}
void VxDbAssocEvaluationCallback::endActionUseObject(VxDbAssocAction*, const VxDbObjectId&, VxDbObject*)
{}
VxDbAssocDraggingState VxDbAssocEvaluationCallback::draggingState() const
{
  return VxDbAssocDraggingState::none;
}
void VxDbAssocEvaluationCallback::reportActionError(const VxDbAssocAction*, Velt::ErrorStatus, const VxDbObjectId&,
                                                    VxDbObject*, void*)
{}
bool VxDbAssocEvaluationCallback::cancelActionEvaluation()
{
  return false;
}

// --- entities whose actions were erased

std::map<const VxDbDatabase*, std::set<VxDbObjectId>>& vxdbAssocRememberedEntities()
{
  static auto& all = *new std::map<const VxDbDatabase*, std::set<VxDbObjectId>>;
  return all;
}

void VxDbAssocPurgeRedundantNoOpActionsEvaluationCallback::rememberEntitiesControlledByAction(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForRead, true);
  VxArray<VxDbObjectId> objects;
  if (action)
    action->getDependentObjects(false, true, objects);
  // The set drops entities that were remembered before. The drawing gets an entry even if the
  // action did not open or has no objects.
  vxdbAssocRememberedEntities()[id.database()].insert(objects.begin(), objects.end());
}

// --- transforms

VxDbAssocTransformByNotifier::VxDbAssocTransformByNotifier(const VxDbObject* object, const VxGeMatrix3d& matrix)
{
  if (!VxDbAssocTransformByNotifierEnabler::smIsEnabled || !object || !object->database() ||
      VxDbAssocDependencyNotificationDisabler::isDisabled())
    return;
  // Changes that the running pass reports as its own are not sent back to the actions.
  if (const VxDbAssocPass* pass = VxDbAssocPass::of(object->database()); pass && pass->isOwnChange(object->objectId()))
    return;
  // A negative determinant means a reflection: mirroring x alone gives -1, while a rotation gives
  // 1.
  if (auto* naming = VxDbCore2dAssocPersSubentManagerServices::host(); naming && matrix.det() < 0)
    naming->collectMirroredStepIdsFromEntity(object->objectId());
  auto* host = VxDbCore2dAssocSurfaceServices::host();
  const VxRxClass* restoring = host ? host->restoreEntityStateActionBodyClass() : nullptr;
  VxArray<VxDbObjectId> dependencies;
  VxDbAssocDependency::getDependenciesOnObject(object, true, true, dependencies);
  std::set<VxDbObjectId> told;
  VxDbAssocTransformByNotificationData notification(object, matrix);
  for (const VxDbObjectId& id : dependencies)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    static_cast<VxDbImpAssocDependency*>(dependency->imp())->noteTransform(matrix);
    const VxDbObjectId body = VxDbAssocAction::actionBody(dependency->owningAction());
    const VxDbObjectPointer<VxDbAssocActionBody> open(body);
    // Several dependencies can lead to the same action. Each of them notes the matrix, but the
    // body is notified once, since a second insert into told fails.
    if (!open || !told.insert(body).second)
      continue;
    static_cast<VxDbImpAssocActionBody*>(open->imp())->notificationOverride(&notification);
    // Bodies of this class have a backup entity, which has to move along with the object.
    if (restoring && open->isKindOf(restoring))
      host->transformBackupEntity(open.object(), matrix);
  }
}
