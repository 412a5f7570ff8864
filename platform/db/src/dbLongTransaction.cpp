#include "dbLongTransaction.h"

#include "cloning.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbEvent.h"
#include "dbImpFieldsObject.h"
#include "dbOpen.h"
#include "dbUndo.h"

#include <algorithm>
#include <vector>

using Velt::ErrorStatus;

namespace {
class ImpLongTransaction : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxDbObjectId origin, destination;
  VxArray<VxDbObjectId> originals, copies;   // in the same order

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbLongTransaction");
    fields.value(330, origin);
    fields.value(330, destination);
    fields.list(90, 330, originals);
    fields.list(90, 330, copies);
  }
};

ImpLongTransaction& impOf(const VxDbLongTransaction* transaction)
{
  return *static_cast<ImpLongTransaction*>(transaction->imp());
}

struct Context
{
  VxDbCloneContext kind = VxDbCloneContext::none;
  VxDbObjectId transaction;
};
Context context;

ErrorStatus copy(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& block, VxDbIdMapping& mapping,
                 const Context& during)
{
  const Context before = std::exchange(context, during);
  const ErrorStatus status = vxdbCopyObjects(ids, block, mapping);
  context = before;
  return status;
}

void erase(const VxArray<VxDbObjectId>& ids)
{
  for (const VxDbObjectId& id : ids)
  {
    VxDbObject* object = nullptr;
    if (vxdbOpenObjectOnLockedLayerForWrite(object, id, nullptr))
      continue;   // erased already
    object->erase();
    object->close();
  }
}

// One undo step in each of the two drawings.
class UndoGroups
{
public:
  UndoGroups(VxDbDatabase* first, VxDbDatabase* second) : m_databases{first, first == second ? nullptr : second}
  {
    for (VxDbDatabase* database : m_databases)
      if (database)
        vxdbBeginUndoGroup(database);
  }
  ~UndoGroups()
  {
    for (VxDbDatabase* database : m_databases)
      if (database)
        vxdbEndUndoGroup(database);
  }
  UndoGroups(const UndoGroups&) = delete;
  UndoGroups& operator=(const UndoGroups&) = delete;

private:
  VxDbDatabase* m_databases[2] = {};
};

std::vector<VxDbAssocPersSubentLongTransactionReactor*>& reactors()
{
  static auto& all = *new std::vector<VxDbAssocPersSubentLongTransactionReactor*>;
  return all;
}

void notify(void (VxDbAssocPersSubentLongTransactionReactor::*notice)(const VxDbObjectId&), const VxDbObjectId& id)
{
  for (auto* reactor : std::vector(reactors()))
    if (std::find(reactors().begin(), reactors().end(), reactor) != reactors().end())
      (reactor->*notice)(id);
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbLongTransaction, ImpLongTransaction)

VxDbLongTransaction::VxDbLongTransaction()
{
  makeImp<ImpLongTransaction>(this);
}

VxDbObjectId VxDbLongTransaction::originBlock() const
{
  return impOf(this).origin;
}

VxDbObjectId VxDbLongTransaction::destinationBlock() const
{
  return impOf(this).destination;
}

ErrorStatus vxdbCheckOut(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& workingBlock, VxDbObjectId& transaction)
{
  transaction.setNull();
  if (ids.isEmpty() || !workingBlock.isValid())
    return Velt::InvalidInput;
  const VxDbObjectId origin = ids[0].ownerId();
  for (const VxDbObjectId& id : ids)
    if (id.isNull() || id.isErased() || id.ownerId() != origin)
      return Velt::InvalidInput;

  VxDbDatabase* const database = workingBlock.database();
  const UndoGroups undo(database, origin.database());
  auto* made = new VxDbLongTransaction;
  ImpLongTransaction& imp = impOf(made);
  imp.origin = origin;
  imp.destination = workingBlock;
  imp.originals = ids;
  if (const ErrorStatus status = database->addVxDbObject(made, transaction))
  {
    delete made;
    return status;
  }
  VxDbObjectPointer<VxDbDictionary>(database->namedObjectsDictionaryId(), VxDb::kForWrite)
    ->setAt(VxString::format(L"LONG_TRANSACTION_%s", transaction.handle().toString()), made, transaction);

  VxDbIdMapping mapping;
  const ErrorStatus status = copy(ids, workingBlock, mapping, {VxDbCloneContext::checkOut, transaction});
  for (const VxDbObjectId& id : ids)
  {
    VxDbIdPair pair(id);
    mapping.compute(pair);
    imp.copies.append(pair.value());
  }
  if (status)
    made->erase();
  made->close();
  if (status)
    transaction.setNull();
  return status;
}

ErrorStatus vxdbCheckIn(const VxDbObjectId& id)
{
  VxDbObjectPointer<VxDbLongTransaction> transaction(id, VxDb::kForWrite);
  if (!transaction)
    return transaction.status();
  const ImpLongTransaction& imp = impOf(transaction.object());
  if (!imp.origin.isValid())
    return Velt::NoDatabase;
  const UndoGroups undo(id.database(), imp.origin.database());

  VxArray<VxDbObjectId> living;
  for (const VxDbObjectId& copied : imp.copies)
    if (!copied.isNull() && !copied.isErased())
      living.append(copied);
  VxDbIdMapping mapping;
  if (!living.isEmpty())
    if (const ErrorStatus status = copy(living, imp.origin, mapping, {VxDbCloneContext::checkIn, id}))
      return status;

  using Reactor = VxDbAssocPersSubentLongTransactionReactor;
  notify(&Reactor::protectClonedBackIds, id);
  erase(imp.originals);
  erase(living);
  // At the end of a command the associative actions are evaluated, which removes those of the erased originals.
  VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::commandEnded, imp.origin.database());
  notify(&Reactor::releaseProtectedIds, id);
  notify(&Reactor::dropCloneRecord, id);
  return transaction->erase();
}

VxDbCloneContext vxdbCloneContext(VxDbObjectId* transaction)
{
  if (transaction)
    *transaction = context.transaction;
  if (context.kind == VxDbCloneContext::none && vxdbIsCloning())
    return VxDbCloneContext::plain;
  return context.kind;
}

VxDbAssocPersSubentLongTransactionReactor::~VxDbAssocPersSubentLongTransactionReactor() = default;

void VxDbAssocPersSubentLongTransactionNotifier::add(VxDbAssocPersSubentLongTransactionReactor* reactor)
{
  if (std::find(reactors().begin(), reactors().end(), reactor) == reactors().end())
    reactors().push_back(reactor);
}

void VxDbAssocPersSubentLongTransactionNotifier::remove(VxDbAssocPersSubentLongTransactionReactor* reactor)
{
  reactors().erase(std::remove(reactors().begin(), reactors().end(), reactor), reactors().end());
}
