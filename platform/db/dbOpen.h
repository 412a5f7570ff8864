// dbOpen.h
//
// Opening objects. Opens are counted and never exclude each other: an object may be opened again, for anything, while
// others hold it, and the caller gives back exactly what he took.
//
// Whoever holds a write open or write access may change the object. The write session lasts from the first of them to
// the last; at its end the object's subClose runs and its reactors hear of the change. A change without write access ends
// the process: ask isWriteEnabled where it is not certain.
#pragma once

#include "dbObject.h"

// Velt::NullId, Erased, WrongClass (neither the asked class nor derived from it), LayerLocked, BadRecord.
Velt::ErrorStatus vxdbOpenObject(VxDbObject*& object, const VxDbObjectId& id, VxDb::OpenMode mode,
                                 bool openErased = false);
Velt::ErrorStatus vxdbOpenObject(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check, VxDb::OpenMode mode,
                                 bool openErased = false);
template<class T>
Velt::ErrorStatus vxdbOpenObject(T*& object, const VxDbObjectId& id, VxDb::OpenMode mode, bool openErased = false)
{
  VxDbObject* opened = nullptr;
  const Velt::ErrorStatus status = vxdbOpenObject(opened, id, T::desc(), mode, openErased);
  object = static_cast<T*>(opened);
  return status;
}

// For write, also on a locked layer.
Velt::ErrorStatus vxdbOpenObjectOnLockedLayerForWrite(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check,
                                                      bool openErased = false);
Velt::ErrorStatus vxdbForceOpenObjectOnLockedLayer(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check,
                                                   bool openErased = false);

// Read access for a while: opens the object only when it is not open yet, and then says so; the caller closes it.
Velt::ErrorStatus accessVxDbObjectForRead(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check, bool& opened,
                                          bool openErased);
// Write access to an object that the caller has open, and back to the state of before. Without id nothing happens.
Velt::ErrorStatus accessVxDbObjectForWrite(VxDbObject* object, bool& notify, bool& write, int& readCount,
                                           bool onLockedLayer);
Velt::ErrorStatus revertVxDbObjectFromWrite(VxDbObject* object, bool notify, bool write, int readCount);

// Closes an object of a database, deletes any other; null is allowed. The pointer is null afterwards.
void vxdbCloseOrDelete(VxDbObject*& object);
template<class T>
void vxdbCloseOrDelete(T*& object)
{
  VxDbObject* any = object;
  object = nullptr;
  vxdbCloseOrDelete(any);
}

// Write access to an object for the guard's life.
class VxDbWriteAccessGuard
{
public:
  explicit VxDbWriteAccessGuard(VxDbObject* object = nullptr, bool takeWrite = false, bool onLockedLayer = false);
  ~VxDbWriteAccessGuard();
  VxDbWriteAccessGuard(const VxDbWriteAccessGuard&) = delete;
  VxDbWriteAccessGuard& operator=(const VxDbWriteAccessGuard&) = delete;

  Velt::ErrorStatus acquire(VxDbObject* object, bool takeWrite);   // gives back what it holds first
  void release();

  VxDbObject* object() const { return m_object; }
  Velt::ErrorStatus status() const { return m_status; }   // NoObject; NotOpenForWrite while no access was taken

private:
  VxDbObject* m_object = nullptr;
  Velt::ErrorStatus m_status = Velt::NoObject;
  bool m_notify = false;
  bool m_write = false;
  int m_readCount = 0;
  bool m_onLockedLayer = false;
};

// An object by its id, for read or write, for the guard's life.
class VxDbObjectOpenGuard
{
public:
  VxDbObjectOpenGuard(const VxDbObjectId& id, VxDb::OpenMode mode, VxRxClass* check, bool openErased = false);
  VxDbObjectOpenGuard(const VxDbObjectId& id, VxDb::OpenMode mode, bool openErased = false)
    : VxDbObjectOpenGuard(id, mode, nullptr, openErased)
  {}
  ~VxDbObjectOpenGuard();
  VxDbObjectOpenGuard(const VxDbObjectOpenGuard&) = delete;
  VxDbObjectOpenGuard& operator=(const VxDbObjectOpenGuard&) = delete;

