/*
 * Counts the opens of database objects in the stub behind an object id and decides who may open,
 * upgrade, downgrade and close them. An open by id goes through find, which checks the id, the
 * erased state, the class and the layer lock; an open is counted after these checks have passed.
 * The access functions and the guards put their own open on top of those that exist and give it
 * back later, so a successful call needs its revert, close or destructor.
 */
#include "dbOpen.h"

#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbImpEntity.h"
#include "dbOpenState.h"
#include "vxStatusOf.h"

using VxDbOpenState::Kind;

namespace {
// Objects that are no entities, and entities whose layer cannot be loaded, count as not locked.
// The call may read the layer's record.
bool isOnLockedLayer(VxDbObject* object)
{
  const VxDbEntity* entity = VxDbEntity::cast(object);
  VxDbStub* layer = entity ? entity->layerId().stub() : nullptr;
  if (!layer || !layer->database || layer->database->isReading())
    return false;
  VxDbObject* record = nullptr;
  return VxDbOpenState::resident(*layer, record) == Velt::Ok && record->imp()->locksEntities();
}

// A null class on either side passes. For a stub that does not know its class yet, find therefore
// decides after loading the object.
bool isOf(const VxRxClass* cls, const VxRxClass* check)
{
  return !check || !cls || cls->isDerivedFrom(check);
}

// Finds the object of an id. Fails if the object must not be opened with these arguments.
Velt::ErrorStatus find(VxDbObject*& object, const VxDbObjectId& id, const VxRxClass* check, bool openErased,
                       bool refuseLocked)
{
  // Cleared first, so that the caller gets null with each error below.
  object = nullptr;
  VxDbStub* stub = id.stub();
  if (!stub)
    return Velt::NullId;
  if (!stub->database)
    return Velt::NoDatabase;
  if (stub->erased && !openErased)
    return Velt::Erased;
  if (!isOf(stub->objectClass, check))
    return Velt::WrongClass;   // without reading its record
  VxDbObject* found = nullptr;
  // Loads the record if the object is not in memory. The cheap checks on the stub come before it,
  // so that an erased or wrong object is not loaded for nothing.
  if (const Velt::ErrorStatus status = vxStatusOf([&] { return VxDbOpenState::resident(*stub, found); }))
    return status;
  // Needed a second time, because the stub may have had no class to compare.
  if (!isOf(found->isA(), check))
    return Velt::WrongClass;
  // Has to wait for the loaded object, since the layer is taken from the entity itself.
  if (refuseLocked && isOnLockedLayer(found))
    return Velt::LayerLocked;
  object = found;
  return Velt::Ok;
}

Velt::ErrorStatus open(VxDbObject*& object, const VxDbObjectId& id, const VxRxClass* check, VxDb::OpenMode mode,
                       bool openErased, bool refuseLocked)
{
  // A locked layer stops write opens alone; reading and notifying stay possible.
  const Velt::ErrorStatus status = find(object, id, check, openErased, refuseLocked && mode == VxDb::kForWrite);
  if (status == Velt::Ok)
    VxDbOpenState::take(*id.stub(), mode == VxDb::kForWrite    ? Kind::Write
                                    : mode == VxDb::kForNotify ? Kind::Notify
                                                               : Kind::Read);
  return status;
}
}   // namespace

Velt::ErrorStatus vxdbOpenObject(VxDbObject*& object, const VxDbObjectId& id, VxDb::OpenMode mode, bool openErased)
{
  return open(object, id, nullptr, mode, openErased, true);
}

Velt::ErrorStatus vxdbOpenObject(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check, VxDb::OpenMode mode,
                                 bool openErased)
{
  return open(object, id, check, mode, openErased, true);
}

Velt::ErrorStatus vxdbOpenObjectOnLockedLayerForWrite(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check,
                                                      bool openErased)
{
  return open(object, id, check, VxDb::kForWrite, openErased, false);
}

Velt::ErrorStatus vxdbForceOpenObjectOnLockedLayer(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check,
                                                   bool openErased)
{
  return vxdbOpenObjectOnLockedLayerForWrite(object, id, check, openErased);
}

// Takes a read open unless the object can already be read, and tells through opened whether the
// caller has to close it. With reads at 0 and writes at 1 nothing is counted and opened stays
// false; with both at 0, reads becomes 1 and opened is true.
Velt::ErrorStatus accessVxDbObjectForRead(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check, bool& opened,
                                          bool openErased)
{
  // Held from the lookup to the count, so that no other thread changes the counts between the test
  // and take. The mutex must be recursive, because resident and take lock it again.
  std::lock_guard<VxCritRecurse> guard(*VxDbHandleTable::critObj);
  opened = false;
  const Velt::ErrorStatus status = find(object, id, check, openErased, false);
  if (status == Velt::Ok && !object->isReadEnabled())
  {
    VxDbOpenState::take(*id.stub(), Kind::Read);
    opened = true;
  }
  return status;
}

