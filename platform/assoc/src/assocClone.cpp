#include "assocClone.h"

#include "assocActionBody.h"
#include "assocVariable.h"
#include "cloneHook.h"
#include "dbDatabase.h"
#include "dbLongTransaction.h"
#include "dbSymbolTables.h"
#include "dependencyChain.h"
#include "writeAccess.h"

#include <map>

using Velt::ErrorStatus;

namespace {
int cloningDisablers = 0;

std::map<VxDbObjectId, VxDbObjectId>& explicitMappings()
{
  static auto& all = *new std::map<VxDbObjectId, VxDbObjectId>;
  return all;
}

bool isAction(const VxDbObjectId& id)
{
  const VxRxClass* cls = id.objectClass();
  return cls && cls->isDerivedFrom(VxDbAssocAction::desc());
}

// Returns the pairs whose copies are new objects. They are copied from the mapping, because it may grow while they are processed.
std::vector<VxDbIdPair> clonedPairs(const VxDbIdMapping& mapping)
{
  std::vector<VxDbIdPair> cloned;
  for (const VxDbIdPair& pair : mapping.pairs())
    if (pair.isCloned())
      cloned.push_back(pair);
  return cloned;
}

class Hook : public VxDbCloneHook
{
public:
  // Called once every copy has its id, so that bodies can tell whether everything they need is copied.
  void addObjects(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override
  {
    if (VxDbAssocDeepCloning::isDisabled())
      return;
    addExplicitMappings(mapping);
    const VxDbAssocChainCache chains;
    for (const VxDbIdPair& pair : clonedPairs(mapping))
    {
      VxArray<VxDbObjectId> actions;
      if (const VxDbObjectPointer<VxDbObject> original(pair.key()); original)
        VxDbAssocAction::getActionsDependentOnObject(original.object(), true, true, actions);
      for (const VxDbObjectId& action : actions)
        if (VxDbAssocDeepCloning::getCloneOf(action, mapping, true).isNull())
          if (const VxDbObjectPointer<VxDbAssocActionBody> body(VxDbAssocAction::actionBody(action)); body)
            body->addMoreObjectsToDeepCloneOverride(mapping, ids);
      if (isAction(pair.key()) && mapping.origin() != mapping.destination())
        addVariables(pair.key(), mapping, ids);
    }
  }

  void postProcess(VxDbIdMapping& mapping) override
  {
    const std::vector<VxDbIdPair> cloned = clonedPairs(mapping);
    for (const VxDbIdPair& pair : cloned)
      dropForeignReactors(pair.value());
    for (const VxDbIdPair& pair : cloned)
      if (const VxRxClass* cls = pair.key().objectClass(); cls && cls->isDerivedFrom(VxDbAssocActionBody::desc()))
        if (const VxDbObjectPointer<VxDbAssocActionBody> body(pair.key()); body)
          body->postProcessAfterDeepCloneOverride(mapping);
    for (const VxDbIdPair& pair : cloned)
      if (isAction(pair.value()))
        settle(pair, mapping);
    for (const VxDbIdPair& pair : cloned)
      if (const VxRxClass* cls = pair.value().objectClass(); cls && cls->isDerivedFrom(VxDbAssocDependency::desc()))
        followWhatWasThere(pair, mapping);
  }

private:
  // Redirects references to the originals to the existing objects that replace them.
  static void addExplicitMappings(VxDbIdMapping& mapping)
  {
    for (const auto& [original, existing] : explicitMappings())
      if (original.database() == mapping.origin() && existing.database() == mapping.destination() &&
          !existing.isErased() && VxDbAssocDeepCloning::getCloneOf(original, mapping, false).isNull())
        mapping.assign(VxDbIdPair(original, existing, false));
  }

  // Variables in expressions are looked up by name in the other drawing, and only copied if they are missing there.
  static void addVariables(const VxDbObjectId& action, VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids)
  {
    VxArray<VxDbObjectId> used;
    VxDbObjectPointer<VxDbAssocAction>(action)->getDependentObjects(true, false, used);
    const VxDbObjectId there = VxDbAssocNetwork::getInstanceFromDatabase(mapping.destination(), false);
    for (const VxDbObjectId& id : used)
    {
      const VxDbObjectPointer<VxDbAssocVariable> variable(id);
      if (!variable || !VxDbAssocDeepCloning::getCloneOf(id, mapping, false).isNull())
        continue;
      const VxDbObjectId same = there.isNull() ? VxDbObjectId() : VxDbAssocVariable::find(there, variable->name());
      if (same.isNull())
        ids.append(id);
      else
        mapping.assign(VxDbIdPair(id, same, false));
    }
  }

  // Attaches a copied dependency to an object that is no copy: a variable that existed before, or the object onto which the
  // original is explicitly mapped. That object does not have the dependency as a reactor yet.
  static void followWhatWasThere(const VxDbIdPair& pair, const VxDbIdMapping& mapping)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(pair.value(), VxDb::kForWrite);
    const VxDbObjectId original = VxDbObjectPointer<VxDbAssocDependency>(pair.key())->dependentOnObject();
    if (!dependency || original.isNull() || !VxDbAssocDeepCloning::getCloneOf(original, mapping, true).isNull())
      return;
    const VxDbObjectId there = dependency->dependentOnObject();
    const bool isMapped = VxDbAssocDeepCloning::getExplicitlyMappedObject(original) == there;
    if (!isMapped && !dependency->isKindOf(VxDbAssocValueDependency::desc()))
      return;
    dependency->attachToObject(VxDbCompoundObjectId(there));
    // The existing object may differ from the original, although no action has changed it.
    if (isMapped)
      dependency->setStatus(VxDbAssocStatus::changedDirectly);
    else if (mapping.origin() != mapping.destination())
      dependency->setStatus(VxDbAssocStatus::changedThroughAction);
  }

