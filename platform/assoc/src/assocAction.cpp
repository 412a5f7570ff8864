/*
 * Keeps an action's status, body and dependencies consistent with each other and with the network
 * that owns the action. A status set through setStatus is stored, noted in the network and, if it
 * asks for evaluation, passed up to the owning network; going back to upToDate clears the marks
 * below the action instead. Objects and actions are linked through dependencies, so a query by
 * object walks the object's dependencies and asks each for its action. The work of an evaluation
 * is left to the body. While a pass is running, controlling actions are marked toErase rather than
 * erased, and the pass collects them.
 */
#include "assocAction.h"

#include "assocActionBody.h"
#include "dbDatabase.h"
#include "dependencyChain.h"
#include "evaluation.h"
#include "marking.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocAction, VxDbImpAssocAction)

VxDbAssocAction::VxDbAssocAction(VxDbAssocCreateImpObject create)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocAction>(this);
}

VxDbImpAssocAction* VxDbAssocAction::impAction() const
{
  // The cast is unchecked, so a derived class that passes kVxDbAssocDoNotCreateImpObject must make
  // an implementation derived from VxDbImpAssocAction.
  return static_cast<VxDbImpAssocAction*>(imp());
}

VxDbObjectId VxDbAssocAction::actionBody() const
{
  return impAction()->body;
}

VxDbObjectId VxDbAssocAction::actionBody(const VxDbObjectId& action)
{
  const VxDbObjectPointer<VxDbAssocAction> open(action, VxDb::kForRead, true);
  return open ? open->actionBody() : VxDbObjectId();
}

ErrorStatus VxDbAssocAction::setActionBody(const VxDbObjectId& body)
{
  // The body is opened before the action is touched, so an id that cannot be opened as a body
  // leaves the action unchanged.
  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  if (!open)
    return open.status();
  vxdbAssocSet(*this, impAction()->body, body);
  // The body finds its action through its owner id alone; without this step parentAction() would
  // not lead here.
  return open->setOwnerId(objectId());
}

VxDbObjectId VxDbAssocAction::owningNetwork() const
{
  // The parent of a network is the drawing's network, whatever its owner is. The drawing's network
  // itself has none, so a notification cannot climb past it.
  if (isKindOf(VxDbAssocNetwork::desc()))
  {
    const VxDbObjectId top = VxDbAssocNetwork::getInstanceFromDatabase(database(), false);
    return top == objectId() ? VxDbObjectId() : top;
  }
  const VxRxClass* ownersClass = ownerId().objectClass();
  return ownersClass && ownersClass->isDerivedFrom(VxDbAssocNetwork::desc()) ? ownerId() : VxDbObjectId();
}

// --- status

VxDbAssocStatus VxDbAssocAction::status() const
{
  return impAction()->status;
}

ErrorStatus VxDbAssocAction::setStatus(VxDbAssocStatus status, bool notifyOwningNetwork, bool setInOwnedActions)
{
  // An action that is to be erased keeps that status. A suppressed one cannot be marked for evaluation.
  VxDbAssocStatus& present = impAction()->status;
  // A suppressed action refuses changedDirectly but accepts upToDate, failed or toErase. A refusal
  // also returns Ok, so the result does not tell the caller whether the status was set.
  if (present == VxDbAssocStatus::toErase ||
      (present == VxDbAssocStatus::suppressed && vxdbAssocNeedsEvaluation(status)))
    return Velt::Ok;
  impAction()->changeStatus(status);
  if (status == VxDbAssocStatus::upToDate)
    impAction()->clearMarks();
  // Within a pass the action is also put on the list of those to erase; outside one, only the
  // status is stored.
  if (VxDbAssocPass* pass = status == VxDbAssocStatus::toErase ? VxDbAssocPass::of(database()) : nullptr)
    pass->toErase.push_back(objectId());
  // Has an effect in networks only. The owned actions are told not to notify upward, since this
  // network already has its new status, but to pass the status on to actions of their own.
  if (auto* network = setInOwnedActions ? dynamic_cast<VxDbImpAssocNetwork*>(impAction()) : nullptr)
    for (const VxDbObjectId& id : network->actions)
      if (const VxDbObjectPointer<VxDbAssocAction> action(id); action)
        action->setStatus(status, false, true);
  // The network of an erased action has work to do but must not be erased with it, so toErase
  // becomes changedDirectly on the way up. failed, suppressed and upToDate stop here, because they
  // ask for no evaluation.
  const VxDbAssocStatus told = status == VxDbAssocStatus::toErase ? VxDbAssocStatus::changedDirectly : status;
  if (!notifyOwningNetwork || !vxdbAssocNeedsEvaluation(told))
    return Velt::Ok;
  if (const VxDbObjectPointer<VxDbAssocAction> network(owningNetwork()); network)
    network->setStatus(vxdbAssocStronger(network->status(), told));
  return Velt::Ok;
}