  VxDbObject* object() const { return m_object; }
  VxDbObject* operator->() const { return m_object; }

  // The status of the write access, unless there was no object or no write access was asked for: then that of the
  // open.
  Velt::ErrorStatus status() const;
  Velt::ErrorStatus openStatus() const { return m_openStatus; }
  Velt::ErrorStatus writeStatus() const { return m_write.status(); }
  Velt::ErrorStatus close();

private:
  VxDbObject* m_object = nullptr;
  Velt::ErrorStatus m_openStatus = Velt::NotOpen;
  bool m_opened = false;
  VxDbWriteAccessGuard m_write;
};

// A link to an object that is owned: by id once it is in the database, by pointer before. Also holds an opened object
// that somebody must close.
class VxDbOwnedObjectHolder
{
public:
  VxDbOwnedObjectHolder() = default;
  explicit VxDbOwnedObjectHolder(VxRxObject* object, bool owned = true) : m_object(object), m_owned(owned) {}
  ~VxDbOwnedObjectHolder() { reset(); }
  VxDbOwnedObjectHolder(const VxDbOwnedObjectHolder&) = delete;
  VxDbOwnedObjectHolder& operator=(const VxDbOwnedObjectHolder&) = delete;

  void reset();   // closes or deletes what it owns
  void set(const VxDbObjectId& id);
  void set(VxRxObject* object, bool owned);

  const VxDbObjectId& id() const { return m_id; }
  VxRxObject* object() const { return m_object; }
  bool isOwner() const { return m_owned; }
  bool isNull() const { return m_id.isNull() && !m_object; }

  bool refersToSameObject(const VxDbOwnedObjectHolder& other) const;
  // The held object itself, or the one of the id opened in the mode. Velt::NullId when there is neither, WrongKind
  // when what is held is no VxDbObject. vxdbCloseOrDelete would delete a held object: close it only when it has an id.
  Velt::ErrorStatus openObjectOfRef(VxDbObject*& object, VxDb::OpenMode mode) const;

private:
  VxDbObjectId m_id;
  VxRxObject* m_object = nullptr;
  bool m_owned = false;
};

// A typed object by id, closed at the end.
template<class T>
class VxDbObjectPointer
{
public:
  VxDbObjectPointer() = default;
  explicit VxDbObjectPointer(const VxDbObjectId& id, VxDb::OpenMode mode = VxDb::kForRead, bool openErased = false)
  {
    open(id, mode, openErased);
  }
  ~VxDbObjectPointer() { close(); }
  VxDbObjectPointer(const VxDbObjectPointer&) = delete;
  VxDbObjectPointer& operator=(const VxDbObjectPointer&) = delete;
  VxDbObjectPointer(VxDbObjectPointer&& other) noexcept : m_object(other.m_object), m_status(other.m_status)
  {
    other.m_object = nullptr;
    other.m_status = Velt::NotOpen;
  }

  Velt::ErrorStatus open(const VxDbObjectId& id, VxDb::OpenMode mode = VxDb::kForRead, bool openErased = false)
  {
    close();
    return m_status = vxdbOpenObject(m_object, id, mode, openErased);
  }
  Velt::ErrorStatus upgrade() { return m_object ? m_object->upgradeOpen() : Velt::NotOpen; }
  Velt::ErrorStatus close()
  {
    T* object = m_object;
    m_object = nullptr;
    m_status = Velt::NotOpen;
    return object ? object->close() : Velt::NotOpen;
  }

  Velt::ErrorStatus status() const { return m_status; }
  T* object() const { return m_object; }
  T* operator->() const { return m_object; }
  explicit operator bool() const { return m_object != nullptr; }

private:
  T* m_object = nullptr;
  Velt::ErrorStatus m_status = Velt::NotOpen;
};