  // Removes reactors that came with the copy from its original, except dependencies that were copied too.
  static void dropForeignReactors(const VxDbObjectId& copy)
  {
    const VxDbObjectPointer<VxDbObject> object(copy);
    VxArray<VxDbObjectId> ids;
    VxDbImpAssocDependency::getDependencyPersistentReactorsOnObject(object.object(), true, ids);
    for (const VxDbObjectId& id : ids)
    {
      const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
      VxDbCompoundObjectId target;
      VxArray<VxDbObjectId> path;
      if (dependency && dependency->dependentOnCompoundObject(target) == Velt::Ok)
        target.getFullPath(path);
      if (!path.contains(copy))
        object->removePersistentReactor(id);
    }
  }

  // Sets the status of a copied action, and adds it to the network of the block that contains its objects. The copy needs
  // evaluation if its original does. The exception is a copy of a part of a drawing to another one: names of edges may be missing
  // there, so a new evaluation could lose results that depend on them.
  static void settle(const VxDbIdPair& pair, VxDbIdMapping& mapping)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(pair.value(), VxDb::kForWrite);
    if (!action)
      return;
    // If a whole drawing was copied, its network was copied too and lists all actions.
    const VxDbObjectId originalTop = VxDbAssocNetwork::getInstanceFromDatabase(pair.key().database(), false);
    const bool isWhole = !VxDbAssocDeepCloning::getCloneOf(originalTop, mapping, true).isNull();
    const VxDbAssocStatus status = VxDbObjectPointer<VxDbAssocAction>(pair.key())->status();
    const bool waits = vxdbAssocNeedsEvaluation(status) && (isWhole || mapping.origin() == mapping.destination());
    action->setStatus(waits ? status : VxDbAssocStatus::upToDate, false);
    const bool isNetwork = action->isKindOf(VxDbAssocNetwork::desc());
    if (isWhole || (!isNetwork && isListed(action.object())))
      return;
    if (isNetwork || action->isKindOf(VxDbAssocVariable::desc()))
    {
      const VxDbObjectPointer<VxDbAssocNetwork> top(
        VxDbAssocNetwork::getInstanceFromDatabase(action->database(), true));
      if (top)
        top->addAction(pair.value(), !isNetwork);
      return;
    }
    VxArray<VxDbObjectId> objects;
    VxDbObjectPointer<VxDbAssocAction>(pair.key())->getDependentObjects(true, true, objects);
    VxDbObjectId network;
    for (int i = 0; i < objects.length() && network.isNull(); ++i)
      VxDbAssocDeepCloning::addClonedActionToSameBTRNetworkAsClonedEntity(pair.key(), objects[i], network, mapping);
  }

  static bool isListed(const VxDbAssocAction* action)
  {
    const VxDbObjectPointer<VxDbAssocNetwork> network(action->owningNetwork());
    VxArray<VxDbObjectId> actions;
    if (network)
      network->getActions(actions);
    return actions.contains(action->objectId());
  }
};
}   // namespace

void vxdbAssocInstallCloneHook()
{
  vxdbSetCloneHook(new Hook);
}

VxDbAssocDeepCloning::Disable::Disable(bool disable) : m_disable(disable)
{
  cloningDisablers += m_disable;
}
VxDbAssocDeepCloning::Disable::~Disable()
{
  cloningDisablers -= m_disable;
}
bool VxDbAssocDeepCloning::isDisabled()
{
  return cloningDisablers > 0;
}

bool VxDbAssocDeepCloning::isInProgress()
{
  return currentContext() != 0;
}

int VxDbAssocDeepCloning::currentContext(VxDbObjectId* contextObject)
{
  return static_cast<int>(vxdbCloneContext(contextObject));
}

VxDbObjectId VxDbAssocDeepCloning::getExplicitlyMappedObject(const VxDbObjectId& original)
{
  const auto found = explicitMappings().find(original);
  return found == explicitMappings().end() ? VxDbObjectId() : found->second;
}

void VxDbAssocDeepCloning::mapExplicitly(const VxDbObjectId& original, const VxDbObjectId& existing)
{
  if (existing.isNull())
    explicitMappings().erase(original);
  else
    explicitMappings()[original] = existing;
}

VxDbObjectId VxDbAssocDeepCloning::getCloneOf(const VxDbObjectId& original, const VxDbIdMapping& mapping,
                                              bool onlyIfCloned)
{
  VxDbIdPair pair(original);
  return mapping.compute(pair) && (pair.isCloned() || !onlyIfCloned) ? pair.value() : VxDbObjectId();
}

ErrorStatus VxDbAssocDeepCloning::addClonedActionToSameBTRNetworkAsClonedEntity(const VxDbObjectId& action,
                                                                                const VxDbObjectId& entity,
                                                                                VxDbObjectId& network,
                                                                                VxDbIdMapping& mapping)
{
  network.setNull();
  const VxDbObjectId clonedAction = getCloneOf(action, mapping, true), clonedEntity = getCloneOf(entity, mapping, true);
  if (clonedAction.isNull() || clonedEntity.isNull())
    return Velt::NullId;
  const VxDbObjectId there = VxDbAssocNetwork::getInstanceFromObject(clonedEntity.ownerId(), true);
  const VxDbObjectPointer<VxDbAssocNetwork> open(there);
  if (!open)
    return open.status();
  network = there;
  return open->addAction(clonedAction);
}