void VxDbImpAssocAction::changeStatus(VxDbAssocStatus changed)
{
  vxdbAssocSet(*self(), status, changed);
  // Tests the new status, which was stored just before. failed, suppressed and toErase are
  // registered too, not only the statuses that ask for evaluation.
  if (status != VxDbAssocStatus::upToDate)
    registerInNetwork();
}

void VxDbImpAssocAction::registerInNetwork() const
{
  // An owner that cannot be opened as a network is passed over, so such an action is registered
  // nowhere.
  if (const VxDbObjectPointer<VxDbAssocNetwork> network(self()->ownerId()); network)
    static_cast<VxDbImpAssocNetwork*>(network->imp())->noteMark(objectId());
}

void VxDbImpAssocAction::clearMarks()
{
  // Runs when the action becomes up to date. The marks in the dependencies and, through the body,
  // in the parameters have then served their purpose and must not survive into the next
  // evaluation.
  for (const VxDbObjectId& id : dependencies)
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id); dependency)
      static_cast<VxDbImpAssocDependency*>(dependency->imp())->clearMarks();
  if (const VxDbObjectPointer<VxDbAssocActionBody> open(body); open)
    static_cast<VxDbImpAssocActionBody*>(open->imp())->clearMarksOfParams();
}

// --- dependencies

ErrorStatus VxDbAssocAction::getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const
{
  ids.removeAll();
  // A dependency that both reads and writes is listed once, and one that does neither is left out
  // even if both flags are set. Ids that cannot be opened are skipped without an error.
  for (const VxDbObjectId& id : impAction()->dependencies)
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
        dependency && ((readers && dependency->isReadDependency()) || (writers && dependency->isWriteDependency())))
      ids.append(id);
  return Velt::Ok;
}

ErrorStatus VxDbAssocAction::getDependentObjects(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const
{
  VxArray<VxDbObjectId> dependencies;
  ids.removeAll();
  getDependencies(readers, writers, dependencies);
  for (const VxDbObjectId& id : dependencies)
  {
    // The pointer is used without a check because getDependencies has just opened each of these
    // ids. An object that is both read and written through separate dependencies is reported once.
    const VxDbObjectId object = VxDbObjectPointer<VxDbAssocDependency>(id)->dependentOnObject();
    if (!object.isNull() && !ids.contains(object))
      ids.append(object);
  }
  return Velt::Ok;
}

ErrorStatus VxDbAssocAction::addDependency(const VxDbObjectId& id, bool setThisAsOwner)
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
  if (!dependency)
    return dependency.status();
  // A dependency already in the list is no error, but its owner is not changed either, even if
  // setThisAsOwner is true.
  if (impAction()->dependencies.contains(id))
    return Velt::Ok;
  const VxDbAssocWriteAccess writing(*this);
  impAction()->dependencies.append(id);
  // An action that is made while another one runs has nothing to do if its new dependency is up to date.
  const VxDbAssocPass* pass = VxDbAssocPass::of(database());
  if (pass && !pass->includes(objectId()) && dependency->status() == VxDbAssocStatus::upToDate)
    setStatus(VxDbAssocStatus::upToDate);
  return setThisAsOwner ? dependency->setOwnerId(objectId()) : Velt::Ok;
}

// Makes a dependency of the given class, or a plain VxDbAssocDependency if the class is null, puts
// it into the action's drawing and adds it with this action as owner. The second class is ignored.
ErrorStatus VxDbAssocAction::addDependency(const VxRxClass* dependencyClass, const VxRxClass*, bool reads, bool writes,
                                           Int32 order, VxDbObjectId& id)
{
  id.setNull();
  if (!database())
    return Velt::NotInDatabase;
  // The class may make an object that is no dependency. Nothing owns that object yet, so it is
  // deleted here.
  VxRxObject* made = (dependencyClass ? dependencyClass : VxDbAssocDependency::desc())->create();
  auto* dependency = VxDbAssocDependency::cast(made);
  if (!dependency)
  {
    delete made;
    return Velt::WrongClass;
  }
  dependency->setIsReadDependency(reads);
  dependency->setIsWriteDependency(writes);
  dependency->setOrder(order);
  database()->addVxDbObject(dependency, id);
  dependency->close();
  return addDependency(id, true);
}

