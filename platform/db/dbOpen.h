// dbOpen.h
//
// Opening objects. Opens are counted and never exclude each other: an object may be opened again, in any mode, while it
// is open. Every open must be closed once.
//
// Code that has an object open for write, or has write access to it, may change the object. The write session lasts
// from the first write open to the end of the last one. Then the object's subClose runs, and its reactors are notified
// of the change. A change without write access ends the process, so test isWriteEnabled if in doubt.
#pragma once

#include "dbObject.h"

// Fail with Velt::NullId, Erased, WrongClass (the object is neither of the class nor of a derived one), LayerLocked or
// BadRecord.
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

// Open an object for write even if it is on a locked layer.
Velt::ErrorStatus vxdbOpenObjectOnLockedLayerForWrite(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check,
                                                      bool openErased = false);
Velt::ErrorStatus vxdbForceOpenObjectOnLockedLayer(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check,
                                                   bool openErased = false);

// Gives read access to an object. Opens it only if it is not open yet: then `opened` is true, and the caller must close
// it.
Velt::ErrorStatus accessVxDbObjectForRead(VxDbObject*& object, const VxDbObjectId& id, VxRxClass* check, bool& opened,
                                          bool openErased);
// Give write access to an object that the caller has open, and take it back. They do nothing for an object without id.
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

// Gives write access to an object as long as the guard exists.
class VxDbWriteAccessGuard
{
public:
  explicit VxDbWriteAccessGuard(VxDbObject* object = nullptr, bool takeWrite = false, bool onLockedLayer = false);
  ~VxDbWriteAccessGuard();
  VxDbWriteAccessGuard(const VxDbWriteAccessGuard&) = delete;
  VxDbWriteAccessGuard& operator=(const VxDbWriteAccessGuard&) = delete;

  Velt::ErrorStatus acquire(VxDbObject* object, bool takeWrite);   // releases the present object first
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

// Opens an object by its id, for read or write, as long as the guard exists.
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

  // Returns the status of the write access. If there is no object, or no write access was requested, returns that of
  // the open.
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

// A link to an owned object: by id if it is in the database, by pointer before that. Can also hold an opened object
// that must be closed.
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
  // Returns the object that is held by pointer, or opens the one that is held by id. Velt::NullId if there is neither,
  // WrongKind if the pointer does not lead to a VxDbObject. Close the object only if it has an id: vxdbCloseOrDelete
  // would delete one that is held by pointer.
  Velt::ErrorStatus openObjectOfRef(VxDbObject*& object, VxDb::OpenMode mode) const;

private:
  VxDbObjectId m_id;
  VxRxObject* m_object = nullptr;
  bool m_owned = false;
};

// Opens an object by its id and closes it in the destructor.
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
  T& operator*() const { return *m_object; }
  explicit operator bool() const { return m_object != nullptr; }

private:
  T* m_object = nullptr;
  Velt::ErrorStatus m_status = Velt::NotOpen;
};
