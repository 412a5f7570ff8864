#include "assocAction.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbSymbolTables.h"
#include "evaluation.h"
#include "writing.h"

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocNetwork, VxDbImpAssocNetwork)

namespace {
constexpr const wchar_t* networkName = L"VELT_ASSOCNETWORK";

VxDbImpAssocNetwork& impOf(const VxDbAssocNetwork* network)
{
  return *static_cast<VxDbImpAssocNetwork*>(network->imp());
}

VxDbObjectId networkIn(const VxDbObjectId& dictionary, bool createIfNone)
{
  VxDbObjectId id;
  VxDbObjectPointer<VxDbDictionary> names(dictionary);
  if (!names || names->getAt(networkName, id) == Velt::Ok || !createIfNone)
    return id;
  const VxDbAssocWriting writing(*names.object());
  auto* network = new VxDbAssocNetwork;
  if (names->setAt(networkName, network, id))
  {
    delete network;
    return VxDbObjectId();
  }
  network->close();
  return id;
}
}   // namespace

VxDbAssocNetwork::VxDbAssocNetwork(VxDbAssocCreateImpObject create) : VxDbAssocAction(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocNetwork>(this);
}

VxDbObjectId VxDbAssocNetwork::getInstanceFromDatabase(VxDbDatabase* database, bool createIfNone)
{
  return database ? networkIn(database->namedObjectsDictionaryId(), createIfNone) : VxDbObjectId();
}

VxDbObjectId VxDbAssocNetwork::getInstanceFromObject(const VxDbObjectId& id, bool createIfNone)
{
  const VxDbObjectPointer<VxDbBlockTableRecord> block(id);
  if (!block)
    return VxDbObjectId();
  if (block->extensionDictionary().isNull())
  {
    if (!createIfNone)
      return VxDbObjectId();
    const VxDbAssocWriting writing(*block.object());
    block->createExtensionDictionary();
  }
  const VxDbObjectId network = networkIn(block->extensionDictionary(), createIfNone);
  if (createIfNone)
    if (const VxDbObjectPointer<VxDbAssocNetwork> top(getInstanceFromDatabase(id.database(), true)); top)
      top->addAction(network, false);
  return network;
}

VxDbObjectId VxDbAssocNetwork::objectThatOwnsNetworkInstance() const
{
  return ownerId().ownerId();
}

void VxDbAssocNetwork::getActions(VxArray<VxDbObjectId>& actions) const
{
  actions.removeAll();
  for (const auto* list : {&impOf(this).actions, &impOf(this).members})
    for (const VxDbObjectId& id : *list)
      if (!id.isNull() && !id.isErased())
        actions.append(id);
}

ErrorStatus VxDbAssocNetwork::addAction(const VxDbObjectId& id, bool setThisAsOwner)
{
  const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForWrite);
  if (!action || action.object() == this)
    return action ? Velt::InvalidInput : action.status();
  auto& list = setThisAsOwner ? impOf(this).actions : impOf(this).members;
  if (!list.contains(id))
  {
    const VxDbAssocWriting writing(*this);
    list.append(id);
    if (setThisAsOwner)
      action->setOwnerId(objectId());
  }
  if (vxdbAssocNeedsEvaluation(action->status()))
    setStatus(vxdbAssocStronger(status(), action->status()));
  return Velt::Ok;
}

ErrorStatus VxDbAssocNetwork::removeAction(const VxDbObjectId& id, bool alsoErase)
{
  for (auto* list : {&impOf(this).actions, &impOf(this).members})
    if (const int place = list->find(id); place >= 0)
    {
      const VxDbAssocWriting writing(*this);
      list->removeAt(place);
      const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForWrite);
      return action && alsoErase ? action->erase() : Velt::Ok;
    }
  return Velt::NotFound;
}

VxArray<VxDbObjectId> VxDbImpAssocNetwork::getActionsToEvaluate() const
{
  VxArray<VxDbObjectId> marked;
  const auto addMarked = [&](const VxArray<VxDbObjectId>& ids) {
    for (const VxDbObjectId& id : ids)
      if (const VxDbObjectPointer<VxDbAssocAction> action(id); action && vxdbAssocNeedsEvaluation(action->status()))
        marked.append(id);
  };
  if (const VxDbAssocPass* pass = VxDbAssocPass::of(database()))   // has found them already
  {
    for (const VxDbObjectId& id : pass->marked())
      if (id.ownerId() == objectId())
        marked.append(id);
  }
  else
    addMarked(actions);
  addMarked(members);
  return marked;
}

ErrorStatus VxDbImpAssocNetwork::subErase(bool erasing)
{
  if (const ErrorStatus status = VxDbImpAssocAction::subErase(erasing); status || isUndoing())
    return status;
  for (const VxDbObjectId& id : actions)
    if (const VxDbObjectPointer<VxDbObject> action(id, VxDb::kForWrite); action)
      action->erase();
  return Velt::Ok;
}

void VxDbImpAssocNetwork::listFields(VxDbFields& fields)
{
  VxDbImpAssocAction::listFields(fields);
  fields.beginClass(L"VxDbAssocNetwork");
  fields.objects(90, 360, actions);
  fields.objects(90, 330, members);
}
