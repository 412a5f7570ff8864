/*
 * Gives an action body its default behaviour and connects it with its action. The public class
 * forwards to the implementation object, whose overridable functions do nothing here, so a kind of
 * body replaces only those it needs. Status and dependencies are not kept in the body: it finds
 * the action through its owner id and passes such calls on. Parameters, in contrast, belong to the
 * body and are erased and stored with it. A new pair of action and body must be in the drawing,
 * linked and placed in a network before it is marked for evaluation.
 */
#include "assocActionBody.h"

#include "assocParams.h"
#include "dbDatabase.h"
#include "evaluation.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;

VxDbAssocMarkCallback::~VxDbAssocMarkCallback() = default;

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocActionBody, VxDbImpAssocActionBody)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocParamBasedActionBody, VxDbImpAssocActionBody)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssoc2dConstraintGroup, VxDbImpAssocAction)

VxDbAssocActionBody::VxDbAssocActionBody(VxDbAssocCreateImpObject create)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocActionBody>(this);
}

VxDbImpAssocActionBody* VxDbAssocActionBody::impBody() const
{
  // Unchecked, like the cast in VxDbAssocAction: a derived class must supply an implementation
  // derived from VxDbImpAssocActionBody.
  return static_cast<VxDbImpAssocActionBody*>(imp());
}

// --- overridable functions

void VxDbAssocActionBody::evaluateOverride()
{
  // VxDbImpAssocAction::evaluate calls the public function, and this default goes on to the
  // implementation. A kind of body can therefore put its work in either class, but an override in
  // the public class hides the other unless it calls it.
  impBody()->evaluateOverride();
}

ErrorStatus VxDbAssocActionBody::getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback)
{
  return impBody()->getDependentActionsToEvaluateOverride(callback);
}

ErrorStatus VxDbAssocActionBody::addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids)
{
  return impBody()->addMoreObjectsToDeepCloneOverride(mapping, ids);
}

ErrorStatus VxDbAssocActionBody::postProcessAfterDeepCloneOverride(VxDbIdMapping& mapping)
{
  return impBody()->postProcessAfterDeepCloneOverride(mapping);
}

ErrorStatus VxDbAssocActionBody::dragStatusOverride(VxDb::DragStat status)
{
  return impBody()->dragStatusOverride(status);
}

void VxDbImpAssocActionBody::evaluateOverride()
{}

ErrorStatus VxDbImpAssocActionBody::getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback*)
{
  // Differs from the Ok of the other defaults, so a caller can tell that this body named no
  // actions.
  return Velt::NothingToOffer;
}

ErrorStatus VxDbImpAssocActionBody::addMoreObjectsToDeepCloneOverride(VxDbIdMapping&, VxArray<VxDbObjectId>&)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionBody::postProcessAfterDeepCloneOverride(VxDbIdMapping&)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionBody::dragStatusOverride(VxDb::DragStat)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionBody::notificationOverride(VxDbAssocNotificationData*)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionBody::collectPersSubentNamingDataOverride(VxArray<UInt32>&, VxArray<UInt32>&)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionBody::clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner*)
{
  return Velt::Ok;
}

// --- its action

ErrorStatus VxDbAssocActionBody::createActionAndActionBodyAndPostToDatabase(VxRxClass* bodyClass,
                                                                            const VxDbObjectId& governingObject,
                                                                            VxDbObjectId& actionId,
                                                                            VxDbObjectId& bodyId)
{
  // Cleared first, so that a failure before anything is added does not leave old ids with the
  // caller.
  actionId.setNull();
  bodyId.setNull();
  VxDbDatabase* const database = governingObject.database();
  // A null id and an id that belongs to no drawing are told apart in the error.
  if (!database)
    return governingObject.isNull() ? Velt::NullId : Velt::NoDatabase;
  // A null class and a class that makes something other than a body both end in WrongClass. The
  // object made, if any, has no owner yet and is deleted.
  VxRxObject* made = bodyClass ? bodyClass->create() : nullptr;
  auto* body = VxDbAssocActionBody::cast(made);
  if (!body)
  {
    delete made;
    return Velt::WrongClass;
  }
  // The action goes into the network found for the owner of the governing object, for example its
  // block, and into the drawing's network if there is none.
  VxDbObjectId network = VxDbAssocNetwork::getInstanceFromObject(governingObject.ownerId(), true);
  if (network.isNull())
    network = VxDbAssocNetwork::getInstanceFromDatabase(database, true);
  auto* action = new VxDbAssocAction;
  // Both objects need ids before they can be linked, since setActionBody works with the id of the
  // body and makes the action its owner.
  database->addVxDbObject(action, actionId);
  database->addVxDbObject(body, bodyId);
  action->setActionBody(bodyId);
  VxDbObjectPointer<VxDbAssocNetwork>(network)->addAction(actionId);
  // Comes after addAction because setStatus looks for the network through the action. Set earlier,
  // the mark would not reach the network and the new action could be missed.
  action->setStatus(VxDbAssocStatus::changedDirectly);
  body->close();
  action->close();
  return Velt::Ok;
}

