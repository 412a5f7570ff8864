#include "assocClone.h"

#include "assocActionBody.h"
#include "cloneHook.h"
#include "dbDatabase.h"
#include "dbLongTransaction.h"
#include "dbSymbolTables.h"
#include "writing.h"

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

// Copies of these pairs are new objects. By value: the hook's answers may add more.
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
  // Every copy has its id now, so bodies can tell whether all that they need is copied.
  void addObjects(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override
  {
    if (VxDbAssocDeepCloning::isDisabled())
      return;
    for (const VxDbIdPair& pair : clonedPairs(mapping))
    {
      VxArray<VxDbObjectId> actions;
      if (const VxDbObjectPointer<VxDbObject> original(pair.key()); original)
        VxDbAssocAction::getActionsDependentOnObject(original.object(), true, true, actions);
      for (const VxDbObjectId& action : actions)
        if (VxDbAssocDeepCloning::getCloneOf(action, mapping, true).isNull())
          if (const VxDbObjectPointer<VxDbAssocActionBody> body(VxDbAssocAction::actionBody(action)); body)
            body->addMoreObjectsToDeepCloneOverride(mapping, ids);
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
  }

private:
  // A copy came with the reactors of its original. Only dependencies that were copied too are its own.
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

  // A copied action is up to date, and in the network of the block that its objects stand in.
  static void settle(const VxDbIdPair& pair, VxDbIdMapping& mapping)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(pair.value(), VxDb::kForWrite);
    if (!action)
      return;
    action->setStatus(VxDbAssocStatus::upToDate, false);
    if (action->isKindOf(VxDbAssocNetwork::desc()))
    {
      const VxDbObjectId top = VxDbAssocNetwork::getInstanceFromDatabase(action->database(), true);
      if (top != pair.value())
        VxDbObjectPointer<VxDbAssocNetwork>(top)->addAction(pair.value(), false);
      return;
    }
    if (isListed(action.object()))
      return;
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