// Adds a write open whatever opens exist already. The counts from before are returned for
// revertVxDbObjectFromWrite. An object without a stub is not in a database: the result is Ok and
// nothing is counted.
Velt::ErrorStatus accessVxDbObjectForWrite(VxDbObject* object, bool& notify, bool& write, int& readCount,
                                           bool onLockedLayer)
{
  notify = write = false;
  readCount = 0;
  if (!object)
    return Velt::NoObject;
  VxDbStub* stub = object->objectId().stub();
  if (!stub)
    return Velt::Ok;
  // An object that is already open for write is not refused, even if its layer is locked.
  if (!stub->writes && !onLockedLayer && isOnLockedLayer(object))
    return Velt::LayerLocked;
  // Must be read before take, which changes the counts.
  notify = stub->notifies;
  write = stub->writes;
  readCount = stub->reads;
  VxDbOpenState::take(*stub, Kind::Write);
  return Velt::Ok;
}

// Undoes one accessVxDbObjectForWrite; of the saved values it needs just readCount. Example:
// readCount was 1 and the write has become a read, so reads is 2 and one read is given back. If
// reads is still 1, the open has already ended and the result is NotOpenForWrite.
Velt::ErrorStatus revertVxDbObjectFromWrite(VxDbObject* object, bool, bool, int readCount)
{
  VxDbStub* stub = object ? object->imp()->stubOfOpens() : nullptr;
  if (!stub)
    return object ? Velt::Ok : Velt::NoObject;
  if (stub->writes)
    return VxDbOpenState::giveBack(*stub, Kind::Write);
  // Other code has meanwhile turned the write open into a read open.
  return stub->reads > readCount ? VxDbOpenState::giveBack(*stub, Kind::Read) : Velt::NotOpenForWrite;
}

// Clears the caller's pointer before the object can go away. An object without a stub is deleted,
// so the caller must own it.
void vxdbCloseOrDelete(VxDbObject*& object)
{
  VxDbObject* const released = object;
  object = nullptr;
  if (!released)
    return;
  if (released->imp()->stubOfOpens())
    released->close();
  else
    delete released;
}

// --- the object's own operations

Velt::ErrorStatus VxDbObject::close()
{
  VxDbStub* stub = m_imp->stubOfOpens();
  if (!stub)
    return Velt::NotInDatabase;
  if (!stub->isOpen())
    return Velt::NotOpen;
  // The object does not know which open the caller means. End read opens first, so that nobody loses write access that
  // is still needed.
  return VxDbOpenState::giveBack(*stub, stub->reads ? Kind::Read : stub->notifies ? Kind::Notify : Kind::Write);
}

Velt::ErrorStatus VxDbObject::upgradeOpen()
{
  return m_imp->upgradeOpen();
}

Velt::ErrorStatus VxDbObject::downgradeOpen()
{
  return m_imp->downgradeOpen();
}

// Turns one read open into a write open: reads 2 and writes 0 become 1 and 1. Without a read open
// nothing changes, and the result is Ok if the object is open for write.
Velt::ErrorStatus VxDbImpObject::upgradeOpen(bool)
{
  if (!m_stub || isReading())
    return Velt::Ok;
  if (!m_stub->reads)
    return m_stub->writes ? Velt::Ok : Velt::NotOpen;
  if (!m_stub->writes && isOnLockedLayer(m_self))
    return Velt::LayerLocked;
  // The write is taken before the read is given back. In the other order the count could reach
  // zero in between, and giveBack would close the object.
  VxDbOpenState::take(*m_stub, Kind::Write);
  return VxDbOpenState::giveBack(*m_stub, Kind::Read);
}

Velt::ErrorStatus VxDbImpObject::downgradeOpen(bool)
{
  if (!m_stub || isReading())
    return Velt::Ok;
  if (!m_stub->writes)
    return m_stub->reads ? Velt::Ok : Velt::NotOpen;
  return VxDbOpenState::writeToRead(*m_stub);
}

// Objects without a stub are always enabled. A write open includes reading, a notify open does
// not.
bool VxDbObject::isReadEnabled() const
{
  const VxDbStub* stub = objectId().stub();
  return !stub || stub->reads || stub->writes || m_imp->isReading();
}

bool VxDbObject::isWriteEnabled() const
{
  const VxDbStub* stub = objectId().stub();
  return !stub || stub->writes || m_imp->isReading();
}

// Unlike the two tests above, this one ignores whether the object is being read from its record.
bool VxDbObject::isNotifyEnabled() const
{
  const VxDbStub* stub = objectId().stub();
  return !stub || stub->notifies;
}

void VxDbObject::assertReadEnabled() const
{
  m_imp->assertReadEnabled();
}