ErrorStatus VxDbAssocAction::removeDependency(const VxDbObjectId& id, bool alsoErase)
{
  const int place = impAction()->dependencies.find(id);
  if (place < 0)
    return Velt::NotFound;
  {
    // The id leaves the list, and the write access ends, before the dependency is erased, so the
    // list no longer names it by then.
    const VxDbAssocWriteAccess writing(*this);
    impAction()->dependencies.removeAt(place);
  }
  const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
  // Still Ok if the dependency cannot be opened: its entry in the list is gone, which is what was
  // asked for.
  return dependency && alsoErase ? dependency->erase() : Velt::Ok;
}

ErrorStatus VxDbAssocAction::removeAllDependencies(bool alsoErase)
{
  // A copy is needed because removeDependency shortens the list while the loop runs.
  const VxArray<VxDbObjectId> all = impAction()->dependencies;
  for (const VxDbObjectId& id : all)
    removeDependency(id, alsoErase);
  return Velt::Ok;
}

void VxDbAssocAction::evaluateDependencies()
{
  for (const VxDbObjectId& id : impAction()->dependencies)
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id); dependency)
      dependency->evaluate();
  // An action without a body, such as a variable, is finished after its dependencies.
  if (const VxDbObjectPointer<VxDbAssocActionBody> body(actionBody()); body)
    static_cast<VxDbImpAssocActionBody*>(body->imp())->evaluateExpressions();
}

VxDbAssocEvaluationCallback* VxDbAssocAction::currentEvaluationCallback() const
{
  return VxDbAssocManager::getCurrentEvaluationCallback(database());
}

// --- the actions on an object

ErrorStatus VxDbAssocAction::getActionsDependentOnObject(const VxDbObject* object, bool readers, bool writers,
                                                         VxArray<VxDbObjectId>& actions)
{
  actions.removeAll();
  VxArray<VxDbObjectId> chain;
  if (const ErrorStatus status = VxDbAssocDependency::getDependenciesOnObject(object, readers, writers, chain))
    return status;
  // An action with several dependencies on the object appears once, at the place of the first of
  // them. getPrevOrNextActionOnObject relies on this order.
  for (const VxDbObjectId& id : chain)
  {
    const VxDbObjectId action = VxDbObjectPointer<VxDbAssocDependency>(id)->owningAction();
    if (!action.isNull() && !action.isErased() && !actions.contains(action))
      actions.append(action);
  }
  return Velt::Ok;
}

ErrorStatus VxDbAssocAction::markDependentActionsToEvaluate(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForRead, true);
  if (!action)
    return action.status();
  VxDbAssocMarking().follow(*action.object(), VxDbAssocStatus::changedThroughAction);
  if (action->imp()->isErasing())
    VxDbAssocPurgeRedundantNoOpActionsEvaluationCallback::rememberEntitiesControlledByAction(id);
  return Velt::Ok;
}

ErrorStatus VxDbAssocAction::removeActionsControllingObject(const VxDbObjectId& object, int, const VxDbObjectId& keep)
{
  VxArray<VxDbObjectId> actions;
  {
    const VxDbObjectPointer<VxDbObject> open(object, VxDb::kForRead, true);
    if (!open)
      return open.status();
    // Only actions that write to the object control it; those that merely read it are left alone.
    getActionsDependentOnObject(open.object(), false, true, actions);
  }
  // If the running action edits the object in place, the object is changed, not replaced: the actions that control it
  // stay.
  const VxDbAssocPass* pass = VxDbAssocPass::of(object.database());
  if (pass && pass->isBeingEdited(object))
    return Velt::Ok;
  ErrorStatus result = Velt::Ok;
  // Goes from the last action to the first. With actions A, B and C on the object and B to keep, C
  // is removed and then A.
  for (int i = actions.length(); i-- > 0;)
  {
    if (actions[i] == keep)
      continue;
    const VxDbObjectPointer<VxDbAssocAction> action(actions[i], VxDb::kForWrite);
    if (!action)
      continue;
    // During an evaluation, the bodies of actions may still refer to each other, so the actions are erased at its end.
    const ErrorStatus status = pass ? action->setStatus(VxDbAssocStatus::toErase) : action->erase();
    // Keeps the first error but goes on, so one action that fails does not protect the others.
    result = result ? result : status;
  }
  return result;
}