VxDbObjectId VxDbAssocActionBody::parentAction() const
{
  // setActionBody makes the action the owner of its body, so the owner id is the only link back
  // and needs no field of its own.
  return ownerId();
}

VxDbObjectId VxDbAssocActionBody::parentAction(const VxDbObjectId& body)
{
  return body.ownerId();
}

namespace {
// Calls an operation of the action that the body belongs to.
template<class Result, class... Params, class... Args>
Result inAction(const VxDbAssocActionBody* body, Result (VxDbAssocAction::*operation)(Params...), Args&&... args)
{
  // Opens for reading even if the operation changes the action, because the operations get write
  // access themselves. The result type must be constructible from an ErrorStatus, as NoObject
  // stands for an action that cannot be opened.
  const VxDbObjectPointer<VxDbAssocAction> action(body->parentAction(), VxDb::kForRead, true);
  return action ? (action.object()->*operation)(args...) : Result(Velt::NoObject);
}
}   // namespace

VxDbAssocStatus VxDbAssocActionBody::status() const
{
  const VxDbObjectPointer<VxDbAssocAction> action(parentAction(), VxDb::kForRead, true);
  // A body without an action counts as up to date and so never asks for evaluation.
  return action ? action->status() : VxDbAssocStatus::upToDate;
}

ErrorStatus VxDbAssocActionBody::setStatus(VxDbAssocStatus status, bool notifyOwningNetwork, bool setInOwnedActions)
{
  return inAction(this, &VxDbAssocAction::setStatus, status, notifyOwningNetwork, setInOwnedActions);
}

ErrorStatus VxDbAssocActionBody::getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const
{
  // Emptied here too, because the action clears the list only if it can be opened.
  ids.removeAll();
  const VxDbObjectPointer<VxDbAssocAction> action(parentAction(), VxDb::kForRead, true);
  return action ? action->getDependencies(readers, writers, ids) : Velt::NoObject;
}

ErrorStatus VxDbAssocActionBody::addDependency(const VxDbObjectId& dependency, bool setThisAsOwner)
{
  using Add = ErrorStatus (VxDbAssocAction::*)(const VxDbObjectId&, bool);
  // addDependency has two overloads, and the template cannot deduce which is meant; the cast picks
  // the one that takes an id.
  return inAction(this, static_cast<Add>(&VxDbAssocAction::addDependency), dependency, setThisAsOwner);
}

ErrorStatus VxDbAssocActionBody::addDependency(const VxRxClass* dependencyClass, const VxRxClass* dependencyBodyClass,
                                               bool reads, bool writes, Int32 order, VxDbObjectId& dependency)
{
  dependency.setNull();
  const VxDbObjectPointer<VxDbAssocAction> action(parentAction());
  return action ? action->addDependency(dependencyClass, dependencyBodyClass, reads, writes, order, dependency)
                : Velt::NoObject;
}

ErrorStatus VxDbAssocActionBody::removeAllDependencies(bool alsoErase)
{
  return inAction(this, &VxDbAssocAction::removeAllDependencies, alsoErase);
}

void VxDbAssocActionBody::evaluateDependencies()
{
  if (const VxDbObjectPointer<VxDbAssocAction> action(parentAction()); action)
    action->evaluateDependencies();
}

VxDbAssocEvaluationCallback* VxDbAssocActionBody::currentEvaluationCallback() const
{
  return VxDbAssocManager::getCurrentEvaluationCallback(database());
}

bool VxDbAssocActionBody::hasAnyErasedOrBrokenDependencies() const
{
  // Covers inputs and results alike. A body without an action gets an empty list and answers
  // false.
  VxArray<VxDbObjectId> ids;
  getDependencies(true, true, ids);
  return std::any_of(ids.begin(), ids.end(),
                     [](const VxDbObjectId& id) { return VxDbObjectPointer<VxDbAssocDependency>(id)->isBroken(); });
}