void VxDbObject::assertWriteEnabled(bool autoUndo, bool recordModified)
{
  m_imp->assertWriteEnabled(autoUndo, recordModified);
}

// --- guards

VxDbWriteAccessGuard::VxDbWriteAccessGuard(VxDbObject* object, bool takeWrite, bool onLockedLayer)
  : m_onLockedLayer(onLockedLayer)
{
  acquire(object, takeWrite);
}

VxDbWriteAccessGuard::~VxDbWriteAccessGuard()
{
  release();
}

// Gives back the previous object first. With takeWrite false the guard remembers the object but
// holds no open, which NotOpenForWrite records.
Velt::ErrorStatus VxDbWriteAccessGuard::acquire(VxDbObject* object, bool takeWrite)
{
  release();
  m_object = object;
  if (m_object)
    m_status = takeWrite ? accessVxDbObjectForWrite(m_object, m_notify, m_write, m_readCount, m_onLockedLayer)
                         : Velt::NotOpenForWrite;
  return m_status;
}

void VxDbWriteAccessGuard::release()
{
  // A failed access has counted nothing, so there is nothing to revert.
  if (m_object && m_status == Velt::Ok)
    revertVxDbObjectFromWrite(m_object, m_notify, m_write, m_readCount);
  m_object = nullptr;
  m_status = Velt::NoObject;
}

VxDbObjectOpenGuard::VxDbObjectOpenGuard(const VxDbObjectId& id, VxDb::OpenMode mode, VxRxClass* check, bool openErased)
{
  m_openStatus = accessVxDbObjectForRead(m_object, id, check, m_opened, openErased);
  // If the read open failed, m_object is null and m_write reports NoObject. Modes other than
  // kForWrite get read access.
  m_write.acquire(m_object, mode == VxDb::kForWrite);
}

VxDbObjectOpenGuard::~VxDbObjectOpenGuard()
{
  close();
}

Velt::ErrorStatus VxDbObjectOpenGuard::status() const
{
  const Velt::ErrorStatus write = m_write.status();
  // These two values mean that no write open was tried, so the read status counts. Others, such as
  // LayerLocked, hide the Ok of the read open.
  return write == Velt::NoObject || write == Velt::NotOpenForWrite ? m_openStatus : write;
}

Velt::ErrorStatus VxDbObjectOpenGuard::close()
{
  // The write lies on top of the read open and goes first, while the object is still held open.
  m_write.release();
  Velt::ErrorStatus status = Velt::NotOpen;
  // If the object was readable before, that open belongs to other code and must not be closed
  // here.
  if (m_object)
    status = m_opened ? m_object->close() : m_openStatus;
  m_object = nullptr;
  m_opened = false;
  m_openStatus = Velt::NotOpen;
  return status;
}

void VxDbOwnedObjectHolder::reset()
{
  // The members are copied and cleared first, so that the holder is already empty while close or
  // delete runs.
  VxRxObject* const object = m_object;
  const bool owned = m_owned;
  m_id.setNull();
  m_object = nullptr;
  m_owned = false;
  if (!object || !owned)
    return;
  VxDbObject* dbObject = VxDbObject::cast(object);
  if (dbObject)
    vxdbCloseOrDelete(dbObject);
  else
    delete object;
}

void VxDbOwnedObjectHolder::set(const VxDbObjectId& id)
{
  reset();
  m_id = id;
}

void VxDbOwnedObjectHolder::set(VxRxObject* object, bool owned)
{
  // For the same object just the ownership changes; reset would close or delete the object that is
  // to be kept.
  if (object == m_object)
  {
    m_owned = owned;
    return;
  }
  reset();
  m_object = object;
  m_owned = owned && object;
}

// Compares ids where there are any, so a holder of an id equals a holder of the object with that
// id. Two objects without ids are equal if the pointers are.
bool VxDbOwnedObjectHolder::refersToSameObject(const VxDbOwnedObjectHolder& other) const
{
  const auto heldId = [](const VxDbOwnedObjectHolder& holder) {
    const VxDbObject* const object = VxDbObject::cast(holder.m_object);
    return object ? object->objectId() : holder.m_id;
  };
  const VxDbObjectId id = heldId(*this);
  return id.isNull() ? heldId(other).isNull() && m_object == other.m_object : id == heldId(other);
}

// A held object is returned as it is: no open is counted and mode has no effect. With an id, the
// caller receives a new open and has to close it.
Velt::ErrorStatus VxDbOwnedObjectHolder::openObjectOfRef(VxDbObject*& object, VxDb::OpenMode mode) const
{
  object = nullptr;
  if (!m_object)
    return vxdbOpenObject(object, m_id, mode);
  object = VxDbObject::cast(m_object);
  return object ? Velt::Ok : Velt::WrongKind;
}
