/*
 * Stores the actions of a network in two lists, one for actions it owns and one for members that
 * have another owner, and finds those that wait for evaluation. Networks sit in a dictionary under
 * a fixed key, and the network of a block is also a member of the top network of its drawing.
 * Changes to the lists and the status go through insert, removeAt and changeStatus, which write
 * small undo records that applyPartialUndo reverses. Code that alters the lists directly would
 * bypass those records and, for new ids, the bookkeeping of waiting actions.
 */
#include "assocAction.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbSymbolTables.h"
#include "evaluation.h"
#include "writeAccess.h"

#include <algorithm>
#include <utility>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocNetwork, VxDbImpAssocNetwork)

namespace {
constexpr const wchar_t* kNetworkName = L"VELT_ASSOCNETWORK";

VxDbImpAssocNetwork& impOf(const VxDbAssocNetwork* network)
{
  return *static_cast<VxDbImpAssocNetwork*>(network->imp());
}

bool isNetwork(const VxDbObjectId& action)
{
  const VxRxClass* const kind = action.objectClass();
  return kind && kind->isDerivedFrom(VxDbAssocNetwork::desc());
}

// An action that does not open counts as work, so it is not silently dropped from the waiting
// ones. So does one marked toErase, although it needs no evaluation.
bool hasWork(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbAssocAction> action(id);
  return !action || vxdbAssocNeedsEvaluation(action->status()) || action->status() == VxDbAssocStatus::toErase;
}

// An entry of another class gives a null id even with createIfNone, so foreign data under this key
// is not replaced.
VxDbObjectId networkIn(const VxDbObjectId& dictionary, bool createIfNone)
{
  VxDbObjectId id;
  VxDbObjectPointer<VxDbDictionary> names(dictionary);
  if (names && names->getAt(kNetworkName, id) == Velt::Ok)
  {
    const VxRxClass* found = id.objectClass();   // may be anything in a damaged drawing
    return found && found->isDerivedFrom(VxDbAssocNetwork::desc()) ? id : VxDbObjectId();
  }
  if (!names || !createIfNone)
    return VxDbObjectId();
  const VxDbAssocWriteAccess writing(*names.object());
  auto* network = new VxDbAssocNetwork;
  if (names->setAt(kNetworkName, network, id))
  {
    // The dictionary did not take the network, so it still belongs to this function.
    delete network;
    return VxDbObjectId();
  }
  // The new network is still open after setAt and must be closed before others can open it by id.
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

// With createIfNone, a block gets whatever is missing: the extension dictionary, the network and
// the entry in the top network. An existing network is entered too if it is not yet listed.
VxDbObjectId VxDbAssocNetwork::getInstanceFromObject(const VxDbObjectId& id, bool createIfNone)
{
  const VxDbObjectPointer<VxDbBlockTableRecord> block(id);
  if (!block)
    return VxDbObjectId();
  if (block->extensionDictionary().isNull())
  {
    if (!createIfNone)
      return VxDbObjectId();
    const VxDbAssocWriteAccess writing(*block.object());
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
  // The direct owner is the dictionary, so the object in question is one level higher, for example
  // the block.
  return ownerId().ownerId();
}

// Owned actions come first, then members. Erased ids are skipped here but stay in the lists.
void VxDbAssocNetwork::getActions(VxArray<VxDbObjectId>& actions) const
{
  actions.removeAll();
  for (const auto* list : {&impOf(this).actions, &impOf(this).members})
    for (const VxDbObjectId& id : *list)
      if (!id.isNull() && !id.isErased())
        actions.append(id);
}

// An id that is already in the chosen list is not added twice, but its status is still passed on.
// A network cannot contain itself.
ErrorStatus VxDbAssocNetwork::addAction(const VxDbObjectId& id, bool setThisAsOwner)
{
  const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForWrite);
  if (!action || action.object() == this)
    return action ? Velt::InvalidInput : action.status();
  auto& list = setThisAsOwner ? impOf(this).actions : impOf(this).members;
  if (!list.contains(id))
  {
    impOf(this).insert(list, list.length(), id);
    if (setThisAsOwner)
      action->setOwnerId(objectId());
  }
  // The mark moves up to the network, so that an evaluation from the top reaches the action. The
  // stronger status wins, and an existing mark is not weakened.
  if (vxdbAssocNeedsEvaluation(action->status()))
    setStatus(vxdbAssocStronger(status(), action->status()));
  return Velt::Ok;
}

// Owned actions are searched first, and the search ends at the first hit. The id leaves the list
// before the action is erased.
ErrorStatus VxDbAssocNetwork::removeAction(const VxDbObjectId& id, bool alsoErase)
{
  for (auto* list : {&impOf(this).actions, &impOf(this).members})
    if (const int place = list->find(id); place >= 0)
    {
      impOf(this).removeAt(*list, place);
      const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForWrite);
      return action && alsoErase ? action->erase() : Velt::Ok;
    }
  return Velt::NotFound;
}

// Returns the candidates for evaluation without opening every action each time. The first call
// takes all ids from both lists, and later calls only check what is left in m_waiting together
// with newly noted ids.
VxArray<VxDbObjectId> VxDbImpAssocNetwork::waitingActions()
{
  if (!std::exchange(m_knowsMarks, true))
    for (const auto* list : {&actions, &members})
      m_waiting.insert(list->begin(), list->end());
  VxArray<VxDbObjectId> waiting;
  for (auto place = m_waiting.begin(); place != m_waiting.end();)
  {
    const VxDbObjectId id = *place;
    // Ids that were removed from the network or erased since they were noted are dropped here.
    const bool isHere = !id.isNull() && !id.isErased() && (actions.contains(id) || members.contains(id));
    // Nested networks stay candidates even without a mark of their own.
    if (isHere && (isNetwork(id) || hasWork(id)))
    {
      waiting.append(id);
      ++place;
    }
    else
      place = m_waiting.erase(place);
  }
  // Sorting by handle makes the order independent of the container: handles 42, 31 and 48 come out
  // as 31, 42, 48.
  std::sort(waiting.begin(), waiting.end(),
            [](const VxDbObjectId& a, const VxDbObjectId& b) { return a.handle() < b.handle(); });
  return waiting;
}

// During a pass, the owned actions are picked from its marked ones by their owner. Members have a
// different owner, so this test would miss them and their status is read instead.
VxArray<VxDbObjectId> VxDbImpAssocNetwork::getActionsToEvaluate()
{
  VxArray<VxDbObjectId> marked;
  const auto addMarked = [&](const VxArray<VxDbObjectId>& ids) {
    for (const VxDbObjectId& id : ids)
      if (const VxDbObjectPointer<VxDbAssocAction> action(id); action && vxdbAssocNeedsEvaluation(action->status()))
        marked.append(id);
  };
  if (const VxDbAssocPass* pass = VxDbAssocPass::of(database()))   // the pass has found them already
  {
    for (const VxDbObjectId& id : pass->marked())
      if (id.ownerId() == objectId())
        marked.append(id);
    addMarked(members);
  }
  else
    addMarked(waitingActions());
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

// --- undo. A network of thousands of actions changes with every one of them. So an undo record only has a single
// change: a new status, or an id that was inserted into a list or removed from it.

namespace {
enum class Change : UInt8 { status, inserted, removed };
}

// Writes the class first and then the kind of change, the order in which undo reads them. Without
// an undo filer nothing is written. The callback adds the details and must match what
// applyPartialUndo reads.
template<class Rest>
void VxDbImpAssocNetwork::record(UInt8 change, const Rest& rest)
{
  if (VxDbDwgFiler* const filer = undoFiler())
  {
    filer->writeAddress(VxDbAssocNetwork::desc());
    filer->writeUInt8(change);
    rest(*filer);
  }
}

void VxDbImpAssocNetwork::changeStatus(VxDbAssocStatus changed)
{
  if (changed == status)
    return;
  const VxDbAssocWriteAccess writing(*self(), false);
  // Written before the assignment, because the record needs the old status.
  record(UInt8(Change::status), [this](VxDbDwgFiler& filer) { filer.writeInt16(Int16(status)); });
  status = changed;
}

void VxDbImpAssocNetwork::insert(VxArray<VxDbObjectId>& list, int place, const VxDbObjectId& id)
{
  const VxDbAssocWriteAccess writing(*self(), false);
  noteMark(id);
  // The list and the place are enough, since undo only has to remove the id again.
  record(UInt8(Change::inserted), [&](VxDbDwgFiler& filer) {
    filer.writeBool(&list == &members);
    filer.writeInt32(place);
  });
  if (place == list.length())
    list.append(id);
  else
    list.insertAt(place, id);
}

void VxDbImpAssocNetwork::removeAt(VxArray<VxDbObjectId>& list, int place)
{
  const VxDbAssocWriteAccess writing(*self(), false);
  // Has to run before the removal, while list[place] still holds the id that undo puts back.
  record(UInt8(Change::removed), [&](VxDbDwgFiler& filer) {
    filer.writeBool(&list == &members);
    filer.writeInt32(place);
    filer.writeSoftPointerId(list[place]);
  });
  list.removeAt(place);
}

// Reverses one change with the same methods that made it, so the reversal passes through record as
// well.
ErrorStatus VxDbImpAssocNetwork::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != VxDbAssocNetwork::desc())
    return VxDbImpAssocAction::applyPartialUndo(filer, recordClass);
  UInt8 change = 0;
  filer->readUInt8(change);
  if (Change(change) == Change::status)
  {
    Int16 before = 0;
    if (const ErrorStatus failure = filer->readInt16(before))
      return failure;
    changeStatus(VxDbAssocStatus(before));
    return Velt::Ok;
  }
  bool isMember = false;
  Int32 place = 0;
  VxDbObjectId id;
  filer->readBool(isMember);
  filer->readInt32(place);
  if (Change(change) == Change::removed)
    filer->readSoftPointerId(id);
  VxArray<VxDbObjectId>& list = isMember ? members : actions;
  // Putting an id back may use the place after the last one, but removing may not: in a list of 3,
  // place 3 is valid only for a removed id.
  if (filer->filerStatus() || place < 0 || place > list.length() - (id.isNull() ? 1 : 0))
    return Velt::InvalidInput;
  if (Change(change) == Change::removed)
    insert(list, place, id);
  else
    removeAt(list, place);
  return Velt::Ok;
}

void VxDbImpAssocNetwork::listFields(VxDbFields& fields)
{
  VxDbImpAssocAction::listFields(fields);
  fields.beginClass(L"VxDbAssocNetwork");
  fields.objects(90, 360, actions);
  fields.objects(90, 330, members);
  // After reading, the lists may hold other ids, so the next call of waitingActions collects them
  // afresh.
  m_knowsMarks = m_knowsMarks && !fields.isReading();
}