VxDbObjectId VxDbImpAssocAction::getPrevOrNextActionOnObject(const VxDbObjectId& object, const VxDbObjectId& action,
                                                             bool following, bool readers, bool writers)
{
  // Steps through all actions on the object, so that the starting action is found even if it is
  // not of the wanted kind. If all are A, B, C, D and the wanted ones A and D, then from B the
  // next is D and the previous A.
  VxArray<VxDbObjectId> all, wanted;
  const VxDbObjectPointer<VxDbObject> open(object);
  VxDbAssocAction::getActionsDependentOnObject(open.object(), true, true, all);
  VxDbAssocAction::getActionsDependentOnObject(open.object(), readers, writers, wanted);
  const int place = all.find(action);
  const int step = following ? 1 : -1;
  // An action that is not on the object has place -1. Without the test of place, a search forward
  // would start at 0 and return the first wanted action.
  for (int i = place + step; place >= 0 && i >= 0 && i < all.length(); i += step)
    if (wanted.contains(all[i]))
      return all[i];
  return VxDbObjectId();
}

// Returns false if the entity was mirrored while an input that its controlling actions rely on was
// not, so that they could not reproduce the mirrored result.
bool VxDbImpAssocAction::checkConsistencyOfAllActionsAfterMirror(const VxDbObjectId& entity)
{
  const auto markOf = [](const VxDbObjectId& id) {
    return VxDbObjectPointer<VxDbAssocDependency>(id)->transformMark();
  };
  VxArray<VxDbObjectId> writers, inputs;
  VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(entity).object(), false, true, writers);
  // Without a mirrored dependency that writes the entity there is nothing to compare. This also
  // covers an entity that no action writes.
  if (std::none_of(writers.begin(), writers.end(),
                   [&](const VxDbObjectId& id) { return markOf(id) == VxDbAssocDependency::kMirrored; }))
    return true;
  for (const VxDbObjectId& id : writers)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(VxDbObjectPointer<VxDbAssocDependency>(id)->owningAction());
    if (!action)
      continue;
    action->getDependencies(true, false, inputs);
    for (const VxDbObjectId& input : inputs)
    {
      const VxDbObjectPointer<VxDbAssocDependency> dependency(input);
      // An input counts only if the state of its object matters, it is neither suppressed nor to
      // be erased, and it is not the entity itself. One such input left unmirrored is enough for
      // false.
      if (dependency->isObjectStateDependent() && !vxdbAssocIsInactive(dependency->status()) &&
          dependency->dependentOnObject() != entity && dependency->transformMark() != VxDbAssocDependency::kMirrored)
        return false;
    }
  }
  return true;
}

// --- evaluation, erasing and fields

void VxDbImpAssocAction::evaluate()
{
  // Without a body the action is left as it is. Nothing here sets the status afterwards, so the
  // body's evaluateOverride has to do it.
  const VxDbObjectPointer<VxDbAssocActionBody> open(body, VxDb::kForWrite);
  if (!open)
    return;
  static_cast<VxDbImpAssocActionBody*>(open->imp())->takeOverChangedObjectValues();
  open->evaluateOverride();
}

ErrorStatus VxDbImpAssocAction::subErase(bool erasing)
{
  if (isUndoing())   // undo restores the body and the dependencies from their own records
  {
    registerInNetwork();
    return Velt::Ok;
  }
  if (!erasing)
    return Velt::CannotUnerase;
  // Erase the body first: it may still ask for its parameters and dependencies.
  if (const VxDbObjectPointer<VxDbObject> open(body, VxDb::kForWrite); open)
    if (const ErrorStatus status = open->erase())
      return status;
  // Reached only if the body was erased or could not be opened. An error from a dependency does
  // not stop the erasing, unlike one from the body.
  for (const VxDbObjectId& id : dependencies)
    if (const VxDbObjectPointer<VxDbObject> open(id, VxDb::kForWrite); open)
      open->erase();
  return Velt::Ok;
}

void VxDbImpAssocAction::listFields(VxDbFields& fields)
{
  // The same calls read and write, so their order and codes are the stored format. Changing them
  // would make existing data unreadable.
  fields.beginClass(L"VxDbAssocAction");
  fields.version(90, 1);
  vxdbAssocStatusField(fields, status);
  fields.value(360, body);
  fields.objects(90, 360, dependencies);
  // Undo puts the status back without changeStatus, so the network is told here instead.
  if (fields.isReading() && isUndoing())
    registerInNetwork();
}