// Returns true if there was an error, so that an evaluation can report and stop in one line: if
// (reportEvaluationError(status)) return. Ok leaves the status of the action alone.
bool VxDbImpAssocActionBody::reportEvaluationError(ErrorStatus status)
{
  if (status == Velt::Ok)
    return false;
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction());
  if (VxDbAssocEvaluationCallback* callback = publicSelf()->currentEvaluationCallback())
    callback->reportActionError(action.object(), status, VxDbObjectId(), nullptr, nullptr);
  // Set even if there is no callback to hear of the error. failed is no request for evaluation, so
  // setStatus does not pass it to the owning network.
  publicSelf()->setStatus(VxDbAssocStatus::failed);
  return true;
}

// --- parameters

ErrorStatus VxDbAssocActionBody::addParam(const VxDbObjectId& param, int& index)
{
  return impBody()->addParam(param, index);
}

ErrorStatus VxDbAssocActionBody::addParam(const VxString& name, VxRxClass* paramClass, VxDbObjectId& param, int& index)
{
  return impBody()->addParam(name, paramClass, param, index);
}

ErrorStatus VxDbAssocActionBody::removeParam(const VxDbObjectId& param, bool alsoErase)
{
  return impBody()->removeParam(param, alsoErase);
}

ErrorStatus VxDbAssocActionBody::removeAllParams(bool alsoErase)
{
  return impBody()->removeAllParams(alsoErase);
}

// Returns a reference, not a copy. Code that adds or removes parameters in a loop over it needs a
// copy of its own.
const VxArray<VxDbObjectId>& VxDbAssocActionBody::ownedParams() const
{
  return impBody()->ownedParams();
}

VxDbObjectId VxDbAssocActionBody::paramAtName(const VxString& name, int index) const
{
  return impBody()->paramAtName(name, index);
}

VxDbObjectId VxDbAssocActionBody::paramAtIndex(int index) const
{
  return impBody()->paramAtIndex(index);
}

ErrorStatus VxDbAssocActionBody::transformAllConstantGeometryParams(const VxGeMatrix3d& matrix)
{
  // The first error is returned, but the remaining parameters are still transformed, so after an
  // error some of them have their new geometry and others do not.
  ErrorStatus result = Velt::Ok;
  for (const VxDbObjectId& id : ownedParams())
    if (const VxDbObjectPointer<VxDbAssocActionParam> param(id, VxDb::kForWrite); param)
    {
      const ErrorStatus status = param->transformConstantGeometry(matrix);
      result = result ? result : status;
    }
  return result;
}

void VxDbImpAssocActionBody::clearMarksOfParams()
{
  // Called through VxDbImpAssocAction::clearMarks when the action becomes up to date. Owned
  // parameters are objects with a status of their own, while value parameters are plain records
  // with a flag, so each kind is reset in its own way.
  for (const VxDbObjectId& id : ownedParams())
    if (const VxDbObjectPointer<VxDbAssocActionParam> param(id); param)
      param->setStatus(VxDbAssocStatus::upToDate, false, true);
  for (ValueParam& param : m_valueParams)
    vxdbAssocSet(*self(), param.isChanged, false);
}

// --- erasing and fields

ErrorStatus VxDbImpAssocActionBody::subErase(bool erasing)
{
  // Undo restores the parameters themselves, so erasing them here would interfere with it.
  if (isUndoing())
    return Velt::Ok;
  if (!erasing)
    return Velt::CannotUnerase;
  // Only the parameters go with the body. The dependencies belong to the action, which erases them
  // after its body.
  eraseParams();
  return Velt::Ok;
}

void VxDbImpAssocActionBody::listFields(VxDbFields& fields)
{
  // A derived implementation calls this before it begins its own class section, as the array body
  // does, so these fields come first in the stored data.
  fields.beginClass(L"VxDbAssocActionBody");
  fields.version(90, 1);
  fields.value(70, m_inputHighlighting);
  listParams(fields);
  // The entries are passed by reference because the same function fills them when reading. The
  // lists are nested: each parameter has its values, and each value has its expression, evaluator
  // and variables, in exactly this order.
  fields.list(90, m_valueParams, [&](ValueParam& param) {
    fields.value(1, param.name);
    fields.value(90, param.unitType);
    fields.value(330, param.controlledObjectDep);
    fields.value(290, param.isChanged);
    fields.list(90, param.values, [&](Value& value) {
      value.value.listFields(fields);
      fields.value(1, value.expression);
      fields.value(1, value.evaluatorId);
      fields.list(90, 330, value.variables);
    });
  });
}
