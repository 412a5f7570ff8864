// Exchange of objects. Ids, owners and reactors stay in place, so references to the objects need no change.

#include "dbDatabase.h"
#include "dbImpObjectExtras.h"
#include "dbOpenState.h"
#include "dbUndoLog.h"

// Exchanges the data that stay with the id: always the reactors, and on request extended data and extension dictionary.
void VxDbImpObject::leaveAtId(VxDbImpObject& other, bool xData, bool extDict)
{
  if (!m_extras && !other.m_extras)
    return;
  Extras& a = extras();
  Extras& b = other.extras();
  std::swap(a.persistentReactors, b.persistentReactors);
  std::swap(a.reactors, b.reactors);
  if (xData)
    std::swap(a.xData, b.xData);
  if (extDict)
    std::swap(a.extensionDictionary, b.extensionDictionary);
}

void VxDbImpObject::exchangeStubWith(VxDbImpObject& other, bool keepXData, bool keepExtDict)
{
  std::lock_guard<VxCritRecurse> guard(*VxDbHandleTable::critObj);
  VxDbStub& a = *m_stub;
  VxDbStub& b = *other.m_stub;
  std::swap(a.object, b.object);
  std::swap(a.objectClass, b.objectClass);
  a.reads = b.reads.exchange(a.reads);
  a.writes = b.writes.exchange(a.writes);
  a.notifies = b.notifies.exchange(a.notifies);
  std::swap(a.closing, b.closing);
  std::swap(m_stub, other.m_stub);
  leaveAtId(other, keepXData, keepExtDict);
  // Undo images belong to the places that the objects had, so later changes need new ones.
  noteImage(0);
  other.noteImage(0);
}

Velt::ErrorStatus VxDbObject::swapIdWith(const VxDbObjectId& other, bool swapXData, bool swapExtDict)
{
  VxDbStub* stub = objectId().stub();
  if (!stub)
    return Velt::NotInDatabase;
  if (other.isNull())
    return Velt::NullId;
  if (other.database() != stub->database)
    return Velt::InvalidInput;
  VxDbObject* partner = nullptr;
  if (const Velt::ErrorStatus status = VxDbOpenState::resident(*other.stub(), partner))
    return status;
  if (partner == this)
    return Velt::Ok;
  if (const Velt::ErrorStatus status = m_imp->subSwapIdWith(other, swapXData, swapExtDict))
    return status;

  auto exchange = [a = stub, b = other.stub(), swapXData, swapExtDict] {
    a->object->imp()->exchangeStubWith(*b->object->imp(), swapXData, swapExtDict);
  };
  exchange();
  stub->database->undoLog().recordExchange(exchange, {stub, other.stub()});
  return Velt::Ok;
}

void VxDbImpObject::exchangePlaceWith(VxDbImpObject& successor, bool keepXData, bool keepExtDict)
{
  constexpr UInt32 kOwn = kInOwnersBlock | kGraphicsModified;

  std::lock_guard<VxCritRecurse> guard(*VxDbHandleTable::critObj);
  // The state of the current open passes to the successor.
  successor.m_flags = (successor.m_flags & kOwn) | (m_flags & ~kOwn);
  m_flags &= kOwn;
  m_stub->object = successor.m_self;
  m_stub->objectClass = successor.m_self->isA();
  successor.m_stub = m_formerStub = m_stub;
  successor.m_formerStub = m_stub = nullptr;
  leaveAtId(successor, keepXData, keepExtDict);
  if (successor.m_stub->writes)
    successor.m_flags |= kModified | kGeometryModified;
}

namespace {
// Owns the one of the two objects that is not in the drawing at present.
struct Replaced
{
  explicit Replaced(VxDbObject* replaced) : object(replaced) {}
  ~Replaced() { delete object; }
  Replaced(const Replaced&) = delete;
  Replaced& operator=(const Replaced&) = delete;

  VxDbObject* object = nullptr;
};
}   // namespace

Velt::ErrorStatus VxDbObject::handOverTo(VxDbObject* successor, bool keepXData, bool keepExtDict)
{
  VxDbStub* stub = objectId().stub();
  if (!successor)
    return Velt::InvalidInput;
  if (!stub)
    return Velt::NotInDatabase;
  if (!successor->objectId().isNull())
    return Velt::AlreadyInDatabase;

  const bool isBeingRead = m_imp->isReading();
  m_imp->exchangePlaceWith(*successor->imp(), keepXData, keepExtDict);

  VxDbDatabase& database = *stub->database;
  if (isBeingRead)
    return Velt::Ok;   // the reader deletes this object
  if (!database.undoLog().isRecording())
  {
    database.undoLog().keepReplaced(std::unique_ptr<VxDbObject>(this));
    return Velt::Ok;
  }
  database.undoLog().recordExchange(
    [stub, replaced = std::make_shared<Replaced>(this), keepXData, keepExtDict] {
      VxDbObject* present = stub->object;
      present->imp()->exchangePlaceWith(*replaced->object->imp(), keepXData, keepExtDict);
      replaced->object = present;
    },
    {stub});
  return Velt::Ok;
}
